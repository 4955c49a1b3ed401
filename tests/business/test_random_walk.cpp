// Whatever is typed into the sample company, its books stay sound.
#include <sys/socket.h>
#include <sys/wait.h>
#include <unistd.h>

#include "host/application.h"
#include "host/list_reading.h"
#include "host/session.h"
#include "tests/business/business.h"
#include "tests/business/walker.h"
#include "tests/business/written_lists.h"

namespace {

// Types random commands into the sample company and audits the books afterwards, first with one
// user and then with two processes that take turns on the same file. The test parameter goes into
// the Walker and also picks the lists or windows it is sent to. The Walker supplies the lines, the
// Terminal carries them to a Session, and Allow sets how many there may be. The last test damages
// a sound file piece by piece to show that the audit notices.
class RandomWalkTest : public BusinessTest, public testing::WithParamInterface<unsigned> {};

using namespace OvEnumerations;

// Also the step at which ErrandsOfWalk deals out the lists, so fewer walks than this leave some
// lists without an errand.
constexpr unsigned usualWalks = 8;

// A list that a walk goes to more often than to the others, and the window where it is changed.
struct Errand {
    EdListTypeType list;
    std::string place, button = {};
    bool isSure = true;  // that something gets added; at random that is rare in the forms of others
};

// As many walks as are usual get through all lists together.
std::vector<Errand> ErrandsOfWalk(unsigned walk) {
    std::vector<Errand> all{{EL_ATTRIBUTE_DEF, "Customers", "Fields", false},
                            {EL_EXCHANGE_RATE_HISTORY, "Currency List", "", false},
                            {EL_ITEM_SITE, "Item List", "Site Info", false},
                            {EL_LIST_REVIEW, "Item List"},
                            {EL_NAME, "Customers"}};
    for (EdListTag* list : AllLists()) {
        if (HasWindow(*list) && std::ranges::count(all, list->m_type, &Errand::list) == 0) {
            all.push_back({list->m_type, std::to_string(list->m_type)});
        }
    }
    std::vector<Errand> own;
    // Walk 3 gets the entries 3, 11, 19 and so on, and walk 11 the same ones. At least eight
    // entries are needed in all, or a walk ends up with none and the caller divides by zero.
    for (unsigned at = walk % usualWalks; at < all.size(); at += usualWalks) own.push_back(all[at]);
    return own;
}

TEST_P(RandomWalkTest, LeavesTheBooksSound) {
    constexpr int stretches = 10, mostStretches = 100, linesOfStretch = 180;
    const bool hasBins = GetParam() % 2 != 0;
    if (hasBins) {
        ASSERT_TRUE(RunProgram(path, "tests/business/bins"));
    }
    Walker walker(GetParam());
    Terminal terminal(walker);
    const Application application(terminal);
    ASSERT_OK(OpenCompany(path, "Ann"));
    SellInCanadianDollars();
    OrderAndPlanABuild();
    const WrittenLists written;
    const std::vector<Errand> errands = ErrandsOfWalk(GetParam());
    const auto isLeft = [&](const Errand& errand) {
        return errand.isSure && !written.Has(errand.list);
    };
    // Ten stretches are walked in any case; more follow, up to mostStretches, while a sure errand
    // has nothing written to its list.
    for (int stretch = 0; stretch < stretches || std::ranges::any_of(errands, isLeft); ++stretch) {
        const auto left = std::ranges::find_if(errands, isLeft);
        ASSERT_LT(stretch, mostStretches) << "He adds nothing to list " << left->list;
        // With three errands, the odd stretches 1, 3, 5, 7 and 9 go to errands 0, 1, 2, 0 and 1.
        // From stretch 10 on the loop condition guarantees that left points to an errand; before
        // that it may be the end and isn't used.
        const Errand& next = stretch < stretches ? errands[stretch / 2 % errands.size()] : *left;
        if (stretch % 2 != 0) {
            walker.StayIn({next.place}, next.button);
        } else {
            walker.StayIn({});
        }
        walker.Allow(linesOfStretch);
        Session(terminal).Run();
        ASSERT_EQ(Session::GetForm(), nullptr) << "A form can't be left:\n" << walker.GetTrail();
        ASSERT_EQ(AuditBooks(), "") << walker.GetTrail();
        ASSERT_FALSE(HasFailure()) << walker.GetTrail();
    }
    // Audits once more after the file has been opened anew, not just in the state the walk left.
    ASSERT_OK(OpenCompany(path, "Ann"));
    EXPECT_EQ(AuditBooks(), "");
}

// Two programs take turns line by line, in the same few lists: each finds the other's forms and
// questions open. The second is a child of this one.
TEST_P(RandomWalkTest, OfTwoUsersLeavesTheBooksSound) {
    constexpr int lines = 700;
    const std::vector<std::string> haunts[] = {{"Customers"},
                                               {"Item List"},
                                               {"Item List", "Vendors", "Item Category List"},
                                               {"Name List", "Employees"}};
    int ends[2];
    ASSERT_EQ(socketpair(AF_UNIX, SOCK_STREAM | SOCK_CLOEXEC, 0, ends), 0);
    // Output still in the buffers would be copied by fork and printed by both processes.
    std::fflush(nullptr);
    // Forks before an Application exists, so each process starts its own and opens the file
    // itself.
    const pid_t child = fork();
    ASSERT_GE(child, 0);
    const bool isFirst = child != 0;
    const int toOther = ends[isFirst];
    // The far end must be closed here as well, or recv would not notice when the other process has
    // gone.
    close(ends[!isFirst]);
    // Once the other has left, these return at once.
    char turn = 0;
    const auto wait = [&] { recv(toOther, &turn, 1, 0); };
    {
        // With parameter 3 Ann's walker gets 7 and Ben's gets 6, so no two walkers share a number.
        Walker walker(2 * GetParam() + isFirst);
        walker.StayIn(haunts[GetParam() % std::size(haunts)]);
        walker.beforeLine = [&] {
            // MSG_NOSIGNAL keeps a send to a process that has left from ending this one with
            // SIGPIPE.
            send(toOther, &turn, 1, MSG_NOSIGNAL);
            wait();
        };
        Terminal terminal(walker);
        const Application application(terminal);
        // Ben opens the file only when Ann has handed over before her first line, or has left.
        if (!isFirst) wait();
        EXPECT_OK(OpenCompany(path, isFirst ? "Ann" : "Ben"));
        walker.Allow(lines);
        if (!HasFailure()) Session(terminal).Run();
        EXPECT_EQ(Session::GetForm(), nullptr) << "A form can't be left";
        EXPECT_EQ(AuditBooks(), "");
        EXPECT_FALSE(HasFailure()) << walker.GetTrail();
    }
    close(toOther);
    std::fflush(nullptr);
    // The child must not go on into the remaining tests. _exit skips the flushing of buffers,
    // hence the fflush above, and its code carries the result to the parent.
    if (!isFirst) _exit(HasFailure());
    // Stays nonzero if waitpid fails; a child that crashes gives a nonzero status too.
    int status = -1;
    waitpid(child, &status, 0);
    EXPECT_EQ(status, 0) << "of the second user";
}

// WALKS=500 looks further, after a change to the machinery.
unsigned CountWalks() {
    const char* asked = std::getenv("WALKS");
    return asked ? static_cast<unsigned>(std::atoi(asked)) : usualWalks;
}

INSTANTIATE_TEST_SUITE_P(Seed, RandomWalkTest, testing::Range(0u, CountWalks()));

// An audit that finds nothing in these would prove nothing above.
TEST_F(BusinessTest, TheAuditFindsDamage) {
    // The damages add up, as nothing is repaired in between, so their order matters: Hinge becomes
    // BOARD only after the statements that look for it by name. Each finding is a part of the
    // audit's text that its own damage has to bring about.
    const std::pair<const char*, const char*> damages[] = {
        {"UPDATE transaction_lines SET amount = amount + 1 WHERE id = 1", "adds up to 1"},
        {"UPDATE accounts SET balance_home = 7 WHERE name = 'Rent'", "has 7 as balance_home"},
        {"UPDATE classes SET deleted = 1 WHERE name = 'East'", "classes.parent names"},
        {"UPDATE accounts SET deleted = 1 WHERE name = 'Checking'", "lines.account_id names"},
        {"UPDATE accounts SET class = 99 WHERE name = 'Sales'", "accounts.class names"},
        {"UPDATE names SET home_balance = 8 WHERE recnum = 3", "has 8 as home_balance"},
        {"UPDATE names SET balance = 9 WHERE recnum = 3", "has 9 as balance,"},
        {"UPDATE names SET estimate_total = 5 WHERE recnum = 3", "has 5 as estimate_total"},
        {"UPDATE names SET currency_id = 1 WHERE recnum = 3", "than its customer"},
        {"UPDATE accounts SET balance = 6 WHERE name = 'Montreal Bank'", "has 6 as balance,"},
        {"UPDATE accounts SET currency = 1 WHERE name = 'Savings'", "accounts 3 has lines in"},
        {"UPDATE names SET root = 4 WHERE parent", "has the wrong root"},
        {"UPDATE items SET quantity_on_hand = 3 WHERE name = 'Hinge'", "3 as quantity_on_hand"},
        {"UPDATE items SET value_on_hand = 4 WHERE name = 'Hinge'", "4 as value_on_hand"},
        {"UPDATE items SET average_cost = 1 WHERE name = 'Board'", "has 1 as average_cost"},
        {"UPDATE items SET latest_line_number = 1 WHERE name = 'Board'",
         "has 1 as latest_line_number"},
        {"UPDATE items SET parent = 1 WHERE name = 'Glue'", "lies below another type"},
        {"UPDATE item_categories SET sub_level = 3 WHERE parent", "categories 3 has the wrong"},
        {"UPDATE sites SET sub_level = 0 WHERE parent", "sites 3 has the wrong level"},
        {"UPDATE items SET name = 'BOARD' WHERE name = 'Hinge'", "has the name of another"},
        {"UPDATE item_sites SET on_hand = 5 WHERE recnum = 1", "has 5 as on_hand"},
        {"UPDATE item_sites SET deleted = 1 WHERE recnum = 2", "at a site without an item site"},
        {"UPDATE item_sites SET on_hand = 6 WHERE site_id = 4", "has 6 as on_hand"},
        {"UPDATE item_sites SET deleted = 1 WHERE site_id = 3", "at a bin without an item site"},
        {"UPDATE transaction_lines SET bin_id = 3 WHERE bin_id = 4", "a bin of another site"},
        {"UPDATE items SET quantity_on_order = 7 WHERE name = 'Hand saw'",
         "7 as quantity_on_order"},
        {"UPDATE items SET quantity_on_sales_order = 0 WHERE name = 'Garden gate'",
         "0 as quantity_on_sales_order, right is 200000"},
        {"UPDATE items SET quantity_to_be_built = 1 WHERE type = 1", "1 as quantity_to_be_built"},
        {"UPDATE item_sites SET required_by_builds = 2", "2 as required_by_builds"},
        {"UPDATE preferences SET value = 99 WHERE name = 'InventoryAssetAccnt'",
         "InventoryAssetAccnt names"},
        {"INSERT INTO price_level_items (item_id, level_id, place) VALUES (1, 9, 0)",
         "level_id names"},
    };
    ASSERT_TRUE(RunProgram(path, "tests/business/bins"));
    ASSERT_OK(OpenCompany(path, "Ann"));
    OrderAndPlanABuild();
    // A finding that was there before the damage would prove nothing.
    ASSERT_EQ(AuditBooks(), "");
    for (const auto& [damage, finding] : damages) {
        ASSERT_OK(DBMgr::DBManager::GetActiveFileMgr()->GetDatabase().Execute(damage));
        EXPECT_NE(AuditBooks().find(finding), std::string::npos) << damage;
    }
}

}  // namespace
