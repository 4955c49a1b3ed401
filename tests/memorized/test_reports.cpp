// Memorized reports: their groups, their form, their files, and those of older versions.
#include <fstream>

#include "lists/memorized/el_mrpt.h"
#include "lists/memorized/el_mrpt_groups.h"
#include "lists/memorized/el_mrpt_upgrades.h"
#include "platform/rollbook/moves.h"
#include "platform/rollbook/undo.h"
#include "platform/rollbook/verify.h"
#include "tests/memorized/memorized.h"

using namespace OvEnumerations;
using namespace ReportFormat;

namespace {

struct Application : CNotify<CNotifyReportOrder> {
    void OnNotify(const CNotifyReportOrder* order) override {
        order->m_isTaken = true;
        action = order->m_action;
        reports.clear();
        for (const ReportDefTag* report : order->m_reports) reports.push_back(*report);
    }
    CNotifyReportOrder::Action action{};
    std::vector<ReportDefTag> reports;
};

class ReportTest : public MemorizedTest {
  protected:
    ReportTest()
        : m_before(Util::Ops::SetLogHandler(
              [this](int, int, const std::string& text) { log += text + "\n"; })) {}
    ~ReportTest() override {
        StopAddingReportGroups();
        Util::Ops::SetLogHandler(m_before);
    }

    static CMemRpt Group(const char* name) { return {GetMemorizedGroupRecNum(name), featurePlain}; }
    static CMemRpt Report(const char* name, short level = 1) {
        CMemRpt found(featurePlain);
        EXPECT_TRUE(MemorizedReportExists(name, level, false, &found)) << name;
        return found;
    }
    static int AddReport(const char* name, std::uint32_t definition, std::size_t size) {
        CMemRpt report(0, featurePlain);
        report.SetName(name);
        report.SetMemRptRecNum(definition);
        report.SetSize(static_cast<std::uint16_t>(size));
        EXPECT_TRUE(report.WriteToDisk());
        return report.GetRecNum();
    }

    using Chunks = std::vector<std::pair<std::int16_t, ReportBytes>>;
    static ReportBytes Definition(std::size_t header, const Chunks& chunks) {
        ReportBytes bytes(header);
        std::strcpy(reinterpret_cast<char*>(&bytes[nameAt]), "Old");
        for (const auto& [kind, data] : chunks) AppendChunk(bytes, kind, data);
        AppendChunk(bytes, endChunk, {});
        Put(bytes, sizeAt, static_cast<std::uint16_t>(bytes.size()));
        return bytes;
    }
    static ReportBytes Criterion(std::int16_t number) {
        ReportBytes data(50);
        Put(data, 2, number);
        return data;
    }
    static std::uint32_t Store(const ReportBytes& bytes) {
        std::uint32_t recNum = 0;
        EXPECT_OK(WriteReportDefinition(recNum, bytes));
        return recNum;
    }
    static ReportBytes Stored(std::uint32_t recNum) {
        ReportBytes bytes;
        EXPECT_OK(ReadReportDefinition(recNum, bytes));
        return bytes;
    }
    bool WasLogged(const char* part) const { return log.find(part) != std::string::npos; }

    Application application;
    std::string log;

  private:
    Util::Ops::LogHandler m_before;
};

TEST_F(ReportTest, EachPredefinedGroupIsMadeOnce) {
    EXPECT_EQ(Group("Accountant").GetChildCount(), 6);
    EXPECT_TRUE(Group("Employees").IsNotValid());
    StartAddingReportGroups();
    {
        OtherUser ben(path);
        ben.locks->Acquire({DBMgr::LockKind::list, EL_MEMRPT}, nullptr);
        Reopen();
        EXPECT_TRUE(Group("Retail").IsNotValid());
    }
    Reopen();
    EXPECT_EQ(Group("Retail").GetChildCount(), 6);
    EXPECT_EQ(Group("Everyday").GetChildCount(), 27 + 12);
    for (const int member : Group("Contractor").GetChildren())
        ASSERT_TRUE(CMemRpt(member, featurePlain).DeleteElement());
    ASSERT_TRUE(Group("Contractor").DeleteElement());
    const std::string names = Names(GetMemRptListPtr());
    Reopen();
    AddPredefinedMemorizedReportGroups(false);
    EXPECT_EQ(Names(GetMemRptListPtr()), names);
    EXPECT_EQ(Count("report_definitions"),
              Count("memorized_reports WHERE NOT is_group AND NOT deleted"));
    EXPECT_EQ(EdListVerify(GetMemRptListPtr(), false), 0);

    for (const bool isOn : {true, false, true})
        Prefer([&](PrefsTag& preferences) { preferences.SetSalesTaxEnabled(isOn); });
    EXPECT_EQ(Group("Everyday").GetChildCount(), 27 + 12 + 1);
    Prefer([](PrefsTag& preferences) { preferences.SetConfiguredMemRptsVersion(2); });
    Reopen();
    EXPECT_EQ(Group("Everyday").GetChildCount(), 27 + 12 + 1 + 2);
    EXPECT_OK(
        Db().Execute("UPDATE preferences SET value = '-2147483648'"
                     " WHERE name = 'ConfiguredMemRptsVersion'"));
    Reopen();
    EXPECT_EQ(Group("Everyday").GetChildCount(), 27 + 12 + 1 + 2);
}

TEST_F(ReportTest, AGroupThatCantBeWrittenWholeIsTriedAgain) {
    {
        const FailingCommits full;
        AddPredefinedMemorizedReportGroupForWholesale();
    }
    EXPECT_TRUE(Group("Manufacturing and Wholesale").IsNotValid());
    AddPredefinedMemorizedReportGroupForWholesale();
    EXPECT_EQ(Group("Manufacturing and Wholesale").GetChildCount(), 5);
}

TEST_F(ReportTest, TheApplicationIsOrderedToRunWhatWasMemorized) {
    CMemRpt entries = Report("Adjusting Journal Entries");
    const DateCritTag lastMonth{9};
    entries.UserActionWithDate(CMemRpt::actionRun, nullptr, &lastMonth);
    ASSERT_EQ(application.reports.size(), 1u);
    EXPECT_EQ(application.reports[0].type, 28);
    EXPECT_EQ(application.reports[0].dates.range, 9);
    EXPECT_EQ(application.reports[0].criteria.views, 1 << TVIEW_GENERALJOURNAL);
    EXPECT_EQ(application.reports[0].visibleColumns, (std::vector{1, 2, 3, 5, 9, 22, 58, 76, 77}));
    Group("Banking").UserAction(CMemRpt::actionPrint, nullptr);
    ASSERT_EQ(application.reports.size(), 2u);
    EXPECT_EQ(application.reports[0].dates.range, 20);
    {
        const Approver<ApproveFeatureAction> nothing(
            [](const auto&) { return Util::Status(Result::fail, ""); });
        entries.UserAction(CMemRpt::actionPrint, nullptr);
        EXPECT_EQ(application.action, CNotifyReportOrder::offerBatch);
    }
    entries.UserAction(CMemRpt::actionPrint, nullptr);
    EXPECT_EQ(application.action, CNotifyReportOrder::print);
}

TEST_F(ReportTest, TheFormFollowsItsGroups) {
    using namespace MemRptForm;
    FormWinTag* groupForm = EdListDoEdit(GetMemRptListPtr(), 0, 0);
    EXPECT_FALSE(groupForm->Find(inGroupBox)->shown || groupForm->Find(shareBox)->shown);
    groupForm->Enter(nameField, "Mine");
    EXPECT_FALSE(groupForm->Click(buttonOK));

    person.use = [&](FormWinTag& form) {
        EXPECT_EQ(form.title, "Memorize Report");
        EXPECT_FALSE(form.Find(groupField)->enabled);
        form.Click(inGroupBox);
        form.Enter(groupField, "Mine");
        CMemRpt mine = Group("Mine");
        mine.SetName("Ours");
        EXPECT_EQ(mine.Save(), Result::ok);
        EXPECT_STREQ(EdListGetFormElement(&form)->UseAbstractParent()->GetName(), "Ours");
        EXPECT_TRUE(mine.DeleteElement());
        EXPECT_EQ(form.Find(inGroupBox)->value, FormValue(0));
        EXPECT_EQ(form.Find(groupField)->GetText(), "Accountant");
        form.Click(shareBox);
        form.Click(buttonOK);
    };
    const CMemRpt given = Report("Check Detail");
    CMemRpt made(0, featurePlain);
    EdListAddNewMiscData data(&given);
    EXPECT_EQ(EdListSetupItem(&made, made.GetList(), 0, nullptr, "", nullptr, &data), 1);
    EXPECT_TRUE(Report("Check Detail", 0).GetIsShare());

    FormWinTag* form = EdListDoEdit(made.GetList(), 0, made.GetRecNum());
    EXPECT_EQ(form->Enter(nameField, "Checks"), Result::ok);
    const int group = GetMemorizedGroupRecNum("Company");
    EXPECT_TRUE(EdListDoMove(made.GetList(), 0, made.GetRecNum(), group));
    EXPECT_EQ(form->Find(inGroupBox)->value, FormValue(1));
    EXPECT_EQ(form->Find(groupField)->GetText(), "Company");
}

TEST_F(ReportTest, ADeletedReportComesBackWithItsWholeDefinition) {
    const ReportBytes definition = Definition(headerSize, {{9, Criterion(4)}});
    CMemRpt report(AddReport("Mine", Store(definition), 10), featurePlain);
    ASSERT_TRUE(EdListDoDelete(report.GetList(), 0, &report, false, deleteNow));
    const std::uint32_t another = Store(Definition(headerSize, {}));
    ASSERT_TRUE(EdListUndoLastEdit());
    EXPECT_EQ(Stored(Report("Mine", 0).GetMemRptRecNum()), definition);
    EXPECT_EQ(Stored(another), Definition(headerSize, {}));
}

TEST_F(ReportTest, ADefinitionStaysForAsLongAsAReportNamesIt) {
    const ReportBytes definition = Definition(headerSize, {});
    const std::uint32_t shared = Store(definition);
    for (const char* name : {"A", "B"}) AddReport(name, shared, definition.size());
    ASSERT_TRUE(Report("A", 0).DeleteElement());
    EXPECT_EQ(Stored(shared), definition);
    ASSERT_TRUE(Report("B", 0).DeleteElement());
    EXPECT_TRUE(Stored(shared).empty());
}

TEST_F(ReportTest, ALostGroupComesBackWithItsReports) {
    const CMemRpt lost = Group("Banking");
    const auto members = lost.GetChildren();
    ASSERT_FALSE(members.empty());
    EXPECT_OK(Db().Execute("DELETE FROM memorized_reports WHERE name = 'Banking'"));
    Reopen();
    EXPECT_EQ(EdListVerify(GetMemRptListPtr(), true), 0);
    const CMemRpt group(lost.GetRecNum(), featurePlain);
    EXPECT_TRUE(group.GetIsGroup());
    EXPECT_EQ(group.GetChildren(), members);
}

TEST_F(ReportTest, MendingDeletesDamagedReportsAndKeepsSharedDefinitions) {
    const ReportBytes sound = Definition(headerSize, {});
    const std::uint32_t shared = Store(sound), damaged = Store(ReportBytes(120, 7));
    AddReport("Wrong size", shared, 5);
    AddReport("Sound", shared, sound.size());
    AddReport("Damaged", damaged, 120);
    AddReport("None", 0, 0);
    const int total = EdListGetTot(GetMemRptListPtr(), 0);
    EXPECT_EQ(EdListVerify(GetMemRptListPtr(), false), 3);
    {
        const FailingCommits full;
        EXPECT_EQ(EdListVerify(GetMemRptListPtr(), true), 3);
    }
    EXPECT_TRUE(WasLogged("(None) could not find formatting data"));
    EXPECT_FALSE(WasLogged("Mended"));
    EXPECT_EQ(EdListVerify(GetMemRptListPtr(), true), 1) << "who has no definition yet stays";
    EXPECT_EQ(EdListGetTot(GetMemRptListPtr(), 0), total - 2);
    EXPECT_EQ(Stored(shared), sound);
    EXPECT_TRUE(Stored(damaged).empty());
}

TEST_F(ReportTest, OnlyAWholeFileIsImportedAndNoCompanyFileReplaced) {
    const std::string file = folder / "banking.OVR", broken = folder / "broken.OVR";
    EXPECT_TRUE(ExportReportTemplate(path, Group("Banking")).Failed());
    EXPECT_TRUE(ImportReportTemplate(path).Failed());
    ASSERT_OK(ExportReportTemplate(file, Group("Banking")));
    std::ifstream in(file, std::ios::binary);
    const std::string bytes(std::istreambuf_iterator<char>(in), {});
    const auto before = Count("memorized_reports") + Count("report_definitions");
    for (std::size_t at = 0; at < bytes.size(); at += 7) {
        std::string changed = bytes;
        changed[at] ^= 0x10;
        for (const std::string& damaged : {changed, bytes.substr(0, at)}) {
            std::ofstream(broken, std::ios::binary) << damaged;
            EXPECT_TRUE(ImportReportTemplate(broken).Failed()) << at;
        }
    }
    EXPECT_EQ(Count("memorized_reports") + Count("report_definitions"), before);
    ASSERT_OK(ImportReportTemplate(file));
    Group("Banking (2)").DoubleClick(nullptr, nullptr);
    ASSERT_EQ(application.reports.size(), 2u);
    EXPECT_EQ(application.reports[1].title, "Deposit Detail");
}

TEST_F(ReportTest, TheNonprofitGroupComesFromAFileOfTheProgram) {
    ASSERT_OK(ExportReportTemplate(folder / "nonprofit.OVR", *AddGroupNamed("Nonprofit")));
    ASSERT_TRUE(Group("Nonprofit").DeleteElement());
    setenv("ORVANTA_DATA", std::string(folder / "").c_str(), true);
    AddPredefinedMemorizedReportGroups(false);
    unsetenv("ORVANTA_DATA");
    EXPECT_TRUE(Group("Nonprofit").IsValid());
    EXPECT_TRUE(PrefGetPrefHandle()->GetNonprofitMemRptsAdded());
}

TEST_F(ReportTest, PayrollItemsOfOldFiltersAreRenumbered) {
    for (const auto& [old, now] : {std::pair{0, 0}, {1, 2}, {2, 2}, {3, 4}, {32, 33}, {33, 38}}) {
        ReportBytes data = Criterion(old);
        EXPECT_EQ(FixMemRepPayItemCritBuf320(data), old == now ? updateUnchanged : updateChanged);
        EXPECT_EQ(data, Criterion(now));
    }
}

TEST_F(ReportTest, TheOldestRecordsBecomeSoundReports) {
    const ReportBytes columns{1, 0, 0, 0, 82, 0, 5, 0, 1, 9, 6, 0};
    const ReportBytes old = Definition(oldestHeaderSize, {{8, Criterion(37)},
                                                          {11, Criterion(3)},
                                                          {29, Criterion(31)},
                                                          {68, columns},
                                                          {115, {0, 0, 0, 0}}});
    SetVersion(5);
    EXPECT_OK(Db().Execute("DELETE FROM memorized_reports; DELETE FROM report_definitions"));
    DBMgr::Statement insert = Db().Prepare("INSERT INTO old_records VALUES (14, 1, ?)");
    insert.BindBytes(1, std::as_bytes(std::span(old)));
    ASSERT_OK(insert.Run());
    insert = {};
    Reopen();
    EXPECT_EQ(Stored(Report("Old", 0).GetMemRptRecNum()),
              Definition(headerSize, {{8, Criterion(40)},
                                      {11, Criterion(12)},
                                      {29, Criterion(39)},
                                      {68, {1, 0, 0, 0, 162, 0, 0, 0, 5, 0, 1, 0, 6, 0}},
                                      {117, {0, 0, 0, 0}}}));
    EXPECT_EQ(Group("Vendors").GetChildCount(), 4);
    EXPECT_EQ(EdListVerify(GetMemRptListPtr(), false), 0);
}

TEST_F(ReportTest, WhatCantBeWidenedWholeStaysAsItIs) {
    ReportBytes manyColumns(4 + 8 * 3500);
    Put<std::int16_t>(manyColumns, 0, 3500);
    const ReportBytes good = Definition(shortHeaderSize, {{9, Criterion(4)}});
    const ReportBytes kept[] = {
        Definition(shortHeaderSize, {{8, {1}}, {9, Criterion(4)}}),
        Definition(shortHeaderSize, {{68, manyColumns}}),
        Definition(shortHeaderSize, {{68, {200, 0, 0, 0, 1}}}),
        ReportBytes(10, 1),
        good,
    };
    std::vector<std::uint32_t> recNums;
    for (const ReportBytes& each : kept) recNums.push_back(Store(each));
    AddReport("Wrong size", recNums.back(), 1);
    const std::uint32_t shared = Store(good);
    for (const char* name : {"One", "Two"}) AddReport(name, shared, good.size());
    EXPECT_TRUE(UpdateMemRptFromShortEdListRecNum());
    for (std::size_t at = 0; at < recNums.size(); ++at) EXPECT_EQ(Stored(recNums[at]), kept[at]);
    EXPECT_TRUE(WasLogged("size mismatch") && WasLogged("can't be converted"));
    EXPECT_EQ(VerifyMemReportBlobData(shared, Report("Two", 0).GetSize()), blobSound);
}

TEST_F(ReportTest, AWrongKindIsLoggedAsFixedOnlyWhenItIs) {
    Store(Definition(headerSize, {{116, {0, 0, 0, 0}}}));
    EXPECT_TRUE(VerifyMemorizedReports(false));
    {
        const FailingCommits full;
        EXPECT_TRUE(VerifyMemorizedReports(true));
    }
    EXPECT_FALSE(WasLogged("Mended"));
    EXPECT_FALSE(VerifyMemorizedReports(true));
    EXPECT_TRUE(WasLogged("Mended"));
    EXPECT_FALSE(VerifyMemorizedReports(false));
}

}  // namespace
