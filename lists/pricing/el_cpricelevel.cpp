#include "lists/pricing/el_cpricelevel.h"

template class RefCountedRecord<PriceLevelType>;
template class ListElement<CPriceLevel, PriceLevelType, PriceLevelRow, GetPriceLevelListPtr, 2>;
template class WindowlessElement<CPriceLevel, PriceLevelType, PriceLevelRow, GetPriceLevelListPtr,
                                 2>;

namespace {

using Record = PriceLevelType;
using Row = PriceLevelRow;

constexpr auto fields = SmallRecordFields<Record, Row>(
    ROW_FIELD(integer32, 0, type, "type"),
    ROW_FIELD(integer32, OvEnumerations::EL_CURRENCY, currency, "currency_id"));

}  // namespace

constinit const DataListInfo priceLevelInfo(fields.data(), sizeof(Record));

std::int64_t PriceLevelProc(EdListTag* list, short view, EdProcMsgType message, std::int64_t lData1,
                            std::int64_t lData2, std::int64_t lData3) {
    return WindowlessListProcedure<CPriceLevel>(list, view, message, lData1, lData2, lData3);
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
