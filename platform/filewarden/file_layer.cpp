#include "platform/filewarden/file_layer.h"

#include <sqlite3.h>
#include <unistd.h>

#include <cerrno>
#include <functional>
#include <set>
#include <string>
#include <string_view>

#include "platform/filewarden/side_files.h"

namespace DBMgr {
namespace {

sqlite3_vfs* usual = nullptr;  // which does the rest

std::set<std::string, std::less<>> opened;  // databases

// Empty for a file that doesn't lie beside one of them.
std::string FindDatabaseOf(std::string_view path) {
    for (const std::string_view ending : {SideFile::journal, SideFile::log}) {
        if (!path.ends_with(ending)) continue;
        const auto found = opened.find(path.substr(0, path.size() - ending.size()));
        if (found != opened.end()) return *found;
    }
    return {};
}

// In a folder where people may delete only their own files, the system may refuse to open a file
// "or make it" that somebody else has, though he lets us write it.
int Open(sqlite3_vfs* layer, const char* path, sqlite3_file* file, int flags, int* answered) {
    if (flags & SQLITE_OPEN_MAIN_DB && path) opened.insert(path);
    // The journal of a change of several databases names a file that they share. Whether that is
    // there decides what the journal is good for, but it may be anybody's, and is left alone.
    if (flags & SQLITE_OPEN_SUPER_JOURNAL) path = "/dev/null";
    const bool mayBeThere = path && !(flags & SQLITE_OPEN_EXCLUSIVE);
    // Somebody may have tidied the journal away while others use it. SQLite would give the new one
    // the group of whoever saves next.
    const bool makesJournal = flags & SQLITE_OPEN_CREATE && flags & SQLITE_OPEN_MAIN_JOURNAL;
    const bool isThere =
        mayBeThere && (access(path, F_OK) == 0 ||
                       (makesJournal && SideFile::MakeLike(FindDatabaseOf(path), path)));
    return usual->xOpen(layer, path, file, isThere ? flags & ~SQLITE_OPEN_CREATE : flags, answered);
}

// A program that is killed in the middle of a save leaves a journal, from which the next one
// restores the file. Then SQLite would delete it, but others need it, and in some folders people
// may delete only their own files. An empty one is as good as none.
int Delete(sqlite3_vfs* layer, const char* path, int syncsFolder) {
    // The file that a journal names.
    if (FindDatabaseOf(path).empty()) return SQLITE_OK;
    if (!std::string_view(path).ends_with(SideFile::journal)) {
        return usual->xDelete(layer, path, syncsFolder);
    }
    if (truncate(path, 0) == 0) return SQLITE_OK;
    return errno == ENOENT ? SQLITE_IOERR_DELETE_NOENT : SQLITE_IOERR_DELETE;
}

}  // namespace

const char* GetFileLayer() {
    static sqlite3_vfs layer = [] {
        usual = sqlite3_vfs_find(nullptr);
        sqlite3_vfs own = *usual;
        own.pNext = nullptr;
        own.zName = "orvanta";
        own.xOpen = Open;
        own.xDelete = Delete;
        return own;
    }();
    static const int registered = sqlite3_vfs_register(&layer, false);
    return registered == SQLITE_OK ? layer.zName : nullptr;
}

}  // namespace DBMgr
