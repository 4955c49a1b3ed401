// Whatever is typed into the sample company, its books stay sound.
#include "host/application.h"
#include "host/list_reading.h"
#include "host/session.h"
#include "tests/business/business.h"
#include "tests/business/walker.h"

namespace {

class RandomWalkTest : public BusinessTest, public testing::WithParamInterface<unsigned> {};

std::string CountRecords() {
    std::string counts;
    for (EdListTag* list : AllLists()) counts += std::to_string(list->GetFileCount()) + " ";
    return counts;
}

TEST_P(RandomWalkTest, LeavesTheBooksSound) {
    constexpr int stretches = 6, linesOfStretch = 300;
    Walker walker(GetParam());
    Terminal terminal(walker);
    const Application application(terminal);
    ASSERT_OK(OpenCompany(path, "Ann"));
    const std::string before = CountRecords();
    for (int stretch = 0; stretch < stretches; ++stretch) {
        walker.Allow(linesOfStretch);
        Session(terminal).Run();
        ASSERT_EQ(Session::GetForm(), nullptr) << "A form can't be left:\n" << walker.GetTrail();
        ASSERT_EQ(AuditBooks(), "") << walker.GetTrail();
        ASSERT_FALSE(HasFailure()) << walker.GetTrail();
    }
    EXPECT_NE(CountRecords(), before);
    ASSERT_OK(OpenCompany(path, "Ann"));
    EXPECT_EQ(AuditBooks(), "");
}

// WALKS=500 looks further, after a change to the machinery.
unsigned CountWalks() {
    constexpr unsigned usual = 8;
    const char* asked = std::getenv("WALKS");
    return asked ? static_cast<unsigned>(std::atoi(asked)) : usual;
}

INSTANTIATE_TEST_SUITE_P(Seed, RandomWalkTest, testing::Range(0u, CountWalks()));

// An audit that finds nothing in these would prove nothing above.
TEST_F(BusinessTest, TheAuditFindsDamage) {
    const std::pair<const char*, const char*> damages[] = {
        {"UPDATE transaction_lines SET amount = amount + 1 WHERE id = 1", "adds up to 1"},
        {"UPDATE accounts SET balance_home = 7 WHERE name = 'Rent'", "has 7 as balance_home"},
        {"UPDATE classes SET deleted = 1 WHERE name = 'East'", "classes.parent names"},
        {"UPDATE accounts SET deleted = 1 WHERE name = 'Checking'", "lines.account_id names"},
    };
    ASSERT_OK(OpenCompany(path, "Ann"));
    ASSERT_EQ(AuditBooks(), "");
    for (const auto& [damage, finding] : damages) {
        ASSERT_OK(DBMgr::DBManager::GetActiveFileMgr()->GetDatabase().Execute(damage));
        EXPECT_NE(AuditBooks().find(finding), std::string::npos) << damage;
    }
}

}  // namespace
