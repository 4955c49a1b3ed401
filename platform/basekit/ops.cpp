/*
 * Passes log lines and failed checks to exchangeable handlers, or to the defaults where none is
 * installed. Verify logs a failure before it asks its handler, so the line is written even if the
 * handler lets the check pass.
 */
#include "platform/basekit/ops.h"

#include <algorithm>
#include <cstdio>
#include <utility>

#include "platform/basekit/codepage.h"

namespace Util::Ops {

namespace {

LogHandler logHandler;
VerifyHandler verifyHandler;

}  // namespace

void MessageFunctor(int level, int eventType, const std::string& text) {
    if (logHandler) {
        logHandler(level, eventType, text);
    } else if (level >= 4) {
        // Names of elements are as the program holds them, those of files as the system does.
        std::string safe;
        if (CodePage::FromUtf8(text, safe) == CodePage::Conversion::invalid) safe = text;
        // Controls are replaced in the 8-bit form, since UTF-8 uses such bytes within characters:
        // 0x81 is the second byte of a capital A with acute.
        std::ranges::replace_if(safe, CodePage::IsControl, '?');
        std::fprintf(stderr, "orvanta: %s\n", CodePage::ToUtf8(safe).c_str());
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
