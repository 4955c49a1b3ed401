// Naming an object of a form and entering a value in it, which is the same for a field and for a
// cell of a table.
#pragma once

#include <functional>
#include <optional>
#include <string>

#include "host/form_reading.h"
#include "host/session.h"

// The one control that was found among all of its kind. Nothing after saying that there is none or
// more than one, and what there is.
std::optional<Control> NeedOne(Session& session, const Controls& found, const Controls& all,
                               const std::string& kind, const std::string& typed);
inline std::optional<Control> NeedNamed(Session& session, const Controls& all,
                                        const std::string& kind, const std::string& name) {
    return NeedOne(session, FindNamed(all, name), all, kind, name);
}

// What can be typed in the object, where that is a choice.
std::vector<std::string> ChoicesOf(const FormObjTag& object);
// The rows of its drop-down, which show more.
ScreenReport ReportChoices(const FormObjTag& object, std::size_t width);
// The captions, or after one of them its choices.
Offers OfferFieldAndValue(const Controls& fields, const std::string& typed);

// Hands what was typed to `enter` as the value that the object takes. False after saying why it
// wasn't taken.
bool EnterTyped(Session& session, const Control& control, const std::string& typed,
                const std::function<ResultCode(const FormValue& value)>& enter);
// The same for a cell of that column.
bool EnterInRow(Session& session, const Control& column, int row, const std::string& typed);
inline constexpr char staysOnRow[] = "The table stays on its row. Complete or remove that first.";
