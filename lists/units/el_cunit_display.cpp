// The texts with which units stand beside quantities, on single lines and in totals. They depend on
// how the company uses units, and on whether the unit still belongs to the set of the line's item.
#include "lists/items/el_citem.h"
#include "lists/units/el_cunit.h"
#include "platform/entrymill/unit_conversions.h"
#include "platform/toolbench/currency_format.h"

using Util::TString;

namespace {

using Adornment = CUnit::Adornment;

Adornment PlainIn(CUnit::AdornmentContext context) {
    // The result of the check isn't used, so a context out of range still goes into the adornment.
    Util::Ops::Verify(context < CUnit::contextNone, "Context value not supported by this method");
    return {CUnit::adornPlain, context};
}

// A kind that isn't known counts as the plain one.
Adornment KnownAdornment(Adornment adornment) {
    // The test leans on adornNothing being the lowest kind and adornForeign the highest. A new
    // kind must lie between them, or it is logged and shown as plain.
    if (adornment.kind >= CUnit::adornNothing && adornment.kind <= CUnit::adornForeign) {
        return adornment;
    }
    TString line;
    line.Format("I don't understand this kind of U/M AdornmentKind value %d (0x%x)", adornment.kind,
                adornment.kind);
    Util::Ops::Log(Util::Ops::hardError, line.c_str());
    return {CUnit::adornPlain, adornment.context};
}

// A unit that was removed from its set has a number in brackets behind its name.
std::string ShownUnitName(std::string name, bool isHidden, Adornment adornment) {
    if (adornment.kind == CUnit::adornNothing) return {};
    if (!isHidden) return name;
    // "Box [12]" is cut at the bracket to "Box ", and the trims below leave "Box". A bracket in
    // first place stays, because cutting there would leave no name at all.
    if (const std::size_t bracket = name.find('['); bracket != 0 && bracket != name.npos) {
        name.erase(bracket);
    }
    // For a name of nothing but blanks the search gives npos, and npos + 1 is 0, so the whole text
    // is erased.
    name.erase(name.find_last_not_of(' ') + 1);
    return name.erase(0, name.find_first_not_of(' '));
}

// Brackets mark a foreign unit, so "bx" becomes "[bx]". In contextPrinted the mark is left out,
// and the abbreviation stands as for a plain unit.
std::string ShownAbbreviation(const std::string& abbreviation, Adornment adornment) {
    if (adornment.kind == CUnit::adornNothing) return {};
    const bool isMarked =
        adornment.kind == CUnit::adornForeign && adornment.context != CUnit::contextPrinted;
    return isMarked ? "[" + abbreviation + "]" : abbreviation;
}

// Gives "Box (bx)", or "Box ([bx])" for a foreign unit outside contextPrinted. adornNothing has to
// leave early, since two empty parts would still give " ()".
TString ShownInFull(const char* name, const char* abbreviation, bool isHidden, Adornment given) {
    const Adornment adornment = KnownAdornment(given);
    if (adornment.kind == CUnit::adornNothing) return {};
    return (ShownUnitName(name, isHidden, adornment) + " (" +
            ShownAbbreviation(abbreviation, adornment) + ")")
        .c_str();
}

// The type of this parameter picks, among the overloads of a method, the one that takes an
// Adornment. What gets adorned is the unit to be displayed, which in simple mode is the base unit
// of the set and not necessarily the unit passed in.
TString AdornForSet(TString (CUnit::*adorn)(Adornment) const, const CUnit& unit, const CUnit& set,
                    CUnit::AdornmentContext context) {
    Adornment adornment;
    const CUnit shown(unit.CalcDisplayUnitRecNumForItem(set, adornment, context), featurePlain);
    return shown.IsValid() ? (shown.*adorn)(adornment) : TString();
}

}  // namespace

// Tells which unit to show in place of this one, and how. With units off it is none; in simple
// mode it is the base unit of the set, whichever unit this is; in advanced mode it is the unit
// itself, marked as foreign if the set is invalid or not its parent, or if the unit is hidden. A
// result of 0 means that there is no unit to show.
int CUnit::CalcDisplayUnitRecNumForItem(const CUnit& set, Adornment& adornment,
                                        AdornmentContext context) const {
    // Set first, so that the early ways out leave the caller a defined adornment too.
    adornment = PlainIn(context);
    if (GetRecNum() == 0) return 0;
    switch (GetUOMFeatureType()) {
        case UOM_OFF:
            adornment.kind = adornNothing;
            return 0;
        case UOM_SIMPLE:
            return set.IsValid() ? set.GetBaseRecNum() : 0;
        case UOM_ADVANCED:
            if (set.IsNotValid() || GetParent() != set || GetIsHidden()) {
                adornment.kind = adornForeign;
            }
            return GetRecNum();
        default:
            Util::Ops::Log(Util::Ops::hardError, "I don't understand this kind of U/M mode value");
            return 0;
    }
}

int CUnit::CalcDisplayUnitRecNumForItem(const CItem& item, Adornment& adornment,
                                        AdornmentContext context) const {
    return CalcDisplayUnitRecNumForItem(item.GetUnitSet(), adornment, context);
}

CUnit CUnit::CalcDisplayUnitForItem(const CItem& item, Adornment& adornment,
                                    AdornmentContext context) const {
    return CUnit(CalcDisplayUnitRecNumForItem(item, adornment, context), featurePlain);
}

TString CUnit::AdornName(Adornment adornment) const {
    if (GetRecNum() == 0) return {};
    return ShownUnitName(GetName(), GetIsHidden(), KnownAdornment(adornment)).c_str();
}
TString CUnit::AdornName(AdornmentContext context) const { return AdornName(PlainIn(context)); }
TString CUnit::AdornName(const CUnit& set, AdornmentContext context) const {
    return AdornForSet(&CUnit::AdornName, *this, set, context);
}
TString CUnit::AdornName(const CItem& item, AdornmentContext context) const {
    return AdornName(item.GetUnitSet(), context);
}

TString CUnit::AdornAbbreviation(Adornment adornment) const {
    // Unlike the name, the abbreviation of record 0 is handed back as it stands, whatever the
    // adornment, even with adornNothing.
    if (GetRecNum() == 0) return GetAbbv();
    return ShownAbbreviation(GetAbbv(), KnownAdornment(adornment)).c_str();
}
TString CUnit::AdornAbbreviation(const CUnit& set, AdornmentContext context) const {
    return AdornForSet(&CUnit::AdornAbbreviation, *this, set, context);
}
TString CUnit::AdornAbbreviation(const CItem& item, AdornmentContext context) const {
    return AdornAbbreviation(item.GetUnitSet(), context);
}

TString CUnit::AdornNameAndAbbreviation(Adornment adornment) const {
    if (GetRecNum() == 0) return {};
    return ShownInFull(GetName(), GetAbbv(), GetIsHidden(), adornment);
}
TString CUnit::AdornNameAndAbbreviation(AdornmentContext context) const {
    return AdornNameAndAbbreviation(PlainIn(context));
}
TString CUnit::AdornNameAndAbbreviation(const CUnit& set, AdornmentContext context) const {
    return AdornForSet(&CUnit::AdornNameAndAbbreviation, *this, set, context);
}
TString CUnit::AdornNameAndAbbreviation(const CItem& item, AdornmentContext context) const {
    return AdornNameAndAbbreviation(item.GetUnitSet(), context);
}
TString CUnit::AdornNameAndAbbreviation(const UnitType* record, Adornment adornment) {
    if (!record) return {};
    return ShownInFull(record->name, record->abbreviation, record->hidden, adornment);
}
TString CUnit::AdornNameAndAbbreviation(const UnitType* record, AdornmentContext context) {
    return AdornNameAndAbbreviation(record, PlainIn(context));
}

// The quantity is in base units. Each stored unit that isn't hidden gets a line with the converted
// quantity, a tab and the abbreviation.
TString CUnit::GetToolTipText(BalType quantity) const {
    if (!Util::Ops::Verify(IsUnitSet(), "IsUnitSet()")) return {};
    std::string text;
    for (const int recNum : GetStoredUnits(withoutHidden)) {
        const CUnit unit(recNum, featurePlain);
        // Put before each line but the first, so that the text doesn't end in a line break.
        if (!text.empty()) text += "\r\n";
        text +=
            Money2Str(ConvertQtyFromBaseUnitToRelatedUnit(quantity, unit)) + "\t" + unit.GetAbbv();
    }
    return text.c_str();
}

// -- Totals

void CUnit::UnitTotal::AddUnit(const CUnit& unit, const CItem& item, AdornmentContext context) {
    Adornment adornment;
    const int shown = unit.CalcDisplayUnitRecNumForItem(item, adornment, context);
    AddUnitWithAdornment(shown, adornment);
}

// From here on m_unit is the base unit of the set, and ConvertQty leaves quantities as they are.
void CUnit::UnitTotal::TakeBaseUnitOf(int unit) {
    m_state = inBaseUnit;
    m_unit = CUnit(unit, featurePlain).GetParent().GetBaseRecNum();
}

void CUnit::UnitTotal::Invalidate() {
    TString line;
    line.Format("Unexpected UnitTotal state (%d) encountered", m_state);
    Util::Ops::Log(Util::Ops::error, line.c_str());
    m_state = invalid;
}

// Say 5 is the base unit of a set and 7 another unit of it. Adding 7 twice leaves oneUnit with 7;
// adding 5, or a line without a unit, then leads to inBaseUnit with 5. A unit that isn't
// compatible leads to incompatible, which no later line can undo.
void CUnit::UnitTotal::AddUnitWithAdornment(int unit, Adornment adornment) {
    // One foreign unit marks the whole total.
    const bool isForeign = unit != 0 && adornment.kind == adornForeign;
    switch (m_state) {
        case empty:
            m_state = unit == 0 ? withoutUnit : oneUnit;
            m_unit = unit;
            if (unit != 0) m_adornment = adornment;
            break;
        case withoutUnit:
            if (unit == 0) break;
            // The lines so far had no unit and count as base units, so the total can't take over
            // the new unit itself.
            TakeBaseUnitOf(unit);
            m_adornment = adornment;
            break;
        case oneUnit:
            // Done before the comparison, because the same unit can come back as a foreign one.
            if (isForeign) m_adornment = adornment;
            if (unit == m_unit) break;
            if (unit == 0 || IsCompatible(unit, m_unit)) {
                TakeBaseUnitOf(m_unit);
            } else {
                m_state = incompatible;
            }
            break;
        case inBaseUnit:
            if (unit != 0 && !IsCompatible(unit, m_unit)) {
                m_state = incompatible;
            } else if (isForeign) {
                m_adornment = adornment;
            }
            break;
        case incompatible:
        case invalid:
            break;
        default:
            Invalidate();
    }
}

// The order of the tests is the ranking: incompatible beats invalid, and both beat the rest. An
// empty total takes over the other one whole, with its state and adornment.
void CUnit::UnitTotal::AddTotal(const UnitTotal& other) {
    if (m_state == incompatible || other.m_state == incompatible) {
        m_state = incompatible;
    } else if (m_state == invalid || other.m_state == invalid) {
        m_state = invalid;
    } else if (m_state == empty) {
        *this = other;
    } else if (other.m_state != empty) {
        // The other total joins like a single line. Its m_unit is 0 if it had no units, and the
        // base unit if it was in inBaseUnit, so the usual steps between states fit.
        AddUnitWithAdornment(other.m_unit, other.m_adornment);
    }
}

// Expects a quantity in base units. It is converted when the whole total has one unit; in the
// other states it comes back unchanged.
BalType CUnit::UnitTotal::ConvertQty(BalType quantity) const {
    if (m_state != oneUnit) return quantity;
    return ConvertQtyFromBaseUnitToRelatedUnit(quantity, CUnit(m_unit, featurePlain));
}

TString CUnit::UnitTotal::AsString() const {
    constexpr int totals = 14547, ofMixedUnits = 1, ofUnknownUnit = 2;
    switch (m_state) {
        case empty:
        case withoutUnit:
            return {};
        case oneUnit:
        case inBaseUnit:
            return CUnit(m_unit, featurePlain).AdornAbbreviation(m_adornment);
        // Takes incompatible and invalid, and also a state value that isn't known, which gets the
        // same text as invalid.
        default:
            return Text(totals, m_state == incompatible ? ofMixedUnits : ofUnknownUnit).c_str();
    }
}
