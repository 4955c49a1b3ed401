// The phases of a save in their order, and taking an edit back.
#include "lists/small/el_cpmet.h"
#include "platform/filewarden/company_file.h"
#include "platform/rollbook/edit_form.h"
#include "platform/rollbook/list_call.h"
#include "platform/rollbook/list_locks.h"
#include "platform/rollbook/notifications.h"
#include "platform/rollbook/undo.h"
#include "tests/lists/lists.h"

// Checks how a save runs through its phases, what a refusal in one of them leaves behind, and what
// others learn of a save. A ship method that logs its hooks shows the order and can refuse at a
// chosen point; a subscriber compares the stored element with the new one. Further tests cover a
// transaction that fails, an undo through a list procedure of the test's own, and a company file
// that can't be made for lack of room.
class SaveTest : public ListTest {};

namespace {

// Each hook passes its own word to Refuses, so one run gives the order of the phases in seen, and
// setting refuses to one of those words makes the save stop just there.
struct Phases : CShip {
    using CShip::CShip;

    std::string seen;
    const char* refuses = "";

    // The phase is noted before it is compared, so a refused phase appears in seen too. The hooks
    // that return nothing call this for the note alone. With the initial empty string no phase is
    // refused, since no phase has an empty name.
    bool Refuses(const char* phase) {
        seen += (seen.empty() ? "" : " ") + std::string(phase);
        return std::strcmp(phase, refuses) == 0;
    }
    ResultCode SetDataBeforeValidate() override {
        return Refuses("data") ? Result::fail : CShip::SetDataBeforeValidate();
    }
    // This hook runs twice in a save, before the write lock is taken and again under it. The state
    // of the lock tells the two calls apart, and so "prelock" and "locked" can each be refused.
    ResultCode PreLockValidate(FormWinTag*, void*) override {
        return Refuses(IsWriteLocked() ? "locked" : "prelock") ? Result::fail : Result::ok;
    }
    bool AcquireAdditionalWriteLocks(LockReturnInfoType*) override { return !Refuses("lock"); }
    void ReleaseAdditionalWriteLocks() override { Refuses("unlock"); }
    ResultCode Validate(FormWinTag* form, void* data) override {
        return Refuses("validate") ? Result::fail : CShip::Validate(form, data);
    }
    ResultCode OnValidate(FormWinTag*, void*, bool) override {
        return Refuses("validated") ? Result::fail : Result::ok;
    }
    bool NeedInternalLocks4ElementWritten(void*) override { return true; }
    bool AcquireInternalLocks4ElementWritten(LockReturnInfoType*) override {
        return !Refuses("internal");
    }
    void ReleaseInternalLocks4ElementWritten() override { Refuses("released"); }
    bool WriteAdditionalElementData(bool, void*) override { return !Refuses("more"); }
    void ElementWritten(bool isNew, void*) override { Refuses(isNew ? "new" : "changed"); }
    // Changes the element after ElementWritten has run. The save must notice this and write once
    // more, or the hidden mark would exist in memory alone.
    void FinishSeparateEdit(FormWinTag*, bool, void*) override {
        Refuses("finish");
        SetIsHidden(true, CBFunctor0());
    }
};

}  // namespace

TEST_F(SaveTest, RunsItsPhasesInOrder) {
    Phases ship(0, featurePlain);
    ship.SetName("UPS", CBFunctor0());
    ASSERT_EQ(ship.Save(), Result::ok);
    EXPECT_EQ(ship.seen,
              "data prelock lock validate data validated internal more new finish released unlock");
    EXPECT_TRUE(CShip(ship.GetRecNum(), featureFreshCopy).GetIsHidden())
        << "what the last phase changes is saved too";

    // These are the phases whose hooks can answer no. Whichever refuses, the write lock must be
    // gone and the list must still say "UPS", even for "more", which comes after the internal
    // locks are taken.
    for (const char* phase :
         {"data", "prelock", "lock", "validate", "validated", "internal", "more"}) {
        Phases refused(ship.GetRecNum(), featurePlain);
        refused.refuses = phase;
        refused.SetName("DHL", CBFunctor0());
        EXPECT_TRUE(Result::Failed(refused.Save())) << phase;
        EXPECT_FALSE(refused.IsWriteLocked()) << phase;
        EXPECT_EQ(Names(GetShipListPtr()), "UPS") << phase;
    }
}

namespace {

// Keeps the name that an element had before it was edited.
std::int64_t UndoableProc(EdListTag* list, short view, EdProcMsgType message, std::int64_t lData1,
                          std::int64_t lData2, std::int64_t lData3) {
    const ListMessage call{list, view, message, lData1, lData2, lData3};
    switch (message) {
        // Answering 0 means that no copy was made, and then there is nothing to free. Otherwise
        // the new string belongs to the undo record until ELMSG_FREE_UNDO_INFO arrives.
        case ELMSG_GET_UNDO_INFO:
            if (call.Undo()->keepsNoCopy) return 0;
            *call.PlaceOfCopy() =
                new std::string(CShip(call.Undo()->recNum, featurePlain).GetName());
            return 1;
        // The copy travels as an untyped pointer, so it must be deleted as the same std::string
        // that was allocated for ELMSG_GET_UNDO_INFO.
        case ELMSG_FREE_UNDO_INFO:
            delete static_cast<std::string*>(call.SavedCopy());
            return 1;
        // Reads the copy but doesn't delete it; that is left to ELMSG_FREE_UNDO_INFO, and deleting
        // it here as well would free it twice.
        case ELMSG_APPLY_UNDO: {
            CShip ship(call.Undo()->recNum, featurePlain);
            ship.SetName(static_cast<std::string*>(call.Undo()->saved)->c_str(), CBFunctor0());
            return ship.WriteToDisk();
        }
        default:
            return GetShipListPtr()->SendUnchecked(message, view, lData1, lData2, lData3);
    }
}

}  // namespace

// By the time that they hear of it, the file has the new record.
TEST_F(SaveTest, SubscribersLearnWhatWasThereBefore) {
    struct Subscriber : CNotify<CNotifyDataEdListElement> {
        void OnNotify(const CNotifyDataEdListElement* change) override {
            const CAbstractEdListElement* before = change->m_element->GetStoredData();
            heard += std::string(before ? before->GetName() : "(none)") + " becomes " +
                     change->m_element->GetName();
        }
        std::string heard;
    };
    CShip ship(Add("Air"), featurePlain);
    Subscriber subscriber;
    ship.SetName("Sea");
    EXPECT_EQ(ship.Save(), Result::ok);
    EXPECT_EQ(subscriber.heard, "Air becomes Sea");
}

TEST_F(SaveTest, WhatFailsTwiceInATransactionIsWrittenAfterIt) {
    CShip ship(Add("Air"), featurePlain);
    ship.SetName("Sea");
    {
        // The transaction is declared after the lock and therefore ends before the lock is
        // released. Both writes fail inside it, and the new name must still count as unsaved, so
        // that the later Save writes "Sea".
        const ElementWriteLock lock(ship);
        DBMgr::DMTransactionHelper all;
        Db().Doom({Result::fail, "Not now."});
        EXPECT_FALSE(ship.WriteToDisk());
        EXPECT_FALSE(ship.WriteToDisk());
    }
    EXPECT_EQ(ship.Save(), Result::ok);
    EXPECT_EQ(Names(GetShipListPtr()), "Sea");
}

TEST_F(SaveTest, TakesTheLastEditBack) {
    // The list under test is a copy of the description of ship methods with its own procedure,
    // while the records stay those of the real list. That is why the names are read through
    // GetShipListPtr.
    ListDescription description = shipList;
    description.layout = nullptr;
    description.procedure = UndoableProc;
    EdListTag undoable(description);
    const int ups = Add("UPS");
    EXPECT_FALSE(EdListUndoLastEdit());
    FormWinTag* form = EdListDoEdit(&undoable, 0, ups);
    ASSERT_NE(form, nullptr);
    EXPECT_EQ(form->Enter(1681, "DHL"), Result::ok);
    EXPECT_FALSE(form->Click(buttonOK));
    EXPECT_EQ(Names(GetShipListPtr()), "DHL");
    EXPECT_TRUE(EdListUndoLastEdit());
    EXPECT_EQ(Names(GetShipListPtr()), "UPS");
    // The edit was used up by taking it back, so a second undo finds nothing, just as before the
    // first edit.
    EXPECT_FALSE(EdListUndoLastEdit());
}

TEST(NewCompany, IsMadeWithAllThatBelongsToItOrNotAtAll) {
    const TemporaryFolder folder;
    const std::string path = folder / "books.orv";
    int refused = 0;
    // The room grows by 50,000 a round, so creation breaks off at a later point each time: at
    // 50,000, then 100,000, and so on until it succeeds. After every refusal the folder must be
    // empty. The loop has no other end than success.
    for (rlim_t room = 50'000;; room += 50'000) {
        const FullDisk full(room);
        if (CreateCompany(path, "Ann").Succeeded()) break;
        ++refused;
        EXPECT_TRUE(std::filesystem::is_empty(std::filesystem::path(path).parent_path())) << room;
    }
    // At least three refusals are wanted, or the loop would have tried too few points of failure
    // to prove much.
    EXPECT_GT(refused, 2);
    EXPECT_EQ(GetPayMethListPtr()->GetTotUsed(), 9);
    CloseCompany();
}
