// Settings of the application itself, whatever company file is open: texts by group and key, in the
// file orvanta/settings.toml of the user's folder for configurations ($XDG_CONFIG_HOME or
// ~/.config):
//
//     enableSearchInCOA = "0"
//     [UsabilityEnhancements]
//     enableSearchForClassList = "0"
//     [OLBEFL_V2.1001]
//     isBankDataServiceSupported = "1"
#pragma once

#include <string>

namespace FileSystem::DCE {

// Empty when there is no such text. A file that can't be read is logged.
std::string GetValue(const std::string& key);
std::string GetValue2(const std::string& group, const std::string& key);
std::string GetValue3(const std::string& group, const std::string& subgroup,
                      const std::string& key);

}  // namespace FileSystem::DCE

namespace FileSystem {

// The folder of the application's settings; it needn't exist.
std::string GetSettingsFolder();

}  // namespace FileSystem
