// The lines of an address and its parts.
#include "platform/toolbench/address_block.h"

#include <gtest/gtest.h>

#include <cstring>
#include <sstream>

#include "platform/toolbench/amount_formats.h"
#include "tests/platform/company_in.h"

namespace {

// Stands for continental Europe. The country is the same "elsewhere" as in other tests, so only
// the currency makes the difference: "Auckland, 1010" there, but "8001 Z\xFCrich" here. It must
// live as long as addresses are parsed or composed.
class CompanyWithEuros final : AmountFormats {
    CurrencyFormat GetFormat(int) const override {
        CurrencyFormat format;
        format.SetCurrencyCode("EUR");
        return format;
    }
    CompanyIn m_company{CompanyIn::elsewhere};
};

// "1 Elm St|Reno, NV 89501" below the name, and "Reno|NV|89501".
AddressDetailType Make(const char* lines, const char* parts) {
    AddressDetailType address;
    std::istringstream linesGiven(lines), partsGiven(parts);
    std::string text;
    for (int line = 1; std::getline(linesGiven, text, '|'); ++line) {
        // std::string::copy writes no terminating zero. The limit leaves room for one, and the
        // text ends there because the rest of a new address is zero.
        text.copy(address.block[line], sizeof(AddressLine) - 1);
    }
    // An empty piece leaves its part empty, as the state in "Leeds||LS1 4AP", and pieces that are
    // lacking do the same. "||" therefore means no place at all.
    if (std::getline(partsGiven, text, '|')) text.copy(address.city, sizeof address.city - 1);
    if (std::getline(partsGiven, text, '|')) text.copy(address.state, sizeof address.state - 1);
    if (std::getline(partsGiven, text, '|')) text.copy(address.zip, sizeof address.zip - 1);
    return address;
}

// Joins the lines below the addressee and cuts the bars of empty lines at the end; an empty line
// in the middle would show as "||". If all are empty, find_last_not_of gives npos, and npos + 1 is
// 0, so the result is empty.
std::string LinesOf(const AddressDetailType& address) {
    std::string text;
    for (int line = 1; line < addressLines; ++line) {
        text += address.block[line] + std::string("|");
    }
    return text.substr(0, text.find_last_not_of('|') + 1);
}

TEST(AddressLinesTest, AreTheStreetsOfAFormWithoutThePlace) {
    const CompanyIn company(CompanyIn::elsewhere);
    // A line goes only if it says the given place. "Sparks, NV 89431" stays beside Reno, and a
    // first line "Lincoln" stays although the town has that name. Two lines come back at most, so
    // "Box 3" is lost.
    const struct {
        const char *lines, *parts, *expected;
    } cases[] = {
        {"1 Elm St|Reno, NV 89501", "Reno|NV|89501", "1 Elm St"},
        {"1 Elm St|Apt 2|Reno, NV 89501", "Reno|NV|89501", "1 Elm St|Apt 2"},
        {"1 Elm St|Apt 2|Box 3", "Reno|NV|89501", "1 Elm St|Apt 2"},
        {"1 High St|Leeds, LS1 4AP", "Leeds||LS1 4AP", "1 High St"},
        // As former versions wrote it.
        {"1 George St|2000 Sydney", "Sydney||2000", "1 George St"},
        {"1 Long St|Cape Town, Western Cape 8001", "Cape Town|Western Cape|8001", "1 Long St"},
        {"Lincoln|1 Elm St|Lincoln, NE 68501", "Lincoln|NE|68501", "Lincoln|1 Elm St"},
        {"1 Elm St|Sparks, NV 89431", "Reno|NV|89501", "1 Elm St|Sparks, NV 89431"},
    };
    for (const auto& [lines, parts, expected] : cases) {
        const AddressDetailType given = Make(lines, parts);
        AddressDetailType streets;
        GetFormalStreetAddr(given.block[1], given.block[2], given.block[3], given.city, given.state,
                            given.zip, streets.block[1], streets.block[2]);
        EXPECT_EQ(LinesOf(streets), expected) << lines << " in " << parts;
    }
}

// As a person edits it in the address dialog.
TEST(AddressLinesTest, AreKeptAroundAnEditedZipCode) {
    // Only the place line is written anew, which is why "Reno NV 89501" gains its comma. The other
    // cases show which line is taken for the place when others follow it.
    const struct {
        const char *lines, *expected;
    } cases[] = {
        {"1 Elm St|Reno, NV 89501|USA", "1 Elm St|Reno, NV 89509|USA"},
        {"1 Elm St|Salem, 97301", "1 Elm St|Salem, 97309"},
        {"29 Palms, CA 92277", "29 Palms, CA 92279"},
        {"1 High St|London, SW1A 2AA", "1 High St|London, SW1A 2A9"},
        // What stands below the place looks like a ZIP code, is too long for a country, or too
        // much.
        {"Reno, NV 89501|USA|12345", "Reno, NV 89509|USA|12345"},
        {"Reno, NV 89501|USA|Tel. 1|Fax 2", "Fax 2|Reno, NV 89509|USA|Tel. 1"},
        {"Reno, NV 89501|Attn: Accounts Payable Department|USA",
         "Reno, NV 89509|USA|Attn: Accounts Payable Department"},
        {"Wilmington, DE 19850|Vendor ID 44123", "Wilmington, DE 19859|Vendor ID 44123"},
        {"Reno NV 89501|Attn: Ann Lee, MD", "Reno, NV 89509|Attn: Ann Lee, MD"},
        {"Toronto, ON M5V 2T6|Attn: Ann Lee, MD", "Toronto, ON M5V 2T9|Attn: Ann Lee, MD"},
    };
    for (const auto& [lines, expected] : cases) {
        AddressDetailType before = Make(lines, "");
        std::strcpy(before.block[0], "Acme Inc.");
        AddressBlockParser(before.block).Parse(&before);
        // The untouched copy goes to ComposeAddressBlock as well, which can tell by it what the
        // person has changed.
        AddressDetailType edited = before;
        // Changes the last character, so 89501 becomes 89509 and "SW1A 2AA" becomes "SW1A 2A9". It
        // needs a postcode that was read, as an empty one has no last character.
        edited.zip[std::strlen(edited.zip) - 1] = '9';
        EXPECT_EQ(AddressBlockParser::ComposeAddressBlock(&edited, &before), Result::ok) << lines;
        EXPECT_EQ(LinesOf(edited), expected);
    }
}

AddressDetailType Parse(const char* lines) {
    AddressDetailType details = Make(lines, "");
    std::strcpy(details.block[0], "Salem");
    AddressBlockParser(details.block).Parse(&details);
    return details;
}

// Nobody is asked about them, and whoever opens the dialog may fill in what they say already.
TEST(AddressLinesTest, StayAsPeopleWriteThemWhereTheyLive) {
    // The parts say the same as the lines, if not in the same letters: "Paris" for "PARIS", or
    // 88682 for "D-88682". Montr\xE9al is written as two literals because the "a" after \xE9 would
    // be read as another hexadecimal digit.
    const struct {
        const char *lines, *parts, *country;
    } cases[] = {
        {"1 Elm St|Reno, NV 89501|USA", "Reno|NV|89501", "USA"},
        {"1 Elm St|RENO NV 89501|USA", "RENO|NV|89501", "USA"},
        {"1 Elm St|Portland (OR) 97201|USA", "Portland|OR|97201", "USA"},
        {"12 rue de l'Orme|Montr\xE9"
         "al QC  H2X 1Y4",
         "Montr\xE9"
         "al|QC|H2X 1Y4",
         ""},
        {"1 High St|LEEDS|LS1 4AP", "Leeds||LS1 4AP", ""},
        {"1 High St|LONDON SW1A 2AA|UK", "LONDON||SW1A 2AA", "UK"},
        {"Hauptplatz 1|8020 Graz|\xD6sterreich", "Graz||8020", "\xD6sterreich"},
        {"Salemer Str. 1|D-88682 Salem|Germany", "Salem||88682", "Germany"},
        {"Bahnhofstrasse 1|8001 Z\xFCrich", "Z\xFCrich||8001", ""},
        {"12 rue de la Paix|75002 PARIS|France", "Paris||75002", "France"},
        {"Via Roma 1|20121 Milano MI|Italia", "Milano|MI|20121", "Italia"},
        {"Damrak 1|1012 LG Amsterdam", "Amsterdam||1012 LG", ""},
        {"GPO Box 1|SYDNEY NSW 2000|Australia", "Sydney|NSW|2000", "Australia"},
    };
    for (const auto& [lines, parts, country] : cases) {
        const AddressDetailType before = Parse(lines), filledIn = Make("", parts);
        EXPECT_FALSE(before.showsDialog) << lines;
        // Starts from what was parsed and overwrites only the place and the country, as if
        // somebody had typed them in. Since they tell nothing new, the lines must come back
        // unchanged.
        AddressDetailType edited = before;
        std::strcpy(edited.city, filledIn.city);
        std::strcpy(edited.state, filledIn.state);
        std::strcpy(edited.zip, filledIn.zip);
        std::strcpy(edited.country, country);
        EXPECT_EQ(AddressBlockParser::ComposeAddressBlock(&edited, &before), Result::ok) << lines;
        EXPECT_EQ(LinesOf(edited), lines);
    }
}

// As a person does in the dialog.
AddressDetailType EnterPlace(const char* lines, const char* parts) {
    const AddressDetailType before = Parse(lines);
    AddressDetailType edited = Make("", parts);
    // The new address has no lines of its own. The streets as the parser left them have to be
    // handed over, or the composed address would lose them.
    std::memcpy(edited.editedStreets, before.editedStreets, sizeof edited.editedStreets);
    EXPECT_EQ(AddressBlockParser::ComposeAddressBlock(&edited, &before), Result::ok) << lines;
    return edited;
}

// Goes there and back: the parts become a line, and the line alone must give the same parts again.
// The caller sets the company first, since the order of town and postcode depends on it.
void ExpectPlaceLine(const char* parts, const char* line) {
    const AddressDetailType entered = Make("", parts), edited = EnterPlace("1 Elm St", parts);
    EXPECT_EQ(LinesOf(edited), std::string("1 Elm St|") + line);

    // A new address, so nothing of the entered parts can pass for something that was read.
    AddressDetailType again;
    AddressBlockParser(edited.block).Parse(&again);
    EXPECT_STREQ(again.city, entered.city) << line;
    EXPECT_STREQ(again.state, entered.state) << line;
    EXPECT_STREQ(again.zip, entered.zip) << line;
}

TEST(AddressLinesTest, ArePutTogetherAsTheCountryWritesThemAndReadAgain) {
    constexpr int elsewhere = CompanyIn::elsewhere;
    // The comma before the postcode differs, as in "Pune, Maharashtra 411 001" and "Sandton,
    // Gauteng, 2196". Whichever way it is written, the line must be readable again.
    const struct {
        int country;
        const char *parts, *line;
    } cases[] = {
        {elsewhere, "Mumbai||400001", "Mumbai, 400001"},
        {elsewhere, "Pune|Maharashtra|411 001", "Pune, Maharashtra 411 001"},
        {elsewhere, "Sydney|NSW|2000", "Sydney, NSW 2000"},
        {elsewhere, "Sydney|New South Wales|2000", "Sydney, New South Wales 2000"},
        {elsewhere, "Auckland||1010", "Auckland, 1010"},
        {elsewhere, "Sandton|Gauteng|2196", "Sandton, Gauteng, 2196"},
        {elsewhere, "Monterrey|NL|64000", "Monterrey, NL 64000"},
        {elsewhere, "Reno|NV|89501", "Reno, NV 89501"},
        {countryUK, "Leeds||LS1 4AP", "Leeds, LS1 4AP"},
        {countryUK, "Paris||75002", "Paris, 75002"},
        {countryCanada, "Toronto|ON|M5V 2T6", "Toronto, ON M5V 2T6"},
        {countryCanada, "100 Mile House|British Columbia|V0K 2E0",
         "100 Mile House, British Columbia V0K 2E0"},
        {countryUS, "Reno||89501", "Reno, 89501"},
    };
    for (const auto& [country, parts, line] : cases) {
        // Made anew in each round. Its destructor clears the preferences for everybody, so two
        // companies must not live at the same time.
        const CompanyIn company(country);
        ExpectPlaceLine(parts, line);
    }
}

TEST(AddressLinesTest, BeginWithThePostcodeInContinentalEurope) {
    const CompanyWithEuros company;
    // The postcode leads only where it looks like one of these countries. Six digits, a British
    // postcode or an Australian state keep the town in front, even in a company with euros.
    const struct {
        const char *parts, *line;
    } cases[] = {
        {"Z\xFCrich||8001", "8001 Z\xFCrich"},
        {"Lyon||69002", "69002 Lyon"},
        {"Malm\xF6||211 22", "211 22 Malm\xF6"},
        {"Amsterdam||1012 LG", "1012 LG Amsterdam"},
        {"St Gallen||9000", "9000 St Gallen"},
        {"Como|CO|22100", "Como, CO 22100"},  // a state of the US, too
        {"Siena|SI|53100", "53100 Siena, SI"},
        {"Mumbai||400001", "Mumbai, 400001"},
        {"Sydney|NSW|2000", "Sydney, NSW 2000"},
        {"Leeds||LS1 4AP", "Leeds, LS1 4AP"},
    };
    for (const auto& [parts, line] : cases) ExpectPlaceLine(parts, line);
}

// Only reads, and expects "||" where the lines don't tell the place clearly enough.
void ExpectParts(const char* lines, const char* parts) {
    const AddressDetailType read = Parse(lines), expected = Make("", parts);
    EXPECT_STREQ(read.city, expected.city) << lines;
    EXPECT_STREQ(read.state, expected.state) << lines;
    EXPECT_STREQ(read.zip, expected.zip) << lines;
}

TEST(AddressLinesTest, TellThePlaceAsPeopleWriteItElsewhere) {
    const CompanyIn company(CompanyIn::elsewhere);
    // Many numbers here only look like postcodes: 1250 is a house and 1204 a flat. "Melbourne Vic
    // 3000" is read without a comma thanks to its state, but "Mumbai 400001" has nothing of the
    // kind and isn't.
    const struct {
        const char *lines, *parts;
    } cases[] = {
        {"1250 Pacific Highway|PYMBLE NSW 2073", "PYMBLE|NSW|2073"},
        {"1250 Pacific Highway|Melbourne Vic 3000", "Melbourne|Vic|3000"},
        {"1250 Pacific Highway", "||"},
        {"1250 Pacific Highway, Pymble NSW 2073", "||"},
        {"1000 Great West Road|Brentford|TW8 9DW", "||"},
        {"1204 Sea View Tower, Mumbai 400001", "||"},
        {"Sea View Tower, Flat 1204", "||"},
        {"4 Marine Drive|Mumbai, 400001|India", "Mumbai||400001"},
        {"4 Marine Drive|Mumbai - 400 001", "||"},
        {"1 Main Road|Grafton", "||"},
        {"Ravi Rao|Tower B, Flat 1204|Mumbai 400001", "||"},
        {"1 High St|Leeds, LS1 4AP|Attn: Ann Lee, Room 1204", "Leeds||LS1 4AP"},
        {"1 Wenceslas Square|Praha 5, 150 00", "Praha 5||150 00"},
    };
    for (const auto& [lines, parts] : cases) ExpectParts(lines, parts);
}

TEST(AddressLinesTest, TellThePlaceAsPeopleWriteItInContinentalEurope) {
    const CompanyWithEuros company;
    // "06600 Antibes" is a place, but "Postfach 1234" is a box number. "D-88682 Salem" isn't read
    // either, though an earlier test shows that the line is kept when the same place is entered.
    const struct {
        const char *lines, *parts;
    } cases[] = {
        {"12 rue de la Paix|69002 LYON|France", "LYON||69002"},
        {"1250 route de Nice|06600 Antibes", "Antibes||06600"},
        {"Marienplatz 1|80331 M\xFCnchen|Kundennr. 123456", "M\xFCnchen||80331"},
        {"c/o Meier, Postfach 123456|80331 M\xFCnchen", "M\xFCnchen||80331"},
        {"Meier AG, Postfach 1234", "||"},
        {"Salemer Str. 1|D-88682 Salem|Germany", "||"},
        // As former versions wrote it.
        {"Bahnhofstrasse 1|Z\xFCrich, 8001", "Z\xFCrich||8001"},
        {"Via Appia 1|Roma, RM 00184", "Roma|RM|00184"},
    };
    for (const auto& [lines, parts] : cases) ExpectParts(lines, parts);
}

TEST(AddressLinesTest, AskForAMissingStateOrZipCode) {
    // A town with a state lacks the ZIP code, and a town with a ZIP code lacks the state, so both
    // are asked about. A lone "Salem" isn't enough to ask.
    EXPECT_TRUE(Parse("1 Elm St|Salem, OR").showsDialog);
    EXPECT_TRUE(Parse("1 Elm St|Salem, 97301").showsDialog);
    EXPECT_FALSE(Parse("1 Elm St|Salem").showsDialog);
}

TEST(AddressLinesTest, GetAnEnteredPlaceThatTheyTellOnlyInPart) {
    const CompanyIn company(CompanyIn::elsewhere);
    // A line that is surely the place is replaced where it stands, so "UK" stays below Leeds.
    // "Salem Mills" and "Kleindorf 12" only begin with the town and are kept, with the place in a
    // new line. "69002 LYON" already says "Lyon" and stays.
    const struct {
        const char *lines, *parts, *expected;
    } cases[] = {
        {"1 High St|Leeds|UK", "Leeds||LS1 4AP", "1 High St|Leeds, LS1 4AP|UK"},
        {"1 Salem St|Salem Mills", "Salem|OR|97301", "1 Salem St|Salem Mills|Salem, OR 97301"},
        {"1 Salem St", "Salem||", "1 Salem St|Salem"},
        {"12 rue de la Paix|69002 LYON", "Lyon||", "12 rue de la Paix|69002 LYON"},
        {"Kleindorf 12", "Kleindorf||4020", "Kleindorf 12|Kleindorf, 4020"},
        {"1 Queen St|Auckland 1022", "Auckland||1010", "1 Queen St|Auckland, 1010"},
        // As former versions wrote it.
        {"1 Long St|Cape Town, Western Cape 8001", "Cape Town|Western Cape|8002",
         "1 Long St|Cape Town, Western Cape, 8002"},
    };
    for (const auto& [lines, parts, expected] : cases) {
        const AddressDetailType edited = EnterPlace(lines, parts);
        EXPECT_STREQ(edited.block[0], "Salem") << "the addressee, who bears the name of the town";
        EXPECT_EQ(LinesOf(edited), expected);
    }
}

// The lines as they are typed, the place that is entered then, and the lines after that.
struct Move {
    const char *lines, *parts, *expected;
};

// Sets no company itself; the one that the caller has alive decides how the new place is written.
void ExpectMoves(std::initializer_list<Move> moves) {
    for (const auto& [lines, parts, expected] : moves) {
        EXPECT_EQ(LinesOf(EnterPlace(lines, parts)), expected);
    }
}

TEST(AddressLinesTest, KeepWhatMayBeTheStreetWhenAnotherTownIsEntered) {
    {
        // The braces end this company before the next is made. Otherwise its destructor would run
        // later and clear the preferences that the next one had set.
        const CompanyWithEuros company;
        // "1250 route de Nice" could be a street, so the new place goes below it. "8001 Z\xFCrich"
        // can only be a place and is replaced, even as the sole line.
        ExpectMoves({{"1250 route de Nice", "Antibes||06600", "1250 route de Nice|06600 Antibes"},
                     {"Rambla, 1250", "Vic||08500", "Rambla, 1250|08500 Vic"},
                     {"Bahnhofstrasse 1|8001 Z\xFCrich", "Zug||6300", "Bahnhofstrasse 1|6300 Zug"},
                     {"8001 Z\xFCrich", "Z\xFCrich||8002", "8002 Z\xFCrich"}});
    }
    {
        const CompanyIn company(CompanyIn::elsewhere);
        ExpectMoves({{"Leeds, LS1 4AP", "York||YO1 7HH", "York, YO1 7HH"},
                     {"Sydney, NSW 2000", "Melbourne|VIC|3000", "Melbourne, VIC 3000"},
                     {"Sea View Tower, Flat 1204", "Mumbai||400001",
                      "Sea View Tower, Flat 1204|Mumbai, 400001"}});
    }
    const CompanyIn company(countryUS);
    // Street and place share a line here. If the same place is entered, the line stays as it is;
    // if another is, the line is kept for its street and Reno follows below. "Salem, OR 97301" has
    // no street to lose and is replaced.
    ExpectMoves(
        {{"1 Elm St, Salem OR 97301", "Salem|OR|97301", "1 Elm St, Salem OR 97301"},
         {"1 Elm St, Salem OR 97301", "Reno|NV|89501", "1 Elm St, Salem OR 97301|Reno, NV 89501"},
         {"Salem, OR 97301", "Reno|NV|89501", "Reno, NV 89501"}});
}

}  // namespace
