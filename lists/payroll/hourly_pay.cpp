/*
 * Works out what overtime and time off are paid from the regular rows among an employee's
 * earnings. FindFollowed decides which regular row counts and GetRate what it yields; the Follow
 * functions write such rates into the rows they are given. Saving them is up to the caller.
 */
#include "lists/payroll/hourly_pay.h"

#include <algorithm>

namespace {

CCPayItem ItemOf(const CEmpPayItem& row) { return CCPayItem(row.payItem, featurePlain); }

bool IsHourly(const CCPayItem& item) {
    return item.IsValid() && item.GetPayItemType() == PAYITEM_HOURLY_WAGE;
}

}  // namespace

bool HourlyPay::IsRegular(const CEmpPayItem& row) {
    const CCPayItem item = ItemOf(row);
    return IsHourly(item) && item.PayItemIsRegular();
}

bool HourlyPay::IsOvertime(const CEmpPayItem& row) {
    const CCPayItem item = ItemOf(row);
    return IsHourly(item) && item.PayItemIsOvertime();
}

int HourlyPay::FindRegularAbove(const Rows& rows, int row) {
    // Steps up before testing, so the row itself is never its own answer, and running out of rows
    // leaves -1.
    while (--row >= 0 && !IsRegular(rows[row])) {
    }
    return row;
}

int HourlyPay::FindFollowed(const Rows& rows, int row) {
    const CCPayItem item = ItemOf(rows[row]);
    if (!IsHourly(item) || item.PayItemIsRegular()) return -1;
    const int above = FindRegularAbove(rows, row);
    // Overtime looks only upwards. Time off goes on to the first regular row of all, which must be
    // below, as none is above.
    if (above >= 0 || item.PayItemIsOvertime()) return above;
    const auto first = std::ranges::find_if(rows, IsRegular);
    return first == rows.end() ? -1 : static_cast<int>(first - rows.begin());
}

BalType HourlyPay::GetRate(const Rows& rows, int regular, int row) {
    const BalType rate = regular < 0 ? BalType() : rows[regular].amount;
    if (rate.IsBlank() || rate.IsNeverSet()) return {};
    // With a regular rate of 20 and a multiplier of 1.5, overtime gets 30 and time off 20.
    return IsOvertime(rows[row]) ? BalMultiply(rate, ItemOf(rows[row]).GetOTMultiplier()) : rate;
}

int HourlyPay::FollowInOvertime(Rows& rows, int regular, int first) {
    int changed = -1;
    // `first` must lie below the regular row, or the loop ends at once.
    for (int row = first; row < std::ssize(rows) && !IsRegular(rows[row]); ++row) {
        if (!IsOvertime(rows[row])) continue;
        const BalType rate = GetRate(rows, regular, row);
        if (rate == rows[row].amount) continue;
        // A blank rate is written as well: overtime loses its amount when the regular row has
        // none.
        rows[row].amount = rate;
        changed = row;
    }
    return changed;
}

void HourlyPay::FollowInTimeOff(Rows& rows, int regular, const BalType& former) {
    for (int row = 0; row < std::ssize(rows); ++row) {
        if (IsOvertime(rows[row]) || FindFollowed(rows, row) != regular) continue;
        BalType& rate = rows[row].amount;
        // If the regular rate goes from 20 to 22, rows with 20 or nothing get 22, and a row with
        // 18 stays. A blank `former` matches no entered rate.
        if (rate.IsBlank() || (rate == former && !former.IsBlank())) rate = rows[regular].amount;
    }
}

void HourlyPay::FollowMultiplier(Rows& rows, const CCPayItem& overtime) {
    for (int row = 0; row < std::ssize(rows); ++row) {
        if (rows[row].payItem != overtime.GetRecNum()) continue;
        // Without a regular rate, what somebody has entered stays.
        const BalType rate = GetRate(rows, FindRegularAbove(rows, row), row);
        if (rate.IsNonZero()) rows[row].amount = rate;
    }
}
