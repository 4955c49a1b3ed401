// The logos of banks, which the application fetches with what a bank says of itself.
#pragma once

#include <cstdint>

#include "platform/formsmith/look.h"
#include "platform/frontdesk/main_window.h"

// To be shown on that colour. Null for a bank without one.
const Bitmap* GetBankBitmap(std::uint32_t bankId, TeskColor background);
// Until the company file is closed.
void SetBankBitmap(std::uint32_t bankId, const Bitmap& logo);
