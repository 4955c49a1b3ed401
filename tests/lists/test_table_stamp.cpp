// The stamp that spares an opening the check of the lists' tables.
#include "platform/filewarden/table_stamp.h"
#include "tests/lists/lists.h"

namespace {

// Checks when opening a company file may skip the check of its tables. A stamp in user_version
// says that the tables were found complete; tests damage a stamped file, change the wanted
// version, let checks fail or be disturbed, and open the file while another connection holds it.
// Ask reads a single value, GetShape describes the whole schema as text for comparison, and Checks
// reports whether an opening ran the check.
class TableStampTest : public ListTest {
  protected:
    static std::string Ask(DBMgr::Database& database, const std::string& query) {
        DBMgr::Statement answer = database.Prepare(query);
        EXPECT_TRUE(answer.Next()) << query;
        return answer.GetText(0);
    }
    // Every table with its columns, and every index.
    static std::string GetShape() {
        // An entry without columns is kept by the LEFT JOIN, and IFNULL turns it into "name."; a
        // NULL part would be left out by group_concat. Sorting makes the text independent of the
        // order of creation.
        return Ask(Db(),
                   "SELECT group_concat(part, ' ') FROM (SELECT s.name || '.' || IFNULL(c.name, '')"
                   " AS part FROM sqlite_schema s LEFT JOIN pragma_table_info(s.name) c"
                   " ORDER BY 1)");
    }
    // Whether the tables are checked when a program opens the file.
    bool Checks(std::size_t wanted, const Util::Status& outcome = {}, const char* meanwhile = "") {
        // The statement in meanwhile runs on the test's own connection during the check, as if
        // another program altered the file just then.
        bool checked = false;
        const OtherUser opening(path);
        const Util::Status status = DBMgr::MakeTablesUnlessStamped(*opening.database, wanted, [&] {
            checked = true;
            EXPECT_OK(Db().Execute(meanwhile));
            return outcome;
        });
        EXPECT_EQ(status.Failed(), checked && outcome.Failed());
        return checked;
    }
};

TEST_F(TableStampTest, WhatAToolTakesFromAStampedFileComesBack) {
    const std::string whole = GetShape();
    for (const char* damage :
         {"ALTER TABLE ship_methods DROP COLUMN to_be_deleted", "DROP TABLE classes",
          "DROP TABLE item_members", "DROP INDEX names_change",
          "PRAGMA writable_schema = ON; UPDATE sqlite_schema"
          " SET sql = replace(sql, 'to_be_deleted', 'other') WHERE name = 'vehicles'"}) {
        Reopen();
        const std::string stamp = Ask(Db(), "PRAGMA user_version");
        const std::string version = Ask(Db(), "PRAGMA schema_version");
        ASSERT_NE(stamp, "0");
        CloseCompany();
        {
            // It even covers its tracks.
            const OtherUser tool(path);
            // Altering the tables raises schema_version, so it is set back to the old value, and
            // the stamp is untouched. Neither number gives the damage away.
            ASSERT_OK(tool.database->Execute(damage + ("; PRAGMA schema_version = " + version)));
            ASSERT_EQ(Ask(*tool.database, "PRAGMA user_version"), stamp);
        }
        Reopen();
        std::string shape = GetShape();
        // Renaming a column leaves an extra one, "other", when the missing one is added again. It
        // is taken out of the text before the comparison.
        if (const auto other = shape.find(" vehicles.other"); other != shape.npos)
            shape.erase(other, std::string_view(" vehicles.other").size());
        EXPECT_TRUE(shape == whole) << damage;
    }
}

TEST_F(TableStampTest, HoldsOnlyForWhatWasCheckedAndFoundComplete) {
    EXPECT_TRUE(Checks(1));
    EXPECT_FALSE(Checks(1));
    EXPECT_TRUE(Checks(2)) << "another version of the program";
    // The file bears the stamp for 2, so 1 is checked again. This check fails and must leave no
    // stamp for 1, which the next line shows.
    EXPECT_TRUE(Checks(1, Util::Status(Result::fail, "The disk is full.")));
    EXPECT_TRUE(Checks(1, {}, "DROP INDEX names_change")) << "the check before has failed";
    EXPECT_TRUE(Checks(1)) << "the file was altered during the check before";
    EXPECT_FALSE(Checks(1));
}

TEST_F(TableStampTest, AFileOpensWhileItCantBeStampedAndIsStampedOnce) {
    OtherUser ben(path);
    ASSERT_OK(ben.database->Execute("PRAGMA user_version = 0"));
    // The open transaction keeps others from writing, so the stamp can't be stored, yet the file
    // must open all the same.
    ASSERT_OK(ben.database->Begin());
    Reopen();
    EXPECT_EQ(Ask(Db(), "PRAGMA user_version"), "0");
    ben.database->Rollback();
    Reopen();
    EXPECT_NE(Ask(Db(), "PRAGMA user_version"), "0");
    const std::int64_t changes = ben.database->ForeignChanges();
    Reopen();
    // Once stamped, a further opening writes nothing that another connection would see as a
    // change.
    EXPECT_EQ(ben.database->ForeignChanges(), changes);
}

}  // namespace
