// How the edit of an item begins: its state, the item that is typed into a field, the copy of
// another one; and what a list window and a form ask of the item meanwhile.
#include "frame/refused_setters.h"
#include "lists/items/el_citem.h"
#include "lists/items/el_citem_edit_state.h"
#include "lists/items/el_item.h"
#include "lists/items/el_item_fields.h"
#include "lists/small/el_csalestaxcode.h"
#include "platform/commandhub/command.h"
#include "platform/rollbook/list_window.h"
#include "platform/toolbench/seedbank_cached_values.h"

using namespace OvEnumerations;
using namespace ItemAmounts;

// -- The state

void CItemEditStateType::Fill(const CItem& item) {
    replacePostAccnt = replaceCogsAccnt = replaceTaxAgency = false;
    inventoryChanged = finished = false;
    // Both start equal, so HasNewQuantity is false until another quantity is entered.
    qtyOnHand = knownQuantity = item.GetQtyOnHand();
    totalValue = item.GetValOnHand();
    const PrefsTag* preferences = PrefGetPrefHandleRef();
    // The item's own account counts only if it deposits to an account and has a valid one.
    // Otherwise the company's default is taken, or record 0 when there are no preferences.
    if (item.GetDepositType() == DEPOSIT_TO_ACCOUNT && item.GetPostAccnt().IsValid()) {
        depositAccnt.SetRecNum(item.GetPostAccnt().GetRecNum());
    } else {
        depositAccnt.SetRecNum(preferences ? preferences->GetDefaultDepositAccnt().GetRecNum() : 0);
    }
}

bool CItemEditStateType::HasOpeningStock(const CItem* stored) const {
    // An item that was already kept in stock has no opening stock, even if inventoryChanged is
    // set.
    return !stored || (inventoryChanged && !stored->Has(ItemKind::stock));
}

ResultCode CItemEditStateType::ValidateQtyOnHand(const BalType& quantity) {
    // A negative quantity is refused only while the preference forbids it; zero passes.
    return quantity.IsNegative() && PrefGetPrefHandleRef()->GetPreventNegativeQOH()
               ? ItemResult::negativeQuantityOnHand
               : Result::ok;
}

ResultCode CItemEditStateType::SetQtyOnHand(const BalType& quantity, CBFunctor0) {
    const ResultCode verdict = ValidateQtyOnHand(quantity);
    // A refused quantity leaves the former one in place. The sender is not used, as no listeners
    // are told here.
    if (!Result::Failed(verdict)) qtyOnHand = quantity;
    return verdict;
}

void* CItem::InitEditState(std::int64_t) {
    // The caller holds the state as a plain pointer and has to give it back to DestroyEditState.
    auto* state = new CItemEditStateType;
    state->Fill(*this);
    return state;
}

void CItem::ReinitEditState(void* editState, std::int64_t) {
    auto* state = static_cast<CItemEditStateType*>(editState);
    if (!state) return;
    state->Fill(*this);
    // The form has to be set up again for the present item. areButtonsPlaced stays as it is,
    // because it belongs to the layout and not to the item.
    state->isSetUp = state->keepsType = false;
}

void CItem::DestroyEditState(void* editState) {
    // The cast is needed for the destructor to run, which frees the subscriber too. Null does no
    // harm.
    delete static_cast<CItemEditStateType*>(editState);
}

// -- New items

void CItem::SetTypeFromView(short view) {
    // Views are numbered one above the types, so view 1 is type 0. A result outside the range from
    // service to sales tax group becomes a service.
    auto type = static_cast<ItemTypeType>(view - 1);
    if (type == ITEM_ANY_SALES_TAX) type = ITEM_SALES_TAX;
    SetType(type >= ITEM_SERVICE && type <= ITEM_SALES_TAX_GROUP ? type : ITEM_SERVICE);
    InitializeListData();
}

bool CItem::SetupOrvaAdd(char* name, short view, std::int64_t above, EdListAddNewMiscData*) {
    // The blanks are stripped from a copy, so the caller's text stays as it was typed.
    char own[sizeof(Fields::name)];
    StoreText(own, name);
    StrRStrip(own, ' ', sizeof own - 1);
    if (!TakenOrTold(*this, {SetName(own)})) return false;
    const auto* parent =
        dynamic_cast<const CItem*>(ListData::Pointer<const CAbstractEdListElement>(above));
    const bool isPart = parent && parent->IsValid();
    // Below a parent the new item takes the parent's view, and with it the type; the view that was
    // asked for counts only at the top.
    SetTypeFromView(isPart ? parent->GetView() : view);
    if (!isPart) return true;
    const bool taxesPurchases = SeedbankCachedValues::AllowTaxOnPurchases();
    // The braces evaluate from left to right, so the parent is set before the tax codes. All the
    // setters have run by the time their results are looked at.
    return TakenOrTold(*this,
                       {SetParent(*parent), SetSalesTaxCode(parent->GetSalesTaxCode()),
                        taxesPurchases ? SetPurchTaxCode(parent->GetPurchTaxCode()) : Result::ok,
                        parent->GetIsHidden() ? SetIsHidden(true) : Result::ok});
}

// -- Copies

ResultCode CItem::DuplicateFinish(const CAbstractEdListElement&) {
    constexpr int copyOf = 158;
    const std::string prefix = Text(Strings::fieldLabels, copyOf), name = GetName();
    // A name that has the prefix already doesn't get a second one. The strict comparison leaves
    // room for the closing zero; if both together don't fit, the name stays unchanged.
    if (!name.starts_with(prefix) && prefix.size() + name.size() < sizeof(Fields::name)) {
        SetName((prefix + name).c_str());
    }
    // The copy starts with nothing on hand or on order and without value, cost or history.
    if (Has(ItemKind::stock)) {
        for (const auto& quantity :
             {placeOfQtyOnHand, placeOfQtyOnOrder, placeOfQtyOnSalesOrder,
              placeOfQtyToBeBuiltByPendingBuildTxns, placeOfQtyRequiredByPendingBuildTxns}) {
            Write(quantity, zeroQuantity);
        }
        InternalSetValOnHand(BalType());
        InternalSetAvgCost(BalType());
        InternalSetLatestTargDate(NullDate);
        InternalSetLatestTargNum(0);
        InternalSetHistDiskSize(0);
    }
    // What tells the original from all other items, and what was attached to it, stays with it.
    SetBarcode("");
    _InternalSetExternalIdent("");
    InternalSetSpecial(SPECIAL_ITEM_NONE);
    SetHasAttachments(false);
    // Comes last, so that the changes above don't leave the copy marked as needing to be written.
    ClearNeedsToBeWritten();
    return Result::ok;
}

bool CItem::PopupSpecialDup(short view) {
    const FixedAssetMode mode = GetType() == ITEM_FIXED_ASSET ? onlyFixedAssets : noFixedAssets;
    const bool isFree = CloseItemForms(mode);
    // PostInit looks for this mark on its model to tell a copy from an ordinary new item, so it is
    // set before the message gets the item.
    SetIsItemBeingDuplicated(true);
    if (isFree) new ActivateEditMsg(GetList(), view, mode, this, true);
    return true;
}

// The form's element goes on from the item that was made for it.
void CItem::PostInit(const CAbstractEdListElement* model) {
    const auto* copy = dynamic_cast<const CItem*>(model);
    if (!copy || IsNotNew()) return;
    // The mode is taken over from any item given as model, the contents only from one that is
    // being duplicated.
    m_own.fixedAssetInitMode = copy->GetFixedAssetInitMode();
    if (!copy->GetIsItemBeingDuplicated()) return;
    // The mark stays on the new element only if the duplication succeeded.
    SetIsItemBeingDuplicated(!Result::Failed(DuplicateItself(*copy)));
}

// -- Windows and forms

short CItem::DoubleClick(void*, FOListColIdType* column) {
    constexpr short ownFields = EdListWindow::Column::ownFields, handled = -1;
    // The price levels number their fields from the start.
    if (!column || column->m_component != ownFields ||
        column->m_field != ItemField::hasAttachments) {
        // Zero means that the click was not dealt with here.
        return 0;
    }
    // A command that fails is only logged; the click still counts as handled.
    ExecuteCommandInCurrentContext("ovw:el_attachment?ListType=Items&Src=Column&RecordNumber=" +
                                   std::to_string(GetRecNum()))
        .LogFailure();
    return handled;
}

void CItem::EditSubItem(const CItem* line) {
    constexpr int chooseALine = 93, editItem = 25;
    if (!line || line->IsEmptyItem()) {
        OVWarnMsgWithHelpO(Text(Strings::formTitles, editItem).c_str(),
                           Text(Strings::questions, chooseALine).c_str(), "");
        return;
    }
    OVCommands
        .Execute("ovw:edit_item?RecordNumber=" + std::to_string(line->GetRecNum()) + "&Modal=1")
        .LogFailure();
    // The component may have a new cost now, so the total is worked out again after the command.
    UpdateTotalBOMCost();
}

void CItem::ShowAssetRecordControls(FormWinTag* form) {
    constexpr int assetInformation = 53;
    FormWinSetObjTitle(form, ItemForm::assetRecordsFrame,
                       Text(Strings::itemForm, assetInformation).c_str());
    Show(form, true, ItemForm::assetRecordsFrame, ItemForm::assetRecordObjects);
}
