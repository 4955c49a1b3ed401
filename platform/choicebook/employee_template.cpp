// What a new employee's payroll data begin with. The preferences keep it as one text, so that it is
// always changed as a whole: a line for each value, with its name and the value in quotes. What is
// a person's own, such as dates and bank accounts, is no part of it.
#include "platform/choicebook/employee_template.h"

#include <iomanip>
#include <sstream>

#include "platform/choicebook/prefs.h"
#include "platform/wageworks/employee_data.h"

using namespace OvEnumerations;

namespace {

// The functions named Walk give each value to `visit`, with its name.

template <class Visit>
void Walk(const std::string& at, PaidTimeOff& time, Visit& visit) {
    // The names end up in the stored text, so renaming one loses the values kept under the old
    // name.
    visit(at + "accrual", time.accrualType);
    visit(at + "rate", time.rate);
    visit(at + "accrued", time.accrued);
    visit(at + "limit", time.limit);
    visit(at + "clears", time.clearsEachYear);
}

template <class Visit>
void Walk(const std::string& at, char (&texts)[3][56], Visit& visit) {
    for (int index = 0; index < std::ssize(texts); ++index) {
        visit(at + std::to_string(index), texts[index]);
    }
}

template <class Visit>
void Walk(const std::string& at, CEmpPayItem& item, Visit& visit) {
    visit(at + "item", item.payItem);
    visit(at + "amount", item.amount);
    visit(at + "limit", item.limit);
}

template <class Visit>
void Walk(const std::string& at, CEmpLocalPayItem& item, Visit& visit) {
    visit(at + "item", item.payItem);
    Walk(at + "misc.", item.misc, visit);
    visit(at + "w2_name", item.w2Name);
    visit(at + "locality", item.locality);
    visit(at + "flags", item.flags);
    visit(at + "tax_version", item.taxVersion);
}

template <class Item, class Visit>
void Walk(const std::string& at, std::vector<Item>& items, int most, Visit& visit) {
    int count = static_cast<int>(items.size());
    // The count has to be visited before the items. When reading, the visit fills it from the text
    // and the vector is then resized to match; when writing, it is simply the present size. The
    // clamp keeps a damaged count, such as -1 or a huge one, from reaching resize.
    visit(at + "count", count);
    items.resize(std::clamp(count, 0, most));
    for (int index = 0; index < std::ssize(items); ++index) {
        Walk(at + std::to_string(index) + ".", items[index], visit);
    }
}

// Reading and writing both go through this one list, so they can't disagree about a name. A field
// that is added here is zero or blank when it is read from a text written before. Fields that are
// not listed are left alone in both directions.
template <class Visit>
void Walk(EmpType& payroll, Visit visit) {
    visit("pay_period", payroll.payPeriod);
    visit("pay_schedule", payroll.paySchedule);
    visit("class", payroll.empClass);
    visit("workers_comp_code", payroll.workersCompCode);
    visit("salary", payroll.salary);
    visit("time_card_state", payroll.timeCardState);
    visit("pension_plan", payroll.hasPensionPlan);
    Walk("sick.", payroll.sick, visit);
    visit("sick.rate_rest", payroll.sickRateRest);
    Walk("vacation.", payroll.vacation, visit);
    visit("vacation.rate_rest", payroll.vacationRateRest);
    visit("federal_filing_status", payroll.fedFilingStatus);
    visit("federal_allowances", payroll.fedAllowances);
    visit("federal_extra", payroll.fedExtra);
    visit("state_lived", payroll.stateLived);
    visit("state_worked", payroll.stateWorked);
    visit("state_tax_version", payroll.stateTaxVersion);
    visit("state_filing_status", payroll.stateFilingStatus);
    visit("state_allowances", payroll.stateAllowances);
    visit("state_extra", payroll.stateExtra);
    Walk("state_misc.", payroll.stateMisc, visit);
    visit("subject_to_withholding", payroll.subjectToFWH);
    visit("subject_to_social_security", payroll.subjectToSSEC);
    visit("subject_to_medicare", payroll.subjectToMCARE);
    visit("subject_to_futa", payroll.subjectToFUTA);
    visit("subject_to_aeic", payroll.subjectToAEIC);
    visit("subject_to_sui", payroll.subjectToSUI);
    visit("subject_to_sdi", payroll.subjectToSDI);
    Walk("earnings.", payroll.earnings, EmpType::mostPayItems, visit);
    Walk("other_items.", payroll.customItems, EmpType::mostPayItems, visit);
    Walk("local_taxes.", payroll.localItems, EmpType::mostLocalItems, visit);
}

template <class Number>
std::string ToText(Number number) {
    // The cast makes flags, enumerations and one-byte numbers come out as digits. Doubles have
    // their own overload, since this one would cut off their fraction.
    return std::to_string(static_cast<std::int64_t>(number));
}
std::string ToText(double number) {
    // Twelve significant digits keep a rate such as 0.0765 short, and hide binary rounding: 0.1 +
    // 0.2 is written as 0.3.
    return (std::ostringstream() << std::setprecision(12) << number).str();
}
std::string ToText(char* text) { return text; }
// The flags come first, so that a blank amount can keep them: flags 1 with 1250 units give "1
// 1250", a blank amount with the same flags just "1".
std::string ToText(const BalType& amount) {
    return ToText(amount.flags) + (amount.IsBlank() ? "" : " " + ToText(amount.GetUnits()));
}

// What is missing or can't be read is zero, empty or blank.
template <class Number>
void FromText(const std::string& text, Number& number) {
    // An empty text fails before the stream touches the number, so the zero must already be there.
    std::int64_t read = 0;
    std::istringstream(text) >> read;
    number = static_cast<Number>(read);
}
void FromText(const std::string& text, double& number) {
    number = 0;
    std::istringstream(text) >> number;
}
template <std::size_t width>
void FromText(const std::string& text, char (&place)[width]) {
    // Clearing the whole array removes the old text and leaves a terminator after the new one. An
    // array of 56 takes 55 characters, and the rest of a longer text is dropped.
    std::ranges::fill(place, '\0');
    text.copy(place, width - 1);
}
void FromText(const std::string& text, BalType& amount) {
    std::istringstream numbers(text);
    int read = 0;
    amount = BalType();
    // Without even the flags the amount stays as its default constructor makes it.
    if (!(numbers >> read)) return;
    const auto flags = static_cast<std::uint8_t>(read);
    std::int64_t units = 0;
    // A text with flags but no units becomes a blank amount with those flags, not an amount of
    // zero.
    amount = numbers >> units ? BalType::FromUnits(units, flags) : BalType{flags, {}};
}

}  // namespace

void PrefsTag::CopyFromEmpTemplate(EmpType& payroll) const {
    std::map<std::string, std::string> values;
    std::istringstream lines(GetText(EmpTemplate::preference));
    // Names contain no blanks, so >> takes a whole one. The quoting also brings back values with
    // blanks, quotes or line breaks. If a name occurs twice, the later line counts.
    for (std::string name, text; lines >> name >> std::quoted(text);) values[name] = text;
    // Looking up a name that the text lacks adds an empty value to the map, and FromText turns
    // that into zero or blank. An empty template therefore clears all the walked fields.
    Walk(payroll, [&](const std::string& name, auto& value) { FromText(values[name], value); });
}

void PrefsTag::CopyToEmpTemplate(const EmpType& payroll) {
    std::ostringstream lines;
    // Walk takes its fields by reference and may shorten the vectors, so it works on a copy.
    EmpType copy = payroll;
    Walk(copy, [&](const std::string& name, auto& value) {
        lines << name << ' ' << std::quoted(ToText(value)) << '\n';
    });
    SetText(EmpTemplate::preference, lines.str());
}

bool EmpTemplate::Names(const PrefsTag& preferences, const ElementRef& element) {
    EmpType payroll;
    preferences.CopyFromEmpTemplate(payroll);
    bool found = false;
    payroll.ForEachReference([&](EdListTypeType list, std::int32_t& recNum) {
        // Record number 0 means that the field names nothing. Once a match is found, later fields
        // can't undo it.
        found = found || (recNum != 0 && element == ElementRef(list, recNum));
    });
    return found;
}

void EmpTemplate::Replace(PrefsTag& preferences, const ElementRef& element,
                          const ElementRef& replacement) {
    EmpType payroll;
    preferences.CopyFromEmpTemplate(payroll);
    payroll.ForEachReference([&](EdListTypeType list, std::int32_t& recNum) {
        // The list goes into the comparison because the same record number can occur in several
        // lists. Only the number is replaced, so the replacement has to come from the same list as
        // the element.
        if (element == ElementRef(list, recNum)) recNum = replacement.GetRecNum();
    });
    // The whole text is written anew, even when no field matched.
    preferences.CopyToEmpTemplate(payroll);
}
