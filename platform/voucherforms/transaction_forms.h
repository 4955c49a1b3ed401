// The forms in which people enter transactions. They belong to the application; here they are
// commands that open them, with the account, name or template that is already known.
#pragma once

#include "platform/entrymill/transactions.h"
#include "platform/rollbook/element_ref.h"

// What the form of a transaction starts with, and that of one which is printed from a template.
struct TEditInitValueInfo {
    ElementRef m_name{OvEnumerations::EL_NAME};
};
struct CustomizableTEditInitValueInfo : TEditInitValueInfo {
    ElementRef m_style{OvEnumerations::EL_CUSTOM_STYLE};
};

// The forms by the number of their transaction view.
void EditTransFromMenu(int viewType, int command);
void EditAndInitTransFromMenu(int viewType, int command, const ElementRef& account);
// False when the application has no such form.
bool EditAndInitTransFromMenu(int viewType, int command,
                              const CustomizableTEditInitValueInfo& values, FeatureType feature);
bool EditAndInitTransFromMenu(int viewType, int command, const TEditInitValueInfo& values,
                              FeatureType feature);
bool PrintStatements(const CustomizableTEditInitValueInfo& values);
// The form in which a bill is entered for items that were received from the vendor.
bool ReceiveBillForItems(const ElementRef& vendor, int command);
// Asks whether to save without a class.
bool TxnDisplayClassMissingPrompt(int where);
void PrintChecks(const ElementRef& account);
void PrintInvoiceLikeForms(const ElementRef& account, int viewType);
// The dialog for the check number at which an account reminds of ordering checks.
void OpenSetCheckReorderReminder(bool isReminding, const ElementRef& account);

// The template of the form that is open, by its record number; 0 while none is. The form says it.
struct CReceivePaymentsForm {
    static int GetCurrentPayRcptTransTempalteId() { return current; }
    inline static int current = 0;
};
struct CBillPmtCheckForm {
    static int GetCurrentBillPmtTransTemplateId() { return current; }
    inline static int current = 0;
};
struct CBillPmtCreditCardForm {
    static int GetCurrentBillPmtTransTemplateId() { return current; }
    inline static int current = 0;
};
