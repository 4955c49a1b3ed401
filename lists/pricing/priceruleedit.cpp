/*
 * Turns a stored price rule into the rows and fields of its editor and back, and decides whether
 * the result differs and is complete. LoadFromPriceRule fills the state and ends by storing it
 * into m_loaded; IsChanged stores again and compares with that copy, so what loading itself drops
 * or replaces isn't taken for an edit. Each condition converts itself with Load and Store, which
 * must agree, because some stored types are shown as a choice under items or customers. Custom
 * prices outside the conditions stay in the editor but aren't stored.
 */
#include "lists/pricing/priceruleedit.h"

#include <algorithm>

#include "lists/currency/home_currency.h"
#include "lists/customfields/customfielddefs.h"
#include "lists/items/el_citem.h"
#include "lists/pricing/priceruleexecuter.h"
#include "lists/pricing/round_choices.h"
#include "platform/basekit/bal_math.h"
#include "platform/choicebook/current_prefs.h"
#include "platform/formsmith/messages.h"
#include "platform/rollbook/session.h"
#include "platform/toolbench/amount_forms.h"
#include "platform/toolbench/currency_format.h"

using namespace OvEnumerations;
namespace Saved = PriceCondition;

namespace {

// The header is looked up first, so that an element is instantiated only for a record that the
// list has. One that is marked deleted counts as gone.
bool Exists(EdListTag* list, int recNum) {
    return EdListGetElementHeader(list, recNum) &&
           !EdListInstantiateClass(list, recNum, featurePlain)->GetDeleted();
}

// When the record is gone the element stays as it was constructed. The false result travels
// through Load to LoadFromPriceRule, which then counts the rule as changed.
bool Take(CAbstractEdListElement& element, int recNum) {
    const bool exists = Exists(element.GetList(), recNum);
    if (exists) element.SetRecNum(recNum);
    return exists;
}

// Only adds to the marks, so the caller must bring an empty set. With 3 and 7 stored and 3 gone,
// the marks become {7}, noneLeft is false and so is the result.
bool TakeAll(std::set<int>& marks, EdListTag* list, const CEntitiesMgr& stored, bool& noneLeft) {
    bool allExist = true;
    for (const auto& [index, value] : stored.m_entities) {
        const bool exists = Exists(list, value.GetId());
        if (exists) marks.insert(value.GetId());
        // No early return here: the ids after a missing one must still be taken.
        allExist &= exists;
    }
    noneLeft = marks.empty();
    return allExist;
}

// The count so far is the index of the next id, so the ids follow each other in the ascending
// order of the set. With no ids only the type and the column are set, which custom fields then
// complete with a text.
CEntitiesMgr Condition(int type, int column, const std::set<int>& ids) {
    CEntitiesMgr condition;
    condition.SetEntityTypeId(static_cast<short>(type));
    condition.SetEntityColumnId(static_cast<short>(column));
    for (const int id : ids) condition.SetEntityId(condition.GetEntityCount(), id);
    return condition;
}

ResultCode Require(bool isThere, ResultCode missing) { return isThere ? Result::ok : missing; }

}  // namespace

// -- One condition

OnePriceRuleCondition::OnePriceRuleCondition()
    : itemType(Preferences().GetInventory() ? ITEM_INVENTORY : ITEM_NON_INVENTORY) {}

// Needs a newly constructed condition. Job types and custom fields are stored under types of their
// own but shown under customers or items, so their type moves into the choice and kind becomes the
// broader one.
bool OnePriceRuleCondition::Load(const CEntitiesMgr& stored) {
    // Without entities a default one stands in, so that the id and the text can be read before the
    // kind is known.
    const CEntity first = stored.m_entities.empty() ? CEntity() : stored.m_entities.begin()->second;
    const int id = first.GetId(), column = stored.GetEntityColumnId();
    kind = stored.GetEntityTypeId();
    switch (kind) {
        case Saved::items:
            itemChoice = column;
            if (column == Saved::chosen)
                return TakeAll(items, GetItemListPtr(), stored, noItemsLeft);
            if (column == Saved::preferredVendor) return Take(vendor, id);
            if (column == Saved::kind) {
                itemType = id;
            } else if (column == Saved::category) {
                // With categories off the row falls back to having no choice, and Validate then
                // answers choiceMissing until another is picked. The result is still true, so this
                // alone doesn't mark the rule as changed.
                if (PriceRulesUseCategories()) return Take(category, id);
                itemChoice = noChoice;
                new DelayedWarnMsg("Category is disabled");
            }
            return true;
        case Saved::customers:
            customerChoice = column;
            if (column == Saved::kind) return Take(customerType, id);
            return TakeAll(customers, GetNameListPtr(), stored, noCustomersLeft);
        case Saved::site:
            return Take(site, id);
        case Saved::salesRep:
            return Take(salesRep, id);
        case Saved::jobType:
            // The exchange hands back the stored type before kind is overwritten. Store later
            // writes this choice as the type again.
            customerChoice = std::exchange(kind, Saved::customers);
            return Take(jobType, id);
        case Saved::classOfLine:
            // The id is taken all the same, because IsAboutClass accepts this kind too and Store
            // needs the id to write the condition back.
            if (!Preferences().GetUseClasses()) kind = classNotShown;
            return Take(lineClass, id);
        case Saved::customerCustomField:
            customerChoice = std::exchange(kind, Saved::customers);
            // The range is tested before the label is looked up. A number outside it, or a field
            // without a label, leaves customerField at -1, which Validate answers with
            // choiceMissing.
            if (column < 0 || column >= CustomField::ofNames) return true;
            if (!*CCustomFieldDefs().GetNameCustomDictLabel(column)) return true;
            customerField = column;
            fieldValue = first.value.c_str();
            return true;
        case Saved::itemCustomField:
            itemChoice = std::exchange(kind, Saved::items);
            itemField = column;
            fieldValue = first.value.c_str();
            return true;
        default:
            return true;
    }
}

// Rows with a usable choice are taken one by one, and what is left reaches the last line. There an
// items or customers row keeps its type with column 0, while another kind gets type 0, which
// PriceRuleEdit::Store leaves out.
CEntitiesMgr OnePriceRuleCondition::Store() const {
    const auto naming = [](int type, int column, const CAbstractEdListElement& element) {
        return Condition(type, column, {element.GetRecNum()});
    };
    // The text goes into entity 0 and there is no id, since Load reads it from the first entity.
    const auto custom = [&](int type, int field) {
        CEntitiesMgr condition = Condition(type, field, {});
        condition.SetEntityValue(0, fieldValue.c_str());
        return condition;
    };
    if (IsAboutItems(Saved::chosen)) return Condition(kind, itemChoice, items);
    if (IsAboutItems(Saved::kind)) return Condition(kind, itemChoice, {itemType});
    if (IsAboutItems(Saved::preferredVendor)) return naming(kind, itemChoice, vendor);
    // A category row whose categories have been turned off fails this test and ends on the last
    // line, as items with column 0.
    if (IsAboutItems(Saved::category) && PriceRulesUseCategories()) {
        return naming(kind, itemChoice, category);
    }
    // Undoes the exchange in Load: the choice is the stored type and the field number is the
    // column.
    if (IsAboutItems(Saved::itemCustomField)) return custom(itemChoice, itemField);
    if (IsAboutCustomers(Saved::chosen)) return Condition(kind, customerChoice, customers);
    if (IsAboutCustomers(Saved::kind)) return naming(kind, customerChoice, customerType);
    if (IsAboutCustomers(Saved::jobType)) return naming(customerChoice, Saved::chosen, jobType);
    if (IsAboutCustomers(Saved::customerCustomField)) return custom(customerChoice, customerField);
    if (kind == Saved::site) return naming(kind, Saved::chosen, site);
    if (kind == Saved::salesRep) return naming(kind, Saved::chosen, salesRep);
    // The type is written out rather than taken from kind, which is -1 while classes are off.
    if (IsAboutClass()) return naming(Saved::classOfLine, Saved::chosen, lineClass);
    return Condition(kind == Saved::items || kind == Saved::customers ? kind : 0, 0, {});
}

ResultCode OnePriceRuleCondition::Validate() const {
    using namespace PriceRuleResult;
    // An inserted row starts as items without a choice, and OnRowChanged clears both choices when
    // the kind changes, so a row left half filled ends here.
    if (IsAboutItems(noChoice) || IsAboutCustomers(noChoice)) return choiceMissing;
    if (IsAboutItems(Saved::chosen)) return Require(!items.empty(), itemMissing);
    if (IsAboutItems(Saved::preferredVendor)) return Require(vendor.IsValid(), vendorMissing);
    if (IsAboutItems(Saved::category)) {
        if (!category.IsValid()) return categoryMissing;
        if (category.GetRecNum() == CCategory::GetDefaultCategoryId()) return categoryIsDefault;
        // The list is refreshed and the category read anew by its number, so the flags tested
        // below aren't those of the copy that the row has held since it was picked. A failed
        // refresh is only logged.
        EdListRefreshList(category.GetList()).LogFailure();
        const CCategory now(category.GetRecNum(), featurePlain);
        return Require(!now.GetDeleted() && !now.GetIsHidden() && !now.GetMarkedForDeletion(),
                       categoryNotUsable);
    }
    if (IsAboutCustomers(Saved::chosen)) return Require(!customers.empty(), customerMissing);
    if (IsAboutCustomers(Saved::kind)) return Require(customerType.IsValid(), customerTypeMissing);
    if (IsAboutCustomers(Saved::jobType)) return Require(jobType.IsValid(), jobTypeMissing);
    if (IsAboutCustomers(Saved::customerCustomField)) {
        return Require(customerField >= 0, choiceMissing);
    }
    if (IsAboutClass()) return Require(lineClass.IsValid(), classMissing);
    if (kind == Saved::salesRep) return Require(salesRep.IsValid(), salesRepMissing);
    return Result::ok;
}

// Looks at every member whatever the kind, so picks that the row doesn't show at the moment follow
// too. If items is {3, 7} and 3 is gone, survivor 9 gives {7, 9}, survivor 7 gives {7}, and no
// survivor gives {7} as well.
bool OnePriceRuleCondition::Follow(const EdListTag* list, int gone, int survivor) {
    bool follows = false;
    for (const auto& [marks, ofList] :
         {std::pair{&items, GetItemListPtr()}, {&customers, GetNameListPtr()}}) {
        // The list is compared first, because the same number can belong to an item and to a name.
        // The erasure also tells whether the set had the number at all.
        if (ofList != list || marks->erase(gone) == 0) continue;
        if (survivor != 0) marks->insert(survivor);
        follows = true;
    }
    // What a field names and is deleted stays there for the person to see.
    for (CAbstractEdListElement* named : std::initializer_list<CAbstractEdListElement*>{
             &site, &salesRep, &jobType, &lineClass, &vendor, &customerType, &category}) {
        if (survivor == 0 || named->GetList() != list || named->GetRecNum() != gone) continue;
        named->SetRecNum(survivor);
        follows = true;
    }
    return follows;
}

// -- The whole rule

void PriceRuleEdit::LoadFromPriceRule(const CPriceRule& rule, bool isAlwaysChanged) {
    const PriceRuleType& record = rule.GetRecord();
    m_isAlwaysChanged = isAlwaysChanged;
    m_isAmount = !record.value.IsPercentage();
    // A blank value has no direction of its own and is shown as lowering.
    m_isHigher = !record.value.IsBlank() && !record.value.IsNegative();
    m_value = SizeOf(record.value);
    // Held as the distance from CALC_FROM_BASE_PRICE, so 0 means the base price. Store adds the
    // constant again.
    m_basedOn = static_cast<short>(static_cast<short>(record.calcMethod) - CALC_FROM_BASE_PRICE);
    m_rounding = {record.roundingMethod, record.roundToAmount, record.roundingOffset};
    // The choice is recognized from the stored numbers and then applied, which puts the table's
    // numbers in their place. A rounding of the rule's own passes through unchanged.
    m_roundChoice = m_shownRoundChoice = GetRoundChoice(m_rounding);
    ApplyRoundChoice(m_roundChoice, m_rounding);
    m_currency.SetRecNum(OrHomeCurrency(record.currency));

    // The rows must be blank before Load runs, since it adds to their sets and leaves alone what
    // it can't find.
    m_conditions.fill({});
    m_conditionsInUse = 0;
    m_includesSubItems = m_includesInactive = false;
    for (const auto& [at, stored] : record.conditions.m_conditions) {
        if (m_conditionsInUse == MAX_PR_CONDITIONS) break;
        OnePriceRuleCondition& condition = m_conditions[m_conditionsInUse++];
        // Only raised here, never lowered: one condition that names something gone keeps IsChanged
        // true until the next load, whatever is edited meanwhile.
        m_isAlwaysChanged |= !condition.Load(stored);
        if (!condition.IsAboutItems(Saved::chosen)) continue;
        m_includesSubItems = stored.GetHasSubItems();
        m_includesInactive = stored.GetIncludeInactive();
    }
    m_customPrices.clear();
    for (const auto& [at, entry] : record.perItems.m_items) {
        m_customPrices[entry.recNum] = entry.customPrice;
    }
    // Has to come last. It keeps what an untouched editor would store, which can differ from the
    // record, for example when ids of deleted items were dropped.
    Store(m_loaded);
}

BalType PriceRuleEdit::SizeOf(const BalType& value) {
    if (value.IsBlank()) return {};
    BalType size = BalType::FromUnits(std::abs(value.GetUnits()), BalType::quantity);
    SetBalTypeTypeBasedOnZerosAfterDecimal(size);
    return size;
}

// Puts together what loading took apart: a size of 10 that lowers by percentage becomes negative
// and is marked as a percentage. A blank value keeps that mark, so the chosen unit isn't lost.
BalType PriceRuleEdit::GetSignedValue() const {
    const std::uint8_t kind = m_isAmount ? 0 : BalType::percentage;
    if (m_value.IsBlank()) return {static_cast<std::uint8_t>(BalType::blank | kind), {}};
    const std::int64_t size = m_value.GetUnits();
    BalType value = BalType::FromUnits(m_isHigher ? size : -size, kind ? kind : +BalType::quantity);
    SetBalTypeTypeBasedOnZerosAfterDecimal(value);
    return value;
}

// Serves saving, the copy in m_loaded and the comparison in IsChanged alike. Prices and conditions
// are cleared first, so that removed ones don't linger; other fields of the record are left alone.
void PriceRuleEdit::Store(PriceRuleType& record) const {
    record.calcMethod = static_cast<CalcMethodType>(CALC_FROM_BASE_PRICE + m_basedOn);
    record.roundingMethod = m_rounding.method;
    record.roundToAmount = m_rounding.roundTo;
    record.roundingOffset = m_rounding.offset;
    record.currency = UsesCurrencies() ? GetCurrencyId() : 0;
    record.value = GetSignedValue();
    record.perItems.Clear();
    for (const auto& [item, price] : GetShownCustomPrices()) {
        *record.perItems.GetPerItem(record.perItems.GetPerItemsCount()) = {item, price};
    }
    record.conditions.Clear();
    for (const OnePriceRuleCondition& condition : InUse()) {
        CEntitiesMgr stored = condition.Store();
        // Rows with nothing to store are passed over, so a stored condition's position can be
        // lower than that of its row.
        if (stored.GetEntityTypeId() == 0) continue;
        if (condition.IsAboutItems(Saved::chosen)) {
            stored.SetHasSubItems(m_includesSubItems);
            stored.SetIncludeInactive(m_includesInactive);
        }
        *record.conditions.GetEntitiesMgr(record.conditions.GetMgrCount()) = stored;
    }
}

int PriceRuleEdit::GetCurrencyId() const { return OrHomeCurrency(m_currency.GetRecNum()); }

// Hands over the loaded currency along with the shown one, because IsChanged compares the two.
void PriceRuleEdit::FollowHomeCurrency(const CNotifyDataPrefsChanged& change) {
    m_currencyFollower.Follow(m_loaded.currency, m_currency, change);
}

bool PriceRuleEdit::IsChanged() const {
    PriceRuleType now;
    Store(now);
    // Compares conditions in their order and ignores the keys. The two flags are tested by name,
    // so changing one of them counts even when the ids are the same.
    const auto isAlike = [](const auto& a, const auto& b) {
        return a.second == b.second && a.second.m_hasSubItems == b.second.m_hasSubItems &&
               a.second.m_includeInactive == b.second.m_includeInactive;
    };
    const Rounding loaded{m_loaded.roundingMethod, m_loaded.roundToAmount, m_loaded.roundingOffset};
    return m_isAlwaysChanged || BalPickyCompare(now.value, m_loaded.value) != 0 ||
           m_rounding != loaded || now.calcMethod != m_loaded.calcMethod ||
           OrHomeCurrency(now.currency) != OrHomeCurrency(m_loaded.currency) ||
           now.perItems != m_loaded.perItems ||
           !std::ranges::equal(now.conditions.m_conditions, m_loaded.conditions.m_conditions,
                               isAlike);
}

// Answers the first failure. The loop over the rows comes before those that read customers and
// custom fields, so these can rely on a customer field number of 0 or more.
ResultCode PriceRuleEdit::ValidateConditions() const {
    // A rule may do without a value if at least one custom price would be saved.
    if (m_value.IsBlank() && GetShownCustomPrices().empty()) return PriceRuleResult::valueMissing;
    for (const OnePriceRuleCondition& condition : InUse()) {
        if (const ResultCode result = condition.Validate(); Result::Failed(result)) return result;
    }
    if (LowersTooMuch(GetSignedValue())) return PriceRuleResult::lowersTooMuch;
    if (m_rounding.IsOffsetTooLarge()) return PriceRuleResult::offsetTooLarge;
    for (const OnePriceRuleCondition& condition : InUse()) {
        if (!UsesCurrencies() || !condition.IsAboutCustomers(Saved::chosen)) {
            continue;
        }
        for (const int customer : condition.customers) {
            const int own = CName(customer, featurePlain).GetCurrency().GetRecNum();
            if (OrHomeCurrency(own) != GetCurrencyId()) {
                return PriceRuleResult::customerHasOtherCurrency;
            }
        }
    }
    for (const OnePriceRuleCondition& condition : InUse()) {
        if (!condition.IsAboutCustomers(Saved::customerCustomField)) continue;
        const ResultCode result = CustomFieldsDataType::ValidateField(
            false, CName(featurePlain), condition.customerField, condition.fieldValue);
        if (Result::Failed(result)) return result;
    }
    return Result::ok;
}

// The pointer leads into m_conditions. InsertRow, DeleteRow and loading move or replace what is
// there, so it mustn't be kept across them.
const OnePriceRuleCondition* PriceRuleEdit::FindItemRow(int choice) const {
    for (const OnePriceRuleCondition& condition : InUse()) {
        if (condition.IsAboutItems(choice)) return &condition;
    }
    return nullptr;
}

// Filters a copy, so an item that is unpicked and picked again gets its price back. With prices
// for 3, 5 and 8 and a row that picks 3 and 8, the price of 5 is left out but not forgotten.
PriceRuleEdit::CustomPrices PriceRuleEdit::GetShownCustomPrices() const {
    const OnePriceRuleCondition *byName = FindItemRow(Saved::chosen),
                                *byType = FindItemRow(Saved::kind);
    CustomPrices shown = m_customPrices;
    std::erase_if(shown, [&](const auto& entry) {
        const auto& [item, price] = entry;
        return price.IsBlank() || (byName && !byName->items.contains(item)) ||
               (byType && CItem(item, featurePlain).GetType() != byType->itemType);
    });
    return shown;
}

// Merges instead of replacing: items that aren't mentioned keep their prices, among them those
// that the conditions hide at present. Removal therefore needs an explicit blank.
void PriceRuleEdit::SetItemCustomPriceMap(const CustomPrices& prices) {
    for (const auto& [item, price] : prices) {
        if (price.IsBlank()) {
            m_customPrices.erase(item);
        } else {
            m_customPrices[item] = price;
        }
    }
}

// -- Rounding

bool PriceRuleEdit::Rounding::IsOffsetTooLarge() const { return BalAbs(offset) > roundTo; }

// The position of the first equal entry is the choice, so the order of the table and the values of
// PriceRoundChoiceType must agree. ApplyRoundChoice looks entries up by the same number.
PriceRoundChoiceType PriceRuleEdit::GetRoundChoice(const Rounding& rounding) {
    // Without a method the two amounts don't count, whatever is left in them.
    if (rounding.method == ROUND_NONE) return ROUNDCHOICE_NONE;
    if ((rounding.roundTo.flags | rounding.offset.flags) & BalType::quantity) {
        return ROUNDCHOICE_OWN_OF_RULE;
    }
    for (int at = 0; const RoundChoice* choice = RoundChoice::Find(at); ++at) {
        if (rounding == Rounding{choice->method, choice->GetRoundTo(), choice->GetOffset()}) {
            return static_cast<PriceRoundChoiceType>(at);
        }
    }
    return ROUNDCHOICE_OWN_OF_RULE;
}

ResultCode PriceRuleEdit::ApplyRoundChoice(int chosen, Rounding& rounding) {
    // Both mean that the numbers are the rule's own, so there is nothing to copy. An unknown
    // choice leaves them untouched as well, but is reported.
    if (chosen == ROUNDCHOICE_OWN_OF_RULE || chosen == ROUNDCHOICE_USER_DEFINED) return Result::ok;
    const RoundChoice* choice = RoundChoice::Find(chosen);
    if (!choice) return PriceRuleResult::unknownChoice;
    rounding = {choice->method, choice->GetRoundTo(), choice->GetOffset()};
    return Result::ok;
}

Util::TString CPriceRule::GetUserRoundingString(const PriceRuleEdit* state) {
    const PriceRuleEdit::Rounding& own = state->m_rounding;
    const std::string method = FormatRoundingMethod(own.method).c_str();
    const BalType offset = BalAdd(BalAbs(own.offset), BalCreate(BalType::positive, 0, 0));
    const std::string text = (method.empty() ? "" : method + " ") + Money2Str(own.roundTo) +
                             (own.offset.IsNegative() ? " minus " : " plus ") + Money2Str(offset);
    return text.c_str();
}
