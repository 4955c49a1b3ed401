#include "lists/sites/iteminventorysiteinfo.h"

#include "lists/items/el_citem_edit_state.h"
#include "lists/sites/itemsitedatamgr.h"
#include "platform/choicebook/current_prefs.h"
#include "platform/extrapack/memorizable_filters.h"
#include "platform/filewarden/read_transaction.h"
#include "platform/formsmith/field_texts.h"
#include "platform/formsmith/messages.h"
#include "platform/rollbook/session.h"

using namespace OvEnumerations;
using Self = ItemInventorySiteInfoDialog;

namespace {

constexpr short formId = 10517;
constexpr int moneyFormat = 1024;
constexpr int heightOfTotals = 70;

// Those about an assembly are the next ones.
enum Message {
    valueWithoutQuantity = 180,
    negativeQuantity = 1785,
    quantityIsOfBins = 2859,
    reorderPointIsOfSites = 2860,
    maximumIsOfSites = 2862,
};

// While there are bins, a site has only what they have.
bool HoldsStock(const Self::Row& row) {
    return row.GetIsSubSite() == static_cast<bool>(Preferences().GetRSB());
}

}  // namespace

void Self::ShowDialog(CItem* item, Rows* rows, CItemEditStateType* state) {
    if (!item || !rows) return;
    m_item = item;
    m_rows = rows;
    m_state = state;
    m_includesInactive = true;
    m_atOpening = {{}, {}, item->GetTotalValue(), item->GetOpeningQtyDate()};
    for (const auto& row : *rows) {
        row->SetParentDialog(this);
        m_atOpening.rows.emplace_back(row->Clone());
    }
    if (BuildInitialElfList(false)) BuildTableData();
    CalculateTotalQOH();
    m_atOpening.quantity = m_total;
    if (m_atOpening.value.IsZero() || m_atOpening.value.IsNeverSet()) {
        PriceOpeningStock();
    }
    m_averageCost = Qnty2Bal(item->GetAvgCost());

    const short button = RunModal(GetOVListsInstance(), formId, nullptr,
                                  {{table, static_cast<TableSourceBase*>(this)},
                                   {totalQuantityField, TotalQOHBinder()},
                                   {totalValueField, item->TotalValueBinder()},
                                   {averageCostField, &m_averageCost},
                                   {dateField, item->OpeningQuantityDateBinder()},
                                   {includeInactiveBox, IncludeInactiveBinder()}});
    if (button != buttonOK) RevertSiteRows();
    // They outlive the dialog.
    for (const auto& row : *rows) row->SetParentDialog(nullptr);
}

BinderOf<const BalType&>* Self::TotalQOHBinder() const {
    return MakeBinder(this, nullptr, &Self::GetTotalQOH);
}

ResultCode Self::SetIncludeInactive(const unsigned char& includes, CBFunctor0 sender) {
    m_includesInactive = includes;
    m_listeners.AdviseAllExcept(sender);
    return Result::ok;
}

BinderOf<unsigned char>* Self::IncludeInactiveBinder() const {
    return MakeBinder(this, &Self::SetIncludeInactive, &Self::GetIncludeInactive, nullptr,
                      &Self::AdviseIncludeInactive, &Self::UnadviseIncludeInactive);
}

// -- The rows

bool Self::BuildInitialElfList(bool activeOnly) {
    const auto filters = CreateMemFilterBag(GetSiteListPtr(), 0, activeOnly);
    if (!filters) return false;
    EdListRefreshList(GetSiteListPtr()).LogFailure();
    m_sites = std::make_unique<ElfListType>(GetSiteListPtr(), 0, filters->CreateFilterBag());
    FillElfListElements(*m_sites);
    return true;
}

void Self::BuildTableData() {
    for (auto& row : *m_rows) {
        const int site = row->GetSiteRecNum();
        if (!row->IsDeleted()) m_heldAside[site] = std::move(row);
    }
    m_rows->clear();

    const DBMgr::ReadTransaction reading;
    CItemSiteDataMgr::Refresh();
    EdListRefreshList(GetItemSiteListPtr()).LogFailure();
    CSite site(featurePlain);
    ElfListIter sites(m_sites.get(), &site);
    for (bool more = sites.First(); more; more = sites.Next()) {
        if (auto held = m_heldAside.extract(site.GetRecNum())) {
            m_rows->push_back(std::move(held.mapped()));
        } else {
            AddRow(site);
        }
    }
}

void Self::AddRow(const CSite& site) {
    Row& row = *m_rows->emplace_back(new Row(this, &site, m_item->GetRecNum(), m_item->GetType()));
    if (Preferences().GetRSB() && !row.GetIsSubSite()) row.SetQOH(refBalEmptyQty);
}

// Another user may have changed the item, and nothing was entered here yet.
void Self::StartOver() {
    if (m_item->IsNew()) return;
    m_rows->clear();
    m_heldAside.clear();
    m_atOpening.rows.clear();
    BuildTableData();
    TableReinit(m_table, true);
    CalculateTotalQOH();
}

void Self::RevertSiteRows() {
    *m_rows = std::exchange(m_atOpening.rows, {});
    m_heldAside.clear();
    if (m_item->GetTotalValue() != m_atOpening.value) m_item->SetTotalValue(m_atOpening.value);
    if (m_state && m_item->IsNew()) m_state->SetQtyOnHand(m_atOpening.quantity);
    if (m_item->GetOpeningQtyDate() != m_atOpening.date) {
        m_item->SetOpeningQtyDate(m_atOpening.date);
    }
}

void Self::OnNotifyEdListChanged(const CNotifyDataEdListElement& data) {
    const auto* site = dynamic_cast<const CSite*>(data.m_element);
    if (!site) return;
    const auto isIt = [&](const auto& row) { return row->GetSiteRecNum() == site->GetRecNum(); };
    const auto row = std::ranges::find_if(*m_rows, isIt);
    if (IsRemoval(data)) {
        m_heldAside.erase(site->GetRecNum());
        if (row == m_rows->end()) return;
        m_rows->erase(row);
        TableReinit(m_table, true);
        OnCellChanged(0, quantityColumn);
    } else if (data.m_kind == elementChanged && row != m_rows->end()) {
        (*row)->SetSite(site->GetName());
    } else if (data.m_kind == elementChanged && data.m_isNew) {
        AddRow(*site);
    }
}

// -- The totals

// What an existing item has on hand may lie at no site, or in none of the bins. An opening stock is
// booked also where it was entered for a site that is no longer shown.
void Self::CalculateTotalQOH() {
    m_total = m_item->IsNew() ? ItemSiteType::blankQuantity : m_item->GetQtyOnHand();
    if (!m_item->IsNew()) return;
    const auto add = [&](const Row& row) {
        if (HoldsStock(row)) BalAddPtr(&m_total, row.GetQOH());
    };
    for (const auto& row : *m_rows) add(*row);
    for (const auto& [site, row] : m_heldAside) add(*row);
}

void Self::PriceOpeningStock() {
    if (!m_item->IsNew()) return;
    m_item->SetTotalValue(Qnty2Bal(BalMultiply(m_total, m_item->GetProperUnitCost())));
}

void Self::OnCellChanged(int, short column) {
    if (column != quantityColumn) return;
    CalculateTotalQOH();
    PriceOpeningStock();
    Refresh(m_form, totalValueField, totalQuantityField);
}

// -- The form

std::vector<FormBinding> Self::GetColumns() {
    return {{nameColumn, Cell(&Row::GetSite, &Row::SetSite)},
            {quantityColumn, Cell(&Row::GetQOH, &Row::SetQOH, &Row::ValidateQOH)},
            {reorderColumn, Cell(&Row::GetReorder, &Row::SetReorder, &Row::ValidateReorder)},
            {maximumColumn,
             Cell(&Row::GetReorderQnty, &Row::SetReorderQnty, &Row::ValidateReorderQnty)}};
}

void Self::OnReady() {
    SiteTableDialog::OnReady();
    FormWinSetTitle(m_form, (m_form->title + ":" + m_item->GetName()).c_str());
    if (!m_item->IsNew()) {
        TableDisableColumn(m_table, quantityColumn, true);
        Show(m_form, true, averageCostLabel, averageCostField);
    } else if (!Preferences().GetHideOpeningBalanceFields()) {
        Show(m_form, true, totalValueLabel, totalValueField, dateLabel, dateField);
    } else {
        Show(m_form, false, totalQuantityLabel, totalQuantityField, includeInactiveBox);
        TableHideColumn(m_table, quantityColumn);
        for (const short button : {buttonOK, buttonCancel}) {
            FMOffsetObjRect(m_form, button, 0, -heightOfTotals);
        }
    }
    if (m_item->GetType() == ITEM_ASSEMBLY) {
        TableSetColumnTitle(m_table, reorderColumn, "Build Point (Min)");
    }
    FormWinSetObjFormat(m_form, totalQuantityField, quantityFormat, 0);
    FormWinSetObjFormat(m_form, totalValueField, moneyFormat, 0);
    FormWinSetObjFormat(m_form, averageCostField, moneyFormat, 0);
}

bool Self::CanChange(int line, short column) {
    Row& row = *(*m_rows)[line];
    if (!row.AcquireWriteLock()) {
        StartOver();
        return false;
    }
    if (column == quantityColumn) {
        if (!HoldsStock(row) && Preferences().GetRSB()) OVWarnMsgO3(quantityIsOfBins);
        return HoldsStock(row);
    }
    if (column == nameColumn || !row.GetIsSubSite()) return true;
    const int ofPart = column == reorderColumn ? reorderPointIsOfSites : maximumIsOfSites;
    OVWarnMsgO3(ofPart + (m_item->GetType() == ITEM_ASSEMBLY));
    return false;
}

bool Self::CopyCell(int from, int to, short column) {
    const Row& source = *(*m_rows)[from];
    Row& row = *(*m_rows)[to];
    // A refused lock is told once, for the first row.
    if ((to != from && !m_item->IsWriteLocked()) || !row.AcquireWriteLock()) return true;
    if (column == quantityColumn) {
        if (HoldsStock(row)) row.SetQOH(source.GetQOH());
    } else if (!row.GetIsSubSite()) {
        row.SetReorder(source.GetReorder());
        row.SetReorderQnty(source.GetReorderQnty());
    }
    return true;
}

FormClickReturnType Self::OnClicked(short object) {
    if (object != includeInactiveBox) return clickGoOn;
    if (BuildInitialElfList(!m_includesInactive)) BuildTableData();
    TableReinit(m_table, true);
    CalculateTotalQOH();
    Refresh(m_form, totalQuantityField);
    return clickGoOn;
}

bool Self::OnSave() {
    const BalType value = m_item->GetTotalValue();
    if (!m_item->GetIsItemSiteInfoEdited() && value == m_atOpening.value) {
        m_rows->clear();
        m_heldAside.clear();
        return true;
    }
    if (m_item->IsNew() && m_total.IsZero() && ItemAmounts::IsEntered(value) && value.IsNonZero()) {
        OVWarnMsgO(valueWithoutQuantity);
        TableSelectRow(m_table, 0, true, -1, false);
        return false;
    }
    if (Preferences().GetPreventNegativeQOH() && m_total.IsNegative()) {
        OVWarnMsgO3(negativeQuantity);
        return false;
    }
    if (m_item->IsNew() && m_state) {
        m_state->SetQtyOnHand(m_total);
        m_state->totalValue = value;
    }
    for (auto& [site, row] : std::exchange(m_heldAside, {})) m_rows->push_back(std::move(row));
    return true;
}
