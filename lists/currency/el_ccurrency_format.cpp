// How a currency writes its amounts.
#include "lists/currency/el_ccurrency.h"

#include "platform/choicebook/prefs.h"

using namespace OvEnumerations;

namespace {

constexpr const char* decimalSeparators[] = {".", ","};
constexpr const char* separators[] = {",", ".", " ", "'"};
constexpr const char* groupings[] = {"##,###,###", "#,##,##,###"};

// The text of a choice, that of the first one for a choice that there isn't; and back.
template <class Choice, std::size_t count>
const char* TextOf(Choice choice, const char* const (&texts)[count]) {
    return texts[choice >= 0 && choice < static_cast<int>(count) ? choice : 0];
}
template <class Choice, std::size_t count>
Choice ChoiceOf(const char* text, const char* const (&texts)[count]) {
    const auto found = std::find_if(texts, texts + count,
                                    [&](const char* each) { return std::strcmp(each, text) == 0; });
    return static_cast<Choice>(found == texts + count ? 0 : found - texts);
}

}  // namespace

const char* CCurrency::GetDecimalSeparatorStr() const {
    return Get([](const auto& place) { return +place.decimalSeparator; });
}
const char* CCurrency::GetSeparatorStr() const {
    return Get([](const auto& place) { return +place.separator; });
}
const char* CCurrency::GetSeparatorGroupingStr() const {
    return Get([](const auto& place) { return +place.grouping; });
}
CurrencyDecimalPlacesType CCurrency::GetDecimalPlaces() const {
    return Get([](const auto& place) { return CurrencyDecimalPlacesType{place.decimalPlaces}; });
}
CurrencyDecimalSeparatorType CCurrency::GetDecimalSeparator() const {
    return ChoiceOf<CurrencyDecimalSeparatorType>(GetDecimalSeparatorStr(), decimalSeparators);
}
CurrencySeparatorType CCurrency::GetSeparator() const {
    return ChoiceOf<CurrencySeparatorType>(GetSeparatorStr(), separators);
}
CurrencySeparatorGroupingType CCurrency::GetSeparatorGrouping() const {
    return ChoiceOf<CurrencySeparatorGroupingType>(GetSeparatorGroupingStr(), groupings);
}

ResultCode CCurrency::SetDecimalSeparator(CurrencyDecimalSeparatorType separator,
                                          CBFunctor0 sender) {
    const char* text = TextOf(separator, decimalSeparators);
    return Change([] { return Result::ok; },
                  [&](auto& place) { StoreText(place.decimalSeparator, text); },
                  GetDecimalSeparatorNotificationList(), sender);
}
ResultCode CCurrency::SetSeparator(CurrencySeparatorType separator, CBFunctor0 sender) {
    const char* text = TextOf(separator, separators);
    return Change([] { return Result::ok; }, [&](auto& place) { StoreText(place.separator, text); },
                  GetListeners(3), sender);
}
ResultCode CCurrency::SetSeparatorGrouping(CurrencySeparatorGroupingType grouping,
                                           CBFunctor0 sender) {
    const char* text = TextOf(grouping, groupings);
    return Change([] { return Result::ok; }, [&](auto& place) { StoreText(place.grouping, text); },
                  GetSeparatorGroupingNotificationList(), sender);
}
ResultCode CCurrency::SetDecimalPlaces(CurrencyDecimalPlacesType places, CBFunctor0 sender) {
    return Put([&](auto& place) { place.decimalPlaces = static_cast<std::int16_t>(places); },
               GetNameNotificationList(), sender);
}

const CurrencyFormat& CCurrency::GetForeignCurrencyFormat() const {
    if (m_format) return *m_format;
    m_format = std::make_unique<CurrencyFormat>();
    m_format->SetPositiveCurrencySymbolPosition(CurrencyFormat::codeBlankAmount);
    m_format->SetNegativeCurrencySymbolPosition(CurrencyFormat::codeBlankMinusAmount);
    m_format->SetCurrencyCode(GetCode());
    m_format->SetDecimalSeparator(GetDecimalSeparatorStr());
    m_format->SetDecimalDigits(GetDecimalPlaces());
    m_format->SetGroupingSeparator(GetSeparatorStr());
    m_format->SetGroupingPosition(GetSeparatorGrouping() == groupsOfThreeAndTwo ? "32" : "3");
    const PrefsTag* preferences = PrefGetPrefHandleRef();
    m_format->SetIsMultiCurrencyEnabled(preferences && preferences->GetUseMultiCurrency() &&
                                        !IsNone());
    m_format->SetIsFormatDataIsCurrent(true);
    return *m_format;
}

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
