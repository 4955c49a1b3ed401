#include "lists/jobs/job_fields.h"

#include "lists/jobs/el_cjobtype.h"
#include "lists/names/el_cname.h"
#include "lists/names/el_name_fields.h"

namespace {

class JobComponent final : public CElComponent {
    using Record = NameFields;
    using Row = NameListTag;

  public:
    JobComponent()
        : CElComponent(NameDictionary::customers, JobField::component, JobField::estimateTotal,
                       GetOVWinInstance(), GetNameListPtr(), 3) {}

    bool InitEntries() override {
        using namespace JobField;
        constexpr short statuses = 1555;  // a pick list
        return Declare({
            {.field = status,
             .type = dictShort,
             .at = DICT_RECORD(jobStatus),
             .presentation = presentNamedValue,
             .pickList = statuses,
             .label = "Job Status"},
            {.field = type,
             .type = dictElement,
             .at = DICT_MEMBER(jobType).Computed(),
             .label = "Job Type"},
            {.field = description,
             .type = dictText,
             .at = DICT_MEMBER(jobDescription),
             .width = sizeof(Record::jobDescription) - 1,
             .label = "Job Description"},
            {.field = start, .type = dictDate, .at = DICT_MEMBER(jobStart), .label = "Start Date"},
            {.field = projectedEnd,
             .type = dictDate,
             .at = DICT_MEMBER(jobProjectedEnd),
             .label = "Projected End"},
            {.field = end, .type = dictDate, .at = DICT_MEMBER(jobEnd), .label = "End Date"},
            {.field = estimateTotal,
             .type = dictAmount,
             .at = DICT_MEMBER(estimateTotal),
             .label = "Estimate Total"},
        });
    }

    // The types of jobs have no dictionary through which the engine would find them.
    using CElComponent::GetString;
    void GetString(short field, long flags, DictDefFormatType format, int recNum,
                   Bucket* bucket) override {
        if (field != JobField::type) return;
        const CName job(recNum, featurePlain);
        AppendElement(job.GetJobType().GetList(), job.GetJobType().GetRecNum(), flags, format,
                      bucket);
    }
};

}  // namespace

void TEJRegisterComponent() {
    if (ComponentIsRegistered(NameDictionary::customers, JobField::component)) return;
    ElDictRegisterComponent(new JobComponent);
}
