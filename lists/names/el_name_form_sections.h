// The parts of the forms of customers and vendors that have rules of their own: the balance, the
// currency and sales tax. Also the dialog that asks for the currency of a name which is added from
// a field.
#pragma once

#include <memory>
#include <string>

#include "platform/formsmith/form.h"

class CCurrency;
class CName;

// A new name has an opening balance; any other shows what it owes or is owed.
void InitNameBalanceFields(FormWinTag* form);
void InitNameCurrencyFields(FormWinTag* form);
// `showsWhenOff` has the form say that the company charges no sales tax.
void ShowNameSalesTaxFields(FormWinTag* form, bool isEnabled, bool showsWhenOff);

// The forms on which sales tax can be reported. A failure leaves the list null.
ResultCode BuildSalesTaxReturnPickList(std::unique_ptr<PickListTag>& list);

// Answers the button that ended it: buttonOK adds the name as it is, `setUpButton` opens its form.
// `parentName`, which may be null, is the customer of a new job.
inline constexpr short setUpButton = 60;
short AskOrvaAddCurrency(FormWinTag* parent, const std::string& title, const std::string& typedName,
                         const std::string& description, short view, const CName* parentName,
                         CCurrency& currency);
