/*
 * Shows how much of one item is on hand, sold, reserved, available and expected, in total and at a
 * selected site, with a list of details for one of these kinds. InitDialog is the way in for a new
 * item, unit or site: it lists the sites, reads their quantities into m_siteData, then has the
 * figures and the choice of details built. Field setters, form events and notifications later redo
 * parts of this work. Site quantities stay in the base unit and are converted when shown, so
 * changing the unit needs no new read of them.
 */
#include "lists/sites/itemavailability.h"

#include "lists/sites/el_citem_site.h"
#include "platform/choicebook/current_prefs.h"
#include "platform/commandhub/command.h"
#include "platform/entrymill/unit_conversions.h"
#include "platform/extrapack/inventory_service.h"
#include "platform/extrapack/memorizable_filters.h"
#include "platform/userdefaults/db_preferences.h"

using namespace OvEnumerations;

namespace ItemAvailability {
namespace {

constexpr short formId = 15700;
constexpr char siteOnlyPreference[] = "A2P_SELECTED_SITE_ONLY";

// Positions in availabilityTexts, passed to Text as they are. The entries count on from the first,
// so their order has to stay that of the texts.
enum Entry {
    salesOrders = 14,
    purchaseOrders,
    buildsOfItem,
    buildsThatUseItem,
    reservedForAssemblies,
    reservedForOtherAssemblies,
};

// These two lists drive the loops that bind and clear the figures; a figure left out of them would
// have no text bound to it.
constexpr short totalFigures[] = {onHandFigure,    salesFigure,     reservedFigure,
                                  availableFigure, purchasesFigure, buildsFigure};
constexpr short siteFigures[] = {siteOnHand,    siteSales,     siteReserved,
                                 siteAvailable, sitePurchases, siteBuilds};

// False, and the person hears why, when quantities couldn't be read.
bool WasRead(const Util::Status& status) {
    if (status.Failed()) new DelayedWarnMsg(status.GetMessage().c_str());
    return status.Succeeded();
}

}  // namespace

ItemAvailabilityDialog* ItemAvailabilityDialog::s_pItemAvailDlg = nullptr;

ItemAvailabilityDialog::ItemAvailabilityDialog(int item, int unit, int site)
    : m_selItem(item, featurePlain), m_selUnit(unit), m_siteRecNum(site) {
    std::string only;
    DBPreferences::GetUserDBPreference(siteOnlyPreference, only).LogFailure();
    // Anything but TRUE, the word stored when the form is detached, leaves the choice off.
    m_selectedSiteOnly = only == "TRUE";
    s_pItemAvailDlg = this;
}

ItemAvailabilityDialog::~ItemAvailabilityDialog() {
    // A newer dialog may have taken the pointer meanwhile, as the modal one does in ShowDialog,
    // and the older one must not clear it.
    if (s_pItemAvailDlg == this) s_pItemAvailDlg = nullptr;
}

void ItemAvailabilityDialog::ShowDialog(const CItem& item, const CUnit& unit, const DateType32&,
                                        const CSite& site) {
    const int itemId = item.GetRecNum(), unitId = unit.GetRecNum(), siteId = site.GetRecNum();
    // A form that was closed may still be handling an event.
    ItemAvailabilityDialog* open = s_pItemAvailDlg;
    if (open && (!open->m_form || !open->m_form->IsOpen())) open = nullptr;
    // In a modal state an open window is closed and a modal dialog takes its place; it lives on
    // the stack and goes when RunModal is over. Otherwise an open window is filled anew and
    // brought forward, and a new one is made only when there is none.
    if (InModalState()) {
        if (open) FormWinClose(open->m_form, saveNothing, 0);
        ItemAvailabilityDialog modal(itemId, unitId, siteId);
        modal.RunModal(GetOVListsInstance(), formId, nullptr, modal.GetBindings());
    } else if (open) {
        open->InitDialog(itemId, unitId, siteId);
        ChooseWindow(open->m_form);
    } else {
        auto* dialog = new ItemAvailabilityDialog(itemId, unitId, siteId);
        dialog->OpenModeless(GetOVListsInstance(), formId, nullptr, dialog->GetBindings());
    }
}

std::vector<FormBinding> ItemAvailabilityDialog::GetBindings() {
    using Self = ItemAvailabilityDialog;
    std::vector<FormBinding> bindings = {
        {itemField, MakeBinder(this, &Self::SetShownItem, &Self::GetShownItem, nullptr,
                               &Self::AdviseItem, &Self::UnadviseItem)},
        {detailsKindField,
         MakeBinder(this, &Self::SetDetailsType, &Self::GetDetailsType, nullptr,
                    &Self::AdviseDetailsType, &Self::UnadviseDetailsType),
         m_kinds},
        {selectedSiteOnlyBox,
         MakeBinder(this, &Self::SetSelectedSiteOnly, &Self::GetSelectedSiteOnly)},
        {unitField, &m_unitText, &m_unitCombo},
        {unitText, &m_unitText},
        {sitesTable, static_cast<TableSourceBase*>(this)},
        {detailsTable, &m_tabList},
    };
    // The binding gets the address of the entry in m_texts, and SetText later assigns to that same
    // entry. The entries therefore have to stay where they are in memory while the form uses them.
    const auto bindText = [&](short object) { bindings.emplace_back(object, &m_texts[object]); };
    ForEachId(totalFigures, bindText);
    ForEachId(siteFigures, bindText);
    bindText(descriptionText);
    bindText(siteHeading);
    return bindings;
}

// -- What it shows

void ItemAvailabilityDialog::InitDialog(int item, int unit, int site, CBFunctor0 sender) {
    m_selItem.SetRecNum(item);
    m_siteRecNum = site;
    SetShownUnit(unit);
    // OfferDetails only adds, so without this the kinds of the previous item would stay in the
    // list. With no valid item the list is left empty.
    PickListClear(m_kinds.get());
    m_unitCombo.SetItem(m_selItem);
    if (HasSites()) {
        // The order matters: reading needs the rows to know which sites to ask for, and the
        // removal of inactive sites needs the quantities that were read.
        ListSites();
        ReadSiteQuantities();
        // The totals count what lies at an inactive site, too.
        std::erase_if(m_rows, [&](const Row& row) {
            return CSite(row.GetSiteId(), featurePlain).GetIsHidden() &&
                   !m_siteData.contains(
                       CItemSiteDataMgr::GetItemSiteKeyFromIds(item, row.GetSiteId()));
        });
        SetText(siteHeading, site > 0 ? CSite(site, featurePlain).GetName() : "");
    }
    if (m_selItem.IsValid()) {
        ShowItem();
    } else {
        ClearScreen();
    }
    TableReinit(m_table, true);
    TableSelectRow(m_table, FindRow(site), false, -1, false);
    m_itemAdvisors.AdviseAllExcept(sender);
}

void ItemAvailabilityDialog::ShowItem() {
    const CUnit& units = m_selItem.GetUnitSet();
    // Unit 0 means that none was chosen, and the item shows in the base unit of its set. Without a
    // valid set the unit stays 0 and SetShownUnit has left the field disabled.
    if (m_selUnit == 0 && units.IsValid()) SetShownUnit(units.GetBaseRecNum());
    m_unitCombo.SetUnit(CUnit(m_selUnit, featurePlain));
    m_unitCombo.OnSetCurrentSelectionId(m_selUnit);
    RefreshQuantities();
    OfferDetails();
}

void ItemAvailabilityDialog::ClearScreen() {
    SetText(descriptionText, "");
    for (const short figure : totalFigures) SetText(figure, "");
    for (const short figure : siteFigures) SetText(figure, "");
    SetShownUnit(0);
    m_unitCombo.OnSetCurrentSelectionId(0);
    m_tabList.Clear();
    ::Refresh(m_form, itemField, detailsKindField);
}

void ItemAvailabilityDialog::SetText(short object, const std::string& text) {
    m_texts[object] = text;
    FormWinRefreshObj(m_form, object);
}

// Combines the bits of the kinds that count for this item under the present preferences. The
// figures, the labels and the choice of details all go by it, which keeps them in agreement. A
// part with sales orders counted and builds not gives DETAILS_SALES_ORDERS |
// DETAILS_PURCHASE_ORDERS. An assembly gets purchase orders only if GetIsPassedThru holds, and
// pending builds only if builds are counted.
int ItemAvailabilityDialog::GetCountedKinds() const {
    const CItem item(m_selItem.GetRecNum(), featurePlain);
    const bool isAssembly = item.GetType() == ITEM_ASSEMBLY;
    const bool countsBuilds = Preferences().GetIncludeBuildsInQtyAvail();
    int kinds = DETAILS_NONE;
    if (Preferences().GetSalesOrderEnableFlag() && Preferences().GetAvailIsOnHandMinusOnSO()) {
        kinds |= DETAILS_SALES_ORDERS;
    }
    if (countsBuilds) kinds |= DETAILS_RESERVED_FOR_ASSEMBLIES;
    if (item.GetType() == ITEM_INVENTORY || (isAssembly && item.GetIsPassedThru())) {
        kinds |= DETAILS_PURCHASE_ORDERS;
    }
    if (countsBuilds && isAssembly) kinds |= DETAILS_PENDING_BUILDS;
    return kinds;
}

void ItemAvailabilityDialog::OfferDetails() {
    constexpr std::pair<DetailsType, Entry> choices[] = {
        {DETAILS_SALES_ORDERS, salesOrders},
        {DETAILS_RESERVED_FOR_ASSEMBLIES, buildsThatUseItem},
        {DETAILS_PURCHASE_ORDERS, purchaseOrders},
        {DETAILS_PENDING_BUILDS, buildsOfItem}};
    const int counted = GetCountedKinds();
    for (const auto& [kind, text] : choices) {
        if (!(counted & kind)) continue;
        PickListAddItem(m_kinds.get(), kind,
                        Text(availabilityTexts, text, m_selItem.GetName()).c_str());
    }

    // The first of these that is on offer wins: the kind shown so far, the preferred one, a
    // default by item type, then the rest. If none was shown yet and pending builds are preferred,
    // a part still gets purchase orders, because pending builds aren't offered for it. The last
    // four cover all choices, so DETAILS_NONE remains only when nothing is offered.
    const int liked[] = {
        m_detailsType,
        Preferences().GetAvailabilityDetailsType(),
        m_selItem.GetType() == ITEM_INVENTORY ? DETAILS_PURCHASE_ORDERS : DETAILS_SALES_ORDERS,
        DETAILS_SALES_ORDERS,
        DETAILS_PURCHASE_ORDERS,
        DETAILS_RESERVED_FOR_ASSEMBLIES,
        DETAILS_PENDING_BUILDS};
    const int* kind = std::ranges::find_if(liked, [&](int each) { return m_kinds->Find(each); });
    SetDetailsType(kind != std::end(liked) ? static_cast<DetailsType>(*kind) : DETAILS_NONE, {});
}

void ItemAvailabilityDialog::RefreshQuantities() {
    if (m_selItem.IsNotValid()) return;
    const CItem item(m_selItem.GetRecNum(), featurePlain);
    SetText(descriptionText, item.GetLongDesc());
    // Sets the same unit again to make its text anew, since a change to the unit's record also
    // leads here.
    SetShownUnit(m_selUnit);

    const int counted = GetCountedKinds();
    Enable(m_form, counted & DETAILS_SALES_ORDERS, salesLabel);
    Enable(m_form, counted & DETAILS_RESERVED_FOR_ASSEMBLIES, reservedLabel);
    Enable(m_form, counted & DETAILS_PURCHASE_ORDERS, purchasesLabel);
    Enable(m_form, counted & DETAILS_PENDING_BUILDS, buildsLabel);
    const Entry reserved =
        item.GetType() == ITEM_ASSEMBLY ? reservedForOtherAssemblies : reservedForAssemblies;
    FormWinSetObjTitle(m_form, reservedLabel, Text(availabilityTexts, reserved).c_str());

    ItemHistEntryType total;
    if (WasRead(ItemHistRead(item, m_date, total))) {
        ShowFigures({onHandFigure, salesFigure, reservedFigure, availableFigure, purchasesFigure,
                     buildsFigure},
                    {.qntyOnHand = total.onHand,
                     .qntyOnPurchaseOrder = total.onPurchaseOrder,
                     .qntyOnSalesOrder = total.onSalesOrder,
                     .qntyRequiredByPendingBuildTxns = total.requiredByBuilds,
                     .qntyToBeBuiltByPendingBuildTxns = total.toBeBuilt});
    } else {
        // Blanked so that the figures of an earlier read don't stay on the form as if they were
        // current.
        for (const short figure : totalFigures) SetText(figure, "");
    }
    RefreshSiteQuantities();
}

// Reads nothing itself: it shows what ReadSiteQuantities or OnItemSiteChanged left in m_siteData.
// A pair without an entry shows blank quantities, and with no site selected the figures are
// hidden.
void ItemAvailabilityDialog::RefreshSiteQuantities() {
    if (!HasSites()) return;
    Show(m_form, m_siteRecNum != 0, siteHeading, siteFigures);
    if (m_siteRecNum == 0 || m_selItem.IsNotValid()) return;
    const auto there = m_siteData.find(
        CItemSiteDataMgr::GetItemSiteKeyFromIds(m_selItem.GetRecNum(), m_siteRecNum));
    ShowFigures({siteOnHand, siteSales, siteReserved, siteAvailable, sitePurchases, siteBuilds},
                there != m_siteData.end() ? there->second : ItemSiteDataType());
}

// What is coming is shown, but can't be promised yet.
void ItemAvailabilityDialog::ShowFigures(const Figures& objects,
                                         const ItemSiteDataType& quantities) {
    const int counted = GetCountedKinds();
    // A kind that isn't counted shows dashes and is handed back as none, which keeps its real
    // quantity out of the subtraction below. With 10 on hand, 4 sold and 3 reserved, both counted,
    // 3 are available.
    const auto show = [&](short object, DetailsType kind, const BalType& quantity) {
        SetText(object, counted & kind ? QuantityText(quantity, m_selUnit) : "---");
        return counted & kind ? quantity : ItemHistEntryType::none;
    };
    const BalType sold = show(objects.sales, DETAILS_SALES_ORDERS, quantities.qntyOnSalesOrder);
    const BalType reserved = show(objects.reserved, DETAILS_RESERVED_FOR_ASSEMBLIES,
                                  quantities.qntyRequiredByPendingBuildTxns);
    show(objects.purchases, DETAILS_PURCHASE_ORDERS, quantities.qntyOnPurchaseOrder);
    show(objects.builds, DETAILS_PENDING_BUILDS, quantities.qntyToBeBuiltByPendingBuildTxns);
    SetText(objects.onHand, QuantityText(quantities.qntyOnHand, m_selUnit));
    SetText(
        objects.available,
        QuantityText(BalSubtract(BalSubtract(quantities.qntyOnHand, sold), reserved), m_selUnit));
}

void ItemAvailabilityDialog::RefreshDetails() {
    m_tabList.Refresh(m_detailsType, m_selItem.GetRecNum(), m_selUnit,
                      m_selectedSiteOnly ? m_siteRecNum : 0, m_date);
}

// The text depends on the item as well, so m_selItem has to be current before this is called. The
// table of sites is refreshed too, because its quantities are in the shown unit.
void ItemAvailabilityDialog::SetShownUnit(int unit) {
    m_selUnit = unit;
    m_unitText = UnitText(unit, m_selItem.GetRecNum());
    Enable(m_form, unit > 0, unitField);
    RefreshUnits();
}

void ItemAvailabilityDialog::SetupUnits() {
    constexpr int oneUnitAnItem = 1;
    // The field and the plain text share m_unitText, and at most one of them shows: the text for
    // one unit an item, the field above that, neither when the feature is 0.
    const int units = Preferences().GetUoMFeature();
    Show(m_form, units != 0, unitLabel);
    Show(m_form, units == oneUnitAnItem, unitText);
    Show(m_form, units > oneUnitAnItem, unitField);
}

void ItemAvailabilityDialog::RefreshUnits() { ::Refresh(m_form, unitField, unitText, sitesTable); }

void ItemAvailabilityDialog::UpdateUnits() {
    const long unit = m_unitCombo.GetCurrentSelectionId();
    // Without a choice the figures stay in their unit, and the field has to say so.
    SetShownUnit(unit > 0 ? static_cast<int>(unit) : m_selUnit);
    RefreshQuantities();
    RefreshDetails();
}

// -- Its fields

ResultCode ItemAvailabilityDialog::SetShownItem(const CItem& item, CBFunctor0 sender) {
    // Unit 0 makes ShowItem pick the new item's base unit, since the old unit may belong to
    // another set. The site stays selected.
    InitDialog(item.GetRecNum(), 0, m_siteRecNum, sender);
    return Result::ok;
}

ResultCode ItemAvailabilityDialog::SetDetailsType(const DetailsType& kind, CBFunctor0 sender) {
    m_detailsType = kind;
    if (ShowsDetails()) RefreshDetails();
    m_detailsTypeAdvisors.AdviseAllExcept(sender);
    return Result::ok;
}

ResultCode ItemAvailabilityDialog::SetSelectedSiteOnly(const bool& only, CBFunctor0) {
    m_selectedSiteOnly = only;
    RefreshDetails();
    return Result::ok;
}

// -- The table of sites

std::vector<FormBinding> ItemAvailabilityDialog::GetColumns() {
    // In the shown unit, as the totals are.
    const auto quantity = [this](const Row& row) {
        // Rows hold base units: 24 on hand shows as 2 when the shown unit is a dozen.
        return ConvertQtyFromBaseUnitToRelatedUnit(row.GetQOH(), ElementRef(EL_UNIT, m_selUnit));
    };
    return {{siteNameColumn, Cell(&Row::GetSite)}, {siteQuantityColumn, Cell(quantity)}};
}

// The row has to be a valid index into m_rows. Its quantities are in m_siteData already, so
// nothing is read for the figures; the details are read again only if they show and are limited to
// the site.
void ItemAvailabilityDialog::OnRowEntered(int row) {
    m_siteRecNum = m_rows[row].GetSiteId();
    SetText(siteHeading, m_rows[row].GetSite().c_str());
    RefreshSiteQuantities();
    if (ShowsDetails() && m_selectedSiteOnly) RefreshDetails();
}

void ItemAvailabilityDialog::ListSites() {
    const auto filters = CreateMemFilterBag(GetSiteListPtr(), 0, false);
    // Bins are kept out by their level, and OnSiteChanged holds to the same rule when it adds a
    // row.
    filters->Add(std::make_unique<CSubLevelMemorizableFilter>(1, CSite::subLevelField, 0));
    ElfListType sites(GetSiteListPtr(), 0, filters->CreateFilterBag());
    FillElfListElements(sites);
    m_rows.clear();
    CSite site(featurePlain);
    ElfListIter each(&sites, &site);
    for (bool more = each.First(); more; more = each.Next()) m_rows.emplace_back(site);
}

// The selected site is added only when it has no row, because GetItemSitesInfo counts a site twice
// if it is listed twice. With a single item, a failed read leaves m_siteData empty, so the rows
// get blank quantities and not those of the item before.
void ItemAvailabilityDialog::ReadSiteQuantities() {
    const int item = m_selItem.GetRecNum();
    std::vector<int> sites;
    for (const Row& row : m_rows) sites.push_back(row.GetSiteId());
    // Some have no row, such as bins, but a transaction may ask for them.
    if (m_siteRecNum > 0 && FindRow(m_siteRecNum) < 0) sites.push_back(m_siteRecNum);
    m_siteData.clear();
    if (item > 0 && !sites.empty()) {
        WasRead(
            CItemSiteDataMgr::GetItemSitesInfo(everyQuantity, {item}, sites, m_date, m_siteData));
    }
    for (Row& row : m_rows) {
        const auto there =
            m_siteData.find(CItemSiteDataMgr::GetItemSiteKeyFromIds(item, row.GetSiteId()));
        row.SetQOH(there != m_siteData.end() ? there->second.qntyOnHand : ItemHistEntryType::none);
    }
}

int ItemAvailabilityDialog::FindRow(int site) const {
    const auto found = std::ranges::find(m_rows, site, &Row::GetSiteId);
    return found != m_rows.end() ? static_cast<int>(found - m_rows.begin()) : -1;
}

// -- Events

void ItemAvailabilityDialog::OnReady() {
    Show(m_form, false, buttonOK, buttonNext);
    LayOut(false);
    // The constructor just kept these numbers; they are shown now that the form is ready.
    InitDialog(m_selItem.GetRecNum(), m_selUnit, m_siteRecNum);
}

void ItemAvailabilityDialog::OnChanged(short object) {
    if (object == unitField) UpdateUnits();
}

FormClickReturnType ItemAvailabilityDialog::OnClicked(short object) {
    if (object == detailsButton) {
        ToggleDetails();
    } else if (object != locationsButton) {
        return clickGoOn;
    } else if (m_selItem.IsValid()) {
        CArguments arguments;
        arguments.PutString(
            "item", KestraneInventory::GetTxnId(m_selItem.GetRecNum(), m_selItem.GetTimeStamp()));
        OVCommands.Execute("ovw:kestrane_view_item_inventory?" + arguments.GetText()).LogFailure();
    }
    return clickStay;
}

std::int64_t ItemAvailabilityDialog::OnEvent(FormEventType event, FormObjTag* object,
                                             std::int64_t lData1, std::int64_t lData2) {
    constexpr short unitListWidth = 160, unitColumnWidth = 100;
    const bool isUnitField = object && object->id == unitField;
    switch (static_cast<int>(event)) {
        case formResized:
            OnResize({static_cast<int>(lData1), static_cast<int>(lData2)});
            return 0;
        case formGetSizeLimits:
            *ListData::Pointer<FormSize>(lData1) = m_minSize;
            *ListData::Pointer<FormSize>(lData2) = m_maxSize;
            return 1;
        // The two width events answer differently: this one by its return value, the next through
        // the pointer in lData1.
        case formDropListWidth:
            return isUnitField ? unitListWidth : 0;
        case formGetDropColumnWidth:
            if (isUnitField) *ListData::Pointer<short>(lData1) = unitColumnWidth;
            return 0;
        case formLaidOut:
            SetupUnits();
            LayoutForSites();
            return 0;
        case formCloseAsked:
            FormWinClose(m_form, saveNothing, 0);
            return 1;
        case formCanRefresh:
            return 1;
        case formRefreshAsked:
            RefreshAll();
            RefreshDetails();
            return 1;
        case formDetached:
            m_tabList.SaveColumnWidths();
            // The constructor of the next dialog reads this back.
            DBPreferences::SetUserDBPreference(siteOnlyPreference,
                                               m_selectedSiteOnly ? "TRUE" : "FALSE")
                .LogFailure();
            return 0;
        default:
            return 0;
    }
}

void ItemAvailabilityDialog::RefreshAll() {
    // Comes first because RefreshQuantities ends by showing the site's figures from m_siteData;
    // the other way round they would be one read behind.
    if (HasSites()) ReadSiteQuantities();
    RefreshQuantities();
    m_tabList.Reread();
}

// The order of the tests matters. Changes to sites come before the check for a valid item, so the
// table follows them even when no item is selected. Deletions pass that check, as the shown item
// may have stopped being valid through them, and InitDialog with zeros then clears the form.
void ItemAvailabilityDialog::OnNotify(const CNotifyDataEdListElementForUI* change) {
    if (!change || !change->m_list || !m_form || !m_table) return;
    const CAbstractEdListElement* element = change->m_element;
    const EdListTypeType list = change->m_list->m_type;
    const bool isChanged = change->m_kind == elementChanged || change->m_kind == elementMaintained;
    const bool isGone = change->m_kind == elementDeleted || change->m_kind == elementRemoved;
    if (!element) {
        // What was told before has been taken back.
        if (list == EL_ITEM || list == EL_ITEM_SITE) RefreshAll();
        if (list == EL_SITE) ShowSitesAnew();
    } else if (list == EL_SITE) {
        if (change->m_kind == elementChanged) OnSiteChanged(*element);
    } else if (m_selItem.IsNotValid() && !isGone) {
        return;
    } else if (list == EL_ITEM && element->GetRecNum() == m_selItem.GetRecNum()) {
        if (isChanged) RefreshAll();
        if (isGone) InitDialog(0, 0, 0);
    } else if (list == EL_UNIT && element->GetRecNum() == m_selUnit) {
        if (isChanged) RefreshQuantities();
    } else if (list == EL_ITEM_SITE && isChanged) {
        OnItemSiteChanged(*element);
    }
}

void ItemAvailabilityDialog::ShowSitesAnew() {
    // A site that was just added may be gone once its change is taken back; the selection then
    // falls to 0, which is no site.
    const bool exists = EdListHasElement(GetSiteListPtr(), m_siteRecNum);
    InitDialog(m_selItem.GetRecNum(), m_selUnit, exists ? m_siteRecNum : 0);
}

void ItemAvailabilityDialog::OnSiteChanged(const CAbstractEdListElement& site) {
    // A known site keeps its place and only gets its name anew. One without a row, such as a site
    // that was inactive and left out, is added at the end if it is active and no bin.
    if (const int row = FindRow(site.GetRecNum()); row >= 0) {
        m_rows[row].SetSite(site.GetName());
    } else if (!site.GetIsHidden() && site.GetSubLevel() == 0 && HasSites()) {
        m_rows.emplace_back(site);
    }
    if (site.GetRecNum() == m_siteRecNum) SetText(siteHeading, site.GetName());
}

void ItemAvailabilityDialog::OnItemSiteChanged(const CAbstractEdListElement& element) {
    // The cast relies on OnNotify, which calls this only for EL_ITEM_SITE. The quantities come
    // from the changed record itself, without reading the history, and replace the whole entry for
    // the pair, even for a bin that has no row.
    const auto& stock = static_cast<const CItemSite&>(element);
    const int item = stock.GetItemId(), site = stock.GetSiteId();
    if (item != m_selItem.GetRecNum() || site == 0) return;
    if (const int row = FindRow(site); row >= 0) m_rows[row].SetQOH(stock.GetQntyOnHand());
    m_siteData[CItemSiteDataMgr::GetItemSiteKeyFromIds(item, site)] = {
        .qntyOnHand = stock.GetQntyOnHand(),
        .qntyOnPurchaseOrder = stock.GetQntyOnPurchaseOrder(),
        .qntyOnSalesOrder = stock.GetQntyOnSalesOrder(),
        .qntyRequiredByPendingBuildTxns = stock.GetQntyRequiredByPendingBuildTxns(),
        .qntyToBeBuiltByPendingBuildTxns = stock.GetQntyToBeBuiltByPendingBuildTxns()};
    RefreshSiteQuantities();
}

void ItemAvailabilityDialog::OnNotify(const CNotifySystemClosingDataSaved*) {
    if (m_form) FormWinClose(m_form, saveNothing, 0);
}

}  // namespace ItemAvailability
