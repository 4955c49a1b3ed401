// What menus offer for a name, in its list and while its form is in front.
#include "lists/names/el_cname.h"
#include "lists/names/el_name_list.h"
#include "platform/commandhub/command.h"
#include "platform/commandhub/import_item.h"
#include "platform/hostframe/modes.h"
#include "platform/reportmill/report.h"
#include "platform/wayfinder/access_points.h"

using namespace OvEnumerations;

namespace {

enum : int {
    notepadItem = 139,
    singleUserItem = 875,
    addJobItem = 5003,
    customerServiceItem = 5089,
    manyCustomersItem = 5209,
    manyVendorsItem = 5211,
};
constexpr short customersView = NAME_CUSTOMER + 1, vendorsView = NAME_VENDOR + 1;

// That of the view's form which was opened last; null without one.
const CName* FindEditedName(short view) {
    const CName* found = nullptr;
    for (const FormWinTag* form : EdListGetEditForms(GetNameListPtr())) {
        const CName* name = CName::GetNameFromFormWin(form);
        if (name->GetView() == view) found = name;
    }
    return found;
}

// A customer and a job aren't edited at the same time.
void EnableNameListMenuItems(SetMenuStateTag* state, HMENU menu, const CName& name, short view) {
    constexpr short deepestJob = 4;
    const auto enable = [&](bool applies, std::initializer_list<int> items) {
        if (!applies) return;
        for (const int item : items) GlueEnableMenuItem(menu, item);
    };
    const bool exists = name.IsNotNew();
    const CName* edited = FindEditedName(view);
    const bool editsJob = exists && edited && edited->IsJob();
    enable(exists, {menuUse, menuDelete, notepadItem, menuUseFromPopup, menuAttach});
    enable(view != 0 && !editsJob, {menuNew});
    enable(exists && view != 0 && !editsJob, {menuEdit});
    enable(
        exists && view == customersView && (!edited || editsJob) && name.GetSubLevel() < deepestJob,
        {addJobItem});
    enable(view == customersView, {manyCustomersItem});
    enable(view == vendorsView, {manyVendorsItem});
    if (state->m_context == SetMenuStateTag::editPopup && state->m_info &&
        (view == customersView || view == vendorsView)) {
        OfferImport(*state->m_info, importNames);
    }
}

}  // namespace

void CName::SetPopMenuState(SetMenuStateTag* state, short view) {
    if (state->m_skip) return;
    const bool isOwn = state->m_info && state->m_info->m_ownMenu;
    HMENU menu = nullptr;
    if (state->FindMenu(isOwn, menu)) {
        EnableNameListMenuItems(state, menu, *this, view);
        if (state->m_info && view == customersView &&
            state->m_context == SetMenuStateTag::editPopup &&
            DM::Wayfinder::IsFeatureAccessPointEnabled("AP_BT_TALLBOOKSRVC")) {
            GlueEnableMenuItem(menu, customerServiceItem);
        }
    }
    if (state->m_context == SetMenuStateTag::reportsPopup) {
        if (view == customersView && IsNew()) GlueEnableMenuItem(menu, menuRegister, false);
    } else if (!state->m_menu || state->m_menuId == MenuGetEditOffset() || isOwn) {
        GlueEnableMenuItem(menu, menuRegister);
    }
    SetPopElfReportsMenuState(state, *this, true);
}

void CName::FormSetMenuState(SetMenuStateTag* state) {
    constexpr short formMenu = 4;
    const bool applies =
        !state->m_menu || state->m_menuId == MenuGetEditOffset() || state->m_menuId == formMenu;
    if (applies && MultiUserMode()) GlueEnableMenuItem(state->m_menu, singleUserItem, false);
}

bool CName::FormDoMenuCommand(FormWinTag* form, int command) {
    if (command != notepadItem || IsNew()) return false;
    HandleNotepad(form);
    return true;
}

void CName::UserAction(short action, FormWinTag*) {
    enum : short { report = 3, addJob = 4, attach = 15053 };
    constexpr short orvaReport = 23;
    if (action == report && IsValid()) RptOrva(orvaReport, nullptr, GetList(), GetView(), this);
    if (action == addJob) AddJobToName(GetList(), this, GetView());
    if (action == attach) {
        ExecuteCommandInCurrentContext("ovw:el_attachment?ListType=Names&Src=Button&RecordNumber=" +
                                       std::to_string(GetRecNum()))
            .LogFailure();
    }
}
