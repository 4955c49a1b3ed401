// As long as a program works in its folder, it holds an operating-system lock on a file there. The
// system gives the lock back when the program ends, however it ends.
#include "platform/filewarden/workshop.h"

#include <fcntl.h>
#include <fnmatch.h>
#include <sys/stat.h>
#include <unistd.h>

#include <climits>
#include <cstdlib>
#include <filesystem>
#include <utility>

#include "platform/filewarden/side_files.h"

namespace DBMgr {
namespace {

constexpr char companyName[] = "company", ending[] = ".unfinished-XXXXXX",
               anyWorkshop[] = "*.unfinished-??????";

// A network folder may not tell whether a program on another machine holds a lock, so each machine
// cleans up only what its own programs have left.
const std::string& GetLockName() {
    static const std::string name = [] {
        char machine[HOST_NAME_MAX + 1] = "";
        gethostname(machine, HOST_NAME_MAX);
        return std::string("made-on-") + machine;
    }();
    return name;
}

bool Lock(int file) {
    struct flock whole {};
    whole.l_type = F_WRLCK;
    whole.l_whence = SEEK_SET;
    return fcntl(file, F_OFD_SETLK, &whole) == 0;
}

void Close(int file) {
    if (file >= 0) close(file);
}

// The lock must be held. Its file goes last, so that a program that is killed here leaves a folder
// that can still be cleaned up. Nothing else is deleted that may lie there.
void Empty(int folder) {
    for (const std::string& file : SideFile::GetAllFiles(companyName)) {
        unlinkat(folder, file.c_str(), 0);
    }
    unlinkat(folder, GetLockName().c_str(), 0);
}

// Such a folder is this user's alone.
bool IsOurs(int folder) {
    struct stat found {};
    return fstat(folder, &found) == 0 && found.st_uid == geteuid() &&
           (found.st_mode & ACCESSPERMS) == S_IRWXU;
}

void RemoveIfLeft(const std::string& path) {
    const int folder = open(path.c_str(), O_RDONLY | O_DIRECTORY | O_NOFOLLOW | O_CLOEXEC);
    if (folder >= 0 && IsOurs(folder)) {
        const int lock = openat(folder, GetLockName().c_str(), O_RDWR | O_NOFOLLOW | O_CLOEXEC);
        if (lock >= 0 && Lock(lock)) Empty(folder);
        Close(lock);
        // This fails while anything is in it, as in the folder of a program at work.
        rmdir(path.c_str());
    }
    Close(folder);
}

}  // namespace

Workshop::Workshop(const std::string& companyFile) {
    std::error_code error;
    const auto place = std::filesystem::path(companyFile).replace_filename(".");
    std::filesystem::directory_iterator entries(place, error);
    for (; !error && entries != end(entries); entries.increment(error)) {
        if (fnmatch(anyWorkshop, entries->path().filename().c_str(), 0) == 0) {
            RemoveIfLeft(entries->path().string());
        }
    }
    // Until it is locked, another program may take the folder for one that was left.
    constexpr int mostTries = 10;
    for (int tries = 0; tries < mostTries; ++tries) {
        m_path = companyFile + ending;
        if (!mkdtemp(m_path.data()) || Open()) break;
    }
}

bool Workshop::Open() {
    m_folder = open(m_path.c_str(), O_RDONLY | O_DIRECTORY | O_NOFOLLOW | O_CLOEXEC);
    m_lock = openat(m_folder, GetLockName().c_str(), O_RDWR | O_CREAT | O_EXCL | O_CLOEXEC,
                    S_IRUSR | S_IWUSR);
    struct stat made {};
    if (m_lock >= 0 && Lock(m_lock) && fstat(m_lock, &made) == 0 && made.st_nlink > 0) return true;
    Leave();
    return false;
}

// A network folder keeps a deleted file until it is closed, and can't be removed before that.
void Workshop::Leave() {
    Empty(m_folder);
    Close(std::exchange(m_lock, -1));
    Close(std::exchange(m_folder, -1));
    rmdir(m_path.c_str());
}

Workshop::~Workshop() {
    if (IsOpen()) Leave();
}

std::string Workshop::GetCompanyFile() const { return m_path + "/" + companyName; }

}  // namespace DBMgr
