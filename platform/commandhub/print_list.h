// Prints a list or a note whose lines are made while it is printed. The title of the paper is a
// resource of the module that prints:
//
//     [print.15555]
//     title = "To Do Note"
#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "platform/windows/handles.h"

enum PListRequest : int {
    printLine = 1,        // the next line; null at the end
    printHeaderLine = 2,  // the line of that index above them; an empty one at the end
    printFromTop = 4,     // the next line is the first one again
};
// Answers a text of the memory manager, which the service frees, or null.
using PListCallback = char* (*)(void* context, int request, int index, std::int64_t);

class FormWinTag;

// Prints at most `lines` lines, or all for -1. A person is told when that isn't possible, and is
// asked nothing: no window opens over the parent.
void PListResPrint(HINSTANCE module, short layout, void* context, PListCallback callback, int lines,
                   FormWinTag* parent = nullptr);

struct PListColumn {
    std::string title = {};
    bool isRightAligned = false;  // as figures are
};
// The lines in which the cells stand below each other, below their titles if there are any.
std::vector<std::string> PListAlignRows(const std::vector<PListColumn>& columns,
                                        std::vector<std::vector<std::string>> rows);
// Prints cells that are ready, in columns.
void PListPrintRows(const std::string& title, const std::vector<PListColumn>& columns,
                    const std::vector<std::vector<std::string>>& rows);

struct PListPrintInfo {
    std::uint16_t printer;  // for MeasurePrintedText
    std::int32_t width;     // that a line can have
};
// Null while nothing is being printed.
const PListPrintInfo* PListGetPrintInfo();
