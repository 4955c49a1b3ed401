/*
 * Tells the account list which fields an account has and how to get the text or raw value of each.
 * InitEntries gives a field either a place in the stored record or marks it as computed. GetString
 * answers for the computed ones, building the account from its record number and preferring a
 * passed record for the balance, the total and the tax line. Amounts pass through a few small
 * helpers that decide whether the user may see them and with which sign, and
 * AccntBalanceColumnText shares those helpers for the total.
 */
#include "lists/accounts/el_accnt_fields.h"

#include "lists/accounts/el_accnt.h"
#include "lists/currency/currency_column.h"
#include "platform/rollbook/bucket.h"
#include "platform/rollbook/shown_amounts.h"
#include "platform/toolbench/account_criteria.h"
#include "platform/toolbench/tax_ids.h"

using namespace OvEnumerations;

namespace {

// The fields this code has to recognise by number. Each is declared as computed in InitEntries and
// has its own case in GetString, so a new computed field needs a number here, an entry there and a
// case.
enum AccntField : short {
    balanceField = 7,
    totalField = 8,
    taxLineField = 12,
    notInUse = 15,
    category1099Field = 16,
    currencyField = 22,
    homeBalanceField = 23,
    homeTotalField = 24,
};

constexpr short noOrYes = 15112;  // a pick list

// The word of a row that holds the account's type and flags.
constexpr DictPlace InTypeWord(DictPlace record, std::uint32_t mask) {
    // The word is taken to be the last four bytes of AccntRow, so a member added behind it would
    // shift what the masks read. The masks 0x1F, 0x400 and 0x800 used below pick the type, isReimb
    // and onlineEnabled out of this one word.
    return record.AndRow<std::uint32_t>(sizeof(AccntRow) - sizeof(std::uint32_t), mask);
}

// A balance as the user may see it.
BalType Shown(BalType amount) {
    // An amount that overflowed is treated like one the user may not see: both turn into
    // neverEntered, so no wrong figure gets out.
    return PasswordShowBalances() && !(amount.flags & BalType::overflow) ? amount : neverEntered;
}

// Retained earnings are a balance sheet account too, so they have to be excluded by name. Both
// totals, in the account's currency and in the home currency, depend on this test.
bool ShowsTotal(const CAccnt& account) {
    return DoAccntTypesMatch(account.GetType(), ACCNT_BALANCE_SHEET) && PasswordShowBalances() &&
           !account.IsSpecial(SPECIAL_RETAINED_EARNINGS);
}

// Turns the stored sign into the one people expect: if the type's sign is negative, a stored
// -500.00 becomes 500.00, while for other types the total stays as it is.
BalType WithSignOfType(const CAccnt& account, const BalType& total) {
    return GetATypeSign(account.GetType()) < 0 ? BalNegate(total) : total;
}

// An account that was never used has a balance too.
BalType OrZero(const BalType& total) { return BalAdd(BalType::FromUnits(0, 0), total); }

BalType ShownTotal(const CAccnt& account, const AccntType* record) {
    if (!ShowsTotal(account)) return neverEntered;
    BalType total = OrZero(account.GetTotalEndingBal());
    // The account's total contains its own stored balance, which a passed record may replace. With
    // a total of 900, an own balance of 300 and 350 in the record, the result is 900 - 300 + 350 =
    // 950. The sign is turned last, because all three amounts carry the stored sign.
    if (record) total = BalAdd(BalSubtract(total, account.GetEndingBal()), record->endingBal);
    return WithSignOfType(account, total);
}

}  // namespace

bool ElAccntComponent::IsAboutCurrencies(std::int64_t field) {
    return field == currencyField || field == homeBalanceField || field == homeTotalField;
}

bool ElAccntComponent::InitEntries() {
    return Declare({
        Hidden(1),
        Itself(2),
        Name(3),
        {.field = 5,
         .type = dictBit,
         .at = InTypeWord(DICT_RECORD(type), 0x1F),
         .width = 4,
         .presentation = presentNamedValue,
         .pickList = 1503,
         .label = 4},
        {.field = 26,
         .type = dictElement,
         .at = DICT_MEMBER(classField),
         .dictionary = 8,
         .label = 93},
        {.field = currencyField,
         .type = dictCurrency,
         .at = DICT_MEMBER(currency).Computed(),
         .width = 12,
         .dictionary = 35,
         .usage = 6,
         .label = 209},
        {.field = balanceField,
         .type = dictAmount,
         .at = DICT_MEMBER(endingBal).Computed(),
         .usage = 30,
         .label = 6},
        {.field = totalField,
         .type = dictAmount,
         .at = DICT_ROW(endingBal).Computed(),
         .usage = 6,
         .label = 7},
        {.field = homeBalanceField,
         .type = dictAmount,
         .at = DICT_MEMBER(endingBalHome).Computed(),
         .usage = 30,
         .label = 207,
         .completeLabel = AppendHomeCurrencyCode},
        {.field = homeTotalField,
         .type = dictAmount,
         .at = DICT_ROW(endingBalHome).Computed(),
         .usage = 6,
         .label = 208,
         .completeLabel = AppendHomeCurrencyCode},
        {.field = 9, .type = dictText, .at = DICT_MEMBER(desc), .width = 200, .label = 8},
        {.field = 10, .type = dictText, .at = DICT_MEMBER(number), .width = 7, .label = 9},
        {.field = 11, .type = dictText, .at = DICT_MEMBER(bankNum), .width = 25, .label = 10},
        {.field = taxLineField,
         .type = dictShort,
         .at = computed,
         .presentation = presentChoice,
         .label = 11,
         .secondLabel = 12},
        {.field = 13,
         .type = dictBit,
         .at = InTypeWord(DICT_RECORD(isReimb), 0x400),
         .presentation = presentNamedValue,
         .pickList = noOrYes,
         .label = 13},
        {.field = 14,
         .type = dictElement,
         .at = DICT_MEMBER(reimbAccnt),
         .dictionary = 1,
         .label = 14},
        {.field = category1099Field,
         .type = dictShort,
         .at = computed,
         .width = 40,
         .presentation = presentNamedValue,
         .usage = 6,
         .label = "1099 Account"},
        {.field = notInUse,
         .type = dictText,
         .at = computed,
         .width = 20,
         .usage = 8,
         .label = 15,
         .secondLabel = 16},
        Created(17),
        Modified(18),
        {.field = 4,
         .type = dictBit,
         .at = InTypeWord(DICT_RECORD(onlineEnabled), 0x800),
         .pickList = 15124,
         .label = "Online"},
        ToBeDeleted(19),
        {.field = 20,
         .type = dictElement,
         .at = DICT_RECORD(taxCode),
         .width = 160,
         .dictionary = 27,
         .label = 108},
        Time(21, DICT_ROW(dbModified), "Db Internal Modification time"),
        {.field = 25,
         .type = dictByte,
         .at = DICT_MEMBER(hasAttachments),
         .presentation = presentMark,
         .pickList = 15126,
         .usage = 6,
         .label = "Attach"},
    });
}

// Null means that this component has no list of its own for the field. The 1099 field takes the
// no-or-yes list because its raw value in GetString is 0 or 1.
std::unique_ptr<PickListTag> ElAccntComponent::GetPickList(short field) {
    if (field == taxLineField) return AccntBuildTaxLinePickList(0);
    return field == category1099Field ? PickListLoadResource(GetOVWinInstance(), noOrYes) : nullptr;
}

// The buffer gets either the bytes of a BalType or text with its closing zero, and no length is
// passed. The caller must therefore provide room for both, and must know from flags and format
// which of the two it will receive.
void AccntBalanceColumnText(const CAccnt& account, const AccntType* record, char* out,
                            std::uint32_t flags, int format) {
    const BalType total = ShownTotal(account, record);
    if ((flags & dictRawAmount) || format == formatRaw) {
        std::memcpy(out, &total, sizeof total);
    } else {
        std::strcpy(out, account.GetCurrency().GetNumberFormat().GetText(total).c_str());
    }
}

// The data may be null, as it is when the shorter overload in the header calls this; the account's
// own values then stand in. If given, it has to point to a Record, since the cast checks nothing.
void ElAccntComponent::GetString(short field, long flags, DictDefFormatType format,
                                 const void* data, int recNum, Bucket* bucket) {
    const CAccnt account(recNum, featurePlain);
    const auto* record = static_cast<const Record*>(data);
    // People read what is owed without the sign, as in the total.
    const auto ownBalance = [&](const BalType& amount) {
        // A zero is left alone, as there is no sign to turn. Without dictAsInForm the balance goes
        // out with its stored sign.
        const bool isAsInTotal = flags & dictAsInForm && amount.IsNonZero();
        return isAsInTotal ? WithSignOfType(account, amount) : amount;
    };
    const auto balance = [&](BalType amount) {
        // Of the fields that come through here, balanceField alone is in the account's currency;
        // the two home fields use the home currency.
        AppendAmount(Shown(amount),
                     field == balanceField ? account.GetCurrency() : GetHomeCurrency(), flags,
                     format, bucket);
    };
    switch (field) {
        case balanceField:
            return balance(ownBalance(record ? record->endingBal : account.GetEndingBal()));
        case totalField:
            // This does not go through Shown, because ShowsTotal has already asked whether
            // balances may be seen.
            return AppendAmount(ShownTotal(account, record), account.GetCurrency(), flags, format,
                                bucket);
        case homeBalanceField:
            return balance(ownBalance(account.GetEndingBalHome()));
        case homeTotalField:
            return balance(ShowsTotal(account)
                               ? WithSignOfType(account, OrZero(account.GetTotalEndingBalHome()))
                               : neverEntered);
        case taxLineField: {
            const short line = record ? record->taxLineID : account.GetTaxLineID();
            if (flags & dictRawNumber) return bucket->AppendObject(FIELD_SHORT, &line);
            return bucket->AppendText(GetTaxLineText(account, line));
        }
        case notInUse:
            return bucket->AppendText("(not implemented)");
        case category1099Field: {
            // Starts out empty, so an account without such a category gives an empty text.
            char name[256] = "";
            const short has = account.Get1099CategoryName(name) ? 1 : 0;
            if (flags == dictRawNumber) return bucket->AppendObject(FIELD_SHORT, &has);
            return bucket->AppendText(name);
        }
        case currencyField: {
            const CCurrency& currency = account.GetCurrency();
            // A currency that is not valid counts as record 0, and its text is empty instead of a
            // code.
            const std::int32_t number = currency.IsValid() ? currency.GetRecNum() : 0;
            if (flags & dictRecordNumber) return bucket->AppendObject(FIELD_RECORD, &number);
            return bucket->AppendText(number ? currency.GetCode() : "");
        }
    }
}
