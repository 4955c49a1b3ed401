// Payroll items: what a paycheck is made of, from the salary to the taxes. This is what the chart
// of accounts asks of them; a payroll item has no rates and no edit form yet.
#pragma once

#include "frame/empty_list.h"
#include "frame/registry.h"

DECLARE_ELEMENT_CLASS(CAccnt);

enum PayItemTypeType : std::int32_t {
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
};

struct PayItemType {
    char name[32] = {};
    PayItemTypeType type = PAYITEM_SALARY;
    std::uint8_t deleted = 0;
    std::uint8_t hidden = 0;
    std::uint8_t toBeDeleted = 0;
    std::uint8_t reserved = 0;
    std::int16_t delCount = 0;
    std::uint8_t reservedToo[2] = {};
    std::int32_t timeStamp = 0;
    std::int32_t modTimeStamp = 0;
    // Record numbers of accounts.
    std::int32_t expenseAccount = 0;
    std::int32_t liabilityAccount = 0;
    std::int32_t transactionCount = 0;
};

struct PayItemRow {
    EdListItemHdrTag header;
    char name[32];
    std::int32_t type;
    std::int32_t expenseAccount;
    std::int32_t liabilityAccount;
};
static_assert(sizeof(PayItemRow) <= 136);

class CCPayItem : public WindowlessElement<CCPayItem, PayItemType, PayItemRow, GetPayItemListPtr> {
  public:
    using WindowlessElement::WindowlessElement;
    static constexpr char holderCheck[] = "m_pPayItem != 0";

    LIST_FIELD(PayItemType, type, PayItemTypeBinder, AnyValue);
    short GetAbstractType() const override { return static_cast<short>(GetPayItemType()); }
    LIST_REFERENCE(ExpenseAccount, CAccnt, expenseAccount, ExpenseAccountBinder, AnyValue);
    LIST_REFERENCE(LiabilityAccount, CAccnt, liabilityAccount, LiabilityAccountBinder, AnyValue);
};

// Whether a payroll item uses the account. Without integrated payroll it says so itself when
// `showMessages` is set, and clears it.
bool OVPayAccntInUse(const CAccnt& account, unsigned char* showMessages);

ListOrder::Key PayItemViewKey;
inline constexpr ListOrder PayItemViewCompare{PayItemViewKey};
inline constexpr ListOrder PayItemNameCompare = CompareByName;
ListProcedure PayItemProc;

extern template class RefCountedRecord<PayItemType>;
extern template class ListElement<CCPayItem, PayItemType, PayItemRow, GetPayItemListPtr>;
extern template class WindowlessElement<CCPayItem, PayItemType, PayItemRow, GetPayItemListPtr>;
