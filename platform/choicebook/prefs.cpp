#include "platform/choicebook/prefs.h"

#include <charconv>

#include "platform/filewarden/company_file.h"
#include "platform/toolbench/notify.h"

int PrefsTag::GetNumber(std::string_view name, int initial) const {
    int value = initial;
    if (auto found = m_values.find(name); found != m_values.end()) {
        const std::string& text = found->second;
        std::from_chars(text.data(), text.data() + text.size(), value);
    }
    return value;
}

void PrefsTag::SetNumber(std::string_view name, int value) {
    m_values.insert_or_assign(std::string(name), std::to_string(value));
    m_changed.emplace(name);
}

PrefsTag*& PrefGetPrefHandleRef() {
    static PrefsTag* current = nullptr;
    return current;
}

Util::Status PrefsReadAll() {
    IDBManager* file = DBMgr::DBManager::GetActiveFileMgr();
    if (!file) return {-1, "No company file is open."};
    DBMgr::Database& database = file->GetDatabase();
    if (Util::Status made = database.Execute("CREATE TABLE IF NOT EXISTS preferences ("
                                             "name TEXT PRIMARY KEY, value TEXT NOT NULL)");
        made.Failed())
        return made;

    PrefsTag read;
    DBMgr::Statement rows = database.Prepare("SELECT name, value FROM preferences");
    while (rows.Next()) read.m_values.emplace(rows.GetText(0), rows.GetText(1));
    if (rows.GetStatus().Failed()) return rows.GetStatus();

    PrefsTag*& current = PrefGetPrefHandleRef();
    if (!current) {
        current = new PrefsTag(std::move(read));
    } else if (!(read == *current)) {
        std::swap(read, *current);
        CNotify<CNotifyDataPrefsChanged>::NotifyAll({&read, current});
    }
    return {};
}

Util::Status PrefsWriteAll(int) {
    IDBManager* file = DBMgr::DBManager::GetActiveFileMgr();
    PrefsTag* current = PrefGetPrefHandleRef();
    if (!file || !current) return {-1, "No company file is open."};

    DBMgr::DMTransactionHelper transaction(file);
    if (transaction.GetStatus().Failed()) return transaction.GetStatus();
    DBMgr::Statement write = file->GetDatabase().Prepare(
        "INSERT INTO preferences (name, value) VALUES (?, ?) "
        "ON CONFLICT (name) DO UPDATE SET value = excluded.value");
    for (const std::string& name : current->m_changed) {
        write.BindText(1, name);
        write.BindText(2, current->m_values.at(name));
        if (Util::Status written = write.Run(); written.Failed()) return written;
        write.Reset();
    }
    Util::Status committed = transaction.Commit();
    if (committed.Succeeded()) current->m_changed.clear();
    return committed;
}

void PrefsClose() {
    PrefsTag*& current = PrefGetPrefHandleRef();
    delete current;
    current = nullptr;
}
