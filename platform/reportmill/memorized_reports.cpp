/*
 * Turns report definitions into bytes and back, and sends out the orders to run them. Saving packs
 * a definition into a header and chunks and stores these under a new record number; generating
 * reads them, checks them and lets each chunk fill its part of a fresh definition. An order
 * carries bare pointers to definitions that the sender owns, so a subscriber has to use or copy
 * them before NotifyAll returns.
 */
#include "platform/reportmill/memorized_reports.h"

#include "platform/formsmith/messages.h"
#include "platform/frontdesk/texts.h"
#include "platform/hostframe/rights.h"
#include "platform/reportmill/report_definitions.h"
#include "platform/toolbench/notify.h"
#include "platform/toolbench/system_time.h"

using namespace ReportFormat;
using OvEnumerations::StandardReportType;

namespace {

constexpr int standardNames = 7201;
enum ReportText { nobodyComputes = 3, unreadable = 4 };

// These numbers are stored with the definitions and so have to keep their values: 1 to 5, beside
// endChunk with 0 and columnsChunk with 68.
enum ChunkKind : std::int16_t {
    typeChunk = 1,
    datesChunk,
    secondDatesChunk,
    criteriaChunk,
    optionsChunk
};

constexpr std::size_t createdAt = 90;
// A column has its number in the first 4 of its 10 bytes and its flag at 6. Three columns make a
// chunk of 4 + 3 * 10 = 34 bytes.
constexpr std::size_t firstColumnAt = 4, columnSize = 10, isVisibleAt = 6;

// Lays the values end to end without padding, each as wide as its type. Unpack has to name the
// same types in the same order.
template <class... Values>
ReportBytes Pack(Values... values) {
    ReportBytes bytes((sizeof values + ...));
    std::size_t at = 0;
    ((Put(bytes, at, values), at += sizeof values), ...);
    return bytes;
}

// A chunk that is too short fills the values that it has whole; Get answers an empty value for the
// others.
template <class... Values>
void Unpack(std::span<const std::uint8_t> bytes, Values&... values) {
    std::size_t at = 0;
    ((values = Get<Values>(bytes, at), at += sizeof values), ...);
}

ReportBytes Write(const ReportDefTag& report) {
    ReportBytes bytes(headerSize);
    // Copies at most 79 bytes into a field of 80 that starts as zeros, so a zero ends the name
    // even when it is cut.
    report.GetName().copy(reinterpret_cast<char*>(&bytes[nameAt]), nameSize - 1);
    Put<std::int32_t>(bytes, createdAt, GetOVSystemTime());
    AppendChunk(bytes, typeChunk, Pack(report.type));
    AppendChunk(bytes, datesChunk, Pack(report.dates.range, report.dates.from, report.dates.to));
    // Without this chunk the reader leaves secondDates unset, which is not the same as dates that
    // are all 0.
    if (const auto& dates = report.secondDates)
        AppendChunk(bytes, secondDatesChunk, Pack(dates->range, dates->from, dates->to));
    AppendChunk(bytes, criteriaChunk, Pack(report.criteria.views, report.criteria.onlyAdjusting));
    AppendChunk(bytes, optionsChunk, Pack(report.options, report.moreOptions));
    ReportBytes columns(firstColumnAt + report.visibleColumns.size() * columnSize);
    // ReadChunk goes by the length of the chunk and not by this count.
    Put(columns, 0, static_cast<std::int16_t>(report.visibleColumns.size()));
    for (std::size_t at = firstColumnAt; const std::int32_t column : report.visibleColumns) {
        Put(columns, at, column);
        columns[at + isVisibleAt] = 1;
        at += columnSize;
    }
    AppendChunk(bytes, columnsChunk, columns);
    AppendChunk(bytes, endChunk, {});
    // Has to come last, when all chunks are in. A size that doesn't fit in 16 bits is cut here,
    // but RptMemBuildAndSave compares the real one and refuses it.
    Put(bytes, sizeAt, static_cast<std::uint16_t>(bytes.size()));
    return bytes;
}

// Kinds without a case are passed over, the end chunk among them, and what has no chunk keeps its
// default.
void ReadChunk(const Chunk& chunk, ReportDefTag& report) {
    switch (chunk.kind) {
        case typeChunk:
            return Unpack(chunk.data, report.type);
        case datesChunk:
        case secondDatesChunk: {
            DateCritTag& dates =
                chunk.kind == datesChunk ? report.dates : report.secondDates.emplace();
            return Unpack(chunk.data, dates.range, dates.from, dates.to);
        }
        case criteriaChunk:
            return Unpack(chunk.data, report.criteria.views, report.criteria.onlyAdjusting);
        case optionsChunk:
            return Unpack(chunk.data, report.options, report.moreOptions);
        case columnsChunk:
            // A column that is cut short is left out: of 30 bytes, the columns at 4 and 14 are
            // read, but not the one at 24.
            for (std::size_t at = firstColumnAt; at + columnSize <= chunk.data.size();
                 at += columnSize) {
                if (chunk.data[at + isVisibleAt])
                    report.visibleColumns.push_back(Get<std::int32_t>(chunk.data, at));
            }
    }
}

void Order(CNotifyReportOrder::Action action, std::vector<const ReportDefTag*> reports) {
    const CNotifyReportOrder order{action, std::move(reports)};
    CNotify<CNotifyReportOrder>::NotifyAll(order);
    // The order is const, but a subscriber can set the mutable m_isTaken during NotifyAll. If none
    // did, the person is told.
    if (!order.m_isTaken) OVInfoMsgO(Text(Strings::reports, nobodyComputes).c_str());
}

}  // namespace

std::string ReportDefTag::GetName() const {
    return title.empty() ? Text(standardNames, type) : title;
}

std::unique_ptr<ReportDefTag> CreateStdReport(StandardReportType type, const DateCritTag& dates,
                                              const TCritEditTag* criteria) {
    // A type counts as existing when there is a standard name for it.
    if (Text(standardNames, type).empty()) return nullptr;
    auto report = std::make_unique<ReportDefTag>();
    report->type = type;
    report->dates = dates;
    if (criteria) report->criteria = *criteria;
    return report;
}

void RptShowStdReport(StandardReportType type, int subject) {
    const auto report = CreateStdReport(type, {}, nullptr);
    if (!report || !ReportsPermissionAvailable(type, userViews)) return;
    report->subject = subject;
    Order(CNotifyReportOrder::show, {report.get()});
}

std::uint32_t RptMemBuildAndSave(const ReportDefTag& definition, std::uint16_t* size) {
    const ReportBytes bytes = Write(definition);
    std::uint32_t recNum = 0;
    // Record number 0 asks for a new record, so each save adds one. On failure `*size` stays as it
    // was; on success it fits in 16 bits, since `longest` is 30,000.
    if (bytes.size() > longest || WriteReportDefinition(recNum, bytes).Failed()) return 0;
    *size = static_cast<std::uint16_t>(bytes.size());
    return recNum;
}

std::unique_ptr<ReportDefTag> RptMemGenerate(const MemorizedReport& memorized,
                                             const DateCritTag* dates, bool shows) {
    ReportBytes bytes;
    // A record that doesn't exist reads as no bytes without an error. IsSound refuses these
    // because the walk finds no end chunk.
    if (ReadReportDefinition(memorized.recNum, bytes).Failed() || !IsSound(bytes)) {
        OVWarnMsgO(Text(Strings::reports, unreadable, memorized.name).c_str());
        return nullptr;
    }
    auto report = std::make_unique<ReportDefTag>();
    WalkChunks(GetChunks(bytes, headerSize), [&](Chunk& chunk) { ReadChunk(chunk, *report); });
    // The name comes from the list, so it isn't limited to the 79 bytes that the header keeps.
    report->title = memorized.name;
    if (dates) report->dates = *dates;
    // Without the right nothing is ordered, but the caller still gets the report.
    if (shows && ReportsPermissionAvailable(report->type, userViews))
        Order(CNotifyReportOrder::show, {report.get()});
    return report;
}

void RptMemProcessBatch(const std::vector<MemorizedReport>& reports) {
    // Owns the reports that `batch` points to, and so has to live until Order returns.
    std::vector<std::unique_ptr<ReportDefTag>> read;
    std::vector<const ReportDefTag*> batch;
    for (const MemorizedReport& each : reports) {
        // `report` refers to a place in `read` that may move when the vector grows. The definition
        // behind it doesn't move, so its address can go into the batch.
        const auto& report = read.emplace_back(RptMemGenerate(each, nullptr, false));
        if (report && HasFeatureRight(ReportToFeature(report->type), userViews))
            batch.push_back(report.get());
    }
    Order(CNotifyReportOrder::offerBatch, std::move(batch));
}

void RepViewPrint(const ReportDefTag& definition) {
    Order(CNotifyReportOrder::print, {&definition});
}

void ExportReport(const ReportDefTag& definition) {
    Order(CNotifyReportOrder::exportToFile, {&definition});
}

std::string GetTransactionTypeName(TViewType view) {
    constexpr TViewBitset unnamed{TViewType{12}, TViewType{13}, TViewType{33}, TViewType{34},
                                  TViewType{35}};
    // The range is tested first, so that Test is asked only about numbers of views. View 12, for
    // example, gets text 0.
    return Text(Strings::transactionTypes,
                view < 0 || view >= TVIEW_NONE || unnamed.Test(view) ? 0 : view);
}
