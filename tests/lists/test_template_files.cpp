// Form templates in files: those that people export and import, older and damaged company files.
#include <fstream>
#include <sstream>

#include "platform/layoutsmith/template_kinds.h"
#include "tests/lists/templates.h"

namespace {

using namespace OvEnumerations;

// Checks templates as files and as records of damaged or older company files. The constructor
// makes a template "Letter" with a changed layout, exports it through the window and keeps the
// file's bytes, which the tests then import whole, cut short or altered. Import answers whether a
// window came up for the bytes. Other tests replace an exported file, work with a layout that
// can't be read, convert packed records of older versions and mend a broken layout.
class TemplateFileTest : public TemplateTest {
  protected:
    TemplateFileTest() {
        CCustomStyle style(Make("Letter", CF_BILL_PAYMENT), featurePlain);
        const std::unique_ptr<CFormStyle> layout(StyleNew(CF_BILL_PAYMENT, style, featurePlain));
        layout->GetLayout().title = "Zahlung";
        layout->GetLayout().fields.GetFieldByID(STYLE_TAX_REGISTRATION)->title = "VAT 123";
        EXPECT_EQ(layout->Save(), Result::ok);
        // Must be set before the export below, which opens the window that it answers. It notes
        // the proposed name and then enters one without an ending; the bytes are read from
        // "letter.DES", so the export has to add the ending.
        person.use = [this](FormWinTag& form) {
            proposed = FormWinGetObjHandle(&form, 2)->GetText();
            form.Enter(2, FormValue(folder / "letter"));
            form.Click(buttonOK);
        };
        EXPECT_TRUE(Choose(menuExportTemplate, style.GetRecNum()));
        bytes = Read(file);
    }
    static std::string Read(const std::string& name) {
        std::stringstream text;
        text << std::ifstream(name, std::ios::binary).rdbuf();
        return text.str();
    }
    // Imports the bytes as a file; whether they were taken for a template.
    bool Import(const std::string& content) {
        // The stream is a temporary and closes at the end of this statement, so the whole content
        // is on disk before the import reads it.
        std::ofstream(file, std::ios::binary) << content;
        bool opened = false;
        // The window appears just for bytes that were accepted as a template. Cancelling it keeps
        // even a good import from changing the list, so Import can be called over and over.
        person.use = [&](FormWinTag& form) {
            opened = true;
            form.Click(buttonCancel);
        };
        GlueFSSpecTag chosen{file};
        ELImportStyleFile(&chosen);
        return opened;
    }

    const std::string file = folder / "letter.DES";
    std::string proposed, bytes;
};

TEST_F(TemplateFileTest, ComeBackAsTheyWere) {
    EXPECT_EQ(proposed, "Letter.DES");
    EXPECT_EQ(bytes.substr(4, 4), "\x7D\x41\x55\x79");
    ASSERT_TRUE(Find("Letter").DeleteElement());
    int forms = 0;
    // The first window asks for the file and gets its name; those after it are simply confirmed.
    person.use = [&](FormWinTag& form) {
        if (++forms == 1) form.Enter(2, FormValue(file));
        form.Click(buttonOK);
    };
    EXPECT_TRUE(Choose(menuImportTemplate));
    const CCustomStyle letter = Find("Letter");
    EXPECT_EQ(letter.GetStyleView(), CF_BILL_PAYMENT);
    FormLayout layout = ReadLayout(letter);
    EXPECT_EQ(layout.title, "Zahlung");
    // The title was "VAT 123" when the template was exported. It doesn't come back with the file,
    // whereas the title of the form does.
    EXPECT_EQ(layout.fields.GetFieldByID(STYLE_TAX_REGISTRATION)->title, "Tax Registration");
    // The count of forms is already above 1 here, so no file name is entered. After it is set to 0
    // the file is named again, and as "Letter" exists by now, the import becomes "Copy of:
    // Letter".
    Choose(menuImportTemplate);
    forms = 0;
    Choose(menuImportTemplate);
    EXPECT_TRUE(Find("Copy of: Letter").IsValid());
}

TEST_F(TemplateFileTest, DamagedAndForeignOnesAreRefusedAndChangeNothing) {
    failedChecks.Expect("*pView < CF_NUMFORMTYPES");
    const int styles = GetCustomStyleListPtr()->GetFileCount(), layouts = Count("template_layouts");
    // Thousands of refused imports would fill the log, so it is silenced here and the former
    // handler is put back after the loops.
    const auto log = Util::Ops::SetLogHandler([](int, int, const std::string&) {});
    // The unaltered bytes must be taken first; otherwise the refusals below would prove nothing.
    EXPECT_TRUE(Import(bytes));
    for (std::size_t length = 0; length < bytes.size(); ++length) {
        EXPECT_FALSE(Import(bytes.substr(0, length))) << length;
    }
    // Flipping the lowest bit of one byte at a time shows that no byte of the file goes unchecked,
    // not even one in a text, where any value could be read.
    for (std::size_t place = 0; place < bytes.size(); ++place) {
        std::string damaged = bytes;
        damaged[place] ^= 1;
        EXPECT_FALSE(Import(damaged)) << place;
    }
    EXPECT_FALSE(Import(bytes + "x"));
    EXPECT_FALSE(Import(std::string(100'000, 'x')));
    GlueFSSpecTag missing{folder / "nothing.DES"};
    person.messages.clear();
    ELImportStyleFile(&missing);
    EXPECT_NE(LastMessage().find("Nothing was imported"), std::string::npos);
    Util::Ops::SetLogHandler(log);
    EXPECT_EQ(GetCustomStyleListPtr()->GetFileCount(), styles);
    EXPECT_EQ(Count("template_layouts"), layouts);
}

TEST_F(TemplateFileTest, AFileIsReplacedWholeAndOnlyWhenAPersonAgrees) {
    const int recNum = Find("Standard Invoice").GetRecNum();
    // Another template is exported over the file of "Letter". After No the old bytes must still be
    // there.
    person.clicks = {"&No"};
    EXPECT_TRUE(Choose(menuExportTemplate, recNum));
    EXPECT_EQ(Read(file), bytes);
    {
        person.clicks = {"&Yes"};
        // The shortage of room ends with this block, so the last export can succeed. The failed
        // one must leave the old file whole and no ".part" file beside it.
        const FullDisk full(100);
        EXPECT_TRUE(Choose(menuExportTemplate, recNum));
    }
    EXPECT_NE(LastMessage().find("couldn't be exported"), std::string::npos);
    EXPECT_EQ(Read(file), bytes);
    EXPECT_FALSE(std::filesystem::exists(file + ".part"));
    person.clicks = {"&Yes"};
    EXPECT_TRUE(Choose(menuExportTemplate, recNum));
    EXPECT_NE(Read(file), bytes);
}

// When a layout can't be read, exporting, copying and renaming all refuse. Falling back on the
// standard layout would silently replace what somebody had designed, so the file and the list of
// names must stay as they were.
TEST_F(TemplateFileTest, ADamagedLayoutIsNotReplacedByTheStandardOne) {
    EXPECT_OK(Db().Execute("UPDATE template_layouts SET layout = '[damaged'"));
    CCustomStyle letter = Find("Letter");
    const std::string before = Names(GetCustomStyleListPtr());
    person.clicks = {"&Yes"};
    ExportStyle(&letter, CF_BILL_PAYMENT);
    EXPECT_NE(LastMessage().find("couldn't be exported"), std::string::npos);
    EXPECT_EQ(Read(file), bytes);
    EXPECT_EQ(DuplicateStyleReturnStyle(&letter, CF_BILL_PAYMENT, styleSameType), nullptr);
    RenameTemplate(letter, "Note", CF_BILL_PAYMENT, nullptr);
    EXPECT_NE(LastMessage().find("is damaged, so nothing"), std::string::npos);
    EXPECT_EQ(Names(GetCustomStyleListPtr()), before);
}

// What the record of an old file holds, packed in the order of its version.
class OldTemplate {
  public:
    OldTemplate(int version, const char* name, std::int16_t form) : m_version(version) {
        std::strcpy(m_old.name, name);
        m_old.styleView = form;
        // This title sits at index 1, and the test looks for it at index 1 of the converted
        // fields.
        std::strcpy(m_old.titles[1], "My Number");
        m_old.flags = CustomStyleTag54::hiddenFlag;
    }
    void Store(int recNum) {
        const std::vector<OVDataDict> layout = GetOldStyleLayout(m_version);
        const DataListInfo info(layout.data(), sizeof m_old);
        // The buffer starts at the size of the unpacked record, and CompressBuffer returns how
        // much it used. That call is finished before resize cuts the buffer to this length.
        std::vector<std::byte> bytes(sizeof m_old);
        bytes.resize(CompressedRecordBuffer(nullptr, &m_old, info, sizeof m_old)
                         .CompressBuffer(bytes.data(), sizeof m_old));
        DBMgr::Statement insert = DBMgr::DBManager::GetActiveFileMgr()->GetDatabase().Prepare(
            "INSERT INTO old_records (list, recnum, bytes) VALUES (17, ?, ?)");
        insert.Bind(1, std::int64_t{recNum});
        insert.BindBytes(2, bytes);
        EXPECT_TRUE(insert.Run().Succeeded());
    }

    CustomStyleTag54 m_old = {};

  private:
    const int m_version;
};

TEST_F(TemplateTest, TemplatesOfOlderFilesKeepWhatPeopleChose) {
    const std::int32_t now = GetOVSystemTime();
    // Every record is stored as a statement with the hidden flag, but just version 50 is expected
    // to give both back. Versions 10 and 15 become invoices, version 30 gets the form that its
    // name tells, and a name beginning with the byte 0x7F marks a deleted template.
    const struct {
        int version;
        const char* name;
        CustomFormType form;  // afterwards
        bool isDeleted, isHidden;
    } cases[] = {
        {10,
         "\x7F"
         "Gone",
         CF_INVOICE, true, false},
        {15, "Mine", CF_INVOICE, false, false},
        {30, "Custom Purchase Order", CF_PURCHASE_ORDER, false, false},
        {50, "Mine", CF_STATEMENT, false, true},
    };
    for (const auto& [version, name, form, isDeleted, isHidden] : cases) {
        // Both tables are emptied so that the converted record is the only one and its number 1 is
        // free.
        EXPECT_OK(Db().Execute("DELETE FROM templates; DELETE FROM template_layouts"));
        SetVersion(version);
        OldTemplate old(version, name, CF_STATEMENT);
        old.m_old.modTimeStamp = version == 30 ? now + 100'000 : 5;
        old.Store(1);
        Reopen();
        const CCustomStyle style(1, featurePlain);
        EXPECT_EQ(style.GetDeleted(), isDeleted) << version;
        EXPECT_EQ(style.GetStyleView(), form) << version;
        EXPECT_EQ(style.GetIsHidden(), isHidden) << version;
        // Templates up to version 41 get a time of change no earlier than now: version 15 goes in
        // with 5 and must come out current. Version 50 keeps its 5, and so does the deleted one
        // stay below now.
        EXPECT_EQ(style.GetModTimeStamp() >= now, version <= 41 && !isDeleted) << version;
        EXPECT_EQ(ReadLayout(style).fields.m_fields[1].title, "My Number") << version;
    }
}

TEST_F(TemplateTest, ADamagedLayoutIsMendedOnRequest) {
    const CCustomStyle style = Find("Standard Invoice");
    ASSERT_TRUE(Db().Execute("UPDATE template_layouts SET layout = 'x'").Succeeded());
    CCustomStyle verified = style;
    // Without permission to repair, the damage is merely reported. The second call mends it, and
    // the third proves that nothing is left to report.
    EXPECT_FALSE(verified.VerifyData(nullptr, false, 0, nullptr));
    EXPECT_TRUE(verified.VerifyData(nullptr, true, 0, nullptr));
    EXPECT_TRUE(verified.VerifyData(nullptr, false, 0, nullptr));
    EXPECT_EQ(ReadLayout(style).title, "Invoice");

    const std::string file = folder / "dump.xml";
    verified.DumpData(file.c_str());
    std::stringstream text;
    text << std::ifstream(file).rdbuf();
    EXPECT_TRUE(text.str().ends_with("<StyleView>Invoice</StyleView>\n</CustomStyleObject>\n"));
}

}  // namespace
