/*
 * Keeps a list of two levels and guards the ties between a set and its units: each unit lies below
 * its set, and the set names its base unit and its default units by record number. Setters change
 * the record in memory, Validate refuses an edit that would break those ties, and WriteExtraData
 * and WriteAdditionalElementData finish the record and save the units when a set is written. For
 * damaged files, InitRebuildRecord and VerifyStart put records back under the right set, using
 * what sets, items and transaction lines still name. VerifyData relies on those places when it
 * checks a set's base unit and defaults. The constants at the start and the end describe the
 * record and the list to the engine.
 */
#include "lists/units/el_cunit.h"

#include <algorithm>
#include <array>

#include "frame/refused_setters.h"
#include "lists/items/el_citem.h"
#include "lists/units/unit_texts.h"
#include "lists/units/uomeditset.h"
#include "platform/entrymill/transactions.h"
#include "platform/hostframe/modes.h"
#include "platform/queryforge/columns.h"
#include "platform/rollbook/columns.h"
#include "platform/rollbook/list_cache.h"
#include "platform/rollbook/list_locks.h"
#include "platform/rollbook/list_references.h"
#include "platform/rollbook/lost_places.h"
#include "platform/rollbook/refusals.h"
#include "platform/toolbench/dqe_wrapper.h"

template struct ElementClass<CUnit>;
// The header declares this and the next three as extern templates, so other files count on finding
// them instantiated here.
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

// The unit and its marks are stored together, one pair for an area. Uncompared keeps them out of
// the layout's comparison, so UnitType's operator== has to compare the units itself.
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
    MEMBER(convUnits).State(),
    NeverStored(MEMBER(reserved), MEMBER(reservedToo)));
// clang-format on
#undef DEFAULT_UNIT

constinit const DataListInfo unitInfo(layout);

// Screens put some units in brackets, and find them by what stands there. The name of a unit that
// is no longer offered ends with a number in brackets.
bool HasNewIllegalCharacter(const CUnit& unit) {
    if (!unit.GetIsSubUnit() || unit.GetIsHidden()) return false;
    // Only a text that differs from the stored one is checked, so a unit that already has such a
    // character in its name can still be saved with other changes. A new unit is compared with an
    // empty text.
    const auto* stored = unit.IsNew() ? nullptr : static_cast<const CUnit*>(unit.GetStoredData());
    const auto isNew = [](const char* text, const char* old) {
        return HasIllegalUnitCharacter(text) && std::string_view(text) != old;
    };
    return isNew(unit.GetName(), stored ? stored->GetName() : "") ||
           isNew(unit.GetAbbv(), stored ? stored->GetAbbv() : "");
}

// The set of which it is the base unit or a default one; 0 if there is none.
int FindSetNaming(const CUnit& unit) {
    // The walk ends when the callback returns true. A set that names itself is passed over, since
    // it can't be its own whole.
    int found = 0;
    AnyNaming<CUnit>(unit, [&](const CUnit& set) {
        if (set.IsUnitSet() && set != unit) found = set.GetRecNum();
        return found != 0;
    });
    return found;
}

// The set that names the lost unit, or that of an item which was counted in it; 0 for a lost set.
int FindSetOfLost(const CUnit& unit) {
    int found = FindSetNaming(unit);
    if (found != 0) return found;
    // Takes the item's set only if that is another record than the lost one and is in the list.
    const auto takeSetOf = [&](const CItem& item) {
        const int set = item.GetUnitSet().GetRecNum();
        if (set != unit.GetRecNum() && EdListHasElement(unit.GetList(), set)) found = set;
    };
    // An item made of others names a unit for each line. The unit belongs to the set of the item
    // on that line, not to the set of the whole.
    AnyNaming<CItem>(unit, [&](const CItem& whole) {
        for (short line = 0; line < whole.GetSubCount() && found == 0; ++line) {
            if (whole.GetSubUnit(line) == unit) takeSetOf(whole.GetSubItem(line));
        }
        return found != 0;
    });
    // The last resort is a transaction line, memorized ones included, that was counted in the
    // unit. The query runs only if neither a set nor an item has given an answer, and a query that
    // fails counts as finding nothing.
    DQEWrapper lines;
    lines.SetSelect(QueryColumn::lineItem);
    lines.SetStatement(QueryColumn::lineUnit, DQE::equal, unit.GetRecNum());
    lines.SetTrans(DQE::withMemorized);
    if (found != 0 || lines.DoQuery().Failed()) return found;
    for (bool more = lines.First(); more && found == 0; more = lines.Next()) {
        takeSetOf(CItem(lines.GetInteger(0), featurePlain));
    }
    return found;
}

// The base unit counts 1, and needs no ratio to tell so.
bool CanBeBaseUnit(const CUnit& unit, const CUnit& set) {
    // A missing ratio is accepted only for the unit that the set already names; for another one
    // nobody knows what it holds. A ratio of 12 rules out even the named unit.
    const BalType ratio = unit.GetRatio();
    const bool isBase = unit.GetRecNum() == set.GetBaseRecNum();
    return ratio == kUnitRatioOneLimit || (isBase && ratio.IsNeverSet());
}

}  // namespace

UnitType::UnitType(FeatureType feature) : parent(FeatureOfOwned(feature)) {}

UnitType& UnitType::operator=(const UnitType& other) {
    unitInfo.Copy(this, &other, userFields);
    return *this;
}

bool UnitType::operator==(const UnitType& other) const {
    // Only the unit numbers of the defaults count, not their marks: choosing unit 7 where unit 7
    // stood leaves the records equal. Below the top level the defaults are ignored.
    return unitInfo.AreEqual(this, &other) &&
           (subLevel != 0 || std::ranges::equal(defaults, other.defaults, {}, &DefaultUnit::unit,
                                                &DefaultUnit::unit));
}

void UnitType::Clear() {
    // The list of units is moved aside and put back, so that clearing the layout's members can't
    // drop units with changes that are still to be saved.
    auto kept = std::move(convUnits);
    unitInfo.Clear(this);
    convUnits = std::move(kept);
}

// The lambda runs at compile time, as constinit demands. Members that it doesn't name keep what
// `SmallListInfo{}` gives them.
constinit const SmallListInfo CUnit::info = [] {
    SmallListInfo values{};
    values.nameField = UnitForm::setNameField;
    values.hiddenField = UnitForm::inactiveBox;
    values.listTitle = 31;
    values.columnTitles[0] = 152;
    values.columnTitles[1] = 153;
    values.width = 120;
    std::ranges::copy(std::to_array<short>({1, 57, 3, 7}), values.columnFields);
    values.menu = 151;
    values.listWindow = 15060;
    values.filterChoices = 3021;
    values.helpFlags = EdListHelpInfo::hasLevels | EdListHelpInfo::usual;
    values.dictionary = 33;
    values.component = 18;
    values.elementLabel = 183;
    values.dumpTag = "ClassObject";
    return values;
}();

// Without preferences the feature counts as off.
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
    // View 0 has sets as well as units, so a single active set is enough.
    return EdListViewIter(GetUnitListPtr(), 0, withoutHidden, &unit).First();
}

PlaceOf<unsigned char> CUnit::FindPlaceOfIsSub() { return PLACE_OF(isSub); }

const char* CUnit::GetAbbv(char* buffer, NameModType) const {
    // The buffer must have room for the whole abbreviation and its closing null; no length is
    // checked here.
    const char* text = Read(placeOfAbbv);
    return buffer ? std::strcpy(buffer, text) : text;
}

char* CUnit::GetQualifiedNameForAuditTrail(char* buffer) const {
    // The audit trail gets the abbreviation, not the name of the set and the unit.
    GetAbbv(buffer);
    return buffer;
}

ResultCode CUnit::CheckRatio(const BalType& ratio) {
    // Both limits are themselves allowed. The amount is validated first, so an invalid one is
    // never compared with them.
    const bool isInRange =
        ValidateAmount(ratio) && ratio >= kUnitRatioLowerLimit && ratio <= kUnitRatioUpperLimit;
    return isInRange ? Result::ok : UnitResult::ratioOutOfRange;
}

ResultCode CUnit::SetRatio(BalType ratio, CBFunctor0 sender) {
    if (!MayChange()) return ListResult::noWriteLock;
    // A new unit has no record that a set could name, so it can't be the base unit yet. For the
    // base unit another ratio isn't refused but replaced: given 12, it gets 1.
    const bool isBase = IsNotNew() && !IsUnitSet() && GetParent().GetBaseRecNum() == GetRecNum();
    return WriteRatio(isBase ? kUnitRatioOneLimit : ratio, sender);
}

// Mends in three steps whose order matters. This record first returns to its set if it is a lost
// unit, then the units below it go to the sets that name them, and last a base unit is picked from
// those that lie here.
void CUnit::InitRebuildRecord() {
    if (IsNew()) return;
    const CUnit set(FindSetOfLost(*this), featurePlain);
    // The set may have lost its place. What has parts is a set itself.
    if (set.IsValid() && !HasChildren() && EdListReturnTo(GetList(), set.GetRecNum(), 0) &&
        AllTaken({SetParent(set), SetSubLevel(1)})) {
        // The number may be wrong, and this unit may never have been there.
        bool isNeeded = true;
        // This unit becomes the base unit if the set names it as such, or if the set has neither a
        // base unit nor other units. Once TakeBaseUnit has succeeded, the set has its base unit,
        // and this record's inactive flag stays as it is.
        const int base = set.GetBaseRecNum();
        if (base == GetRecNum() || (base == 0 && !set.HasChildren())) {
            FailSaveOnRefusal({SetRatio(kUnitRatioOneLimit)});
            isNeeded = !CUnit(set.GetRecNum(), featurePlain).TakeBaseUnit();
        }
        // How much another unit holds is for people to say, in the form of the set. That has only
        // active ones.
        if (isNeeded) FailSaveOnRefusal({SetIsHidden(set.GetIsHidden())});
    }
    // It may never have been there either, but for the damaged place of a unit.
    for (const int unit : GetList()->GetCache()->GetChildren(GetRecNum())) {
        // Only sets are asked here, not items or transaction lines as for this record itself.
        const int its = FindSetNaming(CUnit(unit, featurePlain));
        if (its != 0) EdListReturnTo(GetList(), unit, its);
    }
    if (const int base = FindBaseUnit()) FailSaveOnRefusal({SetBaseRecNum(base)});
}

int CUnit::FindLostWhole() const { return FindSetOfLost(*this); }

// Prefers the base unit that the set names and falls back on the first of its units that can be
// one. If the set names unit 5, whose ratio is 12, and unit 6 has a ratio of 1, then 5 is struck
// out and 6 is the answer. The result is 0 if none will do.
int CUnit::FindBaseUnit() const {
    std::vector<int> units = GetList()->GetCache()->GetChildren(GetRecNum());
    std::erase_if(units,
                  [&](int unit) { return !CanBeBaseUnit(CUnit(unit, featurePlain), *this); });
    if (units.empty()) return 0;
    const bool hasOne = std::ranges::find(units, GetBaseRecNum()) != units.end();
    return hasOne ? GetBaseRecNum() : units.front();
}

bool CUnit::TakeBaseUnit() {
    const int base = FindBaseUnit();
    // The lock is held until the function returns, so it covers both the change and the write. If
    // there is no base unit to take, or the lock, the change or the write fails, the answer is
    // false.
    const ElementWriteLock lock(*this);
    return base != 0 && lock && AllTaken({SetBaseRecNum(base)}) && WriteToDisk();
}

// Units don't change their set, so a base unit that lies in another one has come there by damage.
// So has a unit that lies in none, and a set that lies in one; their levels tell.
ResultCode CUnit::VerifyStart(unsigned char fix) {
    // Records are moved only when mending is wanted. Numbers start at 1, since 0 stands for no
    // element, and gaps are skipped.
    for (int recNum = 1; fix && recNum <= GetList()->GetFileCount(); ++recNum) {
        if (!EdListHasElement(GetList(), recNum)) continue;
        const CUnit unit(recNum, featurePlain), base(unit.GetBaseRecNum(), featurePlain);
        // Say set 3 names unit 7 as its base, but 7 lies in set 4, whose base unit is 6. Then 7
        // has strayed from 3. If 4 names 7 as its base too, the unit stays where it is.
        const bool isAway = unit.IsUnitSet() && base.VerifyRecNum() && CanBeBaseUnit(base, unit) &&
                            base.GetParent().IsValid() && base.GetParent() != unit &&
                            base.GetParent().GetBaseRecNum() != base.GetRecNum();
        // A set that has a unit of its own which can be the base needs nothing back from another
        // set.
        if (isAway && unit.FindBaseUnit() == 0) EdListReturnTo(GetList(), base.GetRecNum(), recNum);
        if (unit.GetParent().IsValid()) {
            // A unit whose level is damaged has a ratio still, or is the base unit.
            const bool isSet = unit.IsUnitSet() && !unit.GetIsSubUnit() &&
                               unit.GetRatio().IsNeverSet() &&
                               unit.GetParent().GetBaseRecNum() != recNum;
            // All four signs have to agree before a record goes to the top, because a unit that is
            // taken for a set would leave its own set.
            if (isSet) EdListReturnTo(GetList(), recNum, 0);
        } else if (!unit.HasChildren() && (!unit.IsUnitSet() || !unit.GetRatio().IsNeverSet())) {
            // A set at the top has level 0 and no ratio, so a record that breaks either rule and
            // has nothing below it is taken for a lost unit. It stays where it is if nothing tells
            // its set.
            if (const int set = FindSetOfLost(unit)) EdListReturnTo(GetList(), recNum, set);
        }
    }
    return TreeElement::VerifyStart(fix);
}

bool CUnit::VerifyData(unsigned char* fixed, unsigned char fix, std::uint64_t size,
                       UList<VerifyIfcType>* clients) {
    // Without its place it can't be told which units are whose.
    if (!TreeElement::VerifyData(fixed, fix, size, clients)) return false;
    if (!IsUnitSet() || GetDeleted()) return true;
    // Kept in a variable so that the defaults are checked even when a problem with the base unit
    // remains.
    const bool hasBase = VerifyBaseUnit(fix);
    return VerifyDefaults(fix) && hasBase;
}

bool CUnit::VerifyBaseUnit(bool fix) {
    constexpr int noBaseUnit = 344;
    // A set without units may have no base unit, but one with units must. A base unit that is
    // named must lie in this set and be able to count 1.
    if (GetBaseRecNum() == 0 ? !HasChildren() : FindBaseUnit() == GetBaseRecNum()) return true;
    ProblemCheckpoint problem;
    problem.LogProblem(noBaseUnit, GetRecNum(), GetBaseRecNum());
    problem.Record(*this);
    // What a set without units names belongs to another one, or couldn't be returned because
    // somebody else is editing it.
    if (fix && !HasChildren() && MultiUserMode()) {
        problem.Record(Refuse(Refusal::needsFileAlone).GetMessage());
        return false;
    }
    // A set with units takes one of them as its base; an empty one forgets the number it names. If
    // none of the units can be the base, the problem is logged as not fixable.
    const bool isMended =
        fix && (HasChildren() ? TakeBaseUnit() : AllTaken({SetBaseRecNum(0)}) && WriteToDisk());
    if (isMended) problem.ProblemFixed();
    if (fix && !isMended) problem.ProblemNotFixable();
    return isMended;
}

bool CUnit::VerifyDefaults(bool fix) {
    constexpr int defaultOfOthers = 345;
    const std::vector<int> units = GetList()->GetCache()->GetChildren(GetRecNum());
    bool areSound = true;
    for (int area = 0; area < unitAreas; ++area) {
        const int unit = Read(placeOfDefaults.At(area)).unit;
        // No default is in order, and so is any unit that lies in this set, whether active or not.
        if (unit == 0 || std::ranges::find(units, unit) != units.end()) continue;
        ProblemCheckpoint problem;
        problem.LogProblem(defaultOfOthers, GetRecNum(), unit);
        problem.Record(*this);
        // As for the base unit.
        const bool mustWait = fix && MultiUserMode();
        if (mustWait) problem.Record(Refuse(Refusal::needsFileAlone).GetMessage());
        // Emptying the slot is enough, because GetAreaUnit answers with the base unit for
        // purchases and sales when they have no default.
        const bool isMended =
            fix && !mustWait && AllTaken({SetAreaUnit(UomUnitAreaType{area}, 0)}) && WriteToDisk();
        if (isMended) problem.ProblemFixed();
        // One problem that remains makes the whole answer false, but the other areas are still
        // checked and mended.
        areSound = areSound && isMended;
    }
    return areSound;
}

// With base unit 5 and no defaults, sales gives 5 while shipping gives 0, which callers must be
// ready for. The slots are read only in a set.
int CUnit::GetAreaUnit(UomUnitAreaType area) const {
    const int unit = IsUnitSet() ? Read(placeOfDefaults.At(area)).unit : 0;
    const bool needsOne = area == UOM_AREA_PURCHASE || area == UOM_AREA_SALES;
    return unit == 0 && needsOne ? GetBaseRecNum() : unit;
}

ResultCode CUnit::SetAreaUnit(UomUnitAreaType area, int unit, CBFunctor0 sender) {
    if (!MayChange()) return ListResult::noWriteLock;
    if (!Util::Ops::Verify(IsUnitSet(), "IsUnitSet()")) return UnitResult::notASet;
    // The whole slot is replaced, its marks included, so a default that was deleted and then
    // chosen again before the set is written isn't removed by WriteExtraData.
    return Write(placeOfDefaults.At(area), DefaultUnit{unit, {.changed = 1}}, sender);
}

ResultCode CUnit::SetAreaUnit(UomUnitAreaType area, const CUnit& unit, CBFunctor0 sender) {
    if (!MayChange()) return ListResult::noWriteLock;
    // The set names its default by record number, so the unit has to be written before the set can
    // name it.
    const ResultCode verdict = MustBeWritten(unit);
    return Result::Failed(verdict) ? verdict : SetAreaUnit(area, unit.GetRecNum(), sender);
}

ResultCode CUnit::DeleteAreaUnit(UomUnitAreaType area, CBFunctor0 sender) {
    if (!MayChange()) return ListResult::noWriteLock;
    if (!Util::Ops::Verify(IsUnitSet(), "IsUnitSet()")) return UnitResult::notASet;
    const auto place = placeOfDefaults.At(area);
    // Nothing can name one that a rollback has taken away.
    const int unit = Read(place).unit;
    // The number stays beside the deleted mark until WriteExtraData puts 0 in its place. A unit
    // that is no longer in the list is dropped from the slot at once.
    const int named = CUnit(unit, featurePlain).VerifyRecNum() ? unit : 0;
    return Write(place, DefaultUnit{named, {.deleted = 1, .changed = 1}}, sender);
}

bool CUnit::SetupOrvaAdd(char* text, short, std::int64_t set, EdListAddNewMiscData*) {
    return SmallList::SetupOrvaAdd(*this, info, text, longestName,
                                   ListData::Pointer<CAbstractEdListElement>(set));
}

// Units don't change their set, and a set names its own. What a damaged file has is the verifier's
// business.
bool CUnit::IsMixedWithOtherSet() const {
    const CUnit stored(GetRecNum(), featurePlain);
    // What damage has moved may return: a unit, which has a ratio, to its set, and a set to the
    // top.
    const bool hasMoved = IsNotNew() && stored.GetParent() != GetParent();
    // A unit with a ratio of 12 below set 3 is in its place, so moving it to set 4 is refused. It
    // may be moved if it lies at the top, or below a record that has a ratio and so is a unit
    // itself.
    const bool isStray =
        !stored.GetRatio().IsNeverSet() &&
        (stored.GetParent().IsNotValid() || !stored.GetParent().GetRatio().IsNeverSet());
    if (hasMoved && !isStray && (GetParent().IsValid() || !stored.IsUnitSet())) return true;
    const auto isOfOther = [&](int recNum, int before) {
        const CUnit unit(recNum, featurePlain);
        // A number that was stored before is let through even if it belongs to another set;
        // otherwise a set with old damage couldn't be saved at all. Numbers of units that don't
        // exist are let through too.
        return recNum != 0 && recNum != before && unit.VerifyRecNum() &&
               (unit.GetParent().IsNotValid() || unit.GetParent() != *this);
    };
    // Only a changed base unit is checked. FindBaseUnit returns it only if it lies in this set and
    // can count 1.
    const bool hasOtherBase = IsUnitSet() && GetBaseRecNum() != stored.GetBaseRecNum();
    if (hasOtherBase && FindBaseUnit() != GetBaseRecNum()) return true;
    for (int area = 0; area < unitAreas; ++area) {
        const auto place = placeOfDefaults.At(area);
        const DefaultUnit chosen = Read(place);
        // A default marked as deleted will be 0 in the file, so it doesn't matter whose unit it
        // is.
        if (!chosen.marks.deleted && isOfOther(chosen.unit, stored.Read(place).unit)) return true;
    }
    return false;
}

ResultCode CUnit::Validate(FormWinTag* form, void* editState) {
    // This result is returned only if nothing below refuses the element.
    const ResultCode result = SetDataBeforeValidate();
    // The units of an inactive set stay as they are, and are still edited with it.
    ResultCode refusal = m_isSavedBySet ? Result::ok : TreeList::CheckParentIsActive(*this);
    CUnit namesake;
    if (!Result::Failed(refusal)) refusal = TreeList::CheckPlace(*this, tree, namesake);
    if (Result::Failed(refusal)) return refusal;
    // Units may exchange their names, so the set compares those when it has saved them all.
    if (namesake.IsValid() && !m_isSavedBySet) {
        // For a new element the name may be held by one that is waiting to be deleted, which is
        // handled apart. An existing element is simply refused.
        return IsNew() ? ELCheckDuplicateOrPendingDelete(this, &namesake, form)
                       : ListResult::nameExists;
    }
    // A form puts another unit in its place.
    const CUnit stored(GetRecNum(), featurePlain);
    // If a unit of 12 became one of 24, a line for 10 of them would turn from 120 base units into
    // 240. A ratio that was never set may still be entered. The search for uses comes last, so it
    // runs only when the ratio has really changed.
    if (IsNotNew() && !stored.GetRatio().IsNeverSet() && GetRatio() != stored.GetRatio() &&
        InUse(false)) {
        Succeeded({Result::fail,
                   "The unit is in use, and what was counted in it would change. Add another unit "
                   "that holds as much as you need."});
        return Result::fail;
    }
    if (IsMixedWithOtherSet()) {
        Succeeded({Result::fail, "A unit stays in its set, and a set uses its own units."});
        return Result::fail;
    }
    // Without a form and its editor only the characters are left to check. With them, the editor
    // checks the fields of the whole set.
    if (!form || !editState) {
        if (!HasNewIllegalCharacter(*this)) return result;
        Succeeded({Result::fail, UnitText(EditorText::illegalCharacters)});
        return Result::fail;
    }

    auto* editor = static_cast<UOMEditSet*>(editState);
    // An unexpected preference is only logged. Which fields are checked depends on the form that
    // is open.
    switch (GetUOMFeatureType()) {
        case UOM_ADVANCED:
        case UOM_SIMPLE:
            break;
        case UOM_OFF:
            Util::Ops::Log(Util::Ops::hardError, "UOM_OFF UOM Feature type not valid here.");
            break;
        default:
            Util::Ops::Log(Util::Ops::hardError, "Unknown UOM Feature type.");
    }
    // The preference may have changed since the form was opened.
    const bool isValid = form->id == UOMEditSet::advancedForm ? editor->ValidateAdvancedFields(form)
                                                              : editor->ValidateSimpleFields(form);
    return isValid ? result : Result::fail;
}

// What the editor has changed in the units reaches the file in the transaction of their set.
bool CUnit::WriteAdditionalElementData(bool, void* editState) {
    // There is nothing to save without an editor, or when the editor belongs to another element
    // than this one. If the units can't be saved, false is returned for the set's write as well.
    auto* editor = static_cast<UOMEditSet*>(editState);
    return !editor || editor->GetUnitSet() != this || editor->SaveChildren();
}

// The default units that were deleted leave the file with this write.
void CUnit::WriteExtraData() {
    Record* record = Writable();
    if (!record) return;
    for (DefaultUnit& slot : record->defaults) {
        if (slot.marks.deleted) {
            slot.unit = 0;
            // Marked as changed so that the emptied slot is written along with the rest.
            SetDirty(userFieldsDirty, rowDataDirty);
        }
        // The marks tell only what has happened since the last write, so they are cleared in every
        // slot, not just the deleted ones.
        slot.marks = {};
    }
}

bool CUnit::GetErrorStringForResult(ResultCode code, char* text, Util::TString& helpAnchor,
                                    short& focusObject) {
    // If a failure has been recorded, the general code is passed on instead, so that the text can
    // come from that failure.
    if (code != UnitResult::listIsBusy || !LastFailure().empty()) {
        // That it was another user is only a guess, for when the file hasn't said what is wrong.
        const ResultCode known = code == UnitResult::listIsBusy ? ListResult::fail : code;
        return TreeElement::GetErrorStringForResult(known, text, helpAnchor, focusObject);
    }
    GetIndStringC(GetOVListsInstance(), WizardText::list, WizardText::saveFailed, text);
    return true;
}

CAttributeContainer& CUnit::GetAttributeContainer() const {
    // The attributes live in the record, which is reached here as for a change. If there is no
    // writable record, the container of the base class serves.
    Record* record = const_cast<CUnit*>(this)->Writable();
    return record ? record->unstoredAttributes : CAbstractEdListElement::GetAttributeContainer();
}

void CUnit::DumpFields(ElementDump& dump) const { dump.Tag("IsImported", GetWasImported()); }

// Asks about transaction lines first, then items, and for a set finally about each of its units.
// Lines name units and not sets, so the first question is skipped for a set.
bool CUnit::InUse(unsigned char showMessages) {
    enum Warning : short {
        inTransactions = 1697,
        inMemorized = 1698,
        setOfItem = 1699,
        unitOfComponent = 1700,
        hasUsedUnit = 1701,
    };
    const auto isUsed = [&](const OVMessage& why) {
        if (showMessages) OVWarnMsgO(why);
        return true;
    };
    if (IsNew()) return false;
    const TransactionUse use{.column = QueryColumn::lineUnit,
                             .memorizedWarning = inMemorized,
                             .transactionWarning = inTransactions};
    if (!IsUnitSet() && IsUsedInTransactions(*this, use, showMessages)) return true;

    std::vector<int> items;
    const Util::Status status = GetNaming(*GetItemListPtr(), *this, items);
    // If the items can't be read, the element counts as used, so that a caller doesn't change it
    // on a guess.
    if (status.Failed()) return isUsed(status.GetMessage().c_str());
    if (!items.empty()) return isUsed(IsUnitSet() ? setOfItem : unitOfComponent);
    if (!IsUnitSet()) return false;
    // The units are asked without messages, and the set then gives a single one of its own. The
    // recursion ends there, since a unit returns before this line.
    return AnyPart(*this, [](CUnit& unit) { return unit.InUse(false); }) && isUsed(hasUsedUnit);
}

void CUnit::SetPopMenuState(SetMenuStateTag* state, short) {
    if (state->m_skip) return;
    const bool isPopup = state->m_context == SetMenuStateTag::editPopup;
    const bool isOwn = isPopup || state->m_menuId == info.menu;
    if (isOwn || state->m_menuId == MenuGetEditOffset()) {
        // The list's own menu is passed by its handle; for the application's edit menu null is
        // passed.
        const HMENU menu = isOwn ? state->m_menu : nullptr;
        // Editing and using need a chosen element. The commands below work on the list as a whole
        // and are enabled even without one.
        if (IsValid()) {
            GlueEnableMenuItem(menu, menuEdit);
            GlueEnableMenuItem(menu, menuUse);
            if (isPopup) GlueEnableMenuItem(menu, menuUseFromPopup);
        }
        for (const int command :
             {int{menuNew}, int{menuSetListing}, int{menuUnitListing}, int{menuItemsByUnit}}) {
            GlueEnableMenuItem(menu, command);
        }
    }
    SetPopElfReportsMenuState(state, *this, true);
}

void* CUnit::InitEditState(std::int64_t) { return new UOMEditSet; }
// The cast gives back the type that InitEditState created, without which the editor's destructor
// wouldn't run.
void CUnit::DestroyEditState(void* editState) { delete static_cast<UOMEditSet*>(editState); }

bool CUnit::IsEditDataDirty(void* editState) {
    // Only units that are loaded already are asked, as the others can't have changes. The edit
    // state belongs to the set, so the units get null.
    return TreeElement::IsEditDataDirty(editState) ||
           std::ranges::any_of(GetLoadedConvUnits(), [](const ConvUnit& unit) {
               return unit->IsDirty() || unit->IsEditDataDirty(nullptr);
           });
}

ResultCode CUnit::FieldDataChanged(FormWinTag* form, short field) {
    // The answer is ok even if the form has no edit data or no editor; the change is then not
    // passed on.
    const auto* pExtraInfo = static_cast<EdListEditData*>(FormWinGetRefCon(form));
    if (!Util::Ops::Verify(pExtraInfo, "pExtraInfo")) return Result::ok;
    auto* pEditSet = static_cast<UOMEditSet*>(pExtraInfo->editState);
    if (Util::Ops::Verify(pEditSet, "pEditSet")) pEditSet->FieldDataChanged(form, field);
    return Result::ok;
}

// The view and qualified orders keep units below their set, while the name order goes by the name
// alone.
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
