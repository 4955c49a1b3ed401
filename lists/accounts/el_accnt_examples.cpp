// Usual accounts for a company of its industry, from which a new account can start.
#include "frame/refused_setters.h"
#include "lists/accounts/el_accnt.h"
#include "lists/accounts/recommended_accounts.h"
#include "platform/choicebook/prefs.h"
#include "platform/rollbook/edit_form_access.h"

using namespace RecommendedAccountList;

namespace {

// Offers usual accounts of the account's type and turns the account into the chosen one. The
// examples are made on first demand and kept with the account; HasAccntExamples filters them by
// type, and ChooseAccntExample hands the same object to the dialog. A choice resets the account,
// fills its fields from the example and lays the form out again.
void FillAccntFromStarterAccount(CAccnt& account, const FilteredAcctInfoListTag& row) {
    const CBFunctor0 nobody;
    const Seedbank::StarterAccount& starter = *row.m_pStarterAccount;
    const CAccnt parent(row.m_parentRecNum, featurePlain);
    // An example goes below its parent only if that account is valid; otherwise it becomes an
    // account of the top level.
    const bool isPart = row.m_isSubAccount && parent.IsValid();
    constexpr std::size_t longestNumber = 6, longestDescription = 199;
    char number[longestNumber + 1], description[longestDescription + 1];
    StoreText(number, starter.GetAccountNumber());
    StoreText(description, starter.GetDescription());
    const auto taxLine = static_cast<short>(GetTaxLineForAccount(
        PrefGetPrefHandleRef()->GetIncomeTaxForm(), starter.GetTaxLineNumber()));
    // The setters in braces run from left to right, so type and parent are in place before number
    // and name. All of them have run before TakenOrTold sees a result, so one refusal does not
    // keep the others from being set.
    TakenOrTold(account,
                {account.SetType(static_cast<AccntTypeType>(starter.GetType()), nobody),
                 account.SetIsSubAccnt(isPart, nobody),
                 isPart ? account.SetParent(parent, nobody) : Result::ok,
                 account.SetNumber(number, nobody), account.SetName(starter.GetName(), nobody),
                 account.SetDesc(description, nobody), account.SetTaxLineID(taxLine, nobody)});
}

}  // namespace

FilteredRecommendedAccounts* CAccnt::GetFilteredRecommendedAccounts() const {
    if (!m_recommendedAccounts) {
        m_recommendedAccounts = std::make_shared<FilteredRecommendedAccounts>();
    }
    return m_recommendedAccounts.get();
}

bool HasAccntExamples(const CAccnt& account) {
    FilteredRecommendedAccounts& examples = *account.GetFilteredRecommendedAccounts();
    examples.Filter(static_cast<short>(account.GetType()));
    return examples.GetRowCount() > 0;
}

void ChooseAccntExample(FormWinTag* form, CAccnt& account) {
    if (!EdListUILock(form)) return;
    RecommendedAccountsForm dialog(
        Util::TString(GetOVWinInstance(), Strings::accountTypes, account.GetType()),
        *account.GetFilteredRecommendedAccounts());
    dialog.Create();
    // Leaving without a choice ends here, before the reset, so what was entered stays.
    if (!dialog.HasRecommendedAccount()) return;
    const FilteredAcctInfoListTag* row = dialog.GetRecommendedAccount();
    if (!row) return;
    // What was entered before belongs to another account.
    account.Reinit(reinitAsNew);
    account.FeatureSpecialSetup();
    // The form needs the record as it is after the reset, before the refresh below reads from it.
    form->MoveData(form->data, account.GetDiskDataPtr());
    account.InitializeListData();
    FillAccntFromStarterAccount(account, *row);
    FormMgrRefresh(form, 1);
    AccntFormInitMain(form, account);
    AccntFormSetupForType(form, account);
}
