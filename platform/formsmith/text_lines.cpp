#include "platform/formsmith/text_lines.h"

#include <algorithm>
#include <cstring>
#include <string>
#include <string_view>

namespace {

std::string_view WithoutLineEnds(std::string_view text) {
    return text.substr(0, text.find_last_not_of("\r\n") + 1);
}

}  // namespace

Util::TString GlueTELinesToString(const void* lines, int width, int count) {
    std::string text;
    for (const char* line = static_cast<const char*>(lines); count-- > 0; line += width) {
        text.append(line, strnlen(line, width)).append("\r\n");
    }
    return std::string(WithoutLineEnds(text)).c_str();
}

bool GlueTEStringToLines(const Util::TString& text, void* lines, int width, int count) {
    std::string split;
    for (std::string_view rest = WithoutLineEnds(text.c_str()); !rest.empty();) {
        const std::size_t end = std::min(rest.find('\n'), rest.size());
        const std::string_view line = WithoutLineEnds(rest.substr(0, end));
        if (std::ssize(line) >= width || std::ssize(split) == width * count) return false;
        split.append(line).append(width - line.size(), '\0');
        rest.remove_prefix(std::min(end + 1, rest.size()));
    }
    split.resize(width * count);
    std::memcpy(lines, split.data(), split.size());
    return true;
}
