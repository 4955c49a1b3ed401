/*
 * Runs the form in which a set of units is edited. BuildEditForm loads the units and binds the
 * fields; SetUnit loads them again and fills the ratio title and the drop-downs. Default units are
 * kept as positions in the set's list of units, so reloading that list goes together with taking
 * the choices anew. SaveChildren leaves a backup in m_beforeSave, which FormProc restores if the
 * save fails and discards in either case.
 */
#include "lists/units/uomeditset.h"

#include <algorithm>

#include "lists/units/unit_binders.h"
#include "lists/units/uomeditsetconvtable.h"
#include "platform/rollbook/session.h"

using Util::Ops::Verify;

namespace {

std::string NameInDropDown(const CUnit& unit) {
    return UnitText(EditorText::nameAndAbbreviation, {unit.GetName(), unit.GetAbbv()});
}

// Null where the form lacks the field, as with a form that doesn't show the default units.
PickListTag* FindDropDown(FormWinTag* form, short field) {
    const FormObjTag* object = form->Find(field);
    return object ? object->GetPickList() : nullptr;
}

}  // namespace

// -- The form

bool UOMEditSet::AlreadyEditing(const CUnit* unit) {
    if (!Verify(unit, "pUnit != NULL") || !Verify(unit->GetList(), "pEdList != NULL")) return false;
    // The forms' elements are compared by value, since a form may hold another object for the same
    // unit.
    const bool isOpen = std::ranges::any_of(EdListGetEditForms(unit->GetList()), [&](auto* form) {
        return *EdListGetFormElement(form) == *unit;
    });
    if (isOpen) WarnOfUnit(EditorText::editedElsewhere);
    return isOpen;
}

FormWinTag* UOMEditSet::BuildEditForm(EdListEditData* edit, FormWinTag* parent,
                                      unsigned char modal) {
    auto* editor = static_cast<UOMEditSet*>(edit->editState);
    if (!Verify(editor, "pUOMEditSet != NULL")) return nullptr;
    if (!CUnit::IsUOMFeatureAvailable()) {
        Util::Ops::Log(Util::Ops::hardError,
                       "UOMEditSet::BuildEditForm called when UOM feature is turned off.");
        return nullptr;
    }
    auto* set = static_cast<CUnit*>(edit->element);
    // Comes before the form is created, because the getters behind the base unit's bindings read
    // m_pBaseUnit.
    editor->TakeUnits(set);
    std::vector<FormBinding> bindings{{UnitForm::baseNameField, editor->BaseNameBinder()},
                                      {UnitForm::baseAbbreviationField, editor->BaseAbbrvBinder()},
                                      {UnitForm::setInactiveBox, set->IsHiddenBinder()}};
    const bool isAdvanced = CUnit::GetUOMFeatureType() == UOM_ADVANCED;
    if (isAdvanced) {
        bindings.emplace_back(UnitForm::setNameField, set->ListNameBinder());
        bindings.emplace_back(UnitForm::unitsTable, ConversionsTableProc);
        // Each binder points to a Default and its listeners inside the editor, so the editor has
        // to outlive the form's use of them.
        for (Default* choice : editor->GetDefaults()) {
            bindings.emplace_back(choice->field,
                                  MakeBinderWithSite(choice, &Default::Set, &Default::Get, nullptr,
                                                     choice->listeners),
                                  PickListNew());
        }
    }
    return FormWinCreate(GetOVListsInstance(), isAdvanced ? advancedForm : simpleForm, FormProc,
                         set->GetDiskDataPtr(), set->GetRecNum(), parent, 0, 0, edit, modal,
                         nullptr, bindings);
}

std::int64_t UOMEditSet::FormProc(FormWinTag* form, FormEventType event, FormObjTag* object,
                                  short objectId, std::int64_t lData1, std::int64_t lData2) {
    const auto usual = [&] {
        return EdListEditProc(form, event, object, objectId, lData1, lData2);
    };
    const auto* edit = static_cast<EdListEditData*>(FormWinGetRefCon(form));
    if (!Verify(edit, "pExtraInfo != NULL")) return 0;
    auto* editor = static_cast<UOMEditSet*>(edit->editState);
    if (!Verify(editor, "pEditSet != NULL")) return usual();
    switch (event) {
        case formSave: {
            // The engine says why the set wasn't saved, and the form stays open with all changes.
            const std::int64_t failed = usual();
            // A save can fail before SaveChildren has made a backup, and then there is nothing to
            // restore.
            if (failed && editor->m_beforeSave) editor->m_beforeSave->Restore();
            // Dropped after success too, so a later failure can't bring back an outdated state.
            editor->m_beforeSave.reset();
            return failed;
        }
        case formIsDirty:
            if (const std::int64_t isDirty = usual()) return isDirty;
            // Only the advanced form binds the default units, so only there can a choice of them
            // make the form dirty.
            return form->id == advancedForm ? editor->IsDirty() : 0;
        default:
            return usual();
    }
}

void UOMEditSet::TakeUnits(CUnit* set) {
    // The reset comes first, and the base unit is fetched after it, so m_pBaseUnit doesn't stay
    // with a unit from before the reset.
    set->ResetInternals();
    m_pUnitSet = set;
    m_pBaseUnit = set->GetConvUnit(set->GetBaseRecNum());
}

void UOMEditSet::SetUnit(FormWinTag* form, CUnit* unit) {
    if (!Verify(unit, "pCUnit != NULL") || !Verify(unit->IsValid(), "pCUnit->IsValid()") ||
        !Verify(unit->IsUnitSet(), "pCUnit->IsUnitSet()") || !Verify(form, "hFormWin != NULL")) {
        return;
    }
    m_hFormWin = form;
    EdListRefreshList(unit->GetList()).LogFailure();
    // Agreements belong to the changes that are now given up, so the person is asked again about
    // small ratios and the base unit.
    m_confirmedRatios.clear();
    m_asksAboutBase = true;
    TakeUnits(unit);
    if (form->id == advancedForm) {
        InitRatioCol();
    } else if (form->id != simpleForm) {
        Util::Ops::Log(Util::Ops::hardError, "UOMEditSet::SetUnit unknown form ID.");
    }
    // Also for a form that doesn't show the default units, or saving it would lose them.
    InitDefaultLists(form, true);
    FormMgrRefresh(form, 1);
}

void UOMEditSet::OnNotify(const CNotifyDataEdListElementForUI* change) {
    if (!change || change->m_list != GetUnitListPtr()) return;
    if (!m_pUnitSet || m_pUnitSet->IsNew() || !Verify(m_hFormWin, "m_hFormWin != NULL")) return;
    if (change->m_kind == elementDeleted) {
        Util::Ops::Log(Util::Ops::hardError, "Shouldn't ever get a delete.");
    }
    // With the lock it is the editor's own change.
    if (change->m_kind != elementChanged || m_pUnitSet->IsWriteLocked()) return;
    // Another unit moves the positions of the default units too. After a rollback nobody knows what
    // is different.
    const auto* changed = static_cast<const CUnit*>(change->m_element);
    if (!changed || *changed == *m_pUnitSet || changed->GetParent() == *m_pUnitSet) {
        // Choices of default units that weren't saved are lost here, since SetUnit takes them from
        // the set again.
        SetUnit(m_hFormWin, m_pUnitSet);
    }
}

void UOMEditSet::FieldDataChanged(FormWinTag* form, short object) {
    const bool isName = object == UnitForm::baseNameField;
    if (!isName && object != UnitForm::baseAbbreviationField) return;
    if (form->id == simpleForm || !HasBaseUnit()) return;
    if (m_asksAboutBase && !OVConfirmMsgO(UnitText(EditorText::warning).c_str(),
                                          UnitText(EditorText::baseChanged).c_str())) {
        // m_pBaseUnit already has the typed text, so the old one is read from the stored record.
        // m_asksAboutBase stays true, and the next change asks again.
        const CUnit stored(m_pBaseUnit->GetRecNum(), featurePlain);
        isName ? SetBaseName(stored.GetName(), {}) : SetBaseAbbrv(stored.GetAbbv(), {});
        FormWinRefreshObj(form, object);
        return;
    }
    // One agreement covers all further changes of the base name and abbreviation until SetUnit
    // runs again.
    m_asksAboutBase = false;
    ModifyDefaultLists(form, m_pBaseUnit);
    // The column's title contains the base abbreviation but not the name.
    if (!isName) InitRatioCol();
}

// -- The base unit

bool UOMEditSet::HasBaseUnit() const { return Verify(m_pBaseUnit.get(), "m_pBaseUnit.get()"); }

// Without a base unit the getters answer null, while the setters and validators fail, so the bound
// fields can call them at any time.
const char* UOMEditSet::GetBaseName() const {
    return HasBaseUnit() ? m_pBaseUnit->GetListName() : nullptr;
}
const char* UOMEditSet::GetBaseAbbrv() const {
    return HasBaseUnit() ? m_pBaseUnit->GetAbbv() : nullptr;
}
ResultCode UOMEditSet::SetBaseName(const char* name, CBFunctor0 sender) {
    return HasBaseUnit() ? m_pBaseUnit->SetName(name, sender) : Result::fail;
}
ResultCode UOMEditSet::SetBaseAbbrv(const char* abbreviation, CBFunctor0 sender) {
    return HasBaseUnit() ? m_pBaseUnit->SetAbbv(abbreviation, sender) : Result::fail;
}
ResultCode UOMEditSet::ValidateBaseName(const Util::TString& name) {
    return HasBaseUnit() ? m_pBaseUnit->ValidateName(name.c_str()) : Result::fail;
}
ResultCode UOMEditSet::ValidateBaseAbbrv(const Util::TString& abbreviation) {
    return HasBaseUnit() ? m_pBaseUnit->ValidateAbbv(abbreviation.c_str()) : Result::fail;
}

BinderOf<const char*>* UOMEditSet::BaseNameBinder() {
    return MakeBinderWithSite(this, &UOMEditSet::SetBaseName, &UOMEditSet::GetBaseName,
                              &UOMEditSet::ValidateBaseName, m_baseNameListeners);
}
BinderOf<const char*>* UOMEditSet::BaseAbbrvBinder() {
    return MakeBinderWithSite(this, &UOMEditSet::SetBaseAbbrv, &UOMEditSet::GetBaseAbbrv,
                              &UOMEditSet::ValidateBaseAbbrv, m_baseAbbrvListeners);
}

// -- The default units

ResultCode UOMEditSet::Default::Set(std::size_t chosen, CBFunctor0 sender) {
    // Stored before the listeners are told, so one that calls Get in response finds the new
    // position. The sender is left out, as the change came from it.
    position = chosen;
    listeners.AdviseAllExcept(sender);
    return Result::ok;
}

std::optional<std::size_t> UOMEditSet::FindPosition(int recNum) const {
    // Hidden units are counted too, so the result is a position in the set's whole list and not a
    // row of the table or a drop-down.
    for (std::size_t position = 0; position < m_pUnitSet->GetConvUnitCount(); ++position) {
        if (m_pUnitSet->GetConvUnit(position)->GetRecNum() == recNum) return position;
    }
    return {};
}

void UOMEditSet::InitDefaultLists(FormWinTag* form, bool isFirstTime) {
    const std::size_t base = FindPosition(m_pUnitSet->GetBaseRecNum()).value_or(0);
    for (Default* choice : GetDefaults()) {
        // Only the shipping unit may be left blank; purchases and sales fall back on the base
        // unit.
        const bool isOptional = choice == &m_shipping;
        PickListTag* offered = FindDropDown(form, choice->field);
        PickListClear(offered);
        if (isOptional) PickListAddItem(offered, noPosition, "");
        std::size_t stored = isOptional ? noPosition : base;
        for (std::size_t position = 0; position < m_pUnitSet->GetConvUnitCount(); ++position) {
            const ConvUnit unit = m_pUnitSet->GetConvUnit(position);
            // A hidden unit is skipped before the comparison below, so an area whose stored unit
            // is inactive gets the fallback.
            if (unit->GetIsHidden()) continue;
            // One that a repair has brought back is still to get its texts.
            if (unit->GetRecNum() == m_pUnitSet->GetAreaUnit(choice->area)) stored = position;
            if (!*unit->GetName() || !*unit->GetAbbv()) continue;
            // The item's ID is the position in the set. If the second of three units is hidden,
            // the IDs are 0 and 2, and a choice still finds its unit.
            PickListAddItem(offered, position, NameInDropDown(*unit).c_str());
        }
        // Later calls only refill the lists and leave the current choices alone.
        if (isFirstTime) choice->Set(stored);
    }
}

void UOMEditSet::ModifyDefaultLists(FormWinTag* form, ConvUnit unit) {
    if (!Verify(unit.get(), "pConvUnit.get()") ||
        !Verify(unit->IsNotNew(), "pConvUnit->IsNotNew()")) {
        return;
    }
    // The unit is looked up by record number, which is why new units are turned away above.
    const auto position = FindPosition(unit->GetRecNum());
    if (!Verify(position.has_value(), "unitID >= 0 && unitID < count")) return;
    for (const Default* choice : GetDefaults()) {
        // The position serves as the item's ID here, as it does in InitDefaultLists.
        PickListSetItemText(FindDropDown(form, choice->field), *position,
                            NameInDropDown(*unit).c_str());
        FormWinRefreshObj(form, choice->field);
    }
}

std::optional<int> UOMEditSet::GetChosenUnit(const Default& choice) const {
    if (choice.position == noPosition) return {};
    const ConvUnit unit = m_pUnitSet->GetConvUnit(choice.position);
    return Verify(unit.get(), "unit.get() != 0") ? unit->GetRecNum() : 0;
}

long UOMEditSet::IsDirty() const {
    if (!m_pUnitSet || m_pUnitSet->IsNew()) return 0;
    for (const Default* choice : {&m_shipping, &m_sales, &m_purchase}) {
        // No choice is compared as 0, so a blank shipping unit is unchanged if the set's area unit
        // is 0 as well.
        if (GetChosenUnit(*choice).value_or(0) != m_pUnitSet->GetAreaUnit(choice->area)) return 1;
    }
    return 0;
}

bool UOMEditSet::SaveChildren() {
    // Taken before anything is written, so that FormProc can put the units back if any later step
    // of the save fails.
    m_beforeSave.emplace(*m_pUnitSet);
    // The units go first: a new one has no record number until it is saved, and the area units
    // below are stored by record number.
    if (!m_pUnitSet->SaveConvUnits()) return false;
    return std::ranges::all_of(GetDefaults(), [&](const Default* choice) {
        const std::optional<int> unit = GetChosenUnit(*choice);
        // An empty optional isn't equal to 0. So 0, for a position without a unit, leaves the area
        // as it is, empty deletes the area's unit, and any other number is stored. The first
        // failure ends the loop.
        return unit == 0 || !Result::Failed(unit ? m_pUnitSet->SetAreaUnit(choice->area, *unit)
                                                 : m_pUnitSet->DeleteAreaUnit(choice->area));
    });
}

// -- Removing units

void UOMEditSet::DeleteConvUnit(std::size_t position, ConvUnit unit) {
    // Only a stored unit has to give up its name under the rules for removal; a new one is just
    // hidden.
    if (unit->IsNotNew()) ReleaseUnitName(unit);
    // The unit stays in the list, so the positions of all others remain right.
    unit->SetIsHidden(true);
    const std::size_t base = FindPosition(m_pUnitSet->GetBaseRecNum()).value_or(0);
    for (Default* choice : GetDefaults()) {
        // If the removed unit was chosen for both sales and shipping, sales goes to the base unit
        // and shipping to none.
        if (choice->position == position) choice->Set(choice == &m_shipping ? noPosition : base);
    }
}

ResultCode UOMEditSet::ReleaseUnitName(ConvUnit unit) {
    const CUnit stored(unit->GetRecNum(), featurePlain);
    // A name that was cleared in the row is taken from the stored record, so the numbered name
    // always has something to start from.
    const std::string name = *unit->GetName() ? unit->GetName() : stored.GetName();
    // If either text is empty, the abbreviation is restored from the record, even if only the name
    // was cleared.
    if (!*unit->GetName() || !*unit->GetAbbv()) unit->SetAbbv(stored.GetAbbv());
    // Whatever was typed into its row, transactions go on counting with this ratio.
    if (stored.GetRatio().IsNeverSet()) {
        // A ratio that was never set is kept apart from one that was, so it is cleared instead of
        // copied.
        unit->ClearRatio();
    } else {
        unit->SetRatio(stored.GetRatio());
    }
    for (int count = 1;; ++count) {
        const std::string number = std::to_string(count);
        // The name is cut so that name and number fit into longestName. With a number text of
        // "[1]" three characters are kept free, with "[10]" four.
        const std::size_t room = CUnit::longestName - UnitText(EditorText::number, {number}).size();
        const std::string free = UnitText(EditorText::numberedName, {name.substr(0, room), number});
        std::size_t found = 0;
        // Inactive units are searched too, because they hold the names released earlier. If
        // "box[1]" is taken, the next round tries "box[2]".
        if (IsNameUnique(free.c_str(), 0, found, true)) return unit->SetName(free.c_str());
    }
}

// -- Focus and titles

TeskTableTag* UOMEditSet::FindTable(FormWinTag* form) const {
    const FormObjTag* object = form->Find(UnitForm::unitsTable);
    return Verify(object && object->rows, "hTable") ? object->rows.get() : nullptr;
}

void UOMEditSet::InitRatioCol() {
    // Works on m_hFormWin, so SetUnit must have stored the form before this can set a title.
    if (!Verify(m_hFormWin, "m_hFormWin") || !HasBaseUnit()) return;
    if (TeskTableTag* table = FindTable(m_hFormWin)) {
        TableSetColumnTitle(table, UOMEditSetConvTable::ratioColumn,
                            UnitText(EditorText::ratioColumn, {GetBaseAbbrv()}).c_str());
    }
}

void UOMEditSet::SelectField(FormWinTag* form, ConvUnit unit, std::size_t position, short part) {
    // The base unit has fields of its own outside the table. Any part other than the name leads to
    // its abbreviation, a ratio included.
    if (unit->GetRecNum() == m_pUnitSet->GetBaseRecNum()) {
        FormWinSelectObj(
            form, part == unitName ? UnitForm::baseNameField : UnitForm::baseAbbreviationField, 0);
    } else if (TeskTableTag* table = form->id == advancedForm ? FindTable(form) : nullptr) {
        // The table doesn't show every unit, so the position has to be converted to a visible row.
        // On the simple form a unit other than the base selects nothing.
        const auto row = UOMEditSetConvTable(this).ConvertActualToVisibleRow(position);
        FormWinSelectObj(form, UnitForm::unitsTable, 0);
        // The part serves as the column, which is why UnitPart follows the order of the columns.
        TableSelectRow(table, static_cast<int>(row), false, part, false);
    }
}
