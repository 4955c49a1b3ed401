#pragma once

#include <cstdint>
#include <sstream>
#include <string>

// What names a record to other programs, also after its number has been given to another one.
inline std::string AssembleUniqueID(int recNum, std::int64_t timeStamp) {
    std::ostringstream id;
    id << std::uppercase << std::hex << recNum << '-' << std::dec << timeStamp;
    return id.str();
}
