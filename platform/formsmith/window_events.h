// What the screen that shows a form tells its procedure, beside the events of the form itself.
#pragma once

#include "platform/formsmith/form_events.h"

// A person has given the window the width lData1 and the height lData2.
inline constexpr FormEventType formResized{37};

// A form can have a menu of its own, as a sub-form can. Before it opens, the procedure enables what
// applies in the SetMenuStateTag lData1; the command that is chosen comes as formCommand.
inline constexpr FormEventType formGetMenu = subFormGetMenu;
inline constexpr FormEventType formFreeMenu = subFormFreeMenu;
inline constexpr FormEventType formSetMenuState{45};
