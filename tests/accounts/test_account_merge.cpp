// Two accounts become one: when they may, what is asked, and what the survivor gets.
#include <sys/wait.h>
#include <unistd.h>

#include <csignal>

#include "lists/names/el_cname.h"
#include "platform/confirmkit/confirm.h"
#include "platform/hostframe/modes.h"
#include "platform/rollbook/moves.h"
#include "platform/rollbook/notifications.h"
#include "tests/accounts/accounts.h"

using namespace OvEnumerations;

// Merges one account into another by giving the first the name of the second, then checks what was
// refused, what was asked and what the survivor holds. The edited account is the one that goes;
// the one whose name it took stays. The clicks that answer the questions must be scripted before
// the edit, and a test that scripts none gets its edit refused. Results are read back through
// balances, SQL counts, preferences and the last message shown.
class AccountMergeTest : public AccountTest {
  protected:
    // Server mode is set through a free function, so it would outlast the fixture. Resetting it
    // here also covers a test that a failed ASSERT left early.
    ~AccountMergeTest() override { SetServerMode(false); }

    // Scripts exactly one Yes and overwrites any clicks set before. A merge that asks twice has to
    // script its own answers and call Edit directly.
    ResultCode Merge(int source, int target) {
        person.clicks = {"&Yes"};
        const CAccnt survivor(target, featurePlain);
        return Edit(source, [&](CAccnt& a) { a.SetName(survivor.GetName(), nobody); });
    }
    // Returns void because ASSERT_EQ needs that. A failure leaves only this helper, and the
    // calling test goes on.
    static void Number(int account, const char* number) {
        ASSERT_EQ(Edit(account, [=](CAccnt& a) { a.SetNumber(number, nobody); }), Result::ok);
    }
    // Both texts are pasted into the SQL as they stand, so table may carry a column list and more
    // must begin with a comma. For account 7, ", 0" gives VALUES (7, 0).
    static void Insert(const char* table, int account, const char* more = "") {
        EXPECT_OK(Db().Execute(std::string("INSERT INTO ") + table + " VALUES (" +
                               std::to_string(account) + more + ")"));
    }
    // Counts lines, not amounts: an account whose only cleared line is its opening balance gives
    // 1.
    static std::int64_t Reconciled(int account) {
        return Count("transaction_lines WHERE cleared = 2 AND account_id = " +
                     std::to_string(account));
    }
};

// Asks CanMerge directly and renames nothing, so the same accounts can serve in several rows.
TEST_F(AccountMergeTest, RefusesAccountsThatSomethingDependsOn) {
    int made = 0;
    // The running number keeps the names apart: plain is "1" and the bank account of the first row
    // "2". The preparation runs before the record number is handed out.
    const auto bank = [&](const std::function<void(CAccnt&)>& prepare = [](CAccnt&) {}) {
        CAccnt account(AddAccount(ACCNT_BANK, std::to_string(++made).c_str()), featurePlain);
        prepare(account);
        return account.GetRecNum();
    };
    const auto online = [](CAccnt& a) {
        a.SetOnlineEnabled(true);
        a.SetOnlineData({});
        EXPECT_EQ(a.Save(), Result::ok);
    };
    // Turns a preference setter into a preparation for bank. The setter is captured by value
    // because the returned lambda runs after this call has ended.
    const auto preferred = [](auto set) {
        return [=](CAccnt& a) { Prefer([&](PrefsTag& p) { (p.*set)(a); }); };
    };
    Prefer([](PrefsTag& p) {
        p.SetSalesTaxEnabled(true);
        p.SetUsePayroll(true);
        p.SetAutoDiscInPayBills(true);
        p.SetEnhancedInventoryReceiving(true);
    });
    const int plain = bank(), purchases = Special(SPECIAL_PURCHASE_ORDERS),
              estimates = Special(SPECIAL_ESTIMATES), sales = Special(SPECIAL_SALES_ORDERS);
    // Only mergeRefused counts as a refusal, with its code taken from reason; any other answer
    // becomes Result::ok. CanMerge can put a question itself, which with no click scripted ends as
    // Result::fail in the SPECIAL_INVENTORY row.
    const auto refusal = [](int source, int target) {
        CAccnt survivor(target, featurePlain);
        long reason = 0;
        const CanMergeTag answer = CAccnt(source, featurePlain).CanMerge(survivor, reason);
        return answer == mergeRefused ? static_cast<ResultCode>(reason) : Result::ok;
    };
    using namespace AccntResult;
    // The rows are built from top to bottom before the first check, so every preparation is in
    // force for all of them. Direction matters: an online account may not go into a plain one, but
    // a plain one may go into an online one. Purchase and sales orders refuse each other both
    // ways.
    const struct {
        int source, target;
        ResultCode result;
    } cases[] = {
        {bank(), plain, Result::ok},
        {bank([](CAccnt& a) { Insert("shared_accounts", a.GetRecNum()); }), plain,
         sharedAccountMerged},
        {bank([](CAccnt& a) { Insert("form_1099_accounts", a.GetRecNum(), ", 0"); }), plain,
         merged1099},
        {Special(SPECIAL_SALES_TAX), plain, salesTaxAccountMerged},
        {Special(SPECIAL_PAYROLL_EXPENSES), plain, payrollAccountMerged},
        {estimates, purchases, purchaseOrdersAndEstimatesMerged},
        {sales, estimates, estimatesAndSalesOrdersMerged},
        {purchases, sales, purchaseAndSalesOrdersMerged},
        {sales, purchases, purchaseAndSalesOrdersMerged},
        {Special(SPECIAL_INVENTORY_OFFSET), plain, inventoryOffsetMerged},
        {Special(SPECIAL_INVENTORY), plain, Result::fail},  // asked, and not agreed to
        {Special(SPECIAL_RECEIVABLE), plain, Result::ok},
        {bank(online), bank(online), bothOnlineMerged},
        {bank(online), plain, onlineAccountMerged},
        {plain, bank(online), Result::ok},
        {bank([](CAccnt& a) { EXPECT_OK(OVBAddWaiting(a, unsentTransaction)); }), plain,
         unsentTransactionsMerged},
        {bank(preferred(&PrefsTag::SetDefaultPurchDiscountAccnt)), plain, discountAccountMerged},
        {bank(preferred(&PrefsTag::SetPrePaymentAccnt)), plain, prepaymentAccountMerged},
    };
    // The pointer difference prints the index of the failing row, counted from 0.
    for (const auto& c : cases) EXPECT_EQ(refusal(c.source, c.target), c.result) << &c - cases;
    // Switched on last, because estimates is also the source of a row above that expects a
    // different reason.
    Prefer([](PrefsTag& p) { p.SetTrackTime(true); });
    EXPECT_EQ(refusal(estimates, plain), timeTrackingAccountMerged);
}

TEST_F(AccountMergeTest, ReimbursementsStayWithTheirExpense) {
    Prefer([](PrefsTag& p) { p.SetTrackReimbAccnts(true); });
    // Gives each expense an income account of its own to receive its reimbursements, and returns
    // the expense first, the receiver second.
    const auto add = [&](const char* expense, const char* income) {
        const int receiver = AddAccount(ACCNT_INCOME, income);
        CAccnt account = Make(ACCNT_EXPENSE, expense);
        account.SetIsReimb(true, nobody);
        account.SetReimbAccnt(CAccnt(receiver, featurePlain), nobody);
        EXPECT_EQ(account.Save(), Result::ok);
        return std::pair(account.GetRecNum(), receiver);
    };
    const auto [rent, forRent] = add("Rent", "I1");
    const auto [food, forFood] = add("Food", "I2");
    const int sales = AddAccount(ACCNT_INCOME, "Sales"), bank = AddAccount(ACCNT_BANK, "Bank");
    Post(forRent, bank, 100);
    // Without a WHERE clause this marks every transaction and line, so it has to follow the
    // posting.
    EXPECT_OK(Db().Execute(
        "UPDATE transactions SET view_type = 4; UPDATE transaction_lines SET reimbursable = 2"));
    const auto type = [](AccntTypeType to) { return [=](CAccnt& a) { a.SetType(to, nobody); }; };
    // This merge would leave Rent and Food with one receiver between them, so it is refused even
    // with a Yes waiting.
    EXPECT_EQ(Merge(forRent, forFood), AccntResult::reimbShared);
    EXPECT_EQ(Edit(forRent, type(ACCNT_OTHER_INCOME)), AccntResult::reimbIsNoIncome);
    // Sales receives for no expense yet, so it may take over from forFood; the link of Food must
    // then lead to Sales.
    EXPECT_EQ(Merge(forFood, sales), Result::ok);
    EXPECT_EQ(Edit(rent, type(ACCNT_COST_OF_GOODS_SOLD)), Result::ok);
    // The 100 posted must still be on the receiver after the type of its expense has changed, and
    // none of it on the expense.
    EXPECT_EQ(Balance(forRent), -100);
    EXPECT_EQ(Balance(rent), 0);
    EXPECT_EQ(CAccnt(food, featurePlain).GetReimbAccnt().GetRecNum(), sales);
}

TEST_F(AccountMergeTest, AccountsInDifferentCurrenciesStayApart) {
    const CCurrency euro(UseCurrencies(), featurePlain);
    const int dollars = AddAccount(ACCNT_BANK, "Dollars", 0, 50),
              euros = AddAccount(ACCNT_BANK, "Euros");
    ASSERT_EQ(Edit(euros, [&](CAccnt& a) { a.SetCurrency(euro, nobody); }), Result::ok);
    // The number opens a second way to collide: the dollar account is refused both when it takes
    // the name and when it takes the number.
    Number(euros, "100");
    EXPECT_EQ(Merge(dollars, euros), AccntResult::nameInOtherCurrency);
    EXPECT_EQ(Edit(dollars, [](CAccnt& a) { a.SetNumber("100", nobody); }),
              AccntResult::nameInOtherCurrency);
    EXPECT_EQ(Balance(dollars), 50);
}

// No click is scripted, so no merge is agreed to and the same source can be used for all four
// cases.
TEST_F(AccountMergeTest, TheQuestionSaysWhatIsSharedAndWhatIsLost) {
    const int source = AddAccount(ACCNT_BANK, "Source", 0, 5);
    Number(AddAccount(ACCNT_BANK, "Empty"), "1");
    Number(AddAccount(ACCNT_BANK, "Used", 0, 7), "2");
    const struct {
        const char *name, *number;
        bool warns;
    } cases[] = {
        {"Empty", "", false}, {"Used", "", true}, {"Source", "1", false}, {"Source", "2", true}};
    for (const auto& c : cases) {
        // True when the number text is not empty. Those rows keep the name "Source", so that only
        // the number collides.
        const bool byNumber = *c.number;
        EXPECT_EQ(Edit(source,
                       [&](CAccnt& a) {
                           a.SetName(c.name, nobody);
                           a.SetNumber(c.number, nobody);
                       }),
                  byNumber ? AccntResult::numberExists : ListResult::nameExists);
        EXPECT_EQ(LastMessage().starts_with("This number"), byNumber) << LastMessage();
        // The warning depends on the target: "Used" has an opening balance of 7 and brings it on,
        // while "Empty" does not, although the source itself holds 5.
        EXPECT_EQ(LastMessage().ends_with("reconciled."), c.warns) << LastMessage();
    }
}

TEST_F(AccountMergeTest, AMoveOntoAnAccountOfTheSameNameWarnsOfClearedLinesToo) {
    // Three accounts are called "Till", one at the top and one under each parent. They can coexist
    // until a move puts two under the same parent.
    const int source = AddAccount(ACCNT_BANK, "Till", 0, 5), shop = AddAccount(ACCNT_BANK, "Shop"),
              stall = AddAccount(ACCNT_BANK, "Stall"),
              used = AddAccount(ACCNT_BANK, "Till", shop, 7);
    AddAccount(ACCNT_BANK, "Till", stall);
    // Stall holds an empty "Till" and shop one with 7, so only the move to shop warns. Both moves
    // fail for want of an answer, which leaves the source in place for the next.
    for (const int parent : {stall, shop}) {
        EXPECT_FALSE(EdListDoMove(GetAccntListPtr(), 0, source, parent));
        EXPECT_EQ(LastMessage().ends_with("reconciled."), parent == shop) << LastMessage();
    }
    EXPECT_EQ(Reconciled(source), 1) << "nobody has agreed";
    person.clicks = {"&Yes"};
    EXPECT_TRUE(EdListDoMove(GetAccntListPtr(), 0, source, shop)) << LastMessage();
    // The 5 of the source and the 7 already there.
    EXPECT_EQ(Balance(used), 12);
    EXPECT_EQ(Reconciled(used), 1) << "its own opening balance";
    Audit();
}

TEST_F(AccountMergeTest, WhatMovesToTheSalesTaxAccountIsOwedToAVendor) {
    Prefer([](PrefsTag& p) { p.SetSalesTaxEnabled(true); });
    const int tax = Special(SPECIAL_SALES_TAX),
              source = AddAccount(ACCNT_OTHER_CURRENT_LIABILITY, "Owed", 0, 5);
    ASSERT_EQ(Merge(source, tax), Result::ok) << CAccnt::LastFailure();
    CName vendor(0, featurePlain);
    // The test never creates this vendor; it must exist by the time the merge is done.
    ASSERT_TRUE(vendor.StringToItem("Sales Tax Agency", searchExact, 0));
    EXPECT_EQ(vendor.GetType(), NAME_VENDOR);
    // The one line is the opening balance of the source, which had to gain a name on its way to
    // the tax account.
    EXPECT_EQ(Count("transaction_lines WHERE account_id = " + std::to_string(tax) +
                    " AND name_id = " + std::to_string(vendor.GetRecNum())),
              1);
    EXPECT_TRUE(vendor.GetEndingBal().IsNonZero());
    Audit();
}

TEST_F(AccountMergeTest, ReconciliationPassesToAnAccountThatHasNoneAndIsClearedOtherwise) {
    // Day, month, year. The statement begun is a month later than the last one finished, so a
    // mix-up of the two would show.
    const DateType32 begun{30, 6, 2026}, finished{31, 5, 2026};
    const int source = AddAccount(ACCNT_BANK, "Source", 0, 5),
              empty = AddAccount(ACCNT_BANK, "Empty"), used = AddAccount(ACCNT_BANK, "Used", 0, 7);
    ASSERT_EQ(Edit(source,
                   [&](CAccnt& a) {
                       a.InternalSetReconStmtDate(begun);
                       a.InternalSetReconStmtAmount(Dollars(3));
                       a.SetLastStmtDate(finished);
                   }),
              Result::ok);
    ASSERT_EQ(Merge(source, empty), Result::ok);
    // Reopening makes the checks below read what was stored.
    Reopen();
    const CAccnt survivor(empty, featurePlain);
    EXPECT_EQ(survivor.GetReconStmtDate(), begun);
    EXPECT_EQ(survivor.GetReconStmtAmount(), Dollars(3));
    EXPECT_EQ(survivor.GetLastStmtDate(), finished);
    EXPECT_EQ(Reconciled(empty), 1);

    // The earlier survivor is now the source. Its cleared line arrives uncleared, so the count is
    // 1 and not 2, and its statement date is not handed on.
    ASSERT_EQ(Merge(empty, used), Result::ok);
    EXPECT_EQ(Reconciled(used), 1) << "its own opening balance";
    EXPECT_FALSE(CAccnt(used, featurePlain).GetLastStmtDate().IsSet());
    Audit();
}

TEST_F(AccountMergeTest, DocumentsTemplatesAndPaymentPreferencesFollow) {
    // Has to exist before the merge in order to count the command.
    const CommandWatch catchUp("ovw:docman_reconcile_after_merge");
    const int source = AddAccount(ACCNT_BANK, "Source"), target = AddAccount(ACCNT_BANK, "Target");
    CAccnt account(source, featurePlain);
    // The column list travels in the table argument; the row is the source's number, 1, 'Source'
    // and 'deed.pdf'.
    Insert("attachments (element, list, element_name, file)", source, ", 1, 'Source', 'deed.pdf'");
    account.LockAndChangeAttachmentStatus(true);
    Prefer([&](PrefsTag& p) {
        p.SetCashSaleAccnt(account);
        p.SetPRTax(9, account);
        p.SetInventoryAssetAccnt(account);
    });
    // The master is written first so that the line has a stored record to refer to.
    MasterType memorized;
    memorized.SetMemorized(true);
    ASSERT_TRUE(memorized.Write());
    TargType line;
    line.SetMaster(memorized);
    line.SetAccnt(account);
    ASSERT_NE(line.Write(), 0);
    ASSERT_OK(OVBAddWaiting(account, messageToSend));

    ASSERT_EQ(Merge(source, target), Result::ok);
    EXPECT_TRUE(OVBAnyEmailForAccnt(CAccnt(target, featurePlain), messageToSend));
    EXPECT_EQ(catchUp.GetCalls().size(), 1u);
    // The object in memory still dates from before the merge, so the line is read again.
    ASSERT_TRUE(line.Read(line.GetRecNum()));
    EXPECT_EQ(line.GetAccnt().GetRecNum(), target);
    const PrefsTag& preferences = *PrefGetPrefHandleRef();
    EXPECT_EQ(preferences.GetCashSaleAccnt().GetRecNum(), target);
    EXPECT_EQ(preferences.GetPRTax(9).GetRecNum(), target);
    EXPECT_EQ(preferences.GetInventoryAssetAccnt().GetRecNum(), target);
    // Renaming the survivor shows whose the document is: its element_name changes only if it now
    // follows the target.
    ASSERT_EQ(Edit(target, [](CAccnt& a) { a.SetName("Main", nobody); }), Result::ok);
    EXPECT_EQ(Count("attachments WHERE element_name = 'Main'"), 1) << "they are its own now";
}

TEST_F(AccountMergeTest, TheSurvivorTakesOverTheRole) {
    const int inventory = Special(SPECIAL_INVENTORY),
              goods = AddAccount(ACCNT_OTHER_CURRENT_ASSET, "Goods");
    // Two answers are scripted here, one more than Merge would give.
    person.clicks = {"&Yes", "&Yes"};
    ASSERT_EQ(Edit(inventory, [](CAccnt& a) { a.SetName("Goods", nobody); }), Result::ok)
        << CAccnt::LastFailure();
    Reopen();
    EXPECT_EQ(Special(SPECIAL_INVENTORY), goods);
}

TEST_F(AccountMergeTest, AServedProgramMergesOnlyWhenItAsksForIt) {
    const int whole = AddAccount(ACCNT_BANK, "Whole"),
              source = AddAccount(ACCNT_BANK, "Source", 0, 5);
    const CAccnt target(AddAccount(ACCNT_BANK, "Part", whole), featurePlain);
    CAccnt account(source, featureSeparateEdit);
    // Result::ok does not prove a merge: outside server mode the call leaves the 5 where it was.
    EXPECT_EQ(account.MergeAndSave(target), Result::ok);
    EXPECT_EQ(Balance(source), 5) << "that is not for people";
    SetServerMode(true);
    ASSERT_TRUE(account.AcquireWriteLock());
    // A top-level "Whole" exists already, so saving this name would mean a merge. In server mode
    // that is turned down, and only the explicit call below goes through, into "Part".
    account.SetName("Whole", nobody);
    EXPECT_EQ(account.Save(), AccntResult::mergeNotAsked);
    EXPECT_EQ(account.MergeAndSave(target), Result::ok);
    account.ReleaseAllLocks();
    EXPECT_EQ(Balance(target.GetRecNum()), 5);
    EXPECT_TRUE(account.IsGone());
}

TEST_F(AccountMergeTest, AMergeThatFailsLateOrIsKilledHasChangedNothing) {
    const int source = AddAccount(ACCNT_BANK, "Source", 0, 5),
              target = AddAccount(ACCNT_BANK, "Target");
    Prefer([&](PrefsTag& p) { p.SetCheckingAccnt(CAccnt(source, featurePlain)); });
    // Used after both failures: the balance, the account and the preference pointing to it must
    // all be untouched.
    const auto expectAsBefore = [&] {
        EXPECT_EQ(Balance(source), 5);
        EXPECT_FALSE(CAccnt(source, featurePlain).IsGone());
        EXPECT_EQ(PrefGetPrefHandleRef()->GetCheckingAccnt().GetRecNum(), source);
        Audit();
    };
    // Fails the update that marks the source as deleted, so the merge is already under way when
    // the error comes.
    Break("UPDATE ON accounts WHEN new.deleted");
    EXPECT_EQ(Merge(source, target), ListResult::fail);
    EXPECT_NE(CAccnt::LastFailure().find("disk is full"), std::string::npos);
    expectAsBefore();
    // Without this the merge in the child would stop at the same error and never reach the kill.
    Mend();

    // Closed before the fork so that parent and child do not share an open database; each opens
    // its own afterwards.
    CloseCompany();
    if (const pid_t child = fork(); child == 0) {
        struct Killer : CNotify<CNotifyDataEdListElement> {
            void OnNotify(const CNotifyDataEdListElement* change) override {
                // SIGKILL cannot be caught, so no destructor or rollback runs in the child. Only
                // what the database does on reopening can undo the half-done merge.
                if (change->m_kind == elementDeleted) raise(SIGKILL);
            }
        } killer;
        Reopen();
        // Reached only if the kill did not happen. _exit keeps the child from running on into the
        // rest of the tests, and either exit code fails the signal check in the parent.
        _exit(Merge(source, target) != Result::ok);
    } else {
        int status = 0;
        // The child must be gone before the parent opens the company again.
        waitpid(child, &status, 0);
        ASSERT_TRUE(WIFSIGNALED(status) && WTERMSIG(status) == SIGKILL);
    }
    Reopen();
    expectAsBefore();
}
