/*
 * Keeps one row for each authorization that is added, with the customer's and the currency's
 * record numbers, and asks those rows whether a customer's card or currency can still be changed
 * without a word. Each function runs its own query on the open company file. The two that answer a
 * question count a failed read as a yes, so a caller never takes an error for "there are none".
 */
#include "platform/cardgate/authorizations.h"

#include "platform/filewarden/company_file.h"
#include "platform/formsmith/messages.h"
#include "platform/rollbook/follows_merges.h"

namespace CardAuthorizations {
namespace {

constexpr int inOtherCurrency = 2953, forFormerCard = 2954;

const DBMgr::TableDefinition table(
    "CREATE TABLE IF NOT EXISTS card_authorizations (id INTEGER PRIMARY KEY,"
    " name_id INTEGER NOT NULL, currency_id INTEGER NOT NULL);"
    "CREATE INDEX IF NOT EXISTS card_authorizations_name ON card_authorizations (name_id)");
// When two names are merged, ?1 is the name that stays and ?2 the one whose rows move to it.
const FollowsMerges follower(OvEnumerations::EL_NAME,
                             "UPDATE card_authorizations SET name_id = ?1 WHERE name_id = ?2");

}  // namespace

Util::Status Add(const ElementRef& customer, const ElementRef& currency) {
    // Nothing looks for an earlier row, so adding the same pair twice leaves two.
    return DBMgr::Prepare("INSERT INTO card_authorizations (name_id, currency_id) VALUES (?, ?)",
                          {customer.GetRecNum(), currency.GetRecNum()})
        .Run();
}

// One from before the company had several currencies names none.
bool WarnedIfAuthorizationCurrencyBecameInvalid(const ElementRef& customer,
                                                const ElementRef& currency) {
    // With rows in currencies 0 and 3, asking for 3 finds nothing, while asking for 5 finds the
    // row in 3.
    DBMgr::Statement found = DBMgr::Prepare(
        "SELECT 1 FROM card_authorizations WHERE name_id = ? AND currency_id NOT IN (0, ?)",
        {customer.GetRecNum(), currency.GetRecNum()});
    const bool isInvalid = found.Next();
    // The status is taken before the reset, and the query is over before any message is shown.
    const Util::Status status = found.GetStatus();
    found.Reset();
    if (isInvalid) OVWarnMsgO(inOtherCurrency);
    if (status.Failed()) OVWarnMsgO(status.GetMessage().c_str());
    return isInvalid || status.Failed();
}

bool HasOpenAuthorizations(const ElementRef& customer) {
    DBMgr::Statement found = DBMgr::Prepare("SELECT 1 FROM card_authorizations WHERE name_id = ?",
                                            {customer.GetRecNum()});
    // Next has to run first, since the status tells how that step went.
    return found.Next() || found.GetStatus().Failed();
}

void WarnIfCustomerHasOpenAuthorizations(const ElementRef& customer) {
    // Made on the heap because the warning has to outlive this call.
    if (HasOpenAuthorizations(customer)) new DelayedWarnMsg(forFormerCard);
}

}  // namespace CardAuthorizations
