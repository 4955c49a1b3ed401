/*
 * Sorts the cached items by a two-part key, a role and a number that narrows it, so that each
 * question here is one search for equal keys. RoleKey makes the items' keys and Find the key that
 * is looked for; both use AddRole, which keeps their layouts the same.
 */
#include "lists/items/item_roles.h"

#include <algorithm>

#include "lists/items/el_citem.h"
#include "lists/names/el_cname.h"
#include "platform/rollbook/list_cache.h"

using namespace OvEnumerations;

namespace {

enum Role { ordinary, special, taxOfAgency, taxGroup };

void AddRole(SortKey& key, Role role, int which = 0) { key.Add(role).Add(which); }

void RoleKey(const CAbstractEdListElement& element, SortKey& key) {
    const auto& item = static_cast<const CItem&>(element);
    // Tested before the type, so a special item isn't also found among the taxes.
    if (item.GetSpecial() != SPECIAL_ITEM_NONE) {
        AddRole(key, special, item.GetSpecial());
    } else if (item.GetType() == ITEM_SALES_TAX) {
        AddRole(key, taxOfAgency, item.GetTaxAgency().GetRecNum());
    } else {
        AddRole(key, item.GetType() == ITEM_SALES_TAX_GROUP ? taxGroup : ordinary);
    }
}

std::span<const int> Find(Role role, int which = 0) {
    ListCache* cache = GetItemListPtr()->GetCache();
    if (!cache) return {};
    SortKey key;
    AddRole(key, role, which);
    return cache->GetSorted({RoleKey}).Find(std::move(key).GetBytes());
}

}  // namespace

int ItemRoles::FindSpecial(SpecialItemType which) {
    const std::span<const int> found = Find(special, which);
    const auto place = [](int recNum) { return GetItemListPtr()->GetIndexPosition(recNum); };
    // The items found share one key, so their place in the list decides: of positions 9 and 4, the
    // item at 4 is returned.
    return found.empty() ? 0 : *std::ranges::min_element(found, {}, place);
}

std::vector<int> ItemRoles::GetTaxGroups() {
    const std::span<const int> found = Find(taxGroup);
    return {found.begin(), found.end()};
}

bool ItemRoles::IsTaxAgency(const CName& vendor) {
    return !Find(taxOfAgency, vendor.GetRecNum()).empty();
}
