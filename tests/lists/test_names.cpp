// Names and items, as the other lists and the transactions know them.
#include "frame/lookups.h"
#include "lists/accounts/el_caccnt.h"
#include "lists/items/el_citem.h"
#include "lists/items/el_item.h"
#include "lists/memorized/el_cmtrn.h"
#include "lists/names/el_cname.h"
#include "lists/small/el_cntyp.h"
#include "lists/small/el_cpmet.h"
#include "platform/entrymill/transactions.h"
#include "platform/rollbook/actions.h"
#include "platform/toolbench/dates.h"
#include "tests/lists/lists.h"

using namespace OvEnumerations;

// The helpers save names through CName and read them through fresh objects, and the tests lean on
// that: a value is set on one object, written, and then looked up through another or after Reopen,
// so that what is checked is what was stored. The tests go from the views of the name list,
// through the references and balances of names and the texts and members of items, to the
// transactions that name these records.
class NameTest : public ListTest {
  protected:
    // Record number 0 stands for a new element. The number is read only after Save, because saving
    // is what assigns it. A failed Save marks the test as failed but does not stop it.
    static int AddName(const char* text, NameTypeType type) {
        CName name(0, featurePlain);
        name.SetName(text, CBFunctor0());
        name.SetType(type);
        name.SetLast(text);
        EXPECT_EQ(name.Save(), Result::ok) << text;
        return name.GetRecNum();
    }
    // The callback returns false for each name so that AnyElement goes on to the end of the view.
    // A space follows each name, so an expected text ends in a space too.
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
    // View 0 mixes the types and is not alphabetical as a whole: Vic stands before Emma.
    EXPECT_EQ(View(0), "Cora Vic Emma Otto ");
    EXPECT_EQ(View(1), "Cora ");
    EXPECT_EQ(View(2), "Vic ");
    EXPECT_EQ(View(6), "Vic Emma Otto ") << "whoever can be a sales rep";
    EXPECT_EQ(View(10), "Vic ");

    CName same(0, featurePlain);
    same.SetName("vic", CBFunctor0());
    // Uniqueness ignores case, so vic collides with the saved Vic and Save refuses it.
    EXPECT_EQ(same.Save(), ListResult::nameExists);
    // An element without a record still answers with a default type. A caller can't tell from the
    // type alone whether the record exists.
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
    // The second amount is the one in home currency. Two calls add 5 + 5 = 10, and since no
    // foreign currency is involved the home balance reads 10 as well, not 7 + 7 = 14.
    name.AddToEndingBal(Money(5), Money(7));
    name.AddToEndingBal(Money(5), Money(7));
    EXPECT_TRUE(name.WriteToDisk(3));

    // The first pass reads in the session that wrote the values, the second after the file has
    // been opened again, so a value that lived only in memory would fail there.
    for (const bool again : {false, true}) {
        if (again) Reopen();
        const CName read(cora, featurePlain);
        EXPECT_STREQ(read.GetCustType().GetName(), "Retail") << "from the row";
        EXPECT_EQ(read.GetEndingBal(), Money(10));
        EXPECT_EQ(read.GetEndingBalHome(), Money(10)) << "without a foreign currency";
    }
    // A balance that changes while somebody edits the name is not lost.
    CName edited(cora, featureSeparateEdit);
    EXPECT_TRUE(edited.AcquireWriteLock());
    edited.SetName("Cora B.", CBFunctor0());
    name.AddToEndingBal(Money(1), Money(1));
    // This write succeeds although another object holds the write lock on the same record. It
    // writes the internal fields alone, which an edit of the name leaves untouched.
    EXPECT_TRUE(name.WriteToDisk(writeInternalFields));
    EXPECT_EQ(edited.Save(), Result::ok);
    edited.ReleaseWriteLock();
    // The edited copy was opened at a balance of 10 and saved after the other write. Had Save
    // written its own balance back, this would be 10 instead of 10 + 1 = 11.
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
    // With false, InUse only answers. Passing true, as the tests of sales reps do, also tells the
    // user what the use is.
    EXPECT_FALSE(custType.InUse(false) || vendType.InUse(false) || method.InUse(false));

    // A customer's vendor type says nothing.
    customer.SetVendType(vendType, CBFunctor0());
    customer.SetCustType(custType, CBFunctor0());
    EXPECT_TRUE(customer.WriteToDisk());
    // The customer's row does hold the vendor type by now, but only a name that is a vendor counts
    // as a use of it. The same reference on Vic counts below.
    EXPECT_FALSE(vendType.InUse(false));
    vendor.SetVendType(vendType, CBFunctor0());
    EXPECT_TRUE(vendor.WriteToDisk());
    item.SetPaymentMethod(method, CBFunctor0());
    EXPECT_TRUE(item.WriteToDisk());

    EXPECT_TRUE(vendType.InUse(false));
    EXPECT_FALSE(method.DeleteElement());
    // DeleteElement refuses without a word, and so did the InUse calls above. Explaining the
    // refusal is left to EdListDoDelete, the way a user deletes.
    EXPECT_TRUE(person.messages.empty());
    EXPECT_FALSE(EdListDoDelete(GetPayMethListPtr(), 0, &method, true, deleteNow));
    EXPECT_NE(LastMessage().find("an item uses it"), std::string::npos);
    // This is the answer the scripted user gives to the next question. The type is in use, so the
    // deletion still returns false, but the type ends up hidden.
    person.clicks = {"Make &Inactive"};
    EXPECT_FALSE(EdListDoDelete(GetCTypeListPtr(), 0, &custType, true, deleteNow));
    EXPECT_TRUE(CCustType(retail, featurePlain).GetIsHidden());
}

// A short description holds at most 21 characters. A longer one is cut to 18 and gets three dots,
// so "A little more than fits" keeps its first 18. A carriage return and a line feed turn into one
// space each, hence the two spaces in "Two  lines".
TEST_F(NameTest, ItemsTellTheirDescriptionsAndMembers) {
    const struct {
        std::string whole;
        const char* cut;
    } cases[] = {{"", ""},
                 {"Exactly 21 characters", "Exactly 21 characters"},
                 {"A little more than fits", "A little more than..."},
                 {"Two\r\nlines", "Two  lines"},
                 {std::string(4095, 'x'), "xxxxxxxxxxxxxxxxxx..."}};
    CItem item(Add<CItem>("Paint"), featurePlain);
    for (const auto& c : cases) {
        char text[4096] = {};
        // std::string::copy adds no terminator. The array is zeroed beforehand and the longest
        // case has 4095 characters, so the last byte stays zero.
        c.whole.copy(text, sizeof text);
        EXPECT_EQ(item.SetLongDesc(text, CBFunctor0()), Result::ok);
        EXPECT_TRUE(item.WriteToDisk());
        // The buffer starts with other text so that the empty case shows that the call really
        // writes to it. The lookup by "paint" also shows that case doesn't matter.
        char shown[4096] = "before";
        OVQAPEX_ItemListGetLongDescription("paint", shown);
        EXPECT_EQ(shown, c.whole);
        OVQAPEX_ItemListGetShortDescription("paint", shown);
        EXPECT_STREQ(shown, c.cut);
    }

    CItem group(0, featurePlain);
    group.SetName("Taxes", CBFunctor0());
    group.SetType(OvEnumerations::ITEM_GROUP);
    EXPECT_EQ(group.GetSubCount(), 0);
    // The refusal is about the member, which has no record yet. The group itself is just as new,
    // but it accepts a saved item in the next step.
    EXPECT_EQ(group.SetSubItem(0, CItem(newRecNum, featurePlain)), ListResult::parentIsNew);
    EXPECT_EQ(group.SetSubItem(2, item), Result::ok);
    group.SetIsGroup(true);
    // Members are numbered from 0, so the item at place 2 needs a count of 3. Place 0 is filled
    // after the save and place 1 stays a gap.
    group.SetSubCount(3);
    EXPECT_EQ(group.Save(), Result::ok);
    EXPECT_EQ(group.SetSubItem(0, item), Result::ok);
    EXPECT_TRUE(group.WriteToDisk());
    Reopen();
    const CItem read(group.GetRecNum(), featurePlain);
    EXPECT_EQ(read.GetSubCount(), 3);
    // A gap within the count and a place past its end read alike, as an element that is not valid.
    // Whoever walks the members has to go by the count and skip gaps.
    EXPECT_TRUE(read.GetSubItem(1).IsNotValid() && read.GetSubItem(3).IsNotValid());
    EXPECT_STREQ(read.GetSubItem(0).GetName(), "Paint");
    EXPECT_STREQ(read.GetSubItem(2).GetName(), "Paint");
}

TEST_F(NameTest, ReplacesAnAccountWhereTheItemHasIt) {
    const ElementRef item(EL_ITEM, Add<CItem>("Paint")), other(EL_ITEM, Add<CItem>("Brush"));
    const ElementRef sales(EL_ACCNT, Add<CAccnt>("Sales")), income(EL_ACCNT, Add<CAccnt>("Income"));
    struct Line {
        TViewType view;
        bool memorized;
        ElementRef item;
        int recNum = 0;
    } lines[] = {{TVIEW_INVOICE, false, item},
                 {TVIEW_BILL, false, item},
                 {TVIEW_INVOICE, true, item},
                 {TVIEW_BILL, true, item},
                 {TVIEW_INVOICE, false, other}};
    // There is one digit for each of the five lines above, 1 where the account was replaced. A
    // change of income reaches the invoices, one of asset the bills, and onlyMemorized leaves out
    // the usual lines: "10100" becomes "00100". A change of cost reaches both views but no
    // memorized line. The last digit stays 0 because that line has another item.
    const struct {
        ItemAccntChangedTag change;
        bool onlyMemorized;
        std::string changed;
    } cases[] = {{itemIncomeChanged, false, "10100"},
                 {itemIncomeChanged, true, "00100"},
                 {itemAssetChanged, false, "01010"},
                 {itemOnlyAccntChanged, false, "11110"},
                 {itemCostChanged, false, "11000"}};
    for (const auto& c : cases) {
        // The lines are written anew for each case, since the case before may have moved its lines
        // to the income account already.
        for (Line& line : lines) {
            MasterType master;
            master.SetViewType(line.view);
            master.SetMemorized(line.memorized);
            ASSERT_TRUE(master.Write());
            TargType targ;
            targ.SetMaster(master);
            targ.SetItem(line.item);
            targ.SetAccnt(sales);
            line.recNum = targ.Write();
        }
        // The new account comes before the old one: lines with sales are to get income.
        EXPECT_TRUE(ItemReplaceAccnt(item, income, sales, c.change, c.onlyMemorized).Succeeded());
        std::string changed;
        for (const Line& line : lines) {
            TargType targ;
            ASSERT_TRUE(targ.Read(line.recNum));
            changed += targ.GetAccnt() == income ? "1" : "0";
        }
        EXPECT_EQ(changed, c.changed) << c.change;
    }
}

TEST_F(NameTest, StayWhileATransactionNamesThem) {
    CItem item(Add<CItem>("Paint"), featurePlain);
    CName name(AddName("Cora", NAME_CUSTOMER), featurePlain);
    MasterType master;
    ASSERT_TRUE(master.Write());
    TargType line;
    line.SetMaster(master);
    line.SetItem(item);
    line.SetName(name);
    ASSERT_NE(line.Write(), 0);
    // The expectation holds only if both deletions are refused, since the second is tried once the
    // first has returned false.
    EXPECT_FALSE(item.DeleteElement() || name.DeleteElement());
    // Deleting the transaction releases what its line named, so the same two deletions succeed
    // afterwards.
    ASSERT_TRUE(master.Delete().Succeeded());
    EXPECT_TRUE(item.DeleteElement() && name.DeleteElement());
}

TEST_F(NameTest, MemorizedTransactionsFollowAMerge) {
    CPayMeth cash(Add<CPayMeth>("Money"), featurePlain),
        coins(Add<CPayMeth>("Coins"), featurePlain);
    int recNums[2];
    for (const bool memorized : {false, true}) {
        MasterType master;
        master.SetMemorized(memorized);
        ASSERT_TRUE(master.Write());
        TargType line;
        line.SetMaster(master);
        line.SetPayMeth(coins);
        // The flag serves as the index: 0 holds the usual line and 1 the memorized one.
        recNums[memorized] = line.Write();
    }
    // The first argument is the element that goes, the second the one that takes its place. The
    // usual line keeps coins, so it has to be moved by other means in a merge.
    EXPECT_TRUE(MTransUpdateItemInTargs(coins, cash).Succeeded());
    TargType usual, memorized;
    ASSERT_TRUE(usual.Read(recNums[0]) && memorized.Read(recNums[1]));
    EXPECT_EQ(usual.GetPayMeth(), ElementRef(coins));
    EXPECT_EQ(memorized.GetPayMeth(), ElementRef(cash));
    EXPECT_EQ(memorized.GetMaster().GetDate(), GetSystemDate()) << "a template without a date";
}
