// Elements that were saved, or have seen what others saved, in a larger transaction that is rolled
// back: the next save stores what their user wants, and nothing else that was taken back.
#include <optional>

#include "frame/refused_setters.h"
#include "lists/items/el_citem.h"
#include "lists/pricing/el_cpricelevel.h"
#include "platform/rollbook/list_locks.h"
#include "platform/traitbox/attribute_container.h"
#include "platform/wageworks/payroll_employee.h"
#include "tests/accounts/accounts.h"
#include "tests/engine/every_list.h"

using namespace OvEnumerations;

namespace {

// Puts elements through saves inside a DMTransactionHelper that leaves its scope without Commit,
// which takes back what was written there, then saves them again and compares the stored record
// with what their user had entered. The object under test stays alive across the rollback, so it
// has to remember which of its values were its own, saved or not, and which it merely took over
// from others. Other objects of the same record, or another user, write before, during or after
// that transaction to provoke mix-ups. Results are mostly read through a second object opened with
// featureFreshCopy, so that the test doesn't just compare an element with its own memory. Loops
// that use a name again delete its record at the end of the pass.
constexpr const char* attributeOwner = "{086E176F-79E4-4900-A1E3-9FEC8812518A}";

// Looks under the same owner that SetAttribute writes to. An attribute that isn't there gives
// "(none)" instead of a null pointer, so a test can compare the result directly and tell a missing
// attribute from an empty one.
std::string AttributeOf(const Element& element, const char* name) {
    const std::string* value = element.GetAttributeContainer().Find(name, attributeOwner);
    return value ? *value : "(none)";
}

// Changes the element in memory; the attribute reaches the record with a later save or write. A
// refusal is reported but doesn't end the test.
void SetAttribute(Element& element, const char* name, const char* value) {
    EXPECT_EQ(element.GetAttributeContainer().Set(name, attributeOwner, value), Result::ok);
}

// Its helpers offer two ways in which a record changes behind an element's back: PostTo goes
// through a second object in this program, PostAs through another user.
class RollbackTest : public AccountTest {
  protected:
    // Record number 0 makes a name that isn't stored yet. It gets its number from its first
    // successful save, so callers save it before they open the same record through another object.
    static CName MakeName(NameTypeType type, const char* text) {
        CName name(0, featurePlain);
        EXPECT_TRUE(AllTaken({name.SetType(type), name.SetName(text)}));
        return name;
    }
    // Writes nothing but internal fields, as a posting would, through an object of its own. The
    // date is the trace it leaves: a test that later finds it unset knows that a retry has
    // overwritten the posting, or that the posting was rolled back.
    static void PostTo(int recNum) {
        CName posted(recNum, featurePlain);
        posted.InternalSetFirstOpenDate({1, 2, 2020});
        EXPECT_TRUE(posted.WriteToDisk(writeInternalFields)) << Element::LastFailure();
    }
    // Stores the same date as PostTo, since {1, 2, 2020} is day, month, year. The leading :: is
    // needed: inside the class the plain name would find this function itself and hide the free
    // one.
    static void PostAs(OtherUser& user, int recNum) {
        ::PostAs(user, GetNameListPtr(), recNum, "first_open = '2020-02-01'");
    }
};

// The helper outlives the company whose transaction it began. It must neither commit nor roll back
// anything in the transaction that is opened after the company is open again.
TEST_F(RollbackTest, ATransactionEndsWithItsCompany) {
    for (const bool commits : {false, true}) {
        // Held in an optional so that it can be destroyed by hand while the newer transaction is
        // still open, which the usual reverse order of destruction wouldn't allow.
        std::optional<DBMgr::DMTransactionHelper> ended(std::in_place);
        Add("Never");
        CloseCompany();
        Reopen();
        // "Never" is gone in both passes, as closing ended its transaction. "Air" is there in the
        // second because the first pass committed it.
        EXPECT_EQ(Names(GetShipListPtr()), commits ? "Air" : "");

        DBMgr::DMTransactionHelper next;
        if (!commits) Add("Air");
        // One pass tries to commit the old helper, the other just lets it go; a helper that is
        // left uncommitted would normally roll back when destroyed.
        if (commits) {
            EXPECT_TRUE(ended->Commit().Failed());
        }
        // If this rolled back whatever transaction is open now, the next line would find none, and
        // the "Air" of the first pass would be lost.
        ended.reset();
        EXPECT_TRUE(Db().InTransaction());
        EXPECT_OK(next.Commit());
        EXPECT_EQ(Names(GetShipListPtr()), "Air");
    }
}

// Who hears of the preferences writes a report that belongs to sales taxes.
TEST_F(RollbackTest, TheListsTakeTheirsBackBeforeThePreferencesAreAnnounced) {
    // Done outside the transaction, so that the rollback has a stored value to go back to and has
    // to announce the change from off to on.
    Prefer([](PrefsTag& preferences) { preferences.SetSalesTaxEnabled(true); });
    const int post = Add("Post");
    {
        // Adds a ship method, renames another and switches sales taxes off, all in one
        // transaction. The list must be back to "Post" by the time the restored preference is
        // announced, because a listener may use the lists at once.
        const DBMgr::DMTransactionHelper transaction;
        Add("Courier");
        CShip renamed(post, featurePlain);
        renamed.SetName("Mail");
        EXPECT_EQ(renamed.Save(), Result::ok);
        Prefer([](PrefsTag& preferences) { preferences.SetSalesTaxEnabled(false); });
    }
    EXPECT_TRUE(PrefGetPrefHandle()->GetSalesTaxEnabled());
    EXPECT_EQ(Names(GetShipListPtr()), "Post");
    // The name was used in the rolled-back transaction and has to be free again.
    Add("Courier");
}

// Two objects of one record change different attributes: mine sets Depot, theirs sets Route and
// saves first. The later save of mine must merge by attribute, giving Bergen and South; writing
// its whole set would bring back North.
TEST_F(RollbackTest, AnAttributeThatWasSetFirstOutlivesAnotherElementsSave) {
    for (const bool isSetterFirst : {false, true}) {
        for (const bool failsFirst : {false, true}) {
            SCOPED_TRACE(testing::Message() << isSetterFirst << failsFirst);
            CName mine(MakeName(NAME_CUSTOMER, "Adams"));
            SetAttribute(mine, "Depot", "Oslo");
            SetAttribute(mine, "Route", "North");
            ASSERT_EQ(mine.Save(), Result::ok);
            CName theirs(mine.GetRecNum(), featurePlain);

            // Decides whether an attribute is the very first change to the element or follows an
            // ordinary setter, since either may be what starts the edit.
            if (isSetterFirst) {
                EXPECT_EQ(mine.SetTel1("555", nobody), Result::ok);
            }
            SetAttribute(mine, "Depot", "Bergen");
            // A save that fails in between mustn't make the element forget that Depot is its own
            // change.
            if (failsFirst) {
                const FailingCommits failing;
                EXPECT_TRUE(Result::Failed(mine.Save()));
            }
            SetAttribute(theirs, "Route", "South");
            EXPECT_EQ(theirs.SetCompanyName("Acme"), Result::ok);
            ASSERT_EQ(theirs.Save(), Result::ok) << Element::LastFailure();
            // The record has changed since mine began its edit. With the lock mine takes over
            // "Acme" while it keeps its pending Depot, as the next line and the stored attributes
            // show.
            const ElementWriteLock lock(mine);
            EXPECT_STREQ(mine.GetCompanyName(), "Acme");
            EXPECT_EQ(mine.SetContact1("Ann", nobody), Result::ok);
            ASSERT_EQ(mine.Save(), Result::ok) << Element::LastFailure();
            const CName stored(mine.GetRecNum(), featureFreshCopy);
            EXPECT_EQ(AttributeOf(stored, "Depot"), "Bergen");
            EXPECT_EQ(AttributeOf(stored, "Route"), "South");
            EXPECT_STREQ(stored.GetCompanyName(), "Acme");
            ASSERT_TRUE(CName(mine.GetRecNum(), featurePlain).DeleteElement());
        }
    }
}

// One that is set after the save counts as an edit, without which the element would start anew.
TEST_F(RollbackTest, ARetryWritesTheAttributesOfAllSaves) {
    // A new element loses its whole record in the rollback and has to be added again; a stored one
    // only has to be updated. The attributes must survive either way.
    for (const bool isNew : {true, false}) {
        SCOPED_TRACE(isNew);
        CName mine(MakeName(NAME_CUSTOMER, isNew ? "Adams" : "Baker"));
        if (!isNew) {
            ASSERT_EQ(mine.Save(), Result::ok);
        }
        {
            const DBMgr::DMTransactionHelper larger;
            SetAttribute(mine, "Depot", "Oslo");
            EXPECT_EQ(mine.SetTel1("555", nobody), Result::ok);
            ASSERT_EQ(mine.Save(), Result::ok) << Element::LastFailure();
            SetAttribute(mine, "Route", "North");
        }
        // Has to write three kinds of change: Depot and the telephone number, which were saved and
        // taken back, and Route, which was never saved.
        ASSERT_EQ(mine.Save(), Result::ok) << Element::LastFailure();
        SetAttribute(mine, "Zone", "3");
        {
            // While this object lives, commits fail, so the save is undone without any larger
            // transaction around it. Zone is then in the same position as Depot was before.
            const FailingCommits failing;
            EXPECT_TRUE(Result::Failed(mine.Save()));
        }
        // Comes after the failed save and must join Zone in the next one instead of replacing it.
        SetAttribute(mine, "Gate", "B");
        ASSERT_EQ(mine.Save(), Result::ok) << Element::LastFailure();
        const CName stored(mine.GetRecNum(), featureFreshCopy);
        EXPECT_EQ(AttributeOf(stored, "Depot"), "Oslo");
        EXPECT_EQ(AttributeOf(stored, "Route"), "North");
        EXPECT_EQ(AttributeOf(stored, "Zone"), "3");
        EXPECT_EQ(AttributeOf(stored, "Gate"), "B");
        EXPECT_STREQ(stored.GetTel1(), "555");
    }
}

// After the save inside the transaction, only an attribute or an internal field is changed, no
// user field. The telephone number must come back all the same. The loops at the end run 3 locks,
// 2 kinds of change, 2 ways of writing and 3 postings, 36 cases in all.
TEST_F(RollbackTest, AnAttributeOrAnInternalFieldAloneKeepsWhatWasSavedBeforeIt) {
    enum Posted { nobodyPosts, thisProgramPosts, anotherPosts };
    enum Lock { noLock, internalLock, writeLock };
    // A second user of the same company file, whose posting doesn't pass through the elements of
    // this program.
    OtherUser ben(path);
    const auto check = [&](Lock lock, bool isAttribute, bool isSaved, Posted posted) {
        SCOPED_TRACE(testing::Message() << "lock " << lock << ", attribute " << isAttribute
                                        << ", saved " << isSaved << ", posted " << posted);
        CName mine(MakeName(NAME_CUSTOMER, "Adams"));
        ASSERT_EQ(mine.Save(), Result::ok);
        // The write lock is taken before the transaction and held across the rollback, whereas the
        // internal lock below is taken only after the posting. An ASSERT in this lambda leaves the
        // lambda, not the test.
        ASSERT_TRUE(lock != writeLock || mine.AcquireWriteLock());
        {
            const DBMgr::DMTransactionHelper larger;
            EXPECT_EQ(mine.SetTel1("555", nobody), Result::ok);
            ASSERT_EQ(mine.Save(), Result::ok) << Element::LastFailure();
            if (isAttribute) {
                SetAttribute(mine, "Depot", "Oslo");
            } else {
                mine.InternalSetHasUnbilledReimbursable(true);
            }
        }
        // The record changes between the rollback and the retry. The retry must write its own
        // fields and leave the posted date alone, which is checked at the end.
        if (posted == thisProgramPosts) PostTo(mine.GetRecNum());
        if (posted == anotherPosts) PostAs(ben, mine.GetRecNum());
        EXPECT_TRUE(lock != internalLock || mine.AcquireInternalLock(nullptr));
        // In the attribute cases this is the first change to an internal field, so that a write of
        // internal fields has something to do there too.
        mine.InternalSetHasUnbilledReimbursable(true);
        // Even the write that asks for internal fields alone must store the telephone number and
        // the attribute, since they belong to a save that was taken back.
        EXPECT_TRUE(isSaved ? mine.Save() == Result::ok : mine.WriteToDisk(writeInternalFields))
            << Element::LastFailure();
        mine.ReleaseAllLocks();
        const CName stored(mine.GetRecNum(), featureFreshCopy);
        EXPECT_STREQ(stored.GetTel1(), "555");
        EXPECT_EQ(AttributeOf(stored, "Depot"), isAttribute ? "Oslo" : "(none)");
        EXPECT_TRUE(stored.GetHasUnbilledReimbursable());
        EXPECT_EQ(stored.GetFirstOpenDate().IsSet(), posted != nobodyPosts);
        ASSERT_TRUE(CName(mine.GetRecNum(), featurePlain).DeleteElement());
    };
    for (const Lock lock : {noLock, internalLock, writeLock}) {
        for (const bool isAttribute : {false, true}) {
            for (const bool isSaved : {false, true}) {
                for (const Posted posted : {nobodyPosts, thisProgramPosts, anotherPosts}) {
                    check(lock, isAttribute, isSaved, posted);
                }
            }
        }
    }
}

// There is no record yet whose internal fields could be written alone.
TEST_F(RollbackTest, AWriteOfInternalFieldsAddsANewElementAgainWithAllThatItHas) {
    // The internal field is changed either before the rollback, when the record still exists, or
    // after it, when the element has already lost its record.
    for (const bool isChangedBefore : {false, true}) {
        SCOPED_TRACE(isChangedBefore);
        CName mine(MakeName(NAME_CUSTOMER, "Adams"));
        Address address;
        address.SetName("Dock");
        // Added before the first save, so the address has to be stored together with the name and
        // again with the second adding.
        EXPECT_EQ(mine.AddShipToAddress(address), Result::ok);
        {
            const DBMgr::DMTransactionHelper larger;
            EXPECT_EQ(mine.SetTel1("555", nobody), Result::ok);
            SetAttribute(mine, "Depot", "Oslo");
            ASSERT_EQ(mine.Save(), Result::ok) << Element::LastFailure();
            if (isChangedBefore) mine.InternalSetHasUnbilledReimbursable(true);
        }
        if (!isChangedBefore) mine.InternalSetHasUnbilledReimbursable(true);
        // Asks for internal fields only, yet the rollback removed the record, so the number, the
        // attribute and the address have to go into the new one as well.
        ASSERT_TRUE(mine.WriteToDisk(writeInternalFields)) << Element::LastFailure();
        const CName stored(mine.GetRecNum(), featureFreshCopy);
        EXPECT_STREQ(stored.GetTel1(), "555");
        EXPECT_EQ(AttributeOf(stored, "Depot"), "Oslo");
        EXPECT_EQ(stored.GetShipToAddressCount(), 1);
        EXPECT_TRUE(stored.GetHasUnbilledReimbursable());
        ASSERT_TRUE(CName(mine.GetRecNum(), featurePlain).DeleteElement());
    }
}

// The opening balance of a new element is posted once, by its first save. When that save is rolled
// back the posting goes with it, and a plain write that adds the element again has to post it
// again, exactly once.
TEST_F(RollbackTest, AWriteAddsANewElementAgainWithItsOpeningBalance) {
    AddAccount(ACCNT_BANK, "Other", 0, 1);  // with the account against which it is posted
    const int owed = Special(SPECIAL_RECEIVABLE);
    for (const WriteFlags fields : {writeInternalFields, writeUserFields}) {
        // With two saves the second no longer has an opening balance to post. The rollback must
        // still give back what the first had used up.
        for (const int saves : {1, 2}) {
            SCOPED_TRACE(testing::Message() << "fields " << fields << ", saves " << saves);
            // The records of earlier passes are kept, so the names have to differ from pass to
            // pass.
            const std::string title = std::to_string(fields) + std::to_string(saves);
            // The receivable account grows by 20 with each customer that stays. Were it 0 at
            // first, the four passes would start from 0, 20, 40 and 60, so only the difference can
            // be checked.
            const std::int64_t before = Balance(owed);
            CName name = MakeName(NAME_CUSTOMER, ("Adams" + title).c_str());
            name.InternalSetEndingBal(Dollars(20), Dollars(20));
            CAccnt account = Make(ACCNT_BANK, ("Bank" + title).c_str());
            EXPECT_EQ(account.SetBalance(Dollars(500), nobody), Result::ok);
            {
                const DBMgr::DMTransactionHelper larger;
                for (int save = 0; save < saves; ++save) {
                    ASSERT_EQ(name.Save(), Result::ok) << Element::LastFailure();
                    ASSERT_EQ(account.Save(), Result::ok) << Element::LastFailure();
                }
            }
            name.InternalSetHasUnbilledReimbursable(true);
            account.InternalSetLastMatchedTx({1, 2, 2020});
            ASSERT_TRUE(name.WriteToDisk(fields)) << Element::LastFailure();
            ASSERT_TRUE(account.WriteToDisk(fields)) << Element::LastFailure();
            EXPECT_EQ(CName(name.GetRecNum(), featureFreshCopy).GetEndingBal(), Dollars(20));
            EXPECT_EQ(Balance(owed), before + 20);
            EXPECT_EQ(Balance(account.GetRecNum()), 500);
            // Correct balances alone could hide a posting that is left over or counted twice, so
            // the books are checked as a whole too.
            Audit();
        }
    }
}

// Each element's own changes are tried again; what others had saved there is gone for good.
TEST_F(RollbackTest, ARetryWritesOnlyWhatTheElementHasChangedItself) {
    for (const bool hasReadBetween : {false, true}) {
        for (const bool isFirst : {true, false}) {
            SCOPED_TRACE(testing::Message() << "read " << hasReadBetween << ", first " << isFirst);
            CName mine(MakeName(NAME_CUSTOMER, "Adams"));
            SetAttribute(mine, "Route", "North");
            ASSERT_EQ(mine.Save(), Result::ok);
            // Both are opened before the transaction, so neither has seen any of the edits made in
            // it.
            CName theirs(mine.GetRecNum(), featurePlain), others(mine.GetRecNum(), featurePlain);
            {
                const DBMgr::DMTransactionHelper larger;
                const auto save = [](CName& name) {
                    ASSERT_EQ(name.Save(), Result::ok) << Element::LastFailure();
                };
                // Makes mine either the first to save in the transaction or one that follows
                // somebody else's save, which its own save then finds in the record.
                if (!isFirst) {
                    others.SetNameOnCard("A. Adams");
                    save(others);
                }
                EXPECT_EQ(mine.SetTel1("555", nobody), Result::ok);
                save(mine);
                EXPECT_EQ(theirs.SetCompanyName("Acme"), Result::ok);
                SetAttribute(theirs, "Route", "South");
                save(theirs);
                // Reading brings "Acme" into mine. That must not turn it into a change of mine, or
                // the retry would store it.
                if (hasReadBetween) {
                    EXPECT_STREQ(mine.GetCompanyName(), "Acme");
                }
                // This second save goes out while the record holds the company name and the
                // attribute of theirs. The retry has to tell those apart from the contact set
                // here.
                EXPECT_EQ(mine.SetContact1("Ann", nobody), Result::ok);
                save(mine);
                others.SetCreditCardZip("97301");
                save(others);
                // Entered after the last save, so it was never written; the retry must combine it
                // with the two fields that were written and taken back.
                EXPECT_EQ(mine.SetTel2("556", nobody), Result::ok);
            }
            ASSERT_EQ(mine.Save(), Result::ok) << Element::LastFailure();
            const CName stored(mine.GetRecNum(), featureFreshCopy);
            EXPECT_STREQ(stored.GetTel1(), "555");
            EXPECT_STREQ(stored.GetTel2(), "556");
            EXPECT_STREQ(stored.GetContact1(), "Ann");
            EXPECT_STREQ(stored.GetCompanyName(), "");
            EXPECT_STREQ(stored.GetNameOnCard().c_str(), "");
            EXPECT_STREQ(stored.GetCreditCardZip().c_str(), "");
            // "South" was saved by theirs inside the transaction and is gone, so the value from
            // before the transaction stands.
            EXPECT_EQ(AttributeOf(stored, "Route"), "North");
            ASSERT_TRUE(CName(mine.GetRecNum(), featurePlain).DeleteElement());
        }
    }
}

// A copy takes over its source's memory of what was saved and what came from others. After the
// rollback both have to sort this out for themselves, without relying on the other.
TEST_F(RollbackTest, CopiesOfAnElementEachForgetWhatOthersHadWritten) {
    CName mine(MakeName(NAME_CUSTOMER, "Adams"));
    ASSERT_EQ(mine.Save(), Result::ok);
    // The copy is made inside the transaction but has to outlive it, hence the pointer.
    std::unique_ptr<CName> copy;
    {
        const DBMgr::DMTransactionHelper larger;
        EXPECT_EQ(mine.SetTel1("555", nobody), Result::ok);
        ASSERT_EQ(mine.Save(), Result::ok) << Element::LastFailure();
        CName theirs(mine.GetRecNum(), featurePlain);
        EXPECT_EQ(theirs.SetCompanyName("Acme"), Result::ok);
        ASSERT_EQ(theirs.Save(), Result::ok) << Element::LastFailure();
        // Reads "Acme" into mine before it is copied, so that both objects hold a value that the
        // rollback will take back.
        ASSERT_TRUE(mine.ReadFromDisk());
        copy = std::make_unique<CName>(mine);
        EXPECT_EQ(mine.SetTel2("556", nobody), Result::ok);
        EXPECT_EQ(copy->SetContact1("Ann", nobody), Result::ok);
    }
    ASSERT_EQ(mine.Save(), Result::ok) << Element::LastFailure();
    // The save of mine has changed the record since the copy last read it, so the copy asks for
    // the lock first and learns of that change. Whether it gets the lock isn't checked here.
    const ElementWriteLock told(*copy);
    ASSERT_EQ(copy->Save(), Result::ok) << Element::LastFailure();
    const CName stored(mine.GetRecNum(), featureFreshCopy);
    EXPECT_STREQ(stored.GetCompanyName(), "");
    EXPECT_STREQ(stored.GetTel1(), "555");
    EXPECT_STREQ(stored.GetTel2(), "556");
    EXPECT_STREQ(stored.GetContact1(), "Ann");
}

TEST_F(RollbackTest, ANewElementKeepsWhatItsFirstSaveTookWhenASecondIsRolledBackToo) {
    AddAccount(ACCNT_BANK, "Other", 0, 1);  // with the account against which it is posted
    // Saves three times: twice in the transaction, with a change between so that the second has
    // something to write, and once after it. What the first save took from the element must
    // survive although a later save followed it.
    const auto saveTwice = [](Element& element, const std::function<void()>& change) {
        {
            const DBMgr::DMTransactionHelper larger;
            ASSERT_EQ(element.Save(), Result::ok) << Element::LastFailure();
            change();
            ASSERT_EQ(element.Save(), Result::ok) << Element::LastFailure();
        }
        ASSERT_EQ(element.Save(), Result::ok) << Element::LastFailure();
    };
    CName name = MakeName(NAME_CUSTOMER, "Adams");
    name.InternalSetEndingBal(Dollars(20), Dollars(20));
    // The first save posts the 20 and the second stores the telephone number. The retry needs
    // both.
    saveTwice(name, [&] { EXPECT_EQ(name.SetTel1("555", nobody), Result::ok); });
    EXPECT_EQ(CName(name.GetRecNum(), featureFreshCopy).GetEndingBal(), Dollars(20));
    EXPECT_STREQ(CName(name.GetRecNum(), featureFreshCopy).GetTel1(), "555");

    CAccnt account = Make(ACCNT_BANK, "Bank");
    EXPECT_EQ(account.SetBalance(Dollars(500), nobody), Result::ok);
    saveTwice(account, [&] { EXPECT_EQ(account.SetDesc("Mine", nobody), Result::ok); });
    EXPECT_EQ(Balance(account.GetRecNum()), 500);

    const CItem first(AddTo(EL_ITEM), featurePlain), second(AddTo(EL_ITEM), featurePlain);
    CPriceLevel level(0, featurePlain);
    // The first price goes with the first save and the second price with the next, so the retry
    // has to gather them from two saves: 5 from the one and 6 from the other.
    EXPECT_TRUE(AllTaken({level.SetName("Friends"), level.SetType(PRICELEVEL_PER_ITEM),
                          level.SetItemPrice(first, Dollars(5))}));
    saveTwice(level, [&] { EXPECT_EQ(level.SetItemPrice(second, Dollars(6)), Result::ok); });
    const CPriceLevel stored(level.GetRecNum(), featureFreshCopy);
    for (const auto& [item, expected] : {std::pair{&first, 5}, std::pair{&second, 6}}) {
        BalType price;
        EXPECT_EQ(stored.GetItemPrice(item->GetRecNum(), price), Result::ok);
        EXPECT_EQ(price, Dollars(expected));
    }
    Audit();
}

// Beside its own, as if it had never been saved there; what was entered since then stays.
TEST_F(RollbackTest, AnEmployeeIsCompletedAnewAfterARollback) {
    const int wage = AddTo(EL_PAYITEM);
    const DateType32 hired{1, 3, 2020};
    for (const int saves : {1, 2}) {
        SCOPED_TRACE(saves);
        CName mine(MakeName(NAME_EMPLOYEE, "Ann")), other(MakeName(NAME_EMPLOYEE, "Bob"));
        EXPECT_TRUE(AllTaken({mine.SetFirst("Ann"), other.SetFirst("Bob")}));
        {
            const DBMgr::DMTransactionHelper larger;
            for (int save = 1; save <= saves; ++save) {
                // Replaces the single earning, whose amount is the number of the save: with two
                // saves it is 1 and then 2, and 2 is what must be stored in the end.
                CPayrollEmployee::DownCast(mine).EditPayroll([&](EmpType& payroll) {
                    payroll.earnings = {{wage, Dollars(save), {}}};
                });
                ASSERT_EQ(mine.Save(), Result::ok) << Element::LastFailure();
            }
            // Set after the last save, so only the element knows it when the transaction is rolled
            // back.
            CPayrollEmployee::DownCast(mine).SetHireDate(hired);
        }
        // Saved first on purpose: it may be given the payroll ID that the rolled-back save of mine
        // had received. Mine mustn't hold on to that ID but needs one that differs.
        ASSERT_EQ(other.Save(), Result::ok) << Element::LastFailure();
        ASSERT_EQ(mine.Save(), Result::ok) << Element::LastFailure();
        const CName stored(mine.GetRecNum(), featureFreshCopy);
        const CPayrollEmployee ann = CPayrollEmployee::DownCast(stored);
        EXPECT_NE(ann.GetPayrollServiceID(),
                  CPayrollEmployee::DownCast(other).GetPayrollServiceID());
        EXPECT_EQ(ann.GetHireDate(), hired);
        // The retry has to write the earning once, not once for each earlier save.
        ASSERT_EQ(ann.GetHistComps().size(), 1);
        EXPECT_EQ(ann.GetHistComps()[0].amount, Dollars(saves));
        for (CName* name : {&mine, &other}) ASSERT_TRUE(name->DeleteElement());
    }
}

TEST_F(RollbackTest, ALevelWritesEachPriceOnceAndAgainOnlyAfterARollback) {
    const CItem first(AddTo(EL_ITEM), featurePlain), second(AddTo(EL_ITEM), featurePlain);
    CPriceLevel level(0, featurePlain);
    EXPECT_TRUE(AllTaken({level.SetName("Friends"), level.SetType(PRICELEVEL_PER_ITEM)}));
    // Sets a single price and saves at once, so a save that writes more than that price would show
    // in the others.
    const auto save = [](CPriceLevel& saved, const CItem& item, int price) {
        EXPECT_EQ(saved.SetItemPrice(item, Dollars(price)), Result::ok);
        ASSERT_EQ(saved.Save(), Result::ok) << Element::LastFailure();
    };
    // Asks the level under test itself, not a fresh copy, so it also shows whether the level takes
    // in the prices that others store.
    const auto expect = [&](int ofFirst, int ofSecond) {
        for (const auto& [item, expected] : {std::pair{&first, ofFirst}, {&second, ofSecond}}) {
            BalType price;
            level.GetItemPrice(item->GetRecNum(), price);
            EXPECT_EQ(price, Dollars(expected));
        }
    };
    // In the first pass level stores 10 for the first item, theirs overwrites it with 99, and
    // level stores 11 for the second. The 99 must stand, as level had already written its 10.
    // After the rollback the 99 is gone and the retry writes 10 and 11. The second pass does the
    // same with 20 and 21.
    for (const int price : {10, 20}) {  // of a new level, and of one that is stored
        {
            const DBMgr::DMTransactionHelper larger;
            save(level, first, price);
            CPriceLevel theirs(level.GetRecNum(), featurePlain);
            save(theirs, first, 99);
            save(level, second, price + 1);
            expect(99, price + 1);
            EXPECT_EQ(level.SetName("Old friends"), Result::ok);
        }
        ASSERT_EQ(level.Save(), Result::ok) << Element::LastFailure();
        expect(price, price + 1);
    }
}

// Another record may have got its number.
TEST_F(RollbackTest, NoEditOfARolledBackElementReachesAnother) {
    for (const bool isCopy : {true, false}) {
        // The two objects made below know the record either by copying mine or by opening its
        // number, and both kinds must notice that it was rolled back.
        for (const FeatureType feature : {featurePlain, featureSingleUser}) {
            SCOPED_TRACE(testing::Message() << "copy " << isCopy << ", feature " << feature);
            CAccnt mine(0, feature);
            EXPECT_TRUE(AllTaken({mine.SetType(ACCNT_BANK), mine.SetName("Mine")}));
            std::unique_ptr<CAccnt> edited, posted;
            {
                const DBMgr::DMTransactionHelper larger;
                ASSERT_EQ(mine.Save(), Result::ok) << Element::LastFailure();
                // One of the two gets a change to a user field, the other to an internal field,
                // since these are written in different ways.
                for (auto* element : {&edited, &posted}) {
                    *element = isCopy ? std::make_unique<CAccnt>(mine)
                                      : std::make_unique<CAccnt>(mine.GetRecNum(), feature);
                }
                EXPECT_EQ(edited->SetDesc("Copy", nobody), Result::ok);
                posted->InternalSetLastMatchedTx({1, 2, 2020});
                EXPECT_EQ(mine.SetDesc("Mine", nobody), Result::ok);
            }
            const int other = AddAccount(ACCNT_BANK, "Other");
            // The rest of the test means something only if the new account did get the number that
            // the edited object still holds, so the test stops here if it didn't.
            ASSERT_EQ(edited->GetRecNum(), other);
            EXPECT_EQ(mine.SetName("Mine too", nobody), Result::ok);
            // Tried twice because a first refusal mustn't clear the mark that the record is gone;
            // otherwise the second attempt would write into "Other".
            for (int tries = 0; tries < 2; ++tries) {
                EXPECT_TRUE(Result::Failed(edited->Save()));
                EXPECT_FALSE(edited->WriteToDisk());
                EXPECT_FALSE(posted->WriteToDisk(writeInternalFields));
            }
            EXPECT_STREQ(CAccnt(other, featurePlain).GetName(), "Other");
            const CAccnt stored(other, featureFreshCopy);
            EXPECT_STREQ(stored.GetDesc(), "");
            EXPECT_EQ(stored.GetLastMatchedTx(), DateType32{});
            // Giving the object a record number explicitly points it at the new record. From then
            // on it shows that account, no longer refused and without its old change.
            posted->SetRecNum(other);
            EXPECT_STREQ(posted->GetName(), "Other");

            // Mine was the one that added the record, so unlike the others it may add it again. It
            // gets another number and keeps the description entered after its first save.
            EXPECT_EQ(mine.Save(), Result::ok) << Element::LastFailure();
            EXPECT_NE(mine.GetRecNum(), other);
            EXPECT_STREQ(CAccnt(mine.GetRecNum(), featureFreshCopy).GetDesc(), "Mine");
            ASSERT_TRUE(CAccnt(other, featurePlain).DeleteElement());
            ASSERT_TRUE(mine.DeleteElement());
        }
    }
}

// Mine has an unsaved description and sees a balance of 40 that is then rolled back. WriteToDisk,
// without a save, has to store the description and leave the balance at 0.
TEST_F(RollbackTest, AWriteWithoutASaveStoresNoBalanceThatWasSeenBeforeARollback) {
    for (const bool isInternalChanged : {false, true}) {
        SCOPED_TRACE(isInternalChanged);
        CAccnt mine(AddAccount(ACCNT_BANK, isInternalChanged ? "Changed" : "Seen"), featurePlain);
        EXPECT_EQ(mine.SetDesc("Mine", nobody), Result::ok);
        {
            const DBMgr::DMTransactionHelper larger;
            CAccnt posted(mine.GetRecNum(), featurePlain);
            posted.KeepEndingBal(Dollars(40), Dollars(40));
            ASSERT_TRUE(posted.WriteToDisk(writeInternalFields));
            EXPECT_EQ(mine.GetEndingBal(), Dollars(40));
            // With an internal field of its own to write, mine could carry the balance it has seen
            // along with it, as both are internal fields.
            if (isInternalChanged) mine.InternalSetLastMatchedTx({1, 2, 2020});
        }
        EXPECT_TRUE(mine.WriteToDisk()) << Element::LastFailure();
        EXPECT_EQ(Balance(mine.GetRecNum()), 0);
        const CAccnt stored(mine.GetRecNum(), featureFreshCopy);
        EXPECT_STREQ(stored.GetDesc(), "Mine");
        EXPECT_EQ(stored.GetLastMatchedTx().IsSet(), isInternalChanged);
    }
}

TEST_F(RollbackTest, AnUnchangedElementShowsNoBalanceThatWasRolledBack) {
    // Makes a commit fail, but posts 500 to the account first and lets the element under test see
    // it. The account is held by reference, so it has to outlive this object.
    struct FailingPosting : FailingCommits {
        explicit FailingPosting(const CAccnt& account) : read(account) {}
        void OnApprove(Util::Status& status, const DBMgr::ApproveDataCommit* commit) override {
            // Other databases may be committed as well; the posting belongs to the company's
            // alone.
            if (commit->m_database != &Db()) return;
            CAccnt posted(read.GetRecNum(), featurePlain);
            posted.KeepEndingBal(Dollars(500), Dollars(500));
            EXPECT_TRUE(posted.WriteToDisk(writeInternalFields));
            EXPECT_EQ(read.GetEndingBal(), Dollars(500));
            // Comes last, so that the commit is refused only after the posting was written and
            // read.
            FailingCommits::OnApprove(status, commit);
        }
        const CAccnt& read;
    };
    CAccnt mine(AddAccount(ACCNT_BANK, "Bank"), featurePlain);
    // Four ways to reach a commit, each giving true on success. The last doesn't touch the element
    // at all: it merely has the element read a balance while someone else's transaction fails.
    const std::pair<const char*, std::function<bool()>> all[] = {
        {"save", [&] { return !Result::Failed(mine.Save()); }},
        {"write", [&] { return mine.WriteToDisk(); }},
        {"write of internal fields", [&] { return mine.WriteToDisk(writeInternalFields); }},
        {"transaction of others", [] { return DBMgr::DMTransactionHelper().Commit().Succeeded(); }},
    };
    for (const auto& [what, run] : all) {
        for (const bool isLocked : {false, true}) {
            SCOPED_TRACE(testing::Message() << what << ", locked " << isLocked);
            ASSERT_TRUE(!isLocked || mine.AcquireWriteLock());
            {
                // Has its own scope, so that commits work again before the lock and the balance
                // are checked.
                const FailingPosting failing(mine);
                EXPECT_FALSE(run());
            }
            mine.ReleaseAllLocks();
            // Nor is anybody told of a change.
            LockReturnInfoType answer;
            // A lock is refused to an element whose record was changed by others. Getting it here
            // shows that the rolled-back posting left no such mark.
            EXPECT_TRUE(mine.AcquireWriteLock(&answer)) << ExplainRefusedLock().GetMessage();
            mine.ReleaseAllLocks();
            EXPECT_TRUE(mine.GetEndingBal().IsZero());
        }
    }
}

// Unlike an unchanged element, this one can't simply be read again, because that would lose its
// own edits. It has to drop the values of others one by one and keep the contact and the flag.
TEST_F(RollbackTest, AChangedElementShowsNothingOfOthersThatWasRolledBack) {
    enum Others { nobodyEdits, theyEdit };
    for (const bool isLocked : {false, true}) {
        for (const Others since : {nobodyEdits, theyEdit}) {
            SCOPED_TRACE(testing::Message() << "locked " << isLocked << ", since " << since);
            CName mine(MakeName(NAME_CUSTOMER, "Adams"));
            ASSERT_EQ(mine.Save(), Result::ok);
            // Stores the same text as company name and as attribute, so both kinds of value can be
            // followed through the rollback.
            const auto theySet = [&](const char* company) {
                CName theirs(mine.GetRecNum(), featurePlain);
                EXPECT_EQ(theirs.SetCompanyName(company), Result::ok);
                SetAttribute(theirs, "Depot", company);
                ASSERT_EQ(theirs.Save(), Result::ok) << Element::LastFailure();
            };
            {
                const DBMgr::DMTransactionHelper larger;
                theySet("Rolled back");
                PostTo(mine.GetRecNum());
                ASSERT_TRUE(!isLocked || mine.AcquireWriteLock());
                EXPECT_EQ(mine.SetContact1("Ann", nobody), Result::ok);
                mine.InternalSetHasUnbilledReimbursable(true);
            }
            if (since == theyEdit) theySet("Later");
            // Empty even where "Later" has been stored since: an element with edits of its own
            // goes back to the value from before the transaction.
            EXPECT_STREQ(mine.GetCompanyName(), "");
            // Only the rolled-back text is ruled out; none at all or the later one would both do.
            EXPECT_NE(AttributeOf(mine, "Depot"), "Rolled back");
            EXPECT_FALSE(mine.GetFirstOpenDate().IsSet());
            EXPECT_STREQ(mine.GetContact1(), "Ann");
            EXPECT_TRUE(mine.GetHasUnbilledReimbursable());
            // What was read meanwhile doesn't count as told.
            if (!isLocked) {
                const ElementWriteLock lock(mine);
                // The lock is refused just when others have edited the record since. The attempt
                // also tells mine of that edit, after which the save below is accepted and leaves
                // "Later" in place.
                EXPECT_EQ(bool(lock), since == nobodyEdits);
            }
            ASSERT_EQ(mine.Save(), Result::ok) << Element::LastFailure();
            mine.ReleaseAllLocks();
            const CName stored(mine.GetRecNum(), featureFreshCopy);
            EXPECT_STREQ(stored.GetCompanyName(), since == theyEdit ? "Later" : "");
            EXPECT_STREQ(stored.GetContact1(), "Ann");
            EXPECT_TRUE(stored.GetHasUnbilledReimbursable());
            ASSERT_TRUE(CName(mine.GetRecNum(), featurePlain).DeleteElement());
        }
    }
}

// The field ends at the value that was saved, so it looks unchanged, but the rollback has taken
// that value out of the record.
TEST_F(RollbackTest, AnInternalFieldThatWasSetBackIsStoredAsItIsShown) {
    CName mine(MakeName(NAME_CUSTOMER, "Adams"));
    ASSERT_EQ(mine.Save(), Result::ok);
    {
        const DBMgr::DMTransactionHelper larger;
        mine.InternalSetTransmitMemo(true);
        ASSERT_EQ(mine.Save(), Result::ok);
        mine.InternalSetTransmitMemo(false);
        mine.InternalSetTransmitMemo(true);
    }
    // The test doesn't demand one value or the other, only that the stored one is the one the user
    // was shown.
    const bool isShown = mine.GetTransmitMemo();
    ASSERT_EQ(mine.Save(), Result::ok) << Element::LastFailure();
    EXPECT_EQ(bool(CName(mine.GetRecNum(), featureFreshCopy).GetTransmitMemo()), isShown);
}

// A write first takes over what others have stored. When it then fails and everything is rolled
// back, the text it took over must go too, although mine had no change of its own.
TEST_F(RollbackTest, AnUnchangedElementShowsNoTextThatItsFailedWriteHadTakenOver) {
    CAccnt mine(AddAccount(ACCNT_BANK, "Bank"), featurePlain);
    // Read and locked before theirs writes, so that mine still holds the empty description when
    // its own write begins.
    ASSERT_TRUE(mine.ReadFromDisk());
    ASSERT_TRUE(mine.AcquireWriteLock());
    {
        const DBMgr::DMTransactionHelper larger;
        CAccnt theirs(mine.GetRecNum(), featurePlain);
        EXPECT_EQ(theirs.SetDesc("Theirs", nobody), Result::ok);
        ASSERT_TRUE(theirs.WriteToDisk()) << Element::LastFailure();
        // Has to follow the write of theirs, which would fail as well. From here on updates of
        // accounts fail, and the write of mine stops midway.
        Break("UPDATE ON accounts");
        EXPECT_FALSE(mine.WriteToDisk());
    }
    mine.ReleaseAllLocks();
    EXPECT_STREQ(mine.GetDesc(), "");
}

// The record doesn't hold it, so it mustn't be read again.
TEST_F(RollbackTest, AnOpeningBalanceThatAWriteHasLeftToTheSaveOutlivesAFailure) {
    AddAccount(ACCNT_BANK, "Other", 0, 1);  // with the account against which it is posted
    CAccnt account = Make(ACCNT_BANK, "Bank");
    EXPECT_EQ(account.SetBalance(Dollars(500), nobody), Result::ok);
    EXPECT_EQ(account.SetBalDate({1, 2, 2020}, nobody), Result::ok);
    // Stores the account but doesn't post the 500, which now exists in the element alone until a
    // save takes it.
    ASSERT_TRUE(account.WriteToDisk());
    {
        const FailingCommits failing;
        EXPECT_TRUE(Result::Failed(account.Save()));
    }
    ASSERT_EQ(account.Save(), Result::ok) << Element::LastFailure();
    EXPECT_EQ(Balance(account.GetRecNum()), 500);
}

// Only a part of the larger transaction may be rolled back, and others may write before the retry.
TEST_F(RollbackTest, ARetryKeepsEarlierSavesWhateverIsWrittenBeforeIt) {
    enum Before { nobodyWrote, theyWrote, iWrote };
    enum After { nobodyWrites, aPostingDoes, aPostingElsewhereDoes, theyWrite };
    OtherUser ben(path);
    for (const Before before : {nobodyWrote, theyWrote, iWrote}) {
        // Either the inner transaction is rolled back by itself and the retry runs in the outer
        // one, or the inner one is committed and then lost with the outer. With the case that is
        // skipped, this makes 3 times 7, or 21 passes.
        for (const bool isPart : {true, false}) {
            for (const After after :
                 {nobodyWrites, aPostingDoes, aPostingElsewhereDoes, theyWrite}) {
                // Nobody else can write while the transaction is open.
                if (isPart && after == aPostingElsewhereDoes) continue;
                SCOPED_TRACE(testing::Message()
                             << "before " << before << ", part " << isPart << ", after " << after);
                CName mine(MakeName(NAME_CUSTOMER, "Adams"));
                ASSERT_EQ(mine.Save(), Result::ok);
                const auto save = [](CName& name) {
                    ASSERT_EQ(name.Save(), Result::ok) << Element::LastFailure();
                };
                const auto theySave = [&](const char* company) {
                    CName theirs(mine.GetRecNum(), featurePlain);
                    theirs.SetCompanyName(company);
                    save(theirs);
                };
                const auto retry = [&] {
                    if (after == theyWrite) theySave("Later");
                    if (after == aPostingDoes) PostTo(mine.GetRecNum());
                    if (after == aPostingElsewhereDoes) PostAs(ben, mine.GetRecNum());
                    const ElementWriteLock lock(mine);
                    // A posting changes internal fields only and doesn't stand in the way of the
                    // lock; an edit by theirs does. The save after it has to succeed in either
                    // case.
                    EXPECT_EQ(bool(lock), after != theyWrite) << ExplainRefusedLock().GetMessage();
                    save(mine);
                };
                {
                    DBMgr::DMTransactionHelper larger;
                    if (before == theyWrote) theySave("Acme");
                    if (before == iWrote) {
                        mine.SetContact1("Ann", nobody);
                        save(mine);
                    }
                    {
                        DBMgr::DMTransactionHelper part;
                        // The first number is saved and the second only entered, with a save of
                        // theirs between, so the retry has to join the two around a value that
                        // isn't its own.
                        mine.SetTel1("555", nobody);
                        save(mine);
                        theySave("Rolled back");
                        mine.SetTel2("556", nobody);
                        if (!isPart) {
                            EXPECT_OK(part.Commit());
                        }
                    }
                    // Here the inner transaction is already gone while the outer one is still
                    // open, so the retry is stored by the outer commit.
                    if (isPart) {
                        retry();
                        EXPECT_OK(larger.Commit());
                    }
                }
                if (!isPart) retry();
                const CName stored(mine.GetRecNum(), featureFreshCopy);
                EXPECT_STREQ(stored.GetTel1(), "555");
                EXPECT_STREQ(stored.GetTel2(), "556");
                // When only the part is rolled back, "Ann" is still in the record from the outer
                // transaction. When all is rolled back, the retry has to write it once more.
                EXPECT_STREQ(stored.GetContact1(), before == iWrote ? "Ann" : "");
                // "Later" is stored after the rollback and stays. "Acme" survives only where its
                // own outer transaction was committed. "Rolled back" must not appear in any case.
                EXPECT_STREQ(stored.GetCompanyName(), after == theyWrite              ? "Later"
                                                      : isPart && before == theyWrote ? "Acme"
                                                                                      : "");
                ASSERT_TRUE(CName(mine.GetRecNum(), featurePlain).DeleteElement());
            }
        }
    }
}

TEST_F(RollbackTest, ARetryMayComeAfterTheRestOfTheTransactionWasStored) {
    CName mine(MakeName(NAME_CUSTOMER, "Adams"));
    {
        DBMgr::DMTransactionHelper larger;
        ASSERT_EQ(mine.Save(), Result::ok);
        {
            const DBMgr::DMTransactionHelper part;
            EXPECT_EQ(mine.SetTel1("555", nobody), Result::ok);
            ASSERT_EQ(mine.Save(), Result::ok) << Element::LastFailure();
            EXPECT_EQ(mine.SetTel2("556", nobody), Result::ok);
        }
        // Commits the first save of mine after its second was taken back. The retry then meets a
        // record that was stored in the meantime, by the element itself, and must not be refused
        // for that.
        EXPECT_OK(larger.Commit());
    }
    ASSERT_EQ(mine.Save(), Result::ok) << ExplainRefusedLock().GetMessage();
    const CName stored(mine.GetRecNum(), featureFreshCopy);
    EXPECT_STREQ(stored.GetTel1(), "555");
    EXPECT_STREQ(stored.GetTel2(), "556");
}

// The first save posts the 500, and the saves after it have nothing left to post. First the inner
// and then the outer transaction is rolled back; the inner rollback mustn't wipe out the memory
// that the outer one still has to give the 500 back.
TEST_F(RollbackTest, AnOpeningBalanceOutlivesARollbackWithinARollback) {
    AddAccount(ACCNT_BANK, "Other", 0, 1);  // with the account against which it is posted
    CAccnt account = Make(ACCNT_BANK, "Bank");
    EXPECT_EQ(account.SetBalance(Dollars(500), nobody), Result::ok);
    // The edit after the save leaves the element with an unsaved change at the moment its
    // transaction is rolled back.
    const auto saveAndEdit = [&](const char* text) {
        ASSERT_EQ(account.Save(), Result::ok) << Element::LastFailure();
        EXPECT_EQ(account.SetDesc(text, nobody), Result::ok);
    };
    {
        const DBMgr::DMTransactionHelper larger;
        ASSERT_EQ(account.Save(), Result::ok) << Element::LastFailure();
        {
            const DBMgr::DMTransactionHelper part;
            saveAndEdit("First");
        }
        saveAndEdit("Second");
    }
    ASSERT_EQ(account.Save(), Result::ok) << Element::LastFailure();
    EXPECT_EQ(Balance(account.GetRecNum()), 500);
    Audit();
}

// Mine has written only internal fields before the rollback, so there is no earlier save to
// repeat. The retry may bring the bank number but not the description of theirs, which was in the
// record when that number was entered.
TEST_F(RollbackTest, ARetryAfterAWriteOfInternalFieldsBringsBackNothingOfOthers) {
    CAccnt mine(AddAccount(ACCNT_BANK, "Bank"), featurePlain);
    {
        const DBMgr::DMTransactionHelper larger;
        mine.InternalSetLastMatchedTx({1, 2, 2020});
        ASSERT_TRUE(mine.WriteToDisk(writeInternalFields)) << Element::LastFailure();
        CAccnt theirs(mine.GetRecNum(), featurePlain);
        theirs.SetDesc("Theirs", nobody);
        ASSERT_EQ(theirs.Save(), Result::ok);
        EXPECT_EQ(mine.SetBankNum("1", nobody), Result::ok);
    }
    EXPECT_EQ(mine.Save(), Result::ok) << Element::LastFailure();
    EXPECT_STREQ(CAccnt(mine.GetRecNum(), featureFreshCopy).GetDesc(), "");
}

TEST_F(RollbackTest, ARetryTakesBackNothingOfAnEarlierRollback) {
    CName mine(MakeName(NAME_CUSTOMER, "Adams"));
    ASSERT_EQ(mine.Save(), Result::ok);
    {
        const DBMgr::DMTransactionHelper larger;
        mine.SetTel1("555", nobody);
        ASSERT_EQ(mine.Save(), Result::ok);
        CName theirs(mine.GetRecNum(), featurePlain);
        theirs.SetCompanyName("Acme");
        ASSERT_EQ(theirs.Save(), Result::ok);
        EXPECT_STREQ(mine.GetCompanyName(), "Acme");
    }
    // The first rollback has to remove the company name that mine had merely read from theirs.
    EXPECT_STREQ(mine.GetCompanyName(), "");
    {
        const DBMgr::DMTransactionHelper larger;
        // Now the same text is an entry of mine. If a note from the first rollback still marked
        // "Acme" as somebody else's, the retry after the second would leave it out.
        mine.SetCompanyName("Acme");
        ASSERT_EQ(mine.Save(), Result::ok);
        mine.SetTel1("555", nobody);
    }
    ASSERT_EQ(mine.Save(), Result::ok);
    EXPECT_STREQ(CName(mine.GetRecNum(), featureFreshCopy).GetCompanyName(), "Acme");
}

// Internal fields may be written without regard to edits of others, so a retry needs no lock and
// isn't refused. It must store its own date and leave their description as it is.
TEST_F(RollbackTest, AnInternalFieldIsWrittenAgainOverOthersEdits) {
    for (const int writes : {1, 2}) {
        for (const bool isPart : {false, true}) {
            SCOPED_TRACE(testing::Message() << writes << " writes, part " << isPart);
            CAccnt mine(AddAccount(ACCNT_BANK, "Bank"), featurePlain);
            const auto setDay = [&](std::uint8_t day) {
                mine.InternalSetLastMatchedTx({day, 2, 2020});
            };
            const auto write = [&] {
                ASSERT_TRUE(mine.WriteToDisk(writeInternalFields)) << Element::LastFailure();
            };
            std::optional<DBMgr::DMTransactionHelper> larger;
            // Adds an earlier write to an outer transaction that will be committed. The rollback
            // of the part then goes back to day 8 instead of to no date.
            if (isPart) {
                larger.emplace();
                setDay(8);
                write();
            }
            {
                const DBMgr::DMTransactionHelper part;
                // With two writes, days 1 and 2 are written and taken back. Day 5 is set
                // afterwards without a write, and it is the one the retry has to store.
                for (int i = 0; i < writes; ++i) {
                    setDay(1 + i);
                    write();
                }
                setDay(5);
            }
            ASSERT_EQ(
                Edit(mine.GetRecNum(), [](auto& theirs) { theirs.SetDesc("Theirs", nobody); }),
                Result::ok);
            write();
            if (larger) {
                EXPECT_OK(larger->Commit());
            }
            const CAccnt stored(mine.GetRecNum(), featureFreshCopy);
            // The extra parentheses keep the commas within the braces from being read as separate
            // arguments of the macro.
            EXPECT_EQ(stored.GetLastMatchedTx(), (DateType32{5, 2, 2020}));
            EXPECT_STREQ(stored.GetDesc(), "Theirs");
            ASSERT_TRUE(CAccnt(mine.GetRecNum(), featurePlain).DeleteElement());
        }
    }
}

// Its balance came with the transaction that its opening balance became.
TEST_F(RollbackTest, ANewElementKeepsItsInternalFieldsButNotItsBalance) {
    AddAccount(ACCNT_BANK, "Other", 0, 1);  // with the account against which it is posted
    CAccnt account = Make(ACCNT_BANK, "Bank");
    EXPECT_EQ(account.SetBalance(Dollars(500), nobody), Result::ok);
    {
        const DBMgr::DMTransactionHelper larger;
        ASSERT_EQ(account.Save(), Result::ok) << Element::LastFailure();
        // The first write carries no date, the second carries day 1, and day 2 is still unwritten
        // when the transaction ends. The save afterwards must store day 2.
        for (const std::uint8_t day : {1, 2}) {
            ASSERT_TRUE(account.WriteToDisk(writeInternalFields)) << Element::LastFailure();
            account.InternalSetLastMatchedTx({day, 2, 2020});
        }
    }
    ASSERT_EQ(account.Save(), Result::ok) << Element::LastFailure();
    // The retry posts the opening balance anew. If the balance from the rolled-back posting were
    // kept beside it, the 500 could be counted twice.
    EXPECT_EQ(Balance(account.GetRecNum()), 500);
    EXPECT_EQ(CAccnt(account.GetRecNum(), featureFreshCopy).GetLastMatchedTx(),
              (DateType32{2, 2, 2020}));
    Audit();
}

// A card number is encrypted for one record number; addresses and accounts are rows of their own.
TEST_F(RollbackTest, ARetryWritesWhatANameKeepsUnderItsNumber) {
    enum Kind { isStored, isNew, isNewAndItsNumberTaken };
    const int expense = AddAccount(ACCNT_EXPENSE, "Post");
    for (const NameTypeType type : {NAME_CUSTOMER, NAME_VENDOR}) {
        for (const Kind kind : {isNew, isNewAndItsNumberTaken, isStored}) {
            for (const bool isPostedTo : {false, true}) {
                SCOPED_TRACE(testing::Message()
                             << "type " << type << ", kind " << kind << ", posted " << isPostedTo);
                CName mine(MakeName(type, "Adams")), other(MakeName(type, "Baker"));
                if (kind == isStored) {
                    ASSERT_EQ(mine.Save(), Result::ok);
                }
                {
                    const DBMgr::DMTransactionHelper larger;
                    EXPECT_EQ(mine.SetEncryptedCreditCardNumber("4111111111111234"), Result::ok);
                    Address address;
                    address.SetName("Dock");
                    address.SetLine(0, "1 Pier Road");
                    EXPECT_EQ(mine.AddShipToAddressAsDefault(address), Result::ok);
                    if (type == NAME_VENDOR) {
                        EXPECT_EQ(mine.VendorPrefillAccountUpdate(&expense, 1), Result::ok);
                    }
                    ASSERT_EQ(mine.Save(), Result::ok) << Element::LastFailure();
                    // Makes mine read its record again inside the transaction. Its address and
                    // account then come from rows that the rollback is about to remove, and the
                    // retry must still be able to write them.
                    if (isPostedTo) {
                        PostTo(mine.GetRecNum());
                        EXPECT_EQ(mine.GetShipToAddressCount(), 1);
                        EXPECT_EQ(mine.GetPrefillAccount1().IsValid(), type == NAME_VENDOR);
                    }
                    EXPECT_EQ(mine.SetTel1("555", nobody), Result::ok);
                }
                // Another name, with a card of its own, is saved before the retry and can take the
                // number that mine had. Mine then has to store its card and its rows under a
                // different number.
                if (kind == isNewAndItsNumberTaken) {
                    EXPECT_EQ(other.SetEncryptedCreditCardNumber("4111111111115678"), Result::ok);
                    ASSERT_EQ(other.Save(), Result::ok) << Element::LastFailure();
                }
                ASSERT_EQ(mine.Save(), Result::ok) << Element::LastFailure();
                // After closing and opening again, the card, address and account can only come
                // from the company file, not from anything still held in memory.
                CloseCompany();
                Reopen();
                const CName stored(mine.GetRecNum(), featureFreshCopy);
                EXPECT_STREQ(stored.GetViewableCreditCardNumber().c_str(), "4111111111111234");
                EXPECT_STREQ(stored.GetDefaultShipTo(0), "1 Pier Road");
                EXPECT_EQ(stored.GetPrefillAccount1().GetRecNum(),
                          type == NAME_VENDOR ? expense : 0);
                if (kind == isNewAndItsNumberTaken) {
                    // The other name must have kept its own card and must not have received the
                    // address that was meant for mine.
                    const CName taker(other.GetRecNum(), featureFreshCopy);
                    EXPECT_STREQ(taker.GetViewableCreditCardNumber().c_str(), "4111111111115678");
                    EXPECT_EQ(taker.GetShipToAddressCount(), 0);
                    ASSERT_TRUE(CName(other.GetRecNum(), featurePlain).DeleteElement());
                }
                ASSERT_TRUE(CName(mine.GetRecNum(), featurePlain).DeleteElement());
            }
        }
    }
}

// The rollback brings back the row of the removed address. The retry has to remove it once more,
// although the later edit concerns only the telephone number.
TEST_F(RollbackTest, ARetryRemovesAShipToAddressAgain) {
    CName mine(MakeName(NAME_CUSTOMER, "Adams"));
    Address address;
    address.SetName("Dock");
    EXPECT_EQ(mine.AddShipToAddress(address), Result::ok);
    ASSERT_EQ(mine.Save(), Result::ok) << Element::LastFailure();
    {
        const DBMgr::DMTransactionHelper larger;
        EXPECT_EQ(mine.DeleteShipToAddress(1), Result::ok);
        ASSERT_EQ(mine.Save(), Result::ok) << Element::LastFailure();
        // Changes the record after the removal was saved, so that the element has a reason to read
        // it again before the rollback.
        PostTo(mine.GetRecNum());
        EXPECT_EQ(mine.SetTel1("555", nobody), Result::ok);
    }
    ASSERT_EQ(mine.Save(), Result::ok) << Element::LastFailure();
    EXPECT_EQ(CName(mine.GetRecNum(), featureFreshCopy).GetShipToAddressCount(), 0);
}

}  // namespace
