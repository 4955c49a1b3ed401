// Amounts that are kept with another sign than people know from the form.
#pragma once

// Goes with the flags of CElComponent::GetString when a list shows the field: the amount then has
// the form's sign. Reports ask without it, and get the amount as it is kept.
inline constexpr long dictAsInForm = 1L << 32;
