/*
 * Converts text between UTF-8 and a one-byte code page, in which \x80 is the euro sign, and checks
 * how losses are reported and how letters are reduced to plain ones for sorting.
 */
#include "platform/basekit/codepage.h"

#include <gtest/gtest.h>

TEST(CodePage, EveryByteSurvivesTheWayThereAndBack) {
    // Zero is left out, and the counter is an int because a one-byte type could not reach 256 to
    // end the loop.
    for (int c = 1; c < 256; ++c) {
        const std::string text(1, static_cast<char>(c));
        std::string back;
        EXPECT_EQ(CodePage::FromUtf8(CodePage::ToUtf8(text), back), CodePage::Conversion::exact);
        EXPECT_EQ(back, text) << c;
    }
}

TEST(CodePage, TellsWhatItCannotKeep) {
    // A mark that cannot join its letter becomes a question mark of its own, while broken UTF-8
    // gives empty text, without even the valid "cut " before it.
    const struct {
        const char* utf8;
        CodePage::Conversion conversion;
        const char* text;
    } cases[] = {
        {"Caf\xC3\xA9 5 \xE2\x82\xAC", CodePage::Conversion::exact, "Caf\xE9 5 \x80"},
        // Letters whose accents come after them.
        {"E\xCC\x81lodie, Franc\xCC\xA7ois", CodePage::Conversion::exact, "\xC9lodie, Fran\xE7ois"},
        {"1\xE2\x80\xAF"
         "234",
         CodePage::Conversion::exact,
         "1\xA0"
         "234"},
        {"x\xCC\x81", CodePage::Conversion::replaced, "x?"},
        {"\xE5\x90\x8D", CodePage::Conversion::replaced, "?"},
        {"cut \xC3", CodePage::Conversion::invalid, ""},
        {"\xC0\xAF overlong", CodePage::Conversion::invalid, ""},
        {"\xED\xA0\x80 surrogate", CodePage::Conversion::invalid, ""},
    };
    for (const auto& c : cases) {
        std::string text;
        EXPECT_EQ(CodePage::FromUtf8(c.utf8, text), c.conversion) << c.text;
        EXPECT_EQ(text, c.text);
    }
}

TEST(CodePage, SortsAndFindsByBaseLetters) {
    // Signs such as \xD7 stay as they are though letters surround them in the code page, and \xDF
    // becomes two letters.
    const std::pair<const char*, const char*> cases[] = {
        {"\xC9lodie", "elodie"},
        {"S\xF8ren \xC5s", "soren as"},
        {"Stra\xDF"
         "e",
         "strasse"},
        {"\x8Cuvre", "oeuvre"},
        {"\x9Fs \x8Ei\xBE", "ys zi\xBE"},
        {"3 \xD7 4 \x80", "3 \xD7 4 \x80"},
    };
    for (const auto& [text, letters] : cases) EXPECT_EQ(CodePage::ToBaseLetters(text), letters);
}
