/*
 * Builds W-2 tracking names and pick lists from the tax tables. CW2TrackTypeList makes a new list
 * at each call, while the single CPayItemTaxTrackingList asks it once per item type and shares the
 * result.
 */
#include "platform/wageworks/tracking_lists.h"

#include <algorithm>

#include "platform/wagedepot/payroll_texts.h"
#include "platform/wageworks/tax_table.h"

namespace {

std::unique_ptr<CPayItemTaxTrackingList> instance;

}  // namespace

std::string CW2TrackTypeList::GetW2NameForType(W2TrackingTypeType tracking) {
    constexpr int noTracking = 300;
    // W2_NONE is named before the tax tables are asked, so it has a text even without them.
    if (tracking == W2_NONE) return Text(Strings::payrollLabels, noTracking);
    const CTaxTable* table = CTaxTable::GetTaxTable();
    const CTaxTrackInfo* info = table ? table->FindTracking(tracking) : nullptr;
    return info ? info->name : "";
}

std::unique_ptr<PickListTag> CW2TrackTypeList::BuildW2TrackingPickList(int itemType) {
    const CTaxTable* table = CTaxTable::GetTaxTable();
    if (!table) return nullptr;
    auto list = PickListNew();
    list->entries.push_back({W2_NONE, GetW2NameForType(W2_NONE)});
    for (const CTaxTrackInfo& info : table->GetTrackings()) {
        // A negative item type skips the filter. W2_NONE was added above, so it is offered even
        // when no tracking fits the type.
        if (itemType < 0 || std::ranges::count(info.itemTypes, itemType) > 0) {
            list->entries.push_back({info.tracking, info.name});
        }
    }
    return list;
}

CPayItemTaxTrackingList& CPayItemTaxTrackingList::Instance() {
    if (!instance) instance = std::make_unique<CPayItemTaxTrackingList>();
    return *instance;
}

// Lists already handed out live on with their holders; the next Instance() starts with none.
void CPayItemTaxTrackingList::Destroy() { instance.reset(); }

std::shared_ptr<PickListTag> CPayItemTaxTrackingList::GetPickList(int itemType) {
    std::shared_ptr<PickListTag>& list = m_lists[itemType];
    // Without tax tables the entry stays null, so a later call tries again.
    if (!list) list = CW2TrackTypeList::BuildW2TrackingPickList(itemType);
    return list;
}
