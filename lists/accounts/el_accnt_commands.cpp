// Commands of the application that start with the account that is selected in the chart of
// accounts, where it suits them.
#include "frame/prefill_command.h"
#include "lists/accounts/el_accnt.h"

using namespace OvEnumerations;

namespace {

// Takes accounts of a type or group.
template <AccntTypeType group>
class AccountPrefillCommand : public PrefillCommand<CAccnt> {
  public:
    explicit AccountPrefillCommand(const char* command) : PrefillCommand(command, "Account") {}

  protected:
    // Asks DoAccntTypesMatch instead of comparing for equality, because `group` may be a whole
    // group such as ACCNT_BALANCE_SHEET as well as a single type such as ACCNT_BANK.
    bool Accepts(const CAccnt& account) const override {
        return DoAccntTypesMatch(account.GetType(), group);
    }
};

using AccountPrefReconcileCommand = AccountPrefillCommand<ACCNT_BALANCE_SHEET>;
using AccountPrefWriteChecksCommand = AccountPrefillCommand<ACCNT_BANK>;
using AccountPrefCreditCardCommand = AccountPrefillCommand<ACCNT_CREDIT_CARD>;
using AccountPrefMakeDepositCommand = AccountPrefillCommand<ACCNT_TAKES_DEPOSITS>;

class AccountPrefTransferCommand final : public AccountPrefillCommand<ACCNT_TAKES_TRANSFERS> {
    using AccountPrefillCommand::AccountPrefillCommand;

    // Narrows the inherited test: the type still has to belong to the group, but the sales tax
    // account is turned down even when its type fits.
    bool Accepts(const CAccnt& account) const override {
        return AccountPrefillCommand::Accepts(account) && !account.IsSpecial(SPECIAL_SALES_TAX);
    }
};

}  // namespace

// A further command needs its string and an AccountPrefillCommand for the type or group that suits
// it. A class of its own is needed only where the type does not decide alone, as with transfers.
void AddAccntPrefillCommands(OVCommandMap& commands) {
    commands.Add(new AccountPrefReconcileCommand("ovw:reconcile"));
    commands.Add(new AccountPrefWriteChecksCommand("ovw:check"));
    commands.Add(new AccountPrefCreditCardCommand("ovw:ccard"));
    commands.Add(new AccountPrefMakeDepositCommand("ovw:deposit"));
    commands.Add(new AccountPrefTransferCommand("ovw:transfer"));
}
