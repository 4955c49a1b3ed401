// Edit forms of list elements: the engine's part, which is the same for every list. A list creates
// its form on ELMSG_OPEN_EDIT_FORM with EdListEditProc as the form's procedure.
#pragma once

#include <string>
#include <vector>

#include "platform/basekit/result.h"
#include "platform/formsmith/form.h"
#include "platform/rollbook/list.h"

std::int64_t EdListEditProc(FormWinTag* form, FormEventType event, FormObjTag* object,
                            short objectId, std::int64_t lData1, std::int64_t lData2);

// Opens the form of an element, or of a new one for record number 0. A record that is being edited
// already comes to the front. A new element can start as part of the one `above`. Null when the
// form can't be opened.
FormWinTag* EdListDoEdit(EdListTag* list, short view, int recNum, FormWinTag* parent = nullptr,
                         const CAbstractEdListElement* above = nullptr);
// The same for the record of `model`, or a new element of its view. The form's element takes over
// what the caller has set in the model apart from the record, see PostInit.
FormWinTag* EdListDoEdit(const CAbstractEdListElement& model, FormWinTag* parent = nullptr);
// Opens the form of a new element that starts as a copy. False for an element that has no copies.
bool EdListDoDuplicate(CAbstractEdListElement& source, FormWinTag* parent = nullptr);

// An edit form in which nothing was changed starts anew with its record as that is now.
void EdListRestartForm(FormWinTag* form);
// Gives the form's element the type that people know by this name, where its list has such names
// and nothing was entered yet. False for a list without them.
bool EdListSetFormType(FormWinTag* form, const char* typeName);
// The help anchor of a form. That of an edit form may depend on its element and its tab.
std::string EdListGetFormHelp(FormWinTag* form);

// The edit forms of some lists are opened by the application, which says here how.
using EdListFormOpener = FormWinTag* (*)(EdListEditData* edit, FormWinTag* parent, bool modal);
void EdListSetFormOpener(EdListTag* list, EdListFormOpener opener);

// What SetupOrvaAdd is told beside the text that was typed into a field.
class EdListAddNewMiscData {
  public:
    explicit EdListAddNewMiscData(const CAbstractEdListElement* element,
                                  const CAbstractEdListElement* currency = nullptr)
        : m_element(element), m_currency(currency) {}

    // The element under which the new one belongs.
    const CAbstractEdListElement* const m_element;
    // The currency that it must have.
    const CAbstractEdListElement* const m_currency;
};

// What ELMSG_EDITS_ITSELF is asked about.
inline constexpr int newElementIsMade = 4;

// Lets a person complete a new element in the list's edit form, which starts with the text as its
// name. Answers 1 when it was saved: `element` is bound to it then.
long EdListSetupItem(CAbstractEdListElement* element, EdListTag* list, short view,
                     FormWinTag* parent, const char* text, const CAbstractEdListElement* above,
                     EdListAddNewMiscData* context);

// Whether that names an element of the list which isn't in the view.
bool EdListIsInOtherView(EdListTag* list, short view, const char* text);
// The same, after telling the person so.
bool EdListRefuseOtherView(EdListTag* list, short view, const char* text);

// Asks whether a name that was typed into a field shall be added to the list, and lets the person
// complete it, unless the list offers to add it as it is. Without an element `above`, "Parent:Name"
// is added below that parent, and what is in another view is refused. A list may ask of which kind
// it shall be. Answers as EdListSetupItem.
long EdListMaybeAddNewItem(CAbstractEdListElement* element, EdListTag* list, short view, short,
                           FormWinTag* parent, const char* text,
                           const CAbstractEdListElement* above, EdListAddNewMiscData* context);

// The element that a form edits; null for a form that edits none.
CAbstractEdListElement* EdListGetFormElement(const FormWinTag* form);
bool EdListIsEditForm(const FormWinTag* form);
std::vector<FormWinTag*> EdListGetEditForms(const EdListTag* list);

// Tells the person why something could not be done, in the words of the element, and leads to the
// field that has to be mended.
void EdListHandleReturn(ResultCode result, CAbstractEdListElement* element, FormWinTag* form);
