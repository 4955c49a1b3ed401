// The table of the company file that holds a list's records: one row a record, one column a field,
// as the list's layout names them. `change` orders all writes to the table; by it other programs
// find what is new to them. `edited` is the one with which somebody last changed fields that users
// edit. A record's sub-rows are read and written with it.
#pragma once

#include <cstdint>
#include <memory>
#include <set>
#include <string>
#include <vector>

#include "platform/filewarden/company_file.h"
#include "platform/rollbook/sub_row_store.h"
#include "platform/toolbench/record_layout.h"

// Puts a number into the bits that a row has for the field.
void SetRowBits(unsigned char* row, const OVDataDict& field, std::int64_t number);

// One more than the largest record number that a list can have.
inline constexpr int mostRecords = 1'000'000;

class RecordTable {
  public:
    RecordTable(IDBManager& file, const char* name, const DataListInfo& layout);
    ~RecordTable();

    // Makes the table when the company file lacks it, or the columns that the layout has gained
    // since.
    Util::Status Create();

    // Fills the record's stored fields. `change` is 0 when there is no such record.
    Util::Status Read(int recNum, void* record, std::int64_t& change);
    // Both need a transaction. Insert answers the new record number.
    Util::Status Insert(int& recNum, const void* record, std::int64_t& change);
    // The number that Insert will answer next.
    Util::Status FindNextNumber(std::int64_t& recNum);
    // Puts a record with nothing in it in the place of one that the table has lost.
    Util::Status InsertBlank(int recNum);
    // Sub-rows that users edit are left as they are when only internal fields have changed.
    Util::Status Update(int recNum, const void* record, std::int64_t& change,
                        FieldGroups changed = allFields);

    // Keeps a record of an older file under its number.
    Util::Status Import(int recNum, const void* record);

    // Queries for what the list cache holds of the records, and the reading of their answers.
    DBMgr::Statement SelectAll();
    DBMgr::Statement SelectChangedAfter(std::int64_t change);
    // 0 in an empty table, and where the file can't be read.
    std::int64_t GetLastChange(Util::Status* status = nullptr);
    DBMgr::Statement SelectOne(int recNum);
    // The change with which the record was last edited; 0 where that can't be told.
    std::int64_t GetLastEdit(int recNum);
    // 0 for a number that no record can have.
    static int GetRecNum(const DBMgr::Statement& selected);
    void FillRow(const DBMgr::Statement& selected, unsigned char* row) const;

    // Adds the numbers of the records that name the element, in a column or in a sub-row. That they
    // are part of it doesn't count.
    Util::Status FindNaming(OvEnumerations::EdListTypeType list, int recNum, std::set<int>& found);

  private:
    // What is known of the columns, and the statements. Most lists of a file are never read or
    // written while it is open, so it is made when it is first needed.
    struct Access;
    Access& GetAccess() const;

    Util::Status IssueChange();
    Util::Status Write(const std::string& sql, int recNum, const void* record, std::int64_t& change,
                       FieldGroups changed);

    IDBManager& m_file;
    const DataListInfo& m_layout;
    const std::string m_name;
    mutable std::unique_ptr<Access> m_access;
    std::int64_t m_issued = 0;
};
