#include "lists/payroll/el_cworkerscompcode.h"

#include "lists/payroll/payroll_use.h"
#include "platform/rollbook/list_locks.h"
#include "platform/rollbook/sub_table.h"
#include "platform/toolbench/date_bounds.h"

template class RefCountedRecord<WorkersCompCodeType>;
template class ListElement<CWorkersCompCode, WorkersCompCodeType, WorkersCompCodeRow,
                           GetWorkersCompCodeListPtr>;
template class WindowlessElement<CWorkersCompCode, WorkersCompCodeType, WorkersCompCodeRow,
                                 GetWorkersCompCodeListPtr>;
template struct ElementClass<CWorkersCompCode>;

namespace {

using namespace WorkersCompResult;
using Record = WorkersCompCodeType;
using Row = WorkersCompCodeRow;
using Engine = EngineColumns<Record>;

// clang-format off
constexpr SubTable history("workers_comp_rates", "code_id",
    SUB_COLUMN(EffectiveRate, effectiveDate, "effective"),
    SUB_COLUMN(EffectiveRate, rate, "rate"));

constexpr auto layout = RecordLayout(
    COLUMN(name, "name"),
    COLUMN(description, "description"),
    Engine::Usual(),
    SUB_ROWS(rates, history),
    MEMBER(currentRateDate).Through(MEMBER(nextRateDate)).Uncompared(),
    MEMBER(currentRate).Through(MEMBER(ratesDate)).Uncompared());
// clang-format on

constexpr char exemptName[] = "Exempt";

// Of the edit forms.
enum Object : short { codeField = 110, rateField = 160, dateField = 170 };

constexpr ListResultText results[] = {
    {newInReviewCopy, Strings::moreRefusals, 1821, 0, reviewCopyHelp},
    {inReviewCopy, Strings::moreRefusals, 1821, 0, reviewCopyHelp},
    {ListResult::nameExists, Strings::refusals, 81, codeField},
    {rateMissing, Strings::payrollRefusals, 451, rateField},
    {dateMissing, Strings::payrollRefusals, 452, dateField},
    {rateNegative, Strings::payrollRefusals, 447, rateField},
};

constexpr PayrollUse use = {.neededWarning = 459,
                            .employeeWarning = 444,
                            .transactions = {.hideMessage = 15171,
                                             .hideAction = 60,
                                             .inactiveMessage = 15170,
                                             .inactiveAction = 61,
                                             .help = "HAP_LIST_WORKERS_COMP_CODE_USED_IN_TRANS"},
                            .hideHelp = "HAP_LIST_HIDE_INACTIVE_WORKERS_COMP_CODES"};

}  // namespace

constinit const DataListInfo workersCompCodeInfo(layout);

bool CWorkersCompCode::IsExemptCode() const { return std::string_view(GetName()) == exemptName; }

ResultCode CWorkersCompCode::GetExemptCode(CWorkersCompCode& exempt) {
    EdListTag* list = GetWorkersCompCodeListPtr();
    const auto find = [&] {
        exempt.SetRecNum(EdListStringToItem(list, exemptName, 0, searchExact));
        return exempt.IsValid() && exempt.IsExemptCode();
    };
    if (find()) return Result::ok;
    const BlockingListLock lock(list);
    // Another user may have made it meanwhile.
    if (lock && find()) return Result::ok;
    CWorkersCompCode made(0, featurePlain);
    made.SetName(exemptName);
    made.SetRateAndEffectiveDate(LowDate, {});
    made.SetRateAndEffectiveDate(GetSystemDate(), {});
    const bool isSaved = lock && !Result::Failed(made.Save());
    exempt.SetRecNum(isSaved ? made.GetRecNum() : 0);
    return isSaved ? Result::ok : Result::fail;
}

ResultCode CWorkersCompCode::SetDataBeforeValidate() {
    TrimLeadingSpaces(this);
    return Result::ok;
}

bool CWorkersCompCode::GetErrorStringForResult(ResultCode code, char* text,
                                               Util::TString& helpAnchor, short& focusObject) {
    return WindowlessElement::GetErrorStringForResult(code, text, helpAnchor, focusObject) ||
           FindResultText(results, code, text, helpAnchor, focusObject);
}

bool CWorkersCompCode::InUse(unsigned char showMessages) {
    return IsUsedInPayroll(*this, use, IsExemptCode(), showMessages);
}

void CWorkersCompCode::DumpData(const char* file) {
    ElementDump("WorkersCompCodeObject")
        .Tag("Name", GetName())
        .Tag("Description", GetDescription())
        .Tag("RecNum", GetRecNum())
        .State(*this)
        .AppendTo(file);
}

std::int64_t WorkersCompCodeProc(EdListTag* list, short view, EdProcMsgType message,
                                 std::int64_t lData1, std::int64_t lData2, std::int64_t lData3) {
    return WindowlessListProcedure<CWorkersCompCode>({list, view, message, lData1, lData2, lData3});
}

constinit const ListDescription workersCompCodeList{
    .type = OvEnumerations::EL_WORKERS_COMP_CODE,
    .name = "WorkersCompCodes",
    .table = "workers_comp_codes",
    .id = 55,
    .rowSize = sizeof(WorkersCompCodeRow),
    .nameLength = 13,
    .records = 10,
    .layout = &workersCompCodeInfo,
    .orders = {.view = WorkersCompCodeCompare, .qualified = WorkersCompCodeCompare},
    .procedure = WorkersCompCodeProc,
};
