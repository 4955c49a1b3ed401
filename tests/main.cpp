// Runs the tests. With EACH_TEST_ALONE=ItemTables, those of the suites that are called so each have
// a process of their own, so that none lives on what another has left behind. It is a copy of this
// one, since starting the program anew takes longer than most tests.
#include <gtest/gtest.h>
#include <sys/wait.h>
#include <unistd.h>

#include <cstdio>
#include <cstdlib>
#include <string>

namespace {

// Whether it passes.
bool RunAlone(const std::string& name) {
    std::fflush(nullptr);
    const pid_t child = fork();
    if (child == 0) {
        GTEST_FLAG_SET(filter, name);
        const int result = RUN_ALL_TESTS();
        std::fflush(nullptr);
        _exit(result);
    }
    int status = 0;
    const bool passed = child > 0 && waitpid(child, &status, 0) == child && status == 0;
    if (!passed) std::printf("FAILED ALONE: %s\n", name.c_str());
    return passed;
}

int RunEachAlone(const std::string& suites) {
    const testing::UnitTest& all = *testing::UnitTest::GetInstance();
    int tests = 0, failures = 0;
    for (int i = 0; i < all.total_test_suite_count(); ++i) {
        const testing::TestSuite& suite = *all.GetTestSuite(i);
        if (std::string(suite.name()).find(suites) == std::string::npos) continue;
        for (int k = 0; k < suite.total_test_count(); ++k) {
            ++tests;
            failures += !RunAlone(suite.name() + std::string(".") + suite.GetTestInfo(k)->name());
        }
    }
    return tests > 0 && failures == 0 ? 0 : 1;
}

}  // namespace

int main(int count, char** arguments) {
    testing::InitGoogleTest(&count, arguments);
    const char* alone = std::getenv("EACH_TEST_ALONE");
    return alone ? RunEachAlone(alone) : RUN_ALL_TESTS();
}
