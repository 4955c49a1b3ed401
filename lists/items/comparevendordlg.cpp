#include "lists/items/comparevendordlg.h"

#include <numeric>

#include "lists/names/el_cname.h"
#include "platform/basekit/bal_math.h"
#include "platform/entrymill/unit_conversions.h"
#include "platform/toolbench/currency_format.h"
#include "platform/toolbench/number_texts.h"
#include "platform/windows/libraries.h"

using namespace OvEnumerations;

namespace CompareVendors {
namespace {

constexpr short formId = 143;
// The window can only be made wider.
constexpr FormSize leastSize{670, 295}, largestSize{0, leastSize.height};

struct TextColumn {
    Util::TString CompareVendorRow::*text;
    bool isNumber = false;
};
using Row = CompareVendorRow;
constexpr TextColumn columns[] = {
    {&Row::status},           {&Row::vendorName}, {&Row::unit},        {&Row::lastPrice, true},
    {&Row::lastQty, true},    {&Row::lastOrder},  {&Row::price, true}, {&Row::leadTime, true},
    {&Row::vendorPartNumber}, {&Row::notes},      {&Row::importDate}};
constexpr int statusColumn = 1;
constexpr short unitColumn = firstColumn + 2;

std::vector<short> ColumnIds() {
    std::vector<short> ids(std::size(columns));
    std::iota(ids.begin(), ids.end(), short{firstColumn});
    return ids;
}

double NumberOf(const Util::TString& text) {
    std::string digits = text.c_str();
    std::erase(digits, ',');
    return String2Double(digits.c_str());
}

bool ComesBefore(const Row& a, const Row& b, const TextColumn& column) {
    const Util::TString &first = a.*column.text, &second = b.*column.text;
    if (column.isNumber) return NumberOf(first) < NumberOf(second);
    return Util::CompareStrings(first.c_str(), second.c_str(), Util::LetterCase::ignore) < 0;
}

// A markup that is kept as an amount is shown as its share of the cost.
std::string MarkupPercentage(const CItem& item) {
    const BalType markup = item.GetMarkup();
    double share = Bal2Double(markup);
    if (!markup.IsPercentage()) {
        share = item.GetUnitCost().IsNonZero() ? share / Bal2Double(item.GetUnitCost()) : 0;
    }
    Util::TString text;
    text.Format("%.2f", share * 100);
    return text.c_str();
}

void RecordActivity(const char* activity) {
    CallIfExported(LoadLibraryA("activitypost.dll").get(), "TrackAlternateVendorRelatedActivities",
                   activity);
}

bool HasUnits() { return PrefGetPrefHandleRef()->GetUoMFeature() != 0; }

}  // namespace

// -- The list

CompareVendorList::CompareVendorList() : CTabList(ColumnIds()) {}

void CompareVendorList::SetRowData(const std::vector<CompareVendorRow>* rows) {
    constexpr std::uint32_t guideLines = 0xC1;
    m_pTabListRowData = rows;
    m_selected = noRow;
    SetRowCount(static_cast<int>(rows->size()));
    if (m_table) m_table->style = guideLines;
}

char* CompareVendorList::GetColText(int row, long column) const {
    const bool isThere = Util::Ops::Verify(m_pTabListRowData, "m_pTabListRowData != NULL") &&
                         row >= 0 && row < std::ssize(*m_pTabListRowData) && column >= 0 &&
                         column < std::ssize(columns);
    const char* text = isThere ? ((*m_pTabListRowData)[row].*columns[column].text).c_str() : "";
    return std::strcpy(new char[std::strlen(text) + 1], text);
}

void CompareVendorList::DrawColField(TabListDraw* draw, long column) const {
    const std::unique_ptr<char[]> text(GetColText(draw->row, column));
    DrawStr(draw, text.get(), styleRow);
}

// -- The dialog

CompareVendorsDialog* CompareVendorsDialog::s_pCompareVendorDlg = nullptr;

CompareVendorsDialog::CompareVendorsDialog(const CItem& item, const CUnit& unit) {
    m_item = item;
    m_unit = unit;
    s_pCompareVendorDlg = this;
}

CompareVendorsDialog::~CompareVendorsDialog() {
    if (s_pCompareVendorDlg == this) s_pCompareVendorDlg = nullptr;
}

void CompareVendorsDialog::ShowDialog(const CItem& item, const CUnit& unit, const DateType32&,
                                      const CSite&) {
    // A form that was closed may still be handling an event.
    CompareVendorsDialog* open = s_pCompareVendorDlg;
    if (open && (!open->m_form || !open->m_form->IsOpen())) open = nullptr;
    if (open && !InModalState()) {
        open->Refresh(item, unit);
        return ChooseWindow(open->m_form);
    }
    // From behind a modal form it can't come to the front.
    if (open) FormWinClose(open->m_form, saveNothing, 0);
    auto* dialog = new CompareVendorsDialog(item, unit);
    RecordActivity("Compare vendors window opened");
    dialog->OpenModeless(GetOVListsInstance(), formId, nullptr, dialog->GetBindings());
    Util::Ops::Verify(s_pCompareVendorDlg, "s_pCompareVendorDlg");
}

std::vector<FormBinding> CompareVendorsDialog::GetBindings() {
    using Self = CompareVendorsDialog;
    return {{itemField, MakeBinder(this, &Self::SetItem, &Self::GetItem, nullptr, &Self::AdviseItem,
                                   &Self::UnadviseItem)},
            {unitField, &m_unitText},
            {descriptionText, &m_description},
            {costText, &m_cost},
            {priceText, &m_price},
            {markupText, &m_markup},
            {vendorTable, &m_list}};
}

void CompareVendorsDialog::Refresh(const CItem& item, const CUnit& unit, CBFunctor0 sender) {
    if (&item != &m_item) m_item = item;
    m_preferredVendor = m_item.GetPrefVendor().GetName();
    m_unit.SetRecNum(unit.IsValid() ? unit.GetRecNum() : 0);
    if (m_unit.IsNotValid() && m_item.GetUnitSet().IsValid()) {
        m_unit.SetRecNum(m_item.GetUnitSet().GetBaseRecNum());
    }
    FillItemDetails(m_item, m_unit);
    GetDataFromItemReceipt();
    m_list.SetRowData(&m_rows);
    // Downwards, so that the preferred vendor comes first and then the alternate ones.
    m_sortColumn = statusColumn;
    m_isAscending = true;
    OnColumnClick(statusColumn);
    m_itemAdvisors.AdviseAllExcept(sender);
}

void CompareVendorsDialog::FillItemDetails(const CItem& item, const CUnit& unit) {
    if (item.IsValid()) {
        m_description = item.GetPurchaseDesc();
        m_cost = Money2Str(ConvertRateFromBaseUnitToRelatedUnit(item.GetUnitCost(), unit));
        m_price = Money2Str(ConvertRateFromBaseUnitToRelatedUnit(item.GetSalesPrice(), unit));
        m_markup = MarkupPercentage(item);
        SetUnitText(unit.AdornAbbreviation(item, CUnit::contextComparison).c_str());
    } else if (item.IsEmptyItem()) {
        m_description = m_cost = m_price = m_markup = "";
        SetUnitText("");
    }
    ::Refresh(m_form, descriptionText, costText, priceText, markupText, unitField);
    Enable(m_form, false, unitField);
}

void CompareVendorsDialog::RefreshItemDetails() {
    FillItemDetails(CItem(m_item.GetRecNum(), featureFreshCopy),
                    CUnit(m_unit.GetRecNum(), featureFreshCopy));
}

void CompareVendorsDialog::ShowHideUOMLable() {
    constexpr int unitWidth = 40;
    Show(m_form, HasUnits(), unitLabel, unitField);
    TeskTableTag* table = m_form->Find(vendorTable)->rows.get();
    Show(table, HasUnits(), unitColumn);
    TableGetObjHandle(table, unitColumn)->place.width = HasUnits() ? unitWidth : 0;
}

ResultCode CompareVendorsDialog::SetItem(const CItem& item, CBFunctor0 sender) {
    Refresh(item, CUnit(featurePlain), sender);
    return Result::ok;
}

void CompareVendorsDialog::SetUnitText(const char* text) {
    m_unitText[std::string_view(text).copy(m_unitText, sizeof m_unitText - 1)] = '\0';
}

// -- Events

void CompareVendorsDialog::OnReady() {
    Show(m_form, false, buttonOK, buttonNext);
    m_list.SetFormObj(m_form->Find(vendorTable));
    m_size = leastSize;
    ShowHideUOMLable();
    Refresh(m_item, m_unit);
}

std::int64_t CompareVendorsDialog::OnEvent(FormEventType event, FormObjTag* object,
                                           std::int64_t lData1, std::int64_t lData2) {
    constexpr int checksObject = 59;
    const bool isList = object && object->id == vendorTable;
    switch (static_cast<int>(event)) {
        case checksObject:
            return -1;
        case formColumnClicked:
            if (isList) OnColumnClick(lData1);
            return 1;
        case formGetSizeLimits:
            *ListData::Pointer<FormSize>(lData1) = leastSize;
            *ListData::Pointer<FormSize>(lData2) = largestSize;
            return 1;
        case formResized:
            OnResize({static_cast<int>(lData1), static_cast<int>(lData2)});
            return 0;
        case formCloseAsked:
            FormWinClose(m_form, saveNothing, 0);
            return 1;
        default:
            return isList ? m_list.FormMsgHandler(event, lData1, lData2) : 0;
    }
}

void CompareVendorsDialog::OnColumnClick(std::int64_t column) {
    m_isAscending = column != m_sortColumn || !m_isAscending;
    m_sortColumn = column;
    if (column >= 1 && column <= std::ssize(columns)) {
        std::ranges::stable_sort(m_rows, [&, by = columns[column - 1]](const Row& a, const Row& b) {
            return m_isAscending ? ComesBefore(a, b, by) : ComesBefore(b, a, by);
        });
    }
    FormMgrRefresh(m_form, 1);
}

void CompareVendorsDialog::OnResize(FormSize size) {
    const int dx = size.width - m_size.width, dy = size.height - m_size.height;
    m_size = size;
    FMOffsetObjRect(m_form, helpLink, dx, 0);
    FMOffsetObjRect(m_form, buttonCancel, dx, dy);
    FormRect& list = m_form->Find(vendorTable)->place;
    list.width += dx;
    list.height += dy;
}

void CompareVendorsDialog::OnNotify(const CNotifyDataEdListElementForUI* change) {
    if (!change || !change->m_list || !m_form) return;
    const EdListTypeType list = change->m_list->m_type;
    if (!change->m_element && (list == EL_ITEM || list == EL_UNIT)) return OnChangesTakenBack();
    if (!change->m_element || m_item.IsEmptyItem()) return;
    const int recNum = change->m_element->GetRecNum();
    const bool isChanged = change->m_kind == elementChanged || change->m_kind == elementMaintained;
    if (list == EL_ITEM && recNum == m_item.GetRecNum()) {
        if (change->m_kind == elementDeleted) {
            Refresh(CItem(featurePlain), CUnit(featurePlain));
            m_deletedItem = recNum;
        }
        if (isChanged) OnItemChanged();
    } else if (list == EL_UNIT && recNum == m_unit.GetRecNum() && isChanged) {
        RefreshItemDetails();
    }
}

void CompareVendorsDialog::OnItemChanged() {
    const CItem item(m_item.GetRecNum(), featurePlain);
    if (m_preferredVendor == item.GetPrefVendor().GetName()) {
        RefreshItemDetails();
    } else {
        Refresh(item, CUnit(featurePlain));
    }
}

void CompareVendorsDialog::OnChangesTakenBack() {
    if (!m_item.IsEmptyItem()) {
        OnItemChanged();
    } else if (EdListHasElement(m_item.GetList(), m_deletedItem)) {
        Refresh(CItem(m_deletedItem, featurePlain), CUnit(featurePlain));
    }
}

void CompareVendorsDialog::OnNotify(const CNotifySystemClosingDataSaved*) {
    if (m_form) FormWinClose(m_form, saveNothing, 0);
}

}  // namespace CompareVendors
