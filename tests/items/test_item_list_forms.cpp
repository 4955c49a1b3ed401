// How the item list opens its forms, and what it does with them while they are open.
#include "lists/items/pricemarkupdlg.h"
#include "platform/commandhub/item_menu_commands.h"
#include "platform/formsmith/screen_area.h"
#include "platform/rollbook/barcode_scans.h"
#include "tests/items/item_list.h"

using namespace ItemForm;

namespace {

class ItemListFormTest : public ItemListTest {
  protected:
    FormWinTag* Edit(const CItem& item) { return EdListDoEdit(list, allItems, item.GetRecNum()); }
    static CItem& ItemOf(FormWinTag* form) {
        return static_cast<CItem&>(*EdListGetFormElement(form));
    }
};

TEST_F(ItemListFormTest, EachWindowAddsItsOwnKindOfItems) {
    ASSERT_TRUE(Open()->DoCommand(menuNew));
    WhatWasSaid();
    ASSERT_EQ(FormWinGetOpen().size(), 1u);
    FormWinTag* form = FormWinGetOpen().back();
    EXPECT_EQ(form->title, "New Item");
    EXPECT_FALSE(form->Find(typeField)->GetPickList()->Find(std::int64_t{ITEM_FIXED_ASSET}));

    // Who keeps what they have begun gets no second form.
    ASSERT_EQ(form->Enter(nameField, "Work"), Result::ok);
    EXPECT_EQ(Command(menuNew, CItem()), 1);
    WhatWasSaid();
    EXPECT_EQ(FormWinGetOpen().size(), 1u);

    ASSERT_TRUE(Open(fixedAssetView)->DoCommand(menuNew));
    WhatWasSaid();
    ASSERT_EQ(FormWinGetOpen().size(), 2u);
    form = FormWinGetOpen().back();
    EXPECT_EQ(ItemOf(form).GetType(), ITEM_FIXED_ASSET);
    EXPECT_FALSE(form->Find(typeField)->enabled);
    EXPECT_EQ(EdListGetFormHelp(form), "HAP_FA_ITEMEDIT");
}

TEST_F(ItemListFormTest, AFormFollowsItsItemAndThePreferences) {
    // A form that has to mend the markup is being changed, and keeps what it shows.
    const CItem work = AddItem("Work", ITEM_SERVICE, [](CItem& item) {
        item.SetIsPassedThru(true);
        item.SetCogsAccnt(Account(ACCNT_EXPENSE, "Wages"));
        item.SetUnitCost(Dollars(10));
        item.SetSalesPrice(Dollars(15));
        item.SetMarkup(Percent(50));
    });
    FormWinTag* form = Edit(work);
    ASSERT_TRUE(form);
    EXPECT_FALSE(form->Find(typeField)->enabled) << "a service stays one";
    ASSERT_EQ(Change(work, [](CItem& item) { item.SetName("Labour"); }), Result::ok);
    EXPECT_EQ(form->Find(nameField)->GetText(), "Labour");

    EXPECT_FALSE(form->Find(classField)->IsShown() || form->Find(unitSetField)->IsShown());
    Prefer([](PrefsTag& prefs) {
        prefs.SetUseClasses(true);
        prefs.SetAssignClasses(true);
        prefs.SetAssignClassesSpec(1);
    });
    EXPECT_TRUE(form->Find(classField)->IsShown());
    Prefer([](PrefsTag& prefs) { prefs.SetUoMFeature(2); });
    EXPECT_TRUE(form->Find(unitSetField)->IsShown());
}

TEST_F(ItemListFormTest, TheMarkupOfAnOpenItemIsSavedByItsForm) {
    const CItem wheel =
        AddItem("Wheel", ITEM_INVENTORY, [](CItem& item) { item.SetUnitCost(Dollars(10)); });
    FormWinTag* form = Edit(wheel);
    ASSERT_TRUE(form);
    person.use = [](FormWinTag& dialog) {
        dialog.Enter(PriceMarkupDlg::priceField, "15");
        dialog.Click(buttonOK);
    };
    EXPECT_EQ(Command(menuEditMarkup, wheel), buttonOK);
    EXPECT_TRUE(Stored(wheel).GetSalesPrice().IsZero());
    EXPECT_FALSE(form->Click(buttonOK));
    EXPECT_EQ(Stored(wheel).GetSalesPrice(), Dollars(15));
}

TEST_F(ItemListFormTest, AScannedBarcodeFindsItsItemOrStartsANewOne) {
    Prefer([](PrefsTag& prefs) { prefs.SetBarcodesAreOn(true); });
    const CItem work = AddItem("Work", ITEM_SERVICE, [](CItem& item) { item.SetBarcode("11111"); });
    const EdListWindow* window = Open();
    ASSERT_TRUE(EdListScanBarcode("11111"));
    EXPECT_EQ(window->m_selected, work.GetRecNum());

    ASSERT_TRUE(EdListScanBarcode("22222"));
    const CItem& fresh = ItemOf(FormWinGetOpen().back());
    EXPECT_STREQ(fresh.GetBarcode(), "22222");
    EXPECT_TRUE(EdListScanBarcode("33333"));
    EXPECT_TRUE(EdListScanBarcode("11111")) << "the person doesn't want it taken from the other";
    EXPECT_STREQ(fresh.GetBarcode(), "33333");
}

TEST_F(ItemListFormTest, TheApplicationEditsAnItemModallyAndPointsAtItsFields) {
    const CItem wheel = AddItem("Wheel", ITEM_INVENTORY);
    person.use = [&](FormWinTag& form) {
        RECT area{7, 7, 7, 7};
        list->Send(ELMSG_GET_FORM_AREA, 0, 1056, &area, &form);
        EXPECT_EQ(area.left, 7) << "no quantity discounts without enhanced pricing";
        list->Send(ELMSG_GET_FORM_AREA, 0, 1050, &area, &form);
        EXPECT_EQ(area.right - area.left, form.Find(reorderMaxField)->place.width + 6);
        form.Enter(nameField, "Tyre");
        form.Click(buttonOK);
    };
    ASSERT_OK(OVCommands.Execute("ovw:edit_item?Modal=1&RecordNumber=" +
                                 std::to_string(wheel.GetRecNum())));
    EXPECT_STREQ(Stored(wheel).GetName(), "Tyre");
}

}  // namespace
