// The vendors of an item at the terminal.
#include "lists/items/el_citem.h"
#include "lists/names/el_cname.h"
#include "platform/vendormatch/alternate_vendors.h"
#include "tests/host/typist.h"

TEST_F(TerminalTest, VendorsAreComparedAndSorted) {
    const int bolt = Add<CItem>("Bolt");
    // Zeta is added before Acme, against the alphabet, so that sorting visibly changes the order.
    for (const char* name : {"Zeta", "Acme"}) {
        CName vendor(0, featurePlain);
        vendor.SetType(OvEnumerations::NAME_VENDOR);
        vendor.SetName(name);
        ASSERT_EQ(vendor.Save(), Result::ok);
        ASSERT_OK(AlternateVendors::Add(bolt, vendor.GetRecNum()));
    }
    EXPECT_TRUE(Type("ovw:compare_vendor_dialog; set Item Name Bolt; quit")) << typist.seen;
    EXPECT_TRUE(Type("close"));
    SitDown(160);
    Type("ovw:compare_vendor_dialog; set Item Name Bolt; sort vendor name; close");
    // Tells whether Zeta comes first in what was shown after the line. Both names are checked to
    // be there, because comparing positions says nothing if one is missing.
    const auto order = [&](const char* line) {
        const std::string shown = After(line);
        EXPECT_TRUE(Has(shown, "Zeta") && Has(shown, "Acme")) << shown;
        return shown.find("Zeta") < shown.find("Acme");
    };
    EXPECT_TRUE(order("set Item Name Bolt"));
    EXPECT_FALSE(order("sort vendor name"));
    EXPECT_TRUE(FormWinGetOpen().empty());
}
