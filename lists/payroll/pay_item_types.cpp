#include "lists/payroll/pay_item_types.h"

#include <algorithm>
#include <vector>

#include "lists/payroll/el_cpitm.h"

using namespace OvEnumerations;

namespace {

enum Trait : unsigned {
    picksTracking = 1,  // the user chooses the W-2 tracking
    liability = 2,
    tax = 4,
    perState = 8,
    twoItems = 16,
    quantity = 32,
    gross = 64,
};
// The company, the employee, or either of them.
enum Party { C, E, X };

constexpr PayItemTypeType listOrder[] = {
    PAYITEM_SALARY,
    PAYITEM_HOURLY_WAGE,
    PAYITEM_COMMISSION,
    PAYITEM_BONUS,
    PAYITEM_ADDITION,
    PAYITEM_DEDUCTION,
    PAYITEM_COMPANY_CONTRIBUTION,
    PAYITEM_FEDERAL_TAX,
    PAYITEM_STATE_WITHHOLDING,
    PAYITEM_STATE_DISABILITY,
    PAYITEM_STATE_UNEMPLOYMENT,
    PAYITEM_OTHER_TAX,
    PAYITEM_DIRECT_DEPOSIT,
};

// The members of a group follow each other in the list, but for one.
constexpr struct {
    PayItemTypeType group, first, last, further = first;
} groups[] = {
    {PAYITEMS_WITH_TAX_LIST, PAYITEM_ADDITION, PAYITEM_COMPANY_CONTRIBUTION},
    {PAYITEMS_COMPENSATION, PAYITEM_SALARY, PAYITEM_BONUS},
    {PAYITEMS_WITH_LIABILITY, PAYITEM_DEDUCTION, PAYITEM_DIRECT_DEPOSIT},
    {PAYITEMS_BUT_COMPENSATION, PAYITEM_ADDITION, PAYITEM_DIRECT_DEPOSIT},
    {PAYITEMS_ADDITION_OR_DEDUCTION, PAYITEM_ADDITION, PAYITEM_DEDUCTION},
    {PAYITEMS_WITH_TAX_LIST_OR_OTHER_TAX, PAYITEM_ADDITION, PAYITEM_COMPANY_CONTRIBUTION,
     PAYITEM_OTHER_TAX},
    {PAYITEMS_SALARY_OR_WAGE, PAYITEM_SALARY, PAYITEM_HOURLY_WAGE},
    {PAYITEMS_COMMISSION_OR_BONUS, PAYITEM_COMMISSION, PAYITEM_BONUS},
};

}  // namespace

struct CPayItemTypeType::Row {
    struct Prompt {
        short employee, company;
        short For(bool isEmployeeRec) const { return isEmployeeRec ? employee : company; }
    };

    struct {
        short fromStart, otherwise;
    } firstPane;
    Prompt name, example;
    short agencyText, liabilityText, expenseText, taxesText, reducingText;
    struct {
        int company, employee;
    } tracking;
    struct {
        short amount, limit;
    } kinds;
    Party paidBy, itemOf;
    unsigned traits;
};

const CPayItemTypeType::Row& CPayItemTypeType::RowOf(PayItemTypeType type) {
    // clang-format off
    static constexpr Row rows[] = {
        // first pane    name      example    agency, liability,  W-2     kinds  paid by, item of
        //                                    expense, taxes, less
        {{29605, 29608}, { 0,  4}, {  0,  47},  0,  0,  48,  0,  0, { 1,  1}, {0, 0}, C, E, gross},
        {{29605, 29608}, { 0, 10}, {  0,  49},  0,  0,  50,  0,  0, { 1,  1}, {0, 0}, C, E, quantity | gross},
        {{29605, 29608}, { 0,  6}, {  0,  51},  0,  0,  52,  0,  0, { 1,  1}, {1, 1}, C, E, quantity | gross},
        {{29608, 29608}, { 0,  7}, {  0,  58},  0,  0,  59, 60,  0, { 0,  0}, {1, 1}, C, E, picksTracking | gross},
        {{29609, 29609}, { 9,  0}, { 61,   0}, 62, 63,   0, 64,  0, { 0,  0}, {1, 1}, E, E, picksTracking | liability | gross},
        {{29608, 29608}, { 0,  8}, {  0,  53}, 56, 54,  55, 57,  0, { 0,  0}, {1, 1}, C, C, picksTracking | liability | gross},
        {{    0,     0}, { 0,  0}, {  0,   0},  0,  0,   0,  0,  0, { 0,  0}, {0, 0}, C, C, 0},
        {{29609, 29609}, {11,  0}, { 21,   0}, 22, 23,   0, 24, 25, { 0, 26}, {0, 0}, E, E, liability | tax | perState},
        {{29618, 29618}, {12, 16}, { 33,  34}, 35, 36,  37, 38, 39, {42, 27}, {1, 1}, X, X, liability | tax | perState | twoItems},
        {{29618, 29618}, {13, 17}, { 26,  27}, 28, 29,  30, 31, 32, {43, 28}, {2, 1}, X, X, liability | tax | perState | twoItems},
        {{29604, 29618}, {14, 18}, { 40,  41}, 42, 43,  44, 45, 46, { 0, 17}, {1, 1}, X, X, liability | tax},
        {{29609, 29609}, { 0,  0}, { 88,   0},  0, 89,   0,  0,  0, { 0,  0}, {0, 0}, E, E, liability},
        {{29605, 29608}, { 0, 98}, {  0,  99},  0,  0, 100,  0,  0, { 1,  1}, {1, 1}, C, E, gross},
        {{29607, 29607}, { 0,  0}, {  0,   0},  0,  0,   0,  0,  0, { 0,  0}, {0, 0}, C, C, 0},
        {{29605, 29605}, { 0,  0}, {  0,   0},  0,  0,   0,  0,  0, { 0,  0}, {0, 0}, C, C, 0},
        {{29630, 29630}, { 0,  0}, {  0,   0},  0,  0,   0,  0,  0, { 0,  0}, {0, 0}, C, C, 0},
        {{29606, 29606}, { 0,  0}, {  0,   0},  0,  0,   0,  0,  0, { 0,  0}, {0, 0}, C, C, 0},
        {{29607, 29607}, { 0,  0}, {  0,   0},  0,  0,   0,  0,  0, { 0,  0}, {0, 0}, C, C, 0},
        {{    0,     0}, { 0,  0}, {  0,   0},  0,  0,   0,  0,  0, { 0,  0}, {0, 0}, C, C, 0},
        {{29642, 29642}, { 0,  0}, {  0,   0},  0,  0,   0,  0,  0, { 0,  0}, {0, 0}, C, C, 0},
        {{    0,     0}, { 0,  0}, {  0,   0},  0,  0,   0,  0,  0, { 0,  0}, {0, 0}, C, C, 0},
        {{29605, 29608}, { 0, 10}, {  0, 101},  0,  0,  50,  0,  0, { 1,  1}, {0, 0}, C, E, quantity | gross},
    };
    // clang-format on
    static constexpr Row unknown{{commonPane, commonPane}, {}, {}, 0, 0, 0, 0, 0, {}, {}, C, C, 0};
    return type >= 0 && type < std::ssize(rows) ? rows[type] : unknown;
}

const CPayItemTypeType::Row& CPayItemTypeType::RowOf(SpecialPayItemType special) {
    // clang-format off
    static constexpr Row rows[] = {
        {{    0,     0}, { 0,  0}, {  0,   0},  0,  0,   0,  0,  0, { 0,  0}, {0, 0}, X, C, 0},
        {{29610, 29610}, { 3, 19}, {  0,   0}, 74, 75,  76, 77, 78, {41,  0}, {1, 1}, C, C, twoItems},
        {{29610, 29610}, { 5, 15}, {  0,   0}, 79, 80,  81, 82, 83, {40,  0}, {1, 1}, C, C, twoItems},
        {{29610, 29610}, { 3, 19}, {  0,   0}, 74, 75,  76, 77, 78, { 0, 23}, {1, 1}, E, E, twoItems},
        {{29610, 29610}, { 5, 15}, {  0,   0}, 79, 80,  81, 82, 83, { 0, 22}, {1, 1}, E, E, twoItems},
        {{29609, 29609}, { 1,  0}, {  0,   0}, 84, 85,   0, 86, 87, { 0, 20}, {0, 0}, E, E, 0},
        {{29608, 29608}, { 0,  2}, {  0,   0}, 69, 70,  71, 72, 73, {44,  0}, {1, 1}, C, C, 0},
        {{29605, 29608}, {35,  4}, {  0,  47},  0,  0,  48,  0,  0, { 1,  1}, {0, 0}, C, E, gross},
        {{29608, 29608}, {13,  4}, {  0,  91},  0,  0,  48,  0,  0, { 1,  1}, {0, 0}, C, E, gross},
        {{29608, 29608}, {15,  4}, {  0,  92},  0,  0,  48,  0,  0, { 1,  1}, {0, 0}, C, E, gross},
        {{29608, 29608}, {14, 10}, {  0,  93},  0,  0,  50,  0,  0, { 1,  1}, {0, 0}, C, E, quantity | gross},
        {{29608, 29608}, {16, 10}, {  0,  94},  0,  0,  50,  0,  0, { 1,  1}, {0, 0}, C, E, quantity | gross},
        {{29609, 29609}, {20,  0}, {  0,   0}, 65, 66,   0, 67, 68, { 0,  5}, {0, 0}, E, E, 0},
        {{29609, 29609}, {90,  0}, { 88,   0},  0, 89,   0,  0,  0, { 0,  0}, {0, 0}, E, E, 0},
    };
    // clang-format on
    return special >= 0 && special < std::ssize(rows) ? rows[special] : RowOf(PAYITEM_ANY);
}

const CPayItemTypeType::Row& CPayItemTypeType::GetRow() const {
    return m_type == PAYITEM_FEDERAL_TAX ? RowOf(m_special) : RowOf(m_type);
}

const CPayItemTypeType::Row& CPayItemTypeType::TakeTypeOf(const CCPayItem& item) {
    *this = item.GetTypeInfo();
    return GetRow();
}

bool CPayItemTypeType::IsCompensation() const {
    return DoPayItemTypesMatch(m_type, PAYITEMS_COMPENSATION);
}
bool CPayItemTypeType::IsTax() const {
    return m_type == PAYITEM_FEDERAL_TAX || RowOf(m_type).traits & tax;
}
bool CPayItemTypeType::IsStateRec() const { return RowOf(m_type).traits & perState; }
bool CPayItemTypeType::NeedsLiability() const {
    return m_type == PAYITEM_FEDERAL_TAX || RowOf(m_type).traits & liability;
}
PaidByType CPayItemTypeType::PaidBy() const { return static_cast<PaidByType>(GetRow().paidBy); }
bool CPayItemTypeType::IsPaidByEmployee(bool entered) const {
    return PaidBy() == paidByEither ? entered : PaidBy() == paidByEmployee;
}
IsEmpItemType CPayItemTypeType::IsEmployeeItem() const {
    return static_cast<IsEmpItemType>(GetRow().itemOf);
}
bool CPayItemTypeType::GetBasedOnQuantity() const { return GetRow().traits & quantity; }
bool CPayItemTypeType::GetAdjustGross() const { return GetRow().traits & gross; }
bool CPayItemTypeType::CanHaveTwoRecord() const { return GetRow().traits & twoItems; }
short CPayItemTypeType::GetExpenseDescriptionID() const { return GetRow().expenseText; }

bool CPayItemTypeType::GetTaxTracking(bool isEmployeeRec, W2TrackingTypeType& tracking) const {
    const Row& row = GetRow();
    if (row.traits & picksTracking) return false;
    tracking = static_cast<W2TrackingTypeType>(isEmployeeRec ? row.tracking.employee
                                                             : row.tracking.company);
    return true;
}

bool CPayItemTypeType::NeedsAmountAndLimit(short* amountKind, short* limitKind) const {
    const bool hasNone = m_special == SPECIAL_PAY_WITHOUT_AMOUNT;
    *amountKind = hasNone ? 0 : GetRow().kinds.amount;
    *limitKind = hasNone ? 0 : GetRow().kinds.limit;
    return *amountKind != 0 || *limitKind != 0;
}

short CPayItemTypeType::GetStrId() const {
    constexpr short names[] = {1, 4, 7, 8, 9, 10, 11, 12, 13, 14, 15, 16, 17};
    return m_type >= 0 && m_type < std::ssize(names) ? names[m_type] : 0;
}

short CPayItemTypeType::GetFirstPane(bool fromStart) const {
    const bool byKind = IsSpecial() && !IsDirDep() && m_special != SPECIAL_PAY_WITHOUT_AMOUNT;
    const Row& row = byKind ? RowOf(m_special) : GetRow();
    return fromStart ? row.firstPane.fromStart : row.firstPane.otherwise;
}

short CPayItemTypeType::GetNameTitle(const CCPayItem& item, short& example, bool overtime) {
    const bool isEmployeeRec = item.GetIsEmployeeRec();
    const Row* named = &TakeTypeOf(item);
    if (IsSpecial() && m_special != SPECIAL_PAY_WITHOUT_AMOUNT) named = &RowOf(m_special);
    const Row* shown = named;
    if (overtime && !IsSpecial() && m_type != PAYITEM_FEDERAL_TAX) {
        shown = &RowOf(PAYITEM_OVERTIME);
        if (isEmployeeRec) named = shown;
    }
    example = shown->example.For(isEmployeeRec);
    return named->name.For(isEmployeeRec);
}

short CPayItemTypeType::GetTaxIDTitle(const CCPayItem& item, short& liabilityText) {
    const Row& row = TakeTypeOf(item);
    liabilityText = row.liabilityText;
    return row.agencyText;
}

short CPayItemTypeType::GetTaxListTitle(const CCPayItem& item) {
    return TakeTypeOf(item).taxesText;
}

short CPayItemTypeType::GetDeductListTitle(const CCPayItem& item) {
    return TakeTypeOf(item).reducingText;
}

bool DoPayItemTypesMatch(PayItemTypeType type, PayItemTypeType criterion) {
    if (type == criterion) return true;
    const bool isGroup = std::ranges::any_of(groups, [&](auto& g) { return g.group == criterion; });
    return isGroup && type >= PAYITEM_SALARY && type <= PAYITEM_BONUS &&
           ComparePayItemTypeOrder(static_cast<short>(criterion), static_cast<short>(type)) == 0;
}

short PayItemTypeSortOrder(short type) {
    return static_cast<short>(std::ranges::find(listOrder, type) - std::begin(listOrder));
}

short ComparePayItemTypeOrder(short a, short b) {
    if (a == PAYITEM_ANY) return 0;
    short first = a, last = a;
    for (const auto& known : groups) {
        if (known.group != a) continue;
        if (b == known.further) return 0;
        first = static_cast<short>(known.first);
        last = static_cast<short>(known.last);
    }
    const short rank = PayItemTypeSortOrder(b);
    return rank < PayItemTypeSortOrder(first) ? 1 : rank > PayItemTypeSortOrder(last) ? -1 : 0;
}
