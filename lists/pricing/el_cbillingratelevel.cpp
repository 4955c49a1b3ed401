#include "lists/pricing/el_cbillingratelevel.h"

#include "lists/items/el_citem.h"
#include "platform/rollbook/columns.h"
#include "platform/toolbench/currency_format.h"

template struct ElementClass<CBillingRateLevel>;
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

constexpr int levelTexts = 7550;
enum LevelText { fixedType = 1, perItemType = 2, fixedDetails = 3, perItemDetails = 4 };
constexpr long detailsFormat = 8192;

constexpr short nameField = 2055, okButton = 51;
constexpr ListResultText resultTexts[] = {
    {BillingRateLevelResult::changeInReviewCopy, Strings::moreRefusals, 1820, 0, reviewCopyHelp},
    {BillingRateLevelResult::actionInReviewCopy, Strings::moreRefusals, 1833, 0, reviewCopyHelp},
    {ListResult::nameEmpty, Strings::refusals, 72, nameField},
    {ListResult::nameExists, Strings::refusals, 81, nameField},
    {ListResult::listFull, Strings::currencyRefusals, 1534},
    {ListResult::editionListFull, Strings::currencyRefusals, 1534},
    {BillingRateLevelResult::fixedRateMissing, Strings::currencyRefusals, 1537, okButton},
};

}  // namespace

constinit const std::span<const ListResultText> CBillingRateLevel::results = resultTexts;

bool CBillingRateLevel::CalcBillingRate(const CItem& item, BalType& rate) const {
    if (IsPerItem()) return !Result::Failed(GetItemBillingRate(item.GetRecNum(), rate));
    rate = GetFixedRate();
    return true;
}

ResultCode CBillingRateLevel::ValidateItemType(const CItem& item) const {
    if (item.IsNotValid()) return ItemPriceResult::missingArgument;
    return item.GetType() == ITEM_SERVICE ? Result::ok : BillingRateLevelResult::itemIsNoService;
}

ResultCode CBillingRateLevel::SetItemBillingRate(int item, const BalType& rate) {
    if (!Util::Ops::Verify(IsPerItem(), "GetType() == BILLINGRATELEVEL_TYPE_PERITEM")) {
        return Result::fail;
    }
    return StorePrice(item, rate);
}

Util::TString CBillingRateLevel::GetTypeStr() const {
    return Text(levelTexts, IsPerItem() ? perItemType : fixedType).c_str();
}

Util::TString CBillingRateLevel::GetDetailsStr(BillingRateLevelTypeType type, BalType rate) {
    if (type != BILLINGRATELEVEL_TYPE_FIXED) return Text(levelTexts, perItemDetails).c_str();
    return Text(levelTexts, fixedDetails, Money2Str(rate, detailsFormat)).c_str();
}

void CBillingRateLevel::DumpData(const char* file) {
    ElementDump dump("BillingRateLevelObject");
    dump.Tag("Name", GetName()).Tag("Type", GetType()).Tag("RecNum", GetRecNum()).State(*this);
    if (!IsPerItem()) dump.Tag("fixedrate", Money2Str(GetFixedRate()));
    dump.AppendTo(file);
}

std::int64_t BillingRateLevelProc(EdListTag* list, short view, EdProcMsgType message,
                                  std::int64_t lData1, std::int64_t lData2, std::int64_t lData3) {
    return WindowlessListProcedure<CBillingRateLevel>(
        {list, view, message, lData1, lData2, lData3});
}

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
