// Two files beside the company file know its users while it is open:
//   *-users  each running program holds an operating-system lock on one byte, its number. The
//            system gives the lock back when the program ends, however it ends. Bytes far behind
//            the users' are the turns of the lists.
//   *-locks  a database of the users' names and the locks they hold. Nothing in it needs to
//            outlive the programs, so it is never flushed to the disk. Who is alone with the
//            company file makes it with the first lock: reading needs none.
// Whoever deletes them while the company file is open stops its users from taking further locks.
// Byte 0 of the users file is held while somebody joins or leaves, so that the first one starts
// with a fresh database and the last one can remove both files.
#include "platform/filewarden/locks.h"

#include <fcntl.h>
#include <sys/stat.h>
#include <unistd.h>

#include <algorithm>
#include <chrono>
#include <limits>
#include <map>
#include <set>

#include "platform/basekit/result.h"
#include "platform/filewarden/file_alone.h"
#include "platform/filewarden/side_files.h"
#include "platform/filewarden/sqlite_database.h"

using namespace std::chrono_literals;

namespace DBMgr {
namespace {

constexpr off_t gate = 0;
constexpr off_t firstUser = 1;
constexpr off_t firstTurn = 1 << 20;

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

    bool Lock(off_t byte) { return Control(F_OFD_SETLK, F_WRLCK, byte, 1); }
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
    void Unlock(off_t byte) { Control(F_OFD_SETLK, F_UNLCK, byte, 1); }
    bool IsAlive(off_t user) { return HeldByOther(user, 1); }
    bool HasOtherUsers() { return HeldByOther(firstUser, 0); }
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

  private:
    bool HeldByOther(off_t byte, off_t length) {
        struct flock found {};
        return Control(F_OFD_GETLK, F_WRLCK, byte, length, &found) && found.l_type != F_UNLCK;
    }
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
    // Opens the database of locks and enters this user there. The gate must be held.
    Util::Status Enter();
    Util::Status EnterIfNeeded();
    void Leave();
    bool Remove(const LockKey& key);
    void RemoveDatabase();
    // For who is alone with the company file.
    void CleanUp();
    Util::Status Forget(off_t user);

    std::string m_companyFile;
    std::string m_userName;
    std::string m_usersPath;
    std::string m_locksPath;
    UsersFile m_users;
    std::shared_ptr<Database> m_database;  // null until this user is entered there
    off_t m_self = 0;
    std::map<LockKey, int> m_held;
    std::map<int, int> m_turns;
    std::set<LockKey> m_left;  // given back, but still noted, because the disk was full
    Util::Status m_status;
};

void Bind(Statement& statement, const LockKey& key, off_t user) {
    statement.Bind(1, std::int64_t{static_cast<int>(key.kind)});
    statement.Bind(2, std::int64_t{key.list});
    statement.Bind(3, std::int64_t{key.recNum});
    statement.Bind(4, std::int64_t{user});
}

Util::Status LockTable::Join(const std::string& companyFile, const std::string& userName) {
    m_companyFile = companyFile;
    m_userName = userName.empty() ? "another user" : userName;
    m_usersPath = companyFile + SideFile::users;
    m_locksPath = companyFile + SideFile::locks;
    const Util::Status opened = m_users.Open(companyFile, m_usersPath);
    if (opened.Failed()) return opened;
    const bool isAlone = !m_users.HasOtherUsers();
    if (isAlone) CleanUp();
    for (m_self = firstUser; !m_users.Lock(m_self);) ++m_self;
    Util::Status status = SideFile::TakeJournal(companyFile);
    // Beside others, the locks of a dead user who had this number have to go at once.
    if (status.Succeeded() && !(isAlone && access(m_locksPath.c_str(), F_OK) != 0))
        status = Enter();
    m_users.Unlock(gate);
    const std::string alone = status.Succeeded() ? HeldByOther(fileAloneLock) : "";
    if (alone.empty()) return status;
    return Util::Status(Result::fail, "The company file can't be opened while " + alone +
                                          " does something that needs it alone. Try again later.");
}

Util::Status LockTable::Enter() {
    // A new database must not find the remains of a lost one.
    if (access(m_locksPath.c_str(), F_OK) != 0) RemoveDatabase();
    // Only a file that is new may be closed: closing one that this program has open already would
    // give back the database's own locks on it.
    if (const int made = SideFile::OpenLike(m_companyFile, m_locksPath, O_EXCL); made >= 0)
        close(made);
    if (!SideFile::IsPlain(m_locksPath)) return RefuseFile(m_locksPath);
    Util::Status status = SideFile::TakeJournal(m_locksPath);
    if (status.Succeeded()) m_database = OpenDatabase(m_locksPath, OpenMode::existing, status);
    if (status.Failed()) return status;
    status = m_database->Execute(
        // The journal keeps its room, so that a lock can be given back on a full disk.
        "PRAGMA synchronous = OFF; PRAGMA journal_size_limit = -1; PRAGMA journal_mode = PERSIST;"
        "CREATE TABLE IF NOT EXISTS users (id INTEGER PRIMARY KEY, name TEXT NOT NULL);"
        "CREATE TABLE IF NOT EXISTS locks (kind INTEGER, list INTEGER, record INTEGER,"
        " user_id INTEGER, PRIMARY KEY (kind, list, record, user_id)) WITHOUT ROWID");
    if (status.Succeeded()) status = Forget(m_self);
    if (status.Succeeded()) {
        Statement join = m_database->Prepare("INSERT INTO users (id, name) VALUES (?, ?)");
        join.Bind(1, std::int64_t{m_self});
        join.BindText(2, m_userName);
        status = join.Run();
    }
    if (status.Failed()) m_database.reset();
    return status;
}

Util::Status LockTable::EnterIfNeeded() {
    if (m_database) return {};
    if (!m_users.LockGate()) return RefuseLockedFile(m_usersPath);
    // In another file of that name this user's number may be somebody else's.
    Util::Status status = m_users.IsAt(m_usersPath) ? Enter() : RefuseMovedFile();
    m_users.Unlock(gate);
    return status;
}

void LockTable::Leave() {
    if (m_self == 0) return;
    // Nobody has to wait: the next one who opens the file cleans up as well.
    const bool hasGate = m_users.LockGate(500ms);
    // What stays noted of a program that has ended holds nobody up.
    if (m_database) Forget(m_self).LogFailure();
    m_database.reset();
    if (hasGate && !m_users.HasOtherUsers() && m_users.IsAt(m_usersPath)) {
        CleanUp();
        unlink(m_usersPath.c_str());
    }
}

void LockTable::CleanUp() {
    RemoveDatabase();
    SideFile::RemoveJournal(m_companyFile);
}

void LockTable::RemoveDatabase() {
    for (const char* ending : {"", SideFile::journal, SideFile::log})
        unlink((m_locksPath + ending).c_str());
}

Util::Status LockTable::Forget(off_t user) {
    for (const char* sql :
         {"DELETE FROM locks WHERE user_id = ?", "DELETE FROM users WHERE id = ?"}) {
        Statement statement = m_database->Prepare(sql);
        statement.Bind(1, std::int64_t{user});
        if (Util::Status status = statement.Run(); status.Failed()) return status;
    }
    return {};
}

bool LockTable::Acquire(const LockKey& key, std::string* holder) {
    if (holder) holder->clear();
    m_status = {};
    if (const auto held = m_held.find(key); held != m_held.end()) {
        ++held->second;
        return true;
    }
    m_status = EnterIfNeeded();
    if (m_status.Succeeded()) m_status = m_database->Begin();
    if (m_status.Failed()) return false;
    if (key.kind != LockKind::use) {
        const std::string other = HeldByOther(key);
        if (!other.empty()) {
            m_database->Rollback();
            if (holder) *holder = other;
            return false;
        }
    }
    Statement insert = m_database->Prepare(
        "INSERT INTO locks (kind, list, record, user_id) VALUES (?, ?, ?, ?)"
        " ON CONFLICT DO NOTHING");
    Bind(insert, key, m_self);
    insert.RunInTransaction();
    m_status = m_database->Commit();
    if (m_status.Failed()) return false;
    m_held[key] = 1;
    m_left.erase(key);
    return true;
}

void LockTable::Release(const LockKey& key) {
    const auto held = m_held.find(key);
    if (held == m_held.end() || --held->second > 0) return;
    m_held.erase(held);
    m_left.insert(key);
    std::erase_if(m_left, [this](const LockKey& left) { return Remove(left); });
}

bool LockTable::Remove(const LockKey& key) {
    Statement remove = m_database->Prepare(
        "DELETE FROM locks WHERE kind = ? AND list = ? AND record = ? AND user_id = ?");
    Bind(remove, key, m_self);
    return remove.Run().Succeeded();
}

std::string LockTable::HeldByOther(const LockKey& key) {
    if (!m_database) {
        if (!m_users.HasOtherUsers()) return {};
        // Who keeps the users file locked may hold anything.
        if (!m_users.LockGate()) return "another user";
        m_users.Unlock(gate);
        if (EnterIfNeeded().Failed()) return {};
    }
    off_t dead = 0;
    {
        Statement others = m_database->Prepare(
            "SELECT id, name FROM locks JOIN users ON id = user_id"
            " WHERE kind = ? AND list = ? AND record BETWEEN ? AND ? AND id <> ?");
        const bool any = key.recNum == LockKey::anyRecord;
        others.Bind(1, std::int64_t{static_cast<int>(key.kind)});
        others.Bind(2, std::int64_t{key.list});
        others.Bind(3, std::int64_t{any ? 0 : key.recNum});
        others.Bind(4, std::int64_t{any ? std::numeric_limits<int>::max() : key.recNum});
        others.Bind(5, std::int64_t{m_self});
        while (others.Next()) {
            if (m_users.IsAlive(others.GetInt(0))) return others.GetText(1);
            dead = others.GetInt(0);
        }
    }
    // Only inside a transaction can nobody else have taken over the number in the meantime.
    if (dead != 0 && m_database->InTransaction()) Forget(dead).LogFailure();
    return {};
}

bool LockTable::TakeTurn(int list) {
    m_status = {};
    int& taken = m_turns[list];
    if (taken == 0 && !m_users.LockWithin(2500ms, firstTurn + list)) return false;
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
