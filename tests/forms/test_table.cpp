/*
 * Checks a table control whose rows are held by a source in a plain vector, sorted by day. The
 * fixture opens a form on that source, and the tests enter text into cells as a person would, then
 * compare the vector with the result. Input passes the column's own limits and the source's hooks
 * before it is stored, and leaving a row makes the source validate it and perhaps move it. The
 * source logs refused and changed columns, so the order of its callbacks can be compared too. The
 * last two tests use forms of their own.
 */
#include <gtest/gtest.h>

#include <algorithm>
#include <string>
#include <vector>

#include "platform/basekit/resources.h"
#include "platform/formsmith/dialog.h"
#include "platform/formsmith/table_source.h"

namespace {

// Form 20 repeats the ids of form 10 with other kinds: its day is a date, and its pace a number
// without a picklist. The pair of null pointers ends the array.
const EmbeddedFile files[] = {{"steps.toml", R"(
[form.10]
objects = [
    {id = 11, kind = "table", caption = "Steps", columns = [
        {id = 12, kind = "number", caption = "Day"},
        {id = 13, kind = "text", caption = "Text", length = 5},
        {id = 14, kind = "popup", caption = "Pace", picklist = 1},
        {id = 15, kind = "number", caption = "Week", readonly = true}]},
]
[form.20]
objects = [{id = 11, kind = "table", columns = [
    {id = 12, kind = "date"}, {id = 13, kind = "text"},
    {id = 14, kind = "number"}, {id = 15, kind = "number"}]}]
[picklist.1]
0 = "Slow"
1 = "Fast"
)"},
                              {nullptr, nullptr}};
ResourceModule module{files};

// The values count up from 11 and have to match the ids in the resource above.
enum Object : short { stepsTable = 11, dayColumn, textColumn, paceColumn, weekColumn };

struct Step {
    int GetDay() const { return day; }
    ResultCode ValidateDay(int value) const { return value < 0 ? Result::fail : Result::ok; }
    ResultCode SetDay(int value, CBFunctor0) {
        day = value;
        return Result::ok;
    }

    int day = 0;
    std::string text;
    short pace = 0;
};

// Keeps its rows in the order of their days.
struct Steps final : TableSource<Step> {
    Steps() = default;
    explicit Steps(TeskTableTag&) {}

    std::vector<Step> steps{{1, "a"}, {5, "b"}, {9, "c"}};
    // Columns in the order in which the callbacks came, repeats included.
    std::vector<short> refused, changed;

    // Puts a space behind each row, the last one too, so the initial rows give "1a 5b 9c ". Pace
    // and week are left out.
    std::string Write() const {
        std::string text;
        for (const Step& step : steps) text += std::to_string(step.day) + step.text + " ";
        return text;
    }
    bool IsAttached() const { return m_table != nullptr; }

    int GetRowCount() override { return static_cast<int>(steps.size()); }
    Step& RowAt(int row) override { return steps.at(row); }
    // Columns are bound by id, so their order here may differ from that in the resource. The week
    // has only a getter: day 9 gives 9 / 7 + 1 = 2.
    std::vector<FormBinding> GetColumns() override {
        return {{weekColumn, Cell([](const Step& step) { return step.day / 7 + 1; })},
                {dayColumn, Cell(&Step::GetDay, &Step::SetDay, &Step::ValidateDay)},
                {textColumn, Cell(&Step::text)},
                {paceColumn, Cell(&Step::pace)}};
    }
    // New rows have day 0, which OnValidateRow doesn't accept until a day is entered.
    bool OnInsertRows(int row, int count) override {
        steps.insert(steps.begin() + row, count, {});
        return true;
    }
    // Needs row + count to be within the vector, as erasing past its end is undefined.
    bool OnDeleteRows(int row, int count) override {
        steps.erase(steps.begin() + row, steps.begin() + row + count);
        return true;
    }
    // The type behind the value depends on the column, so it is read as an int only after the
    // column is known to be the day.
    bool OnCellEntered(int, short column, const void* value) override {
        return column != dayColumn || *static_cast<const int*>(value) != 13;
    }
    void OnCellRefused(int, short column, ResultCode) override { refused.push_back(column); }
    void OnCellChanged(int, short column) override { changed.push_back(column); }
    // Runs when a row is left, and puts it where its day belongs. The place is counted from the
    // end by the rows with a later day: with days 7, 5, 9 and row 0, one is later, so the target
    // is 3 - 1 - 1 = 1. Rows of the same day don't count as later, so the row goes behind them.
    bool OnValidateRow(int row) override {
        // A copy, because the row itself is deleted before it is written to its new place.
        const Step step = steps[row];
        if (step.day == 0) return false;
        const auto later =
            std::ranges::count_if(steps, [&](const Step& other) { return other.day > step.day; });
        const int target = static_cast<int>(std::ssize(steps) - 1 - later);
        if (target == row) return true;
        // Deleting comes first, since the target is an index among the rows without this one. The
        // inserted row is blank until the copy is assigned.
        TableDeleteRows(m_table, row, 1);
        TableInsertRows(m_table, target, 1);
        steps[target] = step;
        TableSelectRow(m_table, target, false, -1, false);
        return true;
    }
};

struct StepsDialog final : Dialog {
    bool CanEdit() override { return !isLocked; }
    bool isLocked = false;
};

class Table : public testing::Test {
  protected:
    // The order of these members matters: the form is opened with the address of the data, and the
    // table is looked up in the form.
    Steps data;
    StepsDialog* dialog = new StepsDialog;
    FormWinTag* form = dialog->OpenModeless(&module, 10, nullptr, {{stepsTable, &data}});
    TeskTableTag& table = *form->Find(stepsTable)->rows;

    // The form is closed while the data still exists, and has to let go of it.
    void TearDown() override {
        FormWinClose(form, saveNothing, 0);
        EXPECT_FALSE(data.IsAttached());
    }
};

// Rows count from 0. Entering something in row 2 leaves row 1, whose day 5 is in order, so nothing
// moves.
TEST_F(Table, ShowsAndChangesItsCells) {
    EXPECT_EQ(table.GetRowCount(), 3);
    EXPECT_EQ(table.GetCell(1, dayColumn), "5");
    EXPECT_EQ(table.GetCell(2, textColumn), "c");
    EXPECT_EQ(table.GetCell(2, weekColumn), "2");
    EXPECT_EQ(table.Enter(1, textColumn, "new"), Result::ok);
    EXPECT_EQ(table.Enter(2, paceColumn, "Fast"), Result::ok);
    EXPECT_EQ(table.GetCell(1, paceColumn), "Slow");
    // The row above has that pace, and it is a change all the same.
    EXPECT_EQ(table.Enter(2, paceColumn, "Slow"), Result::ok);
    EXPECT_EQ(data.Write(), "1a 5new 9c ");
    EXPECT_EQ(data.changed, (std::vector<short>{textColumn, paceColumn, paceColumn}));
}

// All eight entries fail, but OnCellRefused hears of just two: one of the three for the day, and
// "longer", which has six characters where five are allowed. Row 3 is one past the last.
TEST_F(Table, RefusedValuesLeaveTheRowsAlone) {
    const struct {
        int row;
        short column;
        const char* text;
    } entries[] = {{1, dayColumn, "-4"},    {1, dayColumn, "soon"},
                   {1, dayColumn, "13"},    {1, textColumn, "longer"},
                   {1, paceColumn, "Wild"}, {1, weekColumn, "3"},
                   {3, dayColumn, "4"},     {1, 99, "4"}};
    for (const auto& [row, column, text] : entries) {
        EXPECT_TRUE(Result::Failed(table.Enter(row, column, text))) << text;
    }
    EXPECT_EQ(data.refused, (std::vector<short>{dayColumn, textColumn}));

    TableDisableColumn(&table, textColumn, false);
    EXPECT_TRUE(Result::Failed(table.Enter(0, textColumn, "x")));
    // Row 2 exists and row 3 doesn't, so the whole request is refused and row 2 stays.
    EXPECT_FALSE(TableDeleteRows(&table, 2, 2));
    dialog->isLocked = true;
    EXPECT_TRUE(Result::Failed(table.Enter(0, dayColumn, "2")));
    EXPECT_FALSE(table.Insert(0));
    EXPECT_FALSE(table.Delete(0));
    EXPECT_EQ(data.Write(), "1a 5b 9c ");
    EXPECT_TRUE(data.changed.empty());
}

// The new row has day 0, so neither choosing another row nor OK gets past it, and the click
// reports that the form is still open. Deleting the row is the way out.
TEST_F(Table, ARowHasToBeValidBeforeItIsLeft) {
    ASSERT_TRUE(table.Insert(3));
    EXPECT_EQ(table.current, 3);
    EXPECT_FALSE(table.Select(0));
    EXPECT_EQ(table.current, 3);
    EXPECT_TRUE(form->Click(buttonOK));
    EXPECT_TRUE(table.Delete(3));
    EXPECT_TRUE(table.Select(0));
}

// Rows are chosen by the index they have before the move. With days 7, 5, 9, row 1 is "5b";
// leaving row 0 moves it to index 0, and "B" still has to reach it. Then days 5, 7, 2 send the
// last row to the front, and "7a" gets its "A" at index 2.
TEST_F(Table, APersonGetsTheRowTheyChoseAlthoughAnotherMoves) {
    // The first row goes behind the one that the person turns to, and the last one before it.
    table.Enter(0, dayColumn, "7");
    EXPECT_EQ(table.Enter(1, textColumn, "B"), 0);
    EXPECT_EQ(data.Write(), "5B 7a 9c ");
    table.Enter(2, dayColumn, "2");
    EXPECT_EQ(table.Enter(1, textColumn, "A"), 0);
    EXPECT_EQ(data.Write(), "2c 5B 7A ");
}

// The source is handed over as a unique pointer here, while the fixture lends the address of its
// own.
TEST(TableSource, AColumnOfAnotherKindRefusesTheForm) {
    EXPECT_EQ(
        (new Dialog)->OpenModeless(&module, 20, nullptr, {{stepsTable, std::make_unique<Steps>()}}),
        nullptr);
}

// The procedure is given in place of a source, so the test can't reach the rows directly and asks
// through messages and the table. Deleting two of the three initial rows leaves "c".
TEST(TableSource, ServesOtherLibrariesAsAProcedure) {
    const TableProcedure procedure = TableSourceProcedure<Steps>;
    FormWinTag* form = (new Dialog)->OpenModeless(&module, 10, nullptr, {{stepsTable, procedure}});
    ASSERT_NE(form, nullptr);
    TeskTableTag* table = form->Find(stepsTable)->rows.get();
    EXPECT_EQ(procedure(table, tableDeleteRows, 0, 2), 1);
    EXPECT_EQ(procedure(table, tableGetRowCount, 0, 0), 1);
    EXPECT_EQ(table->GetCell(0, textColumn), "c");
    FormWinClose(form, saveNothing, 0);
}

}  // namespace
