// The one use of regular expressions, apart from the rest because they take long to compile.
#include <regex>
#include <string>

#include "lists/customfields/customfieldsdatatype.h"
#include "platform/basekit/ops.h"

// A pattern that isn't one never keeps anybody from entering data.
bool CustomFieldsDataType::MatchesPattern(const Util::TString& value) const {
    if (m_pattern.IsEmpty() || value.IsEmpty()) return true;
    // Matching takes stack for each character, and no field holds a fraction of this.
    constexpr std::size_t longestMatched = 1024;
    if (value.GetLength() > longestMatched) return false;
    try {
        return std::regex_match(value.c_str(), std::regex(m_pattern.c_str()));
    } catch (const std::regex_error& problem) {
        Util::TString line;
        line.Format("%s (id: %d): %s is not a valid regular expression: %s", m_name.c_str(),
                    m_typeId, m_pattern.c_str(), problem.what());
        Util::Ops::Log(Util::Ops::error, line.c_str());
        return true;
    }
}
