// The wizard that turns units of measure on. Its first pane asks whether items have one unit or
// several; if the person wants, it goes on as the wizard of that mode.
#pragma once

#include "lists/units/uomnewsimplewizard.h"

namespace UOMWizards {

class UOMEnableWizard : public UOMNewSimpleWizard {
  public:
    void OnPaneCreated(FormMgrTag* form, short pane) override;
    bool OnNext(short pane, short& next) override;
    bool OnFinish(short pane) override;
    void OnDataChanged(FormMgrTag* form, short object) override;
    void OnButtonClick(FormMgrTag* form, short pane, short object) override;
    short GetFirstPane() override { return modePane; }
    void SetPrevNextAndHapID(short pane, short& previous, short& next,
                             Util::TString& help) override;

  private:
    bool ValidateMode() const;
    bool IsSimple() const { return GetEnableMode() == simpleModeButton; }
    // Logs that there is none.
    bool HasMode() const;
};

}  // namespace UOMWizards
