#include "lists/units/el_cunit.h"

#include <algorithm>

#include "frame/empty_list.h"
#include "platform/entrymill/transactions.h"
#include "platform/rollbook/columns.h"

template struct ElementClass<CUnit>;
template class RefCountedRecord<UnitType>;
template class ListElement<CUnit, UnitType, UnitRow, GetUnitListPtr>;
template class SmallListElement<CUnit, UnitType, UnitRow, GetUnitListPtr>;
template class TreeElement<SmallListElement<CUnit, UnitType, UnitRow, GetUnitListPtr>>;

constinit const NamedIn<TargType> CUnit::inTarg{&TargType::GetUnit, &TargType::SetUnit};

namespace {

using OvEnumerations::EL_UNIT;
using Record = UnitType;
using Row = UnitRow;
using Engine = EngineColumns<Record>;

#define DEFAULT_UNIT(area, column)                                                              \
    JoinLines(COLUMN(defaults[area].unit, column).Names(EL_UNIT), MEMBER(defaults[area].marks)) \
        .Uncompared()

// clang-format off
constexpr auto layout = RecordLayout(
    COLUMN(name, "name"),
    COLUMN(abbreviation, "abbreviation"),
    COLUMN(unitType, "unit_type"),
    COLUMN(ratio, "ratio"),
    COLUMN(baseUnit, "base_unit_id").Names(EL_UNIT),
    DEFAULT_UNIT(UOM_AREA_NONE, "default_0_unit_id"),
    DEFAULT_UNIT(UOM_AREA_PURCHASE, "purchase_unit_id"),
    DEFAULT_UNIT(UOM_AREA_SALES, "sales_unit_id"),
    DEFAULT_UNIT(UOM_AREA_SHIPPING, "shipping_unit_id"),
    DEFAULT_UNIT(4, "default_4_unit_id"),
    DEFAULT_UNIT(5, "default_5_unit_id"),
    DEFAULT_UNIT(6, "default_6_unit_id"),
    Engine::Parent(EL_UNIT),
    Engine::SubLevel(),
    COLUMN(isSub, "in_set"),
    COLUMN(wasImported, "imported"),
    Engine::Deleted(),
    Engine::Hidden(),
    Engine::ToBeDeleted(),
    Engine::Created(),
    Engine::Modified(),
    MEMBER(unstoredAttributes),
    MEMBER(convUnits).State());
// clang-format on
#undef DEFAULT_UNIT

constinit const DataListInfo unitInfo(layout);

}  // namespace

UnitType::UnitType(FeatureType feature) : parent(FeatureOfOwned(feature)) {}

UnitType& UnitType::operator=(const UnitType& other) {
    unitInfo.Copy(this, &other, userFields);
    return *this;
}

bool UnitType::operator==(const UnitType& other) const {
    return unitInfo.AreEqual(this, &other) &&
           (subLevel != 0 || std::ranges::equal(defaults, other.defaults, {}, &DefaultUnit::unit,
                                                &DefaultUnit::unit));
}

void UnitType::Clear() {
    auto kept = std::move(convUnits);
    unitInfo.Clear(this);
    convUnits = std::move(kept);
}

constinit const SmallListInfo CUnit::info = [] {
    SmallListInfo values{};
    values.hiddenField = UnitForm::inactiveBox;
    values.menu = 151;
    values.dumpTag = "ClassObject";
    return values;
}();

short CUnit::GetUOMFeatureType() {
    const PrefsTag* preferences = PrefGetPrefHandleRef();
    return preferences ? static_cast<short>(preferences->GetUoMFeature()) : short{UOM_OFF};
}

bool CUnit::IsUOMFeatureAvailable() {
    const short feature = GetUOMFeatureType();
    return feature == UOM_SIMPLE || feature == UOM_ADVANCED;
}

bool CUnit::IsThereAnActiveElement() {
    CUnit unit;
    return EdListViewIter(GetUnitListPtr(), 0, withoutHidden, &unit).First();
}

PlaceOf<unsigned char> CUnit::FindPlaceOfIsSub() { return PLACE_OF(isSub); }

const char* CUnit::GetAbbv(char* buffer, NameModType) const {
    const char* text = Read(placeOfAbbv);
    return buffer ? std::strcpy(buffer, text) : text;
}

char* CUnit::GetQualifiedNameForAuditTrail(char* buffer) const {
    GetAbbv(buffer);
    return buffer;
}

ResultCode CUnit::CheckRatio(const BalType& ratio) {
    const bool isInRange =
        ValidateAmount(ratio) && ratio >= kUnitRatioLowerLimit && ratio <= kUnitRatioUpperLimit;
    return isInRange ? Result::ok : UnitResult::ratioOutOfRange;
}

ResultCode CUnit::SetRatio(BalType ratio, CBFunctor0 sender) {
    const bool isBase = IsNotNew() && !IsUnitSet() && GetParent().GetBaseRecNum() == GetRecNum();
    return WriteRatio(isBase ? kUnitRatioOneLimit : ratio, sender);
}

int CUnit::GetAreaUnit(UomUnitAreaType area) const {
    const int unit = IsUnitSet() ? Read(placeOfDefaults.At(area)).unit : 0;
    const bool needsOne = area == UOM_AREA_PURCHASE || area == UOM_AREA_SALES;
    return unit == 0 && needsOne ? GetBaseRecNum() : unit;
}

ResultCode CUnit::SetAreaUnit(UomUnitAreaType area, int unit, CBFunctor0 sender) {
    if (!Util::Ops::Verify(IsUnitSet(), "IsUnitSet()")) return UnitResult::notASet;
    return Write(placeOfDefaults.At(area), DefaultUnit{unit, {.changed = 1}}, sender);
}

ResultCode CUnit::SetAreaUnit(UomUnitAreaType area, const CUnit& unit, CBFunctor0 sender) {
    const ResultCode verdict = MustBeWritten(unit);
    return Result::Failed(verdict) ? verdict : SetAreaUnit(area, unit.GetRecNum(), sender);
}

ResultCode CUnit::DeleteAreaUnit(UomUnitAreaType area, CBFunctor0 sender) {
    if (!Util::Ops::Verify(IsUnitSet(), "IsUnitSet()")) return UnitResult::notASet;
    const auto place = placeOfDefaults.At(area);
    return Write(place, DefaultUnit{Read(place).unit, {.deleted = 1, .changed = 1}}, sender);
}

bool CUnit::SetupOrvaAdd(char* text, short, std::int64_t set, EdListAddNewMiscData*) {
    return SmallList::SetupOrvaAdd(*this, info, text, sizeof(UnitFields::name) - 1,
                                   ListData::Pointer<CAbstractEdListElement>(set));
}

ResultCode CUnit::Validate(FormWinTag* form, void*) {
    const ResultCode result = SetDataBeforeValidate();
    ResultCode refusal = TreeList::CheckParentIsActive(*this);
    CUnit namesake;
    if (!Result::Failed(refusal)) refusal = TreeList::CheckPlace(*this, tree, namesake);
    if (Result::Failed(refusal)) return refusal;
    if (namesake.IsNotValid()) return result;
    return IsNew() ? ELCheckDuplicateOrPendingDelete(this, &namesake, form)
                   : ListResult::nameExists;
}

// The default units that were deleted leave the file with this write.
void CUnit::WriteExtraData() {
    Record* record = Writable();
    if (!record) return;
    for (DefaultUnit& slot : record->defaults) {
        if (slot.marks.deleted) {
            slot.unit = 0;
            SetDirty(userFieldsDirty, rowDataDirty);
        }
        slot.marks = {};
    }
}

bool CUnit::GetErrorStringForResult(ResultCode code, char* text, Util::TString& helpAnchor,
                                    short& focusObject) {
    constexpr int unitTexts = 10500, listIsBusy = 39;
    if (code != UnitResult::listIsBusy) {
        return TreeElement::GetErrorStringForResult(code, text, helpAnchor, focusObject);
    }
    GetIndStringC(GetOVListsInstance(), unitTexts, listIsBusy, text);
    return true;
}

CAttributeContainer& CUnit::GetAttributeContainer() const {
    Record* record = const_cast<CUnit*>(this)->Writable();
    return record ? record->unstoredAttributes : CAbstractEdListElement::GetAttributeContainer();
}

void CUnit::DumpFields(ElementDump& dump) const { dump.Tag("IsImported", GetWasImported()); }

std::int64_t UnitProc(EdListTag* list, short view, EdProcMsgType message, std::int64_t lData1,
                      std::int64_t lData2, std::int64_t lData3) {
    return WindowlessListProcedure<CUnit>({list, view, message, lData1, lData2, lData3});
}

constinit const ListDescription unitList{
    .type = EL_UNIT,
    .name = "Units",
    .table = "units",
    .id = 65,
    .rowSize = sizeof(UnitRow),
    .nameLength = 31,
    .records = 50,
    .layout = &unitInfo,
    .orders = {.view = UnitCompare, .name = UnitNameCompare, .qualified = QualifiedUnitNameCompare},
    .procedure = UnitProc,
};
