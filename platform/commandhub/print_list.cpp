/*
 * Puts a list together as one text and prints it, telling the user if that fails. Lines come
 * either from a callback, asked one at a time, or from finished cells that are padded into
 * columns. While the callback is being asked, `current` points to the paper's measures, so that it
 * can fit its lines to them; at other times it is null.
 */
#include "platform/commandhub/print_list.h"

#include <algorithm>
#include <memory>
#include <string>

#include <toml++/toml.h>

#include "platform/basekit/codepage.h"
#include "platform/basekit/memory_manager.h"
#include "platform/basekit/resources.h"
#include "platform/basekit/tstring.h"
#include "platform/formsmith/messages.h"
#include "platform/frontdesk/main_window.h"
#include "platform/pagepress/printer.h"

namespace {

constexpr int printTexts = 7300;

// What fits on the usual paper in the usual type.
constexpr PListPrintInfo paper{.printer = 0, .width = 76};
const PListPrintInfo* current = nullptr;

// Lets unique_ptr give a callback's text back to the memory manager it came from, also when a loop
// is left early.
struct FreeText {
    void operator()(char* text) const { Util::GetMemoryManager().Free(text); }
};
using OwnedText = std::unique_ptr<char, FreeText>;

void PrintOrTell(const std::string& title, const std::string& text) {
    constexpr int notPrinted = 1;
    if (!PrintText(title, text)) OVWarnMsgO(Text(printTexts, notPrinted).c_str());
}

}  // namespace

const PListPrintInfo* PListGetPrintInfo() { return current; }

void PListResPrint(HINSTANCE module, short layout, void* context, PListCallback callback, int lines,
                   FormWinTag*) {
    const toml::table* resource = module ? module->Find("print", layout) : nullptr;
    std::string title;
    if (resource) CodePage::FromUtf8((*resource)["title"].value_or(std::string_view()), title);
    std::string text = title + "\n\n";

    // Must be set before the first call, as the callback may ask for the width at once.
    current = &paper;
    callback(context, printFromTop, 0, 0);
    for (int index = 0;; ++index) {
        const OwnedText line(callback(context, printHeaderLine, index, 0));
        if (!line || !*line) break;
        text += line.get() + std::string("\n");
    }
    text += "\n";
    // With -1 the index never meets `lines`, so only a null ends the list. An empty text doesn't:
    // it prints as a blank line, whereas among the header lines it is the end.
    for (int index = 0; index != lines; ++index) {
        const OwnedText line(callback(context, printLine, index, 0));
        if (!line) break;
        text += line.get() + std::string("\n");
    }
    current = nullptr;
    PrintOrTell(title, text);
}

std::vector<std::string> PListAlignRows(const std::vector<PListColumn>& columns,
                                        std::vector<std::vector<std::string>> rows) {
    // One title is enough for a title row, which then counts towards the widths like any other.
    if (!std::ranges::all_of(columns, &std::string::empty, &PListColumn::title)) {
        rows.insert(rows.begin(), std::vector<std::string>());
        for (const PListColumn& column : columns) rows.front().push_back(column.title);
    }
    std::vector<std::size_t> widths;
    for (const auto& row : rows) {
        // Only ever grows, so rows may differ in length; a new column starts at width 0.
        widths.resize(std::max(widths.size(), row.size()));
        for (std::size_t i = 0; i < row.size(); ++i) widths[i] = std::max(widths[i], row[i].size());
    }
    constexpr std::size_t gap = 2;
    std::vector<std::string> lines;
    for (const auto& row : rows) {
        std::string text;
        for (std::size_t i = 0; i < row.size(); ++i) {
            // Can't go below zero, as the width is the largest size in that column. With "Nut",
            // "5" and "Washer", "12" the widths are 6 and 2; if the second column is
            // right-aligned, "Nut" gets three spaces behind it and "5" one before it.
            const std::string padding(widths[i] - row[i].size(), ' ');
            // A text with a tab in it may have made more cells than there are columns.
            const bool isAtRight = i < columns.size() && columns[i].isRightAligned;
            text += (isAtRight ? padding + row[i] : row[i] + padding) + std::string(gap, ' ');
        }
        // In a row of blanks nothing is found, and npos + 1 wraps to 0, so the whole text is
        // erased and an empty line remains.
        lines.push_back(text.erase(text.find_last_not_of(' ') + 1));
    }
    return lines;
}

void PListPrintRows(const std::string& title, const std::vector<PListColumn>& columns,
                    const std::vector<std::vector<std::string>>& rows) {
    std::string text = title + "\n\n";
    for (const std::string& line : PListAlignRows(columns, rows)) text += line + "\n";
    PrintOrTell(title, text);
}
