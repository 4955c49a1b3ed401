// How far the items of jobs have come: the editor, and the files of older versions.
#include "lists/customfields/percent_complete.h"
#include "lists/customfields/percentcompleteui.h"
#include "platform/commandhub/batch_command.h"
#include "platform/commandhub/command.h"
#include "tests/items/item_books.h"

namespace {

using Editor = PercentCompleteUI;
using Columns = PercentCompleteTableMgr;

// Listens for the notice that percentages were saved and counts it, so a test can tell a save from
// a window that merely closed.
class PercentCompleteTest : public ItemBooksTest, CNotify<CNotifyPercentComplete> {
  protected:
    PercentCompleteTest() { PercentCompleteInitMod(); }
    ~PercentCompleteTest() override {
        // A window that a failed test left open is closed without saving, before the module that
        // serves it ends.
        if (Form()) FormWinClose(Form(), saveNothing, 0);
        PercentCompleteTermMod();
    }
    void OnNotify(const CNotifyPercentComplete*) override { ++saves; }

    static CName AddJob(const CName& customer, const char* text) {
        CName job(0, featurePlain);
        job.SetType(NAME_CUSTOMER);
        job.SetName(text);
        job.SetParent(customer, nobody);
        EXPECT_EQ(job.Save(), Result::ok);
        return CName(job.GetRecNum(), featurePlain);
    }
    // Answers the item's line.
    static int Estimate(const CName& name, const CItem& item, TViewType view = TVIEW_ESTIMATE) {
        MasterType master;
        master.SetViewType(view);
        EXPECT_OK(master.Save());
        TargType header = Line(master.GetLines().front()), line;
        header.SetName(name);
        EXPECT_OK(header.Save());
        line.SetMaster(master);
        line.SetItem(item);
        return line.Write();
    }
    static bool Run(const std::string& arguments = "") {
        return OVCommands.Execute("ovw:edit_percent_complete" + arguments).Succeeded();
    }
    static std::string For(const CName& job) {
        return "?jobRecNum=" + std::to_string(job.GetRecNum());
    }
    static FormWinTag* Form() { return FormWinGetOpen().empty() ? nullptr : FormWinGetOpen()[0]; }
    static TeskTableTag& Table() { return *Form()->Find(Editor::table)->rows; }
    // Rows are counted with the headings: row 0 is usually a customer or job, and its items begin
    // at row 1.
    static bool Type(int row, const char* text) {
        return Table().Enter(row, Columns::percentColumn, text) == Result::ok;
    }
    std::string Rows() {
        WhatWasSaid();
        std::string rows;
        for (int row = 0; row < Table().GetRowCount(); ++row) {
            // Cuts the percentage at its point or percent sign, so a cell of 25.0% gives "=25". A
            // cell without one leaves just the name.
            const std::string percent = Table().GetCell(row, Columns::percentColumn);
            rows += Table().GetCell(row, Columns::nameColumn) + (percent.empty() ? "" : "=") +
                    percent.substr(0, percent.find_first_of(".%")) + ';';
        }
        return rows;
    }
    static BalType Done(const CName& job, const CItem& item) {
        return PercentCompleteMgr::GetPercentComplete(job.GetRecNum(), item.GetRecNum());
    }

    template <class Element>
    bool Merge(Element merged, Element survivor) {
        // The answer is laid ready before the merge asks its question. Both elements are taken by
        // value, so the caller's copies aren't touched.
        person.clicks = {"&Yes"};
        return EdListDoMerge(merged.GetList(), 0, &merged, &survivor, mergeSameName) == Result::ok;
    }

    // Ids of so many bytes, and an amount.
    static std::vector<std::byte> Pack(std::size_t idSize,
                                       const std::vector<std::array<int, 3>>& pairs) {
        // The count takes two bytes, of which only the low one is filled, so 255 pairs are the
        // limit. Ids follow with the lowest byte first: 40,000 in two bytes is 40 9C. With
        // two-byte ids a pair takes 4 + 6 = 10 bytes.
        std::vector<std::byte> bytes{std::byte(pairs.size()), {}};
        for (const auto& [first, second, percent] : pairs) {
            for (const int id : {first, second}) {
                for (std::size_t n = 0; n < idSize; ++n) bytes.push_back(std::byte(id >> 8 * n));
            }
            unsigned char amount[6];
            EXPECT_TRUE(Percent(percent).GetLegacy6Bytes(amount));
            for (const unsigned char each : amount) bytes.push_back(std::byte(each));
        }
        return bytes;
    }
    static void StoreOldPairs(int job, const std::vector<std::byte>& bytes) {
        DBMgr::Statement insert =
            DBMgr::Prepare("INSERT INTO old_records VALUES (346, ?, ?)", {job});
        insert.BindBytes(2, bytes);
        EXPECT_OK(insert.Run());
    }

    const CName smith = AddName(NAME_CUSTOMER, "Smith"), roof = AddJob(smith, "Roof"),
                adams = AddName(NAME_CUSTOMER, "Adams");
    const CItem tiles = AddItem("Tiles"), labor = AddItem("Labor");
    int saves = 0;
};

TEST_F(PercentCompleteTest, ShowsChecksAndSavesTheItemsOfEstimates) {
    Estimate(roof, tiles);
    Estimate(roof, labor);
    Estimate(roof, AddItem("Sum", ITEM_SUBTOTAL));
    Estimate(adams, tiles);
    Estimate(adams, labor, TVIEW_SALESORDER);
    Estimate(state, labor);
    // Choosing Smith brings in the job below him. Subtotals, sales orders and names that aren't
    // customers add no rows, and items are sorted by name, not by the order of the estimates.
    ASSERT_TRUE(Run(For(smith)));
    EXPECT_EQ(Rows(), "Smith:Roof;   Labor;   Tiles;");
    EXPECT_FALSE(Type(0, "10"));
    // The limit is checked before rounding, or 100.4 would pass as 100. The 99.6 entered below is
    // accepted and becomes 100.
    for (const char* wrong : {"100.4", "-1"}) {
        person.messages.clear();
        EXPECT_FALSE(Type(1, wrong));
        EXPECT_EQ(LastMessage(), "Enter a percentage from 0 to 100.");
    }
    EXPECT_TRUE(Type(1, "99.6"));

    // The command finds the open window.
    ASSERT_TRUE(Run());
    EXPECT_EQ(FormWinGetOpen().size(), 1u);
    EXPECT_EQ(Form()->Find(Editor::jobCombo)->GetText(), "All customers/jobs");
    EXPECT_EQ(Rows(), "Adams;   Tiles;Smith:Roof;   Labor=100;   Tiles;");
    // Choosing another customer only hides the other rows. The 100 entered for Roof is still saved
    // when OK is clicked.
    EXPECT_EQ(Form()->Enter(Editor::jobCombo, "Adams"), Result::ok);
    EXPECT_TRUE(Type(1, "25"));
    EXPECT_FALSE(Form()->Click(buttonOK));
    EXPECT_EQ(Done(roof, labor), Percent(100));
    EXPECT_EQ(Done(adams, tiles), Percent(25));

    ASSERT_TRUE(Run(For(adams)));
    EXPECT_EQ(Rows(), "Adams;   Tiles=25;");
    // Nothing was entered this time, so OK closes the window without a save and the count stays at
    // 1.
    EXPECT_FALSE(Form()->Click(buttonOK));
    EXPECT_EQ(saves, 1);
}

TEST_F(PercentCompleteTest, AFailedSaveWritesNothingAndKeepsTheWindow) {
    Estimate(adams, tiles);
    Estimate(roof, tiles);
    ASSERT_TRUE(Run());
    EXPECT_TRUE(Type(1, "10") && Type(3, "20"));
    // Only the write for Roof fails. The percentage for Adams must be undone with it, and no
    // notice may go out. The window keeps both entries, so a second OK is enough.
    Break("INSERT ON pair_values WHEN new.recnum = " + std::to_string(roof.GetRecNum()));
    ASSERT_TRUE(Form()->Click(buttonOK));
    EXPECT_EQ(LastMessage(), "The percentages couldn't be saved. The disk is full.");
    EXPECT_EQ(Count("pair_values") + saves, 0);
    Mend();
    EXPECT_FALSE(Form()->Click(buttonOK));
    EXPECT_EQ(Done(roof, tiles), Percent(20));
}

TEST_F(PercentCompleteTest, RowsFollowTheEstimates) {
    // Two lines with the same item share one row. The row and its entry stay until the last of
    // these lines is gone.
    const int first = Estimate(roof, tiles), second = Estimate(roof, tiles);
    ASSERT_TRUE(Run(For(roof)));
    EXPECT_TRUE(Type(1, "30"));
    EXPECT_OK(Line(first).Delete());
    EXPECT_EQ(Rows(), "Smith:Roof;   Tiles=30;");
    EXPECT_FALSE(Form()->Click(buttonOK));

    ASSERT_TRUE(Run(For(roof)));
    const auto putItem = [&](const CItem& item) {
        TargType line = Line(second);
        line.SetItem(item);
        EXPECT_OK(line.Save());
    };
    putItem(labor);
    EXPECT_EQ(Rows(), "Smith:Roof;   Labor;");
    // The row comes back with the 30 that was saved, since removing a row doesn't remove its
    // stored percentage.
    putItem(tiles);
    EXPECT_EQ(Rows(), "Smith:Roof;   Tiles=30;");
    EXPECT_OK(Line(second).GetMaster().Delete());
    EXPECT_EQ(Rows(), "");
    EXPECT_FALSE(Form()->Click(buttonCancel));

    // What no estimate has goes when the editor opens again.
    EXPECT_TRUE(PercentCompleteMgr::RecordExists(roof.GetRecNum()));
    ASSERT_TRUE(Run());
    EXPECT_FALSE(PercentCompleteMgr::RecordExists(roof.GetRecNum()));
}

TEST_F(PercentCompleteTest, PercentagesFollowTheItemsAndJobsThatAreMerged) {
    Estimate(roof, tiles);
    Estimate(roof, labor);
    PercentCompleteMgr done;
    done.SetValue(roof.GetRecNum(), tiles.GetRecNum(), Percent(30));
    done.SetValue(roof.GetRecNum(), labor.GetRecNum(), Percent(60));
    ASSERT_OK(done.WriteRecord(roof.GetRecNum()));
    const CItem slates = AddItem("Slates");
    ASSERT_TRUE(Merge(tiles, slates));
    EXPECT_EQ(Done(roof, slates), Percent(30));
    // Both items have a percentage in this job, and the survivor keeps its own 60 over the 30 that
    // arrives.
    ASSERT_TRUE(Merge(slates, labor));
    EXPECT_EQ(Done(roof, labor), Percent(60)) << "it had one of its own";
    const CName attic = AddJob(smith, "Attic");
    // Without this the pairs of Roof would still be in the object when the record for Attic is
    // written.
    done.ClearEntries();
    // A stored 0 counts as no percentage, so the 60 from Roof takes its place in the merge.
    done.SetValue(attic.GetRecNum(), labor.GetRecNum(), Percent(0));
    ASSERT_OK(done.WriteRecord(attic.GetRecNum()));
    ASSERT_TRUE(Merge(roof, attic));
    EXPECT_EQ(Done(attic, labor), Percent(60)) << "it had none";
    EXPECT_EQ(Count("pair_values"), 1);
}

TEST_F(PercentCompleteTest, WhatIsEnteredFollowsAMergeThatHappensMeanwhile) {
    const int first = Estimate(roof, tiles), second = Estimate(roof, labor);
    const CItem slates = AddItem("Slates");
    const CName attic = AddJob(smith, "Attic");
    ASSERT_TRUE(Run());
    EXPECT_TRUE(Type(2, "30"));
    // The merge fails at the step that marks the item as deleted. The open window must not have
    // followed it by then.
    Break("UPDATE ON items", "new.deleted = 1");
    EXPECT_FALSE(Merge(tiles, slates));
    Mend();
    EXPECT_EQ(Rows(), "Smith:Roof;   Labor;   Tiles=30;");
    EXPECT_TRUE(Merge(tiles, slates));
    EXPECT_EQ(Rows(), "Smith:Roof;   Labor;   Slates=30;");
    EXPECT_TRUE(Merge(roof, attic));
    // Labor had no entry of its own, so it takes over the 30. Its row now stands for both lines,
    // which is why deleting the first one changes nothing.
    EXPECT_TRUE(Merge(slates, labor));
    EXPECT_EQ(Rows(), "Smith:Attic;   Labor=30;");
    EXPECT_OK(Line(first).Delete());
    EXPECT_EQ(Rows(), "Smith:Attic;   Labor=30;");
    EXPECT_FALSE(Form()->Click(buttonOK));
    EXPECT_EQ(Done(attic, labor), Percent(30));

    ASSERT_TRUE(Run());
    EXPECT_OK(Line(second).Delete());
    EXPECT_EQ(Rows(), "");
}

TEST_F(PercentCompleteTest, AReloadKeepsWhatWasEnteredAndFreesTheOldRows) {
    Estimate(adams, tiles);
    PercentCompleteData data;
    ASSERT_EQ(data.Rebuild(), Result::ok);
    data.GetTable().RowAt(1).value = Percent(40);
    // Watches the old row without keeping it alive, so that it can be seen whether the reload lets
    // go of it.
    const std::weak_ptr<PercentCompleteTableRow> old = data.GetTable()[1];
    // One transaction holds all the estimates, so they become visible together at the commit.
    DBMgr::DMTransactionHelper many;
    for (int n = 0; n < 150; ++n) Estimate(adams, labor);
    EXPECT_OK(many.Commit());
    WhatWasSaid();
    ASSERT_EQ(data.GetTable().size(), 3u);
    // The 150 lines share a single row that counts them. Labor sorts before Tiles, so the entered
    // 40 has moved from row 1 to row 2.
    EXPECT_EQ(data.GetTable().RowAt(1).useCount, 150);
    EXPECT_EQ(data.GetTable().RowAt(2).value, Percent(40));
    EXPECT_TRUE(old.expired());
}

TEST_F(PercentCompleteTest, OpensOnlyUnderItsLockAndForAJobWithEstimates) {
    EXPECT_TRUE(Run(For(adams)));
    EXPECT_NE(LastMessage().find("no estimates"), std::string::npos);
    EXPECT_FALSE(Run("?modal=1"));  // nobody clicks OK

    OtherUser ben(path);
    const DBMgr::LockKey lock{DBMgr::LockKind::feature, 27};
    ASSERT_TRUE(ben.locks->Acquire(lock, nullptr));
    // While Ben has the lock the plain command fails. The modal one counts as done because its
    // message was shown and answered, but it opens no window either.
    EXPECT_FALSE(Run());
    EXPECT_TRUE(Run("?modal=1"));
    EXPECT_EQ(LastMessage(), "Ben is doing this right now.");
    EXPECT_FALSE(Form());
    ben.locks->Release(lock);

    ASSERT_TRUE(Run());
    // The open window holds the lock itself, so now Ben is the one who is refused.
    EXPECT_FALSE(ben.locks->Acquire(lock, nullptr));
    Form()->Send(formSaveRestoreInfo);
    Form()->Click(buttonCancel);
    EXPECT_OK(RestoreWindows());
    EXPECT_TRUE(Form());
    // The command is gone afterwards. The destructor calls this a second time, which must do no
    // harm.
    PercentCompleteTermMod();
    EXPECT_FALSE(Run());
}

TEST_F(PercentCompleteTest, OlderLayoutsAreUpgraded) {
    // Item 3 appears twice, and the later 30 wins. The id 40,000 is too large for a signed number
    // of two bytes and is read as 40,000 - 65,536 = -25,536.
    StoreOldPairs(7, Pack(2, {{7, 3, 10}, {7, 40'000, 20}, {7, 3, 30}}));
    StoreOldPairs(8, Pack(2, {}));
    // From version 700 on there is nothing to convert, so the old records stay where they are.
    EXPECT_TRUE(PercentCompleteMgr::UpdatePercentCompleteMgr(700));
    EXPECT_EQ(Count("old_records"), 2);

    // The second step doesn't run after a first one that has failed.
    StoreOldPairs(5, Pack(4, {{5, 70'000, 50}}));
    Break("UPDATE ON old_records");
    EXPECT_FALSE(PercentCompleteMgr::UpdatePercentCompleteMgr(549));
    EXPECT_EQ(Count("pair_values"), 0);
    Mend();

    SetVersion(549);
    // Opening the books runs the upgrade from the version set above. The empty record of job 8
    // adds no pair, which leaves three, and the old records are removed.
    Reopen();
    EXPECT_EQ(PercentCompleteMgr::GetPercentComplete(5, 70'000), Percent(50));
    EXPECT_EQ(PercentCompleteMgr::GetPercentComplete(7, 3), Percent(30));
    EXPECT_EQ(PercentCompleteMgr::GetPercentComplete(7, 40'000 - 65'536), Percent(20));
    EXPECT_EQ(Count("pair_values"), 3);
    EXPECT_EQ(Count("old_records"), 0);
}

}  // namespace
