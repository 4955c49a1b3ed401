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

    current = &paper;
    callback(context, printFromTop, 0, 0);
    for (int index = 0;; ++index) {
        const OwnedText line(callback(context, printHeaderLine, index, 0));
        if (!line || !*line) break;
        text += line.get() + std::string("\n");
    }
    text += "\n";
    for (int index = 0; index != lines; ++index) {
        const OwnedText line(callback(context, printLine, index, 0));
        if (!line) break;
        text += line.get() + std::string("\n");
    }
    current = nullptr;
    PrintOrTell(title, text);
}

bool PListIsAmount(std::string_view text) {
    constexpr std::size_t codeLength = 3;
    if (text.find_first_not_of("ABCDEFGHIJKLMNOPQRSTUVWXYZ") == codeLength &&
        text[codeLength] == ' ') {
        text.remove_prefix(codeLength + 1);
    }
    if (text.starts_with('-')) text.remove_prefix(1);
    return text.find_first_of("0123456789") == 0 &&
           text.find_first_not_of("0123456789,.' %") == text.npos;
}

std::vector<std::string> PListAlignRows(const std::vector<std::vector<std::string>>& rows) {
    struct Column {
        std::size_t width = 0;
        bool hasAmounts = false, hasTexts = false;
    };
    std::vector<Column> columns;
    for (const auto& row : rows) {
        columns.resize(std::max(columns.size(), row.size()));
        for (std::size_t i = 0; i < row.size(); ++i) {
            columns[i].width = std::max(columns[i].width, row[i].size());
            if (&row == &rows.front() || row[i].empty()) continue;
            (PListIsAmount(row[i]) ? columns[i].hasAmounts : columns[i].hasTexts) = true;
        }
    }
    constexpr std::size_t gap = 2;
    std::vector<std::string> lines;
    for (const auto& row : rows) {
        std::string text;
        for (std::size_t i = 0; i < row.size(); ++i) {
            const std::string padding(columns[i].width - row[i].size(), ' ');
            const bool isAtRight = i > 0 && columns[i].hasAmounts && !columns[i].hasTexts;
            text += (isAtRight ? padding + row[i] : row[i] + padding) + std::string(gap, ' ');
        }
        lines.push_back(text.erase(text.find_last_not_of(' ') + 1));
    }
    return lines;
}

void PListPrintRows(const std::string& title, const std::vector<std::vector<std::string>>& rows) {
    std::string text = title + "\n\n";
    for (const std::string& line : PListAlignRows(rows)) text += line + "\n";
    PrintOrTell(title, text);
}
