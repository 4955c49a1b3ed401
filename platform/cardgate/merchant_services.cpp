/*
 * Tells the subscribers of CNotifyDataCardSaved that a customer with a card on file was saved.
 */
#include "platform/cardgate/merchant_services.h"

#include "platform/cardgate/payment_fields.h"
#include "platform/rollbook/element.h"
#include "platform/toolbench/notify.h"

void CreditCardPayment::MaybeGoOnlineToSaveSensitiveCreditCardData(
    const EdListTag*, const CAbstractEdListElement* customer, FormWinTag* form) {
    // The null test stands before the calls on the customer, which would otherwise go through a
    // null pointer.
    if (!UserHasMerchantAccount() || !customer || customer->IsNew() ||
        ReceivePaymentTypes::GetMaskedCCNumberOVStringValue(customer->GetAttributeContainer())
            .IsEmpty()) {
        return;
    }
    CNotify<CNotifyDataCardSaved>::NotifyAll({customer, form});
}
