// Items: what a business buys and sells, and the lines that a sales form needs besides, such as
// subtotals, discounts and sales taxes. An item can be part of another; groups have members and
// assemblies have components.
#pragma once

#include <map>
#include <optional>

#include "frame/identifiers.h"
#include "frame/registry.h"
#include "frame/tree_list.h"
#include "lists/items/el_citem_codes.h"
#include "lists/items/el_citem_components.h"
#include "lists/items/el_citem_kinds.h"
#include "lists/items/el_citem_objects.h"
#include "lists/items/el_citem_record.h"

DECLARE_ELEMENT_CLASS(CAccnt);
DECLARE_ELEMENT_CLASS(CCategory);
DECLARE_ELEMENT_CLASS(CClass);
DECLARE_ELEMENT_CLASS(CName);
DECLARE_ELEMENT_CLASS(CPayMeth);
DECLARE_ELEMENT_CLASS(CSalesTaxCode);
DECLARE_ELEMENT_CLASS(CUnit);

class CBillingRateLevel;
class CCurrency;
class CItemEditStateType;
class CPriceLevel;
class CSite;
class EdListWriteLockList;
class ItemInventorySiteInfoRow;
class ItemPrefWatcher;
class ItemQtyDiscountData;
class UOMComboBox;
class UOMSetComboBox;
enum FormEventType : std::int32_t;
struct FormBinding;
struct ItemHistOutputs;
struct ItemPendingWork;
struct ItemSiteDataNeedType;
struct ItemSiteDataType;
struct PickListTag;
struct rsbLine;

namespace DQE {
class IDBResultSetRow;
}

class CustomFieldComboBox;
namespace OvEnumerations {
enum SpecialActionType : std::int32_t;
enum StandardReportType : std::int32_t;
}  // namespace OvEnumerations

class CItem : public TreeElement<SmallListElement<CItem, ItemType, ItemListTag, GetItemListPtr>> {
  public:
    using ItemTypeType = OvEnumerations::ItemTypeType;

    explicit CItem(FeatureType feature = featurePlain) : TreeElement(feature) {}
    CItem(int recNum, FeatureType feature) : CItem(recNum, nullptr, feature) {}
    CItem(int recNum, EDLConfirm* confirm, FeatureType feature);
    // The special item, which is made when the company doesn't have it yet.
    CItem(OvEnumerations::SpecialItemType special, FeatureType feature);
    CItem(const CItem& other) : TreeElement(other) { SetUpGroupEnd(); }
    CItem& operator=(const CItem&) = default;
    ~CItem() override;

    static const SmallListInfo info;
    static constexpr TreeInfo tree{.subField = ItemForm::isSubBox,
                                   .parentField = ItemForm::parentField,
                                   .tooDeepWarning = 314,
                                   .tooDeep = ItemResult::tooDeep,
                                   .parentIsBelow = ItemResult::parentIsBelow,
                                   .noSuchParent = 49,
                                   .parentIsBelowText = 239,
                                   .moveTooDeepWarning = 315};
    static constexpr int attributesOf = 16;
    static const NamedIn<TargType> inTarg;
    static constexpr char holderCheck[] = "m_pItem != 0";

    // -- What the item is, and where it stands

    LIST_PARENT_WITH_OWN_RULE(IsSubItem, IsSubItemBinder);
    bool HasAParent() const { return ReadRecNum(placeOfParent) != 0; }
    bool CanElementHaveSubs(long& reason) const override;
    CanMoveElementType CanMoveElement() const override;

    FIELD_PLACE(Type, type);
    FIELD_GETTER(Type);
    // An inventory part that becomes an assembly is built when it would have been ordered, and a
    // type that comes back brings its quantities.
    FIELD_OWN_SETTER(Type);
    FIELD_VALIDATOR(Type, CheckType);
    // The same for a person, who is asked before an item comes to be kept in stock.
    virtual ResultCode OnValidateType(ItemTypeType type);
    FIELD_LISTENERS(Type);
    FIELD_BINDER(Type, ItemTypeBinder, OnValidateType);
    LISTENERS_ALSO_NAMED(Type, ItemType);
    short GetAbstractType() const override { return static_cast<short>(GetType()); }
    ResultCode SetAbstractType(short type) override {
        return SetType(static_cast<ItemTypeType>(type));
    }
    short GetView() const override { return static_cast<short>(GetAbstractType() + 1); }
    bool CompareView(short view) const override;
    // Also gives a new item what one of that type begins with.
    void SetTypeFromView(short view) override;
    // Whether its type has the trait, see el_citem_kinds.h.
    bool Has(ItemKind::Trait trait) const { return ItemKind::Has(GetType(), trait); }
    // Good until the next call.
    virtual const char* GetTypeAbbreviation() const;
    // Whether the type may change without more ado.
    bool CanChangeType(ItemTypeType type) const;
    static bool IsInventoryOrAssembly(ItemTypeType type);
    bool IsInventoryOrAssembly() const { return IsInventoryOrAssembly(GetType()); }
    static bool AllowedToChangeToInventoryOrAssembly(ItemTypeType type);
    bool AllowedToChangeToInventoryOrAssembly() const {
        return AllowedToChangeToInventoryOrAssembly(GetType());
    }
    bool IsEmptyItem() const { return GetRecNum() == 0; }
    bool IsGroupEnd() const { return GetRecNum() == groupEndRecNum; }

    OvEnumerations::SpecialItemType GetSpecial() const { return Read(PLACE_OF(special)); }
    void InternalSetSpecial(OvEnumerations::SpecialItemType special);
    bool IsSpecialRecord() const override { return GetSpecial() != 0; }
    bool IsSpecial(OvEnumerations::SpecialItemType special) const {
        return !GetDeleted() && GetSpecial() == special;
    }
    enum FindSpecialItemReturnCode {
        specialNotFound = 0,
        specialFound = 1,
        specialCreated = 2,
        specialIdentExists = 3,
        specialBarcodeInUse = 4,
        specialBarcodeInvalid = 5,
        specialBarcodeOfOtherItem = 6,
        specialBarcodeLooksGenerated = 7,
    };
    // Binds the element to the special item. One that is made gets the external identifier and the
    // barcode, which may be empty; `takesBarcode` is as for SetBarcodeForSDK.
    FindSpecialItemReturnCode FindSpecial(OvEnumerations::SpecialItemType special,
                                          OvEnumerations::SpecialActionType action,
                                          const Util::TString& externalIdent = {},
                                          const Util::TString& barcode = {},
                                          bool takesBarcode = false);
    // Special items don't count.
    static int GetMaxNumOfRecs(const CAbstractEdListElement* element);

    // Read from the list cache, an item without a category is in the default one.
    REFERENCE_PLACE(Category, CCategory, category);
    virtual const CCategory& GetCategory() const;
    FIELD_SETTER(Category);
    FIELD_VALIDATOR(Category, CheckCategory);
    FIELD_LISTENERS(Category);
    FIELD_BINDER(Category, CategoryBinder, ValidateCategory);
    // For a new item without one, where the company uses categories.
    virtual ResultCode SetDefaultCategory();
    LIST_REFERENCE(Class, CClass, itemClass, ClassBinder, AnyValue);
    FIELD_ALSO_NAMED(Class, ClassField);

    // -- Descriptions and identifiers

    LIST_FIELD(LongDesc, longDesc, DescriptionBinder, CheckDescription);
    LISTENERS_ALSO_NAMED(LongDesc, Desc);
    void AdviseLongDescc(CBFunctor0 listener) { AdviseLongDesc(listener); }
    // At most 21 characters, without line breaks. Good until the next call.
    const char (&GetShortDesc() const)[22];
    // What has no purchase side of its own is bought under its sales description.
    FIELD_PLACE(PurchaseDesc, purchaseDesc);
    virtual const char (&GetPurchaseDesc() const)[4096];
    virtual const char (&GetActualPurchaseDesc() const)[4096] { return Read(placeOfPurchaseDesc); }
    FIELD_SETTER(PurchaseDesc);
    FIELD_VALIDATOR(PurchaseDesc, CheckDescription);
    FIELD_LISTENERS(PurchaseDesc);
    void AdvisePurchaseDescc(CBFunctor0 listener) { AdvisePurchaseDesc(listener); }
    FIELD_BINDER(PurchaseDesc, PurchaseDescriptionBinder, ValidatePurchaseDesc);
    // What doesn't fit is cut. A buffer that comes without a size has descNameSize bytes.
    static constexpr std::size_t descNameSize = 4140;
    void GetDescName(EdlistShowNameTag show, char* buffer, std::size_t size) const;
    void GetDescName(EdlistShowNameTag show, char* buffer) const override {
        GetDescName(show, buffer, descNameSize);
    }

    LIST_FIELD(ManPartNum, manPartNum, ManPartNumBinder, CheckManPartNum);
    FIELD_PLACE(Barcode, barcode, .With(FieldPlace::silent));
    FIELD_GETTER(Barcode);
    virtual ResultCode ValidateBarcode(BarcodeGiven barcode);
    // Asks a person whether a barcode shall be taken from the element that has it.
    virtual ResultCode ValidateBarcodeForUI(BarcodeGiven barcode);
    virtual ResultCode SetBarcode(BarcodeGiven barcode, CBFunctor0 = {});
    // With `takesIt` the barcode is taken from another element without a question.
    virtual ResultCode SetBarcodeForSDK(BarcodeGiven barcode, bool takesIt, CBFunctor0 = {});
    // `recNum` is 0 when no item has it. Answers 1 for a text of nothing but blanks.
    virtual ResultCode FindItemUsingBarCode(const char* barcode, int& recNum, CBFunctor0 = {});
    template <class Self = CItem>
    auto* BarcodeItemBinder() const {
        return MakeBinder(static_cast<const Self*>(this), &Self::SetBarcode, &Self::GetBarcode,
                          &Self::ValidateBarcodeForUI);
    }
    virtual ResultCode SetBarcodeAfterValidation(BarcodeGiven barcode, CBFunctor0 sender = {}) {
        return Write(placeOfBarcode, barcode, sender);
    }
    FIELD_PLACE(CustFieldData, custFieldData, .With(FieldPlace::silent));
    INDEXED_GETTER(CustFieldData);
    INDEXED_SETTER(CustFieldData);
    INDEXED_VALIDATOR(CustFieldData, CheckCustFieldData);
    ResultCode ValidateRequiredCustomFields();
    // The dialog with the values, over the item's form.
    void ShowCustomFields(FormWinTag* form);
    // Stays with the item. Null for an index that no field has.
    CustomFieldComboBox* GetCustomFieldCombo(int index);
    // Whether that dialog says at once which value is missing.
    bool GetValidateCustomFieldsOnCreate() const { return m_edit.checksCustomFields; }
    void SetValidateCustomFieldsOnCreate(bool checks) { m_edit.checksCustomFields = checks; }

    LIST_IDENTIFIERS();
    unsigned char GetWasImported() const { return Read(PLACE_OF(wasImported)); }
    ResultCode SetWasImported(unsigned char was) { return Write(PLACE_OF(wasImported), was); }
    bool GetHasAttachments() const override { return Read(PLACE_OF(hasAttachments)); }
    void SetHasAttachments(bool has) override;

    // -- Accounts, vendor and unit

    // Of the income; of a sales tax where it is collected, of a payment where it is deposited.
    LIST_REFERENCE(PostAccnt, CAccnt, postAccnt, PostingAccountBinder, CheckPostAccnt);
    LISTENERS_ALSO_NAMED(PostAccnt, PostingAccnt);
    virtual ResultCode ValidatePostingAccntType(const CAccnt& account) const;
    virtual ResultCode ValidateItemPaymentPostAccnt(const CAccnt& account) const;
    // Answer in advance whether existing transactions follow a changed account.
    virtual ResultCode SetApplyPostAccountModToExistingTxns(bool follow);
    virtual ResultCode SetApplyCOGSAccountModToExistingTxns(bool follow);
    virtual ResultCode SetApplyExpenseAccountModToExistingTxns(bool follow) {
        return SetApplyCOGSAccountModToExistingTxns(follow);
    }
    LIST_REFERENCE(InvAccnt, CAccnt, invAccnt, InventoryAccountBinder, CheckInvAccnt);
    // Of an item that is passed through, the expense.
    LIST_REFERENCE(CogsAccnt, CAccnt, cogsAccnt, CogsAccountBinder, CheckCogsAccnt);
    LIST_FIELD(IsPassedThru, isPassedThru, IsPassedThruBinder, CheckIsPassedThru);
    LIST_REFERENCE(PrefVendor, CName, prefVendor, PreferredVendorBinder, CheckPrefVendor);
    // The names of the item's alternate vendors, with commas between them.
    static Util::TString GetAltVendorsString(int recNum);
    REFERENCE_PLACE(UnitSet, CUnit, unitSet);
    FIELD_GETTER(UnitSet);
    FIELD_SETTER(UnitSet);
    virtual ResultCode ValidateUnitSet(const CUnit& unitSet);
    FIELD_LISTENERS(UnitSet);
    // The set in words, and the unit that a price or cost is for; each is good until its next call.
    virtual const Util::TString& GetUnitSetString() const;
    virtual const Util::TString& GetSaleUnitString() const;
    const Util::TString& GetCostUnitString() const;
    const Util::TString& GetLandedCostUnitString() const;
    UNSTORED_PLACE(SaleUnit);
    CSimpleAdvisorSite* GetSaleUnitNotificationList() { return GetListeners(placeOfSaleUnit); }
    UNSTORED_PLACE(CostUnit);
    CSimpleAdvisorSite* GetCostUnitNotificationList() { return GetListeners(placeOfCostUnit); }
    LIST_REFERENCE(PaymentMethod, CPayMeth, paymentMethod, PaymentMethodBinder, AnyValue);
    LISTENERS_ALSO_NAMED(PaymentMethod, PayMeth);
    LIST_FIELD(DepositType, depositType, DepositTypeBinder, AnyValue);

    // -- Prices and costs. The gross ones include the tax, and share the listeners of the net ones.

    FIELD_PLACE(SalesPrice, salesPrice);
    FIELD_GETTER(SalesPrice);
    FIELD_SETTER(SalesPrice);
    FIELD_VALIDATOR(SalesPrice, CheckSalesPrice);
    FIELD_LISTENERS(SalesPrice);
    virtual ResultCode SetSalesPriceNoValidate(BalType price, CBFunctor0 sender = {}) {
        return Write(placeOfSalesPrice, price, sender);
    }
    virtual BalType GetGrossSalesPrice() const { return Read(PLACE_OF(grossSalesPrice)); }
    virtual ResultCode SetGrossSalesPrice(BalType price, CBFunctor0 sender = {});

    FIELD_PLACE(UnitCost, unitCost);
    FIELD_GETTER(UnitCost);
    FIELD_OWN_SETTER(UnitCost);
    FIELD_VALIDATOR(UnitCost, CheckUnitCost);
    FIELD_LISTENERS(UnitCost);
    virtual BalType GetGrossUnitCost() const { return Read(PLACE_OF(grossUnitCost)); }
    virtual ResultCode SetGrossUnitCost(BalType cost, CBFunctor0 sender = {});
    // Gross or net, as the item's amounts are entered.
    virtual BalType GetProperSalesPrice() const;
    virtual BalType GetProperUnitCost() const;
    // These keep the twin in step.
    virtual ResultCode SetProperSalesPrice(BalType price, CBFunctor0 sender = {});
    virtual ResultCode SetProperUnitCost(BalType cost, CBFunctor0 sender = {});
    ResultCode SetNetAndGrossSalesPrice(BalType net);
    ResultCode SetNetAndGrossUnitCost(BalType net);
    // For a person, who is asked about a tax rate that is unusually low.
    virtual ResultCode OnValidateSalesPrice(BalType price);

    FIELD_PLACE(Markup, markup);
    FIELD_GETTER(Markup);
    virtual ResultCode SetMarkup(BalType markup, CBFunctor0 sender = {}) {
        return SetMarkupNoValidate(markup, sender);
    }
    virtual ResultCode SetMarkupNoValidate(BalType markup, CBFunctor0 sender = {}) {
        return Write(placeOfMarkup, markup, sender);
    }
    FIELD_LISTENERS(Markup);
    virtual short GetMarkupAction() const { return Read(PLACE_OF(markupAction)); }
    virtual ResultCode SetMarkupAction(short action, CBFunctor0 sender = {});
    // From the cost and the price, in the form that the markup has.
    void UpdateMarkup();
    // Not stored. All items answer in the same place, which the next call overwrites.
    virtual const BalType& GetMargin() const;
    // Sets the markup that gives it.
    virtual ResultCode SetMargin(BalType margin, CBFunctor0 = {});
    static Util::TString FormatMarkupValue(BalType markup);
    // Tells a person why not. The lock stays until the form gives it back.
    bool AcquireWriteLockForEditMarkup(FormWinTag* form);
    // 1 a percentage, 2 an amount.
    int GetCurrentMarkupType() const;
    bool GetShowItemMarkupFields() const;
    bool GetShowItemQtyDiscountFields() const;
    FIELD_PLACE(LandedCost, landedCost);
    FIELD_GETTER(LandedCost);
    // The landed cost follows the bills, and so this changes nothing.
    virtual ResultCode SetLandedCostNoValidate(BalType, CBFunctor0 = {}) { return Result::ok; }
    FIELD_LISTENERS(LandedCost);

    // -- Prices for some customers, workers and quantities

    static bool IsPriceLevelActiveForThisItemType(ItemTypeType type);
    static bool IsPriceRuleActiveForThisItemType(ItemTypeType type);
    static bool IsBillingRateLevelActiveForThisItemType(ItemTypeType type) {
        return type == OvEnumerations::ITEM_SERVICE;
    }
    unsigned char HasPriceLevelPrices() const;
    unsigned char HasBillingRateLevelRates() const;
    // A failure takes the transaction that is open along.
    void ClearPriceLevelPrices();
    void ClearBillingRateLevelRates();
    // The sales price where the level doesn't apply; in the level's currency, if it has one.
    BalType GetSalesPriceUsingPriceLevel(const CPriceLevel* level) const;
    BalType GetSalesPriceUsingBillingRateLevel(const CBillingRateLevel* level) const;
    int GetTotalActivePriceLevels(const CCurrency& currency) const;
    unsigned char GetNthActivePriceLevel(CPriceLevel* level, int index,
                                         const CCurrency& currency) const;
    // The worker's billing rate under the customer's price level, in the customer's currency.
    BalType CalculateServiceItemRate(const CName& customer, const CName& worker) const;

    // Once they are marked as edited, the next save puts them in the place of the stored ones.
    std::vector<ItemQtyDiscountData>& GetQtyDiscounts();
    bool GetAreQtyDiscountsEdited() const;
    void SetAreQtyDiscountsEdited(bool edited);
    // The next save gives the stored ones the item's base unit.
    void SetIsQtyDiscountUnitChanged(bool changed);
    // How many are stored; 1 while they are edited.
    int ItemHasQtyDiscountRecords() const;
    // These change all of the item's rules, or none and LastFailure says why.
    unsigned char DeleteExistingQtyDiscountPriceRules();
    [[nodiscard]] bool SaveQtyDiscountPriceRules(std::vector<ItemQtyDiscountData>& entries);
    [[nodiscard]] bool UpdateQtyDiscountUOMOnDisk(int unitRecNum);

    // -- Sales taxes

    // A new code changes the twin of the amount that is entered.
    REFERENCE_PLACE(SalesTaxCode, CSalesTaxCode, salesTaxCode);
    FIELD_ALL_BUT_SETTER(SalesTaxCode, SalesTaxCodeBinder, CheckTaxCode);
    FIELD_OWN_SETTER(SalesTaxCode);
    REFERENCE_PLACE(PurchTaxCode, CSalesTaxCode, purchTaxCode);
    FIELD_ALL_BUT_SETTER(PurchTaxCode, PurchTaxCodeBinder, CheckTaxCode);
    FIELD_OWN_SETTER(PurchTaxCode);
    bool UsesSalesTaxCodes() const;
    unsigned char GetTaxable() const;
    // Gives it the company's usual code for what is taxed, or for what isn't.
    ResultCode SetTaxable(unsigned char taxable);
    LIST_REFERENCE(TaxAgency, CName, taxAgency, TaxAgencyBinder, CheckTaxAgency);
    // Writes anew what follows from a tax, a code or an agency that has changed.
    static Util::Status FollowTaxesOf(const CAbstractEdListElement& changed);
    LIST_FIELD(IsAmountInclTax, isAmountInclTax, IsAmountInclTaxBinder, CheckIsAmountInclTax);
    LIST_FIELD(IsUsedOnPurchTrans, isUsedOnPurchTrans, IsUsedOnPurchTransBinder, AnyValue);
    LIST_FIELD(SalesTaxReturnLine, salesTaxReturnLine, SalesTaxReturnLineBinder,
               CheckSalesTaxReturnLine);
    unsigned char RequireSalesTaxLines() const;
    // Of the agency's return. An item that needs a line and has none gets the first.
    ResultCode BuildSalesTaxLinePickList(std::unique_ptr<PickListTag>& list);

    // -- Inventory

    // These follow the transactions.
    LIST_INTERNAL_FIELD(QtyOnHand, qtyOnHand);
    LIST_INTERNAL_FIELD(ValOnHand, valOnHand);
    LIST_INTERNAL_FIELD(AvgCost, avgCost);
    LIST_INTERNAL_FIELD(QtyOnOrder, qtyOnOrder);
    LIST_INTERNAL_FIELD(QtyOnSalesOrder, qtyOnSalesOrder);
    LIST_INTERNAL_FIELD(QtyToBeBuiltByPendingBuildTxns, qtyToBeBuilt);
    LIST_INTERNAL_FIELD(QtyRequiredByPendingBuildTxns, qtyRequiredByBuilds);
    LIST_INTERNAL_FIELD(HistDiskSize, histDiskSize);
    LIST_INTERNAL_FIELD(LatestTargDate, latestTargDate);
    LIST_INTERNAL_FIELD(LatestTargNum, latestTargNum);
    BalType GetAverageCost() const { return Qnty2Bal(GetAvgCost()); }
    // On hand, and neither sold nor needed for a build.
    BalType GetQtyAvailable() const;
    // From the lines up to the day.
    ResultCode GetInvInfo(const DateType32& date, const ItemHistOutputs& outputs) const;
    ResultCode GetInvInfoPerSite(const ItemSiteDataNeedType& need, const CSite& site,
                                 const DateType32& date, ItemSiteDataType& found) const;
    unsigned char AllChildrenHaveZeroQtyOnHand() const;
    // Takes over what follows the transactions from the file.
    void VerifyUpdateItemInventory();
    // Not without the right to, where that would change closed transactions.
    unsigned char CanChangeItemAccount(const CItem& stored) const;
    bool IsValidManPartNumType() const;
    bool IsValidManPartNumTypeForLocksValidation() const;

    // What is entered for each site. The item owns the rows until its write lock is given back, and
    // its quantity on hand is their sum. The setters answer false for a site without a row.
    void AddItemSiteRow(ItemInventorySiteInfoRow* row);
    ItemInventorySiteInfoRow* GetItemSiteRow(int site) const;
    const std::vector<std::unique_ptr<ItemInventorySiteInfoRow>>& GetItemSiteRows() const;
    void ReCalculateQOHFromSites();
    bool SetSiteQtyOnHand(int site, const BalType& quantity);
    bool SetDefaultPurchaseBin(int site, const CSite& bin);
    bool SetDefaultSalesBin(int site, const CSite& bin);
    unsigned char GetIsItemSiteInfoEdited() const { return m_own.isSiteInfoEdited; }
    void SetIsItemSiteInfoEdited(unsigned char edited) { m_own.isSiteInfoEdited = edited; }

    // The value on hand, as it is entered for a new item.
    UNSTORED_PLACE(TotalValue);
    virtual BalType GetTotalValue() const { return GetValOnHand(); }
    virtual ResultCode SetTotalValue(BalType value, CBFunctor0 sender = {});
    virtual ResultCode ValidateTotalValue(BalType value);
    FIELD_LISTENERS(TotalValue);
    FIELD_BINDER(TotalValue, TotalValueBinder, ValidateTotalValue);
    LIST_FIELD(OpeningQtyDate, openingQtyDate, OpeningQuantityDateBinder, AnyValue);

    // At the first quantity more is bought, or built, up to the second.
    LIST_FIELD(ReorderPoint, reorderPoint, ReorderPointBinder, CheckReorderPoint);
    LIST_FIELD(ReorderInventoryQnty, reorderInventoryQnty, ReorderInventoryQntyBinder,
               CheckReorderInventoryQnty);
    LIST_FIELD(AssemblyBuildPoint, assemblyBuildPoint, AssemblyBuildPointBinder, CheckBuildPoint);
    LIST_FIELD(ReorderAssemblyQnty, reorderAssemblyQnty, ReorderAssemblyQntyBinder,
               CheckReorderAssemblyQnty);
    // The second quantity that goes with the item's type. Other types ignore it, and answer 1.
    virtual BalType GetMaxReorderQnty() const;
    virtual ResultCode SetMaxReorderQnty(BalType quantity, CBFunctor0 sender = {});
    virtual ResultCode ValidateMaxReorderQnty(BalType quantity);
    virtual void AdviseMaxReorderQnty(CBFunctor0 listener);
    virtual void UnadviseMaxReorderQnty(CBFunctor0 listener);
    FIELD_BINDER(MaxReorderQnty, MaxReorderQntyBinder, ValidateMaxReorderQnty);

    // -- Serial and lot numbers. Where the item leaves a rule to the company, the getters named
    // "...Type" and those of the states answer the company's.

    LIST_FIELD(SerialNumberBlankWarn, serialBlankWarn, SerialNumberBlankWarnBinder, AnyValue);
    FIELD_PLACE(SerialNumberDuplicateWarn, serialDuplicateWarn);
    virtual ItemSerialNumberWarningType GetSerialNumberDuplicateWarn() const;
    virtual ItemSerialNumberWarningType GetSerialNumberDuplicateWarnType() const;
    static ItemSerialNumberWarningType GetSerialNumberDuplicateWarnTypeFromPref();
    FIELD_SETTER(SerialNumberDuplicateWarn);
    FIELD_VALIDATOR(SerialNumberDuplicateWarn, AnyValue);
    FIELD_LISTENERS(SerialNumberDuplicateWarn);
    FIELD_BINDER(SerialNumberDuplicateWarn, SerialNumberDuplicateWarnBinder,
                 ValidateSerialNumberDuplicateWarn);
    LIST_FIELD(SerialNumberNotExistWarn, serialNotExistWarn, SerialNumberNotExistWarnBinder,
               AnyValue);
    virtual ItemSerialNumberWarningType GetSerialNumberNotExistWarnType() const;

    ItemSerialNumberMandatoryType GetSerialLotNumberActualValue() const {
        return Read(PLACE_OF(serialLotMandatory));
    }
    virtual bool IsSerialLotNumberMandatory() const;
    virtual ItemSerialNumberMandatoryType GetSerialLotNumberMandatory() const {
        return IsSerialLotNumberMandatory() ? serialMandatory : serialOptional;
    }
    virtual ResultCode SetSerialLotNumberMandatory(ItemSerialNumberMandatoryType mandatory,
                                                   CBFunctor0 sender = {}) {
        return Write(PLACE_OF(serialLotMandatory), mandatory, sender);
    }
    virtual ItemSerialNumberValueType GetSerialNumberValueType() const;
    virtual ResultCode SetSerialNumberValueType(ItemSerialNumberValueType type, CBFunctor0 = {});

    FIELD_PLACE(SnLotNumEnabled, serialLotEnabled);
    virtual ItemSnLotNumberEnabledType GetSerialLotNumberEnabled() const;
    virtual ResultCode SetSerialLotNumberEnabled(ItemSnLotNumberEnabledType enabled,
                                                 CBFunctor0 sender = {}) {
        return Write(placeOfSnLotNumEnabled, enabled, sender);
    }
    FIELD_LISTENERS(SnLotNumEnabled);
    LISTENERS_ALSO_NAMED(SnLotNumEnabled, SnLotNumberEnabled);

    FIELD_PLACE(ExpDateBlankWarn, expirationDateState);
    ItemExpirationDateStateType GetExpirationDateStateActualValue() const {
        return Read(placeOfExpDateBlankWarn);
    }
    // Off or on.
    virtual ItemExpirationDateStateType GetExpirationDateState() const;
    virtual ItemExpirationDateStateType GetExpDateBlankWarn() const;
    static ItemExpirationDateStateType GetExpirationDateEmptyWarnFromPref();
    virtual ResultCode SetExpirationDateState(ItemExpirationDateStateType state,
                                              CBFunctor0 sender = {}) {
        return Write(placeOfExpDateBlankWarn, state, sender);
    }
    FIELD_LISTENERS(ExpDateBlankWarn);

    bool IsSnLotNumberEnabledInPref() const;
    // The numbers in stock, and the bins that hold the item; with site 0 everywhere.
    static Util::TString GetSerialNumberOrLotString(int item, int site, ItemTypeType type);
    static Util::TString GetRSBString(int item, int site, ItemTypeType type);
    BalType GetSNItemQty() const;
    unsigned char HasSerialNumbers() const;

    static std::unique_ptr<PickListTag> BuildExpDateEnablePickList();
    static std::unique_ptr<PickListTag> BuildSerialNumberWarnPickList(
        ItemSerialNumberWarningCategory category);
    static std::unique_ptr<PickListTag> BuildSerialNumberWarnRulePickList(
        ItemSerialNumberWarningCategory category);
    // The dialog of these rules, without and with those for expiration dates. Its reference value
    // is the item.
    void ShowSerialNumberWin(FormWinTag* itemForm);
    void ShowSerialLotNumberNewWin(FormWinTag* itemForm);
    static std::int64_t SerialNumberWarningProc(FormWinTag* form, FormEventType event,
                                                FormObjTag* object, short objectId,
                                                std::int64_t lData1, std::int64_t lData2);
    bool OnCreate(FormWinTag* form);
    bool OnButtonClick(FormWinTag* form, short control, long checked);
    void InitializeNewSerialLotNumberForm(FormWinTag* form);
    void EnableDisableSerialLotNumberFormObj(FormWinTag* form, short control, long checked);
    void EnableDisableExpirationDateFormObj(FormWinTag* form);
    void ResetToDefault(FormWinTag* form, short control);

    // -- Fixed assets. Only for them is a text that is too long refused; for others it is cut.

    LIST_FIELD(IsAssetNew, isAssetNew, IsAssetNewBinder, AnyValue);
    LIST_FIELD(PurchaseDate, purchaseDate, PurchaseDateBinder, CheckPurchaseDate);
    LIST_FIELD(PONum, poNum, PONumBinder, CheckAssetText);
    LISTENERS_ALSO_NAMED(PONum, PoNum);
    LIST_FIELD(SerialNum, serialNum, SerialNumBinder, CheckAssetText);
    LISTENERS_ALSO_NAMED(SerialNum, SerNum);
    LIST_FIELD(WarrantyExp, warrantyExp, WarrantyExpBinder, AnyValue);
    LIST_FIELD(Location, location, LocationBinder, CheckAssetText);
    LIST_FIELD(VendorMfg, vendorMfg, VendorMfgBinder, CheckAssetText);
    LIST_FIELD(AssetDescription, assetDescription, AssetDescriptionBinder, CheckAssetText);
    LIST_FIELD(SaleDate, saleDate, SaleDateBinder, CheckSaleDate);
    LIST_FIELD(SaleExpense, saleExpense, SaleExpenseBinder, CheckAssetAmount);
    LIST_FIELD(Notes, notes, NotesBinder, FitsOr<ItemResult::textTooLong>);
    LIST_FIELD(AssetNum, assetNum, AssetNumBinder, CheckAssetText);
    LIST_FIELD(CostBasis, costBasis, CostBasisBinder, CheckAssetAmount);
    LIST_FIELD(AccDepr, accDepr, AccDeprBinder, CheckAssetAmount);
    LIST_FIELD(UnrecBasis, unrecBasis, UnrecBasisBinder, CheckAssetAmount);

    // Whether it has an asset number, or any of the three amounts.
    unsigned char IsAssetRecordDataPresent() const;

    // Not stored: InitItemIsSold finds it out from what is known of a sale.
    UNSTORED_PLACE(IsItemSold);
    unsigned char InitItemIsSold();
    unsigned char GetIsItemSold() const { return m_own.isSold; }
    ResultCode SetIsItemSold(unsigned char isSold, CBFunctor0 sender = {});
    ResultCode ValidateIsItemSold(unsigned char) { return Result::ok; }
    FIELD_LISTENERS(IsItemSold);
    FIELD_BINDER(IsItemSold, IsItemSoldBinder, ValidateIsItemSold);
    // 1 for a new item that is entered in the list of fixed assets.
    long GetFixedAssetInitMode() const { return m_own.fixedAssetInitMode; }
    void SetFixedAssetInitMode(long mode);
    // The objects of the form that say where the asset is and what it is worth.
    void ShowAssetRecordControls(FormWinTag* form);

    // -- Subtotals: masks of SubTotalField

    std::uint32_t GetSubTotalFields() const { return Read(PLACE_OF(subTotalFields)); }
    ResultCode SetSubTotalFields(std::uint32_t fields) {
        return Write(PLACE_OF(subTotalFields), fields);
    }
    std::uint32_t GetSubTotalFieldsMultiplier() const {
        return Read(PLACE_OF(subTotalFieldsMultiplier));
    }
    ResultCode SetSubTotalFieldsMultiplier(std::uint32_t fields) {
        return Write(PLACE_OF(subTotalFieldsMultiplier), fields);
    }

    // -- Lines: the components of an assembly, the members of all other types. A line may be empty.
    // Who sets components also sets their number; members behind the last one raise it.

    static short GetMaxSubItemsOrComponents(ItemTypeType type);
    short GetSubCount() const { return Read(PLACE_OF(subCount)); }
    ResultCode SetSubCount(short count);
    // Not an edit.
    void InitializeSubCOunt(short count);
    unsigned char GetIsGroup() const;
    ResultCode SetIsGroup(unsigned char isGroup) { return Write(PLACE_OF(isGroup), isGroup); }
    LIST_FIELD(PrintSubs, printSubs, PrintSubsBinder, AnyValue);
    const CItem& GetSubItem(long index) const;
    BalType GetGroupQty(long index) const { return GetLine(index).quantity; }
    const CUnit& GetSubUnit(long index) const;
    ResultCode SetSubItem(long index, const CItem& member);
    ResultCode SetGroupQty(long index, BalType quantity);
    ResultCode SetSubUnit(long index, const CUnit& unit);

    // -- Assemblies

    short GetComponentCount() const;
    // How many of the components have a quantity.
    short GetNonNullComponentsNumber() const;
    const CItem& GetComponentItem(long index) const;
    BalType GetComponentQty(long index) const { return GetComponent(index).quantity; }
    const CUnit& GetComponentUnit(long index) const;
    ResultCode SetComponentItem(long index, const CItem& item);
    ResultCode SetComponentQty(long index, BalType quantity);
    ResultCode SetComponentUnit(long index, const CUnit& unit);
    static bool IsValidComponentTypeForAssembly(ItemTypeType type);
    bool IsValidComponentTypeForAssembly() const {
        return IsValidComponentTypeForAssembly(GetType());
    }
    // Refuses what is this assembly, or has it among its components at any depth.
    ResultCode ValidateComponent(const CItem& candidate) const;

    LIST_FIELD(PrefCostOverride, prefCostOverride, PrefCostOverrideBinder, AnyValue);
    // Whether the cost is that of the components.
    virtual bool IsCostOverridden() const;
    static bool FollowsBom(AssemblyItemCostType choice);
    static std::unique_ptr<PickListTag> BuildCostOverridePickList();
    LIST_FIELD(BeforeOverrideUnitCost, beforeOverrideUnitCost, BeforeOverrideUnitCostBinder,
               ValidateUnitCost);
    virtual short GetPrefAssemblyMarkup() const { return Read(PLACE_OF(prefAssemblyMarkup)); }
    virtual ResultCode SetPrefAssemblyMarkup(short markup, CBFunctor0 sender = {});
    // Whether the price follows the cost.
    virtual bool IsAssemblyMarkupOn() const;
    UNSTORED_PLACE(BomTotalCost);
    virtual BalType GetBomTotalCost() const;
    FIELD_LISTENERS(BomTotalCost);
    void UpdateTotalBOMCost();
    // From the components that are on hand on that day; an assembly among them counts as it is in
    // stock, not as it could be built.
    ResultCode GetAssemblyMaxQtyCanBeBuilt(const DateType32& date, BalType& maximum,
                                           unsigned char& hasNoInventoryComponents) const;
    ResultCode GetInvInfoForComponentItem(long line, const DateType32& date,
                                          const ItemHistOutputs& outputs) const;
    // For printing; the caller frees them through the memory manager. Null for a line that it
    // lacks.
    char* GetAssemblyStrings() const;
    char* GetSubAssemblyStrings(short line) const;
    // Of the components at all depths, all or none. A nested call adds them to the caller's list.
    unsigned char AcquireWriteLock4Components(LockReturnInfoType* info, unsigned char nested,
                                              EdListWriteLockList* list);
    void ReleaseWriteLock4Components();
    // Of the assemblies whose cost follows this item's, at all heights; all or none.
    bool AcquireWriteLockForUnitCostChange(LockReturnInfoType* info) override;
    void ReleaseWriteLocksForUnitCostChange();

    // -- How the edit form is laid out, see el_citem_layout.cpp

    // For the item's type and the company's preferences. `isRelayout` says that something has
    // changed in the open form.
    void SetItemFormType(FormWinTag* form, unsigned char isRelayout);
    short GetItemRectResID() const;
    // Both answer whether the field is shown.
    bool ShowHideClass(FormWinTag* form) const;
    bool ShouldShowCategory(FormWinTag* form) const;
    bool CheckIfCategoryEnabled() const;
    // The field for the type has to offer the item's own.
    void VerifyPickListForEdit(FormWinTag* form);
    // A subitem follows its parent: into its category, and in being inactive.
    void SetHiddenField(FormWinTag* form);
    void SetItemSub(FormWinTag* form, unsigned char followsHidden);

    // -- What a person does in it, see el_citem_form.cpp and el_citem_form_buttons.cpp

    void InitializeEditForm(FormWinTag* form, short view) override;
    void PrepareForNext(FormWinTag* form, int savedRecNum, short view) override;
    ResultCode FieldDataChanged(FormWinTag* form, short field) override;
    // 1 refuses the value.
    ResultCode FormValidateField(FormWinTag* form, short field, void* value,
                                 unsigned char isChanged) override;
    void OnValidateFieldFailed(short field, FormObjTag* object, ResultCode result,
                               FormWinTag* form) override;
    short ExitField(FormWinTag* form, short field, int) override;
    ResultCode FormButtonClick(FormWinTag* form, short button, short) override;
    void FormSetMenuState(SetMenuStateTag* state) override;
    bool FormDoMenuCommand(FormWinTag* form, int command) override;
    void HandleNotepad(FormWinTag* form);
    // Both are made when they are first asked for, and stay with the item.
    UOMSetComboBox* GetUnitSetCombo();
    UOMComboBox* GetTableUOMCombo();
    // Takes the watcher over.
    void SetPrefWatcher(ItemPrefWatcher* prefWatcher);
    void RemovePrefWatcher();

    // -- Menus and buttons of the list window, see el_citem_menus.cpp

    void SetPopMenuState(SetMenuStateTag* state, short view) override;
    void UserAction(short action, FormWinTag* form) override;
    unsigned char DoReport(unsigned char isOrvaReport, OvEnumerations::StandardReportType type);

    // -- For the edit form, see el_citem_controls.cpp

    // After a person has changed the field. `state` may be null; 1 says that other values changed.
    unsigned char HandleCostChange(CItemEditStateType* state);
    unsigned char HandleQntyOnHandChange(CItemEditStateType* state);
    unsigned char HandleTotalValueChange(CItemEditStateType* state);
    unsigned char HandleCogsAccntChange();

    void ShowItemMarkup(FormWinTag* form, unsigned char = 0) const;
    // Also stores the markup that it shows.
    void SetMarkupLbl(FormWinTag* form);
    void ShowItemQtyDiscount(FormWinTag* form) const;
    void QtyDiscountWarning(short message) const;
    void ShowHideTaxControls(FormWinTag* form) const;
    void EnableSalesTaxLines(FormWinTag* form) const;
    void DisableSalesTaxLines(FormWinTag* form) const;
    void RebuildSalesTaxLinePickList(FormWinTag* form);
    void ShowLandedCost(FormWinTag* form) const;
    void SetLandedcostLbl(FormWinTag* form) const;
    void ShowUnitSet(FormWinTag* form, bool& namesStockUnit) const;

    // -- The form's panel of recommended products, see el_citem_recommendations.cpp

    bool PelmarisCanRecommendType() const;
    // When the form is set up, and whenever it is laid out.
    void InitializePelmaris(FormWinTag* form);
    void ShowHidePelmaris(FormWinTag* form);
    // Has an expanded panel look at the item again.
    void UpdatePelmaris(FormWinTag* form);
    // The choice holds for all item forms, and is kept for the user.
    void ShowRecommendedProductsColapsed(FormWinTag* form);
    void ShowRecommendedProductsExpanded(FormWinTag* form);
    static void ReadRecommendationPanelPreference();
    static void SetRecommendationPanelPreference(bool collapsed);
    void CleanUpPelmaris();
    void FormClose(FormWinTag*) override { CleanUpPelmaris(); }

    // -- Binders that are no field's usual one, see el_citem_binders.cpp

    BinderOf<BalType>* SalesPriceBinder() const;
    BinderOf<BalType>* UnitCostBinder() const;
    BinderOf<const Util::TString&>* UnitSetBinder() const;
    BinderOf<const Util::TString&>* SaleUnitStringBinder() const;
    BinderOf<const Util::TString&>* CostUnitStringBinder() const;
    BinderOf<const Util::TString&>* LandedCostUnitStringBinder() const;
    BinderOf<BalType>* MarkupBinder() const;
    BinderOf<BalType>* LandedCostValueBinder() const;
    BinderOf<BalType>* AvgCostBinder() const;
    BinderOf<BalType>* QtyOnHandBinder() const;
    BinderOf<BalType>* QtyOnOrderBinder() const;
    BinderOf<BalType>* QtyOnSalesOrderBinder() const;
    BinderOf<BalType>* QtyAvailableBinder() const;
    BinderOf<BalType>* ReservedForAssembliesBinder() const;
    BinderOf<BalType>* GetBomTotalCostBinder() const;
    BinderOf<ItemSerialNumberWarningType>* SerialNumberDuplicateWarnTypeBinder() const;
    BinderOf<ItemSerialNumberWarningType>* SerialNumberNotExistWarnTypeBinder() const;
    BinderOf<ItemSerialNumberMandatoryType>* SerialLotNumberMandatoryBinder() const;
    BinderOf<ItemSerialNumberValueType>* SerialNumberValueTypeBinder() const;
    BinderOf<ItemSnLotNumberEnabledType>* IsSerialLotNumberEnabledBinder() const;
    BinderOf<ItemExpirationDateStateType>* ExpirationDateStateBinder() const;
    BinderOf<ItemExpirationDateStateType>* ExpDateBlankWarnBinder() const;

    // -- The life of the element

    void SetRecNum(int recNum) override;
    void DropChanges() override;
    void CopyFieldsFrom(const CAbstractEdListElement& other) override;
    bool SpecialSetup() override;
    // What a new item of its type begins with. Makes the inventory's accounts if it needs them.
    ResultCode InitializeListData() override;
    bool SetupOrvaAdd(char* name, short view, std::int64_t parent, EdListAddNewMiscData*) override;
    void Reinit(ELReinitType type) override;
    // What follows the transactions, and whether the item is part of another.
    static void CopyIntFields(void* to, const void* from);
    void CopyInternalFieldsFromList(void* to) override;

    // -- Edits. Their state is a CItemEditStateType; a save without one enters no opening stock,
    // and leaves the income and expense accounts of existing transactions as they are.

    void* InitEditState(std::int64_t) override;
    void ReinitEditState(void* editState, std::int64_t) override;
    void DestroyEditState(void* editState) override;
    bool IsEditDataDirty(void* editState) override;
    bool WasEditChangeMajor(void* editState) override;
    short DoubleClick(void* window, FOListColIdType* column) override;
    // Lets a person edit a member or a component.
    void EditSubItem(const CItem* line);

    ResultCode DuplicateFinish(const CAbstractEdListElement& source) override;
    bool PopupSpecialDup(short view) override;
    void PostInit(const CAbstractEdListElement* model) override;
    bool GetIsItemBeingDuplicated() const { return m_edit.isDuplicate; }
    void SetIsItemBeingDuplicated(bool is) { m_edit.isDuplicate = is; }

    // -- The rules, see el_citem_validation.cpp

    // Ends with ClearDataForType, and answers as that.
    ResultCode SetDataBeforeValidate() override;
    // Questions are put before the locks are taken; the name is looked at afterwards.
    enum PreOrPostLockValidate : std::int32_t { beforeLocks = 0, afterLocks = 1 };
    ResultCode ValidateCommon(FormWinTag* form, void* editState, PreOrPostLockValidate phase);
    ResultCode PreLockValidate(FormWinTag* form, void* editState) override;
    ResultCode Validate(FormWinTag* form, void* editState) override;
    // The same two, telling a person what is wrong.
    using TreeElement::OnPreLockValidate;
    bool OnPreLockValidate(FormWinTag* form, void* editState, unsigned char showsForm);
    ResultCode OnValidate(FormWinTag* form, void* editState, bool showsForm) override;
    void TweakFormUIOnValidateFailed(FormWinTag* form, ResultCode result) override;
    bool GetErrorStringForResult(ResultCode code, char* text, Util::TString& helpAnchor,
                                 short& focusObject) override;

    // -- The save, see el_citem_save.cpp

    bool ChangeAffectsChildren() override;
    bool AcquireWriteLock4Children(LockReturnInfoType* info) override;
    void ReleaseWriteLock4Children() override;
    bool AcquireAdditionalWriteLocks(LockReturnInfoType* info) override;
    void ReleaseAdditionalWriteLocks() override;
    bool NeedInternalLock() override { return true; }
    bool AcquireInternalLock(LockReturnInfoType* info) override;
    bool NeedInternalLocks4ElementWritten(void* editState) override;
    bool AcquireInternalLocks4ElementWritten(LockReturnInfoType* info) override;
    void ReleaseInternalLocks4ElementWritten() override;
    void ReleaseWriteLock() override;
    bool WriteAdditionalElementData(bool isNew, void* editState) override;
    void WriteExtraData() override;
    void ElementWritten(bool isNew, void* editState) override;
    void FinishSeparateEdit(FormWinTag* form, bool isNew, void* editState) override;

    // -- Use, deletion and merges. What can't be read from the file counts as a use.

    bool InUse(unsigned char showMessages) override;
    bool ElementHasTargets() const override;
    bool ElementOrSubsHaveTargets();
    // The date itself included.
    static bool HasTargetsBeforeDate(const CItem& item, DateType32 date);
    // Memorized ones too.
    virtual bool UsedInTransaction() const;
    // Whether it can be charged on as time or as an expense.
    unsigned char ItemHasTEJData() const { return GetIsPassedThru(); }
    bool CanHide() const override;
    bool Delete() override;
    CanMergeTag CanMerge(CAbstractEdListElement& target, long& reason) const override;
    bool Merge(CAbstractEdListElement& target) override;
    bool VerifyData(unsigned char* fixed, unsigned char fix, std::uint64_t size,
                    UList<VerifyIfcType>* clients) override;
    void InitRebuildRecord() override;

    // -- Rows of the list cache

    std::int64_t GetInternalDbModTimeStamp() const override;
    // Of the items in a view; 0 is all of them.
    static bool UpdateListWithInternalDbModTime(short view);
    // Fills the row of the item that an answer of the application's item query is about.
    static Util::Status PopulateCacheForRecord(const DQE::IDBResultSetRow& from);
    static void ChangeBarcodeCache(OvEnumerations::EdListTypeType edlistType, int recNum,
                                   const char* barcode);

  protected:
    void ClearSalesRelatedData();
    void DumpFields(ElementDump& dump) const override;

  private:
    friend class ItemFormButtons;
    friend class ItemFormLayout;
    friend class ItemValidation;

    // What belongs to this object: copies start without it, and an assignment leaves it.
    struct Own {
        Own() = default;
        Own(const Own&) {}
        Own& operator=(const Own&) { return *this; }

        unsigned char isSold = 0;
        long fixedAssetInitMode = 0;
        char typeAbbreviation[51] = {};
        char shortDesc[22] = {};
        Util::TString unitSetText, saleUnitText, costUnitText, landedCostUnitText;
        unsigned char isSiteInfoEdited = 0;
        std::shared_ptr<ItemPendingWork> pending;
        std::shared_ptr<void> panelModule;  // of the recommended products
        OwnedElement<CCategory> category;
        // By line, so that several can be held at a time.
        std::map<long, OwnedElement<CItem>> lineItems;
        std::map<long, OwnedElement<CUnit>> lineUnits;
    };

    // A price or a cost without and with tax.
    struct TaxTwins {
        BalType net, gross;
        bool operator==(const TaxTwins&) const = default;
    };

    // What an edit has come to know and to hold. It is neither copied nor assigned either.
    struct Edited {
        Edited() = default;
        Edited(const Edited&) {}
        Edited& operator=(const Edited&) { return *this; }

        bool isDuplicate = false;
        bool checksCustomFields = false;
        bool holdsLockForType = false;  // the internal one, until the write lock is given back
        bool isInSave = false;
        // What FollowPriceFromCode has calculated, and while the item is saved, what was there.
        std::optional<BalType> markup, markupBefore;
        std::optional<TaxTwins> prices, costs;  // when they last belonged together
        std::string acceptedBarcode;            // that shall be taken from another element
        std::string barcodeHolder;              // for the message that another element has it
        std::vector<std::shared_ptr<CAbstractEdListElement>> lockedAccounts;
        bool holdsLockForWrite = false;
        std::map<int, std::shared_ptr<CustomFieldComboBox>> customFieldCombos;
        bool isToldWhy = false;   // the person, before the refusal of a save is shown
        int unitSetOfWizard = 0;  // that the wizard which turns units on has made
        std::shared_ptr<UOMSetComboBox> unitSetCombo;
        std::shared_ptr<UOMComboBox> tableUnitCombo;
        std::shared_ptr<ItemPrefWatcher> prefWatcher;
    };

    // The objects of the form that tell of the sale of a fixed asset, and of its value.
    static void EnableSalesControls(FormWinTag* form);
    static void DisableSalesControls(FormWinTag* form);
    static void HideAssetRecordControls(FormWinTag* form);

    void SetUpGroupEnd();
    bool IsOfType(std::initializer_list<ItemTypeType> types) const;
    bool AreAmountsGross() const;
    // Writes a field whose changes concern the listeners of another.
    template <class T>
    ResultCode WriteAndTell(const PlaceOf<T>& place, T value, CSimpleAdvisorSite* listeners,
                            CBFunctor0 sender, ResultCode verdict = Result::ok) {
        return Write(place, value, sender, verdict, [&] { listeners->AdviseAllExcept(sender); });
    }

    ResultCode CheckType(ItemTypeType type);
    ResultCode CheckCategory(const CCategory& category) const;
    ResultCode CheckDescription(const FieldText<4096>& text) const;
    ResultCode CheckManPartNum(const FieldText<32>& number) const;
    ResultCode CheckCustFieldData(long index, const FieldText<31>& value);
    ResultCode CheckPostAccnt(const CAccnt& account) const;
    ResultCode CheckInvAccnt(const CAccnt& account) const;
    // Neither stock nor a cost belongs into such an account.
    static bool IsKeptForOtherUse(const CAccnt& account);
    ResultCode CheckCogsAccntType(const CAccnt& account) const;
    ResultCode CheckCogsAccnt(const CAccnt& account);
    ResultCode CheckPrefVendor(const CName& vendor) const;
    ResultCode CheckIsPassedThru(unsigned char isPassedThru) const;
    ResultCode CheckSalesPrice(const BalType& price) const;
    ResultCode CheckUnitCost(const BalType& cost) const;
    ResultCode CheckTaxCode(const CSalesTaxCode& code) const;
    ResultCode CheckIsAmountInclTax(unsigned char includesTax) const;
    ResultCode CheckReorderPoint(const BalType& point) const;
    ResultCode CheckReorderInventoryQnty(const BalType& quantity) const;
    ResultCode CheckBuildPoint(const BalType& point) const;
    ResultCode CheckReorderAssemblyQnty(const BalType& quantity) const;
    ResultCode CheckPurchaseDate(DateType32 date) const;
    ResultCode CheckSaleDate(DateType32 date) const;
    ResultCode CheckAssetAmount(const BalType& amount) const;
    template <std::size_t width>
    ResultCode CheckAssetText(const FieldText<width>& text) const {
        return GetType() == OvEnumerations::ITEM_FIXED_ASSET ? FitsOr<ItemResult::textTooLong>(text)
                                                             : Result::ok;
    }

    // Empties the fields that the type has no use for. Answers the last of them that held
    // something, as an ItemCleared::Field.
    ResultCode ClearDataForType();
    void SetTaxAccount();
    void ProposeInventoryAccounts();
    void DropLinesBehindLast();
    FindSpecialItemReturnCode CreateSpecial(OvEnumerations::SpecialItemType special,
                                            const Util::TString& externalIdent,
                                            const Util::TString& barcode, bool takesBarcode);

    // The item as the file has it, or had it before the save that is under way; null for a new one.
    const CItem* GetStoredItem() const;
    void RenewOldEditData();
    // Gives the record the form in which one of its type is stored.
    void TidyForType(const CItemEditStateType* state);
    void TidyTaxGroup();
    void TidyUnusedSides();
    Util::Status KeepPreferences();
    Util::Status CarryIntoTransactions(const CItem& before, const CItemEditStateType* state);
    // Whether its lines follow a new posting account although no edit state says so.
    bool FollowsWithoutState() const;
    Util::Status WriteBarcode(bool isNew);
    Util::Status MergeReferences(CItem& target);
    Util::Status ReplaceInLines(const CItem& source, const CItem& target);

    CComponent GetComponent(long index) const;
    CComponent GetLine(long index) const;
    ResultCode EditComponents(long index, ResultCode verdict,
                              const std::function<void(CComponentsMgr&)>& edit);
    ResultCode EditMember(long index, ResultCode verdict,
                          const std::function<void(GroupMember&)>& edit);
    // Whether what is kept beside the entries is what follows from them.
    bool HasStockOfItsLines() const;
    bool HasMarkupOfItsPrice() const;
    class Findings;
    void VerifyFigures(Findings& found);
    // At any depth, each once.
    std::vector<int> GetAllComponents() const;
    // False when this item is the assembly, or has it among its components at any depth.
    bool IsValidAssembly(int recNum) const;
    // The rate at which a member of a sales tax group is charged.
    BalType GetTaxRateFromTaxGroupSubItem(short index) const;
    BalType SumTaxRates() const;
    void RecalcGroupTaxRate();

    friend class AssemblyCosts;
    friend class WhereUsedDlg;
    void RecalcSalesPrices();
    void RecalcUnitCosts();
    BalType CalcMarkupOfChosenType() const;
    bool EntersStock(const CItemEditStateType* state) const;
    ResultCode FollowNewCost();
    ResultCode SetPriceOverCost(const BalType& markup);
    TaxTwins GetPrices() const;
    TaxTwins GetCosts() const;
    static TaxTwins Match(TaxTwins twins, bool leadsGross, const CSalesTaxCode& code, bool isSale);
    // What they have to be, by the item's codes.
    TaxTwins CalcPrices() const;
    TaxTwins CalcCosts() const;
    bool HasAmountsOfItsTaxes() const;
    // Which of the two was set alone since they belonged together, and so leads.
    enum Entered { noneAlone, onlyNet, onlyGross };
    Entered FindEntered(TaxTwins (CItem::*get)() const, const std::optional<TaxTwins>& known) const;
    void MatchPrices();
    void MatchCosts();
    void FollowPriceFromCode();
    void SettleMarkup();
    // Where a payment item's money goes, unless that is to wait among the undeposited funds.
    int FindReceiverOfDeposits() const;
    bool HasPriceOrCost() const;
    bool IsPricedBy(const CPriceLevel& level) const;
    ResultCode CheckTaxAgency(const CName& agency);
    static ResultCode CheckSalesTaxReturnLine(short number);
    void RunSerialNumberDialog(FormWinTag* itemForm, short formId,
                               const std::vector<FormBinding>& bindings);
    void InsistOnSerialNumbers(FormWinTag* form);
    // Also when the file can't be read.
    unsigned char ItemExistsOnAssemblyTrans() const;
    // True when a component at any depth is missing or contains itself, which is logged.
    bool VerifyAssemblyComponents() const;
    bool FindFaultyComponent(std::map<int, bool>& isDone) const;

    // What is written with the item, in its transaction. Those that answer nothing let that fail.
    bool HasEntriesBesideRecord() const override;
    ItemPendingWork& Pending() const;
    // Only what was entered beside the record; locks stay.
    void DropPendingEntries();
    bool WriteQtyDiscounts(bool isNew);
    // By the change of its type that is being saved.
    bool HasBecomeUnpriced() const;
    // At the end of a save; after one that failed they stay to be written.
    void ForgetSavedQtyDiscounts();
    bool WriteCostFollowers();
    bool WriteCostFollowersUnderLock();
    void WriteAssemblyData();
    // Gives the customers that have this tax the replacement, or none: all of them, or no one.
    Util::Status UpdateCustomerSalesTax(const CItem& replacement);

    static Util::Status RewriteTaxGroups();
    static Util::Status RewriteAmountsTaxedBy(const CItem& tax);
    static Util::Status RewriteAmountsWith(const CSalesTaxCode& code);

    bool LockItemSiteRows(LockReturnInfoType* info);
    void ReleaseItemSiteRows();
    void SaveItemSiteRows();
    void DropItemSiteRows();
    // Adjusts the stock on the opening day to what was entered.
    void ItemNewBal(CItemEditStateType* state);
    // For an item that has come to be kept in stock: its purchases move to the account, and what
    // was sold beyond them is made up for.
    void InvItemChangeAccnt(const CAccnt& account);
    void AddZeroAdjustment();
    BalType GetTotalPartSales(DateType32 date) const;
    ResultCode CreateItemAdjust(DateType32 date, BalType quantity, BalType value, const char* memo,
                                const CSite& site);
    ResultCode CreateItemAdjustRSB(DateType32 date, const char* memo, const CSite& site,
                                   const std::vector<rsbLine>& lines);

    mutable Own m_own;
    Edited m_edit;
};

// For a barcode that was scanned into the item's form. Answers 1 when the item has taken it, and
// `otherwise` when it hasn't.
unsigned char ItemValidateBarcodeField(FormWinTag* form, CItem* item, const char* text,
                                       unsigned char otherwise);

struct ItemType : ItemFields {
    using Plain = ItemFields;

    explicit ItemType(FeatureType feature = featurePlain);
    ItemType(const ItemType&) = default;
    // Leaves what belongs to one loaded record: the transaction count, the marks of what was
    // changed, and whether documents are attached.
    ItemType& operator=(const ItemType& other);
    bool operator==(const ItemType& other) const;
    void Clear();
    const char* FirstChar() const { return reinterpret_cast<const char*>(this); }
    // Where the amounts begin.
    const char* LastChar() const { return reinterpret_cast<const char*>(&salesPrice); }

    CItem parent;
    std::map<int, GroupMember> members;
    CComponentsMgr components;
    CAttributeContainer attributes;
};
using RefCountedItemType = RefCountedRecord<ItemType>;

inline constexpr ListOrder ItemCompare{TypeAndNameKey, ListOrder::tree};
inline constexpr ListOrder ItemNameCompare = CompareByName;
inline constexpr ListOrder QualifiedItemCompare = CompareInTreeByName;
ListProcedure ItemProc;

extern template class RefCountedRecord<ItemType>;
extern template class ListElement<CItem, ItemType, ItemListTag, GetItemListPtr>;
extern template class SmallListElement<CItem, ItemType, ItemListTag, GetItemListPtr>;
extern template class TreeElement<SmallListElement<CItem, ItemType, ItemListTag, GetItemListPtr>>;
