/*
 * Fills an empty list of payment methods with the standard ones, in a single database transaction.
 */
#include "platform/voucherforms/payment_methods.h"

#include <memory>

#include "platform/cardgate/payment_method_type.h"
#include "platform/filewarden/company_file.h"
#include "platform/rollbook/element.h"

Util::Status AddDefPayMethIfNec() {
    EdListTag* list = EdListTypeToList(OvEnumerations::EL_PAYMETH);
    // One existing entry is enough to leave the list alone, so calling this again adds no
    // duplicates.
    if (!list || list->GetFileCount() > 0) return {};
    DBMgr::DMTransactionHelper transaction;
    for (const char* name : {"Cash", "Check", "American Express", "Discover", "Mastercard", "Visa",
                             "Debit Card", "Gift Card", "E-Check"}) {
        const std::unique_ptr<CAbstractEdListElement> method(
            ListData::Pointer<CAbstractEdListElement>(
                list->Send(ELMSG_NEW_ELEMENT, 0, 0, featurePlain)));
        // The type is inferred from the name, so the two can't be chosen apart here. Returning
        // early skips Commit, which drops the methods already saved in this loop.
        if (!method || Result::Failed(method->SetName(name, {})) ||
            Result::Failed(method->SetAbstractType(
                static_cast<short>(InferTypeFromPaymentMethodName(name)))) ||
            Result::Failed(method->Save()))
            return {Result::fail, "The standard payment methods can't be saved."};
    }
    return transaction.Commit();
}
