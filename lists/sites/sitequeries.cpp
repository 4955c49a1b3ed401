#include "lists/sites/sitequeries.h"

#include <vector>

#include "platform/basekit/ops.h"
#include "platform/filewarden/company_file.h"

bool SiteQueries::GetUsedSitesList(std::map<int, bool>& sites) {
    DBMgr::Statement query = DBMgr::Prepare(
        "SELECT site_id FROM transaction_lines WHERE site_id IS NOT NULL"
        " UNION SELECT bin_id FROM transaction_lines WHERE bin_id IS NOT NULL");
    std::vector<int> used;
    while (query.Next()) used.push_back(static_cast<int>(query.GetInt(0)));
    if (!Util::Ops::Verify(query.GetStatus().Succeeded(), "pDQE->ExecuteQuery().Succeeded()")) {
        return false;
    }
    for (const int site : used) sites[site] = true;
    return true;
}
