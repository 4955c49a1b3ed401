/*
 * Subscribers join by being constructed and leave by being destroyed, and NotifyAll reaches those
 * alive; CSimpleAdvisorSite instead keeps entries of object and method that callers add and
 * remove.
 */
#include <gtest/gtest.h>

#include <memory>
#include <vector>

#include "platform/toolbench/advisor_site.h"
#include "platform/toolbench/notify.h"

namespace {

struct Ping {
    int value;
};

struct Listener : CNotify<Ping> {
    std::vector<int> heard;
    std::unique_ptr<Listener>* dropOnNotify = nullptr;
    void OnNotify(const Ping* ping) override {
        heard.push_back(ping->value);
        // The pointer owns another listener, so this destroys a subscriber in the middle of
        // NotifyAll. In the second round it is already empty and the reset does nothing.
        if (dropOnNotify) dropOnNotify->reset();
    }
};

TEST(Notify, ReachesSubscribersWhileTheyLive) {
    Listener first;
    {
        Listener second;
        CNotify<Ping>::NotifyAll({1});
        EXPECT_EQ(second.heard, std::vector<int>{1});
    }
    CNotify<Ping>::NotifyAll({2});
    EXPECT_EQ(first.heard, (std::vector<int>{1, 2}));
}

TEST(Notify, ASubscriberMayLeaveDuringTheWalk) {
    Listener first;
    auto second = std::make_unique<Listener>();
    Listener third;
    first.dropOnNotify = &second;
    CNotify<Ping>::NotifyAll({1});
    CNotify<Ping>::NotifyAll({2});
    EXPECT_EQ(second, nullptr);
    EXPECT_EQ(third.heard, (std::vector<int>{1, 2}));
}

struct Counter {
    int calls = 0;
    void Call() { ++calls; }
};

TEST(AdvisorSite, TellsAllButTheSender) {
    Counter a, b;
    CSimpleAdvisorSite site;
    site.Advise({&a, &Counter::Call});
    site.Advise({&b, &Counter::Call});
    site.AdviseAllExcept({&a, &Counter::Call});
    EXPECT_EQ(a.calls, 0);
    EXPECT_EQ(b.calls, 1);
    // An empty entry matches nobody, so both are called: a comes to 1 and b to 2.
    site.AdviseAllExcept({});
    EXPECT_EQ(a.calls, 1);
    site.Unadvise({&b, &Counter::Call});
    site.AdviseAllExcept({});
    EXPECT_EQ(b.calls, 2);
}

}  // namespace
