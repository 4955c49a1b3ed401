// The edit forms of names: which one a name gets, what its objects are bound to, and the procedures
// of the forms and their tabs. What a name does in its open form is the element's (el_cname_form…).
// All that a form remembers lies in its element, its edit state and its objects, so that any number
// of them can be open.
#pragma once

#include <vector>

#include "platform/formsmith/form.h"

class CAbstractEdListElement;
class CName;
class EdListTag;
struct CNameEditStateType;
struct EdListEditData;

// A new name gets the type of the view. Null for a type without a form.
FormWinTag* BuildNameEditForm(EdListTag* list, short view, EdListEditData* edit, FormWinTag* parent,
                              bool modal);

// The hint of an empty part of a person's name, into `hintSize` bytes. False for other objects.
bool GetNameFieldHintText(char* buffer, short object);

// For the objects of the definition 1469.
std::vector<FormBinding> GetCustomFieldBindings(CName& name);
void CustomFieldsSetLabels(const EdListTag* list, short view, FormWinTag* form,
                           const CAbstractEdListElement* element);
// Shows those that the view uses: as fields while they are at most `count`, otherwise as a table.
void CustomFieldsShowLabels(const EdListTag* list, short view, short tabs, short tab,
                            FormWinTag* form, int count);
inline constexpr int customFieldsOnPage = 7;

// A strip of tabs inside a sub-form, and the page of one of its tabs. Null where there is none, or
// none yet.
FormObjTag* GetSubTabHandle(FormWinTag* form, short subTabs, short subForm);
FormMgrTag* GetSubFormHandleOfSubTab(FormWinTag* form, short subTabs, short subTab, short subForm);

// Whether the other modules allow it; see NameForm::Approval.
bool IsApproved(CName& name, int action);
// Whether customers and vendors have a class of their own.
bool NamesHaveClasses();
// Lets a vendor's box for 1099 forms, and the link beside it, follow the preference.
void Update1099UI(FormWinTag* form);
// Says on the page of payment settings whether the company protects its customers' cards.
void ShowCardNotice(FormWinTag* form);
// Whether the online service that keeps customers can be opened.
bool CanOpenCustomerService();
// Has the form follow changes that are made elsewhere, for as long as its state lives. Only the
// first call counts.
void SubscribeNameForm(FormWinTag* form, CNameEditStateType& state);

// Opens the help at a topic.
void LaunchNameFormHelp(const char* helpId);
