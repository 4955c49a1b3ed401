// Small stand-ins for the edit forms of names, with the objects that the rules lead to.
#pragma once

#include "lists/names/el_cname_edit_state.h"
#include "lists/names/name_form_objects.h"
#include "platform/basekit/resources.h"
#include "platform/formsmith/tabs.h"
#include "tests/names/names.h"

// Makes the name list open small forms from an embedded resource instead of the real ones. The
// constructor registers Create as the opener, EdListDoEdit then reaches it for each name, and the
// destructor undoes this. Open also starts the edit, after which NameOf and StateOf give the name
// being edited and its edit state. The forms bind just a few fields, enough for the rules under
// test.
class NameFormTest : public NamesTest {
  protected:
    NameFormTest() { EdListSetFormOpener(GetNameListPtr(), Create); }
    // Open forms close first, without saving and from the last one back, while the opener is still
    // in place. The form id is static and would otherwise reach the next test.
    ~NameFormTest() override {
        while (!FormWinGetOpen().empty()) FormWinClose(FormWinGetOpen().back(), saveNothing, 0);
        EdListSetFormOpener(GetNameListPtr(), nullptr);
        employeeFormId = NameForm::employeeForm;
    }

    // With its record locked, as after a first change.
    static FormWinTag& Open(NameTypeType type, int recNum = 0) {
        FormWinTag& form = *EdListDoEdit(GetNameListPtr(), static_cast<short>(type + 1), recNum);
        // An answer of 0 means that nothing stood in the way of the edit.
        EXPECT_EQ(form.Send(formEditStarts), 0);
        return form;
    }
    static CName& NameOf(FormWinTag& form) { return *CName::GetNameFromFormWin(&form); }
    static CNameEditStateType::OfName& StateOf(FormWinTag& form) {
        return CName::GetNameEditStateFromFormWin(&form)->edited;
    }
    static short PageOf(FormWinTag& form, short tabs) { return FOTabGetActiveTab(form.Find(tabs)); }

    // A test may set another id before it opens an employee; the destructor puts this one back.
    inline static short employeeFormId = NameForm::employeeForm;

  private:
    static FormWinTag* Create(EdListEditData* edit, FormWinTag* parent, bool modal) {
        // Static, like the module below, because the forms go on using both after this function
        // has returned.
        static const EmbeddedFile files[] = {{"names.toml", R"(
[form.1050]
objects = [
    {id = 1001, kind = "text"},
    {id = 1018, kind = "amount"},
    {id = 1200, kind = "tabs"},
    {id = 1201, kind = "tab", page = 1},
    {id = 1202, kind = "tab", page = 2},
    {id = 1238, kind = "tab", page = 1},
]
[form.1300]
objects = [
    {id = 1001, kind = "text"},
    {id = 1035, kind = "text"},
    {id = 1230, kind = "tabs"},
    {id = 1232, kind = "tab", page = 2},
    {id = 1231, kind = "tab", page = 1},
    {id = 1233, kind = "tab", page = 1},
    {id = 1256, kind = "tab", page = 1},
]
[form.1350]
objects = [
    {id = 1001, kind = "text"},
    {id = 1035, kind = "text"},
    {id = 1230, kind = "tabs"},
    {id = 1232, kind = "tab", page = 2},
    {id = 1225, kind = "tab", page = 1},
]
[form.1]
objects = [{id = 9, kind = "label"}]
[form.2]
objects = [{id = 14683, kind = "text"}]
)"},
                                             {nullptr, nullptr}};
        static ResourceModule module(files);
        using namespace NameForm;
        // The cast holds because this opener is registered for the name list alone.
        auto& name = static_cast<CName&>(*edit->element);
        const bool isEmployee = name.GetType() == NAME_EMPLOYEE;
        // Every type but employee gets the customer form. The first name is bound for employees
        // and the credit limit for the others. The custom field and its data both use index 2, so
        // they have to change together.
        return FormWinCreate(&module, isEmployee ? employeeFormId : customerForm, EdListEditProc,
                             name.GetDiskDataPtr(), name.GetRecNum(), parent, 0, 0, edit, modal,
                             nullptr,
                             {{nameField, name.ListNameBinder()},
                              isEmployee ? FormBinding{firstNameField, name.FirstNameBinder()}
                                         : FormBinding{creditLimitField, name.CreditLimitBinder()},
                              {firstCustomField + 2, name.CustomFieldDataBinder(2)}});
    }
};
