// The list of price rules, their editor, and the table of an item's quantity discounts.
#include "lists/currency/el_cexchange_rate_history.h"
#include "lists/items/el_citem_custom_fields.h"
#include "lists/items/el_citem_edit_state.h"
#include "lists/items/el_citem_objects.h"
#include "lists/names/el_name_custom_fields.h"
#include "lists/pricing/itemqtydiscount.h"
#include "lists/pricing/priceruleedit.h"
#include "lists/pricing/priceruleexecuter.h"
#include "lists/pricing/rules_of_element.h"
#include "platform/basekit/bal_math.h"
#include "platform/confirmkit/confirm.h"
#include "platform/entryline/sales_transaction.h"
#include "platform/formsmith/table.h"
#include "platform/formsmith/window_events.h"
#include "platform/rollbook/actions.h"
#include "platform/rollbook/elf_list.h"
#include "platform/rollbook/list_search.h"
#include "platform/rollbook/list_window.h"
#include "platform/rollbook/undo.h"
#include "tests/pricing/pricing.h"

namespace {

using namespace PriceRuleForm;

// Drives the price rule editor, the rule list window and the quantity discount table as a person
// would, then reads the saved rules back to check them. The constructor turns on the preferences
// the editor depends on and makes two items that the tests share. A dialog opens inside the click
// or entry that asks for it, so its callback has to be placed in person.use beforehand. Some tests
// also write to the same company file through a second user, or change preferences and lists while
// an editor is open, to check that the editor keeps up.
class RuleEditorTest : public ListTest {
  protected:
    RuleEditorTest() {
        EXPECT_OK(PrefsChange([](PrefsTag& preferences) {
            preferences.SetEnhancedPricing(true);
            preferences.SetUseClasses(true);
            preferences.SetPriceRuleRoundChoice(1);
        }));
        AllowItemsWithoutAccounts();
        // Money counts hundredths, so 100'00 is a price of 100.00, which the percentage examples
        // below start from. Bolt is added before Nut and comes first in the pick tables, so a test
        // that fills row 0 there picks Bolt.
        bolt = AddItem("Bolt", ITEM_SERVICE, Money(100'00));
        nut = AddItem("Nut");
    }

    // Rule 0 opens the editor on a new rule, another number on the saved rule with that record
    // number. It throws when no window opens because it returns a reference and has no null to
    // hand back.
    static FormWinTag& Open(int rule = 0) {
        FormWinTag* form = EdListDoEdit(GetPriceRuleListPtr(), 0, rule);
        if (!form) throw std::runtime_error("The editor didn't open.");
        return *form;
    }
    // Each condition row repeats the same controls with their numbers shifted by rowStep, so row 0
    // uses the plain constants and row 1 uses object + rowStep.
    static short In(int row, short object) { return static_cast<short>(object + row * rowStep); }
    // Looks in the choices the field offers at this moment, so a test can ask again after a
    // preference or another row has changed.
    static bool Offers(FormWinTag& form, short object, const std::string& text) {
        return form.Find(object)->choices->GetOffered({}).Find(text) != nullptr;
    }
    // The person enters these into the first row of the next dialog's table, and clicks OK.
    void FillTable(short column, FormValue value) {
        // Captures by copy, because the callback runs after FillTable has returned, when the next
        // click opens the dialog. Call this before that click. The value's type matters: a number
        // 1 ticks a row, while prices are entered as text.
        person.use = [=](FormWinTag& dialog) {
            EXPECT_EQ(dialog.Find(101)->rows->Enter(0, column, value), Result::ok);
            dialog.Click(buttonOK);
        };
    }

    static short ShowDiscounts(CItem& item) {
        ItemQtyDiscountDialog::Rows rows;
        CItemEditStateType state;
        short button = 0;
        ItemQtyDiscountDialog().ShowDialog(&item, &rows, &state, button);
        // The entered discounts travel back through the item, not through this list, so it has to
        // come back empty whichever button was clicked.
        EXPECT_TRUE(rows.empty());
        return button;
    }
    // Saves a 5% discount from each quantity given, in ascending order. The upper bounds are
    // worked out for the whole set at once, so this has to follow the loop that adds the entries.
    // Discounts are positive here, but the saved rules hold them as negative adjustments, such as
    // -5%.
    static void GiveDiscounts(int item, std::initializer_list<int> quantities) {
        QtyDiscountDataConverter::Entries entries;
        for (const int quantity : quantities) {
            entries.emplace_back().SetQtyLow(QntyCreate(BalType::positive, quantity, 0));
            entries.back().SetPRValue(Percentage(5));
        }
        QtyDiscountDataConverter::SetItemQtyHighValues(entries);
        // Saves through a separate item object, so an item that a test already holds is not told
        // about the new discounts.
        EXPECT_TRUE(CItem(item, featurePlain).SaveQtyDiscountPriceRules(entries));
    }

    int bolt, nut;
};

// Needs a pointer named form in scope. The conversion to std::string makes the value typed text
// rather than a pointer. A refused entry fails the test, so steps that expect a refusal call Enter
// directly.
#define ENTER(object, value) EXPECT_EQ(form->Enter(object, std::string(value)), Result::ok)

TEST_F(RuleEditorTest, SavesWhatWasEnteredAndShowsItAgain) {
    const int west = Add<CClass>("West");
    FormWinTag* form = &Open();
    ENTER(nameField, "Spring");
    // Click returns true while the form stays open and false once it has closed. A refused OK is
    // therefore expected to be true, and a successful save is asserted to be false.
    EXPECT_TRUE(form->Click(buttonOK));
    EXPECT_TRUE(LastMessage().starts_with("Enter how much")) << LastMessage();
    ENTER(valueField, "120%");
    EXPECT_TRUE(form->Click(buttonOK));
    EXPECT_TRUE(LastMessage().ends_with("more than 100%.")) << LastMessage();
    // The percent sign is accepted but not shown again, and all three decimals have to survive.
    // The direction is left at its default, which lowers the price, so the rule is saved as
    // -12.125%.
    ENTER(valueField, "12.125%");
    EXPECT_EQ(form->Find(valueField)->GetText(), "12.125");
    ENTER(roundingField, "1.00 minus .01");
    form->Click(addButton);
    form->Click(addButton);
    ENTER(In(1, kindField), "Class");
    ENTER(In(1, classField), "West");
    // Row 1 now holds the class condition, so row 0 may no longer offer that kind.
    EXPECT_FALSE(Offers(*form, kindField, "Class"));
    // Choosing items by name without picking one leaves the condition incomplete, and OK has to
    // refuse it until the table below has been filled.
    ENTER(itemChoiceField, "Item Name");
    EXPECT_TRUE(form->Click(buttonOK));
    EXPECT_TRUE(LastMessage().starts_with("Pick at least one item")) << LastMessage();
    FillTable(1, std::int64_t{1});
    form->Click(pickItemsButton);
    FillTable(6, std::string("7"));
    form->Click(overridesButton);
    ASSERT_FALSE(form->Click(buttonOK)) << LastMessage();

    // Reopening the file makes the checks read what was stored rather than what is still in
    // memory. The rounding "1.00 minus .01" has to come back as an offset of -1 hundredth.
    Reopen();
    const CPriceRule rule(1, featurePlain);
    EXPECT_STREQ(rule.GetValueStr().c_str(), "-12.125%");
    EXPECT_EQ(rule.GetRoundingOffset(), Money(-1));
    ASSERT_EQ(rule.GetConditionCount(), 2);
    EXPECT_EQ(rule.GetEntityId(0, 0), bolt);
    EXPECT_EQ(rule.GetEntityId(1, 0), west);
    EXPECT_EQ(rule.GetPerItemCustomPrice(0), Money(7'00));
    EXPECT_FALSE(rule.GetRecord().namesNothing);

    form = &Open(1);
    EXPECT_EQ(form->Find(pickItemsButton)->caption, "Multiple (1)");
    EXPECT_EQ(form->Find(customPricesText)->caption, "1 Custom Prices");
    person.use = [this](FormWinTag& dialog) {
        // The refused price is followed by Cancel, so the rule must still count as unchanged
        // afterwards.
        EXPECT_NE(dialog.Find(101)->rows->Enter(0, 6, "-1"), Result::ok);
        EXPECT_EQ(LastMessage(), "A price can't be negative.");
        dialog.Click(buttonCancel);
    };
    form->Click(overridesButton);
    EXPECT_FALSE(form->Send(formIsDirty));
    // Deletes row 0, the item condition, and the class condition moves up into its place. That is
    // why the saved rule is then read at index 0.
    form->Click(deleteButton);
    EXPECT_TRUE(form->Send(formIsDirty));
    ASSERT_FALSE(form->Click(buttonOK)) << LastMessage();
    CPriceRule changed(1, featurePlain);
    ASSERT_EQ(changed.GetConditionCount(), 1);
    EXPECT_EQ(changed.GetEntityTypeId(0), PriceCondition::classOfLine);

    // Duplicating opens the editor on an unsaved copy, which is the window opened last. Nothing
    // exists as rule 2 until its OK has been clicked.
    ASSERT_TRUE(EdListDoDuplicate(changed));
    ASSERT_FALSE(FormWinGetOpen().back()->Click(buttonOK)) << LastMessage();
    const CPriceRule copy(2, featurePlain);
    EXPECT_STREQ(copy.GetName(), "DUP Spring");
    EXPECT_EQ(copy.GetEntityId(0, 0), west);
    EXPECT_EQ(copy.GetPRValue(), changed.GetPRValue());
}

TEST_F(RuleEditorTest, OffersTheTypesOfItemsAndTheCustomFieldsThatTheCompanyUses) {
    CustItemFieldDfnTag ofItems;
    std::strcpy(ofItems.fields[0].label, "Weight");
    std::strcpy(ofItems.fields[1].label, "Colour");
    // Weight has a label but is not in use, so only Colour may be offered. A label alone is not
    // enough.
    ofItems.fields[1].inUse = true;
    ASSERT_OK(SaveCustomItemFields(&ofItems));
    CustNameFieldEditTag ofNames;
    std::strcpy(ofNames.fields[0].label, "Trade");
    std::strcpy(ofNames.fields[2].label, "Club");
    // Trade is used for vendors and Club for customers. A rule's customer condition may offer only
    // Club, though both fields are in use for some kind of name.
    ofNames.fields[0].vendors = ofNames.fields[2].customers = true;
    ASSERT_OK(SaveCustomNameFields(&ofNames));

    // Runs with and without inventory, because assemblies may be offered only when the company
    // keeps stock. The other expectations must hold in both passes.
    for (const bool hasStock : {false, true}) {
        EXPECT_OK(PrefsChange([=](PrefsTag& preferences) { preferences.SetInventory(hasStock); }));
        FormWinTag& form = Open();
        EXPECT_TRUE(Offers(form, itemTypeField, "Other Charge"));
        EXPECT_FALSE(Offers(form, itemTypeField, "Fixed Asset"));
        EXPECT_FALSE(Offers(form, itemTypeField, "Discount"));
        EXPECT_EQ(Offers(form, itemTypeField, "Inventory Assembly"), hasStock);
        EXPECT_TRUE(Offers(form, itemCustomField, "Colour"));
        EXPECT_FALSE(Offers(form, itemCustomField, "Weight"));
        EXPECT_TRUE(Offers(form, customerCustomField, "Club"));
        EXPECT_FALSE(Offers(form, customerCustomField, "Trade"));
        // Closes without saving, so the next pass opens a new editor under the changed preference.
        FormWinClose(&form, saveNothing, 0);
    }
}

TEST_F(RuleEditorTest, RowsFollowEachOtherAndThePreferences) {
    FormWinTag* form = &Open();
    // Fills the editor to its limit. Adding and inserting must then both be unavailable, or a row
    // could be made that a rule has no room for.
    for (int row = 0; row < MAX_PR_CONDITIONS; ++row) form->Click(addButton);
    EXPECT_FALSE(form->Find(addButton)->enabled);
    EXPECT_FALSE(form->Find(In(10, insertButton))->shown);
    ENTER(itemChoiceField, "Item Name");
    // Row 0 already names single items, so a second condition on the type of item is refused. The
    // entry must also leave row 1 as it was, with its type field still hidden.
    form->Enter(In(1, itemChoiceField), std::string("Item Type"));
    EXPECT_TRUE(LastMessage().starts_with("A condition can't be about the type"));
    EXPECT_FALSE(form->Find(In(1, itemTypeField))->shown);

    FillTable(1, std::int64_t{1});
    form->Click(pickItemsButton);
    // The picked item is deleted while the editor is open. The editor has to drop it, and as it
    // was the only one picked, the button returns to its prompt for picking items.
    ASSERT_TRUE(CItem(bolt, featurePlain).DeleteElement());
    EXPECT_EQ(form->Find(pickItemsButton)->caption, "Pick Items...");
    EXPECT_TRUE(Offers(*form, kindField, "Class"));
    // The preference changes under an open editor, which has to stop offering classes without
    // being reopened.
    EXPECT_OK(PrefsChange([](PrefsTag& preferences) { preferences.SetUseClasses(false); }));
    EXPECT_FALSE(Offers(*form, kindField, "Class"));

    // Choosing the custom entry in the rounding field opens this dialog. Taking 0.30 off a price
    // rounded to 0.25 is refused because the offset exceeds the step, while 0.25 off 0.25 is just
    // allowed.
    person.use = [](FormWinTag& dialog) {
        dialog.Enter(2, std::string("0.25"));
        dialog.Enter(5, std::string("0.30"));
        EXPECT_TRUE(dialog.Click(buttonOK));
        dialog.Enter(5, std::string("0.25"));
        EXPECT_FALSE(dialog.Click(buttonOK));
    };
    ENTER(roundingField, "<Add Custom>");
    EXPECT_TRUE(Offers(*form, roundingField, "up to nearest 0.25 minus 0.25"));
    FormWinClose(form, saveNothing, 0);
}

TEST_F(RuleEditorTest, PicksTheSurvivorOfAMergeOnceThatIsInTheFile) {
    const int west = Add<CClass>("West"), east = Add<CClass>("East");
    FormWinTag* form = &Open();
    ENTER(nameField, "Spring");
    ENTER(valueField, "5");
    form->Click(addButton);
    form->Click(addButton);
    ENTER(itemChoiceField, "Item Name");
    ENTER(In(1, kindField), "Class");
    ENTER(In(1, classField), "West");
    FillTable(1, std::int64_t{1});
    form->Click(pickItemsButton);
    FillTable(6, std::string("7"));
    form->Click(overridesButton);

    // Takes both elements by value so that it can pass their addresses on. The merge question is
    // answered with yes in advance, since nobody is there to answer it.
    const auto merge = [](auto gone, auto survivor) {
        gone.GetEdListConfirm()->SetDefaultMerge(confirmYes);
        return EdListDoMerge(gone.GetList(), 0, &gone, &survivor, mergeSameName) == Result::ok;
    };
    const auto mergeItems = [&] {
        return merge(CItem(bolt, featurePlain), CItem(nut, featurePlain));
    };
    {
        // Commits fail while this object lives, so the merge is tried and undone with the editor
        // still open. The same merge has to succeed afterwards.
        const FailingCommits failing;
        EXPECT_FALSE(mergeItems());
    }
    WhatWasSaid();
    EXPECT_TRUE(mergeItems()) << CItem::LastFailure();
    EXPECT_TRUE(merge(CClass(west, featurePlain), CClass(east, featurePlain)));
    // One item is still picked, but it is now the survivor. The checks below expect the condition
    // and the override price of 7.00 to have moved from Bolt to Nut, and the class condition from
    // West to East.
    EXPECT_EQ(form->Find(pickItemsButton)->caption, "Multiple (1)");
    ASSERT_FALSE(form->Click(buttonOK)) << LastMessage();
    const CPriceRule rule(1, featurePlain);
    EXPECT_EQ(rule.GetEntityId(0, 0), nut);
    EXPECT_EQ(rule.GetEntityId(1, 0), east);
    EXPECT_EQ(rule.GetPerItemCustomPrice(0), Money(7'00));
}

TEST_F(RuleEditorTest, KeepsTheConditionsOnWhatTheCompanyNoLongerUses) {
    // Inventory and classes are switched together, so that both conditions of the rule lose their
    // preference at once.
    const auto use = [](bool on) {
        EXPECT_OK(PrefsChange([=](PrefsTag& preferences) {
            preferences.SetInventory(on);
            preferences.SetUseClasses(on);
        }));
    };
    use(true);
    const int west = Add<CClass>("West");
    AddItem("Wheel", ITEM_INVENTORY);
    FormWinTag* form = &Open();
    ENTER(nameField, "Spring");
    ENTER(valueField, "5");
    form->Click(addButton);
    form->Click(addButton);
    ENTER(itemChoiceField, "Item Type");
    // Enters the type by its code instead of its text, which the field accepts as well.
    EXPECT_EQ(form->Enter(itemTypeField, std::int64_t{ITEM_INVENTORY}), Result::ok);
    ENTER(In(1, kindField), "Class");
    ENTER(In(1, classField), "West");
    FillTable(6, std::string("7"));
    form->Click(overridesButton);
    ASSERT_FALSE(form->Click(buttonOK)) << LastMessage();

    // With both preferences off the editor would not offer either choice for a new condition.
    // Opening the rule must still not mark it as changed, and saving a new name must keep both
    // conditions and the override price.
    use(false);
    form = &Open(1);
    EXPECT_FALSE(form->Send(formIsDirty));
    ENTER(nameField, "Summer");
    ASSERT_FALSE(form->Click(buttonOK)) << LastMessage();
    const CPriceRule rule(1, featurePlain);
    ASSERT_EQ(rule.GetConditionCount(), 2);
    EXPECT_EQ(rule.GetEntityId(0, 0), ITEM_INVENTORY);
    EXPECT_EQ(rule.GetEntityTypeId(1), PriceCondition::classOfLine);
    EXPECT_EQ(rule.GetEntityId(1, 0), west);
    EXPECT_EQ(rule.GetPerItemCustomPrice(0), Money(7'00));
}

TEST_F(RuleEditorTest, PickedCustomersMustHaveTheRulesCurrency) {
    EXPECT_OK(PrefsChange([](PrefsTag& preferences) { preferences.SetUseMultiCurrency(true); }));
    CName ann(0, featurePlain);
    ann.SetType(NAME_CUSTOMER);
    ann.SetName("Ann", {});
    ASSERT_TRUE(ann.WriteToDisk());
    FormWinTag* form = &Open();
    ENTER(nameField, "Regulars");
    ENTER(valueField, "5");
    form->Click(addButton);
    ENTER(kindField, "Customers");
    ENTER(customerChoiceField, "Customer Name");
    FillTable(1, std::int64_t{1});
    form->Click(pickCustomersButton);
    ASSERT_FALSE(form->Click(buttonOK)) << LastMessage();

    CPriceRule rule(1, featurePlain);
    EXPECT_EQ(rule.GetEntityId(0, 0), ann.GetRecNum());
    // Validates the rule through the editor's data without a window, so the currency can be
    // changed directly.
    PriceRuleEdit edit(rule);
    edit.LoadFromPriceRule(rule, false);
    EXPECT_EQ(edit.ValidateConditions(), Result::ok);
    // Picks whichever of 1 and 2 the rule does not have, so the currency surely changes. The rule
    // has to be loaded into the editor's data again, as the check works on what was loaded.
    rule.SetCurrencyId(rule.GetCurrencyId() == 1 ? 2 : 1);
    edit.LoadFromPriceRule(rule, false);
    EXPECT_EQ(edit.ValidateConditions(), PriceRuleResult::customerHasOtherCurrency);
}

TEST_F(RuleEditorTest, PriceOverridesAreInTheCurrencyOfTheRule) {
    EXPECT_OK(PrefsChange([](PrefsTag& preferences) { preferences.SetUseMultiCurrency(true); }));
    CCurrency crown(0, featurePlain);
    crown.SetName("Crown");
    crown.SetCode("QCR", {});
    ASSERT_EQ(crown.Save(), Result::ok);
    CExchangeRateHistory rate(0, featurePlain);
    rate.SetCurrencyId(crown.GetRecNum(), {});
    rate.SetAsOfDate({1, 3, 2020}, {});
    // At this rate Bolt's 100.00 is worth 100 / 1.25 = 80.00 crowns.
    rate.SetExchangeRate(1.25f, {});
    ASSERT_EQ(rate.Save(), Result::ok);
    FormWinTag* form = &Open();
    ENTER(valueField, "2");
    ENTER(unitField, "amount");
    ENTER(directionField, "higher");
    ENTER(currencyField, "Crown");
    std::string shown;
    person.use = [&](FormWinTag& dialog) {
        TeskTableTag& table = *dialog.Find(101)->rows;
        // The standard price stays in home currency, while the rule's price is in crowns. The
        // amount of 2 is already in crowns and is added after converting: 80.00 + 2.00 = 82.00.
        // Adding it first would give 102 / 1.25 = 81.60.
        shown = table.GetCell(0, 3) + " + 2.00 = " + table.GetCell(0, 5) + table.Find(5)->caption;
        dialog.Click(buttonCancel);
    };
    form->Click(overridesButton);
    EXPECT_EQ(shown, "100.00 + 2.00 = 82.00Price by Rule (QCR)");
    FormWinClose(form, saveNothing, 0);
}

TEST_F(RuleEditorTest, OnlyRulesThatCanApplyAreShownForAnItemOrACustomer) {
    EXPECT_OK(PrefsChange([](PrefsTag& preferences) { preferences.SetUseMultiCurrency(true); }));
    const CItem part(AddItem("Part", ITEM_NON_INVENTORY), featurePlain);
    CName ann(0, featurePlain);
    ann.SetType(NAME_CUSTOMER);
    ann.SetName("Ann", {});
    ASSERT_TRUE(ann.WriteToDisk());
    const BalType off = Percentage(-5);
    AddRule("all", off);
    // This rule covers service items only, so it must be left out for the non-inventory part. It
    // stays in the list for a customer, who might still buy a service.
    AddRule("services", off, [](CPriceRule& rule) {
        rule.SetEntityTypeId(0, PriceCondition::items);
        rule.SetEntityColumnId(0, PriceCondition::kind);
        rule.SetEntityId(0, 0, ITEM_SERVICE);
    });
    AddRule("abroad", off, [](CPriceRule& rule) { rule.SetCurrencyId(2); });
    // Gives the saved rule a currency that differs from Ann's, so it is left out for her. An item
    // has no such bar, so the part still shows it.
    EXPECT_OK(Db().Execute("UPDATE price_rules SET currency_id = 99 WHERE name = 'abroad'"));
    const auto shownFor = [&](const CAbstractEdListElement& element) {
        std::string names;
        person.use = [&](FormWinTag& dialog) {
            TeskTableTag& table = *dialog.Find(101)->rows;
            for (int row = 0; row < table.GetRowCount(); ++row)
                names += table.GetCell(row, 1) + " ";
        };
        CPriceRuleForEdlistDlg(element).DoModal();
        return names;
    };
    EXPECT_EQ(shownFor(part), "all abroad ");
    EXPECT_EQ(shownFor(ann), "all services ");
}

TEST_F(RuleEditorTest, TheNextRuleHasNothingOfTheLast) {
    FormWinTag* form = &Open();
    ENTER(nameField, "First");
    ENTER(valueField, "5");
    // The leading space belongs to the text of this choice and has to come back the same when the
    // rule is opened again.
    ENTER(roundingField, " .50 minus .05");
    form->Click(addButton);
    ENTER(itemChoiceField, "Item Type");
    // Next saves the rule and keeps the window for a new one, hence true. The condition, rounding
    // and changed mark of the first rule must be gone before the second is entered.
    ASSERT_TRUE(form->Click(buttonNext));
    EXPECT_FALSE(form->Find(kindField)->shown);
    EXPECT_FALSE(form->Send(formIsDirty));
    ENTER(nameField, "Second");
    ENTER(valueField, "2");
    ENTER(unitField, "amount");
    ENTER(basedOnField, "cost");
    ASSERT_FALSE(form->Click(buttonOK)) << LastMessage();

    Reopen();
    const CPriceRule second(2, featurePlain);
    EXPECT_EQ(second.GetConditionCount(), 0);
    EXPECT_EQ(second.GetRoundingMethod(), ROUND_NONE);
    EXPECT_EQ(second.GetCalcMethod(), CALC_FROM_COST);
    // Only an amount and its basis were entered, so the direction is the default again and 2 is
    // saved as -2.00.
    EXPECT_STREQ(second.GetValueStr().c_str(), "-2.00");
    form = &Open(1);
    EXPECT_EQ(form->Find(roundingField)->GetText(), " .50 minus .05");
    FormWinClose(form, saveNothing, 0);
}

TEST_F(RuleEditorTest, DoesNotSaveOverWhatAnotherUserChanged) {
    FormWinTag* form = &Open();
    ENTER(nameField, "Spring");
    ENTER(valueField, "5");
    ASSERT_FALSE(form->Click(buttonOK)) << LastMessage();
    OtherUser ben(path);
    // Whatever is tried first, the editor goes on with Ben's rule.
    const std::function<void()> tries[] = {
        [&] { form->Click(addButton); },
        [&] { form->Enter(valueField, std::string("9")); },
        [&] { form->Click(insertButton); },
        [&] {
            if (!form->Click(buttonOK)) form = &Open(1);
        },
    };
    // The functions capture form by reference and so act on the window opened in each pass. Ben
    // doubles the adjustment every time, giving 10, 20, 40 and 80 percent, which stays within the
    // limit of 100.
    for (int percent = 5; const auto& attempt : tries) {
        form = &Open(1);
        EXPECT_OK(ben.database->Execute(
            "UPDATE price_rules SET adjustment = 2 * adjustment, modified = modified + 1,"
            " change = change + 1000000"));
        percent *= 2;
        attempt();
        WhatWasSaid();
        // After the interrupted attempt, an ordinary edit must succeed on top of Ben's version.
        ENTER(descriptionField, std::to_string(percent));
        ASSERT_FALSE(form->Click(buttonOK)) << LastMessage();
        // Asks for a fresh copy so that the check reads the file. In the second pass the 9 entered
        // over Ben's change must be lost and his 20% kept.
        const CPriceRule rule(1, featureFreshCopy);
        EXPECT_EQ(rule.GetPRValue(), Percentage(-percent));
        EXPECT_EQ(rule.GetDesc(), std::to_string(percent));
    }
}

TEST_F(RuleEditorTest, QuantityDiscountsAreNotListedAndTheWindowMarksInactiveRules) {
    Add<CPriceRule>("Spring");
    // The quantity discount is stored as rule 2 in the same table as Spring, yet neither the
    // default report filter nor the list window may include it.
    GiveDiscounts(bolt, {10});
    const CFilterBag reported = GetDefaultFilterBag(0, GetPriceRuleListPtr(), true);
    EXPECT_TRUE(reported.Passes(1));
    EXPECT_FALSE(reported.Passes(2));

    EdListWindow* window = EdListPopup(GetPriceRuleListPtr(), 0).CreateEdListPopup(0, nullptr);
    ASSERT_TRUE(window);
    EXPECT_EQ(window->GetRecords(), std::vector{1});
    const std::string active = window->GetCell(1, window->m_columns.front());
    CPriceRule rule(1, featurePlain);
    rule.SetIsHidden(1);
    ASSERT_EQ(rule.Save(), Result::ok);
    // The rule is made inactive while the window is open, and its first column has to show the
    // difference.
    EXPECT_NE(window->GetCell(1, window->m_columns.front()), active);
}

TEST_F(RuleEditorTest, TheButtonsOfTheWindowOpenTheirMenus) {
    constexpr int showAll = 515, rulesByCustomer = 3097;
    const int spring = Add<CPriceRule>("Spring");
    EdListWindow* window = EdListPopup(GetPriceRuleListPtr(), 0).CreateEdListPopup(0, nullptr);
    const auto isOffered = [&](std::size_t button, int command) {
        return window->GetButtons().at(button).menu->Find(command)->enabled;
    };
    // Edit needs a selected rule, so it is off until one is selected. The customer report on the
    // second button needs no selection.
    EXPECT_FALSE(isOffered(0, menuEdit));
    EXPECT_TRUE(isOffered(1, rulesByCustomer));
    window->Select(spring);
    EXPECT_TRUE(isOffered(0, menuEdit));
    EXPECT_TRUE(isOffered(0, showAll));
    EXPECT_TRUE(window->DoCommand(showAll));
    EXPECT_TRUE(window->m_showsInactive);
}

TEST_F(RuleEditorTest, AConditionNeedsACategoryThatItemsCanBeFiledIn) {
    EXPECT_OK(PrefsChange([](PrefsTag& preferences) { preferences.SetActivateCategories(true); }));
    // The first category added has to be the default one, since the second check below relies on
    // it.
    ASSERT_EQ(Add<CCategory>("Uncategorized"), CCategory::GetDefaultCategoryId());
    OnePriceRuleCondition condition;
    condition.itemChoice = PriceCondition::category;
    EXPECT_EQ(condition.Validate(), PriceRuleResult::categoryMissing);
    condition.category.SetRecNum(CCategory::GetDefaultCategoryId());
    EXPECT_EQ(condition.Validate(), PriceRuleResult::categoryIsDefault);
    CCategory tools(Add<CCategory>("Tools"), featurePlain);
    condition.category.SetRecNum(tools.GetRecNum());
    EXPECT_EQ(condition.Validate(), Result::ok);
    EXPECT_EQ(tools.SetIsHidden(1), Result::ok);
    ASSERT_EQ(tools.Save(), Result::ok);
    // The condition itself has not changed since it passed. It is refused because the category was
    // made inactive and saved, so validation has to look at the category as it is now.
    EXPECT_EQ(condition.Validate(), PriceRuleResult::categoryNotUsable);
}

TEST_F(RuleEditorTest, ItemsArePickedAsAnotherUserJustLeftThem) {
    constexpr short nameColumn = 2;
    FormWinTag* form = &Open();
    form->Click(addButton);
    ENTER(itemChoiceField, "Item Name");
    OtherUser ben(path);
    // The editor is already open when Ben renames Bolt. The pick table must show the new name, not
    // one read earlier.
    EXPECT_OK(ben.database->Execute(
        "UPDATE items SET name = 'Anvil', change = change + 1000000 WHERE name = 'Bolt'"));
    person.use = [](FormWinTag& dialog) {
        EXPECT_EQ(dialog.Find(101)->rows->GetCell(0, nameColumn), "Anvil");
        dialog.Click(buttonCancel);
    };
    form->Click(pickItemsButton);
    FormWinClose(form, saveNothing, 0);
}

TEST_F(RuleEditorTest, TheDiscountTableShowsWhatAnotherUserJustSaved) {
    using Table = ItemQtyDiscountDialog;
    CItem item(bolt, featurePlain);
    GiveDiscounts(bolt, {10});
    OtherUser ben(path);
    // Copies the only saved discount through a temporary table, so the record number, name and
    // quantity can be changed without listing the other columns. Five times 10 gives the 50
    // expected in the second row.
    EXPECT_OK(ben.database->Execute(
        "CREATE TEMP TABLE his AS SELECT * FROM price_rules;"
        "UPDATE his SET recnum = 2, name = 'His', quantity_low = 5 * quantity_low,"
        " change = change + 1000000;"
        "INSERT INTO price_rules SELECT * FROM his"));
    person.use = [&](FormWinTag& dialog) {
        EXPECT_EQ(dialog.Find(Table::table)->rows->GetCell(1, Table::startColumn), "50");
        dialog.Click(buttonOK);
    };
    EXPECT_EQ(ShowDiscounts(item), buttonOK);
}

TEST_F(RuleEditorTest, MarkupAndMarginSetTheDiscount) {
    using Table = ItemQtyDiscountDialog;
    CItem item(bolt, featurePlain);
    // Markup and margin need a unit cost. It is set only on this object in memory, which is the
    // one the dialog is given.
    auto& record = *static_cast<CItem::Record*>(item.WritableRecord());
    record.isPassedThru = true;
    record.unitCost = Money(60'00);
    person.use = [&](FormWinTag& dialog) {
        TeskTableTag& rows = *dialog.Find(Table::table)->rows;
        // Enters one cell in the first row and returns discount, price, markup and margin
        // together, relying on those four columns standing next to each other in that order.
        const auto entering = [&](short column, const char* text) {
            rows.Enter(0, column, std::string(text));
            std::string cells;
            for (short at = Table::discountColumn; at <= Table::marginColumn; ++at) {
                cells += rows.GetCell(0, at) + " ";
            }
            return cells;
        };
        // A markup of 25% on the cost of 60.00 gives 75.00, which is 25% off 100.00, and a margin
        // of 15 / 75 = 20%.
        EXPECT_EQ(entering(Table::markupColumn, "25"), "25% 75.00 25% 20% ");
        // A margin of 37.5% gives 60 / 0.625 = 96.00, which is 4% off 100.00 and a markup of 36 /
        // 60 = 60%.
        EXPECT_EQ(entering(Table::marginColumn, "37.5"), "4% 96.00 60% 37.5% ");
        // With the price in cents, these two would be shown as others the next time.
        EXPECT_EQ(entering(Table::markupColumn, "10.01"), "33.994% 66.006 10.01% 9.09917% ");
        EXPECT_EQ(entering(Table::marginColumn, "7"), "35.48387% 64.51613 7.52688% 7% ");
        // A markup below -100% would mean a negative price. The row falls back to the cost of
        // 60.00 instead, with markup and margin both at 0.
        EXPECT_EQ(entering(Table::markupColumn, "-101"), "40% 60.00 0% 0% ");
        // Exactly -100% is allowed and makes the price 0. The margin is shown as 0, since it can't
        // be divided by a price of 0.
        EXPECT_EQ(entering(Table::markupColumn, "-100"), "100% 0.00 -100% 0% ");
        dialog.Click(buttonCancel);
    };
    EXPECT_EQ(ShowDiscounts(item), buttonCancel);
    EXPECT_FALSE(item.GetAreQtyDiscountsEdited());
}

TEST_F(RuleEditorTest, QuantityDiscountsAreEditedInTheirTable) {
    using Table = ItemQtyDiscountDialog;
    CItem item(bolt, featurePlain);
    person.use = [&](FormWinTag& dialog) {
        TeskTableTag& rows = *dialog.Find(Table::table)->rows;
        EXPECT_EQ(rows.GetCell(0, Table::startColumn), "10");
        EXPECT_FALSE(rows.Find(Table::markupColumn)->shown);
        rows.Enter(0, Table::priceColumn, std::string("90"));
        EXPECT_EQ(rows.GetCell(0, Table::discountColumn), "10%");
        ASSERT_TRUE(rows.Insert(1));
        // A start of 1 is refused, and so is 10, which the first row already has. Either way the
        // cell returns to 0.
        for (const char* refused : {"1", "10"}) {
            rows.Enter(1, Table::startColumn, std::string(refused));
            EXPECT_EQ(rows.GetCell(1, Table::startColumn), "0");
        }
        rows.Enter(1, Table::startColumn, std::string("5"));
        // More than 100% off is refused and leaves the row at the full price. Then 2.5% off 100.00
        // gives 97.50.
        rows.Enter(1, Table::discountColumn, std::string("101"));
        EXPECT_EQ(rows.GetCell(1, Table::priceColumn), "100.00");
        rows.Enter(1, Table::discountColumn, std::string("2.5"));
        EXPECT_EQ(rows.GetCell(1, Table::priceColumn), "97.50");
        dialog.Click(buttonOK);
    };
    ASSERT_EQ(ShowDiscounts(item), buttonOK);
    ASSERT_TRUE(item.SaveQtyDiscountPriceRules(item.GetQtyDiscounts()));
    // The rows were entered as 10 and then 5, but they are saved by quantity, so rule 1 is the one
    // from 5. Its upper bound is the next start, 10, which leaves no gap between them.
    EXPECT_EQ(CPriceRule(1, featurePlain).GetQtyHigh(), QntyCreate(BalType::positive, 10, 0));

    CItem again(bolt, featurePlain);
    person.use = [&](FormWinTag& dialog) {
        TeskTableTag& rows = *dialog.Find(Table::table)->rows;
        EXPECT_EQ(rows.GetCell(0, Table::discountColumn), "2.5%");
        EXPECT_EQ(rows.GetCell(1, Table::priceColumn), "90.00");
        dialog.Click(buttonOK);
    };
    ASSERT_EQ(ShowDiscounts(again), buttonOK);
    // Clicking OK without a change must not mark the discounts as edited.
    EXPECT_FALSE(again.GetAreQtyDiscountsEdited());
}

TEST_F(RuleEditorTest, TheMenuOfTheDiscountTableInsertsAndDeletesRows) {
    using Table = ItemQtyDiscountDialog;
    GiveDiscounts(bolt, {10, 50});
    CItem item(bolt, featurePlain);
    person.use = [&](FormWinTag& dialog) {
        TeskTableTag& rows = *dialog.Find(Table::table)->rows;
        // Goes through the same messages as a person using the menu: get it, let the dialog set
        // its state, then send the command if it is enabled. It returns the start of each row,
        // with a star before the current one.
        const auto choose = [&](int command) {
            const std::int64_t lent = dialog.Send(formGetMenu);
            SetMenuStateTag state{.m_menu = ListData::Pointer<MenuInfo>(lent)};
            dialog.Send(formSetMenuState, nullptr, ListData(&state));
            const bool isOffered = state.m_menu->Find(command)->enabled;
            // The menu is only lent and has to be given back. Whether the command is enabled is
            // read first, as the state still points into that menu.
            dialog.Send(formFreeMenu, nullptr, lent);
            if (isOffered) dialog.Send(formCommand, nullptr, command);
            std::string shown;
            for (int row = 0; row < rows.GetRowCount(); ++row) {
                shown +=
                    (row == rows.current ? "*" : "") + rows.GetCell(row, Table::startColumn) + ";";
            }
            return shown;
        };
        // Nothing is selected yet, so there is no row to delete and the table stays as it was.
        EXPECT_EQ(choose(Table::menuDeleteLine), "10;50;");
        rows.Select(0);
        // Nothing is inserted before the first row. From row 1, an empty row appears before 50 and
        // becomes the current one.
        EXPECT_EQ(choose(Table::menuInsertLine), "*10;50;");
        rows.Select(1);
        EXPECT_EQ(choose(Table::menuInsertLine), "10;*;50;");
        EXPECT_EQ(choose(Table::menuDeleteLine), "*10;50;");
        EXPECT_EQ(choose(Table::menuDeleteLine), "*50;");
        // The last row can't be removed. Deleting it empties it instead, and its start becomes 0.
        EXPECT_EQ(choose(Table::menuDeleteLine), "*0;");
        EXPECT_EQ(dialog.Enter(Table::dateField, std::string()), PriceRuleResult::startMissing);
        EXPECT_NE(LastMessage(), "");
        dialog.Click(buttonOK);
    };
    ASSERT_EQ(ShowDiscounts(item), buttonOK);
    ASSERT_EQ(item.Save(), Result::ok);
    // The table held only an emptied row at OK, so saving the item has to remove both earlier
    // discounts.
    EXPECT_EQ(CItem(bolt, featurePlain).ItemHasQtyDiscountRecords(), 0);
}

TEST_F(RuleEditorTest, DiscountsOfTheItemFormPriceASale) {
    using Table = ItemQtyDiscountDialog;
    // The kind of a new item is passed as its type code plus one, and record 0 asks for a new
    // item.
    FormWinTag* form = EdListDoEdit(GetItemListPtr(), ITEM_SERVICE + 1, 0);
    ASSERT_TRUE(form);
    ENTER(ItemForm::nameField, "Paint");
    ENTER(ItemForm::salesPriceField, "19.99");
    person.use = [](FormWinTag& dialog) {
        TeskTableTag& rows = *dialog.Find(Table::table)->rows;
        EXPECT_TRUE(rows.Delete(0)) << "the only row is emptied";
        EXPECT_EQ(rows.GetCell(0, Table::startColumn), "0");
        rows.Enter(0, Table::startColumn, std::string("10"));
        rows.Enter(0, Table::discountColumn, std::string("10"));
        rows.Insert(1);
        rows.Enter(1, Table::startColumn, std::string("50"));
        rows.Enter(1, Table::priceColumn, std::string("15"));
        dialog.Click(buttonOK);
    };
    form->Click(ItemForm::qtyDiscountButton);
    // Next saves Paint with its discounts and goes on to a new item. Tape has the same price, so a
    // discount carried over would show in its sale.
    ASSERT_TRUE(form->Click(buttonNext));
    ENTER(ItemForm::nameField, "Tape");
    ENTER(ItemForm::salesPriceField, "19.99");
    ASSERT_FALSE(form->Click(buttonOK)) << LastMessage();

    Reopen();
    // Record numbers are handed out in order, so the two new items follow Nut.
    const int paint = nut + 1, tape = nut + 2;
    const struct {
        int item, quantity;
        // Each start is tested from both sides. At 9 the full 19.99 holds, at 10 the price is
        // 19.99 less 10%, which is 17.991, at 49 that still holds, and at 50 it is 15.
        double price;
    } cases[] = {{paint, 9, 19.99},
                 {paint, 10, 17.99},
                 {paint, 49, 17.99},
                 {paint, 50, 15},
                 {tape, 50, 19.99}};
    for (const auto& c : cases) {
        CSalesTransaction sale{TVIEW_INVOICE, new TXNConfirm};
        sale.SetDate(GetSystemDate());
        CSalesItemTarget& line = sale.AddItemLine(ElementRef(EL_ITEM, c.item));
        // Quantities on a sales line are negative, while the bounds of the discounts are positive.
        line.SetQuantity(QntyCreate(BalType::negative, c.quantity, 0));
        line.SetPrice(Money(19'99));
        bool hasConflict = false;
        EXPECT_EQ(PriceRuleExecuter().ApplyPriceRulesToSalesTransaction(sale, true, &hasConflict),
                  Result::ok);
        // The tolerance of half a cent lets the unrounded 17.991 pass as 17.99. A failure prints
        // the index of its case.
        EXPECT_NEAR(Bal2Double(line.GetUnitPrice()), c.price, 0.005) << &c - cases;
    }
}

TEST_F(RuleEditorTest, AnItemShowsTheRulesThatMayApplyWithItsOwnDiscounts) {
    GiveDiscounts(bolt, {10});
    GiveDiscounts(nut, {20});
    AddRule("Spring", Percentage(-5));
    Add<CPriceRule>("Without a value");
    std::set<std::string> shown;
    person.use = [&](FormWinTag& dialog) {
        TeskTableTag& rows = *dialog.Find(101)->rows;
        for (int row = 0; row < rows.GetRowCount(); ++row) shown.insert(rows.GetCell(row, 1));
        dialog.Click(buttonOK);
    };
    const CItem item(bolt, featurePlain);
    CPriceRuleForEdlistDlg(item).DoModal();
    // Nut's discount concerns another item, and a rule without a value can't change a price, so
    // neither is shown. A set is compared because the order of the rows doesn't matter here.
    EXPECT_EQ(shown, (std::set<std::string>{"Quantity discount from 10", "Spring"}));
}

TEST_F(RuleEditorTest, DiscountsComeBackWithTheirItem) {
    GiveDiscounts(bolt, {10, 50});
    CItem item(bolt, featurePlain);
    ASSERT_TRUE(EdListDoDelete(GetItemListPtr(), 0, &item, false, deleteNow));
    ASSERT_TRUE(EdListUndoLastEdit()) << LastMessage();
    // Looks the item up by name, so the test does not depend on the restored item having its old
    // record number.
    const int back = EdListStringToItem(GetItemListPtr(), "Bolt", 0, searchExact);
    std::vector<int> rules;
    QuantityDiscountRuleFetcher::GetQuantityDiscountRulesForItem(back, rules);
    ASSERT_EQ(rules.size(), 2);
    const CPriceRule last(rules.back(), featurePlain);
    EXPECT_EQ(last.GetQtyLow(), QntyCreate(BalType::positive, 50, 0));
    EXPECT_EQ(last.GetPRValue(), Percentage(-5));
}

TEST_F(RuleEditorTest, EnteredDiscountsBelongToOneItemUntilTheyAreSavedOrDropped) {
    // Adds one unsaved discount to the item and marks it as edited, as the dialog would, so that
    // saving the item would store it.
    const auto enter = [](CItem& item) {
        ItemQtyDiscountData& entry = item.GetQtyDiscounts().emplace_back();
        entry.SetQtyLow(QntyCreate(BalType::positive, 10, 0));
        entry.SetQtyHigh(QntyCreate(BalType::positive, 99, 0));
        entry.SetPRValue(Percentage(5));
        item.SetAreQtyDiscountsEdited(true);
    };
    CItem item(bolt, featurePlain);
    enter(item);
    // Dropping the changes, moving the object to another record and assigning another item to it
    // must each discard the entry. Otherwise the next save would store it, perhaps with the wrong
    // item.
    item.DropChanges();
    ASSERT_EQ(item.Save(), Result::ok);
    EXPECT_EQ(item.ItemHasQtyDiscountRecords(), 0);
    enter(item);
    item.SetRecNum(nut);
    ASSERT_EQ(item.Save(), Result::ok);
    EXPECT_EQ(item.ItemHasQtyDiscountRecords(), 0);
    enter(item);
    item = CItem(bolt, featurePlain);
    ASSERT_EQ(item.Save(), Result::ok);
    EXPECT_EQ(item.ItemHasQtyDiscountRecords(), 0);

    CItem added(0, featurePlain);
    added.SetName("Washer");
    enter(added);
    AllowItemsWithoutAccounts();
    {
        // The item is saved inside an outer transaction, and then a second entry is made and
        // dropped. After the block, one more save must leave just the first discount.
        const DBMgr::DMTransactionHelper larger;
        ASSERT_EQ(added.Save(), Result::ok) << CItem::LastFailure();
        enter(added);
        added.DropChanges();
    }
    ASSERT_EQ(added.Save(), Result::ok) << CItem::LastFailure();
    EXPECT_EQ(added.ItemHasQtyDiscountRecords(), 1);
    // Reuses the object for a new item, which must not inherit Washer's discount.
    added = CItem(0, featurePlain);
    added.SetName("Nail");
    ASSERT_EQ(added.Save(), Result::ok) << CItem::LastFailure();
    EXPECT_EQ(added.ItemHasQtyDiscountRecords(), 0);
}

TEST_F(RuleEditorTest, DiscountsGoWithTheirItemWhileTheCompanyUsesNoRules) {
    const int washer = AddItem("Washer");
    for (const int item : {bolt, nut, washer}) GiveDiscounts(item, {10});
    const auto useRules = [](bool uses) {
        EXPECT_OK(
            PrefsChange([&](PrefsTag& preferences) { preferences.SetEnhancedPricing(uses); }));
    };
    // The discounts were made while rules were in use. Deleting and merging items must still take
    // care of them once the preference is off.
    useRules(false);
    EXPECT_TRUE(CItem(washer, featurePlain).DeleteElement()) << CItem::LastFailure();
    CItem survivor(bolt, featurePlain);
    EXPECT_TRUE(CItem(nut, featurePlain).Merge(survivor)) << CItem::LastFailure();
    useRules(true);
    // Both items had a discount from 10, and the survivor keeps one rather than collecting both.
    EXPECT_EQ(survivor.ItemHasQtyDiscountRecords(), 1);
    CItem without(AddItem("Screw"), featurePlain);
    EXPECT_TRUE(survivor.Merge(without)) << CItem::LastFailure();
    EXPECT_EQ(without.ItemHasQtyDiscountRecords(), 1) << "an item without any gets them";
}

}  // namespace
