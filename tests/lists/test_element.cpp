// The life of elements: records shared between copies, the list cache, saving and its failures.
#include <fstream>

#include "lists/small/el_cpmet.h"
#include "platform/entrymill/transactions.h"
#include "platform/rollbook/actions.h"
#include "platform/rollbook/elf_list.h"
#include "platform/rollbook/list_locks.h"
#include "tests/lists/lists.h"

// Follows shipping and payment methods through their life: copies that share a record, a cached
// list that keeps up with saves and deletions, and failures that must leave both as they were.
// Most tests add elements, change them through an element object and compare the names in the list
// with what should be left. Others go round the lists, with SQL or as a second user, and then
// reopen the file or ask for a lock, at which point the program has to notice the change.
class ElementTest : public ListTest {};

TEST_F(ElementTest, CopiesShareARecordUntilOneChanges) {
    CShip first(Add("UPS"), featurePlain);
    ASSERT_TRUE(first.ReadFromDisk());
    CShip second = first;
    // Equal pointers show that the copy holds the same record and not just an equal one.
    EXPECT_EQ(second.GetRefDataPtr(), first.GetRefDataPtr());
    // The first change gives the copy a record of its own; otherwise the new name would show in
    // the first element too.
    EXPECT_EQ(second.SetName("FedEx", CBFunctor0()), Result::ok);
    EXPECT_STREQ(first.GetName(), "UPS");
    EXPECT_STREQ(second.GetName(), "FedEx");

    // With this feature the element keeps its old data beside the edited data, in a separate
    // record from the start.
    CShip edited(first.GetRecNum(), featureSeparateEdit);
    EXPECT_NE(edited.GetRefDataPtr(), edited.GetOldEditData()->GetRefDataPtr());
    edited.SetName("DHL", CBFunctor0());
    EXPECT_STREQ(edited.GetOldEditData()->GetName(), "UPS");
    EXPECT_TRUE(edited.IsEditDataDirty(nullptr));
    // Whether an edit is dirty depends on the contents and not on whether a setter ran, so putting
    // the old name back makes it clean again.
    edited.SetName("UPS", CBFunctor0());
    EXPECT_FALSE(edited.IsEditDataDirty(nullptr));
}

TEST_F(ElementTest, TheListFollowsEveryChange) {
    const int ups = Add("UPS");
    Add("dhl");
    Add("FedEx");
    // Case doesn't count in the order: "dhl" would otherwise come after both names in capitals.
    EXPECT_EQ(Names(GetShipListPtr()), "dhl FedEx UPS");

    CShip walker(featurePlain);
    EdListViewIter walk(GetShipListPtr(), 0, withHidden, &walker);
    ASSERT_TRUE(walk.First());
    CShip ship(ups, featurePlain);
    ship.SetName("Airmail", CBFunctor0());
    ship.SetIsHidden(true, CBFunctor0());
    EXPECT_EQ(ship.Save(), Result::ok);
    // First has already visited dhl, so the count starts at 1. UPS is still ahead when its new
    // name sorts it before dhl and it becomes hidden, yet the walk must reach it: 3 in all, not 2.
    int seen = 1;
    while (walk.Next()) ++seen;
    EXPECT_EQ(seen, 3);

    EXPECT_EQ(Names(GetShipListPtr()), "Airmail dhl FedEx");
    EXPECT_EQ(Names(GetShipListPtr(), withoutHidden), "dhl FedEx");
    // An element that works on the list itself changes its row before it is written.
    CShip last(ups, featureSingleUser);
    EXPECT_TRUE(last.DeleteElement());
    EXPECT_EQ(Names(GetShipListPtr()), "dhl FedEx");
    // Deletion takes the element out of the used count and the index, but its number stays taken,
    // so the file count remains 3.
    EXPECT_EQ(GetShipListPtr()->GetTotUsed(), 2);
    EXPECT_EQ(GetShipListPtr()->GetIndex()->size(), 2u);
    EXPECT_EQ(GetShipListPtr()->GetFileCount(), 3);

    Reopen();
    EXPECT_EQ(Names(GetShipListPtr()), "dhl FedEx");
    EXPECT_EQ(Add("Courier"), 4) << "a deleted record keeps its number";
}

TEST_F(ElementTest, AFileOfAnEarlierVersionGetsTheColumnsThatItLacks) {
    const int ups = Add("UPS");
    MasterType invoice;
    invoice.SetShipVia(CShip(ups, featurePlain));
    ASSERT_TRUE(invoice.Write());
    // The index has to go before its column, because SQLite refuses to drop a column that an index
    // uses.
    ASSERT_TRUE(Db().Execute("ALTER TABLE ship_methods DROP COLUMN to_be_deleted;"
                             "ALTER TABLE payment_methods DROP COLUMN type;"
                             "DROP INDEX transactions_terms_id;"
                             "ALTER TABLE transactions DROP COLUMN terms_id;"
                             "ALTER TABLE transactions DROP COLUMN number")
                    .Succeeded());
    // Opening the file adds the missing columns, without which the save and the reads below would
    // fail.
    Reopen();
    EXPECT_EQ(Names(GetShipListPtr()), "UPS");
    EXPECT_EQ(Add("DHL"), 2);
    ASSERT_TRUE(invoice.Read(invoice.GetRecNum()));
    // The shipping method was in a column that stayed, so it survives; the terms were in a dropped
    // one and come back as no reference.
    EXPECT_EQ(invoice.GetShipVia().GetRecNum(), ups);
    EXPECT_FALSE(invoice.GetTerms().IsValid());
    EXPECT_TRUE(invoice.Write());
}

// The most memory, in kilobytes, that the program has had at a time since this was last asked.
static long PeakMemory() {
    std::ifstream status("/proc/self/status");
    long peak = 0;
    // The loop ends as soon as the wanted entry has given a value; without such an entry the
    // result is 0.
    for (std::string line; peak == 0 && std::getline(status, line);) {
        std::sscanf(line.c_str(), "VmHWM: %ld", &peak);
    }
    // Writing 5 makes Linux set the peak back to the memory in use now. Otherwise it could only
    // grow, and a later case would be measured against the peak of an earlier one.
    std::ofstream("/proc/self/clear_refs") << 5;
    return peak;
}

TEST_F(ElementTest, ARecordWithAnImpossibleNumberIsDamage) {
    constexpr long littleMemory = 30'000;
    Add("UPS");
    // Two numbers are below the first valid one, 1000000 is far beyond the single record there is,
    // and 9999999999 doesn't even fit in 32 bits.
    for (const char* number : {"-1", "0", "1000000", "9999999999"}) {
        const std::string recNum = number;
        ASSERT_TRUE(
            Db().Execute("INSERT INTO ship_methods (recnum, change) VALUES (" + recNum + ", 1)")
                .Succeeded());
        // The first call just resets the peak, so that the second returns the present use as the
        // base for comparison.
        PeakMemory();
        const long before = PeakMemory();
        const Util::Status opened = OpenCompany(path, "Ann");
        EXPECT_NE(opened.GetMessage().find("is damaged"), std::string::npos) << number;
        // The limit is about 30 MB: the number has to be refused before memory is set aside in
        // proportion to it.
        EXPECT_LT(PeakMemory() - before, littleMemory) << number;
        // The file is opened at the level of the database, without the lists, because OpenCompany
        // has just refused it and the bad record must go before the next round.
        ASSERT_TRUE(DBMgr::DBManager::Open(path, "Ann").Succeeded());
        ASSERT_TRUE(Db().Execute("DELETE FROM ship_methods WHERE recnum = " + recNum).Succeeded());
    }
    Reopen();
    EXPECT_EQ(Names(GetShipListPtr()), "UPS");
}

TEST_F(ElementTest, AListWithHardlyAnyNumberInUseHasNoLargePagesOfALongOneBefore) {
    // Replaces all shipping methods by records numbered from 1 in the given steps. A step of 1 up
    // to 2,000 gives 2,000 records; a step of 10,000 up to 400,000 gives 1, 10001 and so on to
    // 400001, which is 41 records.
    const auto fill = [&](int step, int last) {
        EXPECT_OK(
            Db().Execute("DELETE FROM ship_methods; WITH RECURSIVE n(i) AS"
                         " (SELECT 1 UNION ALL SELECT i + " +
                         std::to_string(step) + " FROM n WHERE i < " + std::to_string(last) +
                         ") INSERT INTO ship_methods (recnum, change) SELECT i, i FROM n"));
        Reopen();
    };
    // Returns the kilobytes that the whole process has in large pages, or 0 when the system
    // doesn't tell.
    const auto getLargePages = [] {
        std::ifstream memory("/proc/self/smaps_rollup");
        long size = 0;
        for (std::string line; size == 0 && std::getline(memory, line);) {
            std::sscanf(line.c_str(), "AnonHugePages: %ld", &size);
        }
        return size;
    };
    constexpr long littleMemory = 10'000;
    fill(1, 2'000);
    const long before = getLargePages();
    fill(10'000, 400'000);
    // The highest number has grown two hundredfold while the records have become far fewer, so
    // large pages may grow by less than about 10 MB.
    EXPECT_LT(getLargePages() - before, littleMemory);
}

TEST_F(ElementTest, WalksAFilteredListFromBothEnds) {
    const auto walk = [](const ElfListType& list, bool back) {
        CPayMeth method(featurePlain);
        ElfListIter iter(&list, &method);
        std::string names;
        if (back) {
            // InitLast places the iterator behind the last element, so Prev has to be called
            // before there is a name to read.
            for (iter.InitLast(); iter.HasPrev();) {
                EXPECT_TRUE(iter.Prev().Succeeded());
                names += std::string(method.GetName()) + " ";
            }
            // Past the first element, a further step back must fail instead of starting over.
            EXPECT_TRUE(iter.Prev().Failed());
        } else {
            for (bool more = iter.First(); more; more = iter.Next()) {
                names += std::string(method.GetName()) + " ";
            }
        }
        return names;
    };
    constexpr short typeField = 6;
    CFilterBag cards(ElDictGetComponent(GetPayMethListPtr()));
    cards.Add(std::make_unique<CShortFilter>(1, typeField, OvEnumerations::PAYMETH_VISA));
    // The list takes over the filters but holds no elements until it is filled.
    ElfListType list(GetPayMethListPtr(), 0, std::move(cards));
    FillElfListElements(list);
    EXPECT_EQ(walk(list, false), "Visa ");

    for (const char* name : {"Our Visa", "Visa of Ben"}) {
        CPayMeth method(0, featurePlain);
        method.SetName(name, CBFunctor0());
        method.SetType(OvEnumerations::PAYMETH_VISA, CBFunctor0());
        ASSERT_EQ(method.Save(), Result::ok);
    }
    // The elements are a snapshot, so the two new methods don't appear until it is filled again.
    FillElfListElements(list);
    EXPECT_EQ(walk(list, false), "Our Visa Visa Visa of Ben ");
    // The last element is "Visa of Ben". The list isn't filled again after the deletion, so the
    // walk itself has to skip the number that it still holds.
    CPayMeth last(list.m_elements.back(), featurePlain);
    ASSERT_TRUE(last.DeleteElement());
    EXPECT_EQ(walk(list, true), "Visa Our Visa ");
    // A deleted element keeps its header, marked as deleted; a number beyond the last one has no
    // header at all.
    EXPECT_TRUE(EdListGetElementHeader(GetPayMethListPtr(), last.GetRecNum())->GetDeleted());
    EXPECT_EQ(EdListGetElementHeader(GetPayMethListPtr(), last.GetRecNum() + 1), nullptr);
}

TEST_F(ElementTest, RefusesWhatCannotBeSaved) {
    const int ups = Add("UPS");
    const struct {
        const char* name;
        ResultCode result;
    } cases[] = {
        {"", ListResult::nameEmpty},     {"  ", ListResult::nameEmpty},
        {"ups", ListResult::nameExists}, {" UPS", ListResult::nameExists},
        {"UPS 2", Result::ok},           {"UPS  ", ListResult::nameExists},
    };
    for (const auto& c : cases) {
        CShip ship(0, featurePlain);
        // The setter accepts even an empty or duplicate name; names are judged on saving, where
        // case and blanks at either end don't count.
        EXPECT_EQ(ship.SetName(c.name, CBFunctor0()), Result::ok);
        EXPECT_EQ(ship.Save(), c.result) << c.name;
        // An element whose save was refused is still new, so it can be corrected and saved again.
        EXPECT_EQ(ship.IsNew(), Result::Failed(c.result));
    }
    CShip longest(0, featurePlain);
    // The name holds 15 characters; the sixteenth, the exclamation mark, is cut off without an
    // error.
    EXPECT_EQ(longest.SetName("sixteen letters!", CBFunctor0()), Result::ok);
    EXPECT_STREQ(longest.GetName(), "sixteen letters");
    CShip ship(ups, featurePlain);
    EXPECT_EQ(ship.Save(), Result::ok) << "an element may keep its own name";

    // A name stays taken while its element is marked for deletion, but the refusal has a code of
    // its own.
    ship.SetMarkedForDeletion(true);
    ASSERT_TRUE(ship.WriteToDisk());
    CShip other(0, featurePlain);
    other.SetName("UPS", CBFunctor0());
    EXPECT_EQ(other.Save(), ListResult::nameOfElementToBeDeleted);
}

TEST_F(ElementTest, ARolledBackSaveLeavesNoTrace) {
    const int ups = Add("UPS");
    CShip added(0, featurePlain);
    CShip renamed(ups, featurePlain);
    {
        // Nothing commits this transaction, so the end of the block rolls both saves back. The
        // check inside shows that the list had already taken them over and really has something to
        // undo.
        DBMgr::DMTransactionHelper transaction;
        added.SetName("DHL", CBFunctor0());
        renamed.SetName("FedEx", CBFunctor0());
        ASSERT_EQ(added.Save(), Result::ok);
        ASSERT_EQ(renamed.Save(), Result::ok);
        EXPECT_EQ(Names(GetShipListPtr()), "DHL FedEx");
    }
    EXPECT_EQ(Names(GetShipListPtr()), "UPS");
    EXPECT_EQ(GetShipListPtr()->GetFileCount(), 1);
    EXPECT_STREQ(renamed.GetName(), "UPS");
    // DHL had number 2 within the transaction; after the rollback that number is free again.
    EXPECT_EQ(Add("Courier"), 2);
}

TEST_F(ElementTest, AFailedWriteKeepsTheEditAndSaysWhy) {
    CShip ship(0, featurePlain);
    ship.SetName("UPS", CBFunctor0());
    // SQLite doesn't set the limit below the present size, so the file can still fill the pages it
    // has but can't grow.
    ASSERT_TRUE(Db().Execute("PRAGMA max_page_count = 1").Succeeded());
    // Until a record needs a new page.
    ResultCode result = Result::ok;
    for (int i = 0; i < 2000 && !Result::Failed(result); ++i) {
        CShip more(0, featurePlain);
        more.SetName(std::to_string(i).c_str(), CBFunctor0());
        result = more.Save();
        if (!Result::Failed(result)) continue;
        // After the failure the element is still new and has its name, which is what lets the same
        // object be saved again below once there is room.
        EXPECT_TRUE(more.IsNew());
        EXPECT_STREQ(more.GetName(), std::to_string(i).c_str());
        char text[256];
        Util::TString help;
        short focus = 0;
        ASSERT_TRUE(more.GetErrorStringForResult(result, text, help, focus));
        EXPECT_NE(std::string(text).find("disk is full"), std::string::npos) << text;
        ASSERT_TRUE(Db().Execute("PRAGMA max_page_count = 1000000").Succeeded());
        // This result isn't stored, so the failure stays in the variable, ends the loop and is
        // there for the check after it.
        EXPECT_EQ(more.Save(), Result::ok);
    }
    EXPECT_TRUE(Result::Failed(result));
}

TEST_F(ElementTest, UsersSeeEachOther) {
    const int ups = Add("UPS");
    const int dhl = Add("DHL");
    // Ben has locks and a database connection of his own to the same file, so what he does reaches
    // this program through the file alone.
    OtherUser ben(path);
    const DBMgr::LockKey lock{DBMgr::LockKind::write, OvEnumerations::EL_SHIP, ups};

    ASSERT_TRUE(ben.locks->Acquire(lock, nullptr));
    CShip ship(ups, featurePlain);
    LockReturnInfoType info;
    EXPECT_FALSE(ship.AcquireWriteLock(&info));
    EXPECT_EQ(info.status, LockReturnInfoType::inUse);
    EXPECT_EQ(WhoHasTheLock(info), "Ben");
    EXPECT_FALSE(EdListLockList(&info, GetShipListPtr()));
    const int writeAndInternal = lockWrite | lockInternal;
    EXPECT_FALSE(EdListElementAcquireLock(&ship, writeAndInternal, nullptr, 0, nullptr));
    EXPECT_NE(LastMessage().find("Ben is working on this entry"), std::string::npos);
    ben.locks->Release(lock);
    const DBMgr::LockKey internal{DBMgr::LockKind::internal, OvEnumerations::EL_SHIP, ups};
    ASSERT_TRUE(ben.locks->Acquire(internal, nullptr));
    // Ben holds just the internal lock here, so the write lock could be had; it must be given back
    // when the other is refused.
    EXPECT_FALSE(EdListElementAcquireLockNoMsg(&ship, writeAndInternal, 0, &info));
    EXPECT_FALSE(ship.IsWriteLocked()) << "all locks or none";
    ben.locks->Release(internal);

    ASSERT_TRUE(ship.ReadFromDisk());
    // Ben changes the record after the element has read it. As the element has no edits, taking
    // the locks through the list reads the record anew without a refusal.
    ben.Change(ups, "name = 'Courier'");
    EXPECT_TRUE(EdListElementAcquireLock(&ship, writeAndInternal, nullptr, 0, nullptr));
    EXPECT_STREQ(ship.GetName(), "Courier") << "nothing was changed yet, so nothing is lost";
    EdListElementReleaseLock(&ship, writeAndInternal);
    EXPECT_TRUE(ben.locks->HeldByOther(internal).empty());

    ASSERT_TRUE(ship.ReadFromDisk());
    ben.Change(ups, "name = 'FedEx'");
    // Asked directly, the element reports once that the record has changed under it. The next
    // attempt succeeds and has Ben's name, so a caller can tell its user before going on.
    EXPECT_FALSE(ship.AcquireWriteLock(&info));
    EXPECT_EQ(info.status, LockReturnInfoType::changed);
    ASSERT_TRUE(ship.AcquireWriteLock(&info));
    EXPECT_STREQ(ship.GetName(), "FedEx");
    EXPECT_EQ(ben.locks->HeldByOther(lock), "Ann");
    ship.ReleaseWriteLock();
    EXPECT_EQ(Names(GetShipListPtr()), "DHL FedEx");

    ben.Change(dhl, "deleted = 1");
    CShip gone(dhl, featurePlain);
    EXPECT_FALSE(gone.AcquireWriteLock(&info));
    EXPECT_EQ(info.status, LockReturnInfoType::deleted);
    EXPECT_EQ(Names(GetShipListPtr()), "FedEx");

    const DBMgr::LockKey all{DBMgr::LockKind::list, OvEnumerations::EL_SHIP};
    // A lock on the list covers elements that don't exist yet, so even a new one can't be saved
    // until Ben releases it.
    ASSERT_TRUE(ben.locks->Acquire(all, nullptr));
    CShip added(0, featurePlain);
    added.SetName("Courier", CBFunctor0());
    EXPECT_EQ(added.Save(), ListResult::noWriteLock) << "the whole list is Ben's";
    ben.locks->Release(all);
    EXPECT_EQ(added.Save(), Result::ok);

    ASSERT_TRUE(EdListLockList(&info, GetShipListPtr()));
    EXPECT_FALSE(ben.locks->HeldByOther(all).empty());
    EdListReleaseLockList(GetShipListPtr());
}

TEST_F(ElementTest, WhatIsInUseStays) {
    CShip ship(Add("UPS"), featurePlain);
    CShip other(Add("DHL"), featurePlain);
    MasterType invoice;
    invoice.SetShipVia(ship);
    ASSERT_TRUE(invoice.Write());

    ASSERT_TRUE(ship.ReadFromDisk() && other.ReadFromDisk());
    EXPECT_EQ(ship.GetTransactionCount(), 1);
    EXPECT_EQ(other.GetTransactionCount(), 0);

    // The user chooses to hide the element instead, so the deletion reports false although the
    // element has changed.
    person.clicks = {"Make &Inactive"};
    EXPECT_FALSE(EdListDoDelete(GetShipListPtr(), 0, &ship, true, deleteNow));
    EXPECT_TRUE(ship.GetIsHidden());
    // Without a question the answer is the same: the invoice still refers to the element.
    EXPECT_FALSE(ship.DeleteElement());

    // Together with the element its transactions move to another one.
    person.clicks = {"&Yes"};
    EXPECT_EQ(EdListDoMerge(GetShipListPtr(), 0, &ship, &other, 21), Result::ok);
    // The invoice in memory still has the old reference; the merge changed the stored one, so it
    // is read again.
    ASSERT_TRUE(invoice.Read(invoice.GetRecNum()));
    EXPECT_TRUE(invoice.GetShipVia() == other);
    EXPECT_EQ(Names(GetShipListPtr()), "DHL");

    // When nobody can tell whether it is used, it is not deleted.
    CShip third(Add("Courier"), featurePlain);
    ASSERT_TRUE(Db().Execute("ALTER TABLE transaction_lines RENAME TO lost").Succeeded());
    EXPECT_FALSE(third.DeleteElement());
    EXPECT_EQ(Names(GetShipListPtr()), "Courier DHL");
}
