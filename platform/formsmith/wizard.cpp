#include "platform/formsmith/wizard.h"

#include <algorithm>
#include <utility>

#include <toml++/toml.h>

#include "platform/basekit/codepage.h"
#include "platform/formsmith/form_definition.h"
#include "platform/formsmith/messages.h"
#include "platform/formsmith/sub_form.h"
#include "platform/frontdesk/main_window.h"

namespace {

constexpr short frameForm = 3130;
constexpr int finishText = 56;  // among the standard buttons

bool HasObject(const toml::table& form, short id) {
    const toml::array* objects = form["objects"].as_array();
    return objects && std::any_of(objects->begin(), objects->end(), [=](const toml::node& object) {
               return toml::node_view(object)["id"].value<short>() == id;
           });
}

}  // namespace

bool Wizard(HINSTANCE module, short formId, FormWinTag* parent, CWizardIF* wizard,
            const std::vector<FormBinding>& bindings) {
    if (!Util::Ops::Verify(wizard && !wizard->m_form, "wizard && !wizard->m_form") ||
        !wizard->Lock()) {
        return false;
    }
    wizard->m_walk.bindings = &bindings;
    const short button = wizard->RunModal(module, formId, parent);
    if (!wizard->m_walk.hasEnded) wizard->OnCancel(wizard->m_walk.pane);
    wizard->m_walk = {};
    wizard->Unlock();
    return button == buttonFinish;
}

void CWizardIF::OnReady() {
    // The frame has buttons of its own.
    m_form->objects.clear();
    m_form->Bind(GetOVWinInstance(), frameForm, {{wizardPane, PaneProcedure, this}});
    OnFirstTimeSetup();
    const short first = GetFirstPane();
    char buffer[256] = "";
    if (const char* title = GetFirstPaneTitle(first, buffer)) SetTitle(title);
    ShowPane(first);
}

bool CWizardIF::ShowPane(short pane) {
    const toml::table* definition = FindFormDefinition(m_form->module, pane);
    FormObjTag& place = *m_form->Find(wizardPane);
    if (place.content) {
        place.content->Unbind();
        m_walk.left.push_back(std::move(place.content));
    }
    if (definition) {
        const short before = m_walk.way.empty() ? 0 : m_walk.way.back();
        m_walk.pane = pane;
        m_walk.previous = (*definition)["previous"].value_or(before);
        m_walk.next = (*definition)["next"].value_or<short>(0);
        Util::TString help = (*definition)["help"].value_or("");
        SetPrevNextAndHapID(pane, m_walk.previous, m_walk.next, help);
        m_form->help = help.c_str();
        m_form->focus = 0;
        OpenSubForms(*m_form);
    }
    FormMgrTag* shown = place.content.get();
    if (!shown) {
        FormWinClose(m_form, saveNothing, 0);
        return false;
    }
    OnPaneCreated(shown, pane);
    FormMgrRefresh(shown, 1);
    UpdateButtons();
    return true;
}

bool CWizardIF::BindPane(FormMgrTag& form) {
    const toml::table& definition = *FindFormDefinition(m_form->module, m_walk.pane);
    FormObjTag& title = *form.objects.emplace_back(std::make_unique<FormObjTag>(form));
    title.id = wizardPaneTitle;
    title.look.font = GetTeskFontBold();
    CodePage::FromUtf8(definition["title"].value_or(std::string_view()), title.caption);

    std::vector<FormBinding> own;
    for (const FormBinding& binding : *m_walk.bindings) {
        if (HasObject(definition, binding.object)) own.push_back(binding);
    }
    return SubFormSetOffsets(&form, m_form->module, m_walk.pane, m_walk.pane, own);
}

void CWizardIF::UpdateButtons() {
    const short pane = m_walk.pane;
    const bool isLast = m_walk.next == 0, hidesFinish = ShouldHideFinishBtn(pane);
    const auto set = [&](short id, bool shown, bool enabled) {
        Show(m_form, shown, id);
        Enable(m_form, enabled, id);
    };
    set(buttonBack, true, m_walk.previous != 0);
    set(buttonNext, !hidesFinish || !isLast, !isLast);
    set(buttonFinish, !hidesFinish || isLast, ShouldEnableFinishBtn(pane));
    set(buttonCancel, !ShouldHideLeaveOrCancelBtn(pane), ShouldEnableLeaveBtn(pane));
    Util::TString title;
    const bool hasTitle = GetHasCustomFinishBtnTitle(pane, title);
    FormWinSetObjTitle(m_form, buttonFinish,
                       hasTitle ? title.c_str() : ButtonText(finishText).c_str());
}

void CWizardIF::SetNextPaneID(short next) {
    if (!m_form) return;
    m_walk.next = next;
    UpdateButtons();
}

void CWizardIF::SetTitle(const char* title) {
    if (m_form) FormWinSetTitle(m_form, title);
}

bool CWizardIF::DoNext() {
    const short pane = m_walk.pane;
    if (!m_form || !m_form->ValidateTables() || !OnValidatePane(pane)) return false;
    short next = m_walk.next;
    if (!OnNext(pane, next) || !m_form->IsOpen()) return false;
    if (next == 0) {
        SetNextPaneID(0);
        return false;
    }
    m_walk.way.push_back(pane);
    return ShowPane(next);
}

void CWizardIF::GoBack() {
    short previous = m_walk.previous;
    if (!OnPrev(m_walk.pane, previous) || previous == 0 || !m_form->IsOpen()) return;
    m_walk.way.erase(std::ranges::find(m_walk.way, previous), m_walk.way.end());
    ShowPane(previous);
}

FormClickReturnType CWizardIF::OnClicked(short object) {
    switch (object) {
        case buttonNext:
            DoNext();
            return clickStay;
        case buttonBack:
            GoBack();
            return clickStay;
        case buttonCancel:
            m_walk.hasEnded = OnCancel(m_walk.pane);
            return m_walk.hasEnded ? clickGoOn : clickStay;
        default:
            return clickGoOn;
    }
}

bool CWizardIF::OnSave() {
    return m_walk.hasEnded = OnValidatePane(m_walk.pane) && OnFinish(m_walk.pane);
}

bool CWizardIF::HandlesKey(short object, const KeyEvenInfoTag& key) {
    return OnBeforeWizardKey(key) || OnBeforeKey(m_walk.pane, object, key) ||
           (key.m_code == KeyEvenInfoTag::escape && OnEsc(m_walk.pane));
}

std::int64_t CWizardIF::OnEvent(FormEventType event, FormObjTag* object, std::int64_t lData1,
                                std::int64_t lData2) {
    if (event != formBeforeKey) return UserFormProc(m_form, event, object, lData1, lData2);
    return HandlesKey(object ? object->id : 0, *reinterpret_cast<KeyEvenInfoTag*>(lData2));
}

std::int64_t CWizardIF::PaneProcedure(FormMgrTag* form, FormEventType event, FormObjTag* object,
                                      short objectId, std::int64_t lData1, std::int64_t lData2) {
    CWizardIF& wizard = *static_cast<CWizardIF*>(SubFormGetRefCon(form));
    const short pane = wizard.m_walk.pane;
    switch (event) {
        case subFormSetUp:
            return !wizard.BindPane(*form);
        case formFieldEntered:
            return !wizard.OnValidateField(pane, objectId, object, reinterpret_cast<void*>(lData2),
                                           true, true);
        case formDataChanged:
            wizard.OnDataChanged(form, objectId);
            wizard.UpdateButtons();
            return 0;
        case formClicked:
            wizard.OnButtonClick(form, pane, objectId);
            return 0;
        case formDropListWidth:
            return wizard.OnDropListWidth(objectId);
        case formBeforeKey:
            return wizard.HandlesKey(objectId, *reinterpret_cast<KeyEvenInfoTag*>(lData2));
        default:
            return wizard.UserSubFormProc(form, event, object, lData1, lData2);
    }
}
