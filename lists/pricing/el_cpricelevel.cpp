/*
 * Holds the rules for the fields of a price level, above all for its currency, along with its
 * texts, its validation before a save and its description for the list engine. Currency matters
 * only to levels with a price per item, since a percentage holds in any currency. The currency
 * keeper and other callers set it through SetCurrencyId, which has ValidateCurrencyId judge the
 * change first. That check reads the level's present type and currency, so it must run while the
 * old value is still in place.
 */
#include "lists/pricing/el_cpricelevel.h"

#include "lists/currency/home_currency_keeper.h"
#include "lists/items/el_citem.h"
#include "platform/choicebook/prefs.h"
#include "platform/formsmith/pick_list.h"
#include "platform/rollbook/columns.h"
#include "platform/rollbook/list_references.h"
#include "platform/toolbench/currency_format.h"
#include "platform/toolbench/ulist.h"

template struct ElementClass<CPriceLevel>;
// This instantiation and the next match the extern declarations in the header; without them other
// users of the templates wouldn't link.
template class RefCountedRecord<PriceLevelType>;
template class ListElement<CPriceLevel, PriceLevelType, PriceLevelRow, GetPriceLevelListPtr>;

using namespace OvEnumerations;

namespace {

using Record = PriceLevelType;
using Row = PriceLevelRow;

// clang-format off
constexpr auto layout = RecordLayout(
    COLUMN(name, "name"),
    COLUMN(value, "percentage"),
    EngineColumns<Record>::Usual(),
    COLUMN(type, "type"),
    COLUMN(roundToAmount, "round_to"),
    COLUMN(roundingOffset, "rounding_offset"),
    COLUMN(roundingMethod, "rounding_method"),
    COLUMN(migratedToRules, "migrated_to_rules"),
    COLUMN(currency, "currency_id").Names(EL_CURRENCY));
// clang-format on
constinit const DataListInfo priceLevelInfo(layout);

constexpr short typeChoices = 113;
constexpr int variesByItem = 3;

constexpr auto oldFields = PackOldLevel(layout, offsetof(Record, roundingMethod));

// A percentage holds in every currency.
HomeCurrencyKeeper<CPriceLevel, Row> currencyKeeper(
    EL_PRICE_LEVEL,
    [](const CPriceLevel& level) { return level.GetType() == CPriceLevel::perItem; },
    [](CPriceLevel& level) { level.SetCurrencyId(HomeCurrencyId()); });

}  // namespace

// The size is that of today's record, while the fields come from the packed layout above, whose
// static storage keeps the pointer valid.
constinit const DataListInfo CPriceLevel::oldLayout(oldFields.data(), sizeof(Record));

constinit const TransactionUse CPriceLevel::use{.hideMessage = 15022,
                                                .hideAction = 22,
                                                .inactiveMessage = 15009,
                                                .inactiveAction = 9,
                                                .help = "HAP_LIST_PRICE_LEVEL_DELETE"};

// A level that was stored before levels could round has none.
BalType CPriceLevel::GetRoundToAmount() const {
    // A stored zero stands for "not set". The default is only returned, not written back, so the
    // record keeps its zero.
    const BalType amount = Read(placeOfRoundToAmount);
    return amount.IsZero() ? DefaultRoundToAmount() : amount;
}

// The check is an argument, so it is finished before Write starts and still sees the old currency.
ResultCode CPriceLevel::SetCurrencyId(int currency) {
    return Write(PLACE_OF(currency).With(FieldPlace::unlocked), currency, {},
                 ValidateCurrencyId(currency));
}

// Customers pay the prices of their level in their own currency.
ResultCode CPriceLevel::ValidateCurrencyId(int currency) const {
    const PrefsTag* preferences = PrefGetPrefHandleRef();
    // Without preferences, or with multicurrency off, any currency passes and no customer is
    // looked up.
    if (!preferences || !preferences->GetUseMultiCurrency()) return Result::ok;
    // A new level, a percentage level and an unchanged currency need no search for customers
    // either.
    if (IsNew() || !IsPerItem() || currency == GetCurrencyId()) return Result::ok;
    // Without a currency it has had its prices in the home currency all along.
    if (GetCurrencyId() == 0 && currency == HomeCurrencyId()) return Result::ok;
    // Left for last because it searches the whole name list for entries that refer to this level.
    // Say the level has currency 3: a change to 5 passes if the search finds nobody, and gives
    // currencyInUse if it finds even one. A search that fails refuses the change, as nobody then
    // knows who uses the level.
    std::vector<int> customers;
    if (!Succeeded(GetNaming(*EdListTypeToList(EL_NAME), *this, customers))) return Result::fail;
    return customers.empty() ? Result::ok : PriceLevelResult::currencyInUse;
}

ResultCode CPriceLevel::CheckCurrency(const CCurrency& currency) const {
    return ValidateCurrencyId(ElementClass<CCurrency>::ToElement(currency).GetRecNum());
}

const UList<short>& CPriceLevel::GetItemIterViewList() {
    static const UList<short> views = LevelPrices::MakeItemViews(ITEM_NON_INVENTORY);
    return views;
}

ResultCode CPriceLevel::ValidateItemType(const CItem& item) const {
    if (item.IsNotValid()) return ItemPriceResult::missingArgument;
    // Compares by order, so it depends on how the item types are numbered: all up to and including
    // ITEM_NON_INVENTORY pass. The views made above start from the same constant, and the two have
    // to change together.
    return item.GetType() <= ITEM_NON_INVENTORY ? Result::ok : PriceLevelResult::itemHasNoLevels;
}

Util::TString CPriceLevel::GetTypeStr() const {
    const auto choices = PickListLoadResource(GetOVListsInstance(), typeChoices);
    // The type's number is the position in the pick list, so the choices in the resource must keep
    // the order of the enumeration.
    return PickListGetText(choices.get(), GetType()).c_str();
}

// For a per-item level the value is ignored, and a fixed text says that prices vary.
Util::TString CPriceLevel::FormatValueStr(PriceLevelTypeType type, BalType value) {
    return (type == perItem ? Text(Strings::priceLevels, variesByItem) : Money2Str(value)).c_str();
}

ResultCode CPriceLevel::Validate(FormWinTag* form, void* editState) {
    // The inherited checks run first, and their result is kept to the end, so that a code other
    // than ok that is no failure still reaches the caller.
    const ResultCode result = LevelElement::Validate(form, editState);
    if (Result::Failed(result)) return result;
    // A new level has no stored copy to compare with. A saved one must still have the type it was
    // stored with, or the answer is typeChanged.
    const CAbstractEdListElement* stored = IsNew() ? nullptr : GetStoredData();
    if (stored && stored->GetAbstractType() != GetAbstractType())
        return PriceLevelResult::typeChanged;
    // What the form holds is judged last, once the level itself has passed.
    const ResultCode refusal = ValidateEditState(editState);
    return Result::Failed(refusal) ? refusal : result;
}

void CPriceLevel::DumpData(const char* file) {
    ElementDump("PriceLevelObject")
        .Tag("Name", GetName())
        .Tag("RecNum", GetRecNum())
        .State(*this)
        .Tag("value", Money2Str(GetPLValue()))
        .AppendTo(file);
}

// The name length leaves one byte of the name field for the closing zero.
constinit const ListDescription priceLevelList{
    .type = EL_PRICE_LEVEL,
    .name = "PriceLevels",
    .table = "price_levels",
    .id = 41,
    .rowSize = sizeof(PriceLevelRow),
    .nameLength = 31,
    .records = 20,
    .layout = &priceLevelInfo,
    .orders = {.view = PriceLevelCompare,
               .name = PriceLevelNameCompare,
               .qualified = PriceLevelCompare},
    .procedure = PriceLevelProc,
};
