// What people are told when a list refuses something. Each list has a table with a row for each
// result code that it has words of its own for.
#pragma once

#include <span>

#include "platform/basekit/result.h"
#include "platform/basekit/tstring.h"

// The text of a result code, by string list and entry, and the field that it is about. The text
// stands in a TOML file beside the list, or among those that the application shares.
struct ListResultText {
    ResultCode code;
    short list, entry;
    short field = 0;
    const char* help = nullptr;
};

// Such a table. With a code that stands there twice it doesn't compile.
class ListResultTexts : public std::span<const ListResultText> {
  public:
    constexpr ListResultTexts() = default;
    template <std::size_t count>
    consteval ListResultTexts(const ListResultText (&table)[count]) : span(table) {
        for (std::size_t row = 0; row < count; ++row) {
            for (std::size_t other = 0; other < row; ++other) {
                if (table[other].code == table[row].code) ACodeHasTwoTexts();
            }
        }
    }
    // One whose codes are known only while the program runs.
    explicit constexpr ListResultTexts(std::span<const ListResultText> table) : span(table) {}

  private:
    static void ACodeHasTwoTexts();
};

// A code that only other modules answer, and that has no name here.
constexpr ResultCode ForeignResult(std::uint32_t code) { return static_cast<ResultCode>(code); }

// The help on what can't be done while the books are out for review.
inline constexpr char reviewCopyHelp[] = "HAP_ACCT_REVIEW_COPY_OPTIONS_2";

// Answers as GetErrorStringForResult does: false, and nothing is changed, for a code that isn't in
// the table.
bool FindResultText(ListResultTexts table, ResultCode code, char* text, Util::TString& helpAnchor,
                    short& focusObject);
