// Shows each active inventory part and assembly with its own reorder point, and with the reorder
// point and the maximum that it has at one site. OK writes all that was changed in one transaction,
// also for the sites that were shown before. There is one such dialog at a time.
#pragma once

#include <map>
#include <memory>
#include <vector>

#include "lists/sites/item_inventory_site_info_row.h"
#include "lists/sites/site_table_dialog.h"

class SiteInventorySiteInfoRow {
  public:
    // The row on which the columns stand while there is none.
    SiteInventorySiteInfoRow();
    // `itemSite` is 0 where the item has none at the site.
    SiteInventorySiteInfoRow(const CItem& item, int site, int itemSite);

    int GetItemRecNum() const { return m_itemRecNum; }
    const Util::TString& GetName() const { return m_name; }
    // Of an assembly, its build point.
    const BalType& GetGlobalReorderPoint() const { return m_globalPoint; }
    ResultCode SetGlobalReorderPoint(const BalType& point, CBFunctor0 = {});
    // At the shown site.
    ItemInventorySiteInfoRow& AtSite() const { return *m_atSites.at(m_site); }
    void ShowSite(int site, int itemSite);

    // Whether anything has been entered in it, for whichever site.
    bool IsChanged() const;
    void FollowItem(const CItem& item);
    void FollowItemSite(const CItemSite& itemSite);

    // The element that takes the global reorder point, if it has its write lock.
    CItem& GetEditedItem();
    // Of the item sites that are to be written.
    bool AcquireInternalLocks() const;
    void ReleaseInternalLocks() const;
    // A point that the item doesn't take is no failure; the item's name is added to `refused`.
    Util::Status Save(std::string& refused);

  private:
    int m_itemRecNum = 0;
    OvEnumerations::ItemTypeType m_type = OvEnumerations::ITEM_INVENTORY;
    Util::TString m_name;
    BalType m_globalPoint = refBalEmptyQty;
    bool m_isGlobalPointChanged = false;
    int m_site = 0;
    // What was entered for each site, and the shown one.
    std::map<int, std::unique_ptr<ItemInventorySiteInfoRow>> m_atSites;
    struct Unlock {
        void operator()(CItem* item) const;
    };
    std::unique_ptr<CItem, Unlock> m_edited;
};

class SiteInventorySiteInfoDialog final : public SiteTableDialog,
                                          TableSource<SiteInventorySiteInfoRow> {
  public:
    using Row = SiteInventorySiteInfoRow;
    static constexpr short siteField = 102;
    static constexpr short globalColumn = firstColumn;

    // Opens the dialog, or turns the open one to the site. 0 is no site yet.
    static void ShowDialog(int site);

    explicit SiteInventorySiteInfoDialog(int site) : m_site(site, featurePlain) {}
    ~SiteInventorySiteInfoDialog() override;

    const CSite& GetSite() const { return m_site; }
    // Refuses a bin.
    ResultCode ValidateSite(const CSite& site);
    ResultCode SetSite(const CSite& site, CBFunctor0 sender = {});
    void AdviseSite(CBFunctor0 listener) { m_listeners.Advise(listener); }
    void UnadviseSite(CBFunctor0 listener) { m_listeners.Unadvise(listener); }
    BinderOf<const CSite&>* SiteBinder() const;

    // Makes the rows anew, but for what was entered in them.
    bool LoadForm();
    // Null for a row that there isn't.
    Row* GetTableRowData(int row);

  private:
    void EnableSiteColumns();
    Util::Status SaveRows(std::string& refused);
    void OnResize(int width, int height);

    void OnReady() override;
    void OnChanged(short object) override;
    void OnRefused(short object, ResultCode result) override;
    bool OnSave() override;
    std::int64_t OnEvent(FormEventType event, FormObjTag* object, std::int64_t lData1,
                         std::int64_t lData2) override;
    bool CopyCell(int from, int to, short column) override;
    void OnNotifyEdListChanged(const CNotifyDataEdListElement& data) override;
    void OnSiteChanged(const CSite& site, bool isGone);
    void OnChangesTakenBack(const EdListTag* list) override;

    int GetRowCount() override { return static_cast<int>(m_rows.size()); }
    Row& RowAt(int row) override { return m_rows[row]; }
    std::vector<FormBinding> GetColumns() override;
    bool CanChange(int row, short column) override;
    void OnCellRefused(int, short, ResultCode result) override {
        OnTableValidateFieldFailed(result);
    }

    CSite m_site;
    CSimpleAdvisorSite m_listeners;
    std::vector<Row> m_rows;
    bool m_isSaving = false;
};
