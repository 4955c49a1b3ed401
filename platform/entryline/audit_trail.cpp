#include "platform/entryline/audit_trail.h"

#include "platform/filewarden/company_file.h"
#include "platform/hostframe/users.h"
#include "platform/toolbench/system_time.h"

namespace {

const DBMgr::TableDefinition table(
    "CREATE TABLE IF NOT EXISTS audit_trail (id INTEGER PRIMARY KEY, changed_by INTEGER NOT NULL,"
    " changed_at INTEGER NOT NULL, transaction_id INTEGER NOT NULL, line_id INTEGER NOT NULL,"
    " account_id INTEGER, amount BIGINT, name_id INTEGER, name TEXT)");

}  // namespace

TViewBitset GetTViewBitsByTxnGroup(TViewTransactionGroup group) {
    if (group == showsPayTo) {
        return {TVIEW_CHECK, TVIEW_BILLPMTCHECK, TVIEW_SALESTAXPAYMENT, TVIEW_PAYCHECK,
                TVIEW_LIABILITYCHECK};
    }
    TViewBitset all;
    for (int view = 0; view < TVIEW_NONE; ++view) all.Set(static_cast<TViewType>(view));
    return all;
}

Util::Status CAuditTrailManager::RecordTransaction(const MasterType& transaction,
                                                   const ElementRef& name, const char* shownAs) {
    DBMgr::Statement record = DBMgr::Prepare(
        "INSERT INTO audit_trail (changed_by, changed_at, transaction_id, line_id, account_id,"
        " amount, name_id, name) SELECT ?, ?, transaction_id, id, account_id, amount, name_id,"
        " CASE WHEN name_id = ? THEN ? END FROM transaction_lines WHERE transaction_id = ?",
        {GetCurrentUserID(), GetOVSystemTime(), name.GetRecNum()});
    record.BindText(4, shownAs);
    record.Bind(5, std::int64_t{transaction.GetRecNum()});
    return record.Run();
}

Util::Status CAuditTrailManager::TXNBatchUpdateUserAndTime(int user, int time, int name,
                                                           TViewType view) {
    return DBMgr::Prepare(
               "UPDATE transactions SET changed_by = ?, changed_at = ? WHERE memorized = 0 AND"
               " view_type = ? AND id IN"
               " (SELECT transaction_id FROM transaction_lines WHERE name_id = ?)",
               {user, time, view, name})
        .Run();
}
