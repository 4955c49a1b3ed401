// The stored definitions of memorized reports: numbered records of the company file, each a header
// and a list of chunks. A chunk is a tag, its kind and its length, 16 bits each, and then that many
// bytes; one of kind 0 ends the list. All numbers are little-endian.
#pragma once

#include <cstdint>
#include <cstring>
#include <functional>
#include <span>
#include <vector>

#include "platform/basekit/status.h"

using ReportBytes = std::vector<std::uint8_t>;

namespace ReportFormat {

// The headers of today, of the files with short record numbers, and of those up to version 18.
inline constexpr std::size_t headerSize = 98, shortHeaderSize = 96, oldestHeaderSize = 92;
// The places that all three have alike.
inline constexpr std::size_t sizeAt = 2, nameAt = 4, nameSize = 80, delCountAt = 86;
inline constexpr std::size_t longest = 30'000;
inline constexpr std::size_t chunkHeaderSize = 6;
inline constexpr std::int16_t endChunk = 0, columnsChunk = 68;

// What lies beyond the bytes reads as 0, and isn't written.
template <class T>
T Get(std::span<const std::uint8_t> bytes, std::size_t at) {
    T value{};
    if (at + sizeof value <= bytes.size()) std::memcpy(&value, &bytes[at], sizeof value);
    return value;
}
template <class T>
void Put(std::span<std::uint8_t> bytes, std::size_t at, T value) {
    if (at + sizeof value <= bytes.size()) std::memcpy(&bytes[at], &value, sizeof value);
}

std::string GetName(std::span<const std::uint8_t> definition);
// The chunks behind a header of that size, as far as the definition says that it goes.
std::span<std::uint8_t> GetChunks(ReportBytes& definition, std::size_t header);
void AppendChunk(ReportBytes& bytes, std::int16_t kind, std::span<const std::uint8_t> data);

struct Chunk {
    std::int16_t kind;  // a visitor may change it
    std::span<std::uint8_t> data;
};

struct WalkEnd {
    bool isComplete;   // it came to the last chunk, and not to one that is foreign or cut short
    std::size_t size;  // of the chunks that were visited
};
WalkEnd WalkChunks(std::span<std::uint8_t> chunks, const std::function<void(Chunk&)>& visit);

// Whether it is a whole definition in today's format.
bool IsSound(ReportBytes definition);

}  // namespace ReportFormat

// `bytes` is empty when there is no such record.
Util::Status ReadReportDefinition(std::uint32_t recNum, ReportBytes& bytes);
// Record number 0 stands for a new one, which gets the number after the last.
Util::Status WriteReportDefinition(std::uint32_t& recNum, const ReportBytes& bytes);
Util::Status RptMemDeleteRec(std::uint32_t recNum);
// In rising order.
Util::Status GetReportDefinitions(std::vector<std::uint32_t>& recNums);

enum ReportBlobState : int {
    blobSound = 0,
    blobMissing = -1,
    blobCorrupted = -2,
    blobUnreadable = -3,
};
ReportBlobState VerifyMemReportBlobData(std::uint32_t recNum, std::uint16_t size);
