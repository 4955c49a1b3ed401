/*
 * Checks the site list from start to end: making special sites, merging, purging, moving, editing
 * on forms, and filling windows and pop-up lists. The tests share the stock that SiteStockTest
 * sets up, add sites, bins or bookings to it, run one operation, and read the outcome back from
 * list names, line sites or quantities on hand. Failures are provoked by a database trigger, a
 * renamed table or failing commits, and the checks after them look for half-done changes.
 * Preferences are set before the call that depends on them, and Reopen comes before a check where
 * the value must have reached the file.
 */
#include <filesystem>
#include <fstream>

#include "lists/sites/el_site.h"
#include "platform/basekit/configuration.h"
#include "platform/commandhub/constrictors.h"
#include "platform/extrapack/memorizable_filters.h"
#include "platform/hostframe/notifications.h"
#include "platform/rollbook/actions.h"
#include "platform/rollbook/list_window.h"
#include "platform/rollbook/moves.h"
#include "platform/rollbook/notification_switch.h"
#include "platform/rollbook/rare_messages.h"
#include "platform/toolbench/site_filters.h"
#include "tests/stock/site_stock.h"

using namespace SiteForm;

class SiteListTest : public SiteStockTest {
  protected:
    static void Set(void (PrefsTag::*flag)(bool), bool on) {
        Prefer([=](PrefsTag& preferences) { (preferences.*flag)(on); });
    }
    // Reads the line afresh from its record number, so the answer is what is stored and not what
    // an object in the test still holds. A failed read fails the test but doesn't stop it.
    static int SiteOf(int recNum) {
        TargType line;
        EXPECT_TRUE(line.Read(recNum));
        return line.GetSite().GetRecNum();
    }
    // Site 0 opens the form for a new site. The result is null when the edit is refused, so a test
    // that may go on must look at it before using the form.
    FormWinTag* Edit(int site) { return EdListDoEdit(sites, 0, site); }

    EdListTag* const sites = GetSiteListPtr();
};

// The two added sites take the plain name and the one with a single star, so the special site has
// to end up as "**Drop Ship". VerifyMandatorySitesExist returns true when a mandatory site was
// lacking, and creates it only if its argument is true; hence true on the first creating call and
// false on the next.
TEST_F(SiteListTest, SpecialSitesAreMadeOnceUnderANameThatIsFree) {
    Add<CSite>("Drop Ship");
    const int starred = Add<CSite>("*Drop Ship");
    Set(&PrefsTag::SetMultiSite, false);
    EXPECT_EQ(CSite::CreateSpecialDropSite(), Result::ok);
    EXPECT_FALSE(CSite::VerifyMandatorySitesExist(true));
    Set(&PrefsTag::SetMultiSite, true);
    EXPECT_FALSE(IsSiteDropShipSite(shop));
    EXPECT_TRUE(CSite::VerifyMandatorySitesExist(false));
    // starred is the record number given out last, so a file count equal to it shows that neither
    // the calls with MultiSite off nor the one that only looks has added a record.
    EXPECT_EQ(sites->GetFileCount(), starred);

    // The trigger makes the insert fail inside the database, which has to surface both as a result
    // code and as a message. It stays until it is dropped by its name, and the creation further
    // down would fail with it in place.
    Break("INSERT ON sites");
    EXPECT_EQ(CSite::CreateSpecialDropSite(), SiteResult::dropShipSiteNotCreated);
    EXPECT_TRUE(Said("couldn't be added")) << LastMessage();
    ASSERT_OK(Db().Execute("DROP TRIGGER broken"));

    struct : CNotify<CNotifyDataEdListElement> {
        void OnNotify(const CNotifyDataEdListElement*) override { ++told; }
        int told = 0;
    } listener;
    // The site is made without telling list listeners, so the count stays at 0. Notifications must
    // be on again afterwards, or later changes to lists would go unheard.
    EXPECT_TRUE(CSite::VerifyMandatorySitesExist(true));
    EXPECT_EQ(listener.told, 0);
    EXPECT_TRUE(EdListNotificationIsEnabled());
    EXPECT_FALSE(CSite::VerifyMandatorySitesExist(true));
    CSite found(featurePlain);
    ASSERT_EQ(found.FindSpecial(SPECIAL_SITE_DROP_SHIP, specialFind), CSite::specialSiteFound);
    EXPECT_STREQ(found.GetName(), "**Drop Ship");
    EXPECT_TRUE(IsSiteDropShipSite(found.GetRecNum()));

    Set(&PrefsTag::SetRSB, true);
    EXPECT_EQ(found.FindSpecialRSBForSite(Site(shop), specialFind), CSite::noSpecialSite);
    // The outer loop runs the same request twice: the first pass makes one special bin under each
    // of the two sites, the second must find those and make no more. Sublevel 1 and the parent
    // show that each bin hangs directly below its own site.
    for (const auto answer : {CSite::specialSiteMade, CSite::specialSiteFound}) {
        for (const int site : {shop, van}) {
            EXPECT_EQ(found.FindSpecialRSBForSite(Site(site), specialCreate), answer);
            EXPECT_EQ(found.GetParent().GetRecNum(), site);
            EXPECT_EQ(found.GetSubLevel(), 1);
        }
    }
    EXPECT_EQ(found.FindSpecialRSBForSite(Site(0), specialCreate), CSite::noSpecialSite);
}

// Van holds 3 bolts, 2 nuts and a line of a memorized transaction, and Shop holds 4 bolts. After
// the merge Shop must have 3 + 4 = 7 bolts and 2 nuts, and the memorized line must have moved too
// although it books no stock.
TEST_F(SiteListTest, AMergeMovesEverythingOrNothing) {
    const int first = Book(bolt, {.quantity = 3, .site = van}),
              second = Book(nut, {.quantity = 2, .site = van});
    Book(bolt, {.quantity = 4, .site = shop});
    MasterType memorized;
    memorized.SetMemorized(true);
    ASSERT_OK(memorized.Save());
    TargType line;
    line.SetMaster(memorized);
    line.SetSite(Site(van));
    ASSERT_OK(line.Save());

    CSite survivor = Site(shop), bin = Site(AddBin(shop, "Bin"));
    EXPECT_FALSE(Site(van).Merge(bin));
    // A bin can't be the survivor of a merged site. It is deleted once that is checked, since the
    // list has to hold nothing but Shop at the end.
    ASSERT_TRUE(bin.DeleteElement());
    // The trigger blocks the update of the second line alone, so the first could be moved before
    // the failure. Finding it still in Van with 3 bolts on hand proves that the merge was undone
    // as a whole.
    Break("UPDATE ON transaction_lines WHEN new.id = " + std::to_string(second));
    EXPECT_FALSE(Site(van).Merge(survivor));
    EXPECT_EQ(SiteOf(first), van);
    EXPECT_EQ(OnHand(bolt, van), 3);
    ASSERT_OK(Db().Execute("DROP TRIGGER broken"));

    // The first MergeAndSave answers ok while IsGone stays false, so its result alone doesn't say
    // that this object is gone. In server mode the write lock is taken before the call and
    // released after it, and the names are compared only then.
    CSite merged(van, featureSeparateEdit);
    EXPECT_EQ(merged.MergeAndSave(survivor), Result::ok);
    EXPECT_FALSE(merged.IsGone());
    SetServerMode(true);
    LockReturnInfoType info;
    ASSERT_TRUE(merged.AcquireWriteLock(&info));
    EXPECT_EQ(merged.MergeAndSave(survivor), Result::ok) << CSite::LastFailure();
    merged.ReleaseAllLocks();
    EXPECT_EQ(Names(sites), "Shop");
    for (const int moved : {first, second, line.GetRecNum()}) EXPECT_EQ(SiteOf(moved), shop);
    EXPECT_EQ(OnHand(bolt, shop), 7);
    EXPECT_EQ(OnHand(nut, shop), 2);
}

// With the table of lines renamed, the query for uses fails. InUse must then answer true, because
// a false would let DeleteElement remove a site that may still have lines. Once the table is back,
// the same site counts as unused.
TEST_F(SiteListTest, ASiteIsInUseWhenThatCantBeRuledOut) {
    ASSERT_OK(Db().Execute("ALTER TABLE transaction_lines RENAME TO elsewhere"));
    EXPECT_TRUE(Site(shop).InUse(false));
    EXPECT_FALSE(Site(shop).DeleteElement());
    ASSERT_OK(Db().Execute("ALTER TABLE elsewhere RENAME TO transaction_lines"));
    EXPECT_FALSE(Site(shop).InUse(false));
}

// Van and Box have no bookings and go together, along with the item site that joins nuts to Van.
// Shop stays because of the bolt on its Shelf, but its unused bin Empty is taken, which shows that
// bins are judged one by one.
TEST_F(SiteListTest, APurgeTakesUnusedSitesWithTheirBinsAndItemSites) {
    AddBin(van, "Box");
    AddBin(shop, "Empty");
    Book(bolt, {.quantity = 1, .site = shop, .bin = AddBin(shop, "Shelf")});
    const std::unique_ptr<CItemSite> kept(CreateItemSiteFromIDs(nut.GetRecNum(), van));
    kept->SetItemId(nut.GetRecNum());
    kept->SetSiteId(van);
    ASSERT_EQ(kept->Save(), Result::ok);

    EXPECT_TRUE(EdListPurge({EL_SITE}));
    EXPECT_EQ(Names(sites), "Shop Shelf");
    EXPECT_TRUE(At(nut, van).IsNotValid());
    EXPECT_EQ(OnHand(bolt, shop), 1);
}

// Three sites have no bookings, yet only Shop goes, and its special bin with it. Drop Ship stays
// as a site the application made itself, and Van stays because its bin Box is the default sales
// bin of an item site.
TEST_F(SiteListTest, APurgeLeavesTheApplicationsSitesAndThoseOfDefaultBins) {
    ASSERT_EQ(CSite::CreateSpecialDropSite(), Result::ok);
    const int box = AddBin(van, "Box");
    ASSERT_EQ(CSite().FindSpecialRSBForSite(Site(shop), specialCreate), CSite::specialSiteMade);
    CItemSite usual(newRecNum, featurePlain);
    usual.SetItemId(nut.GetRecNum());
    usual.SetSiteId(van);
    usual.SetDefaultSalesBinId(box);
    ASSERT_EQ(usual.Save(), Result::ok);

    EXPECT_TRUE(EdListPurge({EL_SITE}));
    EXPECT_EQ(Names(sites), "Drop Ship Van Box");
}

// Deleting another site must leave the default alone, and so must a deletion of the default site
// whose commit fails. After the deletion that succeeds, the file is reopened so that the 0 is read
// from what was saved.
TEST_F(SiteListTest, ADeletedSiteIsNoLongerTheDefault) {
    const auto usual = [] { return PrefGetPrefHandle()->GetDefaultSite().GetRecNum(); };
    Prefer([&](PrefsTag& preferences) { preferences.SetDefaultSite(Site(van)); });
    ASSERT_TRUE(Site(shop).DeleteElement());
    {
        const FailingCommits failing;
        EXPECT_FALSE(Site(van).DeleteElement());
    }
    EXPECT_EQ(usual(), van);
    ASSERT_TRUE(Site(van).DeleteElement());
    Reopen();
    EXPECT_EQ(usual(), 0);
}

// Each refusal has its own reason, so the text of the message is checked besides the result. The
// bin "Used" is tied to Shop by its booking, while "Van" has no stock and clashes only with the
// name of the top-level site; that is why it can't be outdented but can be moved.
TEST_F(SiteListTest, MovesAreRefusedInWords) {
    EXPECT_FALSE(EdListDoIndent(sites, 0, van, withHidden));
    EXPECT_TRUE(Said("only as a bin")) << LastMessage();
    const int used = AddBin(shop, "Used"), twin = AddBin(shop, "Van");
    Book(bolt, {.quantity = 1, .site = shop, .bin = used});

    EXPECT_FALSE(EdListDoIndent(sites, 0, twin, withHidden));
    EXPECT_TRUE(Said("Only a site can have bins")) << LastMessage();
    EXPECT_FALSE(EdListDoOutdent(sites, 0, used));
    EXPECT_TRUE(Said("can't become a bin")) << LastMessage();
    EXPECT_FALSE(EdListDoOutdent(sites, 0, twin));
    EXPECT_TRUE(Said("has this name")) << LastMessage();
    EXPECT_FALSE(EdListDoMove(sites, 0, used, van));
    EXPECT_TRUE(Said("has to stay")) << LastMessage();
    EXPECT_TRUE(EdListDoMove(sites, 0, twin, van));
    EXPECT_EQ(Site(twin).GetParent().GetRecNum(), van);
}

TEST_F(SiteListTest, TheFormFollowsWhetherItIsABin) {
    FormWinTag* form = Edit(0);
    ASSERT_TRUE(form);
    EXPECT_EQ(form->title, "New Inventory Site");
    // The form edits an element of the site list, so the cast to CSite holds. The call is made by
    // hand to see both controls go off.
    static_cast<CSite&>(*EdListGetFormElement(form)).EnableDisableParentSiteFormObj(form);
    EXPECT_FALSE(form->Find(isBinBox)->enabled || form->Find(parentField)->enabled);
    form->Click(buttonCancel);

    AddBin(van, "Box");
    form = Edit(0);
    form->Enter(nameField, "Shelf");
    form->Click(isBinBox);
    EXPECT_FALSE(form->Find(addressField)->shown);
    EXPECT_EQ(form->Find(inactiveBox)->caption, "Bin is inactive");
    // The choices are Shop and Van. Box exists by now but is a bin, and a bin can't be a parent,
    // so it is not offered.
    EXPECT_EQ(form->Find(parentField)->GetChoices().entries.size(), 2u);
    EXPECT_EQ(form->Enter(parentField, "Shop"), Result::ok);
    // Next saves the bin and reuses the form for another new site, so the address and the caption
    // have to return to those of a site. Shelf is listed right after Shop, its parent, and not at
    // the end.
    form->Click(buttonNext);
    EXPECT_EQ(Names(sites), "Shop Shelf Van Box");
    EXPECT_TRUE(form->Find(addressField)->shown);
    EXPECT_EQ(form->Find(inactiveBox)->caption, "Site is inactive");
    // The name is empty, so OK is refused: Click returns true, the form stays open and the focus
    // goes to the name. A click that closes the form returns false.
    EXPECT_TRUE(form->Click(buttonOK));
    EXPECT_EQ(form->focus, nameField);
    form->Click(buttonCancel);

    Book(bolt, {.quantity = 1, .site = shop});
    form = Edit(shop);
    EXPECT_FALSE(form->Find(isBinBox)->enabled || form->Find(parentField)->enabled);
    form->Click(buttonCancel);
    Set(&PrefsTag::SetMultiSite, false);
    EXPECT_FALSE(Edit(shop));
    EXPECT_TRUE(Said("\"MultiSite\" is on"));
}

// A bin added from a field belongs to the given parent, so the form has its bin box and parent
// turned off. The parent is made inactive first to show that the new bin takes this over. Trailing
// blanks are cut from the name, so "Box  " is saved as "Box".
TEST_F(SiteListTest, ABinThatIsAddedFromAFieldStaysInItsSite) {
    Set(&PrefsTag::SetRSB, true);
    CSite parent = Site(van), added(featurePlain);
    ASSERT_TRUE(EdListChangeActiveStatus(0, &parent, 0, setInactive));
    const auto add = [&](const char* name) {
        return EdListMaybeAddNewItem(&added, sites, 0, 0, nullptr, name, &parent, nullptr);
    };
    EXPECT_FALSE(add("Van"));
    EXPECT_TRUE(Said("name of the site"));

    // The question and the form come up inside the add call, so the answers have to be in place
    // before it is made.
    person.clicks = {"&Yes"};
    person.use = [](FormWinTag& form) {
        EXPECT_FALSE(form.Find(isBinBox)->enabled || form.Find(parentField)->enabled);
        form.Click(buttonOK);
    };
    ASSERT_TRUE(add("Box  ")) << LastMessage();
    EXPECT_STREQ(added.GetName(), "Box");
    EXPECT_EQ(added.GetParent().GetRecNum(), van);
    EXPECT_TRUE(added.GetIsHidden());
}

TEST_F(SiteListTest, TheAddressIsEditedInParts) {
    constexpr short streets = 2932, city = 2937, state = 2938, zip = 2939, showAgain = 2942;
    FormWinTag* form = Edit(shop);
    auto& site = static_cast<CSite&>(*EdListGetFormElement(form));
    form->Enter(addressField, "1 Main St");
    // Cancel must discard both the city and the click on showAgain. The preference is still on in
    // the later check, which it would not be if that click had counted.
    person.use = [&](FormWinTag& dialog) {
        dialog.Enter(city, "Lost");
        dialog.Click(showAgain);
        dialog.Click(buttonCancel);
    };
    form->Click(addressButton);
    EXPECT_EQ(form->Find(addressField)->GetText(), "1 Main St");

    person.use = [&](FormWinTag& dialog) {
        // The address so far has a street but no city, so the dialog starts at the first part that
        // is lacking. The 300 characters are too long and refused, which leaves the street as it
        // was.
        EXPECT_EQ(dialog.focus, city);
        EXPECT_TRUE(Result::Failed(dialog.Enter(streets, std::string(300, 'x'))));
        dialog.Enter(city, "Reno");
        dialog.Enter(state, "NV");
        dialog.Enter(zip, "89501");
        dialog.Click(buttonOK);
    };
    // Called with false, this returns false both while the city is lacking and when the address is
    // whole. Called with true, it runs the dialog and returns true after OK.
    EXPECT_FALSE(site.ShowEditAddressDialog(form, false));
    EXPECT_TRUE(site.ShowEditAddressDialog(form, true));
    EXPECT_STREQ(site.GetShipAddr(1), "Reno, NV 89501");
    EXPECT_FALSE(site.ShowEditAddressDialog(form, false));
    EXPECT_TRUE(PrefGetPrefHandle()->GetShowAddressDetails());

    person.use = [&](FormWinTag& dialog) {
        dialog.Click(showAgain);
        dialog.Click(buttonOK);
    };
    form->Click(addressButton);
    EXPECT_FALSE(PrefGetPrefHandle()->GetShowAddressDetails());
    EXPECT_FALSE(form->Click(buttonOK));

    // The dictionary reads by record number, so the form has to be saved first. Fields 4 and 5
    // give the address by line, 9 joins them with a blank, and 10 to 12 give the parts; 13 is
    // empty here.
    CElComponent* fields = ElDictGetComponent(sites);
    const std::pair<short, const char*> expected[] = {
        {3, "Shop"},  {4, "1 Main St"}, {5, "Reno, NV 89501"}, {9, "1 Main St Reno, NV 89501"},
        {10, "Reno"}, {11, "NV"},       {12, "89501"},         {13, ""}};
    for (const auto& [field, text] : expected) EXPECT_EQ(fields->GetText(field, shop), text);
}

TEST_F(SiteListTest, TheWindowOffersWhatAppliesToTheSelectedSite) {
    CNotify<CNotifyInitMod>::NotifyAll({});
    const int box = AddBin(van, "Box");
    EdListWindow* window = EdListPopup(sites, 0).CreateEdListPopup(box, nullptr);
    EXPECT_EQ(window->m_title, "Inventory Site List");
    EXPECT_EQ(window->m_columns.back().title, "Description");
    // Meant for commands that the menu contains, because the found item is used straight away. The
    // menu is fetched anew on each call, so the answer fits the current selection.
    const auto offers = [&](int command) {
        return std::ranges::find(window->GetMenu()->m_items, command, &MenuInfo::Item::command)
            ->enabled;
    };
    // The window opens with the bin selected, for which reorder points are not offered. After Van
    // is selected the command opens a form, which is closed without saving before the file is
    // reopened.
    EXPECT_FALSE(offers(SiteMenu::reorderPoints));
    window->Select(van);
    EXPECT_TRUE(window->DoCommand(SiteMenu::makeDefault));
    window->DoCommand(SiteMenu::reorderPoints);
    ASSERT_EQ(FormWinGetOpen().size(), 1u);
    FormWinClose(FormWinGetOpen().back(), saveNothing, 0);
    Reopen();
    EXPECT_EQ(PrefGetPrefHandle()->GetDefaultSite().GetRecNum(), van);

    char title[256];
    const CSite bin = Site(box);
    sites->SendUnchecked(ELMSG_GET_LIST_TITLE, 0, title, 0, &bin);
    EXPECT_STREQ(title, "Bin List");
}

TEST_F(SiteListTest, PopUpListsShowTheBinsThatHoldTheItem) {
    const int shelf = AddBin(shop, "Shelf"), empty = AddBin(shop, "Empty");
    Book(bolt, {.quantity = 5, .site = shop, .bin = shelf});
    CFilterBag wanted(nullptr);
    wanted.Add(std::make_unique<SiteSelectionFilterWithStorage>(bolt.GetRecNum(), shop));
    wanted.Add(std::make_unique<ParentFilter>(sites, shop, false));
    const ElfListType popup(sites, 0, std::move(wanted));
    // The message returns a filter bag that the caller owns, so it goes into a unique_ptr at once;
    // its contents are then moved into the new list, which is filled by them.
    const auto fill = [&] {
        const std::unique_ptr<CFilterBag> bag(ListData::Pointer<CFilterBag>(
            sites->SendUnchecked(ELMSG_NEW_POPUP_FILTERS, 0, false, &popup)));
        ElfListType filled(sites, 0, std::move(*bag));
        FillElfListElements(filled);
        return filled;
    };
    const ElfListType bins = fill();
    EXPECT_EQ(bins.m_elements, std::vector{shelf});
    // The shown name of a bin has a tab and the quantity of the wanted item after it, even when
    // that is 0 and the bin isn't listed. Shop is a site, so its name stands alone.
    for (const auto& [recNum, text] :
         {std::pair{shelf, "Shelf\t5"}, {empty, "Empty\t0"}, {shop, "Shop"}}) {
        char shown[256];
        const CSite site = Site(recNum);
        sites->SendUnchecked(ELMSG_COPY_ELEMENT_NAME, 0, &site, shown, &bins);
        EXPECT_STREQ(shown, text);
    }
    Set(&PrefsTag::SetRSB, false);
    EXPECT_EQ(fill().m_elements, (std::vector{shop, van}));
}

// A criterion for one site is coded as its record number plus 3, so record 2 would have code 5; 3
// alone means all sites and 0 none. A site and its own bin combine to the bin in either order,
// while Van and a bin of Shop share nothing, so the call returns false.
TEST_F(SiteListTest, CriteriaCombineToTheNarrowerOne) {
    constexpr int all = 3, none = 0;
    const int shelf = all + AddBin(shop, "Shelf"), ofShop = all + shop, ofVan = all + van;
    for (const auto& [a, b, both] : {std::tuple{all, ofVan, ofVan},
                                     {ofShop, shelf, shelf},
                                     {shelf, ofShop, shelf},
                                     {ofVan, shelf, none}}) {
        EdListCritTag first, second, result;
        first.code = a;
        second.code = b;
        EXPECT_EQ(EdListCritAnd(sites, 0, &result, &first, &second), both != none);
        EXPECT_EQ(result.code, both);
    }
}

TEST_F(SiteListTest, ConstrictorsFollowPreferencesAndRemoteSwitches) {
    const auto shown = [] {
        std::string text;
        for (const int section : {28, 1129, 1133, 2723, 3035, 3037, 5567}) {
            if (FindSectionByWellKnownID(section).IsShown()) text += std::to_string(section) + " ";
        }
        return text;
    };
    // The same sections are read in four states: company open, company closed, reopened with the
    // two switches at "0", and after preference changes. Sections 1129 and 1133 are still shown
    // while no company is open and disappear only once the file is open again.
    Prefer([](PrefsTag& preferences) {
        preferences.SetInventory(true);
        preferences.SetLotNumberTracking(true);
        preferences.SetExpirationDateTracking(true);
    });
    EXPECT_EQ(shown(), "1129 1133 3035 5567 ");

    std::filesystem::create_directories(FileSystem::GetSettingsFolder());
    std::ofstream(FileSystem::GetSettingsFolder() + "/settings.toml")
        << "[InventoryEnhancements]\nEnableExpirationStatusReport = \"0\"\n"
           "EnableLotNumberStockReport = \"0\"\n";
    CloseCompany();
    EXPECT_EQ(shown(), "28 1129 1133 2723 3035 ");
    Reopen();
    EXPECT_EQ(shown(), "3035 5567 ");
    EXPECT_EQ(FindSectionByWellKnownID(1129).GetTies().size(), 1u);

    // These changes go straight to the preferences, so the sections learn of them from the
    // notifications sent below. The first replaces 3035 by 3037 and leaves 5567 as it was; only
    // the second replaces 5567 by 28.
    PrefGetPrefHandle()->SetInventory(false);
    PrefGetPrefHandle()->SetLotNumberTracking(false);
    PrefGetPrefHandle()->SetSerialNumberTracking(true);
    CNotify<NotifyPrefChanged>::NotifyAll(NotifyPrefChanged(2));
    EXPECT_EQ(shown(), "3037 5567 ");
    CNotify<NotifyPrefChanged>::NotifyAll(NotifyPrefChanged(inventoryPrefsChanged));
    EXPECT_EQ(shown(), "28 3037 ");
}
