#include "platform/basekit/ops.h"

#include <cstdio>
#include <utility>

namespace Util::Ops {

namespace {

LogHandler logHandler;
VerifyHandler verifyHandler;

}  // namespace

void MessageFunctor(int level, int eventType, const std::string& text) {
    if (logHandler) {
        logHandler(level, eventType, text);
    } else if (level >= 4) {
        std::fprintf(stderr, "orvanta: %s\n", text.c_str());
    }
}

bool Verify(bool condition, const char* text, std::source_location where) {
    if (condition) return true;
    Log(hardError, std::string("Check failed: ") + text + " (" + where.function_name() + ", line " +
                       std::to_string(where.line()) + ")");
    return verifyHandler && verifyHandler(text, where);
}

LogHandler SetLogHandler(LogHandler handler) {
    return std::exchange(logHandler, std::move(handler));
}

VerifyHandler SetVerifyHandler(VerifyHandler handler) {
    return std::exchange(verifyHandler, std::move(handler));
}

}  // namespace Util::Ops
