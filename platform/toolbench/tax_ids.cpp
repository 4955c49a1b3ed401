/*
 * Keeps the tax lines of the form that the preferences name, and answers questions about them.
 * GetTaxIDPtr compares the current form with the one the list was built for and builds it anew
 * when they differ. The iterator goes through that shared list, whereas
 * GetDefaultTaxLineAssignment searches the mappings themselves for whatever form it is given.
 */
#include "platform/toolbench/tax_ids.h"

#include "platform/choicebook/prefs.h"
#include "platform/frontdesk/texts.h"
#include "platform/seedbank/tax_lines.h"

using Seedbank::TaxLineMapping;

namespace {

constexpr int noForm = 9990;

int GetForm() {
    const PrefsTag* preferences = PrefGetPrefHandleRef();
    // Missing preferences and a country other than 0 count as having no form.
    return preferences && preferences->GetCountry() == 0 ? preferences->GetIncomeTaxForm() : noForm;
}

}  // namespace

int IsIncomeTaxOn() { return GetForm() != noForm; }

void TaxIDList::SetUp(int, int) {
    const int form = GetForm();
    m_lines.clear();
    for (const TaxLineMapping& mapping : TaxLineMapping::GetAll()) {
        // A mapping whose line is 0 for this form has no place on it and is left out.
        if (const short id = mapping.GetLine(form)) {
            m_lines.push_back({id, mapping.GetText(form), mapping.types});
        }
    }
}

const TaxIDList::Line* TaxIDList::Find(short line) const {
    for (const Line& known : m_lines) {
        if (known.id == line) return &known;
    }
    return nullptr;
}

bool TaxIDList::IsTaxLineIDValid(short line) const {
    return line == taxLineUnassigned || line == taxLineNotTaxed || Find(line);
}

std::string TaxIDList::GetTaxString(short line) const {
    constexpr int texts = 11700, unassigned = 3, unknown = 7, notTaxed = 11;
    if (const Line* known = Find(line)) return known->text;
    return Text(texts, line == taxLineUnassigned ? unassigned
                       : line == taxLineNotTaxed ? notTaxed
                                                 : unknown);
}

bool TaxIDList::Compatible(short line, int accountType) const {
    const Line* known = Find(line);
    // Each account type is one bit: with types 10, binary 1010, type 3 fits and type 2 doesn't. A
    // line that the form doesn't have fits every type.
    return !known || known->types >> accountType & 1;
}

TaxIDList* GetTaxIDPtr() {
    static TaxIDList lines;
    static int form = noForm;
    // Both start without a form and without lines, so nothing is built until there is a form. A
    // rebuild ends the life of the Line pointers handed out before.
    if (form != GetForm()) {
        form = GetForm();
        lines.SetUp(0, 0);
    }
    return &lines;
}

const TaxIDList::Line* TaxIDListIteratorHelper::First() {
    m_next = 0;
    return Next();
}

const TaxIDList::Line* TaxIDListIteratorHelper::Next() {
    // The list is fetched at each step and the place kept as an index, which stays usable when the
    // list is rebuilt in between.
    const auto& lines = GetTaxIDPtr()->GetLines();
    if (m_next >= lines.size()) return nullptr;
    const TaxIDList::Line& line = lines[m_next++];
    m_matched |= line.id == m_match;
    return &line;
}

bool GetDefaultTaxLineAssignment(int form, int accountType, short& line) {
    // The first default that fits the type and has a line on the form wins; otherwise `line` stays
    // untouched.
    for (const TaxLineMapping& mapping : TaxLineMapping::GetAll()) {
        if (!mapping.isDefault || !(mapping.types >> accountType & 1)) continue;
        if (const short id = mapping.GetLine(form)) {
            line = id;
            return true;
        }
    }
    return false;
}
