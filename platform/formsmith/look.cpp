#include "platform/formsmith/look.h"

#include <utility>

#include "platform/formsmith/form.h"
#include "platform/frontdesk/main_window.h"

FormColor GetTeskColor(int, TeskColor color) {
    constexpr std::pair<TeskColor, FormColor> palette[] = {
        {colorText, 0x000000},         {colorDisabledField, 0xE4E4E4},
        {colorField, 0xFFFFFF},        {colorForm, 0xF0F0F0},
        {colorEvenRow, 0xFAF0E6},      {colorDisabledRow, 0xDCDCDC},
        {colorDialog, 0xF8F8F8},       {colorDialogField, 0xFFFFFF},
        {colorFirstTabText, 0x804000}, {colorSecondTabText, 0x206020},
        {colorOddRow, 0xFFFFFF},
    };
    for (const auto& [known, value] : palette) {
        if (known == color) return value;
    }
    return palette[0].second;
}

void GetDefaultFormColours(FormColor& fields, FormColor& form) {
    fields = GetTeskColor(0, colorField);
    form = GetTeskColor(0, colorForm);
}

void FormMgrSetColors(FormMgrTag* form, FormColor fields, FormColor background) {
    form->fieldColor = fields;
    form->background = background;
}

void FormMgrSetObjColor(FormMgrTag* form, short object, FormColor background) {
    if (FormObjTag* found = form->Find(object)) found->look.background = background;
}

void FormMgrSetObjFont(FormMgrTag* form, short object, const FormFont& font) {
    if (FormObjTag* found = form->Find(object)) found->look.font = font;
}

void FormMgrSetObjToolTip(FormMgrTag* form, short object, const char* text) {
    if (FormObjTag* found = form->Find(object)) found->look.toolTip = text;
}

void FormMgrSetObjPicture(FormMgrTag* form, short object, const Bitmap* picture) {
    if (FormObjTag* found = form->Find(object)) found->look.picture = picture ? picture->name : "";
}

void FormWinEnableObjHint(FormMgrTag* form, short object) {
    if (FormObjTag* found = form->Find(object)) found->hasHint = true;
}

void ButtonSetGraphics(FormObjTag* button, const Bitmap& icon, const Bitmap& active) {
    if (!button) return;
    button->look.picture = icon.name;
    button->look.activePicture = active.name;
}

void FOTabSetTextColor(FormObjTag* tabs, short tab, TeskColor color) {
    FormObjTag* found = tabs ? tabs->manager.Find(tab) : nullptr;
    if (found) found->look.color = GetTeskColor(0, color);
}
