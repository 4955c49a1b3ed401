// The table of the item form in which a person chooses the columns that a subtotal adds up.
#include "lists/items/el_citem_subtotal.h"
#include "lists/items/el_item_table_base.h"
#include "platform/commandhub/one_time_messages.h"

using namespace ItemTable;
using ItemForm::ItemOf;

namespace {

// Shows the subtotal's columns as rows with two check marks, while the item keeps the only lasting
// state. Each read or change builds a manager of the fields from the item, and a change writes the
// manager's values back, so rows are just copies.
class SubTotalTable final : public TableSource<CSubTotalEntryType> {
  public:
    using Row = CSubTotalEntryType;

    explicit SubTotalTable(TeskTableTag& table) : m_owner(ItemOf(&table.window)) {}

    std::int64_t Answer(PopMsgTag message, std::int64_t lData1, std::int64_t lData2) {
        if (static_cast<std::int32_t>(message) != tableLoadRow) {
            return AnswerAlike<Row>(m_table, message, lData1, lData2);
        }
        // The message brings the line first and then the row to fill; a null row is passed over.
        if (auto* row = ListData::Pointer<Row>(lData2)) Load(static_cast<int>(lData1), *row);
        return 0;
    }

  private:
    int GetRowCount() override { return CSubTotalFieldsMgr().GetCount(); }
    // All lines share one buffer, so a row is good only until the next call.
    Row& RowAt(int line) override {
        Load(line, m_row);
        return m_row;
    }
    std::vector<FormBinding> GetColumns() override {
        const auto setOn = [this](Row& row, const std::uint8_t& isOn) {
            // Switching a column off also clears its multiplying, and switching it on again
            // doesn't bring that back.
            return Store(isOn, isOn && row.isMultiplied);
        };
        const auto setMultiplied = [this](Row& row, const std::uint8_t& isMultiplied) {
            const bool canBe = row.isOn && m_table->current >= CSubTotalFieldsMgr::costId;
            // A mark on a column that is off, or that comes before the cost, is dropped without an
            // error and nothing is stored.
            if (!canBe) return Result::ok;
            // This has to come before storing, which can make the multiplier other than 0. The
            // notice is thus for the first column that is multiplied.
            if (isMultiplied && GetFields().GetFieldsMultiplier() == 0) ExplainMultiplying();
            return Store(row.isOn, isMultiplied);
        };
        return {{SubTotalColumn::isOn, Cell(&Row::isOn, setOn)},
                {SubTotalColumn::name, Cell(&Row::name)},
                {SubTotalColumn::isMultiplied, Cell(&Row::isMultiplied, setMultiplied)}};
    }
    void OnAttached() override {
        constexpr int checkMarkIcon = 1017, checkMarkFormat = 1;
        TableSetColumnTitleIcon(m_table, SubTotalColumn::isOn, GetOVWinInstance(), checkMarkIcon);
        TableSetFieldFormat(m_table, SubTotalColumn::isOn, checkMarkFormat);
        TableSetFieldFormat(m_table, SubTotalColumn::isMultiplied, checkMarkFormat);
    }
    bool CanChange(int, short) override { return Lock(m_table); }

    CSubTotalFieldsMgr GetFields() const {
        return {m_owner.GetSubTotalFields(), m_owner.GetSubTotalFieldsMultiplier(), false};
    }
    void Load(int line, Row& row) const {
        CSubTotalFieldsMgr fields = GetFields();
        // The row stays as it was when there is no entry for the line.
        if (const Row* entry = fields.GetEntryByIndex(static_cast<short>(line))) row = *entry;
    }
    ResultCode Store(bool isOn, bool isMultiplied) {
        CSubTotalFieldsMgr fields = GetFields();
        Row* entry = fields.GetEntryByIndex(static_cast<short>(m_table->current));
        // Without an entry for the current line the item is left untouched.
        if (!entry) return Result::invalidArgument;
        entry->isOn = isOn;
        entry->isMultiplied = isMultiplied;
        // The flags of all columns go back together, and the multiplier follows only if they were
        // taken.
        const ResultCode result = m_owner.SetSubTotalFields(fields.GetFields());
        if (Result::Failed(result)) return result;
        return m_owner.SetSubTotalFieldsMultiplier(fields.GetFieldsMultiplier());
    }
    static void ExplainMultiplying() {
        constexpr int message = 2611;
        OneTimeNotice(message);
    }

    CItem& m_owner;
    Row m_row;
};

}  // namespace

std::int64_t SubTotalFieldsTableProc(TeskTableTag* table, PopMsgTag message, std::int64_t lData1,
                                     std::int64_t lData2) {
    return Procedure<SubTotalTable>(table, message, lData1, lData2);
}
