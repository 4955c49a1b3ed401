// "Compare vendors": those who supply an item, side by side. They are the vendors that are recorded
// for it, with their terms, and all from whom it was bought in the last twelve months, each with
// the latest purchase. The dialog changes nothing, and there is never more than one.
#pragma once

#include <map>

#include "lists/items/el_citem.h"
#include "lists/units/el_cunit.h"
#include "platform/entrymill/tx_list.h"
#include "platform/formsmith/dialog.h"
#include "platform/formsmith/tab_list.h"
#include "platform/formsmith/window_events.h"
#include "platform/hostframe/notifications.h"

namespace CompareVendors {

enum Object : short {
    vendorTable = 145,
    heading = 147,
    pricingHeading = 149,
    itemField = 151,
    descriptionText = 153,
    unitLabel = 154,
    unitField = 155,
    costText = 158,
    priceText = 160,
    markupText = 162,
    helpLink = 163,
    firstColumn = 170,  // the others follow
};

struct CompareVendorRow {
    Util::TString status, vendorName, lastPrice, lastQty;
    int vendor = 0;
    Util::TString leadTime, vendorPartNumber, price, unit, notes, importDate, lastOrder;
};

// From YYYYMMDD; the null date for an empty text.
DateType32 ParseImportDate(Util::TString text);

class CompareVendorList final : public CTabList {
  public:
    CompareVendorList();

    // The caller keeps the rows.
    void SetRowData(const std::vector<CompareVendorRow>* rows);
    int GetSelRow() const override { return m_selected; }
    void SelectRow(int row) override { m_selected = row; }
    char* GetColText(int row, long column) const override;
    void DrawColField(TabListDraw* draw, long column) const override;
    bool GetCellToolTipText(TabListToolTip*) const override { return false; }

  private:
    const std::vector<CompareVendorRow>* m_pTabListRowData = nullptr;
    int m_selected = noRow;
};

class CompareVendorsDialog final : public Dialog,
                                   CNotify<CNotifyDataEdListElementForUI>,
                                   CNotify<CNotifySystemClosingDataSaved> {
  public:
    // Opens the dialog, or fills the open one anew. Date and site change nothing of what it shows.
    static void ShowDialog(const CItem& item, const CUnit& unit, const DateType32& date,
                           const CSite& site);
    ~CompareVendorsDialog() override;

    // What the field "U/M" shows. What doesn't fit is cut.
    using UnitText = char[60];
    const UnitText& GetUnitText() const { return m_unitText; }
    void SetUnitText(const char* text);

  private:
    struct Purchase {
        BalType unitPrice, quantity;
        DateType32 date;
        int modTime;
        int unit;
    };

    CompareVendorsDialog(const CItem& item, const CUnit& unit);
    std::vector<FormBinding> GetBindings();

    // -- What it shows

    // Without a unit it takes the item's base unit. `sender` is the listener not to tell.
    void Refresh(const CItem& item, const CUnit& unit, CBFunctor0 sender = {});
    void FillItemDetails(const CItem& item, const CUnit& unit);
    void RefreshItemDetails();
    void ShowHideUOMLable();

    // -- Its rows (comparevendordlg_rows.cpp)

    void GetDataFromItemReceipt();
    void ReadLastPurchases();
    static std::int64_t TxnListCallBackProc(TxListTag* list, int message, const TxListChange*,
                                            void* data);
    void AddRecordedVendors();
    // Uses the vendor's last purchase up, and shows it in that unit.
    CompareVendorRow& AddRow(int vendor, int unitNumber);

    // -- Its fields

    const CItem& GetItem() const { return m_item; }
    ResultCode SetItem(const CItem& item, CBFunctor0 sender);
    void AdviseItem(CBFunctor0 listener) { m_itemAdvisors.Advise(listener); }
    void UnadviseItem(CBFunctor0 listener) { m_itemAdvisors.Unadvise(listener); }

    // -- Events

    void OnReady() override;
    std::int64_t OnEvent(FormEventType event, FormObjTag* object, std::int64_t lData1,
                         std::int64_t lData2) override;
    // Columns are counted from 1. A second click turns the order round.
    void OnColumnClick(std::int64_t column);
    void OnResize(FormSize size);
    void OnNotify(const CNotifyDataEdListElementForUI* change) override;
    void OnNotify(const CNotifySystemClosingDataSaved*) override;
    void OnItemChanged();
    // What was told of items and units before didn't reach the file.
    void OnChangesTakenBack();

    static CompareVendorsDialog* s_pCompareVendorDlg;

    CItem m_item{featurePlain};
    int m_deletedItem = 0;  // the one that was shown last, if it was deleted
    CUnit m_unit{featurePlain};
    Util::TString m_preferredVendor;  // its name
    CSimpleAdvisorSite m_itemAdvisors;
    std::string m_description, m_cost, m_price, m_markup;
    UnitText m_unitText = {};

    std::vector<CompareVendorRow> m_rows;
    std::map<int, Purchase> m_lastPurchases;  // by vendor, while the rows are made
    CompareVendorList m_list;
    std::int64_t m_sortColumn = 0;
    bool m_isAscending = false;
    FormSize m_size{};
};

}  // namespace CompareVendors
