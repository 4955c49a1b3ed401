// Two who edit one record at the same time, what the engine does for any list, and books that have
// lost a record.
#include "frame/refused_setters.h"
#include "lists/items/el_citem.h"
#include "lists/payroll/el_cworkerscompcode.h"
#include "lists/pricing/el_pricelevel_form.h"
#include "lists/units/el_cunit.h"
#include "platform/entryline/transaction.h"
#include "platform/rollbook/list_locks.h"
#include "platform/rollbook/list_questions.h"
#include "platform/rollbook/locked_copy.h"
#include "platform/rollbook/notifications.h"
#include "platform/rollbook/reverse_migration.h"
#include "platform/rollbook/session.h"
#include "platform/rollbook/verify.h"
#include "platform/wageworks/payroll_employee.h"
#include "tests/accounts/accounts.h"
#include "tests/engine/every_list.h"

using namespace OvEnumerations;

namespace {

// The rival is either a second element in this program or an OtherUser, who has a database and
// locks of his own on the same path. What the second one does is unknown here until changes are
// taken over or the record is read or saved.
class RivalEditTest : public AccountTest {
  protected:
    static int AddName(NameTypeType type) {
        const auto made = MakeFor(EL_NAME);
        auto& name = static_cast<CName&>(*made);
        EXPECT_EQ(name.SetType(type), Result::ok);
        // The name is copied into a string first, since GetName points into the element that the
        // setter is about to change.
        EXPECT_EQ(name.SetFirst(std::string(name.GetName()).c_str()), Result::ok);
        EXPECT_EQ(made->Save(), Result::ok);
        return made->GetRecNum();
    }
    // Makes a group with two lines, at places 0 and 1. Only the number is returned, so that each
    // rival opens an element of his own.
    static int AddGroup(const CItem& first, const CItem& second) {
        CItem group(0, featurePlain);
        group.SetName("Kit");
        group.SetType(ITEM_GROUP);
        group.SetSubCount(2);
        group.SetSubItem(0, first);
        group.SetSubItem(1, second);
        EXPECT_EQ(group.Save(), Result::ok);
        return group.GetRecNum();
    }
    // The second is told of the first, and tries again.
    static void SaveBoth(Element& first, Element& second) {
        // The order of the arguments decides who is refused: the first is written, the second has
        // to carry its changes over to the newer record. A failed ASSERT leaves only this helper,
        // and the test goes on.
        ASSERT_EQ(first.Save(), Result::ok);
        EXPECT_EQ(second.Save(), ListResult::noWriteLock);
        EXPECT_EQ(second.Save(), Result::ok);
    }
    // For edits that can't be carried over. One refusal would not show this, because an ordinary
    // conflict is also refused once and then saved.
    static void ExpectRefusedForGood(Element& element) {
        for (int tries = 0; tries < 2; ++tries) {
            const ResultCode result = element.Save();
            EXPECT_EQ(result, ListResult::noWriteLock);
            // The text tells this refusal from the passing one, which has the same result code but
            // speaks of a change in the meantime.
            EXPECT_NE(TextOf(result, element).find("the same lines or figures"), std::string::npos);
        }
    }
};

TEST_F(RivalEditTest, BothKeepWhatTheyChangedOfACard) {
    const int customer = AddName(NAME_CUSTOMER);
    CName mine(customer, featurePlain), theirs(customer, featurePlain);
    mine.SetNameOnCard("A. Adams");
    theirs.SetCreditCardZip("97301");
    // Theirs goes first, so mine is the one that must merge. Had it written its whole record, the
    // zip code would be gone.
    SaveBoth(theirs, mine);
    const CName stored(customer, featurePlain);
    EXPECT_STREQ(stored.GetNameOnCard().c_str(), "A. Adams");
    EXPECT_STREQ(stored.GetCreditCardZip().c_str(), "97301");
}

TEST_F(RivalEditTest, BothKeepWhatTheyChangedOfAnEmployee) {
    const int employee = AddName(NAME_EMPLOYEE);
    CName mine(employee, featurePlain), theirs(employee, featurePlain);
    const DateType32 hired{1, 3, 2020}, released{1, 3, 2025};
    // The payroll part is a view of the name: what is set through it is saved, refused and merged
    // with the name itself.
    CPayrollEmployee::DownCast(mine).SetHireDate(hired);
    CPayrollEmployee::DownCast(theirs).SetReleaseDate(released);
    SaveBoth(theirs, mine);
    const CName stored(employee, featurePlain);
    EXPECT_EQ(CPayrollEmployee::DownCast(stored).GetHireDate(), hired);
    EXPECT_EQ(CPayrollEmployee::DownCast(stored).GetReleaseDate(), released);
}

TEST_F(RivalEditTest, AnEditThatBeginsWithOldValuesIsRefusedOnce) {
    OtherUser ben(path);
    // In the first turn the list still has the old row when the edit begins, in the second Refresh
    // has already brought the new one. The element has answered the old name in both, and that is
    // what counts.
    for (const bool isTakenOver : {false, true}) {
        SCOPED_TRACE(isTakenOver);
        CShip ship(AddTo(EL_SHIP), featurePlain);
        const std::string seen = ship.GetName();
        ben.Change(ship.GetRecNum(), "name = 'Courier'");
        if (isTakenOver) {
            EXPECT_OK(GetShipListPtr()->GetCache()->Refresh());
        }
        // The new name is made from the old one, as someone does who edits what the screen shows.
        // Saved without a word, it would replace Courier by a text that rests on a name no longer
        // there.
        EXPECT_EQ(ship.SetName((seen + "s").c_str()), Result::ok);
        EXPECT_EQ(ship.Save(), ListResult::noWriteLock);
        EXPECT_NE(TextOf(ListResult::noWriteLock, ship).find("in the meantime"), std::string::npos);
        EXPECT_EQ(ship.Save(), Result::ok);
    }
}

// Whatever was taken over, read or saved since.
TEST_F(RivalEditTest, OldValuesStayOldInAnElementThatIsKept) {
    OtherUser ben(path);
    const int emma = AddName(NAME_EMPLOYEE), code = AddTo(EL_WORKERS_COMP_CODE),
              glue = AddTo(EL_ITEM);
    // Reads, lets Ben change the record, takes his change over and only then writes. The save has
    // to be refused once, because the value written may have been worked out from the one read
    // before.
    const auto computeFrom = [&](Element& element, const char* change, auto read, auto write) {
        read();
        ChangeAs(ben, element.GetList(), element.GetRecNum(), change);
        EXPECT_OK(EdListTakeOverChanges());
        // This getter already answers from the new record. That must not make the element forget
        // that read() was answered from the old one.
        EXPECT_NE(*element.GetName(), '\0');
        write();
        EXPECT_EQ(element.Save(), ListResult::noWriteLock) << change;
        EXPECT_EQ(element.Save(), Result::ok) << Element::LastFailure();
    };
    CName employee(emma, featurePlain);
    // Taken before Ben's change and used after it, so an edit through a view that was kept counts
    // as one of the employee.
    CPayrollEmployee payroll = CPayrollEmployee::DownCast(employee);
    computeFrom(
        employee, "address_note = 'Moved'", [&] { payroll.GetHireDate(); },
        [&] {
            payroll.SetHireDate({1, 3, 2020});
        });
    CItem item(glue, featurePlain);
    // The same element goes through this twice. Being told and saving settle the first change
    // only, and the second has to be noticed afresh.
    for (const char* change : {"sales_price = 2000000", "sales_price = 3000000"}) {
        computeFrom(
            item, change, [&] { item.GetSalesPrice(); },
            [&] { EXPECT_EQ(item.SetSalesPrice(Dollars(5)), Result::ok); });
    }
    // Attributes lie beside the record.
    computeFrom(
        item, "recnum = recnum", [&] { item.GetAttributeContainer().ReadOnce(); },
        [&] { item.GetAttributeContainer().Set("Zone", "us", "North"); });
    // Here the name is the only thing read, and also what both change.
    CItem unread(glue, featurePlain);
    computeFrom(
        unread, "name = 'Nail'", [&] { unread.GetName(); },
        [&] { EXPECT_EQ(unread.SetName("Nut", nobody), Result::ok); });
    // The rate is set through a method that takes a date with it, not through a plain setter, and
    // must be refused all the same.
    CWorkersCompCode compensation(code, featurePlain);
    computeFrom(
        compensation, "modified = 7", [&] { compensation.GetCurrentRate(); },
        [&] { compensation.SetRateAndEffectiveDate(GetSystemDate(), Dollars(1)); });
}

// What Ben has changed stays, even where this program can't tell it from the record alone.
TEST_F(RivalEditTest, OldAttributesStayOldBesideAPosting) {
    OtherUser ben(path);
    const int cora = AddName(NAME_CUSTOMER);
    CName customer(cora, featurePlain);
    customer.GetAttributeContainer().Set("Depot", "us", "North");
    ASSERT_EQ(customer.Save(), Result::ok);
    // This reads the attributes, so the edit below rests on North while the file says South.
    customer.GetAttributeContainer().Find("Depot", "us");
    EXPECT_OK(ben.database->Execute("UPDATE element_attributes SET value = 'South'"));
    ChangeAs(ben, GetNameListPtr(), cora, "recnum = recnum");
    // A posting alone is no reason to refuse an edit. It comes after Ben's edit here, and must not
    // make that edit look like a posting too.
    PostAs(ben, GetNameListPtr(), cora, "first_open = '2020-02-01'");
    customer.GetAttributeContainer().Set("Depot", "us", "North 2");
    EXPECT_EQ(customer.Save(), ListResult::noWriteLock);
}

TEST_F(RivalEditTest, EachCopyOfAnElementIsToldOfOldValues) {
    OtherUser ben(path);
    CName first(AddName(NAME_CUSTOMER), featurePlain);
    first.GetAddr(0);
    // The copy is made after a getter has answered, so it inherits values that will be old once
    // Ben has saved.
    CName second(first);
    ChangeAs(ben, GetNameListPtr(), first.GetRecNum(), "phone = '555'");
    EXPECT_OK(EdListTakeOverChanges());
    // Only the first element reads again. Neither this nor the refusal of the second may count as
    // telling the other.
    first.GetAddr(0);
    // The second is refused and saved before the first has its turn. The first must still be told
    // once for itself, and then succeed.
    for (CName* name : {&second, &first}) {
        EXPECT_EQ(name->SetTel1("556", nobody), Result::ok);
        EXPECT_EQ(name->Save(), ListResult::noWriteLock);
        EXPECT_EQ(name->Save(), Result::ok) << Element::LastFailure();
    }
}

TEST_F(RivalEditTest, AnElementThatAddedItsRecordIsToldOfAnotherUsersEdit) {
    OtherUser ben(path);
    // Runs through every kind of list, so a new list is covered as soon as EveryList names it.
    for (const ListRow& row : EveryList()) {
        const auto added = MakeFor(row.type);
        SCOPED_TRACE(added->GetList()->m_description.name);
        ASSERT_EQ(added->Save(), Result::ok);
        // Sets no column to another value. The record still counts as edited, so the refusal below
        // can't depend on finding a difference in the fields.
        ChangeAs(ben, added->GetList(), added->GetRecNum(), "recnum = recnum");
        EXPECT_OK(EdListTakeOverChanges());
        // Hiding is an edit that elements of any list understand, so no list needs a case of its
        // own here.
        EXPECT_EQ(added->SetIsHidden(true, nobody), Result::ok);
        EXPECT_EQ(added->Save(), ListResult::noWriteLock);
        EXPECT_EQ(added->Save(), Result::ok) << Element::LastFailure();
    }
}

TEST_F(RivalEditTest, AnElementThatDropsItsChangesHidesNoEdit) {
    OtherUser ben(path);
    for (const bool isLocked : {false, true}) {
        CName idle(AddName(NAME_CUSTOMER), featurePlain);
        idle.GetCreditCardZip();
        {
            // Optional, so that only one of the two turns takes the lock. It ends with the block,
            // before Ben's edit.
            std::optional<ElementWriteLock> lock;
            if (isLocked) lock.emplace(idle);
            // There is nothing to drop. The call must still leave the element able to notice that
            // what it reads next has become old.
            idle.DropChanges();
            idle.GetTel1();
        }
        ChangeAs(ben, GetNameListPtr(), idle.GetRecNum(), "phone = '555'");
        EXPECT_OK(EdListTakeOverChanges());
        EXPECT_EQ(idle.SetTel1("556", nobody), Result::ok);
        EXPECT_EQ(idle.Save(), ListResult::noWriteLock) << isLocked;
    }

    CName kept(AddName(NAME_CUSTOMER), featurePlain);
    kept.GetTel1();
    {
        // A different element drops its changes after Ben's edit. Whatever it reads again for that
        // must not make the phone number that kept has answered pass for a current one.
        CName dropped(kept.GetRecNum(), featureInMemory);
        dropped.SetTel2("557", nobody);
        ChangeAs(ben, GetNameListPtr(), kept.GetRecNum(), "phone = '555'");
        dropped.DropChanges();
    }
    EXPECT_EQ(kept.SetTel1("556", nobody), Result::ok);
    EXPECT_EQ(kept.Save(), ListResult::noWriteLock);
}

TEST_F(RivalEditTest, ALockTellsOnceThatGettersHaveAnsweredOldValues) {
    CShip ship(AddTo(EL_SHIP), featurePlain);
    const std::string seen = ship.GetName();
    // This user lives for one statement only, so nothing of his stays open while the lock is
    // taken.
    OtherUser(path).Change(ship.GetRecNum(), "name = 'Courier'");
    LockReturnInfoType info;
    // The lock is refused although nobody holds it: the status is changed, not inUse. The caller
    // learns that what it shows is old, and the next attempt succeeds and answers the new name.
    EXPECT_FALSE(ship.AcquireWriteLock(&info));
    EXPECT_EQ(info.status, LockReturnInfoType::changed);
    EXPECT_TRUE(ship.AcquireWriteLock(&info));
    EXPECT_STREQ(ship.GetName(), "Courier");
    ship.ReleaseWriteLock();
}

TEST_F(RivalEditTest, AnEditThatIsBasedOnNothingOldIsNotRefused) {
    OtherUser ben(path);
    const int customer = AddName(NAME_CUSTOMER), glue = AddTo(EL_ITEM);
    ChangeAs(ben, GetNameListPtr(), customer, "phone = '555'");
    // Opened after Ben's edit and without asking any getter, so the e-mail address can't rest on
    // an old value. The first save must pass.
    CName unread(customer, featurePlain);
    EXPECT_EQ(unread.SetEmail("cora@example.com", nobody), Result::ok);
    EXPECT_EQ(unread.Save(), Result::ok) << Element::LastFailure();

    CItem posted(glue, featurePlain);
    EXPECT_NE(*posted.GetName(), '\0');
    // The name was read before this, but a posting only moves figures that the program keeps
    // itself. Refusing edits for that would disturb anyone who works while others post.
    PostAs(ben, GetItemListPtr(), glue, "latest_line_date = '2020-02-01'");
    EXPECT_EQ(posted.SetSalesPrice(Dollars(5)), Result::ok);
    EXPECT_EQ(posted.Save(), Result::ok) << Element::LastFailure();
}

TEST_F(RivalEditTest, AVendorsBankIsCarriedOver) {
    const int vendor = AddName(NAME_VENDOR);
    CName mine(vendor, featurePlain), theirs(vendor, featurePlain);
    StoreText(mine.GetVendorDirDepAccountDataPtr()->bankName, "First Bank");
    // The bank name was written through a pointer, past any setter. This call is what tells the
    // element that there is something to save.
    mine.SetVendorDirDepAccountInfoUpdated();
    theirs.SetCompanyName("Acme");
    SaveBoth(theirs, mine);
    CName stored(vendor, featurePlain);
    EXPECT_STREQ(stored.GetVendorDirDepAccountDataPtr()->bankName, "First Bank");
    EXPECT_STREQ(stored.GetCompanyName(), "Acme");
}

TEST_F(RivalEditTest, TheLinesOfAGroupAreNeverMixed) {
    const CItem first(AddTo(EL_ITEM), featurePlain), second(AddTo(EL_ITEM), featurePlain);
    CItem theirs(AddGroup(first, second), featurePlain);
    CItem mine(theirs.GetRecNum(), featurePlain);
    // Mine changes the quantity at place 1, which no longer exists once theirs is saved with a
    // single line. Merged line by line, the quantity would belong to nothing, so the lines of a
    // group are taken from one side as a whole.
    mine.SetGroupQty(1, Dollars(5));
    theirs.SetSubItem(0, second);
    theirs.SetSubCount(1);
    ASSERT_EQ(theirs.Save(), Result::ok);
    ExpectRefusedForGood(mine);
    const CItem stored(theirs.GetRecNum(), featurePlain);
    EXPECT_EQ(stored.GetSubCount(), 1);
    EXPECT_EQ(stored.GetSubItem(0), second);

    // Giving up its own changes is the way out: after that the element works on the lines that are
    // stored.
    mine.DropChanges();
    EXPECT_EQ(mine.SetGroupQty(0, Dollars(5)), Result::ok);
    EXPECT_EQ(mine.Save(), Result::ok);
    // This element was opened before the save and has no changes of its own, so it answers what
    // was saved since.
    EXPECT_EQ(stored.GetGroupQty(0), Dollars(5));
}

TEST_F(RivalEditTest, UnderOneLockTheLastLinesOfAGroupStayWhole) {
    const CItem first(AddTo(EL_ITEM), featurePlain), second(AddTo(EL_ITEM), featurePlain);
    CItem theirs(AddGroup(first, second), featurePlain);
    CItem mine(theirs.GetRecNum(), featurePlain);
    // The lock doesn't stop a second element in the same program, so theirs can be saved. Mine is
    // then written on top without a refusal.
    const ElementWriteLock lock(mine);
    mine.SetGroupQty(1, Dollars(5));
    mine.GetAttributeContainer().Set("Zone", "us", "North");
    theirs.SetSubItem(0, second);
    theirs.SetSubCount(1);
    theirs.GetAttributeContainer().Set("Route", "us", "7");
    ASSERT_EQ(theirs.Save(), Result::ok);
    ASSERT_EQ(mine.Save(), Result::ok) << Element::LastFailure();
    const CItem stored(theirs.GetRecNum(), featurePlain);
    // The lines are wholly those of the last save: two of them, the first item at place 0 and the
    // quantity 5 at place 1. Attributes are merged one by one instead, so Zone and Route are both
    // there.
    EXPECT_EQ(stored.GetSubCount(), 2);
    EXPECT_EQ(stored.GetSubItem(0), first);
    EXPECT_EQ(stored.GetGroupQty(1), Dollars(5));
    EXPECT_TRUE(stored.GetAttributeContainer().Find("Zone", "us"));
    EXPECT_TRUE(stored.GetAttributeContainer().Find("Route", "us"));
}

// The file that has the locks was tidied away, or his program is of an earlier version.
TEST_F(RivalEditTest, ALockThatAnotherUserDoesNotSeeHidesNoEditOfHis) {
    OtherUser ben(path);
    CShip ship(AddTo(EL_SHIP), featurePlain);
    const ElementWriteLock lock(ship);
    ship.SetName("Mine");
    ben.Change(ship.GetRecNum(), "name = 'Courier'");
    // With the lock in hand the result is fail, not noWriteLock. The lock was supposed to rule out
    // such a change, so the record itself has to be compared before it is written.
    EXPECT_EQ(ship.Save(), ListResult::fail);
    EXPECT_NE(Element::LastFailure().find("changed in the meantime"), std::string::npos);
    EXPECT_EQ(ship.Save(), Result::ok) << Element::LastFailure();

    const CItem first(AddTo(EL_ITEM), featurePlain), second(AddTo(EL_ITEM), featurePlain);
    CItem kit(AddGroup(first, second), featurePlain);
    const ElementWriteLock lockOfKit(kit);
    kit.SetGroupQty(1, Dollars(5));
    // Ben touches only the lines here. The change to the record that follows is what makes his
    // edit visible to the kit.
    EXPECT_OK(ben.database->Execute("DELETE FROM item_members WHERE place = 0"));
    ChangeAs(ben, kit.GetList(), kit.GetRecNum(), "modified = modified + 1");
    // Lines can't be merged, so trying again doesn't help, unlike with the name of the ship above.
    for (int tries = 0; tries < 2; ++tries) {
        EXPECT_EQ(kit.Save(), ListResult::fail);
        EXPECT_NE(Element::LastFailure().find("the same lines or figures"), std::string::npos);
    }
}

TEST_F(RivalEditTest, LinesThatWereRolledBackAreNobodysRivals) {
    // Who writes internal fields after the rollback. Such a write makes the record newer without
    // touching its lines, and must not be mistaken for the edit that was rolled back.
    enum Posted { nobodyPosts, thisProgramPosts, anotherPosts };
    const CItem first(AddTo(EL_ITEM), featurePlain), second(AddTo(EL_ITEM), featurePlain);
    OtherUser ben(path);
    const auto postTo = [&](int recNum, Posted by) {
        if (by == thisProgramPosts) {
            CItem posted(recNum, featurePlain);
            posted.InternalSetLatestTargDate({1, 2, 2020});
            // Writing the internal fields alone is how a posting reaches the record, without the
            // checks that Save makes for an edit.
            ASSERT_TRUE(posted.WriteToDisk(writeInternalFields));
        } else if (by == anotherPosts) {
            PostAs(ben, GetItemListPtr(), recNum, "latest_line_date = '2020-02-01'");
        }
    };
    for (const bool isOvertaken : {false, true}) {
        for (const Posted posted : {nobodyPosts, thisProgramPosts, anotherPosts}) {
            for (const int rollbacks : {1, 2}) {
                SCOPED_TRACE(testing::Message() << "overtaken " << isOvertaken << ", posted "
                                                << posted << ", rollbacks " << rollbacks);
                CItem mine(AddGroup(first, second), featurePlain);
                // With a change of its own made beforehand, mine is overtaken by the save inside
                // the transaction. Without one it has nothing that could be.
                if (isOvertaken) mine.SetName("Set");
                for (int rolledBack = 0; rolledBack < rollbacks; ++rolledBack) {
                    {
                        // Nothing commits this transaction, so the end of the block rolls it back,
                        // along with the lines that theirs has saved in it.
                        const DBMgr::DMTransactionHelper larger;
                        CItem theirs(mine.GetRecNum(), featurePlain);
                        theirs.SetGroupQty(0, Dollars(3));
                        ASSERT_EQ(theirs.Save(), Result::ok);
                        if (rolledBack == 0) {
                            // Inside the transaction the rival's lines are real, so an overtaken
                            // element is refused the lock once, and one without changes gets it.
                            // The quantity is set after that, on top of lines that are about to
                            // vanish.
                            const ElementWriteLock told(mine);
                            EXPECT_EQ(bool(told), !isOvertaken);
                            mine.SetGroupQty(1, Dollars(5));
                        }
                    }
                    postTo(mine.GetRecNum(), posted);
                }
                // The lines that stood in the way no longer exist, so the very first save has to
                // pass. The text is printed because a refusal here would say what it still holds
                // against the element.
                EXPECT_EQ(mine.Save(), Result::ok) << TextOf(ListResult::noWriteLock, mine);
                const CItem stored(mine.GetRecNum(), featureFreshCopy);
                EXPECT_EQ(stored.GetGroupQty(1), Dollars(5));
                EXPECT_STREQ(stored.GetName(), isOvertaken ? "Set" : "Kit");
                // The next turn adds a group with the same name, so this one has to go.
                ASSERT_TRUE(CItem(mine.GetRecNum(), featurePlain).DeleteElement());
            }
        }
    }
}

TEST_F(RivalEditTest, WhatIsUnchangedUnderOneLockIsJudgedAsItIsStored) {
    for (const FeatureType feature : {featurePlain, featureSeparateEdit}) {
        CName mine(AddName(NAME_OTHER), feature);
        const ElementWriteLock lock(mine);
        // Reads the record under the lock, so mine knows the type as NAME_OTHER while theirs
        // changes it to a customer.
        ASSERT_TRUE(mine.ReadFromDisk());
        CName theirs(mine.GetRecNum(), featurePlain);
        EXPECT_EQ(theirs.SetType(NAME_CUSTOMER), Result::ok);
        ASSERT_EQ(theirs.Save(), Result::ok);
        AddTo(EL_NAME, mine.GetRecNum());
        // Mine has changed nothing. The type it remembers must neither be written back nor be used
        // to judge the record, which is a customer by now.
        const ResultCode result = mine.Save();
        EXPECT_EQ(result, Result::ok) << TextOf(result, mine);
        EXPECT_EQ(CName(mine.GetRecNum(), featureFreshCopy).GetType(), NAME_CUSTOMER);
    }
}

TEST_F(RivalEditTest, UnderOneLockShipToAddressesAndOtherFieldsOfANameStay) {
    const auto addAddress = [](CName& name) {
        Address address;
        address.SetName("Dock");
        address.SetLine(0, "1 Pier Road");
        EXPECT_EQ(name.AddShipToAddressAsDefault(address), Result::ok);
    };
    const auto setPhone = [](CName& name) { EXPECT_EQ(name.SetTel1("555", nobody), Result::ok); };
    // Four turns: either side adds the address while the other sets the phone, and my edit is made
    // before or after theirs is saved. The outcome is the same each time.
    for (const bool isAddressMine : {false, true}) {
        for (const bool isEditedFirst : {false, true}) {
            SCOPED_TRACE(testing::Message()
                         << "address mine " << isAddressMine << ", first " << isEditedFirst);
            CName mine(AddName(NAME_CUSTOMER), featurePlain);
            CName theirs(mine.GetRecNum(), featurePlain);
            const ElementWriteLock lock(mine);
            ASSERT_TRUE(mine.ReadFromDisk());
            const auto edit = [&] { isAddressMine ? addAddress(mine) : setPhone(mine); };
            if (isEditedFirst) edit();
            isAddressMine ? setPhone(theirs) : addAddress(theirs);
            ASSERT_EQ(theirs.Save(), Result::ok) << Element::LastFailure();
            if (!isEditedFirst) edit();
            ASSERT_EQ(mine.Save(), Result::ok) << Element::LastFailure();
            const CName stored(mine.GetRecNum(), featurePlain);
            EXPECT_STREQ(stored.GetTel1(), "555");
            // One address, not two and not none: the merge neither adds it again nor drops it with
            // the older list.
            EXPECT_EQ(stored.GetShipToAddressCount(), 1);
            EXPECT_STREQ(stored.GetDefaultShipTo(0), "1 Pier Road");
        }
    }
}

TEST_F(RivalEditTest, NewCapitalsOfAShipToAddressOutliveAPosting) {
    CName mine(AddName(NAME_CUSTOMER), featurePlain);
    Address address;
    address.SetName("Dock");
    address.SetLine(0, "1 pier road");
    EXPECT_EQ(mine.AddShipToAddressAsDefault(address), Result::ok);
    ASSERT_EQ(mine.Save(), Result::ok) << Element::LastFailure();
    // Addresses are counted from 1. This is a copy, and the name learns of the new line only
    // through ModShipToAddress.
    address = *mine.GetShipToAddress(1);
    // Only capitals differ, so a comparison that ignores case would find nothing to keep when the
    // edit is carried over the posting.
    address.SetLine(0, "1 Pier Road");
    EXPECT_EQ(mine.ModShipToAddress(address), Result::ok);
    CName posted(mine.GetRecNum(), featurePlain);
    posted.InternalSetFirstOpenDate({1, 2, 2020});
    ASSERT_TRUE(posted.WriteToDisk(writeInternalFields));
    ASSERT_EQ(mine.Save(), Result::ok) << Element::LastFailure();
    EXPECT_STREQ(CName(mine.GetRecNum(), featureFreshCopy).GetDefaultShipTo(0), "1 Pier Road");
}

TEST_F(RivalEditTest, AddressesThatWereSavedAreNobodysChangeAndNotWrittenAgain) {
    CName mine(AddName(NAME_CUSTOMER), featurePlain);
    for (const char* name : {"Dock", "Mill"}) {
        Address address;
        address.SetName(name);
        EXPECT_EQ(mine.AddShipToAddress(address), Result::ok);
    }
    const auto change = [](CName& name, long number, const char* line) {
        Address address = *name.GetShipToAddress(number);
        address.SetLine(0, line);
        EXPECT_EQ(name.ModShipToAddress(address), Result::ok);
    };
    ASSERT_EQ(mine.Save(), Result::ok) << Element::LastFailure();
    {
        // Unlike in other tests the transaction is committed below, so both saves last.
        DBMgr::DMTransactionHelper larger;
        change(mine, 1, "1 Pier Road");
        CName theirs(mine.GetRecNum(), featurePlain);
        change(theirs, 2, "2 River Road");
        // Theirs is saved first. Mine still knows Mill without its line, and would erase it if it
        // wrote all its addresses instead of only the one it has changed.
        for (CName* name : {&theirs, &mine}) ASSERT_EQ(name->Save(), Result::ok);
        EXPECT_OK(larger.Commit());
    }
    EXPECT_STREQ(CName(mine.GetRecNum(), featureFreshCopy).GetShipToAddressAt(2, 0),
                 "2 River Road");
    // The lock is refused to an element with changes that were overtaken, so getting it shows that
    // the saved addresses no longer count as changes. It is released at the end of the statement.
    const auto expectLock = [&] {
        LockReturnInfoType info;
        EXPECT_TRUE(ElementWriteLock(mine, &info)) << ExplainRefusedLock().GetMessage();
    };
    expectLock();
    change(mine, 1, "3 Pier Road");
    ASSERT_EQ(mine.Save(), Result::ok) << Element::LastFailure();
    expectLock();
    change(mine, 1, "4 Pier Road");
    // Writes without Save. The addresses must be settled on this way too, or the lock below would
    // be refused.
    ASSERT_TRUE(mine.WriteToDisk()) << Element::LastFailure();
    expectLock();
    EXPECT_STREQ(mine.GetShipToAddressAt(1, 0), "4 Pier Road");
}

TEST_F(RivalEditTest, AnInternalFieldIsCarriedOverAPostingWithOrWithoutTheLock) {
    const int other = AddAccount(ACCNT_BANK, "Other");
    for (const bool isLocked : {false, true}) {
        const int bank = AddAccount(ACCNT_BANK, isLocked ? "Locked" : "Plain");
        CAccnt mine(bank, featurePlain);
        // The lock is taken in the second turn only, as the condition ends early in the first.
        ASSERT_TRUE(!isLocked || mine.AcquireWriteLock());
        EXPECT_EQ(mine.SetDesc("Mine", nobody), Result::ok);
        mine.InternalSetLastMatchedTx({1, 3, 2020});
        // The posting comes between the edit and its save. Mine has to write its description and
        // date around the new balance of 40, not its own older balance over it.
        Post(other, bank, 40);
        EXPECT_EQ(mine.Save(), Result::ok);
        mine.ReleaseAllLocks();
        const CAccnt stored(bank, featureFreshCopy);
        EXPECT_STREQ(stored.GetDesc(), "Mine");
        // The parentheses keep the macro from taking the commas inside the braces for its own.
        EXPECT_EQ(stored.GetLastMatchedTx(), (DateType32{1, 3, 2020}));
        EXPECT_EQ(Balance(bank), 40);
    }
}

TEST_F(RivalEditTest, ABalanceThatAPostingHasOvertakenIsNeverWritten) {
    const int bank = AddAccount(ACCNT_BANK, "Bank"), other = AddAccount(ACCNT_BANK, "Other");
    CAccnt mine(bank, featurePlain);
    // Sets the ending balance outright, to 40. The posting then makes it 15, and no merge can tell
    // which is right, so neither way of writing may put 40 into the record.
    mine.KeepEndingBal(Dollars(40), Dollars(40));
    Post(other, bank, 15);
    EXPECT_FALSE(mine.WriteToDisk(writeInternalFields));
    ExpectRefusedForGood(mine);
    EXPECT_EQ(Balance(bank), 15);
}

TEST_F(RivalEditTest, AnInternalFieldThatWasWrittenTwiceOutlivesARollback) {
    CAccnt mine(AddAccount(ACCNT_BANK, "Bank"), featurePlain);
    const DateType32 date{1, 3, 2020};
    {
        const DBMgr::DMTransactionHelper larger;
        mine.InternalSetLastMatchedTx({1, 2, 2020});
        ASSERT_TRUE(mine.WriteToDisk(writeInternalFields)) << Element::LastFailure();
        mine.InternalSetLastMatchedTx(date);
        // Created inside the transaction, the trigger goes with the rollback. Until then it makes
        // the second write fail after the first has succeeded.
        EXPECT_OK(
            Db().Execute("CREATE TRIGGER broken BEFORE UPDATE ON accounts"
                         " BEGIN SELECT RAISE(ABORT, 'The disk is full.'); END"));
        EXPECT_FALSE(mine.WriteToDisk(writeInternalFields));
    }
    // The date of the first write was rolled back and that of the second never arrived. The
    // element has to know that it still owes the record a change, and which of the two dates it
    // is.
    EXPECT_TRUE(mine.WriteToDisk(writeInternalFields)) << Element::LastFailure();
    EXPECT_EQ(CAccnt(mine.GetRecNum(), featureFreshCopy).GetLastMatchedTx(), date);
}

TEST_F(RivalEditTest, ARetryAfterAFailureLosesNoPostingThatCameBetween) {
    const int other = AddAccount(ACCNT_BANK, "Other");
    for (const bool isLocked : {false, true}) {
        SCOPED_TRACE(isLocked);
        const int bank = AddAccount(ACCNT_BANK, isLocked ? "Locked" : "Plain");
        CAccnt mine(bank, featurePlain);
        ASSERT_TRUE(!isLocked || mine.AcquireWriteLock());
        mine.InternalSetLastMatchedTx({1, 3, 2020});
        // With the lock the element goes through Save, without it only the internal fields are
        // written. Both have to recover in the same way.
        const auto write = [&] {
            return isLocked ? !Result::Failed(mine.Save()) : mine.WriteToDisk(writeInternalFields);
        };
        {
            // Commits fail as long as this object lives, so the change is written and then taken
            // back at the very end.
            const FailingCommits failing;
            EXPECT_FALSE(write());
        }
        Post(other, bank, 40);
        // The retry must start from the record as it is now. Repeating what was prepared for the
        // first attempt would put back the balance from before the posting of 40.
        EXPECT_TRUE(write()) << Element::LastFailure();
        mine.ReleaseAllLocks();
        EXPECT_EQ(Balance(bank), 40);
        EXPECT_EQ(CAccnt(bank, featureFreshCopy).GetLastMatchedTx(), (DateType32{1, 3, 2020}));
    }
}

// A form may show the balance as soon as it hears of it, and that is before the transaction ends.
TEST_F(RivalEditTest, AFailedSaveKeepsNoBalanceOfWhatWasRolledBack) {
    // Reads the balance in the middle of the save, which could leave a figure behind that the
    // rollback then takes out of the file. It refers to the account, so the account must outlive
    // it.
    struct Viewer : CNotify<CNotifyDataEdListElement> {
        explicit Viewer(const CAccnt& account) : shown(account) {}
        void OnNotify(const CNotifyDataEdListElement*) override { shown.GetEndingBal(); }
        const CAccnt& shown;
    };
    AddAccount(ACCNT_BANK, "Other", 0, 1);  // with the account against which it is posted
    for (const bool isNew : {true, false}) {
        for (const bool isLarger : {false, true}) {
            SCOPED_TRACE(testing::Message() << "new " << isNew << ", larger " << isLarger);
            const std::string name = std::to_string(isNew) + std::to_string(isLarger);
            CAccnt mine = Make(ACCNT_BANK, name.c_str());
            if (!isNew) {
                ASSERT_EQ(mine.Save(), Result::ok);
            }
            const Viewer viewer(mine);
            const auto save = [&] {
                // Asks for a balance of 500, not for 500 more. Had the account kept the 500 of the
                // failed save, this second request would look fulfilled and nothing would be
                // posted.
                EXPECT_EQ(mine.SetBalance(Dollars(500), nobody), Result::ok);
                return mine.Save();
            };
            if (isLarger) {
                const FailingCommits failing;
                DBMgr::DMTransactionHelper larger;
                // Inside a larger transaction the save itself succeeds, and it is only the commit
                // around it that fails. The element has to hear of that later.
                ASSERT_EQ(save(), Result::ok) << Element::LastFailure();
                EXPECT_TRUE(larger.Commit().Failed());
            } else {
                const FailingCommits failing;
                EXPECT_TRUE(Result::Failed(save()));
            }
            ASSERT_EQ(save(), Result::ok) << Element::LastFailure();
            EXPECT_EQ(Balance(mine.GetRecNum()), 500);
        }
    }
}

// As in a form that shows the balance and hears of a posting that fails in the end.
TEST_F(RivalEditTest, AnEditKeepsNoBalanceThatItSawBeforeARollback) {
    // Twelve turns: three features, with and without the lock, and with the edit made before or
    // after the balance was seen.
    for (const FeatureType feature : {featurePlain, featureSeparateEdit, featureSingleUser}) {
        for (const bool isLocked : {false, true}) {
            for (const bool isEditedFirst : {false, true}) {
                SCOPED_TRACE(testing::Message() << "feature " << feature << ", locked " << isLocked
                                                << ", edited first " << isEditedFirst);
                const std::string name = std::to_string(feature) + std::to_string(isLocked) +
                                         std::to_string(isEditedFirst);
                CAccnt mine(AddAccount(ACCNT_BANK, name.c_str()), feature);
                ASSERT_TRUE(!isLocked || mine.AcquireWriteLock());
                const auto edit = [&] { EXPECT_EQ(mine.SetDesc("Mine", nobody), Result::ok); };
                if (isEditedFirst) edit();
                {
                    const DBMgr::DMTransactionHelper larger;
                    CAccnt posted(mine.GetRecNum(), featurePlain);
                    posted.KeepEndingBal(Dollars(40), Dollars(40));
                    ASSERT_TRUE(posted.WriteToDisk(writeInternalFields));
                    // Inside the transaction 40 is the right answer. Having given it, the element
                    // must not hold on to it.
                    EXPECT_EQ(mine.GetEndingBal(), Dollars(40));
                }
                // The transaction is gone, and the getter has to answer from the record again even
                // though the element may have an edit under way.
                EXPECT_TRUE(mine.GetEndingBal().IsZero());
                if (!isEditedFirst) edit();
                EXPECT_EQ(mine.Save(), Result::ok) << Element::LastFailure();
                mine.ReleaseAllLocks();
                // The description was saved together with a record whose balance is 0. A 40 here
                // would have come from the element's memory.
                EXPECT_EQ(Balance(mine.GetRecNum()), 0);
            }
        }
    }
}

TEST_F(RivalEditTest, ANewElementThatWasRolledBackIsNothingToDelete) {
    AddAccount(ACCNT_BANK, "Other");
    CAccnt mine = Make(ACCNT_BANK, "Mine");
    {
        const DBMgr::DMTransactionHelper larger;
        // The element has been written once and may believe that it has a record. After the
        // rollback there is none.
        ASSERT_TRUE(mine.WriteToDisk()) << Element::LastFailure();
    }
    const std::int64_t before = Count("accounts");
    // Nothing may be deleted, and the count shows that no other account was hit in its place. The
    // element is still new, so saving it afterwards adds it.
    EXPECT_FALSE(mine.DeleteElement());
    EXPECT_EQ(Count("accounts"), before);
    EXPECT_EQ(mine.Save(), Result::ok) << Element::LastFailure();
    EXPECT_STREQ(CAccnt(mine.GetRecNum(), featureFreshCopy).GetName(), "Mine");
}

TEST_F(RivalEditTest, ANewElementThatWasRolledBackOutlivesTheCompanyFile) {
    CAccnt mine = Make(ACCNT_BANK, "Mine");
    {
        const DBMgr::DMTransactionHelper larger;
        ASSERT_TRUE(mine.WriteToDisk()) << Element::LastFailure();
        // The lock is taken on a record that vanishes with the transaction, and it is still held
        // when the file is closed.
        ASSERT_TRUE(mine.AcquireWriteLock());
    }
    CloseCompany();
    // Without a company file the save has to fail in an orderly way, and giving back the locks has
    // to work as well.
    EXPECT_TRUE(Result::Failed(mine.Save()));
    mine.ReleaseAllLocks();
    Reopen();
}

// The posting is gone with the transaction, also where it was seen there.
TEST_F(RivalEditTest, ARetryOfAnInternalFieldBringsNoBalanceBack) {
    // The rolled-back balance reaches the element in two ways: it is already in the record when
    // mine is written, or it is posted after that.
    for (const bool isPostedFirst : {true, false}) {
        SCOPED_TRACE(isPostedFirst);
        CAccnt mine(AddAccount(ACCNT_BANK, isPostedFirst ? "First" : "Then"), featurePlain);
        const auto post = [&] {
            CAccnt posted(mine.GetRecNum(), featurePlain);
            posted.KeepEndingBal(Dollars(40), Dollars(40));
            ASSERT_TRUE(posted.WriteToDisk(writeInternalFields));
        };
        {
            const DBMgr::DMTransactionHelper larger;
            if (isPostedFirst) post();
            mine.InternalSetLastMatchedTx({1, 2, 2020});
            ASSERT_TRUE(mine.WriteToDisk(writeInternalFields)) << Element::LastFailure();
            if (!isPostedFirst) post();
            // Set but not written before the rollback, so the retry has something to write. It
            // must bring this date and leave the balance at 0.
            mine.InternalSetLastMatchedTx({1, 3, 2020});
        }
        EXPECT_TRUE(mine.WriteToDisk(writeInternalFields)) << Element::LastFailure();
        EXPECT_EQ(Balance(mine.GetRecNum()), 0);
        EXPECT_EQ(CAccnt(mine.GetRecNum(), featureFreshCopy).GetLastMatchedTx(),
                  (DateType32{1, 3, 2020}));
    }
}

TEST_F(RivalEditTest, ARetryWritesNothingThatWasRolledBackMeanwhile) {
    const int bank = AddAccount(ACCNT_BANK, "Bank");
    CAccnt mine(bank, featurePlain);
    const ElementWriteLock lock(mine);
    EXPECT_EQ(mine.SetDesc("Mine", nobody), Result::ok);
    {
        // Mine is saved while a balance of 40 stands in the record, and that save fails. What it
        // had prepared then contains a balance that the rollback removes.
        const DBMgr::DMTransactionHelper rolledBack;
        CAccnt posted(bank, featurePlain);
        posted.KeepEndingBal(Dollars(40), Dollars(40));
        ASSERT_TRUE(posted.WriteToDisk(writeInternalFields));
        Break("UPDATE ON accounts");
        EXPECT_TRUE(Result::Failed(mine.Save()));
    }
    EXPECT_EQ(Balance(bank), 0);
    EXPECT_EQ(mine.Save(), Result::ok) << Element::LastFailure();
    // Asked before and after the retry: first that the posting is gone, then that the retry hasn't
    // brought its 40 back.
    EXPECT_EQ(Balance(bank), 0);
    EXPECT_STREQ(CAccnt(bank, featureFreshCopy).GetDesc(), "Mine");
}

TEST_F(RivalEditTest, ASetKeepsItsChangedUnitsAndGetsThoseOfTheOther) {
    int recNum = 0;
    ASSERT_EQ(CUnit::CreateNewUnitSet(recNum, "Count", "each", "ea", UomCreationVisibility{}),
              Result::ok);
    // AllTaken checks the three setters together. The ratio counts base units, so a box of 12 is
    // twelve of each.
    const auto add = [](CUnit& set, const char* name, int ratio) {
        const CUnit::ConvUnit unit = set.AddNewConvUnit(-1);
        ASSERT_TRUE(unit);
        EXPECT_TRUE(AllTaken({unit->SetName(name), unit->SetAbbv(name),
                              unit->SetRatio(QntyCreate(BalType::positive, ratio, 0))}));
    };
    CUnit adding(recNum, featurePlain), renaming(recNum, featurePlain),
        theirs(recNum, featurePlain);
    add(adding, "box", 12);
    // GetConvUnit can be asked by place or by name, and the type of the argument decides. Place 0
    // is the unit that the set was created with.
    EXPECT_EQ(renaming.GetConvUnit(std::size_t{0})->SetName("piece"), Result::ok);
    add(theirs, "pair", 2);
    EXPECT_EQ(theirs.SetName("Pieces"), Result::ok);
    // Units are saved by a call of their own, apart from the set. Both are needed here, because
    // theirs adds a unit and renames the set.
    ASSERT_TRUE(theirs.SaveConvUnits());
    ASSERT_EQ(theirs.Save(), Result::ok);

    EXPECT_EQ(adding.Save(), ListResult::noWriteLock);
    EXPECT_EQ(adding.Save(), Result::ok);
    EXPECT_TRUE(adding.SaveConvUnits());
    // Three: the first unit, the pair that came from theirs and its own box.
    EXPECT_EQ(adding.GetConvUnitCount(), 3u);
    // Nothing of the set itself was changed here, only a unit, so the new name shows through
    // without a refusal.
    EXPECT_STREQ(renaming.GetName(), "Pieces");
    EXPECT_TRUE(renaming.SaveConvUnits());
    const CUnit stored(recNum, featurePlain);
    for (const char* name : {"piece", "pair", "box"}) {
        EXPECT_TRUE(stored.GetConvUnit(Util::TString(name))) << name;
    }
}

TEST_F(RivalEditTest, AFormGoesOnWithWhatAnotherUserSaved) {
    using namespace PriceLevelForm;
    OtherUser ben(path);
    EdListTag* list = GetPriceLevelListPtr();
    // The percentage lies in the edit state. The element may have read Ben's record unasked.
    for (const bool hasRead : {false, true}) {
        for (const bool isUntouched : {false, true}) {
            SCOPED_TRACE(std::to_string(hasRead) + std::to_string(isUntouched));
            CPriceLevel level(AddTo(EL_PRICE_LEVEL), featurePlain);
            FormWinTag* form = EdListDoEdit(level);
            ASSERT_TRUE(form);
            ASSERT_EQ(level.SetPLValue(QntyCreate(BalType::negative, 7, 0)), Result::ok);
            ASSERT_EQ(level.Save(), Result::ok);
            // Read back after the save, so the comparison at the end is with the value as it is
            // stored.
            const BalType bens = level.GetPLValue();
            ChangeAs(ben, list, level.GetRecNum(), "modified = modified + 1");
            // The form's element may meet the new record through this harmless question before the
            // user enters anything. The form must still say that the entry has changed.
            if (hasRead) EdListGetFormElement(form)->GetName();
            if (!isUntouched) {
                const std::string name = "New " + std::to_string(level.GetRecNum());
                // The first entry is refused with a message, and the form then shows the 7
                // percent. Entered again, the same name is accepted.
                EXPECT_NE(form->Enter(nameField, name), Result::ok);
                EXPECT_TRUE(LastMessage().starts_with("This entry has been changed"));
                EXPECT_TRUE(form->Find(fixedPercent)->GetText().starts_with("7"));
                EXPECT_EQ(form->Enter(nameField, name), Result::ok);
            }
            EXPECT_FALSE(form->Click(buttonOK)) << LastMessage();
            // The form was opened before the percentage was set. Its older value must not return
            // with the click, whether or not anything was entered.
            EXPECT_EQ(level.GetPLValue(), bens);
        }
    }
}

using EngineOperationTest = AccountTest;

TEST_F(EngineOperationTest, ALockedCopyKeepsOthersOffUntilItEnds) {
    EdListTag* list = GetShipListPtr();
    const int van = Add("Van");
    OtherUser ben(path);
    const DBMgr::LockKey key{DBMgr::LockKind::write, list->m_type, van};
    // The list in this program still says Van. The locked copy must read the record itself, or it
    // would hand out a name that has been replaced.
    ben.Change(van, "name = 'Lorry'");
    {
        const EdListLockedCopy copy(list, van);
        ASSERT_TRUE(copy);
        EXPECT_STREQ(copy->GetOldEditData()->GetName(), "Lorry");
        // The copy holds the write lock of this record, under the same key that Ben asks for.
        EXPECT_FALSE(ben.locks->Acquire(key, nullptr));
    }
    ASSERT_TRUE(ben.locks->Acquire(key, nullptr));
    LockReturnInfoType info;
    // Ben has the lock now, so the copy is empty and the status says why.
    EXPECT_FALSE(EdListLockedCopy(list, van, &info));
    EXPECT_EQ(info.status, LockReturnInfoType::inUse);
}

TEST_F(EngineOperationTest, AListGoesBackToAnOlderFileWhollyOrNotAtAll) {
    IDBManager& file = *DBMgr::DBManager::GetActiveFileMgr();
    const CItem member(AddTo(EL_ITEM), featurePlain);
    CItem kit(0, featurePlain);
    EXPECT_TRUE(AllTaken({kit.SetName("Kit"), kit.SetType(ITEM_GROUP), kit.SetSubCount(1),
                          kit.SetSubItem(0, member), kit.Save()}));
    // A group can't be taken along, and the message begins with its name. The next line checks
    // that the items before it have left nothing behind either.
    EXPECT_TRUE(EdListReverseMigrate(GetItemListPtr(), file).GetMessage().starts_with("\"Kit\""));
    EXPECT_FALSE(Db().Prepare("SELECT 1 FROM old_records").Next());

    Add("Van");
    // Leaves a gap in the record numbers. Air has to come back under its own number, because other
    // records refer to it by that.
    ASSERT_TRUE(CShip(Add("Barge"), featurePlain).DeleteElement());
    const int air = Add("Air");
    EXPECT_OK(EdListReverseMigrate(GetShipListPtr(), file));
    EXPECT_OK(Db().Execute("DELETE FROM ship_methods"));
    // With the table empty and the version one lower, opening the file has to rebuild the list
    // from the older records.
    EXPECT_OK(file.SetFileVersion(DBMgr::currentFileVersion - 1));
    Reopen();
    EXPECT_EQ(Names(GetShipListPtr()), "Air Van");
    EXPECT_STREQ(CShip(air, featurePlain).GetName(), "Air");
}

TEST_F(EngineOperationTest, AListedBalanceThatIsNotTheRecordsIsFoundAndMended) {
    const int bank = AddAccount(ACCNT_BANK, "Bank");
    Post(AddAccount(ACCNT_BANK, "Other"), bank, 40);
    EXPECT_EQ(EdListVerify(GetAccntListPtr(), false), 0);
    auto& row = *reinterpret_cast<CAccnt::Row*>(GetAccntListPtr()->GetRow(bank));
    // Changes the row in memory only, through a reference into the list, so the list and the
    // record disagree.
    row.endingBal = Dollars(1);
    EXPECT_EQ(EdListVerify(GetAccntListPtr(), false), 1);
    // The second argument asks for mending, and the answer counts what is still wrong afterwards:
    // 1 when only looking, 0 once it is mended.
    EXPECT_EQ(EdListVerify(GetAccntListPtr(), true), 0);
    EXPECT_EQ(row.endingBal, Dollars(40));
}

TEST_F(EngineOperationTest, ARowInTheWrongViewIsFoundAndMended) {
    EdListTag* list = GetItemListPtr();
    const int item = AddTo(EL_ITEM);
    // A view is the item type plus one, so 0 remains for a view without a particular type. The row
    // goes under discounts while its record says service.
    ASSERT_TRUE(EdListSetRowView(list, list->GetRow(item), ITEM_DISCOUNT + 1));
    EXPECT_EQ(EdListVerify(list, false), 1);
    EXPECT_EQ(EdListVerify(list, true), 0);
    EXPECT_EQ(CItem(item, featurePlain).GetType(), ITEM_SERVICE);
    EXPECT_EQ(EdListGetHelpWindow(list, ITEM_FIXED_ASSET + 1), 15027);
    EXPECT_EQ(EdListGetHelpWindow(list, 0), 15005);
}

TEST_F(EngineOperationTest, AnElementThatStartsAnewLetsGoOfItsRecord) {
    const CShip van(Add("Van"), featurePlain);
    // Reading gives the element data that a copy can share. Init must detach the copy from it, not
    // clear what van still uses.
    ASSERT_TRUE(van.ReadFromDisk());
    CShip copy(van);
    ASSERT_TRUE(van.GetRefDataPtr()->IsShared());
    copy.Init();
    EXPECT_FALSE(van.GetRefDataPtr()->IsShared());
}

TEST_F(EngineOperationTest, ARefusalInsideASaveFailsIt) {
    struct Stubborn : CShip {
        using CShip::CShip;
        // Called in the course of Save. One refusal among several results has to be enough, so a
        // good one stands before it.
        void FinishSeparateEdit(FormWinTag*, bool, void*) override {
            FailSaveOnRefusal({Result::ok, Result::invalidArgument});
        }
    } ship(0, featurePlain);
    ASSERT_EQ(ship.SetName("Van"), Result::ok);
    EXPECT_TRUE(Result::Failed(ship.Save()));
    EXPECT_EQ(Names(GetShipListPtr()), "");
}

using LostRecordTest = AccountTest;

TEST_F(LostRecordTest, TheLastAccountsComeBackAsFarAsTheyWereUsed) {
    const int bank = AddAccount(ACCNT_BANK, "Bank"), inTemplate = AddAccount(ACCNT_BANK, "Box"),
              unused = AddAccount(ACCNT_BANK, "Safe"), lost = AddAccount(ACCNT_BANK, "Till");
    // The account to be lost has the highest number, so no later record in the table shows that it
    // existed. Only its postings can.
    ASSERT_EQ(lost, GetAccntListPtr()->GetFileCount());
    Post(bank, lost, 40);
    Post(bank, inTemplate, 5);
    MasterType memorized;
    // The second transaction is the posting to Box. Memorized, it still names the account, which
    // must therefore come back as well.
    ASSERT_TRUE(memorized.Read(2));
    memorized.SetMemorized(true);
    EXPECT_OK(memorized.Save());
    EXPECT_OK(Db().Execute("DELETE FROM accounts WHERE name IN ('Box', 'Safe', 'Till')"));
    Reopen();
    // Two, not three: nothing refers to Safe, so nothing tells that it is missing, and it isn't
    // brought back.
    EXPECT_EQ(EdListVerify(GetAccntListPtr(), false), 2);
    EXPECT_EQ(EdListVerify(GetAccntListPtr(), true), 0);
    EXPECT_EQ(Balance(lost), 40);
    EXPECT_TRUE(EdListHasElement(GetAccntListPtr(), inTemplate));
    EXPECT_FALSE(EdListHasElement(GetAccntListPtr(), unused));
    // The next account must not get a number that belonged to a lost one, or old postings would
    // turn up in it.
    EXPECT_GT(AddAccount(ACCNT_BANK, "Savings"), lost);
}

// People can't make another account receivable or payable.
TEST_F(LostRecordTest, ReceivableAndPayableAccountsComeBackAsSuch) {
    const int sales = AddAccount(ACCNT_INCOME, "Sales"),
              whole = AddAccount(ACCNT_RECEIVABLE, "Abroad"),
              owed = AddAccount(ACCNT_RECEIVABLE, "Customers"),
              due = AddAccount(ACCNT_PAYABLE, "Vendors");
    // Nothing is posted to Abroad itself. Its type can only be learned from this account below it.
    AddAccount(ACCNT_RECEIVABLE, "Canada", whole);
    // An invoice and a bill each name their account in the header. The kind of transaction is what
    // tells receivable from payable once the account is gone.
    for (const auto& [view, account] : {std::pair{TVIEW_INVOICE, owed}, {TVIEW_BILL, due}}) {
        CTransaction entered(view, new TXNConfirm);
        entered.SetDate({15, 6, 2026});
        entered.GetHeader().SetAccnt(CAccnt(account, featurePlain));
        entered.GetFirstLine().SetAccnt(CAccnt(sales, featurePlain));
        entered.GetFirstLine().SetAmount(Dollars(7));
        entered.Recalculate();
        EXPECT_OK(entered.Save());
    }
    EXPECT_OK(
        Db().Execute("DELETE FROM accounts WHERE name IN ('Abroad', 'Customers', 'Vendors')"));
    Reopen();
    EXPECT_EQ(EdListVerify(GetAccntListPtr(), true), 0);
    EXPECT_EQ(CAccnt(whole, featurePlain).GetType(), ACCNT_RECEIVABLE);
    EXPECT_EQ(CAccnt(owed, featurePlain).GetType(), ACCNT_RECEIVABLE);
    EXPECT_EQ(CAccnt(due, featurePlain).GetType(), ACCNT_PAYABLE);
}

TEST_F(LostRecordTest, ARepairWaitsForOtherUsersAndSaysSo) {
    const int terms = AddTo(EL_TERM), name = AddTo(EL_NAME);
    const std::string named = "terms_id = " + std::to_string(terms);
    // Two kinds of damage in one name: a day that doesn't exist and a reference to terms that are
    // gone. The number is kept in the text, to ask for it again at the end.
    EXPECT_OK(
        Db().Execute("UPDATE names SET job_end = '2026-02-31', " + named + "; DELETE FROM terms"));
    Reopen();
    OtherUser ben(path);
    std::string log;
    // The former handler is kept and put back below, because this one writes into a local
    // variable.
    const auto handler =
        Util::Ops::SetLogHandler([&](int, int, const std::string& line) { log += line + "\n"; });
    // Ben first holds the list to which the lost terms must be added, then the name that must be
    // corrected. Either lock has to put off the whole repair, which is why the log may not say
    // that anything was mended.
    for (const DBMgr::LockKey& key : {DBMgr::LockKey{DBMgr::LockKind::list, EL_TERM},
                                      DBMgr::LockKey{DBMgr::LockKind::write, EL_NAME, name}}) {
        log.clear();
        ASSERT_TRUE(ben.locks->Acquire(key, nullptr));
        EXPECT_EQ(EdListVerify(GetNameListPtr(), true), 1);
        EXPECT_NE(log.find("Ben is working on"), std::string::npos) << log;
        EXPECT_EQ(log.find("Mended"), std::string::npos) << log;
        ben.locks->Release(key);
    }
    EXPECT_EQ(EdListVerify(GetNameListPtr(), true), 0);
    Util::Ops::SetLogHandler(handler);
    // IS NOT is also true for NULL, which != would not be, so a date that was emptied counts as
    // mended. The reference to the terms must still be there.
    EXPECT_EQ(Count("names WHERE job_end IS NOT '2026-02-31' AND " + named), 1);
}

TEST_F(LostRecordTest, ARepairThatFindsTheDiskFullKeepsWhatItsNextTryNeeds) {
    const int terms = AddTo(EL_TERM);
    AddTo(EL_NAME);
    const std::string named = "terms_id = " + std::to_string(terms);
    EXPECT_OK(Db().Execute("UPDATE names SET " + named + "; DELETE FROM terms"));
    Reopen();
    // The lost terms can't be added while this trigger exists. Clearing the reference instead
    // would make the books look right and lose the number that the next attempt needs.
    EXPECT_OK(
        Db().Execute("CREATE TRIGGER broken BEFORE INSERT ON terms"
                     " BEGIN SELECT RAISE(ABORT, 'The disk is full.'); END"));
    EXPECT_EQ(EdListVerify(GetNameListPtr(), true), 1);
    EXPECT_OK(Db().Execute("DROP TRIGGER broken"));
    EXPECT_EQ(EdListVerify(GetNameListPtr(), true), 0);
    EXPECT_EQ(Count("names WHERE " + named), 1);
}

TEST_F(LostRecordTest, ARepairKnowsWhatOthersAddMeanwhile) {
    // Ben's statement takes the highest change number from this table. Without a row MAX would
    // answer NULL.
    AddTo(EL_TERM);
    const int first = AddTo(EL_NAME), second = AddTo(EL_NAME);
    EXPECT_OK(Db().Execute("UPDATE names SET job_end = '2026-02-31' WHERE recnum = " +
                           std::to_string(first)));
    Reopen();
    OtherUser ben(path);
    // Runs whenever the repair writes to its log, so Ben's additions arrive in the middle of it.
    // OR IGNORE lets it run more than once.
    const auto handler = Util::Ops::SetLogHandler([&](int, int, const std::string&) {
        EXPECT_OK(
            ben.database->Execute("INSERT OR IGNORE INTO terms (recnum, change, name)"
                                  " SELECT 77, MAX(change) + 1, 'Net 7' FROM terms"));
        ChangeAs(ben, GetNameListPtr(), second, "terms_id = 77");
        EXPECT_OK(
            ben.database->Execute("INSERT OR IGNORE INTO names (recnum, change, name, type)"
                                  " SELECT 77, MAX(change) + 1, 'Eve', type FROM names"));
    });
    EXPECT_EQ(EdListVerify(GetNameListPtr(), true), 0);
    Util::Ops::SetLogHandler(handler);
    // The terms with number 77 are younger than the repair's first look at the list. Taken for
    // missing, they would have cost the second name its reference.
    EXPECT_EQ(Count("names WHERE terms_id = 77"), 1);
}

TEST_F(LostRecordTest, ACurrencyCanBeCompletedByHand) {
    const int lost = AddTo(EL_CURRENCY);
    AddTo(EL_CURRENCY);
    AddAccount(ACCNT_BANK, "Bank");
    // The account keeps only the number of its currency, so neither code nor name can be recovered
    // from it.
    EXPECT_OK(Db().Execute("UPDATE accounts SET currency = " + std::to_string(lost) +
                           "; DELETE FROM currencies WHERE recnum = " + std::to_string(lost)));
    Reopen();
    EXPECT_EQ(EdListVerify(GetCurrencyListPtr(), true), 0);
    CCurrency currency(lost, featurePlain);
    // The restored currency must accept a code and a name from the user, as one that he has
    // defined himself does.
    EXPECT_EQ(currency.SetCode("THA", nobody), Result::ok);
    EXPECT_EQ(currency.SetName("Thaler", nobody), Result::ok);
    EXPECT_EQ(currency.Save(), Result::ok);
    EXPECT_TRUE(CCurrency(lost, featurePlain).GetIsUserDefinedCurrency());
}

}  // namespace
