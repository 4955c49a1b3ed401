// The messages that only few lists answer; see messages.h for the others.
#pragma once

#include "platform/rollbook/messages.h"

class FormWinTag;

// A text that was typed into a field names no element. A list that asks the person itself whether
// to add one answers 1. Carries an EdListNotFound, the place for its button, and the new element.
inline constexpr EdProcMsgType ELMSG_ASK_TO_ADD{92};
struct EdListNotFound {
    enum Button : std::int32_t { add = 0, cancel = 1, refused = 2 };
    // The buttons of a list that can add an element without its form.
    enum Choice : std::int32_t { addAtOnce = 0, setUp = 1, giveUp = 2 };

    FormWinTag* parent;
    const char* text;
    const CAbstractEdListElement* above = nullptr;  // of which it would become a part
    short view = 0;                                 // in which it would be added
    bool mayBeAddedAtOnce = false;
    // For the list to fill: a currency for the element, and whether the button is a Choice.
    CAbstractEdListElement* currency = nullptr;
    bool isChoice = false;
};

// ELMSG_GET_ELEMENT_VIEW points at the view with which this begins.
struct EdListNewElement {
    short view = 0;
    const CAbstractEdListElement* currency = nullptr;
};

// A form is about to open beside another one of its view. The list clears the byte to refuse it.
struct EdListFormConflict {
    const CAbstractEdListElement* element = nullptr;  // null for a new one
    const CAbstractEdListElement* open = nullptr;
    const CAbstractEdListElement* parent = nullptr;  // of a new one
    FormWinTag* openForm = nullptr;
};

// Whether what lies below an element stays as it is when that becomes inactive.
inline constexpr EdProcMsgType ELMSG_PARTS_KEEP_STATUS{104};

// Copies the element's own name into the buffer lData2.
inline constexpr EdProcMsgType ELMSG_COPY_OWN_NAME{108};

// For the pop-up lists in which the application's forms offer sites and bins. The first answers a
// new CFilterBag, with inactive elements if lData1 says so, for the ElfListType lData2; the others
// answer numbers that those forms know.
inline constexpr EdProcMsgType ELMSG_NEW_POPUP_FILTERS{129};
inline constexpr EdProcMsgType ELMSG_GET_POPUP_MENU{135}, ELMSG_GET_POPUP_MENU_OF_PARTS{128};
inline constexpr EdProcMsgType ELMSG_GET_POPUP_LEVEL_WARNING{136};
inline constexpr EdProcMsgType ELMSG_GET_POPUP_OPTION{131};  // into the byte lData1
inline constexpr EdProcMsgType ELMSG_QUERY_POPUP_SUPPORTED{132}, ELMSG_QUERY_POPUP_SUPPORTED_2{133},
    ELMSG_QUERY_POPUP_SUPPORTED_3{134};

// Among the flags of EdListEditData, after ELMSG_OPEN_EDIT_FORM: the list has no form to answer,
// because it has had the element completed in dialogs of its own. One that is still new was given
// up.
inline constexpr std::uint32_t editedByList = 0x8000;
