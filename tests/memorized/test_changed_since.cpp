// What is entered when what it names has changed since it was memorized: the same as somebody would
// type on that day. A new row changes something, and says what then comes.
#include "lists/memorized/el_mtran.h"
#include "lists/names/el_cname.h"
#include "lists/small/el_csalestaxcode.h"
#include "lists/small/el_cterm.h"
#include "platform/rollbook/actions.h"
#include "platform/rollbook/undo.h"
#include "platform/toolbench/currency_format.h"
#include "platform/toolbench/dates.h"
#include "platform/voucherforms/edit_buffer.h"
#include "tests/items/item_books.h"

namespace {

// Declared ahead of Row because the functions in a row take the fixture as their argument, while
// the fixture itself takes Row as its parameter.
class ChangedSinceTest;
// One case of the table. prepare alters the transaction before it is memorized, and change alters
// the books between memorizing and entering, so only change can make the template out of date.
struct Row {
    const char* what;
    std::function<void(ChangedSinceTest&)> change;
    const char* comes;  // to whom, in how many days it is due, and the accounts of the lines
    // Stands before prepare, so a row that prepares something has to name its view as well, even
    // when it is an invoice.
    TViewType view = TVIEW_INVOICE;
    // Before it is memorized.
    std::function<void(ChangedSinceTest&, TransTag&)> prepare = nullptr;
};
// googletest finds this function through the namespace of Row and names a failing case with it,
// where it would otherwise print the bytes of the struct.
void PrintTo(const Row& row, std::ostream* shown) { *shown << row.what; }

// Make builds a balanced sale or bill from the records below, and the row's prepare may alter it.
// Enter then memorizes it, lets the row change the books, and enters it through the form.
// DescribeLast turns the newest transaction that isn't memorized into a text, which is compared
// with the row's. Each case has a fixture of its own, so no change reaches the next row.
class ChangedSinceTest : public ItemBooksTest, public testing::WithParamInterface<Row> {
  public:
    // The members are initialized before this body runs, so all records exist by now. The code of
    // oak is set here because taxed is declared after oak. The vendor gets an address but no
    // terms.
    ChangedSinceTest() {
        Prefer([](PrefsTag& preferences) { preferences.SetSalesTaxEnabled(true); });
        Edit(customer, [&](CName& name) {
            name.SetAddr(0, "Old Street");
            name.SetTerms(AddTerms("Net 30", 30));
            name.SetTaxItem(tax);
        });
        Edit(vendor, [&](CName& name) { name.SetAddr(0, "Old Street"); });
        Edit(oak, [&](CItem& item) { item.SetSalesTaxCode(taxed); });
    }

    // Public and static because the suite is instantiated without a fixture, and a member because
    // its lambdas use what is protected here.
    static std::vector<Row> GetRows();

  protected:
    // Changes the record through an element of its own, made from the record number, so the const
    // members of the fixture can be passed in. Nothing is stored before Save.
    template <class Element, class Change>
    static void Edit(const Element& stored, Change change) {
        Element element(stored.GetRecNum(), featureSeparateEdit);
        change(element);
        EXPECT_EQ(element.Save(), Result::ok) << Element::LastFailure();
    }
    // Merges the source into the target, which survives. Both are copied first, since the merge
    // takes elements it may alter and the arguments are const.
    template <class Element>
    static void MergeInto(const Element& source, const Element& target) {
        Element merged(source), survivor(target);
        // Gives the answer to the merge in advance, so that no question has to be answered while
        // it runs.
        merged.GetEdListConfirm()->SetDefaultMerge(confirmYes);
        EXPECT_FALSE(
            Result::Failed(EdListDoMerge(merged.GetList(), 0, &merged, &survivor, mergeSameName)))
            << Element::LastFailure();
    }
    void MoveHouse(const CName& name) const {
        Edit(name, [&](CName& moved) {
            moved.SetAddr(0, "New Street");
            moved.SetTerms(AddTerms("Net 10", 10));
        });
    }
    // Answers a new object made from the record number, which is only known once the terms are
    // saved.
    static CTerm AddTerms(const char* name, short days) {
        CTerm terms(0, featurePlain);
        terms.SetName(name);
        terms.SetStdDueDays(days);
        EXPECT_EQ(terms.Save(), Result::ok);
        return CTerm(terms.GetRecNum(), featurePlain);
    }
    static CSalesTaxCode AddCode(const char* text, bool isTaxable) {
        CSalesTaxCode code(0, featurePlain);
        code.SetCode(text);
        code.SetIsTaxable(isTaxable, nobody);
        EXPECT_EQ(code.Save(), Result::ok);
        return CSalesTaxCode(code.GetRecNum(), featurePlain);
    }

    // Three pieces of oak: sold at 10.00, or bought at 7.00.
    TransTag Make(TViewType view) const {
        const bool isSale = view == TVIEW_INVOICE;
        const CName& name = isSale ? customer : vendor;
        TransTag made;
        // The header and up to four lines: the reference to the header is held while the lines are
        // added, and a vector that grew would leave it dangling.
        made.lines.reserve(5);
        made.master.SetViewType(view);
        made.master.SetDate({1, 10, 2025});
        made.master.SetTerms(name.GetTerms());
        TargType& first = made.GetFirstTarg();
        first.SetAccnt(bank);
        first.SetName(name);
        first.SetAddress({name.GetAddr(0)});
        const auto add = [&](const CItem& item, const CAccnt& account, int dollars) -> TargType& {
            TargType& line = made.lines.emplace_back();
            line.SetItem(item);
            line.SetAccnt(account);
            line.SetForeignAmount(Dollars(dollars));
            return line;
        };
        // What leaves is negative: a sale has -3 pieces and -30.00, a bill 3 pieces and 21.00 in
        // the stock account.
        TargType& moved = add(oak, isSale ? sales : oak.GetInvAccnt(), isSale ? -30 : 21);
        moved.SetQuantity(Units(isSale ? -3 : 3));
        if (isSale) {
            moved.SetUnitPrice(Dollars(10));
            moved.SetSalesTaxCode(taxed);
            // The stock loses 3 x 7.00 and the cost account gains the same, so these two lines
            // cancel out and leave the total alone.
            add(oak, oak.GetInvAccnt(), -21);
            add(oak, oak.GetCogsAccnt(), 21);
            add(tax, tax.GetPostAccnt(), -3).SetUnitPrice(tax.GetSalesPrice());
        }
        // The header balances the lines: 30.00 and 10 % tax make 33.00 for a sale, and the 21.00
        // of a bill are owed.
        first.SetForeignAmount(Dollars(isSale ? 33 : -21));
        return made;
    }

    // Memorizing has to come before the row's change, since otherwise the template would already
    // hold the new state.
    std::string Enter(const TransTag& memorized) {
        TEditTag buffer;
        buffer.trans = memorized;
        EXPECT_FALSE(MTransMemorize(buffer, "Oak")->Click(buttonOK));
        // The newest template has the highest record number, which equals the count as long as
        // none has been deleted.
        const int recNum = GetMTransListPtr()->GetFileCount();
        GetParam().change(*this);
        // Presses OK in the form that Use opens, without typing anything: whatever differs from
        // the template is the program's doing.
        person.use = [](FormWinTag& form) { form.Click(buttonOK); };
        EXPECT_TRUE(CMTrans(recNum, featurePlain).Use()) << LastMessage();
        person.use = nullptr;
        return DescribeLast();
    }
    // Gives for an untouched sale "Old Street 30: -30.00 Sales ...". Negative amounts are credits,
    // and the header's own amount is left out.
    static std::string DescribeLast() {
        DBMgr::Statement last =
            Db().Prepare("SELECT MAX(id) FROM transactions WHERE memorized = 0");
        MasterType master;
        // MAX over no rows still yields one row, so the case of nothing entered is left to Read.
        if (!last.Next() || !master.Read(static_cast<int>(last.GetInt(0)))) return "nothing";
        std::string text;
        for (const int recNum : master.GetLines()) {
            const TargType line = Line(recNum);
            if (line.IsHeader()) {
                // The days are counted from the two dates and not taken from the terms, so a due
                // date that wasn't moved along shows up.
                const long days = Date2JDate(master.GetDueDate()) - Date2JDate(master.GetDate());
                const AddressLines& address = line.GetAddress();
                // Assigns where the lines append, so the header has to be the first line read.
                text = address[0] + (address[1].empty() ? "" : ", " + address[1]) + " " +
                       std::to_string(days) + ":";
            } else {
                text += " " + Money2Str(line.GetAmount()) + " " +
                        CAccnt(line.GetAccnt().GetRecNum(), featurePlain).GetName();
            }
        }
        return text;
    }

    const CAccnt store = Account(ACCNT_OTHER_CURRENT_ASSET, "Store"),
                 freight = Account(ACCNT_COST_OF_GOODS_SOLD, "Freight");
    const CItem oak = AddStock("Oak", 100, 700);
    const CItem tax =
        AddItem("City", ITEM_SALES_TAX, [](CItem& item) { item.SetSalesPrice(Percent(10)); });
    const CItem plank = AddItem("Plank", ITEM_NON_INVENTORY);
    const CItem county = AddItem("County", ITEM_SALES_TAX);
    // Declared after tax, which its lambda already uses as the only member.
    const CItem both =
        AddItem("Both", ITEM_SALES_TAX_GROUP, [&](CItem& group) { SetLines(group, {tax}); });
    const CSalesTaxCode taxed = AddCode("Y", true), untaxed = AddCode("N", false);
    const CName customer = AddName(NAME_CUSTOMER, "Shop"), vendor = AddName(NAME_VENDOR, "Mill");
};

std::vector<Row> ChangedSinceTest::GetRows() {
    using My = ChangedSinceTest;
    // Turns the single tax line into a group at 0.00, followed by City with the former -3.00.
    const auto chargeBoth = [](My& my, TransTag& sale) {
        // A copy, taken before the line becomes the group's, since it has to keep the item and
        // amount of City.
        TargType member = sale.lines.back();
        sale.lines.back().SetItem(my.both);
        sale.lines.back().SetForeignAmount(Dollars(0));
        sale.lines.push_back(member);
    };
    return {
        {"nothing", [](My&) {},
         "Old Street 30: -30.00 Sales -21.00 Inventory Asset 21.00 Cost of Goods Sold"
         " -3.00 Sales Tax Payable"},
        {"nothing, and one item has no quantity and price yet", [](My&) {},
         "Old Street 30: -30.00 Sales -21.00 Inventory Asset 21.00 Cost of Goods Sold"
         " -3.00 Sales Tax Payable 0.00 Sales",
         TVIEW_INVOICE,
         [](My& my, TransTag& sale) {
             // Comes out as a single 0.00 line: without a quantity it gets no lines for stock and
             // cost.
             TargType& open = sale.lines.emplace_back();
             open.SetItem(my.oak);
             open.SetAccnt(my.sales);
             open.SetForeignAmount(Dollars(0));
         }},
        {"the item's income account",
         [](My& my) { Edit(my.oak, [&](CItem& item) { item.SetPostAccnt(my.fees); }); },
         "Old Street 30: -30.00 Fees -21.00 Inventory Asset 21.00 Cost of Goods Sold"
         " -3.00 Sales Tax Payable"},
        {"the accounts of its stock",
         [](My& my) {
             Edit(my.oak, [&](CItem& item) {
                 item.SetInvAccnt(my.store);
                 item.SetCogsAccnt(my.freight);
             });
         },
         "Old Street 30: -30.00 Sales -21.00 Store 21.00 Freight -3.00 Sales Tax Payable"},
        {"the item was merged",
         [](My& my) {
             // Pine brings its own income and stock accounts but the default cost account, and the
             // cost stays at 3 x 7.00.
             MergeInto(my.oak, my.AddItem("Pine", ITEM_INVENTORY, [&](CItem& item) {
                 item.SetPostAccnt(my.fees);
                 item.SetSalesTaxCode(my.taxed);
                 item.SetInvAccnt(my.store);
             }));
         },
         "Old Street 30: -30.00 Fees -21.00 Store 21.00 Cost of Goods Sold"
         " -3.00 Sales Tax Payable"},
        {"the item has become a part",
         [](My& my) {
             // The answer to the question that comes with the change of type, so it has to be
             // ready before Save.
             my.person.clicks = {"&Yes"};
             Edit(my.plank, [&](CItem& item) {
                 item.SetType(ITEM_INVENTORY);
                 item.SetInvAccnt(my.store);
                 item.SetCogsAccnt(my.freight);
             });
             // The qualified name is needed because Enter of this class hides the inherited one.
             // The three pieces cost 10.00 each, hence the 30.00 expected for stock and cost.
             for (int piece = 0; piece < 3; ++piece)
                 my.ItemBooksTest::Enter(TVIEW_BILL, my.plank, my.store);
         },
         "Old Street 30: -30.00 Sales -30.00 Store 30.00 Freight -3.00 Sales Tax Payable",
         TVIEW_INVOICE,
         [](My& my, TransTag& sale) {
             sale.lines[1].SetItem(my.plank);
             // Takes out the stock and cost lines, which a plank didn't need when it was
             // memorized. Entering has to add them again, ahead of the tax.
             sale.lines.erase(sale.lines.begin() + 2, sale.lines.begin() + 4);
         }},
        {"the item is no longer taxed",
         [](My& my) { Edit(my.oak, [&](CItem& item) { item.SetSalesTaxCode(my.untaxed); }); },
         "Old Street 30: -30.00 Sales -21.00 Inventory Asset 21.00 Cost of Goods Sold"
         " 0.00 Sales Tax Payable"},
        {"the tax group has gained a member",
         [](My& my) { Edit(my.both, [&](CItem& group) {
                          // County takes 5 % of 30.00, which makes the additional -1.50, while the
                          // group's own line stays at 0.00.
                          SetLines(group, {my.tax, my.county});
                      }); },
         "Old Street 30: -30.00 Sales -21.00 Inventory Asset 21.00 Cost of Goods Sold"
         " 0.00 Sales Tax Payable -3.00 Sales Tax Payable -1.50 Sales Tax Payable",
         TVIEW_INVOICE, chargeBoth},
        {"the customer pays the taxes of a group",
         [](My& my) { Edit(my.customer, [&](CName& name) { name.SetTaxItem(my.both); }); },
         "Old Street 30: -30.00 Sales -21.00 Inventory Asset 21.00 Cost of Goods Sold"
         " 0.00 Sales Tax Payable -3.00 Sales Tax Payable"},
        {"the customer pays only one tax",
         [](My& my) {
             // The first edit makes the customer's tax the group that the template charges. The
             // second one replaces it, and then the group and its member both give way to one line
             // of County.
             Edit(my.customer, [&](CName& name) { name.SetTaxItem(my.both); });
             Edit(my.customer, [&](CName& name) { name.SetTaxItem(my.county); });
         },
         "Old Street 30: -30.00 Sales -21.00 Inventory Asset 21.00 Cost of Goods Sold"
         " -1.50 Sales Tax Payable",
         TVIEW_INVOICE, chargeBoth},
        {"the company charges no taxes",
         [](My&) { Prefer([](PrefsTag& preferences) { preferences.SetSalesTaxEnabled(false); }); },
         "Old Street 30: -30.00 Sales -21.00 Inventory Asset 21.00 Cost of Goods Sold"},
        {"the customer's address and terms", [](My& my) { my.MoveHouse(my.customer); },
         "New Street 10: -30.00 Sales -21.00 Inventory Asset 21.00 Cost of Goods Sold"
         " -3.00 Sales Tax Payable"},
        {"those of a job's customer", [](My& my) { my.MoveHouse(my.customer); },
         "Old Street 10: -30.00 Sales -21.00 Inventory Asset 21.00 Cost of Goods Sold"
         " -3.00 Sales Tax Payable",
         TVIEW_INVOICE,
         [](My& my, TransTag& sale) {
             // The job's terms follow its customer to 10 days, but the address of the sale stays
             // as memorized.
             CName job(0, featurePlain);
             job.SetName("Kitchen");
             job.SetParent(my.customer);
             EXPECT_EQ(job.Save(), Result::ok);
             sale.GetFirstTarg().SetName(job);
         }},
        {"the vendor's address, and his terms but for those that were typed",
         [](My& my) { my.MoveHouse(my.vendor); }, "New Street 7: 21.00 Inventory Asset", TVIEW_BILL,
         [](My&, TransTag& bill) { bill.master.SetTerms(AddTerms("Net 7", 7)); }},
        {"the vendor was merged",
         [](My& my) {
             // The survivor's address and terms both win, as the bill had only what the merged
             // vendor gave it.
             const CName mill = AddName(NAME_VENDOR, "Saw Mill");
             my.MoveHouse(mill);
             MergeInto(my.vendor, mill);
         },
         "New Street 10: 21.00 Inventory Asset", TVIEW_BILL},
        {"the vendor was merged into one who had no street yet",
         [](My& my) {
             // The survivor has a first address line only. The merge keeps that line and fills the
             // second from the merged vendor, hence "Saw Mill, Old Street".
             const CName mill = AddName(NAME_VENDOR, "Saw Mill");
             Edit(mill, [](CName& name) {
                 name.SetAddr(0, "Saw Mill");
                 name.SetTerms(AddTerms("Net 10", 10));
             });
             MergeInto(my.vendor, mill);
         },
         "Saw Mill, Old Street 10: 21.00 Inventory Asset", TVIEW_BILL,
         [](My& my, TransTag& bill) {
             Edit(my.vendor, [](CName& name) {
                 name.SetAddr(0, "Mill");
                 name.SetAddr(1, "Old Street");
             });
             // Make has already copied the former address, so the bill has to be brought in line
             // with the vendor just edited.
             bill.GetFirstTarg().SetAddress({"Mill", "Old Street"});
         }},
    };
}

TEST_P(ChangedSinceTest, IsEnteredAsItWouldBeTyped) {
    TransTag memorized = Make(GetParam().view);
    if (GetParam().prepare) GetParam().prepare(*this, memorized);
    EXPECT_EQ(Enter(memorized), GetParam().comes);
}

// The rows are made before there is a fixture, so they hold functions that are given one later,
// and no records.
INSTANTIATE_TEST_SUITE_P(Changes, ChangedSinceTest, testing::ValuesIn(ChangedSinceTest::GetRows()));

}  // namespace
