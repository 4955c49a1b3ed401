// Rate histories in the company file. That of a workers' compensation code is read and written
// through the code, so that the list and other users follow it; all others share a table.
#include "lists/payroll/el_cworkerscompcode.h"
#include "platform/filewarden/company_file.h"
#include "platform/rollbook/list_locks.h"
#include "platform/toolbench/stored_values.h"

namespace {

const DBMgr::TableDefinition table(
    "CREATE TABLE IF NOT EXISTS rate_histories (file INTEGER NOT NULL, owner INTEGER NOT NULL,"
    " place INTEGER NOT NULL, effective TEXT, rate BIGINT, rate_form SMALLINT NOT NULL,"
    " PRIMARY KEY (file, owner, place))");

Util::Status Load(long file, int owner, std::vector<EffectiveRate>& entries) {
    DBMgr::Statement rows = DBMgr::Prepare(
        "SELECT effective, rate, rate_form FROM rate_histories WHERE file = ? AND owner = ?"
        " ORDER BY place",
        {file, owner});
    while (rows.Next()) entries.emplace_back(GetDate(rows, 0), GetAmount(rows, 1, 2));
    return rows.GetStatus();
}

Util::Status Store(long file, int owner, const std::vector<EffectiveRate>& entries) {
    DBMgr::DMTransactionHelper transaction;
    if (transaction.GetStatus().Failed()) return transaction.GetStatus();
    DBMgr::Prepare("DELETE FROM rate_histories WHERE file = ? AND owner = ?", {file, owner})
        .RunInTransaction();
    DBMgr::Statement insert =
        DBMgr::Prepare("INSERT INTO rate_histories VALUES (?, ?, ?, ?, ?, ?)", {file, owner});
    std::int64_t place = 0;
    for (const EffectiveRate& entry : entries) {
        insert.Bind(3, place++);
        BindDate(insert, 4, entry.effectiveDate);
        BindAmount(insert, 5, 6, entry.rate);
        insert.RunInTransaction();
    }
    return transaction.Commit();
}

}  // namespace

bool RateHistory::ReadFromDisk(int recNum) {
    m_entries.clear();
    if (m_file == workersCompFile) {
        CWorkersCompCode(TakeOwner(recNum), featurePlain).CopyRateHistory(this);
    } else if (!CAbstractEdListElement::Succeeded(Load(m_file, TakeOwner(recNum), m_entries))) {
        m_entries.clear();
    }
    return !m_entries.empty();
}

bool RateHistory::WriteToDisk(int recNum) {
    if (m_file != workersCompFile) {
        return CAbstractEdListElement::Succeeded(Store(m_file, TakeOwner(recNum), m_entries));
    }
    CWorkersCompCode code(TakeOwner(recNum), featurePlain);
    if (code.IsNew() || code.IsGone()) return m_entries.empty();
    const ElementWriteLock lock(code);
    return lock && !Result::Failed(code.SetRateHistory(*this)) && code.WriteToDisk();
}

bool RateHistory::RemoveFromDisk(int recNum) {
    return RateHistory(m_file, m_isMoney, TakeOwner(recNum)).WriteToDisk(recNum);
}

bool RateHistory::RemoveRateHistoryData(DateType32 date) {
    DBMgr::DMTransactionHelper transaction;
    if (!CAbstractEdListElement::Succeeded(transaction.GetStatus())) return false;
    DBMgr::Statement dated =
        m_file == workersCompFile
            ? DBMgr::Prepare("SELECT DISTINCT code_id FROM workers_comp_rates WHERE effective = ?")
            : DBMgr::Prepare(
                  "SELECT DISTINCT owner FROM rate_histories WHERE file = ? AND effective = ?",
                  {m_file});
    BindDate(dated, m_file == workersCompFile ? 1 : 2, date);
    std::vector<int> owners;
    while (dated.Next()) owners.push_back(static_cast<int>(dated.GetInt(0)));
    if (!CAbstractEdListElement::Succeeded(dated.GetStatus())) return false;
    for (const int owner : owners) {
        RateHistory history(m_file, m_isMoney, owner);
        if (!history.ReadFromDisk(owner)) return false;
        history.Remove(date);
        if (!history.WriteToDisk(owner)) return false;
    }
    return CAbstractEdListElement::Succeeded(transaction.Commit());
}
