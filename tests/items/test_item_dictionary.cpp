// The field dictionary of items.
#include "frame/context_sources.h"
#include "lists/customfields/customfielddefs.h"
#include "lists/items/el_ccategory.h"
#include "lists/items/el_item_fields.h"
#include "lists/items/el_item_notifications.h"
#include "lists/pricing/el_cpricelevel.h"
#include "lists/units/el_cunit.h"
#include "lists/units/uomunitdata.h"
#include "platform/basekit/system_objects.h"
#include "platform/rollbook/bucket.h"
#include "platform/rollbook/element_dictionary.h"
#include "platform/rollbook/list_window.h"
#include "tests/stock/site_stock.h"

namespace {

// Puts items into the books and reads them back through the field dictionary, by component and
// field number. Component 1 holds the item's own fields, while custom fields and price levels have
// components of their own. The dictionary is shared: a site chosen for it changes what later reads
// give, until the window that chose it closes or the books are reopened.
class ItemDictionaryTest : public SiteStockTest {
  protected:
    // Joins the texts in the order of wanted, with a bar after each one. An empty field still
    // leaves its bar, so two empty fields give "||" and a missing text cannot go unnoticed.
    std::string Texts(const CItem& item, std::initializer_list<short> wanted) {
        std::string texts;
        for (const short field : wanted) texts += fields.GetText(field, item.GetRecNum()) + '|';
        return texts;
    }
    // The fields of a component by which a person can filter, of those given.
    std::vector<short> Filters(int component, std::vector<short> given) {
        // The criteria list pairs of component and field, because the same field number can occur
        // in several components. Fields without such a pair drop out and the rest keep their
        // order.
        std::erase_if(given, [&](short field) {
            return !std::ranges::count(dictionary.GetCritEntries(),
                                       CElDictionary::Field{component, field});
        });
        return given;
    }
    using Fields = std::vector<short>;

    CElDictionary& dictionary = *GetElDictionary(ItemField::dictionary);
    CElComponent& fields = *dictionary.GetComponent(1);
};

TEST_F(ItemDictionaryTest, StoredFieldsAreReadFromTheRows) {
    // Registering again must not replace the component, or the reference held by the fixture would
    // no longer be the one in the dictionary.
    ASSERT_EQ(RegisterItemDictionaryComponents(), 1);
    EXPECT_EQ(dictionary.GetComponent(1), &fields);
    EXPECT_EQ(fields.GetEntries().size(), 54u);
    for (const DictEntryTag& entry : fields.GetEntries()) {
        EXPECT_NE(fields.GetLabel(entry.field), "") << entry.field;
    }

    const CItem work = AddItem("Work");
    const CItem repair = AddItem("Repair", ITEM_SERVICE, [&](CItem& item) {
        item.SetIsSubItem(true);
        item.SetParent(work);
        item.SetLongDesc("By the hour");
        item.SetSalesPrice(Dollars(30));
        item.SetIsPassedThru(true);
        item.SetCogsAccnt(supplies);
    });
    EXPECT_EQ(Texts(repair, {1, 2, 3, 4, 5, 7, 9, 12, 21, 22, 47}),
              "No|Work|Repair|By the hour|Service|Sales|30.00|Supplies|Yes|No||");
    const CItem check = AddItem("Check", ITEM_PAYMENT, [&](CItem& item) {
        item.SetDepositType(DEPOSIT_TO_ACCOUNT);
        item.SetPostAccnt(bank);
    });
    // Field 21 follows SetIsPassedThru and field 22 the deposit to an account, so the answers are
    // the reverse of those for Repair.
    EXPECT_EQ(Texts(check, {5, 21, 22}), "Payment|No|Yes|");
}

TEST_F(ItemDictionaryTest, QuantitiesAreThoseOfTheSiteThatIsShown) {
    ASSERT_EQ(Change(bolt, [](CItem& item) { item.SetReorderPoint(Units(5)); }), Result::ok);
    const CItem kit = AddItem("Kit", ITEM_ASSEMBLY, [](CItem& item) {
        item.SetAssemblyBuildPoint(Units(2));
        item.SetReorderAssemblyQnty(Units(9));
    });
    Book(bolt, {.quantity = 20, .site = shop});
    Book(bolt, {.view = TVIEW_PURCHORD, .quantity = 12, .site = shop});
    // Field 17 is the reorder point of a part but the build point of an assembly: 5 for the bolt,
    // 2 for the kit. The 9 in field 59 is the kit's reorder quantity.
    EXPECT_EQ(Texts(bolt, {8, 16, 17}) + Texts(kit, {17, 59}), "20|12|5|2|9|");

    // From here on the dictionary answers for the van alone. The bolt has no figures there yet,
    // and the fields are blank, not 0.
    dictionary.SetEdListCrit({.code = van, .records = {}});
    EXPECT_EQ(Texts(bolt, {8, 16, 17, 26, 37, 38, 59}), "|||||||");
    Book(bolt, {.quantity = 4, .site = van});
    CItemSite there = At(bolt, van);
    there.SetReorderLevel(Units(1));
    ASSERT_EQ(there.Save(), Result::ok);
    // The van's reorder level of 1 is shown in place of the item's own 5. Nothing was booked for
    // the nut in the van, so it stays blank.
    EXPECT_EQ(Texts(bolt, {8, 17}) + Texts(nut, {8}), "4|1||");

    // A record in hand has its own figures, except for a site.
    ItemType record;
    record.type = ITEM_INVENTORY;
    record.qtyOnHand = Units(77);
    const auto ofRecord = [&] {
        Bucket bucket;
        fields.GetString(8, dictRawAmount, formatUsual, &record, bolt.GetRecNum(), &bucket);
        return Whole(bucket.Get<BalType>().value());
    };
    EXPECT_EQ(ofRecord(), 4);
    // Reopening the books ends the choice of the van, so the 77 of the record in hand counts again
    // in place of the 4 stored for the site.
    Reopen();
    EXPECT_EQ(ofRecord(), 77);

    const int service = AddItem("Repair").GetRecNum();
    // A field that does not apply still answers by the way it is asked: quantity as text is empty,
    // raw it keeps the kind of an amount. Field 54 has no value of its own, but gives the record
    // number on request.
    EXPECT_EQ(fields.GetValue(8, service).Get<std::string>(), "");
    EXPECT_EQ(fields.GetValue(8, service, 0, formatRaw).GetKind(), FIELD_AMOUNT);
    EXPECT_EQ(fields.GetValue(54, service).GetCount(), 0u);
    EXPECT_EQ(fields.GetValue(54, service, dictRecordNumber).Get<Bucket::RecordNumber>()->recNum,
              service);
}

TEST_F(ItemDictionaryTest, UnitsAndBarcodesAreWorkedOut) {
    Prefer([](PrefsTag& preferences) { preferences.SetUoMFeature(UOM_ADVANCED); });
    // The base unit counts 1 and the box 6 of it. CreateNewUnitSet fills in recNum, with which the
    // set is opened below.
    UOMWizards::UOMUnitData each{true, "each", "ea", Units(1)}, six{true, "box", "bx", Units(6)};
    std::vector<UOMWizards::UOMUnitData*> related{&six};
    int recNum = 0;
    ASSERT_EQ(
        CUnit::CreateNewUnitSet(recNum, "Count", UOM_TYPE_COUNT, each, related, UOM_CREATE_VISIBLE),
        Result::ok);
    CUnit set(recNum, featurePlain);
    // The box is made the unit for sales, found by the name of its set and its own. Of the unit
    // fields read below, only 43 shows the box, and the others stay with the base unit or the name
    // of the set.
    set.SetAreaUnit(UOM_AREA_SALES,
                    EdListStringToItem(GetUnitListPtr(), "Count:box", 0, searchExact));
    ASSERT_EQ(set.Save(), Result::ok);
    const CItem eggs = AddItem("Eggs", ITEM_INVENTORY, [&](CItem& item) {
        item.SetUnitSet(set);
        item.SetBarcodeAfterValidation("EGG-12");
    });
    EXPECT_EQ(Texts(eggs, {39, 40, 41, 43, 55}), "each (ea)|Count|each (ea)|box (bx)|EGG-12|");
    EXPECT_EQ(Texts(bolt, {39, 40, 43}), "|||");
    const Bucket bars = fields.GetValue(56, eggs.GetRecNum());
    // Field 55 gives the code as plain text. Field 56 is its picture, described by a text that
    // begins with "barcode:".
    EXPECT_EQ(bars.GetKind(), FIELD_PICTURE_TEXT);
    EXPECT_EQ(bars.Get<std::string>(), "barcode:EGG-12");
}

TEST_F(ItemDictionaryTest, FieldsComeWithTheFeaturesThatNeedThem) {
    const Fields optional = {26, 48, 49, 54, 55, 56, 58, 60};
    EXPECT_EQ(Filters(1, optional), (Fields{26, 54}));
    Prefer([](PrefsTag& preferences) {
        preferences.SetBarcodesAreOn(true);
        preferences.SetRSB(true);
        preferences.SetLotNumberTracking(true);
    });
    // The three features bring in 49, 55 and 58. Being a filter and being a column are separate
    // matters: 56 can be a column but no filter, and 54 a filter but no column.
    EXPECT_EQ(Filters(1, optional), (Fields{26, 49, 54, 55, 58}));
    EXPECT_TRUE(fields.FieldIsUsedRuntime(56, dictInColumns));
    EXPECT_FALSE(fields.FieldIsUsedRuntime(54, dictInColumns));

    CustItemFieldElementTag defined[CustomField::ofItems] = {};
    defined[14] = {.label = "Colour", .inUse = 1, .dataType = {}};
    ASSERT_OK(CCustomFieldDefs().ChangeItemCustomFieldDictLabel(defined));
    ASSERT_EQ(Change(bolt, [](CItem& item) { item.SetCustFieldData(14, "Red"); }), Result::ok);
    Reopen();
    CElComponent& custom = *dictionary.GetComponent(CElComponent::customFields);
    // Definitions count from 0 and dictionary fields from 1, so the definition at 14 is field 15.
    // Field 1 has no definition here and is not offered as a filter.
    EXPECT_EQ(custom.GetLabel(15) + custom.GetText(15, bolt.GetRecNum()), "ColourRed");
    EXPECT_EQ(Filters(CElComponent::customFields, {1, 15}), Fields{15});
}

TEST_F(ItemDictionaryTest, EachPriceLevelIsAField) {
    struct : CNotify<CNotifyItemPriceLevelDefChanged> {
        void OnNotify(const CNotifyItemPriceLevelDefChanged*) override { ++count; }
        int count = 0;
    } heard;
    Prefer([](PrefsTag& preferences) { preferences.SetPriceLevelActive(true); });
    // Switching price levels on is one notification. The exchange sets the count back to 0, so
    // that the check below sees only the one from saving the level.
    EXPECT_EQ(std::exchange(heard.count, 0), 1);
    CPriceLevel dearer(0, featurePlain);
    dearer.SetName("Dearer");
    dearer.SetPLValue(Percent(10));
    ASSERT_EQ(dearer.Save(), Result::ok);
    // A price level's record number is also its field number in the component of price levels.
    const short field = static_cast<short>(dearer.GetRecNum());
    EXPECT_EQ(heard.count, 1);

    CElComponent& prices = *dictionary.GetComponent(ItemField::priceLevels);
    const auto price = [&](const CItem& item) {
        EXPECT_EQ(prices.GetValue(field, item.GetRecNum()).GetKind(), FIELD_AMOUNT);
        return prices.GetText(field, item.GetRecNum());
    };
    EXPECT_EQ(prices.GetLabel(field), "Dearer Price");
    const CItem repair =
        AddItem("Repair", ITEM_SERVICE, [](CItem& item) { item.SetSalesPrice(Dollars(30)); });
    // 30.00 raised by 10 percent is 33.00. For a sales tax item the text is empty, though the
    // value is still of the kind amount.
    EXPECT_EQ(price(repair), "33.00");
    EXPECT_EQ(price(AddItem("Tax", ITEM_SALES_TAX)), "");
    const int euro = UseCurrencies();
    CPriceLevel abroad(0, featurePlain);
    abroad.SetName("Abroad");
    abroad.SetType(PRICELEVEL_PER_ITEM);
    abroad.SetCurrency(CCurrency(euro, featurePlain));
    ASSERT_EQ(abroad.Save(), Result::ok);
    EXPECT_EQ(prices.GetText(static_cast<short>(abroad.GetRecNum()), repair.GetRecNum()), "")
        << "the price in dollars is none in euros";
    EXPECT_EQ(Filters(ItemField::priceLevels, {field}), Fields{field});

    // The field of a deleted level is kept and marked as not in use. It goes from the filters, but
    // still counts as usable in columns.
    ASSERT_TRUE(dearer.DeleteElement());
    EXPECT_TRUE(prices.Find(field)->isNotInUse);
    EXPECT_EQ(Filters(ItemField::priceLevels, {field}), Fields{});
    EXPECT_TRUE(prices.FieldIsUsedRuntime(field, dictInColumns));
}

TEST_F(ItemDictionaryTest, AWindowsColumnFollowsItsPriceLevel) {
    Prefer([](PrefsTag& preferences) { preferences.SetPriceLevelActive(true); });
    const int level = Add<CPriceLevel>("Trade");
    Reopen();
    EdListWindow& window = *EdListPopup(GetItemListPtr(), 0).CreateEdListPopup(0, nullptr);
    window.m_columns.push_back(window.GetSpareColumns().back());
    const auto lastTitle = [&] {
        // The records are fetched first so that the window catches up with the books before its
        // title is read.
        window.GetRecords();
        return window.m_columns.back().title;
    };
    EXPECT_EQ(lastTitle(), "Trade Price");

    CPriceLevel renamed(level, featurePlain);
    renamed.SetName("Retail");
    ASSERT_EQ(renamed.Save(), Result::ok);
    // The level's number is also that of one of the item's own fields.
    PopupHideColumn(&window, static_cast<short>(level));
    EXPECT_EQ(lastTitle(), "Retail Price");
    {
        // Saves fail within this block, so the object holds the name "Lost" while the books still
        // say "Retail".
        const FailingCommits failing;
        renamed.SetName("Lost");
        EXPECT_NE(renamed.Save(), Result::ok);
    }
    WhatWasSaid();
    EXPECT_EQ(lastTitle(), "Retail Price") << "that name was rolled back";
    Prefer([](PrefsTag& preferences) { preferences.SetPriceLevelActive(false); });
    EXPECT_NE(lastTitle(), "Retail Price");
}

TEST_F(ItemDictionaryTest, AWindowShowsOneSiteUntilItIsClosed) {
    Book(bolt, {.quantity = 20, .site = shop});
    Book(bolt, {.quantity = 4, .site = van});
    EdListWindow* window = EdListPopup(GetItemListPtr(), 0).CreateEdListPopup(0, nullptr);
    const std::string title = window->m_title;
    window->Restrict(shop, "Shop");
    window->Restrict(van, "Van");
    // The second site replaces the first one, and the title names just the van after its original
    // words.
    EXPECT_EQ(window->m_title, title + " (Van)");
    EXPECT_EQ(window->GetCell(bolt.GetRecNum(), {"", ItemField::qtyOnHand}), "4");
    EdListCloseWindow(window);
    // Closing the window must also lift the restriction from the shared dictionary: 20 in the shop
    // and 4 in the van are 24 again.
    EXPECT_EQ(Texts(bolt, {ItemField::qtyOnHand}), "24|");
}

TEST_F(ItemDictionaryTest, AnItemWithoutACategoryIsInTheDefaultOne) {
    Prefer([](PrefsTag& preferences) { preferences.SetActivateCategories(true); });
    const CCategory tools(Add<CCategory>("Tools"), featurePlain);
    ASSERT_EQ(Change(nut, [&](CItem& item) { item.SetCategory(tools); }), Result::ok);
    EXPECT_EQ(Texts(bolt, {60}) + Texts(nut, {60}), "Uncategorized|Tools|");
}

TEST_F(ItemDictionaryTest, InventoryPartsAreCountedForTheApplication) {
    AddItem("Repair");
    AddItem("Kit", ITEM_ASSEMBLY);
    AppContextManager manager;
    // The manager has to be registered before ListsCDS starts and must outlast it. It is a local
    // of this test, so the registration is set to null before it goes.
    Util::SystemObjectRegistrar::Register<ACM::IAppContextManager>("ACM::IAppContextManager",
                                                                   &manager);
    ListsCDS::InitComponent();
    Util::Variant count;
    EXPECT_OK(manager.GetValue("EDList.InventoryItemTypeCount", count));
    // These are the bolt and the nut of the fixture. Neither the service nor the assembly is
    // counted as an inventory part.
    EXPECT_EQ(count.GetString(), "2");
    ListsCDS::UninitComponent();
    Util::SystemObjectRegistrar::Register<ACM::IAppContextManager>("ACM::IAppContextManager",
                                                                   nullptr);
}

}  // namespace
