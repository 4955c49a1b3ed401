/*
 * Lets a person set the reorder points of the inventory items for one site, beside each item's
 * global point. LoadForm makes a row for each item that isn't hidden, and a row keeps what was
 * entered for other sites when the site changes. Notices about items, item sites and sites keep
 * the open rows up to date. OnSave locks what was changed, writes all rows in one transaction and
 * then releases the locks. A single dialog is shared by all calls of ShowDialog.
 */
#include "lists/sites/siteinventorysiteinfo.h"

#include <unordered_map>

#include "lists/accounts/el_caccnt_record.h"
#include "lists/sites/el_item_site.h"
#include "platform/commandhub/command.h"
#include "platform/filewarden/company_file.h"
#include "platform/formsmith/messages.h"
#include "platform/formsmith/window_events.h"
#include "platform/hostframe/notifications.h"
#include "platform/rollbook/list_locks.h"
#include "platform/rollbook/session.h"
#include "platform/toolbench/site_filters.h"

using namespace OvEnumerations;
using Self = SiteInventorySiteInfoDialog;
using Row = SiteInventorySiteInfoRow;
using AtSite = ItemInventorySiteInfoRow;

namespace {

constexpr short formId = 10519;
constexpr int notForBins = 2847, notForSpecialSites = 2846;
constexpr int pointsNotTaken = 2864;
constexpr ResultCode isBin = Result::Code(0x80043972), isSpecial = Result::Code(0x80043973);

// Set by ShowDialog and cleared by the destructor; otherwise the next call would use a dialog that
// is gone.
Self* openDialog = nullptr;

class ReorderCommand final : public OVCommand {
  public:
    ReorderCommand()
        : OVCommand("ovw:inventory_site_reorder", "Set the reorder points of a site.",
                    "site = the inventory site") {}

    ResultCode Execute(CArguments& arguments, OVCommandMap&) override {
        if (!DBMgr::DBManager::GetActiveFileMgr()) return Result::fail;
        CSite site(featurePlain);
        arguments.GetEdListElem("site", site);
        // The reorder points for a bin are those of its site.
        Self::ShowDialog(site.HasAParent() ? site.GetParent().GetRecNum() : site.GetRecNum());
        return Result::ok;
    }
};

// The command is added when the notice comes and not while static objects are being made, when
// their order across source files isn't fixed.
class AddCommand final : CNotify<CNotifyInitMod> {
    void OnNotify(const CNotifyInitMod*) override { OVCommands.Add(new ReorderCommand); }
} addCommand;

}  // namespace

// -- A row

Row::SiteInventorySiteInfoRow() { ShowSite(0, 0); }

Row::SiteInventorySiteInfoRow(const CItem& item, int site, int itemSite)
    : m_itemRecNum(item.GetRecNum()), m_type(item.GetType()) {
    // Both calls use the item number or type, so those are set in the initialisers before.
    FollowItem(item);
    ShowSite(site, itemSite);
}

// Values that weren't changed are dropped, even those of the same site, and read anew when needed;
// changed ones wait for Save. If a point is entered at site 3 and the person goes on to 5 and then
// 8, site 5 is dropped and 3 stays. Going back to 3 shows what was entered. An `itemSite` of 0
// means that the pair has none yet.
void Row::ShowSite(int site, int itemSite) {
    std::erase_if(m_atSites, [](const auto& atSite) { return !atSite.second->IsChanged(); });
    m_site = site;
    if (auto& atSite = m_atSites[site]; !atSite) {
        atSite = std::make_unique<ItemInventorySiteInfoRow>(site, m_itemRecNum, m_type, itemSite);
    }
}

// Changes at sites that aren't showing count too, or LoadForm would throw them away.
bool Row::IsChanged() const {
    return m_isGlobalPointChanged || std::ranges::any_of(m_atSites, [](const auto& atSite) {
               return atSite.second->IsChanged();
           });
}

// The mark is cleared before the locks go, so that changes given up aren't left waiting to be
// written. Deleting comes last, as both calls need the item.
void Row::Unlock::operator()(CItem* item) const {
    item->ClearNeedsToBeWritten();
    item->ReleaseAllLocks();
    delete item;
}

void Row::FollowItem(const CItem& item) {
    m_name = item.GetName();
    // An assembly has a build point where other items have a reorder point. Save must make the
    // same choice, or it would write to the other field.
    m_globalPoint = EmptyIfZero(m_type == ITEM_ASSEMBLY ? item.GetAssemblyBuildPoint()
                                                        : item.GetReorderPoint());
}

// A site that the row doesn't hold is passed over, as ShowSite will read it when it is chosen. If
// 20 was entered and the stored record has zeros, the 20 stays; if the record has a point of 15,
// that replaces the 20.
void Row::FollowItemSite(const CItemSite& itemSite) {
    const auto held = m_atSites.find(itemSite.GetSiteId());
    if (held == m_atSites.end()) return;
    auto stored = std::make_unique<ItemInventorySiteInfoRow>(itemSite.GetSiteId(), m_itemRecNum,
                                                             m_type, itemSite.GetRecNum());
    // One that a transaction has just made says nothing against what was entered.
    if (held->second->IsChanged() && stored->GetReorder().IsZero() &&
        stored->GetReorderQnty().IsZero()) {
        return;
    }
    held->second = std::move(stored);
}

// Nothing is checked or written here. The item itself may still refuse the point in Save.
ResultCode Row::SetGlobalReorderPoint(const BalType& point, CBFunctor0) {
    m_globalPoint = point;
    m_isGlobalPointChanged = true;
    return Result::ok;
}

// The copy is made at the first call and then kept, so that the lock taken on it is still there
// when Save looks for it.
CItem& Row::GetEditedItem() {
    if (!m_edited) m_edited.reset(new CItem(m_itemRecNum, featurePlain));
    return *m_edited;
}

// This stops at the first lock refused and keeps those already taken, so the caller must call
// ReleaseInternalLocks after a failure as well.
bool Row::AcquireInternalLocks() const {
    return std::ranges::all_of(m_atSites, [](const auto& atSite) {
        return !atSite.second->IsChanged() || atSite.second->AcquireInternalLock();
    });
}

void Row::ReleaseInternalLocks() const {
    for (const auto& [site, atSite] : m_atSites) atSite->ReleaseInternalLock();
}

Util::Status Row::Save(std::string& refused) {
    // Without the write lock the global point is passed over, and the values by site are still
    // saved.
    if (m_isGlobalPointChanged && m_edited && m_edited->IsWriteLocked()) {
        const ResultCode result = m_type == ITEM_ASSEMBLY
                                      ? m_edited->SetAssemblyBuildPoint(m_globalPoint)
                                      : m_edited->SetReorderPoint(m_globalPoint);
        // A refused point is no failure: the name joins the list, as in "Bolt, Nut", and saving
        // goes on. A failed write does end it, and then the transaction isn't committed.
        if (Result::Failed(result)) {
            refused += (refused.empty() ? "" : ", ") + std::string(m_name.c_str());
        } else if (!m_edited->WriteToDisk()) {
            return {Result::fail, CItem::LastFailure()};
        }
    }
    Util::Status status;
    for (const auto& [site, atSite] : m_atSites) {
        // After the first failure the other sites are skipped, and that failure is what is
        // returned.
        if (status.Succeeded()) status = atSite->SaveUserInfo(m_type);
    }
    return status;
}

// -- The dialog

void Self::ShowDialog(int site) {
    // An open dialog is moved to the new site instead of opening a second one. The site is set
    // directly, without telling the listeners, so the field has to be refreshed by hand.
    if (openDialog) {
        openDialog->m_site.SetRecNum(site);
        Refresh(openDialog->m_form, siteField);
        openDialog->LoadForm();
        return ChooseWindow(openDialog->m_form);
    }
    Self* dialog = openDialog = new Self(site);
    // The rows are loaded before there is a form, which is why LoadForm checks `m_table` before
    // using it.
    dialog->LoadForm();
    dialog->OpenModeless(
        GetOVListsInstance(), formId, nullptr,
        {{siteField, dialog->SiteBinder()}, {table, static_cast<TableSourceBase*>(dialog)}});
}

Self::~SiteInventorySiteInfoDialog() {
    if (openDialog == this) openDialog = nullptr;
}

ResultCode Self::ValidateSite(const CSite& site) {
    if (site.GetSubLevel() == 1) return isBin;
    return site.IsSpecialRecord() ? isSpecial : Result::ok;
}

ResultCode Self::SetSite(const CSite& site, CBFunctor0 sender) {
    // The check comes first, so a refused site leaves the old one in place. The sender isn't told
    // of its own change.
    if (const ResultCode result = ValidateSite(site); Result::Failed(result)) return result;
    m_site.SetRecNum(site.GetRecNum());
    m_listeners.AdviseAllExcept(sender);
    return Result::ok;
}

BinderOf<const CSite&>* Self::SiteBinder() const {
    return MakeBinder(this, &Self::SetSite, &Self::GetSite, &Self::ValidateSite, &Self::AdviseSite,
                      &Self::UnadviseSite);
}

bool Self::LoadForm() {
    const std::unique_ptr<ElfListType> items(CreateInventoryItemElfList());
    // Both lists are obtained before the rows are touched, so a failure here loses nothing that
    // was entered.
    if (!items || !CItemSite::Succeeded(EdListRefreshList(GetItemSiteListPtr()))) {
        // What the rows show may be of another site.
        if (m_table) Enable(m_table, false, reorderColumn, maximumColumn);
        OVWarnMsgO(CItemSite::LastFailure().c_str());
        return false;
    }
    std::unordered_map<int, Row> entered;
    // Changed rows are set aside by item, and the others are made anew from the list. A changed
    // row whose item is now hidden or no longer listed isn't taken back, and what was entered in
    // it is dropped.
    for (Row& row : std::exchange(m_rows, {})) {
        if (row.IsChanged()) entered.emplace(row.GetItemRecNum(), std::move(row));
    }
    if (m_table) TableReinit(m_table, true);
    EnableSiteColumns();
    std::unordered_map<int, int> itemSites;
    if (m_site.IsValid()) GetItemSiteIDsBySite(m_site.GetRecNum(), itemSites);
    CItem item(featurePlain);
    ElfListIter iter(items.get(), &item);
    for (bool more = iter.First(); more; more = iter.Next()) {
        if (item.GetIsHidden()) continue;
        // The look-up gives 0 for an item without an item site here, and for every item when no
        // site is chosen.
        const int site = m_site.GetRecNum(), itemSite = itemSites[item.GetRecNum()];
        if (const auto kept = entered.find(item.GetRecNum()); kept != entered.end()) {
            m_rows.push_back(std::move(kept->second));
            m_rows.back().ShowSite(site, itemSite);
        } else {
            m_rows.emplace_back(item, site, itemSite);
        }
    }
    return true;
}

Row* Self::GetTableRowData(int row) {
    return row >= 0 && row < GetRowCount() ? &m_rows[row] : nullptr;
}

void Self::EnableSiteColumns() {
    // The global column isn't touched, since it doesn't depend on a site.
    if (m_table) Enable(m_table, m_site.IsValid(), reorderColumn, maximumColumn);
}

void Self::OnReady() {
    SiteTableDialog::OnReady();
    FormWinHideObj(m_form, buttonNext);
    FormObjTag* field = m_form->Find(siteField);
    // The field is filtered by the rule that ValidateSite checks: no special sites and no bins. A
    // kind of special site that isn't found needs no filter.
    for (const CSite::Special kind : {SPECIAL_SITE_DROP_SHIP, SPECIAL_SITE_DEFAULT}) {
        CSite special(featurePlain);
        if (special.FindSpecial(kind, specialFind) == CSite::noSpecialSite) continue;
        FOEditAddFilter(field, new SiteSelectionFilter(0, special.GetRecNum()));
    }
    FOEditAddFilter(field, new SubLevelFilter(GetSiteListPtr(), 0));
    EnableSiteColumns();
}

// SetSite only keeps the choice; the rows follow it here.
void Self::OnChanged(short object) {
    if (object == siteField) LoadForm();
}

void Self::OnRefused(short, ResultCode result) {
    if (result == isBin) OVWarnMsgO3(notForBins);
    if (result == isSpecial) OVWarnMsgO3(notForSpecialSites);
}

std::int64_t Self::OnEvent(FormEventType event, FormObjTag* object, std::int64_t lData1,
                           std::int64_t lData2) {
    if (event == formResized) OnResize(static_cast<int>(lData1), static_cast<int>(lData2));
    return SiteTableDialog::OnEvent(event, object, lData1, lData2);
}

// The form is as large as what is on it.
void Self::OnResize(int width, int height) {
    // The extent is measured before anything moves, as the rest is worked out from it. If the form
    // is now 620 wide and its contents reach 600, the table grows by 20 and both buttons move 20
    // to the right. A smaller form gives negative differences.
    const auto [right, bottom] = FormMgrGetExtent(m_form);
    FormRect& place = m_form->Find(table)->place;
    place.width += width - right;
    place.height += height - bottom;
    for (const short button : {buttonOK, buttonCancel}) {
        FMOffsetObjRect(m_form, button, width - right, height - bottom);
    }
}

// -- The table

std::vector<FormBinding> Self::GetColumns() {
    // The cells ask the row for its values at each use and keep no pointer to them, because
    // ShowSite and FollowItemSite can replace that object. The member pointers are captured by
    // copy, since the cells outlive this function.
    const auto atSite = [this](auto get, auto set, auto validate) {
        return Cell(
            [=](Row& row) { return (row.AtSite().*get)(); },
            [=](Row& row, const BalType& value) { return (row.AtSite().*set)(value, {}); },
            [=](Row& row, const BalType& value) { return (row.AtSite().*validate)(value); });
    };
    return {
        {nameColumn, Cell(&Row::GetName)},
        {globalColumn, Cell(&Row::GetGlobalReorderPoint, &Row::SetGlobalReorderPoint)},
        {reorderColumn, atSite(&AtSite::GetReorder, &AtSite::SetReorder, &AtSite::ValidateReorder)},
        {maximumColumn,
         atSite(&AtSite::GetReorderQnty, &AtSite::SetReorderQnty, &AtSite::ValidateReorderQnty)}};
}

// Without the lock the cell can be changed all the same; the person has been told that the item
// won't take it.
bool Self::CanChange(int row, short column) {
    if (column == globalColumn) LockForEditing(m_rows[row].GetEditedItem());
    return true;
}

bool Self::CopyCell(int from, int to, short column) {
    // Called for the lock and its message; the answer is always true. A global point is copied
    // even without the lock, so such a row isn't counted as left out.
    CanChange(to, column);
    const Row& source = m_rows[from];
    Row& row = m_rows[to];
    if (column == globalColumn) {
        row.SetGlobalReorderPoint(source.GetGlobalReorderPoint());
        return true;
    }
    const bool isPoint = column == reorderColumn;
    const BalType value = isPoint ? source.AtSite().GetReorder() : source.AtSite().GetReorderQnty();
    AtSite& there = row.AtSite();
    // Checking before setting leaves a refused row with its old value, and the false makes
    // CopyDown count it.
    if (Result::Failed(isPoint ? there.ValidateReorder(value) : there.ValidateReorderQnty(value))) {
        return false;
    }
    isPoint ? there.SetReorder(value) : there.SetReorderQnty(value);
    return true;
}

void Self::OnNotifyEdListChanged(const CNotifyDataEdListElement& data) {
    if (const auto* site = dynamic_cast<const CSite*>(data.m_element)) {
        return OnSiteChanged(*site, IsRemoval(data));
    }
    const auto* item = dynamic_cast<const CItem*>(data.m_element);
    const auto* itemSite = dynamic_cast<const CItemSite*>(data.m_element);
    // While saving, the rows' own writes would come back as notices. FollowItemSite could then
    // replace the very object that Save is working on.
    if (m_isSaving || (!item && !itemSite)) return;
    const auto row = std::ranges::find(m_rows, item ? item->GetRecNum() : itemSite->GetItemId(),
                                       &Row::GetItemRecNum);
    const bool isChange = data.m_kind == elementChanged;
    if (row == m_rows.end()) {
        // Only a new item gets a row here, so a change to a hidden item doesn't bring it in. The
        // row goes to the end until the next LoadForm.
        if (item && isChange && data.m_isNew && item->IsInventoryOrAssembly()) {
            m_rows.emplace_back(*item, m_site.GetRecNum(),
                                GetItemSiteIDByItemAndSite(item->GetRecNum(), m_site.GetRecNum()));
        }
    } else if (itemSite) {
        if (isChange) row->FollowItemSite(*itemSite);
    } else if (isChange) {
        row->FollowItem(*item);
    } else if (IsRemoval(data)) {
        m_rows.erase(row);
        // The rows after the erased one have moved up, so what the table knew of them no longer
        // fits.
        TableReinit(m_table, true);
    }
}

// Points can't be set for a site that is gone.
void Self::OnSiteChanged(const CSite& site, bool isGone) {
    if (site.GetRecNum() != m_site.GetRecNum()) return;
    if (isGone) {
        // With number 0 no site is chosen, and LoadForm then turns the two columns of the site
        // off.
        m_site.SetRecNum(0);
        LoadForm();
    }
    Refresh(m_form, siteField);
}

void Self::OnChangesTakenBack(const EdListTag* list) {
    // The rows may have followed changes that were then undone, so they are read again; LoadForm
    // keeps those with entries.
    if (list == GetItemListPtr() || list == GetItemSiteListPtr()) LoadForm();
}

// -- Saving

Util::Status Self::SaveRows(std::string& refused) {
    // All locks are taken before the transaction begins, so a refused one ends the saving with
    // nothing written. Those already taken are released by OnSave.
    for (const Row& row : m_rows) {
        if (!row.AcquireInternalLocks()) return ExplainRefusedLock();
    }
    DBMgr::DMTransactionHelper transaction;
    Util::Status status = transaction.GetStatus();
    if (status.Succeeded()) status = EdListRefreshList(GetItemSiteListPtr());
    for (Row& row : m_rows) {
        if (status.Succeeded()) status = row.Save(refused);
    }
    // After a failure the helper goes out of scope without a Commit.
    return status.Succeeded() ? transaction.Commit() : status;
}

bool Self::OnSave() {
    std::string refused;
    m_isSaving = true;
    const Util::Status status = SaveRows(refused);
    m_isSaving = false;
    // The locks are released after success and failure alike, once SaveRows has ended its
    // transaction.
    for (const Row& row : m_rows) row.ReleaseInternalLocks();
    // The names of refused items are told only when the rest was saved. They don't make the result
    // false.
    if (status.Failed()) {
        OVWarnMsgO(status.GetMessage().c_str());
    } else if (!refused.empty()) {
        OVWarnMsgO(Text(Strings::furtherRefusals, pointsNotTaken, refused).c_str());
    }
    return status.Succeeded();
}
