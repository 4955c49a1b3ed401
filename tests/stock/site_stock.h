// A company that keeps two items at two sites.
#pragma once

#include "lists/sites/el_csite.h"
#include "lists/sites/el_item_site.h"
#include "lists/sites/itemsitedatamgr.h"
#include "platform/toolbench/settings_file.h"
#include "tests/items/item_books.h"
#include "tests/store/setting.h"

class SiteStockTest : public ItemBooksTest {
  protected:
    // One line to book; by default a receipt that is not pending, with 0 for no site and no bin.
    // Tests name the fields they set, and C++ requires them to be in the order given here.
    struct Move {
        TViewType view = TVIEW_ITEMRECEIPT;
        int quantity;
        int site = 0;
        int bin = 0;
        DateType32 date{15, 6, 2026};
        bool isPending = false;
        ElementRef account{EL_ACCNT};
    };

    // The members below are made before this body runs, so both sites and both items exist by the
    // time several sites are switched on.
    SiteStockTest() {
        Prefer([](PrefsTag& preferences) { preferences.SetMultiSite(true); });
    }

    static void SwitchCache(const char* value) {
        EXPECT_TRUE(UtilWritePrivateProfileString("debugging", "itemsitecacheenabled", value,
                                                  GetOVDataIniFileName()));
        // The setting must be written before the manager is refreshed, or it would go on with the
        // old value.
        CItemSiteDataMgr::Refresh();
    }
    static CSite Site(int recNum) { return CSite(recNum, featurePlain); }
    static int AddBin(int site, const char* name) {
        // A bin is a site whose parent is another site. The preference for bins is switched on
        // before one is made.
        Prefer([](PrefsTag& preferences) { preferences.SetRSB(true); });
        CSite bin(0, featurePlain);
        bin.SetName(name);
        EXPECT_EQ(bin.SetParent(Site(site)), Result::ok);
        EXPECT_EQ(bin.Save(), Result::ok);
        return bin.GetRecNum();
    }
    // Answers the line.
    static int Book(const CItem& item, const Move& move) {
        MasterType master;
        master.SetViewType(move.view);
        master.SetDate(move.date);
        master.SetPending(move.isPending);
        // The header and its line are stored together or not at all. If the commit fails the
        // answer is 0, so a test can't go on with the number of a line that was rolled back.
        DBMgr::DMTransactionHelper transaction;
        EXPECT_TRUE(master.Write());
        TargType line;
        line.SetMaster(master);
        line.SetItem(item);
        line.SetQuantity(Units(move.quantity));
        line.SetSite(ElementRef(EL_SITE, move.site));
        line.SetBin(ElementRef(EL_SITE, move.bin));
        line.SetAccnt(move.account);
        const int recNum = line.Write();
        return transaction.Commit().Succeeded() ? recNum : 0;
    }
    // The stock of an item at a site is a record of its own, found by the pair of record numbers.
    static CItemSite At(const CItem& item, int site) {
        return CItemSite(GetItemSiteIDByItemAndSite(item.GetRecNum(), site), featurePlain);
    }
    static int Whole(const BalType& quantity) {
        // The division drops any fraction: 1.5 gives 1 and -1.5 gives -1.
        return static_cast<int>(quantity.GetUnits() / BalType::unitsPerWhole);
    }
    static int OnHand(const CItem& item, int site) { return Whole(At(item, site).GetQntyOnHand()); }

    // Comes before the sites and items, so that the settings folder is in place when they are
    // made.
    const Setting settings{"XDG_CONFIG_HOME", folder / "settings"};
    const int shop = Add<CSite>("Shop"), van = Add<CSite>("Van");
    const CItem bolt = AddItem("Bolt", ITEM_INVENTORY), nut = AddItem("Nut", ITEM_INVENTORY);
};
