/*
 * Writes an amount into a failure message, testing for blank and overflow before it divides the
 * units by those of one whole.
 */
#include "tests/printing.h"

#include <iomanip>
#include <limits>
#include <ostream>

#include "platform/basekit/baltype.h"

void PrintTo(const BalType& amount, std::ostream* out) {
    if (amount.IsBlank()) {
        *out << "blank";
    } else if (!ValidateAmount(amount)) {
        *out << "overflow";
    } else {
        *out << std::setprecision(std::numeric_limits<double>::digits10)
             << static_cast<double>(amount.GetUnits()) / BalType::unitsPerWhole;
        if (amount.IsPercentage()) *out << '%';
    }
}
