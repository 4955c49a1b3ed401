// What the application asks about the types of items, and which of them a form offers.
#pragma once

#include <memory>

#include "lists/items/el_citem_record.h"
#include "platform/formsmith/pick_list.h"

class CItem;

// Whether a line with such an item posts to an account.
unsigned char IsAcctgItem(OvEnumerations::ItemTypeType type);
unsigned char IsPhysicalItem(OvEnumerations::ItemTypeType type);
unsigned char ItemTypeNeedsQty(OvEnumerations::ItemTypeType type);
// Once the item is saved.
unsigned char ItemTypeCanChange(OvEnumerations::ItemTypeType type);
// Whether a line with the item adds to the total of its transaction; one without an item does.
unsigned char ItemAffectsTransBalance(const CItem& item);

enum ItemPickTag : std::int32_t { pickGoods = 0, pickAnyType = 1 };
enum TypePick_IncludeItemType : std::int32_t {
    includeOnlyStock = 0,
    includeNoStock = 1,
    includeStock = 2,
};
// The ids are the types. What the company's preferences allow is allowed in any case; for
// `fixedAssetMode` see el_item.h. Null after the person has been told that there is no list.
std::unique_ptr<PickListTag> ItemBuildTypePick(ItemPickTag pick, unsigned char inventoryAllowed,
                                               unsigned char salesTaxAllowed,
                                               unsigned char assemblyAllowed, long fixedAssetMode,
                                               TypePick_IncludeItemType include);
// The types that the item's form offers.
std::unique_ptr<PickListTag> ItemLoadTypePick(CItem* item, unsigned char inventoryAllowed,
                                              long fixedAssetMode);

// Inactive items count for both.
unsigned char ItemInventoryInUse();
unsigned char SpecialItemExists(OvEnumerations::SpecialItemType kind);

// Whether there is an active price level with the number.
bool IsPriceLevelUsable(int recNum);
