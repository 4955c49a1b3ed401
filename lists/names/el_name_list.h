// The parts of the names' list procedure, and what of them other libraries call.
#pragma once

#include "lists/names/el_name.h"
#include "platform/rollbook/list_call.h"

class MenuInfo;

// View 0 shows all names, each of the next ones those of one type.
enum NameView : short { allNames = 0, customerView, vendorView, employeeView, otherNameView };

// The fields of each view's dictionary that show whether a name has notes and documents, and
// whether it is to be deleted; and the first of the three about its currency. 0 for none.
struct NameViewFields {
    short notes, attachments, toBeDeleted, currency;
};
inline constexpr NameViewFields nameViewFields[] = {
    {0, 0, 9, 0}, {6, 61, 55, 58}, {6, 56, 41, 53}, {4, 38, 37, 0}, {20, 34, 33, 0}};

// -- The windows (el_name_window.cpp)

void FillNameListHelpInfo(EdListTag* list);
void NameWindowOpened(EdListWindow* window, short view);
void NameWindowClosed(const EdListWindow* window);
// What can be done with the selected customer depends on the form that is open.
void NameSetElementButtons(std::uint32_t& options, const CName& selected, EdListWindow* window);
// Adds the column for attached documents to the columns that users have chosen.
Util::Status UpdateNameListUIAttachmentColumn();

// -- Menus and commands (el_name_commands.cpp)

// The caller owns the menu.
MenuInfo* BuildNameListMenu(short view);
void NameEnableListMenu(short view, SetMenuStateTag* state);
std::int64_t NameRunListCommand(EdListTag* list, short view, const EdListCommand& command,
                                CName& name);
// Binds the element to the name that is selected in the window.
using NameSelectionCallback = void (*)(CName* selected, EdListWindow* window, void* data);
// Commands that start a transaction with the selected name. Those that the map has stay.
void AddNameListContextCommands(OVCommandMap& commands, NameSelectionCallback select, void* data);

// -- Jobs (el_name_jobs.cpp)

// Opens the form of a new job. `parent` may stand for another record afterwards, see TEJAddJob.
void AddJobToName(EdListTag* list, CName* parent, short view);
void OnAddJobToName(ElfListType* list, CName* element);
// Whether the customer can take a job now. One with the data of a job becomes the first job of a
// new customer of its name, for which `parent` then stands.
unsigned char TEJAddJob(EdListTag* list, char view, CName* parent, unsigned char ask);
// The full name of a job without its customer; empty for other names. `out` has room for a full
// name.
char* JobToString(const CName& job, char* out);
// 0 when the application has no list of job types.
short GetJobTypeListType();

// -- Places, undo and purge (el_name_places.cpp)

// These say what they have against it. A name that meets one of its text there is merged into that
// one, and the answer is false as well. `newParent` isn't valid for the top level.
unsigned char NameValidateMove(short view, CName* moved, const CName* target,
                               const CName* newParent);
unsigned char NameValidateSubLevel(CName* element, const CName* newParent, short view, short level);
bool NameValidateRootDep(const CName* moved, const CName* newParent);
// How many things bind the name, if it is a job, and the jobs below it to their customer.
int CountSubtreeRootDependencies(const CName* element);

long NameGetUndoInfo(const UndoInfoTag* undo, void** saved);
long NameFreeUndoInfo(const UndoInfoTag* undo, void* saved);
long NameApplyUndoInfo(EdListTag* list, short view, const UndoInfoTag* undo);

// The options of a purge have a bit for each type of names. These are true unless they failed.
bool NameMarkReferencesUsed(const CName* name, EdListPurgeTag* purge);
bool EmployeeMarkPayItemsUsed(const CName* employee, EdListPurgeTag* purge);
// Marks what the names refer to that stay whether they are used or not.
bool NameMarkReferencesOfKept(EdListPurgeTag* purge);
bool NamePurgeDeleteUnused(EdListTag* list, EdListPurgeTag* purge);

// -- Adding a name that was typed into a field (el_name_adding.cpp)

struct EdListNewElement;
struct EdListNotFound;
// Answers a EdListNotFound::Choice.
std::int32_t NameConfirmAdding(EdListNotFound& typed);
// The view of the new name: 0 leaves it to the engine, -1 says that the person has given up.
short NameChooseViewOfNew(FormWinTag* parent, short view, const CName* above,
                          const EdListNewElement* wanted);
// Whether an employee of this name can't be added without the form.
bool NameNeedsEmployeeForm(short view, const char* typed);

// -- Older company files (el_name_upgrades.cpp)

std::int64_t NameUpdateData(UpdateInfoTag* info, IDBManager* file,
                            DBMgr::DMTransactionHelper* transaction);
std::int64_t NameUpdateAfterLoad(UpdateInfoTag* info);
void ResortNameView(short view);
