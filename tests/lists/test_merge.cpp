// Merging one element into another: what named it names the survivor afterwards, or nothing has
// changed.
#include "lists/items/el_citem.h"
#include "lists/names/el_cname.h"
#include "lists/small/el_cproj.h"
#include "platform/confirmkit/confirm.h"
#include "platform/entrymill/transactions.h"
#include "platform/extrapack/trip_query.h"
#include "platform/rollbook/actions.h"
#include "platform/rollbook/edit_form.h"
#include "platform/rollbook/undo.h"
#include "tests/lists/lists.h"

namespace {

// A line of a transaction that names the class.
int AddLine(const CClass& aClass, bool memorized = false) {
    // The line refers to the invoice, so the invoice is written first.
    MasterType invoice;
    invoice.SetMemorized(memorized);
    EXPECT_TRUE(invoice.Write());
    TargType line;
    line.SetMaster(invoice);
    line.SetClass(aClass);
    return line.Write();
}

}  // namespace

// Puts online in all four places that Uses counts, twice in lines, where one of the two is
// memorized. Uses(online) therefore starts as "2111" and Uses(retail) as "1000"; a complete merge
// leaves "0000" and "3111".
class MergeTest : public ListTest {
  protected:
    MergeTest() {
        AddLine(online);
        AddLine(online, true);
        AddLine(retail);
        // The first name in the file, which the tests read back as CName(1).
        CName name(0, featurePlain);
        name.SetName("Ann", CBFunctor0());
        name.SetClassField(online, CBFunctor0());
        EXPECT_TRUE(name.WriteToDisk());
        CItem item(0, featurePlain);
        item.SetName("Lamp", CBFunctor0());
        item.SetClassField(online, CBFunctor0());
        EXPECT_TRUE(item.WriteToDisk());
        EXPECT_OK(Db().Execute("INSERT INTO mileage_trips (class_id) VALUES (" +
                               std::to_string(online.GetRecNum()) + ")"));
    }
    // How often the file names the class: in lines, names, items and trips.
    std::string Uses(const CClass& aClass) {
        // Joins one count per place, in the order of the list below. The result is clear only
        // while the counts stay below ten.
        std::string uses;
        for (const char* place : {"transaction_lines WHERE class_id", "names WHERE class_id",
                                  "items WHERE class_id", "mileage_trips WHERE class_id"}) {
            DBMgr::Statement count = Db().Prepare(std::string("SELECT count(*) FROM ") + place +
                                                  " = " + std::to_string(aClass.GetRecNum()));
            EXPECT_TRUE(count.Next()) << count.GetStatus().GetMessage();
            uses += std::to_string(count.GetInt(0));
        }
        return uses;
    }

    CClass retail{Add<CClass>("Retail"), featurePlain};
    CClass online{Add<CClass>("Online"), featurePlain};
};

TEST_F(MergeTest, ARenamedElementTakesEverythingAlong) {
    EXPECT_EQ(Uses(online), "2111");
    FormWinTag* form = EdListDoEdit(GetProjListPtr(), 0, online.GetRecNum());
    ASSERT_NE(form, nullptr);
    // Typed in lower case on purpose: the name counts as taken whatever its case, and the survivor
    // keeps its own spelling.
    EXPECT_EQ(form->Enter(CClass::info.nameField, "retail"), Result::ok);

    // No has to leave the file and the form as they were, because the same form is then answered
    // with Yes.
    person.clicks = {"&No"};
    EXPECT_TRUE(form->Click(buttonOK)) << "the form stays open";
    EXPECT_EQ(person.messages[0].text,
              "The name \"Retail\" is already being used. Would you like to merge \"Online\" with "
              "it? A merge can't be taken back.");
    EXPECT_EQ(Uses(online), "2111");

    person.clicks = {"&Yes"};
    EXPECT_FALSE(form->Click(buttonOK));
    EXPECT_EQ(Uses(online), "0000");
    EXPECT_EQ(Uses(retail), "3111");
    EXPECT_EQ(Names(GetProjListPtr()), "Retail");
    EXPECT_EQ(CName(1, featurePlain).GetClassField(), retail);
    EXPECT_FALSE(EdListUndoLastEdit()) << "there is no element to give its old name back";
    Reopen();
    EXPECT_EQ(Names(GetProjListPtr()), "Retail");
}

TEST_F(MergeTest, AFailureAnywhereLeavesEverything) {
    for (const char* table : {"transaction_lines", "names", "items", "mileage_trips", "classes"}) {
        // One table is broken per round, so the merge fails at a different place each time while
        // the others accept their updates. The last, classes, holds the merged elements
        // themselves.
        ASSERT_TRUE(Db().Execute(std::string("CREATE TRIGGER broken BEFORE UPDATE ON ") + table +
                                 " BEGIN SELECT RAISE(ABORT, 'The disk is full.'); END")
                        .Succeeded());
        CClass renamed(online.GetRecNum(), featureSeparateEdit);
        renamed.SetName("Retail", CBFunctor0());
        person.clicks = {"&Yes"};
        EXPECT_EQ(renamed.Save(), ListResult::fail) << table;
        EXPECT_STREQ(renamed.GetName(), "Retail") << "what was entered is still there";
        char text[256] = "";
        Util::TString help;
        short focus = 0;
        EXPECT_TRUE(renamed.GetErrorStringForResult(ListResult::fail, text, help, focus));
        EXPECT_NE(std::string(text).find("disk is full"), std::string::npos) << table << text;
        EXPECT_EQ(Uses(online), "2111") << table;
        EXPECT_EQ(Names(GetProjListPtr()), "Online Retail") << table;
        EXPECT_EQ(CName(1, featurePlain).GetClassField(), online) << table;
        // Frees the trigger's name for the next round and mends this table before another is
        // broken.
        ASSERT_TRUE(Db().Execute("DROP TRIGGER broken").Succeeded());
    }
}

TEST_F(MergeTest, RefusesWhatItCannotUndo) {
    failedChecks.Expect("!MultiUserMode()");
    CClass part(0, featurePlain);
    part.SetName("Web", CBFunctor0());
    part.SetParent(online, CBFunctor0());
    ASSERT_EQ(part.Save(), Result::ok);
    EXPECT_FALSE(OnEdListDoMerge(GetProjListPtr(), 0, &online, &retail, 21))
        << "its parts would belong to nothing";
    EXPECT_TRUE(LastMessage().starts_with("\"Retail\" is there already.")) << LastMessage();
    EXPECT_EQ(EdListDoMerge(GetProjListPtr(), 0, &retail, &retail, 21), ListResult::nameExists);

    CName alone(0, featurePlain);
    alone.SetName("Ben", CBFunctor0());
    ASSERT_TRUE(alone.WriteToDisk());
    // This class isn't saved, so its number is 0, and Ben has no class either. A merge that went
    // looking for "no class" would hand Ben to retail and turn "1000" into "1100".
    CClass added(0, featurePlain);
    person.clicks = {"&Yes"};
    EXPECT_EQ(EdListDoMerge(GetProjListPtr(), 0, &added, &retail, 21), Result::ok);
    EXPECT_EQ(Uses(retail), "1000") << "nothing names an element that isn't in the file";

    // From here on another user has the file open, which is reason enough to refuse a merge.
    OtherUser ben(path);
    EXPECT_FALSE(OnEdListDoMerge(GetProjListPtr(), 0, &retail, &online, 21));
    EXPECT_TRUE(Said("for you alone")) << LastMessage();
    EXPECT_FALSE(Said("is inactive"));
    // An inactive survivor is refused with a message of its own, although the other user is still
    // there.
    ASSERT_TRUE(EdListChangeActiveStatus(0, &online, 0, setInactive));
    EXPECT_FALSE(OnEdListDoMerge(GetProjListPtr(), 0, &retail, &online, 21));
    EXPECT_TRUE(Said("\"Online\" is inactive: show inactive entries")) << LastMessage();
    EXPECT_FALSE(retail.Merge(online));
    EXPECT_EQ(Uses(online), "2111");
}

TEST_F(MergeTest, AServedProgramSaysInAdvanceThatItMerges) {
    // Outside server mode the call reports success and leaves both classes, so Result::ok alone
    // doesn't mean that one of them is gone.
    EXPECT_EQ(online.MergeAndSave(retail), Result::ok);
    EXPECT_EQ(Names(GetProjListPtr()), "Online Retail") << "only a served program merges so";
    SetServerMode(true);
    ASSERT_TRUE(online.AcquireWriteLock());
    online.SetName("Retail", CBFunctor0());
    // In server mode a plain save under a taken name just returns nameExists. Naming the survivor
    // through MergeAndSave is what lets the merge happen.
    EXPECT_EQ(online.Save(), ListResult::nameExists);
    EXPECT_EQ(online.MergeAndSave(retail), Result::ok);
    online.ReleaseWriteLock();
    // The mode isn't tied to an object of this test, so it has to be switched back by hand.
    SetServerMode(false);
    EXPECT_EQ(Names(GetProjListPtr()), "Retail");
    EXPECT_EQ(Uses(retail), "3111");
}

// Another program merges two classes that many lines name, and is killed meanwhile.
TEST(MergeKill, AKilledMergeHasHappenedOrNot) {
    // Enough lines to give a kill the chance to fall into the middle of the merge.
    constexpr int lines = 300;
    TemporaryFolder folder;
    ASSERT_TRUE(CreateCompany(folder / "books.orv", "Ann").Succeeded());
    for (const char* name : {"Retail", "Online"}) {
        CClass added(0, featurePlain);
        added.SetName(name, CBFunctor0());
        ASSERT_EQ(added.Save(), Result::ok);
    }
    {
        DBMgr::DMTransactionHelper transaction;
        for (int i = 0; i < lines; ++i) AddLine(CClass(2, featurePlain));
        ASSERT_TRUE(transaction.Commit().Succeeded());
    }
    // Closed first, so that the copies below are taken of a file this program no longer has open.
    CloseCompany();

    int unmerged = 0;
    // Eight rounds, each on a fresh copy, with the kill after 0, 20, 40 and so on up to 140
    // milliseconds.
    for (int wait = 0; wait < 8; ++wait) {
        const std::string path = folder / std::to_string(wait) + ".orv";
        std::filesystem::copy(folder / "books.orv", path);
        OtherProgram program([&](int pipe) {
            // Ends the process on the spot; the parent then doesn't hear the 0 that it asserts.
            if (OpenCompany(path, "Ben").Failed()) _exit(1);
            CClass retail(1, featurePlain), online(2, featurePlain);
            // Nobody can click in this process, so the question about merging gets Yes as its
            // default answer.
            online.GetEdListConfirm()->SetDefaultMerge(confirmYes);
            // Sent right before the merge, so that the parent's wait doesn't include the time for
            // opening the file.
            OtherProgram::Tell(pipe, 0);
            EdListDoMerge(GetProjListPtr(), 0, &online, &retail, 21);
        });
        ASSERT_EQ(program.Hear(), 0);
        usleep(wait * 20'000);
        program.Kill();

        const Util::Status opened = OpenCompany(path, "Ann");
        ASSERT_TRUE(opened.Succeeded()) << opened.GetMessage();
        // The deleted mark of class 2 tells whether the merge was committed. If so, no line may
        // name the class any more; if not, all 300 still must.
        const bool merged = CClass(2, featurePlain).GetDeleted();
        DBMgr::Statement left = DBMgr::DBManager::GetActiveFileMgr()->GetDatabase().Prepare(
            "SELECT count(*) FROM transaction_lines WHERE class_id = 2");
        ASSERT_TRUE(left.Next());
        EXPECT_EQ(left.GetInt(0), merged ? 0 : lines);
        unmerged += !merged;
        CloseCompany();
    }
    // If all eight merges had finished before their kill, the rounds would say nothing about an
    // interrupted one.
    EXPECT_GT(unmerged, 0) << "no merge was killed in time";
}
