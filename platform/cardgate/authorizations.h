// Amounts that have been reserved on a customer's card and not charged yet. They hold for that card
// and in their currency only.
#pragma once

#include "platform/basekit/status.h"
#include "platform/rollbook/element_ref.h"

namespace CardAuthorizations {

Util::Status Add(const ElementRef& customer, const ElementRef& currency);
// True, and the person is told, when the customer has one in another currency than this one, or
// when that can't be ruled out.
bool WarnedIfAuthorizationCurrencyBecameInvalid(const ElementRef& customer,
                                                const ElementRef& currency);
// True as well when that can't be read.
bool HasOpenAuthorizations(const ElementRef& customer);
// For when the card has been changed. The warning comes after the current operation.
void WarnIfCustomerHasOpenAuthorizations(const ElementRef& customer);

}  // namespace CardAuthorizations
