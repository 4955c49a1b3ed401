/*
 * Keeps answers about online banking at hand: which services the enabled accounts use is read on
 * demand and remembered in the process, while counts are recomputed on request and published among
 * the global values. A saved account, a closed company file or a rollback drops the remembered
 * services, and the next question reads them again. The published counts change only through the
 * two update methods here.
 */
#include "platform/bankwire/online_caches.h"

#include "platform/bankwire/online_accounts.h"
#include "platform/filewarden/company_file.h"
#include "platform/hostframe/global_values.h"
#include "platform/hostframe/notifications.h"
#include "platform/toolbench/notify.h"

namespace {

class Forgetting final : CNotify<CNotifyDataSystemClosed>, CNotify<DBMgr::CNotifyDataRolledBack> {
    void OnNotify(const CNotifyDataSystemClosed*) override { RefreshRouteCaches(); }
    void OnNotify(const DBMgr::CNotifyDataRolledBack*) override { RefreshRouteCaches(); }
} forgetting;

void Publish(const std::string& key, std::int64_t count) {
    // Without a cache of global values the count is simply dropped.
    if (CGlobalValueCache* values = CGlobalValueCache::GetCache()) {
        values->Set(key, static_cast<std::int32_t>(count));
    }
}

}  // namespace

COnlineProfile* COnlineProfile::GetOnlineProfile() {
    static COnlineProfile profile;
    return &profile;
}

COnlineProfile::Services COnlineProfile::Get() const {
    if (m_services) return *m_services;
    DBMgr::Statement used = DBMgr::Prepare(
        "SELECT MAX(banking), MAX(bill_payment) FROM online_accounts"
        " WHERE enabled <> 0 AND disabled_by_bank = 0");
    // MAX without GROUP BY gives a row even when no account matches, so no row means that the
    // query failed. That isn't remembered: the caller hears of no services, and the next call asks
    // again.
    if (used.Next()) m_services = Services{used.GetInt(0) != 0, used.GetInt(1) != 0};
    return m_services.value_or(Services{});
}

void COnlineProfile::UpdateOnlineProfile(const ElementRef&, bool) { m_services.reset(); }

std::string COnlineGVCache::GetStatementKey(const ElementRef& account) {
    return "OLB.StatementTransactions." + std::to_string(account.GetRecNum());
}

void COnlineGVCache::UpdateTransactionsToSend(bool, bool) {
    DBMgr::Statement count =
        DBMgr::Prepare("SELECT count(*) FROM online_waiting WHERE kind = ?", {unsentTransaction});
    if (count.Next()) Publish(transactionsToSend, count.GetInt(0));
}

void COnlineGVCache::UpdateOnlineStatementCache(const ElementRef& account, bool isDeleted) {
    Publish(GetStatementKey(account),
            isDeleted ? 0 : OVBGetAcctStmtByAcctRef(account).transactions);
}

void RefreshRouteCaches() { COnlineProfile::GetOnlineProfile()->m_services.reset(); }
