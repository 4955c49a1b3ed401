#include "lists/memorized/el_mrpt_upgrades.h"

#include <limits>

#include "frame/proxies.h"
#include "lists/jobs/job_type_list.h"
#include "lists/memorized/el_cmrpt.h"
#include "lists/memorized/el_mrpt_groups.h"
#include "platform/eventtally/functions.h"
#include "platform/filewarden/active_file.h"
#include "platform/reportmill/stored_criteria.h"
#include "platform/toolbench/errors.h"
#include "platform/toolbench/kill_switch.h"

using namespace OvEnumerations;
using namespace ReportFormat;

namespace {

// Places in the header of 96 bytes; the one of 92 ends before the flags.
constexpr std::size_t shortCreatedAt = 88, shortFlagsAt = 92, createdAt = 90;
enum HeaderFlag : std::uint32_t { isDeleted = 1, isHidden = 2 };

// A table of columns: a count, two more bytes, and the entries.
constexpr std::size_t firstColumnAt = 4, shortColumnSize = 8, columnSize = 10, columnFlagAt = 6;
constexpr std::size_t criterionSize = 50;

// Kinds of chunks, by the list whose elements they name.
constexpr std::initializer_list<int> accountKinds = {8, 23}, payrollItemKinds = {29, 37, 61};

bool IsKind(const Chunk& chunk, std::initializer_list<int> kinds) {
    return std::ranges::count(kinds, chunk.kind) != 0;
}

// Makes room for criteria that came later: those from `first` on move up.
template <class Number = std::int16_t>
ELUpdateActionTag Renumber(const Chunk& chunk, int first, int by) {
    const auto number = Get<Number>(chunk.data, criterionAt);
    if (number < first || number > std::numeric_limits<Number>::max() - by) return updateUnchanged;
    Put(chunk.data, criterionAt, static_cast<Number>(number + by));
    return updateChanged;
}

std::size_t CountColumns(std::span<const std::uint8_t> table, std::size_t entrySize) {
    const std::size_t count = Get<std::uint16_t>(table, 0);
    return table.size() == firstColumnAt + count * entrySize ? count : count + 1;
}

enum class PassEnd { done, notConverted, notWritten };

// Has `convert` change the chunks of every definition, and writes those in which it did.
PassEnd RunPass(std::size_t header, const std::function<ELUpdateActionTag(Chunk&)>& convert) {
    std::vector<std::uint32_t> recNums;
    if (GetReportDefinitions(recNums).Failed()) return PassEnd::notWritten;
    for (std::uint32_t recNum : recNums) {
        ReportBytes definition;
        if (ReadReportDefinition(recNum, definition).Failed()) return PassEnd::notWritten;
        bool isChanged = false, hasFailed = false;
        WalkChunks(GetChunks(definition, header), [&](Chunk& chunk) {
            const ELUpdateActionTag action = convert(chunk);
            isChanged |= action == updateChanged;
            hasFailed |= action == updateFailed;
        });
        if (hasFailed) return PassEnd::notConverted;
        if (isChanged && WriteReportDefinition(recNum, definition).Failed())
            return PassEnd::notWritten;
    }
    return PassEnd::done;
}

// The list whose elements a filter of that kind names; EL_NONE for other chunks.
EdListTypeType GetFilteredList(const Chunk& chunk) {
    static const std::pair<EdListTypeType, std::vector<int>> kindsOfLists[] = {
        {EL_ACCNT, accountKinds},
        {EL_NAME, {9, 75, 84, 85, 86, 87}},
        {EL_CLASS, {10}},
        {EL_ITEM, {11, 74}},
        {EL_SHIP, {12}},
        {EL_TERM, {13}},
        {EL_PAYMETH, {14}},
        {EL_CUSTOMER_TYPE, {16, 42}},
        {EL_VENDOR_TYPE, {17, 43}},
        {EL_PAYITEM, payrollItemKinds},
        {EL_JOB_TYPE, {32, 44}},
        {EL_CUSTOM_STYLE, {41}},
        {EL_SALES_REP, {65}},
        {EL_SALES_TAX_CODE, {72}},
        {EL_WORKERS_COMP_CODE, {88}},
    };
    for (const auto& [list, kinds] : kindsOfLists) {
        if (std::ranges::count(kinds, chunk.kind) != 0) return list;
    }
    return EL_NONE;
}

// The data of a chunk with long record numbers; nothing when it is too short for what it says.
std::optional<ReportBytes> Widen(const Chunk& chunk) {
    constexpr std::int16_t recordChunk = 67;
    const auto old = chunk.data;
    if (chunk.kind == recordChunk && old.size() == 8) {
        ReportBytes wide(12);
        Put(wide, 0, Get<std::int32_t>(old, 0));
        Put<std::int32_t>(wide, 4, Get<std::int16_t>(old, 4));
        wide[8] = old[6];
        return wide;
    }
    if (chunk.kind != columnsChunk) return ReportBytes(old.begin(), old.end());
    const std::size_t count = CountColumns(old, shortColumnSize);
    if (old.size() < firstColumnAt + count * shortColumnSize) return {};
    ReportBytes wide(firstColumnAt + count * columnSize);
    std::copy_n(old.begin(), firstColumnAt, wide.begin());
    for (std::size_t entry = 0; entry < count; ++entry) {
        const std::size_t from = firstColumnAt + entry * shortColumnSize;
        const std::size_t to = firstColumnAt + entry * columnSize;
        Put<std::int32_t>(wide, to, Get<std::int16_t>(old, from));
        Put(wide, to + 4, Get<std::int16_t>(old, from + 2));
        wide[to + columnFlagAt] = old[from + 4];
        Put(wide, to + 8, Get<std::int16_t>(old, from + 6));
    }
    return wide;
}

ELUpdateActionTag WidenDefinition(ReportBytes& definition) {
    if (definition.size() < shortHeaderSize) return updateFailed;
    ReportBytes chunks(definition.begin() + shortHeaderSize, definition.end());
    const ELUpdateActionTag action = UpdateMemRptNonHeaderDataFromShortEdListRecNum(chunks);
    if (action != updateChanged) return action;
    ReportBytes wide(headerSize);
    std::copy_n(definition.begin(), delCountAt, wide.begin());
    std::fill(&wide[nameAt] + GetName(definition).size(), &wide[nameAt] + nameSize, 0);
    Put<std::int32_t>(wide, delCountAt, Get<std::int16_t>(definition, delCountAt));
    Put(wide, createdAt, Get<std::int32_t>(definition, shortCreatedAt));
    wide.insert(wide.end(), chunks.begin(), chunks.end());
    Put(wide, sizeAt, static_cast<std::uint16_t>(wide.size()));
    definition = std::move(wide);
    return updateChanged;
}

// Writes a definition that has become longer, with the reports that name it. False when a write
// failed.
bool StoreWidened(std::uint32_t recNum, std::size_t oldSize, const ReportBytes& definition) {
    std::vector<int> naming;
    bool doAgree = true;
    AnyElement<CMemRpt>(0, [&](const CMemRpt& report) {
        if (report.GetMemRptRecNum() != recNum) return false;
        naming.push_back(report.GetRecNum());
        if (report.GetSize() == oldSize) return false;
        Util::Ops::Log(Util::Ops::error,
                       "Orvanta has detected a memorized report data size mismatch.  Please run "
                       "verify/rebuild.");
        return doAgree = false;
    });
    if (!doAgree) return true;
    DBMgr::DMTransactionHelper transaction;
    if (transaction.GetStatus().Failed()) return false;
    for (const int each : naming) {
        CMemRpt report(each, featurePlain);
        report.SetSize(static_cast<std::uint16_t>(definition.size()));
        if (!report.WriteToDisk(writeInternalFields)) return false;
    }
    return WriteReportDefinition(recNum, definition).Succeeded() &&
           transaction.Commit().Succeeded();
}

class CMemRptUpdateManager final : public EdListUpdateManager {
  public:
    using EdListUpdateManager::EdListUpdateManager;

    ELUpdateActionTag UpdateRecord(void* stored, unsigned short* length, int recNum) override {
        const int version = GetFileVersion();
        const bool isOld = version <= 229;
        if (!isOld && !IsMigration()) return updateUnchanged;
        m_record.Clear();
        const auto* bytes = static_cast<const std::uint8_t*>(stored);
        const DataListInfo& layout = isOld ? GetOldMemRptDataListInfo() : *m_list->m_info;
        const bool isRead = version <= 46
                                ? MoveDefinition({bytes, bytes + *length})
                                : CompressedRecordBuffer(m_file, &m_record, layout, sizeof m_record)
                                      .DecompressBuffer(stored, *length);
        if (!isRead) return updateFailed;
        if (IsMigration()) m_record.toBeDeleted = 0;
        return KeepRecord(&m_record, recNum, m_record.delCount, isOld, stored, length);
    }

  private:
    // Stores the definition by itself, and makes a record of its header.
    bool MoveDefinition(ReportBytes definition) {
        const std::size_t size = Get<std::uint16_t>(definition, sizeAt);
        if (size > definition.size()) return false;
        definition.resize(size);
        if (GetFileVersion() <= 6) {
            WalkChunks(GetChunks(definition, oldestHeaderSize), [](Chunk& chunk) {
                if (chunk.data.size() != criterionSize) return;
                if (IsKind(chunk, accountKinds)) Renumber(chunk, 37, 2);
                if (IsKind(chunk, {11})) Renumber(chunk, 3, 1);
            });
        }
        if (GetFileVersion() <= 18 && !UpdateMemRptFrom18(definition, m_info)) return false;
        std::uint32_t recNum = 0;
        if (definition.size() < shortHeaderSize ||
            WriteReportDefinition(recNum, definition).Failed())
            return false;
        GetName(definition).copy(m_record.name, sizeof m_record.name - 1);
        m_record.diskSize = static_cast<std::uint16_t>(definition.size());
        m_record.memRptRecNum = recNum;
        m_record.delCount = Get<std::int16_t>(definition, delCountAt);
        m_record.timeStamp = Get<std::int32_t>(definition, shortCreatedAt);
        const auto flags = Get<std::uint32_t>(definition, shortFlagsAt);
        m_record.deleted = (flags & isDeleted) != 0;
        m_record.hidden = (flags & isHidden) != 0;
        return true;
    }

    MemRptELType m_record;
};

}  // namespace

const DataListInfo& GetOldMemRptDataListInfo() {
    using Field = OVDataDict;
    using Record = MemRptFields;
    static constexpr Field fields[] = {
        {Field::text, sizeof(Record::name), offsetof(Record, name)},
        {Field::integer16, 0, offsetof(Record, diskSize)},
        {Field::integer32, 0, offsetof(Record, memRptRecNum)},
        {Field::integer16, 0, offsetof(Record, delCount)},
        {Field::created, 0, offsetof(Record, timeStamp)},
        {Field::beginFlags},
        {Field::flag, 1, offsetof(Record, deleted)},
        {Field::flag, 1, offsetof(Record, hidden)},
        {Field::endFlags},
        {Field::modified, 0, offsetof(Record, modTimeStamp)},
        {},
    };
    static constexpr DataListInfo layout(fields, sizeof(MemRptELType));
    return layout;
}

std::int64_t UpdateMemRptRecords(const ListMessage& call) {
    constexpr int version = 334;
    return CMemRptUpdateManager(call.list, call.Update(), version, call.File(), call.Transaction())
        .UpdateData();
}

bool UpdateMemRptFrom18(ReportBytes& definition, UpdateInfoTag* info) {
    constexpr std::size_t flagsSize = shortHeaderSize - oldestHeaderSize;
    constexpr std::uint8_t deletedMark = 127;
    if (definition.size() < oldestHeaderSize || definition.size() + flagsSize > longest)
        return false;
    definition.insert(definition.begin() + oldestHeaderSize, flagsSize, 0);
    Put<std::uint16_t>(definition, sizeAt, Get<std::uint16_t>(definition, sizeAt) + flagsSize);
    if (definition[0] == deletedMark) {
        definition[0] = 0;
        Put(definition, shortFlagsAt, isDeleted);
        return true;
    }
    const WalkEnd end = WalkChunks(GetChunks(definition, shortHeaderSize), [](Chunk& chunk) {
        if (IsKind(chunk, accountKinds)) Renumber(chunk, 39, 1);
    });
    if (end.isComplete) return true;
    constexpr int conversionTexts = 100, isDamaged = 123;
    Util::Ops::MessageFunctor(Util::Ops::trace, Util::Ops::featureEvent, "************\n");
    Util::Ops::Log(Util::Ops::error, Text(conversionTexts, isDamaged, GetName(definition)));
    Util::Ops::MessageFunctor(Util::Ops::trace, Util::Ops::featureEvent, "************\n");
    info->flags |= 1;
    return true;
}

ELUpdateActionTag FixMemRepPayItemCritBuf320(std::span<std::uint8_t> data) {
    const auto number = Get<std::uint16_t>(data, criterionAt);
    if (number == 0 || number == 2) return updateUnchanged;
    Put<std::uint16_t>(data, criterionAt, number + (number >= 33 ? 5 : 1));
    return updateChanged;
}

bool FinishUpdateOfMemorizedReports(UpdateInfoTag* info) {
    const int version = info->fileVersion;
    bool succeeded = true;
    const auto pass = [&](int below, std::initializer_list<int> kinds, const auto& convert) {
        if (!succeeded || version >= below) return;
        const PassEnd end = RunPass(shortHeaderSize, [&](Chunk& chunk) {
            return IsKind(chunk, kinds) ? convert(chunk) : updateUnchanged;
        });
        constexpr int reportErrors = 1369, notConverted = 102;
        if (end == PassEnd::notConverted) ErrorHandler(reportErrors, notConverted);
        succeeded = end == PassEnd::done;
    };
    pass(65, {29, 37}, [](Chunk& chunk) {
        return chunk.data.size() == criterionSize ? Renumber(chunk, 31, 2) : updateUnchanged;
    });
    if (version < 231) AddPredefinedMemorizedReportGroups(false);
    if (version >= 231 && version <= 247) AddAccountantMemorizedReportGroup(true);
    pass(320, payrollItemKinds,
         [](Chunk& chunk) { return FixMemRepPayItemCritBuf320(chunk.data); });
    pass(334, {11}, [](Chunk& chunk) {
        const bool isMoved =
            chunk.data.size() == criterionSize && Get<std::int16_t>(chunk.data, criterionAt) == 4;
        return isMoved ? Renumber(chunk, 4, 8) : updateUnchanged;
    });
    pass(409, {31}, [](Chunk& chunk) { return ConvertTM_MEM_RPT_PITEMCRITBuf(chunk.data); });
    pass(450, payrollItemKinds, [](Chunk& chunk) { return Renumber<std::int32_t>(chunk, 37, 1); });
    pass(500, {18},
         [](Chunk& chunk) { return ConvertPayrollTransTypeCritFirstSqlStore(chunk.data); });
    if (version < 3000) VerifyMemorizedReports(true);
    return succeeded;
}

ELUpdateActionTag UpdateMemRptNonHeaderDataFromShortEdListRecNum(ReportBytes& chunks) {
    ReportBytes old = chunks, wide;
    ELUpdateActionTag result = updateUnchanged;
    bool hasFailed = false;
    const WalkEnd end = WalkChunks(old, [&](Chunk& chunk) {
        if (const EdListTypeType list = GetFilteredList(chunk); list != EL_NONE)
            result = UpdateEdListCritBuf(chunk.data, EdListTypeToList(list));
        const std::optional<ReportBytes> data = Widen(chunk);
        hasFailed |= result == updateFailed || !data;
        if (data) AppendChunk(wide, chunk.kind, *data);
    });
    wide.insert(wide.end(), old.begin() + end.size, old.end());
    if (hasFailed || headerSize + wide.size() > longest) return updateFailed;
    if (!end.isComplete && result != updateChanged) return result;
    chunks = std::move(wide);
    return updateChanged;
}

bool UpdateOneTimeMemRptRecordFromShortEdListRecNum(ReportBytes& definition) {
    const std::size_t size = Get<std::uint16_t>(definition, sizeAt);
    if (size > definition.size()) return false;
    ReportBytes own(definition.begin(), definition.begin() + size);
    if (WidenDefinition(own) != updateChanged) return false;
    definition = std::move(own);
    return true;
}

bool UpdateMemRptFromShortEdListRecNum() {
    std::vector<std::uint32_t> recNums;
    if (GetReportDefinitions(recNums).Failed()) return false;
    for (const std::uint32_t recNum : recNums) {
        ReportBytes definition;
        if (ReadReportDefinition(recNum, definition).Failed()) return false;
        const std::size_t oldSize = definition.size();
        const ELUpdateActionTag action = WidenDefinition(definition);
        if (action == updateChanged && !StoreWidened(recNum, oldSize, definition)) return false;
        if (action == updateFailed) {
            Util::Ops::Log(Util::Ops::error, "The memorized report \"" + GetName(definition) +
                                                 "\" can't be converted, and was left as it is.");
        }
    }
    return true;
}

bool UpdateMemRptForNewCustFields() {
    constexpr std::int32_t firstOld = 80, lastOld = 84, distance = 80;
    return PassEnd::done == RunPass(headerSize, [](Chunk& chunk) {
               ELUpdateActionTag action = updateUnchanged;
               const std::size_t count =
                   chunk.kind == columnsChunk ? CountColumns(chunk.data, columnSize) : 0;
               for (std::size_t entry = 0; entry < count; ++entry) {
                   const std::size_t at = firstColumnAt + entry * columnSize;
                   const auto column = Get<std::int32_t>(chunk.data, at);
                   if (!Get<std::uint8_t>(chunk.data, at + columnFlagAt) || column < firstOld ||
                       column > lastOld) {
                       continue;
                   }
                   Put(chunk.data, at, column + distance);
                   action = updateChanged;
               }
               return action;
           });
}

bool VerifyMemorizedReports(bool fix) try {
    if (!KillSwitchHelper::getInstance()->IsFeatureEnabled("MemorizedReports", "1099TagIssue")) {
        Util::Ops::MessageFunctor(Util::Ops::trace, Util::Ops::featureEvent,
                                  "MemorizedReports: 1099 Memorized Reports fix is disabled");
        return false;
    }
    bool isFound = false;
    const PassEnd end = RunPass(headerSize, [&](Chunk& chunk) {
        constexpr std::int16_t rightKind = 117;
        if (!IsKind(chunk, {115, 116}) || chunk.data.size() != 4) return updateUnchanged;
        isFound = true;
        chunk.kind = rightKind;
        return fix ? updateChanged : updateFailed;
    });
    if (!isFound) return end != PassEnd::done;
    ProblemCheckpoint problem;
    problem.Record("There is a problem in memorized reports. Please execute rebuild to fix it.");
    if (!fix)
        LogTrackingEvent(TrackingServiceInterface::usage,
                         "Detected the memorized report issues caused due to MRTAG118");
    if (end != PassEnd::done) return true;
    LogTrackingEvent(TrackingServiceInterface::usage,
                     "Fixed the memorized report issues caused due to MRTAG118");
    problem.ProblemFixed();
    return false;
} catch (...) {
    Util::Ops::Log(Util::Ops::error,
                   "VerifyMemorizedReports: Failed to verify and rebuild memorized reports");
    return false;
}

bool UpdateMemRptDefinitions(UpdateInfoTag* info) {
    constexpr int firstWithNewColumns = 500;
    const bool succeeded =
        FinishUpdateOfMemorizedReports(info) && UpdateMemRptFromShortEdListRecNum() &&
        (info->fileVersion >= firstWithNewColumns || UpdateMemRptForNewCustFields()) &&
        !VerifyMemorizedReports(true);
    if (!succeeded) {
        constexpr int reportErrors = 1369, notConverted = 102;
        ActiveDatabase().Doom({Result::fail, Text(reportErrors, notConverted)});
    }
    return succeeded;
}
