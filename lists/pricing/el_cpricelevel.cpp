#include "lists/pricing/el_cpricelevel.h"

#include "platform/rollbook/columns.h"

template struct ElementClass<CPriceLevel>;
template class RefCountedRecord<PriceLevelType>;
template class ListElement<CPriceLevel, PriceLevelType, PriceLevelRow, GetPriceLevelListPtr>;
template class WindowlessElement<CPriceLevel, PriceLevelType, PriceLevelRow, GetPriceLevelListPtr>;

namespace {

using Record = PriceLevelType;
using Row = PriceLevelRow;
using Engine = EngineColumns<Record>;

// clang-format off
constexpr auto layout = RecordLayout(
    COLUMN(name, "name"),
    Engine::Usual(),
    COLUMN(type, "type"),
    COLUMN(currency, "currency_id").Names(OvEnumerations::EL_CURRENCY));
// clang-format on

}  // namespace

constinit const DataListInfo priceLevelInfo(layout);

std::int64_t PriceLevelProc(EdListTag* list, short view, EdProcMsgType message, std::int64_t lData1,
                            std::int64_t lData2, std::int64_t lData3) {
    return WindowlessListProcedure<CPriceLevel>({list, view, message, lData1, lData2, lData3});
}

constinit const ListDescription priceLevelList{
    .type = OvEnumerations::EL_PRICE_LEVEL,
    .name = "PriceLevels",
    .table = "price_levels",
    .id = 41,
    .rowSize = sizeof(PriceLevelRow),
    .nameLength = 31,
    .records = 20,
    .layout = &priceLevelInfo,
    .orders = {.view = PriceLevelCompare,
               .name = PriceLevelNameCompare,
               .qualified = PriceLevelCompare},
    .procedure = PriceLevelProc,
};
