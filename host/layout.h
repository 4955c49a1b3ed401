// Text laid out for a screen of some width: wrapped at words, in columns, as a table. It is in the
// application's characters, a byte for each. A width of 0 is no limit.
#pragma once

#include <cstddef>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "platform/commandhub/print_list.h"
#include "platform/formsmith/look.h"

// Marks within a text that take no room, and that the terminal turns into a style if it can.
enum StyleMark : char { markBold = 1, markDim = 2, markItalic = 3, markPlain = 4 };
std::string Styled(const std::string& text, FormFont font);
std::size_t WidthOf(std::string_view text);

// The lines of a text. A word that is longer than a line is cut.
std::vector<std::string> Wrap(const std::string& text, std::size_t width);
// The text after a lead, with its further lines below its own beginning.
std::string WriteAfter(const std::string& lead, const std::string& text, std::size_t width);
// A number at the right of so many places.
std::string Padded(std::size_t number, std::size_t places);
// The items in as many columns as fit; one on each line without a width.
std::string WriteColumns(const std::vector<std::string>& items, std::size_t width);
// The items side by side, on as many lines as they need.
std::string WriteFlow(const std::string& lead, const std::vector<std::string>& items,
                      std::size_t width);

struct TextTable {
    struct Row {
        std::vector<std::string> cells;
        FormFont font = {};
    };
    std::vector<PListColumn> columns;
    std::vector<Row> rows = {};
    std::size_t first = 0;  // the place of the first of them among all rows, from 0 on
    std::optional<std::size_t> marked = {};  // among all rows too
};
// Takes away columns until the others can be read within the width: first those without any text,
// then what doesn't fit beside those before it. The first one stays. Answers their titles.
std::vector<std::string> LeaveOutWhatDoesNotFit(TextTable& table, std::size_t width);
// With numbers from 1 on. The widest columns wrap when the table doesn't fit, but for figures.
std::string WriteTable(const TextTable& table, std::size_t width);

// A row, from 0 on, and where on the screen it is wanted.
struct ViewedRow {
    enum Place { inMiddle, atTop, atBottom };

    std::size_t row;
    Place place = inMiddle;
};

// The rows of a long table that are shown.
struct Excerpt {
    // At most `size` of `total` rows. A size of 0 is no limit.
    static Excerpt Around(ViewedRow viewed, std::size_t size, std::size_t total);
    // Says which they are; empty when they are all.
    std::string Describe() const;

    std::size_t begin, end, total;
};
