// The dialog in which a person keeps the aliases of a name, one on each line.
#include <sstream>

#include "platform/bankwire/aliases.h"
#include "platform/filewarden/company_file.h"
#include "platform/formsmith/dialog.h"
#include "platform/formsmith/messages.h"
#include "platform/frontdesk/main_window.h"
#include "platform/rollbook/edit_form.h"

namespace {

constexpr short aliasesForm = 1071, aliasesField = 1;

// Holds the aliases as one text; what was read stays beside it, to tell whether there is anything
// to write.
struct AliasesDialog final : Dialog {
    Util::Status Read() {
        DBMgr::Statement rows = DBMgr::Prepare(
            "SELECT alias FROM online_aliases WHERE name_id = ? ORDER BY alias", {name});
        while (rows.Next()) stored += (stored.empty() ? "" : "\n") + std::string(rows.GetText(0));
        aliases = stored;
        return rows.GetStatus();
    }
    // Replaces the whole list in one transaction, which is committed only when each alias was
    // added. An alias that another name had moves to this one.
    Util::Status Write() const {
        DBMgr::DMTransactionHelper transaction;
        Util::Status status = transaction.GetStatus();
        if (status.Succeeded()) OnlineBanking::AliasMgr::HandleNameDelete(name);
        std::istringstream lines(aliases);
        // Skipping white space first drops indents and blank lines, so " Acme \r\n\n Bolt" gives
        // "Acme" and "Bolt". What is left starts with a visible character, so the trimming below
        // always finds an end.
        for (std::string alias; status.Succeeded() && std::getline(lines >> std::ws, alias);) {
            alias.erase(alias.find_last_not_of(" \r") + 1);
            status = OnlineBanking::AliasMgr::Add(alias.c_str(), name);
        }
        return status.Succeeded() ? transaction.Commit() : status;
    }
    bool IsDirty() override { return aliases != stored; }
    bool OnSave() override { return !IsDirty() || Succeeded(Write()); }
    static bool Succeeded(const Util::Status& status) {
        if (status.Failed()) OVWarnMsgO(status.GetMessage().c_str());
        return status.Succeeded();
    }

    int name = 0;
    std::string stored, aliases;
};

}  // namespace

void DisplayOLBManageAliases(FormWinTag* form) {
    const CAbstractEdListElement* name = EdListGetFormElement(form);
    // Aliases are stored under a record number, so a new name is passed over.
    if (!name || name->IsNew()) return;
    AliasesDialog dialog;
    dialog.name = name->GetRecNum();
    // A list read only in part isn't shown, since saving it would delete the aliases it lacks.
    if (!AliasesDialog::Succeeded(dialog.Read())) return;
    dialog.RunModal(GetOVWinInstance(), aliasesForm, form, {{aliasesField, &dialog.aliases}});
}
