/*
 * Builds failed statuses with a text for people. A Refusal picks an entry of the engine's texts; a
 * result code is looked up among the known refusals, after the element's own list has been asked
 * if there is one.
 */
#include "platform/rollbook/refusals.h"

#include <cstdio>

#include <toml++/toml.h>

#include "platform/basekit/codepage.h"
#include "platform/basekit/resources.h"
#include "platform/frontdesk/main_window.h"
#include "platform/frontdesk/texts.h"
#include "platform/rollbook/element.h"
#include "platform/rollbook/list.h"
#include "platform/rollbook/taken_names.h"

Util::Status Refuse(Refusal why, const char* name, EdListTag* list) {
    char title[256] = "";
    // The title stays empty if the list gives none, and then the word "list" takes its place.
    if (list) list->Send(ELMSG_GET_LIST_TITLE, 0, title);
    return {Result::fail,
            Text(Strings::engine, static_cast<int>(why), name, *title ? title : "list")};
}

Util::Status Refuse(ResultCode code) {
    char digits[16];
    // The key has eight upper-case hex digits, so code 75 is sought as "0000004B".
    std::snprintf(digits, sizeof digits, "%08X", static_cast<std::uint32_t>(code));
    const toml::table* texts = GetOVWinInstance()->Find("refusals", Strings::engine);
    const auto known = texts ? (*texts)[digits].value<std::string_view>() : std::nullopt;
    // The text is that of unknownCode, but callers still get the code itself.
    if (!known) return {code, Refuse(Refusal::unknownCode, digits).GetMessage()};
    std::string text;
    CodePage::FromUtf8(*known, text);
    return {code, text};
}

Util::Status Refuse(ResultCode code, CAbstractEdListElement& element) {
    char text[CAbstractEdListElement::resultTextSize] = "";
    Util::TString help;
    short focus = 0;
    return element.GetErrorStringForResult(code, text, help, focus)
               ? Util::Status(code, text + RemarkOnTakenName(code, element))
               : Refuse(code);
}
