/*
 * Opens an account form that contains a subform with two tabs, and checks when the pages are set
 * up, which objects can be reached and whose procedure hears of an event. Form 100 holds form 101
 * in object 117, and the tabs in 101 hold forms 102 and 103. One Account is the reference value at
 * each level: the procedures write to its `events`, and the check boxes are bound to its bytes. It
 * must therefore outlive the form.
 */
#include "platform/formsmith/sub_form.h"

#include <gtest/gtest.h>

#include <string>

#include "platform/basekit/resources.h"
#include "platform/formsmith/tabs.h"

namespace {

const EmbeddedFile files[] = {{"account.toml", R"(
[form.100]
objects = [{id = 116, kind = "check", caption = "Inactive"}, {id = 117, kind = "subform"}]
[form.101]
objects = [
    {id = 121, kind = "tabs"},
    {id = 122, kind = "tab", caption = "General"},
    {id = 123, kind = "tab", caption = "Online"},
]
[form.102]
objects = [{id = 136, kind = "check", caption = "Sub"}, {id = 149, kind = "button", caption = "Examples"}]
[form.103]
objects = [{id = 196, kind = "check", caption = "Banking"}]
)"},
                              {nullptr, nullptr}};

// The fields of an account form, and what its procedures were told.
struct Account {
    ResourceModule module{files};
    unsigned char inactive = 0, sub = 0, banking = 0;
    std::string events;
    bool isRefused = false;
};

// Serves both pages, and tells them apart by the tab that holds the page: 122 means form 102,
// otherwise it is 103.
std::int64_t Page(FormMgrTag* page, FormEventType event, FormObjTag* object, short id) {
    auto& account = *static_cast<Account*>(SubFormGetRefCon(page));
    const short form = page->holder->id == 122 ? 102 : 103;
    switch (event) {
        case subFormSetUp:
            account.events += "set up " + std::to_string(form) + ", ";
            // Turned round because a procedure answers 0 when it has no objection, while
            // SubFormSetOffsets answers true when it succeeds.
            return !SubFormSetOffsets(page, &account.module, form, form,
                                      {form == 102 ? FormBinding(136, &account.sub)
                                                   : FormBinding(196, &account.banking)});
        // Page 102 asks for the focus on its check box; 0 names no field.
        case subFormFirstField:
            return form == 102 ? 136 : 0;
        case formFieldEntered:
            return account.isRefused;
        case formDataChanged:
        case formClicked:
            // The page must also find the object by its number, and it has to be the very one that
            // came with the event.
            account.events += std::to_string(event) + " from " + std::to_string(id) + ", ";
            EXPECT_EQ(FormWinGetObjHandle(page, id), object);
            return 0;
        default:
            return 0;
    }
}
std::int64_t PageProcedure(FormMgrTag* page, FormEventType event, FormObjTag* object, short id,
                           std::int64_t, std::int64_t) {
    return Page(page, event, object, id);
}
// Answers true for kind 0 alone; for other kinds the pointer is filled in but the answer is 0.
std::int64_t GivePage(FormMgrTag*, short kind, short, SubFormProcedure* procedure) {
    *procedure = PageProcedure;
    return kind == 0;
}
std::int64_t TabsProcedure(FormMgrTag* subForm, FormEventType event, FormObjTag*, short,
                           std::int64_t, std::int64_t) {
    auto* account = static_cast<Account*>(SubFormGetRefCon(subForm));
    // The subform is filled when it is set up; for other events the && stops early and the answer
    // is 0.
    return event == subFormSetUp &&
           !SubFormSetOffsets(subForm, &account->module, 101, 101, {{121, GivePage, account}});
}
std::int64_t Main(FormWinTag* form, FormEventType event, FormObjTag*, short id, std::int64_t,
                  std::int64_t) {
    auto& account = *static_cast<Account*>(FormWinGetRefCon(form));
    if (event == formDataChanged) account.events += "main " + std::to_string(id) + ", ";
    return 0;
}

FormWinTag* Open(Account& account) {
    return FormWinCreate(&account.module, 100, Main, nullptr, 0, nullptr, 0, 0, &account, false,
                         nullptr, {{116, &account.inactive}, {117, TabsProcedure, &account}});
}

TEST(SubForm, PagesAreSetUpWhenTheyAreFirstInFront) {
    Account account;
    FormWinTag* form = Open(account);
    ASSERT_NE(form, nullptr);
    FormMgrTag* inside = SubFormGetFormMgrHandle(FormWinGetObjHandle(form, 117));
    ASSERT_NE(inside, nullptr);
    EXPECT_EQ(FormWinHandleFromWindow(inside), form);
    EXPECT_EQ(form->focus, 136);
    // The second page has not been in front yet, so its objects don't exist.
    EXPECT_EQ(form->Find(196), nullptr);

    form->Click(123);
    form->Click(122);
    form->Click(123);
    // Coming back to a tab sets nothing up again: four visits, counting the first page at opening,
    // leave two entries.
    EXPECT_EQ(account.events, "set up 102, set up 103, ");
    EXPECT_TRUE(form->Find(196)->IsShown());
    EXPECT_FALSE(form->Find(136)->IsShown());
    EXPECT_TRUE(Result::Failed(form->Enter(136, 1)));

    // A tab is an object like others.
    FormWinDisableObj(inside, 122);
    // A disabled tab can't be brought to the front, so the page of 123 stays there.
    EXPECT_FALSE(FOSubTabSetActiveTab(form->Find(121), 122, 0));
    EXPECT_TRUE(form->Find(196)->IsShown());
    // Hiding the outermost holder hides what is nested in it, down to the check box on the page.
    FormWinHideObj(form, 117);
    EXPECT_FALSE(form->Find(196)->IsShown());
    FormWinClose(form, saveNothing, 0);
}

TEST(SubForm, EventsGoToTheProcedureOfThePage) {
    Account account;
    FormWinTag* form = Open(account);
    // Forgets the "set up 102, " that opening has recorded.
    account.events.clear();
    form->Click(136);
    form->Click(149);
    form->Click(116);
    // A check box reports its change first, as 15, and then the click, as 13; the button has no
    // value and reports just the click. Object 116 lies on the outer form, so Main hears of it and
    // the page doesn't.
    EXPECT_EQ(account.events, "15 from 136, 13 from 136, 13 from 149, main 116, ");
    EXPECT_EQ(account.sub, 1);
    account.isRefused = true;
    // Accepted, this click would turn the 1 into 0; the page's answer to formFieldEntered prevents
    // that.
    form->Click(136);
    EXPECT_EQ(account.sub, 1);
    FormWinClose(form, saveNothing, 0);
}

}  // namespace
