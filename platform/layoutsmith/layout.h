// What a template makes of its form: the title, the page, and which fields stand on it. Which
// fields there are for each kind of form is told by layouts.toml. A layout is kept as text, in the
// company file and in template files alike:
//
//     Invoice          the title
//     0 1 0 0 31       landscape, follows preferences, hundredths of an inch to the right and down,
//                      and the fields that somebody has shown or hidden
//     1 1 1 Date       a field: its number, on screen, printed, title
#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "platform/layoutsmith/form_type.h"

namespace OvEnumerations {

// The fields that depend on what a company uses.
enum STYLE_FIELDS : std::int16_t {
    STYLE_UNIT = 23,
    STYLE_SITE = 26,
    STYLE_BIN = 27,
    STYLE_SERIAL_NUMBER = 28,
    STYLE_LOT_NUMBER = 29,
    STYLE_ITEM_PO_NUMBER = 30,
    STYLE_TAX = 31,
    STYLE_SALES_TAX = 34,
    STYLE_TAX_REGISTRATION = 36,
    // The columns for the custom fields of items, which only the templates have that were given
    // one.
    STYLE_FIRST_ITEM_CUSTOM = 100,
    STYLE_LAST_ITEM_CUSTOM = 114,
    // Likewise those of the form's customer or vendor, above the lines.
    STYLE_FIRST_NAME_CUSTOM = 200,
    STYLE_LAST_NAME_CUSTOM = 229,
};

}  // namespace OvEnumerations

// Titles of forms and fields are shorter than this, and stand on one line.
inline constexpr std::size_t styleTitleSize = 32;
bool IsStyleTitle(const std::string& text);

struct StyleField {
    enum Place { head, lines, foot };

    short id;
    Place place;
    bool onScreen = true;
    bool printed = true;
    // Somebody has said whether it is shown, so it follows the preferences no longer.
    bool isChosen = false;
    std::string title = {};

    std::string GetUsualTitle() const;
    void Show(bool shown) { onScreen = printed = shown; }
    void ShowAs(const StyleField& other) {
        onScreen = other.onScreen;
        printed = other.printed;
    }
    // An empty title stands for the field's usual one.
    void Set(bool shown, const char (&newTitle)[styleTitleSize]);
};

class FormFieldManager {
  public:
    // Null for a field that this kind of form doesn't have.
    StyleField* GetFieldByID(int id);

    // In the order in which they stand on the form.
    std::vector<StyleField> m_fields;
};

struct FormLayout {
    // That of the standard template.
    explicit FormLayout(OvEnumerations::CustomFormType kind);

    OvEnumerations::CustomFormType form;
    std::string title;
    bool landscape = false;
    // Whether the fields that nobody has chosen come and go with the company's preferences.
    bool followsPreferences = false;
    // How far the print is moved on the paper.
    static constexpr short farthestShift = 100;
    short right = 0;
    short down = 0;
    FormFieldManager fields;

    std::string Write() const;
    // False, with the layout as it was, for a text that is no layout of this kind of form.
    bool Read(const std::string& text);
    // Takes over what both kinds of forms have.
    void Take(const FormLayout& other);
};

// The name of the standard template.
std::string GetStandardTemplateName(OvEnumerations::CustomFormType form);
