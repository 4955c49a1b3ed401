// The dialogs around names at the terminal, reached from the lists and forms that offer them.
#include "platform/wagelink/employee_rules.h"
#include "tests/host/typist.h"

// The two names start as Other Names, and the menu gives Acme alone a new type. Acme must then be
// missing from the Other Names list and present under Vendors, which shows that the name moved
// instead of being copied.
TEST_F(TerminalTest, OtherNamesGetTheirTypesFromTheMenu) {
    // IsInterrupted answers true unless this is set, so work that can be stopped would break off.
    typist.isPatient = true;
    EXPECT_TRUE(
        Type("open Other Names; new; set Name Acme; next; set Name Zed; ok; "
             "menu Change Other Name Types; cell Acme Vendor Yes; ok; show; open Vendors"))
        << typist.seen;
    EXPECT_TRUE(Has(After("open Vendors"), "Acme"));
    // After cuts its answer at the next typed line, so the Vendors list opened later can't supply
    // an Acme here.
    EXPECT_TRUE(Has(After("show"), "Zed"));
    EXPECT_FALSE(Has(After("show"), "Acme"));
}

TEST_F(TerminalTest, CustomFieldsOfAVendorBecomeATableWhenTheyAreMany) {
    EXPECT_TRUE(
        Type("open Vendors; new; set VENDOR NAME Vic; tab Additional; press Define Fields; "
             "cell 1 Label Region; cell 1 Vendors Yes; ok; set Region North; ok"))
        << typist.seen;
    // For row 2 this adds "cell 2 Label F2; cell 2 Vendors Yes; ". The closing separator matters
    // because "ok" is appended directly. With Region in row 1, rows 2 to 8 make eight fields.
    std::string more;
    for (int row = 2; row <= 8; ++row) {
        const std::string cell = "cell " + std::to_string(row);
        more += cell + " Label F" + std::to_string(row) + "; " + cell + " Vendors Yes; ";
    }
    EXPECT_TRUE(Type("edit Vic; tab Additional; press Define Fields; " + more +
                     "ok; set F8 Last; ok; edit Vic; tab Additional; cancel"))
        << typist.seen;
    // "tab Additional" is typed twice and After takes the last one, the form as saved. Both values
    // start at column 8: Region has six letters and two spaces, F8 two letters and six spaces.
    EXPECT_TRUE(Has(After("tab Additional"), "Region  North"));
    EXPECT_TRUE(Has(After("tab Additional"), "F8      Last"));
}

// In the raw string the typed \n separates two lines, which the list shows with a space between
// them. The doubled backslashes before an n are expected to come out single, while the pair before
// srv stays double.
TEST_F(TerminalTest, BackslashesCanBeEnteredAmongLines) {
    EXPECT_TRUE(
        Type(R"(open Customer Messages; new; set Message See C:\\notes\nand \\srv\\new; ok; show)"))
        << typist.seen;
    EXPECT_TRUE(Has(After("show"), R"(See C:\notes and \\srv\new)"));
}

TEST_F(TerminalTest, AVendorsBankAccountIsSavedWithItsFormOrNotAtAll) {
    const std::string deposit = "edit Vic; tab Additional; press Direct Deposit; ";
    // The dialog is opened three times. First both it and the form are confirmed; then the dialog
    // is confirmed but the form cancelled, which must drop Second; the last visit just shows what
    // was kept.
    EXPECT_TRUE(Type("open Vendors; new; set VENDOR NAME Vic; ok; " + deposit +
                     "check Use Direct; set Bank Name First; set Routing No. 123456780; "
                     "set Account No. 12 34; set Account Type Savings; ok; ok; " +
                     deposit + "set Bank Name Second; ok; cancel; " + deposit + "cancel; cancel"))
        << typist.seen;
    EXPECT_TRUE(Has(After("press Direct Deposit"), "Bank Name: First"));
    // The number was typed as "12 34", so the space must be gone.
    EXPECT_TRUE(Has(After("press Direct Deposit"), "Account No.: 1234"));
}

// Ann is saved before the preference changes, so the list can show "Young, Ann" only if names
// already stored follow it.
TEST_F(TerminalTest, EmployeesAreRenamedWhenTheirOrderIsPreferredOtherwise) {
    EXPECT_TRUE(
        Type("open Employees; new; set FIRST NAME Ann; set LAST NAME Young; ok; "
             "prefer SortEmpByLastName on; show"))
        << typist.seen;
    EXPECT_TRUE(Has(After("show"), "Young, Ann"));
}

TEST_F(TerminalTest, QuittingAQuestionOfASaveSavesNothing) {
    const std::string unclear = "new; set 1 Jones; set INVOICE/BILL TO: Salem, OR; ok";
    // Makes the typist a person, who is asked about the address without a ZIP code.
    SitDown();
    Type("open Customers; " + unclear + "; quit; Quit without saving");
    EXPECT_TRUE(Has(typist.seen, "Edit Address Information"));
    EXPECT_TRUE(Has(typist.seen, "Nothing was saved."));
    EXPECT_EQ(Names(GetNameListPtr()), "");
    // Type starts a new Session on the same terminal, so the form left open still holds Jones and
    // needs no retyping.
    EXPECT_TRUE(Type("ok; cancel")) << "the next session saves again";
    EXPECT_EQ(Names(GetNameListPtr()), "Jones");
}

TEST_F(TerminalTest, AScriptKeepsItsLinesWhenAnAddressIsIncomplete) {
    // The trailing separator lets "new" follow directly; at the very end Prepare makes no empty
    // line of it. No SitDown here: if a question came up, the second "new" would be taken as its
    // answer.
    const std::string address = "; set INVOICE/BILL TO: Calle Mayor 1\\nMadrid, 28013; ok; ";
    EXPECT_TRUE(Type("open Customers; new; set 1 A1" + address + "new; set 1 A2" + address))
        << typist.seen;
    EXPECT_EQ(Names(GetNameListPtr()), "A1 A2");
}

TEST_F(TerminalTest, TextsThatAreTooLongAreToldTheLimitOfTheirField) {
    // Six lines, one more than fit. The refusal ends the session with false but leaves the form
    // open, so the next Type can go on in it.
    EXPECT_FALSE(Type("open Vendors; new; set BILLED FROM a\\nb\\nc\\nd\\ne\\nf"));
    EXPECT_TRUE(Has(typist.seen, "An address has at most five lines of 41 characters."));
    EXPECT_FALSE(Type("set VENDOR NAME " + std::string(42, 'a')));
    EXPECT_TRUE(Has(typist.seen, "At most 41 characters fit here; this text has 42."));
    EXPECT_TRUE(Type("cancel"));
}

TEST_F(TerminalTest, RequiredFieldsAreNamedWithOrWithoutTheirAsterisk) {
    // Has to be on before the employee form is opened and saved.
    EXPECT_OK(PayrollServiceRules::Change(
        [](PayrollServiceRules& rules) { rules.asksForRequiredInfo = true; }));
    EXPECT_TRUE(
        Type("open Employees; new; set FIRST NAME Olga; set LAST NAME * Berg; "
             "set DATE OF BIRTH 1/2/1990; set SOCIAL SECURITY NO. 532184472; set ADDRESS 2 Oak St; "
             "set CITY Bend; set STATE OR; set ZIP CODE 97701; ok; details 1"))
        << typist.seen;
    // LAST NAME was typed with its asterisk and FIRST NAME without; the asterisk must not end up
    // in the value.
    EXPECT_TRUE(Has(After("details 1"), "Name: Olga Berg"));
    EXPECT_TRUE(Has(After("details 1"), "Street1: 2 Oak St"));
}
