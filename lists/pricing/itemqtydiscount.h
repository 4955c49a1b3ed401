// The table of an item's quantity discounts. Discount, new price, markup and margin follow each
// other, whichever is entered. OK gives the item the entries; saving the item makes rules of them.
#pragma once

#include <memory>
#include <vector>

#include "lists/pricing/item_qty_discount.h"
#include "platform/formsmith/dialog.h"
#include "platform/formsmith/table_source.h"
#include "platform/toolbench/amount_forms.h"

class CItemEditStateType;
class SetMenuStateTag;

struct ItemQtyDiscountRow {
    BalType startQty;
    Util::TString uom;
    BalType cost, salesPrice, discount;
    BalType price;          // money, if that is exact
    BalType internalPrice;  // the same as a quantity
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
        price = internalPrice = Bal2Qnty(exact);
        SetBalTypeTypeBasedOnZerosAfterDecimal(price);
        return Result::ok;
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

    enum Command : int { menuInsertLine = 353, menuDeleteLine = 5549 };
    using Rows = std::vector<std::unique_ptr<ItemQtyDiscountRow>>;

    // Shows nothing without an item, the state of its form, and a place for the rows, which is
    // empty again afterwards. `result` is the button that closed the dialog; Cancel when it wasn't
    // shown, as when the item's discounts can't be read.
    void ShowDialog(CItem* item, Rows* rows, CItemEditStateType* state, short& result);

  private:
    using Row = ItemQtyDiscountRow;

    int GetRowCount() override { return static_cast<int>(m_rows->size()); }
    Row& RowAt(int row) override { return *(*m_rows)[row]; }
    std::vector<FormBinding> GetColumns() override;
    void OnAttached() override;
    bool CanInsert(int row) override;
    bool OnInsertRows(int row, int count) override;
    bool OnDeleteRows(int row, int count) override;
    bool CanChange(int, short) override { return !PriceRuleLimitReached(); }
    void OnCellChanged(int row, short column) override;
    void OnReady() override;
    void OnRefused(short object, ResultCode result) override;
    bool AllowsCommand(int command) override;
    std::int64_t OnEvent(FormEventType event, FormObjTag*, std::int64_t lData1,
                         std::int64_t) override;
    void OnSetMenuState(SetMenuStateTag* state);

    DateType32 GetEffectiveDate() const { return m_date; }
    ResultCode SetEffectiveDate(DateType32 date, CBFunctor0);
    ResultCode ValidateEffectiveDate(DateType32 date);

    // These two work on the current row.
    void InsertRow();
    void DeleteRow();

    bool BuildTableData();
    bool LoadRows();
    std::unique_ptr<Row> CreateQtyDiscountRow(const ItemQtyDiscountData& data) const;
    void SaveRows();
    void FreeRows() { m_rows->clear(); }
    bool ItemHasCost() const;
    bool PriceRuleLimitReached() const;
    bool QtyMatchesAnotherRow(const Row& row) const;
    static void UpdatePriceFromDiscount(Row& row);
    static void UpdateMarkupAndMargin(Row& row);
    static void UpdateDiscountFromPrice(Row& row);

    CItem* m_item = nullptr;
    Rows* m_rows = nullptr;
    DateType32 m_date, m_loadedDate;
    bool m_isChanged = false;
};
