// Sales tax items as sales tax codes use them: one for what is sold, one for what is bought.
#pragma once

#include "lists/items/el_citem.h"
#include "platform/formsmith/form_object.h"

namespace TaxItemResult {
inline constexpr std::int32_t notTaxItem = static_cast<std::int32_t>(0x80040B43);
inline constexpr std::int32_t notForPurchases = static_cast<std::int32_t>(0x80040B44);
inline constexpr std::int32_t forPurchases = static_cast<std::int32_t>(0x80040B45);
inline constexpr std::int32_t notPercentage = static_cast<std::int32_t>(0x80040B46);
}  // namespace TaxItemResult

// Whether the item can be the purchase, or the sales, tax item of a code.
ResultCode CheckTaxItem(const CItem& item, bool forPurchases);

// Offer such items in a drop-down.
class ItemSalesTaxItemCustomFilter final : public FOEditFilter {
  public:
    explicit ItemSalesTaxItemCustomFilter(int componentType) {}
    bool Admits(const CAbstractEdListElement& item) const override {
        return CheckTaxItem(static_cast<const CItem&>(item), false) == Result::ok;
    }
};
class ItemPurchaseTaxItemCustomFilter final : public FOEditFilter {
  public:
    explicit ItemPurchaseTaxItemCustomFilter(int componentType) {}
    bool Admits(const CAbstractEdListElement& item) const override {
        return CheckTaxItem(static_cast<const CItem&>(item), true) == Result::ok;
    }
};
