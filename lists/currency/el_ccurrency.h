// Currencies. Each has a name, a code of three letters and the format in which its amounts are
// written. The currencies that a company file begins with keep their name and code; people can add
// others. Accounts, customers, vendors and price levels are kept in one of them.
//
// While a company works with one currency only, every currency counts as the home currency.
#pragma once

#include "frame/registry.h"
#include "frame/small_list.h"
#include "platform/toolbench/currency_format.h"

class CCurrencyFormatHelper;
class CurrencyExchangeRateSubForm;

namespace OvEnumerations {
enum CurrencyDecimalSeparatorType : std::int32_t { decimalPeriod = 0, decimalComma = 1 };
enum CurrencySeparatorType : std::int32_t {
    separatorComma = 0,
    separatorPeriod = 1,
    separatorSpace = 2,
    separatorApostrophe = 3,
};
enum CurrencySeparatorGroupingType : std::int32_t { groupsOfThree = 0, groupsOfThreeAndTwo = 1 };
enum CurrencyDecimalPlacesType : std::int32_t {};  // the number of places
}  // namespace OvEnumerations

// The choices that stand behind the texts in a currency's record; the first for any other text.
OvEnumerations::CurrencyDecimalSeparatorType ReadDecimalSeparator(const char* text);
OvEnumerations::CurrencySeparatorType ReadSeparator(const char* text);
OvEnumerations::CurrencySeparatorGroupingType ReadGrouping(const char* text);

namespace CurrencyResult {
inline constexpr std::int32_t inReviewCopy = static_cast<std::int32_t>(0x8004070C);
inline constexpr std::int32_t nameInUse = static_cast<std::int32_t>(0x80040844);
inline constexpr std::int32_t codeInUse = static_cast<std::int32_t>(0x80040845);
inline constexpr std::int32_t codeNeedsLetters = static_cast<std::int32_t>(0x80040852);
inline constexpr std::int32_t notLocked = static_cast<std::int32_t>(0x80041420);
inline constexpr std::int32_t codeIsPredefined = static_cast<std::int32_t>(0x80041421);
inline constexpr std::int32_t nameIsPredefined = static_cast<std::int32_t>(0x80041422);
inline constexpr std::int32_t homeStaysActive = static_cast<std::int32_t>(0x80041424);
inline constexpr std::int32_t codeTooLong = static_cast<std::int32_t>(0x80041425);
}  // namespace CurrencyResult

struct CurrencyType {
    char name[65] = {};
    char symbol[17] = {};
    char code[17] = {};
    char reserved = 0;
    float rate = 0;  // 1 in currencies that people add; the rates have a list of their own
    std::uint16_t symbolPosition = 0;
    char decimalSeparator[2] = {};
    char separator[2] = {};
    char grouping[33] = {};
    char reservedToo = 0;
    std::int16_t decimalPlaces = 0;
    std::uint8_t isEMU = 0;
    std::uint8_t isUserDefined = 0;
    std::int32_t gainLossAccountId = 0;
    std::uint8_t deleted = 0;
    std::uint8_t reservedFlags[3] = {};
    std::int32_t ofEngine = 0;
    std::uint8_t hidden = 0;
    std::uint8_t toBeDeleted = 0;
    std::uint8_t reservedFlagsToo[2] = {};
    std::int32_t timeStamp = 0;
    std::int32_t modTimeStamp = 0;
    std::int32_t transactionCount = 0;

    // Leaves the count of transactions.
    void Clear() { *this = {.transactionCount = transactionCount}; }
};
using RefCountedCurrencyType = RefCountedRecord<CurrencyType>;
static_assert(sizeof(CurrencyType) == 176 && offsetof(CurrencyType, rate) == 100 &&
              offsetof(CurrencyType, decimalPlaces) == 144 &&
              offsetof(CurrencyType, hidden) == 160);

struct CurrencyRow {
    EdListItemHdrTag header;
    char name[65];
    char symbol[17];
    char code[17];
    char reserved;
    float rate;
    std::uint16_t symbolPosition;
    char decimalSeparator[2];
    char separator[2];
    char grouping[33];
    char reservedToo;
    std::int16_t decimalPlaces;
    std::uint8_t isEMU;
    std::uint8_t isUserDefined;
    std::int32_t gainLossAccountId;
};
static_assert(sizeof(CurrencyRow) == 184 && offsetof(CurrencyRow, gainLossAccountId) == 180);

// The objects of the edit form.
namespace CurrencyForm {
enum Object : short {
    nameField = 2403,
    codeField = 2404,
    sampleText = 2405,
    changeFormatButton = 2406,
    inactiveBox = 2407,
    ratesForm = 2470,
};
}

class CCurrency
    : public SmallListElement<CCurrency, CurrencyType, CurrencyRow, GetCurrencyListPtr> {
  public:
    using SmallListElement::SmallListElement;
    CCurrency(const CCurrency& other) : SmallListElement(other) {}
    CCurrency& operator=(const CCurrency& other);

    static const SmallListInfo info;
    static constexpr bool announcesFormFirst = true;
    static constexpr char holderCheck[] = "m_pCurrency != 0";
    static constexpr bool mendsOldRecords = false;
    static ElfListSubformHandler* NewSearchHandler();

    const char* GetDecimalSeparatorStr() const;
    const char* GetSeparatorStr() const;
    const char* GetSeparatorGroupingStr() const;
    OvEnumerations::CurrencyDecimalSeparatorType GetDecimalSeparator() const;
    OvEnumerations::CurrencySeparatorType GetSeparator() const;
    OvEnumerations::CurrencySeparatorGroupingType GetSeparatorGrouping() const;
    short GetSymbolPosition() const;
    OvEnumerations::CurrencyDecimalPlacesType GetDecimalPlaces() const;
    short GetIsEMU() const;
    short GetIsUserDefinedCurrency() const;
    int GetGainLossAccountId() const;
    // "Canadian Dollar (CAD)"; empty for no currency.
    Util::TString GetDisplayName() const;

    LIST_FIELD(Symbol, symbol, SymbolBinder, AnyValue);
    FIELD_PLACE(Code, code);
    FIELD_GETTER(Code);
    FIELD_SETTER(Code);
    ResultCode ValidateCode(const char* code);
    FIELD_LISTENERS(Code);
    FOBinder<char*, char*, char*>* CodeBinder() const;
    ResultCode SetDecimalSeparator(OvEnumerations::CurrencyDecimalSeparatorType separator,
                                   CBFunctor0 sender);
    ResultCode SetSeparator(OvEnumerations::CurrencySeparatorType separator, CBFunctor0 sender);
    ResultCode SetSeparatorGrouping(OvEnumerations::CurrencySeparatorGroupingType grouping,
                                    CBFunctor0 sender);
    // These tell the listeners of the name.
    void SetSymbolPosition(short position, CBFunctor0 sender);
    ResultCode SetDecimalPlaces(OvEnumerations::CurrencyDecimalPlacesType places,
                                CBFunctor0 sender);
    void SetIsEMU(short isEMU, CBFunctor0 sender);
    void SetIsUserDefinedCurrency(short isUserDefined, CBFunctor0 sender);
    // Account 0 changes nothing.
    void SetGainLossAccountId(int account, CBFunctor0 sender);

    ResultCode ValidateDecimalSeparator(OvEnumerations::CurrencyDecimalSeparatorType) {
        return Result::ok;
    }
    ResultCode ValidateSeparator(OvEnumerations::CurrencySeparatorType) { return Result::ok; }
    ResultCode ValidateSeparatorGrouping(OvEnumerations::CurrencySeparatorGroupingType) {
        return Result::ok;
    }
    ResultCode ValidateDecimalPlaces(OvEnumerations::CurrencyDecimalPlacesType) {
        return Result::ok;
    }
    CSimpleAdvisorSite* GetDecimalSeparatorNotificationList();
    CSimpleAdvisorSite* GetSeparatorGroupingNotificationList();

    // No currency is the home currency too.
    unsigned char IsHomeCurrency() const;
    int IsUSDCurrency() const;
    // The latest exchange rate until today, and since when it applies. Without one, and for the
    // home currency, the rate is 1 and the date null.
    float GetCurrentRate() const;
    DateType32 GetCurrentRateDate() const;
    // How amounts in this currency are written. The element puts the format together once: what is
    // changed afterwards shows in other elements of the currency. The object lasts as long as the
    // element.
    const CurrencyFormat& GetForeignCurrencyFormat() const;
    // The same without the code, for columns and fields beside which the currency is named. While a
    // company has one currency, and for a currency that was given no format, it is the usual one.
    CurrencyFormat GetNumberFormat() const;

    // Looks for another currency with the candidate's name or code and binds `probe` to it.
    ResultCode FindDuplicateCurrency(const CCurrency& candidate, CCurrency* probe) const;

    // The edit form: a new currency begins with the home currency's format, a sample shows the
    // format, and a dialog changes it.
    void CopyFormatFromHomeCurrency();
    // Null for the form of another list.
    static CCurrency* GetCurrencyFromFormWin(const FormWinTag* form);
    void PrintCurrencyFormat(FormWinTag* form);
    void ProcessCurrencyFormatHelper(FormWinTag* form, unsigned char,
                                     CCurrencyFormatHelper* helper);
    CurrencyExchangeRateSubForm* GetCurrencyExchangeRateSubForm();
    std::vector<FormBinding> GetBindings() override;
    void InitializeEditForm(FormWinTag* form, short view) override;
    short BeforeKey(short object, KeyEvenInfoTag* key, FormWinTag* form) override;
    ResultCode FieldDataChanged(FormWinTag* form, short object) override;
    ResultCode FormButtonClick(FormWinTag* form, short object, short) override;
    // The exchange rates that were changed there are saved with the currency.
    bool IsEditDataDirty(void* editState) override;
    bool NeedInternalLocks4ElementWritten(void* editState) override;
    bool AcquireInternalLocks4ElementWritten(LockReturnInfoType* info) override;
    void ReleaseInternalLocks4ElementWritten() override;
    bool WriteAdditionalElementData(bool isNew, void* editState) override;

    void SetRecNum(int recNum) override;
    char* GetQualifiedNameForAuditTrail(char* buffer) const override;
    ResultCode ValidateName(const char* name) override;
    ResultCode ValidateIsHidden(unsigned char hidden) override;
    // Its exchange rates still tell its code.
    void InitRebuildRecord() override;
    ResultCode Validate(FormWinTag* form, void* data) override;
    bool SetupOrvaAdd(char* text, short, std::int64_t, EdListAddNewMiscData*) override;
    void SetPopMenuState(SetMenuStateTag* state, short view) override;
    bool InUse(unsigned char showMessages) override;
    bool InUse(unsigned char showMessages) const;
    bool ElementHasTargets() const override;
    CanMergeTag CanMerge(CAbstractEdListElement& target, long& reason) const override;
    bool Merge(CAbstractEdListElement& target) override;
    bool Delete() override;
    bool IsSpecialRecord() const override { return !GetIsUserDefinedCurrency(); }
    void ElementWritten(bool isNew, void* editState) override;
    bool UsedInMaster(MasterType*) override { return true; }
    void DumpData(const char*) override {}
    void Cleanup() override;
    void Reinit(ELReinitType type) override;

  private:
    struct Deleter {
        void operator()(CurrencyExchangeRateSubForm* rates) const;
    };

    // How the small settings are changed: they tell the listeners of the name, and need no lock.
    template <class T>
    static PlaceOf<T> AsSetting(const PlaceOf<T>& place) {
        return place.With(FieldPlace::tellsOfName).With(FieldPlace::unlocked);
    }
    char* GetCodeField() const { return const_cast<char*>(GetCode()); }
    int FindCurrentRate() const;  // its record, 0 for none
    void ForgetFormat();
    void FillFormatHelper(CCurrencyFormatHelper& helper) const;
    // Inside the transaction that changes the currency; false when one of the rates stays as it is.
    bool DeleteExchangeRateRecords();
    bool UpdateExchangeRateRecordsWithNewCurrencyCode();
    bool IsNamedAsHome() const;
    // A currency that is being made in a form is one, although it has no record yet.
    bool IsNone() const { return IsNotValid() && !IsSeparateEditMode(); }

    std::unique_ptr<CurrencyExchangeRateSubForm, Deleter> m_rates;
    mutable std::unique_ptr<CurrencyFormat> m_format;
};

// The company's home currency; none before it has been chosen.
CCurrency GetHomeCurrency();

// Sets up a drop-down over currencies. Null is reported.
void SetStdCurrencyDropdownBehavior(FormObjTag* object);

// In a company with several currencies, a label says which of them is the home currency.
void AppendHomeCurrencyCode(char* label, std::size_t size);

// Amounts in the format of a currency, see currency_format.h.
char* Money2Str(char* buffer, const BalType& amount, long flags, const CCurrency& currency);
char* Money2Str_s(char* buffer, std::size_t size, const BalType& amount, long flags,
                  const CCurrency& currency);
char* Money2StrWithCurrencyFormat(char* buffer, const BalType& amount, long flags,
                                  const CCurrency& currency);
char* Money2StrWithCurrencyFormat_s(char* buffer, std::size_t size, const BalType& amount,
                                    long flags, const CCurrency& currency);

inline constexpr ListOrder CurrencyCompare = CompareByName;
ListProcedure CurrencyProc;

extern template class RefCountedRecord<CurrencyType>;
extern template class ListElement<CCurrency, CurrencyType, CurrencyRow, GetCurrencyListPtr>;
extern template class SmallListElement<CCurrency, CurrencyType, CurrencyRow, GetCurrencyListPtr>;
