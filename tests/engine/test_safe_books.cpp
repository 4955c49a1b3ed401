// Where the engine's rules meet those of accounts, currencies and sales tax codes.
#include <optional>

#include "lists/small/el_csalestaxcode.h"
#include "platform/entrymill/whole_transaction.h"
#include "platform/hostframe/modes.h"
#include "platform/rollbook/edit_form.h"
#include "platform/rollbook/list_locks.h"
#include "platform/rollbook/refusals.h"
#include "platform/rollbook/verify.h"
#include "tests/accounts/accounts.h"
#include "tests/engine/every_list.h"

using namespace OvEnumerations;

// Adds two things to the account fixture: a way to set a preference by name, and a return to the
// unserved mode after tests that switch server mode on.
class SafeBooksTest : public AccountTest {
  protected:
    // Runs even when an ASSERT has left the test body early, so a test may call
    // SetServerMode(true) without undoing it, and the tests after it still start unserved.
    ~SafeBooksTest() override { SetServerMode(false); }

    // Writes the number as text through PrefsChange, so the usual checks of preferences apply. The
    // number need not name a record: a plain switch such as SalesTaxEnabled gets 1 the same way.
    static void Prefer(const char* name, int recNum) {
        EXPECT_OK(PrefsChange(
            [&](PrefsTag& preferences) { preferences.SetText(name, std::to_string(recNum)); }));
    }
};

// Ben's row goes straight into the database, past this user's copy of the preferences. The refused
// change must drop its own value and still let Ben's come through, which is why both are read
// afterwards.
TEST_F(SafeBooksTest, ARefusedPreferenceLeavesThoseOfOthersAlone) {
    const int bank = AddAccount(ACCNT_BANK, "Bank");
    OtherUser ben(path);
    EXPECT_OK(ben.database->Execute("INSERT INTO preferences VALUES ('CheckingAccnt', '" +
                                    std::to_string(bank) + "')"));
    // The test has added a single account, so 99 names none and the change is refused before
    // anything of it is kept.
    EXPECT_TRUE(PrefsChange([](PrefsTag& all) { all.SetText("PrePaymentAccnt", "99"); }).Failed());
    EXPECT_EQ(PrefGetPrefHandleRef()->GetPrePaymentAccnt().GetRecNum(), 0);
    EXPECT_EQ(PrefGetPrefHandleRef()->GetCheckingAccnt().GetRecNum(), bank);
}

// Here the value itself is acceptable and the refusal comes only at the commit. What PrefsChange
// had already set by then has to be taken back, without taking back Ben's row as well.
TEST_F(SafeBooksTest, APreferenceThatCannotBeCommittedLeavesThoseOfOthersAlone) {
    struct Refuser : Approve<DBMgr::ApproveDataCommit> {
        void OnApprove(Util::Status& status, const DBMgr::ApproveDataCommit*) override {
            status = Util::Status(Result::fail, "Not now.");
        }
    };
    OtherUser ben(path);
    EXPECT_OK(ben.database->Execute("INSERT INTO preferences VALUES ('EnhancedPricing', '1')"));
    {
        // Nothing is passed to PrefsChange, because the refuser takes part merely by existing. The
        // block ends its life before the checks, so they read the preferences with nobody
        // refusing.
        const Refuser refuser;
        EXPECT_TRUE(PrefsChange([](PrefsTag& all) { all.SetUoMFeature(2); }).Failed());
    }
    EXPECT_EQ(PrefGetPrefHandleRef()->GetUoMFeature(), 0);
    EXPECT_TRUE(PrefGetPrefHandleRef()->GetEnhancedPricing());
}

// Three refusals are compared with the general text: an entry without a telling name, an account
// that Ben holds, and a change that fails although nobody else holds the entry.
TEST_F(SafeBooksTest, OnlyTheEntryThatIsInTheWayIsNamed) {
    const int cash = AddAccount(ACCNT_BANK, "Cash"), till = AddAccount(ACCNT_BANK, "Till");
    const int itemSite = AddTo(EL_ITEM_SITE);
    OtherUser ben(path);
    // Ben takes the write lock first, so the attempt on the same entry must fail, and
    // ExplainRefusedLock then words that latest failure. Ben keeps the lock after the lambda
    // returns, so each call needs an entry that he doesn't hold yet.
    const auto getReason = [&](EdListTypeType type, int recNum) {
        EXPECT_TRUE(ben.locks->Acquire({DBMgr::LockKind::write, type, recNum}, nullptr));
        const auto element = EdListInstantiateClass(EdListTypeToList(type), recNum, featurePlain);
        EXPECT_FALSE(element->AcquireWriteLock());
        return ExplainRefusedLock().GetMessage();
    };
    const std::string general = Refuse(Refusal::locked).GetMessage();
    // Its name is made of two record numbers.
    EXPECT_EQ(getReason(EL_ITEM_SITE, itemSite), general);
    EXPECT_NE(getReason(EL_ACCNT, cash).find("\"Cash\""), std::string::npos);
    // A served program has to lock what it changes.
    SetServerMode(true);
    // Ben has locked Cash but not Till, so this fails only for want of a lock of one's own. The
    // explanation must fall back to the general text and not repeat the name "Cash" from the
    // refusal before.
    EXPECT_EQ(CAccnt(till, featurePlain).SetName("Box", nobody), ListResult::noWriteLock);
    EXPECT_EQ(ExplainRefusedLock().GetMessage(), general);
}

// The account is unused when the question appears and used when it is answered. The check
// therefore has to be made again after the answer, or the posting of 500 would be left with a
// deleted account.
TEST_F(SafeBooksTest, AnAccountThatGetsATransactionDuringTheQuestionStays) {
    CAccnt account(AddAccount(ACCNT_BANK, "A"), featurePlain);
    const int other = AddAccount(ACCNT_BANK, "B");
    SlowPerson ann;
    ann.clicks = {"&Yes"};
    ann.meanwhile = [&] { Post(other, account.GetRecNum(), 500); };
    EXPECT_FALSE(EdListDoDelete(GetAccntListPtr(), 0, &account, true, deleteNow));
    EXPECT_EQ(ann.messages.back().text, "\"A\" can't be deleted because it is in use.");
    EXPECT_FALSE(account.DeleteElement(true)) << "whatever was asked before";
    // Marking the object succeeds because it changes nothing in the file. The write is what has to
    // refuse, so code that skips DeleteElement meets the same rule.
    ASSERT_EQ(account.SetDeleted(true), Result::ok);
    EXPECT_FALSE(account.WriteToDisk());
    Audit();
}

// A name can be free when the rules look and taken when the entry is written. The approver runs in
// that gap and lets Ben give the name to his entry there.
TEST_F(SafeBooksTest, TwoUsersWhoSaveAtOnceDontTakeOneName) {
    OtherUser ben(path);
    // When all rules have judged Ann's change.
    struct LastMoment : Approve<ApproveDataEdListElement> {
        std::function<void()> act;
        void OnApprove(Util::Status&, const ApproveDataEdListElement*) override {
            // The function is emptied before it is called, so a further approval can't run it
            // twice. That also lets the test see, by its being empty, that the gap was really
            // reached.
            if (act) std::exchange(act, nullptr)();
        }
    } lastMoment;
    for (const EdListTypeType type : {EL_SHIP, EL_CLASS, EL_NAME, EL_ACCNT}) {
        const int other = AddTo(type);
        const auto element = MakeFor(type);
        const std::string name = element->GetName();
        lastMoment.act = [&] { ChangeAs(ben, element->GetList(), other, "name = '" + name + "'"); };
        EXPECT_TRUE(Result::Failed(element->Save())) << type;
        EXPECT_FALSE(lastMoment.act);
        element->SetName((name + "2").c_str(), nobody);
        // The element whose save has failed must remain usable: with a \"2\" added to the name,
        // the same object is saved without being made anew.
        EXPECT_EQ(element->Save(), Result::ok) << type << Element::LastFailure();
    }
}

// Each list is tried twice: in a transaction that is new, and in a change to one that is already
// stored. The reference is set while the entry still exists, so only the recording or saving can
// notice the deletion.
TEST_F(SafeBooksTest, NoTransactionBeginsToNameWhatAnotherUserHasDeleted) {
    OtherUser ben(path);
    TransTag stored;
    ASSERT_OK(stored.Record());
    for (const EdListTypeType type : {EL_ACCNT, EL_CLASS, EL_ITEM, EL_TERM}) {
        const int deleted = AddTo(type);
        EdListTag* list = EdListTypeToList(type);
        // The name is read before Ben deletes the entry. The text starts inside the quotation, so
        // what is searched for is the name, the closing quote and the words after it.
        const std::string refusal =
            std::string(EdListInstantiateClass(list, deleted, featurePlain)->GetName()) +
            "\" has been deleted";
        TransTag trans;
        TargType& line = trans.lines.emplace_back();
        if (type == EL_ACCNT) line.SetAccnt(ElementRef(type, deleted));
        if (type == EL_CLASS) line.SetClass(ElementRef(type, deleted));
        if (type == EL_ITEM) line.SetItem(ElementRef(type, deleted));
        if (type == EL_TERM) trans.master.SetTerms(ElementRef(type, deleted));
        ChangeAs(ben, list, deleted, "deleted = 1");
        EXPECT_NE(trans.Record().GetMessage().find(refusal), std::string::npos) << type;
        trans.master = stored.master;
        // For the three lists that a line refers to, the terms are cleared so that they can't be
        // the cause of a refusal. Only for EL_TERM does the master carry the deleted entry, and
        // then it is the master that gets saved, not the line.
        trans.master.SetTerms(ElementRef(EL_TERM, type == EL_TERM ? deleted : 0));
        line.SetMaster(stored.master);
        const Util::Status changed = type == EL_TERM ? trans.master.Save() : line.Save();
        EXPECT_NE(changed.GetMessage().find(refusal), std::string::npos) << type;
    }
    TransTag lost;
    // This account has never existed, so there is no name to give and the message has to show the
    // number instead.
    lost.lines.front().SetAccnt(ElementRef(EL_ACCNT, 999));
    EXPECT_NE(lost.Record().GetMessage().find("#999"), std::string::npos);
    // The one transaction with its one line is the one recorded at the start. Every refused
    // attempt must have left neither a master nor a line behind.
    EXPECT_EQ(Count("transactions"), 1);
    EXPECT_EQ(Count("transaction_lines"), 1);
}

// Older versions could delete an account that has transactions.
TEST_F(SafeBooksTest, WhatIsPostedToADeletedAccountCanBeTakenAwayPieceByPiece) {
    const int deleted = AddAccount(ACCNT_BANK, "A"), other = AddAccount(ACCNT_BANK, "B");
    Post(deleted, other, 5);
    Post(deleted, other, 7);
    Post(deleted, other, 9);
    EXPECT_OK(Db().Execute("UPDATE accounts SET deleted = 1 WHERE name = 'A'"));
    Reopen();
    MasterType posted;
    ASSERT_TRUE(posted.Read(1));
    EXPECT_OK(posted.Delete());
    const int added = AddAccount(ACCNT_BANK, "C");
    // The callback sets the account on each line it is given, but its result decides whether the
    // change is kept. Only the line of transaction 2 is, so that of transaction 3 stays with the
    // deleted account.
    EXPECT_OK(ChangeTargs(ElementRef(EL_ACCNT, deleted), [&](TargType& line) {
        line.SetAccnt(ElementRef(EL_ACCNT, added));
        return line.GetMasterRecNum() == 2;
    }));
    // Posting took 7 from the deleted account in transaction 2, and that now counts for C. B had
    // received 5 + 7 + 9 = 21 and has lost the 5 of the deleted transaction, which leaves 16.
    EXPECT_EQ(Balance(added), -7);
    EXPECT_EQ(Balance(other), 16);
}

// A reference that was valid when it was stored may outlive its entry. Without this, a mere change
// of memo would be refused once somebody had deleted the class.
TEST_F(SafeBooksTest, ATransactionKeepsWhatIsDeletedAllTheSame) {
    const int level = AddTo(EL_PRICE_LEVEL), shop = AddTo(EL_CLASS);
    TransTag trans;
    TargType& line = trans.lines.emplace_back();
    line.SetPriceLevel(ElementRef(EL_PRICE_LEVEL, level));
    line.SetClass(ElementRef(EL_CLASS, shop));
    ASSERT_OK(trans.Record());
    OtherUser ben(path);
    ChangeAs(ben, EdListTypeToList(EL_PRICE_LEVEL), level, "deleted = 1");
    ChangeAs(ben, EdListTypeToList(EL_CLASS), shop, "deleted = 1");
    line.SetStrMemo("Changed");
    EXPECT_OK(line.Save());
    // The class is cleared before the whole transaction is recorded again, which leaves the
    // deleted price level as the only reference in question.
    line.SetClass(ElementRef(EL_CLASS));
    EXPECT_OK(trans.Record()) << "transactions don't keep a price level from being deleted";
}

// This user has the posting in hand when Ben moves its line to an account this user has never
// loaded. Deleting the posting must correct the balance of the account the line has now, not of
// the one it had when it was made.
TEST_F(SafeBooksTest, BalancesFollowInAnAccountThatAnotherUserHasJustAdded) {
    const int bank = AddAccount(ACCNT_BANK, "Bank"), other = AddAccount(ACCNT_BANK, "Other");
    Post(other, bank, 40);
    MasterType posted;
    ASSERT_TRUE(posted.Read(1));
    OtherUser ben(path);
    const std::string added = std::to_string(other + 1), former = std::to_string(bank);
    // The row is copied by way of a temporary table because its number and name have to differ
    // before it goes back into accounts. The copy brings the balance of 40 with it, matching the
    // line that moves too.
    EXPECT_OK(ben.database->Execute(
        "CREATE TEMP TABLE added AS SELECT * FROM accounts WHERE recnum = " + former +
        "; UPDATE added SET recnum = " + added +
        ", name = 'Added';"
        " INSERT INTO accounts SELECT * FROM added; UPDATE transaction_lines SET account_id = " +
        added + " WHERE account_id = " + former));
    ChangeAs(ben, GetAccntListPtr(), other + 1, "inactive = 0");
    // The line has left the former account, so its balance has to become 0. Deleting the posting
    // then takes 40 from the added account, 40 - 40 = 0, and must leave this one alone.
    PostAs(ben, GetAccntListPtr(), bank, "balance = 0, balance_home = 0");
    EXPECT_OK(posted.Delete());
    EXPECT_EQ(Balance(other + 1), 0);
    Audit();
}

// One balance of this size is accepted, but a second of the same sign is refused, so it is the sum
// of both that goes too far. With the opposite sign they cancel out, and the same object can be
// saved after its refusal.
TEST_F(SafeBooksTest, ABalanceThatWouldOverflowIsRefused) {
    constexpr std::int64_t huge = 50'000'000'000'000;
    AddAccount(ACCNT_BANK, "A", 0, huge);
    CAccnt second = Make(ACCNT_BANK, "B");
    second.SetBalance(Dollars(huge), nobody);
    const ResultCode result = second.Save();
    EXPECT_NE(TextOf(result, second).find("too large"), std::string::npos);
    second.SetBalance(Dollars(-huge), nobody);
    EXPECT_EQ(second.Save(), Result::ok);
    Audit();
}

// A balance that isn't valid can't be corrected by adding to it, so the posting must lead to a
// fresh sum. The account had 7 and gets 5, which makes 12, the other has -5, and together they are
// 7 again.
TEST_F(SafeBooksTest, ABalanceThatHasOverflowedRecoversWithTheNextPosting) {
    const int bank = AddAccount(ACCNT_BANK, "A", 0, 7), other = AddAccount(ACCNT_BANK, "B");
    EXPECT_OK(
        Db().Execute("UPDATE accounts SET balance = NULL, balance_form = 4, balance_home = NULL,"
                     " balance_home_form = 4 WHERE name = 'A'"));
    Reopen();
    ASSERT_FALSE(ValidateAmount(CAccnt(bank, featurePlain).GetEndingBal()));
    Post(other, bank, 5);
    EXPECT_EQ(Balance(bank) + Balance(other), 7);
    Audit();
}

TEST_F(SafeBooksTest, APurgeFailsWholeForWhatIsNotNeededAndCannotBeDeleted) {
    // Its deletion always fails, while its use can be switched. This separates an entry that a
    // purge passes over from one that it tries to delete and can't.
    struct Stubborn : CShip {
        using CShip::CShip;
        bool InUse(unsigned char) override { return isUsed; }
        bool Delete() override { return Succeeded({Result::fail, "It is stuck."}); }
        bool isUsed = false;
    } stubborn(Add("Air"), featurePlain);
    CShip unused(Add("Sea"), featurePlain);
    // The order matters. In the first round nothing is in use, the failure undoes the deletion of
    // \"Sea\" too, and both names remain for the second. There \"Air\" is in use and passed over,
    // so the commit succeeds and only \"Sea\" goes.
    for (const bool isUsed : {false, true}) {
        stubborn.isUsed = isUsed;
        DBMgr::DMTransactionHelper purge;
        EdListPurgeElement(unused);
        EdListPurgeElement(stubborn);
        EXPECT_EQ(purge.Commit().GetMessage(), isUsed ? "" : "It is stuck.");
        EXPECT_EQ(Names(GetShipListPtr()), isUsed ? "Air" : "Air Sea");
    }
}

// Nine entries make the difference visible: a purge that went on after the failure would log an
// error for each of them, where at most two lines are allowed.
TEST_F(SafeBooksTest, APurgeStopsAtItsFirstFailure) {
    for (const auto& [type, table] : {std::pair{EL_ACCNT, "accounts"}, {EL_UNIT, "units"}}) {
        for (int number = 0; number < 9; ++number) AddTo(type);
        const std::string before = Names(EdListTypeToList(type));
        // In SQLite, RAISE(ROLLBACK) ends the whole transaction and not just the statement.
        // Whatever a purge still wrote after that would no longer be undone together with the
        // rest.
        EXPECT_OK(Db().Execute(std::string("CREATE TRIGGER broken BEFORE UPDATE ON ") + table +
                               " BEGIN SELECT RAISE(ROLLBACK, 'The disk is full.'); END"));
        std::string log;
        // The handler that was there before is kept and put back after the purge, since this one
        // refers to a string that lives only for one round of the loop.
        const auto handler = Util::Ops::SetLogHandler([&](int level, int, const std::string& line) {
            if (level >= Util::Ops::error) log += line + "\n";
        });
        EXPECT_FALSE(EdListPurge({type}));
        Util::Ops::SetLogHandler(handler);
        EXPECT_LE(std::ranges::count(log, '\n'), 2) << log;
        EXPECT_TRUE(Said("disk is full"));
        EXPECT_EQ(Names(EdListTypeToList(type)), before);
        Mend();
    }
}

TEST_F(SafeBooksTest, APersonStopsAPurgeAndAVerification) {
    for (int number = 0; number < 3; ++number) AddTo(EL_ACCNT);
    const std::string before = Names(GetAccntListPtr());
    for (const bool whileDeleting : {false, true}) {
        // False stops the work, and a call without progress lets it go on. The first round stops
        // once one step is done, the second only past the middle: of 8 steps, 4 may pass and the
        // fifth stops it. Even then all names must be back.
        person.watch = [&](const ScreenProgress* work) {
            return !work || work->done <= (whileDeleting ? work->total / 2 : 0);
        };
        EXPECT_FALSE(EdListPurge({EL_ACCNT}));
        EXPECT_TRUE(Said("You have stopped this")) << LastMessage();
        EXPECT_EQ(Names(GetAccntListPtr()), before);
    }
    person.watch = [](const ScreenProgress* work) { return !work || work->done == 0; };
    EXPECT_EQ(EdListVerify(GetAccntListPtr(), false), verifyStopped);
}

// All three balances are made wrong and only \"Cash\" can't be written. The repair has to go on
// past it, report 1, and leave exactly that one wrong balance for the second run.
TEST_F(SafeBooksTest, ARepairMendsAllButTheEntryThatCannotBeWritten) {
    for (const char* name : {"Bank", "Cash", "Till"}) AddAccount(ACCNT_BANK, name);
    EXPECT_OK(Db().Execute("UPDATE accounts SET balance = 700, balance_form = 0"));
    Reopen();
    // RAISE(ABORT) takes back only the failing statement and leaves the transaction open, so the
    // repairs of the other two accounts can still be committed.
    EXPECT_OK(
        Db().Execute("CREATE TRIGGER broken BEFORE UPDATE ON accounts WHEN old.name = 'Cash'"
                     " BEGIN SELECT RAISE(ABORT, 'This page is damaged.'); END"));
    EXPECT_EQ(EdListVerify(GetAccntListPtr(), true), 1);
    EXPECT_EQ(Count("accounts WHERE balance = 700"), 1);
    Mend();
    EXPECT_EQ(EdListVerify(GetAccntListPtr(), true), 0);
    EXPECT_EQ(Count("accounts WHERE balance = 700"), 0);
}

TEST_F(SafeBooksTest, NobodyOpensTheFileWhileAPurgeLasts) {
    // Tries to open the file from inside the notice of a deletion, which is while the purge is
    // still at work. The status is kept because the notice has no way to return it.
    struct Ben : CNotify<CNotifyDataEdListElement> {
        explicit Ben(const std::string& file) : path(file) {}
        void OnNotify(const CNotifyDataEdListElement* change) override {
            if (change->m_kind == elementDeleted) DBMgr::JoinUsers(path, "Ben", status);
        }
        const std::string path;
        Util::Status status;
    } ben(path);
    AddTo(EL_ACCNT);
    EXPECT_TRUE(EdListPurge({EL_ACCNT}));
    EXPECT_NE(ben.status.GetMessage().find("needs it alone"), std::string::npos);
    // The same call succeeds once the purge is over, so the file is not left closed to others.
    EXPECT_TRUE(DBMgr::JoinUsers(path, "Ben", ben.status));
}

// The object saved is \"B\", but the message must name its parent \"A\", as that is the entry that
// is gone. The parent was still there when it was set, so only the save can find this out.
TEST_F(SafeBooksTest, AParentThatWasDeletedMeanwhileIsNamed) {
    const int whole = AddAccount(ACCNT_BANK, "A");
    CAccnt part = Make(ACCNT_BANK, "B");
    part.SetParent(CAccnt(whole, featurePlain), nobody);
    OtherUser ben(path);
    ChangeAs(ben, GetAccntListPtr(), whole, "deleted = 1");
    const ResultCode result = part.Save();
    EXPECT_TRUE(TextOf(result, part).starts_with("\"A\" has been deleted from the"));
}

// The account is first made its own parent and then the child of its own subaccount. Neither could
// be saved, but as it ends up as no subaccount at all, the dropped choice must not be judged.
TEST_F(SafeBooksTest, AParentThatWasChosenAndDroppedDoesNotCount) {
    const int whole = AddAccount(ACCNT_BANK, "A"), part = AddAccount(ACCNT_BANK, "B", whole);
    for (const int parent : {whole, part}) {
        CAccnt account(whole, featureSeparateEdit);
        account.SetParent(CAccnt(parent, featurePlain), nobody);
        account.SetIsSubAccnt(false, nobody);
        EXPECT_EQ(account.Save(), Result::ok);
        EXPECT_FALSE(CAccnt(whole, featurePlain).HasAParent());
    }
}

// The name is free when the save begins and is then taken by the equity account which that same
// save creates. The name has to be checked against that one too, and afterwards the list holds it
// only once.
TEST_F(SafeBooksTest, NoAccountGetsTheNameOfTheSpecialOneThatItsSaveMakes) {
    CAccnt account = Make(ACCNT_BANK, "Opening Balance Equity");
    EXPECT_EQ(account.Save(), ListResult::nameExists);
    EXPECT_EQ(Names(GetAccntListPtr()), "Opening Balance Equity");
}

TEST_F(SafeBooksTest, AServedProgramGetsWholeSpecialAccountsAndNoNumberTwice) {
    OtherUser ben(path);
    SetServerMode(true);
    AddAccount(ACCNT_BANK, "Unnumbered");
    const CAccnt special(SPECIAL_OPENING_BALANCES, specialCreate, false, featurePlain);
    EXPECT_STREQ(special.GetName(), "Opening Balance Equity");
    EXPECT_EQ(special.GetType(), ACCNT_EQUITY);
    CAccnt second = Make(ACCNT_BANK, "Second");
    second.SetNumber(special.GetNumber(), nobody);
    EXPECT_EQ(second.Save(), AccntResult::numberExists);
}

TEST_F(SafeBooksTest, CodeIsHeldToTheRulesOfTheForm) {
    const int whole = AddAccount(ACCNT_BANK, "A");
    AddAccount(ACCNT_BANK, "B", whole);
    CAccnt receivable(SPECIAL_RECEIVABLE, specialCreate, false, featurePlain);
    // Two reasons stand against a new type: the first account has a subaccount, the second is a
    // special one. SetType accepts the value in both cases, and it is the save that refuses, each
    // time with its own code.
    for (const auto& [recNum, code] : {std::pair{whole, AccntResult::typeRefused},
                                       {receivable.GetRecNum(), AccntResult::typeOfSpecial}}) {
        CAccnt account(recNum, featurePlain);
        ASSERT_EQ(account.SetType(ACCNT_EXPENSE, nobody), Result::ok);
        EXPECT_EQ(account.Save(), code);
    }

    // This code is the default for taxable sales, so it can be made neither inactive nor
    // non-taxable. The refused change stays in the object, and with the name \"Non\" on top of it
    // the save answers with a different code.
    CSalesTaxCode tax(PrefGetPrefHandleRef()->GetDefaultTaxableCode().GetRecNum(), featurePlain);
    EXPECT_FALSE(EdListChangeActiveStatus(0, &tax, 0, setInactive));
    EXPECT_NE(LastMessage(), "");
    tax.SetIsTaxable(false, nobody);
    EXPECT_EQ(tax.Save(), TaxCodeResult::inUse);
    tax.SetName("Non", nobody);
    EXPECT_EQ(tax.Save(), TaxCodeResult::otherKind);

    // Needed while sales tax is on, and no special account any more once it is marked as deleted.
    Prefer("SalesTaxEnabled", 1);
    CAccnt payable(SPECIAL_SALES_TAX, specialCreate, false, featurePlain);
    EXPECT_EQ(payable.SetDeleted(true), Result::ok);
    EXPECT_FALSE(payable.WriteToDisk());
}

// Each entry that stays has its own reason: a preference names it, it is a special account, or it
// is a currency the user hasn't defined. The purge reports success all the same, as sparing these
// is no failure.
TEST_F(SafeBooksTest, APurgeSparesWhatIsPreferredOrSpecial) {
    const int checking = AddAccount(ACCNT_BANK, "Checking");
    AddAccount(ACCNT_BANK, "Unused");
    Prefer("CheckingAccnt", checking);
    CCurrency home(AddTo(EL_CURRENCY), featurePlain), unused(AddTo(EL_CURRENCY), featurePlain);
    const auto predefined = MakeFor(EL_CURRENCY);
    static_cast<CCurrency&>(*predefined).SetIsUserDefinedCurrency(false, nobody);
    ASSERT_EQ(predefined->Save(), Result::ok);
    Prefer("HomeCurrency", home.GetRecNum());

    EXPECT_FALSE(EdListDoDelete(home.GetList(), 0, &home, true, deleteNow));
    EXPECT_EQ(LastMessage(), "This is your home currency. It can't be deleted.");
    EXPECT_TRUE(EdListPurge({EL_ACCNT, EL_CURRENCY}));
    EXPECT_EQ(Names(GetAccntListPtr()), "Checking Opening Balance Equity");
    EXPECT_TRUE(unused.IsGone());
    EXPECT_FALSE(home.IsGone() || predefined->IsGone());
}

// The rates belong to their currency, so deleting it needs the list of rates as well. While Ben
// holds that list, neither may go, or rates without a currency would remain.
TEST_F(SafeBooksTest, ACurrencyGoesWithAllItsRatesOrStays) {
    const CExchangeRateHistory rate(AddTo(EL_EXCHANGE_RATE_HISTORY), featurePlain);
    CCurrency currency(rate.GetCurrencyId(), featurePlain);
    {
        OtherUser ben(path);
        ASSERT_TRUE(ben.locks->Acquire({DBMgr::LockKind::list, EL_EXCHANGE_RATE_HISTORY}, nullptr));
        EXPECT_FALSE(currency.DeleteElement());
        EXPECT_TRUE(Element::LastFailure().starts_with("Ben is working on the Exchange Rate"))
            << Element::LastFailure();
        EXPECT_FALSE(currency.IsGone() || rate.IsGone());
    }
    currency.SetCode("NEW", nobody);
    ASSERT_EQ(currency.Save(), Result::ok);
    // The rate was loaded before the currency got its new code, and its name is made from that
    // code and the date. The loaded object must show the new one.
    EXPECT_STREQ(rate.GetName(), "NEW-03/01/2024");

    CCurrency survivor(AddTo(EL_CURRENCY), featurePlain);
    person.clicks = {"&Yes"};
    EXPECT_EQ(EdListDoMerge(currency.GetList(), 0, &currency, &survivor, 21), Result::ok);
    EXPECT_TRUE(rate.IsGone()) << "it says nothing about the other currency";
}

// Saving \"B\" under the name \"A\" asks whether to merge the two. Each hindrance arises while
// that question is open, so the merge is agreed to and then fails, and neither balance nor
// preference may have moved.
TEST_F(SafeBooksTest, AMergeThatFailsSaysWhyAndOneThatSucceedsTakesThePreferencesAlong) {
    const int survivor = AddAccount(ACCNT_BANK, "A", 0, 5),
              merged = AddAccount(ACCNT_BANK, "B", 0, 7);
    Prefer("CheckingAccnt", merged);
    CAccnt renamed(merged, featureSeparateEdit);
    renamed.SetName("A", nobody);
    std::optional<OtherUser> ben;
    std::optional<FullDisk> full;
    const std::pair<std::function<void()>, const char*> hindrances[] = {
        {[&] { ben.emplace(path); }, "for you alone"},
        {[&] { full.emplace(0); }, "disk or network folder"},
        {[&] {
             EXPECT_OK(
                 Db().Execute("CREATE TRIGGER broken BEFORE UPDATE ON transaction_lines"
                              " BEGIN SELECT RAISE(ABORT, 'The disk is full.'); END"));
         },
         "disk is full"},
    };
    for (const auto& [hinder, reason] : hindrances) {
        SlowPerson ann;
        ann.clicks = {"&Yes"};
        ann.meanwhile = hinder;
        const ResultCode result = renamed.Save();
        // The disk gets its room back before anything is checked. Ben leaves only at the end of
        // the round, and the trigger stays until it is dropped after the loop.
        full.reset();
        EXPECT_NE(TextOf(result, renamed).find(reason), std::string::npos) << reason;
        EXPECT_EQ(Balance(merged), 7);
        EXPECT_EQ(PrefGetPrefHandleRef()->GetCheckingAccnt().GetRecNum(), merged);
        ben.reset();
    }
    EXPECT_OK(Db().Execute("DROP TRIGGER broken"));
    person.clicks = {"&Yes"};
    EXPECT_EQ(renamed.Save(), Result::ok);
    // The balances are added, 5 + 7 = 12, and the preference that named the merged account now
    // names the one that remains.
    EXPECT_EQ(Balance(survivor), 12);
    EXPECT_EQ(PrefGetPrefHandleRef()->GetCheckingAccnt().GetRecNum(), survivor);
}

TEST_F(SafeBooksTest, AMergeIsAnnouncedOnceAndNobodyJoinsMeanwhile) {
    // Counts the beginnings of merges and tries to join at their end. The attempt is made inside
    // the notice, so the merge has to keep the file to itself until its listeners have been told.
    struct Listener : CNotify<CNotifyDataEdListElement> {
        explicit Listener(const std::string& path) : path(path) {}
        void OnNotify(const CNotifyDataEdListElement* change) override {
            announced += change->m_kind == elementMerging;
            if (change->m_kind != elementMerged) return;
            Util::Status joined;
            DBMgr::JoinUsers(path, "Ben", joined);
            EXPECT_TRUE(joined.Failed());
        }
        const std::string& path;
        int announced = 0;
    };
    for (const EdListTypeType type : {EL_ACCNT, EL_CLASS, EL_VEHICLE}) {
        EdListTag* list = EdListTypeToList(type);
        const auto merged = EdListInstantiateClass(list, AddTo(type), featurePlain);
        const auto survivor = EdListInstantiateClass(list, AddTo(type), featurePlain);
        Listener listener(path);
        EXPECT_TRUE(merged->Merge(*survivor));
        person.clicks = {"&Yes"};
        EXPECT_EQ(EdListDoMerge(list, 0, merged.get(), survivor.get(), 21), Result::ok);
        // Two merges are asked for, one by Merge itself and one by EdListDoMerge, and each may be
        // announced once.
        EXPECT_EQ(listener.announced, 2) << type;
    }
}

namespace {

// Has a warning and a question for the person.
struct Talkative : CShip {
    using CShip::CShip;
    // Each run shows two messages, so their number tells how often an element was judged. Saying
    // no gives a failure that brings no text of its own.
    ResultCode OnValidate(FormWinTag*, void*, bool) override {
        OVWarnMsgO("Mind you.");
        return OVConfirmMsgO("", "Sure?") ? Result::ok : Result::fail;
    }
};

}  // namespace

// In the first round Ben takes a name nobody else wants and the save succeeds, in the second he
// takes the very name that is being saved. The rules must look again after the answer, but without
// putting the question again.
TEST_F(SafeBooksTest, NobodyWaitsForAQuestionAndWhatHappensMeanwhileCounts) {
    const int other = Add("DHL");
    OtherUser ben(path);
    for (const auto& [taken, result] :
         {std::pair{"TNT", Result::ok}, std::pair{"GLS", ListResult::nameExists}}) {
        Talkative ship(0, featurePlain);
        ship.SetName(Result::Failed(result) ? taken : "UPS", nobody);
        SlowPerson ann;
        ann.clicks = {"OK", "&Yes"};
        ann.meanwhile = [&, taken = taken] {
            // Ben gets his turn at the list only if the save doesn't hold it while the question is
            // open. Otherwise one unanswered question would keep everybody from saving.
            ASSERT_TRUE(ben.locks->TakeTurn(EL_SHIP));
            ben.Change(other, std::string("name = '") + taken + "'");
            ben.locks->EndTurn(EL_SHIP);
        };
        EXPECT_EQ(ship.Save(), result);
        EXPECT_EQ(ann.messages.size(), 2u) << "nothing is said twice";
    }
    EXPECT_EQ(Names(GetShipListPtr()), "GLS UPS");

    // No clicks are prepared here, so the question is not answered with yes.
    Talkative declined(0, featurePlain);
    declined.SetName("No", nobody);
    const ResultCode result = declined.Save();
    EXPECT_EQ(TextOf(result, declined), "") << "who has said no needs no message";
}

TEST_F(SafeBooksTest, EveryRefusalHasItsText) {
    // A text counts only if it isn't empty and doesn't contain \"8004\", the digits all these
    // codes begin with. A message that merely shows the code is thus no text.
    const auto expectTexts = [](Element&& element, const std::vector<std::uint32_t>& codes) {
        for (const std::uint32_t code : codes) {
            const std::string text = TextOf(static_cast<ResultCode>(code), element);
            EXPECT_TRUE(!text.empty() && text.find("8004") == text.npos) << std::hex << code;
        }
    };
    expectTexts(CAccnt(), {0x80040507, 0x80040807, 0x8004080E, 0x80040829, 0x80040832, 0x80040843,
                           0x80040986, 0x80040987, 0x8004098C, 0x8004098D, 0x80040992, 0x80040993,
                           0x80040996, 0x8004099A, 0x80040A05, 0x80040A1F, 0x80040A21, 0x80040A24,
                           0x80040A25, 0x80040A26, 0x80040A27, 0x80040A2A, 0x80040A2D});
    expectTexts(CExchangeRateHistory(), {0x8004080F, 0x80041400, 0x80041402});
    const std::pair<EdListTypeType, std::vector<std::uint32_t>> others[] = {
        {EL_NAME, {0x80043517}},
        {EL_PRICE_RULE, {0x80040977, 0x80040BA2}},
        {EL_BILLING_RATE_LEVEL, {0x8004052C, 0x80040944, 0x8004097E}},
        {EL_ITEM_SITE, {0x80040812, 0x80041410, 0x80041411, 0x80041412}},
        {EL_ATTRIBUTE_DEF,
         {0x80041A0F, 0x80041A17, 0x80041A1B, 0x80041A1C, 0x80041A1E, 0x80041A1F}}};
    for (const auto& [list, codes] : others) {
        expectTexts(std::move(*EdListInstantiateClass(EdListTypeToList(list), 0, featurePlain)),
                    codes);
    }
    for (const ListRow& row : EveryList()) {
        SCOPED_TRACE(row.type);
        expectTexts(std::move(*EdListInstantiateClass(EdListTypeToList(row.type), 0, featurePlain)),
                    {0x80040800, 0x80040805, 0x80040808, 0x8004080A, 0x8004081F, 0x80040829,
                     0x80040834, 0x80040B50, 0x80040B51});
        // Some lists say which element has the name.
        const auto twin = EdListInstantiateClass(EdListTypeToList(row.type), 0, featurePlain);
        twin->SetName(
            EdListInstantiateClass(twin->GetList(), AddTo(row.type), featurePlain)->GetName(),
            CBFunctor0());
        expectTexts(std::move(*twin), {0x80040806});
    }

    struct Refuser : Approve<ApproveDataEdListElement> {
        std::string reason;
        void OnApprove(Util::Status& status, const ApproveDataEdListElement*) override {
            status = Util::Status(Result::fail, reason);
        }
    } refuser;
    // A refusal that gives a reason is shown in its words. One with an empty reason must still say
    // something, so a general sentence takes its place.
    for (const char* reason : {"Not in a closed year.", ""}) {
        refuser.reason = reason;
        // What an earlier save has said is no reason of this one.
        FormWinDelayedWarnMsg(nullptr, "The year is closed.", 0);
        const auto ship = MakeFor(EL_SHIP);
        const ResultCode result = ship->Save();
        EXPECT_EQ(TextOf(result, *ship),
                  *reason ? reason : "Another part of the application has refused this change.");
    }
}

// Room for all numbers up to it would take hundreds of megabytes. Records of older files may be few
// and far between, because the others were purged.
TEST_F(SafeBooksTest, ANumberFarBeyondAllOthersIsReportedAsDamage) {
    AddTo(EL_NAME);
    EXPECT_OK(Db().Execute("UPDATE names SET recnum = 200000 WHERE recnum = 1"));
    Reopen();
    EXPECT_EQ(AddTo(EL_NAME), 200'001);
    EXPECT_OK(Db().Execute("UPDATE names SET recnum = 999999 WHERE recnum = 200000"));
    CloseCompany();
    const std::string refusal = OpenCompany(path, "Ann").GetMessage();
    EXPECT_NE(refusal.find("impossible number"), std::string::npos) << refusal;
}
