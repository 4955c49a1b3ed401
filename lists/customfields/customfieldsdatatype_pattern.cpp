// Patterns come with the company file, which others may write too. So matching has its limits, and
// a pattern that reaches them, or is none, never keeps anybody from entering data.
#define PCRE2_CODE_UNIT_WIDTH 8
#include <pcre2.h>

#include <memory>
#include <string>

#include "lists/customfields/customfieldsdatatype.h"
#include "platform/basekit/ops.h"

namespace {

template <auto free>
struct FreeBy {
    void operator()(auto* object) const { free(object); }
};
template <class Object, auto free>
using Owned = std::unique_ptr<Object, FreeBy<free>>;

constexpr std::size_t longestPattern = 4096;
constexpr std::uint32_t mostBrackets = 100, mostSteps = 1'000'000, mostKilobytes = 1024;

// As ECMAScript reads a pattern that has to match the whole value. None can change these options.
constexpr std::uint32_t options = PCRE2_ANCHORED | PCRE2_ENDANCHORED | PCRE2_DOLLAR_ENDONLY |
                                  PCRE2_ALT_BSUX | PCRE2_ALLOW_EMPTY_CLASS |
                                  PCRE2_MATCH_UNSET_BACKREF | PCRE2_NEVER_UTF;

// `failure` is 0 unless nothing can be told.
bool Matches(const Util::TString& pattern, const Util::TString& value, int& failure) {
    failure = PCRE2_ERROR_NOMEMORY;
    const auto bytesOf = [](const Util::TString& text) {
        return reinterpret_cast<PCRE2_SPTR>(text.c_str());
    };
    const Owned<pcre2_compile_context, pcre2_compile_context_free> compiling(
        pcre2_compile_context_create(nullptr));
    const Owned<pcre2_match_context, pcre2_match_context_free> matching(
        pcre2_match_context_create(nullptr));
    if (!compiling || !matching) return false;
    pcre2_set_max_pattern_length(compiling.get(), longestPattern);
    pcre2_set_parens_nest_limit(compiling.get(), mostBrackets);
    pcre2_set_match_limit(matching.get(), mostSteps);
    // Each step copies what the brackets have matched, so many of them make it slow.
    pcre2_set_heap_limit(matching.get(), mostKilobytes);

    std::size_t place = 0;
    const Owned<pcre2_code, pcre2_code_free> compiled(pcre2_compile(
        bytesOf(pattern), pattern.GetLength(), options, &failure, &place, compiling.get()));
    if (!compiled) return false;
    const Owned<pcre2_match_data, pcre2_match_data_free> found(pcre2_match_data_create(1, nullptr));
    if (!found) return false;
    const int result = pcre2_match(compiled.get(), bytesOf(value), value.GetLength(), 0, 0,
                                   found.get(), matching.get());
    failure = result < 0 && result != PCRE2_ERROR_NOMATCH ? result : 0;
    return result >= 0;
}

}  // namespace

bool CustomFieldsDataType::MatchesPattern(const Util::TString& value) const {
    if (m_pattern.IsEmpty() || value.IsEmpty()) return true;
    int failure = 0;
    if (Matches(m_pattern, value, failure)) return true;
    if (failure == 0) return false;
    char problem[128] = "";
    pcre2_get_error_message(failure, reinterpret_cast<PCRE2_UCHAR*>(problem), sizeof problem);
    Util::TString line;
    line.Format("%s (id: %d): %s is not a valid regular expression: %s", m_name.c_str(), m_typeId,
                m_pattern.c_str(), problem);
    Util::Ops::Log(Util::Ops::error, line.c_str());
    return true;
}
