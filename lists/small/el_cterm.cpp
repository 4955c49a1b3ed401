/*
 * Stores payment terms and works out when a transaction falls due and until when paying early
 * earns the discount. Records of older files are read through one of three old layouts, and
 * MendOldRecord then converts and moves what those layouts left in provisional places. The date
 * calculations build on each other: date-driven terms look for their discount day near the due
 * date, so CalculateDueDate has to run before CalculateDiscountDate, as it does in
 * IsDiscountAvailable.
 */
#include "lists/small/el_cterm.h"

#include <algorithm>

#include "platform/entrymill/transactions.h"
#include "platform/queryforge/columns.h"
#include "platform/rollbook/columns.h"
#include "platform/rollbook/list_references.h"
#include "platform/toolbench/currency_format.h"
#include "platform/toolbench/dates.h"

template struct ElementClass<CTerm>;
template class RefCountedRecord<TermType>;
template class ListElement<CTerm, TermType, TermRow, GetTermListPtr>;
template class SmallListElement<CTerm, TermType, TermRow, GetTermListPtr>;

constinit const NamedIn<MasterType> CTerm::inMaster{&MasterType::GetTerms, &MasterType::SetTerms};

namespace {

using Record = TermType;
using Row = TermRow;
using Engine = EngineColumns<Record>;
using Field = OVDataDict;

// clang-format off
constexpr auto layout = RecordLayout(
    COLUMN(name, "name"),
    Engine::DelCount(),
    COLUMN(stdDueDays, "due_days"),
    COLUMN(discPerc, "discount").PackedAs(Field::amount6),
    COLUMN(stdDiscDays, "discount_days"),
    Engine::PackedFlags(
        COLUMN(termsType, "date_driven")
            .InRowBits(offsetof(Row, termsType), 0xFFFF)
            .PackedAs(Field::flag),
        Engine::Deleted(),
        Engine::Hidden(),
        Engine::ToBeDeleted()),
    COLUMN(dateMinDays, "minimum_days"),
    Engine::Created(),
    Engine::Modified(),
    COLUMN(dayOfMonthDue, "due_day_of_month"),
    COLUMN(discDayOfMonth, "discount_day_of_month"),
    NeverStored(MEMBER(reserved), MEMBER(reservedToo)));
// clang-format on

// How older files, up to version 75, stored terms. Those up to version 58 had whole numbers as
// discounts, in the place where the amount is now; the first ones ended after the flags.
constexpr std::array<Field, 14> OldFields(Field delCount, Field discount, bool endsAfterFlags) {
    return {Field{Field::text, 32, offsetof(Record, name)},
            delCount,
            {Field::integer16, 0, offsetof(Record, stdDueDays)},
            discount,
            {Field::integer16, 0, offsetof(Record, stdDiscDays)},
            {Field::beginFlags},
            {Field::flag, 1, offsetof(Record, termsType)},
            {Field::flag, 1, offsetof(Record, deleted)},
            {Field::flag, 1, offsetof(Record, hidden)},
            {Field::endFlags},
            endsAfterFlags ? Field{} : Field{Field::integer16, 0, offsetof(Record, dateMinDays)},
            {Field::created, 0, offsetof(Record, timeStamp)},
            {Field::modified, 0, offsetof(Record, modTimeStamp)},
            {}};
}
// Both fill just part of a wider member: one byte of delCount, and the first two bytes of
// discPerc, where MendOldRecord picks up the whole percentage.
constexpr Field shortCount{Field::text, 1, offsetof(Record, delCount)},
    wholeDiscount{Field::integer16, 0, offsetof(Record, discPerc)};
constexpr auto fieldsTo11 = OldFields(shortCount, wholeDiscount, true),
               fieldsTo58 = OldFields(shortCount, wholeDiscount, false),
               fieldsTo75 = OldFields({Field::integer16, 0, offsetof(Record, delCount)},
                                      {Field::amount6, 0, offsetof(Record, discPerc)}, false);
constexpr DataListInfo layoutTo11(fieldsTo11.data(), sizeof(Record)),
    layoutTo58(fieldsTo58.data(), sizeof(Record)), layoutTo75(fieldsTo75.data(), sizeof(Record));

constexpr TransactionUse use = {.column = QueryColumn::terms,
                                .inHeader = true,
                                .hideMessage = 15028,
                                .hideAction = 28,
                                .inactiveMessage = 15015,
                                .inactiveAction = 15,
                                .help = "HAP_LIST_TERM_DELETE",
                                .memorizedWarning = 228,
                                .transactionWarning = 145};

// The day in the month of the date, or the last one of a month that is too short.
DateType32 GetDayInMonth(DateType32 date, int day) {
    date.day = static_cast<std::uint8_t>(std::clamp(day, 1, DaysInMonth(date.month, date.year)));
    return date;
}

}  // namespace

constinit const DataListInfo termInfo(layout);

// The limits must match those in MendOldRecord: version 58 still has whole discounts, 59 has
// amounts.
const DataListInfo& CTerm::GetOldLayout(int version) {
    if (version < 12) return layoutTo11;
    return version < 59 ? layoutTo58 : layoutTo75;
}

bool CTerm::MendOldRecord(int version, Record& record) {
    if (version <= 58) {
        std::int16_t percent;
        // The 16-bit number lies in the first bytes of discPerc, so it has to be copied out before
        // the new amount overwrites them. A stored 2 becomes 2 percent.
        std::memcpy(&percent, &record.discPerc, sizeof percent);
        record.discPerc = BalType::FromUnits(percent * BalType::unitsPerWhole, BalType::percentage);
    }
    if (version > 75) return false;
    if (record.termsType == TERMS_DATE_DRIVEN) {
        // The days of the month stood where standard terms have their counts.
        record.dayOfMonthDue = std::exchange(record.stdDueDays, 0);
        record.discDayOfMonth = std::exchange(record.stdDiscDays, 0);
    } else {
        // These replace whatever minimum was read, and are the values that SetupOrvaAdd gives to
        // new terms.
        record.dayOfMonthDue = 31;
        record.dateMinDays = 5;
        record.discDayOfMonth = 10;
    }
    return true;
}

// For date-driven terms, starts in the month of the transaction and moves on by months until the
// minimum of days is kept; a due date right on that limit stays. With due day 15 and a minimum of
// 5, a transaction of 5 March falls due on 15 March, but one of 12 March can't fall due before 17
// March and moves to 15 April.
void CTerm::CalculateDueDate(DateType32* dueDate, const DateType32& transactionDate) const {
    if (GetTermsType() == TERMS_STANDARD || !transactionDate.IsSet()) {
        *dueDate = DateAdd(transactionDate, GetStdDueDays());
        return;
    }
    // The setter refuses a day of 0, but MendOldRecord takes over old values unchecked. The wanted
    // day goes along with each step to the next month, because a date cut to 28 February no longer
    // tells that 31 was asked for.
    const int dueDay = std::max<int>(GetDayOfMonthDue(), 1);
    const DateType32 earliest = DateAdd(transactionDate, GetDateMinDays());
    DateType32 due = GetDayInMonth(transactionDate, dueDay);
    while (due < earliest) due = SameDueDayNextMonth(due, dueDay);
    *dueDate = due;
}

// The result is cleared before dueDate is read, so the two must not be the same object.
// Date-driven terms take the discount day in the month of the due date, or in the month before if
// it would come after the due date: when that is 15 April, day 10 gives 10 April and day 20 gives
// 20 March.
void CTerm::CalculateDiscountDate(DateType32* discountDate, const DateType32& transactionDate,
                                  const DateType32& dueDate) const {
    *discountDate = NullDate;
    const bool hasDiscount = GetDiscPerc().IsNonZero();
    if (GetTermsType() == TERMS_STANDARD) {
        if (hasDiscount || GetStdDiscDays() != 0) {
            *discountDate = DateAdd(transactionDate, GetStdDiscDays());
        }
    } else if (hasDiscount && dueDate.IsSet()) {
        const int day = std::max<int>(GetDiscDayOfMonth(), 1);
        const DateType32 date = GetDayInMonth(dueDate, day);
        *discountDate = date > dueDate ? SameDueDayPrevMonth(date, day) : date;
    }
}

unsigned char CTerm::IsDiscountAvailable(const DateType32& paymentDate,
                                         const DateType32& transactionDate) const {
    // Standard terms can have a discount date without a percentage, so the percentage is checked
    // by itself.
    if (IsNotValid() || GetDiscPerc().IsZero()) return false;
    DateType32 due, discount;
    CalculateDueDate(&due, transactionDate);
    CalculateDiscountDate(&discount, transactionDate, due);
    // The last day still counts: with 10 discount days, a transaction of 1 March can be paid until
    // 11 March.
    return paymentDate <= discount;
}

bool CTerm::InUse(unsigned char showMessages) {
    if (IsNamedInLists(*this)) {
        if (showMessages) OfferInsteadOfDeleting(*this, use);
        return true;
    }
    return IsUsedInTransactions(*this, use, showMessages);
}

bool CTerm::SetupOrvaAdd(char* text, short view, std::int64_t context,
                         EdListAddNewMiscData* extra) {
    if (!SmallListElement::SetupOrvaAdd(text, view, context, extra)) return false;
    // The record's own defaults are day 1 and no minimum, so the values for date-driven terms are
    // set here even though the terms start as standard. The flag makes the discount a percentage
    // before anyone enters one.
    Record* record = Writable();
    if (!record) return false;
    record->termsType = TERMS_STANDARD;
    record->dayOfMonthDue = 31;
    record->discDayOfMonth = 10;
    record->dateMinDays = 5;
    record->discPerc.flags |= BalType::percentage;
    return true;
}

void CTerm::DumpFields(ElementDump& dump) const {
    dump.Tag("termsType", GetTermsType() == TERMS_STANDARD ? "Standard" : "Date Driven")
        .Tag("stdDueDays", GetStdDueDays())
        .Tag("discountPercentage", Money2Str(GetDiscPerc()))
        .Tag("stdDiscountDays", GetStdDiscDays())
        .Tag("dateMinDays", GetDateMinDays())
        .Tag("dayofMonthDue", GetDayOfMonthDue())
        .Tag("discountDayOfMonth", GetDiscDayOfMonth());
}

constinit const ListDescription termList{
    .type = OvEnumerations::EL_TERM,
    .name = "Terms",
    .table = "terms",
    .id = 5,
    .rowSize = sizeof(TermRow),
    .nameLength = 31,
    .records = 20,
    .layout = &termInfo,
    .orders = {.view = TermCompare, .qualified = TermCompare},
    .procedure = TermsProc,
};
