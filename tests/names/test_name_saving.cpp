// What follows when a name is saved: for the books, for other lists, and for its jobs.
#include "frame/refused_setters.h"
#include "lists/accounts/el_caccnt.h"
#include "lists/currency/el_ccurrency.h"
#include "lists/items/el_citem.h"
#include "lists/names/el_name_list.h"
#include "lists/names/ship_to_form.h"
#include "lists/payroll/el_cpayschedule.h"
#include "lists/payroll/el_cpitm.h"
#include "platform/bankwire/aliases.h"
#include "platform/cardgate/merchant_services.h"
#include "platform/entrymill/transactions.h"
#include "platform/jobclock/time_activities.h"
#include "platform/rollbook/moves.h"
#include "platform/rollbook/refusals.h"
#include "platform/rollbook/undo.h"
#include "platform/rowcellar/ship_to_rows.h"
#include "tests/names/name_form.h"

namespace {

// Saves names under ordinary, failing and contested conditions and reads the outcome back from the
// records. The helpers take record numbers and mostly open a fresh object for them, so that a
// check sees what was stored and not what the test's own object still holds. Many tests save the
// same object twice, first while commits, a table or another user's lock stand in the way and then
// without that, because a refused save must leave the edit ready for another try.
class NameSavingTest : public NameFormTest {
  protected:
    // Replaces the whole list of earnings by one row, so a second call with another amount is a
    // raise and not a second wage. The result of the save is handed back, since some callers
    // expect it to fail.
    static ResultCode Earn(CName& employee, int wage, int amount) {
        CPayrollEmployee::DownCast(employee).EditPayroll([&](EmpType& payroll) {
            payroll.earnings = {{wage, Money(amount), {}}};
        });
        return employee.Save();
    }
    static CName Get(int recNum) { return CName(recNum, featurePlain); }
    // The text serves as the name of the address and as its first line, because RowsOf collects
    // names while DefaultOf gives the text of the address. With both alike, a test can look for
    // the same word in either.
    static void AddAddress(int recNum, const char* text, bool asDefault) {
        CName name(recNum, featurePlain);
        Address address;
        address.SetName(text);
        address.SetLine(0, text);
        asDefault ? name.AddShipToAddressAsDefault(address) : name.AddShipToAddress(address);
        EXPECT_EQ(name.Save(), Result::ok);
    }
    // Puts a space behind each name, the last one too: two rows give "Office Home " and a name
    // without rows gives an empty string. Expected values have to end with that space.
    static std::string RowsOf(int recNum) {
        RowcellarShipToList rows;
        EXPECT_OK(rows.Load(recNum));
        std::string names;
        for (const auto& row : rows.GetRows()) names += row.m_name + std::string(" ");
        return names;
    }
    static std::string DefaultOf(int recNum) { return Get(recNum).GetDefaultShipTo(0); }
    // A move can be refused when the parent is set or only when the name is saved, and the caller
    // gets whichever failure comes first. A parent of 0 makes the name a customer at the top
    // level.
    static ResultCode Move(int recNum, int parent) {
        CName name(recNum, featurePlain);
        const ResultCode result = name.SetParent(Get(parent));
        return Result::Failed(result) ? result : name.Save();
    }
    static int AddAccount(const char* text) {
        CAccnt account(0, featurePlain);
        account.SetName(text);
        account.SetType(ACCNT_OTHER_CURRENT_LIABILITY);
        EXPECT_FALSE(Result::Failed(account.Save()));
        return account.GetRecNum();
    }
    // Takes the write lock on a name for another user. False means that somebody else has it,
    // which tests also use to find out whether a form holds the lock.
    static bool LockAs(OtherUser& user, int recNum) {
        return user.locks->Acquire({DBMgr::LockKind::write, EL_NAME, recNum}, nullptr);
    }
};

}  // namespace

TEST_F(NameSavingTest, AnOpeningBalanceIsBookedOnceAlsoAtASecondTry) {
    const auto cora = NewName("Cora");
    cora->InternalSetDeltaEndingBal(Money(100), Money(100));
    // The accounts and the template are made before the save's own transaction.
    ASSERT_TRUE(cora->NeedInternalLocks4ElementWritten(nullptr));
    ASSERT_EQ(cora->Validate(nullptr, nullptr), Result::ok);
    {
        // Commits fail only while this object lives, so the block ends before the second try. The
        // pending 100 has to survive the failure, or the next save would have nothing to book.
        const FailingCommits failing;
        EXPECT_EQ(cora->Save(), Result::fail);
    }
    ASSERT_EQ(cora->Save(), Result::ok);
    EXPECT_EQ(Get(cora->GetRecNum()).GetEndingBal(), Money(100));
    // The receivable account has to show the same 100 as the name, with a single transaction
    // behind it. Had the failed try counted as well, there would be 200 or two transactions.
    EXPECT_EQ(CAccnt(SPECIAL_RECEIVABLE, specialCreate, false, featurePlain).GetEndingBal(),
              Money(100));
    EXPECT_EQ(cora->CountTransactions(), 1);
    EXPECT_EQ(GetLatestTransDate(), Today());

    CName copy(0, featurePlain);
    // The copy gets an estimate total and a pending balance of 7 on purpose. DuplicateFinish has
    // to clear both, otherwise saving a duplicate would book an opening balance that nobody
    // entered.
    copy.InternalSetEstimateTotal(Money(7));
    copy.InternalSetDeltaEndingBal(Money(7), Money(7));
    EXPECT_EQ(copy.DuplicateFinish(*cora), Result::ok);
    EXPECT_TRUE(copy.GetEndingBal().IsBlank() && !copy.GetHasEstimate());
}

TEST_F(NameSavingTest, ASaveThatCannotBeginLeavesTheBalanceAlone) {
    const auto cora = NewName("Cora");
    cora->InternalSetDeltaEndingBal(Money(100), Money(100));
    ASSERT_EQ(cora->Save(), Result::ok);
    cora->NewBal(Money(50));
    cora->SetTel1("555-0100");
    {
        OtherUser ben(path);
        // Without a timeout of 0 the save could wait for the other connection's lock before giving
        // up. Here it has to fail at once.
        EXPECT_OK(
            DBMgr::DBManager::GetActiveFileMgr()->GetDatabase().Execute("PRAGMA busy_timeout = 0"));
        // BEGIN IMMEDIATE takes SQLite's write lock without writing anything, so the save is
        // stopped at the start of its transaction and not at the commit.
        EXPECT_OK(ben.database->Execute("BEGIN IMMEDIATE"));
        EXPECT_EQ(cora->Save(), Result::fail);
        EXPECT_OK(ben.database->Execute("ROLLBACK"));
    }
    ASSERT_EQ(cora->Save(), Result::ok);
    // The stored 100 and the pending 50 make 150. A result of 100 would mean that the failed save
    // lost the change, and 200 that it was applied twice.
    EXPECT_EQ(Get(cora->GetRecNum()).GetEndingBal(), Money(150));
}

TEST_F(NameSavingTest, ADuplicateHasACardAndAddressesOfItsOwn) {
    CName cora(AddName("Cora"), featurePlain);
    cora.SetEncryptedCreditCardNumber("4111111111111234");
    cora.SetExternalIdent("C-1");
    cora.SetHasNotes(true);
    ASSERT_EQ(cora.Save(), Result::ok);
    AddAddress(cora.GetRecNum(), "Office", true);

    const CName source = Get(cora.GetRecNum());
    CName copy(0, featurePlain);
    ASSERT_EQ(copy.DuplicateItself(source), Result::ok);
    // DuplicateFinish comes after the fields are copied and before the new name is set and saved.
    // What belongs to the original alone, here its external identifier and the mark for notes,
    // must not reach the copy.
    ASSERT_EQ(copy.DuplicateFinish(source), Result::ok);
    copy.SetName("Carl");
    ASSERT_EQ(copy.Save(), Result::ok);
    const CName carl = Get(copy.GetRecNum());
    EXPECT_STREQ(carl.GetViewableCreditCardNumber().c_str(), "4111111111111234");
    EXPECT_STREQ(carl.GetMaskedCreditCardNumber().c_str(), "xxxxxxxxxxxx1234");
    EXPECT_STREQ(carl.GetExternalIdent(), "");
    EXPECT_FALSE(carl.GetHasNotes());
    // One "Office " comes from each name, which shows that Carl got a row of his own. If the copy
    // only pointed at Cora's row, his half would be missing.
    EXPECT_EQ(RowsOf(cora.GetRecNum()) + RowsOf(carl.GetRecNum()), "Office Office ");
    EXPECT_EQ(DefaultOf(carl.GetRecNum()), "Office");
}

TEST_F(NameSavingTest, AnEmployeeIsCompletedBeforeItIsWritten) {
    const int wage = Add<CCPayItem>("Salary");
    // The template's pay period of 3 has to reach an employee who enters none. Sorting by last
    // name is switched on as well, which is why Ann's name is written with the last name first.
    EXPECT_OK(PrefsChange([&](PrefsTag& preferences) {
        EmpType usual;
        usual.payPeriod = 3;
        preferences.CopyToEmpTemplate(usual);
        preferences.SetSortEmpByLastName(true);
    }));
    const auto ann = NewName("Bee {2}, Ann", NAME_EMPLOYEE), ed = NewName("Ed", NAME_EMPLOYEE);
    ann->SetFirst("Ann");
    // The "{2}" is part of the stored last name but is not printed. Only the braces and what they
    // hold go, so the space before them stays and the printed name becomes "Ann Bee " with a space
    // at its end.
    ann->SetLast("Bee {2}");
    // A name on the check that was entered takes precedence: the save leaves it as it is and uses
    // it for the first address line too, so that line reads "Edward" and not "Ed".
    ed->SetNameOnCheck("Edward");
    CPayrollEmployee::DownCast(*ed).EditPayroll([&](EmpType& payroll) {
        // The blank first row has to vanish in the save. One row of earnings is then left, and the
        // salary of 900 is found in it although it was entered as the second.
        payroll.earnings = {{}, {wage, Money(900), {}}};
    });
    ASSERT_EQ(ann->Save(), Result::ok);
    ASSERT_EQ(ed->Save(), Result::ok);

    const CName first = Get(ann->GetRecNum()), second = Get(ed->GetRecNum());
    EXPECT_STREQ(first.GetAddr(0), "Ann Bee ");
    EXPECT_STREQ(first.GetNameOnCheck(), "Ann Bee ");
    EXPECT_STREQ(second.GetAddr(0), "Edward");
    EXPECT_EQ(CPayrollEmployee::DownCast(first).GetPayPeriod(), 3);
    const CPayrollEmployee paid = CPayrollEmployee::DownCast(second);
    EXPECT_EQ(paid.GetNumEarnings(), 1);
    EXPECT_EQ(paid.GetSalary(), Money(900));
    // No history was entered by the test. The save itself begins it with one entry for the salary,
    // and gives Ed, the second employee to be saved, the payroll service number 2.
    EXPECT_EQ(paid.GetHistComps().size(), 1);
    EXPECT_EQ(paid.GetPayrollServiceID(), 2);
}

TEST_F(NameSavingTest, AFailedSaveLeavesTheHistoryOfCompensationAlone) {
    const int wage = Add<CCPayItem>("Salary");
    CName emma(AddName("Emma", NAME_EMPLOYEE), featurePlain);
    const auto earn = [&](int amount) { return Earn(emma, wage, amount); };
    ASSERT_EQ(earn(900), Result::ok);
    {
        const FailingCommits failing;
        // The raise to 950 is already in the object when the commit fails, and so may be a history
        // entry for it. That entry has to be taken back, or the next save at 900 would look like
        // another change of pay and leave more than one entry.
        EXPECT_EQ(earn(950), Result::fail);
    }
    ASSERT_EQ(earn(900), Result::ok);
    const CName saved = Get(emma.GetRecNum());
    const auto& history = CPayrollEmployee::DownCast(saved).GetHistComps();
    ASSERT_EQ(history.size(), 1);
    EXPECT_EQ(history[0].amount, Money(900));
}

TEST_F(NameSavingTest, AnUndoBringsBackTheHistoryOfCompensation) {
    const int wage = Add<CCPayItem>("Salary");
    CName emma(AddName("Emma", NAME_EMPLOYEE), featurePlain);
    const auto earn = [&](int amount) { return Earn(emma, wage, amount); };
    ASSERT_EQ(earn(900), Result::ok);
    HRHistCompType since = CPayrollEmployee::DownCast(emma).GetHistComps().front();
    // The entry is taken out and added again with a date in 2020, and saved, so that the raise
    // below falls on a later day than the start of the old pay. The undo then has an older entry
    // to restore.
    CPayrollEmployee::DownCast(emma).DeleteHistComp(since.id);
    since.effectiveDate = {1, 1, 2020};
    ASSERT_EQ(CPayrollEmployee::DownCast(emma).AddHistComp(since), Result::ok);
    ASSERT_EQ(emma.Save(), Result::ok);

    // The undo has to be made before the raise, while the record still holds 900. It is handed
    // over for use only once the save has succeeded, so a failed edit would leave nothing to undo.
    auto undo = std::make_unique<ElementUndo>(GetNameListPtr(), 0, emma.GetRecNum());
    ASSERT_EQ(earn(950), Result::ok);
    ElementUndo::Remember(std::move(undo));
    ASSERT_TRUE(EdListUndoLastEdit()) << LastMessage();
    const CName back = Get(emma.GetRecNum());
    const auto& history = CPayrollEmployee::DownCast(back).GetHistComps();
    ASSERT_EQ(history.size(), 1);
    EXPECT_EQ(history[0].effectiveDate, since.effectiveDate);
    // An end date left on the entry would mean that the undo took away the new pay but kept the
    // old one closed. The entry has to be open again and still start in 2020.
    EXPECT_EQ(history[0].endDate, NullDate);
}

TEST_F(NameSavingTest, AStateThatTheFormDoesNotKnowStays) {
    CName emma(AddName("Emma", NAME_EMPLOYEE), featurePlain);
    ASSERT_EQ(emma.SetState("Ontario"), Result::ok);
    ASSERT_EQ(emma.Save(), Result::ok);
    FormWinTag& form = Open(NAME_EMPLOYEE, emma.GetRecNum());
    CName& edited = NameOf(form);
    // Another field is changed so that the save through the form has something to write. The state
    // is not touched, and a form that cannot show "Ontario" must not replace it by a blank.
    edited.SetNoteOrAccNum("17");
    ASSERT_EQ(edited.Save(&form, 0, CName::GetNameEditStateFromFormWin(&form)), Result::ok);
    char state[22];
    EXPECT_STREQ(Get(emma.GetRecNum()).GetState(state), "Ontario");
}

TEST_F(NameSavingTest, TheLineOfAnEmployeesPlaceFollowsCodeThatDoesNotSetIt) {
    CName emma(AddName("Emma", NAME_EMPLOYEE), featurePlain);
    const auto setPlace = [&](const char* city, const char* zip) {
        ASSERT_TRUE(AllTaken({emma.SetCity(city), emma.SetState("CA"), emma.SetZip(zip)}));
    };
    setPlace("Oakland", "94601");
    emma.SetAddr(1, "1 Main St");
    // The line agrees with the city, state and zip set above, and by that the save can tell that
    // it was made from them and may be rewritten when they change.
    emma.SetAddr(2, "Oakland, CA 94601");
    ASSERT_EQ(emma.Save(), Result::ok);

    Break("UPDATE ON names");
    setPlace("Waco", "76701");
    // While the update fails, the line may already read as Waco in the object, though Oakland is
    // what is stored. The save has to put the old line back, or the next one could not tell that
    // it still follows the place. After the move to Fresno it must read "Fresno, CA 93650".
    EXPECT_EQ(emma.Save(), ListResult::fail);
    Mend();
    setPlace("Fresno", "93650");
    ASSERT_EQ(emma.Save(), Result::ok);
    EXPECT_STREQ(Get(emma.GetRecNum()).GetAddr(1), "1 Main St");
    EXPECT_STREQ(Get(emma.GetRecNum()).GetAddr(2), "Fresno, CA 93650");

    setPlace("Davis", "95616");
    emma.SetAddr(1, "5 Oak Rd");
    ASSERT_EQ(emma.Save(), Result::ok);
    EXPECT_STREQ(Get(emma.GetRecNum()).GetAddr(1), "5 Oak Rd");
    EXPECT_STREQ(Get(emma.GetRecNum()).GetAddr(2), "Davis, CA 95616");

    setPlace("Salem", "97301");
    // Here the code sets the line of the place itself, and that wins: "near Salem" stays although
    // city, state and zip have changed as well.
    emma.SetAddr(2, "near Salem");
    ASSERT_EQ(emma.Save(), Result::ok);
    EXPECT_STREQ(Get(emma.GetRecNum()).GetAddr(2), "near Salem");

    constexpr int elsewhere = 3;
    Prefer([](PrefsTag& preferences) { preferences.SetCountry(elsewhere); });
    // A place without a state is written differently. The old form "6300 Zug" has to be recognized
    // as made from city and zip, so that the change to Bern rewrites it, now with the city first:
    // "Bern, 3000".
    ASSERT_TRUE(AllTaken({emma.SetCity("Zug"), emma.SetState(""), emma.SetZip("6300")}));
    emma.SetAddr(2, "6300 Zug");  // as former versions wrote it
    ASSERT_EQ(emma.Save(), Result::ok);
    ASSERT_TRUE(AllTaken({emma.SetCity("Bern"), emma.SetZip("3000")}));
    ASSERT_EQ(emma.Save(), Result::ok);
    EXPECT_STREQ(Get(emma.GetRecNum()).GetAddr(2), "Bern, 3000");
}

TEST_F(NameSavingTest, AFailedSaveTakesBackTheNameThatIsPrinted) {
    CName emma(AddName("Ston", NAME_OTHER), featurePlain);
    emma.SetType(NAME_EMPLOYEE);
    emma.SetLast("Ston");
    Break("UPDATE ON names");
    // The save fills the printed name and the name on the check with "Ston" before the update
    // fails. If these stayed in the object, the next save would take them for entries of the user
    // and keep them, and the corrected "Stone" would never be printed.
    EXPECT_EQ(emma.Save(), ListResult::fail);
    Mend();
    emma.SetName("Stone");
    emma.SetLast("Stone");
    ASSERT_EQ(emma.Save(), Result::ok);
    EXPECT_STREQ(Get(emma.GetRecNum()).GetAddr(0), "Stone");
    EXPECT_STREQ(Get(emma.GetRecNum()).GetNameOnCheck(), "Stone");
}

TEST_F(NameSavingTest, AnEmployeeOnAScheduleIsPaidAsOftenAsThat) {
    CPaySchedule monthly(0, featurePlain);
    monthly.SetName("Monthly");
    monthly.SetPayFrequency(PAY_MONTHLY);
    monthly.SetPayPeriodEndDate({31, 1, 2027});
    monthly.SetNextLogicalPayDate({31, 1, 2027});
    ASSERT_EQ(monthly.Save(), Result::ok);
    CName emma(AddName("Emma", NAME_EMPLOYEE), featurePlain);
    // Only the schedule is set, never the pay period. The save has to take the frequency over from
    // the schedule, and the check reads it from the stored record.
    EXPECT_EQ(CPayrollEmployee::DownCast(emma).SetPaySchedule(monthly), Result::ok);
    ASSERT_EQ(emma.Save(), Result::ok);
    EXPECT_EQ(CPayrollEmployee::DownCast(Get(emma.GetRecNum())).GetPayPeriod(), PAY_MONTHLY);
}

TEST_F(NameSavingTest, AnEmployeeWaitsForTheLockOfPayroll) {
    EXPECT_OK(PrefsChange([](PrefsTag& preferences) { preferences.SetUsePayroll(true); }));
    OtherUser ben(path);
    // Emma is added before Ben takes the payroll lock, because saving an employee would be refused
    // after that.
    const int emma = AddName("Emma", NAME_EMPLOYEE);
    ASSERT_TRUE(ben.locks->Acquire({DBMgr::LockKind::feature, 41}, nullptr));
    // Record number 0 stands for an employee who is still new. Both the first save and a later
    // edit need the payroll lock, and the message has to name the work on payroll as the reason.
    for (const int recNum : {0, emma}) {
        const auto employee = recNum == 0 ? NewName("Ed", NAME_EMPLOYEE)
                                          : std::make_unique<CName>(recNum, featureSeparateEdit);
        EXPECT_EQ(employee->Save(), ListResult::noWriteLock);
        EXPECT_PRED_FORMAT2(testing::IsSubstring, "changing payroll items",
                            Refuse(ListResult::noWriteLock, *employee).GetMessage());
    }
    // A name that is not an employee has to be saved without trouble while Ben still holds the
    // payroll lock.
    AddName("Cora");
    ASSERT_TRUE(ben.locks->Acquire({DBMgr::LockKind::write, EL_NAME, emma}, nullptr));
    CName edited(emma, featureSeparateEdit);
    EXPECT_EQ(edited.Save(), ListResult::noWriteLock);
    // Ben now holds both locks, the one of payroll and the one on Emma's record. The message has
    // to speak of the record, so that is the lock that counts first.
    EXPECT_PRED_FORMAT2(testing::IsSubstring, "\"Emma\"",
                        Refuse(ListResult::noWriteLock, edited).GetMessage());
}

TEST_F(NameSavingTest, AccountsAndTaxItemsFollowATaxAgency) {
    EXPECT_OK(PrefsChange([](PrefsTag& preferences) { preferences.SetExtendedTaxModel(true); }));
    const CAccnt first(AddAccount("First"), featurePlain),
        second(AddAccount("Second"), featurePlain);
    const auto agency = NewName("Agency", NAME_VENDOR);
    agency->SetIsTaxAgency(true);
    agency->SetTrackTaxOnPurchases(true);
    // An agency that tracks tax on purchases needs an account for it. The refusal comes from the
    // save and not from the setters, so the flags can be set before the account.
    EXPECT_EQ(agency->Save(), NameResult::noTaxAccount);
    agency->SetTaxOnPurchasesAccount(first);
    ASSERT_EQ(agency->Save(), Result::ok);
    EXPECT_EQ(first.GetTaxAgency(), *agency);

    CItem tax(0, featurePlain);
    tax.SetName("Tax");
    tax.SetType(ITEM_SALES_TAX);
    tax.SetTaxAgency(*agency);
    tax.SetIsUsedOnPurchTrans(true);
    tax.SetPostAccnt(first);
    ASSERT_TRUE(tax.WriteToDisk());
    ASSERT_EQ(agency->SetTaxOnPurchasesAccount(second), Result::ok);
    ASSERT_EQ(agency->Save(), Result::ok);
    // Nothing was ever posted to the first account, so it stops being a tax account as soon as the
    // agency moves to the second one. The tax item posts to the new account without having been
    // edited itself.
    EXPECT_FALSE(first.GetIsTaxAccount());
    EXPECT_EQ(second.GetTaxAgency(), *agency);
    EXPECT_EQ(tax.GetPostAccnt(), second);
    // The save changed the item too and needed its lock for that. Another user must be able to
    // take that lock once the save is over.
    EXPECT_TRUE(OtherUser(path).locks->Acquire({DBMgr::LockKind::write, EL_ITEM, tax.GetRecNum()},
                                               nullptr));
}

TEST_F(NameSavingTest, WhatWasPostedToAFormerTaxAccountIsStillOwedToTheAgency) {
    EXPECT_OK(PrefsChange([](PrefsTag& preferences) { preferences.SetExtendedTaxModel(true); }));
    const CAccnt first(AddAccount("First"), featurePlain), next(AddAccount("Next"), featurePlain),
        bank(AddAccount("Bank"), featurePlain);
    const auto agency = NewName("Agency", NAME_VENDOR);
    agency->SetIsTaxAgency(true);
    agency->SetTrackTaxOnSales(true);
    agency->SetTaxOnSalesAccount(first);
    ASSERT_EQ(agency->Save(), Result::ok);
    DBMgr::DMTransactionHelper transaction;
    MasterType sale;
    sale.SetViewType(TVIEW_INVOICE);
    sale.SetDate({15, 6, 2026});
    ASSERT_TRUE(sale.Write());
    // The two lines balance, with -24 on the tax account and 24 at the bank. Only the tax line
    // bears the agency's name, so the agency is owed 24, which shows as a negative balance.
    for (const auto& [account, amount] : {std::pair{first, -24}, {bank, 24}}) {
        TargType line;
        line.SetMaster(sale);
        line.SetAccnt(account);
        line.SetAmount(amount < 0 ? BalNegate(Money(-amount)) : Money(amount));
        if (account == first) line.SetName(*agency);
        ASSERT_NE(line.Write(), 0);
    }
    ASSERT_OK(transaction.Commit());
    EXPECT_EQ(Get(agency->GetRecNum()).GetEndingBal(), BalNegate(Money(24)));
    // The account changes to the next one, back to the first and over again. The 24 stay on the
    // first account throughout, so the balance must count a former tax account as well as the
    // current one.
    for (const CAccnt& account : {next, first, next}) {
        ASSERT_EQ(agency->SetTaxOnSalesAccount(account), Result::ok);
        ASSERT_EQ(agency->Save(), Result::ok);
        EXPECT_EQ(Get(agency->GetRecNum()).GetEndingBal(), BalNegate(Money(24)));
    }
    EXPECT_EQ(first.GetTaxAgency(), *agency);

    const auto other = NewName("Other Agency", NAME_VENDOR);
    other->SetIsTaxAgency(true);
    other->SetTrackTaxOnSales(true);
    // An account that another agency uses at present cannot be taken over. The former one can, as
    // the loop below shows.
    EXPECT_EQ(other->SetTaxOnSalesAccount(next), NameResult::taxAccountNotTracked);
    const CAccnt own(AddAccount("Own"), featurePlain);
    // In the first round the other agency takes over the first account and becomes its keeper. In
    // the second it moves on to an account of its own, and the first one falls back to the agency
    // whose 24 were posted there. The amount owed stays the same in both rounds.
    for (const auto& [account, keeper] : {std::pair{first, other.get()}, {own, agency.get()}}) {
        ASSERT_EQ(other->SetTaxOnSalesAccount(account), Result::ok);
        ASSERT_EQ(other->Save(), Result::ok);
        EXPECT_EQ(first.GetTaxAgency(), *keeper);
        EXPECT_EQ(Get(agency->GetRecNum()).GetEndingBal(), BalNegate(Money(24)));
    }

    EXPECT_OK(PrefsChange([](PrefsTag& preferences) { preferences.SetSalesTaxEnabled(true); }));
    const auto mayMerge = [](const CAccnt& source, const CAccnt& target) {
        CAccnt survivor(target.GetRecNum(), featurePlain);
        long reason = 0;
        return source.CanMerge(survivor, reason) == mergeAllowed;
    };
    // A former tax account may be merged into the current account of the same agency. It may not
    // go into an ordinary account, nor may the current account go into a former one.
    EXPECT_TRUE(mayMerge(first, next));
    EXPECT_FALSE(mayMerge(first, bank) || mayMerge(next, first));
}

TEST_F(NameSavingTest, TimesAndAliasesFollowAName) {
    CName otto(AddName("Otto", NAME_OTHER), featurePlain);
    TimeActivityDataType activity;
    activity.SetEmployee(otto);
    EXPECT_OK(activity.Write());
    // The alias belongs to Vera until Otto is renamed to the same words, written in other letters.
    // A real name goes before an alias, so the save removes it and the search gives 0.
    EXPECT_OK(OnlineBanking::AliasMgr::Add("OTTO INC", AddName("Vera", NAME_VENDOR)));
    otto.SetType(NAME_VENDOR);
    otto.SetName("Otto Inc");
    ASSERT_EQ(otto.Save(), Result::ok);
    // The activity was written while Otto was of another type, and the object still holds that. It
    // has to be read again to see that the save has changed the stored row.
    EXPECT_OK(activity.Read(activity.m_id));
    EXPECT_EQ(activity.m_nameType, NAME_VENDOR);
    EXPECT_FALSE(otto.DeleteElement()) << "has worked";
    EXPECT_EQ(OnlineBanking::AliasMgr::Find("OTTO INC"), 0);
}

TEST_F(NameSavingTest, ACustomerThatBecomesAJobBringsItsAddressesAndJobs) {
    const int cora = AddName("Cora"), carl = AddName("Carl");
    const int roof = AddName("Roof", NAME_CUSTOMER, carl),
              tiles = AddName("Tiles", NAME_CUSTOMER, roof);
    AddAddress(cora, "Office", true);
    AddAddress(carl, "Home", true);
    // Ship-to addresses are kept at the root, so the one added for the roof lands in Carl's list
    // between "Home" and "Barn". Only the choice of a default belongs to the job.
    AddAddress(roof, "Site", true);
    AddAddress(carl, "Barn", false);
    ASSERT_EQ(Move(carl, cora), Result::ok);
    EXPECT_EQ(RowsOf(cora), "Office Home Site Barn ");
    EXPECT_EQ(RowsOf(carl), "");
    // The four defaults are strung together without spaces. The tiles have none, so nothing
    // follows "Site", and the others have to keep theirs although the rows now belong to Cora.
    EXPECT_EQ(DefaultOf(cora) + DefaultOf(carl) + DefaultOf(roof) + DefaultOf(tiles),
              "OfficeHomeSite");
    EXPECT_EQ(Get(tiles).GetParentRootRecNum(), cora);
    // With Cora at level 0, Carl comes to 1, the roof to 2 and the tiles to 3. The save of Carl
    // has to update the levels and the root of jobs at any depth below him.
    EXPECT_EQ(Get(tiles).GetSubLevel(), 3);

    // A job takes along only what it uses.
    ASSERT_EQ(Move(roof, 0), Result::ok);
    EXPECT_EQ(RowsOf(roof), "Site ");
    // The roof gets a copy of "Site" and the former root keeps its own row, since other jobs there
    // may use it as well.
    EXPECT_EQ(RowsOf(cora), "Office Home Site Barn ");
    EXPECT_EQ(DefaultOf(roof), "Site");
    EXPECT_EQ(Get(roof).GetParentRootRecNum(), 0);
    EXPECT_EQ(Get(tiles).GetParentRootRecNum(), roof);
}

TEST_F(NameSavingTest, AnAddressWhoseNameIsTakenAtTheNewRootGetsAnother) {
    const int cora = AddName("Cora");
    AddAddress(cora, "Home", true);
    const auto carl = NewName("Carl");
    Address address;
    address.SetName("Home");
    address.SetLine(0, "Elm St");
    carl->AddShipToAddressAsDefault(address);
    ASSERT_EQ(carl->Save(), Result::ok);
    ASSERT_EQ(Move(carl->GetRecNum(), cora), Result::ok);
    // The name "Home" is taken in Cora's list, so the address that arrives is called after its
    // customer. Only its name changes: the text is still "Elm St", and it remains Carl's default.
    EXPECT_EQ(RowsOf(cora), "Home Carl ");
    EXPECT_EQ(DefaultOf(carl->GetRecNum()), "Elm St");
}

TEST_F(NameSavingTest, NoJobIsLeftBehindWhileAnotherUserHasIt) {
    const int cora = AddName("Cora"), carl = AddName("Carl");
    const int roof = AddName("Roof", NAME_CUSTOMER, carl);
    AddAddress(roof, "Site", true);
    OtherUser ben(path);
    ASSERT_TRUE(LockAs(ben, roof));
    CName moved(carl, featurePlain);
    ASSERT_EQ(moved.SetParent(Get(cora)), Result::ok);
    // Ben has only the roof, not Carl, but the move would have to write the roof too. It is
    // refused as a whole: no parent, no address and no default may have changed.
    EXPECT_EQ(moved.Save(), Result::fail);
    EXPECT_NE(CName::LastFailure().find("Another user"), std::string::npos);
    EXPECT_FALSE(Get(carl).IsJob());
    EXPECT_EQ(RowsOf(cora) + "/" + RowsOf(carl), "/Site ");
    EXPECT_EQ(DefaultOf(roof), "Site");

    ben.locks.reset();
    // The same object is saved again with the parent it was given before. Once Ben's lock is gone,
    // that must be enough to finish the move.
    ASSERT_EQ(moved.Save(), Result::ok);
    EXPECT_EQ(RowsOf(cora) + "/" + RowsOf(carl), "Site /");
    EXPECT_EQ(DefaultOf(roof), "Site");
}

TEST_F(NameSavingTest, AJobThatIsBoundToItsRootStaysThere) {
    const int cora = AddName("Cora"), carl = AddName("Carl");
    CName roof(AddName("Roof", NAME_CUSTOMER, carl), featurePlain);
    roof.InternalSetRootDependencyCount(1);
    // The count is an internal field, so it is written with the option for those. Any count above
    // 0, here 1, is to keep the job under its present root.
    ASSERT_TRUE(roof.WriteToDisk(writeInternalFields));
    EXPECT_EQ(Move(roof.GetRecNum(), 0), NameResult::dependsOnRoot);
    roof.SetParent(Get(cora));
    ASSERT_EQ(roof.Save(), NameResult::dependsOnRoot);
    EdListHandleReturn(NameResult::dependsOnRoot, &roof, nullptr);
    EXPECT_TRUE(LastMessage().ends_with("to Carl.")) << LastMessage();

    // Here the shed itself is free but its job, the door, is bound. The save has to look at the
    // jobs below as well, and the message has to say that one of them is the reason.
    const int shed = AddName("Shed", NAME_CUSTOMER, carl);
    CName door(AddName("Door", NAME_CUSTOMER, shed), featurePlain);
    door.InternalSetRootDependencyCount(1);
    ASSERT_TRUE(door.WriteToDisk(writeInternalFields));
    CName moved(shed, featurePlain);
    moved.SetParent(Get(cora));
    ASSERT_EQ(moved.Save(), NameResult::dependsOnRoot);
    EdListHandleReturn(NameResult::dependsOnRoot, &moved, nullptr);
    EXPECT_TRUE(LastMessage().ends_with("one of its jobs to Carl.")) << LastMessage();
}

TEST_F(NameSavingTest, JobsFollowTheCurrencyOfTheirCustomerUntilOneIsUsed) {
    const auto [home, foreign] = UseCurrencies();
    CName cora(AddName("Cora"), featurePlain);
    const int roof = AddName("Roof", NAME_CUSTOMER, cora.GetRecNum());
    const int tiles = AddName("Tiles", NAME_CUSTOMER, roof);
    // The rate of 5 belongs to the old currency, so changing the currency has to drop it and give
    // 0.
    cora.SetExchangeRate(5);
    ASSERT_EQ(cora.SetCurrency(foreign), Result::ok);
    EXPECT_EQ(cora.GetExchangeRate(), 0) << "nobody has entered one yet";
    ASSERT_EQ(cora.Save(), Result::ok);
    EXPECT_EQ(Get(tiles).GetCurrency(), foreign);

    CName carl(AddName("Carl"), featurePlain);
    // The roof has followed Cora into the foreign currency and Carl has not, so it cannot become
    // his job.
    EXPECT_EQ(Move(roof, carl.GetRecNum()), NameResult::currencyOfParent);
    CName either(roof, featurePlain);
    either.SetExchangeRate(5);
    EXPECT_EQ(either.GetExchangeRate(), 5);
    // Pointing the object at another record must forget the 5 that was entered for the roof.
    // Carl's rate then comes from the home currency.
    either.SetRecNum(carl.GetRecNum());
    EXPECT_EQ(either.GetExchangeRate(), home.GetCurrentRate());
    const auto used = NewName("Used");
    used->SetParent(carl);
    // A balance of 3 on a job is enough to fix the currency of its customer, who has no
    // transactions of his own here.
    used->InternalSetDeltaEndingBal(Money(3), Money(3));
    ASSERT_EQ(used->Save(), Result::ok);
    EXPECT_EQ(carl.SetCurrency(foreign), NameResult::currencyOfUsed);
    // Giving Carl a name that exists asks for a merge with Cora. That cannot work while the one is
    // kept in the foreign currency and the other is not.
    carl.SetName("Cora");
    EXPECT_EQ(carl.Save(), NameResult::mergedCurrenciesDiffer);
}

TEST_F(NameSavingTest, ACurrencyStaysWhenATransactionArrivesBeforeItIsWritten) {
    const auto [home, foreign] = UseCurrencies();
    CName vera(AddName("Vera", NAME_VENDOR), featurePlain);
    ASSERT_EQ(vera.SetIs1099Vendor(true), Result::ok);
    ASSERT_EQ(vera.SetCurrency(foreign), Result::ok);
    // The vendor has no tax number, so the save stops to ask, and this runs while the question is
    // open. The change of currency was allowed when it was made, but a transaction exists by the
    // time of the write, so the save has to check again.
    person.meanwhile = [&] {
        DBMgr::DMTransactionHelper posting;
        EXPECT_OK(Db().Execute(
            "INSERT INTO transactions (id, view_type, memorized) VALUES (1, 20, 0); INSERT INTO"
            " transaction_lines (transaction_id, is_header, name_id) VALUES (1, 1, " +
            std::to_string(vera.GetRecNum()) + ")"));
        EXPECT_OK(posting.Commit());
    };
    person.clicks = {"&No"};
    EXPECT_EQ(vera.Save(), NameResult::currencyOfUsed);
    EXPECT_EQ(Get(vera.GetRecNum()).GetCurrency(), home);
    EXPECT_EQ(vera.SetCurrency(home), Result::ok) << "the way out of the edit";
    EXPECT_EQ(vera.Save(), NameResult::savedWithoutTaxID);

    // What it is stored with is what its last save has left.
    CName dora(AddName("Dora"), featureSeparateEdit), survivor(AddName("Eve"), featurePlain);
    ASSERT_EQ(survivor.SetCurrency(foreign), Result::ok);
    ASSERT_EQ(survivor.Save(), Result::ok);
    ASSERT_EQ(dora.SetCurrency(foreign), Result::ok);
    const auto use = [&] {
        EXPECT_OK(Db().Execute("UPDATE transaction_lines SET name_id = " +
                               std::to_string(dora.GetRecNum())));
    };
    use();
    // Dora is still stored in the home currency, and her unsaved change to the survivor's currency
    // must not count. With a transaction to her name, the merge has to be refused.
    EXPECT_FALSE(dora.Merge(survivor)) << "which took long to confirm";
    EXPECT_NE(CName::LastFailure().find("currency"), std::string::npos) << CName::LastFailure();
    EXPECT_OK(Db().Execute("UPDATE transaction_lines SET name_id = 0"));
    ASSERT_EQ(dora.Save(), Result::ok);
    use();
    // After the save the foreign currency is the stored one. Going back to the home currency is
    // now the change that a used name may not make.
    EXPECT_EQ(dora.SetCurrency(home), NameResult::currencyOfUsed);
}

TEST_F(NameSavingTest, EachJobIsToldOfOnceWhenItsCustomerGetsAnotherCurrencyAndPlace) {
    const auto [home, foreign] = UseCurrencies();
    CName dan(AddName("Dan"), featurePlain);
    ASSERT_EQ(dan.SetCurrency(foreign), Result::ok);
    ASSERT_EQ(dan.Save(), Result::ok);
    const int eve = AddName("Eve"), cora = AddName("Cora"),
              roof = AddName("Roof", NAME_CUSTOMER, cora),
              tiles = AddName("Tiles", NAME_CUSTOMER, roof);
    AddAddress(tiles, "Site", true);

    struct : CNotify<CNotifyDataEdListElement> {
        void OnNotify(const CNotifyDataEdListElement* change) override {
            if (change->m_list == GetNameListPtr()) heard.insert(change->m_element->GetRecNum());
        }
        std::multiset<int> heard;
    } listener;
    CName moved(cora, featurePlain);
    const struct {
        int parent;
        const CCurrency& currency;
    } places[] = {{dan.GetRecNum(), foreign}, {eve, home}, {0, foreign}, {0, home}};
    // Cora is lifted to the top level first, because a job takes its currency from its parent,
    // then gets the currency and then the new parent. Each round changes the currency, and all but
    // the last change the parent too.
    for (const auto& place : places) {
        SCOPED_TRACE(place.parent);
        listener.heard.clear();
        ASSERT_EQ(moved.SetParent(Get(0)), Result::ok);
        ASSERT_EQ(moved.SetCurrency(place.currency), Result::ok);
        ASSERT_EQ(moved.SetParent(Get(place.parent)), Result::ok);
        ASSERT_EQ(moved.Save(), Result::ok) << CName::LastFailure();
        // A multiset keeps repeats, so a job that was told once of its currency and once more of
        // its new root would be found twice and fail the comparison.
        EXPECT_EQ(listener.heard, (std::multiset{cora, roof, tiles}));
        EXPECT_EQ(Get(tiles).GetCurrency(), place.currency);
        EXPECT_EQ(DefaultOf(tiles), "Site");
    }
}

TEST_F(NameSavingTest, NamesThatOthersWereEditingWhenCurrenciesCameCountAsInTheHomeCurrency) {
    const int cora = AddName("Cora"), roof = AddName("Roof", NAME_CUSTOMER, cora),
              tiles = AddName("Tiles", NAME_CUSTOMER, roof), eve = AddName("Eve");
    const auto used = NewName("Dan");
    used->InternalSetDeltaEndingBal(Money(3), Money(3));
    ASSERT_EQ(used->Save(), Result::ok);
    const int dan = used->GetRecNum();
    const CCurrency home = AddCurrency("QAA");
    {
        const OtherUser ben(path);
        // Names that Ben is editing cannot be written when currencies are switched on, so they
        // stay without one. His locks end with the block, and the missing currency then has to
        // count as the home currency.
        for (const int edited : {cora, roof, tiles, dan, eve}) {
            ASSERT_TRUE(ben.locks->Acquire({DBMgr::LockKind::write, EL_NAME, edited}, nullptr));
        }
        UseCurrencies(home);
    }
    ASSERT_TRUE(Get(cora).GetCurrency().IsNotValid() && Get(dan).GetCurrency().IsNotValid());
    EXPECT_EQ(Get(dan).ValidateCurrency(home), Result::ok);
    CName job(roof, featurePlain);
    job.SetTel1("555-0101");
    ASSERT_EQ(job.Save(), Result::ok) << CName::LastFailure();
    // Saving the roof for a new phone number also fills in the missing currency, for its own jobs
    // too.
    EXPECT_EQ(Get(tiles).GetCurrency(), home);
    EXPECT_EQ(Move(roof, dan), Result::ok);
    EXPECT_TRUE(EdListDoMove(GetNameListPtr(), customerView, roof, eve)) << LastMessage();
    EXPECT_EQ(Get(roof).GetParent(), Get(eve));
}

TEST_F(NameSavingTest, NobodyIsSavedWithoutTheAccountForDebtsInTheirCurrency) {
    const auto [home, foreign] = UseCurrencies();
    for (const auto& [type, role] :
         {std::pair{NAME_CUSTOMER, SPECIAL_RECEIVABLE}, {NAME_VENDOR, SPECIAL_PAYABLE}}) {
        const auto name = NewName(type == NAME_CUSTOMER ? "Cora" : "Vera", type);
        ASSERT_EQ(name->SetCurrency(foreign), Result::ok);
        Break("INSERT ON accounts");
        // The first customer or vendor in a foreign currency needs a receivable or payable account
        // in it, which the save makes. If that fails, the name must not be written and has to stay
        // new, so that the next save can do both.
        EXPECT_EQ(name->Save(), ListResult::fail);
        Mend();
        EdListHandleReturn(ListResult::fail, name.get(), nullptr);
        EXPECT_EQ(LastMessage(), "The disk is full.");
        EXPECT_TRUE(name->IsNew());
        EXPECT_EQ(name->Save(), Result::ok);
        // The account is only looked for and not created here, so finding it proves that the save
        // made it.
        EXPECT_TRUE(CAccnt(role, specialFind, &foreign, false, featurePlain).IsValid());
    }
}

TEST_F(NameSavingTest, WhoKeepsThatAccountFromBeingMadeIsNamedAndOtherSavesGoOn) {
    const auto [home, foreign] = UseCurrencies();
    const CAccnt income(SPECIAL_OPENING_INCOME, specialCreate, false, featurePlain);
    const auto cora = NewName("Cora"), carl = NewName("Carl");
    ASSERT_EQ(cora->SetCurrency(foreign), Result::ok);
    OtherUser ben(path);
    // Either lock alone has to stop the new account: the one on a single account that is needed
    // for it, or the one on the whole list.
    for (const DBMgr::LockKey& key :
         {DBMgr::LockKey{DBMgr::LockKind::write, EL_ACCNT, income.GetRecNum()},
          DBMgr::LockKey{DBMgr::LockKind::list, EL_ACCNT}}) {
        ASSERT_TRUE(ben.locks->Acquire(key, nullptr));
        // The refused save runs inside a transaction that is already open. It must leave that
        // usable, so that Carl can still be saved in it and the commit succeeds.
        DBMgr::DMTransactionHelper transaction;
        const ResultCode refused = cora->Save();
        EXPECT_TRUE(Result::Failed(refused));
        EdListHandleReturn(refused, cora.get(), nullptr);
        EXPECT_TRUE(Said("Ben is working on the Chart of Accounts."));
        ben.locks->Release(key);
        // Carl is new in the first round and stored in the second. The other text gives the second
        // save a change to write.
        carl->SetCompanyName(carl->IsNew() ? "Carl" : "Carl's");
        EXPECT_EQ(carl->Save(), Result::ok);
        EXPECT_OK(transaction.Commit());
    }
    EXPECT_EQ(cora->Save(), Result::ok);
}

TEST_F(NameSavingTest, TheAgencyOfATaxItemKeepsTheHomeCurrency) {
    const auto [home, foreign] = UseCurrencies();
    const int agency = AddName("Agency", NAME_VENDOR), customer = AddName("Cora");
    // A customer's jobs would follow it.
    for (const auto& [changed, paid] :
         {std::pair{agency, agency}, {customer, AddName("Roof", NAME_CUSTOMER, customer)}}) {
        CName edited(changed, featureSeparateEdit);
        // The currency is changed while no tax item exists yet, so it is accepted. The item comes
        // afterwards, and the save has to find it. For the customer, it is his job that is the
        // agency.
        ASSERT_EQ(edited.SetCurrency(foreign), Result::ok);
        CItem tax(0, featurePlain);
        tax.SetName(("Tax " + std::to_string(paid)).c_str());
        tax.SetType(ITEM_SALES_TAX);
        ASSERT_EQ(tax.SetTaxAgency(Get(paid)), Result::ok);
        ASSERT_TRUE(tax.WriteToDisk());
        EXPECT_EQ(edited.Save(), ItemResult::taxAgencyInOtherCurrency) << "since it has that item";
        EdListHandleReturn(ItemResult::taxAgencyInOtherCurrency, &edited, nullptr);
        EXPECT_EQ(LastMessage(), "A tax agency has to be paid in your home currency.");
        CName again(changed, featurePlain);
        EXPECT_EQ(again.SetCurrency(foreign), ItemResult::taxAgencyInOtherCurrency);
    }

    CName vendor(AddName("Vendor", NAME_VENDOR), featureSeparateEdit);
    CItem other(0, featurePlain);
    other.SetName("Other");
    other.SetType(ITEM_SALES_TAX);
    // This is the opposite order. The vendor still has the home currency when the item takes it as
    // agency, and gets the foreign one before the item is saved.
    ASSERT_EQ(other.SetTaxAgency(Get(vendor.GetRecNum())), Result::ok);
    ASSERT_EQ(vendor.SetCurrency(foreign), Result::ok);
    ASSERT_EQ(vendor.Save(), Result::ok);
    EXPECT_EQ(other.Save(), ItemResult::taxAgencyInOtherCurrency) << "which it has got since";

    // Another user is the first to write.
    struct Late : CItem {
        using CItem::CItem;
        // Runs the other user's change at the start of the step that takes the locks, after the
        // agency was chosen. The function has to be set before the item is saved, as calling an
        // empty one throws an exception.
        bool NeedInternalLocks4ElementWritten(void* editState) override {
            before();
            return CItem::NeedInternalLocks4ElementWritten(editState);
        }
        std::function<void()> before;
    } late(0, featurePlain);
    late.SetName("Late");
    late.SetType(ITEM_SALES_TAX);
    const int third = AddName("Third", NAME_VENDOR);
    ASSERT_EQ(late.SetTaxAgency(Get(third)), Result::ok);
    OtherUser ben(path);
    late.before = [&] {
        EXPECT_OK(ben.database->Execute(
            "UPDATE names SET change = (SELECT MAX(change) + 1 FROM names), currency_id = " +
            std::to_string(foreign.GetRecNum()) + " WHERE recnum = " + std::to_string(third)));
    };
    EXPECT_EQ(late.Save(), ItemResult::taxAgencyInOtherCurrency);
}

TEST_F(NameSavingTest, NoCustomerOrVendorStaysWithoutACurrency) {
    const auto used = NewName("Used");
    used->InternalSetDeltaEndingBal(Money(3), Money(3));
    ASSERT_EQ(used->Save(), Result::ok);
    const int roof = AddName("Roof", NAME_CUSTOMER, used->GetRecNum());
    const int mill = AddName("Mill", NAME_VENDOR), other = AddName("Otto", NAME_OTHER);
    const CCurrency home = AddCurrency("QAA");
    UseCurrencies(home);
    for (const int name : {used->GetRecNum(), roof, mill}) EXPECT_EQ(Get(name).GetCurrency(), home);
    // Only customers, with their jobs, and vendors are given the home currency. A name of another
    // kind stays without one.
    EXPECT_TRUE(Get(other).GetCurrency().IsNotValid());
    EXPECT_EQ(Move(roof, AddName("Carl")), Result::ok);

    CName emptied(mill, featurePlain);
    // An empty currency is accepted by the setter, and the save puts the home currency in its
    // place.
    ASSERT_EQ(emptied.SetCurrency(CCurrency(featurePlain)), Result::ok);
    ASSERT_EQ(emptied.Save(), Result::ok);
    EXPECT_EQ(Get(mill).GetCurrency(), home);
}

TEST_F(NameSavingTest, AJobChangesShipToAddressesUnderTheLockOfItsRoot) {
    const int cora = AddName("Cora"), roof = AddName("Roof", NAME_CUSTOMER, cora);
    OtherUser ben(path);
    FormWinTag& form = Open(NAME_CUSTOMER, roof);
    EXPECT_EQ(NameOf(form).BeforeKey(ShipToForm::firstLine, nullptr, &form), 0);
    // The key in the address field made the form lock Cora, the root that keeps the addresses, and
    // not only the roof. Closing the form has to release that lock, so that Ben can get it.
    EXPECT_FALSE(LockAs(ben, cora));
    FormWinClose(&form, saveNothing, 0);
    ASSERT_TRUE(LockAs(ben, cora));

    FormWinTag& again = Open(NAME_CUSTOMER, roof);
    EXPECT_EQ(NameOf(again).BeforeKey(NameForm::nameField, nullptr, &again), 0);
    // A result of 1 keeps the key from being used. The name field above gave 0 although Ben has
    // Cora, because it belongs to the job's own record.
    EXPECT_EQ(NameOf(again).BeforeKey(ShipToForm::comboBox, nullptr, &again), 1);
    EXPECT_NE(LastMessage().find("Ben"), std::string::npos) << LastMessage();
}

TEST_F(NameSavingTest, TheFormOfAJobShowsTheAddressesOfItsNewRoot) {
    const int cora = AddName("Cora"), carl = AddName("Carl");
    const int roof = AddName("Roof", NAME_CUSTOMER, carl);
    AddAddress(cora, "Office", true);
    AddAddress(carl, "Home", true);
    AddAddress(carl, "Barn", false);
    AddAddress(roof, "Site", true);
    FormWinTag& form = Open(NAME_CUSTOMER, roof);
    CName& job = NameOf(form);
    job.InitShipToData(&form);
    ASSERT_EQ(job.SetParent(Get(cora)), Result::ok);
    EXPECT_EQ(job.GetShipToComboBox().GetItemText(1), "Office");
    // Cora's "Office" is followed by the "Site" that the job brings along, while Carl's "Home" and
    // "Barn" stay behind. The list has to show this as soon as the parent is set, before any save.
    EXPECT_EQ(job.GetShipToComboBox().GetCurrentSelectionId(), 2);
    EXPECT_EQ(job.GetComboBoxString(), "Site");
}

TEST_F(NameSavingTest, TheFormAsksAboutCardAndAddressesBeforeItSaves) {
    const int cora = AddName("Cora");
    AddAddress(cora, "Office", true);
    FormWinTag& form = Open(NAME_CUSTOMER, cora);
    CName& name = NameOf(form);
    const auto save = [&] {
        return name.Save(&form, 0, CName::GetNameEditStateFromFormWin(&form));
    };

    name.SetEncryptedCreditCardNumber("4111111111111234");
    StateOf(form).cardNumberEdited = true;
    CreditCardPayment::hasMerchantAccount = true;
    // Each save below stops at the next obstacle and leaves the form open. First comes the missing
    // consent, then the default address that would be lost, then the address that has to be looked
    // at.
    EXPECT_EQ(save(), NameResult::noCardConsent);
    name.SetCreditCardConsent(true);

    name.SetDefaultShipToAddress(0);
    name.SetComboBoxString("");
    EXPECT_EQ(save(), NameResult::defaultShipToLost);

    name.SetWholeAddr("Cora\nSalem, OR");
    StateOf(form).addressToBeParsed = true;
    StateOf(form).billTo = {.isInside = true, .isChanged = true};
    person.use = [](FormWinTag& details) { details.Click(buttonOK); };
    // Confirming the details does not carry the save through. It ends as a failure, but the
    // address is marked as processed, so the next save does not ask about it again.
    EXPECT_EQ(save(), Result::fail);
    EXPECT_TRUE(StateOf(form).billTo.isProcessed);

    // The question about the lost default is still open, since nobody had agreed to it before.
    // With this answer the save goes on and stores the name without a default.
    person.clicks = {"&Continue"};
    EXPECT_EQ(save(), Result::ok);
    // The flag is static and would otherwise stay set for the tests that run after this one.
    CreditCardPayment::hasMerchantAccount = false;
    EXPECT_EQ(DefaultOf(cora), "");
    EXPECT_STREQ(Get(cora).GetViewableCreditCardNumber().c_str(), "4111111111111234");
}
