// The application writes its standard reports to spreadsheets.
#pragma once

#include <string>

#include "platform/commandhub/command.h"

inline void ExportStdReport(int report) {
    OVCommands.Execute("ovw:export_report?Report=" + std::to_string(report)).LogFailure();
}
