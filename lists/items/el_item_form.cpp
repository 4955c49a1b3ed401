// Makes the item form: each of its fields is bound to the item, whatever type that has, because a
// person can choose another one in the open form.
#include "lists/items/el_item_form.h"

#include "lists/items/el_ccategory.h"
#include "lists/items/el_item.h"
#include "lists/items/el_item_tables.h"
#include "lists/items/el_item_types.h"
#include "lists/small/el_cpmet.h"
#include "lists/small/el_cproj.h"
#include "lists/small/el_csalestaxcode.h"
#include "lists/units/uomsetcombobox.h"
#include "platform/choicebook/current_prefs.h"
#include "platform/formsmith/layouts.h"
#include "platform/hostframe/nudge.h"
#include "platform/toolbench/errors.h"
#include "platform/toolbench/seedbank_cached_values.h"

using namespace ItemForm;
using namespace OvEnumerations;

namespace {

// Without its choices a field is of no use, but the rest of the form is.
std::unique_ptr<PickListTag> OrEmpty(std::unique_ptr<PickListTag> list) {
    constexpr int noChoices = 93;
    if (list) return list;
    ErrorHandler(Strings::itemFormFaults, noChoices, 1);
    return PickListNew();
}

std::unique_ptr<PickListTag> BuildTaxLines(CItem& item) {
    if (!SeedbankCachedValues::UsingExtendedTaxModel()) return PickListNew();
    std::unique_ptr<PickListTag> lines;
    item.BuildSalesTaxLinePickList(lines);
    return OrEmpty(std::move(lines));
}

std::vector<FormBinding> Bind(CItem& item, CItemEditStateType& state,
                              std::unique_ptr<PickListTag> types) {
    return {{typeField, item.ItemTypeBinder(), std::move(types)},
            {nameField, item.ListNameBinder()},
            {assetNewButton, item.IsAssetNewBinder()},
            {isSubBox, item.IsSubItemBinder()},
            {parentField, item.ParentBinder()},
            {partNumberField, item.ManPartNumBinder()},
            {categoryField, item.CategoryBinder()},
            {barcodeField, item.BarcodeItemBinder()},
            {classField, item.ClassBinder()},
            {unitSetField, item.UnitSetBinder(), item.GetUnitSetCombo()},
            {passedThruBox, item.IsPassedThruBinder()},

            {purchaseDescField, item.PurchaseDescriptionBinder()},
            {assetPurchaseDescField, item.PurchaseDescriptionBinder()},
            {purchaseDateField, item.PurchaseDateBinder()},
            {costField, item.UnitCostBinder()},
            {costUnitText, item.CostUnitStringBinder()},
            {costOverrideField, item.PrefCostOverrideBinder(),
             OrEmpty(CItem::BuildCostOverridePickList())},
            {purchaseTaxField, item.PurchTaxCodeBinder()},
            {assetVendorField, item.VendorMfgBinder()},
            {assetAccntField, item.PostingAccountBinder()},
            {landedCostUnitText, item.LandedCostUnitStringBinder()},
            {cogsAccntField, item.CogsAccountBinder()},
            {vendorField, item.PreferredVendorBinder()},

            {isSoldBox, item.IsItemSoldBinder()},
            {assetSalesDescField, item.DescriptionBinder()},
            {salesDescField, item.DescriptionBinder()},
            {taxDescField, item.DescriptionBinder()},
            {saleDateField, item.SaleDateBinder()},
            {salesPriceField, item.SalesPriceBinder()},
            {saleUnitText, item.SaleUnitStringBinder()},
            {saleExpenseField, item.SaleExpenseBinder()},
            {taxCodeField, item.SalesTaxCodeBinder()},
            {postAccntField, item.PostingAccountBinder()},
            {discountTaxField, item.SalesTaxCodeBinder()},

            {subtotalTable, SubTotalFieldsTableProc},
            {componentsTable, AssemblyEditItemTableProc},
            {bomTotalText, item.GetBomTotalCostBinder()},
            {printSubsBox, item.PrintSubsBinder()},
            {membersTable, GroupItemTableProc},
            {taxMembersTable, TaxItemTableProc},
            {groupRateText, item.SalesPriceBinder()},

            {invAccntField, item.InventoryAccountBinder()},
            {reorderPointField, item.ReorderPointBinder()},
            {buildPointField, item.AssemblyBuildPointBinder()},
            {reorderMaxField, item.ReorderInventoryQntyBinder()},
            {buildMaxField, item.ReorderAssemblyQntyBinder()},
            {qtyOnHandField, state.QtyOnHandBinder()},
            {totalValueField, item.TotalValueBinder()},
            {openingDateField, item.OpeningQuantityDateBinder()},
            {qtyOnHandText, state.QtyOnHandBinder()},
            {avgCostText, item.AvgCostBinder()},
            {onOrderText, item.QtyOnOrderBinder()},
            {onSalesOrderText, item.QtyOnSalesOrderBinder()},

            {paymentMethodField, item.PaymentMethodBinder()},
            {undepositedButton, item.DepositTypeBinder()},
            {depositAccntField, &state.depositAccnt},
            {taxAgencyField, item.TaxAgencyBinder()},
            {onSalesButton, item.IsUsedOnPurchTransBinder()},
            {taxLineField, item.SalesTaxReturnLineBinder(), BuildTaxLines(item)},

            {assetDescField, item.AssetDescriptionBinder()},
            {locationField, item.LocationBinder()},
            {poNumberField, item.PONumBinder()},
            {serialNumberField, item.SerialNumBinder()},
            {warrantyField, item.WarrantyExpBinder()},
            {assetNotesField, item.NotesBinder()},
            {assetNumberField, item.AssetNumBinder()},
            {costBasisField, item.CostBasisBinder()},
            {depreciationField, item.AccDeprBinder()},
            {bookValueField, item.UnrecBasisBinder()},

            {inactiveBox, item.IsHiddenBinder()},
            {includesTaxBox, item.IsAmountInclTaxBinder()}};
}

// What an item costs is in the home currency, whatever that of its vendor is.
std::int64_t ItemFormProc(FormWinTag* form, FormEventType event, FormObjTag* object, short objectId,
                          std::int64_t lData1, std::int64_t lData2) {
    if (objectId == costField && UsesCurrencies()) {
        if (event == formGetCurrencyKind) return amountInCurrency;
        if (event == formGetCurrencyCode) {
            *ListData::Pointer<Util::TString>(lData2) = GetHomeCurrency().GetCode();
            return 1;
        }
    }
    return EdListEditProc(form, event, object, objectId, lData1, lData2);
}

}  // namespace

FormWinTag* BuildEditForm(EdListTag*, short, EdListEditData* edit, FormWinTag* parent, bool modal) {
    auto& item = static_cast<CItem&>(*edit->element);
    // The windows enter fixed assets apart from the other items, and neither becomes the other in
    // the form. A name that is new in a field may be either.
    const bool isAsset =
        item.GetFixedAssetInitMode() == onlyFixedAssets || item.GetType() == ITEM_FIXED_ASSET;
    const long mode = isAsset        ? onlyFixedAssets
                      : item.IsNew() ? item.GetFixedAssetInitMode()
                                     : noFixedAssets;
    item.SetFixedAssetInitMode(mode);
    CNotify<CNotifyDataEdListUI>::NotifyAll(CNotifyDataEdListUI{&item});

    const bool isInventory =
        item.GetType() == ITEM_INVENTORY || item.GetParent().GetType() == ITEM_INVENTORY;
    std::unique_ptr<PickListTag> types = ItemLoadTypePick(&item, isInventory, mode);
    if (!types) return nullptr;
    FormWinTag* form = FormWinMultiPosCreate(
        GetOVListsInstance(), formId, item.GetItemRectResID(), ItemFormProc, item.GetDiskDataPtr(),
        item.GetRecNum(), parent, edit, modal,
        Bind(item, *static_cast<CItemEditStateType*>(edit->editState), std::move(types)));
    if (!form) return nullptr;

    FOEditChangeView(form->Find(vendorField), NAME_VENDOR + 1, 0);
    FOEditChangeView(form->Find(taxAgencyField), NAME_VENDOR + 1, 0);
    FOEditChangeView(form->Find(depositAccntField), ACCNT_TAKES_DEPOSITS + 1, 0);
    const PrefsTag& preferences = *PrefGetPrefHandleRef();
    if (preferences.GetActivateCategories()) {
        CNotify<CNotifyNudgeHighlighter>::NotifyAll(
            CNotifyNudgeHighlighter{"ItemCategoryOpen", FormWinGetMgrHandle(form)});
    }
    if (preferences.GetFIFO()) {
        constexpr int cost = 66, firstInFirstOut = 67;
        FormWinSetObjTitle(
            form, avgCostLabel,
            (Text(Strings::itemForm, firstInFirstOut) + "\n" + Text(Strings::itemForm, cost))
                .c_str());
    }
    return form;
}

UOMSetComboBox* CItem::GetUnitSetCombo() {
    if (!m_edit.unitSetCombo) m_edit.unitSetCombo = std::make_shared<UOMSetComboBox>(this);
    return m_edit.unitSetCombo.get();
}

bool ItemForm::IsApproved(Approval action, CItem& item) {
    return ApproveDataEdListElement{action, &item}.ApproveAll().Succeeded();
}

CItem& ItemForm::ItemOf(const FormWinTag* form) {
    return static_cast<CItem&>(*EdListGetFormElement(form));
}

CItemEditStateType& ItemForm::StateOf(const FormWinTag* form) {
    const auto* edit = static_cast<const EdListEditData*>(FormWinGetRefCon(form));
    return *static_cast<CItemEditStateType*>(edit->editState);
}

bool ItemForm::ItemsHaveClasses() {
    constexpr int toItems = 1;
    const PrefsTag& preferences = *PrefGetPrefHandleRef();
    return preferences.GetUseClasses() && preferences.GetAssignClasses() &&
           preferences.GetAssignClassesSpec() == toItems;
}

void ItemForm::ShowDiscountTaxNote(FormWinTag* form, const CItem& item) {
    constexpr int beforeTax = 30, afterTax = 31;
    const CSalesTaxCode& code = item.GetSalesTaxCode();
    const int note = code.IsValid() && !code.GetIsTaxable() ? afterTax : beforeTax;
    FormWinSetObjTitle(form, discountTaxNote, Text(Strings::itemForm, note).c_str());
}

void ItemForm::ShowFollowersOfCost(FormWinTag* form, CItem& item) {
    Refresh(form, totalValueField, salesPriceField);
    item.UpdateMarkup();
    item.SetMarkupLbl(form);
}
