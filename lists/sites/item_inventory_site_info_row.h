// What an item that is being edited has at one site or in one bin. The item keeps its rows until it
// is saved: the quantity then goes into the opening adjustments, the rest into the item site.
#pragma once

#include <memory>

#include "lists/sites/el_citem_site.h"
#include "lists/sites/el_csite.h"
#include "platform/entrymill/item_types.h"

class ItemInventorySiteInfoRow final {
  public:
    // `itemSite` is 0 for a pair that has no record yet.
    ItemInventorySiteInfoRow(int site, int item, OvEnumerations::ItemTypeType type, int itemSite);
    ~ItemInventorySiteInfoRow();

    int GetSiteRecNum() const { return m_site; }
    void SetItemRecNum(int item) { m_item = item; }
    // Whether the site has been deleted since. The row then gives up its lock.
    bool IsDeleted();

    const BalType& GetQOH() const { return m_onHand; }
    ResultCode SetQOH(const BalType& quantity, CBFunctor0 = {});
    // Of a part its reorder point and its maximum, of an assembly those for building it.
    const BalType& GetReorder() const { return m_reorder; }
    ResultCode SetReorder(const BalType& quantity, CBFunctor0 = {});
    const BalType& GetReorderQnty() const { return m_maximum; }
    ResultCode SetReorderQnty(const BalType& quantity, CBFunctor0 = {});
    const CSite& GetDefaultPurchaseBin() const { return m_purchaseBin; }
    ResultCode SetDefaultPurchaseBin(const CSite& bin, CBFunctor0 = {});
    const CSite& GetDefaultSalesBin() const { return m_salesBin; }
    ResultCode SetDefaultSalesBin(const CSite& bin, CBFunctor0 = {});

    // Of the item site, where there is one.
    bool AcquireInternalLock(LockReturnInfoType* info = nullptr);
    void ReleaseInternalLock();
    // Writes what was changed, other than the quantity.
    Util::Status SaveUserInfo(OvEnumerations::ItemTypeType type);

  private:
    int m_site, m_item;
    BalType m_onHand = ItemSiteType::blankQuantity;
    BalType m_reorder = refBalEmptyQty, m_maximum = refBalEmptyQty;
    CSite m_purchaseBin{featurePlain}, m_salesBin{featurePlain};
    CItemSite m_itemSite;
    bool m_isReorderChanged = false, m_isMaximumChanged = false;
    bool m_isPurchaseBinChanged = false, m_isSalesBinChanged = false;
};
