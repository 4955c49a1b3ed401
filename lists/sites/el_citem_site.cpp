/*
 * Keeps the records that pair an item with a site or bin: how they are stored, named, found,
 * checked and verified. The name is made from both numbers and lookups go by it, so
 * SetDataBeforeValidate must run after a change of item or site and before the element is saved.
 * Five quantities can be read from the record or from the cache of CItemSiteDataMgr, while the
 * setters write to the record. A verification goes from VerifyStart through VerifyData to
 * VerifyStop, which share the totals that were read at the start.
 */
#include "lists/sites/el_citem_site.h"

#include <algorithm>
#include <array>

#include "lists/items/el_citem.h"
#include "lists/sites/el_csite.h"
#include "lists/sites/itemsitedatamgr.h"
#include "platform/filewarden/active_file.h"
#include "platform/frontdesk/texts.h"
#include "platform/rollbook/columns.h"
#include "platform/rollbook/list_locks.h"
#include "platform/rollbook/list_questions.h"

using namespace OvEnumerations;

template struct ElementClass<CItemSite>;
// The header declares this template and the two below as extern, so the other units link to the
// code that is made here.
template class RefCountedRecord<ItemSiteType>;
template class ListElement<CItemSite, ItemSiteType, ItemSiteRow, GetItemSiteListPtr>;
template class SmallListElement<CItemSite, ItemSiteType, ItemSiteRow, GetItemSiteListPtr>;

namespace {

using Cache = CItemSiteDataMgr;
using Record = ItemSiteType;
using Row = ItemSiteRow;
using Engine = EngineColumns<Record>;

// clang-format off
constexpr auto layout = RecordLayout(
    COLUMN(name, "name"),
    COLUMN(item, "item_id").Names(EL_ITEM),
    COLUMN(site, "site_id").Names(EL_SITE),
    COLUMN(onHand, "on_hand").Internal(),
    COLUMN(onPurchaseOrder, "on_purchase_orders").Internal(),
    COLUMN(onSalesOrder, "on_sales_orders").Internal(),
    COLUMN(onPendingTransfers, "on_pending_transfers").Internal(),
    COLUMN(toBeBuilt, "to_be_built").Internal(),
    COLUMN(requiredByBuilds, "required_by_builds").Internal(),
    COLUMN(reorderLevel, "reorder_point"),
    COLUMN(buildPoint, "build_point"),
    COLUMN(reorderInventory, "reorder_up_to"),
    COLUMN(reorderAssembly, "build_up_to"),
    COLUMN(purchaseBin, "purchase_bin_id").Names(EL_SITE),
    COLUMN(salesBin, "sales_bin_id").Names(EL_SITE),
    COLUMN(listIdent, "list_id"),
    COLUMN(externalIdent, "external_id"),
    Engine::Deleted(),
    Engine::Hidden(),
    Engine::ToBeDeleted(),
    Engine::Created(),
    Engine::Modified(),
    NeverStored(MEMBER(reserved1), MEMBER(reserved2), MEMBER(reserved3), MEMBER(reserved4),
                MEMBER(reserved5), MEMBER(reserved6), MEMBER(reserved7)));
// clang-format on

constinit const DataListInfo itemSiteInfo(layout);

// What the lines of all items come to, while the list is verified.
struct {
    // While this is false, VerifyData reads the totals of its own item instead.
    bool isRead = false;
    std::int64_t foreignChanges = 0;
    Cache::Entries entries;
} totalsAtStart;

constexpr ListResultText results[] = {
    {SiteResult::inReviewCopy, Strings::moreRefusals, 1826, 0, reviewCopyHelp},
};

}  // namespace

constinit const SmallListInfo CItemSite::info = [] {
    SmallListInfo values{};
    values.hiddenField = 5000;
    values.listTitle = 37;
    values.width = 150;
    std::ranges::copy(std::array<short, 4>{1, 0, 11, 15}, values.columnFields);
    values.listWindow = 15189;
    values.dictionary = 39;
    values.component = 17;
    values.elementLabel = 239;
    values.helpFlags = 0;
    values.results = results;
    return values;
}();

// Site 0 passes, as it stands for no particular site; an item number of 0 is refused below.
ResultCode CItemSite::ValidateSiteId(const int& site) const {
    return IsSiteIDValid(site) ? Result::ok : ItemSiteResult::invalidSite;
}

ResultCode CItemSite::ValidateItemId(const int& item) const {
    return IsItemIDValid(item) ? Result::ok : ItemSiteResult::invalidItem;
}

// Site 0 passes the validator, so an element without a particular site gives a CSite for record 0
// and not null.
CSite* CItemSite::GetSite() const {
    const int site = GetSiteId();
    return Result::Failed(ValidateSiteId(site)) ? nullptr : new CSite(site, featurePlain);
}

CItem* CItemSite::GetItem() const {
    const int item = GetItemId();
    return Result::Failed(ValidateItemId(item)) ? nullptr : new CItem(item, featurePlain);
}

// With the cache on, this doesn't look at the record, so it need not return what a setter has just
// written. Code that needs the stored value uses Read, as SetQuantities does.
BalType CItemSite::GetQntyOnHand() const {
    return Cache::ItemSiteCacheEnabled() ? Cache::GetQntyOnHand(GetItemId(), GetSiteId())
                                         : Read(placeOfQntyOnHand);
}

BalType CItemSite::GetQntyOnPurchaseOrder() const {
    return Cache::ItemSiteCacheEnabled() ? Cache::GetQntyOnPurchaseOrder(GetItemId(), GetSiteId())
                                         : Read(placeOfQntyOnPurchaseOrder);
}

BalType CItemSite::GetQntyOnSalesOrder() const {
    return Cache::ItemSiteCacheEnabled() ? Cache::GetQntyOnSalesOrder(GetItemId(), GetSiteId())
                                         : Read(placeOfQntyOnSalesOrder);
}

BalType CItemSite::GetQntyToBeBuiltByPendingBuildTxns() const {
    return Cache::ItemSiteCacheEnabled()
               ? Cache::GetQntyToBeBuiltByPendingBuildTxns(GetItemId(), GetSiteId())
               : Read(placeOfQntyToBeBuiltByPendingBuildTxns);
}

BalType CItemSite::GetQntyRequiredByPendingBuildTxns() const {
    return Cache::ItemSiteCacheEnabled()
               ? Cache::GetQntyRequiredByPendingBuildTxns(GetItemId(), GetSiteId())
               : Read(placeOfQntyRequiredByPendingBuildTxns);
}

// Compares with the record itself and not with the getters, which may answer from the cache. Equal
// values aren't written, so the result tells VerifyData that the record was wrong and FollowLines
// that it needs saving.
bool CItemSite::SetQuantities(const ItemSiteDataType& quantities) {
    bool differs = false;
    const auto set = [&](const auto& place, const BalType& quantity) {
        if (Read(place) == quantity) return;
        Write(place, quantity);
        differs = true;
    };
    set(placeOfQntyOnHand, quantities.qntyOnHand);
    set(placeOfQntyOnPurchaseOrder, quantities.qntyOnPurchaseOrder);
    set(placeOfQntyOnSalesOrder, quantities.qntyOnSalesOrder);
    set(placeOfQntyToBeBuiltByPendingBuildTxns, quantities.qntyToBeBuiltByPendingBuildTxns);
    set(placeOfQntyRequiredByPendingBuildTxns, quantities.qntyRequiredByPendingBuildTxns);
    return differs;
}

// The flag is set on a copy, so that the record holds a quantity even if the caller passes a value
// without it.
ResultCode CItemSite::SetQntyOnHand(const BalType& quantity, CBFunctor0) {
    BalType stored = quantity;
    stored.flags |= BalType::quantity;
    return Write(placeOfQntyOnHand, stored, {}, ValidateQuantity(quantity));
}

// The answer depends on the site that is set now. A bin under site 12 passes while the element is
// at 12 and fails once it is moved to 15; SetDataBeforeValidate then puts 0 in its place.
ResultCode CItemSite::CheckBin(int recNum) const {
    const CSite bin(recNum, featurePlain);
    const bool fits = bin.IsNotValid() || bin.GetParent().GetRecNum() == GetSiteId();
    return fits ? Result::ok : ItemSiteResult::invalidSite;
}

bool CItemSite::AcquireLocks4BothItemSiteElementAndList(LockReturnInfoType* info) {
    return EdListLockElementAndList(*this, info);
}

void CItemSite::ReleaseLocks4BothItemSiteElementAndList() { EdListReleaseElementAndList(*this); }

void CItemSite::CopyIntFields(void* to, const void* from) {
    itemSiteInfo.Copy(to, from, allFields);
}

// The buffer first holds the item's name, which then goes into the phrase that overwrites it. It
// must have room for the whole phrase, since strcpy checks no length.
char* CItemSite::GetQualifiedNameForAuditTrail(char* buffer) const {
    constexpr int itemAtSite = 60;
    char site[elementLineSize];
    CItem(GetItemId(), featurePlain).GetQualifiedName(buffer);
    CSite(GetSiteId(), featurePlain).GetQualifiedName(site);
    return std::strcpy(buffer, Text(Strings::phrases, itemAtSite, buffer, site).c_str());
}

ResultCode CItemSite::ValidateName(const char* name) {
    return name ? Result::ok : Result::invalidArgument;
}

ResultCode CItemSite::SetName(const char* name, CBFunctor0) {
    return Write(PLACE_OF(name).With(FieldPlace::unlocked).With(FieldPlace::silent), name, {},
                 ValidateName(name));
}

// A refused item number is reported before a refused site. The bins are checked in either case,
// because a new site can make them wrong.
ResultCode CItemSite::SetDataBeforeValidate() {
    ResultCode result = ValidateItemId(GetItemId());
    if (!Result::Failed(result)) result = ValidateSiteId(GetSiteId());
    // Bins are those of the site.
    if (Result::Failed(CheckBin(GetDefaultPurchaseBinId()))) SetDefaultPurchaseBinId(0);
    if (Result::Failed(CheckBin(GetDefaultSalesBinId()))) SetDefaultSalesBinId(0);
    if (!Result::Failed(result)) {
        const Util::TString key = FormatItemSiteKey(GetItemId(), GetSiteId());
        // Writes the name only when it differs, so an element whose item and site stayed the same
        // gets no change from here.
        if (std::strcmp(key.c_str(), GetName()) != 0) SetName(key.c_str());
    }
    TrimLeadingSpaces(this);
    return result;
}

ResultCode CItemSite::Validate(FormWinTag* form, void*) {
    ResultCode refusal = SmallList::AskToSave(*this, nullptr);
    if (Result::Failed(refusal)) return refusal;
    // The name has to be made before the checks below, which work with it. A refused item or site
    // isn't returned at once: a refusal of the name or the room comes first, and CheckNamesake
    // gets this result.
    const ResultCode result = SetDataBeforeValidate();
    refusal = SmallList::CheckNameAndRoom(*this);
    if (Result::Failed(refusal)) return refusal;
    return SmallList::CheckNamesake(*this, form, result);
}

void CItemSite::SetPopMenuState(SetMenuStateTag* state, short) {
    if (!state->m_skip) SetPopElfReportsMenuState(state, *this, true);
}

// One query for all items, which holds until another user may have sold something.
ResultCode CItemSite::VerifyStart(unsigned char fix) {
    totalsAtStart = {};
    // The count is taken before the totals are read. A change that another user makes during the
    // reading then shows as a difference later, and the totals aren't used.
    totalsAtStart.foreignChanges = ActiveDatabase().ForeignChanges();
    // A failed reading doesn't stop the verification; it only costs a query for each element.
    totalsAtStart.isRead =
        Succeeded(CItemSiteDataMgr::ReadTotals(everyItem, totalsAtStart.entries));
    return SmallListElement::VerifyStart(fix);
}

void CItemSite::VerifyStop() {
    totalsAtStart = {};
    SmallListElement::VerifyStop();
}

// Puts the right quantities into the element and sees whether that changed anything. False means
// wrong and not fixed, refused by the base class, or totals that couldn't be read; in the last
// case the caller's flag is left as it was.
bool CItemSite::VerifyData(unsigned char* fixed, unsigned char fix, std::uint64_t size,
                           UList<VerifyIfcType>* clients) {
    constexpr int wrongStock = 346;
    using Entry = CItemSiteDataMgr::CachedItemSiteDataType;
    CItemSiteDataMgr::Entries now;
    const bool holds =
        totalsAtStart.isRead && totalsAtStart.foreignChanges == ActiveDatabase().ForeignChanges();
    if (!holds && !Succeeded(CItemSiteDataMgr::ReadTotals(GetItemId(), now))) return false;
    // The binary search needs the entries in the order of their item numbers, whichever of the two
    // lists it gets. The sites within one item are few enough to search one by one.
    const auto totals = std::ranges::equal_range(holds ? totalsAtStart.entries : now, GetItemId(),
                                                 {}, &Entry::itemId);
    const auto total = std::ranges::find(totals, GetSiteId(), &Entry::siteId);
    // A pair without a total has no lines, so its record is held against empty quantities. The
    // element is changed here even when nothing is to be fixed.
    const bool isWrong =
        SetQuantities(total == totals.end() ? ItemSiteDataType() : total->quantities);
    if (isWrong) {
        ProblemCheckpoint problem;
        problem.LogProblem(wrongStock, GetRecNum());
        if (fix) problem.ProblemFixed();
    }
    if (fixed) *fixed = fix && isWrong;
    // Takes back what SetQuantities wrote, before the base class sees the element.
    if (!fix) DropChanges();
    // The call stands first so that the base class does its checks even when the quantities are
    // wrong.
    return SmallListElement::VerifyData(fixed, fix, size, clients) && (fix || !isWrong);
}

// The site comes first in the name, though last in the parameters: item 7 at site 3 is "3-7". This
// keeps the items of one site together in the list, which GetItemSiteIDsBySite relies on.
Util::TString FormatItemSiteKey(int item, int site) {
    Util::TString key;
    key.Format("%d-%d", site, item);
    return key;
}

// Finds the pair by its name alone, so a record whose name doesn't match its numbers isn't found.
int GetItemSiteIDByItemAndSite(const int& item, const int& site) {
    return EdListStringToItem(GetItemSiteListPtr(), FormatItemSiteKey(item, site).c_str(), 0,
                              searchExact);
}

// Their names begin alike, and so they follow each other in the list.
void GetItemSiteIDsBySite(const int& site, std::unordered_map<int, int>& itemSites) {
    const ListIndex order = GetItemSiteListPtr()->GetIndex();
    // No valid item has number 0, so for site 12 the search starts at "12-0", ahead of the site's
    // real names.
    const std::string first =
        std::move(SortKey().Add(FormatItemSiteKey(0, site).c_str())).GetBytes();
    CItemSite itemSite;
    // Loads the record for each probe, but the binary search needs only about 10 probes for 1000
    // records. It holds only while the index is sorted by ItemSiteCompare.
    const auto isBefore = [&](int recNum) {
        itemSite.SetRecNum(recNum);
        return ItemSiteCompare.GetKey(itemSite) < first;
    };
    for (auto next = std::ranges::partition_point(*order, isBefore); next != order->end(); ++next) {
        itemSite.SetRecNum(*next);
        // Compares the number and not the start of the name, so the items of site 120 aren't taken
        // for those of site 12.
        if (itemSite.GetSiteId() != site) break;
        itemSites[itemSite.GetItemId()] = *next;
    }
}

CItemSite* CreateItemSiteFromIDs(const int& itemId, const int& siteId) {
    if (!Util::Ops::Verify(IsSiteIDValid(siteId) && IsItemIDValid(itemId),
                           "IsSiteIDValid(siteId) && IsItemIDValid(itemId)")) {
        return nullptr;
    }
    const int found = GetItemSiteIDByItemAndSite(itemId, siteId);
    // The lookup says 0 for a missing pair, which must become newRecNum here. The new element has
    // neither item nor site yet; the caller sets both.
    return new CItemSite(found != 0 ? found : newRecNum, featurePlain);
}

CItemSite* CreateItemSiteFromElements(const CItem& item, const CSite& site) {
    return CreateItemSiteFromIDs(item.GetRecNum(), site.GetRecNum());
}

// Both orders go by name, as the search by site requires. The name length of 62 leaves one of the
// record's 63 bytes for the closing zero.
constinit const ListDescription itemSiteList{
    .type = EL_ITEM_SITE,
    .name = "ItemSites",
    .table = "item_sites",
    .id = 72,
    .rowSize = sizeof(ItemSiteRow),
    .nameLength = 62,
    .records = 200,
    .layout = &itemSiteInfo,
    .orders = {.view = ItemSiteCompare, .qualified = ItemSiteCompare},
    .procedure = ItemSiteProc,
};
