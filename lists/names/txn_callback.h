// How the raw records of transactions are stored: each byte combined with its place, so that doing
// it twice undoes it.
#pragma once

#include "platform/toolbench/db_record.h"

class CTxnCallback : public DBCallback {
  public:
    bool Transform(void* buffer, std::int32_t length) override {
        constexpr std::uint8_t pattern = 0xA7;
        for (std::int32_t i = 0; i < length; ++i) {
            static_cast<std::uint8_t*>(buffer)[i] ^= static_cast<std::uint8_t>(i) ^ pattern;
        }
        return true;
    }
    bool Reverse(void* buffer, std::int32_t length) override { return Transform(buffer, length); }
};
