// To whom sales tax is owed when a line doesn't say.
#include "platform/entrymill/sales_tax_vendor.h"

#include "lists/accounts/el_caccnt.h"
#include "lists/names/el_cname.h"
#include "tests/lists/lists.h"

using namespace OvEnumerations;

// Posts lines to the account Sales Tax Payable and asks which vendor a line without a name belongs
// to. With no vendor on the account, "Sales Tax Agency" is made; once a line names a vendor, that
// one is the answer. The same nameless line is passed each time, so just the lines posted in
// between can change the result.
TEST_F(ListTest, TheVendorOfASalesTaxLineIsFoundOrMade) {
    const int taxPayable = Add<CAccnt>("Sales Tax Payable");
    const auto post = [&](int name) {
        MasterType master;
        EXPECT_TRUE(master.Write());
        TargType line;
        line.SetMaster(master);
        line.SetAccnt(ElementRef(EL_ACCNT, taxPayable));
        line.SetName(ElementRef(EL_NAME, name));
        EXPECT_NE(line.Write(), 0);
        return line;
    };
    const TargType nameless = post(0);
    CName agency(0, featureSingleUser);
    ASSERT_TRUE(RebuildSalesTaxVendorName(agency, nameless));
    EXPECT_STREQ(agency.GetName(), "Sales Tax Agency");
    EXPECT_EQ(agency.GetType(), NAME_VENDOR);

    // A customer now stands on a newer line but isn't a vendor, so the answer must be the record
    // made above and not a twin of it.
    CName again(0, featureSingleUser);
    post(Add<CName>("A customer"));
    ASSERT_TRUE(RebuildSalesTaxVendorName(again, nameless));
    EXPECT_EQ(again.GetRecNum(), agency.GetRecNum());

    CName state(0, featurePlain);
    state.SetName("State Board", CBFunctor0());
    state.SetType(NAME_VENDOR);
    ASSERT_EQ(state.Save(), Result::ok);
    post(state.GetRecNum());
    ASSERT_TRUE(RebuildSalesTaxVendorName(again, nameless));
    EXPECT_STREQ(again.GetName(), "State Board");
}
