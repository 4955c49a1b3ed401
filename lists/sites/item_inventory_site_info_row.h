// What an item that is being edited has at one site or in one bin. The item keeps its rows until it
// is saved: the quantity then goes into the opening adjustments, the rest into the item site.
#pragma once

#include <memory>

#include "lists/sites/el_citem_site.h"
#include "lists/sites/el_csite.h"
#include "platform/entrymill/item_types.h"

class ItemInventorySiteInfoDialog;

class ItemInventorySiteInfoRow final {
  public:
    using ItemType = OvEnumerations::ItemTypeType;

    // Dialog and site may be null.
    ItemInventorySiteInfoRow(ItemInventorySiteInfoDialog* dialog, const CSite* site, int item,
                             ItemType type);
    // `itemSite` is 0 for a pair that has no record yet.
    ItemInventorySiteInfoRow(int site, int item, ItemType type, int itemSite);
    ItemInventorySiteInfoRow(const ItemInventorySiteInfoRow&) = delete;
    ItemInventorySiteInfoRow& operator=(const ItemInventorySiteInfoRow&) = delete;
    ~ItemInventorySiteInfoRow();
    // The caller deletes it. It holds no lock.
    ItemInventorySiteInfoRow* Clone() const { return new ItemInventorySiteInfoRow(m_data); }

    void SetParentDialog(ItemInventorySiteInfoDialog* dialog) { m_data.dialog = dialog; }
    void SetItemRecNum(int item) { m_data.item = item; }
    int GetSiteRecNum() const { return m_data.site; }
    bool GetIsSubSite() const { return m_data.isBin; }
    // Whether the site has been deleted since. The row then gives up its item site.
    bool IsDeleted();

    // -- Its cells

    // The name as it is shown: that of a bin is indented.
    const Util::TString& GetSite() const { return m_data.name; }
    ResultCode SetSite(const Util::TString& name, CBFunctor0 = {});
    const BalType& GetQOH() const { return m_data.onHand; }
    ResultCode SetQOH(const BalType& quantity, CBFunctor0 = {});
    ResultCode ValidateQOH(const BalType& quantity);
    // Of a part its reorder point and its maximum, of an assembly those for building it. Where both
    // are given, the first lies below the second.
    const BalType& GetReorder() const { return m_data.reorder; }
    ResultCode SetReorder(const BalType& quantity, CBFunctor0 = {});
    ResultCode ValidateReorder(const BalType& quantity);
    const BalType& GetReorderQnty() const { return m_data.maximum; }
    ResultCode SetReorderQnty(const BalType& quantity, CBFunctor0 = {});
    ResultCode ValidateReorderQnty(const BalType& quantity);
    // The caller owns them.
    BinderOf<const Util::TString&>* SiteBinder() const;
    BinderOf<const BalType&>* QOHBinder() const;
    BinderOf<const BalType&>* ReorderBinder() const;
    BinderOf<const BalType&>* ReorderQntyBinder() const;

    const CSite& GetDefaultPurchaseBin() const { return m_data.purchaseBin; }
    ResultCode SetDefaultPurchaseBin(const CSite& bin, CBFunctor0 = {});
    const CSite& GetDefaultSalesBin() const { return m_data.salesBin; }
    ResultCode SetDefaultSalesBin(const CSite& bin, CBFunctor0 = {});

    // Takes its three quantities as they are, which doesn't count as a change.
    void SetFromItemSite(const CItemSite* itemSite);

    // -- Saving

    // That of the dialog's item, whose sites count as edited from then on. A person is told why it
    // is refused.
    bool AcquireWriteLock();
    // Of the item site, where there is one.
    bool AcquireInternalLock(LockReturnInfoType* info = nullptr);
    void ReleaseInternalLock();
    // Whether there is anything to save; the quantity on hand is never written here.
    bool IsChanged() const;
    Util::Status SaveUserInfo(ItemType type);

  private:
    struct Data {
        ItemInventorySiteInfoDialog* dialog = nullptr;
        int site = 0, item = 0, itemSite = 0;
        Util::TString name;
        BalType onHand = ItemSiteType::blankQuantity;
        BalType reorder = refBalEmptyQty, maximum = refBalEmptyQty;
        CSite purchaseBin{featurePlain}, salesBin{featurePlain};
        bool isBin = false;
        bool isReorderChanged = false, isMaximumChanged = false;
        bool isPurchaseBinChanged = false, isSalesBinChanged = false;
    };

    explicit ItemInventorySiteInfoRow(const Data& data) : m_data(data) {}
    void CreateItemSiteAndInitQty(int itemSite, ItemType type);
    void TakeQuantities(const CItemSite& itemSite, ItemType type);

    Data m_data;
    std::unique_ptr<CItemSite> m_locked;  // while the row holds the internal lock
};

// A reorder point or a maximum of zero shows as an empty cell.
inline BalType EmptyIfZero(const BalType& quantity) {
    return quantity.IsZero() ? refBalEmptyQty : quantity;
}
