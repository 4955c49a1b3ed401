// What a due transaction comes to when the program enters it, and that its life is its own.
#include "frame/refused_setters.h"
#include "lists/memorized/el_cmtrn_edit_state.h"
#include "lists/memorized/standing_orders.h"
#include "lists/names/el_cname.h"
#include "lists/pricing/item_qty_discount.h"
#include "lists/pricing/priceruleexecuter.h"
#include "lists/small/el_csalestaxcode.h"
#include "platform/entryline/sales_transaction.h"
#include "platform/formsmith/table.h"
#include "platform/toolbench/currency_format.h"
#include "tests/memorized/memorized.h"
#include "tests/pricing/pricing.h"

namespace {

// Most tests build a sale whose amounts are out of date on purpose, through an older price, rate
// or cost, and memorize it as due today. Run enters it through the list of what is due, and
// GetLastEntered reads the amounts back from the database. A few tests use Recalculate alone, to
// pin down the arithmetic without a template.
class EnteredSalesTest : public MemorizedTest {
  protected:
    EnteredSalesTest() {
        Prefer([](PrefsTag& preferences) { preferences.SetSalesTaxEnabled(true); });
    }

    // Enters what is due, and answers what the first line of the list offers it for.
    std::string Run() {
        // Only the first row is read, so the answer means something just when a single transaction
        // is due. It stays empty when no form is opened.
        constexpr short rowsTable = 4819, amountColumn = 24;
        std::string offered;
        person.use = [&](FormWinTag& form) {
            // Read before the click, as the form may be gone after it.
            offered = form.Find(rowsTable)->rows->GetCell(0, amountColumn);
            form.Click(buttonOK);
        };
        PutStandingOrders();
        person.use = nullptr;
        return offered;
    }

    // Of one kind for each row of the table below.
    TEditTag AllKindsOfLines(TViewType view) const {
        // Quantities are negative when goods leave and positive when a credit memo takes them
        // back, so one table of amounts without signs serves all three views.
        const auto sign = view == TVIEW_CREDITMEMO ? BalType::positive : BalType::negative;
        std::unique_ptr<CTransaction> made;
        TEditTag buffer;
        buffer.trans.master.SetViewType(view);
        CTransaction::Create(buffer.trans, new TXNConfirm, made);
        // Throws for a view that isn't a sale, so this helper can only be called with the views of
        // sales.
        auto& sale = dynamic_cast<CSalesTransaction&>(*made);
        sale.SetDate(Ago(30));
        sale.GetHeader().SetAccnt(ElementRef(EL_ACCNT, bank));
        const auto add = [&](int item, const BalType& price) -> CSalesItemTarget& {
            CSalesItemTarget& line = sale.AddItemLine(ElementRef(EL_ITEM, item));
            line.SetAccnt(ElementRef(EL_ACCNT, expense));
            line.SetSalesTaxCode(taxed);
            // A subtotal and the State tax are given no price here, and a blank one isn't passed
            // on.
            if (!price.IsBlank()) line.SetPrice(price);
            return line;
        };
        // Two visits make 200.00, the discount takes 20.00, and the charge is 5 % of the remaining
        // 180.00, which is 9.00. The order matters, because a percentage refers to what stands
        // above it.
        add(visit, Money(100'00)).SetQuantity(QntyCreate(sign, 2, 0));
        add(discount, Percentage(-10));
        add(subtotal, {});
        add(charge, Percentage(5));
        CSalesItemTarget& typed = add(book, Money(10'00));
        // Marks the price as typed, so no rule of the day may replace the 10.00. Being untaxed,
        // the book also stays out of the base of both taxes.
        typed.SetUserOverideUnitPrice(true);
        typed.SetSalesTaxCode(untaxed);
        // The base is 200.00 - 20.00 + 9.00 = 189.00, so 8 % give 15.12 and the group's 4 % give
        // 7.56.
        add(tax, {});
        add(taxGroup, Percentage(4));
        sale.Recalculate();
        buffer.trans = sale.GetWhole();
        return buffer;
    }

    // In cents, the header's first and without signs.
    static std::vector<std::int64_t> GetLastEntered() {
        std::vector<std::int64_t> amounts;
        // The column counts thousandths of a cent. A line without an amount is read as 0 and keeps
        // its place, so the positions in the expected lists match the lines. Ordering by id puts
        // the header first.
        DBMgr::Statement rows = Db().Prepare(
            "SELECT ABS(COALESCE(amount, 0)) / 1000 FROM transaction_lines WHERE transaction_id ="
            " (SELECT MAX(id) FROM transactions WHERE memorized = 0) ORDER BY id");
        while (rows.Next()) amounts.push_back(rows.GetInt(0));
        return amounts;
    }

    void DiscountFromTwoOn() const {
        QtyDiscountDataConverter::Entries entries(1);
        entries[0].SetQtyLow(QntyCreate(BalType::positive, 2, 0));
        entries[0].SetPRValue(Percentage(20));
        // Completes the ranges from their lower ends, so it has to come after the entries are
        // filled and before they are saved.
        QtyDiscountDataConverter::SetItemQtyHighValues(entries);
        EXPECT_TRUE(CItem(visit, featurePlain).SaveQtyDiscountPriceRules(entries));
    }

    static int AddVisit() {
        // Has to come first, since the item below gets no account.
        AllowItemsWithoutAccounts();
        CItem item(AddItem("Visit", ITEM_NON_INVENTORY), featurePlain);
        item.SetIsPassedThru(true);
        // The base of a rule that calculates from cost: 40.00 and 20 % on top make 48.00 a visit.
        item.SetUnitCost(Money(40'00));
        EXPECT_TRUE(item.WriteToDisk()) << CItem::LastFailure();
        return item.GetRecNum();
    }

    int AddPart(const char* name) const {
        CItem part(AddItem(name, ITEM_INVENTORY), featurePlain);
        auto& record = *static_cast<CItem::Record*>(part.WritableRecord());
        // Stock and cost accounts differ, so a test can tell the two lines of a sold part from
        // each other.
        record.invAccnt = stock;
        record.cogsAccnt = expense;
        EXPECT_TRUE(part.WriteToDisk()) << CItem::LastFailure();
        return part.GetRecNum();
    }
    // Makes the average cost 9.00 for a part that had no stock. The bill is dated ten days back,
    // so the pieces are there for anything entered today. Tests call it after memorizing, so the
    // template can't know this cost.
    void BuyTenAtNine(int part) const {
        CTransaction bill(TVIEW_BILL, nullptr);
        bill.SetDate(Ago(10));
        bill.GetHeader().SetAccnt(ElementRef(EL_ACCNT, bank));
        bill.GetFirstLine().SetItem(ElementRef(EL_ITEM, part));
        bill.GetFirstLine().SetAccnt(ElementRef(EL_ACCNT, stock));
        bill.GetFirstLine().SetQuantity(QntyCreate(BalType::positive, 10, 0));
        bill.GetFirstLine().SetAmount(Money(90'00));
        bill.Recalculate();
        EXPECT_OK(bill.Save());
    }
    // Shows quantity and value together, because a wrong cost leaves the quantity right and only
    // the value off.
    static std::string OnHand(int part) {
        const CItem item(part, featurePlain);
        return Money2Str(item.GetQtyOnHand()) + " worth " + Money2Str(item.GetValOnHand());
    }

    static ElementRef AddCode(const char* text, bool isTaxable) {
        CSalesTaxCode code(0, featurePlain);
        EXPECT_TRUE(AllTaken({code.SetCode(text), code.SetIsTaxable(isTaxable, nobody)}));
        EXPECT_EQ(code.Save(), Result::ok) << CSalesTaxCode::LastFailure();
        return code;
    }

    // The default parent is an empty name, which makes a customer of its own. With a parent the
    // new name is a job.
    static CName AddCustomer(const char* name, const ElementRef& code,
                             const CName& parent = CName(featurePlain)) {
        CName customer(0, featurePlain);
        EXPECT_TRUE(
            AllTaken({customer.SetName(name), customer.SetParent(parent),
                      customer.SetSalesTaxCode(CSalesTaxCode(code.GetRecNum(), featurePlain))}));
        EXPECT_EQ(customer.Save(), Result::ok) << CName::LastFailure();
        return CName(customer.GetRecNum(), featurePlain);
    }

    // Of the group: 5 %, and 10 % on top of that.
    std::pair<int, int> AddMembers() const {
        const auto add = [](const char* name, int rate, bool isOnTop) {
            CName agency(0, featurePlain);
            EXPECT_TRUE(AllTaken({agency.SetName(name), agency.SetType(NAME_VENDOR),
                                  agency.SetIsTaxOnTax(isOnTop)}));
            // Saved before the item, which stores the agency's record number.
            EXPECT_EQ(agency.Save(), Result::ok) << CName::LastFailure();
            CItem item(AddItem(name, ITEM_SALES_TAX, Percentage(rate)), featurePlain);
            static_cast<CItem::Record*>(item.WritableRecord())->taxAgency = agency.GetRecNum();
            EXPECT_TRUE(item.WriteToDisk()) << CItem::LastFailure();
            return item;
        };
        // On 50.00 the first gives 2.50, and the second 10 % of 52.50, which is 5.25. The one on
        // top has to stand after the one it builds on.
        const CItem first = add("City", 5, false), second = add("Province", 10, true);
        // Changes the group that all tests share: after this it is worked out from its members and
        // no longer at its own 4 %.
        CItem group(taxGroup, featurePlain);
        EXPECT_TRUE(AllTaken(
            {group.SetSubCount(2), group.SetSubItem(0, first), group.SetSubItem(1, second)}));
        EXPECT_TRUE(group.WriteToDisk()) << CItem::LastFailure();
        return {first.GetRecNum(), second.GetRecNum()};
    }

    // Initialized in the order of declaration: visit comes first and, with it, the permission for
    // items without accounts that the book relies on.
    const int visit = AddVisit(), book = AddItem("Book");
    const int stock = AddAccount(ACCNT_OTHER_CURRENT_ASSET, "Stock");
    const int discount = AddItem("Discount", ITEM_DISCOUNT, Percentage(-10));
    const int subtotal = AddItem("Subtotal", ITEM_SUBTOTAL, {});
    const int charge = AddItem("Handling", ITEM_OTHER_CHARGE, Percentage(5));
    const int tax = AddItem("State", ITEM_SALES_TAX, Percentage(8));
    // Has no members until AddMembers gives it some, and so far it charges its own 4 %.
    const int taxGroup = AddItem("Counties", ITEM_SALES_TAX_GROUP, Percentage(4));
    const ElementRef taxed = AddCode("Y", true), untaxed = AddCode("N", false);
};

TEST_F(EnteredSalesTest, EachLineFollowsFromThePriceOfTheDay) {
    const struct {
        const char* source;
        // Brings about the source of the price and answers the rule to delete afterwards, or 0 if
        // there is none.
        std::function<int()> begin;
        // total, part, discount of 10 %, subtotal, charge of 5 %, typed price without tax,
        // sales tax of 8 %, tax group of 4 %
        std::vector<std::int64_t> cents;
    } sources[] = {
        {"as memorized", [] { return 0; }, {221'68, 200'00, 20'00, 0, 9'00, 10'00, 15'12, 7'56}},
        {"base price",
         [] { return AddRule("half", Percentage(-50)); },
         {115'84, 100'00, 10'00, 0, 4'50, 10'00, 7'56, 3'78}},
        {"cost",
         [] {
             // Two at 48.00 make 96.00, the discount leaves 86.40, and with the charge 90.72 are
             // taxed: 8 % are 7.2576, rounded to 7.26.
             return AddRule("over cost", Percentage(20),
                            [](CPriceRule& rule) { rule.SetCalcMethod(CALC_FROM_COST); });
         },
         {111'61, 96'00, 9'60, 0, 4'32, 10'00, 7'26, 3'63}},
        {"custom price",
         [&] {
             // Two at 12.00 make 24.00. Each tax is rounded on its own: of 22.68, 8 % are 1.8144,
             // so 1.81, and 4 % are 0.9072, so 0.91.
             return AddRule("own", {}, [&](CPriceRule& rule) {
                 rule.SetPerItemRecNum(0, visit);
                 rule.SetPerItemCustomPrice(0, Money(12'00));
             });
         },
         {35'40, 24'00, 2'40, 0, 1'08, 10'00, 1'81, 91}},
        {"quantity discount",
         [&] { return DiscountFromTwoOn(), 0; },
         {179'35, 160'00, 16'00, 0, 7'20, 10'00, 12'10, 6'05}},
    };
    Prefer([](PrefsTag& preferences) { preferences.SetEnhancedPricing(true); });
    for (const auto& [source, begin, cents] : sources) {
        const int rule = begin();
        for (const TViewType view : {TVIEW_INVOICE, TVIEW_SALESRECEIPT, TVIEW_CREDITMEMO}) {
            SCOPED_TRACE(source + std::string(" in view ") + std::to_string(view));
            // Each template gets a name of its own, since those of earlier rounds are still in the
            // list.
            const std::string name = source + std::to_string(view);
            // The sale is dated 30 days ago, but due today, so the prices have to be those of
            // today.
            Memorize(AllKindsOfLines(view), name.c_str(), Automatic("Weekly", Ago(0)));
            const std::string offered = Run();
            EXPECT_EQ(GetLastEntered(), cents);
            const BalType total = Money(static_cast<int>(cents[0]));
            // The list offers a credit memo as a negative amount, while the amounts read back have
            // lost their signs.
            EXPECT_EQ(offered, Money2Str(view == TVIEW_CREDITMEMO ? BalNegate(total) : total));
        }
        // A rule left behind would act on the next source. The quantity discount answers 0 and is
        // never removed, so its row has to stay the last.
        EXPECT_TRUE(rule == 0 || CPriceRule(rule, featurePlain).DeleteElement());
    }
}

TEST_F(EnteredSalesTest, WhoAndWhatIsTaxedIsAsAPersonWouldEnterIt) {
    const auto [city, onTop] = AddMembers();
    const CName exempt = AddCustomer("Church", untaxed), payer = AddCustomer("Shop", taxed);
    // The jobs contradict their customers: Roof is taxed under an exempt one and Fair untaxed
    // under a payer. The results show that the customer's code decides.
    const CName roof = AddCustomer("Roof", taxed, exempt),
                fair = AddCustomer("Fair", untaxed, payer);

    struct Line {
        int item;
        BalType price = {};
        ElementRef code{EL_SALES_TAX_CODE};
    };
    const struct {
        const char* what;
        int customer;
        std::vector<Line> lines;
        std::vector<std::int64_t> cents;  // the total first
    } sales[] = {
        {"all taxed",
         0,
         {{visit, Money(100'00), taxed}, {book, Money(20'00), taxed}, {tax}},
         {64'80, 50'00, 10'00, 4'80}},
        {"no code, no tax",
         0,
         {{visit, Money(100'00), taxed}, {book, Money(20'00)}, {0, Money(-20'00)}, {tax}},
         {84'00, 50'00, 10'00, 20'00, 4'00}},
        {"the customer pays none",
         exempt.GetRecNum(),
         {{visit, Money(100'00), taxed}, {tax}},
         {50'00, 50'00, 0}},
        {"the customer of the job pays none",
         roof.GetRecNum(),
         {{visit, Money(100'00), taxed}, {tax}},
         {50'00, 50'00, 0}},
        {"the customer of the job pays them by now",
         fair.GetRecNum(),
         {{visit, Money(100'00), taxed}, {tax}},
         {54'00, 50'00, 4'00}},
        {"a tax on top of another",
         0,
         {{visit, Money(100'00), taxed}, {city}, {onTop}},
         {57'75, 50'00, 2'50, 5'25}},
        {"a group with its members",
         0,
         {{visit, Money(100'00), taxed}, {taxGroup}, {city}, {onTop}},
         {57'75, 50'00, 0, 2'50, 5'25}},
        {"a group alone",
         0,
         {{visit, Money(100'00), taxed}, {taxGroup}},
         {57'75, 50'00, 0, 2'50, 5'25}},
        {"a discount on what is taxed and what isn't",
         0,
         {{visit, Money(20'00), taxed},
          {book, Money(400'00)},
          {subtotal},
          {discount, Percentage(-10)},
          {tax}},
         {189'72, 10'00, 200'00, 0, 21'00, 72}},
        {"a discount after taxes",
         0,
         {{visit, Money(100'00), taxed}, {discount, Percentage(-10), untaxed}, {tax}},
         {49'00, 50'00, 5'00, 4'00}},
        {"a text before a discount",
         0,
         {{visit, Money(100'00), taxed}, {0, Money(0)}, {discount, Percentage(-10)}, {tax}},
         {48'60, 50'00, 0, 5'00, 3'60}},
    };
    Prefer([](PrefsTag& preferences) { preferences.SetEnhancedPricing(true); });
    // Halves each price after the fact, so amounts simply copied from the template couldn't match.
    // A price of 100.00 without a quantity is entered as 50.00.
    AddRule("half", Percentage(-50));
    // The mixed discount shows how a base is split: 10 % of 210.00 are 21.00, of which 1.00 falls
    // on the taxed 10.00, so the tax is 8 % of 9.00, or 0.72. A discount with an untaxed code
    // leaves the base whole: 8 % of 50.00 are 4.00.
    for (const auto& [what, customer, lines, cents] : sales) {
        SCOPED_TRACE(what);
        CSalesTransaction sale(TVIEW_INVOICE, nullptr);
        sale.SetDate(Ago(30));
        sale.GetHeader().SetAccnt(ElementRef(EL_ACCNT, bank));
        sale.GetHeader().SetName(ElementRef(EL_NAME, customer));
        for (const auto& [item, price, code] : lines) {
            // Not with AddItemLine, which gives a group its members.
            const ElementRef sold(EL_ITEM, item);
            CTarget& line = item == 0          ? sale.AddLine()
                            : item == taxGroup ? sale.AddItemTarget(sold)
                                               : sale.AddItemLine(sold);
            // A group that is followed by its members gets no account of its own. One that stands
            // alone is the last line and does get one.
            if (item != taxGroup || lines.back().item == taxGroup)
                line.SetAccnt(ElementRef(EL_ACCNT, expense));
            line.SetSalesTaxCode(code);
            // A line without an item takes an amount as it is, with the sign of the books: -20.00
            // adds 20.00 to the sale. The cast below holds only for lines with an item.
            if (item == 0) {
                line.SetAmount(price);
            } else if (!price.IsBlank()) {
                static_cast<CSalesItemTarget&>(line).SetPrice(price);
            }
        }
        sale.Recalculate();
        TEditTag buffer;
        buffer.trans = sale.GetWhole();
        Memorize(buffer, what, Automatic("Weekly", Ago(0)));
        Run();
        EXPECT_EQ(GetLastEntered(), cents);
    }
}

TEST_F(EnteredSalesTest, TaxesAndCostsAreThoseOfTheDay) {
    const ElementRef bolt(EL_ITEM, AddPart("Bolt"));
    CSalesTransaction sale(TVIEW_INVOICE, nullptr);
    sale.GetHeader().SetAccnt(ElementRef(EL_ACCNT, bank));
    CSalesItemTarget& sold = sale.AddItemLine(bolt);
    sold.SetSalesTaxCode(taxed);
    sold.SetQuantity(QntyCreate(BalType::negative, 10, 0));
    sold.SetPrice(Money(10'00));
    // The stock line and the cost line, memorized at 5.00 apiece for ten pieces. They cancel out,
    // so they don't touch the total.
    for (const int cents : {-50'00, 50'00}) sale.AddItemTarget(bolt).SetAmount(Money(cents));
    sale.AddItemLine(ElementRef(EL_ITEM, tax)).SetPrice(Percentage(8));
    for (const int line : {0, 1, 2, 3})
        sale.GetLine(line).SetAccnt(ElementRef(EL_ACCNT, line == 1 ? stock : expense));
    sale.Recalculate();
    TEditTag buffer;
    buffer.trans = sale.GetWhole();
    const int memorized = Memorize(buffer, "Bolts", Automatic("Weekly", Ago(0)));

    // From here on the books differ from the template, which still says 108.00 in all and 50.00 of
    // cost.
    BuyTenAtNine(bolt.GetRecNum());
    CItem raised(tax, featurePlain);
    EXPECT_EQ(raised.SetSalesPrice(Percentage(9)), Result::ok);
    ASSERT_TRUE(raised.WriteToDisk()) << CItem::LastFailure();

    TEditTag opened;
    // Opens the template without entering it, to show that a form is given the same total that Run
    // offers afterwards.
    ASSERT_TRUE(Get(memorized).PrepareTEdit(&opened));
    MTransReDateTEdit(&opened, Ago(0));
    EXPECT_EQ(opened.trans.GetFirstTarg().GetAmount(), Money(109'00)) << "what a form is given";
    EXPECT_EQ(Run(), "109.00");
    // Ten at 10.00 with the new 9 % make 109.00, and ten pieces at 9.00 make 90.00 of cost. The
    // memorized 8 % don't hold, as they were merely the item's rate of that day.
    EXPECT_EQ(GetLastEntered(), (std::vector<std::int64_t>{109'00, 100'00, 90'00, 90'00, 9'00}));
    // Ten pieces bought for 90.00 and sold at a cost of 90.00 leave neither quantity nor value.
    // The old cost would leave 40.00 behind.
    EXPECT_EQ(OnHand(bolt.GetRecNum()), "0 worth 0.00");
}

TEST_F(EnteredSalesTest, PiecesCostWhatTheyDoOnTheDayWhereverTheirLinesStand) {
    // Memorized at 5.00 apiece. Of a sale, p is a line with a price for four pieces, s is what the
    // stock loses by them, and c what they cost; b are ten pieces that are built in or adjusted,
    // and k is the kit that is built.
    const struct {
        const char* what;
        TViewType view;
        const char* lines;
        const char *bolts, *kits = "";
        bool areValuesTyped = false;
    } cases[] = {
        {"each with its own", TVIEW_INVOICE, "pscpsc", "2 worth 18.00"},
        {"both at the end", TVIEW_SALESRECEIPT, "ppscsc", "2 worth 18.00"},
        {"all stock before all costs", TVIEW_INVOICE, "ppsscc", "2 worth 18.00"},
        {"before what is sold", TVIEW_INVOICE, "cspp", "2 worth 18.00"},
        {"a build", TVIEW_BUILDASSEMBLY, "kb", "0 worth 0.00", "1 worth 90.00"},
        {"an adjustment", TVIEW_INVENTORYADJUST, "b", "0 worth 0.00"},
        {"of the value, too", TVIEW_INVENTORYADJUST, "b", "0 worth 40.00", "", true},
    };
    for (const auto& [what, view, lines, bolts, kits, areValuesTyped] : cases) {
        SCOPED_TRACE(what);
        // New parts for each case, so the average cost starts from nothing and isn't mixed with
        // stock left by an earlier one.
        const int bolt = AddPart(what), kit = AddPart((std::string("Kit of ") + what).c_str());
        TEditTag buffer;
        buffer.trans.master.SetViewType(view);
        // When the value was typed, the memorized 50.00 are taken off as they are: 90.00 - 50.00
        // leaves 40.00 for no pieces. Otherwise the ten pieces go at 9.00 each and nothing
        // remains.
        buffer.trans.master.SetAdjustsValue(areValuesTyped);
        buffer.trans.GetFirstTarg().SetAccnt(ElementRef(EL_ACCNT, bank));
        BalType total;
        for (const char* each = lines; *each; ++each) {
            TargType& line = buffer.trans.lines.emplace_back();
            const auto fill = [&](int item, int account, int quantity, int cents) {
                line.SetItem(ElementRef(EL_ITEM, item));
                line.SetAccnt(ElementRef(EL_ACCNT, account));
                line.SetQuantity(BalType::FromUnits(quantity * BalType::unitsPerWhole, 1));
                line.SetForeignAmount(Money(cents));
            };
            if (*each == 'p') fill(bolt, expense, -4, -40'00), line.SetUnitPrice(Money(10'00));
            // Stock and cost lines carry no quantity, so which pieces they belong to has to be
            // found from the lines with a price. Two of those make eight pieces sold, leaving 2 of
            // 10, worth 18.00.
            if (*each == 's') fill(bolt, stock, 0, -20'00);
            if (*each == 'c') fill(bolt, expense, 0, 20'00);
            if (*each == 'b') fill(bolt, stock, -10, -50'00);
            // The kit takes over what its ten bolts cost on the day, so it is worth 90.00 and not
            // the memorized 50.00.
            if (*each == 'k') fill(kit, stock, 1, 50'00);
            BalAddPtr(&total, line.GetForeignAmount());
        }
        // Balances the lines: "pscpsc" comes to -80.00, so the header gets 80.00, while a build
        // comes to nothing.
        buffer.trans.GetFirstTarg().SetForeignAmount(BalNegate(total));
        Memorize(buffer, what, Automatic("Weekly", Ago(0)));
        // Bought after memorizing and before entering, so 9.00 is the cost of the day and 5.00
        // only that of the template.
        BuyTenAtNine(bolt);
        Run();
        EXPECT_EQ(OnHand(bolt), bolts);
        // Cases without a kit compare two empty texts.
        EXPECT_EQ(*kits ? OnHand(kit) : "", kits);
    }
}

TEST_F(EnteredSalesTest, ByHandItComesToTheSameWhateverDateIsTyped) {
    constexpr short dateField = 4891, numberField = 4892, amountField = 4893;
    const ElementRef euro(EL_CURRENCY, UseCurrencies());
    // The rates are far apart, so an amount in the books tells which year's rate was used.
    AddRate(euro.GetRecNum(), 2025, 0.25F);
    AddRate(euro.GetRecNum(), 2026, 0.75F);
    Prefer([](PrefsTag& preferences) { preferences.SetEnhancedPricing(true); });
    AddRule("half", Percentage(-50));
    CSalesTransaction sale(TVIEW_INVOICE, nullptr);
    sale.GetHeader().SetAccnt(ElementRef(EL_ACCNT, bank));
    sale.AddItemLine(ElementRef(EL_ITEM, visit)).SetPrice(Money(100'00));
    sale.GetLine(0).SetAccnt(ElementRef(EL_ACCNT, expense));
    sale.Recalculate();
    TEditTag buffer;
    buffer.trans = sale.GetWhole();
    buffer.trans.master.SetDate({1, 10, 2024});
    // Thirty days after the date. It is this distance that has to survive when the date changes,
    // not the day itself.
    buffer.trans.master.SetDueDate({31, 10, 2024});
    const int group = AddGroup("Monthly");
    Memorize(buffer, "At home", In("Monthly"));
    buffer.trans.master.SetCurrency(euro);
    const int abroad = Memorize(buffer, "Abroad");

    person.use = [](FormWinTag& form) { form.Click(buttonOK); };
    // Using the group enters its member: half of 100.00, in the home currency.
    EXPECT_TRUE(Get(group).Use());
    EXPECT_EQ(GetLastEntered(), (std::vector<std::int64_t>{50'00, 50'00}));

    person.use = [](FormWinTag& form) {
        EXPECT_EQ(form.Find(amountField)->GetText(), "50.00");
        {
            // Lets the first attempt fail while saving. The form then stays open, and the second
            // click enters the sale as though nothing had happened.
            const FailingCommits full;
            EXPECT_TRUE(form.Click(buttonOK));
        }
        EXPECT_FALSE(form.Click(buttonOK));
    };
    EXPECT_TRUE(Get(abroad).Use());
    // 50.00 at the rate of 0.75. The failed attempt mustn't leave its mark, so the rule has halved
    // the price once and not twice.
    EXPECT_EQ(GetLastEntered(), (std::vector<std::int64_t>{37'50, 37'50}));
    // One line from each of the two sales, so the failed attempt has left no note either.
    EXPECT_EQ(Count("transaction_lines JOIN price_rule_notes ON note_id = price_rule_note"), 2);

    // The rule begins today.
    person.use = [](FormWinTag& form) {
        // An empty date is refused, and the form has to go on working after that.
        EXPECT_NE(form.Enter(dateField, ""), Result::ok);
        EXPECT_EQ(form.Enter(dateField, DateToString({1, 6, 2026})), Result::ok);
        EXPECT_EQ(form.Enter(numberField, "A-7"), Result::ok);
        // Goes back to before the rule, so the price returns to the full 100.00 instead of staying
        // at what an earlier date made of it. The number typed in between has to outlast the
        // change.
        EXPECT_EQ(form.Enter(dateField, DateToString({1, 6, 2025})), Result::ok);
        EXPECT_EQ(form.Find(amountField)->GetText(), "100.00");
        EXPECT_FALSE(form.Click(buttonOK));
    };
    EXPECT_TRUE(Get(abroad).Use());
    // 100.00 at the rate of 0.25, so the price and the rate both follow the typed date.
    EXPECT_EQ(GetLastEntered(), (std::vector<std::int64_t>{25'00, 25'00}));
    EXPECT_EQ(Count("transactions WHERE number = 'A-7' AND date = '2025-06-01'"
                    " AND due_date = '2025-07-01' AND exchange_rate = 0.25"),
              1);
}

TEST_F(EnteredSalesTest, ASaleThatHasLostALineIsNotEntered) {
    Memorize(Payment(100, TVIEW_INVOICE), "Visit", Automatic("Weekly", Ago(0)));
    // Removes the lines behind the program's back and leaves a header with an amount that nothing
    // accounts for any more.
    EXPECT_OK(Db().Execute("DELETE FROM transaction_lines WHERE NOT is_header"));
    Run();
    EXPECT_EQ(Entered(), 0);
}

// The item is a tax of 8 %, but on these views its amount is taken as typed. Recalculate just
// balances the header against the 25.00 instead of working out a percentage.
TEST_F(EnteredSalesTest, OnlyASaleIsWorkedOut) {
    for (const TViewType view :
         {TVIEW_SALESTAXPAYMENT, TVIEW_CHECK, TVIEW_BILL, TVIEW_GENERALJOURNAL}) {
        CTransaction payment(view, nullptr);
        payment.GetFirstLine().SetItem(ElementRef(EL_ITEM, tax));
        payment.GetFirstLine().SetAmount(Money(25'00));
        payment.Recalculate();
        EXPECT_EQ(payment.GetHeader().GetForeignAmount(), Money(-25'00)) << view;
    }
}

TEST_F(EnteredSalesTest, AnOfferThatHasEndedIsEntered) {
    Prefer([](PrefsTag& preferences) { preferences.SetEnhancedPricing(true); });
    const int offer = AddRule("offer", Percentage(-10));
    std::unique_ptr<CTransaction> made;
    TEditTag buffer = AllKindsOfLines(TVIEW_INVOICE);
    CTransaction::Create(buffer.trans, new TXNConfirm, made);
    auto& sale = dynamic_cast<CSalesTransaction&>(*made);
    // Applies the offer before memorizing, so the template itself holds 90.00 a visit and the
    // trace of a rule.
    PriceRuleExecuter().ApplyPriceRulesToSalesTransaction(sale, true, nullptr);
    buffer.trans = sale.GetWhole();
    Memorize(buffer, "Visits", Automatic("Weekly", Ago(0)));
    const auto enter = [&] {
        Run();
        // Position 1 is the line of the two visits, as the header comes first.
        return std::tuple(GetLastEntered()[1], Entered(), Count("price_rule_notes"));
    };
    // The offer is taken off once: 2 x 90.00, and not a further 10 % of the price that was already
    // reduced.
    EXPECT_EQ(enter(), std::tuple(180'00, 1, 1));
    EXPECT_TRUE(CPriceRule(offer, featurePlain).DeleteElement());
    Memorize(buffer, "Later", Automatic("Weekly", Ago(0)));
    // With the rule gone, the price goes back to 2 x 100.00 although 90.00 was memorized. The
    // count of notes stays at 1, as this sale follows no rule.
    EXPECT_EQ(enter(), std::tuple(200'00, 2, 1));
}

TEST_F(EnteredSalesTest, StockItsCostAndPaymentsAreNoSales) {
    const ElementRef bolt(EL_ITEM, AddItem("Bolt", ITEM_INVENTORY));
    CSalesTransaction sale(TVIEW_INVOICE, new TXNConfirm);
    sale.AddItemLine(bolt).SetPrice(Money(100'00));
    sale.GetLine(0).SetSalesTaxCode(taxed);
    // These lines stand between the sold item and the discount, which must still refer to the
    // 100.00 and not to the cost line directly above it.
    for (const int cents : {-60'00, 60'00}) sale.AddItemTarget(bolt).SetAmount(Money(cents));
    sale.AddItemLine(ElementRef(EL_ITEM, discount)).SetPrice(Percentage(-10));
    sale.AddItemLine(ElementRef(EL_ITEM, AddItem("Paid", ITEM_PAYMENT, {})))
        .SetAmount(Money(50'00));
    sale.AddItemLine(ElementRef(EL_ITEM, tax));
    sale.Recalculate();
    EXPECT_EQ(Money2Str(sale.GetHeader().GetForeignAmount()), "47.20") << "90.00 + 7.20 - 50.00";
    // The last item line is the tax. A typed 5 % replaces the item's 8 %, giving 90.00 + 4.50 -
    // 50.00.
    sale.GetItemLines().back()->SetPrice(Percentage(5));
    sale.Recalculate();
    EXPECT_EQ(Money2Str(sale.GetHeader().GetForeignAmount()), "44.50") << "a rate of its own";
}

TEST_F(EnteredSalesTest, UnderTheExtendedModelEachCodeHasItsOwnTax) {
    // Gives the group the members that its line brings along further down, so it no longer charges
    // its own 4 %.
    AddMembers();
    Prefer([](PrefsTag& preferences) { preferences.SetExtendedTaxModel(true); });
    CSalesTransaction sale(TVIEW_INVOICE, new TXNConfirm);
    for (const auto& [item, price, taxedWith] :
         {std::tuple{visit, 100'00, tax}, {book, 10'00, taxGroup}}) {
        CSalesTaxCode code(0, featurePlain);
        // The item's number serves as the code's text, which keeps the two codes apart. Each names
        // the tax that its line is charged.
        EXPECT_TRUE(
            AllTaken({code.SetCode(std::to_string(item).c_str()), code.SetIsTaxable(true, nobody),
                      code.SetSalesTaxItem(CItem(taxedWith, featurePlain))}));
        ASSERT_EQ(code.Save(), Result::ok) << CSalesTaxCode::LastFailure();
        CSalesItemTarget& line = sale.AddItemLine(ElementRef(EL_ITEM, item));
        line.SetSalesTaxCode(code);
        line.SetPrice(Money(price));
    }
    for (const int each : {tax, taxGroup}) sale.AddItemLine(ElementRef(EL_ITEM, each));
    const auto taxes = [&] {
        sale.Recalculate();
        std::string texts;
        for (const int line : {2, 3, 4, 5})
            texts += Money2Str(sale.GetLine(line).GetForeignAmount()) + " ";
        return texts;
    };
    // State sees just the 100.00 and the group's members just the 10.00: 5 % are 0.50, and 10 % of
    // 10.50 are 1.05.
    EXPECT_EQ(taxes(), "-8.00 0.00 -0.50 -1.05 ") << "a group leaves it to its members";
    // A code on the whole sale that isn't taxable overrides those of the lines, which are still
    // taxable.
    sale.GetMaster().SetSalesTaxCode(untaxed);
    EXPECT_EQ(taxes(), "0.00 0.00 0.00 0.00 ") << "the customer pays none";
}

TEST_F(EnteredSalesTest, WhatHappenedToTheMemorizedOneHasNotHappenedToTheNewOne) {
    const BalType ten = QntyCreate(BalType::positive, 10, 0);
    for (const TViewType view :
         {TVIEW_INVOICE, TVIEW_PURCHORD, TVIEW_SALESORDER, TVIEW_ESTIMATE, TVIEW_BUILDASSEMBLY}) {
        SCOPED_TRACE(view);
        TEditTag settled = Payment(0, view);
        TargType& line = settled.trans.lines[1];
        line.SetItem(ElementRef(EL_ITEM, visit));
        // A sales order counts what is to leave, so its quantity is negative like that of a sale.
        line.SetQuantity(view == TVIEW_SALESORDER ? BalNegate(ten) : ten);
        // Recorded first, because a build refers to one of its lines by record number and a line
        // has none before that.
        ASSERT_OK(settled.trans.Record());
        if (view == TVIEW_BUILDASSEMBLY) settled.trans.master.SetAssemblyLine(line.GetRecNum());
        settled.trans.GetFirstTarg().SetIsPaid(true);
        // Delivered in full, closed and billed: each of these marks would be wrong on a
        // transaction that has only just come about.
        line.SetDeliveredQty(line.GetQuantity());
        line.SetManuallyClosed(true);
        line.SetBilledDate(Ago(1));
        Memorize(settled, std::to_string(view).c_str(), Automatic("Weekly", Ago(0)));
        Run();
        EXPECT_EQ(
            Count("transaction_lines WHERE transaction_id = (SELECT MAX(id) FROM transactions"
                  " WHERE memorized = 0) AND paid = 0 AND manually_closed = 0"
                  " AND COALESCE(delivered_quantity, 0) = 0 AND COALESCE(billed_date, '') = ''"),
            2);
    }
    // The link has to lead to a line of the same transaction, so a copied number that still points
    // at the original's line isn't counted. The recorded original has no link, as it got one only
    // after it was stored.
    EXPECT_EQ(Count("transactions JOIN transaction_lines ON transaction_lines.id = assembly_line"
                    " AND transaction_id = transactions.id AND NOT is_header"),
              2)
        << "the template's and the new build's";
}

}  // namespace
