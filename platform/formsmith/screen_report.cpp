#include "platform/formsmith/screen_report.h"

#include "platform/formsmith/form_events.h"
#include "platform/formsmith/messages.h"
#include "platform/formsmith/screen.h"

void ShowReport(const ScreenReport& report) {
    if (auto* screen = dynamic_cast<ReportScreen*>(GetScreen())) return screen->ShowReport(report);
    constexpr std::size_t linesAtOnce = 1000;
    std::string text;
    report.read(0, linesAtOnce, [&](const std::string& page, std::size_t) {
        text += page;
        return true;
    });
    if (text.empty()) return;
    ShowMessage({ScreenMessage::information, report.title, text, {ButtonText(buttonOK)}, 0, {}});
}
