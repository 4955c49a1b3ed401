// The messages that only the item list answers; see messages.h for the others. Each comment says
// what the three values carry.
#pragma once

#include "platform/rollbook/messages.h"

// A form that was laid out anew. Other lists take the same message for a question.
inline constexpr EdProcMsgType ELMSG_PLACE_FORM_OBJECTS = ELMSG_QUERY_FORM_IS_SUB;
// A view, and the row of the list cache that comes to belong to it.
inline constexpr EdProcMsgType ELMSG_SET_ROW_VIEW{74};
// An element and the index of one of its lines. Answers as ELMSG_GET_ELEMENT_TEXT.
inline constexpr EdProcMsgType ELMSG_GET_LINE_TEXT{84};
// Answers the number of the view's window, where that isn't the list's.
inline constexpr EdProcMsgType ELMSG_GET_VIEW_WINDOW{91};
// The id of a drop-down in the edit form. The first answers its width; the second puts the place of
// its second column into the short lData2.
inline constexpr EdProcMsgType ELMSG_GET_DROP_WIDTH{102}, ELMSG_GET_DROP_COLUMN{103};
// The id of an object of the edit form in lData3; the second puts the text into the string lData2.
inline constexpr EdProcMsgType ELMSG_QUERY_HAS_TOOL_TIP{106}, ELMSG_GET_TOOL_TIP{107};
// Answers the type that the text lData2 names, in which "_" becomes a blank.
inline constexpr EdProcMsgType ELMSG_FIND_TYPE{122};
// A form, whose window is to fit what it shows.
inline constexpr EdProcMsgType ELMSG_FIT_FORM{123};
// A form, and the text that was scanned while it is in front. Answers whether it was dealt with.
inline constexpr EdProcMsgType ELMSG_BARCODE_SCANNED{126};
// The fields that a list shows, as 32-bit numbers, their count, and the height of a line. Answers
// how many lines a row takes.
inline constexpr EdProcMsgType ELMSG_GET_ROW_LINES{130};
// Puts the view of the element of the form lData3 into the 32-bit number lData1, where it has
// objects that the application points at.
inline constexpr EdProcMsgType ELMSG_GET_FORM_AREA_KIND{139};
