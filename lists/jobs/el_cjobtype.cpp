#include "lists/jobs/el_cjobtype.h"

#include "platform/rollbook/columns.h"
#include "platform/toolbench/list_orders.h"

template class RefCountedRecord<JobTypeType>;
template class ListElement<CJobType, JobTypeType, JobTypeRow, GetJobTypeListPtr>;
template class WindowlessElement<CJobType, JobTypeType, JobTypeRow, GetJobTypeListPtr>;
template struct ElementClass<CJobType>;

namespace {

using Record = JobTypeType;
using Row = JobTypeRow;
using Engine = EngineColumns<Record>;

// clang-format off
constexpr auto layout = RecordLayout(
    COLUMN(name, "name"),
    Engine::Deleted(), Engine::Hidden(), Engine::ToBeDeleted(), Engine::Created(), Engine::Modified());
// clang-format on

constinit const DataListInfo jobTypeInfo(layout);

std::int64_t JobTypeProc(EdListTag* list, short view, EdProcMsgType message, std::int64_t lData1,
                         std::int64_t lData2, std::int64_t lData3) {
    constexpr short title = 14;
    return WindowlessListProcedure<CJobType>(title, {list, view, message, lData1, lData2, lData3});
}

}  // namespace

constinit const ListDescription jobTypeList{
    .type = OvEnumerations::EL_JOB_TYPE,
    .name = "JobTypes",
    .table = "job_types",
    .id = 13,
    .rowSize = sizeof(JobTypeRow),
    .nameLength = 31,
    .records = 15,
    .layout = &jobTypeInfo,
    .orders = {.view = CompareByName, .name = CompareByName, .qualified = CompareByName},
    .procedure = JobTypeProc,
};
