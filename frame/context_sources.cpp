/*
 * Answers a handful of named values about the lists of the open company file, each worked out at
 * the moment of the question. InitComponent creates the one instance of a source and registers its
 * names with the context manager, which can then ask GetValue. A snapshot notification goes
 * another way: LogTrackingInfo walks the keys, asks the same GetValue and sends each answer to the
 * tracking service. UninitComponent withdraws the instance and deletes it.
 */
#include "frame/context_sources.h"

#include <memory>
#include <utility>

#include "frame/proxies.h"
#include "frame/registry.h"
#include "platform/basekit/resource_manager.h"
#include "platform/basekit/system_objects.h"
#include "platform/choicebook/prefs.h"
#include "platform/rollbook/session.h"
#include "platform/rollbook/sql_elf_list.h"

namespace {

constexpr int listValuesEvent = 205;
constexpr short itemTypeField = 5, inventoryPart = 1, creditCardView = 7;

constexpr const char* listsRegistered[] = {"EDList.NameCount", "EDList.ItemCount",
                                           "EDList.InventoryItemTypeCount",
                                           "EDList.IsClassesEnabled"};
constexpr const char* listsKeys[] = {"EDList.ItemCount", "EDList.NameCount",
                                     "EDList.InventoryItemTypeCount", "EDList.IsClassesEnabled"};
// One pattern is registered instead of the key, so GetValue has to turn away the names that it
// doesn't know.
constexpr const char* accountsRegistered[] = {"OVlists.*"};
constexpr const char* accountsKeys[] = {"OVlists.IsThereACreditCardAccount"};

ACM::IAppContextManager* GetContextManager() {
    return Util::SystemObjectRegistrar::Find<ACM::IAppContextManager>("ACM::IAppContextManager");
}

int CountInventoryItems() {
    constexpr int itemDictionary = 7;
    auto ofType = std::make_unique<CORFilter>(1, SQLElfList::combinedField, itemDictionary);
    ofType->Add(std::make_unique<CShortFilter>(1, itemTypeField, inventoryPart));
    CFilterBag bag(ElDictGetComponent(GetItemListPtr()));
    bag.Add(std::move(ofType));
    ElfListType items(GetItemListPtr(), 0, std::move(bag));
    FillElfListElements(items);
    return static_cast<int>(items.m_elements.size());
}

bool HasCreditCardAccount() {
    const auto account = EdListInstantiateClass(GetAccntListPtr(), 0, featurePlain);
    // The first account in the view decides, and the rest isn't walked. Without an element to read
    // into, the answer is no.
    return account &&
           EdListViewIter(GetAccntListPtr(), creditCardView, withoutHidden, account.get()).First();
}

Util::Status Unknown() {
    constexpr int unknownValue = -5100;
    const Util::Status status(unknownValue, "Unknown Value");
    Util::LocalOps::ReportStatus(status);
    return status;
}

}  // namespace

const std::span<const char* const> ListsCDS::keys(listsKeys);
const std::span<const char* const> ListsCDS::registered(listsRegistered);
const std::span<const char* const> OVlistsCDS::keys(accountsKeys);
const std::span<const char* const> OVlistsCDS::registered(accountsRegistered);

template <class Source>
void ListContextSource<Source>::InitComponent() {
    if (instance) return;
    // Set before the manager is looked up, so GetInstance answers the source even where there is
    // no manager.
    instance = new Source;
    ACM::IAppContextManager* manager = GetContextManager();
    if (!manager) return;
    for (const char* key : Source::registered) {
        Util::Status status;
        manager->Register(status, key, instance);
    }
}

template <class Source>
void ListContextSource<Source>::UninitComponent() {
    ACM::IAppContextManager* manager = GetContextManager();
    // The manager has to let go of the pointer before the object behind it is deleted.
    if (manager && instance) manager->Withdraw(instance);
    // Leaves null behind: a second call deletes nothing, and InitComponent can create a new
    // source.
    delete std::exchange(instance, nullptr);
}

template <class Source>
void ListContextSource<Source>::OnNotify(const CNotifyTracking* tracking) {
    TrackingServiceInterface* service = GetTrackingService();
    if (service && service->IsEventEnabled(listValuesEvent) &&
        tracking->m_event == CNotifyTracking::snapshot) {
        LogTrackingInfo();
    }
}

template <class Source>
void ListContextSource<Source>::LogTrackingInfo() {
    for (const char* key : Source::keys) genericTrackingInfo(key);
}

template <class Source>
void ListContextSource<Source>::genericTrackingInfo(const Util::TString& key) {
    TrackingServiceInterface* service = GetTrackingService();
    if (!service) return;
    Util::TString record;
    record.Format("ID=\"%lu\"", service->GetTrackingId());
    Util::Variant value;
    // A value that can't be had still makes an event, with the ID alone. Otherwise, with tracking
    // ID 7 and 42 items, the record is ID="7" EDList.ItemCount="42".
    if (GetValue(key, value).Succeeded()) {
        Util::TString pair;
        pair.Format(" %s=\"%s\"", key.c_str(), value.GetString().c_str());
        record += pair;
    }
    service->LogEvent(listValuesEvent, record.c_str(), 0);
}

// The header only declares these members, so both sources have to be instantiated here for other
// files to link.
template class ListContextSource<ListsCDS>;
template class ListContextSource<OVlistsCDS>;

Util::Status ListsCDS::GetValue(const Util::TString& key, Util::Variant& value) {
    // A failure is only logged, and the value is then answered from the lists as they are.
    EdListTakeOverChanges().LogFailure();
    if (key == "EDList.ItemCount") {
        value = GetItemListPtr()->GetTotUsed();
    } else if (key == "EDList.NameCount") {
        value = GetNameListPtr()->GetTotUsed();
    } else if (key == "EDList.InventoryItemTypeCount") {
        value = CountInventoryItems();
    } else if (key == "EDList.IsClassesEnabled") {
        const PrefsTag* preferences = PrefGetPrefHandleRef();
        value = preferences && preferences->GetUseClasses();
    } else {
        return Unknown();
    }
    return {};
}

Util::Status OVlistsCDS::GetValue(const Util::TString& key, Util::Variant& value) {
    // Unknown names leave before changes are taken over, so they don't touch the lists.
    if (!(key == "OVlists.IsThereACreditCardAccount")) return Unknown();
    EdListTakeOverChanges().LogFailure();
    value = static_cast<int>(HasCreditCardAccount());
    return {};
}
