/*
 * Puts pay schedules through saving, locking, hiding and repair, partly by way of an employee who
 * is paid by one. Complete supplies the name and the two dates without which Save refuses a
 * schedule, so a test can start from it and vary one thing. Refusals come back as codes from Save
 * and the setters, and a refused change has to leave the schedule as it was.
 */
#include "lists/names/el_cname.h"
#include "lists/payroll/el_cpayschedule.h"
#include "lists/payroll/el_cworkerscompcode.h"
#include "platform/rollbook/refusals.h"
#include "platform/rollbook/verify.h"
#include "platform/wageworks/payroll_employee.h"
#include "tests/payroll/payroll.h"

namespace {

void Complete(CPaySchedule& schedule, const char* name) {
    schedule.SetName(name);
    schedule.SetNextLogicalPayDate({15, 3, 2024});
    schedule.SetPayPeriodEndDate({10, 3, 2024});
}

}  // namespace

TEST_F(PayrollTest, AScheduleNeedsANameOfItsOwnAndItsDates) {
    CPaySchedule schedule(0, featurePlain);
    EXPECT_EQ(schedule.Save(), ListResult::nameEmpty);
    schedule.SetName("Office");
    EXPECT_EQ(schedule.GetPayFrequency(), OvEnumerations::PAY_EVERY_OTHER_WEEK);
    schedule.SetNextLogicalPayDate({15, 3, 2024});
    // The next pay date alone isn't enough: the period's end date is still missing.
    EXPECT_EQ(schedule.Save(), PayScheduleResult::dateMissing);
    EXPECT_NE(Explain(schedule, PayScheduleResult::dateMissing), "");
    Complete(schedule, "  Office");
    EXPECT_EQ(schedule.Save(), Result::ok);
    CPaySchedule second(0, featurePlain);
    // Neither leading blanks nor case tell names apart, so "office" meets the saved "  Office".
    Complete(second, "office");
    EXPECT_EQ(second.Save(), ListResult::nameExists);
}

TEST_F(PayrollTest, AScheduleKeepsTwoEndDaysInOneNumberAndTellsOfThem) {
    struct Listener {
        void Hear() { ++heard; }
        int heard = 0;
    } listener;
    CPaySchedule schedule(0, featurePlain);
    schedule.AdviseName({&listener, &Listener::Hear});
    schedule.SetSecondPayPeriodEndDay(31);
    schedule.SetFirstPayPeriodEndDay(15);
    // The second day is held times 256 and the first is added: 31 * 256 + 15 = 7951. Changing one
    // must leave the other's part alone, so 15 is still there after 31 becomes 30.
    EXPECT_EQ(schedule.GetOtherPayPeriodEndDay(), 7951);
    schedule.SetSecondPayPeriodEndDay(30);
    EXPECT_EQ(schedule.GetFirstPayPeriodEndDay(), 15);
    EXPECT_EQ(schedule.GetSecondPayPeriodEndDay(), 30);
    EXPECT_EQ(listener.heard, 3);
    // The binder belongs to the caller, who has to delete it.
    delete schedule.NextLogicalPayDateBinder();
}

TEST_F(PayrollTest, AScheduleIsNotSavedWhileAnotherUserRunsThePayroll) {
    const DBMgr::LockKey payroll{DBMgr::LockKind::feature, 41};
    OtherUser ben(path);
    CPaySchedule schedule(0, featurePlain);
    Complete(schedule, "Office");
    ASSERT_TRUE(ben.locks->Acquire(payroll, nullptr));
    EXPECT_EQ(schedule.Save(), ListResult::noWriteLock);
    EXPECT_PRED_FORMAT2(testing::IsSubstring, "Ben is changing payroll items",
                        Refuse(ListResult::noWriteLock, schedule).GetMessage());
    ben.locks->Release(payroll);
    EXPECT_EQ(schedule.Save(), Result::ok);
    // Asked from Ben's side, this shows that the save gave back the payroll lock it needed.
    EXPECT_EQ(ben.locks->HeldByOther(payroll), "");
}

TEST_F(PayrollTest, AnEmployeeHoldsOnToScheduleAndCode) {
    CPaySchedule schedule(0, featurePlain);
    Complete(schedule, "Office");
    ASSERT_EQ(schedule.Save(), Result::ok);
    CWorkersCompCode code(Add<CWorkersCompCode>("8810"), featurePlain);
    CName name(0, featurePlain);
    name.SetType(OvEnumerations::NAME_EMPLOYEE);
    name.SetLast("Carl");
    name.SetName("Carl");
    CPayrollEmployee employee = CPayrollEmployee::DownCast(name);
    ASSERT_EQ(employee.SetPaySchedule(schedule), Result::ok);
    ASSERT_EQ(employee.SetPayPeriod(OvEnumerations::PAY_WEEKLY), Result::ok);
    ASSERT_EQ(employee.SetWorkersCompCode(code), Result::ok);
    ASSERT_TRUE(name.WriteToDisk());

    EXPECT_TRUE(code.InUse(true));
    EXPECT_NE(LastMessage().find("an employee has it"), std::string::npos);
    EXPECT_FALSE(schedule.DeleteElement());
    EXPECT_EQ(schedule.SetIsHidden(true), PayScheduleResult::hasEmployees);
    EXPECT_FALSE(schedule.GetIsHidden());
    // With its row gone, the schedule can come back only from what the employee still says. Verify
    // restores it under the same number, and weekly is the employee's pay period, as a new
    // schedule starts with every other week.
    EXPECT_OK(Db().Execute("DELETE FROM pay_schedules"));
    Reopen();
    EXPECT_EQ(EdListVerify(GetPayScheduleListPtr(), true), 0);
    EXPECT_TRUE(EdListHasElement(GetPayScheduleListPtr(), schedule.GetRecNum()));
    EXPECT_EQ(CPaySchedule(schedule.GetRecNum(), featurePlain).GetPayFrequency(),
              OvEnumerations::PAY_WEEKLY);
    // A hidden employee doesn't keep the schedule from being hidden, and one who is shown again
    // doesn't keep it from coming back.
    name.SetIsHidden(true, {});
    ASSERT_TRUE(name.WriteToDisk());
    schedule.SetIsHidden(true);
    EXPECT_TRUE(schedule.GetIsHidden());
    ASSERT_TRUE(schedule.WriteToDisk());
    name.SetIsHidden(false, {});
    ASSERT_TRUE(name.WriteToDisk());
    EXPECT_EQ(schedule.SetIsHidden(false), Result::ok);
    EXPECT_FALSE(schedule.GetIsHidden());
}
