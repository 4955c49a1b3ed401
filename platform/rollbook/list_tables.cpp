/*
 * Makes the database tables of the lists that have both a field description and a table name. One
 * pass collects these lists and folds their layouts into a single hash. MakeTablesUnlessStamped
 * gets that hash together with the function that creates the tables.
 */
#include "platform/rollbook/list_tables.h"

#include <string_view>
#include <vector>

#include "platform/filewarden/table_stamp.h"
#include "platform/rollbook/list.h"
#include "platform/rollbook/record_table.h"

namespace {

using DBMgr::ExtendHash;

// Goes up when RecordTable::Create comes to make more of the same layout, such as another index.
constexpr std::size_t wayOfMaking = 2;

std::size_t WithText(std::size_t hash, const char* text) {
    // A null text counts as an empty one.
    return ExtendHash(hash, std::hash<std::string_view>()(text ? text : ""));
}

// All that decides which tables, columns and indexes the fields get.
std::size_t WithFields(std::size_t hash, std::span<const OVDataDict> fields) {
    // The count goes in before the fields, so that the hash also tells where a sub-table's fields
    // end and the outer ones go on.
    hash = ExtendHash(hash, fields.size());
    for (const OVDataDict& field : fields) {
        hash = WithText(hash, field.column);
        for (const int fact :
             {+field.number, +field.kind, +field.GetNamedList(), +field.IsParent()}) {
            hash = ExtendHash(hash, static_cast<std::size_t>(fact));
        }
        if (const SubTableInfo* rows = field.subTable) {
            hash = WithText(WithText(hash, rows->name), rows->ownerColumn);
            hash = WithFields(hash, rows->fields);
        }
    }
    return hash;
}

}  // namespace

Util::Status EdListMakeTables(IDBManager& file) {
    std::vector<const EdListTag*> stored;
    std::size_t layouts = wayOfMaking;
    for (int number = 1; number <= EdListListHowMany(); ++number) {
        const EdListTag* list = EdListListGetEdList(number);
        if (!list->m_info || !list->m_description.table) continue;
        stored.push_back(list);
        layouts = WithText(layouts, list->m_description.table);
        layouts = WithFields(WithText(layouts, list->m_info->GetSoughtBy()), *list->m_info);
    }
    return DBMgr::MakeTablesUnlessStamped(file.GetDatabase(), layouts, [&] {
        Util::Status status;
        for (const EdListTag* list : stored) {
            // The first table that fails ends the work, and its status is the one returned.
            if (status.Failed()) break;
            status = RecordTable(file, list->m_description.table, *list->m_info).Create();
        }
        return status;
    });
}
