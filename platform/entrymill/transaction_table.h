// Keeps records in a table of the company file. One line says how a field is stored; creating the
// table, loading, saving and querying follow it. For this folder alone.
#pragma once

#include <array>
#include <set>
#include <span>
#include <string>
#include <vector>

#include "platform/basekit/result.h"
#include "platform/entrymill/deleted_elements.h"
#include "platform/entrymill/statement.h"
#include "platform/entrymill/stored_fields.h"
#include "platform/filewarden/record_numbers.h"
#include "platform/queryforge/catalogue.h"

template <class Record>
struct Column {
    // By which numbers queries ask for it.
    using QueryIds = std::array<int, 4>;

    // `As` names another way to store it than that of the member's type.
    template <auto member,
              class As = std::remove_reference_t<decltype(std::declval<Record&>().*member)>>
    static constexpr Column Of(const char* name, QueryIds queryIds = {}) {
        Column column{name, queryIds, Stored<As>::Columns,
                      [](DBMgr::Statement& row, int& at, const Record& record) {
                          Stored<As>::Save(row, at, record.*member);
                      },
                      [](const DBMgr::Statement& row, int& at, Record& record) {
                          Stored<As>::Load(row, at, record.*member);
                      }};
        if constexpr (std::is_same_v<As, ElementRef>) column.element = member;
        return column;
    }

    const char* name;
    QueryIds queryIds;
    SqlColumns (*sqlColumns)(const std::string& name);
    void (*save)(DBMgr::Statement& row, int& at, const Record& record);
    void (*load)(const DBMgr::Statement& row, int& at, Record& record);
    ElementRef Record::*element = nullptr;  // when it names one
};

inline Util::Status TransactionDeleted() {
    return Util::Status(Result::fail, "This transaction has been deleted.");
}
inline Util::Status AmountTooLarge() {
    return Util::Status(Result::fail, "This amount is too large.");
}

template <class Record>
class TransactionTable {
  public:
    // Made once, as a static object: it declares the table to the company file and its columns to
    // queries on `source`. For `naming` see NumberedTable.
    TransactionTable(const char* name, std::span<const Column<Record>> columns,
                     const DQE::Source& source, const char* naming = DBMgr::namedNowhere)
        : m_name(name), m_numbered(name, naming), m_columns(columns) {
        std::string marks, changes;
        for (const Column<Record>& column : columns) {
            const std::string field = column.name;
            for (const DBMgr::TableColumn& each : column.sqlColumns(field))
                m_sqlColumns.push_back(each);
            // Such fields hold record numbers of other tables; many name no element.
            if (field.ends_with("_id")) {
                m_indexes += "CREATE INDEX IF NOT EXISTS " + m_name + "_" + field + " ON " +
                             m_name + " (" + field + ")" +
                             (column.element ? " WHERE " + field + " IS NOT NULL;" : ";");
            }
            for (const int id : column.queryIds)
                if (id) DQE::ColumnDefinition(id, source, m_name + "." + field);
        }
        for (const DBMgr::TableColumn& column : m_sqlColumns) {
            const char* comma = m_fields.empty() ? "" : ", ";
            m_fields += comma + column.name;
            marks += comma + std::string("?");
            changes += comma + column.name + " = ?";
        }
        m_insert = "INSERT INTO " + m_name + " (" + m_fields + ", id) VALUES (" + marks + ", ?)";
        m_update = "UPDATE " + m_name + " SET " + changes + " WHERE id = ? RETURNING id";
        DBMgr::TableDefinition([this](DBMgr::Database& database) { return Create(database); });
    }
    TransactionTable(const TransactionTable&) = delete;
    TransactionTable& operator=(const TransactionTable&) = delete;

    // False when there is no such record or it can't be read.
    bool Read(int recNum, Record& record) const {
        DBMgr::Statement row =
            PrepareWith("SELECT " + m_fields + " FROM " + m_name + " WHERE id = ?", {recNum});
        if (!row.Next()) return false;
        int at = 0;
        for (const Column<Record>& column : m_columns) column.load(row, at, record);
        return true;
    }

    // Inside a transaction. Record number 0 stands for a new record, which gets its number.
    Util::Status Write(int& recNum, const Record& record) const {
        std::int64_t number = recNum;
        if (recNum == 0) {
            if (const Util::Status issued = m_numbered.IssueNumber(number); issued.Failed())
                return issued;
        }
        DBMgr::Statement row = DBMgr::Prepare(recNum ? m_update : m_insert);
        int at = 1;
        for (const Column<Record>& column : m_columns) column.save(row, at, record);
        row.Bind(at, number);
        const bool isThere = recNum == 0 || row.Next();
        const Util::Status status = recNum == 0 ? row.Write() : row.Run();
        if (status.Failed()) return status;
        if (!isThere) return TransactionDeleted();
        recNum = static_cast<int>(number);
        return status;
    }

    // The elements that the record begins to name although they are gone.
    std::vector<ElementRef> FindGone(int recNum, const Record& record) const {
        std::vector<ElementRef> found;
        for (const Column<Record>& column : m_columns) {
            if (!column.element || !IsGone(record.*column.element)) continue;
            // What a damaged file has had all along keeps nobody from changing other fields.
            Record before;
            const bool isStored = recNum != 0 && Read(recNum, before);
            if (!isStored || !(before.*column.element == record.*column.element))
                found.push_back(record.*column.element);
        }
        return found;
    }

    std::vector<std::string> GetNamingColumns(OvEnumerations::EdListTypeType list) const {
        const Record empty;
        std::vector<std::string> names;
        for (const Column<Record>& column : m_columns) {
            if (column.element && (empty.*column.element).GetEdListType() == list)
                names.emplace_back(column.name);
        }
        return names;
    }

    // Selects `field` of the records that name an element of the list: by a query that takes the
    // element's record number once for each column that can. Empty when there is no such column.
    std::string SelectNaming(OvEnumerations::EdListTypeType list, const char* field,
                             int& columns) const {
        std::string sql;
        for (const std::string& column : GetNamingColumns(list)) {
            sql += (sql.empty() ? "SELECT " : " UNION SELECT ") + std::string(field) + " FROM " +
                   m_name + " WHERE " + column + " = ?";
            ++columns;
        }
        return sql;
    }

    // Adds the record numbers that the columns have for elements of the list.
    void AddNamed(OvEnumerations::EdListTypeType list, std::set<int>& found) const {
        const Record empty;
        for (const Column<Record>& column : m_columns) {
            if (!column.element || (empty.*column.element).GetEdListType() != list) continue;
            DBMgr::Statement rows =
                PrepareWith(std::string("SELECT DISTINCT ") + column.name + " FROM " + m_name +
                                " WHERE " + column.name + " IS NOT NULL",
                            {});
            while (rows.Next()) found.insert(static_cast<int>(rows.GetInt(0)));
            rows.GetStatus().LogFailure();
        }
    }

    // The members of the record that name the element.
    std::vector<ElementRef Record::*> FindNaming(const Record& record,
                                                 const ElementRef& element) const {
        std::vector<ElementRef Record::*> found;
        for (const Column<Record>& column : m_columns)
            if (column.element && element.IsValid() && record.*column.element == element)
                found.push_back(column.element);
        return found;
    }
    bool Replace(Record& record, const ElementRef& element, const ElementRef& replacement) const {
        const auto members = FindNaming(record, element);
        for (const auto member : members) record.*member = replacement;
        return !members.empty();
    }

    // The same in all records for which the condition holds.
    Util::Status Replace(const ElementRef& element, const ElementRef& replacement,
                         const std::string& condition) const {
        const Record empty;
        Util::Status status;
        for (const Column<Record>& column : m_columns) {
            if (!column.element ||
                (empty.*column.element).GetEdListType() != element.GetEdListType()) {
                continue;
            }
            const std::string name = column.name;
            DBMgr::Statement change =
                PrepareWith("UPDATE " + m_name + " SET " + name + " = NULLIF(?, 0) WHERE " + name +
                                " = ? AND " + condition,
                            {replacement.GetRecNum(), element.GetRecNum()});
            if (status.Succeeded()) status = change.Run();
        }
        return status;
    }

  private:
    Util::Status Create(DBMgr::Database& database) const {
        const auto made = database.MakeTable(m_name, "id INTEGER PRIMARY KEY", m_sqlColumns);
        return made.Succeeded() ? database.Execute(m_indexes) : made;
    }

    std::string m_name;
    DBMgr::NumberedTable m_numbered;
    std::span<const Column<Record>> m_columns;
    std::vector<DBMgr::TableColumn> m_sqlColumns;
    std::string m_fields, m_indexes, m_insert, m_update;
};
