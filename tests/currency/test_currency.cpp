// Currencies: their rules, the home currency and the rates.
#include "lists/currency/el_cexchange_rate_history.h"
#include "platform/choicebook/prefs.h"
#include "tests/lists/lists.h"

class CurrencyTest : public ListTest {
  protected:
    CurrencyTest() {
        PrefGetPrefHandleRef()->SetUseMultiCurrency(true);
        home = AddCurrency("US Dollar", "USD");
        PrefGetPrefHandleRef()->SetHomeCurrency(CCurrency(home, featurePlain));
    }
    static int AddCurrency(const char* name, const char* code, bool isUserDefined = true) {
        CCurrency currency(0, featurePlain);
        EXPECT_EQ(currency.SetName(name, CBFunctor0()), Result::ok);
        EXPECT_EQ(currency.SetCode(code, CBFunctor0()), Result::ok);
        currency.SetIsUserDefinedCurrency(isUserDefined, CBFunctor0());
        EXPECT_EQ(currency.Save(), Result::ok);
        return currency.GetRecNum();
    }
    static int AddRate(int currency, DateType32 date, float rate) {
        CExchangeRateHistory history(0, featurePlain);
        history.SetCurrencyId(currency, CBFunctor0());
        EXPECT_EQ(history.SetAsOfDate(date, CBFunctor0()), Result::ok);
        EXPECT_EQ(history.SetExchangeRate(rate, CBFunctor0()), Result::ok);
        EXPECT_EQ(history.Save(), Result::ok);
        return history.GetRecNum();
    }

    int home = 0;
};

TEST_F(CurrencyTest, FindsTheRateOfADate) {
    const int euro = AddCurrency("Euro", "EUR");
    const int march = AddRate(euro, {1, 3, 2024}, 1.08f);
    const int may = AddRate(euro, {1, 5, 2024}, 1.1f);
    EXPECT_EQ(Names(GetExchangeRateHistoryListPtr()), "EUR-03/01/2024 EUR-05/01/2024");
    const struct {
        DateType32 date;
        bool exact;
        int found;
    } cases[] = {
        {{15, 4, 2024}, false, march}, {{15, 4, 2024}, true, 0},  {{1, 5, 2024}, true, may},
        {{1, 5, 2024}, false, may},    {{15, 2, 2024}, false, 0},
    };
    for (auto [date, exact, found] : cases) {
        EXPECT_EQ(SearchForLatestExchangeRate(euro, date, exact, true), found);
        if (exact) continue;
        EXPECT_EQ(GetLatestExchangeRateForCurrency(euro, date, true), found);
    }
    DateType32 none;
    EXPECT_EQ(GetLatestNumericExchangeRateForCurrency(euro, none), 1.1f);
    EXPECT_TRUE(none.IsSet());
    EXPECT_EQ(CCurrency(euro, featurePlain).GetCurrentRate(), 1.1f);
}
