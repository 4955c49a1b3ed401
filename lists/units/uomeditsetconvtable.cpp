// The editor's table of related units, and the rules that the units of a set have to follow.
#include "lists/units/uomeditsetconvtable.h"

#include <algorithm>

#include "frame/refused_setters.h"
#include "platform/formsmith/table_source.h"
#include "platform/rollbook/refusals.h"

using Util::TString;
using Util::Ops::Verify;

namespace {

// A row with nothing but a ratio isn't empty and is checked like others. ValidateAdvancedFields
// skips empty rows first and deletes them later.
bool IsEmptyRow(const CUnit& unit) {
    return !*unit.GetName() && !*unit.GetAbbv() && unit.GetRatio().IsNeverSet();
}

// Null if the window has no edit data or that has no editor. ConversionsTableProc checks for this
// before it makes RelatedUnitRows, whose constructor dereferences the result.
UOMEditSet* EditorOf(TeskTableTag* table) {
    const auto* edit = static_cast<EdListEditData*>(FormWinGetRefCon(&table->window));
    return edit ? static_cast<UOMEditSet*>(edit->editState) : nullptr;
}

// All rows are read through one buffer; null stands for no row.
class RelatedUnitRows final : public TableSource<UOMEditSetConvTable*> {
    using Row = UOMEditSetConvTable;

  public:
    explicit RelatedUnitRows(TeskTableTag& table) : m_editor(*EditorOf(&table)) {}

    int GetRowCount() override { return m_buffer.GetRowCount(); }
    // The reference is to the same pointer for every row, so asking for a second row also changes
    // what an earlier reference reads.
    Row*& RowAt(int row) override {
        m_buffer.SetCurrentRow(row);
        return m_current;
    }
    std::vector<FormBinding> GetColumns() override {
        return {
            {Row::nameColumn, Column(&Row::GetName, &Row::SetName, &Row::ValidateName)},
            {Row::abbreviationColumn, Column(&Row::GetAbbrv, &Row::SetAbbrv, &Row::ValidateAbbrv)},
            {Row::ratioColumn, Column(&Row::GetRatio, &Row::SetRatio, &Row::ValidateRatio)}};
    }
    void OnAttached() override { TableSetFieldFormat(m_table, Row::ratioColumn, quantityFormat); }

    // One call of the editor makes one unit. With 3 rows, row 3 appends a unit and rows 0 to 2
    // insert one there.
    bool OnInsertRows(int row, int count) override {
        if (count != 1) return false;
        return row == GetRowCount() ? m_editor.OnTableAddRow()
                                    : m_editor.OnTableInsertRow(m_table, row);
    }
    // Asks for the same row each time, as the rows below move up: row 2 with a count of 3 takes
    // out what were rows 2, 3 and 4. A refusal ends it, and earlier deletions stay.
    bool OnDeleteRows(int row, int count) override {
        while (count > 0 && m_editor.OnTableDeleteRow(row)) --count;
        return count == 0;
    }
    // Columns 1, 2 and 3 become 0, 1 and 2, which OnTableDataChanged compares with the parts of a
    // unit. Columns and parts have to keep the same order.
    void OnCellChanged(int, short column) override {
        m_editor.OnTableDataChanged(column - Row::nameColumn);
    }
    void OnCellRefused(int, short, ResultCode result) override {
        // With a plain failure the person has been told.
        if (result != Result::fail) EdListHandleReturn(result, m_editor.GetUnitSet(), nullptr);
    }

  private:
    template <class T, class Set, class Validate>
    FOBinderBase<T, T, const T&>* Column(T (Row::*get)() const, Set set, Validate validate) {
        return Cell([=](Row* row) { return row ? (row->*get)() : T(); }, set, validate);
    }

    UOMEditSet& m_editor;
    // Has to be declared after m_editor, whose address it takes: members are initialised in the
    // order of declaration.
    Row m_buffer{&m_editor};
    Row* m_current = &m_buffer;
};

}  // namespace

// -- A row

std::size_t UOMEditSetConvTable::ConvertVisibleToActualRow(std::int64_t row) const {
    // GetRows lists the positions of the shown units, and the row is an index into it. If
    // positions 0 and 2 are the base unit and an inactive one, the rows are {1, 3} and row 1 gives
    // 3. OnTableDeleteRow checks the row itself, because 0 is also a position.
    if (!Verify(m_pEditSet, "m_pEditSet")) return 0;
    const std::vector<std::size_t> rows = m_pEditSet->GetRows();
    return row >= 0 && row < std::ssize(rows) ? rows[row] : 0;
}

std::int64_t UOMEditSetConvTable::ConvertActualToVisibleRow(std::size_t position) const {
    if (!Verify(m_pEditSet && m_pEditSet->m_pUnitSet, "pUnitSet")) return 0;
    const std::vector<std::size_t> rows = m_pEditSet->GetRows();
    const auto found = std::ranges::find(rows, position);
    return found == rows.end() ? 0 : found - rows.begin();
}

// The position is worked out once and kept, so the row has to be set again after units were added
// or removed. A negative row leaves the old position and still gives Result::ok.
ResultCode UOMEditSetConvTable::SetCurrentRow(std::int64_t row) {
    if (Verify(row >= 0, "row >= 0")) m_position = ConvertVisibleToActualRow(row);
    return Result::ok;
}

CUnit::ConvUnit UOMEditSetConvTable::GetUnit() const {
    if (!Verify(m_pEditSet, "m_pEditSet != NULL") ||
        !Verify(m_pEditSet->m_pUnitSet, "pUnitSet != NULL")) {
        return {};
    }
    CUnit::ConvUnit unit = m_pEditSet->m_pUnitSet->GetConvUnit(m_position);
    Verify(unit.get(), "pConvUnit != NULL");
    return unit;
}

TString UOMEditSetConvTable::GetName() const {
    const auto unit = GetUnit();
    return unit ? unit->GetListName() : "";
}
TString UOMEditSetConvTable::GetAbbrv() const {
    const auto unit = GetUnit();
    return unit ? unit->GetAbbv() : "";
}
BalType UOMEditSetConvTable::GetRatio() const {
    const auto unit = GetUnit();
    return unit ? unit->GetRatio() : refBalEmptyQty;
}

ResultCode UOMEditSetConvTable::SetName(const TString& name, CBFunctor0 sender) {
    const auto unit = GetUnit();
    return unit ? unit->SetName(name.c_str(), sender) : Result::fail;
}
ResultCode UOMEditSetConvTable::SetAbbrv(const TString& abbreviation, CBFunctor0 sender) {
    const auto unit = GetUnit();
    return unit ? unit->SetAbbv(abbreviation.c_str(), sender) : Result::fail;
}
ResultCode UOMEditSetConvTable::SetRatio(const BalType& ratio, CBFunctor0 sender) {
    const auto unit = GetUnit();
    if (!unit) return Result::fail;
    return ratio.IsNeverSet() ? unit->ClearRatio() : unit->SetRatio(ratio, sender);
}

ResultCode UOMEditSetConvTable::ValidateName(const TString& name) const {
    const auto unit = GetUnit();
    return unit ? unit->ValidateName(name.c_str()) : Result::fail;
}
ResultCode UOMEditSetConvTable::ValidateAbbrv(const TString& abbreviation) const {
    const auto unit = GetUnit();
    return unit ? unit->ValidateAbbv(abbreviation.c_str()) : Result::fail;
}

// An empty ratio passes, one that the unit refuses brings a warning, and one below
// kUnitRatioOneLimit has to be confirmed. No unit gives Result::ok here, but SetRatio then fails.
ResultCode UOMEditSetConvTable::ValidateRatio(const BalType& ratio) const {
    const auto unit = GetUnit();
    if (!unit || ratio.IsNeverSet()) return Result::ok;
    if (Result::Failed(unit->ValidateRatio(ratio))) {
        WarnOfUnit(EditorText::ratioOutOfRange, {TString(m_pEditSet->GetBaseAbbrv()).c_str()});
        return Result::fail;
    }
    // Joins the unit's present name and abbreviation with the new ratio. A yes is kept for this
    // combination and not asked for again; a no isn't kept, so the question can come back.
    const UnitRatioRow row{unit->GetName(), unit->GetAbbv(), ratio};
    if (ratio >= kUnitRatioOneLimit || m_pEditSet->HasBeenConfirmed(row)) return Result::ok;
    if (!ConfirmSmallRatio(row.name.c_str(), TString(m_pEditSet->GetBaseName()).c_str())) {
        return Result::fail;
    }
    m_pEditSet->m_confirmedRatios.push_back(row);
    return Result::ok;
}

// -- The table

std::int64_t UOMEditSet::ConversionsTableProc(TeskTableTag* table, PopMsgTag message,
                                              std::int64_t lData1, std::int64_t lData2) {
    if (!Verify(EditorOf(table), "pEditSet != NULL")) return 0;
    return TableSourceProcedure<RelatedUnitRows>(table, message, lData1, lData2);
}

// Goes through the set on each call, so a result kept by a caller is out of date once a unit is
// added, deleted or made inactive. Positions are in ascending order.
std::vector<std::size_t> UOMEditSet::GetRows() const {
    std::vector<std::size_t> rows;
    const std::size_t count = m_pUnitSet ? m_pUnitSet->GetConvUnitCount() : 0;
    for (std::size_t position = 0; position < count; ++position) {
        const ConvUnit unit = m_pUnitSet->GetConvUnit(position);
        if (!unit->GetIsHidden() && unit->GetRecNum() != m_pUnitSet->GetBaseRecNum()) {
            rows.push_back(position);
        }
    }
    return rows;
}

// Tells the person about a refusal, so that callers need only return. True also means that
// m_pUnitSet isn't null, and the callers use it without a check of their own.
bool UOMEditSet::OKToAddUnit() {
    if (!Verify(m_pUnitSet, "m_pUnitSet != NULL")) return false;
    const ResultCode result = m_pUnitSet->PreValidateNewUnitSet(1);
    if (!Result::Failed(result)) return true;
    OVWarnMsgO(Refuse(result, *m_pUnitSet).GetMessage().c_str());
    return false;
}

unsigned char UOMEditSet::OnTableAddRow() {
    return OKToAddUnit() && Verify(m_pUnitSet->AddNewConvUnit(-1).get(), "pNewUnit.get()");
}

// The new unit goes to the position of the unit shown in that row. With rows {1, 3}, inserting at
// row 1 puts it at position 3, not 1.
unsigned char UOMEditSet::OnTableInsertRow(TeskTableTag* table, std::int64_t row) {
    if (!Verify(table, "hTable != NULL") || !OKToAddUnit()) return false;
    const std::size_t position = UOMEditSetConvTable(this).ConvertVisibleToActualRow(row);
    if (!Verify(m_pUnitSet->AddNewConvUnit(static_cast<int>(position)).get(),
                "pConvUnit != NULL")) {
        return false;
    }
    InitDefaultLists(&table->window, false);
    // Units from the new position on have moved back by one, and the defaults have to follow them.
    // After an insertion at 3, a default at 3 becomes 4 and one at 1 stays.
    for (Default* choice : GetDefaults()) {
        if (choice->position != noPosition && choice->position >= position) {
            choice->Set(choice->position + 1);
        }
    }
    return true;
}

// Without a unit set GetRows is empty, so the range check fails before the missing set would be
// used.
unsigned char UOMEditSet::OnTableDeleteRow(std::int64_t row) {
    const std::vector<std::size_t> rows = GetRows();
    if (!Verify(row >= 0 && row < std::ssize(rows), "pConvUnit.get()")) return false;
    DeleteConvUnit(rows[row], m_pUnitSet->GetConvUnit(rows[row]));
    InitDefaultLists(m_hFormWin, false);
    return true;
}

void UOMEditSet::OnTableDataChanged(short part) {
    if (part == unitName || part == unitAbbreviation) {
        InitDefaultLists(m_hFormWin, false);
    } else if (part != unitRatio) {
        Util::Ops::Log(
            Util::Ops::hardError,
            FillUnitText("Invalid column (%hd) passed to UOMEditSet::OnTableDataChanged.",
                         {std::to_string(part)}));
    }
}

// -- Rules

bool UOMEditSet::HasBeenConfirmed(const UnitRatioRow& row) const {
    return std::ranges::count(m_confirmedRatios, row) > 0;
}

// Looks from first to the end of the set, base unit included, and sets found only when it returns
// false. ValidateUnit starts at position + 1, so that a unit isn't compared with itself and each
// pair comes up once.
bool UOMEditSet::IsNameUnique(const TString& name, std::size_t first, std::size_t& found,
                              bool withInactive) const {
    if (!Verify(m_pUnitSet, "m_pUnitSet")) return true;
    for (std::size_t position = first; position < m_pUnitSet->GetConvUnitCount(); ++position) {
        const ConvUnit unit = m_pUnitSet->GetConvUnit(position);
        if ((withInactive || !unit->GetIsHidden()) && IsSameUnitText(unit->GetName(), name)) {
            found = position;
            return false;
        }
    }
    return true;
}

bool UOMEditSet::IsAbbrvUnique(const TString& abbreviation, std::size_t first,
                               std::size_t& found) const {
    if (!Verify(m_pUnitSet, "m_pUnitSet")) return true;
    for (std::size_t position = first; position < m_pUnitSet->GetConvUnitCount(); ++position) {
        const ConvUnit unit = m_pUnitSet->GetConvUnit(position);
        if (!unit->GetIsHidden() && IsSameUnitText(unit->GetAbbv(), abbreviation)) {
            found = position;
            return false;
        }
    }
    return true;
}

// Gives only the first fault: missing texts come before a missing ratio, and that before illegal
// characters. If both texts are missing, the name field is selected.
std::optional<UOMEditSet::Fault> UOMEditSet::FindFault(const CUnit& unit) {
    const TString name = unit.GetName(), abbreviation = unit.GetAbbv();
    if (name.IsEmpty()) {
        return Fault{abbreviation.IsEmpty() ? EditorText::bothMissing : EditorText::nameMissing,
                     unitName};
    }
    if (abbreviation.IsEmpty()) return Fault{EditorText::abbreviationMissing, unitAbbreviation};
    // That of the base unit is 1 anyway, and no form has a field for it.
    const bool isBase = unit.IsNotNew() && unit.GetParent().GetBaseRecNum() == unit.GetRecNum();
    if (!isBase && unit.GetRatio().IsNeverSet()) return Fault{EditorText::ratioMissing, unitRatio};
    if (HasInvalidChars(name)) return Fault{EditorText::illegalCharacters, unitName};
    if (HasInvalidChars(abbreviation))
        return Fault{EditorText::illegalCharacters, unitAbbreviation};
    return {};
}

// Of two equal names at positions 2 and 5, the check of 2 finds the pair and sends the person to
// 5. FindFault goes first, so missing texts aren't reported as duplicates.
bool UOMEditSet::ValidateUnit(FormWinTag* form, std::size_t position) {
    const ConvUnit unit = m_pUnitSet->GetConvUnit(position);
    const auto refuse = [&](std::size_t where, Fault fault, const char* text) {
        WarnOfUnit(fault.text, {text});
        SelectField(form, m_pUnitSet->GetConvUnit(where), where, fault.part);
        return false;
    };
    if (const auto fault = FindFault(*unit)) return refuse(position, *fault, "");
    std::size_t other = 0;
    if (!IsNameUnique(unit->GetName(), position + 1, other, false)) {
        return refuse(other, {EditorText::nameUsed, unitName}, unit->GetName());
    }
    return IsAbbrvUnique(unit->GetAbbv(), position + 1, other) ||
           refuse(other, {EditorText::abbreviationUsed, unitAbbreviation}, unit->GetAbbv());
}

// The unit becomes again what transactions know it as, and a new one takes its place.
bool UOMEditSet::ReplaceUnit(std::size_t position, const CUnit& stored) {
    // The old unit stays unchanged until the successor has taken all three values, so after a
    // refusal it's enough to remove the successor. For position 2 in a set of 5, the successor is
    // at 5, and defaults at 2 go to 5.
    const ConvUnit unit = m_pUnitSet->GetConvUnit(position);
    const ConvUnit successor = OKToAddUnit() ? m_pUnitSet->AddNewConvUnit(-1) : nullptr;
    if (!successor) return false;
    if (!TakenOrTold(*successor,
                     {successor->SetName(unit->GetName()), successor->SetAbbv(unit->GetAbbv()),
                      successor->SetRatio(unit->GetRatio())})) {
        m_pUnitSet->RemoveConvUnit(m_pUnitSet->GetConvUnitCount() - 1);
        return false;
    }
    for (Default* choice : GetDefaults()) {
        if (choice->position == position) choice->Set(m_pUnitSet->GetConvUnitCount() - 1);
    }
    // Has to wait until here, because the successor takes its name and abbreviation from this
    // unit.
    unit->SetName(stored.GetName());
    unit->SetAbbv(stored.GetAbbv());
    DeleteConvUnit(position, unit);
    return true;
}

// The first pass checks the units before anything is changed, so a refusal there leaves the set as
// it was. Later passes delete empty rows, replace units with a changed ratio and release the names
// of inactive units.
bool UOMEditSet::ValidateAdvancedFields(FormWinTag* form) {
    if (!Verify(m_pUnitSet, "m_pUnitSet != NULL")) return true;
    const std::size_t count = m_pUnitSet->GetConvUnitCount();
    for (std::size_t position = 0; position < count; ++position) {
        const ConvUnit unit = m_pUnitSet->GetConvUnit(position);
        if (unit->GetIsHidden() || IsEmptyRow(*unit)) continue;
        if (!ValidateUnit(form, position)) return false;
    }

    bool isReady = true;
    for (const std::size_t position : GetRows()) {
        const ConvUnit unit = m_pUnitSet->GetConvUnit(position);
        if (IsEmptyRow(*unit)) {
            DeleteConvUnit(position, unit);
        } else if (unit->IsNotNew()) {
            const CUnit stored(unit->GetRecNum(), featurePlain);
            // One that a repair has brought back gets its ratio here.
            const bool hadRatio = !stored.GetRatio().IsNeverSet();
            // If a unit was stored with 12 and the table now says 10, a new unit gets the 10 and
            // the old one is deleted. A failed replacement doesn't stop the loop.
            if (hadRatio && unit->GetRatio() != stored.GetRatio()) {
                isReady &= ReplaceUnit(position, stored);
            }
        }
    }
    // A unit that was made inactive elsewhere still has its name, which may be wanted now.
    for (std::size_t position = 0, other = 0; position < count; ++position) {
        const ConvUnit unit = m_pUnitSet->GetConvUnit(position);
        // The search covers the whole set but leaves out inactive units, so this unit can't find
        // itself, only an active namesake.
        if (unit->GetIsHidden() && unit->IsNotNew() &&
            !IsNameUnique(unit->GetName(), 0, other, false)) {
            ReleaseUnitName(unit);
        }
    }
    // The form stays open when the set can't be written.
    InitDefaultLists(form, false);
    return isReady;
}

bool UOMEditSet::ValidateSimpleFields(FormWinTag* form) {
    const ConvUnit base =
        m_pUnitSet ? m_pUnitSet->GetConvUnit(m_pUnitSet->GetBaseRecNum()) : nullptr;
    if (!Verify(base.get(), "pBaseUnit.get()")) return true;
    if (const auto fault = FindFault(*base)) {
        WarnOfUnit(fault->text);
        SelectField(form, base, 0, fault->part);
        return false;
    }
    // The form doesn't show the related units, so none of them can be in the way.
    for (std::size_t position = 0; position < m_pUnitSet->GetConvUnitCount(); ++position) {
        const ConvUnit unit = m_pUnitSet->GetConvUnit(position);
        // The base unit has the name looked for and is left out by its pointer. Inactive units are
        // compared too.
        if (unit != base && IsSameUnitText(unit->GetName(), base->GetName())) {
            DeleteConvUnit(position, unit);
        }
    }
    // A set that is named after its unit is found by that name.
    const CUnit stored(m_pUnitSet->GetRecNum(), featurePlain);
    if (!stored.IsSimpleSet()) return true;
    const CUnit storedBase(base->GetRecNum(), featurePlain);
    // If the base unit still has its stored name, the set gets its stored name back, even when
    // that differs from the unit's. Only a renamed unit leads to a new set name.
    const std::string name = IsSameUnitText(base->GetName(), storedBase.GetName())
                                 ? stored.GetName()
                                 : CUnit::FindSimpleSetName(base->GetName());
    return TakenOrTold(*m_pUnitSet, {m_pUnitSet->SetName(name.c_str())});
}
