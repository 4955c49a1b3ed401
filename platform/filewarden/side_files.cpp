// Nothing here opens one of the files: closing it again would give back the database's own locks on
// it.
#include "platform/filewarden/side_files.h"

#include <fcntl.h>
#include <sys/stat.h>
#include <unistd.h>

#include <filesystem>

namespace DBMgr::SideFile {

std::vector<std::string> GetAllFiles(const std::string& companyFile) {
    std::vector<std::string> files{companyFile + keys, companyFile + users};
    for (const std::string& database : {companyFile, companyFile + locks}) {
        for (const char* ending : {"", log, logIndex, journal}) files.push_back(database + ending);
    }
    return files;
}

bool IsPlain(const std::string& path) {
    struct stat file {};
    return lstat(path.c_str(), &file) == 0 && S_ISREG(file.st_mode) && file.st_nlink == 1;
}

void ShareLike(const std::string& companyFile, const std::string& path) {
    struct stat company {};
    if (stat(companyFile.c_str(), &company) != 0 || !IsPlain(path)) return;
    // Only the administrator can give a file away, and only a member can give it to a group.
    constexpr auto sameOwner = static_cast<uid_t>(-1);
    const bool hasGroup = lchown(path.c_str(), company.st_uid, company.st_gid) == 0 ||
                          lchown(path.c_str(), sameOwner, company.st_gid) == 0;
    const bool forAll = company.st_mode & S_IWOTH;
    mode_t rights = S_IRUSR | S_IWUSR;
    if (hasGroup ? company.st_mode & S_IWGRP : forAll) rights |= S_IRGRP | S_IWGRP;
    if (forAll) rights |= S_IROTH | S_IWOTH;
    fchmodat(AT_FDCWD, path.c_str(), rights, AT_SYMLINK_NOFOLLOW);
}

void KeepName(const std::string& path) {
    const std::filesystem::path folder = std::filesystem::path(path).replace_filename(".");
    const int opened = open(folder.c_str(), O_RDONLY | O_DIRECTORY | O_CLOEXEC);
    if (opened < 0) return;
    fsync(opened);
    close(opened);
}

}  // namespace DBMgr::SideFile
