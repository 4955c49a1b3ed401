/*
 * Remembers for each user which numbered messages are done with, and shows the others. The three
 * ways of showing one check the record first and differ in what writes it: a notice needs the
 * second button, an offer any answer, and a question a yes.
 */
#include "platform/commandhub/one_time_messages.h"

#include <cstdint>

#include "platform/filewarden/company_file.h"
#include "platform/formsmith/form_events.h"
#include "platform/formsmith/messages.h"
#include "platform/formsmith/screen.h"
#include "platform/hostframe/users.h"

namespace {

const DBMgr::TableDefinition table(
    "CREATE TABLE IF NOT EXISTS messages_asked (user_id INTEGER NOT NULL, number INTEGER NOT NULL,"
    " PRIMARY KEY (user_id, number))");

}  // namespace

bool OneTimeMessageAsked(int number, const PrefsTag*) {
    return DBMgr::Prepare("SELECT 1 FROM messages_asked WHERE user_id = ? AND number = ?",
                          {GetCurrentUserID(), number})
        .Next();
}

void SetOneTimeMessageAsked(int number) {
    DBMgr::Prepare(
        "INSERT INTO messages_asked (user_id, number) VALUES (?, ?) ON CONFLICT DO NOTHING",
        {GetCurrentUserID(), number})
        .Run()
        .LogFailure();
}

void OneTimeNotice(int number, const char* text) {
    constexpr int dontShowAgain = 2413;
    if (OneTimeMessageAsked(number)) return;
    const std::string told = text ? text : OVMessage(number).GetText();
    const std::vector buttons{ButtonText(buttonOK), OVMessage(dontShowAgain).GetText()};
    // OK is button 0 and leaves no record, so the notice comes back next time.
    if (ShowMessage({ScreenMessage::information, "", told, buttons, 0, {}}) != 0)
        SetOneTimeMessageAsked(number);
}

bool OneTimeOffer(int number, const char* text) {
    // False also means that the offer was answered earlier, whichever way.
    if (OneTimeMessageAsked(number)) return false;
    const bool isTaken = OVConfirmMsgO("", text ? OVMessage(text) : OVMessage(number));
    SetOneTimeMessageAsked(number);
    return isTaken;
}

int OneTimeMessage(HINSTANCE, int number, void*, const char* text) {
    if (OneTimeMessageAsked(number)) return 1;
    // Returning before the record is written makes the question come up again after a no.
    if (!OVConfirmMsgO("", text ? OVMessage(text) : OVMessage(number))) return 0;
    SetOneTimeMessageAsked(number);
    return 1;
}
