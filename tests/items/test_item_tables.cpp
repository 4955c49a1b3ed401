// The tables of the item form: components, members, taxes and the columns of a subtotal.
#include "lists/items/el_citem_subtotal.h"
#include "platform/commandhub/one_time_messages.h"
#include "tests/items/item_form.h"

namespace {

// Drives the item form through its tables. The helpers store the items that the rows will name, so
// they have to run before a row is entered.
class ItemTablesTest : public ItemFormTest {
  protected:
    // The sales price is twice the cost, so a table that took the price for the cost would show
    // other totals: a Board of cost 5 sells at 10.
    CItem AddPart(const char* name, std::int64_t cost) {
        return AddItem(name, ITEM_INVENTORY, [=](CItem& part) {
            part.SetUnitCost(Dollars(cost));
            part.SetSalesPrice(Dollars(2 * cost));
        });
    }
    // The caller's fill runs after the rate is set, so it can add an agency or override the rate.
    // An empty one is skipped, because calling an empty std::function throws.
    CItem AddTax(const char* name, std::int64_t rate, const Fill& fill = {}) {
        return AddItem(name, ITEM_SALES_TAX, [&](CItem& tax) {
            tax.SetSalesPrice(Percent(rate));
            if (fill) fill(tax);
        });
    }
};

TEST_F(ItemTablesTest, TheCostOfAnAssemblyFollowsItsRows) {
    AddPart("Board", 5);
    AddPart("Hinge", 2);
    AddPart("Latch", 3);
    OpenNew(ITEM_ASSEMBLY, "Gate");
    Set(postAccntField, "Sales");
    Set(salesPriceField, "99");
    Set(costOverrideField, 2);
    EXPECT_FALSE(Object(costField).enabled);
    TeskTableTag& rows = Table(componentsTable);
    AddRow(componentsTable, "Board");
    rows.Enter(0, AssemblyColumn::quantity, "6");
    AddRow(componentsTable, "Hinge");
    rows.Enter(1, AssemblyColumn::quantity, "2");
    // The new row goes in front and moves Board and Hinge to rows 1 and 2. Latch gets no quantity
    // and counts as one, so the totals are 1 x 3, 6 x 5 and 2 x 2, together 37.
    rows.Insert(0);
    rows.Enter(0, AssemblyColumn::item, "Latch");
    EXPECT_EQ(Column(componentsTable, AssemblyColumn::total), "3.00 30.00 4.00");
    EXPECT_EQ(TextOf(costField), "37.00");

    // Row 1 is now Board. Without its 30 the cost is 3 + 4 = 7, which the save has to store, with
    // Hinge and its quantity of 2 moved up to index 1.
    rows.Delete(1);
    EXPECT_EQ(Column(componentsTable, AssemblyColumn::item), "Latch Hinge");
    EXPECT_EQ(TextOf(bomTotalText), "7.00");
    EXPECT_EQ(Told(), "");
    const CItem gate = Save();
    EXPECT_EQ(gate.GetUnitCost(), Dollars(7));
    EXPECT_EQ(gate.GetComponentCount(), 2);
    EXPECT_EQ(gate.GetComponentQty(1), Units(2));
}

TEST_F(ItemTablesTest, WhatCannotBeAComponentIsRefusedInWords) {
    AddPart("Board", 5);
    AddItem("Sum", ITEM_SUBTOTAL);
    AddItem("Fee", ITEM_OTHER_CHARGE, [](CItem& fee) { fee.SetSalesPrice(Percent(3)); });
    Open(AddItem("Gate", ITEM_ASSEMBLY));
    TeskTableTag& rows = Table(componentsTable);
    // The refused entry leaves its row in the table, blank, and the next entries use that row 0
    // again.
    EXPECT_TRUE(Result::Failed(AddRow(componentsTable, "Sum")));
    EXPECT_NE(Told(), "");
    rows.Enter(0, AssemblyColumn::item, "Gate");
    EXPECT_EQ(Told(), "\"Gate\" can't be one of its own components.\n");
    rows.Enter(0, AssemblyColumn::item, "Fee");
    EXPECT_EQ(Told(), Text(4900, 231, "Fee") + "\n");
    EXPECT_FALSE(rows.Find(AssemblyColumn::quantity)->enabled);

    rows.Enter(0, AssemblyColumn::item, "Board");
    // Board was accepted, so a quantity can be tried. The first fails by its sign and the second
    // by its size, and neither is stored: the cell is still blank.
    EXPECT_TRUE(Result::Failed(rows.Enter(0, AssemblyColumn::quantity, "-1")));
    EXPECT_EQ(Told(), Message(1342));
    EXPECT_TRUE(Result::Failed(rows.Enter(0, AssemblyColumn::quantity, "20000000000")));
    EXPECT_EQ(Told(), "This amount is too large.\n");
    EXPECT_EQ(rows.GetCell(0, AssemblyColumn::quantity), "");
}

TEST_F(ItemTablesTest, AComponentIsEditedFromTheRowsOfItsAssembly) {
    const CItem board = AddPart("Board", 5);
    const CItem gate = AddItem("Gate", ITEM_ASSEMBLY, [&](CItem& item) {
        item.SetSubCount(1);
        item.SetComponentItem(0, board);
        item.SetPrefCostOverride(assemblyCostOfComponents);
        item.SetComponentQty(0, Units(2));
    });
    // The lambda below captures this pointer by reference, so assigning "7" later changes what the
    // second visit to the component's form types.
    const char* cost = "6";
    person.use = [&](FormWinTag& component) {
        EXPECT_EQ(component.Find(nameField)->GetText(), "Board");
        EXPECT_EQ(component.Enter(costField, cost), Result::ok);
        EXPECT_FALSE(component.Click(buttonOK)) << Told();
    };
    Open(gate);
    Table(componentsTable).Open(0);
    EXPECT_EQ(TextOf(costField) + ' ' + Column(componentsTable, AssemblyColumn::total),
              "12.00 12.00");
    // The edit belongs to Board alone. Gate's stored cost has followed it to 2 x 6 = 12, yet the
    // form of Gate has nothing to save and holds no lock.
    EXPECT_FALSE(ItemOf(form).IsEditDataDirty(&StateOf(form)));
    EXPECT_FALSE(HoldsLocks());
    EXPECT_EQ(Stored(gate).GetUnitCost(), Dollars(12));

    // This time Gate has an unsaved price when its component changes. The new cost of 2 x 7 = 14
    // must come in without undoing the 99, and the save then stores both.
    cost = "7";
    Set(salesPriceField, "99");
    Table(componentsTable).Open(0);
    EXPECT_EQ(Told(), "");
    EXPECT_EQ(TextOf(costField) + ' ' + TextOf(salesPriceField), "14.00 99.00");
    EXPECT_EQ(Stored(board).GetUnitCost(), Dollars(7));
    const CItem saved = Save();
    EXPECT_EQ(saved.GetUnitCost(), Dollars(14));
    EXPECT_EQ(saved.GetSalesPrice(), Dollars(99));
}

TEST_F(ItemTablesTest, TheFullViewEditsTheSameComponents) {
    AddPart("Board", 5);
    Open(AddItem("Gate", ITEM_ASSEMBLY));
    // The full view works on the item of the form, so what is entered here shows in the form after
    // OK: 3 x 5 = 15. The item is then locked for writing, as the components of the form have been
    // edited.
    person.use = [](FormWinTag& view) {
        TeskTableTag& rows = *view.Find(componentsTable)->rows;
        rows.Insert(0);
        rows.Enter(0, AssemblyColumn::item, "Board");
        rows.Enter(0, AssemblyColumn::quantity, "3");
        EXPECT_EQ(view.Find(bomTotalText)->GetText(), "15.00");
        view.Click(buttonOK);
    };
    form->Click(fullViewButton);
    EXPECT_TRUE(ItemOf(form).IsWriteLocked());
    EXPECT_EQ(TextOf(bomTotalText), "15.00");
    EXPECT_EQ(Column(componentsTable, AssemblyColumn::quantity), "3");
}

TEST_F(ItemTablesTest, AQuantityIsKeptInTheBaseUnitAndShownInThatOfItsRow) {
    Prefer([](PrefsTag& preferences) { preferences.SetUoMFeature(UOM_ADVANCED); });
    int set = 0;
    ASSERT_EQ(CUnit::CreateNewUnitSet(set, "Count", "each", "ea", UOM_CREATE_VISIBLE), Result::ok);
    CUnit dozen(0, featurePlain);
    dozen.SetName("dozen");
    dozen.SetAbbv("dz");
    dozen.SetParent(CUnit(set, featurePlain));
    dozen.SetRatio(Units(12));
    ASSERT_EQ(dozen.Save(), Result::ok);
    Open(AddPart("Bolt", 1));
    Set(unitSetField, "Count");
    EXPECT_EQ(TextOf(costUnitText), "per ea");
    Save();

    OpenNew(ITEM_GROUP, "Kit");
    TeskTableTag& rows = Table(membersTable);
    const auto shown = [&] {
        return rows.GetCell(0, GroupColumn::quantity) + " " + rows.GetCell(0, GroupColumn::unit);
    };
    AddRow(membersTable, "Bolt");
    EXPECT_EQ(shown(), "1 ea");
    rows.Enter(0, GroupColumn::quantity, "6");
    // A change of unit keeps the amount and restates it: 6 ea becomes 6 / 12 = 0.5 dz. The 2
    // entered next is meant in dozens, so 2 x 12 = 24 is stored.
    EXPECT_EQ(rows.Enter(0, GroupColumn::unit, "dz"), Result::ok);
    EXPECT_EQ(shown(), "0.5 dz");
    rows.Enter(0, GroupColumn::quantity, "2");
    const CItem kit = Save();
    EXPECT_EQ(kit.GetGroupQty(0), Units(24));
    EXPECT_EQ(kit.GetSubUnit(0), dozen);

    // With another set the item still has as many in the kit, in a unit that is marked as foreign.
    const auto open = [&]() -> TeskTableTag& {
        Open(kit);
        return Table(membersTable);
    };
    const auto read = [](TeskTableTag& table) {
        return table.GetCell(0, GroupColumn::quantity) + " " + table.GetCell(0, GroupColumn::unit);
    };
    CItem bolt(kit.GetSubItem(0).GetRecNum(), featurePlain);
    // Taken before set is overwritten with the number of the Weight set, so that both sets are at
    // hand in the loop.
    const CUnit count(set, featurePlain);
    ASSERT_EQ(CUnit::CreateNewUnitSet(set, "Weight", "pound", "lb", UOM_CREATE_VISIBLE),
              Result::ok);
    // Bolt moves to Weight, to which dz doesn't belong, and then back. The kit itself isn't saved
    // in between, so just the brackets come and go.
    for (const CUnit& unitSet : {CUnit(set, featurePlain), count}) {
        ASSERT_EQ(bolt.SetUnitSet(unitSet), Result::ok);
        ASSERT_EQ(bolt.Save(), Result::ok);
        EXPECT_EQ(read(open()), unitSet == count ? "2 dz" : "2 [dz]");
        form->Click(buttonCancel);
    }
    // Where an item has one unit, the quantity is told and entered in that.
    Prefer([](PrefsTag& preferences) { preferences.SetUoMFeature(UOM_SIMPLE); });
    TeskTableTag& simple = open();
    EXPECT_EQ(read(simple), "24 ea");
    simple.Enter(0, GroupColumn::quantity, "30");
    EXPECT_EQ(Save().GetGroupQty(0), Units(30));
}

TEST_F(ItemTablesTest, AGroupTakesNoGroupAndAtMostFiftyMembers) {
    AddItem("Other", ITEM_GROUP);
    OpenNew(ITEM_GROUP, "Kit");
    EXPECT_FALSE(Table(membersTable).Find(GroupColumn::unit)->shown);
    EXPECT_TRUE(Result::Failed(AddRow(membersTable, "Other")));
    EXPECT_EQ(Told(), Message(71));
    // The refused entry left row 0, so inserting rows 1 to 49 makes fifty. The next insert would
    // be the fifty-first, wherever it goes.
    for (int row = 1; row < 50; ++row) ASSERT_TRUE(Table(membersTable).Insert(row));
    EXPECT_FALSE(Table(membersTable).Insert(0));
    EXPECT_EQ(Told(), Message(176));
    Set(typeField, ITEM_SALES_TAX_GROUP);
    EXPECT_EQ(Table(taxMembersTable).GetRowCount(), 0);
}

TEST_F(ItemTablesTest, TheRateOfATaxGroupIsThatOfItsRows) {
    AddTax("State tax", 6);
    AddTax("City tax", 2);
    OpenNew(ITEM_SALES_TAX_GROUP, "In town");
    EXPECT_EQ(TextOf(taxDescField), "Sales Tax");
    AddRow(taxMembersTable, "State tax");
    // A tax can be named once. The refused row stays as row 1 and takes City tax next, which gives
    // 6 + 2 = 8 percent.
    EXPECT_TRUE(Result::Failed(AddRow(taxMembersTable, "State tax")));
    EXPECT_EQ(Told(), Message(353));
    Table(taxMembersTable).Enter(1, TaxColumn::item, "City tax");
    EXPECT_EQ(Column(taxMembersTable, TaxColumn::agency), "State State");
    EXPECT_EQ(TextOf(groupRateText), Money2Str(Percent(8)));
    EXPECT_FALSE(Object(piggybackLabel).shown);
    Table(taxMembersTable).Delete(0);
    EXPECT_EQ(TextOf(groupRateText), Money2Str(Percent(2)));
    EXPECT_EQ(Save().GetSalesPrice(), Percent(2));
}

TEST_F(ItemTablesTest, TheTaxesOfAnExtendedGroupHaveToGoTogether) {
    CName province(AddName(NAME_VENDOR, "Province").GetRecNum(), featureSeparateEdit);
    const CItem federal = AddTax("Federal", 5);
    const CItem provincial =
        AddTax("Provincial", 10, [&](CItem& tax) { tax.SetTaxAgency(province); });
    const CItem paid = AddTax("Paid", 5, [](CItem& tax) { tax.SetIsUsedOnPurchTrans(true); });
    province.SetIsTaxOnTax(true);
    ASSERT_TRUE(province.WriteToDisk());
    Prefer([](PrefsTag& preferences) { preferences.SetExtendedTaxModel(true); });

    OpenNew(ITEM_SALES_TAX_GROUP, "Both");
    EXPECT_EQ(AddRow(taxMembersTable, "Provincial"), Result::ok);
    EXPECT_EQ(Told(), Message(1906));
    // The new row goes above Provincial. Paid is marked for purchases and the others aren't, so it
    // can't join; Federal can, and then the piggyback label appears.
    Table(taxMembersTable).Insert(0);
    EXPECT_TRUE(Result::Failed(Table(taxMembersTable).Enter(0, TaxColumn::item, "Paid")));
    EXPECT_EQ(Told(), Message(1905));
    Table(taxMembersTable).Enter(0, TaxColumn::item, "Federal");
    EXPECT_TRUE(Object(piggybackLabel).shown);

    // The rule also holds for a group made in code, without a form: Federal with Paid fails to
    // save, Federal with Provincial succeeds.
    CItem mixed(0, featurePlain);
    mixed.SetType(ITEM_SALES_TAX_GROUP);
    mixed.SetName("Mixed");
    mixed.SetSubCount(2);
    mixed.SetSubItem(0, federal);
    mixed.SetSubItem(1, paid);
    EXPECT_EQ(mixed.Save(), Result::fail);
    EXPECT_EQ(CItem::LastFailure() + "\n", Message(1905));
    mixed.SetSubItem(1, provincial);
    EXPECT_EQ(mixed.Save(), Result::ok);
    // The rule holds from the side of the tax as well: Provincial can't be marked for purchases
    // while Mixed has it beside Federal.
    CItem moved(provincial);
    moved.SetIsUsedOnPurchTrans(true);
    EXPECT_EQ(moved.Save(), Result::fail) << "the group has it";
}

TEST_F(ItemTablesTest, ASubtotalMultipliesOnlyWhatItAddsUpBeyondThePrice) {
    using Fields = CSubTotalFieldsMgr;
    OpenNew(ITEM_SUBTOTAL, "Sum");
    TeskTableTag& rows = Table(subtotalTable);
    EXPECT_EQ(Column(subtotalTable, SubTotalColumn::name), "Amount Quantity Price Cost");
    // Neither entry takes effect. The amount can't be multiplied, and the cost is still off; it
    // has to be on before it can be multiplied.
    rows.Enter(Fields::amountId, SubTotalColumn::isMultiplied, 1);
    rows.Enter(Fields::costId, SubTotalColumn::isMultiplied, 1);
    EXPECT_EQ(Column(subtotalTable, SubTotalColumn::isMultiplied), "0 0 0 0");
    rows.Enter(Fields::costId, SubTotalColumn::isOn, 1);
    rows.Enter(Fields::costId, SubTotalColumn::isMultiplied, 1);
    EXPECT_EQ(Told(), Message(2611));
    EXPECT_EQ(ItemOf(form).GetSubTotalFieldsMultiplier(), 1u << Fields::costId);
    // Turning the cost off takes its multiplier along, so the saved mask is 0. Amount is in the
    // other mask without having been turned on here.
    rows.Enter(Fields::costId, SubTotalColumn::isOn, 0);
    rows.Enter(Fields::quantityId, SubTotalColumn::isOn, 1);
    const CItem sum = Save();
    EXPECT_EQ(sum.GetSubTotalFields(), 1u << Fields::amountId | 1u << Fields::quantityId);
    EXPECT_EQ(sum.GetSubTotalFieldsMultiplier(), 0u);
}

}  // namespace
