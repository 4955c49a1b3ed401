// What the engine tells, and the ways on which it reaches what a list answers.
#include "lists/small/el_cproj.h"
#include "lists/small/el_cterm.h"
#include "platform/extrapack/memorizable_filters.h"
#include "platform/hostframe/nudge.h"
#include "platform/hostframe/rights.h"
#include "platform/rollbook/list_cache.h"
#include "platform/rollbook/list_call.h"
#include "platform/rollbook/list_questions.h"
#include "platform/rollbook/list_window.h"
#include "platform/rollbook/lock_messages.h"
#include "platform/rollbook/moves.h"
#include "platform/rollbook/session.h"
#include "platform/rollbook/sql_elf_list.h"
#include "platform/rollbook/verify.h"
#include "tests/accounts/accounts.h"
#include "tests/lists/query_row.h"

using namespace OvEnumerations;

namespace {

// Writes down what it hears of a list: the kind, the name, and marks for new, foreign, and a
// changed inactive flag.
template <class Data = CNotifyDataEdListElement>
class Listener : CNotify<Data> {
  public:
    // Hears what is told from now on, so elements added before it was made do not show up. Without
    // a template argument it listens for CNotifyDataEdListElement.
    explicit Listener(const EdListTag* list) : m_list(list) {}
    // Empties what it returns, so each call gives what was heard since the last. A multiset shows
    // when something was told twice, but not in which order.
    std::multiset<std::string> Take() { return std::exchange(m_heard, {}); }

  private:
    void OnNotify(const Data* change) override {
        // Lists are compared by address, so changes of other lists are dropped, and so are those
        // that name no list.
        if (change->m_list != m_list) return;
        // A foreign change of kind 0 to Jet that also made it inactive gives "0Jet!~". A
        // notification without an element gives the bare number of its kind, as "0".
        m_heard.insert(std::to_string(change->m_kind) +
                       (change->m_element ? change->m_element->GetName() : "") +
                       (change->m_isNew ? "+" : "") + (change->m_isForeign ? "!" : "") +
                       (change->m_isHiddenChanged ? "~" : ""));
    }
    const EdListTag* m_list;
    std::multiset<std::string> m_heard;
};
using Heard = std::multiset<std::string>;

// Changes elements through the engine, through forms and windows or directly by SQL, and checks
// what listeners, forms and messages make of it. SQL goes past the engine, so such a test has to
// refresh, read the row again or reopen the file where the engine should learn of it. Some
// notifications wait until an operation is over; WhatWasSaid lets them go, which is why it stands
// before many checks.
class ProtocolTest : public AccountTest {
  protected:
    // Returns the record number of the new class, which goes to the top of the list if `parent` is
    // 0.
    static int AddClass(const char* name, int parent = 0) {
        CClass added(0, featurePlain);
        added.SetName(name, nobody);
        if (parent) added.SetParent(CClass(parent, featurePlain), nobody);
        EXPECT_EQ(added.Save(), Result::ok);
        return added.GetRecNum();
    }
    static EdListWindow& Open(EdListTag* list, int recNum = 0, short view = 0) {
        return *EdListPopup(list, view).CreateEdListPopup(recNum, nullptr);
    }
    static constexpr short typeField = 113, nameField = 136, parentField = 138;
    EdListTag* const accounts = GetAccntListPtr();
    EdListTag* const classes = GetProjListPtr();
};

TEST_F(ProtocolTest, APostingDoesNotGetInTheWayOfAnEdit) {
    CAccnt first(0, featurePlain);
    first.SetName("Till", nobody);
    ASSERT_EQ(first.Save(), Result::ok);
    // Both objects are loaded before either is written, so each holds a copy that the other's
    // write makes out of date.
    CAccnt renamed(first.GetRecNum(), featurePlain), postedTo(first.GetRecNum(), featurePlain);
    renamed.SetName("Drawer", nobody);
    const BalType five = BalType::FromUnits(5 * BalType::unitsPerWhole, 0);
    postedTo.KeepEndingBal(five, five);
    // Writes the balance as an internal field. Such a write must not count as an edit, or the save
    // of the new name below would be refused. That save in turn must not put back the old balance
    // from its copy.
    ASSERT_TRUE(postedTo.WriteToDisk(writeInternalFields));
    EXPECT_EQ(renamed.Save(), Result::ok);
    const CAccnt stored(first.GetRecNum(), featurePlain);
    EXPECT_STREQ(stored.GetName(), "Drawer");
    EXPECT_EQ(stored.GetEndingBal().GetUnits(), five.GetUnits());
}

TEST_F(ProtocolTest, ARepairReplacesALostRecord) {
    const int lost = AddClass("A"), part = AddClass("B", lost);
    // The row is deleted behind the engine's back, so the cache still holds it until it is told to
    // read the row again.
    ASSERT_TRUE(Db().Execute("DELETE FROM classes WHERE name = 'A'").Succeeded());
    classes->GetCache()->ReadRowAgain(lost);
    EXPECT_EQ(EdListVerify(classes, false), 2);
    // With true the errors are repaired, and none is left. The replacement takes the record number
    // of the lost class, so B, whose parent is still that number, has a whole above it again.
    EXPECT_EQ(EdListVerify(classes, true), 0);
    EXPECT_EQ(EdListGetFullName(CClass(part, featurePlain)), "Lost entry 1:B");
}

TEST_F(ProtocolTest, AnElementThatRefusesWhatWasTypedIsNotAdded) {
    CClass added(0, featurePlain);
    const CTerm unsaved(newRecNum, featurePlain);
    // What comes along with the typed name is a term that has never been saved, so the class
    // refuses it. The caller gets false, and a message says why.
    EdListAddNewMiscData below(&unsaved);
    char typed[] = "East";
    EXPECT_FALSE(added.SetupOrvaAdd(typed, 0, 0, &below));
    EXPECT_NE(LastMessage(), "");
}

TEST_F(ProtocolTest, PartsThatFollowTheirWholeAreToldOnce) {
    const int a = AddClass("A"), b = AddClass("B");
    // The tree is A beside B:C:D. Moving B below A also changes where C and D are, so all three
    // are told once. A itself is not changed and stays out.
    AddClass("D", AddClass("C", b));
    Listener heard(classes);
    Listener<CNotifyDataEdListElementForUI> shown(classes);
    ASSERT_TRUE(EdListDoMove(classes, 0, b, a));
    EXPECT_EQ(heard.Take(), (Heard{"0B", "0C", "0D"}));
    EXPECT_EQ(shown.Take(), (Heard{"0B", "0C", "0D"}));
    CClass top(a, featurePlain);
    // Making A inactive takes everything below it along, so this time all four are told, each with
    // the mark for a changed inactive flag.
    ASSERT_TRUE(EdListChangeActiveStatus(0, &top, 0, setInactive));
    EXPECT_EQ(heard.Take(), (Heard{"0A~", "0B~", "0C~", "0D~"}));
}

TEST_F(ProtocolTest, OtherUsersChangesAreToldOnceAndOwnOnesNotAgain) {
    const int air = Add("Air"), sea = Add("Sea");
    OtherUser ben(path);
    Listener heard(GetShipListPtr());
    Add("Own");
    EXPECT_EQ(heard.Take(), Heard{"0Own+"});
    // Air is changed twice, with a refresh between, and must still be told once in the end, with
    // its new name and the inactive flag together.
    ben.Change(air, "name = 'Jet'");
    EXPECT_OK(EdListRefreshList(GetShipListPtr()));
    ben.Change(air, "inactive = 1");
    ben.Change(sea, "deleted = 1");
    // Air, Sea and Own have the records 1 to 3, so Rail becomes 4. Its change number is higher
    // than all others, which is how a refresh tells a new row from those it already knows.
    ASSERT_TRUE(ben.database
                    ->Execute("INSERT INTO ship_methods (recnum, change, name)"
                              " SELECT 4, MAX(change) + 1, 'Rail' FROM ship_methods")
                    .Succeeded());
    EXPECT_OK(EdListRefreshList(GetShipListPtr()));
    EXPECT_EQ(heard.Take(), Heard{}) << "not in the middle of an operation";
    WhatWasSaid();
    // The deletion of Sea is heard as two kinds, 1 and 5. Own is missing, since it was told when
    // it was added.
    EXPECT_EQ(heard.Take(), (Heard{"0Jet!~", "1Sea!", "5Sea!", "0Rail+!"}));
    EdListRefreshLists();
    EXPECT_EQ(heard.Take(), Heard{});
}

TEST_F(ProtocolTest, ARollbackTakesOverNoChangeUnannounced) {
    // Runs `act` at the moment of a rollback. It is taken out before it is called, so it runs once
    // even if another rollback follows.
    struct Meanwhile : CNotify<DBMgr::CNotifyDataRolledBack> {
        void OnNotify(const DBMgr::CNotifyDataRolledBack*) override {
            if (act) std::exchange(act, nullptr)();
        }
        std::function<void()> act;
    } meanwhile;
    Reopen();
    const int air = Add("Air");
    OtherUser ben(path);
    Listener heard(GetShipListPtr());
    ben.Change(air, "name = 'Jet'");
    { const DBMgr::DMTransactionHelper rolledBack; }
    EdListRefreshLists();
    EXPECT_EQ(heard.Take(), Heard{"0Jet!"});
    {
        const DBMgr::DMTransactionHelper rolledBack;
        CShip ship(air, featurePlain);
        ship.SetName("Never", nobody);
        ASSERT_EQ(ship.Save(), Result::ok);
        // Ben writes while the rollback is being announced, the moment when his change could be
        // mistaken for part of what is undone. It must be heard as his, after the name that was
        // never kept.
        meanwhile.act = [&] { ben.Change(air, "name = 'Fly'"); };
    }
    EdListRefreshLists();
    EXPECT_EQ(heard.Take(), (Heard{"0Never", "0Fly!"}));
}

TEST_F(ProtocolTest, WindowsHearOnceOfWhatWasRolledBack) {
    Add("Air");
    Listener<CNotifyDataEdListElementForUI> shown(GetShipListPtr());
    {
        const DBMgr::DMTransactionHelper rolledBack;
        Add("Never");
    }
    WhatWasSaid();
    // The addition is told first, then a notification without an element, which speaks for the
    // whole list. It comes once, although the element is gone again.
    EXPECT_EQ(shown.Take(), (Heard{"0Never+", "0"}));
    // A window that is refreshed may start a transaction that comes to nothing.
    { const DBMgr::DMTransactionHelper rolledBack; }
    WhatWasSaid();
    EXPECT_EQ(shown.Take(), Heard{});
}

TEST_F(ProtocolTest, AccountFormFollowsItsRecordAlsoBackAgain) {
    const int rent = AddAccount(ACCNT_EXPENSE, "Rent");
    FormWinTag* form = EdListDoEdit(accounts, 0, rent);
    const auto rename = [&](const char* name) {
        CAccnt account(rent, featurePlain);
        account.SetName(name, nobody);
        ASSERT_EQ(account.Save(), Result::ok);
    };
    rename("Lease");
    EXPECT_EQ(form->Find(nameField)->GetText(), "Lease");
    // The data that the form keeps as its old state has to follow too, not just the field that is
    // shown.
    EXPECT_STREQ(EdListGetFormElement(form)->GetOldEditData()->GetName(), "Lease");
    {
        const DBMgr::DMTransactionHelper rolledBack;
        // The form hears of this name while the transaction is open, so it has to be led back to
        // the stored one after the rollback.
        rename("Never");
    }
    WhatWasSaid();
    EXPECT_EQ(form->Find(nameField)->GetText(), "Lease");

    // Nobody minds a notification that lacks something.
    for (const auto kind : {elementChanged, elementDeleted, elementMerged, elementMaintained}) {
        // Four kinds with three lists make twelve notifications, none with an element and some
        // without a list. The form must survive them and keep what it shows.
        for (EdListTag* list : {accounts, GetNameListPtr(), static_cast<EdListTag*>(nullptr)}) {
            CNotifyDataEdListElement{kind, list, nullptr}.NotifyAll();
        }
    }
    EXPECT_EQ(form->Find(nameField)->GetText(), "Lease");
}

TEST_F(ProtocolTest, PostingIsNoEdit) {
    const int bank = AddAccount(ACCNT_BANK, "Bank"), rent = AddAccount(ACCNT_EXPENSE, "Rent");
    Listener heard(accounts);
    Post(bank, rent, 5);
    // Both accounts are told as kind 6, and neither as kind 0, the kind that a saved edit has in
    // the other tests.
    EXPECT_EQ(heard.Take(), (Heard{"6Bank", "6Rent"}));
}

TEST_F(ProtocolTest, UseFillsTheFieldOfAnOpenForm) {
    EdListWindow& window = Open(accounts, AddAccount(ACCNT_BANK, "Main"));
    // With no form open there is no field to fill, so the command is refused with a message. The
    // same command works below, once a form is open.
    EXPECT_FALSE(window.DoCommand(menuUseFromPopup));
    EXPECT_TRUE(LastMessage().starts_with("Open a form"));
    FormWinTag* form = EdListDoEdit(accounts, ACCNT_BANK + 1, 0);
    form->Click(137);
    EXPECT_TRUE(window.DoCommand(menuUseFromPopup));
    EXPECT_EQ(form->Find(parentField)->GetText(), "Main");
}

TEST_F(ProtocolTest, AFieldTakesAndOffersWhatAnotherUserHasJustAdded) {
    AddAccount(ACCNT_BANK, "Checking");
    OtherUser ben(path);
    const auto addAsBen = [&](const std::string& name) {
        // Number and change are taken from the highest in the table, so the row looks like one
        // that another program has just added.
        EXPECT_OK(
            ben.database->Execute("INSERT INTO accounts (recnum, change, name, type)"
                                  " SELECT MAX(recnum) + 1, MAX(change) + 1, '" +
                                  name + "', " + std::to_string(ACCNT_BANK) + " FROM accounts"));
    };
    FormWinTag* form = EdListDoEdit(accounts, ACCNT_BANK + 1, 0);
    form->Click(137);
    addAsBen("Main");
    // No refresh comes between Ben's insert and the entry: the field itself has to look for new
    // accounts. The list of choices below has to do the same.
    EXPECT_EQ(form->Enter(parentField, "Main"), Result::ok) << LastMessage();
    addAsBen("Petty Cash");
    EXPECT_TRUE(form->Find(parentField)->GetChoices().Find("Petty Cash"));
}

TEST_F(ProtocolTest, AddsFromAFieldBelowTheTypedParent) {
    int deepest = AddAccount(ACCNT_EXPENSE, "a");
    // Each account goes below the one before it, which gives a:b:c:d:e, the deepest place that is
    // allowed.
    for (const char* name : {"b", "c", "d", "e"})
        deepest = AddAccount(ACCNT_EXPENSE, name, deepest);
    CAccnt added(0, featurePlain);
    const auto add = [&](const char* text) {
        person.clicks = {"&Yes"};
        return EdListMaybeAddNewItem(&added, accounts, 0, 0, nullptr, text, nullptr, nullptr);
    };
    // Stands for the person in the form that opens for the new account, and accepts it as it is.
    person.use = [](FormWinTag& form) { form.Click(buttonOK); };
    // This would be a sixth level. It is refused with a message that has one button, so nobody is
    // first asked whether to add an account that cannot be added.
    EXPECT_EQ(add("a:b:c:d:e:z"), 0);
    ASSERT_EQ(person.messages.size(), 1u) << "a warning, and no question before it";
    EXPECT_EQ(person.messages[0].buttons.size(), 1u);
    EXPECT_EQ(add("a:b:z"), 1);
    char name[256];
    EXPECT_STREQ(added.GetQualifiedName(name), "a:b:z");
    // The new account has the type of the parent that was typed before it.
    EXPECT_EQ(added.GetType(), ACCNT_EXPENSE);
}

TEST_F(ProtocolTest, AccountFormStartsAsItsCallerAndThePreferencesSay) {
    CAccnt model = Make(ACCNT_BANK, "");
    // The caller allows the form just one type. That holds for this account only: after Next the
    // choice is open again.
    model.SetLimitListToSizeOfOne(true);
    FormWinTag* form = EdListDoEdit(model);
    EXPECT_EQ(form->Find(typeField)->GetChoices().entries.size(), 1u);
    EXPECT_EQ(form->focus, nameField);
    ASSERT_TRUE(
        PrefsChange([](PrefsTag& prefs) { prefs.SetText("UseANumbers", "1"); }).Succeeded());
    form->Enter(nameField, "Main");
    ASSERT_TRUE(form->Click(buttonNext));
    EXPECT_GT(form->Find(typeField)->GetChoices().entries.size(), 1u);
    // The preference was changed while the form was open. It takes effect when Next starts a new
    // account, and the focus then goes to another field than the name.
    EXPECT_EQ(form->focus, 115);
}

TEST_F(ProtocolTest, TermsFormIsSetUpAnewAfterNext) {
    constexpr short name = 3801, dateDriven = 3803, dueDays = 3805;
    FormWinTag* form = EdListDoEdit(GetTermListPtr(), 0, 0);
    form->Enter(name, "On the first");
    form->Click(dateDriven);
    form->Enter(3814, "1");
    // Choosing the date driven kind turns off the field of the other kind. After Next the form has
    // to be back in its first state, with that field usable.
    EXPECT_FALSE(form->Find(dueDays)->enabled);
    form->Click(buttonNext);
    ASSERT_EQ(form->Find(name)->GetText(), "") << LastMessage();
    EXPECT_TRUE(form->Find(dueDays)->enabled);
    // A negative answer names the field to go to by its complement: ~3814 is -3815, and the
    // complement of that is 3814 again.
    EXPECT_EQ(form->Send(formFieldLeft, form->Find(dateDriven), KeyEvenInfoTag::tab), ~3814);

    // Disabled by hand here, to see that the form sets the state of its fields again when one gets
    // the focus.
    FormWinDisableObj(form, dueDays);
    form->Send(formFieldFocused, form->Find(name));
    EXPECT_TRUE(form->Find(dueDays)->enabled);
}

TEST_F(ProtocolTest, DuplicateOpensAFormWithTheCopy) {
    CShip ship(Add("Air"), featurePlain);
    ASSERT_TRUE(EdListDoDuplicate(ship));
    // The form opened last is the one with the copy. Its element is new, so nothing is stored
    // before the person presses OK.
    const CAbstractEdListElement* copy = EdListGetFormElement(FormWinGetOpen().back());
    EXPECT_TRUE(copy->IsNew());
    EXPECT_STREQ(copy->GetName(), "Air");
    CClass only(AddClass("A"), featurePlain);
    // Classes cannot be duplicated, and the answer says so.
    EXPECT_FALSE(EdListDoDuplicate(only));
}

TEST_F(ProtocolTest, ChartWindowFollowsRightsAndSaysWhenItCloses) {
    struct Nudge : CNotify<CNotifyNudgeHighlighter> {
        void OnNotify(const CNotifyNudgeHighlighter* told) override { event = told->m_event; }
        std::string event;
    } nudge;
    const int bank = AddAccount(ACCNT_BANK, "Bank");
    const int online = AddAccount(ACCNT_BANK, "Online");
    EXPECT_OK(Db().Execute("UPDATE accounts SET online = 1 WHERE name = 'Online'"));
    // The flag was set by SQL, so the file is opened again to have the list load it.
    Reopen();
    EdListWindow& window = Open(accounts);
    EXPECT_EQ(window.GetPicture(bank, {"", 4}), nullptr);
    EXPECT_NE(window.GetPicture(online, {"", 4}), nullptr);
    EXPECT_FALSE(window.m_needsDrawing);
    // A change of rights may alter what the window can show, so it has to be drawn again.
    CNotify<CNotifyDataPasswordLevelChange>::NotifyAll({});
    EXPECT_TRUE(window.m_needsDrawing);
    EdListCloseWindow(&window);
    EXPECT_EQ(nudge.event, "ChartOfAccountsClosed");
    // The window is closed by now. It must no longer be listening, or this would reach an object
    // that is gone.
    CNotify<CNotifyDataPasswordLevelChange>::NotifyAll({});
}

TEST_F(ProtocolTest, LockOfAWholeListIsNamedAsSuch) {
    // Not kept in a variable: the message waits in the engine from its construction on and is
    // shown when its turn comes.
    new DelayedEdListInUseMsg("Ben", accounts, DelayedEdListInUseMsg::wholeList);
    EXPECT_EQ(LastMessage(),
              "Ben is working on the Chart of Accounts. You can go on when Ben is done.");
}

TEST_F(ProtocolTest, AnswersQuestionsAboutAnElement) {
    const int main = AddAccount(ACCNT_EXPENSE, "Main");
    const CAccnt part(AddAccount(ACCNT_EXPENSE, "Part", main), featurePlain);
    EXPECT_EQ(EdListGetFullName(part), "Main:Part");
    EXPECT_EQ(EdListGetElementText(part), "Part\tExpense\t");
    EXPECT_EQ(EdListGetDropDownCells(part), (std::vector<std::string>{"Part", "Expense"}));
    EXPECT_EQ(EdListGetDropDownWidths(accounts, 0).stops, (std::vector{200, 300}));
    EXPECT_EQ(EdListNewContextInfo(part)->fullName, "Main:Part");
    const EdListRecordPlace place = EdListGetRecordPlace(accounts, part.GetDiskDataPtr());
    // Part is found in the view of its type, which is the type's number plus one, one level deep,
    // below Main and not hidden. All of this is read from the disk data alone.
    EXPECT_EQ(std::tuple(place.view, place.subLevel, place.parent, place.isHidden),
              std::tuple(ACCNT_EXPENSE + 1, 1, main, false));
}

TEST_F(ProtocolTest, AnswersQuestionsAboutAViewAndATypeName) {
    const EdListWindow& window = Open(accounts);
    EXPECT_EQ(window.GetLook().description, 40);
    AddAccount(ACCNT_EXPENSE, "Rent");
    EXPECT_EQ(window.GetLook().description, 41);
    EXPECT_EQ(window.GetLook().payrollOption, 3000);
    const auto ofCell = EdListGetDropDownWidths(accounts, 0, DropDownOf::cell);
    EXPECT_EQ(std::tuple(ofCell.whole, ofCell.stops.size(), ofCell.option),
              std::tuple(312, 2u, 18));
    // The second type stands for a group of types: a bank account belongs to it, an expense
    // account does not.
    EXPECT_TRUE(EdListTypesMatch(accounts, ACCNT_BANK, ACCNT_TAKES_TRANSFERS));
    EXPECT_FALSE(EdListTypesMatch(accounts, ACCNT_EXPENSE, ACCNT_TAKES_TRANSFERS));

    FormWinTag* form = EdListDoEdit(accounts, ACCNT_BANK + 1, 0);
    // The type is found by its name whatever the case of its letters. The form was opened for a
    // bank account, so this really changes it.
    EdListSetFormType(form, "eXpense");
    EXPECT_EQ(form->Find(typeField)->GetText(), "Expense");
    form->Enter(nameField, "Fuel");
    form->Click(buttonOK);
    EXPECT_EQ(CAccnt(EdListStringToItem(accounts, "Fuel", 0, searchExact), featurePlain).GetType(),
              ACCNT_EXPENSE);
}

// Has the shipping methods answer some messages otherwise while it lives.
class OtherAnswers {
  public:
    using Answer = std::function<std::int64_t(const ListMessage&)>;
    // A second list with the description of the shipping methods but its own cache, loaded from
    // the same open file.
    OtherAnswers() : list(Describe()) { EXPECT_OK(list.LoadCache(File())); }
    // The answers are shared by all objects of this class, so they are cleared here. Otherwise
    // those of one test would still be given in the next.
    ~OtherAnswers() { answers.clear(); }

    // Static, because the procedure below captures nothing and could not reach an object. Only one
    // OtherAnswers should therefore live at a time.
    static inline std::map<EdProcMsgType, Answer> answers;
    EdListTag list;

  private:
    static IDBManager& File() { return *DBMgr::DBManager::GetActiveFileMgr(); }
    static ListDescription Describe() {
        ListDescription description = GetShipListPtr()->m_description;
        description.procedure = [](EdListTag* list, short view, EdProcMsgType message,
                                   std::int64_t a, std::int64_t b, std::int64_t c) {
            // Messages without an answer of their own go on to the real list, so a test states
            // only what should be different.
            return answers.contains(message)
                       ? answers[message]({list, view, message, a, b, c})
                       : GetShipListPtr()->SendUnchecked(message, view, a, b, c);
        };
        return description;
    }
};

TEST_F(ProtocolTest, AListHasASayInWhatIsAddedFromAField) {
    OtherAnswers other;
    short viewOfForm = 0;
    other.answers[ELMSG_OPEN_EDIT_FORM] = [&](const ListMessage& call) {
        viewOfForm = call.view;
        return 0;
    };
    const auto add = [&](const char* name, int chosenView, bool needsMore) {
        // Captured by value, since the answer stays in the map after this call has returned.
        other.answers[ELMSG_GET_ELEMENT_VIEW] = [=](const auto&) { return chosenView; };
        other.answers[ELMSG_FIND_TYPED_NAME] = [=](const auto&) { return needsMore; };
        person.clicks = {"&Yes"};
        CShip added(0, featurePlain);
        return EdListMaybeAddNewItem(&added, &other.list, 0, 0, nullptr, name, nullptr, nullptr);
    };
    // A chosen view of -1 cancels, and a name that needs more is refused with a message. In the
    // third case the form is asked for in the chosen view 2, and the element is added. So Air is
    // the one name in the list at the end.
    EXPECT_EQ(add("Cancelled", -1, false), 0);
    EXPECT_EQ(add("Rail", 0, true), 0);
    EXPECT_EQ(LastMessage(), "\"Rail\" needs more than a name, so it can't be added from here.");
    EXPECT_EQ(add("Air", 2, false), 1);
    EXPECT_EQ(viewOfForm, 2);
    EXPECT_EQ(Names(GetShipListPtr()), "Air");
}

TEST_F(ProtocolTest, AListMayFillAFilteredListByAQuery) {
    struct Query : SQLElfList {
        Query(ElfListType* served, bool succeeds) : SQLElfList(served), works(succeeds) {}
        bool PopulateRowsForDropDown() override {
            // 99 is the number of no shipping method. If it is in the result, it came from this
            // query; if the query fails, it must be gone again.
            m_served->m_elements.push_back(99);
            return works;
        }
        bool works;
    };
    const int air = Add("Air");
    CShip sea(Add("Sea"), featurePlain);
    // Sea is hidden, so the ordinary way of filling gives Air alone. This shows that the filter is
    // applied when the query fails.
    ASSERT_TRUE(EdListDoHideWithQuestion(0, &sea));
    OtherAnswers other;
    for (const bool works : {true, false}) {
        other.answers[ELMSG_NEW_SQL_ELF_LIST] = [=](const ListMessage& call) {
            // Converted to the base class before it becomes a plain number, because the engine
            // reads it back as a pointer to SQLElfList.
            return ListData(static_cast<SQLElfList*>(new Query(call.FilteredList(), works)));
        };
        ElfListType active(&other.list, 0,
                           CreateMemFilterBag(GetShipListPtr(), 0, true)->CreateFilterBag());
        FillElfListElements(active);
        EXPECT_EQ(active.m_elements, std::vector{works ? 99 : air});
    }
}

TEST_F(ProtocolTest, WhatWaitsIsDoneBeforeTheCompanyCloses) {
    struct Rename : AppMsg {
        void ProcessMsg() override {
            // Record 1 is Air in this company but Sea in the one created below. If the message ran
            // too late, it would rename the wrong one.
            CShip first(1, featurePlain);
            first.SetName("Renamed", nobody);
            EXPECT_EQ(first.Save(), Result::ok);
        }
    };
    Add("Air");
    // Waits from here on. Creating the other company closes this one, and that must first let the
    // message do its work.
    new Rename;
    EXPECT_OK(CreateCompany(folder / "other.orv", "Ann"));
    Add("Sea");
    WhatWasSaid();
    EXPECT_EQ(Names(GetShipListPtr()), "Sea");
    Reopen();
    EXPECT_EQ(Names(GetShipListPtr()), "Renamed");
}

TEST_F(ProtocolTest, VerifiesAccountsThroughTheirQuery) {
    for (const char* name : {"A", "B", "C", "D"}) AddAccount(ACCNT_EXPENSE, name);
    const int b = EdListStringToItem(accounts, "B", 0, searchExact);
    CAccnt account(b, featurePlain);
    // No verification has been started, so there is no query to take a record from.
    EXPECT_EQ(account.GetElementFromDQE().GetMessage(), "No more records found");
    EXPECT_EQ(EdListVerify(accounts, false), 0);

    // The accounts have the numbers b - 1 to b + 2. C, which is b + 1, now has no row, and D has a
    // type that does not fit.
    EXPECT_OK(Db().Execute(
        "DELETE FROM accounts WHERE name = 'C'; UPDATE accounts SET type = 30 WHERE name = 'D'"));
    account.VerifyStart(false);
    account.SetRecNum(b + 1);
    EXPECT_EQ(account.GetElementFromDQE().GetMessage(), "No such record ID");
    // Looking for C has moved the cursor on to the next row there is, that of D.
    EXPECT_EQ(EdListGetCursor(accounts)->GetRecNum(), b + 2);
    // B lies behind the cursor, so the query runs to its end. The next request starts it again,
    // and then B is found, found a second time, and A is found before it.
    account.SetRecNum(b);
    EXPECT_EQ(account.GetElementFromDQE().GetMessage(), "No more records found");
    for (const int recNum : {b, b, b - 1}) {
        account.SetRecNum(recNum);
        EXPECT_TRUE(account.GetElementFromDQE().Succeeded()) << recNum;
        EXPECT_TRUE(account.HasDiskData());
    }
    EXPECT_STREQ(account.GetName(), "A");
    EXPECT_EQ(EdListVerify(accounts, false), 2);
}

TEST_F(ProtocolTest, RepairDropsAttributesThatAreNotValid) {
    CShip ship(Add("Air"), featurePlain);
    ship.GetAttributeContainer().Set("Zone", "us", "North");
    ASSERT_TRUE(ship.WriteToDisk());
    // SQL puts in a control character that is not valid in a value. Verifying without repair
    // leaves the row where it is; only the repair removes it.
    EXPECT_OK(Db().Execute("UPDATE element_attributes SET value = char(1)"));
    const auto isKept = [] { return Db().Prepare("SELECT 1 FROM element_attributes").Next(); };
    EdListVerify(GetShipListPtr(), false);
    EXPECT_TRUE(isKept());
    EdListVerify(GetShipListPtr(), true);
    EXPECT_FALSE(isKept());
}

TEST_F(ProtocolTest, RowKeepsWhenTheFileLastWroteTheAccount) {
    const int a = AddAccount(ACCNT_EXPENSE, "A"), b = AddAccount(ACCNT_EXPENSE, "B");
    const auto timeOf = [](int recNum) {
        return CAccnt(recNum, featurePlain).GetInternalDbModTimeStamp();
    };
    EXPECT_NEAR(timeOf(a), GetOVSystemTime(), 60);
    // Changes both rows in the file, while the list still holds the old times. The first update
    // takes over the time of A alone, the second those of the whole list.
    EXPECT_OK(Db().Execute("UPDATE accounts SET modified = 1000"));
    EXPECT_TRUE(CAccnt().UpdateListElementWithInternalDbModTime(a));
    EXPECT_EQ(timeOf(a), 1000);
    EXPECT_NE(timeOf(b), 1000);
    EXPECT_TRUE(CAccnt::UpdateListWithInternalDbModTime());
    EXPECT_EQ(timeOf(b), 1000);
    // After reopening, the time comes from the file and not from what the updates left in memory.
    Reopen();
    EXPECT_EQ(timeOf(b), 1000);
}

TEST_F(ProtocolTest, FillsARowFromTheDataLayersQuery) {
    QueryRow row;
    const int a = AddAccount(ACCNT_EXPENSE, "A");
    AddAccount(ACCNT_EXPENSE, "B");
    // The keys are column numbers of the query. The type arrives increased by 32 and has to be
    // reduced again, and "12.50" becomes 1,250,000 units, at 100,000 to the whole.
    row.values = {{0, std::to_string(a)},
                  {6, "7"},
                  {7, "12.50"},
                  {10, "1"},
                  {14, "Z"},
                  {20, std::to_string(32 + ACCNT_EXPENSE)},
                  {22, "4711"}};
    ASSERT_TRUE(CAccnt::PopulateCacheForRecord(row).Succeeded());
    const CAccnt account(a, featurePlain);
    // The row has renamed A to Z in the list, which must then be sorted again, so that Z comes
    // after B.
    EXPECT_TRUE(Names(accounts).ends_with("B Z"));
    EXPECT_EQ(account.GetType(), ACCNT_EXPENSE);
    EXPECT_EQ(account.GetEndingBal().GetUnits(), 1'250'000);
    EXPECT_EQ(account.GetColor().red, 7);
    EXPECT_STREQ(account.GetBankNum(), "4711");
    EXPECT_TRUE(account.GetIsHidden());
    // The record was filled from the row alone, without reading the disk data, and has to say so.
    EXPECT_FALSE(account.HasDiskData());
}

}  // namespace
