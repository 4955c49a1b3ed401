/*
 * Walks a form once, sorts the objects it shows by what a person can do with them, and gives them
 * captions and numbers; the lookups turn what was typed back into controls. The constructor fills
 * the lists in the order of the form, and the buttons get their numbers only when the fields are
 * counted. FindNamed and FindAtBeginning search whichever list the caller passes, and narrow hits
 * by caption to the usable ones. The controls hold pointers into the form, so a reading is of no
 * use once the form's objects are gone.
 */
#include "host/form_reading.h"

#include <algorithm>

#include "host/words.h"
#include "platform/formsmith/table.h"

namespace {

Controls Those(Controls controls, const auto& test) {
    std::erase_if(controls, [&](const Control& control) { return !test(control); });
    return controls;
}

// A name that isn't a number gives 0 here, and a control without a number also holds 0, so 0 is
// kept from matching.
Controls Numbered(const Controls& controls, const std::string& name) {
    const std::size_t number = NumberOf(name);
    return Those(controls,
                 [=](const Control& each) { return number != 0 && each.number == number; });
}

// Of three hits with one usable, that one is returned. With none usable it is the first alone, so
// a disabled control is still found but doesn't make a name ambiguous. An empty list stays empty.
Controls UsableIfAny(const Controls& found) {
    const Controls usable =
        Those(found, [](const Control& each) { return each.object->IsUsable(); });
    return usable.empty() ? Controls(found.begin(), found.begin() + !found.empty()) : usable;
}

// By the names that stand in the first column.
Controls RowsLikeFields(TeskTableTag& table) {
    const Controls columns = ColumnsOf(table);
    Controls rows;
    if (columns.size() != 2) return rows;
    FormObjTag &name = *columns[0].object, &value = *columns[1].object;
    // The first column has to be shown text and the second a field other than a box. Otherwise the
    // rows can't be filled in by name.
    if (name.kind != FormObjTag::shownText || !value.IsField() || IsBox(value)) return rows;
    for (int row = 0; row < table.GetRowCount(); ++row) {
        // All rows share the object of the value column, and only `row` tells them apart. The
        // number is 0, so a row can be found by its caption but not by a number.
        rows.push_back({&value, table.GetCell(row, name.id), 0, {}, row});
    }
    return rows;
}

}  // namespace

bool IsLabelOf(const FormObjTag& chooser, const FormObjTag& field) {
    return chooser.kind == FormObjTag::popUp && field.kind == FormObjTag::text &&
           chooser.GetCaption().empty() && field.GetCaption().empty() &&
           field.GetBefore() == &chooser;
}

std::string Control::Describe() const {
    if (number == 0) return caption;
    return std::to_string(number) + (caption.empty() ? "" : " (" + caption + ")");
}

FormReading::FormReading(const FormWinTag& form) {
    form.ForEach([&](FormObjTag& object) {
        if (!object.IsShown()) return;
        shown.push_back(&object);
        if (object.rows) {
            tables.push_back({&object, CaptionOf(object), tables.size() + 1});
        } else if (object.IsField()) {
            fields.push_back({&object, CaptionOf(object), fields.size() + 1});
        } else if (object.kind == FormObjTag::button) {
            buttons.push_back({&object, CaptionOf(object)});
        } else if (object.kind == FormObjTag::tab) {
            tabs.push_back({&object, CaptionOf(object)});
        } else if (object.kind == FormObjTag::label) {
            // One label can hold several links. Each becomes a button with the label as its
            // object, so the address is what sets them apart.
            for (const Link& link : FindLinks(object.caption)) {
                buttons.push_back({&object, link.text, 0, link.address});
            }
        }
    });
    // A drop-down in place of a label names the field behind it, and is numbered after it.
    for (std::size_t i = 1; i < fields.size(); ++i) {
        Control &label = fields[i - 1], &field = fields[i];
        if (!IsLabelOf(*label.object, *field.object)) continue;
        field.caption = Plain(label.object->GetText());
        label.caption = "Label of " + field.caption;
        // The numbers stay in place while object and caption change sides: a drop-down 3 before
        // its field 4 becomes field 3 and label 4. FormWriter counts on the label being the entry
        // right after its field.
        std::swap(label.object, field.object);
        std::swap(label.caption, field.caption);
    }
    // After 5 fields the first button is 6, so a number means one thing among fields and buttons
    // together.
    for (std::size_t i = 0; i < buttons.size(); ++i) buttons[i].number = fields.size() + i + 1;
}

Controls FormReading::GetBoxes() const {
    return Those(fields, [](const Control& field) { return IsBox(*field.object); });
}

Controls FormReading::GetTextFields() const {
    return Those(fields, [](const Control& field) { return !IsBox(*field.object); });
}

Controls FormReading::GetNamedTexts() const {
    Controls texts = GetTextFields();
    for (const Control& table : tables) {
        for (const Control& row : RowsLikeFields(*table.object->rows)) texts.push_back(row);
    }
    return texts;
}

bool IsBox(const FormObjTag& object) {
    return object.kind == FormObjTag::checkBox || object.kind == FormObjTag::radio;
}

std::string CaptionOf(const FormObjTag& object) {
    // One that a window breaks into lines is shown, and typed, in one.
    std::string caption = object.GetCaption();
    std::ranges::replace(caption, '\n', ' ');
    caption = Plain(caption);
    if (caption.ends_with(':')) caption.pop_back();
    if (caption.empty()) caption = object.look.toolTip;
    return caption.empty() ? object.look.picture : caption;
}

Controls ColumnsOf(const TeskTableTag& table) {
    Controls columns;
    for (const auto& column : table.objects) {
        if (column->shown)
            columns.push_back({column.get(), CaptionOf(*column), columns.size() + 1});
    }
    return columns;
}

// Gives one entry for each control, in the same order. FindNamed relies on this when it uses a
// place in the result as a place in `controls`.
std::vector<std::string> CaptionsOf(const Controls& controls, const char* ending) {
    std::vector<std::string> captions;
    for (const Control& control : controls) {
        const bool hasOne = !control.caption.empty();
        captions.push_back((hasOne ? control.caption : std::to_string(control.number)) + ending);
    }
    return captions;
}

Controls FindNamed(const Controls& controls, const std::string& name) {
    if (const Controls numbered = Numbered(controls, name); !numbered.empty()) return numbered;
    Controls found;
    for (const std::size_t place : Match(CaptionsOf(controls), name)) {
        // A number that nothing has isn't the beginning of a caption.
        if (NumberOf(name) == 0 || controls[place].caption == name)
            found.push_back(controls[place]);
    }
    return UsableIfAny(found);
}

// `rest` is written while `line` is still being read, so the two must be different strings. When
// nothing is found, `rest` holds what follows the first word.
Controls FindAtBeginning(const Controls& controls, const std::string& line, std::string& rest) {
    using After =
        std::optional<std::string> (*)(const std::string& line, const std::string& caption);
    // The longest caption counts: "Name" must not hide "Name on Checks".
    const auto find = [&](After findEnd) {
        Controls found;
        for (const Control& control : controls) {
            const auto after = findEnd(line, control.caption);
            if (!after || (!found.empty() && after->size() > rest.size())) continue;
            // The shorter the rest, the longer the caption that matched; captions that leave
            // equally much are kept together. What `rest` held before can't matter, since the list
            // it would clear is still empty.
            if (after->size() < rest.size()) found.clear();
            found.push_back(control);
            rest = *after;
        }
        return UsableIfAny(found);
    };
    // A whole caption goes before a number, so that a caption which itself begins with a number
    // can be typed.
    if (const Controls found = find(AfterCaption); !found.empty()) return found;
    const Split split = SplitFirstWord(line);
    rest = split.rest;
    if (const Controls numbered = Numbered(controls, split.first); !numbered.empty()) {
        return numbered;
    }
    return NumberOf(split.first) == 0 ? find(AfterBeginning) : Controls();
}
