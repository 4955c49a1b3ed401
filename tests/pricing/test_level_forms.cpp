// The forms and windows of price levels and billing rate levels, and how prices are adjusted.
#include "lists/currency/el_cexchange_rate_history.h"
#include "lists/names/el_cname.h"
#include "lists/pricing/el_billingratelevel_form.h"
#include "lists/pricing/el_pricelevel_form.h"
#include "platform/entrymill/unit_conversions.h"
#include "platform/queryforge/canned_query.h"
#include "platform/reportmill/memorized_reports.h"
#include "platform/rollbook/actions.h"
#include "platform/rollbook/list_window.h"
#include "platform/rollbook/undo.h"
#include "platform/toolbench/db_record.h"
#include "platform/toolbench/single_user.h"
#include "tests/pricing/pricing.h"

// Drives the level forms and lists through their public calls and checks what ends up in the
// company file. The fixture adds four items whose order fixes their record numbers and table rows.
// A typical test opens a form with EdListDoEdit, fills it with Enter and Click, and then reads
// prices back with Price or Rate, which go to disk and not to the form. Click on OK returns true
// while the form stays open, because something was refused, and false once the level is saved and
// the form is gone. Other tests call the level objects directly, or damage the tables with SQL to
// see that failures are reported and nothing is half written.
class LevelFormTest : public ListTest {
  protected:
    // perItemView goes to EdListDoEdit as the view, so that a new level starts as Per Item with
    // its table of items. The other two are column numbers of that table.
    static constexpr short perItemView = 2, mark = LevelEditState::markColumn,
                           custom = LevelEditState::customPriceColumn;

    // Empty for an item without one.
    static std::string Stored(EdListTypeType list, int level, int item) {
        // A new manager for each call means that the answer comes from the file, not from prices
        // an earlier call has loaded.
        ItemPriceMgr prices(list);
        BalType price;
        prices.ReadFromDisk(item);
        return Result::Failed(prices.Get(level, price)) ? "" : Money2Str(price);
    }
    static std::string Price(int level, int item) { return Stored(EL_PRICE_LEVEL, level, item); }
    static std::string Rate(int level, int item) {
        return Stored(EL_BILLING_RATE_LEVEL, level, item);
    }
    // Fails the test if the field refuses the value, and names the field by its number. Input that
    // a form should refuse only at OK can therefore still go through here.
    static void Enter(FormWinTag* form, short object, FormValue value) {
        EXPECT_EQ(form->Enter(object, std::move(value)), Result::ok) << object;
    }

    // Members are initialized in the order of their declaration, so these become records 1, 2 and
    // 3 and rows 0, 1 and 2 of a price level's table. Tests use those numbers directly, so a new
    // item belongs at the end.
    const int cleaning = AddItem("Cleaning", ITEM_SERVICE, Money(2500));
    const int design = AddItem("Design", ITEM_SERVICE, Money(1999));
    const int paper = AddItem("Paper", ITEM_NON_INVENTORY, Money(400));
    // An item of this type can have no level price. It gets no row in the table, and SetItemPrice
    // refuses it.
    const int fee = AddItem("Fee", ITEM_OTHER_CHARGE);
};

// Applies each choice to a rounder, rounds 12.34 with it, and then asks which choice the rounder
// stands for. The way back matters because a form shows the choice again from the stored rounding.
TEST(RoundChoiceTest, EveryChoiceRoundsExactlyAndIsFoundAgain) {
    // The position is the number of the choice, so this must keep the order of
    // PriceRoundChoiceType. For example, choice 4 takes 12.34 to 12.40 and choice 7 takes it to
    // 13.00.
    const int cents[] = {1234, 1234, 1234, 1235, 1240, 1250, 1250, 1300,
                         1239, 1249, 1245, 1299, 1298, 1295, 1289};
    BalTypeRounder rounder;
    for (int number = 0; number < std::ssize(cents); ++number) {
        const auto choice = static_cast<PriceRoundChoiceType>(number);
        ASSERT_EQ(ApplyRoundChoice(rounder, choice), Result::ok);
        EXPECT_EQ(rounder.Round(Money(1234)), Money(cents[number])) << number;
        EXPECT_EQ(FindRoundChoice(rounder), choice);
    }
    // This choice describes no rounding of its own, so it cannot be applied to a rounder.
    EXPECT_EQ(ApplyRoundChoice(rounder, ROUNDCHOICE_OWN_OF_RULE), Result::invalidArgument);
    // A rounder that matches none of the listed choices is still valid and is reported as user
    // defined: here 0.50 less 0.05, and steps of 0.30.
    EXPECT_EQ(FindRoundChoice({ROUND_NEAREST, Money(50), Money(-5)}), ROUNDCHOICE_USER_DEFINED);
    EXPECT_EQ(FindRoundChoice({ROUND_UP, Money(30), {}}), ROUNDCHOICE_USER_DEFINED);
}

TEST_F(LevelFormTest, AFixedLevelIsEnteredWithItsRounding) {
    using namespace PriceLevelForm;
    // Record 0 asks for a new level. A record number, as in the second opening below, edits that
    // level.
    FormWinTag* form = EdListDoEdit(GetPriceLevelListPtr(), 0, 0);
    ASSERT_TRUE(form);
    EXPECT_EQ(form->title, "New Price Level");
    EXPECT_FALSE(form->Find(itemTable)->IsShown() || form->Find(offsetField)->IsShown());
    // Filling in the defaults must not count as a change by the user.
    EXPECT_FALSE(form->Send(formIsDirty));
    Enter(form, nameField, "Trade");
    // The level decreases prices by default, and a decrease of more than 100 percent would turn
    // them negative. OK refuses it and puts the focus on the field at fault.
    Enter(form, fixedPercent, "110");
    ASSERT_TRUE(form->Click(buttonOK));
    EXPECT_EQ(form->focus, fixedPercent);
    Enter(form, fixedPercent, "10");
    Enter(form, roundChoiceField, "user defined");
    EXPECT_EQ(form->Find(methodField)->GetText(), "up to nearest");
    Enter(form, roundToField, "0.50");
    // The offset may not be larger than the step it is taken from: 0.60 does not fit into 0.50.
    Enter(form, offsetField, "0.60");
    ASSERT_TRUE(form->Click(buttonOK));
    EXPECT_EQ(form->focus, offsetField);
    Enter(form, offsetField, "0.05");
    ASSERT_FALSE(form->Click(buttonOK)) << LastMessage();

    // Reopening the file makes the checks below depend on what was saved.
    Reopen();
    BalType price = Money(1999);
    EXPECT_TRUE(CPriceLevel(1, featurePlain).CalcPriceLevel(CItem(design, featurePlain), price));
    // 19.99 less 10 percent is 17.991, which goes up to 18.00 in steps of 0.50, and less 0.05 that
    // is 17.95.
    EXPECT_EQ(price, Money(1795));
    form = EdListDoEdit(GetPriceLevelListPtr(), 0, 1);
    EXPECT_EQ(form->Find(roundChoiceField)->GetText(), " .50 minus .05");
    EXPECT_EQ(form->Find(fixedDirection)->GetText(), "decrease");
    // The type is fixed once a level exists, and opening it for editing changes nothing.
    EXPECT_FALSE(form->Find(typeField)->enabled || form->Send(formIsDirty));
}

// Covers the two ways a price gets into the table, typing and adjusting, and that an adjustment
// reaches the marked rows alone.
TEST_F(LevelFormTest, MarkedPricesAreAdjustedAndOthersAreTyped) {
    using namespace PriceLevelForm;
    FormWinTag* form = EdListDoEdit(GetPriceLevelListPtr(), perItemView, 0);
    ASSERT_TRUE(form);
    TeskTableTag& table = *form->Find(itemTable)->rows;
    ASSERT_EQ(table.GetRowCount(), 3);
    EXPECT_FALSE(form->Find(adjustButton)->enabled);
    Enter(form, nameField, "Club");
    // A custom price is an amount, so a percentage is refused in the cell itself.
    EXPECT_NE(table.Enter(2, custom, "5%"), Result::ok);
    EXPECT_EQ(LastMessage(), OVMessage(1406).GetText());
    EXPECT_EQ(table.Enter(2, custom, "3.50"), Result::ok);
    form->Click(markAllBox);
    // Unmarking one row also clears the box that marks all, while the other two rows stay marked.
    EXPECT_EQ(table.Enter(2, mark, 0), Result::ok);
    EXPECT_EQ(form->Find(markAllBox)->value, FormValue(0));
    // A refused percentage leaves the cells as they were, so nothing is adjusted halfway.
    Enter(form, adjustPercent, "110");
    form->Click(adjustButton);
    EXPECT_EQ(table.GetCell(0, custom), "");
    Enter(form, adjustPercent, "10");
    Enter(form, roundChoiceField, ROUNDCHOICE_100_MINUS_1);
    // These are the answers to the questions that follow, in order. OK asks about an adjustment
    // that was filled in but not applied: Cancel returns to the form, and Adjust applies it and
    // then saves.
    person.clicks = {"Cancel", "Adjust"};
    ASSERT_TRUE(form->Click(buttonOK));
    EXPECT_EQ(table.GetCell(0, custom), "");
    ASSERT_FALSE(form->Click(buttonOK)) << LastMessage();
    // 25.00 less 10 percent is 22.50, up to 23.00 and less 0.01 is 22.99. 19.99 becomes 17.991,
    // then 18.00, then 17.99. Paper was not marked and keeps the typed 3.50.
    EXPECT_EQ(Price(1, cleaning) + " " + Price(1, design) + " " + Price(1, paper),
              "22.99 17.99 3.50");

    // No view is asked for here, yet the new form starts with the type of the level entered
    // before.
    form = EdListDoEdit(GetPriceLevelListPtr(), 0, 0);
    EXPECT_EQ(form->Find(typeField)->GetText(), "Per Item");
}

// Undo has to put back item prices as well as the level, both those the edit removed and those it
// added.
TEST_F(LevelFormTest, UndoBringsBackThePricesThatTheEditHasChanged) {
    CPriceLevel level = AddPerItem<CPriceLevel>("Club");
    level.SetItemPrice(cleaning, Money(2000));
    FormWinTag* form = EdListDoEdit(level);
    TeskTableTag& table = *form->Find(PriceLevelForm::itemTable)->rows;
    // An empty cell removes the stored price, so this edit deletes one price and adds another.
    EXPECT_EQ(table.Enter(0, custom, ""), Result::ok);
    EXPECT_EQ(table.Enter(1, custom, "15"), Result::ok);
    ASSERT_FALSE(form->Click(buttonOK));
    EXPECT_EQ(Price(1, cleaning) + "/" + Price(1, design), "/15.00");
    ASSERT_TRUE(EdListUndoLastEdit());
    EXPECT_EQ(Price(1, cleaning) + "/" + Price(1, design), "20.00/");

    form = EdListDoEdit(level);
    TeskTableTag& rows = *form->Find(PriceLevelForm::itemTable)->rows;
    EXPECT_EQ(rows.Enter(0, custom, "21"), Result::ok);
    EXPECT_EQ(rows.Enter(1, custom, "15"), Result::ok);
    ASSERT_FALSE(form->Click(buttonOK));
    // These changes come after the edit. Undo takes back a price only where the edit's own value
    // is still there: cleaning returns from 21.00 to 20.00, while 16.00 and 3.00 stay.
    level.SetItemPrice(design, Money(1600));
    level.SetItemPrice(paper, Money(300));
    ASSERT_TRUE(EdListUndoLastEdit());
    EXPECT_EQ(Price(1, cleaning) + "/" + Price(1, design) + "/" + Price(1, paper),
              "20.00/16.00/3.00")
        << "what was entered since stays";
    constexpr int unknown = 9999;
    // Both overloads must report an item that does not exist, whether it is given by number or as
    // an object.
    EXPECT_TRUE(Result::Failed(level.SetItemPrice(unknown, Money(1))));
    EXPECT_TRUE(Result::Failed(level.SetItemPrice(CItem(unknown, featurePlain), Money(1))));
}

// A form that is already open must follow changes made to the item list elsewhere.
TEST_F(LevelFormTest, TheTableFollowsTheItems) {
    FormWinTag* form = EdListDoEdit(GetPriceLevelListPtr(), perItemView, 0);
    TeskTableTag& table = *form->Find(PriceLevelForm::itemTable)->rows;
    // An open row is enough for an adjustment when no row is marked, so the button becomes
    // available.
    ASSERT_TRUE(table.Open(0));
    EXPECT_TRUE(form->Find(PriceLevelForm::adjustButton)->enabled);
    ASSERT_TRUE(CItem(cleaning, featurePlain).DeleteElement());
    // Removing the item closes its row, and with no row open or marked there is nothing left to
    // adjust. Design moves up to row 0.
    EXPECT_EQ(table.GetRowCount(), 2);
    EXPECT_EQ(table.GetCell(0, LevelEditState::itemColumn), "Design");
    EXPECT_FALSE(form->Find(PriceLevelForm::adjustButton)->enabled);
}

// Changing an item's type can take away its right to a price while a price for it is already typed
// in an open form.
TEST_F(LevelFormTest, AnItemThatCanHaveNoPriceAnyMoreLeavesTheTable) {
    using namespace PriceLevelForm;
    FormWinTag* form = EdListDoEdit(GetPriceLevelListPtr(), perItemView, 0);
    TeskTableTag& table = *form->Find(itemTable)->rows;
    Enter(form, nameField, "Club");
    EXPECT_EQ(table.Enter(2, custom, "3.50"), Result::ok);
    ASSERT_TRUE(table.Open(2));
    CItem item(paper, featurePlain);
    // The type is changed in the record itself, and the write below is what tells the open form
    // about it.
    static_cast<CItem::Record*>(item.WritableRecord())->type = ITEM_OTHER_CHARGE;
    item.SetName("Postage", {});
    ASSERT_TRUE(item.WriteToDisk());
    EXPECT_EQ(table.GetRowCount(), 2);
    EXPECT_FALSE(form->Find(adjustButton)->enabled);
    ASSERT_FALSE(form->Click(buttonOK));
    // The price typed before the change must be dropped with its row, not saved for an item that
    // can have none.
    EXPECT_EQ(Price(1, paper), "");
}

// Rounding with an offset must not push a price below zero, but a price that is already negative
// is a credit and stays one.
TEST_F(LevelFormTest, RoundingMakesNoCreditAndABlankPriceCountsAsZero) {
    const CPriceLevel level(0, featurePlain);
    // With 10 percent added, 0.40 becomes 0.44, goes down to 0.00, and the offset would give
    // -0.01, so it stays at zero. -10.00 becomes -11.00 and then -11.01, because it was negative
    // to begin with.
    const struct {
        BalType price;
        BalTypeRounder rounder;
        BalType expected;
    } cases[] = {{Money(0), {ROUND_UP, Money(100), Money(-1)}, Money(0)},
                 {Money(40), {ROUND_DOWN, Money(100), Money(-1)}, Money(0)},
                 {Money(-1000), {ROUND_UP, Money(100), Money(-1)}, Money(-1101)},
                 {BalType(), {}, Money(0)}};
    for (const auto& each : cases) {
        BalType price = each.price;
        level.MarkupPrice(price, Percentage(10), each.rounder);
        EXPECT_EQ(price, each.expected) << Money2Str(price);
        EXPECT_FALSE(price.IsBlank());
    }
}

// An item is priced per piece in its record but sold by the gross, and rounding has to work on the
// price of the sales unit.
TEST_F(LevelFormTest, RoundsThePriceThatPeopleSee) {
    EXPECT_OK(PrefsChange([](PrefsTag& preferences) { preferences.SetUoMFeature(2); }));
    CItem nails(AddItem("Nails", ITEM_SERVICE, tenAGross), featurePlain);
    const CUnit pieces(AddPiecesSoldByTheGross(), featurePlain);
    ASSERT_EQ(nails.SetUnitSet(pieces), Result::ok);
    CPriceLevel level(0, featurePlain);
    level.SetPLValue(Percentage(-5));
    level.SetRoundingMethod(ROUND_UP);
    BalType price = tenAGross;
    EXPECT_TRUE(level.CalcPriceLevel(nails, price));
    const ElementRef gross(EL_UNIT, pieces.GetAreaUnit(UOM_AREA_SALES));
    // 10.00 a gross less 5 percent is 9.50, which needs no rounding up. Rounded per piece, 0.066
    // would become 0.07, and a gross would cost 10.08.
    EXPECT_EQ(ConvertRateFromBaseUnitToRelatedUnit(price, gross), Money(9'50));
}

// Next saves the level and reuses the same form for another one, so nothing of the first may be
// left in the table.
TEST_F(LevelFormTest, NextStartsAfreshAndADeletedLevelComesBackWithItsPrices) {
    using namespace PriceLevelForm;
    FormWinTag* form = EdListDoEdit(GetPriceLevelListPtr(), perItemView, 0);
    TeskTableTag& table = *form->Find(itemTable)->rows;
    EXPECT_FALSE(form->Send(formIsDirty));
    Enter(form, nameField, "Club");
    EXPECT_EQ(table.Enter(0, custom, "20"), Result::ok);
    // True is the good result here: the form stays open for the next level.
    ASSERT_TRUE(form->Click(buttonNext));
    EXPECT_EQ(table.GetCell(0, custom), "");
    EXPECT_FALSE(form->Send(formIsDirty));
    Enter(form, nameField, "Trade");
    EXPECT_EQ(table.Enter(1, custom, "15"), Result::ok);
    ASSERT_FALSE(form->Click(buttonOK)) << LastMessage();
    // Level 2 has no price for cleaning, which shows that the 20.00 of level 1 was not carried
    // over.
    EXPECT_EQ(Price(1, cleaning) + "/" + Price(2, cleaning) + "/" + Price(2, design),
              "20.00//15.00");

    CPriceLevel club(1, featurePlain);
    ASSERT_TRUE(EdListDoDelete(club.GetList(), 0, &club, false, deleteNow));
    EXPECT_EQ(Price(1, cleaning), "");
    ASSERT_TRUE(EdListUndoLastEdit());
    // The level is looked up by name, so the check does not depend on the record number it comes
    // back with.
    EXPECT_EQ(Price(EdListStringToItem(club.GetList(), "Club", 0, searchExact), cleaning), "20.00");
}

// The inactive box stands higher when an existing level is edited than when a new one is entered.
// Next turns the first kind of form into the second and has to move the box back.
TEST_F(LevelFormTest, NextPutsTheInactiveBoxBack) {
    const struct {
        EdListTag* list;
        short nameField, inactiveBox;
    } levels[] = {
        {GetPriceLevelListPtr(), PriceLevelForm::nameField, PriceLevelForm::inactiveBox},
        {GetBillingRateLevelListPtr(), BillingRateLevelForm::nameField,
         BillingRateLevelForm::inactiveBox},
    };
    AddPerItem<CPriceLevel>("Club"), AddPerItem<CBillingRateLevel>("Senior");
    for (const auto& [list, nameField, inactiveBox] : levels) {
        const int place = EdListDoEdit(list, 0, 0)->Find(inactiveBox)->place.top;
        FormWinTag* form = EdListDoEdit(list, 0, 1);
        EXPECT_LT(form->Find(inactiveBox)->place.top, place);
        // Next is clicked twice because a form that moved the box by a distance each time would be
        // right once and wrong the second time. The name is needed for the second Next to save.
        for (const char* next : {"Second", "Third"}) {
            ASSERT_TRUE(form->Click(buttonNext)) << LastMessage();
            EXPECT_EQ(form->Find(inactiveBox)->place.top, place);
            Enter(form, nameField, next);
        }
    }
}

// The rate belongs to the fixed type, so Tab must visit it before going on to the per item button.
TEST_F(LevelFormTest, TheRateOfANewLevelIsEnteredBetweenTheTwoKinds) {
    using namespace BillingRateLevelForm;
    FormWinTag* form = EdListDoEdit(GetBillingRateLevelListPtr(), 0, 0);
    FormWinSelectObj(form, fixedButton, 0);
    for (const short next : std::initializer_list<short>{rateField, perItemButton, buttonOK}) {
        form->Press(KeyEvenInfoTag::tab);
        EXPECT_EQ(form->focus, next);
    }
}

// Adjusting prices needs the file for one user alone.
TEST_F(LevelFormTest, PricesAreNotAdjustedBesideAnotherUser) {
    using namespace PriceLevelForm;
    FormWinTag* form = EdListDoEdit(GetPriceLevelListPtr(), perItemView, 0);
    TeskTableTag& table = *form->Find(itemTable)->rows;
    Util::Status status;
    // Ben joins after the form was opened, so the check has to be made when the button is clicked.
    const auto other = DBMgr::JoinUsers(path, "Ben", status);
    ASSERT_TRUE(other) << status.GetMessage();
    form->Click(markAllBox);
    form->Click(adjustButton);
    EXPECT_NE(LastMessage().find("nobody else"), std::string::npos);
    EXPECT_EQ(table.GetCell(0, custom), "");
}

// The reverse of the test before: while one user holds the lock, a second cannot join.
TEST_F(LevelFormTest, NobodyOpensTheFileWhilePricesAreAdjusted) {
    Util::Status status;
    {
        // The lock lasts as long as this object. The end of the block releases it, and only then
        // does the same join succeed.
        ASingleUserOnlyFeature alone;
        ASSERT_TRUE(alone.AcquireLock(LevelEditState::adjustingFeature));
        EXPECT_FALSE(DBMgr::JoinUsers(path, "Ben", status));
        EXPECT_NE(status.GetMessage().find("needs it alone"), std::string::npos);
        // A refused join must not leave the file in multi-user mode.
        EXPECT_FALSE(MultiUserMode());
    }
    EXPECT_TRUE(DBMgr::JoinUsers(path, "Ben", status)) << status.GetMessage();
}

// A fixed level applies to an item without a price of its own, while a per item level applies only
// if it has a price for that item.
TEST_F(LevelFormTest, OnlyActiveLevelsWithAPriceApplyToAnItem) {
    Add<CPriceLevel>("Fixed");
    AddPerItem<CPriceLevel>("Club").SetItemPrice(design, Money(1500));
    AddPerItem<CPriceLevel>("Other").SetItemPrice(paper, Money(300));
    CPriceLevel old = AddPerItem<CPriceLevel>("Old");
    old.SetItemPrice(design, Money(900));
    // Old has a price for design, so being inactive is the one thing that keeps it out. Other is
    // left out because its price is for paper.
    old.SetIsHidden(true);
    ASSERT_EQ(old.Save(), Result::ok);
    const auto active = [&](int currency) {
        std::vector<std::unique_ptr<CPriceLevel>> levels;
        CPriceLevel::GetActivePriceLevels(CItem(design, featurePlain), levels,
                                          CCurrency(currency, featurePlain));
        std::string names;
        for (const auto& level : levels) names += std::string(level->GetName()) + " ";
        return names;
    };
    EXPECT_EQ(active(0), "Club Fixed ");
    EXPECT_OK(PrefsChange([](PrefsTag& preferences) { preferences.SetUseMultiCurrency(true); }));
    // With several currencies in use, asking with currency 0 no longer finds the per item level,
    // but the fixed one still applies.
    EXPECT_EQ(active(0), "Fixed ");
}

// Ticking the box asks for confirmation, and Cancel must leave it unticked.
TEST_F(LevelFormTest, MakingABillingRateLevelInactiveCanBeTakenBack) {
    using namespace BillingRateLevelForm;
    CBillingRateLevel level = AddPerItem<CBillingRateLevel>("Senior");
    FormWinTag* form = EdListDoEdit(level);
    // The first click uses up Cancel and the second the confirmation.
    person.clicks = {"Cancel", "&Make Inactive"};
    form->Click(inactiveBox);
    EXPECT_EQ(form->Find(inactiveBox)->value, FormValue(0));
    form->Click(inactiveBox);
    ASSERT_FALSE(form->Click(buttonOK));
    EXPECT_TRUE(CBillingRateLevel(1, featurePlain).GetIsHidden());
}

// Sends the list the same commands its menu would, with the level as the chosen record.
TEST_F(LevelFormTest, TheWindowDuplicatesALevelThatIsNotBeingEditedAndOrdersItsReport) {
    CPriceLevel level = AddPerItem<CPriceLevel>("Club");
    level.SetItemPrice(paper, Money(300));
    const auto choose = [&](int id) {
        const EdListCommand command{id, EdListCommand::chosen};
        return level.GetList()->Send(ELMSG_LIST_COMMAND, 0, &command, &level, nullptr);
    };
    FormWinTag* form = EdListDoEdit(level);
    // While the level's own form is open the duplicate is refused with a message. Once the form is
    // cancelled, the same command opens the copy.
    choose(5085);
    EXPECT_EQ(LastMessage(), OVMessage(1403).GetText());
    form->Click(buttonCancel);
    choose(5085);
    ASSERT_EQ(FormWinGetOpen().size(), 1u);
    form = FormWinGetOpen().back();
    // The copy must keep the type, since the prices that come with it belong to that type.
    EXPECT_FALSE(form->Find(PriceLevelForm::typeField)->enabled);
    Enter(form, PriceLevelForm::nameField, "Second");
    ASSERT_FALSE(form->Click(buttonOK));
    EXPECT_EQ(Price(1, paper) + " " + Price(2, paper), "3.00 3.00");

    // Stands in for the application that shows reports. It marks the order as taken and keeps the
    // subject, which must be the chosen level.
    struct : CNotify<CNotifyReportOrder> {
        void OnNotify(const CNotifyReportOrder* order) override {
            subject = order->m_reports[0]->subject;
            order->m_isTaken = true;
        }
        int subject = 0;
    } application;
    choose(5083);
    EXPECT_EQ(application.subject, level.GetRecNum());
}

// Each cell is followed by a bar, so the bar at the start of the expected text is an empty first
// column.
TEST_F(LevelFormTest, TheWindowsShowEachLevelsTypeAndDetails) {
    AddPerItem<CPriceLevel>("Club");
    AddPerItem<CBillingRateLevel>("Senior");
    const auto shown = [](EdListTag* list) {
        const EdListWindow& window = *EdListPopup(list, 0).CreateEdListPopup(0, nullptr);
        std::string cells;
        for (const auto& column : window.m_columns) cells += window.GetCell(1, column) + "|";
        return cells;
    };
    EXPECT_EQ(shown(GetPriceLevelListPtr()), "|Club|Per Item|Varies per item|");
    EXPECT_EQ(shown(GetBillingRateLevelListPtr()), "|Senior|Per Item|Varies per item|");
}

// The second round runs after the file was reopened, so the column must also appear from the saved
// preference.
TEST_F(LevelFormTest, EveryWindowShowsTheCurrencyAmongSeveral) {
    EXPECT_OK(PrefsChange([](PrefsTag& preferences) { preferences.SetUseMultiCurrency(true); }));
    for (int opening = 0; opening < 2; ++opening) {
        for (EdListTag* list : {GetPriceLevelListPtr(), GetPriceRuleListPtr()}) {
            const EdListWindow* window = EdListPopup(list, 0).CreateEdListPopup(0, nullptr);
            EXPECT_EQ(window->m_columns.back().title, "Currency") << opening << list->m_type;
        }
        Reopen();
    }
}

// A new level holds its prices in memory until Save, which must store the level and its prices
// together or not at all.
TEST_F(LevelFormTest, ALevelIsNotSavedWithoutItsPrices) {
    CPriceLevel level(0, featurePlain);
    level.SetName("Club");
    level.SetType(PRICELEVEL_PER_ITEM);
    EXPECT_EQ(level.SetItemPrice(CItem(fee, featurePlain), Money(1)),
              PriceLevelResult::itemHasNoLevels);
    EXPECT_EQ(
        level.AdjustItemPrice(CItem(cleaning, featurePlain), MARKUP_STANDARD_PRICE, Percentage(10)),
        Result::ok);
    // Design has no cost, so there is nothing to mark up. The call succeeds but leaves no price,
    // as the last check shows.
    EXPECT_EQ(level.AdjustItemPrice(CItem(design, featurePlain), MARKUP_COST, Percentage(10)),
              Result::ok);
    // The trigger lets the level itself be written and makes the first of its prices fail.
    EXPECT_OK(
        Db().Execute("CREATE TRIGGER broken BEFORE INSERT ON price_level_items "
                     "BEGIN SELECT RAISE(ABORT, 'The disk is full.'); END"));
    EXPECT_TRUE(Result::Failed(level.Save()));
    // The level must be rolled back with the failed price, otherwise a per item level without its
    // prices would remain in the list.
    EXPECT_EQ(Names(level.GetList()), "");
    EXPECT_OK(Db().Execute("DROP TRIGGER broken"));
    // The same object can be saved again after the failure: it still has its pending price, 25.00
    // plus 10 percent, and becomes record 1.
    ASSERT_EQ(level.Save(), Result::ok);
    EXPECT_EQ(Price(1, cleaning) + "/" + Price(1, design), "27.5/");
}

// A blank standard price is not zero. Ten percent on it must give no price, rather than one of
// 0.00 that would make the item free.
TEST_F(LevelFormTest, AnItemWithoutAPriceGetsNoneFromItsAdjustment) {
    const CItem talk(AddItem("Talk", ITEM_SERVICE, BalType()), featurePlain);
    CPriceLevel club(0, featurePlain);
    club.SetName("Club");
    club.SetType(CPriceLevel::perItem);
    EXPECT_EQ(club.AdjustItemPrice(talk, MARKUP_STANDARD_PRICE, Percentage(10)), Result::ok);
    ASSERT_EQ(club.Save(), Result::ok);
    CBillingRateLevel senior(0, featurePlain);
    senior.SetName("Senior");
    senior.SetType(CBillingRateLevel::perItem);
    EXPECT_EQ(
        senior.AdjustItemBillingRate(talk, CBillingRateLevel::fromStandardRate, Percentage(10)),
        Result::ok);
    ASSERT_EQ(senior.Save(), Result::ok);
    // The amount passed in must come back unchanged when the level has no price for the item.
    BalType price = Money(3000);
    EXPECT_FALSE(club.CalcPriceLevel(talk, price));
    EXPECT_FALSE(senior.CalcBillingRate(talk, price));
    EXPECT_EQ(price, Money(3000));
}

// Standard prices are in the home currency and are divided by the rate, but a custom price is
// already in the level's currency and must not be divided again.
TEST_F(LevelFormTest, OnlyPricesInTheHomeCurrencyAreConverted) {
    EXPECT_OK(PrefsChange([](PrefsTag& preferences) { preferences.SetUseMultiCurrency(true); }));
    Add<CName>("Customer without a level");
    CCurrency currency(0, featurePlain);
    currency.SetName("Crown");
    currency.SetCode("QCR", {});
    ASSERT_EQ(currency.Save(), Result::ok);
    CExchangeRateHistory rate(0, featurePlain);
    rate.SetCurrencyId(currency.GetRecNum(), {});
    rate.SetAsOfDate({1, 3, 2020}, {});
    rate.SetExchangeRate(1.1f, {});
    ASSERT_EQ(rate.Save(), Result::ok);

    using namespace PriceLevelForm;
    FormWinTag* form = EdListDoEdit(GetPriceLevelListPtr(), perItemView, 0);
    TeskTableTag& table = *form->Find(itemTable)->rows;
    Enter(form, nameField, "Abroad");
    Enter(form, currencyField, "Crown");
    EXPECT_EQ(table.Find(custom)->caption, "Custom Price (QCR)");
    // No row is marked, so the open row is the one that gets adjusted.
    table.Open(0);
    Enter(form, adjustDirection, "higher");
    Enter(form, adjustPercent, "10");
    form->Click(adjustButton);
    // 25.00 plus 10 percent is 27.50, and divided by 1.1 that is 25.00.
    EXPECT_EQ(table.GetCell(0, custom), "25.00");
    Enter(form, roundChoiceField, ROUNDCHOICE_100_MINUS_1);
    Enter(form, adjustPercent, "20");
    form->Click(adjustButton);
    // Rounding comes before the conversion: 25.00 plus 20 percent is 30.00, rounded to 29.99,
    // which gives 27.26 in crowns. The other order would give 27.99.
    EXPECT_EQ(table.GetCell(0, custom), "27.26") << "29.99 / 1.1";
    Enter(form, roundChoiceField, ROUNDCHOICE_NONE);
    Enter(form, markupField, MARKUP_CUSTOM_PRICE);
    Enter(form, adjustPercent, "10");
    form->Click(adjustButton);
    ASSERT_FALSE(form->Click(buttonOK)) << LastMessage();
    // 27.26 plus 10 percent is 29.986. It is neither converted nor cut to whole cents.
    EXPECT_EQ(Price(1, cleaning), "29.986");
    EXPECT_EQ(CPriceLevel(1, featurePlain).GetCurrencyId(), currency.GetRecNum());
}

// Unlike a price level's form, a billing rate level keeps the fractions of a cent.
TEST_F(LevelFormTest, BillingRatesAreAdjustedWithoutRounding) {
    CBillingRateLevel level = AddPerItem<CBillingRateLevel>("Senior");
    // 19.99 plus 7 percent is 21.3893, written here as 21 and 38930 hundred-thousandths. A
    // decrease of 150 percent gives a negative rate, 20.00 to -10.00, and a missing rate stays
    // missing.
    const struct {
        BalType rate;
        int percent;
        BalType adjusted;
    } cases[] = {{Money(1000), 10, Money(1100)},
                 {Money(1999), 7, QntyCreate(BalType::positive, 21, 38930)},
                 {Money(2000), -150, Money(-1000)},
                 {noPrice, 10, noPrice}};
    for (const auto& each : cases) {
        PriceLevelTableRow row;
        row.ItemRecNum = design;
        row.CustomPrice = each.rate;
        EXPECT_EQ(level.AdjustBillingRate(&row, level.fromCustomRate, Percentage(each.percent)),
                  Result::ok);
        EXPECT_EQ(BalPickyCompare(row.CustomPrice, each.adjusted), 0) << Money2Str(row.CustomPrice);
    }
    level.SetItemBillingRate(design, Money(5000));
    // Starts from the level's own rate of 50.00, so 10 percent less is 45.00.
    EXPECT_EQ(level.AdjustItemBillingRate(CItem(design, featurePlain), level.fromCustomRate,
                                          Percentage(-10)),
              Result::ok);
    ASSERT_EQ(level.Save(), Result::ok);
    EXPECT_EQ(Rate(1, design), "45.00");
}

// Follows one level from a fixed rate to a rate for each service, with the form's checks on the
// way.
TEST_F(LevelFormTest, ABillingRateLevelNeedsARateOrHasOneForEachService) {
    using namespace BillingRateLevelForm;
    FormWinTag* form = EdListDoEdit(GetBillingRateLevelListPtr(), 0, 0);
    ASSERT_TRUE(form);
    Enter(form, nameField, "Senior");
    ASSERT_TRUE(form->Click(buttonOK));
    EXPECT_EQ(LastMessage(), "Enter an hourly rate.");
    Enter(form, rateField, "80");
    ASSERT_FALSE(form->Click(buttonOK));
    EXPECT_STREQ(CBillingRateLevel(1, featurePlain).GetDetailsStr().c_str(), "80.00 an hour");

    form = EdListDoEdit(GetBillingRateLevelListPtr(), 0, 1);
    form->Click(perItemButton);
    // Billing rates are for services, so paper has no row here, although it has one in a price
    // level's table.
    EXPECT_EQ(form->Find(itemTable)->rows->GetRowCount(), 2);
    form->Click(selectAllBox);
    // The adjust button opens a dialog of its own. This handler fills it in, so it has to be set
    // before the click.
    person.use = [](FormWinTag& dialog) {
        Enter(&dialog, percentField, "10");
        dialog.Click(buttonOK);
    };
    form->Click(adjustButton);
    ASSERT_FALSE(form->Click(buttonOK));
    EXPECT_EQ(Rate(1, cleaning) + " " + Rate(1, design), "22.50 17.991");
    // Changing to the per item type must clear the old 80.00, otherwise the level would carry both
    // kinds of rate.
    EXPECT_EQ(CBillingRateLevel(1, featurePlain).GetFixedRate().flags, noPrice.flags);

    form = EdListDoEdit(GetBillingRateLevelListPtr(), 0, 1);
    EXPECT_EQ(form->Find(typeLabel)->caption, "Billing Rate Type");
    ASSERT_TRUE(form->Click(buttonNext)) << LastMessage();
    // Next leaves an existing level for a new one, whose type can still be chosen, and the caption
    // has to say so.
    EXPECT_EQ(form->Find(typeLabel)->caption, "Choose Billing Rate Type");
}

// A level counts as in use once a saved customer refers to it, and the message then gives that
// reason.
TEST_F(LevelFormTest, ALevelThatACustomerHasIsOfferedToBeMadeInactive) {
    CPriceLevel level = AddPerItem<CPriceLevel>("Club");
    EXPECT_FALSE(level.InUse(true));
    CName customer(0, featurePlain);
    customer.SetName("Ann", {});
    customer.SetPriceLevel(level, {});
    ASSERT_EQ(customer.Save(), Result::ok);
    EXPECT_TRUE(level.InUse(true));
    EXPECT_NE(LastMessage().find("because customers have it"), std::string::npos);
}

// Marks the file with an older version and stores a record in the old layout, so that opening it
// runs the conversion.
TEST_F(LevelFormTest, RatesOfOlderFilesAreReadInTheirOldForm) {
    SetVersion(699);
    BillingRateLevelInternalDataType record;
    std::strcpy(record.name, "Senior");
    record.value = Money(8050);
    StoreOld(EL_BILLING_RATE_LEVEL, 1, CBillingRateLevel::oldLayout, record);
    Reopen();
    EXPECT_EQ(CBillingRateLevel(1, featurePlain).GetFixedRate(), Money(8050));

    SetVersion(699);
    // One byte is too short for the old layout. The file must be refused as a whole instead of
    // opening with a damaged level.
    EXPECT_OK(Db().Execute("INSERT INTO old_records (list, recnum, bytes) VALUES (28, 2, x'41')"));
    EXPECT_TRUE(OpenCompany(path, "Ann").Failed());
}

// Older files kept the prices of an item in one record under the item's number. Opening such a
// file moves them into the tables.
TEST_F(LevelFormTest, PricesOfOlderFilesMoveIntoTheTablesOrTheFileIsRefused) {
    using namespace std::string_literals;
    const BalType price = Money(1234);
    std::string shortAmount(6, 0);
    ASSERT_TRUE(price.GetLegacy6Bytes(reinterpret_cast<unsigned char*>(shortAmount.data())));
    const std::string longAmount(reinterpret_cast<const char*>(&price), sizeof price);
    // The layouts differ by version: 549 has two-byte numbers and a six-byte amount, 550 has
    // four-byte numbers, and 700 has the full amount. The 7 is the level that the check below
    // reads. The strings need the s suffix because they contain zero bytes.
    const std::pair<int, std::string> records[] = {{549, "\1\0\7\0"s + shortAmount},
                                                   {550, "\1\0\0\0\7\0\0\0"s + shortAmount},
                                                   {700, "\1\0\0\0\7\0\0\0"s + longAmount}};
    for (const auto& [version, bytes] : records) {
        // Empties both tables, so that a price converted in an earlier round cannot pass for this
        // one's.
        EXPECT_OK(Db().Execute("DELETE FROM price_level_items; DELETE FROM billing_rate_items"));
        SetVersion(version);
        EXPECT_OK(DBRecord(51, design).Write(bytes));
        EXPECT_OK(DBRecord(345, cleaning).Write(bytes));
        Reopen();
        EXPECT_EQ(Price(7, design) + " " + Rate(7, cleaning), "12.34 12.34") << version;
    }
    SetVersion(699);
    // This record stops after its first number, with no level or amount behind it, so the file has
    // to be refused.
    EXPECT_OK(DBRecord(51, design).Write("\2\0\0\0"s));
    EXPECT_TRUE(OpenCompany(path, "Ann").Failed());
}

// Renaming a column makes reading an item's prices fail. Each change must then fail too, since
// writing without knowing what is there could lose the prices of other levels.
TEST_F(LevelFormTest, NothingIsWrittenOverPricesThatCannotBeRead) {
    CPriceLevel club = AddPerItem<CPriceLevel>("Club"), trade = AddPerItem<CPriceLevel>("Trade");
    club.SetItemPrice(design, Money(1500));
    EXPECT_OK(Db().Execute("ALTER TABLE price_level_items RENAME COLUMN price_form TO lost"));
    EXPECT_EQ(trade.SetItemPrice(design, Money(1000)), Result::fail);
    const CItem item(design, featurePlain);
    EXPECT_EQ(club.AdjustItemPrice(item, MARKUP_CUSTOM_PRICE, Percentage(10)), Result::fail);
    EXPECT_EQ(club.SetItemPrice(item, noPrice), Result::fail);
    EXPECT_OK(Db().Execute("ALTER TABLE price_level_items RENAME COLUMN lost TO price_form"));
    // With the column back, the 15.00 is untouched and Trade has gained nothing.
    EXPECT_EQ(Price(1, design) + "/" + Price(2, design), "15.00/");
}

// Having no price in a level and failing to read it are different: the first falls back to the
// standard price, the second must not, or a customer would be charged the wrong amount unnoticed.
TEST_F(LevelFormTest, APriceThatCannotBeReadIsNotTheStandardPrice) {
    EXPECT_OK(PrefsChange([](PrefsTag& preferences) { preferences.SetPriceLevelActive(true); }));
    CPriceLevel club = AddPerItem<CPriceLevel>("Club");
    CBillingRateLevel senior = AddPerItem<CBillingRateLevel>("Senior");
    const CItem item(design, featurePlain);
    EXPECT_EQ(item.GetSalesPriceUsingPriceLevel(&club), item.GetSalesPrice());
    EXPECT_EQ(item.GetSalesPriceUsingBillingRateLevel(&senior), item.GetSalesPrice());

    EXPECT_OK(
        Db().Execute("ALTER TABLE price_level_items RENAME COLUMN price_form TO lost;"
                     "ALTER TABLE billing_rate_items RENAME COLUMN price_form TO lost"));
    // A failed read gives an amount that does not pass ValidateAmount, so a caller can tell it
    // from a real price.
    EXPECT_FALSE(ValidateAmount(item.GetSalesPriceUsingPriceLevel(&club)));
    BalType rate = item.GetSalesPriceUsingBillingRateLevel(&senior);
    EXPECT_FALSE(ValidateAmount(rate));
    // Marking up and rounding must keep the amount invalid and not turn it into a number that
    // looks like a price.
    club.MarkupPrice(rate, Percentage(10), {ROUND_UP, Money(100), Money(-1)});
    EXPECT_FALSE(ValidateAmount(rate));
    // The level still counts as active for the item, although its price cannot be read.
    EXPECT_EQ(item.GetTotalActivePriceLevels(CCurrency(featurePlain)), 1);
}

// Queries are found by name and answer in text, so their names, parameters and column order are
// what callers depend on.
TEST_F(LevelFormTest, OtherLibrariesAskForPricesByName) {
    CPriceLevel club = AddPerItem<CPriceLevel>("Club");
    club.SetItemPrice(design, Money(123450));
    // A level can hold a percentage for an item in place of an amount. The rows below have a
    // column for each, and the one not used is empty.
    club.SetItemPrice(paper, Percentage(12));
    using Rows = DQE::CannedQuery::Rows;
    const auto ask = [](const char* name, const char* parameter, int recNum) {
        const auto query = DQE::DQEFactory::GetDQECannedObject(nullptr, name);
        query->SetParameter(parameter, std::to_string(recNum));
        EXPECT_OK(query->ExecuteQuery());
        return query->GetResultSet();
    };
    EXPECT_EQ(ask("GetPriceLevelItemByItem", "paramItemId", paper), (Rows{{"1", "", "12"}}));
    // Rows start with the other side of the pair: the item when asked by level, and the level when
    // asked by item. 2 and 3 are design and paper.
    EXPECT_EQ(ask("GetPriceLevelItemByLevel", "paramLevelId", 1),
              (Rows{{"2", "1234.50", ""}, {"3", "", "12"}}));
    // An item without level prices gives one row with a zero, not an empty result.
    EXPECT_EQ(ask("GetPriceLevelItemCountByItem", "paramItemId", cleaning), Rows{{"0"}});
}
