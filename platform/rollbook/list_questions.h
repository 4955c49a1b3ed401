// What reports, filters and drop-downs ask of any list, with the buffers and the ownership that the
// messages need taken care of.
#pragma once

#include <memory>
#include <span>
#include <string>
#include <vector>

#include "platform/attachdesk/attachments.h"
#include "platform/rollbook/list.h"

class CFilterBag;
class ElfListType;

// The name by which the element is known outside its list.
std::string EdListGetFullName(const CAbstractEdListElement& element);
// Its name without what a list adds to it, such as the abbreviation of a unit.
std::string EdListGetOwnName(const CAbstractEdListElement& element);
// What a report shows for it: its name, its description, or both.
std::string EdListGetReportName(const CAbstractEdListElement& element, EdlistShowNameTag show);
// All the words by which it can be found.
std::string EdListGetElementText(const CAbstractEdListElement& element);

// Of the buffer for an element's name or line, which holds the longest full name and the longest
// note of a to-do. A list cuts what is longer.
inline constexpr std::size_t elementLineSize = 4096;

// The cells of the element's line in a drop-down.
std::vector<std::string> EdListGetDropDownCells(const CAbstractEdListElement& element);
struct EdListDropDownWidths {
    int whole = 0;           // in pixels; 0 leaves it to the field
    std::vector<int> stops;  // where the cells after the first one stand
    static constexpr short optionOfMainLists = 18;
    short option = 0;  // for a screen that knows it
};
// A drop-down hangs from a field of a form, or from a cell of a table.
enum class DropDownOf { field, cell };
EdListDropDownWidths EdListGetDropDownWidths(EdListTag* list, short view,
                                             DropDownOf place = DropDownOf::field);

// What the pop-up lists in the application's forms are told by a list that has its own.
struct EdListPopupLook {
    int menu = 0;
    int menuOfParts = 0;
    int levelWarning = 0;  // when an element of the wrong level is chosen
    unsigned char option = 0;
};
EdListPopupLook EdListGetPopupLook(EdListTag* list, short view);
// What such a pop-up list offers: the list's own choice, or else the usual one. `popup` may be
// null.
std::unique_ptr<CFilterBag> EdListNewPopupFilters(EdListTag* list, short view, bool withInactive,
                                                  const ElfListType* popup);

// The number of elements, where the list counts them in a way of its own; otherwise -1.
int EdListGetOwnCount(EdListTag* list, short view);
// The buttons of a list's window stand for numbered actions on the selected element. The second
// answers false for one that is of no use now.
bool EdListIsActionDisabled(const EdListWindow& window, short action);
bool EdListDoAction(const EdListWindow& window, short action);
// The text of one of the element's lines, such as a component of an assembly.
std::string EdListGetLineText(const CAbstractEdListElement& element, int line);
// The list's answer for the name of a type, as commands of the application write it.
int EdListFindType(EdListTag* list, std::string name);
// How many lines a row takes that shows these fields; 0 leaves it to the window.
int EdListCountRowLines(EdListTag* list, short view, std::span<const std::int32_t> fields,
                        int lineHeight);

// Whether elements of the type are among those that `wanted` stands for, a type or a group of them.
bool EdListTypesMatch(EdListTag* list, int type, int wanted);

// The code of the currency in which the element is kept. Empty while the company has only one, and
// from lists that keep no money.
std::string EdListGetCurrencyCode(EdListTag* list, int recNum);

// When the company file last wrote the element, by a look into the file itself.
std::int64_t EdListGetWrittenTime(CAbstractEdListElement& element);

// Runs the element's one-click report.
void EdListShowReport(const CAbstractEdListElement& element);

// Where a record of the list belongs, read without an element.
struct EdListRecordPlace {
    short view;
    short subLevel;
    int parent;
    bool isHidden;
    bool isToBeDeleted;  // as far as the list tells
};
EdListRecordPlace EdListGetRecordPlace(EdListTag* list, const void* record);

// Gives a row of the list cache the type that belongs to the view, where the list lets its rows be
// changed so. False when the row doesn't belong to the view afterwards.
bool EdListSetRowView(EdListTag* list, void* row, short view);
short EdListGetRowView(EdListTag* list, const void* row);

// What the application's other windows are told of the element. Null for a list that tells nothing.
std::unique_ptr<ContextInfo> EdListNewContextInfo(const CAbstractEdListElement& element);

// The list's title, or that of the window which the view has to itself.
std::string EdListGetWindowTitle(EdListTag* list, short view);
// The help topic of the list's window.
int EdListGetHelpId(EdListTag* list, short view);
// The number by which the help knows the view's window.
int EdListGetHelpWindow(EdListTag* list, short view);
