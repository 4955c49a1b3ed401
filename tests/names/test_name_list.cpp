// The lists of names: their windows, menus and commands, what reports and drop-downs ask, and jobs.
#include "lists/names/el_name_list.h"
#include "lists/names/namesqlelflist.h"
#include "lists/small/el_csrep.h"
#include "platform/commandhub/constrictors.h"
#include "platform/entrymill/transactions.h"
#include "platform/formsmith/list_choices.h"
#include "platform/formsmith/screen_area.h"
#include "platform/hostframe/nudge.h"
#include "platform/hostframe/rights.h"
#include "platform/hostframe/users.h"
#include "platform/rollbook/actions.h"
#include "platform/rollbook/list_locks.h"
#include "platform/rollbook/list_questions.h"
#include "platform/rollbook/list_window.h"
#include "platform/rollbook/rare_messages.h"
#include "platform/viewmemo/list_preferences.h"
#include "tests/names/names.h"

namespace {

// Stands in for a command of the application while it lives.
class Application {
  public:
    // The command keeps a reference to this object, so it may stay in OVCommands only as long as
    // the object lives; the destructor takes it out by name. An Application must therefore be made
    // before the action that is to reach it.
    explicit Application(const char* command) : m_command(command) {
        OVCommands.Add(new Command(command, *this));
    }
    ~Application() { OVCommands.Remove(m_command); }

    // This text tells a command that never ran from one that ran without arguments, which leaves
    // an empty string.
    std::string arguments = "not run";

  private:
    struct Command : OVCommand {
        Command(const char* name, Application& told) : OVCommand(name, "", ""), application(told) {}
        ResultCode Execute(CArguments& given, OVCommandMap&) override {
            application.arguments = given.GetText();
            return Result::ok;
        }
        Application& application;
    };
    const char* const m_command;
};

class NameListTest : public NamesTest {
  protected:
    static std::string FullName(int recNum) { return EdListGetFullName(Named(recNum)); }
    static EdListWindow& Open(short view, int selected = 0) {
        return *EdListPopup(GetNameListPtr(), view).CreateEdListPopup(selected, nullptr);
    }
    static std::string NamesOf(const std::vector<int>& records) {
        std::string names;
        for (const int recNum : records) names += (names.empty() ? "" : ", ") + FullName(recNum);
        return names;
    }
    static void Hide(int recNum) {
        CName name = Named(recNum);
        EXPECT_TRUE(EdListDoHideWithQuestion(0, &name));
    }
    // A customer that is a job itself, with a balance and a ship-to address.
    static int AddCustomerWithJobData() {
        const auto customer = NewName("Cora");
        customer->SetTel1("555-0100");
        customer->SetJobDescription("Kitchen");
        customer->InternalSetEndingBal(Money(80), Money(80));
        // The number goes in as -1 for an address that doesn't exist yet, and the last argument
        // makes the address the default one.
        long number = -1;
        customer->SetShipToNameAt(number, "Yard", true);
        EXPECT_EQ(customer->Save(), Result::ok);
        return customer->GetRecNum();
    }

    EdListTag& list = *GetNameListPtr();
};

// An inner AddName runs before the outer one, as its result is an argument: Cora is record 1, Roof
// 2, Vic 3, Emma 4 and Otto 5. The record numbers used further down depend on this order.
TEST_F(NameListTest, EachViewHasItsWindow) {
    AddName("Roof", NAME_CUSTOMER, AddName("Cora"));
    AddName("Vic", NAME_VENDOR);
    AddName("Emma", NAME_EMPLOYEE);
    AddName("Otto", NAME_OTHER);
    const struct {
        const char *title, *help, *firstColumn, *names;
    } views[] = {
        {"Name List", "HAP_NAME_LIST", "Name", "Cora, Cora:Roof, Vic, Emma, Otto"},
        {"Customer:Job List", "HAP_CUSTOMER_LIST", "Customer:Job", "Cora, Cora:Roof"},
        {"Vendor List", "HAP_VENDOR_LIST", "Vendor", "Vic"},
        {"Employee List", "HAP_EMPLOYEE_LIST", "Employee", "Emma"},
        {"Other Names List", "HAP_OTHER_NAME_LIST", "Other Name", "Otto"},
    };
    // The counter is the number of the view and also the index of its row, so the rows must stay
    // in the order of the view numbers.
    for (short view = 0; view < std::ssize(views); ++view) {
        EdListWindow& window = Open(view);
        EXPECT_EQ(window.m_title, views[view].title);
        EXPECT_EQ(window.m_help, views[view].help);
        EXPECT_EQ(window.m_columns.at(1).title, views[view].firstColumn);
        EXPECT_EQ(NamesOf(window.GetRecords()), views[view].names);
        const int first = window.GetRecords().front();
        EXPECT_EQ(window.GetCell(first, window.m_columns[1]), FullName(first));
    }
    // Record 3 is Vic, so four of the five names stay active. The return value of Send says only
    // that the list has answered; the count comes back through the pointer.
    Hide(3);
    std::uint32_t active = 0;
    EXPECT_EQ(list.Send(ELMSG_COUNT_ACTIVE, allNames, &active), 1);
    EXPECT_EQ(active, 4u);
    EXPECT_EQ(EdListGetDropDownCells(Named(2)), (std::vector<std::string>{"Roof", "Job"}));
}

TEST_F(NameListTest, ColumnsFollowRightsAndPreferences) {
    struct NoPayroll : Approve<ApproveLaunchFeature> {
        void OnApprove(Util::Status& status, const ApproveLaunchFeature*) override {
            status = Util::Status(Result::fail, "No.");
        }
    };
    const auto shows = [](const EdListWindow& window, short field) {
        return std::ranges::count(window.m_columns, field, &EdListWindow::Column::field) != 0;
    };
    constexpr short number = 12, status = 33, currency = 58;
    EXPECT_TRUE(shows(Open(employeeView), number));
    EXPECT_FALSE(shows(Open(employeeView), status));
    EdListCloseWindow(&Open(employeeView));

    const NoPayroll refuses;
    // Both references are taken before the preference changes, so the checks after it show that
    // windows already open get their columns anew. The refused column must not slip back in when
    // that happens.
    const EdListWindow &employees = Open(employeeView), &customers = Open(customerView);
    EXPECT_FALSE(shows(customers, currency));
    EXPECT_OK(PrefsChange([](PrefsTag& preferences) { preferences.SetUseMultiCurrency(true); }));
    EXPECT_TRUE(shows(customers, currency));
    EXPECT_FALSE(shows(employees, number));
}

// Two windows of the customer view exist for a moment, and the newer one goes first. The older
// must still hear of a change of rights afterwards, so the end of one window may not cut off
// another of the same view.
TEST_F(NameListTest, TheWindowThatStaysOpenFollowsTheRights) {
    EdListWindow older(&list, customerView, nullptr), employees(&list, employeeView, nullptr);
    std::make_unique<EdListWindow>(&list, customerView, nullptr).reset();
    // Both flags are cleared first, since a value from the construction could otherwise pass for
    // the effect of the notification.
    older.m_needsDrawing = employees.m_needsDrawing = false;
    CNotify<CNotifyDataPasswordLevelChange>::NotifyAll({});
    EXPECT_TRUE(older.m_needsDrawing);
    EXPECT_FALSE(employees.m_needsDrawing);
}

TEST_F(NameListTest, MenusHaveTheActivitiesOfTheirView) {
    // The result starts at the given command and runs to the end of the menu. Where the menu lacks
    // that command, find returns the end and the result is empty, which the check for allNames
    // relies on.
    const auto from = [](short view, int first) {
        std::vector<int> commands;
        const std::unique_ptr<MenuInfo> menu(BuildNameListMenu(view));
        for (const MenuInfo::Item& item : menu->m_items) commands.push_back(item.command);
        return std::vector(std::ranges::find(commands, first), commands.end());
    };
    EXPECT_EQ(from(customerView, menuInvoice),
              (std::vector{165, 167, 169, 171, 503, 235, 219, 421, 185, 0, 315, 5007}));
    EXPECT_EQ(from(customerView, menuAddJob).at(1), menuMakeInactive);
    EXPECT_EQ(from(vendorView, menuCheck), (std::vector{177, 173, 175, 179, 0, 315, 5007}));
    EXPECT_EQ(from(employeeView, menuCheck), (std::vector{177, 0, 315}));
    EXPECT_EQ(from(otherNameView, menuCheck), (std::vector{177, 179, 429, 0, 315}));
    EXPECT_TRUE(from(allNames, menuCheck).empty());
}

TEST_F(NameListTest, TransactionsStartWithTheSelectedName) {
    const int customer = AddName("Cora"), vendor = AddName("Vic", NAME_VENDOR),
              employee = AddName("Emma", NAME_EMPLOYEE);
    // A menu command other than 0 goes through DoCommand; 0 runs the command directly in the
    // window with Given=1. The selected name replaces those arguments just where the window has a
    // use for it: a check from the employee window gets Name=3, while one from the customer window
    // keeps Given=1.
    const struct {
        int selected, menuCommand;
        const char *command, *arguments;
    } cases[] = {
        {customer, menuInvoice, "ovw:invoice", "Name=1"},
        {0, menuInvoice, "ovw:invoice", ""},
        {customer, menuReceivePayment, "ovw:recvpmts", "Name=1"},
        {customer, menuStatements, "ovw:statements", "Name=1"},
        {vendor, menuBill, "ovw:bill", "Name=2"},
        {employee, menuCheck, "ovw:check", "Name=3"},
        // Given as commands of the window.
        {employee, 0, "ovw:check", "Name=3"},
        {customer, 0, "ovw:check", "Given=1"},
        {vendor, 0, "ovw:ccard", "Name=2"},
        {employee, 0, "ovw:ccard", "Given=1"},
        {0, 0, "ovw:estimate", "Given=1"},
        {vendor, 0, "ovw:bill_items_tab", "not run"},
    };
    for (const auto& each : cases) {
        // Each row has its own object, so no arguments are left over from the row before.
        const Application application(each.command);
        EdListWindow& window = Open(Named(each.selected).GetView());
        window.Select(each.selected);
        if (each.menuCommand) {
            EXPECT_TRUE(window.DoCommand(each.menuCommand));
        } else {
            window.m_commands.Execute(each.command + std::string("?Given=1")).LogFailure();
        }
        EXPECT_EQ(application.arguments, each.arguments) << each.command;
    }

    // The window has its commands already, and adding them once more must leave the same object in
    // place. Pointers are compared because equal texts wouldn't reveal a replacement.
    OVCommandMap& commands = Open(vendorView).m_commands;
    const OVCommand* before = commands.Command("ovw:bill");
    list.Send(ELMSG_ADD_CONTEXT_COMMANDS, vendorView, &commands);
    EXPECT_EQ(commands.Command("ovw:bill"), before);
}

TEST_F(NameListTest, ADoubleClickOpensDocuments) {
    const Application attachments("ovw:el_attachment");
    CName employee = Named(AddName("Emma", NAME_EMPLOYEE));
    // 38 is the right column for an employee and 61 isn't; a second member of 2 spoils the match
    // too. DoubleClick answers 0 for the ids that don't fit and -1 for the one that does.
    FOListColIdType ofCustomers{61}, ofEmployees{38}, ofOtherComponent{38, 2};
    EXPECT_EQ(employee.DoubleClick(nullptr, &ofOtherComponent), 0);
    EXPECT_EQ(employee.DoubleClick(nullptr, &ofCustomers), 0);
    EXPECT_EQ(employee.DoubleClick(nullptr, &ofEmployees), -1);
    EXPECT_EQ(attachments.arguments, "ListType=Names&Src=Column&RecordNumber=1");
}

TEST_F(NameListTest, ChosenColumnsGetOneForDocuments) {
    const int user = GetCurrentUserID();
    const EdListAuxData one{{{3, 100, true}}};
    // With fifty columns there is no room for another, so this set must stay at 50, while the set
    // with one column gets field 56 with a width of 40 at its end.
    const EdListAuxData full{std::vector<EdListAuxData::Column>(50, one.columns[0])};
    WriteEdListAuxDataForUser(&list, vendorView, user, one);
    WriteEdListAuxDataForUser(&list, employeeView, user, full);
    EXPECT_OK(UpdateNameListUIAttachmentColumn());
    EdListAuxData read;
    ASSERT_TRUE(EdListUIReadAuxDataForUser(&list, vendorView, user, read));
    EXPECT_EQ(read.columns.back().field, 56);
    EXPECT_EQ(read.columns.back().width, 40);
    ASSERT_TRUE(EdListUIReadAuxDataForUser(&list, employeeView, user, read));
    EXPECT_EQ(read.columns.size(), 50u);
    EXPECT_FALSE(EdListUIReadAuxDataForUser(&list, customerView, user, read));
}

TEST_F(NameListTest, CombinesCriteria) {
    const int cora = AddName("Cora"), roof = AddName("Roof", NAME_CUSTOMER, cora),
              vic = AddName("Vic", NAME_VENDOR);
    // The code of a single record is its number plus an offset that depends on the view. With
    // Cora, Roof and Vic as 1, 2 and 3, Roof is 9 in allNames (7 + 2) and 4 in customerView (2 +
    // 2).
    constexpr int customers = 3, vendors = 4, none = -1, inAll = 7, inCustomers = 2;
    // A customer takes in its jobs, so Cora and Roof together give Roof. With withoutParts, Cora
    // stands for herself alone and nothing is left, which the function reports as false with code
    // -1.
    const struct {
        short view;
        int a, b, both;
        std::uint32_t flagsOfA = 0;
    } cases[] = {
        {allNames, vendors, vendors, vendors},
        {allNames, customers, vendors, none},
        {allNames, inAll + vic, vendors, inAll + vic},
        {allNames, customers, inAll + roof, inAll + roof},
        {allNames, customers, inAll + vic, none},
        {allNames, inAll + cora, inAll + roof, inAll + roof},
        {allNames, inAll + cora, inAll + roof, none, EdListCritTag::withoutParts},
        {customerView, inCustomers + roof, inCustomers + cora, inCustomers + roof},
    };
    for (const auto& each : cases) {
        const EdListCritTag a{each.a, each.flagsOfA, {}}, b{each.b, 0, {}};
        EdListCritTag both{none, 0, {}};
        EXPECT_EQ(EdListCritAnd(&list, each.view, &both, &a, &b), each.both != none);
        EXPECT_EQ(both.code, each.both);
    }
    EdListCritTag both, type{customers, 0, {}};
    // The bits are indexed by record number. A criterion combined with itself must give its own
    // set, so the job is in and the vendor isn't.
    ASSERT_TRUE(EdListCritAndBits(&list, allNames, &both, &type, &type));
    EXPECT_TRUE(GetBitN(both.records.get(), roof));
    EXPECT_FALSE(GetBitN(both.records.get(), vic));
}

TEST_F(NameListTest, DropDownsComeFromQueries) {
    AddName("Maud", NAME_OTHER);
    AddName("Mast", NAME_CUSTOMER, AddName("Zoe"));
    AddName("marsh", NAME_VENDOR);
    // In SQL the percent sign is a wildcard of LIKE and the apostrophe ends a text. Typed or
    // stored, both must count as plain characters.
    AddName("Ma% ' OR 1", NAME_VENDOR);
    // The escape ends at the m, which is no hexadecimal digit; a letter from a to f there would be
    // read as part of it. The name is looked up below by the small form of its first letter, the
    // byte E9.
    AddName("\xC9mile");
    // Mary is inactive and Max deleted: Mary may show up only in rows that ask for inactive names,
    // Max in none.
    Hide(AddName("Mary"));
    ASSERT_TRUE(Named(AddName("Max")).DeleteElement());
    const struct {
        short view;
        bool withInactive;
        const char *typed, *found;
        bool isQueried = true;
    } cases[] = {
        {allNames, false, "MA", "Zoe:Mast, Ma% ' OR 1, marsh, Maud"},
        {customerView, true, "ma", "Mary, Zoe:Mast"},
        {6, false, "", "Ma% ' OR 1, marsh, Maud"},
        {vendorView, false, "ma% '", "Ma% ' OR 1"},
        {employeeView, true, "", ""},
        {customerView, false, "\xE9", "\xC9mile", false},
    };
    for (const auto& each : cases) {
        CFilterBag filters = GetDefaultFilterBag(each.view, &list, each.withInactive);
        filters.Add(std::make_unique<CPrefixFilter>(1, 3, each.typed));
        ElfListType offered(&list, each.view, std::move(filters));
        // For the letter outside ASCII the query declines and returns false, and
        // FillElfListElements then finds the name without it. It is called after a query that did
        // run as well, and must not add a row twice.
        EXPECT_EQ(NameSQLElfList(&offered).PopulateRowsForDropDown(), each.isQueried);
        FillElfListElements(offered);
        EXPECT_EQ(NamesOf(offered.m_elements), each.found) << each.typed;
    }
    // With field 2 as one of the alternatives the query must decline and leave the list empty, not
    // give only the half it can handle. FillElfListElements isn't called here, so the elements are
    // those of the query alone.
    for (const short field : {30000, 2}) {
        auto either = std::make_unique<CORFilter>(1, field, 0);
        either->Add(std::make_unique<CPrefixFilter>(1, 3, "mar"));
        CFilterBag filters(ElDictGetComponent(&list, vendorView));
        filters.Add(std::move(either));
        ElfListType offered(&list, vendorView, std::move(filters));
        EXPECT_EQ(NameSQLElfList(&offered).PopulateRowsForDropDown(), field != 2);
        EXPECT_EQ(NamesOf(offered.m_elements), field != 2 ? "marsh" : "");
    }
}

TEST_F(NameListTest, AFieldOffersWhatTheFileHas) {
    const int zoe = AddName("Zoe"), mary = AddName("Mary"), vic = AddName("Vic", NAME_VENDOR);
    AddName("Roof", NAME_CUSTOMER, AddName("Cora"));
    Hide(mary);
    ListChoices choices(&list);
    choices.view = customerView;
    const auto offered = [&](int chosen) {
        std::string texts;
        for (const auto& entry : choices.GetOffered(chosen).entries) texts += entry.text + " ";
        return texts;
    };
    EXPECT_EQ(offered(0), "Cora Cora:Roof Zoe ");
    // A record that is already chosen stays on offer though it is inactive.
    EXPECT_EQ(offered(mary), "Cora Cora:Roof Mary Zoe ");
    // The list cache doesn't learn of this.
    EXPECT_OK(Db().Execute("UPDATE names SET inactive = 1 WHERE recnum = " + std::to_string(zoe)));
    // Zoe is gone from the choices though the cache still has her as active, so they come from the
    // database. The chosen Vic isn't added, since a vendor doesn't belong to customerView.
    EXPECT_EQ(offered(vic), "Cora Cora:Roof ");
}

TEST_F(NameListTest, NewElementsOfEveryViewReachPayrollData) {
    const auto emma = NewName("Emma", NAME_EMPLOYEE);
    CPayrollEmployee::DownCast(*emma).SetHireDate(Today(-9));
    ASSERT_EQ(emma->Save(), Result::ok);
    // The view of all names must make the payroll kind of element for an employee too, as the type
    // of the record decides and not the view. Send returns the new object as a number; the
    // unique_ptr takes it over and deletes it.
    for (const short view : {allNames, employeeView}) {
        const std::unique_ptr<CAbstractEdListElement> made(
            ListData::Pointer<CAbstractEdListElement>(
                list.Send(ELMSG_NEW_ELEMENT, view, emma->GetRecNum(), featurePlain)));
        EXPECT_EQ(CPayrollEmployee::DownCast(dynamic_cast<CName&>(*made)).GetHireDate(), Today(-9));
    }
}

TEST_F(NameListTest, AnswersAboutTheOpenForm) {
    struct Nudges : CNotify<CNotifyNudgeHighlighter> {
        void OnNotify(const CNotifyNudgeHighlighter*) override { ++heard; }
        int heard = 0;
    } nudges;
    constexpr short openingBalance = 1022, prefillPage = 1224;
    const auto showsAddress = [&](FormWinTag* form) {
        // A start value of 2 is neither answer, so a message that nobody handles can't pass for a
        // yes or no.
        unsigned char shows = 2;
        list.SendUnchecked(ELMSG_QUERY_FORM_HAS_AREA, vendorView, 0, &shows, form);
        return shows;
    };
    FormWinTag* form = EdListDoEdit(&list, vendorView, 0);
    EXPECT_TRUE(form->Find(openingBalance)->enabled);
    EXPECT_EQ(showsAddress(form), 1);
    EXPECT_NE(EdListGetFormHelp(form), "HAP_VENDOR_ACCOUNT_PREFILL");
    // The answers depend on the page that is showing, so the same form now gives another help
    // topic and no longer has the address.
    form->Click(prefillPage);
    EXPECT_EQ(showsAddress(form), 0);
    EXPECT_EQ(EdListGetFormHelp(form), "HAP_VENDOR_ACCOUNT_PREFILL");
    // The count is taken just before the close, so that earlier nudges don't matter; the closing
    // form must send exactly one.
    const int heardBefore = nudges.heard;
    FormWinClose(form, saveNothing, 0);
    EXPECT_EQ(nudges.heard, heardBefore + 1);

    EXPECT_OK(PrefsChange([](PrefsTag& all) { all.SetHideOpeningBalanceFields(true); }));
    form = EdListDoEdit(&list, customerView, 0);
    EXPECT_FALSE(form->Find(openingBalance)->enabled);
    RECT area{};
    list.SendUnchecked(ELMSG_GET_FORM_AREA, customerView, 1016, &area, form);
    EXPECT_LT(area.left, area.right);
    FormWinClose(form, saveNothing, 0);
}

TEST_F(NameListTest, AClosingJobFormLaunchesItsNudge) {
    const Application nudge("ovw:launch_nudge");
    const int job = AddName("Roof", NAME_CUSTOMER, AddName("Cora"));
    FormWinClose(EdListDoEdit(&list, customerView, job), saveNothing, 0);
    EXPECT_TRUE(nudge.arguments.starts_with("strFlow=CustJob_Close")) << nudge.arguments;
}

TEST_F(NameListTest, TheFormsOfCustomersAndJobsRefuseEachOther) {
    const CName customer = Named(AddName("Cora")),
                job = Named(AddName("Roof", NAME_CUSTOMER, customer.GetRecNum()));
    const struct {
        EdListFormConflict conflict;
        const char* warning;
    } cases[] = {
        {{nullptr, &customer}, ""},
        {{nullptr, &job, &customer}, ""},
        {{&customer, &job}, "close the New or Edit Job window."},
        {{nullptr, &customer, &customer}, "close the New or Edit Customer window."},
    };
    // An empty warning marks a form that may open, and !*warning turns it into the expected 1. For
    // those rows ends_with holds for any message, so the text is checked only where the form is
    // refused.
    for (const auto& [conflict, warning] : cases) {
        unsigned char mayOpen = 2;
        EXPECT_EQ(list.Send(ELMSG_CAN_OPEN_FORM, customerView, &conflict, &mayOpen), 1);
        EXPECT_EQ(mayOpen, !*warning);
        EXPECT_TRUE(LastMessage().ends_with(warning));
    }
    ASSERT_TRUE(EdListDoEdit(&list, customerView, customer.GetRecNum()));
    for (const auto& [selected, offered] :
         {std::pair{AddName("Dan"), true}, {job.GetRecNum(), false}}) {
        const std::uint32_t options = Open(customerView, selected).m_elementOptions;
        EXPECT_EQ((options & EdListWindow::offersEditing) != 0, offered) << selected;
    }
}

TEST_F(NameListTest, BothListsWithJobsShowTheSameTree) {
    const int job = AddName("Roof", NAME_CUSTOMER, AddName("Cora"));
    const EdListWindow& customers = Open(customerView);
    // The indent is read anew at each call from the same customer window. Making the window of all
    // names flat must change it there too, from 1 to 0.
    const auto getIndent = [&] { return customers.GetIndent(job, customers.m_columns.at(1)); };
    EXPECT_EQ(getIndent(), 1);
    EXPECT_TRUE(Open(allNames).SetFlat(true));
    EXPECT_EQ(getIndent(), 0);
}

TEST_F(NameListTest, JobsHaveFourLevels) {
    int deepest = AddName("Cora");
    char text[256];
    EXPECT_STREQ(JobToString(Named(deepest), text), "");
    // Entry 4 must be on as long as a job still fits below the deepest name. Cora is level 0 and D
    // ends up at level 4, so after four rounds it has to be off.
    for (const char* job : {"A", "B", "C", "D"}) {
        EXPECT_TRUE(Open(customerView, deepest).m_objectsEnabled.at(4));
        deepest = AddName(job, NAME_CUSTOMER, deepest);
    }
    EXPECT_FALSE(Open(customerView, deepest).m_objectsEnabled.at(4));
    CName job = Named(deepest);
    EXPECT_STREQ(JobToString(job, text), "A:B:C:D");
    // Called directly, the function must refuse by itself and not count on the window having
    // turned the command off.
    AddJobToName(&list, &job, customerView);
    EXPECT_TRUE(LastMessage().starts_with("No job can be added here"));
    EXPECT_EQ(GetJobTypeListType(), 12);
}

TEST_F(NameListTest, ACustomerWithTheDataOfAJobBecomesItsFirstJob) {
    const int old = AddCustomerWithJobData();
    // The row holds the full name beside the record number, so it must follow when the record
    // becomes Cora:Kitchen.
    EXPECT_OK(Db().Execute("INSERT INTO attachments (element, list, element_name, file) VALUES (" +
                           std::to_string(old) + ", 2, 'Cora', 'plan.pdf')"));
    CName parent = Named(old);
    parent.SetHasAttachments(true);
    ASSERT_TRUE(parent.WriteToDisk());
    EXPECT_FALSE(TEJAddJob(&list, customerView, &parent, true));
    EXPECT_EQ(Names(&list), "Cora");

    person.use = [](FormWinTag& form) {
        EXPECT_TRUE(Result::Failed(form.Enter(1601, "")));
        EXPECT_EQ(form.Enter(1601, "Kitchen"), Result::ok);
        form.Click(buttonOK);
    };
    ASSERT_TRUE(TEJAddJob(&list, customerView, &parent, true)) << LastMessage();
    // The old record number stays with what becomes the job, and the customer is a new record;
    // parent stands for that customer after the call.
    const int added = parent.GetRecNum();
    Reopen();
    const CName customer = Named(added), job = Named(old);
    EXPECT_EQ(FullName(old), "Cora:Kitchen");
    EXPECT_EQ(Count("attachments WHERE element_name = 'Cora:Kitchen'"), 1);
    EXPECT_EQ(job.GetParentRootRecNum(), added);
    EXPECT_STREQ(job.GetJobDescription(), "Kitchen");
    EXPECT_STREQ(customer.GetJobDescription(), "");
    EXPECT_STREQ(customer.GetTel1(), "555-0100");
    // The balance goes with the job, so the customer has none of its own; its total of 80 counts
    // the job in.
    EXPECT_TRUE(customer.GetEndingBal().IsZero());
    EXPECT_EQ(customer.GetTotalEndingBal(), Money(80));
    for (const CName* name : {&customer, &job}) {
        EXPECT_EQ(name->GetShipToAddressCount(), 1);
        EXPECT_STREQ(name->GetShipToNameAt(name->GetDefaultShipToAddress()), "Yard");
    }
}

TEST_F(NameListTest, ACustomerStaysAsItIsWhenTheNewOneCantBeSaved) {
    const int old = AddCustomerWithJobData();
    CName parent = Named(old);
    // The trigger makes SQLite abort each insert into names, while updates still work. The failure
    // thus comes when the new customer is written, and the parent must then have its number, its
    // name and no write lock.
    EXPECT_OK(
        Db().Execute("CREATE TEMP TRIGGER broken BEFORE INSERT ON names"
                     " BEGIN SELECT RAISE(ABORT, 'broken'); END"));
    EXPECT_FALSE(TEJAddJob(&list, customerView, &parent, false));
    EXPECT_NE(LastMessage(), "");
    EXPECT_EQ(parent.GetRecNum(), old);
    EXPECT_STREQ(parent.GetName(), "Cora");
    EXPECT_FALSE(parent.IsWriteLocked());
    EXPECT_EQ(Names(&list), "Cora");

    EXPECT_OK(Db().Execute("DROP TRIGGER broken"));
    EXPECT_TRUE(TEJAddJob(&list, customerView, &parent, false));
    EXPECT_EQ(FullName(old), "Cora:Job 1");
}

}  // namespace
