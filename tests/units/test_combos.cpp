/*
 * Exercises the combo boxes that choose a unit or a set of units, from the rows they offer to what
 * an entry does to the item or order line behind them. Each test binds a box to the one field of a
 * small form with Open, types with Enter and reads the list back with Rows. Questions and further
 * forms are answered through person, whose clicks and use must be set before the entry that raises
 * them. Later steps of a test build on the line, item and form that earlier steps left.
 */
#include "lists/units/uomcombobox.h"
#include "lists/units/uomqtycombobox.h"
#include "lists/units/uomsetcombobox.h"
#include "lists/units/uomtxncombobox.h"
#include "platform/basekit/resources.h"
#include "platform/entryline/item_target.h"
#include "platform/hostframe/modes.h"
#include "tests/units/units.h"

namespace {

const EmbeddedFile comboFiles[] = {
    {"combo.toml", "[form.1]\nobjects = [{id = 1, kind = 'combo'}]\n"}, {}};

}  // namespace

// A form with one field, and the line of an order for 24 eggs.
class UnitComboTest : public UnitSetTest {
  protected:
    UnitComboTest() { line.SetQty(Qty("24")); }
    // Closes the form in the destructor's body, while text, quantity and order still exist;
    // members are destroyed only after it.
    ~UnitComboTest() override {
        if (form) FormWinClose(form, saveNothing, 0);
    }

    FormObjTag* Open(const FormBinding& binding) {
        static ResourceModule module(comboFiles);
        const FormProcedure nothing = [](auto...) -> std::int64_t { return 0; };
        form = FormWinCreate(&module, 1, nothing, nullptr, 0, nullptr, 0, 0, nullptr, false,
                             nullptr, {binding});
        return form->Find(1);
    }
    // Takes typed text or the number of a row, as in Enter("dz") and Enter(box).
    bool Enter(FormValue value) { return !Result::Failed(form->Enter(1, value)); }
    std::string Rows() const {
        std::string rows;
        for (const auto& entry : form->Find(1)->GetChoices().entries) rows += entry.text + "|";
        return rows;
    }
    // Prepares the answers for the next entry of an unknown unit. The lambda copies only the
    // pointer, so the text of ratio must live until the form is used.
    void WillAddUnit(const char* ratio) {
        person.clicks = {"&Yes"};
        person.use = [=](FormWinTag& add) {
            add.Enter(304, ratio);
            add.Click(buttonOK);
        };
    }

    // The order of these members counts: the order line is made from the item, and the
    // constructor's body then sets its quantity.
    CItem eggs{item, featurePlain};
    CTransaction order{TVIEW_PURCHORD, new TXNConfirm};
    CItemTarget& line = order.AddItemTarget(eggs);
    std::string text;
    BalType quantity;
    FormWinTag* form = nullptr;
};

TEST_F(UnitComboTest, OffersTheUnitsOfAnItemAndAddsOne) {
    AddSet("Weight", {Data("pound", "lb")});
    const int pound = Find("Weight:pound");
    UOMComboBox combo(ComboBox::allowAddNew);
    UOMComboBox::SetupUnitCombo(Open({1, &text, &combo}), eggs, Unit(pound));
    EXPECT_EQ(Rows(), "< Add New >|-|bx\tbox|dz\tdozen|ea\teach|");
    // The pound is found although it belongs to another set and has no row of its own.
    EXPECT_EQ(combo.OnSearch("[lb]", searchExact), pound);
    EXPECT_EQ(combo.OnSearch("dozen", searchExact), combo.OnSearch("dz", searchExact));
    // No click is prepared, so the question isn't answered with yes and the entry is refused.
    EXPECT_FALSE(Enter("lb"));
    EXPECT_EQ(LastMessage(), "\"lb\" is not in the Count Set. Do you want to add it?");

    OtherUser ben(path);
    const DBMgr::LockKey setLock{DBMgr::LockKind::write, OvEnumerations::EL_UNIT, set};
    person.clicks = {"&Yes"};
    person.use = [&](FormWinTag& add) {
        // The set is locked against other users while its new unit is being entered; the last line
        // of the test checks that the lock is gone.
        EXPECT_FALSE(ben.locks->Acquire(setLock, nullptr));
        add.Click(buttonOK);
        EXPECT_TRUE(Said("\"# of\" value"));
        add.Enter(304, "10000.01");
        EXPECT_TRUE(Said("\"# of ea\" must be"));
        add.Enter(304, "144");
        // Case makes no difference: "DZ" collides with the dozen's "dz".
        add.Enter(302, "DZ");
        add.Click(buttonOK);
        EXPECT_TRUE(Said("abbreviation \"DZ\" is already"));
        add.Enter(302, "gr");
        add.Click(buttonOK);
    };
    EXPECT_TRUE(Enter("gross"));
    EXPECT_EQ(text, "gr");
    EXPECT_EQ(combo.GetCurrentSelectionId(), Find("Count:gross"));
    EXPECT_TRUE(Rows().ends_with("gr\tgross|"));
    EXPECT_TRUE(ben.locks->Acquire(setLock, nullptr));
}

TEST_F(UnitComboTest, GivesAnItemItsSet) {
    const int weight = AddSet("Weight", {Data("pound", "lb")});
    UOMSetComboBox combo;
    FormObjTag* field = Open({1, eggs.UnitSetBinder(), &combo});
    UOMSetComboBox::SetupUnitCombo(field, &eggs);
    EXPECT_EQ(Rows(), "Count:ea|Weight:lb|");
    EXPECT_FALSE(Enter("Weight:x")) << "The question about another base unit wasn't answered.";

    // A served program has to lock the item first.
    person.clicks = {"&Yes"};
    SetServerMode(true);
    EXPECT_FALSE(Enter("Weight"));
    SetServerMode(false);
    EXPECT_EQ(combo.GetCurrentSelectionId(), set);
    EXPECT_TRUE(Enter("Weight"));
    EXPECT_EQ(eggs.GetUnitSet().GetRecNum(), weight);
    EXPECT_EQ(field->GetText(), "Weight:lb");
    // Emptying the field needs a yes too; without one the item keeps its set.
    Enter("");
    EXPECT_EQ(eggs.GetUnitSet().GetRecNum(), weight);
    person.clicks = {"&Yes"};
    EXPECT_TRUE(Enter(""));
    EXPECT_TRUE(eggs.GetUnitSet().IsNotValid());

    SetMode(UOM_SIMPLE);
    EXPECT_EQ(Rows(), "");
    person.clicks = {"&Yes"};
    person.use = [](FormWinTag& wizard) {
        wizard.Enter(108, "fl");
        wizard.Click(buttonOK);
    };
    EXPECT_TRUE(Enter("flat"));
    EXPECT_EQ(Rows(), "fl\tflat|");
    EXPECT_STREQ(eggs.GetUnitSet().GetName(), "By the flat");
}

TEST_F(UnitComboTest, DoesNotOfferASetThatWasTakenBack) {
    UOMSetComboBox combo(&eggs);
    Open({1, eggs.UnitSetBinder(), &combo});
    // Makes the write of the pound fail after its set was begun, so the open list must not show
    // "Weight".
    BreakUnit("pound");
    int made = 0;
    EXPECT_EQ(Create(made, "Weight", {Data("pound", "lb")}), UnitResult::listIsBusy);
    WhatWasSaid();
    EXPECT_EQ(Rows(), "Count:ea|");
}

TEST_F(UnitComboTest, ConvertsTheQuantityOfALineOrKeepsItsNumber) {
    UOMTxnComboBox combo;
    UOMTxnComboBox::SetupTxnUnitCombo(Open({1, &text, &combo}), &line);
    EXPECT_TRUE(Rows().starts_with("< Add New >|-|Show 24 as 24 ea|-|"));
    EXPECT_TRUE(Enter("dz"));
    EXPECT_EQ(line.GetDisplayQty(), Qty("2"));
    // Convert keeps the amount: 2 dz are 24 eggs, or 4 boxes of 6. Change keeps the number 2 and
    // so alters the amount.
    EXPECT_EQ(Rows(),
              "< Add New >|-|Convert 2 dz to 4 bx|Convert 2 dz to 24 ea|-|"
              "Change 2 dz to 2 bx|Change 2 dz to 2 ea|");

    line.SetDeliveredQty(Qty("10"));
    // A negative number picks a Change row. 2 ea would be less than the 10 delivered and is
    // refused; 2 bx are 12 and pass.
    Enter(-each);
    EXPECT_TRUE(Said("delivered already"));
    EXPECT_EQ(line.GetUnit().GetRecNum(), dozen);
    Enter(-box);
    EXPECT_EQ(line.GetQty(), Qty("12"));
    EXPECT_EQ(line.GetUnit().GetRecNum(), box);

    AddSet("Cases", {Data("can", "cn"), Data("box", "bx", "4")});
    line.SetUnit(Unit(Find("Cases:box")));
    // Both sets have a "bx", so the rows add the ratio: 3 of 4 and 2 of 6 are both 12 eggs.
    EXPECT_NE(Rows().find("Convert 3 bx (of 4) to 2 bx (of 6)|"), std::string::npos) << Rows();
    Enter(UOMTxnComboBox::foreignRow);
    EXPECT_TRUE(Said("has the help"));
    EXPECT_TRUE(Enter("ea"));
    EXPECT_EQ(combo.IDToItem(UOMTxnComboBox::foreignRow), -1);

    eggs.SetUnitSet(Unit(0));
    ASSERT_EQ(eggs.Save(), Result::ok);
    EXPECT_EQ(Rows(), "This item has no units of measure. ea|");
}

TEST_F(UnitComboTest, TakesAUnitThatIsTypedAfterTheQuantity) {
    line.SetUnit(Unit(each));
    UOMQtyComboBox combo;
    UOMQtyComboBox::SetupTxnUnitCombo(Open({1, &quantity, &combo}), &line);
    EXPECT_EQ(Rows(), "24 bx|24 dz|24 ea|");
    EXPECT_TRUE(Enter("1.5dz"));
    EXPECT_EQ(quantity, Qty("1.5"));
    EXPECT_EQ(line.GetUnit().GetRecNum(), dozen);
    EXPECT_TRUE(Enter("1,500"));
    EXPECT_EQ(quantity, Qty("1500"));

    line.SetUnit(Unit(box));
    EXPECT_TRUE(Enter("2 dz"));
    // An emptied field doesn't reset the unit, so the 3 below still means dozens.
    EXPECT_TRUE(Enter(""));
    EXPECT_TRUE(Enter("3"));
    EXPECT_EQ(quantity, Qty("3"));
    EXPECT_EQ(line.GetUnit().GetRecNum(), dozen);
    line.SetDeliveredQty(Qty("13"));
    // 2 bx and 1 dz are both 12 eggs, less than the 13 delivered.
    EXPECT_FALSE(Enter("2 bx"));
    EXPECT_FALSE(Enter("1"));
    EXPECT_EQ(line.GetUnit().GetRecNum(), dozen);

    // A row that is chosen from the list counts with the number that it shows.
    line.SetUnit(Unit(each));
    EXPECT_TRUE(Enter(box)) << LastMessage();
    EXPECT_EQ(quantity, Qty("24"));

    line.SetUnit(Unit(0));
    // A line without a unit refuses one, and doesn't offer to add it.
    EXPECT_FALSE(Enter("5 dz"));
    EXPECT_FALSE(Said("Do you want to add it?"));
    line.SetUnit(Unit(dozen));

    WillAddUnit("30");
    EXPECT_TRUE(Enter("3 tray"));
    // The number counts the new unit: 3 trays, not the 90 eggs in them.
    EXPECT_EQ(quantity, Qty("3"));
    EXPECT_EQ(line.GetUnit().GetRecNum(), Find("Count:tray"));

    SetMode(UOM_SIMPLE);
    UOMQtyComboBox::UpdateTxnUnitCombo(form->Find(1));
    EXPECT_EQ(Rows(), "");
    EXPECT_TRUE(Enter("7"));
    EXPECT_EQ(line.GetUnit().GetRecNum(), Find("Count:tray"));
}
