// Where else an item can be had: its alternate vendors, and the panel beside its form in which
// another maker's module recommends products. Without that module there is no panel.
#include "lists/items/el_citem.h"
#include "lists/items/el_citem_objects.h"
#include "lists/names/el_cname.h"
#include "platform/extrapack/recommended_products.h"
#include "platform/formsmith/outside_panel.h"
#include "platform/formsmith/window_events.h"
#include "platform/hostframe/outside_data.h"
#include "platform/queryforge/canned_query.h"
#include "platform/userdefaults/db_preferences.h"

using namespace OvEnumerations;

namespace {

constexpr short panel = 1057;
constexpr char collapsedPreference[] = "EDITITEMFORM.PELMARIS", on[] = "ON", off[] = "OFF";

bool isCollapsed = false;

bool SharesData() { return PrefGetPrefHandleRef()->GetPelmarisIsEnabled(); }

std::shared_ptr<void> OpenPanel(FormWinTag* form) {
    OCD_UpdatePelmaris();
    std::string data = SharesData() ? "dataSharing=Y" : "";
    if (!FormWinIsModal(form)) data += "&notModal=Y";
    return FOShowWPFWithData(FormWinGetObjHandle(form, panel), pelmarisModule,
                             "LaunchRecommendedProductsWPFUI", data.c_str());
}

void ShowChoice(FormWinTag* form) {
    CItem::SetRecommendationPanelPreference(isCollapsed);
    Show(form, isCollapsed, ItemForm::expandPanelButton);
    Show(form, !isCollapsed, panel, ItemForm::collapsePanelButton);
    FormMgrSetWindowSize(form);
}

}  // namespace

Util::TString CItem::GetAltVendorsString(int recNum) {
    const auto pDQE = DQE::DQEFactory::GetDQECannedObject(nullptr, "FindAltVendorsByItem");
    if (!Util::Ops::Verify(pDQE != nullptr, "pDQE")) {
        Util::Ops::Log(Util::Ops::hardError,
                       "Unable to initialize pDQE query in GetAltVendorsString");
        return {};
    }
    pDQE->SetParameter("ParamItemId", std::to_string(recNum));
    if (!Util::Ops::Verify(pDQE->ExecuteQuery().Succeeded(), "pDQE->ExecuteQuery().Succeeded()")) {
        return {};
    }
    std::string names;
    for (const DQE::CannedQuery::Row& row : pDQE->GetResultSet()) {
        if (!Util::Ops::Verify(!row.empty(), "pRow->GetFirstItem()")) break;
        if (!names.empty()) names += ", ";
        names += CName(std::atoi(row.front().c_str()), featurePlain).GetName();
    }
    return names.c_str();
}

bool CItem::PelmarisCanRecommendType() const {
    return IsOfType({ITEM_INVENTORY, ITEM_ASSEMBLY, ITEM_NON_INVENTORY});
}

void CItem::InitializePelmaris(FormWinTag* form) {
    if (!IsPelmarisEnabled()) return;
    if (!m_own.panelModule) m_own.panelModule = OpenPanel(form);
    UpdatePelmaris(form);
}

void CItem::ShowHidePelmaris(FormWinTag* form) {
    if (!PelmarisCanRecommendType() || !IsPelmarisEnabled()) {
        Show(form, false, panel, ItemForm::expandPanelButton, ItemForm::collapsePanelButton);
        return FormMgrSetWindowSize(form);
    }
    ReadRecommendationPanelPreference();
    isCollapsed ? ShowRecommendedProductsColapsed(form) : ShowRecommendedProductsExpanded(form);
    if (m_own.panelModule) {
        FormWinInvalidateObj(form, panel);
    } else {
        m_own.panelModule = OpenPanel(form);
        UpdatePelmaris(form);
    }
    FormMgrSetWindowSize(form);
}

void CItem::UpdatePelmaris(FormWinTag* form) {
    if (!form || !m_own.panelModule || isCollapsed || !PelmarisCanRecommendType() ||
        !IsPelmarisEnabled()) {
        return;
    }
    CallIfExported(m_own.panelModule.get(), "UpdateProductRecommendations", form, this,
                   static_cast<unsigned char>(SharesData()));
}

void CItem::ShowRecommendedProductsColapsed(FormWinTag* form) {
    isCollapsed = true;
    ShowChoice(form);
}

void CItem::ShowRecommendedProductsExpanded(FormWinTag* form) {
    isCollapsed = false;
    UpdatePelmaris(form);
    ShowChoice(form);
}

void CItem::ReadRecommendationPanelPreference() {
    std::string value;
    const Util::Status status = DBPreferences::GetUserDBPreference(collapsedPreference, value);
    status.LogFailure();
    if (status.Succeeded() && !value.empty()) {
        isCollapsed = Util::EqualIgnoringCase(value.c_str(), on);
    }
}

void CItem::SetRecommendationPanelPreference(bool collapsed) {
    DBPreferences::SetUserDBPreference(collapsedPreference, collapsed ? on : off).LogFailure();
}

void CItem::CleanUpPelmaris() {
    if (!m_own.panelModule || !IsPelmarisEnabled()) return;
    CallIfExported(m_own.panelModule.get(), "CleanUpProductRecommendations");
    m_own.panelModule.reset();
}
