// The record of who has entered or seen the number of a customer's card. It holds only masked ones.
#pragma once

#include "platform/basekit/status.h"
#include "platform/cardgate/merchant_services.h"

struct AuditEventExtension {
    using AuditEventCode = int;
    static constexpr AuditEventCode numberAdded = 1, numberChanged = 2, dumped = 99, viewed = 112;
};

struct PABPAuditTrailSave {
    static Util::Status SetPABPAuditTrailSaveEvent(AuditEventExtension::AuditEventCode event,
                                                   const char* customer, const char* masked);
};
inline Util::Status AuditTrailSave_AddCreditCardNumber(const char* customer, const char* masked) {
    return PABPAuditTrailSave::SetPABPAuditTrailSaveEvent(AuditEventExtension::numberAdded,
                                                          customer, masked);
}
inline Util::Status AuditTrailSave_ModifyCreditCardNumber(const char* customer,
                                                          const char* masked) {
    return PABPAuditTrailSave::SetPABPAuditTrailSaveEvent(AuditEventExtension::numberChanged,
                                                          customer, masked);
}

// Whether the company uses the merchant service.
inline bool IsMASEnabled() { return CreditCardPayment::UserHasMerchantAccount(); }
