/*
 * Checks sites, the bins that lie one level below them, and the item sites that join an item to a
 * site. The fixture adds two sites, and its helpers add bins, items and item sites and answer
 * their record numbers. The tests change elements through objects loaded by such a number and then
 * ask a second object, often after Reopen, so that the answer comes from what was stored. Refusals
 * are told apart by their result code, and some are expected from a setter while others come only
 * with Save.
 */
#include "lists/items/el_citem.h"
#include "lists/sites/el_citem_site.h"
#include "lists/sites/el_csite.h"
#include "platform/entrymill/transactions.h"
#include "tests/lists/lists.h"

using namespace OvEnumerations;

namespace {

BalType Quantity(std::int64_t whole) { return QntyCreate(BalType::positive, whole, 0); }

// In a struct these using-declarations are public, so a test can give a site a special kind
// directly.
struct SpecialSite : CSite {
    using CSite::CSite;
    using CSite::InternalSetSpecial;
};

}  // namespace

class SiteTest : public ListTest {
  protected:
    // The initializers of shop and van below run before this body, so both sites are added before
    // the preference is set.
    SiteTest() { PrefGetPrefHandleRef()->SetRSB(true); }

    // Each call builds another object, so unsaved changes held by one that a test is editing don't
    // show in it.
    static CSite Get(int recNum) { return CSite(recNum, featurePlain); }
    // Record number 0 starts a new element, and its real number is read after Save. A failed step
    // is only noted, because the ASSERT macros can't be used in a function that returns a value.
    static int AddBin(int parent, const char* name) {
        CSite bin(0, featurePlain);
        bin.SetName(name);
        EXPECT_EQ(bin.SetParent(Get(parent)), Result::ok);
        EXPECT_EQ(bin.Save(), Result::ok);
        return bin.GetRecNum();
    }
    static int AddItem(const char* name) {
        CItem item(0, featurePlain);
        item.SetName(name);
        EXPECT_TRUE(item.WriteToDisk());
        return item.GetRecNum();
    }
    // Expects that the pair has no item site yet, so call it once for each item and site.
    // CreateItemSiteFromIDs hands over an object that the caller must delete.
    static int AddItemSite(int item, int site) {
        const std::unique_ptr<CItemSite> itemSite(CreateItemSiteFromIDs(item, site));
        EXPECT_TRUE(itemSite->IsNew());
        itemSite->SetItemId(item);
        itemSite->SetSiteId(site);
        EXPECT_EQ(itemSite->Save(), Result::ok);
        return itemSite->GetRecNum();
    }

    const int shop = Add<CSite>("Shop");
    const int van = Add<CSite>("Van");
};

TEST_F(SiteTest, SaysThatItHasBinsWhenTheListHidesThem) {
    AddBin(shop, "Rack");
    // Hiding the bins doesn't remove them, so the site must still refuse to be deleted and name
    // them as the reason.
    PrefGetPrefHandleRef()->SetRSB(false);
    EXPECT_FALSE(Get(shop).DeleteElement());
    EXPECT_NE(CSite::LastFailure().find("has bins"), std::string::npos) << CSite::LastFailure();
}

TEST_F(SiteTest, KeepsItsAddressAsLines) {
    {
        CSite site(shop, featureSeparateEdit);
        ASSERT_EQ(site.SetWholeShipAddress("1 Main St\r\n\r\nReno, NV 89501"), Result::ok);
        // Six lines are too many, however short they are. The refusal must leave the address set
        // before in place, which the merged text below shows.
        EXPECT_EQ(site.SetWholeShipAddress("1\r\n2\r\n3\r\n4\r\n5\r\n6"), ListResult::textTooLong);
        // The line index has to stay below addressLines.
        EXPECT_EQ(site.SetShipAddr(addressLines, "more"), Result::invalidArgument);
        // A contact that is too long is accepted and cut: of these 50 characters 41 come back
        // after Reopen.
        EXPECT_EQ(site.SetContact(std::string(50, 'c')), Result::ok);
        ASSERT_EQ(site.Save(), Result::ok);
    }
    Reopen();
    const CSite site(shop, featurePlain);
    char text[sizeof(AddressBlock)];
    site.MergeAddress(text);
    // Line breaks and the blank line between the two parts shrink to one space.
    EXPECT_STREQ(text, "1 Main St Reno, NV 89501");
    EXPECT_EQ(site.GetContact(text), std::string(41, 'c'));
    AddressDetailType details;
    EXPECT_TRUE(site.ParseAddr(&details, true));
    EXPECT_STREQ(details.city, "Reno");
    EXPECT_FALSE(site.HasDiskData());
    EXPECT_STREQ(Get(van).GetWholeShipAddress().c_str(), "");
}

TEST_F(SiteTest, SpecialSitesKeepTheirNames) {
    for (const auto& [kind, code] : {std::pair{SPECIAL_SITE_DROP_SHIP, Result::ok},
                                     {SPECIAL_SITE_DEFAULT, SiteResult::defaultSiteRenamed},
                                     {SPECIAL_SITE_BIN, SiteResult::specialBinRenamed}}) {
        SpecialSite special(shop, featurePlain);
        special.InternalSetSpecial(kind);
        ASSERT_TRUE(special.WriteToDisk());
        CSite site(shop, featureSeparateEdit);
        EXPECT_TRUE(site.IsSpecial(kind));
        // The name that a site already has is no renaming and passes for each kind, but a change
        // of case alone counts as one. Nothing is saved here, so the site is still called Shop at
        // the end.
        EXPECT_EQ(site.SetName("Shop"), Result::ok);
        EXPECT_EQ(site.SetName("SHOP"), code);
    }
    {
        // The same call has to succeed once this object is gone, so the failed attempt may leave
        // nothing behind that hinders it.
        const FailingCommits failing;
        EXPECT_FALSE(Get(van).SetIsDefaultSite());
    }
    EXPECT_TRUE(Get(van).SetIsDefaultSite());
    Reopen();
    char text[42];
    EXPECT_STREQ(Get(van).BuildSiteString(text), "Van (default)");
    EXPECT_STREQ(Get(shop).BuildSiteString(text), "Shop");
}

TEST_F(SiteTest, BinsLieOneLevelDownAndOutlastThePreference) {
    const int shelf = AddBin(shop, "Shelf");
    AddBin(van, "Shelf");
    // Unlike AddBin it expects nothing itself and passes over the result of SetParent, so that the
    // answer is the verdict of Save.
    const auto saveBelow = [&](int parent, const char* name) {
        CSite bin(0, featurePlain);
        bin.SetName(name);
        bin.SetParent(Get(parent));
        return bin.Save();
    };
    // A name has to be unique only below its parent, regardless of case: the other Shelf below van
    // was accepted.
    EXPECT_EQ(saveBelow(shop, "shelf"), ListResult::nameExists);
    EXPECT_EQ(saveBelow(shelf, "Box"), SiteResult::tooDeep);
    {
        CSite site(shop, featureSeparateEdit);
        // Shop would lie below its own bin. Save finds the circle, and the same object can be
        // saved once it is no longer a subsite.
        site.SetParent(Get(shelf));
        EXPECT_EQ(site.Save(), SiteResult::parentIsBelow);
        site.SetIsSubSite(false);
        EXPECT_EQ(site.Save(), Result::ok);
        EXPECT_FALSE(Get(shop).HasAParent());
    }

    PrefGetPrefHandleRef()->SetRSB(false);
    // Without the preference even the first level is closed to new bins, while those that exist
    // keep their parent and their place behind it.
    EXPECT_EQ(saveBelow(shop, "Box"), SiteResult::tooDeep);
    Reopen();
    EXPECT_EQ(LastMessage(), "");
    EXPECT_EQ(Names(GetSiteListPtr()), "Shop Shelf Van Shelf");
    EXPECT_EQ(Get(shelf).GetParent().GetRecNum(), shop);
}

TEST_F(SiteTest, WhatIsInUseStaysInItsPlace) {
    const int shelf = AddBin(shop, "Shelf"), drawer = AddBin(shop, "Drawer"),
              unused = AddBin(shop, "Unused");
    CItemSite itemSite(AddItemSite(AddItem("Bolt"), shop), featurePlain);
    ASSERT_EQ(itemSite.SetDefaultSalesBinId(shelf), Result::ok);
    ASSERT_EQ(itemSite.Save(), Result::ok);
    // Having bins and an item site doesn't make a site used; the transaction line below does.
    EXPECT_FALSE(Get(shop).InUse(false));
    // Both changes are accepted while drawer is still unused and saved after a line has named it.
    // The check in the setters comes too early for that, so Save has to check again.
    CSite moved(drawer, featureSeparateEdit), freed(drawer, featurePlain);
    ASSERT_EQ(moved.SetParent(Get(van)), Result::ok);
    ASSERT_EQ(freed.SetIsSubSite(false), Result::ok);

    MasterType master;
    ASSERT_OK(master.Save());
    TargType line;
    line.SetMaster(master);
    line.SetSite(Get(shop));
    line.SetBin(Get(drawer));
    ASSERT_OK(line.Save());
    EXPECT_EQ(moved.Save(), SiteResult::movedWhileInUse);
    EXPECT_EQ(freed.Save(), SiteResult::movedWhileInUse);
    ASSERT_EQ(moved.SetParent(Get(shop)), Result::ok);
    EXPECT_EQ(moved.Save(), Result::ok);

    for (const auto& [used, words] :
         {std::pair{shop, "transactions"}, {drawer, "transactions"}, {shelf, "default bin"}}) {
        CSite site(used, featureSeparateEdit);
        EXPECT_EQ(site.SetParent(Get(van)), SiteResult::movedWhileInUse);
        EXPECT_EQ(site.SetIsSubSite(!site.GetIsSubSite()), SiteResult::movedWhileInUse);
        // Setting the parent that it already has moves nothing and is allowed even in use.
        EXPECT_EQ(site.SetParent(Get(site.GetParent().GetRecNum())), Result::ok);
        EXPECT_TRUE(site.InUse(true));
        EXPECT_NE(LastMessage().find(words), std::string::npos) << LastMessage();
    }
    // A bin that nothing uses may make the same move, so the refusals above come from the use.
    EXPECT_EQ(CSite(unused, featureSeparateEdit).SetParent(Get(van)), Result::ok);
}

TEST_F(SiteTest, AnExternalIdentifierBelongsToOneElement) {
    const std::string ident(64, '7');
    CSite first(shop, featurePlain), second(van, featurePlain);
    ASSERT_EQ(first.SetExternalIdent(ident), Result::ok);
    ASSERT_EQ(first.InternalSetListIdent(), Result::ok);
    ASSERT_EQ(first.Save(), Result::ok);
    EXPECT_EQ(std::strlen(static_cast<SiteType*>(first.GetDiskDataPtr())->listIdent), 36u);
    EXPECT_EQ(Get(shop).GetExternalIdent(), ident);
    // An element doesn't collide with its own identifier.
    EXPECT_EQ(first.SetExternalIdent(ident), Result::ok);
    EXPECT_EQ(second.SetExternalIdent(ident), ListResult::externalIdentExists);
    // Quotes have to be taken as plain characters. Pasted into a query, they could make its
    // condition hold for other elements too, and the identifier would seem taken.
    EXPECT_EQ(second.SetExternalIdent("' OR ''='"), Result::ok);
    EXPECT_EQ(first.SetExternalIdent(""), Result::ok);
}

TEST_F(SiteTest, ItemSitesAreFoundByItemAndSite) {
    // Adds sites until the record number has two digits. Names of item sites begin with the site's
    // number, so this shows whether a lookup by site compares the whole number.
    int twelfth = van;
    while (twelfth < 12) twelfth = Add<CSite>(std::to_string(twelfth).c_str());
    const int bolt = AddItem("Bolt"), nut = AddItem("Nut");
    const std::unordered_map<int, int> atShop{{nut, AddItemSite(nut, shop)},
                                              {bolt, AddItemSite(bolt, shop)}},
        atTwelfth{{bolt, AddItemSite(bolt, twelfth)}};
    Reopen();
    for (const auto& [site, expected] :
         {std::pair{shop, atShop}, {twelfth, atTwelfth}, {van, {}}}) {
        std::unordered_map<int, int> found;
        GetItemSiteIDsBySite(site, found);
        EXPECT_EQ(found, expected) << site;
    }
    // The pair exists, so this is the stored item site, and saving it below moves it instead of
    // adding another.
    const std::unique_ptr<CItemSite> itemSite(CreateItemSiteFromIDs(bolt, twelfth));
    EXPECT_EQ(itemSite->GetName(), "12-" + std::to_string(bolt));
    // GetItem gives the object away; the temporary pointer keeps it alive until the names are
    // compared.
    EXPECT_STREQ(std::unique_ptr<CItem>(itemSite->GetItem())->GetName(), "Bolt");

    itemSite->SetSiteId(shop);
    // Shop already has an item site for the bolt, and the name is made of site and item.
    EXPECT_EQ(itemSite->Save(), ListResult::nameExists);
    itemSite->SetSiteId(van);
    ASSERT_EQ(itemSite->Save(), Result::ok);
    EXPECT_EQ(GetItemSiteIDByItemAndSite(bolt, van), itemSite->GetRecNum());
    EXPECT_EQ(GetItemSiteIDByItemAndSite(bolt, twelfth), 0);
}

TEST_F(SiteTest, AnItemSiteNeedsAnItemAndTakesOnlyItsOwnBins) {
    CItemSite itemSite(newRecNum, featurePlain);
    EXPECT_EQ(itemSite.Validate(nullptr, nullptr), ListResult::nameEmpty);
    EXPECT_EQ(itemSite.SetItemId(0), ItemSiteResult::invalidItem);
    EXPECT_EQ(itemSite.SetSiteId(newRecNum), ItemSiteResult::invalidSite);
    EXPECT_EQ(itemSite.GetItem(), nullptr);
    itemSite.SetSiteId(shop);
    // A bin is judged against the site set just before, so the site has to come first.
    EXPECT_EQ(itemSite.SetDefaultPurchaseBinId(AddBin(van, "Rack")), ItemSiteResult::invalidSite);
    EXPECT_EQ(itemSite.SetDefaultPurchaseBinId(AddBin(shop, "Shelf")), Result::ok);
    EXPECT_EQ(itemSite.SetDefaultPurchaseBinId(0), Result::ok);

    // The failed check must be announced before the call that causes it, by the text of its
    // condition.
    failedChecks.Expect("IsSiteIDValid(siteId) && IsItemIDValid(itemId)");
    EXPECT_EQ(CreateItemSiteFromIDs(0, shop), nullptr);
}

TEST_F(SiteTest, EditingAnItemSiteLeavesTheQuantitiesThatCameMeanwhile) {
    const int recNum = AddItemSite(AddItem("Bolt"), shop);
    {
        // Both are loaded before either writes, so edited still holds the old quantity on hand
        // when it saves. It may write its reorder level but not that quantity, or the 7 posted
        // meanwhile would be lost.
        CItemSite edited(recNum, featureSeparateEdit), posted(recNum, featurePlain);
        ASSERT_TRUE(edited.AcquireLocks4BothItemSiteElementAndList(nullptr));
        edited.SetReorderLevel(Quantity(10));
        posted.SetQntyOnHand(BalCreate(BalType::positive, 7, 0));
        EXPECT_TRUE(posted.WriteToDisk(writeInternalFields));
        EXPECT_EQ(edited.Save(), Result::ok);
        edited.ReleaseLocks4BothItemSiteElementAndList();
    }
    Reopen();
    const CItemSite itemSite(recNum, featurePlain);
    EXPECT_EQ(BalPickyCompare(itemSite.GetQntyOnHand(), Quantity(7)), 0);
    EXPECT_EQ(itemSite.GetReorderLevel(), Quantity(10));
    EXPECT_EQ(itemSite.GetQntyOnSalesOrder().flags, ItemSiteType::blankQuantity.flags);
    EXPECT_EQ(itemSite.GetAssemblyBuildPoint().flags, refBalEmptyQty.flags);
}
