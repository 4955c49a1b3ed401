#include "platform/formsmith/screen_report.h"

#include "platform/formsmith/form_events.h"
#include "platform/formsmith/messages.h"
#include "platform/formsmith/screen.h"

// Nothing to read is no message: why, whoever makes the report has said.
template <class Show>
static void ShowWhole(const ScreenReport& report, Show show) {
    constexpr std::size_t linesAtOnce = 1000;
    std::string text;
    report.read(0, linesAtOnce, [&](const std::string& page, std::size_t) {
        text += page;
        return true;
    });
    if (text.empty()) return;
    show({ScreenMessage::information, report.title, text, {ButtonText(buttonOK)}, 0, {}});
}

void Screen::ShowReport(const ScreenReport& report) {
    ShowWhole(report, [this](const ScreenMessage& whole) { Show(whole); });
}

void ShowReport(const ScreenReport& report) {
    if (Screen* screen = GetScreen()) return screen->ShowReport(report);
    ShowWhole(report, ShowMessage);
}
