/*
 * Lets a person edit the choices of a pick list as text, one choice on each line, and say whether
 * other text is allowed too. ShowDialog fills m_text from the data type, runs the form and writes
 * back only after OK. Between the two, binders keep the form's objects and the members in step,
 * with listeners told of each change. RetrieveChoices is the one way from text back to choices:
 * clicks use it to ask about what would be cut, ShowDialog to get the result.
 */
#include "lists/customfields/editcustommultipick.h"

#include <algorithm>
#include <climits>
#include <cstring>

#include "frame/module.h"
#include "platform/basekit/trim.h"
#include "platform/formsmith/messages.h"
#include "platform/frontdesk/texts.h"
#include "platform/toolbench/beep.h"

namespace {

constexpr int noChoices = 1016;
constexpr int texts = 4700;
enum { questionTitle = 225, choicesTooLong = 226, tooManyChoices = 227, question = 228 };

bool IsDigit(char c) { return c >= '0' && c <= '9'; }

// Both compare the runs of digits with which the texts begin.
int CompareFractions(const char* a, const char* b) {
    // The first differing digit decides, whatever the lengths: "015" comes before "02". If one run
    // begins with the other, the longer one comes later.
    for (; IsDigit(*a) && IsDigit(*b); ++a, ++b) {
        if (*a != *b) return *a < *b ? -1 : 1;
    }
    return IsDigit(*a) - IsDigit(*b);
}

int CompareWholeNumbers(const char* a, const char* b) {
    int firstDifference = 0;
    for (; IsDigit(*a) && IsDigit(*b); ++a, ++b) {
        if (firstDifference == 0 && *a != *b) firstDifference = *a < *b ? -1 : 1;
    }
    // Without leading zeros the longer run is the larger number, so the first difference counts
    // only between equal lengths. For "9" and "10" the first digits say 1, but the length says -1
    // and wins.
    const int longer = IsDigit(*a) - IsDigit(*b);
    return longer != 0 ? longer : firstDifference;
}

}  // namespace

int NaturalCompare(const Util::TString& first, const Util::TString& second, bool caseSensitive) {
    const auto letterCase = caseSensitive ? Util::LetterCase::exact : Util::LetterCase::ignore;
    for (const char *a = first.c_str(), *b = second.c_str();; ++a, ++b) {
        // White space is skipped before every character, so "a b" and "ab" compare as equal.
        a += std::strspn(a, Util::whiteSpace);
        b += std::strspn(b, Util::whiteSpace);
        int order = 0;
        if (IsDigit(*a) && IsDigit(*b)) {
            // A leading zero marks digits that are read like decimals: "1.05" comes before "1.5".
            // Without one they are whole numbers, so "1.10" comes after "1.9".
            order = *a == '0' || *b == '0' ? CompareFractions(a, b) : CompareWholeNumbers(a, b);
        }
        if (order == 0) order = Util::CompareStrings(a, b, 1, letterCase);
        // The end of the first text has to stop the loop before the pointers move on. Had the
        // second one gone on, the comparison above would have given an order.
        if (order != 0 || !*a) return order;
    }
}

short EditCustomMultiPick::ShowDialog(FormWinTag* parent, CustomFieldsDataType& type) {
    SetChoices(type.GetPickChoices());
    // For other formats m_allowOwnText keeps the value that it has.
    if (type.GetTypeId() == CustomField::pickOnly) SetAllowOwnText(0);
    const short button = RunModal(GetOVListsInstance(), form, parent,
                                  {{choicesField, TextBinder()}, {ownTextBox, AllowTextBinder()}});
    if (button != buttonOK) return button;
    std::vector<Util::TString> choices;
    // Nothing is asked here, as that belongs to the click on OK; lines are just trimmed and cut to
    // the limits.
    RetrieveChoices(choices, false);
    type.SetPickChoices(choices);
    type.SetTypeId(m_allowOwnText ? CustomField::pickOrText : CustomField::pickOnly);
    return button;
}

void EditCustomMultiPick::SetChoices(const std::vector<Util::TString>& choices) {
    Util::TString lines;
    for (const Util::TString& choice : choices) lines += choice + "\n";
    SetText(lines);
}

// Fills `choices` with the trimmed lines that are not blank, cut to 30 characters each and to
// mostChoices in number. They are filled in even when the answer is clickStay. Only an interactive
// call refuses an empty list or asks about cuts.
FormClickReturnType EditCustomMultiPick::RetrieveChoices(std::vector<Util::TString>& choices,
                                                         bool interactive) const {
    choices.clear();
    std::vector<Util::TString> lines;
    m_text.Split("\n", lines);
    bool tooLong = false;
    for (const Util::TString& line : lines) {
        const std::string_view choice = Util::Trimmed(line.c_str());
        // The length is taken after trimming, so spaces around a choice do not make it too long.
        tooLong |= choice.size() > CustomField::longestValue;
        if (choice.empty()) continue;
        choices.emplace_back(choice.data(), std::min(choice.size(), CustomField::longestValue));
    }
    const bool tooMany = choices.size() > mostChoices;
    if (tooMany) choices.resize(mostChoices);
    if (!interactive) return clickGoOn;
    if (choices.empty()) {
        OVErrorMsgO(0, std::source_location::current(), noChoices, false);
        return clickStay;
    }
    return tooMany || tooLong ? GetConfirmation(tooMany, tooLong) : clickGoOn;
}

// Asks one question for both limits, with an empty text in the place of the one that was kept. Yes
// means that the cuts are accepted.
FormClickReturnType EditCustomMultiPick::GetConfirmation(bool tooMany, bool tooLong) {
    const std::string length = std::to_string(CustomField::longestValue);
    const std::string count = std::to_string(mostChoices);
    const std::string asked =
        Text(texts, question, tooLong ? Text(texts, choicesTooLong, length, length, length) : "",
             tooMany ? Text(texts, tooManyChoices, count, count) : "");
    return OVConfirmMsgO(Text(texts, questionTitle).c_str(), asked.c_str()) ? clickGoOn : clickStay;
}

FormClickReturnType EditCustomMultiPick::OnObjClick(short object) {
    std::vector<Util::TString> choices;
    if (object == buttonOK) return RetrieveChoices(choices, true);
    if (object == sortButton && RetrieveChoices(choices, true) == clickGoOn) {
        // Being stable, the sort leaves choices that differ only in case, such as "Red" and "red",
        // in the order in which they were entered.
        std::ranges::stable_sort(
            choices, [](const auto& a, const auto& b) { return NaturalCompare(a, b, false) < 0; });
        // The text is written anew from the choices, so blank lines and whatever was cut disappear
        // from the field too.
        SetChoices(choices);
    }
    return clickGoOn;
}

// Returns 1 to refuse a key that would make its line longer than 30 characters, and 0 to let it
// pass.
long EditCustomMultiPick::OnBeforeKey(const KeyEvenInfoTag& key, short object) const {
    // Keys that delete, move or end the line make no line longer.
    const bool isLetter = key.m_code >= ' ' && key.m_code <= UCHAR_MAX;
    if (object != choicesField || !isLetter) return 0;
    Util::Ops::Verify(m_form, "m_hFormWin != NULL");
    if (!m_form) return 0;
    const FormObjTag* field = FormWinGetObjHandle(m_form, choicesField);
    const std::string text = field->GetText();
    int start = 0, end = 0;
    FOEditGetSel(field, start, end);
    // The start is treated apart because start - 1 would be negative there, and the search would
    // then cover the whole text. If no line break is found, adding 1 to npos gives 0, the start of
    // the text.
    const std::size_t lineStart = start == 0 ? 0 : text.rfind('\n', start - 1) + 1;
    const std::size_t lineEnd = std::min(text.find('\n', end), text.size());
    // The key replaces the selection, so that is taken off first. A full line of 30 refuses a key,
    // but with 3 characters selected it counts as 27 and takes it. A selection over several lines
    // counts them as the one line that they would become.
    if (lineEnd - lineStart - (end - start) < CustomField::longestValue) return 0;
    OVBeep(beepRefused);
    return 1;
}

void EditCustomMultiPick::OnReady() { FormMgrSelectObj(m_form, choicesField, 0, 3); }

std::int64_t EditCustomMultiPick::OnEvent(FormEventType event, FormObjTag* object, std::int64_t,
                                          std::int64_t lData2) {
    // The event has to be checked first, since lData2 is read as a pointer to a key only for this
    // one.
    if (event != formBeforeKey || !object) return 0;
    return OnBeforeKey(*reinterpret_cast<const KeyEvenInfoTag*>(lData2), object->id);
}

// The member is set before the listeners are told, so that they find the new text when they ask
// for it. The sender is left out, as the change came from there.
ResultCode EditCustomMultiPick::SetText(const Util::TString& text, CBFunctor0 sender) {
    m_text = text;
    m_textListeners.AdviseAllExcept(sender);
    return Result::ok;
}

ResultCode EditCustomMultiPick::SetAllowOwnText(unsigned char allowed, CBFunctor0 sender) {
    m_allowOwnText = allowed;
    m_flagListeners.AdviseAllExcept(sender);
    return Result::ok;
}

FOBinder<Util::TString, const Util::TString&, const Util::TString&>*
EditCustomMultiPick::TextBinder() {
    return new FOBinder<Util::TString, const Util::TString&, const Util::TString&>(
        {this, &EditCustomMultiPick::SetText}, {this, &EditCustomMultiPick::GetText}, {},
        {&m_textListeners, &CSimpleAdvisorSite::Advise},
        {&m_textListeners, &CSimpleAdvisorSite::Unadvise});
}

FOBinder<unsigned char, unsigned char, unsigned char>* EditCustomMultiPick::AllowTextBinder() {
    return new FOBinder<unsigned char, unsigned char, unsigned char>(
        {this, &EditCustomMultiPick::SetAllowOwnText},
        {this, &EditCustomMultiPick::GetAllowOwnText}, {},
        {this, &EditCustomMultiPick::AdviseAllowOwnText},
        {this, &EditCustomMultiPick::UnadviseAllowOwnText});
}
