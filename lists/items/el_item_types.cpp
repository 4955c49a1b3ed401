/*
 * Answers what the types of items allow: which are physical, need a quantity, may change into
 * another type or count in a transaction's balance. It also builds the list of types a person can
 * choose from for an item, by way of ItemLoadTypePick, which turns the item's state and the
 * preferences into the arguments of ItemBuildTypePick. Further checks ask whether the list of
 * items holds stock or a special item, by a query where the file allows it and otherwise by a walk
 * through the list. The last one tells whether a price level can be used.
 */
#include "lists/items/el_item_types.h"

#include "lists/items/el_citem.h"
#include "lists/items/el_item.h"
#include "lists/items/item_columns.h"
#include "platform/toolbench/dqe_wrapper.h"
#include "platform/toolbench/errors.h"

using namespace OvEnumerations;

unsigned char IsAcctgItem(ItemTypeType type) { return ItemKind::Has(type, ItemKind::account); }

unsigned char IsPhysicalItem(ItemTypeType type) {
    return ItemKind::Has(type, ItemKind::stock) || type == ITEM_NON_INVENTORY;
}

// Leans on the order of the enum: everything from ITEM_DISCOUNT to ITEM_GROUP_END goes without a
// quantity, so a type added between them would as well.
unsigned char ItemTypeNeedsQty(ItemTypeType type) {
    return type != ITEM_FIXED_ASSET && type != ITEM_SUBTOTAL &&
           (type < ITEM_DISCOUNT || type > ITEM_GROUP_END);
}

unsigned char ItemTypeCanChange(ItemTypeType type) {
    return ItemKind::Has(type, ItemKind::changes) &&
           (type != ITEM_INVENTORY || PrefGetPrefHandleRef()->GetInventory());
}

unsigned char ItemAffectsTransBalance(const CItem& item) {
    // The end of a group is tested first, so that it stays out of the balance even when it isn't
    // valid. Otherwise a line without a valid item does count.
    if (item.IsGroupEnd()) return false;
    return item.IsNotValid() || !(item.GetIsGroup() || item.GetType() == ITEM_SUBTOTAL);
}

std::unique_ptr<PickListTag> ItemBuildTypePick(ItemPickTag pick, unsigned char inventoryAllowed,
                                               unsigned char salesTaxAllowed,
                                               unsigned char assemblyAllowed, long fixedAssetMode,
                                               TypePick_IncludeItemType include) {
    constexpr int noTypes = 93;
    const PrefsTag& preferences = *PrefGetPrefHandleRef();
    // The order of the tests decides. Asking for stock only overrides all the rest, the arguments
    // for assemblies and fixed assets included. Inventory and assemblies are settled before the
    // test for goods, so pickGoods has no say over them.
    const auto isOffered = [&](ItemTypeType type) -> bool {
        if (include == includeOnlyStock) return CItem::IsInventoryOrAssembly(type);
        if (type == ITEM_FIXED_ASSET) return fixedAssetMode != noFixedAssets;
        if (fixedAssetMode == onlyFixedAssets) return false;
        if (CItem::IsInventoryOrAssembly(type) && include == includeNoStock) return false;
        if (type == ITEM_INVENTORY) return inventoryAllowed || preferences.GetInventory();
        if (type == ITEM_ASSEMBLY) return assemblyAllowed;
        if (pick == pickGoods) return DoItemTypesMatch(type, ITEM_ANY_GOODS);
        return !DoItemTypesMatch(type, ITEM_ANY_SALES_TAX) || salesTaxAllowed ||
               preferences.GetSalesTaxEnabled();
    };
    auto types = PickListNew();
    for (int type = ITEM_SERVICE; type <= ITEM_SALES_TAX_GROUP; ++type) {
        if (isOffered(static_cast<ItemTypeType>(type)) &&
            !PickListAddItem(types.get(), type, Text(Strings::itemTypes, type).c_str())) {
            // One entry that can't be added gives up the whole list: the caller gets null and not
            // a list with types missing.
            ErrorHandler(Strings::itemFormFaults, noTypes, 1);
            return nullptr;
        }
    }
    return types;
}

std::unique_ptr<PickListTag> ItemLoadTypePick(CItem* item, unsigned char inventoryAllowed,
                                              long fixedAssetMode) {
    const PrefsTag& preferences = *PrefGetPrefHandleRef();
    const bool hasInventory = preferences.GetInventory();
    const ItemTypeType type = item->GetType();
    // The item's present type stays on offer even when the preference for it is off, here and for
    // taxes and assemblies below. Otherwise the list would lack the type the item has.
    const bool allowsInventory = inventoryAllowed || type == ITEM_INVENTORY;
    const bool allowsTaxes = DoItemTypesMatch(type, ITEM_ANY_SALES_TAX);
    if (item->IsNew()) {
        return ItemBuildTypePick(pickAnyType, allowsInventory, allowsTaxes,
                                 hasInventory || item->IsInventoryOrAssembly(), fixedAssetMode,
                                 includeStock);
    }
    // At most one of the two tests below applies, since the first asks for inventory and the
    // second excludes it. With inventory on, an inventory item can thus only stay what it is or
    // become an assembly.
    TypePick_IncludeItemType include = includeStock;
    if (type == ITEM_INVENTORY && hasInventory) include = includeOnlyStock;
    if (!item->IsInventoryOrAssembly() && preferences.GetMultiSite()) include = includeNoStock;
    // An item whose type can change is offered goods only. One that isn't a fixed asset yet can't
    // become one, and assemblies are offered to others only while inventory is on and the item has
    // no targets.
    return ItemBuildTypePick(ItemTypeCanChange(type) ? pickGoods : pickAnyType, allowsInventory,
                             allowsTaxes,
                             type == ITEM_ASSEMBLY || (hasInventory && !item->ElementHasTargets()),
                             type == ITEM_FIXED_ASSET ? fixedAssetMode : noFixedAssets, include);
}

namespace {

// Whether an item has one of the values in the column. A file of records has no queries, and one
// that fails says nothing: then the list is walked.
template <class Test>
bool AnyItemHas(int column, std::initializer_list<long> values, Test test) {
    IDBManager* file = DBMgr::DBManager::GetActiveFileMgr();
    if (file && file->GetKind() != static_cast<int>(FileKind::records)) {
        DQEWrapper query;
        query.SetExists(true);
        query.SetSelect(ItemColumn::recNum);
        query.SetStatement(ItemColumn::deleted, DQE::equal, false);
        std::optional<long> any;
        for (const long value : values) {
            const long one = query.SetStatement(column, DQE::equal, value);
            // Joins the values by "either": for two of them the second statement is combined with
            // the first, while a single value stays as it is. `test` has to accept the same items
            // as the column and values do, because either way may give the answer.
            any = any ? query.SetStatement(*any, DQE::either, one) : one;
        }
        if (CItem::Succeeded(query.DoQuery())) return query.ResultExists();
    }
    return AnyElement<CItem>(allItems, test);
}

}  // namespace

unsigned char ItemInventoryInUse() {
    return AnyItemHas(ItemColumn::type, {ITEM_INVENTORY, ITEM_ASSEMBLY},
                      [](const CItem& item) { return item.IsInventoryOrAssembly(); });
}

unsigned char SpecialItemExists(SpecialItemType kind) {
    return AnyItemHas(ItemColumn::special, {kind},
                      [=](const CItem& item) { return item.IsSpecial(kind); });
}

bool IsPriceLevelUsable(int recNum) {
    // A number that isn't in the list gives no header and counts as not usable, like a level that
    // is deleted or hidden.
    const EdListItemHdrTag* level = EdListGetElementHeader(GetPriceLevelListPtr(), recNum);
    return level && !level->GetDeleted() && !level->GetIsHidden();
}
