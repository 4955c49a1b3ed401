// The filters in the chunks of report definitions that older versions stored in another way. Each
// function converts the data of one chunk in place.
#pragma once

#include "platform/entrymill/view_types.h"
#include "platform/reportmill/report_definitions.h"
#include "platform/rollbook/types.h"

// A filter by a list has 16 bits of flags, and then the number of its criterion.
inline constexpr std::size_t criterionAt = 2;

// That number had 16 bits, and 16 spare ones behind it.
inline ELUpdateActionTag UpdateEdListCritBuf(std::span<std::uint8_t> data, const EdListTag* list) {
    if (!list || data.size() < criterionAt + sizeof(std::int32_t)) return updateFailed;
    ReportFormat::Put<std::int32_t>(data, criterionAt,
                                    ReportFormat::Get<std::int16_t>(data, criterionAt));
    return updateChanged;
}

// The filter of time reports by payroll item was the 16-bit number alone, and is such a filter now.
inline ELUpdateActionTag ConvertTM_MEM_RPT_PITEMCRITBuf(std::span<std::uint8_t> data) {
    if (data.size() < criterionAt + sizeof(std::int32_t)) return updateFailed;
    ReportFormat::Put<std::int32_t>(data, criterionAt, ReportFormat::Get<std::int16_t>(data, 0));
    ReportFormat::Put<std::int16_t>(data, 0, 0);
    return updateChanged;
}

// A filter by kinds of transactions has a bit for each. Payments of payroll liabilities were among
// the liability checks.
inline ELUpdateActionTag ConvertPayrollTransTypeCritFirstSqlStore(std::span<std::uint8_t> data) {
    if (data.size() < sizeof(std::uint32_t)) return updateFailed;
    const auto views = ReportFormat::Get<std::uint32_t>(data, 0);
    if (!(views >> TVIEW_LIABILITYCHECK & 1)) return updateUnchanged;
    ReportFormat::Put(data, 0, views | 1u << TVIEW_LIABILITYPAYMENT);
    return updateChanged;
}
