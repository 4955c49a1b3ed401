#include "platform/formsmith/messages.h"

#include <algorithm>
#include <charconv>
#include <map>
#include <ranges>
#include <string_view>
#include <vector>

#include <toml++/toml.h>

#include "platform/basekit/codepage.h"
#include "platform/basekit/ops.h"
#include "platform/basekit/resource_manager.h"
#include "platform/basekit/resources.h"
#include "platform/formsmith/form.h"
#include "platform/formsmith/pending_warnings.h"
#include "platform/formsmith/screen.h"
#include "platform/frontdesk/main_window.h"

namespace {

constexpr int buttonYes = 1;
constexpr int buttonNo = 2;

// A missing text is logged, and replaced by the number that somebody can ask about.
std::string TextOfResource(HINSTANCE module, const char* kind, int number) {
    const toml::table* resource = module ? module->Find(kind, number) : nullptr;
    const auto found = resource ? (*resource)["text"].value<std::string_view>() : std::nullopt;
    if (!found) {
        const std::string name = std::string(kind) + " " + std::to_string(number);
        ReportResourceFault(resource, "There is no text for " + name + ".");
        return "(" + name + ")";
    }
    std::string text;
    CodePage::FromUtf8(*found, text);
    return text;
}

void Tell(ScreenMessage::Kind kind, const OVMessage& message) {
    ShowMessage({kind, {}, message.GetText(), {ButtonText(buttonOK)}, 0, {}});
}

}  // namespace

std::string ButtonText(int number) { return TextOfResource(GetOVWinInstance(), "button", number); }

OVMessage::OVMessage(int number) {
    HINSTANCE module = GetOVWinInstance();
    // Many warnings are also reasons why something can't be saved, and stand among those.
    for (const int list : {Strings::refusals, Strings::furtherRefusals, Strings::moreRefusals}) {
        if (!m_text.empty() || module->Find("message", number)) break;
        Util::TString text;
        if (Util::GetResourceManager().LoadIndexedString(module, list, number, text).Succeeded())
            m_text = text.c_str();
    }
    if (m_text.empty()) m_text = TextOfResource(module, "message", number);
}

void OVInfoMsgO(const OVMessage& message) { Tell(ScreenMessage::information, message); }
void OVWarnMsgO(const OVMessage& message) { Tell(ScreenMessage::warning, message); }

void OVWarnMsgWithHelpO(const char* title, const OVMessage& message, const char* helpAnchor) {
    ShowMessage(
        {ScreenMessage::warning, title, message.GetText(), {ButtonText(buttonOK)}, 0, helpAnchor});
}

namespace {

class FormWarning final : public DelayedWarnMsg {
  public:
    // Those that haven't been shown or passed yet, with their forms.
    static inline std::map<const FormWarning*, const FormWinTag*> waiting;

    FormWarning(FormWinTag* form, const OVMessage& message, short object)
        : DelayedWarnMsg(message), m_form(form), m_object(object) {
        waiting[this] = form;
    }
    ~FormWarning() override { waiting.erase(this); }

    void ProcessMsg() override {
        DelayedWarnMsg::ProcessMsg();
        if (std::ranges::count(FormWinGetOpen(), m_form) > 0) FormWinSelectObj(m_form, m_object, 0);
    }

  private:
    FormWinTag* const m_form;
    const short m_object;
};

}  // namespace

void FormWinDelayedWarnMsg(FormWinTag* form, const OVMessage& message, short object) {
    new FormWarning(form, message, object);
}

bool FormWinHasPendingWarning(const FormWinTag* form) {
    return std::ranges::count(std::views::values(FormWarning::waiting), form) > 0;
}

void FormWinPassPendingWarnings(const FormWinTag* form) {
    std::erase_if(FormWarning::waiting, [=](const auto& one) { return one.second == form; });
}

void OVErrorMsgO(int, const std::source_location& where, const OVMessage& message, bool) {
    Util::Ops::MessageFunctor(Util::Ops::information, Util::Ops::platformEvent,
                              std::string("An error is shown by ") + where.function_name() + ".");
    Tell(ScreenMessage::error, message);
}

bool OVConfirmMsgO(const OVMessage& title, const OVMessage& question) {
    return ShowMessage({ScreenMessage::question,
                        title.GetText(),
                        question.GetText(),
                        {ButtonText(buttonYes), ButtonText(buttonNo)},
                        1,
                        {}}) == 0;
}

int OVActionMessageO(HINSTANCE module, int number) {
    return OVActionMessageWithHelpO(module, number, "");
}

int OVActionMessageWithHelpO(HINSTANCE module, int number, const char* helpAnchor) {
    ScreenMessage message{
        ScreenMessage::question, {}, TextOfResource(module, "action", number), {}, 0, helpAnchor};
    std::vector<int> actions;
    const toml::table* resource = module ? module->Find("action", number) : nullptr;
    if (const toml::table* texts = resource ? (*resource)["actions"].as_table() : nullptr) {
        for (const auto& [key, text] : *texts) {
            const std::string_view digits = key.str();
            std::from_chars(digits.data(), digits.data() + digits.size(), actions.emplace_back());
            CodePage::FromUtf8(text.value_or(std::string_view()), message.buttons.emplace_back());
        }
    }
    if (actions.empty()) message.kind = ScreenMessage::information;
    message.safe = actions.size();
    message.buttons.push_back(ButtonText(actions.empty() ? buttonOK : buttonCancel));
    const std::size_t chosen = ShowMessage(message);
    return chosen < actions.size() ? actions[chosen] : 0;
}

void MU_SUOnlyMessage::ShowMessage() const {
    constexpr int texts = 4970;
    OVWarnMsgO(Text(texts, m_feature).c_str());
}
