// The commands of the item list's window that take the selected item along, if it is one for them.
#pragma once

#include "frame/prefill_command.h"
#include "lists/items/el_citem.h"

using ItemPrefillCommand = PrefillCommand<CItem>;

class ItemPrefBuildCommand final : public ItemPrefillCommand {
  public:
    ItemPrefBuildCommand() : PrefillCommand("ovw:buildAssembly", "RecNum") {}

  private:
    bool Accepts(const CItem& item) const override {
        return DoItemTypesMatch(item.GetType(), OvEnumerations::ITEM_ASSEMBLY);
    }
};

class ItemAvailabilityCommand final : public ItemPrefillCommand {
  public:
    ItemAvailabilityCommand() : PrefillCommand("ovw:item_availability_dialog", "RecordNumber1") {}

  private:
    bool Accepts(const CItem& item) const override { return item.IsInventoryOrAssembly(); }
};
