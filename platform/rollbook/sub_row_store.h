// The table of the company file behind one SUB_ROWS line of a layout (see sub_table.h). The table
// of the owners drives it.
#pragma once

#include <set>
#include <string>
#include <vector>

#include "platform/rollbook/stored_columns.h"

class SubRowStore {
  public:
    using Key = StoredColumns::Key;

    // Those for the sub-rows among the fields. `outerKey` names the columns that precede their
    // owner column: none where the fields are those of a record.
    static std::vector<SubRowStore> ForFields(IDBManager& file, std::span<const OVDataDict> fields,
                                              const std::vector<std::string>& outerKey = {});

    bool IsInternal() const { return m_field.group == internalFields; }

    Util::Status Create();
    // `owner` is the record, or the outer row, with that key.
    Util::Status Read(Key key, void* owner);
    // Both need a transaction.
    Util::Status Write(Key key, const void* owner);
    // Of all rows whose key begins so.
    Util::Status Remove(Key key);
    // Adds the numbers of the records that have a row that names the element.
    Util::Status FindNaming(OvEnumerations::EdListTypeType list, int recNum, std::set<int>& found);

  private:
    SubRowStore(IDBManager& file, const OVDataDict& field, std::vector<std::string> ownerKey);

    Util::Status RemoveAllBut(Key key, const std::vector<SubRow>& kept);

    DBMgr::Database& m_database;
    const OVDataDict& m_field;
    const std::string m_name;
    const std::vector<std::string> m_ownerKey;
    const StoredColumns m_columns;
    std::vector<SubRowStore> m_inner;
    std::string m_key, m_read, m_places, m_write;
};
