// The filters by which reports choose payroll items.
#include "lists/payroll/el_cpitm.h"
#include "lists/payroll/el_pitem.h"
#include "platform/rollbook/criteria.h"
#include "platform/toolbench/bit_map.h"

using namespace OvEnumerations;

namespace {

using Set = std::uint64_t;
// Turns numbers into a bit mask: Of(1, 3) is binary 1010. The numbers have to lie between 0 and
// 63.
constexpr Set Of(auto... members) { return ((Set{1} << members) | ...); }
// The range is tested before the shift, which would be undefined outside 0 to 63. A number outside
// it belongs to no set, not even to `all`.
constexpr bool Has(Set set, int member) { return member >= 0 && member < 64 && set >> member & 1; }

constexpr Set all = ~Set{0};
constexpr Set wages = Of(PAYITEM_SALARY, PAYITEM_HOURLY_WAGE, PAYITEM_COMMISSION, PAYITEM_BONUS);
constexpr Set stateTaxes =
    Of(PAYITEM_STATE_WITHHOLDING, PAYITEM_STATE_DISABILITY, PAYITEM_STATE_UNEMPLOYMENT);
constexpr Set taxes = stateTaxes | Of(PAYITEM_FEDERAL_TAX, PAYITEM_OTHER_TAX);
constexpr Set additions = Of(PAYITEM_ADDITION), deductions = Of(PAYITEM_DEDUCTION);

// The types of the items that pass: whatever else they are, or if they are what the name says.
constexpr struct {
    // An item's type passes if it is in `any`, in the set for who the item belongs to, or in the
    // set for its taxability. For net pay a salary passes through `any`, while a federal tax
    // passes only as an employee's item. A criterion without a row lets nothing pass.
    PayItemCritTypeType criterion;
    Set any = 0, ofEmployee = 0, ofCompany = 0, taxable = 0, untaxed = 0;
} members[] = {
    {.criterion = PAYCRIT_COMPANY_ITEMS, .ofCompany = all},
    {.criterion = PAYCRIT_EMPLOYEE_ITEMS, .ofEmployee = all},
    {.criterion = PAYCRIT_FEDERAL_TAXES, .any = Of(PAYITEM_FEDERAL_TAX)},
    {.criterion = PAYCRIT_STATE_TAXES, .any = stateTaxes},
    {.criterion = PAYCRIT_OTHER_TAXES, .any = Of(PAYITEM_OTHER_TAX)},
    {.criterion = PAYCRIT_WITHHELD_TAXES, .ofEmployee = taxes},
    {.criterion = PAYCRIT_NET_PAY, .any = wages | additions | deductions, .ofEmployee = taxes},
    {.criterion = PAYCRIT_ADJUSTED_GROSS, .any = wages, .taxable = additions | deductions},
    {.criterion = PAYCRIT_GROSS_PAY, .any = wages, .taxable = additions},
    {.criterion = PAYCRIT_TAXABLE_ADDITIONS, .taxable = additions},
    {.criterion = PAYCRIT_TAXABLE_DEDUCTIONS, .taxable = deductions},
    {.criterion = PAYCRIT_OTHER_ADDITIONS, .untaxed = additions},
    {.criterion = PAYCRIT_OTHER_DEDUCTIONS, .untaxed = deductions},
    {.criterion = PAYCRIT_SALARIES, .any = Of(PAYITEM_SALARY)},
    {.criterion = PAYCRIT_HOURLY_WAGES, .any = Of(PAYITEM_HOURLY_WAGE)},
    {.criterion = PAYCRIT_COMMISSIONS, .any = Of(PAYITEM_COMMISSION)},
    {.criterion = PAYCRIT_CONTRIBUTIONS, .any = Of(PAYITEM_COMPANY_CONTRIBUTION)},
    {.criterion = PAYCRIT_EMPLOYEE_FEDERAL, .ofEmployee = Of(PAYITEM_FEDERAL_TAX)},
    {.criterion = PAYCRIT_EMPLOYEE_WITHHOLDING, .ofEmployee = Of(PAYITEM_STATE_WITHHOLDING)},
    {.criterion = PAYCRIT_EMPLOYEE_DISABILITY, .ofEmployee = Of(PAYITEM_STATE_DISABILITY)},
    {.criterion = PAYCRIT_EMPLOYEE_UNEMPLOYMENT, .ofEmployee = Of(PAYITEM_STATE_UNEMPLOYMENT)},
    {.criterion = PAYCRIT_COMPANY_FEDERAL, .ofCompany = Of(PAYITEM_FEDERAL_TAX)},
    {.criterion = PAYCRIT_COMPANY_WITHHOLDING, .ofCompany = Of(PAYITEM_STATE_WITHHOLDING)},
    {.criterion = PAYCRIT_COMPANY_DISABILITY, .ofCompany = Of(PAYITEM_STATE_DISABILITY)},
    {.criterion = PAYCRIT_COMPANY_UNEMPLOYMENT, .ofCompany = Of(PAYITEM_STATE_UNEMPLOYMENT)},
    {.criterion = PAYCRIT_EMPLOYEE_OTHER_TAXES, .ofEmployee = Of(PAYITEM_OTHER_TAX)},
    {.criterion = PAYCRIT_COMPANY_OTHER_TAXES, .ofCompany = Of(PAYITEM_OTHER_TAX)},
    {.criterion = PAYCRIT_DIRECT_DEPOSIT, .any = Of(PAYITEM_DIRECT_DEPOSIT)},
    {.criterion = PAYCRIT_ALL_BUT_DIRECT_DEPOSIT, .any = ~Of(PAYITEM_DIRECT_DEPOSIT)},
    {.criterion = PAYCRIT_BONUSES, .any = Of(PAYITEM_BONUS)},
    {.criterion = PAYCRIT_COMPENSATION, .any = wages},
};

// This set and the three below hold criteria, not item types, although they share the type Set.
// They serve the containment table, which is kept by hand beside `members`, so a new criterion may
// need an entry in both.
constexpr Set companyCriteria =
    Of(PAYCRIT_CONTRIBUTIONS, PAYCRIT_COMPANY_FEDERAL, PAYCRIT_COMPANY_WITHHOLDING,
       PAYCRIT_COMPANY_DISABILITY, PAYCRIT_COMPANY_UNEMPLOYMENT, PAYCRIT_COMPANY_OTHER_TAXES);
constexpr Set withheldCriteria =
    Of(PAYCRIT_WITHHELD_TAXES, PAYCRIT_EMPLOYEE_FEDERAL, PAYCRIT_EMPLOYEE_WITHHOLDING,
       PAYCRIT_EMPLOYEE_DISABILITY, PAYCRIT_EMPLOYEE_UNEMPLOYMENT, PAYCRIT_EMPLOYEE_OTHER_TAXES);
constexpr Set wageCriteria = Of(PAYCRIT_SALARIES, PAYCRIT_HOURLY_WAGES, PAYCRIT_COMMISSIONS,
                                PAYCRIT_BONUSES, PAYCRIT_COMPENSATION);
constexpr Set grossCriteria = wageCriteria | Of(PAYCRIT_GROSS_PAY, PAYCRIT_TAXABLE_ADDITIONS);

// The criteria that count as part of another one.
constexpr std::pair<PayItemCritTypeType, Set> contained[] = {
    {PAYCRIT_COMPANY_ITEMS, companyCriteria},
    {PAYCRIT_EMPLOYEE_ITEMS, ~companyCriteria},
    {PAYCRIT_FEDERAL_TAXES, Of(PAYCRIT_EMPLOYEE_FEDERAL, PAYCRIT_COMPANY_FEDERAL)},
    {PAYCRIT_STATE_TAXES,
     Of(PAYCRIT_EMPLOYEE_WITHHOLDING, PAYCRIT_EMPLOYEE_DISABILITY, PAYCRIT_EMPLOYEE_UNEMPLOYMENT,
        PAYCRIT_COMPANY_WITHHOLDING, PAYCRIT_COMPANY_DISABILITY, PAYCRIT_COMPANY_UNEMPLOYMENT)},
    {PAYCRIT_OTHER_TAXES, Of(PAYCRIT_EMPLOYEE_OTHER_TAXES, PAYCRIT_COMPANY_OTHER_TAXES)},
    {PAYCRIT_WITHHELD_TAXES, withheldCriteria},
    {PAYCRIT_NET_PAY,
     withheldCriteria | grossCriteria | Of(PAYCRIT_OTHER_ADDITIONS, PAYCRIT_OTHER_DEDUCTIONS)},
    {PAYCRIT_ADJUSTED_GROSS, grossCriteria},
    {PAYCRIT_GROSS_PAY, grossCriteria},
    {PAYCRIT_COMPENSATION, wageCriteria},
};

// Filter 17 is criterion 13, salaries, and filter 45 is the item with record number 7. The highest
// criterion, 33, gives 37, just below the first record filter, so a criterion above 33 would
// collide with the records.
bool Passes(const CCPayItem& item, int filter) {
    return filter >= firstPayItemRecord
               ? item.GetRecNum() == filter - firstPayItemRecord
               : OVPPayItemInCrit(item, PayItemCritTypeType(filter - firstPayItemCrit));
}

// Tells whether the inner filter can stand for both. An outer record contains nothing but itself,
// an inner record is inside a criterion that its item passes, and two criteria are looked up in
// the table. Inner 17 (salaries) is inside outer 12 (gross pay), as bit 13 is in the set for
// criterion 8.
bool IsInside(int inner, int outer) {
    if (inner < firstPayItemCrit || outer < firstPayItemCrit) return false;
    if (outer >= firstPayItemRecord) return inner == outer;
    if (inner >= firstPayItemRecord) {
        const CCPayItem item(inner - firstPayItemRecord, featurePlain);
        // A record number without an item is inside no criterion.
        return item.IsValid() && Passes(item, outer);
    }
    return std::ranges::any_of(contained, [=](const auto& row) {
        return row.first == outer - firstPayItemCrit && Has(row.second, inner - firstPayItemCrit);
    });
}

}  // namespace

// Joins the sets of the criterion's row that apply to this item, then looks for its type in the
// result. With gross pay a taxable addition passes through `taxable`, but an untaxed one finds the
// empty `untaxed` set and fails.
bool OVPPayItemInCrit(const CCPayItem& item, PayItemCritTypeType criterion) {
    return std::ranges::any_of(members, [&](const auto& row) {
        return row.criterion == criterion &&
               Has(row.any | (item.IsEmployeeItem() ? row.ofEmployee : row.ofCompany) |
                       (item.IsTaxableItem() ? row.taxable : row.untaxed),
                   item.GetPayItemType());
    });
}

// Combining two filters keeps the narrower one and answers 0, or answers 1 if neither contains the
// other. Otherwise the bits of the passing items are filled in.
std::int64_t AnswerPayItemCriteria(const ListMessage& call) {
    const int first = call.Criterion()->code;
    if (call.message == ELMSG_AND_CRITERIA) {
        const int second = call.SecondCriterion()->code;
        if (!IsInside(second, first) && !IsInside(first, second)) return 1;
        // With gross pay (12) and salaries (17) in either order, the result is 17.
        call.CombinedCriterion()->code = IsInside(second, first) ? second : first;
        return 0;
    }
    constexpr int allItems = 1;
    // The code for all items lies below the first criterion, so it is replaced by filter 34, which
    // leaves out direct deposit items.
    const int filter =
        first == allItems ? PAYCRIT_ALL_BUT_DIRECT_DEPOSIT + firstPayItemCrit : first;
    ForEachPayItem(0, [&](const CCPayItem& item) {
        // Bits are numbered by record number. They are set here but not cleared, so the map has to
        // be large enough for the record numbers, and bits that are already set remain.
        if (Passes(item, filter)) SetBitN(call.Bits(), item.GetRecNum());
    });
    return 0;
}
