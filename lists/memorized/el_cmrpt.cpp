#include "lists/memorized/el_cmrpt.h"

#include "frame/empty_list.h"
#include "platform/rollbook/columns.h"

template class RefCountedRecord<MemRptELType>;
template class ListElement<CMemRpt, MemRptELType, MemRptRow, GetMemRptListPtr>;
template class SmallListElement<CMemRpt, MemRptELType, MemRptRow, GetMemRptListPtr>;
template class TreeElement<SmallListElement<CMemRpt, MemRptELType, MemRptRow, GetMemRptListPtr>>;

namespace {

using Record = MemRptELType;
using Row = MemRptRow;
using Engine = EngineColumns<Record>;

// clang-format off
constexpr auto layout = RecordLayout(
    COLUMN(name, "name"),
    COLUMN(diskSize, "definition_size"),
    COLUMN(memRptRecNum, "definition_id"),
    Engine::DelCount(),
    Engine::Created(),
    Engine::PackedFlags(
        Engine::Deleted(),
        Engine::Hidden(),
        Engine::SubLevel(),
        COLUMN(isGroup, "is_group").InRowBits(Row::bits, 1),
        Engine::ToBeDeleted()),
    Engine::Modified(),
    Engine::Parent(OvEnumerations::EL_MEMRPT),
    Engine::MayEnd(),
    COLUMN(isShare, "shared").InRowBits(Row::bits, 2));
// clang-format on

constinit const DataListInfo memRptInfo(layout);

constexpr ListResultText results[] = {
    {ListResult::nameExists, Strings::moreRefusals, 927, MemRptForm::nameField},
};

}  // namespace

constinit const SmallListInfo CMemRpt::info{
    .form = 15500,
    .nameField = MemRptForm::nameField,
    .hiddenField = 0,
    .shift = {},
    .listTitle = 13,
    .newTitle = 86,
    .editTitle = 87,
    .columnTitles = {},
    .width = 0,
    .columnFields = {6, 0, 0, 7},
    .menu = 124,
    .listWindow = 15018,
    .filterChoices = 0,
    .dictionary = 16,
    .component = 7,
    .elementLabel = 2,
    .dumpTag = "MemorizedReportObject",
    .adding = SmallListInfo::asksBefore,
    .showsDataToApprovers = false,
    .results = results,
};

const DataListInfo* GetMemRptDataListInfo() { return &memRptInfo; }

CMemRpt::CMemRpt(int recNum, EDLConfirm* confirm, FeatureType feature)
    : MemorizedElement(recNum, confirm, feature) {
    // The base has taken it for a number that no record has.
    if (recNum == unstoredGroup) SetRecNum(recNum);
}

bool CMemRpt::SpecialSetup() {
    return GetRecNum() == unstoredGroup || MemorizedElement::SpecialSetup();
}

unsigned char CMemRpt::GetIsGroup() const {
    return GetRecNum() == unstoredGroup || Read(PLACE_OF(isGroup));
}

ResultCode CMemRpt::SetIsGroup(unsigned char isGroup) {
    return Write(PLACE_OF(isGroup), isGroup != 0);
}

unsigned char CMemRpt::GetIsShare() const { return Read(PLACE_OF(isShare)); }

ResultCode CMemRpt::SetIsShare(unsigned char isShare) {
    const ResultCode result = Write(PLACE_OF(isShare).With(FieldPlace::unlocked), isShare != 0);
    if (!Result::Failed(result) && IsNotNew()) {
        reinterpret_cast<Row*>(GetList()->GetRow(GetRecNum()))->isShare = isShare != 0;
    }
    return result;
}

ResultCode CMemRpt::Validate(FormWinTag* form, void*) {
    CMemRpt namesake(featurePlain);
    ResultCode result = SetDataBeforeValidate();
    if (!Result::Failed(result)) result = TreeList::CheckParentIsActive(*this);
    if (!Result::Failed(result)) result = TreeList::CheckPlace(*this, tree, namesake);
    if (Result::Failed(result)) return result;
    return namesake.IsValid() ? ELCheckDuplicateOrPendingDelete(this, &namesake, form)
                              : SmallList::AskToSave(*this, nullptr);
}

bool CMemRpt::SetupOrvaAdd(char*, short, std::int64_t, EdListAddNewMiscData* extra) {
    const ApproveDataEdListElement question{ApproveDataEdListElement::addFromField, this};
    if (question.ApproveAll().Failed()) return false;
    if (const auto* report = extra ? dynamic_cast<const CMemRpt*>(extra->m_element) : nullptr) {
        SetName(report->GetName());
        SetSize(report->GetSize());
        SetMemRptRecNum(report->GetMemRptRecNum());
    }
    return true;
}

void CMemRpt::DumpFields(ElementDump& dump) const {
    dump.Tag("IsGroup", GetIsGroup())
        .Tag("MemRptRecNum", GetMemRptRecNum())
        .Tag("DiskSize", GetSize());
}

std::int64_t MemRptProc(EdListTag* list, short view, EdProcMsgType message, std::int64_t lData1,
                        std::int64_t lData2, std::int64_t lData3) {
    return WindowlessListProcedure<CMemRpt>({list, view, message, lData1, lData2, lData3});
}

constinit const ListDescription memRptList{
    .type = OvEnumerations::EL_MEMRPT,
    .name = "MemorizedReports",
    .table = "memorized_reports",
    .id = 12,
    .rowSize = sizeof(MemRptRow),
    .nameLength = 79,
    .records = 35,
    .layout = &memRptInfo,
    .orders = {.view = MemRptCompare,
               .name = MemRptNameCompare,
               .qualified = QualifiedMemRptCompare},
    .procedure = MemRptProc,
};
