/*
 * Checks that quantities by item and site agree with the booked lines, whether they come from the
 * cache, from stored item sites or from a query. Most tests book stock with Book, then compare Ask
 * or OnHand with sums worked out by hand. EitherWayTest runs its tests once with the cache off and
 * once with it on and expects the same numbers, so a difference between the two paths shows up as
 * a failure. The remaining tests set the cache themselves where it matters, because they are about
 * when it may answer, what happens when queries fail, and how item sites are rebuilt and listed.
 */
#include "lists/sites/sitequeries.h"
#include "platform/filewarden/read_transaction.h"
#include "platform/rollbook/elf_list.h"
#include "platform/rollbook/session.h"
#include "tests/stock/site_stock.h"

using Mgr = CItemSiteDataMgr;

class SiteQuantityTest : public SiteStockTest {
  protected:
    using Pairs = std::map<std::pair<int, int>, int>;

    // What is on hand, by item and site.
    static Pairs Ask(const std::vector<int>& items, const std::vector<int>& sites, DateType32 date,
                     bool addsUp = false, bool byBin = false) {
        // The map starts with an entry under key 1, which the call has to clear; if it stayed, it
        // would turn up as an extra pair in the result. Only the quantity on hand is requested, so
        // the one on sales orders must stay blank and not become 0.
        Mgr::ItemSiteMap found{{1, {}}};
        EXPECT_OK(
            Mgr::GetItemSitesInfo({.bQntyOnHand = true}, items, sites, date, found, addsUp, byBin));
        Pairs pairs;
        for (const auto& [key, there] : found) {
            std::pair<int, int> pair;
            Mgr::GetIdsFromItemSiteKey(key, pair.first, pair.second);
            pairs[pair] = Whole(there.qntyOnHand);
            EXPECT_TRUE(there.qntyOnSalesOrder.IsBlank());
        }
        return pairs;
    }
    // Takes away a table that queries over the lines need, so they fail outright instead of
    // finding no rows.
    static void BreakLines() { EXPECT_OK(Db().Execute("ALTER TABLE transactions RENAME TO gone")); }

    const int b = bolt.GetRecNum(), n = nut.GetRecNum();
};

// With the cache off, and on.
class EitherWayTest : public SiteQuantityTest, public testing::WithParamInterface<const char*> {
  protected:
    // The parameter can be read in the constructor, and the base has built its stock by then, so
    // the cache is switched before the body of the test books its first line.
    EitherWayTest() { SwitchCache(GetParam()); }
};
INSTANTIATE_TEST_SUITE_P(Cache, EitherWayTest, testing::Values("0", "1"));

// Shelf counts towards its site, so Shop has 10 + 2 = 12 on hand. Sales order and build lines are
// booked as negative numbers but reported as positive ones: -4 gives 4, and -5 gives 5 required.
// With 7 in Van, both sites add up to the 19 stored on the item.
TEST_P(EitherWayTest, EachQuantityFollowsTheLines) {
    const int shelf = AddBin(shop, "Shelf");
    Book(bolt, {.quantity = 10, .site = shop, .bin = shelf});
    Book(bolt, {.quantity = 2, .site = shop});
    Book(bolt, {TVIEW_PURCHORD, 3, shop});
    Book(bolt, {TVIEW_SALESORDER, -4, shop});
    Book(bolt, {.view = TVIEW_BUILDASSEMBLY, .quantity = -5, .site = shop, .isPending = true});
    Book(bolt, {.view = TVIEW_BUILDASSEMBLY, .quantity = 6, .site = shop, .isPending = true});
    TargType line = Line(Book(bolt, {.quantity = 7, .site = van}));
    EXPECT_EQ(Mgr::ItemSiteCacheEnabled(), *GetParam() == '1');
    EXPECT_EQ(OnHand(bolt, shelf), 10);
    EXPECT_EQ(OnHand(bolt, shop) + OnHand(bolt, van), Whole(Stored(bolt).GetQtyOnHand()));
    for (const bool addsUp : {false, true}) {
        Mgr::ItemSiteMap found;
        ASSERT_OK(Mgr::GetItemSitesInfo(everyQuantity, {b}, {shop}, endOfHistory, found, addsUp));
        const ItemSiteDataType there = found.at(Mgr::GetItemSiteKeyFromIds(b, shop));
        EXPECT_EQ(
            (std::array{Whole(there.qntyOnHand), Whole(there.qntyOnPurchaseOrder),
                        Whole(there.qntyOnSalesOrder), Whole(there.qntyRequiredByPendingBuildTxns),
                        Whole(there.qntyToBeBuiltByPendingBuildTxns)}),
            (std::array{12, 3, 4, 5, 6}));
    }

    // Moving the line takes its 7 out of Van and into Shop, 12 + 7 = 19. The booking of 100 fails
    // at the commit and returns 0, and its quantity must remain neither in the cache nor in the
    // file.
    line.SetSite(Site(shop));
    ASSERT_NE(line.Write(), 0);
    EXPECT_EQ(OnHand(bolt, van), 0);
    EXPECT_EQ(OnHand(bolt, shop), 19);
    {
        const FailingCommits failing;
        EXPECT_EQ(Book(bolt, {.quantity = 100, .site = shop}), 0);
    }
    EXPECT_EQ(OnHand(bolt, shop), 19);
    Reopen();
    EXPECT_EQ(OnHand(bolt, shop), 19);
}

TEST_P(EitherWayTest, AnswersForTodayAndForEarlierDays) {
    const DateType32 first{1, 3, 2026}, between{14, 6, 2026}, last{15, 6, 2026};
    const int shelf = AddBin(shop, "Shelf");
    Book(bolt, {.quantity = 1, .site = shop, .bin = shelf, .date = first});
    Book(bolt, {.quantity = 2, .site = shop, .date = first});
    Book(bolt, {.quantity = 4, .date = first});
    Book(bolt, {.quantity = 8, .site = van, .date = last});
    Book(nut, {.quantity = 16, .site = shop, .date = first});

    EXPECT_EQ(Ask({b}, {shop}, {28, 2, 2026}), Pairs());
    // Van's 8 come a day later, so Van has no entry at all rather than one with 0. Shop has 1 + 2
    // = 3, since the bin is counted in its site unless byBin is set.
    EXPECT_EQ(Ask({b}, {shop, van}, between), (Pairs{{{b, shop}, 3}}));
    EXPECT_EQ(Ask({b, n}, {0}, between), (Pairs{{{b, 0}, 4}}));
    // For the earlier day, site 0 stands for the 4 bolts booked without a site, and empty lists
    // mean no restriction.
    EXPECT_EQ(Ask({}, {}, between), (Pairs{{{b, 0}, 4}, {{b, shop}, 3}, {{n, shop}, 16}}));
    EXPECT_EQ(Ask({b}, {shelf}, between, false, true), (Pairs{{{b, shelf}, 1}}));

    // On the last day the result can hold more than was asked for: the nuts in Shop come along
    // unless addsUp is set. Callers therefore have to look up their own key instead of taking the
    // first entry.
    EXPECT_EQ(Ask({b}, {shop}, last), (Pairs{{{b, shop}, 3}, {{n, shop}, 16}}));
    EXPECT_EQ(Ask({b}, {shop}, last, true), (Pairs{{{b, shop}, 3}}));
    // With items but no sites given, the entry under site 0 is the total over all places, 1 + 2 +
    // 4 + 8 = 15. The unknown item 999 is left out without an error.
    EXPECT_EQ(Ask({b, 999}, {}, last), (Pairs{{{b, 0}, 15}}));
    EXPECT_EQ(Ask({b, n}, {van, shelf, 999}, last), (Pairs{{{b, van}, 8}, {{b, shelf}, 1}}));

    // No quantity is requested, so the call succeeds without touching the map, and even the entry
    // put in beforehand is still there.
    Mgr::ItemSiteMap untouched{{1, {}}};
    EXPECT_OK(Mgr::GetItemSitesInfo({}, {b}, {shop}, last, untouched));
    EXPECT_EQ(untouched.size(), 1u);
}

// Merging nuts into bolts turns 1 + 2 into 3 bolts in Shop and leaves 4 in Van under the bolt's
// number, with no entry left for nuts.
TEST_P(EitherWayTest, MergedItemsAndSitesStillAddUp) {
    Book(bolt, {.quantity = 1, .site = shop});
    Book(nut, {.quantity = 2, .site = shop});
    const int moved = Book(nut, {.quantity = 4, .site = van});
    ASSERT_EQ(Merge(nut, bolt), Result::ok) << CItem::LastFailure();
    EXPECT_EQ(Ask({b, n}, {shop, van}, endOfHistory), (Pairs{{{b, shop}, 3}, {{b, van}, 4}}));

    const CItem pin = AddItem("Pin", ITEM_INVENTORY);
    CItemSite pinInVan(newRecNum, featurePlain);
    pinInVan.SetItemId(pin.GetRecNum());
    pinInVan.SetSiteId(van);
    pinInVan.SetReorderLevel(Units(9));
    ASSERT_EQ(pinInVan.Save(), Result::ok);
    // The line and the item sites change in one transaction, so the stored quantities and the
    // lines can't drift apart halfway. Shop then has 3 + 4 = 7 bolts. The pin has no stock, but
    // its reorder level of 9 must move to Shop with its item site.
    DBMgr::DMTransactionHelper transaction;
    TargType line = Line(moved);
    line.SetSite(Site(shop));
    ASSERT_NE(line.Write(), 0);
    ASSERT_OK(CItemSite::MergeSiteAcrossItems(Site(van), Site(shop)));
    ASSERT_OK(transaction.Commit());
    EXPECT_EQ(Ask({b}, {shop, van}, endOfHistory), (Pairs{{{b, shop}, 7}}));
    EXPECT_EQ(Whole(At(pin, shop).GetReorderLevel()), 9);
}

// The receipt adds 5. The bill of 5 goes to the supplies account and adds nothing, while the bill
// of 3 goes to the bolt's inventory account and does, so the stock is 8. The preference changes at
// the end of a pass, so the second pass repeats the checks with it switched on.
TEST_P(EitherWayTest, ABillBringsInOnlyWhatItAddsToTheStock) {
    Book(bolt, {TVIEW_ITEMRECEIPT, 5, shop});
    Book(bolt, {.view = TVIEW_BILL, .quantity = 5, .site = shop, .account = supplies});
    Book(bolt, {.view = TVIEW_BILL, .quantity = 3, .site = shop, .account = bolt.GetInvAccnt()});
    for (const bool on : {true, false}) {
        EXPECT_EQ(Ask({b}, {shop}, endOfHistory, true), (Pairs{{{b, shop}, 8}}));
        EXPECT_EQ(OnHand(bolt, shop), 8);
        EXPECT_EQ(Whole(Stored(bolt).GetQtyOnHand()), 8);
        ASSERT_OK(PrefsChange([=](PrefsTag& prefs) { prefs.SetEnhancedInventoryReceiving(on); }));
    }
}

TEST_F(SiteQuantityTest, TheCacheGivesWayToWhatItHasNotSeen) {
    Book(bolt, {.quantity = 5, .site = van});
    Prefer([](PrefsTag& preferences) { preferences.SetMultiSite(false); });
    SwitchCache("1");
    Prefer([](PrefsTag& preferences) { preferences.SetMultiSite(true); });
    EXPECT_EQ(OnHand(bolt, van), 5);

    Mgr::Refresh();
    // The other user writes through a separate connection. Both the line quantities and the stored
    // on_hand are doubled, so 2 * 5 = 10 is right from either source, and a 5 would mean that the
    // cache kept its old number after the refresh.
    ASSERT_OK(OtherUser(path).database->Execute(
        "UPDATE transaction_lines SET quantity = 2 * quantity;"
        "UPDATE item_sites SET on_hand = 2 * on_hand, change = change + 1"));
    EdListRefreshLists();
    EXPECT_EQ(OnHand(bolt, van), 10);
}

TEST_F(SiteQuantityTest, TheCacheAnswersOnlyWhileItIsOnAndBelongsToTheOpenFile) {
    Book(bolt, {.quantity = 5, .site = van});
    for (const char* off : {"2", "-1"}) {
        SwitchCache(off);
        EXPECT_FALSE(Mgr::ItemSiteCacheEnabled() || Mgr::ItemSiteExists(b, van));
    }
    SwitchCache("1");
    // A pair that the cache doesn't know gives a blank quantity, not 0. Updating one quantity adds
    // the pair with just that number, so its stock on hand is still blank afterwards.
    EXPECT_EQ(Mgr::GetQntyOnHand(b, shop).flags, ItemSiteType::blankQuantity.flags);
    Mgr::UpdateQntyOnSalesOrder(b, shop, Units(2));
    // The lines say 5, so the 7 put in here shows whether an answer came from the cache. It
    // survives a refresh with MultiSite off, but not the reopening of the file.
    Mgr::UpdateQntyOnHand(b, van, Units(7));
    EXPECT_EQ(Whole(Mgr::GetQntyOnSalesOrder(b, shop)), 2);
    EXPECT_TRUE(Mgr::GetQntyOnHand(b, shop).IsBlank());
    EXPECT_EQ(OnHand(bolt, van), 7);

    Prefer([](PrefsTag& preferences) { preferences.SetMultiSite(false); });
    Mgr::Refresh();
    EXPECT_EQ(OnHand(bolt, van), 7);
    Reopen();
    EXPECT_FALSE(Mgr::ItemSiteCacheEnabled() || Mgr::ItemSiteExists(b, van));
}

// The cache is switched on only after the table is gone, so it can't be filled from the lines. The
// answer has to stay 5, since a failed query taken for an empty one would give 0. Where the lines
// are the only source, the failure is passed on.
TEST_F(SiteQuantityTest, AFailedQueryIsNotTakenForNoStock) {
    Book(bolt, {.quantity = 5, .site = van});
    BreakLines();
    SwitchCache("1");
    EXPECT_EQ(OnHand(bolt, van), 5);
    Mgr::ItemSiteMap found;
    EXPECT_TRUE(Mgr::GetItemSitesInfoFromComputedColumn(everyQuantity, {}, {}, endOfHistory, found)
                    .Failed());
    EXPECT_EQ(MoveAllItemsToDefaultSite(van), Result::fail);
}

TEST_F(SiteQuantityTest, TellsWhichSitesAndBinsAreUsed) {
    const int shelf = AddBin(shop, "Shelf");
    Book(bolt, {.quantity = 5, .site = shop, .bin = shelf});
    Book(bolt, {.quantity = 2, .site = shop});
    // The map only needs the sites to begin with; the call adds the used bin by itself. Van keeps
    // its false.
    std::map<int, bool> used{{shop, false}, {van, false}};
    ASSERT_TRUE(SiteQueries::GetUsedSitesList(used));
    EXPECT_EQ(used, (std::map<int, bool>{{shop, true}, {van, false}, {shelf, true}}));

    // Rows are appended after those already in the vector, hence 3 with the one put in first. Bin
    // 0 holds the 2 bolts that lie in Shop outside its bins.
    std::vector<ItemSiteInfoType> rows(1);
    GetItemSiteListForParentSiteInclNull(b, shop, rows);
    ASSERT_EQ(rows.size(), 3u);
    EXPECT_EQ(std::pair(rows[1].binId, Whole(rows[1].quantity)), std::pair(0, 2));
    EXPECT_EQ(std::pair(rows[2].binId, Whole(rows[2].quantity)), std::pair(shelf, 5));
}

// The stale item site claims 99 bolts while the lines say 5. The move must correct the quantity
// and keep the reorder level of 3, and it must make the item site for nuts that was deleted, with
// their 6. A failed commit is reported as notSaved.
TEST_F(SiteQuantityTest, MovingToTheDefaultSiteRewritesOnlyTheQuantities) {
    Book(bolt, {.quantity = 5, .site = shop});
    Book(nut, {.quantity = 6, .site = shop});
    Book(nut, {.quantity = 1, .site = van});
    ASSERT_OK(DeleteItemSitesForSite(Site(shop)));
    ASSERT_TRUE(At(nut, shop).IsNew());
    EXPECT_EQ(OnHand(nut, van), 1);
    CItemSite stale(newRecNum, featurePlain);
    stale.SetItemId(b);
    stale.SetSiteId(shop);
    stale.SetQntyOnHand(Units(99));
    stale.SetReorderLevel(Units(3));
    ASSERT_EQ(stale.Save(), Result::ok);
    {
        const FailingCommits failing;
        EXPECT_EQ(MoveAllItemsToDefaultSite(shop), ItemSiteResult::notSaved);
    }
    EXPECT_EQ(MoveAllItemsToDefaultSite(shop), Result::ok);
    Reopen();
    EXPECT_EQ(OnHand(bolt, shop), 5);
    EXPECT_EQ(Whole(At(bolt, shop).GetReorderLevel()), 3);
    EXPECT_EQ(OnHand(nut, shop), 6);

    // The call with site 0 trips an internal check, which has to be announced with exactly this
    // text beforehand.
    failedChecks.Expect("defaultSiteId != EL_EMPTY_ELEMENT && defaultSiteId != EL_NEW_ELEMENT");
    EXPECT_EQ(MoveAllItemsToDefaultSite(0), ItemSiteResult::noDefaultSite);
}

TEST_F(SiteQuantityTest, EachKindOfTransactionHasItsItems) {
    const int service = AddItem("Fitting").GetRecNum();
    const int payment = AddItem("Cash", ITEM_PAYMENT).GetRecNum();
    const std::pair<TViewType, std::vector<int>> cases[] = {
        {TVIEW_SITETRANSFER, {b, n}},
        {TVIEW_BINTRANSFER, {b, n, service}},
        {TVIEW_SALESORDER, {b, n, service}},
        {TVIEW_INVOICE, {b, n, service, payment}}};
    for (const auto& [view, items] : cases) {
        const std::unique_ptr<ElfListType> list(CreateInventoryItemElfList(view));
        // The list promises no order, so it is sorted first. The expected numbers ascend because
        // the items were added in that order.
        std::ranges::sort(list->m_elements);
        EXPECT_EQ(list->m_elements, items) << view;
    }
}

TEST_F(SiteQuantityTest, TheDictionaryHandsOutTheFieldsOfAnItemSite) {
    Book(bolt, {.quantity = 5, .site = van});
    CElComponent* fields = ElDictGetComponent(GetItemSiteListPtr());
    ASSERT_NE(fields, nullptr);
    // The dictionary is asked by the record number of the item site itself, not by item or site.
    // Field 11 joins both numbers into one key text.
    const int recNum = At(bolt, van).GetRecNum();
    EXPECT_EQ(fields->GetNumber(2, recNum), van);
    EXPECT_EQ(fields->GetText(4, recNum), "5");
    EXPECT_EQ(fields->GetLabel(4), "Quantity On Hand");
    EXPECT_EQ(fields->GetText(11, recNum), FormatItemSiteKey(b, van).c_str());
}

TEST_F(SiteQuantityTest, AReadTransactionKeepsTheFileAsItIs) {
    const auto countSites = [] {
        DBMgr::Statement count = DBMgr::Prepare("SELECT COUNT(*) FROM sites");
        return count.Next() ? count.GetInt(0) : -1;
    };
    const OtherUser ben(path);
    const auto empty = [&] {
        // With the timeout at 0 the other connection reports busy at once instead of waiting for
        // the reader to finish.
        return ben.database->Execute("PRAGMA busy_timeout = 0; DELETE FROM sites");
    };
    const std::int64_t before = countSites();
    {
        // The block ends the read transaction. Until then the deletion is held off and the count
        // stays the same; right after it the same statement goes through.
        const DBMgr::ReadTransaction reading;
        EXPECT_EQ(empty().GetCode(), DBMgr::busy);
        EXPECT_EQ(countSites(), before);
    }
    EXPECT_OK(empty());
    EXPECT_EQ(countSites(), 0);
}
