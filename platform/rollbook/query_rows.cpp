/*
 * Copies one row of a query's answer into the cached row of the same record. The list is refreshed
 * first, so that the record is looked up in its current state; then the header is written and the
 * caller's `fill` completes the row.
 */
#include "platform/rollbook/query_rows.h"

#include "platform/rollbook/list_cache.h"
#include "platform/rollbook/list_search.h"
#include "platform/rollbook/session.h"
#include "platform/rollbook/verify.h"

Util::Status EdListFillRowFrom(EdListTag* list, const DQE::IDBResultSetRow& from,
                               const HeaderColumns& columns,
                               const std::function<void(int recNum)>& fill) {
    using Header = EdListItemHdrTag;
    const int recNum = from.GetInteger(columns.recNum);
    if (const Util::Status status = EdListRefreshList(list); status.Failed()) return status;
    if (!EdListGetElementHeader(list, recNum)) return {EdListCursor::noRow, "No such record ID"};
    list->GetCache()->RecordWritten(recNum, [&] {
        Header& header = *list->GetHeader(recNum);
        const auto get = [&](int column, int current) {
            // With an old sub-level of 2, asItIs gives 2 and none gives 0.
            if (column == HeaderColumns::asItIs) return current;
            return column == HeaderColumns::none ? 0 : from.GetInteger(column);
        };
        // The flags are replaced as a whole, so the old sub-level is read before the assignment
        // and the three marks have to be set after it. The mask keeps a large number out of the
        // other bits.
        header.flags = Header::complete | Header::fromQueryRow |
                       (get(columns.subLevel, header.GetSublevel()) & Header::subLevel);
        header.SetDeleted(from.GetBoolean(columns.deleted));
        header.Set(Header::toBeDeleted, from.GetBoolean(columns.toBeDeleted));
        header.Set(Header::hidden, from.GetBoolean(columns.hidden));
        header.parent = get(columns.parent, header.parent);
        header.created = from.GetInteger(columns.created);
        header.modified = from.GetInteger(columns.modified);
        // Runs once the header is complete, so `fill` can rely on its new values.
        fill(recNum);
    });
    return {};
}
