// Money amounts, quantities and percentages as records hold them: nine bytes, a flag byte and a
// decimal. Money has two decimals; quantities and percentages have five.
//
// Every amount is a whole number of units, of which 100,000 make 1.00. So the company file keeps
// amounts as integers, which SQL adds exactly (see platform/toolbench/stored_values.h).
#pragma once

#include <compare>
#include <cstdint>

#pragma pack(push, 1)
// A decimal number in the IEEE 754 decimal64 encoding (binary coefficient).
struct OVDecimal64 {
    std::uint64_t bits = 0;
};

struct BalType {
    enum Flag : std::uint8_t {
        quantity = 0x01,
        overflow = 0x04,    // the outcome of a calculation that no amount can hold
        percentage = 0x08,  // the decimal is in percent: 20 is 20 %
        neverSet = 0x10,
        blank = 0x20,  // counts as zero; the decimal has no meaning
    };
    enum Sign { positive = 0, negative = 1 };

    std::uint8_t flags = blank;
    OVDecimal64 value;

    static constexpr std::int64_t unitsPerWhole = 100'000;
    // `form` is quantity, percentage, both or 0 for money, which is rounded to cents.
    static BalType FromUnits(std::int64_t units, std::uint8_t form);
    // 0 when the amount is blank or has overflowed.
    std::int64_t GetUnits() const;

    // The six bytes that an amount takes in older files. False when it is too large for them.
    void SetFromLegacy6Bytes(const unsigned char* stored);
    bool GetLegacy6Bytes(unsigned char* stored) const;

    bool IsPercentage() const { return flags & percentage; }
    bool IsNeverSet() const { return flags & neverSet; }
    bool IsBlank() const { return flags & blank; }
    // A blank amount is zero too.
    bool IsZero() const;
    bool IsNonZero() const { return !IsZero(); }
    bool IsNegative() const;

    // By value: a blank is 0 and 20 % is 0.2. BalPickyCompare tells them apart.
    bool operator==(const BalType& other) const { return (*this <=> other) == 0; }
    std::weak_ordering operator<=>(const BalType& other) const;
};
#pragma pack(pop)
static_assert(sizeof(BalType) == 9 && alignof(BalType) == 1);

// No amount was entered, which differs from one of 0.
inline constexpr BalType noAmount{BalType::blank | BalType::neverSet, {}};
inline constexpr BalType BalType_ZERO_PCT{BalType::percentage, {std::uint64_t{398} << 53}};
inline constexpr BalType BalType_HUNDRED_PCT{BalType::percentage, {std::uint64_t{398} << 53 | 100}};

// Money of so many whole units and cents.
BalType BalCreate(BalType::Sign sign, std::int64_t whole, int cents);
// A quantity of so many whole units and hundred-thousandths.
BalType QntyCreate(BalType::Sign sign, std::int64_t whole, int fraction);

// A blank adds and subtracts nothing. A percentage counts as its fraction, except among
// percentages. Once an amount has overflowed, so has all that is calculated from it.
BalType BalAdd(const BalType& a, const BalType& b);
BalType BalSubtract(const BalType& a, const BalType& b);
void BalAddPtr(BalType* sum, const BalType& added);
BalType BalNegate(const BalType& amount);
// Money if either is money, a percentage if both are one, and otherwise a quantity.
BalType BalMultiply(const BalType& a, const BalType& b);
// The same number in another form. Money is rounded to cents; a percentage stays one.
BalType Bal2Qnty(const BalType& amount);
BalType Qnty2Bal(const BalType& quantity);
void Bal2Percent(BalType& amount);
// The amount at an exchange rate, which counts as the short decimal number that people see: 1.1 is
// exactly 1.1.
BalType BalAtRate(const BalType& amount, float rate);

// Negative, zero or positive; zero only for amounts of the same value and flags.
int BalPickyCompare(const BalType& a, const BalType& b);

// False for an amount that has overflowed or whose decimal is no number.
bool ValidateAmount(const BalType& amount);
