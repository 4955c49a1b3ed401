// The form of a company whose payroll service requires certain information of each employee.
#include "lists/names/el_name_required_info.h"
#include "platform/wagelink/payroll_service.h"
#include "tests/accounts/accounts.h"
#include "tests/employees/employees.h"

namespace {

// Payroll is off and the service asks for required information, which is what makes Open give the
// form with the required fields.
class RequiredInfoTest : public EmployeeTest {
  protected:
    RequiredInfoTest() {
        UsePayroll(false);
        Demand([](PayrollServiceRules& rules) { rules.asksForRequiredInfo = true; });
    }
    // Fills in all that the service requires. Tests that need a gap fill single fields instead.
    // The hire date lies five days back, so it is a plausible one on whatever day the test runs.
    static void Complete(FormWinTag& form) {
        Fill(form, {{firstNameField, "Emma"},
                    {lastNameField, "Stone"},
                    {birthDate, "2/3/1990"},
                    {ssnField, "532-18-4471"},
                    {hireDate, Day(-5)},
                    {streetField, "1 Elm St"},
                    {city, "Salem"},
                    {homeState, "OR"},
                    {zip, "97301"}});
    }
};

}  // namespace

TEST_F(RequiredInfoTest, ANewEmployeeIsSavedOnlyWhenComplete) {
    FormWinTag& form = Open();
    ASSERT_EQ(form.id, requiredInfoForm);
    // The fixture set asksForRequiredInfo and not this one. It is true by the time the form is
    // open.
    EXPECT_TRUE(PayrollServiceRules::Get().usesRequiredInfo);
    EXPECT_EQ(PageOf(form), requiredInfoPage);
    EXPECT_EQ(form.Find(secondStreet)->GetHint(), "Address line 2");
    EXPECT_EQ(form.Find(buttonOK)->caption, "Save && Close");
    // The hire date is on the employment page too, but it can't be entered there.
    EXPECT_FALSE(form.Find(employmentPage)->content->Find(hireDate)->enabled);
    Fill(form, {{lastNameField, "Stone"}, {city, "Salem"}});
    for (const short button : {buttonOK, buttonNext}) {
        // Leaving the required page first makes the check of the page below meaningful: the
        // refused save has to lead back to it.
        form.Click(personalPage);
        ASSERT_TRUE(form.Click(button));
        // The last name and the city were filled in above and so are missing from this list.
        EXPECT_TRUE(
            WasTold(": First name, Date of birth, Social security number, Address, State, ZIP"));
        EXPECT_EQ(PageOf(form), requiredInfoPage);
    }
    // Neither OK nor Next may leave a half-finished record behind.
    EXPECT_EQ(GetNameListPtr()->GetFileCount(), 0);

    Complete(form);
    // This number is what makes the tracking say PHONE_ADDED, while the email, left empty, gives
    // NO_EMAIL_ADDED.
    Fill(form, {{638, "555-0100"}});
    ASSERT_FALSE(form.Click(buttonOK)) << LastMessage();
    EXPECT_TRUE(WasTracked("ADD_EMPLOYEE_INITIATED"));
    EXPECT_TRUE(
        WasTracked("EMP_ADD_SAVED|EMPLOYEE_CENTER|1|active|PHONETRACKING=PHONE_ADDED; "
                   "EMAILTRACKING=NO_EMAIL_ADDED; RELEASEDATE=NO_RELEASE_DATE_ADDED; "
                   "LASTDATEWORKED=NOT_ADDED; "
                   "LASTDATEONBENEFITS=NOT_ADDED; MANDATORYINFOMISSING=No; "))
        << tracked;
    EXPECT_FALSE(WasTracked("EXISTING_EMP") || WasTracked("GROWDATA"));

    // The form is chosen at opening: once the service stops asking, the same employee opens in the
    // usual form.
    Demand([](PayrollServiceRules& rules) { rules.asksForRequiredInfo = false; });
    EXPECT_EQ(Open(1).id, employeeForm);
}

TEST_F(RequiredInfoTest, AnOlderEmployeeMayBeCompletedLaterUnlessTheCompanyIsNew) {
    const int emma = AddName("Emma", NAME_EMPLOYEE);
    FormWinTag& form = Open(emma);
    EXPECT_TRUE(WasTracked("OLDMANDATORYINFOMISSING=Yes; "));
    // No click is queued, so the question about the gaps stays unanswered and the form open. With
    // "Save Anyway" the same button closes it.
    ASSERT_TRUE(form.Click(buttonOK));
    person.clicks = {"&Save Anyway"};
    ASSERT_FALSE(form.Click(buttonOK));
    EXPECT_TRUE(WasTracked("INCOMPLETETOCOMPLETE=FALSE;"));

    FormWinTag& again = Open(emma);
    // The rule changes while the form is open and still counts, as it is looked at when saving.
    // For a new company "Save Anyway" no longer helps; completing the fields does.
    Demand([](PayrollServiceRules& rules) { rules.isNewCompany = true; });
    person.clicks = {"&Save Anyway"};
    ASSERT_TRUE(again.Click(buttonOK));
    Demand([](PayrollServiceRules& rules) { rules.isNewCompany = false; });
    Complete(again);
    ASSERT_FALSE(again.Click(buttonOK)) << LastMessage();
    EXPECT_TRUE(WasTracked("INCOMPLETETOCOMPLETE=TRUE;"));
}

TEST_F(RequiredInfoTest, ValuesAreCheckedAsTheyAreEntered) {
    const auto olga = NewName("Olga", NAME_EMPLOYEE);
    olga->SetTaxID("532184471");
    ASSERT_EQ(olga->Save(), Result::ok);
    FormWinTag& form = Open();
    // Each value passes the check before its own: 532-18 is too short, 111-22-3333 has nine digits
    // but isn't valid, and 532-18-4471 is valid but Olga's, although hers was stored without
    // dashes. Today is too late for a date of birth.
    const struct {
        short field;
        std::string value, title, words;
    } cases[] = {
        {ssnField, "532-18", "Warning", "nine digits"},
        {ssnField, "111-22-3333", "Invalid Social Security Number", "no valid"},
        {ssnField, "532-18-4471", "Duplicate Social Security Number", "Olga has"},
        {birthDate, Day(0), "Date of Birth", "before today"},
    };
    for (const auto& c : cases) {
        EXPECT_NE(form.Enter(c.field, c.value), Result::ok) << c.value;
        // One message for each wrong value, neither none nor two, and the focus stays on the field
        // to be corrected.
        ASSERT_EQ(person.messages.size(), 1) << c.value;
        EXPECT_EQ(person.messages[0].title, c.title);
        EXPECT_TRUE(WasTold(c.words)) << c.value;
        EXPECT_EQ(form.focus, c.field);
    }
    Fill(form, {{birthDate, Day(-1)}, {hireDate, Day(-5)}});

    // What didn't come through the fields is found before the save.
    CName& name = *CName::GetNameFromFormWin(&form);
    // Set on the name behind the form, these values pass by the checks of the fields. The save has
    // to find them by itself.
    name.SetTaxID("532-18-4471");
    form.Click(buttonOK);
    EXPECT_TRUE(WasTold("Olga has"));
    name.SetDob(Today(1));
    form.Click(buttonOK);
    EXPECT_TRUE(WasTold("can't be right: Date of birth"));

    form.Click(employmentInfoPage);
    // The hire date is five days back, so a release six days back is refused and one four days
    // back accepted. The check works from the other side too: with that release, a hire date three
    // days back is refused.
    EXPECT_NE(form.Enter(releaseDate, Day(-6)), Result::ok);
    Fill(form, {{releaseDate, Day(-4)}});
    form.Click(requiredInfoPage);
    EXPECT_NE(form.Enter(hireDate, Day(-3)), Result::ok);
}

TEST_F(RequiredInfoTest, AStateMayAskForTheJobTitle) {
    FormWinTag& form = Open();
    Complete(form);
    // The state is set directly on the form's employee. As no form of that state asks for a job
    // title yet, the asterisk stays hidden.
    CPayrollEmployee::GetEmpFromFormWin(&form)->SetStateWorked(oregon);
    form.Click(employmentInfoPage);
    EXPECT_FALSE(form.Find(jobTitleAsterisk)->shown);
    Demand([&](PayrollServiceRules& rules) { rules.formsWithJobTitle[oregon] = "OQ"; });
    form.Click(requiredInfoPage);
    // Yes leads to the page with the job title and keeps the form open, now with the asterisk. No,
    // further down, saves without a title, so the title is asked for but not enforced.
    person.clicks = {"&Yes"};
    ASSERT_TRUE(form.Click(buttonOK));
    EXPECT_TRUE(WasTold("OR asks for the employee's job title on these forms: OQ"));
    EXPECT_EQ(PageOf(form), employmentInfoPage);
    EXPECT_TRUE(form.Find(jobTitleAsterisk)->shown);
    person.clicks = {"&No"};
    EXPECT_FALSE(form.Click(buttonOK));
}

TEST_F(RequiredInfoTest, CancelAsksOnlyAboutChanges) {
    EXPECT_OK(PayrollService::SetState(PayrollService::workersComp, PayrollService::running));
    // Nothing was entered, so the form closes without a question.
    EXPECT_FALSE(Open().Click(buttonCancel));
    EXPECT_TRUE(WasToldNothing());
    EXPECT_TRUE(WasTracked("EMPEDIT_WC_GROWDATA"));
    FormWinTag& form = Open();
    Fill(form, {{lastNameField, "Stone"}});
    // The question stays unanswered here, so the form remains open and no cancel is tracked. That
    // happens when "Discard" is chosen.
    ASSERT_TRUE(form.Click(buttonCancel));
    EXPECT_FALSE(WasTracked("CANCEL_BUTTON_CLICKED"));
    person.clicks = {"&Discard"};
    EXPECT_FALSE(form.Click(buttonCancel));
    EXPECT_TRUE(WasTracked("CANCEL_BUTTON_CLICKED"));
}

TEST_F(RequiredInfoTest, AContactLabelIsOfferedByOneRowOfBothPages) {
    FormWinTag& form = Open();
    const FormObjTag& elsewhere = *form.Find(641);
    // Copied, because choosing the entry in the other row takes it out of the list it comes from.
    const PickListTag::Entry free = elsewhere.GetChoices().entries.back();
    EXPECT_FALSE(Result::Failed(form.Enter(637, free.id)));
    EXPECT_EQ(elsewhere.GetPickList()->Find(free.id), nullptr);
    // The label that wasn't chosen is still offered, so the list lost one entry and wasn't
    // emptied.
    EXPECT_NE(elsewhere.GetPickList()->Find(contactPhone), nullptr);
}

TEST_F(RequiredInfoTest, HelpAndTheArticleAboutTheITINAreOpenedOnce) {
    // The watches have to be in place before the clicks, so that they receive the commands and can
    // count them: exactly one each.
    const CommandWatch help("ovw:ovhelp"), browser("ovw:ovbrowser");
    FormWinTag& form = Open();
    EXPECT_TRUE(form.Click(53) && form.Click(1228));
    EXPECT_TRUE(WasTracked("HELP_BUTTON_CLICKED") && WasTracked("ITIN_LINK_CLICKED"));
    ASSERT_EQ(help.GetCalls().size(), 1);
    EXPECT_NE(help.GetCalls()[0].find("HAP_PAYROLL_EMPLOYEE_ADD_EDIT"), std::string::npos);
    ASSERT_EQ(browser.GetCalls().size(), 1);
    EXPECT_NE(browser.GetCalls()[0].find("article000210"), std::string::npos);
}

TEST_F(RequiredInfoTest, APersonIsLedToThePageOnWhichAFieldIs) {
    FormWinTag& form = Open();
    CName& name = *CName::GetNameFromFormWin(&form);
    // The page that holds the field wins over the tab asked for: ssnField leads from the personal
    // tab to the required page. Field 0 names no field, so the tab decides.
    const struct {
        short tab, field, page;
    } cases[] = {{personalPage, maritalStatus, personalPage},
                 {personalPage, ssnField, requiredInfoPage},
                 {personalPage, 0, personalPage},
                 {addressPage, streetField, requiredInfoPage},
                 {employmentPage, employmentType, employmentInfoPage}};
    for (const auto& c : cases) {
        name.ChooseEmployeeFormTab(&form, c.tab, c.field);
        EXPECT_EQ(PageOf(form), c.page) << c.field;
    }
}

TEST_F(RequiredInfoTest, TheNextEmployeeBeginsEmpty) {
    FormWinTag& form = Open();
    Complete(form);
    form.Click(personalPage);
    Fill(form, {{ethnicity, "American Indian | Alaska Native"}});
    // Next saves the employee and keeps the form open for another one.
    ASSERT_TRUE(form.Click(buttonNext));
    EXPECT_TRUE(WasTracked("EMP_ADD_SAVED|EMPLOYEE_CENTER|1|")) << tracked;
    EXPECT_EQ(PageOf(form), requiredInfoPage);
    // The ethnicity is on another page than the rest, so the clearing has to reach beyond the page
    // shown.
    for (const short field : {lastNameField, ssnField, streetField, homeState, ethnicity}) {
        EXPECT_EQ(form.Find(field)->GetText(), "") << field;
    }
    // No answer is queued, so this closes only if the emptied form counts as unchanged.
    EXPECT_FALSE(form.Click(buttonCancel));
}
