// Payroll items as paychecks are calculated with them.
#pragma once

#include <algorithm>

#include "lists/payroll/el_cpitm.h"

class CPayItem : public CCPayItem {
  public:
    using CCPayItem::CCPayItem;

    // A tax that adjusts itself each quarter has the rate of that day's quarter.
    BalType GetTaxRate(DateType32 date) const {
        if (!IsQuarterlySelfAdjustingTax() || !date.IsSet()) return GetDefaultAmount(date);
        BalType rates[4];
        GetQuarterlyTaxRates(static_cast<short>(date.year), rates);
        return rates[std::min((date.month - 1) / 3, 3)];
    }

    // Whether they are the employee's and the company's part of one tax.
    static bool IsSameLiability(const CCPayItem& a, const CCPayItem& b) {
        if (!a.GetTypeInfo().CanHaveTwoRecord() || a.GetPayItemType() != b.GetPayItemType() ||
            a.GetIsEmployeeRec() == b.GetIsEmployeeRec()) {
            return false;
        }
        return a.GetIsStateRec() ? a.GetState() == b.GetState()
                                 : b.IsSpecial(PartnerOf(a.GetSpecial()));
    }

    // The other part of a federal tax; none for a kind that has no two.
    static SpecialKind PartnerOf(SpecialKind kind) {
        using namespace OvEnumerations;
        constexpr std::pair<SpecialKind, SpecialKind> pairs[] = {
            {SPECIAL_PAY_MEDICARE_COMPANY, SPECIAL_PAY_MEDICARE_EMPLOYEE},
            {SPECIAL_PAY_SOCIAL_SECURITY_COMPANY, SPECIAL_PAY_SOCIAL_SECURITY_EMPLOYEE}};
        for (const auto& [company, employee] : pairs) {
            if (kind == company || kind == employee) return kind == company ? employee : company;
        }
        return SPECIAL_PAY_NONE;
    }
};

class CCalcPayItem : public CPayItem {
  public:
    using CPayItem::CPayItem;

    void SetCurItem(const CCPayItem& item) { SetRecNum(item.GetRecNum()); }
    // Whether the item counts towards the wages of the tax.
    bool AddToGross(const CCPayItem& tax) const {
        return GetTypeInfo().IsCompensation() ||
               std::ranges::count(GetAffectedTaxes(), tax.GetRecNum()) > 0;
    }
};
