// The results by which the rules of item sites refuse a change.
#pragma once

#include "platform/basekit/result.h"

namespace ItemSiteResult {
using Result::Code;
inline constexpr ResultCode noDefaultSite = Code(0x80040812);
inline constexpr ResultCode reorderPointNotBelowMax = Code(0x80040C27);
inline constexpr ResultCode maxNotAboveReorderPoint = Code(0x80040C28);
inline constexpr ResultCode negativeQuantity = Code(0x80041149);
// Also for a default bin that lies in another site.
inline constexpr ResultCode invalidSite = Code(0x80041410);
inline constexpr ResultCode invalidItem = Code(0x80041411);
inline constexpr ResultCode notSaved = Code(0x80041412);
}  // namespace ItemSiteResult
