// The named arguments of a command, in the order in which they were given. Each reader tells
// whether the argument is there and leaves `value` alone otherwise; a value that is no number, or
// out of range, counts as absent.
#pragma once

#include <optional>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

class CAbstractEdListElement;
struct DateType32;

class CArguments {
  public:
    // From "ListType=7&View=0", with %20 for characters that have a meaning there. Nothing when the
    // text is malformed.
    static std::optional<CArguments> Parse(std::string_view text);

    void PutString(std::string_view name, std::string_view value) {
        m_arguments.emplace_back(name, value);
    }
    // One without a name, which no text of a command can hold: see ExecuteCommand.
    void PutArgString(std::string_view value) { PutString("", value); }

    void PutEdListElem(std::string_view name, const CAbstractEdListElement& element);
    void PutDate(std::string_view name, const DateType32& date);
    // The text that Parse reads back.
    std::string GetText() const;

    bool GetString(std::string_view name, std::string& value) const;
    bool GetLong(std::string_view name, long& value) const;
    bool GetShort(std::string_view name, short& value) const;
    bool GetBool(std::string_view name, bool& value) const;
    // The null date counts as absent too.
    bool GetDate(std::string_view name, DateType32& value) const;
    // Binds `element` to the record of its list that the argument names.
    bool GetEdListElem(std::string_view name, CAbstractEdListElement& element) const;

  private:
    const std::string* Find(std::string_view name) const;

    std::vector<std::pair<std::string, std::string>> m_arguments;
};
