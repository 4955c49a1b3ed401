/*
 * Guesses the kind of a payment method from the words in its name, ignoring case, with a table
 * whose order settles names that contain several of them.
 */
#include "platform/cardgate/payment_method_type.h"

#include "platform/basekit/text.h"

using namespace OvEnumerations;

PayMethTypeType InferTypeFromPaymentMethodName(const char* name) {
    static constexpr struct {
        const char* word;
        PayMethTypeType type;
    } words[] = {
        // The first that is found decides: a "Visa Debit" is a debit card, a cashier's check a
        // check.
        {"debit", PAYMETH_DEBIT_CARD},
        {"gift", PAYMETH_GIFT_CARD},
        {"american express", PAYMETH_AMERICAN_EXPRESS},
        {"amex", PAYMETH_AMERICAN_EXPRESS},
        {"discover", PAYMETH_DISCOVER},
        {"mastercard", PAYMETH_MASTERCARD},
        {"master card", PAYMETH_MASTERCARD},
        {"visa", PAYMETH_VISA},
        {"card", PAYMETH_OTHER_CREDIT_CARD},
        {"e-check", PAYMETH_E_CHECK},
        {"echeck", PAYMETH_E_CHECK},
        {"check", PAYMETH_CHECK},
        {"cheque", PAYMETH_CHECK},
        {"cash", PAYMETH_CASH},
    };
    // "Discover Card" also contains "card" and "E-Check" also "check", so the narrower word has to
    // stand earlier in the table. Words are found inside longer ones too: "Postcard" counts as
    // another credit card.
    for (const auto& [word, type] : words)
        if (Util::FindString(name, word, 0, Util::LetterCase::ignore) != Util::notFound)
            return type;
    return PAYMETH_OTHER;
}
