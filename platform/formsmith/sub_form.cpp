#include "platform/formsmith/sub_form.h"

#include <algorithm>

namespace {

class SubForm final : public FormMgrTag {
  public:
    SubForm(FormObjTag& place, SubFormProcedure procedure, void* record, void* reference)
        : FormMgrTag(place.manager.window, &place, record, reference), m_procedure(procedure) {}

    std::int64_t Send(FormEventType event, FormObjTag* object, std::int64_t lData1,
                      std::int64_t lData2) override {
        return m_procedure(this, event, object, object ? object->id : 0, lData1, lData2);
    }

  private:
    const SubFormProcedure m_procedure;
};

void Open(FormObjTag& place, SubFormProcedure procedure, void* data, void* refCon) {
    place.content = std::make_unique<SubForm>(place, procedure, data, refCon);
    FormMgrTag& subForm = *place.content;
    if (subForm.Send(subFormSetUp) != 0) {
        subForm.Unbind();
        place.content.reset();
        return;
    }
    if (const auto first = static_cast<short>(subForm.Send(subFormFirstField))) {
        subForm.window.focus = first;
    }
    subForm.Send(subFormShown);
}

}  // namespace

bool SubFormSetOffsets(FormMgrTag* subForm, HINSTANCE module, short formId, short,
                       const std::vector<FormBinding>& bindings) {
    if (!subForm->Bind(module, formId, bindings)) return false;
    OpenSubForms(*subForm);
    return true;
}

void OpenSubForms(FormMgrTag& form) {
    for (const auto& object : form.objects) {
        if (object->m_subForm && !object->content) {
            Open(*object, object->m_subForm, object->m_data, object->m_refCon);
        }
        if (object->kind != FormObjTag::tabs) continue;
        const auto first =
            std::find_if(form.objects.begin(), form.objects.end(),
                         [&](const auto& each) { return each->GetTabs() == object.get(); });
        if (first != form.objects.end()) FOSubTabSetActiveTab(object.get(), (*first)->id, 0);
    }
}

bool FOSubTabSetActiveTab(FormObjTag* tabs, short tab, int) {
    FormObjTag* chosen = tabs ? tabs->manager.Find(tab) : nullptr;
    if (!chosen || chosen->GetTabs() != tabs || !chosen->enabled || !chosen->shown) return false;
    tabs->value = tab;
    SubFormProcedure procedure = nullptr;
    if (chosen->content) {
        chosen->content->Send(subFormShown);
    } else if (tabs->m_pages(&tabs->manager, 0, tab, &procedure) == 1 && procedure) {
        Open(*chosen, procedure, tabs->manager.data, tabs->m_refCon);
    }
    return true;
}
