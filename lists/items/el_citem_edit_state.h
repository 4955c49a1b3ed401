// What an edit of an item knows beside the record: the opening stock, which becomes a transaction,
// and what was answered while the item was validated.
#pragma once

#include <memory>

#include "frame/field_binders.h"
#include "lists/accounts/el_caccnt.h"
#include "platform/toolbench/notify.h"

class CItem;

class CItemEditStateType {
  public:
    // Starts anew from what the item has.
    void Fill(const CItem& item);
    // Whether the quantity and the value are those of an opening stock: a new item has one, for
    // which `stored` is null, and so has an item that comes to be kept in stock.
    bool HasOpeningStock(const CItem* stored) const;
    // Whether a quantity was entered since the state was filled or saved.
    bool HasNewQuantity() const { return qtyOnHand != knownQuantity; }

    const BalType& GetQtyOnHand() const { return qtyOnHand; }
    ResultCode ValidateQtyOnHand(const BalType& quantity);
    ResultCode SetQtyOnHand(const BalType& quantity, CBFunctor0 = {});
    template <class Self = CItemEditStateType>
    auto* QtyOnHandBinder() const {
        return MakeBinder(static_cast<const Self*>(this), &Self::SetQtyOnHand, &Self::GetQtyOnHand,
                          &Self::ValidateQtyOnHand);
    }

    // Whether existing transactions follow the changed account, or tax agency.
    bool replacePostAccnt = false;
    bool replaceCogsAccnt = false;
    bool replaceTaxAgency = false;
    // An item that was there before has come to be kept in stock.
    bool inventoryChanged = false;
    // Its form has saved it, or merged it.
    bool finished = false;

    // The engine may repeat any step of the form's set-up. These say what is done: for the form's
    // present item, and since the form was last laid out.
    bool isSetUp = false, keepsType = false;
    bool areButtonsPlaced = false;

    BalType totalValue;
    std::unique_ptr<CNotificationBase> subscriber;  // of the form
    CAccnt depositAccnt{featurePlain};              // of a payment item
    BalType qtyOnHand;
    BalType knownQuantity;
};
