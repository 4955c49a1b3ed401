// Brings the items of older company files up to date: each record step by step when the file is
// opened, and then, once all lists are there, what depends on other lists and on the preferences.
#include "lists/accounts/el_caccnt.h"
#include "lists/items/el_item.h"
#include "lists/items/el_item_fields.h"
#include "lists/items/el_item_old_records.h"
#include "platform/entrymill/item_history.h"
#include "platform/rollbook/list_cache.h"
#include "platform/rollbook/session.h"
#include "platform/viewmemo/list_preferences.h"

using namespace OvEnumerations;
using OldItems::OldRecord;

namespace {

// The last renumbering in RenumberType is for files below this number, so another change of the
// stored types needs both a step there and a higher number here.
constexpr int currentVersion = 408;

// The three lines lie in one buffer, at the offsets in lineStarts, and leave it as a single text
// from its beginning.
void JoinLines(char (&description)[4096]) {
    const auto line = [&](int index) { return description + OldRecord::lineStarts[index]; };
    std::string text = line(0);
    // An empty second line stays when the third has text: "A", "", "C" keeps a blank line between
    // A and C, while "A" alone gets no line end.
    if (*line(1) || *line(2)) text += std::string("\r\n") + line(1);
    if (*line(2)) text += std::string("\r\n") + line(2);
    // The text is gathered apart first, because this writes over the places where the second and
    // third lines stood.
    StoreText(description, text.c_str());
}

// Assemblies, and later fixed assets, got their numbers among those of the other types.
ItemTypeType RenumberType(int type, int version) {
    // Each step takes the numbers that the one before leaves, so their order counts. A 3 from
    // version 300 becomes 4, stays 4 in the second step and ends as 5; a 3 from version 350 stays
    // 3.
    if (version < 329 && type > 1) ++type;
    if (version < 396 && type > 11) ++type;
    if (version < 408 && type >= 4 && type <= 11) type = type == 11 ? ITEM_FIXED_ASSET : type + 1;
    return static_cast<ItemTypeType>(type);
}

// The figures of an item with lines follow from those when the upgrade ends.
Util::Status CreateStartingItemHistAvgCostRecords(const ItemType& record, int recNum) {
    // Deleted items and those not kept in stock count as done, without a look at the history.
    if (record.deleted || !CItem::IsInventoryOrAssembly(record.type)) return {};
    const ElementRef item(EL_ITEM, recNum);
    ItemHistEntryType total;
    const Util::Status read = ItemHistRead(item, endOfHistory, total);
    if (read.Succeeded() && total.latestLine != 0) ItemHistRegen(item);
    return read;
}

// UpdateRecord brings one record at a time up to date in m_record, and gathers in m_lines and
// m_taxItems what has to wait for the others. UpdateDone then writes both.
class CItemUpdateManager final : public EdListUpdateManager {
  public:
    using EdListUpdateManager::EdListUpdateManager;

    ELUpdateActionTag UpdateRecord(void* stored, unsigned short* length, int recNum) override {
        const int version = GetFileVersion();
        ItemType& item = m_record.item;
        // m_record serves one record after the other, so what the last one left in the item has to
        // go before the next is unpacked.
        item.Clear();
        const bool isOldForm = version <= OldItems::lastOldForm;
        if (isOldForm && !ConvertOldForm(stored, length, recNum)) return updateFailed;
        // A converted record has the layout of version lastOldForm + 1, whatever the number of its
        // file. Newer files are looked up under their own number.
        const OldItems::Layout layout =
            OldItems::LayoutOf(std::max(version, OldItems::lastOldForm + 1));
        // An empty layout stands for today's form, which fills the item alone. Any other fills the
        // whole of m_record, with the members and quantities that lie beside the item.
        const bool isRead =
            layout.empty() ? Unpack(&item, *m_list->m_info, stored, *length)
                           : Unpack(&m_record, {layout.data(), sizeof m_record}, stored, *length);
        if (!isRead) return updateFailed;

        // Kept from before the renumbering, so that a record in today's layout still counts as
        // changed when its type gets another number.
        const ItemTypeType storedType = item.type;
        const bool isInventory = item.type == ITEM_INVENTORY;
        if (version < 177 && !isInventory)
            item.qtyOnHand = item.qtyOnOrder = ItemAmounts::noQuantity;
        if (version < 300) {
            item.qtyOnSalesOrder =
                isInventory ? ItemAmounts::zeroQuantity : ItemAmounts::noQuantity;
        }
        // The types of the oldest files have got today's numbers at once.
        if (version > 6) item.type = RenumberType(item.type, version);
        // This has to follow the renumbering, because the type decides whether the item has lines
        // and where they are kept.
        if (!ReadLines(recNum, !layout.empty())) return updateFailed;
        // A migrated record keeps its lines in the item that Migrate hands on. It leaves before
        // m_lines is filled, so WriteLines finds nothing to do for it.
        if (IsMigration()) return Migrate(recNum);

        if (item.subCount > 0) m_lines[recNum] = {item.members, item.components};
        const bool isChanged = !layout.empty() || item.type != storedType;
        return KeepRecord(&item, recNum, item.delCount, isChanged, stored, length);
    }

    // The lines go first, and the sales tax is turned on only when they are written, since that
    // loads the list from the file. There is no result to return, so a failure dooms the
    // transaction.
    void UpdateDone() override {
        Util::Status status = WriteLines();
        if (status.Succeeded() && m_taxItems.count > 0) status = TurnOnSalesTax();
        if (status.Failed()) m_file->GetDatabase().Doom(status);
    }

  private:
    // The layout tells how many bytes are filled, so the record must be at least as large as the
    // layout says.
    bool Unpack(void* record, const DataListInfo& layout, const void* stored, int length) const {
        return CompressedRecordBuffer(m_file, record, layout, layout.GetRecordSize())
            .DecompressBuffer(stored, length);
    }

    // Leaves the record in the same bytes as the first version of today's form had it.
    bool ConvertOldForm(void* stored, unsigned short* length, int recNum) {
        // The result goes back into the buffer of the stored record, which therefore needs room
        // for longestRecord bytes, and the length changes with it. UpdateRecord can then unpack it
        // like a newer one.
        const int version = GetFileVersion();
        OldRecord old{};
        const OldItems::Layout layout = OldItems::OldLayoutOf(version);
        if (!Unpack(&old, {layout.data(), sizeof old}, stored, *length)) return false;
        // This must come before the deleted mark is taken out of the name below, because it tells
        // by that mark which tax items not to count.
        if (version <= 6) RenumberOldestType(old, recNum);
        if (version <= LastVersion::withMarkedNames) {
            std::ranges::fill(old.quantities, refBalEmptyQty);
            old.flags &= ~OldRecord::deleted;
            if (old.name[0] == deletedMark) {
                old.flags |= OldRecord::deleted;
                old.name[0] = 0;
            }
        }
        // Relies on the deleted flag that the step above may just have set from the name.
        if (version <= LastVersion::withoutTimes && !(old.flags & OldRecord::deleted)) {
            MendTimes(old.timeStamp, old.modTimeStamp);
            old.flags &= ~OldRecord::hidden;
        }
        JoinLines(old.longDesc);
        JoinLines(old.purchaseDesc);
        const OldItems::Layout converted = OldItems::ConversionLayout();
        *length = static_cast<unsigned short>(
            CompressedRecordBuffer(m_file, &old, {converted.data(), sizeof old}, sizeof old)
                .CompressBuffer(stored, longestRecord));
        // A packed length of 0 counts as a failure, and UpdateRecord then gives up the record.
        return *length > 0;
    }

    // The old number is the index into the table, so 4 becomes ITEM_SALES_TAX and 9 becomes a
    // service like 0. From 10 on a number stays as it is. The results are today's numbers, which
    // RenumberType must not move again.
    void RenumberOldestType(OldRecord& old, int recNum) {
        constexpr ItemTypeType types[] = {
            ITEM_SERVICE, ITEM_NON_INVENTORY, ITEM_OTHER_CHARGE, ITEM_DISCOUNT,  ITEM_SALES_TAX,
            ITEM_PAYMENT, ITEM_SUBTOTAL,      ITEM_GROUP,        ITEM_GROUP_END, ITEM_SERVICE};
        std::uint32_t type = old.flags & OldRecord::type;
        if (type < std::size(types)) type = types[type];
        old.flags = (old.flags & ~(OldRecord::type | OldRecord::group)) | type;
        if (type == ITEM_GROUP) old.flags |= OldRecord::group;
        if (type != ITEM_SALES_TAX || old.name[0] == deletedMark) return;
        ++m_taxItems.count;
        m_taxItems.last = recNum;
        // With several marked items the last one read wins. The mark leaves the record, and
        // TurnOnSalesTax carries it into the preferences.
        if ((old.flags & OldRecord::taxKind) == OldRecord::defaultTax) {
            m_taxItems.marked = recNum;
            old.flags &= ~OldRecord::taxKind;
        }
    }

    // Members may lie in the record. All other lines are a record of their own.
    bool ReadLines(int recNum, bool hasMembers) {
        ItemType& item = m_record.item;
        // With a count of 0 the steps below read and copy no line, whatever number a deleted item
        // or one without lines had stored.
        if (item.deleted || !ItemKind::Has(item.type, ItemKind::lines)) item.subCount = 0;
        const bool isAssembly = item.type == ITEM_ASSEMBLY;
        if (isAssembly || !hasMembers) {
            if (!item.components.ReadLastShortEdList(recNum, item.subCount, m_file)) return false;
            // An assembly keeps its lines as components. Those of the other types move to the
            // members below.
            if (isAssembly) return true;
        } else if (item.subCount > OldItems::mostMembers) {
            // The members lie in arrays of a fixed size, so a larger count would make the loop
            // below read past their end.
            return false;
        }
        for (int index = 0; index < item.subCount; ++index) {
            const CComponent line =
                hasMembers ? CComponent{m_record.members[index], m_record.quantities[index]}
                           : item.components.GetComponent(index);
            // The position stays the key, so an empty line leaves a gap: lines with the items 5, 0
            // and 7 give the members 0 and 2.
            if (line.item != 0) item.members[index] = {line.item, line.quantity, line.unit};
        }
        item.components.Clear();
        return true;
    }

    ELUpdateActionTag Migrate(int recNum) {
        ItemType& item = m_record.item;
        char ident[37];
        if (GenerateListIdent(ident).Failed()) return updateFailed;
        StoreText(item.listIdent, ident);
        item.toBeDeleted = 0;
        if (!CItem::IsInventoryOrAssembly(item.type)) {
            item.qtyOnHand = item.qtyOnOrder = item.qtyOnSalesOrder = item.qtyToBeBuilt =
                item.qtyRequiredByBuilds = item.valOnHand = item.avgCost = ItemAmounts::noQuantity;
        }
        const ELUpdateActionTag action =
            KeepRecord(&item, recNum, item.delCount, true, nullptr, nullptr);
        // The history is built only for a record that has been kept, and a failure there fails the
        // record as well.
        const bool isDone = action != updateFailed &&
                            CreateStartingItemHistAvgCostRecords(item, recNum).Succeeded();
        return isDone ? action : updateFailed;
    }

    // A record that is packed again has no room for its lines, so they follow it into the file.
    Util::Status WriteLines() {
        RecordTable& table = *m_list->GetCache()->GetTable();
        ItemType& item = m_record.item;
        for (const auto& [recNum, lines] : m_lines) {
            std::int64_t change = 0;
            item.Clear();
            // The read fills the item anew, so the lines are put in after it. The change number it
            // returns goes back with the update.
            Util::Status status = table.Read(recNum, &item, change);
            std::tie(item.members, item.components) = lines;
            if (status.Succeeded()) status = table.Update(recNum, &item, change);
            if (status.Failed()) return status;
        }
        return {};
    }

    // The oldest files had no preferences for it: a company with a tax item charged the tax.
    Util::Status TurnOnSalesTax() {
        // A single tax item 12 without a mark is both the only and the usual one. Of three with 20
        // marked, only is 0 and usual 20. Of two without a mark both are 0, and the preferences
        // get no default item.
        const int only = m_taxItems.count == 1 ? m_taxItems.last : 0;
        const int usual = m_taxItems.marked != 0 ? m_taxItems.marked : only;
        m_info->hasSalesTax = true;
        m_info->defaultTaxItem = static_cast<std::int16_t>(only);
        if (const Util::Status loaded = m_list->LoadCache(*m_file); loaded.Failed()) return loaded;
        return PrefsChange([&](PrefsTag& preferences) {
            if (usual != 0) preferences.SetDefaultTaxItem(ElementRef(EL_ITEM, usual));
            preferences.SetSalesTaxEnabled(true);
        });
    }

    struct {
        int count = 0, marked = 0, last = 0;
    } m_taxItems;
    OldItems::Record m_record;
    // By record number: the members of a group, and the components of an assembly.
    std::map<int, std::pair<std::map<int, GroupMember>, CComponentsMgr>> m_lines;
};

// Works on records that are already loaded, because the account and the tax codes it puts into
// them come from other lists and from the preferences.
class CItemUpdatePostLoadManager final : public EdListUpdatePostLoadManager {
  public:
    static constexpr int lastWithoutTaxCodes = 238;

    CItemUpdatePostLoadManager(EdListTag* list, UpdateInfoTag* info)
        : EdListUpdatePostLoadManager(list, info, lastWithoutTaxCodes, currentVersion, true) {}

    ELUpdateActionTag UpdateRecord(void* record, int) override {
        auto& item = *static_cast<ItemType*>(record);
        if (item.deleted) return updateUnchanged;
        if (GetFileVersion() < 19 && item.type == ITEM_PAYMENT) {
            const CAccnt undeposited(SPECIAL_UNDEPOSITED, specialCreate, false, featurePlain);
            if (undeposited.IsNotValid()) return updateFailed;
            item.postAccnt = undeposited.GetRecNum();
        }
        const PrefsTag& preferences = *PrefGetPrefHandleRef();
        const ElementRef code = item.legacyTaxable ? preferences.GetDefaultTaxableCode()
                                                   : preferences.GetDefaultNontaxableCode();
        item.salesTaxCode = ItemKind::Has(item.type, ItemKind::taxCode) ? code.GetRecNum() : 0;
        // The flag has done its work in choosing the code. With it cleared, another pass over the
        // same record would choose the nontaxable code.
        item.legacyTaxable = 0;
        return updateChanged;
    }

    void FinishUpdate() override {
        const SmallListInfo& info = CItem::info;
        if (GetFileVersion() <= LastVersion::withStoredComponents)
            ElDictRemoveComponentFromDisk(info.dictionary, 1, info.component);
        // The orders are sorted anew when they are next asked for.
        if (GetFileVersion() <= currentVersion) EdListSaveIndex(m_list, true);
    }
};

}  // namespace

std::int64_t UpdateItemRecords(const ItemCall& call) {
    if (call.message == ELMSG_POST_LOAD_UPDATE) {
        return CItemUpdatePostLoadManager(call.list, call.Update()).UpdateData();
    }
    return CItemUpdateManager(call.list, call.Update(), currentVersion, call.File(),
                              call.Transaction())
        .UpdateData();
}

Util::Status UpdateItemListUIAttachmentColumn() {
    // The first failure ends it, so the fixed assets are not tried when the view of all items has
    // failed.
    for (const short view : {allItems, fixedAssetView}) {
        const Util::Status added =
            EdListAddAttachmentColumn(GetItemListPtr(), view, ItemField::hasAttachments);
        if (added.Failed()) return added;
    }
    return {};
}
