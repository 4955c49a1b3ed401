// What the program does when it opens a company file.
#include <cstdlib>
#include <fstream>

#include "business/paths.h"
#include "tests/memorized/memorized.h"

namespace {

class OpeningTest : public MemorizedTest {};

TEST_F(OpeningTest, DueTransactionsAreEnteredWhenAPersonSaysSo) {
    ASSERT_NE(Memorize(Payment(10), "Rent", Automatic("Daily", Ago(0))), 0);
    ASSERT_EQ(Entered(), 0);
    CloseCompany();
    const std::string script = folder / "script", shown = folder / "shown";
    std::ofstream(script) << "press Enter Checked Now\nOK\nquit\n";
    const std::string command =
        std::string("'") + programPath + "' '" + path + "' <'" + script + "' >'" + shown + "' 2>&1";
    EXPECT_EQ(std::system(command.c_str()), 0) << std::ifstream(shown).rdbuf();
    Reopen();
    EXPECT_EQ(Entered(), 1) << std::ifstream(shown).rdbuf();
}

}  // namespace
