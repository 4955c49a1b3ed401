// The columns that a table of the company file has for the fields of a layout, and the way of the
// values between them and a record. The tables of records and those of sub-rows both go through it.
#pragma once

#include <set>
#include <span>
#include <string>
#include <vector>

#include "platform/filewarden/company_file.h"
#include "platform/toolbench/record_layout.h"

// Of a field that has one; an amount has a second one for its flags.
std::string GetColumnName(const OVDataDict& field);
std::vector<DBMgr::TableColumn> GetSqlColumns(const OVDataDict& field);

class StoredColumns {
  public:
    // The values that tell a row of the table from all others.
    using Key = std::span<const int>;

    StoredColumns(IDBManager& file, std::string table, std::vector<std::string> keyColumns,
                  std::span<const OVDataDict> fields);

    const std::vector<DBMgr::TableColumn>& GetColumns() const { return m_columns; }
    // For each column ", " and the pattern, in which # stands for its name.
    std::string List(std::string_view pattern) const;
    // The condition that the first `count` columns of the key equal as many parameters.
    std::string MatchKey(std::size_t count) const;

    // Fills the fields from the selected columns, which begin at `column`.
    void Load(const DBMgr::Statement& selected, int column, Key key, void* record) const;
    // Puts one field into `place`, as a row of the list cache holds it, and goes on to the next
    // field's column.
    void LoadField(const DBMgr::Statement& selected, int& column, Key key, const OVDataDict& field,
                   void* place) const;
    // Binds the fields from `parameter` on, and goes on to the next one. Of a record that leaves
    // the list nothing secret is kept.
    enum Secrets { keepSecrets, emptySecrets };
    Util::Status Bind(DBMgr::Statement& statement, int& parameter, Key key, const void* record,
                      Secrets secrets = keepSecrets) const;

    // Those by which FindNaming needs no walk through the table.
    Util::Status MakeIndexes() const;
    // Adds the first value of the key of each row that names the element, other than as its parent.
    Util::Status FindNaming(OvEnumerations::EdListTypeType list, int recNum,
                            std::set<int>& found) const;

  private:
    std::string Open(const std::string& sealed, const OVDataDict& field, Key key) const;
    Util::Status Seal(std::string_view text, const OVDataDict& field, Key key,
                      std::string& sealed) const;
    // Where an encrypted text belongs.
    std::string GetPlace(const OVDataDict& field, Key key) const;

    IDBManager& m_file;
    std::string m_table;
    std::vector<std::string> m_keyColumns;
    std::vector<const OVDataDict*> m_fields;
    std::vector<DBMgr::TableColumn> m_columns;
};

// Binds the key from `parameter` on, and answers the next one.
int BindKey(DBMgr::Statement& statement, int parameter, StoredColumns::Key key);
