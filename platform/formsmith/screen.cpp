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
    Util::Ops::MessageFunctor(message.kind == ScreenMessage::error ? 4 : 3, 0, message.text);
    return message.safe;
}
