// What the application does with many item sites at once.
#pragma once

#include <vector>

#include "lists/sites/el_citem_site.h"
#include "platform/entrymill/view_types.h"

class ElfListType;

// What there is of an item in one bin of a site; bin 0 has what lies in none.
struct ItemSiteInfoType {
    int itemId = 0;
    int binId = 0;
    BalType quantity = ItemSiteType::blankQuantity;
    int siteId = 0;
};
// Appends a row for each bin of the site that lines of the item name.
void GetItemSiteListForParentSiteInclNull(int item, int site, std::vector<ItemSiteInfoType>& rows);

// The items that can stand on a transaction of that kind, also inactive ones. The caller deletes
// the list.
ElfListType* CreateInventoryItemElfList(TViewType view = TVIEW_SITETRANSFER);

// For a site or bin that goes: all of its item sites, or none.
Util::Status DeleteItemSitesForSite(const CSite& site);

// Gives each inventory part and assembly that has lines at the site an item site with their
// quantities. One that can't be saved doesn't keep the others from it.
ResultCode MoveAllItemsToDefaultSite(const int& defaultSiteId);
