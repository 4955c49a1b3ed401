// What reports, filters and drop-downs ask of any list, with the buffers and the ownership that the
// messages need taken care of. A question whose answer is a plain number is asked with
// EdListTag::Send itself.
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
};
EdListDropDownWidths EdListGetDropDownWidths(EdListTag* list, short view);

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
