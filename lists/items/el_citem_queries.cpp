// Rows of the item list that are filled from outside: from the answer to the application's item
// query, whose columns are known by their positions, when a barcode moves, and with the time at
// which the file last wrote each item.
#include "lists/items/el_citem.h"
#include "lists/items/item_columns.h"
#include "platform/queryforge/catalogue.h"
#include "platform/rollbook/query_rows.h"
#include "platform/toolbench/dqe_wrapper.h"
#include "platform/toolbench/query_values.h"

namespace {

using Row = ItemListTag;

Row& RowOf(int recNum) { return *reinterpret_cast<Row*>(GetItemListPtr()->GetRow(recNum)); }

const DQE::Source items{"items", ""};
const DQE::ColumnDefinition itemColumns[] = {
    {ItemColumn::recNum, items, "items.recnum"},     {ItemColumn::name, items, "items.name"},
    {ItemColumn::hidden, items, "items.inactive"},   {ItemColumn::deleted, items, "items.deleted"},
    {ItemColumn::type, items, "items.type"},         {ItemColumn::id, items, "items.recnum"},
    {ItemColumn::modified, items, "items.modified"}, {ItemColumn::special, items, "items.special"},
};

constexpr HeaderColumns headerColumns{.recNum = 10,
                                      .parent = 16,
                                      .subLevel = 26,
                                      .deleted = 5,
                                      .toBeDeleted = 6,
                                      .hidden = 8,
                                      .created = 27,
                                      .modified = 12};

// Reads a column as what the member is.
struct Columns {
    const DQE::IDBResultSetRow& from;

    template <std::size_t width>
    void operator()(int column, RowText<width>& text) const {
        text.Set(from.GetText(column).c_str());
    }
    void operator()(int column, DateType32& date) const { date = DMDateType(from.GetText(column)); }
    void operator()(int column, BalType& money) const { money = DMBalType(from.GetText(column)); }
    void operator()(int column, std::uint8_t& flag) const { flag = from.GetBoolean(column); }
    template <class Number>
    void operator()(int column, Number& number) const {
        number = static_cast<Number>(from.GetInteger(column));
    }

    BalType Quantity(int column) const {
        return DMBalType(from.GetText(column), BalType::quantity);
    }
    static constexpr int none = -1;
    BalType Rate(int money, int percentage, int quantity) const {
        const auto text = [&](int column) { return column == none ? "" : from.GetText(column); };
        return DMBalType(text(money), text(percentage), text(quantity));
    }
};

void FillRow(Row& row, const DQE::IDBResultSetRow& from) {
    const Columns take{from};
    row.assemblyBuildPoint = take.Quantity(0);
    take(1, row.invAccnt);
    take(2, row.cogsAccnt);
    row.depositType = from.GetSmallInteger(3) & 1;
    take(4, row.longDesc);
    row.isGroup = from.GetBoolean(7);
    row.isPassedThru = from.GetBoolean(9);
    row.type = from.GetSmallInteger(11) & 0xF;
    take(13, row.name);
    row.qtyOnHand = take.Quantity(14);
    row.qtyOnOrder = take.Quantity(15);
    take(17, row.postAccnt);
    row.printSubs = from.GetBoolean(18);
    take(19, row.purchaseDesc);
    row.reorderPoint = take.Quantity(20);
    row.qtyOnSalesOrder = take.Quantity(21);
    row.salesPrice = take.Rate(22, 23, 24);
    row.special = from.GetSmallInteger(25) & 7;
    take(28, row.isAmountInclTax);
    take(29, row.isUsedOnPurchTrans);
    take(30, row.salesTaxReturnLine);
    take(31, row.purchTaxCode);
    row.grossSalesPrice = take.Rate(32, 33, 34);
    row.grossUnitCost = take.Rate(35, take.none, 36);
    take(37, row.purchaseDate);
    take(38, row.assetNum);
    row.unitCost = take.Rate(39, take.none, 40);
    take(41, row.salesTaxCode);
    take(42, row.paymentMethod);
    take(43, row.taxAgency);
    take(44, row.prefVendor);
    take(45, row.wasImported);
    take(46, row.isAssetNew);
    take(47, row.costBasis);
    take(48, row.accDepr);
    take(49, row.unrecBasis);
    take(50, row.saleDate);
    take(51, row.location);
    take(52, row.assetDescription);
    row.avgCost = take.Quantity(53);
    take(54, row.notes);
    take(55, row.poNum);
    take(56, row.saleExpense);
    take(57, row.serialNum);
    take(58, row.subCount);
    take(59, row.vendorMfg);
    take(60, row.warrantyExp);
    take(61, row.manPartNum);
    row.qtyToBeBuilt = take.Quantity(62);
    row.qtyRequiredByBuilds = take.Quantity(63);
    take(64, row.unitSet);
    take(66, row.externalIdent);
    take(67, row.hasAttachments);
    // The answer has no column for the landed cost, which stays as it is.
    row.markup = take.Rate(68, 69, take.none);
    take(70, row.markupAction);
    take(71, row.serialDuplicateWarn);
    take(72, row.serialBlankWarn);
    take(73, row.serialNotExistWarn);
    take(74, row.itemClass);
    take(76, row.barcode);
    row.reorderInventoryQnty = take.Quantity(77);
    row.reorderAssemblyQnty = take.Quantity(78);
    row.beforeOverrideUnitCost = take.Quantity(79);
    take(80, row.prefCostOverride);
    take(81, row.prefAssemblyMarkup);
    take(82, row.subTotalFields);
    take(83, row.subTotalFieldsMultiplier);
    take(84, row.serialLotMandatory);
    take(85, row.serialLotEnabled);
    take(86, row.expirationDateState);
    take(87, row.category);
}

}  // namespace

Util::Status CItem::PopulateCacheForRecord(const DQE::IDBResultSetRow& from) {
    return EdListFillRowFrom(GetItemListPtr(), from, headerColumns,
                             [&](int recNum) { FillRow(RowOf(recNum), from); });
}

void CItem::ChangeBarcodeCache(OvEnumerations::EdListTypeType edlistType, int recNum,
                               const char* barcode) {
    if (!Util::Ops::Verify(edlistType == OvEnumerations::EL_ITEM, "edlistType == EL_ITEM")) return;
    if (recNum >= 1 && recNum <= GetItemListPtr()->GetFileCount())
        RowOf(recNum).barcode.Set(barcode);
}

// A row that was read or written since the last query has the later time in its header.
std::int64_t CItem::GetInternalDbModTimeStamp() const {
    return std::max(GetRow()->dbModified, GetRow()->header.modified);
}

bool CItem::UpdateListWithInternalDbModTime(short view) {
    DQEWrapper query;
    query.SetSelect(ItemColumn::id);
    query.SetSelect(ItemColumn::modified);
    if (view > 0) query.SetStatement(ItemColumn::type, DQE::equal, view - 1);
    if (query.DoQuery().Failed()) return false;
    for (bool more = query.First(); more; more = query.Next()) {
        const int recNum = query.GetInteger(0);
        if (EdListGetElementHeader(GetItemListPtr(), recNum)) {
            RowOf(recNum).dbModified = query.GetInteger(1);
        }
    }
    return query.GetStatus().Succeeded();
}
