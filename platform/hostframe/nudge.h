// The application leads new users from one window to the next, and is told where they are.
#pragma once

class FormMgrTag;

struct CNotifyNudgeHighlighter {
    const char* m_event;           // such as "ChartOfAccountsClosed"
    FormMgrTag* m_form = nullptr;  // in which something is to be pointed out
};
