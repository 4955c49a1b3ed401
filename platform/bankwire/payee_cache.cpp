#include "platform/bankwire/payee_cache.h"

#include <map>

#include "platform/bankwire/payees.h"
#include "platform/filewarden/company_file.h"
#include "platform/hostframe/notifications.h"
#include "platform/toolbench/notify.h"

namespace {

// By the names' record numbers.
std::map<int, bool> isPayee;

class Forgetting final : CNotify<CNotifyDataSystemClosed>, CNotify<DBMgr::CNotifyDataRolledBack> {
    void OnNotify(const CNotifyDataSystemClosed*) override { RefreshZazudPayeeCache(); }
    void OnNotify(const DBMgr::CNotifyDataRolledBack*) override { RefreshZazudPayeeCache(); }
} forgetting;

}  // namespace

bool IsCachedAsPayee(const ElementRef& name) {
    const auto known = isPayee.find(name.GetRecNum());
    if (known != isPayee.end()) return known->second;
    const bool isFound = ReadPayee(name, nullptr);
    // The two disagree when the file can't be read, and that is not to be remembered.
    if (isFound || !IsPayeeOnline(name)) isPayee.emplace(name.GetRecNum(), isFound);
    return isFound;
}

void RefreshZazudPayeeCache() { isPayee.clear(); }
