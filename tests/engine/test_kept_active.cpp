// An entry that others need stays active, however somebody tries to make it inactive.
#include "lists/payroll/el_cpayschedule.h"
#include "lists/small/el_csalestaxcode.h"
#include "platform/rollbook/hide_approval.h"
#include "platform/wageworks/payroll_employee.h"
#include "tests/accounts/accounts.h"
#include "tests/engine/every_list.h"

using namespace OvEnumerations;

class KeptActiveTest : public AccountTest {
  protected:
    // Asks the list by number and not an object of the test, which could hold a change that was
    // refused.
    static bool IsActive(EdListTypeType list, int recNum) {
        return !EdListTypeToList(list)->GetHeader(recNum)->GetIsHidden();
    }

    // Members are set in the order of their declaration, so these numbers must stay above needs,
    // which copies them.
    const int account = AddAccount(ACCNT_BANK, "Savings");
    const int taxCode = AddTo(EL_SALES_TAX_CODE);
    const int schedule = AddTo(EL_PAY_SCHEDULE);
    // Run once on the spot. The number is read after the write, as the name is made with 0.
    const int employee = [] {
        CName name(0, featurePlain);
        name.SetType(NAME_EMPLOYEE);
        name.SetLast("Carl");
        name.SetName("Carl");
        CPayrollEmployee::DownCast(name).SetPayPeriod(PAY_WEEKLY);
        EXPECT_TRUE(name.WriteToDisk());
        return name.GetRecNum();
    }();

    // What begins to need each of them, in another program.
    struct Need {
        // An entry, the result with which hiding it must be refused, and what makes it needed from
        // the other program.
        EdListTypeType list;
        int recNum;
        ResultCode refusal;
        std::function<void(OtherUser&)> begin;
    };
    const std::vector<Need> needs{
        {EL_ACCNT, account, AccntResult::sharedAccountHidden,
         [this](OtherUser& ben) {
             EXPECT_OK(ben.database->Execute("INSERT INTO shared_accounts VALUES (" +
                                             std::to_string(account) + ")"));
         }},
        {EL_SALES_TAX_CODE, taxCode, TaxCodeResult::defaultInactive,
         [this](OtherUser& ben) {
             EXPECT_OK(
                 ben.database->Execute("UPDATE preferences SET value = " + std::to_string(taxCode) +
                                       " WHERE name = 'DefaultTaxableCode'"));
         }},
        {EL_PAY_SCHEDULE, schedule, PayScheduleResult::hasEmployees,
         [this](OtherUser& ben) {
             // There is no condition, so all employees in the table get this schedule.
             EXPECT_OK(ben.database->Execute("UPDATE employee_payroll SET pay_schedule_id = " +
                                             std::to_string(schedule)));
             // The update before touches only the payroll table. This one writes the employee's
             // own row in the name list, with the name it already has.
             ChangeAs(ben, GetNameListPtr(), employee, "name = 'Carl'");
         }},
    };
};

// Four ways to hide an entry are tried after the colleague's change: Save, WriteToDisk,
// SetIsHidden and EdListChangeActiveStatus. Each must refuse with the same reason.
TEST_F(KeptActiveTest, SinceAColleagueHasBegunToNeedIt) {
    for (const Need& need : needs) {
        SCOPED_TRACE(need.list);
        EdListTag* list = EdListTypeToList(need.list);
        const auto saved = EdListInstantiateClass(list, need.recNum, featurePlain);
        // A second object with an edit of its own, so that both can hold the same unsaved change
        // at once.
        const auto written = EdListInstantiateClass(list, need.recNum, featureSeparateEdit);
        for (const auto& element : {saved.get(), written.get()}) {
            // Accepted here, as nothing needs the entry yet. The need arises between this and the
            // save, so the save has to check again.
            ASSERT_EQ(element->SetIsHidden(true, nobody), Result::ok);
        }
        OtherUser ben(path);
        need.begin(ben);
        EXPECT_EQ(saved->Save(), need.refusal) << Element::LastFailure();
        EXPECT_FALSE(written->WriteToDisk());
        // Kept as a copy, since later calls can replace the last failure.
        const std::string told = Element::LastFailure();
        EXPECT_EQ(told, TextOf(need.refusal, *written));
        EXPECT_TRUE(IsActive(need.list, need.recNum));

        // Opened after the need has begun, so the refusal already comes when the flag is set.
        const auto later = EdListInstantiateClass(list, need.recNum, featurePlain);
        EXPECT_EQ(later->SetIsHidden(true, nobody), need.refusal);
        person.messages.clear();
        EXPECT_FALSE(EdListChangeActiveStatus(0, later.get(), 0, setInactive));
        EXPECT_EQ(LastMessage(), TextOf(need.refusal, *later));
        // The person is told once, not by each layer that the refusal passes through.
        EXPECT_EQ(person.messages.size(), 1u);
        // The refused objects still hold their change, which must be gone before they are.
        saved->DropChanges();
        written->DropChanges();
    }
}

TEST_F(KeptActiveTest, WhenAnotherModuleNeedsIt) {
    struct : Approve<ApproveHideEdListElement> {
        void OnApprove(Util::Status& status, const ApproveHideEdListElement* asked) override {
            // Only hiding is refused, so making an entry active would still pass.
            if (asked->m_hide) status = {Result::fail, "The shop window shows it."};
        }
    } shop;
    CAccnt savings(account, featurePlain);
    EXPECT_FALSE(EdListChangeActiveStatus(0, &savings, 0, setInactive));
    EXPECT_EQ(LastMessage(), "The shop window shows it.");
    EXPECT_TRUE(IsActive(EL_ACCNT, account));
}

TEST_F(KeptActiveTest, ButNotForAFaultOfItsOwn) {
    // With these preferences the account, which was made without a number, no longer passes the
    // check of an ordinary save.
    EXPECT_OK(PrefsChange([](PrefsTag& preferences) {
        preferences.SetUseANumbers(true);
        preferences.SetShowLowestSub(true);
    }));
    CAccnt savings(account, featurePlain);
    savings.SetDesc("For the new roof", nobody);
    EXPECT_EQ(savings.Save(), AccntResult::numberMissing);
    // Without this the change of status would meet the unsaved description as well.
    savings.DropChanges();
    // The missing number is no reason for others to need the account, so hiding it must succeed
    // where Save has just failed.
    EXPECT_TRUE(EdListChangeActiveStatus(0, &savings, 0, setInactive)) << LastMessage();
    EXPECT_FALSE(IsActive(EL_ACCNT, account));
}
