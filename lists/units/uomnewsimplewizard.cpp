/*
 * Shortens the advanced wizard to the choice of one unit. The base pane is the last unless the
 * person picks the button for a unit of their own, which adds the own-base pane. Finishing checks
 * the pane it happens on, settles the base unit and creates the set, whose record number is kept
 * only on success.
 */
#include "lists/units/uomnewsimplewizard.h"

#include "lists/units/el_cunit.h"

namespace UOMWizards {

short UOMNewSimpleWizard::GetFirstPane() {
    if (GetBaseUnitName().IsEmpty()) return typePane;
    SetBaseUnitStrName(GetBaseUnitName());
    SetUOMSetType(otherTypeButton);
    return ownBasePane;
}

void UOMNewSimpleWizard::SetPrevNextAndHapID(short pane, short& previous, short& next,
                                             Util::TString& help) {
    UOMNewAdvancedWizard::SetPrevNextAndHapID(pane, previous, next, help);
    if (pane == ownBasePane) next = noPane;
    if (pane != basePane) return;
    // With three bases LastBaseID is 109 - 1 + 3 = 111, so a choice of 111 leads to ownBasePane
    // and 109 ends the wizard.
    next = GetPaneAfterBase();
    help = "HAP_INVTRY_SELECT_UOM";
}

void UOMNewSimpleWizard::OnDataChanged(FormMgrTag*, short object) {
    if (object >= firstBaseButton && object <= lastBaseButton) SetNextPaneID(GetPaneAfterBase());
}

// The panes don't speak of a base unit where there is no other.
void UOMNewSimpleWizard::OnPaneCreated(FormMgrTag* form, short pane) {
    UOMNewAdvancedWizard::OnPaneCreated(form, pane);
    const auto write = [&](short object, WizardText::Entry text) {
        FormWinSetObjTitle(form, object, UnitText(text).c_str());
    };
    if (pane == basePane) {
        write(wizardPaneTitle, WizardText::selectUnitTitle);
        write(baseExplanation, WizardText::selectUnitExplanation);
    } else if (pane == ownBasePane) {
        write(wizardPaneTitle, WizardText::defineUnitTitle);
        write(ownBaseExplanation, WizardText::defineUnitExplanation);
    }
}

bool UOMNewSimpleWizard::OnFinish(short pane) {
    if (pane == basePane && !ValidateBase()) return false;
    if (pane == ownBasePane && !ValidateOtherBase()) return false;
    // Has to precede the creation of the set, which reads its name and abbreviation from the base
    // unit settled here.
    InitBaseUnit();
    CUnit set(0, featurePlain);
    const ResultCode result =
        CUnit::CreateUnitSetSimple(set, GetBaseUnitName(), GetBaseAbbrv(), UOM_CREATE_VISIBLE);
    if (Result::Failed(result)) {
        EdListHandleReturn(result, &set, nullptr);
        return false;
    }
    m_unitRecNum = set.GetRecNum();
    return true;
}

}  // namespace UOMWizards
