// The buttons of the item form: the dialogs that they open, through to what the file holds after
// the item is saved.
#include "lists/items/el_ccategory.h"
#include "lists/pricing/el_cpricerule.h"
#include "lists/pricing/itemqtydiscount.h"
#include "lists/sites/el_csite.h"
#include "lists/sites/iteminventorysiteinfo.h"
#include "lists/small/el_csalestaxcode.h"
#include "lists/units/uomenablewizard.h"
#include "platform/basekit/bal_math.h"
#include "platform/entryline/sales_tax_returns.h"
#include "platform/extrapack/notepad_entries.h"
#include "platform/hostframe/notifications.h"
#include "platform/rollbook/list_window.h"
#include "platform/rollbook/undo.h"
#include "platform/toolbench/countries.h"
#include "platform/toolbench/notify.h"
#include "tests/items/item_form.h"

namespace {

// Presses the buttons of an open item form, fills in the dialogs they open, and compares what the
// form shows and the file holds with what was typed. InDialog is the common path: it gives
// `person` a function to run while the dialog is up, and Note and Discount are built on it. What
// is typed in a dialog may wait in the form until the item is saved, so several tests go on to a
// second item with Next and check that nothing was carried over. Tests that need a preference set
// it before the form is opened.
class ItemButtonsTest : public ItemFormTest {
  protected:
    using Use = std::function<void(FormWinTag&)>;

    // Presses the button, does that in its dialog and leaves it with `last`.
    void InDialog(short button, const Use& use, short last = buttonOK) {
        // The expectations in `use` run only if a dialog comes up, so without this count a dead
        // button would go unnoticed. Two dialogs from one click fail as well.
        int opened = 0;
        person.use = [&](FormWinTag& dialog) {
            ++opened;
            use(dialog);
            EXPECT_FALSE(dialog.Click(last)) << Told();
        };
        EXPECT_TRUE(form->Click(button));
        // The function holds `opened` and `use` by reference. Left in place, it would reach into a
        // finished call when the next dialog opens.
        person.use = nullptr;
        EXPECT_EQ(opened, 1) << button << Told();
    }

    // These number the objects inside the notepad, not those of the item form.
    static constexpr short notesField = 1, entryField = 2;
    // Answers what the notepad has opened with.
    std::string Note(const char* text) {
        std::string before;
        InDialog(notesButton, [&](FormWinTag& notepad) {
            // Has to be read before Enter overwrites the field, since the old text is the answer.
            before = notepad.Find(notesField)->GetText();
            notepad.Enter(notesField, text);
        });
        return before;
    }

    void Discount(const char* percent) {
        InDialog(qtyDiscountButton, [&](FormWinTag& dialog) {
            // Fills the first row of the table. The percentage stays with the open form and
            // becomes a price rule only when the item is saved.
            dialog.Find(ItemQtyDiscountDialog::table)
                ->rows->Enter(0, ItemQtyDiscountDialog::discountColumn, percent);
        });
    }
    static std::vector<int> RulesOf(const CItem& item) {
        std::vector<int> rules;
        // Asks by record number, so it finds rules that are stored, not percentages still waiting
        // in a form.
        QuantityDiscountRuleFetcher::GetQuantityDiscountRulesForItem(item.GetRecNum(), rules);
        return rules;
    }
};

// -- Notes

TEST_F(ItemButtonsTest, TheNotesOfANewItemAreSavedWithItAndNotWithTheNext) {
    OpenNew(ITEM_SERVICE);
    Note("Ask first");
    // No field has been set yet, so the note alone has to mark the item as changed.
    EXPECT_TRUE(ItemOf(form).IsEditDataDirty(&StateOf(form)));
    Set(nameField, "Advice");
    Set(postAccntField, "Sales");
    // The item has no record at this point, so the first text can only come from what the form
    // keeps for it.
    EXPECT_EQ(Note("Ask Ben first"), "Ask first");
    ASSERT_TRUE(form->Click(buttonNext));
    Set(nameField, "Repairs");
    // Next has saved "Advice" with its note. A note still waiting in the form would now turn up at
    // "Repairs".
    EXPECT_EQ(NotepadGetLastEntry(Save()), 0);

    Open(Named("Advice"));
    // Emptying the text removes the entry. No Save() follows, so for an item that is already
    // stored the notepad writes its change by itself.
    EXPECT_EQ(Note(""), "Ask Ben first");
    EXPECT_EQ(NotepadGetLastEntry(Named("Advice")), 0);
}

TEST_F(ItemButtonsTest, EachNoteAboutAStockedPartIsANewOne) {
    const CItem bolt = AddItem("Bolt", ITEM_INVENTORY);
    Open(bolt);
    // The notepad opens empty each time, even after "Rusty" was stored. The empty text uses up no
    // number: "Rusty" is note 1, "Reordered" note 2, and the next opening shows "Note 3".
    for (const char* text : {"Rusty", "", "Reordered"}) EXPECT_EQ(Note(text), "");
    InDialog(notesButton, [](FormWinTag& notepad) {
        EXPECT_EQ(notepad.Find(entryField)->GetText(), "Note 3");
        notepad.Enter(notesField, "Arrived");
        // Choosing another entry must first keep what was typed in the current one. The dialog is
        // left while it shows note 1, yet "Arrived" has to count as the third entry.
        notepad.Enter(entryField, "Note 1");
        EXPECT_EQ(notepad.Find(notesField)->GetText(), "Rusty");
    });
    CloseForms();
    EXPECT_EQ(NotepadGetLastEntry(bolt), 3);
}

TEST_F(ItemButtonsTest, NotesGoWithTheirItemAndComeBackWithIt) {
    CItem advice = AddItem("Advice");
    // Taken before the deletion, so that the notes can still be asked for under the old identity
    // once the record is gone.
    const ElementRef before(advice);
    Open(advice);
    Note("Ask first");
    CloseForms();
    // The undo has to be built while the item and its note still exist. It is handed over only
    // after the deletion has succeeded.
    auto undo = std::make_unique<ElementUndo>(GetItemListPtr(), 0, advice.GetRecNum());
    ASSERT_TRUE(advice.DeleteElement());
    ElementUndo::Remember(std::move(undo));
    EXPECT_EQ(NotepadGetLastEntry(before), 0);
    ASSERT_TRUE(EdListUndoLastEdit());
    EXPECT_EQ(NotepadGetLastEntry(Named("Advice")), 1);
}

// -- Prices

TEST_F(ItemButtonsTest, QuantityDiscountsBecomePriceRulesWhenTheItemIsSaved) {
    Prefer([](PrefsTag& preferences) { preferences.SetEnhancedPricing(true); });
    OpenNew(ITEM_INVENTORY, "Bolt");
    Set(postAccntField, "Sales");
    Set(salesPriceField, "4");
    Discount("10");
    ASSERT_TRUE(form->Click(buttonNext));
    Set(nameField, "Nut");
    // The 10 percent belonged to "Bolt", which Next has saved. The second item must not inherit
    // it.
    EXPECT_TRUE(RulesOf(Save()).empty());
    const CItem bolt = Named("Bolt");
    // Reads the rule anew at each call. Expecting exactly one means that a changed percentage has
    // to replace the old rule, not add another. BalAbs leaves the sign out of the comparison, and
    // at() throws if there is no rule.
    const auto stored = [&] {
        const std::vector<int> rules = RulesOf(bolt);
        EXPECT_EQ(rules.size(), 1u);
        return BalAbs(CPriceRule(rules.at(0), featurePlain).GetPRValue());
    };
    EXPECT_EQ(stored(), Percent(10));

    Open(bolt);
    Discount("15");
    // The answer must be ready before the close, because the question is put while FormWinClose
    // runs.
    person.clicks = {"&Don't Save"};
    EXPECT_TRUE(FormWinClose(form, saveAsk, 0));
    EXPECT_EQ(person.messages.size(), 1u) << "they alone are a change";
    EXPECT_EQ(stored(), Percent(10));
    Told();

    Open(bolt);
    Discount("20");
    Save();
    EXPECT_EQ(stored(), Percent(20));

    Open(bolt);
    // The discounts were entered at a price of 4, so a price of 5 brings up the message about
    // them.
    Set(salesPriceField, "5");
    EXPECT_EQ(Told(), Message(discountsAtOtherPrice));
    InDialog(priceRulesButton,
             [](FormWinTag& rules) { EXPECT_TRUE(rules.title.ends_with("Bolt")); });
    CloseForms();
    EXPECT_FALSE(HoldsLocks());
}

// -- Stock

TEST_F(ItemButtonsTest, TheOpeningStockOfEachSiteIsSavedWithThePart) {
    Prefer([](PrefsTag& preferences) { preferences.SetMultiSite(true); });
    Add<CSite>("Shop");
    OpenNew(ITEM_INVENTORY, "Bolt");
    Set(postAccntField, "Sales");
    Set(costField, "2");
    using Sites = ItemInventorySiteInfoDialog;
    InDialog(siteInfoButton, [](FormWinTag& sites) {
        // Five pieces at the cost of 2 set above give the value of 10 dollars checked below.
        sites.Find(Sites::table)->rows->Enter(0, Sites::quantityColumn, "5");
    });
    EXPECT_EQ(TextOf(qtyOnHandText), "5");
    ASSERT_TRUE(form->Click(buttonNext));
    Set(nameField, "Nut");
    // Quantities left over from the sites of "Bolt" would show up here as stock of "Nut".
    EXPECT_TRUE(Save().GetQtyOnHand().IsZero());
    EXPECT_EQ(Named("Bolt").GetQtyOnHand(), Units(5));
    EXPECT_EQ(Named("Bolt").GetValOnHand(), Dollars(10));
    EXPECT_FALSE(HoldsLocks());
}

// The markup is worked out from cost and price: (20 - 8) / 8 is 150%. After the other user doubles
// the price it is (40 - 8) / 8, or 400%, which the form must show although its dialog is canceled.
TEST_F(ItemButtonsTest, TheFormShowsWhatAnotherUserChangedBehindTheDialogOfItsSites) {
    Prefer([](PrefsTag& preferences) { preferences.SetMultiSite(true); });
    Add<CSite>("Shop");
    Open(AddItem("Bolt", ITEM_INVENTORY, [](CItem& item) {
        item.SetUnitCost(Dollars(8));
        item.SetSalesPrice(Dollars(20));
    }));
    EXPECT_EQ(Object(markupText).caption, "150%");
    const OtherUser ben(path);
    InDialog(
        siteInfoButton,
        [&](FormWinTag& dialog) {
            // One above the highest number in the table, so the row counts as newer than the copy
            // that the form has read.
            const std::string newest = "(SELECT MAX(change) + 1 FROM items)";
            EXPECT_OK(ben.database->Execute(
                "UPDATE items SET sales_price = 2 * sales_price, change = " + newest +
                ", edited = " + newest + " WHERE name = 'Bolt'"));
            TeskTableTag& sites = *dialog.Find(ItemInventorySiteInfoDialog::table)->rows;
            // Typing must fail here, because the item has changed in the file since the form read
            // it.
            EXPECT_TRUE(
                Result::Failed(sites.Enter(0, ItemInventorySiteInfoDialog::maximumColumn, "8")));
        },
        buttonCancel);
    EXPECT_EQ(Object(markupText).caption, "400%");
}

TEST_F(ItemButtonsTest, TheRulesForSerialNumbersAreSavedWithThePartUnlessCanceled) {
    Prefer([](PrefsTag& preferences) { preferences.SetSerialNumberTracking(true); });
    constexpr short mandatory = 1080;
    const CItem bolt = AddItem("Bolt", ITEM_INVENTORY);
    // Cancel has to come first, while the rule is still off. After the round with OK it is stored,
    // and the expectation for Cancel could not hold.
    for (const short last : {buttonCancel, buttonOK}) {
        Open(bolt);
        InDialog(
            serialNumbersButton, [](FormWinTag& rules) { rules.Click(mandatory); }, last);
        EXPECT_EQ(Save().IsSerialLotNumberMandatory(), last == buttonOK);
    }
    EXPECT_FALSE(HoldsLocks());
}

TEST_F(ItemButtonsTest, TheWizardTurnsUnitsOnAndGivesTheItemItsSet) {
    using namespace UOMWizards;
    Open(AddItem("Bolt", ITEM_INVENTORY));
    {
        // The wizard refuses to start while a second user has the file open. The end of this block
        // closes that connection, and the next press succeeds.
        const OtherUser ben(path);
        form->Click(enableUnitsButton);
        EXPECT_TRUE(Said("while others have the company file open"));
    }
    InDialog(enableUnitsButton, [](FormWinTag& wizard) {
        for (const short object : std::initializer_list<short>{
                 simpleModeButton, buttonNext, countButton, buttonNext, firstBaseButton}) {
            wizard.Click(object);
        }
    });
    // Once units are on, the button gives way to the field for the unit set.
    EXPECT_EQ(Shown({enableUnitsButton, unitSetField}), Ids{unitSetField});
    EXPECT_EQ(TextOf(costUnitText), "per ea");
    person.clicks = {"&Yes"};
    ASSERT_TRUE(form->Click(editUnitSetButton));
    EXPECT_EQ(EdListGetEditForms(ItemOf(form).GetUnitSet().GetList()).size(), 1u) << Told();
    EXPECT_TRUE(Save().GetUnitSet().IsValid());
}

TEST_F(ItemButtonsTest, AnEditedComponentGivesTheOpenAssemblyItsNewCost) {
    CNotify<CNotifyInitMod>::NotifyAll({});
    const CItem bolt =
        AddItem("Bolt", ITEM_INVENTORY, [](CItem& item) { item.SetProperUnitCost(Dollars(3)); });
    // The kit takes two bolts and its cost follows its components: 2 x 3 is 6 at first, and 2 x 5
    // is 10 after the edit.
    Open(AddItem("Kit", ITEM_ASSEMBLY, [&](CItem& kit) {
        kit.SetPrefCostOverride(assemblyCostOfComponents);
        SetLines(kit, {bolt});
        kit.SetGroupQty(0, Units(2));
    }));
    // Gives the open form an unsaved change of its own, so the new cost has to reach a form that
    // is already being edited.
    Set(salesDescField, "Two bolts");
    // The edit button works on the selected row.
    Table(componentsTable).Select(0);
    InDialog(editComponentButton, [](FormWinTag& item) { item.Enter(costField, "5"); });
    EXPECT_EQ(TextOf(costField) + " " + TextOf(bomTotalText), "10.00 10.00");
    EXPECT_EQ(ItemOf(form).GetGrossUnitCost(), Dollars(10));
}

TEST_F(ItemButtonsTest, ABarcodeBelongsToOneItem) {
    Prefer([](PrefsTag& preferences) { preferences.SetBarcodesAreOn(true); });
    Open(AddItem("Bolt", ITEM_INVENTORY));
    Set(barcodeField, "47110");
    EXPECT_STREQ(Save().GetBarcode(), "47110");
    OpenNew(ITEM_SERVICE, "Advice");
    EXPECT_TRUE(Refuses(barcodeField, "47110"));
    // The refused barcode must not stay in the field.
    EXPECT_EQ(TextOf(barcodeField), "");
}

// -- Taxes

TEST_F(ItemButtonsTest, ANewItemIsTaxableWhereItsTypeHasATaxCode) {
    const int taxable = PrefGetPrefHandleRef()->GetDefaultTaxableCode().GetRecNum();
    // With a record number of 0, the last comparison could pass for an item that has no tax code
    // at all.
    ASSERT_NE(taxable, 0);
    OpenNew(ITEM_SERVICE, "Advice");
    // A payment has no tax code, so the change of type must clear it, and the change to another
    // charge must bring the default back.
    Set(typeField, ITEM_PAYMENT);
    EXPECT_TRUE(ItemOf(form).GetSalesTaxCode().IsNotValid());
    Set(typeField, ITEM_OTHER_CHARGE);
    Set(postAccntField, "Sales");
    EXPECT_EQ(Save().GetSalesTaxCode().GetRecNum(), taxable);
}

TEST_F(ItemButtonsTest, TheLinesOfATaxReturnFollowTheAgencyAndTheSide) {
    Prefer([](PrefsTag& preferences) { preferences.SetExtendedTaxModel(true); });
    CName agency(state.GetRecNum(), featurePlain);
    agency.SetIsTaxAgency(true);
    agency.SetTaxReturnForm(SalesTaxReturnCollection::generalForm);
    agency.SetTrackTaxOnSales(true);
    // Only the sales side of the agency is set up. That is why the line field is enabled for sales
    // and disabled for purchases.
    agency.SetTaxOnSalesAccount(CAccnt(SPECIAL_SALES_TAX, specialCreate, false, featurePlain));
    ASSERT_TRUE(agency.WriteToDisk());

    OpenNew(ITEM_SALES_TAX, "GST");
    Set(salesPriceField, "5%");
    EXPECT_FALSE(Object(taxLineField).enabled);
    Set(taxAgencyField, "State");
    EXPECT_TRUE(Object(taxLineField).enabled);
    form->Click(onPurchasesButton);
    EXPECT_FALSE(Object(taxLineField).enabled);
    form->Click(onSalesButton);
    ASSERT_TRUE(form->Click(buttonNext));
    // The test chooses no line, so the 2 was filled in by the form. The blank form that follows
    // has no agency yet, and its line field is disabled and empty again.
    EXPECT_EQ(Named("GST").GetSalesTaxReturnLine(), 2);
    EXPECT_FALSE(Object(taxLineField).enabled);
    EXPECT_EQ(TextOf(taxLineField), "");
}

TEST_F(ItemButtonsTest, AmountsWithTaxAreExplainedForTheCountry) {
    for (const auto& [country, message] :
         {std::pair<int, int>{countryCanada, 2273}, {countryUK, 2274}}) {
        Prefer([&](PrefsTag& preferences) {
            preferences.SetExtendedTaxModel(true);
            preferences.SetAmountsIncludeTaxEnabled(true);
            preferences.SetCountry(country);
        });
        OpenNew(ITEM_SERVICE);
        form->Click(includesTaxBox);
        EXPECT_EQ(Told(), Message(message));
        // The next round must open its form under the other country.
        CloseForms();
    }
}

// -- What the application does

TEST_F(ItemButtonsTest, SpellingIsOfferedAndNextCoversNoButton) {
    const CommandWatch spelling("ovw:check_spelling");
    Open(AddItem("Advice"));
    // A greater top lies lower on the form, so the notes button is below Next.
    EXPECT_GT(Object(notesButton).place.top, Object(buttonNext).place.top);
    EXPECT_EQ(Shown({helpButton, spellingButton}), Ids{spellingButton});
    form->Click(spellingButton);
    EXPECT_EQ(spelling.GetCalls().size(), 1u);
}

TEST_F(ItemButtonsTest, TheActionsOfTheListLeadToTheirWindows) {
    CNotify<CNotifyInitMod>::NotifyAll({});
    Prefer([](PrefsTag& preferences) { preferences.SetActivateCategories(true); });
    const CommandWatch prices("ovw:adjust_prices"), attachments("ovw:el_attachment");
    CItem bolt = AddItem("Bolt", ITEM_INVENTORY);
    bolt.UserAction(0, nullptr);
    AddItem("Kit", ITEM_GROUP).UserAction(0, nullptr);
    AddItem("Advice").UserAction(0, nullptr);
    // The calls stand in the order of the actions: part, group, service. The part's arguments
    // differ from the service's, while the group's equal them.
    ASSERT_EQ(prices.GetCalls().size(), 3u);
    EXPECT_NE(prices.GetCalls()[0], prices.GetCalls()[2]);
    EXPECT_EQ(prices.GetCalls()[1], prices.GetCalls()[2]) << "a group has no price of its own";

    bolt.UserAction(15053, nullptr);
    // "Bolt" is the first item added to the file, hence record 1.
    EXPECT_NE(attachments.GetCalls().at(0).find("RecordNumber=1"), std::string::npos);
    bolt.UserAction(15054, nullptr);
    EdListWindow* categories = EdListFindWindow(GetCategoryListPtr(), 0);
    ASSERT_TRUE(categories);
    EdListCloseWindow(categories);

    // Record number 0 stands for no item, so there is nothing to report on.
    EXPECT_FALSE(CItem(0, featurePlain).DoReport(true, {}));
    EXPECT_TRUE(bolt.DoReport(true, {}));
    EXPECT_EQ(person.messages.back().title, "Transactions with Bolt");
}

}  // namespace
