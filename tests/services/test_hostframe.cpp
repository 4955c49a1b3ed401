/*
 * Checks messages that wait until an operation is over, and how the program notices other users of
 * a company file. Creating an AppMsg queues it, and ProcessAll runs those waiting at that moment.
 * The Modes tests join a second user to the open file and watch MultiUserMode.
 */
#include <memory>
#include <stop_token>
#include <thread>
#include <vector>

#include "platform/filewarden/locks.h"
#include "platform/hostframe/app_msg.h"
#include "platform/hostframe/modes.h"
#include "platform/toolbench/single_user.h"
#include "tests/store/company.h"

namespace {

struct Note : AppMsg {
    Note(std::vector<int>& into, int which, bool again = false)
        : log(into), number(which), queueAnother(again) {}
    void ProcessMsg() override {
        log.push_back(number);
        // The new message gets the number plus 10, so 1 queues 11.
        if (queueAnother) new Note(log, number + 10);
    }
    std::vector<int>& log;
    int number;
    bool queueAnother;
};

TEST(AppMsg, RunsOnceInOrderAfterTheOperation) {
    std::vector<int> log;
    new Note(log, 1, true);
    auto dropped = std::make_unique<Note>(log, 2);
    new Note(log, 3);
    // A message destroyed before its turn drops out of the queue, so 2 is never logged. The 11
    // queued while 1 runs waits for the next pass, and a pass with nothing to do returns false.
    dropped.reset();
    EXPECT_TRUE(log.empty());
    EXPECT_TRUE(AppMsg::ProcessAll());
    EXPECT_EQ(log, (std::vector{1, 3}));
    EXPECT_TRUE(AppMsg::ProcessAll());
    EXPECT_EQ(log, (std::vector{1, 3, 11}));
    EXPECT_FALSE(AppMsg::ProcessAll());
}

using Modes = CompanyTest;

TEST_F(Modes, SeveralUsersAreNoticed) {
    EXPECT_FALSE(MultiUserMode());
    Util::Status status;
    const auto other = DBMgr::JoinUsers(path, "Grace", status);
    ASSERT_TRUE(other) << status.GetMessage();
    EXPECT_TRUE(MultiUserMode());
    DBMgr::DBManager::Close();
    EXPECT_FALSE(MultiUserMode());
}

TEST_F(Modes, WhoIsTurnedAwayIsNoUser) {
    ASingleUserOnlyFeature alone;
    ASSERT_TRUE(alone.AcquireLock(ASingleUserOnlyFeature::mergeElements));
    // Declared after the lock, so the thread is stopped and joined before the lock is released. A
    // user who is refused must not be counted even for a moment, hence the many readings
    // meanwhile.
    std::jthread grace([&](const std::stop_token& stop) {
        for (Util::Status status; !stop.stop_requested();) {
            EXPECT_FALSE(DBMgr::JoinUsers(path, "Grace", status));
        }
    });
    int noticed = 0;
    for (int times = 0; times < 20'000; ++times) noticed += MultiUserMode();
    EXPECT_EQ(noticed, 0);
}

}  // namespace
