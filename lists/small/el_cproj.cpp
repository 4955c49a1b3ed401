/*
 * Describes how classes are stored, now and in older files, and decides when a class counts as
 * used. The current layout names columns, while GetOldLayout picks one of two field tables by file
 * version; all of them fill the same ClassType. InUse searches transactions, employees, trips and
 * other lists in turn and stops at the first hit. projList hands layout, sort orders and procedure
 * to the list engine as one description.
 */
#include "lists/small/el_cproj.h"

#include "platform/entrymill/transactions.h"
#include "platform/extrapack/trip_query.h"
#include "platform/queryforge/columns.h"
#include "platform/rollbook/columns.h"
#include "platform/rollbook/list_references.h"
#include "platform/wageworks/payroll.h"
#include "platform/wageworks/payroll_employee.h"

template struct ElementClass<CClass>;
// The header declares these instances as extern template, so files that include it don't build
// them and link to the ones made here. Dropping one leaves its symbols unresolved.
template class RefCountedRecord<ClassType>;
template class ListElement<CClass, ClassType, ClassRow, GetProjListPtr>;
template class SmallListElement<CClass, ClassType, ClassRow, GetProjListPtr>;
template class TreeElement<SmallListElement<CClass, ClassType, ClassRow, GetProjListPtr>>;

constinit const NamedIn<TargType> CClass::inTarg{&TargType::GetClass, &TargType::SetClass};

namespace {

using Record = ClassType;
using Row = ClassRow;
using Engine = EngineColumns<Record>;
using Field = OVDataDict;

// clang-format off
constexpr auto layout = RecordLayout(
    COLUMN(name, "name"),
    Engine::Parent(OvEnumerations::EL_CLASS),
    Engine::PackedFlags(
        Engine::SubLevel(),
        Engine::Deleted(),
        Engine::Hidden(),
        COLUMN(wasImported, "imported"),
        Engine::ToBeDeleted()),
    Engine::DelCount(),
    Engine::Created(),
    Engine::Modified(),
    NeverStored(MEMBER(isSub), MEMBER(reserved), MEMBER(reservedToo)));
// clang-format on

// Of files from version 7 on, and of those before.
constexpr Field oldFields[] = {
    {Field::text, 32, offsetof(ClassType, name)},
    {Field::element, OvEnumerations::EL_CLASS, offsetof(ClassType, parent)},
    {Field::beginFlags},
    {Field::bits, 4, offsetof(ClassType, subLevel)},
    {Field::flag, 1, offsetof(ClassType, deleted)},
    {Field::flag, 1, offsetof(ClassType, hidden)},
    {Field::flag, 1, offsetof(ClassType, wasImported)},
    {Field::endFlags},
    {Field::text, 1, offsetof(ClassType, delCount)},
    {},
};
// Between beginFlags and endFlags stand just the 4 bits of subLevel, so these records hold no
// values for deleted, hidden or wasImported.
constexpr Field oldestFields[] = {
    {Field::text, 32, offsetof(ClassType, name)},
    {Field::element, OvEnumerations::EL_CLASS, offsetof(ClassType, parent)},
    {Field::beginFlags},
    {Field::bits, 4, offsetof(ClassType, subLevel)},
    {Field::endFlags},
    {Field::text, 1, offsetof(ClassType, delCount)},
    {},
};
// Both tables give offsets into the whole ClassType, hence the same size for both, however few
// fields a table lists.
constexpr DataListInfo oldLayout(oldFields, sizeof(ClassType)),
    oldestLayout(oldestFields, sizeof(ClassType));

std::string GetUseByEmployee() {
    constexpr int usedByEmployee = 523, withoutPayroll = 524;
    std::string message = Text(Strings::payroll, usedByEmployee);
    if (!PayrollIsIntegrated()) message += " " + Text(Strings::payroll, withoutPayroll);
    return message;
}

// Serves twice: as the warning for transactions in use below, and directly in InUse for trips and
// other lists.
constexpr short inUse = 132;
constexpr TransactionUse use = {
    .column = QueryColumn::lineClass, .memorizedWarning = 224, .transactionWarning = inUse};

}  // namespace

constinit const DataListInfo classInfo(layout);

// Version 6 gives oldestLayout, version 7 gives oldLayout. The reference stays valid, as both
// objects are static.
const DataListInfo& CClass::GetOldLayout(int version) {
    return version < 7 ? oldestLayout : oldLayout;
}

std::vector<FormBinding> CClass::GetBindings() {
    return {{ClassForm::nameField, ListNameBinder()},
            {ClassForm::isSubBox, IsSubProjectBinder()},
            {ClassForm::parentField, ParentBinder()},
            {ClassForm::inactiveBox, IsHiddenBinder()}};
}

// Each check returns as soon as it finds a use, so later ones add no second warning. With
// showMessages at 0 the answer is the same, without the warnings.
bool CClass::InUse(unsigned char showMessages) {
    if (IsUsedInTransactions(*this, use, showMessages)) return true;
    if (OVPClassUsedInEmployee(*this)) {
        if (showMessages) OVWarnMsgO(GetUseByEmployee().c_str());
        return true;
    }
    if (!CTripQuery::IsInUse(*this) && !IsNamedInLists(*this)) return false;
    if (showMessages) OVWarnMsgO(inUse);
    return true;
}

bool CClass::Merge(CAbstractEdListElement& target) {
    constexpr int movingTransactions = 42;
    return MergeInto(target, movingTransactions);
}

unsigned char CClass::GetWasImported() const { return Read(PLACE_OF(wasImported)); }

ResultCode CClass::SetWasImported(unsigned char imported) {
    return Write(PLACE_OF(wasImported), imported);
}

// Looks for a first element with hidden ones left out, so it needn't count the list. An empty list
// and one with nothing but hidden classes both give false.
bool CClass::IsThereAnActiveElement() {
    CClass element(featurePlain);
    return EdListViewIter(GetProjListPtr(), 0, withoutHidden, &element).First();
}

void CClass::DumpFields(ElementDump& dump) const { dump.Tag("IsImported", GetWasImported()); }

// The name length of 31 leaves one byte of the 32 in ClassRow::name for the terminator.
constinit const ListDescription projList{
    .type = OvEnumerations::EL_CLASS,
    .name = "Classes",
    .table = "classes",
    .id = 4,
    .rowSize = sizeof(ClassRow),
    .nameLength = 31,
    .records = 200,
    .layout = &classInfo,
    .orders = {.view = ProjViewCompare, .name = ProjCompare, .qualified = QualifiedProjCompare},
    .procedure = ClassProc,
};
