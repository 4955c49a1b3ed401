// The kinds of payroll items. Nearly all that depends on an item's type, from who pays it to what
// the wizard asks about it, stands in two tables: one of the types, and one of the special kinds
// that tell federal taxes and other predefined items apart. CPayItemTypeType reads them.
#pragma once

#include <cstdint>

#include "platform/wageworks/tax_tracking.h"

class CCPayItem;

enum PayItemTypeType : std::int32_t {
    PAYITEM_ANY = -1,
    PAYITEM_SALARY = 0,
    PAYITEM_HOURLY_WAGE = 1,
    PAYITEM_COMMISSION = 2,
    PAYITEM_ADDITION = 3,
    PAYITEM_DEDUCTION = 4,
    PAYITEM_COMPANY_CONTRIBUTION = 5,
    PAYITEM_FEDERAL_TAX = 6,
    PAYITEM_STATE_WITHHOLDING = 7,
    PAYITEM_STATE_DISABILITY = 8,
    PAYITEM_STATE_UNEMPLOYMENT = 9,
    PAYITEM_OTHER_TAX = 10,
    PAYITEM_DIRECT_DEPOSIT = 11,
    PAYITEM_BONUS = 12,
    // Groups of types, by which items are searched and filtered.
    PAYITEMS_WITH_TAX_LIST = 13,
    PAYITEMS_COMPENSATION = 14,
    PAYITEMS_WITH_LIABILITY = 15,
    PAYITEMS_BUT_COMPENSATION = 16,
    PAYITEMS_ADDITION_OR_DEDUCTION = 17,
    PAYITEMS_WITH_TAX_LIST_OR_OTHER_TAX = 18,
    PAYITEMS_SALARY_OR_WAGE = 19,
    PAYITEMS_COMMISSION_OR_BONUS = 20,
    // No item has it: it stands for the words that the wizard has for overtime.
    PAYITEM_OVERTIME = 21,
};

namespace OvEnumerations {
enum SpecialPayItemType : std::int32_t {
    SPECIAL_PAY_NONE = 0,
    SPECIAL_PAY_MEDICARE_COMPANY = 1,
    SPECIAL_PAY_SOCIAL_SECURITY_COMPANY = 2,
    SPECIAL_PAY_MEDICARE_EMPLOYEE = 3,
    SPECIAL_PAY_SOCIAL_SECURITY_EMPLOYEE = 4,
    SPECIAL_PAY_FEDERAL_WITHHOLDING = 5,
    SPECIAL_PAY_FEDERAL_UNEMPLOYMENT = 6,
    SPECIAL_PAY_SALARY = 7,
    SPECIAL_PAY_SICK_SALARY = 8,
    SPECIAL_PAY_VACATION_SALARY = 9,
    SPECIAL_PAY_SICK_HOURLY = 10,
    SPECIAL_PAY_VACATION_HOURLY = 11,
    SPECIAL_PAY_EARNED_INCOME_CREDIT = 12,
    SPECIAL_PAY_DIRECT_DEPOSIT = 13,
    SPECIAL_PAY_WITHOUT_AMOUNT = 14,
};
}  // namespace OvEnumerations

constexpr bool IsKindOfFederalTax(OvEnumerations::SpecialPayItemType kind) {
    using namespace OvEnumerations;
    return kind == SPECIAL_PAY_EARNED_INCOME_CREDIT ||
           (kind >= SPECIAL_PAY_MEDICARE_COMPANY && kind <= SPECIAL_PAY_FEDERAL_UNEMPLOYMENT);
}

// With "either", each item says it itself.
enum PaidByType : std::int32_t { paidByCompany = 0, paidByEmployee = 1, paidByEither = 2 };
enum IsEmpItemType : std::int32_t { companyItem = 0, employeeItem = 1, eitherItem = 2 };
enum QtyHrsWorked : std::int32_t {
    quantityIsNoHours = 0,
    quantityIsHoursWorked = 1,
    quantityIsHoursPaid = 2,  // sick and vacation hours too
};

// String lists of this library's own module.
namespace PayItemStrings {
inline constexpr int types = 10050;
inline constexpr int defaultNames = 10060;
inline constexpr int prompts = 10070;
}  // namespace PayItemStrings

class CPayItemTypeType {
  public:
    // The first pane of the types that have none of their own in the wizard.
    static constexpr short commonPane = 29618;

    CPayItemTypeType(PayItemTypeType type,
                     OvEnumerations::SpecialPayItemType special = OvEnumerations::SPECIAL_PAY_NONE)
        : m_type(type), m_special(special) {}

    PayItemTypeType GetType() const { return m_type; }
    bool IsSpecial() const { return m_special != OvEnumerations::SPECIAL_PAY_NONE; }
    bool IsCompensation() const;
    bool IsDirDep() const { return m_type == PAYITEM_DIRECT_DEPOSIT; }
    bool IsTax() const;
    // Whether there is an item of the type for each state.
    bool IsStateRec() const;
    bool NeedsLiability() const;
    PaidByType PaidBy() const;
    // As the type has it, or else as it is entered.
    bool IsPaidByEmployee(bool entered) const;
    IsEmpItemType IsEmployeeItem() const;
    bool GetBasedOnQuantity() const;
    bool GetAdjustGross() const;
    // One for the employee's part and one for the company's.
    bool CanHaveTwoRecord() const;
    QtyHrsWorked GetQuantityIsHrs() const { return quantityIsNoHours; }
    // False, and `tracking` as it was, where the user chooses it.
    bool GetTaxTracking(bool isEmployeeRec, W2TrackingTypeType& tracking) const;
    // Each is 0 where the type has none.
    bool NeedsAmountAndLimit(short* amountKind, short* limitKind) const;
    // The type's name in PayItemStrings::types; 0 for a group.
    short GetStrId() const;

    // For the wizard. Texts are entries of PayItemStrings::prompts, or 0. Those that take an item
    // make this stand for the item's type first.
    short GetFirstPane(bool fromStart) const;
    short GetExpenseDescriptionID() const;
    short GetNameTitle(const CCPayItem& item, short& example, bool overtime);
    short GetTaxIDTitle(const CCPayItem& item, short& liabilityText);
    short GetTaxListTitle(const CCPayItem& item);
    short GetDeductListTitle(const CCPayItem& item);

  private:
    struct Row;
    static const Row& RowOf(PayItemTypeType type);
    static const Row& RowOf(OvEnumerations::SpecialPayItemType special);
    // That of the special kind for a federal tax, else that of the type.
    const Row& GetRow() const;
    const Row& TakeTypeOf(const CCPayItem& item);

    PayItemTypeType m_type;
    OvEnumerations::SpecialPayItemType m_special;
};

// Whether the type is the criterion, or belongs to it if that is a group.
bool DoPayItemTypesMatch(PayItemTypeType type, PayItemTypeType criterion);
// The place of a type in the list, from 0 on; what is no type of an item comes last.
short PayItemTypeSortOrder(short type);
// 1 when `b` stands before `a` in the list, -1 when after, else 0. `a` may be a group.
short ComparePayItemTypeOrder(short a, short b);
