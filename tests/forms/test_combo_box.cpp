/*
 * Checks how a combo box works together with the form object it is bound to. The fixture opens a
 * form with one combo object, ties it to a property and a box, and counts the formDataChanged
 * events that reach its procedure. Two boxes override hooks of ComboBox to refuse, add or rewrite
 * text. Expectations look at the property, the box's own selection and the rows offered. The last
 * test searches a pick list without a form.
 */
#include "platform/formsmith/combo_box.h"

#include <gtest/gtest.h>

#include <cstring>

#include "platform/basekit/resources.h"
#include "platform/formsmith/form.h"
#include "tests/forms/person.h"

namespace {

const EmbeddedFile files[] = {{"combo.toml", R"(
[form.10]
objects = [{id = 11, kind = "combo", length = 8}]
)"},
                              {nullptr, nullptr}};
constexpr short field = 11;

// Adds what is typed unless it begins with "!", shows its rows in two columns, keeps "pallet" from
// being selected, and deals with "help" itself.
class Units : public ComboBox {
  public:
    enum Id { box = 7, each = 3, pallet = 9, help = 99, added = 20 };
    Units() : ComboBox(allowAddNew) {
        AddItem(each, "each");
        AddItem(pallet, "pallet");
        AddItem(box, "box");
        AddItem(help, "help");
        SortAlphabetically(Util::LetterCase::exact);
    }
    using ComboBox::GetFormObj;

    // True means that the choice is dealt with here: entering help succeeds, but text and
    // selection stay as they were.
    bool OnSelListElementChosen(int row, FormObjTag*) override { return GetNthItemID(row) == help; }
    // Turns pallet away before the base class is called, so that the earlier selection stays.
    bool OnSetCurrentSelectionId(long id) override {
        return id != pallet && ComboBox::OnSetCurrentSelectionId(id);
    }
    // Edits the text in place, so the buffer needs room for three more characters, then selects
    // the new item itself: "re" becomes "renew" with the id 20.
    bool OnAddNewItem(char* text) override {
        if (*text == '!') return false;
        std::strcat(text, "new");
        AddItem(added, text);
        return OnSetCurrentSelectionId(added);
    }
    void OnGetNthItemDisplayText(int row, Util::TString& text) override {
        ComboBox::OnGetNthItemDisplayText(row, text);
        // Has to follow the base call, which fills in the item's own text. Only the part before
        // the tab reaches the property.
        if (GetNthItemID(row) == box) text = "box\tof ten";
    }
};

// Takes a number with a unit behind it.
class Quantity : public ComboBox {
  public:
    std::string seen;
    bool isOtherUnit = false;

    // Runs after each letter. An empty answer leaves the text as typed; any other replaces it.
    Util::TString OnHandleText(Util::TString text, int caret) override {
        seen += std::to_string(caret);
        return text == "12b" ? "12 b" : "";
    }
    // Leaves only the number to be validated: "12 box" becomes "12". Without a space, the
    // terminator is merely written over itself. True reports a change even if the number is the
    // same.
    bool OnGetValidationString(char* text) const override {
        text[std::strcspn(text, " ")] = '\0';
        return isOtherUnit;
    }
    bool OnWantsButton() override { return false; }
    bool OnIsQuantity() override { return true; }
    bool OnWantsKeyDrop() override { return false; }
};

class Combo : public testing::Test {
  protected:
    Person person;
    ResourceModule module{files};
    // Room for the 8 characters that the form file allows, and the terminator.
    char text[9] = "";
    int changes = 0;
    FormWinTag* form = nullptr;

    FormObjTag& Open(FormBinding binding) {
        const auto procedure = [](FormWinTag* form, FormEventType event, FormObjTag*, short,
                                  std::int64_t, std::int64_t) -> std::int64_t {
            // The lambda captures nothing, so it finds the fixture through refCon, which is the
            // "this" handed to FormWinCreate below.
            static_cast<Combo*>(form->refCon)->changes += event == formDataChanged;
            return 0;
        };
        form = FormWinCreate(&module, 10, procedure, nullptr, 0, nullptr, 0, 0, this, false,
                             nullptr, {binding});
        return *form->Find(field);
    }
    // A box declared in a test body is already gone here, so the form has to bear closing after
    // it.
    void TearDown() override {
        if (form) FormWinClose(form, saveNothing, 0);
    }
    // Only types; the property isn't set until the field is left.
    void Type(std::string_view letters) {
        for (const char letter : letters) EXPECT_EQ(form->Type(field, letter), Result::ok);
    }
    static std::string Offered(const FormObjTag& object) {
        std::string rows;
        for (const auto& entry : object.GetChoices().entries) rows += entry.text + "|";
        return rows;
    }
};

TEST_F(Combo, SelectsWhatIsTypedOrChosen) {
    Units units;
    const FormObjTag& object = Open({field, &text, &units});
    EXPECT_EQ(Offered(object), "< Add New >|-|box\tof ten|each|help|pallet|");
    // Rows count from 0 and include the two in front: "< Add New >" is 0, "-" is 1, box is 2 and
    // each is 3. That the id of each is 3 too is a coincidence.
    EXPECT_EQ(units.IDToItem(Units::each), 3);

    // The order matters, as each case starts from what the one before has left; a refused one must
    // leave "box" in place. "too long" just fits with its 8 characters, but has 11 once "new" is
    // added. "< Add New >" ends as "new", so the hook was given an empty text.
    const struct {
        FormValue entered;
        bool succeeds, changes;
        const char* text;
        long id;
    } cases[] = {
        {"each", true, true, "each", Units::each},
        {"BOX", true, true, "BOX", Units::box},
        {Units::each, true, true, "each", Units::each},
        {Units::each, true, false, "each", Units::each},
        {"box\tof ten", true, true, "box", Units::box},
        {"pallet", false, false, "box", Units::box},
        {Units::help, true, false, "box", Units::box},
        {ComboBox::noSelection, false, false, "box", Units::box},
        {"!no", false, false, "box", Units::box},
        {"too long", false, false, "box", Units::box},
        {"", true, true, "", ComboBox::noSelection},
        {"< Add New >", true, true, "new", Units::added},
        {"re", true, true, "renew", Units::added},
    };
    for (const auto& each : cases) {
        SCOPED_TRACE(&each - cases);
        EXPECT_EQ(!Result::Failed(form->Enter(field, each.entered)), each.succeeds);
        EXPECT_EQ(std::exchange(changes, 0), each.changes);
        EXPECT_STREQ(text, each.text);
        EXPECT_STREQ(units.GetCurrentSelectionText().c_str(), each.text);
        EXPECT_EQ(units.GetCurrentSelectionId(), each.id);
    }
    // The selection before "renew" was "new", from the last case but one.
    units.SetCurrentSelectionText(units.GetPreviousSelectionText());
    EXPECT_STREQ(units.GetCurrentSelectionText().c_str(), "new");
}

TEST_F(Combo, TakesAnyTextUnlessItsOwnerObjects) {
    ComboBox colours;
    colours.AddItem(0, "Dark red");
    colours.AddItem(1, "Red");
    colours.AddItem(2, "Blue");
    const FormObjTag& object = Open({field, &text, &colours});
    // The id 0 is a real item here, so a failed search has to answer noSelection, not 0. "red"
    // finds the whole text "Red", not "Dark red" before it, while "ark" is found in the middle of
    // a text and leaves the list narrowed.
    EXPECT_EQ(colours.OnFilter("red", searchExact), 1);
    EXPECT_EQ(colours.OnFilter("ark", searchExact), ComboBox::noSelection);
    EXPECT_EQ(colours.OnFilter("ark", searchPrefix), 0);
    EXPECT_EQ(Offered(object), "Dark red|");

    EXPECT_EQ(form->Enter(field, 0), Result::ok);
    EXPECT_STREQ(text, "Dark red");
    EXPECT_EQ(form->Enter(field, "Green"), Result::ok);
    EXPECT_STREQ(text, "Green");
    EXPECT_EQ(colours.GetCurrentSelectionId(), ComboBox::noSelection);
    EXPECT_EQ(Offered(object), "Dark red|Red|Blue|");
}

TEST_F(Combo, FollowsTypingAndLeavesTheNumberToTheProperty) {
    Quantity quantity;
    quantity.AddItem(7, "12 box");
    BalType amount;
    const FormObjTag& object = Open({field, &amount, &quantity});
    EXPECT_FALSE(object.hasDropButton);
    EXPECT_EQ(form->Enter(field, "12box"), Result::ok);
    // The caret after each letter: 1, 2, 3, then 5 and 6, because "12b" has become "12 b" and the
    // caret has moved behind the added space.
    EXPECT_EQ(quantity.seen, "12356");
    EXPECT_EQ(quantity.GetCurrentSelectionId(), 7);
    EXPECT_EQ(object.GetText(), "12");

    EXPECT_EQ(form->Enter(field, "0.125 kg"), Result::ok);
    EXPECT_EQ(object.GetText(), "0.125") << "a quantity isn't rounded to cents";
    // The number stays 0.125 both times, so a change is counted only when the box reports another
    // unit.
    for (const bool isOtherUnit : {false, true}) {
        quantity.isOtherUnit = isOtherUnit;
        changes = 0;
        EXPECT_EQ(form->Enter(field, "0.125 g"), Result::ok);
        EXPECT_EQ(changes, isOtherUnit);
    }

    FOEditSetSel(form->Find(field), 0, 5);
    Type("12bo");
    EXPECT_EQ(object.GetText(), "12 bo");
    Type("w");
    // No row begins with "12 bow", so a list narrowed by typing would be empty.
    EXPECT_EQ(Offered(object), "12 box|") << "typing doesn't open this list";
}

TEST_F(Combo, NarrowsItsListWithEachLetterAndTakesTheTextWhenItIsLeft) {
    Units units;
    const FormObjTag& object = Open({field, &text, &units});
    Type("ea");
    EXPECT_EQ(object.GetText(), "ea");
    EXPECT_EQ(Offered(object), "< Add New >|-|each|");
    Type("ch");
    // The letters have narrowed the list, but the property waits for Tab, which also brings back
    // the whole list.
    EXPECT_STREQ(text, "");
    EXPECT_TRUE(form->Press(KeyEvenInfoTag::tab));
    EXPECT_STREQ(text, "each");
    EXPECT_EQ(units.GetCurrentSelectionId(), Units::each);
    EXPECT_EQ(changes, 1);
    EXPECT_FALSE(units.IsComboBoxFiltered());

    FOEditSetSel(form->Find(field), 0, 4);
    Type("pallet");
    ASSERT_TRUE(form->Click(buttonOK)) << "a refused text keeps the form open";
    EXPECT_EQ(form->focus, field);
    EXPECT_EQ(object.GetText(), "each");

    Type("!");
    // Cancel closes the form, so the pointer is cleared first to keep TearDown from closing it
    // again.
    EXPECT_FALSE(std::exchange(form, nullptr)->Click(buttonCancel));
    EXPECT_STREQ(text, "each");
    EXPECT_FALSE(units.IsComboBoxFiltered());
}

TEST_F(Combo, MayEndBeforeOrAfterItsForm) {
    auto units = std::make_unique<Units>();
    FormObjTag* object = &Open({field, &text, units.get()});
    EXPECT_EQ(units->GetFormObj(), object);
    // A copy takes the items along, but not the tie to the form's object.
    EXPECT_EQ(Units(*units).GetFormObj(), nullptr);
    FormWinClose(form, saveNothing, 0);
    EXPECT_EQ(units->GetFormObj(), nullptr);

    object = &Open({field, &text, units.get()});
    EXPECT_EQ(FormObjGetComboBox(object), units.get());
    // Now the box goes first: the open form must forget it, offer no rows and refuse entries.
    units.reset();
    EXPECT_EQ(FormObjGetComboBox(object), nullptr);
    EXPECT_EQ(Offered(*object), "");
    EXPECT_TRUE(Result::Failed(form->Enter(field, "box")));
}

TEST(PickList, IsSearchedByWholeTextsOrBeginnings) {
    PickListTag list;
    list.entries = {{1, "Boxes"}, {2, "BOX"}, {3, "box"}, {32000, "-"}};
    // An exact search prefers the same case, so "box" gives 3 although "BOX" comes earlier, and
    // "Box" falls back on 2. A prefix search takes a whole match before an earlier beginning:
    // "box" gives 3, "bo" gives 1. The separator and an empty text are never found.
    const struct {
        const char* text;
        SearchModeType mode;
        long id;
    } cases[] = {{"box", searchExact, 3}, {"Box", searchExact, 2}, {"Box", searchCase, -1},
                 {"bo", searchExact, -1}, {"bo", searchPrefix, 1}, {"box", searchPrefix, 3},
                 {"-", searchExact, -1},  {"", searchPrefix, -1}};
    for (const auto& each : cases) {
        EXPECT_EQ(PickListSearch(&list, each.text, each.mode), each.id) << each.text;
    }
    FormValue separator = 32000;
    EXPECT_FALSE(list.Resolve(separator));
}

}  // namespace
