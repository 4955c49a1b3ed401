/*
 * Lets the user edit an item's quantity discounts in a modal table and hands the result back to
 * the item. ShowDialog borrows the item and the caller's rows, and must set both before the other
 * methods can work. BuildTableData fills the rows from the item's entries, or from its stored
 * rules when the item has none in memory. OnCellChanged checks a changed cell and recalculates the
 * columns that depend on it. After OK, SaveRows turns the rows back into entries if anything
 * changed.
 */
#include "lists/pricing/itemqtydiscount.h"

#include <algorithm>

#include "frame/field_binders.h"
#include "lists/items/el_citem.h"
#include "lists/pricing/el_cpricerule.h"
#include "lists/pricing/markup_calc.h"
#include "lists/units/el_cunit.h"
#include "platform/basekit/bal_math.h"
#include "platform/commandhub/menu.h"
#include "platform/formsmith/field_texts.h"
#include "platform/formsmith/messages.h"
#include "platform/formsmith/window_events.h"
#include "platform/rollbook/record_table.h"
#include "platform/rollbook/session.h"

using Converter = QtyDiscountDataConverter;
using MarkupHelper::MarkupCalc;

namespace {

constexpr short discountForm = 10521, tableMenu = 333;
enum Entry { title = 1, serviceRate, partPrice, chargeAmount, newPrefix, itemPrefix };
enum Warning { badQuantity = 2881, badValue, badDiscount, sameQuantity, listIsFull = 2901 };
constexpr int startMissingText = 2870, unreadableMessage = 2902;
constexpr int costColumnsWidth = 160, unitColumnWidth = 80;
constexpr int firstSuggestedQuantity = 10;
constexpr std::int64_t largestWhole = 9'999'999'999;

BalType Whole(std::int64_t number) {
    return BalType::FromUnits(number * BalType::unitsPerWhole, BalType::quantity);
}

// It calculates prices with all their decimals: those in cents would come back as another markup.
MarkupCalc CalculatorFor(const ItemQtyDiscountRow& row) {
    MarkupCalc calculator;
    calculator.Set_MarkupCalc_MarkupType(MarkupCalc::asPercentage);
    calculator.Set_MarkupCalc_ItemCost(Bal2Qnty(row.cost));
    return calculator;
}

}  // namespace

ItemQtyDiscountData QtyDiscountDataConverter::CreateData(const ItemQtyDiscountRow& row) {
    ItemQtyDiscountData data(row.itemRecNum);
    data.SetUnitId(row.unitId);
    data.SetQtyLow(row.startQty);
    // The range ends where it starts for now. SaveRows has the high quantities set once all
    // entries are there and sorted.
    data.SetQtyHigh(row.startQty);
    data.SetPRValue(row.discount);
    data.SetFromDate(row.fromDate);
    return data;
}

void QtyDiscountDataConverter::InitRow(ItemQtyDiscountRow& row, const ItemQtyDiscountData& data) {
    row.unitId = data.GetUnitId();
    row.startQty = data.GetQtyLow();
    row.discount = data.GetPRValue();
    row.fromDate = data.GetFromDate();
}

bool IsOutOfRange(BalType value, BalType low, BalType high, int message) {
    const bool isOut = value.GetUnits() < low.GetUnits() || value.GetUnits() > high.GetUnits();
    if (isOut) OVWarnMsgO(message);
    return isOut;
}

void ItemQtyDiscountDialog::ShowDialog(CItem* item, Rows* rows, CItemEditStateType* state,
                                       short& result) {
    using Self = ItemQtyDiscountDialog;
    result = buttonCancel;
    if (!item || !rows || !state) return;
    m_item = item;
    m_rows = rows;
    if (!BuildTableData()) return OVWarnMsgO(unreadableMessage);
    FormWinTag* parent = FormWinGetOpen().empty() ? nullptr : FormWinGetOpen().back();
    result =
        RunModal(GetOVListsInstance(), discountForm, parent,
                 {{table, static_cast<TableSourceBase*>(this)},
                  {dateField, MakeBinder(this, &Self::SetEffectiveDate, &Self::GetEffectiveDate,
                                         &Self::ValidateEffectiveDate)}});
    // A new date alone is worth saving only when the item has entries to carry it. Otherwise
    // saving would do no more than mark the item as edited.
    const bool isRedated = !item->GetQtyDiscounts().empty() && m_date != m_loadedDate;
    if (result == buttonOK && (m_isChanged || isRedated)) SaveRows();
    FreeRows();
}

// -- The item's entries

bool ItemQtyDiscountDialog::LoadRows() {
    Converter::Entries& entries = m_item->GetQtyDiscounts();
    // An empty list that is marked as edited is what SaveRows leaves when no row is worth keeping.
    // Reading the stored rules again would bring the removed discounts back.
    if (entries.empty() && !m_item->GetAreQtyDiscountsEdited() && !m_item->IsNew()) {
        // OK replaces all the item's rules, so one that is missed here would be lost.
        std::vector<int> rules;
        Converter::Entries stored;
        if (Result::Failed(QuantityDiscountRuleFetcher::GetQuantityDiscountRulesForItem(
                m_item->GetRecNum(), rules)) ||
            !ReadQtyDiscounts(rules, stored)) {
            return false;
        }
        entries = std::move(stored);
    }
    // Quantities are always in the base unit of the set that the item has now.
    Converter::UpdateQtyDiscountUOM(entries, Converter::GetBaseUnit(*m_item).GetRecNum());
    for (const ItemQtyDiscountData& entry : entries) {
        m_rows->push_back(CreateQtyDiscountRow(entry));
        // The dialog has one date for all rows, so the date of the last entry counts.
        m_date = m_loadedDate = entry.GetFromDate();
    }
    return true;
}

bool ItemQtyDiscountDialog::BuildTableData() {
    FreeRows();
    m_isChanged = false;
    m_date = m_loadedDate = GetSystemDate();
    if (!LoadRows()) return false;
    if (!m_rows->empty()) return true;
    // An item without discounts starts with a suggestion of 10 units at 0 percent. SaveRows skips
    // it as long as the discount stays zero.
    ItemQtyDiscountData first;
    first.SetQtyLow(Whole(firstSuggestedQuantity));
    first.SetUnitId(Converter::GetBaseUnit(*m_item).GetRecNum());
    first.SetPRValue(BalType_ZERO_PCT);
    first.SetFromDate(m_date);
    m_rows->push_back(CreateQtyDiscountRow(first));
    return true;
}

std::unique_ptr<ItemQtyDiscountRow> ItemQtyDiscountDialog::CreateQtyDiscountRow(
    const ItemQtyDiscountData& data) const {
    Row row;
    Converter::InitRow(row, data);
    row.itemRecNum = m_item->GetRecNum();
    row.uom = Converter::GetUOMAbbrev(row.unitId);
    // Cost, sales price and discount must be in the row before UpdatePriceFromDiscount runs, as it
    // works out the price, markup and margin from them.
    if (ItemHasCost()) row.cost = m_item->GetUnitCost();
    row.salesPrice = m_item->GetSalesPrice();
    UpdatePriceFromDiscount(row);
    return std::make_unique<Row>(row);
}

void ItemQtyDiscountDialog::SaveRows() {
    Converter::Entries& entries = m_item->GetQtyDiscounts();
    Converter::DiscardQtyDiscountDataRecords(entries);
    for (const auto& each : *m_rows) {
        Row& row = *each;
        row.fromDate = m_date;
        // Rows that give no quantity discount are dropped: of 10 at 5 percent, 20 at 0 percent and
        // a row without a quantity, only the first becomes an entry.
        if (row.startQty.IsZero() || row.startQty == Whole(1) || row.discount.IsZero()) continue;
        entries.push_back(Converter::CreateData(row));
    }
    Converter::SortItemQtyDiscountData(entries);
    Converter::SetItemQtyHighValues(entries);
    // Set even when no entry is left, or LoadRows would read the stored rules again the next time.
    m_item->SetAreQtyDiscountsEdited(true);
}

bool ItemQtyDiscountDialog::ItemHasCost() const {
    using namespace OvEnumerations;
    const ItemTypeType type = m_item->GetType();
    return (type != ITEM_SERVICE && type != ITEM_NON_INVENTORY && type != ITEM_OTHER_CHARGE) ||
           m_item->GetIsPassedThru();
}

// -- The form

std::vector<FormBinding> ItemQtyDiscountDialog::GetColumns() {
    return {{startColumn, Cell(&Row::GetStartQty, &Row::SetStartQty)},
            {unitColumn, Cell(&Row::GetUom, &Row::SetUom)},
            {costColumn, Cell(&Row::GetCost, &Row::SetCost)},
            {salesPriceColumn, Cell(&Row::GetSalesPrice, &Row::SetSalesPrice)},
            {discountColumn, Cell(&Row::GetDiscount, &Row::SetDiscount)},
            {priceColumn, Cell(&Row::GetPrice, &Row::SetPrice)},
            {markupColumn, Cell(&Row::GetMarkup, &Row::SetMarkup)},
            {marginColumn, Cell(&Row::GetMargin, &Row::SetMargin)}};
}

void ItemQtyDiscountDialog::OnAttached() {
    TableSetFieldFormat(m_table, startColumn, quantityFormat);
    for (const short column : {discountColumn, markupColumn, marginColumn}) {
        TableSetFieldFormat(m_table, column, percentageFormat);
    }
    // Row 0 is there because BuildTableData doesn't succeed with an empty table. Its unit speaks
    // for the others, which share the item's base unit.
    Show(m_table, !RowAt(0).uom.IsEmpty(), unitColumn);
    Show(m_table, ItemHasCost(), costColumn, markupColumn, marginColumn);
    // Without a sales price no discount can be worked out from a price, markup or margin, so these
    // columns are disabled.
    Enable(m_table, m_item->GetSalesPrice().IsNonZero(), priceColumn, markupColumn, marginColumn);
    if (ItemHasCost()) return;
    const auto type = m_item->GetType();
    // Only the three types that ItemHasCost singles out get here, so chargeAmount is left for
    // other charges.
    const std::string price = Text(Strings::quantityDiscounts,
                                   type == OvEnumerations::ITEM_SERVICE         ? serviceRate
                                   : type == OvEnumerations::ITEM_NON_INVENTORY ? partPrice
                                                                                : chargeAmount);
    TableSetColumnTitle(m_table, salesPriceColumn, price.c_str());
    TableSetColumnTitle(m_table, priceColumn,
                        (Text(Strings::quantityDiscounts, newPrefix) + price).c_str());
}

void ItemQtyDiscountDialog::OnReady() {
    FormWinSetTitle(m_form, Text(Strings::quantityDiscounts, title).c_str());
    FormWinSetObjTitle(m_form, itemLabel,
                       (Text(Strings::quantityDiscounts, itemPrefix) + m_item->GetName()).c_str());
    // The width of the hidden columns: 160 without a cost and 80 without a unit, so 240 when both
    // are missing. The table shrinks by it and the buttons move left as much.
    const int saved =
        (ItemHasCost() ? 0 : costColumnsWidth) + (RowAt(0).uom.IsEmpty() ? unitColumnWidth : 0);
    m_form->Find(table)->place.width -= saved;
    for (const short button : {buttonOK, buttonCancel}) m_form->Find(button)->place.left -= saved;
}

ResultCode ItemQtyDiscountDialog::ValidateEffectiveDate(DateType32 date) {
    return date.IsSet() ? Result::ok : PriceRuleResult::startMissing;
}

ResultCode ItemQtyDiscountDialog::SetEffectiveDate(DateType32 date, CBFunctor0) {
    const ResultCode result = ValidateEffectiveDate(date);
    if (!Result::Failed(result)) m_date = date;
    return result;
}

void ItemQtyDiscountDialog::OnRefused(short, ResultCode result) {
    if (result != PriceRuleResult::startMissing) return;
    OVWarnMsgO(Text(Strings::furtherRefusals, startMissingText).c_str());
}

// -- The table's menu

std::int64_t ItemQtyDiscountDialog::OnEvent(FormEventType event, FormObjTag*, std::int64_t lData1,
                                            std::int64_t) {
    if (event == formGetMenu) {
        // The menu passes to the form here and is deleted when formFreeMenu hands it back.
        return ListData(new MenuInfo(tableMenu, GetOVWinInstance(), false, true));
    }
    if (event == formFreeMenu) delete ListData::Pointer<MenuInfo>(lData1);
    if (event == formSetMenuState) OnSetMenuState(ListData::Pointer<SetMenuStateTag>(lData1));
    return 0;
}

void ItemQtyDiscountDialog::OnSetMenuState(SetMenuStateTag* state) {
    const bool hasRow = m_table->current >= 0 && TableValidateRow(m_table, true, false);
    for (const int command : {menuInsertLine, menuDeleteLine}) {
        GlueEnableMenuItem(state->m_menu, command, hasRow);
    }
}

bool ItemQtyDiscountDialog::AllowsCommand(int command) {
    if (command == menuInsertLine) InsertRow();
    if (command == menuDeleteLine) DeleteRow();
    return true;
}

void ItemQtyDiscountDialog::InsertRow() { m_table->Insert(m_table->current); }

void ItemQtyDiscountDialog::DeleteRow() {
    const int row = m_table->current;
    if (m_table->Delete(row)) TableSelectRow(m_table, std::max(row - 1, 0), false, -1, false);
}

// -- Rows

bool ItemQtyDiscountDialog::PriceRuleLimitReached() const {
    // Each row counts as one more rule, even one that SaveRows would skip. Asking also shows the
    // warning, so callers need no message of their own.
    const bool isReached = GetPriceRuleListPtr()->GetTotUsed() + std::ssize(*m_rows) > mostRecords;
    if (isReached) OVWarnMsgO3(listIsFull);
    return isReached;
}

bool ItemQtyDiscountDialog::CanInsert(int row) {
    if (PriceRuleLimitReached()) return false;
    // Nothing goes above the first row, and a row at the end needs a quantity in the last one.
    // With 3 rows, 0 is refused, 1 and 2 are allowed, and 3 depends on the last row.
    return row < GetRowCount() ? row > 0 : m_rows->back()->startQty.IsNonZero();
}

bool ItemQtyDiscountDialog::OnInsertRows(int row, int count) {
    // A copy, so that clearing the quantity leaves the source row alone. The unit, cost, prices
    // and discount come along from the first row, or from the last when the new one goes at the
    // end.
    Row added = RowAt(row < GetRowCount() ? 0 : row - 1);
    added.startQty = {};
    while (count-- > 0) m_rows->insert(m_rows->begin() + row, std::make_unique<Row>(added));
    return true;
}

bool ItemQtyDiscountDialog::OnDeleteRows(int row, int count) {
    if (PriceRuleLimitReached()) return false;
    m_isChanged = true;
    if (count >= GetRowCount()) {
        // The table always has a row; without a quantity it isn't saved.
        RowAt(0).startQty = Whole(0);
        return true;
    }
    m_rows->erase(m_rows->begin() + row, m_rows->begin() + row + count);
    return true;
}

bool ItemQtyDiscountDialog::QtyMatchesAnotherRow(const Row& row) const {
    // More than one, as the row itself is in m_rows and counts too. The new quantity must
    // therefore be in the row before this is called.
    return std::ranges::count(*m_rows, row.startQty, &Row::startQty) > 1;
}

void ItemQtyDiscountDialog::OnCellChanged(int at, short column) {
    m_isChanged = true;
    Row& row = RowAt(at);
    const auto keep = [](BalType& value, std::int64_t low, std::int64_t high, Warning warning) {
        const bool isOut = IsOutOfRange(value, Whole(low), Whole(high), warning);
        constexpr int form = BalType::quantity | BalType::percentage;
        // A refused value becomes zero but stays a quantity or a percentage as it was. A discount
        // of 120 percent turns into 0 percent, and the price is worked out from that.
        if (isOut) value = BalType::FromUnits(0, value.flags & form);
        return !isOut;
    };
    if (column == startColumn) {
        // Allowed are 2 to 9,999,999,998. A refused value, now zero, isn't compared with the other
        // rows, so several rows without a quantity can stand together.
        if (keep(row.startQty, 2, largestWhole - 1, badQuantity) && QtyMatchesAnotherRow(row)) {
            OVWarnMsgO(sameQuantity);
            row.startQty = Whole(0);
        }
        return;
    }
    if (column == discountColumn) {
        keep(row.discount, 0, 100, badDiscount);
        return UpdatePriceFromDiscount(row);
    }
    if (column == priceColumn) {
        keep(row.price, 0, largestWhole, badValue);
        // Needed because the check may have set the price to zero, and internalPrice must follow.
        row.SetInternalPrice(row.price);
        UpdateMarkupAndMargin(row);
    } else {
        MarkupCalc calculator = CalculatorFor(row);
        if (column == markupColumn) {
            keep(row.markup, -100, largestWhole, badValue);
            calculator.Set_MarkupCalc_ItemMarkup(row.markup);
            row.margin = calculator.Get_MarkupCalc_ItemMargin();
        } else {
            keep(row.margin, 0, 100, badValue);
            calculator.Set_MarkupCalc_ItemMargin(row.margin);
            row.markup = calculator.Get_MarkupCalc_ItemMarkup();
        }
        row.SetInternalPrice(calculator.Get_MarkupCalc_ItemPrice());
    }
    // Reached after a change of price, markup or margin. Of these columns only the discount goes
    // into the entry, so an entered price would be lost without this step.
    UpdateDiscountFromPrice(row);
}

void ItemQtyDiscountDialog::UpdatePriceFromDiscount(Row& row) {
    row.SetInternalPrice(TakeOffQtyDiscount(row.salesPrice, row.discount));
    UpdateMarkupAndMargin(row);
}

void ItemQtyDiscountDialog::UpdateMarkupAndMargin(Row& row) {
    MarkupCalc calculator = CalculatorFor(row);
    // Uses internalPrice, since `price` may have been turned into money for display.
    calculator.Set_MarkupCalc_ItemPrice(row.internalPrice);
    row.markup = calculator.Get_MarkupCalc_ItemMarkup();
    row.margin = calculator.Get_MarkupCalc_ItemMargin();
}

void ItemQtyDiscountDialog::UpdateDiscountFromPrice(Row& row) {
    // With a zero sales price there is nothing to take a share of, and the discount stays as it
    // was.
    if (row.salesPrice.IsNonZero()) {
        row.discount = GetQtyDiscount(row.salesPrice, row.internalPrice);
    }
}
