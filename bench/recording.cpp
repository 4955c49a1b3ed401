/*
 * Times the recording of one sale of an item that already has 1,000, 10,000 or 100,000 sales. Shop
 * sets up the accounts, site and item in the open company and sells one bolt at a time through the
 * program; the history is written straight into the file as further lines of the first sale. The
 * baseline is an update of a one-row table in a copy, whose cost does not depend on the history.
 */
#include "bench/recording.h"

#include <filesystem>

#include "bench/plain.h"
#include "lists/accounts/el_caccnt.h"
#include "lists/items/el_citem.h"
#include "lists/sites/el_csite.h"
#include "platform/choicebook/prefs.h"
#include "platform/entryline/sales_transaction.h"
#include "platform/entrymill/item_history.h"
#include "platform/filewarden/company_file.h"
#include "platform/hostframe/company.h"

using namespace OvEnumerations;

namespace {

constexpr int rounds = 101;

ElementRef AddAccount(AccntTypeType type, const char* name) {
    CAccnt account(0, featurePlain);
    account.SetType(type, {});
    account.SetName(name, {});
    Check(account.Save() == Result::ok, "Adding an account");
    return account;
}

// Sells one bolt from the shop.
class Shop {
  public:
    // The accounts are added by the members' initializers, before this body runs, so a company has
    // to be open already. Sites and inventory are turned on before the site and the item that use
    // them.
    Shop() {
        Check(PrefsChange([](PrefsTag& preferences) {
                  preferences.SetInventory(true);
                  preferences.SetMultiSite(true);
              }).Succeeded(),
              "Turning on sites");
        CSite site(0, featurePlain);
        site.SetName("Shop");
        Check(site.Save() == Result::ok, "Adding a site");
        m_site = site;
        CItem bolt(0, featurePlain);
        bolt.SetName("Bolt");
        bolt.SetType(ITEM_INVENTORY);
        bolt.InitializeListData();
        bolt.SetPostAccnt(CAccnt(m_sales.GetRecNum(), featurePlain));
        Check(bolt.Save() == Result::ok, "Adding an item");
        m_bolt = bolt;
    }

    void Sell() const {
        CSalesTransaction sale(TVIEW_SALESRECEIPT, nullptr);
        sale.SetDate({15, 6, 2026});
        sale.GetHeader().SetAccnt(m_bank);
        CSalesItemTarget& line = sale.AddItemLine(m_bolt);
        line.SetAccnt(m_sales);
        line.SetSite(m_site);
        // Negative, since the goods leave the site; AddSales writes its quantities with the same
        // sign.
        line.SetQuantity(BalNegate(BalType_ONE_QUANTITY));
        line.SetPrice(BalCreate(BalType::positive, 8, 0));
        sale.Recalculate();
        Check(sale.Save().Succeeded(), "Recording a sale");
    }
    // As many sales as that, with one header.
    void AddSales(Plain& plain, int count) const {
        // Every line goes to the transaction with the highest id, so a sale must have been
        // recorded before. GROUP BY n gives a row for each number: a count of 1,000 makes 1,000
        // lines, where MAX(id) without it would make a single one.
        plain.Run(
            "WITH RECURSIVE numbers(n) AS (SELECT 1 UNION ALL SELECT n + 1 FROM numbers WHERE n "
            "< " +
            std::to_string(count) +
            ") INSERT INTO transaction_lines (transaction_id, item_id, site_id, quantity,"
            " quantity_form) SELECT MAX(id), " +
            std::to_string(m_bolt.GetRecNum()) + ", " + std::to_string(m_site.GetRecNum()) +
            ", -100000, 1 FROM transactions, numbers GROUP BY n");
    }

  private:
    const ElementRef m_bank = AddAccount(ACCNT_BANK, "Checking"),
                     m_sales = AddAccount(ACCNT_INCOME, "Sales");
    ElementRef m_site{EL_SITE}, m_bolt{EL_ITEM};
};

}  // namespace

void MeasureRecording(const std::string& folder) {
    const std::vector<int> lengths{1'000, 10'000, 100'000};
    Figures figures;
    for (const int length : lengths) {
        const std::string path = folder + "/sales" + std::to_string(length), copy = path + "-plain";
        Check(CreateCompany(path, "bench").Succeeded(), "Making the company file");
        {
            const Shop shop;
            shop.Sell();
            // Copied before the history is added, since the baseline needs nothing of it.
            std::filesystem::copy_file(path, copy);
            Plain own(path), plain(copy);
            shop.AddSales(own, length);
            plain.Run("CREATE TABLE counter AS SELECT 0 AS count");
            figures.Compare(
                "Recording a sale", Figures::oneElement, rounds, [&](int) { shop.Sell(); },
                [&](int) { plain.Run("UPDATE counter SET count = count + 1"); });
        }
        CloseCompany();
    }
    figures.Print("Former sales of the item", lengths);
}
