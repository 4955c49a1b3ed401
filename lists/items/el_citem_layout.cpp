// What the item form shows. A layout (el_item_form.toml) has the objects of the item's type; the
// tables here give them their captions, and the steps below show, hide and move what depends on the
// item itself and on the company's preferences. Each call starts from the layout again.
#include <algorithm>

#include "lists/items/el_ccategory.h"
#include "lists/items/el_item_form.h"
#include "lists/items/el_item_tables.h"
#include "lists/items/el_item_types.h"
#include "lists/units/uomsetcombobox.h"
#include "platform/formsmith/barcode_reader.h"
#include "platform/formsmith/layouts.h"
#include "platform/formsmith/object_formats.h"
#include "platform/formsmith/window_events.h"
#include "platform/rollbook/item_messages.h"
#include "platform/toolbench/errors.h"
#include "platform/toolbench/seedbank_cached_values.h"

using namespace ItemForm;
using namespace OvEnumerations;

namespace {

// Entries of the string list `itemForm`.
enum Caption : int {
    none = 0,
    amountOrPercent = 1,
    salesPrice = 2,
    rate = 3,
    incomeAccount = 4,
    salesDescription = 5,
    description = 6,
    account = 7,
    taxesOfGroup = 8,
    itemName = 9,
    taxName = 10,
    groupName = 14,
    serviceIsBought = 17,
    partIsBought = 18,
    chargeIsPaid = 19,
    price = 20,
    expenseAccount = 21,
    salesInformation = 22,
    cogsAccount = 23,
    taxRate = 28,
    aboutInventoryParts = 32,
    aboutServices = 33,
    aboutNonInventoryParts = 34,
    aboutOtherCharges = 35,
    aboutSubtotals = 36,
    aboutDiscounts = 37,
    aboutGroups = 38,
    aboutPayments = 39,
    aboutTaxes = 40,
    aboutTaxGroups = 41,
    aboutAssemblies = 42,
    assemblyIsBought = 43,
    aboutFixedAssets = 45,
    assetSalesDescription = 46,
    assetPurchaseDescription = 47,
    assetName = 48,
    purchaseDescription = 50,
    inventoryInformation = 51,
    assetInformation = 52,
    extendedTaxesOfGroup = 59,
    aboutExtendedTaxGroups = 60,
    extendedTaxRate = 61,
};

struct Captions {
    Caption help = none;
    Caption name = itemName;
    Caption passedThru = none;
    Caption purchaseDesc = purchaseDescription;
    Caption cogsAccnt = none;
    Caption salesFrame = none;
    Caption salesDesc = description;
    Caption price = Caption::price;
    Caption postAccnt = account;
    Caption stockFrame = inventoryInformation;
};

// Of an item that has a purchase side and a sales side.
constexpr Captions WithBothSides(Captions texts, Caption cogsAccnt) {
    texts.cogsAccnt = cogsAccnt;
    texts.salesFrame = salesInformation;
    if (texts.salesDesc == description) texts.salesDesc = salesDescription;
    texts.price = salesPrice;
    texts.postAccnt = incomeAccount;
    return texts;
}

constexpr struct TypeLook {
    short layout, layoutIfPassedThru;
    Captions texts;
} looks[] = {
    {971, 972, {.help = aboutServices, .passedThru = serviceIsBought, .price = rate}},
    {995, 995, WithBothSides({.help = aboutInventoryParts}, cogsAccount)},
    {997, 996,
     WithBothSides({.help = aboutAssemblies, .passedThru = assemblyIsBought}, cogsAccount)},
    {971, 972, {.help = aboutNonInventoryParts, .passedThru = partIsBought}},
    {993, 993,
     WithBothSides({.help = aboutFixedAssets,
                    .name = assetName,
                    .purchaseDesc = assetPurchaseDescription,
                    .salesDesc = assetSalesDescription,
                    .stockFrame = assetInformation},
                   cogsAccount)},
    {989, 990, {.help = aboutOtherCharges, .passedThru = chargeIsPaid, .price = amountOrPercent}},
    {1000, 1000, {.help = aboutSubtotals}},
    {986, 986, {.help = aboutGroups, .name = groupName}},
    {982, 982, {.help = aboutDiscounts, .price = amountOrPercent}},
    {984, 984, {.help = aboutPayments}},
    {988, 988, {.help = aboutTaxes, .name = taxName, .price = taxRate}},
    {983, 983, {.help = aboutTaxGroups, .name = groupName}},
};
static_assert(std::size(looks) == ITEM_SALES_TAX_GROUP + 1);

const TypeLook& LookOf(ItemTypeType type) {
    static constexpr TypeLook ofUnknownType{989, 990, {}};
    return type >= 0 && type < std::ssize(looks) ? looks[type] : ofUnknownType;
}

// The formats of fields, beside those of field_texts.h.
enum Format : int {
    warrantyFormat = 1,
    discountFormat = 12,
    amountOrPercentFormat = 16,
    centFractionsFormat = 32,
    taxRateFormat = percentageFormat | 8,
    valueFormat = 1024,
    extendedTaxRateFormat = percentageFormat | 0x20000,
};

constexpr short openingStock[] = {qtyOnHandField, totalValueLabel, totalValueField,
                                  openingDateLabel, openingDateField};
constexpr short presentStock[] = {qtyOnHandText, avgCostLabel, avgCostText, onOrderLabel,
                                  onOrderText};
constexpr short onSalesOrder[] = {onSalesOrderLabel, onSalesOrderText};
constexpr short saleOfAsset[] = {assetSalesDescField, saleDateField, salesPriceField,
                                 saleExpenseField};

// Moves down what lies at or below the row, apart from the column of the buttons.
void MakeRoomFor(FormWinTag* form, std::initializer_list<const FormObjTag*> row) {
    constexpr int gap = 3, beforeButtons = 5;
    int top = (*row.begin())->place.top, bottom = top;
    for (const FormObjTag* each : row) {
        top = std::min(top, each->place.top);
        bottom = std::max(bottom, each->place.top + each->place.height);
    }
    const int right = form->Find(buttonOK)->place.left - beforeButtons;
    for (const auto& object : form->objects) {
        if (object->place.top >= top && object->place.left < right &&
            std::ranges::count(row, object.get()) == 0) {
            object->place.top += bottom - top + gap;
        }
    }
}

void FollowParentsCategory(FormWinTag* form, CItem& item, bool hasParent) {
    Enable(form, !hasParent, categoryField);
    if (!hasParent || !PrefGetPrefHandleRef()->IsItemCategorisationFeatureEnabled()) return;
    const CCategory category(item.GetParent().GetCategory().GetRecNum(), featurePlain);
    if (!(category == item.GetCategory())) item.SetCategory(category);
}

}  // namespace

// One pass over the form.
class ItemFormLayout {
  public:
    ItemFormLayout(CItem& item, FormWinTag* form, bool isRelayout)
        : m_item(item), m_form(form), m_isRelayout(isRelayout) {}

    void Run();

  private:
    void SetFormats();
    void LayOutType();
    void LayOutPlain();
    void LayOutStock();
    void ShowQuantities();
    void ShowSites();
    void PlaceSerialNumbersButton();
    void LayOutFixedAsset();
    void LayOutPayment();
    void LayOutSalesTax();
    void LayOutSalesTaxGroup();
    void SetCaptions();

    void ShowUnitSet();
    void DropPercentage();
    void EnableIfApproved(Approval action, const auto&... objects) {
        Enable(m_form, IsApproved(action, m_item), objects...);
    }
    // Of the account that is added when a person types a name that none has.
    void SetTypeOfNew(Object field, AccntTypeType type) {
        FOEditSetDefaultView(m_form->Find(field), static_cast<short>(type + 1));
    }
    void SetCaption(Object object, Caption caption) {
        FormWinSetObjTitle(m_form, object,
                           caption == none ? "" : Text(Strings::itemForm, caption).c_str());
    }
    TeskTableTag* Table(Object table) const { return m_form->Find(table)->rows.get(); }

    CItem& m_item;
    FormWinTag* const m_form;
    const bool m_isRelayout;
    const ItemTypeType m_type = m_item.GetType();
    const PrefsTag& m_preferences = *PrefGetPrefHandleRef();
    const bool m_becomesStock = StateOf(m_form).inventoryChanged;
    Captions m_texts = LookOf(m_type).texts;
    bool m_frameNamesUnit = false;
};

void ItemFormLayout::Run() {
    FormWinRepositionObjs(m_form, formId, m_isRelayout, true, 0);
    FormWinUseLayout(m_form, GetOVListsInstance(), m_item.GetItemRectResID());
    StateOf(m_form).areButtonsPlaced = false;
    SetFormats();
    m_item.ShowHideTaxControls(m_form);
    const bool showsClass = m_item.ShowHideClass(m_form);
    const bool showsBarcode = BarcodeReader::GetBarcodesAreOnPreference();
    Show(m_form, showsBarcode, barcodeLabel, barcodeField);
    m_item.ShowHidePelmaris(m_form);
    m_item.VerifyPickListForEdit(m_form);
    CItem::EnableSalesControls(m_form);
    CItem::HideAssetRecordControls(m_form);
    FOEditChangeView(m_form->Find(parentField), m_item.GetView(), 0);
    LayOutType();
    // Such an item is saved on its own.
    if (m_becomesStock) FormWinHideObj(m_form, buttonNext);
    SetCaptions();
    if (m_item.ShouldShowCategory(m_form)) MakeRoomForCategories(m_form);
    if (showsClass || showsBarcode) MakeRoomForBarcodeAndClass(m_form);
    FormMgrRefresh(m_form, 1);
    FormMgrSetWindowSize(m_form);
}

void ItemFormLayout::SetFormats() {
    FormWinSetObjFormat(m_form, salesPriceField, amountOrPercentFormat | centFractionsFormat, 0);
    FormWinSetObjFormat(m_form, costField, valueFormat | centFractionsFormat, 0);
    for (const short quantity :
         {reorderPointField, buildPointField, qtyOnHandField, reorderMaxField, buildMaxField}) {
        FormWinSetObjFormat(m_form, quantity, quantityFormat, 0);
    }
    FormWinSetObjFormat(m_form, avgCostText, valueFormat, 0);
    FormWinSetObjFormat(m_form, totalValueField, valueFormat, 0);
}

void ItemFormLayout::LayOutType() {
    if (m_item.Has(ItemKind::plain)) return LayOutPlain();
    if (m_item.Has(ItemKind::stock)) return LayOutStock();
    switch (m_type) {
        case ITEM_FIXED_ASSET:
            return LayOutFixedAsset();
        case ITEM_GROUP:
            TableSetFieldFormat(Table(membersTable), GroupColumn::quantity, quantityFormat);
            return Show(Table(membersTable), CUnit::IsUOMFeatureAvailable(), GroupColumn::unit);
        case ITEM_DISCOUNT:
            if (m_item.IsNotNew()) {
                EnableIfApproved(changeIncomeAccount, postAccntLabel, postAccntField);
            }
            SetTypeOfNew(postAccntField, ACCNT_INCOME);
            return FormWinAddObjFormat(m_form, salesPriceField, discountFormat);
        case ITEM_PAYMENT:
            return LayOutPayment();
        case ITEM_SALES_TAX:
            return LayOutSalesTax();
        case ITEM_SALES_TAX_GROUP:
            return LayOutSalesTaxGroup();
        default:
            return;
    }
}

void ItemFormLayout::LayOutPlain() {
    EnableIfApproved(changeIncomeAccount, postAccntLabel, postAccntField);
    EnableIfApproved(changePassedThru, passedThruBox);
    SetTypeOfNew(postAccntField, ACCNT_INCOME);
    SetTypeOfNew(cogsAccntField, ACCNT_EXPENSE);
    if (m_item.GetIsPassedThru()) {
        m_texts = WithBothSides(m_texts, expenseAccount);
        DropPercentage();
    } else if (m_type == ITEM_OTHER_CHARGE && m_item.GetSpecial() == SPECIAL_ITEM_FINANCE_CHARGE) {
        m_texts.price = rate;
        FormWinAddObjFormat(m_form, salesPriceField, percentageFormat);
    }
    if (m_type == ITEM_OTHER_CHARGE) return;
    ShowUnitSet();
    if (m_type == ITEM_SERVICE) return FormWinShowObj(m_form, ratesHelpLink);
    Show(m_form, true, partNumberLabel, partNumberField);
    EnableIfApproved(changePartNumber, partNumberLabel, partNumberField);
}

void ItemFormLayout::LayOutStock() {
    const bool isAssembly = m_type == ITEM_ASSEMBLY;
    EnableIfApproved(changeIncomeAccount, postAccntLabel, postAccntField);
    DropPercentage();
    SetTypeOfNew(postAccntField, ACCNT_INCOME);
    SetTypeOfNew(invAccntField, ACCNT_OTHER_CURRENT_ASSET);
    SetTypeOfNew(cogsAccntField, ACCNT_COST_OF_GOODS_SOLD);
    FOEditSetDefaultView(m_form->Find(parentField), m_item.GetView());
    PlaceSerialNumbersButton();
    ShowQuantities();
    Show(m_form, !isAssembly, reorderMaxLabel, reorderMaxField);
    Show(m_form, isAssembly, buildMaxLabel, buildMaxField);
    ShowUnitSet();
    if (m_preferences.GetMultiSite()) ShowSites();
    EnableIfApproved(changeTotalValue, totalValueLabel, totalValueField);
    m_item.ShowLandedCost(m_form);
    if (isAssembly) {
        if (!m_item.GetIsPassedThru()) m_texts.salesDesc = description;
        TeskTableTag* components = Table(componentsTable);
        Enable(components, true, AssemblyColumn::item, AssemblyColumn::quantity);
        Show(components, CUnit::IsUOMFeatureAvailable(), AssemblyColumn::unit);
    } else {
        EnableIfApproved(changePartNumber, partNumberLabel, partNumberField);
        Show(m_form, m_preferences.CanShowAlternateVendorsUI(), otherVendorsLabel,
             otherVendorsButton);
    }
}

// An item that has had no stock yet can be given one to open with.
void ItemFormLayout::ShowQuantities() {
    const auto* before = static_cast<const CItem*>(m_item.GetOldEditData());
    const bool wasPart = before && before->GetType() == ITEM_INVENTORY;
    if (m_item.IsNotNew() && (!m_becomesStock || wasPart)) {
        Show(m_form, true, presentStock);
        Show(m_form, m_preferences.GetSalesOrderEnableFlag(), onSalesOrder);
    } else if (m_item.IsNew() && m_preferences.GetHideOpeningBalanceFields()) {
        FormWinHideObj(m_form, onHandLabel);
    } else {
        Show(m_form, true, openingStock);
    }
}

// The quantities are entered for each site, in a dialog.
void ItemFormLayout::ShowSites() {
    Show(m_form, true, siteInfoButton, qtyOnHandText, totalOnHandLabel,
         m_type == ITEM_ASSEMBLY ? globalBuildPointLabel : globalReorderPointLabel);
    Show(m_form, false, onHandLabel, reorderPointLabel, buildPointLabel, openingStock,
         buildMaxLabel, buildMaxField, onOrderLabel, onOrderText, onSalesOrder);
}

void ItemFormLayout::PlaceSerialNumbersButton() {
    constexpr int lineHeight = 17;
    const int lineUp = -FormPosition2PixelV(lineHeight, false);
    if (!m_preferences.IsSerialLotNumberEnabled()) {
        return FMOffsetObjRect(m_form, printButton, 0, lineUp);
    }
    FormWinShowObj(m_form, serialNumbersButton);
    if (m_item.IsNotNew()) FMOffsetObjRect(m_form, serialNumbersButton, 0, lineUp);
}

void ItemFormLayout::LayOutFixedAsset() {
    if (m_item.IsAssetRecordDataPresent()) m_item.ShowAssetRecordControls(m_form);
    if (!m_item.InitItemIsSold()) CItem::DisableSalesControls(m_form);
    SetTypeOfNew(assetAccntField, ACCNT_FIXED_ASSET);
    FormWinSetObjFormat(m_form, warrantyField, warrantyFormat, 1);
}

void ItemFormLayout::LayOutPayment() {
    // A copy, or the item after another one, has been told where its payments go.
    const bool isTold =
        m_item.GetPostAccnt().IsValid() || m_item.GetDepositType() == DEPOSIT_TO_ACCOUNT;
    if (m_item.IsNew() && (m_isRelayout || !isTold)) {
        m_item.SetPostAccnt(
            CAccnt(m_preferences.GetDefaultDepositAccnt().GetRecNum(), featurePlain));
        m_item.SetDepositType(static_cast<DepositTypeType>(m_preferences.GetPmtItemDepositType()));
    }
    Enable(m_form, m_item.GetDepositType() == DEPOSIT_TO_ACCOUNT, depositAccntField);
}

void ItemFormLayout::LayOutSalesTax() {
    if (!SeedbankCachedValues::UsingExtendedTaxModel()) {
        FormWinAddObjFormat(m_form, salesPriceField, taxRateFormat);
        // It has the fewest fields, and gives up the room that another type has needed.
        const FormSize least = FormMgrGetMinMaxInfo(m_form).least;
        return FMSetSize(m_form, least.width, least.height);
    }
    constexpr std::uint32_t taxAgencyStyle = 0x200000;
    m_texts.price = extendedTaxRate;
    FormWinAddObjFormat(m_form, salesPriceField, extendedTaxRateFormat);
    Enable(m_form, m_item.RequireSalesTaxLines(), taxLineObjects);
    FormObjTag* agency = m_form->Find(taxAgencyField);
    agency->style |= taxAgencyStyle;
    FOEditSetDefaultView(agency, NAME_VENDOR + 1);
}

void ItemFormLayout::LayOutSalesTaxGroup() {
    const bool isExtended = SeedbankCachedValues::UsingExtendedTaxModel();
    SetCaption(taxMembersLabel, isExtended ? extendedTaxesOfGroup : taxesOfGroup);
    if (isExtended) m_texts.help = aboutExtendedTaxGroups;
    TeskTableTag* members = Table(taxMembersTable);
    FOEditChangeView(TableGetObjHandle(members, TaxColumn::item), ITEM_SALES_TAX + 1, 0);
    TaxItemTableFooterProc(members, tableInitialize, 0);
}

void ItemFormLayout::SetCaptions() {
    SetCaption(typeHelpLabel, m_texts.help);
    SetCaption(nameLabel, m_texts.name);
    SetCaption(purchaseDescLabel, m_texts.purchaseDesc);
    SetCaption(salesFrame, m_texts.salesFrame);
    SetCaption(salesDescLabel, m_texts.salesDesc);
    SetCaption(salesPriceLabel, m_texts.price);
    SetCaption(postAccntLabel, m_texts.postAccnt);
    if (!m_frameNamesUnit) SetCaption(stockFrame, m_texts.stockFrame);
    if (m_texts.passedThru != none) SetCaption(passedThruBox, m_texts.passedThru);
    if (m_texts.cogsAccnt != none) SetCaption(cogsAccntLabel, m_texts.cogsAccnt);
}

void ItemFormLayout::ShowUnitSet() {
    // The form may have gone on to another item, or a button may have given this one a set.
    m_item.GetUnitSetCombo()->SetItem(&m_item);
    m_item.ShowUnitSet(m_form, m_frameNamesUnit);
}

// What has a cost has an amount as its price.
void ItemFormLayout::DropPercentage() {
    if (m_item.IsNew() && m_item.GetProperSalesPrice().IsPercentage()) {
        m_item.SetProperSalesPrice(BalType());
    }
    FormWinClearObjFormat(m_form, salesPriceField, amountOrPercentFormat);
}

void CItem::SetItemFormType(FormWinTag* form, unsigned char isRelayout) {
    ItemFormLayout(*this, form, isRelayout).Run();
    // The list decides which buttons stay. When a form is set up, the engine asks it to.
    if (isRelayout) GetList()->Send(ELMSG_PLACE_FORM_OBJECTS, GetView(), form);
}

short CItem::GetItemRectResID() const {
    const TypeLook& look = LookOf(GetType());
    return GetIsPassedThru() ? look.layoutIfPassedThru : look.layout;
}

// -- Rows that not every company has

bool CItem::ShowHideClass(FormWinTag* form) const {
    if (IsOfType({ITEM_SUBTOTAL, ITEM_GROUP, ITEM_SALES_TAX_GROUP})) return false;
    Show(form, ItemsHaveClasses(), classLabel, classField);
    return ItemsHaveClasses();
}

bool CItem::CheckIfCategoryEnabled() const {
    const auto trace = [](const std::string& line) {
        Util::Ops::MessageFunctor(Util::Ops::trace, Util::Ops::featureEvent,
                                  "INV_ENHANCEMENTS::" + line);
    };
    trace(std::string("Entering ") + __func__);
    const bool isEnabled =
        PrefGetPrefHandleRef()->GetActivateCategories() && IsValidComponentTypeForAssembly();
    trace(std::string("Categories ") + __func__ + " value " + (isEnabled ? "ENABLED" : "DISABLED"));
    return isEnabled;
}

bool CItem::ShouldShowCategory(FormWinTag* form) const {
    const bool isShown = CheckIfCategoryEnabled();
    Show(form, isShown, categoryLabel, categoryField);
    return isShown;
}

void MakeRoomForBarcodeAndClass(FormWinTag* form) {
    if (!Util::Ops::Verify(form, "hFormMgr")) return;
    FormObjTag *barcodeTitle = form->Find(barcodeLabel), *barcode = form->Find(barcodeField);
    FormObjTag *classTitle = form->Find(classLabel), *itemClass = form->Find(classField);
    const auto alignWith = [](FormObjTag* moved, const FormObjTag* model) {
        moved->place.top = model->place.top;
        moved->place.height = model->place.height;
    };
    // The one that is hidden takes no room of its own.
    if (!barcode->shown) {
        alignWith(barcodeTitle, classTitle);
        alignWith(barcode, itemClass);
    } else if (!itemClass->shown) {
        alignWith(classTitle, barcodeTitle);
        alignWith(itemClass, barcode);
    }
    MakeRoomFor(form, {barcodeTitle, barcode, classTitle, itemClass});
}

void MakeRoomForCategories(FormWinTag* form) {
    if (!Util::Ops::Verify(form, "hFormMgr")) return;
    FormObjTag *title = form->Find(categoryLabel), *category = form->Find(categoryField);
    if (!category->shown) return;
    constexpr int titleBelowName = 25, fieldBelowName = 45, fieldGrowsBy = 15;
    const FormRect name = form->Find(nameField)->place;
    const auto stretch = [](FormRect& place, int top, int bottomMovesBy) {
        place.height += place.top + bottomMovesBy - top;
        place.top = top;
    };
    stretch(title->place, name.top + titleBelowName, name.height);
    stretch(category->place, name.top + fieldBelowName, fieldGrowsBy);
    category->place.left = name.left;
    MakeRoomFor(form, {title, category});
    FormMgrSetWindowSize(form);
}

// -- Fixed assets

void CItem::EnableSalesControls(FormWinTag* form) {
    if (!PrefGetPrefHandleRef()->GetIsAccntntCopy()) {
        for (const short field : saleOfAsset) {
            FormMgrSetObjColor(form, field, GetTeskColor(0, colorField));
        }
    }
    Enable(form, true, saleOfAsset);
}

void CItem::DisableSalesControls(FormWinTag* form) {
    Enable(form, false, saleOfAsset);
    for (const short field : saleOfAsset) {
        FormMgrSetObjColor(form, field, GetTeskColor(0, colorDisabledField));
    }
}

void CItem::HideAssetRecordControls(FormWinTag* form) {
    Show(form, false, assetRecordsFrame, assetRecordObjects);
    FormWinSetObjTitle(form, assetRecordsFrame, "");
}

// -- Type and parent

void CItem::VerifyPickListForEdit(FormWinTag* form) {
    constexpr int failures = 1348, notAdded = 93;
    PickListTag* types = form->Find(typeField)->GetPickList();
    if (types && types->Find(std::int64_t{GetType()})) return;
    if (!PickListAddItem(types, GetType(), Text(Strings::itemTypes, GetType()).c_str())) {
        ErrorHandler(failures, notAdded, 1);
    }
    SetFixedAssetInitMode(0);
}

void CItem::SetHiddenField(FormWinTag* form) {
    TreeElement::SetHiddenField(form);
    FollowParentsCategory(form, *this, HasAParent());
}

void CItem::SetItemSub(FormWinTag* form, unsigned char followsHidden) {
    SetSubFields(form, followsHidden);
    FollowParentsCategory(form, *this, GetIsSubItem() && HasAParent());
}
