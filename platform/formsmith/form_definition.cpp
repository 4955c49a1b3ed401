#include "platform/formsmith/form_definition.h"

#include <string>
#include <string_view>
#include <utility>

#include <toml++/toml.h>

#include "platform/basekit/codepage.h"
#include "platform/basekit/ops.h"
#include "platform/basekit/resources.h"
#include "platform/formsmith/form.h"

namespace {

struct BoundKind {
    short tag;
    FormObjTag::Kind kind;
};
constexpr BoundKind boundKinds[] = {
    {2, FormObjTag::text},  {6, FormObjTag::checkBox}, {8, FormObjTag::popUp},
    {54, FormObjTag::text}, {90, FormObjTag::element}, {103, FormObjTag::element},
};

std::string Text(const toml::table& table, std::string_view key) {
    std::string text;
    CodePage::FromUtf8(table[key].value_or(std::string_view()), text);
    return text;
}

bool ReadKind(const toml::table& table, short tag, FormObjTag::Kind& kind) {
    if (tag == 0) {
        const std::string_view name = table["kind"].value_or(std::string_view());
        kind = name == "button" ? FormObjTag::button : FormObjTag::label;
        return name == "button" || name == "label";
    }
    for (const BoundKind& bound : boundKinds) {
        if (bound.tag != tag) continue;
        kind = bound.kind;
        return true;
    }
    return false;
}

FormRect ReadPlace(const toml::table& table, std::size_t line) {
    const auto place = table["place"];
    const int top = 10 + 17 * static_cast<int>(line);
    return {place[0].value_or(10), place[1].value_or(top), place[2].value_or(200),
            place[3].value_or(14)};
}

}  // namespace

const toml::table* FindFormDefinition(HINSTANCE module, short formId) {
    const toml::table* form = module ? module->Find("form", formId) : nullptr;
    if (!form) {
        Util::Ops::MessageFunctor(5, 0, "There is no form " + std::to_string(formId) + ".");
    }
    return form;
}

bool ReadFormObjects(HINSTANCE module, short formId, const toml::table& form,
                     std::vector<FormObjDefinition>& objects) {
    const toml::array* tables = form["objects"].as_array();
    for (std::size_t line = 0; tables && line < tables->size(); ++line) {
        const toml::table* table = tables->get(line)->as_table();
        auto object = std::make_unique<FormObjTag>();
        const short tag = table ? (*table)["tag"].value_or<short>(0) : 0;
        if (!table || !ReadKind(*table, tag, object->kind)) {
            Util::Ops::MessageFunctor(5, 0,
                                      "Form " + std::to_string(formId) + ": object " +
                                          std::to_string(line + 1) + " is of no known kind.");
            return false;
        }
        object->id = (*table)["id"].value_or<short>(0);
        object->caption = Text(*table, "caption");
        object->help = Text(*table, "help");
        object->length = (*table)["length"].value_or<std::size_t>(0);
        object->place = ReadPlace(*table, line);
        object->shown = (*table)["shown"].value_or(true);
        if (object->kind == FormObjTag::popUp) {
            object->choices = PickListLoadResource(module, (*table)["picklist"].value_or<short>(0));
            if (!object->choices) return false;
        }
        objects.push_back({std::move(object), tag});
    }
    return true;
}
