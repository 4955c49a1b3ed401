/*
 * Lets a person complete a new unit in a small form and save it into its set. RunOrvaAdd refuses
 * if the set is being edited, locks it, and runs the form with three fields bound to the unit's
 * name, abbreviation and ratio. FormProc finds its way back to the object through the edit data,
 * passes saving to the edit-list engine and answers validation with ValidateFields. That compares
 * the unit with the others in the set, so the lock has to last until the form closes.
 */
#include "lists/units/uomorvaadd.h"

#include <algorithm>

#include "lists/units/unit_binders.h"
#include "lists/units/uomeditset.h"
#include "platform/commandhub/command.h"
#include "platform/rollbook/list_locks.h"

namespace {

constexpr short addUnitForm = 10515, helpButton = 53;
// Two events that the application's forms engine sends and ours has no occasion for. The first asks
// the opposite of its flag; the second is for the edit-list engine.
constexpr FormEventType formAsksWithFlag{58}, formForEngine{90};

// Where the engine's edit data have room for whoever runs the form.
void*& RunnerOf(EdListEditData* edit) { return edit->reserved[1]; }

}  // namespace

// The unit is borrowed, not owned: the bound fields read and write it directly, so it must outlive
// the form. Its abbreviation starts out as a copy of its name.
bool UOMOrvaAdd::RunOrvaAdd(CUnit* unit, EdListEditData* edit, FormWinTag* parent) {
    m_pConvUnit = unit;
    m_unitSet.SetRecNum(unit->GetParent().GetRecNum());
    unit->SetAbbv(unit->GetName());
    // Must be set before the form is created, because FormProc reads it at the start of every
    // event.
    RunnerOf(edit) = this;

    // A lock keeps off other users, but not this one's editor.
    if (std::ranges::any_of(EdListGetEditForms(unit->GetList()), [&](const FormWinTag* form) {
            // Only a form that holds the write lock on this very set counts; one that has the set
            // open without that lock doesn't stop the addition.
            const CAbstractEdListElement* edited = EdListGetFormElement(form);
            return *edited == m_unitSet && edited->IsWriteLocked();
        })) {
        WarnOfUnit(EditorText::editedElsewhere);
        return false;
    }
    // Past this point the only way out leads through ReleaseWriteLock below. An early return added
    // in between would leave the set locked.
    if (!EdListElementAcquireLock(&m_unitSet, lockWrite, nullptr, 0, nullptr)) return false;

    using Self = UOMOrvaAdd;
    short button = 0;
    FormWinCreate(
        GetOVListsInstance(), addUnitForm, FormProc, unit->GetDiskDataPtr(), unit->GetRecNum(),
        parent, 0, 0, edit, true, &button,
        {{nameField, MakeBinderWithSite(this, &Self::SetConvName, &Self::GetConvName,
                                        &Self::ValidateConvName, m_nameListeners)},
         {abbreviationField, MakeBinderWithSite(this, &Self::SetConvAbbrv, &Self::GetConvAbbrv,
                                                &Self::ValidateConvAbbrv, m_abbreviationListeners)},
         {ratioField, MakeBinderWithSite(this, &Self::SetConvRatio, &Self::GetConvRatio,
                                         &Self::ValidateConvRatio, m_ratioListeners)}});
    m_unitSet.ReleaseWriteLock();
    return button == buttonOK;
}

std::int64_t UOMOrvaAdd::FormProc(FormWinTag* form, FormEventType event, FormObjTag* object,
                                  short objectId, std::int64_t lData1, std::int64_t lData2) {
    // The form's reference value is the edit data given to FormWinCreate, and its reserved slot
    // holds the object. Both casts must match the types stored there.
    auto& self =
        *static_cast<UOMOrvaAdd*>(RunnerOf(static_cast<EdListEditData*>(FormWinGetRefCon(form))));
    // Only the low byte of the flag is looked at: 0 gives 1, and 1 gives 0.
    if (event == formAsksWithFlag) return static_cast<std::uint8_t>(lData2) == 0;
    if (event == formSave || event == formNext || event == formForEngine) {
        return EdListEditProc(form, event, object, objectId, lData1, lData2);
    }
    switch (event) {
        case formCreated:
            self.SetUpForm(form);
            return 0;
        case formValidate:
            return self.ValidateFields(form);
        case formClicked:
            if (objectId == helpButton) {
                ExecuteCommandInCurrentContext("ovw:ovhelp?action=show&hapid=" + form->help)
                    .LogFailure();
            }
            return objectId == buttonOK ? clickSaveAndClose : clickGoOn;
        // Always yes, so the form counts as changed even if the person accepts what was filled in.
        case formIsDirty:
            return 1;
        case formFieldRefused:
            // The code of the refusal comes in lData1. An out-of-range ratio gets the message that
            // mentions the base unit; other refusals go to the list's general handler.
            if (objectId == ratioField && lData1 == UnitResult::ratioOutOfRange) {
                self.ShowInvalidRatioMessage();
            } else {
                EdListHandleReturn(static_cast<ResultCode>(lData1), self.m_pConvUnit, nullptr);
            }
            return 0;
        default:
            return 0;
    }
}

void UOMOrvaAdd::SetUpForm(FormWinTag* form) const {
    const CUnit base = GetBaseUnit();
    FormWinSetObjTitle(form, explanation,
                       UnitText(EditorText::defineUnit, {base.GetName()}).c_str());
    FormWinSetObjTitle(form, ratioLabel,
                       UnitText(EditorText::ratioLabel, {base.GetAbbv()}).c_str());
    FormWinSetObjFormat(form, ratioField, quantityFormat, 0);
    FormWinCenterWindow(form, true);
}

// This and the other bound methods check for the unit first. Without one, the texts read as null,
// the ratio as refBalEmptyQty, and setting or validating fails.
const char* UOMOrvaAdd::GetConvName() const {
    return HasUnit() ? m_pConvUnit->GetListName() : nullptr;
}
ResultCode UOMOrvaAdd::SetConvName(const char* name, CBFunctor0 sender) {
    return HasUnit() ? m_pConvUnit->SetName(name, sender) : Result::fail;
}
ResultCode UOMOrvaAdd::ValidateConvName(const char* name) {
    return HasUnit() ? m_pConvUnit->ValidateName(name) : Result::fail;
}
const char* UOMOrvaAdd::GetConvAbbrv() const {
    return HasUnit() ? m_pConvUnit->GetAbbv() : nullptr;
}
ResultCode UOMOrvaAdd::SetConvAbbrv(const char* abbreviation, CBFunctor0 sender) {
    return HasUnit() ? m_pConvUnit->SetAbbv(abbreviation, sender) : Result::fail;
}
ResultCode UOMOrvaAdd::ValidateConvAbbrv(const char* abbreviation) {
    return HasUnit() ? m_pConvUnit->ValidateAbbv(abbreviation) : Result::fail;
}
BalType UOMOrvaAdd::GetConvRatio() const {
    return HasUnit() ? m_pConvUnit->GetRatio() : refBalEmptyQty;
}
ResultCode UOMOrvaAdd::SetConvRatio(const BalType& ratio, CBFunctor0 sender) {
    return HasUnit() ? m_pConvUnit->SetRatio(ratio, sender) : Result::fail;
}
ResultCode UOMOrvaAdd::ValidateConvRatio(const BalType& ratio) {
    return HasUnit() ? m_pConvUnit->ValidateRatio(ratio) : Result::fail;
}

// Stops at the first problem, so the person sees one message at a time and lands in the field it
// concerns. The unit's own faults come before the comparison with the rest of the set.
int UOMOrvaAdd::ValidateFields(FormWinTag* form) {
    // Indexed by UnitPart, so the order here has to stay that of unitName, unitAbbreviation and
    // unitRatio.
    constexpr short fields[] = {nameField, abbreviationField, ratioField};
    constexpr short withText = 2;
    const auto refuse = [&](UnitPart part) {
        FormWinSelectObj(form, fields[part], withText);
        return 1;
    };
    if (!HasUnit()) return 1;
    if (const auto fault = UOMEditSet::FindFault(*m_pConvUnit)) {
        WarnOfUnit(fault->text);
        return refuse(fault->part);
    }
    if (Result::Failed(ValidateConvRatio(GetConvRatio()))) {
        ShowInvalidRatioMessage();
        return refuse(unitRatio);
    }
    if (!IsNameUnique(GetConvName())) {
        WarnOfUnit(EditorText::nameUsed, {GetConvName()});
        return refuse(unitName);
    }
    if (!IsAbbrvUnique(GetConvAbbrv())) {
        WarnOfUnit(EditorText::abbreviationUsed, {GetConvAbbrv()});
        return refuse(unitAbbreviation);
    }
    return 0;
}

// True if the test holds for no unit of the set. An invalid set is reported by Verify and also
// gives true, without any unit being looked at.
template <class Test>
bool UOMOrvaAdd::NoUnitOfSet(Test test) const {
    return !Util::Ops::Verify(m_unitSet.IsValid(), "m_pUnitSet") || !AnyPart(m_unitSet, test);
}

bool UOMOrvaAdd::IsNameUnique(const Util::TString& name) const {
    return NoUnitOfSet([&](const CUnit& unit) { return IsSameUnitText(unit.GetName(), name); });
}

// If a hidden unit is called "Case" with the abbreviation "cs", a new unit may take "cs" but not
// "Case".
bool UOMOrvaAdd::IsAbbrvUnique(const Util::TString& abbreviation) const {
    return NoUnitOfSet([&](const CUnit& unit) {
        return !unit.GetIsHidden() && IsSameUnitText(unit.GetAbbv(), abbreviation);
    });
}

// Shared by the refusal of the field itself and the check before saving, so both give the same
// text with the base unit's abbreviation.
void UOMOrvaAdd::ShowInvalidRatioMessage() const {
    WarnOfUnit(EditorText::ratioOutOfRange, {GetBaseUnit().GetAbbv()});
}
