/*
 * Checks identification texts letter by letter against the forms they may have.
 */
#include "platform/toolbench/id_texts.h"

#include <algorithm>
#include <cctype>

namespace {

// A 9 stands for any digit.
bool HasForm(const std::string& text, const std::string& form) {
    // Texts of different length are never equal, so nothing may be missing or left over.
    return std::ranges::equal(text, form, [](char letter, char expected) {
        return expected == '9' ? std::isdigit(static_cast<unsigned char>(letter)) != 0
                               : letter == expected;
    });
}

}  // namespace

bool FederalIDOrSSNType::Verify(bool puts) {
    if (HasForm(m_text, "999-99-9999") || HasForm(m_text, "99-9999999")) return true;
    if (!HasForm(m_text, "999999999")) return false;
    // The later place goes first, so that the earlier one doesn't shift: 123456789, 12345-6789,
    // 123-45-6789.
    if (puts) m_text.insert(5, "-").insert(3, "-");
    return true;
}

bool OFXUserIDType::Verify(bool) {
    // all_of is true for an empty text, so that is ruled out separately.
    return !m_text.empty() && std::ranges::all_of(m_text, [](char letter) {
        return std::isgraph(static_cast<unsigned char>(letter)) != 0;
    });
}
