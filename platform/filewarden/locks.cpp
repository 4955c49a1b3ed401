// A file beside the company file knows its users while it is open. They lock bytes of it, most of
// them far behind its end, and the system gives a lock back when the program ends, however it ends:
//   byte 0        is held while somebody joins or leaves, so that the last one can remove the file
//   the next ones each running program holds one, its number; their users' names are what the file
//                 itself contains
//   then          the turns of the lists
//   the rest      the locks: of each key, every program has a byte of its own
// Whoever deletes the file while the company file is open stops its users from taking further
// locks.
#include "platform/filewarden/locks.h"

#include <fcntl.h>
#include <sys/stat.h>
#include <unistd.h>

#include <algorithm>
#include <cerrno>
#include <chrono>
#include <map>

#include "platform/basekit/ops.h"
#include "platform/basekit/result.h"
#include "platform/filewarden/company_file.h"
#include "platform/filewarden/file_alone.h"
#include "platform/filewarden/side_files.h"
#include "platform/filewarden/sqlite_database.h"

using namespace std::chrono_literals;

namespace DBMgr {
namespace {

constexpr off_t gate = 0;
constexpr off_t firstUser = 1;
constexpr off_t firstTurn = 1 << 20;
// The places of the locks: which kind, which list, which record, whose.
constexpr off_t mostUsers = 1 << 12;
constexpr int recordBits = 31, listBits = 16;

off_t FindBytes(const LockKey& key) {
    // What lies before the first kind is for the users and their turns.
    const off_t kind = 1 + static_cast<off_t>(key.kind);
    const off_t list = kind << listBits | static_cast<std::uint16_t>(key.list);
    return (list << recordBits | key.recNum) * mostUsers;
}

Util::Status RefuseFile(const std::string& path) {
    return {Result::fail,
            "The file that notes who uses the company file can't be written: " + path +
                ". If it is a link, delete it. Otherwise check whether its folder "
                "has room."};
}

Util::Status RefuseLockedFile(const std::string& path) {
    return {Result::fail,
            "Another program keeps the file locked that notes who uses the company file: " + path +
                ". Try again later. If that doesn't help, whoever uses the company file has to "
                "close it."};
}

class UsersFile {
  public:
    ~UsersFile() { Close(); }

    // With the gate.
    Util::Status Open(const std::string& companyFile, const std::string& path) {
        for (;;) {
            m_file = SideFile::OpenLike(companyFile, path);
            if (m_file < 0) return RefuseFile(path);
            if (!LockGate()) return RefuseLockedFile(path);
            // The last user may have removed the file between the two steps.
            if (IsAt(path)) return {};
            Close();
        }
    }
    // False when the file of that name is gone or another one.
    bool IsAt(const std::string& path) const {
        struct stat opened {
        }, present{};
        return fstat(m_file, &opened) == 0 && stat(path.c_str(), &present) == 0 &&
               opened.st_ino == present.st_ino && opened.st_dev == present.st_dev;
    }
    void Close() {
        if (m_file >= 0) close(m_file);
        m_file = -1;
    }

    bool Lock(off_t byte, off_t length = 1) { return Control(F_OFD_SETLK, F_WRLCK, byte, length); }
    // Nobody needs it for longer than that, but anybody can keep it who may open the file. Then
    // it isn't waited for again.
    bool LockGate(std::chrono::milliseconds patience = 5s) {
        m_isGateStuck = !LockWithin(m_isGateStuck ? 0s : patience, gate);
        return !m_isGateStuck;
    }
    bool LockWithin(std::chrono::milliseconds patience, off_t byte) {
        constexpr int pauseInMicroseconds = 10'000;
        const std::int64_t mostTries = patience / std::chrono::microseconds(pauseInMicroseconds);
        for (int tries = 0; !Lock(byte); ++tries) {
            if (tries == mostTries) return false;
            usleep(pauseInMicroseconds);
        }
        return true;
    }
    void Unlock(off_t byte, off_t length = 1) { Control(F_OFD_SETLK, F_UNLCK, byte, length); }
    // Where it begins; negative when there is none in that range.
    off_t FindLockOfOther(off_t byte, off_t length) {
        struct flock found {};
        const bool isFound =
            Control(F_OFD_GETLK, F_WRLCK, byte, length, &found) && found.l_type != F_UNLCK;
        return isFound ? found.l_start : -1;
    }
    bool HasOtherUsers() { return FindLockOfOther(firstUser, 0) >= 0; }
    // Those with the numbers from `first` up to `end`. The system names any one of them.
    int CountOthers(off_t first = firstUser, off_t end = firstTurn) {
        struct flock found {};
        if (first >= end || !Control(F_OFD_GETLK, F_WRLCK, first, end - first, &found) ||
            found.l_type == F_UNLCK) {
            return 0;
        }
        const off_t user = std::max(first, found.l_start);
        const off_t next = found.l_len == 0 ? end : found.l_start + found.l_len;
        return CountOthers(first, user) + 1 + CountOthers(next, end);
    }

    // Where that fails, the others read that another user has the lock.
    void WriteName(off_t user, const std::string& name) {
        char text[nameSize] = "";
        name.copy(text, nameSize - 1);
        // Somebody could have made a second name for a file that is none of the company's.
        struct stat file {};
        const bool isOurs =
            fstat(m_file, &file) == 0 && S_ISREG(file.st_mode) && file.st_nlink == 1;
        if (!isOurs || pwrite(m_file, text, nameSize, user * nameSize) < 0) {
            Util::Ops::Log(Util::Ops::information, "The name of the user can't be noted.");
        }
    }
    std::string ReadName(off_t user) const {
        char text[nameSize + 1] = "";
        return pread(m_file, text, nameSize, user * nameSize) > 0 && *text ? text : "another user";
    }

  private:
    static constexpr int nameSize = 256;

    bool Control(int command, short type, off_t byte, off_t length, struct flock* found = nullptr) {
        struct flock lock {};
        lock.l_type = type;
        lock.l_whence = SEEK_SET;
        lock.l_start = byte;
        lock.l_len = length;
        int result;
        do result = fcntl(m_file, command, &lock);
        while (result != 0 && errno == EINTR);
        if (found) *found = lock;
        return result == 0;
    }

    int m_file = -1;
    bool m_isGateStuck = false;
};

class LockTable final : public Locks {
  public:
    ~LockTable() override { Leave(); }

    Util::Status Join(const std::string& companyFile, const std::string& userName);

    bool Acquire(const LockKey& key, std::string* holder) override;
    const Util::Status& GetStatus() const override { return m_status; }
    void Release(const LockKey& key) override;
    std::string HeldByOther(const LockKey& key) override;
    bool TakeTurn(int list) override;
    void EndTurn(int list) override;
    int CountUsers() override { return 1 + m_users.CountOthers(); }
    int GetUserNumber() const override { return static_cast<int>(m_self); }
    void ExplainRefusal(const Util::Status& why) override { m_status = why; }

  private:
    void Leave();
    // For who is alone with the company file.
    void CleanUp();

    std::string m_companyFile;
    std::string m_usersPath;
    UsersFile m_users;
    off_t m_self = 0;
    std::map<LockKey, int> m_held;
    std::map<int, int> m_turns;
    Util::Status m_status;
};

Util::Status LockTable::Join(const std::string& companyFile, const std::string& userName) {
    m_companyFile = companyFile;
    m_usersPath = companyFile + SideFile::users;
    const Util::Status opened = m_users.Open(companyFile, m_usersPath);
    if (opened.Failed()) return opened;
    if (!m_users.HasOtherUsers()) CleanUp();
    for (m_self = firstUser; !m_users.Lock(m_self);) ++m_self;
    m_users.WriteName(m_self, userName);
    const Util::Status status = SideFile::TakeJournal(companyFile);
    m_users.Unlock(gate);
    const std::string alone = status.Succeeded() ? HeldByOther(fileAloneLock) : "";
    if (alone.empty()) return status;
    return Util::Status(Result::fail, "The company file can't be opened while " + alone +
                                          " does something that needs it alone. Try again later.");
}

void LockTable::Leave() {
    if (m_self == 0) return;
    // Nobody has to wait: the next one who opens the file cleans up as well.
    const bool hasGate = m_users.LockGate(500ms);
    if (hasGate && !m_users.HasOtherUsers() && m_users.IsAt(m_usersPath)) {
        CleanUp();
        unlink(m_usersPath.c_str());
    }
}

void LockTable::CleanUp() {
    SideFile::RemoveJournal(m_companyFile);
    // Earlier versions noted the locks in a database.
    for (const char* ending : {"", SideFile::journal, SideFile::log})
        unlink((m_companyFile + SideFile::locks + ending).c_str());
}

bool LockTable::Acquire(const LockKey& key, std::string* holder) {
    if (holder) holder->clear();
    m_status = {};
    if (const auto held = m_held.find(key); held != m_held.end()) {
        ++held->second;
        return true;
    }
    // In another file of that name nobody would see the lock.
    if (!m_users.IsAt(m_usersPath)) {
        m_status = RefuseMovedFile();
        return false;
    }
    const off_t all = FindBytes(key), own = all + m_self;
    const bool isShared = key.kind == LockKind::use;
    if (isShared ? !m_users.Lock(own) : !m_users.Lock(all, mostUsers)) {
        const bool isHeld = errno == EAGAIN || errno == EACCES;
        if (!isHeld) m_status = RefuseFile(m_usersPath);
        if (isHeld && holder) *holder = HeldByOther(key);
        return false;
    }
    // Nobody else had a byte of the key, and its own one keeps the others off.
    if (!isShared) {
        m_users.Unlock(all, m_self);
        m_users.Unlock(own + 1, mostUsers - m_self - 1);
    }
    m_held[key] = 1;
    return true;
}

void LockTable::Release(const LockKey& key) {
    const auto held = m_held.find(key);
    if (held == m_held.end() || --held->second > 0) return;
    m_held.erase(held);
    m_users.Unlock(FindBytes(key) + m_self);
}

std::string LockTable::HeldByOther(const LockKey& key) {
    const bool any = key.recNum == LockKey::anyRecord;
    const off_t first = FindBytes(any ? LockKey{key.kind, key.list} : key);
    const off_t held = m_users.FindLockOfOther(first, any ? mostUsers << recordBits : mostUsers);
    return held < 0 ? "" : m_users.ReadName(held % mostUsers);
}

bool LockTable::TakeTurn(int list) {
    m_status = {};
    int& taken = m_turns[list];
    // Others may have the turn and wait for the file. Whoever can write there outlasts a few of
    // them, since they can save nothing before that.
    IDBManager* file = DBManager::GetActiveFileMgr();
    const bool hasFile = file && file->GetDatabase().InTransaction();
    if (taken == 0 && !m_users.LockWithin(hasFile ? 30s : 2500ms, firstTurn + list)) return false;
    ++taken;
    return true;
}

void LockTable::EndTurn(int list) {
    if (--m_turns[list] == 0) m_users.Unlock(firstTurn + list);
}

}  // namespace

std::unique_ptr<Locks> JoinUsers(const std::string& companyFile, const std::string& userName,
                                 Util::Status& status) {
    auto locks = std::make_unique<LockTable>();
    status = locks->Join(companyFile, userName);
    if (status.Failed()) locks.reset();
    return locks;
}

}  // namespace DBMgr
