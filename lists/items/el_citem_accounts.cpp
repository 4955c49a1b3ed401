// Which accounts an item may be given, and which vendor. While others have the company file open,
// an item that is there keeps its accounts: transactions may have to follow them.
#include "lists/accounts/el_caccnt.h"
#include "lists/items/el_citem.h"
#include "lists/names/el_cname.h"
#include "platform/confirmkit/confirm.h"
#include "platform/toolbench/single_user.h"

using namespace OvEnumerations;
using namespace ItemResult;

// Decides which accounts, pass-through setting and vendor an item may take, and answers with a
// result code instead of changing the item. The checks of accounts begin by asking whether the
// account has been written, and CheckPostAccnt and CheckCogsAccnt then ask whether its type suits.
// Whether the company file must be in single-user mode comes after that, and only for an item that
// exists and would really change. The last two methods store a default answer for later
// confirmations.
bool ItemFeature::IsRefused(Feature feature) {
    return Result::Failed(ASingleUserOnlyFeature::CheckSUOnlyFeatureAvailability(feature));
}

namespace {

ResultCode NeedsSingleUser(ItemFeature::Feature feature, ResultCode refusal) {
    return ItemFeature::IsRefused(feature) ? refusal : Result::ok;
}

bool TakesNoItems(const CAccnt& account) {
    const AccntTypeType type = account.GetType();
    return type == ACCNT_RECEIVABLE || type == ACCNT_PAYABLE || type == ACCNT_NON_POSTING;
}

}  // namespace

bool CItem::IsKeptForOtherUse(const CAccnt& account) {
    return account.IsValid() && (TakesNoItems(account) || account.IsSpecial(SPECIAL_UNDEPOSITED) ||
                                 account.IsSalesTaxAccount());
}

ResultCode CItem::ValidatePostingAccntType(const CAccnt& account) const {
    if (account.IsNotValid()) return Result::ok;
    const bool isPayment = GetType() == ITEM_PAYMENT;
    // This stands before the way out for sales tax items, so they too are refused receivable,
    // payable and non-posting accounts. The undeposited account is open to payment items alone.
    if (TakesNoItems(account) || (!isPayment && account.IsSpecial(SPECIAL_UNDEPOSITED))) {
        return incomeAccountType;
    }
    // Has to come before the next line, which would otherwise refuse a sales tax item its own kind
    // of account.
    if (GetType() == ITEM_SALES_TAX) return Result::ok;
    if (account.IsSalesTaxAccount()) return incomeAccountType;
    const bool takesMoney =
        account.GetType() == ACCNT_BANK || account.GetType() == ACCNT_OTHER_CURRENT_ASSET;
    return isPayment && !takesMoney ? depositAccountType : Result::ok;
}

ResultCode CItem::ValidateItemPaymentPostAccnt(const CAccnt& account) const {
    if (GetType() != ITEM_PAYMENT || account.IsNotValid()) return Result::ok;
    if (account.GetType() == ACCNT_RECEIVABLE) return depositToReceivable;
    return account.IsSpecial(SPECIAL_UNDEPOSITED) && GetDepositType() != DEPOSIT_UNDEPOSITED
               ? depositToUndeposited
               : Result::ok;
}

ResultCode CItem::CheckPostAccnt(const CAccnt& account) const {
    ResultCode result = MustBeWritten(account);
    if (!Result::Failed(result)) result = ValidatePostingAccntType(account);
    // Giving the item the account that it already has passes even while others have the file open.
    if (!Result::Failed(result) && IsNotNew() && !(account == GetPostAccnt())) {
        result = NeedsSingleUser(ItemFeature::changeIncomeAccount, incomeAccountNeedsSingleUser);
    }
    return Result::Failed(result) ? result : ValidateItemPaymentPostAccnt(account);
}

ResultCode CItem::CheckInvAccnt(const CAccnt& account) const {
    if (Result::Failed(MustBeWritten(account))) return ListResult::parentIsNew;
    if (IsNew() || account == GetInvAccnt()) return Result::ok;
    return NeedsSingleUser(ItemFeature::changeAssetAccount, assetAccountNeedsSingleUser);
}

ResultCode CItem::CheckCogsAccntType(const CAccnt& account) const {
    if (!IsKeptForOtherUse(account)) return Result::ok;
    // The refusal is the same, but the code names the account by its role: an expense for a
    // passed-through item without stock, otherwise a cost.
    return GetIsPassedThru() && !Has(ItemKind::stock) ? expenseAccountType : costAccountType;
}

ResultCode CItem::CheckCogsAccnt(const CAccnt& account) {
    if (Result::Failed(MustBeWritten(account))) return ListResult::parentIsNew;
    if (const ResultCode result = CheckCogsAccntType(account); Result::Failed(result))
        return result;
    // An existing item that isn't in use may change this account at any time, unlike its income
    // and asset accounts. InUse comes last, so it is asked only when the answer matters.
    if (IsNew() || account == GetCogsAccnt() || !InUse(false)) return Result::ok;
    return NeedsSingleUser(
        Has(ItemKind::stock) ? ItemFeature::changeCostAccount : ItemFeature::changeExpenseAccount,
        costAccountNeedsSingleUser);
}

ResultCode CItem::CheckIsPassedThru(unsigned char isPassedThru) const {
    // The negations reduce both flags to true or false, so 1 and 2 count as the same setting.
    if (IsNew() || !isPassedThru == !GetIsPassedThru()) return Result::ok;
    return NeedsSingleUser(ItemFeature::changePassedThru, passedThruNeedsSingleUser);
}

ResultCode CItem::CheckPrefVendor(const CName& vendor) const {
    // An invalid vendor passes, so an item can go without one.
    return vendor.IsValid() && vendor.GetType() != NAME_VENDOR ? notAVendor : Result::ok;
}

ResultCode CItem::SetApplyPostAccountModToExistingTxns(bool follow) {
    GetEdListConfirm()->SetDefaultChangePostingAccnt(follow ? confirmYes : confirmNo);
    return Result::ok;
}

ResultCode CItem::SetApplyCOGSAccountModToExistingTxns(bool follow) {
    GetEdListConfirm()->SetDefaultChangeCOGSAccnt(follow ? confirmYes : confirmNo);
    return Result::ok;
}
