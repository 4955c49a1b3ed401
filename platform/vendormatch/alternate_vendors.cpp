#include "platform/vendormatch/alternate_vendors.h"

#include <cstring>

#include "platform/filewarden/company_file.h"
#include "platform/queryforge/canned_query.h"
#include "platform/rollbook/element.h"
#include "platform/rollbook/follows_merges.h"
#include "platform/rollbook/notifications.h"

using DMNamelistItemRelation::DBNamelistItemRelation;
using DMNamelistItemRelation::IDBNamelistItemRelation;

namespace {

const DBMgr::TableDefinition table(
    "CREATE TABLE IF NOT EXISTS item_vendors (id INTEGER PRIMARY KEY, item_id INTEGER NOT NULL,"
    " vendor_id INTEGER NOT NULL, unit_id INTEGER NOT NULL DEFAULT 0,"
    " is_alternate INTEGER NOT NULL, description TEXT, part_number TEXT, price TEXT,"
    " lead_time TEXT, notes TEXT, imported TEXT, UNIQUE (item_id, vendor_id, unit_id))");
const DBMgr::TableDefinition byVendor(
    "CREATE INDEX IF NOT EXISTS item_vendors_by_vendor ON item_vendors (vendor_id)");

// The texts of a relation, in the order of their columns.
const std::string textColumns = "description, part_number, price, lead_time, notes, imported";
void ForEachText(auto& relation, const auto& call) {
    call(relation.description);
    call(relation.partNumber);
    call(relation.price);
    call(relation.leadTime);
    call(relation.notes);
    call(relation.importDate);
}

// What the survivor of a merge has already stays behind, and goes with the deletion.
const FollowsMerges ofVendors(
    OvEnumerations::EL_NAME,
    "UPDATE OR IGNORE item_vendors SET vendor_id = ?1 WHERE vendor_id = ?2");
const FollowsMerges ofItems(OvEnumerations::EL_ITEM,
                            "UPDATE OR IGNORE item_vendors SET item_id = ?1 WHERE item_id = ?2");

// A statement that fails takes the deletion along.
class FollowsDeletions final : CNotify<CNotifyDataEdListElement> {
    void OnNotify(const CNotifyDataEdListElement* change) override {
        if (change->m_kind != elementDeleted || !change->m_element || change->m_isForeign) return;
        const int list = change->m_element->GetEdListType(),
                  recNum = change->m_element->GetRecNum();
        const bool isName = list == OvEnumerations::EL_NAME;
        if (!isName && list != OvEnumerations::EL_ITEM) return;
        const std::string own = isName ? "vendor_id" : "item_id";
        DBMgr::Prepare("DELETE FROM item_vendors WHERE " + own + " = ?", {recNum})
            .Run()
            .LogFailure();
    }
} follower;

const DQE::CannedDefinition alternatesOfItem(
    "FindAltVendorsByItem", [](const DQE::CannedQuery& asked, DQE::CannedQuery::Rows& rows) {
        DBMgr::Statement found = DBMgr::Prepare(
            "SELECT vendor_id FROM item_vendors WHERE item_id = ? AND is_alternate = 1"
            " GROUP BY vendor_id ORDER BY MIN(id)",
            {asked.GetNumber("ParamItemId")});
        while (found.Next()) rows.push_back({found.GetText(0)});
        return found.GetStatus();
    });

}  // namespace

Util::Status IDBNamelistItemRelation::Save(int item, const DBNamelistItemRelation& relation) {
    DBMgr::Statement save = DBMgr::Prepare(
        "INSERT INTO item_vendors (item_id, vendor_id, unit_id, is_alternate, " + textColumns +
            ") VALUES (?1, ?2, ?3, ?4, ?5, ?6, ?7, ?8, ?9, ?10) ON CONFLICT DO UPDATE SET"
            " (is_alternate, " +
            textColumns + ") = (?4, ?5, ?6, ?7, ?8, ?9, ?10)",
        {item, relation.vendor, relation.unit, relation.isAlternate});
    int parameter = 5;
    ForEachText(relation, [&](const auto& text) {
        save.BindText(parameter++, {text, strnlen(text, sizeof text)});
    });
    return save.Run();
}

Util::Status IDBNamelistItemRelation::BatchLoadVendorListAgainstItem(
    int item, std::vector<DBNamelistItemRelation>& relations) {
    DBMgr::Statement rows =
        DBMgr::Prepare("SELECT vendor_id, unit_id, is_alternate, " + textColumns +
                           " FROM item_vendors WHERE item_id = ? ORDER BY id",
                       {item});
    relations.clear();
    while (rows.Next()) {
        DBNamelistItemRelation& relation = relations.emplace_back();
        relation.vendor = static_cast<std::int32_t>(rows.GetInt(0));
        relation.unit = static_cast<std::int16_t>(rows.GetInt(1));
        relation.isAlternate = static_cast<std::uint16_t>(rows.GetInt(2));
        int column = 3;
        ForEachText(relation, [&](auto& text) { rows.GetText(column++, text, sizeof text); });
    }
    if (rows.GetStatus().Failed()) relations.clear();
    return rows.GetStatus();
}

Util::Status IDBNamelistItemRelation::LoadItemsOfVendor(
    int vendor, std::vector<std::pair<int, DBNamelistItemRelation>>& items) {
    DBMgr::Statement rows =
        DBMgr::Prepare("SELECT DISTINCT item_id FROM item_vendors WHERE vendor_id = ?", {vendor});
    while (rows.Next()) {
        const int item = static_cast<int>(rows.GetInt(0));
        std::vector<DBNamelistItemRelation> ofItem;
        const Util::Status status = BatchLoadVendorListAgainstItem(item, ofItem);
        if (status.Failed()) return status;
        for (const DBNamelistItemRelation& relation : ofItem) {
            if (relation.vendor == vendor) items.emplace_back(item, relation);
        }
    }
    return rows.GetStatus();
}

Util::Status AlternateVendors::Add(int item, int vendor) {
    return DBMgr::Prepare(
               "INSERT INTO item_vendors (item_id, vendor_id, is_alternate) VALUES (?, ?, 1)"
               " ON CONFLICT DO UPDATE SET is_alternate = 1",
               {item, vendor})
        .Run();
}

Util::Status AlternateVendors::IfAlternateVendor(int vendor, std::vector<int>& items) {
    DBMgr::Statement rows = DBMgr::Prepare(
        "SELECT DISTINCT item_id FROM item_vendors WHERE vendor_id = ? AND is_alternate = 1",
        {vendor});
    while (rows.Next()) items.push_back(static_cast<int>(rows.GetInt(0)));
    return rows.GetStatus();
}

bool AlternateVendors::AnyPriceFor(int unit) {
    DBMgr::Statement found =
        DBMgr::Prepare("SELECT 1 FROM item_vendors WHERE unit_id = ? LIMIT 1", {unit});
    return found.Next() || found.GetStatus().Failed();
}
