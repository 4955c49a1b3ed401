/*
 * Lets a user choose how a currency writes its amounts. The helper has each separator and the
 * grouping twice: as a text, which the currency uses, and as a choice, which a drop-down shows.
 * When the dialog opens, the texts become choices; the bindings then write each pick into the
 * helper, and only saving turns the choices back into texts. The number of decimal places has no
 * such second form and changes at once, so callers must heed the result of Run.
 */
#include "lists/currency/currency_format_dialog.h"

#include "platform/formsmith/pick_list.h"

using namespace OvEnumerations;

namespace {

constexpr short formId = 2450, sample = 2405;
constexpr short separatorPopUp = 2452, groupingPopUp = 2453;
constexpr short decimalSeparatorPopUp = 2454, decimalPlacesPopUp = 2455;

// The entry of a drop-down that stands for the choice.
Util::TString TextOf(const FormWinTag* dialog, short popUp, std::int64_t choice) {
    const FormObjTag* object = dialog->Find(popUp);
    return PickListGetText(object ? object->GetPickList() : nullptr, choice).c_str();
}

// A few currencies have a number of places that the dialog doesn't offer to the others.
void OfferOwnDecimalPlaces(FormWinTag* dialog, short places) {
    const PickListTag* usual = dialog->Find(decimalPlacesPopUp)->GetPickList();
    if (usual->Find(places)) return;
    // The entry goes into a copy that only this dialog gets, so the pick list used so far stays as
    // it is. A currency with 3 places, for example, gets a "3" if none is offered.
    const auto offered = std::make_shared<PickListTag>(*usual);
    PickListAddItem(offered.get(), places, std::to_string(places).c_str());
    FormWinSetObjPickListHandle(dialog, decimalPlacesPopUp, offered);
}

}  // namespace

bool CurrencyFormatDialog::Run(FormWinTag* parent) {
    return RunModal(GetOVListsInstance(), formId, parent, m_helper.GetBindings()) == buttonOK;
}

void CurrencyFormatDialog::OnReady() {
    Util::TString title = m_helper.GetName();
    if (!m_helper.GetCode().IsEmpty()) title += " (" + m_helper.GetCode() + ")";
    FormWinSetTitle(m_form, title.c_str());
    FormWinCenterWindow(m_form);
    // The drop-downs show choices and not texts, so these must be derived before anything is
    // shown.
    m_helper.ChooseFromTexts();
    OfferOwnDecimalPlaces(m_form, m_helper.GetDecimalPlaces());
    ShowSample(true);
}

void CurrencyFormatDialog::OnChanged(short popUp) {
    // The two separators mustn't be the same character, or an amount couldn't be read. A comma
    // between the groups therefore makes the decimal separator a period, and a period makes it a
    // comma; a space or an apostrophe leaves it alone.
    if (popUp == separatorPopUp && m_helper.GetThousandsSeparator() == separatorComma) {
        m_helper.SetDecimalSeparator(decimalPeriod, CBFunctor0());
    } else if (popUp == separatorPopUp && m_helper.GetThousandsSeparator() == separatorPeriod) {
        m_helper.SetDecimalSeparator(decimalComma, CBFunctor0());
    }
    ShowSample(false);
}

bool CurrencyFormatDialog::OnSave() {
    m_helper.TakeTexts(m_form);
    return true;
}

void CurrencyFormatDialog::ShowSample(bool useStoredTexts) {
    // Without decimals there is nothing to separate.
    Enable(m_form, m_helper.GetDecimalPlaces() > 0, decimalSeparatorPopUp);
    FormWinSetObjTitle(m_form, sample, m_helper.BuildSampleText(m_form, useStoredTexts).c_str());
    FormMgrRefresh(m_form, 1);
}

std::vector<FormBinding> CCurrencyFormatHelper::GetBindings() {
    using Helper = CCurrencyFormatHelper;
    const auto bind = [this]<class Choice>(const Choice& (Helper::*get)() const,
                                           ResultCode (Helper::*set)(const Choice&, CBFunctor0)) {
        // The bindings point into this helper, which must therefore outlive the dialog.
        return new FOBinder<Choice, const Choice&, const Choice&>({this, set}, {this, get}, {}, {},
                                                                  {});
    };
    // Bound separately, since its getter returns a value and not the reference that the lambda
    // above expects.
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
    // The entry's wording is what counts: "Period" becomes ".", while the entry for the grouping
    // is itself the pattern that is stored.
    m_separatorText = SeparatorCharFromWord(TextOf(dialog, separatorPopUp, m_separator));
    m_groupingText = TextOf(dialog, groupingPopUp, m_grouping);
    m_decimalSeparatorText =
        SeparatorCharFromWord(TextOf(dialog, decimalSeparatorPopUp, m_decimalSeparator));
}

Util::TString CCurrencyFormatHelper::BuildSampleText(FormWinTag* dialog,
                                                     bool useStoredTexts) const {
    if (!useStoredTexts) {
        // The choices are tried out in a copy, so the stored texts stay untouched until OnSave.
        // The copy is asked for its stored texts, which ends the recursion after one step.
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
    // Eight digits are enough to tell the groupings apart: 99,999,999 in threes, but 9,99,99,999
    // with "32".
    return format.GetText(BalCreate(BalType::positive, 99'999'999, 0)).c_str();
}

Util::TString CCurrencyFormatHelper::GroupingPositionFromPattern(const Util::TString& pattern) {
    std::vector<Util::TString> groups;
    pattern.Split(",", groups);
    // From the right; how long the leftmost group is depends on the amount.
    std::string sizes;
    // Index 0, the leftmost group, is left out. "#,##,##,###" gives 3, 2 and 2, so "322", which
    // the loop below shortens to "32"; a pattern without a comma gives an empty text.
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
    // "Comma" ends here, and so does any word that isn't known.
    return ",";
}
