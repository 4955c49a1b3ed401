// Takes the five free lines of an address apart, and puts them together again. The last line of the
// form "City, ST 12345" tells the place; the lines above it are the street, and those below it the
// country and a note.
#pragma once

#include <cstdint>

#include "platform/basekit/result.h"
#include "platform/toolbench/states.h"

inline constexpr int addressLines = 5;
using AddressLine = char[42];
using AddressBlock = AddressLine[addressLines];

namespace AddressResult {
inline constexpr ResultCode noPlace = Result::Code(0x80041800);
inline constexpr ResultCode noState = Result::Code(0x80041801);
inline constexpr ResultCode noZip = Result::Code(0x80041802);
inline constexpr ResultCode noCity = Result::Code(0x80041803);
inline constexpr ResultCode tooLong = Result::Code(0x80041806);
}  // namespace AddressResult

struct AddressDetailType {
    AddressBlock block = {};
    // All lines that no other part takes, as a dialog lets people edit them.
    AddressBlock editedStreets = {};
    AddressLine streets[4] = {};
    char city[32] = {};
    char state[22] = {};
    OvEnumerations::StateType stateType = OvEnumerations::STATE_NONE;
    char zip[14] = {};
    char country[32] = {};
    AddressLine note = {};
    std::int16_t showsDialog = 0;
    std::uint8_t changed = 0;
    ResultCode result = Result::ok;

    void Clear() { *this = {}; }
};

class AddressBlockParser {
  public:
    // Both take five lines, and keep a copy of them.
    explicit AddressBlockParser(const AddressLine* lines);
    explicit AddressBlockParser(const char* const* lines);

    // Fills in all that it finds. An AddressResult says what is missing; for a state or ZIP code
    // that people there write, `asksIfUnclear` then sets the flag that asks for the dialog.
    ResultCode Parse(AddressDetailType* details, unsigned char asksIfUnclear = 1) const;
    // Makes the block of `edited` from its parts. What the lines of `before` say already stays as
    // it was typed. When the parts need more than five lines, or one is too long, the block is that
    // of `before`, or what fits if that is empty, and the answer is tooLong.
    static ResultCode ComposeAddressBlock(AddressDetailType* edited,
                                          const AddressDetailType* before);

  private:
    AddressBlock m_lines = {};
};
