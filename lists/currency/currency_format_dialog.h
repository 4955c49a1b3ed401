// The choice of how a currency writes its amounts. A helper carries the format between the currency
// and the dialog, and shows it as a sample.
#pragma once

#include "lists/currency/el_ccurrency.h"
#include "platform/formsmith/dialog.h"

class CCurrencyFormatHelper {
  public:
    Util::TString GetName() const { return m_name; }
    void SetName(Util::TString name) { m_name = name; }
    Util::TString GetCode() const { return m_code; }
    void SetCode(Util::TString code) { m_code = code; }
    Util::TString GetDecimalSeparatorText() const { return m_decimalSeparatorText; }
    void SetDecimalSeparatorText(Util::TString text) { m_decimalSeparatorText = text; }
    Util::TString GetThousandsSeparatorText() const { return m_separatorText; }
    void SetThousandsSeparatorText(Util::TString text) { m_separatorText = text; }
    Util::TString GetGroupingText() const { return m_groupingText; }
    void SetGroupingText(Util::TString text) { m_groupingText = text; }

    const OvEnumerations::CurrencySeparatorType& GetThousandsSeparator() const {
        return m_separator;
    }
    ResultCode SetThousandsSeparator(const OvEnumerations::CurrencySeparatorType& separator,
                                     CBFunctor0) {
        m_separator = separator;
        return Result::ok;
    }
    const OvEnumerations::CurrencySeparatorGroupingType& GetGrouping() const { return m_grouping; }
    ResultCode SetGrouping(const OvEnumerations::CurrencySeparatorGroupingType& grouping,
                           CBFunctor0) {
        m_grouping = grouping;
        return Result::ok;
    }
    const OvEnumerations::CurrencyDecimalSeparatorType& GetDecimalSeparator() const {
        return m_decimalSeparator;
    }
    ResultCode SetDecimalSeparator(const OvEnumerations::CurrencyDecimalSeparatorType& separator,
                                   CBFunctor0) {
        m_decimalSeparator = separator;
        return Result::ok;
    }
    short GetDecimalPlaces() const { return m_decimalPlaces; }
    ResultCode SetDecimalPlaces(const short& places, CBFunctor0) {
        m_decimalPlaces = places;
        return Result::ok;
    }
    // Of the four drop-downs of the dialog.
    std::vector<FormBinding> GetBindings();

    // What the dialog shows at first, and what was chosen there at last.
    void ChooseFromTexts();
    void TakeTexts(FormWinTag* dialog);

    // A large amount as the texts say, or as is chosen in the dialog now.
    Util::TString BuildSampleText(FormWinTag* dialog, bool useStoredTexts) const;

    // "#,##,##,###" as CurrencyFormat::SetGroupingPosition wants it: "32".
    static Util::TString GroupingPositionFromPattern(const Util::TString& pattern);
    // The character that the dialog calls "Comma", "Period", "Space" or "Apostrophe".
    static Util::TString SeparatorCharFromWord(const Util::TString& word);

  private:
    OvEnumerations::CurrencySeparatorType m_separator = OvEnumerations::separatorComma;
    OvEnumerations::CurrencySeparatorGroupingType m_grouping = OvEnumerations::groupsOfThree;
    OvEnumerations::CurrencyDecimalSeparatorType m_decimalSeparator = OvEnumerations::decimalPeriod;
    Util::TString m_name;
    Util::TString m_code;
    Util::TString m_decimalSeparatorText;
    Util::TString m_separatorText;
    Util::TString m_groupingText;
    short m_decimalPlaces = 0;
};

class CurrencyFormatDialog final : public Dialog {
  public:
    explicit CurrencyFormatDialog(CCurrencyFormatHelper& helper) : m_helper(helper) {}
    // False when it was cancelled.
    bool Run(FormWinTag* parent);

  private:
    void OnReady() override;
    void OnChanged(short popUp) override;
    bool OnSave() override;
    void ShowSample(bool useStoredTexts);

    CCurrencyFormatHelper& m_helper;
};
inline constexpr FormProcedure CurrencyFormatDialogProc = Dialog::Procedure;
