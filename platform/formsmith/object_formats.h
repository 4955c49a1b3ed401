// Changes some bits of a field's format, and leaves the others. See FormWinSetObjFormat.
#pragma once

#include "platform/formsmith/form.h"

inline void FormWinAddObjFormat(FormMgrTag* form, short object, int bits) {
    if (FormObjTag* found = form->Find(object)) found->SetFormat(found->GetFormat() | bits);
}

inline void FormWinClearObjFormat(FormMgrTag* form, short object, int bits) {
    if (FormObjTag* found = form->Find(object)) found->SetFormat(found->GetFormat() & ~bits);
}
