// Which types of accounts belong together, as filters, menus and reports choose them.
#include <gtest/gtest.h>

#include <algorithm>
#include <vector>

#include "platform/toolbench/account_criteria.h"

namespace {

using namespace OvEnumerations;

// The types of a filter's code; codes count the choices from 3.
std::uint32_t TypesOf(int code) { return AccntTypesIn(AccntCritTypeToAccntType(code - 3)); }

// A group and another filter together leave either nothing or exactly the types of one filter. The
// row with 30, 21 and 23 says that groups 30 and 21 share the types of 23.
TEST(AccountTypes, FiltersByGroupsNarrowEachOther) {
    const struct {
        int group;
        std::vector<int> others;
        int both;
    } combined[] = {
        {30, {18, 20}, 30},
        {30, {21, 22, 23}, 23},
        {30, {26, 27}, 27},
        {31, {18, 20}, 31},
        {31, {21, 25, 36}, 25},
        {31, {26, 28}, 28},
        {32, {3, 11, 12, 13}, 32},
        {32, {14}, 14},
        {32, {15}, 15},
        {36, {3, 4, 5, 8}, 8},
        {36, {18, 20, 21, 25, 31}, 25},
        {37, {3}, 37},
        {37, {4, 7}, 7},
        {37, {11, 12, 13, 14}, 14},
    };
    for (const int group : {30, 31, 32, 36, 37})
        for (int other = 3; other <= 28; ++other) {
            // Pairs that the table doesn't list aren't skipped: they must have no type in common.
            std::uint32_t expected = 0;
            for (const auto& row : combined)
                if (row.group == group && std::ranges::count(row.others, other))
                    expected = TypesOf(row.both);
            EXPECT_EQ(TypesOf(group) & TypesOf(other), expected) << group << " and " << other;
            // The function takes choices, not codes, hence the 3 taken off: code 30 is choice 27.
            // Its answer has to agree with the common types found above.
            EXPECT_EQ(DoAccntTypesMatch(AccntCritTypeToAccntType(group - 3),
                                        AccntCritTypeToAccntType(other - 3)),
                      expected != 0);
        }
}

TEST(AccountTypes, OfTwoFiltersByTypeOneIsNarrowerOrTheyExcludeEachOther) {
    for (int a = 3; a <= 28; ++a)
        for (int b = 3; b <= 28; ++b) {
            if (a == b) continue;
            // Answers 0 when the two exclude each other and 1 when the first is the narrower. With
            // any other answer the types in common must be those of the second.
            const int narrower = DoAccntCritTypesMatch(AccntCritTypeToAccntType(a - 3),
                                                       AccntCritTypeToAccntType(b - 3));
            const std::uint32_t both = TypesOf(a) & TypesOf(b);
            EXPECT_EQ(narrower == 0, both == 0) << a << " and " << b;
            if (both != 0) {
                EXPECT_EQ(both, TypesOf(narrower == 1 ? a : b)) << a << " and " << b;
            }
        }
    // The loop tells only 0 and 1 from the rest, so the answer 3 is checked by itself.
    EXPECT_EQ(DoAccntCritTypesMatch(ACCNT_PAYS_VENDORS, ACCNT_TAKES_DEPOSITS), 3);
}

TEST(AccountTypes, EachTypeStandsWhereItsAccountsBelong) {
    const struct {
        AccntTypeType type;
        // Assets and costs count as 1, while liabilities, equity and income count as -1.
        int sign;
        bool hasRegister, takesDeposits, takesTransfers;
    } types[] = {
        {ACCNT_BANK, 1, true, true, true},
        {ACCNT_RECEIVABLE, 1, true, false, false},
        {ACCNT_OTHER_CURRENT_ASSET, 1, true, true, true},
        {ACCNT_FIXED_ASSET, 1, true, false, true},
        {ACCNT_OTHER_ASSET, 1, true, false, true},
        {ACCNT_PAYABLE, -1, true, false, false},
        {ACCNT_CREDIT_CARD, -1, true, false, true},
        {ACCNT_OTHER_CURRENT_LIABILITY, -1, true, false, true},
        {ACCNT_LONG_TERM_LIABILITY, -1, true, false, true},
        {ACCNT_EQUITY, -1, true, false, true},
        {ACCNT_INCOME, -1, false, false, false},
        {ACCNT_COST_OF_GOODS_SOLD, 1, false, false, false},
        {ACCNT_EXPENSE, 1, false, false, false},
        {ACCNT_OTHER_INCOME, -1, false, false, false},
        {ACCNT_OTHER_EXPENSE, 1, false, false, false},
        {ACCNT_NON_POSTING, 1, false, false, false},
    };
    for (const auto& row : types) {
        SCOPED_TRACE(row.type);
        EXPECT_EQ(GetATypeSign(row.type), row.sign);
        // The types with a register are the assets, the liabilities and equity, which is added by
        // name.
        EXPECT_EQ(DoAccntTypesMatch(row.type, ACCNT_ASSETS) ||
                      DoAccntTypesMatch(row.type, ACCNT_LIABILITIES) || row.type == ACCNT_EQUITY,
                  row.hasRegister);
        // Here 19, and 39 below, are passed as they are, without the 3 taken off that codes need.
        EXPECT_EQ(DoAccntTypesMatch(row.type, 19), row.takesDeposits);
        EXPECT_EQ(DoAccntTypesMatch(row.type, 39), row.takesTransfers);
        // Between two single types matching means being the same, so each is tried against all of
        // them, itself included.
        for (const auto& other : types)
            EXPECT_EQ(DoAccntTypesMatch(row.type, other.type), row.type == other.type);
    }
}

}  // namespace
