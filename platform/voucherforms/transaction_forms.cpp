#include "platform/voucherforms/transaction_forms.h"

#include <string>

#include "platform/commandhub/command.h"
#include "platform/formsmith/messages.h"

namespace {

void Open(const std::string& command, const ElementRef& account) {
    std::string text = "ovw:" + command;
    if (account.IsValid()) text += "?Account=" + std::to_string(account.GetRecNum());
    OVCommands.Execute(text);
}

const char* CommandOf(int viewType) {
    constexpr int creditCard = 1, deposit = 2, check = 3;
    switch (viewType) {
        case creditCard:
            return "ccard";
        case deposit:
            return "deposit";
        case check:
            return "check";
        default:
            return "transfer";
    }
}

}  // namespace

void EditTransFromMenu(int viewType, int command) {
    EditAndInitTransFromMenu(viewType, command, ElementRef(OvEnumerations::EL_ACCNT));
}
void EditAndInitTransFromMenu(int viewType, int, const ElementRef& account) {
    Open(CommandOf(viewType), account);
}
bool TxnDisplayClassMissingPrompt(int) {
    constexpr int classIsMissing = 960;
    return OVConfirmMsgO("", classIsMissing);
}
void PrintChecks(const ElementRef& account) { Open("print_checks", account); }
void PrintInvoiceLikeForms(const ElementRef& account, int) { Open("print_forms", account); }
