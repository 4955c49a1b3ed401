// Amounts as text, and back.
#include "platform/toolbench/currency_format.h"

#include <gtest/gtest.h>

namespace {

// Writes amounts in many looks, reads them back, and checks which typed texts and currency signs
// are accepted. A Look holds the settings that MakeFormat puts into a format; each test then
// compares texts or units. The form passed to ReadText decides what may be typed: a percent sign
// goes with percentages, a currency sign with money. Refused text has to leave the amount as it
// was, which the tests see by giving it a known value first.
constexpr std::uint8_t quantity = BalType::quantity, percentage = BalType::percentage;

// The digits of groupSizes count from the decimal separator to the left, and the last one repeats:
// "32" gives 12,34,567. An empty text means no grouping.
struct Look {
    const char* decimal;
    int decimals;
    const char* grouping;
    const char* groupSizes;
    bool showsCode;
};

// The currency is CAD in every look, also where the code isn't shown.
CurrencyFormat MakeFormat(const Look& look) {
    CurrencyFormat format;
    format.SetCurrencyCode("CAD");
    format.SetDecimalSeparator(look.decimal);
    format.SetDecimalDigits(look.decimals);
    format.SetGroupingSeparator(look.grouping);
    format.SetGroupingPosition(look.groupSizes);
    format.SetIsMultiCurrencyEnabled(look.showsCode);
    return format;
}

TEST(CurrencyFormat, WritesAmountsInEveryLook) {
    // Decimals and code apply to money alone: a quantity shows the digits it has, and a percentage
    // isn't grouped. Without decimals 1234.50 rounds to 1'235, and -0.49 to a 0 without a minus.
    // Where one separator serves both purposes, grouping gives way as soon as there are decimals.
    // An empty decimal separator becomes a point.
    const struct {
        Look look;
        std::int64_t units;
        std::uint8_t form;
        const char* text;
    } cases[] = {
        {{".", 2, ",", "3", true}, 9'999'999'900'000, 0, "CAD 99,999,999.00"},
        {{".", 2, ",", "3", true}, -123'456'789'000, 0, "CAD -1,234,567.89"},
        {{".", 2, ",", "32", false}, 123'456'789'000, 0, "12,34,567.89"},
        {{",", 2, ".", "3", false}, -100'000, 0, "-1,00"},
        {{",", 2, " ", "3", true}, 100'000'000, 0, "CAD 1 000,00"},
        {{".", 0, "'", "3", false}, 123'450'000, 0, "1'235"},
        {{".", 0, ",", "3", false}, -49'000, 0, "0"},
        {{".", 3, ",", "3", false}, 150'000, 0, "1.500"},
        {{",", 2, ",", "3", false}, 123'456'000, 0, "1234,56"},  // one separator for both
        {{",", 0, ",", "3", false}, 123'400'000, 0, "1,234"},
        {{".", 2, ",", "", false}, 123'456'000, 0, "1234.56"},
        {{"", 2, ",", "3", false}, 1'000, 0, "0.01"},
        {{".", 0, ",", "3", true}, 123'412'345, quantity, "1,234.12345"},
        {{",", 2, ".", "3", true}, -1'200'000, quantity, "-12"},
        {{",", 2, ".", "3", true}, 712'500, percentage, "7,125%"},
        {{".", 2, ",", "3", true}, 123'400'000, percentage, "1234%"},
    };
    for (const auto& [look, units, form, text] : cases) {
        const BalType amount = BalType::FromUnits(units, form);
        EXPECT_EQ(MakeFormat(look).GetText(amount), text);
    }
    EXPECT_EQ(Money2Str({}), "");
    EXPECT_EQ(Money2Str({BalType::overflow, {}}), "####");
    // For files the minus and the two decimals stay, but neither grouping nor code is written.
    EXPECT_EQ(Money2Str(BalCreate(BalType::negative, 1234, 5), moneyForFiles), "-1234.05");
}

// Whoever types again what a field shows doesn't change the amount.
void ExpectReadsBack(const Look& look, const BalType& amount, std::uint8_t form) {
    const CurrencyFormat format = MakeFormat(look);
    const std::string text = format.GetText(amount);
    BalType read;
    ASSERT_TRUE(format.ReadText(text.c_str(), form, read)) << text;
    EXPECT_EQ(format.GetText(read), text);
    // Money without decimals loses its cents: 0.01 shows as 0 and can't come back. For such looks
    // the test asks just for the same text again.
    const bool showsAll = look.decimals > 0 || form != 0;
    EXPECT_TRUE(!showsAll || BalPickyCompare(read, amount) == 0) << text;
}

TEST(CurrencyFormat, ReadsBackWhatItWritesInEveryLook) {
    // 2 x 5 x 3 x 3 x 2 makes 180 looks, among them those with one separator for both purposes.
    // With 8 amounts in 3 forms that is 4,320 round trips.
    std::vector<Look> looks;
    for (const char* decimal : {".", ","})
        for (const char* grouping : {",", ".", " ", "'", ""})
            for (const char* groupSizes : {"3", "32", ""})
                for (const int decimals : {0, 2, 3})
                    for (const bool showsCode : {false, true})
                        looks.push_back({decimal, decimals, grouping, groupSizes, showsCode});
    for (const Look& look : looks)
        for (const std::int64_t units : {0L, 1'000L, -50'000L, 100'000L, -99'900'000L,
                                         1'234'500'000L, -123'456'789'000L, 9'000'000'000'000'000L})
            for (const std::uint8_t form : {std::uint8_t{0}, quantity, percentage})
                ExpectReadsBack(look, BalType::FromUnits(units, form), form);
}

TEST(CurrencyFormat, ReadsWhatPeopleType) {
    const CurrencyFormat canada = MakeFormat({".", 2, ",", "3", true});
    // A minus may stand in front, behind, or as parentheses, and before or after the currency
    // code. Outer blanks don't matter.
    const struct {
        const char* typed;
        std::uint8_t form;
        std::int64_t units;
    } good[] = {
        {" 1234.5 ", 0, 123'450'000},
        {"1,234", 0, 123'400'000},
        {".5", 0, 50'000},
        {"5.", 0, 500'000},
        {"-CAD 3", 0, -300'000},
        {"(3.00)", 0, -300'000},
        {"3-", 0, -300'000},
        {"$3", 0, 300'000},
        {"3.1400", quantity, 314'000},
        {"0.33333", quantity, 33'333},
        {"8.25", percentage, 825'000},
        {"8.25 %", percentage, 825'000},
    };
    for (const auto& [typed, form, units] : good) {
        BalType read;
        EXPECT_TRUE(canada.ReadText(typed, form, read)) << typed;
        EXPECT_EQ(BalPickyCompare(read, BalType::FromUnits(units, form)), 0) << typed;
    }
    // Not blank and not zero, so that a ReadText that wrote nothing would be noticed.
    BalType amount = BalCreate(BalType::positive, 7, 0);
    const CurrencyFormat france = MakeFormat({",", 2, " ", "3", false});
    EXPECT_TRUE(
        france.ReadText("1\xA0"
                        "007,00",
                        0, amount))
        << "as spreadsheets write it";
    EXPECT_EQ(amount, BalCreate(BalType::positive, 1007, 0));
    amount = BalCreate(BalType::positive, 7, 0);
    // A comma has to stand where a group of three ends, so "1,50" isn't taken for 1.50 or 150.
    // More decimals than the currency has are refused rather than rounded. 99,999,999,999,999.99
    // would be about 1e19 units, more than 64 bits hold.
    for (const char* typed : {"1,50", "12,34.00", "1.2.3", "1.234", "12.500", "0,955", "--3", "(3",
                              "3 4", "5%", "USD 3", "CAD", "-", ".", "x", "1e5", "1$234",
                              "100000000000000000000", "99999999999999.99"}) {
        EXPECT_FALSE(canada.ReadText(typed, 0, amount)) << typed;
        EXPECT_EQ(Money2Str(amount), "7.00") << typed;
    }
    EXPECT_FALSE(canada.ReadText("$3", quantity, amount));
    EXPECT_FALSE(canada.ReadText("0,953", quantity, amount));
    EXPECT_FALSE(canada.ReadText("9,975", percentage, amount)) << "not nearly ten thousand percent";
    // An empty text is accepted and makes the amount blank, which is not the same as zero.
    EXPECT_TRUE(canada.ReadText("", 0, amount));
    EXPECT_TRUE(amount.IsBlank());
}

TEST(CurrencyFormat, ReadsNoOtherCurrencyThanItsOwn) {
    // The bytes A3 and 80 are the pound and euro signs of Windows-1252. A dollar sign fits the
    // dollars and the Mexican peso here, and a format without a code, but not GBP or CHF. Two
    // different signs are refused even without a code. Some texts are split because a hex escape
    // would otherwise swallow the digits behind it.
    const struct {
        const char *code, *typed;
        bool isRead;
    } cases[] = {
        {"GBP",
         "\xA3"
         "9.99",
         true},
        {"GBP", "GBP 9.99", true},
        {"GBP", "9.99GBP", true},
        {"GBP", "-\xA3 9.99", true},
        {"GBP", "$9.99", false},
        {"GBP", "9.99 \x80", false},
        {"EUR", "9.99 \x80", true},
        {"EUR",
         "\x80"
         "9.99",
         true},
        {"EUR", "EUR9.99", true},
        {"AUD", "$9.99", true},
        {"USD", "$ 9.99", true},
        {"USD", "CAD 9.99", false},
        {"USD",
         "\xA3"
         "9.99",
         false},
        {"CHF", "CHF 9.99", true},
        {"CHF", "$9.99", false},
        {"MXN", "$9.99", true},
        {"", "$9.99", true},
        {"", "$9.99 \x80", false},
        {"", "9.99", true},
    };
    for (const auto& [code, typed, isRead] : cases) {
        CurrencyFormat format;
        format.SetCurrencyCode(code);
        BalType amount;
        EXPECT_EQ(format.ReadText(typed, 0, amount), isRead) << typed << " in " << code;
        // A refused text leaves the new amount at 0 units.
        EXPECT_EQ(amount.GetUnits(), isRead ? (*typed == '-' ? -999'000 : 999'000) : 0) << typed;
    }
}

TEST(CurrencyFormat, WritesNothingWhereATextDoesntFit) {
    // The buffer has exactly 8 bytes. "1,234.00" needs 9 with its end byte, so the result is null
    // and the old text is gone, not cut short. "-234.00" just fits.
    char buffer[] = "before.";
    const BalType amount = BalCreate(BalType::positive, 1234, 0);  // 1,234.00
    EXPECT_EQ(Money2StrWithCurrencyFormat_s(buffer, 8, amount, 0, {}), nullptr);
    EXPECT_STREQ(buffer, "");
    EXPECT_EQ(Money2StrWithCurrencyFormat_s(buffer, 8,
                                            BalNegate(BalCreate(BalType::positive, 234, 0)), 0, {}),
              buffer);
    EXPECT_STREQ(buffer, "-234.00");
}

}  // namespace
