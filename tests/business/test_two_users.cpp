// Ann has a form or a question open, or something to take back, and meanwhile Ben runs the program
// on the same file. What she does next is done as she means it, or refused with its reason, and the
// books stay sound.
#include "host/application.h"
#include "host/session.h"
#include "tests/business/business.h"

namespace {

// Commands have "; " between them.
struct Meeting {
    // Ends up as the name of the test, so it has to be unique and made of letters and digits.
    const char* name;
    // ann is typed up to the moment at which Ben steps in, ben is a whole run of the program, and
    // annAgain continues Ann's session where it stood.
    std::string ann, ben, annAgain;
    // Has to occur in what Ann is shown after Ben's run. A part of the message is enough, such as
    // "closed".
    const char* told;
    bool isInNewCompany = false;  // in which nothing is posted yet
};
// GoogleTest finds this by the type of the parameter and prints the name instead of the bytes of
// the object.
void PrintTo(const Meeting& meeting, std::ostream* out) { *out << meeting.name; }

// Begins with the separator, so it is appended to a command that has selected the customer. The
// form stays open for what follows. These strings have to stand before meetings, which is built
// from them at start-up in the order of the file.
const std::string addJob = "; menu Add Job; set JOB NAME Roof";
// Complete without an addition, since it serves as Ben's whole script.
const std::string inEuros = "open Customers; edit Lindqvist, Maja; set CURRENCY Euro; ok";
// Leaves the form of the new item open, so that a meeting can fill in more fields or let Ben come
// in between.
const std::string newPart =
    "; open 3; new; set Type Inventory Part; set Item Name Nail; set Cost 2; set Income Account "
    "Sales";
// Goes after newPart. The ok at its end belongs to the site dialog; the item is still unsaved when
// Ben comes.
const std::string withStock = "; press Inventory Site Info; cell 1 Qty On Hand 5; ok";
const std::string newVendor = "open Vendors; new; set VENDOR NAME Mill; ok";
// The meetings in a new company begin with it, so that there is a home currency for Ben to change
// or give up.
const std::string inDollars = "prefer UseMultiCurrency on; prefer HomeCurrency US Dollar";
// Breaks off at "the", so one text serves meetings about customers, items, vendors, sites and
// accounts.
constexpr char deleted[] = "has been deleted from the";
// Expected where Ann has given one entry the name of a second, and Ben changes the second before
// she answers Yes.
constexpr char overtaken[] = "Another user has changed one of the two entries";

// In TheRowsMoveDown, for example, Ann has the shipping methods in view, Ben adds Boat, and her
// "delete 2" must still ask about FedEx, the entry that stood at 2 when she saw the list. In
// ANumberedEntryGoes Ben deletes FedEx, and the same command must be refused rather than hit
// another entry. Where Ann's second part is "ok; cancel", the ok is expected to be refused, and
// cancel then leaves the form that is still open.
const Meeting meetings[] = {
    {"TheCustomerOfANewJobGoes", "open Customers; select Lindqvist, Maja" + addJob,
     "open Customers; delete Lindqvist, Maja; Yes", "ok; cancel", deleted},
    {"TheCustomerOfANewJobGetsAnotherCurrency",
     "open Customers; select Lindqvist, Maja" + addJob + "; set OPENING BALANCE 5", inEuros,
     "ok; cancel", "A job has the currency of its customer."},
    {"TheCustomerOfADeletedJobGetsAnotherCurrency",
     "open Customers; select Lindqvist, Maja" + addJob + "; ok; delete Roof; Yes", inEuros, "undo",
     "A job has the currency of its customer."},
    {"TheSelectedEntryGoes", "open Ship Via; select DHL", "open Ship Via; delete DHL; Yes", "edit",
     "deleted in the meantime"},
    {"ANewCurrencyComesIntoUse", "open Customers; edit Chalet Boreal; set CURRENCY US Dollar; ok",
     "open Customers; select Chalet Boreal" + addJob + "; set OPENING BALANCE 5; ok", "undo",
     "there are transactions with this name or its jobs"},
    {"AChangedCustomerIsChangedAgain",
     "open Customers; edit Lindqvist, Maja; set CUSTOMER NAME Maja; ok",
     "open Customers; edit Maja; set CUSTOMER NAME Lindqvist; ok", "undo",
     "Another user has changed or used \"Lindqvist\" since"},
    {"AChangedCustomerGoes", "open Customers; edit Lindqvist, Maja; set CUSTOMER NAME Maja; ok",
     "open Customers; delete Maja; Yes", "undo", "This entry has been deleted in the meantime."},
    {"TheSurvivorGetsAnotherCurrency",
     "open Customers; new; set CUSTOMER NAME Maja; set OPENING BALANCE 5; ok; edit Maja; set "
     "CUSTOMER NAME Lindqvist, Maja; ok",
     inEuros, "Yes; cancel", overtaken},
    {"TheSurvivorGetsAnotherType",
     "open 3; new; set Type Non-inventory Part; set Item Name Paste; set Account Sales; ok; edit "
     "Paste; set Item Name Glue; ok",
     "open 3; edit Glue; set Type Service; ok; Yes", "Yes; cancel", overtaken},
    {"ACustomerToDeleteGetsAJob", "open Customers; delete Lindqvist, Maja",
     "open Customers; select Lindqvist, Maja" + addJob + "; ok", "Yes", "other entries below it"},
    {"ACategoryToDeleteIsRenamed", "open 38; new; set 1 Ca; ok; delete Ca",
     "open 38; edit Ca; set 1 Cz; ok", "Yes", "in the meantime"},
    {"ACurrencyToShowAgainIsRenamed",
     "open Currencies; new; set Name Zed; set Code ZZD; ok; inactive Zed; new; set Name Zed; set "
     "Code ZZD; ok",
     "open Currencies; hidden; edit Zed; set Name Yps; set Code YPS; ok", "1", "Saved."},
    {"AnItemToDeleteBecomesAMember", "open 3; delete Glue",
     "open 3; edit Gate, fitted; cell new Item Glue; ok", "Yes", "because it is in use"},
    {"ANewMemberGoes", "open 3; edit Gate, fitted; cell new Item Glue", "open 3; delete Glue; Yes",
     "ok; cancel", deleted},
    {"APreferredVendorGoes", newVendor + "; open 3; edit Hinge; set Preferred Vendor Mill",
     "open Vendors; delete Mill; Yes", "ok; cancel", deleted},
    {"TheBooksAreClosedForAnOpeningBalance",
     "open Vendors; new; set VENDOR NAME Mill; set OPENING BALANCE 5; set AS OF 6/1/2025",
     "prefer CurrentClosingDate 12/31/2025", "ok; cancel", "closed"},
    {"TheSiteOfAnOpeningStockGoes",
     "open Inventory Sites; new; set Name Attic; ok" + newPart + withStock,
     "open Inventory Sites; delete Attic; Yes", "ok; cancel", deleted},
    {"TheAssetAccountOfANewItemGoes",
     "open 1; new; check Bank; press Continue; set Account Name Depot; ok" + newPart +
         "; set Asset Account Depot",
     "open 1; delete Depot; Yes", "ok; cancel", deleted},
    {"TheAccountOfAnOpeningStockGetsAnotherCurrency",
     "open 1; new; check Bank; press Continue; set Account Name Depot; ok" + newPart +
         "; set Asset Account Depot" + withStock,
     "open 1; edit Depot; set Currency Euro; ok", "ok; cancel", "valued in the home currency"},
    {"TheRowsMoveDown", "open Ship Via", "open Ship Via; new; set Shipping Method Boat; ok",
     "delete 2; No", "delete \"FedEx\"?"},
    {"ANumberedEntryGoes", "open Ship Via", "open Ship Via; delete FedEx; Yes", "delete 2",
     "has left the list"},
    {"ATypeIsAddedBeforeItIsChosen",
     "open Customers; edit Lindqvist, Maja; tab Additional Info; set REP AW",
     "open Customer Type List; new; set Customer Type Club; ok", "set CUSTOMER TYPE Club; ok",
     "Saved."},
    {"ABarcodeIsGivenToAnotherItem",
     "prefer BarcodesAreOn on; open 3; edit Glue; set Barcode Number 12345",
     "open 3; edit Board; set Barcode Number 12345; ok", "ok; cancel",
     "The barcode belongs to \"Board\" by now."},
    {"AChosenPayScheduleGetsAnotherFrequency",
     "open Employees; new; set FIRST NAME Al; set LAST NAME Bo; tab Payroll Info; set PAYROLL "
     "SCHEDULE Every other Friday",
     "open Payroll Schedule List; edit 1; set Pay frequency Weekly; Yes; ok; Yes",
     "ok; Leave As Is; edit Al Bo; tab Payroll Info", "PAY FREQUENCY: Weekly"},
    {"APriceUnderALevelIsChangedWhileAllAreAboutToGo",
     "open Price Levels; new; set Price Level Name Club; set Price Level Type Per Item; cell 7 6 "
     "4; ok; open 3; edit Glue; set Price 10%; ok",
     "open Price Levels; edit Club; cell 7 6 3.21; ok", "Yes; undo; open Price Levels; edit Club",
     "3.21"},
    {"AFormIsClosedWithOKThatHasChangedNothing", "open 3; edit Glue; set Price 8; ok",
     "open 3; edit Glue; ok", "undo; edit Glue", "Price: 4.50"},
    {"ATypeIsAddedThatAnnIsAdding",
     "open Customers; edit Lindqvist, Maja; tab Additional Info; set CUSTOMER TYPE Club; Yes",
     "open Customer Type List; new; set Customer Type Club; ok", "cancel; ok", "Saved."},
    {"AnUnusedEntryIsAddedBeforeACleanUp", "open To Do List; cleanup Vehicles",
     "open Vehicles; new; set Vehicle Van 9; ok", "Yes", "Entries deleted: 2"},
    {"AnAccountsFormIsClosedThatHasChangedNothing", "open 1; edit Rent; set Account Name Rr; ok",
     "open 1; edit Rr; ok", "undo; edit Rent", "Account Name: Rent"},
    {"TheSitesOfAnItemAreChangedUnderTheirDialog", "open 3; edit Board; press Inventory Site Info",
     "open 3; edit Board; press Inventory Site Info; cell 1 3 5; ok; ok",
     "cell 1 4 3; cell 1 4 3; cancel; cancel", "greater than the minimum"},
    {"APreferredVendorIsAddedThatAnnIsAdding", "open 3; edit Board; set Preferred Vendor Mill",
     newVendor, "press Orva Add; ok", "Saved."},
    {"AnEntryOfAnotherTypeGetsTheNameThatAnnIsAdding",
     "open Customers; edit Lindqvist, Maja; tab Sales Tax Settings; set TAX ITEM Luxury",
     "open 3; new; set Type Service; set Item Name Luxury; set Account Sales; ok",
     "Yes; cancel; ok", "\"Luxury\" is there already, but of a type that can't be chosen here."},
    {"ACustomerBecomesAJob",
     "open Customers; edit Lindqvist, Maja; tab Job Info; set JOB DESCRIPTION Deck; ok; edit "
     "Lindqvist, Maja",
     "open Customers; select Lindqvist, Maja; menu Add Job; set 1 First; ok; cancel", "show",
     "\"First\" has become a job"},
    {"TheCustomerOfANewJobBecomesAJob", "open Customers; select Lindqvist, Maja" + addJob,
     "open Customers; edit Lindqvist, Maja; tab Job Info; set JOB DESCRIPTION Deck; ok; select "
     "Lindqvist, Maja; menu Add Job; set 1 First; ok; cancel",
     "ok; edit Lindqvist, Maja:Roof", "Edit Job"},
    {"ACustomerGetsAJobWhileItsOwnDataAreEntered",
     "open Customers; edit Lindqvist, Maja; tab Job Info",
     "open Customers; select Lindqvist, Maja" + addJob + "; ok",
     "set JOB DESCRIPTION Deck; ok; cancel", "has jobs by now"},
    {"AnEntryToDeleteGetsAnotherName", "open Ship Via; delete DHL",
     "open Ship Via; edit DHL; set 1 Courier; ok", "Yes", "changed in the meantime"},
    {"TheAccountThatAVendorIsGivenGoes",
     "open 1; new; check Expense; press Continue; set Account Name Freight; ok; open Vendors; edit "
     "Reno Timber Supply; tab Account Settings; set First Account Freight",
     "open 1; delete Freight; Yes", "ok; cancel", deleted},
    {"AFormStaysOnItsPage", "open Customers; edit Lindqvist, Maja; tab Payment Settings",
     "open Customers; edit Lindqvist, Maja; set CONTACT Jo; ok", "show", "CREDIT LIMIT"},
    {"TheScheduleOfAnUndoneEmployeeGetsAnotherFrequency",
     "open Employees; edit Emma Stone; tab Payroll Info; set PAYROLL SCHEDULE; ok",
     "open Payroll Schedule List; edit 1; set Pay frequency Weekly; ok; Yes",
     "undo; edit Emma Stone; tab Payroll Info", "PAY FREQUENCY: Weekly"},
    {"APreferenceIsChanged", "prefer UseClasses on", "prefer UseClasses off", "prefer UseClasses",
     "UseClasses: off"},
    {"TheHomeCurrencyOfANewAccountChanges",
     inDollars + "; open 1; new; check Bank; press Continue; set Account Name Till",
     "prefer HomeCurrency Euro", "ok; edit Till", "Currency: Euro", true},
    {"TheHomeCurrencyOfANewCustomerIsGivenUp",
     inDollars + "; open Customers; new; set CUSTOMER NAME Maja", "prefer HomeCurrency none",
     "ok; prefer HomeCurrency Euro; edit Maja", "CURRENCY: Euro", true},
    {"TheHomeCurrencyThatAVendorIsGivenChanges",
     inDollars +
         "; open Vendors; new; set VENDOR NAME Mill; set CURRENCY Yen; ok; edit Mill; set CURRENCY "
         "US Dollar",
     "prefer HomeCurrency Euro", "ok; edit Mill", "CURRENCY: Euro", true},
};

std::string AsLines(std::string commands) {
    // Goes on until no separator is left: "open 3; new" becomes two lines, "open 3" and "new". A
    // value that contains a semicolon and a space would be split as well.
    for (std::size_t at; (at = commands.find("; ")) != commands.npos;)
        commands.replace(at, 2, "\n");
    return commands + "\n";
}

// The fixture is itself the Console behind the terminal: the Session reads its lines from ReadLine
// and shows its text through Write. Ben's run is hidden in the reading of a line. When Ann's first
// part is used up, ReadLine runs the program with Ben's script to its end and then hands out her
// second part, so whatever she had open in this process stays open meanwhile.
class TwoUsersTest : public BusinessTest,
                     public testing::WithParamInterface<Meeting>,
                     private Console {
  protected:
    // Gives nothing once both parts are used up, which ends the session.
    std::optional<std::string> ReadLine(const char*, const Completer&) override {
        std::string line;
        if (std::getline(m_first, line)) return line;
        // m_first stays at its end, so each later call gets here too; the flag is tested and set
        // in one step, and Ben comes once.
        if (!std::exchange(m_benHasBeen, true)) {
            // The stream is a temporary, so the file is written and closed before the program
            // reads it. It is named relative to the working directory, which has to be folder, as
            // the next line looks there.
            std::ofstream("ben") << AsLines(GetParam().ben);
            EXPECT_TRUE(RunProgram(GetFile(), folder / "ben"));
            // What Ann saw before doesn't count, or a "Saved." from her first part could pass for
            // the answer expected after Ben.
            seen.clear();
        }
        return std::getline(m_then, line) ? std::optional(line) : std::nullopt;
    }
    void Write(const std::string& text) override { seen += text; }
    bool IsPerson() const override { return false; }
    // Ann's session and Ben's program both ask here, so they meet in the same file.
    std::string GetFile() const { return GetParam().isInNewCompany ? "new.ovw" : path; }

    std::string seen;  // by Ann, since Ben has left
    // Built before m_first and m_then, so a Terminal must not ask for a line in its constructor.
    Terminal terminal{*this};

  private:
    // GoogleTest sets the parameter before it constructs the fixture, so GetParam can be used
    // here.
    std::istringstream m_first{AsLines(GetParam().ann)}, m_then{AsLines(GetParam().annAgain)};
    bool m_benHasBeen = false;
};

TEST_P(TwoUsersTest, AnnIsToldHowItIs) {
    const Application application(terminal);
    ASSERT_OK((GetParam().isInNewCompany ? CreateCompany : OpenCompany)(GetFile(), "Ann"));
    Session(terminal).Run();
    EXPECT_NE(seen.find(GetParam().told), seen.npos) << seen;
    // Has to hold whether Ann's step was done or refused.
    EXPECT_EQ(AuditBooks(), "");
}

// The name of a meeting replaces the number that GoogleTest would use, so a single one can be run
// by name.
INSTANTIATE_TEST_SUITE_P(Meanwhile, TwoUsersTest, testing::ValuesIn(meetings),
                         [](const auto& test) { return test.param.name; });

}  // namespace
