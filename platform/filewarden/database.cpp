// Statements and transactions on SQLite.
#include "platform/filewarden/database.h"

#include <sqlite3.h>
#include <sys/stat.h>

#include <algorithm>
#include <cerrno>
#include <cstring>
#include <filesystem>
#include <optional>
#include <unordered_map>
#include <vector>

#include "platform/basekit/codepage.h"
#include "platform/basekit/ops.h"
#include "platform/filewarden/committed.h"
#include "platform/filewarden/company_file.h"
#include "platform/filewarden/file_layer.h"
#include "platform/filewarden/indexes.h"
#include "platform/filewarden/look_at_file.h"
#include "platform/filewarden/read_again.h"
#include "platform/filewarden/record_numbers.h"
#include "platform/filewarden/save_history.h"
#include "platform/filewarden/side_files.h"
#include "platform/filewarden/sqlite_database.h"
#include "platform/filewarden/table_stamp.h"
#include "platform/toolbench/approve.h"
#include "platform/toolbench/notify.h"

namespace DBMgr {
namespace {

constexpr int busyMilliseconds = 5000;

bool IsAscii(std::string_view text) {
    unsigned char seen = 0;
    for (unsigned char c : text) seen |= c;
    return seen < 0x80;
}

// Bytes that are no UTF-8 were written by a foreign tool and are taken as they stand.
std::string FromFile(std::string_view utf8) {
    std::string text;
    if (CodePage::FromUtf8(utf8, text) == CodePage::Conversion::invalid) text = utf8;
    return text;
}

Util::Status Explain(sqlite3* db, int result) {
    const auto failure = [](const char* text) { return Util::Status(Result::fail, text); };
    int kind = result & 0xFF;
    if (kind == SQLITE_IOERR || kind == SQLITE_CANTOPEN) {
        const int error = sqlite3_system_errno(db);
        if (error == ENOSPC || error == EDQUOT) kind = SQLITE_FULL;
    }
    switch (kind) {
        case SQLITE_BUSY:
        case SQLITE_LOCKED:
            return Util::Status(busy,
                                "Another user is saving changes to the company file. Try again in "
                                "a moment.");
        case SQLITE_FULL:
            return failure(
                "The disk is full, so nothing more can be saved. Free some space and try again.");
        case SQLITE_READONLY:
        case SQLITE_PERM:
            return failure("The company file is read-only.");
        case SQLITE_IOERR:
        case SQLITE_CANTOPEN:
            return failure(
                "The company file can't be read or written. Check that its disk or network folder "
                "is connected and has room.");
        case SQLITE_NOTADB:
            return failure("This is not a company file.");
        case SQLITE_CORRUPT:
            return failure(
                "The company file is damaged or has been cut short. Open your latest backup copy "
                "instead.");
        default:
            return failure(sqlite3_extended_errcode(db) == result ? sqlite3_errmsg(db)
                                                                  : sqlite3_errstr(result));
    }
}

// Without a transaction nobody would hear of the failure.
void ExpectTransaction(const Database& database, const Util::Status& status) {
    if (!Util::Ops::Verify(database.InTransaction(), "InTransaction()")) status.LogFailure();
}

class SqliteDatabase final : public Database {
  public:
    ~SqliteDatabase() override;

    Util::Status Open(const std::string& path, OpenMode mode);
    void End();

    Statement Prepare(std::string_view sql) override;
    Util::Status Execute(std::string_view sql) override;
    Util::Status MakeTable(const std::string& name, const std::string& key,
                           const std::vector<TableColumn>& columns) override;
    Util::Status Begin() override;
    Util::Status Commit() override;
    void Rollback() override;
    void Doom(const Util::Status& reason) override;
    bool InTransaction() const override { return !m_transactions.empty(); }
    std::int64_t ForeignChanges() override;
    std::int64_t OwnChanges() override { return sqlite3_total_changes64(m_db); }

    // Whether the last statement that could write has done so itself.
    bool HasWritten() const { return sqlite3_changes64(m_db) > 0; }

    // The failure that dooms the current transaction; a success when there is none.
    Util::Status GetDoom() const {
        return m_transactions.empty() ? Util::Status() : m_transactions.back();
    }
    // Also reads the file anew when it was replaced.
    Util::Status MayStart();
    // After what this program has written outside a transaction, or with its end.
    void NoteOwnWrite() {
        if (sqlite3_get_autocommit(m_db)) SeeWhenWritten();
    }
    // A failure when the file isn't, or doesn't continue, the one that was read until now.
    Util::Status FollowSaves();
    Util::Status LookAtFile();
    Util::Status KeepHistory() {
        m_saves.emplace();
        return FollowSaves();
    }
    Util::Status Fail(int result);
    Util::Status MakeTablesUnlessStamped(std::size_t wanted,
                                         const std::function<Util::Status()>& make);

  private:
    struct Hash : std::hash<std::string_view> {
        using is_transparent = void;
    };
    using Idle = std::vector<std::unique_ptr<Statement::Prepared>>;

    bool HasMoved() const;
    // SQLite takes what it remembers of the file for the newest as long as the number of changes is
    // the same. It can be that also after a backup was put in the file's place, so a file that was
    // written since the last look is read anew.
    void ForgetFormerFile();
    bool SeeWhenWritten();
    // Reads the statements that made the tables and indexes, at the first call. They are known as
    // long as the file is as it was found then.
    bool KnowsDefinitions();
    void ReadDefinitions();
    // Null when they aren't known, and for one that isn't there.
    const std::string* FindDefinition(std::string_view name);
    // Whether all the statements only make tables and indexes, if missing, that are there.
    bool MakesNothingNew(std::string_view sql);
    std::vector<TableColumn> FindMissing(const std::string& table,
                                         std::vector<TableColumn> columns);

    sqlite3* m_db = nullptr;
    bool m_isOpen = false, m_isOver = false;
    std::unordered_map<std::string, Idle, Hash, std::equal_to<>> m_idle;
    std::unordered_map<std::string, std::string, Hash, std::equal_to<>> m_definitions;
    std::size_t m_hashOfDefinitions = 0;
    std::int64_t m_versionOfDefinitions = -1;
    bool m_mayHaveOtherDefinitions = true;  // since that version was last compared
    std::optional<SaveHistory> m_saves;
    timespec m_lastWritten{};
    std::int64_t m_followedChanges = -1;    // the foreign ones at which the saves were last read
    std::int64_t m_changesBeforeBegin = 0;  // our own
    // For each open transaction, outermost first, the failure that dooms it.
    std::vector<Util::Status> m_transactions;
};

}  // namespace

struct Statement::Prepared {
    Prepared(sqlite3_stmt* statement, std::vector<std::unique_ptr<Prepared>>& idle)
        : handle(statement), home(idle) {}
    ~Prepared() { sqlite3_finalize(handle); }

    sqlite3_stmt* const handle;
    bool hasEnded = false;
    // Where the statement rests between two uses, and who owns that place while it is in use.
    std::vector<std::unique_ptr<Prepared>>& home;
    std::shared_ptr<SqliteDatabase> owner;
};

Statement::Statement() = default;
Statement::Statement(Util::Status failure) : m_status(std::move(failure)) {}
Statement::Statement(std::unique_ptr<Prepared> prepared, Util::Status status)
    : m_prepared(std::move(prepared)), m_status(std::move(status)) {}
Statement::Statement(Statement&&) noexcept = default;

Statement& Statement::operator=(Statement&& other) noexcept {
    const Statement old(std::move(*this));
    m_prepared = std::move(other.m_prepared);
    m_status = std::move(other.m_status);
    return *this;
}

Statement::~Statement() {
    if (!m_prepared) return;
    Reset();
    sqlite3_clear_bindings(m_prepared->handle);
    const auto owner = std::move(m_prepared->owner);
    auto& home = m_prepared->home;
    home.push_back(std::move(m_prepared));
}

bool Statement::Fails(int result) {
    if (result == SQLITE_OK) return false;
    m_status = m_prepared->owner->Fail(result);
    return true;
}

void Statement::Bind(int parameter, std::int64_t value) {
    if (m_prepared && m_status.Succeeded())
        Fails(sqlite3_bind_int64(m_prepared->handle, parameter, value));
}

void Statement::Bind(int parameter, double value) {
    if (m_prepared && m_status.Succeeded())
        Fails(sqlite3_bind_double(m_prepared->handle, parameter, value));
}

void Statement::BindText(int parameter, std::string_view text) {
    if (!m_prepared || m_status.Failed()) return;
    const auto bind = [&](std::string_view utf8) {
        // A null pointer would bind no text instead of an empty one.
        Fails(sqlite3_bind_text64(m_prepared->handle, parameter, utf8.data() ? utf8.data() : "",
                                  utf8.size(), SQLITE_TRANSIENT, SQLITE_UTF8));
    };
    IsAscii(text) ? bind(text) : bind(CodePage::ToUtf8(text));
}

void Statement::BindBytes(int parameter, std::span<const std::byte> bytes) {
    if (m_prepared && m_status.Succeeded())
        Fails(sqlite3_bind_blob64(m_prepared->handle, parameter,
                                  bytes.empty() ? static_cast<const void*>("") : bytes.data(),
                                  bytes.size(), SQLITE_TRANSIENT));
}

void Statement::BindNull(int parameter) {
    if (m_prepared && m_status.Succeeded()) Fails(sqlite3_bind_null(m_prepared->handle, parameter));
}

bool Statement::Next() {
    if (!m_prepared || m_status.Failed() || m_prepared->hasEnded) return false;
    // One that was half read when the file was closed mustn't begin again.
    if (!sqlite3_stmt_busy(m_prepared->handle)) {
        m_status = m_prepared->owner->MayStart();
        if (m_status.Failed()) return false;
    }
    const int result = sqlite3_step(m_prepared->handle);
    if (result == SQLITE_ROW) return true;
    m_prepared->hasEnded = true;
    if (result != SQLITE_DONE) {
        Fails(result);
    } else if (!sqlite3_stmt_readonly(m_prepared->handle)) {
        m_prepared->owner->NoteOwnWrite();
    }
    return false;
}

Util::Status Statement::Run() {
    while (Next()) {
    }
    Reset();
    return m_status;
}

Util::Status Statement::Write() {
    if (Run().Succeeded() && m_prepared && !m_prepared->owner->HasWritten()) Fails(SQLITE_CORRUPT);
    return m_status;
}

void Statement::RunInTransaction() {
    const Util::Status status = Run();
    if (m_prepared) ExpectTransaction(*m_prepared->owner, status);
}

void Database::ExecuteInTransaction(std::string_view sql) {
    ExpectTransaction(*this, Execute(sql));
}

void Statement::Reset() {
    if (!m_prepared) return;
    sqlite3_reset(m_prepared->handle);
    m_prepared->hasEnded = false;
}

std::int64_t Statement::GetInt(int column) const {
    return m_prepared ? sqlite3_column_int64(m_prepared->handle, column) : 0;
}

double Statement::GetDouble(int column) const {
    return m_prepared ? sqlite3_column_double(m_prepared->handle, column) : 0;
}

bool Statement::IsNull(int column) const {
    return !m_prepared || sqlite3_column_type(m_prepared->handle, column) == SQLITE_NULL;
}

namespace {

std::string_view Utf8(sqlite3_stmt* handle, int column) {
    const unsigned char* text = sqlite3_column_text(handle, column);
    if (!text) return {};
    return {reinterpret_cast<const char*>(text),
            static_cast<std::size_t>(sqlite3_column_bytes(handle, column))};
}

}  // namespace

std::string Statement::GetText(int column) const {
    return m_prepared ? FromFile(Utf8(m_prepared->handle, column)) : std::string();
}

std::size_t Statement::GetText(int column, char* buffer, std::size_t size) const {
    if (size == 0) return 0;
    // Most texts are short and plain ASCII, and are copied as they are looked at.
    const unsigned char* utf8 =
        m_prepared ? sqlite3_column_text(m_prepared->handle, column) : nullptr;
    std::size_t length = 0;
    for (; utf8 && utf8[length] != 0 && length < size - 1; ++length) {
        if (utf8[length] >= 0x80) {
            length = GetText(column).copy(buffer, size - 1);
            break;
        }
        buffer[length] = static_cast<char>(utf8[length]);
    }
    buffer[length] = '\0';
    return length;
}

std::span<const std::byte> Statement::GetBytes(int column) const {
    if (!m_prepared) return {};
    const void* bytes = sqlite3_column_blob(m_prepared->handle, column);
    return {static_cast<const std::byte*>(bytes),
            static_cast<std::size_t>(sqlite3_column_bytes(m_prepared->handle, column))};
}

namespace {

SqliteDatabase::~SqliteDatabase() {
    m_idle.clear();
    sqlite3_close(m_db);
}

void SqliteDatabase::End() {
    for (sqlite3_stmt* each = nullptr; (each = sqlite3_next_stmt(m_db, each));) sqlite3_reset(each);
    m_isOver = true;
}

bool SqliteDatabase::HasMoved() const {
    int moved = 0;
    if (m_isOpen) sqlite3_file_control(m_db, "main", SQLITE_FCNTL_HAS_MOVED, &moved);
    return moved;
}

// A file that has lost its name is left alone: whoever opens it under the new one knows nothing of
// this program. And the journal that lies beside the old name may be that of another file by now,
// which SQLite would write back into this one.
Util::Status SqliteDatabase::MayStart() {
    if (m_isOver) return RefuseWithoutFile();
    ForgetFormerFile();
    const char* path = sqlite3_db_filename(m_db, "main");
    if (m_saves && m_saves->IsBroken()) return RefuseReplacedFile(path);
    if (InTransaction() || !HasMoved()) return GetDoom();
    return SideFile::Exists(path) ? RefuseReplacedFile(path) : RefuseMovedFile();
}

bool SqliteDatabase::SeeWhenWritten() {
    struct stat file {};
    if (stat(sqlite3_db_filename(m_db, "main"), &file) != 0) return false;
    const timespec before = std::exchange(m_lastWritten, file.st_ctim);
    return before.tv_sec != file.st_ctim.tv_sec || before.tv_nsec != file.st_ctim.tv_nsec;
}

void SqliteDatabase::ForgetFormerFile() {
    // What is half read stays of one state.
    if (sqlite3_txn_state(m_db, "main") != SQLITE_TXN_NONE) return;
    if (SeeWhenWritten()) sqlite3_file_control(m_db, "main", SQLITE_FCNTL_RESET_CACHE, nullptr);
}

Util::Status SqliteDatabase::Open(const std::string& path, OpenMode mode) {
    const int flags = SQLITE_OPEN_READWRITE | SQLITE_OPEN_NOMUTEX | SQLITE_OPEN_EXRESCODE |
                      (mode == OpenMode::create ? SQLITE_OPEN_CREATE : 0);
    // A relative name that starts with "file:" would be read as an address with options.
    std::error_code error;
    const std::string name = std::filesystem::absolute(path, error).string();
    const int result = sqlite3_open_v2(name.c_str(), &m_db, flags, GetFileLayer());
    if (result != SQLITE_OK) return Explain(m_db, result);
    m_isOpen = true;
    sqlite3_busy_timeout(m_db, busyMilliseconds);
    // A misspelt column is an error, never a text.
    sqlite3_db_config(m_db, SQLITE_DBCONFIG_DQS_DML, 0, nullptr);
    sqlite3_db_config(m_db, SQLITE_DBCONFIG_DQS_DDL, 0, nullptr);
    // What is deleted or overwritten is gone from the file, however SQLite was built.
    Util::Status status = Execute("PRAGMA secure_delete = ON; SELECT COUNT(*) FROM sqlite_schema");
    if (status.Failed()) return status;
    // Everything that was saved lies in the one file, which people can copy, rename and restore.
    // Only a copy that takes the place of the file just after a program was killed in the middle of
    // a save would be changed by its journal, as with every SQLite file.
    // A file of an earlier version has a log as long as others have it open, and a backup of it
    // brings the log back. From there each transaction goes on into the file at once.
    status = Execute("PRAGMA wal_autocheckpoint = 1; PRAGMA journal_mode = TRUNCATE");
    return status.GetCode() == busy ? Util::Status() : status;
}

Util::Status SqliteDatabase::Fail(int result) {
    const Util::Status failure = Explain(m_db, result);
    // After a grave failure, such as a full disk, SQLite may have rolled back everything.
    const bool all = sqlite3_get_autocommit(m_db) != 0;
    for (auto& transaction : m_transactions) {
        const bool hit = all || &transaction == &m_transactions.back();
        if (hit && transaction.Succeeded()) transaction = failure;
    }
    return failure;
}

void SqliteDatabase::Doom(const Util::Status& reason) {
    for (auto& transaction : m_transactions)
        if (transaction.Succeeded()) transaction = reason;
}

Statement SqliteDatabase::Prepare(std::string_view sql) {
    auto found = m_idle.find(sql);
    if (found == m_idle.end()) found = m_idle.emplace(sql, Idle()).first;
    Idle& idle = found->second;
    std::unique_ptr<Statement::Prepared> prepared;
    if (!idle.empty()) {
        prepared = std::move(idle.back());
        idle.pop_back();
    } else {
        sqlite3_stmt* handle = nullptr;
        const char* rest = nullptr;
        const int result = sqlite3_prepare_v3(m_db, sql.data(), static_cast<int>(sql.size()),
                                              SQLITE_PREPARE_PERSISTENT, &handle, &rest);
        prepared = std::make_unique<Statement::Prepared>(handle, idle);
        if (result != SQLITE_OK) return Statement(Fail(result));
        if (!handle || rest != sql.data() + sql.size()) return Statement(Fail(SQLITE_MISUSE));
    }
    prepared->owner = std::static_pointer_cast<SqliteDatabase>(shared_from_this());
    return Statement(std::move(prepared), {});
}

Util::Status SqliteDatabase::Execute(std::string_view sql) {
    if (const Util::Status status = MayStart(); status.Failed()) return status;
    if (MakesNothingNew(sql)) return {};
    m_mayHaveOtherDefinitions |= !sql.starts_with("CREATE TEMP ");
    const int result = sqlite3_exec(m_db, std::string(sql).c_str(), nullptr, nullptr, nullptr);
    NoteOwnWrite();
    return result == SQLITE_OK ? Util::Status() : Fail(result);
}

std::vector<TableColumn> SqliteDatabase::FindMissing(const std::string& table,
                                                     std::vector<TableColumn> columns) {
    Statement present = Prepare("SELECT name FROM pragma_table_info(?)");
    present.BindText(1, table);
    while (present.Next()) {
        const std::string name = present.GetText(0);
        std::erase_if(columns, [&](const TableColumn& column) { return column.name == name; });
    }
    return columns;
}

void SqliteDatabase::ReadDefinitions() {
    Statement all = Prepare("SELECT name, sql FROM sqlite_schema");
    // Our own are plain ASCII, so nothing has to be converted.
    const auto get = [&](int column) {
        const std::span<const std::byte> bytes = all.GetBytes(column);
        return std::string_view(reinterpret_cast<const char*>(bytes.data()), bytes.size());
    };
    while (all.Next()) {
        const std::string_view sql = get(1);
        m_definitions.emplace(get(0), sql);
        // A copy of the file may have them in another order.
        m_hashOfDefinitions += Hash()(sql);
    }
    if (all.GetStatus().Failed()) m_definitions.clear();
}

bool SqliteDatabase::KnowsDefinitions() {
    if (std::exchange(m_mayHaveOtherDefinitions, false)) {
        Statement version = Prepare("PRAGMA schema_version");
        const bool hasVersion = version.Next();
        if (hasVersion && m_versionOfDefinitions < 0) {
            m_versionOfDefinitions = version.GetInt(0);
            // What is read inside a transaction may be rolled back.
            if (!InTransaction()) ReadDefinitions();
        }
        if (!hasVersion || version.GetInt(0) != m_versionOfDefinitions) m_definitions.clear();
    }
    return !m_definitions.empty();
}

const std::string* SqliteDatabase::FindDefinition(std::string_view name) {
    if (!KnowsDefinitions()) return nullptr;
    const auto found = m_definitions.find(name);
    return found != m_definitions.end() ? &found->second : nullptr;
}

// The stamp lies in the 32 bits that the header of the file has for the application; 0 is none.
Util::Status SqliteDatabase::MakeTablesUnlessStamped(std::size_t wanted,
                                                     const std::function<Util::Status()>& make) {
    const auto isAsFound = [this] {
        m_mayHaveOtherDefinitions = true;
        return !InTransaction() && KnowsDefinitions();
    };
    if (!isAsFound()) return make();
    const auto stamp = static_cast<std::int32_t>(ExtendHash(wanted, m_hashOfDefinitions) | 1);
    if (Statement found = Prepare("PRAGMA user_version"); found.Next() && found.GetInt(0) == stamp)
        return {};
    const Util::Status made = make();
    if (made.Failed() || !isAsFound() || HasMoved()) return made;
    // Nobody waits for a stamp, or hears that it failed: the tables are checked again next time.
    sqlite3_busy_timeout(m_db, 0);
    const std::string write = "PRAGMA user_version = " + std::to_string(stamp);
    sqlite3_exec(m_db, write.c_str(), nullptr, nullptr, nullptr);
    NoteOwnWrite();
    sqlite3_busy_timeout(m_db, busyMilliseconds);
    return made;
}

bool SqliteDatabase::MakesNothingNew(std::string_view sql) {
    constexpr std::string_view blanks = "; \n";
    constexpr std::string_view openings[] = {"CREATE TABLE IF NOT EXISTS ",
                                             "CREATE INDEX IF NOT EXISTS ",
                                             "CREATE UNIQUE INDEX IF NOT EXISTS "};
    for (auto at = sql.find_first_not_of(blanks); at != sql.npos;
         at = sql.find_first_not_of(blanks, sql.find(';', at))) {
        const std::string_view rest = sql.substr(at);
        const auto opening =
            std::ranges::find_if(openings, [&](auto words) { return rest.starts_with(words); });
        if (opening == std::end(openings)) return false;
        const std::string_view named = rest.substr(opening->size());
        if (!FindDefinition(named.substr(0, named.find_first_of(" (")))) return false;
    }
    return true;
}

Util::Status SqliteDatabase::MakeTable(const std::string& name, const std::string& key,
                                       const std::vector<TableColumn>& columns) {
    std::string table = name + " (" + key;
    for (const TableColumn& column : columns)
        table.append(", ").append(column.name).append(" ").append(column.type);
    table += ")";
    const std::string* found = FindDefinition(name);
    constexpr std::string_view create = "CREATE TABLE ";
    if (found && found->starts_with(create) &&
        found->compare(create.size(), table.npos, table) == 0)
        return {};
    if (const Util::Status made = Execute("CREATE TABLE IF NOT EXISTS " + table); made.Failed())
        return made;
    if (FindMissing(name, columns).empty()) return {};

    if (const Util::Status begun = Begin(); begun.Failed()) return begun;
    // Another program may have added some of them in the meantime.
    for (const TableColumn& column : FindMissing(name, columns)) {
        ExecuteInTransaction("ALTER TABLE " + name + " ADD COLUMN " + column.name + " " +
                             column.type);
        if (column.inOlderRows.empty()) continue;
        ExecuteInTransaction("UPDATE " + name + " SET " + column.name + " = " + column.inOlderRows);
    }
    return Commit();
}

Util::Status SqliteDatabase::Begin() {
    if (m_transactions.empty()) {
        // Who still reads can't wait for another program that writes: that one waits for the
        // reader.
        Util::Ops::Verify(sqlite3_txn_state(m_db, "main") == SQLITE_TXN_NONE,
                          "nothing is half read");
    }
    // Taking the right to write at once means that nobody can come between reading and writing.
    Util::Status status =
        Prepare(m_transactions.empty() ? "BEGIN IMMEDIATE" : "SAVEPOINT part").Run();
    if (status.Failed()) return status;
    m_transactions.emplace_back();
    if (m_transactions.size() > 1) return {};
    m_changesBeforeBegin = OwnChanges();
    status = FollowSaves();
    if (status.Failed()) {
        m_transactions.clear();
        sqlite3_exec(m_db, "ROLLBACK", nullptr, nullptr, nullptr);
    }
    return status;
}

Util::Status SqliteDatabase::FollowSaves() {
    const Util::Status read = m_saves ? m_saves->Follow(*this) : Util::Status();
    return read.Succeeded() ? MayStart() : read;
}

Util::Status SqliteDatabase::LookAtFile() {
    return InTransaction() ? Util::Status() : FollowSaves();
}

Util::Status SqliteDatabase::Commit() {
    if (m_transactions.empty())
        return Util::Status(Result::fail, "There is no transaction to commit.");
    const bool outermost = m_transactions.size() == 1;
    Util::Status status = GetDoom();
    if (const ApproveDataCommit commit{this}; outermost && status.Succeeded())
        status = Approve<ApproveDataCommit>::ApproveAll(&commit);
    if (outermost && status.Succeeded()) status = KeepIssuedNumbers(*this);
    const std::optional<SaveHistory> savesBefore = m_saves;
    if (outermost && status.Succeeded() && m_saves && OwnChanges() != m_changesBeforeBegin) {
        m_saves->Add(*this);
        status = GetDoom();
    }
    if (status.Succeeded()) status = Prepare(outermost ? "COMMIT" : "RELEASE SAVEPOINT part").Run();
    if (status.Failed()) {
        m_saves = savesBefore;
        Rollback();
    } else {
        m_transactions.pop_back();
        if (outermost) NoteOwnWrite();
        if (outermost) CNotify<CNotifyDataCommitted>::NotifyAll({this});
    }
    return status;
}

void SqliteDatabase::Rollback() {
    if (m_transactions.empty()) return;
    const Util::Status reason = std::exchange(m_transactions.back(), {});
    if (!sqlite3_get_autocommit(m_db)) {
        const Util::Status undone = Execute(
            m_transactions.size() == 1 ? "ROLLBACK"
                                       : "ROLLBACK TO SAVEPOINT part; RELEASE SAVEPOINT part");
        // What can't be taken back alone mustn't reach the file with the rest.
        if (undone.Failed()) Doom(undone);
        undone.LogFailure();
    }
    m_transactions.pop_back();
    CNotify<CNotifyDataRolledBack>::NotifyAll({this, reason});
    CNotify<CNotifyDataReadAgain>::NotifyAll({this});
}

std::int64_t SqliteDatabase::ForeignChanges() {
    Statement statement = Prepare("PRAGMA data_version");
    const std::int64_t changes = statement.Next() ? statement.GetInt(0) : -1;
    statement.Reset();
    if (changes == m_followedChanges || FollowSaves().Failed()) return changes;
    return m_followedChanges = changes;
}

}  // namespace

Util::Status RefuseMovedFile() {
    return {
        Result::fail,
        "The company file, or one that belongs to it, was moved, renamed or deleted while it was "
        "open. Put it back, or close the company file and open it where it is now, together "
        "with its keys."};
}

Util::Status RefuseReplacedFile(const std::string& path) {
    std::string name;
    CodePage::FromUtf8(std::filesystem::path(path).filename().string(), name);
    return {Result::fail, name + " has been replaced by another copy. Open it again."};
}

std::shared_ptr<Database> OpenDatabase(const std::string& path, OpenMode mode,
                                       Util::Status& status) {
    auto database = std::make_shared<SqliteDatabase>();
    status = database->Open(path, mode);
    return status.Succeeded() ? database : nullptr;
}

void EndDatabase(Database& database) { dynamic_cast<SqliteDatabase&>(database).End(); }

Util::Status KeepHistory(Database& database) {
    return dynamic_cast<SqliteDatabase&>(database).KeepHistory();
}

Util::Status LookAtFile() {
    IDBManager* file = DBManager::GetActiveFileMgr();
    return file ? dynamic_cast<SqliteDatabase&>(file->GetDatabase()).LookAtFile() : Util::Status();
}

Util::Status MakeIndex(Database& database, const std::string& name, const std::string& on,
                       IndexKind kind) {
    return database.Execute(std::string(kind == IndexKind::unique ? "CREATE UNIQUE" : "CREATE") +
                            " INDEX IF NOT EXISTS " + name + " ON " + on);
}

Util::Status MakeTablesUnlessStamped(Database& database, std::size_t wanted,
                                     const std::function<Util::Status()>& make) {
    return dynamic_cast<SqliteDatabase&>(database).MakeTablesUnlessStamped(wanted, make);
}

}  // namespace DBMgr
