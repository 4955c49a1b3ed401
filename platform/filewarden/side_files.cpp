// Nothing here opens one of the files to read it: closing it again would give back the database's
// own locks on it.
#include "platform/filewarden/side_files.h"

#include <fcntl.h>
#include <grp.h>
#include <pwd.h>
#include <sys/stat.h>
#include <sys/xattr.h>
#include <unistd.h>

#include <algorithm>
#include <cerrno>
#include <cstdint>
#include <cstdio>
#include <filesystem>
#include <span>

#include "platform/basekit/codepage.h"
#include "platform/basekit/result.h"

namespace DBMgr::SideFile {
namespace {

// A file may have a list of the people who may use it, as the system keeps it.
class AccessList {
  public:
    enum Kind : std::uint16_t { ofOwner = 1, ofUser = 2, ofOwnGroup = 4, ofGroup = 8 };
    enum Rights : std::uint16_t { mayWrite = 2, mayReadAndWrite = 6 };
    struct Entry {
        std::uint16_t kind, rights;
        std::uint32_t id;
    };
    static constexpr char name[] = "system.posix_acl_access";

    // False without a list.
    bool Read(const std::string& path) {
        const ssize_t size = getxattr(path.c_str(), name, &m_list, sizeof m_list - sizeof(Entry));
        m_count = size <= 0 ? 0 : (size - sizeof m_list.version) / sizeof(Entry);
        return m_count != 0;
    }
    bool Write(const std::string& path) const {
        const std::size_t size = sizeof m_list.version + m_count * sizeof(Entry);
        return setxattr(path.c_str(), name, &m_list, size, 0) == 0;
    }
    // The owner comes first, and people before groups.
    std::span<Entry> GetEntries() { return {m_list.entries, m_count}; }
    // For a list that was just read.
    void AddUser(std::uint32_t user) {
        Entry* const second = m_list.entries + 1;
        std::copy_backward(second, m_list.entries + m_count, m_list.entries + m_count + 1);
        *second = {ofUser, mayReadAndWrite, user};
        ++m_count;
    }

  private:
    struct {
        std::uint32_t version;
        Entry entries[1000];
    } m_list{};
    std::size_t m_count = 0;
};

std::string FolderOf(const std::string& path) {
    return std::filesystem::path(path).replace_filename(".").string();
}

// What was made or renamed there outlasts a failure of the power from now on.
void KeepNamesOf(const std::string& folder) {
    const int opened = open(folder.c_str(), O_RDONLY | O_DIRECTORY | O_CLOEXEC);
    if (opened < 0) return;
    fsync(opened);
    close(opened);
}

// False for a link, by which somebody could lead us to a file that is none of the company's.
bool IsPlain(const std::string& path) {
    struct stat file {};
    return lstat(path.c_str(), &file) == 0 && S_ISREG(file.st_mode) && file.st_nlink == 1;
}

// As the system's `open`. In a folder where people may delete only their own files, that may refuse
// O_CREAT for a file of somebody else, though he lets us write it.
int OpenOrMake(const char* path, int flags, int rights) {
    if (flags & O_CREAT && !(flags & O_EXCL)) {
        const int there = open(path, flags & ~O_CREAT);
        if (there >= 0 || errno != ENOENT) return there;
    }
    return open(path, flags, rights);
}

// Whether people may put files beside the company file who may not write it.
bool IsFolderOpenToMore(const std::string& companyFile) {
    struct stat folder {
    }, company{};
    if (stat(FolderOf(companyFile).c_str(), &folder) != 0) return true;
    if (stat(companyFile.c_str(), &company) != 0) return true;
    if (company.st_mode & S_IWOTH) return false;
    // With a list of people who may use the file, its own group says little.
    const bool hasList = getxattr(companyFile.c_str(), AccessList::name, nullptr, 0) > 0;
    const bool isOfWriters =
        company.st_mode & S_IWGRP && (hasList || folder.st_gid == company.st_gid);
    return folder.st_mode & S_IWOTH || (folder.st_mode & S_IWGRP && !isOfWriters);
}

bool IsMember(uid_t user, gid_t group) {
    const passwd* person = getpwuid(user);
    if (!person) return false;
    int count = 0;
    getgrouplist(person->pw_name, person->pw_gid, nullptr, &count);
    std::vector<gid_t> groups(count);
    getgrouplist(person->pw_name, person->pw_gid, groups.data(), &count);
    return std::ranges::find(groups, group) != groups.end();
}

// Those on the company file's list who may write get the other file too, its owner by an entry of
// his own. False without a list.
bool ShareByList(const std::string& companyFile, uid_t owner, bool hasGroup,
                 const std::string& path) {
    AccessList list;
    if (!list.Read(companyFile)) return false;
    list.AddUser(owner);
    for (AccessList::Entry& each : list.GetEntries()) {
        const bool isWriter =
            each.kind == AccessList::ofOwner || (each.rights & AccessList::mayWrite &&
                                                 (each.kind != AccessList::ofOwnGroup || hasGroup));
        each.rights = isWriter ? AccessList::mayReadAndWrite : 0;
    }
    return list.Write(path);
}

}  // namespace

std::vector<std::string> GetAllFiles(const std::string& companyFile) {
    std::vector<std::string> files{companyFile + keys, companyFile + users};
    for (const std::string& database : {companyFile, companyFile + locks}) {
        for (const char* ending : {"", journal, log}) files.push_back(database + ending);
    }
    return files;
}

bool Exists(const std::string& path) {
    struct stat file {};
    return lstat(path.c_str(), &file) == 0;
}

bool HasContent(const std::string& path) {
    struct stat file {};
    return stat(path.c_str(), &file) == 0 && file.st_size > 0;
}

bool IsFromWriters(const std::string& path, const std::string& companyFile) {
    if (!IsFolderOpenToMore(companyFile)) return true;
    struct stat found {
    }, company{}, folder{};
    if (lstat(path.c_str(), &found) != 0 || stat(companyFile.c_str(), &company) != 0 ||
        stat(FolderOf(path).c_str(), &folder) != 0) {
        return false;
    }
    const uid_t owner = found.st_uid;
    constexpr uid_t administrator = 0;
    if (owner == company.st_uid || owner == geteuid() || owner == administrator) return true;
    // With a list, these are the most that anybody on it has.
    if (!(company.st_mode & S_IWGRP)) return false;
    const auto isIn = [&](gid_t group) {
        // Only a member can have given a file to the group, unless the folder does that with each.
        const bool isGiven = found.st_gid == group && !(folder.st_mode & S_ISGID);
        return isGiven || IsMember(owner, group);
    };
    AccessList list;
    if (!list.Read(companyFile)) return isIn(company.st_gid);
    // Who is named has no further rights by a group.
    for (const auto& [kind, rights, id] : list.GetEntries()) {
        const bool isWriter = rights & AccessList::mayWrite;
        if (kind == AccessList::ofUser && id == owner) return isWriter;
        if (isWriter && ((kind == AccessList::ofOwnGroup && isIn(company.st_gid)) ||
                         (kind == AccessList::ofGroup && isIn(id)))) {
            return true;
        }
    }
    return false;
}

Util::Status RefuseForeign(const std::string& path) {
    std::string name;
    CodePage::FromUtf8(path, name);
    return {Result::fail,
            "\"" + name +
                "\" may come from somebody who isn't allowed to change the company file, so it "
                "isn't used. Ask its owner what it is, and move it to another folder."};
}

int OpenLike(const std::string& companyFile, const std::string& path, int flags) {
    const int file = OpenOrMake(path.c_str(), O_RDWR | O_CREAT | O_NOFOLLOW | O_CLOEXEC | flags,
                                S_IRUSR | S_IWUSR);
    if (file >= 0) ShareLike(companyFile, path);
    return file;
}

bool MakeLike(const std::string& companyFile, const std::string& path) {
    const int made = OpenLike(companyFile, path, O_EXCL);
    if (made < 0) return false;
    close(made);
    KeepNamesOf(FolderOf(path));
    return true;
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
    if (ShareByList(companyFile, company.st_uid, hasGroup, path)) return;
    const bool forAll = company.st_mode & S_IWOTH;
    mode_t rights = S_IRUSR | S_IWUSR;
    if (hasGroup ? company.st_mode & S_IWGRP : forAll) rights |= S_IRGRP | S_IWGRP;
    if (forAll) rights |= S_IROTH | S_IWOTH;
    fchmodat(AT_FDCWD, path.c_str(), rights, AT_SYMLINK_NOFOLLOW);
}

Util::Status TakeJournal(const std::string& companyFile) {
    for (const char* ending : {journal, log}) {
        // A log has no use here, but its name is kept from those who could take it.
        if (ending == log && !IsFolderOpenToMore(companyFile)) continue;
        const std::string path = companyFile + ending;
        if (!MakeLike(companyFile, path) && errno == EEXIST && !IsFromWriters(path, companyFile)) {
            return RefuseForeign(path);
        }
    }
    return {};
}

void RemoveJournal(const std::string& companyFile) {
    for (const char* ending : {journal, log}) {
        const std::string path = companyFile + ending;
        if (!HasContent(path)) unlink(path.c_str());
    }
}

bool GiveName(const std::string& file, const std::string& name) {
    bool isGiven = renameat2(AT_FDCWD, file.c_str(), AT_FDCWD, name.c_str(), RENAME_NOREPLACE) == 0;
    // NTFS and some network folders don't know that flag.
    if (!isGiven && errno == EINVAL)
        isGiven = !Exists(name) && rename(file.c_str(), name.c_str()) == 0;
    KeepNamesOf(FolderOf(name));
    return isGiven;
}

}  // namespace DBMgr::SideFile
