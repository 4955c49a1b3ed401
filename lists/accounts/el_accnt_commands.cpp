// Commands of the application that start with the account that is selected in the chart of accounts,
// where it suits them.
#include "frame/prefill_command.h"
#include "lists/accounts/el_accnt.h"

using namespace OvEnumerations;

namespace {

// Takes accounts of a type or group.
template <AccntTypeType group>
class PrefillForTypes : public PrefillCommand<CAccnt> {
  public:
    explicit PrefillForTypes(const char* command) : PrefillCommand(command, "Account") {}

  protected:
    bool Accepts(const CAccnt& account) const override {
        return DoAccntTypesMatch(account.GetType(), group);
    }
};

using AccountPrefReconcileCommand = PrefillForTypes<ACCNT_BALANCE_SHEET>;
using AccountPrefWriteChecksCommand = PrefillForTypes<ACCNT_BANK>;
using AccountPrefCreditCardCommand = PrefillForTypes<ACCNT_CREDIT_CARD>;
using AccountPrefMakeDepositCommand = PrefillForTypes<ACCNT_TAKES_DEPOSITS>;

class AccountPrefTransferCommand final : public PrefillForTypes<ACCNT_TAKES_TRANSFERS> {
    using PrefillForTypes::PrefillForTypes;

    bool Accepts(const CAccnt& account) const override {
        return PrefillForTypes::Accepts(account) && !account.IsSpecial(SPECIAL_SALES_TAX);
    }
};

}  // namespace

void AddAccntPrefillCommands(OVCommandMap& commands) {
    commands.Add(new AccountPrefReconcileCommand("ovw:reconcile"));
    commands.Add(new AccountPrefWriteChecksCommand("ovw:check"));
    commands.Add(new AccountPrefCreditCardCommand("ovw:ccard"));
    commands.Add(new AccountPrefMakeDepositCommand("ovw:deposit"));
    commands.Add(new AccountPrefTransferCommand("ovw:transfer"));
}
