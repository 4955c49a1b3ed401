/*
 * Maps price rules to their tables, guards the setting of their fields and gives the texts that
 * the list shows. A rule's record is read on demand, and reads of conditions or custom prices that
 * have no entry fall back to shared empty ones. Single fields are written through field places
 * with a validation result; conditions and custom prices are changed by small functions run on a
 * writable record, which is then marked dirty. Before a save, WriteExtraData brings the end date
 * and the names_nothing flag into their stored form. A subscriber also listens for merges of list
 * elements and tidies rules that name both.
 */
#include "lists/pricing/el_cpricerule.h"

#include "lists/currency/home_currency_keeper.h"
#include "lists/jobs/job_type_list.h"
#include "lists/pricing/price_rule_form.h"
#include "platform/choicebook/prefs.h"
#include "platform/formsmith/pick_list.h"
#include "platform/rollbook/list_locks.h"
#include "platform/rollbook/list_references.h"
#include "platform/rollbook/notifications.h"
#include "platform/rollbook/sub_table.h"
#include "platform/toolbench/currency_format.h"
#include "platform/voucherforms/price_rule_dialog.h"

// The header declares the last two of these as extern templates, so their code has to be
// instantiated here, once; without these lines the program wouldn't link.
template struct ElementClass<CPriceRule>;
template class RefCountedRecord<PriceRuleType>;
template class ListElement<CPriceRule, PriceRuleType, PriceRuleRow, GetPriceRuleListPtr>;

using namespace OvEnumerations;
using namespace PriceRuleForm;

namespace {

using Record = PriceRuleType;
using Row = PriceRuleRow;
using Engine = EngineColumns<Record>;

// Indexed by the id kind of a condition, so the order must follow PriceCondition's kinds: ofItem
// finds EL_ITEM, ofClass finds EL_CLASS. The first entry belongs to ofNoList and stays zero. Both
// the columns below and DropMerged rely on it; a kind added without a list here would silently get
// zero too.
constexpr EdListTypeType listOfKind[PriceCondition::idKinds] = {
    {},      EL_ITEM,      EL_NAME,     EL_CATEGORY, EL_CUSTOMER_TYPE,
    EL_SITE, EL_SALES_REP, EL_JOB_TYPE, EL_CLASS};

// clang-format off
constexpr SubTable conditionValues("price_rule_values", "condition_place",
    SUB_COLUMN(CEntity, ids[PriceCondition::ofNoList], "entity_id"),
    SUB_COLUMN(CEntity, ids[PriceCondition::ofItem], "item_id").Names(listOfKind[PriceCondition::ofItem]),
    SUB_COLUMN(CEntity, ids[PriceCondition::ofName], "name_id").Names(listOfKind[PriceCondition::ofName]),
    SUB_COLUMN(CEntity, ids[PriceCondition::ofCategory], "category_id").Names(listOfKind[PriceCondition::ofCategory]),
    SUB_COLUMN(CEntity, ids[PriceCondition::ofCustomerType], "customer_type_id").Names(listOfKind[PriceCondition::ofCustomerType]),
    SUB_COLUMN(CEntity, ids[PriceCondition::ofSite], "site_id").Names(listOfKind[PriceCondition::ofSite]),
    SUB_COLUMN(CEntity, ids[PriceCondition::ofSalesRep], "sales_rep_id").Names(listOfKind[PriceCondition::ofSalesRep]),
    SUB_COLUMN(CEntity, ids[PriceCondition::ofJobType], "job_type_id").Names(listOfKind[PriceCondition::ofJobType]),
    SUB_COLUMN(CEntity, ids[PriceCondition::ofClass], "class_id").Names(listOfKind[PriceCondition::ofClass]),
    SUB_COLUMN(CEntity, value, "entity_value"));

// Nests two levels below a rule: each condition row belongs to a rule through rule_id, and its
// values lie in price_rule_values, tied to the condition by condition_place.
constexpr SubTable conditions("price_rule_conditions", "rule_id",
    SUB_COLUMN(CEntitiesMgr, m_type, "entity_type"),
    SUB_COLUMN(CEntitiesMgr, m_column, "entity_column"),
    SUB_COLUMN(CEntitiesMgr, m_operator, "comparison"),
    SUB_COLUMN(CEntitiesMgr, m_hasSubItems, "has_sub_items"),
    SUB_COLUMN(CEntitiesMgr, m_includeInactive, "include_inactive"),
    SUB_ROWS_OF(CEntitiesMgr, m_entities, conditionValues));

constexpr SubTable customPrices("price_rule_items", "rule_id",
    SUB_COLUMN(CPerItem, recNum, "item_id").Names(EL_ITEM),
    SUB_COLUMN(CPerItem, customPrice, "price"));

// A column marked Uncompared is still saved but takes no part in operator==. A new field that the
// editor doesn't track by itself should stay compared, or a change to it goes unnoticed there.
constexpr auto layout = RecordLayout(
    COLUMN(name, "name"),
    COLUMN(description, "description"),
    COLUMN(type, "type"),
    Engine::Deleted(), Engine::Hidden(), Engine::ToBeDeleted(),
    Engine::Created(), Engine::Modified(),
    COLUMN(exclusive, "is_exclusive"),
    COLUMN(lessCost, "is_less_cost"),
    COLUMN(fromDate, "from_date"),
    COLUMN(toDate, "to_date"),
    COLUMN(includeInactiveForOverrides, "overrides_include_inactive"),
    COLUMN(roundingMethod, "rounding_method"),
    COLUMN(calcMethod, "calc_method"),
    COLUMN(value, "adjustment"),
    COLUMN(roundToAmount, "round_to"),
    COLUMN(roundingOffset, "rounding_offset"),
    COLUMN(currency, "currency_id").Names(EL_CURRENCY),
    // The editor keeps track of these by itself, or doesn't show them.
    COLUMN(calcPriceLow, "price_low").Uncompared(),
    COLUMN(calcPriceHigh, "price_high").Uncompared(),
    COLUMN(qtyLow, "quantity_low").Uncompared(),
    COLUMN(qtyHigh, "quantity_high").Uncompared(),
    COLUMN(unit, "unit_id").Names(EL_UNIT).Uncompared(),
    COLUMN(item, "item_id").Names(EL_ITEM).Uncompared(),
    COLUMN(namesNothing, "names_nothing").Uncompared(),
    SUB_ROWS(conditions.m_conditions, conditions).Uncompared(),
    SUB_ROWS(perItems.m_items, customPrices).Uncompared());
// clang-format on
constinit const DataListInfo priceRuleInfo(layout, "names_nothing");

constexpr short calcMethodChoices = 2082, roundingChoices = 2085;
constexpr long roundToFormat = 1024;

constexpr short refusals = Strings::furtherRefusals;
// Pairs a result code with its message and, where one field is to blame, with that field. The two
// date conflicts have separate rows because one points at the start and the other at the end.
constexpr ListResultText resultTexts[] = {
    {PriceRuleResult::startsAfterEnd, refusals, 2871, fromField},
    {PriceRuleResult::endsBeforeStart, refusals, 2872, toField},
    {PriceRuleResult::startMissing, refusals, 2870, fromField},
    {PriceRuleResult::valueMissing, refusals, 2898, valueField},
    {PriceRuleResult::lowersTooMuch, refusals, lowersTooMuchText, valueField},
    {PriceRuleResult::choiceMissing, refusals, 2887},
    {PriceRuleResult::itemMissing, refusals, 2886},
    {PriceRuleResult::vendorMissing, refusals, 2890},
    {PriceRuleResult::customerMissing, refusals, 2885},
    {PriceRuleResult::customerTypeMissing, refusals, 2891},
    {PriceRuleResult::jobTypeMissing, refusals, 2892},
    {PriceRuleResult::classMissing, refusals, 2889},
    {PriceRuleResult::salesRepMissing, refusals, 2888},
    {PriceRuleResult::offsetTooLarge, refusals, 1631},
    {PriceRuleResult::categoryMissing, refusals, 3036},
    {PriceRuleResult::categoryIsDefault, refusals, 3039},
    {PriceRuleResult::categoryNotUsable, refusals, 3056},
};

template <class Entry>
const Entry& EntryOrEmpty(const std::map<int, Entry>& entries, int index) {
    // One empty entry per type lives as long as the program, so returning a reference to it is
    // fine. Looking up with find instead of operator[] keeps a mere read from adding entries to
    // the map.
    static const Entry empty;
    const auto found = entries.find(index);
    return found == entries.end() ? empty : found->second;
}

Util::TString ChoiceText(short choices, int id) {
    return PickListGetText(PickListLoadResource(GetOVListsInstance(), choices).get(), id).c_str();
}

// A rule that names two elements which become one names the survivor once, with the price that it
// has for that.
class MergeSubscriber : CNotify<CNotifyDataEdListElement> {
    void OnNotify(const CNotifyDataEdListElement* change) override {
        // Acts while the merge is still under way, when both elements can be told apart. Other
        // notices, and those without a list, are ignored.
        if (change->m_kind != elementMerging || !change->m_list) return;
        // What fails here fails the merge too, which has to find, lock and write the same rules.
        std::vector<int> rules;
        GetNaming(*GetPriceRuleListPtr(), *change->m_element, rules).LogFailure();
        for (const int recNum : rules) {
            CPriceRule rule(recNum, featurePlain);
            // Tries the drop on a copy first. A rule that names only one of the two is left as it
            // is, with no lock taken and nothing written; the rule's own DropMerged couldn't tell,
            // since it doesn't report whether it dropped anything.
            const bool namesBoth =
                Record(rule.GetRecord()).DropMerged(*change->m_element, *change->m_survivor);
            if (!namesBoth) continue;
            const ElementWriteLock lock(rule);
            // Lock, change and write must come in this order, and the lock is held until the end
            // of this round of the loop. The first failure ends the work, leaving later rules
            // unchanged and earlier ones already saved.
            if (!lock || Result::Failed(rule.DropMerged(*change->m_element, *change->m_survivor)) ||
                !rule.WriteToDisk()) {
                return;
            }
        }
    }
} mergeSubscriber;

// Takes in each rule without a condition, and gives it the home currency through the ordinary
// setter.
HomeCurrencyKeeper<CPriceRule, Row> currencyKeeper(
    EL_PRICE_RULE, [](const CPriceRule&) { return true; },
    [](CPriceRule& rule) { rule.SetCurrencyId(HomeCurrencyId()); });

}  // namespace

const SmallListInfo CPriceRule::info = {
    .form = 2080,
    .nameField = nameField,
    .hiddenField = inactiveBox,
    .shift = {},
    .listTitle = 39,
    .newTitle = 147,
    .editTitle = 148,
    .columnTitles = {},
    .width = 128,
    .columnFields = {1, 0, 3, 8},
    .menu = 334,
    .listWindow = 15031,
    .filterChoices = 3042,
    .dictionary = 40,
    .component = 18,
    .elementLabel = 281,
    .dumpTag = "",
    .adding = SmallListInfo::asksNobody,
    .showsDataToApprovers = false,
    .offers = {.use = false, .own = menuDuplicate},
    .helpFlags = 0,
    .results = resultTexts,
    .explainsReviewCopy = false,
};

// The rounding checks are shared code; these are the codes they answer with for a price rule. The
// header's validators for the rounding method, amount and offset go through this object.
constinit const RoundingRules CPriceRule::rounding{
    .unknownMethod = PriceRuleResult::unknownMethod,
    .offsetIsPercentage = PriceRuleResult::offsetIsPercentage,
    .roundToIsPercentage = PriceRuleResult::roundToIsPercentage,
    .roundToMissing = PriceRuleResult::roundToMissing,
    .roundToNegative = PriceRuleResult::roundToNegative,
};

// -- Fields

ResultCode CPriceRule::SetName(const char* name, CBFunctor0 sender) {
    // No validation result is passed along here, unlike in SetIsHidden.
    return Write(PLACE_OF(name).With(FieldPlace::tellsOfName).With(FieldPlace::unlocked), name,
                 sender);
}

ResultCode CPriceRule::SetIsHidden(unsigned char hidden, CBFunctor0 sender) {
    const auto place = PLACE_IN_HEADER(hidden, hidden).With(FieldPlace::tellsOfHidden);
    return Write(place.With(FieldPlace::unlocked), hidden, sender, ValidateIsHidden(hidden));
}

ResultCode CPriceRule::SetMarkedForDeletion(unsigned char marked) {
    return Write(PLACE_IN_HEADER(toBeDeleted, toBeDeleted).With(FieldPlace::unlocked), marked);
}

// A rule without an end is stored with the date noEnd, which WriteExtraData puts in place of an
// unset one. Turning it back here lets callers and the date checks deal with a single form, the
// null date.
DateType32 CPriceRule::GetToDate() const {
    const DateType32 date = Read(placeOfToDate);
    return date == Record::noEnd ? NullDate : date;
}

// A range check, so it holds only while the known methods are numbered without gaps from
// CALC_FROM_BASE_PRICE to CALC_FIXED_PRICE.
ResultCode CPriceRule::CheckCalcMethod(CalcMethodType method) {
    const bool isKnown = method >= CALC_FROM_BASE_PRICE && method <= CALC_FIXED_PRICE;
    return isKnown ? Result::ok : PriceRuleResult::unknownMethod;
}

// A start is required, an end isn't. With an end on 10 March, a start on 10 March passes and makes
// a rule of one day, while 11 March gives startsAfterEnd.
ResultCode CPriceRule::CheckFromDate(DateType32 date) const {
    if (!date.IsSet()) return PriceRuleResult::startMissing;
    const DateType32 end = GetToDate();
    return end.IsSet() && end < date ? PriceRuleResult::startsAfterEnd : Result::ok;
}

// An unset date passes, as it means that the rule has no end. To move both dates past the old end,
// set the end first, or CheckFromDate refuses the new start.
ResultCode CPriceRule::CheckToDate(DateType32 date) const {
    return date.IsSet() && date < GetFromDate() ? PriceRuleResult::endsBeforeStart : Result::ok;
}

// Equal here doesn't mean identical: records that differ only in uncompared columns, such as
// conditions, custom prices or quantities, count as equal.
bool PriceRuleType::operator==(const PriceRuleType& other) const {
    return priceRuleInfo.AreEqual(this, &other);
}

// Returns whether anything was dropped. Record numbers mean something only within their list, so
// custom prices are looked at just for items, and a condition just when its kind belongs to the
// merged element's list. Otherwise item 12 could be taken for sales rep 12.
bool PriceRuleType::DropMerged(const CAbstractEdListElement& merged,
                               const CAbstractEdListElement& survivor) {
    const EdListTypeType list = merged.GetEdListType();
    const int gone = merged.GetRecNum(), staying = survivor.GetRecNum();
    bool isDropped = list == EL_ITEM && perItems.DropMerged(gone, staying);
    for (auto& [at, condition] : conditions.m_conditions) {
        if (listOfKind[condition.GetIdKind()] != list) continue;
        // With |= the call is made for each matching condition, even after one has dropped
        // something; a short-circuiting || would skip the rest.
        isDropped |= condition.DropMerged(gone, staying);
    }
    return isDropped;
}

// -- Conditions and custom prices

const PriceRuleType& CPriceRule::GetRecord() const {
    // The reference leads into the loaded record, or to a shared empty one, so don't hold on to it
    // across an edit or another read.
    static const Record empty;
    ReadFromDisk();
    return Loaded() ? *Loaded() : empty;
}

const CEntitiesMgr& CPriceRule::GetCondition(int at) const {
    return EntryOrEmpty(GetRecord().conditions.m_conditions, at);
}

// The unchanged record is kept before a writable one is fetched, so the edit can't touch it. If
// none can be had, the edit isn't run and the call fails. Otherwise the rule is marked dirty even
// when the edit changed nothing.
ResultCode CPriceRule::EditWithoutLock(const std::function<void(Record&)>& edit) {
    KeepUnchangedRecord();
    Record* record = Writable();
    if (!record) return ListResult::fail;
    edit(*record);
    SetDirty(userFieldsDirty, recordDataDirty);
    return Result::ok;
}

ResultCode CPriceRule::SetEntityTypeId(int at, short type) {
    return Edit([&](Record& rule) { rule.conditions.SetEntityTypeId(at, type); });
}

ResultCode CPriceRule::SetEntityColumnId(int at, short column) {
    return Edit([&](Record& rule) { rule.conditions.SetEntityColumnId(at, column); });
}

ResultCode CPriceRule::SetEntityOperator(int at, short operation) {
    return Edit([&](Record& rule) { rule.conditions.SetOperator(at, operation); });
}

ResultCode CPriceRule::SetHasSubItems(int at, bool has) {
    return EditWithoutLock([&](Record& rule) { rule.conditions.SetHasSubItems(at, has); });
}

ResultCode CPriceRule::SetIncludeInactive(int at, bool includes) {
    return EditWithoutLock([&](Record& rule) { rule.conditions.SetIncludeInactive(at, includes); });
}

int CPriceRule::GetEntityId(int at, int value) const {
    // Two lookups that each may miss: a missing condition reads as one without values, and the
    // value is then read from an empty entity.
    return EntryOrEmpty(GetCondition(at).m_entities, value).GetId();
}

ResultCode CPriceRule::SetEntityId(int at, int value, int id) {
    return Edit([&](Record& rule) { rule.conditions.SetEntityId(at, value, id); });
}

// The text belongs to the record or to the shared empty entity. Copy it if it is needed after the
// rule is edited or gone.
const char* CPriceRule::GetEntityValue(int at, int value) const {
    return EntryOrEmpty(GetCondition(at).m_entities, value).value.c_str();
}

ResultCode CPriceRule::SetEntityValue(int at, int value, const char* text) {
    return Edit([&](Record& rule) { rule.conditions.SetEntityValue(at, value, text); });
}

int CPriceRule::GetEntityHighestRecNum(int at) const {
    int highest = 0;
    // The map is ordered by the place of a value, not by its id, so all have to be visited: ids 4,
    // 17 and 9 give 17.
    for (const auto& [index, entity] : GetCondition(at).m_entities) {
        highest = std::max(highest, entity.GetId());
    }
    return highest;
}

// The index is the key of the entry among the custom prices, not an item's record number.
// GetPerItemCustomPrice takes the same index, which is what pairs an item with its price.
int CPriceRule::GetPerItemRecNum(int index) const {
    return EntryOrEmpty(GetRecord().perItems.m_items, index).recNum;
}

ResultCode CPriceRule::SetPerItemRecNum(int index, int item) {
    return EditWithoutLock([&](Record& rule) { rule.perItems.SetRecNum(index, item); });
}

BalType CPriceRule::GetPerItemCustomPrice(int index) const {
    return EntryOrEmpty(GetRecord().perItems.m_items, index).customPrice;
}

ResultCode CPriceRule::SetPerItemCustomPrice(int index, const BalType& price) {
    return EditWithoutLock([&](Record& rule) { rule.perItems.SetCustomPrice(index, price); });
}

ResultCode CPriceRule::DropMerged(const CAbstractEdListElement& merged,
                                  const CAbstractEdListElement& survivor) {
    // Drops the record's answer and returns ok even if the rule didn't name both, and marks it
    // dirty either way. Ask a copy of the record first, as the merge subscriber does.
    return EditWithoutLock([&](Record& rule) { rule.DropMerged(merged, survivor); });
}

// -- Texts

Util::TString CPriceRule::FormatValueStr(PriceRuleTypeType, BalType value) {
    // The type has no influence on the text; it comes from the value alone.
    return Money2Str(value).c_str();
}

Util::TString CPriceRule::GetCalcMethodStr() const {
    const CalcMethodType method = GetCalcMethod();
    // The choices count from 0 while the methods start at CALC_FROM_BASE_PRICE, so that one gets
    // choice 0 and the next number choice 1. A smaller method would give a negative choice and
    // yields an empty text instead.
    return method < CALC_FROM_BASE_PRICE
               ? Util::TString()
               : ChoiceText(calcMethodChoices, method - CALC_FROM_BASE_PRICE);
}

Util::TString CPriceRule::GetRoundingMethodStr() const {
    return FormatRoundingMethod(GetRoundingMethod());
}

Util::TString CPriceRule::FormatRoundingMethod(RoundingMethodType method) {
    // Unlike the calculation methods, a rounding method is used as the choice's id without a
    // shift.
    return ChoiceText(roundingChoices, method);
}

Util::TString CPriceRule::GetRoundToAmtStr() const {
    // Without rounding the amount has no effect, so it isn't shown even if the record holds one.
    if (GetRoundingMethod() == ROUND_NONE) return {};
    return Money2Str(GetRoundToAmount(), roundToFormat).c_str();
}

Util::TString CPriceRule::GetFromDateStr() const { return DateToString(GetFromDate()).c_str(); }

Util::TString CPriceRule::GetToDateStr() const { return DateToString(GetToDate()).c_str(); }

// -- Saving

void CPriceRule::WriteExtraData() {
    // Looks at the stored date, not at GetToDate, which returns the null date for noEnd as well
    // and would cause a needless write at each save.
    if (!GetRecord().toDate.IsSet()) Write(placeOfToDate, Record::noEnd);
    bool namesSomething = GetRecord().item != 0;
    for (const auto& [at, condition] : GetRecord().conditions.m_conditions) {
        // One condition whose ids belong to a list is enough, as is the rule's own item. With item
        // 0 and a single sales rep condition the rule names something, so the flag becomes 0.
        namesSomething |= condition.GetIdKind() != PriceCondition::ofNoList;
    }
    // The flag is the opposite of namesSomething. When it already agrees, nothing is written.
    if (GetRecord().namesNothing == !namesSomething) return;
    Write(PLACE_OF(namesNothing).With(FieldPlace::unlocked), std::uint8_t{!namesSomething});
}

// All three orders come down to CompareByName, so view, name and qualified order sort alike. The
// button that startUp loads is released by shutDown.
constinit const ListDescription priceRuleList{
    .type = EL_PRICE_RULE,
    .name = "PriceRules",
    .table = "price_rules",
    .id = 73,
    .rowSize = sizeof(PriceRuleRow),
    .nameLength = 63,
    .records = 50,
    .layout = &priceRuleInfo,
    .orders = {.view = PriceRuleCompare,
               .name = PriceRuleNameCompare,
               .qualified = PriceRuleCompare},
    .procedure = PriceRuleProc,
    .startUp = CApplyPriceRuleDlg::LoadPriceRuleButton,
    .shutDown = CApplyPriceRuleDlg::FreePriceRuleButton,
};
