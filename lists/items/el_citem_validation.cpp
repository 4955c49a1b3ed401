// What has to be right before an item is saved. A save goes through the rules twice: before the
// locks are taken, when a person is asked about the changes that have consequences, and under the
// locks, when the name is compared with those of the other items. An item that is given the name of
// another one becomes one with it.
#include "lists/items/el_citem_validation.h"

#include <set>

#include "lists/customfields/customfieldsdatatype.h"
#include "lists/names/el_cname.h"
#include "lists/sites/item_inventory_site_info_row.h"
#include "lists/small/el_csalestaxcode.h"
#include "platform/basekit/amount_limit.h"
#include "platform/commandhub/one_time_messages.h"
#include "platform/formsmith/form_messages.h"
#include "platform/rollbook/actions.h"
#include "platform/rollbook/lost_records.h"
#include "platform/rollbook/refusals.h"
#include "platform/rollbook/undo.h"

using namespace OvEnumerations;
using namespace ItemResult;
using ItemFeature::IsRefused;

namespace {

// Gives -1, 0 or 1, so that two amounts can be compared by sign alone.
int SignOf(const BalType& amount) { return amount.IsNegative() ? -1 : amount.IsNonZero(); }

}  // namespace

// Prepares the item and applies the rules in the order of the table. The first result other than
// ok ends it. The order matters: CheckSites fills the quantity that CheckOpeningStock reads, and
// AskAboutType has its say before CheckTypeChange refuses.
ResultCode ItemValidation::Run() {
    using V = ItemValidation;
    static constexpr ResultCode (V::*rules[])() = {
        &V::CheckSites,
        &V::CheckParentIsActive,
        &V::AskAboutPrice,
        &V::CheckComponents,
        &V::AskAboutOpeningValue,
        &V::CheckComponentLimit,
        &V::CheckSigns,
        &V::AskAboutPriceBelowCost,
        &V::CheckDuplicate,
        &V::MakeSpecialAccount,
        &V::AskAboutType,
        &V::CheckTypeChange,
        &V::CheckName,
        &V::CheckFixedAsset,
        &V::CheckOpeningStock,
        &V::CheckPercentages,
        &V::CheckTotalValue,
        &V::CheckPlace,
        &V::CheckAccountsAreThere,
        &V::CheckStockAccounts,
        &V::CheckSalesTax,
        &V::CheckAccountTypes,
        &V::AskAboutIncomeAccount,
        &V::AskAboutExpenseAccount,
        &V::CheckCostAccountChange,
        &V::AskAboutTaxAgency,
        &V::CheckRoom,
        &V::AskOtherModules,
        &V::CheckGroup,
        &V::CheckTaxGroup,
        &V::CompleteComponents,
        &V::CheckSubtotal,
    };
    if (m_item.IsGone()) {
        m_item.Succeeded(Refuse(Refusal::deletedMeanwhile));
        return Result::fail;
    }
    // The rules judge derived values too, such as the tax account and the cost of the components,
    // so these have to be set first.
    if (const ResultCode prepared = m_item.SetDataBeforeValidate(); Result::Failed(prepared)) {
        return prepared;
    }
    const CItem* pcOldEdit = m_old = m_item.GetStoredItem();
    // The rules take an m_old of null to mean a new item. A stored item whose record can't be had
    // must stop here, or it would be treated as new.
    if (m_item.IsNotNew() && !Util::Ops::Verify(pcOldEdit, "pcOldEdit")) return Result::fail;
    for (const auto rule : rules) {
        const ResultCode result = (this->*rule)();
        // A merge that went well returns ok, and yet the item has become part of another one. The
        // flag keeps the remaining rules from working on it.
        if (result != Result::ok || m_hasDuplicate) return result;
    }
    return Result::ok;
}

ResultCode ItemValidation::CheckSites() {
    if (!m_preferences.GetMultiSite()) return Result::ok;
    // For a stored item it matters here only whether the type begins to keep stock, which is
    // refused while there are several sites. The quantities below are the opening ones of a new
    // item.
    if (m_old) {
        return m_item.Has(ItemKind::stock) && !m_old->Has(ItemKind::stock) ? typeChangeRefused
                                                                           : Result::ok;
    }
    // A quantity that was entered goes before the sum of the sites.
    if (!m_state || m_state->qtyOnHand.IsNonZero()) return Result::ok;
    m_state->qtyOnHand = ItemAmounts::zeroQuantity;
    for (const auto& row : m_item.GetItemSiteRows()) {
        if (row->IsDeleted()) continue;
        const BalType sum = BalAdd(m_state->qtyOnHand, row->GetQOH());
        // When negative stock is prevented, a row that would take the sum below zero is left out
        // and the next is added to what there was. Rows of 5, -8 and 4 give 9 then, and 1
        // otherwise.
        if (!sum.IsNegative() || !m_preferences.GetPreventNegativeQOH()) m_state->qtyOnHand = sum;
    }
    return Result::ok;
}

ResultCode ItemValidation::CheckParentIsActive() {
    long reason = 0;
    const CItem* parent = GetParent();
    // The parent must be active if the item is. A type that can't have subs isn't refused for it.
    return parent && m_item.CanElementHaveSubs(reason) && parent->GetIsHidden() &&
                   !m_item.GetIsHidden()
               ? ListResult::parentIsInactive
               : Result::ok;
}

// The item's own prices under price levels and billing rate levels were made for the old price.
ResultCode ItemValidation::AskAboutPrice() {
    if (!m_asks || !m_old) return Result::ok;
    const BalType price = m_item.GetSalesPrice(), before = m_old->GetSalesPrice();
    // The kind is compared besides the value, so a change from 10 to 10% counts as a new price.
    if (price == before && price.IsPercentage() == before.IsPercentage()) return Result::ok;
    const bool hasPrices = m_preferences.GetPriceLevelActive() && m_item.HasPriceLevelPrices();
    const bool hasRates = m_item.HasBillingRateLevelRates();
    if (!hasPrices && !hasRates) return Result::ok;
    EDLConfirm& confirm = *m_item.GetEdListConfirm();
    // A change between amount and percentage needs consent, and declining it ends the save. In the
    // other cases the person is told and the save goes on.
    if (price.IsPercentage() != before.IsPercentage()) {
        if (confirm.ConfirmPriceKindChange() != confirmYes) return priceKindChangeDeclined;
    } else if (hasPrices && hasRates) {
        confirm.NotifyPriceChangeBoth();
    } else if (hasPrices) {
        confirm.NotifyPriceChangePriceLevels();
    } else {
        confirm.NotifyPriceChangeBillingRates();
    }
    return Result::ok;
}

ResultCode ItemValidation::CheckComponents() {
    // The condition on m_old keeps the loop from running for a new item. The first component that
    // is refused ends it.
    for (short line = 0; m_old && line < m_item.GetComponentCount(); ++line) {
        const ResultCode result = m_item.ValidateComponent(m_item.GetComponentItem(line));
        if (result != Result::ok) return result;
    }
    return Result::ok;
}

ResultCode ItemValidation::AskAboutOpeningValue() {
    constexpr int stockWithoutValue = 15061;
    // Concerns a new assembly in a form that has a quantity but a total value of zero, and only in
    // the round that asks. Code that saves without a form isn't held up.
    const bool isWorthless = m_asks && m_form && m_state && !m_old && Is(ITEM_ASSEMBLY) &&
                             m_state->qtyOnHand.IsNonZero() && m_state->totalValue.IsZero();
    return isWorthless && FormWinActionMsg(GetOVWinInstance(), m_form, ItemForm::totalValueField,
                                           stockWithoutValue, "HAP_NO_HAP_ID") == 0
               ? priceBelowCostDeclined
               : Result::ok;
}

ResultCode ItemValidation::CheckComponentLimit() {
    return m_item.GetComponentCount() > CItem::GetMaxSubItemsOrComponents(ITEM_ASSEMBLY)
               ? tooManyComponents
               : Result::ok;
}

ResultCode ItemValidation::CheckSigns() {
    return m_item.Has(ItemKind::stock) && AnyPriceOrCost(&BalType::IsNegative) ? wrongSign
                                                                               : Result::ok;
}

// The question is whether to go back to the price.
ResultCode ItemValidation::AskAboutPriceBelowCost() {
    constexpr int belowCost = 2266, changeThePrice = 228;
    // The price is compared with the sum of the components. A price of 100 against a cost of 100
    // passes, while 99.99 brings the question.
    if (!m_asks || !m_form || !Is(ITEM_ASSEMBLY) ||
        m_item.GetSalesPrice() >= m_item.GetBomTotalCost()) {
        return Result::ok;
    }
    return OneTimeOffer(belowCost, Text(Strings::formQuestions, changeThePrice).c_str())
               ? priceBelowCostDeclined
               : Result::ok;
}

// With a duplicate the validation ends here, whatever comes of it.
ResultCode ItemValidation::CheckDuplicate() {
    // Under the locks no one else can take the name any more, so in a person's save the comparison
    // waits for that round. A lost item is looked up before it as well, so that the rules behind
    // this one don't refuse what it lacks.
    const bool wasLost = m_old && EdListWasLost(*m_old),
               isDecidedLater = m_asks && !ServesProgram();
    // What a lost item still lacks doesn't matter when it becomes one with another.
    if (isDecidedLater && !wasLost) return Result::ok;
    CItem other(0, featurePlain);
    m_hasDuplicate = EdListFindDuplicate(&m_item, &other, 0, nullptr, GetParent());
    if (!m_hasDuplicate || isDecidedLater) return Result::ok;
    // A new item has nothing stored that could be merged, so the engine deals with the name that
    // is taken.
    if (!m_old) return ELCheckDuplicateOrPendingDelete(&m_item, &other, m_form);
    // A lost item is of this type unless its use has told another one.
    const bool mayDiffer = wasLost && m_old->GetType() == ITEM_NON_INVENTORY &&
                           !other.Has(ItemKind::stock) && !other.Has(ItemKind::lines);
    // Compared with the stored type, not the edited one. The exception lets a lost item that is
    // stored as non-inventory join an item of another type, provided that this one has neither
    // stock nor lines.
    if (other.GetType() != m_old->GetType() && !mayDiffer) return nameOfOtherType;
    // What is stored is what would be merged, whichever type the edit has given it.
    if (other.GetType() == ITEM_ASSEMBLY) return nameOfOtherAssembly;
    if (other.GetType() == ITEM_FIXED_ASSET) return assetNameExists;
    // The finance charge item has a special role, so it neither takes in another item nor goes
    // into one.
    if (m_item.GetSpecial() == SPECIAL_ITEM_FINANCE_CHARGE ||
        other.GetSpecial() == SPECIAL_ITEM_FINANCE_CHARGE) {
        return nameOfSpecial;
    }
    // PreLockValidate asks for the rules without the merge. The duplicate is noted, which ends the
    // rules, but nothing is changed.
    if (!m_merges) return Result::ok;
    // The edit state is closed before the merge begins and opened again below if the merge fails.
    if (m_state) m_state->finished = true;
    const ResultCode merged = EdListDoMerge(m_item.GetList(), 0, &m_item, &other, mergeSameName);
    // The form of an item that stays goes on following it.
    if (m_state && Result::Failed(merged)) m_state->finished = false;
    return merged;
}

// Three types have a question of their own; a change to another type asks nothing here. The
// questions are put when the type is allowed at all, and CheckTypeChange gives the refusal
// otherwise.
ResultCode ItemValidation::AskAboutType() {
    static constexpr struct {
        ItemTypeType type;
        BOConfirmType (EDLConfirm::*ask)();
        ResultCode declined;
    } questions[] = {
        {ITEM_SERVICE, &EDLConfirm::ConfirmChangeToService, toServiceDeclined},
        {ITEM_INVENTORY, &EDLConfirm::ConfirmChangeToInventoryPart, toInventoryDeclined},
        {ITEM_ASSEMBLY, &EDLConfirm::ConfirmChangeToAssembly, toAssemblyDeclined},
    };
    if (!m_old || Is(m_old->GetType())) return Result::ok;
    // Checked before the questions, so that no one consents to a change that can't be made now.
    if (m_item.Has(ItemKind::stock) && IsRefused(ItemFeature::toInventory)) {
        return toInventoryNeedsSingleUser;
    }
    // What is refused anyway isn't asked.
    const bool asks = m_asks && MayChangeType();
    for (const auto& [type, ask, declined] : questions) {
        if (asks && Is(type) && (m_item.GetEdListConfirm()->*ask)() != confirmYes) {
            return declined;
        }
    }
    return Result::ok;
}

ResultCode ItemValidation::CheckTypeChange() {
    if (!m_old || Is(m_old->GetType())) return Result::ok;
    // CheckType has asked this when the type was entered. The item may have been used since, so
    // the save asks again.
    if (IsRefused(ItemFeature::changeUsedType) && m_item.ElementOrSubsHaveTargets()) {
        return usedTypeNeedsSingleUser;
    }
    return MayChangeType() ? Result::ok : typeChangeRefused;
}

ResultCode ItemValidation::CheckName() {
    return *m_item.GetName() ? Result::ok : ListResult::nameEmpty;
}

// Whether the asset is sold is told by its sale date. The flag without a date is refused, while a
// date without the flag counts as sold.
ResultCode ItemValidation::CheckFixedAsset() {
    if (!Is(ITEM_FIXED_ASSET)) return Result::ok;
    const BalType cost = m_item.GetUnitCost();
    const bool isSold = m_item.GetSaleDate() != NullDate;
    if (!*m_item.GetActualPurchaseDesc()) return purchaseDescriptionMissing;
    if (m_item.GetPurchaseDate() == NullDate) return purchaseDateMissing;
    // A cost that wasn't entered is refused like a negative one, while an entered zero passes.
    if (cost.IsNegative() || !ItemAmounts::IsEntered(cost)) return assetCostNegative;
    if (m_item.GetIsItemSold() && !isSold) return saleDateMissing;
    if (isSold && !*m_item.GetLongDesc()) return saleDescriptionMissing;
    if (m_item.GetSalesPrice().IsNegative()) return wrongSign;
    // This rule changes the item: without a sale date, its sales description, price and expense
    // are emptied.
    if (!isSold) m_item.ClearSalesRelatedData();
    return Result::ok;
}

ResultCode ItemValidation::CheckOpeningStock() {
    if (!m_state && m_item.IsNew() && m_item.Has(ItemKind::stock) &&
        m_item.GetQtyOnHand().IsNonZero()) {
        // It would be lost.
        m_item.Succeeded(
            {Result::fail, "The opening stock of a new item is saved with its edit state."});
        return Result::fail;
    }
    // Stock that is already kept follows from transactions, so a new quantity is refused unless
    // the edit state says that the inventory was changed by one.
    if (m_state && m_old && m_old->Has(ItemKind::stock) && m_item.Has(ItemKind::stock) &&
        !m_state->inventoryChanged && m_state->HasNewQuantity()) {
        m_item.Succeeded(
            {Result::fail, "The stock of \"" + std::string(m_old->GetName()) +
                               "\" follows from its transactions. Enter one to change it."});
        return Result::fail;
    }
    if (!m_state || !m_state->HasOpeningStock(m_old)) return Result::ok;
    // Code may have given its value to the item alone.
    if (m_state->totalValue.IsBlank()) m_state->totalValue = m_item.GetTotalValue();
    const BalType &quantity = m_state->qtyOnHand, &value = m_state->totalValue;
    // A value needs a quantity of the same sign. A quantity of 10 with a value of -50 is refused,
    // as is 0 with 50; 10 with a value of zero passes.
    if (value.IsNonZero() && quantity.IsZero()) return valueWithoutQuantity;
    if (value.IsNonZero() && SignOf(quantity) != SignOf(value)) return quantityAndValueSigns;
    if (!m_item.Has(ItemKind::stock) || quantity.IsZero()) return Result::ok;
    const DateType32 date = m_item.GetOpeningQtyDate();
    // The one day is passed as both ends of the range. Since this may ask for a password, it is
    // done only in the round that asks.
    if (m_asks && Result::Failed(PasswordDateTransAvailable(0, date, date, m_form, false))) {
        return dateIsClosed;
    }
    // A date whose month is 0 isn't set and passes. The condense date itself is still refused; the
    // day after it is the first that is allowed.
    return date.month != 0 && date <= m_preferences.GetLatestInvCondenseDate() ? beforeCondenseDate
                                                                               : Result::ok;
}

// Applies to types with stock and to items that are passed through. For others a percentage may be
// a proper price.
ResultCode ItemValidation::CheckPercentages() {
    return (m_item.Has(ItemKind::stock) || m_item.GetIsPassedThru()) &&
                   AnyPriceOrCost(&BalType::IsPercentage)
               ? percentageNotAllowed
               : Result::ok;
}

ResultCode ItemValidation::CheckTotalValue() {
    if (!m_state) return Result::ok;
    const BalType& value = m_state->totalValue;
    if (!ValidateAmount(value)) return amountOutOfRange;
    // The range holds for every value, the upper limit only for one that was entered.
    return ItemAmounts::IsEntered(value) && !ValidateMaxLimit(value) ? amountTooLarge : Result::ok;
}

ResultCode ItemValidation::CheckPlace() {
    // Has to come before the parent is read, so that a type that doesn't nest is judged as an item
    // at the top. The next step then takes back the flag as well.
    if (!m_item.Has(ItemKind::nests) && m_item.HasAParent()) m_item.SetParent(CItem());
    const CItem* parent = GetParent();
    if (!parent && m_item.GetIsSubItem()) m_item.SetIsSubItem(false);
    // One call finds out where the item would stand, but the answers are given in an order of
    // their own. A parent of another type is named before a parent that is below the item, and too
    // great a depth comes last.
    const ResultCode place = m_item.CheckPlace(parent);
    if (place == ListResult::noParent) return place;
    if (parent && !Is(parent->GetType())) return parentOfOtherType;
    if (place == ListResult::parentIsBelow) return parentIsBelow;
    if (m_old && m_item.HasChildren() && !Is(m_old->GetType())) return typeOfItemWithSubs;
    return place == ListResult::tooDeep ? tooDeep : Result::ok;
}

ResultCode ItemValidation::CheckSalesTax() {
    if (Is(ITEM_SALES_TAX_GROUP) && m_item.GetSubCount() == 0) return taxGroupEmpty;
    // Groups and codes were put together for sales or for purchases. Under the extended model a
    // stored tax can't change sides while one of them names it.
    if (m_isExtended && m_old && (Is(ITEM_SALES_TAX) || Is(ITEM_SALES_TAX_GROUP)) &&
        m_old->GetIsUsedOnPurchTrans() != m_item.GetIsUsedOnPurchTrans()) {
        std::string user;
        const auto isGroup = [&](const CItem& item) {
            // The predicate also keeps the name, so when the search stops at a hit, that is the
            // one shown in the message.
            user = item.GetName();
            return item.GetType() == ITEM_SALES_TAX_GROUP;
        };
        const auto isCode = [&](const CSalesTaxCode& code) {
            user = code.GetName();
            return true;
        };
        if (AnyNaming<CItem>(m_item, isGroup) || AnyNaming<CSalesTaxCode>(m_item, isCode)) {
            CItem::LastFailure() = "\"" + user +
                                   "\" has this tax for the other kind of transaction. Choose "
                                   "another tax there first.";
            return Result::fail;
        }
    }
    if (!Is(ITEM_SALES_TAX)) return Result::ok;
    const BalType rate = m_item.GetSalesPrice();
    // Zero may be a quantity as well, but never money.
    const bool isRate = rate.IsPercentage() || (rate.IsZero() && rate.flags & BalType::quantity);
    if (!m_isExtended && !isRate) return rateNotPercentage;
    const CName& agency = m_item.GetTaxAgency();
    if (agency.IsNotValid()) {
        // The agency may be missing only without the extended model, for a rate of zero and a tax
        // that no transaction has used.
        return rate.IsNonZero() || m_isExtended || m_item.ElementHasTargets() ? taxAgencyMissing
                                                                              : Result::ok;
    }
    if (m_isExtended && !agency.GetIsTaxAgency()) return notATaxAgency;
    // An agency that is the same as before was accepted earlier, so its currency isn't checked
    // again.
    if (m_old && m_old->GetTaxAgency() == agency) return Result::ok;
    // It may have got another one since it was chosen.
    const ResultCode currency = CheckCurrencyOfAgency(agency);
    if (Result::Failed(currency)) return currency;
    // Giving a new tax its first agency isn't a change, so the restriction is for stored taxes.
    return m_old && IsRefused(ItemFeature::changeTaxAgency) ? taxAgencyNeedsSingleUser : Result::ok;
}

ResultCode ItemValidation::CheckRoom() {
    // Only a new item takes up room. The minimum turns results above ok into ok, since Run would
    // stop at anything else; those below ok remain.
    return m_old ? Result::ok
                 : std::min(ValidateEdListWithinListLimit(m_item.GetList(), &m_item), Result::ok);
}

ResultCode ItemValidation::AskOtherModules() {
    return m_asks ? SmallList::AskToSave(m_item, nullptr) : Result::ok;
}

// Empty lines between members stay; those at the end go.
ResultCode ItemValidation::CheckGroup() {
    if (!Is(ITEM_GROUP)) return Result::ok;
    short count = 0;
    for (short line = 0; line < m_item.GetSubCount(); ++line) {
        const CItem& member = m_item.GetSubItem(line);
        if (member.IsNotValid()) {
            m_item.SetGroupQty(line, ItemAmounts::noQuantity);
            continue;
        }
        // Holds the number of lines up to the last member. With a member, an empty line, a member
        // and two empty lines it ends at 3, so the two at the end go and the one in the middle
        // stays.
        count = line + 1;
        if (member.GetType() == ITEM_GROUP) return groupInGroup;
        if (member.GetType() == ITEM_FIXED_ASSET) return assetInGroup;
        const bool isCounted =
            member.Has(ItemKind::counted) || (m_isExtended && member.GetType() == ITEM_SALES_TAX);
        // A quantity is refused for a member of a type that isn't counted. Under the extended
        // model a sales tax may have one.
        if (!isCounted && m_item.GetGroupQty(line).IsNonZero()) return memberHasQuantity;
    }
    if (count != m_item.GetSubCount()) {
        m_item.SetSubCount(count);
        // Goes by the count that was set just before, so the two calls can't change places.
        m_item.DropLinesBehindLast();
    }
    return Result::ok;
}

ResultCode ItemValidation::CheckTaxGroup() {
    if (!Is(ITEM_SALES_TAX_GROUP)) return Result::ok;
    std::set<int> members;
    std::set<bool> areForPurchases;
    for (short line = 0; line < m_item.GetSubCount(); ++line) {
        const CItem& member = m_item.GetSubItem(line);
        if (member.IsNotValid()) continue;
        // The set refuses a second entry of the same record, which is how a member that occurs
        // twice is found.
        if (!members.insert(member.GetRecNum()).second) return memberTwice;
        // Compared with 0 to make it a plain yes or no. Two entries in the set then mean that both
        // sides occur.
        areForPurchases.insert(member.GetIsUsedOnPurchTrans() != 0);
    }
    if (m_isExtended && areForPurchases.size() > 1) {
        constexpr int taxOfOtherSide = 1905;
        CItem::LastFailure() = OVMessage(taxOfOtherSide).GetText();
        return Result::fail;
    }
    // Empty lines aren't stored.
    return members.empty() ? taxGroupEmpty : Result::ok;
}

ResultCode ItemValidation::CompleteComponents() {
    for (short line = 0; line < m_item.GetComponentCount(); ++line) {
        // A component without a quantity is taken once. A zero that was entered stays, as do lines
        // without a component.
        if (!ItemAmounts::IsEntered(m_item.GetComponentQty(line)) &&
            m_item.GetComponentItem(line).IsValid()) {
            const ResultCode result =
                m_item.SetComponentQty(line, QntyCreate(BalType::positive, 1, 0));
            if (Result::Failed(result)) return result;
        }
    }
    // A sum that can't be a cost hasn't replaced the former one.
    return Is(ITEM_ASSEMBLY) && m_item.IsCostOverridden()
               ? m_item.ValidateUnitCost(m_item.GetBomTotalCost())
               : Result::ok;
}

ResultCode ItemValidation::CheckSubtotal() {
    // A program may save a subtotal without fields; a person can't.
    return Is(ITEM_SUBTOTAL) && m_item.GetSubTotalFields() == 0 && !ServesProgram()
               ? subtotalWithoutFields
               : Result::ok;
}

// -- The ways into the rules

ResultCode CItem::ValidateCommon(FormWinTag* form, void* editState, PreOrPostLockValidate phase) {
    // The rules use the preferences throughout, so without them no ItemValidation is made.
    if (!PrefGetPrefHandleRef()) return ListResult::fail;
    return ItemValidation(*this, form, editState, phase).Run();
}

// The round before the locks. The base class goes first, then the required custom fields, then the
// rules with their questions but without the merge, which is left to Validate.
ResultCode CItem::PreLockValidate(FormWinTag* form, void* editState) {
    if (!PrefGetPrefHandleRef()) return ListResult::fail;
    ResultCode result = TreeElement::PreLockValidate(form, editState);
    if (Result::Failed(result)) return result;
    // Required custom fields are demanded from a person who makes a new item, not from a program
    // or when an item is restored.
    if (IsNew() && !ServesProgram() && !EdListIsRestored(*this)) {
        result = ValidateRequiredCustomFields();
    }
    if (Result::Failed(result)) {
        if (form) SetValidateCustomFieldsOnCreate(true);
        return result;
    }
    return ItemValidation(*this, form, editState, beforeLocks).LeaveMerge().Run();
}

// A program may validate an item without a save, and so gets the questions here too.
ResultCode CItem::Validate(FormWinTag* form, void* editState) {
    // A form stores the markup that it shows, also when that is all that is new.
    if (form && GetShowItemMarkupFields()) SetMarkupLbl(form);
    return ValidateCommon(form, editState,
                          ServesProgram() && IsNotNew() ? beforeLocks : afterLocks);
}

namespace {

// That a custom field is missing is said in the dialog of those fields.
void Report(CItem& item, ResultCode result, FormWinTag* form, bool showsForm) {
    if (showsForm) item.TweakFormUIOnValidateFailed(form, result);
    // With a form on show every failure is reported. Without one, a failure of the custom fields
    // isn't reported here, though all others are.
    if ((showsForm && form) || !CustomFieldsDataType::IsItemCustomFieldError(result)) {
        EdListHandleReturn(result, &item, showsForm ? form : nullptr);
    }
}

}  // namespace

bool CItem::OnPreLockValidate(FormWinTag* form, void* editState, unsigned char showsForm) {
    const ResultCode result = PreLockValidate(form, editState);
    if (Result::Failed(result)) Report(*this, result, form, showsForm);
    return !Result::Failed(result);
}

// In a save the engine has just validated the item itself, and writes it next.
ResultCode CItem::OnValidate(FormWinTag* form, void* editState, bool showsForm) {
    // Outside a save, validation runs here. In a save it would repeat the questions of a program
    // and might merge again.
    const ResultCode result = m_edit.isInSave ? Result::ok : Validate(form, editState);
    if (Result::Failed(result)) {
        Report(*this, result, form, showsForm);
        return result;
    }
    if (m_edit.isInSave) {
        // Code may have set one of two linked prices or costs, so the other is worked out here. A
        // form has dealt with both already, and a restored item keeps what it had.
        if (!form && !EdListIsRestored(*this)) {
            if (Has(ItemKind::price)) MatchPrices();
            if (Has(ItemKind::bought)) MatchCosts();
            FollowPriceFromCode();
        }
        // The state arrives without a type and is taken for a CItemEditStateType, so callers must
        // pass one of these or null.
        TidyForType(static_cast<const CItemEditStateType*>(editState));
    }
    return result;
}

void CItem::TweakFormUIOnValidateFailed(FormWinTag* form, ResultCode result) {
    constexpr short selectAll = 2;
    if (!form) return;
    // Leads back to the price with its whole text selected, so that it can be typed over.
    if (result == priceBelowCostDeclined) {
        FormWinSelectObj(form, ItemForm::salesPriceField, selectAll);
    }
    if (!CustomFieldsDataType::IsItemCustomFieldError(result)) return;
    ShowCustomFields(form);
    // Noted once the dialog is open, since the reason is shown there.
    m_edit.isToldWhy = true;
}
