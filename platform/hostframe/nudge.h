// The application leads new users from one window to the next, and is told where they are.
#pragma once

struct CNotifyNudgeHighlighter {
    const char* m_event;  // such as "ChartOfAccountsClosed"
};
