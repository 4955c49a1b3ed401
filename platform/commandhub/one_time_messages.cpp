#include "platform/commandhub/one_time_messages.h"

#include <cstdint>

#include "platform/filewarden/company_file.h"
#include "platform/formsmith/form_events.h"
#include "platform/formsmith/messages.h"
#include "platform/formsmith/screen.h"

namespace {

const DBMgr::TableDefinition table(
    "CREATE TABLE IF NOT EXISTS one_time_messages (number INTEGER PRIMARY KEY)");

}  // namespace

bool OneTimeMessageAsked(int number, const PrefsTag*) {
    return DBMgr::Prepare("SELECT 1 FROM one_time_messages WHERE number = ?", {number}).Next();
}

void SetOneTimeMessageAsked(int number) {
    DBMgr::Prepare("INSERT INTO one_time_messages (number) VALUES (?) ON CONFLICT DO NOTHING",
                   {number})
        .Run()
        .LogFailure();
}

void OneTimeNotice(int number, const char* text) {
    constexpr int dontShowAgain = 2413;
    if (OneTimeMessageAsked(number)) return;
    const std::vector buttons{ButtonText(buttonOK), OVMessage(dontShowAgain).GetText()};
    if (ShowMessage({ScreenMessage::information, "", text, buttons, 0, {}}) != 0)
        SetOneTimeMessageAsked(number);
}

int OneTimeMessage(HINSTANCE, int number, void*, const char* text) {
    if (OneTimeMessageAsked(number)) return 1;
    if (!OVConfirmMsgO("", text ? OVMessage(text) : OVMessage(number))) return 0;
    SetOneTimeMessageAsked(number);
    return 1;
}
