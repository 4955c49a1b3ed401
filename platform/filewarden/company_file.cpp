// Makes, opens and closes company files: SQLite databases that carry a mark of their own and one
// row that says which version wrote them and how the lists see them.
#include "platform/filewarden/company_file.h"

#include <fcntl.h>
#include <unistd.h>

#include <algorithm>
#include <cstdio>
#include <cstdlib>
#include <filesystem>
#include <fstream>
#include <vector>

#include "platform/basekit/codepage.h"
#include "platform/basekit/result.h"
#include "platform/filewarden/side_files.h"
#include "platform/filewarden/sqlite_database.h"
#include "platform/filewarden/workshop.h"

namespace DBMgr {
namespace {

namespace fs = std::filesystem;

// Tells a company file from the databases of other programs ("Orva").
constexpr std::int64_t applicationId = 0x4F727661;

using MakeTables = std::function<Util::Status(Database&)>;

std::vector<MakeTables>& TableDefinitions() {
    static std::vector<MakeTables> definitions;
    return definitions;
}

Util::Status MakeMissingTables(Database& database) {
    for (const MakeTables& make : TableDefinitions())
        if (const auto status = make(database); status.Failed()) return status;
    return {};
}

class CompanyFile final : public IDBManager {
  public:
    ~CompanyFile() override {
        if (m_database) EndDatabase(*m_database);
    }

    Util::Status Open(const fs::path& path, const std::string& userName);

    int GetKind() override { return m_kind; }
    Database& GetDatabase() override { return *m_database; }
    Locks& GetLocks() override { return *m_locks; }
    Vault& GetVault() override { return *m_vault; }
    int GetFileVersion() override;
    Util::Status SetFileVersion(int version) override;
    const std::string& GetPath() override { return m_path; }

  private:
    std::string m_path;
    std::unique_ptr<Locks> m_locks;
    std::shared_ptr<Database> m_database;
    std::unique_ptr<Vault> m_vault;
    int m_kind = 0;
    int m_version = 0;
};

std::unique_ptr<CompanyFile>& Active() {
    static std::unique_ptr<CompanyFile> active;
    return active;
}

int openings = 0;

// "books.orv" and a sentence about it.
Util::Status RefuseFile(const fs::path& path, const std::string& what) {
    std::string name;
    CodePage::FromUtf8(path.string(), name);
    return Util::Status(Result::fail, "\"" + name + "\" " + what);
}

bool MayWrite(const fs::path& path) {
    return faccessat(AT_FDCWD, path.c_str(), W_OK, AT_EACCESS) == 0;
}

fs::path FolderOf(const fs::path& path) {
    return path.has_parent_path() ? path.parent_path() : fs::path(".");
}

Util::Status CheckFolder(const fs::path& folder) {
    std::error_code error;
    if (!fs::is_directory(folder, error))
        return RefuseFile(folder, "is no folder. Check the name or make the folder first.");
    if (!MayWrite(folder))
        return RefuseFile(
            folder, "is a read-only folder. A company file must lie where you may save files.");
    return {};
}

bool BearsMark(const std::string& path) {
    constexpr int markPlace = 68;  // in the header of an SQLite database, highest byte first
    std::error_code error;
    if (!fs::is_regular_file(path, error)) return false;
    unsigned char mark[4] = {};
    std::ifstream(path, std::ios::binary)
        .seekg(markPlace)
        .read(reinterpret_cast<char*>(mark), sizeof mark);
    std::int64_t id = 0;
    for (const unsigned char byte : mark) id = id << 8 | byte;
    return id == applicationId;
}

// A file of the open company mustn't be opened once more: closing it would give back the database's
// locks on it.
bool IsCompanyFile(const std::string& path) {
    std::error_code error;
    return (Active() && fs::equivalent(path, Active()->GetPath(), error)) || BearsMark(path);
}

Util::Status CheckFile(const fs::path& path) {
    std::error_code error;
    const auto type = fs::status(path, error).type();
    if (type == fs::file_type::not_found)
        return RefuseFile(path, "doesn't exist. Check the name and the folder.");
    if (type == fs::file_type::directory)
        return RefuseFile(path, "is a folder. Choose the company file in it.");
    // A file that may not be read can't be judged.
    if (!MayWrite(path))
        return RefuseFile(
            path, "is read-only. Allow changes to the file, or copy it to a folder of yours.");
    if (!IsCompanyFile(path)) return RefuseFile(path, "is not a company file.");
    return CheckFolder(FolderOf(path));
}

// Triggers, views and rules for conflicts can turn what is saved into something else, or into
// nothing. No version of the program makes any.
Util::Status RefuseForeignRules(Database& database, const fs::path& path) {
    Statement foreign = database.Prepare(
        "SELECT 1 FROM sqlite_schema"
        " WHERE type NOT IN ('table', 'index') OR sql LIKE '%conflict%'");
    if (!foreign.Next()) return foreign.GetStatus();
    return RefuseFile(
        path,
        "has triggers, views or rules for conflicts that somebody has added. They could "
        "change what you save. Open an earlier backup copy, or have them removed.");
}

Util::Status CompanyFile::Open(const fs::path& path, const std::string& userName) {
    if (const auto status = CheckFile(path); status.Failed()) return status;
    // Everybody must find the same files beside it, whatever link led here.
    std::error_code error;
    m_path = fs::canonical(path, error).string();

    Util::Status status;
    m_locks = JoinUsers(m_path, userName, status);
    if (status.Succeeded()) m_database = OpenDatabase(m_path, OpenMode::existing, status);
    if (status.Succeeded()) status = RefuseForeignRules(*m_database, path);
    if (status.Failed()) return status;
    {
        Statement about = m_database->Prepare("SELECT version, kind FROM company_file");
        if (!about.Next())
            return RefuseFile(path, "is damaged. Open your latest backup copy instead.");
        m_version = static_cast<int>(about.GetInt(0));
        m_kind = static_cast<int>(about.GetInt(1));
    }
    if (m_version > currentFileVersion)
        return RefuseFile(
            path, "was saved by a newer version of Orvanta. Install that version to open it.");

    m_vault = std::make_unique<Vault>(m_path, *m_database);
    // Others may read until a large transaction is complete, such as the merge of two accounts.
    // That finds its pages in 16 MB again.
    status = m_database->Execute(
        "PRAGMA synchronous = FULL; PRAGMA cache_spill = OFF; PRAGMA cache_size = -16000");
    if (status.Succeeded()) status = MakeMissingTables(*m_database);
    if (status.Succeeded()) status = KeepHistory(*m_database);
    SideFile::ShareLike(m_path, m_path + SideFile::keys);
    return status;
}

int CompanyFile::GetFileVersion() {
    // Asked anew each time: an upgrade may have been rolled back.
    Statement statement = m_database->Prepare("SELECT version FROM company_file");
    if (statement.Next()) m_version = static_cast<int>(statement.GetInt(0));
    return m_version;
}

Util::Status CompanyFile::SetFileVersion(int version) {
    Statement statement = m_database->Prepare("UPDATE company_file SET version = ?");
    statement.Bind(1, std::int64_t{version});
    return statement.Run();
}

Util::Status Fill(const std::string& path, FileKind kind) {
    Util::Status status;
    const auto database = OpenDatabase(path, OpenMode::create, status);
    if (status.Succeeded()) status = database->Begin();
    if (status.Failed()) return status;
    database->ExecuteInTransaction("PRAGMA application_id = " + std::to_string(applicationId));
    database->ExecuteInTransaction(
        "CREATE TABLE company_file (version INTEGER NOT NULL, kind INTEGER NOT NULL)");
    Statement about = database->Prepare("INSERT INTO company_file (version, kind) VALUES (?, ?)");
    about.Bind(1, std::int64_t{currentFileVersion});
    about.Bind(2, std::int64_t{static_cast<int>(kind)});
    about.RunInTransaction();
    status = MakeMissingTables(*database);
    return status.Succeeded() ? database->Commit() : status;
}

}  // namespace

Util::Status DBManager::Create(const std::string& path, FileKind kind, const Furnish& furnish) {
    const fs::path folder = FolderOf(path);
    if (const auto status = CheckFolder(folder); status.Failed()) return status;
    // What a crashed program left beside an earlier file of this name would spoil the new one, and
    // keys that lie there belong to another company.
    if (!SideFile::Exists(path)) SideFile::RemoveJournal(path);
    for (const char* ending : {"", SideFile::keys, SideFile::journal, SideFile::log}) {
        if (SideFile::Exists(path + ending))
            return RefuseFile(path + ending, "already exists. Choose another name.");
    }

    // It gets its name when it is complete.
    const Workshop workshop(path);
    if (!workshop.IsOpen())
        return RefuseFile(path, "can't be made. Choose another name or folder.");
    const std::string unfinished = workshop.GetCompanyFile();
    Util::Status status = Fill(unfinished, kind);
    if (status.Succeeded() && furnish) status = furnish(unfinished);
    if (status.Succeeded() && !SideFile::GiveName(unfinished, path))
        status = RefuseFile(path, "can't be made. Choose another name or folder.");
    return status;
}

bool DBManager::BelongsToCompany(const std::string& path) {
    std::error_code error;
    const std::string real = fs::weakly_canonical(path, error).string();
    if (Active() &&
        std::ranges::any_of(SideFile::GetAllFiles(Active()->GetPath()), [&](const auto& file) {
            return file == real || fs::equivalent(path, file, error);
        })) {
        return true;
    }
    return std::ranges::any_of(SideFile::GetAllFiles(""), [&](const std::string& ending) {
        return path.ends_with(ending) && IsCompanyFile(path.substr(0, path.size() - ending.size()));
    });
}

Util::Status DBManager::Open(const std::string& path, const std::string& userName) {
    auto file = std::make_unique<CompanyFile>();
    const Util::Status status = file->Open(path, userName);
    if (status.Succeeded()) {
        Close();
        Active() = std::move(file);
        ++openings;
    }
    return status;
}

void DBManager::Close() {
    EndTransactions();
    Active().reset();
}

void DBManager::EndTransactions() {
    while (Active() && Active()->GetDatabase().InTransaction()) Active()->GetDatabase().Rollback();
}

IDBManager* DBManager::GetActiveFileMgr() { return Active().get(); }

int DBManager::CountOpenings() { return openings; }

Util::Status RefuseWithoutFile() { return {Result::fail, "No company file is open."}; }

Statement Prepare(std::string_view sql, std::initializer_list<std::int64_t> values) {
    IDBManager* file = DBManager::GetActiveFileMgr();
    if (!file) return Statement(RefuseWithoutFile());
    Statement statement = file->GetDatabase().Prepare(sql);
    int parameter = 0;
    for (const std::int64_t value : values) statement.Bind(++parameter, value);
    return statement;
}

TableDefinition::TableDefinition(const char* sql)
    : TableDefinition([=](Database& database) { return database.Execute(sql); }) {}

TableDefinition::TableDefinition(MakeTables make) { TableDefinitions().push_back(std::move(make)); }

DMTransactionHelper::DMTransactionHelper(IDBManager* manager) {
    m_status = manager ? manager->GetDatabase().Begin() : RefuseWithoutFile();
    m_open = m_status.Succeeded();
    if (m_open) m_database = manager->GetDatabase().weak_from_this();
}

DMTransactionHelper::~DMTransactionHelper() {
    const auto database = m_database.lock();
    if (m_open && database) database->Rollback();
}

Util::Status DMTransactionHelper::Commit() {
    if (m_open) {
        const auto database = m_database.lock();
        m_status = database ? database->Commit()
                            : Util::Status(Result::fail,
                                           "The company file was closed before the change was "
                                           "complete, so nothing of it was saved.");
    }
    m_open = false;
    return m_status;
}

}  // namespace DBMgr
