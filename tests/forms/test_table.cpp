#include "platform/formsmith/table.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <string>
#include <vector>

#include "platform/basekit/resources.h"
#include "platform/formsmith/form.h"

namespace {

const EmbeddedFile files[] = {{"rates.toml", R"(
[form.10]
objects = [
    {id = 11, kind = "table", caption = "Steps", columns = [
        {id = 12, caption = "Day"}, {id = 13, caption = "Text"}]},
]
)"},
                              {nullptr, nullptr}};

// Rows that their table keeps in the order of their days.
struct Steps {
    struct Step {
        int day = 0;
        std::string text;
    };
    // The row object: its binders lead to the row that the table wants.
    struct RowObject {
        ~RowObject() { Free(); }
        void Free() {
            delete day;
            delete text;
        }
        int GetDay() { return step->day; }
        ResultCode ValidateDay(const int& value) { return value < 0 ? Result::fail : 0; }
        ResultCode SetDay(const int& value, CBFunctor0) {
            step->day = value;
            return 0;
        }
        char* GetText() { return step->text.data(); }
        ResultCode SetText(char* value, CBFunctor0) {
            step->text = value;
            return 0;
        }
        Step* step = nullptr;
        FOBinder<int, int, const int&>* day = nullptr;
        FOBinder<char*, char*, char*>* text = nullptr;
    };

    ResourceModule module{files};
    std::vector<Step> steps{{1, "a"}, {5, "b"}, {9, "c"}};
    std::vector<std::int64_t> refused;
    int rowObjects = 0;

    std::string Write() const {
        std::string text;
        for (const Step& step : steps) text += std::to_string(step.day) + step.text + " ";
        return text;
    }
};

std::int64_t TableProc(TeskTableTag* table, PopMsgTag message, std::int64_t row,
                       std::int64_t more) {
    auto& data = *static_cast<Steps*>(TableGetFormMgr(table)->refCon);
    using Row = Steps::RowObject;
    switch (message) {
        case tableInitialize:
            return TableSetOffsets(table, row, {&Row::day, &Row::text});
        case tableNewRowObject:
            ++data.rowObjects;
            return reinterpret_cast<std::int64_t>(new Row);
        case tableFreeRowObject:
            --data.rowObjects;
            delete reinterpret_cast<Row*>(row);
            return 1;
        case tableGetRowCount:
            return std::ssize(data.steps);
        case tableBindRow: {
            auto* object = reinterpret_cast<Row*>(more);
            object->Free();
            object->step = &data.steps[row];
            object->day =
                new FOBinder<int, int, const int&>({object, &Row::SetDay}, {object, &Row::GetDay},
                                                   {object, &Row::ValidateDay}, {}, {});
            object->text = new FOBinder<char*, char*, char*>({object, &Row::SetText},
                                                             {object, &Row::GetText}, {}, {}, {});
            return 0;
        }
        case tableUserInserts:
        case tableInsertRows:
            data.steps.insert(data.steps.begin() + row, more, {});
            return 1;
        case tableDeleteRows:
            data.steps.erase(data.steps.begin() + row, data.steps.begin() + row + more);
            return 1;
        case tableCellRefused:
            data.refused.push_back(more);
            return 0;
        case tableValidateRow: {
            const Steps::Step step = data.steps[row];
            if (step.day == 0) return 1;
            // Moves the row to the place of its day.
            const auto later =
                std::count_if(data.steps.begin(), data.steps.end(),
                              [&](const auto& other) { return other.day > step.day; });
            const int target = static_cast<int>(std::ssize(data.steps) - 1 - later);
            if (target == row) return 0;
            TableDeleteRows(table, static_cast<int>(row), 1);
            TableInsertRows(table, target, 1);
            data.steps[target] = step;
            TableSelectRow(table, target, false, -1, false);
            return 0;
        }
        default:
            return 0;
    }
}

std::int64_t Ignore(FormWinTag*, FormEventType, FormObjTag*, short, std::int64_t, std::int64_t) {
    return 0;
}

class Table : public testing::Test {
  protected:
    Steps data;
    FormWinTag* form = FormWinCreate(&data.module, 10, Ignore, nullptr, 0, nullptr, 0, 0, &data,
                                     false, nullptr, {{11, TableProc}});
    TeskTableTag& table = *form->Find(11)->rows;

    void TearDown() override {
        FormWinClose(form, saveNothing, 0);
        EXPECT_EQ(data.rowObjects, 0);
    }
};

TEST_F(Table, ShowsAndChangesItsCells) {
    EXPECT_EQ(table.GetRowCount(), 3);
    EXPECT_EQ(table.GetCell(1, table.columns[0]), "5");
    EXPECT_EQ(table.GetCell(2, table.columns[1]), "c");
    EXPECT_EQ(table.Enter(1, 13, "new"), 0);
    EXPECT_EQ(data.Write(), "1a 5new 9c ");
    EXPECT_TRUE(Result::Failed(table.Enter(1, 12, "-4")));
    EXPECT_EQ(data.refused, std::vector<std::int64_t>{12});
    EXPECT_TRUE(Result::Failed(table.Enter(1, 12, "soon")));
    TableDisableColumn(&table, 13, false);
    EXPECT_TRUE(Result::Failed(table.Enter(0, 13, "x")));
    EXPECT_TRUE(Result::Failed(table.Enter(3, 12, "4")));
    EXPECT_EQ(data.Write(), "1a 5new 9c ");
}

TEST_F(Table, ARowHasToBeValidBeforeItIsLeft) {
    ASSERT_TRUE(table.Insert(3));
    EXPECT_EQ(table.current, 3);
    EXPECT_FALSE(table.Select(0));
    EXPECT_EQ(table.current, 3);
    EXPECT_TRUE(form->Click(buttonOK));
    EXPECT_TRUE(table.Delete(3));
    EXPECT_TRUE(table.Select(0));
}

TEST_F(Table, APersonGetsTheRowTheyChoseAlthoughAnotherMoves) {
    // The first row goes behind the one that the person turns to, and the last one before it.
    table.Enter(0, 12, "7");
    EXPECT_EQ(table.Enter(1, 13, "B"), 0);
    EXPECT_EQ(data.Write(), "5B 7a 9c ");
    table.Enter(2, 12, "2");
    EXPECT_EQ(table.Enter(1, 13, "A"), 0);
    EXPECT_EQ(data.Write(), "2c 5B 7A ");
}

}  // namespace
