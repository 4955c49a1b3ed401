// The item form from its set-up on: what follows when a person changes a field, and what the next
// item takes over from the one that was saved.
#include "lists/items/el_ccategory.h"
#include "lists/items/el_item.h"
#include "lists/items/el_item_form.h"
#include "lists/items/el_item_notifications.h"
#include "lists/small/el_csalestaxcode.h"
#include "platform/commandhub/one_time_messages.h"
#include "platform/extrapack/inventory_service.h"
#include "platform/formsmith/barcode_reader.h"
#include "platform/formsmith/form_messages.h"
#include "platform/formsmith/object_formats.h"
#include "platform/formsmith/table.h"
#include "platform/hostframe/modes.h"
#include "platform/toolbench/countries.h"
#include "platform/toolbench/seedbank_cached_values.h"

using namespace ItemForm;
using namespace OvEnumerations;

namespace {

// The field for the type of a new item has it until a person leaves it.
constexpr int opensAtOnceFormat = 2;

void NameSerialNumbersButton(FormWinTag* form) {
    constexpr int lots = 1, serialsAndDates = 12, lotsAndDates = 13;
    const PrefsTag& preferences = *PrefGetPrefHandleRef();
    const bool hasDates = preferences.IsExpirationDateFeatureEnabled();
    int caption = 0;
    if (preferences.GetLotNumberTracking()) {
        caption = hasDates ? lotsAndDates : lots;
    } else if (hasDates && preferences.GetSerialNumberTracking()) {
        caption = serialsAndDates;
    }
    if (caption == 0) return;
    FormWinSetObjTitle(form, serialNumbersButton,
                       Util::TString(GetOVListsInstance(), ItemForm::numberTexts, caption).c_str());
}

void LeaveTables(FormWinTag* form) {
    for (const short table : {subtotalTable, componentsTable, membersTable, taxMembersTable}) {
        TableReinit(form->Find(table)->rows.get(), true);
    }
}

// What the new type needs of an item that the file has with another one.
void PrepareForStock(CItem& item, ItemTypeType before) {
    if (before == ITEM_INVENTORY) return;
    item.SetInvAccnt(CAccnt(SPECIAL_INVENTORY, specialCreate, true, featurePlain));
    item.SetCogsAccnt(CAccnt(SPECIAL_COST_OF_GOODS_SOLD, specialCreate, true, featurePlain));
    item.SetOpeningQtyDate(GetSystemDate());
}

void OnTypeChanged(FormWinTag* form, CItem& item) {
    const CItem noItem(0, featurePlain);
    item.SetIsSubItem(false);
    item.SetParent(noItem);
    item.SetItemSub(form, false);

    const ItemTypeType before = static_cast<const CItem*>(item.GetOldEditData())->GetType();
    bool& becomesStock = StateOf(form).inventoryChanged;
    becomesStock = item.IsInventoryOrAssembly() && item.IsNotNew() && before != item.GetType();
    if (becomesStock) {
        PrepareForStock(item, before);
    } else if (item.GetType() != ITEM_ASSEMBLY) {
        item.SetAssemblyBuildPoint(ItemAmounts::noQuantity);
        item.SetReorderAssemblyQnty(ItemAmounts::noQuantity);
    }
    item.SetSubCount(0);
    item.SetSubItem(0, noItem);
    LeaveTables(form);
    item.SetIsPassedThru(false);
    item.InitializeListData();

    item.SetItemFormType(form, true);
    item.UpdateMarkup();
    item.SetMarkupLbl(form);
    if (item.PelmarisCanRecommendType()) item.UpdatePelmaris(form);
    Enable(form, !item.IsCostOverridden(), costField);
    if (item.GetType() == ITEM_DISCOUNT) ShowDiscountTaxNote(form, item);
}

void OnCostChanged(FormWinTag* form, CItem& item) {
    if (!item.HandleCostChange(&StateOf(form))) return;
    item.QtyDiscountWarning(discountsAtOtherPrice);
    ShowFollowersOfCost(form, item);
}

void OnPriceChanged(FormWinTag* form, CItem& item) {
    ShowFollowersOfCost(form, item);
    item.ShowItemQtyDiscount(form);
    if (item.GetShowItemQtyDiscountFields()) item.QtyDiscountWarning(discountsAtOtherPrice);
}

void OnCostSourceChanged(FormWinTag* form, CItem& item) {
    const bool followsBom = item.IsCostOverridden();
    Enable(form, !followsBom, costField);
    item.SetNetAndGrossUnitCost(followsBom ? item.GetBomTotalCost()
                                           : item.GetBeforeOverrideUnitCost());
    OnCostChanged(form, item);
}

void OfferTaxLines(FormWinTag* form, CItem& item) {
    if (!SeedbankCachedValues::UsingExtendedTaxModel()) return;
    item.RebuildSalesTaxLinePickList(form);
    if (form) Enable(form, item.RequireSalesTaxLines(), taxLineObjects);
}

// The next payment item is offered the same. Without an account the usual one stays.
void RememberDeposit(const CItem& item, const CAccnt* account) {
    const Util::Status status = PrefsChange([&](PrefsTag& preferences) {
        if (account) preferences.SetDefaultDepositAccnt(*account);
        preferences.SetPmtItemDepositType(item.GetDepositType());
    });
    if (status.Failed()) OVWarnMsgO(status.GetMessage().c_str());
}

void ConfirmHiding(CItem& item) {
    constexpr int isStillOnHand = 19614;
    if (IsServerMode(true) || !item.GetIsHidden()) return;
    const bool isOnHand = item.GetQtyOnHand().IsNonZero() || !item.AllChildrenHaveZeroQtyOnHand();
    if (isOnHand && OVActionMessageO(GetOVWinInstance(), isStillOnHand) == 0) {
        item.SetIsHidden(false);
    }
}

void ExplainAmountsWithTax(const CItem& item) {
    constexpr int inCanada = 2273, inUK = 2274;
    const PrefsTag& preferences = *PrefGetPrefHandleRef();
    if (!SeedbankCachedValues::UsingExtendedTaxModel() ||
        !preferences.GetAmountsIncludeTaxEnabled() || !item.GetIsAmountInclTax()) {
        return;
    }
    const int country = preferences.GetCountry();
    if (country != countryCanada && country != countryUK) return;
    const int message = country == countryCanada ? inCanada : inUK;
    OneTimeNotice(message);
}

// Tells a person who is there. Answers that the value is refused.
bool RefuseField(FormWinTag* form, Object field, int list, int entry) {
    if (!form) return true;
    FormWinWarnMsg(form, field, list, entry);
    FormWinRefreshObj(form, field);
    return true;
}

bool RefusesQuantity(FormWinTag* form, const BalType& quantity, bool isChanged) {
    constexpr int isNegative = 2839;
    if (quantity.IsNegative() && PrefGetPrefHandleRef()->GetPreventNegativeQOH()) {
        return RefuseField(form, qtyOnHandField, Strings::furtherRefusals, isNegative);
    }
    if (!KestraneInventory::IsKestraneEnabled() || !isChanged) return false;
    if (form) {
        KestraneInventory::KestraneNewItemQohMsg();
        FormWinRefreshObj(form, qtyOnHandField);
    }
    return true;
}

bool RefusesDepositAccount(FormWinTag* form, CItem& item, const CAccnt& account) {
    constexpr int isReceivable = 60, isUndeposited = 166;
    if (account.IsNotValid()) return false;
    if (account.GetType() == ACCNT_RECEIVABLE) {
        return RefuseField(form, depositAccntField, Strings::refusals, isReceivable);
    }
    if (account.IsSpecial(SPECIAL_UNDEPOSITED)) {
        return RefuseField(form, depositAccntField, Strings::refusals, isUndeposited);
    }
    if (item.GetDepositType() != DEPOSIT_TO_ACCOUNT || account == item.GetPostAccnt()) return false;
    const ResultCode result = item.SetPostAccnt(account);
    if (form && Result::Failed(result)) {
        item.OnValidateFieldFailed(depositAccntField, form->Find(depositAccntField), result, form);
    }
    return Result::Failed(result);
}

}  // namespace

// -- The set-up

// A form comes here again for the next item, and when its item has changed in the file. A new item
// has what one of its type begins with by then, or what it has taken over from another.
void CItem::InitializeEditForm(FormWinTag* form, short view) {
    CItemEditStateType& state = StateOf(form);
    const bool isOpening = !state.subscriber;
    if (isOpening && IsNew()) {
        const bool namesType = view > ITEM_SERVICE && view <= ITEM_SALES_TAX_GROUP + 1;
        if (namesType && view != GetView()) SetTypeFromView(view);
        SetOpeningQtyDate(GetSystemDate());
    }
    const bool mayBeEdited = IsNew() ? state.isSetUp : IsWriteLocked() || IsEditDataDirty(&state);
    if (!mayBeEdited) state.Fill(*this);
    state.isSetUp = true;
    LeaveTables(form);
    SetItemFormType(form, false);
    SetItemSub(form, false);

    const PrefsTag& preferences = *PrefGetPrefHandleRef();
    if (IsNew() && GetType() != ITEM_FIXED_ASSET) {
        FormWinAddObjFormat(form, typeField, opensAtOnceFormat);
    }
    if (preferences.IsItemCategorisationFeatureEnabled()) SetDefaultCategory();
    if (isOpening) state.subscriber = std::make_unique<ElItemEdListChanged>(form);
    TreeElement::InitializeEditForm(form, view);
    SetPrefWatcher(new ItemPrefWatcher(form));
    if (!IsApproved(enableUnits, *this)) FormWinDisableObj(form, enableUnitsButton);
    if (!IsApproved(changeType, *this)) FormWinDisableObj(form, typeField);
    NameSerialNumbersButton(form);

    // What the form has filled in is no change that a person could lose.
    if (!mayBeEdited) StartEditHere();
    InitializePelmaris(form);
    if (IsCostOverridden()) FormWinDisableObj(form, costField);
    if (preferences.GetIsAccntntCopy()) Enable(form, false, costOverrideField, subtotalTable);
}

void CItem::PrepareForNext(FormWinTag* form, int savedRecNum, short view) {
    if (savedRecNum == 0) return;
    const CItem saved(savedRecNum, featurePlain);
    SetType(savedRecNum == newRecNum ? static_cast<ItemTypeType>(view - 1) : saved.GetType());
    if (GetFixedAssetInitMode() == onlyFixedAssets) {
        FormWinDisableObj(form, typeField);
        InitItemIsSold() ? EnableSalesControls(form) : DisableSalesControls(form);
    }
    InitializeListData();

    if (saved.GetType() == ITEM_PAYMENT) {
        const int usual = PrefGetPrefHandleRef()->GetDefaultDepositAccnt().GetRecNum();
        SetPostAccnt(CAccnt(usual, featurePlain));
        SetDepositType(saved.GetDepositType());
        Enable(form, GetDepositType() == DEPOSIT_TO_ACCOUNT, depositAccntField);
    } else if (saved.GetType() == ITEM_SALES_TAX) {
        SetPostAccnt(CAccnt(0, featurePlain));
        if (SeedbankCachedValues::UsingExtendedTaxModel()) {
            PickListClear(form->Find(taxLineField)->GetPickList());
            DisableSalesTaxLines(form);
        }
    } else {
        SetPostAccnt(saved.GetPostAccnt());
    }
    SetIsPassedThru(saved.GetIsPassedThru());
    SetInvAccnt(saved.GetInvAccnt());
    SetCogsAccnt(saved.GetCogsAccnt());
    if (GetIsPassedThru()) SetItemFormType(form, false);
    SetSalesTaxCode(saved.GetSalesTaxCode());
    if (SeedbankCachedValues::AllowTaxOnPurchases()) SetPurchTaxCode(saved.GetPurchTaxCode());
}

// -- Fields

ResultCode CItem::FieldDataChanged(FormWinTag* form, short field) {
    switch (field) {
        case typeField:
            OnTypeChanged(form, *this);
            break;
        case nameField:
            if (DoItemTypesMatch(GetType(), ITEM_ANY_SALES_TAX) && !*GetShortDesc()) {
                constexpr int salesTax = 11;
                SetLongDesc(Text(Strings::itemForm, salesTax).c_str());
            }
            UpdatePelmaris(form);
            break;
        case isSubBox:
            SetItemSub(form, true);
            break;
        case parentField:
            SetHiddenField(form);
            break;
        case purchaseDescField:
            if (!*GetLongDesc()) SetLongDesc(GetPurchaseDesc());
            break;
        case costField:
            OnCostChanged(form, *this);
            break;
        case costOverrideField:
            OnCostSourceChanged(form, *this);
            break;
        case cogsAccntField:
            if (HandleCogsAccntChange()) FormWinRefreshObj(form, postAccntField);
            break;
        case salesPriceField:
            OnPriceChanged(form, *this);
            break;
        case taxAgencyField:
            if (SeedbankCachedValues::UsingExtendedTaxModel()) SetSalesTaxReturnLine(0);
            OfferTaxLines(form, *this);
            break;
        case onSalesButton:
        case onPurchasesButton:
            OfferTaxLines(form, *this);
            break;
        case qtyOnHandField:
            if (HandleQntyOnHandChange(&StateOf(form))) FormWinRefreshObj(form, totalValueField);
            break;
        case totalValueField:
            HandleTotalValueChange(&StateOf(form));
            break;
        case discountTaxField:
            if (GetType() == ITEM_DISCOUNT) ShowDiscountTaxNote(form, *this);
            break;
        case depositToButton:
        case depositAccntField:
            RememberDeposit(*this, &StateOf(form).depositAccnt);
            break;
        case undepositedButton:
            RememberDeposit(*this, nullptr);
            break;
        case inactiveBox:
            ConfirmHiding(*this);
            break;
        case barcodeField:
            if (form && BarcodeReader::GetBarcodesAreOnPreference()) {
                Show(form, true, barcodeLabel, barcodeField);
                FormWinRefreshObj(form, barcodeField);
            }
            break;
        case includesTaxBox:
            // Older items may have no amounts with tax.
            if (GetGrossSalesPrice().IsZero()) SetNetAndGrossSalesPrice(GetSalesPrice());
            if (GetGrossUnitCost().IsZero()) SetNetAndGrossUnitCost(GetUnitCost());
            ExplainAmountsWithTax(*this);
            break;
        case isSoldBox:
            if (GetIsItemSold()) {
                EnableSalesControls(form);
                SetLongDesc(GetPurchaseDesc());
            } else {
                DisableSalesControls(form);
                SetSaleDate(NullDate);
                if (GetType() == ITEM_FIXED_ASSET) ClearSalesRelatedData();
            }
            break;
        case unitSetField:
            QtyDiscountWarning(discountsInOtherUnit);
            SetIsQtyDiscountUnitChanged(true);
            SetItemFormType(form, true);
            break;
        default:
            break;
    }
    return Result::ok;
}

ResultCode CItem::FormValidateField(FormWinTag* form, short field, void* value,
                                    unsigned char isChanged) {
    switch (field) {
        case salesPriceField: {
            // A discount is taken off, whichever sign a person types.
            BalType& price = *static_cast<BalType*>(value);
            const bool isAdded = price.IsNonZero() && !price.IsNegative();
            if (GetType() == ITEM_DISCOUNT && isAdded) price = BalNegate(price);
            return 0;
        }
        case qtyOnHandField:
            return RefusesQuantity(form, *static_cast<const BalType*>(value), isChanged);
        case depositAccntField:
            return RefusesDepositAccount(form, *this, *static_cast<const CAccnt*>(value));
        case barcodeField:
            return !ItemValidateBarcodeField(form, this, static_cast<const char*>(value), false);
        default:
            return 0;
    }
}

void CItem::OnValidateFieldFailed(short field, FormObjTag* object, ResultCode result,
                                  FormWinTag* form) {
    // The number under which the engine reports on the type of any element.
    constexpr short typeOfElement = 113;
    CAbstractEdListElement::OnValidateFieldFailed(field, object, result, form);
    if (!form) return;
    if (field == typeOfElement &&
        (result == ItemResult::typeOfItemWithSubs || result == ItemResult::typeChangeRefused)) {
        SetItemFormType(form, true);
    }
    FormWinRefreshObj(form, field);
}

short CItem::ExitField(FormWinTag* form, short field, int) {
    if (field == typeField) FormWinClearObjFormat(form, typeField, opensAtOnceFormat);
    return 0;
}
