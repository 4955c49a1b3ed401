// The questions that an item has while it is saved.
#include "platform/basekit/tstring.h"
#include "platform/confirmkit/confirm.h"
#include "platform/formsmith/messages.h"
#include "platform/formsmith/screen.h"
#include "platform/frontdesk/texts.h"
#include "platform/hostframe/modes.h"

namespace {

enum Entry { title = 40, firstQuestion, priceLevelsFollow = 50, billingRatesFollow, bothFollow };

bool HasPerson() { return !IsServerMode(true) && !IsSDKClient(); }

BOConfirmType Tell(Entry entry) {
    if (HasPerson()) OVInfoMsgO(Text(Strings::moreSaveQuestions, entry).c_str());
    return confirmYes;
}

}  // namespace

BOConfirmType EDLConfirm::AskAboutItem(ItemQuestion question, const char* item) {
    constexpr int buttonYes = 1, buttonNo = 2, buttonCancel = 52;
    constexpr BOConfirmType answers[] = {confirmYes, confirmNo, confirmCancel};
    if (m_itemAnswers[question] != confirmCancel) return m_itemAnswers[question];
    if (!HasPerson()) return confirmNo;
    std::vector<std::string> buttons{ButtonText(buttonYes), ButtonText(buttonNo)};
    if (question == postingAccnt || question == cogsAccnt || question == taxAgency) {
        buttons.push_back(ButtonText(buttonCancel));
    }
    const std::size_t last = buttons.size() - 1;
    const std::size_t chosen =
        ShowMessage({ScreenMessage::question,
                     Text(Strings::moreSaveQuestions, title),
                     Text(Strings::moreSaveQuestions, int{firstQuestion} + question, item),
                     buttons,
                     last,
                     {}});
    return answers[std::min(chosen, last)];
}

BOConfirmType EDLConfirm::ConfirmChangeToService() { return AskAboutItem(toService); }
BOConfirmType EDLConfirm::ConfirmChangeToInventoryPart() { return AskAboutItem(toInventoryPart); }
BOConfirmType EDLConfirm::ConfirmChangeToAssembly() { return AskAboutItem(toAssembly); }
BOConfirmType EDLConfirm::ConfirmPriceKindChange() { return AskAboutItem(priceKind); }

BOConfirmType EDLConfirm::ConfirmChangePostingAccnt(const Util::TString& item) {
    return AskAboutItem(postingAccnt, item.c_str());
}

BOConfirmType EDLConfirm::ConfirmChangeCOGSAccnt(const Util::TString& item) {
    return AskAboutItem(cogsAccnt, item.c_str());
}

BOConfirmType EDLConfirm::ConfirmChangeTaxAgency(const Util::TString& item) {
    return AskAboutItem(taxAgency, item.c_str());
}

BOConfirmType EDLConfirm::NotifyPriceChangePriceLevels() { return Tell(priceLevelsFollow); }
BOConfirmType EDLConfirm::NotifyPriceChangeBillingRates() { return Tell(billingRatesFollow); }
BOConfirmType EDLConfirm::NotifyPriceChangeBoth() { return Tell(bothFollow); }
