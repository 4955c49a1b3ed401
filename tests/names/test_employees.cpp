// What only employees have, and the accounts for direct deposits.
#include "lists/names/el_name.h"
#include "lists/payroll/el_cpitm.h"
#include "lists/small/el_cproj.h"
#include "tests/names/names.h"

// Checks the data that hangs on a name's type: employee data, leave and pay histories, a vendor's
// deposit account, and the template for new employees. The usual path is to change a name in
// memory, save it and read it through a new CName by record number; Reopen comes in between where
// the file itself has to answer. CPayrollEmployee::DownCast gives a second handle on the same
// data, so a change through one shows in the other. The tests of the limits and of leaves call
// NameType directly and check the record in memory.
TEST_F(NamesTest, OnlyAnEmployeeHasEmployeeData) {
    CName name(AddName("Emma", NAME_OTHER), featurePlain);
    CPayrollEmployee employee = CPayrollEmployee::DownCast(name);
    EXPECT_EQ(employee.SetHrTargetBonus(Money(9)), Result::fail);
    name.SetType(NAME_EMPLOYEE);
    name.SetLast("Emma");
    EXPECT_EQ(employee.SetHrTargetBonus(Money(9)), Result::ok);
    CName boss(AddName("Boss", NAME_EMPLOYEE), featurePlain);
    employee.SetHrSupervisor(boss);
    ASSERT_EQ(name.Save(), Result::ok);
    EXPECT_FALSE(boss.DeleteElement());

    // A copy has employee data of its own: the 1 set through it leaves the 9 of the original
    // alone.
    CName copy(name);
    CPayrollEmployee::DownCast(copy).SetHrTargetBonus(Money(1));
    EXPECT_EQ(employee.GetHrTargetBonus(), Money(9));

    // Saving her as a vendor drops the employee data and with it the tie to the supervisor. That
    // is why Boss can be deleted at the end and could not be before.
    name.SetType(NAME_VENDOR);
    ASSERT_EQ(name.Save(), Result::ok);
    Reopen();
    const CName read(name.GetRecNum(), featureReadOnlyDisk);
    EXPECT_EQ(read.GetEmpDataPtr(), nullptr);
    EXPECT_TRUE(CName(boss.GetRecNum(), featurePlain).DeleteElement());
}

TEST_F(NamesTest, BlanksAroundItsPartsKeepNoEmployeeFromBeingSaved) {
    CName name(0, featurePlain);
    name.SetType(NAME_EMPLOYEE);
    name.SetFirst(" Ann");
    name.SetLast("Lee ");
    // The parts and the name carry blanks at their ends, and Save takes them off the name in this
    // same object. The second Save and the remerge must then leave it as it is.
    name.SetName(" Ann Lee ");
    EXPECT_EQ(name.Save(), Result::ok);
    EXPECT_STREQ(name.GetName(), "Ann Lee");
    name.SetEmail("ann@orvanta.example");
    EXPECT_EQ(name.Save(), Result::ok);
    EXPECT_OK(EmpNameRemerge());
    EXPECT_STREQ(name.GetName(), "Ann Lee");
}

TEST_F(NamesTest, HistoriesHaveTheirLimits) {
    NameType record(NameType::withEmpData);
    // Index 1 would leave a gap in an empty history, and index 0 has nothing to delete, so both
    // are refused.
    EXPECT_EQ(record.InsertHistLeaveElement(1), EmployeeResult::noSuchEntry);
    EXPECT_EQ(record.DeleteHistCompElement(0), EmployeeResult::noSuchEntry);
    for (int count = 0; count < 300; ++count) {
        ASSERT_EQ(record.InsertHistCompElement(0), Result::ok);
        // Entries go in at the front, so the IDs fall from front to back: after 300 rounds the ID
        // firstHistoryID - 1 + count is at index 299 - count.
        record.employee.histComp[0].id = firstHistoryID - 1 + count;
        // The leave history is full at 50 entries, so rounds 50 to 299 are refused while
        // compensation goes on to 300.
        EXPECT_EQ(record.InsertHistLeaveElement(0),
                  count < 50 ? Result::ok : EmployeeResult::leaveHistoryFull);
    }
    EXPECT_EQ(record.InsertHistCompElement(0), EmployeeResult::compensationHistoryFull);
    // This ID is there, at index 299, but it is below firstHistoryID and so isn't found.
    EXPECT_EQ(record.GetHistCompIndex(firstHistoryID - 1), -1);
    EXPECT_EQ(record.DeleteHistCompElement(0), Result::ok);
    // It was at index 298 until the delete at the front moved it up by one.
    EXPECT_EQ(record.GetHistCompIndex(firstHistoryID), 297);
}

TEST_F(NamesTest, ANewCompensationEndsTheOneBefore) {
    const int wage = Add<CCPayItem>("Wage"), bonus = Add<CCPayItem>("Bonus");
    const int emma = AddName("Emma", NAME_EMPLOYEE);
    // Makes one edit, saves it and writes out the history as read anew: whole amounts from front
    // to back, with "ended" after an entry that ends yesterday.
    const auto edit = [&](const std::function<void(EmployeeData&)>& change) {
        CName name(emma, featureSeparateEdit);
        name.EditEmployeeData(change);
        EXPECT_EQ(name.Save(), Result::ok);
        const CName read(emma, featurePlain);
        std::string history;
        for (const HRHistCompType& entry : read.ReadEmployeeData()->histComp) {
            history += std::to_string(entry.amount.GetUnits() / BalType::unitsPerWhole) +
                       (entry.endDate == Today(-1) ? " ended " : " ");
        }
        return history;
    };
    EXPECT_EQ(edit([&](EmployeeData& data) {
                  data.payroll->earnings = {{wage, Money(10), {}}};
              }),
              "10 ");
    // The entry began today, so a new amount on the same day overwrites it and doesn't end it.
    EXPECT_EQ(edit([&](EmployeeData& data) { data.payroll->earnings[0].amount = Money(11); }),
              "11 ");
    EXPECT_EQ(edit([&](EmployeeData& data) { data.histComp[0].effectiveDate = Today(-9); }), "11 ");
    // The entry now dates from nine days ago, so it is closed as of yesterday and a new set
    // begins: 11 for the wage, although it hasn't changed, and 2 for the bonus.
    EXPECT_EQ(edit([&](EmployeeData& data) {
                  data.payroll->earnings.push_back({bonus, Money(2), {}});
              }),
              "11 ended 11 2 ");
}

TEST_F(NamesTest, AnEditedLeaveIsWrittenBackAndShown) {
    CName name(AddName("Emma", NAME_EMPLOYEE), featureSeparateEdit);
    CPayrollEmployee employee = CPayrollEmployee::DownCast(name);
    NameType& record = *name.GetNameDataPtr();
    // The first three share a start date and stay one entry; a new start date adds one. An
    // expected return that is past isn't shown, a return date goes before an expected one, and who
    // is back today or leaves tomorrow isn't on leave.
    const struct {
        DateType32 start, expected, back;
        std::size_t leaves;
        std::string status;
    } cases[] = {
        {Today(), Today(-1), NullDate, 1, "On leave"},
        {Today(), Today(), NullDate, 1, "On leave until " + DateToString(Today())},
        {Today(), Today(1), Today(2), 1, "On leave until " + DateToString(Today(2))},
        {Today(-5), NullDate, Today(), 2, ""},
        {Today(1), NullDate, NullDate, 3, ""},
    };
    for (const auto& c : cases) {
        record.latestLeave.startDate = c.start;
        record.latestLeave.expectedReturnDate = c.expected;
        record.latestLeave.returnDate = c.back;
        // The update takes the leave over when this flag is set and then clears it, so it is set
        // anew in each round. The check after the loop relies on that.
        record.leaveEdited = true;
        EXPECT_EQ(record.UpdateEmployeeLeaveHistory(&employee), Result::ok);
        EXPECT_EQ(record.employee.histLeave.size(), c.leaves);
        EXPECT_EQ(GetEmployeeStatusText(employee), c.status);
    }
    record.latestLeave.startDate = Today(9);
    record.UpdateEmployeeLeaveHistory(&employee);
    EXPECT_EQ(record.employee.histLeave.size(), 3u) << "nobody has edited it";
    employee.SetHrLastDateWorked(Today());
    EXPECT_EQ(GetEmployeeStatusText(employee), "Last day worked: " + DateToString(Today()));
}

TEST_F(NamesTest, AVendorsAccountIsChangedInPlace) {
    CName vendor(AddName("Vic", NAME_VENDOR), featurePlain);
    VendorDirectDepositAccount& account = *vendor.GetVendorDirDepAccountDataPtr();
    // The unary plus turns the arrays into pointers, so that the list has one element type even if
    // their sizes differ.
    for (char* text : {+account.payeeID, +account.accountID, +account.bankName,
                       +account.routingNumber, +account.accountNumber}) {
        *text = '1';
    }
    EXPECT_FALSE(account.IsValid());
    account.accountType = VendorDirectDepositAccount::savings;
    // The fields were written through a reference, past any setter, so the name is told of the
    // change before Save.
    vendor.SetVendorDirDepAccountInfoUpdated();
    ASSERT_EQ(vendor.Save(), Result::ok);
    EXPECT_TRUE(CName(vendor.GetRecNum(), featurePlain).GetVendorDirDepAccountDataPtr()->IsValid());
    // A valid account isn't enough; the vendor must also be set to use it.
    EXPECT_FALSE(vendor.IsVendorSetupforDirectDeposit());
    vendor.GetVendorDirDepAccountDataPtr()->useDirectDeposit = true;
    EXPECT_TRUE(vendor.IsVendorSetupforDirectDeposit());
}

TEST_F(NamesTest, ANewEmployeeBeginsWithTheTemplate) {
    const int wage = Add<CCPayItem>("Wage"), tips = Add<CCPayItem>("Tips");
    CClass north(Add<CClass>("North"), featurePlain), south(Add<CClass>("South"), featurePlain);
    EmpType usual;
    usual.payPeriod = 26;
    usual.timeCardState = EmpType::usesTimeCards;
    usual.vacation.limit = 4800;
    usual.subjectToSDI = true;
    usual.fedExtra = noAmount;
    usual.empClass = north.GetRecNum();
    usual.earnings = {{tips, Money(1), {}},
                      {wage, BalCreate(BalType::negative, 12, 50), Money(99)}};
    // Quotes and a line break in the text show whether it comes back unchanged from the stored
    // template.
    usual.localItems = {{.payItem = wage, .w2Name = "Lane \"Transit\"\n", .locality = 177}};
    EmpType given = usual;
    // The account number and the release date belong to one person. The template has to leave both
    // out, so what is read back equals usual and not given.
    StoreText(given.directDeposits[0].accountNumber, "55554321");
    given.releaseDate = Today();
    EXPECT_OK(PrefsChange([&](PrefsTag& preferences) { preferences.CopyToEmpTemplate(given); }));
    Reopen();
    EmpType read;
    PrefGetPrefHandle()->CopyFromEmpTemplate(read);
    EXPECT_TRUE(read == usual) << "nothing personal is kept";
    EXPECT_EQ(read.fedExtra.flags, noAmount.flags);

    // The template holds north and tips by record number. The merge has to carry it over to south,
    // and tips counts as in use although no employee has it yet.
    ASSERT_TRUE(north.Merge(south));
    EXPECT_FALSE(CCPayItem(tips, featurePlain).DeleteElement());
    CName emma(0, featureSeparateEdit);
    emma.SetType(NAME_EMPLOYEE);
    emma.SetLast("Emma");
    // Fills the new employee from the template, so the type is set before it. What is set
    // afterwards wins: time cards come on here and are off in the saved record.
    emma.InitializeListData();
    emma.SetName("Emma");
    CPayrollEmployee employee = CPayrollEmployee::DownCast(emma);
    EXPECT_TRUE(employee.GetTimeCardEmployee());
    employee.SetTimeCardEmployee(false);
    ASSERT_EQ(emma.Save(), Result::ok);

    const CName saved(emma.GetRecNum(), featureReadOnlyDisk);
    const EmpType& payroll = *saved.GetEmpDataPtr();
    EXPECT_EQ(payroll.earnings, usual.earnings);
    EXPECT_EQ(payroll.empClass, south.GetRecNum());
    EXPECT_EQ(payroll.hireDate, Today());
    EXPECT_FALSE(payroll.timeCardEmployee);
}
