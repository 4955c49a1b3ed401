/*
 * Checks values against the data type of a custom field and expresses a refusal as a code that
 * leads back to the field. Validate judges what was entered and lets an empty value pass, while
 * ValidateRequired tells whether there has to be one, so a full check takes both. The static
 * variants fetch the definition by its number and hand over to the object's own methods. Most
 * refusals are a first code plus the field's index among names and items together, and
 * GetErrorInvalidMessage turns that round to find its text.
 */
#include "lists/customfields/customfieldsdatatype.h"

#include <optional>

#include "lists/customfields/cfformatmodels.h"
#include "lists/customfields/customfielddefs.h"
#include "lists/items/el_citem.h"
#include "lists/names/el_cname.h"
#include "platform/choicebook/current_prefs.h"
#include "platform/frontdesk/texts.h"
#include "platform/toolbench/amount_formats.h"
#include "platform/toolbench/countries.h"
#include "platform/toolbench/date_texts.h"

using namespace CustomFieldResult;

namespace {

using Kind = CustomFieldsDataType::CFItemType;

constexpr short onlyCustomers = 1, onlyEmployees = 3;
constexpr int valueIsRequired = 2249;

// CodeOfField only adds ofNames for an item's field, so the codes of items have to follow directly
// on those of names.
static_assert(firstInvalidOfItem == firstInvalidOfName + CustomField::ofNames &&
              firstRequiredOfItem == firstRequiredOfName + CustomField::ofNames);

bool IsSame(const Util::TString& a, const Util::TString& b) {
    return Util::EqualIgnoringCase(a.c_str(), b.c_str());
}

// The field's own among the codes from `first` on. The fields of other names have none.
ResultCode CodeOfField(ResultCode first, short view, int field) {
    // Field 4 of a name gets first + 4, field 4 of an item first + 34. A name outside views 0 to 3
    // gets ok, so neither a misfit nor a missing value is refused there.
    if (view == CustomField::itemView) {
        field += CustomField::ofNames;
    } else if (view < 0 || view > onlyEmployees) {
        return Result::ok;
    }
    return field >= 0 && field < CustomField::count ? first + field : Result::ok;
}

// The other way round; -1 when the code isn't among them.
short FieldOfCode(ResultCode first, int count, long code) {
    const auto bits = static_cast<ResultCode>(code);
    // For a missing value in item field 4, counting from firstRequiredOfName gives 34, the index
    // over both lists, and counting from firstRequiredOfItem gives 4, the item's own number.
    return bits >= first && bits < first + count ? static_cast<short>(bits - first) : -1;
}

// Subtotals and groups never need a value.
std::optional<Kind> KindOf(const CItem& item) {
    using namespace OvEnumerations;
    switch (item.GetType()) {
        case ITEM_OTHER_CHARGE:
        case ITEM_DISCOUNT:
        case ITEM_PAYMENT:
        case ITEM_SALES_TAX:
        case ITEM_SALES_TAX_GROUP:
            return Kind::other;
        case ITEM_INVENTORY:
            return Kind::inventory;
        case ITEM_ASSEMBLY:
            return Kind::assembly;
        case ITEM_NON_INVENTORY:
            return Kind::part;
        case ITEM_SERVICE:
            return Kind::service;
        case ITEM_FIXED_ASSET:
            return Kind::fixedAsset;
        case ITEM_GROUP_END:
            return Kind::group;
        // Without a kind nothing can be required, as ValidateRequired tests for one before it
        // looks at the flags.
        default:
            return {};
    }
}

// People write numbers and dates as everywhere in their company, patterns know them as 1234.5 and
// 12/31/2026. Empty for what isn't written so.
std::string AsPatternsKnowIt(const std::string& value, int format) {
    if (CFFormatModelList::IsNumberFormat(format)) {
        return AmountFormats::Of(0).ReadNumber(value, BalType::quantity);
    }
    if (!CFFormatModelList::IsMmDdYyyyFormat(format)) return value;
    DateType32 date;
    // The value stays as it was typed, and next year 3/15 would be another day.
    const bool isWhole = StringToDate(value.c_str(), date) &&
                         value.find(std::to_string(date.year)) != std::string::npos;
    // "3/15" comes back empty for lack of a year, and so does "3/15/26", because the digits 2026
    // aren't in it.
    return isWhole ? DateToKeptText(date) : "";
}

bool IsKind(Kind kind) {
    // Has and StoreKind shift by the kind, which is undefined for a negative number, so both ask
    // here first. Verify only reports; it is the returned value that stops them.
    const bool is = kind >= 0 && kind < CustomFieldsDataType::itemTypeCount;
    Util::Ops::Verify(is, "CFItemType out of range!");
    return is;
}

}  // namespace

// Texts are equal regardless of case. Choices are compared in their order, so the same ones
// arranged differently make the types unequal.
bool CustomFieldsDataType::operator==(const CustomFieldsDataType& other) const {
    return m_typeId == other.m_typeId && m_version == other.m_version &&
           m_txnRequire == other.m_txnRequire && m_listRequire == other.m_listRequire &&
           m_txnKinds == other.m_txnKinds && m_listKinds == other.m_listKinds &&
           IsSame(m_name, other.m_name) && IsSame(m_pattern, other.m_pattern) &&
           IsSame(m_hintText, other.m_hintText) && IsSame(m_errorText, other.m_errorText) &&
           std::ranges::equal(m_choices, other.m_choices, IsSame);
}

bool CustomFieldsDataType::Has(std::uint16_t kinds, CFItemType kind) {
    return IsKind(kind) && kinds & 1 << kind;
}

ResultCode CustomFieldsDataType::StoreKind(std::uint16_t& kinds, CFItemType kind, bool required) {
    if (!IsKind(kind)) return Result::fail;
    // Only the bit of this kind changes. With kinds 1, requiring kind 2 gives 5, and no longer
    // requiring it turns 5 back into 1.
    return Store<std::uint16_t>(kinds, required ? kinds | 1 << kind : kinds & ~(1 << kind));
}

ResultCode CustomFieldsDataType::SetListRequireItemTypes(CFItemType kind, bool required) {
    return StoreKind(m_listKinds, kind, required);
}

ResultCode CustomFieldsDataType::SetTxnRequireItemTypes(CFItemType kind, bool required) {
    return StoreKind(m_txnKinds, kind, required);
}

// -- Values

ResultCode CustomFieldsDataType::ValidateValue(short view, int field,
                                               const Util::TString& value) const {
    // Whether there has to be a value is asked with ValidateRequired.
    if (value.IsEmpty()) return Result::ok;
    // With pickOrText the choices are mere suggestions, so a value that isn't among them passes
    // and only its length counts.
    if (m_typeId == CustomField::anyText || m_typeId == CustomField::pickOrText) {
        return value.GetLength() > CustomField::longestValue ? valueTooLong : Result::ok;
    }
    const auto isValue = [&](const Util::TString& choice) { return IsSame(choice, value); };
    const bool fits = m_typeId == CustomField::pickOnly ? std::ranges::any_of(m_choices, isValue)
                                                        : FitsFormat(value.c_str());
    return fits ? Result::ok : CodeOfField(firstInvalidOfName, view, field);
}

bool CustomFieldsDataType::FitsFormat(const std::string& value) const {
    // Fields of earlier versions have a pattern and a hint for what people type.
    constexpr short firstForAllCountries = 2;
    // These are matched just as they were typed, without translating numbers or dates first.
    if (m_version < firstForAllCountries || m_pattern.IsEmpty()) {
        return MatchesPattern(value.c_str());
    }
    // The pattern is that of North America.
    if (CFFormatModelList::IsPhoneNumberFormat(m_typeId) &&
        !IsInNorthAmerica(Preferences().GetCountry())) {
        // Elsewhere a phone number only has to consist of these characters: "+44 20 12" passes,
        // "12 ext 5" doesn't.
        return value.find_first_not_of("0123456789 +()-./") == std::string::npos;
    }
    const std::string known = AsPatternsKnowIt(value, m_typeId);
    // ValidateValue has let empty values pass before, so an empty text here stands for a number or
    // date that couldn't be read, and it is refused without asking the pattern.
    return !known.empty() && MatchesPattern(known.c_str());
}

ResultCode CustomFieldsDataType::Validate(bool, const CItem&, int field,
                                          const Util::TString& value) const {
    return ValidateValue(CustomField::itemView, field, value);
}

ResultCode CustomFieldsDataType::Validate(bool, const CName& name, int field,
                                          const Util::TString& value) const {
    return ValidateValue(name.GetView(), field, value);
}

ResultCode CustomFieldsDataType::Validate(bool, int field, const Util::TString& value) const {
    // There is no name to ask for its view, so that of customers is used. Any view from 0 to 3
    // would give the same code, since for names it depends on the field alone.
    return ValidateValue(onlyCustomers, field, value);
}

ResultCode CustomFieldsDataType::ValidateField(bool inList, const CItem& item, int field,
                                               const Util::TString& value) {
    // The data type belongs to the temporary object, which lives until the end of this statement
    // and so outlasts the check.
    return CCustomFieldDefs().GetItemCustomDictData(field).Validate(inList, item, field, value);
}

ResultCode CustomFieldsDataType::ValidateField(bool inList, const CName& name, int field,
                                               const Util::TString& value) {
    return CCustomFieldDefs().GetNameCustomDictData(field).Validate(inList, name, field, value);
}

ResultCode CustomFieldsDataType::ValidateField(bool inList, int field, const Util::TString& value) {
    return CCustomFieldDefs().GetNameCustomDictData(field).Validate(inList, field, value);
}

// -- Required values

ResultCode CustomFieldsDataType::ValidateRequired(bool inList, const CItem& item, int field) const {
    const std::optional<Kind> kind = KindOf(item);
    // Both the general flag and the bit of the item's kind have to be set. If only services are
    // marked, an inventory item needs no value although the flag is on. Lists and transactions
    // each have their own flag and kinds.
    const bool isRequired = kind && (inList ? m_listRequire && Has(m_listKinds, *kind)
                                            : m_txnRequire && Has(m_txnKinds, *kind));
    return isRequired ? CodeOfField(firstRequiredOfName, CustomField::itemView, field) : Result::ok;
}

ResultCode CustomFieldsDataType::ValidateRequired(bool inList, const CName& name, int field) const {
    // Names have no kinds, so the flag alone decides.
    const bool isRequired = inList ? m_listRequire : m_txnRequire;
    return isRequired ? CodeOfField(firstRequiredOfName, name.GetView(), field) : Result::ok;
}

ResultCode CustomFieldsDataType::ValidateRequiredField(bool inList, const CItem& item, int field) {
    return CCustomFieldDefs().GetItemCustomDictData(field).ValidateRequired(inList, item, field);
}

ResultCode CustomFieldsDataType::ValidateRequiredField(bool inList, const CName& name, int field) {
    return CCustomFieldDefs().GetNameCustomDictData(field).ValidateRequired(inList, name, field);
}

// -- Codes

short CustomFieldsDataType::ComputeNameFieldId(long code) {
    // Looks only among the codes for missing values of names; the code of an item's field lies
    // past the first 30 and gives -1.
    return FieldOfCode(firstRequiredOfName, CustomField::ofNames, code);
}

short CustomFieldsDataType::ComputeItemFieldId(long code) {
    return FieldOfCode(firstRequiredOfItem, CustomField::ofItems, code);
}

void CustomFieldsDataType::GetErrorInvalidMessage(int, long code, char* message) {
    const CCustomFieldDefs definitions;
    // Both look across names and items, so the results fit the methods that take an index over all
    // fields. A code in neither range leaves the message empty.
    const short invalid = FieldOfCode(firstInvalidOfName, CustomField::count, code);
    const short missing = FieldOfCode(firstRequiredOfName, CustomField::count, code);
    std::string text;
    if (invalid >= 0) text = definitions.GetCustomDictData(invalid).GetErrorText().c_str();
    if (missing >= 0) {
        text = Text(Strings::furtherRefusals, valueIsRequired,
                    definitions.CustomDictGetLabelDirectIndex(missing));
    }
    // Cuts the text so that it fits with its final zero; `message` has to have room for
    // MAX_MESSAGE_SIZE characters.
    message[text.copy(message, MAX_MESSAGE_SIZE - 1)] = 0;
}
