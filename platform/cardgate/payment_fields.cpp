/*
 * Reads and writes the card details among a name's attributes, all under one owner id, so that an
 * attribute of the same name with another owner is not taken for ours. Texts and dates go through
 * the same container, dates in the form that DateToKeptText gives them.
 */
#include "platform/cardgate/payment_fields.h"

#include "platform/entryline/card_number.h"
#include "platform/toolbench/date_texts.h"

namespace ReceivePaymentTypes {

constexpr char owner[] = "{7D0C1B52-4A8E-4F37-9B61-2E5C90A3D714}";

Util::TString GetAttributeOVStringValue(const CAttributeContainer& attributes, const char* name) {
    const std::string* found = attributes.Find(name, owner);
    // A missing attribute and an empty one look the same to the caller.
    return found ? found->c_str() : "";
}

Util::TString GetMaskedCCNumberOVStringValue(const CAttributeContainer& attributes) {
    return CARCreditCardPmtData::GetMaskedCreditCardNumber(
        GetAttributeOVStringValue(attributes, maskedNumber));
}

ResultCode GetAttributeValue(const CAttributeContainer& attributes, const char* name,
                             DateType32& date) {
    // Set first, so that a text that gives no date leaves the null date and not what the caller
    // had in the variable.
    date = NullDate;
    KeptTextToDate(GetAttributeOVStringValue(attributes, name).c_str(), date);
    return date.IsSet() ? Result::ok : Result::fail;
}

ResultCode SetAttributeValue(CAttributeContainer& attributes, const char* name,
                             const Util::TString& text) {
    return attributes.Set(name, owner, text.c_str());
}

ResultCode SetAttributeValue(CAttributeContainer& attributes, const char* name, DateType32 date) {
    return attributes.Set(name, owner, DateToKeptText(date));
}

}  // namespace ReceivePaymentTypes

ResultCode OnlineCustomerManager::CreatePaymentFields(const CAbstractEdListElement& name,
                                                      ReceivePaymentTypes::EPaymentType) const {
    using namespace ReceivePaymentTypes;
    CAttributeContainer& attributes = name.GetAttributeContainer();
    ResultCode result = name.HasDiskData() ? Result::ok : Result::fail;
    for (const char* field :
         {maskedNumber, nameOnCard, billingStreet, billingZip, customerCode, expirationDate}) {
        // A field that exists keeps its value, so calling this again does no harm. After the first
        // failure the remaining fields are passed over, and that failure is what the caller gets.
        if (Result::Failed(result) || attributes.Find(field, owner)) continue;
        result = attributes.Set(field, owner, "");
    }
    return result;
}
