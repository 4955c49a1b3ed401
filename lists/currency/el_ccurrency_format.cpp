// How a currency writes its amounts.
#include "frame/refused_setters.h"
#include "lists/currency/currency_format_dialog.h"
#include "lists/currency/el_ccurrency.h"
#include "platform/choicebook/current_prefs.h"
#include "platform/toolbench/amount_formats.h"
#include "platform/toolbench/countries.h"

using namespace OvEnumerations;

namespace {

// The place of a text in its table is the number of its choice, so reordering or inserting entries
// would change what the stored texts mean as choices. The first entry of each table also serves as
// the fallback. A comma is choice 1 as decimal separator but choice 0 as separator of groups.
constexpr const char* decimalSeparators[] = {".", ","};
constexpr const char* separators[] = {",", ".", " ", "'"};
constexpr const char* groupings[] = {"##,###,###", "#,##,##,###"};

// The text of a choice, that of the first one for a choice that there isn't; and back.
template <class Choice, std::size_t count>
const char* TextOf(Choice choice, const char* const (&texts)[count]) {
    // The range check keeps the index inside the table: of the four separators, choice 3 gives the
    // apostrophe, while 4 and -1 both give the comma.
    return texts[choice >= 0 && choice < static_cast<int>(count) ? choice : 0];
}
template <class Choice, std::size_t count>
Choice ChoiceOf(const char* text, const char* const (&texts)[count]) {
    // The whole text must match, and it must not be null. An empty or unfamiliar text ends the
    // search at the end of the table and becomes choice 0.
    const auto found = std::find_if(texts, texts + count,
                                    [&](const char* each) { return std::strcmp(each, text) == 0; });
    return static_cast<Choice>(found == texts + count ? 0 : found - texts);
}

// Finds the format for a currency's record number. 0 stands for no particular currency and gets
// the format of the home currency with two decimals.
class FormatsOfCurrencies final : AmountFormats {
    CurrencyFormat GetFormat(int currency) const override {
        if (currency != 0) return CCurrency(currency, featurePlain).GetNumberFormat();
        // This is a copy, so setting the digits below leaves the home currency itself as it was.
        CurrencyFormat usual = GetHomeCurrency().GetNumberFormat();
        // The amount may be in a currency that has cents where the home currency has none.
        usual.SetDecimalDigits(2);
        return usual;
    }
} formatsOfCurrencies;

}  // namespace

CurrencyDecimalSeparatorType ReadDecimalSeparator(const char* text) {
    return ChoiceOf<CurrencyDecimalSeparatorType>(text, decimalSeparators);
}
CurrencySeparatorType ReadSeparator(const char* text) {
    return ChoiceOf<CurrencySeparatorType>(text, separators);
}
CurrencySeparatorGroupingType ReadGrouping(const char* text) {
    return ChoiceOf<CurrencySeparatorGroupingType>(text, groupings);
}

// The currency keeps these three settings as texts. The getters of choices below translate them
// anew on each call, so a kept text that is in no table comes back unchanged here but as the first
// choice there.
const char* CCurrency::GetDecimalSeparatorStr() const { return Read(PLACE_OF(decimalSeparator)); }
const char* CCurrency::GetSeparatorStr() const { return Read(PLACE_OF(separator)); }
const char* CCurrency::GetSeparatorGroupingStr() const { return Read(PLACE_OF(grouping)); }
CurrencyDecimalPlacesType CCurrency::GetDecimalPlaces() const {
    return CurrencyDecimalPlacesType{Read(PLACE_OF(decimalPlaces))};
}
CurrencyDecimalSeparatorType CCurrency::GetDecimalSeparator() const {
    return ReadDecimalSeparator(GetDecimalSeparatorStr());
}
CurrencySeparatorType CCurrency::GetSeparator() const { return ReadSeparator(GetSeparatorStr()); }
CurrencySeparatorGroupingType CCurrency::GetSeparatorGrouping() const {
    return ReadGrouping(GetSeparatorGroupingStr());
}

// What is stored is the text from the table. A choice outside the table is stored as the first
// text rather than refused, here and in the next two setters.
ResultCode CCurrency::SetDecimalSeparator(CurrencyDecimalSeparatorType separator,
                                          CBFunctor0 sender) {
    return Write(PLACE_OF(decimalSeparator), TextOf(separator, decimalSeparators), sender);
}
ResultCode CCurrency::SetSeparator(CurrencySeparatorType separator, CBFunctor0 sender) {
    return Write(PLACE_OF(separator), TextOf(separator, separators), sender);
}
ResultCode CCurrency::SetSeparatorGrouping(CurrencySeparatorGroupingType grouping,
                                           CBFunctor0 sender) {
    return Write(PLACE_OF(grouping), TextOf(grouping, groupings), sender);
}
// Unlike the separators and the grouping, the places are kept as a 16-bit number, so no table
// limits them here.
ResultCode CCurrency::SetDecimalPlaces(CurrencyDecimalPlacesType places, CBFunctor0 sender) {
    return Write(AsSetting(PLACE_OF(decimalPlaces)), static_cast<std::int16_t>(places), sender);
}

CSimpleAdvisorSite* CCurrency::GetDecimalSeparatorNotificationList() {
    return GetListeners(PLACE_OF(decimalSeparator));
}
CSimpleAdvisorSite* CCurrency::GetSeparatorGroupingNotificationList() {
    return GetListeners(PLACE_OF(grouping));
}

// Fills the format on first use and again whenever its flag says that it is out of date. The
// reference leads to the currency's own m_format, so it must not outlive the currency, and a later
// refill changes what it shows. Copy the format to keep or alter it.
const CurrencyFormat& CCurrency::GetForeignCurrencyFormat() const {
    if (!m_format) m_format = std::make_unique<CurrencyFormat>();
    if (m_format->GetIsFormatDataIsCurrent()) return *m_format;
    // Both positions are fixed for this format and don't follow the symbol position that the
    // currency keeps.
    m_format->SetPositiveCurrencySymbolPosition(CurrencyFormat::codeBlankAmount);
    m_format->SetNegativeCurrencySymbolPosition(CurrencyFormat::codeBlankMinusAmount);
    m_format->SetCurrencyCode(GetCode());
    m_format->SetDecimalSeparator(GetDecimalSeparatorStr());
    m_format->SetDecimalDigits(GetDecimalPlaces());
    m_format->SetGroupingSeparator(GetSeparatorStr());
    m_format->SetGroupingPosition(
        CCurrencyFormatHelper::GroupingPositionFromPattern(GetSeparatorGroupingStr()));
    // Without preferences the flag is simply off. It also stays off for the currency that is none.
    const PrefsTag* preferences = PrefGetPrefHandleRef();
    m_format->SetIsMultiCurrencyEnabled(preferences && preferences->GetUseMultiCurrency() &&
                                        !IsNone());
    // Set last, when all the fields are filled. Without it each call would put the format together
    // again.
    m_format->SetIsFormatDataIsCurrent(true);
    return *m_format;
}

// Reads the currency through a fresh element and returns the format by value, so callers may
// change it freely. For the home currency the record comes from HomeCurrencyId, not from this
// element.
CurrencyFormat CCurrency::GetNumberFormat() const {
    // An element that is kept in a record may have put its format together long ago.
    const CCurrency stored(IsHomeCurrency() ? HomeCurrencyId() : GetRecNum(), featurePlain);
    CurrencyFormat format;
    if (stored.IsNotValid()) {
        // As long as nobody has chosen the currency of the books, it is that of the country.
        format.SetCurrencyCode(GetCurrencyOfCountry(Preferences().GetCountry()));
        // Only the code has been set, so separators and digits are those of a newly made
        // CurrencyFormat.
        return format;
    }
    // A currency without a decimal separator gets an untouched format, even without its code,
    // instead of one with an empty separator.
    if (!*stored.GetDecimalSeparatorStr()) return {};
    format = stored.GetForeignCurrencyFormat();
    // Cleared on the copy alone; the format that the stored element keeps is not affected.
    format.SetIsMultiCurrencyEnabled(false);
    return format;
}

// Writes straight into the record, not through the setters above. If the record can't be written,
// nothing changes at all.
void CCurrency::CopyFormatFromHomeCurrency() {
    Record* record = Writable();
    if (!record) return;
    record->isUserDefined = 1;
    record->rate = 1;
    const CCurrency home = GetHomeCurrency();
    // The first currency of a company has none to go by.
    const bool hasHome = home.IsValid();
    StoreText(record->symbol, home.GetSymbol());
    record->symbolPosition = home.GetSymbolPosition();
    // Without a home currency, separators, grouping and places fall back to fixed values, by which
    // 1234567.89 is written 1,234,567.89. Symbol and position have no such fallback.
    StoreText(record->decimalSeparator, hasHome ? home.GetDecimalSeparatorStr() : ".");
    StoreText(record->separator, hasHome ? home.GetSeparatorStr() : ",");
    StoreText(record->grouping, hasHome ? home.GetSeparatorGroupingStr() : groupings[0]);
    record->decimalPlaces = hasHome ? static_cast<std::int16_t>(home.GetDecimalPlaces()) : 2;
}

// The helper gets its own set of values to work on. What changes in it reaches the currency only
// through ProcessCurrencyFormatHelper.
void CCurrency::FillFormatHelper(CCurrencyFormatHelper& helper) const {
    helper.SetName(GetName());
    helper.SetCode(GetCode());
    helper.SetDecimalSeparatorText(GetDecimalSeparatorStr());
    helper.SetThousandsSeparatorText(GetSeparatorStr());
    helper.SetGroupingText(GetSeparatorGroupingStr());
    helper.SetDecimalPlaces(static_cast<short>(GetDecimalPlaces()), CBFunctor0());
}

// Builds the sample from the currency's present values, so it has to run after a change, not
// before.
void CCurrency::PrintCurrencyFormat(FormWinTag* form) {
    CCurrencyFormatHelper helper;
    FillFormatHelper(helper);
    FormWinSetObjTitle(form, CurrencyForm::sampleText, helper.BuildSampleText(form, true).c_str());
    FormMgrRefresh(form, 1);
}

ResultCode CCurrency::FormButtonClick(FormWinTag* form, short object, short) {
    // The form is asked to start editing only for this one button. Any answer but 0 ends the click
    // without a dialog, and still with ok.
    if (object != CurrencyForm::changeFormatButton || form->Send(formEditStarts) != 0)
        return Result::ok;
    CCurrencyFormatHelper helper;
    ProcessCurrencyFormatHelper(form, 1, &helper);
    // The sample is drawn again even after a cancelled dialog, because the call before doesn't
    // tell how it ended.
    PrintCurrencyFormat(form);
    return Result::ok;
}

// Works on the currency that the form shows, not on this element. The helper belongs to the caller
// and holds the user's choices afterwards.
void CCurrency::ProcessCurrencyFormatHelper(FormWinTag* form, unsigned char,
                                            CCurrencyFormatHelper* helper) {
    auto* currency = GetCurrencyFromFormWin(form);
    if (!Util::Ops::Verify(currency != nullptr, "pcCurrency != NULL")) return;
    currency->FillFormatHelper(*helper);
    // Nothing has been written to the currency yet, so leaving here keeps it as it was.
    if (!CurrencyFormatDialog(*helper).Run(form)) return;
    const CBFunctor0 nobody;
    // The four setters run in the order written, and all of them before TakenOrTold gets their
    // results. One that fails therefore doesn't keep the others from being stored.
    TakenOrTold(
        *currency,
        {currency->SetDecimalSeparator(helper->GetDecimalSeparator(), nobody),
         currency->SetSeparator(helper->GetThousandsSeparator(), nobody),
         currency->SetSeparatorGrouping(helper->GetGrouping(), nobody),
         currency->SetDecimalPlaces(CurrencyDecimalPlacesType{helper->GetDecimalPlaces()}, nobody)},
        form);
}

// The versions for a currency only fetch its format and pass it on, so the format is brought up to
// date first if need be. This one isn't told the size of the buffer, which the caller must make
// large enough.
char* Money2StrWithCurrencyFormat(char* buffer, const BalType& amount, long flags,
                                  const CCurrency& currency) {
    return Money2StrWithCurrencyFormat(buffer, amount, flags, currency.GetForeignCurrencyFormat());
}
char* Money2StrWithCurrencyFormat_s(char* buffer, std::size_t size, const BalType& amount,
                                    long flags, const CCurrency& currency) {
    return Money2StrWithCurrencyFormat_s(buffer, size, amount, flags,
                                         currency.GetForeignCurrencyFormat());
}
char* Money2Str(char* buffer, const BalType& amount, long flags, const CCurrency& currency) {
    return Money2StrWithCurrencyFormat(buffer, amount, flags, currency);
}
char* Money2Str_s(char* buffer, std::size_t size, const BalType& amount, long flags,
                  const CCurrency& currency) {
    return Money2StrWithCurrencyFormat_s(buffer, size, amount, flags, currency);
}
