#include "platform/wageworks/employee_data.h"

#include "platform/basekit/text.h"

const HRHistLeaveType* FindLatestLeave(const std::vector<HRHistLeaveType>& history) {
    const HRHistLeaveType* latest = nullptr;
    for (const HRHistLeaveType& leave : history) {
        if (!latest || Util::CompareStrings(leave.orderingKey, latest->orderingKey,
                                            Util::LetterCase::ignore) >= 0) {
            latest = &leave;
        }
    }
    return latest;
}

void InitEmpDataAfterRead(EmpType* payroll) {
    if (payroll->timeCardState != EmpType::timeCardsUnknown) {
        payroll->timeCardEmployee = payroll->timeCardState == EmpType::usesTimeCards;
    }
}
