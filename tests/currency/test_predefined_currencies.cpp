// The currencies that come with a company file.
#include "lists/currency/el_ccurrency.h"
#include "lists/names/el_cname.h"
#include "lists/pricing/el_cpricelevel.h"
#include "platform/choicebook/prefs.h"
#include "platform/rollbook/actions.h"
#include "platform/rollbook/verify.h"
#include "platform/seedbank/starter_currencies.h"
#include "tests/lists/lists.h"

// The tests switch the preference and then look at the currency list itself. The expected number
// comes from the starter table, so it follows when currencies are added there.
class PredefinedCurrencyTest : public ListTest {
  protected:
    // Switching this on is what brings the predefined currencies in; the tests call nothing else
    // for it.
    static Util::Status UseSeveral(bool on) {
        return PrefsChange([=](PrefsTag& preferences) { preferences.SetUseMultiCurrency(on); });
    }
    static std::size_t Count() { return EdListGetTot(GetCurrencyListPtr(), 0); }
    // A name that isn't found fails the test but doesn't stop it, so the caller goes on with a
    // currency that was not loaded.
    static CCurrency Find(const char* name) {
        CCurrency currency(featurePlain);
        EXPECT_TRUE(currency.StringToItem(name, searchExact, 0)) << name;
        return currency;
    }
    const std::size_t all = Seedbank::GetStarterCurrencies().size();
};

TEST_F(PredefinedCurrencyTest, ComeOnceAndStay) {
    CCurrency own(0, featurePlain);
    own.SetName("Loonie");
    // Lower case on purpose: the code has to be recognized as CAD all the same, or the list would
    // end up with one currency more than expected.
    own.SetCode("cad");
    own.SetIsUserDefinedCurrency(true, CBFunctor0());
    ASSERT_EQ(own.Save(), Result::ok);

    // The second switching on finds the currencies already there and must not add them again.
    for (const bool on : {true, false, true}) EXPECT_OK(UseSeveral(on));
    Reopen();
    EXPECT_EQ(Count(), all) << "the company's own Canadian dollar stands for the predefined one";
    // The same 1234 with two, no and three decimals, as each currency has its own number of them.
    const std::pair<const char*, const char*> amounts[] = {
        {"Euro", "EUR 1,234.00"}, {"Yen", "JPY 1,234"}, {"Kuwaiti Dinar", "KWD 1,234.000"}};
    for (const auto& [name, text] : amounts) {
        EXPECT_EQ(
            Find(name).GetForeignCurrencyFormat().GetText(BalCreate(BalType::positive, 1234, 0)),
            text);
    }
    EXPECT_EQ(Find("Euro").SetCode("EUX"), CurrencyResult::codeIsPredefined);

    // The purge takes Loonie, which the company made itself, and leaves the unused predefined
    // ones. As Loonie stood in for one of those, the list is then one short.
    EXPECT_TRUE(EdListPurge({OvEnumerations::EL_CURRENCY}));
    EXPECT_EQ(Count(), all - 1) << "only the company's own one goes";
}

TEST_F(PredefinedCurrencyTest, ComeTogetherWithThePreferenceOrNotAtAll) {
    for (const char* where : {"currencies WHEN new.code = 'USD'", "preferences"}) {
        // The first round fails at one of the currencies, the second at the preferences. In both,
        // whatever was stored before the failure has to be gone again.
        Break(std::string("INSERT ON ") + where);
        EXPECT_TRUE(UseSeveral(true).Failed());
        EXPECT_FALSE(PrefGetPrefHandleRef()->GetUseMultiCurrency());
        EXPECT_EQ(Count(), 0u) << where;
        // Without this the first break would still be in force in the second round and hide
        // whether the other one works.
        Mend();
    }
}

TEST_F(PredefinedCurrencyTest, ARepairKnowsTheHomeCurrencyByWhatIsMissing) {
    EXPECT_OK(UseSeveral(true));
    const CCurrency dollar = Find("US Dollar");
    EXPECT_OK(PrefsChange([&](PrefsTag& preferences) { preferences.SetHomeCurrency(dollar); }));
    // Nobody misses one that was deleted.
    ASSERT_TRUE(Find("Yen").DeleteElement());
    // Deletes the row behind the program's back, while the preferences still refer to it as the
    // home currency. Yen went by DeleteElement instead, so the repair has two absent currencies to
    // tell apart.
    EXPECT_OK(Db().Execute("DELETE FROM currencies WHERE code = 'USD'"));
    Reopen();
    EXPECT_EQ(EdListVerify(GetCurrencyListPtr(), true), 0);
    // The repaired currency must be the same element as before, or the home currency in the
    // preferences would point to nothing.
    EXPECT_EQ(Find("US Dollar"), dollar);
    EXPECT_STREQ(dollar.GetCode(), "USD");
    EXPECT_FALSE(dollar.GetIsHidden());
    EXPECT_EQ(LastMessage(), "");
}

TEST_F(PredefinedCurrencyTest, PricesFromBeforeAreInTheHomeCurrency) {
    CPriceLevel level(0, featurePlain);
    level.SetName("Friends");
    level.SetType(CPriceLevel::perItem);
    ASSERT_EQ(level.Save(), Result::ok);
    CName customer(0, featurePlain);
    customer.SetType(OvEnumerations::NAME_CUSTOMER);
    customer.SetName("Ann");
    customer.SetPriceLevel(level);
    ASSERT_EQ(customer.Save(), Result::ok);

    EXPECT_OK(UseSeveral(true));
    const CCurrency dollar = Find("US Dollar");
    EXPECT_OK(PrefsChange([&](PrefsTag& preferences) { preferences.SetHomeCurrency(dollar); }));
    // The level was saved before there were currencies and is not loaded again here, so the object
    // already in hand has to answer with the new home currency.
    EXPECT_EQ(level.GetCurrencyId(), dollar.GetRecNum());
    // An unrelated change makes the customer be saved again along with the older price level,
    // which must not be refused.
    EXPECT_EQ(customer.SetCompanyName("Ann & Co."), Result::ok);
    EXPECT_EQ(customer.Save(), Result::ok);
}
