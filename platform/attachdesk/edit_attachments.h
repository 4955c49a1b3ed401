// The command "Attach" of list windows.
#pragma once

#include "platform/attachdesk/attachments.h"

// Lets a person attach documents and remove them; the element notes whether it has any left.
inline void EditAttachments(CAbstractEdListElement& element) {
    if (element.IsNotValid()) return;
    bool hasAttachments = element.GetHasAttachments();
    AttachDialogForm::Display(ContextInfo(element), hasAttachments);
    if (hasAttachments != element.GetHasAttachments()) {
        element.LockAndChangeAttachmentStatus(hasAttachments);
    }
}
