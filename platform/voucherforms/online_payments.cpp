/*
 * Answers whether online payments are set up and allowed. Two of the answers are attributes of the
 * company file, read by IsSet and written by Set under a common owner; the others come from the
 * country preference and a feature access point.
 */
#include "platform/voucherforms/online_payments.h"

#include "platform/choicebook/prefs.h"
#include "platform/filewarden/company_file.h"
#include "platform/formsmith/messages.h"
#include "platform/hostframe/modes.h"
#include "platform/toolbench/countries.h"
#include "platform/traitbox/attribute_container.h"
#include "platform/wayfinder/access_points.h"

namespace {

constexpr char owner[] = "{B3F6A0D9-15C2-4E88-A47D-6C19E2F05B33}", account[] = "Payment Account",
               terms[] = "Card Terms Accepted";

// A missing attribute counts as no, and so does any text other than exactly "true".
bool IsSet(const char* name) {
    const CCompanyFileAttributeContainer attributes;
    const std::string* value = attributes.Find(name, owner);
    return value && *value == "true";
}

Util::Status Set(const char* name, bool on) {
    DBMgr::DMTransactionHelper transaction;
    if (transaction.GetStatus().Failed()) return transaction.GetStatus();
    CCompanyFileAttributeContainer attributes;
    Util::Status status(attributes.Set(name, owner, on ? "true" : "false"), "It can't be noted.");
    if (status.Succeeded()) status = attributes.Save();
    // Commit is reached only when the attribute was both set and saved.
    return status.Succeeded() ? transaction.Commit() : status;
}

}  // namespace

bool CEInvoiceManager::IsSinglePaymentAccount() { return IsSet(account); }
Util::Status CEInvoiceManager::SetSinglePaymentAccount(bool has) { return Set(account, has); }

bool CCreditCardLicenseAgreement::GetIsAccepted() const { return IsSet(terms); }

void CCreditCardLicenseAgreement::DoModal() {
    constexpr int question = 4160;
    // In server mode nobody is asked. Then, as after a refusal, nothing is written, so callers
    // learn the outcome from GetIsAccepted.
    if (IsServerMode(true) || !OVConfirmMsgO("", question)) return;
    if (const Util::Status status = Set(terms, true); status.Failed()) {
        OVWarnMsgO(status.GetMessage().c_str());
    }
}

bool CEInvoiceManager::IsEInvoicingAccessible(bool hasForeignCurrency) {
    return !hasForeignCurrency && PrefGetPrefHandle()->GetCountry() == countryUS;
}

void CEInvoiceManager::CheckandShowPAUStatus() {
    constexpr int noAccount = 4190;
    if (!IsSinglePaymentAccount()) OVInfoMsgO(noAccount);
}

bool XSellKWY::IsKWYFeatureEnabled() {
    return DM::Wayfinder::IsFeatureAccessPointEnabled("AP_ONLINE_PAYMENT_LINK");
}
