// Sales that code makes: what their form would fill in is there, and what it would refuse is
// refused.
#include "frame/refused_setters.h"
#include "lists/names/el_cname.h"
#include "lists/pricing/el_cpricelevel.h"
#include "lists/pricing/priceruleexecuter.h"
#include "lists/small/el_csalestaxcode.h"
#include "lists/small/el_cterm.h"
#include "platform/entryline/sales_transaction.h"
#include "platform/toolbench/currency_format.h"
#include "tests/accounts/accounts.h"
#include "tests/pricing/pricing.h"

namespace {

using Sale = CSalesTransaction;
using Fill = std::function<void(Sale&)>;

// Sets up the records a sale needs: accounts, a customer, a tax agency and an item for 100.00. The
// members at the end are built in the order in which they stand, and later ones use earlier ones:
// the tax needs its agency, the book its account and its tax code. Moving one up would hand an
// unbuilt member to another.
class SalesFromCodeTest : public AccountTest {
  protected:
    // The body runs after the members below are built, so their records are saved before these two
    // preferences are set here.
    SalesFromCodeTest() {
        EXPECT_OK(PrefsChange([](PrefsTag& preferences) {
            preferences.SetSalesTaxEnabled(true);
            preferences.SetPriceLevelActive(true);
        }));
    }

    // The braces at the call make the setters run from left to right, all before this method
    // starts, so `results` holds what they answered. The caller gets a new object for the saved
    // record. A failure is noted but doesn't end the test.
    template <class Element>
    static Element Saved(Element& element, std::initializer_list<ResultCode> results) {
        EXPECT_TRUE(AllTaken(results)) << Element::LastFailure();
        EXPECT_EQ(element.Save(), Result::ok) << Element::LastFailure();
        return Element(element.GetRecNum(), featurePlain);
    }
    // An empty `fill` counts as success. Otherwise it sets more on the name before the one save
    // and passes back a single result.
    static CName AddName(const char* text, const std::function<ResultCode(CName&)>& fill = {}) {
        CName name(0, featurePlain);
        return Saved(name, {name.SetName(text), fill ? fill(name) : Result::ok});
    }
    // With an item that isn't valid the code is merely taxable and names no tax. `taxed` is made
    // that way.
    CSalesTaxCode AddCode(const char* text, const CItem& charged) const {
        CSalesTaxCode code(0, featurePlain);
        return Saved(code, {code.SetCode(text), code.SetIsTaxable(true, nobody),
                            charged.IsValid() ? code.SetSalesTaxItem(charged) : Result::ok});
    }
    // AddItem makes the item first; account, tax code and agency are then written straight into
    // its record, without the setters. A `code` of zero leaves the item without a tax code.
    CItem Add(const char* name, ItemTypeType type, const BalType& price, int account,
              int code = 0) const {
        CItem item(AddItem(name, type, price), featurePlain);
        auto& record = *static_cast<CItem::Record*>(item.WritableRecord());
        record.postAccnt = account;
        record.salesTaxCode = code;
        // Reads the member `agency`, so no tax can be built before it.
        if (type == ITEM_SALES_TAX) record.taxAgency = agency.GetRecNum();
        EXPECT_TRUE(item.WriteToDisk()) << CItem::LastFailure();
        return CItem(item.GetRecNum(), featurePlain);
    }
    // The count of members is set ahead of the members. In an ITEM_GROUP the first gets a quantity
    // of 3 and the second none, and expected amounts rest on that: two sets hold six of the first
    // and still one of the second.
    static CItem AddGroup(const char* name, ItemTypeType type, const CItem& first,
                          const CItem& second) {
        CItem group(0, featurePlain);
        const bool isCounted = type == ITEM_GROUP;
        return Saved(group, {group.SetType(type), group.SetName(name), group.SetSubCount(2),
                             group.SetSubItem(0, first), group.SetSubItem(1, second),
                             isCounted ? group.SetGroupQty(0, QntyCreate(BalType::positive, 3, 0))
                                       : Result::ok});
    }

    // What is in the file of it: amounts in the home currency, accounts and agencies. Or why not.
    std::string Sell(const Fill& fill, TViewType view = TVIEW_INVOICE) const {
        Sale sale(view, nullptr);
        // Day, month, year: 1 June 2026. DateToString puts the month first.
        sale.SetDate({1, 6, 2026});
        sale.GetHeader().SetAccnt(ElementRef(EL_ACCNT, bank));
        sale.GetHeader().SetName(ann);
        // Runs after the defaults above, so a row can replace date, account or customer.
        // Recalculate has to follow, to bring the amounts up to date with what was filled in.
        fill(sale);
        sale.Recalculate();
        // Taken ahead of the save, to show that saving doesn't change an amount the caller could
        // already see.
        const BalType total = sale.GetHeader().GetAmount();
        const Util::Status saved = sale.Save();
        // A refusal is an answer too, so a table can expect a message where others expect lines.
        if (saved.Failed()) return saved.GetMessage();
        EXPECT_EQ(total, sale.GetHeader().GetAmount()) << "before it is saved";
        std::string came;
        for (int index = 0; index < sale.GetLineCount(); ++index) {
            const CTarget& line = sale.GetLine(index);
            // The line that names a group has no account and is left out: two sets read "12.00
            // Rent, 100.00 Goods", which are the members alone.
            if (!line.GetAccnt().IsValid()) continue;
            // Lines carry the opposite sign of the header: 100.00 of goods sold is held as -100.00
            // and turned round here.
            came += (came.empty() ? "" : ", ") + Money2Str(BalNegate(line.GetAmount())) + " " +
                    CAccnt(line.GetAccnt().GetRecNum(), featurePlain).GetName();
            if (line.GetName().IsValid())
                came +=
                    std::string(" ") + CName(line.GetName().GetRecNum(), featurePlain).GetName();
        }
        const MasterType& header = sale.GetMaster();
        if (header.GetTerms().IsValid())
            came +=
                std::string("; ") + CTerm(header.GetTerms().GetRecNum(), featurePlain).GetName();
        return came + (header.GetDueDate().IsSet() ? ", " + DateToString(header.GetDueDate()) : "");
    }
    // The customer is in place before the item is added. The table of the next test also has the
    // other order.
    std::string SellBookTo(const CName& customer) const {
        return Sell([&](Sale& sale) {
            sale.GetHeader().SetName(customer);
            sale.AddItemLine(book);
        });
    }

    const int bank = AddAccount(ACCNT_BANK, "Checking"), goods = AddAccount(ACCNT_INCOME, "Goods");
    const int rent = AddAccount(ACCNT_EXPENSE, "Rent");
    const CName ann = AddName("Ann");
    const CName agency = AddName("Treasury", [](CName& name) {
        return FirstRefusal({name.SetType(NAME_VENDOR), name.SetIsTaxAgency(true)});
    });
    // Posted to Rent, so that a tax line reads "8.00 Rent Treasury": 8 percent of 100.00, the
    // account, then the agency.
    const CItem tax = Add("State", ITEM_SALES_TAX, ::Percentage(8), rent);
    const CSalesTaxCode taxed = AddCode("Y", CItem(0, featurePlain));
    // The last two digits are hundredths: 100'00 is 100.00.
    const CItem book = Add("Book", ITEM_SERVICE, ::Money(100'00), goods, taxed.GetRecNum());
};

// Each row changes an invoice and tells what must come of it. Several do the same things in
// another order, since a price, rate or due date that code left alone has to follow later changes,
// while one that code has set has to stay.
TEST_F(SalesFromCodeTest, GetWhatFollowsFromWhatTheyName) {
    const ElementRef euro(EL_CURRENCY, UseCurrencies());
    // The sales are of 2026 unless a row moves them, so 0.75 is the usual rate. The 0.5 serves the
    // row that goes back to 2025.
    AddRate(euro.GetRecNum(), 2025, 0.5F);
    AddRate(euro.GetRecNum(), 2026, 0.75F);
    // "Tenth" takes ten percent off. "Each" has a price for the book alone, 70.00, so the pen
    // still costs its own 2.00 under it.
    CPriceLevel tenthOff(0, featurePlain), each = AddPerItem<CPriceLevel>("Each");
    Saved(tenthOff, {tenthOff.SetName("Tenth"), tenthOff.SetPLValue(::Percentage(-10))});
    EXPECT_FALSE(Result::Failed(each.SetItemPrice(book.GetRecNum(), ::Money(70'00))));
    const auto addWith = [](const char* name, const CPriceLevel& level) {
        return AddName(name, [&](CName& customer) { return customer.SetPriceLevel(level); });
    };
    const CName regular = addWith("Bo", tenthOff), own = addWith("Cy", each);
    CTerm net(0, featurePlain);
    Saved(net, {net.SetName("Net 30"), net.SetStdDueDays(30)});
    const CName buyer = AddName("Di", [&](CName& name) { return name.SetTerms(net); });
    // The job gets no terms of its own, so those expected for it have to come from its parent.
    const CName job = AddName("Roof", [&](CName& name) { return name.SetParent(buyer); });
    const CItem pen = Add("Pen", ITEM_NON_INVENTORY, ::Money(2'00), rent);
    const CItem set = AddGroup("Set", ITEM_GROUP, pen, book);
    const CItem city = Add("City", ITEM_SALES_TAX, ::Percentage(1), rent);
    // Both taxes are charged on the same 100.00, which gives 8.00 and 1.00, not one percent of
    // 108.00.
    const CItem taxes = AddGroup("Taxes", ITEM_SALES_TAX_GROUP, tax, city);

    const struct {
        const char* what;
        Fill fill;
        const char* comes;
    } sales[] = {
        {"an item and a tax", [&](Sale& sale) { sale.AddItemLine(book), sale.AddItemLine(tax); },
         "100.00 Goods, 8.00 Rent Treasury"},
        {"an item in place of another", [&](Sale& sale) { sale.AddItemLine(tax).SetItem(book); },
         "100.00 Goods"},
        {"an item, but otherwise",
         [&](Sale& sale) {
             CSalesItemTarget& line = sale.AddItemLine(book);
             line.SetPrice(::Money(50'00));
             line.SetAccnt(ElementRef(EL_ACCNT, rent));
             // A reference without a record number leaves the line without a code. Nothing is
             // taxable then, so the tax line stays but comes to 0.00.
             line.SetSalesTaxCode(ElementRef(EL_SALES_TAX_CODE));
             sale.AddItemLine(tax);
         },
         "50.00 Rent, 0.00 Rent Treasury"},
        {"a currency",
         [&](Sale& sale) {
             // The item's own price is in the home currency and still comes to 100.00. A price set
             // by code is in the currency of the sale: 100.00 at 0.75 is 75.00.
             sale.GetCurrencyHelper()->SetCurrency(euro);
             sale.AddItemLine(book);
             sale.AddItemLine(book).SetPrice(::Money(100'00));
         },
         "100.00 Goods, 75.00 Goods"},
        {"a currency after the item",
         [&](Sale& sale) {
             sale.AddItemLine(book);
             sale.GetCurrencyHelper()->SetCurrency(euro);
         },
         "100.00 Goods"},
        {"an amount",
         [&](Sale& sale) {
             CSalesItemTarget& line = sale.AddItemLine(book);
             // Once set, the amount isn't worked out again from the quantity of 2 or for the
             // currency chosen later. It stays 60.00, now in euros, and 60.00 at 0.75 is 45.00.
             line.SetAmount(::Money(-60'00));
             line.SetQuantity(QntyCreate(BalType::negative, 2, 0));
             sale.GetCurrencyHelper()->SetCurrency(euro);
         },
         "45.00 Goods"},
        {"another day",
         [&](Sale& sale) {
             sale.GetCurrencyHelper()->SetCurrency(euro);
             sale.AddItemLine(book).SetPrice(::Money(100'00));
             // The new day brings its own rate, although the currency was chosen before: 100.00 at
             // 0.5 is 50.00.
             sale.GetMaster().SetDate({1, 6, 2025});
         },
         "50.00 Goods"},
        {"a rate",
         [&](Sale& sale) {
             // Set ahead of the currency, this rate must not give way to the listed 0.75: 100.00
             // at 2 is 200.00.
             sale.GetCurrencyHelper()->SetExchangeRate(2);
             sale.GetCurrencyHelper()->SetCurrency(euro);
             sale.AddItemLine(book).SetPrice(::Money(100'00));
         },
         "200.00 Goods"},
        {"a customer with a price level",
         [&](Sale& sale) {
             sale.GetHeader().SetName(regular);
             // Ten percent off leaves 90.00 for each of the two. The quantity is negative because
             // the goods go out.
             sale.AddItemLine(book).SetQuantity(QntyCreate(BalType::negative, 2, 0));
         },
         "180.00 Goods"},
        {"the same after the item, in another currency",
         [&](Sale& sale) {
             // Customer and currency come after the item, so its line has to be priced anew: 90.00
             // in the home currency.
             sale.AddItemLine(book);
             sale.GetHeader().SetName(regular);
             sale.GetCurrencyHelper()->SetCurrency(euro);
         },
         "90.00 Goods"},
        {"a customer with a price of his own",
         [&](Sale& sale) {
             sale.AddItemLine(book);
             sale.AddItemLine(pen);
             sale.GetHeader().SetName(own);
         },
         "70.00 Goods, 2.00 Rent"},
        {"a price for a customer who has others",
         [&](Sale& sale) {
             // A price set by code outlasts the choice of a customer whose level would make it
             // 90.00.
             sale.AddItemLine(book).SetPrice(::Money(100'00));
             sale.GetHeader().SetName(regular);
         },
         "100.00 Goods"},
        {"a customer with terms", [&](Sale& sale) { sale.GetHeader().SetName(buyer); },
         "; Net 30, 07/01/2026"},
        {"his job", [&](Sale& sale) { sale.GetHeader().SetName(job); }, "; Net 30, 07/01/2026"},
        {"terms, and a date after them",
         [&](Sale& sale) {
             sale.GetMaster().SetTerms(net);
             // Lets the terms work out a due date from 1 June, which would be 1 July. The date set
             // next has to move it on to 2 July.
             sale.Recalculate();
             sale.SetDate({2, 6, 2026});
         },
         "; Net 30, 07/02/2026"},
        {"a due date",
         [&](Sale& sale) {
             sale.GetHeader().SetName(buyer);
             // Wins over the 1 July that the terms would give, while the terms themselves stay.
             sale.GetMaster().SetDueDate({5, 6, 2026});
         },
         "; Net 30, 06/05/2026"},
        {"a group",
         [&](Sale& sale) {
             // Two sets of three pens at 2.00 make 12.00. The book has no quantity in the set, so
             // it is charged once.
             sale.AddItemLine(set).SetQuantity(QntyCreate(BalType::negative, 2, 0));
         },
         "12.00 Rent, 100.00 Goods"},
        {"a group of taxes", [&](Sale& sale) { sale.AddItemLine(book), sale.AddItemLine(taxes); },
         "100.00 Goods, 8.00 Rent Treasury, 1.00 Rent Treasury"},
    };
    for (const auto& [what, fill, comes] : sales) EXPECT_EQ(Sell(fill), comes) << what;
}

// Each row expects the text of a refusal, except for the receipt that names nobody, which is
// saved.
TEST_F(SalesFromCodeTest, AreRefusedAsTheirFormWouldDo) {
    // This test adds no rate for the euro, which the row about a day without one depends on.
    const ElementRef euro(EL_CURRENCY, UseCurrencies());
    Prefer([](PrefsTag& preferences) { preferences.SetCurrentClosingDate({31, 12, 2023}); });
    // Two ways to hold an item that isn't saved: an exact search for "Bok" finds nothing, and
    // "Book" is already in use, which SetName lets pass but Save refuses.
    CItem lost(0, featurePlain), refused(0, featurePlain);
    EXPECT_FALSE(lost.StringToItem("Bok", searchExact, 0));
    EXPECT_EQ(refused.SetName("Book"), Result::ok);
    EXPECT_NE(refused.Save(), Result::ok);
    // The same for customers, but a sales receipt tells these two apart. `nobody` counts there as
    // no customer at all, which is allowed; `rejected` has been given a name and must not pass for
    // nobody.
    CName nobody(0, featurePlain), rejected(0, featurePlain);
    EXPECT_FALSE(nobody.StringToItem("An", searchExact, 0));
    EXPECT_EQ(rejected.SetName("Ann"), Result::ok);

    const auto named = [&](const CName& customer) {
        return [&](Sale& sale) {
            sale.AddItemLine(book);
            sale.GetHeader().SetName(customer);
        };
    };
    const auto with = [&](const CItem& item) {
        return [&](Sale& sale) {
            sale.AddItemLine(book);
            sale.AddItemLine(item);
        };
    };
    // Put on an existing line by SetItem, a group brings no lines for its members, and the sale is
    // refused. AddItemLine does bring them, as the test above shows.
    const CItem set = AddGroup("Set", ITEM_GROUP, book, book);
    const auto counted = [&](BalType::Sign sign) {
        // `sign` has to be copied, as the parameter is gone once `counted` returns. The two
        // helpers above take references to objects that outlive the table.
        return [this, sign](Sale& sale) {
            // Goods sold have a negative quantity. A positive one takes an invoice below zero, and
            // a negative one makes a credit memo ask for money.
            sale.AddItemLine(book).SetQuantity(QntyCreate(sign, 1, 0));
        };
    };
    const char* const noItem = "The item of line 2 is missing, or isn't saved yet.";
    const char* const noCustomer = "The customer is missing, or isn't saved yet.";
    const struct {
        const char* what;
        TViewType view;
        Fill fill;
        const char* answer;
    } sales[] = {
        {"an item that was not found", TVIEW_INVOICE, with(lost), noItem},
        {"an item that was refused", TVIEW_SALESRECEIPT, with(refused), noItem},
        {"a customer who was not found", TVIEW_INVOICE, named(nobody), noCustomer},
        {"a customer who was refused", TVIEW_INVOICE, named(rejected), noCustomer},
        {"a customer who was refused and pays at once", TVIEW_SALESRECEIPT, named(rejected),
         noCustomer},
        {"nobody who pays at once", TVIEW_SALESRECEIPT, named(nobody), "100.00 Goods"},
        {"a vendor", TVIEW_INVOICE, named(agency), "A sale names a customer or a job."},
        {"a vendor who pays at once", TVIEW_SALESRECEIPT, named(agency),
         "A sale names a customer or a job."},
        {"a group in place of an item", TVIEW_INVOICE,
         [&](Sale& sale) { sale.AddItemLine(book).SetItem(set); },
         "The group of line 1 has no lines for its members."},
        {"goods that come in", TVIEW_INVOICE, counted(BalType::positive),
         "An invoice can't be below zero. Enter a credit memo instead."},
        {"goods that go out", TVIEW_CREDITMEMO, counted(BalType::negative),
         "A credit memo can't ask for money. Enter an invoice instead."},
        {"a day without a rate", TVIEW_INVOICE,
         [&](Sale& sale) {
             sale.GetCurrencyHelper()->SetCurrency(euro);
             sale.AddItemLine(book);
         },
         "The currency has no exchange rate for that day yet. Enter one in the Currency List "
         "first."},
        {"a closed day", TVIEW_INVOICE,
         [&](Sale& sale) {
             sale.AddItemLine(book);
             // Lies a day before the closing date set above.
             sale.SetDate({30, 12, 2023});
         },
         "That would change transactions in a period whose books are closed."},
    };
    for (const auto& [what, view, fill, answer] : sales)
        EXPECT_EQ(Sell(fill, view), answer) << what;
}

// The memorized sale is of 1 June, so its 30 days would end on 1 July. The sale made from it takes
// over the terms but must count from its own 1 September, which gives 1 October.
TEST_F(SalesFromCodeTest, AreDueByTheirOwnDateWhenMadeFromAMemorizedOne) {
    CTerm net(0, featurePlain);
    Saved(net, {net.SetName("Net 30"), net.SetStdDueDays(30)});
    Sale memorized(TVIEW_INVOICE, nullptr), made(TVIEW_INVOICE, nullptr);
    memorized.GetMaster().SetMemorized(true);
    memorized.GetMaster().SetTerms(net);
    memorized.SetDate({1, 6, 2026});
    memorized.GetHeader().SetAccnt(ElementRef(EL_ACCNT, bank));
    memorized.GetHeader().SetName(ann);
    memorized.AddItemLine(book);
    memorized.Recalculate();
    ASSERT_OK(memorized.Save());
    ASSERT_OK(made.ReadMemorized(memorized.GetMaster().GetRecNum()));
    made.SetDate({1, 9, 2026});
    // Nothing recalculates the sale between its new date and the save, so the due date has to
    // follow without that.
    ASSERT_OK(made.Save());
    EXPECT_EQ(DateToString(made.GetMaster().GetDueDate()), "10/01/2026");
}

TEST_F(SalesFromCodeTest, CountTheMembersOfAGroupAlsoWhenMadeFromAMemorizedOne) {
    // The index also counts the members of a group: 0 is the set and 1 the pen within it, not the
    // single pen added afterwards. Quantities are given as positive and turned into goods that go
    // out.
    const auto count = [](Sale& sale, int line, int quantity) {
        sale.GetItemLines()[line]->SetQuantity(QntyCreate(BalType::negative, quantity, 0));
        sale.Recalculate();
        return Money2Str(sale.GetHeader().GetForeignAmount());
    };
    const CItem pen = Add("Pen", ITEM_NON_INVENTORY, ::Money(2'00), rent);
    Sale memorized(TVIEW_INVOICE, nullptr), made(TVIEW_INVOICE, nullptr);
    memorized.GetMaster().SetMemorized(true);
    memorized.SetDate({1, 6, 2026});
    memorized.GetHeader().SetAccnt(ElementRef(EL_ACCNT, bank));
    memorized.GetHeader().SetName(ann);
    memorized.AddItemLine(AddGroup("Set", ITEM_GROUP, pen, book));
    memorized.AddItemLine(pen);
    EXPECT_EQ(count(memorized, 0, 3), "120.00") << "nine pens, one without a set, and a book";
    // The set's own pens go from nine to ten, which adds 2.00. From here on three sets hold ten
    // pens, no longer three each.
    EXPECT_EQ(count(memorized, 1, 10), "122.00");
    ASSERT_OK(memorized.Save());

    ASSERT_OK(made.ReadMemorized(memorized.GetMaster().GetRecNum()));
    made.SetDate({1, 9, 2026});
    // The changed proportion has to survive being memorized: six sets hold twenty pens, so 40.00,
    // and the single pen and the book make it 142.00. Back at three sets there are ten pens again,
    // which gives 122.00 and not 120.00.
    EXPECT_EQ(count(made, 0, 6), "142.00");
    EXPECT_EQ(count(made, 0, 3), "122.00");
    EXPECT_OK(made.Save());
}

// Header and line are both entered and nothing is recalculated, so Save has to compare them. They
// must add up to zero: 100.00 and -90.00 leave 10.00 over. After the refusal the same object can
// be put right and saved.
TEST_F(SalesFromCodeTest, AreRefusedWhenAmountsThatWereEnteredDoNotAddUp) {
    Sale sale(TVIEW_INVOICE, nullptr);
    sale.SetDate({1, 6, 2026});
    sale.GetHeader().SetAccnt(ElementRef(EL_ACCNT, bank));
    sale.GetHeader().SetName(ann);
    sale.GetHeader().SetAmount(::Money(100'00));
    sale.GetFirstLine().SetAccnt(ElementRef(EL_ACCNT, goods));
    sale.GetFirstLine().SetAmount(::Money(-90'00));
    EXPECT_TRUE(sale.Save().Failed());
    sale.GetFirstLine().SetAmount(::Money(-100'00));
    EXPECT_OK(sale.Save());
}

TEST_F(SalesFromCodeTest, HaveThePricesThatRulesMake) {
    using namespace PriceCondition;
    // The fixture has turned price levels on; here price rules take their place.
    Prefer([](PrefsTag& preferences) {
        preferences.SetPriceLevelActive(false);
        preferences.SetEnhancedPricing(true);
    });
    const DateType32 newYear{1, 1, 2026};
    const CItem pen = Add("Pen", ITEM_NON_INVENTORY, ::Money(10'00), rent);
    // Fits the book alone, from 1 January 2026 on, which takes in the sales of 1 June.
    AddRule("half", ::Percentage(-50), [&](CPriceRule& rule) {
        rule.SetFromDate(newYear);
        rule.SetEntityTypeId(0, items);
        rule.SetEntityColumnId(0, chosen);
        rule.SetEntityId(0, 0, book.GetRecNum());
    });
    EXPECT_EQ(SellBookTo(ann), "50.00 Goods");
    // The one sale priced by a rule so far has left one row.
    EXPECT_EQ(Count("price_rule_notes"), 1);
    // The rule doesn't halve a price that code has set.
    EXPECT_EQ(Sell([&](Sale& sale) { sale.AddItemLine(book).SetPrice(::Money(80'00)); }),
              "80.00 Goods");
    EXPECT_EQ(Sell([&](Sale& sale) {
                  // Set before the item is added, so its line gets the item's own price.
                  sale.SetSkipOnlyPriceRules(true);
                  sale.AddItemLine(book);
              }),
              "100.00 Goods");

    constexpr int region = 2;
    const CName north =
        AddName("North", [](CName& name) { return name.SetCustFieldData(region, "North"); });
    // Fits customers whose custom field `region` holds this value, whatever they buy.
    AddRule("north", ::Percentage(-10), [&](CPriceRule& rule) {
        rule.SetFromDate(newYear);
        rule.SetEntityTypeId(0, customerCustomField);
        rule.SetEntityColumnId(0, region);
        rule.SetEntityValue(0, 0, "North");
    });
    // Both rules fit, and one works on the result of the other: 100.00 becomes 50.00, and a tenth
    // off that leaves 45.00. Adding up the percentages would give 40.00.
    EXPECT_EQ(SellBookTo(north), "45.00 Goods");

    // Shared by two rules that fit the same pen but fix different prices, so they conflict.
    const auto fixed = [&](CPriceRule& rule) {
        rule.SetFromDate(newYear);
        rule.SetCalcMethod(CALC_FIXED_PRICE);
        rule.SetEntityTypeId(0, items);
        rule.SetEntityColumnId(0, chosen);
        rule.SetEntityId(0, 0, pen.GetRecNum());
    };
    AddRule("three", ::Money(3'00), fixed);
    AddRule("four", ::Money(4'00), fixed);
    EXPECT_EQ(Sell([&](Sale& sale) { sale.AddItemLine(pen), sale.AddItemLine(book); }),
              "10.00 Rent, 50.00 Goods")
        << "where rules conflict, the price of the item stays";
    // Calls the executer directly, because Sell has no way to pass on the conflict flag. The pen
    // goes first, so the flag must not be reset by the book, whose line has no conflict.
    Sale sale(TVIEW_INVOICE, nullptr);
    sale.SetDate({1, 6, 2026});
    sale.AddItemLine(pen), sale.AddItemLine(book);
    bool hasConflict = false;
    EXPECT_EQ(PriceRuleExecuter().ApplyPriceRulesToSalesTransaction(sale, true, &hasConflict),
              Result::ok);
    EXPECT_TRUE(hasConflict) << "although the last line has none";
}

TEST_F(SalesFromCodeTest, KeepTheirPricesOnceTheyAreSaved) {
    Sale sale(TVIEW_INVOICE, nullptr);
    sale.SetDate({1, 6, 2026});
    sale.GetHeader().SetAccnt(ElementRef(EL_ACCNT, bank));
    sale.GetHeader().SetName(ann);
    sale.AddItemLine(book);
    sale.Recalculate();
    ASSERT_OK(sale.Save());
    CItem dearer(book.GetRecNum(), featurePlain);
    EXPECT_EQ(dearer.SetSalesPrice(::Money(120'00)), Result::ok);
    ASSERT_TRUE(dearer.WriteToDisk()) << CItem::LastFailure();
    // `book` was read before the price went up, yet its new line costs 120.00: the price comes
    // from the saved record. The line saved earlier keeps 100.00, so the sale comes to 220.00.
    sale.AddItemLine(book);
    sale.Recalculate();
    EXPECT_EQ(Money2Str(sale.GetHeader().GetForeignAmount()), "220.00");
}

TEST_F(SalesFromCodeTest, FollowPriceRulesAnewWhereAQuantityChangesOnceTheyAreSaved) {
    Prefer([](PrefsTag& preferences) { preferences.SetEnhancedPricing(true); });
    // From ten on a book costs 80.00, below that 100.00. The quantities in this test lie on both
    // sides of that limit.
    const int rule = AddRule("from ten on", ::Percentage(-20), [](CPriceRule& added) {
        added.SetFromDate({1, 1, 2026});
        added.SetQtyLow(QntyCreate(BalType::positive, 10, 0));
    });
    Sale sale(TVIEW_INVOICE, nullptr), memorized(TVIEW_INVOICE, nullptr),
        made(TVIEW_INVOICE, nullptr);
    memorized.GetMaster().SetMemorized(true);
    // `made` is left out, as ReadMemorized fills it later.
    for (Sale* each : {&sale, &memorized}) {
        each->SetDate({1, 6, 2026});
        each->GetHeader().SetAccnt(ElementRef(EL_ACCNT, bank));
        each->GetHeader().SetName(ann);
        each->AddItemLine(book);
    }
    // Saves the same sale at each call, so from the second call on it is a saved line whose
    // quantity changes.
    const auto sell = [](int quantity, Sale& sold) {
        sold.GetItemLines()[0]->SetQuantity(QntyCreate(BalType::negative, quantity, 0));
        sold.Recalculate();
        EXPECT_OK(sold.Save());
        return Money2Str(sold.GetHeader().GetForeignAmount());
    };
    EXPECT_EQ(sell(12, memorized), "960.00");
    ASSERT_OK(made.ReadMemorized(memorized.GetMaster().GetRecNum()));
    made.SetDate({1, 9, 2026});
    EXPECT_EQ(sell(12, made), "960.00");
    // Five don't reach the rule, so the price goes back from 80.00 to 100.00.
    EXPECT_EQ(sell(5, made), "500.00");

    // What the caller has set is no price of the rules.
    Sale agreed(TVIEW_INVOICE, nullptr);
    // Replaces a price that the rule had made. 70.00 then holds for 12 and, once read from the
    // memorized sale, also for 13, which is 910.00, although both quantities reach the rule.
    memorized.GetItemLines()[0]->SetPrice(::Money(70'00));
    EXPECT_EQ(sell(12, memorized), "840.00");
    ASSERT_OK(agreed.ReadMemorized(memorized.GetMaster().GetRecNum()));
    agreed.SetDate({1, 9, 2026});
    EXPECT_EQ(sell(13, agreed), "910.00");

    EXPECT_EQ(sell(12, sale), "960.00");
    CItem dearer(book.GetRecNum(), featurePlain);
    EXPECT_EQ(dearer.SetSalesPrice(::Money(120'00)), Result::ok);
    ASSERT_TRUE(dearer.WriteToDisk()) << CItem::LastFailure();
    // The item costs 120.00 by now, but the saved line goes back to the 100.00 it started from:
    // five make 500.00. At 12 the rule takes its 20 percent off that same 100.00.
    EXPECT_EQ(sell(5, sale), "500.00");
    EXPECT_EQ(sell(12, sale), "960.00");
    ASSERT_TRUE(CPriceRule(rule, featurePlain).DeleteElement());
    // The rule is gone, but with the quantity unchanged the line keeps its 80.00. Changing to 11
    // looks for rules again and finds none, which leaves 11 times 100.00.
    EXPECT_EQ(sell(12, sale), "960.00");
    EXPECT_EQ(sell(11, sale), "1,100.00");
}

TEST_F(SalesFromCodeTest, ChargeTheTaxOfTheCustomersCode) {
    // All new customers get this code, so it only says that they are taxable. It names no tax until
    // several rates are charged.
    const CName usual = AddName("Flo", [&](CName& name) { return name.SetSalesTaxCode(taxed); });
    // From here on `taxed` is the default for whatever is taxable, so finding it on a customer
    // must not count as a choice of tax.
    Prefer([&](PrefsTag& preferences) {
        preferences.SetDefaultTaxableCode(taxed);
        preferences.SetExtendedTaxModel(true);
    });
    const CItem none = Add("Export", ITEM_SALES_TAX, ::Percentage(0), rent);
    const CSalesTaxCode state = AddCode("S", tax), exported = AddCode("E", none);
    const CItem map = Add("Map", ITEM_SERVICE, ::Money(50'00), goods, state.GetRecNum());
    // Has no tax code and stays untaxed: the tax is 4.00, 8 percent of the map's 50.00, and not
    // 4.08 on 51.00.
    const CItem stamp = Add("Stamp", ITEM_SERVICE, ::Money(1'00), goods);
    const CName abroad =
        AddName("Zoe", [&](CName& name) { return name.SetSalesTaxCode(exported); });
    const auto sell = [&](const CName& customer) {
        return Sell([&](Sale& sale) {
            sale.AddItemLine(map), sale.AddItemLine(stamp);
            // Its agency has no account for taxes yet.
            for (const CItem* item : {&tax, &none})
                sale.AddItemLine(*item).SetAccnt(ElementRef(EL_ACCNT, rent));
            sale.GetHeader().SetName(customer);
        });
    };
    constexpr char byTheItems[] = "50.00 Goods, 1.00 Goods, 4.00 Rent Treasury, 0.00 Rent Treasury";
    for (const CName* customer : {&ann, &usual}) EXPECT_EQ(sell(*customer), byTheItems);
    CSalesTaxCode code(taxed.GetRecNum(), featurePlain);
    // Even when the default code names the tax of 0 percent, a customer who has it is charged by
    // the codes of the items, so 4.00 as before.
    Saved(code, {code.SetSalesTaxItem(none)});
    EXPECT_EQ(sell(usual), byTheItems);
    // Zoe's code isn't the default one, so its tax takes the place of the one the map names, and
    // "State" has nothing to charge.
    EXPECT_EQ(sell(abroad), "50.00 Goods, 1.00 Goods, 0.00 Rent Treasury, 0.00 Rent Treasury");
}

}  // namespace
