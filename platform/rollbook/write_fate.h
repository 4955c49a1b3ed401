// What has become of a record that was written in a transaction: the list cache tells it to whoever
// has asked to watch it.
#pragma once

#include <cstdint>
#include <memory>

class ELRefCountedData;

struct WriteFate {
    std::int64_t written;  // the state of the record in the file, see RecordTable
    enum State : std::uint8_t { open, stored, lost } state = open;
    // When it is lost: the record as the rollback has put it back, null if that is gone too.
    std::shared_ptr<ELRefCountedData> restored = nullptr;
};
