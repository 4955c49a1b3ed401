// What the lists do alike when they judge a move.
#pragma once

#include "platform/formsmith/messages.h"
#include "platform/rollbook/notifications.h"

// Whether the other modules let the element be moved.
inline bool IsMoveApproved(const CAbstractEdListElement& element) {
    auto* moved = const_cast<CAbstractEdListElement*>(&element);
    return ApproveDataEdListElement{ApproveDataEdListElement::move, moved}.ApproveAll().Succeeded();
}

// Tells the person why not, and answers false.
inline bool RefuseMove(const OVMessage& reason) {
    OVWarnMsgO(reason);
    return false;
}
