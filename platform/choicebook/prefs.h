// The preferences of the open company file. Each is a named value in the file; a preference that
// was never set has the value of a new company. preferences.def lists them all, and each has a
// getter and a setter here. One that names a list element is not valid when none is chosen.
//
// To change preferences, use PrefsChange.
#pragma once

#include <functional>
#include <map>
#include <memory>
#include <set>
#include <string>
#include <string_view>
#include <vector>

#include "platform/basekit/baltype.h"
#include "platform/basekit/datetype32.h"
#include "platform/basekit/status.h"
#include "platform/rollbook/element_ref.h"

// What the getter answers, and what the setter takes, for each kind of preference.
struct PrefValue {
    using flag = bool;
    using number = int;
    using text = std::string;
    using amount = BalType;
    using date = DateType32;
    using element = ElementRef;
};
struct PrefArgument : PrefValue {
    using text = std::string_view;
    using amount = const BalType&;
    using element = const ElementRef&;
};

struct EmpType;

class PrefsTag {
  public:
#define PREFERENCE(Kind, Name, ...)    \
    PrefValue::Kind Get##Name() const; \
    void Set##Name(PrefArgument::Kind value);
#define PREFERENCES(Kind, Name, ...)           \
    PrefValue::Kind Get##Name(int slot) const; \
    void Set##Name(int slot, PrefArgument::Kind value);
#include "platform/choicebook/preferences.def"

    // Which features the company has.
    bool IsSOPOLinkFeatureEnabled() const { return GetSOPOLinkFeature(); }
    bool IsExpirationDateFeatureEnabled() const { return GetExpirationDateFeature(); }
    bool IsItemProfitabilityEnhancementEnabled() const { return GetItemProfitabilityFeature(); }
    bool CanShowAlternateVendorsUI() const { return GetAlternateVendorsFeature(); }
    bool CanUseAmountsIncludeTax() const {
        return GetSalesTaxEnabled() && GetAmountsIncludeTaxEnabled();
    }
    bool IsSerialLotNumberEnabled() const {
        return GetSerialNumberTracking() || GetLotNumberTracking();
    }
    bool IsAnyAdvancedInventoryFeatureTurnedOn() const;
    // Unless the preference of that name is on.
    bool IsItemCategorisationFeatureEnabled(
        std::string_view offSwitch = "DisableCategoriesFeature") const;

    void IncLocalNextPayrollItemID() { SetLocalNextPayrollItemID(GetLocalNextPayrollItemID() + 1); }
    // What a new employee's payroll data begin with. Both leave out what is a person's own, such as
    // dates and bank accounts.
    void CopyFromEmpTemplate(EmpType& payroll) const;
    void CopyToEmpTemplate(const EmpType& payroll);
    // The administrator is who opened the company file first.
    static bool CurrentUserIsAdminUser();

    // The names of the preferences that name the element.
    std::vector<std::string> FindNaming(const ElementRef& element) const;
    bool Names(const ElementRef& element) const { return !FindNaming(element).empty(); }
    // Puts an element in the place of another one in all preferences.
    void Replace(const ElementRef& element, const ElementRef& replacement);

    // Any preference, by the name that it has in the file and as the file holds it. Nothing is
    // checked; see preference_table.h.
    std::string GetText(std::string_view name) const;
    void SetText(std::string_view name, const std::string& value);
    std::string ReadDBPreferences(std::string_view key) const { return GetText(key); }

    bool operator==(const PrefsTag& other) const { return m_values == other.m_values; }

  private:
    friend Util::Status PrefsReadAll(bool afterRollback);
    friend Util::Status PrefsWriteAll(int kind);

    // Texts, as the file holds them.
    std::map<std::string, std::string, std::less<>> m_values;
    std::set<std::string> m_changed;  // since they were last written
};

// The current preferences; null while no company file is open. The reference stays valid and
// follows the open file.
PrefsTag*& PrefGetPrefHandleRef();
inline PrefsTag* PrefGetPrefHandle() { return PrefGetPrefHandleRef(); }
// Null while no company file is open.
std::unique_ptr<PrefsTag> PrefCreateCopy();

// The accounts and counters of payroll lie among the other preferences.
using CPayrollDynPrefs = PrefsTag;
inline CPayrollDynPrefs* GetPPayrollDynPrefs() { return PrefGetPrefHandleRef(); }

// Reads the preferences of the company file that has just been opened, or those that another user
// has changed meanwhile; in that case the change is broadcast. What was changed here and is not
// written yet stays.
Util::Status PrefsReadAll(bool afterRollback = false);
// Writes the preferences that were changed here. Kind 2: the company's.
Util::Status PrefsWriteAll(int kind = 2);
// Writes a change of the current preferences and tells everybody, or undoes it. It may run twice.
Util::Status PrefsChange(const std::function<void(PrefsTag&)>& change);
// No preference names the account any longer.
Util::Status PrefAccntDeleted(const ElementRef& account);
// Forgets the preferences of a company file that is being closed.
void PrefsClose();

struct CNotifyDataPrefsChanged {
    const PrefsTag* m_hOldPrefs;
    const PrefsTag* m_hNewPrefs;
    // A change that was made here has been taken back.
    bool m_isRolledBack = false;
    // Another user's program has made it, and writes what follows from it.
    bool m_isForeign = false;
};

// The application sends this when one kind of its preferences has changed.
class NotifyPrefChanged {
  public:
    explicit NotifyPrefChanged(int kind) : m_kind(kind) {}
    int GetPrefChangeType() const { return m_kind; }

  private:
    int m_kind;
};
