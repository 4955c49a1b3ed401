#include "lists/currency/currency_format_dialog.h"

using namespace OvEnumerations;

namespace {

constexpr short sample = 2405;
constexpr short separatorPopUp = 2452, groupingPopUp = 2453;
constexpr short decimalSeparatorPopUp = 2454, decimalPlacesPopUp = 2455;

// The entry of a drop-down that stands for the choice.
Util::TString TextOf(const FormWinTag* dialog, short popUp, std::int64_t choice) {
    const FormObjTag* object = dialog->Find(popUp);
    return PickListGetText(object ? object->GetPickList() : nullptr, choice).c_str();
}

void ShowSample(FormWinTag* dialog, const CCurrencyFormatHelper& helper, bool useStoredTexts) {
    FormWinSetObjTitle(dialog, sample, helper.BuildSampleText(dialog, useStoredTexts).c_str());
    FormMgrRefresh(dialog, 1);
}

// Without decimals there is nothing to separate.
void EnableDecimalSeparator(FormWinTag* dialog, const CCurrencyFormatHelper& helper) {
    if (helper.GetDecimalPlaces() < 1) {
        FormWinDisableObj(dialog, decimalSeparatorPopUp);
    } else {
        FormWinEnableObj(dialog, decimalSeparatorPopUp);
    }
}

void Initialize(FormWinTag* dialog, CCurrencyFormatHelper& helper) {
    Util::TString title = helper.GetName();
    if (!helper.GetCode().IsEmpty()) title += " (" + helper.GetCode() + ")";
    FormWinSetTitle(dialog, title.c_str());
    helper.ChooseFromTexts();
    EnableDecimalSeparator(dialog, helper);
    ShowSample(dialog, helper, true);
}

void Change(FormWinTag* dialog, CCurrencyFormatHelper& helper, short popUp) {
    if (popUp == separatorPopUp && helper.GetThousandsSeparator() == separatorComma) {
        helper.SetDecimalSeparator(decimalPeriod, CBFunctor0());
    } else if (popUp == separatorPopUp && helper.GetThousandsSeparator() == separatorPeriod) {
        helper.SetDecimalSeparator(decimalComma, CBFunctor0());
    } else if (popUp == decimalPlacesPopUp) {
        EnableDecimalSeparator(dialog, helper);
    }
    ShowSample(dialog, helper, false);
}

}  // namespace

std::int64_t CurrencyFormatDialogProc(FormWinTag* form, FormEventType event, FormObjTag*,
                                      short objectId, std::int64_t, std::int64_t) {
    auto& helper = *static_cast<CCurrencyFormatHelper*>(FormWinGetDataHandle(form));
    if (event == formReady) Initialize(form, helper);
    if (event == formDataChanged) Change(form, helper, objectId);
    if (event == formClicked && objectId == buttonOK) helper.TakeTexts(form);
    return 0;
}

std::vector<FormBinding> CCurrencyFormatHelper::GetBindings() {
    using Helper = CCurrencyFormatHelper;
    const auto bind = [this]<class Choice>(const Choice& (Helper::*get)() const,
                                           ResultCode (Helper::*set)(const Choice&, CBFunctor0)) {
        return new FOBinder<Choice, const Choice&, const Choice&>({this, set}, {this, get}, {}, {},
                                                                  {});
    };
    auto* places = new FOBinder<short, short, const short&>(
        {this, &Helper::SetDecimalPlaces}, {this, &Helper::GetDecimalPlaces}, {}, {}, {});
    return {
        {separatorPopUp, bind(&Helper::GetThousandsSeparator, &Helper::SetThousandsSeparator)},
        {groupingPopUp, bind(&Helper::GetGrouping, &Helper::SetGrouping)},
        {decimalPlacesPopUp, places},
        {decimalSeparatorPopUp, bind(&Helper::GetDecimalSeparator, &Helper::SetDecimalSeparator)}};
}

void CCurrencyFormatHelper::ChooseFromTexts() {
    m_separator = ReadSeparator(m_separatorText.c_str());
    m_grouping = ReadGrouping(m_groupingText.c_str());
    m_decimalSeparator = ReadDecimalSeparator(m_decimalSeparatorText.c_str());
}

void CCurrencyFormatHelper::TakeTexts(FormWinTag* dialog) {
    m_separatorText = SeparatorCharFromWord(TextOf(dialog, separatorPopUp, m_separator));
    m_groupingText = TextOf(dialog, groupingPopUp, m_grouping);
    m_decimalSeparatorText =
        SeparatorCharFromWord(TextOf(dialog, decimalSeparatorPopUp, m_decimalSeparator));
}

Util::TString CCurrencyFormatHelper::BuildSampleText(FormWinTag* dialog,
                                                     bool useStoredTexts) const {
    if (!useStoredTexts) {
        CCurrencyFormatHelper chosen = *this;
        chosen.TakeTexts(dialog);
        return chosen.BuildSampleText(dialog, true);
    }
    CurrencyFormat format;
    format.SetCurrencyCode(m_code);
    format.SetDecimalSeparator(m_decimalSeparatorText);
    format.SetDecimalDigits(m_decimalPlaces);
    format.SetGroupingSeparator(m_separatorText);
    format.SetGroupingPosition(GroupingPositionFromPattern(m_groupingText));
    format.SetIsMultiCurrencyEnabled(true);
    return format.GetText(BalCreate(BalType::positive, 99'999'999, 0)).c_str();
}

Util::TString CCurrencyFormatHelper::GroupingPositionFromPattern(const Util::TString& pattern) {
    std::vector<Util::TString> groups;
    pattern.Split(",", groups);
    // From the right; how long the leftmost group is depends on the amount.
    std::string sizes;
    for (std::size_t i = groups.size(); i-- > 1;) {
        sizes += static_cast<char>('0' + groups[i].GetLength());
    }
    // The last size stands for all further groups.
    while (sizes.size() > 1 && sizes[sizes.size() - 2] == sizes.back()) sizes.pop_back();
    return sizes.c_str();
}

Util::TString CCurrencyFormatHelper::SeparatorCharFromWord(const Util::TString& word) {
    if (word == "Period") return ".";
    if (word == "Space") return " ";
    if (word == "Apostrophe") return "'";
    return ",";
}
