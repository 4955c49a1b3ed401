/*
 * Calculates with amounts by means of a decimal library. Operands are mostly turned into plain
 * numbers first, with a blank as 0 and a percentage as its fraction, and the outcome goes through
 * MakeAmount, which rounds it to the decimals of its form and marks it as overflowed if it doesn't
 * fit. Since an overflowed amount reads as 0, the calculations check that flag before they use the
 * number. Units, whole hundred-thousandths, are the way in and out for stored amounts, the older
 * six-byte format included.
 */
#include "platform/basekit/baltype.h"

#include <charconv>

#include "platform/basekit/bal_math.h"

// How the decimal library was built: values and status flags are passed, nothing is global.
#define DECIMAL_CALL_BY_REFERENCE 0
// These settings decide which parameters the library's functions have, so they must agree with the
// library that is linked.
#define DECIMAL_GLOBAL_ROUNDING 0
#define DECIMAL_GLOBAL_EXCEPTION_FLAGS 0
#include <bid_conf.h>
#include <bid_functions.h>

namespace {

constexpr unsigned rounding = BID_ROUNDING_TIES_AWAY;
// Has to match BalType::unitsPerWhole, which is ten to this power.
constexpr int unitDecimals = 5;

BID_UINT64 Shift(BID_UINT64 decimal, int places) {
    unsigned status = 0;
    return bid64_scalbn(decimal, places, rounding, &status);
}

// The integer times a power of ten.
BID_UINT64 MakeDecimal(std::int64_t integer, int places = 0) {
    // A decimal64 holds sixteen digits; an integer with more is rounded here.
    unsigned status = 0;
    return Shift(bid64_from_int64(integer, rounding, &status), places);
}

// The units in a decimal; false when there are too many for an integer or it is no number.
bool ToUnits(BID_UINT64 decimal, std::int64_t& units) {
    unsigned status = 0;
    units = bid64_to_int64_rninta(Shift(decimal, unitDecimals), &status);
    if (!(status & BID_INVALID_EXCEPTION)) return true;
    // The library hands back a number of its own on failure; callers such as GetUnits rely on 0.
    units = 0;
    return false;
}

// The amount as a plain number.
BID_UINT64 GetNumber(const BalType& amount) {
    if (amount.flags & (BalType::blank | BalType::overflow)) return MakeDecimal(0);
    return amount.flags & BalType::percentage ? Shift(amount.value.bits, -2) : amount.value.bits;
}

// The door through which every outcome of a calculation becomes an amount.
BalType MakeAmount(BID_UINT64 decimal, std::uint8_t form) {
    unsigned status = 0;
    const int decimals = form & (BalType::quantity | BalType::percentage) ? unitDecimals : 2;
    const BID_UINT64 step = MakeDecimal(1, -decimals);
    // Rounds 1.005 to 1.01 for money. Sixteen digits with five decimals leave eleven before the
    // point, so a quantity of 100,000,000,000 fails here. Money fails later, in ToUnits, above
    // some 92 trillion, where its units exceed 64 bits.
    const BID_UINT64 rounded = bid64_quantize(decimal, step, rounding, &status);
    std::int64_t units;
    if (status & BID_INVALID_EXCEPTION || !ToUnits(rounded, units))
        return {static_cast<std::uint8_t>(form | BalType::overflow), {}};
    return {form, {rounded}};
}

BalType MakeAmount(BalType::Sign sign, std::int64_t whole, int fraction, int decimals,
                   std::uint8_t form) {
    unsigned status = 0;
    const BID_UINT64 number =
        bid64_add(MakeDecimal(whole), MakeDecimal(fraction, -decimals), rounding, &status);
    // The sign applies to the sum, so `whole` and `fraction` come without one: negative, 3 and 50
    // cents make -3.50.
    return MakeAmount(sign == BalType::negative ? bid64_negate(number) : number, form);
}

// The product or the quotient of two amounts, from that of their numbers.
BalType MakeProduct(BID_UINT64 number, const BalType& a, const BalType& b) {
    const auto isMoney = [](const BalType& amount) {
        return !(amount.flags & (BalType::quantity | BalType::percentage));
    };
    const bool isPercentage = a.flags & b.flags & BalType::percentage;
    std::uint8_t form = isMoney(a) || isMoney(b) ? 0 : BalType::quantity;
    if (isPercentage) form |= BalType::percentage;
    if ((a.flags | b.flags) & BalType::overflow) {
        return {static_cast<std::uint8_t>(form | BalType::overflow), {}};
    }
    // Percentages were multiplied as fractions, so the outcome goes back to percent: 20 % of 50 %
    // is 0.2 * 0.5 = 0.1, which is stored as 10.
    return MakeAmount(isPercentage ? Shift(number, 2) : number, form);
}

}  // namespace

BalType BalType::FromUnits(std::int64_t units, std::uint8_t form) {
    return MakeAmount(MakeDecimal(units, -unitDecimals), form);
}

std::int64_t BalType::GetUnits() const {
    std::int64_t units = 0;
    // Reads the decimal as it stands, so 20 % gives 2,000,000 units, not those of 0.2.
    if (!(flags & (blank | overflow))) ToUnits(value.bits, units);
    return units;
}

bool BalType::IsZero() const { return *this == BalType(); }

bool BalType::IsNegative() const { return *this < BalType(); }

std::weak_ordering BalType::operator<=>(const BalType& other) const {
    unsigned status = 0;
    const BID_UINT64 a = GetNumber(*this), b = GetNumber(other);
    if (bid64_quiet_less(a, b, &status)) return std::weak_ordering::less;
    if (bid64_quiet_equal(a, b, &status)) return std::weak_ordering::equivalent;
    // A decimal that is no number also ends here, being neither less nor equal.
    return std::weak_ordering::greater;
}

BalType BalCreate(BalType::Sign sign, std::int64_t whole, int cents) {
    return MakeAmount(sign, whole, cents, 2, 0);
}

BalType QntyCreate(BalType::Sign sign, std::int64_t whole, int fraction) {
    return MakeAmount(sign, whole, fraction, unitDecimals, BalType::quantity);
}

BalType BalAdd(const BalType& a, const BalType& b) {
    if (b.IsBlank()) return a;
    if (a.IsBlank()) return b;
    std::uint8_t form = (a.flags | b.flags) & (BalType::quantity | BalType::overflow);
    if (form & BalType::overflow) return {form, {}};
    unsigned status = 0;
    // Two percentages add up in percent, 20 % and 5 % to 25 %. With only one of them the sum is a
    // quantity: 10.00 and 20 % make 10.2.
    if (a.flags & b.flags & BalType::percentage) {
        form |= BalType::percentage;
        return MakeAmount(bid64_add(a.value.bits, b.value.bits, rounding, &status), form);
    }
    if ((a.flags | b.flags) & BalType::percentage) form |= BalType::quantity;
    return MakeAmount(bid64_add(GetNumber(a), GetNumber(b), rounding, &status), form);
}

BalType BalSubtract(const BalType& a, const BalType& b) { return BalAdd(a, BalNegate(b)); }

void BalAddPtr(BalType* sum, const BalType& added) { *sum = BalAdd(*sum, added); }

BalType BalNegate(const BalType& amount) {
    // Zero keeps its bits, as the decimal format would otherwise give it a minus sign.
    return {amount.flags, {amount.IsZero() ? amount.value.bits : bid64_negate(amount.value.bits)}};
}

BalType BalMultiply(const BalType& a, const BalType& b) {
    unsigned status = 0;
    return MakeProduct(bid64_mul(GetNumber(a), GetNumber(b), rounding, &status), a, b);
}

BalType BalDivide(const BalType& a, const BalType& b) {
    unsigned status = 0;
    // A divisor of zero, or a blank one, gives infinity or no number, and MakeAmount turns both
    // into an overflow.
    return MakeProduct(bid64_div(GetNumber(a), GetNumber(b), rounding, &status), a, b);
}

BalType BalRound(const BalType& amount, int decimals) {
    if (amount.flags & (BalType::blank | BalType::overflow)) return amount;
    unsigned status = 0;
    // MakeAmount brings the rounded number back to the decimals of its form: 1.25 to one decimal
    // is 1.3, kept as 1.30.
    return MakeAmount(
        bid64_quantize(amount.value.bits, MakeDecimal(1, -decimals), rounding, &status),
        amount.flags);
}

BalType BalScale(const BalType& amount, const BalType& factor, const BalType& divisor) {
    if (amount.flags & (BalType::blank | BalType::overflow)) return amount;
    if ((factor.flags | divisor.flags) & BalType::overflow) {
        return {static_cast<std::uint8_t>(amount.flags | BalType::overflow), {}};
    }
    unsigned status = 0;
    // The 128-bit product holds all digits of both factors, so nothing is lost before the
    // division. 10.00 * 2 / 3 gives 6.67, where dividing first and rounding to cents would give
    // 3.33 * 2 = 6.66.
    const BID_UINT128 product =
        bid128dd_mul(amount.value.bits, GetNumber(factor), rounding, &status);
    return MakeAmount(bid64qd_div(product, GetNumber(divisor), rounding, &status), amount.flags);
}

BalType BalAbs(const BalType& amount) { return amount.IsNegative() ? BalNegate(amount) : amount; }

double Bal2Double(const BalType& amount) {
    unsigned status = 0;
    return bid64_to_binary64(GetNumber(amount), BID_ROUNDING_TO_NEAREST, &status);
}

BalType Double2Bal(double number, std::uint8_t form) {
    // Sixteen digits make 1.005 the decimal that it stands for, before that is rounded to cents.
    unsigned status = 0;
    // An infinite number, or one that is none, comes out as an overflow.
    return MakeAmount(binary64_to_bid64(number, rounding, &status), form);
}

BalType Bal2Qnty(const BalType& amount) {
    return {static_cast<std::uint8_t>(amount.flags | BalType::quantity), amount.value};
}

BalType Qnty2Bal(const BalType& quantity) {
    if (quantity.flags & BalType::percentage) return quantity;
    const std::uint8_t form = quantity.flags & ~BalType::quantity;
    if (form & (BalType::blank | BalType::overflow)) return {form, {}};
    return MakeAmount(quantity.value.bits, form);
}

// Only the flags change: 20.00 becomes 20 %, which from then on counts as 0.2.
void Bal2Percent(BalType& amount) { amount.flags |= BalType::percentage | BalType::quantity; }

BalType BalAtRate(const BalType& amount, float rate) {
    if (amount.flags & (BalType::blank | BalType::overflow)) return amount;
    char text[32] = {};
    // Writes the shortest text that reads back as the same float, "1.1" rather than 1.10000002.
    // The last byte stays zero and ends the string for the library.
    std::to_chars(text, text + sizeof text - 1, rate);
    unsigned status = 0;
    const BID_UINT64 factor = bid64_from_string(text, rounding, &status);
    return MakeAmount(bid64_mul(amount.value.bits, factor, rounding, &status), amount.flags);
}

BalType InCentsIfExact(const BalType& price) {
    const bool isPlainQuantity = price.flags == BalType::quantity;
    // Rounding to cents must leave the value equal: 1.25000 becomes money, 1.23456 stays a
    // quantity.
    return isPlainQuantity && Qnty2Bal(price) == price ? Qnty2Bal(price) : price;
}

BalType InForeignCurrency(const BalType& price, float rate) {
    const bool isMoney = ValidateAmount(price) && !price.IsPercentage();
    if (rate <= 0 || rate == 1 || !isMoney || price.IsZero()) return price;
    // The rate counts as the short decimal number that people see.
    char text[32];
    double shown = rate;
    std::from_chars(text, std::to_chars(text, std::end(text), rate).ptr, shown);
    // At a rate of 1.1, a price of 11.00 becomes 10.00 as money and one of 10.00 the quantity
    // 9.09091.
    return InCentsIfExact(Double2Bal(Bal2Double(price) / shown, BalType::quantity));
}

int BalPickyCompare(const BalType& a, const BalType& b) {
    const std::weak_ordering order = a <=> b;
    if (order != 0) return order < 0 ? -1 : 1;
    // Only the sign has a meaning: 0.00 as money against a plain blank gives -32.
    return a.flags - b.flags;
}

bool ValidateAmount(const BalType& amount) {
    std::int64_t units;
    if (amount.flags & BalType::overflow) return false;
    return amount.IsBlank() || ToUnits(amount.value.bits, units);
}

// Six bytes, the lowest first: 44 bits of hundred-thousandths, or of cents for money, and above
// them whether the amount is negative, a quantity, a percentage and without a value. In an amount
// without a value the lowest byte holds the flags.
namespace {

constexpr int legacyBits = 44;
constexpr std::uint64_t legacyNegative = std::uint64_t{1} << legacyBits;
constexpr std::uint64_t legacyQuantity = legacyNegative << 1;
constexpr std::uint64_t legacyPercentage = legacyNegative << 2;
constexpr std::uint64_t legacyNoValue = legacyNegative << 3;

std::int64_t GetLegacyStep(std::uint8_t form) {
    // A cent is 1,000 units, so 12.34 is stored as 1234 steps.
    return form & (BalType::quantity | BalType::percentage) ? 1 : BalType::unitsPerWhole / 100;
}

}  // namespace

void BalType::SetFromLegacy6Bytes(const unsigned char* stored) {
    std::uint64_t bits = 0;
    for (int i = 5; i >= 0; --i) bits = bits << 8 | stored[i];
    if (bits & legacyNoValue) {
        *this = {stored[0], {}};
        return;
    }
    const std::uint8_t form =
        (bits & legacyQuantity ? quantity : 0) | (bits & legacyPercentage ? percentage : 0);
    // The largest money value has seventeen digits in units, but the last three are zeros, so the
    // decimal still holds it exactly.
    const std::int64_t units = (bits & (legacyNegative - 1)) * GetLegacyStep(form);
    *this = FromUnits(bits & legacyNegative ? -units : units, form);
}

bool BalType::GetLegacy6Bytes(unsigned char* stored) const {
    const std::int64_t steps = GetUnits() / GetLegacyStep(flags);
    std::uint64_t bits = steps < 0 ? -steps | legacyNegative : steps;
    // The limit is 175,921,860,444.15 for money and 175,921,860.44415 for the other forms.
    // `stored` isn't touched when the amount is beyond it. Blank and overflowed amounts have 0
    // units and pass.
    if ((steps < 0 ? -steps : steps) >= static_cast<std::int64_t>(legacyNegative)) return false;
    if (flags & (blank | overflow)) {
        bits = flags | legacyNoValue;
    } else {
        if (flags & quantity) bits |= legacyQuantity;
        if (flags & percentage) bits |= legacyPercentage;
    }
    for (int i = 0; i < 6; ++i) stored[i] = bits >> (8 * i);
    return true;
}
