// What the application itself remembers from one run to the next, in files of sections, keys and
// values:
//
//     [PREFS]
//     OrderFromProduct=1
#pragma once

#include <string>

// Level 1 is the user's own file.
std::string GetFileNameForVisibility(int level);
// The file of how the application treats its data.
std::string GetOVDataIniFileName();

// The switches of the application's developers.
std::string GetOVDebugIniFileName();

// `initial` when there is no such key, or no number.
int UtilGetPrivateProfileInt(const char* section, const char* key, int initial,
                             const std::string& file);
// Leaves the other keys as they are. False when the file can't be written.
bool UtilWritePrivateProfileString(const char* section, const char* key, const char* value,
                                   const std::string& file);
