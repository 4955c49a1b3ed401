/*
 * Shows or hides sections of the application according to the inventory preferences. Two tables
 * describe named switches, each with a test on the preferences and the sections that depend on it;
 * Register makes the switches known and ties the sections to them, and Update sets their states.
 * Two subscribers drive this through the manager singletons: opening a company file registers and
 * updates, a change of preferences updates, and closing destroys the manager. The tables are
 * static and outlive the managers, so the ids from registration are still there when the next file
 * is opened.
 */
#include "lists/sites/inventory_constrictors.h"

#include <memory>
#include <span>

#include "platform/choicebook/prefs.h"
#include "platform/commandhub/constrictors.h"
#include "platform/hostframe/notifications.h"
#include "platform/toolbench/kill_switch.h"
#include "platform/toolbench/notify.h"

namespace {

// One switch. The test is a plain function pointer, so the lambdas in the tables can't capture
// anything and must work from the preferences alone.
struct Constrictor {
    const char* name;
    const char* onText;
    const char* offText;
    bool (*isOn)(const PrefsTag& preferences);
    // The sections that are shown while it is on, and while it is off.
    std::vector<int> whileOn, whileOff = {};
    AConstrictorManager::Id id = 0;  // once this library has registered it
};

// A report can be disabled apart from the company's preferences; the tests below ask for both.
bool IsSwitchedOn(const char* report) {
    return KillSwitchHelper::getInstance()->IsFeatureEnabled("InventoryEnhancements", report);
}

Constrictor tracking[] = {
    {"SerialNumberConstrictor",
     "Serial numbers are tracked.",
     "Serial numbers are not tracked.",
     [](const PrefsTag& preferences) { return preferences.GetSerialNumberTracking(); },
     {3037, 3039, 3041}},
    {"LotNumberConstrictor",
     "Lot numbers are tracked.",
     "Lot numbers are not tracked.",
     [](const PrefsTag& preferences) { return preferences.GetLotNumberTracking(); },
     {3035, 3043, 3045}},
    {"ExpirationDateConstrictor",
     "Expiration dates are reported.",
     "Expiration dates are not reported.",
     [](const PrefsTag& preferences) {
         // All three must hold: the feature is available, its report is switched on, and the
         // company tracks expiration dates.
         return preferences.IsExpirationDateFeatureEnabled() &&
                IsSwitchedOn("EnableExpirationStatusReport") &&
                preferences.GetExpirationDateTracking();
     },
     {1129}},
    {"StockByLotReportConstrictor",
     "Stock is reported by lot number.",
     "Stock is not reported by lot number.",
     [](const PrefsTag& preferences) {
         return IsSwitchedOn("EnableLotNumberStockReport") && preferences.GetLotNumberTracking();
     },
     {1133}},
};

// Here sections may also depend on a switch being off: 5567 is shown with inventory turned on, 28
// in its place with inventory turned off. The last entry has no sections, so only its state is
// kept.
Constrictor advanced[] = {
    {"AdvancedInventory",
     "Inventory is turned on.",
     "Inventory is not turned on.",
     [](const PrefsTag& preferences) { return preferences.GetInventory(); },
     {5567},
     {28}},
    {"AdvancedInventoryFeatures",
     "Anvanced Inventory features are turned on.",
     "Advanced Inventory features are not turned on.",
     [](const PrefsTag& preferences) {
         return preferences.IsAnyAdvancedInventoryFeatureTurnedOn();
     },
     {},
     {2723}},
    {"EnhancedInventoryReceiving",
     "Items are received apart from their bills.",
     "Items are received with their bills.",
     [](const PrefsTag& preferences) { return preferences.GetEnhancedInventoryReceiving(); },
     {}},
};

// Without preferences all are off.
void Update(std::span<const Constrictor> constrictors, const PrefsTag* preferences) {
    for (const Constrictor& each : constrictors) {
        // The null test comes first, so `isOn` isn't called without preferences, and the state
        // becomes false.
        GetOVConstrictorManager().SetState(each.name, each.id,
                                           preferences && each.isOn(*preferences));
    }
}

// Can be called repeatedly, as happens at start and again for each company file. Switches that the
// manager knows are skipped, so their sections aren't attached twice.
void Register(std::span<Constrictor> constrictors) {
    AConstrictorManager& manager = GetOVConstrictorManager();
    for (Constrictor& each : constrictors) {
        if (AConstrictorManager::Id known = 0; manager.Find(each.name, known)) continue;
        // The id is kept in the table because Update needs it for SetState; hence the span is not
        // const here.
        each.id = manager.Register(each.name, each.onText, each.offText);
        for (const int section : each.whileOn) {
            SetConstrictor(FindSectionByWellKnownID(section), each.name, visibilityDomain);
        }
        // A section for the off state is tied to the same name with the negation in front, so one
        // switch serves both lists and no second one is registered.
        const std::string negated = std::string(AConstrictorManager::negation) + each.name;
        for (const int section : each.whileOff) {
            SetConstrictor(FindSectionByWellKnownID(section), negated, visibilityDomain);
        }
    }
    // Runs for known switches too, which brings their states in line with the file that has just
    // been opened.
    Update(constrictors, PrefGetPrefHandle());
}

// One holder for each manager type, so the two singletons share the code but not the object.
template <class Manager>
std::unique_ptr<Manager> instance;

template <class Manager>
Manager* MakeInstance() {
    // Made on first use, and again on the first use after Destroy has emptied the holder.
    if (!instance<Manager>) instance<Manager> = std::make_unique<Manager>();
    return instance<Manager>.get();
}

class SerialOrLotNumberCompFileSubscriber final : CNotify<CNotifyDataOpenSystem>,
                                                  CNotify<CNotifySystemClosingDataSaved>,
                                                  CNotify<NotifyPrefChanged> {
    using Manager = SerialOrLotNumberConstrictorManager;

    void OnNotify(const CNotifyDataOpenSystem*) override {
        Manager::GetInstance()->SetSerialOrLotNumberConstrictor();
    }
    void OnNotify(const CNotifySystemClosingDataSaved*) override {
        Manager::GetInstance()->Destroy();
    }
    // Updates on any change of preferences, without asking for its kind.
    void OnNotify(const NotifyPrefChanged*) override {
        Manager::GetInstance()->UpdateSerialOrLotNumberConstrictor();
    }
} trackingSubscriber;

class AICompFileSubscriber final : CNotify<CNotifyInitMod>,
                                   CNotify<CNotifyDataOpenSystem>,
                                   CNotify<CNotifySystemClosingDataSaved>,
                                   CNotify<NotifyPrefChanged> {
    using Manager = AIConstrictorManager;

    // Registers already when the module starts, before a company file is opened. The later call on
    // opening finds the switches known and just updates them.
    void OnNotify(const CNotifyInitMod*) override { Manager::GetInstance()->SetAIConstrictor(); }
    void OnNotify(const CNotifyDataOpenSystem*) override {
        Manager::GetInstance()->SetAIConstrictor();
    }
    void OnNotify(const CNotifySystemClosingDataSaved*) override {
        Manager::GetInstance()->Destroy();
    }
    void OnNotify(const NotifyPrefChanged* change) override {
        const int kind = change->GetPrefChangeType();
        // Other kinds of change are ignored, so a preference tested in `advanced` must belong to
        // one of these two to take effect at once.
        if (kind == companyPrefsChanged || kind == inventoryPrefsChanged) {
            Manager::GetInstance()->UpdateAIConstrictor();
        }
    }
} advancedSubscriber;

}  // namespace

SerialOrLotNumberConstrictorManager* SerialOrLotNumberConstrictorManager::GetInstance() {
    return MakeInstance<SerialOrLotNumberConstrictorManager>();
}

void SerialOrLotNumberConstrictorManager::Destroy() {
    instance<SerialOrLotNumberConstrictorManager>.reset();
}

void SerialOrLotNumberConstrictorManager::SetSerialOrLotNumberConstrictor() { Register(tracking); }

void SerialOrLotNumberConstrictorManager::UpdateSerialOrLotNumberConstrictor() {
    Update(tracking, PrefGetPrefHandle());
}

AIConstrictorManager* AIConstrictorManager::GetInstance() {
    return MakeInstance<AIConstrictorManager>();
}

void AIConstrictorManager::Destroy() {
    // Turns the switches off before the manager goes, so that sections depending on them don't
    // keep the state of the closed company. Those shown in the off state, such as 28, apply from
    // then on.
    Update(advanced, nullptr);
    instance<AIConstrictorManager>.reset();
}

void AIConstrictorManager::SetAIConstrictor() { Register(advanced); }

void AIConstrictorManager::UpdateAIConstrictor() { Update(advanced, PrefGetPrefHandle()); }
