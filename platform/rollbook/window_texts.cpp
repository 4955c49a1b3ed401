/*
 * Lays a list window out as plain text, one function for the columns and one for a record's cells.
 * Both walk m_columns in the same order, skip the column of marks and add one entry at the end
 * while inactive elements are shown. A cell therefore has the index of its column, which holds
 * only while both functions change together.
 */
#include "platform/rollbook/window_texts.h"

#include "platform/frontdesk/main_window.h"
#include "platform/frontdesk/texts.h"
#include "platform/rollbook/list_window.h"

// A window with pictures marks inactive elements in a column of this title.
static bool IsForMarks(const EdListWindow::Column& column) { return column.title == "-"; }

std::vector<PListColumn> EdListGetTextColumns(const EdListWindow& window) {
    std::vector<PListColumn> columns;
    for (const auto& column : window.m_columns) {
        if (!IsForMarks(column)) columns.push_back({column.title, column.isRightAligned});
    }
    if (window.m_showsInactive) columns.emplace_back();
    return columns;
}

std::vector<std::string> EdListGetTexts(const EdListWindow& window, int recNum) {
    constexpr std::size_t blanksForLevel = 2;
    std::vector<std::string> texts;
    for (const auto& column : window.m_columns) {
        if (IsForMarks(column)) continue;
        const Bitmap* picture = window.GetPicture(recNum, column);
        // Two blanks stand for each step of indent, so an indent of 3 puts six before the text.
        texts.push_back(std::string(blanksForLevel * window.GetIndent(recNum, column), ' ') +
                        (picture ? picture->name : window.GetCell(recNum, column)));
    }
    if (window.m_showsInactive) {
        constexpr int inactive = 61;
        const bool isInactive = window.m_list->GetHeader(recNum)->GetIsHidden();
        // An active element gets an empty text, so that its row is as long as the others.
        texts.push_back(isInactive ? Text(Strings::engine, inactive) : "");
    }
    return texts;
}
