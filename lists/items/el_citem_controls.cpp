// What the edit form shows of an item's markup, discounts, taxes, landed cost and units.
#include "lists/accounts/el_caccnt.h"
#include "lists/items/el_citem_pending.h"
#include "lists/names/el_cname.h"
#include "lists/units/el_cunit.h"
#include "platform/basekit/bal_math.h"
#include "platform/choicebook/landed_cost.h"
#include "platform/formsmith/form.h"
#include "platform/formsmith/messages.h"
#include "platform/frontdesk/texts.h"
#include "platform/toolbench/currency_format.h"
#include "platform/toolbench/seedbank_cached_values.h"
#include "platform/voucherforms/landed_cost_info.h"

using namespace ItemForm;
using namespace OvEnumerations;

namespace {

constexpr short taxSideControls[] = {onSalesButton, onPurchasesButton, taxSideFrame};

// These number the texts of Strings::itemForm. The first two take a unit's abbreviation as their
// argument, the third takes none.
constexpr int perUnit = 62, quantitiesAreIn = 63, singleUnitTitle = 64;
constexpr int qtyDiscountTitle = 7;
// Compared with GetUoMFeature. A mode of 0 leaves just the button that turns units on.
constexpr int oneUnit = 1, severalUnits = 2;  // for each item, by the preferences

// Each first object goes to the row that the second had before any of them moved.
void MoveToRows(FormWinTag* form, std::initializer_list<std::pair<Object, Object>> moves) {
    // The rows are copied before anything moves, because an object can be moved and also be the
    // model for another. Say the account stands at 180 and is to go to 160, and the vendor is to
    // take the account's row. Read after the account's move, the vendor would end at 160 too
    // instead of 180, and the result would depend on the order of the pairs.
    std::vector<std::pair<FormObjTag*, FormRect>> rows;
    for (const auto& [moved, other] : moves) {
        FormObjTag *object = form->Find(moved), *model = form->Find(other);
        // A pair of which the form lacks either object is skipped, so the moved one keeps its
        // place.
        if (object && model) rows.emplace_back(object, model->place);
    }
    // Just the vertical place changes. Labels and fields stay in their own columns.
    for (const auto& [object, row] : rows) {
        object->place.top = row.top;
        object->place.height = row.height;
    }
}

void SetCaption(FormWinTag* form, Object control, const std::string& text) {
    FormWinSetObjTitle(form, control, text.c_str());
    FormWinRefreshObj(form, control);
}

CUnit BaseUnitOf(const CItem& item) { return {item.GetUnitSet().GetBaseRecNum(), featurePlain}; }

std::string UnitAbbreviation(const CItem& item) {
    constexpr CUnit::AdornmentContext besideAmount = 3;
    const CUnit base = BaseUnitOf(item);
    return base.AdornAbbreviation(item, besideAmount).c_str();
}

// Without an abbreviation the result is empty, so that no phrase is shown around a missing unit.
std::string PerUnit(const CItem& item) {
    const std::string unit = UnitAbbreviation(item);
    return unit.empty() ? unit : Text(Strings::itemForm, perUnit, unit);
}

// A tax is posted to an account of its agency.
void ExplainTaxLines(FormWinTag* form, const CItem& tax) {
    constexpr int chooseLine = 128, salesUntracked = 129, purchasesUntracked = 130;
    const CName& agency = tax.GetTaxAgency();
    // A tax used on purchases is judged by the agency's account for purchases, any other by its
    // account for sales.
    const bool isPaid = tax.GetIsUsedOnPurchTrans();
    const CAccnt& account =
        isPaid ? agency.GetTaxOnPurchasesAccount() : agency.GetTaxOnSalesAccount();
    // The untracked texts need a valid agency that lacks the account of this side. With such an
    // agency a tax used on purchases gives 130 and another tax 129. With no agency yet, or with
    // the account present, the text is 128.
    const int text = agency.IsNotValid() || account.IsValid() ? chooseLine
                     : isPaid                                 ? purchasesUntracked
                                                              : salesUntracked;
    SetCaption(form, taxLineHelpLabel, Text(Strings::itemForm, text, agency.GetName()));
}

}  // namespace

// -- Markup and discounts

void CItem::ShowItemMarkup(FormWinTag* form, unsigned char) const {
    Show(form, GetShowItemMarkupFields(), editMarkupButton, markupLabel, markupText, marginLabel,
         marginText);
}

// Besides setting two captions this may store the calculated markup in the item, so it can ask for
// a write lock.
void CItem::SetMarkupLbl(FormWinTag* form) {
    const BalType shown = CalcMarkupOfChosenType();
    // The exclusive or leaves the percentage bit set when just one of the two is a percentage.
    // That tells 10 from 10%, while for zero the form alone is no difference.
    const bool isOtherForm = (shown.flags ^ GetMarkup().flags) & BalType::percentage;
    const bool differs = shown != GetMarkup() || (isOtherForm && shown.IsNonZero());
    // Looking at an item locks nobody out: its form stores the markup when it saves.
    const bool isLookedAt = IsNotNew() && !IsWriteLocked() && EdListIsEditForm(form);
    // The lock stands last, so it is asked for when there really is something to store. If it is
    // refused, the item keeps its old markup and the captions below still show the calculated one.
    if (differs && HasPriceOrCost() && !isLookedAt && AcquireWriteLockForEditMarkup(form))
        SetMarkup(shown);
    SetCaption(form, markupText, FormatMarkupValue(shown).c_str());
    SetCaption(form, marginText, Money2Str(BalRound(GetMargin(), 2)));
}

void CItem::ShowItemQtyDiscount(FormWinTag* form) const {
    Show(form, GetShowItemQtyDiscountFields(), qtyDiscountButton);
    if (!GetShowItemQtyDiscountFields()) return;
    // After an edit that removed them all there are none, whatever is still stored.
    const bool isKnown = GetAreQtyDiscountsEdited() || !Pending().discounts.empty();
    // The pending list counts once it was edited or holds anything, otherwise the stored records
    // do. With three stored and all removed in this edit, the list is empty but edited, so the
    // count is 0 and the button shows no number.
    const auto count = isKnown ? std::ssize(Pending().discounts) : ItemHasQtyDiscountRecords();
    // The caption is put together from the plain title each time, so an earlier number in brackets
    // doesn't stay in it.
    SetCaption(form, qtyDiscountButton,
               Text(Strings::quantityDiscounts, qtyDiscountTitle) +
                   (count == 0 ? "" : " (" + std::to_string(count) + ")"));
}

void CItem::QtyDiscountWarning(short message) const {
    if (ItemHasQtyDiscountRecords()) OVInfoMsgO(message);
}

// -- Taxes

void CItem::EnableSalesTaxLines(FormWinTag* form) const {
    if (form) Enable(form, true, taxLineObjects);
}

void CItem::DisableSalesTaxLines(FormWinTag* form) const {
    if (form) Enable(form, false, taxLineObjects);
}

void CItem::RebuildSalesTaxLinePickList(FormWinTag* form) {
    const FormObjTag* field = form ? form->Find(taxLineField) : nullptr;
    // A field that has no pick list yet is left alone, and so is the help text beside it.
    if (!field || !field->GetPickList()) return;
    ExplainTaxLines(form, *this);
    std::unique_ptr<PickListTag> lines;
    BuildSalesTaxLinePickList(lines);
    // The form takes over the list, so `lines` must not be used after this.
    FormMgrSetObjPickListHandle(form, taxLineField, std::move(lines));
    FormWinRefreshObj(form, taxLineField);
}

void CItem::ShowHideTaxControls(FormWinTag* form) const {
    const PrefsTag& preferences = *PrefGetPrefHandleRef();
    const bool hasTax = preferences.GetSalesTaxEnabled();
    // The extended model counts only while sales tax itself is turned on.
    const bool isExtended = hasTax && SeedbankCachedValues::UsingExtendedTaxModel();
    if (IsValidComponentTypeForAssembly()) {
        Show(form, hasTax, taxCodeLabel, taxCodeField);
        Show(form, preferences.CanUseAmountsIncludeTax(), includesTaxBox);
    } else if (GetType() == ITEM_DISCOUNT) {
        Show(form, hasTax, discountTaxLabel, discountTaxField, discountTaxNote);
    } else if (GetType() == ITEM_SALES_TAX) {
        Show(form, isExtended, taxSideControls, taxLineObjects);
        if (isExtended) ExplainTaxLines(form, *this);
    }
    // The purchase tax concerns items that are passed through and inventory items. For the others
    // the rows stay as they are.
    if (!GetIsPassedThru() && GetType() != ITEM_INVENTORY) return;
    Show(form, isExtended, purchaseTaxLabel, purchaseTaxField);
    // With the purchase tax shown there is no gap, and nothing may move.
    if (isExtended) return;

    // What stands below the purchase tax closes the gap.
    if (!IsInventoryOrAssembly()) {
        // The vendor takes the account's row and the account that of the tax code. This relies on
        // the form's first layout: run again on the moved objects, it would put the vendor on the
        // same row as the account.
        MoveToRows(form, {{vendorLabel, cogsAccntLabel},
                          {vendorField, cogsAccntField},
                          {cogsAccntLabel, taxCodeLabel},
                          {cogsAccntField, taxCodeField}});
    } else if (CLandedCostLauncher::IsLandedCostFeatureEnabled()) {
        // Here the chain has one more link: vendor to account, account to landed cost, landed cost
        // to tax code. The cost's unit text goes along to the same row as the cost.
        MoveToRows(form, {{vendorLabel, cogsAccntLabel},
                          {vendorField, cogsAccntField},
                          {cogsAccntLabel, landedCostLabel},
                          {cogsAccntField, landedCostText},
                          {landedCostLabel, taxCodeLabel},
                          {landedCostText, taxCodeField},
                          {landedCostUnitText, taxCodeField}});
    } else {
        // ShowLandedCost hides the landed cost in this case, so the vendor can take its row
        // directly and the account that of the tax code.
        MoveToRows(form, {{vendorLabel, landedCostLabel},
                          {vendorField, landedCostText},
                          {cogsAccntLabel, taxCodeLabel},
                          {cogsAccntField, taxCodeField}});
    }
}

// -- Landed cost

void CItem::SetLandedcostLbl(FormWinTag* form) const {
    const BalType cost = LandedCostInfoMgr::GetInstance().GetRecentLandedCostForItem(GetRecNum());
    SetCaption(form, landedCostText, cost.IsZero() ? "n/a" : Money2Str(cost));
}

void CItem::ShowLandedCost(FormWinTag* form) const {
    const bool isOn = CLandedCostLauncher::IsLandedCostFeatureEnabled();
    // The cost is looked up just while the feature is on, as its fields are hidden otherwise.
    if (isOn) SetLandedcostLbl(form);
    Show(form, isOn, landedCostLabel, landedCostUnitText, landedCostText);
}

// -- Units

void CItem::ShowUnitSet(FormWinTag* form, bool& namesStockUnit) const {
    // Set first because the method can return early. The caller learns from it whether the title
    // of the stock frame names the unit.
    namesStockUnit = false;
    const int mode = PrefGetPrefHandleRef()->GetUoMFeature();
    Show(form, mode == 0, enableUnitsButton);
    Show(form, mode != 0, unitSetLabel, unitSetField, editUnitSetButton);
    if (mode == 0) return;
    Enable(form, GetUnitSet().IsValid(), editUnitSetButton);
    const FormObjTag* label = form->Find(stockFrame);
    // A frame that is missing or hidden keeps its title, and then the caller is told that no unit
    // is named.
    namesStockUnit = GetUnitSet().IsValid() && label && label->shown;
    if (namesStockUnit) {
        SetCaption(form, stockFrame,
                   Text(Strings::itemForm, quantitiesAreIn, UnitAbbreviation(*this)));
    }
    if (mode == oneUnit) SetCaption(form, unitSetLabel, Text(Strings::itemForm, singleUnitTitle));
}

// The text is kept in the item because a reference to it is returned. It changes with the next
// call for the same item.
const Util::TString& CItem::GetUnitSetString() const {
    if (GetUnitSet().IsNotValid()) return m_own.unitSetText = "";
    const CUnit base = BaseUnitOf(*this);
    if (PrefGetPrefHandleRef()->GetUoMFeature() != severalUnits) {
        return m_own.unitSetText = base.AdornNameAndAbbreviation(CUnit::contextItemForm);
    }
    // A set named Length with the base unit ft gives "Length:ft".
    return m_own.unitSetText = (GetUnitSet().GetName() + std::string(":") + base.GetAbbv()).c_str();
}

// This text and those for cost and landed cost are equal, but each has its own member, so asking
// for one leaves references to the others as they were.
const Util::TString& CItem::GetSaleUnitString() const {
    return m_own.saleUnitText = PerUnit(*this).c_str();
}

const Util::TString& CItem::GetCostUnitString() const {
    return m_own.costUnitText = PerUnit(*this).c_str();
}

const Util::TString& CItem::GetLandedCostUnitString() const {
    return m_own.landedCostUnitText = PerUnit(*this).c_str();
}
