// The broker of the services that the application offers. A service has settings, each of which is
// a link: a caption and the command behind it. Whoever talks to the services writes them into the
// company file; a new file has none.
#pragma once

#include <string>

#include "platform/basekit/status.h"

namespace ServiceBroker {

inline constexpr char payrollService[] = "{E2460B53-8DFF-5BD6-9C1D-DF200F8FFAB6}";

struct SettingName {
    const char *service, *name, *category;
};
inline constexpr SettingName newEmployeePayrollLink{payrollService, "NewEmployeePayrollLink",
                                                    "Information"};

struct Setting {
    std::string caption, command;
};

// One that isn't there has empty texts.
Util::Status GetSetting(const SettingName& name, Setting& setting);
Util::Status SetSetting(const SettingName& name, const Setting& setting);

}  // namespace ServiceBroker
