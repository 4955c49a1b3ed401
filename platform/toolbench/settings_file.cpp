#include "platform/toolbench/settings_file.h"

#include <charconv>
#include <filesystem>
#include <fstream>
#include <vector>

#include "platform/basekit/configuration.h"
#include "platform/basekit/written_files.h"

namespace {

std::vector<std::string> ReadLines(const std::string& path) {
    std::vector<std::string> lines;
    std::ifstream file(path);
    for (std::string line; std::getline(file, line);) lines.push_back(line);
    return lines;
}

// The line of a key, or behind the section's last line when the section doesn't have it.
std::size_t Find(const std::vector<std::string>& lines, const std::string& section,
                 const std::string& start, bool& isThere) {
    std::size_t end = lines.size();
    bool isInside = false;
    isThere = false;
    for (std::size_t i = 0; i < lines.size(); ++i) {
        if (lines[i].starts_with('[')) {
            isInside = lines[i] == section;
        } else if (isInside && lines[i].starts_with(start)) {
            isThere = true;
            return i;
        }
        if (isInside) end = i + 1;
    }
    return end;
}

std::string InBrackets(const char* section) { return "[" + std::string(section) + "]"; }

}  // namespace

std::string GetFileNameForVisibility(int level) {
    return FileSystem::GetSettingsFolder() + "/remembered" + std::to_string(level) + ".ini";
}

std::string GetOVDataIniFileName() { return FileSystem::GetSettingsFolder() + "/data.ini"; }

int UtilGetPrivateProfileInt(const char* section, const char* key, int initial,
                             const std::string& file) {
    const std::vector<std::string> lines = ReadLines(file);
    const std::string start = std::string(key) + "=";
    bool isThere = false;
    const std::size_t line = Find(lines, InBrackets(section), start, isThere);
    int value = initial;
    if (isThere) {
        const std::string& text = lines[line];
        std::from_chars(text.data() + start.size(), text.data() + text.size(), value);
    }
    return value;
}

bool UtilWritePrivateProfileString(const char* section, const char* key, const char* value,
                                   const std::string& file) {
    std::vector<std::string> lines = ReadLines(file);
    const std::string start = std::string(key) + "=";
    bool isThere = false;
    std::size_t line = Find(lines, InBrackets(section), start, isThere);
    if (!isThere) {
        bool hasSection = false;
        for (const std::string& each : lines)
            hasSection = hasSection || each == InBrackets(section);
        if (!hasSection) {
            lines.push_back(InBrackets(section));
            line = lines.size();
        }
        lines.emplace(lines.begin() + static_cast<std::ptrdiff_t>(line));
    }
    lines[line] = start + value;

    std::error_code error;
    std::filesystem::create_directories(std::filesystem::path(file).parent_path(), error);
    std::string text;
    for (const std::string& each : lines) text += each + '\n';
    return WriteWholeFile(file, text);
}

std::string GetOVDebugIniFileName() { return FileSystem::GetSettingsFolder() + "/debug.ini"; }
