// Locks between the users of a company file.
#include "platform/filewarden/locks.h"

#include <fcntl.h>

#include "tests/store/company.h"

namespace {

using DBMgr::LockKey;
using DBMgr::LockKind;

class LocksTest : public testing::Test {
  protected:
    LocksTest() { EXPECT_OK(DBMgr::DBManager::Create(path)); }

    std::unique_ptr<DBMgr::Locks> Join(const char* name) {
        Util::Status status;
        auto user = DBMgr::JoinUsers(path, name, status);
        EXPECT_TRUE(status.Succeeded()) << status.GetMessage();
        return user;
    }
    bool Exists(const char* suffix) { return std::filesystem::exists(path + suffix); }

    TemporaryFolder folder;
    const std::string path = folder / "books.orv";
    const LockKey record{LockKind::write, 7, 12};
    std::string holder;
};

TEST_F(LocksTest, OneWriterAtATimeAndEveryoneKnowsWho) {
    auto ann = Join("Ann"), bob = Join("Bj\xF6rn");
    EXPECT_NE(ann->GetUserNumber(), bob->GetUserNumber());
    EXPECT_EQ(ann->CountUsers(), 2);

    EXPECT_TRUE(bob->Acquire(record, &holder));
    EXPECT_TRUE(bob->Acquire(record, &holder));
    EXPECT_FALSE(ann->Acquire(record, &holder));
    EXPECT_EQ(holder, "Bj\xF6rn");
    EXPECT_EQ(bob->HeldByOther(record), "");
    EXPECT_TRUE(ann->Acquire({LockKind::write, 7, 13}, nullptr));
    EXPECT_TRUE(ann->Acquire({LockKind::write, 8, 12}, nullptr));

    bob->Release(record);
    EXPECT_FALSE(ann->Acquire(record, nullptr));
    bob->Release(record);
    bob->Release(record);
    EXPECT_TRUE(ann->Acquire(record, &holder));
    EXPECT_EQ(holder, "");
    EXPECT_FALSE(bob->Acquire(record, nullptr));

    const LockKey use{LockKind::use, 7, 12};
    EXPECT_TRUE(ann->Acquire(use, nullptr));
    EXPECT_TRUE(bob->Acquire(use, nullptr));
}

TEST_F(LocksTest, LeavingGivesEverythingBack) {
    auto ann = Join("Ann"), bob = Join("Bob");
    EXPECT_TRUE(bob->Acquire(record, nullptr));
    bob.reset();
    EXPECT_EQ(ann->CountUsers(), 1);
    EXPECT_TRUE(ann->Acquire(record, nullptr));
    ann.reset();
    EXPECT_FALSE(Exists("-users") || Exists("-locks") || Exists("-journal"));
}

TEST_F(LocksTest, AKilledProgramLeavesNothingLocked) {
    OtherProgram other([&](int pipe) {
        auto bob = Join("Bob");
        OtherProgram::Tell(pipe, bob->Acquire(record, nullptr));
        pause();
    });
    ASSERT_EQ(other.Hear(), 1);
    auto ann = Join("Ann");
    EXPECT_FALSE(ann->Acquire(record, &holder));
    EXPECT_EQ(holder, "Bob");
    other.Kill();
    EXPECT_EQ(ann->CountUsers(), 1);
    EXPECT_EQ(ann->HeldByOther(record), "");
    EXPECT_TRUE(ann->Acquire(record, &holder));
    // Whoever takes the dead user's place doesn't take over his locks.
    auto carol = Join("Carol");
    EXPECT_FALSE(carol->Acquire(record, &holder));
    EXPECT_EQ(holder, "Ann");
}

TEST_F(LocksTest, AFullDiskTakesNoLocksAndKeepsNone) {
    auto ann = Join("Ann"), bob = Join("Bob");
    const LockKey another{LockKind::write, 7, 13};
    ASSERT_TRUE(ann->Acquire(record, nullptr));
    {
        const FullDisk full(0);
        ann->Release(record);
        EXPECT_FALSE(ann->Acquire(another, &holder));
        EXPECT_EQ(holder, "");
        EXPECT_TRUE(ann->GetStatus().Failed());
    }
    EXPECT_TRUE(ann->Acquire(another, nullptr));
    EXPECT_TRUE(ann->GetStatus().Succeeded());
    ann->Release(another);
    EXPECT_TRUE(bob->Acquire(record, &holder)) << holder;
}

TEST_F(LocksTest, WhoKeepsTheUsersFileLockedHoldsNobodyUpForLong) {
    auto ann = Join("Ann");
    const int file = open((path + "-users").c_str(), O_RDWR);
    struct flock gate {};
    gate.l_type = F_WRLCK;
    gate.l_len = 1;
    ASSERT_EQ(fcntl(file, F_SETLK, &gate), 0);
    Util::Status status;
    EXPECT_EQ(DBMgr::JoinUsers(path, "Ben", status), nullptr);
    EXPECT_NE(status.GetMessage().find("keeps the file locked"), std::string::npos);
    close(file);
    EXPECT_TRUE(Join("Ben"));
}

// Two users must never both get a lock, whatever becomes of the files that note it.
TEST_F(LocksTest, LostFilesNeverLetTwoIn) {
    for (const auto& lost : {std::vector{"-locks"}, {"-users"}, {"-users", "-locks"}}) {
        auto ann = Join("Ann");
        for (const char* suffix : lost) std::filesystem::remove(path + suffix);
        auto bob = Join("Bob");
        const bool first = ann->Acquire(record, &holder);
        EXPECT_FALSE(first && bob->Acquire(record, nullptr)) << lost.front();
        EXPECT_TRUE(first || ann->GetStatus().GetMessage().find("was moved") != std::string::npos);
        EXPECT_EQ(holder, "");
        // The user of the lost files doesn't take away those of the others.
        ann.reset();
        auto carol = Join("Carol");
        EXPECT_EQ(carol->CountUsers(), 2) << lost.front();
        EXPECT_TRUE(bob->Acquire(record, nullptr));
        EXPECT_FALSE(carol->Acquire(record, &holder));
        EXPECT_EQ(holder, "Bob");
        holder.clear();
    }
}

}  // namespace
