// Prices with and without tax, what follows a tax rate, levels and quantity discounts.
#include "lists/currency/el_ccurrency.h"
#include "lists/names/el_cname.h"
#include "lists/pricing/el_cbillingratelevel.h"
#include "lists/pricing/el_cpricelevel.h"
#include "lists/pricing/el_cpricerule.h"
#include "lists/pricing/item_qty_discount.h"
#include "lists/small/el_csalestaxcode.h"
#include "lists/units/el_cunit.h"
#include "platform/basekit/resources.h"
#include "platform/entryline/sales_tax_returns.h"
#include "platform/formsmith/dialog.h"
#include "platform/rollbook/undo.h"
#include "platform/voucherforms/landed_cost_info.h"
#include "tests/items/figures.h"
#include "tests/items/item_books.h"

namespace {

using namespace ItemFigures;

// The tests save items, taxes, codes and price levels and read back the amounts that follow from
// them. A tax item keeps its rate as its sales price; a group adds up its taxes, a code points to
// a tax or group, and an item to a code, so a changed rate runs down that chain to the net or
// gross price. The static helpers build these links from the agency upwards. Quantity discounts go
// another way: they are edited as a list in the item and become price rules when it is saved.
// Several tests make a save fail halfway, by a broken statement, a lock or a failed commit, and
// check that everything is as before.
class PriceTest : public Fixture {
  protected:
    // The filler runs after type and name are set and before the write, so it may rely on both.
    // The name returned is opened anew by its record number.
    static CName AddName(const char* text, NameTypeType type,
                         const std::function<void(CName&)>& fill = {}) {
        CName name(0, featurePlain);
        name.SetType(type);
        name.SetName(text);
        if (fill) fill(name);
        EXPECT_TRUE(name.WriteToDisk());
        return CName(name.GetRecNum(), featurePlain);
    }
    // Makes a vendor of the same name as the tax's agency. Whether the tax is reckoned on top of
    // other taxes is a property of that agency, not of the tax item.
    static CItem AddTax(const char* name, double rate, bool isOnTop = false) {
        const CName agency = AddName(name, NAME_VENDOR, [&](CName& vendor) {
            vendor.SetIsTaxAgency(true);
            vendor.SetIsTaxOnTax(isOnTop);
        });
        return AddItem(name, ITEM_SALES_TAX, [&](CItem& item) {
            item.SetSalesPrice(Rate(rate));
            item.SetTaxAgency(agency);
        });
    }
    // The order of the two counts: a tax on tax is reckoned on the taxes that stand before it in
    // the group. No rate is set here; the group works it out.
    static CItem AddTaxGroup(const char* name, const CItem& first, const CItem& second) {
        return AddItem(name, ITEM_SALES_TAX_GROUP, [&](CItem& item) {
            item.SetSubItem(0, first);
            item.SetSubItem(1, second);
            item.SetSubCount(2);
        });
    }
    // Also switches on the tax preferences, so a test that wants the extended model off has to
    // switch it off after this call. The code gets a tax on sales only, none on purchases.
    static CSalesTaxCode AddCode(const CItem& onSales) {
        Prefer([](PrefsTag& prefs) {
            prefs.SetSalesTaxEnabled(true);
            prefs.SetExtendedTaxModel(true);
            prefs.SetAmountsIncludeTaxEnabled(true);
        });
        CSalesTaxCode code(0, featurePlain);
        code.SetName("S");
        code.SetIsTaxable(true);
        EXPECT_EQ(code.SetSalesTaxItem(onSales), Result::ok);
        EXPECT_TRUE(code.WriteToDisk());
        return CSalesTaxCode(code.GetRecNum(), featurePlain);
    }
    // Takes the tax by value, because the tests hold their taxes as const.
    static bool SetRate(CItem tax, double rate) {
        tax.SetSalesPrice(Rate(rate));
        return Saved(tax);
    }

    // Each pair is the lowest quantity and the percentage taken off. The list is changed in place
    // through the reference.
    static void EnterDiscounts(CItem& item, std::initializer_list<std::pair<int, int>> discounts) {
        auto& entries = item.GetQtyDiscounts();
        entries.clear();
        for (const auto& [from, percent] : discounts) {
            entries.emplace_back().SetQtyLow(Quantity(from));
            entries.back().SetPRValue(Rate(percent));
        }
        // Sorting comes first, because the upper bound of an entry is the lower bound of the next:
        // {50, 10}, {10, 5} becomes 10 to 50 and 50 to the highest quantity.
        QtyDiscountDataConverter::SortItemQtyDiscountData(entries);
        QtyDiscountDataConverter::SetItemQtyHighValues(entries);
        item.SetAreQtyDiscountsEdited(true);
    }
    // Reads the rules that are stored, not the list in the item, so a save that failed shows up as
    // the old text. An empty text means no rules.
    static std::string Rules(const CItem& item) {
        std::vector<int> rules;
        QuantityDiscountRuleFetcher::GetQuantityDiscountRulesForItem(item.GetRecNum(), rules);
        std::string text;
        for (const int recNum : rules) {
            const CPriceRule rule(recNum, featurePlain);
            text += Money2Str(rule.GetQtyLow()) + " to " + Money2Str(rule.GetQtyHigh()) + ": " +
                    Money2Str(rule.GetPRValue()) + "; ";
        }
        return text;
    }
};

TEST_F(PriceTest, TheTwinFollowsTheAmountThatIsEntered) {
    const CSalesTaxCode code = AddCode(AddTax("State", 10));
    CItem item(newRecNum, featurePlain);
    Begin(item, "Bolt", ITEM_INVENTORY);
    const std::unique_ptr<BinderOf<BalType>> price(item.SalesPriceBinder());
    price->Set(Money(100), {});
    // The price was entered before there was a code, so setting the code has to work out the gross
    // amount: 100 plus 10%.
    item.SetSalesTaxCode(code);
    EXPECT_EQ(item.GetGrossSalesPrice(), Money(110));

    // From here on the binder reads and sets the gross price, while GetSalesPrice stays net.
    item.SetIsAmountInclTax(true);
    EXPECT_EQ(price->Get(), Money(110));
    // 10 / 1.1 is 9.090909..., kept to five decimals as 9.09091.
    price->Set(Money(10), {});
    EXPECT_EQ(item.GetSalesPrice(), Quantity(9.09091));
    EXPECT_EQ(price->Set(Money(-1), {}), ItemResult::wrongSign);
    // This one takes the net amount even while the binder deals in gross, hence 110 and not 100 on
    // the next line.
    item.SetNetAndGrossSalesPrice(Money(100));
    EXPECT_EQ(price->Get(), Money(110));

    // The code has no tax on purchases.
    item.SetPurchTaxCode(code);
    // Without a tax on purchases the cost is 80 net as well. Against the net price of 100 the
    // markup is 20 / 80 and the margin 20 / 100.
    item.SetProperUnitCost(Money(80));
    item.UpdateMarkup();
    EXPECT_EQ(item.GetMarkup(), Rate(25));
    EXPECT_EQ(item.GetMargin(), Rate(20));
    item.SetMarkupAction(442);
    // A margin of half the price on a cost of 80 means a price of 160. The markup comes out as the
    // amount 80, not as the rate of 100%.
    item.SetMargin(Rate(50));
    EXPECT_EQ(item.GetMarkup(), Money(80));
}

TEST_F(PriceTest, TheTwinFollowsARateAlsoWhileTheExtendedModelIsOff) {
    const CItem tax = AddTax("State", 10);
    const CSalesTaxCode code = AddCode(tax);
    const CItem bolt = AddItem("Bolt", ITEM_INVENTORY, [&](CItem& item) {
        item.SetSalesPrice(Money(100));
        item.SetSalesTaxCode(code);
    });
    Prefer([](PrefsTag& prefs) { prefs.SetExtendedTaxModel(false); });
    // The rate changes while the model is off. If the gross price were left alone then, the item
    // would come back with its old 110 instead of 120.
    ASSERT_TRUE(SetRate(tax, 20));
    Prefer([](PrefsTag& prefs) { prefs.SetExtendedTaxModel(true); });
    EXPECT_EQ(Stored(bolt).GetGrossSalesPrice(), Money(120));
}

TEST_F(PriceTest, TheTwinFollowsWhenCodeSetsOneOfThem) {
    const CSalesTaxCode code = AddCode(AddTax("State", 10));
    const CItem bolt = AddItem("Bolt", ITEM_INVENTORY, [&](CItem& item) {
        item.SetIsAmountInclTax(true);
        // Sets the net price although the item's amounts include tax; only the Proper setters go
        // by that flag.
        item.SetSalesPrice(Money(100));
        item.SetSalesTaxCode(code);
    });
    EXPECT_EQ(bolt.GetGrossSalesPrice(), Money(110));
    CItem edited(bolt.GetRecNum(), featurePlain);
    // The side that is set last leads: 220 gross gives 220 / 1.1 = 200 net, and 50 net further
    // down gives 55 gross.
    edited.SetGrossSalesPrice(Money(220));
    ASSERT_EQ(edited.Save(), Result::ok);
    EXPECT_EQ(Stored(bolt).GetSalesPrice(), Money(200));
    edited.SetSalesPrice(Money(50));
    ASSERT_EQ(edited.Save(), Result::ok);
    EXPECT_EQ(Stored(bolt).GetGrossSalesPrice(), Money(55));
    edited.SetSalesPrice(Money(200));
    // Goes by the flag, so 55 is a gross amount and replaces the net 200 set just before: 55 / 1.1
    // = 50, without a save in between.
    edited.SetProperSalesPrice(Money(55));
    EXPECT_EQ(edited.GetSalesPrice(), Money(50));
}

TEST_F(PriceTest, ADiscountIsTakenOffAlsoWhenItsRateWasThereFirst) {
    const CItem rebate = AddItem("Rebate", ITEM_SERVICE, [](CItem& item) {
        item.SetSalesPrice(Money(10));
        item.SetIsAmountInclTax(true);
        // The type comes after the price and the flag, so the change of type itself has to turn
        // the sign and drop the included tax.
        item.SetType(ITEM_DISCOUNT);
    });
    EXPECT_EQ(rebate.GetSalesPrice(), Money(-10));
    EXPECT_FALSE(rebate.GetIsAmountInclTax());
}

TEST_F(PriceTest, ARateRewritesItsGroupsAndTheItemsThatBearThem) {
    const CItem state = AddTax("State", 5), city = AddTax("City", 10, true);
    const CItem both = AddTaxGroup("Both", state, city);
    const CItem other = AddTaxGroup("Other", city, AddTax("County", 2));
    // City is reckoned on top of State: 5 + 10 * 1.05 = 15.5.
    EXPECT_EQ(both.GetSalesPrice(), Rate(15.5));
    ASSERT_TRUE(SetRate(state, 20));
    // 20 + 10 * 1.2 = 32. In the other group City stands first and has nothing beneath it, so that
    // one is simply 10 + 2.
    EXPECT_EQ(Stored(both).GetSalesPrice(), Rate(32));
    EXPECT_EQ(Stored(other).GetSalesPrice(), Rate(12));

    const CSalesTaxCode code = AddCode(both);
    const auto add = [&](const char* name, bool includesTax) {
        return AddItem(name, ITEM_INVENTORY, [&](CItem& item) {
            item.SetIsAmountInclTax(includesTax);
            item.SetSalesTaxCode(code);
            // Cost and price are entered after the code and the flag, since both decide how an
            // entered amount is read.
            item.SetProperUnitCost(Money(100));
            item.SetProperSalesPrice(Money(121));
        });
    };
    const CItem gross = add("Gross", true), net = add("Net", false);
    // One element may be saved several times, the first without a new rate.
    CItem edited(state);
    ASSERT_TRUE(Saved(edited));
    edited.SetSalesPrice(Rate(10));
    ASSERT_TRUE(Saved(edited));
    // The group is now at 10 + 10 * 1.1 = 21%. The entered side stays put and the other one moves:
    // 121 gross gives 121 / 1.21 = 100 net, which equals the cost, so the markup falls to 0. For
    // the net item 121 * 1.21 = 146.41.
    EXPECT_EQ(Stored(gross).GetSalesPrice(), Money(100));
    EXPECT_EQ(Stored(gross).GetGrossSalesPrice(), Money(121));
    EXPECT_EQ(Stored(gross).GetMarkup(), Rate(0));
    EXPECT_EQ(Stored(net).GetGrossSalesPrice(), Money(146.41));

    // The database refuses only the last link of the chain, so the tax and its group have to be
    // taken back along with the item.
    Break("UPDATE ON items", "NEW.name = 'Net'");
    EXPECT_FALSE(SetRate(state, 50));
    Mend();
    OtherUser ben(path);
    // The statement works again by now, so it is the other user's lock on one item that makes the
    // second attempt fail.
    ASSERT_TRUE(Lock(ben, EL_ITEM, gross.GetRecNum()));
    EXPECT_FALSE(SetRate(state, 50));
    // The failed save must have let go of the locks it took on the way, or the other user couldn't
    // lock the group.
    EXPECT_TRUE(Lock(ben, EL_ITEM, both.GetRecNum()));
    // The values from before both failures. A rate of 50 would have brought the group to 65%.
    EXPECT_EQ(state.GetSalesPrice(), Rate(10));
    EXPECT_EQ(both.GetSalesPrice(), Rate(21));
    EXPECT_EQ(gross.GetSalesPrice(), Money(100));
}

// A code gets another tax while an item is being typed, or is away.
TEST_F(PriceTest, AmountsAreSavedWithTheTaxesOfTheDay) {
    // The two rates differ, so an amount worked out with the wrong one can be told apart: 107.5
    // gross is 100 net at 7.5%, but about 101.42 at 6%.
    const CItem low = AddTax("Low", 6), high = AddTax("High", 7.5);
    CSalesTaxCode code = AddCode(low);
    const auto enter = [&](bool includesTax) {
        // The returned function is used after enter has ended, so includesTax is copied; code
        // lives in the test and can be held by reference.
        return [&code, includesTax](CItem& item) {
            item.SetIsAmountInclTax(includesTax);
            item.SetSalesTaxCode(code);
            item.SetProperSalesPrice(Money(includesTax ? 107.5 : 100));
        };
    };
    CItem visit(newRecNum, featurePlain), call(newRecNum, featurePlain);
    Begin(visit, "Visit", ITEM_SERVICE);
    Begin(call, "Call", ITEM_SERVICE);
    enter(true)(visit);
    enter(false)(call);
    CItem bolt = AddItem("Bolt", ITEM_INVENTORY, enter(true));
    // The undo is made while the item still exists, and remembered only after the deletion has
    // succeeded.
    auto undo = std::make_unique<ElementUndo>(GetItemListPtr(), 0, bolt.GetRecNum());
    ASSERT_TRUE(bolt.DeleteElement());
    ElementUndo::Remember(std::move(undo));

    // From here on the tax is another one than when the three amounts were entered: two are
    // unsaved, and the third belongs to a deleted item.
    EXPECT_EQ(code.SetSalesTaxItem(high), Result::ok);
    ASSERT_EQ(code.Save(), Result::ok) << CSalesTaxCode::LastFailure();
    ASSERT_TRUE(EdListUndoLastEdit()) << LastMessage();
    // The item is looked up by name once the undo has brought it back.
    ASSERT_TRUE(bolt.StringToItem("Bolt", searchExact, 0));
    ASSERT_TRUE(Saved(visit) && Saved(call)) << CItem::LastFailure();
    for (const CItem& item : {visit, call, bolt}) {
        EXPECT_EQ(Stored(item).GetSalesPrice(), Money(100)) << item.GetName();
        EXPECT_EQ(Stored(item).GetGrossSalesPrice(), Money(107.5)) << item.GetName();
    }

    CItem costlier(bolt.GetRecNum(), featureSeparateEdit);
    costlier.SetUnitCost(Money(50));
    // Cost 50 under a price of 100 would give a markup of 100%. A markup that is set explicitly
    // has to survive the save instead of being worked out again.
    costlier.SetMarkup(Rate(70));
    ASSERT_TRUE(Saved(costlier)) << CItem::LastFailure();
    EXPECT_EQ(Stored(bolt).GetMarkup(), Rate(70)) << "as code has given it beside the cost";
}

TEST_F(PriceTest, ATaxIsPostedAsTheTaxModelHasIt) {
    const CItem tax = AddTax("State", 5);
    // Kept as a number, because the tax itself gives another account as soon as the model changes.
    const int account = tax.GetPostAccnt().GetRecNum();
    EXPECT_TRUE(tax.GetPostAccnt().IsSpecial(SPECIAL_SALES_TAX));
    const auto setExtended = [](bool isExtended) {
        Prefer([=](PrefsTag& prefs) {
            prefs.SetSalesTaxEnabled(true);
            prefs.SetExtendedTaxModel(isExtended);
        });
    };
    setExtended(true);
    EXPECT_TRUE(Stored(tax).GetPostAccnt().IsNotValid()) << "its agency has no account yet";

    // Older programs left the account as it was. Where there is no other, nobody is asked.
    EXPECT_OK(Db().Execute("UPDATE items SET income_account_id = " + std::to_string(account)));
    // The statement went past the program's own objects, so the books are opened again to read
    // what it wrote.
    Reopen();
    {
        const OtherUser ben(path);
        CItem edited(tax.GetRecNum(), featureSeparateEdit);
        CItemEditStateType state;
        edited.SetSalesPrice(Rate(10));
        // Cleared so that the check after the save concerns this save alone, with another user in
        // the books and the account differing from what the model wants.
        person.messages.clear();
        EXPECT_TRUE(Saved(edited, &state)) << CItem::LastFailure();
        EXPECT_TRUE(person.messages.empty());
    }
    setExtended(false);
    // Switching the model off brings back the very account that the tax had at first.
    EXPECT_EQ(Stored(tax).GetPostAccnt().GetRecNum(), account);
}

TEST_F(PriceTest, AGroupThatLosesATaxInAMergeRewritesTheItemsThatBearIt) {
    const CItem state = AddTax("State", 5);
    const CItem twin = AddItem("Twin", ITEM_SALES_TAX, [&](CItem& item) {
        item.SetSalesPrice(Rate(5));
        // Same rate and same agency as the first tax, differing from it in name only.
        item.SetTaxAgency(state.GetTaxAgency());
    });
    const CSalesTaxCode code = AddCode(AddTaxGroup("Both", state, twin));
    const CItem bolt = AddItem("Bolt", ITEM_INVENTORY, [&](CItem& item) {
        item.SetSalesTaxCode(code);
        item.SetProperSalesPrice(Money(100));
    });
    // The group has both taxes, 5 + 5, so the price bears 10%.
    EXPECT_EQ(bolt.GetGrossSalesPrice(), Money(110));
    ASSERT_TRUE(Merged(twin, state)) << CItem::LastFailure();
    // After the merge the group would name one tax twice. It keeps it once, and the item follows
    // from 10% to 5%.
    EXPECT_EQ(Stored(bolt).GetGrossSalesPrice(), Money(105));
}

TEST_F(PriceTest, ATaxIsDeletedOnlyWhenItsCustomersHaveLetGoOfIt) {
    CItem tax = AddTax("State", 5);
    const auto hasIt = [&](CName& name) { name.SetTaxItem(tax); };
    const CName ann = AddName("Ann", NAME_CUSTOMER, hasIt),
                bo = AddName("Bo", NAME_CUSTOMER, hasIt);
    // As a caller does that has decided about its use.
    const auto remove = [&] {
        // The deletion counts only if the commit succeeds too; otherwise the transaction ends with
        // this block and its changes are taken back.
        DBMgr::DMTransactionHelper transaction;
        return tax.DeleteElement(true) && transaction.Commit().Succeeded();
    };
    // Only Bo's update is refused, so Ann must still have her tax afterwards even if hers was
    // cleared first.
    Break("UPDATE ON names", "NEW.name = 'Bo'");
    EXPECT_FALSE(remove());
    EXPECT_EQ(ann.GetTaxItem(), tax);
    Mend();
    EXPECT_TRUE(remove());
    EXPECT_TRUE(ann.GetTaxItem().IsNotValid() && bo.GetTaxItem().IsNotValid());
}

TEST_F(PriceTest, AnUnusuallyLowRateIsAskedAbout) {
    CItem tax = AddTax("State", .1);
    // No tax at all, the rate that is stored already and .25 pass without a question, though .1 is
    // itself a low rate.
    for (const double rate : {0., .1, .25}) EXPECT_EQ(tax.OnValidateSalesPrice(Rate(rate)), 0);
    EXPECT_EQ(LastMessage(), "");
    EXPECT_EQ(tax.OnValidateSalesPrice(Rate(.07)), Result::fail);
    // .07 means seven hundredths of a percent. The message names 7.00 beside it, which is what
    // someone who types a fraction has in mind.
    EXPECT_NE(LastMessage().find("7.00"), std::string::npos);
    // The same rate is refused without this answer and accepted with it.
    person.clicks = {"&Yes"};
    EXPECT_EQ(tax.OnValidateSalesPrice(Rate(.07)), Result::ok);
}

TEST_F(PriceTest, ATaxIsReportedOnALineOfItsAgencysReturn) {
    CItem tax = AddTax("State", 5);
    std::unique_ptr<PickListTag> lines;
    tax.BuildSalesTaxLinePickList(lines);
    EXPECT_TRUE(lines->entries.empty());
    EXPECT_EQ(tax.SetSalesTaxReturnLine(99), ItemResult::unknownReturnLine);
    EXPECT_EQ(tax.SetSalesTaxReturnLine(1), ItemResult::returnLineNotSelectable);

    CName agency(tax.GetTaxAgency());
    agency.SetTaxReturnForm(SalesTaxReturnCollection::generalForm);
    ASSERT_TRUE(agency.WriteToDisk());
    tax.BuildSalesTaxLinePickList(lines);
    // The agency has a return form now, so there are lines to offer; without one the list was
    // empty.
    EXPECT_TRUE(lines->Find(0) && lines->Find(2) && !lines->Find(1));
    agency.SetTrackTaxOnSales(true);
    agency.SetTaxOnSalesAccount(Special(SPECIAL_SALES_TAX));
    ASSERT_TRUE(agency.WriteToDisk());
    tax.BuildSalesTaxLinePickList(lines);
    EXPECT_FALSE(lines->Find(0));
    EXPECT_EQ(tax.GetSalesTaxReturnLine(), 2);

    const CName another = AddName("Another", NAME_VENDOR);
    const OtherUser ben(path);
    // Refused while another user is in the books. Setting the agency that it has already changes
    // nothing and passes.
    EXPECT_EQ(tax.SetTaxAgency(another), ItemResult::taxAgencyNeedsSingleUser);
    EXPECT_EQ(tax.SetTaxAgency(agency), Result::ok);
}

TEST_F(PriceTest, ARateIsTheWorkersUnderTheCustomersLevel) {
    Prefer([](PrefsTag& prefs) { prefs.SetPriceLevelActive(true); });
    CItem work = AddItem("Work", ITEM_SERVICE, [](CItem& item) { item.SetSalesPrice(Money(50)); });
    CBillingRateLevel senior(0, featurePlain);
    senior.SetName("Senior");
    senior.SetFixedRate(Money(80));
    CPriceLevel dearer(0, featurePlain), each(0, featurePlain);
    dearer.SetName("Dearer");
    dearer.SetPLValue(Rate(10));
    dearer.SetRoundingMethod(ROUND_UP);
    dearer.SetRoundToAmount(Money(5));
    dearer.SetRoundingOffset(Money(-.01));
    each.SetName("Each");
    each.SetType(PRICELEVEL_PER_ITEM);
    ASSERT_TRUE(senior.WriteToDisk() && dearer.WriteToDisk() && each.WriteToDisk());
    const CName worker =
        AddName("Vi", NAME_VENDOR, [&](CName& name) { name.SetBillingRateLevel(senior); });
    const CName ann =
        AddName("Ann", NAME_CUSTOMER, [&](CName& name) { name.SetPriceLevel(dearer); });
    const CName bo = AddName("Bo", NAME_CUSTOMER, [&](CName& name) { name.SetPriceLevel(each); });
    const CCurrency none(featurePlain);

    // 50 plus 10% is 55, already a multiple of 5 when rounded up, and the offset takes off a cent.
    EXPECT_EQ(work.GetSalesPriceUsingPriceLevel(&dearer), Money(54.99));
    // The worker's fixed 80 replaces the item's 50 before the level is applied: 88, rounded up to
    // 90, less a cent.
    EXPECT_EQ(work.CalculateServiceItemRate(ann, worker), Money(89.99));
    // Bo's level has no price for this item yet, so the worker's rate stands.
    EXPECT_EQ(work.CalculateServiceItemRate(bo, worker), Money(80));
    // Only the level with prices per item is counted, and even before it has a price for this
    // item; the percentage level is not.
    EXPECT_EQ(work.GetTotalActivePriceLevels(none), 1);
    // A price for the item itself takes the place of the worker's rate instead of being added to
    // it.
    each.SetItemPrice(work.GetRecNum(), Money(45));
    EXPECT_EQ(work.CalculateServiceItemRate(bo, worker), Money(45));
    CPriceLevel second(featurePlain);
    // The levels are counted from 1, so with one level the second request finds nothing.
    EXPECT_TRUE(work.GetNthActivePriceLevel(&second, 1, none) && second == each);
    EXPECT_FALSE(work.GetNthActivePriceLevel(&second, 2, none));
    work.ClearPriceLevelPrices();
    EXPECT_FALSE(work.HasPriceLevelPrices());
    dearer.SetPLValue(Rate(-5));
    dearer.SetRoundingMethod(ROUND_NONE);
    ASSERT_TRUE(dearer.WriteToDisk());
    work.SetSalesPrice(Quantity(.045));
    // Bo, passed as the worker, has no billing rate level, so the item's own price is the base:
    // .045 less 5%, with all five decimals kept.
    EXPECT_EQ(work.CalculateServiceItemRate(ann, bo), Quantity(.04275));
    Prefer([](PrefsTag& prefs) { prefs.SetPriceLevelActive(false); });
    // The worker's rate isn't a price level and stays in force when those are switched off.
    EXPECT_EQ(work.CalculateServiceItemRate(ann, worker), Money(80));
}

using ForeignPriceTest = ItemBooksTest;

TEST_F(ForeignPriceTest, ACustomerPaysInTheirOwnCurrencyAtTheRateOfTheDay) {
    const int euro = UseCurrencies();
    // 1.25 is the home amount for one euro, so home prices are divided by it.
    AddRate(euro, 2020, 1.25f);
    Prefer([](PrefsTag& prefs) { prefs.SetPriceLevelActive(true); });
    const auto isSold = [](CItem& item) { item.SetSalesPrice(Dollars(100)); };
    const CItem visit = AddItem("Visit", ITEM_SERVICE, isSold),
                other = AddItem("Other", ITEM_SERVICE, isSold);
    CPriceLevel each(0, featurePlain), dearer(0, featurePlain);
    each.SetName("Each");
    each.SetType(PRICELEVEL_PER_ITEM);
    each.SetCurrencyId(euro);
    dearer.SetName("Dearer");
    dearer.SetPLValue(Percent(10));
    ASSERT_TRUE(each.WriteToDisk() && dearer.WriteToDisk());
    each.SetItemPrice(visit.GetRecNum(), Dollars(77));
    // The level is kept in euros, so its price for the item is given as it is. The other item has
    // none there and is converted: 100 / 1.25 = 80.
    EXPECT_EQ(visit.GetSalesPriceUsingPriceLevel(&each), Dollars(77));
    EXPECT_EQ(other.GetSalesPriceUsingPriceLevel(&each), Dollars(80));
    EXPECT_EQ(other.GetSalesPriceUsingPriceLevel(&dearer), Dollars(110)) << "at home";

    CName eva = AddName(NAME_CUSTOMER, "Eva");
    const CName worker(0, featurePlain);
    ASSERT_EQ(eva.SetCurrency(CCurrency(euro, featurePlain)), Result::ok);
    EXPECT_EQ(other.CalculateServiceItemRate(eva, worker), Dollars(80));
    ASSERT_EQ(eva.SetPriceLevel(dearer), Result::ok);
    // The percentage comes on top of the home price and the sum is converted: 110 / 1.25 = 88.
    EXPECT_EQ(other.CalculateServiceItemRate(eva, worker), Dollars(88));
    ASSERT_EQ(eva.SetPriceLevel(each), Result::ok);
    // Already in the customer's currency, so this price must not be divided by the rate again.
    EXPECT_EQ(visit.CalculateServiceItemRate(eva, worker), Dollars(77));
    EXPECT_EQ(other.CalculateServiceItemRate(eva, worker), Dollars(80));
    EXPECT_EQ(eva.GetExchangeRate(), 1.25f);

    AddRate(euro, 2021, 2);
    // The later rate takes over without anything being saved on the customer: 100 / 2.
    EXPECT_EQ(other.CalculateServiceItemRate(eva, worker), Dollars(50));
    EXPECT_EQ(eva.GetExchangeRate(), 2);
}

TEST_F(PriceTest, AnotherTypeKeepsNothingThatItCantShow) {
    Prefer([](PrefsTag& prefs) { prefs.SetEnhancedPricing(true); });
    CItem glue(newRecNum, featurePlain);
    Begin(glue, "Glue", ITEM_NON_INVENTORY);
    // Three things that the next type has no place for: a part number, quantity discounts and,
    // further down, a price on a price level.
    glue.SetManPartNum("G-1");
    EnterDiscounts(glue, {{5, 20}});
    ASSERT_TRUE(Saved(glue));
    ASSERT_NE(Rules(glue), "");
    CPriceLevel level(newRecNum, featurePlain);
    level.SetName("Friends");
    level.SetType(PRICELEVEL_PER_ITEM);
    ASSERT_EQ(level.Save(), Result::ok);
    ItemPriceMgr prices(EL_PRICE_LEVEL);
    ASSERT_OK(prices.ChangeOnDisk(glue.GetRecNum(), level.GetRecNum(), Money(2)));
    // Taken before the type changes, while rules and prices are still on disk; remembered only
    // once the save has gone through.
    auto undo = std::make_unique<ElementUndo>(glue.GetList(), 0, glue.GetRecNum());
    glue.SetType(ITEM_OTHER_CHARGE);
    ASSERT_TRUE(Saved(glue)) << CItem::LastFailure();
    ElementUndo::Remember(std::move(undo));
    EXPECT_EQ(Rules(glue), "");
    EXPECT_STREQ(Stored(glue).GetManPartNum(), "");
    EXPECT_FALSE(ItemPriceMgr::ItemHasPriceLevelData(glue.GetRecNum()));
    ASSERT_TRUE(EdListUndoLastEdit()) << LastMessage();
    // The prices and the rules are separate records, so the undo has to bring them back along with
    // the item.
    EXPECT_TRUE(ItemPriceMgr::ItemHasPriceLevelData(glue.GetRecNum()));
    EXPECT_NE(Rules(glue), "");
}

TEST_F(PriceTest, QuantityDiscountsBecomeRulesAllOrNone) {
    Prefer([](PrefsTag& prefs) { prefs.SetEnhancedPricing(true); });
    CItem bolt(newRecNum, featurePlain);
    Begin(bolt, "Bolt", ITEM_INVENTORY);
    // Entered in the wrong order; the rules come out sorted by quantity.
    EnterDiscounts(bolt, {{50, 10}, {10, 5}});
    ASSERT_TRUE(Saved(bolt));
    // The last rule has no end of its own and runs up to the highest quantity. A discount is
    // stored as a negative rate, and CreateData turns it back into the positive 5 that was
    // entered.
    const std::string first = "10 to 50: -5%; 50 to 99,999,999,999.99999: -10%; ";
    EXPECT_EQ(Rules(bolt), first);
    EXPECT_EQ(bolt.ItemHasQtyDiscountRecords(), 2);
    EXPECT_EQ(QtyDiscountDataConverter::CreateData(CPriceRule(1, featurePlain)).GetPRValue(),
              Rate(5));

    EnterDiscounts(bolt, {{3, 1}});
    {
        OtherUser ben(path);
        // The save has to replace the old rules, so a lock on one of them is enough to refuse it.
        ASSERT_TRUE(Lock(ben, EL_PRICE_RULE, 1));
        EXPECT_FALSE(Saved(bolt));
        EXPECT_NE(CItem::LastFailure(), "");
    }
    // Here it is the new rules that can't be written, and the old ones must not be lost over it.
    Break("INSERT ON price_rules");
    EXPECT_FALSE(Saved(bolt));
    Mend();
    {
        const FailingCommits diskIsFull;
        EXPECT_FALSE(Saved(bolt));
    }
    // Three different failures later the first rules are still complete.
    EXPECT_EQ(Rules(bolt), first);
    // The edited list is still in the item after the failures, so the same object can be saved
    // without entering it again.
    ASSERT_TRUE(Saved(bolt));
    EXPECT_EQ(Rules(bolt), "3 to 99,999,999,999.99999: -1%; ");
    // Other users have to learn of it as of any edit.
    EXPECT_EQ(Count("items WHERE edited = change AND name = 'Bolt'"), 1);

    // A discount from quantity 0 makes no rule, and as it has replaced the earlier list, the item
    // ends up with none.
    EnterDiscounts(bolt, {{0, 1}});
    ASSERT_TRUE(Saved(bolt));
    EXPECT_EQ(Rules(bolt), "");
}

TEST_F(PriceTest, TheFormShowsWhatTheItemHas) {
    Prefer([](PrefsTag& prefs) {
        prefs.SetEnhancedPricing(true);
        prefs.SetLandedCostFeature(true);
        prefs.SetUoMFeature(2);
    });
    CUnit set(0, featurePlain), each(0, featurePlain);
    set.SetName("Count");
    ASSERT_TRUE(set.WriteToDisk());
    each.SetName("each");
    each.SetAbbv("ea");
    // The unit needs the record number of the set and the set that of its base unit, so the set is
    // written first and once more at the end.
    each.SetParent(set);
    ASSERT_TRUE(each.WriteToDisk());
    set.SetBaseRecNum(each.GetRecNum());
    ASSERT_TRUE(set.WriteToDisk());
    CItem bolt = AddPart("Bolt", 75);
    EnterDiscounts(bolt, {{10, 5}, {20, 6}});
    ASSERT_TRUE(Saved(bolt));
    // The unit set is given while the feature is off. The rules, saved before there was a unit,
    // still have to take over the base unit.
    Prefer([](PrefsTag& prefs) { prefs.SetUoMFeature(0); });
    bolt.SetUnitSet(set);
    ASSERT_TRUE(Saved(bolt));
    Prefer([](PrefsTag& prefs) { prefs.SetUoMFeature(2); });
    EXPECT_EQ(CPriceRule(2, featurePlain).GetUnitId(), each.GetRecNum());
    EXPECT_STREQ(bolt.GetUnitSetString().c_str(), "Count:ea");
    EXPECT_STREQ(bolt.GetCostUnitString().c_str(), "per ea");

    // Each object stands in the row of its number.
    std::string definition = "[form.1]\nobjects = [";
    for (const int id : {916, 970, 909, 910, 945, 1024, 1037, 1038, 1061, 1067, 5247}) {
        const std::string number = std::to_string(id);
        // The row equals the id, so in the text collected below the number in front tells which
        // object shows the caption.
        definition += "{id = " + number + ", kind = 'label', place = [0, " + number + ", 9, 9]},";
    }
    definition += "]";
    // The array points into the definition, so the string has to stay alive and unchanged while
    // the module is used.
    const EmbeddedFile files[] = {{"item.toml", definition.c_str()}, {nullptr, nullptr}};
    ResourceModule module(files);
    person.use = [&](FormWinTag& form) {
        // The cost is 75, so a price of 100 gives a markup of 25 / 75 and a margin of 25 / 100.
        bolt.SetSalesPrice(Money(100));
        bolt.SetMarkupLbl(&form);
        bolt.ShowItemQtyDiscount(&form);
        bolt.ShowLandedCost(&form);
        EXPECT_EQ(form.Find(970)->caption, "n/a");
        LandedCostInfoMgr::GetInstance().SetRecentLandedCostForItem(bolt.GetRecNum(), Money(77));
        // Shown again, because the landed cost was unknown the first time: 916 now has the amount,
        // and 970 loses its n/a.
        bolt.ShowLandedCost(&form);
        bool namesStockUnit = false;
        bolt.ShowUnitSet(&form, namesStockUnit);
        bolt.ShowHideTaxControls(&form);
        std::string shown;
        for (const auto& object : form.objects) {
            if (!object->shown || object->kind != FormObjTag::label) continue;
            shown += std::to_string(object->place.top) + object->caption + "|";
        }
        // Read as row and caption together: 916 shows 77.00, 1061 shows 33.33% and 1067 shows 25%.
        // The labels 910, 945 and 1038 are missing because they have been hidden.
        EXPECT_EQ(shown,
                  "91677.00|970|909|1024Quantities are in ea|1037|106133.33%|106725%|"
                  "5247Quantity Discount (2)|");
        // The item keeps five decimals, while the label shows two.
        EXPECT_EQ(bolt.GetMarkup(), Rate(33.33333));
    };
    Dialog().RunModal(&module, 1, nullptr);
    // The changes of the item leave it locked after the dialog has closed, so the locks are
    // released by hand.
    EXPECT_TRUE(bolt.IsWriteLocked());
    bolt.ReleaseAllLocks();
}

}  // namespace
