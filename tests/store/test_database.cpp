// Statements and transactions of the company file.
#include "platform/filewarden/database.h"

#include <cstring>

#include "platform/toolbench/approve.h"
#include "platform/toolbench/notify.h"
#include "tests/store/company.h"

namespace {

class DatabaseTest : public CompanyTest {
  protected:
    DatabaseTest() {
        EXPECT_OK(Db().Execute("CREATE TABLE notes (id INTEGER PRIMARY KEY, text TEXT)"));
    }

    // Outside a transaction the note is saved at once. An id that exists already breaks the
    // primary key, which the tests below use to cause a failure.
    static Util::Status Add(int id, std::string_view text = "x") {
        DBMgr::Statement insert = Db().Prepare("INSERT INTO notes (id, text) VALUES (?, ?)");
        insert.Bind(1, std::int64_t{id});
        insert.BindText(2, text);
        return insert.Run();
    }
    // The ids of all notes, as the digits of a number.
    static std::int64_t Notes() {
        // Notes 1, 2 and 4 give 124. Without notes group_concat gives NULL, which becomes 0.
        return Ask(
            "SELECT coalesce(group_concat(id, ''), 0) FROM (SELECT id FROM notes ORDER BY id)");
    }
};

TEST_F(DatabaseTest, TextsAreReadableInTheFileAndComeBackAsTheyWere) {
    std::string every;
    // Starts at 1, as a zero byte would end a C string.
    for (int c = 1; c < 256; ++c) every += static_cast<char>(c);
    EXPECT_OK(Add(1, "Caf\xE9 \x80"));
    EXPECT_OK(Add(2, every));
    EXPECT_OK(Add(3, ""));
    // The program's texts have one byte for each character, the file has UTF-8: E9 is stored as
    // C3A9 and 80, the euro sign, as E282AC.
    EXPECT_EQ(Ask("SELECT count(*) FROM notes WHERE id = 1 AND hex(text) = '436166C3A920E282AC'"),
              1);

    DBMgr::Statement read = Db().Prepare("SELECT text FROM notes ORDER BY id");
    ASSERT_TRUE(read.Next());
    // Room for four characters and the closing zero, so the text is cut after "Caf\xE9" and the
    // length given is that of the cut text.
    char small[5];
    EXPECT_EQ(read.GetText(0, small, sizeof small), 4u);
    EXPECT_STREQ(small, "Caf\xE9");
    ASSERT_TRUE(read.Next());
    EXPECT_EQ(read.GetText(0), every);
    ASSERT_TRUE(read.Next());
    // An empty text must not come back as NULL.
    EXPECT_FALSE(read.IsNull(0));
    EXPECT_EQ(read.GetText(0), "");
    EXPECT_FALSE(read.Next());
}

TEST_F(DatabaseTest, AStatementKeepsItsFirstFailure) {
    // An unknown column in double quotes, which SQLite may otherwise take for a text, then two
    // statements in one, then none at all.
    for (const char* wrong : {"SELECT \"mispelt\" FROM notes", "SELECT 1; SELECT 2", ""}) {
        DBMgr::Statement statement = Db().Prepare(wrong);
        statement.Bind(1, std::int64_t{1});
        EXPECT_FALSE(statement.Next()) << wrong;
        EXPECT_TRUE(statement.Run().Failed()) << wrong;
    }
    DBMgr::Statement statement = Db().Prepare("INSERT INTO notes (id) VALUES (?)");
    // There is no second parameter. The correct Bind that follows must not make up for this, and
    // Run must not insert anything.
    statement.Bind(2, std::int64_t{1});
    statement.Bind(1, std::int64_t{1});
    EXPECT_TRUE(statement.Run().Failed());
    EXPECT_EQ(Notes(), 0);
}

TEST_F(DatabaseTest, AnInnerTransactionUndoesOnlyItsOwnPart) {
    struct Listener : CNotify<DBMgr::CNotifyDataRolledBack> {
        int heard = 0;
        void OnNotify(const DBMgr::CNotifyDataRolledBack* data) override {
            // Counts only rollbacks of this database: the comparison adds 1 or 0.
            heard += data->m_database == &Db();
        }
    } listener;

    EXPECT_OK(Db().Begin());
    EXPECT_OK(Add(1));
    EXPECT_OK(Db().Begin());
    EXPECT_OK(Add(2));
    // Ends the inner transaction alone. Note 2 goes, while note 1 and the outer transaction
    // remain.
    Db().Rollback();
    EXPECT_OK(Db().Begin());
    EXPECT_OK(Add(3));
    EXPECT_TRUE(Db().Commit().Succeeded());
    EXPECT_EQ(listener.heard, 1);
    EXPECT_TRUE(Db().Commit().Succeeded());
    EXPECT_EQ(Notes(), 13);

    {
        // The outer helper is left without Commit, so its end rolls back everything, including
        // note 4, which the inner one had committed. The listener hears this as its second
        // rollback.
        DBMgr::DMTransactionHelper outer;
        {
            DBMgr::DMTransactionHelper inner;
            EXPECT_OK(Add(4));
            EXPECT_TRUE(inner.Commit().Succeeded());
        }
    }
    EXPECT_EQ(Notes(), 13);
    EXPECT_EQ(listener.heard, 2);
    EXPECT_FALSE(Db().InTransaction());
    EXPECT_TRUE(Db().Commit().Failed());
}

TEST_F(DatabaseTest, ClosingTheFileTakesBackWhatIsUnfinished) {
    EXPECT_OK(Add(1));
    DBMgr::DMTransactionHelper unfinished;
    EXPECT_OK(Add(2));
    // Left between two rows, so that the file is closed with a statement still reading.
    DBMgr::Statement halfRead = Db().Prepare("SELECT id FROM notes");
    ASSERT_TRUE(halfRead.Next());
    Reopen();
    EXPECT_OK(Add(3));
    EXPECT_FALSE(halfRead.Next());
    // The helper belongs to the transaction that ended with the closing. It must not commit
    // anything in the file as it is now open.
    EXPECT_TRUE(unfinished.Commit().Failed());
    EXPECT_EQ(Notes(), 13);
}

TEST_F(DatabaseTest, AFailureDoomsTheTransactionItHappensIn) {
    EXPECT_OK(Db().Begin());
    EXPECT_OK(Add(1));
    // The duplicate id fails, and from here on even a correct insert is refused.
    EXPECT_TRUE(Add(1).Failed());
    EXPECT_TRUE(Add(2).Failed());
    // A Begin that fails opens no new level, so the single Commit after it ends the transaction.
    EXPECT_TRUE(Db().Begin().Failed());
    EXPECT_TRUE(Db().Commit().Failed());
    EXPECT_EQ(Notes(), 0);

    EXPECT_OK(Db().Begin());
    EXPECT_OK(Add(1));
    EXPECT_OK(Db().Begin());
    // Here the failure lies in the inner transaction. Once that has ended with a failed Commit,
    // the outer one goes on and saves notes 1 and 2.
    EXPECT_TRUE(Add(1).Failed());
    EXPECT_TRUE(Db().Commit().Failed());
    EXPECT_TRUE(Add(2).Succeeded());
    EXPECT_TRUE(Db().Commit().Succeeded());
    EXPECT_EQ(Notes(), 12);
}

TEST_F(DatabaseTest, WhatFollowsFromOtherDataIsWrittenLastOrRefusesAll) {
    struct Follower : Approve<DBMgr::ApproveDataCommit> {
        int asked = 0;
        void OnApprove(Util::Status& status, const DBMgr::ApproveDataCommit* commit) override {
            if (commit->m_database != &Db()) return;
            ++asked;
            // Begun and rolled back while the commit is under way, which must not disturb what is
            // being committed.
            const DBMgr::DMTransactionHelper nested;
            // Notes 1 and 2 read as 12 and pass. With note 3 they read as 123, which is over 100,
            // so the whole transaction is refused.
            if (Notes() > 100) status = Util::Status(Result::fail, "too many");
        }
    } follower;
    const auto add = [](std::initializer_list<int> ids) {
        DBMgr::DMTransactionHelper outer, inner;
        for (const int id : ids) EXPECT_OK(Add(id));
        EXPECT_OK(inner.Commit());
        return outer.Commit().GetMessage();
    };
    EXPECT_EQ(add({1, 2}), "");
    EXPECT_EQ(add({3}), "too many");
    // Two outer commits, two questions: the inner commits don't ask.
    EXPECT_EQ(follower.asked, 2);
    EXPECT_EQ(Notes(), 12);
}

TEST_F(DatabaseTest, APartCanUndoTheWhole) {
    EXPECT_OK(Db().Begin());
    EXPECT_OK(Add(1));
    EXPECT_OK(Db().Begin());
    EXPECT_OK(Add(2));
    // Unlike a failed insert, this reaches through all levels. Note 4 is refused even after the
    // inner transaction has ended, and the outer Commit gives the reason stated here.
    Db().Doom(Util::Status(Result::fail, "given up"));
    EXPECT_TRUE(Add(3).Failed());
    EXPECT_TRUE(Db().Commit().Failed());
    EXPECT_TRUE(Add(4).Failed());
    EXPECT_EQ(Db().Commit().GetMessage(), "given up");
    EXPECT_EQ(Notes(), 0);
    EXPECT_TRUE(Add(5).Succeeded());
}

TEST_F(DatabaseTest, AFullDiskLeavesWhatWasThere) {
    EXPECT_OK(Add(1));
    // Allows the file no more pages than it has. Note 2 still fits into a page that is there, but
    // the 100000 characters of note 3 need new ones.
    const std::string limit = "PRAGMA max_page_count = " + std::to_string(Ask("PRAGMA page_count"));
    ASSERT_TRUE(Db().Execute(limit).Succeeded());
    EXPECT_OK(Db().Begin());
    EXPECT_OK(Add(2));
    EXPECT_OK(Db().Begin());
    const Util::Status full = Add(3, std::string(100000, 'x'));
    EXPECT_EQ(full.GetMessage(),
              "The disk is full, so nothing more can be saved. Free some space and try again.");
    EXPECT_TRUE(Db().Commit().Failed());
    // Whether the outer part survives is the database's choice; the file must agree with the
    // answer.
    const bool kept = Db().Commit().Succeeded();
    // If the outer part survived, notes 1 and 2 are there; if not, note 1 alone, which was saved
    // before.
    EXPECT_EQ(Notes(), kept ? 12 : 1);

    EXPECT_OK(Db().Execute("PRAGMA max_page_count = 100000"));
    EXPECT_TRUE(Add(4, std::string(100000, 'x')).Succeeded());
    Reopen();
    EXPECT_EQ(Notes(), kept ? 124 : 14);
}

TEST_F(DatabaseTest, AnotherProgramThatWritesIsWaitedForAndThenReported) {
    DBMgr::DBManager::Close();
    OtherProgram other([&](int pipe) {
        EXPECT_OK(DBMgr::DBManager::Open(path, "Bob"));
        EXPECT_OK(Db().Begin());
        EXPECT_OK(Add(1));
        OtherProgram::Tell(pipe, 1);
        pause();
    });
    ASSERT_EQ(other.Hear(), 1);
    Reopen();
    const std::int64_t before = Db().ForeignChanges();
    // Bob's open transaction holds the right to write, so Begin gives up after waiting and leaves
    // no transaction behind.
    EXPECT_EQ(Db().Begin().GetCode(), DBMgr::busy);
    EXPECT_FALSE(Db().InTransaction());
    // Reading still works and shows nothing of Bob's uncommitted note.
    EXPECT_EQ(Notes(), 0);
    other.Kill();
    EXPECT_TRUE(Db().Begin().Succeeded());
    EXPECT_TRUE(Add(2).Succeeded());
    EXPECT_TRUE(Db().Commit().Succeeded());
    EXPECT_EQ(Notes(), 2);
    // Neither what Bob left unfinished nor this connection's own save counts as a foreign change.
    EXPECT_EQ(Db().ForeignChanges(), before);
}

TEST_F(DatabaseTest, AMovedFileTakesNoMoreChanges) {
    // The open connection follows the file to its new name, so without a check it would go on
    // saving there.
    std::filesystem::rename(path, folder / "elsewhere.orv");
    EXPECT_NE(Db().Begin().GetMessage().find("was moved"), std::string::npos);
    EXPECT_FALSE(Db().InTransaction());
    EXPECT_TRUE(Add(1).Failed()) << "nor outside a transaction";
    std::filesystem::rename(folder / "elsewhere.orv", path);
    EXPECT_TRUE(Db().Begin().Succeeded());
    Db().Rollback();
}

// Kills a program that writes, again and again, and compares the books.
TEST_F(DatabaseTest, AKilledProgramLeavesTheOldStateOrTheNewOne) {
    // Each transaction writes one number into all of the rows, so two different numbers in the
    // file would mean a change that was half saved.
    constexpr int rows = 200;
    EXPECT_OK(Db().Begin());
    for (int id = 1; id <= rows; ++id) EXPECT_OK(Add(id, "0"));
    EXPECT_OK(Db().Commit());

    int inFile = 0;
    for (int round = 0; round < 25; ++round) {
        DBMgr::DBManager::Close();
        int saved = inFile;
        {
            OtherProgram writer([&](int pipe) {
                EXPECT_OK(DBMgr::DBManager::Open(path, "Bob"));
                for (int state = inFile + 1;; ++state) {
                    EXPECT_OK(Db().Begin());
                    for (int id = 1; id <= rows; ++id) {
                        DBMgr::Statement update =
                            Db().Prepare("UPDATE notes SET text = ? WHERE id = ?");
                        update.BindText(1, std::to_string(state));
                        update.Bind(2, std::int64_t{id});
                        // Gives no result here; a failure shows in the Commit below.
                        update.RunInTransaction();
                    }
                    if (Db().Commit().Failed()) _exit(1);
                    // Told after the commit, so a number that was heard is certainly saved. Killed
                    // between the two, the program has saved one state more than it told.
                    OtherProgram::Tell(pipe, state);
                }
            });
            // Waits for the first save, so that each round gets ahead. The pause after it grows
            // from 0 to 16.8 milliseconds, to hit different moments of a transaction.
            saved = writer.Hear();
            ASSERT_GT(saved, inFile);
            usleep(round * 700);
            writer.Kill();
            // Reads what was still in the pipe when the program died, until -1 marks its end.
            for (int more; (more = writer.Hear()) != -1;) saved = more;
        }
        Reopen();
        inFile = static_cast<int>(Ask("SELECT max(CAST(text AS INTEGER)) FROM notes"));
        ASSERT_EQ(Ask("SELECT count(DISTINCT text) FROM notes"), 1);
        ASSERT_EQ(Ask("SELECT count(*) FROM notes"), rows);
        // If 7 was the last number heard, the file may hold 7, or 8 if the kill came between the
        // commit and its report.
        ASSERT_TRUE(inFile == saved || inFile == saved + 1) << inFile << " after " << saved;
        ASSERT_EQ(Ask("SELECT count(*) FROM pragma_integrity_check WHERE integrity_check = 'ok'"),
                  1);
    }
}

}  // namespace
