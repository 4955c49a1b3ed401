// What the definition of an attribute answers.
#pragma once

#include "platform/basekit/result.h"

namespace AttributeDefResult {
// No failure: the flags were as they were asked to be.
inline constexpr ResultCode unchanged = 1;
inline constexpr ResultCode notWritten = Result::Code(0x80040505);
inline constexpr ResultCode nameTooLong = Result::Code(0x80041A0A);
inline constexpr ResultCode alreadySaved = Result::Code(0x80041A0F);
inline constexpr ResultCode ownerHasName = Result::Code(0x80041A13);
inline constexpr ResultCode publicNameExists = Result::Code(0x80041A14);
inline constexpr ResultCode notFound = Result::Code(0x80041A17);
inline constexpr ResultCode nameIsMarkedForDelete = Result::Code(0x80041A19);
inline constexpr ResultCode listAccessNotAllowed = Result::Code(0x80041A1B);
inline constexpr ResultCode txnAccessNotAllowed = Result::Code(0x80041A1C);
inline constexpr ResultCode flagNotForCustField = Result::Code(0x80041A1E);
inline constexpr ResultCode publicNeedsCustFieldOwner = Result::Code(0x80041A1F);
}  // namespace AttributeDefResult

// What the value of a custom field is refused with. A field's own code is the first of its kind
// plus the field's number: names have 30 fields, items 15.
namespace CustomFieldResult {
inline constexpr ResultCode valueTooLong = Result::Code(0x80041A1D);
inline constexpr ResultCode firstInvalidOfName = Result::Code(0x80043900);
inline constexpr ResultCode firstInvalidOfItem = Result::Code(0x8004391E);
inline constexpr ResultCode firstRequiredOfName = Result::Code(0x8004392D);
inline constexpr ResultCode firstRequiredOfItem = Result::Code(0x8004394B);
}  // namespace CustomFieldResult
