// A set and its units: how it keeps, locks and saves them, and how a whole set is made.
#include <algorithm>

#include "frame/refused_setters.h"
#include "lists/units/el_cunit.h"
#include "lists/units/uomunitdata.h"
#include "platform/filewarden/company_file.h"
#include "platform/rollbook/list_cache.h"
#include "platform/rollbook/list_locks.h"
#include "platform/rollbook/refusals.h"
#include "platform/rollbook/session.h"

using UOMWizards::UOMUnitData;
using Util::Ops::Verify;

namespace {

// Such a unit is locked with its set, whose record it doesn't outlive in use.
CUnit::ConvUnit MakeConvUnit(int recNum, FeatureType feature) {
    // The deleter runs when the last holder lets go and gives back the locks first. A caller who
    // still holds a unit keeps it alive after the set has dropped its list.
    return {new CUnit(recNum, feature), [](CUnit* unit) {
                unit->ReleaseAllLocks();
                delete unit;
            }};
}

template <class Test>
CUnit::ConvUnit FindConvUnit(const CUnit::ConvUnits* units, Test test) {
    // A list that couldn't be loaded looks the same to callers as a unit that wasn't found.
    if (!units) return {};
    const auto found = std::ranges::find_if(*units, [&](const auto& unit) { return test(*unit); });
    return found == units->end() ? nullptr : *found;
}

// What is wrong with a record is told by its code; what is wrong with the file, by one for all.
ResultCode SaveForNewSet(CUnit& record) {
    const ResultCode verdict = record.Validate(nullptr, nullptr);
    if (Result::Failed(verdict)) return verdict;
    return Result::Failed(record.Save()) ? UnitResult::listIsBusy : Result::ok;
}

ResultCode SaveUnitOfNewSet(CUnit& unit, const UOMUnitData& data, const BalType& ratio,
                            const CUnit& set) {
    // The braces run every setter, in this order, before FirstRefusal picks the first failure. The
    // set must have been saved by now, so that SetParent has a record to refer to.
    const ResultCode filled = FirstRefusal(
        {unit.SetRatio(ratio), unit.SetName(data.GetName().c_str()),
         unit.SetAbbv(data.GetAbbreviation().c_str()), unit.SetParent(set), unit.SetSubLevel(1)});
    return Result::Failed(filled) ? filled : SaveForNewSet(unit);
}

// The general failure says nothing about the cause, so the last recorded failure is used for it.
// Other codes are specific enough to be turned into a refusal about this unit.
Util::Status ExplainRefusedUnit(CUnit& unit, ResultCode result) {
    if (result == ListResult::fail) return CUnit::GetLastFailure(Refusal::restNotSaved);
    return Refuse(result, unit);
}

// The name of the set for a single unit. Numbers from 1 on tell those of the same name apart.
std::string NameSimpleSet(const std::string& unitName, int number) {
    const std::string suffix = number > 0 ? " " + std::to_string(number) : "";
    const std::string name = CUnit::GetSimpleSetPrefix() + unitName;
    // The front part is cut, not the number, or numbered names could become the same again. For
    // number 12 the suffix " 12" takes three characters, which leaves longestName - 3 for prefix
    // and unit.
    return name.substr(0, CUnit::longestName - suffix.size()) + suffix;
}

// Removes the number that NameSimpleSet may have added.
std::string WithoutNumber(std::string name) {
    // "Box 12" becomes "Box " here and "Box" below. A name without digits at its end stays whole,
    // and one of digits alone becomes empty.
    name.erase(name.find_last_not_of("0123456789") + 1);
    if (name.ends_with(' ')) name.pop_back();
    return name;
}

}  // namespace

// -- The units of a set

std::vector<int> CUnit::GetStoredUnits(EdListHideType hide) const {
    std::vector<int> units;
    if (IsNew()) return units;
    AnyPart(*this, [&](const CUnit& unit) {
        if (hide == withHidden || !unit.GetIsHidden()) units.push_back(unit.GetRecNum());
        // False tells AnyPart to go on to the next unit.
        return false;
    });
    return units;
}

// Loads the units on first use and keeps them with the loaded record, which owns the list. The
// pointer holds just as long as that record keeps its list, and it is null if this isn't a set or
// reading fails.
CUnit::ConvUnits* CUnit::LoadConvUnits() const {
    if (!Verify(IsUnitSet(), "IsUnitSet()") || !ReadFromDisk()) return nullptr;
    auto& units = Loaded()->convUnits;
    if (!units) units = std::make_shared<ConvUnits>();
    // A new set has nothing stored; its units are those that AddNewConvUnit has put in.
    if (IsNew()) return units.get();
    if (!units->empty()) {
        // Those that somebody else has added come last, so that the others keep their positions.
        for (const int recNum : GetList()->GetCache()->GetChildren(GetRecNum())) {
            if (FindConvUnit(units.get(), [=](CUnit& unit) { return unit.GetRecNum() == recNum; }))
                continue;
            units->push_back(MakeConvUnit(recNum, GetFeatureType()));
        }
        return units.get();
    }

    // The refresh may replace the loaded record, and with it the list that units refers to. The
    // record is therefore read again below, and its list is fetched anew.
    if (!Verify(EdListRefreshList(GetList()).Succeeded(), "retStatus2.Succeeded()")) return nullptr;
    // That may have shown the record to be an old one.
    std::vector<int> stored = GetStoredUnits(withHidden);
    if (!ReadFromDisk()) return nullptr;
    // Sorting by record number gives the units the same positions at each first load.
    std::ranges::sort(stored);
    auto& loaded = Loaded()->convUnits;
    if (!loaded) loaded = std::make_shared<ConvUnits>();
    for (const int recNum : stored) loaded->push_back(MakeConvUnit(recNum, GetFeatureType()));
    return loaded.get();
}

// Changing to other record data would lose the loaded units. If at least one of them has unsaved
// changes and the new data brings no list of its own, the old list moves over; otherwise it is
// dropped and loaded again when needed.
void CUnit::SetRefDataPtr(ELRefCountedData* data) {
    // This copy keeps the units alive while the base class lets go of the old data.
    const auto units = Loaded() ? Loaded()->convUnits : nullptr;
    TreeElement::SetRefDataPtr(data);
    if (units && Loaded() && !Loaded()->convUnits &&
        FindConvUnit(units.get(), [](CUnit& unit) { return unit.IsDirty(); })) {
        Loaded()->convUnits = units;
    }
}

// Hands out a copy and loads nothing, so locking, unlocking and saving touch just the units
// already in use. Their loops also don't depend on the list staying as it is.
CUnit::ConvUnits CUnit::GetLoadedConvUnits() const {
    return Loaded() && Loaded()->convUnits ? *Loaded()->convUnits : ConvUnits();
}

void CUnit::CleanupConvUnits() {
    if (Loaded()) Loaded()->convUnits.reset();
}

void CUnit::ResetInternals() {
    CleanupConvUnits();
    // With these values both walks are over: GetNextRelatedConvUnit and GetNextDefaultUnit give
    // nothing until their GetFirst methods are called.
    m_relatedIndex = -1;
    m_defaultArea = unitAreas;
}

std::size_t CUnit::GetConvUnitCount() const {
    const ConvUnits* units = LoadConvUnits();
    return units ? units->size() : 0;
}

// The index counts hidden and unsaved units too, as GetConvUnitCount does.
CUnit::ConvUnit CUnit::GetConvUnit(std::size_t index) const {
    const ConvUnits* units = LoadConvUnits();
    if (!units || !Verify(index < units->size(), "index >= 0 && index < pConvUnits->size()")) {
        return {};
    }
    return (*units)[index];
}

// An int is a record number and a std::size_t a position. The type of the argument alone decides
// between the two, so a change of type at a caller changes which unit it gets. The same goes for
// RemoveConvUnit.
CUnit::ConvUnit CUnit::GetConvUnit(int recNum) const {
    return FindConvUnit(LoadConvUnits(), [=](CUnit& unit) { return unit.GetRecNum() == recNum; });
}

// Hidden units aren't left out of the search. A unit counts if its parent is this very set.
CUnit::ConvUnit CUnit::GetConvUnit(const Util::TString& name) const {
    const int set = GetRecNum();
    return FindConvUnit(LoadConvUnits(), [&](CUnit& unit) {
        return !unit.IsUnitSet() && unit.GetParent().GetRecNum() == set &&
               IsSameUnitText(unit.GetName(), name);
    });
}

CUnit::ConvUnit CUnit::GetFirstRelatedConvUnit() {
    m_relatedIndex = 0;
    return GetNextRelatedConvUnit();
}

// The position is kept in the set itself, so two walks over the same object disturb each other.
// With units 5, 8 and 9 and base 5, the calls give 8, then 9, then an empty pointer.
CUnit::ConvUnit CUnit::GetNextRelatedConvUnit() {
    const int base = GetBaseRecNum();
    const ConvUnits* units = m_relatedIndex < 0 ? nullptr : LoadConvUnits();
    while (units && m_relatedIndex < std::ssize(*units)) {
        const ConvUnit& unit = (*units)[m_relatedIndex++];
        if (unit->GetRecNum() != base) return unit;
    }
    return {};
}

// A position that is negative or past the end appends the unit.
CUnit::ConvUnit CUnit::AddNewConvUnit(int position) {
    ConvUnits* units = LoadConvUnits();
    if (!units) return {};
    ConvUnit unit = MakeConvUnit(newRecNum, featureSeparateEdit);
    // A set that is new itself becomes the parent when its units are saved.
    if (!AllTaken({IsNew() ? Result::ok : unit->SetParent(*this), unit->SetSubLevel(1)})) return {};
    KeepUnchangedRecord();
    const bool isInside = position >= 0 && position < std::ssize(*units);
    units->insert(isInside ? units->begin() + position : units->end(), unit);
    // The set took the locks of its units when it was locked itself, so a unit that comes later
    // has to catch up.
    if (IsWriteLocked()) unit->AcquireWriteLock();
    // The record of the set may be unchanged, but it must count as dirty for the new unit to be
    // saved with it.
    SetDirty(userFieldsDirty, rowDataDirty);
    return unit;
}

// Removing a unit just hides it: it stays in the list and keeps its position. If the unit is
// missing or refuses, the result is empty and the set isn't marked as changed.
CUnit::ConvUnit CUnit::HideConvUnit(ConvUnit unit) {
    if (!unit || Result::Failed(unit->SetIsHidden(true))) return {};
    KeepUnchangedRecord();
    SetDirty(userFieldsDirty, rowDataDirty);
    return unit;
}

CUnit::ConvUnit CUnit::RemoveConvUnit(int recNum) { return HideConvUnit(GetConvUnit(recNum)); }
CUnit::ConvUnit CUnit::RemoveConvUnit(std::size_t index) {
    return HideConvUnit(GetConvUnit(index));
}

ResultCode CUnit::SaveConvUnit(CUnit& unit) const {
    // A unit added while the set was new has no parent yet. By now the set must have its record.
    ResultCode result = unit.IsNew() ? unit.SetParent(*this) : Result::ok;
    // The mark holds for this one call of Save and is taken back whether or not it succeeds.
    unit.m_isSavedBySet = true;
    if (!Result::Failed(result)) result = unit.Save();
    unit.m_isSavedBySet = false;
    return result;
}

// Writes the new and changed units in one transaction, so that either all of them are stored or
// none. After a failure the units in memory are put back too, and the user can correct them and
// save again.
bool CUnit::SaveConvUnits() {
    if (!Verify(IsUnitSet(), "IsUnitSet()")) return false;
    ConvUnits units;
    for (const ConvUnit& unit : GetLoadedConvUnits()) {
        // Added and removed before it was ever saved: there is nothing to store. An existing unit
        // that was hidden is dirty and is written below.
        if (unit->IsNew() && unit->GetIsHidden()) {
            unit->ClearNeedsToBeWritten();
        } else if (unit->IsNew() || unit->IsDirty()) {
            units.push_back(unit);
        }
    }
    // Must be made before the first save, since it notes just the units that are still dirty.
    const ConvUnitsBackup backup(*this);
    // As a lambda, this ends the transaction on each way out before Restore runs.
    const auto saveAll = [&] {
        DBMgr::DMTransactionHelper transaction;
        if (transaction.GetStatus().Failed()) return transaction.GetStatus();
        for (const ConvUnit& unit : units) {
            const ResultCode result = SaveConvUnit(*unit);
            if (Result::Failed(result)) return ExplainRefusedUnit(*unit, result);
        }
        // A second pass, when all units are stored with their new names. If two units swap names,
        // a check during the first pass could still meet the old name of the other.
        for (const ConvUnit& unit : units) {
            if (EdListFindDuplicate(unit.get(), nullptr, 0, nullptr, this)) {
                return ExplainRefusedUnit(*unit, ListResult::nameExists);
            }
        }
        return transaction.Commit();
    };
    const Util::Status status = saveAll();
    if (status.Failed()) backup.Restore();
    return Succeeded(status);
}

CUnit::ConvUnitsBackup::ConvUnitsBackup(CUnit& set) : m_set(set) {
    for (const ConvUnit& unit : set.GetLoadedConvUnits()) {
        if (!unit->IsDirty() || !unit->Loaded()) continue;
        // The number is kept as well, because saving gives a new unit another one.
        m_changed.push_back({unit, unit->GetRecNum(), std::make_shared<UnitType>(*unit->Loaded())});
    }
    if (const UnitType* record = set.Loaded()) {
        m_defaults.assign(std::begin(record->defaults), std::end(record->defaults));
    }
}

void CUnit::ConvUnitsBackup::Restore() const {
    for (const auto& [unit, recNum, before] : m_changed) {
        // Still dirty under its old number means that it wasn't saved, so its changes are still
        // there.
        if (unit->IsDirty() && unit->GetRecNum() == recNum) continue;
        const bool wasLocked = unit->IsWriteLocked();
        // The locks go before the number changes and are taken again under the old number.
        unit->ReleaseAllLocks();
        unit->SetRecNum(recNum);
        unit->ReinitRefDataOnly(reinitSameRecord);
        if (wasLocked) unit->AcquireWriteLock();
        // The edited fields go back in after the fresh start. Being marked dirty, the unit is
        // picked up by the next SaveConvUnits.
        if (UnitType* record = unit->Writable()) *record = *before;
        unit->SetDirty(userFieldsDirty, rowDataDirty);
    }
    if (UnitType* record = m_set.Loaded()) std::ranges::copy(m_defaults, record->defaults);
}

// Locks all the loaded units or none. If the second of three refuses, the first is released and
// the third isn't tried.
bool CUnit::AcquireAdditionalWriteLocks(LockReturnInfoType* info) {
    const ConvUnits units = GetLoadedConvUnits();
    const auto refused = std::ranges::find_if(
        units, [&](const ConvUnit& unit) { return !unit->AcquireWriteLock(info); });
    if (refused == units.end()) return true;
    std::for_each(units.begin(), refused, [](const ConvUnit& unit) { unit->ReleaseWriteLock(); });
    return false;
}

void CUnit::ReleaseAdditionalWriteLocks() {
    for (const ConvUnit& unit : GetLoadedConvUnits()) unit->ReleaseWriteLock();
}

void CUnit::ReleaseWriteLock() {
    if (!IsWriteLocked()) return;
    TreeElement::ReleaseWriteLock();
    // Write locks can be nested. While the set still holds one, its units stay locked; after the
    // last, they give up however many they have.
    if (IsWriteLocked()) return;
    for (const ConvUnit& unit : GetLoadedConvUnits()) {
        while (unit->IsWriteLocked()) unit->ReleaseWriteLock();
    }
}

void CUnit::GetFirstDefaultUnit(UomUnitAreaType& area, Util::TString& name) {
    m_defaultArea = UOM_AREA_PURCHASE;
    GetNextDefaultUnit(area, name);
}

// Each call moves on by one area, from UOM_AREA_PURCHASE (1) to the last of the seven (6). If an
// area has no unit, area and name keep what the caller put in, so they should be cleared before
// the call.
void CUnit::GetNextDefaultUnit(UomUnitAreaType& area, Util::TString& name) {
    if (m_defaultArea >= unitAreas) return;
    const auto next = static_cast<UomUnitAreaType>(m_defaultArea++);
    if (const ConvUnit unit = GetConvUnit(GetAreaUnit(next))) {
        area = next;
        name = unit->GetName();
    }
}

ResultCode CUnit::GetValidUnit(const Util::TString& name, ConvUnit& unit) const {
    unit.reset();
    if (!IsUnitSet()) return UnitResult::notASet;
    // No name is a valid answer, meaning no unit, and gives a unit with record 0.
    if (name.IsEmpty()) {
        unit = MakeConvUnit(0, featureSeparateEdit);
        return unit->SetSubLevel(1);
    }
    unit = GetConvUnit(name);
    if (!unit) return UnitResult::notInSet;
    // In simple mode the name must be that of the base unit. On notBaseUnit the caller still
    // receives the unit that was found.
    const bool isAllowed = GetUOMFeatureType() != UOM_SIMPLE ||
                           IsSameUnitText(name, CUnit(GetBaseRecNum(), featurePlain).GetName());
    return isAllowed ? Result::ok : UnitResult::notBaseUnit;
}

// Units agree if they are the same or share a set. Units of different sets agree if their base
// units have the same name and abbreviation, as when two sets are both built on "Each" (ea).
bool CUnit::IsCompatible(int recNum) const {
    if (recNum == GetRecNum()) return true;
    if (recNum == 0 || GetRecNum() == 0) return false;
    const CUnit other(recNum, featurePlain);
    const CUnit &set = GetParent(), &otherSet = other.GetParent();
    if (set == otherSet) return true;
    if (set.IsNotValid() || otherSet.IsNotValid()) return false;
    const CUnit base(set.GetBaseRecNum(), featurePlain);
    const CUnit otherBase(otherSet.GetBaseRecNum(), featurePlain);
    if (base == otherBase) return true;
    return base.IsValid() && otherBase.IsValid() &&
           IsSameUnitText(base.GetName(), otherBase.GetName()) &&
           IsSameUnitText(base.GetAbbv(), otherBase.GetAbbv());
}

bool CUnit::IsCompatible(int recNum, int other) {
    return recNum == other || CUnit(recNum, featurePlain).IsCompatible(other);
}

// -- Making sets

ResultCode CUnit::PreValidateNewUnitSet(int count) const {
    if (!Verify(IsUnitSet(), "IsUnitSet()")) return Result::ok;
    const int most = EdListGetListMaxRecsFromSeedbank(GetList());
    // With room for 100 and 98 used, 3 new records are refused and 2 are not. A maximum of 0 or
    // less means no limit here.
    return most > 0 && count > most - GetList()->GetTotUsed() ? ListResult::listFull : Result::ok;
}

int CUnit::CountSelectedUnits(const std::vector<UOMUnitData*>& units) {
    return static_cast<int>(std::ranges::count_if(units, [](const UOMUnitData* unit) {
        return Verify(unit, "pUnitData != NULL") && unit->GetSelected();
    }));
}

ResultCode CUnit::SaveDefaults(const UOMUnitData& data, CUnit& set, const CUnit& unit) {
    const auto save = [&](bool isDefault, UomUnitAreaType area) {
        // A unit that isn't the default for an area leaves the set's choice there alone. One unit
        // may serve several areas.
        return isDefault ? set.SetAreaUnit(area, unit) : Result::ok;
    };
    return FirstRefusal({save(data.IsDefaultPurchase(), UOM_AREA_PURCHASE),
                         save(data.IsDefaultSales(), UOM_AREA_SALES),
                         save(data.IsDefaultShipping(), UOM_AREA_SHIPPING)});
}

// The set is saved twice: first to get the record its units need as parent, then with the base
// unit, default units and visibility that are known after the units are saved. recNum stays 0
// unless everything was committed.
ResultCode CUnit::CreateNewUnitSet(int& recNum, const Util::TString& name, UomUnitType type,
                                   const UOMUnitData& base,
                                   const std::vector<UOMUnitData*>& related,
                                   UomCreationVisibility visibility) {
    recNum = 0;
    CUnit set(newRecNum, featureSeparateEdit);
    const auto addUnit = [&](const UOMUnitData& data, bool isBase) {
        CUnit unit(newRecNum, featureSeparateEdit);
        // The base unit gets kUnitRatioOneLimit, whatever ratio its data holds.
        const ResultCode saved =
            SaveUnitOfNewSet(unit, data, isBase ? kUnitRatioOneLimit : data.GetRatio(), set);
        if (Result::Failed(saved)) return saved;
        return FirstRefusal({SaveDefaults(data, set, unit),
                             isBase ? set.SetBaseRecNum(unit.GetRecNum()) : Result::ok});
    };
    const auto refuseLock = [] {
        // Keeps the message about the lock for the caller, since the code alone doesn't tell who
        // or what holds it.
        LastFailure() = GetLockFailure().GetMessage();
        return UnitResult::listIsBusy;
    };
    const auto create = [&] {
        // Three selected related units need five new records: themselves, the set and its base
        // unit.
        constexpr int setAndBase = 2;
        ResultCode result =
            FirstRefusal({set.SetName(name.c_str()), set.SetUnitType(type),
                          set.PreValidateNewUnitSet(CountSelectedUnits(related) + setAndBase)});
        if (Result::Failed(result)) return result;
        DBMgr::DMTransactionHelper transaction;
        if (!Succeeded(transaction.GetStatus())) {
            Util::Ops::Log(Util::Ops::hardError, "CreateNewUnitSet failed to begin a transaction.");
            return UnitResult::listIsBusy;
        }
        result = SaveForNewSet(set);
        if (Result::Failed(result)) return result;
        const ElementWriteLock lock(set);
        result = lock ? addUnit(base, true) : refuseLock();
        for (const UOMUnitData* data : related) {
            // After a refusal no more units are tried, and the ways out below skip the commit.
            if (Result::Failed(result)) break;
            if (Verify(data, "pUnitData") && data->GetSelected()) result = addUnit(*data, false);
        }
        if (!Result::Failed(result)) result = set.SetIsHidden(visibility == UOM_CREATE_HIDDEN);
        if (!Result::Failed(result)) result = SaveForNewSet(set);
        if (Result::Failed(result)) return result;
        return Succeeded(transaction.Commit()) ? Result::ok : UnitResult::listIsBusy;
    };

    // The list stays locked from the check for room to the commit, and is released below whether
    // or not create succeeds.
    if (!EdListLockList(nullptr, set.GetList())) return refuseLock();
    const ResultCode result = create();
    EdListReleaseLockList(set.GetList());
    if (!Result::Failed(result)) recNum = set.GetRecNum();
    return result;
}

ResultCode CUnit::CreateNewUnitSet(int& recNum, const Util::TString& name,
                                   const Util::TString& unitName, const Util::TString& abbreviation,
                                   UomCreationVisibility visibility) {
    return CreateNewUnitSet(recNum, name, UOM_TYPE_OTHER,
                            UOMUnitData(true, unitName, abbreviation, kUnitRatioOneLimit), {},
                            visibility);
}

std::string CUnit::GetSimpleSetPrefix() {
    constexpr int simpleSet = 65;
    return Text(Strings::itemForm, simpleSet);
}

// If the plain name and the one with 1 are taken, the result is the name with 2. The probe is a
// new record that serves for the search and isn't saved.
std::string CUnit::FindSimpleSetName(const std::string& unitName) {
    const CUnit probe(newRecNum, featurePlain);
    std::string name = NameSimpleSet(unitName, 0);
    for (int number = 1; EdListFindDuplicate(&probe, nullptr, viewOfSets, name.c_str(), nullptr);) {
        name = NameSimpleSet(unitName, number++);
    }
    return name;
}

bool CUnit::IsSimpleSet() const {
    constexpr auto anyCase = Util::LetterCase::ignore;
    const std::string prefix = GetSimpleSetPrefix(), name = GetName();
    if (!IsUnitSet() ||
        Util::CompareStrings(name.c_str(), prefix.c_str(), prefix.size(), anyCase)) {
        return false;
    }
    const std::string baseName = CUnit(GetBaseRecNum(), featurePlain).GetName();
    std::string rest = name.substr(prefix.size());
    // A name below the full length can't have been cut, so all that follows the prefix must be the
    // name of the base unit.
    if (name.size() < longestName) return IsSameUnitText(rest.c_str(), baseName.c_str());
    rest = WithoutNumber(rest);
    // At full length the end may be cut off, so just the shared length counts: "Kilog" matches
    // "Kilogram" by its first five characters.
    return Util::CompareStrings(rest.c_str(), baseName.c_str(),
                                std::min(rest.size(), baseName.size()), anyCase) == 0;
}

// Uses a matching set again if there is one, and otherwise makes it. On success set stands for the
// record that was found or made.
ResultCode CUnit::CreateUnitSetSimple(CUnit& set, const Util::TString& unitName,
                                      const Util::TString& abbreviation,
                                      UomCreationVisibility visibility) {
    // As a record would hold it.
    std::string baseName = std::string(unitName.c_str()).substr(0, longestName);
    baseName.erase(0, baseName.find_first_not_of(' '));
    // Brings in sets that others have made meanwhile, so that they are found below and not made
    // twice.
    if (!Succeeded(EdListRefreshList(GetUnitListPtr()))) return UnitResult::listIsBusy;
    const bool exists = AnyElement<CUnit>(viewOfSets, [&](const CUnit& found) {
        const CUnit base(found.GetBaseRecNum(), featurePlain);
        if (!IsSameUnitText(base.GetName(), baseName.c_str()) ||
            !IsSameUnitText(base.GetAbbv(), abbreviation)) {
            return false;
        }
        // Covers names with a number, such as the second set of the same name, which IsSimpleSet
        // turns down if they are short. Other sets with the same base unit are passed over.
        const bool isNumbered = IsSameUnitText(WithoutNumber(found.GetName()).c_str(),
                                               NameSimpleSet(baseName, 0).c_str());
        if (!isNumbered && !found.IsSimpleSet()) return false;
        set.SetRecNum(found.GetRecNum());
        return true;
    });
    // If a hidden set is asked for, an existing visible one will do and stays visible. In the
    // opposite case the hidden set is shown again and saved.
    if (exists && (visibility == UOM_CREATE_HIDDEN || !set.GetIsHidden())) return Result::ok;
    if (exists) {
        const ResultCode result = set.SetIsHidden(false);
        return Result::Failed(result) ? result : set.Save();
    }

    int recNum = 0;
    const ResultCode result = CreateNewUnitSet(recNum, FindSimpleSetName(baseName).c_str(),
                                               baseName.c_str(), abbreviation, visibility);
    if (!Result::Failed(result)) set.SetRecNum(recNum);
    return result;
}
