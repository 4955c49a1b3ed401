// Whether customers can pay invoices online. The company file remembers what was set up.
#pragma once

#include "platform/basekit/status.h"

struct CEInvoiceManager {
    // Whether the company has an account for such payments.
    static bool IsSinglePaymentAccount();
    static Util::Status SetSinglePaymentAccount(bool has);
    // Whether the customer can be sent invoices that are paid online: only in the home currency.
    static bool IsEInvoicingAccessible(bool hasForeignCurrency);
    // Tells the person when the company has no such account.
    static void CheckandShowPAUStatus();
};

// The terms on which the merchant service takes cards.
struct CCreditCardLicenseAgreement {
    bool GetIsAccepted() const;
    // Asks the person.
    void DoModal();
};

// The older way, by a link on the invoice.
struct XSellKWY {
    static bool IsKWYFeatureEnabled();
};
