// Item sites: how much of an item a site has and expects, when more of it is ordered there, and in
// which bins it usually lies. The list has no window; an element is named after its site and item.
#pragma once

#include <unordered_map>

#include "frame/identifiers.h"
#include "frame/registry.h"
#include "frame/small_list.h"
#include "lists/sites/el_citem_site_codes.h"
#include "lists/sites/el_citem_site_record.h"

DECLARE_ELEMENT_CLASS(CItem);
DECLARE_ELEMENT_CLASS(CSite);
struct ItemSiteDataType;

// The fields of an item site have no listeners, and their setters ask for no lock. Those that
// follow the transactions are `internal`, and so don't get in the way of who edits the others.
#define ITEM_SITE_SETTER(Name, member, Validator, manner)                          \
    FIELD_PLACE(Name, member, .With(FieldPlace::manner).With(FieldPlace::silent)); \
    virtual ResultCode Set##Name(const Name##Given& value, CBFunctor0 = {}) {      \
        return Write(placeOf##Name, value, {}, Validator(value));                  \
    }
#define ITEM_SITE_FIELD(Name, member, Validator, manner) \
    ITEM_SITE_SETTER(Name, member, Validator, manner)    \
    FIELD_GETTER(Name)

class CItemSite
    : public SmallListElement<CItemSite, ItemSiteType, ItemSiteRow, GetItemSiteListPtr> {
  public:
    using SmallListElement::SmallListElement;

    static const SmallListInfo info;
    static constexpr char holderCheck[] = "m_pItemSite != 0";

    ITEM_SITE_FIELD(SiteId, site, ValidateSiteId, unlocked);
    ITEM_SITE_FIELD(ItemId, item, ValidateItemId, unlocked);
    virtual ResultCode ValidateSiteId(const int& site) const;
    virtual ResultCode ValidateItemId(const int& item) const;
    // The caller deletes them. Null for a number that the validator refuses.
    virtual CSite* GetSite() const;
    virtual CItem* GetItem() const;

    virtual ResultCode ValidateQuantity(const BalType&) const { return Result::ok; }
    ITEM_SITE_FIELD(QntyOnPendingTransfers, onPendingTransfers, ValidateQuantity, internal);

    // These five are written with every transaction that changes them. While the cache of
    // CItemSiteDataMgr is on, the getters answer from there.
    virtual BalType GetQntyOnHand() const;
    virtual BalType GetQntyOnPurchaseOrder() const;
    virtual BalType GetQntyOnSalesOrder() const;
    virtual BalType GetQntyToBeBuiltByPendingBuildTxns() const;
    virtual BalType GetQntyRequiredByPendingBuildTxns() const;
    FIELD_PLACE(QntyOnHand, onHand, .With(FieldPlace::internal));
    // Stores it in the form of a quantity.
    virtual ResultCode SetQntyOnHand(const BalType& quantity, CBFunctor0 = {});
    ITEM_SITE_SETTER(QntyOnPurchaseOrder, onPurchaseOrder, ValidateQuantity, internal);
    ITEM_SITE_SETTER(QntyOnSalesOrder, onSalesOrder, ValidateQuantity, internal);
    ITEM_SITE_SETTER(QntyToBeBuiltByPendingBuildTxns, toBeBuilt, ValidateQuantity, internal);
    ITEM_SITE_SETTER(QntyRequiredByPendingBuildTxns, requiredByBuilds, ValidateQuantity, internal);
    // All five at once. False when the record had them already.
    bool SetQuantities(const ItemSiteDataType& quantities);

    ITEM_SITE_FIELD(ReorderLevel, reorderLevel, ValidateQuantity, unlocked);
    ITEM_SITE_FIELD(AssemblyBuildPoint, buildPoint, ValidateQuantity, unlocked);
    ITEM_SITE_FIELD(ReorderInventoryQnty, reorderInventory, ValidateQuantity, unlocked);
    ITEM_SITE_FIELD(ReorderAssemblyQnty, reorderAssembly, ValidateQuantity, unlocked);

    // A bin of the element's site, or none.
    ITEM_SITE_FIELD(DefaultPurchaseBinId, purchaseBin, ValidateDefaultPurchaseBinId, unlocked);
    ITEM_SITE_FIELD(DefaultSalesBinId, salesBin, ValidateDefaultSalesBinId, unlocked);
    virtual ResultCode ValidateDefaultPurchaseBinId(const int& bin) const { return CheckBin(bin); }
    virtual ResultCode ValidateDefaultSalesBinId(const int& bin) const { return CheckBin(bin); }

    LIST_IDENTIFIERS();

    // The item sites of a merged site or bin become the survivor's, unless it has its own for the
    // item. Their quantities follow the lines, which the caller moves in the same transaction.
    static Util::Status MergeSiteAcrossItems(const CSite& merged, const CSite& survivor);

    // The element's write lock and that of the whole list, both or none.
    virtual bool AcquireLocks4BothItemSiteElementAndList(LockReturnInfoType* info);
    virtual void ReleaseLocks4BothItemSiteElementAndList();

    // Adds the quantities of an item to those of the one that it is merged into, site by site, and
    // deletes its item sites. LastFailure says why not.
    static bool MergeItemAcrossSites(const CItem& merged, const CItem& survivor);
    static void CopyIntFields(void* to, const void* from);

    // The name is a key of numbers; people read "Board at Main Warehouse".
    char* GetQualifiedNameForAuditTrail(char* buffer) const override;
    ResultCode ValidateName(const char* name) override;
    ResultCode SetName(const char* name, CBFunctor0 = {}) override;
    // Names the element after its site and item.
    ResultCode SetDataBeforeValidate() override;
    ResultCode Validate(FormWinTag* form, void* data) override;
    void SetPopMenuState(SetMenuStateTag* state, short) override;
    ResultCode VerifyStart(unsigned char fix) override;
    void VerifyStop() override;
    bool VerifyData(unsigned char* fixed, unsigned char fix, std::uint64_t size,
                    UList<VerifyIfcType>* clients) override;
    bool ListNeedsToBeVerified() const override { return true; }
    void DumpData(const char*) override {}

  private:
    ResultCode CheckBin(int bin) const;
};
#undef ITEM_SITE_FIELD
#undef ITEM_SITE_SETTER

inline bool IsItemIDValid(const int& item) { return item != 0 && item != newRecNum; }
// 0 is no particular site.
inline bool IsSiteIDValid(const int& site) { return site != newRecNum; }

// The name of an item site: "12-345" for item 345 at site 12.
Util::TString FormatItemSiteKey(int item, int site);
// 0 when the pair has no record.
int GetItemSiteIDByItemAndSite(const int& item, const int& site);
// Adds the item sites of a site, by the record numbers of their items.
void GetItemSiteIDsBySite(const int& site, std::unordered_map<int, int>& itemSites);
// The element of the pair, or a new and empty one; the caller deletes it. Null for an invalid
// number.
CItemSite* CreateItemSiteFromIDs(const int& item, const int& site);
CItemSite* CreateItemSiteFromElements(const CItem& item, const CSite& site);
// For an item that goes, inside its transaction.
Util::Status DeleteItemSitesForItem(const CItem& item);

inline constexpr ListOrder ItemSiteCompare = CompareByName;
ListProcedure ItemSiteProc;

extern template class RefCountedRecord<ItemSiteType>;
extern template class ListElement<CItemSite, ItemSiteType, ItemSiteRow, GetItemSiteListPtr>;
extern template class SmallListElement<CItemSite, ItemSiteType, ItemSiteRow, GetItemSiteListPtr>;
