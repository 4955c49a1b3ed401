/*
 * Finds a currency's rates by SQL and gives back their record numbers. Both loaders build on
 * Select, which brings the list's cache up to date before it prepares the query. A failure there
 * travels inside the statement, so the loaders learn of it from GetStatus after trying to read
 * rows.
 */
#include "platform/rollbook/exchange_rates.h"

#include <string>

#include "platform/filewarden/active_file.h"
#include "platform/rollbook/list_cache.h"
#include "platform/toolbench/stored_values.h"

namespace {

// Binds the currency to the first parameter. The cache follows the file, so that elements of the
// records that are found know them.
DBMgr::Statement Select(int currencyId, const std::string& more) {
    ListCache* cache = EdListTypeToList(OvEnumerations::EL_EXCHANGE_RATE_HISTORY)->GetCache();
    if (!cache) return DBMgr::Statement(DBMgr::RefuseWithoutFile());
    if (Util::Status status = cache->Refresh(); status.Failed()) return DBMgr::Statement(status);
    DBMgr::Statement select = ActiveDatabase().Prepare(
        "SELECT recnum FROM exchange_rates WHERE currency_id = ? AND deleted = 0" + more);
    select.Bind(1, std::int64_t{currencyId});
    return select;
}

constexpr char onlyShown[] = " AND inactive = 0 AND to_be_deleted = 0";
// The record number settles ties: of records 4 and 9 with the same date, 4 comes first and is the
// one that LIMIT 1 keeps.
constexpr char newestFirst[] = " ORDER BY as_of_date DESC, recnum";

}  // namespace

Util::Status LoadLatestExchangeRateByCurrencyAndDate(int& recNum, int currencyId, DateType32 date,
                                                     DBMgr::DMTransaction*) {
    // Cleared first, so that 0 stays both when no row matches and when the query fails.
    recNum = 0;
    DBMgr::Statement latest = Select(
        currencyId, std::string(onlyShown) + " AND as_of_date <= ?" + newestFirst + " LIMIT 1");
    BindDate(latest, 2, date);
    if (latest.Next()) recNum = static_cast<int>(latest.GetInt(0));
    return latest.GetStatus();
}

Util::Status LoadExchangeRatesOfCurrency(std::vector<int>& recNums, int currencyId,
                                         bool withHidden) {
    recNums.clear();
    DBMgr::Statement rates =
        Select(currencyId, std::string(withHidden ? "" : onlyShown) + newestFirst);
    while (rates.Next()) recNums.push_back(static_cast<int>(rates.GetInt(0)));
    return rates.GetStatus();
}
