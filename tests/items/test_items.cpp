// What is particular to the records of items and of their categories.
#include <cmath>
#include <fstream>

#include "lists/accounts/el_caccnt.h"
#include "lists/items/el_ccategory.h"
#include "lists/items/el_citem.h"
#include "lists/names/el_cname.h"
#include "lists/small/el_cpmet.h"
#include "lists/small/el_cproj.h"
#include "lists/small/el_csalestaxcode.h"
#include "lists/units/el_cunit.h"
#include "platform/rollbook/list_references.h"
#include "platform/rollbook/verify.h"
#include "platform/toolbench/currency_format.h"
#include "tests/lists/lists.h"
#include "tests/lists/query_row.h"

namespace {

using namespace OvEnumerations;
using namespace ItemAmounts;

// Amounts are whole units of 1/100000, so 1.5 becomes 150000. Rounding keeps a product that a
// double holds slightly too low from losing a unit.
BalType Money(double amount) { return BalType::FromUnits(std::llround(amount * 100'000), 0); }
BalType Quantity(double amount) { return Bal2Qnty(Money(amount)); }
// Bal2Percent changes its argument in place, hence the named variable.
BalType Percent(double rate) {
    BalType amount = Money(rate);
    Bal2Percent(amount);
    return amount;
}

// The functor holds a pointer to this object, so a listener has to live as long as the functor can
// be called.
struct Listener {
    CBFunctor0 AsFunctor() { return {this, &Listener::Hear}; }
    void Hear() { ++heard; }
    int heard = 0;
};

// The helpers save an item with the least that its type needs; a test adds what it is about
// through a Fill.
class ItemTest : public ListTest {
  protected:
    using Fill = std::function<void(CItem&)>;

    ItemTest() { AllowItemsWithoutAccounts(); }

    // The least that lets an item of its type be saved.
    static void Complete(CItem& item) {
        if (item.IsInventoryOrAssembly()) {
            item.SetInvAccnt(CAccnt(SPECIAL_INVENTORY, specialCreate, true, featurePlain));
        }
        if (item.GetType() != ITEM_SALES_TAX) return;
        // A sales tax gets an agency of its own, called after the item, so the item's name has to
        // be set before: State gets "Agency of State".
        CName agency(0, featurePlain);
        agency.SetType(NAME_VENDOR);
        agency.SetName((std::string("Agency of ") + item.GetName()).c_str());
        EXPECT_EQ(agency.Save(), Result::ok);
        item.SetTaxAgency(agency);
    }
    // The type comes before Complete, which decides by it, and the fill comes after, so it can
    // replace what Complete has set. A save that warns is accepted, one that fails isn't. The item
    // returned is read back by its record number.
    static CItem AddItem(const char* name, ItemTypeType type, const Fill& fill = {}) {
        CItem item(0, featurePlain);
        item.SetName(name);
        EXPECT_EQ(item.SetType(type), Result::ok);
        Complete(item);
        if (fill) fill(item);
        EXPECT_FALSE(Result::Failed(item.Save())) << name;
        return CItem(item.GetRecNum(), featurePlain);
    }
    static CItem AddAssembly(const char* name, const std::vector<CItem>& components) {
        return AddItem(name, ITEM_ASSEMBLY, [&](CItem& item) {
            // The lines are made first and then filled by position. An invalid CItem leaves its
            // line empty without moving the ones after it.
            item.SetSubCount(components.size());
            for (std::size_t line = 0; line < components.size(); ++line) {
                EXPECT_EQ(item.SetComponentItem(line, components[line]), Result::ok);
            }
        });
    }
};

TEST_F(ItemTest, FieldsAreJudgedByTheType) {
    const std::string fifty(50, 'x'), longer(51, 'x');
    const CSalesTaxCode code(1, featurePlain);
    const CItem service = AddItem("Work", ITEM_SERVICE), group = AddItem("Kit", ITEM_GROUP);
    const auto price = [](BalType price) {
        return [=](CItem& i) { return i.SetSalesPrice(price); };
    };
    const auto cost = [](CItem& i) { return i.SetGrossUnitCost(Money(-1)); };
    // The comma expression sets the purchase date to 2 March 2024, drops that answer and returns
    // the one for the sale. The same day is accepted, the day before is refused, and no date at
    // all is accepted.
    const auto sold = [](DateType32 day) {
        return [=](CItem& i) { return i.SetPurchaseDate({2, 3, 2024}), i.SetSaleDate(day); };
    };
    // Blanking the point first lets the maximum of 10 be set without regard to it, and just the
    // last answer is returned. 9 passes and 10 doesn't: the point must stay below the maximum.
    const auto reorder = [](double point) {
        return [=](CItem& i) {
            i.SetReorderPoint(noQuantity);
            i.SetMaxReorderQnty(Quantity(10));
            return i.SetReorderPoint(Quantity(point));
        };
    };
    // A case is a setter and its answer on a new item of the type; nothing is saved. What one type
    // takes another refuses: -10 is a price for a discount, but -1 isn't one for an inventory
    // item. Member 49 is the last place of fifty, so 50 is an invalid argument.
    const struct {
        ItemTypeType type;
        std::function<ResultCode(CItem&)> set;
        ResultCode result;
    } cases[] = {
        {ITEM_SERVICE, price(Money(-1)), Result::ok},
        {ITEM_INVENTORY, price(Money(-1)), ItemResult::wrongSign},
        {ITEM_DISCOUNT, price(Money(-10)), Result::ok},
        {ITEM_DISCOUNT, price(Percent(10)), ItemResult::wrongSign},
        {ITEM_FIXED_ASSET, price(Percent(10)), ItemResult::percentageNotAllowed},
        {ITEM_SALES_TAX_GROUP, price(Percent(10)), ItemResult::rateOfTaxGroup},
        {ITEM_SERVICE, cost, Result::ok},
        {ITEM_ASSEMBLY, cost, ItemResult::wrongSign},
        {ITEM_FIXED_ASSET, cost, ItemResult::assetCostNegative},
        {ITEM_SERVICE, [&](CItem& i) { return i.SetLongDesc(longer); }, Result::ok},
        {ITEM_FIXED_ASSET, [&](CItem& i) { return i.SetPurchaseDesc(fifty); }, Result::ok},
        {ITEM_FIXED_ASSET, [&](CItem& i) { return i.SetLongDesc(longer); },
         ItemResult::textTooLong},
        {ITEM_SERVICE, [&](CItem& i) { return i.SetLocation(longer); }, Result::ok},
        {ITEM_FIXED_ASSET, [&](CItem& i) { return i.SetLocation(longer); },
         ItemResult::textTooLong},
        {ITEM_FIXED_ASSET, [](CItem& i) { return i.SetAccDepr(Money(-1)); },
         ItemResult::amountOutOfRange},
        {ITEM_FIXED_ASSET, sold({2, 3, 2024}), Result::ok},
        {ITEM_FIXED_ASSET, sold({1, 3, 2024}), ItemResult::soldBeforeBought},
        {ITEM_FIXED_ASSET, sold(NullDate), Result::ok},
        {ITEM_INVENTORY, reorder(9), Result::ok},
        {ITEM_INVENTORY, reorder(10), ItemResult::reorderPointTooHigh},
        {ITEM_ASSEMBLY, [](CItem& i) { return i.SetMaxReorderQnty(Quantity(-1)); },
         ItemResult::reorderQuantityTooLow},
        {ITEM_SERVICE, [](CItem& i) { return i.SetMaxReorderQnty(Quantity(1)); }, 1},
        {ITEM_INVENTORY, [](CItem& i) { return i.SetTotalValue(Money(-1)); },
         ItemResult::negativeTotalValue},
        {ITEM_INVENTORY, [](CItem& i) { return i.SetManPartNum("A1"); }, Result::ok},
        {ITEM_SERVICE, [](CItem& i) { return i.SetManPartNum("A1"); },
         ItemResult::partNumberNotAllowed},
        {ITEM_DISCOUNT, [&](CItem& i) { return i.SetSalesTaxCode(code); }, Result::ok},
        {ITEM_PAYMENT, [&](CItem& i) { return i.SetSalesTaxCode(code); },
         ItemResult::typeHasNoTaxCode},
        {ITEM_DISCOUNT, [](CItem& i) { return i.SetIsAmountInclTax(true); },
         ItemResult::typeCannotIncludeTax},
        {ITEM_SERVICE, [](CItem& i) { return i.SetIsAmountInclTax(true); },
         ItemResult::amountsCannotIncludeTax},
        {ITEM_GROUP, [&](CItem& i) { return i.SetParent(service); }, ItemResult::typeHasNoSubs},
        {ITEM_ASSEMBLY, [&](CItem& i) { return i.SetSubItem(0, group); },
         ItemResult::componentType},
        {ITEM_SALES_TAX_GROUP, [&](CItem& i) { return i.SetSubItem(0, service); },
         ItemResult::notASalesTax},
        {ITEM_GROUP, [&](CItem& i) { return i.SetSubItem(49, service); }, Result::ok},
        {ITEM_GROUP, [&](CItem& i) { return i.SetSubItem(50, service); }, Result::invalidArgument},
        {ITEM_SERVICE, [](CItem& i) { return i.SetType(ITEM_GROUP_END); }, Result::invalidArgument},
    };
    for (const auto& c : cases) {
        CItem item(0, featurePlain);
        item.SetType(c.type);
        EXPECT_EQ(c.set(item), c.result) << "case " << &c - cases;
    }
}

TEST_F(ItemTest, SomeChangesNeedTheFileAloneOrAnItemWithoutParts) {
    CItem whole = AddItem("Paint", ITEM_NON_INVENTORY), alone = AddItem("Nail", ITEM_NON_INVENTORY);
    // Red makes Paint an item with a part, which fixes the type of Paint. Nail has none and could
    // still become an inventory item, as long as the file has one user.
    AddItem("Red", ITEM_NON_INVENTORY, [&](CItem& item) { item.SetParent(whole); });
    AddItem("Work", ITEM_SERVICE);
    EXPECT_EQ(Names(GetItemListPtr()), "Work Nail Paint Red");
    EXPECT_EQ(whole.SetType(ITEM_SERVICE), ItemResult::typeOfItemWithSubs);
    EXPECT_EQ(alone.ValidateType(ITEM_INVENTORY), Result::ok);

    // A second user is in the file from here to the end of the test. Becoming an inventory item
    // and turning on passed through are now refused; setting the latter to false is not.
    const OtherUser ben(path);
    EXPECT_EQ(alone.SetType(ITEM_INVENTORY), ItemResult::toInventoryNeedsSingleUser);
    EXPECT_EQ(alone.SetIsPassedThru(true), ItemResult::passedThruNeedsSingleUser);
    EXPECT_EQ(alone.SetIsPassedThru(false), Result::ok);
}

TEST_F(ItemTest, ASaveClearsWhatTheTypeHasNoUseFor) {
    const CPayMeth method(Add<CPayMeth>("Barter"), featurePlain);
    const CSalesTaxCode code(1, featurePlain);
    // A letter stands for a field that is still filled after the save and a dash for one that was
    // cleared, in the order of the list beside kept.
    const struct {
        ItemTypeType type;
        const char*
            kept;  // price, cost, tax code, reorder point, build point, method, custom field
        ResultCode last;
    } cases[] = {
        {ITEM_SERVICE, "p-t---f", ItemCleared::paymentMethod},
        {ITEM_INVENTORY, "pctr--f", ItemCleared::paymentMethod},
        {ITEM_ASSEMBLY, "pct-b-f", ItemCleared::paymentMethod},
        {ITEM_SUBTOTAL, "-------", ItemCleared::customFields},
        {ITEM_GROUP, "------f", ItemCleared::paymentMethod},
        {ITEM_DISCOUNT, "p-t---f", ItemCleared::paymentMethod},
        {ITEM_PAYMENT, "-----mf", ItemCleared::assemblyBuildPoint},
        {ITEM_SALES_TAX, "p------", ItemCleared::customFields},
    };
    for (const auto& c : cases) {
        CItem item(0, featurePlain);
        item.SetName(std::to_string(c.type).c_str());
        // The price has to suit the type that is set further down: a rate for a tax, a negative
        // amount for a discount.
        item.SetSalesPrice(c.type == ITEM_SALES_TAX  ? Percent(3)
                           : c.type == ITEM_DISCOUNT ? Money(-3)
                                                     : Money(3));
        item.SetUnitCost(Money(2));
        item.SetSalesTaxCode(code);
        item.SetReorderInventoryQnty(Quantity(9));
        item.SetReorderPoint(Quantity(1));
        item.SetReorderAssemblyQnty(Quantity(9));
        item.SetAssemblyBuildPoint(Quantity(1));
        item.SetPaymentMethod(method);
        item.SetCustFieldData(14, "Blue");
        // Set last, because setters judge by the type: an item that was already a payment would
        // refuse the tax code.
        item.SetType(c.type);
        // The answer tells just the last thing that was cleared. The payment method comes after
        // the build point, and the custom fields come last, so a payment, which keeps its method,
        // answers with the build point.
        EXPECT_EQ(item.SetDataBeforeValidate(), c.last) << c.type;
        Complete(item);
        const ResultCode saved = item.Save();
        ASSERT_FALSE(Result::Failed(saved)) << c.type << ' ' << std::hex << saved;

        const CItem read(item.GetRecNum(), featurePlain);
        const auto mark = [](bool kept, char letter) { return kept ? letter : '-'; };
        const std::string kept{mark(read.GetSalesPrice().IsNonZero(), 'p'),
                               mark(read.GetUnitCost().IsNonZero(), 'c'),
                               mark(read.GetSalesTaxCode().IsValid(), 't'),
                               mark(IsEntered(read.GetReorderPoint()), 'r'),
                               mark(IsEntered(read.GetAssemblyBuildPoint()), 'b'),
                               mark(read.GetPaymentMethod().IsValid(), 'm'),
                               mark(*read.GetCustFieldData(14), 'f')};
        EXPECT_EQ(kept, c.kept) << c.type;
        EXPECT_EQ(read.GetAverageCost(), Money(read.IsInventoryOrAssembly() ? 2 : 0));
        EXPECT_EQ(read.GetPostAccnt().IsSpecial(SPECIAL_SALES_TAX), c.type == ITEM_SALES_TAX);
    }

    CItem part(0, featurePlain);
    part.SetName("Part");
    // The parent is set before the type that may not have one, so it is the save that has to
    // refuse the pair.
    part.SetParent(CItem(1, featurePlain));
    part.SetType(ITEM_SUBTOTAL);
    EXPECT_EQ(part.Save(), ItemResult::typeIsNeverSub);
}

TEST_F(ItemTest, AnAssemblyKeepsItsComponentsAndTheirCost) {
    const CItem bolt = AddItem("Bolt", ITEM_INVENTORY, [](CItem& i) { i.SetUnitCost(Money(.25)); });
    const CItem work = AddItem("Work", ITEM_SERVICE, [](CItem& i) {
        i.SetIsPassedThru(true);
        i.SetUnitCost(Money(20));
    });
    const CItem spare = AddItem("Spare", ITEM_SERVICE);
    CItem frame = AddAssembly("Frame", {bolt, CItem(), work, spare});
    Listener listener;
    frame.AdviseBomTotalCost(listener.AsFunctor());
    frame.SetUnitCost(Money(7));
    frame.SetPrefCostOverride(assemblyCostOfComponents);
    frame.SetGroupQty(0, Quantity(6));
    // The override replaces the 7 by the sum of the lines: 6 x .25 = 1.5 for Bolt and 20 for Work,
    // whose blank quantity counts as one. The empty line and Spare add nothing.
    EXPECT_EQ(frame.GetUnitCost(), Money(21.5));
    EXPECT_EQ(listener.heard, 1);
    // Cuts off the fourth line, so the saved assembly no longer names Spare. The empty second line
    // stays and keeps Work at index 2.
    frame.SetSubCount(3);
    EXPECT_EQ(frame.Save(), Result::ok);
    EXPECT_TRUE(IsNamedInLists(work));
    EXPECT_FALSE(IsNamedInLists(spare));

    const int recNum = frame.GetRecNum();
    Reopen();
    const CItem read(recNum, featurePlain);
    const CItem &first = read.GetSubItem(0), &last = read.GetComponentItem(2);
    EXPECT_STREQ(first.GetName(), "Bolt");
    EXPECT_STREQ(last.GetName(), "Work");
    EXPECT_EQ(read.GetNonNullComponentsNumber(), 2);  // a blank quantity is saved as one
    EXPECT_EQ(read.GetBeforeOverrideUnitCost(), Money(7));

    // A copy that is edited has its own lines, at their places.
    CItem copy(read);
    copy.SetComponentItem(0, CItem());
    EXPECT_STREQ(copy.GetComponentItem(2).GetName(), "Work");
    EXPECT_STREQ(read.GetComponentItem(0).GetName(), "Bolt");
}

TEST_F(ItemTest, ItemsAndTheirLinesHaveUnits) {
    CUnit count(0, featurePlain), dozen(0, featurePlain);
    count.SetName("Count");
    ASSERT_TRUE(count.WriteToDisk());
    dozen.SetName("Dozen");
    dozen.SetParent(count);
    ASSERT_TRUE(dozen.WriteToDisk());
    const CItem bolt = AddItem("Bolt", ITEM_INVENTORY, [&](CItem& i) { i.SetUnitSet(count); });
    for (const ItemTypeType type : {ITEM_ASSEMBLY, ITEM_GROUP}) {
        const CItem item = AddItem(std::to_string(type).c_str(), type, [&](CItem& item) {
            // A unit with a parent isn't a set, so dozen is refused where count is taken. For a
            // single line the dozen is allowed.
            EXPECT_EQ(item.SetUnitSet(dozen), ListResult::noParent);
            EXPECT_EQ(item.SetUnitSet(count), Result::ok);
            item.SetSubCount(2);
            item.SetSubItem(1, bolt);
            EXPECT_EQ(item.SetSubUnit(1, dozen), Result::ok);
        });
        // The item was read back after its save: the group has lost its own unit set, but its line
        // keeps the dozen. GetComponentUnit has an answer for the assembly and none for the group.
        EXPECT_EQ(item.GetUnitSet().IsValid(), type == ITEM_ASSEMBLY);
        EXPECT_EQ(item.GetSubUnit(1), dozen);
        EXPECT_EQ(item.GetComponentUnit(1).IsValid(), type == ITEM_ASSEMBLY);
    }
}

TEST_F(ItemTest, AnAssemblyIsNeverItsOwnComponent) {
    const CItem bolt = AddItem("Bolt", ITEM_INVENTORY);
    CItem wheel = AddAssembly("Wheel", {bolt});
    // Cart holds Axle and Axle holds Wheel, so the search has to go down two levels to find that
    // Cart contains Wheel.
    const CItem axle = AddAssembly("Axle", {bolt, wheel}), cart = AddAssembly("Cart", {axle});
    const CItem other = AddAssembly("Other", {bolt});
    EXPECT_EQ(wheel.ValidateComponent(wheel), ItemResult::componentIsAssembly);
    EXPECT_EQ(wheel.ValidateComponent(cart), ItemResult::componentContainsAssembly);
    EXPECT_EQ(wheel.ValidateComponent(other), Result::ok);

    // The question has an answer also where a file has a circle.
    wheel.SetComponentItem(0, cart);
    // The stored circle runs from Wheel to Cart to Axle and back to Wheel. A search of Cart that
    // didn't keep track of where it had been would never end. Other isn't in the circle, so the
    // answer is ok.
    ASSERT_TRUE(wheel.WriteToDisk());
    EXPECT_EQ(other.ValidateComponent(cart), Result::ok);
}

TEST_F(ItemTest, ATaxGroupAddsUpItsRates) {
    const CItem state =
        AddItem("State", ITEM_SALES_TAX, [](CItem& i) { i.SetSalesPrice(Percent(5)); });
    const CItem city =
        AddItem("City", ITEM_SALES_TAX, [](CItem& i) { i.SetSalesPrice(Percent(2)); });
    const CItem both = AddItem("Both", ITEM_SALES_TAX_GROUP, [&](CItem& item) {
        // The middle line stays empty to show that the sum passes over it and the save drops it: 5
        // + 2 = 7, and two lines are left.
        item.SetSubCount(3);
        item.SetSubItem(0, state);
        item.SetSubItem(2, city);
    });
    EXPECT_EQ(BalPickyCompare(both.GetSalesPrice(), Percent(7)), 0);
    EXPECT_TRUE(both.CompareView(18) && state.CompareView(18) && !state.CompareView(12));

    CName agency(0, featurePlain);
    agency.SetType(NAME_VENDOR);
    agency.SetName("Province");
    agency.SetIsTaxOnTax(true);
    ASSERT_TRUE(agency.WriteToDisk());
    const CItem onTop = AddItem("On top", ITEM_SALES_TAX, [&](CItem& item) {
        item.SetSalesPrice(Percent(10));
        item.SetTaxAgency(agency);
    });
    CItem changed(both);
    EXPECT_EQ(changed.GetSubCount(), 2);  // the empty line is gone
    changed.SetSubCount(3);
    changed.SetSubItem(1, onTop);
    changed.SetSubItem(2, city);
    // Province taxes the taxes before it: 10 percent of 105 is 10.5. City stands after it and
    // isn't in that base, so the sum is 5 + 10.5 + 2 = 17.5.
    EXPECT_EQ(changed.GetSalesPrice(), Percent(5 + 10.5 + 2));
    changed.SetSubItem(0, CItem());
    EXPECT_EQ(changed.GetSalesPrice(), Percent(10 + 2));
}

TEST_F(ItemTest, AnEditKeepsWhatTransactionsChangedMeanwhile) {
    const int recNum = AddItem("Bolt", ITEM_INVENTORY).GetRecNum();
    const CItem whole = AddItem("Hardware", ITEM_INVENTORY);
    // One object edits the record under a lock while the other changes the quantities of the same
    // record, as a posting would.
    CItem edited(recNum, featureSeparateEdit), posted(recNum, featurePlain);
    ASSERT_TRUE(edited.AcquireWriteLock());
    edited.SetParent(whole);
    posted.InternalSetQtyOnHand(Quantity(7));
    posted.InternalSetQtyOnSalesOrder(Quantity(2));
    ASSERT_TRUE(posted.WriteToDisk(writeInternalFields));
    // The edit sees the new quantities at once: 7 on hand less 2 ordered are 5. Its save must then
    // write the parent without putting back the quantities it began with.
    EXPECT_EQ(edited.GetQtyAvailable(), Quantity(5));
    EXPECT_EQ(edited.Save(), Result::ok);
    edited.ReleaseAllLocks();

    const CItem read(recNum, featurePlain);
    EXPECT_EQ(read.GetQtyOnHand(), Quantity(7));
    EXPECT_EQ(read.GetParent(), whole);
    EXPECT_FALSE(read.HasDiskData());
}

TEST_F(ItemTest, EmptyLinesAtTheEndAreNoEdit) {
    const CItem bolt = AddItem("Bolt", ITEM_INVENTORY);
    CItem edited(AddAssembly("Wheel", {bolt}).GetRecNum(), featureSeparateEdit);
    ASSERT_TRUE(edited.AcquireWriteLock());
    // One component plus four empty lines is the same assembly, so the count alone is no edit. The
    // quantity of a filled line is.
    edited.SetSubCount(5);
    EXPECT_FALSE(edited.IsEditDataDirty(nullptr));
    edited.SetComponentQty(0, Quantity(2));
    EXPECT_TRUE(edited.IsEditDataDirty(nullptr));
    edited.ReleaseWriteLock();
}

TEST_F(ItemTest, DescriptionsFollowTheSidesOfTheItem) {
    CItem item = AddItem("Work", ITEM_SERVICE);
    const auto described = [&] {
        char text[100];
        item.GetDescName(showBoth, text);
        return std::string(text);
    };
    EXPECT_EQ(described(), "Work");
    item.SetLongDesc("Sold");
    item.SetPurchaseDesc("Bought");
    // The preference alone doesn't bring up the purchase text: the item must also be passed
    // through, and until then the sales text is shown.
    Prefer([](PrefsTag& prefs) { prefs.SetUsePurchaseDescription(true); });
    EXPECT_EQ(described(), "Work (Sold)");
    item.SetIsPassedThru(true);
    EXPECT_EQ(described(), "Work (Bought)");
    EXPECT_STREQ(item.GetTypeAbbreviation(), "Service");
}

TEST_F(ItemTest, SerialNumberRulesFallBackOnTheCompany) {
    CItem item = AddItem("Bolt", ITEM_INVENTORY);
    // The item has no rule of its own yet, so its getters answer with the company's. The same
    // object gives other answers once the preferences change, without being touched.
    EXPECT_EQ(item.GetSerialLotNumberEnabled(), serialNotTracked);
    EXPECT_EQ(item.GetExpDateBlankWarn(), emptyExpirationWarned);
    Prefer([](PrefsTag& prefs) {
        prefs.SetLotNumberTracking(true);
        prefs.SetSerialNumberMandatory(true);
        prefs.SetSerialNumberDuplicateWarnType(2);
        prefs.SetExpirationDateTracking(true);
        prefs.SetExpirationDateBlankWarnType(2);
    });
    EXPECT_EQ(item.GetSerialLotNumberEnabled(), serialTracked);
    EXPECT_EQ(item.GetSerialNumberValueType(), emptySerialRefused);
    EXPECT_EQ(item.GetSerialNumberDuplicateWarnType(), serialRefuse);
    EXPECT_EQ(item.GetExpDateBlankWarn(), emptyExpirationRefused);

    // From here the item has its own rules, and they go before the company's even where they are
    // laxer.
    item.SetSerialLotNumberEnabled(serialNotTracked);
    item.SetSerialNumberValueType(emptySerialAccepted);
    item.SetSerialNumberDuplicateWarn(serialWarn);
    item.SetExpirationDateState(emptyExpirationAccepted);
    EXPECT_EQ(item.GetSerialLotNumberEnabled(), serialNotTracked);
    EXPECT_EQ(item.GetSerialNumberValueType(), emptySerialAccepted);
    EXPECT_EQ(item.GetSerialNumberDuplicateWarnType(), serialWarn);
    EXPECT_EQ(item.GetExpDateBlankWarn(), emptyExpirationAccepted);
}

TEST_F(ItemTest, TakesOverTheItemsOfEarlierVersions) {
    std::string numbers;
    // The order matters: the first INSERT names no columns, so its values follow recnum, change,
    // name, description, price and form, and then this list.
    for (const char* column :
         {"delete_count", "deleted", "inactive", "to_be_deleted", "created", "modified", "type",
          "is_group", "reimbursable", "used_on_purchases", "income_account_id",
          "inventory_account_id", "cost_of_goods_account_id", "tax_agency_id", "payment_method_id",
          "class_id", "sales_tax_code_id", "purchase_tax_code_id"}) {
        numbers += std::string(", ") + column + " INTEGER NOT NULL DEFAULT 0";
    }
    // The tables are made again with fewer columns, as an earlier version had them. 150000 is a
    // price of 1.5, and the kit has its member at place 2 with nothing at 0 and 1.
    EXPECT_OK(Db().Execute(
        "DROP TABLE items; DROP TABLE item_members; DROP TABLE item_components;"
        " CREATE TABLE items (recnum INTEGER PRIMARY KEY, change BIGINT NOT NULL,"
        " name TEXT NOT NULL DEFAULT '', description TEXT NOT NULL DEFAULT '', sales_price BIGINT,"
        " sales_price_form SMALLINT NOT NULL DEFAULT 32" +
        numbers +
        "); INSERT INTO items VALUES"
        " (1, 1, 'Bolt', 'Of steel', 150000, 0, 0, 0, 1, 0, 70, 80, 1, 0, 1, 1, 1, 2, 3, 4, 5, 6, "
        "1, 2);"
        " INSERT INTO items (recnum, change, name, type, is_group) VALUES (2, 2, 'Kit', 7, 1);"
        " CREATE TABLE item_members (item_id INTEGER NOT NULL, place INTEGER NOT NULL,"
        " member_id INTEGER NOT NULL, PRIMARY KEY (item_id, place));"
        " INSERT INTO item_members VALUES (2, 2, 1)"));
    Reopen();
    for (const FeatureType feature : {featurePlain, featureReadOnlyDisk}) {
        const CItem bolt(1, feature);
        EXPECT_STREQ(bolt.GetLongDesc(), "Of steel");
        EXPECT_EQ(bolt.GetSalesPrice(), Money(1.5));
        EXPECT_EQ(
            (std::vector<std::int64_t>{
                bolt.GetIsHidden(), bolt.GetTimeStamp(), bolt.GetModTimeStamp(), bolt.GetType(),
                bolt.GetIsPassedThru(), bolt.GetIsUsedOnPurchTrans(),
                bolt.GetPostAccnt().GetRecNum(), bolt.GetInvAccnt().GetRecNum(),
                bolt.GetCogsAccnt().GetRecNum(), bolt.GetTaxAgency().GetRecNum(),
                bolt.GetPaymentMethod().GetRecNum(), bolt.GetClass().GetRecNum(),
                bolt.GetSalesTaxCode().GetRecNum(), bolt.GetPurchTaxCode().GetRecNum()}),
            (std::vector<std::int64_t>{1, 70, 80, ITEM_INVENTORY, 1, 1, 1, 2, 3, 4, 5, 6, 1, 2}));
        // What the file lacked is as in a new item.
        EXPECT_EQ(bolt.GetSubCount(), 0);
        EXPECT_FALSE(IsEntered(bolt.GetReorderPoint()) || IsEntered(bolt.GetCostBasis()));
        EXPECT_EQ(bolt.GetSerialLotNumberActualValue(), serialMandatoryAsCompany);
    }
    CItem kit(2, featurePlain);
    // Places count from 0, so a single member at place 2 means three lines, two of them empty.
    EXPECT_EQ(kit.GetSubCount(), 3);
    EXPECT_FALSE(IsEntered(kit.GetGroupQty(2)));  // and so counts as one, not as none
    kit.SetName("Set");
    EXPECT_FALSE(Result::Failed(kit.Save()));
    EXPECT_STREQ(CItem(2, featurePlain).GetSubItem(2).GetName(), "Bolt");
}

TEST_F(ItemTest, WhatCodeLeavesOutOfANewItemIsNotZero) {
    CItem bolt(newRecNum, featurePlain), kit(newRecNum, featurePlain);
    bolt.SetType(ITEM_INVENTORY);
    // Succeeds because the maximum is blank. If it were zero, a point of 4 would be above it and
    // refused.
    EXPECT_EQ(bolt.SetReorderPoint(Quantity(4)), Result::ok);
    kit.SetType(ITEM_GROUP);
    kit.SetSubCount(1);
    EXPECT_FALSE(IsEntered(kit.GetGroupQty(0)));
}

TEST_F(ItemTest, ANewItemBeginsWithWhatItsTypeNeeds) {
    Prefer([](PrefsTag& prefs) { prefs.SetSalesTaxEnabled(true); });
    // Starts an item with a percentage as its price, to see what becomes of it: a service gets a
    // blank instead, a tax gets zero percent.
    const auto begin = [](CItem& item, ItemTypeType type) {
        item.SetSalesPrice(Percent(3));
        item.SetType(type);
        EXPECT_EQ(item.InitializeListData(), Result::ok);
    };
    CItem part(newRecNum, featureSeparateEdit), work(part), tax(part);
    part.SetInvAccnt(CAccnt(SPECIAL_RETAINED_EARNINGS, specialCreate, true, featurePlain));
    begin(part, ITEM_INVENTORY);
    EXPECT_TRUE(part.GetInvAccnt().IsSpecial(SPECIAL_INVENTORY));
    EXPECT_TRUE(part.GetCogsAccnt().IsSpecial(SPECIAL_COST_OF_GOODS_SOLD));
    EXPECT_TRUE(part.GetTaxable());
    // The flags are compared because the kind of zero counts: a quantity here, a percentage for
    // the markup.
    EXPECT_EQ(part.GetQtyOnSalesOrder().flags, zeroQuantity.flags);
    EXPECT_EQ(part.GetMarkup().flags, zeroPercent.flags);
    EXPECT_EQ(part.SetReorderPoint(Quantity(5)), Result::ok);
    EXPECT_EQ(part.SetTaxable(false), Result::ok);
    // An untaxed item isn't one without a code; it has a valid code that isn't taxable.
    EXPECT_TRUE(part.GetSalesTaxCode().IsValid() && !part.GetTaxable());
    part.SetName("Bolt");
    part.SetSalesPrice(Money(3));
    ASSERT_EQ(part.Save(), Result::ok);
    // On a stored item this must not start over: the point of 5 stays.
    part.InitializeListData();
    EXPECT_EQ(part.GetReorderPoint(), Quantity(5));

    begin(work, ITEM_SERVICE);
    EXPECT_EQ(work.GetSalesPrice().flags, BalType::blank);
    EXPECT_TRUE(work.GetInvAccnt().IsNotValid());
    begin(tax, ITEM_SALES_TAX);
    EXPECT_EQ(tax.GetSalesPrice().flags, zeroPercent.flags);
    // Announces the check that the next call fails, so it has to come first. A sales tax can't
    // itself be made taxable.
    failedChecks.Expect("taxable == FALSE");
    EXPECT_EQ(tax.SetTaxable(true), Result::invalidArgument);
}

TEST_F(ItemTest, ANewItemIsTaxedAlsoWhenCodeMakesIt) {
    Prefer([](PrefsTag& prefs) { prefs.SetSalesTaxEnabled(true); });
    for (const FeatureType feature : {featurePlain, featureSeparateEdit}) {
        CItem work(0, feature);
        // The view counts types from one, hence the + 1. InitializeListData isn't called here, and
        // the item is taxable all the same.
        work.SetTypeFromView(ITEM_SERVICE + 1);
        EXPECT_TRUE(work.GetTaxable());
        EXPECT_EQ(work.SetTaxable(false), Result::ok);
        EXPECT_FALSE(work.GetTaxable());
        EXPECT_EQ(work.SetTaxable(true), Result::ok);
        EXPECT_TRUE(work.GetTaxable());
    }
}

TEST_F(ItemTest, AMemberThatIsTakenOffAGroupIsFree) {
    const CItem bolt = AddItem("Bolt", ITEM_INVENTORY), nut = AddItem("Nut", ITEM_INVENTORY);
    CItem kit = AddItem("Kit", ITEM_GROUP, [&](CItem& item) {
        item.SetSubCount(2);
        item.SetSubItem(0, bolt);
        item.SetSubItem(1, nut);
    });
    // Drops Nut from the end. It is free once the kit is saved, while Bolt, still a member, isn't.
    kit.SetSubCount(1);
    EXPECT_EQ(kit.Save(), Result::ok);
    EXPECT_TRUE(IsNamedInLists(bolt));
    EXPECT_FALSE(IsNamedInLists(nut));
}

TEST_F(ItemTest, EveryCopyOfAGroupsEndIsOne) {
    for (const FeatureType from : {featurePlain, featureFreshCopy, featureSeparateEdit}) {
        const CItem end(groupEndRecNum, from);
        EXPECT_EQ(CItem(end).GetType(), ITEM_GROUP_END) << from;
        // Starts out empty, so its type can come from the assignment alone. Copying by
        // construction is checked apart, as either way could lose the type.
        CItem item;
        item = end;
        EXPECT_EQ(item.GetType(), ITEM_GROUP_END) << from;
    }
}

TEST_F(ItemTest, FillsARowFromTheDataLayersQuery) {
    QueryRow row;
    const CItem item = AddItem("Bolt", ITEM_SERVICE);
    // The keys are positions in the query and the values are texts. item was opened before the row
    // is filled in and still shows the new values, so it reads the cached record that the row
    // changes.
    row.values = {{3, "2"},    {8, "1"},    {10, "1"},          {11, "8"}, {13, "Rebate"},
                  {14, "2.5"}, {23, "-10"}, {37, "2024-05-31"}, {84, "-1"}};
    EXPECT_OK(CItem::PopulateCacheForRecord(row));
    EXPECT_STREQ(item.GetName(), "Rebate");
    EXPECT_TRUE(item.GetIsHidden());
    EXPECT_EQ(item.GetType(), ITEM_DISCOUNT);
    EXPECT_EQ(item.GetDepositType(), DEPOSIT_UNDEPOSITED);
    EXPECT_EQ(item.GetQtyOnHand(), Quantity(2.5));
    EXPECT_EQ(item.GetSalesPrice(), Percent(-10));
    EXPECT_EQ(item.GetPurchaseDate(), (DateType32{31, 5, 2024}));
    EXPECT_EQ(item.GetSerialLotNumberActualValue(), serialMandatoryAsCompany);

    row.values[68] = "7";
    EXPECT_OK(CItem::PopulateCacheForRecord(row));
    EXPECT_TRUE(item.GetMarkup().IsNonZero() && item.GetLandedCost().IsZero());
    // Position 10 has to name a record that exists. The file has one item, so 0, -1 and 2 are all
    // refused.
    for (const char* outside : {"0", "-1", "2"}) {
        row.values[10] = outside;
        EXPECT_TRUE(CItem::PopulateCacheForRecord(row).Failed()) << outside;
    }
}

TEST_F(ItemTest, ADumpShowsTheMembers) {
    const CItem bolt = AddItem("Bolt", ITEM_INVENTORY);
    CItem kit = AddItem("Kit", ITEM_GROUP, [&](CItem& item) {
        item.SetSubCount(1);
        item.SetSubItem(0, bolt);
        item.SetGroupQty(0, noQuantity);
    });
    const std::string file = folder / "dump";
    kit.DumpData(file.c_str());
    std::string dump;
    std::getline(std::ifstream(file), dump, '\0');
    // The blank quantity is dumped as 1. The quantity fields run from 0 to 19 although the kit has
    // a single member.
    for (const char* part : {"\n<ItemObject>\n<Name>Kit</Name>\n<RecNum>2</RecNum>\n<ParentRef>",
                             "<SubItem0>Bolt</SubItem0>\n<GroupQuantity0>1", "<GroupQuantity19>"}) {
        EXPECT_NE(dump.find(part), dump.npos) << part << dump;
    }
    EXPECT_EQ(dump.find("<GroupQuantity20>"), dump.npos);
}

TEST_F(ItemTest, ItemsAreFiledUnderCategories) {
    const CItem loose = AddItem("Loose", ITEM_SERVICE);
    // Loose was saved before there was a category. Once "Uncategorized" exists, the item counts as
    // filed there without being saved again.
    EXPECT_TRUE(loose.GetCategory().IsNotValid());
    CCategory standard(Add<CCategory>("Uncategorized"), featurePlain);
    CCategory tools(Add<CCategory>("Tools"), featurePlain);
    EXPECT_EQ(loose.GetCategory(), standard);
    EXPECT_FALSE(tools.InUse(true));
    AddItem("Saw", ITEM_SERVICE, [&](CItem& item) { item.SetCategory(tools); });
    EXPECT_TRUE(tools.InUse(true));
    EXPECT_FALSE(tools.InUse(false));
    EXPECT_FALSE(tools.DeleteElement());
    // The category that items fall back on has to stay at the top level.
    EXPECT_EQ(standard.SetParent(tools), CategoryResult::defaultIsSub);

    // An inactive category is accepted as long as the company doesn't use categories; once it
    // does, the same one is refused.
    tools.SetIsHidden(true);
    ASSERT_EQ(tools.Save(), Result::ok);
    CItem item(0, featurePlain);
    EXPECT_EQ(item.ValidateCategory(tools), Result::ok);
    Prefer([](PrefsTag& prefs) { prefs.SetActivateCategories(true); });
    EXPECT_EQ(item.SetCategory(tools), ItemResult::categoryUnusable);
    EXPECT_EQ(item.SetDefaultCategory(), Result::ok);
    EXPECT_EQ(item.GetCategory(), standard);
}

TEST_F(ItemTest, CategoriesHaveLongTextsAndAsManyLevelsAsTheCompanySays) {
    CCategory category(0, featurePlain);
    // The limits differ by one: a name may have 254 characters, a description 255. Null is
    // accepted for a description and leaves the text as it was.
    EXPECT_EQ(category.SetName(nullptr), Result::invalidArgument);
    EXPECT_EQ(category.SetName(std::string(255, 'x').c_str()), Result::invalidArgument);
    EXPECT_EQ(category.SetDescription(std::string(255, 'x').c_str()), Result::ok);
    EXPECT_EQ(category.SetDescription(std::string(256, 'y').c_str()),
              CategoryResult::descriptionTooLong);
    EXPECT_EQ(category.SetDescription(nullptr), Result::ok);
    EXPECT_EQ(category.GetDescription(), std::string(255, 'x'));

    // Text that gives no usable number means 3, and so does "0", though "00" is taken as zero; 20
    // is cut to 15. "5" has to be last, since the levels built below rely on it.
    const std::pair<const char*, int> cases[] = {{"", 3},   {"4x", 3},    {"0", 3},   {"00", 0},
                                                 {"-1", 3}, {"99999", 3}, {"20", 15}, {"5", 5}};
    for (const auto& c : cases) {
        Prefer([&](PrefsTag& prefs) { prefs.SetMaxSubCategoryLevel(c.first); });
        EXPECT_EQ(category.GetMaxSubLevel(), c.second) << c.first;
    }

    CCategory deepest(Add<CCategory>("Uncategorized"), featurePlain);
    // With number 0 it is no stored category, so the first part is saved at the top level.
    deepest.SetRecNum(0);
    for (int level = 0; level <= 6; ++level) {
        CCategory part(0, featurePlain);
        part.SetName(std::string(254, static_cast<char>('a' + level)).c_str());
        part.SetParent(deepest);
        // Level 5 is the deepest that the setting of 5 allows, so 6 is refused and deepest stays
        // at the last one that was saved.
        ASSERT_EQ(part.Save(), level <= 5 ? Result::ok : CategoryResult::tooDeep);
        if (level <= 5) deepest = part;
    }
    char fullName[1024];
    // Six names of 254 characters come to more than 1500, so the full name is cut to 1023 and a
    // terminator to fit the buffer.
    EXPECT_EQ(std::strlen(deepest.GetQualifiedName(fullName)), 1023u);

    // Those that exist keep their places when the company allows fewer levels.
    Prefer([](PrefsTag& prefs) { prefs.SetMaxSubCategoryLevel("1"); });
    deepest.SetDescription("Deep");
    // The category is five levels deep under a limit of 1. Neither opening nor verifying the file
    // may complain about it or move it.
    ASSERT_TRUE(deepest.WriteToDisk());
    Reopen();
    EXPECT_EQ(LastMessage(), "");
    EXPECT_EQ(EdListVerify(GetCategoryListPtr(), true), 0);
    const CCategory read(deepest.GetRecNum(), featurePlain);
    EXPECT_EQ(read.GetSubLevel(), 5);
    EXPECT_EQ(std::strlen(read.GetQualifiedName(fullName)), 1023u);
}

}  // namespace
