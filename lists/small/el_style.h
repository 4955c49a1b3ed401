// What the application does with form templates: which one a form starts with, copies and new
// names, design and printers, template files.
#pragma once

#include "lists/small/el_cstyl.h"
#include "platform/basekit/tstring.h"
#include "platform/formsmith/dialog.h"
#include "platform/toolbench/file_dialogs.h"

class CFormStyle;
class EdListWriteLockList;

// The template with which a new transaction of that kind starts: the preferred one or else the
// first that isn't inactive. A kind of form without any template gets its standard one. The result
// has no record for a transaction that isn't printed from a template.
enum ELStyleGetDefaultForViewDirective : int {
    styleFollowsPreferences = 0,
    styleTakesPreferences = 1,  // a new standard template keeps to the preferences of today
};
CCustomStyle& ELStyleGetDefaultForView(CCustomStyle* result, TViewType view,
                                       ELStyleGetDefaultForViewDirective directive);

// Prefers a template. Invoices have three preferences.
enum ELStyleDefaultForView : int { styleProgressInvoice = 0, styleSOInvoice = 1, styleUsual = 2 };
void ELStyleSetDefaultForView(TViewType view, const CCustomStyle& style,
                              ELStyleDefaultForView which);

void ELStyleCreateStandard(unsigned char flag);

// Keeps others from changing any template. Null, and the user is told why, when somebody is at it.
EdListWriteLockList* LockEntireCustomStyleList();
void ReleaseEntireCustomStyleList(EdListWriteLockList* locks);

// Turns a name of at most `maxLength` characters into that of its next copy: "Copy of: Invoice",
// "Copy 2 : Invoice", "Copy 3 : Invoice". True when it became another name.
unsigned char CreateDuplicateName(char* name, short maxLength);
// Goes on to names of copies until no template has the name. False when they don't suffice.
using StyleName = char[sizeof(CustomStyleType::name)];
bool MakeUnusedName(StyleName& name);

// False when the template's layout is damaged. A template that never had one has the standard one.
[[nodiscard]] bool ReadOwnLayout(CFormStyle& layout, const CCustomStyle& style);

// Asks for which kind of form a template shall be. `initial` is -1, or the kind of the template
// that is being copied. Answers -1 when none was chosen.
short SelectStyleType(FormWinTag* parent, short initial);

// Copies a template of the kind `form`, for the same kind or for one that a person chooses. The
// caller deletes the copy; null when there is none.
enum StyleAskDirective : int { styleAsksForType = 0, styleSameType = 1 };
CCustomStyle* DuplicateStyleReturnStyle(CCustomStyle* source, short form,
                                        StyleAskDirective directive);
void DuplicateStyle(CCustomStyle* source, short form, StyleAskDirective directive);

// The template of that name and kind, as a new element that the caller deletes. It is one that
// isn't in the file yet when there is none.
CCustomStyle* FindStyleByName(const char* name, short form);

// The procedures of the windows that ask for a type, manage templates, and ask for the one to
// align.
inline constexpr FormProcedure SelectStyleTypeProc = Dialog::Procedure;
inline constexpr FormProcedure SelectStyleWindowProc = Dialog::Procedure;
inline constexpr FormProcedure SelectStyleFormProc = Dialog::Procedure;

// Sets up the object of a dialog in which a person chooses among the templates of one view.
void SetUpStyleChoice(FormObjTag* choice, short view);

// The window in which a person chooses, copies, renames and deletes templates of one kind.
struct SelectStyleTag {
    CCustomStyle style{featurePlain};  // the chosen one
    StyleName name = {};
    short form = 0;
    int startRecNum = 0;
    // The caller's template is gone and has to be replaced, whatever closes the window.
    bool changed = false;
};
// Answers the button that closed the window; `style` is the template that was chosen with OK.
short SelectStyleWindow(FormWinTag* parent, short form, CCustomStyle* style, FormWinTag*);
void RenameTemplate(CCustomStyle style, Util::TString name, short form, FormWinTag* window);
void DeleteTemplate(SelectStyleTag* window);

// Lets a person design the template, or a new one. Without `ask` a new one is for the kind `form`,
// unless that is negative. An empty name stands for one that no template has.
void LaunchEnhancedWorkflow(short form, FormWinTag* parent, CCustomStyle* style, const char* name,
                            bool ask);
// A name for a new template. The caller frees it through the memory manager.
char* MakeDefaultStyleName(short form);

// Lets a person align the printer for a template of that kind.
void ELStyleAlign(OvEnumerations::CustomFormType form, FormWinTag* parent);

// Opens the web page with templates: to look around, to download, or with help. Answers 1 when it
// can't be shown.
enum StyleTemplatesChoices : int { stylePage = 0, styleDownloads = 1, styleHelp = 2 };
long ELLaunchTemplatesPage(StyleTemplatesChoices choice);

// For what the application does with templates. Tells the person when it has no such command; the
// list has done its part either way, and the answer is 1.
long HandedToApplication(bool hasRun);

// Template files. An imported template is shown for a person to complete and save it; a file that
// can't be read changes nothing.
void ImportStyle();
void ELImportStyleFile(GlueFSSpecTag* file);
void ExportStyle(CCustomStyle* style, short form);

// The fields of a template's record in files up to version 54, in their order.
std::vector<OVDataDict> GetOldStyleLayout(int version);
// Brings the templates of an older company file up to date, as the engine's update managers do.
std::int64_t UpdateStyles(EdListTag* list, UpdateInfoTag* info, IDBManager* file,
                          DBMgr::DMTransaction* transaction);
