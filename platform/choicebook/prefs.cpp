#include "platform/choicebook/prefs.h"

#include "platform/basekit/result.h"
#include "platform/choicebook/approval.h"
#include "platform/choicebook/preference_table.h"
#include "platform/filewarden/active_file.h"
#include "platform/filewarden/committed.h"
#include "platform/filewarden/read_again.h"
#include "platform/filewarden/vault.h"
#include "platform/rollbook/session.h"
#include "platform/toolbench/notify.h"

namespace {

const DBMgr::TableDefinition table(
    "CREATE TABLE IF NOT EXISTS preferences (name TEXT PRIMARY KEY, value TEXT NOT NULL)");

// What older files call a preference, and its name.
constexpr std::pair<const char*, const char*> formerNames[] = {
    {"ClosingDate", "CurrentClosingDate"},
    {"EnhancedReceiving", "EnhancedInventoryReceiving"},
};

bool IsSecret(const std::string& name) {
    const Preference* preference = FindPreference(name);
    return preference && preference->isSecret;
}

// What the vault ties a secret to.
std::string GetPlace(const std::string& name) { return "preferences " + name; }

// What was written in a transaction that is rolled back is not in the file. Those who hear of it
// may write, and so the lists have read theirs before.
class RollbackSubscriber : CNotify<DBMgr::CNotifyDataReadAgain>,
                           CNotify<DBMgr::CNotifyDataCommitted> {
  public:
    void NoteWritten() { m_hasWritten = true; }

  private:
    void OnNotify(const DBMgr::CNotifyDataReadAgain* rolledBack) override {
        if (!PrefGetPrefHandleRef() || !IsActiveDatabase(rolledBack->m_database)) return;
        const bool hasWritten = m_hasWritten;
        // Only a part of a larger transaction may have been taken back.
        if (!rolledBack->m_database->InTransaction()) m_hasWritten = false;
        PrefsReadAll(hasWritten).LogFailure();
    }
    void OnNotify(const DBMgr::CNotifyDataCommitted* committed) override {
        if (IsActiveDatabase(committed->m_database)) m_hasWritten = false;
    }

    // In the transaction that is open.
    bool m_hasWritten = false;
} rollbackSubscriber;

}  // namespace

PrefsTag*& PrefGetPrefHandleRef() {
    static PrefsTag* current = nullptr;
    return current;
}

std::unique_ptr<PrefsTag> PrefCreateCopy() {
    const PrefsTag* current = PrefGetPrefHandleRef();
    return current ? std::make_unique<PrefsTag>(*current) : nullptr;
}

Util::Status PrefsReadAll(bool afterRollback) {
    IDBManager* file = DBMgr::DBManager::GetActiveFileMgr();
    if (!file) return DBMgr::RefuseWithoutFile();
    PrefsTag read;
    DBMgr::Statement rows = file->GetDatabase().Prepare("SELECT name, value FROM preferences");
    while (rows.Next()) read.m_values.emplace(rows.GetText(0), rows.GetText(1));
    if (rows.GetStatus().Failed()) return rows.GetStatus();
    // Who lacks the key sees no text, and the stored one stays until another is entered.
    for (auto& [name, value] : read.m_values) {
        if (IsSecret(name)) file->GetVault().Open(std::string(value), GetPlace(name), value);
    }
    for (const auto& [former, name] : formerNames) {
        if (const auto old = read.m_values.extract(former))
            read.m_values.emplace(name, old.mapped());
    }

    PrefsTag*& current = PrefGetPrefHandleRef();
    if (!current) {
        current = new PrefsTag(std::move(read));
        return {};
    }
    for (const std::string& name : current->m_changed)
        read.m_values.insert_or_assign(name, current->m_values.at(name));
    read.m_changed = current->m_changed;
    if (!(read == *current)) {
        std::swap(read, *current);
        CNotify<CNotifyDataPrefsChanged>::NotifyAll(
            {&read, current, afterRollback, !afterRollback});
    }
    return {};
}

Util::Status PrefsWriteAll(int) {
    IDBManager* file = DBMgr::DBManager::GetActiveFileMgr();
    PrefsTag* current = PrefGetPrefHandleRef();
    if (!file || !current) return DBMgr::RefuseWithoutFile();

    DBMgr::DMTransactionHelper transaction(file);
    if (transaction.GetStatus().Failed()) return transaction.GetStatus();
    DBMgr::Statement write = file->GetDatabase().Prepare(
        "INSERT INTO preferences (name, value) VALUES (?, ?) "
        "ON CONFLICT (name) DO UPDATE SET value = excluded.value");
    for (const std::string& name : current->m_changed) {
        std::string value = current->m_values.at(name);
        if (IsSecret(name)) {
            Util::Status sealed = file->GetVault().Seal(std::string(value), GetPlace(name), value);
            if (sealed.Failed()) return sealed;
        }
        write.BindText(1, name);
        write.BindText(2, value);
        if (Util::Status written = write.Run(); written.Failed()) return written;
    }
    rollbackSubscriber.NoteWritten();
    Util::Status committed = transaction.Commit();
    if (committed.Succeeded()) current->m_changed.clear();
    return committed;
}

Util::Status PrefsChange(const std::function<void(PrefsTag&)>& change) {
    PrefsTag* current = PrefGetPrefHandleRef();
    if (!current) return DBMgr::RefuseWithoutFile();
    PrefsTag before;
    const auto makesDifference = [&] {
        before = *current;
        change(*current);
        if (!(*current == before)) return true;
        // Nothing is to be written, also not what was set to the same value.
        *current = before;
        return false;
    };
    // Who changes nothing needn't wait for another user's transaction.
    Util::Status written = EdListTakeOverChanges();
    if (written.Failed() || !makesDifference()) return written;
    *current = before;

    // The approvers compare with what the file has. What they have looked at stays as it is until
    // the change is in the file, and what they have written goes with a change that fails.
    DBMgr::DMTransactionHelper transaction;
    written = transaction.GetStatus();
    if (written.Succeeded()) written = EdListTakeOverChanges();
    if (written.Failed()) return written;
    if (!makesDifference()) return transaction.Commit();
    const ApprovePrefsChange proposed{before, *current};
    written = Approve<ApprovePrefsChange>::ApproveAll(&proposed);
    if (written.Succeeded()) written = PrefsWriteAll();
    if (written.Succeeded()) written = transaction.Commit();
    if (written.Failed()) {
        *current = before;
    } else {
        CNotify<CNotifyDataPrefsChanged>::NotifyAll({&before, current});
    }
    return written;
}

Util::Status PrefAccntDeleted(const ElementRef& account) {
    return PrefsChange([&](PrefsTag& preferences) {
        preferences.Replace(account, ElementRef(OvEnumerations::EL_ACCNT));
    });
}

void PrefsClose() {
    PrefsTag*& current = PrefGetPrefHandleRef();
    delete current;
    current = nullptr;
}
