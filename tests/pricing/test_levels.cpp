// Price levels and billing rate levels, and the prices that items have under them.
#include "lists/names/el_cname.h"
#include "lists/pricing/el_cbillingratelevel.h"
#include "lists/pricing/el_cpricelevel.h"
#include "platform/rollbook/undo.h"
#include "tests/pricing/pricing.h"

class LevelTest : public ListTest {
  protected:
};

TEST_F(LevelTest, RefusesRoundingsThatMakeNoSense) {
    CPriceLevel level(0, featurePlain);
    using namespace PriceLevelResult;
    EXPECT_EQ(level.SetRoundingMethod(RoundingMethodType{4}), unknownRoundingMethod);
    EXPECT_EQ(level.SetRoundingOffset(Percentage(5)), offsetIsPercentage);
    EXPECT_EQ(level.SetPLValue(Percentage(-120)), lowersTooMuch);
    for (const auto& [amount, code] : {std::pair{Money(0), roundToMissing},
                                       {noPrice, roundToMissing},
                                       {Money(-100), roundToNegative},
                                       {Percentage(5), roundToIsPercentage}}) {
        EXPECT_EQ(level.SetRoundToAmount(amount), code);
    }
    EXPECT_EQ(level.GetRoundToAmount(), Money(1));
    EXPECT_EQ(level.SetRoundingOffset(Money(-1)), Result::ok);

    level.SetName("Trade");
    level.SetRoundingMethod(ROUND_UP);
    level.SetRoundingOffset(Money(-2));
    EXPECT_EQ(level.Save(), offsetTooLarge);
    ASSERT_TRUE(level.WriteToDisk());
    CPriceLevel stored(level.GetRecNum(), featureSeparateEdit);
    stored.SetName("Retail");
    EXPECT_EQ(stored.Save(), Result::ok);
    stored.SetRoundingOffset(Money(-3));
    EXPECT_EQ(stored.Save(), offsetTooLarge);
    stored.SetRoundingOffset(Money(0));
    const CPriceLevel kept(level.GetRecNum(), featureFreshCopy);
    ASSERT_TRUE(kept.ReadFromDisk());
    ASSERT_EQ(stored.Save(), Result::ok);
    EXPECT_NE(EdListWriteBack(kept), 0) << "undo brings back what was there";
    ASSERT_TRUE(CPriceLevel(level.GetRecNum(), featurePlain).DeleteElement());
    EXPECT_NE(EdListWriteBack(kept), 0);
}

TEST_F(LevelTest, APriceLevelKeepsItsTypeAndOnlyAFixedOneHasAValue) {
    CPriceLevel level(0, featurePlain);
    char typed[] = "  Trade  ";
    ASSERT_TRUE(level.SetupOrvaAdd(typed, 2, 0, nullptr));
    level.SetPLValue(Percentage(-10));
    ASSERT_EQ(level.Save(), Result::ok);
    EXPECT_STREQ(level.GetName(), "Trade");
    EXPECT_STREQ(level.GetTypeStr().c_str(), "Per Item");
    EXPECT_EQ(level.GetPLValue().flags, noPrice.flags);
    EXPECT_TRUE(level.CompareView(2) && !level.CompareView(1));

    level.SetType(PRICELEVEL_FIXED);
    EXPECT_EQ(level.Save(), PriceLevelResult::typeChanged);
    EdListHandleReturn(PriceLevelResult::typeChanged, &level, nullptr);
    EXPECT_NE(LastMessage().find("Add a new level"), std::string::npos) << LastMessage();
}

TEST_F(LevelTest, PricesKeepTheirCurrencyWhileACustomerHasThem) {
    auto perItem = AddPerItem<CPriceLevel>("Trade"), unused = AddPerItem<CPriceLevel>("Club");
    CPriceLevel fixed(Add<CPriceLevel>("Sale"), featurePlain);
    for (const CPriceLevel* level : {&perItem, &fixed}) {
        CName customer(0, featurePlain);
        customer.SetType(NAME_CUSTOMER);
        customer.SetName(level->GetName());
        ASSERT_EQ(customer.SetPriceLevel(*level), Result::ok);
        ASSERT_EQ(customer.Save(), Result::ok);
    }
    constexpr int other = 7;
    EXPECT_EQ(perItem.ValidateCurrencyId(other), Result::ok);
    EXPECT_OK(PrefsChange([](PrefsTag& preferences) { preferences.SetUseMultiCurrency(true); }));
    EXPECT_EQ(perItem.SetCurrencyId(other), PriceLevelResult::currencyInUse);
    EXPECT_EQ(perItem.SetCurrencyId(perItem.GetCurrencyId()), Result::ok);
    EXPECT_EQ(fixed.SetCurrencyId(other), Result::ok);
    EXPECT_EQ(unused.SetCurrencyId(other), Result::ok);
}

TEST_F(LevelTest, OpensAFileWhoseLevelsHadOnlyATypeAndACurrency) {
    const int recNum = AddPerItem<CPriceLevel>("Trade").GetRecNum();
    for (const std::string column :
         {"percentage", "percentage_form", "round_to", "round_to_form", "rounding_offset",
          "rounding_offset_form", "rounding_method", "migrated_to_rules"}) {
        EXPECT_OK(Db().Execute("ALTER TABLE price_levels DROP COLUMN " + column));
    }
    EXPECT_OK(Db().Execute("DROP TABLE price_level_items; DROP TABLE billing_rate_levels"));
    Reopen();
    CPriceLevel level(recNum, featurePlain);
    EXPECT_STREQ(level.GetName(), "Trade");
    EXPECT_EQ(level.GetType(), PRICELEVEL_PER_ITEM);
    EXPECT_EQ(level.GetRoundToAmount(), Money(1));
    EXPECT_EQ(level.SetItemPrice(AddItem("Work"), Money(5)), ItemPriceResult::written);
}

TEST_F(LevelTest, PricesAndRatesStayApartAndGoWithTheirLevel) {
    const int work = AddItem("Work"), other = AddItem("Other");
    const int trade = AddPerItem<CPriceLevel>("Trade").GetRecNum();
    const int club = AddPerItem<CPriceLevel>("Club").GetRecNum();
    const int senior = AddPerItem<CBillingRateLevel>("Senior").GetRecNum();
    CPriceLevel(trade, featurePlain).SetItemPrice(work, Money(950));
    CPriceLevel(club, featurePlain).SetItemPrice(work, Percentage(12));
    CBillingRateLevel(senior, featurePlain).SetItemBillingRate(work, Money(8000));
    Reopen();

    BalType price;
    EXPECT_EQ(CPriceLevel(club, featurePlain).GetItemPrice(work, price), Result::ok);
    EXPECT_EQ(BalPickyCompare(price, Percentage(12)), 0);
    EXPECT_EQ(CPriceLevel(club, featurePlain).GetItemPrice(other, price), Result::fail);
    std::vector<long> levels;
    CPriceLevel::GetPriceLevelsListForGivenItem(CItem(work, featurePlain), levels);
    EXPECT_EQ(levels, (std::vector<long>{club, trade}));

    ASSERT_TRUE(CPriceLevel(club, featurePlain).DeleteElement());
    EXPECT_EQ(ItemPriceMgr::GetPriceLevelItemCountByItem(work), 1);
    EXPECT_EQ(CPriceLevel(trade, featurePlain).RemoveItemPrice(other), Result::fail);
    EXPECT_EQ(CPriceLevel(trade, featurePlain).RemoveItemPrice(work), ItemPriceResult::written);
    EXPECT_FALSE(ItemPriceMgr::ItemHasPriceLevelData(work));
    EXPECT_TRUE(ItemPriceMgr::ItemHasBillingRateData(work));
    EXPECT_EQ(CPriceLevel(0, featurePlain).SetItemPrice(work, Money(1)), Result::fail);
}

TEST_F(LevelTest, ABillingRateLevelGivesTheRatesOfItsType) {
    const CItem work(AddItem("Work"), featurePlain), other(AddItem("Other"), featurePlain);
    auto level = AddPerItem<CBillingRateLevel>("Senior");
    level.SetItemBillingRate(work.GetRecNum(), Money(8000));
    BalType rate = Money(1);
    EXPECT_FALSE(level.CalcBillingRate(other, rate));
    EXPECT_EQ(rate, Money(1));
    EXPECT_TRUE(level.CalcBillingRate(work, rate));
    EXPECT_EQ(rate, Money(8000));

    level.SetType(BILLINGRATELEVEL_TYPE_FIXED);
    level.SetFixedRate(Money(4550));
    ASSERT_EQ(level.Save(), Result::ok);
    EXPECT_TRUE(level.CalcBillingRate(work, rate));
    EXPECT_EQ(rate, Money(4550));
    EXPECT_STREQ(level.GetDetailsStr().c_str(), "45.50 an hour");
    failedChecks.Expect("GetType() == BILLINGRATELEVEL_TYPE_PERITEM");
    EXPECT_EQ(level.SetItemBillingRate(other.GetRecNum(), rate), Result::fail);

    EXPECT_TRUE(level.HasItemBillingRate(work.GetRecNum()));
    ASSERT_TRUE(level.DeleteElement());
    EXPECT_FALSE(ItemPriceMgr::ItemHasBillingRateData(work.GetRecNum()));
}

TEST_F(LevelTest, AFailureLosesNoPrices) {
    const int work = AddItem("Work");
    auto trade = AddPerItem<CPriceLevel>("Trade"), club = AddPerItem<CPriceLevel>("Club");
    trade.SetItemPrice(work, Money(950));
    club.SetItemPrice(work, Money(900));

    Break("INSERT ON price_level_items");
    EXPECT_EQ(trade.SetItemPrice(work, Money(1)), Result::fail);
    EXPECT_OK(Db().Execute("DROP TRIGGER broken"));
    for (const char* event : {"UPDATE ON price_levels", "DELETE ON price_level_items"}) {
        Break(event);
        EXPECT_FALSE(club.DeleteElement()) << event;
        EXPECT_OK(Db().Execute("DROP TRIGGER broken"));
    }

    BalType price;
    EXPECT_EQ(trade.GetItemPrice(work, price), Result::ok);
    EXPECT_EQ(price, Money(950));
    EXPECT_TRUE(club.HasItemPrice(work) && !club.IsGone());
}

TEST_F(LevelTest, DroppedPricesAreNotSavedLater) {
    const CItem work(AddItem("Work"), featurePlain);
    auto trade = AddPerItem<CPriceLevel>("Trade");
    EXPECT_EQ(trade.SetItemPrice(work, Money(950)), Result::ok);
    trade.DropChanges();
    trade.SetName("Retail");
    ASSERT_EQ(trade.Save(), Result::ok);
    EXPECT_FALSE(trade.HasItemPrice(work.GetRecNum()));
}

TEST_F(LevelTest, AManagerKeepsItsOrderAndATableChangesOneLevelOnly) {
    for (const EdListTypeType levels : {EL_PRICE_LEVEL, EL_BILLING_RATE_LEVEL}) {
        SCOPED_TRACE(levels);
        ItemPriceMgr written(levels), read(levels), reversed(levels);
        EXPECT_EQ(read.ReadFromDisk(1), levels == EL_PRICE_LEVEL);
        for (const int level : {7, 3, 7}) written.Set(level, Money(level));
        for (const int level : {3, 7}) reversed.Set(level, Money(level));
        ASSERT_TRUE(written.WriteToDisk(1) && read.ReadFromDisk(1));
        EXPECT_TRUE(read == written && read != reversed);

        PriceLevelTable edited, stored;
        for (const int item : {1, 2}) edited.FindOrAddRow(item)->CustomPrice = Money(50);
        ASSERT_TRUE(ItemPriceMgr(levels).WritePriceLevelTable(3, &edited));
        written.Set(3, Money(50));
        EXPECT_TRUE(read.ReadFromDisk(1) && read == written);
        ASSERT_TRUE(read.RemoveFromDisk(1) && read.ReadPriceLevelTable(3, &stored));
        EXPECT_EQ(stored.FindRow(1), nullptr);
        EXPECT_EQ(stored.FindOrAddRow(2)->CustomPrice, Money(50));
    }
}

TEST_F(LevelTest, ACustomPriceHasToFitItsItem) {
    const int service = AddItem("Work"), fee = AddItem("Fee", ITEM_SERVICE, Percentage(5));
    const int part = AddItem("Part", ITEM_INVENTORY, Percentage(5));
    const struct {
        int item;
        BalType price;
        ResultCode code;
    } cases[] = {
        {service, Money(-100), Result::ok},
        {service, Percentage(5), ItemPriceResult::percentageNotAllowed},
        {fee, Percentage(4), Result::ok},
        {fee, Money(100), ItemPriceResult::amountForPercentageItem},
        {fee, noPrice, Result::ok},
        {part, Percentage(4), ItemPriceResult::percentageNotAllowed},
        {part, Money(-100), ItemPriceResult::negativeForInventory},
    };
    for (const auto& c : cases) {
        PriceLevelTableRow row;
        row.ItemRecNum = c.item;
        row.CustomPrice = Money(7);
        EXPECT_EQ(row.SetCustomPrice(c.price), c.code) << &c - cases;
        EXPECT_EQ(row.CustomPrice, c.code == Result::ok ? c.price : Money(7)) << &c - cases;
    }
}

TEST(PriceLevelTable, ACopyHasTheMarksButHasNotAcceptedThem) {
    PriceLevelTable table;
    table.FindOrAddRow(4)->Marked = true;
    table.AcceptMarks();
    EXPECT_TRUE(table.AnyRowMarked() && !table.AnyNewlyMarked() && !table.AnyPriceChanged());
    PriceLevelTable copy = table;
    copy.FindRow(4)->CustomPrice = Money(0);
    EXPECT_TRUE(copy.AnyNewlyMarked() && copy.AnyPriceChanged());
    EXPECT_FALSE(table.AnyPriceChanged());
}
