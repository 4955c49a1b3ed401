// A large chart of accounts with the transactions of many years.
#include <sqlite3.h>

#include "bench/compare.h"
#include "lists/accounts/el_accnt.h"
#include "platform/filewarden/company_file.h"
#include "platform/hostframe/company.h"

namespace {

constexpr int accounts = 10'000, lines = 1'000'000;

std::string Numbers(int last) {
    return "WITH RECURSIVE n(i) AS (SELECT 1 UNION ALL SELECT i + 1 FROM n WHERE i < " +
           std::to_string(last) + ") ";
}

std::int64_t Ask(sqlite3* db, const char* sql) {
    sqlite3_stmt* rows;
    sqlite3_prepare_v2(db, sql, -1, &rows, nullptr);
    std::int64_t sum = 0;
    while (sqlite3_step(rows) == SQLITE_ROW) {
        sum += sqlite3_column_int64(rows, sqlite3_column_count(rows) - 1);
    }
    sqlite3_finalize(rows);
    return sum;
}

}  // namespace

void MeasureAccounts(const std::string& folder) {
    const std::string path = folder + "/accounts.ovc", copy = folder + "/plain-accounts.db";
    Check(CreateCompany(path, "bench").Succeeded(), "Making the company file");
    DBMgr::Database& database = DBMgr::DBManager::GetActiveFileMgr()->GetDatabase();
    // Every tenth account has the nine after it as its parts.
    Check(database
                  .Execute(Numbers(accounts) +
                           "INSERT INTO accounts (recnum, change, name, parent, sub_level, created,"
                           " modified, balance, balance_form, balance_home, balance_home_form)"
                           " SELECT i, i, 'Account ' || i, CASE WHEN i % 10 = 1 THEN 0 ELSE"
                           " (i - 1) / 10 * 10 + 1 END, i % 10 <> 1, 1, 1, 10000000, 0, 10000000, 0"
                           " FROM n")
                  .Succeeded() &&
              database
                  .Execute(Numbers(lines) +
                           "INSERT INTO transaction_lines (transaction_id, account_id, amount)"
                           " SELECT i / 2, i % " +
                           std::to_string(accounts) + " + 1, 100000 FROM n")
                  .Succeeded() &&
              database.Execute("VACUUM INTO '" + copy + "'").Succeeded(),
          "Filling the chart of accounts");
    CloseCompany();

    sqlite3* plain = nullptr;
    sqlite3_open(copy.c_str(), &plain);
    sqlite3_exec(plain, "PRAGMA journal_mode = WAL; PRAGMA synchronous = FULL", nullptr, nullptr,
                 nullptr);
    std::int64_t sum = 0;
    Compare(
        "Opening 1,000,000 lines / reading the accounts", 7,
        [&] { Check(OpenCompany(path, "bench").Succeeded(), "Opening"); },
        [&] { sum += Ask(plain, "SELECT name, parent, balance FROM accounts ORDER BY name"); });
    Compare(
        "Totals of all accounts / a query for them", 7,
        [&] {
            CAccnt account(0, featurePlain);
            EdListViewIter walk(GetAccntListPtr(), 0, withHidden, &account);
            for (bool more = walk.First(); more; more = walk.Next()) {
                sum += account.GetTotalEndingBal().GetUnits();
            }
        },
        [&] {
            sum += Ask(plain,
                       "SELECT a.recnum, SUM(b.balance) FROM accounts a JOIN accounts b ON b.recnum ="
                       " a.recnum OR b.parent = a.recnum GROUP BY a.recnum");
        });
    int round = 0;
    Compare(
        "Saving an account / a plain transaction", 51,
        [&] {
            CAccnt account(1 + ++round, featurePlain);
            account.SetName(("Renamed " + std::to_string(round)).c_str(), CBFunctor0());
            Check(account.Save() == Result::ok, "Saving");
        },
        [&] {
            const std::string sql = "UPDATE accounts SET name = 'Plain " + std::to_string(round) +
                                    "', change = change + 1 WHERE recnum = " +
                                    std::to_string(accounts - round);
            Check(sqlite3_exec(plain, sql.c_str(), nullptr, nullptr, nullptr) == SQLITE_OK,
                  "Updating");
        });
    Check(sum != 0, "Adding");
    sqlite3_close(plain);
    CloseCompany();
}
