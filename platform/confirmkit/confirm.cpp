#include "platform/confirmkit/confirm.h"

#include "platform/formsmith/messages.h"
#include "platform/frontdesk/main_window.h"
#include "platform/hostframe/modes.h"

BOConfirmType EDLConfirm::Ask(Question question) {
    constexpr int texts = 4950;
    if (m_answers[question] != confirmCancel) return m_answers[question];
    if (IsServerMode(true)) return confirmNo;
    char title[256], text[256];
    GetIndStringC(GetOVWinInstance(), texts, 0, title);
    GetIndStringC(GetOVWinInstance(), texts, question + 1, text);
    return OVConfirmMsgO(title, text) ? confirmYes : confirmNo;
}
