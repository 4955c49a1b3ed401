#include "platform/toolbench/errors.h"

#include <string>

#include "platform/basekit/ops.h"
#include "platform/formsmith/messages.h"
#include "platform/frontdesk/main_window.h"

void ErrorHandler(int list, int entry, long value) {
    char text[256];
    GetIndStringC(GetOVWinInstance(), list, entry, text);
    const std::string message = text;
    Util::Ops::MessageFunctor(5, 5, (message + " (" + std::to_string(value) + ")").c_str());
    OVWarnMsgO(message.c_str());
}

void FatalErrorHandler(int list, int entry) { ErrorHandler(list, entry); }
