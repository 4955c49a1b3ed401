#include "platform/vendormatch/alternate_vendors.h"

#include "platform/filewarden/company_file.h"
#include "platform/rollbook/element.h"
#include "platform/rollbook/notifications.h"

namespace AlternateVendors {
namespace {

const DBMgr::TableDefinition table(
    "CREATE TABLE IF NOT EXISTS alternate_vendors (vendor_id INTEGER NOT NULL,"
    " item_id INTEGER NOT NULL, PRIMARY KEY (vendor_id, item_id))");

// A statement that fails takes the transaction of the change along.
class Follower final : CNotify<CNotifyDataEdListElement> {
    void OnNotify(const CNotifyDataEdListElement* change) override {
        if (!change->m_element || change->m_isForeign) return;
        const int list = change->m_element->GetEdListType(),
                  recNum = change->m_element->GetRecNum();
        const bool isName = list == OvEnumerations::EL_NAME;
        if (!isName && list != OvEnumerations::EL_ITEM) return;
        const std::string own = isName ? "vendor_id" : "item_id";
        const std::string other = isName ? "item_id" : "vendor_id";
        const std::string ofElement = " FROM alternate_vendors WHERE " + own + " = ?";
        if (change->m_kind == elementMerged && change->m_survivor) {
            DBMgr::Prepare("INSERT INTO alternate_vendors (" + own + ", " + other + ") SELECT ?, " +
                               other + ofElement + " ON CONFLICT DO NOTHING",
                           {change->m_survivor->GetRecNum(), recNum})
                .Run()
                .LogFailure();
        } else if (change->m_kind == elementDeleted) {
            DBMgr::Prepare("DELETE" + ofElement, {recNum}).Run().LogFailure();
        }
    }
} follower;

}  // namespace

Util::Status Add(int item, int vendor) {
    return DBMgr::Prepare(
               "INSERT INTO alternate_vendors (vendor_id, item_id) VALUES (?, ?)"
               " ON CONFLICT DO NOTHING",
               {vendor, item})
        .Run();
}

Util::Status IfAlternateVendor(int vendor, std::vector<int>& items) {
    DBMgr::Statement rows =
        DBMgr::Prepare("SELECT item_id FROM alternate_vendors WHERE vendor_id = ?", {vendor});
    while (rows.Next()) items.push_back(static_cast<int>(rows.GetInt(0)));
    return rows.GetStatus();
}

}  // namespace AlternateVendors
