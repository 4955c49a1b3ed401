// A company that works with several currencies; the US dollar is its home currency.
#pragma once

#include "lists/currency/el_cexchange_rate_history.h"
#include "platform/choicebook/prefs.h"
#include "tests/lists/lists.h"

// Sets up a company for currency tests, with the US dollar as a predefined currency and the euro
// as one that people added. The members home and euro are initialized before the constructor's
// body runs, so both records exist when it turns several currencies on and makes the dollar the
// home currency. AddCurrency and AddRate save records and return their numbers; Rates reads all
// rates back as one text to compare.
class CurrenciesTest : public ListTest {
  protected:
    CurrenciesTest() {
        // Unannounced, so that the list stays short: the predefined currencies have their own test.
        PrefGetPrefHandleRef()->SetUseMultiCurrency(true);
        EXPECT_OK(PrefsWriteAll());
        EXPECT_OK(PrefsChange([&](PrefsTag& preferences) {
            preferences.SetHomeCurrency(CCurrency(home, featurePlain));
        }));
    }

    // Checks with EXPECT, because ASSERT can't be used in a function that returns a value. A
    // refused setter is reported and the rest still runs.
    static int AddCurrency(const char* name, const char* code, bool isUserDefined = true) {
        CCurrency currency(0, featurePlain);
        EXPECT_EQ(currency.SetName(name, CBFunctor0()), Result::ok);
        EXPECT_EQ(currency.SetCode(code, CBFunctor0()), Result::ok);
        currency.SetIsUserDefinedCurrency(isUserDefined, CBFunctor0());
        currency.SetSeparator(OvEnumerations::separatorComma, CBFunctor0());
        currency.SetDecimalSeparator(OvEnumerations::decimalPeriod, CBFunctor0());
        currency.SetSeparatorGrouping(OvEnumerations::groupsOfThree, CBFunctor0());
        currency.SetDecimalPlaces(OvEnumerations::CurrencyDecimalPlacesType{2}, CBFunctor0());
        EXPECT_EQ(currency.Save(), Result::ok);
        return currency.GetRecNum();
    }
    // Dates are given as day, month, year, so {1, 3, 2024} appears as 03/01/2024 in the name of
    // the rate.
    static int AddRate(int currency, DateType32 date, float rate, bool hidden = false) {
        CExchangeRateHistory history(0, featurePlain);
        history.SetCurrencyId(currency, CBFunctor0());
        EXPECT_EQ(history.SetAsOfDate(date, CBFunctor0()), Result::ok);
        EXPECT_EQ(history.SetExchangeRate(rate, CBFunctor0()), Result::ok);
        history.SetIsHidden(hidden, CBFunctor0());
        EXPECT_EQ(history.Save(), Result::ok);
        return history.GetRecNum();
    }
    // The rates in the file, by name: "EUR-03/01/2024=1.08 ...", inactive ones in parentheses.
    static std::string Rates() {
        std::string text;
        CExchangeRateHistory rate;
        EdListViewIter rates(rate.GetList(), 0, withHidden, &rate);
        for (bool more = rates.First(); more; more = rates.Next()) {
            char written[80];
            std::snprintf(written, sizeof written, rate.GetIsHidden() ? "(%s=%g) " : "%s=%g ",
                          rate.GetName(), static_cast<double>(rate.GetExchangeRate()));
            text += written;
        }
        return text;
    }

    // Must stand before euro: members are initialized in the order of their declaration.
    const int home = AddCurrency("US Dollar", "USD", false);
    const int euro = AddCurrency("Euro", "EUR");
};
