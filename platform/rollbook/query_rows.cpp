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
        header.flags = Header::complete | Header::fromQueryRow |
                       (from.GetSmallInteger(columns.subLevel) & Header::subLevel);
        header.SetDeleted(from.GetBoolean(columns.deleted));
        header.Set(Header::toBeDeleted, from.GetBoolean(columns.toBeDeleted));
        header.Set(Header::hidden, from.GetBoolean(columns.hidden));
        header.parent = from.GetInteger(columns.parent);
        header.created = from.GetInteger(columns.created);
        header.modified = from.GetInteger(columns.modified);
        fill(recNum);
    });
    return {};
}
