/*
 * Keeps the rows that a record owns in a table of their own, and by recursion the rows of those
 * rows. The constructor builds the SQL texts once, and the methods prepare them when called. On
 * each level the owner's key plus the row's place forms the full key, which the inner stores take
 * as their owner's key. Writing first removes the rows that are gone, then inserts or updates each
 * remaining one before its inner rows, and does no further work once a step has failed.
 */
#include "platform/rollbook/sub_row_store.h"
#include "platform/filewarden/indexes.h"

#include <algorithm>

namespace {

// Serves column names and key values alike: the key 12 with place 3 becomes 12, 3.
template <class Values, class Value>
std::vector<Value> Extended(const Values& values, Value last) {
    std::vector<Value> all(values.begin(), values.end());
    all.push_back(std::move(last));
    return all;
}

}  // namespace

std::vector<SubRowStore> SubRowStore::ForFields(IDBManager& file,
                                                std::span<const OVDataDict> fields,
                                                const std::vector<std::string>& outerKey) {
    std::vector<SubRowStore> stores;
    for (const OVDataDict& field : fields) {
        if (!field.subTable) continue;
        stores.push_back(
            {file, field, Extended(outerKey, std::string(field.subTable->ownerColumn))});
    }
    return stores;
}

// Members are initialized in the order of the class, so m_name and m_ownerKey must stay declared
// before m_columns and m_inner, which use them.
SubRowStore::SubRowStore(IDBManager& file, const OVDataDict& field,
                         std::vector<std::string> ownerKey)
    : m_database(file.GetDatabase()),
      m_field(field),
      m_name(field.subTable->name),
      m_ownerKey(std::move(ownerKey)),
      m_columns(file, m_name, Extended(m_ownerKey, std::string("place")), field.subTable->fields),
      m_inner(ForFields(file, field.subTable->fields, m_ownerKey)) {
    // With the owner columns item_id and line, m_key becomes "item_id, line, place" and
    // `parameters` "?, ?, ", to which m_write adds the "?" for the place.
    std::string parameters;
    for (const std::string& column : m_ownerKey) {
        m_key += column + ", ";
        parameters += "?, ";
    }
    m_key += "place";
    const std::string ofOwner =
        " FROM " + m_name + " WHERE " + m_columns.MatchKey(m_ownerKey.size());
    m_places = "SELECT place" + ofOwner;
    // The order matters for a vector, whose addRow appends and ignores the place.
    m_read = "SELECT place" + m_columns.List("#") + ofOwner + " ORDER BY place";
    // substr(1) drops the comma with which the list begins. A table with key columns alone has
    // nothing to update, so an existing row is left as it is.
    const std::string assignments = m_columns.List("# = excluded.#");
    m_write = "INSERT INTO " + m_name + " (" + m_key + m_columns.List("#") + ") VALUES (" +
              parameters + "?" + m_columns.List("?") + ") ON CONFLICT (" + m_key + ") DO " +
              (assignments.empty() ? "NOTHING" : "UPDATE SET" + assignments.substr(1));
}

Util::Status SubRowStore::Create() {
    std::string key;
    for (const std::string& column : m_ownerKey) key += column + " INTEGER NOT NULL, ";
    Util::Status status =
        m_database.MakeTable(m_name, key + "place INTEGER NOT NULL", m_columns.GetColumns());
    if (status.Succeeded()) {
        // ON CONFLICT in m_write names these columns and needs a unique index on exactly them.
        status = DBMgr::MakeIndex(m_database, m_name + "_key", m_name + " (" + m_key + ")",
                                  DBMgr::IndexKind::unique);
    }
    if (status.Succeeded()) status = m_columns.MakeIndexes();
    for (SubRowStore& inner : m_inner) {
        if (status.Succeeded()) status = inner.Create();
    }
    return status;
}

Util::Status SubRowStore::Read(Key key, void* owner) {
    void* rows = m_field.In(owner);
    // Emptied first, or a second read would append to a vector's old rows.
    m_field.operations->clear(rows);
    DBMgr::Statement select = m_database.Prepare(m_read);
    BindKey(select, 1, key);
    std::vector<int> rowKey = Extended(key, 0);
    while (select.Next()) {
        rowKey.back() = static_cast<int>(select.GetInt(0));
        // In a vector the next addRow may move the rows, so this one and its inner rows are filled
        // before the loop goes on.
        void* row = m_field.operations->addRow(rows, rowKey.back());
        m_columns.Load(select, 1, rowKey, row);
        for (SubRowStore& inner : m_inner) {
            if (const Util::Status status = inner.Read(rowKey, row); status.Failed()) return status;
        }
    }
    return select.GetStatus();
}

// Rows that stay are changed where they are: they keep the secrets that can't be read here.
Util::Status SubRowStore::Write(Key key, const void* owner) {
    // Comes in ascending order of place from a map, a vector or an optional, as the binary search
    // in RemoveAllBut requires.
    const std::vector<SubRow> rows = m_field.operations->getRows(m_field.In(owner));
    Util::Status status = RemoveAllBut(key, rows);
    if (rows.empty()) return status;
    DBMgr::Statement write = m_database.Prepare(m_write);
    std::vector<int> rowKey = Extended(key, 0);
    for (const SubRow row : rows) {
        rowKey.back() = row.place;
        // The columns' parameters follow those of the key: with a key of two values they begin at
        // 3.
        int parameter = BindKey(write, 1, rowKey);
        if (status.Succeeded()) status = m_columns.Bind(write, parameter, rowKey, row.data);
        if (status.Succeeded()) status = write.Run();
        for (SubRowStore& inner : m_inner) {
            if (status.Succeeded()) status = inner.Write(rowKey, row.data);
        }
    }
    return status;
}

Util::Status SubRowStore::RemoveAllBut(Key key, const std::vector<SubRow>& kept) {
    DBMgr::Statement stored = m_database.Prepare(m_places);
    BindKey(stored, 1, key);
    std::vector<int> gone;
    // Only collects, so that no row is deleted while the select still runs. With 0, 1 and 2 stored
    // and 0 and 2 kept, place 1 goes.
    while (stored.Next()) {
        const int place = static_cast<int>(stored.GetInt(0));
        if (!std::ranges::binary_search(kept, place, {}, &SubRow::place)) gone.push_back(place);
    }
    Util::Status status = stored.GetStatus();
    for (const int place : gone) {
        if (status.Succeeded()) status = Remove(Extended(key, place));
    }
    return status;
}

Util::Status SubRowStore::Remove(Key key) {
    DBMgr::Statement remove =
        m_database.Prepare("DELETE FROM " + m_name + " WHERE " + m_columns.MatchKey(key.size()));
    BindKey(remove, 1, key);
    Util::Status status = remove.Run();
    // Inner keys begin with the same columns, so the key serves unchanged: 12, 3 deletes row 3 of
    // record 12 here, and below it the rows whose owner column holds 3.
    for (SubRowStore& inner : m_inner) {
        if (status.Succeeded()) status = inner.Remove(key);
    }
    return status;
}

Util::Status SubRowStore::FindNaming(OvEnumerations::EdListTypeType list, int recNum,
                                     std::set<int>& found) {
    Util::Status status = m_columns.FindNaming(list, recNum, found);
    // The first key column is the record's number on each level, so inner rows also add records to
    // `found`, not outer rows.
    for (SubRowStore& inner : m_inner) {
        if (status.Succeeded()) status = inner.FindNaming(list, recNum, found);
    }
    return status;
}
