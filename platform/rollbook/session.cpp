/*
 * Takes all lists through the life of an open company file: tables and caches on opening,
 * refreshes while others work in it, and release on closing. Every step visits the lists in the
 * order of their numbers and, where it yields a status, keeps the first failure and passes over
 * the remaining lists. A count of foreign changes, kept between calls, spares a refresh when
 * nothing has happened since the last complete one.
 */
#include "platform/rollbook/session.h"

#include <optional>
#include <set>
#include <string>

#include "platform/basekit/result.h"
#include "platform/choicebook/prefs.h"
#include "platform/filewarden/read_transaction.h"
#include "platform/formsmith/form.h"
#include "platform/rollbook/failure_watch.h"
#include "platform/rollbook/list_cache.h"
#include "platform/rollbook/list_tables.h"
#include "platform/rollbook/list_window.h"
#include "platform/rollbook/lost_records.h"
#include "platform/rollbook/notifications.h"
#include "platform/rollbook/places.h"
#include "platform/rollbook/undo.h"
#include "platform/rollbook/upgrade.h"
#include "platform/rollbook/verify.h"

namespace {

template <class Visit>
void ForEachList(Visit visit) {
    for (int number = 1; number <= EdListListHowMany(); ++number) {
        visit(*EdListListGetEdList(number));
    }
}

// One query for all lists takes a third of the time of one for each, and most lists are empty. It
// asks the tables themselves, because a damaged index may lack records.
Util::Status FindListsWithRecords(std::set<std::string>& tables) {
    // For tables A and B this becomes SELECT 'A' WHERE EXISTS (...) UNION ALL SELECT 'B' WHERE
    // EXISTS (...), so each row of the answer is the name of a table that has a record.
    std::string query;
    ForEachList([&](const EdListTag& list) {
        const char* table = list.m_description.table;
        if (!list.m_info || !table) return;
        query.append(query.empty() ? "" : " UNION ALL ").append("SELECT '").append(table);
        query.append("' WHERE EXISTS (SELECT 1 FROM ").append(table).append(" NOT INDEXED)");
    });
    DBMgr::Statement found = DBMgr::Prepare(query);
    while (found.Next()) tables.insert(found.GetText(0));
    return found.GetStatus();
}

Util::Status LoadCaches(IDBManager& file) {
    // The question which tables have records and the loading must see one state: a record that
    // came in between would be missing from a list taken for empty.
    const DBMgr::ReadTransaction sameState;
    std::set<std::string> tables;
    Util::Status status = FindListsWithRecords(tables);
    ForEachList([&](EdListTag& list) {
        const char* table = list.m_description.table;
        if (status.Succeeded()) status = list.LoadCache(file, table && tables.contains(table));
    });
    return status;
}

// What the file had counted of other users' changes when all of them were last taken over.
std::optional<std::int64_t> takenOver;

}  // namespace

Util::Status EdListOpenLists() {
    // The count belongs to the file that was open before, and the new one could happen to have the
    // same.
    takenOver.reset();
    ForEachList([](EdListTag& list) {
        list.Send(ELMSG_FILL_HELP_INFO);
        list.Send(ELMSG_REGISTER_COMPONENT);
    });
    IDBManager& file = *DBMgr::DBManager::GetActiveFileMgr();
    Util::Status status = EdListMakeTables(file);
    if (status.Succeeded()) status = LoadCaches(file);
    if (status.Succeeded()) status = EdListUpdateCompanyFile(file);
    if (status.Succeeded()) status = EdListNoteLastRecords(file);
    if (status.Failed()) return status;
    // A second pass, so that a list's handler finds the caches of all other lists loaded, whatever
    // their numbers.
    ForEachList([](EdListTag& list) {
        EdListReportDamage(&list);
        list.Send(ELMSG_LIST_INIT);
    });
    return {};
}

Util::Status EdListTakeOverChanges() {
    IDBManager* file = DBMgr::DBManager::GetActiveFileMgr();
    if (!file) return {};
    // Read before the refresh: a change that arrives during it makes the next count differ, and at
    // worst is looked for twice.
    const std::int64_t changes = file->GetDatabase().ForeignChanges();
    // With 7 taken over, a count of 7 ends here, while 8 goes on. A negative count goes on each
    // time, even if it was noted before.
    if (changes >= 0 && changes == takenOver) return {};
    Util::Status status;
    {
        const DBMgr::ReadTransaction forAllLists;
        ForEachList([&](EdListTag& list) {
            if (status.Succeeded()) status = EdListRefreshList(&list);
        });
    }
    // Who hears of a preference may look at what it names.
    if (status.Succeeded() && PrefGetPrefHandleRef()) status = PrefsReadAll();
    // After a failure the old count stays, so that the next call tries all lists again.
    if (status.Succeeded()) takenOver = changes;
    return status;
}

Util::Status EdListCreateDefaults() {
    FailureWatch watch;
    ForEachList([](EdListTag& list) { list.Send(ELMSG_CREATE_DEFAULT_ELEMENTS); });
    // A rollback without a reported failure would pass for success, so it gets a status of its own
    // below.
    if (watch.GetFailure().Failed() || !watch.HasRolledBack()) return watch.GetFailure();
    return Util::Status(Result::fail, "The lists can't be given their first entries.");
}

Util::Status EdListRefreshList(EdListTag* list) {
    ListCache* cache = list->GetCache();
    return cache ? cache->Refresh() : Util::Status();
}

void EdListSaveIndex(EdListTag* list, bool) {
    if (ListCache* cache = list->GetCache()) cache->ForgetOrders();
}

void EdListRefreshLists() {
    EdListTakeOverChanges().LogFailure();
    EdListNotifyForeignChanges();
}

// Forms and windows go first, while the lists behind them still have their caches. Both loops take
// the last one until none is left, so they end only if closing removes it. Each list hears of the
// end before its cache is dropped.
void EdListCloseLists() {
    while (!FormWinGetOpen().empty()) FormWinClose(FormWinGetOpen().back(), saveNothing, 0);
    while (!EdListGetWindows().empty()) EdListCloseWindow(EdListGetWindows().back().get());
    ElementUndo::Remember(nullptr);
    ForEachList([](EdListTag& list) {
        list.Send(ELMSG_LIST_TERM);
        EdListSetCursor(&list, nullptr);
        list.DropCache();
    });
    EdListDropNotifications();
}
