/*
 * Lists the transaction lines behind one availability figure, formats their cells and remembers
 * the column widths. Refresh drops the old list when the question has changed, lays out the
 * columns for the kind of details and creates a new list. When that has been read,
 * DetailsTxListProc has FollowSelection find the selected line again and redraw the table. The
 * table then asks for cells, which go through GetCellText to ReadCell; m_contents tells what each
 * column holds. The selection is kept both as a row and as a line's record number, because rows
 * can move when the list is read again.
 */
#include "lists/sites/detailstablist.h"

#include <utility>

#include "lists/items/el_citem.h"
#include "lists/units/el_cunit.h"
#include "platform/basekit/bal_math.h"
#include "platform/choicebook/prefs.h"
#include "platform/commandhub/command.h"
#include "platform/entrymill/transactions.h"
#include "platform/entrymill/unit_conversions.h"
#include "platform/formsmith/messages.h"
#include "platform/frontdesk/texts.h"
#include "platform/queryforge/columns.h"
#include "platform/toolbench/currency_format.h"
#include "platform/toolbench/dates.h"
#include "platform/userdefaults/db_preferences.h"

namespace ItemAvailability {
namespace {

constexpr char widthsPreference[] = "A2P_DETAIL_COLWIDTHS";

// Positions in the string list availabilityTexts. Entries without a number count on from the one
// before, so dateTitle is 4 and descriptionTitle 13; inserting one shifts those after it.
enum Entry {
    salesOrderTitle = 3,
    dateTitle,
    customerTitle,
    quantityTitle,
    purchaseOrderTitle,
    expectedTitle,
    vendorTitle,
    buildTitle,
    memoTitle,
    assemblyTitle,
    descriptionTitle,
    // In place of a number that a transaction doesn't have.
    aPurchaseOrder = 20,
    aSalesOrder,
    aBuild,
    siteTitle = 24,
};

constexpr int unitWidth = 80;
// A width of 0 also means that the column of sites is hidden.
int SiteWidth() { return PrefGetPrefHandle()->GetMultiSite() ? 60 : 0; }
bool HasUnits() { return PrefGetPrefHandle()->GetUoMFeature() != 0; }

std::string NameOf(const ElementRef& named, bool isQualified = false) {
    if (!named.IsValid()) return {};
    const auto element = EdListInstantiateClass(EdListTypeToList(named.GetEdListType()),
                                                named.GetRecNum(), featurePlain);
    // Room for the qualified name. The result is copied into the returned string, so it may point
    // into this buffer.
    char full[4096] = "";
    return isQualified ? element->GetQualifiedName(full) : element->GetName();
}

CItem AssemblyOf(const MasterType& build) {
    TargType line;
    // When the build's assembly line can't be read, this is the item with record number 0.
    return CItem(line.Read(build.GetAssemblyLine()) ? line.GetItem().GetRecNum() : 0, featurePlain);
}

}  // namespace

std::string QuantityText(const BalType& quantity, int unit) {
    constexpr long asQuantity = 32;
    // Replaces a blank by an explicit zero before the conversion. A quantity of 24 in base units,
    // shown in a unit of 12, comes out as 2.
    const BalType known = quantity.IsZero() ? QntyCreate(BalType::positive, 0, 0) : quantity;
    return Money2Str(
        ConvertQtyFromBaseUnitToRelatedUnit(known, ElementRef(OvEnumerations::EL_UNIT, unit)),
        asQuantity);
}

Util::TString UnitText(int unit, int item) {
    if (unit < 1) return {};
    return CUnit(unit, featurePlain)
        .AdornAbbreviation(CItem(item, featurePlain), CUnit::contextComparison);
}

DetailsTabList::DetailsTabList()
    : m_savedWidthsKind(PrefGetPrefHandle()->GetAvailabilityDetailsType()) {}

void DetailsTabList::Refresh(DetailsType kind, int item, int shownUnit, int onlySite,
                             DateType32 until) {
    // The unit isn't compared: cells are converted to it when they are drawn, so another unit
    // needs no new list.
    if (kind != m_kind || item != m_itemRecNum || onlySite != m_siteFilter || until != m_date) {
        Clear();
    }
    // Columns are set up only for an item.
    const bool needsColumns = kind != m_kind || m_itemRecNum < 1;
    // The comparisons with the old values have to be done by now. The new ones are stored before
    // the columns and the list are made, since SetupColumns reads m_kind and CreateList reads the
    // item, site and date.
    m_kind = kind;
    m_itemRecNum = item;
    m_unitRecNum = shownUnit;
    m_siteFilter = onlySite;
    m_date = until;

    struct Kind {
        DetailsType kind;
        void (DetailsTabList::*setUpColumns)(int width);
        TViewType view;
        int figure;
    };
    static constexpr Kind kinds[] = {
        {DETAILS_SALES_ORDERS, &DetailsTabList::SetupSOColumns, TVIEW_SALESORDER,
         QueryColumn::lineQuantityOnSalesOrder},
        {DETAILS_RESERVED_FOR_ASSEMBLIES, &DetailsTabList::SetupResAssmColumns, TVIEW_BUILDASSEMBLY,
         QueryColumn::lineQuantityForBuilds},
        {DETAILS_PURCHASE_ORDERS, &DetailsTabList::SetupPOColumns, TVIEW_PURCHORD,
         QueryColumn::lineQuantityOnOrder},
        {DETAILS_PENDING_BUILDS, &DetailsTabList::SetupPendBuildColumns, TVIEW_BUILDASSEMBLY,
         QueryColumn::lineQuantityToBuild},
    };
    // DETAILS_NONE, or a mask of several kinds such as 1 + 4, isn't in the table; then neither
    // columns nor a list are made.
    const Kind* listed = std::ranges::find(kinds, kind, &Kind::kind);
    if (m_table && item > 0 && listed != std::end(kinds)) {
        // What is left for the other columns: a table 700 wide that shows sites and units leaves
        // 700 - 60 - 80 = 560.
        const int width = m_table->holder->place.width - SiteWidth() - (HasUnits() ? unitWidth : 0);
        if (needsColumns) (this->*listed->setUpColumns)(width);
        // A list that Clear hasn't closed still answers the same question and is kept.
        if (!m_txList) CreateList(listed->view, listed->figure);
    }
    // Saved widths serve only the first Refresh after construction or after a save. From then on,
    // a change of kind brings the default widths.
    m_savedWidthsKind = DETAILS_NONE;
}

void DetailsTabList::CreateList(TViewType view, int figure) {
    const std::unique_ptr<TCritType> hTCrit = GetTCrit();
    if (!Util::Ops::Verify(hTCrit != nullptr, "hTCrit")) return;
    hTCrit->SetView({view});
    hTCrit->item = m_itemRecNum;
    hTCrit->site = m_siteFilter;
    hTCrit->until = m_date;
    hTCrit->figure = figure;
    // Passes this object along, which the static callback gets back from TxListGetRefCon.
    CreateTxList(*hTCrit, DetailsTxListProc, nullptr, this, 0, &m_txList);
}

void DetailsTabList::Reread() {
    if (m_txList) TxListUpdate(m_txList);
}

std::int64_t DetailsTabList::DetailsTxListProc(TxListTag* list, int message, const TxListChange*,
                                               void* data) {
    // Must come before the cast, since data is taken to be a status only for this message.
    if (message != txListRead) return 1;
    const auto& read = *static_cast<const Util::Status*>(data);
    if (read.Failed()) {
        new DelayedWarnMsg(read.GetMessage().c_str());
    } else {
        static_cast<DetailsTabList*>(TxListGetRefCon(list))->FollowSelection();
    }
    return 1;
}

void DetailsTabList::Clear() {
    // The member is null before the list is closed and the table redrawn. GetRowCount then gives
    // 0, and nothing reads rows from a closed list.
    CloseTxList(std::exchange(m_txList, nullptr));
    SetSelectedRow(-1);
    if (m_table) TableReinit(m_table, true);
}

void DetailsTabList::SetupSOColumns(int width) {
    // The fixed widths 85 + 72 + 70 make 227, and the customer gets the rest: 333 of 560. The
    // hidden sixth column fills up the seven places, so that the unit stays last for each kind.
    SetupColumns({{{number, salesOrderTitle, 85},
                   {date, dateTitle, 72},
                   {customer, customerTitle, width - 227},
                   {site, siteTitle, SiteWidth()},
                   {quantity, quantityTitle, 70},
                   {nothing, 0, 0},
                   {unit, 0, unitWidth}}});
}

void DetailsTabList::SetupPendBuildColumns(int width) {
    SetupColumns({{{number, buildTitle, 85},
                   {date, dateTitle, 72},
                   {memo, memoTitle, width - 227},
                   {site, siteTitle, SiteWidth()},
                   {quantity, quantityTitle, 70},
                   {nothing, 0, 0},
                   {unit, 0, unitWidth}}});
}

void DetailsTabList::SetupPOColumns(int width) {
    // Here the fixed widths are 107 + 62 + 162 + 60 = 391, which leaves the vendor 169 of 560.
    SetupColumns({{{number, purchaseOrderTitle, 107},
                   {date, dateTitle, 62},
                   {shipDate, expectedTitle, 162},
                   {vendor, vendorTitle, width - 391},
                   {site, siteTitle, SiteWidth()},
                   {quantity, quantityTitle, 60},
                   {unit, 0, unitWidth}}});
}

void DetailsTabList::SetupResAssmColumns(int width) {
    // The assembly's name gets a third of what is to spare, its description the rest.
    const int spare = width - 583, third = static_cast<int>(0.33 * spare);
    // The base widths add up to 583. With a width of 683, 100 are to spare: the assembly gets 162
    // + 33 = 195 and the description 192 + 67 = 259. In a narrower table the spare is negative and
    // both columns shrink.
    SetupColumns({{{number, buildTitle, 107},
                   {date, dateTitle, 62},
                   {assembly, assemblyTitle, 162 + third},
                   {assemblyText, descriptionTitle, 192 + spare - third},
                   {site, siteTitle, SiteWidth()},
                   {quantity, quantityTitle, 60},
                   {unit, 0, unitWidth}}});
}

void DetailsTabList::SetupColumns(const Columns& columns) {
    Widths saved;
    // The stored widths are loaded only if they were saved for this kind, as the same place holds
    // different contents in another.
    const bool usesSaved = m_savedWidthsKind == m_kind && LoadColumnWidths(saved);
    for (int place = 0; place < columnCount; ++place) {
        const auto& [content, title, width] = columns[place];
        FormObjTag& column = ColumnAt(place);
        m_contents[place] = content;
        column.shown = content == site   ? SiteWidth() > 0
                       : content == unit ? HasUnits()
                                         : content != nothing;
        if (title != 0) column.caption = Text(availabilityTexts, title);
        column.isRightAligned = content == quantity;
        // A column of nothing keeps its width of 0, whatever was saved for that place.
        SetColWidth(place, usesSaved && content != nothing ? saved[place] : width);
    }
}

// Needs a table. Refresh and SaveColumnWidths check for one first; other callers of SetColWidth
// have to do so themselves.
FormObjTag& DetailsTabList::ColumnAt(int column) const { return *m_table->objects[column]; }

void DetailsTabList::SetColWidth(int column, int width) { ColumnAt(column).place.width = width; }

void DetailsTabList::SaveColumnWidths() {
    // Until lines have been shown the columns are of no kind, and what was saved before is better.
    if (!m_table || m_contents[0] == nothing) return;
    PrefGetPrefHandle()->SetAvailabilityDetailsType(m_kind);
    std::string widths;
    for (int column = 0; column < columnCount; ++column) {
        // A comma follows each width, the last one too, as in "85,72,333,60,70,0,80,".
        widths += std::to_string(ColumnAt(column).place.width) + ',';
    }
    DBPreferences::SetUserDBPreference(widthsPreference, widths).LogFailure();
    m_savedWidthsKind = m_kind;
}

bool DetailsTabList::LoadColumnWidths(Widths& widths) {
    std::string text;
    std::vector<Util::TString> numbers;
    // A text that doesn't split into exactly one number for each column is refused, and widths
    // stays untouched. The caller then uses the default widths.
    if (DBPreferences::GetUserDBPreference(widthsPreference, text).Failed() ||
        Util::TString(text.c_str()).Split(",", numbers) != widths.size()) {
        return false;
    }
    std::ranges::transform(numbers, widths.begin(), [](const Util::TString& width) {
        return static_cast<short>(std::atoi(width.c_str()));
    });
    return true;
}

int DetailsTabList::GetRowCount() {
    return m_txList ? static_cast<int>(TxListGetRecords(m_txList).size()) : 0;
}

std::vector<FormBinding> DetailsTabList::GetColumns() {
    std::vector<FormBinding> columns;
    for (int column = 0; column < columnCount; ++column) {
        // The columns are bound to the numbers 151 to 157. The cell ignores the record it is
        // handed and goes by the table's bound row, so it passes the range checks of GetCellText
        // and follows m_contents when the kind changes.
        columns.emplace_back(firstColumn + column, Cell([this, column](const ItemInTxListTag&) {
                                 return GetCellText(m_table ? m_table->GetBoundRow() : -1, column);
                             }));
    }
    return columns;
}

std::string DetailsTabList::GetCellText(int row, int column) {
    if (row < 0 || row >= GetRowCount() || column < 0 || column >= columnCount) return {};
    // Cuts the text to 199 characters, which leaves room for the zero at the end.
    return ReadCell(RowAt(row), m_contents[column]).substr(0, cellSize - 1);
}

std::string DetailsTabList::ReadCell(const ItemInTxListTag& entry, Content content) const {
    TargType line;
    // The line is read anew for each cell. If that fails, the cell is blank.
    if (content == nothing || !line.Read(entry.line)) return {};
    switch (content) {
        case number: {
            const std::string text = line.GetMaster().GetNumber();
            if (!text.empty()) return text;
            return Text(availabilityTexts, m_kind == DETAILS_SALES_ORDERS      ? aSalesOrder
                                           : m_kind == DETAILS_PURCHASE_ORDERS ? aPurchaseOrder
                                                                               : aBuild);
        }
        case date:
            return DateToString(line.GetDate());
        case shipDate:
            return DateToString(line.GetMaster().GetShipDate());
        case customer:
            return NameOf(line.GetCustomerName(), true);
        case vendor:
            return NameOf(line.GetVendorName());
        case memo:
            return line.GetStrMemo();
        case assembly:
            // The assembly is on another line of the build, which this cell and the one with the
            // description each look up for themselves.
            return NameOf(AssemblyOf(line.GetMaster()));
        case assemblyText:
            return AssemblyOf(line.GetMaster()).GetLongDesc();
        case site:
            return NameOf(line.GetSite());
        case quantity:
            return QuantityText(GetLineQuantity(line), m_unitRecNum);
        // Only the unit gets here, as nothing has returned above.
        default:
            return UnitText(m_unitRecNum, m_itemRecNum).c_str();
    }
}

BalType DetailsTabList::GetLineQuantity(const TargType& line) {
    // The first that isn't zero counts, without its sign: 4 still open of 10 gives 4, while none
    // open of -10 gives 10. If both are zero, the result is one.
    for (const BalType& entered : {line.GetOpenQty(), line.GetQuantity()}) {
        if (!entered.IsZero()) return BalAbs(entered);
    }
    return BalType_ONE_QUANTITY;
}

// Sets the row and the record number together. A row outside the list clears both, to -1 and 0.
void DetailsTabList::SetSelectedRow(int row) {
    const bool isRow = row >= 0 && row < GetRowCount();
    m_selRow = isRow ? row : -1;
    m_selTarget = isRow ? RowAt(row).line : 0;
}

void DetailsTabList::FollowSelection() {
    const auto& entries = TxListGetRecords(m_txList);
    const auto selected = std::ranges::find(entries, m_selTarget, &ItemInTxListTag::line);
    // If the line is gone, the search ends at the end of the list. That index equals the number of
    // rows, so SetSelectedRow takes it for no row and clears the selection.
    SetSelectedRow(static_cast<int>(selected - entries.begin()));
    if (!m_table) return;
    TableReinit(m_table, true);
    TableSelectRow(m_table, m_selRow, false, -1, false);
}

bool DetailsTabList::OpenSelectedTransaction() {
    if (m_selRow < 0) return false;
    const std::string command = m_kind == DETAILS_SALES_ORDERS      ? "ovw:salesorder"
                                : m_kind == DETAILS_PURCHASE_ORDERS ? "ovw:purchord"
                                                                    : "ovw:buildassembly";
    // Both kinds of builds open the same form. A command that fails is only logged, and the result
    // is still true because a row was selected.
    OVCommands.Execute(command + "?MasterRecordNumber=" + std::to_string(RowAt(m_selRow).master))
        .LogFailure();
    return true;
}

}  // namespace ItemAvailability
