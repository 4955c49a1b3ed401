#include "host/entering.h"

#include <algorithm>
#include <utility>

#include "host/list_reading.h"
#include "host/preferences.h"
#include "host/words.h"
#include "platform/formsmith/table.h"
#include "platform/rollbook/list_questions.h"
#include "platform/toolbench/date_texts.h"

namespace {

constexpr std::size_t mostListed = 40;

std::vector<std::string> Describe(const Controls& controls) {
    std::vector<std::string> texts;
    for (const Control& control : controls) texts.push_back(control.Describe());
    return texts;
}

// The entry of a pick list whose text begins with what was typed.
std::optional<FormValue> FindChoice(const FormObjTag& object, const std::string& typed) {
    if (!object.GetPickList()) return {};
    const PickListTag offered = object.GetChoices();
    if (offered.Find(typed)) return {};
    std::vector<std::string> texts;
    for (const auto& entry : offered.entries) texts.push_back(entry.text);
    const std::vector<std::size_t> found = Match(texts, typed);
    if (found.size() != 1) return {};
    return offered.entries[found.front()].id;
}

// A line break is typed as \n, and those two characters as \\n.
std::string ReadLines(const std::string& typed) {
    std::string text;
    for (std::size_t at = 0; at < typed.size(); ++at) {
        if (typed.compare(at, 3, "\\\\n") == 0) {
            text += "\\n";
            at += 2;
        } else if (typed.compare(at, 2, "\\n") == 0) {
            text += '\n';
            ++at;
        } else {
            text += typed[at];
        }
    }
    return text;
}

FormValue ValueOf(const FormObjTag& object, const std::string& typed) {
    if (object.kind == FormObjTag::checkBox) {
        if (IsSame(typed, "Yes") || typed == "1") return 1;
        if (IsSame(typed, "No") || typed == "0") return 0;
    }
    if (object.multiLine) return ReadLines(typed);
    return FindChoice(object, typed).value_or(typed);
}

std::string WhyNotUsable(const Control& control) {
    const std::string& reason = control.object->look.toolTip;
    const std::string text = Quoted(control.caption) + " can't be changed now." +
                             (reason.empty() || reason == control.caption ? "" : " " + reason);
    const FormObjTag* box = control.object->GetBefore();
    const bool waitsForBox = box && box->kind == FormObjTag::checkBox && box->IsUsable() &&
                             box->value == FormValue(0) &&
                             (control.object->caption.empty() || control.object->choices);
    return waitsForBox ? text + " Type check " + CaptionOf(*box) + " first." : text;
}

}  // namespace

std::optional<Control> NeedOne(Session& session, const Controls& found, const Controls& all,
                               const std::string& kind, const std::string& typed) {
    if (found.size() == 1) return found.front();
    if (!found.empty()) {
        session.Fail("Which " + kind + " do you mean: " + OneOf(Describe(found)) + "?");
    } else if (all.empty()) {
        session.Fail("This form shows no " + kind + ".");
    } else {
        session.Fail(
            (typed.empty() ? "Name a " + kind : "There is no " + kind + " " + Quoted(typed)) +
            (all.size() > mostListed ? ". Type show to see them."
                                     : ". Type " + OneOf(Describe(all)) + "."));
    }
    return {};
}

static std::vector<PickListTag::Entry> EntriesOf(const FormObjTag& object) {
    std::vector<PickListTag::Entry> entries = object.GetChoices().entries;
    std::erase_if(entries, [](const PickListTag::Entry& entry) {
        return entry.text.empty() || entry.text == PickListTag::separator;
    });
    return entries;
}

std::vector<std::string> ChoicesOf(const FormObjTag& object) {
    if (object.kind == FormObjTag::checkBox) return {"Yes", "No"};
    std::vector<std::string> texts;
    for (const auto& entry : EntriesOf(object)) texts.push_back(entry.text);
    return texts;
}

// `list` is null for a drop-down that shows no elements.
static std::string RowOfChoice(EdListTag* list, const PickListTag::Entry& entry) {
    if (!list) return entry.text;
    const auto element = EdListInstantiateClass(list, static_cast<int>(entry.id), featurePlain);
    const std::string name = EdListGetFullName(*element);
    std::string row;
    for (const std::string& cell : EdListGetDropDownCells(*element)) {
        // A name alone lacks those of the parents.
        row += !row.empty() ? "  " + cell : cell.starts_with(name) ? cell : name;
    }
    return row;
}

ScreenReport ReportChoices(const FormObjTag& object, std::size_t width) {
    const auto* elements = dynamic_cast<const ListChoices*>(object.choices.get());
    const auto read = [list = elements ? elements->list : nullptr, entries = EntriesOf(object),
                       width](std::size_t begin, std::size_t lines,
                              const ScreenReport::Take& take) {
        // As many columns as there is room for.
        constexpr std::size_t mostColumns = 6;
        std::size_t columns = width == 0 ? 1 : mostColumns;
        while (begin < entries.size()) {
            const std::size_t end = std::min(begin + lines * columns, entries.size());
            std::vector<std::string> rows;
            for (std::size_t i = begin; i < end; ++i) rows.push_back(RowOfChoice(list, entries[i]));
            const std::string page = WriteColumns(rows, width);
            if (columns > 1 && std::cmp_greater(std::ranges::count(page, '\n'), lines)) {
                --columns;
                continue;
            }
            if (!take(page, end)) return;
            begin = end;
        }
    };
    return {"Choose one of these", read};
}

Offers OfferFieldAndValue(const Controls& fields, const std::string& typed) {
    Controls usable = fields;
    std::erase_if(usable, [](const Control& field) { return !field.object->IsUsable(); });
    Offers captions{typed, CaptionsOf(usable, " ")};
    const auto goesOn = [&](const std::string& caption) {
        return caption.size() > typed.size() && BeginsWith(caption, typed);
    };
    std::string value;
    const Controls named = FindAtBeginning(usable, typed, value);
    if (named.size() != 1 || std::ranges::any_of(captions.words, goesOn)) return captions;
    if (value.empty() && !typed.ends_with(' ')) return {"", {" "}};
    // A text is offered as it is, to be corrected.
    const FormObjTag& field = *named.front().object;
    const bool isCell = field.manager.holder && field.manager.holder->rows;
    if (field.kind == FormObjTag::text && !field.multiLine && !isCell)
        return {value, {field.GetText()}};
    return {value, ChoicesOf(field)};
}

bool EnterTyped(Session& session, const Control& control, const std::string& typed,
                const std::function<ResultCode(const FormValue& value)>& enter) {
    const FormObjTag& object = *control.object;
    if (!object.IsUsable() || !object.IsField()) return session.Fail(WhyNotUsable(control));
    // The object may go with the change.
    const bool isDate = object.kind == FormObjTag::calendar;
    const std::vector<std::string> choices =
        object.kind == FormObjTag::element ? std::vector<std::string>() : ChoicesOf(object);

    const ResultCode result = enter(ValueOf(object, typed));
    if (!Result::Failed(result)) {
        session.NoteEntry();
        return true;
    }
    const std::string name = control.caption.empty() ? "This field" : Quoted(control.caption);
    if (result != Result::invalidArgument) {
        return session.FailUntold(name + " was left as it was.");
    }
    if (isDate) return session.Fail(name + " takes a date, such as " + ExampleDate() + ".");
    if (choices.empty() && object.kind != FormObjTag::element) {
        return session.Fail(name + " doesn't take that.");
    }
    if (const std::string advice = AdviceOnChoice(typed); !advice.empty()) {
        return session.Fail(advice);
    }
    if (choices.empty() || choices.size() > mostListed) {
        return session.Fail(name + " doesn't take that. Type choices " + control.caption +
                            " to see what it offers.");
    }
    return session.Fail("Choose one of these:\n" +
                        WriteColumns(choices, session.terminal.GetWidth()));
}

bool EnterInRow(Session& session, const Control& column, int row, const std::string& typed) {
    TeskTableTag& table = *column.object->manager.holder->rows;
    // What a column takes and offers may depend on the row.
    if (!table.Select(row)) return session.Fail(staysOnRow);
    return EnterTyped(session, column, typed, [&](const FormValue& value) {
        return table.Enter(table.current, column.object->id, value);
    });
}
