// How the item list opens its forms, and what it does with them while they are open.
#include "lists/items/el_item_form.h"
#include "lists/items/pricemarkupdlg.h"
#include "platform/commandhub/item_menu_commands.h"
#include "platform/formsmith/screen_area.h"
#include "platform/rollbook/barcode_scans.h"
#include "platform/rollbook/item_messages.h"
#include "tests/items/item_list.h"

using namespace ItemForm;

namespace {

// The tests drive the item list through its commands and messages, then compare the open form, the
// item it edits and the item on disk. The fixture opens forms through EdListDoEdit and turns what
// a form shows into one string, so that two moments can be compared as a whole. A typical test
// adds an item, opens its form, changes the item, a preference or a field, and checks the form
// before it clicks buttonOK. A form that runs modally is filled in by person.use, which therefore
// has to be set before the call that opens it.
class ItemListFormTest : public ItemListTest {
  protected:
    // Uses the view allItems whatever the type of the item; a test that needs the item's own view
    // calls EdListDoEdit itself.
    FormWinTag* Edit(const CItem& item) { return EdListDoEdit(list, allItems, item.GetRecNum()); }
    // All that there is to see of a form, a line for each object.
    static std::string LookOf(const FormWinTag* form) {
        std::string look = form->title;
        for (const auto& object : form->objects) {
            // A hidden object adds nothing, so its place and text may change without the look
            // being any different.
            if (!object->shown) continue;
            look += '\n' + std::to_string(object->id) + " at " + std::to_string(object->place.top) +
                    (object->enabled ? " " : " disabled ") + object->caption + object->GetText();
        }
        return look;
    }
    // Sends the set-up messages again to a form that is already set up. The dirty state is
    // compared with its earlier value, not with false, because callers use this both on an
    // untouched form and after typing. A set-up that reloaded the item would lose the typed text,
    // and one that wrote into it could make an untouched form dirty.
    void ExpectSetUpCanBeRepeated(FormWinTag* form) {
        const std::string look = LookOf(form);
        const bool isEdited = ItemOf(form).IsEditDataDirty(&StateOf(form));
        for (const EdProcMsgType message :
             {ELMSG_PLACE_FORM_OBJECTS, ELMSG_SET_FORM_TITLE, ELMSG_INIT_EDIT_FORM}) {
            // The look is not taken anew between messages, so a change made by one of them also
            // shows up after the next.
            list->SendUnchecked(message, allItems, form);
            FormMgrRefresh(form, 1);
            EXPECT_EQ(LookOf(form), look) << message;
            EXPECT_EQ(ItemOf(form).IsEditDataDirty(&StateOf(form)), isEdited) << message;
        }
    }
};

TEST_F(ItemListFormTest, EachWindowAddsItsOwnKindOfItems) {
    ASSERT_TRUE(Open()->DoCommand(menuNew));
    WhatWasSaid();
    // The count is asserted, not merely expected, because back() on an empty list is undefined.
    ASSERT_EQ(FormWinGetOpen().size(), 1u);
    FormWinTag* form = FormWinGetOpen().back();
    EXPECT_EQ(form->title, "New Item");
    EXPECT_FALSE(form->Find(typeField)->GetPickList()->Find(std::int64_t{ITEM_FIXED_ASSET}));

    // Who keeps what they have begun gets no second form.
    ASSERT_EQ(form->Enter(nameField, "Work"), Result::ok);
    // The command reports 1 although it opens nothing; the count of forms below is what tells that
    // the begun item kept its form.
    EXPECT_EQ(Command(menuNew, CItem()), 1);
    WhatWasSaid();
    EXPECT_EQ(FormWinGetOpen().size(), 1u);

    // The first form still holds unsaved typing and stays open, so the new one is the second and
    // stands at the back.
    ASSERT_TRUE(Open(fixedAssetView)->DoCommand(menuNew));
    WhatWasSaid();
    ASSERT_EQ(FormWinGetOpen().size(), 2u);
    form = FormWinGetOpen().back();
    EXPECT_EQ(ItemOf(form).GetType(), ITEM_FIXED_ASSET);
    EXPECT_FALSE(form->Find(typeField)->enabled);
    EXPECT_EQ(EdListGetFormHelp(form), "HAP_FA_ITEMEDIT");
}

TEST_F(ItemListFormTest, AFormFollowsItsItemAndThePreferences) {
    const CItem work = AddItem("Work");
    FormWinTag* form = Edit(work);
    ASSERT_TRUE(form);
    EXPECT_FALSE(form->Find(typeField)->enabled) << "a service stays one";
    ASSERT_EQ(Change(work, [](CItem& item) { item.SetName("Labour"); }), Result::ok);
    EXPECT_EQ(form->Find(nameField)->GetText(), "Labour");
    {
        // The block ends the failing commits before the preferences are changed further down,
        // which has to succeed.
        const FailingCommits failing;
        EXPECT_NE(Change(work, [](CItem& item) { item.SetName("Lost"); }), Result::ok);
    }
    WhatWasSaid();
    EXPECT_EQ(form->Find(nameField)->GetText(), "Labour") << "that change was rolled back";

    EXPECT_FALSE(form->Find(classField)->IsShown() || form->Find(unitSetField)->IsShown());
    // The form isn't opened again after either change of preferences: the fields have to appear on
    // the one that is already open.
    Prefer([](PrefsTag& prefs) {
        prefs.SetUseClasses(true);
        prefs.SetAssignClasses(true);
        prefs.SetAssignClassesSpec(1);
    });
    EXPECT_TRUE(form->Find(classField)->IsShown());
    Prefer([](PrefsTag& prefs) { prefs.SetUoMFeature(2); });
    EXPECT_TRUE(form->Find(unitSetField)->IsShown());
}

TEST_F(ItemListFormTest, LookingAtAnItemWithAStaleMarkupLocksNobodyOut) {
    const CItem wheel = AddItem("Wheel", ITEM_INVENTORY, [](CItem& item) {
        item.SetUnitCost(Dollars(10));
        item.SetSalesPrice(Dollars(15));
    });
    // Empties the markup on disk while cost 10 and price 15 stay, so the stored markup no longer
    // agrees with them.
    CItem stale(wheel);
    stale.SetMarkup(BalType());
    ASSERT_TRUE(stale.WriteToDisk());
    FormWinTag* form = Edit(wheel);
    ASSERT_TRUE(form);
    // Worked out from the amounts, (15 - 10) / 10, since the stored markup is empty.
    EXPECT_EQ(form->Find(markupText)->caption, "50%");
    Prefer([](PrefsTag& prefs) { prefs.SetUoMFeature(2); });
    // Showing another markup than the stored one must not lock the item as an edit would, or
    // others couldn't change it while someone merely looks.
    EXPECT_FALSE(HoldsLocks());

    ASSERT_EQ(Change(wheel, [](CItem& item) { item.SetSalesPrice(Dollars(20)); }), Result::ok);
    EXPECT_EQ(form->Find(markupText)->caption, "100%");
    EXPECT_FALSE(HoldsLocks());
    // Click gives false although the item is saved, as the next line proves, so its result is no
    // sign of a failed save. The save also brings the stored markup to (20 - 10) / 10.
    EXPECT_FALSE(form->Click(buttonOK));
    EXPECT_EQ(Stored(wheel).GetMarkup(), Percent(100));
}

TEST_F(ItemListFormTest, AMarkupWaitsForThePriceAndTheCost) {
    // The item has a markup but neither price nor cost. Working the markup out from those would
    // wipe the 50%, so saving another field has to leave it alone.
    const CItem wheel =
        AddItem("Wheel", ITEM_INVENTORY, [](CItem& item) { item.SetMarkup(Percent(50)); });
    FormWinTag* form = Edit(wheel);
    ASSERT_TRUE(form);
    form->Enter(nameField, "Rim");
    EXPECT_FALSE(form->Click(buttonOK));
    EXPECT_STREQ(Stored(wheel).GetName(), "Rim");
    EXPECT_EQ(Stored(wheel).GetMarkup(), Percent(50));
}

TEST_F(ItemListFormTest, RepeatingTheSetUpOfAFormChangesNothing) {
    Prefer([](PrefsTag& prefs) { prefs.SetInventory(true); });
    for (int type = ITEM_SERVICE; type <= ITEM_SALES_TAX_GROUP; ++type) {
        SCOPED_TRACE(type);
        CItem item = AddItem(std::to_string(type).c_str(), static_cast<ItemTypeType>(type));
        // Record number 0 opens the form for a new item, so each type is tried both as an existing
        // item and as a new one.
        for (const int recNum : {item.GetRecNum(), 0}) {
            FormWinTag* form = EdListDoEdit(list, item.GetView(), recNum);
            ASSERT_TRUE(form);
            ExpectSetUpCanBeRepeated(form);
            ASSERT_EQ(form->Enter(nameField, "Other"), Result::ok);
            // The quantity on hand is typed only for a new inventory or assembly item, so that the
            // repeated set-up is also tried with that field filled in.
            if (recNum == 0 && item.IsInventoryOrAssembly()) {
                ASSERT_EQ(form->Enter(qtyOnHandField, "3"), Result::ok);
            }
            ExpectSetUpCanBeRepeated(form);
            // Discards the typing, so that the next round doesn't meet a form with unsaved
            // changes.
            FormWinClose(form, saveNothing, 0);
        }
    }

    CItem original = AddItem("Work");
    ASSERT_TRUE(original.ReadFromDisk() && EdListDoDuplicate(original));
    WhatWasSaid();
    FormWinTag* copy = FormWinGetOpen().at(0);
    ExpectSetUpCanBeRepeated(copy);
    EXPECT_FALSE(copy->Find(typeField)->enabled);
    // The type is locked for the copy only. The form stays open for the next item, so the lock has
    // to be lifted here.
    copy->Click(buttonNext);
    EXPECT_TRUE(copy->Find(typeField)->enabled) << "the next item is no copy";
}

TEST_F(ItemListFormTest, TheButtonsMoveUpWithoutCoveringEachOther) {
    Prefer([](PrefsTag& prefs) { prefs.SetInventory(true); });
    const CItem work = AddItem("Work"), cart = AddItem("Cart", ITEM_ASSEMBLY);
    // The lines of the buttons, counted from that of OK.
    const auto linesOf = [&](const CItem& item, bool isNew) {
        FormWinTag* form = EdListDoEdit(list, item.GetView(), isNew ? 0 : item.GetRecNum());
        std::string lines;
        for (const short id :
             {notesButton, customFieldsButton, editMarkupButton, serialNumbersButton, printButton,
              qtyDiscountButton, priceRulesButton, inactiveBox}) {
            // The string has one entry for each id in the order of this list, and a hidden button
            // still takes up an entry as a dash.
            const FormObjTag& button = *form->Find(id);
            const int below = button.place.top - form->Find(buttonOK)->place.top;
            lines += button.shown ? std::to_string(below / 17) + ' ' : "- ";
        }
        FormWinClose(form, saveNothing, 0);
        return lines;
    };
    EXPECT_EQ(linesOf(work, false), "3 4 - - - - - 13 ");
    Prefer([](PrefsTag& prefs) { prefs.SetEnhancedPricing(true); });
    EXPECT_EQ(linesOf(work, false), "3 4 - - - 9 10 13 ");
    EXPECT_EQ(linesOf(work, true), "4 5 - - - 10 - 14 ");
    EXPECT_EQ(linesOf(cart, false), "3 4 6 - 9 10 11 13 ");
    EXPECT_EQ(linesOf(cart, true), "4 5 7 - 9 11 - 14 ");
    Prefer([](PrefsTag& prefs) { prefs.SetSerialNumberTracking(true); });
    EXPECT_EQ(linesOf(cart, false), "3 4 6 7 10 11 12 13 ");
    EXPECT_EQ(linesOf(cart, true), "4 5 7 9 10 12 - 14 ");
}

TEST_F(ItemListFormTest, TheItemListAddsAFixedAssetOnRequest) {
    ASSERT_TRUE(Open()->DoCommand(menuNewFixedAsset));
    WhatWasSaid();
    EXPECT_EQ(ItemOf(FormWinGetOpen().at(0)).GetType(), ITEM_FIXED_ASSET);
}

TEST_F(ItemListFormTest, AFormKeepsItsChangesWhenItsItemBecomesInactive) {
    const CItem work = AddItem("Work");
    CItem paint = AddBelow(work, "Paint");
    FormWinTag* form = Edit(paint);
    ASSERT_TRUE(form);
    ASSERT_EQ(form->Enter(nameField, "Varnish"), Result::ok);
    // The message names the item that changed. The form holds another one, here the parent, and
    // must not take the flag over.
    list->Send(ELMSG_HIDDEN_FLAG_CHANGED, allItems, form, setInactive, &work);
    EXPECT_FALSE(ItemOf(form).GetIsHidden()) << "that was another item";
    list->Send(ELMSG_HIDDEN_FLAG_CHANGED, allItems, form, setInactive, &paint);
    EXPECT_TRUE(ItemOf(form).GetIsHidden());
    // Only the flag is taken over; reading the item again would have lost the typed name.
    EXPECT_STREQ(ItemOf(form).GetName(), "Varnish");
}

TEST_F(ItemListFormTest, ANameThatNoItemHasIsOfferedForSettingUp) {
    // The name holds a printf conversion, which has to come out as typed. The view decides whether
    // the question speaks of an item or of a sales tax item.
    for (const auto& [view, question] :
         {std::pair<short, const char*>{allItems, "The item \"5%s\""},
          {ITEM_ANY_SALES_TAX + 1, "The sales tax item \"5%s\""}}) {
        CItem typed;
        EXPECT_FALSE(
            EdListMaybeAddNewItem(&typed, list, view, 0, nullptr, "5%s", nullptr, nullptr));
        EXPECT_TRUE(LastMessage().starts_with(question)) << LastMessage();
    }
    // The click answers the question and the function fills in the form that follows; both are set
    // beforehand because the call returns with the finished item.
    person.clicks = {"&Yes"};
    person.use = [](FormWinTag& form) {
        form.Enter(postAccntField, "Sales");
        form.Click(buttonOK);
    };
    CItem typed;
    ASSERT_TRUE(
        EdListMaybeAddNewItem(&typed, list, allItems, 0, nullptr, "Work", nullptr, nullptr));
    EXPECT_STREQ(typed.GetName(), "Work");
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
    // The form is open, so the dialog hands its price to the form and not to the disk: the stored
    // price stays zero until the form itself is saved.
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
    // A reference to the item in the form, so the later scans can be seen through it.
    const CItem& fresh = ItemOf(FormWinGetOpen().back());
    EXPECT_STREQ(fresh.GetBarcode(), "22222");
    // With a new item open, an unknown barcode replaces the one it has and opens no search.
    EXPECT_TRUE(EdListScanBarcode("33333"));
    EXPECT_TRUE(EdListScanBarcode("11111")) << "the person doesn't want it taken from the other";
    EXPECT_STREQ(fresh.GetBarcode(), "33333");
}

TEST_F(ItemListFormTest, TheApplicationEditsAnItemModallyAndPointsAtItsFields) {
    const CItem wheel = AddItem("Wheel", ITEM_INVENTORY);
    person.use = [&](FormWinTag& form) {
        // The sevens are a marker: where there is nothing to point at, the message leaves the area
        // as it was.
        RECT area{7, 7, 7, 7};
        list->Send(ELMSG_GET_FORM_AREA, 0, 1056, &area, &form);
        EXPECT_EQ(area.left, 7) << "no quantity discounts without enhanced pricing";
        list->Send(ELMSG_GET_FORM_AREA, 0, 1050, &area, &form);
        EXPECT_EQ(area.right - area.left, form.Find(reorderMaxField)->place.width + 6);
        form.Enter(nameField, "Tyre");
        form.Click(buttonOK);
    };
    // Execute returns after the modal form has been closed, so the new name can be read from disk
    // right away.
    ASSERT_OK(OVCommands.Execute("ovw:edit_item?Modal=1&RecordNumber=" +
                                 std::to_string(wheel.GetRecNum())));
    EXPECT_STREQ(Stored(wheel).GetName(), "Tyre");
}

}  // namespace
