// The outside service that can keep a company's stock in its place. The application connects to it.
#pragma once

#include <cstdint>
#include <string>

#include "platform/formsmith/messages.h"
#include "platform/frontdesk/texts.h"

class KestraneInventory {
  public:
    static bool IsKestraneEnabled() { return s_isEnabled; }
    static void SetKestraneEnabled(bool enabled) { s_isEnabled = enabled; }
    // Tells a person that an opening stock is entered at the service.
    static void KestraneNewItemQohMsg() {
        constexpr int keptOutside = 2840;
        OVWarnMsgO(Text(Strings::furtherRefusals, keptOutside).c_str());
    }

    // By which the service knows a record: its number, and when it was made.
    static std::string GetTxnId(int recNum, std::int64_t timeStamp) {
        return std::to_string(recNum) + '-' + std::to_string(timeStamp);
    }

  private:
    static inline bool s_isEnabled = false;
};
