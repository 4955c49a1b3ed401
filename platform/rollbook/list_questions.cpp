#include "platform/rollbook/list_questions.h"

#include <sstream>

#include "platform/basekit/memory_manager.h"
#include "platform/rollbook/element.h"

namespace {

// Holds the longest full name, and the longest note of a to-do.
constexpr std::size_t nameSize = 4096;

}  // namespace

std::string EdListGetFullName(const CAbstractEdListElement& element) {
    char name[nameSize] = "";
    element.GetList()->Send(ELMSG_COPY_QUALIFIED_NAME, element.GetView(), &element, name);
    return name;
}

std::string EdListGetElementText(const CAbstractEdListElement& element) {
    char* made = ListData::Pointer<char>(
        element.GetList()->Send(ELMSG_GET_ELEMENT_TEXT, element.GetView(), &element));
    if (!made) return {};
    std::string text = made;
    Util::GetMemoryManager().Free(made);
    return text;
}

std::vector<std::string> EdListGetDropDownCells(const CAbstractEdListElement& element) {
    char line[nameSize] = "";
    element.GetList()->Send(ELMSG_COPY_ELEMENT_NAME, element.GetView(), &element, line);
    std::vector<std::string> cells;
    std::istringstream stream(line);
    for (std::string cell; std::getline(stream, cell, '\t');) cells.push_back(cell);
    return cells;
}

EdListDropDownWidths EdListGetDropDownWidths(EdListTag* list, short view, DropDownOf place) {
    constexpr int mostCells = 16;
    const bool ofCell = place == DropDownOf::cell;
    EdListDropDownWidths widths;
    widths.whole = static_cast<int>(ofCell ? list->Send(ELMSG_GET_COLUMN_WIDTH_2, view)
                                           : list->Send(ELMSG_GET_COLUMN_WIDTH, view));
    list->Send(ELMSG_GET_COLUMN_OPTION, view, &widths.option);
    short stops[mostCells] = {};
    if (ofCell) {
        list->Send(ELMSG_GET_EXTRA_COLUMN_WIDTHS_2, view, stops);
    } else {
        list->Send(ELMSG_GET_EXTRA_COLUMN_WIDTHS, view, stops);
    }
    for (const short stop : stops) {
        if (stop != 0) widths.stops.push_back(stop);
    }
    return widths;
}

bool EdListTypesMatch(EdListTag* list, int type, int wanted) {
    return list->Send(ELMSG_TYPES_MATCH, 0, wanted, type) != 0;
}

void EdListShowReport(const CAbstractEdListElement& element) {
    element.GetList()->Send(ELMSG_ORVA_REPORT, element.GetView(), &element);
}

EdListRecordPlace EdListGetRecordPlace(EdListTag* list, const void* record) {
    constexpr int ofRecord = 2;  // and not of a row
    return {static_cast<short>(list->Send(ELMSG_GET_RECORD_KEY, 0, ofRecord, record)),
            static_cast<short>(list->Send(ELMSG_GET_RECORD_SUB_LEVEL, 0, record)),
            static_cast<int>(list->Send(ELMSG_GET_ELEMENT_RECNUM, 0, record)),
            (list->Send(ELMSG_GET_RECORD_FLAGS, 0, record) & 1) != 0};
}

std::unique_ptr<ContextInfo> EdListNewContextInfo(const CAbstractEdListElement& element) {
    return std::unique_ptr<ContextInfo>(ListData::Pointer<ContextInfo>(
        element.GetList()->Send(ELMSG_NEW_CONTEXT_INFO, element.GetView(), &element)));
}

int EdListGetHelpId(EdListTag* list, short view) {
    const auto own = static_cast<int>(list->Send(ELMSG_GET_LIST_HELP_ID, view));
    return own != 0 ? own : list->GetHelp(view).topic;
}
