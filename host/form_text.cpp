/*
 * Turns a form into lines of text, using the numbers and captions that FormReading gave.
 * FormWriter walks the shown objects with one cursor, m_next, which already stands behind an
 * object while that object is written. A field or label moves it on over the labels it takes in on
 * its line, so that none is written twice. The title comes first, then the objects in their order,
 * then the buttons and links. Wrapping and tables are left to the layout functions, for which a
 * width of 0 is no limit.
 */
#include "host/form_text.h"

#include <algorithm>
#include <optional>
#include <vector>

#include "host/form_reading.h"
#include "host/words.h"
#include "platform/formsmith/object_texts.h"
#include "platform/formsmith/table.h"

namespace {

constexpr std::size_t numberPlaces = 4;
// A number takes 4 places and 2 blanks, so a line without one is indented by 6 to stand level with
// the captions.
const std::string margin(numberPlaces + 2, ' ');

// A picture is shown by its name.
std::string WritePicture(const FormLook& look) {
    return look.picture.empty() ? "" : "(" + look.picture + ")";
}

// What a label shows: its picture and its words.
std::string WriteWords(const FormObjTag& label) {
    const std::string picture = WritePicture(label.look), words = Plain(label.caption);
    return Styled(picture + (picture.empty() || words.empty() ? "" : " ") + words, label.look.font);
}

class FormWriter {
  public:
    FormWriter(const FormWinTag& form, std::size_t width, const ExcerptOfTable& excerptOf,
               bool isDense)
        : m_title(form.title),
          m_reading(form),
          m_width(width),
          m_excerptOf(excerptOf),
          m_isDense(isDense) {}

    WrittenForm Write() {
        WrittenForm written{Styled(m_title, {.bold = true}) + "\n", {}};
        WriteObjects(written);
        written.text += WriteButtons();
        return written;
    }

    // Walks up to the field instead of looking it up, because writing it needs m_next to stand
    // right behind it.
    std::string WriteField(short id) {
        for (m_next = 0; m_next < m_reading.shown.size();) {
            FormObjTag& object = *m_reading.shown[m_next++];
            if (object.id == id && object.IsField()) return WriteField(object);
        }
        return {};
    }

  private:
    void WriteObjects(WrittenForm& written) {
        std::string& text = written.text;
        for (m_next = 0; m_next < m_reading.shown.size();) {
            FormObjTag& object = *m_reading.shown[m_next++];
            switch (object.kind) {
                // Tabs are written with their strip and buttons at the end of the form, so both
                // are passed over here.
                case FormObjTag::tab:
                case FormObjTag::subForm:
                case FormObjTag::button:
                    break;
                case FormObjTag::tabs:
                    text += WriteTabs(object);
                    break;
                case FormObjTag::label:
                    text += WriteLabel(object);
                    break;
                case FormObjTag::table:
                    text += WriteRows(object);
                    // Counted from the top of the whole text, including the title. Later text is
                    // only added below the table, so the count stays right.
                    written.tableEnds[object.rows.get()] = std::ranges::count(text, '\n');
                    break;
                default:
                    AddField(text, WriteField(object));
            }
        }
    }

    std::string WriteButtons() const {
        std::vector<std::string> buttons;
        for (const Control& button : m_reading.buttons) {
            buttons.push_back("[" + std::to_string(button.number) + "] " +
                              Styled(button.caption, button.object->look.font) +
                              (button.object->IsUsable() ? "" : " (not now)"));
        }
        return WriteFlow("Buttons: ", buttons, m_width);
    }

    // In a dense form two short fields share a line.
    void AddField(std::string& text, const std::string& field) {
        if (field.empty()) return;
        const std::size_t half = m_width / 2;
        // The line break has to be the only one, at the very end, so a wrapped field doesn't share
        // its line. Without a limit half is 0, and no field is short.
        const bool isShort =
            m_isDense && WidthOf(field) <= half && field.find('\n') == field.size() - 1;
        // Anything written in between makes the text longer than the recorded end, so a field
        // isn't put behind a label or a table.
        if (isShort && m_sharedLine && text.size() == m_sharedLine->end) {
            text.pop_back();
            // At a width of 80, a first field of 20 letters is followed by 20 blanks, and the
            // second begins 40 letters in. At least one blank is left, because the line break was
            // counted when the field was compared with the half.
            text.append(half - m_sharedLine->width, ' ');
            m_sharedLine.reset();
            text += field;
            return;
        }
        text += field;
        if (isShort) m_sharedLine = {text.size(), WidthOf(field) - 1};
    }

    // A label that stands before a field without a caption is read as that field's.
    bool IsCaption(const FormObjTag& label, std::size_t after) const {
        // Compares addresses, not words: GetCaption returns a reference, and it is the label's own
        // string when the field takes its caption from there. Another label with the same words
        // isn't mistaken for it. `after` is the place behind the label.
        return after < m_reading.shown.size() &&
               &m_reading.shown[after]->GetCaption() == &label.caption;
    }

    // The labels that follow the object on its line, which are written with it.
    std::string TakeLabelsBeside(const FormObjTag& object) {
        std::string text;
        // Stops at the first object that isn't a label of the same manager at the same height, or
        // that is the caption of the next field. m_next stays on that object, so it is written in
        // its own right.
        for (; m_next < m_reading.shown.size(); ++m_next) {
            const FormObjTag& label = *m_reading.shown[m_next];
            if (label.kind != FormObjTag::label || &label.manager != &object.manager ||
                label.place.top != object.place.top || IsCaption(label, m_next + 1)) {
                break;
            }
            const std::string words = WriteWords(label);
            // A full stop or comma goes on without a blank: "[30]" and "." become "[30]."
            const bool follows = label.caption.starts_with('.') || label.caption.starts_with(',');
            text += (words.empty() || follows ? "" : " ") + words;
        }
        return text;
    }

    std::string WriteLabel(const FormObjTag& label) {
        const std::string words = WriteWords(label);
        // Has to be decided before the labels beside it are taken, since returning afterwards
        // would lose them.
        if (IsCaption(label, m_next) || words.empty()) return {};
        return WriteAfter(margin, words + TakeLabelsBeside(label), m_width);
    }

    std::string WriteTabs(const FormObjTag& strip) const {
        std::vector<std::string> tabs;
        for (const Control& tab : m_reading.tabs) {
            if (tab.object->GetTabs() != &strip) continue;
            // The value of the strip is the id of the tab in front.
            const bool isInFront = strip.value == FormValue(tab.object->id);
            tabs.push_back(isInFront ? Styled("[" + tab.caption + "]", {.bold = true})
                                     : tab.caption + (tab.object->enabled ? "" : " (not now)"));
        }
        return WriteFlow("Tabs: ", tabs, m_width);
    }

    std::string WriteRows(const FormObjTag& object) const {
        TeskTableTag& rows = *object.rows;
        const Excerpt excerpt = m_excerptOf(rows);
        const Controls columns = ColumnsOf(rows);
        // Starting with the first row of the excerpt lets the rows keep the numbers they have in
        // the whole table.
        TextTable table{.columns = {}, .first = excerpt.begin};
        for (const Control& column : columns) {
            table.columns.push_back({column.caption, column.object->isRightAligned});
        }
        if (rows.current >= 0) table.marked = rows.current;
        for (auto row = static_cast<int>(excerpt.begin); row < static_cast<int>(excerpt.end);
             ++row) {
            auto& cells =
                table.rows.emplace_back(TextTable::Row{{}, rows.GetRowLook(row).font}).cells;
            for (const Control& column : columns) {
                const std::string text = rows.GetCell(row, column.object->id);
                const bool isBox = column.object->kind == FormObjTag::checkBox;
                // The cell of a check box is text, too: "0" is No, and anything else is Yes.
                cells.push_back(!isBox ? text : text == "0" ? "No" : "Yes");
            }
        }
        // Needs no check for a miss, because the reading puts each shown object with rows among
        // its tables.
        const Control& own = *std::ranges::find(m_reading.tables, &object, &Control::object);
        std::string title = own.caption;
        if (m_reading.tables.size() > 1) {
            title = "Table " + std::to_string(own.number) + (title.empty() ? "" : ": ") + title;
        }
        if (!object.IsUsable()) title += " (can't be changed)";
        return (title.empty() ? "" : WriteAfter(margin, title, m_width)) +
               WriteTable(table, m_width) + excerpt.Describe();
    }

    std::string WriteField(FormObjTag& field) {
        // m_next stands on the object behind this one, which for a drop-down used as a label is
        // the field it names.
        const bool isLabel =
            m_next < m_reading.shown.size() && IsLabelOf(field, *m_reading.shown[m_next]);
        if (isLabel) return {};  // it is written with its field
        const auto own = std::ranges::find(m_reading.fields, &field, &Control::object);
        const bool hasNumber = own != m_reading.fields.end();
        const std::string caption = hasNumber ? own->caption : CaptionOf(field);
        // Taken before the text is put together, because a label beside the field decides how its
        // value is written.
        const std::string after = TakeLabelsBeside(field);
        const bool saysNothing = caption.find_first_not_of(' ') == caption.npos && after.empty() &&
                                 field.kind == FormObjTag::shownText && field.GetText().empty();
        if (saysNothing) return {};
        std::string text;
        if (field.kind == FormObjTag::checkBox) {
            text = (field.value == FormValue(0) ? "[ ] " : "[X] ") + caption;
        } else if (field.kind == FormObjTag::radio) {
            text = (field.value == FormValue(field.choice) ? "(*) " : "( ) ") + caption;
        } else if (field.kind == FormObjTag::picture) {
            const std::string* drawn = std::get_if<std::string>(&field.value);
            text = caption + (caption.empty() || !drawn ? "" : "\n") + (drawn ? *drawn : "");
        } else {
            const std::string hint = field.GetHint();
            const std::string value =
                hint.empty() ? field.GetText() : Styled("(" + hint + ")", {.dim = true});
            // A field in the middle of a sentence is a gap in it.
            text = caption.empty() || !after.empty() ? caption + " [" + value + "]"
                                                     : caption + ": " + value;
            // Without a caption the text is " [5]", and its first blank would push it out of line.
            text.erase(0, text.find_first_not_of(' '));
            if (const std::string code = FormObjGetCurrencyCode(field); !code.empty()) {
                text += (text.ends_with(' ') ? "" : " ") + code;
            }
        }
        // The labels beside the field already carry their own fonts, so they stay outside this
        // one.
        text = Styled(text, field.look.font) + after;
        if (field.IsField() && !field.IsUsable()) {
            text = Styled(text + (text.ends_with(' ') ? "" : " ") + "(can't be changed)",
                          {.dim = true});
        }
        // The reading put the drop-down right behind its field, so own[1] is the label, as in
        // "Home Phone: 555 [4: label]" for field 3.
        if (hasNumber && own + 1 != m_reading.fields.end() && IsLabelOf(*own[1].object, field)) {
            text += (text.ends_with(' ') ? "[" : " [") + std::to_string(own[1].number) + ": label]";
        }
        return WriteAfter(hasNumber ? Padded(own->number, numberPlaces) + "  " : margin, text,
                          m_width);
    }

    // Refers to the title inside the form, so the form has to outlive the writer. Both functions
    // below use a writer within a single expression.
    const std::string& m_title;
    const FormReading m_reading;
    const std::size_t m_width;
    const ExcerptOfTable m_excerptOf;
    const bool m_isDense;
    std::size_t m_next = 0;  // among the objects that are shown
    // The last line that has room for a second field: where the text ends with it, and its width.
    struct SharedLine {
        std::size_t end, width;
    };
    std::optional<SharedLine> m_sharedLine;
};

}  // namespace

WrittenForm WriteForm(const FormWinTag& form, std::size_t width, const ExcerptOfTable& excerptOf,
                      bool isDense) {
    return FormWriter(form, width, excerptOf, isDense).Write();
}

std::string WriteField(const FormWinTag& form, short id, std::size_t width) {
    // The empty function would throw if it were called, but only WriteObjects leads to a table,
    // and it doesn't run for a single field.
    return FormWriter(form, width, {}, false).WriteField(id);
}
