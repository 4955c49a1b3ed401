/*
 * Tells whether a tax agency now uses an account, and which agency still has lines on it.
 */
#include "lists/names/tax_accounts.h"

#include <algorithm>

#include "lists/accounts/el_caccnt.h"
#include "lists/names/el_cname.h"
#include "platform/entrymill/name_figures.h"
#include "platform/rollbook/list_search.h"

namespace {

// What can't be read may be there.
bool HasLinesOn(const CName& name, int account) {
    std::vector<ApproveDataBalances::Change> sums;
    return SumLinesOfName(name.GetRecNum(), sums).Failed() ||
           std::ranges::find(sums, account, &ApproveDataBalances::Change::m_account) != sums.end();
}

}  // namespace

bool CollectsTax(const CAccnt& account) {
    // The account may still name an agency that has since moved to another, so the agency is asked
    // in turn.
    const CName& agency = account.GetTaxAgency();
    return agency.IsValid() && (agency.GetTaxOnSalesAccount() == account ||
                                agency.GetTaxOnPurchasesAccount() == account);
}

int FindAgencyOwedOn(int account, const CName& former) {
    // The former agency comes first, which spares the search through the names when it still has
    // lines there.
    if (HasLinesOn(former, account)) return former.GetRecNum();
    int found = 0;
    AnyElement<CName>(0, [&](const CName& name) {
        if (name.GetIsTaxAgency() && HasLinesOn(name, account)) found = name.GetRecNum();
        return found != 0;
    });
    return found;
}
