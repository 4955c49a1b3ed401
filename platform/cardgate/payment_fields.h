// What is known of a customer's card beside its number, kept among the customer's attributes.
#pragma once

#include "platform/basekit/datetype32.h"
#include "platform/traitbox/attribute_container.h"

namespace ReceivePaymentTypes {

enum EPaymentType : int { creditCard = 1 };

// As company files spell them.
inline constexpr char maskedNumber[] = "Credit Card Number", nameOnCard[] = "Name on Card",
                      billingStreet[] = "Billing Stree Address", billingZip[] = "Billing ZIP",
                      customerCode[] = "Customer Code", expirationDate[] = "Expiration Date";

// Empty when there is no such attribute.
Util::TString GetAttributeOVStringValue(const CAttributeContainer& attributes, const char* name);
// Masked also where another program has left a whole number.
Util::TString GetMaskedCCNumberOVStringValue(const CAttributeContainer& attributes);
// Fails, with the null date, when there is none.
ResultCode GetAttributeValue(const CAttributeContainer& attributes, const char* name,
                             DateType32& date);
ResultCode SetAttributeValue(CAttributeContainer& attributes, const char* name,
                             const Util::TString& text);
ResultCode SetAttributeValue(CAttributeContainer& attributes, const char* name, DateType32 date);

}  // namespace ReceivePaymentTypes

struct OnlineCustomerManager {
    static OnlineCustomerManager TheCustomerManager() { return {}; }
    // Adds the attributes that the name lacks, as empty ones.
    ResultCode CreatePaymentFields(const CAbstractEdListElement& name,
                                   ReceivePaymentTypes::EPaymentType type) const;
};
