/*
 * Logs a listed message as a hard error with its value, then shows the user the message alone. The
 * fatal variant does the same with value 0.
 */
#include "platform/toolbench/errors.h"

#include <string>

#include "platform/basekit/ops.h"
#include "platform/formsmith/messages.h"
#include "platform/frontdesk/main_window.h"

void ErrorHandler(int list, int entry, long value) {
    const std::string message = Text(list, entry);
    Util::Ops::Log(Util::Ops::hardError, (message + " (" + std::to_string(value) + ")").c_str());
    OVWarnMsgO(message.c_str());
}

void FatalErrorHandler(int list, int entry) { ErrorHandler(list, entry); }
