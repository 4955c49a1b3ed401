#include "platform/ledgerview/functions.h"

#include "platform/basekit/factory.h"
#include "platform/commandhub/command.h"
#include "platform/hostframe/notifications.h"
#include "platform/reportmill/report.h"
#include "platform/rollbook/list_search.h"
#include "platform/toolbench/notify.h"

namespace {

class Functions : public Ledgerview_FunctionsInterface {
    void OpenForName(CAbstractEdListElement* customer) override {
        ShowTransactionsWith(*customer, customer->GetName());
    }
};

const Util::Factory<Ledgerview_FunctionsInterface, Functions> factory;

class OpenAccountRegister final : public OVCommand {
  public:
    OpenAccountRegister()
        : OVCommand("ovw:OpenAccountRegister", "Use Register", "Account = the account") {}
    ResultCode Execute(CArguments& arguments, OVCommandMap&) override {
        const auto account =
            EdListInstantiateClass(EdListTypeToList(OvEnumerations::EL_ACCNT), 0, featurePlain);
        if (!account || !arguments.GetEdListElem("Account", *account)) return Result::fail;
        ShowTransactionsWith(*account, account->GetName());
        return Result::ok;
    }
};

class AddRegisterCommand final : CNotify<CNotifyInitMod> {
    void OnNotify(const CNotifyInitMod*) override { OVCommands.Add(new OpenAccountRegister); }
} addRegisterCommand;

}  // namespace

bool RegisterTakesChanges() {
    return !dynamic_cast<OpenAccountRegister*>(OVCommands.Command("ovw:OpenAccountRegister"));
}
