/*
 * Opens forms by building a command string and executing it. CommandOf turns a view number into
 * the command's name, NameArgument supplies the customer or vendor, and Open adds the account or
 * template and runs the result. The functions that return bool pass on whether the command
 * succeeded; the void ones drop that.
 */
#include "platform/voucherforms/transaction_forms.h"

#include <string>

#include "platform/commandhub/command.h"
#include "platform/formsmith/messages.h"

namespace {

// `element` is what the form starts with, under the name of its kind.
bool Open(const std::string& command, const ElementRef& element, std::string arguments = {}) {
    // An invalid element adds nothing. For "invoice" with "Name=12" and template 7 the command
    // becomes "ovw:invoice?Name=12&Template=7"; with neither argument there is no question mark.
    if (element.IsValid()) {
        const bool isTemplate = element.GetEdListType() == OvEnumerations::EL_CUSTOM_STYLE;
        if (!arguments.empty()) arguments += '&';
        arguments += (isTemplate ? "Template=" : "Account=") + std::to_string(element.GetRecNum());
    }
    return OVCommands.Execute("ovw:" + command + (arguments.empty() ? "" : "?") + arguments)
        .Succeeded();
}

std::string NameArgument(const ElementRef& name) {
    return name.IsValid() ? "Name=" + std::to_string(name.GetRecNum()) : "";
}

// The three local numbers stand beside the TVIEW values in one switch, so they have to differ from
// them. A number without a case opens the transfer form, so a new view needs its own case.
const char* CommandOf(int viewType) {
    constexpr int creditCard = 1, deposit = 2, check = 3;
    switch (viewType) {
        case creditCard:
            return "ccard";
        case deposit:
            return "deposit";
        case check:
            return "check";
        case TVIEW_INVOICE:
            return "invoice";
        case TVIEW_SALESRECEIPT:
            return "cashsale";
        case TVIEW_CREDITMEMO:
            return "creditmemo";
        case TVIEW_PAYMENT:
            return "recvpmts";
        case TVIEW_BILL:
            return "bill";
        case TVIEW_ITEMRECEIPT:
            return "itemreceipt";
        case TVIEW_PURCHORD:
            return "purchord";
        case TVIEW_ESTIMATE:
            return "estimate";
        case TVIEW_SALESORDER:
            return "salesorder";
        case TVIEW_BUILDASSEMBLY:
            return "buildassembly";
        default:
            return "transfer";
    }
}

}  // namespace

void EditTransFromMenu(int viewType, int command) {
    // The empty reference only fills the parameter: without a valid account, Open adds no
    // argument.
    EditAndInitTransFromMenu(viewType, command, ElementRef(OvEnumerations::EL_ACCNT));
}
void EditAndInitTransFromMenu(int viewType, int, const ElementRef& account) {
    Open(CommandOf(viewType), account);
}
bool EditAndInitTransFromMenu(int viewType, int, const CustomizableTEditInitValueInfo& values,
                              FeatureType) {
    // Open recognizes the style by its list type and passes it as "Template=".
    return Open(CommandOf(viewType), values.m_style, NameArgument(values.m_name));
}
bool EditAndInitTransFromMenu(int viewType, int, const TEditInitValueInfo& values, FeatureType) {
    return Open(CommandOf(viewType), ElementRef(OvEnumerations::EL_ACCNT),
                NameArgument(values.m_name));
}
bool ReceiveBillForItems(const ElementRef& vendor, int) {
    return Open("bill_for_itemreceipts", ElementRef(OvEnumerations::EL_ACCNT),
                NameArgument(vendor));
}
bool PrintStatements(const CustomizableTEditInitValueInfo& values) {
    return Open("statements", values.m_style, NameArgument(values.m_name));
}
bool TxnDisplayClassMissingPrompt(int) {
    constexpr int classIsMissing = 960;
    return OVConfirmMsgO("", classIsMissing);
}
void PrintChecks(const ElementRef& account) { Open("print_checks", account); }
void PrintInvoiceLikeForms(const ElementRef& account, int viewType) {
    // With account 5 and view 3 this gives "ovw:print_forms?ViewType=3&Account=5".
    Open("print_forms", account, "ViewType=" + std::to_string(viewType));
}
void OpenSetCheckReorderReminder(bool isReminding, const ElementRef& account) {
    // The argument is left out, not sent as 0, when there is no reminding.
    Open("check_reorder", account, isReminding ? "Reminding=1" : "");
}
