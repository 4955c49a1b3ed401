// The fields that a customer has as a job: a further component of the customers' dictionary.
#pragma once

namespace JobField {
inline constexpr int component = 3;
enum : short { status = 1, type, description, start, projectedEnd, end, estimateTotal };
}  // namespace JobField

// Unless it is registered already.
void TEJRegisterComponent();
