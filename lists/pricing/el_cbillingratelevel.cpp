/*
 * Works out what a service is charged at under a billing rate level, and changes, checks, shows
 * and describes such levels. The type decides where a rate comes from: a fixed level answers from
 * its own record, a per-item level from prices kept by item record number. Changes take two
 * routes. The methods that take a CItem alter a pending row, which is written when the level is
 * saved, while the setter that takes a record number goes to the stored prices. The constants at
 * both ends describe the record to the list engine, and must agree with the structs in the record
 * header.
 */
#include "lists/pricing/el_cbillingratelevel.h"

#include "lists/items/el_citem.h"
#include "platform/rollbook/columns.h"
#include "platform/toolbench/currency_format.h"
#include "platform/toolbench/ulist.h"

template struct ElementClass<CBillingRateLevel>;
// The header declares this template and the next one extern, so other files rely on the
// instantiations made here and wouldn't link without them.
template class RefCountedRecord<BillingRateLevelInternalDataType>;
template class ListElement<CBillingRateLevel, BillingRateLevelInternalDataType, BillingRateLevelRow,
                           GetBillingRateLevelListPtr>;

using namespace OvEnumerations;

namespace {

using Record = BillingRateLevelInternalDataType;
using Row = BillingRateLevelRow;

// clang-format off
constexpr auto layout = RecordLayout(
    COLUMN(name, "name"),
    COLUMN(type, "type"),
    COLUMN(value, "fixed_rate"),
    EngineColumns<Record>::Usual());
// clang-format on
constinit const DataListInfo billingRateLevelInfo(layout);

// These are positions in the billingRateLevels strings, so the numbers have to follow the order of
// those texts.
enum LevelText { fixedType = 1, perItemType = 2, fixedDetails = 3, perItemDetails = 4 };
constexpr long detailsFormat = 8192;

constexpr auto oldFields = PackOldLevel(layout, offsetof(Record, modTimeStamp));

}  // namespace

// Keeps a pointer into oldFields, which is good for the whole run because a constexpr object at
// namespace scope has static storage.
constinit const DataListInfo CBillingRateLevel::oldLayout(oldFields.data(), sizeof(Record));

constinit const TransactionUse CBillingRateLevel::use{.hideMessage = 15161,
                                                      .hideAction = 57,
                                                      .inactiveMessage = 15162,
                                                      .inactiveAction = -1,  // none is offered
                                                      .help = "HAP_DELETE_BILL_RATE_LEVEL"};

// A per-item level looks only at stored rates, so a pending change doesn't show here before the
// level is saved. A fixed level returns true whatever its rate is, even noPrice.
bool CBillingRateLevel::CalcBillingRate(const CItem& item, BalType& rate) const {
    if (IsPerItem()) return !Result::Failed(GetItemBillingRate(item.GetRecNum(), rate));
    rate = GetFixedRate();
    return true;
}

// The list is built on the first call and shared from then on, so the reference stays valid for
// callers that keep it.
const UList<short>& CBillingRateLevel::GetItemViewList() {
    static const UList<short> views = LevelPrices::MakeItemViews(ITEM_SERVICE);
    return views;
}

ResultCode CBillingRateLevel::ValidateItemType(const CItem& item) const {
    // Comes first so that an invalid item gets its own code, and its type is never asked for.
    if (item.IsNotValid()) return ItemPriceResult::missingArgument;
    return item.GetType() == ITEM_SERVICE ? Result::ok : BillingRateLevelResult::itemIsNoService;
}

// An int picks this overload, which skips the pending rows and stores the rate. The lock is
// checked before the type, so without it the answer is noWriteLock for a fixed level too.
ResultCode CBillingRateLevel::SetItemBillingRate(int item, const BalType& rate) {
    if (!MayChange()) return ListResult::noWriteLock;
    if (!Util::Ops::Verify(IsPerItem(), "GetType() == BILLINGRATELEVEL_TYPE_PERITEM")) {
        return Result::fail;
    }
    return StorePrice(item, rate);
}

ResultCode CBillingRateLevel::SetItemBillingRate(const CItem& item, const BalType& rate) {
    if (!MayChange()) return ListResult::noWriteLock;
    return ChangePending(item, [&](PriceLevelTableRow* row) { return row->SetCustomPrice(rate); });
}

ResultCode CBillingRateLevel::AdjustItemBillingRate(const CItem& item, BillingRateMarkupType base,
                                                    const BalType& percentage) {
    return ChangePending(
        item, [&](PriceLevelTableRow* row) { return AdjustBillingRate(row, base, percentage); });
}

ResultCode CBillingRateLevel::AdjustBillingRate(PriceLevelTableRow* row, BillingRateMarkupType base,
                                                const BalType& percentage) {
    // Stays noPrice when the row has no rate of the chosen kind, or when the base is neither of
    // the two.
    BalType rate = noPrice;
    if (base == fromStandardRate) rate = CItem(row->ItemRecNum, featurePlain).GetSalesPrice();
    if (base == fromCustomRate) rate = row->CustomPrice;
    // Has to come before the markup, which would otherwise calculate with the marker for a missing
    // rate.
    if (LevelPrices::IsNone(rate)) return Result::ok;
    MarkupBillingRate(rate, percentage);
    // The row is touched only once the new rate has proved valid. From a custom rate of 40.00, 10
    // percent more gives 44.00; a result that can't be held leaves the 40.00 in place.
    return ValidateAmount(rate) ? row->SetCustomPrice(rate) : ItemPriceResult::notRepresentable;
}

void CBillingRateLevel::MarkupBillingRate(BalType& rate, const BalType& percentage) const {
    rate = LevelPrices::InCentsIfExact(LevelPrices::Raise(rate, percentage));
}

Util::TString CBillingRateLevel::GetTypeStr() const {
    return Text(Strings::billingRateLevels, IsPerItem() ? perItemType : fixedType).c_str();
}

// The rate matters for a fixed level only; for any other type it is ignored and the text names no
// amount.
Util::TString CBillingRateLevel::GetDetailsStr(BillingRateLevelTypeType type, BalType rate) {
    if (type != BILLINGRATELEVEL_TYPE_FIXED)
        return Text(Strings::billingRateLevels, perItemDetails).c_str();
    return Text(Strings::billingRateLevels, fixedDetails, Money2Str(rate, detailsFormat)).c_str();
}

void CBillingRateLevel::DumpData(const char* file) {
    ElementDump dump("BillingRateLevelObject");
    dump.Tag("Name", GetName()).Tag("Type", GetType()).Tag("RecNum", GetRecNum()).State(*this);
    if (!IsPerItem()) dump.Tag("fixedrate", Money2Str(GetFixedRate()));
    dump.AppendTo(file);
}

// The name length is 31 because the 32 bytes of the name include the closing zero. All three
// orders compare by name.
constinit const ListDescription billingRateLevelList{
    .type = EL_BILLING_RATE_LEVEL,
    .name = "BillingRateLevels",
    .table = "billing_rate_levels",
    .id = 62,
    .rowSize = sizeof(BillingRateLevelRow),
    .nameLength = 31,
    .records = 20,
    .layout = &billingRateLevelInfo,
    .orders = {.view = BillingRateLevelCompare,
               .name = BillingRateLevelNameCompare,
               .qualified = BillingRateLevelCompare},
    .procedure = BillingRateLevelProc,
};
