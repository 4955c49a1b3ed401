// A company with payroll lists.
#pragma once

#include <fstream>
#include <sstream>

#include "frame/refused_setters.h"
#include "lists/names/el_cname.h"
#include "lists/payroll/el_cpitm.h"
#include "lists/payroll/pay_item_employees.h"
#include "platform/toolbench/dates.h"
#include "tests/lists/lists.h"

// Gives the payroll tests short ways to store items, agencies and an employee, and to read back
// dumps and messages as strings. AddItem saves an item and hands back its record number, which
// AddEmployeeWith can then put among an employee's items. Cents turns cents into units of a
// thousandth of a cent, so that Cents(-1250) is -1,250,000 units and is shown as -12.50.
inline BalType Cents(std::int64_t cents) { return BalType::FromUnits(cents * 1000, 0); }

class PayrollTest : public ListTest {
  protected:
    static int AddItem(const char* name, PayItemTypeType type,
                       OvEnumerations::SpecialPayItemType special = {}) {
        CCPayItem item(0, featurePlain);
        item.SetName(name);
        item.SetPayItemType(type);
        item.SetSpecial(special);
        if (item.GetIsStateRec()) item.SetState(GetStateTypeFromString("CA"));
        if (type == PAYITEM_OTHER_TAX) item.SetLocality(userDefinedLocality);
        item.FixDiskRecord();
        // An ASSERT can't leave a function that returns a value, so a failed save is reported here
        // and the test goes on.
        EXPECT_EQ(item.Save(), Result::ok);
        return item.GetRecNum();
    }
    static CName AddAgency(const char* name) {
        CName agency(newRecNum, featurePlain);
        EXPECT_TRUE(AllTaken({agency.SetType(OvEnumerations::NAME_VENDOR), agency.SetName(name)}));
        EXPECT_EQ(agency.Save(), Result::ok);
        return agency;
    }
    static void AddEmployeeWith(int item) {
        CName name(0, featurePlain);
        name.SetType(OvEnumerations::NAME_EMPLOYEE);
        name.SetName("Ann");
        name.SetLast("Ann");
        // A failure leaves only this helper, not the test that called it.
        ASSERT_TRUE(name.WriteToDisk());
        EXPECT_OK(ChangeEmployees([=](EmpType& payroll) {
            payroll.customItems.push_back({item, Cents(-500), {}});
        }));
    }
    static std::string ContentOf(const std::string& file) {
        // A file that is missing or empty gives an empty string, as nothing is inserted into the
        // stream.
        return (std::ostringstream() << std::ifstream(file).rdbuf()).str();
    }
    std::string DumpOf(CAbstractEdListElement& element) {
        const std::string file = folder / "dump.txt";
        element.DumpData(file.c_str());
        return ContentOf(file);
    }
    // What a person is told about the result.
    static std::string Explain(CAbstractEdListElement& element, ResultCode result) {
        // Starts out empty, so that a result without a message gives "".
        char text[256] = "";
        Util::TString help;
        short focus = 0;
        element.GetErrorStringForResult(result, text, help, focus);
        return text;
    }
};
