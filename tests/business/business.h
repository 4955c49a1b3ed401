// The sample company, made by the program itself and then opened here.
#pragma once

#include <fstream>
#include <sstream>

#include "business/paths.h"
#include "tests/business/audit.h"
#include "tests/lists/lists.h"

class BusinessTest : public testing::Test {
  protected:
    // Whatever gets exported or printed lands beside the company file.
    BusinessTest() { std::filesystem::current_path(folder / ""); }
    ~BusinessTest() override {
        CloseCompany();
        std::filesystem::current_path(m_before);
    }

    void SetUp() override { ASSERT_TRUE(RunProgram("--new " + path, "tools/sample-company")); }

    // Pipes a script into the program, which fails when one of its commands does. A relative path
    // is one in the project.
    static testing::AssertionResult RunProgram(const std::string& arguments,
                                               const std::string& script) {
        const std::string command = std::string("'") + programPath + "' " + arguments + " <'" +
                                    (std::filesystem::path(sourcePath) / script).string() +
                                    "' >shown 2>&1";
        const bool succeeded = std::system(command.c_str()) == 0;
        std::stringstream shown;
        shown << std::ifstream("shown").rdbuf();
        return testing::AssertionResult(succeeded) << shown.str();
    }

    FailedChecks failedChecks;
    TemporaryFolder folder;
    const std::string path = "books.ovw";

  private:
    const std::filesystem::path m_before = std::filesystem::current_path();
};
