/*
 * Lets a user edit a vendor's bank account in a modal dialog and copies the result back to the
 * vendor. EditVendorDirectDeposit fills the dialog's record twice from the stored account, once to
 * edit and once to compare with. While the dialog runs, each change updates which fields are
 * enabled; saving first checks the entries and then asks for approval if the bank data differs.
 * Only an accepted record is copied back, field by field.
 */
#include "lists/names/vendor_direct_deposit_form.h"

#include <algorithm>
#include <ranges>

#include "frame/proxies.h"
#include "frame/refused_setters.h"
#include "lists/names/el_cname.h"
#include "lists/names/name_form_objects.h"
#include "platform/commandhub/one_time_messages.h"
#include "platform/entrymill/direct_deposits.h"
#include "platform/rollbook/refusals.h"
#include "platform/toolbench/dqe_wrapper.h"
#include "platform/wagelink/payroll_service.h"
#include "platform/wageworks/routing_number.h"

using namespace DirectDepositForm;
using Account = VendorDirectDepositAccount;

namespace {

// Only these four fields need approval; switching deposits or the confirmation on or off doesn't.
bool HasSameBankData(const Account& a, const Account& b) {
    return a.accountType == b.accountType && std::strcmp(a.bankName, b.bankName) == 0 &&
           std::strcmp(a.routingNumber, b.routingNumber) == 0 &&
           std::strcmp(a.accountNumber, b.accountNumber) == 0;
}

class DirectDepositDialog final : public Dialog {
  public:
    // Public, because the caller fills it before the dialog runs and reads it afterwards.
    EditVendorDirDepTag entered;

  private:
    void OnReady() override {
        Util::TString title;
        // The caption of the box is a pattern that takes the vendor's name.
        title.FormatPositional(m_form->Find(useBox)->caption.c_str(), entered.vendorName);
        FormWinSetObjTitle(m_form, useBox, title.c_str());
        UpdateVendorDirectDepositFormObjects(&entered, m_form);
        FormWinCenterWindow(m_form);
    }
    void OnChanged(short object) override {
        // The confirmation and its address don't touch the payments, so changing them brings no
        // notice about pending ones.
        if (object != confirmationBox && object != emailField) entered.isEdited = true;
        UpdateVendorDirectDepositFormObjects(&entered, m_form);
    }
    bool OnSave() override {
        if (!CheckVendorDirectDepositEditForm(&entered, m_form)) return false;
        const PayrollValidator* validator = PayrollValidator::GetPayrollValidator();
        // Without a validator the save goes through here, but isAccepted stays false, and so the
        // vendor keeps its old data.
        if (!validator) return true;
        // The comparison comes first, so unchanged bank data is accepted with no event logged and
        // no approval asked.
        return entered.isAccepted =
                   HasSameBankData(entered.account, entered.opening) || IsApproved(*validator);
    }

    bool IsApproved(const PayrollValidator& validator) const {
        constexpr int bankChange = 238;
        // New means that there was no bank name when the form opened and there is one now: from ""
        // to "A" is new, from "A" to "B" is edited.
        const bool isNew = !*entered.opening.bankName && *entered.account.bankName;
        const std::string event = std::string("Event=Payroll_DD_BankChange_") +
                                  (isNew ? "New, Type=VENDOR" : "Edited, Type=VENDOR");
        LogTrackingEvent(bankChange, event.c_str());
        return validator.IsActionApproved(PayrollValidator::changeBankAccount);
    }
};

}  // namespace

bool EditVendorDirDepTag::HasPendingTransactions() const {
    // Looks for a deposit that is to be sent or was sent, and that has the payment key the account
    // opened with. A failed query counts as a find, so the user is told rather than left unaware.
    const auto anyPending = [&](int state, int isInUse, int key) {
        DQEWrapper query;
        query.SetSelect(state);
        query.SetStatement(query.SetStatement(state, DQE::equal, DirectDeposit::toBeSent),
                           DQE::either, query.SetStatement(state, DQE::equal, DirectDeposit::sent));
        query.SetStatement(isInUse, DQE::equal, true);
        query.SetStatement(key, DQE::equal, opening.paymentKey);
        query.SetExists(true);
        return query.DoQuery().Failed() || query.ResultExists();
    };
    using namespace DQE;
    return anyPending(TXNCheDirect_deposit_status, TXNCheIs_direct_deposit, TXNChePayment_key) ||
           anyPending(TXNBchDirect_deposit_status, TXNBchIs_direct_deposit, TXNBchPayment_key);
}

void UpdateVendorDirectDepositFormObjects(const EditVendorDirDepTag* entered, FormWinTag* form) {
    const bool isUsed = entered->account.useDirectDeposit;
    // The end of iota is left out, hence the 1: the range runs from 32003 through 32011 and takes
    // in the ids between typeField and confirmationBox.
    Enable(form, isUsed, std::views::iota(int{bankField}, confirmationBox + 1), certification);
    Enable(form, isUsed && entered->account.sendConfirmation, emailField);
    FormWinRefreshObj(form, typeField);
}

bool CheckVendorDirectDepositEditForm(EditVendorDirDepTag* entered, FormMgrTag* form) {
    constexpr int depositsArePending = 2392;
    enum { noBank = 550, wrongRouting = 551, noAccount = 552, noType = 553, noEmail = 571 };
    const auto refuse = [&](short object, int why) {
        FormMgrSelectObj(form, object, NameForm::selectEnd, NameForm::selectAll);
        OVWarnMsgO(Text(Strings::payroll, why).c_str());
        return false;
    };
    Account& account = entered->account;
    // An account that isn't used may stay incomplete.
    if (!account.useDirectDeposit) return true;
    if (!*account.bankName) return refuse(bankField, noBank);
    if (!ACHCheckDigitOK(account.routingNumber)) return refuse(routingField, wrongRouting);

    std::string number = account.accountNumber;
    // Blanks go before the check for an empty number: "12 34" becomes "1234", and a number of
    // nothing but blanks is refused.
    std::erase(number, ' ');
    StoreText(account.accountNumber, number.c_str());
    FormWinRefreshObj(form, accountField);
    if (number.empty()) return refuse(accountField, noAccount);
    if (account.accountType != Account::checking && account.accountType != Account::savings) {
        return refuse(typeField, noType);
    }
    if (account.sendConfirmation && !*entered->email) return refuse(emailField, noEmail);
    // This is only a notice and doesn't keep the entries from being accepted.
    if (entered->isEdited && entered->HasPendingTransactions()) {
        OneTimeNotice(depositsArePending);
    }
    return true;
}

void EditVendorDirectDeposit(CName* vendor) {
    DirectDepositDialog dialog;
    EditVendorDirDepTag& entered = dialog.entered;
    Account& account = entered.account;
    StoreText(entered.vendorName, vendor->GetName());
    StoreText(entered.email, vendor->GetEmail());
    // An empty form for an account that couldn't be read would overwrite it.
    if (!vendor->ReadFromDisk())
        return OVWarnMsgO(Refuse(Refusal::unreadable).GetMessage().c_str());
    account = entered.opening = vendor->GetNameDataPtr()->directDeposit;

    const short button = dialog.RunModal(GetOVListsInstance(), form, vendor->GetEditForm(),
                                         {{useBox, &account.useDirectDeposit},
                                          {bankField, &account.bankName},
                                          {routingField, &account.routingNumber},
                                          {accountField, &account.accountNumber},
                                          {typeField, &account.accountType},
                                          {confirmationBox, &account.sendConfirmation},
                                          {emailField, &entered.email}});
    if (button != buttonOK || !entered.isAccepted) return;
    // The email goes first: if it is refused, the bank data isn't touched either.
    if (!TakenOrTold(*vendor, {vendor->SetEmail(entered.email)})) return;
    if (Account* stored = vendor->GetVendorDirDepAccountDataPtr()) {
        // What the payment service fills in stays as it is.
        stored->useDirectDeposit = account.useDirectDeposit;
        stored->sendConfirmation = account.sendConfirmation;
        stored->accountType = account.accountType;
        StoreText(stored->bankName, account.bankName);
        StoreText(stored->routingNumber, account.routingNumber);
        StoreText(stored->accountNumber, account.accountNumber);
    }
    vendor->SetVendorDirDepAccountInfoUpdated();
}
