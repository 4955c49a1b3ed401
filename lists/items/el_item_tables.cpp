/*
 * Shows and edits the components of an assembly, the members of a group and the taxes of a sales
 * tax group on the item form. A table procedure passes its messages to a source object kept by the
 * table, which loads a line of the form's item into a row, offers that row's cells and stores the
 * row again when a cell is entered. LinesTable loads, moves and stores lines, CountedLinesTable
 * adds quantities and units, and the classes below them add their own columns and checks. They all
 * work on the same item, so its lock comes before a change. Once lines have changed, the totals,
 * prices or tax labels that depend on them are brought up to date.
 */
#include "lists/items/el_item_tables.h"

#include "lists/items/el_item_table_base.h"
#include "lists/units/uomcombobox.h"
#include "platform/basekit/amount_limit.h"
#include "platform/basekit/bal_math.h"
#include "platform/commandhub/one_time_messages.h"
#include "platform/entrymill/transactions.h"
#include "platform/entrymill/unit_conversions.h"
#include "platform/formsmith/table_source.h"
#include "platform/rollbook/list_locks.h"
#include "platform/toolbench/seedbank_cached_values.h"

using namespace ItemTable;
using namespace OvEnumerations;
using ItemAmounts::IsEntered;
using ItemForm::ItemOf;

namespace {

// The numbers of messages for OVWarnMsgO and OVWarnMsgO3, so a changed value brings up another
// text. A tax group that is full uses the same message as a group of items.
enum Warning : int {
    groupInGroup = 71,
    amountTooLarge = 139,
    groupIsFull = 176,
    taxIsTwice = 353,
    negativeComponent = 1342,
    assemblyIsFull = 1358,
    taxIsNoPercentage = 1904,
    taxOfOtherSide = 1905,
    taxOnTaxIsFirst = 1906,
};

// What is a percentage of the line before it has no quantity.
bool HasQuantity(const CItem& item) {
    // A type that may go into an assembly has a quantity unless its price or its cost is a
    // percentage. For other types neither is looked at: a fixed asset has a quantity, and so has
    // an item with lines of its own.
    if (item.IsValidComponentTypeForAssembly()) {
        return !item.GetSalesPrice().IsPercentage() && !item.GetUnitCost().IsPercentage();
    }
    return item.GetType() == ITEM_FIXED_ASSET || item.Has(ItemKind::lines);
}

// The unit can be chosen only where there is a quantity, the mode isn't the simple one, and there
// is something to choose from. A unit already on the line is enough for that last condition, so
// the column stays open for it even when the item has no unit set.
void EnableUnitColumn(TeskTableTag* table, short column, const CItem& item, const CUnit& unit) {
    const short mode = CUnit::GetUOMFeatureType();
    Enable(
        table,
        HasQuantity(item) && mode != UOM_SIMPLE && (item.GetUnitSet().IsValid() || unit.IsValid()),
        column);
    // Disabling alone would leave a dead column in view. Nothing here shows it again;
    // CountedLinesTable::OnAttached decides on that when the source is attached.
    if (mode == UOM_OFF) TableHideColumn(table, column);
}

// -- Lines of an item

// What the tables of components, members and taxes have in common.
class LinesTable : public TableSource<CItemTableType*> {
  public:
    using Row = CItemTableType;

    LinesTable(TeskTableTag& table, ItemTypeType type, Warning isFull)
        : TableSource(&m_noRow),
          m_owner(ItemOf(&table.window)),
          m_type(type),
          m_limit(CItem::GetMaxSubItemsOrComponents(type)),
          m_isFull(isFull) {}

    virtual std::int64_t Answer(PopMsgTag message, std::int64_t lData1, std::int64_t lData2);

  protected:
    // The tables of the other types are hidden, and empty.
    int GetRowCount() override { return m_owner.GetType() == m_type ? m_owner.GetSubCount() : 0; }
    // One buffer serves all lines. A later call loads another line into m_row, so a pointer kept
    // from an earlier call then shows that other line. m_shown exists because the caller gets a
    // reference to the pointer, which has to outlive the call.
    Row*& RowAt(int line) override {
        Load(line, m_row);
        return m_shown = &m_row;
    }
    bool CanChange(int, short) override { return Lock(m_table); }
    bool OnInsertRows(int line, int count) override;
    bool OnDeleteRows(int line, int count) override;
    void OnCellRefused(int, short, ResultCode result) override {
        EdListHandleReturn(result, &m_owner, nullptr);
    }

    // The row has its item; gives it what else the table shows.
    virtual void Describe(int line, Row& row) const = 0;
    virtual bool IsEmpty(const Row& row) const { return row.item.IsNotValid(); }
    // Compares the item alone. A table that stores more for a line has to extend this along with
    // Store, or a change to the rest would pass as no change.
    virtual bool IsUnchanged(int line, const Row& row) const {
        return row.item == m_owner.GetSubItem(line);
    }
    virtual ResultCode Store(int line, const Row& row) {
        return m_owner.SetSubItem(line, row.item);
    }
    // After a line was added or removed.
    virtual void OnLinesMoved() {}

    void Load(int line, Row& row) const;
    bool IsWithinLimit(std::int64_t line) const { return line >= 0 && line < m_limit; }
    // A column that is only shown.
    template <class T>
    auto* Shown(T Row::*member) {
        return Cell([member](Row* row) -> const T& { return row->*member; });
    }
    // A column whose new value `take` puts into the row, which then goes to the item.
    template <class T, class Take>
    auto* Entered(T Row::*member, Take take) {
        return Cell([member](Row* row) -> const T& { return row->*member; },
                    [this, take](Row* row, const T& value) {
                        // Store writes the whole line, so `take` must leave the fields it isn't
                        // concerned with as they were loaded. It also has to fill the stored field
                        // and not just the shown one, since the shown values are worked out again
                        // at the next Load. The line written is the table's current one.
                        take(*row, value);
                        return Store(m_table->current, *row);
                    });
    }

    // A reference to the form's item and no copy, so the source must not outlive that item.
    CItem& m_owner;
    const ItemTypeType m_type;
    const short m_limit;
    const Warning m_isFull;

  private:
    void Move(int from, int to);

    Row m_row, m_noRow;
    Row* m_shown = nullptr;
};

// The row is cleared first, so that nothing of the line it held before remains. It stays empty
// when the item is of another type than the table, when the line is outside 0 to m_limit - 1, and
// when it is at or past the item's count. OnInsertRows and OnDeleteRows rely on that last case for
// their blank lines. Describe runs only for a valid item and needs no check of its own.
void LinesTable::Load(int line, Row& row) const {
    row.Clear();
    if (m_owner.GetType() != m_type || !IsWithinLimit(line) || line >= m_owner.GetSubCount())
        return;
    row.item.SetRecNum(m_owner.GetSubItem(line).GetRecNum());
    if (row.item.IsValid()) Describe(line, row);
}

// From beyond the last line comes an empty one.
void LinesTable::Move(int from, int to) {
    Row row;
    Load(from, row);
    Store(to, row);
}

// The limit is tested before the lock is asked for, so an insertion that doesn't fit changes
// nothing and locks nothing. With a limit of 50 and 49 lines, one more is taken and two are
// refused.
bool LinesTable::OnInsertRows(int line, int count) {
    const int before = GetRowCount();
    if (before + count > m_limit) {
        OVWarnMsgO(m_isFull);
        return false;
    }
    if (!Lock(m_table)) return false;
    for (int from = before - 1; from >= line; --from) Move(from, from + count);
    for (int added = line; added < line + count; ++added) Move(before, added);
    m_owner.SetSubCount(static_cast<short>(before + count));
    OnLinesMoved();
    return true;
}

bool LinesTable::OnDeleteRows(int line, int count) {
    if (!Lock(m_table)) return false;
    const int before = GetRowCount();
    for (int to = line; to < before; ++to) Move(to + count, to);
    m_owner.SetSubCount(static_cast<short>(before - count));
    OnLinesMoved();
    return true;
}

// The row in lData2 may be null, and then loading and storing do nothing. A line at or past the
// limit counts as empty whatever its row holds. tableStoreRow takes no lock itself;
// tableEditStarts, answered in AnswerAlike, is the message that does.
std::int64_t LinesTable::Answer(PopMsgTag message, std::int64_t lData1, std::int64_t lData2) {
    const int line = static_cast<int>(lData1);
    auto* row = ListData::Pointer<Row>(lData2);
    switch (static_cast<std::int32_t>(message)) {
        case tableLoadRow:
            if (row) Load(line, *row);
            return 0;
        case tableStoreRow:
            if (row && IsWithinLimit(line)) Store(line, *row);
            return 0;
        case tableIsRowEmpty:
            return line >= m_limit || (row && IsEmpty(*row));
        case tableIsRowUnchanged:
            return row && IsWithinLimit(line) && IsUnchanged(line, *row);
        default:
            return AnswerAlike<Row>(m_table, message, lData1, lData2);
    }
}

// Lines with a quantity, which is stored in the item's base unit and shown in any of its units.
class CountedLinesTable : public LinesTable {
  public:
    // What tells the two counted tables apart. The quantity and unit columns are given as numbers
    // because they stand in different places, while the item and its description are columns 0 and
    // 1 in both.
    struct Kind {
        ItemTypeType type;
        Warning isFull;
        short quantityColumn, unitColumn;
        CUnit::AdornmentContext unitContext;
        void (*enableColumns)(TeskTableTag*, const CItem&, const CUnit&);
    };
    CountedLinesTable(TeskTableTag& table, const Kind& kind)
        : LinesTable(table, kind.type, kind.isFull), m_kind(kind) {}

    // For the two width messages lData2 is a column number and for tableGetColumnWidth lData1 is a
    // pointer. They have to be answered here, before LinesTable::Answer reads lData2 as a row. For
    // other messages isUnit has no meaning.
    std::int64_t Answer(PopMsgTag message, std::int64_t lData1, std::int64_t lData2) override {
        constexpr short dropWidth = 160, columnWidth = 100;
        const bool isUnit = lData2 == m_kind.unitColumn;
        if (message == PopMsgTag{tableGetDropWidth}) return isUnit ? dropWidth : 0;
        if (message != PopMsgTag{tableGetColumnWidth}) {
            return LinesTable::Answer(message, lData1, lData2);
        }
        if (isUnit) *ListData::Pointer<short>(lData1) = columnWidth;
        return 0;
    }

  protected:
    static constexpr short itemColumn = 0, descriptionColumn = 1;

    std::vector<FormBinding> GetColumns() override;
    void OnAttached() override {
        TableSetFieldFormat(m_table, m_kind.quantityColumn, quantityFormat);
        Show(m_table, CUnit::IsUOMFeatureAvailable(), m_kind.unitColumn);
    }
    void OnRowEntered(int line) override;
    // A new item may allow other columns and other units, so its row is set up again as if it had
    // just been entered. The refresh is needed after any cell, because one entry changes others: a
    // new unit, for instance, changes the quantity shown.
    void OnCellChanged(int line, short column) override {
        if (column == itemColumn) OnRowEntered(line);
        FormMgrRefresh(m_table, 1);
    }

    void Describe(int line, Row& row) const override;
    // The unit that stands beside the quantity. The line's own doesn't while the preferences allow
    // an item only one unit, or none.
    CUnit ShownUnit(const CItem& item, const CUnit& unit) const {
        CUnit::Adornment adornment;
        return unit.CalcDisplayUnitForItem(item, adornment, m_kind.unitContext);
    }
    bool IsEmpty(const Row& row) const override {
        return row.item.IsNotValid() || !IsEntered(row.quantity);
    }
    // Compares what Store writes. The shown quantity and the unit's text follow from these values
    // and need no comparison.
    bool IsUnchanged(int line, const Row& row) const override {
        return LinesTable::IsUnchanged(line, row) && row.quantity == m_owner.GetGroupQty(line) &&
               row.unit == m_owner.GetSubUnit(line);
    }
    ResultCode Store(int line, const Row& row) override;
    // Whether a sale could hold so many of the line's item.
    bool AllowsQuantity(int line, const BalType& shown) const;

  private:
    const Kind m_kind;
};

std::vector<FormBinding> CountedLinesTable::GetColumns() {
    UOMComboBox* units = m_owner.GetTableUOMCombo();
    // A new item replaces the quantity and unit of the old one. With a unit set the line starts at
    // one of the set's base unit; without one it starts with no quantity and no unit.
    const auto takeItem = [](Row& row, const CItem& item) {
        const CUnit& set = item.GetUnitSet();
        row.item.SetRecNum(item.GetRecNum());
        row.quantity = set.IsValid() ? BalType_ONE_QUANTITY : ItemAmounts::noQuantity;
        row.unit.SetRecNum(set.IsValid() ? set.GetBaseRecNum() : 0);
    };
    // The entry is in the unit shown beside it and is stored in the base unit: 3 of a unit that
    // holds 12 base units is kept as 36. An entry left blank is kept as noQuantity and isn't
    // converted.
    const auto takeQuantity = [this](Row& row, const BalType& shown) {
        row.quantity = IsEntered(shown) ? ConvertQtyFromRelatedUnitToBaseUnit(
                                              shown, ShownUnit(row.item, row.unit))
                                        : ItemAmounts::noQuantity;
    };
    // Goes by the entry selected in the combo box and not by the text. An id below zero becomes 0,
    // which is no unit. The stored quantity stays as it is, so 36 base units shown as 3 of a unit
    // of 12 are shown as 36 once the base unit is chosen.
    const auto takeUnit = [units](Row& row, const Util::TString&) {
        row.unit.SetRecNum(static_cast<int>(std::max(units->GetCurrentSelectionId(), 0L)));
    };
    return {{itemColumn, Entered(&Row::item, takeItem)},
            {descriptionColumn, Shown(&Row::description)},
            {m_kind.quantityColumn, Entered(&Row::shownQuantity, takeQuantity)},
            {m_kind.unitColumn, Entered(&Row::unitText, takeUnit), units}};
}

// Columns and units depend on the item in the row, so both are set up for each row anew. A row
// past the limit gets the message that the table is full and no setup, as the item has no such
// line.
void CountedLinesTable::OnRowEntered(int line) {
    if (!IsWithinLimit(line)) return OVWarnMsgO(m_isFull);
    const CItem& item = m_owner.GetSubItem(line);
    const CUnit& unit = m_owner.GetSubUnit(line);
    m_kind.enableColumns(m_table, item, unit);
    UOMComboBox::SetupUnitCombo(TableGetObjHandle(m_table, m_kind.unitColumn), item, unit);
}

// The order matters: the unit is needed for its text and for ShownUnit, and the stored quantity
// for the one shown. The item has been set by Load before this is called.
void CountedLinesTable::Describe(int line, Row& row) const {
    StoreText(row.description, row.item.GetLongDesc());
    row.unit.SetRecNum(m_owner.GetSubUnit(line).GetRecNum());
    row.unitText = row.unit.AdornAbbreviation(row.item, m_kind.unitContext);
    row.quantity = m_owner.GetGroupQty(line);
    row.shownQuantity =
        ConvertQtyFromBaseUnitToRelatedUnit(row.quantity, ShownUnit(row.item, row.unit));
}

// Writes item, quantity and unit in that order and stops at the first that fails, so the caller
// gets the result of the step that went wrong.
ResultCode CountedLinesTable::Store(int line, const Row& row) {
    ResultCode result = LinesTable::Store(line, row);
    if (!Result::Failed(result)) result = m_owner.SetGroupQty(line, row.quantity);
    return Result::Failed(result) ? result : m_owner.SetSubUnit(line, row.unit);
}

// No quantity is fine. Otherwise the quantity has to be one its unit allows, and the amount it
// gives must be within the limit. The quantity is turned into base units before it is multiplied:
// 2 of a unit of 12 at a price of 50 are tested as 24 x 50 = 1200.
bool CountedLinesTable::AllowsQuantity(int line, const BalType& shown) const {
    if (!IsEntered(shown)) return true;
    const CItem& item = m_owner.GetSubItem(line);
    const CUnit unit = ShownUnit(item, m_owner.GetSubUnit(line));
    if (Result::Failed(GetQtyError(shown, unit))) return false;
    BalType price = item.GetSalesPrice();
    // With this tax model the larger of the net and gross price counts. They are compared without
    // their signs, so that of -100 and -120 it is -120 that is tested.
    if (SeedbankCachedValues::UsingExtendedTaxModel() &&
        BalAbs(item.GetGrossSalesPrice()) > BalAbs(price)) {
        price = item.GetGrossSalesPrice();
    }
    const bool fits =
        ValidateMaxLimit(BalMultiply(ConvertQtyFromRelatedUnitToBaseUnit(shown, unit), price));
    if (!fits) OVWarnMsgO(amountTooLarge);
    return fits;
}

// -- The components of an assembly

class ComponentsTable final : public CountedLinesTable {
  public:
    explicit ComponentsTable(TeskTableTag& table)
        : CountedLinesTable(table, {ITEM_ASSEMBLY, assemblyIsFull, AssemblyColumn::quantity,
                                    AssemblyColumn::unit, 2, EnableAssemblyTableColumns}) {}

  private:
    std::vector<FormBinding> GetColumns() override {
        std::vector<FormBinding> columns = CountedLinesTable::GetColumns();
        // A row without a valid item has the cost that Clear gave it, noAmount, and so its total
        // shows as no amount too.
        const auto total = [](Row* row) {
            return row->item.IsValid() ? row->GetTotal() : row->cost;
        };
        columns.insert(columns.end(), {{AssemblyColumn::type, Shown(&Row::typeAbbreviation)},
                                       {AssemblyColumn::cost, Shown(&Row::shownCost)},
                                       {AssemblyColumn::total, Cell(total)}});
        return columns;
    }
    void Describe(int line, Row& row) const override {
        CountedLinesTable::Describe(line, row);
        StoreText(row.typeAbbreviation, row.item.GetTypeAbbreviation());
        row.cost = row.item.GetUnitCost();
        // A cost converts the other way round from a quantity. With a unit of 12, 24 base units at
        // 2.00 are shown as 2 at 24.00, and the total is 48.00 either way. The cost per base unit
        // stays in the row beside the shown one.
        row.shownCost =
            ConvertRateFromBaseUnitToRelatedUnit(row.cost, ShownUnit(row.item, row.unit));
    }
    // What `value` points to depends on the column, so the column has to be tested before each
    // cast. A negative quantity is refused at once and doesn't go on to AllowsQuantity, which
    // would test its amount as well.
    bool OnCellEntered(int line, short column, const void* value) override {
        if (column == itemColumn) WarnOfCircle(*static_cast<const CItem*>(value));
        if (column != AssemblyColumn::quantity) return true;
        const BalType& quantity = *static_cast<const BalType*>(value);
        if (quantity.IsNegative()) OVWarnMsgO(negativeComponent);
        return !quantity.IsNegative() && AllowsQuantity(line, quantity);
    }
    // The offer comes first, as it may open the component for editing, and the refresh after it
    // then shows what was changed there. The assembly's price comes last because it rests on the
    // costs of the components.
    void OnCellChanged(int line, short column) override {
        if (column == itemColumn) OfferCostAccount(m_owner.GetComponentItem(line));
        CountedLinesTable::OnCellChanged(line, column);
        FollowCostOfComponents(ItemFormOf(m_table));
    }
    // Called with the lines moved and the new count set, so the total covers just the lines that
    // remain. It is worked out before the price is made to follow.
    void OnLinesMoved() override {
        m_owner.UpdateTotalBOMCost();
        FollowCostOfComponents(ItemFormOf(m_table));
    }
    void OnRowOpened(int line) override { EditComponentInRow(m_table, line); }

    // The cell takes such a component all the same: it is the save that refuses it.
    void WarnOfCircle(const CItem& candidate) const {
        constexpr int containsAssembly = 1347, isAssembly = 1348;
        const ResultCode result = m_owner.ValidateComponent(candidate);
        if (!Result::Failed(result)) return;
        const std::string own = m_owner.GetName(), other = candidate.GetName();
        // A result other than componentIsAssembly gets the text for an assembly contained further
        // down, so a new failure of ValidateComponent would be told in those words too.
        const int entry = result == ItemResult::componentIsAssembly ? isAssembly : containsAssembly;
        OVWarnMsgO(Text(Strings::furtherRefusals, entry, own, other, other, own).c_str());
    }
    void OfferCostAccount(const CItem& component) {
        constexpr int question = 2267, hasNoAccount = 231;
        // Nothing is asked for an empty line or for a component that already has its account for
        // the cost of goods sold.
        if (component.IsEmptyItem() || component.GetCogsAccnt().IsValid()) return;
        const std::string text = Text(Strings::formQuestions, hasNoAccount, component.GetName());
        if (OneTimeOffer(question, text.c_str())) m_owner.EditSubItem(&component);
    }
};

// -- The members of a group

class MembersTable final : public CountedLinesTable {
  public:
    explicit MembersTable(TeskTableTag& table)
        : CountedLinesTable(table, {ITEM_GROUP, groupIsFull, GroupColumn::quantity,
                                    GroupColumn::unit, 1, EnableGroupTableColumns}) {}

  private:
    // A group can't be a member of a group. The column is tested before the cast, since only the
    // item column gives a CItem. Unlike in the table of components, the sign of a quantity isn't
    // tested here.
    bool OnCellEntered(int line, short column, const void* value) override {
        if (column == GroupColumn::quantity) {
            return AllowsQuantity(line, *static_cast<const BalType*>(value));
        }
        const bool isGroup =
            column == itemColumn && static_cast<const CItem*>(value)->GetType() == ITEM_GROUP;
        if (isGroup) OVWarnMsgO(groupInGroup);
        return !isGroup;
    }
};

// -- The taxes of a sales tax group

class TaxesTable final : public LinesTable {
  public:
    explicit TaxesTable(TeskTableTag& table)
        : LinesTable(table, ITEM_SALES_TAX_GROUP, groupIsFull) {}

  private:
    std::vector<FormBinding> GetColumns() override {
        // Only the tax itself is stored. Its rate, agency and description are read from it by
        // Describe when the row is next loaded.
        const auto take = [](Row& row, const CItem& tax) { row.item.SetRecNum(tax.GetRecNum()); };
        return {{TaxColumn::item, Entered(&Row::item, take)},
                {TaxColumn::rate, Shown(&Row::rate)},
                {TaxColumn::agency, Shown(&Row::taxAgency)},
                {TaxColumn::description, Shown(&Row::description)}};
    }
    void Describe(int, Row& row) const override {
        row.rate = row.item.GetSalesPrice();
        row.taxAgency.SetRecNum(row.item.GetTaxAgency().GetRecNum());
        StoreText(row.description, row.item.GetShortDesc());
    }
    // The tax is the one column that can be entered, which is why `value` can be taken as a CItem
    // without a look at the column.
    bool OnCellEntered(int, short, const void* value) override {
        return ValidateTaxTableField(m_table, &m_owner, static_cast<const CItem*>(value), true);
    }
    void OnCellChanged(int line, short column) override {
        TaxItemTableFieldChanged(m_table, m_owner, column, line);
    }
    // Moved lines can change the group's rate and whether a tax on a tax is among them, so the
    // lines below the table are worked out as when it is first set up.
    void OnLinesMoved() override { TaxItemTableFooterProc(m_table, tableInitialize, 0); }
};

}  // namespace

// Procedure casts the source kept by the table to ComponentsTable, so a table set up through this
// procedure has to get its later messages through it as well. The same holds for the two
// procedures below and their own classes.
std::int64_t AssemblyEditItemTableProc(TeskTableTag* table, PopMsgTag message, std::int64_t lData1,
                                       std::int64_t lData2) {
    return Procedure<ComponentsTable>(table, message, lData1, lData2);
}

std::int64_t GroupItemTableProc(TeskTableTag* table, PopMsgTag message, std::int64_t lData1,
                                std::int64_t lData2) {
    return Procedure<MembersTable>(table, message, lData1, lData2);
}

std::int64_t TaxItemTableProc(TeskTableTag* table, PopMsgTag message, std::int64_t lData1,
                              std::int64_t lData2) {
    return Procedure<TaxesTable>(table, message, lData1, lData2);
}

// Gives the row that stands for an empty line. Storing it empties the line in the item, which is
// how inserted and vacated lines are blanked.
void CItemTableType::Clear() {
    item.SetRecNum(0);
    taxAgency.SetRecNum(0);
    unit.SetRecNum(0);
    rate = cost = shownCost = noAmount;
    quantity = shownQuantity = ItemAmounts::noQuantity;
    *description = *typeAbbreviation = 0;
    unitText = "";
}

// Made when first asked for and then shared by the tables of this item. The item keeps ownership,
// so the pointer is good only as long as m_edit holds the box.
UOMComboBox* CItem::GetTableUOMCombo() {
    if (!m_edit.tableUnitCombo) {
        m_edit.tableUnitCombo = std::make_shared<UOMComboBox>(ComboBox::allowAddNew);
    }
    return m_edit.tableUnitCombo.get();
}

// -- Components and members

void EnableAssemblyTableColumns(TeskTableTag* table, const CItem& component, const CUnit& unit) {
    // A component whose price or cost is a percentage can still be replaced by another, though it
    // takes no quantity.
    const bool isGoods = component.IsValidComponentTypeForAssembly();
    Enable(table, isGoods || HasQuantity(component), AssemblyColumn::item);
    Enable(table, HasQuantity(component), AssemblyColumn::quantity);
    EnableUnitColumn(table, AssemblyColumn::unit, component, unit);
}

void EnableGroupTableColumns(TeskTableTag* table, const CItem& member, const CUnit& unit) {
    // A sales tax of a fixed amount is charged by the piece and so takes a quantity, although
    // HasQuantity says no to it. One that is a percentage doesn't.
    const bool isTaxOnEach =
        member.GetType() == ITEM_SALES_TAX && !member.GetSalesPrice().IsPercentage();
    Enable(table, true, GroupColumn::item, GroupColumn::description);
    Enable(table, HasQuantity(member) || isTaxOnEach, GroupColumn::quantity);
    EnableUnitColumn(table, GroupColumn::unit, member, unit);
}

void EditComponentInRow(TeskTableTag* table, int row) {
    CItem& assembly = ItemOf(FormWinGetHandleFromTable(table));
    if (row < 0 || row >= assembly.GetComponentCount()) return assembly.EditSubItem(nullptr);
    // The edit gets an object of its own for the same record, so the one held in the assembly's
    // line isn't handed out.
    const CItem component(assembly.GetComponentItem(row).GetRecNum(), featurePlain);
    assembly.EditSubItem(&component);
    FormMgrRefresh(table, 1);
    // The component is read from the assembly again, as the edit may have changed its price, cost
    // or units and with them what can be entered in the row.
    EnableAssemblyTableColumns(table, assembly.GetComponentItem(row),
                               assembly.GetComponentUnit(row));
    FollowCostOfComponents(ItemFormOf(table));
}

void FollowCostOfComponents(FormWinTag* form) {
    CItem& assembly = ItemOf(form);
    if (assembly.IsCostOverridden() && assembly.HandleCostChange(&ItemForm::StateOf(form))) {
        ItemForm::ShowFollowersOfCost(form, assembly);
    }
}

// -- Taxes

unsigned char ValidateTaxTableField(TeskTableTag* table, const CItem* group, const CItem* candidate,
                                    unsigned char showMessages) {
    const auto warn = [=](Warning warning) {
        if (showMessages) OVWarnMsgO3(warning);
        return false;
    };
    // An empty entry takes the tax out of the row, and that is allowed in any group.
    if (candidate->IsNotValid()) return true;
    const bool isExtended = SeedbankCachedValues::UsingExtendedTaxModel();
    const int row = TableGetLastActiveRow(table);
    if (isExtended) {
        const bool isFirst = row == 0 && group->GetSubItem(0).IsNotValid();
        if (isFirst && candidate->GetTaxAgency().GetIsTaxOnTax()) warn(taxOnTaxIsFirst);
        if (!candidate->GetSalesPrice().IsPercentage()) return warn(taxIsNoPercentage);
    }
    for (int line = 0; line < group->GetSubCount(); ++line) {
        const CItem& member = group->GetSubItem(line);
        // The row being entered still holds its old tax in the group. Without this test, entering
        // the same tax again in its own row would be refused as a duplicate.
        if (line == row || member.IsNotValid()) continue;
        if (member == *candidate) return warn(taxIsTwice);
        // With this tax model the taxes of a group must all be used on purchases or all not. The
        // row's own old tax doesn't count here either, so the only tax of a group can be replaced
        // by one of the other side.
        if (isExtended && member.GetIsUsedOnPurchTrans() != candidate->GetIsUsedOnPurchTrans()) {
            return warn(taxOfOtherSide);
        }
    }
    return true;
}

// The group has its new member by now, and the rate that follows from it.
void TaxItemTableFieldChanged(TeskTableTag* table, const CItem& group, short column, int row) {
    // The other columns only show what belongs to the tax, so nothing below the table depends on
    // them. A row of -1 leaves the table's rows as they are and brings just the label and the rate
    // up to date.
    if (column != TaxColumn::item) return;
    if (row >= 0) FormMgrRefresh(table, 1);
    UpdateTaxGroupPiggybackLine(table, group);
    FormWinRefreshObj(TableGetFormMgr(table), ItemForm::groupRateText);
}

std::int64_t TaxItemTableFooterProc(TeskTableTag* table, PopMsgTag message, std::int64_t) {
    if (message != tableInitialize) return 0;
    // Passes TaxColumn::item to get past the test of the column, and -1 because no row has changed
    // by itself.
    TaxItemTableFieldChanged(table, ItemOf(FormWinGetHandleFromTable(table)), TaxColumn::item, -1);
    return 1;
}

void UpdateTaxGroupPiggybackLine(TeskTableTag* table, const CItem& group) {
    bool hasTaxOnTax = false;
    for (int line = 1; line < group.GetSubCount() && !hasTaxOnTax; ++line) {
        const CItem& member = group.GetSubItem(line);
        hasTaxOnTax = member.IsValid() && member.GetTaxAgency().GetIsTaxOnTax();
    }
    Show(TableGetFormMgr(table), hasTaxOnTax, ItemForm::piggybackLabel);
}
