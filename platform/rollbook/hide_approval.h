// Asks the other modules whether an element may become inactive, or active again. A refusal can
// carry the result code to answer as the long attribute "HRESULT".
#pragma once

#include "platform/toolbench/approve.h"

class CAbstractEdListElement;

struct ApproveHideEdListElement {
    const CAbstractEdListElement* m_element;
    bool m_hide;

    Util::Status ApproveAll() const { return Approve<ApproveHideEdListElement>::ApproveAll(this); }
};
