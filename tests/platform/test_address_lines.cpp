// The lines of an address and its parts.
#include "platform/toolbench/address_block.h"

#include <gtest/gtest.h>

#include <cstring>
#include <sstream>

namespace {

// "1 Elm St|Reno, NV 89501" below the name, and "Reno|NV|89501".
AddressDetailType Make(const char* lines, const char* parts) {
    AddressDetailType address;
    std::istringstream linesGiven(lines), partsGiven(parts);
    std::string text;
    for (int line = 1; std::getline(linesGiven, text, '|'); ++line) {
        text.copy(address.block[line], sizeof(AddressLine) - 1);
    }
    if (std::getline(partsGiven, text, '|')) text.copy(address.city, sizeof address.city - 1);
    if (std::getline(partsGiven, text, '|')) text.copy(address.state, sizeof address.state - 1);
    if (std::getline(partsGiven, text, '|')) text.copy(address.zip, sizeof address.zip - 1);
    return address;
}

std::string LinesOf(const AddressDetailType& address) {
    std::string text;
    for (int line = 1; line < addressLines; ++line) {
        text += address.block[line] + std::string("|");
    }
    return text.substr(0, text.find_last_not_of('|') + 1);
}

TEST(AddressLinesTest, AreTheStreetsOfAFormWithoutThePlace) {
    const struct {
        const char *lines, *parts, *expected;
    } cases[] = {
        {"1 Elm St|Reno, NV 89501", "Reno|NV|89501", "1 Elm St"},
        {"1 Elm St|Apt 2|Reno, NV 89501", "Reno|NV|89501", "1 Elm St|Apt 2"},
        {"1 Elm St|Apt 2|Box 3", "Reno|NV|89501", "1 Elm St|Apt 2"},
        {"1 High St|Leeds, LS1 4AP", "Leeds||LS1 4AP", "1 High St"},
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
        {"Toronto, ON M5V 2T6|Attn: Ann Lee, MD", "Toronto, ON M5V 2T9|Attn: Ann Lee, MD"},
    };
    for (const auto& [lines, expected] : cases) {
        AddressDetailType before = Make(lines, "");
        std::strcpy(before.block[0], "Acme Inc.");
        AddressBlockParser(before.block).Parse(&before);
        AddressDetailType edited = before;
        edited.zip[std::strlen(edited.zip) - 1] = '9';
        EXPECT_EQ(AddressBlockParser::ComposeAddressBlock(&edited, &before), Result::ok) << lines;
        EXPECT_EQ(LinesOf(edited), expected);
    }
}

// The parser doesn't read these lines, so the dialog asks for the parts.
TEST(AddressLinesTest, TheEnteredPlaceReplacesItsLine) {
    const struct {
        const char *lines, *parts, *expected;
    } cases[] = {
        {"12 rue de l'Orme|Montr\xE9"
         "al QC H2X 1Y4",
         "Montr\xE9"
         "al|QC|H2X 1Y4",
         "12 rue de l'Orme|Montr\xE9"
         "al, QC H2X 1Y4"},
        {"1 Elm St|Portland (OR) 97201|USA", "Portland|OR|97201",
         "1 Elm St|Portland, OR 97201|USA"},
        {"1 High St|Leeds|LS1 4AP", "Leeds||LS1 4AP", "1 High St|Leeds, LS1 4AP"},
        {"1 Salem St|Salem Mills", "Salem|OR|97301", "1 Salem St|Salem Mills|Salem, OR 97301"},
    };
    for (const auto& [lines, parts, expected] : cases) {
        AddressDetailType before = Make(lines, ""), edited = Make("", parts);
        std::strcpy(before.block[0], "Salem");
        AddressBlockParser(before.block).Parse(&before);
        std::memcpy(edited.editedStreets, before.editedStreets, sizeof edited.editedStreets);
        EXPECT_EQ(AddressBlockParser::ComposeAddressBlock(&edited, &before), Result::ok) << lines;
        EXPECT_STREQ(edited.block[0], "Salem") << "the addressee, who bears the name of the town";
        EXPECT_EQ(LinesOf(edited), expected);
    }
}

}  // namespace
