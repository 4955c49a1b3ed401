#include "platform/formsmith/form_definition.h"

#include <string>
#include <string_view>
#include <utility>

#include <toml++/toml.h>

#include "platform/basekit/codepage.h"
#include "platform/basekit/ops.h"
#include "platform/basekit/resources.h"
#include "platform/formsmith/form.h"
#include "platform/formsmith/table.h"

namespace {

struct BoundKind {
    short tag;
    FormObjTag::Kind kind;
};
constexpr BoundKind boundKinds[] = {
    {1, FormObjTag::shownText}, {2, FormObjTag::text},       {3, FormObjTag::text},
    {6, FormObjTag::checkBox},  {7, FormObjTag::text},       {8, FormObjTag::popUp},
    {9, FormObjTag::text},      {11, FormObjTag::text},      {12, FormObjTag::shownText},
    {18, FormObjTag::text},     {21, FormObjTag::shownText}, {24, FormObjTag::radio},
    {32, FormObjTag::popUp},    {34, FormObjTag::popUp},     {53, FormObjTag::text},
    {54, FormObjTag::text},     {58, FormObjTag::subForm},   {80, FormObjTag::tabs},
    {86, FormObjTag::text},     {89, FormObjTag::shownText}, {90, FormObjTag::element},
    {103, FormObjTag::element}, {107, FormObjTag::element},  {170, FormObjTag::calendar},
};
constexpr short multiLineOrTable = 9;

constexpr std::pair<std::string_view, FormObjTag::Kind> unboundKinds[] = {
    {"label", FormObjTag::label},
    {"button", FormObjTag::button},
    {"tab", FormObjTag::tab},
    {"picture", FormObjTag::picture}};

std::string Text(const toml::table& table, std::string_view key) {
    std::string text;
    CodePage::FromUtf8(table[key].value_or(std::string_view()), text);
    return text;
}

bool ReadKind(const toml::table& table, short tag, FormObjTag::Kind& kind) {
    const std::string_view name = table["kind"].value_or(std::string_view());
    for (const auto& [unboundName, unbound] : unboundKinds) {
        if (tag != 0 || unboundName != name) continue;
        kind = unbound;
        return true;
    }
    for (const BoundKind& bound : boundKinds) {
        if (bound.tag != tag) continue;
        kind = table.contains("columns") ? FormObjTag::table : bound.kind;
        return true;
    }
    return false;
}

// `before` is the place of the object before this one.
FormRect ReadPlace(const toml::table& table, const FormRect& before) {
    const bool beside = table["beside"].value_or(false);
    const auto place = table["place"];
    return {place[0].value_or(beside ? before.left + before.width : 10),
            place[1].value_or(beside ? before.top : before.top + 17), place[2].value_or(200),
            place[3].value_or(14)};
}

void ReadColumns(const toml::table& table, FormObjTag& object) {
    const toml::array* columns = table["columns"].as_array();
    if (!columns) return;
    object.rows = std::make_unique<TeskTableTag>(object);
    for (const toml::node& column : *columns) {
        const toml::table& each = *column.as_table();
        object.rows->columns.push_back({each["id"].value_or<short>(0), Text(each, "caption")});
    }
}

}  // namespace

const toml::table* FindFormDefinition(HINSTANCE module, short formId) {
    const toml::table* form = module ? module->Find("form", formId) : nullptr;
    if (!form) {
        Util::Ops::MessageFunctor(5, 0, "There is no form " + std::to_string(formId) + ".");
    }
    return form;
}

bool ReadFormObjects(FormMgrTag& manager, HINSTANCE module, short formId, const toml::table& form,
                     std::vector<FormObjDefinition>& objects) {
    FormRect before{10, -7, 0, 0};
    const toml::array* tables = form["objects"].as_array();
    for (std::size_t line = 0; tables && line < tables->size(); ++line) {
        const toml::table* table = tables->get(line)->as_table();
        auto object = std::make_unique<FormObjTag>(manager);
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
        object->multiLine = tag == multiLineOrTable;
        object->place = before = ReadPlace(*table, before);
        object->shown = (*table)["shown"].value_or(true);
        object->choice = (*table)["value"].value_or<std::int64_t>(0);
        ReadColumns(*table, *object);
        if (const auto pickList = (*table)["picklist"].value<short>()) {
            object->choices = PickListLoadResource(module, *pickList);
            if (!object->choices) return false;
        }
        objects.push_back({std::move(object), tag});
    }
    return true;
}
