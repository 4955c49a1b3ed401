// What follows from the fields of a line.
#include "platform/entrymill/transactions.h"
#include "platform/entrymill/unit_conversions.h"
#include "platform/rollbook/list_search.h"

const BalType BalType_ONE_QUANTITY = QntyCreate(BalType::positive, 1, 0);

ElementRef TargType::GetNameAs(TargNameType type) const {
    EdListTag* names = EdListTypeToList(OvEnumerations::EL_NAME);
    const auto isOfType = [&](const ElementRef& name) {
        if (!names || !name.IsValid()) return false;
        const auto element = EdListInstantiateClass(names, name.GetRecNum(), featurePlain);
        return element && ConvertNameTypeToTargNameType(element->GetAbstractType()) == type;
    };
    if (isOfType(m_Name)) return m_Name;
    const ElementRef other = GetSiblingName();
    return isOfType(other) ? other : ElementRef(OvEnumerations::EL_NAME);
}

bool TargType::IsBlank() const {
    return !m_Accnt.IsValid() && !m_Name.IsValid() && !m_Item.IsValid() && !m_PayItem.IsValid() &&
           m_Amount.IsZero() && m_ForeignAmount.IsZero() && m_Quantity.IsZero() &&
           m_StrMemo.empty();
}

BalType TargType::GetOpenQty() const {
    const BalType open = BalSubtract(m_Quantity, m_DeliveredQty);
    // More may have been delivered than was ordered.
    const bool isDone = m_ManuallyClosed || open.IsNegative() != m_Quantity.IsNegative();
    return isDone ? QntyCreate(BalType::positive, 0, 0) : open;
}

// A line that only has a value or a cost has a blank quantity that counts as none.
BalType TargType::GetQuantityHeuristic() const {
    if (!m_Quantity.IsNeverSet() || !m_Item.IsValid()) return m_Quantity;
    const BalType& amount = m_ForeignAmount.IsBlank() ? m_Amount : m_ForeignAmount;
    if (amount.IsZero()) return m_Quantity;
    const bool goesOut = amount.IsNegative() != m_UnitPrice.IsNegative();
    return goesOut ? BalNegate(OneOf(m_Unit)) : OneOf(m_Unit);
}
