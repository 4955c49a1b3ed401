#include "platform/commandhub/one_time_messages.h"

#include <cstdint>

#include "platform/filewarden/company_file.h"
#include "platform/formsmith/messages.h"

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

int OneTimeMessage(HINSTANCE, int number, void*, const char*) {
    if (OneTimeMessageAsked(number)) return 1;
    if (!OVConfirmMsgO("", number)) return 0;
    SetOneTimeMessageAsked(number);
    return 1;
}
