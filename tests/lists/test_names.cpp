// Names and items, as the other lists and the transactions know them.
#include "lists/items/el_citem.h"
#include "lists/names/el_cname.h"
#include "lists/small/el_cntyp.h"
#include "platform/rollbook/actions.h"
#include "tests/lists/lists.h"

using namespace OvEnumerations;

class NameTest : public ListTest {
  protected:
    static int AddName(const char* text, NameTypeType type) {
        CName name(0, featurePlain);
        name.SetName(text, CBFunctor0());
        name.SetType(type);
        EXPECT_EQ(name.Save(), Result::ok) << text;
        return name.GetRecNum();
    }
    static std::string View(short view) {
        std::string names;
        AnyElement<CName>(view, [&](const CName& name) {
            names += std::string(name.GetName()) + " ";
            return false;
        });
        return names;
    }
    static BalType Money(int whole) { return BalCreate(BalType::positive, whole, 0); }
};

TEST_F(NameTest, EachViewShowsItsTypes) {
    AddName("Cora", NAME_CUSTOMER);
    AddName("Vic", NAME_VENDOR);
    AddName("Emma", NAME_EMPLOYEE);
    AddName("Otto", NAME_OTHER);
    EXPECT_EQ(View(0), "Cora Emma Otto Vic ");
    EXPECT_EQ(View(1), "Cora ");
    EXPECT_EQ(View(2), "Vic ");
    EXPECT_EQ(View(6), "Emma Otto Vic ") << "whoever can be a sales rep";
    EXPECT_EQ(View(10), "Vic ");

    CName same(0, featurePlain);
    same.SetName("vic", CBFunctor0());
    EXPECT_EQ(same.Save(), ListResult::nameExists);
    EXPECT_EQ(CName(-1, featurePlain).GetType(), NAME_CUSTOMER) << "no such record";
}

TEST_F(NameTest, ReferencesAndBalancesAreKept) {
    const int retail = Add<CCustType>("Retail");
    const int cora = AddName("Cora", NAME_CUSTOMER);
    CName name(cora, featurePlain);
    EXPECT_TRUE(name.GetCustType().IsNotValid());
    name.SetCustType(CCustType(retail, featurePlain), CBFunctor0());
    EXPECT_STREQ(name.GetCustType().GetName(), "Retail") << "from the record";
    EXPECT_TRUE(name.WriteToDisk());
    name.InternalSetDeltaEndingBal(Money(5), Money(7));
    name.InternalSetDeltaEndingBal(Money(5), Money(7));
    EXPECT_TRUE(name.WriteToDisk(3));

    for (const bool again : {false, true}) {
        if (again) Reopen();
        const CName read(cora, featurePlain);
        EXPECT_STREQ(read.GetCustType().GetName(), "Retail") << "from the row";
        EXPECT_EQ(read.GetEndingBal(), Money(10));
        EXPECT_EQ(read.GetEndingBalHome(), Money(14));
    }
    // A balance that changes while somebody edits the name is not lost.
    CName edited(cora, featureSeparateEdit);
    EXPECT_TRUE(edited.AcquireWriteLock());
    edited.SetName("Cora B.", CBFunctor0());
    name.InternalSetDeltaEndingBal(Money(1), Money(1));
    EXPECT_TRUE(name.WriteToDisk(writeInternalFields));
    EXPECT_EQ(edited.Save(), Result::ok);
    edited.ReleaseWriteLock();
    EXPECT_EQ(CName(cora, featurePlain).GetEndingBal(), Money(11));
}

TEST_F(NameTest, TypesOfNamesAndPaymentMethodsOfItemsStay) {
    const int retail = Add<CCustType>("Retail");
    const int paper = Add<CVendorType>("Paper");
    const int cheque = Add<CPayMeth>("Cheque");
    CName customer(AddName("Cora", NAME_CUSTOMER), featurePlain);
    CName vendor(AddName("Vic", NAME_VENDOR), featurePlain);
    CItem item(Add<CItem>("Paid by cheque"), featurePlain);
    CCustType custType(retail, featurePlain);
    CVendorType vendType(paper, featurePlain);
    CPayMeth method(cheque, featurePlain);
    EXPECT_FALSE(custType.InUse(false) || vendType.InUse(false) || method.InUse(false));

    // A customer's vendor type says nothing.
    customer.SetVendType(vendType, CBFunctor0());
    customer.SetCustType(custType, CBFunctor0());
    EXPECT_TRUE(customer.WriteToDisk());
    EXPECT_FALSE(vendType.InUse(false));
    vendor.SetVendType(vendType, CBFunctor0());
    EXPECT_TRUE(vendor.WriteToDisk());
    item.SetPaymentMethod(method, CBFunctor0());
    EXPECT_TRUE(item.WriteToDisk());

    EXPECT_TRUE(vendType.InUse(false));
    EXPECT_FALSE(method.DeleteElement());
    EXPECT_TRUE(person.messages.empty());
    EXPECT_FALSE(EdListDoDelete(GetPayMethListPtr(), 0, &method, true, deleteNow));
    EXPECT_NE(LastMessage().find("an item uses it"), std::string::npos);
    person.clicks = {"Make &Inactive"};
    EXPECT_FALSE(EdListDoDelete(GetCTypeListPtr(), 0, &custType, true, deleteNow));
    EXPECT_TRUE(CCustType(retail, featurePlain).GetIsHidden());
}
