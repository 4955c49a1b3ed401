// The table of an item's quantity discounts. Discount, new price, markup and margin follow each
// other, whichever is entered. OK gives the item the entries; saving the item makes rules of them.
#pragma once

#include <vector>

#include "lists/pricing/item_qty_discount.h"
#include "platform/formsmith/dialog.h"
#include "platform/formsmith/table_source.h"

struct ItemQtyDiscountRow {
    BalType startQty;
    Util::TString uom;
    BalType cost, salesPrice, discount;
    BalType price;          // in cents
    BalType internalPrice;  // with all its decimals
    BalType markup, margin;
    int unitId = 0;
    DateType32 fromDate;
    int itemRecNum = 0;

    BalType GetStartQty() const { return startQty; }
    ResultCode SetStartQty(const BalType& value) { return Store(startQty, value); }
    Util::TString GetUom() const { return uom; }
    ResultCode SetUom(const Util::TString& value) { return Store(uom, value); }
    BalType GetCost() const { return cost; }
    ResultCode SetCost(const BalType& value) { return Store(cost, value); }
    BalType GetSalesPrice() const { return salesPrice; }
    ResultCode SetSalesPrice(const BalType& value) { return Store(salesPrice, value); }
    BalType GetDiscount() const { return discount; }
    ResultCode SetDiscount(const BalType& value) { return Store(discount, value); }
    BalType GetMarkup() const { return markup; }
    ResultCode SetMarkup(const BalType& value) { return Store(markup, value); }
    BalType GetMargin() const { return margin; }
    ResultCode SetMargin(const BalType& value) { return Store(margin, value); }
    int GetUnitId() const { return unitId; }
    ResultCode SetUnitId(const int& value) { return Store(unitId, value); }
    DateType32 GetFromDate() const { return fromDate; }
    ResultCode SetFromDate(const DateType32& value) { return Store(fromDate, value); }
    int GetItemRecNum() const { return itemRecNum; }
    // Setting either price sets the other.
    BalType GetPrice() const { return price; }
    ResultCode SetPrice(const BalType& value) { return SetInternalPrice(value); }
    BalType GetInternalPrice() const { return internalPrice; }
    ResultCode SetInternalPrice(const BalType& exact) {
        internalPrice = Bal2Qnty(exact);
        return Store(price, Qnty2Bal(internalPrice));
    }

  private:
    template <class T>
    static ResultCode Store(T& member, const T& value) {
        member = value;
        return Result::ok;
    }
};

// Warns with that message when it is. Percentages count as their numbers.
bool IsOutOfRange(BalType value, BalType low, BalType high, int message);

class ItemQtyDiscountDialog final : Dialog, public TableSource<ItemQtyDiscountRow> {
  public:
    enum Object : short { itemLabel = 101, table, dateField };
    enum Column : short {
        startColumn = 0,
        unitColumn = 2,
        costColumn,
        salesPriceColumn,
        discountColumn,
        priceColumn,
        markupColumn,
        marginColumn,
    };

    // Answers the button that closed it; Cancel when the item's discounts can't be read.
    short ShowDialog(CItem& item, FormWinTag* parent);

  private:
    using Row = ItemQtyDiscountRow;

    int GetRowCount() override { return static_cast<int>(m_rows.size()); }
    Row& RowAt(int row) override { return m_rows[row]; }
    std::vector<FormBinding> GetColumns() override;
    void OnAttached() override;
    bool CanInsert(int row) override;
    bool OnInsertRows(int row, int count) override;
    bool OnDeleteRows(int row, int count) override;
    bool CanChange(int, short) override { return !PriceRuleLimitReached(); }
    void OnCellChanged(int row, short column) override;
    void OnReady() override;
    bool OnEntered(short object, const void* value) override;

    bool BuildTableData();
    bool LoadRows();
    Row CreateQtyDiscountRow(const ItemQtyDiscountData& data) const;
    void SaveRows();
    bool ItemHasCost() const;
    bool PriceRuleLimitReached() const;
    bool QtyMatchesAnotherRow(const Row& row) const;
    static void UpdatePriceFromDiscount(Row& row);
    static void UpdateMarkupAndMargin(Row& row);
    static void UpdateDiscountFromPrice(Row& row);

    CItem* m_item = nullptr;
    std::vector<Row> m_rows;
    DateType32 m_date, m_loadedDate;
    bool m_isChanged = false;
};
