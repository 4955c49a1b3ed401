#include "platform/viewmemo/list_preferences.h"

#include <algorithm>
#include <sstream>
#include <string>

#include "platform/filewarden/company_file.h"
#include "platform/hostframe/users.h"

namespace {

const DBMgr::TableDefinition preferences(
    "CREATE TABLE IF NOT EXISTS account_view_preferences (user_id INTEGER NOT NULL, account INTEGER"
    " NOT NULL, sort_by INTEGER NOT NULL, one_line INTEGER NOT NULL, opening_balance INTEGER"
    " NOT NULL, PRIMARY KEY (user_id, account))");
const DBMgr::TableDefinition windows(
    "CREATE TABLE IF NOT EXISTS list_window_columns (list INTEGER NOT NULL, view INTEGER NOT NULL,"
    " user_id INTEGER NOT NULL, columns TEXT NOT NULL, PRIMARY KEY (list, view, user_id))");

// Binds whole numbers in the order of the question marks.
template <class... Values>
DBMgr::Statement Prepare(const char* sql, Values... values) {
    return DBMgr::Prepare(sql, {static_cast<std::int64_t>(values)...});
}

}  // namespace

namespace Viewmemo {

Util::Status IDBUserEdlistPref::Load() {
    DBMgr::Statement row = Prepare(
        "SELECT sort_by, one_line, opening_balance FROM account_view_preferences"
        " WHERE user_id = ? AND account = ?",
        m_user, m_element);
    if (!row.Next()) {
        return row.GetStatus().Failed()
                   ? row.GetStatus()
                   : Util::Status(noSuchRecord, "There is no record with this record ID");
    }
    m_sortBy = static_cast<int>(row.GetInt(0));
    m_isOneLine = row.GetInt(1) != 0;
    m_showsOpenBalance = row.GetInt(2) != 0;
    return {};
}

Util::Status IDBUserEdlistPref::Add() const {
    // A conflict is no reason to roll back what the caller is doing.
    DBMgr::DMTransactionHelper transaction;
    IDBUserEdlistPref known(*this);
    if (const Util::Status found = known.Load(); found.GetCode() != noSuchRecord) {
        return found.Failed() ? found
                              : Util::Status(Result::fail, "There is such a record already.");
    }
    const Util::Status status =
        Prepare("INSERT INTO account_view_preferences VALUES (?, ?, ?, ?, ?)", m_user, m_element,
                m_sortBy, m_isOneLine, m_showsOpenBalance)
            .Run();
    return status.Succeeded() ? transaction.Commit() : status;
}

Util::Status IDBUserEdlistPref::Update() const {
    return Prepare(
               "UPDATE account_view_preferences SET sort_by = ?, one_line = ?, opening_balance = ?"
               " WHERE user_id = ? AND account = ?",
               m_sortBy, m_isOneLine, m_showsOpenBalance, m_user, m_element)
        .Run();
}

}  // namespace Viewmemo

bool EdListUIReadAuxDataForUser(const EdListTag* list, short view, int user, EdListAuxData& data) {
    data.columns.clear();
    DBMgr::Statement row = Prepare(
        "SELECT columns FROM list_window_columns WHERE list = ? AND view = ? AND user_id = ?",
        EdListListGetIDFromList(list), view, user);
    if (!row.Next()) return false;
    std::istringstream columns(row.GetText(0));
    for (EdListAuxData::Column column;
         columns >> column.component >> column.field >> column.width >> column.isShown;) {
        data.columns.push_back(column);
    }
    return true;
}

bool WriteEdListAuxDataForUser(const EdListTag* list, short view, int user,
                               const EdListAuxData& data) {
    if (data.columns.size() > EdListAuxData::mostColumns) return false;
    std::ostringstream columns;
    for (const EdListAuxData::Column& column : data.columns) {
        columns << column.component << ' ' << column.field << ' ' << column.width << ' '
                << column.isShown << ' ';
    }
    DBMgr::Statement write = Prepare(
        "INSERT INTO list_window_columns (list, view, user_id, columns) VALUES (?, ?, ?, ?)"
        " ON CONFLICT (list, view, user_id) DO UPDATE SET columns = excluded.columns",
        EdListListGetIDFromList(list), view, user);
    write.BindText(4, columns.str());
    return write.Run().Succeeded();
}

Util::Status EdListAddAttachmentColumn(const EdListTag* list, short view, short field) {
    constexpr short width = 40;
    for (const CUser& user : CUserIterator()) {
        EdListAuxData chosen;
        if (!EdListUIReadAuxDataForUser(list, view, user.GetUserID(), chosen) ||
            chosen.columns.empty() || chosen.columns.size() >= EdListAuxData::mostColumns ||
            std::ranges::count(chosen.columns, field, &EdListAuxData::Column::field) != 0) {
            continue;
        }
        chosen.columns.push_back({field, width, true});
        if (!WriteEdListAuxDataForUser(list, view, user.GetUserID(), chosen)) {
            return {Result::fail, "The columns of a list window can't be saved."};
        }
    }
    return {};
}
