// The results by which the rules of items refuse a change, and those by which a save tells what it
// cleared.
#pragma once

#include "platform/basekit/result.h"

namespace ItemResult {
using Result::Code;

// Name, place and type.
inline constexpr ResultCode categoryUnusable = Code(0x80040804);
// The message leads to the parent field.
inline constexpr ResultCode parentIsBelow = Code(0x8004080C);
// Although it is about the type, the message leads to the name field.
inline constexpr ResultCode typeOfItemWithSubs = Code(0x80040811);
inline constexpr ResultCode usedTypeNeedsSingleUser = Code(0x80040832);
inline constexpr ResultCode typeHasNoSubs = Code(0x8004083A);
inline constexpr ResultCode usedItemToInventory = Code(0x8004085A);
inline constexpr ResultCode parentOfOtherType = Code(0x80040937);
// Its message comes from ItemFeature::toInventory by way of the single-user table.
// usedItemToInventory, on the other hand, has a text of its own and leads to the type field.
inline constexpr ResultCode toInventoryNeedsSingleUser = Code(0x8004093D);
inline constexpr ResultCode nameOfOtherType = Code(0x8004095C);
inline constexpr ResultCode nameOfSpecial = Code(0x8004095D);
inline constexpr ResultCode tooDeep = Code(0x80040963);
inline constexpr ResultCode nameOfOtherAssembly = Code(0x80040966);
inline constexpr ResultCode typeChangeRefused = Code(0x8004096D);
inline constexpr ResultCode assetNameExists = Code(0x8004097D);
inline constexpr ResultCode typeIsNeverSub = Code(0x80040C00);
inline constexpr ResultCode subtotalWithoutFields = Code(0x80040C2A);
inline constexpr ResultCode partNumberNotAllowed = Code(0x80043301);

// Barcodes.
inline constexpr ResultCode barcodeInvalid = Code(0x80040925);
inline constexpr ResultCode barcodeOfOtherItem = Code(0x80040926);
// ValidateBarcode gives this for a text in the form of the company's generated barcodes that does
// not parse to the item itself. An earlier yes to a barcode in use does not lift it.
inline constexpr ResultCode barcodeLooksGenerated = Code(0x80040927);
// This refusal can be overcome: ValidateBarcodeForUI turns it into a question, and
// SetBarcodeForSDK lets the caller agree beforehand. Its message needs the holder that
// ValidateBarcode has noted in the item.
inline constexpr ResultCode barcodeInUse = Code(0x80040928);

// Accounts and vendor.
inline constexpr ResultCode dateIsClosed = Code(0x8004080F);
// Stands for the expense account too. For an item that is not of the stock kind, the message is
// that of changeExpenseAccount.
inline constexpr ResultCode costAccountNeedsSingleUser = Code(0x80040939);
inline constexpr ResultCode incomeAccountNeedsSingleUser = Code(0x8004093A);
inline constexpr ResultCode assetAccountNeedsSingleUser = Code(0x8004093B);
inline constexpr ResultCode passedThruNeedsSingleUser = Code(0x8004093C);
inline constexpr ResultCode accountMissing = Code(0x80040946);
inline constexpr ResultCode expenseAccountMissing = Code(0x80040947);
inline constexpr ResultCode depositAccountMissing = Code(0x80040948);
inline constexpr ResultCode incomeAccountMissing = Code(0x80040949);
// The message leads to the inventory account, or for a fixed asset to that type's own account
// field.
inline constexpr ResultCode assetAccountMissing = Code(0x8004094A);
inline constexpr ResultCode costAccountMissing = Code(0x8004094B);
inline constexpr ResultCode depositAccountType = Code(0x8004094F);
inline constexpr ResultCode assetAccountType = Code(0x80040950);
inline constexpr ResultCode expenseAccountType = Code(0x80040951);
inline constexpr ResultCode depositToReceivable = Code(0x80040959);
inline constexpr ResultCode depositToUndeposited = Code(0x8004095A);
inline constexpr ResultCode incomeAccountType = Code(0x80040961);
inline constexpr ResultCode costAccountType = Code(0x80040962);
inline constexpr ResultCode notAVendor = Code(0x8004096F);
inline constexpr ResultCode accountChangeRefused = Code(0x80040973);

// Prices, quantities and values.
inline constexpr ResultCode valueWithoutQuantity = Code(0x80040942);
inline constexpr ResultCode quantityAndValueSigns = Code(0x80040943);
inline constexpr ResultCode wrongSign = Code(0x80040944);
inline constexpr ResultCode amountOutOfRange = Code(0x80040945);
// The text in the string list is a pattern, into which GetErrorStringForResult puts the latest
// condense date.
inline constexpr ResultCode beforeCondenseDate = Code(0x8004095E);
inline constexpr ResultCode percentageNotAllowed = Code(0x8004095F);
inline constexpr ResultCode negativeTotalValue = Code(0x80040C15);
inline constexpr ResultCode reorderPointTooHigh = Code(0x80040C27);
inline constexpr ResultCode reorderQuantityTooLow = Code(0x80040C28);
inline constexpr ResultCode negativeQuantityOnHand = Code(0x80040C29);
inline constexpr ResultCode amountTooLarge = Code(0x80041586);

// Sales taxes.
inline constexpr ResultCode notASalesTax = Code(0x80040828);
inline constexpr ResultCode unknownReturnLine = Code(0x80040934);
inline constexpr ResultCode returnLineNotSelectable = Code(0x80040935);
inline constexpr ResultCode notATaxAgency = Code(0x80040936);
inline constexpr ResultCode rateOfTaxGroup = Code(0x80040938);
inline constexpr ResultCode taxAgencyNeedsSingleUser = Code(0x8004093F);
// Has two texts: the usual one, and another for an item that ElementHasTargets says is in use.
inline constexpr ResultCode taxAgencyMissing = Code(0x8004094D);
inline constexpr ResultCode taxGroupEmpty = Code(0x8004094E);
inline constexpr ResultCode typeHasNoTaxCode = Code(0x8004095B);
inline constexpr ResultCode rateNotPercentage = Code(0x80040960);
inline constexpr ResultCode amountsCannotIncludeTax = Code(0x80040C18);
inline constexpr ResultCode typeCannotIncludeTax = Code(0x80040C19);
inline constexpr ResultCode taxAgencyOfUsedItem = Code(0x80040C1F);
inline constexpr ResultCode taxAgencyInOtherCurrency = Code(0x80040C21);

// Members and components.
inline constexpr ResultCode groupInGroup = Code(0x80040820);
inline constexpr ResultCode memberTwice = Code(0x80040821);
inline constexpr ResultCode assetInGroup = Code(0x80040831);
// ValidateComponent gives this when the candidate holds the assembly at some depth, for example
// when A would get B, B has C, and C has A.
inline constexpr ResultCode componentContainsAssembly = Code(0x80040964);
// The simpler case of the same rule: the candidate is the assembly itself.
inline constexpr ResultCode componentIsAssembly = Code(0x80040965);
inline constexpr ResultCode tooManyComponents = Code(0x80040968);
// SetComponentItem gives this for a saved item whose type can't be a component. An unsaved one is
// judged by MustBeWritten instead.
inline constexpr ResultCode componentType = Code(0x8004096E);
inline constexpr ResultCode memberHasQuantity = Code(0x80041660);

// Fixed assets.
inline constexpr ResultCode assetCostNegative = Code(0x80040975);
inline constexpr ResultCode soldBeforeBought = Code(0x80040976);
inline constexpr ResultCode textTooLong = Code(0x80040977);
inline constexpr ResultCode purchaseDescriptionMissing = Code(0x80040978);
inline constexpr ResultCode purchaseDateMissing = Code(0x80040979);
inline constexpr ResultCode saleDescriptionMissing = Code(0x8004097A);
inline constexpr ResultCode saleDateMissing = Code(0x8004097B);

// Merges.
inline constexpr ResultCode mergeOfCondensed = Code(0x80040C13);
inline constexpr ResultCode mergeOfOtherTaxSide = Code(0x80040C1A);
inline constexpr ResultCode mergeOfOtherTaxSettings = Code(0x80040C1B);
inline constexpr ResultCode mergeOfTaxGroup = Code(0x80040C20);
inline constexpr ResultCode mergeOfSerialNumbers = Code(0x80040C26);
inline constexpr ResultCode mergeOfOtherUnits = Code(0x80040C67);

// A question was declined.
inline constexpr ResultCode incomeAccountChangeDeclined = Code(0x80040952);
// If the item has noted a last failure, that text is shown in place of the one in the table.
inline constexpr ResultCode expenseAccountChangeDeclined = Code(0x80040953);
inline constexpr ResultCode taxAgencyChangeDeclined = Code(0x80040C68);
// This code and the four below have no row in the table of messages, unlike the three above.
// GetErrorStringForResult returns false for them unless an earlier source answers.
inline constexpr ResultCode priceBelowCostDeclined = Code(0x80040969);
inline constexpr ResultCode toServiceDeclined = Code(0x80040970);
inline constexpr ResultCode toInventoryDeclined = Code(0x80040971);
inline constexpr ResultCode toAssemblyDeclined = Code(0x80040972);
inline constexpr ResultCode priceKindChangeDeclined = Code(0x80040974);

// The first custom field; the others follow it.
inline constexpr ResultCode customFieldInvalid = Code(0x8004391E);
// This is 45 above customFieldInvalid (0x4B - 0x1E), so the two ranges stay apart as long as there
// are no more than 45 custom fields. With more, a missing value would be reported as an invalid
// one.
inline constexpr ResultCode customFieldMissing = Code(0x8004394B);
}  // namespace ItemResult

// What can be done to an item only while nobody else has the company file open.
namespace ItemFeature {
// The numbers are handed on to ASingleUserOnlyFeature, which finds the message by them, so they
// are written out and have gaps. A new feature must not renumber the others.
enum Feature : int {
    toInventory = 23,
    changeIncomeAccount = 24,
    changeCostAccount = 25,
    changeTaxAgency = 26,
    changeUsedType = 36,
    changeAssetAccount = 38,
    changeUsedItem = 40,
    // Not in the table of single-user results: GetErrorStringForResult puts it in the place of
    // changeCostAccount.
    changeExpenseAccount = 44,
    changePassedThru = 49,
};
bool IsRefused(Feature feature);
}  // namespace ItemFeature

// What the other modules are asked about an item, beside what they are asked about any element.
namespace ItemApproval {
enum Action : std::int32_t {
    defineCustomFields = 12,
    customValueOfNew = 13,
    replaceExpenseAccount = 24,
    replaceIncomeAccount = 25,
};
}

// Successes: the item's type has no use for the field, which held something.
namespace ItemCleared {
// The enum is based on ResultCode, so a field can be returned as a result as it stands. Unlike the
// refusals, which start with 0x8004, these values have the top bit clear.
enum Field : ResultCode {
    salesPrice = 0x40C01,
    postAccnt = 0x40C02,
    cogsAccnt = 0x40C03,
    unitCost = 0x40C04,
    prefVendor = 0x40C05,
    purchaseDesc = 0x40C06,
    qtyOnOrder = 0x40C07,
    qtyOnSalesOrder = 0x40C08,
    qtyOnHand = 0x40C09,
    valOnHand = 0x40C0A,
    invAccnt = 0x40C0B,
    openingQtyDate = 0x40C0C,
    reorderPoint = 0x40C0D,
    paymentMethod = 0x40C0E,
    assemblyBuildPoint = 0x40C0F,
    taxAgency = 0x40C10,
    salesTaxCode = 0x40C11,
    customFields = 0x40C12,
    // The low digits share one series with ItemResult, where 0C13, 0C15, 0C18 and others are
    // refusals. That explains the gaps, and a new value should be free in both places.
    qtyToBeBuilt = 0x40C16,
    qtyRequiredByBuilds = 0x40C17,
    unitSet = 0x40C1D,
};
}  // namespace ItemCleared
