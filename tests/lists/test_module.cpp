// The library as a module: start and end, the values it gives to others, and look-ups by name.
#include "frame/context_sources.h"
#include "frame/lookups.h"
#include "platform/basekit/resources.h"
#include "platform/basekit/system_objects.h"
#include "platform/choicebook/prefs.h"
#include "platform/entrymill/name_account_association.h"
#include "platform/rollbook/notifications.h"
#include "tests/lists/lists.h"

class ModuleTest : public ListTest {};

TEST_F(ModuleTest, KeepsTheHandleThatItWasFirstLoadedWith) {
    const HINSTANCE handle = GetOVListsInstance();
    ASSERT_NE(handle, nullptr);
    static const EmbeddedFile noFiles[] = {{}};
    ResourceModule other(noFiles);
    EXPECT_EQ(DllMain(&other, 1, nullptr), 1);
    EXPECT_EQ(GetOVListsInstance(), handle);
    DllMain(&other, 0, nullptr);
}

TEST_F(ModuleTest, ForgetsTheAccountsOfNamesThatAreGone) {
    // Names aren't built yet; any element can stand for one in the notification.
    CShip stand(Add("UPS"), featurePlain);
    const auto countAfter = [&](EdListNotifyMsg kind, EdListTag* list) {
        NameAccountAssociationTable::TheTable table;
        EXPECT_OK(table.DeleteByName(0, stand.GetRecNum(), nullptr));
        EXPECT_OK(table.AddElement({0, stand.GetRecNum(), stand.GetRecNum(), 0}, nullptr));
        CNotify<CNotifyDataEdListElement>::NotifyAll({kind, list, &stand});
        EXPECT_OK(table.LoadByName(0, stand.GetRecNum(), nullptr));
        return table.NumberInCollection();
    };
    OVListsInitMod();
    OVListsInitMod();
    EXPECT_EQ(countAfter(elementDeleted, GetNameListPtr()), 0);
    EXPECT_EQ(countAfter(elementChanged, GetNameListPtr()), 1);
    EXPECT_EQ(countAfter(elementDeleted, GetItemListPtr()), 1);
    EXPECT_EQ(countAfter(elementChanged, GetAccntListPtr()), 1);
    EXPECT_EQ(countAfter(elementDeleted, GetAccntListPtr()), 0);
    stand.SetIsHidden(true, CBFunctor0());
    EXPECT_EQ(countAfter(elementChanged, GetAccntListPtr()), 0);
    OVListsTermMod();
    EXPECT_EQ(countAfter(elementDeleted, GetNameListPtr()), 1);
}

TEST_F(ModuleTest, DescribesItsListsToTheApplication) {
    AppContextManager manager;
    Util::SystemObjectRegistrar::Register<ACM::IAppContextManager>("ACM::IAppContextManager",
                                                                   &manager);
    ListsCDS::InitComponent();
    OVlistsCDS::InitComponent();
    PrefGetPrefHandleRef()->SetUseClasses(true);
    const struct {
        const char* key;
        const char* value;
    } cases[] = {
        {"EDList.NameCount", "0"},
        {"EDList.InventoryItemTypeCount", "0"},
        {"EDList.IsClassesEnabled", "true"},
        {"OVlists.IsThereACreditCardAccount", "0"},
    };
    for (const auto& c : cases) {
        Util::Variant value;
        EXPECT_TRUE(manager.GetValue(c.key, value).Succeeded()) << c.key;
        EXPECT_EQ(value.GetString(), c.value) << c.key;
    }
    Util::Variant value;
    EXPECT_EQ(manager.GetValue("OVlists.Other", value).GetCode(), -5100);

    struct Service : TrackingServiceInterface {
        std::vector<std::string> events;
        bool IsEventEnabled(int event) override { return event == 205; }
        void LogEvent(int, const char* text, int) override { events.push_back(text); }
        unsigned long GetTrackingId() override { return 17; }
    } service;
    SetTrackingService(&service);
    CNotify<CNotifyTracking>::NotifyAll({4});
    EXPECT_TRUE(service.events.empty());
    CNotify<CNotifyTracking>::NotifyAll({CNotifyTracking::snapshot});
    ASSERT_EQ(service.events.size(), 5u);
    EXPECT_EQ(service.events[0], "ID=\"17\" EDList.ItemCount=\"0\"");
    SetTrackingService(nullptr);
    ListsCDS::UninitComponent();
    OVlistsCDS::UninitComponent();
    EXPECT_TRUE(manager.GetValue("EDList.NameCount", value).Failed());
    Util::SystemObjectRegistrar::Register<ACM::IAppContextManager>("ACM::IAppContextManager",
                                                                   nullptr);
}

TEST_F(ModuleTest, LooksUpNothingAsAnEmptyText) {
    for (auto* lookUp : {OVQAPEX_AccntListGetTypeString, OVQAPEX_ItemListGetTypeString,
                         OVQAPEX_ItemListGetLongDescription, OVQAPEX_ItemListGetShortDescription}) {
        char text[8] = "before";
        lookUp("Nobody", text);
        EXPECT_STREQ(text, "");
    }
}
