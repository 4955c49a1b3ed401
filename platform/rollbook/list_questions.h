// What reports, filters and drop-downs ask of any list, with the buffers and the ownership that the
// messages need taken care of.
#pragma once

#include <memory>
#include <string>
#include <vector>

#include "platform/attachdesk/attachments.h"
#include "platform/rollbook/list.h"

// The name by which the element is known outside its list.
std::string EdListGetFullName(const CAbstractEdListElement& element);
// All the words by which it can be found.
std::string EdListGetElementText(const CAbstractEdListElement& element);

// The cells of the element's line in a drop-down.
std::vector<std::string> EdListGetDropDownCells(const CAbstractEdListElement& element);
struct EdListDropDownWidths {
    int whole = 0;           // in pixels; 0 leaves it to the field
    std::vector<int> stops;  // where the cells after the first one stand
    short option = 0;        // for a screen that knows it
};
// A drop-down hangs from a field of a form, or from a cell of a table.
enum class DropDownOf { field, cell };
EdListDropDownWidths EdListGetDropDownWidths(EdListTag* list, short view,
                                             DropDownOf place = DropDownOf::field);

// Whether elements of the type are among those that `wanted` stands for, a type or a group of them.
bool EdListTypesMatch(EdListTag* list, int type, int wanted);

// Runs the element's one-click report.
void EdListShowReport(const CAbstractEdListElement& element);

// Where a record of the list belongs, read without an element.
struct EdListRecordPlace {
    short view;
    short subLevel;
    int parent;
    bool isHidden;
};
EdListRecordPlace EdListGetRecordPlace(EdListTag* list, const void* record);

// What the application's other windows are told of the element. Null for a list that tells nothing.
std::unique_ptr<ContextInfo> EdListNewContextInfo(const CAbstractEdListElement& element);

// The help topic of the list's window.
int EdListGetHelpId(EdListTag* list, short view);
