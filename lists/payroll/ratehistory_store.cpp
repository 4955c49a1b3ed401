// Rate histories in the company file. That of a workers' compensation code is read and written
// through the code, so that the list and other users follow it; all others share a table.
#include "lists/payroll/el_cworkerscompcode.h"
#include "platform/filewarden/company_file.h"
#include "platform/rollbook/list_locks.h"
#include "platform/rollbook/places.h"
#include "platform/toolbench/serialized_record_buffer.h"
#include "platform/toolbench/stored_values.h"
#include "platform/wagelink/workers_comp_manager.h"

namespace {

// The place keeps the order of the entries, which the date alone couldn't do for two entries of
// one day.
const DBMgr::TableDefinition table(
    "CREATE TABLE IF NOT EXISTS rate_histories (file INTEGER NOT NULL, owner INTEGER NOT NULL,"
    " place INTEGER NOT NULL, effective TEXT, rate BIGINT, rate_form SMALLINT NOT NULL,"
    " PRIMARY KEY (file, owner, place))");

// Holds the packed histories until UpdateKeyFromLast6ByteBalType has converted them.
const DBMgr::TableDefinition oldTable(
    "CREATE TABLE IF NOT EXISTS old_rate_histories (file INTEGER, owner INTEGER,"
    " bytes BLOB NOT NULL, PRIMARY KEY (file, owner))");

// A count of 16 bits, and for each entry its rate, day, month and year.
bool Unpack(std::string packed, RateHistory& history) {
    constexpr int oldRateSize = 6;
    SerializedRecordBuffer bytes(std::move(packed));
    std::int16_t count = 0;
    if (!bytes.Get(count)) return false;
    for (; count > 0; --count) {
        EffectiveRate entry;
        DateType32& date = entry.effectiveDate;
        std::string rate;
        // The reads must follow the packed order, since each moves on in the buffer. Data that
        // ends too early fails the whole history instead of giving a shortened one.
        if (!bytes.GetBytes(oldRateSize, rate) || !bytes.Get(date.day) || !bytes.Get(date.month) ||
            !bytes.Get(date.year)) {
            return false;
        }
        entry.rate.SetFromLegacy6Bytes(reinterpret_cast<const unsigned char*>(rate.data()));
        history.Add(entry);
    }
    // A negative count skips the loop and fails here, while a count of 0 is a valid empty history.
    return count == 0;
}

Util::Status Load(long file, int owner, std::vector<EffectiveRate>& entries) {
    // Entries come back in the order in which they were stored, so the list needs no sorting. Rows
    // read before an error stay in it, and ReadFromDisk clears them.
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
    // The old rows go first, since the new ones use the same places from 0 up. An empty list
    // therefore just removes the history.
    DBMgr::Prepare("DELETE FROM rate_histories WHERE file = ? AND owner = ?", {file, owner})
        .RunInTransaction();
    // File and owner are bound once for all rows; the loop binds only the place, the date and the
    // two parts of the rate anew.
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
        // An owner that is already set wins over the record number passed in, here and in the
        // other methods that use TakeOwner.
        CWorkersCompCode(TakeOwner(recNum), featurePlain).CopyRateHistory(this);
    } else if (!CAbstractEdListElement::Succeeded(Load(m_file, TakeOwner(recNum), m_entries))) {
        m_entries.clear();
    }
    // False means an empty history as well as a failed read; callers can't tell the two apart.
    return !m_entries.empty();
}

bool RateHistory::WriteToDisk(int recNum) {
    if (m_file != workersCompFile) {
        return CAbstractEdListElement::Succeeded(Store(m_file, TakeOwner(recNum), m_entries));
    }
    CWorkersCompCode code(TakeOwner(recNum), featurePlain);
    // A code that isn't stored can't hold rates, so this succeeds only if there are none to keep.
    if (code.IsNew() || code.IsGone()) return m_entries.empty();
    // The lock is taken before the code is changed and held until it is written, so that no other
    // user's change comes in between.
    const ElementWriteLock lock(code);
    return lock && !Result::Failed(code.SetRateHistory(*this)) && code.WriteToDisk();
}

bool RateHistory::RemoveFromDisk(int recNum) {
    // Removing is writing an empty history for the same owner. The entries in this object stay as
    // they are.
    return RateHistory(m_file, m_isMoney, TakeOwner(recNum)).WriteToDisk(recNum);
}

bool RateHistory::RemoveRateHistoryData(DateType32 date) {
    // This transaction spans all the histories, and each early return leaves before its commit.
    DBMgr::DMTransactionHelper transaction;
    if (!CAbstractEdListElement::Succeeded(transaction.GetStatus())) return false;
    DBMgr::Statement dated =
        m_file == workersCompFile
            ? DBMgr::Prepare("SELECT DISTINCT code_id FROM workers_comp_rates WHERE effective = ?")
            : DBMgr::Prepare(
                  "SELECT DISTINCT owner FROM rate_histories WHERE file = ? AND effective = ?",
                  {m_file});
    // The date is the first parameter for the codes but the second for the shared table, where the
    // file comes first.
    BindDate(dated, m_file == workersCompFile ? 1 : 2, date);
    // The owners are gathered before anything is written, because the loop below changes the very
    // rows that this query reads.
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

bool RateHistory::UpdateKeyFromLast6ByteBalType() {
    using Element = CAbstractEdListElement;
    DBMgr::DMTransactionHelper transaction;
    if (!Element::Succeeded(transaction.GetStatus())) return false;
    DBMgr::Statement old =
        DBMgr::Prepare("SELECT owner, bytes FROM old_rate_histories WHERE file = ?", {m_file});
    while (old.Next()) {
        const auto owner = static_cast<int>(old.GetInt(0));
        const auto bytes = old.GetBytes(1);
        // Each owner gets a history of its own, so entries of one can't run into the next.
        RateHistory history(m_file, m_isMoney, owner);
        // The history of a code that is gone is of no use to anybody.
        if (m_file == workersCompFile && !EdListHasElement(GetWorkersCompCodeListPtr(), owner))
            continue;
        if (!Unpack({reinterpret_cast<const char*>(bytes.data()), bytes.size()}, history) ||
            !history.WriteToDisk(owner)) {
            return false;
        }
    }
    if (!Element::Succeeded(old.GetStatus())) return false;
    // This also drops the bytes of skipped codes. With the old rows gone, a second run finds
    // nothing to convert and succeeds.
    DBMgr::Prepare("DELETE FROM old_rate_histories WHERE file = ?", {m_file}).RunInTransaction();
    return Element::Succeeded(transaction.Commit());
}

bool RateHistory::UpdateRateHistory(long version) {
    constexpr long firstWithWideRates = 700;
    // A file of version 700 or later is left alone, while one of 699 is converted. The second
    // conversion runs only if the first succeeded; if it then fails, the next attempt finds no old
    // rows for the codes and goes on with the rest.
    return version >= firstWithWideRates ||
           (RateHistory(workersCompFile, true, 0).UpdateKeyFromLast6ByteBalType() &&
            RateHistory(WorkersCompManager::expModFile, false, 0).UpdateKeyFromLast6ByteBalType());
}
