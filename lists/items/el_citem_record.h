// The data of an item: its record, as the company file holds it, and its row in the list cache. One
// record serves all types of items; the type decides which fields mean anything. The record's
// parent and lines follow the element class, in el_citem.h.
#pragma once

#include <cstddef>
#include <cstdint>

#include "frame/record_operations.h"
#include "platform/basekit/quantities.h"
#include "platform/entrymill/item_types.h"
#include "platform/rollbook/row_text.h"
#include "platform/toolbench/dates.h"

namespace OvEnumerations {

// The items that play a fixed role for the rest of the application.
enum SpecialItemType : std::int32_t {
    SPECIAL_ITEM_NONE = 0,
    SPECIAL_ITEM_GROUP = 1,
    SPECIAL_ITEM_SUBTOTAL = 3,
    SPECIAL_ITEM_FINANCE_CHARGE = 5,
};

// Where the money of a payment item goes.
enum DepositTypeType : std::int32_t { DEPOSIT_UNDEPOSITED = 0, DEPOSIT_TO_ACCOUNT = 1 };

}  // namespace OvEnumerations

// How the cost of an assembly is kept.
enum AssemblyItemCostType : std::int16_t {
    assemblyCostAsCompany = 0,
    assemblyCostEntered = 1,
    assemblyCostOfComponents = 2,
};

// An item's rules for serial and lot numbers. Each may be left to the company's preferences.
enum ItemSerialNumberWarningType : std::int32_t {
    serialWarnAsCompany = 0,
    serialDontWarn = 1,
    serialWarn = 2,
    serialRefuse = 3,  // duplicates only
};
enum ItemSerialNumberMandatoryType : std::int16_t {
    serialMandatoryAsCompany = -1,
    serialOptional = 0,
    serialMandatory = 1,
};
enum ItemSnLotNumberEnabledType : std::int16_t {
    serialTrackedAsCompany = -1,
    serialNotTracked = 0,
    serialTracked = 1,
};
// What an empty number leads to; it follows from the two settings above.
enum ItemSerialNumberValueType : std::int32_t {
    emptySerialRefused = 0,
    emptySerialWarned = 1,
    emptySerialAccepted = 2,
};
enum ItemExpirationDateStateType : std::int32_t {
    expirationAsCompany = -1,
    expirationOff = 0,
    expirationOn = 1,
    emptyExpirationRefused = 2,
    emptyExpirationWarned = 3,
    emptyExpirationAccepted = 4,
};

// What a drop-down of such rules is about.
enum ItemSerialNumberWarningCategory : std::int32_t {
    serialIsBlank = 0,
    serialIsDuplicate = 1,
    serialDoesNotExist = 2,
    serialYesOrNo = 3,
};

inline constexpr int TOT_ITEM_CUSTOM_FIELDS = 15;

// The columns that a subtotal item adds up. Custom fields have the bits from the last one on.
enum SubTotalField : std::uint32_t {
    subTotalAmount = 1,
    subTotalQuantity = 2,
    subTotalPrice = 4,
    subTotalCost = 8,
    subTotalFirstCustomField = 16,
};

// The record number of the pseudo item that ends a group on a form.
inline constexpr int groupEndRecNum = 0x7FFFFC18;

// Values that are nothing: those that nobody entered differ from zero.
namespace ItemAmounts {
inline constexpr BalType zeroQuantity{BalType::blank | BalType::quantity, {}};
inline constexpr BalType zeroPercent{zeroQuantity.flags | BalType::percentage, {}};
inline constexpr BalType noQuantity = refBalEmptyQty;
constexpr bool IsEntered(const BalType& amount) { return !(amount.flags & BalType::neverSet); }
// Where a quantity multiplies, one that nobody entered counts as one.
inline BalType OneUnlessEntered(const BalType& quantity) {
    return IsEntered(quantity) ? quantity : QntyCreate(BalType::positive, 1, 0);
}
inline BalType Times(const BalType& cost, const BalType& quantity) {
    return BalMultiply(cost, Bal2Qnty(OneUnlessEntered(quantity)));
}
}  // namespace ItemAmounts

struct ItemFields {
    char name[32] = {};
    char longDesc[4096] = {};  // on sales forms
    char purchaseDesc[4096] = {};
    std::uint16_t histDiskSize = 0;
    DateType32 latestTargDate;
    std::uint32_t latestTargNum = 0;
    char listIdent[65] = {};
    char externalIdent[65] = {};
    std::uint8_t isAmountInclTax = 0;
    std::uint8_t isUsedOnPurchTrans = 0;
    std::int16_t salesTaxReturnLine = 0;
    char custFieldData[TOT_ITEM_CUSTOM_FIELDS][31] = {};
    std::int16_t subCount = 0;  // of its members or components
    OvEnumerations::ItemTypeType type = OvEnumerations::ITEM_SERVICE;
    OvEnumerations::SpecialItemType special = OvEnumerations::SPECIAL_ITEM_NONE;
    std::int16_t subLevel = 0;
    std::uint8_t legacyTaxable = 0;  // of files from before the sales tax codes
    std::uint8_t printSubs = 0;
    std::uint8_t isGroup = 0;
    std::uint8_t isPassedThru = 0;
    std::uint8_t deleted = 0;
    std::uint8_t hidden = 0;
    std::uint8_t wasImported = 0;
    std::uint8_t isSub = 0;  // never stored: whether there is a parent
    std::uint8_t toBeDeleted = 0;
    OvEnumerations::DepositTypeType depositType = OvEnumerations::DEPOSIT_UNDEPOSITED;
    DateType32 openingQtyDate = GetSystemDate();

    // Of a fixed asset.
    std::uint8_t isAssetNew = 1;
    char poNum[31] = {};
    char serialNum[31] = {};
    DateType32 warrantyExp;
    char location[51] = {};
    char vendorMfg[51] = {};
    char assetDescription[51] = {};
    DateType32 saleDate;
    char notes[4096] = {};
    char assetNum[11] = {};
    DateType32 purchaseDate;

    char manPartNum[32] = {};
    char barcode[76] = {};
    std::int16_t delCount = 0;
    std::int32_t timeStamp = 0;
    std::int32_t modTimeStamp = 0;

    BalType salesPrice;  // of a sales tax its rate
    BalType unitCost;
    BalType qtyOnOrder;
    BalType qtyOnSalesOrder = ItemAmounts::noQuantity;
    BalType qtyToBeBuilt = ItemAmounts::noQuantity;
    BalType qtyRequiredByBuilds = ItemAmounts::noQuantity;
    BalType qtyOnHand;
    BalType valOnHand;
    BalType landedCost;
    BalType avgCost;
    BalType reorderPoint;
    BalType reorderInventoryQnty;
    BalType assemblyBuildPoint;
    BalType reorderAssemblyQnty;
    BalType grossSalesPrice;
    BalType grossUnitCost;
    BalType saleExpense;
    BalType costBasis = noAmount;
    BalType accDepr = noAmount;
    BalType unrecBasis = noAmount;

    std::int32_t transactionCount = 0;
    std::uint8_t variableFieldsUpdated = 0;
    std::uint8_t internalFieldsUpdated = 0;

    // Record numbers in other lists.
    std::int32_t postAccnt = 0;
    std::int32_t invAccnt = 0;
    std::int32_t cogsAccnt = 0;
    std::int32_t unitSet = 0;
    std::int32_t prefVendor = 0;
    std::int32_t taxAgency = 0;
    std::int32_t paymentMethod = 0;
    std::int32_t itemClass = 0;
    std::int32_t salesTaxCode = 0;
    std::int32_t purchTaxCode = 0;
    std::int32_t category = 0;

    std::uint8_t hasAttachments = 0;
    BalType markup;
    // Three digits: what follows a new cost, what follows a new price, and the kind of the markup.
    std::int16_t markupAction = 0;
    ItemSerialNumberWarningType serialBlankWarn = serialWarnAsCompany;
    ItemSerialNumberWarningType serialDuplicateWarn = serialWarnAsCompany;
    ItemSerialNumberWarningType serialNotExistWarn = serialWarnAsCompany;
    ItemSerialNumberMandatoryType serialLotMandatory = serialMandatoryAsCompany;
    ItemSnLotNumberEnabledType serialLotEnabled = serialTrackedAsCompany;
    ItemExpirationDateStateType expirationDateState = expirationAsCompany;
    BalType beforeOverrideUnitCost;
    AssemblyItemCostType prefCostOverride = assemblyCostAsCompany;
    std::int16_t prefAssemblyMarkup = 0;  // 0 as the company, 1 the price follows the cost
    std::uint32_t subTotalFields = subTotalAmount;
    std::uint32_t subTotalFieldsMultiplier = 0;
};

struct ItemType;
template <>
struct PlainPart<ItemType> {
    using Type = ItemFields;
};

// A line of a group or of a sales tax group.
struct GroupMember {
    std::int32_t item = 0;
    BalType quantity = ItemAmounts::noQuantity;
    std::int32_t unit = 0;
};

struct ItemQtyEntry {
    std::int32_t recNum = 0;
    BalType quantity;
};

struct ItemListTag {
    EdListItemHdrTag header;
    std::uint32_t type : 4;
    std::uint32_t special : 3;
    std::uint32_t : 1;
    std::uint32_t printSubs : 1;
    std::uint32_t isGroup : 1;
    std::uint32_t isPassedThru : 1;
    std::uint32_t depositType : 1;
    RowText<32> name;
    void* reserved48;
    RowText<4096> longDesc;
    std::int32_t postAccnt;
    std::int32_t invAccnt;
    std::int32_t cogsAccnt;
    std::int32_t itemClass;
    BalType salesPrice;
    BalType markup;
    BalType qtyOnHand;
    BalType landedCost;
    BalType reorderPoint;
    BalType reorderInventoryQnty;
    BalType assemblyBuildPoint;
    BalType reorderAssemblyQnty;
    BalType qtyOnOrder;
    BalType qtyOnSalesOrder;
    BalType qtyToBeBuilt;
    BalType qtyRequiredByBuilds;
    DateType32 purchaseDate;
    RowText<4096> purchaseDesc;
    void* reserved200;
    RowText<11> assetNum;
    BalType unitCost;
    std::int32_t salesTaxCode;
    std::int32_t purchTaxCode;
    std::int32_t paymentMethod;
    std::int32_t taxAgency;
    std::int32_t prefVendor;
    std::uint8_t wasImported;
    std::uint8_t isAssetNew;
    std::uint8_t isAmountInclTax;
    std::uint8_t isUsedOnPurchTrans;
    BalType grossSalesPrice;
    BalType grossUnitCost;
    std::int16_t salesTaxReturnLine;
    BalType costBasis;
    BalType accDepr;
    BalType unrecBasis;
    DateType32 saleDate;
    RowText<51> location;
    RowText<51> assetDescription;
    BalType avgCost;
    RowText<4096> notes;
    RowText<31> poNum;
    BalType saleExpense;
    RowText<31> serialNum;
    std::int16_t subCount;
    RowText<51> vendorMfg;
    DateType32 warrantyExp;
    RowText<32> manPartNum;
    std::int32_t unitSet;
    std::uint8_t hasAttachments;
    std::int16_t markupAction;
    ItemSerialNumberWarningType serialBlankWarn;
    ItemSerialNumberWarningType serialDuplicateWarn;
    ItemSerialNumberWarningType serialNotExistWarn;
    ItemSerialNumberMandatoryType serialLotMandatory;
    ItemSnLotNumberEnabledType serialLotEnabled;
    ItemExpirationDateStateType expirationDateState;
    std::int32_t category;
    std::int32_t dbModified;
    RowText<65> externalIdent;
    RowText<76> barcode;
    BalType beforeOverrideUnitCost;
    AssemblyItemCostType prefCostOverride;
    std::int16_t prefAssemblyMarkup;
    std::uint32_t subTotalFields;
    std::uint32_t subTotalFieldsMultiplier;
    void* dictionaryCache;  // new members go before it
};
// What the dictionary keeps for an element hangs on the last member (CElComponent).
static_assert(offsetof(ItemListTag, dictionaryCache) == sizeof(ItemListTag) - sizeof(void*));
static_assert(sizeof(ItemListTag) == 496 && offsetof(ItemListTag, name) == 40 &&
              offsetof(ItemListTag, purchaseDate) == 188 &&
              offsetof(ItemListTag, saleDate) == 300 && offsetof(ItemListTag, unitSet) == 408 &&
              offsetof(ItemListTag, category) == 436 &&
              offsetof(ItemListTag, subTotalFields) == 480);
