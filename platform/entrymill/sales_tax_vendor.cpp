/*
 * Finds the vendor in three steps: the name on the account's newest line that has one, provided it
 * is a vendor, then one found by its exact name, then a new one that is saved.
 */
#include "platform/entrymill/sales_tax_vendor.h"

#include "platform/entrymill/statement.h"

bool RebuildSalesTaxVendorName(CAbstractEdListElement& vendor, const TargType& line) {
    constexpr short vendors = 1;
    constexpr char agency[] = "Sales Tax Agency";
    const auto isVendor = [&] { return vendor.IsValid() && vendor.GetAbstractType() == vendors; };

    DBMgr::Statement named = PrepareWith(
        "SELECT name_id FROM transaction_lines WHERE account_id = ? AND name_id IS NOT NULL"
        " ORDER BY id DESC LIMIT 1",
        {line.GetAccnt().GetRecNum()});
    vendor.SetRecNum(named.Next() ? static_cast<int>(named.GetInt(0)) : 0);
    if (isVendor() || (vendor.StringToItem(agency, searchExact, 0) && isVendor())) return true;

    // The attempts above may have bound a name that is no vendor; number 0 lets go of it.
    vendor.SetRecNum(0);
    return !Result::Failed(vendor.SetAbstractType(vendors)) &&
           !Result::Failed(vendor.SetName(agency, CBFunctor0())) && !Result::Failed(vendor.Save());
}
