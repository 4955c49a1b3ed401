/*
 * Turns the TOML tables of a module's resources into form objects, together with notes on what
 * each one needs from its binding. A definition is looked up by its number, then its list is read
 * line by line into one vector that the caller owns. The reading calls itself for objects shared
 * from another definition and for the columns of a table. The order matters, since an object
 * without a place is put relative to the one before it. The first fault ends the reading with
 * false, and what was read until then stays in the vector. Nothing is bound here.
 */
#include "platform/formsmith/form_definition.h"

#include <charconv>
#include <string>
#include <string_view>
#include <utility>

#include <toml++/toml.h>

#include "platform/basekit/codepage.h"
#include "platform/basekit/resources.h"
#include "platform/formsmith/form.h"
#include "platform/formsmith/table.h"

namespace {

using Type = FormField::Type;

// `types` lists what a bound property may be; it is empty for kinds without a field of their own,
// such as a label or a table.
struct Kind {
    std::string_view name;
    FormObjTag::Kind kind;
    std::vector<Type> types = {};

    // The test of the kind comes first because front() needs a type to be there. Each entry of
    // kind `text` in the list below has one.
    bool IsForFigures() const {
        return kind == FormObjTag::text &&
               (types.front() == Type::number || types.front() == Type::amount);
    }
};
// Several names share the kind `text` and differ only in their types. The list is static, so the
// pointer stays valid. A missing kind arrives as an empty name and gives null.
const Kind* FindKind(std::string_view name) {
    static const Kind kinds[] = {
        {"label", FormObjTag::label},
        {"button", FormObjTag::button},
        {"picture", FormObjTag::picture},
        {"text", FormObjTag::text, {Type::text}},
        {"number", FormObjTag::text, {Type::number}},
        {"date", FormObjTag::text, {Type::date}},
        {"amount", FormObjTag::text, {Type::amount}},
        {"check", FormObjTag::checkBox, {Type::number}},
        {"radio", FormObjTag::radio, {Type::number}},
        {"popup", FormObjTag::popUp, {Type::number}},
        {"element", FormObjTag::element, {Type::element}},
        {"combo", FormObjTag::comboBox, {Type::text, Type::amount}},
        {"calendar", FormObjTag::calendar},
        {"table", FormObjTag::table},
        {"subform", FormObjTag::subForm},
        {"tabs", FormObjTag::tabs},
        {"tab", FormObjTag::tab},
    };
    const Kind* found = std::ranges::find(kinds, name, &Kind::name);
    return found == std::end(kinds) ? nullptr : found;
}

// TOML is UTF-8, while the objects hold text in the program's code page. A missing key gives an
// empty text.
std::string ReadText(const toml::table& table, std::string_view key) {
    std::string text;
    CodePage::FromUtf8(table[key].value_or(std::string_view()), text);
    return text;
}

// `before` is the place of the object before this one.
FormRect ReadPlace(const toml::table& table, const FormRect& before) {
    // After an object at 10, 27 with size 200 by 14, the next one lands at 10, 44, or with
    // `beside` at 210, 27. Each number of `place` replaces its own default, so a place of two
    // numbers keeps the width 200 and the height 14.
    const bool beside = table["beside"].value_or(false);
    const auto place = table["place"];
    return {place[0].value_or(beside ? before.left + before.width : 10),
            place[1].value_or(beside ? before.top : before.top + 17), place[2].value_or(200),
            place[3].value_or(14)};
}

// "#RRGGBB".
std::optional<FormColor> ReadColor(const toml::table& table, std::string_view key) {
    const std::string_view text = table[key].value_or(std::string_view());
    const char* end = text.data() + text.size();
    FormColor rgb = 0;
    // The length is tested first, so there is a second character to start from. The digits must
    // reach the end of the text, or the colour counts as not given.
    if (text.size() != 7 || std::from_chars(text.data() + 1, end, rgb, 16).ptr != end) return {};
    // Swaps red and blue, so that red lies in the lowest byte: "#FF8000" becomes 0x0080FF.
    return (rgb & 0xFF) << 16 | (rgb & 0xFF00) | rgb >> 16;
}

FormLook ReadLook(const toml::table& table) {
    return {.color = ReadColor(table, "color"),
            .background = ReadColor(table, "background"),
            .font = {table["bold"].value_or(false), table["italic"].value_or(false),
                     table["dim"].value_or(false)},
            .picture = ReadText(table, "picture"),
            .toolTip = ReadText(table, "toolTip")};
}

bool ReadColumns(HINSTANCE module, short formId, const toml::table& table, FormObjTag& object,
                 FormObjNeeds& needs) {
    // The columns get the table as their manager, not the form. Their objects and needs go into
    // two lists in the same order, on which BindTable relies.
    object.rows = std::make_unique<TeskTableTag>(object);
    std::vector<FormObjDefinition> columns;
    if (!ReadFormObjects(*object.rows, module, formId, table, columns)) return false;
    for (FormObjDefinition& column : columns) {
        object.rows->objects.push_back(std::move(column.object));
        needs.columns.push_back(std::move(column.needs));
    }
    return true;
}

}  // namespace

const toml::table* FindFormDefinition(HINSTANCE module, short formId) {
    // Without a module there is nothing to search, which is reported like a missing form.
    const toml::table* form = module ? module->Find("form", formId) : nullptr;
    if (!form) ReportResourceFault(nullptr, "There is no form " + std::to_string(formId) + ".");
    return form;
}

bool ReadFormObjects(FormMgrTag& manager, HINSTANCE module, short formId, const toml::table& form,
                     std::vector<FormObjDefinition>& objects) {
    // The top of -7 puts the first object at -7 + 17 = 10. When the vector already has objects, as
    // for a shared list, the new ones continue below the last.
    FormRect before = objects.empty() ? FormRect{10, -7, 0, 0} : objects.back().object->place;
    // A table's definition has `columns`, a form's has `objects`. With neither, the loop doesn't
    // run and the answer is true.
    const toml::array* tables = form[form.contains("columns") ? "columns" : "objects"].as_array();
    for (std::size_t line = 0; tables && line < tables->size(); ++line) {
        const toml::table* table = tables->get(line)->as_table();
        if (table && (*table)["kind"] == "objects") {
            // Takes in the objects of another definition as if they stood here: they get this
            // manager, and their order and places continue.
            const short sharedId = (*table)["of"].value_or<short>(0);
            const toml::table* shared = FindFormDefinition(module, sharedId);
            if (!shared || !ReadFormObjects(manager, module, sharedId, *shared, objects)) {
                return false;
            }
            // The shared list may have been empty, and then there may be no last object.
            if (!objects.empty()) before = objects.back().object->place;
            continue;
        }
        auto object = std::make_unique<FormObjTag>(manager);
        const Kind* kind =
            table ? FindKind((*table)["kind"].value_or(std::string_view())) : nullptr;
        if (!kind) {
            ReportResourceFault(tables->get(line), "Form " + std::to_string(formId) +
                                                       ": an object is of no known kind.");
            return false;
        }
        const bool isReadOnly = (*table)["readonly"].value_or(false);
        // Only the object's kind changes. `kind` still gives the types and the alignment, so a
        // read-only amount stays right-aligned.
        object->kind = isReadOnly ? FormObjTag::shownText : kind->kind;
        object->id = (*table)["id"].value_or<short>(0);
        object->caption = ReadText(*table, "caption");
        object->help = ReadText(*table, "help");
        object->length = (*table)["length"].value_or<std::size_t>(0);
        object->multiLine = (*table)["multiline"].value_or(false);
        object->isRightAligned = (*table)["right"].value_or(kind->IsForFigures());
        // A hidden object moves `before` on as well, so it keeps its line free.
        object->place = before = ReadPlace(*table, before);
        object->shown = (*table)["shown"].value_or(true);
        object->choice = (*table)["value"].value_or<std::int64_t>(0);
        object->look = ReadLook(*table);
        object->tabIndex = (*table)["tabIndex"].value_or(0);
        // A pick list that is named but can't be loaded refuses the form. Without the key the
        // binding may bring the choices.
        if (const auto pickList = (*table)["picklist"].value<short>()) {
            object->choices = PickListLoadResource(module, *pickList);
            if (!object->choices) return false;
        }
        // An object without a group is its own group, and page 0 means no page.
        FormObjNeeds needs{(*table)["group"].value_or<short>(short{object->id}), kind->types,
                           (*table)["page"].value_or<short>(0)};
        // Points into the module's resources, so that a later fault in the binding can be reported
        // at this place.
        needs.definition = table;
        if (object->kind == FormObjTag::table &&
            !ReadColumns(module, formId, *table, *object, needs)) {
            return false;
        }
        // Both are moved away here, so the columns had to be read before.
        objects.push_back({std::move(object), std::move(needs)});
    }
    return true;
}
