#include "platform/extrapack/upgrade_flow.h"

#include "platform/formsmith/screen.h"

bool isUpgradeFlowEnabled = false;

void CUpgradeWizardError::Show(const char* text) const {
    ShowMessage({ScreenMessage::error, {}, text, {m_button}, 0, {}});
}
