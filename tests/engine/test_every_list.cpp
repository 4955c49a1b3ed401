// The rules that keep the books safe, tried on every list.
#include <algorithm>
#include <cstring>
#include <set>

#include "platform/basekit/ops.h"
#include "platform/hostframe/modes.h"
#include "platform/rollbook/edit_form.h"
#include "platform/rollbook/list_locks.h"
#include "platform/rollbook/list_window.h"
#include "platform/rollbook/moves.h"
#include "platform/rollbook/notifications.h"
#include "platform/rollbook/refusals.h"
#include "platform/rollbook/row_text.h"
#include "platform/rollbook/session.h"
#include "platform/rollbook/stored_columns.h"
#include "platform/rollbook/undo.h"
#include "platform/rollbook/verify.h"
#include "platform/toolbench/record_layout.h"
#include "tests/engine/every_list.h"

using namespace OvEnumerations;

namespace {

const CBFunctor0 nobody;

bool Says(const std::string& text, const char* words) { return text.find(words) != text.npos; }

}  // namespace

// Gives a test the list of its row. The tests change records by three ways: through elements,
// through a second user, and by plain SQL. Then they compare what the file, the cache and a newly
// made element show.
class EveryListTest : public ListTest, public testing::WithParamInterface<ListRow> {
  protected:
    // Some tests turn the server mode on, and a failed ASSERT leaves them early. Here it is turned
    // off in any case, so that the next test begins without it.
    ~EveryListTest() override { SetServerMode(false); }

    // Each call makes another object for the record, so two of them can hold different edits of
    // it. Record 0 stands for a new element.
    std::unique_ptr<Element> Get(int recNum, FeatureType feature = featurePlain) const {
        return EdListInstantiateClass(list, recNum, feature);
    }
    // The fields that name an element of another list, or of this one but not as the parent.
    std::vector<const OVDataDict*> References() const {
        std::vector<const OVDataDict*> fields;
        for (const OVDataDict& field : *list->m_info) {
            // A parent is left out because it has rules of its own, which the tests of lists with
            // levels try. A field whose list isn't in the table names nothing that AddTo could
            // make.
            if (KeepsRecords(field.GetNamedList()) && !field.IsParent()) fields.push_back(&field);
        }
        return fields;
    }
    // All that the file has of the list, and all that the cache shows of it.
    std::string State() const {
        std::string state;
        // The change numbers reveal even a write that has put the same values back. An untouched
        // record 3 with change 12 gives "3@12 " each time.
        DBMgr::Statement stored = Db().Prepare("SELECT recnum, change FROM " + table);
        while (stored.Next()) state += stored.GetText(0) + "@" + stored.GetText(1) + " ";
        for (const int recNum : *list->GetIndex()) {
            char name[4096];
            const auto element = Get(recNum);
            // The flag serves as the count of the stars: a hidden element gets one after its name,
            // an active one none. So a changed name or status shows here even if the file is still
            // as it was.
            state +=
                element->GetQualifiedName(name) + std::string(element->GetIsHidden(), '*') + " ";
        }
        return state;
    }
    bool IsLocked() const {
        // A second user is made just for the question, since to that one the locks of this program
        // are held by another. Any record of the list counts, not only the one that a test works
        // on.
        return !OtherUser(path)
                    .locks->HeldByOther({DBMgr::LockKind::write, type, DBMgr::LockKey::anyRecord})
                    .empty();
    }

    // The order of these three matters: members are initialized as they are declared, the list is
    // found by the type, and the table by the list.
    const EdListTypeType type = GetParam().type;
    EdListTag* const list = EdListTypeToList(type);
    const std::string table = list->m_description.table;
};

class ListWithLevelsTest : public EveryListTest {
  protected:
    // There must be something to find.
    std::string LogOfVerification() const {
        std::string log;
        // The earlier handler is kept and put back below, because the lambda refers to a local
        // string that is gone after the return.
        const auto handler =
            Util::Ops::SetLogHandler([&](int, int, const std::string& line) { log += line; });
        // Without repair, the verification only counts what is wrong. At least one finding is
        // expected, so the log can't be empty for want of damage.
        EXPECT_GE(EdListVerify(list, false), 1);
        Util::Ops::SetLogHandler(handler);
        return log;
    }
};

namespace {

// The names become part of the test names, so they must differ from each other and have only
// letters, digits and underscores.
std::string NameOfRow(const testing::TestParamInfo<ListRow>& row) {
    return EdListTypeToList(row.param.type)->m_description.name;
}

// Works on a copy of the table and takes out the lists whose greatest level is 0. The elements
// that are asked for it are new ones and are never saved.
std::vector<ListRow> ListsWithLevels() {
    std::vector<ListRow> lists = EveryList();
    std::erase_if(lists, [](const ListRow& row) {
        return EdListInstantiateClass(EdListTypeToList(row.type), 0, featurePlain)
                   ->GetMaxSubLevel() == 0;
    });
    return lists;
}

}  // namespace

// The test library finds this by the namespace of ListRow, so it can't go into the unnamed one.
// Without it, a failure would show a row as bare bytes.
void PrintTo(const ListRow& row, std::ostream* out) { *out << "list " << row.type; }
INSTANTIATE_TEST_SUITE_P(, EveryListTest, testing::ValuesIn(EveryList()), NameOfRow);
// The second fixture inherits the members of the first, but not its tests. Those run once for a
// list, under the first name only.
INSTANTIATE_TEST_SUITE_P(, ListWithLevelsTest, testing::ValuesIn(ListsWithLevels()), NameOfRow);

TEST_F(ListTest, TheTableHasEveryListThatKeepsRecords) {
    // The lists are numbered from 1. One whose cache has a table must have exactly one row, so a
    // row that is there twice fails just as a forgotten one does, and so does a row for a list
    // without a table.
    for (int number = 1; number <= EdListListHowMany(); ++number) {
        EdListTag* list = EdListListGetEdList(number);
        EXPECT_EQ(std::ranges::count(EveryList(), list->m_type, &ListRow::type),
                  list->GetCache()->GetTable() ? 1 : 0)
            << list->m_description.name;
    }
}

TEST_P(EveryListTest, RefusesEverythingWhileNoCompanyIsOpen) {
    const int first = AddTo(type), second = AddTo(type);
    const auto kept = Get(first), other = Get(second);
    // Both are read while the company is open. The actions below then have elements that are
    // filled in, and can't be refused merely because there was nothing in them.
    ASSERT_TRUE(kept->ReadFromDisk() && other->ReadFromDisk());
    CloseCompany();
    // Every question would be answered with yes, so a refusal below comes from the program and not
    // from the person.
    person.clicks.assign(20, "&Yes");

    const auto added = Get(0);
    added->SetName("ABC", nobody);
    // Some lists find nothing wrong with it.
    static_cast<void>(added->Validate(nullptr, nullptr));
    const auto openForm = [&](int recNum) { return EdListDoEdit(list, 0, recNum) != nullptr; };
    // Each action answers whether it got anywhere. For the verification this is a count other than
    // 0, for forms and windows a pointer that isn't null.
    const struct {
        const char* what;
        std::function<bool()> isDone;
    } actions[] = {
        {"add", [&] { return !Result::Failed(added->Save()); }},
        {"change", [&] { return !Result::Failed(kept->Save()); }},
        {"delete", [&] { return kept->DeleteElement(); }},
        {"delete in a window",
         [&] { return EdListDoDelete(list, 0, kept.get(), true, deleteNow); }},
        {"merge", [&] { return OnEdListDoMerge(list, 0, kept.get(), other.get(), 21); }},
        {"make inactive", [&] { return EdListDoHideWithQuestion(0, kept.get()); }},
        {"move", [&] { return EdListDoMove(list, 0, second, first); }},
        {"undo", [&] { return EdListUndoLastEdit(); }},
        {"purge", [&] { return EdListPurge({type}); }},
        {"verify", [&] { return EdListVerify(list, true) != 0; }},
        {"open a new form", [&] { return openForm(0); }},
        {"open a form", [&] { return openForm(first); }},
        {"duplicate", [&] { return EdListDoDuplicate(*kept, nullptr); }},
        {"open a window",
         [&] { return EdListPopup(list, 0).CreateEdListPopup(first, nullptr) != nullptr; }},
        {"find", [&] { return added->StringToItem("QAA", searchExact, 0); }},
    };
    for (const auto& [what, isDone] : actions) {
        EXPECT_FALSE(isDone()) << what;
        WhatWasSaid();
    }
}

// A reference is tried with a number that was never given out, and with a record that another user
// deletes just before the write. Both must be refused with the same words.
TEST_P(EveryListTest, NamesNothingThatIsGone) {
    OtherUser ben(path);
    for (const OVDataDict* field : References()) {
        const auto other = field->GetNamedList();
        const int deleted = AddTo(other);
        const auto element = Get(AddTo(type));
        const std::string before = State();
        // The unknown number comes first, because the deletion in the second round is itself a
        // change to the file. If the field names its own list, State would show it, so State is
        // compared in the first round only.
        for (const int named : {deleted + 1000, deleted}) {
            // The number is put straight into the record, past the setters and their checks. The
            // element doesn't notice that, so the next line has to mark it as changed, or there
            // would be nothing to write.
            SetRecordNumber(*field, element->WritableRecord(), named);
            element->SetDirty(userFieldsDirty, rowDataDirty);
            if (named == deleted) ChangeAs(ben, EdListTypeToList(other), deleted, "deleted = 1");
            EXPECT_FALSE(element->WriteToDisk()) << field->column;
            EXPECT_TRUE(Says(Element::LastFailure(), "has been deleted")) << Element::LastFailure();
            EXPECT_TRUE(named == deleted || State() == before) << field->column;
        }
    }
}

// Whether an element is in use is found out before the person is asked, and may have changed by
// the time of the answer. Here Ben refers to it in between. Either outcome will do, as long as no
// record is left naming a deleted one.
TEST_P(EveryListTest, LeavesNoRecordNamingWhatWasDeletedAfterAQuestion) {
    OtherUser ben(path);
    for (const OVDataDict* field : References()) {
        EdListTag* other = EdListTypeToList(field->GetNamedList());
        const int naming = AddTo(type);
        const auto named = EdListInstantiateClass(other, AddTo(other->m_type), featurePlain);
        SlowPerson ann;
        ann.clicks = {"&Yes"};
        // Runs once, at the first message with more than one button. Show empties the function
        // before it calls it, so a second question wouldn't repeat the change.
        ann.meanwhile = [&] {
            ChangeAs(ben, list, naming,
                     field->column + (" = " + std::to_string(named->GetRecNum())));
        };
        const bool deleted = EdListDoDelete(other, 0, named.get(), true, deleteNow);
        // An empty function proves that it has run. Without a question the test would pass without
        // having tried anything.
        ASSERT_FALSE(ann.meanwhile) << "there was no question";
        EXPECT_EQ(deleted, named->IsGone());
        const auto element = Get(naming);
        // If the deletion went through, the record that named the element must have been cleared
        // or be gone itself. If not, the last message has to give the refusal.
        if (deleted) {
            EXPECT_TRUE(element->IsGone() ||
                        GetRecordNumber(*field, element->GetDiskDataPtr()) == 0)
                << field->column;
        } else {
            EXPECT_TRUE(Says(ann.messages.back().text, "can't be deleted"))
                << field->column << ": " << ann.messages.back().text;
        }
    }
}

TEST_P(EveryListTest, SavesAllAtTheNextTryAfterAFailure) {
    // Six cases: three ways to hold a record, each with a new element and with one that is in the
    // file. The older element is added in both, before State is taken, so it isn't counted as a
    // change.
    for (const FeatureType feature : {featurePlain, featureSingleUser, featureSeparateEdit}) {
        for (const bool isNew : {true, false}) {
            SCOPED_TRACE(testing::Message() << "feature " << feature << ", new " << isNew);
            const int older = AddTo(type);
            const auto element = isNew ? MakeFor(type, feature) : Get(older, feature);
            const std::string before = State();
            ASSERT_EQ(element->SetIsHidden(true, nobody), Result::ok);
            {
                // Commits fail only within this block. What follows is the same save on the same
                // object, with nothing set again.
                const FailingCommits failing;
                const ResultCode result = element->Save();
                EXPECT_EQ(TextOf(result, *element), "The disk is full.");
            }
            // The failed save must have changed neither file nor cache, and must have given back
            // the lock that it took. A lock left behind would keep other users from the record.
            EXPECT_EQ(State(), before);
            EXPECT_FALSE(IsLocked());
            ASSERT_FALSE(Result::Failed(element->Save()));
            // Read by a fresh copy, so that the flag comes from what was stored and not from what
            // the saved element still holds.
            EXPECT_TRUE(Get(element->GetRecNum(), featureFreshCopy)->GetIsHidden());
        }
    }
}

TEST_P(EveryListTest, AnAbandonedEditLeavesNothing) {
    const int recNum = AddTo(type);
    AddTo(type);
    const std::string before = State();
    for (const FeatureType feature : {featurePlain, featureSingleUser, featureSeparateEdit}) {
        for (const bool isRebound : {true, false}) {
            auto element = Get(recNum, feature);
            element->SetName("ZZZ", nobody);
            element->SetIsHidden(true, nobody);
            // An edit is given up in two ways: the object turns to another record, or it is
            // destroyed. With featureSingleUser the edit is already visible in the list at that
            // point, so it has to be taken back there as well.
            isRebound ? element->SetRecNum(0) : element.reset();
            EXPECT_EQ(State(), before) << feature;
        }
    }
}

TEST_P(EveryListTest, AFailedDeletionOrChangeOfStatusLeavesAllAndSaysWhy) {
    if (!GetParam().isDeletable) GTEST_SKIP();
    const auto element = Get(AddTo(type));
    const std::string before = State();
    {
        const FailingCommits failing;
        // Both actions are tried on the same element while commits fail. It must show its old
        // status afterwards, or a later save would carry a change that the person was told had
        // failed.
        EXPECT_FALSE(EdListChangeActiveStatus(0, element.get(), 0, setInactive));
        EXPECT_EQ(LastMessage(), "The disk is full.");
        EXPECT_FALSE(element->GetIsHidden());
        person.clicks = {"&Yes"};
        EXPECT_FALSE(EdListDoDelete(list, 0, element.get(), true, deleteNow));
        EXPECT_EQ(LastMessage(), "The disk is full.");
    }
    EXPECT_EQ(State(), before);
    EXPECT_FALSE(IsLocked());
    // The same object can still be deleted once commits work, so the failures have left no mark in
    // it.
    EXPECT_TRUE(element->DeleteElement()) << Element::LastFailure();
}

TEST_P(EveryListTest, WhatIsDeletedWhileItIsEditedStaysDeleted) {
    if (!GetParam().isDeletable) GTEST_SKIP();
    const auto edited = Get(AddTo(type), featureSeparateEdit);
    // The lock is held by one element and the deletion comes from another in the same program,
    // which the lock doesn't stop. The edit must not bring the record back, neither by Save nor by
    // WriteToDisk.
    ASSERT_TRUE(edited->AcquireWriteLock());
    edited->SetIsHidden(true, nobody);
    ASSERT_TRUE(Get(edited->GetRecNum())->DeleteElement());
    const ResultCode result = edited->Save();
    EXPECT_TRUE(Says(TextOf(result, *edited), "has been deleted"));
    EXPECT_FALSE(edited->WriteToDisk());
    EXPECT_TRUE(edited->IsGone());
    edited->ReleaseWriteLock();
}

TEST_P(EveryListTest, ANumberThatTheListHasNotGivenOutIsNoNewElement) {
    AddTo(type);
    const std::string before = State();
    // A number 1000 beyond the last one has no record. Only 0 means a new element, so this save
    // has to fail and must not add one.
    const auto unknown = Get(list->GetFileCount() + 1000);
    unknown->SetName("ABC", nobody);
    EXPECT_TRUE(Result::Failed(unknown->Save()));
    EXPECT_FALSE(unknown->WriteToDisk());
    EXPECT_EQ(State(), before);
}

// The same numbers stand for other records there.
TEST_P(EveryListTest, NothingOfAClosedCompanyReachesTheNext) {
    const int recNum = AddTo(type);
    // Three elements from the first company: one has a lock and a record that was read, one has an
    // unsaved change, one was never saved. Each has something that must not get into the next
    // company.
    const auto read = Get(recNum), edited = Get(recNum), added = MakeFor(type);
    ASSERT_TRUE(read->AcquireWriteLock() && read->ReadFromDisk());
    ASSERT_EQ(edited->SetIsHidden(true, nobody), Result::ok);
    ASSERT_OK(CreateCompany(folder / "next.orv", "Ann"));
    while (list->GetFileCount() < recNum) AddTo(type);
    // The next company is filled until it has a record with the same number. Otherwise the saves
    // below could fail merely because there is no such record.
    const std::string before = State(), name = Get(recNum)->GetName();
    for (const auto& element : {edited.get(), added.get()}) {
        const ResultCode result = element->Save();
        EXPECT_TRUE(Says(TextOf(result, *element), "closed since")) << TextOf(result, *element);
        EXPECT_FALSE(element->WriteToDisk() || element->AcquireWriteLock());
    }
    EXPECT_FALSE(edited->DeleteElement());
    // Even a setter is refused while the element still has changes from the closed company. Mixing
    // old and new changes in one record is what this prevents.
    const ResultCode refused = edited->SetIsHidden(false, nobody);
    EXPECT_TRUE(Says(TextOf(refused, *edited), "closed since")) << TextOf(refused, *edited);
    EXPECT_EQ(State(), before);

    EXPECT_FALSE(read->IsWriteLocked());
    // Once its changes are dropped, the element stands for the record with its number in the
    // company that is open now. The other one had no changes, so it needs no such step, and its
    // lock is gone.
    edited->DropChanges();
    for (const auto& element : {read.get(), edited.get()}) {
        EXPECT_EQ(element->GetName(), name);
        // The status is turned round from what the record shows now: the first element hides it,
        // and the second makes it active again. So both have a real change to save.
        ASSERT_EQ(element->SetIsHidden(!element->GetIsHidden(), nobody), Result::ok);
        const ResultCode result = element->Save();
        EXPECT_FALSE(Result::Failed(result)) << TextOf(result, *element);
        EXPECT_EQ(Get(recNum)->GetName(), name);
    }
}

TEST_P(EveryListTest, WorksForAServedProgramBesideASecondUser) {
    // Ben has the file open as well, so the steps below have to work without having it to
    // themselves.
    OtherUser ben(path);
    SetServerMode(true);
    const int recNum = AddTo(type);
    EXPECT_NE(Get(recNum)->GetName()[0], 0);
    EXPECT_TRUE(EdListChangeActiveStatus(0, Get(recNum).get(), 0, setInactive)) << LastMessage();
    EXPECT_TRUE(Get(recNum)->GetIsHidden());
    // For a list whose elements can't be deleted, the refusal is the right answer, so the result
    // is compared with the row and not with true.
    EXPECT_EQ(Get(recNum)->DeleteElement(), GetParam().isDeletable) << Element::LastFailure();
}

// Nobody could answer a question there, or close a window.
TEST_P(EveryListTest, AServedProgramGetsTheReasonsOfRefusalsItself) {
    const int taken = AddTo(type), recNum = AddTo(type);
    SetServerMode(true);
    const auto element = Get(recNum);
    ASSERT_TRUE(element->AcquireWriteLock());
    // A name that is taken and an empty one are the usual reasons for a refusal. Some lists accept
    // one of them or both, and then there is no reason to look at.
    for (const char* name : {Get(taken)->GetName(), ""}) {
        element->SetName(name, nobody);
        const ResultCode result = element->Save();
        if (!Result::Failed(result)) continue;
        char reason[Element::resultTextSize] = "";
        Util::TString help;
        short focus = 0;
        element->GetErrorStringForResult(result, reason, help, focus);
        // A caller must get words from somewhere: from the element, or else from the general text
        // for the result. It fails only if the element gives none and the general text has nothing
        // but the number.
        EXPECT_FALSE(*reason == 0 && Says(Refuse(result).GetMessage(), "only the number"))
            << result;
        // The lock is held by this very element, so the reason must not put the blame on another
        // part of the program.
        EXPECT_FALSE(Says(reason, "Another part of the application")) << name;
    }
    element->ReleaseWriteLock();
    // A deletion that would have to ask first is refused. The messages that wait are handled below
    // before the check, so a window that was only to open later would be noticed, too.
    EXPECT_FALSE(EdListDoDelete(list, 0, Get(taken).get(), true, deleteNow));
    while (AppMsg::ProcessAll()) {
    }
    EXPECT_TRUE(person.messages.empty()) << LastMessage();
}

TEST_P(EveryListTest, AnEditThatIsOvertakenLosesNothing) {
    const int recNum = AddTo(type);
    const auto mine = Get(recNum);
    ASSERT_EQ(mine->SetIsHidden(true, nobody), Result::ok);
    OtherUser ben(path);
    ChangeAs(ben, list, recNum, "created = 77");
    // Ben's edit came after mine was begun, so the first save is refused and tells of it. It
    // doesn't throw my change away: the second save puts it on top of his record.
    EXPECT_EQ(mine->Save(), ListResult::noWriteLock);
    EXPECT_TRUE(Says(TextOf(ListResult::noWriteLock, *mine), "changed"));
    EXPECT_FALSE(IsLocked());
    EXPECT_FALSE(Get(recNum)->GetIsHidden());
    EXPECT_FALSE(Result::Failed(mine->Save())) << Element::LastFailure();
    EXPECT_TRUE(Get(recNum)->GetIsHidden());
    EXPECT_EQ(Get(recNum)->GetTimeStamp(), 77);
}

TEST_P(EveryListTest, AnEditThatIsOvertakenAfterAFailedSaveLosesNothing) {
    const int recNum = AddTo(type);
    const auto mine = Get(recNum);
    {
        // The lock covers the failed save only. Once it is released Ben can write, and the element
        // must not take the record of its failed attempt for the one in the file.
        const ElementWriteLock lock(*mine);
        ASSERT_EQ(mine->SetIsHidden(true, nobody), Result::ok);
        // Every update of the table fails until the trigger is dropped. Unlike a failed commit,
        // this stops the save in the middle, at its own statement.
        EXPECT_OK(Db().Execute("CREATE TRIGGER broken BEFORE UPDATE ON " + table +
                               " BEGIN SELECT RAISE(ABORT, 'The disk is full.'); END"));
        EXPECT_TRUE(Result::Failed(mine->Save()));
        EXPECT_OK(Db().Execute("DROP TRIGGER broken"));
    }
    OtherUser ben(path);
    ChangeAs(ben, list, recNum, "created = 77");
    EXPECT_EQ(mine->Save(), ListResult::noWriteLock);
    EXPECT_FALSE(Result::Failed(mine->Save())) << Element::LastFailure();
    EXPECT_TRUE(Get(recNum)->GetIsHidden());
    EXPECT_EQ(Get(recNum)->GetTimeStamp(), 77);
}

TEST_P(EveryListTest, AnEditThatIsOvertakenKeepsTheAttributesOfBoth) {
    const int recNum = AddTo(type);
    const auto mine = Get(recNum), theirs = Get(recNum);
    // Not every list keeps attributes, and for the others there is nothing to compare.
    if (!mine->ContainAttributes()) return;
    mine->GetAttributeContainer().Set("Zone", "us", "North");
    ASSERT_EQ(mine->SetIsHidden(true, nobody), Result::ok);
    theirs->GetAttributeContainer().Set("Route", "us", "7");
    ASSERT_TRUE(theirs->WriteToDisk());
    // The other element belongs to the same program, yet without a lock it counts as an overtaking
    // edit like that of another user. The attributes are stored together with the record, so the
    // second save has to join both sets.
    EXPECT_EQ(mine->Save(), ListResult::noWriteLock);
    EXPECT_FALSE(Result::Failed(mine->Save())) << Element::LastFailure();
    const auto stored = Get(recNum);
    EXPECT_TRUE(stored->GetIsHidden());
    EXPECT_TRUE(stored->GetAttributeContainer().Find("Zone", "us"));
    EXPECT_TRUE(stored->GetAttributeContainer().Find("Route", "us"));
}

TEST_P(EveryListTest, AFormIsDirtyByItsOwnAttributesOnly) {
    const auto theirs = Get(AddTo(type));
    if (!theirs->ContainAttributes()) return;
    const auto write = [](Element& element, const char* zone) {
        element.GetAttributeContainer().Set("Zone", "us", zone);
        EXPECT_TRUE(element.WriteToDisk()) << Element::LastFailure();
    };
    // The record has an attribute before the form opens. So the form begins with attributes that
    // it has read, and these alone must not make it dirty.
    write(*theirs, "North");
    const auto form = Get(theirs->GetRecNum(), featureSeparateEdit);
    const ElementWriteLock lock(*form);
    const bool isHidden = form->GetIsHidden();
    for (const bool isChanged : {true, false}) {
        // With an active record, the first round sets the status to hidden and the second back to
        // active. Being dirty means being different from the stored record, not having been set at
        // some time.
        EXPECT_EQ(form->SetIsHidden(isHidden != isChanged, nobody), Result::ok);
        EXPECT_EQ(form->IsEditDataDirty(nullptr), isChanged);
    }
    form->DropChanges();
    EXPECT_TRUE(form->GetAttributeContainer().Find("Zone", "us"));
    // The attribute is changed by the other element while the form is open. The form has to take
    // "South" for the stored value, and isn't dirty because of it; only its own "East" makes it
    // so.
    write(*theirs, "South");
    EXPECT_FALSE(form->IsEditDataDirty(nullptr));
    form->GetAttributeContainer().Set("Zone", "us", "East");
    EXPECT_TRUE(form->IsEditDataDirty(nullptr));
    form->DropChanges();
    EXPECT_FALSE(form->IsEditDataDirty(nullptr));
}

TEST_P(EveryListTest, ACopyHasTheAttributesOfWhenItWasMade) {
    const auto source = Get(AddTo(type)), copy = Get(0);
    if (!source->ContainAttributes()) return;
    const auto write = [&](const char* zone) {
        const auto element = Get(source->GetRecNum());
        element->GetAttributeContainer().Set("Zone", "us", zone);
        EXPECT_TRUE(element->WriteToDisk()) << Element::LastFailure();
    };
    write("North");
    // Elements that are copies of each other share their record.
    ASSERT_TRUE(source->ReadFromDisk());
    // The copy goes over a second element, which shares the record of the source. That is the
    // harder case: the write of "South" afterwards must reach neither the twin's copy nor what was
    // duplicated from it.
    const auto twin = Get(0);
    *twin = *source;
    twin->CopyFieldsFrom(*source);
    ASSERT_EQ(copy->DuplicateItself(*twin), Result::ok);
    write("South");
    EXPECT_EQ(*copy->GetAttributeContainer().Find("Zone", "us"), "North");
}

// It doesn't change with its source any more, and is saved by itself.
TEST_P(EveryListTest, ACopyHasWhatWasEnteredAndNotSaved) {
    const auto copy = [&](const Element& source, FeatureType feature) {
        auto made = Get(0, feature);
        made->CopyFromNLeaveLocks(source);
        return made;
    };
    for (const FeatureType from : {featurePlain, featureSingleUser, featureSeparateEdit}) {
        for (const FeatureType to : {featurePlain, featureSeparateEdit}) {
            SCOPED_TRACE(testing::Message() << "from " << from << " to " << to);
            // The copy is made of an element that isn't saved yet. Its name has to come along,
            // though no record in the file has it.
            const auto fresh = MakeFor(type, from), added = copy(*fresh, to);
            EXPECT_STREQ(added->GetName(), fresh->GetName());
            // Hidden only after the copy was made, so the saved copy must still be active. Saving
            // the copy must not turn the source into a stored element either.
            fresh->SetIsHidden(true, nobody);
            ASSERT_FALSE(Result::Failed(added->Save())) << Element::LastFailure();
            EXPECT_FALSE(Get(added->GetRecNum())->GetIsHidden());
            EXPECT_TRUE(fresh->IsNew());

            const int recNum = added->GetRecNum();
            const auto edited = Get(recNum, from);
            ASSERT_EQ(edited->SetIsHidden(true, nobody), Result::ok);
            // Two copies of the same unsaved edit: one gives it up and the other saves it. That
            // shows that a copy knows which part of its record was entered and which was stored.
            const auto changed = copy(*edited, to), dropped = copy(*edited, to);
            dropped->DropChanges();
            // With the file to itself, an edit shows in the list before it is saved.
            EXPECT_EQ(dropped->GetIsHidden(), from == featureSingleUser);
            // The second copy is untouched by what the first one dropped. It then saves the edit,
            // although the element on which it was entered never does.
            EXPECT_TRUE(changed->GetIsHidden());
            ASSERT_FALSE(Result::Failed(changed->Save())) << Element::LastFailure();
            EXPECT_TRUE(Get(recNum)->GetIsHidden());
        }
    }
}

// Forms and callers have pointers into a record, and every getter may read it again.
TEST_P(EveryListTest, ARecordIsReadAgainWhereItLies) {
    OtherUser ben(path);
    const int recNum = AddTo(type);
    const auto element = Get(recNum);
    const void* record = element->GetDiskDataPtr();
    ChangeAs(ben, list, recNum, "modified = 77");
    EdListRefreshLists();
    EXPECT_EQ(element->GetModTimeStamp(), 77);
    // The new contents must be put in the same memory. A pointer from before the refresh would
    // otherwise lead to a record that is no longer there.
    EXPECT_EQ(element->GetDiskDataPtr(), record);
    element->DropChanges();

    // The list hears nothing of this, so from now on each look at the record reads it again.
    const auto makeNewer = [&] {
        // Raises only the change number, as if the rows had been written with the same contents.
        // The number in the cache is older from here on.
        EXPECT_OK(Db().Execute("UPDATE " + table + " SET change = change + 1"));
    };
    makeNewer();
    ASSERT_EQ(element->SetIsHidden(true, nobody), Result::ok);
    // A higher change number alone isn't an edit by somebody else, so the save must succeed at the
    // first try. It can't go by the number only, but has to look at what is different.
    EXPECT_FALSE(Result::Failed(element->Save())) << Element::LastFailure();
    ASSERT_EQ(element->SetIsHidden(false, nobody), Result::ok);
    // This time there is a real edit by Ben beneath the higher number. The save must notice it
    // once, and the next one must keep his 88 along with my status.
    ChangeAs(ben, list, recNum, "created = 88");
    makeNewer();
    EXPECT_EQ(element->Save(), ListResult::noWriteLock);
    EXPECT_FALSE(Result::Failed(element->Save())) << Element::LastFailure();
    EXPECT_FALSE(Get(recNum)->GetIsHidden());
    EXPECT_EQ(Get(recNum)->GetTimeStamp(), 88);

    // Some lists open no form this way, and for those the test ends here. The others now have
    // objects that point into the record.
    FormWinTag* form = EdListDoEdit(list, element->GetView(), recNum);
    makeNewer();
    if (!form) return;
    // Each object asks for its text, so the record is read again and again while the form is using
    // it. The OK after that goes through the same pointers.
    form->ForEach([](FormObjTag& object) { object.GetText(); });
    form->Click(buttonOK);
    while (!FormWinGetOpen().empty()) FormWinClose(FormWinGetOpen().back(), saveNothing, 0);
    EXPECT_FALSE(Get(recNum)->IsGone());
}

// The rows that belong to the record, and the texts that its row in the cache keeps beside itself.
TEST_P(EveryListTest, WhatWasGotFromARecordOutlivesItsRenewal) {
    // Keeps an address together with a copy of the bytes that were there. A later comparison shows
    // whether the memory still has them, even if the file has moved on.
    struct Got {
        const void* place;
        std::string bytes;
        bool Stays() const { return std::memcmp(place, bytes.data(), bytes.size()) == 0; }
    };
    OtherUser ben(path);
    const int recNum = AddTo(type), other = AddTo(type);
    const std::string record = std::to_string(recNum);
    // Empties the tables of rows that belong to the records of this list, and gives the tested
    // record the wanted number of rows. With 0 they stay empty. This is done by Ben, so the
    // element here learns of it only by reading again.
    const auto fillTables = [&](int rows) {
        for (const OVDataDict& field : *list->m_info) {
            if (!field.subTable) continue;
            const std::string rowsOf = field.subTable->name, owner = field.subTable->ownerColumn;
            EXPECT_OK(ben.database->Execute("DELETE FROM " + rowsOf));
            for (int place = 0; place < rows; ++place) {
                EXPECT_OK(ben.database->Execute("INSERT INTO " + rowsOf + " (" + owner +
                                                ", place) VALUES (" + record + ", " +
                                                std::to_string(place) + ")"));
            }
        }
    };
    const auto element = Get(recNum);
    const auto getRows = [&] {
        std::vector<Got> got;
        const auto* data = static_cast<const char*>(element->GetDiskDataPtr());
        for (const OVDataDict& field : *list->m_info) {
            if (!field.subTable) continue;
            // Collects places in the rows and not the values alone, as the test is about the
            // memory that callers point to. A row within the record itself is left out, for it is
            // meant to change with it.
            for (const SubRow row : field.operations->getRows(field.In(data))) {
                // A single row lies in the record, and shows what is new.
                if (row.data >= data && row.data < data + list->m_info->GetRecordSize()) continue;
                for (const OVDataDict& column : field.subTable->fields) {
                    // Just the columns that are plain bytes can be compared in this way.
                    if (column.operations) continue;
                    const auto* place = static_cast<const char*>(column.In(row.data));
                    got.push_back({place, {place, static_cast<std::size_t>(column.memberSize)}});
                }
            }
        }
        return got;
    };
    fillTables(1);
    ChangeAs(ben, list, recNum, "modified = 77");
    EdListRefreshLists();
    const std::vector<Got> first = getRows();
    ChangeAs(ben, list, recNum, "modified = 78");
    EdListRefreshLists();
    // The record was renewed but its rows were the same, so they must lie where they lay before.
    EXPECT_TRUE(std::ranges::equal(getRows(), first, {}, &Got::place, &Got::place));
    // Going from one row to nine needs more room, and going to none leaves nothing in use. In both
    // cases the old rows must stay as they were for whoever still points to them.
    fillTables(9);
    ChangeAs(ben, list, recNum, "modified = 79");
    EdListRefreshLists();
    const std::vector<Got> more = getRows();
    fillTables(0);
    ChangeAs(ben, list, recNum, "modified = 80");
    EdListRefreshLists();
    // The result isn't needed. The call makes the element read its record once more, and only then
    // are the old places looked at.
    getRows();
    EXPECT_TRUE(std::ranges::all_of(first, &Got::Stays));
    EXPECT_TRUE(std::ranges::all_of(more, &Got::Stays));

    for (const OVDataDict& field : *list->m_info) {
        if (!field.IsBesideRow() || field.isSecret) continue;
        const std::string column = GetColumnName(field);
        // Reads the pointer that the row in the cache has for this text. It is looked up anew at
        // each call, because a refresh may have put another one there.
        const auto getText = [&](int of) {
            return ElGetVariableCacheRef(
                *reinterpret_cast<const char* const*>(list->GetRow(of) + field.row));
        };
        ChangeAs(ben, list, recNum, column + " = 'mine'");
        EdListRefreshLists();
        const char* const text = getText(recNum);
        // The text grows from four letters to the most the field can hold, one less than its size.
        // The other record gets a text in the same refresh, so that memory which was wrongly given
        // back would be likely to be used again.
        ChangeAs(ben, list, recNum, column + " = '" + std::string(field.size - 1, 'x') + "'");
        ChangeAs(ben, list, other, column + " = 'no'");
        EdListRefreshLists();
        EXPECT_NE(text, getText(other)) << column;
        // The old pointer may still show "mine" or already the new text, but not something that
        // belongs to another record.
        EXPECT_TRUE(*text == 'm' || *text == 'x') << column << " shows " << text;
        const char* const longer = getText(recNum);
        // Reading a row whose text is the same must not move the text.
        list->GetCache()->ReadRowAgain(recNum);
        EXPECT_EQ(getText(recNum), longer) << column;
    }
}

// A full disk may end the whole transaction at once.
TEST_P(EveryListTest, ASaveThatIsTriedAgainAfterARollbackBlamesNobody) {
    const int recNum = AddTo(type);
    // ABORT undoes the failed statement and leaves the transaction open; ROLLBACK ends the
    // transaction at once. In the second case the outer helper finds it already gone.
    for (const std::string failure : {"ABORT", "ROLLBACK"}) {
        const auto mine = Get(recNum);
        const bool isHidden = mine->GetIsHidden();
        {
            // Nobody commits this, so all that happens in the block is undone at its end. That
            // includes the trigger, which is why it isn't dropped and can be created again in the
            // next round.
            const DBMgr::DMTransactionHelper larger;
            // Writes the record first within the transaction, so mine starts from a state that
            // will never have existed. After the rollback the change number in the file is lower
            // than the one that mine has seen.
            const auto earlier = Get(recNum);
            ASSERT_EQ(earlier->SetTimeStamp(77), Result::ok);
            ASSERT_TRUE(earlier->WriteToDisk()) << Element::LastFailure();
            ASSERT_EQ(mine->SetIsHidden(!isHidden, nobody), Result::ok);
            EXPECT_OK(Db().Execute("CREATE TRIGGER broken BEFORE UPDATE ON " + table +
                                   " BEGIN SELECT RAISE(" + failure +
                                   ", 'The disk is full.'); END"));
            EXPECT_TRUE(Result::Failed(mine->Save()));
        }
        // The difference comes from the rollback and not from another user, so the save must go
        // through at once and not report that it was overtaken.
        EXPECT_FALSE(Result::Failed(mine->Save())) << failure << ": " << Element::LastFailure();
        EXPECT_EQ(Get(recNum)->GetIsHidden(), !isHidden);
        // The 77 was read by mine but not set by it. It must not come back into the file with my
        // change.
        EXPECT_NE(Get(recNum)->GetTimeStamp(), 77);
    }
}

TEST_P(EveryListTest, ARollbackTakesNothingFromAnElementThatHadSavedTwice) {
    const int recNum = AddTo(type);
    for (const bool isLocked : {false, true}) {
        SCOPED_TRACE(isLocked);
        const auto mine = Get(recNum);
        const bool isHidden = mine->GetIsHidden();
        ASSERT_TRUE(!isLocked || mine->AcquireWriteLock());
        {
            const DBMgr::DMTransactionHelper larger;
            // The value is 77 in the first round and 78 in the second, so the second can't pass by
            // what the first has left in the file.
            ASSERT_EQ(mine->SetTimeStamp(77 + isLocked), Result::ok);
            // This save succeeds, and is undone later together with the transaction. The element
            // may have regarded the timestamp as stored, but has to write it again.
            ASSERT_FALSE(Result::Failed(mine->Save())) << Element::LastFailure();
            ASSERT_EQ(mine->SetIsHidden(!isHidden, nobody), Result::ok);
            EXPECT_OK(Db().Execute("CREATE TRIGGER broken BEFORE UPDATE ON " + table +
                                   " BEGIN SELECT RAISE(ABORT, 'The disk is full.'); END"));
            EXPECT_TRUE(Result::Failed(mine->Save()));
        }
        // One save now has to bring both changes: the timestamp from the save that was undone, and
        // the status from the one that failed.
        EXPECT_FALSE(Result::Failed(mine->Save())) << Element::LastFailure();
        mine->ReleaseAllLocks();
        EXPECT_EQ(Get(recNum)->GetIsHidden(), !isHidden);
        EXPECT_EQ(Get(recNum)->GetTimeStamp(), 77 + isLocked);
    }
}

// As a dialog does whose OK fails and is clicked again.
TEST_P(EveryListTest, WhatIsSetAgainAfterARollbackIsWrittenAgain) {
    const int recNum = AddTo(type);
    const auto mine = Get(recNum);
    const ElementWriteLock lock(*mine);
    const auto write = [&] {
        EXPECT_EQ(mine->SetTimeStamp(77), Result::ok);
        EXPECT_TRUE(mine->WriteToDisk()) << Element::LastFailure();
    };
    {
        const DBMgr::DMTransactionHelper larger;
        write();
    }
    // The same value is set a second time. An element that compares it with the record in its
    // memory would find no difference and write nothing, though the file has lost it.
    write();
    EXPECT_EQ(Get(recNum)->GetTimeStamp(), 77);
}

TEST_P(EveryListTest, ANewElementWhoseTransactionWasRolledBackIsAddedByItsNextSave) {
    // Eight cases. The number that the rolled-back element had may be given to another one or not;
    // it may be locked or not; and it may be written by Save or by WriteToDisk.
    for (const bool isNumberTaken : {false, true}) {
        for (const bool isLocked : {false, true}) {
            for (const bool isSaved : {false, true}) {
                SCOPED_TRACE(testing::Message() << "taken " << isNumberTaken << ", locked "
                                                << isLocked << ", saved " << isSaved);
                const auto mine = MakeFor(type);
                std::string name;
                const auto write = [&] {
                    EXPECT_TRUE(isSaved ? !Result::Failed(mine->Save()) : mine->WriteToDisk())
                        << Element::LastFailure();
                };
                {
                    const DBMgr::DMTransactionHelper larger;
                    write();
                    name = mine->GetName();
                    // The lock is taken for a record that disappears with the transaction. It has
                    // to be released properly all the same, which is checked after the second
                    // write.
                    if (isLocked) mine->AcquireWriteLock();
                }
                // After the rollback the number is free, and this element may well get it. The
                // next write of mine must then add a record and not overwrite this one.
                const int other = isNumberTaken ? AddTo(type) : 0;
                const std::string othersName = Get(other)->GetName();
                ASSERT_EQ(mine->SetIsHidden(true, nobody), Result::ok);
                write();
                mine->ReleaseAllLocks();
                EXPECT_FALSE(IsLocked());
                const auto stored = Get(mine->GetRecNum());
                ASSERT_FALSE(stored->IsNew() || stored->IsGone());
                // Without another element this compares with 0, and so still shows that mine did
                // get a number.
                EXPECT_NE(stored->GetRecNum(), other);
                EXPECT_EQ(stored->GetName(), name);
                EXPECT_TRUE(stored->GetIsHidden());
                // The other element still has its name, so mine has not been written over it.
                EXPECT_EQ(Get(other)->GetName(), othersName);
            }
        }
    }
}

TEST_P(EveryListTest, AnElementIsNotNewAgainOnceItStandsForAnotherRecord) {
    AddTo(type);
    const auto mine = MakeFor(type);
    {
        const DBMgr::DMTransactionHelper larger;
        ASSERT_TRUE(mine->WriteToDisk()) << Element::LastFailure();
    }
    // The element still shows the number from the write that was undone. Below, that number is
    // given to another element.
    const int taken = mine->GetRecNum();
    // Turning to record 0 and back again cuts the tie with the addition that was undone. From then
    // on the number means the record that is in the file.
    mine->SetRecNum(0);
    while (list->GetFileCount() < taken) AddTo(type);
    mine->SetRecNum(taken);
    const std::string name = mine->GetName();
    ASSERT_EQ(mine->SetIsHidden(true, nobody), Result::ok);
    // An element that still remembered its lost addition would add a second record here. It must
    // change the existing one, under the same number and with its name left alone.
    EXPECT_TRUE(mine->WriteToDisk()) << Element::LastFailure();
    EXPECT_EQ(mine->GetRecNum(), taken);
    EXPECT_EQ(Get(taken)->GetName(), name);
    EXPECT_TRUE(Get(taken)->GetIsHidden());
}

// What another element had written there is gone for good.
TEST_P(EveryListTest, ARetryAfterARollbackWritesOnlyWhatTheElementHadChanged) {
    for (const bool isLocked : {false, true}) {
        for (const bool isSetAgain : {false, true}) {
            SCOPED_TRACE(testing::Message() << "locked " << isLocked << ", again " << isSetAgain);
            const int recNum = AddTo(type);
            // The timestamp from before the transaction, which must be the one in the file at the
            // end.
            const std::int64_t created = Get(recNum)->GetTimeStamp();
            const auto mine = Get(recNum);
            ASSERT_TRUE(!isLocked || mine->AcquireWriteLock());
            {
                const DBMgr::DMTransactionHelper larger;
                // Written first, so mine has the 77 in its record when it makes its own change.
                // The rollback takes both away, and only the change of mine may return.
                const auto other = Get(recNum);
                ASSERT_EQ(other->SetTimeStamp(77), Result::ok);
                ASSERT_TRUE(other->WriteToDisk()) << Element::LastFailure();
                ASSERT_EQ(mine->SetIsHidden(true, nobody), Result::ok);
                ASSERT_TRUE(mine->WriteToDisk()) << Element::LastFailure();
                // Two ways for the element to have something to write after the rollback: a
                // further change that was left pending, or the same status set once more. In both,
                // the status has to be written again.
                if (!isSetAgain) {
                    ASSERT_EQ(mine->SetMarkedForDeletion(true), Result::ok);
                }
            }
            if (isSetAgain) {
                ASSERT_EQ(mine->SetIsHidden(true, nobody), Result::ok);
            }
            EXPECT_TRUE(mine->WriteToDisk()) << Element::LastFailure();
            mine->ReleaseAllLocks();
            EXPECT_TRUE(Get(recNum)->GetIsHidden());
            EXPECT_EQ(Get(recNum)->GetTimeStamp(), created);
        }
    }
}

// The lock keeps off other programs only.
TEST_P(EveryListTest, ALockedEditKeepsWhatThisProgramHasWrittenElsewhere) {
    const int recNum = AddTo(type);
    // Raised before each of the four rounds, so they use 78 to 81. A round can't succeed with a
    // value that an earlier one has left.
    std::int64_t stamp = 77;
    for (const bool isSaved : {false, true}) {
        for (const bool isEditedFirst : {false, true}) {
            SCOPED_TRACE(testing::Message() << "saved " << isSaved << ", first " << isEditedFirst);
            const auto mine = Get(recNum), other = Get(recNum);
            const bool isHidden = mine->GetIsHidden();
            const ElementWriteLock lock(*mine);
            // The record is read before the other element writes, so mine holds contents that are
            // out of date by the time it is saved.
            ASSERT_TRUE(mine->ReadFromDisk());
            const bool hasAttributes = mine->ContainAttributes();
            const std::string route = std::to_string(++stamp);
            const auto edit = [&] {
                EXPECT_EQ(mine->SetIsHidden(!isHidden, nobody), Result::ok);
                if (hasAttributes) mine->GetAttributeContainer().Set("Zone", "us", route);
            };
            // The edit comes before or after the other write. In the first case the record has
            // unsaved changes when it has to be read again, in the second it has none.
            if (isEditedFirst) edit();
            ASSERT_EQ(other->SetTimeStamp(stamp), Result::ok);
            if (hasAttributes) other->GetAttributeContainer().Set("Route", "us", route);
            ASSERT_TRUE(other->WriteToDisk()) << Element::LastFailure();
            if (!isEditedFirst) edit();
            // With the lock held, nobody else can have edited the record, so the first try must
            // succeed. It must still keep the timestamp and the attribute that the other element
            // has written.
            EXPECT_TRUE(isSaved ? !Result::Failed(mine->Save()) : mine->WriteToDisk())
                << Element::LastFailure();
            const auto stored = Get(recNum);
            EXPECT_EQ(stored->GetIsHidden(), !isHidden);
            EXPECT_EQ(stored->GetTimeStamp(), stamp);
            if (!hasAttributes) continue;
            for (const char* name : {"Zone", "Route"}) {
                const std::string* value = stored->GetAttributeContainer().Find(name, "us");
                EXPECT_EQ(value ? *value : "none", route) << name;
            }
        }
    }
}

// Older versions took purged records out of the file.
TEST_P(EveryListTest, ARepairReplacesAMissingRowOnlyWhileSomethingNamesIt) {
    const int naming = AddTo(type);
    std::set<EdListTypeType> tried;
    for (const OVDataDict* field : References()) {
        const EdListTypeType other = field->GetNamedList();
        // One field is enough for each list that is named, since the repair is tried on the list
        // whose row is missing.
        if (!tried.insert(other).second) continue;
        SCOPED_TRACE(field->column);
        EdListTag* named = EdListTypeToList(other);
        const int missing = AddTo(other);
        // Another element after the missing one makes its number a gap in the middle of the list,
        // and not just one that lies beyond the end.
        AddTo(other);
        EXPECT_OK(Db().Execute("DELETE FROM " + std::string(named->m_description.table) +
                               " WHERE recnum = " + std::to_string(missing)));
        // The row was deleted by plain SQL, so the cache has to be told to look at it again.
        named->GetCache()->ReadRowAgain(missing);
        // A gap that no record refers to is nothing to repair. The verification finds no fault and
        // must not put a row there.
        EXPECT_EQ(EdListVerify(named, true), 0);
        EXPECT_FALSE(EdListHasElement(named, missing));

        // Now a record names the missing one. The same gap has become damage: it is counted
        // without repair, and filled with a row when a repair is asked for.
        EXPECT_OK(Db().Execute("UPDATE " + table + " SET " + GetColumnName(*field) + " = " +
                               std::to_string(missing) +
                               " WHERE recnum = " + std::to_string(naming)));
        list->GetCache()->ReadRowAgain(naming);
        EXPECT_GE(EdListVerify(named, false), 1);
        EXPECT_EQ(EdListVerify(named, true), 0);
        EXPECT_TRUE(EdListHasElement(named, missing));
    }
}

TEST_P(EveryListTest, FindsItsElementsByName) {
    // All three are added before the first search, as the whole braced list is made before the
    // loop begins. So each name is looked for among its neighbours.
    for (const int recNum : {AddTo(type), AddTo(type), AddTo(type)}) {
        EXPECT_EQ(EdListStringToItem(list, Get(recNum)->GetName(), 0, searchExact), recNum);
    }
}

TEST_P(EveryListTest, IsPurgedWhollyOrNotAtAll) {
    const int first = AddTo(type), second = AddTo(type);
    if (GetParam().isPurged) {
        const std::string before = State();
        // The trigger fails for the second record only. The first may already have been marked as
        // deleted by then, and has to come back when the purge is given up.
        ASSERT_TRUE(Db().Execute("CREATE TRIGGER broken BEFORE UPDATE ON " + table +
                                 " WHEN new.recnum = " + std::to_string(second) +
                                 " BEGIN SELECT RAISE(ABORT, 'The disk is full.'); END")
                        .Succeeded());
        EXPECT_FALSE(EdListPurge({type}));
        EXPECT_EQ(LastMessage(), "The disk is full.");
        EXPECT_EQ(State(), before);
        ASSERT_TRUE(Db().Execute("DROP TRIGGER broken").Succeeded());
    }
    // For a list that isn't purged the call succeeds as well, and just leaves its elements alone.
    EXPECT_TRUE(EdListPurge({type}));
    EXPECT_EQ(Get(first)->IsGone(), GetParam().isPurged);
    EXPECT_EQ(Get(second)->IsGone(), GetParam().isPurged);
}

TEST_P(EveryListTest, MergesWithAllThatNamesItOrNotAtAll) {
    const auto merged = Get(AddTo(type)), survivor = Get(AddTo(type));
    // Such a list refuses without a message, since a question that can only end in a refusal would
    // be of no use.
    if (!GetParam().isDeletable) {
        EXPECT_EQ(EdListDoMerge(list, 0, merged.get(), survivor.get(), 21), ListResult::fail);
        EXPECT_TRUE(person.messages.empty()) << "there is nothing to ask";
        return;
    }
    struct Naming {
        EdListTag* list;
        int recNum;
        const OVDataDict* field;
    };
    std::vector<Naming> naming;
    // Goes through the fields of all lists to find those that can name an element of this one. For
    // each, a record is made that names the element to be merged.
    for (const ListRow& row : EveryList()) {
        EdListTag* other = EdListTypeToList(row.type);
        for (const OVDataDict& field : *other->m_info) {
            if (field.GetNamedList() != type || field.IsParent()) continue;
            // In the same list the survivor itself gets the reference. After the merge it would
            // name itself, so that is the special case which is expected to be cleared.
            const int recNum = other == list ? survivor->GetRecNum() : AddTo(row.type);
            const auto element = EdListInstantiateClass(other, recNum, featurePlain);
            SetRecordNumber(field, element->WritableRecord(), merged->GetRecNum());
            element->SetDirty(userFieldsDirty, rowDataDirty);
            ASSERT_TRUE(element->WriteToDisk()) << field.column << Element::LastFailure();
            // Some elements have no use for each field, and drop it.
            const auto stored = EdListInstantiateClass(other, recNum, featureReadOnlyDisk);
            // Only references that have reached the file are remembered. Otherwise the checks
            // below would expect a number where the element has put none.
            if (GetRecordNumber(field, stored->GetDiskDataPtr()) != 0) {
                naming.push_back({other, recNum, &field});
            }
        }
    }
    long reason = 0;
    if (merged->CanMerge(*survivor, reason) == mergeRefused) GTEST_SKIP();
    // The first number is expected in records of other lists, the second in those of this list,
    // which means in the survivor.
    const auto expectNamed = [&](int elsewhere, int bySurvivor) {
        for (const Naming& one : naming) {
            const auto element = EdListInstantiateClass(one.list, one.recNum, featureReadOnlyDisk);
            if (element->IsGone()) continue;  // it was part of the merged one
            EXPECT_EQ(GetRecordNumber(*one.field, element->GetDiskDataPtr()),
                      one.list == list ? bySurvivor : elsewhere)
                << one.list->m_description.name << " " << one.field->column;
        }
    };
    const auto merge = [&] {
        // The answer is given anew for each try, because the first one has used it up.
        person.clicks = {"&Yes"};
        return EdListDoMerge(list, merged->GetView(), merged.get(), survivor.get(), 21);
    };
    const std::string before = State();
    {
        const FailingCommits failing;
        EXPECT_EQ(TextOf(merge(), *merged), "The disk is full.");
    }
    EXPECT_EQ(State(), before);
    // After the failure every reference must still lead to the merged element, not just some of
    // them.
    expectNamed(merged->GetRecNum(), merged->GetRecNum());
    ASSERT_EQ(merge(), Result::ok) << Element::LastFailure();
    EXPECT_TRUE(merged->IsGone());
    // Now the other lists name the survivor, and the survivor no longer names anything there.
    expectNamed(survivor->GetRecNum(), 0);
}

TEST_P(EveryListTest, AMissingRowIsReportedAndHarmsNothing) {
    const int missing = AddTo(type), kept = AddTo(type);
    EXPECT_OK(Db().Execute("DELETE FROM " + table + " WHERE recnum = " + std::to_string(missing)));
    std::string log;
    // The list is read when the company is opened, so the log has to be caught from before that.
    // The handler is put back before the checks.
    const auto handler =
        Util::Ops::SetLogHandler([&](int, int, const std::string& line) { log += line; });
    Reopen();
    Util::Ops::SetLogHandler(handler);
    EXPECT_TRUE(Says(log, table.c_str())) << log;
    EdListVerify(list, false);
    // The number is within the range of the list, but there is no record behind it. Neither a
    // deletion nor a save may act as if there were one.
    EXPECT_FALSE(Get(missing)->DeleteElement());
    EXPECT_TRUE(Result::Failed(Get(missing)->Save()));
    list->Send(ELMSG_CLEAN_ATTRIBUTES);
    // Two lists are purged at once, and a missing row in one must not stop the purge. For the
    // ships, the same list is given twice.
    EXPECT_TRUE(EdListPurge({EL_SHIP, type}));
    EXPECT_EQ(Get(kept)->IsGone(), GetParam().isPurged);
}

TEST_P(ListWithLevelsTest, NeedsAParentThatIsThereAndActive) {
    OtherUser ben(path);
    for (const auto& [change, code] : {std::pair{"deleted = 1", ListResult::noParent},
                                       std::pair{"inactive = 1", ListResult::parentIsInactive}}) {
        const int parent = AddTo(type);
        const auto part = MakeFor(type);
        // The parent is still in order here. Ben changes it afterwards, so the check has to be
        // made again at the save and can't rely on what was found when the parent was set.
        ASSERT_EQ(part->SetParent(*Get(parent), nobody), Result::ok);
        ChangeAs(ben, list, parent, change);
        EXPECT_FALSE(part->WriteToDisk()) << change;
        EXPECT_EQ(part->Save(), code) << change;
        // After both refusals the element must still count as new, or a later save would try to
        // change a record that was never added.
        EXPECT_TRUE(part->IsNew());
    }
    // An element of another list is refused as a parent at once, though its number may stand for a
    // record in this list, too.
    EXPECT_EQ(MakeFor(type)->SetParent(CShip(AddTo(EL_SHIP), featurePlain), nobody),
              ListResult::noParent);
}

TEST_P(ListWithLevelsTest, KeepsAWholeThatHasGotAPartDuringTheQuestion) {
    if (!GetParam().isDeletable) GTEST_SKIP();
    OtherUser ben(path);
    const int whole = AddTo(type), part = AddTo(type);
    SlowPerson ann;
    ann.clicks = {"&Yes"};
    // Ben puts a part below the element while Ann is reading the question. It had none when the
    // question came up, so the check has to be repeated after her yes.
    ann.meanwhile = [&] { ChangeAs(ben, list, part, "parent = " + std::to_string(whole)); };
    EXPECT_FALSE(EdListDoDelete(list, 0, Get(whole).get(), true, deleteNow));
    EXPECT_TRUE(Says(ann.messages.back().text, "entries below it")) << ann.messages.back().text;
}

TEST_P(ListWithLevelsTest, NothingComesToLieBelowItselfOrTooDeep) {
    if (Get(0)->GetMaxSubLevel() == 1) GTEST_SKIP() << "The cases need four levels.";
    std::vector<int> chain{AddTo(type)};
    // Builds a single line down to the greatest level. Levels begin at 0, so with a greatest level
    // of 4 there are five elements, and the last one has no room below it.
    while (Get(chain.back())->GetSubLevel() < Get(0)->GetMaxSubLevel()) {
        chain.push_back(AddTo(type, chain.back()));
    }
    // A second, short line: the first lies at level 0 and the other below it at level 1. Together
    // they offer places at which the long line just fits or is one level too deep.
    const int other = AddTo(type), below = AddTo(type, other);
    const std::string before = State();
    // With a greatest level of 4, the third case would put an element at level 5. In the fourth,
    // the whole line moves down by one, and its end goes from 4 to 5. In the last, the second
    // element moves from level 1 to 2, and the end again comes to 5.
    const struct {
        int moved, parent;
        ResultCode code;
    } cases[] = {
        {chain[0], chain[0], ListResult::parentIsBelow},
        {chain[0], chain[2], ListResult::parentIsBelow},
        {below, chain.back(), ListResult::tooDeep},
        {chain[0], other, ListResult::tooDeep},
        {chain[1], below, ListResult::tooDeep},
    };
    for (const auto& c : cases) {
        const auto moved = Get(c.moved), parent = Get(c.parent);
        EXPECT_EQ(moved->CheckPlace(parent.get()), c.code);
        if (c.code == ListResult::tooDeep) {
            // Categories leave the depth to the save in which a move ends.
            EXPECT_EQ(list->Send(ELMSG_VALIDATE_MOVE, 0, moved.get(), parent.get(), parent.get()),
                      type == EL_CATEGORY);
            EXPECT_FALSE(list->Send(ELMSG_VALIDATE_SUB_LEVEL, 0, moved.get(), parent.get(),
                                    parent->GetSubLevel() + 1));
        }
        for (const FeatureType feature : {featurePlain, featureSingleUser, featureSeparateEdit}) {
            const auto element = Get(c.moved, feature);
            // Setting the parent succeeds in all these cases, even for an element below itself. It
            // is the write and the save that refuse, and they must leave file and cache as they
            // were.
            ASSERT_EQ(element->SetParent(*Get(c.parent), nobody), Result::ok);
            EXPECT_FALSE(element->WriteToDisk());
            const ResultCode result = element->Save();
            EXPECT_TRUE(Result::Failed(result));
            EXPECT_NE(TextOf(result, *element), "");
            EXPECT_EQ(State(), before) << feature;
        }
    }

    // What just fits may move, and its parts get their levels with it.
    const auto moved = Get(chain[2]);
    // The third element goes from level 2 to level 1, so the one below it goes from 3 to 2. Only
    // the moved element is written here; the level of the part has to follow.
    moved->SetParent(*Get(other), nobody);
    ASSERT_TRUE(moved->WriteToDisk());
    EXPECT_EQ(Get(chain[3])->GetSubLevel(), 2);
    // Back at level 2, the end of the line is at the greatest level again. That is the deepest
    // place that is allowed, so the save must not refuse it.
    moved->SetParent(*Get(below), nobody);
    ASSERT_EQ(moved->Save(), Result::ok);
    EXPECT_EQ(Get(chain.back())->GetSubLevel(), Get(0)->GetMaxSubLevel());
}

TEST_P(ListWithLevelsTest, AMoveTellsOfEachPartOnce) {
    if (Get(0)->GetMaxSubLevel() == 1) GTEST_SKIP() << "A whole with parts can't be moved.";
    // A local class can't use the members of the test, so it has a pointer to the list of its own.
    // While that is null, changes aren't recorded, which keeps the additions below out of the
    // count.
    struct Listener : CNotify<CNotifyDataEdListElement> {
        void OnNotify(const CNotifyDataEdListElement* change) override {
            if (change->m_list == list) heard.insert(change->m_element->GetRecNum());
        }
        const EdListTag* list = nullptr;
        std::multiset<int> heard;
    } listener;
    const int other = AddTo(type), whole = AddTo(type), part = AddTo(type, whole),
              lowest = AddTo(type, part);
    listener.list = list;
    // Moved below another element first, and then back to the top. The levels of both parts change
    // each time, though only the whole was moved.
    for (const int parent : {other, 0}) {
        listener.heard.clear();
        ASSERT_TRUE(EdListDoMove(list, 0, whole, parent)) << LastMessage();
        // A multiset keeps repeated numbers, so an element that is told of twice fails just as one
        // that is left out.
        EXPECT_EQ(listener.heard, (std::multiset{whole, part, lowest}));
    }
}

TEST_P(ListWithLevelsTest, ADamagedPlaceIsReportedAndCanBeMended) {
    const int whole = AddTo(type), part = AddTo(type, whole);
    // Three kinds of damage: the element is its own parent; it lies below its own part, which
    // makes a ring; or its parent has a number that was not given out.
    for (const int parent : {whole, part, part + 100}) {
        SCOPED_TRACE(parent);
        EXPECT_OK(Db().Execute("UPDATE " + table + " SET parent = " + std::to_string(parent) +
                               " WHERE recnum = " + std::to_string(whole)));
        // Cleared so that the last message is sure to come from opening the damaged file.
        person.messages.clear();
        Reopen();
        EXPECT_TRUE(Says(LastMessage(), "is damaged")) << LastMessage();
        EXPECT_TRUE(Says(LogOfVerification(), Get(whole)->GetName()));
        // The part lies below the damaged element, but must not drop out of the list because of
        // that.
        EXPECT_TRUE(Says(State(), Get(part)->GetName()));
        const auto element = Get(whole);
        // The damage mustn't keep a person from changing the status. The element is made active
        // again below, before its part is.
        EXPECT_TRUE(EdListChangeActiveStatus(0, element.get(), 0, setInactive)) << LastMessage();

        // Record 0 as the parent means the top of the list. With this single save the person mends
        // the place, and the part is found below it again at level 1.
        ASSERT_EQ(element->SetParent(*Get(0), nobody), Result::ok);
        element->SetIsHidden(false, nobody);
        ASSERT_EQ(element->Save(), Result::ok);
        EXPECT_TRUE(Get(part)->IsDescendant(*element));
        EXPECT_EQ(Get(part)->GetSubLevel(), 1);
        EXPECT_TRUE(EdListChangeActiveStatus(0, Get(part).get(), 0, setActive)) << LastMessage();
    }
}

TEST_P(ListWithLevelsTest, ARepairBringsBackWhatPartsBelongTo) {
    if (type == EL_MTRANS || type == EL_MEMRPT) GTEST_SKIP() << "It deletes what has no content.";
    const int earlier = AddTo(type), whole = AddTo(type), part = AddTo(type, whole);
    // This one has a lower number than the element it is put below. So the repair can't rely on
    // finding a parent before its parts when it goes through the records by number.
    const auto moved = Get(earlier);
    ASSERT_EQ(moved->SetParent(*Get(whole), nobody), Result::ok);
    ASSERT_TRUE(moved->WriteToDisk()) << Element::LastFailure();
    const std::string of = " WHERE recnum = ";
    // Each damage is mended before the next is done, so every round begins with both elements
    // below the whole. The cases are two wrong levels, a parent that is the element itself, a ring
    // with the earlier element, a parent that doesn't exist, and a deleted row.
    for (const std::string& damage :
         {"UPDATE " + table + " SET sub_level = 3" + of + std::to_string(part),
          // A row has no room for that.
          "UPDATE " + table + " SET sub_level = 17" + of + std::to_string(whole),
          "UPDATE " + table + " SET parent = recnum" + of + std::to_string(whole),
          "UPDATE " + table + " SET parent = " + std::to_string(earlier) + of +
              std::to_string(whole),
          "UPDATE " + table + " SET parent = 9999" + of + std::to_string(whole),
          "DELETE FROM " + table + of + std::to_string(whole)}) {
        SCOPED_TRACE(damage);
        EXPECT_OK(Db().Execute(damage));
        Reopen();
        EXPECT_NE(LogOfVerification(), "");
        // The repair answers with what is left, so 0 means that everything was mended. The company
        // is then opened again, to show that this is true of the file and not just of the cache.
        EXPECT_EQ(EdListVerify(list, true), 0);
        Reopen();
        EXPECT_EQ(EdListVerify(list, false), 0);
        const auto mended = Get(part);
        // A wrong parent of the whole must not cost it its parts. Both are still below it, even
        // where its row had to be made anew.
        EXPECT_TRUE(mended->IsDescendant(*Get(whole)));
        EXPECT_TRUE(Get(earlier)->IsDescendant(*Get(whole)));
        EXPECT_EQ(mended->GetSubLevel(), 1);
        EXPECT_FALSE(mended->GetIsHidden());
        EXPECT_EQ(mended->Save(), Result::ok) << LastMessage();
    }
}

TEST_P(ListWithLevelsTest, ARepairBringsUpWhatCameTooDeepWithItsParts) {
    if (type == EL_MTRANS || type == EL_MEMRPT) GTEST_SKIP() << "It deletes what has no content.";
    const int whole = AddTo(type), part = AddTo(type, whole);
    int lowest = AddTo(type), above = lowest;
    // Goes down to the greatest level and remembers the last element and the one above it. With a
    // greatest level of 4, these are at 4 and 3.
    while (Get(lowest)->GetSubLevel() < Get(lowest)->GetMaxSubLevel()) {
        above = lowest;
        lowest = AddTo(type, lowest);
    }
    // What else a repair has to write there doesn't keep it in its place.
    const std::string more = type == EL_ITEM ? ", line_count = -1" : "";
    // Below the last element, the whole would come to level 5 and its part to level 6. Both have
    // to go up together, so the whole ends at the top of the list with its part still below it.
    EXPECT_OK(Db().Execute("UPDATE " + table + " SET parent = " + std::to_string(lowest) + more +
                           " WHERE recnum = " + std::to_string(whole)));
    Reopen();
    // Items count what was mended, too.
    EXPECT_EQ(EdListVerify(list, true), type == EL_ITEM);
    Reopen();
    EXPECT_EQ(EdListVerify(list, false), 0);
    EXPECT_FALSE(Get(whole)->UseAbstractParent());
    EXPECT_TRUE(Get(part)->IsDescendant(*Get(whole)));
    EXPECT_EQ(Get(lowest)->GetSubLevel(), Get(lowest)->GetMaxSubLevel());

    // Here it would fit, but for its part.
    EXPECT_OK(Db().Execute("UPDATE " + table + " SET parent = " + std::to_string(above) +
                           " WHERE recnum = " + std::to_string(whole)));
    Reopen();
    EXPECT_EQ(EdListVerify(list, true), 0);
    EXPECT_FALSE(Get(whole)->UseAbstractParent());
    EXPECT_TRUE(Get(part)->IsDescendant(*Get(whole)));
}

TEST_P(ListWithLevelsTest, ARepairKeepsPartsWithAWholeThatCameBelowADeletedEntry) {
    if (type == EL_MTRANS || type == EL_MEMRPT) GTEST_SKIP() << "It deletes what has no content.";
    if (type == EL_UNIT) GTEST_SKIP() << "A set with units isn't deleted alone.";
    const int part = AddTo(type), whole = AddTo(type);
    // The deleted entry is put at one level above the greatest. With a greatest level of 4 it is
    // at 3, so an element below it would still fit, but not the part of that element.
    int gone = AddTo(type);
    while (Get(gone)->GetSubLevel() + 1 < Get(gone)->GetMaxSubLevel()) gone = AddTo(type, gone);
    ASSERT_TRUE(Get(gone)->DeleteElement());
    // Writes the level and the parent directly, past all checks. The two needn't agree: the whole
    // gets level 0 here, though it has a parent.
    const auto put = [&](int recNum, int level, int parent) {
        EXPECT_OK(Db().Execute("UPDATE " + table + " SET sub_level = " + std::to_string(level) +
                               ", parent = " + std::to_string(parent) +
                               " WHERE recnum = " + std::to_string(recNum)));
    };
    // The part has a lower number than its whole, and so is met first by anything that goes
    // through the list in order.
    put(part, 1, whole);
    put(whole, 0, gone);
    Reopen();
    EdListVerify(list, true);
    // The whole has left the deleted entry and gone to the top, and the part has gone with it.
    EXPECT_FALSE(Get(whole)->UseAbstractParent());
    EXPECT_TRUE(Get(part)->IsDescendant(*Get(whole)));
}

TEST_P(ListWithLevelsTest, ARepairLeavesNothingBelowItselfOrTooDeep) {
    if (type == EL_MTRANS || type == EL_MEMRPT) GTEST_SKIP() << "It deletes what has no content.";
    // The number of the last record is used below as the length of the list. Twenty elements are
    // enough for a line that is much deeper than a list may be.
    int last = 0;
    while (last < 20) last = AddTo(type);
    const std::string count = std::to_string(last);
    // With 20 records, the first makes each its own parent. The second makes one ring: 1 lies
    // below 2, and so on, and 20 below 1. The third makes one line from 1 down to 20, and the
    // fourth the same line upside down, with 20 at the top.
    for (const std::string& parent :
         {std::string("recnum"), "recnum % " + count + " + 1", std::string("recnum - 1"),
          "(recnum + 1) % (" + count + " + 1)"}) {
        SCOPED_TRACE(parent);
        // There is no condition, so all the records are damaged at once. The levels all say 0,
        // which agrees with hardly any of the parents.
        EXPECT_OK(Db().Execute("UPDATE " + table + " SET sub_level = 0, parent = " + parent));
        Reopen();
        EXPECT_GE(EdListVerify(list, false), 1);
        EXPECT_EQ(EdListVerify(list, true), 0);
        WhatWasSaid();
        person.messages.clear();
        Reopen();
        // After the repair, the company opens without a message about damage, and the second
        // verification finds nothing either.
        EXPECT_EQ(LastMessage(), "");
        EXPECT_EQ(EdListVerify(list, false), 0);
    }
}

TEST_P(ListWithLevelsTest, FindsANameWithAColon) {
    const int whole = AddTo(type);
    const auto element = MakeFor(type);
    // With a whole named QAA, this element is called "QAA:B" and lies at the top. That is also how
    // a part named B below QAA would be written, so a search can't simply split the text at the
    // colon.
    element->SetName((Get(whole)->GetName() + std::string(":B")).c_str(), nobody);
    // Written without Save, since that refuses a new name with a colon.
    ASSERT_TRUE(element->WriteToDisk());
    // The second element lies below the one with the colon. Its full name has two colons, of which
    // only the last one divides levels.
    for (const int recNum : {element->GetRecNum(), AddTo(type, element->GetRecNum())}) {
        char name[256];
        EXPECT_EQ(EdListStringToItem(list, Get(recNum)->GetQualifiedName(name), 0, searchExact),
                  recNum);
    }
}

TEST_P(ListWithLevelsTest, TakesNoNewNameWithAColon) {
    const auto element = Get(AddTo(type));
    element->SetName("East:West", nobody);
    EXPECT_TRUE(Result::Failed(element->Save()));
    // One that is there already stays.
    ASSERT_TRUE(element->WriteToDisk());
    // Only the status is new now, and the name is the one in the file. The save must check a name
    // just when it has changed, or old records with a colon could no longer be edited.
    element->SetIsHidden(true, nobody);
    EXPECT_EQ(element->Save(), Result::ok);
}

TEST_P(EveryListTest, TellsOfEachChangeOnceWhoeverMadeIt) {
    if (!GetParam().isDeletable) GTEST_SKIP();
    // Writes down each change to the list as its kind, with a plus for a new element and an
    // exclamation mark for a change made by another user. The order is kept, so the text shows
    // repeated changes as well.
    struct Listener : CNotify<CNotifyDataEdListElement> {
        void OnNotify(const CNotifyDataEdListElement* change) override {
            if (change->m_list != list) return;
            heard += std::to_string(change->m_kind) + (change->m_isNew ? "+" : "") +
                     (change->m_isForeign ? "! " : " ");
        }
        const EdListTag* list = nullptr;
        std::string heard;
    } listener;
    // The first one may bring special elements with it.
    const int bens = AddTo(type);
    // Listening begins after the first element was added, so whatever came into the list with it
    // isn't heard.
    listener.list = list;
    const auto element = Get(AddTo(type));
    // Nothing was changed before this save, but it is still told of, as the second "0 " in the
    // text.
    ASSERT_EQ(element->Save(), Result::ok);
    ASSERT_TRUE(element->DeleteElement());
    OtherUser ben(path);
    for (const char* assignment : {"modified = 1", "deleted = 1"}) {
        ChangeAs(ben, list, bens, assignment);
        // Refreshed twice after each of Ben's changes. The second time there is nothing new, and
        // so nothing may be added to the text.
        EdListRefreshLists();
        EdListRefreshLists();
    }
    // The addition gives "0+ ", the save "0 " and the deletion "1 5 ". Ben's edit gives "0! " and
    // his deletion "1! 5! ", so a deletion is told in the same two steps whoever makes it.
    EXPECT_EQ(listener.heard, "0+ 0 1 5 0! 1! 5! ");

    const auto flagged = Get(AddTo(type));
    listener.heard.clear();
    // Setting the flag and writing the record is another way to delete. Listeners must hear the
    // same as after DeleteElement, and the addition before it was cleared from the text.
    ASSERT_EQ(flagged->SetDeleted(true), Result::ok);
    ASSERT_TRUE(flagged->WriteToDisk());
    EXPECT_EQ(listener.heard, "1 5 ");
}
