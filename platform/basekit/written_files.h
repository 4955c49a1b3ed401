// Files that the library writes for people. They may lie in a folder where others can write too, so
// no link that has the name is followed.
#pragma once

#include <string>
#include <string_view>

// Writes the file whole or not at all, in the place of the file or link that has the name. False
// when it can't be written.
[[nodiscard]] bool WriteWholeFile(const std::string& path, std::string_view content);

// Whether WriteWholeFile would replace something.
bool IsFileOrLink(const std::string& path);

// Writes behind what the file has, or begins one. Nothing when it can't be written.
void AppendToFile(const std::string& path, std::string_view text);
