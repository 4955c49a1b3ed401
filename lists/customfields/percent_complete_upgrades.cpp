// The pairs of older company files. Each record lies among the old records, under the number of its
// file: a count of 16 bits and then the pairs, each with two ids and an amount of six bytes. Before
// version 550 an id has 16 bits, and from then on 32. The low byte comes first.
#include <cstring>
#include <map>
#include <span>

#include "lists/customfields/percent_complete.h"
#include "platform/filewarden/company_file.h"
#include "platform/frontdesk/texts.h"
#include "platform/rollbook/upgrade_approval.h"

namespace {

constexpr unsigned long firstWithWideIds = 550, firstWithDecimals = 700;

using Bytes = std::vector<std::byte>;
using Count = std::int16_t;

#pragma pack(push, 1)
template <class Id>
struct OldPair {
    Id first, second;
    unsigned char value[6];
};
#pragma pack(pop)
using NarrowPair = OldPair<std::int16_t>;
using WidePair = OldPair<std::int32_t>;

// False when the bytes aren't of that layout.
template <class Pair>
bool Unpack(const Bytes& bytes, EdListPairValueMgr& pairs) {
    pairs.ClearEntries();
    Count count = 0;
    if (bytes.size() < sizeof count) return false;
    std::memcpy(&count, bytes.data(), sizeof count);
    if (count < 0 || bytes.size() != sizeof count + count * sizeof(Pair)) return false;
    for (std::size_t at = sizeof count; at < bytes.size(); at += sizeof(Pair)) {
        Pair pair;
        std::memcpy(&pair, &bytes[at], sizeof pair);
        BalType value;
        value.SetFromLegacy6Bytes(pair.value);
        pairs.SetValue(pair.first, pair.second, value);
    }
    return true;
}

bool Succeeded(const Util::Status& status) {
    status.LogFailure();
    return status.Succeeded();
}

bool RemoveOldRecord(int file, int recNum) {
    return Succeeded(
        DBMgr::Prepare("DELETE FROM old_records WHERE list = ? AND recnum = ?", {file, recNum})
            .Run());
}

bool WriteWidePairs(const EdListPairValueMgr& pairs, int recNum) {
    const auto count = static_cast<Count>(pairs.GetEntries().size());
    if (count == 0) return RemoveOldRecord(pairs.GetFileNumber(), recNum);
    Bytes bytes;
    const auto append = [&](const auto& part) {
        for (const std::byte each : std::as_bytes(std::span(&part, 1))) bytes.push_back(each);
    };
    append(count);
    for (const EdListPairValue& entry : pairs.GetEntries()) {
        WidePair pair{entry.first, entry.second, {}};
        if (!entry.value.GetLegacy6Bytes(pair.value)) return false;
        append(pair);
    }
    DBMgr::Statement update =
        DBMgr::Prepare("UPDATE old_records SET bytes = ?3 WHERE list = ?1 AND recnum = ?2",
                       {pairs.GetFileNumber(), recNum});
    update.BindBytes(3, bytes);
    return Succeeded(update.Run());
}

// Stops at the first record for which `upgrade` answers false.
bool UpgradeEach(EdListPairValueMgr& pairs, const auto& upgrade) {
    DBMgr::Statement stored = DBMgr::Prepare("SELECT recnum, bytes FROM old_records WHERE list = ?",
                                             {pairs.GetFileNumber()});
    std::map<int, Bytes> records;
    while (stored.Next()) {
        const std::span<const std::byte> bytes = stored.GetBytes(1);
        records[static_cast<int>(stored.GetInt(0))].assign(bytes.begin(), bytes.end());
    }
    bool succeeded = Succeeded(stored.GetStatus());
    for (const auto& [recNum, bytes] : records) succeeded = succeeded && upgrade(recNum, bytes);
    pairs.ClearEntries();
    return succeeded;
}

class WithTheLists final : Approve<ApproveDataUpgrade> {
    void OnApprove(Util::Status& status, const ApproveDataUpgrade* file) override {
        constexpr int notUpgraded = 3;
        if (PercentCompleteMgr::UpdatePercentCompleteMgr(file->m_fileVersion)) return;
        status = Util::Status(Result::fail, Text(Strings::listReview, notUpgraded));
    }
} withTheLists;

}  // namespace

bool EdListPairValueMgr::UpgradeWideIds() {
    return UpgradeEach(*this, [this](int recNum, const Bytes& bytes) {
        // An earlier try may have got past this record.
        return Unpack<NarrowPair>(bytes, *this) ? WriteWidePairs(*this, recNum)
                                                : Unpack<WidePair>(bytes, *this);
    });
}

bool EdListPairValueMgr::UpgradeValueKind() {
    return UpgradeEach(*this, [this](int recNum, const Bytes& bytes) {
        return Unpack<WidePair>(bytes, *this) && Succeeded(WriteRecord(recNum)) &&
               RemoveOldRecord(GetFileNumber(), recNum);
    });
}

unsigned char PercentCompleteMgr::UpdatePercentCompleteMgr(unsigned long fileVersion) {
    if (fileVersion >= firstWithDecimals) return true;
    PercentCompleteMgr pairs;
    return (fileVersion >= firstWithWideIds || pairs.UpgradeWideIds()) && pairs.UpgradeValueKind();
}
