// How the objects of a form and the rows of a table look. The model only keeps it; a screen shows
// what it can of it. An object's definition may say:
//
//     bold = true, italic = true, dim = true         the style of its letters
//     color = "#203040", background = "#FFFFC0"      of its letters, and behind them
//     picture = "pencil"                             the name of a picture on it
//     toolTip = "Edit"                               shown while a person points at it
#pragma once

#include <cstdint>
#include <optional>
#include <string>

class FormMgrTag;
class FormObjTag;
struct Bitmap;

// 0xBBGGRR.
using FormColor = std::uint32_t;

struct FormFont {
    bool bold = false, italic = false, dim = false;

    bool operator==(const FormFont&) const = default;
};

struct FormLook {
    // Without one, the screen's own.
    std::optional<FormColor> color = {}, background = {};
    FormFont font = {};
    std::string picture = {};
    std::string activePicture = {};  // of a button, while a person points at it
    std::string toolTip = {};

    bool operator==(const FormLook&) const = default;
};

// The colours that all forms and tables have in common.
enum TeskColor : std::uint16_t {
    colorText = 1,
    colorDisabledField = 4,
    colorField = 12,
    colorForm = 13,
    colorEvenRow = 28,
    colorDisabledRow = 41,
    colorDialog = 44,
    colorDialogField = 45,
    colorFirstTabText = 49,
    colorSecondTabText = 54,
    colorOddRow = 0xFFFD,
};
FormColor GetTeskColor(int, TeskColor color);
inline FormFont GetTeskFontBold() { return {.bold = true}; }

// The colours behind all fields of a form, sub-form or page that have none of their own, and behind
// the form itself.
void GetDefaultFormColours(FormColor& fields, FormColor& form);
void FormMgrSetColors(FormMgrTag* form, FormColor fields, FormColor background);

// Objects that the form doesn't have are passed over.
void FormMgrSetObjColor(FormMgrTag* form, short object, FormColor background);
void FormMgrSetObjFont(FormMgrTag* form, short object, const FormFont& font);
void FormMgrSetObjToolTip(FormMgrTag* form, short object, const char* text);
// The caller keeps the picture; null takes the object's away.
void FormMgrSetObjPicture(FormMgrTag* form, short object, const Bitmap* picture);
// From now on the form's procedure is asked what the field shows while it is empty (formGetHint).
void FormWinEnableObjHint(FormMgrTag* form, short object);

// These pass over null.
void ButtonSetGraphics(FormObjTag* button, const Bitmap& icon, const Bitmap& active);
void FOTabSetTextColor(FormObjTag* tabs, short tab, TeskColor color);
inline void FOSubTabSetTextColor(FormObjTag* tabs, short tab, TeskColor color) {
    FOTabSetTextColor(tabs, tab, color);
}
