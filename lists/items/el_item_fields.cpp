#include "lists/items/el_item_fields.h"
#include "lists/currency/home_currency.h"

#include <functional>
#include <limits>

#include "lists/currency/el_ccurrency.h"
#include "lists/customfields/customfielddefs.h"
#include "lists/items/el_ccategory.h"
#include "lists/items/el_citem.h"
#include "lists/items/el_citem_print.h"
#include "lists/items/el_item_notifications.h"
#include "lists/items/el_item_types.h"
#include "lists/pricing/el_cpricelevel.h"
#include "lists/sites/el_citem_site.h"
#include "lists/units/el_cunit.h"
#include "platform/choicebook/current_prefs.h"
#include "platform/formsmith/barcode_reader.h"
#include "platform/formsmith/dictionary_bitmaps.h"
#include "platform/rollbook/bucket.h"
#include "platform/rollbook/custom_field_component.h"
#include "platform/rollbook/element_dictionary.h"

using namespace OvEnumerations;
namespace Field = ItemField;

namespace {

// Where a field is offered.
constexpr short everywhere = 14, listed = dictInColumns | dictInFilters,
                optional = dictAskComponent;

// Where a quantity is found: in a record, in an element, and at a site. Inventory parts have some
// of their own.
struct Quantity {
    short field;
    BalType ItemFields::*stored;
    std::function<BalType(const CItem&)> ofItem;
    std::function<BalType(const CItemSite&)> atSite;
    decltype(ofItem) ofPart = ofItem;
    decltype(atSite) ofPartAtSite = atSite;
};
const Quantity quantities[] = {
    {Field::qtyOnHand, &ItemFields::qtyOnHand, &CItem::GetQtyOnHand, &CItemSite::GetQntyOnHand},
    {Field::qtyOnOrder, &ItemFields::qtyOnOrder, &CItem::GetQtyOnOrder,
     &CItemSite::GetQntyOnPurchaseOrder},
    {Field::qtyOnSalesOrder, &ItemFields::qtyOnSalesOrder, &CItem::GetQtyOnSalesOrder,
     &CItemSite::GetQntyOnSalesOrder},
    {Field::qtyToBeBuilt, &ItemFields::qtyToBeBuilt, &CItem::GetQtyToBeBuiltByPendingBuildTxns,
     &CItemSite::GetQntyToBeBuiltByPendingBuildTxns},
    {Field::qtyRequiredByBuilds, &ItemFields::qtyRequiredByBuilds,
     &CItem::GetQtyRequiredByPendingBuildTxns, &CItemSite::GetQntyRequiredByPendingBuildTxns},
    {Field::reorderPoint, &ItemFields::reorderPoint, &CItem::GetAssemblyBuildPoint,
     &CItemSite::GetReorderLevel, &CItem::GetReorderPoint},
    {Field::reorderMax, &ItemFields::reorderInventoryQnty, &CItem::GetReorderAssemblyQnty,
     &CItemSite::GetReorderAssemblyQnty, &CItem::GetReorderInventoryQnty,
     &CItemSite::GetReorderInventoryQnty},
};

int ShownSite() {
    return Preferences().GetMultiSite() ? GetElDictionary(Field::dictionary)->GetEdListCrit().code
                                        : 0;
}

std::string UnitText(short field, const CUnit& set) {
    constexpr CUnit::AdornmentContext inItemList = 12;
    if (field == Field::unitSet) return set.GetRecNum() != 0 ? set.GetName() : "";
    const int unit = field == Field::purchaseUnit   ? set.GetAreaUnit(UOM_AREA_PURCHASE)
                     : field == Field::salesUnit    ? set.GetAreaUnit(UOM_AREA_SALES)
                     : field == Field::shippingUnit ? set.GetAreaUnit(UOM_AREA_SHIPPING)
                                                    : set.GetBaseRecNum();
    return CUnit(unit, featurePlain).AdornNameAndAbbreviation(set, inItemList).c_str();
}

class ElItemComponent final : public ListComponent<CItem> {
  public:
    ElItemComponent() : ListComponent(GetItemListPtr(), 8) {}

    bool InitEntries() override;
    bool FieldIsUsedRuntime(short field, short context) override;
    void GetString(short field, long flags, DictDefFormatType format, const void* record,
                   int recNum, Bucket* bucket) override;
    void GetString(short field, long flags, DictDefFormatType format, int recNum,
                   Bucket* bucket) override {
        GetString(field, flags, format, nullptr, recNum, bucket);
    }

  private:
    BalType GetQuantity(const Quantity& quantity, const CItem& item, const Record* record);
    BalType GetQuantityAt(int site, const Quantity& quantity, int item, bool isPart);

    // The last item site that was looked up: the columns of a row ask for the same one.
    int m_itemSite = 0;
};

bool ElItemComponent::InitEntries() {
    // Kinds of rows.
    const auto text = [](short field, DictLabel label, DictPlace at, short width, short usage) {
        return DictEntryTag{.field = field,
                            .type = dictText,
                            .at = at,
                            .width = width,
                            .usage = usage,
                            .label = label};
    };
    const auto amount = [](short field, int label, DictPlace at, short usage) {
        return DictEntryTag{
            .field = field, .type = dictAmount, .at = at, .usage = usage, .label = label};
    };
    const auto date = [](short field, int label, DictPlace at) {
        return DictEntryTag{
            .field = field, .type = dictDate, .at = at, .usage = listed, .label = label};
    };
    const auto element = [](short field, DictLabel label, DictPlace at, short width, short of,
                            short usage = everywhere) {
        return DictEntryTag{.field = field,
                            .type = dictElement,
                            .at = at,
                            .width = width,
                            .dictionary = of,
                            .usage = usage,
                            .label = label};
    };
    const auto flag = [](short field, DictLabel label, DictPlace at, DictDataPresentType shown,
                         short values) {
        return DictEntryTag{.field = field,
                            .type = dictByte,
                            .at = at,
                            .presentation = shown,
                            .pickList = values,
                            .usage = listed,
                            .label = label};
    };
    // Of the word that follows a row's header.
    const auto bits = [](short field, int label, DictPlace record, std::uint32_t mask,
                         DictDataPresentType shown, short values) {
        return DictEntryTag{.field = field,
                            .type = dictBit,
                            .at = record.AndRow<std::uint32_t>(sizeof(EdListItemHdrTag), mask),
                            .presentation = shown,
                            .pickList = values,
                            .label = label};
    };
    // Other dictionaries, and pick lists.
    constexpr short accounts = 1, vendors = 4, classes = 8, paymentMethods = 14, taxCodes = 27,
                    units = 33, sites = 38, categories = 41;
    constexpr short noOrYes = 15112, types = 15113, usedOrNew = 15118, attached = 15126;

    DictEntryTag barcode = text(Field::barcode, "Barcode", computed, 76, optional);
    barcode.secondLabel = barcode.label;
    DictEntryTag bars = text(Field::barcodeImage, "Barcode Image", computed, 83, optional);
    bars.presentation = DictDataPresentType{10};

    return Declare({
        Hidden(Field::hidden),
        Itself(Field::parent),
        Name(Field::name),
        text(Field::description, 8, DICT_MEMBER(longDesc), 4095, everywhere),
        element(Field::itemClass, 93, DICT_MEMBER(itemClass), 4, classes),
        text(Field::manPartNum, 159, DICT_MEMBER(manPartNum), 31, everywhere),
        bits(Field::type, 4, DICT_RECORD(type), 0x000F, presentChoice, types),
        element(Field::postAccnt, 2, DICT_MEMBER(postAccnt), 4, accounts),
        amount(Field::qtyOnHand, 19, DICT_MEMBER(qtyOnHand).Computed(), listed),
        text(Field::unit, 187, computed, 31, listed),
        element(Field::unitSet, 183, DICT_MEMBER(unitSet), 4, units),
        text(Field::baseUnit, 184, computed, 31, listed),
        text(Field::purchaseUnit, 188, computed, 31, listed),
        text(Field::salesUnit, 189, computed, 31, listed),
        text(Field::shippingUnit, 190, computed, 31, listed),
        amount(Field::salesPrice, 20, DICT_MEMBER(salesPrice), everywhere),
        text(Field::purchaseDesc, 21, DICT_MEMBER(purchaseDesc), 4095, everywhere),
        element(Field::invAccnt, 22, DICT_MEMBER(invAccnt), 4, accounts),
        element(Field::cogsAccnt, 23, DICT_MEMBER(cogsAccnt), 4, accounts),
        amount(Field::unitCost, 24, DICT_MEMBER(unitCost), everywhere),
        element(Field::salesTaxCode, "Sales Tax Code", DICT_MEMBER(salesTaxCode), 160, taxCodes),
        element(Field::paymentMethod, 26, DICT_MEMBER(paymentMethod), 120, paymentMethods),
        amount(Field::qtyOnOrder, 27, DICT_MEMBER(qtyOnOrder).Computed(), listed),
        amount(Field::qtyOnSalesOrder, 137, DICT_MEMBER(qtyOnSalesOrder).Computed(), optional),
        amount(Field::qtyToBeBuilt, 160, DICT_MEMBER(qtyToBeBuilt).Computed(), listed),
        amount(Field::qtyRequiredByBuilds, 161, DICT_MEMBER(qtyRequiredByBuilds).Computed(),
               listed),
        amount(Field::reorderPoint, 28, DICT_MEMBER(reorderPoint).Computed(), everywhere),
        amount(Field::reorderMax, 279, DICT_MEMBER(reorderInventoryQnty).Computed(), everywhere),
        element(Field::taxAgency, 29, DICT_MEMBER(taxAgency), 1880, vendors),
        element(Field::prefVendor, 30, DICT_MEMBER(prefVendor), 1880, vendors),
        bits(Field::isPassedThru, 32, DICT_RECORD(isPassedThru), 0x0400, presentMark, marked),
        bits(Field::depositType, 33, DICT_RECORD(depositType), 0x0800, presentMark, marked),
        flag(Field::wasImported, 34, DICT_MEMBER(wasImported), presentNamedValue, noOrYes),
        Created(Field::created),
        Modified(Field::modified),
        flag(Field::isAssetNew, 144, DICT_MEMBER(isAssetNew), presentNamedValue, usedOrNew),
        date(Field::purchaseDate, 145, DICT_MEMBER(purchaseDate)),
        text(Field::assetNum, 148, DICT_MEMBER(assetNum), 10, listed),
        amount(Field::costBasis, 149, DICT_MEMBER(costBasis), listed),
        amount(Field::accDepr, 150, DICT_MEMBER(accDepr), listed),
        amount(Field::unrecBasis, 151, DICT_MEMBER(unrecBasis), listed),
        text(Field::location, 147, DICT_MEMBER(location), 50, listed),
        date(Field::saleDate, 152, DICT_MEMBER(saleDate)),
        ToBeDeleted(Field::toBeDeleted),
        Time(Field::dbModified, DICT_ROW(dbModified), "Db Internal Modification time"),
        flag(Field::hasAttachments, "Attach", DICT_MEMBER(hasAttachments), presentMark, attached),
        text(Field::bins, 275, computed, 31, optional),
        element(Field::category, 283, DICT_MEMBER(category), 8, categories, optional),
        text(Field::serialNumbers, "Serial Number", computed, 4095, optional),
        text(Field::lotNumbers, "Lot Number", computed, 4095, optional),
        text(Field::image, 253, {.source = dictRowAndRecord}, 0, dictInColumns),
        element(Field::site, 274, computed, 4, sites, optional),
        barcode,
        bars,
    });
}

bool ElItemComponent::FieldIsUsedRuntime(short field, short context) {
    const bool isListed = context & (dictInColumns | dictInFilters);
    switch (field) {
        case Field::qtyOnSalesOrder:
            return isListed;
        case Field::serialNumbers:
            return isListed && Preferences().GetSerialNumberTracking();
        case Field::lotNumbers:
            return isListed && Preferences().GetLotNumberTracking();
        case Field::site:
            return context & dictInFilters && Preferences().GetMultiSite();
        case Field::barcode:
            return isListed && BarcodeReader::GetBarcodesAreOnPreference();
        case Field::barcodeImage:
            return context & dictInColumns && BarcodeReader::GetBarcodesAreOnPreference();
        case Field::bins:
            return isListed && Preferences().GetRSB();
        case Field::category:
            return isListed && Preferences().GetActivateCategories();
        default:
            return false;
    }
}

BalType ElItemComponent::GetQuantityAt(int site, const Quantity& quantity, int item, bool isPart) {
    // It may have gone since, or be of another company file.
    CItemSite there(m_itemSite <= GetItemSiteListPtr()->GetFileCount() ? m_itemSite : 0,
                    featurePlain);
    if (there.IsNotValid() || there.GetDeleted() || there.GetItemId() != item ||
        there.GetSiteId() != site) {
        m_itemSite = GetItemSiteIDByItemAndSite(item, site);
        there.SetRecNum(m_itemSite);
    }
    if (m_itemSite <= 0) return ItemAmounts::noQuantity;
    return isPart ? quantity.ofPartAtSite(there) : quantity.atSite(there);
}

BalType ElItemComponent::GetQuantity(const Quantity& quantity, const CItem& item,
                                     const Record* record) {
    const ItemTypeType type = record ? record->type : item.GetType();
    const bool isStock = CItem::IsInventoryOrAssembly(type);
    if (const int site = isStock ? ShownSite() : 0) {
        return GetQuantityAt(site, quantity, item.GetRecNum(), type == ITEM_INVENTORY);
    }
    const bool followsType =
        quantity.field == Field::reorderPoint || quantity.field == Field::reorderMax;
    if (record && !(isStock && followsType)) return record->*quantity.stored;
    return type == ITEM_INVENTORY ? quantity.ofPart(item) : quantity.ofItem(item);
}

void ElItemComponent::GetString(short field, long flags, DictDefFormatType format, const void* data,
                                int recNum, Bucket* bucket) {
    // An item that names no category is filed under the default one.
    if (field == Field::category) {
        return AppendElement(GetCategoryListPtr(),
                             CItem(recNum, featurePlain).GetCategory().GetRecNum(), flags, format,
                             bucket);
    }
    const DictEntryTag* entry = Find(field);
    const bool wantsNumber = flags & dictRecordNumber || format == formatRaw;
    if (!entry || (entry->at.source != dictComputed && (field != Field::unitSet || wantsNumber))) {
        return;
    }
    const CItem item(recNum, featurePlain);
    const auto* record = static_cast<const Record*>(data);
    const ItemTypeType type = record ? record->type : item.GetType();

    if (const Quantity* quantity = std::ranges::find(quantities, field, &Quantity::field);
        quantity != std::end(quantities)) {
        const bool isShown =
            CItem::IsInventoryOrAssembly(type) || flags & dictRawAmount || format == formatRaw;
        return Append(isShown ? GetQuantity(*quantity, item, record) : ItemAmounts::noQuantity,
                      flags, format, bucket);
    }
    switch (field) {
        case Field::unit:
        case Field::unitSet:
        case Field::baseUnit:
        case Field::purchaseUnit:
        case Field::salesUnit:
        case Field::shippingUnit:
            return bucket->AppendText(UnitText(
                field,
                CUnit(record ? record->unitSet : item.GetUnitSet().GetRecNum(), featurePlain)));
        case Field::serialNumbers:
        case Field::lotNumbers:
            return bucket->AppendText(
                CItem::GetSerialNumberOrLotString(recNum, ShownSite(), type).c_str());
        case Field::bins:
            return bucket->AppendText(CItem::GetRSBString(recNum, ShownSite(), type).c_str());
        case Field::site:
            // A filter by site finds the item's sites by the item's number.
            if (wantsNumber) bucket->AppendObject(FIELD_RECORD, &recNum);
            return;
        case Field::barcode:
            return bucket->AppendText(item.GetBarcode());
        case Field::barcodeImage:
            return bucket->AppendObject(
                FIELD_PICTURE_TEXT,
                DictionaryBarcodeBitmaps(item.GetBarcode()).GetBitmapContext().c_str());
    }
}

class ElCustomFieldsItemComponent final : public ElCustomFieldsComponent {
    using Record = ItemType;

  public:
    ElCustomFieldsItemComponent()
        : ElCustomFieldsComponent(Field::dictionary, GetItemListPtr(), 0,
                                  DICT_RECORD(custFieldData), TOT_ITEM_CUSTOM_FIELDS) {}
};

// A list has room for far more levels than any company has, so a level's field is declared when the
// list has come to its record number.
class ElPriceLevelItemComponent final : public CElComponent {
  public:
    ElPriceLevelItemComponent()
        : CElComponent(Field::dictionary, Field::priceLevels, mostFields, GetOVWinInstance(),
                       GetItemListPtr(), 1) {}

    bool InitEntries() override {
        const int count = std::min<int>(CountLevels(), mostFields);
        for (int level = static_cast<int>(GetEntries().size()) + 1; level <= count; ++level) {
            InitEntry({.field = static_cast<short>(level),
                       .type = dictAmount,
                       .at = computed,
                       .component = Field::priceLevels,
                       .usage = dictAskComponent});
        }
        return true;
    }
    // A column stays when its level goes.
    bool FieldIsUsedRuntime(short field, short context) override {
        return context & dictInColumns || (context & dictInFilters && IsOffered(field));
    }
    using CElComponent::GetString;
    void GetString(short field, long, DictDefFormatType, int recNum, Bucket* bucket) override {
        BalType price = noAmount;
        const CItem item(recNum, featurePlain);
        if (CItem::IsPriceLevelActiveForThisItemType(item.GetType())) {
            price = item.GetSalesPrice();
            const CPriceLevel level(field, featurePlain);
            const bool isPriced = level.CalcPriceLevel(item, price);
            // The usual price is in the home currency.
            const bool isForeign = OrHomeCurrency(level.GetCurrencyId()) != OrHomeCurrency(0);
            price = isPriced || !isForeign ? AsMoneyIfExact(price) : noAmount;
        }
        bucket->AppendObject(FIELD_AMOUNT, &price);
    }

    void RefreshEntries(CElDictionary& dictionary) {
        InitEntries();
        for (int level = 1; level <= std::ssize(GetEntries()); ++level) {
            DictEntryTag& entry = *dictionary.GetDictEntry(Field::priceLevels, level);
            const std::string name = IsOffered(level) ? GetFieldName(level) : "";
            entry.isNotInUse = name.empty();
            if (!name.empty()) entry.fieldName = name;
        }
        dictionary.DeleteCritEntries();
    }

  private:
    static constexpr short mostFields = std::numeric_limits<short>::max();

    // None while the company file is still being opened.
    static int CountLevels() {
        EdListTag* levels = GetPriceLevelListPtr();
        return levels->GetCache() ? levels->GetFileCount() : 0;
    }
    static bool IsOffered(int level) {
        return level <= CountLevels() && Preferences().GetPriceLevelActive() &&
               IsPriceLevelUsable(level);
    }
    static std::string GetFieldName(int recNum) {
        constexpr int plain = 4, withCurrency = 13;
        const CPriceLevel level(recNum, featurePlain);
        const std::string name = level.GetName();
        if (name.empty()) return {};
        if (UsesCurrencies() && level.GetType() == PRICELEVEL_PER_ITEM &&
            level.GetCurrencyId() != 0) {
            return Text(Strings::priceLevels, withCurrency, name,
                        +CCurrency(level.GetCurrencyId(), featurePlain).GetCode());
        }
        return Text(Strings::priceLevels, plain, name);
    }
};

template <class Component>
bool Register(int type) {
    return ComponentIsRegistered(Field::dictionary, type) || ElDictRegisterComponent(new Component);
}

}  // namespace

int RegisterItemDictionaryComponents() {
    // The first call for a company file comes before its lists are read.
    if (GetItemListPtr()->GetCache()) {
        const CCustomFieldDefs definitions;
        definitions.BuildItemInUseTable();
        definitions.BuildItemZRData();
    }
    if (!Register<ElItemComponent>(1) ||
        !Register<ElCustomFieldsItemComponent>(CElComponent::customFields) ||
        !ElDictGetComponent(Field::dictionary, CElComponent::customFields)
             ->InitCustomFieldsComponent(TOT_ITEM_CUSTOM_FIELDS)) {
        return 0;
    }
    RegisterPriceLevelItemComponent();
    return 1;
}

void RegisterPriceLevelItemComponent() {
    if (!Register<ElPriceLevelItemComponent>(Field::priceLevels)) return;
    CElDictionary& dictionary = *GetElDictionary(Field::dictionary);
    static_cast<ElPriceLevelItemComponent*>(dictionary.GetComponent(Field::priceLevels))
        ->RefreshEntries(dictionary);
    CNotify<CNotifyItemPriceLevelDefChanged>::NotifyAll(CNotifyItemPriceLevelDefChanged());
}
