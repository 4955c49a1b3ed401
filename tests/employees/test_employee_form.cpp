// The usual form of an employee: its pages, its sub-forms and the editors that it opens.
#include "lists/names/el_name_component.h"
#include "lists/payroll/el_cpayschedule.h"
#include "lists/small/el_cproj.h"
#include "platform/hostframe/rights.h"
#include "platform/rollbook/bucket.h"
#include "platform/toolbench/currency_format.h"
#include "platform/wagelink/payroll_service.h"
#include "platform/wagelink/service_broker.h"
#include "platform/wageworks/employee_pay_items.h"
#include "tests/employees/employees.h"

namespace {
// These are numbers of objects on the form, used in the same way as the named fields: the buttons
// that open the three sub-forms, then the fields for a leave and for a release.
constexpr short taxesButton = 30966, depositButton = 30967, timeOffButton = 30968;
constexpr short leaveStart = 1264, leaveReturn = 1266, leaveReason = 1268,
                terminationRelease = 1275;
}  // namespace

TEST_F(EmployeeTest, AnEmployeeIsEnteredWholeAndIsThereAfterReopening) {
    EXPECT_OK(PrefsChange([](PrefsTag& preferences) { preferences.SetUseClasses(true); }));
    // The boss is added before the new employee, who therefore gets the next record number, boss +
    // 1, further down.
    const int boss = AddName("Boss", NAME_EMPLOYEE), north = Add<CClass>("North");
    CPaySchedule schedule(0, featurePlain);
    schedule.SetName("Fridays");
    // The employee takes the weekly period from this schedule. That is why the field for the
    // frequency is locked once "Fridays" is chosen.
    schedule.SetPayFrequency(PAY_WEEKLY);
    schedule.SetNextLogicalPayDate(Today(3));
    schedule.SetPayPeriodEndDate(Today());
    ASSERT_EQ(schedule.Save(), Result::ok);

    FormWinTag& form = Open();
    // The event is logged by the opening of the form alone, before anything is entered.
    EXPECT_TRUE(WasTracked("EMPEDIT_WC_NOGROWDATA"));
    EXPECT_EQ(form.Find(ethnicity)->GetText(), "");
    Fill(form, {{firstNameField, "Emma"},
                {lastNameField, "Stone"},
                {ssnField, "532184471"},
                {birthDate, "2/3/1990"},
                {gender, "Female"},
                {ethnicity, "American Indian | Alaska Native"}});
    form.Click(addressPage);
    Fill(form, {{streetField, "1 Elm St"},
                {city, "Salem"},
                {homeState, "OR"},
                {zip, "97301"},
                {638, "555-0100"},
                {1303, "Bob"},
                {1305, "Brother"}});
    form.Click(employmentInfoPage);
    Fill(form, {{hireDate, Day(-30)}, {jobTitle, "Cook"}, {supervisor, "Boss"}});
    form.Click(payrollPage);
    Fill(form, {{paySchedule, "Fridays"}, {payClass, "North"}});
    EXPECT_FALSE(form.Find(payFrequency)->enabled);
    // The sub-form opens inside the click on its button, so its entries are prepared first. The
    // "2" in field 11 comes back below as fedAllowances.
    person.use = [](FormWinTag& taxes) {
        Fill(taxes, {{11, "2"}});
        taxes.Click(3);
        Fill(taxes, {{20, "OR"}});
        EXPECT_FALSE(taxes.Click(buttonOK));
    };
    form.Click(taxesButton);
    person.use = [](FormWinTag& timeOff) {
        // A time with 75 minutes is refused. Of the values that follow, 7:30 is kept as 450
        // minutes and 1.25 hours as 75 minutes.
        EXPECT_NE(timeOff.Enter(10, "7:75"), Result::ok);
        Fill(timeOff, {{10, "7:30"}, {20, "1.25"}, {23, "0.0385"}});
        EXPECT_FALSE(timeOff.Click(buttonOK));
    };
    form.Click(timeOffButton);
    // The result is ignored on purpose: the call only empties the messages, so that the check
    // after the OK judges the save alone.
    WasToldNothing();
    ASSERT_FALSE(form.Click(buttonOK)) << LastMessage();
    EXPECT_TRUE(WasToldNothing()) << "all steps of the set-up were done";

    Reopen();
    const CName emma(boss + 1, featurePlain);
    const CPayrollEmployee employee = CPayrollEmployee::DownCast(emma);
    EXPECT_STREQ(emma.GetName(), "Emma Stone");
    EXPECT_STREQ(emma.GetTaxID(), "532-18-4471");
    EXPECT_STREQ(emma.GetTel1(), "555-0100");
    EXPECT_EQ(emma.GetStateType(), oregon);
    EXPECT_EQ(employee.GetHireDate(), Today(-30));
    EXPECT_EQ(employee.GetPayPeriod(), PAY_WEEKLY);
    EXPECT_EQ(employee.GetClass().GetRecNum(), north);
    EXPECT_EQ(employee.GetHrSupervisor().GetRecNum(), boss);
    // Object 1303 is the second emergency contact, so "Bob" is expected at index 1.
    EXPECT_STREQ(employee.HR().emergencyNames[1], "Bob");
    EXPECT_EQ(employee.GetStateWorked(), oregon);
    EXPECT_EQ(employee.Payroll().fedAllowances, 2);
    EXPECT_EQ(employee.Payroll().sick.accrued, 450);
    EXPECT_EQ(employee.Payroll().vacation.accrued, 75);
    // For each hour worked it makes two weeks a year.
    const double eachHour = employee.Payroll().vacation.rate + employee.Payroll().vacationRateRest;
    // The rate is kept in minutes in two fields that have to be added. 0.0385 hours are 2.31
    // minutes; over 2080 hours that makes 4804.8, within 10 of the 4800 minutes in 80 hours.
    EXPECT_NEAR(eachHour * 2080, 80 * 60, 10);

    FormWinTag& again = Open(emma.GetRecNum());
    EXPECT_STREQ(employee.GetHrEthnicity(), "American Indian | Alaska Native");
    EXPECT_EQ(again.Find(ethnicity)->GetText(), employee.GetHrEthnicity());
    EXPECT_EQ(again.Find(streetField)->GetText(), "1 Elm St");
    EXPECT_EQ(again.Find(paySchedule)->GetText(), "Fridays");
    // Filling the fields from the record must not count as an edit.
    EXPECT_FALSE(again.Send(formIsDirty));

    // While the form is open, another object changes the pay period on disk. The form is then
    // saved with only a telephone number edited, and must not write its own older weekly period
    // back.
    CName paidOtherwise(emma.GetRecNum(), featurePlain);
    CPayrollEmployee::DownCast(paidOtherwise).SetPayPeriod(PAY_MONTHLY);
    ASSERT_TRUE(paidOtherwise.WriteToDisk());
    again.Click(addressPage);
    Fill(again, {{638, "555-0101"}});
    ASSERT_FALSE(again.Click(buttonOK)) << LastMessage();
    EXPECT_EQ(CPayrollEmployee::DownCast(CName(emma.GetRecNum(), featurePlain)).GetPayPeriod(),
              PAY_MONTHLY)
        << "Only what was edited changes.";
}

TEST_F(EmployeeTest, BankAccountsAreCheckedAndLieEncryptedInTheFile) {
    const int emma = AddName("Emma", NAME_EMPLOYEE);
    FormWinTag& form = Open(emma, payrollPage);
    // The sub-form stays open after each refused OK and keeps what was entered, so each step
    // corrects just one thing.
    person.use = [&](FormWinTag& deposit) {
        deposit.Click(1);
        // In a routing number the digits are weighted 3, 7, 1 in turn and the sum must be a
        // multiple of 10. 123456789 gives 159 and is refused; 123456780, used below, gives 150.
        Fill(deposit, {{11, "123456789"}, {12, "7700112233"}, {13, "Checking"}});
        EXPECT_TRUE(deposit.Click(buttonOK));
        EXPECT_TRUE(WasTold("No bank has this routing number"));
        deposit.Click(2);
        // Only the routing number of the first account is entered again; its account number and
        // type remain from the first attempt.
        Fill(deposit, {{11, "123456780"}, {21, "123456780"}, {22, "42"}, {23, "Savings"}});
        EXPECT_TRUE(deposit.Click(buttonOK));
        EXPECT_TRUE(WasTold("how much goes to the first"));
        // With two accounts the first needs a share. A percentage over 100 is accepted as an entry
        // and refused at the OK.
        Fill(deposit, {{14, "150%"}});
        EXPECT_TRUE(deposit.Click(buttonOK));
        EXPECT_TRUE(WasTold("at most 100%"));
        Fill(deposit, {{14, "25%"}});
        EXPECT_FALSE(deposit.Click(buttonOK));
    };
    form.Click(depositButton);
    ASSERT_FALSE(form.Click(buttonOK)) << LastMessage();

    const CName saved(emma, featureReadOnlyDisk);
    const CPayrollEmployee employee = CPayrollEmployee::DownCast(saved);
    ASSERT_EQ(employee.GetNumDirDep(), 2);
    EXPECT_STREQ(employee.GetDirDepAcct(0).accountNumber, "7700112233");
    EXPECT_EQ(employee.GetDirDepAcct(1).accountType, DirDepAcctTag::savings);
    // The column is read directly, past the employee classes. They give the account number back in
    // plain digits, and the stored text must not contain those digits.
    DBMgr::Statement stored = Db().Prepare("SELECT account_number FROM employee_direct_deposits");
    ASSERT_TRUE(stored.Next());
    EXPECT_EQ(stored.GetText(0).find("7700112233"), std::string::npos);
}

TEST_F(EmployeeTest, PagesFollowPayrollTheEmploymentTypeAndRights) {
    const int emma = AddName("Emma", NAME_EMPLOYEE);
    for (const bool usesPayroll : {false, true}) {
        UsePayroll(usesPayroll);
        FormWinTag& form = Open(emma);
        // Exactly one of the two pages is shown: payroll when payroll is used, compensation when
        // it isn't.
        EXPECT_EQ(form.Find(payrollPage)->shown, usesPayroll);
        EXPECT_EQ(form.Find(compensationPage)->shown, !usesPayroll);
        form.Click(buttonCancel);
    }

    FormWinTag& form = Open(emma, employmentPage);
    Fill(form, {{employmentType, "Owner"}});
    // The form is moved to another page first. The return to the employment page, with the focus
    // on the type, is then the answer to the refused payroll page and not just where the form
    // already was.
    form.Click(personalPage);
    form.Click(payrollPage);
    EXPECT_TRUE(WasTold("An owner"));
    EXPECT_EQ(PageOf(form), employmentInfoPage);
    EXPECT_EQ(form.focus, employmentType);
    Fill(form, {{employmentType, "Regular"}});
    {
        // The refusal holds for each list action until the block ends. The same click leaves the
        // page unchanged inside the block and opens the payroll page after it.
        struct NoRight : Approve<ApproveListAction> {
            void OnApprove(Util::Status& status, const ApproveListAction*) override {
                status = Util::Status(Result::fail, "Not for you.");
            }
        } noRight;
        form.Click(payrollPage);
        EXPECT_EQ(PageOf(form), employmentInfoPage);
    }
    form.Click(payrollPage);
    EXPECT_EQ(PageOf(form), payrollPage);
    EXPECT_FALSE(form.Find(payClass)->shown);
    // The form is already open here: the class field must appear on the change of the preference,
    // without reopening.
    EXPECT_OK(PrefsChange([](PrefsTag& preferences) { preferences.SetUseClasses(true); }));
    EXPECT_TRUE(form.Find(payClass)->shown);
    form.Click(buttonCancel);

    for (const auto& [action, object] : {std::pair{approveEmployment, hireDate},
                                         {approveWorkersComp, workersCompCode},
                                         {approvePay, earningsTable}}) {
        // The refusal is in force while the form opens and ends with each pass, so the three never
        // add up. The inner loop checks that the matching field is locked and that the other two
        // are not.
        const Forbidden forbidden(action);
        FormWinTag& locked = Open(emma);
        for (const short each : {hireDate, workersCompCode, earningsTable}) {
            EXPECT_EQ(locked.Find(each)->enabled, each != object) << action << " " << each;
        }
        locked.Click(buttonCancel);
    }
}

TEST_F(EmployeeTest, AReleaseFollowsTheHiringOnBothPages) {
    const int emma = AddName("Emma", NAME_EMPLOYEE);
    FormWinTag& form = Open(emma, employmentPage);
    // Nine days ago is the hiring and two days ago the original hiring. That order brings a
    // warning, but the entry stands, whereas a release before the hiring is refused outright.
    Fill(form, {{hireDate, Day(-9)}, {originalHireDate, Day(-2)}});
    EXPECT_TRUE(WasTold("original hire date is later"));
    EXPECT_NE(form.Enter(releaseDate, Day(-10)), Result::ok);
    EXPECT_TRUE(WasTold("before the day of hiring"));
    // The refused release left no date behind, so the box that depends on it is still hidden.
    EXPECT_FALSE(form.Find(deceased)->shown);

    form.Click(terminationPage);
    // The field on the termination page keeps the same rule as the one on the employment page.
    EXPECT_NE(form.Enter(terminationRelease, Day(-10)), Result::ok);
    Fill(form, {{terminationRelease, Day(-1)}});
    EXPECT_TRUE(WasTold("released on " + Day(-1)));
    form.Click(deceased);
    EXPECT_EQ(form.Find(deceased)->GetText(), "1") << "on the other page too";
    form.Click(employmentPage);
    EXPECT_EQ(form.Find(releaseDate)->GetText(), Day(-1));
    EXPECT_TRUE(form.Find(deceased)->shown);
    // The rule holds from the other side too: with a release yesterday, the hiring can't be moved
    // to today.
    EXPECT_NE(form.Enter(hireDate, Day(0)), Result::ok);
    ASSERT_FALSE(form.Click(buttonOK)) << LastMessage();
    EXPECT_TRUE(CPayrollEmployee::DownCast(CName(emma, featurePlain)).GetIsDeceased());

    FormWinTag& again = Open(emma, employmentPage);
    // Emptying the release date hides the box, and the save must also clear the flag that was
    // stored before. Otherwise it would remain with no field to show it.
    Fill(again, {{releaseDate, ""}});
    EXPECT_FALSE(again.Find(deceased)->shown);
    ASSERT_FALSE(again.Click(buttonOK)) << LastMessage();
    EXPECT_FALSE(CPayrollEmployee::DownCast(CName(emma, featurePlain)).GetIsDeceased());
}

TEST_F(EmployeeTest, ALeaveIsKeptWithItsEmployeeOnly) {
    UsePayroll(false);
    FormWinTag& form = Open();
    Fill(form, {{lastNameField, "Emma"}});
    form.Click(employmentInfoPage);
    form.Click(leavePage);
    Fill(form, {{leaveStart, Day(-3)}, {leaveReason, "Travel"}});
    EXPECT_TRUE(WasToldNothing());
    // A return on day -4 lies before the start on day -3. The field accepts it with a message, and
    // the next entry corrects it.
    Fill(form, {{leaveReturn, Day(-4)}});
    EXPECT_TRUE(WasTold("returns before the leave begins"));
    Fill(form, {{leaveReturn, Day(4)}});
    // Next saves this employee and moves on to an empty form. The reason must not be carried over,
    // and the cancel drops only the empty form.
    form.Click(buttonNext);
    EXPECT_EQ(form.Find(leaveReason)->GetText(), "");
    form.Click(buttonCancel);

    FormWinTag& again = Open(1, leavePage);
    EXPECT_EQ(again.Find(1327)->caption, "On leave until " + Day(4));
    EXPECT_EQ(again.Find(leaveReason)->GetText(), "Travel");
    // Editing a stored leave changes it in place, so the history must still have one entry after
    // the save.
    Fill(again, {{leaveReason, "Study"}});
    EXPECT_TRUE(again.Send(formIsDirty));
    ASSERT_FALSE(again.Click(buttonOK)) << LastMessage();
    const CName emma(1, featureReadOnlyDisk);
    ASSERT_EQ(emma.ReadEmployeeData()->histLeave.size(), 1);
    EXPECT_STREQ(emma.ReadEmployeeData()->histLeave[0].reason, "Study");
}

TEST_F(EmployeeTest, ALeaveIsAddedOnceHoweverOftenItsSaveIsRefused) {
    UsePayroll(false);
    const int emma = AddName("Emma", NAME_EMPLOYEE);
    // The employee has no social security number, so this demand makes each OK fail until it is
    // lifted.
    Demand([](PayrollServiceRules& rules) { rules.needsSSN = true; });
    FormWinTag& form = Open(emma, leavePage);
    // The leave is entered twice with different starts, and each OK is refused. The second start
    // has to replace the first.
    for (const int start : {-3, -2}) {
        form.Click(leavePage);
        Fill(form, {{leaveStart, Day(start)}, {leaveReason, "Travel"}});
        ASSERT_TRUE(form.Click(buttonOK));
        CName::GetNameFromFormWin(&form)->ChooseEmployeeFormTab(&form, leavePage, 0);
    }
    Demand([](PayrollServiceRules& rules) { rules.needsSSN = false; });
    ASSERT_FALSE(form.Click(buttonOK)) << LastMessage();
    const CName saved(emma, featureReadOnlyDisk);
    // A leave added at each attempt would give two or three entries. There must be one, with the
    // last start entered, day -2.
    ASSERT_EQ(saved.ReadEmployeeData()->histLeave.size(), 1);
    EXPECT_EQ(saved.ReadEmployeeData()->histLeave[0].startDate, Today(-2));
}

TEST_F(EmployeeTest, TheLinkToPayrollIsTheBrokers) {
    const auto link = [] {
        FormWinTag& form = Open();
        const FormObjTag& object = *form.Find(payrollLink);
        // The result is the caption, or "hidden", then a space and the command. "hidden " with its
        // trailing space therefore means that there is no command either.
        const std::string shown = (object.shown ? object.caption : "hidden") + " " +
                                  CName::GetNameFromFormWin(&form)->GetPayrollLinkCommand();
        form.Click(buttonCancel);
        return shown;
    };
    EXPECT_EQ(link(), "hidden ");
    // A caption without a command isn't enough to show the link.
    EXPECT_OK(SetSetting(ServiceBroker::newEmployeePayrollLink, {"Try it", ""}));
    EXPECT_EQ(link(), "hidden ");
    EXPECT_OK(SetSetting(ServiceBroker::newEmployeePayrollLink, {"Try it", "ovw:try"}));
    Reopen();
    EXPECT_EQ(link(), "Try it ovw:try");

    // Without its table the setting can't be read. The form must open all the same, with the link
    // hidden and the failure in the log.
    EXPECT_OK(Db().Execute("DROP TABLE service_settings"));
    std::string logged;
    const auto before =
        Util::Ops::SetLogHandler([&](int, int, const std::string& text) { logged += text; });
    EXPECT_EQ(link(), "hidden ");
    Util::Ops::SetLogHandler(before);
    EXPECT_NE(logged.find("ConfigureEmployeePayrollLink"), std::string::npos);
}

TEST_F(EmployeeTest, AnOpenFormWarnsOfTaxesAndTakesReloadedData) {
    const auto emma = NewName("Emma", NAME_EMPLOYEE);
    CPayrollEmployee employee = CPayrollEmployee::DownCast(*emma);
    // An allowance for state tax is stored without a state, and opening the form is enough to
    // bring the warning.
    employee.EditPayroll([](EmpType& payroll) { payroll.stateAllowances = 1; });
    ASSERT_EQ(emma->Save(), Result::ok);
    FormWinTag& form = Open(emma->GetRecNum(), payrollPage);
    EXPECT_TRUE(WasTold("Choose the state for which tax is withheld"));

    form.Click(pensionPlan);
    // Setting this preference makes open forms read their data again, which drops the unsaved
    // click on the pension plan. The preference is then off again, so it acts as a signal for one
    // reload and not as a lasting choice.
    EXPECT_OK(PrefsChange([](PrefsTag& preferences) { preferences.SetReloadEmployeeData(true); }));
    EXPECT_EQ(form.Find(pensionPlan)->GetText(), "0");
    EXPECT_FALSE(PrefGetPrefHandle()->GetReloadEmployeeData());
}

TEST_F(EmployeeTest, TheLineOfTheCityIsNeverTakenForAStreet) {
    UsePayroll(false);
    // The cases leave out or shorten parts of the address, so the line with the city takes
    // different shapes: without a state, without a city, with a city of two words, with a short
    // zip. The last has no street at all, so the city's line comes first.
    const struct {
        const char *street, *city, *state, *zip;
    } cases[] = {{"1 Elm St", "Salem", "OR", "97301"}, {"1 Elm St", "Salem", "", ""},
                 {"1 Elm St", "", "OR", ""},           {"1 Elm St", "Port Washington", "", "11050"},
                 {"1 Elm St", "Salem", "OR", "973"},   {"", "Salem", "OR", "97301"}};
    const int emma = AddName("Emma", NAME_EMPLOYEE);
    const auto reported = [&](short field) {
        Bucket bucket;
        // The value is read from the record on disk, as a report would get it. The temporary name
        // lives until the end of the statement, so its data stays valid during the call. A "-"
        // tells a missing text from an empty one.
        ElDictGetComponent(NameDictionary::employees, 1)
            ->GetString(field, 0, formatUsual, CName(emma, featurePlain).GetDiskDataPtr(), emma,
                        &bucket);
        return bucket.Get<std::string>().value_or("-");
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(std::string(c.city) + "|" + c.state + "|" + c.zip);
        FormWinTag& form = Open(emma, personalPage);
        Fill(form, {{printedNameField, "Emma Stone"}});
        form.Click(addressPage);
        Fill(form, {{streetField, c.street}, {city, c.city}, {homeState, c.state}, {zip, c.zip}});
        ASSERT_FALSE(form.Click(buttonOK)) << LastMessage();
        // Object 35 must give the street and 36 nothing. For the last case both are empty, and
        // "Salem, OR 97301" must not turn up in either.
        EXPECT_EQ(reported(35), c.street);
        EXPECT_EQ(reported(36), "");
        FormWinTag& again = Open(emma, addressPage);
        EXPECT_EQ(again.Find(streetField)->GetText(), c.street);
        EXPECT_EQ(again.Find(secondStreet)->GetText(), "");
        again.Click(buttonCancel);
    }

    // The last case left the employee without a street, so the demand refuses the OK and leads to
    // the address page. A street alone is enough, since city, state and zip are already stored.
    Demand([](PayrollServiceRules& rules) { rules.needsAddress = true; });
    FormWinTag& form = Open(emma);
    ASSERT_TRUE(form.Click(buttonOK));
    EXPECT_EQ(PageOf(form), addressPage);
    Fill(form, {{streetField, "2 Oak St"}});
    EXPECT_FALSE(form.Click(buttonOK)) << LastMessage();
}

TEST_F(EmployeeTest, LocalTaxesAreEnteredOnceEachAndKnowTheirLaw) {
    const int transit = AddPayItem("Transit", PAYITEM_OTHER_TAX, [](CCPayItem& item) {
        item.SetLocality(userDefinedLocality);
        item.SetIsEmployeeRec(true);
        // The default is kept as a negative amount and shown without its sign: 60,000 units appear
        // as 0.6%, so 100,000 units are one percent.
        item.SetDefaultAmount(BalType::FromUnits(-60'000, BalType::percentage));
    });
    const int emma = AddName("Emma", NAME_EMPLOYEE);
    FormWinTag& form = Open(emma, payrollPage);
    person.use = [&](FormWinTag& taxes) {
        taxes.Click(4);
        TeskTableTag& table = *taxes.Find(30)->rows;
        // The table itself accepts the same item in two rows; the repetition is found only at the
        // OK.
        for (const int row : {0, 1}) {
            EXPECT_TRUE(table.Insert(row));
            EXPECT_EQ(table.Enter(row, 1, "Transit"), Result::ok);
        }
        EXPECT_EQ(table.GetCell(0, 2), "0.6%") << "the item's own, until another one is entered";
        EXPECT_EQ(table.Enter(0, 2, "1.25%"), Result::ok);
        EXPECT_TRUE(taxes.Click(buttonOK));
        EXPECT_TRUE(WasTold("local tax"));
        EXPECT_TRUE(table.Delete(1));
        EXPECT_TRUE(table.Insert(1));
        // This row has a rate but no item, which also stops the OK.
        EXPECT_EQ(table.Enter(1, 2, "2%"), Result::ok);
        EXPECT_TRUE(taxes.Click(buttonOK));
        EXPECT_TRUE(WasTold("Choose the payroll item"));
        EXPECT_TRUE(table.Delete(1));
        // Eleven rows after the one for "Transit" make twelve, the most allowed, so one more is
        // refused. The empty rows don't stop the OK and aren't stored, which is why one tax is
        // expected below.
        EXPECT_TRUE(TableInsertRows(&table, 1, 11));
        EXPECT_FALSE(table.Insert(0));
        EXPECT_TRUE(WasTold("at most twelve"));
        EXPECT_FALSE(taxes.Click(buttonOK));
    };
    form.Click(taxesButton);
    ASSERT_FALSE(form.Click(buttonOK)) << LastMessage();

    const CName saved(emma, featureReadOnlyDisk);
    const auto& taxes = CPayrollEmployee::DownCast(saved).Payroll().localItems;
    ASSERT_EQ(taxes.size(), 1);
    EXPECT_EQ(taxes[0].payItem, transit);
    EXPECT_EQ(taxes[0].locality, userDefinedLocality);
    // The employee's own 1.25% is stored and not replaced by the item's default of 0.6%.
    EXPECT_EQ(Money2Str(GetLocalItemRate(taxes[0])), "1.25%");
}

TEST_F(EmployeeTest, ASaveThatGoesOnWithoutTheJobTitleAsksNothing) {
    // For Oregon the job title is wanted on the form "OQ", and Emma has none. The state worked is
    // set directly on the form's employee.
    Demand([&](PayrollServiceRules& rules) { rules.formsWithJobTitle[oregon] = "OQ"; });
    EXPECT_OK(PayrollService::SetState(PayrollService::assisted, PayrollService::running));
    FormWinTag& form = Open(AddName("Emma", NAME_EMPLOYEE));
    CPayrollEmployee::GetEmpFromFormWin(&form)->SetStateWorked(oregon);
    EXPECT_FALSE(form.Click(buttonOK));
    // The messages are counted before WasTold, which would empty them. One message with at most
    // one button informs the person but leaves nothing to choose.
    ASSERT_EQ(person.messages.size(), 1);
    EXPECT_LE(person.messages[0].buttons.size(), 1);
    EXPECT_TRUE(WasTold("on these forms: OQ"));
}
