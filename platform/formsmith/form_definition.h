// Reads the objects of a form from its resource, see form.h.
#pragma once

#include <algorithm>
#include <memory>
#include <vector>

#include <toml++/impl/forward_declarations.h>

#include "platform/formsmith/form_field.h"
#include "platform/windows/handles.h"

class FormMgrTag;
class FormObjTag;

// What a definition says of an object for the time when the form is bound.
struct FormObjNeeds {
    short binding = 0;                       // the id that its binding names
    std::vector<FormField::Type> types;      // of the properties that it can show
    short page = 0;                          // of a tab
    std::vector<FormObjNeeds> columns = {};  // of a table
    const toml::node* definition = nullptr;

    bool Takes(FormField::Type type) const { return std::ranges::count(types, type) != 0; }
};

struct FormObjDefinition {
    std::unique_ptr<FormObjTag> object;
    FormObjNeeds needs;
};

// Null, with a line in the log, when the module has no such form.
const toml::table* FindFormDefinition(HINSTANCE module, short formId);

// Makes the objects of a form, or the columns of a table, for `manager`. False, with a line in the
// log, when one is faulty. {kind = "objects", of = 1468} stands for all objects of that definition.
bool ReadFormObjects(FormMgrTag& manager, HINSTANCE module, short formId, const toml::table& form,
                     std::vector<FormObjDefinition>& objects);
