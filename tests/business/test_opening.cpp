// What the program does when it opens a company file.
#include <fcntl.h>
#include <unistd.h>

#include <cstdlib>
#include <fstream>
#include <sstream>

#include "business/paths.h"
#include "tests/memorized/memorized.h"

namespace {

// Runs the program as a separate process on the company file and checks what becomes of
// transactions that are due when the file opens. Run closes the file here, starts the program with
// its input from a given path, and reopens the file afterwards, so the test can read what the
// program left in it. The path names either a script or the terminal that a Keyboard provides.
class OpeningTest : public MemorizedTest {
  protected:
    // Answers what the program shows.
    std::string Run(const std::string& input) {
        CloseCompany();
        const std::string shown = folder / "shown";
        const std::string command = std::string("'") + programPath + "' '" + path + "' <'" + input +
                                    "' >'" + shown + "' 2>&1";
        std::stringstream text;
        EXPECT_EQ(std::system(command.c_str()), 0) << std::ifstream(shown).rdbuf();
        text << std::ifstream(shown).rdbuf();
        Reopen();
        return text.str();
    }
};

// The end of a terminal at which a person types these lines.
class Keyboard {
  public:
    explicit Keyboard(std::string_view lines) {
        grantpt(m_keys);
        unlockpt(m_keys);
        m_program = open(ptsname(m_keys), O_RDWR | O_NOCTTY);
        // The lines wait in the terminal until the program reads them, so they can be typed before
        // it starts.
        EXPECT_EQ(write(m_keys, lines.data(), lines.size()), std::ssize(lines));
    }
    ~Keyboard() {
        close(m_program);
        close(m_keys);
    }
    Keyboard(const Keyboard&) = delete;
    Keyboard& operator=(const Keyboard&) = delete;

    std::string GetPath() const { return ptsname(m_keys); }

  private:
    const int m_keys = posix_openpt(O_RDWR | O_NOCTTY);
    int m_program = -1;
};

TEST_F(OpeningTest, DueTransactionsAreEnteredWhenAPersonSaysSo) {
    ASSERT_NE(Memorize(Payment(10), "Rent", Automatic("Daily", Ago(0))), 0);
    const std::string script = folder / "script";
    std::ofstream(script) << "open Ship Via\nnew\nset 1 Courier\nok\n";
    OtherUser ben(path);
    ASSERT_TRUE(ben.locks->Acquire({DBMgr::LockKind::list, OvEnumerations::EL_MTRANS}, nullptr));
    const std::string shown = Run(script);
    EXPECT_NE(shown.find("transactions are due."), shown.npos) << shown;
    // The script is carried out although the due transactions are left alone.
    EXPECT_EQ(Names(GetShipListPtr()), "Courier");
    EXPECT_EQ(Entered(), 0);

    // Ben's lock on the list of memorized transactions goes before the run that has to enter one.
    ben.locks.reset();
    const Keyboard keyboard("press Enter Checked Now\nOK\nquit\n");
    const std::string seen = Run(keyboard.GetPath());
    EXPECT_EQ(Entered(), 1) << seen;
}

}  // namespace
