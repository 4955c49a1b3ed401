// The editor's form: its rows of conditions, its rounding field and its buttons.
#include <algorithm>

#include "frame/user_action.h"
#include "lists/customfields/customfielddefs.h"
#include "lists/items/el_citem.h"
#include "lists/items/el_citem_custom_fields.h"
#include "lists/items/el_item.h"
#include "lists/items/el_item_types.h"
#include "lists/names/el_name_custom_fields.h"
#include "lists/pricing/level_prices.h"
#include "lists/pricing/price_rule_dialogs.h"
#include "lists/pricing/priceruleedit.h"
#include "lists/pricing/priceruleexecuter.h"
#include "platform/basekit/bal_math.h"
#include "platform/basekit/ops.h"
#include "platform/choicebook/current_prefs.h"
#include "platform/commandhub/one_time_messages.h"
#include "platform/eventtally/functions.h"
#include "platform/filewarden/active_file.h"
#include "platform/formsmith/dialog.h"
#include "platform/formsmith/list_choices.h"
#include "platform/formsmith/messages.h"
#include "platform/formsmith/sub_form.h"
#include "platform/toolbench/kill_switch.h"

using namespace OvEnumerations;
using namespace PriceRuleForm;
namespace Saved = PriceCondition;

namespace {

constexpr short rowForm = 2088, rowsForm = 2093, roundingForm = 2096;
constexpr short roundChoices = 2084, kinds = 2086, itemChoices = 2091, customerChoices = 2092;
constexpr short onlyVendors = NAME_VENDOR + 1;
constexpr int raisesByAmountMessage = 2603, offsetTooLargeText = 1631;
constexpr int amountFormat = 40 | quantityFormat, percentFormat = 8 | percentageFormat;

// Choices of items that exclude each other, with the warning.
constexpr struct {
    // The first is what a row has just been set to, the second what another row already has. Each
    // pair stands here in both directions, because the warning depends on which of the two came
    // later. An item type and a category may be combined.
    int chosen, inUse, warning;
} clashes[] = {{Saved::chosen, Saved::kind, 2875},
               {Saved::chosen, Saved::category, 3038},
               {Saved::kind, Saved::chosen, 2876},
               {Saved::category, Saved::chosen, 3037}};

std::shared_ptr<PickListTag> LoadChoices(short id) {
    return PickListLoadResource(GetOVListsInstance(), id);
}

std::unique_ptr<PickListTag> ItemTypes() {
    const bool hasStock = Preferences().GetInventory();
    auto types =
        ItemBuildTypePick(pickGoods, hasStock, false, hasStock, noFixedAssets, includeStock);
    // The list may be null when it couldn't be built, and is then passed on as it is.
    if (types) PickListSort(types.get(), Util::LetterCase::exact);
    return types;
}

// Those that are defined and in use.
std::unique_ptr<PickListTag> CustomFields(bool ofItems) {
    auto fields = PickListNew();
    // The index of the field becomes the id of the entry, and that is what a row keeps in
    // itemField or customerField. Sorting by label afterwards changes only the order shown.
    const auto offer = [&](const auto& definitions, auto isUsed) {
        for (int field = 0; field < std::ssize(definitions.fields); ++field) {
            const auto& one = definitions.fields[field];
            // The flag is given as a pointer to a member, so one loop serves both definitions
            // although their flags have different names. A field without a label is left out even
            // if its flag is set.
            if (*one.label && one.*isUsed) PickListAddItem(fields.get(), field, one.label);
        }
    };
    if (ofItems) {
        CustItemFieldDfnTag definitions;
        GetCustomItemFields(&definitions);
        offer(definitions, &CustItemFieldElementTag::inUse);
    } else {
        CustNameFieldEditTag definitions;
        GetCustomNameFields(&definitions);
        offer(definitions, &CustNameFieldElementTag::customers);
    }
    PickListSort(fields.get(), Util::LetterCase::exact);
    return fields;
}

// A single mark also reads as "Multiple (1)". Without marks, the text tells apart a row in which
// nothing was picked from one whose stored picks are all gone.
std::string PickText(const std::set<int>& marks, bool noneLeft, const char* invitation) {
    if (marks.empty()) return noneLeft ? "None..." : invitation;
    return "Multiple (" + std::to_string(marks.size()) + ")";
}

}  // namespace

// The form writes straight into these members and into the rule. Both must therefore stay at their
// addresses while the form is open.
std::vector<FormBinding> PriceRuleEdit::GetBindings() {
    return {{nameField, m_rule.ListNameBinder()},
            {inactiveBox, m_rule.IsHiddenBinder()},
            {descriptionField, m_rule.DescriptionBinder()},
            {conditionsForm, PriceRuleConditionListSubFormProc, this},
            {fromField, m_rule.FromDateBinder()},
            {toField, m_rule.ToDateBinder()},
            {valueField, &m_value},
            {unitField, &m_isAmount},
            {directionField, &m_isHigher},
            {basedOnField, &m_basedOn},
            {roundingField, &m_roundChoice},
            {currencyField, &m_currency},
            {exclusiveBox, m_rule.IsExclusiveBinder()}};
}

// A null form detaches the editor: from then on OnNotify gathers no deletions. With a form,
// everything that depends on the loaded state is brought up to date once.
void PriceRuleEdit::Show(FormWinTag* form) {
    m_form = form;
    if (!form) return;
    ::Show(form, UsesCurrencies(), currencyLabel, currencyField);
    FollowUnit();
    Refresh(form, currencyField);
    RefreshConditionRows();
    CPriceRule::ShowHideRounding(form, this, m_roundChoice);
}

// A percentage may be typed with its sign.
void PriceRuleEdit::FollowUnit() {
    FormWinSetObjFormat(m_form, valueField, m_isAmount ? amountFormat : percentFormat, 0);
}

// The bound members already hold the new input when this runs.
void PriceRuleEdit::OnChanged(short object) {
    if (object == unitField) FollowUnit();
    if (object == valueField) {
        // The sign is dropped from what was typed, so -10 becomes 10 in the field. The direction
        // field alone says which way the price goes.
        m_value = SizeOf(m_value);
        Refresh(m_form, valueField);
    }
    // Tested after a change of either field, so the notice comes whichever of the two is set last.
    if ((object == unitField || object == directionField) && m_isAmount && m_isHigher) {
        OneTimeNotice(raisesByAmountMessage);
    }
    if (object != roundingField) return;
    // For a choice from the table this copies its numbers. For the user-defined one it copies
    // nothing, and the call below opens the dialog.
    ApplyRoundChoice(m_roundChoice, m_rounding);
    CPriceRule::ShowHideRounding(m_form, this, m_roundChoice);
}

// The merge of an element is told before its deletion.
void PriceRuleEdit::OnNotify(const CNotifyDataEdListElementForUI* change) {
    if (!change->m_element) return m_gone.clear();  // rolled back
    const bool isGone = change->m_kind == elementDeleted || change->m_kind == elementMerged;
    if (!m_form || !isGone || change->m_element->IsNew()) return;
    // Keeps the first entry for an element. If 12 is merged into 30, that notice enters 30 as the
    // survivor, and the deletion of 12 that follows can't overwrite it with 0.
    m_gone.try_emplace({change->m_list, change->m_element->GetRecNum()},
                       change->m_survivor ? change->m_survivor->GetRecNum() : 0);
    // A foreign change is followed at once. Others wait in m_gone until the commit is told, since
    // they may still be taken back.
    if (change->m_isForeign) FollowWhatIsGone();
}

void PriceRuleEdit::OnNotify(const DBMgr::CNotifyDataCommitted* committed) {
    // Passes over commits in other databases, whose record numbers mean nothing for this rule.
    if (!m_gone.empty() && IsActiveDatabase(committed->m_database)) FollowWhatIsGone();
}

// What is deleted while the editor is open is picked no longer; of a merge the survivor is.
void PriceRuleEdit::FollowWhatIsGone() {
    // The stored rule has followed too.
    const bool wasChanged = IsChanged();
    bool follows = false;
    // The exchange empties m_gone before the first entry is handled, and the old map lives on as
    // the range of the loop.
    for (const auto& [element, survivor] : std::exchange(m_gone, {})) {
        const auto& [list, recNum] = element;
        // An inner transaction may have been rolled back.
        if (EdListHasElement(list, recNum)) continue;
        for (OnePriceRuleCondition& condition : m_conditions) {
            // Every condition must be asked, even after one has followed, as several rows can name
            // the same element. A short-circuiting "or" would skip the rest.
            follows |= condition.Follow(list, recNum, survivor);
        }
        // Custom prices go by item numbers, so an equal number from another list mustn't touch
        // them.
        if (list != GetItemListPtr()) continue;
        // The survivor keeps a price of its own.
        auto price = m_customPrices.extract(recNum);
        follows |= !price.empty();
        if (price.empty() || survivor == 0) continue;
        // A key can be changed only while its entry is out of the map. If 12 had a price of 5.00
        // and is merged into 30, then 30 gets 5.00 unless it has an entry already, in which case
        // the insertion does nothing.
        price.key() = survivor;
        m_customPrices.insert(std::move(price));
    }
    // If nothing had been edited before, the state after following becomes the new starting point,
    // so the editor still counts as unchanged. That is why the question is asked before the loop
    // alters anything.
    if (!wasChanged) Store(m_loaded);
    if (follows && m_form) RefreshConditionRows();
}

// -- Rounding

void CPriceRule::ShowHideRounding(FormWinTag* form, PriceRuleEdit* state,
                                  PriceRoundChoiceType choice) {
    if (!Util::Ops::Verify(state != nullptr, "pOnePriceRule")) return;
    const bool isOffered = RoundsBy(PriceRuleRounding::ofRule);
    Show(form, isOffered, roundingLabel, roundingField);
    if (!isOffered) return;
    // This choice is an action rather than a state. OK makes the rounding the rule's own, and
    // another button brings back the choice shown last. The member is set along with the local
    // copy because the field is bound to it.
    if (choice == ROUNDCHOICE_USER_DEFINED) {
        const bool isDefined = state->EditCustomRounding() == buttonOK;
        choice = state->m_roundChoice =
            isDefined ? ROUNDCHOICE_OWN_OF_RULE : state->m_shownRoundChoice;
    }
    const auto choices = LoadChoices(roundChoices);
    if (choice == ROUNDCHOICE_OWN_OF_RULE) {
        // GetRoundChoice takes a rounding without a method for none at all, so the rule's own
        // needs one to be recognized when it is loaded again.
        if (state->m_rounding.method == ROUND_NONE) state->m_rounding.method = ROUND_UP;
        // The entry for the rule's own rounding is added with its numbers as text, and the
        // user-defined entry is renamed, as it now leads to editing these.
        PickListAddItem(choices.get(), choice, GetUserRoundingString(state).c_str());
        PickListSetItemText(choices.get(), ROUNDCHOICE_USER_DEFINED, "<Edit Custom>");
    }
    FormMgrSetObjPickListHandle(form, roundingField, choices);
    FormWinRefreshObj(form, roundingField);
    // Remembered for the next time the dialog is left without OK.
    state->m_shownRoundChoice = state->m_roundChoice;
}

// The dialog works on a copy, and m_rounding changes only after OK. The sign of the offset is held
// apart from its size: -0.01 is shown as 0.01 with the minus button, and the two are joined again
// at the end.
short PriceRuleEdit::EditCustomRounding() {
    enum : short { methodField = 1, roundToField, plusButton, offsetField = 5 };
    struct : Dialog {
        bool OnSave() override {
            // The amount to round to must be above zero, and the offset may equal but not exceed
            // it: with 1.00, an offset of 1.00 passes and 1.01 is refused.
            const bool fits = own.roundTo.GetUnits() > 0 && !own.IsOffsetTooLarge();
            if (!fits) OVWarnMsgO(Text(Strings::refusals, offsetTooLargeText).c_str());
            return fits;
        }
        Rounding own;
        OffsetSignType sign = OFFSET_PLUS;
    } dialog;
    Rounding& own = dialog.own;
    own = {m_rounding.method == ROUND_NONE ? ROUND_UP : m_rounding.method, m_rounding.roundTo,
           BalAbs(m_rounding.offset)};
    dialog.sign = m_rounding.offset.GetUnits() > 0 ? OFFSET_PLUS : OFFSET_MINUS;
    const short button = dialog.RunModal(GetOVListsInstance(), roundingForm, m_form,
                                         {{methodField, &own.method},
                                          {roundToField, &own.roundTo},
                                          {plusButton, &dialog.sign},
                                          {offsetField, &own.offset}});
    if (button != buttonOK) return button;
    // The size is taken without its sign first, so that a typed minus can't contradict the button.
    own.offset = dialog.sign == OFFSET_PLUS ? BalAbs(own.offset) : BalNegate(BalAbs(own.offset));
    m_rounding = own;
    return button;
}

// -- Custom prices

void PriceRuleEdit::RefreshCustomPricesText() {
    // Counts only the prices that would be saved, so the number can fall when a row changes
    // although no price was removed.
    const std::size_t count = GetShownCustomPrices().size();
    const std::string text = count ? std::to_string(count) + " Custom Prices" : "";
    FormWinSetObjTitle(m_form, customPricesText, text.c_str());
}

void PriceRuleEdit::EditCustomPrices() {
    // Asked at the first call and then kept for as long as the program runs.
    static const bool goesByCategory = KillSwitchHelper::getInstance()->IsFeatureEnabled(
        "InventoryEnhancements", "CategoryPriceOverride");
    // The functions given to the form use these pointers while it is open, so the rows mustn't be
    // moved in the meantime.
    const OnePriceRuleCondition *byName = FindItemRow(Saved::chosen),
                                *byType = FindItemRow(Saved::kind),
                                *byCategory = FindItemRow(Saved::category);
    // Stays 0 when no row names a category or the feature is off, and the category then plays no
    // part below.
    const int category = byCategory && goesByCategory ? byCategory->category.GetRecNum() : 0;
    if (!byName && category > 0) {
        LogUserActionTrackingEvent(TrackingServiceInterface::usage, "CATEGORIES", "PRICE_OVERRIDE",
                                   "PRICE_OVERRIDE",
                                   "Price override button clicked when category selected");
    }
    // Takes the rule's rounding, or that of the company, or none: if neither setting applies, the
    // default with ROUND_NONE is left.
    Rounding rounding = RoundsBy(PriceRuleRounding::ofRule) ? m_rounding : Rounding();
    if (RoundsBy(PriceRuleRounding::ofCompany)) {
        ApplyRoundChoice(Preferences().GetPriceRuleRounding(), rounding);
    }

    PriceOverridesForm overrides;
    // A copy, so what is typed reaches m_customPrices only after OK.
    overrides.prices = GetShownCustomPrices();
    overrides.includesInactive = m_rule.GetIncludeInactiveForOverrides();
    // Picked items decide alone. Otherwise the item type and the category must both fit as far as
    // there are rows for them, and a category includes its descendants.
    overrides.admits = [&](const CItem& item) {
        if (byName) return byName->items.contains(item.GetRecNum());
        return (!byType || item.GetType() == byType->itemType) &&
               (category <= 0 || item.GetCategory() == byCategory->category ||
                item.GetCategory().IsDescendant(byCategory->category));
    };
    const CCurrency currency(GetCurrencyId(), featurePlain);
    // Works out what the rule would charge without a custom price. If the rule goes by cost and
    // the item has none, its sales price is given as it is, without markup or rounding. A result
    // below zero is replaced by a default value.
    overrides.priceByRule = [&, rate = currency.GetCurrentRate()](const CItem& item) {
        const bool isOnCost = m_basedOn != 0, hasCost = item.GetUnitCost().IsNonZero();
        BalType price = LevelPrices::InForeignCurrency(
            isOnCost && hasCost ? item.GetUnitCost() : item.GetSalesPrice(), rate);
        if (isOnCost && !hasCost) return price;
        PriceRuleExecuterBase().MarkupPriceAndRound(price, GetSignedValue(), rounding.method,
                                                    rounding.roundTo, rounding.offset);
        return price.IsNegative() ? BalType() : price;
    };
    if (overrides.Run(m_form, m_rule.GetName(), currency) == buttonOK) {
        // The prices are merged, so items that the form wasn't given keep theirs. One that is to
        // lose its price has to come back as blank.
        SetItemCustomPriceMap(overrides.prices);
        m_rule.SetIncludeInactiveForOverrides(overrides.includesInactive);
    }
    RefreshCustomPricesText();
}

// -- Rows

std::int64_t PriceRuleEdit::PriceRuleConditionListSubFormProc(FormMgrTag* form, FormEventType event,
                                                              FormObjTag*, short, std::int64_t,
                                                              std::int64_t) {
    if (event != subFormSetUp) return 0;
    auto& edit = *static_cast<PriceRuleEdit*>(SubFormGetRefCon(form));
    std::vector<FormBinding> rows;
    for (int position = 0; position < MAX_PR_CONDITIONS; ++position) {
        // The form is still null here and is filled in when the row's own set-up runs.
        edit.m_rows[position] = {&edit, position};
        // All rows are created at once, and RefreshConditionRows hides those that aren't in use.
        // The address of the row is what its procedure gets back later, so m_rows must stay in
        // place.
        rows.emplace_back(firstRow + position, PriceRuleConditionSubFormProc,
                          &edit.m_rows[position]);
    }
    // SubFormSetOffsets answers true for success, whereas this procedure answers 0 for it, as it
    // does for events that it passes over.
    return !SubFormSetOffsets(form, GetOVListsInstance(), rowsForm, rowsForm, rows);
}

std::int64_t PriceRuleEdit::PriceRuleConditionSubFormProc(FormMgrTag* form, FormEventType event,
                                                          FormObjTag*, short object, std::int64_t,
                                                          std::int64_t) {
    if (event != subFormSetUp && event != formDataChanged && event != formClicked) return 0;
    Row& row = *static_cast<Row*>(SubFormGetRefCon(form));
    if (event == subFormSetUp) {
        row.form = form;
        return !row.owner->SetUpRow(row);
    }
    // Takes back the shift that SetUpRow has given the ids, so the handlers can compare with the
    // plain names. If rowStep were 100, object 203 of the third row would become 3. The plain ids
    // must therefore be smaller than rowStep.
    const auto ofFirstRow = static_cast<short>(object % rowStep);
    CPriceRule& rule = row.owner->m_rule;
    // Without the write lock the event goes no further: the rule isn't marked dirty and no handler
    // runs.
    if (!rule.AcquireWriteLockforButtons(&form->window)) return 0;
    rule.SetDirty(userFieldsDirty, recordDataDirty);
    if (event == formClicked) row.owner->OnRowClicked(row, ofFirstRow);
    if (event == formDataChanged) row.owner->OnRowChanged(row, ofFirstRow);
    return 0;
}

// Binds the row's fields to the condition at its position. The binding stays with the position, so
// inserting and deleting move the data and not the forms.
bool PriceRuleEdit::SetUpRow(Row& row) {
    OnePriceRuleCondition& data = row.Data();
    if (!SubFormSetOffsets(row.form, GetOVListsInstance(), rowForm, rowForm,
                           {{kindField, &data.kind},
                            {itemChoiceField, &data.itemChoice},
                            {customerChoiceField, &data.customerChoice},
                            {siteField, &data.site},
                            {salesRepField, &data.salesRep},
                            {classField, &data.lineClass},
                            {itemTypeField, &data.itemType, ItemTypes()},
                            {categoryField, &data.category},
                            {customerTypeField, &data.customerType},
                            {jobTypeField, &data.jobType},
                            {vendorField, &data.vendor},
                            {itemCustomField, &data.itemField, CustomFields(true)},
                            {customerCustomField, &data.customerField, CustomFields(false)},
                            {customValueField, &data.fieldValue}})) {
        // A null form makes RefreshConditionRows pass this row over.
        row.form = nullptr;
        return false;
    }
    // Has to come before the ids are shifted, since vendorField is the plain id.
    FOEditChangeView(row.form->Find(vendorField), onlyVendors, 0);
    // Every row is made from the same form and starts with the same ids. The shift by position
    // makes them distinct.
    for (const auto& object : row.form->objects) object->id = row.Id(object->id);
    return true;
}

void PriceRuleEdit::OnRowChanged(const Row& row, short object) {
    OnePriceRuleCondition& data = row.Data();
    // A new kind starts without a choice in either field. What was picked under the earlier kind
    // stays in the data, but doesn't count.
    if (object == kindField) data.itemChoice = data.customerChoice = data.noChoice;
    // Preselects the first field by label when none is set. This happens for each customer choice,
    // which does no harm as the number counts only for a custom field.
    if (object == customerChoiceField && data.customerField < 0) {
        const auto fields = CustomFields(false);
        if (!fields->entries.empty()) data.customerField = static_cast<int>(fields->entries[0].id);
    }
    for (const auto& clash : clashes) {
        if (object != itemChoiceField || !data.IsAboutItems(clash.chosen)) continue;
        // This row now has the other choice of the pair, so a match can only be a different row.
        if (!FindItemRow(clash.inUse)) continue;
        // Taking the choice back also keeps the remaining pairs from matching, so there is at most
        // one warning.
        data.itemChoice = data.noChoice;
        OVWarnMsgO(Text(Strings::furtherRefusals, clash.warning).c_str());
    }
    RefreshConditionRows();
}

void PriceRuleEdit::OnRowClicked(const Row& row, short object) {
    // Deleting and inserting refresh the rows themselves and so return at once.
    if (object == deleteButton) return DeleteRow(row.position);
    if (object == insertButton) return InsertRow(row.position);
    if (object == pickItemsButton) {
        PickItems(m_form, row.Data().items, m_includesSubItems, m_includesInactive);
    }
    if (object == pickCustomersButton) PickCustomers(m_form, row.Data().customers);
    RefreshConditionRows();
}

void PriceRuleEdit::AddRow() {
    if (Util::Ops::Verify(m_conditionsInUse < MAX_PR_CONDITIONS,
                          "m_conditionsInUse < MAX_PR_CONDITIONS")) {
        // Names the last row in use as the one to insert after. Without rows this is -1, which
        // gives position 0.
        InsertRow(m_conditionsInUse - 1);
    }
}

void PriceRuleEdit::InsertRow(int after) {
    if (m_conditionsInUse == MAX_PR_CONDITIONS) return;
    // Holds the new position between the first row and the one just after the last. With three
    // rows in use, -1 gives 0, and 2 or more gives 3.
    const int position = std::clamp(after + 1, 0, m_conditionsInUse);
    // Runs from the end downwards, so that each row is copied before it is overwritten. With A, B
    // and C and position 1, C goes to 3 and then B to 2, which leaves 1 free for the new row.
    for (int at = m_conditionsInUse++; at > position; --at) m_conditions[at] = m_conditions[at - 1];
    m_conditions[position] = {};
    RefreshConditionRows();
    // Comes after the refresh, because until then the new row may still be hidden.
    FormWinSelectObj(m_form, m_rows[position].Id(kindField), 0);
}

void PriceRuleEdit::DeleteRow(int position) {
    if (position < 0 || position >= m_conditionsInUse) return;
    --m_conditionsInUse;
    // Runs upwards, the reverse of inserting: each row takes over the one after it, and the count
    // has already been lowered.
    for (int at = position; at < m_conditionsInUse; ++at) m_conditions[at] = m_conditions[at + 1];
    // The freed place is blanked, since FollowWhatIsGone goes through the whole array and not just
    // the rows in use.
    m_conditions[m_conditionsInUse] = {};
    RefreshConditionRows();
}

// A row isn't offered what the company doesn't use, nor what another row has and only one may have.
void PriceRuleEdit::AdjustEntities(const Row& row) {
    // Loaded for each row separately, because what is struck out depends on the other rows.
    const auto forKind = LoadChoices(kinds), forItems = LoadChoices(itemChoices),
               forCustomers = LoadChoices(customerChoices);
    if (!Preferences().GetUseClasses()) PickListDeleteItemID(forKind.get(), Saved::classOfLine);
    if (!PriceRulesUseCategories()) PickListDeleteItemID(forItems.get(), Saved::category);
    for (const OnePriceRuleCondition& other : InUse()) {
        // The row's own kind and choice must stay in its lists, or its fields would have no entry
        // for them.
        if (&other == &row.Data()) continue;
        if (other.kind == Saved::items) {
            // Several rows may be about items, but each with a different choice. So the choice is
            // struck out here and not the kind.
            PickListDeleteItemID(forItems.get(), other.itemChoice);
        } else if (other.kind != Saved::customers) {
            // Sites, sales reps and classes have no second choice, so the whole kind is used up by
            // one row.
            PickListDeleteItemID(forKind.get(), other.kind);
        } else if (other.customerChoice != Saved::customerCustomField) {
            // Customer custom fields are exempt, as more than one row may ask for them.
            PickListDeleteItemID(forCustomers.get(), other.customerChoice);
        }
    }
    FormMgrSetObjPickListHandle(row.form, row.Id(kindField), forKind);
    FormMgrSetObjPickListHandle(row.form, row.Id(itemChoiceField), forItems);
    FormMgrSetObjPickListHandle(row.form, row.Id(customerChoiceField), forCustomers);
}

void PriceRuleEdit::ShowRow(const Row& row) {
    const OnePriceRuleCondition& data = row.Data();
    const bool isInUse = row.position < m_conditionsInUse;
    const bool isFull = m_conditionsInUse == MAX_PR_CONDITIONS;
    const bool asksCustomer = data.IsAboutCustomers(Saved::customerCustomField);
    // Says what a row of this kind and choice needs. The loop below combines it with whether the
    // row is in use at all, so an unused row hides everything listed here.
    const std::pair<RowObject, bool> objects[] = {
        {kindField, true},
        {deleteButton, true},
        {noMoreRows, isFull},
        {itemChoiceField, data.kind == Saved::items},
        {customerChoiceField, data.kind == Saved::customers},
        {siteField, data.kind == Saved::site},
        {salesRepField, data.kind == Saved::salesRep},
        {classField, data.kind == Saved::classOfLine},
        {pickItemsButton, data.IsAboutItems(Saved::chosen)},
        {itemTypeField, data.IsAboutItems(Saved::kind)},
        {vendorField, data.IsAboutItems(Saved::preferredVendor)},
        {categoryField, data.IsAboutItems(Saved::category)},
        {itemCustomField, data.IsAboutItems(Saved::itemCustomField)},
        {pickCustomersButton, data.IsAboutCustomers(Saved::chosen)},
        {customerTypeField, data.IsAboutCustomers(Saved::kind)},
        {jobTypeField, data.IsAboutCustomers(Saved::jobType)},
        {customerCustomField, asksCustomer},
        {customValueField,
         data.IsAboutItems(Saved::itemCustomField) || (asksCustomer && data.customerField >= 0)},
    };
    for (const auto& [object, isShown] : objects) {
        ::Show(row.form, isInUse && isShown, row.Id(object));
    }
    // Without conditions, the first row is there for its insert button.
    ::Show(row.form, !isFull, row.Id(insertButton));
    ::Show(m_form, isInUse || row.position == 0, firstRow + row.position);
    // An unused row keeps its old lists and titles. They are renewed when it comes into use, since
    // inserting refreshes all rows.
    if (!isInUse) return;
    AdjustEntities(row);
    FormWinSetObjTitle(row.form, row.Id(pickItemsButton),
                       PickText(data.items, data.noItemsLeft, "Pick Items...").c_str());
    FormWinSetObjTitle(row.form, row.Id(pickCustomersButton),
                       PickText(data.customers, data.noCustomersLeft, "Pick Customers...").c_str());
    FormMgrRefresh(row.form, 1);
}

// Shows every row anew even if only one has changed, because the choices offered in each depend on
// the others. Rows whose form couldn't be set up are left out.
void PriceRuleEdit::RefreshConditionRows() {
    for (const Row& row : m_rows) {
        if (row.form) ShowRow(row);
    }
    ::Show(m_form, m_conditionsInUse == 0, noConditionsHint);
    ::Show(m_form, Preferences().GetUseClasses(), noteWithClasses);
    ::Show(m_form, !Preferences().GetUseClasses(), noteWithoutClasses);
    Enable(m_form, m_conditionsInUse < MAX_PR_CONDITIONS, addButton);
    // Comes along with the rows because they decide which custom prices count.
    RefreshCustomPricesText();
}
