#include "platform/entryline/sales_transaction.h"

#include "platform/basekit/quantities.h"

void CSalesItemTarget::SetPrice(const BalType& price) {
    SetUnitPrice(price);
    if (price.IsPercentage()) return;
    const bool isReturned = GetTransaction().GetTxnType() == TVIEW_CREDITMEMO;
    BalType quantity = GetQuantity();
    if (quantity.flags & (BalType::blank | BalType::neverSet))
        quantity = isReturned ? BalType_ONE_QUANTITY : BalNegate(BalType_ONE_QUANTITY);
    const __int128_t units =
        __int128_t{quantity.GetUnits()} * price.GetUnits() / BalType::unitsPerWhole;
    const auto kept = static_cast<std::int64_t>(units);
    SetAmount(kept == units ? BalType::FromUnits(kept, 0) : BalType{BalType::overflow, {}});
}

CSalesItemTarget& CSalesTransaction::AddItemLine(const ElementRef& item) {
    CSalesItemTarget& line = Add<CSalesItemTarget>();
    line.SetItem(item);
    line.SetQuantity(refBalEmptyQty);
    return line;
}

std::vector<CSalesItemTarget*> CSalesTransaction::GetItemLines() {
    std::vector<CSalesItemTarget*> found;
    for (int index = 0; index < GetLineCount(); ++index)
        if (auto* line = dynamic_cast<CSalesItemTarget*>(&GetLine(index))) found.push_back(line);
    return found;
}

CTarget& CSalesTransaction::AddLineFor(const TargType& stored) {
    return stored.GetItem().IsValid() ? AddItemLine(stored.GetItem()) : AddLine();
}
