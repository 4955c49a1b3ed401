#include "platform/formsmith/layouts.h"

#include <toml++/toml.h>

#include "platform/basekit/resources.h"

namespace {

void ShowListed(FormWinTag* form, const toml::array* objects, bool shown) {
    if (!objects) return;
    for (const toml::node& object : *objects) Show(form, shown, object.value_or<short>(0));
}

}  // namespace

void FormWinUseLayout(FormWinTag* form, HINSTANCE module, short layout) {
    const toml::table* resource = module ? module->Find("layout", layout) : nullptr;
    if (!resource) return;
    if (const auto base = (*resource)["base"].value<short>()) {
        FormWinUseLayout(form, module, *base);
    } else if (resource->contains("shown")) {
        for (const auto& object : form->objects) object->shown = false;
    }
    ShowListed(form, (*resource)["shown"].as_array(), true);
    ShowListed(form, (*resource)["hidden"].as_array(), false);

    const toml::array* places = (*resource)["places"].as_array();
    if (!places) return;
    for (const toml::node& each : *places) {
        const toml::node_view place(each);
        if (FormObjTag* object = form->Find(place[0].value_or<short>(0))) {
            object->place = {place[1].value_or(0), place[2].value_or(0), place[3].value_or(0),
                             place[4].value_or(0)};
        }
    }
}

FormWinTag* FormWinMultiPosCreate(HINSTANCE module, short formId, short layout,
                                  FormProcedure procedure, void* data, int recNum,
                                  FormWinTag* parent, void* refCon, bool modal,
                                  const std::vector<FormBinding>& bindings) {
    FormWinTag* form = FormWinCreate(module, formId, procedure, data, recNum, parent, 0, 0, refCon,
                                     modal, nullptr, bindings);
    if (form) FormWinUseLayout(form, module, layout);
    return form;
}
