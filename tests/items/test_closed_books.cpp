// Amounts of a closed period move to another account or name only with a person who may do that and
// agrees. Nothing is saved without it.
#include "lists/small/el_csalestaxcode.h"
#include "platform/hostframe/closed_books.h"
#include "platform/hostframe/rights.h"
#include "platform/rollbook/undo.h"
#include "tests/items/item_form.h"

namespace {

// Takes the right to change closed transactions away for as long as the object lives. Requests for
// other features are left as they are.
struct NoRight : Approve<ApproveLaunchFeature> {
    void OnApprove(Util::Status& status, const ApproveLaunchFeature* asked) override {
        if (asked->m_feature == changeClosedTransactions) status = {Result::fail, "No."};
    }
};

// Agrees to everything but perhaps to that.
struct Bookkeeper : Person {
    std::size_t Show(const ScreenMessage& message) override {
        // Only a message with a choice of buttons counts as a question. Who lacks the right gets
        // the same words as a notice, which must not be counted.
        const bool isAsked = message.buttons.size() > 1 &&
                             message.text.find("books are closed") != std::string::npos;
        asked += isAsked;
        // The click is set anew for each message, so other questions may come before or after in
        // any number.
        clicks = {isAsked && !agrees ? "&No" : "&Yes"};
        return Person::Show(message);
    }

    bool agrees = true;
    int asked = 0;
};

}  // namespace

class ClosedBooksTest : public ItemFormTest {
  protected:
    using Act = std::function<void()>;

    // Where all amounts are, and all that a save would have changed besides.
    static std::string Books() {
        // Each transaction line gives its account and its name, with 0 for no name: 7/0 is a line
        // on account 7 without one. The sums of the change counters follow, so that a saved item
        // or account shows even when no line has moved.
        std::string books;
        DBMgr::Statement rows = Db().Prepare(
            "SELECT account_id, COALESCE(name_id, 0) FROM transaction_lines UNION ALL SELECT"
            " 'items', SUM(change) FROM items UNION ALL SELECT 'accounts', SUM(change) FROM"
            " accounts");
        while (rows.Next()) books += rows.GetText(0) + "/" + rows.GetText(1) + " ";
        return books;
    }
    // The form has to be open already. A refused save leaves it open with the changes in it, so
    // whatever is still open is then closed without saving. The form must not be used afterwards.
    void TryInForm(const Act& change) {
        change();
        form->Click(buttonOK);
        CloseForms();
    }
    // Runs act three times: without the right, with a person who says no, and with one who agrees.
    // The first two must leave the books as they were and the third must change them, so act has
    // to open its own form and be repeatable. The count goes on through all three, hence 0, 1 and
    // 2: exactly one question in each run by someone who has the right.
    void ExpectGuarded(const char* what, const Act& act) {
        SCOPED_TRACE(what);
        const std::string before = Books();
        Bookkeeper anna;
        {
            // The right is back at the end of this block, before the next run.
            const NoRight noRight;
            act();
            EXPECT_EQ(Books(), before);
            EXPECT_EQ(anna.asked, 0);
            EXPECT_NE(anna.messages.back().text.find("books are closed"), std::string::npos)
                << anna.messages.back().text;
        }
        anna.agrees = false;
        act();
        EXPECT_EQ(Books(), before);
        EXPECT_EQ(anna.asked, 1);
        EXPECT_GT(anna.messages.back().buttons.size(), 1) << "Who has said no needs no reason.";
        anna.agrees = true;
        act();
        EXPECT_NE(Books(), before);
        EXPECT_EQ(anna.asked, 2);
    }

    static void CloseBooks(DateType32 last) {
        Prefer([=](PrefsTag& preferences) { preferences.SetCurrentClosingDate(last); });
    }
    const DateType32 lastDay{15, 6, 2026};  // that of all transactions here
};

TEST_F(ClosedBooksTest, CodeWithoutAScreenLearnsTheReason) {
    CloseBooks(lastDay);
    // Without a screen nobody can be asked, so the reason has to come back in the status. The
    // former screen must be put back for what runs later.
    Screen* const screen = SetScreen(nullptr);
    EXPECT_NE(AskToChangeClosedBooks(true).GetMessage(), "");
    SetScreen(screen);
}

TEST_F(ClosedBooksTest, ItemsTakeNothingElsewhereUnasked) {
    // Three items are sold on Sales while Counsel posts to Fees, so a merge or another income
    // account has a line to move.
    const CItem advice = AddItem("Advice"), visit = AddItem("Visit"), own = AddItem("Own"),
                counsel =
                    AddItem("Counsel", ITEM_SERVICE, [&](CItem&item) { item.SetPostAccnt(fees); });
    for (const CItem& sold : {advice, visit, own}) Enter(TVIEW_INVOICE, sold, sales);
    const CItem bolt = AddItem("Bolt", ITEM_INVENTORY), door = AddItem("Door", ITEM_ASSEMBLY),
                saw = AddStock("Saw", 5, 50);
    // Entered on the cost accounts, so that the changes of these accounts below have a line to
    // take along.
    Enter(TVIEW_INVOICE, bolt, bolt.GetCogsAccnt());
    Enter(TVIEW_INVOICE, door, door.GetCogsAccnt());
    Account(ACCNT_COST_OF_GOODS_SOLD, "Parts");
    const CName county = AddName(NAME_VENDOR, "County");
    const CItem tax = AddItem("Tax", ITEM_SALES_TAX);
    Enter(TVIEW_INVOICE, tax, CAccnt(Special(SPECIAL_SALES_TAX), featurePlain));
    const CItem glue = AddItem("Glue", ITEM_NON_INVENTORY);
    Enter(TVIEW_BILL, glue, sales);
    Enter(TVIEW_INVOICE, glue, sales);
    CloseBooks(lastDay);

    ExpectGuarded("merge", [&] {
        Open(advice);
        // Counsel exists already, so entering its name merges Advice into it.
        TryInForm([&] { form->Enter(nameField, "Counsel"); });
    });
    ExpectGuarded("income account", [&] {
        Open(visit);
        TryInForm([&] { form->Enter(postAccntField, "Fees"); });
    });
    ExpectGuarded("tax agency", [&] {
        Open(tax);
        TryInForm([&] { form->Enter(taxAgencyField, "County"); });
    });
    ExpectGuarded("cost account", [&] {
        Open(bolt);
        TryInForm([&] { form->Enter(cogsAccntField, "Parts"); });
    });
    ExpectGuarded("cost account of what is also bought ready-made", [&] {
        Open(door);
        TryInForm([&] {
            ItemOf(form).SetIsPassedThru(true);
            form->Enter(cogsAccntField, "Parts");
        });
    });
    ExpectGuarded("what was sold before it is kept in stock", [&] {
        Open(glue);
        TryInForm([&] {
            Set(typeField, ITEM_INVENTORY);
            // The stock begins on the closing day, the same day on which Glue was bought and sold
            // before.
            ItemOf(form).SetOpeningQtyDate(lastDay);
        });
    });
    EXPECT_TRUE(Stored(glue).GetValOnHand().IsZero());
    // What moves nothing there needs no consent: neither a merge, nor another account for what has
    // only its opening stock in closed books.
    Bookkeeper anna;
    Open(saw);
    TryInForm([&] {
        form->Enter(cogsAccntField, "Parts");
        form->Enter(postAccntField, "Fees");
    });
    EXPECT_EQ(Stored(saw).GetPostAccnt(), fees);
    // Bolt has had Parts since the guarded change above, so this shows that Saw has it too.
    EXPECT_EQ(Named("Saw").GetCogsAccnt(), Named("Bolt").GetCogsAccnt());
    Open(own);
    // No item has this name, so this is a plain renaming.
    TryInForm([&] { form->Enter(nameField, "Visit 2"); });
    EXPECT_EQ(anna.asked, 0);

    // Code has nobody to ask.
    CItem changed(own.GetRecNum(), featureSeparateEdit);
    // The sale already entered is to move along with the account, and that is what closed books
    // stand against.
    changed.SetApplyPostAccountModToExistingTxns(true);
    const std::string before = Books();
    EXPECT_EQ(SaveEdited(changed, [&](CItem& item, auto&) { item.SetPostAccnt(fees); }),
              ItemResult::accountChangeRefused);
    EXPECT_NE(CItem::LastFailure().find("closed"), std::string::npos);
    EXPECT_EQ(Books(), before);
    // One day before the transactions, which are thus open again: the same change now goes
    // through.
    CloseBooks({14, 6, 2026});
    EXPECT_EQ(SaveEdited(changed, [&](CItem& item, auto&) { item.SetPostAccnt(fees); }),
              Result::ok);
    Audit();
}

TEST_F(ClosedBooksTest, ATakenNameIsToldOfFirst) {
    const CItem advice = AddItem("Advice");
    AddItem("Counsel", ITEM_SERVICE, [&](CItem& item) { item.SetPostAccnt(fees); });
    Enter(TVIEW_INVOICE, advice, sales);
    CloseBooks(lastDay);
    const NoRight noRight;
    // The person turns the merge down at the first message, so the closed books, which would have
    // stopped it too, must not be mentioned at all.
    person.clicks = {"&No"};
    Open(advice);
    TryInForm([&] { form->Enter(nameField, "Counsel"); });
    ASSERT_FALSE(person.messages.empty());
    EXPECT_NE(person.messages[0].text.find("already being used"), std::string::npos);
    EXPECT_FALSE(Said("books are closed"));
}

TEST_F(ClosedBooksTest, AnOpeningStockIsAskedAboutOnce) {
    // No date is entered for the stock. With the books closed up to today the question comes all
    // the same, and must come only once for the whole save.
    CloseBooks(GetSystemDate());
    Bookkeeper anna;
    OpenNew(ITEM_INVENTORY, "Saw");
    Set(postAccntField, "Sales");
    Set(qtyOnHandField, "5");
    Save();
    EXPECT_EQ(anna.asked, 1);
}

TEST_F(ClosedBooksTest, WhatAChangeHasMovedGoesBackWithIt) {
    const CItem advice = AddItem("Advice");
    // One sale is on the old income account and one already on the new one. Only the first is
    // moved by the change, so only that one may go back.
    const int sold = Enter(TVIEW_INVOICE, advice, sales),
              other = Enter(TVIEW_INVOICE, advice, fees), bought = Enter(TVIEW_BILL, advice, sales);
    Account(ACCNT_EXPENSE, "Travel");
    person.clicks = {"&Yes", "&Yes"};
    Open(advice);
    TryInForm([&] {
        form->Click(passedThruBox);
        form->Enter(cogsAccntField, "Travel");
        form->Enter(postAccntField, "Fees");
    });
    EXPECT_EQ(AccountOfLine(sold), fees.GetRecNum());
    EXPECT_EQ(AccountOfLine(bought), Named("Advice").GetCogsAccnt().GetRecNum());

    // Closed only after the change, so that the undo is the first to touch closed books.
    CloseBooks(lastDay);
    ExpectGuarded("undo", [] { EdListUndoLastEdit(); });
    EXPECT_EQ(AccountOfLine(sold), sales.GetRecNum());
    EXPECT_EQ(AccountOfLine(bought), sales.GetRecNum());
    EXPECT_EQ(AccountOfLine(other), fees.GetRecNum()) << "It was there before.";
    EXPECT_EQ(Stored(advice).GetPostAccnt(), sales);
    Audit();
}

TEST_F(ClosedBooksTest, ATaxIsOwedToItsFormerAgencyAgainAfterAnUndo) {
    const CItem tax = AddItem("Tax", ITEM_SALES_TAX);
    const CName county = AddName(NAME_VENDOR, "County");
    const int sold = Enter(TVIEW_INVOICE, tax, CAccnt(Special(SPECIAL_SALES_TAX), featurePlain)),
              never = Enter(TVIEW_INVOICE, tax, CAccnt(Special(SPECIAL_SALES_TAX), featurePlain));
    const auto setName = [](int recNum, const CName& name) {
        TargType line = Line(recNum);
        line.SetName(name);
        EXPECT_OK(line.Save());
    };
    // Before the change one line is owed to the former agency and the other already to the new
    // one. After it both have County, and the undo must still tell them apart.
    setName(sold, state);
    setName(never, county);
    person.clicks = {"&Yes"};
    Open(tax);
    TryInForm([&] { form->Enter(taxAgencyField, "County"); });
    EXPECT_EQ(Line(sold).GetName(), ElementRef(county));
    EXPECT_TRUE(EdListUndoLastEdit());
    EXPECT_EQ(Stored(tax).GetTaxAgency(), state);
    EXPECT_EQ(Line(sold).GetName(), ElementRef(state));
    EXPECT_EQ(Line(never).GetName(), ElementRef(county)) << "It was there before.";
}

TEST_F(ClosedBooksTest, AnUndoAsksOnceForAllThatItMoves) {
    const CItem bolt = AddItem("Bolt", ITEM_INVENTORY);
    const int sold = Enter(TVIEW_INVOICE, bolt, bolt.GetPostAccnt()),
              bought = Enter(TVIEW_BILL, bolt, bolt.GetInvAccnt());
    const CAccnt parts = Account(ACCNT_OTHER_CURRENT_ASSET, "Parts");
    person.clicks = {"&Yes", "&Yes"};
    Open(bolt);
    // One edit moves lines of two accounts. The count in ExpectGuarded allows just one question
    // for each undo, so both have to be covered by it.
    TryInForm([&] {
        form->Enter(invAccntField, "Parts");
        form->Enter(postAccntField, "Fees");
    });
    EXPECT_EQ(AccountOfLine(sold), fees.GetRecNum());
    EXPECT_EQ(AccountOfLine(bought), parts.GetRecNum());
    CloseBooks(lastDay);
    ExpectGuarded("undo", [] { EdListUndoLastEdit(); });
    // This copy of the item was read before the edit and still has the former accounts to compare
    // with.
    EXPECT_EQ(AccountOfLine(sold), bolt.GetPostAccnt().GetRecNum());
    EXPECT_EQ(AccountOfLine(bought), bolt.GetInvAccnt().GetRecNum());
}

TEST_F(ClosedBooksTest, AFixedAssetTakesItsPurchaseAlongAndBackOnlyWithConsent) {
    const CAccnt cars = Account(ACCNT_FIXED_ASSET, "Cars"),
                 vans = Account(ACCNT_FIXED_ASSET, "Vans");
    const CItem van =
        AddItem("Van", ITEM_FIXED_ASSET, [&](CItem& item) { item.SetPostAccnt(cars); });
    const int bought = Enter(TVIEW_BILL, van, cars);
    CloseBooks(lastDay);
    ExpectGuarded("asset account", [&] {
        Open(van);
        TryInForm([&] { ItemOf(form).SetPostAccnt(vans); });
    });
    EXPECT_EQ(AccountOfLine(bought), vans.GetRecNum());
    {
        Bookkeeper anna;
        anna.agrees = false;
        // A refused undo isn't used up: the second call, with consent, still takes the purchase
        // back.
        EXPECT_FALSE(EdListUndoLastEdit());
        EXPECT_EQ(AccountOfLine(bought), vans.GetRecNum());
        anna.agrees = true;
        EXPECT_TRUE(EdListUndoLastEdit());
        EXPECT_EQ(anna.asked, 2);
    }
    EXPECT_EQ(AccountOfLine(bought), cars.GetRecNum());
}

TEST_F(ClosedBooksTest, AccountsAskBeforeTheyChangeClosedYears) {
    const int travel = AddAccount(ACCNT_EXPENSE, "Travel"),
              rent = AddAccount(ACCNT_EXPENSE, "Rent"),
              income = AddAccount(ACCNT_INCOME, "Reimbursed");
    Prefer([](PrefsTag& preferences) { preferences.SetTrackReimbAccnts(true); });
    Post(travel, bank.GetRecNum(), 50);
    // Runs before anything is posted to Rent, so it changes just the transaction of Travel.
    EXPECT_OK(Db().Execute(
        "UPDATE transactions SET view_type = 4; UPDATE transaction_lines SET reimbursable = 2"));
    Post(rent, bank.GetRecNum(), 30);
    CloseBooks(lastDay);
    // Works on the account behind the form directly and then clicks OK, so the question comes from
    // the save. It uses the form of the fixture, which TryInForm needs.
    const auto edit = [&](int account, const std::function<void(CAccnt&)>& change) {
        form = EdListDoEdit(GetAccntListPtr(), 0, account);
        ASSERT_TRUE(form);
        TryInForm([&] { change(*static_cast<CAccnt*>(EdListGetFormElement(form))); });
    };
    ExpectGuarded("reimbursements", [&] {
        edit(travel, [&](CAccnt& account) {
            account.SetIsReimb(true, nobody);
            account.SetReimbAccnt(CAccnt(income, featurePlain), nobody);
        });
    });

    // An account with anything in it takes that to another place in closed statements.
    Bookkeeper anna;
    // The consent given for A doesn't cover B, which asks again. Unused has no amounts, so its
    // type changes without any message.
    for (const auto& [name, isUsed] : {std::pair{"A", true}, {"B", true}, {"Unused", false}}) {
        const int account = AddAccount(ACCNT_OTHER_ASSET, name);
        if (isUsed) Post(account, bank.GetRecNum(), 5);
        anna.messages.clear();
        edit(account, [](CAccnt& a) { a.SetType(ACCNT_EXPENSE, nobody); });
        EXPECT_EQ(CAccnt(account, featurePlain).GetType(), ACCNT_EXPENSE);
        ASSERT_EQ(anna.messages.size(), isUsed);
        EXPECT_TRUE(!isUsed || anna.messages[0].text.find("books are closed") != std::string::npos);
    }
    anna.agrees = false;
    edit(rent, [](CAccnt& a) { a.SetType(ACCNT_EQUITY, nobody); });
    EXPECT_EQ(CAccnt(rent, featurePlain).GetType(), ACCNT_EXPENSE);
    // Supplies is an account that exists, so this name would merge Rent into it.
    edit(rent, [](CAccnt& a) { a.SetName("Supplies", nobody); });
    // Two questions from the loop, for A and B, and two that were just answered with No.
    EXPECT_EQ(anna.asked, 4);
    EXPECT_EQ(Balance(rent), -30);
    anna.agrees = true;
    edit(rent, [](CAccnt& a) { a.SetName("Supplies", nobody); });
    // The merge has carried the balance of Rent over.
    EXPECT_EQ(Balance(supplies.GetRecNum()), -30);
    Audit();
}
