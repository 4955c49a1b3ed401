// The application starts the library, opens and closes company files, and shuts it down again, more
// than once in one process.
#include "frame/context_sources.h"
#include "frame/lookups.h"
#include "host/application.h"
#include "host/list_reading.h"
#include "lists/memorized/el_mrpt.h"
#include "lists/memorized/el_mrpt_groups.h"
#include "platform/commandhub/command.h"
#include "platform/rollbook/element_dictionary.h"
#include "tests/business/business.h"
#include "tests/host/typist.h"

namespace {

// Starts the application, opens and closes company files and shuts down again within one process,
// and checks that nothing of an earlier round shows in a later one. The fixture types a script
// into a Session through typist and terminal, and DescribeCompany turns the open file and its
// lists into text that two rounds can compare. An Application starts up when it is constructed and
// shuts down when it is destroyed, so the block or optional that holds it sets the order of
// events.
class LifeCycleTest : public BusinessTest {
  protected:
    // What was shown meanwhile.
    std::string Type(std::istream&& script) {
        // Text of an earlier script would otherwise be returned with that of this one.
        typist.seen.clear();
        for (std::string line; std::getline(script, line);) typist.lines.push_back(line);
        EXPECT_TRUE(Session(terminal).Run()) << typist.seen;
        return typist.seen;
    }
    std::string Type(const char* lines) { return Type(std::istringstream(lines)); }

    // How much each table of the file holds, and which fields each list offers.
    static std::string DescribeCompany() {
        std::string text;
        DBMgr::Statement tables =
            DBMgr::Prepare("SELECT name FROM sqlite_master WHERE type = 'table' ORDER BY name");
        while (tables.Next()) {
            const std::string table(tables.GetText(0));
            // SQL takes no parameter in place of a table name, so the name is joined into the
            // statement.
            DBMgr::Statement rows = DBMgr::Prepare(("SELECT COUNT(*) FROM " + table).c_str());
            text += table + " has " + std::to_string(rows.Next() ? rows.GetInt(0) : -1) + "\n";
        }
        for (EdListTag* list : AllLists()) {
            for (short view = 0; view < list->m_description.views; ++view) {
                const CElComponent* fields = ElDictGetComponent(list, view);
                if (!fields) continue;
                text += list->m_description.name;
                for (const auto& [component, field] :
                     GetElDictionary(fields->GetDictId())->GetCritEntries()) {
                    // Component 2 with field 5, for example, is added as " 2.5".
                    text += " " + std::to_string(component) + "." + std::to_string(field);
                }
                text += "\n";
            }
        }
        return text;
    }
    static std::string ValueOf(ACM::IContextDataSource* source, const char* key) {
        Util::Variant value;
        EXPECT_OK(source->GetValue(key, value));
        return value.GetString().c_str();
    }
    static std::string LookUp(void (*lookUp)(const char*, char*), const char* name) {
        // lookUp isn't told the size of the buffer, so its text has to fit into 4096 bytes with
        // the closing zero. The buffer starts empty, so a function that writes nothing gives "".
        char text[4096] = "";
        lookUp(name, text);
        return text;
    }

    Typist typist;
    Terminal terminal{typist};
};

TEST_F(LifeCycleTest, ACompanyComesOutTheSameWhateverWasOpenBefore) {
    struct Outcome {
        std::string empty, shown, filled;
    };
    const auto enterSample = [&](const char* file) {
        Outcome outcome;
        EXPECT_OK(CreateCompany(file, "Ann"));
        outcome.empty = DescribeCompany();
        outcome.shown = Type(std::ifstream(std::string(sourcePath) + "/tools/sample-company"));
        outcome.filled = DescribeCompany();
        EXPECT_EQ(AuditBooks(), "") << file;
        return outcome;
    };
    typist.isPatient = true;
    std::optional<Application> application(std::in_place, terminal);
    const Outcome first = enterSample("first.ovw");
    // Without lines from the sample file the three outcomes would agree and prove nothing; this
    // shows that the script has changed the company.
    EXPECT_NE(first.filled, first.empty);
    const Outcome afterAnotherFile = enterSample("second.ovw");
    // emplace destroys the old application before it builds the new one. Assigning a new one would
    // start it while the old one still ran.
    application.emplace(terminal);
    const Outcome afterARestart = enterSample("third.ovw");
    for (const Outcome& later : {afterAnotherFile, afterARestart}) {
        EXPECT_EQ(later.empty, first.empty);
        EXPECT_EQ(later.shown, first.shown);
        EXPECT_EQ(later.filled, first.filled);
    }
}

TEST_F(LifeCycleTest, WorksForFilesOnlyBetweenStartUpAndShutDown) {
    const auto hasNamedGroup = [] {
        return MemorizedReportExists(GetPredefinedMemorizedReportGroupName().c_str(), 0, true,
                                     nullptr);
    };
    // The second round starts in a process where the application has already been up and down
    // once.
    for (const char* file : {"first.ovw", "second.ovw"}) {
        ASSERT_OK(CreateCompany(file, "Ann"));
        EXPECT_FALSE(hasNamedGroup());
        CloseCompany();
        {
            const Application application(terminal);
            EXPECT_TRUE(OVCommands.Exists("ovw:edit_percent_complete"));
            ASSERT_OK(OpenCompany(file, "Ann"));
            // The file as created lacked this group, so it has come with opening under a running
            // application.
            EXPECT_TRUE(hasNamedGroup());
            const std::string opened = DescribeCompany();
            // Opening the file that is open already must neither add rows nor change the fields of
            // a list.
            ASSERT_OK(OpenCompany(file, "Ann"));
            EXPECT_EQ(DescribeCompany(), opened);
        }
        // The block has ended without CloseCompany, so it is the shut-down that must have closed
        // the file.
        EXPECT_EQ(DBMgr::DBManager::GetActiveFileMgr(), nullptr);
        EXPECT_FALSE(OVCommands.Exists("ovw:edit_percent_complete"));
        EXPECT_EQ(ListsCDS::GetInstance(), nullptr);
        for (EdListTag* list : AllLists()) EXPECT_EQ(list->GetCache(), nullptr);
    }
}

TEST_F(LifeCycleTest, AnswersTheApplicationFromTheFileThatIsOpen) {
    const Application application(terminal);
    const auto describe = [] {
        return ValueOf(ListsCDS::GetInstance(), "EDList.InventoryItemTypeCount") + " " +
               ValueOf(ListsCDS::GetInstance(), "EDList.IsClassesEnabled") + " " +
               ValueOf(OVlistsCDS::GetInstance(), "OVlists.IsThereACreditCardAccount");
    };
    EXPECT_EQ(describe(), "0 false 0");
    ASSERT_OK(OpenCompany(path, "Ann"));
    // Counts the parts straight from the table, so the expected number doesn't come from the
    // source under test.
    DBMgr::Statement parts =
        DBMgr::Prepare("SELECT COUNT(*) FROM items WHERE type = 1 AND NOT deleted");
    ASSERT_TRUE(parts.Next());
    const std::string count = std::to_string(parts.GetInt(0));
    // Lets go of the query, which has stepped to its row but not to its end, before the file is
    // closed.
    parts = {};
    EXPECT_EQ(describe(), count + " true 1");
    EXPECT_EQ(LookUp(OVQAPEX_AccntListGetTypeString, "Utilities:Water"), "Expense");
    EXPECT_EQ(LookUp(OVQAPEX_ItemListGetTypeString, "Board"), "Inventory Part");
    EXPECT_EQ(LookUp(OVQAPEX_ItemListGetLongDescription, "Carpentry"), "Carpentry, by the hour");
    // The 22 characters of the long text are cut to the first 18, and three dots make it 21.
    EXPECT_EQ(LookUp(OVQAPEX_ItemListGetShortDescription, "Carpentry"), "Carpentry, by the ...");
    CloseCompany();
    EXPECT_EQ(describe(), "0 false 0");
    EXPECT_EQ(ValueOf(ListsCDS::GetInstance(), "EDList.NameCount"), "0");
    EXPECT_EQ(LookUp(OVQAPEX_ItemListGetLongDescription, "Carpentry"), "");
}

TEST_F(LifeCycleTest, CommandsOpenTheWindowOfEveryList) {
    const Application application(terminal);
    ASSERT_OK(OpenCompany(path, "Ann"));
    for (EdListTag* list : AllLists()) {
        if (list->m_help.window == 0) continue;
        EXPECT_OK(
            OVCommands.Execute("ovw:display_edlist?ListType=" + std::to_string(list->m_type)));
        ASSERT_NE(Session::GetWindow(), nullptr);
        EXPECT_EQ(Session::GetWindow()->m_list, list) << list->m_description.name;
    }
    // Goes to another list first, so that the category window can't be left over from the loop
    // above.
    Type("open Terms");
    EXPECT_OK(OVCommands.Execute("ovw:category_domain"));
    AppMsg::ProcessAll();
    EXPECT_EQ(Session::GetWindow()->m_list, GetCategoryListPtr());
    CloseCompany();
    // Lists without a window take part too: with no file open the command succeeds and opens
    // nothing.
    for (EdListTag* list : AllLists()) {
        EXPECT_OK(
            OVCommands.Execute("ovw:display_edlist?ListType=" + std::to_string(list->m_type)));
    }
    EXPECT_EQ(Session::GetWindow(), nullptr);
}

}  // namespace
