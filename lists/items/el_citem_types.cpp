// The types of items: what each can be and become, begins with, and which fields it has no use for.
#include <algorithm>

#include "lists/accounts/el_caccnt.h"
#include "lists/items/el_citem.h"
#include "lists/names/el_cname.h"
#include "lists/pricing/markup_calc.h"
#include "platform/frontdesk/texts.h"
#include "platform/toolbench/kill_switch.h"
#include "platform/toolbench/seedbank_cached_values.h"

using namespace OvEnumerations;
using namespace ItemAmounts;

namespace {

// Two calls in ProposeInventoryAccounts drop the returned account, so there the construction
// itself is what is wanted.
CAccnt FindOrMake(SpecialAccountTypeType kind) {
    return CAccnt(kind, specialCreate, true, featurePlain);
}

}  // namespace

bool CItem::IsOfType(std::initializer_list<ItemTypeType> types) const {
    return std::ranges::find(types, GetType()) != types.end();
}

bool CItem::IsInventoryOrAssembly(ItemTypeType type) {
    return ItemKind::Has(type, ItemKind::stock);
}

// A type that already keeps stock gives false even when it has the flag, so a step from inventory
// part to assembly isn't covered by this answer.
bool CItem::AllowedToChangeToInventoryOrAssembly(ItemTypeType type) {
    return ItemKind::Has(type, ItemKind::changes) && !IsInventoryOrAssembly(type);
}

bool CItem::IsValidComponentTypeForAssembly(ItemTypeType type) {
    return ItemKind::Has(type, ItemKind::component);
}

// Keeping the type is fine for whatever type it is. Otherwise the present type and the new one
// must both be plain, so the answer is the same in either direction.
bool CItem::CanChangeType(ItemTypeType type) const {
    return type == GetType() || (Has(ItemKind::plain) && ItemKind::Has(type, ItemKind::plain));
}

// The flag nestsInImport goes before nests: a type that has it follows the kill switch, whatever
// its nests flag says. The unnamed argument isn't filled in, so callers learn no reason from it.
bool CItem::CanElementHaveSubs(long&) const {
    if (!Has(ItemKind::nestsInImport)) return Has(ItemKind::nests);
    // A static, so the switch is read at the first call for such a type and the answer stays until
    // the program ends.
    static const bool isSwitchedOn =
        KillSwitchHelper::getInstance()->IsFeatureEnabled("ExcelImportItemType", "IsEnabled");
    return isSwitchedOn;
}

CanMoveElementType CItem::CanMoveElement() const {
    return Has(ItemKind::nests) ? moveWithChildren : moveAnywhere;
}

// An invalid parent stands for the top level, which every type may have once MustBeWritten has let
// it pass. What is asked about nesting is the type of this item; that the parent has the same type
// is checked in ItemValidation::CheckPlace.
ResultCode CItem::ValidateParent(const CAbstractEdListElement& parent) {
    if (Result::Failed(MustBeWritten(parent))) return ListResult::parentIsNew;
    long reason = 0;
    return parent.IsNotValid() || CanElementHaveSubs(reason) ? Result::ok
                                                             : ItemResult::typeHasNoSubs;
}

bool CItem::CompareView(short view) const {
    // View 0 takes in everything. Any other view is a type plus one, so view 1 stands for the type
    // with the value 0. The comparison goes through DoItemTypesMatch because a view may also name
    // a collective type such as ITEM_ANY_SALES_TAX.
    return view == 0 || DoItemTypesMatch(GetType(), static_cast<ItemTypeType>(view - 1));
}

const char* CItem::GetTypeAbbreviation() const {
    constexpr int abbreviations = 1201;
    // The value of the type serves as the entry in the list of texts, so the texts have to stay in
    // the order of the enum. The result points into the item: it lasts no longer than the item
    // does, and the next call writes to the same place.
    StoreText(m_own.typeAbbreviation, IsGroupEnd() ? "" : Text(abbreviations, GetType()).c_str());
    return m_own.typeAbbreviation;
}

// The cheap answers come first and the searches for uses last. A new item, or one that keeps its
// type, passes as soon as the range is right, since nothing can depend on a change yet.
ResultCode CItem::CheckType(ItemTypeType type) {
    using ItemFeature::IsRefused;
    // The comparison relies on the order of the enum. Collective types and other values outside
    // this run are refused, for a new item too.
    if (type < ITEM_SERVICE || type > ITEM_SALES_TAX_GROUP) return Result::invalidArgument;
    if (IsNew() || type == GetType()) return Result::ok;
    // InUse is the wide search here: besides transactions it finds groups, assemblies, memorized
    // transactions and preferences. With false it shows no message, so the caller decides what is
    // said.
    if (IsInventoryOrAssembly(type) && !IsInventoryOrAssembly() &&
        PrefGetPrefHandleRef()->GetEnhancedInventoryReceiving() && InUse(false)) {
        return ItemResult::usedItemToInventory;
    }
    // Subs must have the type of their parent, as CheckPlace demands, so a parent can't change its
    // type alone.
    if (HasChildren()) return ItemResult::typeOfItemWithSubs;
    if (IsInventoryOrAssembly(type)) {
        if (IsRefused(ItemFeature::toInventory)) return ItemResult::toInventoryNeedsSingleUser;
        // Who edits without the write lock gets both locks with the save.
        if (IsWriteLocked() && !m_edit.holdsLockForType) {
            // The result is remembered so that a further change of type doesn't take the lock
            // twice. When the lock can't be had the flag stays false, the type isn't refused for
            // it, and the next call tries again.
            m_edit.holdsLockForType = AcquireInternalLock(nullptr);
        }
    }
    // The restriction is asked first, because ElementOrSubsHaveTargets queries the lines of the
    // item and perhaps those of its subs.
    return IsRefused(ItemFeature::changeUsedType) && ElementOrSubsHaveTargets()
               ? ItemResult::usedTypeNeedsSingleUser
               : Result::ok;
}

// Adds the questions for a person to what ValidateType decides. They concern a stored item that is
// to become a part or an assembly; an item that is an assembly already, or has the type already,
// leaves before them. A declined question comes back as Result::fail.
ResultCode CItem::OnValidateType(ItemTypeType type) {
    constexpr int toPartTitle = 11, toPart = 13, usedInBuilds = 103, toAssemblyTitle = 167,
                  toAssembly = 168;
    const ResultCode result = ValidateType(type);
    if (Result::Failed(result) || IsNew() || !IsInventoryOrAssembly(type) ||
        IsOfType({ITEM_ASSEMBLY, type})) {
        return result;
    }
    // Result::fail can go with a text in LastFailure, as in CheckSalesTax. It is emptied so that a
    // declined question doesn't bring up the text of an earlier failure.
    LastFailure().clear();
    if (type == ITEM_ASSEMBLY) {
        return OVConfirmMsgO(toAssemblyTitle, toAssembly) ? result : Result::fail;
    }
    // An item that occurs in assembly transactions gets no choice: it is told so and the change
    // fails. The others are asked.
    if (!ItemExistsOnAssemblyTrans())
        return OVConfirmMsgO(toPartTitle, toPart) ? result : Result::fail;
    OVInfoMsgO(usedInBuilds);
    return Result::fail;
}

// Writes the type and then fills the reordering quantities that belong to it. This has to happen
// here, because ClearDataForType empties those of the other type at the next validation.
ResultCode CItem::SetType(ItemTypeType type, CBFunctor0 sender) {
    if (!MayChange()) return ListResult::noWriteLock;
    const bool isOther = type != GetType();
    const ResultCode result = WriteType(type, sender);
    // Stays null when the type is the same, when writing it failed or when nothing is stored, and
    // then there is nothing to carry over.
    const CItem* before = isOther && !Result::Failed(result) ? GetStoredItem() : nullptr;
    if (!before) return result;
    // What was entered since stays.
    const auto carry = [&](const PlaceOf<BalType>& to, const BalType& quantity) {
        if (!IsEntered(Read(to)) && IsEntered(quantity)) Write(to, quantity);
    };
    // The source is the present edit and not the stored item, so a reorder point changed just
    // before counts. With a reorder point of 5 and no build point the build point becomes 5; a
    // build point of 8 that was entered stays 8.
    if (type == ITEM_ASSEMBLY && before->GetType() == ITEM_INVENTORY) {
        carry(placeOfAssemblyBuildPoint, GetReorderPoint());
        carry(placeOfReorderAssemblyQnty, GetReorderInventoryQnty());
    } else if (type == before->GetType()) {
        carry(placeOfReorderPoint, before->GetReorderPoint());
        carry(placeOfReorderInventoryQnty, before->GetReorderInventoryQnty());
        carry(placeOfAssemblyBuildPoint, before->GetAssemblyBuildPoint());
        carry(placeOfReorderAssemblyQnty, before->GetReorderAssemblyQnty());
    }
    return result;
}

// Gives a new item its first values. A stored item returns at once, or its quantities and price
// would be lost.
ResultCode CItem::InitializeListData() {
    if (IsNotNew()) return Result::ok;
    // noQuantity means that nothing is entered, so reordering stays open. The counters below get a
    // real zero instead.
    SetReorderPoint(noQuantity);
    SetReorderInventoryQnty(noQuantity);
    SetAssemblyBuildPoint(noQuantity);
    SetReorderAssemblyQnty(noQuantity);
    for (const auto& place :
         {placeOfQtyOnHand, placeOfQtyOnOrder, placeOfQtyOnSalesOrder,
          placeOfQtyToBeBuiltByPendingBuildTxns, placeOfQtyRequiredByPendingBuildTxns}) {
        Write(place, zeroQuantity);
    }
    SetOpeningQtyDate(GetSystemDate());
    if (GetType() != ITEM_PAYMENT) SetDepositType(DEPOSIT_UNDEPOSITED);
    // The rate starts as a percentage because, without the extended tax model, CheckSalesTax
    // refuses a zero that is money.
    if (GetType() == ITEM_SALES_TAX) SetSalesPrice(zeroPercent);
    if (Has(ItemKind::needsAccount) && GetSalesPrice().IsPercentage()) {
        SetSalesPrice(BalType());
    }

    const PrefsTag* preferences = PrefGetPrefHandleRef();
    // Without preferences the defaults that depend on them are left out, and that isn't a failure.
    if (!preferences) return Result::ok;
    if (IsInventoryOrAssembly()) ProposeInventoryAccounts();
    const bool isTaxable = Has(ItemKind::taxCode);
    // A type without a tax code is set to not taxable. One that has a code is set to taxable, but
    // for that the preferences must have a valid default code. A discount gets its setting even
    // while sales tax is switched off.
    if ((preferences->GetSalesTaxEnabled() || GetType() == ITEM_DISCOUNT) &&
        (!isTaxable || preferences->GetDefaultTaxableCode().IsValid())) {
        SetTaxable(isTaxable);
    }
    if (IsOfType({ITEM_SERVICE, ITEM_INVENTORY, ITEM_NON_INVENTORY})) {
        // The kind of the empty markup tells later steps how to read it: a plain amount under
        // asAmount, zero percent otherwise.
        const bool isAmount =
            preferences->GetMarkupDefinition() == MarkupHelper::MarkupCalc::asAmount;
        SetMarkupNoValidate(isAmount ? BalType() : zeroPercent);
    }
    return Result::ok;
}

// An account that is valid and of the right type stays as chosen. One that is missing or of
// another type gives way to the special account.
void CItem::ProposeInventoryAccounts() {
    const auto isOfType = [](const CAccnt& account, AccntTypeType type) {
        return account.IsValid() && account.GetType() == type;
    };
    if (!isOfType(GetInvAccnt(), ACCNT_OTHER_CURRENT_ASSET)) {
        SetInvAccnt(FindOrMake(SPECIAL_INVENTORY));
    }
    if (!isOfType(GetCogsAccnt(), ACCNT_COST_OF_GOODS_SOLD)) {
        SetCogsAccnt(FindOrMake(SPECIAL_COST_OF_GOODS_SOLD));
    }
    // What is left without an account is posted to these.
    if (!PrefGetPrefHandleRef()->GetRequireAccnts()) {
        FindOrMake(SPECIAL_OPENING_INCOME);
        FindOrMake(SPECIAL_OPENING_EXPENSE);
    }
}

// Brings the dependent fields up to date before the rules look at them; TaxAccounts calls it too,
// to get a tax its account. ClearDataForType comes last, so that it also empties what the steps
// before have filled in for a type without use for it.
ResultCode CItem::SetDataBeforeValidate() {
    RenewOldEditData();
    const ResultCode result = TreeElement::SetDataBeforeValidate();
    // Until the first save the average cost follows the unit cost that was entered. That of a
    // stored item is left alone.
    if (IsNew() && IsInventoryOrAssembly()) InternalSetAvgCost(Bal2Qnty(GetUnitCost()));
    // Has to come before the comparison with the taxes, which would otherwise judge the former
    // cost.
    if (IsCostOverridden()) SetNetAndGrossUnitCost(GetBomTotalCost());
    // Others may have changed the taxes of its codes since the amounts were entered. Where code has
    // set only one of two, the other follows later in the save, as does the markup.
    const bool areEntered = FindEntered(&CItem::GetPrices, m_edit.prices) == noneAlone &&
                            FindEntered(&CItem::GetCosts, m_edit.costs) == noneAlone;
    // The same test by which RewriteAmountsWith picks its items. Amounts that still fit their
    // taxes aren't written again.
    if (Has(ItemKind::taxCode) && areEntered && !HasAmountsOfItsTaxes()) {
        RecalcSalesPrices();
        RecalcUnitCosts();
        if (GetShowItemMarkupFields()) UpdateMarkup();
    }
    DropLinesBehindLast();
    return Result::Failed(result) ? result : ClearDataForType();
}

// CheckFixedAsset calls this for an asset without a sale date.
void CItem::ClearSalesRelatedData() {
    SetLongDesc("");
    SetSalesPrice(BalType());
    SetSaleExpense(BalType());
}

// The account that collects a sales tax. It follows from other fields, and so no rule refuses it.
void CItem::SetTaxAccount() {
    // Without the extended model all sales taxes share one special account. With it the agency has
    // two, and the flag for purchases picks between them, so a change of model, agency or flag
    // needs this again.
    if (!SeedbankCachedValues::UsingExtendedTaxModel()) {
        Write(placeOfPostAccnt, FindOrMake(SPECIAL_SALES_TAX));
    } else if (GetIsUsedOnPurchTrans()) {
        Write(placeOfPostAccnt, GetTaxAgency().GetTaxOnPurchasesAccount());
    } else {
        Write(placeOfPostAccnt, GetTaxAgency().GetTaxOnSalesAccount());
    }
}

// Empties each field that the type has no use for and returns the code of the last one that lost
// something, or ok. Fields that are empty already aren't written and aren't reported.
ResultCode CItem::ClearDataForType() {
    ResultCode last = Result::ok;
    const auto clearRecNum = [&](const PlaceOf<std::int32_t>& place, ItemCleared::Field field) {
        if (Read(place) == 0) return;
        Write(place, 0);
        last = field;
    };
    const auto clearAmount = [&](const PlaceOf<BalType>& place, const BalType& empty,
                                 ItemCleared::Field field) {
        const BalType amount = Read(place);
        if (!IsEntered(amount)) return;
        // An entered zero is emptied without being reported, since nothing of worth is lost; an
        // amount of 12.50 is emptied and reported.
        if (amount.IsNonZero()) last = field;
        Write(place, empty);
    };
    const ItemTypeType type = GetType();

    if (!Has(ItemKind::nests)) {
        // A parent is a refusal and isn't quietly removed; just the flag without a parent is
        // dropped.
        if (HasAParent()) return ItemResult::typeIsNeverSub;
        SetIsSubItem(false);
    }
    if (!Has(ItemKind::price)) {
        clearAmount(placeOfSalesPrice, noAmount, ItemCleared::salesPrice);
    }
    if (!Has(ItemKind::account)) clearRecNum(PLACE_OF(postAccnt), ItemCleared::postAccnt);
    if (type == ITEM_SALES_TAX) {
        BalType rate = GetSalesPrice();
        // A new tax whose rate is zero money gets zero percent, which CheckSalesTax accepts. Money
        // other than zero stays as it is and is refused there.
        if (IsNew() && rate.IsZero() && !rate.IsPercentage()) {
            Bal2Percent(rate);
            SetSalesPrice(rate);
        }
        // Stands after the clearing of postAccnt, which therefore can't take the account away.
        SetTaxAccount();
    }
    if (!Has(ItemKind::bought)) {
        clearRecNum(PLACE_OF(cogsAccnt), ItemCleared::cogsAccnt);
        clearAmount(placeOfUnitCost, noAmount, ItemCleared::unitCost);
        clearRecNum(PLACE_OF(prefVendor), ItemCleared::prefVendor);
        clearRecNum(PLACE_OF(unitSet), ItemCleared::unitSet);
        if (*GetActualPurchaseDesc()) {
            SetPurchaseDesc("");
            last = ItemCleared::purchaseDesc;
        }
    }
    if (!Has(ItemKind::taxCode)) clearRecNum(PLACE_OF(salesTaxCode), ItemCleared::salesTaxCode);
    if (!Has(ItemKind::stock)) {
        // The quantities go only while the item is new; those of a stored item are left as they
        // are.
        if (IsNew()) {
            clearAmount(placeOfQtyOnOrder, noQuantity, ItemCleared::qtyOnOrder);
            clearAmount(placeOfQtyOnSalesOrder, noQuantity, ItemCleared::qtyOnSalesOrder);
            clearAmount(placeOfQtyToBeBuiltByPendingBuildTxns, noQuantity,
                        ItemCleared::qtyToBeBuilt);
            clearAmount(placeOfQtyRequiredByPendingBuildTxns, noQuantity,
                        ItemCleared::qtyRequiredByBuilds);
            clearAmount(placeOfQtyOnHand, noQuantity, ItemCleared::qtyOnHand);
            // The empty value is itself a zero here. Without this test a value of zero would be
            // written anew at each validation.
            if (GetValOnHand().IsNonZero()) {
                clearAmount(placeOfValOnHand, zeroQuantity, ItemCleared::valOnHand);
            }
        }
        clearRecNum(PLACE_OF(invAccnt), ItemCleared::invAccnt);
        // For this date empty means today, as InitializeListData sets it. The comparison keeps an
        // unchanged date from being reported.
        if (GetOpeningQtyDate() != GetSystemDate()) {
            SetOpeningQtyDate(GetSystemDate());
            last = ItemCleared::openingQtyDate;
        }
    }
    // Between the two types of the inventory, the other's quantities go without a word.
    const ResultCode beforeReordering = last;
    if (type != ITEM_INVENTORY) {
        clearAmount(placeOfReorderPoint, noQuantity, ItemCleared::reorderPoint);
        clearAmount(placeOfReorderInventoryQnty, noQuantity, ItemCleared::reorderPoint);
    }
    if (type != ITEM_ASSEMBLY) {
        clearAmount(placeOfAssemblyBuildPoint, noQuantity, ItemCleared::assemblyBuildPoint);
        clearAmount(placeOfReorderAssemblyQnty, noQuantity, ItemCleared::assemblyBuildPoint);
    }
    // Takes back what the two steps above have reported. A part that loses a build point therefore
    // returns what was reported before them, or ok.
    if (IsInventoryOrAssembly()) last = beforeReordering;
    if (type != ITEM_PAYMENT) clearRecNum(PLACE_OF(paymentMethod), ItemCleared::paymentMethod);
    if (type != ITEM_SALES_TAX) clearRecNum(PLACE_OF(taxAgency), ItemCleared::taxAgency);
    if (!Has(ItemKind::customFields)) {
        for (long field = 0; field < TOT_ITEM_CUSTOM_FIELDS; ++field) {
            if (!*GetCustFieldData(field)) continue;
            Write(placeOfCustFieldData.At(field), "");
            last = ItemCleared::customFields;
        }
    }
    // With several losses the later step wins: an item that loses its unit cost and its custom
    // fields reports the custom fields.
    return last;
}
