// For drop-downs of sales tax codes where both sales and purchases are taxed. A code that isn't
// taxable suits either; a taxable one needs a tax item for that side.
#pragma once

#include "lists/items/el_citem.h"
#include "lists/small/el_csalestaxcode.h"
#include "platform/formsmith/list_choices.h"

template <auto getTaxItem>
class TaxCodeFilter final : public FOEditFilter {
    bool Admits(const CAbstractEdListElement& element) const override {
        const auto& code = static_cast<const CSalesTaxCode&>(element);
        return !code.GetIsTaxable() || (code.*getTaxItem)().IsValid();
    }
};

using TaxCodeForSalesCustomFilter = TaxCodeFilter<&CSalesTaxCode::GetSalesTaxItem>;
using TaxCodeForPurchasesCustomFilter = TaxCodeFilter<&CSalesTaxCode::GetPurchaseTaxItem>;
