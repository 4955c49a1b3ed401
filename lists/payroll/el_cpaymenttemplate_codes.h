// The results by which the rules of payment templates refuse a change.
#pragma once

#include "platform/basekit/result.h"

namespace PaymentTemplateResult {
inline constexpr ResultCode dateNotLegal = Result::Code(0x8004080F);
inline constexpr ResultCode notAVendor = Result::Code(0x8004096F);
inline constexpr ResultCode rulesTemplateMissing = Result::Code(0x80041380);
inline constexpr ResultCode frequencyMissing = Result::Code(0x80041381);
inline constexpr ResultCode scheduleNumMissing = Result::Code(0x80041382);
inline constexpr ResultCode nameMissing = Result::Code(0x80041383);
// A template that the user has defined names something of the rules.
inline constexpr ResultCode hasRulesTemplate = Result::Code(0x80041384);
inline constexpr ResultCode hasRulesFrequency = Result::Code(0x80041385);
inline constexpr ResultCode hasRulesSubmitMethod = Result::Code(0x80041386);
inline constexpr ResultCode typeMissing = Result::Code(0x80041387);
inline constexpr ResultCode rulesTemplateTaken = Result::Code(0x80041388);
inline constexpr ResultCode rulesTemplateUnknown = Result::Code(0x80041389);
inline constexpr ResultCode rulesFrequencyUnknown = Result::Code(0x8004138A);
inline constexpr ResultCode rulesSubmitMethodUnknown = Result::Code(0x8004138B);
// The user's frequency can't take the place of that of the rules.
inline constexpr ResultCode overrideMissing = Result::Code(0x8004138C);
inline constexpr ResultCode overrideTooRare = Result::Code(0x8004138E);
inline constexpr ResultCode overrideTooManyDays = Result::Code(0x8004138F);
inline constexpr ResultCode overrideNotAllowed = Result::Code(0x80041391);
// It would become another template than the one that its payroll items need.
inline constexpr ResultCode paysItems = Result::Code(0x8004139F);
}  // namespace PaymentTemplateResult
