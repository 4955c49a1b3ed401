// The commands by which the application runs the wizards of units of measure.
#include "lists/units/uomenablewizard.h"
#include "platform/commandhub/command.h"
#include "platform/filewarden/company_file.h"
#include "platform/hostframe/notifications.h"
#include "platform/toolbench/notify.h"

namespace UOMWizards {
namespace {

// Holds what the wizard commands share, so that each derived struct supplies just its texts. A
// Wizard has to be default constructible and offer SetContext for the command's arguments and
// RunWizard.
template <class Wizard>
class WizardCommand : public OVCommand {
  public:
    WizardCommand(const char* name, const char* visibleName, const char* withoutCompany)
        : OVCommand(name, visibleName, "Context = InvocationContext"),
          m_withoutCompany(withoutCompany) {}

    ResultCode Execute(CArguments& arguments, OVCommandMap&) override {
        // Without an open company file the message is logged and the result is still ok, so a
        // caller cannot tell from it whether the wizard ran.
        if (!DBMgr::DBManager::GetActiveFileMgr()) {
            Util::Ops::Log(Util::Ops::hardError, m_withoutCompany);
            return Result::ok;
        }
        // Each run gets a fresh wizard, so nothing carries over from the last one. It receives its
        // arguments before it starts.
        Wizard wizard;
        wizard.SetContext(arguments);
        wizard.RunWizard();
        return Result::ok;
    }

  private:
    // Keeps the pointer and not a copy, so the text has to outlive the command; the string
    // literals passed below do.
    const char* const m_withoutCompany;
};

struct UOMNewAdvancedWizardCommand final : WizardCommand<UOMNewAdvancedWizard> {
    UOMNewAdvancedWizardCommand()
        : WizardCommand("ovw:uom_new_advanced_wizard", "Create a new UOM set.",
                        "A company file must be open to use this command.") {}
};

struct UOMNewSimpleWizardCommand final : WizardCommand<UOMNewSimpleWizard> {
    UOMNewSimpleWizardCommand()
        : WizardCommand("ovw:uom_new_simple_wizard", "Create a new UOM.",
                        "A company file must be open to use New Simple Wizard Command.") {}
};

struct UOMEnableWizardCommand final : WizardCommand<UOMEnableWizard> {
    UOMEnableWizardCommand()
        : WizardCommand("ovw:uom_enable_wizard", "Enable the UOM feature.",
                        "A company file must be open to use the Enable Wizard Command.") {}
    // Of the three commands, only this one declares that it can run from a modal state.
    bool IsExecutableFromModalState() const override { return true; }
};

class UOMWizardsInitMod final : CNotify<CNotifyInitMod> {
    void OnNotify(const CNotifyInitMod*) override {
        // The commands are added on this notification and not while static objects are
        // constructed, since C++ fixes no order for those across source files.
        OVCommands.Add(new UOMNewAdvancedWizardCommand);
        OVCommands.Add(new UOMNewSimpleWizardCommand);
        OVCommands.Add(new UOMEnableWizardCommand);
    }
} addWizardCommands;

}  // namespace
}  // namespace UOMWizards
