// Approval broadcasts: an operation that other modules may veto asks every approver of its tag
// type. Deriving from Approve<Tag> registers an approver for as long as it lives. The first
// refusal decides; where nobody is registered, everything is approved.
#pragma once

#include "platform/basekit/status.h"
#include "platform/toolbench/subscriber_list.h"

class ApprovalBase;
using ApproveLinkedList = SubscriberList<ApprovalBase*>;

class ApprovalBase {
  public:
    ApprovalBase() = default;
    ApprovalBase(const ApprovalBase&) = delete;
    ApprovalBase& operator=(const ApprovalBase&) = delete;
    virtual ~ApprovalBase() = default;
    virtual void ApprovePasser(Util::Status& status, const void* tag) = 0;

  protected:
    static Util::Status ApproveHelper(ApproveLinkedList& approvers, const void* tag) {
        Util::Status status;
        approvers.ForEach([&](ApprovalBase* approver) {
            if (status.Succeeded()) approver->ApprovePasser(status, tag);
        });
        return status;
    }
};

template <class Tag>
class Approve : public ApprovalBase {
  public:
    static Util::Status ApproveAll(const Tag* tag) { return ApproveHelper(Approvers(), tag); }

    void ApprovePasser(Util::Status& status, const void* tag) override {
        OnApprove(status, static_cast<const Tag*>(tag));
    }
    // Refuses by giving `status` a negative code.
    virtual void OnApprove(Util::Status& status, const Tag* tag) = 0;

  protected:
    Approve() { Approvers().Add(this); }
    ~Approve() override { Approvers().Remove(this); }

  private:
    static ApproveLinkedList& Approvers() {
        // Never destroyed: static approvers leave it while the program ends.
        static auto& approvers = *new ApproveLinkedList;
        return approvers;
    }
};
