// How the item form comes to be, and what its files have in common.
#pragma once

#include "lists/items/el_citem.h"
#include "lists/items/el_citem_edit_state.h"

// Null when there is no type that the item could have.
FormWinTag* BuildEditForm(EdListTag* list, short view, EdListEditData* edit, FormWinTag* parent,
                          bool modal);

// The form leaves no room for these rows: where one is shown, what lies below it moves down.
void MakeRoomForBarcodeAndClass(FormWinTag* form);
void MakeRoomForCategories(FormWinTag* form);

namespace ItemForm {

// The standard buttons that the form has beside OK, Cancel and Next. No layout shows the first.
inline constexpr short helpButton = 53, spellingButton = 65;

// What the other modules are asked before a person may change a field.
enum Approval : std::int32_t {
    changeIncomeAccount = 17,
    changePartNumber = 18,
    changeTotalValue = 19,
    changePassedThru = 20,
    enableUnits = 36,
    changeType = 38,
};
bool IsApproved(Approval action, CItem& item);

// Of the item form, and of the full view of its components.
CItem& ItemOf(const FormWinTag* form);
CItemEditStateType& StateOf(const FormWinTag* form);

// The warnings that quantity discounts may no longer fit.
inline constexpr short discountsInOtherUnit = 2879, discountsAtOtherPrice = 2880;

// Has the form offer the types that the company uses now and the item can have. False for one that
// keeps its type.
bool OfferItemTypes(FormWinTag* form, CItem& item);
// Whether the company keeps a class with each item.
bool ItemsHaveClasses();
// Says beside the tax code of a discount whether that comes before the tax.
void ShowDiscountTaxNote(FormWinTag* form, const CItem& item);
// Shows the value, the price and the markup as they follow from another cost or price.
void ShowFollowersOfCost(FormWinTag* form, CItem& item);

}  // namespace ItemForm
