/*
 * Gathers the dump of an element as text in memory and appends it to a file at the end. The calls
 * that add something put it behind m_text and return the dump, so they can be chained. Nothing
 * reaches the file before AppendTo, and the caller has to pair Open with Close.
 */
#include "frame/element_dump.h"

#include "platform/rollbook/element.h"
#include "platform/toolbench/date_texts.h"
#include "platform/toolbench/dump.h"

namespace {

std::string Enclose(const std::string& name, const std::string& text) {
    return "<" + name + ">" + text + "</" + name + ">\n";
}

}  // namespace

std::string ShowLastDigits(const std::string& number) {
    constexpr std::size_t shown = 4;
    // Four characters or fewer are hidden whole, since showing the last four would show
    // everything: 1234 becomes ****, and 123456789 becomes *****6789.
    const std::size_t hidden = number.size() <= shown ? number.size() : number.size() - shown;
    return std::string(hidden, '*') + number.substr(hidden);
}

ElementDump& ElementDump::Tag(const char* name, const std::string& value) {
    m_text += Enclose(name, value);
    return *this;
}

ElementDump& ElementDump::Tag(const char* name, std::int64_t value) {
    return Tag(name, std::to_string(value));
}

ElementDump& ElementDump::Tag(const char* name, DateType32 date) {
    return Tag(name, DateToKeptText(date));
}

ElementDump& ElementDump::Secret(const char* name, const std::string& number) {
    return Tag(name, ShowLastDigits(number));
}

ElementDump& ElementDump::Open(const std::string& group) {
    m_text += "<" + group + ">\n";
    return *this;
}

// Open puts its text between angle brackets, so a leading slash makes it the closing tag.
ElementDump& ElementDump::Close(const std::string& group) { return Open("/" + group); }

ElementDump& ElementDump::Reference(const char* name, const CAbstractEdListElement& element) {
    char fullName[1024] = "";
    // An invalid element isn't asked for its name and goes in with an empty one.
    if (element.IsValid()) element.GetQualifiedName(fullName);
    return Reference(name, element, fullName);
}

ElementDump& ElementDump::Reference(const char* name, const CAbstractEdListElement& element,
                                    const std::string& fullName, std::optional<int> delCount) {
    const std::int64_t created = element.IsValid() ? element.GetTimeStamp() : 0;
    // The inner tags are the value of the outer one, each on its own line behind a tab. DelCount
    // is there only when it was given.
    return Tag(name, "\n\t" + Enclose("RecNum", std::to_string(element.GetRecNum())) + "\t" +
                         (delCount ? Enclose("DelCount", std::to_string(*delCount)) + "\t" : "") +
                         Enclose("TimeCreated", std::to_string(created)) + "\t" +
                         Enclose("FullName", fullName));
}

ElementDump& ElementDump::State(const CAbstractEdListElement& element) {
    return Tag("Deleted", element.GetDeleted())
        .Tag("Hidden", element.GetIsHidden())
        .Tag("CreateTimeStamp", element.GetTimeStamp())
        .Tag("ModTimeStamp", element.GetModTimeStamp());
}

void ElementDump::AppendTo(const char* file) const {
    DumpToFile(file, ("\n" + Enclose(m_tag, "\n" + m_text)).c_str());
}
