// "ovw:edit_account?RecordNumber=12" opens the edit form of an account; without a number that of a
// new one, whose type is that of the view "ViewForNewElement".
#include "platform/commandhub/command.h"
#include "platform/hostframe/notifications.h"
#include "platform/rollbook/edit_form.h"
#include "platform/toolbench/notify.h"

namespace {

class EditAccount final : public OVCommand {
  public:
    EditAccount() : OVCommand("ovw:edit_account", "Edit Account", "RecordNumber = the account") {}
    ResultCode Execute(CArguments& arguments, OVCommandMap&) override {
        EdListTag* accounts = EdListTypeToList(OvEnumerations::EL_ACCNT);
        const auto account = EdListInstantiateClass(accounts, 0, featurePlain);
        arguments.GetEdListElem("RecordNumber", *account);
        short view = 0;
        arguments.GetShort("ViewForNewElement", view);
        const int recNum = account->IsValid() ? account->GetRecNum() : 0;
        return EdListDoEdit(accounts, view, recNum) ? Result::ok : Result::fail;
    }
};

class AddEditAccount final : CNotify<CNotifyInitMod> {
    void OnNotify(const CNotifyInitMod*) override { OVCommands.Add(new EditAccount); }
} addEditAccount;

}  // namespace
