// The forms and windows of pay schedules, workers' compensation codes and payment templates.
#include "lists/names/el_cname.h"
#include "lists/payroll/el_cpaymenttemplate.h"
#include "lists/payroll/el_cworkerscompcode.h"
#include "lists/payroll/el_payschedule.h"
#include "lists/payroll/el_workerscomp.h"
#include "platform/commandhub/command.h"
#include "platform/entrymill/transactions.h"
#include "platform/rollbook/list_window.h"
#include "platform/wageworks/payroll_employee.h"
#include "tests/payroll/schedules.h"

using namespace OvEnumerations;
using namespace PayScheduleForm;

namespace {

// Drives the edit forms and list windows as a user would: EdListDoEdit opens a form, Enter fills a
// field, Click presses a button, and the test then reads the records back. A Click on OK returns
// true while the form stays open and false once it has saved and closed. Answers to questions wait
// in person.clicks and must be queued before the step that asks; with none queued the answer is
// no. Record numbers are written out as 1 or 2, so the order in which a test adds records matters.
std::string InDays(int days) { return DateToString(DateAdd(GetSystemDate(), days)); }

class PayrollFormTest : public PayrollTest {
  protected:
    // A schedule of 0 leaves the employee without one. The pay period and the schedule are set
    // through DownCast on the name itself, so the one WriteToDisk of the name stores them too. The
    // number returned is what PayOf needs to read the record again.
    static int AddEmployee(const char* last, OVPPayPeriod period, int schedule = 0) {
        CName name(0, featurePlain);
        name.SetType(NAME_EMPLOYEE);
        name.SetName(last);
        name.SetLast(last);
        CPayrollEmployee::DownCast(name).SetPayPeriod(period);
        CPayrollEmployee::DownCast(name).SetPaySchedule(ElementRef(EL_PAY_SCHEDULE, schedule));
        EXPECT_TRUE(name.WriteToDisk());
        return name.GetRecNum();
    }
    // The number of the schedule and the pay periods of a year.
    static std::pair<int, int> PayOf(int recNum) {
        // A new object is made from the record number, so a test sees what the forms have stored.
        // A weekly employee on schedule 2 reads as {2, 52}.
        const CName name(recNum, featurePlain);
        const CPayrollEmployee employee = CPayrollEmployee::DownCast(name);
        return {employee.GetPaySchedule().GetRecNum(), employee.GetPayPeriod()};
    }
    // Hands back the form still open and unsaved, so the caller has to click OK or Next. The
    // period ends in 1 day and pay follows in 6, which gives the 5 days of delay that the first
    // test reads. Both dates lie ahead, because a pay date before today brings up a question at
    // OK.
    static FormWinTag* NewWeekly(const char* name) {
        FormWinTag* form = EdListDoEdit(GetPayScheduleListPtr(), 0, 0);
        form->Enter(nameField, name);
        form->Enter(frequencyField, std::int64_t{PAY_WEEKLY});
        form->Enter(endDate, InDays(1));
        form->Enter(payDate, InDays(6));
        return form;
    }

    // Numbers of the fields in the form of a workers' compensation code. The form shows
    // currentRate disabled; a change of rate is typed into rate, with the day from which it counts
    // in start.
    enum { code = 110, currentRate = 140, rate = 160, start = 170 };
    // Starting 100 days ago makes the amount the current rate at once. The count of the list
    // serves as the number of the new code, which holds as long as records are numbered in order
    // and none has been deleted.
    static int AddCode(const char* name, const char* amount) {
        FormWinTag* form = EdListDoEdit(GetWorkersCompCodeListPtr(), 0, 0);
        form->Enter(code, name);
        form->Enter(rate, amount);
        form->Enter(start, InDays(-100));
        EXPECT_FALSE(form->Click(buttonOK));
        return GetWorkersCompCodeListRef().GetFileCount();
    }
};

}  // namespace

TEST_F(PayrollFormTest, ANewScheduleIsOfferedToThoseWhoHaveNone) {
    const int ann = AddEmployee("Ann", PAY_WEEKLY), bob = AddEmployee("Bob", PAY_MONTHLY);
    FormWinTag* form = NewWeekly("Skipped");
    EXPECT_TRUE(form->Find(delayText)->caption.starts_with("You pay your employees 5 days after"));
    // Has to be set before the click on OK, which opens the window that this function answers. The
    // click in it leaves Ann without a schedule, yet "Skipped" is saved and takes number 1, so
    // "Shop" becomes 2 below.
    person.use = [](FormWinTag& again) {
        EXPECT_NE(again.Find(1776)->caption.find("Weekly"), std::string::npos);
        again.Click(1778);
    };
    EXPECT_FALSE(form->Click(buttonOK));
    EXPECT_EQ(PayOf(ann).first, 0);

    person.clicks = {"&Yes"};
    form = NewWeekly("Shop");
    // Next saves as OK does but keeps the form open for another schedule. With the answer yes, Ann
    // goes to schedule 2 because she is paid weekly too; Bob is paid monthly and stays at 0.
    EXPECT_TRUE(form->Click(buttonNext));
    EXPECT_TRUE(Said("payroll schedule Shop: 1."));
    EXPECT_EQ(PayOf(ann), std::pair(2, 52));
    EXPECT_EQ(PayOf(bob).first, 0);
    // The form is blank again after Next, so leaving it must not bring up another message.
    const auto told = person.messages.size();
    form->Click(buttonCancel);
    EXPECT_EQ(person.messages.size(), told);
}

TEST_F(PayrollFormTest, EmployeesFollowTheFrequencyOfAScheduleThatIsSaved) {
    NewWeekly("Other")->Click(buttonOK);
    NewWeekly("Shop")->Click(buttonOK);
    EXPECT_TRUE(Said("Shop is saved"));
    const int ann = AddEmployee("Ann", PAY_WEEKLY, 2);
    FormWinTag* form = EdListDoEdit(GetPayScheduleListPtr(), 0, 2);
    // Ann is on this schedule, so a change of frequency is a question first. Nothing is queued
    // here, which means no, and the field goes back to Weekly. The same entry with a yes goes
    // through and swaps the weekly date fields for the monthly ones.
    form->Enter(frequencyField, std::int64_t{PAY_MONTHLY});
    EXPECT_EQ(form->Find(frequencyField)->GetText(), "Weekly");
    person.clicks = {"&Yes"};
    form->Enter(frequencyField, std::int64_t{PAY_MONTHLY});
    EXPECT_TRUE(form->Find(monthlyPayDate)->IsShown() && !form->Find(payDate)->IsShown());
    form->Click(inactiveBox);
    EXPECT_TRUE(Said("You can't set a payroll schedule to be inactive"));

    // Differs from the name of schedule 1 only in case, and OK refuses it. Ann still reads as {2,
    // 52}, so a refused form has not touched the employees.
    form->Enter(nameField, "other");
    ASSERT_TRUE(form->Click(buttonOK));
    EXPECT_EQ(PayOf(ann), std::pair(2, 52));
    form->Enter(nameField, "Shop");
    {
        // Another user holds the write lock on Ann until this block ends. The save needs her
        // record as well, so it fails as a whole and the schedule stays weekly too. The same click
        // succeeds once the lock is gone.
        OtherUser ben(path);
        ASSERT_TRUE(ben.locks->Acquire({DBMgr::LockKind::write, EL_NAME, ann}, nullptr));
        ASSERT_TRUE(form->Click(buttonOK));
        EXPECT_TRUE(Said("working on \"Ann\""));
        EXPECT_EQ(CPaySchedule(2, featurePlain).GetPayFrequency(), PAY_WEEKLY);
    }
    ASSERT_FALSE(form->Click(buttonOK));
    EXPECT_EQ(PayOf(ann), std::pair(2, 12));
    const CPaySchedule saved(2, featurePlain);
    EXPECT_EQ(saved.GetDay1(), saved.GetNextLogicalPayDate().day);
    EXPECT_FALSE(saved.GetIsHidden());

    EdListWindow* window = EdListPopup(GetPayScheduleListPtr(), 0).CreateEdListPopup(2, nullptr);
    EXPECT_EQ(window->GetCell(2, window->m_columns.at(2)), "Monthly");
    for (const int command : {menuDelete, menuMakeInactive}) {
        // Cleared before each command, so that the message of the first can't satisfy the check of
        // the second.
        person.messages.clear();
        EXPECT_FALSE(window->DoCommand(command));
        EXPECT_TRUE(Said("You must reassign all employees"));
    }
}

TEST_F(PayrollFormTest, AShortMonthLeavesTheDayOnWhichAScheduleThatIsEditedPays) {
    NewWeekly("Shop")->Click(buttonOK);
    CPaySchedule schedule(1, featurePlain);
    schedule.SetPayFrequency(PAY_MONTHLY);
    schedule.SetNextLogicalPayDate({28, 2, 2025});
    // The day is kept beside the date because February is too short for it: 28 February stands for
    // a schedule that pays on the 31st. The form must not take 28 for the day just because it
    // shows that date.
    schedule.SetDay1(31);
    ASSERT_EQ(schedule.Save(), Result::ok);
    // With nobody on the schedule the frequency would change without a question, and the first
    // case below needs one to refuse.
    AddEmployee("Ann", PAY_MONTHLY, 1);
    for (const auto& [field, date, day] :
         {std::tuple{frequencyField, "Weekly", 31},  // the answer is no
          {monthlyEndDate, "2/20/2025", 31},
          {monthlyPayDate, "2/27/2025", 27}}) {
        FormWinTag* form = EdListDoEdit(GetPayScheduleListPtr(), 0, 1);
        // Entered before the yes is queued, so that the question about the frequency gets no for
        // an answer and the yes is left for the past date at OK. The cases build on each other: 31
        // outlasts the first two, and only a new pay date, the 27th, replaces it. That case
        // therefore comes last.
        form->Enter(field, date);
        person.clicks = {"&Yes"};  // it is long ago
        ASSERT_FALSE(form->Click(buttonOK));
        EXPECT_EQ(CPaySchedule(1, featurePlain).GetDay1(), day) << date;
    }
}

TEST_F(PayrollFormTest, AScheduleThatIsBackAtItsFrequencyPaysOnItsDaysAgain) {
    MakeSchedule({PAY_TWICE_A_MONTH, "1/31/2090", "1/31/2090", 15, 31, EndDays(15, 31)});
    AddEmployee("Ann", PAY_TWICE_A_MONTH, 1);
    FormWinTag* form = EdListDoEdit(GetPayScheduleListPtr(), 0, 1);
    // One yes for each of the next four changes of frequency. The fifth finds none left and is
    // refused, so the number has to follow the steps.
    person.clicks = {"&Yes", "&Yes", "&Yes", "&Yes"};
    form->Enter(firstPayDay, "10");
    form->Enter(frequencyField, "Weekly");
    form->Enter(frequencyField, "Twice a Month");
    EXPECT_EQ(form->Find(firstPayDay)->GetText(), "10") << "as it was typed";
    form->Enter(firstPayDay, "15");
    form->Enter(frequencyField, "Weekly");
    // A weekly pay date says nothing about the days of the month. Back at twice a month the first
    // pay day is 15 as before, not 28.
    form->Enter(payDate, "2/28/2090");
    form->Enter(frequencyField, "Twice a Month");
    EXPECT_EQ(form->Find(firstPayDay)->GetText(), "15");
    form->Enter(firstPayDay, "16");
    form->Enter(frequencyField, "Weekly");  // the answer is no
    // Falls on the second pay day, 31, so that the date fits the days when OK compares them. The
    // 16 typed before the refused change has to be saved.
    form->Enter(twicePayDate, "1/31/2090");
    ASSERT_FALSE(form->Click(buttonOK));
    EXPECT_EQ(CPaySchedule(1, featurePlain).GetDay1(), 16);
}

TEST_F(PayrollFormTest, AFrequencyThatWasOnlyTriedLeavesTheDaysOfTheOther) {
    NewWeekly("Shop")->Click(buttonOK);
    CPaySchedule schedule(1, featurePlain);
    schedule.SetPayFrequency(PAY_MONTHLY);
    schedule.SetNextLogicalPayDate({28, 2, 2090});
    schedule.SetPayPeriodEndDate({28, 2, 2090});
    schedule.SetDay1(31);
    // The schedule pays on the 31st for a period that ends on the 30th, though both dates stand at
    // 28 February. Nobody is assigned to it, so the changes of frequency below need no answers.
    schedule.SetEndDays({30, 30});
    ASSERT_EQ(schedule.Save(), Result::ok);

    FormWinTag* form = EdListDoEdit(GetPayScheduleListPtr(), 0, 1);
    form->Enter(frequencyField, "Twice a Month");
    for (const auto& [field, day] : {std::pair{firstPayDay, "10"},
                                     {secondPayDay, "25"},
                                     {firstEndDay, "5"},
                                     {secondEndDay, "20"}}) {
        form->Enter(field, day);
    }
    form->Enter(frequencyField, "Weekly");
    form->Enter(frequencyField, "Twice a Month");
    EXPECT_EQ(form->Find(firstPayDay)->GetText(), "10");
    form->Enter(frequencyField, "Monthly");
    ASSERT_FALSE(form->Click(buttonOK));
    // The object was made before the form opened but goes by what the form saved. From 28
    // February, day 31 gives 31 March and end day 30 gives 30 March. Had the 10 and the 5 that
    // were tried for twice a month been kept, the dates would show it.
    schedule.IncrementPayDates();
    EXPECT_EQ(schedule.GetNextLogicalPayDate(), DateType32(31, 3, 2090));
    EXPECT_EQ(schedule.GetPayPeriodEndDate(), DateType32(30, 3, 2090));

    form = EdListDoEdit(GetPayScheduleListPtr(), 0, 1);
    // The step above was not saved, so the record still stands at 28 February. Three months on,
    // the days 31 and 30 give 31 May and 30 May, which shows that they survive the detour over
    // Weekly.
    for (const char* frequency : {"Weekly", "Quarterly"}) form->Enter(frequencyField, frequency);
    ASSERT_FALSE(form->Click(buttonOK));
    CPaySchedule longer(1, featurePlain);
    longer.IncrementPayDates();
    EXPECT_EQ(longer.GetNextLogicalPayDate(), DateType32(31, 5, 2090));
    EXPECT_EQ(longer.GetPayPeriodEndDate(), DateType32(30, 5, 2090));

    form = NewWeekly("Office");
    form->Enter(frequencyField, "Twice a Month");
    EXPECT_EQ(form->Find(firstPayDay)->GetText(), "0") << "no day of the week";
    // These days are tried and then dropped. If a 30 stuck, the quarter after 30 April would lead
    // to 30 July; the last day of April has to lead to 31 July instead.
    for (const short field : {secondPayDay, firstEndDay, secondEndDay}) form->Enter(field, "30");
    form->Enter(frequencyField, "Quarterly");
    form->Enter(payDate, "4/30/2090");
    form->Enter(endDate, "4/30/2090");
    ASSERT_FALSE(form->Click(buttonOK));
    CPaySchedule quarterly(2, featurePlain);
    quarterly.IncrementPayDates();
    EXPECT_EQ(quarterly.GetNextLogicalPayDate(), DateType32(31, 7, 2090));
    EXPECT_EQ(quarterly.GetPayPeriodEndDate(), DateType32(31, 7, 2090));
}

TEST_F(PayrollFormTest, ANewFrequencyOfWholeMonthsKeepsThePayDay) {
    const DateType32 april{30, 4, 2090};
    // The schedules stand at 30 April when the form opens, and only the day kept beside the date
    // tells a real 30 from a 31 that April cut short. A quarterly one from 31 January goes on to
    // 31 May once it is monthly, while a monthly one with day 30 goes on to 30 July once it is
    // quarterly. In the last case the entered 31 July replaces the day 30, so 31 August follows.
    const struct {
        Rhythm rhythm;
        std::vector<const char*> frequencies;
        DateType32 next;
        const char* entered = nullptr;
    } cases[] = {
        {{PAY_QUARTERLY, "1/31/2090", "1/31/2090"}, {"Monthly"}, {31, 5, 2090}},
        {{PAY_QUARTERLY, "1/31/2090", "1/31/2090"}, {"Weekly", "Monthly"}, {31, 5, 2090}},
        {{PAY_QUARTERLY, "1/31/2090", "1/31/2090"}, {"Monthly", "Quarterly"}, {31, 7, 2090}},
        {{PAY_MONTHLY, "4/30/2090", "4/30/2090", 30}, {"Quarterly"}, {30, 7, 2090}},
        {{PAY_MONTHLY, "3/31/2090", "3/31/2090"}, {"Quarterly", "Monthly"}, {31, 5, 2090}},
        {{PAY_QUARTERLY, "1/30/2090", "1/30/2090"}, {"Monthly"}, {31, 8, 2090}, "7/31/2090"},
    };
    for (const auto& [rhythm, frequencies, next, entered] : cases) {
        CPaySchedule schedule(MakeSchedule(rhythm).GetRecNum(), featurePlain);
        // The case that starts on 30 April is already there; a step would take it past the date
        // from which the expected ones are counted.
        if (schedule.GetNextLogicalPayDate() != april) schedule.IncrementPayDates();
        ASSERT_EQ(schedule.Save(), Result::ok);
        FormWinTag* form = EdListDoEdit(GetPayScheduleListPtr(), 0, schedule.GetRecNum());
        if (entered) form->Enter(payDate, entered);
        for (const char* frequency : frequencies) form->Enter(frequencyField, frequency);
        ASSERT_FALSE(form->Click(buttonOK));
        schedule.IncrementPayDates();
        EXPECT_EQ(schedule.GetNextLogicalPayDate(), next) << schedule.GetName();
    }
}

TEST_F(PayrollFormTest, AScheduleWithADamagedFrequencyGetsAnother) {
    NewWeekly("Shop")->Click(buttonOK);
    // Written straight to the database, past the checks of the objects. The failed check that the
    // value causes has to be announced before the form opens.
    EXPECT_OK(Db().Execute("UPDATE pay_schedules SET periods_a_year = 13"));
    Reopen();
    failedChecks.Expect("FALSE");
    FormWinTag* form = EdListDoEdit(GetPayScheduleListPtr(), 0, 1);
    form->Enter(frequencyField, "Monthly");
    EXPECT_FALSE(form->Find(payDate)->IsShown());
    ASSERT_FALSE(form->Click(buttonOK));
    const CPaySchedule saved(1, featurePlain);
    EXPECT_EQ(saved.GetDay1(), saved.GetNextLogicalPayDate().day);
}

TEST_F(PayrollFormTest, EmployeesFollowAFrequencyThatIsChangedWithoutAForm) {
    NewWeekly("Shop")->Click(buttonOK);
    const int ann = AddEmployee("Ann", PAY_WEEKLY, 1);
    // Its copy of how it was before the edit stays as it is.
    CPaySchedule schedule(1, featureSeparateEdit);
    person.clicks = {"&Yes", "&Yes"};
    // The second change returns to the weekly frequency that the object began with. Compared with
    // its copy from before the edit nothing would seem changed, although Ann is paid monthly by
    // then. She has to read {1, 12} and then {1, 52}.
    for (const OVPPayPeriod frequency : {PAY_MONTHLY, PAY_WEEKLY}) {
        EXPECT_EQ(schedule.SetPayFrequency(frequency), Result::ok);
        ASSERT_EQ(schedule.Save(), Result::ok);
        EXPECT_EQ(PayOf(ann), std::pair(1, int{frequency}));
    }
}

TEST_F(PayrollFormTest, TwiceAMonthTheDatesHaveToFitTheDays) {
    // The rows share one form, so each sets all six fields, and each but the last breaks one rule.
    // In the third, pay on 29 February passes for day 30 because the month ends there, but an end
    // on the 28th fits neither 15 nor 30. The last breaks none, so the question about the past
    // date comes up, and without an answer the form stays open.
    const struct {
        const char *day1, *end1, *day2, *end2, *pay, *end, *said;
    } cases[] = {
        {"20", "15", "5", "30", "2/5/24", "1/30/24", "must be before the 2nd"},
        {"5", "15", "20", "15", "2/5/24", "1/15/24", "cannot be the same day"},
        {"15", "15", "30", "30", "2/29/24", "2/28/24", "must match either"},
        {"15", "15", "30", "0", "2/15/24", "2/15/24", "Please make sure"},
        {"15", "15", "30", "300", "2/15/24", "2/15/24", "Please make sure"},
        {"15", "15", "30", "30", "2/29/24", "2/29/24", "earlier than today"},
    };
    FormWinTag* form = EdListDoEdit(GetPayScheduleListPtr(), 0, 0);
    EXPECT_EQ(form->title, "New Payroll Schedule");
    form->Enter(nameField, "Office");
    form->Enter(frequencyField, std::int64_t{PAY_TWICE_A_MONTH});
    for (const auto& tried : cases) {
        form->Enter(firstPayDay, tried.day1);
        form->Enter(firstEndDay, tried.end1);
        form->Enter(secondPayDay, tried.day2);
        form->Enter(secondEndDay, tried.end2);
        form->Enter(twicePayDate, tried.pay);
        form->Enter(twiceEndDate, tried.end);
        ASSERT_TRUE(form->Click(buttonOK)) << tried.said;
        EXPECT_TRUE(Said(tried.said)) << LastMessage();
    }
    person.clicks = {"&Yes"};
    ASSERT_FALSE(form->Click(buttonOK));
    // The first end day is in the low byte and the second in the high one: 30 * 256 + 15 stands
    // for 15 and 30.
    EXPECT_EQ(CPaySchedule(1, featurePlain).GetOtherPayPeriodEndDay(), 30 * 256 + 15);
}

TEST_F(PayrollFormTest, ADayThatIsChangedAloneIsSaved) {
    // The dates fall on the second pay day, 20, and the second end day, 15. The first ones can
    // therefore change without the dates ceasing to fit.
    MakeSchedule({PAY_TWICE_A_MONTH, "1/20/2090", "1/15/2090", 5, 20, EndDays(31, 15)});
    const auto change = [](short field, const char* day) {
        FormWinTag* form = EdListDoEdit(GetPayScheduleListPtr(), 0, 1);
        form->Enter(field, day);
        return form;
    };
    EXPECT_FALSE(change(firstPayDay, "6")->Click(buttonOK));
    EXPECT_FALSE(change(firstEndDay, "1")->Click(buttonOK));
    FormWinTag* form = change(firstEndDay, "32");
    ASSERT_TRUE(form->Click(buttonOK));
    EXPECT_TRUE(Said("Please make sure"));
    form->Click(buttonCancel);
    // Holds both changes that were saved from separate forms, so the later one did not undo the
    // earlier. The refused 32 left no trace.
    const CPaySchedule saved(1, featurePlain);
    EXPECT_EQ(saved.GetDay1(), 6);
    EXPECT_EQ(saved.GetFirstPayPeriodEndDay(), 1);
}

TEST_F(PayrollFormTest, TheFormStoresTheEndDaysThatAnOlderRecordLacks) {
    // No end days are given. Pay on the 20th for a period ending on the 15th is 5 days of delay,
    // and 5 days before the 5th of January is the 31st, which is what the form shows. OK stores
    // both days although no field was touched, and does not ask about the dates of 2024, which
    // were not changed.
    MakeSchedule({PAY_TWICE_A_MONTH, "1/20/2024", "1/15/2024", 5, 20});
    FormWinTag* form = EdListDoEdit(GetPayScheduleListPtr(), 0, 1);
    EXPECT_EQ(form->Find(firstEndDay)->GetText(), "31");
    EXPECT_FALSE(form->Click(buttonOK));
    EXPECT_EQ(LastMessage(), "");
    Reopen();
    EXPECT_EQ(CPaySchedule(1, featurePlain).GetOtherPayPeriodEndDay(), 15 * 256 + 31);
}

TEST_F(PayrollFormTest, ANewCodeNeedsARateAndItsDate) {
    FormWinTag* form = EdListDoEdit(GetWorkersCompCodeListPtr(), 0, 0);
    form->Enter(code, "8810");
    // Each try gets one step further: no rate, a negative rate, then a good rate without a date. A
    // start of today already counts, so 2.10 is the current rate after the save.
    for (const auto& [amount, said] : {std::pair{"", "Enter the rate"},
                                       {"-1", "can't be negative"},
                                       {"2.10", "Enter the date"}}) {
        form->Enter(rate, amount);
        ASSERT_TRUE(form->Click(buttonOK));
        EXPECT_TRUE(Said(said)) << LastMessage();
    }
    form->Enter(start, InDays(0));
    ASSERT_FALSE(form->Click(buttonOK));
    Reopen();
    EXPECT_EQ(CWorkersCompCode(1, featurePlain).GetCurrentRate(), Cents(210));
}

TEST_F(PayrollFormTest, TheFormChangesAndCancelsTheRateAhead) {
    EdListTag* list = GetWorkersCompCodeListPtr();
    const int recNum = AddCode("8810", "2.10");
    FormWinTag* form = EdListDoEdit(list, 0, recNum);
    EXPECT_EQ(form->Find(currentRate)->GetText(), "2.10");
    EXPECT_FALSE(form->Find(currentRate)->enabled);
    // A date alone is not a rate change, so OK asks for the rate. With 3 entered, the code keeps
    // 2.10 until the day before and has 3.00 from day 30 on.
    form->Enter(start, InDays(30));
    ASSERT_TRUE(form->Click(buttonOK));
    EXPECT_TRUE(Said("Enter the rate")) << LastMessage();
    form->Enter(rate, "3");
    ASSERT_FALSE(form->Click(buttonOK));
    CElComponent* fields = ElDictGetComponent(list);
    EXPECT_EQ(fields->GetText(9, recNum) + " " + fields->GetText(10, recNum), "3.00 " + InDays(30));

    AddCode("5403", "3.00");
    auto* search = new WorkersCompCodeSubformHandler;
    EdListWindow* window = EdListPopup(list, 0).CreateEdListPopup(0, search);
    // Day 29 is the last with 2.10 for the first code, so it alone is found; 5403 has 3.00 by
    // then. Reset brings both back.
    search->FindRate(DateAdd(GetSystemDate(), 29), Cents(210));
    EXPECT_EQ(window->GetRecords(), std::vector{recNum});
    search->Reset();
    EXPECT_EQ(window->GetRecords().size(), 2u);

    form = EdListDoEdit(list, 0, recNum);
    EXPECT_EQ(form->Find(start)->GetText(), InDays(30));
    // Emptying the rate cancels the one ahead, even with its date still in the form. Day 40 then
    // has 2.10 again.
    form->Enter(rate, "");
    ASSERT_FALSE(form->Click(buttonOK));
    EXPECT_EQ(fields->GetText(9, recNum), "");
    EXPECT_EQ(CWorkersCompCode(recNum, featurePlain).GetRateInEffect(DateAdd(GetSystemDate(), 40)),
              Cents(210));
}

TEST_F(PayrollFormTest, NextStartsANewCodeInTheFormOfAnExistingOne) {
    FormWinTag* form = EdListDoEdit(GetWorkersCompCodeListPtr(), 0, AddCode("8810", "2.10"));
    // Saves the existing code and turns the form into one for a new code, which gets number 2.
    ASSERT_TRUE(form->Click(buttonNext));
    EXPECT_FALSE(form->Find(currentRate)->IsShown()) << "it has none";
    form->Enter(code, "5403");
    form->Enter(rate, "3");
    form->Enter(start, InDays(-1));
    EXPECT_FALSE(form->Click(buttonOK)) << LastMessage();
    EXPECT_EQ(CWorkersCompCode(2, featurePlain).GetCurrentRate(), Cents(300));
}

TEST_F(PayrollFormTest, ARateThatCouldNotBeSavedIsNotKeptBesideTheNextTry) {
    const int recNum = AddCode("8810", "2.10");
    FormWinTag* form = EdListDoEdit(GetWorkersCompCodeListPtr(), 0, recNum);
    form->Enter(rate, "3");
    form->Enter(start, InDays(-50));
    {
        // Makes the commit fail, so the form stays open with its entries. The rate from day -50
        // must be dropped again: if it stayed beside the one from day -5, day -6 would read 3.00
        // instead of 2.10.
        const FailingCommits failing;
        ASSERT_TRUE(form->Click(buttonOK));
    }
    form->Enter(start, InDays(-5));
    ASSERT_FALSE(form->Click(buttonOK));
    Reopen();
    const CWorkersCompCode saved(recNum, featurePlain);
    EXPECT_EQ(saved.GetRateInEffect(DateAdd(GetSystemDate(), -6)), Cents(210));
    EXPECT_EQ(saved.GetCurrentRate(), Cents(300));
}

TEST_F(PayrollFormTest, ARateThatPaychecksMissedIsAskedAboutOnce) {
    const int recNum = AddCode("8810", "2.10");
    MasterType paycheck;
    paycheck.SetViewType(TVIEW_PAYCHECK);
    paycheck.SetDate(DateAdd(GetSystemDate(), -10));
    ASSERT_TRUE(paycheck.Write());
    TargType line;
    line.SetWorkersCompCode(ElementRef(EL_WORKERS_COMP_CODE, recNum));
    line.SetMaster(paycheck);
    ASSERT_TRUE(line.Write());

    // Returns true when the form saved and closed.
    const auto change = [&](int days) {
        FormWinTag* form = EdListDoEdit(GetWorkersCompCodeListPtr(), 0, recNum);
        form->Enter(rate, "3");
        form->Enter(start, InDays(days));
        return !form->Click(buttonOK);
    };
    // The paycheck is 10 days old, so a rate that starts a day later misses nothing and no
    // question comes. Starting on the day of the paycheck does ask; yes keeps the form open, and
    // the next try saves without asking again, which leaves one message in total.
    EXPECT_TRUE(change(-9));
    EXPECT_EQ(LastMessage(), "");
    person.clicks = {"&Yes"};
    EXPECT_FALSE(change(-10));
    EXPECT_TRUE(change(-10));
    EXPECT_EQ(person.messages.size(), 1u);
}

TEST_F(PayrollFormTest, SomeCodesCannotBeEdited) {
    EdListTag* list = GetWorkersCompCodeListPtr();
    CWorkersCompCode exempt;
    ASSERT_EQ(CWorkersCompCode::GetExemptCode(exempt), Result::ok);
    EXPECT_EQ(EdListDoEdit(list, 0, exempt.GetRecNum()), nullptr);
    EXPECT_TRUE(Said("Exempt can't be changed"));

    const DBMgr::LockKey payroll{DBMgr::LockKind::feature, 41};
    OtherUser ben(path);
    // An open form holds the lock and Cancel gives it back, so the other user gets it only after
    // that. While the other user has it, no form opens and the result is null.
    FormWinTag* form = EdListDoEdit(list, 0, 0);
    EXPECT_FALSE(ben.locks->Acquire(payroll, nullptr));
    form->Click(buttonCancel);
    ASSERT_TRUE(ben.locks->Acquire(payroll, nullptr));
    EXPECT_EQ(EdListDoEdit(list, 0, 0), nullptr);
    EXPECT_TRUE(Said("changing payroll items"));
}

TEST_F(PayrollFormTest, ACodeThatIsNotDeletedKeepsItsRates) {
    CWorkersCompCode kept(AddCode("8810", "2.10"), featurePlain);
    {
        // The commit fails, so the deletion must be undone together with that of the rates. The
        // company is opened again to read them from the file.
        FailingCommits failing;
        EXPECT_FALSE(kept.DeleteElement());
    }
    Reopen();
    EXPECT_EQ(CWorkersCompCode(1, featurePlain).GetCurrentRate(), Cents(210));
}

TEST_F(PayrollFormTest, TheRatesOfAnOlderFileAreTakenOverOrTheFileIsLeft) {
    const int recNum = Add<CWorkersCompCode>("8810");
    // One old entry as raw bytes: the amount takes six from byte 2 on, and the date follows at
    // byte 8.
    std::vector<std::byte> packed(12);
    packed[0] = std::byte{1};
    ASSERT_TRUE(Cents(150).GetLegacy6Bytes(reinterpret_cast<unsigned char*>(&packed[2])));
    const DateType32 since{1, 7, 2003};
    std::memcpy(&packed[8], &since, sizeof since);
    DBMgr::Statement insert =
        DBMgr::Prepare("INSERT INTO old_rate_histories VALUES (57, ?, ?)", {recNum});
    insert.BindBytes(2, packed);
    EXPECT_OK(insert.Run());
    insert = {};
    EXPECT_OK(Db().Execute("INSERT INTO old_rate_histories VALUES (56, 1, x'0200')"));
    // Set back so that opening the company converts the old rows. The short row for file 56 can't
    // be read, so opening fails and must leave the file as it was. Once that row is deleted, the
    // same conversion has to find the 1.50 intact.
    SetVersion(90);
    CloseCompany();
    EXPECT_TRUE(OpenCompany(path, "Ann").Failed());

    EXPECT_OK(OtherUser(path).database->Execute("DELETE FROM old_rate_histories WHERE file = 56"));
    Reopen();
    const CWorkersCompCode upgraded(recNum, featurePlain);
    EXPECT_EQ(upgraded.GetCurrentRate(), Cents(150));
    EXPECT_EQ(upgraded.GetEffectiveDateOfCurrentRate(), since);
}

TEST_F(PayrollFormTest, ATemplateIsEnteredInItsForm) {
    EdListTag* list = GetPaymentTemplateListPtr();
    FormWinTag* form = EdListDoEdit(list, 2, 0);
    EXPECT_EQ(form->Find(4958)->GetChoices().entries.size(), 5u);
    // An unknown ID is refused as it is entered, not at OK: Enter returns the reason and the
    // message is already there.
    EXPECT_EQ(form->Enter(4952, "US_999"), PaymentTemplateResult::rulesTemplateUnknown);
    EXPECT_TRUE(Said("no template with this ID"));
    form->Enter(4951, "Federal");
    form->Enter(4952, "US_940");
    ASSERT_FALSE(form->Click(buttonOK));

    EdListWindow* window = EdListPopup(list, 0).CreateEdListPopup(1, nullptr);
    EXPECT_EQ(window->GetCell(1, window->m_columns.at(2)), "Rules Defined");
    EXPECT_EQ(window->GetMenu()->m_items.at(0).text, "&New Template");
    EXPECT_EQ(ElDictGetComponent(list)->GetText(2, 1), "Federal 940");
    EXPECT_EQ(ElDictGetComponent(list)->GetText(17, 1), "0");
}
