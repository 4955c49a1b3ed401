#include "platform/formsmith/tabs.h"

#include "platform/formsmith/sub_form.h"
#include "platform/formsmith/tab_events.h"

namespace {

FormObjTag* FindTab(const FormObjTag* tabs, short tab) {
    if (!tabs) return nullptr;
    for (const auto& each : tabs->manager.objects) {
        if (each->id == tab && each->GetTabs() == tabs) return each.get();
    }
    return nullptr;
}

FormMgrTag* FindPage(const FormObjTag* tabs, short tab) {
    return SubFormGetFormMgrHandle(FindTab(tabs, tab));
}

}  // namespace

bool FOTabSetActiveTab(FormObjTag* tabs, short tab, int) {
    FormObjTag* chosen = FindTab(tabs, tab);
    if (!chosen || !chosen->enabled || !chosen->shown) return false;
    FormWinTag* form = &tabs->manager.window;
    if (tabs->m_tabSet && tabs->m_tabSet(form, tabActivates, tab) != 0) return false;
    tabs->value = tab;
    SubFormProcedure procedure = nullptr;
    if (FormMgrTag* page = chosen->content.get()) {
        if (&page->GetOwner() == page) {
            page->Send(subFormShown);
            SubFormRefresh(page);
        }
    } else if (tabs->m_pages && tabs->m_pages(&tabs->manager, 0, tab, &procedure) == 1 &&
               procedure) {
        OpenSubForm(*chosen, procedure, tabs->manager.data, tabs->m_refCon);
    }
    if (tabs->m_tabSet) tabs->m_tabSet(form, tabShown, tab);
    form->Send(formTabShown, chosen);
    return true;
}

short FOTabGetActiveTab(const FormObjTag* tabs) {
    return tabs && tabs->kind == FormObjTag::tabs
               ? static_cast<short>(std::get<std::int64_t>(tabs->value))
               : 0;
}

void FOTabActivateAny(FormObjTag* tabs) {
    if (!tabs || FOTabGetActiveTab(tabs) != 0) return;
    for (const auto& each : tabs->manager.objects) {
        if (each->GetTabs() == tabs && FOTabSetActiveTab(tabs, each->id, 0)) return;
    }
}

void FOTabEnableTab(FormObjTag* tabs, short tab) {
    if (FormObjTag* found = FindTab(tabs, tab)) found->enabled = true;
}

void FOTabDisableTab(FormObjTag* tabs, short tab) {
    if (FormObjTag* found = FindTab(tabs, tab)) found->enabled = false;
}

void FOTabRemoveTab(FormObjTag* tabs, short tab, int) {
    FormObjTag* found = FindTab(tabs, tab);
    if (!found) return;
    found->shown = false;
    if (FOTabGetActiveTab(tabs) != tab) return;
    tabs->value = 0;
    FOTabActivateAny(tabs);
}

void FOTabShowObj(FormObjTag* tabs, short tab, short object) {
    if (FormMgrTag* page = FindPage(tabs, tab)) FormWinShowObj(page, object);
}

void FOTabHideObj(FormObjTag* tabs, short tab, short object) {
    if (FormMgrTag* page = FindPage(tabs, tab)) FormWinHideObj(page, object);
}

void FOTabRefreshObj(FormObjTag* tabs, short tab, short object) {
    if (FormMgrTag* page = FindPage(tabs, tab)) FormWinRefreshObj(page, object);
}
