#include "platform/formsmith/screen.h"

#include <utility>

#include "platform/basekit/ops.h"
#include "platform/formsmith/pending_warnings.h"
#include "platform/hostframe/modes.h"

namespace {

Screen* installed = nullptr;

}  // namespace

Screen* SetScreen(Screen* screen) { return std::exchange(installed, screen); }
// Nobody sits before a program that serves others.
Screen* GetScreen() { return IsServerMode(true) ? nullptr : installed; }

std::string& LastUnseenMessage() {
    static std::string text;
    return text;
}

std::size_t ShowMessage(const ScreenMessage& message) {
    if (Screen* screen = GetScreen()) return screen->Show(message);
    LastUnseenMessage() = message.text;
    const bool isError = message.kind == ScreenMessage::error;
    Util::Ops::MessageFunctor(isError ? Util::Ops::error : Util::Ops::warning,
                              Util::Ops::platformEvent, message.text);
    return message.safe;
}
