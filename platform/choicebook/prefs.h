// The preferences of the open company file. Each is a named value in the file; a preference that
// was never set has the value of a new company.
//
// To change preferences: copy the current ones, set values on the current ones, write them with
// PrefsWriteAll and broadcast CNotifyDataPrefsChanged with both.
#pragma once

#include <map>
#include <set>
#include <string>
#include <string_view>

#include "platform/basekit/status.h"
#include "platform/rollbook/element_ref.h"

class PrefsTag {
  public:
    bool GetSalesTaxEnabled() const { return GetNumber("SalesTaxEnabled") != 0; }
    void SetSalesTaxEnabled(bool on) { SetNumber("SalesTaxEnabled", on); }
    bool GetUseClasses() const { return GetNumber("UseClasses") != 0; }
    void SetUseClasses(bool on) { SetNumber("UseClasses", on); }

    bool GetUseMultiCurrency() const { return GetNumber("UseMultiCurrency") != 0; }
    void SetUseMultiCurrency(bool on) { SetNumber("UseMultiCurrency", on); }
    // Whether Enter moves on to the next field.
    bool GetCrIsTab() const { return GetNumber("CrIsTab") != 0; }
    void SetCrIsTab(bool on) { SetNumber("CrIsTab", on); }

    // How the windows of lists with levels show them: 1 as a tree, 0 all names in one row.
    int GetProjList() const { return GetNumber("ProjList", 1); }
    void SetProjList(int view) { SetNumber("ProjList", view); }
    int GetCTypeList() const { return GetNumber("CTypeList", 1); }
    void SetCTypeList(int view) { SetNumber("CTypeList", view); }
    int GetVTypeList() const { return GetNumber("VTypeList", 1); }
    void SetVTypeList(int view) { SetNumber("VTypeList", view); }

    // A preference that names a list element is not valid when none is chosen.
    ElementRef GetDefaultShipMeth() const {
        return ElementRef(OvEnumerations::EL_SHIP, GetNumber("DefaultShipMeth"));
    }
    void SetDefaultShipMeth(const ElementRef& ship) {
        SetNumber("DefaultShipMeth", ship.GetRecNum());
    }
    ElementRef GetHomeCurrency() const {
        return ElementRef(OvEnumerations::EL_CURRENCY, GetNumber("HomeCurrency"));
    }
    void SetHomeCurrency(const ElementRef& currency) {
        SetNumber("HomeCurrency", currency.GetRecNum());
    }

    bool operator==(const PrefsTag& other) const { return m_values == other.m_values; }

  private:
    friend Util::Status PrefsReadAll();
    friend Util::Status PrefsWriteAll(int kind);

    int GetNumber(std::string_view name, int initial = 0) const;
    void SetNumber(std::string_view name, int value);

    // Texts, as the file holds them.
    std::map<std::string, std::string, std::less<>> m_values;
    std::set<std::string> m_changed;  // since they were last written
};

// The current preferences; null while no company file is open. The reference stays valid and
// follows the open file.
PrefsTag*& PrefGetPrefHandleRef();

// Reads the preferences of the company file that has just been opened, or those that another user
// has changed meanwhile; in that case the change is broadcast. What was changed here and is not
// written yet stays.
Util::Status PrefsReadAll();
// Writes the preferences that were changed here. Kind 2: the company's.
Util::Status PrefsWriteAll(int kind = 2);
// Forgets the preferences of a company file that is being closed.
void PrefsClose();

struct CNotifyDataPrefsChanged {
    const PrefsTag* m_hOldPrefs;
    const PrefsTag* m_hNewPrefs;
};
