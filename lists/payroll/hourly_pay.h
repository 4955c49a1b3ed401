// Hourly pay that follows from a regular rate: overtime is paid at a multiple of it, sick time and
// vacation at the rate itself. In an employee's earnings it is that of the nearest regular row
// above; time off without one follows the first below.
#pragma once

#include "lists/payroll/el_cpitm.h"
#include "platform/wageworks/employee_data.h"

namespace HourlyPay {

using Rows = std::vector<CEmpPayItem>;

bool IsRegular(const CEmpPayItem& row);
bool IsOvertime(const CEmpPayItem& row);

// -1 without one.
int FindRegularAbove(const Rows& rows, int row);
// The regular row whose rate this one follows, or -1.
int FindFollowed(const Rows& rows, int row);
// What the row is paid by that regular one; blank when that has no rate, or is -1.
BalType GetRate(const Rows& rows, int regular, int row);

// The overtime rows from `first` up to the next regular one follow that regular row. Answers the
// last one that has changed, or -1.
int FollowInOvertime(Rows& rows, int regular, int first);
// Sick time and vacation follow until somebody enters another rate than the regular one, which was
// `former` before. An empty rate is none, but an entered 0 is one.
void FollowInTimeOff(Rows& rows, int regular, const BalType& former);
// The rows of an overtime item whose multiplier has changed.
void FollowMultiplier(Rows& rows, const CCPayItem& overtime);

}  // namespace HourlyPay
