// What people type where they live, what company files keep of it, and what people then see.
#include <gtest/gtest.h>

#include "platform/toolbench/currency_format.h"
#include "platform/toolbench/date_texts.h"
#include "tests/platform/company_in.h"

namespace {

// Follows typed dates and amounts through three texts: what a person types, what a company file
// keeps, and what is shown again. Kept dates are month/day/year and kept amounts have a point and
// no grouping, whatever the country or currency, so that files can be read anywhere. Both tests
// run through tables; the dates also go back from the kept and the shown text to the same date.
constexpr int elsewhere = CompanyIn::elsewhere;

TEST(CountriesTest, DatesAreReadAndShownAsThePeopleThereWriteThem) {
    // Dots put the day first even in the US, so 5.1.2027 is January 5 there and 12.31.2027 has no
    // month. A year in front is followed by month and day everywhere. Two-digit years up to 49
    // fall in this century here, and 50 in the last. An empty kept text marks a refusal.
    const struct {
        int country;
        const char *typed, *kept, *shown;
    } cases[] = {
        {countryUS, "1/5/2027", "01/05/2027", "01/05/2027"},
        {countryUS, "5.1.2027", "01/05/2027", "01/05/2027"},
        {countryUS, "2027-01-05", "01/05/2027", "01/05/2027"},
        {countryCanada, "12-31-27", "12/31/2027", "12/31/2027"},
        {countryUK, "5/1/2027", "01/05/2027", "05/01/2027"},
        {countryUK, "31-12-49", "12/31/2049", "31/12/2049"},
        {elsewhere, "5.1.2027", "01/05/2027", "05/01/2027"},
        {elsewhere, "2027-01-05", "01/05/2027", "05/01/2027"},
        {elsewhere, "3/5/68", "05/03/1968", "03/05/1968"},
        {elsewhere, "31/12/50", "12/31/1950", "31/12/1950"},
        {elsewhere, "12/31/2027", "", ""},
        {elsewhere, "2027-31-12", "", ""},
        {countryUS, "12.31.2027", "", ""},
        {countryUS, "2027-12", "", ""},
    };
    for (const auto& [country, typed, kept, shown] : cases) {
        // Has to live as long as the calls below, which take no country themselves.
        const CompanyIn company(country);
        DateType32 date, again;
        EXPECT_EQ(StringToDate(typed, date), *kept != 0) << typed;
        EXPECT_EQ(DateToKeptText(date), kept) << typed;
        EXPECT_EQ(DateToString(date), shown) << typed;
        // For a refused text both kept and shown are empty, and an empty text reads as no date.
        EXPECT_TRUE(KeptTextToDate(kept, again));
        EXPECT_EQ(again, date) << kept;
        EXPECT_TRUE(StringToDate(shown, again));
        EXPECT_EQ(again, date) << shown;
    }
}

TEST(CountriesTest, AmountsAreReadAndShownInTheFormatOfTheHomeCurrency) {
    // With a decimal comma, "1.500" is fifteen hundred. A dash in the place of the cents stands
    // for none, while a dash right behind the whole number is a minus.
    const struct {
        const char *decimal, *grouping, *typed, *kept, *shown;
    } cases[] = {
        {".", ",", "1,234.5", "1234.50", "1,234.50"},
        {",", ".", "1.234,5", "1234.50", "1.234,50"},
        {",", ".", "1.500", "1500.00", "1.500,00"},
        {",", ".", "12,-", "12.00", "12,00"},
        {",", ".", "12,--", "12.00", "12,00"},
        {".", "'", "1'200.-", "1200.00", "1'200.00"},
        {".", "'", "-12.-", "-12.00", "-12.00"},
        {".", "'", "12-", "-12.00", "-12.00"},
        {",", " ", "1 234", "1234.00", "1 234,00"},
        // As other programs write them.
        {",", " ",
         "1\xA0"
         "234,50",
         "1234.50", "1 234,50"},
        {".", "'",
         "1\x92"
         "234.50",
         "1234.50", "1'234.50"},
        {".", "'", "450.\x96", "450.00", "450.00"},
    };
    BalType untouched;
    // A dash for the cents has to end the text.
    EXPECT_FALSE(CurrencyFormat().ReadText("5.-3", 0, untouched));
    for (const auto& [decimal, grouping, typed, kept, shown] : cases) {
        CurrencyFormat format;
        format.SetDecimalSeparator(decimal);
        format.SetGroupingSeparator(grouping);
        BalType amount;
        EXPECT_TRUE(format.ReadText(typed, 0, amount)) << typed;
        EXPECT_EQ(Money2Str(amount, moneyForFiles), kept) << typed;
        EXPECT_EQ(format.GetText(amount), shown) << typed;
    }
}

}  // namespace
