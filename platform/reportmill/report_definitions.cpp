/*
 * Knows the layout of stored definitions and keeps them as bytes in one table. AppendChunk builds
 * a list of chunks, GetChunks finds the stretch that holds one, and WalkChunks steps through it
 * until the end chunk or something that doesn't fit; IsSound judges a definition by such a walk.
 * Reading and writing records doesn't look into the bytes, so callers have to check what they
 * read.
 */
#include "platform/reportmill/report_definitions.h"

#include <algorithm>

#include "platform/filewarden/company_file.h"
#include "platform/filewarden/record_numbers.h"

namespace {

constexpr std::uint16_t chunkTag = 0x5744;
constexpr std::size_t kindAt = 2, lengthAt = 4;

const DBMgr::TableDefinition table(
    "CREATE TABLE IF NOT EXISTS report_definitions (id INTEGER PRIMARY KEY, bytes BLOB NOT NULL)");
const DBMgr::NumberedTable numbered("report_definitions");

}  // namespace

namespace ReportFormat {

std::string GetName(std::span<const std::uint8_t> definition) {
    // The name ends at byte 84; anything shorter has no name.
    if (definition.size() < nameAt + nameSize) return {};
    const char* name = reinterpret_cast<const char*>(&definition[nameAt]);
    // Takes at most 79 bytes, even when no zero ends the name.
    return {name, strnlen(name, nameSize - 1)};
}

std::span<std::uint8_t> GetChunks(ReportBytes& definition, std::size_t header) {
    // The least of the three counts. With a header of 98, a definition that claims 500 bytes but
    // has 300 gives bytes 98 to 299, and one that claims 50 gives none. The result points into
    // `definition`, which must not be resized meanwhile.
    const std::size_t end =
        std::min({std::size_t{Get<std::uint16_t>(definition, sizeAt)}, definition.size(), longest});
    return std::span(definition).first(end).subspan(std::min(header, end));
}

void AppendChunk(ReportBytes& bytes, std::int16_t kind, std::span<const std::uint8_t> data) {
    const std::size_t at = bytes.size();
    bytes.resize(at + chunkHeaderSize);
    Put(bytes, at, chunkTag);
    Put(bytes, at + kindAt, kind);
    // The length is signed, so `data` must not be longer than 32,767 bytes.
    Put(bytes, at + lengthAt, static_cast<std::int16_t>(data.size()));
    bytes.insert(bytes.end(), data.begin(), data.end());
}

WalkEnd WalkChunks(std::span<std::uint8_t> chunks, const std::function<void(Chunk&)>& visit) {
    std::size_t at = 0;
    while (at + chunkHeaderSize <= chunks.size() && Get<std::uint16_t>(chunks, at) == chunkTag) {
        const auto length = Get<std::int16_t>(chunks, at + lengthAt);
        // A chunk with a negative length, or one that reaches beyond the end, stops the walk
        // before it is visited.
        if (length < 0 || at + chunkHeaderSize + length > chunks.size()) break;
        Chunk chunk{Get<std::int16_t>(chunks, at + kindAt),
                    chunks.subspan(at + chunkHeaderSize, length)};
        visit(chunk);
        // Stores the kind that the visitor may have set. The data needs no such step, because the
        // visitor gets the bytes themselves and not a copy.
        Put(chunks, at + kindAt, chunk.kind);
        at += chunkHeaderSize + length;
        // Tests the kind as it is after the visit, so a visitor that sets it to 0 ends the walk
        // there. The size includes this last chunk, which takes 6 bytes when it has no data.
        if (chunk.kind == endChunk) return {true, at};
    }
    return {false, at};
}

// Takes a copy because the walk needs bytes that it can write to.
bool IsSound(ReportBytes definition) {
    return definition.size() <= longest &&
           Get<std::uint16_t>(definition, sizeAt) == definition.size() &&
           WalkChunks(GetChunks(definition, headerSize), [](Chunk&) {}).isComplete;
}

}  // namespace ReportFormat

Util::Status ReadReportDefinition(std::uint32_t recNum, ReportBytes& bytes) {
    DBMgr::Statement row =
        DBMgr::Prepare("SELECT bytes FROM report_definitions WHERE id = ?", {recNum});
    // No row gives an empty span, so `bytes` is emptied and the status alone doesn't tell that the
    // record is missing.
    const auto stored = row.Next() ? row.GetBytes(0) : std::span<const std::byte>();
    const auto* start = reinterpret_cast<const std::uint8_t*>(stored.data());
    bytes.assign(start, start + stored.size());
    return row.GetStatus();
}

Util::Status WriteReportDefinition(std::uint32_t& recNum, const ReportBytes& bytes) {
    DBMgr::DMTransactionHelper transaction;
    Util::Status status = transaction.GetStatus();
    std::int64_t number = recNum;
    // Only a new record gets a number issued, and that within the transaction that stores it.
    if (status.Succeeded() && number == 0) status = numbered.IssueNumber(number);
    if (status.Failed()) return status;
    // A number that is already there gets its bytes replaced, so this one statement serves new and
    // old records.
    DBMgr::Statement row = DBMgr::Prepare(
        "INSERT INTO report_definitions (id, bytes) VALUES (?, ?)"
        " ON CONFLICT (id) DO UPDATE SET bytes = excluded.bytes",
        {number});
    row.BindBytes(2, std::as_bytes(std::span(bytes)));
    row.RunInTransaction();
    status = transaction.Commit();
    // Set only after the commit, so a failed write leaves the caller's number as it was.
    if (status.Succeeded()) recNum = static_cast<std::uint32_t>(number);
    return status;
}

// Succeeds as well when there is no such record.
Util::Status RptMemDeleteRec(std::uint32_t recNum) {
    return DBMgr::Prepare("DELETE FROM report_definitions WHERE id = ?", {recNum}).Run();
}

Util::Status GetReportDefinitions(std::vector<std::uint32_t>& recNums) {
    DBMgr::Statement rows = DBMgr::Prepare("SELECT id FROM report_definitions ORDER BY id");
    while (rows.Next()) recNums.push_back(static_cast<std::uint32_t>(rows.GetInt(0)));
    return rows.GetStatus();
}

ReportBlobState VerifyMemReportBlobData(std::uint32_t recNum, std::uint16_t size) {
    ReportBytes bytes;
    if (ReadReportDefinition(recNum, bytes).Failed()) return blobUnreadable;
    // Has to come before the last test, where no bytes would count as corrupted.
    if (bytes.empty()) return blobMissing;
    // `size` is what the caller knows of the record, such as the size that RptMemBuildAndSave gave
    // it. Bytes that are sound in themselves still count as corrupted when it differs.
    return bytes.size() == size && ReportFormat::IsSound(bytes) ? blobSound : blobCorrupted;
}
