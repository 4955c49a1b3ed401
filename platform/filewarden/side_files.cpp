// Nothing here opens one of the files to read it: closing it again would give back the database's
// own locks on it.
#include "platform/filewarden/side_files.h"

#include <fcntl.h>
#include <grp.h>
#include <pwd.h>
#include <sys/stat.h>
#include <unistd.h>

#include <algorithm>
#include <filesystem>

#include "platform/basekit/codepage.h"
#include "platform/basekit/result.h"

namespace DBMgr::SideFile {
namespace {

bool IsMember(uid_t user, gid_t group) {
    const passwd* person = getpwuid(user);
    if (!person) return false;
    int count = 0;
    getgrouplist(person->pw_name, person->pw_gid, nullptr, &count);
    std::vector<gid_t> groups(count);
    getgrouplist(person->pw_name, person->pw_gid, groups.data(), &count);
    return std::ranges::find(groups, group) != groups.end();
}

}  // namespace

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

bool IsFromWriters(int file, const std::string& companyFile) {
    struct stat found {
    }, company{};
    if (fstat(file, &found) != 0 || stat(companyFile.c_str(), &company) != 0) return false;
    if (!S_ISREG(found.st_mode)) return false;
    if (company.st_mode & S_IWOTH) return true;

    const bool hasWriters = company.st_mode & S_IWGRP;
    const bool isOpenToMore =
        found.st_mode & S_IWOTH ||
        (found.st_mode & S_IWGRP && !(hasWriters && found.st_gid == company.st_gid));
    const uid_t owner = found.st_uid;
    constexpr uid_t administrator = 0;
    return !isOpenToMore &&
           (owner == company.st_uid || owner == geteuid() || owner == administrator ||
            (hasWriters && IsMember(owner, company.st_gid)));
}

Util::Status CheckLogs(const std::string& companyFile) {
    for (const char* ending : {log, logIndex, journal}) {
        const std::string path = companyFile + ending;
        // This way a file is only looked at, and a link itself is found.
        const int file = open(path.c_str(), O_PATH | O_NOFOLLOW | O_CLOEXEC);
        if (file < 0) continue;
        const bool isOurs = IsFromWriters(file, companyFile);
        close(file);
        if (!isOurs) return RefuseForeign(path);
    }
    return {};
}

Util::Status RefuseForeign(const std::string& path) {
    std::string name;
    CodePage::FromUtf8(path, name);
    return {Result::fail,
            "\"" + name +
                "\" may come from somebody who isn't allowed to change the company file, so it "
                "isn't used. Ask its owner what it is, and move it to another folder."};
}

void ShareLike(const std::string& companyFile, const std::string& path) {
    struct stat company {
    }, file{};
    if (stat(companyFile.c_str(), &company) != 0 || !IsPlain(path)) return;
    // The administrator could make a stranger's file look like one of the company's.
    if (lstat(path.c_str(), &file) != 0) return;
    if (file.st_uid != geteuid() && file.st_uid != company.st_uid) return;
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
