// What has to be right before an item is saved, what it may be changed to, and what it is told.
#include "lists/items/el_item.h"
#include "lists/pricing/el_cpricelevel.h"
#include "lists/pricing/itempricemgr.h"
#include "lists/small/el_csalestaxcode.h"
#include "platform/entryline/transaction.h"
#include "platform/rollbook/refusals.h"
#include "platform/rollbook/verify.h"
#include "tests/items/item_books.h"

namespace {

using namespace ItemResult;
using ItemAmounts::noQuantity;
using State = CItemEditStateType;

// Saves, changes, merges and repairs items in real books and compares the result codes with what
// is stored afterwards, in the items as well as in the transaction lines, stock and prices that
// depend on them. Most tests add items through the fixture, change them with a function that fills
// in the edited element, and read the record again. Questions that a save asks are answered from
// person.clicks, so a click has to be there before the save; without one the question counts as
// declined. Several tests end by checking that no lock is left, on the paths that fail as well.
class ItemRulesTest : public ItemBooksTest {
  protected:
    // Past the field's own rule, as a record from elsewhere may be.
    static ItemType& Raw(CItem& item) { return *static_cast<ItemType*>(item.WritableRecord()); }
    // Text and focus start out empty and zero, so a code that points to no field gives focus 0,
    // which is also the default in the table of cases.
    static std::pair<std::string, short> Explain(CItem& item, ResultCode code) {
        char text[CItem::resultTextSize] = "";
        Util::TString help;
        short focus = 0;
        item.GetErrorStringForResult(code, text, help, focus);
        return {text, focus};
    }
};

TEST_F(ItemRulesTest, AnItemOfEachTypeIsSavedAndDeleted) {
    // The loop counts through the types as numbers and so relies on their order, with ITEM_SERVICE
    // first and ITEM_SALES_TAX_GROUP last.
    for (int type = ITEM_SERVICE; type <= ITEM_SALES_TAX_GROUP; ++type) {
        CItem item = AddItem(("Item " + std::to_string(type)).c_str(), ItemTypeType(type));
        EXPECT_EQ(item.GetType(), type);
        EXPECT_EQ(Change(item, [](CItem& same) { same.SetName("Kit:Bolt"); }), Result::fail)
            << type << " would be taken for a part of Kit";
        EXPECT_EQ(Change(item, [](CItem& same) { same.SetIsHidden(true); }), Result::ok) << type;
        EXPECT_TRUE(item.DeleteElement()) << type << CItem::LastFailure();
    }
    EXPECT_FALSE(HoldsLocks());
}

TEST_F(ItemRulesTest, ANewItemIsRefusedWithACodeATextAndAField) {
    // An element with the number 0 means that there is no account. The receivable one exists, but
    // its type is refused in each of the three roles that an item's accounts have.
    const CAccnt none(0, featurePlain), receivable = Account(ACCNT_RECEIVABLE, "Owed");
    const CItem part = AddItem("Bolt", ITEM_NON_INVENTORY), group = AddItem("Kit", ITEM_GROUP),
                asset = AddItem("Van", ITEM_FIXED_ASSET), tax = AddItem("City", ITEM_SALES_TAX),
                discount = AddItem("Rebate", ITEM_DISCOUNT),
                idle = AddItem("Idle", ITEM_SERVICE, [](CItem&i) { i.SetIsHidden(true); });
    // The two limits lie a year apart so that each can be hit by itself. The limits are refused
    // too: stock dated 31 December 2020 is in closed books, and stock dated 31 December 2021 is
    // only too early for the condense date.
    Prefer([](PrefsTag& preferences) {
        preferences.SetCurrentClosingDate({31, 12, 2020});
        preferences.SetLatestInvCondenseDate({31, 12, 2021});
    });
    // Quantity and value go into the edit state and not into the item, as they do from a form. The
    // default date lies after both limits, so the cases without a date fail for their amounts
    // alone. The inner function copies its values because it is called after this one has
    // returned.
    const auto stock = [](int quantity, BalType value, DateType32 date = {1, 1, 2024}) {
        return [=](CItem& i, State& s) {
            s.qtyOnHand = Units(quantity);
            s.totalValue = value;
            i.SetOpeningQtyDate(date);
        };
    };
// The steps of a case are joined by commas into one expression, which runs from left to right. The
// variable arguments keep commas inside braces, as in a list of members, from ending the macro's
// argument.
#define DO(...) [&](CItem& i, [[maybe_unused]] State& s) { __VA_ARGS__; }
    const struct {
        ItemTypeType type;
        FillState fill;
        ResultCode code;
        short focus = 0;
    } cases[] = {
        {ITEM_SERVICE, DO(i.SetName("  ")), ListResult::nameEmpty, 902},
        {ITEM_SERVICE, DO(i.SetName("bolt")), ListResult::nameExists, 902},
        {ITEM_SERVICE, DO(i.SetParent(idle)), ListResult::parentIsInactive},
        {ITEM_SERVICE, DO(i.SetParent(part)), parentOfOtherType},
        {ITEM_SERVICE, DO(i.SetParent(part), i.SetType(ITEM_GROUP)), typeIsNeverSub},
        {ITEM_SERVICE, DO(i.SetPostAccnt(none)), accountMissing, 917},
        {ITEM_SERVICE, DO(i.SetIsPassedThru(true)), expenseAccountMissing, 909},
        {ITEM_SERVICE, DO(i.SetIsPassedThru(true), i.SetCogsAccnt(supplies), i.SetPostAccnt(none)),
         incomeAccountMissing, 917},
        {ITEM_SERVICE, DO(i.SetIsPassedThru(true), i.SetSalesPrice(Percent(5))),
         percentageNotAllowed, 915},
        {ITEM_SERVICE, DO(Raw(i).postAccnt = receivable.GetRecNum()), incomeAccountType, 917},
        {ITEM_SERVICE, DO(i.SetIsPassedThru(true), Raw(i).cogsAccnt = receivable.GetRecNum()),
         expenseAccountType, 909},
        {ITEM_INVENTORY, DO(Raw(i).unitCost = Dollars(-1)), wrongSign, 915},
        {ITEM_INVENTORY, DO(i.SetPostAccnt(none)), incomeAccountMissing, 917},
        {ITEM_INVENTORY, DO(i.SetInvAccnt(none)), assetAccountMissing, 918},
        {ITEM_INVENTORY, DO(i.SetCogsAccnt(none)), costAccountMissing, 909},
        {ITEM_INVENTORY, DO(i.SetInvAccnt(receivable)), assetAccountType, 918},
        {ITEM_INVENTORY, DO(Raw(i).cogsAccnt = receivable.GetRecNum()), costAccountType, 909},
        {ITEM_INVENTORY, stock(0, Dollars(5)), valueWithoutQuantity, 931},
        {ITEM_INVENTORY, stock(-2, Dollars(5)), quantityAndValueSigns, 931},
        {ITEM_INVENTORY, stock(2, Dollars(5), {31, 12, 2020}), dateIsClosed},
        {ITEM_INVENTORY, stock(2, Dollars(5), {31, 12, 2021}), beforeCondenseDate, 936},
        {ITEM_INVENTORY, stock(2, {BalType::overflow, {}}), amountOutOfRange, 934},
        {ITEM_INVENTORY, stock(2, Dollars(100'000'000'000)), amountTooLarge, 934},
        {ITEM_ASSEMBLY, DO(i.SetSubCount(501)), tooManyComponents, 902},
        {ITEM_FIXED_ASSET, DO(i.SetPurchaseDesc("")), purchaseDescriptionMissing, 1026},
        {ITEM_FIXED_ASSET, DO(i.SetPurchaseDate(NullDate)), purchaseDateMissing, 1004},
        {ITEM_FIXED_ASSET, DO(i.SetUnitCost(noAmount)), assetCostNegative, 915},
        {ITEM_FIXED_ASSET, DO(i.SetIsItemSold(true)), saleDateMissing, 1014},
        {ITEM_FIXED_ASSET, DO(i.SetSaleDate({1, 1, 2025})), saleDescriptionMissing, 1027},
        {ITEM_FIXED_ASSET, DO(i.SetPostAccnt(none)), assetAccountMissing, 1028},
        {ITEM_PAYMENT, DO(i.SetDepositType(DEPOSIT_TO_ACCOUNT)), depositAccountMissing, 955},
        {ITEM_PAYMENT, DO(i.SetDepositType(DEPOSIT_TO_ACCOUNT), s.depositAccnt = sales),
         depositAccountType},
        {ITEM_SALES_TAX, DO(i.SetSalesPrice(Dollars(5))), rateNotPercentage, 915},
        {ITEM_SALES_TAX, DO(i.SetTaxAgency(CName(0, featurePlain))), taxAgencyMissing, 921},
        {ITEM_SALES_TAX_GROUP, DO(i.SetSubCount(0)), taxGroupEmpty, 941},
        {ITEM_SALES_TAX_GROUP, DO(SetLines(i, {tax, tax})), memberTwice},
        {ITEM_GROUP, DO(SetLines(i, {part, group})), groupInGroup},
        {ITEM_GROUP, DO(SetLines(i, {asset})), assetInGroup},
        {ITEM_GROUP, DO(SetLines(i, {discount}), i.SetGroupQty(0, Units(2))), memberHasQuantity},
        {ITEM_SUBTOTAL, DO(i.SetSubTotalFields(0)), subtotalWithoutFields},
    };
#undef DO
    // The position in the table serves as the trace and as part of the name, such as "New 3".
    // Names therefore differ, and nameExists can only come from the case that takes "bolt", which
    // also shows that case doesn't matter in a name.
    for (const auto& c : cases) {
        SCOPED_TRACE(&c - cases);
        CItem item(0, featureSeparateEdit);
        // Each item is filled in completely before the case spoils it, so the code that comes back
        // belongs to what the case did.
        Complete(item, ("New " + std::to_string(&c - cases)).c_str(), c.type);
        EXPECT_EQ(SaveEdited(item, c.fill), c.code);
        // A refused save must not leave the element with a record number, or the next try would
        // change a record instead of adding one.
        EXPECT_TRUE(item.IsNew());
        EXPECT_EQ(Explain(item, c.code).second, c.focus);
        EdListHandleReturn(c.code, &item, nullptr);
        EXPECT_EQ(LastMessage().find("only the number"), std::string::npos) << LastMessage();
        // The exchange empties the messages for the next case and also checks that the person was
        // told exactly once.
        EXPECT_EQ(std::exchange(person.messages, {}).size(), 1u);
    }
    CItem item;
    // The text carries the date from the preferences set above, written with the month first.
    EXPECT_NE(Explain(item, beforeCondenseDate).first.find("12/31/2021"), std::string::npos);
    EXPECT_FALSE(HoldsLocks());
}

TEST_F(ItemRulesTest, EachCodeThatItemsAnswerForHasItsWords) {
    std::string log;
    // The former handler is kept and put back before the test ends, because the new one refers to
    // the local log.
    const auto handler =
        Util::Ops::SetLogHandler([&](int, int, const std::string& line) { log += line + "\n"; });
    CItem item;
    int known = 0;
    // Walks through 3840 codes, from 0x80040700 up to 0x800415FF. The counter is unsigned because
    // these values don't fit into a signed int of 32 bits. Codes for which the item gives false
    // aren't its own and are skipped.
    for (std::uint32_t code = 0x80040700; code < 0x80041600; ++code) {
        char text[CItem::resultTextSize] = "";
        Util::TString help;
        short focus = 0;
        person.messages.clear();
        if (!item.GetErrorStringForResult(Result::Code(code), text, help, focus)) continue;
        ++known;
        // A code may be explained by a text that comes back or by a message that was shown on the
        // way, so either is enough. That is why the messages are cleared before each code.
        EXPECT_TRUE(*text || !LastMessage().empty()) << std::hex << code;
    }
    Util::Ops::SetLogHandler(handler);
    // Without a lower bound the test would also pass if no code were known at all.
    EXPECT_GT(known, 90);
    EXPECT_EQ(log, "");
}

TEST_F(ItemRulesTest, OnlyPartsAndChargesChangeTheirType) {
    // The rule as a table would have it: three types may be left, and they may become any type up
    // to ITEM_OTHER_CHARGE except a fixed asset. The comparison depends on the order of the types.
    const auto mayChange = [](int from, int to) {
        return (from == ITEM_INVENTORY || from == ITEM_NON_INVENTORY ||
                from == ITEM_OTHER_CHARGE) &&
               to != ITEM_FIXED_ASSET && to <= ITEM_OTHER_CHARGE;
    };
    // Supplies the asset and costs accounts that a part needs when it becomes an inventory item,
    // so that no change fails for want of an account.
    const CItem model = AddItem("Model", ITEM_INVENTORY);
    for (int from = ITEM_SERVICE; from <= ITEM_SALES_TAX_GROUP; ++from) {
        for (int to = ITEM_SERVICE; to <= ITEM_SALES_TAX_GROUP; ++to) {
            if (from == to) continue;
            const std::string name = std::to_string(from) + " to " + std::to_string(to);
            const CItem stored = AddItem(name.c_str(), ItemTypeType(from));
            // The yes is ready even where the change will be refused. The messages then show that
            // a person isn't asked about a change that can't be made.
            person.clicks = {"&Yes"};
            person.messages.clear();
            const ResultCode result = Change(stored, [&](CItem& item) {
                item.SetType(ItemTypeType(to));
                item.SetInvAccnt(model.GetInvAccnt());
                item.SetCogsAccnt(model.GetCogsAccnt());
            });
            EXPECT_EQ(result, mayChange(from, to) ? Result::ok : typeChangeRefused) << name;
            EXPECT_EQ(stored.GetType(), mayChange(from, to) ? to : from) << name;
            EXPECT_TRUE(mayChange(from, to) || person.messages.empty()) << name;
            // The asset account was set for each target type, but only items with stock may keep
            // it in their record.
            EXPECT_EQ(stored.GetInvAccnt().IsValid(), stored.IsInventoryOrAssembly()) << name;
        }
    }
    EXPECT_FALSE(HoldsLocks());
}

TEST_F(ItemRulesTest, AChangeOfTypeNeedsAYesAndTheFileAlone) {
    const CItem part = AddItem("Bolt", ITEM_NON_INVENTORY);
    // Writes the type directly into the record, past SetType, so that the save has to judge the
    // change by itself.
    const auto to = [&](ItemTypeType type) {
        return Change(part, [=](CItem& item) { Raw(item).type = type; });
    };
    // No click is prepared, so each question counts as declined, and each target type has a code
    // of its own for that.
    EXPECT_EQ(to(ITEM_SERVICE), toServiceDeclined);
    EXPECT_EQ(to(ITEM_INVENTORY), toInventoryDeclined);
    EXPECT_EQ(to(ITEM_ASSEMBLY), toAssemblyDeclined);
    // From here on the part is used in a transaction, which makes even the change to another
    // charge depend on having the file alone.
    Enter(TVIEW_INVOICE, part, sales);
    {
        const OtherUser ben(path);
        EXPECT_EQ(to(ITEM_INVENTORY), toInventoryNeedsSingleUser);
        EXPECT_EQ(to(ITEM_OTHER_CHARGE), usedTypeNeedsSingleUser);
        // The setter refuses at once while Ben is in the file. The next check goes past the setter
        // and gets the same code from the save.
        EXPECT_EQ(Stored(part).SetPostAccnt(fees), incomeAccountNeedsSingleUser);
        EXPECT_EQ(Change(part, [&](CItem& item) { Raw(item).postAccnt = fees.GetRecNum(); }),
                  incomeAccountNeedsSingleUser);
    }
    {
        // The lock that a form takes for the new type goes with its write lock.
        CItem edited(part.GetRecNum(), featureSeparateEdit);
        ASSERT_TRUE(edited.AcquireWriteLock());
        // Nobody clicks yes, so the new type is refused. The internal lock is still held after
        // that and must go with the write lock.
        EXPECT_EQ(edited.OnValidateType(ITEM_ASSEMBLY), Result::fail);
        EXPECT_TRUE(edited.IsInternalLocked());
        edited.ReleaseWriteLock();
        EXPECT_FALSE(HoldsLocks());
    }
    // With several sites the change to an inventory item isn't even offered: the code is now a
    // refusal, where a declined question came before.
    Prefer([](PrefsTag& preferences) { preferences.SetMultiSite(true); });
    EXPECT_EQ(to(ITEM_INVENTORY), typeChangeRefused);
    // An item below the part fixes its type, and this is told with a different code than the
    // refusals before.
    AddItem("Nut", ITEM_NON_INVENTORY, [&](CItem& item) { item.SetParent(part); });
    EXPECT_EQ(to(ITEM_OTHER_CHARGE), typeOfItemWithSubs);
}

TEST_F(ItemRulesTest, AfterAChangeOfTypeTheStockIsWhatTheLinesSay) {
    const CItem bolt = AddItem("Bolt", ITEM_INVENTORY, [](CItem& item) {
        item.SetOpeningQtyDate({1, 1, 2026});
    });
    Enter(TVIEW_BILL, bolt, bolt.GetInvAccnt());
    CItem edited(bolt.GetRecNum(), featureSeparateEdit);
    person.clicks = {"&Yes"};
    EXPECT_EQ(SaveEdited(edited,
                         [](CItem& item, State& edit) {
                             item.SetType(ITEM_ASSEMBLY);
                             // Says that the stock was edited although no quantity is filled in.
                             // The stock must still come from the bill: one piece for 10.
                             edit.inventoryChanged = true;
                         }),
              Result::ok);
    EXPECT_EQ(Stored(bolt).GetQtyOnHand(), Units(1));
    EXPECT_EQ(Stored(bolt).GetValOnHand(), Dollars(10));

    const CItem nut = AddItem("Nut", ITEM_NON_INVENTORY);
    // The bill is entered while the item has no stock of its own. After the change of type its
    // line counts as stock, which gives one piece for 10 again.
    Enter(TVIEW_BILL, nut, supplies);
    person.clicks = {"&Yes"};
    EXPECT_EQ(Change(nut,
                     [&](CItem& item) {
                         item.SetType(ITEM_INVENTORY);
                         item.SetInvAccnt(bolt.GetInvAccnt());
                         item.SetCogsAccnt(bolt.GetCogsAccnt());
                     }),
              Result::ok);
    EXPECT_EQ(Stored(nut).GetQtyOnHand(), Units(1));
    EXPECT_EQ(Stored(nut).GetValOnHand(), Dollars(10));
}

TEST_F(ItemRulesTest, CodeGetsNoOtherItemThanAForm) {
    CItem part = AddItem("Bolt", ITEM_INVENTORY, [](CItem& item) {
        item.SetReorderPoint(Units(5));
        item.SetReorderInventoryQnty(Units(20));
    });
    // Going to another type and back before the save must not lose the reorder point.
    part.SetType(ITEM_ASSEMBLY);
    part.SetType(ITEM_INVENTORY);
    EXPECT_EQ(part.GetReorderPoint(), Units(5));
    part.SetType(ITEM_ASSEMBLY);
    person.clicks = {"&Yes"};
    ASSERT_EQ(part.Save(), Result::ok);
    // What was the point and quantity for reordering is kept as the point and quantity for
    // building, 5 and 20, once the item is stored as an assembly.
    EXPECT_EQ(Stored(part).GetAssemblyBuildPoint(), Units(5));
    EXPECT_EQ(Stored(part).GetReorderAssemblyQnty(), Units(20));

    CItem cash(0, featurePlain);
    cash.SetType(ITEM_PAYMENT);
    cash.SetName("Cash");
    cash.SetDepositType(DEPOSIT_TO_ACCOUNT);
    // Code has no form that asks for the account, so the save is refused until the preferences
    // name a default. The same element can then be saved without any further setter, and it posts
    // to that default.
    EXPECT_EQ(cash.Save(), depositAccountMissing);
    Prefer([&](PrefsTag& preferences) { preferences.SetDefaultDepositAccnt(bank); });
    ASSERT_EQ(cash.Save(), Result::ok);
    EXPECT_EQ(Stored(cash).GetPostAccnt(), bank);

    Prefer([](PrefsTag& preferences) { preferences.SetPriceLevelActive(true); });
    CItem work = AddItem("Work");
    // Stores a price of 8 for the level beforehand, so there is something to lose when the item's
    // own price becomes a percentage.
    EXPECT_OK(ItemPriceMgr(EL_PRICE_LEVEL)
                  .ChangeOnDisk(work.GetRecNum(), Add<CPriceLevel>("Trade"), Dollars(8)));
    work.SetSalesPrice(Percent(9));
    person.clicks = {"&Yes"};
    ASSERT_EQ(work.Save(), Result::ok);
    EXPECT_FALSE(work.HasPriceLevelPrices());
}

TEST_F(ItemRulesTest, AccountsAreJudgedByTheirTypes) {
    const CAccnt undeposited(Special(SPECIAL_UNDEPOSITED), featurePlain),
        tax(Special(SPECIAL_SALES_TAX), featurePlain), payable = Account(ACCNT_PAYABLE, "Bills");
    // The accounts are held by reference, so they have to outlive the table. The last member only
    // matters for payments and is left at its default elsewhere.
    const struct {
        ItemTypeType type;
        const CAccnt& account;
        ResultCode code;
        DepositTypeType deposit = DEPOSIT_UNDEPOSITED;
    } cases[] = {
        {ITEM_SERVICE, bank, Result::ok},
        {ITEM_SERVICE, payable, incomeAccountType},
        {ITEM_SERVICE, undeposited, incomeAccountType},
        {ITEM_SERVICE, tax, incomeAccountType},
        {ITEM_SALES_TAX, tax, Result::ok},
        {ITEM_PAYMENT, sales, depositAccountType},
        {ITEM_PAYMENT, undeposited, Result::ok},
        {ITEM_PAYMENT, undeposited, depositToUndeposited, DEPOSIT_TO_ACCOUNT},
    };
    // Type and deposit type are set first because the setter for the account judges by both. The
    // undeposited account fits a payment by default, but not one that is to go directly to an
    // account.
    for (const auto& c : cases) {
        CItem item;
        item.SetType(c.type);
        item.SetDepositType(c.deposit);
        EXPECT_EQ(item.SetPostAccnt(c.account), c.code) << &c - cases;
    }
    CItem item;
    EXPECT_EQ(item.SetCogsAccnt(payable), costAccountType);
    EXPECT_EQ(item.SetPrefVendor(AddName(NAME_CUSTOMER, "Kim")), notAVendor);
}

TEST_F(ItemRulesTest, ARecordIsStoredInTheFormOfItsType) {
    // The setters take all of these values, but a part that isn't passed through has no place for
    // them, so the save leaves them out of the record.
    const CItem bolt = AddItem("Bolt", ITEM_NON_INVENTORY, [&](CItem& item) {
        item.SetPurchaseDesc("From the mill");
        item.SetUnitCost(Dollars(3));
        item.SetCogsAccnt(supplies);
        item.SetPrefVendor(state);
        item.SetLocation("Yard");
        item.SetSaleDate({1, 1, 2025});
    });
    EXPECT_STREQ(bolt.GetActualPurchaseDesc(), "");
    EXPECT_TRUE(bolt.GetUnitCost().IsZero() && bolt.GetCogsAccnt().IsNotValid() &&
                bolt.GetPrefVendor().IsNotValid());
    EXPECT_TRUE(!*bolt.GetLocation() && bolt.GetSaleDate() == NullDate);

    // A fixed asset does keep its cost and location. It has no sale here, and so the long
    // description is dropped.
    const CItem van = AddItem("Van", ITEM_FIXED_ASSET, [](CItem& item) {
        item.SetUnitCost(Dollars(900));
        item.SetLocation("Yard");
        item.SetLongDesc("Never sold");
    });
    EXPECT_EQ(van.GetUnitCost(), Dollars(900));
    // Joining the two texts checks both at once: the location is kept and the description is
    // empty.
    EXPECT_EQ(van.GetLocation() + std::string(van.GetLongDesc()), "Yard");

    // An empty item stands for a line that was left blank. A tax group closes such gaps: of city,
    // blank and county two lines remain, and county moves from position 2 to 1.
    const CItem none, city = AddItem("City", ITEM_SALES_TAX),
                      county = AddItem("County", ITEM_SALES_TAX);
    const CItem both = AddItem("Both", ITEM_SALES_TAX_GROUP, [&](CItem& item) {
        SetLines(item, {city, none, county});
    });
    EXPECT_EQ(both.GetSubCount(), 2);
    EXPECT_EQ(both.GetSubItem(1), county);
    EXPECT_EQ(both.GetSalesPrice(), Percent(10));
    EXPECT_TRUE(both.GetIsGroup());

    // A group treats blank lines differently from a tax group. Those at the end are cut off, but
    // the one before the bolt stays, so the count is 2 although there is only one member.
    const CItem kit = AddItem("Kit", ITEM_GROUP, [&](CItem& item) {
        SetLines(item, {none, bolt, none, none});
    });
    EXPECT_EQ(kit.GetSubCount(), 2);
    const CItem bike = AddItem("Bike", ITEM_ASSEMBLY, [&](CItem& item) { SetLines(item, {bolt}); });
    EXPECT_EQ(bike.GetComponentQty(0), Units(1));
    EXPECT_EQ(PrefGetPrefHandle()->GetInventoryAssetAccnt(), ElementRef(bike.GetInvAccnt()));

    const CItem cash = AddItem("Cash", ITEM_PAYMENT);
    // A payment for which no account was chosen posts to the undeposited funds.
    EXPECT_TRUE(cash.GetPostAccnt().IsSpecial(SPECIAL_UNDEPOSITED));
    CItem edited(cash.GetRecNum(), featureSeparateEdit);
    // For a payment the chosen account travels in the edit state, and the save puts it into the
    // item.
    EXPECT_EQ(SaveEdited(edited,
                         [&](CItem& item, State& edit) {
                             item.SetDepositType(DEPOSIT_TO_ACCOUNT);
                             edit.depositAccnt = bank;
                         }),
              Result::ok);
    EXPECT_EQ(cash.GetPostAccnt(), bank);
}

TEST_F(ItemRulesTest, TransactionsFollowANewAccountWhenAPersonSaysSo) {
    const CAccnt parts = Account(ACCNT_EXPENSE, "Parts");
    // Being passed through gives the service two accounts, one for what is sold and one for what
    // is bought. The invoice and the bill below each use one of them.
    const CItem work = AddItem("Work", ITEM_SERVICE, [&](CItem& item) {
        item.SetIsPassedThru(true);
        item.SetCogsAccnt(supplies);
    });
    const int sold = Enter(TVIEW_INVOICE, work, sales), bought = Enter(TVIEW_BILL, work, supplies),
              memorized = Enter(TVIEW_INVOICE, work, sales, true);
    // The click answers whether existing transactions shall follow. Cancel stops the save, No
    // changes only the item, and Yes moves the lines as well.
    const auto post = [&](const CAccnt& account, const char* click) {
        person.clicks = {click};
        return Change(work, [&](CItem& item) { item.SetPostAccnt(account); });
    };
    EXPECT_EQ(post(fees, "Cancel"), incomeAccountChangeDeclined);
    EXPECT_EQ(post(fees, "&No"), Result::ok);
    EXPECT_EQ(AccountOfLine(sold), sales.GetRecNum());
    // A memorized transaction is a pattern for later ones, so it follows the item even after a No.
    EXPECT_EQ(AccountOfLine(memorized), fees.GetRecNum());
    // Takes the item back to the account in which its sold line has stayed, so that item and line
    // agree again before the next part.
    EXPECT_EQ(post(sales, "&No"), Result::ok);

    // A second save of the same element starts from what the first has stored.
    CItem edited(work.GetRecNum(), featureSeparateEdit);
    // These two settings answer the questions in advance, one for each account, so no click is
    // needed in the loop.
    edited.SetApplyPostAccountModToExistingTxns(true);
    edited.SetApplyCOGSAccountModToExistingTxns(true);
    // The same element is saved twice. In the second round the sold line is already in fees, and
    // it reaches the bank account only if the save looks for fees and not for the account that the
    // element was first loaded with.
    for (const CAccnt* account : {&fees, &bank}) {
        EXPECT_EQ(SaveEdited(edited,
                             [&](CItem& item, State&) {
                                 item.SetPostAccnt(*account);
                                 item.SetCogsAccnt(parts);
                             }),
                  Result::ok);
        EXPECT_EQ(AccountOfLine(sold), account->GetRecNum());
    }
    EXPECT_EQ(AccountOfLine(bought), parts.GetRecNum());

    // Closed books stay as they are, and so do lines whose account the item gives up.
    Prefer([](PrefsTag& preferences) { preferences.SetCurrentClosingDate({15, 6, 2026}); });
    // Even a Yes can't move lines in closed books. The save is refused as a whole and the sold
    // line stays in the bank account.
    EXPECT_EQ(post(sales, "&Yes"), accountChangeRefused);
    EXPECT_EQ(AccountOfLine(sold), bank.GetRecNum());
    // Giving up the account for costs is still allowed with closed books, because the bill's line
    // keeps the account that it has.
    EXPECT_EQ(Change(work, [](CItem& item) { item.SetIsPassedThru(false); }), Result::ok);
    EXPECT_EQ(AccountOfLine(bought), parts.GetRecNum());
    Audit();
}

TEST_F(ItemRulesTest, EachLineOfASaleFollowsItsAccountWhateverItsAmount) {
    const CAccnt yard = Account(ACCNT_OTHER_CURRENT_ASSET, "Yard"),
                 another = Account(ACCNT_OTHER_CURRENT_ASSET, "Another");
    // The cost also serves as the amount of the price corrections below. Such a line looks like
    // one for stock or for costs if it is judged by its amount alone.
    constexpr int cost = 12;
    // These values are positions in the array of accounts below, so both have to keep the same
    // order. The first three are also the positions within Sides.
    enum Side { income, stock, costs, formerIncome, next, none };
    using Sides = std::array<Side, 3>;  // whose account each of the item's own is
    constexpr Sides own{income, stock, costs};
    // Each entry gives one of the item's three accounts a new one and leaves the other two.
    const std::vector<Sides> each{
        {next, stock, costs}, {income, next, costs}, {income, stock, next}},
        swaps{{stock, income, costs},
              {costs, stock, income},
              {income, costs, stock},
              {stock, costs, income},
              {costs, income, stock}};
    using Lines = std::vector<std::pair<Side, int>>;  // with their amounts
    const Lines former{{formerIncome, -20}, {stock, -cost}, {costs, cost}},
        both{{formerIncome, -20}, {stock, -cost}, {costs, cost},
             {income, -20},       {stock, -cost}, {costs, cost}},
        // A price that was corrected by the cost.
        cheaper{{income, -20}, {stock, -cost}, {costs, cost}, {income, cost}},
        dearer{{income, -20}, {stock, -cost}, {costs, cost}, {income, -cost}},
        // Stock from several purchases.
        inParts{{income, -20}, {stock, -5}, {stock, -7}, {costs, cost}};
    // Accounts that occur twice in a case are the point of it. With fees for both income and costs
    // the account alone doesn't tell which line is which, and in dearer a line for income has the
    // same amount, -12, as the one for stock.
    const struct {
        CAccnt income, stock, costs;
        Lines lines;
        std::vector<Sides> changes;
    } cases[] = {
        {fees, yard, supplies, cheaper, each},
        {fees, yard, supplies, dearer, each},
        {fees, yard, supplies, dearer, swaps},
        {fees, yard, fees, dearer, each},
        {fees, yard, yard, dearer, each},
        // What was sold before the item got its income account has stayed in the former one.
        {fees, yard, supplies, former, swaps},
        {fees, yard, yard, both, each},
        {fees, yard, fees, former, each},
        {fees, fees, yard, former, each},
        {yard, fees, yard, inParts, {each[stock]}},
        {yard, fees, supplies, inParts, swaps},
        // The item gives up its account for costs.
        {fees, yard, yard, former, {{income, next, none}}},
        {fees, yard, fees, former, {{next, stock, none}}},
    };
    // The last two cases take away the account for costs, and an inventory item may only be saved
    // without it if accounts aren't required.
    Prefer([](PrefsTag& preferences) { preferences.SetRequireAccnts(false); });
    int made = 0;
    for (const auto& [incomeAccount, stockAccount, costAccount, lines, changes] : cases) {
        // In the order of Side: the item's own three, then the former income account, the next
        // account and none.
        const std::array accounts{incomeAccount, stockAccount, costAccount,
                                  sales,         another,      CAccnt(0, featurePlain)};
        // Translates sides into accounts and sets all three. The sides are copied because the
        // function returned outlives the argument. The setting makes the save move existing lines
        // without asking.
        const auto give = [&](const Sides& sides) {
            return [&, sides](CItem& item) {
                item.SetApplyPostAccountModToExistingTxns(true);
                item.SetPostAccnt(accounts[sides[income]]);
                item.SetInvAccnt(accounts[sides[stock]]);
                item.SetCogsAccnt(accounts[sides[costs]]);
            };
        };
        const auto add = [&] {
            return AddItem(std::to_string(++made).c_str(), ITEM_INVENTORY, give(own));
        };
        // Has the case's first accounts and stays unchanged, so that each changed bolt can be
        // merged into it in turn.
        const CItem survivor = add();
        for (const Sides& changed : changes) {
            const CItem bolt = add();
            CTransaction sale(TVIEW_INVOICE, nullptr);
            sale.GetHeader().SetAccnt(bank);
            sale.SetDate({15, 6, 2026});
            for (const auto& [side, amount] : lines) {
                CTarget& line = sale.AddLine();
                line.SetItem(bolt);
                line.SetAccnt(accounts[side]);
                // Only the price of a piece, -20, carries a quantity. The lines for stock and
                // costs and the corrections have none.
                line.SetQuantity(Units(amount == -20 ? -1 : 0));
                line.SetAmount(Dollars(amount));
            }
            sale.Recalculate();
            ASSERT_OK(sale.Save());
            const auto expect = [&](const Sides& sides) {
                for (int line = 0; line < sale.GetLineCount(); ++line) {
                    const Side side = lines[line].first;
                    // The order of the test matters: formerIncome is 3 and would lie beyond the
                    // end of sides, so it has to be ruled out first. If the new side is none, the
                    // line stays too. With {income, next, none} and yard for both stock and costs,
                    // the stock line moves to Another and the costs line stays in Yard.
                    const bool stays = side == formerIncome || sides[side] == none;
                    EXPECT_EQ(AccountOfLine(sale.GetLine(line).GetRecNum()),
                              accounts[stays ? side : sides[side]].GetRecNum())
                        << made << ", line " << line;
                }
            };
            ASSERT_EQ(Change(bolt, give(changed)), Result::ok) << CItem::LastFailure();
            expect(changed);
            // The merge takes the lines on to the survivor, whose accounts are those from before
            // the change. Each line therefore has to find its way back.
            ASSERT_EQ(Merge(bolt, survivor), Result::ok) << CItem::LastFailure();
            expect(own);
        }
    }
}

// Several of an item's accounts may be one, and they may change places.
TEST_F(ItemRulesTest, EachLineOfASaleFollowsItsOwnAccount) {
    const CAccnt a = Account(ACCNT_OTHER_CURRENT_ASSET, "A"),
                 b = Account(ACCNT_OTHER_CURRENT_ASSET, "B"),
                 c = Account(ACCNT_OTHER_CURRENT_ASSET, "C");
    using Accounts = std::array<CAccnt, 3>;  // for income, stock and costs
    // The last pair moves all three accounts round. If the lines were moved account by account,
    // one for income would go from A to B and then on from B to C together with those for stock.
    const std::pair<Accounts, Accounts> changes[] = {{{a, a, a}, {b, a, a}},
                                                     {{a, a, a}, {a, b, a}},
                                                     {{a, a, a}, {a, a, b}},
                                                     {{a, a, a}, {b, c, a}},
                                                     {{a, b, c}, {b, c, a}}};
    const auto give = [](const Accounts& accounts) {
        return [=](CItem& item) {
            item.SetApplyPostAccountModToExistingTxns(true);
            item.SetPostAccnt(accounts[0]);
            item.SetInvAccnt(accounts[1]);
            item.SetCogsAccnt(accounts[2]);
        };
    };
    constexpr int cost = 12;
    int made = 0;
    for (const auto& [before, after] : changes) {
        const CItem bolt = AddItem(std::to_string(++made).c_str(), ITEM_INVENTORY, give(before));
        // A purchase belongs to the stock side, so its line has to go to the new stock account
        // whichever of the others change.
        const int bought = Enter(TVIEW_BILL, bolt, before[1]);
        // The transactions are held by pointer because the vector grows while the reference to the
        // first one is still in use.
        std::vector<std::unique_ptr<CTransaction>> sales;
        const auto begin = [&]() -> CTransaction& {
            sales.push_back(std::make_unique<CTransaction>(TVIEW_INVOICE, nullptr));
            sales.back()->GetHeader().SetAccnt(bank);
            return *sales.back();
        };
        // Collects the lines of all the small sales, so the lines also have to be told apart
        // within one long transaction.
        CTransaction& several = begin();
        // The second price equals the cost, so income and stock have the same amount. The third
        // leaves the line for income with no amount, and so without a sign to go by.
        for (const int price : {20, cost, 0}) {
            for (const int sign : {-1, 1}) {  // of what is sold, and of what is returned
                for (CTransaction* sale : {&begin(), &several}) {
                    // A piece sold for 20 gives -20 for income, -12 for stock and 12 for costs.
                    // For a returned piece all three signs are turned.
                    for (const int side : {0, 1, 2}) {
                        CTarget& line = sale->AddLine();
                        line.SetItem(bolt);
                        line.SetAccnt(before[side]);
                        line.SetQuantity(Units(side == 0 ? sign : 0));
                        line.SetAmount(Dollars(side == 0   ? sign * price
                                               : side == 1 ? sign * cost
                                                           : -sign * cost));
                    }
                }
            }
        }
        // Comes after 18 lines, so its position 18 is a multiple of three, and the check below
        // expects it in the income account like the other lines for income. It has no lines for
        // stock and costs beside it.
        CTarget& correction = several.AddLine();  // of a price
        correction.SetItem(bolt);
        correction.SetAccnt(before[0]);
        correction.SetAmount(Dollars(3));
        for (const auto& sale : sales) {
            sale->Recalculate();
            sale->SetDate({15, 6, 2026});
            ASSERT_OK(sale->Save());
        }
        ASSERT_EQ(Change(bolt, give(after)), Result::ok) << CItem::LastFailure();
        EXPECT_EQ(AccountOfLine(bought), after[1].GetRecNum()) << made;
        for (const auto& sale : sales) {
            for (int line = 0; line < sale->GetLineCount(); ++line) {
                // Lines were added in the order income, stock, costs, so the remainder of the
                // position by three gives the side.
                EXPECT_EQ(AccountOfLine(sale->GetLine(line).GetRecNum()),
                          after[line % after.size()].GetRecNum())
                    << made << ", line " << line;
            }
        }
    }
    // The two accounts of this service change places in one save. Each must be replaced only in
    // its own lines, or one move would undo the other.
    const CItem work = AddItem("Work", ITEM_SERVICE, [&](CItem& item) {
        item.SetIsPassedThru(true);
        item.SetPostAccnt(supplies);
        item.SetCogsAccnt(sales);
    });
    const int sold = Enter(TVIEW_INVOICE, work, supplies), bought = Enter(TVIEW_BILL, work, sales);
    ASSERT_EQ(Change(work,
                     [&](CItem& item) {
                         // Passes the item's present asset account along, as the function sets all
                         // three and this one shall stay. The setting for costs has to be added
                         // because the function only makes the one for income.
                         give({sales, item.GetInvAccnt(), supplies})(item);
                         item.SetApplyCOGSAccountModToExistingTxns(true);
                     }),
              Result::ok);
    EXPECT_EQ(AccountOfLine(sold), sales.GetRecNum());
    EXPECT_EQ(AccountOfLine(bought), supplies.GetRecNum());
    Audit();
}

TEST_F(ItemRulesTest, StockFollowsItsAccountOrTheSaveFailsWhole) {
    const CItem bolt = AddStock("Bolt", 4, 20);
    const CAccnt before = bolt.GetInvAccnt(), yard = Account(ACCNT_OTHER_CURRENT_ASSET, "Yard");
    EXPECT_EQ(bolt.GetQtyOnHand(), Units(4));
    EXPECT_EQ(bolt.GetValOnHand(), Dollars(20));
    const auto move = [&] { return Change(bolt, [&](CItem& item) { item.SetInvAccnt(yard); }); };
    // Makes the save fail after it has begun, at the step that moves the lines. The item must then
    // still have its former account and no lock may be left, so nothing is half done.
    Break("UPDATE ON transaction_lines");
    EXPECT_EQ(move(), Result::fail);
    EXPECT_EQ(bolt.GetInvAccnt(), before);
    EXPECT_FALSE(HoldsLocks());
    Mend();
    EXPECT_EQ(move(), Result::ok);
    // The whole value of 20 has left the old account and arrived in the new one, while the item's
    // own value is the same as before.
    EXPECT_EQ(Balance(before.GetRecNum()), 0);
    EXPECT_EQ(Balance(yard.GetRecNum()), 20);
    EXPECT_EQ(bolt.GetValOnHand(), Dollars(20));
}

TEST_F(ItemRulesTest, WhatATaxOwesItsAgencyIsOwedToTheNextOneIfAPersonSaysSo) {
    const CItem tax = AddItem("City", ITEM_SALES_TAX);
    const auto sell = [&] { return Enter(TVIEW_INVOICE, tax, tax.GetPostAccnt()); };
    // One sale is made while the state is the agency, and a memorized one beside it. The second
    // sale follows only when the agency is the city.
    const int first = sell(), memorized = Enter(TVIEW_INVOICE, tax, tax.GetPostAccnt(), true);
    const CName city = AddName(NAME_VENDOR, "Town Hall"), county = AddName(NAME_VENDOR, "County");
    const auto owe = [&](const CName& agency, const char* answer) {
        person.clicks = {answer};
        return Change(tax, [&](CItem& item) { item.SetTaxAgency(agency); });
    };
    EXPECT_EQ(owe(city, "Cancel"), taxAgencyChangeDeclined);
    EXPECT_EQ(Stored(tax).GetTaxAgency(), state);
    // With No the first sale stays owed to the state, while sales from now on are owed to the
    // city.
    ASSERT_EQ(owe(city, "&No"), Result::ok);
    const int second = sell();
    // Going to the county and back to the city shows that the lines follow repeatedly. Only what
    // is owed to the agency being replaced moves, so the first sale stays with the state.
    for (const CName& agency : {county, city}) {
        ASSERT_EQ(owe(agency, "&Yes"), Result::ok);
        EXPECT_EQ(Line(first).GetName(), ElementRef(state)) << "It was paid there.";
        EXPECT_EQ(Line(second).GetName(), ElementRef(agency));
        EXPECT_EQ(Line(memorized).GetName(), ElementRef(agency));
    }
    EXPECT_OK(ItemReplaceVendor(tax, county));
    EXPECT_EQ(Line(first).GetName(), ElementRef(county)) << "Who names no old agency means all.";
}

TEST_F(ItemRulesTest, ARefusedLockLeavesNoneBehind) {
    const CItem inner = AddItem("Wheel", ITEM_ASSEMBLY);
    const CItem outer = AddItem("Bike", ITEM_ASSEMBLY, [&](CItem& i) { SetLines(i, {inner}); });
    const int costs = inner.GetCogsAccnt().GetRecNum();
    OtherUser ben(path);
    // Neither lock is on the record that will be saved: one is on a component of the bike and the
    // other on an account for costs. The saves need more locks than their own record's and have to
    // give back those they got.
    ASSERT_TRUE(ben.locks->Acquire({DBMgr::LockKind::write, EL_ITEM, inner.GetRecNum()}, nullptr));
    ASSERT_TRUE(ben.locks->Acquire({DBMgr::LockKind::internal, EL_ACCNT, costs}, nullptr));
    EXPECT_EQ(Change(outer, [](CItem& item) { item.SetName("Cycle"); }), ListResult::noWriteLock);
    CItem bolt(0, featureSeparateEdit);
    Complete(bolt, "Bolt", ITEM_INVENTORY);
    const auto enterStock = [](CItem&, State& edit) { edit.qtyOnHand = Units(1); };
    EXPECT_EQ(SaveEdited(bolt, enterStock), ListResult::noWriteLock);
    ben.locks.reset();
    // Ben's locks are gone by now, so a lock that is still found would be one that a refused save
    // left behind.
    EXPECT_FALSE(HoldsLocks());
    // The same element is saved after its refusal, which shows that the failure left it fit for
    // another try.
    EXPECT_EQ(SaveEdited(bolt, enterStock), Result::ok);
}

TEST_F(ItemRulesTest, PricesUnderLevelsGoWhenThePriceBecomesAPercentage) {
    Prefer([](PrefsTag& preferences) { preferences.SetPriceLevelActive(true); });
    const CItem work = AddItem("Work");
    EXPECT_OK(ItemPriceMgr(EL_PRICE_LEVEL)
                  .ChangeOnDisk(work.GetRecNum(), Add<CPriceLevel>("Trade"), Dollars(8)));
    const auto price = [&](BalType amount) {
        return Change(work, [&](CItem& item) { item.SetSalesPrice(amount); });
    };
    // An amount in place of an amount keeps the prices under levels, and the person is only told
    // about them.
    EXPECT_EQ(price(Dollars(9)), Result::ok);
    EXPECT_NE(LastMessage().find("price levels"), std::string::npos);
    // Prices under levels don't go with a percentage, so the save asks. Without a yes it stops and
    // the prices remain.
    EXPECT_EQ(price(Percent(9)), priceKindChangeDeclined);
    EXPECT_TRUE(work.HasPriceLevelPrices());

    // The yes was for a price that a person takes back when the save is refused for another reason.
    CItem edited(work.GetRecNum(), featureSeparateEdit);
    // Within one edit the yes is given, but the save fails for the missing account. The price is
    // then an amount again, and the next save must not delete the prices on the strength of the
    // old yes.
    const auto retry = [&](CItem& item, State& state) {
        item.SetSalesPrice(Percent(9));
        item.SetPostAccnt(CAccnt(0, featurePlain));
        person.clicks = {"&Yes"};
        EXPECT_EQ(item.Save(nullptr, 0, &state), accountMissing);
        item.SetSalesPrice(Dollars(9));
        item.SetPostAccnt(sales);
    };
    EXPECT_EQ(SaveEdited(edited, retry), Result::ok);
    EXPECT_TRUE(work.HasPriceLevelPrices());

    person.clicks = {"&Yes"};
    EXPECT_EQ(price(Percent(9)), Result::ok);
    EXPECT_FALSE(work.HasPriceLevelPrices());
}

TEST_F(ItemRulesTest, OtherModulesMayAnswerForThePerson) {
    struct Module : Approve<ApproveDataEdListElement> {
        void OnApprove(Util::Status& status, const ApproveDataEdListElement* asked) override {
            // Other questions are left with the status they came with, so this module has no say
            // in them.
            if (asked->m_action != ItemApproval::replaceIncomeAccount) return;
            // The status is a failure in both uses, and the attribute decides what it means. With
            // HRESULT the value is the code to refuse with. With replacePostAccnt it is a yes, for
            // which the unchanged value serves as well, as it isn't zero.
            status = Util::Status(Result::fail, "Answered.");
            status.SetLongAttribute(attribute, value);
        }
        const char* attribute = "HRESULT";
        long value = accountChangeRefused;
    } module;
    const CItem work = AddItem("Work");
    const int line = Enter(TVIEW_INVOICE, work, sales);
    const auto move = [&] { return Change(work, [&](CItem& item) { item.SetPostAccnt(fees); }); };
    EXPECT_EQ(move(), accountChangeRefused);
    module.attribute = "replacePostAccnt";
    EXPECT_EQ(move(), Result::ok);
    EXPECT_EQ(AccountOfLine(line), fees.GetRecNum());
    // The module's answer takes the place of the question in both saves, so no message may have
    // been shown.
    EXPECT_TRUE(person.messages.empty());
    Prefer([](PrefsTag& preferences) { preferences.SetCurrentClosingDate({15, 6, 2026}); });
    EXPECT_EQ(Change(work, [&](CItem& item) { item.SetPostAccnt(sales); }), accountChangeRefused);
    EXPECT_EQ(AccountOfLine(line), fees.GetRecNum()) << "No module agrees to closed books.";
}

TEST_F(ItemRulesTest, ALostItemComesBackWithATypeThatFitsItsUse) {
    const CItem parts = AddItem("Parts", ITEM_OTHER_CHARGE), city = AddItem("City", ITEM_SALES_TAX),
                work = AddItem("Work", ITEM_SERVICE);
    // Each of the three leaves a different trace of what it was: one is the parent of a charge,
    // one the member of a tax group and one the member of a group.
    AddItem("Bolt", ITEM_OTHER_CHARGE, [&](CItem& item) { item.SetParent(parts); });
    AddItem("Both", ITEM_SALES_TAX_GROUP, [&](CItem& item) { SetLines(item, {city}); });
    AddItem("Kit", ITEM_GROUP, [&](CItem& item) { SetLines(item, {work}); });
    // Deletes the rows behind the list's back. The books are opened again afterwards so that the
    // verification works from the database and not from what was loaded before.
    EXPECT_OK(Db().Execute("DELETE FROM items WHERE name IN ('Parts', 'City', 'Work')"));
    Reopen();
    EXPECT_EQ(EdListVerify(GetItemListPtr(), true), 0);
    EXPECT_EQ(Stored(parts).GetType(), ITEM_OTHER_CHARGE);
    EXPECT_EQ(Stored(city).GetType(), ITEM_SALES_TAX);
    // A group may hold several types, so the former one can't be known. Of the possible types this
    // one can still be changed by a person.
    EXPECT_EQ(Stored(work).GetType(), ITEM_NON_INVENTORY) << "People couldn't change a service.";
}

TEST_F(ItemRulesTest, ALostItemComesBackWithItsStockAndItsLines) {
    const CItem bolt = AddStock("Bolt", 5, 20), nut = AddItem("Nut", ITEM_INVENTORY),
                city = AddItem("City", ITEM_SALES_TAX),
                rack = AddItem("Rack", ITEM_ASSEMBLY, [&](CItem&item) { SetLines(item, {bolt}); }),
                kit = AddItem("Kit", ITEM_GROUP,
                              [&](CItem&item) {
                                  SetLines(item, {bolt, nut});
                              }),
                both = AddItem("Both", ITEM_SALES_TAX_GROUP,
                               [&](CItem&item) { SetLines(item, {city}); });
    // The washer survives and still names Shop as its asset account, which gives the pin away. No
    // surviving item names Attic, so the hook has to be recognized by its own transactions.
    const CAccnt shop = Account(ACCNT_OTHER_CURRENT_ASSET, "Shop"),
                 attic = Account(ACCNT_OTHER_CURRENT_ASSET, "Attic");
    const auto addIn = [&](const CAccnt& account, const char* name) {
        return AddItem(name, ITEM_INVENTORY, [&](CItem& item) { item.SetInvAccnt(account); });
    };
    const CItem pin = addIn(shop, "Pin"), hook = addIn(attic, "Hook");
    addIn(shop, "Washer");
    Enter(TVIEW_BILL, nut, nut.GetInvAccnt());
    Enter(TVIEW_BILL, pin, shop);
    // Two bills bring in two pieces for 20. One piece for 10 is expected in the end, so the
    // adjustment has to be counted as taking one out.
    for (const TViewType view : {TVIEW_BILL, TVIEW_BILL, TVIEW_INVENTORYADJUST}) {
        Enter(view, hook, attic);
    }
    for (const CItem& item : {rack, kit}) Enter(TVIEW_ESTIMATE, item, sales);
    // With the tax group as default tax, the preferences refer to a lost item too.
    Prefer([&](PrefsTag& preferences) { preferences.SetDefaultTaxItem(both); });
    EXPECT_OK(Db().Execute("DELETE FROM items WHERE name <> 'Washer'"));
    Reopen();
    EXPECT_EQ(EdListVerify(GetItemListPtr(), true), 0);
    const struct {
        const CItem& item;
        ItemTypeType type;
        short lines;
        int onHand, value;
    } all[] = {{bolt, ITEM_INVENTORY, 0, 5, 20}, {nut, ITEM_INVENTORY, 0, 1, 10},
               {pin, ITEM_INVENTORY, 0, 1, 10},  {hook, ITEM_INVENTORY, 0, 1, 10},
               {rack, ITEM_ASSEMBLY, 1, 0, 0},   {kit, ITEM_GROUP, 2, 0, 0},
               {city, ITEM_SALES_TAX, 0, 0, 0},  {both, ITEM_SALES_TAX_GROUP, 1, 0, 0}};
    // The items return under their former record numbers, which is how Stored finds them. The line
    // counts show that groups, assemblies and tax groups have their members again.
    for (const auto& [item, type, lines, onHand, value] : all) {
        const CItem found = Stored(item);
        SCOPED_TRACE(found.GetName());
        EXPECT_EQ(found.GetType(), type);
        EXPECT_EQ(found.GetSubCount(), lines);
        EXPECT_EQ(found.GetQtyOnHand(), Units(onHand));
        EXPECT_EQ(found.GetValOnHand(), Dollars(value));
    }
}

TEST_F(ItemRulesTest, PeopleSayWhatALostItemWasByMergingIt) {
    const CItem lost = AddItem("Loyalty", ITEM_DISCOUNT), bolt = AddStock("Bolt", 5, 20),
                work = AddItem("Work"), now = AddItem("Regulars", ITEM_DISCOUNT),
                city = AddItem("City", ITEM_SALES_TAX),
                kit = AddItem("Kit", ITEM_GROUP, [&](CItem&item) { SetLines(item, {lost}); });
    const int line = Enter(TVIEW_INVOICE, lost, sales);
    Prefer([&](PrefsTag& preferences) { preferences.SetDefaultTaxItem(city); });
    // Only these two are lost. The verification brings them back without knowing for certain what
    // they were, and a merge is how a person can tell.
    EXPECT_OK(Db().Execute("DELETE FROM items WHERE name IN ('Loyalty', 'City')"));
    Reopen();
    EXPECT_EQ(EdListVerify(GetItemListPtr(), true), 0);
    // Neither of these was lost, so the usual rule holds that only items of one type are merged.
    EXPECT_EQ(Merge(work, now), nameOfOtherType);
    EXPECT_EQ(Merge(lost, bolt), nameOfOtherType) << "It would have a stock without a cost.";
    EXPECT_EQ(Merge(lost, kit), nameOfOtherType) << "The group would be a member of itself.";
    EXPECT_EQ(Merge(city, work), nameOfOtherType) << "Work would be the tax of new sales.";
    // The lost item may go into a discount whatever type it came back with, and its invoice line
    // goes along.
    EXPECT_EQ(Merge(lost, now), Result::ok) << CItem::LastFailure();
    EXPECT_EQ(Line(line).GetItem(), ElementRef(now));
}

TEST_F(ItemRulesTest, AVerificationChangesARecordOnlyWhenItShallRepair) {
    const CItem bolt = AddItem("Bolt", ITEM_INVENTORY), sum = AddItem("Sum", ITEM_SUBTOTAL);
    const CItem kit = AddItem("Kit", ITEM_GROUP, [&](CItem& item) { SetLines(item, {bolt}); });
    // Writes to the table directly, as the setters and the save would refuse such values.
    const auto damage = [&](const CItem& item, const std::string& assignments) {
        EXPECT_OK(Db().Execute("UPDATE items SET " + assignments +
                               " WHERE recnum = " + std::to_string(item.GetRecNum())));
    };
    // The group has one member, so this count promises lines that don't exist.
    damage(kit, "line_count = 51");
    damage(sum, "sales_tax_code_id = 1");
    // The units digit says that the markup is an amount, whatever the hundreds say.
    damage(bolt,
           "unit_cost = -500000, unit_cost_form = 0, sales_price = 800000, sales_price_form = 0,"
           " markup_form = 4, markup_action = 102");
    Reopen();
    std::string log;
    const auto handler =
        Util::Ops::SetLogHandler([&](int, int, const std::string& line) { log += line + "\n"; });
    // Without repair each of the three damaged records is counted and none is touched, as the next
    // two checks show.
    EXPECT_EQ(EdListVerify(GetItemListPtr(), false), 3);
    EXPECT_EQ(Stored(kit).GetSubCount(), 51);
    EXPECT_EQ(Stored(bolt).GetUnitCost(), Dollars(-5));
    EXPECT_EQ(EdListVerify(GetItemListPtr(), true), 2);
    // The repairing run still returns 2, so only a further run shows that nothing is left to
    // complain about.
    EXPECT_EQ(EdListVerify(GetItemListPtr(), false), 0);
    // The repair turns the sign of the cost, from -5 to 5. The markup is then the price less the
    // cost, 8 - 5 = 3.
    EXPECT_EQ(Stored(bolt).GetUnitCost(), Dollars(5));
    EXPECT_EQ(Stored(bolt).GetGrossUnitCost(), Dollars(5));
    EXPECT_EQ(BalPickyCompare(Stored(bolt).GetMarkup(), Dollars(3)), 0);
    EXPECT_TRUE(Stored(sum).GetSalesTaxCode().IsNotValid());
    EXPECT_EQ(log.find("Please fix manually."), std::string::npos);

    // There is no account with this number, and the verification can't know which one was meant.
    // Even the repairing run leaves the item as one problem and asks in the log for help.
    damage(bolt, "income_account_id = 9999");
    Reopen();
    EXPECT_EQ(EdListVerify(GetItemListPtr(), true), 1);
    Util::Ops::SetLogHandler(handler);
    EXPECT_NE(log.find("Please fix manually."), std::string::npos);
}

}  // namespace

TEST_F(ItemRulesTest, AGroupHasTheMembersThatItIsGiven) {
    const CItem bolt = AddItem("Bolt", ITEM_NON_INVENTORY);
    CItem kit(0, featurePlain);
    // The elements of a braced list are evaluated from left to right, so the type comes first and
    // the save last. No count is set: each SetSubItem extends the group. A group may hold the same
    // member twice, which a tax group may not.
    for (const ResultCode result : {kit.SetType(ITEM_GROUP), kit.SetName("Kit"),
                                    kit.SetSubItem(0, bolt), kit.SetSubItem(1, bolt), kit.Save()}) {
        EXPECT_EQ(result, Result::ok) << CItem::LastFailure();
    }
    EXPECT_EQ(CItem(kit.GetRecNum(), featurePlain).GetSubCount(), 2);
}

TEST_F(ItemRulesTest, CodeIsToldWhichTextIsTooLong) {
    CName vendor(0, featurePlain);
    // The code alone doesn't name the field. The message that is made from the code and the
    // element has to do so.
    const ResultCode tooLong = vendor.SetCompanyName(std::string(99, 'x').c_str());
    EXPECT_NE(Refuse(tooLong, vendor).GetMessage().find("\"company name\""), std::string::npos);
}

TEST_F(ItemRulesTest, OnlyAFixedAssetIsHeldToTheRulesOfItsFields) {
    CItem van(0, featurePlain), repair(0, featurePlain);
    // Holds the van to the rules for fixed assets although its type hasn't been set. The other
    // element gets no such call and serves for comparison.
    van.SetFixedAssetInitMode(1);
    // Eleven characters are one too many. The fixed asset refuses them, while the other item takes
    // the text and cuts it to ten.
    EXPECT_EQ(van.SetAssetNum("12345678901"), ItemResult::textTooLong);
    EXPECT_EQ(repair.SetAssetNum("12345678901"), Result::ok);
    EXPECT_STREQ(repair.GetAssetNum(), "1234567890");
    const BalType negative = BalCreate(BalType::negative, 5, 0);
    EXPECT_EQ(van.SetCostBasis(negative), ItemResult::amountOutOfRange);
    EXPECT_EQ(repair.SetCostBasis(negative), Result::ok);
    // The sale comes first, so the purchase date is judged against it. A purchase in February is
    // refused after a sale on 1 January, and one on the same day is allowed.
    EXPECT_EQ(van.SetSaleDate({1, 1, 2024}), Result::ok);
    EXPECT_EQ(van.SetPurchaseDate({2, 2, 2024}), ItemResult::soldBeforeBought);
    EXPECT_EQ(van.SetPurchaseDate({1, 1, 2024}), Result::ok);
}
