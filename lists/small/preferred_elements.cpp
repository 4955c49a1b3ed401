// What new transactions start with by preference suits them: an active template for that kind of
// form, and an active tax code that is taxable or isn't.
#include "lists/small/el_csalestaxcode.h"
#include "lists/small/el_cstyl.h"
#include "platform/choicebook/approval.h"
#include "platform/rollbook/element.h"
#include "platform/rollbook/list_search.h"
#include "platform/rollbook/places.h"

namespace {

using namespace OvEnumerations;

// The list's view of what suits the preference. Packing slips and pick lists are printed from
// templates of any kind.
constexpr struct {
    // The same getter reads the preferences before and after the change, so one row tells both
    // what is chosen now and whether it is new.
    ElementRef (PrefsTag::*get)() const;
    // Compared with the chosen element's GetView. For a template that is the kind of form plus
    // one, which is why five rows share CF_INVOICE + 1.
    short view;
} choices[] = {
    {&PrefsTag::GetDefaultTaxableCode, CSalesTaxCode::taxableCodes},
    {&PrefsTag::GetDefaultNontaxableCode, CSalesTaxCode::nonTaxableCodes},
    {&PrefsTag::GetInvoiceStyle, CF_INVOICE + 1},
    {&PrefsTag::GetProgressInvoiceStyle, CF_INVOICE + 1},
    {&PrefsTag::GetSOInvoiceStyle, CF_INVOICE + 1},
    {&PrefsTag::GetSOsInvoiceStyle, CF_INVOICE + 1},
    {&PrefsTag::GetFinanceChargeStyle, CF_INVOICE + 1},
    {&PrefsTag::GetCreditMemoStyle, CF_CREDIT_MEMO + 1},
    {&PrefsTag::GetCashSaleStyle, CF_SALES_RECEIPT + 1},
    {&PrefsTag::GetPurchaseOrderStyle, CF_PURCHASE_ORDER + 1},
    {&PrefsTag::GetStatementStyle, CF_STATEMENT + 1},
    {&PrefsTag::GetEstimateStyle, CF_ESTIMATE + 1},
    {&PrefsTag::GetSalesOrderStyle, CF_SALES_ORDER + 1},
    {&PrefsTag::GetBuildAssemblyStyle, CF_BUILD_ASSEMBLY + 1},
    {&PrefsTag::GetPaymentReceiptStyle, CF_PAYMENT_RECEIPT + 1},
    {&PrefsTag::GetBillPaymentStyle, CF_BILL_PAYMENT + 1},
};

// An inactive element is refused before its kind is looked at, so an inactive template for the
// wrong form is reported as inactive. An empty status means that the choice suits.
Util::Status Check(const CAbstractEdListElement& chosen, short view) {
    const std::string name = '"' + std::string(chosen.GetName()) + '"';
    if (chosen.GetIsHidden()) {
        return {Result::fail, name + " is inactive. Make it active first, or choose another one."};
    }
    if (chosen.GetView() == view) return {};
    if (chosen.GetEdListType() == EL_CUSTOM_STYLE) {
        return {Result::fail, name + " is a template for other forms. Choose another one."};
    }
    // `view` is what the preference wants, and the chosen code is the opposite. Where taxable
    // codes are wanted, the text therefore speaks of a code for what isn't taxed.
    return {Result::fail, name + (view == CSalesTaxCode::taxableCodes
                                      ? " is a code for what isn't taxed. Choose another one."
                                      : " is a code for what is taxed. Choose another one.")};
}

// Goes through the rows in order and keeps the first refusal. A status that has failed already,
// here or before the call, is left as it is.
class CheckNewlyChosen final : Approve<ApprovePrefsChange> {
    void OnApprove(Util::Status& status, const ApprovePrefsChange* change) override {
        for (const auto& [get, view] : choices) {
            const ElementRef chosen = (change->after.*get)();
            EdListTag* list = EdListTypeToList(chosen.GetEdListType());
            // Only a choice that differs from the previous one is checked. A template that was
            // made inactive after it was chosen thus doesn't stop people from changing another
            // preference. An element that can't be found in its list isn't judged.
            if (status.Failed() || chosen == (change->before.*get)() || !list ||
                !list->GetCache() || !EdListHasElement(list, chosen.GetRecNum())) {
                continue;
            }
            status = Check(*EdListInstantiateClass(list, chosen.GetRecNum(), featurePlain), view);
        }
    }
} checkNewlyChosen;

}  // namespace
