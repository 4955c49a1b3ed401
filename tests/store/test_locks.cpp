// Locks between the users of a company file.
#include "platform/filewarden/locks.h"

#include <fcntl.h>

#include <limits>

#include "tests/store/company.h"

namespace {

using DBMgr::LockKey;
using DBMgr::LockKind;

// Each Locks object that Join returns counts as a user of its own, although most of them live in
// this one process. Two of them can therefore compete for a lock without a second program.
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
    // Built from the folder, so it has to be declared after it: members are initialised in the
    // order of their declaration.
    const std::string path = folder / "books.orv";
    static constexpr int mostRecords = std::numeric_limits<int>::max();
    const LockKey record{LockKind::write, 7, 12};
    std::string holder;
};

TEST_F(LocksTest, OneWriterAtATimeAndEveryoneKnowsWho) {
    auto ann = Join("Ann"), bob = Join("Bj\xF6rn");
    EXPECT_NE(ann->GetUserNumber(), bob->GetUserNumber());
    EXPECT_EQ(ann->CountUsers(), 2);

    EXPECT_TRUE(bob->Acquire(record, &holder));
    // A lock that is already one's own is granted again and counted. Two calls of Acquire
    // therefore need two of Release: after the first Ann is still refused, after the second she
    // gets the record. The third Release has nothing left to give back and must not upset the
    // count.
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
    // Success empties the holder, which still has the name from the refusal above.
    EXPECT_TRUE(ann->Acquire(record, &holder));
    EXPECT_EQ(holder, "");
    EXPECT_FALSE(bob->Acquire(record, nullptr));

    // Locks of the kind "use" are shared, so both users get this one. Ann's write lock on the same
    // list and record doesn't stand in Bob's way either, since the kinds are kept apart.
    const LockKey use{LockKind::use, 7, 12};
    EXPECT_TRUE(ann->Acquire(use, nullptr));
    EXPECT_TRUE(bob->Acquire(use, nullptr));
}

TEST_F(LocksTest, LeavingGivesEverythingBack) {
    auto ann = Join("Ann"), bob = Join("Bob");
    EXPECT_TRUE(bob->Acquire(record, nullptr));
    // Destroying the object is how a user leaves. Bob hasn't released his lock, so leaving has to
    // do it for him.
    bob.reset();
    EXPECT_EQ(ann->CountUsers(), 1);
    EXPECT_TRUE(ann->Acquire(record, nullptr));
    ann.reset();
    EXPECT_FALSE(Exists("-users") || Exists("-journal"));
}

TEST_F(LocksTest, AKilledProgramLeavesNothingLocked) {
    OtherProgram other([&](int pipe) {
        auto bob = Join("Bob");
        OtherProgram::Tell(pipe, bob->Acquire(record, nullptr));
        // Bob stays here with his lock until his program is killed, so his destructor doesn't get
        // to give it back.
        pause();
    });
    // The 1 is Bob's successful Acquire. Ann joins after it, when the record is already his.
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

TEST_F(LocksTest, HoldOnAFullDiskToo) {
    // With the disk full, the locks still keep the users apart, but the holder's name isn't to be
    // had: Bob is told of "another user" instead of Ann.
    const FullDisk full(0);
    auto ann = Join("Ann"), bob = Join("Bob");
    EXPECT_TRUE(ann->Acquire(record, nullptr));
    EXPECT_FALSE(bob->Acquire(record, &holder));
    EXPECT_EQ(holder, "another user");
    ann->Release(record);
    EXPECT_TRUE(bob->Acquire(record, nullptr));
}

// A list is asked about as a whole, and no lock is taken for that of a neighbour.
TEST_F(LocksTest, EachStandsForItself) {
    auto ann = Join("Ann"), bob = Join("Bob");
    // These keys lie at the edges of their lists: the highest possible record of list 7 is
    // followed by record 0 of list 8, and the feature has a negative number.
    const LockKey taken[] = {{LockKind::write, 0, 1},
                             {LockKind::write, 7, mostRecords},
                             {LockKind::write, 8, 0},
                             {LockKind::feature, -1},
                             {LockKind::list, 7}};
    for (const LockKey& key : taken) EXPECT_TRUE(ann->Acquire(key, nullptr));
    for (const LockKey& key : taken) {
        EXPECT_EQ(bob->HeldByOther(key), "Ann");
        // Asking for any record of a list finds the one lock that is held within it.
        EXPECT_EQ(bob->HeldByOther({key.kind, key.list, LockKey::anyRecord}), "Ann");
        EXPECT_EQ(ann->HeldByOther(key), "");
    }
    // Every key here is next to a taken one or shares its number: record 1 of list 8 beside record
    // 0, list 7 of another kind, feature 0 beside -1.
    for (const LockKey& free : {LockKey{LockKind::write, 1, LockKey::anyRecord},
                                {LockKind::write, 6, LockKey::anyRecord},
                                {LockKind::write, 7, mostRecords - 1},
                                {LockKind::write, 8, 1},
                                {LockKind::internal, 7, LockKey::anyRecord},
                                {LockKind::feature, 0},
                                {LockKind::list, 8}}) {
        EXPECT_EQ(bob->HeldByOther(free), "");
    }
}

TEST_F(LocksTest, WhoKeepsTheUsersFileLockedHoldsNobodyUpForLong) {
    auto ann = Join("Ann");
    const int file = open((path + "-users").c_str(), O_RDWR);
    // The braces zero the start and the origin of the range, so together with the length of 1 the
    // first byte of the file is locked.
    struct flock gate {};
    gate.l_type = F_WRLCK;
    gate.l_len = 1;
    ASSERT_EQ(fcntl(file, F_SETLK, &gate), 0);
    Util::Status status;
    EXPECT_EQ(DBMgr::JoinUsers(path, "Ben", status), nullptr);
    EXPECT_NE(status.GetMessage().find("keeps the file locked"), std::string::npos);
    // Closing the descriptor drops the process's fcntl lock on the file, and Ben can join at once.
    close(file);
    EXPECT_TRUE(Join("Ben"));
}

// Two users must never both get a lock, whatever becomes of the file that knows them.
TEST_F(LocksTest, ALostFileNeverLetsTwoIn) {
    auto ann = Join("Ann");
    // Ann still has the removed file open, while Bob finds none at the path and starts a new one.
    // Their locks would then be in different files, so Ann must be refused although nobody holds
    // the record. The holder stays empty for the same reason.
    std::filesystem::remove(path + "-users");
    auto bob = Join("Bob");
    EXPECT_FALSE(ann->Acquire(record, &holder));
    EXPECT_NE(ann->GetStatus().GetMessage().find("was moved"), std::string::npos);
    EXPECT_EQ(holder, "");
    // The user of the lost file doesn't take away that of the others.
    ann.reset();
    auto carol = Join("Carol");
    // Bob and Carol, so Ann's leaving has not removed the new file.
    EXPECT_EQ(carol->CountUsers(), 2);
    EXPECT_TRUE(bob->Acquire(record, nullptr));
    EXPECT_FALSE(carol->Acquire(record, &holder));
    EXPECT_EQ(holder, "Bob");
}

}  // namespace
