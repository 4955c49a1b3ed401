// Where an item stands: moves within the list, taking a change back, what a clean-up has to keep,
// and how filters on items combine.
#include "frame/move_checks.h"
#include "frame/purge.h"
#include "lists/accounts/el_caccnt.h"
#include "lists/items/el_ccategory.h"
#include "lists/items/el_citem.h"
#include "lists/items/el_citem_pending.h"
#include "lists/items/el_item.h"
#include "lists/items/el_item_types.h"
#include "lists/names/el_cname.h"
#include "lists/pricing/itempricemgr.h"
#include "lists/sites/item_inventory_site_info_row.h"
#include "lists/small/el_cpmet.h"
#include "platform/confirmkit/confirm.h"
#include "platform/extrapack/notepad_data.h"
#include "platform/filewarden/active_file.h"
#include "platform/rollbook/actions.h"
#include "platform/rollbook/list_references.h"
#include "platform/rollbook/refusals.h"
#include "platform/rollbook/undo.h"

using namespace OvEnumerations;

// -- Moves

namespace {

// Warnings, by their numbers.
constexpr int sameNameOtherType = 247, ofOtherType = 316, amongOtherTypes = 317,
              financeChargeStays = 342, cantBeSub = 359, assembliesStay = 1354,
              fixedAssetsStay = 1464;

// The last step of both: the place is free, or the item there may become one with this one.
bool IsPlaceFree(EdListTag* list, short view, CItem* item, const CItem* parent) {
    CItem other(featurePlain);
    if (!EdListFindDuplicate(item, &other, view, nullptr, parent)) return true;
    if (other.GetType() != item->GetType()) return RefuseMove(sameNameOtherType);
    if (item->IsSpecial(SPECIAL_ITEM_FINANCE_CHARGE) ||
        other.IsSpecial(SPECIAL_ITEM_FINANCE_CHARGE)) {
        return RefuseMove(financeChargeStays);
    }
    if (item->GetType() == ITEM_ASSEMBLY) return RefuseMove(assembliesStay);
    if (item->GetType() == ITEM_FIXED_ASSET) return RefuseMove(fixedAssetsStay);
    OnEdListDoMerge(list, view, item, &other, mergeSameName);
    return false;
}

}  // namespace

short ItemValidateMove(EdListTag* list, short view, CItem* moved, const CItem* target,
                       const CItem* parent) {
    if (!IsMoveApproved(*moved)) return false;
    const ItemTypeType type = moved->GetType(), lower = target->GetType();
    // Positions count from 1, so the target's own is the place of the item behind it.
    CItem next(featurePlain);
    const int position = target->GetIndexPosition();
    const bool hasNext =
        position >= 0 && EdListViewIter(list, allItems, withHidden, &next).Nth(position);
    if (moved->GetSubLevel() != 0 && type != lower) return RefuseMove(ofOtherType);
    if (type < lower || (hasNext && type > next.GetType())) return RefuseMove(amongOtherTypes);
    if (moved->CheckPlace(parent) == ListResult::tooDeep) {
        return RefuseMove(CItem::tree.moveTooDeepWarning);
    }
    return IsPlaceFree(list, view, moved, parent);
}

unsigned char ItemValidateSubLevel(EdListTag* list, short view, CItem* item, const CItem* parent,
                                   short subLevel) {
    if (!IsMoveApproved(*item)) return false;
    if (item->IsSubLevelTooDeep(subLevel)) return RefuseMove(CItem::tree.moveTooDeepWarning);
    if (subLevel != 0 && !item->Has(ItemKind::nests)) return RefuseMove(cantBeSub);
    if (parent && parent->IsValid() && parent->GetType() != item->GetType()) {
        return RefuseMove(ofOtherType);
    }
    return IsPlaceFree(list, view, item, parent);
}

// -- Undo

namespace {

// What a person has set for an item at one site, and by default nothing.
struct SiteSettings {
    BalType reorder = refBalEmptyQty, maximum = refBalEmptyQty;
    CSite purchaseBin{featurePlain}, salesBin{featurePlain};
};
using SettingsBySite = std::map<int, SiteSettings>;

Util::Status ReadSites(const CItem& item, ItemTypeType type, SettingsBySite& sites) {
    std::vector<int> itemSites;
    const Util::Status status = GetNaming(*GetItemSiteListPtr(), item, itemSites);
    for (const int recNum : itemSites) {
        const int site = CItemSite(recNum, featurePlain).GetSiteId();
        const ItemInventorySiteInfoRow row(site, item.GetRecNum(), type, recNum);
        sites[site] = {row.GetReorder(), row.GetReorderQnty(), row.GetDefaultPurchaseBin(),
                       row.GetDefaultSalesBin()};
    }
    return status;
}

// An item as it was stored, with what a save writes beside its record: its quantity discounts, its
// prices under the price levels and the billing rate levels, and its settings at the sites. Others
// can change prices and settings without the item, and keep what they have entered since.
class ItemUndoInfo final : CNotify<CNotifyDataEdListElement> {
  public:
    explicit ItemUndoInfo(int recNum) : m_item(recNum, featureFreshCopy) {
        m_status = m_item.GetAttributeContainer().Read();
        if (m_status.Succeeded()) m_status = ReadSites(m_item, m_item.GetType(), m_sites);
        for (Prices& prices : m_prices) {
            if (m_status.Succeeded()) m_status = prices.kept.Read(recNum);
        }
        NotepadRead(m_notes, m_item);
        if (Result::Failed(GetStoredQtyDiscountRules(recNum, m_discountRules)) ||
            !ReadQtyDiscounts(m_discountRules, m_discounts)) {
            m_status = Util::Status(Result::fail, CItem::LastFailure());
        }
    }
    // What couldn't be read would be taken for empty, and written back so.
    bool IsWhole() const { return m_status.Succeeded(); }

    // All of it, or nothing after the person has been told why.
    bool WriteBack() {
        const SpecialItemType special = m_item.GetSpecial();
        const int written = EdListWriteBack(m_item, [&](CAbstractEdListElement& element) {
            m_written = &element;
            m_wasDeleted = element.IsNew();
            m_hasLostPrices = m_wasDeleted || HasOtherPriceKind();
            // Another item may have taken over its special task.
            if (element.IsNew() && special != SPECIAL_ITEM_NONE && SpecialItemExists(special)) {
                static_cast<CItem&>(element).InternalSetSpecial(SPECIAL_ITEM_NONE);
            }
            BringBackDiscounts(static_cast<CItem&>(element));
            BringBackSites(static_cast<CItem&>(element));
        });
        m_written = nullptr;
        return written != 0;
    }

  private:
    struct Prices {
        explicit Prices(EdListTypeType type) : levels(EdListTypeToList(type)), kept(type) {}

        EdListTag* levels;
        ItemPriceMgr kept;
    };

    // Hears of the item inside the transaction that writes it: first in the change that may be
    // taken back, and when that is done, when a new item has its number.
    void OnNotify(const CNotifyDataEdListElement* change) override {
        if (!change->m_element || change->m_isForeign) return;
        if (!m_written && !m_sitesAfter && *change->m_element == m_item) {
            ReadSites(m_item, m_item.GetType(), m_sitesAfter.emplace()).LogFailure();
        }
        if (!m_written || change->m_kind != elementChanged || *change->m_element != *m_written) {
            return;
        }
        if (m_hasLostPrices) WritePrices(change->m_element->GetRecNum());
        // Notes go with the item, but are no part of its other changes.
        if (m_wasDeleted) FailSaveUnless(NotepadWrite(m_notes, *change->m_element));
    }

    // An edit clears the prices only when the item's own has changed between an amount and a
    // percentage.
    bool HasOtherPriceKind() const {
        return CItem(m_item.GetRecNum(), featurePlain).GetSalesPrice().IsPercentage() !=
               m_item.GetSalesPrice().IsPercentage();
    }

    // The item writes them with itself. Every change of them has made new rules.
    void BringBackDiscounts(CItem& item) const {
        std::vector<int> rules;
        if (item.IsNotNew()) GetStoredQtyDiscountRules(item.GetRecNum(), rules);
        if (rules == m_discountRules) return item.SetIsQtyDiscountUnitChanged(!rules.empty());
        item.GetQtyDiscounts() = m_discounts;
        item.SetAreQtyDiscountsEdited(true);
    }

    // The item writes these too: what the change had made different, and is still as it left it.
    void BringBackSites(CItem& item) const {
        using Row = ItemInventorySiteInfoRow;
        SettingsBySite changed, now;
        if (!m_wasDeleted) {
            if (m_sitesAfter) changed = *m_sitesAfter;
            ReadSites(item, item.GetType(), now).LogFailure();
        }
        SettingsBySite before = m_sites;
        for (const auto& [site, settings] : m_sites) changed.try_emplace(site);
        for (const auto& [site, after] : changed) {
            auto row = std::make_unique<Row>(site, item.GetRecNum(), item.GetType(),
                                             GetItemSiteIDByItemAndSite(item.GetRecNum(), site));
            const auto& present = now[site];
            const auto& former = before[site];
            const auto isAsLeft = [&](auto setting) { return present.*setting == after.*setting; };
            const auto choose = [&](auto setting) {
                return isAsLeft(setting) ? former.*setting : present.*setting;
            };
            const auto bringBack = [&](auto setting, auto set) {
                if (!(choose(setting) == present.*setting)) (row.get()->*set)(choose(setting), {});
            };
            const BalType point = choose(&SiteSettings::reorder);
            const BalType maximum = choose(&SiteSettings::maximum);
            // Others may have set the one so that the former other doesn't go with it.
            const bool isPairAsLeft =
                isAsLeft(&SiteSettings::reorder) && isAsLeft(&SiteSettings::maximum);
            if (isPairAsLeft || !ItemAmounts::IsEntered(point) ||
                !ItemAmounts::IsEntered(maximum) || !(maximum <= point)) {
                bringBack(&SiteSettings::reorder, &Row::SetReorder);
                bringBack(&SiteSettings::maximum, &Row::SetReorderQnty);
            }
            bringBack(&SiteSettings::purchaseBin, &Row::SetDefaultPurchaseBin);
            bringBack(&SiteSettings::salesBin, &Row::SetDefaultSalesBin);
            if (row->IsChanged()) item.AddItemSiteRow(row.release());
        }
    }

    void WritePrices(int item) {
        for (Prices& prices : m_prices) {
            for (int level = 1; level <= prices.levels->GetFileCount(); ++level) {
                if (prices.levels->GetHeader(level)->GetDeleted()) prices.kept.Remove(level);
            }
            if (prices.kept.WriteToDisk(item)) continue;
            ActiveDatabase().Doom(Refuse(Refusal::restNotSaved));
        }
    }

    CItem m_item;
    Prices m_prices[2] = {Prices(EL_PRICE_LEVEL), Prices(EL_BILLING_RATE_LEVEL)};
    NotepadDataType m_notes;
    std::vector<int> m_discountRules;
    QtyDiscountDataConverter::Entries m_discounts;
    SettingsBySite m_sites;
    std::optional<SettingsBySite> m_sitesAfter;
    bool m_wasDeleted = false;
    bool m_hasLostPrices = false;
    Util::Status m_status;
    const CAbstractEdListElement* m_written = nullptr;
};

}  // namespace

std::int64_t AnswerItemUndo(const ItemCall& call) {
    const UndoInfoTag& undo = *call.Undo();
    if (call.message == ELMSG_GET_UNDO_INFO) *call.PlaceOfCopy() = nullptr;
    if (undo.keepsNoCopy) return 0;
    if (call.message == ELMSG_GET_UNDO_INFO) {
        auto kept = std::make_unique<ItemUndoInfo>(undo.recNum);
        if (kept->IsWhole()) *call.PlaceOfCopy() = kept.release();
        return *call.PlaceOfCopy() != nullptr;
    }
    if (call.message == ELMSG_FREE_UNDO_INFO) {
        delete static_cast<ItemUndoInfo*>(call.SavedCopy());
        return 1;
    }
    return undo.saved && static_cast<ItemUndoInfo*>(undo.saved)->WriteBack();
}

// -- Clean-up

bool ItemMarkItemUsed(const CItem& item, EdListPurgeTag* purge) {
    if (!ListPurge::NoteFirstUse(item, purge, "Item")) return true;
    return (!item.HasAParent() || ItemMarkItemUsed(item.GetParent(), purge)) &&
           ItemMarkReferencesUsed(item, purge);
}

bool ItemMarkReferencesUsed(const CItem& item, EdListPurgeTag* purge) {
    const bool isAssembly = item.GetType() == ITEM_ASSEMBLY;
    for (short line = 0; item.Has(ItemKind::lines) && line < item.GetSubCount(); ++line) {
        if (!ItemMarkItemUsed(isAssembly ? item.GetComponentItem(line) : item.GetSubItem(line),
                              purge)) {
            return false;
        }
    }
    const bool hasStock = item.IsNotNew() && item.IsInventoryOrAssembly();
    if (hasStock && !ListPurge::MarkAllUsed(purge, item.GetInvAccnt(), item.GetCogsAccnt())) {
        return false;
    }
    return ListPurge::MarkAllUsed(purge, item.GetPostAccnt(), item.GetPaymentMethod(),
                                  item.GetTaxAgency(), item.GetCategory());
}

bool ItemMarkFixedAssetsUsed(EdListTag* list, EdListPurgeTag* purge) {
    CItem asset(featurePlain);
    EdListViewIter assets(list, fixedAssetView, withHidden, &asset);
    bool areMarked = true;
    for (bool more = assets.First(); more; more = assets.Next()) {
        areMarked &= ItemMarkItemUsed(asset, purge);
    }
    return areMarked;
}

bool ItemMarkReferencedListsUsed(EdListTag* list, EdListPurgeTag* purge) {
    // The items that stay have marked theirs then.
    if (purge[EdListListGetIDFromList(list)].takesPart) return true;
    return !AnyElement<CItem>(
        allItems, [=](const CItem& item) { return !ItemMarkReferencesUsed(item, purge); });
}

// -- Filters

namespace {

// The choices of types come first, and then each item by its record number.
constexpr int firstChoice = 3, itemOffset = 15;

bool IsItem(int code) { return code > itemOffset; }
CItem ItemOf(int code) { return CItem(code - itemOffset, featurePlain); }
ItemCritType ChoiceOf(int code) { return static_cast<ItemCritType>(code - firstChoice); }

// Whether all that the first lets pass, the second does too.
bool LiesWithin(int code, int choice) {
    if (IsItem(choice)) return false;
    if (IsItem(code)) return ItemTypeEqualsItemCrit(ItemOf(code).GetType(), ChoiceOf(choice));
    return ChoiceOf(choice) == ITEM_CRIT_SALES &&
           (ChoiceOf(code) < ITEM_CRIT_SALES || ChoiceOf(code) == ITEM_CRIT_ASSEMBLIES);
}

std::optional<int> Combine(const EdListCritTag& a, const EdListCritTag& b) {
    if (a.code == b.code || LiesWithin(a.code, b.code)) return a.code;
    if (LiesWithin(b.code, a.code)) return b.code;
    if (!IsItem(a.code) || !IsItem(b.code)) return {};
    const int narrower = TreeList::CombineCriteria(a, ItemOf(a.code), b, ItemOf(b.code));
    return narrower != 0 ? std::optional(narrower) : std::nullopt;
}

}  // namespace

std::int64_t AnswerItemCriteria(const ItemCall& call) {
    if (call.message == ELMSG_AND_CRITERIA) {
        const std::optional<int> code = Combine(*call.Criterion(), *call.SecondCriterion());
        if (code) call.CombinedCriterion()->code = *code;
        return !code;
    }
    CItem item(featurePlain);
    EdListViewIter items(call.list, allItems, withHidden, &item);
    for (bool more = items.First(); more; more = items.Next()) {
        if (ItemTypeEqualsItemCrit(item.GetType(), ChoiceOf(call.Criterion()->code))) {
            SetBitN(call.Bits(), item.GetRecNum());
        }
    }
    return 0;
}
