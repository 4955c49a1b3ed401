#include "platform/confirmkit/confirm.h"

#include "platform/formsmith/messages.h"
#include "platform/frontdesk/main_window.h"
#include "platform/frontdesk/texts.h"
#include "platform/hostframe/modes.h"

BOConfirmType EDLConfirm::Ask(Question question) {
    constexpr int texts = 4950;
    if (m_answers[question] != confirmCancel) return m_answers[question];
    if (IsServerMode(true)) return confirmNo;
    const std::string title = Text(texts, 0), text = Text(texts, question + 1);
    return OVConfirmMsgO(title.c_str(), text.c_str()) ? confirmYes : confirmNo;
}

BOConfirmType EDLConfirm::AskToMerge(_BOEDLConfirmMergeType kind, const char* merged,
                                     const char* survivor) {
    constexpr int title = 12, sameName = 13, sameNumber = 17, unreconciles = 18;
    if (m_answers[merge] != confirmCancel) return m_answers[merge];
    if (IsServerMode(true)) return confirmNo;
    const bool byNumber = kind == mergeSameNumber || kind == mergeSameNumberUnreconciles;
    std::string text = Text(Strings::engine, byNumber ? sameNumber : sameName, merged, survivor);
    if (kind == mergeSameNameUnreconciles || kind == mergeSameNumberUnreconciles) {
        text += " " + Text(Strings::engine, unreconciles, merged);
    }
    return OVConfirmMsgO(Text(Strings::engine, title).c_str(), text.c_str()) ? confirmYes
                                                                             : confirmNo;
}
