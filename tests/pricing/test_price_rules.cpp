// Price rules with their conditions and their prices for single items.
#include "lists/pricing/el_cpricerule.h"
#include "lists/small/el_cproj.h"
#include "platform/confirmkit/confirm.h"
#include "platform/hostframe/modes.h"
#include "platform/rollbook/actions.h"
#include "tests/pricing/pricing.h"

using namespace PriceRuleResult;

class PriceRuleTest : public ListTest {
  protected:
    PriceRuleTest() { TurnOn(true); }
    ~PriceRuleTest() override { SetServerMode(false); }
    static void TurnOn(bool on) {
        EXPECT_OK(PrefsChange([&](PrefsTag& preferences) { preferences.SetEnhancedPricing(on); }));
    }
};

TEST_F(PriceRuleTest, ANewOneStartsTodayAndNeedsTheFeature) {
    const int older = Add<CPriceRule>("Older");
    CPriceRule rule(0, featurePlain);
    EXPECT_EQ(rule.GetType(), PRICERULE_GENERAL);
    EXPECT_STREQ(rule.GetCalcMethodStr().c_str(), "base price");
    EXPECT_EQ(rule.GetPRValue().flags, BalType::blank | BalType::percentage);
    EXPECT_EQ(rule.GetRoundToAmount(), Money(1));
    EXPECT_EQ(rule.GetFromDate(), GetSystemDate());

    TurnOn(false);
    rule.SetName("Sale");
    EXPECT_EQ(rule.Save(), featureIsOff);
    EXPECT_EQ(CPriceRule(older, featurePlain).Save(), Result::ok);
}

TEST_F(PriceRuleTest, RefusesWhatMakesNoSense) {
    CPriceRule rule(0, featurePlain);
    const DateType32 first{1, 3, 2024}, second{2, 3, 2024};
    EXPECT_EQ(rule.SetFromDate(NullDate), startMissing);
    ASSERT_EQ(rule.SetFromDate(second), Result::ok);
    EXPECT_EQ(rule.SetToDate(first), endsBeforeStart);
    ASSERT_EQ(rule.SetFromDate(first), Result::ok);
    EXPECT_EQ(rule.SetToDate(first), Result::ok);
    EXPECT_EQ(rule.SetFromDate(second), startsAfterEnd);
    EXPECT_EQ(rule.SetToDate(NullDate), Result::ok);

    for (const int method : {0, 4}) {
        EXPECT_EQ(rule.SetCalcMethod(CalcMethodType{method}), unknownMethod);
    }
    EXPECT_EQ(rule.SetPRValue(Percentage(-101)), lowersTooMuch);
    EXPECT_EQ(rule.SetPRValue(Percentage(-100)), Result::ok);
    EXPECT_EQ(rule.SetRoundToAmount(Money(0)), roundToMissing);
    EXPECT_EQ(rule.ValidateRoundingOffset(Percentage(1)), offsetIsPercentage);
    const std::string tooLong(65, 'x');
    EXPECT_EQ(rule.ValidateDesc(tooLong.c_str()), descriptionTooLong);
    EXPECT_EQ(rule.SetDesc(tooLong.c_str()), Result::ok);
    EXPECT_EQ(rule.GetDesc(), tooLong.substr(1));
    EXPECT_EQ(rule.SetName(tooLong.c_str()), Result::ok);
    EXPECT_EQ(rule.GetName(), tooLong.substr(2));

    rule.SetRoundingMethod(ROUND_UP);
    rule.SetRoundingOffset(Money(-2));
    EXPECT_EQ(rule.Save(), offsetTooLarge);
    rule.SetRoundingOffset(Money(-1));
    EXPECT_EQ(rule.Save(), Result::ok);
}

TEST_F(PriceRuleTest, OneWithoutAnEndIsStoredWithTheLastDayAndShowsNone) {
    const int recNum = Add<CPriceRule>("Sale");
    {
        DBMgr::Statement stored = Db().Prepare("SELECT to_date FROM price_rules");
        ASSERT_TRUE(stored.Next());
        EXPECT_EQ(stored.GetText(0), "9999-12-31");
    }
    Reopen();
    for (const FeatureType feature : {featurePlain, featureFreshCopy}) {
        EXPECT_STREQ(CPriceRule(recNum, feature).GetToDateStr().c_str(), "");
    }
}

TEST_F(PriceRuleTest, ConditionsAndCustomPricesComeBack) {
    const int item = AddItem("Work"), recNum = Add<CPriceRule>("Sale");
    const int second = AddItem("Travel"), last = AddItem("Advice");
    const std::string text(4100, 'x');
    {
        CPriceRule rule(recNum, featurePlain);
        rule.SetEntityTypeId(0, PriceCondition::items);
        rule.SetEntityColumnId(0, PriceCondition::chosen);
        int value = 0;
        for (const int id : {second, last, item}) rule.SetEntityId(0, value++, id);
        rule.SetEntityTypeId(1, PriceCondition::customerCustomField);
        rule.SetEntityValue(1, 0, text.c_str());
        rule.SetPerItemRecNum(0, item);
        rule.SetPerItemCustomPrice(0, Money(999));
        ASSERT_EQ(rule.Save(), Result::ok);

        // A copy shares the record until it changes it.
        CPriceRule copy = rule;
        copy.SetHasSubItems(0, true);
        EXPECT_FALSE(rule.GetHasSubItems(0));
        EXPECT_TRUE(*copy.GetRefDataPtr() == *rule.GetRefDataPtr());
        ASSERT_EQ(copy.Save(), Result::ok);
    }
    Reopen();
    const CPriceRule rule(recNum, featurePlain);
    EXPECT_EQ(rule.GetEntityOperator(5), PriceCondition::isEqual);
    EXPECT_EQ(rule.GetConditionCount(), 2);
    EXPECT_EQ(rule.GetEntityColumnId(0), PriceCondition::chosen);
    EXPECT_TRUE(rule.GetHasSubItems(0));
    EXPECT_EQ(rule.GetEntityId(0, 2), item);
    EXPECT_EQ(rule.GetEntityHighestRecNum(0), last);
    EXPECT_EQ(rule.GetEntityValue(1, 0), text.substr(0, 3999));
    EXPECT_EQ(rule.GetPerItemRecNum(0), item);
    EXPECT_EQ(rule.GetPerItemCustomPrice(0), Money(999));
}

TEST_F(PriceRuleTest, NamesTheSurvivorOfAMergeOnce) {
    const int first = Add<CClass>("Aaa"), second = Add<CClass>("Bbb"), third = Add<CClass>("Ccc");
    const int recNum = AddRule("Sale", Percentage(-5), [&](CPriceRule& rule) {
        rule.SetEntityTypeId(0, PriceCondition::classOfLine);
        rule.SetEntityColumnId(0, PriceCondition::chosen);
        int place = 0;
        for (const int each : {first, second, third}) rule.SetEntityId(0, place++, each);
    });
    CClass merged(first, featurePlain), survivor(second, featurePlain);
    merged.GetEdListConfirm()->SetDefaultMerge(confirmYes);
    ASSERT_EQ(EdListDoMerge(merged.GetList(), 0, &merged, &survivor, mergeSameName), Result::ok);
    const CPriceRule rule(recNum, featurePlain);
    EXPECT_EQ(rule.GetEntityCount(0), 2);
    EXPECT_EQ(rule.GetEntityId(0, 0), second);
    EXPECT_EQ(rule.GetEntityId(0, 1), third);
}

TEST_F(PriceRuleTest, OneFromBeforeSeveralCurrenciesGetsTheHomeCurrency) {
    const int recNum = Add<CPriceRule>("Sale");
    EXPECT_EQ(CPriceRule(recNum, featurePlain).GetCurrencyId(), 0);
    Prefer([](PrefsTag& preferences) { preferences.SetUseMultiCurrency(true); });
    Prefer([](PrefsTag& preferences) { preferences.SetHomeCurrency(ElementRef(EL_CURRENCY, 1)); });
    EXPECT_EQ(CPriceRule(recNum, featurePlain).GetCurrencyId(), 1);
}

TEST_F(PriceRuleTest, AServedProgramNeedsTheLockForSomeFieldsOnly) {
    CPriceRule rule(Add<CPriceRule>("Sale"), featurePlain);
    SetServerMode(true);
    EXPECT_EQ(rule.SetName("Spring"), Result::ok);
    EXPECT_EQ(rule.SetPRValue(Percentage(-5)), Result::ok);
    EXPECT_EQ(rule.SetExclusive(true), ListResult::noWriteLock);
    EXPECT_EQ(rule.SetEntityId(0, 0, 1), ListResult::noWriteLock);
}

TEST(PriceConditions, AreCopiedWithoutGapsAndComparedWithoutFlags) {
    CEntityMgrCollection few, many;
    few.SetEntityId(2, 5, 40);
    EXPECT_EQ(few.GetOperator(4), PriceCondition::isEqual);
    for (int at = 0; at < 5; ++at) many.SetEntityTypeId(at, PriceCondition::site);
    many = few;
    EXPECT_EQ(many.GetEntityId(0, 0), 40);
    EXPECT_EQ(many.GetMgrCount(), 2);

    many.SetIncludeInactive(0, true);
    many.GetEntityId(0, 1);
    EXPECT_TRUE(many == few);
    many.SetEntityValue(0, 1, "red");
    EXPECT_FALSE(many == few);

    CPerItemManager prices;
    prices.SetCustomPrice(0, Money(5));
    CPerItemManager more = prices;
    EXPECT_TRUE(more == prices);
    more.SetRecNum(1, 3);
    EXPECT_FALSE(more == prices);
}
