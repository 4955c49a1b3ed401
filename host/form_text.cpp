#include "host/form_text.h"

#include <algorithm>
#include <cctype>
#include <vector>

#include "host/text_table.h"
#include "platform/basekit/text.h"
#include "platform/formsmith/table.h"

namespace {

bool IsSame(const std::string& a, const std::string& b) {
    return Util::CompareStrings(a.c_str(), b.c_str(), Util::LetterCase::ignore) == 0;
}

// Whether `line` begins with the word or words, which it is then left without.
bool Take(const std::string& line, const std::string& words, std::string& rest) {
    const std::size_t end = words.size();
    if (words.empty() || !IsSame(line.substr(0, end), words)) return false;
    if (line.size() > end && line[end] != ' ') return false;
    rest = line.substr(std::min(line.find_first_not_of(' ', end), line.size()));
    return true;
}

std::vector<FormObjTag*> GetShown(const FormWinTag& form) {
    std::vector<FormObjTag*> shown;
    form.ForEach([&](FormObjTag& object) {
        if (object.IsShown()) shown.push_back(&object);
    });
    return shown;
}

// A label that stands before a field without a caption is read as that field's.
bool IsCaptionOf(const FormObjTag& label, const FormObjTag* next) {
    return next && next->caption.empty() && next->GetBefore() == &label &&
           &next->GetCaption() == &label.caption;
}

std::string WriteTabs(const FormObjTag& strip) {
    std::string text;
    for (const auto& tab : strip.manager.objects) {
        if (tab->GetTabs() != &strip || !tab->shown) continue;
        const bool isInFront = strip.value == FormValue(tab->id);
        text += isInFront ? "  [" + Plain(tab->caption) + "]" : "   " + Plain(tab->caption) + " ";
        if (!tab->enabled) text += "(not now) ";
    }
    return "\n" + text + "\n";
}

std::string WriteRows(TeskTableTag& table) {
    std::vector<std::vector<std::string>> rows(table.GetRowCount() + 1);
    for (const auto& column : table.objects) {
        if (!column->shown) continue;
        rows[0].push_back(column->caption);
        for (int row = 0; row < table.GetRowCount(); ++row) {
            const std::string text = table.GetCell(row, column->id);
            const bool isBox = column->kind == FormObjTag::checkBox;
            rows[row + 1].push_back(!isBox ? text : text == "0" ? "No" : "Yes");
        }
    }
    return WriteTable(rows, table.current);
}

// Puts the lines of a long text below each other.
std::string Indent(std::string text, std::size_t width) {
    for (std::size_t end = text.find('\n'); end != std::string::npos; end = text.find('\n', end)) {
        text.insert(++end, width, ' ');
    }
    return text;
}

std::string WriteField(const FormObjTag& field) {
    const std::string caption = Plain(field.GetCaption());
    if (field.kind == FormObjTag::checkBox) {
        return (field.value == FormValue(0) ? "[ ] " : "[X] ") + caption;
    }
    if (field.kind == FormObjTag::radio) {
        return (field.value == FormValue(field.choice) ? "(*) " : "( ) ") + caption;
    }
    const char* start = field.kind == FormObjTag::picture ? "\n" : "";
    return caption + (caption.ends_with(':') ? " " : ": ") + Indent(start + field.GetText(), 8);
}

}  // namespace

std::string Plain(const std::string& caption) {
    std::string text;
    for (std::size_t at = 0; at < caption.size(); ++at) {
        // Some texts are marked up, with <br> between their lines.
        const std::size_t end = caption.find('>', at);
        if (caption[at] == '<' && end != std::string::npos &&
            (caption[at + 1] == '/' || std::isalpha(static_cast<unsigned char>(caption[at + 1])))) {
            if (caption.compare(at, 4, "<br>") == 0) text += '\n';
            at = end;
            continue;
        }
        // Two of them stand for the character itself.
        if (caption[at] == '&' && ++at == caption.size()) break;
        text += caption[at];
    }
    return text;
}

std::string WriteForm(const FormWinTag& form) {
    std::string text = form.title + "\n", buttons;
    int number = 0;
    const std::vector<FormObjTag*> shown = GetShown(form);
    const FormObjTag* field = nullptr;  // to which a label on the same line belongs
    for (std::size_t i = 0; i < shown.size(); ++i) {
        const FormObjTag& object = *shown[i];
        switch (object.kind) {
            case FormObjTag::tab:
            case FormObjTag::subForm:
                continue;
            case FormObjTag::tabs:
                text += WriteTabs(object);
                continue;
            case FormObjTag::button:
                buttons += (buttons.empty() ? "" : ", ") + Plain(object.caption) +
                           (object.enabled ? "" : " (not now)");
                continue;
            case FormObjTag::label:
                if (IsCaptionOf(object, i + 1 < shown.size() ? shown[i + 1] : nullptr) ||
                    object.caption.empty()) {
                    continue;
                }
                if (field && &field->manager == &object.manager &&
                    field->place.top == object.place.top) {
                    text.insert(text.size() - 1, " " + Plain(object.caption));
                } else {
                    text += "      " + Indent(Plain(object.caption), 6) + "\n";
                }
                continue;
            case FormObjTag::table:
                text += "      " + Plain(object.GetCaption()) + "\n" + WriteRows(*object.rows);
                continue;
            default:
                break;
        }
        field = &object;
        const std::string digits = object.IsField() ? std::to_string(++number) : "";
        text += std::string(4 - std::min<std::size_t>(digits.size(), 4), ' ') + digits + "  " +
                WriteField(object) + (object.enabled ? "\n" : " (can't be changed)\n");
    }
    return text + "Buttons: " + buttons + "\n";
}

FormObjTag* FindObject(const FormWinTag& form, const std::string& name, IsRightKind isRightKind) {
    int number = 0;
    for (FormObjTag* object : GetShown(form)) {
        const bool isNumbered = object->IsField() && object->kind != FormObjTag::table;
        if (isNumbered) ++number;
        if (isRightKind(*object) && ((isNumbered && name == std::to_string(number)) ||
                                     IsSame(Plain(object->GetCaption()), name))) {
            return object;
        }
    }
    return nullptr;
}

FormObjTag* TakeField(const FormWinTag& form, const std::string& line, std::string& rest) {
    const auto takesText = [](const FormObjTag& object) {
        return object.IsField() && object.kind != FormObjTag::checkBox &&
               object.kind != FormObjTag::radio && object.kind != FormObjTag::table;
    };
    // The longest caption counts: "Name" must not hide "Name on Checks".
    FormObjTag* found = nullptr;
    std::size_t length = 0;
    for (FormObjTag* object : GetShown(form)) {
        const std::string caption = Plain(object->GetCaption());
        if (!takesText(*object) || caption.size() <= length || !Take(line, caption, rest)) continue;
        found = object;
        length = caption.size();
    }
    const std::string first = line.substr(0, line.find(' '));
    if (!found) {
        found = FindObject(form, first, takesText);
        length = first.size();
    }
    if (found) Take(line, line.substr(0, length), rest);
    return found;
}

TeskTableTag* FindTable(const FormWinTag& form) {
    for (FormObjTag* object : GetShown(form)) {
        if (object->rows) return object->rows.get();
    }
    return nullptr;
}

short TakeColumn(const TeskTableTag& table, const std::string& line, std::string& rest) {
    int number = 0;
    for (const auto& column : table.objects) {
        if (!column->shown) continue;
        if (Take(line, std::to_string(++number), rest) || Take(line, column->caption, rest)) {
            return column->id;
        }
    }
    return 0;
}
