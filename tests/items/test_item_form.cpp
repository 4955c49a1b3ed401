// The item form: what it shows for each type, and what a person's entries come to.
#include "lists/items/el_ccategory.h"
#include "lists/items/el_item_fields.h"
#include "lists/items/pricemarkupdlg.h"
#include "lists/pricing/el_pricelevel_form.h"
#include "lists/small/el_cproj.h"
#include "lists/small/el_csalestaxcode.h"
#include "platform/extrapack/alternate_vendor_window.h"
#include "platform/extrapack/inventory_service.h"
#include "platform/formsmith/object_texts.h"
#include "platform/rollbook/undo.h"
#include "tests/items/item_form.h"

// -- Amounts

TEST_F(ItemFormTest, PricesAreTypedAndShownAsTheHomeCurrencyIsWritten) {
    const int foreign = UseCurrencies();
    CCurrency home = GetHomeCurrency();
    // From here the home currency is written with a period between groups of three and a comma
    // before the decimals, as in 1.500,00.
    home.SetSeparator(separatorPeriod, nobody);
    home.SetDecimalSeparator(decimalComma, nobody);
    home.SetSeparatorGrouping(groupsOfThree, nobody);
    ASSERT_EQ(home.Save(), Result::ok);
    OpenNew(ITEM_SERVICE, "Visit");
    EXPECT_EQ(FormObjGetCurrencyCode(Object(costField)), home.GetCode());
    Set(postAccntField, "Sales");
    for (const char* price : {"12,50", "0,125", "1.500,00"}) {
        Set(salesPriceField, price);
        EXPECT_EQ(TextOf(salesPriceField), price);
    }
    // The period separates thousands here, and two digits are no group of three, so this is
    // refused instead of being read as 1250 or 12 and a half.
    EXPECT_TRUE(Refuses(salesPriceField, "12.50"));
    EXPECT_NE(Told().find("such as 1,25"), std::string::npos);
    // A third decimal is kept when it says something, as in 0,125, but a zero there is dropped.
    Set(salesPriceField, "3,450");
    EXPECT_EQ(TextOf(salesPriceField), "3,45");
    // Three digits after the period are a group, so this is fifteen hundred and not one and a
    // half.
    Set(salesPriceField, "1.500");
    const CItem visit = Save();
    EXPECT_EQ(visit.GetSalesPrice(), Dollars(1500));
    EXPECT_EQ(ElDictGetComponent(ItemField::dictionary, 1)
                  ->GetText(ItemField::salesPrice, visit.GetRecNum(), formatUsual),
              "1.500,00");

    // The other currency is written 1,234.50, and so are the prices in it.
    CPriceLevel abroad(0, featurePlain);
    abroad.SetName("Abroad");
    abroad.SetType(PRICELEVEL_PER_ITEM);
    abroad.SetCurrencyId(foreign);
    ASSERT_TRUE(abroad.WriteToDisk());
    TeskTableTag& prices = *EdListDoEdit(abroad)->Find(PriceLevelForm::itemTable)->rows;
    constexpr short own = LevelEditState::customPriceColumn;
    for (const char* price : {"1,500.00", "0.125"}) {
        EXPECT_EQ(prices.Enter(0, own, price), Result::ok);
        EXPECT_EQ(prices.GetCell(0, own), price);
    }
    // The two columns of one row follow different currencies: the level's own price is written its
    // way, the item's price beside it the home way.
    EXPECT_EQ(prices.GetCell(0, LevelEditState::priceColumn), "1.500,00");
    // Takes away what was said so far, so that the search below finds the message of the two
    // refusals that follow.
    Told();
    // 0.125 cannot be a group of thousands, but 12.500 would be twelve and a half thousand in the
    // home notation. It is refused so that a slip between the two does not become a price. 1,25
    // has a decimal comma, which this currency does not use.
    EXPECT_NE(prices.Enter(0, own, "12.500"), Result::ok) << "thousands in the books";
    EXPECT_NE(prices.Enter(0, own, "1,25"), Result::ok);
    EXPECT_NE(Told().find("the separators and decimal places of its currency"), std::string::npos);
}

// -- Layouts

TEST_F(ItemFormTest, EachTypeShowsItsOwnFieldsAndClosesWithoutAQuestion) {
    // The fields that tell the types apart. Shown is compared as a list, so the fields of each
    // case below stand in the same order as here; a field added to a layout is noticed only if it
    // is listed here.
    const Ids telling = {salesPriceField, costField,       postAccntField,  unitSetField,
                         qtyOnHandField,  componentsTable, membersTable,    taxMembersTable,
                         subtotalTable,   taxAgencyField,  locationField,   paymentMethodField,
                         partNumberField, passedThruBox,   discountTaxField};
    const std::pair<ItemTypeType, Ids> cases[] = {
        {ITEM_SERVICE, {salesPriceField, postAccntField, passedThruBox}},
        {ITEM_INVENTORY,
         {salesPriceField, costField, postAccntField, qtyOnHandField, partNumberField}},
        {ITEM_ASSEMBLY,
         {salesPriceField, costField, postAccntField, qtyOnHandField, componentsTable,
          passedThruBox}},
        {ITEM_NON_INVENTORY, {salesPriceField, postAccntField, partNumberField, passedThruBox}},
        {ITEM_FIXED_ASSET, {salesPriceField, costField, locationField}},
        {ITEM_OTHER_CHARGE, {salesPriceField, postAccntField, passedThruBox}},
        {ITEM_SUBTOTAL, {subtotalTable}},
        {ITEM_GROUP, {membersTable}},
        {ITEM_DISCOUNT, {salesPriceField, postAccntField, discountTaxField}},
        {ITEM_PAYMENT, {paymentMethodField}},
        {ITEM_SALES_TAX, {salesPriceField, taxAgencyField}},
        {ITEM_SALES_TAX_GROUP, {taxMembersTable}},
    };
    for (const auto& [type, shown] : cases) {
        SCOPED_TRACE(type);
        const auto check = [&](bool isNew) {
            Ids expected = shown;
            // An opening quantity can be entered for a new item alone, so a stored one lacks this
            // field. Otherwise new and stored items show the same ones of these fields.
            if (!isNew) std::erase(expected, qtyOnHandField);
            EXPECT_EQ(Shown(telling), expected);
            EXPECT_EQ(TextOf(typeField), Text(1200, type));
            for (const FormObjTag* field : form->GetTabOrder()) {
                // A field that can be reached with the Tab key must have a caption or a tool tip,
                // or nothing would say what it is for.
                const bool isNamed = !field->GetCaption().empty() || !field->look.toolTip.empty();
                EXPECT_TRUE(isNamed) << field->id;
            }
            // saveAsk puts a question when something was changed. Opening a form and filling in
            // its defaults must not count as a change, so it closes with nothing said.
            EXPECT_TRUE(FormWinClose(form, saveAsk, 0));
            EXPECT_EQ(Told(), "");
            CloseForms();
        };
        OpenNew(type);
        check(true);
        Open(AddItem(("Item " + std::to_string(type)).c_str(), type));
        check(false);
    }
    EXPECT_FALSE(HoldsLocks());
}

TEST_F(ItemFormTest, ThePreferencesChooseTheQuantitiesOfAStockedPart) {
    const Ids all = {onHandLabel, qtyOnHandField,   qtyOnHandText,  avgCostText,
                     onOrderText, onSalesOrderText, siteInfoButton, serialNumbersButton};
    const CItem bolt = AddStock("Bolt", 5, 10);
    // A null pointer means a new part. The form is closed each time, so the next one is laid out
    // by the preferences of that moment.
    const auto shownFor = [&](const CItem* item) {
        item ? Open(*item) : OpenNew(ITEM_INVENTORY);
        const Ids shown = Shown(all);
        CloseForms();
        return shown;
    };
    EXPECT_EQ(shownFor(&bolt), (Ids{onHandLabel, qtyOnHandText, avgCostText, onOrderText}));
    Prefer([](PrefsTag& preferences) {
        preferences.SetSalesOrderEnableFlag(true);
        preferences.SetHideOpeningBalanceFields(true);
    });
    EXPECT_EQ(shownFor(&bolt),
              (Ids{onHandLabel, qtyOnHandText, avgCostText, onOrderText, onSalesOrderText}));
    // With the opening balance fields hidden, a new part shows no quantity at all, not even the
    // label.
    EXPECT_EQ(shownFor(nullptr), Ids{});
    Prefer([](PrefsTag& preferences) {
        preferences.SetMultiSite(true);
        preferences.SetLotNumberTracking(true);
        preferences.SetFIFO(true);
    });
    // With several sites, the label and both order figures leave the form, and the buttons for the
    // sites and the lot numbers come in.
    EXPECT_EQ(shownFor(&bolt),
              (Ids{qtyOnHandText, avgCostText, siteInfoButton, serialNumbersButton}));
    Open(bolt);
    EXPECT_EQ(TextOf(qtyOnHandText), "5");
    EXPECT_EQ(Object(serialNumbersButton).caption, "Lot Numbers/\nExpiration Date");
    EXPECT_EQ(Object(avgCostLabel).caption, "FIFO\nCost");
}

TEST_F(ItemFormTest, TheRowsOfCategoryAndClassPushTheRestDownOnce) {
    OpenNew(ITEM_SERVICE);
    // The places without the two optional rows, measured first to compare with later.
    const int price = Object(salesPriceField).place.top, notes = Object(notesButton).place.top;
    CloseForms();
    Prefer([](PrefsTag& preferences) {
        preferences.SetActivateCategories(true);
        preferences.SetUseClasses(true);
        preferences.SetAssignClasses(true);
        preferences.SetAssignClassesSpec(1);
    });
    OpenNew(ITEM_SERVICE);
    // Changing the type lays the form out again. A shift that was added each time would show up
    // here as twice the distance.
    Set(typeField, ITEM_OTHER_CHARGE);
    EXPECT_EQ(Shown({categoryField, classField, barcodeField}), (Ids{categoryField, classField}));
    // The added rows are 34 and 14 high, each with a gap of 3, so the price moves down by 37 + 17
    // = 54. The notes button is not part of what is pushed down.
    EXPECT_EQ(Object(salesPriceField).place.top, price + (34 + 3) + (14 + 3));
    EXPECT_EQ(Object(notesButton).place.top, notes);
    Set(typeField, ITEM_GROUP);
    EXPECT_EQ(Shown({categoryField, classField}), Ids{});
}

TEST_F(ItemFormTest, WhatAnotherModuleRefusesCannotBeChanged) {
    // Plays a module that is asked before changes and turns down two of them. For other actions it
    // leaves the status as it is, which is why the total value can still be entered.
    struct : Approve<ApproveDataEdListElement> {
        void OnApprove(Util::Status& status, const ApproveDataEdListElement* asked) override {
            if (asked->m_action == changePartNumber || asked->m_action == changeType) {
                status = Util::Status(Result::fail, "No.");
            }
        }
    } module;
    OpenNew(ITEM_INVENTORY);
    EXPECT_FALSE(Object(partNumberField).enabled);
    EXPECT_FALSE(Object(typeField).enabled);
    EXPECT_TRUE(Object(totalValueField).enabled);
}

// -- Entering items

TEST_F(ItemFormTest, AServiceThatIsAlsoBoughtGetsItsPurchaseSide) {
    OpenNew(ITEM_SERVICE, "Plumbing");
    // A service may be priced as a percentage as long as it is only sold. Once it is also bought,
    // the percentage is cleared to zero and cannot be entered again, while the chosen tax code
    // stays.
    Set(salesPriceField, "10%");
    Set(taxCodeField, "Non");
    form->Click(passedThruBox);
    EXPECT_TRUE(ItemOf(form).GetSalesPrice().IsZero());
    EXPECT_EQ(TextOf(taxCodeField), "Non") << "it was chosen";
    EXPECT_TRUE(Refuses(salesPriceField, "10%"));
    EXPECT_EQ(Shown({costField, editMarkupButton, priceRulesButton, qtyDiscountButton}),
              (Ids{costField, editMarkupButton}));
    Set(purchaseDescField, "Pipes");
    // No sales description had been entered, so it takes over the purchase description.
    EXPECT_EQ(TextOf(salesDescField), "Pipes");
    Set(costField, "40");
    Set(salesPriceField, "50");
    // The markup is worked out from the cost: 50 is 10 more than 40, and 10 of 40 is 25 percent.
    EXPECT_EQ(ItemOf(form).GetMarkup(), Percent(25));
    Set(cogsAccntField, "Supplies");
    Set(postAccntField, "Sales");
    Set(vendorField, "State");

    const CItem saved = Save();
    EXPECT_EQ(saved.GetUnitCost(), Dollars(40));
    EXPECT_EQ(saved.GetCogsAccnt(), supplies);
    EXPECT_EQ(saved.GetPrefVendor(), state);
}

TEST_F(ItemFormTest, AStockedPartOpensWithItsQuantityAtItsCost) {
    Prefer([](PrefsTag& preferences) { preferences.SetPreventNegativeQOH(true); });
    OpenNew(ITEM_SERVICE, "Screw");
    Set(typeField, ITEM_INVENTORY);
    Set(postAccntField, "Sales");
    Set(costField, "0.125");
    Set(salesPriceField, "0.255");
    EXPECT_TRUE(Refuses(qtyOnHandField, "-1"));
    EXPECT_EQ(Told(), Text(2003, 2839) + "\n");
    // This switch bars even a valid quantity from being entered here. It is not tied to the form,
    // so it must be off again before the entry that counts.
    KestraneInventory::SetKestraneEnabled(true);
    EXPECT_TRUE(Refuses(qtyOnHandField, "1"));
    KestraneInventory::SetKestraneEnabled(false);
    Set(qtyOnHandField, "800");
    // 800 times 0.125 is 100.00. A cost rounded to 0.13 would give 104.00, so the third decimal
    // has to be kept in the reckoning.
    EXPECT_EQ(TextOf(totalValueField), "100.00");

    const CItem screw = Save();
    EXPECT_EQ(screw.GetQtyOnHand(), Units(800));
    EXPECT_EQ(screw.GetValOnHand(), Dollars(100));
}

TEST_F(ItemFormTest, AnItemThatComesToBeKeptInStockCanBeGivenAnOpeningStock) {
    Open(AddItem("Hinge", ITEM_NON_INVENTORY));
    // The change of type is put as a question. Without a prepared yes it is refused, and the field
    // goes back to the old type.
    EXPECT_TRUE(Refuses(typeField, ITEM_INVENTORY));
    EXPECT_EQ(TextOf(typeField), "Non-inventory Part");
    person.clicks = {"&Yes"};
    Set(typeField, ITEM_INVENTORY);
    // This stored item does get the field for an opening quantity, since it had no stock to be
    // changed. It is still not a new item, and the button for the next one is absent.
    EXPECT_EQ(Shown({qtyOnHandField, qtyOnHandText, buttonNext}), Ids{qtyOnHandField});
    Set(salesPriceField, "3");
    Set(qtyOnHandField, "5");
    Set(costField, "2");
    EXPECT_EQ(TextOf(totalValueField), "10.00");
    Set(reorderPointField, "4");
    // Saving asks a question of its own, so another yes is needed. The inventory account is filled
    // in without having been entered.
    person.clicks = {"&Yes"};
    const CItem hinge = Save();
    EXPECT_EQ(hinge.GetValOnHand(), Dollars(10));
    EXPECT_TRUE(hinge.GetInvAccnt().IsSpecial(SPECIAL_INVENTORY));
}

TEST_F(ItemFormTest, APartThatBecomesAnAssemblyKeepsItsReorderPoint) {
    Open(AddItem("Door", ITEM_INVENTORY, [](CItem& door) { door.SetReorderPoint(Units(4)); }));
    person.clicks = {"&Yes"};
    Set(typeField, ITEM_ASSEMBLY);
    // The door was a stocked part already, so its quantity is shown as text and cannot be given as
    // an opening stock.
    EXPECT_EQ(Shown({qtyOnHandField, qtyOnHandText}), Ids{qtyOnHandText});
    // The reorder point of the part goes on as the build point of the assembly.
    EXPECT_EQ(TextOf(buildPointField), "4");
}

TEST_F(ItemFormTest, AnItemOnHandStaysActiveUnlessThePersonInsists) {
    Open(AddStock("Bolt", 5, 10));
    // With no answer prepared, the warning leaves the item active and the box goes back to 0.
    form->Click(inactiveBox);
    EXPECT_EQ(person.messages.size(), 1u);
    EXPECT_EQ(TextOf(inactiveBox), "0");
    person.clicks = {"Make &Inactive"};
    form->Click(inactiveBox);
    EXPECT_TRUE(Save().GetIsHidden());
    // One message for each click on the box, and none for saving.
    EXPECT_EQ(person.messages.size(), 2u);
}

TEST_F(ItemFormTest, ASubitemFollowsItsParent) {
    Prefer([](PrefsTag& preferences) { preferences.SetActivateCategories(true); });
    OpenNew(ITEM_SERVICE, "Repairs");
    EXPECT_EQ(TextOf(categoryField), "Uncategorized");
    Add<CCategory>("Work");
    Set(categoryField, "Work");
    Set(postAccntField, "Sales");
    form->Click(inactiveBox);
    const CItem repairs = Save();

    OpenNew(ITEM_SERVICE, "Roof");
    EXPECT_FALSE(Object(parentField).enabled);
    form->Click(isSubBox);
    Set(parentField, repairs.GetRecNum());
    // The subitem takes its category and its inactive state from the parent. Both are then closed
    // to entry, so the two cannot drift apart.
    EXPECT_EQ(TextOf(categoryField), "Work");
    EXPECT_EQ(TextOf(inactiveBox), "1");
    EXPECT_FALSE(Object(categoryField).enabled || Object(inactiveBox).enabled);
    // The parent is a service, so with another type the link to it is dropped, and the category
    // can be chosen again.
    Set(typeField, ITEM_OTHER_CHARGE);
    EXPECT_EQ(TextOf(parentField), "");
    EXPECT_TRUE(Object(categoryField).enabled);
}

TEST_F(ItemFormTest, AnItemLeavesItsParentWithTheBoxAlone) {
    const CItem whole = AddItem("Whole", ITEM_SERVICE);
    const CItem part = AddItem("Part", ITEM_SERVICE, [&](CItem& item) { item.SetParent(whole); });
    Open(part);
    // The parent field itself is left alone. Clearing the box has to be enough for the item to be
    // stored without a parent.
    form->Click(isSubBox);
    EXPECT_FALSE(form->Click(buttonOK)) << Told();
    EXPECT_FALSE(Stored(part).HasAParent());
}

TEST_F(ItemFormTest, TheSaleOfAFixedAssetIsEnteredOnlyOnceItIsSold) {
    OpenNew(ITEM_FIXED_ASSET, "Van");
    EXPECT_FALSE(Object(typeField).enabled || Object(salesPriceField).enabled);
    Set(assetPurchaseDescField, "White van");
    // Ticking the box opens the sale for entry and copies the purchase description into it.
    form->Click(isSoldBox);
    EXPECT_EQ(TextOf(assetSalesDescField), "White van");
    Set(salesPriceField, "900");
    Set(saleDateField, "3/1/2026");
    // The second click takes the tick away. The price and date entered in between must not make
    // the item count as sold.
    form->Click(isSoldBox);
    EXPECT_FALSE(ItemOf(form).InitItemIsSold());
}

TEST_F(ItemFormTest, APaymentItemRemembersWhereItIsDeposited) {
    Account(ACCNT_BANK, "Savings");
    OpenNew(ITEM_PAYMENT, "Deposit");
    EXPECT_FALSE(Object(depositAccntField).enabled);
    form->Click(depositToButton);
    const CAccnt undeposited(SPECIAL_UNDEPOSITED, specialCreate, false, featurePlain);
    // Even once an account can be chosen, the one for undeposited funds is refused, with a message
    // of its own.
    EXPECT_TRUE(Refuses(depositAccntField, undeposited.GetRecNum()));
    EXPECT_EQ(Told(), Message(166));
    Set(depositAccntField, "Savings");
    EXPECT_STREQ(Save().GetPostAccnt().GetName(), "Savings");

    OpenNew(ITEM_SERVICE);
    // The last deposit account is offered for the next payment item, also when the form was opened
    // as a service and became a payment only now.
    Set(typeField, ITEM_PAYMENT);
    EXPECT_TRUE(Object(depositAccntField).enabled);
    EXPECT_EQ(TextOf(depositAccntField), "Savings");
}

TEST_F(ItemFormTest, ADiscountIsTakenOffAndSaysWhetherBeforeTheTax) {
    OpenNew(ITEM_DISCOUNT, "Loyalty");
    Set(postAccntField, "Sales");
    Set(salesPriceField, "5%");
    // Read before the tax code changes, because the note is rewritten at that moment.
    const std::string taxed = Object(discountTaxNote).caption;
    Set(discountTaxField, "Non");
    EXPECT_EQ(taxed, Text(Strings::itemForm, 30));
    EXPECT_EQ(Object(discountTaxNote).caption, Text(Strings::itemForm, 31));
    // A person types 5%, and the item stores it as minus 5 percent, so that it lowers the amount.
    EXPECT_EQ(Save().GetSalesPrice(), Percent(-5));
}

TEST_F(ItemFormTest, AMissingClassIsAskedFor) {
    Prefer([](PrefsTag& preferences) {
        preferences.SetUseClasses(true);
        preferences.SetPromptClasses(true);
        preferences.SetAssignClasses(true);
        preferences.SetAssignClassesSpec(1);
    });
    OpenNew(ITEM_SERVICE, "Advice");
    Set(postAccntField, "Sales");
    // The OK without a class leaves the form open with one message, and the empty list of names
    // below shows that nothing was stored.
    EXPECT_TRUE(form->Click(buttonOK));
    EXPECT_EQ(person.messages.size(), 1u);
    EXPECT_EQ(Names(GetItemListPtr()), "");
    Set(classField, Add<CClass>("North"));
    EXPECT_STREQ(Save().GetClass().GetName(), "North");
}

// -- The next item, and copies

TEST_F(ItemFormTest, TheNextItemStartsLikeTheOneThatWasSaved) {
    OpenNew(ITEM_SERVICE, "Glue");
    Set(typeField, ITEM_NON_INVENTORY);
    form->Click(passedThruBox);
    Set(cogsAccntField, "Supplies");
    Set(postAccntField, "Fees");
    Set(taxCodeField, "Non");
    Set(salesPriceField, "4");
    // Saves the item and keeps the form open for the next one.
    ASSERT_TRUE(form->Click(buttonNext));
    EXPECT_EQ(Told(), "");

    std::string shown;
    for (const short field : {typeField, nameField, cogsAccntField, postAccntField, taxCodeField}) {
        shown += TextOf(field) + "/";
    }
    // Type, accounts and tax code are carried over, but the name is empty. The cost field is still
    // shown, so the tick for a bought item came along too, while the price starts at zero.
    EXPECT_EQ(shown, "Non-inventory Part//Supplies/Fees/Non/");
    EXPECT_TRUE(Object(costField).shown && ItemOf(form).GetSalesPrice().IsZero());
    // What was carried over does not count as the person's entry, so the form closes without a
    // question and no second item is stored.
    EXPECT_TRUE(FormWinClose(form, saveAsk, 0));
    EXPECT_EQ(Names(GetItemListPtr()), "Glue");
}

TEST_F(ItemFormTest, TheNextPartDoesNotOpenWithTheStockOfTheOneBefore) {
    OpenNew(ITEM_INVENTORY, "Bolt");
    Set(postAccntField, "Sales");
    Set(qtyOnHandField, "5");
    Set(totalValueField, "10");
    ASSERT_TRUE(form->Click(buttonNext));
    Set(nameField, "Nut");
    // The opening stock belongs to the bolt alone. If the 5 stayed in the form, saving the nut
    // would put stock on hand that nobody entered.
    EXPECT_TRUE(Save().GetQtyOnHand().IsZero());
    // The value of 10 is for all 5 pieces, so each one cost 2.
    EXPECT_EQ(Named("Bolt").GetAverageCost(), Dollars(2));
}

TEST_F(ItemFormTest, ACopyKeepsWhatANewItemWouldBeginWithout) {
    CItem door = AddItem("Door", ITEM_INVENTORY, [](CItem& item) {
        item.SetReorderPoint(Units(4));
        item.SetTaxable(false);
    });
    CItem tax = AddItem("Tax", ITEM_SALES_TAX);
    const auto duplicate = [&](CItem& item) {
        EXPECT_TRUE(item.ReadFromDisk() && EdListDoDuplicate(item));
        // The form of the copy is opened by a message that waits in the queue. Until the queue is
        // worked off there is no open form to take.
        AppMsg::ProcessAll();
        form = FormWinGetOpen().at(0);
        EXPECT_FALSE(Object(typeField).enabled);
        return Save();
    };
    const CItem copy = duplicate(door);
    EXPECT_STREQ(copy.GetName(), "DUP Door");
    // The copy has to keep the door's own settings, not the defaults of a new part, even where the
    // form does not ask for them again.
    EXPECT_EQ(copy.GetReorderPoint(), Units(4));
    EXPECT_FALSE(copy.GetTaxable());
    EXPECT_EQ(duplicate(tax).GetSalesPrice(), Percent(5));
}

// -- Buttons

TEST_F(ItemFormTest, TheMarkupDialogGivesTheItemItsPrice) {
    Open(AddItem("Bolt", ITEM_INVENTORY, [](CItem& item) { item.SetUnitCost(Dollars(10)); }));
    person.use = [](FormWinTag& dialog) {
        dialog.Enter(PriceMarkupDlg::priceField, "15");
        dialog.Click(buttonOK);
    };
    EXPECT_TRUE(form->Click(editMarkupButton));
    EXPECT_EQ(TextOf(salesPriceField), "15.00");
    const CItem bolt = Save();
    // The price of 15 set in the dialog is 5 above the cost of 10, which is a markup of 50
    // percent.
    EXPECT_EQ(bolt.GetMarkup(), Percent(50));
    EXPECT_EQ(bolt.GetGrossSalesPrice(), Dollars(15));
}

TEST_F(ItemFormTest, OnlyAStoredItemHasAlternateVendors) {
    Prefer([](PrefsTag& preferences) { preferences.SetAlternateVendorsFeature(true); });
    const CItem bolt = AddItem("Bolt", ITEM_INVENTORY);
    std::vector<int> opened;
    // Notes the item instead of opening a window. The function refers to a local list, so it is
    // taken away again before the test ends.
    CAltVendorWindowLaunch::SetViewer([&](const auto& window) { opened.push_back(window.m_item); });
    OpenNew(ITEM_INVENTORY, "Long");
    form->Click(isSubBox);
    form->Click(otherVendorsButton);
    // The new item has no record that vendors could be attached to, so the button gives a message
    // and no window is opened.
    EXPECT_EQ(person.messages.size(), 1u);
    Open(bolt);
    form->Click(otherVendorsButton);
    CAltVendorWindowLaunch::SetViewer({});
    EXPECT_EQ(opened, std::vector{bolt.GetRecNum()});
}

TEST_F(ItemFormTest, TheMenuOfTheListFollowsTheSelectedItem) {
    MenuInfo menu(111, GetOVWinInstance(), false, true);
    const auto extras = [&](CItem item) {
        // The menu is used again for every item, with the entries that earlier calls added.
        // Switching them off first makes sure that what is enabled afterwards comes from this
        // call.
        for (MenuInfo::Item& each : menu.m_items) each.enabled = false;
        SetMenuStateTag opening{&menu, menu.m_id, SetMenuStateTag::editPopup, false, &menu};
        item.SetPopMenuState(&opening, 0);
        std::vector<int> enabled;
        for (const int command : {1645, 2145, 1701, 1877, 177, 5249, 5217}) {
            if (menu.Find(command) && menu.Find(command)->enabled) enabled.push_back(command);
        }
        return enabled;
    };
    const CItem gate = AddItem("Gate", ITEM_ASSEMBLY);
    EXPECT_EQ(extras(gate), (std::vector{1645, 2145, 1701, 5249, 5217}));
    // Asked a second time, the menu already has the entries of the assembly, and the outcome must
    // be the same.
    EXPECT_EQ(extras(gate), (std::vector{1645, 2145, 1701, 5249, 5217}));
    EXPECT_EQ(extras(AddItem("Van", ITEM_FIXED_ASSET)), (std::vector{1877, 177}));
    EXPECT_EQ(extras(AddItem("Advice")), std::vector{5249});
    // The last item was a service, so the entries of the asset and of the assembly are out of the
    // menu, not merely disabled.
    EXPECT_FALSE(menu.Find(1877) || menu.Find(1645));
}

TEST_F(ItemFormTest, ThePurchaseOfAnAssetFollowsAnUndoToo) {
    const CAccnt cars = Account(ACCNT_FIXED_ASSET, "Cars");
    const CAccnt vans = Account(ACCNT_FIXED_ASSET, "Vans");
    const CItem van =
        AddItem("Van", ITEM_FIXED_ASSET, [&](CItem& item) { item.SetPostAccnt(cars); });
    const int purchase = Enter(TVIEW_BILL, van, cars);
    Open(van);
    Set(assetAccntField, std::int64_t{vans.GetRecNum()});
    Save();
    // Moving the asset to another account also moves the line of the bill that is already in the
    // books.
    EXPECT_EQ(AccountOfLine(purchase), vans.GetRecNum());
    // A single undo has to take back both the item and the bill, or the two would name different
    // accounts.
    ASSERT_TRUE(EdListUndoLastEdit()) << Told();
    EXPECT_EQ(AccountOfLine(purchase), cars.GetRecNum());
}
