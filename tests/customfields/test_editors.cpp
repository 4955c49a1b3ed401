// The combo box of a custom field, and the dialogs for its choices and its kinds of items.
#include "lists/customfields/customfieldcombobox.h"
#include "lists/customfields/editcustommultipick.h"
#include "lists/customfields/selectcustitemtype.h"
#include "platform/basekit/resources.h"
#include "tests/customfields/fields.h"

using DataType = CustomFieldsDataType;
using Editor = EditCustomMultiPick;

namespace {

const EmbeddedFile files[] = {
    {"test.toml", "[form.1]\ntitle = 'Name'\nobjects = [{id = 1, kind = 'combo', length = 30}]"},
    {nullptr, nullptr}};

// The rows are joined without a separator, so "NS" means a row N followed by a row S, and a combo
// box without rows gives an empty string.
std::string Offered(ComboBox& combo) {
    std::string offered;
    for (int row = 0; row < combo.GetItemCount(); ++row) offered += combo.GetItemText(row).c_str();
    return offered;
}

}  // namespace

// What the index means depends on the view. In view 0 it is the slot, so 4 finds Route; in view 1
// it counts the defined customer fields, so 0 finds Route and 4 finds nothing. In view 5 it counts
// item fields, unless itemSlotCheck makes it a slot: 2 is then Color, and the unused slot 3 offers
// nothing.
TEST_F(CustomFieldTest, AComboBoxFindsItsField) {
    names[4] = OfCustomers("Route", Type(1, {"N", "S"}));
    items[2] = OfItems("Color", Type(2, {"R", "B"}));
    items[3] = OfItems("Unused", Type(2, {"U"}));
    items[3].inUse = 0;
    EXPECT_OK(DefineNames());
    EXPECT_OK(DefineItems());
    const struct {
        int index;
        short view;
        bool itemSlotCheck;
        const char* offered;
    } cases[] = {{4, 0, false, "NS"}, {0, 1, false, "NS"}, {4, 1, false, ""},
                 {0, 2, false, ""},   {99, 1, false, ""},  {0, 5, false, "RB"},
                 {2, 5, true, "RB"},  {3, 5, true, ""},    {-1, 5, true, ""}};
    for (const auto& [index, view, itemSlotCheck, offered] : cases) {
        CustomFieldComboBox combo(index, view, false, itemSlotCheck);
        EXPECT_EQ(Offered(combo), offered) << index << " in view " << view;
        // The first letter of the expected text tells whether S is among the rows. "NS" has it in
        // row 1, where the small "s" finds it although the search is exact.
        EXPECT_EQ(combo.OnSearch("s", searchExact), *offered == 'N' ? 1 : -1);
    }
}

TEST_F(CustomFieldTest, AnOpenFormFollowsTheDefinition) {
    names[0] = OfCustomers("Route");
    names[1] = OfCustomers("Size", Type(1, {"S", "L"}));
    EXPECT_OK(DefineNames());
    CustomFieldComboBox combo(0, 1);
    // Stores the new definition, then announces it. The field and its combo box are already on the
    // screen and must change without being made again.
    const auto redefine = [&](const DataType& type) {
        names[0].dataType = type;
        EXPECT_OK(DefineNames());
        CNotify<CNotifyDataCustFieldChanged>::NotifyAll({GetNameListPtr()});
    };
    std::string value;
    person.use = [&](FormWinTag& form) {
        FormObjTag* field = form.Find(1);
        EXPECT_FALSE(field->hasDropButton);
        redefine(Type(2, {"North", "South"}));
        EXPECT_TRUE(field->hasDropButton);
        EXPECT_EQ(form.Enter(1, std::int64_t{1}), Result::ok);
        // The choices stay in the definition, but type 0 offers none, so the button and the rows
        // go. The type decides, not whether choices are stored.
        redefine(Type(0, {"North", "South"}));
        EXPECT_FALSE(field->hasDropButton);
        EXPECT_EQ(Offered(combo), "");
        CustomFieldComboBox::SetupCFCombo(field, 1);
        EXPECT_TRUE(field->hasDropButton);
        EXPECT_EQ(Offered(combo), "SL");
    };
    ResourceModule module(files);
    Dialog().RunModal(&module, 1, nullptr, {{1, &value, &combo}});
    // Row 1, counted from 0, was South. The text outlasts both later changes, although the combo
    // box ends with S and L.
    EXPECT_EQ(value, "South");
}

TEST(NaturalCompareTest, OrdersAsPeopleDo) {
    // Numbers count by value, 2 before 10, but after a leading zero the digits are compared from
    // the left, so x02 comes before x1.
    const std::pair<const char*, const char*> ascending[] = {
        {"Bin 2", "Bin 10"}, {"x02", "x1"}, {"x1.05", "x1.5"}, {"a19", "a21"},
        {"a", "a1"},         {"", "a"},     {"a7b", "A7C"},    {"x01", "x010"}};
    for (const auto& [a, b] : ascending) {
        EXPECT_LT(NaturalCompare(a, b, false), 0) << a;
        EXPECT_GT(NaturalCompare(b, a, false), 0) << a;
    }
    EXPECT_EQ(NaturalCompare("Apple 7 ", "apple7", false), 0);
    EXPECT_NE(NaturalCompare("Apple 7", "apple7", true), 0);
}

TEST_F(CustomFieldTest, ChoicesAreTrimmedAndSorted) {
    DataType type = Type(1, {"Old"});
    person.use = [&](FormWinTag& form) {
        EXPECT_EQ(form.Find(Editor::choicesField)->GetText(), "Old\n");
        EXPECT_EQ(form.Find(Editor::ownTextBox)->value, FormValue(std::int64_t{0}));
        form.Enter(Editor::choicesField, " \n\n");
        EXPECT_TRUE(form.Click(buttonOK));
        EXPECT_EQ(LastMessage(), "Enter at least one choice.");
        // Blank lines are dropped and the spaces around a choice are cut. Sorting puts 9 before 10
        // and takes no notice of the small i.
        form.Enter(Editor::choicesField, "Item 10\n  item 9  \n \nItem 1");
        form.Click(Editor::sortButton);
        EXPECT_EQ(form.Find(Editor::choicesField)->GetText(), "Item 1\nitem 9\nItem 10\n");
        form.Click(Editor::ownTextBox);
        form.Click(buttonOK);
    };
    EXPECT_EQ(Editor().ShowDialog(nullptr, type), buttonOK);
    EXPECT_EQ(type.GetPickChoices(), (std::vector<Util::TString>{"Item 1", "item 9", "Item 10"}));
    EXPECT_EQ(type.GetTypeId(), CustomField::pickOrText);
}

TEST_F(CustomFieldTest, NoChoiceIsLostUnasked) {
    // These are 101 lines: one of 31 letters, then 0 to 99. After No the text stays as it was.
    // After Yes the long line is cut to 30 letters and the last line is dropped, so the list ends
    // with 98.
    std::string lines = std::string(31, 'x') + "\n";
    for (int line = 0; line < 100; ++line) lines += std::to_string(line) + "\n";
    DataType type;
    person.clicks = {"&No", "&Yes"};
    person.use = [&](FormWinTag& form) {
        form.Enter(Editor::choicesField, lines);
        ASSERT_TRUE(form.Click(buttonOK));
        EXPECT_NE(LastMessage().find("first 30. A list has at most 100"), std::string::npos);
        EXPECT_EQ(form.Find(Editor::choicesField)->GetText(), lines);
        form.Click(buttonOK);
    };
    EXPECT_EQ(Editor().ShowDialog(nullptr, type), buttonOK);
    ASSERT_EQ(type.GetPickChoices().size(), 100u);
    EXPECT_EQ(type.GetPickChoices().front().GetLength(), 30u);
    EXPECT_EQ(type.GetPickChoices().back(), "98");
}

TEST_F(CustomFieldTest, AFullLineTakesNoMoreLetters) {
    const std::string full(30, 'x');
    DataType type = Type(2, {"a", full.c_str(), "b"});
    person.use = [&](FormWinTag& form) {
        // Each choice ends with a line end, so the full line reaches from position 2 to 32. A
        // letter at either end is refused. Replacing the one from 5 to 6 keeps the length at 30,
        // and a line end makes no line longer.
        FormObjTag* field = form.Find(Editor::choicesField);
        const auto type = [&](int start, int end, char letter) {
            FOEditSetSel(field, start, end);
            return form.Type(Editor::choicesField, letter) == Result::ok;
        };
        EXPECT_FALSE(type(2, 2, 'y'));
        EXPECT_FALSE(type(32, 32, 'y'));
        EXPECT_TRUE(type(5, 6, 'y'));
        EXPECT_TRUE(type(32, 32, '\n'));
        EXPECT_TRUE(type(0, 0, 'y'));
    };
    const DataType before = type;
    EXPECT_EQ(Editor().ShowDialog(nullptr, type), buttonCancel);
    EXPECT_EQ(type, before);
}

TEST_F(CustomFieldTest, ARequiredFieldNeedsAKindOfItem) {
    DataType type;
    person.use = [&](FormWinTag& form) {
        for (const short box : {101, 102, 103, 104}) form.Click(box);
        ASSERT_TRUE(form.Click(buttonOK));
        EXPECT_TRUE(LastMessage().starts_with("Choose at least one type of item"));
        form.Click(105);
        form.Click(buttonOK);
    };
    EXPECT_EQ(SelectCustItemType().ShowDialog(nullptr, type, false), buttonOK);
    // The kinds required in transactions and those required in lists are kept apart: services end
    // up in one set, fixed assets in the other.
    EXPECT_TRUE(type.GetTxnRequireItemTypes(DataType::fixedAsset));
    EXPECT_FALSE(type.GetTxnRequireItemTypes(DataType::service));
    EXPECT_TRUE(type.GetListRequireItemTypes(DataType::service));
    EXPECT_FALSE(type.GetListRequireItemTypes(DataType::fixedAsset));
}
