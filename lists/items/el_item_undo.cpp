// Taking back a change of an item, with all that a save writes beside its record.
#include <map>
#include <memory>
#include <optional>
#include <vector>

#include "lists/items/el_citem.h"
#include "lists/items/el_citem_pending.h"
#include "lists/items/el_item.h"
#include "lists/items/el_item_types.h"
#include "lists/pricing/item_qty_discount.h"
#include "lists/pricing/itempricemgr.h"
#include "lists/sites/item_inventory_site_info_row.h"
#include "platform/extrapack/notepad_data.h"
#include "platform/filewarden/active_file.h"
#include "platform/formsmith/messages.h"
#include "platform/rollbook/list_references.h"
#include "platform/rollbook/moved_lines.h"
#include "platform/rollbook/refusals.h"
#include "platform/rollbook/undo.h"
#include "platform/vendormatch/alternate_vendors.h"

using namespace OvEnumerations;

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
        if (m_status.Succeeded()) {
            m_status = Vendors::BatchLoadVendorListAgainstItem(recNum, m_vendors);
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
        if (HasMovedPurchases()) {
            OVWarnMsgO(("The transactions of \"" + std::string(m_item.GetName()) +
                        "\" belong to its stock by now, so this change can't be taken back.")
                           .c_str());
            return false;
        }
        const SpecialItemType special = m_item.GetSpecial();
        const auto prepare = [&](CAbstractEdListElement& element) {
            m_written = &element;
            m_wasDeleted = element.IsNew();
            m_hasLostPrices = m_wasDeleted || HasLostPrices();
            // Another item may have taken over its special task.
            if (element.IsNew() && special != SPECIAL_ITEM_NONE && SpecialItemExists(special)) {
                static_cast<CItem&>(element).InternalSetSpecial(SPECIAL_ITEM_NONE);
            }
            BringBackDiscounts(static_cast<CItem&>(element));
            BringBackSites(static_cast<CItem&>(element));
        };
        const bool isWritten =
            m_movedLines.GoBackWith([&] { return EdListWriteBack(m_item, prepare) != 0; });
        m_written = nullptr;
        return isWritten;
    }

  private:
    // To the inventory account, when the item came to be kept in stock. Which accounts they were in
    // isn't known any more.
    bool HasMovedPurchases() const {
        CItem now(m_item.GetRecNum(), featurePlain);
        return now.IsValid() && !now.GetDeleted() && now.Has(ItemKind::stock) &&
               !m_item.Has(ItemKind::stock) && now.InUse(false);
    }

    using Vendors = DMNamelistItemRelation::IDBNamelistItemRelation;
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
        if (!m_wasDeleted) return;
        FailSaveUnless(NotepadWrite(m_notes, *change->m_element));
        for (const auto& relation : m_vendors) {
            if (!EdListHasElement(GetNameListPtr(), relation.vendor)) continue;
            FailSaveUnless(Vendors::Save(change->m_element->GetRecNum(), relation));
        }
    }

    // An edit clears the prices when the item's own has changed between an amount and a percentage,
    // and when its new type has none.
    bool HasLostPrices() const {
        const CItem now(m_item.GetRecNum(), featurePlain);
        return now.GetSalesPrice().IsPercentage() != m_item.GetSalesPrice().IsPercentage() ||
               (CItem::IsPriceLevelActiveForThisItemType(m_item.GetType()) &&
                !CItem::IsPriceLevelActiveForThisItemType(now.GetType()));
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
    MovedLines m_movedLines{m_item};
    Prices m_prices[2] = {Prices(EL_PRICE_LEVEL), Prices(EL_BILLING_RATE_LEVEL)};
    NotepadDataType m_notes;
    std::vector<DMNamelistItemRelation::DBNamelistItemRelation> m_vendors;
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
