// Where the amounts of a payroll item appear on the employee's W-2 form. The numbers are those of
// the tax tables.
#pragma once

#include <cstdint>

enum W2TrackingTypeType : std::int32_t { W2_NONE = 0, W2_COMPENSATION = 1 };
