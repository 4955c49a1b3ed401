// What holds for employees without a form, and what the payroll service keeps in the file.
#include <filesystem>
#include <fstream>

#include "lists/names/el_name.h"
#include "lists/names/hr_guide.h"
#include "lists/small/el_csrep.h"
#include "platform/commandhub/command.h"
#include "platform/wagelink/payroll_service.h"
#include "tests/employees/employees.h"
#include "tests/store/setting.h"

// The lambda reduces the result of RegexValidation to a bool, so that both lists below read as
// plain answers. Dashes, blanks or no separators at all are accepted: 532 18 4471 and 532184471
// both pass.
TEST_F(EmployeeTest, SomeNumbersAreNoSocialSecurityNumbers) {
    const CName name(featurePlain);
    const auto isValid = [&](const char* number) {
        long error = 0;
        return name.RegexValidation(number, error) == Result::ok;
    };
    for (const char* number : {"123-45-6780", "532 18 4471", "532184471", "111-22-3334"}) {
        EXPECT_TRUE(isValid(number)) << number;
    }
    // The refusals differ from accepted numbers in small ways. 111-22-3334 passed above,
    // 111-22-3333 fails with or without dashes. 532-00-4471 and 532-18-0000 replace one group of a
    // good number by zeros, 666 and 932 replace the first group, and 532/18/4471 keeps the good
    // digits, so the slash alone makes it fail.
    for (const char* number : {"111-22-3333", "111223333", "777-77-7777", "123-45-6789",
                               "219 09 9999", "078|05|1120", "666-18-4471", "932-18-4471",
                               "532-00-4471", "532-18-0000", "532/18/4471", "000-00-0000"}) {
        EXPECT_FALSE(isValid(number)) << number;
    }
    // The settings are looked up below XDG_CONFIG_HOME, so pointing it into the test's folder
    // keeps the user's own settings out of the result.
    const Setting settings("XDG_CONFIG_HOME", folder / "settings");
    // An ofstream creates a file but no directories, so the path has to exist before the next
    // statement.
    std::filesystem::create_directories(folder / "settings/orvanta");
    // The stream is a temporary and closes at the end of this statement. The text is therefore on
    // disk before the number is checked again.
    std::ofstream(folder / "settings/orvanta/settings.toml")
        << "[CleanData]\nEnabledAppliedForSSNcheck = \"1\"\n";
    // The same number was refused in the loop above. That it passes now shows that the setting
    // isn't remembered from the earlier calls.
    EXPECT_TRUE(isValid("000-00-0000"));
}

// The number is saved without dashes and looked up with them, so the comparison has to work on the
// digits and not on the text.
TEST_F(EmployeeTest, OnlyWhoIsStillEmployedHoldsANumber) {
    const auto olga = NewName("Olga", NAME_EMPLOYEE);
    olga->SetTaxID("532184471");
    ASSERT_EQ(olga->Save(), Result::ok);
    long error = 0;
    Util::TString holder;
    // Record number 0 excludes nobody, so Olga is found as the holder of her own number. With her
    // own record number, as below, she is left out and the number counts as unique.
    EXPECT_EQ(olga->IsSsnUnique("532-18-4471", 0, error, holder), Result::fail);
    EXPECT_STREQ(holder.c_str(), "Olga");
    EXPECT_EQ(olga->IsSsnUnique("532-18-4471", olga->GetRecNum(), error, holder), Result::ok);
    // A release date of today is enough to free the number; it needn't lie in the past.
    CPayrollEmployee::DownCast(*olga).SetReleaseDate(Today());
    ASSERT_EQ(olga->Save(), Result::ok);
    EXPECT_EQ(olga->IsSsnUnique("532-18-4471", 0, error, holder), Result::ok);
}

// Today(1) is tomorrow and Today(-1) yesterday. The refused save leaves the object usable: the
// date is corrected on the same one, and the second save succeeds.
TEST_F(EmployeeTest, NobodyIsSavedWhoIsBornInTheFuture) {
    const auto olga = NewName("Olga", NAME_EMPLOYEE);
    olga->SetDob(Today(1));
    EXPECT_TRUE(Result::Failed(olga->Save()));
    EXPECT_EQ(CName::LastFailure(), "The date of birth has to be before today.");
    olga->SetDob(Today(-1));
    EXPECT_EQ(olga->Save(), Result::ok);
}

// At first no rule is set and nothing is restricted. The rules are then changed and the file is
// reopened before they are asked for again, so the answers have to come from what was stored.
TEST_F(EmployeeTest, TheServicesRulesLieInTheFile) {
    EXPECT_FALSE(PSRestrictOrvaAddEmployee() || PSRestrictEmployeeNameChange(true) ||
                 DoRestrictionsApply(serviceSetsStateWorked));
    Demand([&](PayrollServiceRules& rules) {
        rules.psid = "4711";
        rules.needsSSN = rules.setsStateWorked = rules.keepsSSNs = true;
        rules.states = {oregon};
    });
    Reopen();
    EXPECT_EQ(GetPsid(), "4711");
    EXPECT_TRUE(PSRestrictOrvaAddEmployee() && DoRestrictionsApply(serviceSetsStateWorked));
    // With keepsSSNs set, the number passed in decides: 532-18-4471 may not be changed, while
    // 000-00-0000, which isn't a valid number, may be.
    EXPECT_TRUE(PSRestrictEmployeeSSNChange(true, "532-18-4471"));
    EXPECT_FALSE(PSRestrictEmployeeSSNChange(true, "000-00-0000"));
    // Oregon is the one state in the list of rules.states and is allowed; TX isn't in it and is
    // restricted.
    EXPECT_FALSE(PSRestrictEmployeeState(0, oregon));
    EXPECT_TRUE(PSRestrictEmployeeState(0, GetStateTypeFromString("TX")));

    // No rule set above restricts names. This false is needed as the counterpart of the true after
    // the table is dropped, which then comes from the failed read alone.
    EXPECT_FALSE(PSRestrictEmployeeNameChange(true));
    EXPECT_OK(Db().Execute("DROP TABLE payroll_service_rules"));
    // The failed read is expected, so its log output is swallowed. The handler outlives the test
    // unless the previous one is put back afterwards.
    const auto before = Util::Ops::SetLogHandler([](int, int, const std::string&) {});
    EXPECT_TRUE(PSRestrictEmployeeNameChange(true)) << "rules that can't be read aren't none";
    Util::Ops::SetLogHandler(before);
}

// Of four deleted employees the service is told of one. Record 1 goes before the service runs,
// record 2 goes during a download, and record 4 lies above 3, the last one sent. That leaves
// record 3.
TEST_F(EmployeeTest, TheServiceHearsOfDeletedEmployeesThatItKnows) {
    using namespace PayrollService;
    const auto remove = [](int recNum) {
        EXPECT_TRUE(CName(recNum, featurePlain).DeleteElement());
    };
    for (const char* name : {"A", "B", "C", "D"}) AddName(name, NAME_EMPLOYEE);
    EXPECT_OK(SetLastEmployeeSent(3));
    remove(1);
    EXPECT_OK(SetState(assisted, running));
    {
        // The download lasts as long as this object. The braces end it before record 3 is removed,
        // which would otherwise count as the service's own deletion too.
        const Download download;
        remove(2);
    }
    remove(3);
    remove(4);
    std::vector<int> told;
    EXPECT_OK(GetPending(deletedEmployee, told));
    EXPECT_EQ(told, std::vector{3});

    // The new employee gets 4, the number after the last one sent, although four employees were
    // added before.
    const CName added(AddName("E", NAME_EMPLOYEE), featurePlain);
    EXPECT_EQ(CPayrollEmployee::DownCast(added).GetPayrollServiceID(), 4);
}

// Records 1 and 2 become employees with name parts and record 3 is a vendor. Changing the
// preference doesn't rename anybody; EmpNameRemerge does that, for all employees or for none.
TEST_F(EmployeeTest, NamesFollowTheirPartsInThePreferredOrder) {
    const auto ann = NewName("Ann Q Young", NAME_OTHER);
    ann->SetType(NAME_EMPLOYEE);
    ann->ConvertOtherNameStringToEmployeeNameString();
    EXPECT_STREQ(ann->GetLast(), "Young");
    ASSERT_EQ(ann->Save(), Result::ok);
    // Here the parts are set by hand and win over the name given at first: the list shows "Abel,
    // Zoe" in the end, not "Anything".
    const auto zoe = NewName("Anything", NAME_EMPLOYEE);
    zoe->SetFirst("Zoe");
    zoe->SetLast("Abel");
    zoe->ConvertOtherNameStringToEmployeeNameString();
    ASSERT_EQ(zoe->Save(), Result::ok);
    AddName("Max Vendor", NAME_VENDOR);

    EXPECT_OK(PrefsChange([](PrefsTag& preferences) { preferences.SetSortEmpByLastName(true); }));
    // Taken after the preference was changed, so a later difference could come only from a
    // remerge.
    const std::string before = Names(GetNameListPtr());
    {
        // Renaming needs the file for one user alone. The failing check has to be announced before
        // the call that runs into it.
        const OtherUser ben(path);
        failedChecks.Expect("!MultiUserMode()");
        EXPECT_TRUE(EmpNameRemerge().Failed());
    }
    {
        // Here the names can be worked out but not committed, and the list has to be back at its
        // old state afterwards.
        const FailingCommits failing;
        EXPECT_TRUE(EmpNameRemerge().Failed());
    }
    EXPECT_EQ(Names(GetNameListPtr()), before);
    EXPECT_OK(EmpNameRemerge());
    EXPECT_NE(Names(GetNameListPtr()).find("Abel, Zoe"), std::string::npos);
    // The middle initial stays behind the first name. The vendor keeps its name although it
    // consists of two words as well.
    EXPECT_STREQ(CName(1, featurePlain).GetName(), "Young, Ann Q");
    EXPECT_STREQ(CName(3, featurePlain).GetName(), "Max Vendor");
}

TEST_F(EmployeeTest, WhoGetsNoPaycheck) {
    EXPECT_TRUE(CName(AddName("Vera", NAME_VENDOR), featurePlain).IsNonEmployee());
    EXPECT_FALSE(CName(AddName("Cora"), featurePlain).IsNonEmployee());
    CName emma(AddName("Emma", NAME_EMPLOYEE), featurePlain);
    // What is set through this object is seen by emma at once, without a save, as the calls below
    // rely on.
    CPayrollEmployee employee = CPayrollEmployee::DownCast(emma);
    employee.SetTimeCardState(EmpType::noTimeCards);
    EXPECT_FALSE(emma.IsNonEmployee());

    // Having no time cards didn't make Emma a non-employee above. Together with a sales rep that
    // is linked to her it does, and with either of the other two time card states it doesn't.
    CSalesRep rep(0, featurePlain);
    rep.SetName("EM");
    rep.SetAssociatedName(emma);
    ASSERT_EQ(rep.Save(), Result::ok);
    EXPECT_TRUE(emma.IsNonEmployee());
    for (const auto state : {EmpType::timeCardsUnknown, EmpType::usesTimeCards}) {
        employee.SetTimeCardState(state);
        EXPECT_FALSE(emma.IsNonEmployee());
    }
    // The loop left her with usesTimeCards, for which the answer was false, so being an owner is
    // what changes it.
    employee.SetEmployeeType(CPayrollEmployee::owner);
    EXPECT_TRUE(emma.IsNonEmployee());
    // The type is reset first, so that the switched-off payroll is the only reason left for the
    // last answer.
    employee.SetEmployeeType(0);
    UsePayroll(false);
    EXPECT_TRUE(emma.IsNonEmployee());
}

// The credit limit is set before HasTEJData is asked, which shows that it doesn't count as job
// data. For the same reason it has to survive ClearTEJData.
TEST_F(EmployeeTest, TheDataOfAJobAreClearedAlone) {
    const auto cora = NewName("Cora");
    cora->SetCreditLimit(Money(9));
    EXPECT_FALSE(cora->HasTEJData());
    cora->SetJobProjectedEnd(Today());
    EXPECT_TRUE(cora->HasTEJData());
    cora->SetJobStatus(4);
    // Nobody enters the end of the job. It is filled in by this call, which has to come after the
    // status was set.
    cora->TEJJobStatusChanged();
    EXPECT_EQ(cora->GetJobEnd(), Today());
    cora->ClearTEJData();
    EXPECT_FALSE(cora->HasTEJData());
    EXPECT_EQ(cora->GetCreditLimit(), Money(9));
}

TEST_F(EmployeeTest, TheGuidesAreOpenedByACommand) {
    struct Guide final : OVCommand {
        explicit Guide(std::string& log) : OVCommand("ovw:launch_hr_guide", "", ""), heard(log) {}
        ResultCode Execute(CArguments& arguments, OVCommandMap&) override {
            heard += arguments.GetText() + " ";
            // The answer depends on the length of the log. After "GuideType=Hire " it holds 15
            // characters and the command succeeds; the second call brings it to 40, so that one
            // and later ones fail.
            return heard.size() < 20 ? Result::ok : Result::fail;
        }
        std::string& heard;
    };
    std::string heard;
    OVCommands.Add(new Guide(heard));
    EXPECT_TRUE(LaunchHireGuide(7));
    Open(AddName("Emma", NAME_EMPLOYEE), terminationPage).Click(1281);
    EXPECT_EQ(heard, "GuideType=Hire =termination&addedit=yes ");
    EXPECT_FALSE(LaunchHireGuide(0));
    // The command keeps a reference to the local string, so it has to be gone before the test
    // returns.
    OVCommands.Remove("ovw:launch_hr_guide");
}

// Annie's parts would give "Young, Ann" when sorted by last name, which a vendor is called
// already. The remerge has to fail, name the clash in its message and leave her as "Annie".
TEST_F(EmployeeTest, NoEmployeeIsRenamedLikeSomebodyElse) {
    const auto ann = NewName("Annie", NAME_EMPLOYEE);
    ann->SetFirst("Ann");
    ann->SetLast("Young");
    {
        // The service may call an employee what it likes.
        const PayrollService::Download download;
        // During a download the save keeps "Annie" although the parts say Ann Young. The test
        // needs this mismatch, so that it is the remerge that meets the clash.
        ASSERT_EQ(ann->Save(), Result::ok);
    }
    AddName("Young, Ann", NAME_VENDOR);
    EXPECT_OK(PrefsChange([](PrefsTag& preferences) { preferences.SetSortEmpByLastName(true); }));
    const Util::Status status = EmpNameRemerge();
    EXPECT_TRUE(status.Failed());
    EXPECT_NE(status.GetMessage().find("Young, Ann"), std::string::npos) << status.GetMessage();
    EXPECT_STREQ(CName(1, featurePlain).GetName(), "Annie");
}
