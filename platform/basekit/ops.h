// Internal checks and the log. A failed check is reported and the program goes on: the answer of
// Verify says whether the caller may continue as if nothing had happened (true) or has to take
// its fallback (false).
#pragma once

#include <functional>
#include <source_location>
#include <string>

namespace Util::Ops {

// Levels of log lines: 6 cannot continue, 5 hard error, 4 error with context, 3 warning,
// 1 information, 0 trace.
void MessageFunctor(int level, int eventType, const std::string& text);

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
