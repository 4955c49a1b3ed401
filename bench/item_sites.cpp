/*
 * Times the making of the cache of quantities by site, and look-ups in it, against SQL that sums
 * the same lines. The receipts are written through the library, their 200,000 lines by Fill
 * through the plain connection, and Refresh then reads them into the cache. The look-ups rely on
 * the Refresh rounds having gone before.
 */
#include "bench/item_sites.h"

#include <cstdlib>

#include "bench/plain.h"
#include "lists/sites/itemsitedatamgr.h"
#include "platform/choicebook/prefs.h"
#include "platform/entrymill/transactions.h"
#include "platform/filewarden/company_file.h"
#include "platform/hostframe/company.h"
#include "platform/toolbench/settings_file.h"

namespace {

constexpr int items = 10'000, sites = 20, rounds = 5;

// An item receipt for each site, with five of each item. The cache reads nothing but the lines, so
// those are written directly and name elements that the lists don't have.
void Fill(Plain& plain) {
    // The join pairs each transaction with each item, and the transaction's id doubles as the
    // site. The receipts must therefore be the file's only transactions, with ids from 1 to
    // `sites`.
    plain.Run(
        "WITH RECURSIVE items(item) AS (SELECT 1 UNION ALL SELECT item + 1 FROM items"
        " WHERE item < " +
        std::to_string(items) +
        ") INSERT INTO transaction_lines (transaction_id, item_id, site_id, quantity,"
        " quantity_form, manually_closed)"
        " SELECT id, item, id, 500000, 1, 0 FROM transactions, items");
}

}  // namespace

void MeasureItemSites(const std::string& folder) {
    // XDG_CONFIG_HOME is where programs look for a user's settings. It is changed before the name
    // of the settings file is asked for, and the switch is written before the company exists.
    setenv("XDG_CONFIG_HOME", folder.c_str(), 1);
    Check(UtilWritePrivateProfileString("debugging", "itemsitecacheenabled", "1",
                                        GetOVDataIniFileName()),
          "Switching the cache on");
    const std::string path = folder + "/item-sites.ovw";
    Check(CreateCompany(path, "bench").Succeeded(), "Making the company file");
    Check(PrefsChange([](PrefsTag& preferences) { preferences.SetMultiSite(true); }).Succeeded(),
          "Turning on sites");
    for (int site = 0; site < sites; ++site) {
        MasterType receipt;
        receipt.SetViewType(TVIEW_ITEMRECEIPT);
        receipt.SetDate({15, 6, 2026});
        Check(receipt.Write(), "Adding a receipt");
    }
    Plain plain(path);
    Fill(plain);

    // Makes one more column that adds up just the lines meeting the condition, so that five
    // different sums come out of a single pass over the lines.
    const auto sumWhere = [](const char* condition) {
        return ", SUM(CASE WHEN " + std::string(condition) + " THEN quantity ELSE 0 END)";
    };
    // The text stops after "item_id " so that each use can finish the condition: "IS NOT NULL"
    // reads every item, "= 7" a single one. The grouping is appended after that.
    const std::string sums =
        "SELECT item_id, site_id, bin_id" +
        sumWhere("pending = 0 AND view_type NOT IN (17, 24, 27)") + sumWhere("view_type = 17") +
        sumWhere("view_type = 27") + sumWhere("pending AND view_type = 29 AND quantity < 0") +
        sumWhere("pending AND view_type = 29 AND quantity > 0") +
        " FROM transactions JOIN transaction_lines ON transaction_id = transactions.id"
        " WHERE memorized = 0 AND item_id ";
    const std::string grouped = " GROUP BY item_id, site_id, bin_id";

    Figures figures;
    figures.Compare(
        "Making the cache / a grouped query", Figures::nearPlain, rounds,
        [](int) { CItemSiteDataMgr::Refresh(); },
        [&](int) { plain.Read(sums + "IS NOT NULL" + grouped); });
    // Round 0 asks for item 1 and round 100 for item 101, at the last site. One receipt line
    // stands behind each pair of item and site, hence exactly 500,000 units. A look-up is short,
    // so it gets more rounds than the making of the cache.
    figures.Compare(
        "A look-up / an indexed query", Figures::besidePlain, 101,
        [](int round) {
            Check(CItemSiteDataMgr::GetQntyOnHand(round + 1, sites).GetUnits() == 500'000,
                  "Looking up");
        },
        [&](int round) { plain.Read(sums + "= " + std::to_string(round + 1) + grouped); });
    figures.Print("Item sites", {items});
    CloseCompany();
}
