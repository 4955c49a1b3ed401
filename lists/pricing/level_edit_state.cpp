/*
 * Keeps the table of items in a level's edit form and what a person enters there. m_prices has
 * rows only for touched items; RowAt shows the others through the single buffer m_shown, filled
 * from the stored price. Entered prices and marks both go through Touch, which makes the row in
 * m_prices on first use. The order of rows comes from the list cached by GetItems, so FollowItems
 * has to be called when items change, while the cache of stored prices checks the file's change
 * counts itself. The functions in LevelEdit pass calls from the level elements on to this state.
 */
#include "lists/pricing/level_edit_state.h"

#include <algorithm>
#include <set>

#include "lists/items/el_citem.h"
#include "lists/pricing/level_element.h"
#include "lists/pricing/rounding.h"
#include "platform/basekit/bal_math.h"
#include "platform/filewarden/active_file.h"
#include "platform/formsmith/amount_field.h"
#include "platform/formsmith/messages.h"
#include "platform/frontdesk/main_window.h"
#include "platform/rollbook/edit_form_access.h"
#include "platform/rollbook/list_references.h"
#include "platform/rollbook/session.h"
#include "platform/toolbench/amount_formats.h"

namespace {

constexpr int markingItems = 110, adjustingItems = 111;
constexpr int shortWork = 1, longWork = 17, mostRowsOfShortWork = 1000;
constexpr int checkMark = 1017, markFormat = 1, priceFormat = 1040;

}  // namespace

namespace LevelEdit {

void Load(void* editState, const CAbstractEdListElement& level, bool fromDuplicate) {
    static_cast<LevelEditState*>(editState)->LoadFromElement(level, fromDuplicate);
}

std::vector<FormBinding> GetBindings(LevelEditState* state) { return state->GetBindings(); }

bool IsDirty(void* editState) {
    return editState && static_cast<LevelEditState*>(editState)->IsDirty();
}

PriceLevelTable* GetPrices(void* editState) {
    return editState ? static_cast<LevelEditState*>(editState)->GetPriceLevelTable() : nullptr;
}

void Destroy(void* editState) { delete static_cast<LevelEditState*>(editState); }

void MarkAll(LevelEditState* state) { state->MarkAllItems(); }

void UnmarkAll(LevelEditState* state) { state->UnmarkAllItems(); }

bool IsOfAnyName(CAbstractEdListElement& level, const TransactionUse& use, bool showMessages) {
    // A new level isn't in the file yet, so no name can have it and nothing is read.
    if (level.IsNew()) return false;
    std::vector<int> names;
    const Util::Status status = GetNaming(*EdListTypeToList(OvEnumerations::EL_NAME), level, names);
    if (status.Failed() && showMessages) OVWarnMsgO(status.GetMessage().c_str());
    // A failed read counts as use, with or without messages, so that a level isn't taken for
    // unused just because its names couldn't be read.
    if (status.Failed()) return true;
    if (!names.empty() && showMessages) OfferInsteadOfDeleting(level, use);
    return !names.empty();
}

}  // namespace LevelEdit

LevelEditState* LevelEditState::Of(const FormWinTag* form) {
    const auto* edit = static_cast<const EdListEditData*>(FormWinGetRefCon(form));
    void* state = edit ? edit->editState : nullptr;
    Util::Ops::Verify(state != nullptr, "pEditState != NULL");
    return static_cast<LevelEditState*>(state);
}

void LevelEditState::Reset(bool fromDuplicate) {
    direction = lower;
    percent = BalType_ZERO_PCT;
    markAll = false;
    isDuplicate = fromDuplicate;
    m_prices = {};
    m_shown.Reset();
}

BalType LevelEditState::GetSignedPercent() const {
    // The sign comes from the direction alone: 10 or -10 gives 10 for higher and -10 for lower.
    // Zero is never negated.
    return direction == higher || percent.IsZero() ? BalAbs(percent) : BalNegate(BalAbs(percent));
}

bool LevelEditState::MayAdjust() const {
    const bool may = !LowersTooMuch(GetSignedPercent());
    if (!may) OVWarnMsgO(Text(Strings::furtherRefusals, lowersTooMuchText).c_str());
    return may;
}

FOBinderBase<BalType, BalType, const BalType&>* LevelEditState::PercentBinder() {
    return Bind<BalType>([this] { return percent; },
                         [this](const BalType& entered) {
                             // An emptied field arrives as never set, and the old number stays.
                             // The flags are put right in both cases, so the value is always a set
                             // percentage.
                             if (!entered.IsNeverSet()) percent = entered;
                             percent.flags &= ~BalType::neverSet;
                             percent.flags |= BalType::percentage;
                             return Result::ok;
                         });
}

const std::vector<int>& LevelEditState::GetItems() {
    if (m_items) return *m_items;
    m_items.emplace();
    CItem item(featurePlain);
    EdListViewIter iter(item.GetList(), 0, withHidden, &item);
    for (bool more = iter.First(); more; more = iter.Next()) {
        // Views are numbered one above the types, so an item of type 0 is listed when view 1 is
        // among the item views. Items of other types get no row in the table.
        for (const short view : m_info.getItemViews()) {
            if (view == item.GetType() + 1) m_items->push_back(item.GetRecNum());
        }
    }
    return *m_items;
}

void LevelEditState::FollowItems(int removed) {
    // Both caches have to go before GetItems is called below: it would otherwise return the old
    // list, and m_shown could keep an old name or cost of an item that is still listed.
    m_items.reset();
    m_shown.Reset();
    // An item also leaves the table when it is merged away or becomes of another type.
    const std::set<int> listed(GetItems().begin(), GetItems().end());
    // The items are collected first because removing rows from m_prices while iterating over it
    // would upset the loop.
    std::vector<int> gone{removed};
    for (const auto& [item, row] : m_prices) {
        if (!listed.contains(item)) gone.push_back(item);
    }
    for (const int item : gone) m_prices.RemoveRow(item);
    // Before a table is attached there is no window to refresh, but the rows above are cleared out
    // all the same.
    if (!m_table) return;
    TableReinit(m_table, true);
    UpdatePriceControlsState(&m_table->window);
}

BalType LevelEditState::GetStoredPrice(int item) {
    DBMgr::Database& file = ActiveDatabase();
    // The counts are taken before the read. A change that arrives during it leaves them behind the
    // file's, and the next call reads again. A failed read leaves m_stored empty, so it is tried
    // again too.
    const std::pair changes(file.OwnChanges(), file.ForeignChanges());
    if (!m_stored || m_storedAfter != changes) m_stored = LevelPrices::Read(m_level);
    m_storedAfter = changes;
    if (!m_stored) return LevelPrices::unreadable;
    const PriceLevelTableRow* row = m_stored->FindRow(item);
    // An item without a row was read properly and has no price under the level, unlike the
    // unreadable price above.
    return row ? row->CustomPrice : noPrice;
}

PriceLevelTableRow* LevelEditState::Touch(int item) {
    if (PriceLevelTableRow* row = m_prices.FindRow(item)) return row;
    const BalType stored = GetStoredPrice(item);
    // Checked before the row is added, so that an unreadable price leaves no half-filled row in
    // m_prices that might later be saved.
    if (!ValidateAmount(stored)) return nullptr;
    PriceLevelTableRow& row = *m_prices.FindOrAddRow(item);
    LevelPrices::FillRow(row, item, stored);
    return &row;
}

PriceLevelTableRow& LevelEditState::RowAt(int row) {
    const int item = GetItems()[row];
    // Filling the row reads the item, so it is done only when another item is asked for. The
    // reference returned is to this one buffer, and the next call overwrites it.
    if (m_shown.ItemRecNum != item) LevelPrices::FillRow(m_shown, item, GetStoredPrice(item));
    const PriceLevelTableRow* touched = m_prices.FindRow(item);
    // Set on each call, since the price and the mark can change in m_prices while m_shown still
    // holds the same item.
    m_shown.CustomPrice =
        LevelPrices::InCentsIfExact(touched ? touched->CustomPrice : m_shown.StoredCustomPrice);
    m_shown.Marked = touched && touched->Marked;
    return m_shown;
}

std::vector<FormBinding> LevelEditState::GetColumns() {
    using Row = PriceLevelTableRow;
    // Both setters take only the item number from the row they are given and write to m_prices. A
    // price or mark put into m_shown itself would be lost at the next RowAt.
    const auto mark = [this](Row& row, const unsigned char& marked) {
        Mark(row.ItemRecNum, marked);
        return Result::ok;
    };
    const auto setPrice = [this](Row& row, const BalType& price) {
        PriceLevelTableRow* touched = Touch(row.ItemRecNum);
        return touched ? touched->SetCustomPrice(OrNoPrice(price)) : Result::fail;
    };
    std::vector<FormBinding> columns{
        {markColumn, Cell(&Row::Marked, mark)},
        {itemColumn, Cell(&Row::ItemName)},
        {costColumn, Cell(&Row::Cost)},
        {priceColumn, Cell(&Row::Price)},
        EnterInCurrency({customPriceColumn, Cell(&Row::CustomPrice, setPrice)},
                        [this] { return AmountFormats::Of(GetCurrencyId()); })};
    if (m_info.hasUnits) columns.push_back({unitColumn, Cell(&Row::UnitAbbrev)});
    return columns;
}

void LevelEditState::OnAttached() {
    EdListRefreshList(GetItemListPtr()).LogFailure();
    // Dropped after the refresh, so that the next GetItems walks the refreshed list.
    m_items.reset();
    TableSetColumnTitleIcon(m_table, markColumn, GetOVWinInstance(), checkMark);
    TableSetFieldFormat(m_table, markColumn, markFormat);
    TableSetFieldFormat(m_table, customPriceColumn, priceFormat);
}

void LevelEditState::OnRowOpened(int row) {
    if (!EdListUILock(&m_table->window)) return;
    const PriceLevelTableRow& shown = RowAt(row);
    Mark(shown.ItemRecNum, !shown.Marked);
}

bool LevelEditState::OnCellEntered(int row, short column, const void* value) {
    if (column != customPriceColumn) return true;
    // The check runs on the shown row, so a refused entry doesn't create a row in m_prices. An
    // emptied field is checked as no price.
    switch (RowAt(row).ValidateCustomPrice(OrNoPrice(*static_cast<const BalType*>(value)))) {
        case ItemPriceResult::amountForPercentageItem:
            OVWarnMsgO3(m_info.amountForPercentageItem);
            return false;
        case ItemPriceResult::percentageNotAllowed:
            OVWarnMsgO3(m_info.percentageNotAllowed);
            return false;
        case ItemPriceResult::negativeForInventory:
            OVWarnMsgO3(m_info.negativeForInventory);
            return false;
        default:
            return true;
    }
}

void LevelEditState::Mark(int item, bool marked) {
    PriceLevelTableRow* row = Touch(item);
    if (!row) return;
    row->Marked = marked;
    if (!marked) {
        // A row with a changed price stays, unmarked, because the price still has to be saved.
        // Otherwise the row goes, and `row` must not be used after that.
        if (!row->PriceChanged()) m_prices.RemoveRow(item);
        markAll = false;
        FormWinRefreshObj(&m_table->window, m_info.markAllBox);
    }
    UpdatePriceControlsState(&m_table->window);
}

void LevelEditState::MarkAllItems() {
    const std::vector<int> items = GetItems();
    // Only items without a row have to be read from the file, so they decide how long the work is
    // taken to be: 1000 missing rows are still short work, 1001 are long. The form isn't refreshed
    // here; ShowMarks does that.
    const auto missing =
        std::ranges::count_if(items, [&](int item) { return !m_prices.FindRow(item); });
    DoWorking(GetOVWinInstance(), static_cast<int>(items.size()), Strings::working, markingItems,
              missing > mostRowsOfShortWork ? longWork : shortWork);
    for (const int item : items) {
        // An item whose stored price can't be read gets no row and stays unmarked, and the others
        // go on.
        if (PriceLevelTableRow* row = Touch(item)) row->Marked = true;
        Percent(1);
    }
    EndWorking();
}

void LevelEditState::UnmarkAllItems() {
    // Removal waits until the loop over m_prices is done. Rows with a changed price stay without
    // their mark.
    std::vector<int> unchanged;
    for (auto& [item, row] : m_prices) {
        row.Marked = false;
        if (!row.PriceChanged()) unchanged.push_back(item);
    }
    for (const int item : unchanged) m_prices.RemoveRow(item);
}

void LevelEditState::ShowMarks(FormWinTag* form) {
    UpdatePriceControlsState(form);
    FormMgrRefresh(form, 1);
}

void LevelEditState::AdjustMarked(const std::function<void(PriceLevelTableRow&)>& adjust) {
    DoWorking(GetOVWinInstance(), static_cast<int>(std::ranges::distance(m_prices)),
              Strings::working, adjustingItems, shortWork);
    // Unmarked rows count as progress too, because the total given to DoWorking is that of all
    // rows. `adjust` may change a row but must not add or remove any while this loop runs.
    for (auto& [item, row] : m_prices) {
        if (row.Marked) adjust(row);
        Percent(1);
    }
    EndWorking();
}
