// The wizard for a company whose items have one unit each: it ends as soon as that unit is chosen,
// with the set that stands for it.
#pragma once

#include "lists/units/uomnewadvancedwizard.h"

namespace UOMWizards {

class UOMNewSimpleWizard : public UOMNewAdvancedWizard {
  public:
    void OnPaneCreated(FormMgrTag* form, short pane) override;
    bool OnFinish(short pane) override;
    void OnDataChanged(FormMgrTag* form, short object) override;
    // With a name for the unit, it begins where that is completed.
    short GetFirstPane() override;
    void SetPrevNextAndHapID(short pane, short& previous, short& next,
                             Util::TString& help) override;

  private:
    Pane GetPaneAfterBase() const {
        return GetStandardBase() == LastBaseID() ? ownBasePane : noPane;
    }
};

}  // namespace UOMWizards
