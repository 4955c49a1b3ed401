// What has become of a record that was written in a transaction: the list cache tells it to whoever
// has asked to watch it.
#pragma once

#include <cstdint>

struct WriteFate {
    std::int64_t written;  // the state of the record in the file, see ListStore
    enum State : std::uint8_t { open, stored, lost } state = open;
};
