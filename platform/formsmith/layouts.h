// Forms whose objects stand in other places for some of their uses. A layout is a resource of its
// own, which gives each object that it moves its left, top, width and height:
//
//     [layout.301]
//     places = [[306, 10, 10, 300, 48], [304, 10, 61, 140, 14]]
//
// A layout can also say which objects there are to see. With `base` it starts from another one,
// and otherwise from a form that shows nothing:
//
//     base = 300
//     shown = [304, 306]
//     hidden = [305]
//
// Without such a resource, objects stay where the form's definition has them.
#pragma once

#include "platform/formsmith/form.h"

void FormWinUseLayout(FormWinTag* form, HINSTANCE module, short layout);

// FormWinCreate for a form in one of its layouts. A modal one is run with FormWinRun.
FormWinTag* FormWinMultiPosCreate(HINSTANCE module, short formId, short layout,
                                  FormProcedure procedure, void* data, int recNum,
                                  FormWinTag* parent, void* refCon, bool modal,
                                  const std::vector<FormBinding>& bindings);
