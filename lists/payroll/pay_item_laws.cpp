/*
 * Finds the tax law behind a payroll item and reads its rate, its limit and who pays it from the
 * tax tables in force on a date. FindTaxLawInTable turns an item's type, state and locality into a
 * law's number, on which the rate and limit lookups build. CheckTaxTable goes through the laws of
 * a tax category and state instead, and TaxSides and HasStateTax condense its answer. The last
 * functions work out the ends of quarters.
 */
#include "lists/payroll/pay_item_laws.h"

#include "lists/payroll/el_cpitm_record.h"
#include "platform/toolbench/dates.h"

using namespace OvEnumerations;

namespace {

// Company and employee items share a category here; the payer passed to the table tells their laws
// apart.
constexpr struct {
    SpecialPayItemType special;
    TaxCategory category;
} federalTaxes[] = {
    {SPECIAL_PAY_MEDICARE_COMPANY, taxMedicare},
    {SPECIAL_PAY_MEDICARE_EMPLOYEE, taxMedicare},
    {SPECIAL_PAY_SOCIAL_SECURITY_COMPANY, taxSocialSecurity},
    {SPECIAL_PAY_SOCIAL_SECURITY_EMPLOYEE, taxSocialSecurity},
    {SPECIAL_PAY_FEDERAL_WITHHOLDING, taxFederalWithholding},
};

// The company says itself what these amount to.
bool HasOwnAmounts(PayItemTypeType type, short locality) {
    return DoPayItemTypesMatch(type, PAYITEMS_WITH_TAX_LIST) ||
           (type == PAYITEM_OTHER_TAX && locality == userDefinedLocality);
}

// Neither of these two numbers can be looked up in a table.
bool IsOfTables(short law) { return law != TaxLawID::none && law != TaxLawID::userDefined; }

}  // namespace

TaxCategory TaxCategoryOf(PayItemTypeType stateTax) {
    switch (stateTax) {
        case PAYITEM_STATE_WITHHOLDING:
            return taxStateWithholding;
        case PAYITEM_STATE_DISABILITY:
            return taxStateDisability;
        case PAYITEM_STATE_UNEMPLOYMENT:
            return taxStateUnemployment;
        default:
            return taxCategoryNone;
    }
}

// Uses the tables of today; FindTaxLawInTable takes another date.
short GetPayItemTaxLaw(PayItemTypeType type, SpecialPayItemType special, StateType state,
                       short locality, bool futaCredit, bool isEmployeeRec) {
    return FindTaxLawInTable(type, special, state, locality, futaCredit, isEmployeeRec,
                             GetSystemDate());
}

short FindTaxLawInTable(PayItemTypeType type, SpecialPayItemType special, StateType state,
                        short locality, bool futaCredit, bool isEmployeeRec, DateType32 date) {
    const CTaxTable* table = TaxTableAt(date);
    if (!table) return TaxLawID::none;
    // For other taxes the locality is itself the number of the law. The table is still needed:
    // without one the answer is none.
    if (type == PAYITEM_OTHER_TAX) return locality;
    const TaxLaw::PaidBy paidBy = isEmployeeRec ? TaxLaw::employee : TaxLaw::company;
    if (type != PAYITEM_FEDERAL_TAX) {
        return table->cc_GetTaxLawIdOfPaidByType(TaxCategoryOf(type), JurisdictionOfState(state),
                                                 paidBy);
    }
    // Federal unemployment and the earned income credit have fixed numbers, whoever pays.
    if (special == SPECIAL_PAY_FEDERAL_UNEMPLOYMENT) {
        return futaCredit ? TaxLawID::futaWithCredit : TaxLawID::futaWithoutCredit;
    }
    if (special == SPECIAL_PAY_EARNED_INCOME_CREDIT) return TaxLawID::earnedIncomeCredit;
    for (const auto& tax : federalTaxes) {
        if (tax.special == special) {
            return table->cc_GetTaxLawIdOfPaidByType(tax.category, federalJurisdiction, paidBy);
        }
    }
    return TaxLawID::none;
}

PayItemRateInfo GetPayItemRateFromTable(PayItemTypeType type, StateType state, short locality,
                                        bool isEmployeeRec, SpecialPayItemType special,
                                        bool futaCredit, BalType* rate, DateType32 date) {
    // Tested before the tables, so an item with its own amounts keeps its rate even where no table
    // is to be had.
    if (HasOwnAmounts(type, locality)) return RATE_AS_STORED;
    const CTaxTable* table = TaxTableAt(date);
    if (!table) return RATE_WITHOUT_TABLES;
    const short law =
        FindTaxLawInTable(type, special, state, locality, futaCredit, isEmployeeRec, date);
    if (!IsOfTables(law)) return RATE_FROM_TABLE;
    const TaxLaw* known = table->FindLaw(law);
    // Rates that differ by company, and state unemployment in any case, are taken from the table
    // only while the item's rate was never set. An entered 2.7 therefore stays, while other laws
    // overwrite the rate.
    if (type != PAYITEM_STATE_UNEMPLOYMENT && !(known && known->IsCompanySpecific())) {
        return table->GetRate(law, *rate) ? RATE_FROM_TABLE : RATE_NOT_IN_TABLE;
    }
    return rate->IsNeverSet() && table->GetRate(law, *rate) ? RATE_FROM_TABLE : RATE_AS_STORED;
}

// The limit is cleared at the start, so the caller's former value is lost whatever the answer.
// Unlike the rate, it is taken from the table for laws specific to a company too. SignedFor treats
// an employee's limit differently from a company's, except for the earned income credit.
PayItemRateInfo GetPayItemLimitFromTable(PayItemTypeType type, StateType state, short locality,
                                         bool isEmployeeRec, SpecialPayItemType special,
                                         bool futaCredit, BalType* limit, DateType32 date) {
    *limit = BalType();
    if (HasOwnAmounts(type, locality)) return RATE_AS_STORED;
    const CTaxTable* table = TaxTableAt(date);
    if (!table) return RATE_WITHOUT_TABLES;
    const short law =
        FindTaxLawInTable(type, special, state, locality, futaCredit, isEmployeeRec, date);
    if (!IsOfTables(law)) return RATE_AS_STORED;
    if (!table->GetLimit(law, *limit)) return RATE_NOT_IN_TABLE;
    *limit = SignedFor(isEmployeeRec && special != SPECIAL_PAY_EARNED_INCOME_CREDIT, *limit);
    return RATE_FROM_TABLE;
}

// Answers how many active laws there are. A side without one keeps -1 as its place, and all
// results are set before the first return, so callers may pass uninitialized variables.
// `isQuarterly` may be null.
int CheckTaxTable(PayItemTypeType type, StateType state, short locality, std::int32_t* companyLaw,
                  std::int32_t* employeeLaw, bool* companyEditable, bool* employeeEditable,
                  bool* isQuarterly) {
    *companyLaw = *employeeLaw = -1;
    *companyEditable = *employeeEditable = false;
    if (isQuarterly) *isQuarterly = false;
    // When a side has several laws, the last one gives its place, but one editable law is enough
    // to make the side editable. The last law of either side decides `isQuarterly`.
    const auto take = [&](const TaxLaw& law, int place, bool isEditable) {
        const bool ofCompany = law.paidBy == TaxLaw::company;
        *(ofCompany ? companyLaw : employeeLaw) = place;
        *(ofCompany ? companyEditable : employeeEditable) |= isEditable;
        if (isQuarterly) *isQuarterly = law.IsQuarterly();
    };
    const CTaxTable* table = TaxTableAt(GetSystemDate());
    if (!table) return 0;
    if (type == PAYITEM_OTHER_TAX) {
        const TaxLaw* law = table->FindLaw(locality);
        if (!law || IsLocalTaxLocality(locality)) return 0;
        // There is just one law here, so its place is 0.
        take(*law, 0,
             law->isEditable && (law->IsCompanySpecific() || law->rateKind == TaxLaw::fixed));
        return 1;
    }
    const auto laws = table->GetLaws(TaxCategoryOf(type), JurisdictionOfState(state));
    int active = 0;
    // Places count inactive laws too. If the first of three is inactive, the others have places 1
    // and 2, and the answer is 2.
    for (int place = 0; place < std::ssize(laws); ++place) {
        if (!laws[place]->isActive) continue;
        take(*laws[place], place, type == PAYITEM_STATE_UNEMPLOYMENT || laws[place]->isEditable);
        ++active;
    }
    return active;
}

TaxSides::TaxSides(PayItemTypeType type, StateType state, short locality) {
    std::int32_t companyLaw, employeeLaw;
    CheckTaxTable(type, state, locality, &companyLaw, &employeeLaw, &companyEditable,
                  &employeeEditable, &isQuarterly);
    // Place 0 is a real law; only -1 means that the side has none.
    hasCompany = companyLaw >= 0;
    hasEmployee = employeeLaw >= 0;
}

bool HasStateTax(PayItemTypeType type, StateType state) {
    const TaxSides laws(type, state, 0);
    // Without a state the answer is no, whatever the lookup has found.
    return state != STATE_NONE && (laws.hasCompany || laws.hasEmployee);
}

// Quarters count from 0, and 4 runs over into the next year: for 2024, quarter 1 starts on April
// 1, 2024 and quarter 4 on January 1, 2025.
DateType32 StartOfQuarter(int year, int quarter) {
    return {1, static_cast<std::uint8_t>(quarter % 4 * 3 + 1),
            static_cast<std::uint16_t>(year + quarter / 4)};
}

void InitializeEndOfQuarterDates(DateType32 ends[4], DateType32 date) {
    for (int quarter = 0; quarter < 4; ++quarter) {
        // The day before the next quarter starts, which spares a table of month lengths. Only the
        // year of `date` matters: 2024 gives March 31 first and December 31 last.
        ends[quarter] = DateAdd(StartOfQuarter(date.year, quarter + 1), -1);
    }
}
