// What follows from the fields and buttons of an employee's form, and from changes made elsewhere.
#include "lists/names/el_name_pay_tables.h"
#include "lists/names/el_name_type_change.h"
#include "platform/confirmkit/confirm.h"
#include "platform/rollbook/actions.h"
#include "platform/wageworks/employee_updates.h"
#include "tests/employees/employees.h"

namespace {

TEST_F(EmployeeTest, TheNameAndTheAddressFollowTheirParts) {
    // Sorting by last name turns the caption round to "Stone{2}, Emma", while the printed name
    // keeps the first name in front.
    EXPECT_OK(PrefsChange([](PrefsTag& preferences) {
        preferences.SetSortEmpByLastName(true);
        preferences.SetTrackTime(true);
    }));
    FormWinTag& form = Open();
    const CName& name = *CName::GetNameFromFormWin(&form);
    // The "{2}" after the last name stays in the caption but is left out of the printed name.
    Fill(form, {{firstNameField, "Emma"}, {lastNameField, "Stone{2}"}});
    EXPECT_EQ(form.Find(employeeNameText)->caption, "Stone{2}, Emma");
    EXPECT_EQ(form.Find(printedNameField)->GetText(), "Emma Stone");
    // The printed name is entered twice: first a text of its own, then nothing. Once emptied, it
    // is made from the first and last names again.
    Fill(form, {{printedNameField, "E. Stone"}, {printedNameField, ""}});
    EXPECT_EQ(form.Find(printedNameField)->GetText(), "Emma Stone");

    // This also empties the messages, so the one expected below can only come from the number
    // entered next.
    EXPECT_TRUE(WasToldNothing());
    // Nine bare digits are accepted and get their hyphens. This number causes a message, but the
    // entry is not refused.
    Fill(form, {{ssnField, "000000000"}});
    EXPECT_EQ(form.Find(ssnField)->GetText(), "000-00-0000");
    EXPECT_FALSE(WasToldNothing());

    form.Click(addressPage);
    Fill(form, {{streetField, "1 Elm St"}, {city, "Salem"}, {homeState, "OR"}, {zip, "97301"}});
    // The address starts with the printed name, then the street; city, state and zip are joined
    // into one line, "Salem, OR 97301".
    EXPECT_STREQ(name.GetAddr(0), "Emma Stone");
    EXPECT_STREQ(name.GetAddr(1), "1 Elm St");
    EXPECT_STREQ(name.GetAddr(2), "Salem, OR 97301");

    form.Click(payrollPage);
    // Each click turns the setting over: the first gives usesTimeCards, the second noTimeCards.
    for (const auto state : {EmpType::usesTimeCards, EmpType::noTimeCards}) {
        form.Click(usesTimeData);
        EXPECT_EQ(CPayrollEmployee::DownCast(name).GetTimeCardState(), state);
    }
}

TEST_F(EmployeeTest, TheFormSaysThatThereAreNotes) {
    constexpr short notesText = 1333;
    FormWinTag& form = Open(AddName("Emma", NAME_EMPLOYEE));
    // The notepad opens during the click on the button, so what the person does in it has to be
    // set beforehand. It is cleared afterwards so that it isn't applied to a later window.
    person.use = [](FormWinTag& notepad) {
        notepad.Enter(1, "Mornings only");
        notepad.Click(buttonOK);
    };
    form.Click(notesButton);
    person.use = nullptr;
    // The caption changes as soon as the notepad is closed, before the employee is saved.
    EXPECT_EQ(form.Find(notesText)->caption, "Note Present");
    // Click gives true when the form refuses its OK and false when the OK goes through, hence the
    // last message as the explanation of a failure.
    ASSERT_FALSE(form.Click(buttonOK)) << LastMessage();
    EXPECT_TRUE(CName(1, featurePlain).GetHasNotes());
}

TEST_F(EmployeeTest, AnOpenFormFollowsItsEmployeeOnTheSamePage) {
    CName emma(AddName("Emma", NAME_EMPLOYEE), featurePlain);
    FormWinTag& form = Open(emma.GetRecNum(), employeeMorePage);
    // The change is saved through a separate object, not through the form, and the form must show
    // it without leaving its page.
    emma.SetNoteOrAccNum("17");
    ASSERT_EQ(emma.Save(), Result::ok);
    EXPECT_EQ(form.Find(employeeID)->GetText(), "17");
    EXPECT_EQ(PageOf(form), employeeMorePage);

    // A paycheck leaves what the person has entered.
    Fill(form, {{employeeID, "18"}});
    // At this moment "18" is only in the form. The notice must neither put "17" back nor make the
    // form forget that it has unsaved changes.
    CNotify<CNotifyEmployeeUpdatedByTxn>::NotifyAll({&emma});
    EXPECT_EQ(form.Find(employeeID)->GetText(), "18");
    EXPECT_TRUE(form.Send(formIsDirty));
    ASSERT_FALSE(form.Click(buttonOK)) << LastMessage();
    EXPECT_STREQ(emma.GetNoteOrAccNum(), "18");
}

TEST_F(EmployeeTest, AFormClosesWhenOneOfItsPayrollItemsIsMergedAway) {
    CCPayItem day(AddPayItem("Day", PAYITEM_HOURLY_WAGE), featurePlain);
    CCPayItem night(AddPayItem("Night", PAYITEM_HOURLY_WAGE), featurePlain);
    const int emma = AddName("Emma", NAME_EMPLOYEE), eric = AddName("Eric", NAME_EMPLOYEE);
    FormWinTag& form = Open(emma, payrollPage);
    TeskTableTag& earnings = *form.Find(earningsTable)->rows;
    // Emma's saved record now uses the item "Day", and Eric's uses neither item. This decides
    // which of the two forms the merge closes.
    earnings.Insert(0);
    ASSERT_EQ(earnings.Enter(0, payItemColumn, "Day"), Result::ok);
    ASSERT_FALSE(form.Click(buttonOK)) << LastMessage();

    const auto merge = [&] {
        // The answer is set anew for each of the three merges.
        person.clicks = {"&Yes"};
        return EdListDoMerge(day.GetList(), 0, &day, &night, mergeSameName);
    };
    FormWinTag* open = &Open(emma, payrollPage);
    FormWinTag* other = &Open(eric);
    // The failed merge is tried with an untouched form and then with one that has an unsaved
    // entry. Both must stay open.
    for (const bool isEdited : {false, true}) {
        if (isEdited) {
            CName::GetNameFromFormWin(open)->ChooseEmployeeFormTab(open, employeeMorePage, 0);
            Fill(*open, {{employeeID, "17"}});
        }
        // The update that marks a payroll item as deleted is made to fail, so the merge breaks off
        // in its work on the database. Message 565 belongs to a merge that succeeds and must not
        // appear here.
        Break("UPDATE ON payroll_items", "new.deleted = 1");
        EXPECT_EQ(merge(), ListResult::fail);
        Mend();
        EXPECT_NE(LastMessage(), OVMessage(565).GetText());
        EXPECT_EQ(FormWinGetOpen(), (std::vector{open, other}));
        EXPECT_EQ(open->Find(earningsTable)->rows->GetCell(0, payItemColumn), "Day");
    }

    // Emma's form closes although it still holds the unsaved "17" from the second pass; Eric's
    // stays.
    ASSERT_EQ(merge(), Result::ok) << LastMessage();
    EXPECT_EQ(LastMessage(), OVMessage(565).GetText());
    EXPECT_EQ(FormWinGetOpen(), std::vector{other});
}

TEST_F(EmployeeTest, AnOtherNameBecomesAnEmployeeInItsForm) {
    const auto olga = NewName("Olga Orr", NAME_OTHER);
    olga->SetAddr(0, "Olga Orr");
    olga->SetAddr(1, "1 Elm St");
    olga->SetAddr(2, "Salem, OR 97301");
    ASSERT_EQ(olga->Save(), Result::ok);
    FormWinTag& form = *EdListDoEdit(GetNameListPtr(), NAME_OTHER + 1, olga->GetRecNum());
    person.use = [](FormWinTag& dialog) {
        // The buttons for the types are numbered from firstType on in the order of the name types,
        // so adding the type gives its button.
        dialog.Click(NameTypeForm::firstType + NAME_EMPLOYEE);
        dialog.Click(buttonOK);
    };
    person.clicks = {"&Yes"};
    form.Click(changeTypeButton);
    person.use = nullptr;
    ASSERT_FALSE(form.Click(buttonOK)) << LastMessage();

    // The number is taken before the file is reopened, and everything after that is read through
    // new objects.
    const int recNum = olga->GetRecNum();
    Reopen();
    const CName stored(recNum, featurePlain);
    EXPECT_EQ(stored.GetType(), NAME_EMPLOYEE);
    // These values were never entered: the last name comes from "Olga Orr", the state from the
    // address line "Salem, OR 97301", and the hire date is the day of the change.
    EXPECT_STREQ(stored.GetLast(), "Orr");
    EXPECT_EQ(stored.GetStateType(), oregon);
    EXPECT_EQ(CPayrollEmployee::DownCast(stored).GetHireDate(), Today());
    EXPECT_EQ(Open(recNum).Find(streetField)->GetText(), "1 Elm St");
}

}  // namespace
