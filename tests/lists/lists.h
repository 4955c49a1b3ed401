// A company file with its lists, a second user of it, and a person in front of the program.
#pragma once

#include <gtest/gtest.h>

#include <map>
#include <string>

#include "lists/small/el_cship.h"
#include "platform/basekit/ops.h"
#include "platform/choicebook/prefs.h"
#include "platform/filewarden/sqlite_database.h"
#include "platform/hostframe/app_msg.h"
#include "platform/hostframe/company.h"
#include "platform/toolbench/approve.h"
#include "tests/forms/person.h"
#include "tests/store/company.h"

// While it lives, a failed check of the library fails the test, unless the test expects it.
class FailedChecks {
  public:
    FailedChecks()
        : m_before(Util::Ops::SetVerifyHandler([this](const char* text, const auto& where) {
              const auto expected = m_expected.find(text);
              if (expected != m_expected.end()) {
                  expected->second = true;
              } else {
                  ADD_FAILURE_AT(where.file_name(), where.line()) << "Check failed: " << text;
              }
              return false;
          })) {}
    ~FailedChecks() {
        Util::Ops::SetVerifyHandler(m_before);
        for (const auto& [text, failed] : m_expected) EXPECT_TRUE(failed) << "Held: " << text;
    }
    // The check with this text has to fail before the test ends, once or more often.
    void Expect(const std::string& text) { m_expected.emplace(text, false); }

  private:
    std::map<std::string, bool> m_expected;
    Util::Ops::VerifyHandler m_before;
};

// While it lives, transactions fail at their very end.
struct FailingCommits : Approve<DBMgr::ApproveDataCommit> {
    void OnApprove(Util::Status& status, const DBMgr::ApproveDataCommit* commit) override {
        if (commit->m_database != &DBMgr::DBManager::GetActiveFileMgr()->GetDatabase()) return;
        status = Util::Status(Result::fail, "The disk is full.");
    }
};

// For tests in which it doesn't matter where items are posted.
inline void AllowItemsWithoutAccounts() {
    if (!PrefGetPrefHandle()->GetRequireAccnts()) return;
    EXPECT_OK(PrefsChange([](PrefsTag& preferences) { preferences.SetRequireAccnts(false); }));
}

class ListTest : public testing::Test {
  protected:
    ListTest() {
        const Util::Status made = CreateCompany(path, "Ann");
        EXPECT_TRUE(made.Succeeded()) << made.GetMessage();
    }
    ~ListTest() override {
        person.HearTheRest();
        CloseCompany();
    }

    void Reopen() {
        const Util::Status opened = OpenCompany(path, "Ann");
        EXPECT_TRUE(opened.Succeeded()) << opened.GetMessage();
    }

    template <class Element = CShip>
    static int Add(const char* name) {
        Element element(0, featurePlain);
        if (element.GetEdListType() == OvEnumerations::EL_ITEM) AllowItemsWithoutAccounts();
        EXPECT_EQ(element.SetName(name, CBFunctor0()), Result::ok);
        EXPECT_EQ(element.Save(), Result::ok);
        return element.GetRecNum();
    }
    // The names of a list in its order.
    static std::string Names(EdListTag* list, EdListHideType hide = withHidden) {
        std::string names;
        const auto element = EdListInstantiateClass(list, 0, featurePlain);
        EdListViewIter iter(list, 0, hide, element.get());
        for (bool more = iter.First(); more; more = iter.Next()) {
            names += (names.empty() ? "" : " ") + std::string(element->GetName());
        }
        return names;
    }
    // Makes the file one of an older version, whose records are stored one by one. Reopen brings
    // them up to date.
    static void SetVersion(int version) {
        EXPECT_OK(Db().Execute("DELETE FROM payment_methods"));
        EXPECT_OK(DBMgr::DBManager::GetActiveFileMgr()->SetFileVersion(version));
    }
    template <class Record>
    static void StoreOld(OvEnumerations::EdListTypeType list, int recNum,
                         const DataListInfo& layout, Record& record) {
        std::vector<std::byte> bytes(1000);
        bytes.resize(CompressedRecordBuffer(nullptr, &record, layout, sizeof record)
                         .CompressBuffer(bytes.data(), 1000));
        DBMgr::Statement insert =
            Db().Prepare("INSERT INTO old_records (list, recnum, bytes) VALUES (?, ?, ?)");
        insert.Bind(1, std::int64_t{list});
        insert.Bind(2, std::int64_t{recNum});
        insert.BindBytes(3, bytes);
        EXPECT_TRUE(insert.Run().Succeeded());
    }
    static DBMgr::Database& Db() { return DBMgr::DBManager::GetActiveFileMgr()->GetDatabase(); }
    static void Prefer(const std::function<void(PrefsTag&)>& change) {
        EXPECT_OK(PrefsChange(change));
    }
    // Of a table, which a condition may follow.
    static std::int64_t Count(const std::string& rows) {
        DBMgr::Statement count = Db().Prepare("SELECT count(*) FROM " + rows);
        return count.Next() ? count.GetInt(0) : -1;
    }
    // Until Mend, the company file refuses such statements: "UPDATE ON accounts".
    static void Break(const std::string& statements, const std::string& when = "") {
        EXPECT_OK(Db().Execute("CREATE TRIGGER broken BEFORE " + statements +
                               (when.empty() ? "" : " WHEN " + when) +
                               " BEGIN SELECT RAISE(ABORT, 'The disk is full.'); END"));
    }
    static void Mend() { EXPECT_OK(Db().Execute("DROP TRIGGER broken")); }

    void WhatWasSaid() {
        while (AppMsg::ProcessAll()) {
        }
    }
    std::string LastMessage() {
        WhatWasSaid();
        return person.messages.empty() ? "" : person.messages.back().text;
    }
    // Whether the last message holds the words.
    bool Said(const std::string& words) { return LastMessage().find(words) != std::string::npos; }

    FailedChecks failedChecks;
    TemporaryFolder folder;
    const std::string path = folder / "books.orv";
    Person person;
};

// Another user's program, as this one notices it: by the locks and the changes it leaves.
class OtherUser {
  public:
    explicit OtherUser(const std::string& path) {
        Util::Status status;
        locks = DBMgr::JoinUsers(path, "Ben", status);
        database = DBMgr::OpenDatabase(path, DBMgr::OpenMode::existing, status);
        EXPECT_TRUE(status.Succeeded()) << status.GetMessage();
    }
    // Changes a column of a shipping method as another program does it.
    void Change(int recNum, const std::string& assignment) {
        const std::string newest = "(SELECT MAX(change) + 1 FROM ship_methods)";
        const std::string sql = "UPDATE ship_methods SET " + assignment + ", change = " + newest +
                                ", edited = " + newest +
                                " WHERE recnum = " + std::to_string(recNum);
        EXPECT_TRUE(database->Execute(sql).Succeeded());
    }

    std::unique_ptr<DBMgr::Locks> locks;
    std::shared_ptr<DBMgr::Database> database;
};
