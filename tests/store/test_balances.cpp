// Audits the books: whatever happens to transactions, balances and lines agree.
#include "platform/entrymill/balances.h"

#include <random>

#include "platform/entrymill/transactions.h"
#include "tests/store/company.h"

namespace {

using namespace OvEnumerations;

BalType Money(int cents) { return BalCreate(BalType::positive, 0, cents); }

// Keeps balances as the lists do, in a table of the company file.
class Bookkeeper : Approve<ApproveDataBalances> {
  public:
    // The primary key is what lets the insert below meet an existing row and add to it; without it
    // each change would become a row of its own.
    static void MakeTable(DBMgr::Database& db) {
        EXPECT_OK(db.Execute(
            "CREATE TABLE kept (account, name, home, own, PRIMARY KEY (account, name))"));
    }
    bool m_refuses = false;

  private:
    // A refusal doesn't end the work: the rows are still written, so a test can see that they are
    // undone together with the rejected transaction.
    void OnApprove(Util::Status& status, const ApproveDataBalances* changes) override {
        if (m_refuses) status = Util::Status(Result::fail, "refused");
        for (const auto* part : {&changes->m_accounts, &changes->m_names})
            for (const auto& change : *part) {
                // The changes are differences, not new totals, and are added to what is kept.
                DBMgr::Statement add = DBMgr::DBManager::GetActiveFileMgr()->GetDatabase().Prepare(
                    "INSERT INTO kept VALUES (?, ?, ?, ?) ON CONFLICT DO UPDATE"
                    " SET home = home + excluded.home, own = own + excluded.own");
                add.Bind(1, std::int64_t{change.m_account});
                add.Bind(2, std::int64_t{change.m_name});
                add.Bind(3, change.m_home.GetUnits());
                add.Bind(4, change.m_own.GetUnits());
                // Sets the status only on failure, so a successful row doesn't wipe out a refusal.
                if (const auto added = add.Run(); added.Failed()) status = added;
            }
    }
};

// How many balances differ from the lines that they follow from.
constexpr char wrongBalances[] =
    "WITH counted AS (SELECT account_id, name_id, amount, foreign_amount FROM transaction_lines"
    "  JOIN transactions ON transactions.id = transaction_id"
    "  WHERE account_id IS NOT NULL AND NOT memorized AND view_type <> 24),"
    " summed AS (SELECT account_id, 0 AS name, sum(amount) AS home, sum(foreign_amount) AS own"
    "  FROM counted GROUP BY 1"
    "  UNION ALL SELECT account_id, name_id, sum(amount), sum(foreign_amount)"
    "  FROM counted WHERE name_id IS NOT NULL GROUP BY 1, 2)"
    " SELECT (SELECT count(*) FROM"
    "  (SELECT * FROM summed WHERE home <> 0 OR own <> 0"
    "   EXCEPT SELECT * FROM kept))"
    " + (SELECT count(*) FROM"
    "  (SELECT * FROM kept WHERE home <> 0 OR own <> 0 EXCEPT SELECT * FROM summed))";
// Makes no exception for estimates or memorized transactions, so it suits only tests in which
// those add up too.
constexpr char unequalTransactions[] =
    "SELECT count(*) FROM (SELECT 1 FROM transaction_lines"
    " GROUP BY transaction_id HAVING sum(amount) <> 0)";

struct Part {
    int account;
    int cents;
    int name = 0;
};

void Fill(TargType& line, const Part& part) {
    line.SetAccnt(ElementRef(EL_ACCNT, part.account));
    line.SetName(ElementRef(EL_NAME, part.name));
    line.SetAmount(Money(part.cents));
    // Twice the home amount, so that mixing up the two currencies shows in the balances.
    line.SetForeignAmount(Money(part.cents * 2));
}

// The first part is the header's line. Answers the header's record number.
int Post(const std::vector<Part>& parts, TViewType view = TVIEW_CHECK, bool memorized = false) {
    // Spans the header and all its lines. They can't add up to zero before the last is written,
    // and each early return skips Commit, which undoes what was written so far.
    DBMgr::DMTransactionHelper transaction;
    MasterType master;
    master.SetViewType(view);
    master.SetMemorized(memorized);
    if (!master.Write()) return 0;
    for (const Part& part : parts) {
        TargType line;
        // Writing the header has already made its own line, so the first part fills that one and
        // only the others are new.
        if (&part == &parts[0]) line.Read(master.GetLines()[0]);
        line.SetMaster(master);
        Fill(line, part);
        if (line.Write() == 0) return 0;
    }
    return transaction.Commit().Succeeded() ? master.GetRecNum() : 0;
}

class BalancesTest : public CompanyTest {
  protected:
    // The base class has opened the file by now. The table has to exist before anything is posted,
    // because the bookkeeper writes to it.
    BalancesTest() { Bookkeeper::MakeTable(Db()); }
    // Reads the rows under name 0, which hold an account's total. A cent is 1000 units, so -500000
    // in the table is answered as -500; an account without rows gives 0.
    static int Kept(int account) {
        return static_cast<int>(Ask(("SELECT coalesce(sum(home), 0) / 1000 FROM kept"
                                     " WHERE name = 0 AND account = " +
                                     std::to_string(account))
                                        .c_str()));
    }
    Bookkeeper bookkeeper;
};

TEST_F(BalancesTest, FollowEveryChangeOfLines) {
    const int check = Post({{1, -500}, {2, 300, 7}, {3, 200}});
    ASSERT_NE(check, 0);
    EXPECT_EQ(Kept(1), -500);
    EXPECT_EQ(Kept(2), 300);

    MasterType master;
    master.Read(check);
    TargType line;
    line.Read(master.GetLines()[1]);
    // The line with 300 leaves account 2 and joins the 200 on account 3, which makes 500.
    line.SetAccnt(ElementRef(EL_ACCNT, 3));
    EXPECT_NE(line.Write(), 0);
    EXPECT_EQ(Kept(3), 500);
    // A new name leaves the account's total alone and shifts only the balances by name, so the
    // full comparison is needed to see it.
    line.SetName(ElementRef(EL_NAME, 8));
    EXPECT_NE(line.Write(), 0);
    EXPECT_EQ(Ask(wrongBalances), 0);

    // Memorized transactions don't count, so the flag alone takes the balances away and brings
    // them back.
    master.SetMemorized(true);
    EXPECT_TRUE(master.Write());
    EXPECT_EQ(Kept(1), 0);
    master.SetMemorized(false);
    EXPECT_TRUE(master.Write());
    EXPECT_EQ(Kept(1), -500);
    EXPECT_TRUE(master.Delete().Succeeded());
    EXPECT_EQ(Ask("SELECT count(*) FROM kept WHERE home <> 0 OR own <> 0"), 0);
    EXPECT_EQ(Ask("SELECT count(*) FROM transaction_lines"), 0);
}

TEST_F(BalancesTest, WhatDoesNotAddUpIsRefusedWhole) {
    const int check = Post({{1, -500}, {2, 500}});
    // One cent short is enough to lose the whole transaction.
    EXPECT_EQ(Post({{1, -500}, {2, 499}}), 0);
    EXPECT_EQ(Post({{1, -500}, {0, 500}}), 0) << "an amount without an account";
    // Neither an estimate nor a memorized transaction has to add up, and neither changes a
    // balance: account 1 is still at -500 below.
    EXPECT_NE(Post({{1, -500}}, TVIEW_ESTIMATE), 0);
    EXPECT_NE(Post({{1, -500}}, TVIEW_CHECK, true), 0);

    MasterType master;
    master.Read(check);
    TargType line;
    line.Read(master.GetLines()[1]);
    // Without this line the header's -500 would stand alone.
    EXPECT_TRUE(line.Delete().Failed());
    line.SetAmount(Money(1));
    const Util::Status refused = line.Save();
    EXPECT_NE(refused.GetMessage().find("add up to zero"), std::string::npos);
    BalType tooLarge;
    tooLarge.flags = BalType::overflow;
    line.SetAmount(tooLarge);
    EXPECT_EQ(line.Write(), 0);
    line.Read(master.GetLines()[0]);
    EXPECT_TRUE(line.Delete().Failed()) << "the header's own line";

    bookkeeper.m_refuses = true;
    EXPECT_EQ(Post({{1, -500}, {2, 500}}), 0);
    EXPECT_EQ(Kept(1), -500);
    EXPECT_EQ(Ask(wrongBalances), 0);
    // Only the first check is left to count; the refused ones may not leave even a header.
    EXPECT_EQ(Ask("SELECT count(*) FROM transactions WHERE view_type = 3 AND NOT memorized"), 1);
}

TEST_F(BalancesTest, AgreeWithTheLinesAfterAnySeriesOfChanges) {
    // A fixed seed, so that a failing step comes back when the test is run again.
    std::mt19937 random(4711);
    const auto pick = [&](int below) { return static_cast<int>(random() % below); };
    // Scrambles the order of the record numbers by a random shift and takes the first, so gaps
    // left by deletions do no harm. There has to be at least one transaction.
    const auto anyMaster = [&] {
        MasterType master;
        master.Read(static_cast<int>(Ask(("SELECT id FROM transactions ORDER BY (id * 7919 + " +
                                          std::to_string(pick(1009)) + ") % 1009 LIMIT 1")
                                             .c_str())));
        return master;
    };
    const auto change = [&](int kind) {
        DBMgr::DMTransactionHelper part;
        if (kind < 2) {
            const int a = pick(10'000), b = pick(10'000);
            // The amounts add up to zero whatever is picked: with a = 30 and b = 20 they are -50,
            // 30 and 20. About one in nine is an estimate and one in nine is memorized.
            Post({{1 + pick(5), -a - b, pick(4)}, {1 + pick(5), a, pick(4)}, {6, b}},
                 pick(9) ? TVIEW_CHECK : TVIEW_ESTIMATE, pick(9) == 0);
        } else if (kind == 2) {
            EXPECT_OK(anyMaster().Delete());
        } else if (kind == 3) {
            TargType line;
            line.Read(anyMaster().GetLines().back());
            line.SetAccnt(ElementRef(EL_ACCNT, 1 + pick(5)));
            line.SetName(ElementRef(EL_NAME, pick(4)));
            line.Write();
        } else if (kind == 4) {
            const MasterType master = anyMaster();
            const int more = pick(1000);
            // Adds an amount to the second line and takes it from the header's, so the sum is zero
            // again only after both writes.
            for (const int sign : {1, -1}) {
                TargType line;
                line.Read(master.GetLines()[sign > 0]);
                line.SetAmount(BalAdd(line.GetAmount(), Money(sign * more)));
                line.Write();
            }
        } else {
            // Both may be the same account, so a change that alters nothing is tried as well.
            const ElementRef from(EL_ACCNT, 1 + pick(5)), to(EL_ACCNT, 1 + pick(5));
            EXPECT_OK(ChangeTargs(from, [&](TargType& line) {
                line.SetAccnt(to);
                return pick(2) == 0;
            }));
        }
        // About one part in five is given up. A failed Commit is no error here, since only the
        // agreement afterwards counts.
        if (pick(5)) (void)part.Commit();
    };
    for (int step = 1; step <= 200; ++step) {
        {
            // A part that fails or is given up undoes itself alone.
            DBMgr::DMTransactionHelper whole;
            // Makes one to four changes. The first 19 steps only post, so that the later kinds
            // find transactions to work on.
            for (int changes = pick(4); changes >= 0; --changes) change(step < 20 ? 0 : pick(6));
            // About one step in eight is dropped here, and with it the parts that had already been
            // committed inside.
            if (pick(8)) (void)whole.Commit();
        }
        if (step % 20) continue;
        ASSERT_EQ(Ask(wrongBalances), 0) << "step " << step;
        // Only the totals under name 0 are summed, as amounts with a name are kept a second time
        // under that name.
        ASSERT_EQ(Ask("SELECT sum(home) FROM kept WHERE name = 0"), 0);
        ASSERT_EQ(Ask(unequalTransactions), 0);
    }
    // Makes sure that the audits had something to compare.
    EXPECT_GT(Ask("SELECT count(*) FROM transactions"), 20);
}

TEST_F(BalancesTest, AKilledProgramLeavesWholeTransactionsAndTheirBalances) {
    int posted = 0;
    for (int round = 0; round < 10; ++round) {
        DBMgr::DBManager::Close();
        // The fork copies the bookkeeper too, so the other program keeps its balances in the same
        // table.
        OtherProgram writer([&](int pipe) {
            EXPECT_OK(DBMgr::DBManager::Open(path, "Bob"));
            for (int check = 1;; ++check) {
                // The header's line balances 18 others: check number 2 puts 2 cents on each of the
                // accounts 2 to 19 and -36 on account 1.
                std::vector<Part> parts{{1, 0}};
                for (int account = 2; account < 20; ++account) {
                    parts.push_back({account, check, account % 3});
                    parts[0].cents -= check;
                }
                if (Post(parts) == 0) _exit(1);
                // Told only after Post has committed, so whatever is heard must be in the file.
                OtherProgram::Tell(pipe, check);
            }
        });
        ASSERT_GT(writer.Hear(), 0);
        ++posted;
        // Waits from 0 to about 17 milliseconds, longer in each round, so that the kill strikes at
        // different points of the work.
        usleep(round * 1900);
        writer.Kill();
        while (writer.Hear() != -1) ++posted;

        Reopen();
        const auto found = static_cast<int>(Ask("SELECT count(*) FROM transactions"));
        // The program may die after a commit and before its report, so one transaction more than
        // was heard is right, but not one fewer.
        ASSERT_TRUE(found == posted || found == posted + 1) << found << " of " << posted;
        posted = found;
        ASSERT_EQ(Ask("SELECT count(*) FROM transaction_lines"), posted * 19);
        ASSERT_EQ(Ask(unequalTransactions), 0);
        ASSERT_EQ(Ask(wrongBalances), 0);
    }
}

}  // namespace
