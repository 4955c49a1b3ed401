// The field dictionary of items. It has three components: their own fields, their custom fields,
// and a field for each price level. The code of its criterion (CElDictionary::GetEdListCrit) is the
// site whose quantities are shown, or 0 for all.
#pragma once

namespace ItemField {

inline constexpr int dictionary = 7;
// The type of the component whose field n is the price under the level with that record number.
inline constexpr int priceLevels = 7;

enum Field : short {
    hidden = 1,
    parent = 2,
    name = 3,
    description = 4,
    type = 5,
    postAccnt = 7,
    qtyOnHand = 8,
    salesPrice = 9,
    purchaseDesc = 10,
    invAccnt = 11,
    cogsAccnt = 12,
    unitCost = 13,
    salesTaxCode = 14,
    paymentMethod = 15,
    qtyOnOrder = 16,
    reorderPoint = 17,
    taxAgency = 18,
    prefVendor = 19,
    isPassedThru = 21,
    depositType = 22,
    created = 23,
    wasImported = 24,
    modified = 25,
    qtyOnSalesOrder = 26,
    isAssetNew = 27,
    purchaseDate = 28,
    location = 29,
    assetNum = 30,
    costBasis = 31,
    accDepr = 32,
    unrecBasis = 33,
    saleDate = 34,
    toBeDeleted = 35,
    manPartNum = 36,
    qtyToBeBuilt = 37,
    qtyRequiredByBuilds = 38,
    unit = 39,
    unitSet = 40,
    baseUnit = 41,
    purchaseUnit = 42,
    salesUnit = 43,
    shippingUnit = 44,
    dbModified = 45,
    hasAttachments = 46,
    image = 47,
    serialNumbers = 48,
    lotNumbers = 49,
    site = 54,
    barcode = 55,
    barcodeImage = 56,
    itemClass = 57,
    bins = 58,
    reorderMax = 59,
    category = 60,
};

}  // namespace ItemField

// Those that aren't registered yet. 1 when all are there, else 0.
int RegisterItemDictionaryComponents();
// Also brings the names of its fields up to date, and announces that.
void RegisterPriceLevelItemComponent();
