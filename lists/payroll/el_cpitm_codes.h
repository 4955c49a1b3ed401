// The results by which the rules of payroll items refuse a change.
#pragma once

#include "platform/basekit/result.h"

namespace PayItemResult {
inline constexpr ResultCode noSuchEntry = Result::Code(0x80040742);
inline constexpr ResultCode expenseAccountMissing = Result::Code(0x80040947);
inline constexpr ResultCode liabilityAccountMissing = Result::Code(0x80040954);
inline constexpr ResultCode expenseAccountInUse = Result::Code(0x80041302);
inline constexpr ResultCode liabilityAccountInUse = Result::Code(0x80041303);
inline constexpr ResultCode accountsAreTheSame = Result::Code(0x80041304);
inline constexpr ResultCode stateMissing = Result::Code(0x80041306);
inline constexpr ResultCode localityMissing = Result::Code(0x80041307);
// An item's taxes differ from what the tax tables say. The last two were put right.
inline constexpr ResultCode taxIsMissing = Result::Code(0x80041308);
inline constexpr ResultCode taxIsTooMuch = Result::Code(0x80041309);
inline constexpr ResultCode taxWasAdded = Result::Code(0x8004130A);
inline constexpr ResultCode taxWasRemoved = Result::Code(0x8004130B);
inline constexpr ResultCode taxExists = Result::Code(0x8004130E);
inline constexpr ResultCode salesTaxAccount = Result::Code(0x8004130F);
inline constexpr ResultCode salesTaxAgency = Result::Code(0x80041310);
inline constexpr ResultCode agencyNotValid = Result::Code(0x80041311);
inline constexpr ResultCode foreignAccount = Result::Code(0x80041312);
}  // namespace PayItemResult
