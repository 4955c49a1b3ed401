#include "platform/formsmith/screen.h"

#include <utility>

#include "platform/basekit/ops.h"

namespace {

Screen* installed = nullptr;

}  // namespace

Screen* SetScreen(Screen* screen) { return std::exchange(installed, screen); }
Screen* GetScreen() { return installed; }

std::size_t ShowMessage(const ScreenMessage& message) {
    if (installed) return installed->Show(message);
    const bool isError = message.kind == ScreenMessage::error;
    Util::Ops::MessageFunctor(isError ? Util::Ops::error : Util::Ops::warning,
                              Util::Ops::platformEvent, message.text);
    return message.safe;
}
