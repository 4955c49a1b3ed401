/*
 * Puts typed questions to a list by sending it numbered messages, and turns the untyped answers
 * into strings, numbers, structs and owned pointers. An answer comes back as the return value,
 * through a buffer or variable whose address goes along, or as memory that the list allocates and
 * that is taken over here. Since a list may leave a message unanswered, buffers and variables
 * start out empty or zero, and several functions fall back on a general answer. Nothing is kept
 * between calls.
 */
#include "platform/rollbook/list_questions.h"

#include <cstring>
#include <sstream>

#include "platform/basekit/memory_manager.h"
#include "platform/basekit/tstring.h"
#include "platform/rollbook/element.h"
#include "platform/rollbook/elf_list.h"
#include "platform/rollbook/item_messages.h"
#include "platform/rollbook/list_search.h"
#include "platform/rollbook/list_window.h"
#include "platform/rollbook/rare_messages.h"

namespace {

constexpr EdProcMsgType queryActionDisabled{83};

// A text that a list has allocated as its answer.
std::string TakeText(std::int64_t answer) {
    // The answer is a pointer carried in an integer, and the memory now belongs to this function.
    // It is copied and then given back through the memory manager, not with delete. Null counts as
    // an empty text.
    char* made = ListData::Pointer<char>(answer);
    if (!made) return {};
    std::string text = made;
    Util::GetMemoryManager().Free(made);
    return text;
}

}  // namespace

std::string EdListGetFullName(const CAbstractEdListElement& element) {
    char name[elementLineSize] = "";
    // Of a line such as "Bolt", tab, "12" only "Bolt" is returned. Without a tab strcspn gives the
    // whole length, so the name stays complete.
    element.GetList()->Send(ELMSG_COPY_QUALIFIED_NAME, element.GetView(), &element, name);
    // Some lists answer with the cells of a drop-down.
    return std::string(name, std::strcspn(name, "\t"));
}

std::string EdListGetOwnName(const CAbstractEdListElement& element) {
    char name[elementLineSize] = "";
    // Zero means that the list has no answer of its own. The element's ordinary name then goes
    // into the same buffer.
    if (!element.GetList()->SendUnchecked(ELMSG_COPY_OWN_NAME, element.GetView(), &element, name)) {
        element.GetName(name);
    }
    return name;
}

std::string EdListGetReportName(const CAbstractEdListElement& element, EdlistShowNameTag show) {
    // A name, and the longest description of an item.
    char name[2 * elementLineSize] = "";
    element.GetDescName(show, name);
    return name;
}

std::string EdListGetElementText(const CAbstractEdListElement& element) {
    return TakeText(element.GetList()->Send(ELMSG_GET_ELEMENT_TEXT, element.GetView(), &element));
}

std::vector<std::string> EdListGetDropDownCells(const CAbstractEdListElement& element) {
    char line[elementLineSize] = "";
    element.GetList()->Send(ELMSG_COPY_ELEMENT_NAME, element.GetView(), &element, line);
    std::vector<std::string> cells;
    // An empty cell between two tabs is kept, so the later cells don't move up. A tab at the very
    // end adds no cell, and an empty line gives no cells at all.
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
    // The message carries no size, so the array must have room for as many stops as a list may
    // write. Entries left at zero are dropped below: 80, 140, 0, 0 and so on become the two stops
    // 80 and 140.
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

EdListPopupLook EdListGetPopupLook(EdListTag* list, short view) {
    const auto ask = [&](EdProcMsgType message) {
        return static_cast<int>(list->SendUnchecked(message, view));
    };
    // The three answers fill the struct by position, so their order must follow that of its
    // fields. The option comes through a pointer instead and stays 0 when the list doesn't write
    // it.
    EdListPopupLook look{ask(ELMSG_GET_POPUP_MENU), ask(ELMSG_GET_POPUP_MENU_OF_PARTS),
                         ask(ELMSG_GET_POPUP_LEVEL_WARNING)};
    list->SendUnchecked(ELMSG_GET_POPUP_OPTION, view, &look.option);
    return look;
}

std::unique_ptr<CFilterBag> EdListNewPopupFilters(EdListTag* list, short view, bool withInactive,
                                                  const ElfListType* popup) {
    // The list answers with a new bag, which the unique_ptr takes over, or with null. In both
    // cases the caller owns what is returned.
    std::unique_ptr<CFilterBag> own(ListData::Pointer<CFilterBag>(
        list->SendUnchecked(ELMSG_NEW_POPUP_FILTERS, view, withInactive, popup)));
    return own ? std::move(own)
               : std::make_unique<CFilterBag>(GetDefaultFilterBag(view, list, withInactive));
}

int EdListGetOwnCount(EdListTag* list, short view) {
    std::uint32_t count = 0;
    // The return value tells whether the list counts for itself, and the count comes through the
    // pointer. That keeps a counted 0 apart from the -1 for no answer.
    return list->Send(ELMSG_COUNT_ACTIVE, view, &count) ? static_cast<int>(count) : -1;
}

bool EdListIsActionDisabled(const EdListWindow& window, short action) {
    // The window's own table goes first: a button that is switched off there settles the matter
    // without the list. One that is missing or switched on leaves the decision to the list, whose
    // silence means enabled.
    const auto button = window.m_objectsEnabled.find(action);
    if (button != window.m_objectsEnabled.end() && !button->second) return true;
    const auto selected = EdListInstantiateClass(window.m_list, window.m_selected, featurePlain);
    std::int32_t isDisabled = 0;
    window.m_list->SendUnchecked(queryActionDisabled, window.m_view, action, selected.get(),
                                 &isDisabled);
    return isDisabled != 0;
}

bool EdListDoAction(const EdListWindow& window, short action) {
    const auto selected = EdListInstantiateClass(window.m_list, window.m_selected, featurePlain);
    // The state is asked anew at the moment of the action, whatever the button showed before. True
    // tells only that the action was handed to the element, not how it ended.
    if (selected->IsNotValid() || EdListIsActionDisabled(window, action)) return false;
    selected->UserAction(action, nullptr);
    return true;
}

std::string EdListGetLineText(const CAbstractEdListElement& element, int line) {
    return TakeText(
        element.GetList()->SendUnchecked(ELMSG_GET_LINE_TEXT, element.GetView(), &element, line));
}

// The name is taken by value because the message gets a pointer to writable characters; the
// caller's string stays as it is.
int EdListFindType(EdListTag* list, std::string name) {
    return static_cast<int>(list->SendUnchecked(ELMSG_FIND_TYPE, 0, 0, name.data()));
}

int EdListCountRowLines(EdListTag* list, short view, std::span<const std::int32_t> fields,
                        int lineHeight) {
    return static_cast<int>(
        list->SendUnchecked(ELMSG_GET_ROW_LINES, view, fields.data(), fields.size(), lineHeight));
}

bool EdListTypesMatch(EdListTag* list, int type, int wanted) {
    // The message wants the type or group asked for first and the element's type second, the
    // reverse of this function's parameters.
    return list->Send(ELMSG_TYPES_MATCH, 0, wanted, type) != 0;
}

std::string EdListGetCurrencyCode(EdListTag* list, int recNum) {
    Util::TString code;
    list->Send(ELMSG_GET_CURRENCY_CODE, 0, recNum, &code);
    return code.c_str();
}

std::int64_t EdListGetWrittenTime(CAbstractEdListElement& element) {
    // This brings the time stamp in the element up to date and must come before it is read. It
    // changes the element, which is why that isn't const.
    element.UpdateListElementWithInternalDbModTime(element.GetRecNum(), element.GetView());
    return element.GetInternalDbModTimeStamp();
}

void EdListShowReport(const CAbstractEdListElement& element) {
    element.GetList()->Send(ELMSG_ORVA_REPORT, element.GetView(), &element);
}

// The values stand in the order of the struct's fields. Of the flags only the lowest bit counts
// here: 5 means hidden, 4 doesn't.
EdListRecordPlace EdListGetRecordPlace(EdListTag* list, const void* record) {
    constexpr int ofRecord = 2;  // and not of a row
    return {static_cast<short>(list->Send(ELMSG_GET_RECORD_KEY, 0, ofRecord, record)),
            static_cast<short>(list->Send(ELMSG_GET_RECORD_SUB_LEVEL, 0, record)),
            static_cast<int>(list->Send(ELMSG_GET_ELEMENT_RECNUM, 0, record)),
            (list->Send(ELMSG_GET_RECORD_FLAGS, 0, record) & 1) != 0,
            list->Send(ELMSG_GET_RECORD_TO_BE_DELETED, 0, record) != 0};
}

bool EdListSetRowView(EdListTag* list, void* row, short view) {
    list->SendUnchecked(ELMSG_SET_ROW_VIEW, 0, view, row);
    // The view is read back from the row instead of relying on the message's answer, since a list
    // may leave the row as it was.
    return EdListGetRowView(list, row) == view;
}

short EdListGetRowView(EdListTag* list, const void* row) {
    constexpr int ofRow = 1;
    return static_cast<short>(list->SendUnchecked(ELMSG_GET_RECORD_KEY, 0, ofRow, row));
}

std::unique_ptr<ContextInfo> EdListNewContextInfo(const CAbstractEdListElement& element) {
    return std::unique_ptr<ContextInfo>(ListData::Pointer<ContextInfo>(
        element.GetList()->Send(ELMSG_NEW_CONTEXT_INFO, element.GetView(), &element)));
}

int EdListGetHelpId(EdListTag* list, short view) {
    const auto own = static_cast<int>(list->Send(ELMSG_GET_LIST_HELP_ID, view));
    // A topic of 0 means that the list names none for this view, so the general help entry
    // decides.
    return own != 0 ? own : list->GetHelp(view).topic;
}

int EdListGetHelpWindow(EdListTag* list, short view) {
    // The order matters: the first answer other than 0 wins, so a payroll window goes before the
    // window of the view.
    for (const EdProcMsgType message : {ELMSG_GET_PAYROLL_WINDOW, ELMSG_GET_VIEW_WINDOW}) {
        if (const auto own = list->SendUnchecked(message, view)) return static_cast<int>(own);
    }
    return list->GetHelp(view).window;
}
