#include "platform/entryline/item_target.h"

#include <cstdlib>

#include "platform/entrymill/unit_conversions.h"
#include "platform/rollbook/list_questions.h"
#include "platform/rollbook/list_search.h"

void CItemTarget::SetUnit(const ElementRef& unit, CBFunctor0 sender) {
    CTarget::SetUnit(unit);
    m_unitListeners.AdviseAllExcept(sender);
}

Util::TString CItemTarget::GetUnitText() const {
    EdListTag* units = EdListTypeToList(OvEnumerations::EL_UNIT);
    if (!units || !GetUnit().IsValid()) return {};
    const auto cells =
        EdListGetDropDownCells(*EdListInstantiateClass(units, GetUnit().GetRecNum(), featurePlain));
    return cells.empty() ? "" : cells.front().c_str();
}

BalType CItemTarget::GetDisplayQty() const {
    return ConvertQtyFromBaseUnitToRelatedUnit(GetQty(), GetUnit());
}

CItemTarget& CTransaction::AddItemTarget(const ElementRef& item) {
    CItemTarget& line = Add<CItemTarget>();
    line.SetItem(item);
    return line;
}

ResultCode CTransaction::CheckItemQty(const CItemTarget&, const ElementRef&, std::int64_t context,
                                      const BalType& quantity) const {
    if (!ValidateAmount(quantity)) return quantityNotAllowed;
    const bool isTooSmall =
        !quantity.IsBlank() && std::abs(quantity.GetUnits()) < std::abs(context);
    return isTooSmall ? TxnResult::lessThanDelivered : Result::ok;
}
