// What is measured of items alone: the memory of their rows, and saving a changed one.
#include "bench/list_bench.h"
#include "lists/accounts/el_accnt.h"
#include "lists/items/el_citem.h"
#include "lists/names/el_cname.h"

namespace {

BalType Price(int whole) { return BalType::FromUnits(whole * BalType::unitsPerWhole, 0); }

class ItemBench final : public ListBench {
  public:
    ItemBench(const std::string& folder, int length, Figures& figures)
        : ListBench(GetItemListPtr(), folder, length, figures) {}

  private:
    void Complete(CAbstractEdListElement& element) override;
    // Replaces the base measure without losing it, since MeasureWholeListAndMemory calls that
    // itself.
    void MeasureWholeList() override { MeasureWholeListAndMemory(); }
    void MeasureOneElement() override;

    // Record number of the income account that the items share; 0 until Complete has made it.
    int m_income = 0;
};

// MakeNew calls this for every new item, before it is saved. The first call also saves the income
// account, within the same transaction as the first batch of items; later calls reuse its number.
// The cast holds because the constructor gives the base class the item list.
void ItemBench::Complete(CAbstractEdListElement& element) {
    if (m_income == 0) {
        CAccnt account(0, featurePlain);
        account.SetType(OvEnumerations::ACCNT_INCOME, {});
        account.SetName("Sales", {});
        m_income = Save(account);
    }
    auto& item = static_cast<CItem&>(element);
    Check(item.SetPostAccnt(CAccnt(m_income, featurePlain)) == Result::ok &&
              item.SetLongDesc("An hour of work on the premises") == Result::ok &&
              item.SetSalesPrice(Price(40)) == Result::ok,
          "Entering");
}

void ItemBench::MeasureOneElement() {
    ListBench::MeasureOneElement();
    CName vendor(0, featurePlain);
    Check(vendor.SetType(OvEnumerations::NAME_VENDOR) == Result::ok &&
              vendor.SetName("Wholesaler") == Result::ok,
          "Entering");
    Save(vendor);
    // The vendor has been saved once already, so the rounds time a change and not an addition. The
    // number differs from round to round, which gives each save something to write. The first row
    // read afterwards is still that of the item list.
    MeasureChange("Saving a vendor", [&](int round) {
        Check(vendor.SetTel1(("555-" + std::to_string(round)).c_str()) == Result::ok, "Entering");
        Save(vendor);
    });
    // Each round takes another item, as a price can go from 40 to 41 just once. The plain side
    // does the like on the copy: it takes the write lock, reads the row, then raises its change
    // count and sets the price in one transaction.
    m_figures.Compare(
        "Saving a changed item / its row", Figures::nearPlainLast, elementRounds,
        [&](int round) {
            CItem item(Whole(round), featurePlain);
            Check(item.SetSalesPrice(Price(41)) == Result::ok, "Entering");
            Save(item);
        },
        [&](int round) {
            const std::string row = " WHERE recnum = " + std::to_string(Whole(round));
            m_plain->Run("BEGIN IMMEDIATE");
            m_plain->Read("SELECT * FROM items" + row);
            m_plain->Run("UPDATE items SET change = change + 1, sales_price = " +
                         std::to_string(Price(41).GetUnits()) + row + "; COMMIT");
        });
}

}  // namespace

std::unique_ptr<ListBench> MakeItemBench(const std::string& folder, int length, Figures& figures) {
    return std::make_unique<ItemBench>(folder, length, figures);
}
