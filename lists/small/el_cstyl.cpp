#include "lists/small/el_cstyl.h"

#include "frame/list_parts.h"

using namespace OvEnumerations;

namespace {

using Record = CustomStyleType;
using Row = CustomStyleRow;
using Header = EdListItemHdrTag;
using Field = OVDataDict;

constexpr Field fields[] = {
    {Field::text, sizeof(Record::name), offsetof(Record, name), "name", offsetof(Row, name)},
    {Field::integer16, 0, offsetof(Record, styleView), "form_type", offsetof(Row, styleView)},
    {Field::integer16, 0, offsetof(Record, delCount), "delete_count"},
    {Field::integer16, 0, offsetof(Record, deleted), "deleted", 0, Header::deleted},
    {Field::created, 0, offsetof(Record, timeStamp), "created", offsetof(Header, created)},
    {Field::modified, 0, offsetof(Record, modTimeStamp), "modified", offsetof(Header, modified)},
    {Field::created, 0, offsetof(Record, styleRecNum), "layout_id", offsetof(Row, styleRecNum)},
    {Field::beginFlags},
    {Field::flag, 1, offsetof(Record, predefined), "predefined", offsetof(Row, predefined)},
    {Field::flag, 1, offsetof(Record, hidden), "inactive", 0, Header::hidden},
    {Field::flag, 1, offsetof(Record, toBeDeleted), "to_be_deleted", 0, Header::toBeDeleted},
    {Field::endFlags},
    {Field::attributes, 0, offsetof(Record, attributes)},
    {},
};

constexpr auto anyValue = [] { return Result::ok; };

}  // namespace

constinit const DataListInfo styleInfo(fields, sizeof(Record));

CustomFormType CCustomStyle::GetStyleView() const {
    return Get([](const auto& place) { return static_cast<CustomFormType>(place.styleView); });
}
ResultCode CCustomStyle::SetStyleView(CustomFormType view) {
    return Change(anyValue, [&](auto& place) { place.styleView = view; });
}

unsigned long CCustomStyle::GetStyleRecNum() const {
    return Get([](const auto& place) { return place.styleRecNum; });
}
ResultCode CCustomStyle::SetStyleRecNum(unsigned long layout) {
    return Change(anyValue,
                  [&](auto& place) { place.styleRecNum = static_cast<std::uint32_t>(layout); });
}

unsigned char CCustomStyle::GetIsPredefined() const {
    return ReadFromDisk() ? Loaded()->predefined : 0;
}
ResultCode CCustomStyle::SetIsPredefined(unsigned char predefined) {
    return Change(anyValue, [&](auto& place) { place.predefined = predefined != 0; });
}

ResultCode CCustomStyle::SetName(const char* name, CBFunctor0) {
    return Change(anyValue, [&](auto& place) { StoreText(place.name, name); });
}

namespace {

constexpr TViewType transactions[CF_NUMFORMTYPES] = {
    TVIEW_INVOICE,  TVIEW_CREDITMEMO, TVIEW_SALESRECEIPT,  TVIEW_PURCHORD, TVIEW_STATEMENT,
    TVIEW_ESTIMATE, TVIEW_SALESORDER, TVIEW_BUILDASSEMBLY, TVIEW_PAYMENT,  TVIEW_BILLPMTCHECK,
};

}  // namespace

TViewType ConvertCFTypeToTViewType(CustomFormType form) {
    return form >= CF_INVOICE && form < CF_NUMFORMTYPES ? transactions[form] : TVIEW_NONE;
}

CustomFormType ConvertTViewTypeToCFType(TViewType view) {
    if (view == TVIEW_BILLPMTCREDITCARD) return CF_BILL_PAYMENT;
    const auto* found = std::ranges::find(transactions, view);
    return found == std::end(transactions) ? static_cast<CustomFormType>(32767)
                                           : static_cast<CustomFormType>(found - transactions);
}
