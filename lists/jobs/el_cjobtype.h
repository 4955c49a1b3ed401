// Job types: the kinds of work by which jobs are grouped, such as repairs or new buildings. Their
// window and their form are the application's.
#pragma once

#include "frame/windowless_list.h"
#include "lists/jobs/job_type_list.h"

struct JobTypeType {
    char name[32] = {};
    std::uint8_t deleted = 0;
    std::uint8_t hidden = 0;
    std::uint8_t toBeDeleted = 0;
    std::int32_t timeStamp = 0;
    std::int32_t modTimeStamp = 0;
    std::int32_t transactionCount = 0;
};

struct JobTypeRow {
    EdListItemHdrTag header;
    char name[32];
};

class CJobType : public WindowlessElement<CJobType, JobTypeType, JobTypeRow, GetJobTypeListPtr> {
  public:
    using WindowlessElement::WindowlessElement;
    static constexpr char holderCheck[] = "m_pJobType != 0";
};

extern template class RefCountedRecord<JobTypeType>;
extern template class ListElement<CJobType, JobTypeType, JobTypeRow, GetJobTypeListPtr>;
extern template class WindowlessElement<CJobType, JobTypeType, JobTypeRow, GetJobTypeListPtr>;
