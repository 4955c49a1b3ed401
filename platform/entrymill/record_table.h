// Keeps records in a table of the company file. One line says how a field is stored; creating the
// table, loading, saving and querying follow it. For this folder alone.
#pragma once

#include <array>
#include <span>
#include <string>
#include <variant>
#include <vector>

#include "platform/entrymill/statement.h"
#include "platform/queryforge/catalogue.h"
#include "platform/rollbook/element_ref.h"
#include "platform/toolbench/stored_values.h"

template <class Record>
struct Column {
    const char* name;
    std::variant<int Record::*, float Record::*, std::string Record::*, DateType32 Record::*,
                 BalType Record::*, ElementRef Record::*>
        member;
    // By which numbers queries ask for it.
    std::array<int, 4> queryIds = {};
};

inline const char* SqlType(int) { return numberSqlType; }
inline void Save(DBMgr::Statement& row, int at, int value) { row.Bind(at, std::int64_t{value}); }
inline void Load(const DBMgr::Statement& row, int at, int& value) {
    value = static_cast<int>(row.GetInt(at));
}

inline const char* SqlType(float) { return "DOUBLE PRECISION NOT NULL DEFAULT 1"; }
inline void Save(DBMgr::Statement& row, int at, float rate) { row.Bind(at, double{rate}); }
inline void Load(const DBMgr::Statement& row, int at, float& rate) {
    rate = static_cast<float>(row.GetDouble(at));
}

inline const char* SqlType(const std::string&) { return textSqlType; }
inline void Save(DBMgr::Statement& row, int at, const std::string& text) { row.BindText(at, text); }
inline void Load(const DBMgr::Statement& row, int at, std::string& text) { text = row.GetText(at); }

inline const char* SqlType(DateType32) { return dateSqlType; }
inline void Save(DBMgr::Statement& row, int at, DateType32 date) { BindDate(row, at, date); }
inline void Load(const DBMgr::Statement& row, int at, DateType32& date) { date = GetDate(row, at); }

// Money; a blank amount is null.
inline const char* SqlType(const BalType&) { return amountSqlType; }
inline void Save(DBMgr::Statement& row, int at, const BalType& amount) {
    amount.IsBlank() ? row.BindNull(at) : row.Bind(at, amount.GetUnits());
}
inline void Load(const DBMgr::Statement& row, int at, BalType& amount) {
    amount = row.IsNull(at) ? BalType() : BalType::FromUnits(row.GetInt(at), 0);
}

// The element's record number, or null.
inline const char* SqlType(const ElementRef&) { return "INTEGER"; }
inline void Save(DBMgr::Statement& row, int at, const ElementRef& element) {
    element.IsValid() ? Save(row, at, element.GetRecNum()) : row.BindNull(at);
}
inline void Load(const DBMgr::Statement& row, int at, ElementRef& element) {
    element = ElementRef(element.GetEdListType(), static_cast<int>(row.GetInt(at)));
}

template <class Record>
class RecordTable {
  public:
    // Made once, as a static object: it declares the table to the company file and its columns to
    // queries on `source`.
    RecordTable(const char* name, std::span<const Column<Record>> columns,
                const DQE::Source& source)
        : m_name(name), m_columns(columns) {
        std::string marks, changes;
        for (const Column<Record>& column : columns) {
            const std::string field = column.name;
            const auto typeOf = [](auto member) { return SqlType(Record().*member); };
            m_sqlColumns.push_back({field, std::visit(typeOf, column.member)});
            // Such fields hold record numbers of other tables; many name no element.
            if (field.ends_with("_id")) {
                const bool sparse = std::holds_alternative<ElementRef Record::*>(column.member);
                m_indexes += "CREATE INDEX IF NOT EXISTS " + m_name + "_" + field + " ON " +
                             m_name + " (" + field + ")" +
                             (sparse ? " WHERE " + field + " IS NOT NULL;" : ";");
            }
            for (const int id : column.queryIds)
                if (id) DQE::ColumnDefinition(id, source, m_name + "." + field);
            const char* comma = m_fields.empty() ? "" : ", ";
            m_fields += comma + field;
            marks += comma + std::string("?");
            changes += comma + field + " = ?";
        }
        m_insert = " (" + m_fields + ") VALUES (" + marks + ") RETURNING id";
        m_update = " SET " + changes + " WHERE id = ? RETURNING id";
        DBMgr::TableDefinition([this](DBMgr::Database& database) { return Create(database); });
    }
    RecordTable(const RecordTable&) = delete;
    RecordTable& operator=(const RecordTable&) = delete;

    // False when there is no such record or it can't be read.
    bool Read(int recNum, Record& record) const {
        DBMgr::Statement row =
            PrepareWith("SELECT " + m_fields + " FROM " + m_name + " WHERE id = ?", {recNum});
        if (!row.Next()) return false;
        int at = 0;
        for (const Column<Record>& column : m_columns)
            std::visit([&](auto member) { Load(row, at++, record.*member); }, column.member);
        return true;
    }

    // Record number 0 stands for a new record, which gets its number.
    Util::Status Write(int& recNum, const Record& record) const {
        DBMgr::Statement row = PrepareWith(
            recNum ? "UPDATE " + m_name + m_update : "INSERT INTO " + m_name + m_insert, {});
        int at = 0;
        for (const Column<Record>& column : m_columns)
            std::visit([&](auto member) { Save(row, ++at, record.*member); }, column.member);
        if (recNum) Save(row, ++at, recNum);
        const int written = row.Next() ? static_cast<int>(row.GetInt(0)) : 0;
        const Util::Status status = row.Run();
        if (status.Failed()) return status;
        if (!written) return Util::Status(Result::fail, "This transaction has been deleted.");
        recNum = written;
        return status;
    }

    // Selects `field` of the records that name an element of the list: by a query that takes the
    // element's record number once for each column that can. Empty when there is no such column.
    std::string SelectNaming(OvEnumerations::EdListTypeType list, const char* field,
                             int& columns) const {
        std::string sql;
        for (const Column<Record>& column : m_columns) {
            const auto member = std::get_if<ElementRef Record::*>(&column.member);
            if (!member || (Record().**member).GetEdListType() != list) continue;
            sql += (sql.empty() ? "SELECT " : " UNION SELECT ") + std::string(field) + " FROM " +
                   m_name + " WHERE " + column.name + " = ?";
            ++columns;
        }
        return sql;
    }

  private:
    Util::Status Create(DBMgr::Database& database) const {
        const auto made = database.MakeTable(m_name, "id INTEGER PRIMARY KEY", m_sqlColumns);
        return made.Succeeded() ? database.Execute(m_indexes) : made;
    }

    std::string m_name;
    std::span<const Column<Record>> m_columns;
    std::vector<DBMgr::TableColumn> m_sqlColumns;
    std::string m_fields, m_indexes, m_insert, m_update;
};
