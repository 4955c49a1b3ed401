// The library as a module: start and end, the values it gives to others, and look-ups by name.
#include "frame/context_sources.h"
#include "frame/lookups.h"
#include "lists/accounts/el_caccnt.h"
#include "lists/names/el_cname.h"
#include "platform/basekit/resources.h"
#include "platform/basekit/system_objects.h"
#include "platform/choicebook/prefs.h"
#include "platform/confirmkit/confirm.h"
#include "platform/entrymill/name_account_association.h"
#include "platform/entrymill/transactions.h"
#include "platform/hostframe/global_values.h"
#include "platform/hostframe/notifications.h"
#include "platform/rollbook/actions.h"
#include "platform/rollbook/notifications.h"
#include "tests/lists/lists.h"

// Checks the library from the outside, as the application and the engine use it. The tests start
// and end its modules and watch how they react to notifications about names, accounts and files,
// then ask for its values through the context manager and its look-up functions. Much of this
// state is global: the module handle, the value cache, the registered manager and the tracking
// service. Tests that set such state put it back themselves, and the components have to be
// initialized after the manager is registered.
class ModuleTest : public ListTest {};

TEST_F(ModuleTest, KeepsTheHandleThatItWasFirstLoadedWith) {
    const HINSTANCE handle = GetOVListsInstance();
    ASSERT_NE(handle, nullptr);
    static const EmbeddedFile noFiles[] = {{}};
    ResourceModule other(noFiles);
    // 1 and 0 are the attach and detach reasons of DllMain. A second attach succeeds but mustn't
    // replace the handle, and other is detached before it goes out of scope.
    EXPECT_EQ(DllMain(&other, 1, nullptr), 1);
    EXPECT_EQ(GetOVListsInstance(), handle);
    DllMain(&other, 0, nullptr);
}

TEST_F(ModuleTest, ForgetsWhichAccountsWentWithANameWhenEitherIsGone) {
    using Change = std::function<bool(CName&, CAccnt&)>;
    // Makes an expense account and a vendor that prefills it, applies the change and returns how
    // many associations the vendor has left. The number runs on from call to call, giving "No. 1",
    // "No. 2" and so on, because the pairs share one file.
    auto count = [number = 0](const Change& change) mutable {
        const std::string name = "No. " + std::to_string(++number);
        CAccnt account(0, featurePlain);
        account.SetType(OvEnumerations::ACCNT_EXPENSE, CBFunctor0());
        account.SetName(name.c_str(), CBFunctor0());
        EXPECT_EQ(account.Save(), Result::ok);
        CName vendor(0, featurePlain);
        vendor.SetType(OvEnumerations::NAME_VENDOR);
        vendor.SetName(name.c_str(), CBFunctor0());
        vendor.SetPrefillAccount1(account);
        EXPECT_EQ(vendor.Save(), Result::ok);
        // Both are taken before the change, which may delete the vendor.
        const short view = vendor.GetView();
        const int recNum = vendor.GetRecNum();

        EXPECT_TRUE(change(vendor, account));
        NameAccountAssociationTable::TheTable table;
        EXPECT_OK(table.LoadByName(view, recNum, nullptr));
        return table.NumberInCollection();
    };
    const auto rename = [](CAbstractEdListElement& element) {
        element.SetName("Another", CBFunctor0());
        return element.Save() == Result::ok;
    };
    const Change hideAccount = [](CName&, CAccnt& account) {
        account.SetIsHidden(true, CBFunctor0());
        return account.Save() == Result::ok;
    };
    OVListsInitMod();
    // Starting twice mustn't add up: the single OVListsTermMod below has to be enough to end it.
    OVListsInitMod();
    EXPECT_EQ(count([&](CName& name, CAccnt& account) { return rename(name) && rename(account); }),
              1);
    EXPECT_EQ(count([](CName& name, CAccnt&) { return name.DeleteElement(); }), 0);
    EXPECT_EQ(count([](CName&, CAccnt& account) { return account.DeleteElement(); }), 0);
    EXPECT_EQ(count(hideAccount), 0);
    // A merge hands the association on, so one remains instead of none, and the vendor read afresh
    // prefills the survivor.
    const Change mergeAccounts = [&](CName& vendor, CAccnt& account) {
        CAccnt survivor(0, featurePlain);
        survivor.SetType(OvEnumerations::ACCNT_EXPENSE, CBFunctor0());
        survivor.SetName("Survivor", CBFunctor0());
        EXPECT_EQ(survivor.Save(), Result::ok);
        person.clicks = {"&Yes"};
        EXPECT_EQ(EdListDoMerge(account.GetList(), 0, &account, &survivor, mergeSameName),
                  Result::ok);
        return CName(vendor.GetRecNum(), featurePlain).GetPrefillAccount1() == survivor;
    };
    EXPECT_EQ(count(mergeAccounts), 1);
    OVListsTermMod();
    // After the end nothing reacts any more: hiding the account left 0 before and now leaves 1.
    EXPECT_EQ(count(hideAccount), 1);
}

TEST_F(ModuleTest, NothingOfAFileThatCantBeOpenedIsTakenForTheNextOnes) {
    // Leaves a value behind while the file is being furnished, as the lists leave what they read.
    struct Reader : CNotify<CNotifyDataEdListElement> {
        void OnNotify(const CNotifyDataEdListElement*) override {
            CGlobalValueCache::GetCache()->Set("read", 1);
        }
    };
    {
        // Both objects live only in this block, so the reopening that follows can commit and sets
        // no value by itself. A 1 in the cache could then only come from the failed file.
        const Reader reader;
        const FailingCommits failing;
        ASSERT_TRUE(CreateCompany(folder / "other.ovw", "Ann").Failed());
    }
    Reopen();
    EXPECT_EQ(CGlobalValueCache::GetCache()->GetNumber("read"), 0);

    struct Closings : CNotify<CNotifyDataSystemClosed> {
        void OnNotify(const CNotifyDataSystemClosed*) override { ++count; }
        int count = 0;
    };
    // With version 1 and a single byte as the record in old_records, the next opening fails.
    SetVersion(1);
    ASSERT_OK(Db().Execute("INSERT INTO old_records (list, recnum, bytes) VALUES (11, 1, x'ff')"));
    CloseCompany();
    // Made after CloseCompany, so the one closing it counts is that of the failed opening.
    const Closings closings;
    ASSERT_TRUE(OpenCompany(path, "Ann").Failed());
    EXPECT_EQ(closings.count, 1);
}

TEST_F(ModuleTest, EachListTellsTheEngineWhatItsElementsAreLike) {
    using namespace OvEnumerations;
    using Element = CAbstractEdListElement;
    const struct {
        // A list that stands in neither yes nor no isn't tested for that question. The answers are
        // independent: EL_UNIT, for example, has parts, yet it can't be moved anywhere.
        const char* question;
        bool (*ask)(Element&);
        std::vector<EdListTypeType> yes, no;
    } cases[] = {
        {"has attributes",
         [](Element& element) { return element.ContainAttributes(); },
         {EL_ACCNT, EL_ATTRIBUTE_DEF, EL_CLASS, EL_CUSTOM_STYLE, EL_ITEM, EL_MEMO, EL_NAME,
          EL_SALES_REP, EL_SHIP, EL_TERM, EL_VEHICLE},
         {EL_SITE, EL_UNIT, EL_WORKERS_COMP_CODE}},
        {"is verified",
         [](Element& element) { return element.ListNeedsToBeVerified(); },
         {EL_ACCNT, EL_PAYITEM, EL_CATEGORY, EL_CLASS, EL_CUSTOMER_TYPE, EL_CUSTOM_STYLE, EL_ITEM,
          EL_ITEM_SITE, EL_MTRANS, EL_MEMRPT, EL_NAME, EL_PAYMENT_TEMPLATE, EL_SALES_REP, EL_SITE,
          EL_UNIT, EL_VENDOR_TYPE},
         {EL_TODO}},
        {"moves anywhere",
         [](Element& element) { return element.CanMoveElement() == moveAnywhere; },
         {EL_ACCNT, EL_CLASS, EL_CUSTOMER_TYPE, EL_MTRANS, EL_MEMRPT, EL_SITE, EL_VENDOR_TYPE},
         {EL_UNIT}},
        {"has parts",
         [](Element& element) {
             long reason = 0;
             return element.CanElementHaveSubs(reason);
         },
         {EL_CLASS, EL_CUSTOMER_TYPE, EL_MTRANS, EL_MEMRPT, EL_SITE, EL_UNIT, EL_VENDOR_TYPE},
         {EL_TERM}},
        {"is duplicated",
         [](Element& element) { return element.IsOkDuplicate(); },
         {EL_ITEM, EL_PRICE_RULE},
         {EL_ACCNT, EL_CLASS, EL_NAME, EL_SALES_TAX_CODE, EL_SITE, EL_VEHICLE}},
        {"is looked for in headers",
         [](Element& element) {
             MasterType header;
             return element.UsedInMaster(&header);
         },
         {EL_CURRENCY, EL_PAY_SCHEDULE},
         {EL_NAME, EL_VEHICLE}},
        {"is looked for in lines",
         [](Element& element) {
             TargType line;
             return element.UsedInTarg(&line);
         },
         {EL_WORKERS_COMP_CODE},
         {}},
    };
    for (const auto& c : cases) {
        // Asks a new element with record number 0, so the file needs no elements for this.
        const auto ask = [&](EdListTypeType list) {
            return c.ask(*EdListInstantiateClass(EdListTypeToList(list), 0, featurePlain));
        };
        for (const EdListTypeType list : c.yes) EXPECT_TRUE(ask(list)) << list << " " << c.question;
        for (const EdListTypeType list : c.no) EXPECT_FALSE(ask(list)) << list << " " << c.question;
    }
}

TEST_F(ModuleTest, DescribesItsListsToTheApplication) {
    AppContextManager manager;
    // Registered before the components start. Their values can be had from the manager until
    // UninitComponent, after which the same question fails.
    Util::SystemObjectRegistrar::Register<ACM::IAppContextManager>("ACM::IAppContextManager",
                                                                   &manager);
    ListsCDS::InitComponent();
    OVlistsCDS::InitComponent();
    // This is what makes EDList.IsClassesEnabled answer "true" below.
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
        // Only event 205 is wanted. LogEvent keeps nothing but the text, in which the tracking id
        // 17 turns up again.
        bool IsEventEnabled(int event) override { return event == 205; }
        void LogEvent(int, const char* text, int) override { events.push_back(text); }
        unsigned long GetTrackingId() override { return 17; }
    } service;
    SetTrackingService(&service);
    // A notification with 4 logs nothing, while the snapshot gives five events.
    CNotify<CNotifyTracking>::NotifyAll({4});
    EXPECT_TRUE(service.events.empty());
    CNotify<CNotifyTracking>::NotifyAll({CNotifyTracking::snapshot});
    ASSERT_EQ(service.events.size(), 5u);
    EXPECT_EQ(service.events[0], "ID=\"17\" EDList.ItemCount=\"0\"");
    // The service and the manager are locals, so the places that point to them are cleared before
    // the test ends.
    SetTrackingService(nullptr);
    ListsCDS::UninitComponent();
    OVlistsCDS::UninitComponent();
    EXPECT_TRUE(manager.GetValue("EDList.NameCount", value).Failed());
    Util::SystemObjectRegistrar::Register<ACM::IAppContextManager>("ACM::IAppContextManager",
                                                                   nullptr);
}

TEST_F(ModuleTest, TellsTheApplicationWhatOtherUsersHaveJustAdded) {
    ListsCDS lists;
    const auto countItems = [&] {
        Util::Variant value;
        EXPECT_OK(lists.GetValue("EDList.ItemCount", value));
        return std::string(value.GetString().c_str());
    };
    const auto typeOf = [](const char* item) {
        char text[256];
        OVQAPEX_ItemListGetTypeString(item, text);
        return std::string(text);
    };
    OtherUser ben(path);
    // Writes through the other user's connection, past the lists of this program. The record
    // number doubles as the change number, so the second item carries a higher one than the first.
    const auto add = [&](int recNum, const char* name) {
        EXPECT_OK(ben.database->Execute("INSERT INTO items (recnum, change, name, type) VALUES (" +
                                        std::to_string(recNum) + ", " + std::to_string(recNum) +
                                        ", '" + name + "', 1)"));
    };
    add(1, "Board");
    EXPECT_EQ(countItems(), "1");
    // Added after the items have been counted once, so Nail is found only if what was read before
    // is brought up to date.
    add(2, "Nail");
    EXPECT_EQ(typeOf("Nail"), "Inventory Part");
}

TEST_F(ModuleTest, LooksUpNothingAsAnEmptyText) {
    for (auto* lookUp : {OVQAPEX_AccntListGetTypeString, OVQAPEX_ItemListGetTypeString,
                         OVQAPEX_ItemListGetLongDescription, OVQAPEX_ItemListGetShortDescription}) {
        // Starts out filled, because a look-up that left the buffer alone would go unnoticed with
        // an empty one.
        char text[8] = "before";
        lookUp("Nobody", text);
        EXPECT_STREQ(text, "");
    }
}
