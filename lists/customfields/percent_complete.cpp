/*
 * Keeps amounts for pairs of record numbers in the table pair_values and moves them when a job or
 * an item is merged. A manager reads the pairs of a record into memory, where they are looked up,
 * set and removed, and WriteRecord puts the whole set in place of what was stored. A caller
 * therefore has to read a record before it changes one pair and writes, or the other pairs are
 * lost.
 */
#include "lists/customfields/percent_complete.h"

#include <algorithm>

#include "platform/filewarden/company_file.h"
#include "platform/rollbook/follows_merges.h"
#include "platform/toolbench/stored_values.h"

namespace {

const DBMgr::TableDefinition table(
    "CREATE TABLE IF NOT EXISTS pair_values (kind INTEGER NOT NULL, recnum INTEGER NOT NULL,"
    " first_id INTEGER NOT NULL, second_id INTEGER NOT NULL, value BIGINT,"
    " value_form SMALLINT NOT NULL, UNIQUE (kind, recnum, first_id, second_id));"
    "CREATE INDEX IF NOT EXISTS pair_values_by_second ON pair_values (kind, second_id)");

// Where the survivor of a merge has a percentage already, it keeps that; zero percent is none.
std::string Move(const char* ids, const char* id, const char* otherId) {
    // ?1 is the survivor and ?2 the merged element. If job 7 goes into job 9 and has 25% for item
    // 30, that moves only if job 9 has no row or a zero for the item. REPLACE then removes the
    // zero row, which would otherwise violate the UNIQUE rule.
    const std::string ofKind = "kind = " + std::to_string(PercentCompleteMgr::fileNumber) + " AND ";
    return std::string("UPDATE OR REPLACE pair_values SET ") + ids + " WHERE " + ofKind + id +
           " = ?2 AND NOT EXISTS (SELECT 1 FROM pair_values own WHERE own." + ofKind + "own." + id +
           " = ?1 AND own." + otherId + " = pair_values." + otherId + " AND own.value <> 0)";
}
// A job's number stands in both columns, since its pairs are stored under the job itself.
const FollowsMerges ofJobs(OvEnumerations::EL_NAME,
                           Move("recnum = ?1, first_id = ?1", "recnum", "second_id"));
const FollowsMerges ofItems(OvEnumerations::EL_ITEM, Move("second_id = ?1", "second_id", "recnum"));

const std::string selectPairs =
    "SELECT first_id, second_id, value, value_form FROM pair_values WHERE kind = ?";

auto IsPair(int first, int second) {
    return
        [=](const EdListPairValue& pair) { return pair.first == first && pair.second == second; };
}

}  // namespace

ResultCode EdListPairValueMgr::GetValue(int first, int second, BalType& value) const {
    const auto found = std::ranges::find_if(m_entries, IsPair(first, second));
    if (found == m_entries.end()) return Result::fail;
    value = found->value;
    return Result::ok;
}

ResultCode EdListPairValueMgr::SetValue(int first, int second, const BalType& value) {
    const auto found = std::ranges::find_if(m_entries, IsPair(first, second));
    (found == m_entries.end() ? m_entries.emplace_back() : *found) = {first, second, value};
    return Result::ok;
}

ResultCode EdListPairValueMgr::RemovePair(int first, int second) {
    return std::erase_if(m_entries, IsPair(first, second)) > 0 ? Result::ok : Result::fail;
}

Util::Status EdListPairValueMgr::Read(DBMgr::Statement pairs) {
    ClearEntries();
    while (pairs.Next()) {
        // Columns count from 0 here, while the parameters in WriteRecord count from 1.
        m_entries.push_back({static_cast<int>(pairs.GetInt(0)), static_cast<int>(pairs.GetInt(1)),
                             GetAmount(pairs, 2, 3)});
    }
    // Part of a record must not remain, as writing it back would delete the pairs that weren't
    // read.
    if (pairs.GetStatus().Failed()) ClearEntries();
    return pairs.GetStatus();
}

bool EdListPairValueMgr::ReadRecord(int recNum) {
    Read(DBMgr::Prepare(selectPairs + " AND recnum = ? ORDER BY rowid", {GetFileNumber(), recNum}))
        .LogFailure();
    return !m_entries.empty();
}

Util::Status EdListPairValueMgr::ReadAllRecords() {
    return Read(DBMgr::Prepare(selectPairs + " ORDER BY recnum, rowid", {GetFileNumber()}));
}

Util::Status EdListPairValueMgr::WriteRecord(int recNum) const {
    DBMgr::DMTransactionHelper transaction;
    Util::Status status = transaction.GetStatus();
    // Deleting first makes pairs that were removed from the manager vanish from the file too. With
    // an empty manager, this is all that happens.
    if (status.Succeeded()) status = RemoveRecord(recNum);
    for (const EdListPairValue& pair : m_entries) {
        if (status.Failed()) break;
        DBMgr::Statement insert =
            DBMgr::Prepare("INSERT INTO pair_values VALUES (?, ?, ?, ?, ?, ?)",
                           {GetFileNumber(), recNum, pair.first, pair.second});
        BindAmount(insert, 5, 6, pair.value);
        status = insert.Run();
    }
    return status.Succeeded() ? transaction.Commit() : status;
}

Util::Status EdListPairValueMgr::RemoveRecord(int recNum) const {
    return DBMgr::Prepare("DELETE FROM pair_values WHERE kind = ? AND recnum = ?",
                          {GetFileNumber(), recNum})
        .Run();
}

Util::Status EdListPairValueMgr::RemovePairsWithSecondId(int second) {
    ClearEntries();
    return DBMgr::Prepare("DELETE FROM pair_values WHERE kind = ? AND second_id = ?",
                          {GetFileNumber(), second})
        .Run();
}

BalType PercentCompleteMgr::GetPercentComplete(int job, int item) {
    PercentCompleteMgr pairs;
    BalType percentage = BalType_ZERO_PCT;
    // GetValue leaves the percentage alone when it finds no pair, so the zero set above remains.
    if (pairs.ReadRecord(job)) pairs.GetValue(job, item, percentage);
    return percentage;
}
