/*
 * Looks up one text in the user's settings file by a key and up to two groups above it. The three
 * getters differ only in the path they hand to Find, which reads and parses the file anew at each
 * call, so that a change to it shows at the next lookup.
 */
#include "platform/basekit/configuration.h"

#include <pwd.h>
#include <unistd.h>

#include <cstdlib>
#include <filesystem>
#include <fstream>
#include <functional>
#include <sstream>

#include "platform/basekit/ops.h"
#include "platform/basekit/written_toml.h"

namespace {

// A relative name would lead to whatever folder the program was started in.
std::filesystem::path GetFolder(const char* variable) {
    const char* folder = std::getenv(variable);
    return folder && *folder == '/' ? folder : "";
}

std::filesystem::path GetHome() {
    const std::filesystem::path home = GetFolder("HOME");
    if (!home.empty()) return home;
    // Without a usable HOME the account's own record decides, and failing that the root folder.
    const passwd* user = getpwuid(geteuid());
    return user && *user->pw_dir == '/' ? user->pw_dir : "/";
}

}  // namespace

std::string FileSystem::GetSettingsFolder() {
    const std::filesystem::path all = GetFolder("XDG_CONFIG_HOME");
    return ((all.empty() ? GetHome() / ".config" : all) / "orvanta").string();
}

namespace FileSystem::DCE {
namespace {

using Choose = std::function<toml::node_view<const toml::node>(const toml::table& settings)>;

std::string Find(const Choose& choose) {
    const std::filesystem::path file = GetSettingsFolder() + "/settings.toml";
    std::error_code error;
    // A missing file isn't logged, and with `error` given the check doesn't throw.
    if (!std::filesystem::exists(file, error)) return {};
    try {
        const std::ifstream written(file);
        // Thrown here to end in the same log entry as a fault in the file's text.
        if (!written) throw toml::parse_error("The file can't be opened.", toml::source_position{});
        const toml::table settings =
            ParseWrittenToml((std::ostringstream() << written.rdbuf()).str());
        // A missing group gives an empty view, whose keys are empty in turn, and so the empty
        // text. A value that isn't a string, such as 0 without quotes, gives it too.
        return choose(settings).value_or(std::string());
    } catch (const toml::parse_error& problem) {
        Util::Ops::Log(Util::Ops::hardError,
                       "The settings can't be read: " + std::string(problem.description()));
        return {};
    }
}

}  // namespace

std::string GetValue(const std::string& key) {
    return Find([&](const toml::table& settings) { return settings[key]; });
}
std::string GetValue2(const std::string& group, const std::string& key) {
    return Find([&](const toml::table& settings) { return settings[group][key]; });
}
std::string GetValue3(const std::string& group, const std::string& subgroup,
                      const std::string& key) {
    return Find([&](const toml::table& settings) { return settings[group][subgroup][key]; });
}

}  // namespace FileSystem::DCE
