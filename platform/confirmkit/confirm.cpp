#include "platform/confirmkit/confirm.h"

#include "platform/formsmith/messages.h"
#include "platform/formsmith/screen.h"
#include "platform/frontdesk/main_window.h"
#include "platform/frontdesk/texts.h"
#include "platform/hostframe/modes.h"

BOConfirmType EDLConfirm::Ask(Question question) {
    if (m_answers[question] != confirmCancel) return m_answers[question];
    if (IsServerMode(true)) return confirmNo;
    const std::string title = Text(Strings::saveQuestions, 0),
                      text = Text(Strings::saveQuestions, question + 1);
    return OVConfirmMsgO(title.c_str(), text.c_str()) ? confirmYes : confirmNo;
}

BOConfirmType EDLConfirm::AskToMerge(_BOEDLConfirmMergeType kind, const char* merged,
                                     const char* survivor) {
    constexpr int title = 12, sameName = 13, sameNumber = 17, unreconciles = 18;
    const std::string remarks = std::exchange(m_mergeRemarks, "");
    if (m_answers[merge] != confirmCancel) return m_answers[merge];
    if (IsServerMode(true)) return confirmNo;
    const bool byNumber = kind == mergeSameNumber || kind == mergeSameNumberUnreconciles;
    std::string text = Text(Strings::engine, byNumber ? sameNumber : sameName, merged, survivor);
    if (kind == mergeSameNameUnreconciles || kind == mergeSameNumberUnreconciles) {
        text += " " + Text(Strings::engine, unreconciles, merged);
    }
    text += remarks;
    return OVConfirmMsgO(Text(Strings::engine, title).c_str(), text.c_str()) ? confirmYes
                                                                             : confirmNo;
}

namespace {

int EntryOf(EDLConfirm::Question aboutName) {
    constexpr int sameShipTo = 20, twoTaxNumbers = 131;
    switch (aboutName) {
        case EDLConfirm::mergeWithDupShipTo:
            return sameShipTo;
        case EDLConfirm::takeOtherTaxNumber:
            return twoTaxNumbers;
        default:
            return aboutName - EDLConfirm::vendor1099WithoutTaxID + 1;
    }
}

}  // namespace

// Where there is no screen, nobody says otherwise either.
BOConfirmType EDLConfirm::AskAboutName(Question question, BOConfirmType unattended,
                                       const char* name, const char* detail) {
    if (m_answers[question] != confirmCancel) return m_answers[question];
    if (IsServerMode(true) || !GetScreen()) return unattended;
    const std::string text = Text(Strings::moreSaveQuestions, EntryOf(question), name, detail);
    return OVConfirmMsgO(Text(Strings::moreSaveQuestions, 0).c_str(), text.c_str()) ? confirmYes
                                                                                    : confirmNo;
}

BOConfirmType EDLConfirm::Ask1099VendorWithoutTaxID(const char* name) {
    return AskAboutName(vendor1099WithoutTaxID, confirmNo, name);
}

BOConfirmType EDLConfirm::AskStandardMerchant(const char* name) {
    return AskAboutName(standardMerchant, confirmNo, name);
}

BOConfirmType EDLConfirm::AskZeroCreditLimit(const char* name, const char* currencyCode) {
    const std::string currency = *currencyCode ? std::string(" ") + currencyCode : "";
    return AskAboutName(zeroCreditLimit, confirmYes, name, currency.c_str());
}
