// Internal checks and the log. A failed check is reported and the program goes on: the answer of
// Verify says whether the caller may continue as if nothing had happened (true) or has to take
// its fallback (false).
#pragma once

#include <functional>
#include <source_location>
#include <string>

namespace Util::Ops {

enum LogLevel : int {
    trace = 0,
    information = 1,
    warning = 3,
    error = 4,  // with the context in which it happened
    hardError = 5,
    cannotContinue = 6,
};
// Whose line it is.
enum LogEvent : int { platformEvent = 0, listEvent = 5, featureEvent = 6 };

void MessageFunctor(int level, int eventType, const std::string& text);
inline void Log(LogLevel level, const std::string& text) { MessageFunctor(level, listEvent, text); }

// True when the condition holds. Otherwise the condition's text is logged and the answer is
// false, unless a handler that is installed lets the check pass.
bool Verify(bool condition, const char* text,
            std::source_location where = std::source_location::current());

using LogHandler = std::function<void(int level, int eventType, const std::string& text)>;
using VerifyHandler = std::function<bool(const char* text, const std::source_location& where)>;

// Each returns the handler that was installed before; an empty handler restores the default
// (the log goes to standard error from level 4 up, failed checks answer false).
LogHandler SetLogHandler(LogHandler handler);
VerifyHandler SetVerifyHandler(VerifyHandler handler);

}  // namespace Util::Ops
