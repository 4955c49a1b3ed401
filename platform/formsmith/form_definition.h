// Reads the objects of a form from its resource, see form.h.
#pragma once

#include <memory>
#include <vector>

#include <toml++/impl/forward_declarations.h>

#include "platform/windows/handles.h"

class FormMgrTag;
class FormObjTag;

struct FormObjDefinition {
    std::unique_ptr<FormObjTag> object;
    short tag;  // 0 for an object that isn't bound
};

// Null, with a line in the log, when the module has no such form.
const toml::table* FindFormDefinition(HINSTANCE module, short formId);

// Makes the objects for `manager`. False, with a line in the log, when one is faulty.
bool ReadFormObjects(FormMgrTag& manager, HINSTANCE module, short formId, const toml::table& form,
                     std::vector<FormObjDefinition>& objects);
