// Typed broadcast notifications. Deriving from CNotify<Data> subscribes an object for as long as
// it lives; NotifyAll calls every subscriber at once, on the caller's thread.
#pragma once

#include "platform/toolbench/subscriber_list.h"

class CNotificationBase {
  public:
    CNotificationBase() = default;
    CNotificationBase(const CNotificationBase&) = delete;
    CNotificationBase& operator=(const CNotificationBase&) = delete;
    virtual ~CNotificationBase() = default;
    virtual void NotifyPasser(const void* data) = 0;
};

template <class Data>
class CNotify : public CNotificationBase {
  public:
    CNotify() { Subscribers().Add(this); }
    ~CNotify() override { Subscribers().Remove(this); }

    void NotifyPasser(const void* data) override { OnNotify(static_cast<const Data*>(data)); }
    virtual void OnNotify(const Data* data) = 0;

    static void NotifyAll(const Data& data) {
        Subscribers().ForEach([&](CNotify* subscriber) { subscriber->NotifyPasser(&data); });
    }

  private:
    static SubscriberList<CNotify*>& Subscribers() {
        // Never destroyed: static subscribers leave it while the program ends.
        static auto& subscribers = *new SubscriberList<CNotify*>;
        return subscribers;
    }
};
