// Files in which a memorized report, or a group of them, goes from one company to another.
#pragma once

#include <optional>
#include <string>

#include "platform/reportmill/report_definitions.h"

struct ReportTemplates {
    struct Report {
        std::string name;
        ReportBytes definition;
    };

    std::optional<std::string> group;  // its name; without one there is exactly one report
    std::vector<Report> reports;
};

// Fails on a file that is damaged or of another kind.
Util::Status ReadReportTemplates(const std::string& path, ReportTemplates& templates);
// Never over a company file, or one of the files beside it.
Util::Status WriteReportTemplates(const std::string& path, const ReportTemplates& templates);
