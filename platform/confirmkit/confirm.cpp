#include "platform/confirmkit/confirm.h"

#include "platform/formsmith/messages.h"
#include "platform/frontdesk/main_window.h"
#include "platform/hostframe/modes.h"

BOConfirmType EDLConfirm::Ask(Question question) {
    constexpr int texts = 4950;
    if (m_answers[question] != confirmCancel) return m_answers[question];
    if (IsServerMode(true)) return confirmNo;
    const std::string title = Text(texts, 0), text = Text(texts, question + 1);
    return OVConfirmMsgO(title.c_str(), text.c_str()) ? confirmYes : confirmNo;
}
