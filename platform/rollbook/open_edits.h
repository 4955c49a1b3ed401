// The edits that are under way, for the files that make up the engine's edit form. Lists use
// edit_form.h.
#pragma once

#include <memory>

#include "platform/rollbook/edit_form.h"
#include "platform/rollbook/element.h"

namespace OpenEdits {

inline constexpr int formTexts = 3102;
enum FormText {
    listInUseBy = 1,
    listInUse,
    noFieldToUse,
    nameIsNotEnough,
    isOfOtherType,
    isOfThatType
};

std::int64_t GetForeignChanges();

// Whether an edit form is being saved of which nobody has changed a field.
bool IsUntouched(const FormWinTag* form);

// An open form and what it edits.
struct Edit : EdListEditData {
    EdListTag* list;
    short view;
    FormWinTag* form = nullptr;
    std::unique_ptr<CAbstractEdListElement> owned;
    // Whoever waits for the new element is told its record number here.
    int* saved = nullptr;
    // What the company file answered for others' changes when the form was filled.
    std::int64_t foreignChanges = GetForeignChanges();
    // The form is being saved, and nobody had changed a field of it.
    bool isUntouched = false;

    ~Edit() {
        owned->ReleaseAllLocks();
        if (editState) owned->DestroyEditState(editState);
    }
};

// Null when the record can't be read.
Edit* StartEdit(EdListTag* list, short view, int recNum, void* previousState = nullptr);
// Null when the list can't open its form.
FormWinTag* OpenForm(Edit* edit, FormWinTag* parent, bool modal);
bool Save(Edit& edit);
void EndEdit(Edit* edit);

}  // namespace OpenEdits
