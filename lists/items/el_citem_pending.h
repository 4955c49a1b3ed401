// What an item holds beside its record from an edit to the end of its save: what is to be written
// with it, and the locks of the items that change with it. For the item's own files.
#pragma once

#include <memory>
#include <optional>
#include <vector>

#include "lists/items/el_citem.h"
#include "lists/pricing/item_qty_discount.h"
#include "platform/extrapack/notepad_data.h"
#include "platform/rollbook/failure_watch.h"
#include "platform/rollbook/list_locks.h"

// Gives back an item's locks and drops what wasn't written of it.
struct UnlockAndDelete {
    void operator()(CItem* item) const;
};
using LockedItem = std::unique_ptr<CItem, UnlockAndDelete>;

struct ItemPendingWork {
    ItemPendingWork();
    ~ItemPendingWork();

    // The assemblies whose cost follows the item's, each after those that it contains.
    std::vector<LockedItem> costFollowers;
    std::unique_ptr<EdListWriteLockList> componentLocks;

    std::vector<std::unique_ptr<ItemInventorySiteInfoRow>> siteRows;
    bool locksItemSiteList = false;

    // Of a new item, which has no record number yet to file them under.
    NotepadDataType notes;

    QtyDiscountDataConverter::Entries discounts;
    bool areDiscountsEdited = false;
    bool isDiscountUnitChanged = false;
    // The last ones that were written, should a rollback make the item new again.
    QtyDiscountDataConverter::Entries savedDiscounts;
    // From when they are written to the end of the save, which may still be rolled back.
    std::optional<FailureWatch> discountsWritten;
};

// Lets the transaction that is open fail, and with it the save. Answers whether all was well.
bool FailSaveUnless(const Util::Status& status);
// Why the last write of an element failed.
Util::Status LastWriteFailure();
