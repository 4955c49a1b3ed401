// The edit-list side of item sites: a list without a window, a form or a menu.
#include "lists/sites/el_item_site.h"

#include "frame/refused_setters.h"
#include "lists/items/el_citem.h"
#include "lists/sites/el_csite.h"
#include "lists/sites/itemsitedatamgr.h"
#include "platform/filewarden/company_file.h"
#include "platform/rollbook/elf_list.h"
#include "platform/rollbook/list_window.h"
#include "platform/rollbook/refusals.h"
#include "platform/rollbook/session.h"

using namespace OvEnumerations;
using Util::Ops::Verify;

namespace {

// Describes the fields of an item site to the list: the references to its site and item, its
// quantities, and the entries that lists have in common.
class ElItemSiteComponent final : public ListComponent<CItemSite> {
  public:
    explicit ElItemSiteComponent(EdListTag* list) : ListComponent(list, 1) {}

    // The first argument of each entry is its field number. The numbers needn't ascend: 16 comes
    // second, and 18 stands between 10 and the name, which is 11.
    bool InitEntries() override {
        // The dictionaries that the two references point into; Element stores them in the entry.
        constexpr short sites = 38, items = 7;
        // The name is built apart from the others because its usage is changed before it is
        // declared.
        DictEntryTag name = Name(11);
        name.usage = 14;
        return Declare({
            Hidden(1),
            Itself(16),
            Element(2, DICT_MEMBER(site), sites),
            Element(3, DICT_MEMBER(item), items),
            Quantity(4, DICT_MEMBER(onHand), 240),
            Quantity(5, DICT_MEMBER(onPurchaseOrder), 241),
            Quantity(6, DICT_MEMBER(onSalesOrder), 242),
            Quantity(7, DICT_MEMBER(onPendingTransfers), 243),
            Quantity(8, DICT_MEMBER(toBeBuilt), 244),
            Quantity(9, DICT_MEMBER(requiredByBuilds), 245),
            Quantity(10, DICT_MEMBER(reorderLevel), 246),
            Quantity(18, DICT_MEMBER(reorderInventory), 279),
            name,
            Quantity(12, DICT_MEMBER(buildPoint), 247),
            Quantity(19, DICT_MEMBER(reorderAssembly), 280),
            Created(13),
            Modified(14),
            ToBeDeleted(15),
        });
    }

  private:
    static DictEntryTag Element(short field, DictPlace at, short dictionary) {
        return {
            .field = field, .type = dictElement, .at = at, .dictionary = dictionary, .usage = 6};
    }
    // The quantities differ only in field number, place and label, so type and usage are set here
    // once.
    static DictEntryTag Quantity(short field, DictPlace at, int label) {
        return {.field = field, .type = dictAmount, .at = at, .usage = 6, .label = label};
    }
};

// Decides by the kind of transaction which item types may be chosen. A service, for example, is
// refused for a site transfer, accepted for a bin transfer, and accepted on a purchase order,
// where only groups are left out.
bool CanStandOn(TViewType view, ItemTypeType type) {
    const bool isKeptInStock = type == ITEM_INVENTORY || type == ITEM_ASSEMBLY;
    switch (view) {
        case TVIEW_SITETRANSFER:
        case TVIEW_INVENTORYADJUST:
            return isKeptInStock;
        case TVIEW_BINTRANSFER:
            return isKeptInStock || type == ITEM_SERVICE || type == ITEM_NON_INVENTORY ||
                   type == ITEM_OTHER_CHARGE;
        case TVIEW_PURCHORD:
            return type != ITEM_GROUP;
        case TVIEW_ESTIMATE:
        case TVIEW_SALESORDER:
            return type != ITEM_PAYMENT && type != ITEM_SALES_TAX_GROUP;
        // Views not named above take everything but sales tax groups, so a payment passes here
        // though it is refused on estimates and sales orders.
        default:
            return type != ITEM_SALES_TAX_GROUP;
    }
}

}  // namespace

// Answers the list's messages. Few are handled here; those named in the long group go to the
// common procedure, which uses ElItemSiteComponent for the fields. A message that isn't named gets
// 0 and doesn't reach the common procedure, so a new one has to be added to the group to have an
// effect there.
std::int64_t ItemSiteProc(EdListTag* list, short view, EdProcMsgType message, std::int64_t lData1,
                          std::int64_t lData2, std::int64_t lData3) {
    const ListCall<CItemSite> call{list, view, message, lData1, lData2, lData3};
    switch (message) {
        case ELMSG_GET_LIST_FLAGS:
        // The flag is added to those already set, which stay as they are.
        case ELMSG_GET_ELEMENT_FLAGS:
            *call.Flags() |= EdListWindow::ofLaterLists;
            return 0;
        case ELMSG_COPY_RECORD_DATA:
            CItemSite::CopyIntFields(call.Record(), call.Source());
            return 1;
        case ELMSG_QUERY_SUPPORTED_2:
            return 1;
        case ELMSG_ORVA_REPORT:
        case ELMSG_GET_LIST_TITLE:
        case ELMSG_QUERY_LIST_EMPTY:
        case ELMSG_GET_ELEMENT_TEXT:
        case ELMSG_COPY_ELEMENT_NAME:
        case ELMSG_COPY_QUALIFIED_NAME:
        case ELMSG_GET_COLUMN_WIDTH:
        case ELMSG_GET_COLUMN_WIDTH_2:
        case ELMSG_PURGE_BEGIN:
        case ELMSG_PURGE_MARK_USED:
        case ELMSG_PURGE_END:
        case ELMSG_MAP_COLUMN_TO_FIELD:
        case ELMSG_NEW_ELEMENT:
        case ELMSG_NEW_RECORD_DATA:
        case ELMSG_FREE_RECORD_DATA:
        case ELMSG_GET_RECORD_FLAGS:
        case ELMSG_HIDDEN_FLAG_CHANGED:
        case ELMSG_QUERY_SUPPORTED:
        case ELMSG_REGISTER_COMPONENT:
        case ELMSG_FILL_HELP_INFO:
            return CommonListProcedure<CItemSite, ElItemSiteComponent>(call);
        default:
            return 0;
    }
}

void GetItemSiteListForParentSiteInclNull(int item, int site, std::vector<ItemSiteInfoType>& rows) {
    StockByPlace places;
    // Reads the item's stock at all places up to the end of its history; the loop below picks out
    // the site. If the read fails, `rows` stays as it was.
    const Util::Status status = ItemHistRead(ElementRef(EL_ITEM, item), endOfHistory, places);
    if (!Verify(status.Succeeded(), "pDQE->ExecuteQuery().Succeeded()")) return;
    for (const auto& [place, stock] : places) {
        // The values follow the order of the members of ItemSiteInfoType: item, bin, quantity,
        // site.
        if (place.site == site) rows.push_back({item, place.bin, stock.onHand, site});
    }
}

ElfListType* CreateInventoryItemElfList(TViewType view) {
    // Callers must expect null, which means that the items couldn't be refreshed; a list without
    // items is a valid result.
    if (!CItem::Succeeded(EdListRefreshList(GetItemListPtr()))) return nullptr;
    std::vector<int> items;
    AnyElement<CItem>(0, [&](const CItem& item) {
        if (CanStandOn(view, item.GetType())) items.push_back(item.GetRecNum());
        // Returning false keeps the walk going, so that every item is looked at.
        return false;
    });
    return new ElfListType(std::move(items));
}

Util::Status DeleteItemSitesForSite(const CSite& site) {
    DBMgr::DMTransactionHelper transaction;
    Util::Status status = transaction.GetStatus();
    // The refresh comes before the numbers are collected, so that the item sites to delete are
    // taken from a current list.
    if (status.Succeeded()) status = EdListRefreshList(GetItemSiteListPtr());
    if (status.Failed()) return status;
    std::unordered_map<int, int> itemSites;
    GetItemSiteIDsBySite(site.GetRecNum(), itemSites);
    for (const auto& [item, recNum] : itemSites) {
        // A single failure leaves the function before Commit, so the deletions made up to then
        // don't take effect either.
        if (!CItemSite(recNum, featurePlain).DeleteElement()) {
            return CItemSite::GetLastFailure(Refusal::notDeleted);
        }
    }
    return transaction.Commit();
}

ResultCode MoveAllItemsToDefaultSite(const int& defaultSiteId) {
    if (!GetItemSiteListPtr() || !GetItemSiteListPtr()->GetCache()) return Result::fail;
    // Neither 0 nor the number of a record still to be written names a stored site, so quantities
    // can't be filed under it.
    if (!Verify(defaultSiteId != 0 && defaultSiteId != newRecNum,
                "defaultSiteId != EL_EMPTY_ELEMENT && defaultSiteId != EL_NEW_ELEMENT")) {
        return ItemSiteResult::noDefaultSite;
    }
    // The default view is the site transfer, for which CanStandOn accepts just inventory parts and
    // assemblies.
    const std::unique_ptr<ElfListType> items(CreateInventoryItemElfList());
    CItemSiteDataMgr::ItemSiteMap found;
    // One query fetches the quantities of all the items at this site; the loop then only looks
    // them up by the key of item and site. Stock at other sites isn't asked for and doesn't move.
    if (!items || !CItemSite::Succeeded(CItemSiteDataMgr::GetItemSitesInfoFromComputedColumn(
                      everyQuantity, items->m_elements, {defaultSiteId}, endOfHistory, found))) {
        return Result::fail;
    }
    ResultCode result = Result::ok;
    for (const int item : items->m_elements) {
        const auto there = found.find(CItemSiteDataMgr::GetItemSiteKeyFromIds(item, defaultSiteId));
        // An item without an entry has no lines at the site and gets no item site.
        if (there == found.end()) continue;
        const std::unique_ptr<CItemSite> itemSite(CreateItemSiteFromIDs(item, defaultSiteId));
        itemSite->SetQuantities(there->second);
        if (!AllTaken({itemSite->SetItemId(item), itemSite->SetSiteId(defaultSiteId)}) ||
            Result::Failed(itemSite->Save())) {
            // The failure is remembered and the loop goes on, so notSaved means that at least one
            // item site is missing while others may have been written.
            result = ItemSiteResult::notSaved;
        }
    }
    return result;
}
