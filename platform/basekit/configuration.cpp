#include "platform/basekit/configuration.h"

#include <cstdlib>
#include <filesystem>
#include <functional>

#include <toml++/toml.h>

#include "platform/basekit/ops.h"

std::string FileSystem::GetSettingsFolder() {
    const char* folder = std::getenv("XDG_CONFIG_HOME");
    const char* home = std::getenv("HOME");
    const std::filesystem::path all = folder && *folder
                                          ? std::filesystem::path(folder)
                                          : std::filesystem::path(home ? home : "") / ".config";
    return (all / "orvanta").string();
}

namespace FileSystem::DCE {
namespace {

using Choose = std::function<toml::node_view<const toml::node>(const toml::table& settings)>;

std::string Find(const Choose& choose) {
    const std::filesystem::path file = GetSettingsFolder() + "/settings.toml";
    std::error_code error;
    if (!std::filesystem::exists(file, error)) return {};
    try {
        const toml::table settings = toml::parse_file(file.string());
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
