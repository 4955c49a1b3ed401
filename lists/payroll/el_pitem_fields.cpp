// The field dictionary of payroll items.
#include "frame/module.h"
#include "lists/names/el_cname.h"
#include "lists/payroll/calc_pay_item.h"
#include "lists/payroll/el_cpaymenttemplate.h"
#include "lists/payroll/el_pitem.h"
#include "platform/basekit/bal_math.h"
#include "platform/rollbook/bucket.h"
#include "platform/toolbench/dates.h"
#include "platform/wagedepot/payroll_texts.h"
#include "platform/wageworks/tax_table.h"
#include "platform/wageworks/tracking_lists.h"

using namespace OvEnumerations;

namespace {

using Record = PayItemType;
using Row = PayItemRow;
using Header = EdListItemHdrTag;

// The fields that are computed.
enum Field : short {
    amountField = 5,
    limitField = 6,
    localityField = 10,
    payableToField = 11,
    trackingField = 12,
    grossOrNetField = 13,
    accountIDField = 31,
    affectsTaxesField = 32,
    multiplierField = 35,
    isAnnualField = 37,
    frequencyField = 38,
    scheduledPaymentField = 39,
    limitTypeField = 40,
    // With four old rates the pairs fill 177 to 184: the rates have the odd numbers and are worked
    // out in GetString, the dates have the even ones and are read from their place in the record.
    firstOldRateField = 177,  // each is followed by the field of its date
};

enum PickList : short {
    typeTexts = 1661,
    grossOrNetTexts = 1663,
    yesOrNo = 15112,
    deletionTexts = 15120,
    statusTexts = 15123,
    markTexts = 15122,
    specialTexts = 30702,
};

// What an entry gives as its .dictionary when its value names an element of another list.
enum Dictionary : short { ofAccounts = 1, ofNames = 4, ofPaymentTemplates = 32 };

// Adds the bit's place in the list row to its place in the record. The offset within Header is
// used as an offset within the row, which holds only while the header stands at the row's
// beginning.
DictPlace InHeader(DictPlace record, Header::Flag flag) {
    return record.AndRow<decltype(Header::flags)>(offsetof(Header, flags), flag);
}

// The row's 32-bit word of flags is found as whatever directly follows quantityIsHrs. A member or
// padding put between the two would make every mask given here pick bits of other data.
DictPlace InFlags(DictPlace record, std::uint32_t mask) {
    return record.AndRow<std::uint32_t>(offsetof(Row, quantityIsHrs) + sizeof(Row::quantityIsHrs),
                                        mask);
}

// Marks share their pick list and component and differ only in place, label and usage. Usage is 14
// unless the caller says otherwise, as field 26 does with 8.
DictEntryTag Mark(short field, DictPlace at, DictLabel label, short usage = 14) {
    return {.field = field,
            .type = dictBit,
            .at = at,
            .pickList = markTexts,
            .component = 1,
            .usage = usage,
            .label = label};
}

std::string PickText(short pickList, int value) {
    char text[256];
    GetIndPkidStringC(GetOVPInstance(), pickList, value, text);
    return text;
}

}  // namespace

ElPayItemComponent::ElPayItemComponent()
    : CElComponent(dictionary, componentType, fieldCount, GetOVPInstance(), GetPayItemListPtr(),
                   11) {}

// The text is kept in m_labels because the pointer has to outlive the TString it was loaded with.
// Ask for each entry once: loading it again assigns to the same string, and a pointer handed out
// earlier may then dangle.
DictLabel ElPayItemComponent::Label(int entry) {
    constexpr int labels = 10195;
    return (m_labels[entry] = Util::TString(GetOVListsInstance(), labels, entry).c_str()).c_str();
}

// Declares the fields in three batches, with the old rates in the middle one because their numbers
// and offsets are counted. The first refusal ends it, and the result is then false.
bool ElPayItemComponent::InitEntries() {
    static constexpr const char* oldRateLabels[][2] = {{"Old Rate 1", "Sunset Date 1"},
                                                       {"Old Rate 2", "Sunset Date 2"},
                                                       {"Old Rate 3", "Sunset Date 3"},
                                                       {"Old Rate 4", "Sunset Date 4"}};
    // clang-format off
    bool isDeclared = Declare({
        {.field = 1, .type = dictBit, .at = InHeader(DICT_RECORD(hidden), Header::hidden), .pickList = statusTexts, .component = 1, .label = Label(1)},
        {.field = 2, .type = dictElement, .at = itself, .dictionary = dictionary, .label = Label(2)},
        {.field = 3, .type = dictText, .at = DICT_MEMBER(name), .width = 31, .usage = 13, .label = Label(3)},
        {.field = 4, .type = dictShort, .at = DICT_MEMBER(type), .width = 4, .presentation = presentChoice, .pickList = typeTexts, .label = Label(4)},
        {.field = amountField, .type = dictAmount, .at = computed, .width = 29, .label = Label(5)},
        {.field = limitField, .type = dictAmount, .at = computed, .width = 29, .label = Label(6)},
        {.field = 7, .type = dictElement, .at = DICT_MEMBER(expenseAccount), .dictionary = ofAccounts, .label = Label(7)},
        {.field = 8, .type = dictElement, .at = DICT_MEMBER(liabilityAccount), .dictionary = ofAccounts, .label = Label(8)},
        {.field = 9, .type = dictShort, .at = DICT_MEMBER(state), .width = 4, .presentation = presentChoice, .pickList = statePickList, .label = "State"},
        {.field = localityField, .type = dictShort, .at = computed, .presentation = presentChoice, .label = "Locality"},
        {.field = payableToField, .type = dictText, .at = computed, .width = 200, .dictionary = ofNames, .label = Label(11)},
        {.field = trackingField, .type = dictShort, .at = computed, .width = 4, .presentation = presentChoice, .label = Label(12)},
        {.field = 25, .type = dictBit, .at = InFlags(DICT_RECORD(special), 0xFF0000), .presentation = presentAsItIs, .pickList = specialTexts, .usage = 8, .label = Label(13)},
        Mark(26, InFlags(DICT_RECORD(isEmployeeRec), 0x1000000), Label(14), 8),
        Mark(27, InFlags(DICT_RECORD(futaCredit), 0x4000), "FUTA credit"),
        Mark(28, InFlags(DICT_RECORD(allocateCost), 0x20000000), Label(16)),
        {.field = accountIDField, .type = dictText, .at = computed, .width = 20, .label = Label(17)},
        Mark(24, InFlags(DICT_RECORD(basedOnQuantity), 0x2000), "Based On Quantity"),
        {.field = grossOrNetField, .type = dictShort, .at = computed, .presentation = presentNamedValue, .label = "Gross Or Net"},
        {.field = affectsTaxesField, .type = dictShort, .at = computed, .presentation = presentNamedValue, .label = "Affects Taxes"},
    });
    for (int index = 0; index < Record::mostOldRates && isDeclared; ++index) {
        // The third old rate, index 2, gets field 177 + 4 = 181, and its date gets 182. GetString
        // turns the number back into the index, so both must change together.
        const auto field = static_cast<short>(firstOldRateField + 2 * index);
        // The rate is declared at this offset itself, so it has to stay the first member of
        // RateChangeTag; only the date adds an offset of its own.
        const std::size_t at = offsetof(Record, oldRates) + index * sizeof(RateChangeTag);
        isDeclared = Declare({
            {.field = field, .type = dictAmount, .at = DictPlace::OfRecord<BalType>(at).Computed(), .usage = 6, .label = oldRateLabels[index][0]},
            {.field = static_cast<short>(field + 1), .type = dictDate, .at = DictPlace::OfRecord<DateType32>(at + offsetof(RateChangeTag, sunsetDate)), .usage = 6, .label = oldRateLabels[index][1]},
        });
    }
    // Some entries here have a place in the record and are Computed() all the same: GetString
    // decides what they show, such as 1 for a multiplier of zero.
    return isDeclared && Declare({
        {.field = 34, .type = dictLong, .at = DICT_RECORD(modTimeStamp).AndRow<std::int32_t>(offsetof(Header, modified)), .usage = 4, .label = "Modification time", .isTime = true},
        {.field = multiplierField, .type = dictAmount, .at = DICT_RECORD(overtimeMultiplier).Computed(), .usage = 6, .label = "Overtime Multiplier"},
        {.field = 36, .type = dictBit, .at = InHeader(DICT_RECORD(toBeDeleted), Header::toBeDeleted), .pickList = deletionTexts, .usage = 4, .label = "To Be Deleted"},
        {.field = isAnnualField, .type = dictBit, .at = DICT_RECORD(hadNonAnnualLimit).Computed(), .presentation = presentAsItIs, .usage = 6, .label = "Is Annual Limit"},
        {.field = frequencyField, .type = dictShort, .at = computed, .width = 4, .presentation = presentChoice, .usage = 2, .label = "Deposit Frequency"},
        {.field = scheduledPaymentField, .type = dictElement, .at = computed, .dictionary = ofPaymentTemplates, .label = Label(207)},
        {.field = limitTypeField, .type = dictShort, .at = computed, .presentation = presentChoice, .usage = 10, .label = "Limit Type"},
    });
    // clang-format on
}

// These four fields are declared without a pick list, so their choices are made here on demand,
// and the caller owns the result. For the locality it is null when there is no tax table for
// today.
std::unique_ptr<PickListTag> ElPayItemComponent::GetPickList(short field) {
    switch (field) {
        case localityField:
            // The full list is wanted, with none and with the laws that have an item already,
            // because the field also has to show the items that exist.
            return BuildLocalityPickList(false);
        case trackingField:
            return CW2TrackTypeList::BuildW2TrackingPickList(PAYITEM_ANY);
        case grossOrNetField:
            return PickListLoadResource(GetOVPInstance(), grossOrNetTexts);
        case affectsTaxesField:
            return PickListLoadResource(GetOVWinInstance(), yesOrNo);
        default:
            return CElComponent::GetPickList(field);
    }
}

// Only formatRaw drops the sign: -5.00 is then appended as 5.00. The flag dictRawNumber alone
// leaves the sign as it is.
void ElPayItemComponent::AppendAmount(const BalType& amount, long flags, DictDefFormatType format,
                                      Bucket* bucket) {
    Append(format == formatRaw ? BalAbs(amount) : amount, flags, format, bucket);
}

// A shortcut for lists that have the record at hand: the amount of an item that is no tax stands
// in the record, so no element has to be made. A tax is left to the other overload because its
// rate depends on the date.
void ElPayItemComponent::GetString(short field, long flags, DictDefFormatType format,
                                   const void* record, int recNum, Bucket* bucket) {
    const auto* item = static_cast<const Record*>(record);
    if (item && field == amountField && !CPayItemTypeType(item->type).IsTax()) {
        return AppendAmount(item->defaultAmount, flags, format, bucket);
    }
    // From here on the values come from the element with this record number and no longer from the
    // record passed in, which may be null.
    GetString(field, flags, format, recNum, bucket);
}

// Makes the element once, and then each case picks its value and hands it to one of the small
// helpers, which decide between number and text.
void ElPayItemComponent::GetString(short field, long flags, DictDefFormatType format, int recNum,
                                   Bucket* bucket) {
    const CPayItem item(recNum, featurePlain);
    const auto amount = [&](const BalType& value) { AppendAmount(value, flags, format, bucket); };
    // The & binds tighter than the ||, so this reads as (flags & dictRawNumber) || format ==
    // formatRaw. Either one is enough to get a number.
    const bool wantsNumber = flags & dictRawNumber || format == formatRaw;
    // Appends the number, narrowed to 16 bits, or the text. The caller has made the text by then,
    // even when only the number is used.
    const auto choice = [&](int number, const std::string& text) {
        const auto small = static_cast<std::int16_t>(number);
        wantsNumber ? bucket->AppendObject(FIELD_SHORT, &small) : bucket->AppendText(text);
    };
    // For taxes and direct deposit the question doesn't arise, so their text is empty. Whoever
    // asks for the number still gets 0 or 1.
    const auto flagOfPay = [&](bool value, short texts) {
        choice(value, item.IsTax() || item.IsDirDep() ? "" : PickText(texts, value));
    };
    // An item need not have a payment template. The four fields that are taken from it then show
    // an empty text, so each of them asks isPaid first.
    const CPaymentTemplate& paidBy = item.GetPaymentTemplate();
    const bool isPaid = paidBy.IsValid();
    switch (field) {
        case amountField:
            // A tax shows the rate that applies on the system date, so the same record can give
            // another amount on another day.
            return amount(item.IsTax() ? item.GetTaxRate(GetSystemDate()) : item.GetFlatTaxRate());
        case limitField:
            return amount(item.GetLimit());
        case localityField:
            return choice(item.GetLocality(), GetLocalityName(item.GetLocality()));
        case payableToField:
            return bucket->AppendText(isPaid ? paidBy.GetVendor().GetName() : "");
        case trackingField: {
            // The tracking is appended as FIELD_LONG straight from this variable, and so can't go
            // through the choice helper, which narrows to 16 bits.
            const W2TrackingTypeType tracking = item.GetW2Tracking();
            return wantsNumber ? bucket->AppendObject(FIELD_LONG, &tracking)
                               : bucket->AppendText(CW2TrackTypeList::GetW2NameForType(tracking));
        }
        case grossOrNetField:
            return flagOfPay(item.GetAdjustGross(), grossOrNetTexts);
        case accountIDField:
            return bucket->AppendText(isPaid ? paidBy.GetAgencyAccountNumber() : "");
        case affectsTaxesField:
            return flagOfPay(item.AffectsTaxes(), yesOrNo);
        case multiplierField:
            // A multiplier of zero means that none is set, and it is shown as the factor 1.
            return amount(item.GetOTMultiplier().IsZero() ? QntyCreate(BalType::positive, 1, 0)
                                                          : item.GetOTMultiplier());
        case isAnnualField:
            // The item knows whether its limit is not annual, while the field asks whether it is.
            // Number and text are both turned round, so an item with a non-annual limit gives 0.
            return choice(!item.IsNonAnnualLimit(), PickText(yesOrNo, !item.IsNonAnnualLimit()));
        case frequencyField:
            return bucket->AppendText(isPaid ? paidBy.GetDepositFrequencyDescription().c_str()
                                             : "");
        case scheduledPaymentField:
            return bucket->AppendText(isPaid ? paidBy.GetDisplayName(recNum).c_str() : "");
        case limitTypeField:
            return choice(item.GetLimitType(),
                          GetLimitTypeName(static_cast<short>(item.GetLimitType())));
        case firstOldRateField:
        case firstOldRateField + 2:
        case firstOldRateField + 4:
        case firstOldRateField + 6: {
            // Field 181 gives (181 - 177) / 2 = 2, the third old rate.
            const RateChangeTag old =
                item.GetHistoricalRate(static_cast<short>((field - firstOldRateField) / 2));
            // A date without a month marks a slot that isn't in use. It shows zero, whatever its
            // rate holds.
            return amount(old.sunsetDate.month ? old.rate : BalCreate(BalType::positive, 0, 0));
        }
        default:
            // Fields with a plain place, the dates of the old rates among them, are left to the
            // base class.
            return CElComponent::GetString(field, flags, format, recNum, bucket);
    }
}

// Both the field and its pick list take their names from here, so they agree. The two special
// numbers are answered before the laws are searched, and a number without a law gives an empty
// text.
std::string GetLocalityName(short locality) {
    constexpr int none = 18, userDefined = 39;
    if (locality == 0) return Text(Strings::payrollLabels, none);
    if (locality == userDefinedLocality) return Text(Strings::payrollLabels, userDefined);
    const TaxLaw* law = FindTaxLaw(locality);
    return law ? law->name : "";
}

// The labels must stand in the order of the limit types: limitAnnual has entry 227, and a type one
// higher has 228. A type out of range gives an empty text instead of a neighbouring label.
std::string GetLimitTypeName(short limitType) {
    constexpr int annual = 227;
    if (limitType < limitAnnual || limitType > limitNonAnnual) return {};
    return Text(Strings::payrollLabels, annual + limitType - limitAnnual);
}

// With onlyWithoutItem the list offers what can still be added: none is left out, and so is each
// law that already has an item. The user-defined locality stays in either way. Null means that
// there is no tax table for today.
std::unique_ptr<PickListTag> BuildLocalityPickList(bool onlyWithoutItem) {
    const CTaxTable* table = TaxTableAt(GetSystemDate());
    if (!table) return nullptr;
    auto list = PickListNew();
    const auto add = [&](short law) { list->entries.push_back({law, GetLocalityName(law)}); };
    if (!onlyWithoutItem) add(TaxLawID::none);
    add(userDefinedLocality);
    // The laws are kept by jurisdiction, so the local ones of each are gathered in turn. The
    // numbering begins at 1, and the federal number is included as the last.
    for (int jurisdiction = 1; jurisdiction <= federalJurisdiction; ++jurisdiction) {
        for (const TaxLaw* law : table->GetLaws(taxLocal, jurisdiction)) {
            // The full list skips the search for an item, which would otherwise be made for each
            // law.
            if (!onlyWithoutItem || !CCPayItem::ExistsLocalTaxPayItem(law->id)) add(law->id);
        }
    }
    // Sorting comes last and gets the whole list, so none and user-defined also go where their
    // names put them.
    PickListSort(list.get(), Util::LetterCase::ignore);
    return list;
}
