/*
 * Turns the records of a list into table rows and back, and into the shorter rows of the list
 * cache. The layout yields the columns and, at first need, the SQL texts in Access, which reads
 * and writes share. Each write takes a fresh number from IssueChange; all but InsertBlank then go
 * through Write, which stores the row and its sub-rows under one record number. The Select methods
 * return queries whose answers GetRecNum and FillRow decode, so the order of columns in the SQL
 * and the order of reading must agree.
 */
#include "platform/rollbook/record_table.h"

#include <algorithm>
#include <bit>
#include <cstring>

#include "platform/filewarden/indexes.h"
#include "platform/filewarden/record_numbers.h"
#include "platform/rollbook/list.h"
#include "platform/rollbook/row_text.h"
#include "platform/toolbench/stored_values.h"

namespace {

// How many programs can have a company file open at a time and still issue different numbers.
constexpr std::int64_t changeStep = 4096;

// No company file ever has so many changes. A record beyond them is damaged, and counts as the
// oldest until it is written again.
constexpr std::int64_t mostChanges = std::int64_t{1} << 62;

// A record from before the table had a column gets the number, or the kind of blank amount, that a
// new record has there.
std::vector<DBMgr::TableColumn> WithDefaults(std::vector<DBMgr::TableColumn> columns,
                                             const DataListInfo& layout) {
    const std::vector<unsigned char> fresh = layout.GetNewPlainPart();
    // An amount takes two columns and its default belongs in the second, any other field takes
    // one. For an amount after a single number `end` is 1 + 2 = 3, so columns[2] is the one to
    // change.
    std::size_t end = 0;  // of the field's columns
    for (const OVDataDict& field : layout) {
        if (!field.column) continue;
        end += field.IsAmount() ? 2 : 1;
        // Fields beyond the plain part have no bytes in `fresh` to take a default from. They are
        // still counted in `end`, or the later ones would change the wrong column.
        if (field.offset >= std::ssize(fresh)) continue;
        std::string& type = columns[end - 1].type;
        const auto setDefault = [&](std::int64_t value) {
            // Replaces the last word of the type: with the value 7, one that ends in "DEFAULT 0"
            // ends in "DEFAULT 7".
            type.replace(type.rfind(' ') + 1, type.npos, std::to_string(value));
        };
        if (field.IsAmount()) {
            const auto& amount = *static_cast<const BalType*>(field.In(fresh.data()));
            if (amount.IsBlank()) setDefault(amount.flags);
        } else if (type == numberSqlType) {
            setDefault(GetRecordNumber(field, fresh.data()));
        }
    }
    return columns;
}

// 0 means that there is no record, so it can't be the number of one, even in a damaged file.
std::int64_t GetChange(const DBMgr::Statement& selected, int column) {
    return std::max<std::int64_t>(1, selected.GetInt(column));
}

}  // namespace

// Needs a field with a rowFlag, whose lowest bit tells how far to shift. With the mask 0x30 a
// fitted number 2 moves up by four bits to 0x20, and the other bits of the word stay as they were.
// An offset of 0 stands for the flags in the row's header.
void SetRowBits(unsigned char* row, const OVDataDict& field, std::int64_t number) {
    auto& word = field.row ? *reinterpret_cast<std::uint32_t*>(row + field.row)
                           : reinterpret_cast<EdListItemHdrTag*>(row)->flags;
    const std::uint32_t bits = static_cast<std::uint32_t>(field.Fit(number))
                               << std::countr_zero(field.rowFlag);
    // The second mask keeps a number that is too large out of the bits of neighbouring fields.
    word = (word & ~field.rowFlag) | (bits & field.rowFlag);
}

// Points into the layout and has texts made from it, so the layout must outlive the table and stay
// as it is.
struct RecordTable::Access {
    Access(IDBManager& file, const std::string& name, const DataListInfo& layout);

    const StoredColumns columns;
    std::vector<SubRowStore> subRows;
    // In the order of their columns in `rows`; FillRow relies on that.
    std::vector<const OVDataDict*> rowFields;
    const OVDataDict* deleted = nullptr;
    std::string read, lastChange, lastEdit, insert, update, rows;
};

RecordTable::Access::Access(IDBManager& file, const std::string& name, const DataListInfo& layout)
    : columns(file, name, {"recnum"}, layout), subRows(SubRowStore::ForFields(file, layout)) {
    std::string rowColumns;
    for (const OVDataDict& field : layout) {
        if (!field.column || field.row == OVDataDict::notInRow) continue;
        rowFields.push_back(&field);
        if (field.row == 0 && field.rowFlag == EdListItemHdrTag::deleted) deleted = &field;
        for (const auto& column : GetSqlColumns(field)) rowColumns += ", " + column.name;
    }
    const std::string names = columns.List("#");
    const std::string isPossible = "change <= " + std::to_string(mostChanges);
    // A record with an impossible number is read as change 1, as old as can be, while the file
    // keeps what it has.
    const std::string change = "CASE WHEN " + isPossible + " THEN change ELSE 1 END";
    read = "SELECT " + change + names + " FROM " + name + " WHERE recnum = ?";
    // Leaves impossible numbers out, since a single damaged record would otherwise push every
    // later number over the limit.
    lastChange = "SELECT MAX(change) FROM " + name + " WHERE " + isPossible;
    lastEdit = "SELECT edited FROM " + name + " WHERE recnum = ?";
    // Insert and update take their parameters in the same order: change, edited, the fields,
    // recnum. That is why Write can bind either without knowing which it has.
    insert = "INSERT INTO " + name + " (change, edited" + names + ", recnum) VALUES (?, ?" +
             columns.List("?") + ", ?)";
    // A null for `edited` leaves the former value, which is how a write of internal fields alone
    // passes without counting as an edit.
    update = "UPDATE " + name + " SET change = ?, edited = COALESCE(?, edited)" +
             columns.List("# = ?") + " WHERE recnum = ?";
    // The record number is column 0 and the change column 1, so the fields of the row begin at 2.
    rows = "SELECT recnum, " + change + rowColumns + " FROM " + name;
}

RecordTable::RecordTable(IDBManager& file, const char* name, const DataListInfo& layout)
    : m_file(file), m_layout(layout), m_name(name) {}

RecordTable::~RecordTable() = default;

RecordTable::Access& RecordTable::GetAccess() const {
    if (!m_access) m_access = std::make_unique<Access>(m_file, m_name, m_layout);
    return *m_access;
}

// What this makes of a layout must show in the hash of list_tables.cpp.
Util::Status RecordTable::Create() {
    DBMgr::Database& database = m_file.GetDatabase();
    const StoredColumns columns(m_file, m_name, {"recnum"}, m_layout);
    std::vector<DBMgr::TableColumn> made = WithDefaults(columns.GetColumns(), m_layout);
    // Records from before this column, and those of InsertBlank, get 0, which GetLastEdit also
    // answers where it finds no record.
    made.push_back({"edited", "BIGINT NOT NULL DEFAULT 0"});
    Util::Status status =
        database.MakeTable(m_name, "recnum INTEGER PRIMARY KEY, change BIGINT NOT NULL", made);
    if (status.Succeeded()) {
        // Spares GetLastChange and SelectChangedAfter a pass through the whole table.
        status = DBMgr::MakeIndex(database, m_name + "_change", m_name + " (change)");
    }
    if (const char* soughtBy = m_layout.GetSoughtBy(); soughtBy && status.Succeeded()) {
        status = DBMgr::MakeIndex(database, m_name + "_sought", m_name + " (" + soughtBy + ")");
    }
    if (status.Succeeded()) status = columns.MakeIndexes();
    for (SubRowStore& rows : SubRowStore::ForFields(m_file, m_layout)) {
        if (status.Succeeded()) status = rows.Create();
    }
    return status;
}

Util::Status RecordTable::Read(int recNum, void* record, std::int64_t& change) {
    // Stays 0 until the sub-rows are read too, so a caller never gets a number for a half-filled
    // record. The record itself may have been changed by then.
    change = 0;
    DBMgr::Statement select = m_file.GetDatabase().Prepare(GetAccess().read);
    select.Bind(1, std::int64_t{recNum});
    // Without a row, the status has to tell a missing record from a file that couldn't be read.
    if (!select.Next()) return select.GetStatus();
    const int key[] = {recNum};
    GetAccess().columns.Load(select, 1, key, record);
    // While the statement is open, all that is read shows the same state of the file.
    for (SubRowStore& rows : GetAccess().subRows) {
        if (const Util::Status status = rows.Read(key, record); status.Failed()) return status;
    }
    change = GetChange(select, 0);
    return {};
}

std::int64_t RecordTable::GetLastChange(Util::Status* status) {
    DBMgr::Statement last = m_file.GetDatabase().Prepare(GetAccess().lastChange);
    const std::int64_t change = last.Next() ? last.GetInt(0) : 0;
    if (status) *status = last.GetStatus();
    return change;
}

// Larger than any change in the table, and never issued by another program that is running, even
// when one of the two is rolled back.
Util::Status RecordTable::IssueChange() {
    Util::Status status;
    // After a rollback the table no longer has the number that was issued last. `m_issued` still
    // does, so this object doesn't issue it twice.
    const std::int64_t newest = std::max(GetLastChange(&status), m_issued);
    if (status.Failed()) return status;
    // The next number is less than two steps above the newest, so with this much room left it
    // can't exceed mostChanges.
    if (newest > mostChanges - 2 * changeStep) {
        return Util::Status(Result::fail,
                            "The company file is damaged: it has a record with an impossible"
                            " change number. Open your latest backup copy instead.");
    }
    // Goes to the next multiple of 4096 and adds the user number. With 10000 as the newest and
    // user 5 that is 3 * 4096 + 5 = 12293. Programs whose user numbers differ below 4096 thus get
    // different remainders and can't meet, even if both start from the same newest change.
    m_issued =
        (newest / changeStep + 1) * changeStep + m_file.GetLocks().GetUserNumber() % changeStep;
    return {};
}

Util::Status RecordTable::Insert(int& recNum, const void* record, std::int64_t& change) {
    std::int64_t number = 0;
    Util::Status status =
        DBMgr::IssueNumber(m_file.GetDatabase(), m_name, "recnum", number, mostRecords - 1);
    if (status.Failed()) return status;
    const int added = static_cast<int>(number);
    status = Write(GetAccess().insert, added, record, change, allFields);
    // The caller's number changes only when the record and its sub-rows are written; after a
    // failure it is what it was.
    if (status.Succeeded()) recNum = added;
    return status;
}

Util::Status RecordTable::FindNextNumber(std::int64_t& recNum) {
    return DBMgr::FindNextNumber(m_file.GetDatabase(), m_name, "recnum", recNum, mostRecords - 1);
}

Util::Status RecordTable::InsertBlank(int recNum) {
    if (const Util::Status issued = IssueChange(); issued.Failed()) return issued;
    // Names no other column, so the rest get the defaults that Create has put into the table. It
    // writes no sub-rows.
    DBMgr::Statement insert =
        m_file.GetDatabase().Prepare("INSERT INTO " + m_name + " (recnum, change) VALUES (?, ?)");
    insert.Bind(1, std::int64_t{recNum});
    insert.Bind(2, m_issued);
    return insert.Run();
}

Util::Status RecordTable::Import(int recNum, const void* record) {
    // The record gets a new change number like any other write, which the caller isn't told. The
    // insert fails if the table already has the record number.
    std::int64_t change;
    return Write(GetAccess().insert, recNum, record, change, allFields);
}

Util::Status RecordTable::Update(int recNum, const void* record, std::int64_t& change,
                                 FieldGroups changed) {
    return Write(GetAccess().update, recNum, record, change, changed);
}

Util::Status RecordTable::Write(const std::string& sql, int recNum, const void* record,
                                std::int64_t& change, FieldGroups changed) {
    // The number must be issued before the row is written, as it is derived from the largest one
    // in the table. A failure further down can leave the row written without its sub-rows, which
    // is why callers need a transaction to roll back.
    if (const Util::Status issued = IssueChange(); issued.Failed()) return issued;
    const std::int64_t next = m_issued;
    const int key[] = {recNum};
    DBMgr::Statement write = m_file.GetDatabase().Prepare(sql);
    int parameter = 1;
    write.Bind(parameter++, next);
    // Only the update can do with a null here, as the insert has no former value to fall back on;
    // Insert and Import therefore pass allFields.
    if (changed & userFields) {
        write.Bind(parameter++, next);
    } else {
        write.BindNull(parameter++);
    }
    // A record marked as deleted keeps its row, but is written with emptySecrets and loses the
    // sub-rows handled below.
    const bool isDeleted = GetAccess().deleted && GetRecordNumber(*GetAccess().deleted, record);
    Util::Status status = GetAccess().columns.Bind(
        write, parameter, key, record,
        isDeleted ? StoredColumns::emptySecrets : StoredColumns::keepSecrets);
    // The key is the last parameter of both statements, so it can be bound only after the fields.
    BindKey(write, parameter, key);
    if (status.Succeeded()) status = write.Write();
    for (SubRowStore& rows : GetAccess().subRows) {
        // When only internal fields have changed, stores that aren't internal are passed over,
        // even for a deleted record. After a failure nothing more is written.
        if (status.Failed() || !(changed & userFields || rows.IsInternal())) continue;
        status = isDeleted ? rows.Remove(key) : rows.Write(key, record);
    }
    if (status.Succeeded()) change = next;
    return status;
}

DBMgr::Statement RecordTable::SelectAll() {
    return m_file.GetDatabase().Prepare(GetAccess().rows + " ORDER BY recnum");
}

DBMgr::Statement RecordTable::SelectChangedAfter(std::int64_t change) {
    DBMgr::Statement select =
        m_file.GetDatabase().Prepare(GetAccess().rows + " WHERE change > ? ORDER BY change");
    select.Bind(1, change);
    return select;
}

DBMgr::Statement RecordTable::SelectOne(int recNum) {
    DBMgr::Statement select = m_file.GetDatabase().Prepare(GetAccess().rows + " WHERE recnum = ?");
    select.Bind(1, std::int64_t{recNum});
    return select;
}

std::int64_t RecordTable::GetLastEdit(int recNum) {
    DBMgr::Statement edit = m_file.GetDatabase().Prepare(GetAccess().lastEdit);
    edit.Bind(1, std::int64_t{recNum});
    return edit.Next() ? edit.GetInt(0) : 0;
}

Util::Status RecordTable::FindNaming(OvEnumerations::EdListTypeType list, int recNum,
                                     std::set<int>& found) {
    // The columns and each store of sub-rows add to the same set, so a record that names the
    // element several times is in it once.
    Util::Status status = GetAccess().columns.FindNaming(list, recNum, found);
    for (SubRowStore& rows : GetAccess().subRows) {
        if (status.Succeeded()) status = rows.FindNaming(list, recNum, found);
    }
    return status;
}

int RecordTable::GetRecNum(const DBMgr::Statement& selected) {
    const std::int64_t recNum = selected.GetInt(0);
    // The range is checked before the cast, since a number such as 4294967297 would otherwise
    // shrink to 1 and pass for another record.
    return recNum > 0 && recNum < mostRecords ? static_cast<int>(recNum) : 0;
}

// Takes a row of SelectAll, SelectChangedAfter or SelectOne, on which the query must stand.
void RecordTable::FillRow(const DBMgr::Statement& selected, unsigned char* row) const {
    auto* header = reinterpret_cast<EdListItemHdrTag*>(row);
    // Overwrites all flags, also those left from an earlier filling, so it has to come before
    // SetRowBits adds the bits of single fields.
    header->flags = EdListItemHdrTag::complete;
    header->change = GetChange(selected, 1);
    const int key[] = {GetRecNum(selected)};
    int column = 2;
    const Access& access = GetAccess();
    // Each branch has to leave `column` behind the columns of its field, or all later fields would
    // get their neighbours' values.
    for (const OVDataDict* field : access.rowFields) {
        unsigned char* place = row + field->row;
        if (field->IsBesideRow()) {
            // Here the row has a pointer to the text instead of the text itself, so the value is
            // first loaded into a buffer.
            char text[longestRowText];
            access.columns.LoadField(selected, column, key, *field, text);
            ElCopyStrToVariableCacheBuf(*reinterpret_cast<char**>(place), text, field->size);
        } else if (field->rowFlag) {
            SetRowBits(row, *field, selected.GetInt(column++));
        } else {
            access.columns.LoadField(selected, column, key, *field, place);
        }
    }
}
