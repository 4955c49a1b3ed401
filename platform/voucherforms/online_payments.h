// Whether customers can pay invoices online. The company file remembers what was set up.
#pragma once

#include "platform/basekit/status.h"

struct CEInvoiceManager {
    // Whether the company has an account for such payments.
    static bool IsSinglePaymentAccount();
    static Util::Status SetSinglePaymentAccount(bool has);
};

// The terms on which the merchant service takes cards.
struct CCreditCardLicenseAgreement {
    bool GetIsAccepted() const;
    // Asks the person.
    void DoModal();
};
