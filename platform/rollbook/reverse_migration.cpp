/*
 * Writes the records of a list as packed bytes into the old_records table of a target file.
 * EdListReverseMigrate goes through the record numbers inside one transaction and has each element
 * read, adapt and pack its record, which StoreOldRecord then puts under list and number. The first
 * record that fails ends the run before the commit.
 */
#include "platform/rollbook/reverse_migration.h"

#include <algorithm>
#include <vector>

#include "platform/filewarden/company_file.h"
#include "platform/rollbook/element.h"
#include "platform/rollbook/list_search.h"
#include "platform/rollbook/refusals.h"
#include "platform/rollbook/session.h"
#include "platform/toolbench/record_layout.h"

namespace {

constexpr Refusal tooNew{53};
constexpr int longestRecord = 65535;

// Packed bytes have no place for lines and long texts, and would show what is kept encrypted.
bool CanBePacked(const DataListInfo& layout, const void* record) {
    return std::ranges::none_of(layout, [&](const OVDataDict& field) {
        const void* member = field.In(record);
        // Sub-rows and long texts rule a record out only when there are some; a secret only when
        // it isn't empty.
        if (field.subTable) return !field.operations->getRows(member).empty();
        if (field.kind == OVDataDict::longText) {
            return !static_cast<const std::string*>(member)->empty();
        }
        return field.isSecret && *static_cast<const char*>(member) != 0;
    });
}

}  // namespace

Util::Status StoreOldRecord(IDBManager& file, int list, int recNum,
                            std::span<const std::byte> bytes) {
    DBMgr::Statement write = file.GetDatabase().Prepare(
        "INSERT INTO old_records (list, recnum, bytes) VALUES (?, ?, ?)"
        " ON CONFLICT (list, recnum) DO UPDATE SET bytes = excluded.bytes");
    write.Bind(1, std::int64_t{list});
    write.Bind(2, std::int64_t{recNum});
    write.BindBytes(3, bytes);
    return write.Run();
}

bool CAbstractEdListElement::ReverseMigrateElement(IDBManager* target, IDBManager*) {
    if (!target || IsNew() || !ReadFromDisk()) return Succeeded(Refuse(Refusal::unreadable));
    // Changes the record that was just read, so it must come after the reading and before
    // CanBePacked and the packing look at it.
    FixUpDataForReverseMigrateElement();
    const DataListInfo& layout = *m_list->m_info;
    void* record = GetDiskDataPtr();
    // A record that can't be packed gets no room at all. An empty result, whatever the cause, is
    // then refused with tooNew.
    std::vector<std::byte> bytes(CanBePacked(layout, record) ? longestRecord : 0);
    bytes.resize(CompressedRecordBuffer(target, record, layout, layout.GetRecordSize())
                     .CompressBuffer(bytes.data(), static_cast<int>(bytes.size())));
    return Succeeded(bytes.empty() ? Refuse(tooNew, GetName(), m_list)
                                   : StoreOldRecord(*target, m_list->m_type, m_recNum, bytes));
}

Util::Status EdListReverseMigrate(EdListTag* list, IDBManager& target) {
    DBMgr::DMTransactionHelper transaction(&target);
    Util::Status status = transaction.GetStatus();
    // The refresh comes first because the count of records below is taken from the list.
    if (status.Succeeded()) status = EdListRefreshList(list);
    for (int recNum = 1; status.Succeeded() && recNum <= list->GetFileCount(); ++recNum) {
        // What it changes of itself for the older version must not reach the open file.
        const auto element = EdListInstantiateClass(list, recNum, featureSeparateEdit);
        // Clears what went wrong before, so that a failure fetched below comes from this
        // migration.
        element->LastFailure().clear();
        if (!element->ReverseMigrateElement(&target, DBMgr::DBManager::GetActiveFileMgr())) {
            status = element->GetLastFailure(Refusal::unreadable);
        }
    }
    return status.Succeeded() ? transaction.Commit() : status;
}
