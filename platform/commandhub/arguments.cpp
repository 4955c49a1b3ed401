/*
 * Turns the argument text of a command into an ordered list of names and values, reads typed
 * values from it and writes it back as text. Parse splits the text before it decodes the parts,
 * and GetText encodes each part before it joins them, so separators inside a value survive. Values
 * stay texts until a typed reader looks one up through Find and converts it. The caller's variable
 * is assigned only once the conversion has succeeded.
 */
#include "platform/commandhub/arguments.h"

#include <charconv>

#include "platform/basekit/text.h"
#include "platform/rollbook/element.h"
#include "platform/toolbench/date_texts.h"

namespace {

// Decodes "a%20b" to "a b"; a plus sign stays a plus sign. An encoded null is refused, since it
// would cut the text short for readers that use c_str().
std::optional<std::string> Unescape(std::string_view text) {
    std::string plain;
    while (!text.empty()) {
        if (text[0] != '%') {
            plain += text[0];
            text.remove_prefix(1);
            continue;
        }
        unsigned char code = 0;
        const char* digits = text.data() + 1;
        // The length is checked first so that both digits lie inside the text. Comparing the end
        // pointer refuses "%4G", where only one digit is read.
        if (text.size() < 3 || std::from_chars(digits, digits + 2, code, 16).ptr != digits + 2 ||
            code == 0)
            return std::nullopt;
        plain += static_cast<char>(code);
        text.remove_prefix(3);
    }
    return plain;
}

template <class Number>
bool Read(const std::string* text, Number& value) {
    if (!text) return false;
    Number number;
    const char* end = text->data() + text->size();
    const auto read = std::from_chars(text->data(), end, number);
    // The whole text must be used up, so "12x" fails, as does "70000" for a short.
    if (read.ec != std::errc() || read.ptr != end) return false;
    value = number;
    return true;
}

}  // namespace

std::optional<CArguments> CArguments::Parse(std::string_view text) {
    CArguments arguments;
    while (!text.empty()) {
        const std::string_view argument = text.substr(0, text.find('&'));
        // Skips the separator too; min keeps the last argument, which has none, from running past
        // the end.
        text.remove_prefix(std::min(text.size(), argument.size() + 1));
        // Only the first equals sign divides: "a=b=c" gives a the value "b=c". An empty value is
        // allowed, an empty name is not.
        const std::size_t equals = argument.find('=');
        if (equals == 0 || equals == argument.npos) return std::nullopt;
        const auto name = Unescape(argument.substr(0, equals));
        const auto value = Unescape(argument.substr(equals + 1));
        if (!name || !value) return std::nullopt;
        arguments.PutString(*name, *value);
    }
    return arguments;
}

const std::string* CArguments::Find(std::string_view name) const {
    // The first of several arguments with the same name wins.
    for (const auto& [given, value] : m_arguments)
        if (given == name) return &value;
    return nullptr;
}

bool CArguments::GetString(std::string_view name, std::string& value) const {
    const std::string* found = Find(name);
    if (found) value = *found;
    return found != nullptr;
}

bool CArguments::GetLong(std::string_view name, long& value) const {
    return Read(Find(name), value);
}

bool CArguments::GetShort(std::string_view name, short& value) const {
    return Read(Find(name), value);
}

bool CArguments::GetBool(std::string_view name, bool& value) const {
    const std::string* found = Find(name);
    if (!found) return false;
    const auto is = [&](const char* text) { return Util::EqualIgnoringCase(found->c_str(), text); };
    const bool on = is("true") || is("1");
    if (!on && !is("false") && !is("0")) return false;
    value = on;
    return true;
}

bool CArguments::GetDate(std::string_view name, DateType32& value) const {
    const std::string* text = Find(name);
    DateType32 date;
    if (!text || !KeptTextToDate(text->c_str(), date) || !date.IsSet()) return false;
    value = date;
    return true;
}

void CArguments::PutDate(std::string_view name, const DateType32& date) {
    PutString(name, DateToKeptText(date));
}

bool CArguments::GetEdListElem(std::string_view name, CAbstractEdListElement& element) const {
    int recNum = 0;
    // The element must already know its list. The range is checked before GetHeader is asked for
    // the record.
    EdListTag* list = element.GetList();
    if (!Read(Find(name), recNum) || recNum < 1 || recNum > list->GetFileCount() ||
        list->GetHeader(recNum)->GetDeleted())
        return false;
    element.SetRecNum(recNum);
    return true;
}

void CArguments::PutEdListElem(std::string_view name, const CAbstractEdListElement& element) {
    PutString(name, std::to_string(element.GetRecNum()));
}

std::string CArguments::GetText() const {
    std::string text;
    const auto append = [&](const std::string& part) {
        constexpr char digits[] = "0123456789ABCDEF";
        for (const char letter : part) {
            // A negative char would be undefined for isalnum and a wrong index below. A space,
            // code 32, becomes "%20": 32 / 16 is 2 and 32 % 16 is 0.
            const auto code = static_cast<unsigned char>(letter);
            if (std::isalnum(code) || letter == '-' || letter == '_' || letter == '.') {
                text += letter;
            } else {
                text += {'%', digits[code / 16], digits[code % 16]};
            }
        }
    };
    for (const auto& [name, value] : m_arguments) {
        if (!text.empty()) text += '&';
        append(name);
        text += '=';
        append(value);
    }
    return text;
}
