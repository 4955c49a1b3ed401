// Elements change their place, and accounts take a change back.
#include "lists/items/el_citem.h"
#include "lists/names/el_cname.h"
#include "lists/small/el_cntyp.h"
#include "lists/small/el_cproj.h"
#include "platform/gatekeep/permission_manager.h"
#include "platform/hostframe/users.h"
#include "platform/rollbook/list_window.h"
#include "platform/rollbook/moves.h"
#include "platform/rollbook/undo.h"
#include "tests/accounts/accounts.h"

using namespace OvEnumerations;

namespace {

// The full names of a list, in its order.
std::string Tree(EdListTag* list) {
    // Inactive entries are included, so a test sees the whole list whatever it has hidden. One
    // element serves for the entire walk and is filled anew at each step. Each name is followed by
    // a space, also the last, which is why the expected texts end with one.
    std::string names;
    const auto element = EdListInstantiateClass(list, 0, featurePlain);
    EdListViewIter walk(list, 0, withHidden, element.get());
    for (bool more = walk.First(); more; more = walk.Next()) {
        char name[1024];
        element->GetQualifiedName(name);
        // The level must agree with the full name: "A:B:C" has two colons, so its level must be 2.
        // Each call of Tree checks this for all entries on the way.
        EXPECT_EQ(element->GetSubLevel(), std::count(name, name + std::strlen(name), ':')) << name;
        // This account is left out so that the same expected text fits the accounts and the other
        // lists.
        if (std::strcmp(name, "Opening Balance Equity") != 0) names += name + std::string(" ");
    }
    return names;
}

class MoveTest : public AccountTest, public testing::WithParamInterface<EdListTypeType> {
  protected:
    // Adds an entry and gives its record number. Parent 0 means the top level. The number is read
    // after Save, because a new element starts from record 0.
    int AddBelow(const char* name, int parent = 0) {
        const auto element = EdListInstantiateClass(list, 0, featurePlain);
        element->SetName(name, nobody);
        if (parent) element->SetParent(*EdListInstantiateClass(list, parent, featurePlain), nobody);
        EXPECT_EQ(element->Save(), Result::ok);
        return element->GetRecNum();
    }
    EdListTag* const list = EdListTypeToList(GetParam());
};

// Each TEST_P below runs once for each of these four lists, so its expectations must hold for all
// of them or ask GetParam() for the difference.
INSTANTIATE_TEST_SUITE_P(ListsWithLevels, MoveTest,
                         testing::Values(EL_ACCNT, EL_CLASS, EL_CUSTOMER_TYPE, EL_VENDOR_TYPE));

// Starts as A, B with C below it, and D. Indenting B puts it below A and C goes with it, which
// gives A:B:C.
TEST_P(MoveTest, TakesItsPartsAlong) {
    const int a = AddBelow("A"), b = AddBelow("B"), c = AddBelow("C", b), d = AddBelow("D");
    EXPECT_TRUE(EdListDoIndent(list, 0, b, withHidden));
    EXPECT_EQ(Tree(list), "A A:B A:B:C D ");
    // The row before D is now A:B:C, two levels down. D still goes below A, because the sibling
    // before it on its own level counts, not the nearest row.
    EXPECT_TRUE(EdListDoIndent(list, 0, d, withHidden)) << "below A, not below the row before it";
    EXPECT_TRUE(EdListDoOutdent(list, 0, c));
    EXPECT_EQ(Tree(list), "A A:B A:C A:D ");
    // Parent 0 moves D to the top level. Then A goes below D with both its parts, which gives
    // D:A:B and D:A:C.
    EXPECT_TRUE(EdListDoMove(list, 0, d, 0));
    EXPECT_TRUE(EdListDoMove(list, 0, a, d));
    // Opening the file again makes sure that the new order was stored and isn't just what the list
    // holds in memory.
    Reopen();
    EXPECT_EQ(Tree(list), "D D:A D:A:B D:A:C ");
    EXPECT_TRUE(person.messages.empty());
}

TEST_P(MoveTest, IndentsBelowTheSiblingThatIsShownBeforeIt) {
    // The inner call runs first, so A exists before A1 is put below it.
    AddBelow("A1", AddBelow("A"));
    const int b = AddBelow("B"), c = AddBelow("C");
    AddBelow("B2", AddBelow("B1", b));
    ASSERT_TRUE(EdListDoHideWithQuestion(0, EdListInstantiateClass(list, b, featurePlain).get()));
    // B is inactive and so isn't among the rows when hidden entries are left out, which leaves
    // nothing to indent.
    EXPECT_FALSE(EdListDoIndent(list, 0, b, withoutHidden));
    // B stands directly before C but isn't shown, so C goes below A, the nearest sibling that the
    // user can see. Tree includes hidden entries, so B and its parts still appear in the result.
    EXPECT_TRUE(EdListDoIndent(list, 0, c, withoutHidden));
    EXPECT_EQ(Tree(list), "A A:A1 A:C B B:B1 B:B1:B2 ");
}

TEST_P(MoveTest, SaysWhyAnElementStays) {
    const int a = AddBelow("A"), b = AddBelow("B", a), z = AddBelow("Z");
    // Goes on below B until the chain is A:B:C:D:E, where E has level 4. These saves must succeed,
    // while Z below E would have level 5 and must be refused as too deep.
    int deepest = b;
    for (const char* name : {"C", "D", "E"}) deepest = AddBelow(name, deepest);
    const std::string before = Tree(list);
    // Gives the reason for a refusal, or "moved" if there was none, so that an unexpected success
    // fails the comparison. The messages are cleared each time, or a silent refusal would pass
    // with the reason of the one before.
    const auto refused = [&](bool moved) {
        const std::string said = LastMessage();
        person.messages.clear();
        return moved ? "moved" : said;
    };
    EXPECT_TRUE(refused(EdListDoMove(list, 0, a, b)).starts_with("An entry can't be put below"));
    EXPECT_TRUE(refused(EdListDoIndent(list, 0, b, withHidden)).starts_with("There is no entry"));
    EXPECT_EQ(refused(EdListDoOutdent(list, 0, a)), "This entry is at the top level already.");
    EXPECT_NE(refused(EdListDoMove(list, 0, z, deepest)).find("deep"), std::string::npos);

    OtherUser ben(path);
    // Ben holds the write lock on Z alone. It has to be released before the veto is tried, or the
    // refusals below could come from the lock instead.
    const DBMgr::LockKey lock{DBMgr::LockKind::write, GetParam(), z};
    ASSERT_TRUE(ben.locks->Acquire(lock, nullptr));
    EXPECT_TRUE(refused(EdListDoMove(list, 0, z, a)).starts_with("Ben is working on this entry"));
    ben.locks->Release(lock);

    // Only the messages 4 and 5 ask about moves.
    struct Veto : Approve<ApproveDataEdListElement> {
        // Objects to moves and lets other actions pass. It stays in force until the end of the
        // test, and indenting has to ask about a move as well, since it also changes the parent.
        void OnApprove(Util::Status& status, const ApproveDataEdListElement* asked) override {
            if (asked->m_action == ApproveDataEdListElement::move) status = {Result::fail, ""};
        }
    } veto;
    EXPECT_FALSE(EdListDoMove(list, 0, z, a));
    // Without the veto this would succeed, as Z has A before it on the same level.
    EXPECT_FALSE(EdListDoIndent(list, 0, z, withHidden));
    EXPECT_EQ(Tree(list), before);
    // Ben can take the lock again only if the refused moves have given theirs back.
    EXPECT_TRUE(ben.locks->Acquire(lock, nullptr)) << "no lock is left behind";
}

// Below A there is already an X when the other X is moved there. Accounts and classes may merge
// the two: No leaves both in place, Yes leaves one A:X. For the other two lists the move fails
// whatever the answer, and the tree stays as it was.
TEST_P(MoveTest, MergesWithItsNamesakeWhereTheListDoes) {
    const int a = AddBelow("A");
    AddBelow("X", a);
    const int x = AddBelow("X");
    const bool merges = GetParam() == EL_ACCNT || GetParam() == EL_CLASS;
    person.clicks = {"&No"};
    EXPECT_FALSE(EdListDoMove(list, 0, x, a));
    EXPECT_EQ(Tree(list), "A A:X X ");
    person.clicks = {"&Yes"};
    EXPECT_EQ(EdListDoMove(list, 0, x, a), merges);
    EXPECT_EQ(Tree(list), merges ? "A A:X " : "A A:X X ");
}

TEST_P(MoveTest, WindowKeepsItsViewChoice) {
    const int b = AddBelow("B", AddBelow("A"));
    const EdListWindow::Column name{"", 3};
    // Opens a new window at each call, so the text shows what a fresh window starts with and not
    // what an old one remembers. B below A gives one space and "B" in the tree, and "A:B" without
    // a space when flat.
    const auto shown = [&] {
        const EdListWindow* window = EdListPopup(list, 0).CreateEdListPopup(0, nullptr);
        return std::string(window->GetIndent(b, name), ' ') + window->GetCell(b, name);
    };
    EXPECT_EQ(shown(), " B");
    // The last window in the list is the one that shown has just opened.
    EXPECT_TRUE(EdListGetWindows().back()->SetFlat(true));
    Reopen();
    EXPECT_EQ(shown(), "A:B");
    EXPECT_TRUE(EdListGetWindows().back()->SetFlat(false));
    EXPECT_EQ(shown(), " B");
}

class UndoTest : public AccountTest {
  protected:
    // Changes one field through the form, as a user would, so that the change is recorded for
    // undo. A failing ASSERT leaves only this helper; the test itself goes on.
    void Edit(int account, short field, const FormValue& value) {
        FormWinTag* form = EdListDoEdit(list, 0, account);
        ASSERT_EQ(form->Enter(field, value), Result::ok);
        ASSERT_FALSE(form->Click(buttonOK));
    }
    void Rename(int account, const char* name) { Edit(account, 136, name); }
    bool Delete(int recNum) {
        CAccnt account(recNum, featurePlain);
        return EdListDoDelete(list, 0, &account, false, deleteNow);
    }
    // Writes straight into the table over Ben's connection, past the engine of this user. The
    // change number becomes one more than the highest in the table, 8 if that was 7, so that the
    // row counts as changed after all others.
    static void BenSets(const OtherUser& ben, int account, const std::string& assignment) {
        ASSERT_TRUE(
            ben.database
                ->Execute("UPDATE accounts SET " + assignment +
                          ", change = (SELECT MAX(change) + 1 FROM accounts) WHERE recnum = " +
                          std::to_string(account))
                .Succeeded());
    }
    // Gives the names of the register rights in alphabetical order, without their common prefix. A
    // name shorter than the prefix would make substr throw.
    static std::string Rights() {
        std::string names;
        DBMgr::Statement rows = Db().Prepare("SELECT name FROM entitlements ORDER BY name");
        while (rows.Next()) names += rows.GetText(0).substr(std::strlen("Bank Registers:")) + " ";
        return names;
    }
    EdListTag* const list = GetAccntListPtr();
};

// The posting comes after the renaming, and undo must reach past it: the name goes back to Main,
// but the balance stays at 100 - 30 = 70. The right is renamed along with the account, and the
// user's denial stays with it.
TEST_F(UndoTest, TakesAnEditBackButNoPosting) {
    const int main = AddAccount(ACCNT_BANK, "Main", 0, 100);
    const int petty = AddAccount(ACCNT_BANK, "Petty", main);
    Gatekeep::GetThePermissionManager().SetUserMay(GetCurrentUserID(), main, false);
    const OtherUser ben(path);
    Rename(main, "Z");
    Post(main, petty, 30);
    EXPECT_TRUE(EdListUndoLastEdit());
    EXPECT_EQ(Tree(list), "Main Main:Petty ");
    EXPECT_EQ(Balance(main), 70);
    EXPECT_EQ(Rights(), "Main Main:Petty ");
    EXPECT_FALSE(CAccnt(main, featurePlain).MayCurrentUserSeeRegister());
    // There is one step of undo; once it is used up, a second call finds nothing to take back.
    EXPECT_FALSE(EdListUndoLastEdit());
    Audit();
}

TEST_F(UndoTest, TakesAnotherTypeBack) {
    constexpr short typeField = 113;
    Gatekeep::PermissionManager& rights = Gatekeep::GetThePermissionManager();
    const int rent = AddAccount(ACCNT_EXPENSE, "Rent"), bank = AddAccount(ACCNT_BANK, "Main");
    rights.SetUserMay(GetCurrentUserID(), bank, false);
    // An account that is no longer a bank account has no register right, so the right disappears
    // with this edit. Undo has to restore both the right and the denial that belonged to it.
    Edit(bank, typeField, std::int64_t{ACCNT_OTHER_CURRENT_ASSET});
    EXPECT_EQ(Rights(), "");
    EXPECT_TRUE(EdListUndoLastEdit()) << LastMessage();
    EXPECT_EQ(Rights(), "Main ");
    EXPECT_FALSE(rights.MayCurrentUser(bank));
    Rename(bank, "Till");
    // Granted after the renaming, so it isn't part of what undo takes back. Only the name returns.
    rights.SetUserMay(GetCurrentUserID(), bank, true);
    EXPECT_TRUE(EdListUndoLastEdit()) << LastMessage();
    EXPECT_TRUE(rights.MayCurrentUser(bank)) << "What was granted since isn't taken back.";

    // Neither of these types has a register right, so here undo has to restore the type alone.
    Edit(rent, typeField, std::int64_t{ACCNT_EQUITY});
    EXPECT_TRUE(EdListUndoLastEdit()) << LastMessage();
    EXPECT_EQ(CAccnt(rent, featurePlain).GetType(), ACCNT_EXPENSE);
}

TEST_F(UndoTest, ActivatesOnlyWhatBecameInactiveWithTheElement) {
    const int power = AddAccount(ACCNT_EXPENSE, "Power");
    AddAccount(ACCNT_EXPENSE, "Noon", AddAccount(ACCNT_EXPENSE, "Day", power));
    CAccnt closed(AddAccount(ACCNT_EXPENSE, "Closed", power), featurePlain);
    // Closed is made inactive on its own, before Power. It must therefore stay inactive when
    // Power's change is undone.
    ASSERT_TRUE(EdListChangeActiveStatus(0, &closed, 0, setInactive));
    const int night = AddAccount(ACCNT_EXPENSE, "Night", power);
    const auto active = [&] {
        std::string names;
        // Relies on the accounts having consecutive record numbers from Power to Night: Power,
        // Day, Noon, Closed, Night. Another account added in between would show up in the result.
        for (int recNum = power; recNum <= night; ++recNum) {
            const CAccnt account(recNum, featurePlain);
            if (!account.GetIsHidden()) names += account.GetName() + std::string(" ");
        }
        return names;
    };

    const OtherUser ben(path);
    for (const bool isChangedSince : {false, true}) {
        FormWinTag* form = EdListDoEdit(list, 0, power);
        ASSERT_EQ(form->Enter(116, 1), Result::ok);
        ASSERT_FALSE(form->Click(buttonOK));
        EXPECT_EQ(active(), "");
        // In the second round Ben changes Night after it has become inactive. Undo must still make
        // it active, and must do so without writing old contents over his description.
        if (isChangedSince) BenSets(ben, night, "description = 'Needed'");
        EXPECT_TRUE(EdListUndoLastEdit());
        EXPECT_EQ(active(), "Power Day Noon Night ");
    }
    EXPECT_STREQ(CAccnt(night, featurePlain).GetDesc(), "Needed");
}

TEST_F(UndoTest, TakesAMoveBackWithItsRight) {
    const int a = AddAccount(ACCNT_BANK, "A"), b = AddAccount(ACCNT_BANK, "B");
    AddAccount(ACCNT_BANK, "C", b);
    // C moves along below B, so the rights of both change their names: B becomes A:B and B:C
    // becomes A:B:C.
    EXPECT_TRUE(EdListDoMove(list, 0, b, a));
    EXPECT_EQ(Rights(), "A A:B A:B:C ");
    EXPECT_TRUE(EdListUndoLastEdit());
    EXPECT_EQ(Tree(list), "A B B:C ");
    EXPECT_EQ(Rights(), "A B B:C ");

    // The list agrees to this move, but the save refuses it.
    CAccnt inactive(a, featurePlain);
    ASSERT_TRUE(EdListChangeActiveStatus(0, &inactive, 0, setInactive));
    // A is inactive now, which is why B can't be saved below it. The rights must keep their old
    // names, or they would no longer match the accounts.
    EXPECT_FALSE(EdListDoMove(list, 0, b, a));
    EXPECT_EQ(Rights(), "A B B:C ");
}

TEST_F(UndoTest, BringsADeletedAccountBackAsANewRecord) {
    CAccnt account = Make(ACCNT_BANK, "Petty", AddAccount(ACCNT_BANK, "Main"));
    const char number[26] = "4711";
    account.SetBankNum(number, nobody);
    account.GetAttributeContainer().Set("Branch", "us", "North");
    ASSERT_EQ(account.Save(), Result::ok);
    const GlueColorTag color{1, 2, 3};
    account.SetColor(color);
    // The colour is set after Save and needs its own write, or the deletion would have no stored
    // colour to remember.
    ASSERT_TRUE(account.WriteToDisk());
    Gatekeep::GetThePermissionManager().SetUserMay(GetCurrentUserID(), account.GetRecNum(), false);
    ASSERT_TRUE(Delete(account.GetRecNum()));
    EXPECT_EQ(Rights(), "Main ");

    EXPECT_TRUE(EdListUndoLastEdit());
    Reopen();
    // Has to be found by its full name, since the account comes back under a new record number and
    // the old one no longer leads to it.
    CAccnt back(EdListStringToItem(list, "Main:Petty", 0, searchExact), featurePlain);
    EXPECT_GT(back.GetRecNum(), account.GetRecNum());
    EXPECT_STREQ(back.GetBankNum(), "4711");
    EXPECT_EQ(back.GetColor(), color);
    // The denial was given to the old record number and has to be carried over to the new one.
    EXPECT_FALSE(back.MayCurrentUserSeeRegister());
    EXPECT_NE(back.GetAttributeContainer().Find("Branch", "us"), nullptr);
    EXPECT_EQ(Rights(), "Main Main:Petty ");
}

TEST_F(UndoTest, BringsADeletedNameBackWithoutWhatOthersHaveDeletedSince) {
    CCustType club(0, featurePlain);
    club.SetName("Club", nobody);
    ASSERT_EQ(club.Save(), Result::ok);
    CName maja(0, featurePlain);
    maja.SetName("Maja", nobody);
    maja.SetCustType(club);
    ASSERT_EQ(maja.Save(), Result::ok);
    ASSERT_TRUE(EdListDoDelete(maja.GetList(), maja.GetView(), &maja, false, deleteNow));
    const OtherUser ben(path);
    // Without a WHERE this deletes all customer types, Club among them, while Maja's undo still
    // refers to it.
    EXPECT_OK(
        ben.database->Execute("UPDATE customer_types SET deleted = 1, change = (SELECT MAX(change) "
                              "+ 1 FROM customer_types)"));
    // Undo succeeds in spite of the missing type. The name returns with that field empty, and the
    // message tells the user that Club was lost.
    EXPECT_TRUE(EdListUndoLastEdit()) << LastMessage();
    EXPECT_NE(LastMessage().find("Club"), std::string::npos);
    const CName back(EdListStringToItem(maja.GetList(), "Maja", 0, searchExact), featurePlain);
    EXPECT_TRUE(back.IsValid() && back.GetCustType().IsNotValid());

    // An item can't do without its account.
    CAccnt sales = Make(ACCNT_INCOME, "Sales");
    ASSERT_EQ(sales.Save(), Result::ok);
    CItem work(0, featurePlain);
    work.SetType(ITEM_SERVICE);
    work.SetName("Work");
    EXPECT_EQ(work.SetPostAccnt(sales), Result::ok);
    ASSERT_EQ(work.Save(), Result::ok);
    ASSERT_TRUE(EdListDoDelete(work.GetList(), work.GetView(), &work, false, deleteNow));
    BenSets(ben, sales.GetRecNum(), "deleted = 1");
    // Here the missing reference is one that the item needs, so undo is refused as a whole, and
    // the message names both the account and the item.
    EXPECT_FALSE(EdListUndoLastEdit());
    EXPECT_NE(LastMessage().find("\"Sales\", which \"Work\" named"), std::string::npos)
        << LastMessage();
}

TEST_F(UndoTest, NeverDestroysWhatOthersDidSince) {
    const int rent = AddAccount(ACCNT_EXPENSE, "Rent"), fuel = AddAccount(ACCNT_EXPENSE, "Fuel");
    const OtherUser ben(path);
    Rename(rent, "Lease");
    // Ben gives Fuel the name that undo would need for Rent. Once he changes it back, the same
    // undo must work, so a refusal may not use it up.
    BenSets(ben, fuel, "name = 'Rent'");
    EXPECT_FALSE(EdListUndoLastEdit()) << "the old name is taken";
    EXPECT_NE(LastMessage(), "");
    BenSets(ben, fuel, "name = 'Fuel'");
    EXPECT_TRUE(EdListUndoLastEdit()) << "a refused undo can be tried again";
    EXPECT_EQ(Tree(list), "Fuel Rent ");

    Rename(rent, "Lease");
    // This time Ben changes the very account that was renamed, though a different field. Undo is
    // refused, whereas his earlier changes to another account stood in the way only while they
    // took the name.
    BenSets(ben, rent, "description = 'Office'");
    EXPECT_FALSE(EdListUndoLastEdit());
}

}  // namespace
