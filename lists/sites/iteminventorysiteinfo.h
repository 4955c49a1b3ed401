// Shows an item that is being edited at each site and in each bin: how many there are, which for a
// new item is its opening stock, and when more are ordered. The dialog writes nothing. It edits the
// item's rows, which are saved with the item, and unless it ends with OK puts them back as they
// were.
#pragma once

#include <map>
#include <memory>
#include <vector>

#include "lists/sites/item_inventory_site_info_row.h"
#include "lists/sites/site_table_dialog.h"

class ItemInventorySiteInfoDialog final : public SiteTableDialog,
                                          TableSource<ItemInventorySiteInfoRow*> {
  public:
    using Row = ItemInventorySiteInfoRow;
    using Rows = std::vector<std::unique_ptr<Row>>;
    enum Object : short {
        includeInactiveBox = 102,
        totalQuantityField = 103,
        dateField = 104,
        totalValueField = 105,
        totalValueLabel = 106,
        averageCostLabel = 107,
        averageCostField = 108,
        dateLabel = 109,
        totalQuantityLabel = 110,
    };
    static constexpr short quantityColumn = firstColumn;

    ItemInventorySiteInfoDialog() : TableSource(&m_noRow) {}

    // Returns when the dialog is closed. `state` may be null.
    void ShowDialog(CItem* item, Rows* rows, CItemEditStateType* state);

    CItem* GetItem() const { return m_item; }
    Rows* GetRows() const { return m_rows; }

    const BalType& GetTotalQOH() const { return m_total; }
    BinderOf<const BalType&>* TotalQOHBinder() const;
    unsigned char GetIncludeInactive() const { return m_includesInactive; }
    ResultCode SetIncludeInactive(const unsigned char& includes, CBFunctor0 sender = {});
    void AdviseIncludeInactive(CBFunctor0 listener) { m_listeners.Advise(listener); }
    void UnadviseIncludeInactive(CBFunctor0 listener) { m_listeners.Unadvise(listener); }
    BinderOf<unsigned char>* IncludeInactiveBinder() const;

  private:
    bool BuildInitialElfList(bool activeOnly);
    void BuildTableData();
    void AddRow(const CSite& site);
    void StartOver();
    void RevertSiteRows();
    void CalculateTotalQOH();
    void PriceOpeningStock();

    void OnReady() override;
    FormClickReturnType OnClicked(short object) override;
    bool OnSave() override;
    bool CopyCell(int from, int to, short column) override;
    void OnCopiedDown() override { OnCellChanged(0, quantityColumn); }
    void OnNotifyEdListChanged(const CNotifyDataEdListElement& data) override;

    int GetRowCount() override { return static_cast<int>(m_rows->size()); }
    Row*& RowAt(int row) override { return m_shown = (*m_rows)[row].get(); }
    std::vector<FormBinding> GetColumns() override;
    bool CanChange(int row, short column) override;
    void OnCellRefused(int, short, ResultCode result) override {
        OnTableValidateFieldFailed(result);
    }
    void OnCellChanged(int row, short column) override;

    CItem* m_item = nullptr;
    CItemEditStateType* m_state = nullptr;
    Rows* m_rows = nullptr;
    // The item's rows for sites that aren't shown, by the record numbers of those.
    std::map<int, std::unique_ptr<Row>> m_heldAside;
    std::unique_ptr<ElfListType> m_sites;
    Row m_noRow{nullptr, nullptr, 0, OvEnumerations::ITEM_INVENTORY};
    Row* m_shown = nullptr;

    BalType m_total = refBalEmptyQty;
    BalType m_averageCost;
    unsigned char m_includesInactive = false;
    CSimpleAdvisorSite m_listeners;

    struct {
        Rows rows;
        BalType quantity, value;
        DateType32 date;
    } m_atOpening;
};
