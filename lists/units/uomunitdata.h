// A unit as the wizards edit it, before its set exists.
#pragma once

#include "lists/units/el_cunit_record.h"
#include "lists/units/unit_texts.h"
#include "platform/basekit/bal_math.h"

namespace UOMWizards {

// Plain values that the setters store without checking them. The two ratios are separate fields:
// the constructor derives the double from the exact one, but later changes to either do not reach
// the other.
class UOMUnitData {
  public:
    // Each flag is a bit of its own, so one unit can be the default for several uses: purchase and
    // shipping together are 5.
    enum DefaultFlag : int { defaultPurchase = 1, defaultSales = 2, defaultShipping = 4 };

    UOMUnitData() = default;
    UOMUnitData(unsigned char selected, const Util::TString& name,
                const Util::TString& abbreviation, const BalType& ratio)
        : m_selected(selected),
          m_name(name),
          m_abbreviation(abbreviation),
          m_ratio(ratio),
          m_doubleRatio(Bal2Double(ratio)) {}

    // Whether the unit is to be made.
    unsigned char GetSelected() const { return m_selected; }
    // Like the other setters that return a ResultCode, this one always reports ok, because Set
    // only assigns.
    ResultCode SetSelected(unsigned char selected) { return Set(m_selected, selected); }
    const Util::TString& GetName() const { return m_name; }
    ResultCode SetName(const Util::TString& name) { return Set(m_name, name); }
    const Util::TString& GetAbbreviation() const { return m_abbreviation; }
    ResultCode SetAbbreviation(const Util::TString& text) { return Set(m_abbreviation, text); }
    // In base units of its set.
    const BalType& GetRatio() const { return m_ratio; }
    // Leaves m_doubleRatio as it is; whoever needs both to agree also calls SetDoubleRatio.
    ResultCode SetRatio(const BalType& ratio) { return Set(m_ratio, ratio); }
    // Of a standard unit: its size beside the others of its type, not rounded.
    double GetDoubleRatio() const { return m_doubleRatio; }
    void SetDoubleRatio(double ratio) { m_doubleRatio = ratio; }

    int GetDefaultFlags() const { return m_defaults; }
    // Replaces all the flags at once, whereas the MakeDefault methods add one and keep the rest: 1
    // followed by MakeDefaultSales gives 3.
    void SetDefaultFlags(int flags) { m_defaults = flags; }
    bool IsADefault() const { return m_defaults != 0; }
    bool IsDefaultPurchase() const { return m_defaults & defaultPurchase; }
    bool IsDefaultSales() const { return m_defaults & defaultSales; }
    bool IsDefaultShipping() const { return m_defaults & defaultShipping; }
    void MakeDefaultPurchase() { m_defaults |= defaultPurchase; }
    void MakeDefaultSales() { m_defaults |= defaultSales; }
    void MakeDefaultShipping() { m_defaults |= defaultShipping; }
    void ClearDefaults() { m_defaults = 0; }

    bool NamesEqual(const Util::TString& name) const { return IsSameUnitText(m_name, name); }
    bool AbbreviationsEqual(const Util::TString& abbreviation) const {
        return IsSameUnitText(m_abbreviation, abbreviation);
    }
    // Only name and abbreviation count; units that differ in ratio, selection or defaults are
    // still equal.
    bool Equals(const UOMUnitData& other) const {
        return NamesEqual(other.m_name) && AbbreviationsEqual(other.m_abbreviation);
    }
    // A null pointer equals no unit, so callers may pass one.
    bool Equals(const UOMUnitData* other) const { return other && Equals(*other); }

  private:
    template <class T>
    static ResultCode Set(T& member, const T& value) {
        member = value;
        return Result::ok;
    }

    // Holds a truth value in a byte, matching the type that GetSelected and SetSelected use.
    unsigned char m_selected = false;
    Util::TString m_name, m_abbreviation;
    BalType m_ratio = kUnitRatioOneLimit;
    double m_doubleRatio = 1;
    int m_defaults = 0;
};

}  // namespace UOMWizards
