#include "platform/formsmith/sub_form.h"

#include "platform/formsmith/tabs.h"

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

}  // namespace

void OpenSubForm(FormObjTag& place, SubFormProcedure procedure, void* data, void* refCon) {
    place.content = std::make_unique<SubForm>(place, procedure, data, refCon);
    FormMgrTag& subForm = *place.content;
    if (subForm.Send(subFormSetUp) != 0) {
        subForm.Unbind();
        place.content.reset();
        return;
    }
    const auto first = static_cast<short>(subForm.Send(subFormFirstField));
    if (first != 0 && place.IsShown()) subForm.window.focus = first;
    subForm.Send(subFormShown);
    SubFormRefresh(&subForm);
}

bool SubFormSetOffsets(FormMgrTag* subForm, HINSTANCE module, short formId, short,
                       const std::vector<FormBinding>& bindings) {
    if (!subForm->Bind(module, formId, bindings)) return false;
    OpenSubForms(*subForm);
    return true;
}

void OpenSubForms(FormMgrTag& form) {
    for (const auto& object : form.objects) {
        if (object->kind == FormObjTag::tabs) FOTabActivateAny(object.get());
        FormMgrTag* inside = object->content.get();
        if (inside && &inside->GetOwner() != inside) OpenSubForms(*inside);
        if (!inside && object->m_subForm) {
            OpenSubForm(*object, object->m_subForm, object->m_data, object->m_refCon);
        }
    }
}
