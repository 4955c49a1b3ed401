// The form in which a report is memorized or a group is named, the list's menu, and running what is
// selected.
#include "lists/memorized/el_mrpt.h"
#include "lists/memorized/memorized_list.h"
#include "platform/commandhub/menu_names.h"
#include "platform/hostframe/rights.h"
#include "platform/reportmill/memorized_reports.h"

using namespace MemRptForm;
using State = CMemRptEditStateType;

namespace {

std::int32_t FirstGroup(const State& state) {
    const auto& groups = state.m_groups->entries;
    return groups.empty() ? 0 : static_cast<std::int32_t>(groups.front().id);
}

class MemReportEdListChanged final : public GroupChoiceFollower {
  public:
    explicit MemReportEdListChanged(FormWinTag* form) : GroupChoiceFollower(form) {}

  private:
    void OnListChanged() override {
        State& state = *GetEditState<State>(m_form);
        auto& edited = static_cast<CMemRpt&>(*EdListGetFormElement(m_form));
        std::int32_t group = state.m_isInGroup ? state.m_group : 0;
        FollowMove(group);
        state.m_isInGroup = group != 0;
        if (group != 0) state.m_group = group;
        MemRptFillGroupPick(state.m_groups.get());
        FormWinSetObjPickListHandle(m_form, groupField, state.m_groups);
        if (!state.m_groups->Find(state.m_group)) {
            state.m_group = FirstGroup(state);
            if (std::exchange(state.m_isInGroup, 0)) edited.FieldDataChanged(m_form, inGroupBox);
        }
        Refresh(m_form, inGroupBox, groupField);
        edited.RelayOutForm(m_form);
    }
};

MemorizedReport AsReport(const CMemRpt& entry) {
    return {entry.GetMemRptRecNum(), entry.GetName()};
}

// Those of the group; without one, all there are.
std::vector<MemorizedReport> GetBatch(const CMemRpt& group) {
    std::vector<MemorizedReport> reports;
    const auto add = [&](const CMemRpt& entry) {
        if (!entry.GetIsGroup()) reports.push_back(AsReport(entry));
        return false;
    };
    if (group.IsNotValid() || group.GetRecNum() == CMemRpt::unstoredGroup) {
        AnyElement<CMemRpt>(0, add);
    } else {
        AnyPart(group, add);
    }
    return reports;
}

}  // namespace

bool MemRptFillGroupPick(PickListTag* groups) {
    if (!groups) return false;
    PickListClear(groups);
    AddGroups<CMemRpt>(*groups);
    return true;
}

std::unique_ptr<PickListTag> MemRptBuildGroupPick() {
    auto groups = PickListNew();
    MemRptFillGroupPick(groups.get());
    return groups;
}

void* CMemRpt::InitEditState(std::int64_t kind) {
    auto* state = new State;
    state->m_groups = MemRptBuildGroupPick();
    ReinitEditState(state, kind);
    if (IsNew()) state->m_isGroup = kind == 0;
    return state;
}

void CMemRpt::DestroyEditState(void* editState) { delete static_cast<State*>(editState); }

void CMemRpt::ReinitEditState(void* editState, std::int64_t) {
    State& state = *static_cast<State*>(editState);
    state.m_group = GetIsSub() ? GetParent().GetRecNum() : FirstGroup(state);
    state.m_isExisting = IsNotNew();
    state.m_isGroup = GetIsGroup();
    state.m_isInGroup = GetIsSub();
}

FormWinTag* MemRptOpenEditForm(EdListEditData* edit, FormWinTag* parent, bool modal) {
    auto* state = static_cast<State*>(edit->editState);
    if (!state) return nullptr;
    state->m_isShared = 0;
    CAbstractEdListElement& element = *edit->element;
    return FormWinCreate(GetOVListsInstance(), CMemRpt::info.form,
                         FollowingFormProc<State, MemReportEdListChanged>, element.GetDiskDataPtr(),
                         element.GetRecNum(), parent, 0, 0, edit, modal, nullptr,
                         {{nameField, element.ListNameBinder()},
                          {inGroupBox, &state->m_isInGroup},
                          {groupField, &state->m_group, state->m_groups},
                          {shareBox, &state->m_isShared}});
}

void CMemRpt::InitializeEditForm(FormWinTag* form, short) {
    State& state = *GetEditState<State>(form);
    if (IsNew()) {
        state.m_isGroup = state.m_isGroup && GetMemRptRecNum() == 0;
        SetIsGroup(state.m_isGroup);
    }
    Show(form, !state.m_isExisting && !state.m_isGroup, shareBox);
    // The next one would lack a definition.
    FormWinHideObj(form, buttonNext);
    RelayOutForm(form);
    StartEditHere();
}

void CMemRpt::RelayOutForm(FormWinTag* form) {
    Enable(form, GetEditState<State>(form)->m_isInGroup, groupField);
    SetTitle(form);
    SetFormA(form);
}

void CMemRpt::SetTitle(FormWinTag* form) const {
    constexpr int newGroup = 84, editGroup = 85;
    const ListText title = GetIsGroup() ? ListText(IsNew() ? newGroup : editGroup)
                                        : (IsNew() ? info.newTitle : info.editTitle);
    FormWinSetTitle(form, title.Get(Strings::formTitles).c_str());
}

void CMemRpt::SetFormA(FormWinTag* form) const {
    Enable(form, !GetIsGroup() && FirstGroup(*GetEditState<State>(form)) != 0, inGroupBox);
    Show(form, !GetIsGroup(), inGroupBox, groupField);
}

ResultCode CMemRpt::FieldDataChanged(FormWinTag* form, short object) {
    if (object != inGroupBox && object != groupField) return Result::ok;
    const State& state = *GetEditState<State>(form);
    const CMemRpt group(state.m_isInGroup ? state.m_group : 0, featurePlain);
    SetParent(group);
    SetSubLevel(group.IsValid() ? group.GetSubLevel() + 1 : 0);
    Enable(form, state.m_isInGroup, groupField);
    FormWinRefreshObj(form, groupField);
    return Result::ok;
}

void CMemRpt::FinishSeparateEdit(FormWinTag* form, bool isNew, void* editState) {
    MemorizedElement::FinishSeparateEdit(form, isNew, editState);
    const auto* state = static_cast<const State*>(editState);
    if (state && state->m_isShared) SetIsShare(true);
}

void CMemRpt::ElementPostProcess(void* editState) {
    const auto* state = static_cast<const State*>(editState);
    if (state && state->m_isShared && OVCommands.Exists("ovw:TrackingLogEventCmd"))
        OVCommands.Execute("ovw:TrackingLogEventCmd?eventType=49&eventId=29").LogFailure();
}

void CMemRpt::SetPopMenuState(SetMenuStateTag* state, short) {
    enum MenuText { runReport = 5509, runNothing = 5510, runGroup = 5517 };
    if (state->m_skip) return;
    const bool isOwn = state->m_menuId == info.menu;
    HMENU menu = nullptr;
    if (state->FindMenu(isOwn, menu)) {
        if (IsValid()) {
            for (const int command : {int{menuDelete}, int{menuEdit}, int{menuExportReport}})
                GlueEnableMenuItem(menu, command);
        }
        if ((isOwn || state->m_context == SetMenuStateTag::editPopup) &&
            EdListGetEditForms(GetList()).empty()) {
            GlueEnableMenuItem(menu, menuEditEntry);
        }
        GlueEnableMenuItem(menu, menuImportReport);
    }
    if (!isOwn && state->m_context != SetMenuStateTag::reportsPopup) return;
    const int text = IsNotValid() ? runNothing : GetIsGroup() ? runGroup : runReport;
    MenuReplaceItem(menu, menuRunReport, GetOVWinInstance(), text,
                    MenuMakeStringDisplayable(GetName(), longestNameInMenu), IsValid());
    if (IsValid() && !GetIsGroup()) GlueEnableMenuItem(menu, menuExportReport);
    GlueEnableMenuItem(menu, menuImportReport);
}

void CMemRpt::UserAction(short action, FormWinTag* form) {
    UserActionWithDate(action, form, nullptr);
}

void CMemRpt::UserActionWithDate(short action, FormWinTag*, const DateCritTag* dates) {
    if (action == actionNew) EdListDoEdit(GetList(), 0, 0);
    if (action != actionRun && action != actionPrint && action != actionExport) return;
    if (IsNotValid() || GetIsGroup()) return RptMemProcessBatch(GetBatch(*this));
    const bool runs = action == actionRun;
    const auto report = RptMemGenerate(AsReport(*this), runs ? dates : nullptr, runs);
    if (runs || !report || !ReportsPermissionAvailable(report->type, userPrints)) return;
    action == actionPrint ? RepViewPrint(*report) : ExportReport(*report);
}

short CMemRpt::DoubleClick(void*, FOListColIdType*) {
    UserAction(actionRun, nullptr);
    return -1;
}
