// Making and opening company files, and what is said of a file that can't be opened.
#include "platform/filewarden/company_file.h"

#include <fcntl.h>
#include <sqlite3.h>
#include <sys/stat.h>
#include <sys/syscall.h>
#include <unistd.h>

#include <cerrno>
#include <cstdio>
#include <fstream>
#include <functional>
#include <iterator>
#include <set>

#include "platform/filewarden/look_at_file.h"
#include "platform/filewarden/sqlite_database.h"
#include "tests/store/company.h"

namespace {

// While it lives, the disk is one with NTFS, where a file can't be renamed with conditions.
class SimpleDisk {
  public:
    // The flag is static because renameat2 below is a free function that gets no object to ask.
    // One SimpleDisk may live at a time: the first one destroyed clears the flag for all.
    SimpleDisk() { isThere = true; }
    ~SimpleDisk() { isThere = false; }
    static inline bool isThere = false;
};

}  // namespace

// Takes the place of the system's.
int renameat2(int oldFolder, const char* oldName, int folder, const char* name,
              unsigned int conditions) noexcept {
    // A rename without conditions works on a simple disk too, so it goes through. The call is made
    // by its number, since calling renameat2 by name would lead back into this function without
    // end.
    if (conditions == 0 || !SimpleDisk::isThere)
        return static_cast<int>(
            syscall(SYS_renameat2, oldFolder, oldName, folder, name, conditions));
    // EINVAL is the kernel's answer where a file system doesn't support the conditions. The caller
    // sees -1 and errno, just as from the real function.
    errno = EINVAL;
    return -1;
}

namespace {

namespace fs = std::filesystem;
using DBMgr::DBManager;

// Gives an empty text for a folder or a missing file as well, so that "unchanged" can be checked
// in the same way whether or not there is a file.
std::string Contents(const std::string& path) {
    if (!fs::is_regular_file(path)) return {};
    std::ifstream file(path, std::ios::binary);
    return std::string(std::istreambuf_iterator<char>(file), {});
}

// Overwrites the file in place: it stays the same file for a connection that has it open, unlike
// one that is renamed over it. The stream is closed at the end of the statement, so the next
// reader finds all of it.
void Write(const std::string& path, const std::string& contents) {
    std::ofstream(path, std::ios::binary) << contents;
}

// Runs SQL on a file as a foreign tool would.
void Tool(const std::string& path, const char* sql) {
    // A plain connection, which passes by all that DBManager does on opening. The SQL may hold
    // several statements, separated by semicolons.
    sqlite3* db = nullptr;
    sqlite3_open(path.c_str(), &db);
    EXPECT_EQ(sqlite3_exec(db, sql, nullptr, nullptr, nullptr), SQLITE_OK) << sqlite3_errmsg(db);
    sqlite3_close(db);
}

class CompanyFileTest : public CompanyTest {};

TEST_F(CompanyFileTest, SaysWhatIsWrongWithAFileAndLeavesItAlone) {
    // The good copy is read while the file is closed. Then it is opened again, because each
    // refusal below must leave this file as the active one.
    DBManager::Close();
    const std::string good = Contents(path);
    Reopen();

    // The text is a part of the expected message, and the function puts the bad file at the path
    // it is given.
    struct Case {
        const char* says;
        std::function<void(const std::string&)> make;
    };
    constexpr char rules[] = "has triggers, views or rules for conflicts that somebody has added.";
    // The cuts lie on two sides of a border. SQLite's files begin with a text of 16 bytes within a
    // header of 100, so 10 bytes can't be told from any other file, while 600 bytes are plainly
    // the start of a database and count as damaged.
    const Case cases[] = {
        {"doesn't exist. Check the name and the folder.", [](auto&) {}},
        {"is a folder. Choose the company file in it.",
         [](auto& bad) { fs::create_directory(bad); }},
        {"is not a company file.", [](auto& bad) { Write(bad, ""); }},
        {"is not a company file.",
         [](auto& bad) { Write(bad, std::string(5000, 'a') + "letter to the tax office"); }},
        {"is not a company file.", [&](auto& bad) { Write(bad, good.substr(0, 10)); }},
        {"is damaged or has been cut short. Open your latest backup",
         [&](auto& bad) { Write(bad, good.substr(0, 600)); }},
        {"is damaged or has been cut short. Open your latest backup",
         [&](auto& bad) { Write(bad, good.substr(0, good.size() / 2)); }},
        {"is not a company file.", [](auto& bad) { Tool(bad, "CREATE TABLE songs (title TEXT)"); }},
        {"is damaged. Open your latest backup copy instead.",
         [&](auto& bad) {
             // The copy remains a sound SQLite database. What it lacks is the table by which a
             // company file is known.
             Write(bad, good);
             Tool(bad, "DROP TABLE company_file");
         }},
        {"was saved by a newer version of Orvanta. Install that version to open it.",
         [&](auto& bad) {
             Write(bad, good);
             Tool(bad, "UPDATE company_file SET version = version + 1");
         }},
        {rules,
         [&](auto& bad) {
             // Such a trigger would run inside the program's own changes: updating company_file
             // would empty it.
             Write(bad, good);
             Tool(bad,
                  "CREATE TRIGGER more AFTER UPDATE ON company_file"
                  " BEGIN DELETE FROM company_file; END");
         }},
        {rules,
         [&](auto& bad) {
             // The view answers the same queries as the table did, so reading company_file isn't
             // enough to notice the exchange.
             Write(bad, good);
             Tool(bad,
                  "ALTER TABLE company_file RENAME TO old;"
                  "CREATE VIEW company_file AS SELECT * FROM old");
         }},
        {rules,
         [&](auto& bad) {
             // With this rule SQLite drops a duplicate row without an error, so a save that lost
             // data would look like a success.
             Write(bad, good);
             Tool(bad, "CREATE TABLE ships (name UNIQUE ON CONFLICT IGNORE)");
         }},
    };
    int number = 0;
    for (const Case& test : cases) {
        // Each case gets its own name, from bad1.orv to bad13.orv, so nothing that one leaves
        // behind can change the answer for the next.
        const std::string bad = folder / ("bad" + std::to_string(++number) + ".orv");
        test.make(bad);
        const std::string before = Contents(bad);
        const Util::Status status = DBManager::Open(bad, "Ann");
        EXPECT_TRUE(status.Failed()) << test.says;
        EXPECT_NE(status.GetMessage().find(test.says), std::string::npos) << status.GetMessage();
        EXPECT_EQ(Contents(bad), before) << test.says;
        // Refusing must come before the list of users is made beside the file.
        EXPECT_FALSE(fs::exists(bad + "-users")) << test.says;
        EXPECT_EQ(DBManager::GetActiveFileMgr()->GetPath(), fs::canonical(path)) << test.says;
    }
}

TEST_F(CompanyFileTest, RefusesWhatTheUserMayNotWrite) {
    DBManager::Close();
    // The system's administrator may write everything.
    const bool administrator = geteuid() == 0;
    const fs::path home = fs::path(path).parent_path();
    const auto open = [&](mode_t fileMode, mode_t folderMode) {
        // The modes are set before the change of user, who would have no right to set them.
        chmod(path.c_str(), fileMode);
        chmod(home.c_str(), folderMode);
        // Permissions don't bind root, so root takes on another user's rights for the two calls.
        // Only the effective user changes; the real one stays root, which allows the way back.
        EXPECT_TRUE(!administrator || seteuid(65534) == 0);
        const Util::Status opened = DBManager::Open(path, "Ann");
        const Util::Status made = DBManager::Create(folder / "new.orv");
        EXPECT_TRUE(!administrator || seteuid(0) == 0);
        // Comes after the return to root, and for any user before the next call, which needs to
        // get at the file in this folder again.
        chmod(home.c_str(), 0755);
        // The two messages are joined, so that one search finds the reason whichever of the two
        // calls gave it.
        return opened.GetMessage() + made.GetMessage();
    };
    EXPECT_NE(open(0444, 0555).find("books.orv\" is read-only. Allow"), std::string::npos);
    // Now the file itself may be written and the folder may not. That isn't enough, as SQLite has
    // to create its journal beside the file.
    const std::string folderToo = open(0666, 0555);
    EXPECT_NE(folderToo.find("is a read-only folder"), std::string::npos) << folderToo;
    EXPECT_FALSE(fs::exists(folder / "new.orv"));
}

TEST_F(CompanyFileTest, IsMadeWholeOrNotAtAll) {
    const std::string before = Contents(path);
    EXPECT_NE(DBManager::Create(path).GetMessage().find("already exists. Choose another name."),
              std::string::npos);
    EXPECT_EQ(Contents(path), before);
    EXPECT_TRUE(DBManager::Create(folder / "missing/books.orv").Failed());

    ASSERT_TRUE(DBManager::Create(folder / "old.orv", FileKind::records).Succeeded());
    ASSERT_TRUE(DBManager::Open(folder / "old.orv", "Ann").Succeeded());
    IDBManager* file = DBManager::GetActiveFileMgr();
    EXPECT_EQ(file->GetKind(), 1);
    EXPECT_EQ(file->GetFileVersion(), DBMgr::currentFileVersion);
    // Sets a version inside a transaction and takes it back. The old number returns, so the
    // version is part of the stored data and no copy in memory outlives the rollback.
    EXPECT_OK(Db().Begin());
    EXPECT_OK(file->SetFileVersion(500));
    EXPECT_EQ(file->GetFileVersion(), 500);
    Db().Rollback();
    EXPECT_EQ(file->GetFileVersion(), DBMgr::currentFileVersion);

    // Closing has to take the companions away. A file left over would show by its extension: that
    // of "books.orv-journal" is ".orv-journal", not ".orv".
    DBManager::Close();
    for (const auto& entry : fs::directory_iterator(fs::path(path).parent_path()))
        EXPECT_EQ(entry.path().extension(), ".orv") << entry.path();
}

TEST_F(CompanyFileTest, GetsItsNameAndItsKeysOnASimpleDisk) {
    // Lives to the end of the test, so both the new file and its keys have to get their names
    // without a conditional rename.
    const SimpleDisk disk;
    EXPECT_OK(DBManager::Create(folder / "new.orv"));
    // Even without the condition, a name that is taken must be refused and not replaced.
    EXPECT_TRUE(DBManager::Create(folder / "new.orv").Failed());
    ASSERT_OK(DBManager::Open(folder / "new.orv", "Ann"));
    std::string sealed, text;
    EXPECT_OK(DBManager::GetActiveFileMgr()->GetVault().Seal("1234", "accounts.bank 1", sealed));
    EXPECT_TRUE(fs::exists(folder / "new.orv.keys"));
    // The file is opened anew before unsealing, so the key has to come from what was stored and
    // not from the first vault's memory. Open is given the same purpose, "accounts.bank 1", as
    // Seal was.
    Reopen();
    ASSERT_OK(DBManager::Open(folder / "new.orv", "Ann"));
    EXPECT_TRUE(DBManager::GetActiveFileMgr()->GetVault().Open(sealed, "accounts.bank 1", text));
    EXPECT_EQ(text, "1234");
}

TEST_F(CompanyFileTest, IsMadeWhereOtherProgramsWereKilledOrAreStillAtWork) {
    // An open SQLite connection must not be carried over into another process, so the file is
    // closed before any is started.
    DBManager::Close();
    // Stays in the middle of making a file.
    const auto make = [&](const char* name) {
        // Captures by copy, because the function returned here is run after make has ended.
        return [=, this](int reports) {
            DBManager::Create(folder / name, FileKind::sql, [=](const std::string&) {
                // Reports from inside Create and then stays there. Once Hear gives 1, the file is
                // therefore known to be half made; the return below serves just to give the lambda
                // its type.
                OtherProgram::Tell(reports, 1);
                for (;;) pause();
                return Util::Status();
            }).LogFailure();
        };
    };
    // This program lives on until the end of the test, so its unfinished file is still in use and
    // must be spared.
    OtherProgram atWork(make("slow.orv"));
    EXPECT_EQ(atWork.Hear(), 1);
    OtherProgram killed(make("killed.orv"));
    EXPECT_EQ(killed.Hear(), 1);
    killed.Kill();
    // Forty rounds, with pauses from 0 to 9.75 milliseconds in steps of a quarter, so that the
    // programs end at different stages of Create.
    for (useconds_t moment = 0; moment < 10'000; moment += 250) {
        const OtherProgram hasty(
            [&](int) { DBManager::Create(folder / "hasty.orv").LogFailure(); });
        usleep(moment);
    }
    // What people have made themselves, under such names.
    fs::create_directory(folder / "letter.unfinished-abcdef");
    Write(folder / "letter.unfinished-abcdef/company", "Dear");
    // The target is relative and leads to the folder beside the link. Cleaning up through the link
    // would destroy the letter.
    fs::create_directory_symlink("letter.unfinished-abcdef", folder / "link.unfinished-abcdef");

    // Making one more file is what clears away the remains of the dead programs.
    EXPECT_OK(DBManager::Create(folder / "new.orv"));
    // A multiset keeps duplicates, so two remains of the same file would both show.
    std::multiset<std::string> left;
    for (const auto& entry : fs::directory_iterator(fs::path(path).parent_path())) {
        const std::string name = entry.path().filename();
        // Takes the part before the mark: "letter.unfinished-abcdef" counts as "letter". Names
        // without the mark, such as new.orv, are passed over.
        if (const std::size_t end = name.find(".unfinished-"); end != name.npos) {
            left.insert(name.substr(0, end));
        }
    }
    // Nothing of killed.orv or hasty.orv is left, while the program at work and the people's own
    // folder and link keep theirs.
    EXPECT_EQ(left, (std::multiset<std::string>{"letter", "link", "slow.orv"}));
    EXPECT_EQ(Contents(folder / "letter.unfinished-abcdef/company"), "Dear");
}

TEST_F(CompanyFileTest, LeavesTheApplicationsOwnDatabasesAlone) {
    // The name begins with the whole path of the company file, so comparing beginnings would
    // wrongly take it for one of its companions.
    const std::string other = path + ".cache";
    Tool(other, "CREATE TABLE pages (id INTEGER)");
    EXPECT_TRUE(fs::exists(other));
    EXPECT_FALSE(fs::exists(other + "-journal")) << "SQLite deletes it after each transaction";
}

TEST_F(CompanyFileTest, KeepsTheLogOfAnEarlierVersionUntilItIsOpenedAlone) {
    DBManager::Close();
    // Switches the file to a write-ahead log and keeps its connection open. The SELECT makes it
    // really use the log.
    OtherProgram earlier([&](int pipe) {
        sqlite3* db = nullptr;
        sqlite3_open(path.c_str(), &db);
        sqlite3_exec(db, "PRAGMA journal_mode = WAL; SELECT * FROM company_file", nullptr, nullptr,
                     nullptr);
        OtherProgram::Tell(pipe, 1);
    });
    ASSERT_EQ(earlier.Hear(), 1);
    // SQLite can leave the log only when no other connection uses the file. In the first round the
    // earlier program is alive and the mode stays "wal"; it is killed at the end of that round, so
    // the second opening gets "truncate".
    for (const char* mode : {"wal", "truncate"}) {
        Reopen();
        EXPECT_OK(Db().Execute("CREATE TABLE IF NOT EXISTS notes (id INTEGER)"));
        DBMgr::Statement kept = Db().Prepare("PRAGMA journal_mode");
        EXPECT_TRUE(kept.Next());
        EXPECT_EQ(kept.GetText(0), mode);
        kept.Reset();
        earlier.Kill();
        DBManager::Close();
    }
    EXPECT_FALSE(fs::exists(path + "-wal") || fs::exists(path + "-shm"));
}

TEST_F(CompanyFileTest, IsRestoredAfterAColleagueWhoseFilesNobodyElseMayDelete) {
    if (geteuid() != 0) GTEST_SKIP() << "Only root can play two users.";
    DBManager::Close();
    constexpr uid_t ann = 4241, ben = 4242;
    chmod(path.c_str(), 0666);
    // The leading 1 is the sticky bit: everybody may create files here, but a file can be deleted
    // only by its owner, the folder's owner or root. Ann therefore can't delete Ben's journal.
    chmod(fs::path(path).parent_path().c_str(), 01777);
    OtherProgram killed([&](int pipe) {
        // Comes before the opening, so that the journal belongs to Ben.
        EXPECT_EQ(seteuid(ben), 0);
        EXPECT_OK(DBManager::Open(path, "Ben"));
        // With room for five pages, SQLite must write changed pages into the file before the
        // commit. Without this the kill would leave the file untouched and there would be nothing
        // to restore.
        EXPECT_OK(Db().Execute("PRAGMA cache_spill = ON; PRAGMA cache_size = 5"));
        EXPECT_OK(Db().Begin());
        // 99 rows of 5000 bytes make about half a megabyte, far more than the cache holds.
        EXPECT_OK(
            Db().Execute("DELETE FROM company_file; CREATE TABLE half AS WITH RECURSIVE "
                         "numbers(id) AS (SELECT 1 UNION ALL SELECT id + 1 FROM numbers "
                         "LIMIT 99) SELECT id, randomblob(5000) FROM numbers"));
        OtherProgram::Tell(pipe, 1);
    });
    ASSERT_EQ(killed.Hear(), 1);
    killed.Kill();
    EXPECT_GT(fs::file_size(path + "-journal"), 0u);
    // Keeps the file from being restored for a moment, by the database's lock for reading.
    OtherProgram reader([&](int pipe) {
        // Restoring needs an exclusive lock on this same range of bytes, so it can't begin while
        // the lock is held. The braces set the rest to zero, which makes the start count from the
        // beginning of the file.
        struct flock reading {};
        reading.l_type = F_RDLCK;
        reading.l_start = 0x40000002;
        reading.l_len = 510;
        // The descriptor stays open on purpose: closing it would give up the lock. The lock goes
        // when the process exits, a fifth of a second later.
        EXPECT_EQ(fcntl(open(path.c_str(), O_RDWR), F_SETLK, &reading), 0);
        OtherProgram::Tell(pipe, 1);
        usleep(200'000);
        _exit(0);
    });
    ASSERT_EQ(reader.Hear(), 1);
    EXPECT_EQ(seteuid(ann), 0);
    Reopen();
    EXPECT_EQ(Ask("SELECT COUNT(*) FROM company_file"), 1);
    EXPECT_EQ(Ask("SELECT COUNT(*) FROM sqlite_schema WHERE name = 'half'"), 0);
    // Reading the restored data isn't enough: Ann must also be able to save, although the journal
    // there is Ben's.
    EXPECT_OK(Db().Execute("CREATE TABLE notes (id INTEGER)"));
    DBManager::Close();
    // Back to root, who may clear away the files of both users.
    EXPECT_EQ(seteuid(0), 0);
}

TEST_F(CompanyFileTest, TakesNothingFromBeforeABackupWasRestored) {
    ASSERT_OK(Db().Execute("CREATE TABLE notes (id INTEGER)"));
    const std::string backup = Contents(path);
    Tool(path, "INSERT INTO notes VALUES (1)");
    // Makes this connection read the page with the 1, which it may then keep in its cache.
    EXPECT_EQ(Ask("SELECT SUM(id) FROM notes"), 1);
    Write(path, backup);
    // The backup put SQLite's change counter back and this insert raises it again, so it stands
    // where it stood after the 1. By the counter alone the cached page would seem valid.
    Tool(path, "INSERT INTO notes VALUES (20)");
    EXPECT_OK(Db().Begin());
    EXPECT_OK(Db().Execute("INSERT INTO notes VALUES (300)"));
    EXPECT_OK(Db().Commit());
    Reopen();
    // 20 + 300. From the stale page the sum would be 301, with the 1 returned and the tool's 20
    // lost.
    EXPECT_EQ(Ask("SELECT SUM(id) FROM notes"), 320);
}

// The journal of a change of two databases names a file that is deleted with it. While that is
// there, the change isn't complete.
TEST_F(CompanyFileTest, IsRestoredFromAJournalThatNamesAFileAndDeletesNone) {
    DBManager::Close();
    const auto size = fs::file_size(path);
    const std::string letter = folder / "letter";
    Write(letter, "Dear Sir");
    // Four bytes, the highest first, as SQLite's journals store numbers: 4096 becomes 00 00 10 00.
    const auto number = [](std::uint32_t value) {
        std::string bytes;
        for (int shift = 24; shift >= 0; shift -= 8) bytes += static_cast<char>(value >> shift);
        return bytes;
    };
    // The page that holds the lock bytes is 0x40000000 / 4096 + 1 = 262145. SQLite stores no data
    // in it, so its number can introduce the name of a file instead of a saved page.
    constexpr std::uint32_t sector = 512, page = 4096, pageOfLocks = 0x40000000 / page + 1;
    const std::string mark = "\xd9\xd5\x05\xf9\x20\xa1\x63\xd7";
    // The header says that no pages were saved and how many the file had before. Restoring thus
    // consists of cutting the file to that size.
    std::string journal = mark + number(0) + number(0) +
                          number(static_cast<std::uint32_t>(size / page)) + number(sector) +
                          number(page);
    // Fills the header with zeros up to a whole sector, where the first record is looked for.
    journal.resize(sector);
    std::uint32_t sum = 0;
    for (const char each : letter) sum += static_cast<std::uint32_t>(each);
    // The name is followed by its length, the sum of its characters and the mark, by which a
    // reader starting from the end can find and check it.
    journal += number(pageOfLocks) + letter + number(letter.size()) + number(sum) + mark;
    Write(path + "-journal", journal);
    // One page too many, as if the change had made the file grow. Restoring has to take it off
    // again.
    fs::resize_file(path, size + page);
    Reopen();
    EXPECT_EQ(Ask("SELECT COUNT(*) FROM company_file"), 1);
    EXPECT_EQ(fs::file_size(path), size);
    // SQLite itself may delete the named file once no journal needs it. Here that would be
    // somebody's letter.
    EXPECT_EQ(Contents(letter), "Dear Sir");
}

TEST_F(CompanyFileTest, GoesOnOnlyWithAFileThatContinuesWhatWasRead) {
    ASSERT_OK(Db().Execute("CREATE TABLE notes (id INTEGER)"));
    // The insert returns nothing to check here: its failure would come out in Commit.
    const auto save = [](DBMgr::Database& program) {
        const Util::Status begun = program.Begin();
        if (begun.Failed()) return begun;
        program.ExecuteInTransaction("INSERT INTO notes VALUES (1)");
        return program.Commit();
    };
    // A second connection with a history of its own, closed again when the function ends. It is
    // opened directly, so KeepHistory has to be called by hand.
    const auto saveElsewhere = [&] {
        Util::Status status;
        const auto colleague = DBMgr::OpenDatabase(path, DBMgr::OpenMode::existing, status);
        EXPECT_OK(DBMgr::KeepHistory(*colleague));
        EXPECT_OK(save(*colleague));
    };
    EXPECT_OK(save(Db()));
    const std::string backup = Contents(path);
    // Its change counter doesn't tell one from another.
    const auto backUp = [&](const char* name) {
        const std::string copy = folder / name;
        // VACUUM INTO refuses a file that already has contents, so each copy needs its own name.
        Tool(path, ("VACUUM INTO '" + copy + "'").c_str());
        return Contents(copy);
    };
    // Asks through a fresh connection, which sees what is in the file even where Db() refuses to
    // go on. Gives -1 if there is no answer.
    const auto count = [&]() -> std::int64_t {
        Util::Status status;
        const auto fresh = DBMgr::OpenDatabase(path, DBMgr::OpenMode::existing, status);
        DBMgr::Statement rows = fresh->Prepare("SELECT COUNT(*) FROM notes");
        return rows.Next() ? rows.GetInt(0) : -1;
    };
    struct Case {
        const char* what;
        std::function<void()> happen;
        bool goesOn;
    };
    // The cases share one file and each starts from what the one before left. The impossible
    // number is the greatest that 64 bits can hold, so there is no next one to count on to.
    const Case cases[] = {
        {"the file comes back unchanged", [&] { Write(path, Contents(path)); }, true},
        {"others save while it is idle",
         [&] {
             for (int i = 0; i < 6; ++i) saveElsewhere();
         },
         true},
        {"a later backup takes the place of an earlier one",
         [&] {
             const std::string monday = backUp("monday");
             saveElsewhere();
             const std::string tuesday = backUp("tuesday");
             Write(path, monday);
             // The connection now knows Monday's state. Tuesday's has all of Monday's saves and
             // one more, so it continues what was read.
             Reopen();
             // The system's clock for files takes small steps.
             usleep(20'000);
             Write(path, tuesday);
         },
         true},
        {"a save has an impossible number",
         [&] { Tool(path, "INSERT INTO saves VALUES (9223372036854775807, 1)"); }, true},
        {"another file is moved to its place",
         [&] {
             // The contents are the same, but it is another file. The connection still holds the
             // old one, which no longer has a name, and whatever it saved there would be lost.
             Write(path + ".copy", Contents(path));
             fs::rename(path + ".copy", path);
         },
         false},
        {"its own save is lost",
         [&] {
             EXPECT_OK(save(Db()));
             Write(path, backup);
         },
         false},
        {"a colleague's save is lost that it knew, and another one follows",
         [&] {
             saveElsewhere();
             // Makes this connection take note of the colleague's save before it is lost.
             Db().ForeignChanges();
             Write(path, backup);
             // Both histories are now the backup's saves and one more. Their length is the same,
             // so only the identity of the last save tells them apart.
             saveElsewhere();
         },
         false},
        {"the backup is of an earlier version",
         [&] {
             Write(path, backup);
             Tool(path, "DROP TABLE saves");
         },
         false},
    };
    for (const Case& test : cases) {
        SCOPED_TRACE(test.what);
        Reopen();
        test.happen();
        // Taken after the event and before this connection acts, so that any difference comes from
        // its own save.
        const std::string before = Contents(path);
        const std::int64_t stored = count();
        EXPECT_EQ(DBMgr::LookAtFile().Succeeded(), test.goesOn);
        // Tried even when LookAtFile has failed, since saving must refuse by itself as well. The
        // next line checks that reading does too.
        const Util::Status saved = save(Db());
        EXPECT_EQ(Db().Prepare("SELECT 1").Next(), test.goesOn);
        if (test.goesOn) {
            EXPECT_OK(saved);
            EXPECT_EQ(count(), stored + 1);
        } else {
            EXPECT_EQ(saved.GetMessage(),
                      "books.orv has been replaced by another copy. Open it again.");
            // Compared as a truth value, so that a failure doesn't print the whole database.
            EXPECT_TRUE(Contents(path) == before);
        }
    }
}

// The colleague, who has the turn, may wait for the transaction to end.
TEST_F(CompanyFileTest, OutlastsAColleaguesTurnInsideATransaction) {
    constexpr int list = 7;
    // A file serves as the signal to the colleague, as the pipe is used for reports in the other
    // direction.
    const std::string begun = folder / "begun";
    DBManager::Close();
    OtherProgram colleague([&](int pipe) {
        Util::Status status;
        const auto ben = DBMgr::JoinUsers(path, "Ben", status);
        OtherProgram::Tell(pipe, ben->TakeTurn(list));
        while (!std::filesystem::exists(begun)) usleep(10'000);
        // Keeps the turn for four more seconds after the transaction has begun, longer than a
        // short try would last.
        sleep(4);
        ben->EndTurn(list);
        // Stays alive, so that the turn is free because of EndTurn and not because the process has
        // gone.
        pause();
    });
    ASSERT_EQ(colleague.Hear(), 1);
    Reopen();
    // Outside a transaction the answer is no while the colleague has the turn. Inside one, below,
    // the same call must wait until it gets it.
    EXPECT_FALSE(DBManager::GetActiveFileMgr()->GetLocks().TakeTurn(list));
    EXPECT_OK(Db().Begin());
    Write(begun, "");
    EXPECT_TRUE(DBManager::GetActiveFileMgr()->GetLocks().TakeTurn(list));
}

TEST_F(CompanyFileTest, GetsTheTablesThatItLacks) {
    DBManager::Close();
    // Defining the table is all that announces it. This happens after the file was made, so the
    // file lacks the table until Reopen. It is static because definitions may be used again by
    // later openings.
    static const DBMgr::TableDefinition late("CREATE TABLE IF NOT EXISTS late (id INTEGER)");
    Reopen();
    EXPECT_EQ(Ask("SELECT count(*) FROM late"), 0);
}

}  // namespace
