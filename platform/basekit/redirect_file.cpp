/*
 * Turns the id of a folder into a path, with environment variables going before the built-in
 * places.
 */
#include "platform/basekit/redirect_file.h"

#include <dlfcn.h>

#include <cstdlib>
#include <filesystem>

#include "platform/basekit/configuration.h"

namespace {

std::string FromEnvironment(const char* name, const std::string& otherwise) {
    const char* value = std::getenv(name);
    // A variable that is set but empty counts as unset.
    return value && *value ? value : otherwise;
}

std::filesystem::path GetFolderOfLibrary() {
    static const char inLibrary = 0;
    Dl_info library{};
    // The address of a variable in this library leads to the library's file, wherever it is
    // installed.
    if (!dladdr(&inLibrary, &library) || !library.dli_fname) return {};
    return std::filesystem::path(library.dli_fname).parent_path();
}

}  // namespace

std::string Util::ReDirectFile::GetDirectoryFromId(Directory id) {
    switch (id) {
        case program:
            return FromEnvironment("ORVANTA_DATA", GetFolderOfLibrary() / "orvanta-data");
        case commonData: {
            const std::string folders = FromEnvironment("XDG_CONFIG_DIRS", "/etc/xdg");
            // Of "/a:/b" this keeps "/a"; without a colon the whole text stays.
            return folders.substr(0, folders.find(':'));
        }
        default:
            return FileSystem::GetSettingsFolder();
    }
}
