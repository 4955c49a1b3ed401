// A row of the edit form's tables of components and members.
#pragma once

#include <memory>

#include "lists/items/el_citem.h"
#include "lists/names/el_cname.h"
#include "lists/units/el_cunit.h"

class CItemTableType {
  public:
    CItemTableType() = default;
    CItemTableType(const CItemTableType&) = delete;
    CItemTableType& operator=(const CItemTableType&) = delete;
    virtual ~CItemTableType() = default;

    // Makes it a row without an item.
    void Clear();
    // Of a component, whatever its unit rounds away; without a quantity, that of one.
    BalType GetTotal() const { return ItemAmounts::Times(cost, quantity); }
    virtual void AdviseTotal(CBFunctor0 listener) { totalListeners.Advise(listener); }
    virtual void UnadviseTotal(CBFunctor0 listener) { totalListeners.Unadvise(listener); }
    BinderOf<BalType>* CreateTotalBinder() const {
        return MakeBinder(this, nullptr, &CItemTableType::GetTotal, nullptr,
                          &CItemTableType::AdviseTotal, &CItemTableType::UnadviseTotal);
    }

    CSimpleAdvisorSite totalListeners;
    CItem item;
    // Of a member of a sales tax group.
    BalType rate = noAmount;
    CName taxAgency{featurePlain};
    char description[100] = {};
    char typeAbbreviation[51] = {};
    // Each in the item's base unit, and in that of the row.
    BalType quantity = ItemAmounts::noQuantity;
    BalType shownQuantity;
    BalType cost = noAmount;
    BalType shownCost;
    CUnit unit{featurePlain};
    Util::TString unitText;
    const std::unique_ptr<BinderOf<BalType>> totalBinder{CreateTotalBinder()};
};
