/*
 * Assigns accounts to the lines of tax forms by combining two constant tables, one of forms and
 * one of subjects. A line's number comes from the form's position in its table and the subject's
 * number, so it isn't stored anywhere here. GetLine computes it, GetText puts the form's name for
 * the section before the subject, and FindByLine goes back by trying every pair. Moving a form
 * within its table would change the numbers of its lines.
 */
#include "platform/seedbank/tax_lines.h"

#include <algorithm>
#include <array>
#include <charconv>
#include <cstring>

#include "platform/entrymill/account_types.h"

namespace Seedbank {
namespace {

using namespace OvEnumerations;

// These values index Form::sections, so both must keep the same order.
enum Section : std::uint8_t { income, costs, deductions, balance };

struct Form {
    int code;
    // What precedes the lines of each section; null when the form doesn't have it.
    const char* sections[4];
};
// A line's number is a hundred for each form, from 100 on, plus the subject's number.
constexpr Form forms[] = {
    {3, {"Sch C", "Sch C", "Sch C", nullptr}},
    {1000, {"Income", "COGS", "Deductions", "B/S"}},
    {1255, {"Income", "COGS", "Deductions", "B/S"}},
    {1613, {"Income", "COGS", "Deductions", "B/S"}},
    {2000, {"Revenue", "Expenses", "Expenses", "B/S"}},
};

// Joins the masks of several account types into one, as for subject 47, which takes credit cards
// and other current liabilities.
template <class... Types>
constexpr std::uint32_t Of(Types... types) {
    return (AccntTypesIn(types) | ...);
}

// Each number must be unique, since FindByID returns the first match, and below 100, or it would
// run into the next form's hundred.
constexpr TaxLineMapping lines[] = {
    {1, income, true, Of(ACCNT_INCOME), "Gross receipts or sales"},
    {2, income, false, Of(ACCNT_INCOME), "Returns and allowances"},
    {3, income, false, Of(ACCNT_ALL_INCOME), "Interest income"},
    {4, income, false, Of(ACCNT_ALL_INCOME), "Gross rents"},
    {5, income, true, Of(ACCNT_OTHER_INCOME), "Other income"},
    {10, costs, true, Of(ACCNT_COST_OF_GOODS_SOLD), "Purchases"},
    {11, costs, false, Of(ACCNT_COST_OF_GOODS_SOLD), "Cost of labor"},
    {12, costs, false, Of(ACCNT_COST_OF_GOODS_SOLD), "Materials and supplies"},
    {13, costs, false, Of(ACCNT_COST_OF_GOODS_SOLD), "Other costs"},
    {20, deductions, false, Of(ACCNT_ALL_EXPENSES), "Advertising"},
    {21, deductions, false, Of(ACCNT_ALL_EXPENSES), "Salaries and wages"},
    {22, deductions, false, Of(ACCNT_ALL_EXPENSES), "Rents"},
    {23, deductions, false, Of(ACCNT_ALL_EXPENSES), "Taxes and licenses"},
    {24, deductions, false, Of(ACCNT_ALL_EXPENSES), "Utilities"},
    {25, deductions, false, Of(ACCNT_ALL_EXPENSES), "Insurance"},
    {26, deductions, false, Of(ACCNT_ALL_EXPENSES), "Travel"},
    {27, deductions, false, Of(ACCNT_ALL_EXPENSES), "Meals"},
    {28, deductions, false, Of(ACCNT_ALL_EXPENSES), "Interest expense"},
    {29, deductions, false, Of(ACCNT_ALL_EXPENSES), "Depreciation"},
    {30, deductions, false, Of(ACCNT_ALL_EXPENSES), "Repairs and maintenance"},
    {31, deductions, false, Of(ACCNT_ALL_EXPENSES), "Office expenses"},
    {32, deductions, false, Of(ACCNT_ALL_EXPENSES), "Legal and professional fees"},
    {33, deductions, false, Of(ACCNT_ALL_EXPENSES), "Bank charges"},
    {34, deductions, true, Of(ACCNT_ALL_EXPENSES), "Other deductions"},
    {40, balance, true, Of(ACCNT_BANK), "Cash"},
    {41, balance, true, Of(ACCNT_RECEIVABLE), "Accounts receivable"},
    {42, balance, false, Of(ACCNT_OTHER_CURRENT_ASSET), "Inventories"},
    {43, balance, true, Of(ACCNT_OTHER_CURRENT_ASSET), "Other current assets"},
    {44, balance, true, Of(ACCNT_FIXED_ASSET), "Buildings and other depreciable assets"},
    {45, balance, true, Of(ACCNT_OTHER_ASSET), "Other assets"},
    {46, balance, true, Of(ACCNT_PAYABLE), "Accounts payable"},
    {47, balance, true, Of(ACCNT_CREDIT_CARD, ACCNT_OTHER_CURRENT_LIABILITY),
     "Other current liabilities"},
    {48, balance, true, Of(ACCNT_LONG_TERM_LIABILITY), "Mortgages, notes and bonds payable"},
    {49, balance, true, Of(ACCNT_EQUITY), "Capital accounts"},
    {50, balance, false, Of(ACCNT_EQUITY), "Retained earnings"},
};

int PlaceOf(int form) {
    const auto found = std::find_if(std::begin(forms), std::end(forms),
                                    [=](const Form& f) { return f.code == form; });
    return found == std::end(forms) ? -1 : static_cast<int>(found - std::begin(forms));
}

}  // namespace

std::span<const TaxLineMapping> TaxLineMapping::GetAll() { return lines; }

const TaxLineMapping* TaxLineMapping::FindByID(const char* number) {
    // Stays 0 when the text doesn't begin with a number, and as no subject has that number, the
    // result is null. Parsing stops at the first character that isn't a digit, so "12a" finds
    // subject 12.
    int wanted = 0;
    std::from_chars(number, number + std::strlen(number), wanted);
    for (const TaxLineMapping& line : lines) {
        if (line.number == wanted) return &line;
    }
    return nullptr;
}

const TaxLineMapping* TaxLineMapping::FindByLine(short line) {
    for (const TaxLineMapping& subject : lines) {
        for (const Form& form : forms) {
            // GetLine gives 0 where a form lacks the section. Without the check, a search for 0
            // would find subject 40, which form 3 doesn't have.
            if (line != 0 && subject.GetLine(form.code) == line) return &subject;
        }
    }
    return nullptr;
}

short TaxLineMapping::GetLine(int form) const {
    const int place = PlaceOf(form);
    // Form 1255 stands at place 2, so subject 47 gets (2 + 1) * 100 + 47 = 347. An unknown form,
    // or a section that the form doesn't have, gives 0.
    return place >= 0 && forms[place].sections[section]
               ? static_cast<short>((place + 1) * 100 + number)
               : 0;
}

std::string TaxLineMapping::GetText(int form) const {
    // A line other than 0 proves that the form is known and its section has a name, so both can be
    // used here. Subject 20 on form 2000 reads "Expenses: Advertising".
    return GetLine(form) ? std::string(forms[PlaceOf(form)].sections[section]) + ": " + text : "";
}

}  // namespace Seedbank
