/*
 * Fits text into a width: wrapped lines with a hanging indent, items in a flow or in columns, and
 * tables. Marks for bold, dim and italic stand in the text itself, and WidthOf leaves them out of
 * its count. WriteTable measures the columns, shrinks them towards the width and wraps the cells
 * of each row. LeaveOutWhatDoesNotFit removes whole columns from the table, so it has to run
 * before WriteTable to have an effect. For wrapping, flows and tables a width of 0 means no limit.
 */
#include "host/layout.h"

#include <algorithm>
#include <string_view>
#include <utility>

namespace {

constexpr std::size_t gap = 2;           // between columns
constexpr std::size_t numberPlaces = 6;  // before the rows of a table

// Everything from markBold to markPlain counts as a mark, so a new mark has to lie between these
// two.
bool TakesRoom(char letter) { return letter < markBold || letter > markPlain; }

// What is left of a width, which stays a limit however little that is.
std::size_t Less(std::size_t width, std::size_t taken) {
    constexpr std::size_t narrowest = 10;
    // Less(80, 8) is 72, but Less(12, 8) is 10 and not 4. Raising the width before subtracting
    // keeps the unsigned result from wrapping round, and keeps it from reaching 0, which would
    // lift the limit.
    return width == 0 ? 0 : std::max(width, taken + narrowest) - taken;
}

void WrapLine(std::string_view line, std::size_t width, std::vector<std::string>& lines) {
    while (width != 0 && WidthOf(line) > width) {
        std::size_t end = 0;  // of what fits
        // Runs on over marks behind the last letter that fits, so they stay with it. It can't
        // leave the line, because the line is wider than the width and so another letter follows.
        for (std::size_t taken = 0; taken < width || !TakesRoom(line[end]); ++end) {
            taken += TakesRoom(line[end]);
        }
        // The search includes the letter just behind the width, so a word that ends there stays
        // whole. At a width of 10, "Account Name here" becomes "Account" and "Name here". A blank
        // in the indent is no place to break, since nothing would stand before it; without a
        // better one the word itself is cut.
        const std::size_t blank = line.rfind(' ', end);
        if (blank != line.npos && blank > line.find_first_not_of(' ')) end = blank;
        const std::string_view fitting = line.substr(0, end);
        lines.emplace_back(fitting.substr(0, fitting.find_last_not_of(' ') + 1));
        // The blanks at the break are dropped. When only blanks are left the search gives npos,
        // min turns that into the whole line, and no empty line follows.
        line.remove_prefix(std::min(line.find_first_not_of(' ', end), line.size()));
        if (line.empty()) return;
    }
    lines.emplace_back(line);
}

void EndLine(std::string& text) {
    // The search stops at an earlier line break, so only the blanks of the last line go.
    text.erase(text.find_last_not_of(' ') + 1);
    text += '\n';
}

std::size_t LongestWord(std::string_view text) {
    std::size_t longest = 0;
    for (std::size_t begin = 0; begin < text.size();) {
        const std::size_t end = std::min(text.find(' ', begin), text.size());
        longest = std::max(longest, end - begin);
        begin = end + 1;
    }
    return longest;
}

// The limits never grow from one to the next: narrowest <= readable <= wrapped <= width. Shrink
// works through them in that order.
struct Column {
    std::size_t width = 0;      // without a limit
    std::size_t wrapped = 0;    // when only its title wraps, between words
    std::size_t readable = 0;   // when long texts wrap, too
    std::size_t narrowest = 0;  // when nothing else helps
    bool isRightAligned = false, isEmpty = false;
};

// Each row needs a cell for every column, because cells are read by the column's place.
std::vector<Column> Measure(const TextTable& table) {
    constexpr std::size_t fewLetters = 8, severalWords = 16;
    std::vector<Column> columns;
    for (std::size_t i = 0; i < table.columns.size(); ++i) {
        const auto& [text, isRightAligned] = table.columns[i];
        std::size_t widest = 0;
        for (const TextTable::Row& row : table.rows) widest = std::max(widest, row.cells[i].size());
        const std::size_t title = LongestWord(text);
        // The title "Payee" over texts of up to 30 letters gives 30, 30, 16 and 8. A right-aligned
        // column has its widest cell as the least of all four, so its numbers aren't broken.
        columns.push_back(
            {.width = std::max(widest, text.size()),
             .wrapped = std::max(widest, title),
             .readable = std::max(isRightAligned ? widest : std::min(widest, severalWords), title),
             .narrowest = isRightAligned ? widest : std::min(widest, fewLetters),
             .isRightAligned = isRightAligned,
             .isEmpty = widest == 0});
    }
    return columns;
}

std::size_t TotalOf(const std::vector<Column>& columns, std::size_t Column::*width) {
    std::size_t total = 0;
    // Widths of 10, 5 and 8 need 10 + 2 + 5 + 2 + 8 = 27.
    for (const Column& column : columns) total += (total == 0 ? 0 : gap) + column.*width;
    return total;
}

// The widest columns give way first, and titles before texts.
void Shrink(std::vector<Column>& columns, std::size_t width) {
    std::size_t total = TotalOf(columns, &Column::width);
    for (const auto least : {&Column::wrapped, &Column::readable, &Column::narrowest}) {
        // Takes one letter at a time from the widest column above its limit, the last one among
        // equals. Texts of 30 and 20 letters with a limit of 40 start at 52 and end as 19 and 19.
        for (; width != 0 && total > width; --total) {
            Column* widest = nullptr;
            for (Column& column : columns) {
                if (column.width <= column.*least) continue;
                if (!widest || column.width >= widest->width) widest = &column;
            }
            // All columns are down to this limit, so the next, tighter one applies. After the last
            // one the table may still be wider than asked.
            if (!widest) break;
            --widest->width;
        }
    }
}

std::string WriteRow(const std::string& lead, const std::vector<std::string>& cells, FormFont font,
                     const std::vector<Column>& columns) {
    std::vector<std::vector<std::string>> wrapped;
    // An empty cell wraps to no lines at all, but a row of empty cells still takes one.
    std::size_t height = 1;
    for (std::size_t i = 0; i < cells.size(); ++i) {
        height = std::max(height, wrapped.emplace_back(Wrap(cells[i], columns[i].width)).size());
    }
    std::string text;
    for (std::size_t line = 0; line < height; ++line) {
        std::string written = line == 0 ? lead : std::string(lead.size(), ' ');
        for (std::size_t i = 0; i < cells.size(); ++i) {
            const std::string part = line < wrapped[i].size() ? wrapped[i][line] : "";
            const std::string padding(columns[i].width - part.size(), ' ');
            written += columns[i].isRightAligned ? padding + part : part + padding;
            written.append(gap, ' ');
        }
        // Trimmed before styling, because the closing mark would otherwise stand behind the blanks
        // and hide them from the search.
        written.erase(written.find_last_not_of(' ') + 1);
        text += Styled(written, font) + "\n";
    }
    return text;
}

}  // namespace

std::size_t WidthOf(std::string_view text) { return std::ranges::count_if(text, TakesRoom); }

std::string Styled(const std::string& text, FormFont font) {
    // Empty text stays empty whatever its font, so callers can still test for it afterwards.
    if (font == FormFont() || text.empty()) return text;
    std::string marks;
    if (font.bold) marks += markBold;
    if (font.dim) marks += markDim;
    if (font.italic) marks += markItalic;
    return marks + text + static_cast<char>(markPlain);
}

// Empty text gives no lines. An empty line inside the text is kept, but a break at the very end
// adds none.
std::vector<std::string> Wrap(const std::string& text, std::size_t width) {
    std::vector<std::string> lines;
    for (std::size_t begin = 0; begin < text.size();) {
        const std::size_t end = std::min(text.find('\n', begin), text.size());
        WrapLine(std::string_view(text).substr(begin, end - begin), width, lines);
        begin = end + 1;
    }
    return lines;
}

std::string WriteAfter(const std::string& lead, const std::string& text, std::size_t width) {
    std::string written = lead;
    bool isFirst = true;
    // Each further line is indented by the length of the lead. Without any text the lead still
    // makes a line by itself.
    for (const std::string& line : Wrap(text, Less(width, lead.size()))) {
        if (!std::exchange(isFirst, false)) {
            EndLine(written);
            written.append(lead.size(), ' ');
        }
        written += line;
    }
    EndLine(written);
    return written;
}

std::string Padded(std::size_t number, std::size_t places) {
    const std::string digits = std::to_string(number);
    // Padded(12, 4) is "  12". A number with more digits than places is written in full, since min
    // keeps the difference from going below 0.
    return std::string(places - std::min(places, digits.size()), ' ') + digits;
}

std::string WriteColumns(const std::vector<std::string>& items, std::size_t width) {
    std::size_t widest = 0;
    for (const std::string& item : items) widest = std::max(widest, item.size());
    // Items of up to 8 letters in a width of 40 make 40 / 10 = 4 columns, so 10 items take 3
    // lines. An item wider than the line still gets one column.
    const std::size_t columns = std::max<std::size_t>(width / (gap + widest), 1);
    const std::size_t lines = (items.size() + columns - 1) / columns;
    std::string text;
    for (std::size_t line = 0; line < lines; ++line) {
        // Stepping by the number of lines makes the items run down the columns: with 3 lines, the
        // first shows items 0, 3, 6 and 9.
        for (std::size_t i = line; i < items.size(); i += lines) {
            text += std::string(gap, ' ') + items[i] + std::string(widest - items[i].size(), ' ');
        }
        EndLine(text);
    }
    return text;
}

std::string WriteFlow(const std::string& lead, const std::vector<std::string>& items,
                      std::size_t width) {
    std::string text;
    std::size_t taken = 0;
    for (const std::string& item : items) {
        if (taken != 0) {
            // At a width of 20, "Tabs: " with "General" and "Online" needs 6 + 7 + 2 + 6 = 21, so
            // "Online" starts a new line. Breaking here keeps items whole that WriteAfter might
            // otherwise split at a blank.
            const bool fits = width == 0 || lead.size() + taken + gap + WidthOf(item) <= width;
            text += fits ? std::string(gap, ' ') : "\n";
            taken = fits ? taken + gap : 0;
        }
        text += item;
        taken += WidthOf(item);
    }
    return WriteAfter(lead, text, width);
}

// Gives way in two steps, first empty columns from the end and then whatever finds no room from
// the left, and returns the titles that went. The first column stays in any case.
std::vector<std::string> LeaveOutWhatDoesNotFit(TextTable& table, std::size_t width) {
    std::vector<std::string> left;
    std::vector<Column> columns = Measure(table);
    const std::size_t limit = Less(width, numberPlaces + gap);
    const auto isTooWide = [&] {
        return width != 0 && TotalOf(columns, &Column::readable) > limit;
    };
    const auto leaveOut = [&](std::size_t place) {
        const std::string& title = table.columns[place].title;
        // The title is copied before the erasing, which ends the reference to it. Measures,
        // columns and cells must all lose the same place, or they no longer belong together.
        if (!title.empty()) left.push_back(title);
        columns.erase(columns.begin() + place);
        table.columns.erase(table.columns.begin() + place);
        for (TextTable::Row& row : table.rows) row.cells.erase(row.cells.begin() + place);
    };
    // The test lowers i before the body runs, so the last column looked at is 1 and not 0.
    for (std::size_t i = columns.size(); isTooWide() && i-- > 1;) {
        if (columns[i].isEmpty) leaveOut(i);
    }
    if (!isTooWide()) return left;
    // A column without a title marks the rows, and stays.
    const bool hasMarks = table.columns.back().title.empty();
    std::size_t taken = columns.front().readable + (hasMarks ? gap + columns.back().readable : 0);
    for (std::size_t i = 1; i < columns.size() - hasMarks;) {
        const std::size_t wanted = gap + columns[i].readable;
        // With a limit of 40 and readable widths of 10, 16, 16 and 8, the first two take 28, the
        // third would need 46 and goes, and the last still fits with 38. After a removal i stays,
        // as the next column has moved to its place.
        if (taken + wanted > limit) {
            leaveOut(i);
        } else {
            taken += wanted;
            ++i;
        }
    }
    return left;
}

std::string WriteTable(const TextTable& table, std::size_t width) {
    const std::string margin(numberPlaces + gap, ' ');
    std::vector<Column> columns = Measure(table);
    Shrink(columns, Less(width, margin.size()));
    std::vector<std::string> titles;
    for (const PListColumn& column : table.columns) titles.push_back(column.title);
    std::string text = WriteRow(margin, titles, {}, columns);
    std::size_t place = table.first;
    for (const TextTable::Row& row : table.rows) {
        // Compared before place goes up: marked counts from 0 like place, while the number written
        // counts from 1. The mark is as wide as the gap, which keeps the row in line with the
        // titles.
        const char* mark = table.marked == place ? " *" : "  ";
        text += WriteRow(Padded(++place, numberPlaces) + mark, row.cells, row.font, columns);
    }
    return text;
}

Excerpt Excerpt::Around(ViewedRow viewed, std::size_t size, std::size_t total) {
    if (size == 0 || size >= total) return {0, total, total};
    const std::size_t above = viewed.place == ViewedRow::inMiddle ? size / 2
                              : viewed.place == ViewedRow::atTop  ? 0
                                                                  : size - 1;
    // Ten of 100 rows around row 50 are 45 up to 55. Near the top the inner min stops at 0, so row
    // 2 gives 0 to 10; near the end the outer one keeps the excerpt full, so row 98 gives 90 to
    // 100.
    const std::size_t begin = std::min(viewed.row - std::min(viewed.row, above), total - size);
    return {begin, begin + size, total};
}

std::string Excerpt::Describe() const {
    if (end - begin == total) return {};
    // Rows count from 0 inside and from 1 for the reader, and `end` is one past the last, so 41
    // and 51 read as "Rows 42 to 51".
    return "  Rows " + std::to_string(begin + 1) + " to " + std::to_string(end) + " of " +
           std::to_string(total) + ". Type up, down or show all for the others.\n";
}
