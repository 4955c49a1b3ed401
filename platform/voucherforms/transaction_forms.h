// The forms in which people enter transactions. They belong to the application; here they are
// commands that open them, with the account or name that is already known.
#pragma once

#include "platform/rollbook/element_ref.h"

// The forms by the number of their transaction view.
void EditTransFromMenu(int viewType, int command);
void EditAndInitTransFromMenu(int viewType, int command, const ElementRef& account);
// Asks whether to save without a class.
bool TxnDisplayClassMissingPrompt(int where);
void PrintChecks(const ElementRef& account);
void PrintInvoiceLikeForms(const ElementRef& account, int viewType);
