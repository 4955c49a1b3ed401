// The orders of a list, and who lies below whom, while records come, change and go.
#include <algorithm>
#include <random>
#include <set>

#include "lists/small/el_cproj.h"
#include "platform/rollbook/family.h"
#include "platform/rollbook/list_locks.h"
#include "platform/rollbook/name_index.h"
#include "platform/rollbook/sorted_index.h"
#include "platform/toolbench/name_order.h"
#include "tests/lists/lists.h"

namespace {

using Entries = std::vector<SortedIndex::Entry>;

// What the index has to come to, found the slow way.
void Descend(const Entries& entries, int parent, std::vector<int>& order) {
    // Pairs compare by key first and then by record number, so records with equal keys have a
    // fixed order which the index must match.
    std::vector<std::pair<std::string, int>> parts;
    // Record number 0 belongs to no record. As a parent it means the top level, so entry 0 is left
    // out.
    for (int recNum = 1; recNum < std::ssize(entries); ++recNum) {
        if (entries[recNum].isListed && entries[recNum].parent == parent) {
            parts.emplace_back(entries[recNum].key, recNum);
        }
    }
    std::ranges::sort(parts);
    for (const auto& [key, recNum] : parts) {
        order.push_back(recNum);
        // Each whole is followed at once by all that lies below it. Records in a circle, or below
        // a missing parent, are never reached from 0, so they don't appear in the order, and the
        // recursion ends.
        Descend(entries, recNum, order);
    }
}

TEST(Orders, FollowAnyChangesAndOutliveDamage) {
    constexpr int records = 40;
    // The fixed seed makes a run repeatable, so the step shown by a failed assertion can be
    // reached again.
    std::mt19937 random(7);
    const auto pick = [&](int choices) { return static_cast<int>(random() % choices); };
    Entries entries(records + 1);
    SortedIndex index(Entries(1));
    Family family;
    int damaged = 0;
    for (int step = 0; step < 3000; ++step) {
        const int recNum = 1 + pick(records);
        Entries next = entries;
        next[recNum] = {};
        // One choice in six leaves the entry blank, which takes the record off the list. Five
        // letters for 40 records make equal keys common. The parent may be unlisted, lie below the
        // record or be the record itself, which is how damage arises.
        if (pick(6))
            next[recNum] = {std::string(1, 'a' + pick(5)), pick(4) ? pick(records) : 0, true};
        std::vector<int> expected;
        Descend(next, 0, expected);
        const auto listed = std::ranges::count(next, true, &SortedIndex::Entry::isListed);

        // The order is kept from before the change, along with a copy of its contents. Change must
        // leave an order that somebody is still walking as it was.
        const auto walked = index.GetOrder();
        const std::vector<int> before = *walked;
        const bool follows = index.Change(recNum, next[recNum]);
        family.SetParent(recNum, next[recNum].parent);
        ASSERT_EQ(*walked, before) << "a walk isn't disturbed";
        // Change answers whether all listed records can be reached from the top. If 3 lies below 5
        // and 5 below 3, both are listed but neither is in the expected order, which is then at
        // least two short, and the answer must be false.
        ASSERT_EQ(follows, std::ssize(expected) == listed) << step;
        if (!follows) {
            // A circle or a missing parent: each record is listed once all the same.
            ++damaged;
            const auto order = SortedIndex(next).GetOrder();
            ASSERT_EQ(std::ssize(*order), listed);
            ASSERT_EQ(std::ssize(std::set(order->begin(), order->end())), listed);
            // In a circle the descent must stop by itself and find fewer than all 40 records.
            ASSERT_LT(std::ssize(family.GetDescendants(recNum)), records);
            // The step is taken back from the entries of the last good state, in the index and in
            // the family alike, since the next step compares both with them.
            index = SortedIndex(entries);
            family.SetParent(recNum, entries[recNum].parent);
            continue;
        }
        entries = next;
        ASSERT_EQ(*index.GetOrder(), expected) << step;
        // Checking each third place keeps the test quick.
        for (int place = 0; place < std::ssize(expected); place += 3) {
            ASSERT_EQ(index.GetPlace(expected[place]), place);
            const auto first = expected.begin() + place + 1;
            // What lies below a record fills the CountParts places right after it. Family promises
            // no order, so the two are compared as sets of the same records.
            ASSERT_TRUE(std::ranges::is_permutation(
                family.GetDescendants(expected[place]),
                std::span(first, first + index.CountParts(expected[place]))));
        }
    }
    // The limits show that both branches had real work: more than 100 steps did damage and more
    // than 1000 did not.
    EXPECT_GT(damaged, 100);
    EXPECT_LT(damaged, 2000);
}

TEST(Orders, NamesAreFoundAfterAnyChanges) {
    std::mt19937 random(7);
    const auto pick = [&](int choices) { return static_cast<int>(random() % choices); };
    const auto pickName = [&] { return std::string(1, 'a' + pick(8)); };
    Entries entries(1);
    NameIndex index(entries);
    for (int step = 0; step < 3000; ++step) {
        // The list grows meanwhile.
        const int recNum = 1 + pick(1 + step / 20);
        if (recNum >= std::ssize(entries)) entries.resize(recNum + 1);
        entries[recNum] = {pickName(), pick(5), pick(6) > 0};
        index.Change(recNum, entries[recNum]);
        // From time to time the index is built afresh, so that later changes also run on one built
        // from a full list and not only on one grown step by step.
        if (step % 1000 == 999) index = NameIndex(entries);

        const SortedIndex::Entry sought{pickName(), pick(5), true};
        // The slow search gives the size of the list when nothing matches, and the remainder turns
        // that into 0, the answer of Find for nothing found. Entry 0 is not listed and so can't
        // match.
        const auto findFrom = [&](int first) {
            return (std::find(entries.begin() + first, entries.end(), sought) - entries.begin()) %
                   std::ssize(entries);
        };
        const int first = index.Find(sought.key, sought.parent, 0);
        ASSERT_EQ(first, findFrom(1)) << step;
        // The last argument is the record after which to go on. If the first search found nothing,
        // first is 0 and this one simply starts over.
        ASSERT_EQ(index.Find(sought.key, sought.parent, first), findFrom(first + 1)) << step;
    }
}

// In a damaged file. Looking up from each part to the top would take minutes.
TEST(Orders, FollowAChangeAtTheTopOfALongChain) {
    constexpr int records = 100'000;
    Entries entries(records + 1);
    // Record 1 is at the top and each other record lies below the one before it, which makes a
    // single chain of 100,000 levels.
    for (int recNum = 1; recNum <= records; ++recNum) entries[recNum] = {"a", recNum - 1, true};
    SortedIndex index(entries);
    EXPECT_TRUE(index.Change(1, {"b", 0, true}));
    // The new key changes no place, as the top has just one record. Places count from 0, so the
    // last record is at 99,999.
    EXPECT_EQ(index.GetPlace(records), records - 1);
}

TEST(Orders, KeysSortAsWhatTheyHold) {
    const auto key = [](int number, const char* text, int last = 0) {
        return std::move(SortKey().Add(number).Add(text).Add(last)).GetBytes();
    };
    // Keys compare byte by byte. Negative numbers must come before 0, and 200 before 256, which
    // the plain bytes of a little-endian number would reverse. The text outweighs the number added
    // after it: "a" with 1 << 30 still comes before "A b".
    const std::string rising[] = {key(-300, "z"), key(-1, "z"), key(0, "a", 1 << 30),
                                  key(0, "A b"),  key(0, "b"),  key(0, "\xC9"),
                                  key(200, ""),   key(256, "")};
    // The search looks for a neighbour that is greater or equal, so reaching the end proves that
    // the keys rise strictly.
    EXPECT_EQ(std::ranges::adjacent_find(rising, std::greater_equal()), std::end(rising));
    EXPECT_EQ(key(0, "CAF\xC9"), key(0, "caf\xE9"));

    // Accents count only where the letters are otherwise the same: Zürich follows Zurich but still
    // comes before "Zurich 2".
    const char* const names[] = {"eli",  "\xC9lodie", "elodie a",  "etta",    "\xD6zturk",
                                 "ozzy", "Zurich",    "Z\xFCrich", "Zurich 2"};
    const auto isBefore = [&](const char* a, const char* b) { return key(0, a) < key(0, b); };
    EXPECT_TRUE(std::ranges::is_sorted(names, isBefore));
    // StrCompare has to agree with the keys, or lists sorted by one and searched by the other
    // would fall apart.
    EXPECT_TRUE(std::ranges::is_sorted(
        names, [](const char* a, const char* b) { return StrCompare(a, b) < 0; }));
    // The check for sorted names would also pass if these two had equal keys, so their difference
    // is tested by itself.
    EXPECT_NE(key(0, "Zurich"), key(0, "Z\xFCrich"));
}

class OrderTest : public ListTest {};

TEST_F(OrderTest, PartsFollowTheirWholeWhoeverChangesIt) {
    const auto add = [](const char* name, int parent) {
        CClass added(0, featurePlain);
        added.SetName(name, CBFunctor0());
        added.SetParent(CClass(parent, featurePlain), CBFunctor0());
        EXPECT_EQ(added.Save(), Result::ok);
        return added.GetRecNum();
    };
    const int a = add("a", 0), b = add("B", 0), x = add("x", a), y = add("y", x);
    EdListTag* list = GetProjListPtr();
    EXPECT_EQ(Names(list), "a x y B");
    {
        // The transaction is left without a commit, so the end of the block rolls the rename back.
        // The order must follow both ways: a moves behind B with its parts, then returns.
        const DBMgr::DMTransactionHelper abandoned;
        CClass renamed(a, featurePlain);
        renamed.SetName("c", CBFunctor0());
        ASSERT_EQ(renamed.Save(), Result::ok);
        EXPECT_EQ(Names(list), "B c x y");
    }
    EXPECT_EQ(Names(list), "a x y B");
    // The count takes in all levels: x lies directly below a, and y below x.
    EXPECT_EQ(CClass(a, featurePlain).GetChildCount(), 2);
    // Positions in the list count from 1, unlike the places of SortedIndex.
    EXPECT_EQ(CClass(b, featurePlain).GetIndexPosition(), 4);
    const CClass deep(y, featurePlain), last(b, featurePlain);
    // ProjViewCompare goes by the place in the list, where y stands before B because it belongs to
    // a. ProjCompare puts y after B, as their own names do.
    EXPECT_LT(ProjViewCompare(&deep, &last), 0);
    EXPECT_GT(ProjCompare(&deep, &last), 0);

    // Another user's changes may arrive in an order in which they form a circle for a moment.
    OtherUser ben(path);
    // Record 3 is x. After the first update a lies below x while x still lies below a, and the
    // second brings x to the top. The change numbers rise in that order, so the refresh meets the
    // circle first.
    ASSERT_OK(ben.database->Execute(
        "UPDATE classes SET parent = 3, sub_level = 1, change = 1000001 WHERE name = 'a';"
        "UPDATE classes SET parent = 0, sub_level = 0, change = 1000002 WHERE name = 'x'"));
    ASSERT_TRUE(RefreshUnderLock(*list));
    EXPECT_EQ(Names(list), "B x a y");
    // A colon parts the levels of a full name, and case is ignored.
    EXPECT_EQ(EdListStringToItem(list, "X:A", 0, searchExact), a);
}

TEST_F(OrderTest, ALoopMayDeleteWhatItFinds) {
    for (const char* name : {"a", "b", "c", "d"}) Add(name);
    // The loop keeps to the order it began with while the deletions change the list, so it reaches
    // all four records.
    for (const int recNum : *GetShipListPtr()->GetIndex()) {
        EXPECT_TRUE(CShip(recNum, featurePlain).DeleteElement());
    }
    EXPECT_EQ(Names(GetShipListPtr()), "");
}

}  // namespace
