// What the list of names does for other lists and libraries.
#pragma once

#include <functional>

#include "platform/basekit/status.h"

class CName;
class FormWinTag;
struct CNameEditStateType;
struct EdListPurgeTag;

// The most characters of a name.
inline constexpr std::size_t LN_NAME = 41;

// Puts a person's name together, as "John Q Smith" or as "Smith, John Q". A first or middle name
// for which there is no room is left out.
void NameMerge(char (&out)[LN_NAME + 1], const char* first, const char* middle, const char* last,
               unsigned char lastFirst);
// The name that an employee has to have by its parts and the preferences. Like all names it is
// stored without blanks around it.
std::string ComposeEmployeeName(const CName& employee);
// Takes a person's name apart, whether it is written "John Q Smith" or "Smith, John Q". The parts
// need room for 26, 6 and 26 bytes; longer ones are cut, missing ones are empty.
void NameSplit(const char* full, char* first, char* middle, char* last);
// The first letters of up to three words; `out` needs room for 4 bytes.
void NameGetInitials(const char* name, char* out);
// Gives `find` the text as a person's name in the order that it isn't written in, and then in the
// other one, until it answers true.
bool FindInBothNameOrders(const char* text, const std::function<bool(const char*)>& find);
// Binds `duplicate` to another name in the element's place that reads as `name`, or as the element
// without one, in either order of a person's name. A `name` of more than 209 characters is cut.
unsigned char FindDuplicateName(const CName& element, CName* duplicate, char* name);
unsigned char NameSupportsOpenBalReport(const CName& name);
// Makes "&Customer:Job List" the title "Customer List", in place.
char* StripNameSubsText(char* text);

// Asks about what payroll lacks of the form's employee. False keeps the form open.
bool ValidateEmployeePayroll(FormWinTag* form, CName* name, CNameEditStateType* state);

// Gives all employees the names that their parts make in the order that the company prefers, or
// none of them. Only while nobody else has the file open.
Util::Status EmpNameRemerge();

// What was recorded for a name follows it to its new type.
Util::Status ChangeNameTypeUpdateTheTargetsThatUseThisName(const CName& name);
Util::Status ChangeNameTypeUpdateTimeActivities(const CName& name);

// Keeps the name and what it refers to from being deleted by a purge. True unless that failed.
unsigned char NameMarkNameUsed(const CName& name, EdListPurgeTag* purge);
