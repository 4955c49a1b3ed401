/*
 * Checks the functions that fit text and tables into a given width, and those that compare typed
 * words with captions. They are called directly, without a terminal or a company file, so each
 * case is an input with its exact result. A width of 0 stands for no limit, both in wrapping and
 * in leaving out columns.
 */
#include "host/layout.h"

#include <gtest/gtest.h>

#include "host/words.h"

namespace {

using Lines = std::vector<std::string>;

TEST(Layout, WrapsAtWords) {
    const std::string bold = Styled("one two", {.bold = true});
    // Style codes take no room: bold text of seven visible characters still fits a width of 7. An
    // indent does count, so only four letters follow it at width 6.
    const struct {
        std::string text;
        std::size_t width;
        Lines lines;
    } cases[] = {
        {"one two three", 7, {"one two", "three"}},
        {"one two three", 0, {"one two three"}},
        {"unbreakable", 4, {"unbr", "eaka", "ble"}},
        {"  indented", 6, {"  inde", "nted"}},
        {"a\n\nb  ", 1, {"a", "", "b"}},
        {bold + " x", 7, {bold, "x"}},
    };
    for (const auto& [text, width, lines] : cases) EXPECT_EQ(Wrap(text, width), lines) << text;
}

// Rows are numbered from first + 1, here 99, and marked counts from zero, so 99 puts the star on
// row 100. The amounts need 13 of the 36 columns, the margin 8 and the gap 2, which leaves 13 for
// names, and only those wrap.
TEST(Layout, KeepsAmountsWholeAndAtTheRightInATableThatMustFit) {
    const TextTable table{
        .columns = {{"Name"}, {"Balance Total", true}},
        .rows = {{{"2026", "EUR -1,000.00"}}, {{"Repairs and maintenance", "5.00"}}},
        .first = 98,
        .marked = 99};
    EXPECT_EQ(WriteTable(table, 36),
              "        Name           Balance Total\n"
              "    99  2026           EUR -1,000.00\n"
              "   100 *Repairs and             5.00\n"
              "        maintenance\n");
}

TEST(Layout, LeavesOutColumnsRatherThanBreakingWords) {
    const TextTable items{
        .columns = {{"Item Name"},
                    {"Description"},
                    {"Has Notes"},
                    {"On Sales Order", true},
                    {"Price", true},
                    {}},
        .rows = {{{"Carpentry", "Carpentry, by the hour", "", "3", "65.00", "inactive"}},
                 {{"Board", "Oak board, 6 ft", "", "0", "14.00", ""}}}};
    // The column without any content goes first. At 56 Price follows, the last one with a title.
    // The untitled column stays at every width.
    const std::pair<std::size_t, Lines> cases[] = {
        {0, {}},
        {80, {}},
        {60, {"Has Notes"}},
        {56, {"Has Notes", "Price"}},
        {20, {"Has Notes", "Description", "On Sales Order", "Price"}},
    };
    for (const auto& [width, left] : cases) {
        // Works on a copy, because the function removes columns from the table it is given.
        TextTable table = items;
        EXPECT_EQ(LeaveOutWhatDoesNotFit(table, width), left) << width;
        EXPECT_EQ(table.columns.back().title, "") << "it marks the rows";
        EXPECT_EQ(table.rows.front().cells.size(), table.columns.size());
    }
}

// A caption must match in whole words, so Names isn't Name, while AfterBeginning accepts shortened
// words from the caption's start. An exact match beats longer captions: save finds one, sa finds
// two.
TEST(Words, ReadCaptionsAsAPersonDoes) {
    EXPECT_EQ(Plain("<b>S&ave && Close </b> now<br>R & D "), "Save & Close now\nR & D");
    EXPECT_EQ(AfterCaption("bank acct no  12 3", "Bank Acct. No. "), "12 3");
    EXPECT_EQ(AfterCaption("Names x", "Name"), std::nullopt);
    EXPECT_EQ(AfterBeginning("state OH 1", "State / Province"), "OH 1");
    EXPECT_EQ(AfterBeginning("sales desc A saw", "Sales Description"), "A saw");
    EXPECT_EQ(AfterBeginning("price 5", "Sales Price"), std::nullopt);
    const Lines captions{"Save", "Save & New", "Set Up..."};
    EXPECT_EQ(Match(captions, "save"), std::vector<std::size_t>{0});
    EXPECT_EQ(Match(captions, "set up"), std::vector<std::size_t>{2});
    EXPECT_EQ(Match(captions, "sa").size(), 2u);
    EXPECT_TRUE(Match(captions, "...").empty());
}

}  // namespace
