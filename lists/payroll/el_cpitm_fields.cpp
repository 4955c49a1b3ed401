// The fields of a payroll item that are more than a line, and what follows from them.
#include <algorithm>

#include "lists/payroll/el_cpitm.h"

using namespace OvEnumerations;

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

bool CCPayItem::IsEmployeeItem() const {
    const IsEmpItemType byType = GetTypeInfo().IsEmployeeItem();
    return byType == eitherItem ? GetIsEmployeeRec() : byType == employeeItem;
}

bool CCPayItem::PayItemIsOvertime() const {
    const BalType multiplier = GetOTMultiplier();
    return GetPayItemType() == PAYITEM_HOURLY_WAGE && !(multiplier.flags & BalType::neverSet) &&
           multiplier.IsNonZero();
}

bool CCPayItem::PayItemIsSick() const {
    return IsSpecial(SPECIAL_PAY_SICK_SALARY) || IsSpecial(SPECIAL_PAY_SICK_HOURLY);
}

bool CCPayItem::PayItemIsVacation() const {
    return IsSpecial(SPECIAL_PAY_VACATION_SALARY) || IsSpecial(SPECIAL_PAY_VACATION_HOURLY);
}

bool CCPayItem::PayItemIsRegular() const {
    return !PayItemIsSick() && !PayItemIsVacation() && !PayItemIsOvertime();
}

bool CCPayItem::PrintPaystub(bool withContributions) const {
    if (GetIsEmployeeRec()) return true;
    return GetPayItemType() == PAYITEM_COMPANY_CONTRIBUTION &&
           !IsSpecial(SPECIAL_PAY_WITHOUT_AMOUNT) && (withContributions || AffectsTaxes());
}

ResultCode CCPayItem::UpgradePayrollItemLimitType() {
    return SetIsNonAnnualLimit(Read(PLACE_OF(hadNonAnnualLimit)));
}

BalType CCPayItem::GetStoredDefaultAmount() const { return Read(PLACE_OF(defaultAmount)); }
BalType CCPayItem::GetStoredLimit() const { return Read(PLACE_OF(limit)); }
ResultCode CCPayItem::SetDefaultAmount(const BalType& amount) {
    return Write(PLACE_OF(defaultAmount), amount);
}
ResultCode CCPayItem::SetLimit(const BalType& limit) { return Write(PLACE_OF(limit), limit); }

short CCPayItem::GetNumHistoricalRates() const {
    short count = 0;
    while (count < Record::mostOldRates && GetHistoricalRate(count).sunsetDate.IsSet()) ++count;
    return count;
}

RateChangeTag CCPayItem::GetHistoricalRate(short index) const {
    if (index < 0 || !ReadFromDisk()) return {};
    return Loaded()->oldRates[std::min<int>(index, Record::mostOldRates - 1)];
}

ResultCode CCPayItem::AddHistoricalRate(const RateChangeTag& ended) {
    constexpr DateType32 earliest{1, 1, 1997};
    const DateType32 date = ended.sunsetDate;
    return Edit([&](Record& record) {
        auto& rates = record.oldRates;
        RateChangeTag& newest = rates[0];
        while (date <= newest.sunsetDate || date < earliest) {
            if (date == newest.sunsetDate || newest.sunsetDate == NullDate) return;
            *std::shift_left(std::begin(rates), std::end(rates), 1) = {noMultiplier, NullDate};
        }
        if (newest.rate != ended.rate || newest.sunsetDate == NullDate) {
            std::shift_right(std::begin(rates), std::end(rates), 1);
            newest.rate = ended.rate;
        }
        newest.sunsetDate = date;
    });
}

std::vector<int> CCPayItem::GetAffectedTaxes() const {
    std::vector<int> taxes;
    InternalDataRefresh();
    if (!ReadFromDisk()) return taxes;
    // Two of them may have been merged.
    for (const AffectedTax& row : Loaded()->affectedTaxes) {
        if (std::ranges::count(taxes, row.tax) == 0) taxes.push_back(row.tax);
    }
    return taxes;
}

ResultCode CCPayItem::InternalSetAffectedTaxes(const std::vector<int>& taxes) {
    Record* record = Writable();
    if (!record) return ListResult::fail;
    record->affectedTaxes.clear();
    for (const int tax : taxes) record->affectedTaxes.push_back({tax});
    SetDirty(internalFieldsDirty, recordDataDirty);
    return Result::ok;
}

bool CCPayItem::AffectsTaxes() const {
    return GetTypeInfo().IsCompensation() || !GetAffectedTaxes().empty();
}

ResultCode CCPayItem::SetIsHidden(unsigned char hidden, CBFunctor0 sender) {
    const bool isTheSame = MayChange() && !hidden == !GetIsHidden();
    return isTheSame ? ValidateIsHidden(hidden) : WindowlessElement::SetIsHidden(hidden, sender);
}
