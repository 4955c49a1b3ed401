// A form as text: what a person reads of it, and which object they mean by what they type.
#pragma once

#include <functional>
#include <string>

#include "platform/formsmith/form.h"

// A caption without the mark of its key.
std::string Plain(const std::string& caption);

// The form as it is now: numbered fields, labels, the tabs by name, tables as tables.
std::string WriteForm(const FormWinTag& form);

// The object that a number or a caption stands for, among those that are shown and of the right
// kind; null when there is none.
using IsRightKind = std::function<bool(const FormObjTag& object)>;
FormObjTag* FindObject(const FormWinTag& form, const std::string& name, IsRightKind isRightKind);

// As FindObject, for a line that begins with a number or a caption. `rest` is what follows.
FormObjTag* TakeField(const FormWinTag& form, const std::string& line, std::string& rest);

// The first table that is shown; null without one.
TeskTableTag* FindTable(const FormWinTag& form);
// The column whose number or title `line` begins with; 0 when there is none.
short TakeColumn(const TeskTableTag& table, const std::string& line, std::string& rest);
