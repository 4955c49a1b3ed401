// The listeners of one field of an element. A setter tells all of them but its caller.
#pragma once

#include "platform/toolbench/functor.h"
#include "platform/toolbench/subscriber_list.h"

class CSimpleAdvisorSite {
  public:
    void Advise(CBFunctor0 listener) { m_listeners.Add(listener); }
    void Unadvise(CBFunctor0 listener) { m_listeners.Remove(listener); }
    void AdviseAllExcept(CBFunctor0 sender) {
        m_listeners.ForEach([&](const CBFunctor0& listener) {
            if (listener && !(listener == sender)) listener();
        });
    }

  private:
    SubscriberList<CBFunctor0> m_listeners;
};
