// The folders in which the application keeps files other than company files.
#pragma once

#include <string>

namespace Util::ReDirectFile {

enum Directory : int {
    program = 0,     // what comes with it: orvanta-data beside the libraries, or $ORVANTA_DATA
    commonData = 1,  // of all programs and users: the first of $XDG_CONFIG_DIRS, or /etc/xdg
    userData = 13,   // the application's own of this user, beside its settings
};

// Without a slash at the end. The folder needn't exist.
std::string GetDirectoryFromId(Directory id);

}  // namespace Util::ReDirectFile
