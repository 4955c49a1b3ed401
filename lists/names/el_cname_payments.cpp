// How a customer is sent its forms, and how it may pay invoices online.
#include "lists/names/el_cname.h"
#include "platform/voucherforms/online_payments.h"

using namespace OvEnumerations;

EPreferredSendMethod CName::HVKSendMethToPrefSendMeth(const HVKSendMethod& method) const {
    if (method == sentByEmail || method == sentByWebMail) return SEND_EMAIL;
    return method == sentByMail ? SEND_MAIL : SEND_NONE;
}

HVKSendMethod CName::PrefSendMethToHVKSendMeth(const EPreferredSendMethod& method) const {
    if (method != SEND_EMAIL) return method == SEND_MAIL ? sentByMail : notSent;
    return GetLastSendMethod() == sentByWebMail ? sentByWebMail : sentByEmail;
}

ResultCode CName::ValidateKwySettingsInfo(const ECustomerKwy& setting) {
    CCreditCardLicenseAgreement terms;
    if (setting != KWY_BANK_OR_CARD || terms.GetIsAccepted()) return Result::ok;
    terms.DoModal();
    return terms.GetIsAccepted() ? Result::ok : Result::fail;
}

bool CName::MayPayOnline(ECustomerKwy alone, bool byDefault) const {
    const ECustomerKwy setting = GetKwySettingsInfo();
    return CEInvoiceManager::IsSinglePaymentAccount() &&
           (setting == KWY_COMPANY_DEFAULT ? byDefault
                                           : setting == alone || setting == KWY_BANK_OR_CARD);
}

unsigned char CName::GetEInvoicePaymentBankBinder() const {
    const PrefsTag* preferences = PrefGetPrefHandle();
    return preferences && MayPayOnline(KWY_BANK, preferences->GetEInvoicePaymentBank());
}

unsigned char CName::GetEInvoicePaymentCCardBinder() const {
    const PrefsTag* preferences = PrefGetPrefHandle();
    return preferences && MayPayOnline(KWY_CARD, preferences->GetEInvoicePaymentCCard());
}

static ECustomerKwy SettingFor(bool bank, bool card) {
    if (bank) return card ? KWY_BANK_OR_CARD : KWY_BANK;
    return card ? KWY_CARD : KWY_OFF;
}

ResultCode CName::SetEInvoicePaymentBankBinder(unsigned char bank, CBFunctor0) {
    if (!MayChange()) return ListResult::noWriteLock;
    return SetKwySettingsInfo(SettingFor(bank, GetEInvoicePaymentCCardBinder()));
}

ResultCode CName::SetEInvoicePaymentCCardBinder(unsigned char card, CBFunctor0) {
    if (!MayChange()) return ListResult::noWriteLock;
    return SetKwySettingsInfo(SettingFor(GetEInvoicePaymentBankBinder(), card));
}
