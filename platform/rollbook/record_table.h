// The table of the company file that holds a list's records: one row a record, one column a field,
// as the list's layout names them. `change` orders all writes to the table; by it other programs
// find what is new to them.
#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "platform/filewarden/company_file.h"
#include "platform/toolbench/record_layout.h"

// Puts a number into the bits that a row has for the field.
void SetRowBits(unsigned char* row, const OVDataDict& field, std::int32_t number);

// One more than the largest record number that a list can have.
inline constexpr int mostRecords = 1'000'000;

class RecordTable {
  public:
    RecordTable(IDBManager& file, const char* name, const DataListInfo& layout);

    // Makes the table when the company file lacks it, or the columns that the layout has gained
    // since.
    Util::Status Create();

    // Fills the record's stored fields. `change` is 0 when there is no such record.
    Util::Status Read(int recNum, void* record, std::int64_t& change);
    // Both need a transaction. Insert answers the new record number.
    Util::Status Insert(int& recNum, const void* record, std::int64_t& change);
    Util::Status Update(int recNum, const void* record, std::int64_t& change);

    // Keeps a record of an older file under its number.
    Util::Status Import(int recNum, const void* record) {
        std::int64_t change;
        return Write(m_insert, recNum, record, change);
    }

    // Queries for what the list cache holds of the records, and the reading of their answers.
    DBMgr::Statement SelectAll();
    DBMgr::Statement SelectChangedAfter(std::int64_t change);
    DBMgr::Statement SelectOne(int recNum);
    // The records in which one of the fields, whole numbers or elements, has that value.
    DBMgr::Statement SelectHolding(const std::vector<const OVDataDict*>& fields, int value);
    // 0 for a number that no record can have.
    static int GetRecNum(const DBMgr::Statement& selected);
    void FillRow(const DBMgr::Statement& selected, unsigned char* row) const;

  private:
    Util::Status IssueChange();
    Util::Status Write(const std::string& sql, int recNum, const void* record,
                       std::int64_t& change);
    void GetSecret(const DBMgr::Statement& selected, int column, const OVDataDict& field,
                   int recNum, char* text) const;
    Util::Status Seal(const OVDataDict& field, int recNum, std::string_view text,
                      std::string& sealed) const;
    // Where an encrypted text belongs.
    std::string GetPlace(const OVDataDict& field, int recNum) const;

    IDBManager& m_file;
    std::vector<const OVDataDict*> m_columns;
    std::vector<const OVDataDict*> m_rowColumns;
    const std::string m_name;
    const char* const m_soughtBy;
    std::vector<DBMgr::TableColumn> m_sqlColumns;
    std::string m_read, m_lastNumber, m_lastChange, m_insert, m_update, m_rows;
    std::int64_t m_issued = 0;
};
