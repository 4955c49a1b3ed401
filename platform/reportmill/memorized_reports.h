// What a report is to show, how that is stored, and the order to run it. Computing and showing a
// report belongs to the application, which takes such orders.
#pragma once

#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "platform/basekit/datetype32.h"
#include "platform/entrymill/view_types.h"

namespace OvEnumerations {
// Their names are in standard_reports.toml.
enum StandardReportType : std::int32_t {};
}  // namespace OvEnumerations

struct DateCritTag {
    std::int16_t range = 0;  // such as this month, by the application's numbers
    DateType32 from = {}, to = {};
};

// Which transactions a report is about.
struct TCritEditTag {
    std::int64_t views = 0;  // as TViewBitset has them; 0 for all
    std::uint8_t onlyAdjusting = 0;
};

struct ReportDefTag {
    OvEnumerations::StandardReportType type{};
    std::string title;  // empty for the standard name
    DateCritTag dates;
    std::optional<DateCritTag> secondDates;
    TCritEditTag criteria;
    std::uint32_t options = 0, moreOptions = 0;
    std::vector<int> visibleColumns;  // beside those that its type has

    int subject = 0;  // of a report about one element, its record number; not memorized

    std::string GetName() const;
};

// Null for a type that doesn't exist.
std::unique_ptr<ReportDefTag> CreateStdReport(OvEnumerations::StandardReportType type,
                                              const DateCritTag& dates,
                                              const TCritEditTag* criteria);
// Has the application show a report about one element, if the user may see it.
void RptShowStdReport(OvEnumerations::StandardReportType type, int subject);
// Stores it, and answers its record number; 0 on failure.
std::uint32_t RptMemBuildAndSave(const ReportDefTag& definition, std::uint16_t* size);

// The application subscribes to this with CNotify, and says that it has taken the order.
struct CNotifyReportOrder {
    enum Action { show, print, exportToFile, offerBatch };

    Action m_action;
    std::vector<const ReportDefTag*> m_reports;  // one, unless it is a batch
    mutable bool m_isTaken = false;
};

// A stored definition under the name that it has in the list.
struct MemorizedReport {
    std::uint32_t recNum;
    std::string name;
};

// The report with these dates, or with its own; with `shows` it is ordered at once. Null, and the
// person is told, when its definition can't be read.
std::unique_ptr<ReportDefTag> RptMemGenerate(const MemorizedReport& report,
                                             const DateCritTag* dates, bool shows);
void RptMemProcessBatch(const std::vector<MemorizedReport>& reports);
void RepViewPrint(const ReportDefTag& definition);
void ExportReport(const ReportDefTag& definition);

// For people; what is no kind is just a transaction.
std::string GetTransactionTypeName(TViewType view);
