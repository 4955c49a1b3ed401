// What has become of a record that was written in a transaction: the list cache tells it to whoever
// has asked to watch it.
#pragma once

#include <cstdint>

struct WriteFate {
    // Of the record in the file, see ListStore: the one that was written, and after a rollback the
    // one that is there again.
    std::int64_t written;
    std::int64_t restored = 0;
    enum State : std::uint8_t { open, stored, lost } state = open;
};
