// A company with payroll lists.
#pragma once

#include <fstream>
#include <sstream>

#include "lists/payroll/el_cpitm.h"
#include "platform/toolbench/dates.h"
#include "tests/lists/lists.h"

inline BalType Cents(int cents) { return BalType::FromUnits(cents * 1000, 0); }

class PayrollTest : public ListTest {
  protected:
    static int AddItem(const char* name, PayItemTypeType type,
                       OvEnumerations::SpecialPayItemType special = {}) {
        CCPayItem item(0, featurePlain);
        item.SetName(name);
        item.SetPayItemType(type);
        item.SetSpecial(special);
        EXPECT_EQ(item.Save(), Result::ok);
        return item.GetRecNum();
    }
    static std::string ContentOf(const std::string& file) {
        return (std::ostringstream() << std::ifstream(file).rdbuf()).str();
    }
    std::string DumpOf(CAbstractEdListElement& element) {
        const std::string file = folder / "dump.txt";
        element.DumpData(file.c_str());
        return ContentOf(file);
    }
    // What a person is told about the result.
    static std::string Explain(CAbstractEdListElement& element, ResultCode result) {
        char text[256] = "";
        Util::TString help;
        short focus = 0;
        element.GetErrorStringForResult(result, text, help, focus);
        return text;
    }
};
