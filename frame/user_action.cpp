/*
 * Builds one line of key=value parts for a usage event and hands it to LogTrackingEvent. Event
 * "Open" with action "Click" and nothing else gives "Event=Open,UserAction=Click,SessionID=" and
 * the id.
 */
#include "frame/user_action.h"

#include <random>

#include "frame/proxies.h"

namespace {

// A random UUID.
std::string MakeSessionId() {
    std::random_device random;
    // Only each x is replaced; the fixed 4 and 8 mark a random UUID.
    std::string id = "xxxxxxxx-xxxx-4xxx-8xxx-xxxxxxxxxxxx";
    for (char& digit : id) {
        if (digit == 'x') digit = "0123456789abcdef"[random() % 16];
    }
    return id;
}

}  // namespace

void LogUserActionTrackingEvent(int id, const std::string& event, const std::string& action,
                                const std::string& accessPoint, const std::string& parameters) {
    // Made on the first call and then kept, so later events carry the same id.
    static const std::string session = MakeSessionId();
    const auto part = [](const char* key, const std::string& value) {
        return value.empty() ? "" : key + value + ",";
    };
    const std::string text = part("Event=", event) + part("UserAction=", action) +
                             part("AccessPoint=", accessPoint) + part("PARAMS=", parameters) +
                             "SessionID=" + session;
    LogTrackingEvent(id, text.c_str());
}
