/*
 * Asks for the mode of units of measure, saves it as a preference and, if a set is wanted too,
 * goes on as the simple or the advanced wizard. The handlers deal with the mode pane themselves
 * and pass the other panes to a base class. The chosen mode and the box for creating a set are
 * shared with those classes and decide which panes follow.
 */
#include "lists/units/uomenablewizard.h"

#include "platform/choicebook/prefs.h"
#include "platform/commandhub/command.h"
#include "platform/formsmith/messages.h"

namespace UOMWizards {

bool UOMEnableWizard::HasMode() const {
    if (GetEnablePrefMode() != UOM_OFF) return true;
    Util::Ops::Log(Util::Ops::hardError,
                   "Unknown UOM mode, not UOM_MODE_ADVANCED, or UOM_MODE_SIMPLE.");
    return false;
}

bool UOMEnableWizard::ValidateMode() const {
    if (GetEnableMode() != 0) return true;
    OVErrorMsgO(0, std::source_location::current(), UnitText(WizardText::modeMissing).c_str(),
                false);
    return false;
}

void UOMEnableWizard::SetPrevNextAndHapID(short pane, short& previous, short& next,
                                          Util::TString& help) {
    if (pane == modePane) {
        next = GetCreateSet() ? typePane : noPane;
        return;
    }
    if (pane != typePane && !HasMode()) return;
    if (IsSimple()) {
        UOMNewSimpleWizard::SetPrevNextAndHapID(pane, previous, next, help);
    } else {
        UOMNewAdvancedWizard::SetPrevNextAndHapID(pane, previous, next, help);
    }
    // The base class knows no pane before this one, so its answer is replaced after the call;
    // otherwise there would be no way back to the mode.
    if (pane == typePane) previous = modePane;
}

void UOMEnableWizard::OnPaneCreated(FormMgrTag* form, short pane) {
    if (pane == modePane) {
        Show(form, GetContext() != contextModeOnly, createSetBox);
    } else if (IsSimple()) {
        UOMNewSimpleWizard::OnPaneCreated(form, pane);
    } else {
        UOMNewAdvancedWizard::OnPaneCreated(form, pane);
    }
}

void UOMEnableWizard::OnDataChanged(FormMgrTag* form, short object) {
    if (object == createSetBox) {
        SetNextPaneID(GetCreateSet() ? typePane : noPane);
    } else if (HasMode() && IsSimple()) {
        UOMNewSimpleWizard::OnDataChanged(form, object);
    }
}

// The buttons of a pane are links to help topics.
void UOMEnableWizard::OnButtonClick(FormMgrTag* form, short, short object) {
    const FormObjTag* link = form->Find(object);
    if (!link || link->kind != FormObjTag::button) return;
    ExecuteCommandInCurrentContext("ovw:ovhelp?action=show&hapid=" + link->help +
                                   "&scope=topic&mode=default")
        .LogFailure();
}

bool UOMEnableWizard::OnNext(short pane, short& next) {
    return pane == modePane ? ValidateMode() : UOMNewAdvancedWizard::OnNext(pane, next);
}

// The preference is saved before the set is made. If saving fails, no set is made; if making the
// set fails, the preference stays saved. With contextModeOnly the preference isn't written here.
bool UOMEnableWizard::OnFinish(short pane) {
    if (!ValidateMode()) return false;
    if (GetContext() != contextModeOnly) {
        const Util::Status saved = PrefsChange(
            [&](PrefsTag& preferences) { preferences.SetUoMFeature(GetEnablePrefMode()); });
        if (saved.Failed()) {
            OVWarnMsgO(saved.GetMessage().c_str());
            return false;
        }
    }
    if (!GetCreateSet()) return true;
    return IsSimple() ? UOMNewSimpleWizard::OnFinish(pane) : UOMNewAdvancedWizard::OnFinish(pane);
}

}  // namespace UOMWizards
