// The flow that upgrades a company file from an older version of the application.
#pragma once

#include <string>

// True while the flow runs. Errors are then shown in its own box.
extern bool isUpgradeFlowEnabled;

class CUpgradeWizardError {
  public:
    void SetButtonName(const char* name) { m_button = name; }
    void Show(const char* text) const;

  private:
    std::string m_button;
};
