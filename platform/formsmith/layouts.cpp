#include "platform/formsmith/layouts.h"

#include <toml++/toml.h>

#include "platform/basekit/resources.h"

void FormWinUseLayout(FormWinTag* form, HINSTANCE module, short layout) {
    const toml::table* resource = module ? module->Find("layout", layout) : nullptr;
    const toml::array* places = resource ? (*resource)["places"].as_array() : nullptr;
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
