#include "lists/memorized/el_cmrpt.h"

#include <map>

#include "frame/refused_setters.h"
#include "lists/memorized/el_mrpt_groups.h"
#include "lists/memorized/memorized_list.h"
#include "platform/reportmill/report_definitions.h"
#include "platform/rollbook/columns.h"
#include "platform/rollbook/list_locks.h"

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
    .elementLabel = 45,
    .dumpTag = "MemorizedReportObject",
    .adding = SmallListInfo::asksBefore,
    .showsDataToApprovers = false,
    .helpFlags = 0,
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
        reinterpret_cast<Row*>(GetRowToChange())->isShare = isShare != 0;
    }
    return result;
}

ResultCode CMemRpt::Validate(FormWinTag* form, void*) {
    CMemRpt namesake(featurePlain);
    ResultCode result = SetDataBeforeValidate();
    if (!Result::Failed(result)) result = TreeList::CheckParentIsActive(*this);
    if (!Result::Failed(result)) result = TreeList::CheckPlace(*this, tree, namesake);
    if (Result::Failed(result)) return result;
    if (!GroupRules<CMemRpt>::MayBeSaved(*this)) return Result::fail;
    return namesake.IsValid() ? ELCheckDuplicateOrPendingDelete(this, &namesake, form)
                              : SmallList::AskToSave(*this, nullptr);
}

bool CMemRpt::SetupOrvaAdd(char*, short, std::int64_t, EdListAddNewMiscData* extra) {
    const ApproveDataEdListElement question{ApproveDataEdListElement::addFromField, this};
    if (question.ApproveAll().Failed()) return false;
    if (const auto* report = extra ? dynamic_cast<const CMemRpt*>(extra->m_element) : nullptr) {
        return TakenOrTold(*this, {SetName(report->GetName()), SetSize(report->GetSize()),
                                   SetMemRptRecNum(report->GetMemRptRecNum())});
    }
    return true;
}

void CMemRpt::DumpFields(ElementDump& dump) const {
    dump.Tag("IsGroup", GetIsGroup())
        .Tag("MemRptRecNum", GetMemRptRecNum())
        .Tag("DiskSize", GetSize());
}

void CMemRpt::ElementWritten(bool, void*) { BeepIfShown(GetList()); }

bool CMemRpt::Delete() {
    const bool isShared = AnyElement<CMemRpt>(0, [this](const CMemRpt& other) {
        return other != *this && other.GetMemRptRecNum() == GetMemRptRecNum();
    });
    return (isShared || Succeeded(RptMemDeleteRec(GetMemRptRecNum()))) &&
           MemorizedElement::Delete();
}

struct CMemRpt::Verification {
    std::map<int, std::string> toDelete;  // by record number, each with its problem
};

void CMemRpt::InitRebuildRecord() {
    if (MemRptELType* record = Writable()) record->isGroup = HasChildren();
}

ResultCode CMemRpt::VerifyStart(unsigned char fix) {
    m_verification = std::make_shared<Verification>();
    return MemorizedElement::VerifyStart(fix);
}

bool CMemRpt::VerifyData(unsigned char*, unsigned char fix, std::uint64_t, UList<VerifyIfcType>*) {
    if (GetIsGroup()) return true;
    const ReportBlobState state = VerifyMemReportBlobData(GetMemRptRecNum(), GetSize());
    if (state == blobSound) return true;
    Util::TString problem;
    if (state == blobUnreadable) {
        problem.Format("Unexpected failure on record %d\n", GetRecNum());
    } else {
        problem.Format(
            "Memorized Report recnum %d (%s) %s. recnum %d -- This memorized report must be "
            "deleted.",
            GetRecNum(), GetName(),
            state == blobMissing ? "could not find formatting data"
                                 : "contains corrupted formatting data",
            static_cast<int>(GetMemRptRecNum()));
    }
    // One that has no definition yet isn't damaged so that it has to go.
    if (fix && m_verification && state != blobUnreadable && GetMemRptRecNum() != 0) {
        m_verification->toDelete.emplace(GetRecNum(), problem.c_str());
        return true;
    }
    ProblemCheckpoint().Record(problem.c_str());
    return false;
}

void CMemRpt::VerifyStop() {
    MemorizedElement::VerifyStop();
    if (!m_verification) return;
    m_problemsAtStop = static_cast<int>(m_verification->toDelete.size());
    for (const auto& [recNum, text] : m_verification->toDelete) {
        const std::string number = std::to_string(recNum);
        ProblemCheckpoint problem;
        problem.Record(text);
        CMemRpt damaged(recNum, featurePlain);
        const ElementWriteLock lock(damaged);
        if (!damaged.ReadFromDisk()) {
            Util::Ops::Log(Util::Ops::error,
                           "Failed to read Memorized report recnum " + number + ".");
            continue;
        }
        if (!damaged.DeleteElement()) {
            problem.Record(LastFailure());
            continue;
        }
        problem.ProblemFixed();
        --m_problemsAtStop;
        Util::Ops::Log(Util::Ops::error, "Memorized report recnum " + number + " was deleted.");
    }
    CleanUpMaps();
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
    .startUp = StartAddingReportGroups,
    .shutDown = StopAddingReportGroups,
};
