#include "platform/wageworks/employee_data.h"

#include "platform/basekit/text.h"

using namespace OvEnumerations;

void EmpType::ForEachReference(const std::function<void(EdListTypeType, std::int32_t&)>& step) {
    step(EL_CLASS, empClass);
    step(EL_WORKERS_COMP_CODE, workersCompCode);
    step(EL_PAY_SCHEDULE, paySchedule);
    const auto walk = [&](auto& items) {
        for (auto& item : items) step(EL_PAYITEM, item.payItem);
        std::erase_if(items, [](const auto& item) { return item.payItem == 0; });
    };
    walk(earnings);
    walk(customItems);
    walk(localItems);
}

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
