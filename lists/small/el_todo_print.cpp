// A note on paper: its remind date and flags, and below them the text, broken into lines that fit.
#include <algorithm>
#include <cstring>
#include <string>

#include "frame/proxies.h"
#include "lists/small/el_ctodo.h"
#include "platform/basekit/memory_manager.h"
#include "platform/commandhub/print_list.h"

namespace {

struct ToDoPrintContext {
    const char* note;
    const CToDo* toDo;
    std::int16_t position = 0;  // in the note, of what isn't printed yet
};

// A line for the print-list service; null when there is no memory.
char* MakeLine(const char* text, std::size_t length) {
    constexpr std::size_t longestLine = 5120;
    auto* line = static_cast<char*>(Util::GetMemoryManager().Allocate(longestLine));
    if (line) std::memcpy(line, text, std::min(length, longestLine - 1));
    return line;
}

// How many of the characters fit on the paper; 0 when they can't be measured.
int CountFitting(const char* text, int length, const PListPrintInfo& paper) {
    int fitting = 0;
    for (int low = 0, high = length; low <= high;) {
        const int middle = (low + high) / 2;
        std::int32_t width = 0;
        if (!MeasurePrintedText(GetOVWinInstance(), paper.printer, text, static_cast<short>(middle),
                                0xFFFF, &width)) {
            return 0;
        }
        if (width <= paper.width) {
            fitting = middle;
            low = middle + 1;
        } else {
            high = middle - 1;
        }
    }
    return fitting;
}

// A line ends before a blank; a word that is too long for the paper is cut.
int FindLineEnd(const char* text, int length, int fitting) {
    if (fitting >= length) return length;
    for (int end = fitting; end > 0; --end) {
        if (text[end] == ' ') return end;
    }
    return std::max(fitting - 1, 1);
}

char* ToDoPrintLine(ToDoPrintContext& context) {
    const char* text = context.note + context.position;
    const PListPrintInfo* paper = PListGetPrintInfo();
    if (!*text || !paper) return nullptr;
    const int length = static_cast<int>(std::strcspn(text, "\r\n"));
    const int end = FindLineEnd(text, length, CountFitting(text, length, *paper));
    char* line = MakeLine(text, end);
    const char* next = text + end;
    next += std::strspn(next, " \t");
    if (*next == '\r') ++next;
    if (*next == '\n') ++next;
    context.position = static_cast<std::int16_t>(next - context.note);
    return line;
}

char* PrintHeaderLine(const CToDo& toDo, int index) {
    constexpr int texts = 11850, yes = 4, no = 5;
    const auto text = [](int entry) { return Util::TString(GetOVWinInstance(), texts, entry); };
    const auto answer = [&](bool is) { return text(is ? yes : no); };
    Util::TString line;
    if (index == 0) line.FormatPositional(text(1), DateToString(toDo.GetRemindDate()).c_str());
    if (index == 1) line.FormatPositional(text(2), answer(toDo.GetIsDone()).c_str());
    if (index == 2) line.FormatPositional(text(3), answer(toDo.GetIsHidden()).c_str());
    return MakeLine(line.c_str(), std::strlen(line.c_str()));
}

char* ToDoPrintCallback(void* data, int request, int index, std::int64_t) {
    auto& context = *static_cast<ToDoPrintContext*>(data);
    switch (request) {
        case printLine:
            return ToDoPrintLine(context);
        case printHeaderLine:
            return PrintHeaderLine(*context.toDo, index);
        case printFromTop:
            context.position = 0;
            return nullptr;
        default:
            return nullptr;
    }
}

}  // namespace

void PrintToDoNote(CToDo* toDo, FormWinTag* parent) {
    constexpr short layout = 15555;
    if (!toDo) return;
    ToDoPrintContext context{toDo->GetName(), toDo};
    PListResPrint(GetOVListsInstance(), layout, &context, ToDoPrintCallback, -1, parent);
}
