// The fields of a payroll item that are more than a line, and what follows from them.
#include <algorithm>

#include "lists/accounts/el_caccnt.h"
#include "lists/names/el_cname.h"
#include "lists/payroll/el_cpaymenttemplate.h"
#include "lists/payroll/el_cpitm.h"
#include "platform/choicebook/prefs.h"
#include "platform/rollbook/list_locks.h"
#include "platform/wageworks/employee_pay_items.h"

using namespace OvEnumerations;

// The kinds from SPECIAL_PAY_SALARY through SPECIAL_PAY_VACATION_HOURLY can occur more than once,
// and so can items without a special kind. This is a range test, so it depends on the order of the
// enumeration.
bool CCPayItem::IsSpecialUnique(SpecialPayItemType kind) {
    return kind != SPECIAL_PAY_NONE &&
           (kind < SPECIAL_PAY_SALARY || kind > SPECIAL_PAY_VACATION_HOURLY);
}

bool CCPayItem::HasTaxList() const {
    return DoPayItemTypesMatch(GetPayItemType(), PAYITEMS_WITH_TAX_LIST);
}

bool CCPayItem::IsUserDefinedTax() const {
    return GetPayItemType() == PAYITEM_OTHER_TAX && GetLocality() == userDefinedLocality;
}

// The type decides where it can. The record's own flag counts only for a type that allows both
// sides.
bool CCPayItem::IsEmployeeItem() const {
    const IsEmpItemType byType = GetTypeInfo().IsEmployeeItem();
    return byType == eitherItem ? GetIsEmployeeRec() : byType == employeeItem;
}

// A multiplier that was never set and one of zero both mean no overtime, and one on an item that
// isn't an hourly wage is ignored.
bool CCPayItem::PayItemIsOvertime() const {
    const BalType multiplier = GetOTMultiplier();
    return GetPayItemType() == PAYITEM_HOURLY_WAGE && !multiplier.IsNeverSet() &&
           multiplier.IsNonZero();
}

bool CCPayItem::PayItemIsSick() const {
    return IsSpecial(SPECIAL_PAY_SICK_SALARY) || IsSpecial(SPECIAL_PAY_SICK_HOURLY);
}

bool CCPayItem::PayItemIsVacation() const {
    return IsSpecial(SPECIAL_PAY_VACATION_SALARY) || IsSpecial(SPECIAL_PAY_VACATION_HOURLY);
}

// This only rules out the other three, so a tax or a deduction counts as regular too.
bool CCPayItem::PayItemIsRegular() const {
    return !PayItemIsSick() && !PayItemIsVacation() && !PayItemIsOvertime();
}

// An item of the company's is printed only if it is a contribution with an amount. Without
// `withContributions` it must also affect taxes, which is asked last because it may have to read
// the record.
bool CCPayItem::PrintPaystub(bool withContributions) const {
    if (GetIsEmployeeRec()) return true;
    return GetPayItemType() == PAYITEM_COMPANY_CONTRIBUTION &&
           !IsSpecial(SPECIAL_PAY_WITHOUT_AMOUNT) && (withContributions || AffectsTaxes());
}

ResultCode CCPayItem::UpgradePayrollItemLimitType() {
    return SetIsNonAnnualLimit(Read(PLACE_OF(hadNonAnnualLimit)));
}

// An empty result can mean that the record couldn't be read as well as that no tax is affected.
std::vector<int> CCPayItem::GetAffectedTaxes() const {
    std::vector<int> taxes;
    InternalDataRefresh();
    if (!ReadFromDisk()) return taxes;
    // Two of them may have been merged.
    for (const AffectedTax& row : Loaded()->affectedTaxes) {
        // The first occurrence keeps its place: stored rows 5, 7, 5 give 5, 7.
        if (std::ranges::count(taxes, row.tax) == 0) taxes.push_back(row.tax);
    }
    return taxes;
}

// Replaces the whole list, so an empty vector clears it. Duplicates are stored as given, since
// GetAffectedTaxes drops them when it reads.
ResultCode CCPayItem::InternalSetAffectedTaxes(const std::vector<int>& taxes) {
    InternalDataRefresh();
    KeepUnchangedInternalFields();
    Record* record = Writable();
    if (!record) return ListResult::fail;
    record->affectedTaxes.clear();
    for (const int tax : taxes) record->affectedTaxes.push_back({tax});
    SetDirty(internalFieldsDirty, recordDataDirty);
    return Result::ok;
}

// Compensation counts without a look at its list of taxes.
bool CCPayItem::AffectsTaxes() const {
    return GetTypeInfo().IsCompensation() || !GetAffectedTaxes().empty();
}

bool CCPayItem::AnyOvertimeItemsExist() {
    return AnyElement<CCPayItem>(0, [](const CCPayItem& item) { return item.PayItemIsOvertime(); });
}

// Only an item that isn't a tax uses the stored value. A user-defined tax that the company pays
// gives 1000017, one that the employee pays 1000016, whatever the record holds.
std::int32_t CCPayItem::GetDetailType() const {
    if (!IsTax()) return Read(placeOfDetailType);
    if (GetLocality() != userDefinedLocality) return GetTaxLaw();
    return GetIsEmployeeRec() ? userTaxOfEmployee : userTaxOfCompany;
}

// Later lines overrule earlier ones, so the order matters: a state withholding ends as stateLived
// even if the line before has set stateWorked. An item that fits none of them keeps the key's
// initial place.
PayItemKey CCPayItem::GetPayKey() const {
    PayItemKey key{.recNum = GetRecNum(), .state = GetState(), .locality = GetLocality()};
    if (GetTypeInfo().IsCompensation()) key.place = PayItemKey::earnings;
    if (HasTaxList()) key.place = PayItemKey::otherItems;
    if (GetIsStateRec()) key.place = PayItemKey::stateWorked;
    if (GetPayItemType() == PAYITEM_STATE_WITHHOLDING) key.place = PayItemKey::stateLived;
    if (GetPayItemType() == PAYITEM_OTHER_TAX) key.place = PayItemKey::localTaxes;
    return key;
}

ResultCode CCPayItem::SetW2Tracking(W2TrackingGiven tracking, CBFunctor0 sender) {
    return WriteW2Tracking(tracking, sender, [this] { Loaded()->edit.hasTracking = true; });
}

ResultCode CCPayItem::SetBasedOnQuantity(BasedOnQuantityGiven isBased, CBFunctor0 sender) {
    return WriteBasedOnQuantity(isBased, sender, [this] { Loaded()->edit.hasQuantity = true; });
}

// Does nothing while both accounts still exist. Otherwise the whole record is normalized with the
// default arguments, so rate and limit are set up for today as well.
void CCPayItem::ReplaceLostAccounts() {
    const Record* record = Loaded();
    if (record && (record->edit.expenseAccount.IsLost(record->expenseAccount) ||
                   record->edit.liabilityAccount.IsLost(record->liabilityAccount))) {
        FixDiskRecord();
    }
}

void CCPayItem::FixDiskRecord(bool reset, bool force, bool noRateSetUp) {
    Record* record = Writable();
    if (!record) return;
    std::int32_t &expense = record->expenseAccount, &liability = record->liabilityAccount;
    // These are references into the record, so a lost account is cleared there before Normalize
    // runs and is seen by it as missing, not as a number that leads nowhere.
    if (record->edit.expenseAccount.IsLost(expense)) expense = 0;
    if (record->edit.liabilityAccount.IsLost(liability)) liability = 0;
    record->Normalize(IsNew() || IsOfOtherKind(), reset, force, noRateSetUp);
    // Normalize may have put in other accounts. The edit has to know the present ones, or later
    // tests for a lost account would compare with the old ones.
    record->edit.expenseAccount.Name(GetExpenseAccount());
    record->edit.liabilityAccount.Name(GetLiabilityAccount());
}

ResultCode CCPayItem::SetIsHidden(unsigned char hidden, CBFunctor0 sender) {
    if (!MayChange()) return ListResult::noWriteLock;
    const ResultCode verdict = ValidateIsHidden(hidden);
    // Both sides are compared as truth values, so 1 and 2 are equally hidden. Without a real
    // change the item isn't marked for the service.
    if (Result::Failed(verdict) || !hidden == !GetIsHidden()) return verdict;
    // An item that the service won't hear of stays as it is.
    const ResultCode marked = PSMarkToSend(*this);
    if (Result::Failed(marked)) return marked;
    return Write(PLACE_IN_HEADER(hidden, hidden).With(FieldPlace::tellsOfHidden), hidden, sender,
                 verdict);
}

// The edit notes the account only once the write has succeeded, because ReplaceLostAccounts later
// judges by that note whether the account was lost.
ResultCode CCPayItem::SetExpenseAccount(const CAccnt& account, CBFunctor0 sender) {
    const ResultCode result = Write(placeOfExpenseAccount, account, sender);
    if (!Result::Failed(result)) Loaded()->edit.expenseAccount.Name(account);
    return result;
}

ResultCode CCPayItem::SetLiabilityAccount(const CAccnt& account, CBFunctor0 sender) {
    const ResultCode result = Write(placeOfLiabilityAccount, account, sender);
    if (!Result::Failed(result)) Loaded()->edit.liabilityAccount.Name(account);
    return result;
}

bool CCPayItem::IsLiabilityItem(bool never) const {
    const CAccnt& account = GetLiabilityAccount();
    return !never && account.IsValid() && DoAccntTypesMatch(account.GetType(), ACCNT_LIABILITIES);
}

bool CCPayItem::IsLiabilityItemForScheduledLiabs(DateType32 date, bool never,
                                                 bool askService) const {
    // The service is asked only about an item that is a liability at all.
    return IsLiabilityItem(never) && !(askService && PSRestrictPayLiabPayItem(*this, date)) &&
           !IsSpecial(SPECIAL_PAY_DIRECT_DEPOSIT);
}

// Must be called before the change, as it copies the agency and number that the item shows now.
// The returned step compares them with the record after the change and enters only the parts that
// differ: with a new agency and the same number, only the agency counts as entered.
FieldElement::Also CCPayItem::NotingEntries() {
    const Payee shown = ReadFromDisk() ? Loaded()->GetPayee() : Payee();
    return [this, shown] {
        Record& record = *Loaded();
        const Payee now = record.GetPayee();
        record.edit.payee = GetPayeeEdit(record.paymentTemplate);
        record.edit.payee.Each([&](auto& field, auto part) {
            if (now.*part != shown.*part) field.Enter(now.*part);
        });
    };
}

ResultCode CCPayItem::SetOwnTaxAuthority(const CName& agency, CBFunctor0 sender) {
    // The argument is evaluated before Write starts, so NotingEntries still sees the old agency.
    return Write(placeOfTaxAuthority, agency, sender, Result::ok, NotingEntries());
}

ResultCode CCPayItem::SetStateID(StateIDGiven number, CBFunctor0 sender) {
    return WriteStateID(number, sender, NotingEntries());
}

CCPayItem CCPayItem::FindCreditWithout(const CName& agency) const {
    CCPayItem credit;
    if (!IsSpecial(SPECIAL_PAY_FEDERAL_WITHHOLDING)) return credit;
    credit.FindSpecialPayItem(SPECIAL_PAY_EARNED_INCOME_CREDIT);
    const CPaymentTemplate& paidBy = GetPaymentTemplate();
    const bool follows =
        credit.IsValid() && (credit.GetTaxAuthority() == agency ||
                             (paidBy.IsValid() && paidBy == credit.GetPaymentTemplate()));
    return follows ? CCPayItem() : credit;
}

// The credit is written here, under its own lock, while this item still waits for its caller to
// write it. If the credit can't be locked, it keeps its agency and the result is that of this item
// alone.
ResultCode CCPayItem::SetTaxAuthority(const CName& agency, CBFunctor0 sender) {
    const ResultCode result = SetOwnTaxAuthority(agency, sender);
    CCPayItem credit = FindCreditWithout(agency);
    if (Result::Failed(result) || credit.IsNotValid()) return result;
    const ElementWriteLock lock(credit);
    if (!lock) return result;
    return !Result::Failed(credit.SetOwnTaxAuthority(agency)) && credit.WriteToDisk()
               ? result
               : Result::fail;
}

ResultCode CCPayItem::SetPayrollServiceID() {
    const EmployeeManagement::SubscriptionDrivenBehaviors services;
    const bool hasService =
        PSTestServiceStatus(PayrollService::assisted, PayrollService::isActive) ||
        services.CanUploadPayrollData() || services.CanSendDirectDeposits();
    if (!hasService || GetPayrollServiceID() != 0) return Result::ok;
    // Asked before a number is taken, so that an item that can't be changed doesn't use one up.
    if (!MayChange()) return ListResult::noWriteLock;
    int id = 0;
    const Util::Status taken =
        PrefsChange([&](CPayrollDynPrefs& preferences) { id = TakePayrollItemID(preferences); });
    return Succeeded(taken) ? SetPayrollServiceID(static_cast<std::uint16_t>(id)) : Result::fail;
}

// The item gets its number before it is marked. While payroll data is being downloaded, the right
// to upload is no reason to mark it, but the other two reasons still hold. An item already marked
// isn't written again.
ResultCode CCPayItem::MarkToSendToPayrollService() {
    const ResultCode result = SetPayrollServiceID();
    if (Result::Failed(result)) return result;
    const bool isSent = PSShouldMarkToSend(PayrollService::assisted) ||
                        PSShouldMarkToSend(PayrollService::directDeposit) ||
                        (!PayrollServiceDownloadingData() &&
                         EmployeeManagement::SubscriptionDrivenBehaviors().CanUploadPayrollData());
    return isSent && !GetToSend() ? SetToSend(true) : result;
}

PayrollServiceItem::Facts CCPayItem::GetServiceFacts() const {
    return {.item = *this,
            .serviceID = GetPayrollServiceID(),
            .isFederalTax = GetPayItemType() == PAYITEM_FEDERAL_TAX,
            .isOnService = GetOnPayrollService(),
            .hasStateID = *GetStateID() != 0};
}
