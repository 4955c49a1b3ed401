// The card with which a customer pays. Its number is encrypted in the record; the masked number and
// the rest lie among the attributes.
#include "lists/names/el_cname_form.h"
#include "lists/names/sensitivedata.h"
#include "platform/basekit/configuration.h"
#include "platform/cardgate/payment_fields.h"
#include "platform/entryline/card_number.h"
#include "platform/entrymill/dynamic_prefs.h"
#include "platform/extrapack/card_audit.h"
#include "platform/formsmith/tabs.h"
#include "platform/hostframe/rights.h"
#include "platform/rollbook/refusals.h"
#include "platform/rowcellar/edit_list_element.h"
#include "platform/toolbench/date_texts.h"
#include "platform/toolbench/kill_switch.h"

using namespace OvEnumerations;
using namespace ReceivePaymentTypes;
using Util::TString;

namespace {

constexpr int viewCardNumbers = 77, chargeCards = 174;  // features
// The last year that can be entered, and the day put into each date that is made up from a month
// or a year.
constexpr int lastYear = 2037, expirationDay = 15;

// 0 for an empty text, and negative for one that is no small number.
int NumberIn(const TString& text) {
    const char* digits = text.c_str();
    // Any character other than a digit gives -1, and so do more than nine digits, which keeps the
    // value within an int. "07" gives 7, "7a" gives -1.
    return digits[std::strspn(digits, "0123456789")] || text.GetLength() > 9 ? -1
                                                                             : std::atoi(digits);
}

int YearIn(const TString& text) {
    const int year = NumberIn(text);
    // "27" becomes 2027, while 2027 and a negative result pass unchanged. An empty text counts as
    // 0 and would become 2000, so callers test for it themselves.
    return year >= 0 && year < 100 ? 2000 + year : year;
}

void ReportUnreadable(const CName& name, const Util::Status& status) {
    // In server mode no report is made; callers that need a trace write to the log themselves.
    if (IsServerMode(true)) return;
    RowcellarEditListElement::ReportDecryptionError(
        (Text(Strings::nameTypes, name.GetType()) + " Credit Card Number").c_str(), name.GetName(),
        status);
}

}  // namespace

// The number.

int CName::GetCardRecNum() const {
    // The record number with which the card number was encrypted, and which decrypting needs
    // again. 0 means that none was noted, and then the name's own number applies.
    if (Loaded() && Loaded()->cardRecNum != 0) return Loaded()->cardRecNum;
    return IsNew() ? newRecNum : GetRecNum();
}

ResultCode CName::ValidateCCDataAccessKey(const TString& number) {
    return ValidateDataAccessKey(number);
}

ResultCode CName::SetEncryptedCreditCardNumber(const TString& number, CBFunctor0) {
    if (!MayChange()) return ListResult::noWriteLock;
    const ResultCode verdict = ValidateDataAccessKey(number);
    if (Result::Failed(verdict)) return verdict;
    // A copy, because the getter returns a text that its next call overwrites. It serves the
    // comparison below and later tells the audit whether a number is added or modified.
    const TString before = GetMaskedCreditCardNumber();
    // Who is shown the masked number and hands it back has changed nothing.
    if (!number.IsEmpty() && number == before) return Result::ok;

    const int owner = IsNew() ? newRecNum : GetRecNum();
    TString encrypted;
    // Encrypting comes before any change, so that a failure leaves the old card as it was. An
    // empty number skips it and clears the stored one.
    if (!number.IsEmpty() && !Succeeded(EncryptSensitiveDataElement(number, &encrypted, owner))) {
        return Result::fail;
    }
    const TString masked = CARCreditCardPmtData::GetMaskedCreditCardNumber(number);
    // Goes before the assignments below because it keeps the unchanged record and marks this one
    // as changed, which they don't do themselves.
    const ResultCode result = SetCardText(maskedNumber, masked);
    if (Result::Failed(result)) return result;
    Loaded()->encryptedCardNumber = encrypted.c_str();
    Loaded()->cardRecNum = owner;
    const auto audit = before.IsEmpty() ? AuditTrailSave_AddCreditCardNumber
                                        : AuditTrailSave_ModifyCreditCardNumber;
    audit(GetName(), masked.c_str()).LogFailure();
    // The number is already set, so a failed check is logged and doesn't change the result.
    if (VerifyCreditCardNumberEncryption(owner).Failed()) {
        Util::Ops::Log(Util::Ops::error,
                       "Unable to verify credit card number encryption for user " +
                           std::string(GetName()) + ", RecNum:" + std::to_string(GetRecNum()));
    }
    return Result::ok;
}

Util::Status CName::VerifyCreditCardNumberEncryption(int recNum) {
    // Without a loaded record or a stored number there is nothing to verify, and that counts as
    // success.
    if (!Util::Ops::Verify(
            Loaded(),
            "(m_pName != NULL) && (m_pName->m_name.m_pEncryptedCreditCardNumber != NULL)") ||
        Loaded()->encryptedCardNumber.empty()) {
        return {};
    }
    TString encrypted = Loaded()->encryptedCardNumber.c_str();
    // Works on a copy that the call may change. If the text comes back different, the record takes
    // it over and is marked for writing.
    const Util::Status status = VerifySensitiveDataEncryption(encrypted, recNum);
    if (status.Failed()) {
        ReportUnreadable(*this, status);
    } else if (encrypted != Loaded()->encryptedCardNumber.c_str()) {
        Writable()->encryptedCardNumber = encrypted.c_str();
        SetDirty(userFieldsDirty, recordDataDirty);
    }
    return status;
}

// Only in the transaction that writes it has a new name the number to which its card belongs.
Util::Status CName::WriteCardNumber() {
    if (Loaded()->encryptedCardNumber.empty()) return {};
    // A new name has no number yet, so the one it is about to get is asked for.
    const int owner = IsNew() ? GetNextAvailableEdListRecNum(GetList()) : GetRecNum();
    const CName* before = GetOldName();
    // Must be known from the old record, since this one already holds the new number.
    const bool isFirst =
        !before || !before->Loaded() || before->Loaded()->encryptedCardNumber.empty();
    // The card was encrypted for another record number, as with a new name. If it was set under
    // newRecNum and the name now gets 12, it is decrypted with the first and encrypted again for
    // 12.
    if (Loaded()->cardRecNum != 0 && Loaded()->cardRecNum != owner) {
        TString text = Loaded()->encryptedCardNumber.c_str();
        Util::Status status = DecryptSensitiveDataElement(text, &text, Loaded()->cardRecNum);
        if (status.Succeeded()) status = EncryptSensitiveDataElement(text, &text, owner);
        // Stops the write. The record still holds the old text, as the work was done on a copy.
        if (status.Failed()) {
            ReportUnreadable(*this, status);
            return status;
        }
        Writable()->encryptedCardNumber = text.c_str();
        Loaded()->cardRecNum = owner;
        SetDirty(userFieldsDirty, recordDataDirty);
    }
    if (VerifyCreditCardNumberEncryption(owner).Failed()) {
        Util::Ops::Log(
            Util::Ops::error,
            "Unable to verify credit card number encryption for user " + std::string(GetName()));
    }
    // Happens for the first card number of a name and only during a real save.
    if (isFirst && IsBeingSaved()) CDynamicPrefs::SetPromptAdminForPABP(true);
    return {};
}

Util::Status CName::GetDecryptedCreditCardNumber(TString& number, int auditEvent,
                                                 bool isQuiet) const {
    // Emptied at once, so that a caller who is refused doesn't keep a text from before.
    number = "";
    // The refusal stands unless one of the two rights below is held; either is enough.
    Util::Status status(-6186,
                        "Current user does not have permission to perform the requested action");
    if (FeaturePermissionAvailable(viewCardNumbers, 0) ||
        FeaturePermissionAvailable(chargeCards, 0)) {
        status = ReadFromDisk() ? Util::Status() : Refuse(Refusal::unreadable);
    }
    // A name without a stored number leaves here with success and an empty text, and no audit
    // event.
    if (status.Succeeded() && !Loaded()->encryptedCardNumber.empty()) {
        status = DecryptSensitiveDataElement(Loaded()->encryptedCardNumber.c_str(), &number,
                                             GetCardRecNum());
        // Each successful decryption is put on the audit trail, with the masked number in place of
        // the full one.
        if (status.Succeeded()) {
            PABPAuditTrailSave::SetPABPAuditTrailSaveEvent(
                auditEvent, GetName(),
                CARCreditCardPmtData::GetMaskedCreditCardNumber(number).c_str())
                .LogFailure();
        } else if (!isQuiet) {
            // isQuiet holds back this report; the log entry below is written regardless.
            ReportUnreadable(*this, status);
        }
    }
    if (status.Failed()) {
        Util::Ops::Log(Util::Ops::hardError,
                       "GetDecryptedCreditCardNumber Failed: " + status.GetMessage());
    }
    return status;
}

const TString& CName::GetViewableCreditCardNumberWithPabpEventCode(int auditEvent) const {
    constexpr int showCardNumber = 23;
    // The result is a reference into m_cardTexts, so the next call for this name overwrites what
    // an earlier caller still refers to.
    TString& shown = m_cardTexts.Get()[""];
    // The approval is asked for last, when the mode and the right already allow showing. The right
    // to charge cards, which is enough for decrypting, is not enough here.
    const bool mayBeShown =
        !IsServerMode(true) && FeaturePermissionAvailable(viewCardNumbers, 0) &&
        ApproveDataEdListElement{showCardNumber, const_cast<CName*>(this)}.ApproveAll().Succeeded();
    // Whatever stands in the way, the caller gets the masked number instead of an error.
    if (!mayBeShown || GetDecryptedCreditCardNumber(shown, auditEvent, false).Failed()) {
        shown = GetMaskedCreditCardNumber();
    }
    return shown;
}

const TString& CName::GetViewableCreditCardNumber() const {
    return GetViewableCreditCardNumberWithPabpEventCode(AuditEventExtension::viewed);
}

const TString& CName::GetMaskedCreditCardNumber() const {
    // Read afresh from the attributes on each call and kept in m_cardTexts so that a reference can
    // be returned.
    return m_cardTexts.Get()[maskedNumber] =
               GetMaskedCCNumberOVStringValue(GetAttributeContainer());
}

// The other values.

const TString& CName::GetCardText(const char* attribute) const {
    return m_cardTexts.Get()[attribute] =
               GetAttributeOVStringValue(GetAttributeContainer(), attribute);
}

ResultCode CName::SetCardText(const char* attribute, const TString& text) {
    // Has to come before the first change, or there would be no unchanged state left to keep.
    KeepUnchangedRecord();
    ResultCode result =
        OnlineCustomerManager::TheCustomerManager().CreatePaymentFields(*this, creditCard);
    // The attribute is set only once the payment fields exist. If either step fails, the method
    // returns before anything is marked as changed.
    if (!Result::Failed(result))
        result = SetAttributeValue(GetAttributeContainer(), attribute, text);
    if (Result::Failed(result)) return result;
    MarkRecord(Loaded(), userFieldsDirty);
    SetDirty(userFieldsDirty, rowDataDirty);
    return result;
}

// Makes a getter and a setter for one attribute. The setters don't use the sender they are given.
#define CARD_TEXT(Name, attribute)                                             \
    const TString& CName::Get##Name() const { return GetCardText(attribute); } \
    ResultCode CName::Set##Name(const TString& text, CBFunctor0) {             \
        return SetCardText(attribute, text);                                   \
    }
CARD_TEXT(NameOnCard, nameOnCard)
CARD_TEXT(CreditCardAddress, billingStreet)
CARD_TEXT(CreditCardZip, billingZip)
CARD_TEXT(CommercialCardCustomerCode, customerCode)

const DateType32& CName::GetExpirationDate() const {
    // One date shared by all names: the next call, for whichever name, changes what the reference
    // shows. Copy it to keep it, as GetExpirationToChange does.
    static DateType32 date;
    GetAttributeValue(GetAttributeContainer(), expirationDate, date);
    return date;
}

ResultCode CName::SetExpirationDate(const DateType32& date, CBFunctor0) {
    return SetCardText(expirationDate, DateToKeptText(date).c_str());
}

TString CName::GetExpirationMon() const {
    TString text;
    // A date that isn't set has month 0 and gives an empty text; month 3 gives "03".
    if (const int month = GetExpirationDate().month) text.Format("%02d", month);
    return text;
}

TString CName::GetExpirationYear() const {
    const int year = GetExpirationDate().year;
    return year ? std::to_string(year).c_str() : "";
}

ResultCode CName::ValidateExpirationMon(const TString& text) {
    const int month = NumberIn(text);
    // An empty text is allowed, while "0" and a text that is no number, read as -1, fall outside 1
    // to 12.
    return text.IsEmpty() || (month >= 1 && month <= 12) ? Result::ok : NameResult::cardExpiration;
}

ResultCode CName::ValidateExpirationYear(const TString& text) {
    // Short years are widened first, so "30" and "2030" are judged alike, from the current year up
    // to lastYear.
    const int year = YearIn(text);
    return text.IsEmpty() || (year >= GetSystemDate().year && year <= lastYear)
               ? Result::ok
               : NameResult::cardExpiration;
}

DateType32 CName::GetExpirationToChange() const {
    DateType32 date = GetExpirationDate();
    if (!date.IsSet()) date = GetSystemDate();
    // A day that exists in each month. With the 31st of March as the start, choosing month 2 would
    // otherwise give a date that doesn't exist.
    date.day = expirationDay;
    return date;
}

ResultCode CName::SetExpirationMon(const TString& text, CBFunctor0) {
    const ResultCode verdict = ValidateExpirationMon(text);
    DateType32 date = GetExpirationToChange();
    // An empty text falls back to the current month. A bad one may give a meaningless value here,
    // but the verdict below then returns before the date is stored.
    date.month = static_cast<std::uint8_t>(text.IsEmpty() ? GetSystemDate().month : NumberIn(text));
    return Result::Failed(verdict) ? verdict : SetExpirationDate(date);
}

ResultCode CName::SetExpirationYear(const TString& text, CBFunctor0) {
    const ResultCode verdict = ValidateExpirationYear(text);
    DateType32 date = GetExpirationToChange();
    // As with the month, an empty text means the current year, and a refused one is dropped with
    // the date.
    date.year = static_cast<std::uint16_t>(text.IsEmpty() ? GetSystemDate().year : YearIn(text));
    return Result::Failed(verdict) ? verdict : SetExpirationDate(date);
}

// The customer's consent to the keeping of the card.

// The record was read with it; who was never asked has given none.
void CName::ReadCreditCardConsentInfo() const {
    // Changes the mark for "no source" to 0 in the loaded record itself. A new name keeps the
    // mark.
    if (Loaded() && IsNotNew() && Loaded()->cardConsentSource == NameFields::noConsentSource) {
        Loaded()->cardConsentSource = 0;
    }
}

unsigned char CName::GetCreditCardConsent() const { return Loaded() && Loaded()->cardConsent == 1; }

short CName::GetCreditCardConsentSource() const {
    ReadCreditCardConsentInfo();
    return Loaded() ? Loaded()->cardConsentSource : short{0};
}

ResultCode CName::SetCreditCardConsent(unsigned char consents, CBFunctor0) {
    constexpr short givenHere = 2;
    // Withdrawing the consent also sets its source back to 0.
    return SetCreditCardConsentInfo(consents, consents ? givenHere : short{0});
}

ResultCode CName::SetCreditCardConsentInfo(const unsigned char& consents, const short& source) {
    if (!MayChange()) return ListResult::noWriteLock;
    // Consent and source are set in one edit, so that they can't come to disagree. The edit is
    // given a failing verdict for a name that is no customer.
    return Edit(
        [&](NameType& record) {
            // Reduced to 0 or 1, because GetCreditCardConsent compares with 1.
            record.cardConsent = consents != 0;
            record.cardConsentSource = source;
        },
        GetType() == NAME_CUSTOMER ? Result::ok : Result::fail);
}

void NameFormSteps::ShowCreditCardConsentUI(FormWinTag* form) {
    constexpr short tabs = 1200, paymentTab = 1238, consentObjects[] = {1516, 2303};
    // The consent objects are shown only for a customer already in the list, and only with the
    // feature on.
    if (!IsStoreCardConsentFeatureEnabled() || m_name.GetType() != NAME_CUSTOMER ||
        m_name.IsNotNew())
        return;
    for (const short object : consentObjects) {
        FOTabShowObj(FormWinGetObjHandle(form, tabs), paymentTab, object);
    }
}

bool IsStoreCardConsentFeatureEnabled() {
    // The switch alone is not enough: MAS has to be enabled as well.
    return KillSwitchHelper::getInstance()->IsFeatureEnabled("MAS", "StoreCardConsentFeature") &&
           IsMASEnabled();
}

std::string GetDownloadAuthorizationURL() {
    const std::string address = FileSystem::DCE::GetValue2("MAS", "StoreCardConsentForm");
    // An address from the configuration takes precedence; the built-in one serves when none is
    // set.
    return address.empty() ? "https://payments.orvanta.example/card-authorization.pdf" : address;
}
