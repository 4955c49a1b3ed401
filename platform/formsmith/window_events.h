// What the screen that shows a form tells its procedure, beside the events of the form itself.
#pragma once

#include <algorithm>

#include "platform/formsmith/form.h"

// A person has given the window the width lData1 and the height lData2.
inline constexpr FormEventType formResized{37};

// A form can have a menu of its own, as a sub-form can. Before it opens, the procedure enables what
// applies in the SetMenuStateTag lData1; the command that is chosen comes as formCommand.
inline constexpr FormEventType formGetMenu = subFormGetMenu;
inline constexpr FormEventType formFreeMenu = subFormFreeMenu;
inline constexpr FormEventType formSetMenuState{45};

struct FormSize {
    int width, height;

    bool operator==(const FormSize&) const = default;
};

// Into the sizes lData1 and lData2, the smallest and the largest, in which 0 is no limit.
inline constexpr FormEventType formGetSizeLimits{39};
inline constexpr FormEventType formGetDropColumnWidth{60};  // of the first, into the short lData1
inline constexpr FormEventType formLaidOut{62};     // its objects are back in their defined places
inline constexpr FormEventType formCloseAsked{64};  // by the frame of the window
inline constexpr FormEventType formCanRefresh{107};
inline constexpr FormEventType formRefreshAsked{108};
// The title of a table's column lData1, counted from 1 with the hidden ones. A form that sorts its
// rows answers 1.
inline constexpr FormEventType formColumnClicked{117};

struct FormSizeLimits {
    FormSize least, most;
};
inline FormSizeLimits FormMgrGetMinMaxInfo(FormWinTag* form) {
    FormSizeLimits limits{};
    form->Send(formGetSizeLimits, nullptr, reinterpret_cast<std::int64_t>(&limits.least),
               reinterpret_cast<std::int64_t>(&limits.most));
    return limits;
}

inline void FMSetSize(FormWinTag* form, int width, int height) {
    form->Send(formResized, nullptr, width, height);
}

// A person, or the form itself, gives the window another size, as far as the form lets them.
inline void FormWinResize(FormWinTag* form, FormSize size) {
    const auto [least, most] = FormMgrGetMinMaxInfo(form);
    const auto within = [](int length, int lowest, int highest) {
        return std::max(highest > 0 ? std::min(length, highest) : length, lowest);
    };
    FMSetSize(form, within(size.width, least.width, most.width),
              within(size.height, least.height, most.height));
}

// How far the objects that are shown reach.
inline FormSize FormMgrGetExtent(const FormWinTag* form) {
    FormSize extent{};
    for (const auto& object : form->objects) {
        if (!object->IsShown()) continue;
        extent.width = std::max(extent.width, object->place.left + object->place.width);
        extent.height = std::max(extent.height, object->place.top + object->place.height);
    }
    return extent;
}

// Fits the window to them.
inline void FormMgrSetWindowSize(FormWinTag* form) { FormWinResize(form, FormMgrGetExtent(form)); }

inline bool InModalState() { return !FormWinGetOpen().empty() && FormWinGetOpen().back()->modal; }
