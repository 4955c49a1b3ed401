// The open company file. One is open at a time; everything that is stored goes through it.
#pragma once

#include <functional>
#include <initializer_list>
#include <memory>
#include <string>
#include <string_view>

#include "platform/basekit/status.h"
#include "platform/filewarden/database.h"
#include "platform/filewarden/locks.h"
#include "platform/filewarden/vault.h"

// How the rules of the lists see the file: by records and keys, or by queries. Both roads lead to
// the same tables.
enum class FileKind { records = 1, sql = 2 };

class IDBManager {
  public:
    virtual ~IDBManager() = default;
    virtual int GetKind() = 0;
    virtual DBMgr::Database& GetDatabase() = 0;
    virtual DBMgr::Locks& GetLocks() = 0;
    virtual DBMgr::Vault& GetVault() = 0;
    // The version of the program that wrote the file; raised when its records were upgraded.
    virtual int GetFileVersion() = 0;
    virtual Util::Status SetFileVersion(int version) = 0;
    virtual const std::string& GetPath() = 0;
};

namespace DBMgr {

// Newest version that this program reads and the one it writes.
inline constexpr int currentFileVersion = 701;

class DBManager {
  public:
    // Opens the empty file at `path`, writes what a company starts with (no encrypted texts), and
    // closes it.
    using Furnish = std::function<Util::Status(const std::string& path)>;

    // Makes a new company file, whole or not at all. An existing file is never overwritten.
    static Util::Status Create(const std::string& path, FileKind kind = FileKind::sql,
                               const Furnish& furnish = {});
    // Whether it is a company file, open or not, or the name of one of the files beside it. Nothing
    // else may be written there.
    static bool BelongsToCompany(const std::string& path);
    // Opens a company file and makes it the active one in place of the one that was open. Every
    // refusal says what is wrong with the file in words that a user can act on, and changes
    // nothing.
    static Util::Status Open(const std::string& path, const std::string& userName);
    // Rolls back what is still open.
    static void Close();
    // For who closes the file soon: a transaction that somebody has open can't be finished any
    // more.
    static void EndTransactions();
    // Null while no company file is open.
    static IDBManager* GetActiveFileMgr();
    // How many files this program has opened so far, by which what is of an earlier one is known.
    static int CountOpenings();
};

// What is refused while no company file is open.
Util::Status RefuseWithoutFile();

// A statement of the open company file, with whole numbers for its first parameters; one that has
// failed when no file is open.
Statement Prepare(std::string_view sql, std::initializer_list<std::int64_t> values = {});

// Tables that a library keeps in every company file. A static object declares them by statements of
// the form CREATE TABLE (or INDEX) IF NOT EXISTS, or by a function that makes them where they are
// missing; a file that lacks them gets them when it is opened.
class TableDefinition {
  public:
    explicit TableDefinition(const char* sql);
    explicit TableDefinition(std::function<Util::Status(Database&)> make);
};

// A transaction for as long as the object lives: rolled back unless Commit was called.
class DMTransactionHelper {
  public:
    explicit DMTransactionHelper(IDBManager* manager = DBManager::GetActiveFileMgr());
    ~DMTransactionHelper();
    DMTransactionHelper(const DMTransactionHelper&) = delete;
    DMTransactionHelper& operator=(const DMTransactionHelper&) = delete;

    const Util::Status& GetStatus() const { return m_status; }
    Util::Status Commit();

  private:
    std::weak_ptr<Database> m_database;  // the company may be closed before the scope ends
    Util::Status m_status;
    bool m_open = false;
};

using DMTransaction = DMTransactionHelper;

}  // namespace DBMgr
