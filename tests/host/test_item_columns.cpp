// The item list at the terminal: further columns, one site, and the default category.
#include "host/category_check.h"
#include "lists/items/el_citem.h"
#include "lists/pricing/el_cpricelevel.h"
#include "lists/sites/el_citem_site.h"
#include "lists/sites/el_csite.h"
#include "platform/rollbook/list_search.h"
#include "platform/toolbench/currency_format.h"
#include "tests/host/typist.h"

namespace {

// The screen is made 200 characters wide to leave room for further columns, since a table may drop
// columns on a narrow screen.
struct ItemTerminalTest : TerminalTest {
    ItemTerminalTest() {
        CNotify<CNotifyInitMod>::NotifyAll({});
        SitDown(200);
    }
};

TEST_F(ItemTerminalTest, ThePriceUnderALevelIsAColumnAndADetail) {
    BalType price, more;
    // The level adds 10% to a price of 30, which gives the 33.00 looked for below. The second
    // argument tells how the text is to be read, as a plain amount or as a percentage.
    ASSERT_TRUE(String2Bal("30", 0, price) && String2Bal("10%", BalType::percentage, more));
    CItem repair(Add<CItem>("Repair"), featurePlain);
    repair.SetSalesPrice(price);
    ASSERT_EQ(repair.Save(), Result::ok);
    ASSERT_OK(PrefsChange([](PrefsTag& preferences) { preferences.SetPriceLevelActive(true); }));
    CPriceLevel dearer(0, featurePlain);
    dearer.SetName("Dearer");
    dearer.SetPLValue(more);
    ASSERT_EQ(dearer.Save(), Result::ok);

    // Typed alone, column lists what can be added. Naming the level's column puts it in and naming
    // it again takes it out, so 33.00 must be gone after the last line.
    Type("open Item List; column; column dearer; details Repair; column Dearer Price");
    EXPECT_TRUE(Has(After("column"), "Dearer Price"));
    EXPECT_TRUE(Has(After("column dearer"), "33.00"));
    EXPECT_TRUE(Has(After("details Repair"), "Dearer Price: 33.00"));
    EXPECT_FALSE(Has(After("column Dearer Price"), "33.00"));
}

TEST_F(ItemTerminalTest, ASiteIsChosenWhereThereAreSeveral) {
    Add<CItem>("Repair");
    Type("open Item List; site Van");
    EXPECT_TRUE(Has(After("site Van"), "several sites"));
    ASSERT_OK(PrefsChange([](PrefsTag& preferences) { preferences.SetMultiSite(true); }));
    Add<CSite>("Van");
    // An unknown site is refused with a request to name one, capitals don't matter, and site alone
    // goes back to the view without a chosen site.
    Type("open Item List; site Moon; site van; site");
    EXPECT_TRUE(Has(After("site Moon"), "Name one"));
    EXPECT_TRUE(Has(After("site van"), "(Van)"));
    EXPECT_FALSE(Has(After("site"), "(Van)"));

    // Links the item to the site, which gives the list by site a row to show. Its name is made up
    // of both, Repair at Van. Record 1 is Repair, the one item this test adds.
    CItemSite there(0, featurePlain);
    ASSERT_EQ(there.SetItemId(CItem(1, featurePlain).GetRecNum()), Result::ok);
    ASSERT_EQ(there.SetSiteId(EdListStringToItem(GetSiteListPtr(), "Van", 0, searchExact)),
              Result::ok);
    ASSERT_TRUE(there.WriteToDisk());
    Type("open Item Quantities by Site; select Repair at Van");
    EXPECT_TRUE(Has(After("select Repair at Van"), "1 *Repair at Van\n"));
}

TEST_F(ItemTerminalTest, TheDefaultCategoryComesWhenCategoriesAreSwitchedOn) {
    // Nothing reads this object. It is here for what its constructor and destructor do, so it has
    // to stay in scope until the last line is typed.
    const CategoryCheck check;
    Type("prefer ActivateCategories on; open Item Category List");
    EXPECT_TRUE(Has(After("open Item Category List"), "Uncategorized"));

    // Under another name the record no longer counts as the default category. Switching categories
    // on must then be refused, with the preference left off.
    CCategory first(CCategory::GetDefaultCategoryId(), featurePlain);
    first.SetName("Other");
    ASSERT_TRUE(first.WriteToDisk());
    Type("prefer ActivateCategories off; prefer ActivateCategories on");
    EXPECT_TRUE(Has(typist.seen, "default category is missing"));
    EXPECT_FALSE(PrefGetPrefHandle()->GetActivateCategories());
}

}  // namespace
