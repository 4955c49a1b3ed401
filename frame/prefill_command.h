// A command of a list window that hands what is selected there to the application's command of the
// same name. With nothing selected, that command gets the arguments as they are.
#pragma once

#include <string>

#include "platform/commandhub/command.h"
#include "platform/rollbook/list_window.h"

template <class Element>
class PrefillCommand : public OVChainCommand {
  public:
    // `argument` is the name under which the other command expects the element.
    PrefillCommand(const char* command, const char* argument)
        : OVChainCommand(command), m_argument(argument) {}

    ResultCode Execute(CArguments& arguments, OVCommandMap& commands) override {
        Element selected(featurePlain);
        GetSelected(commands.GetHWND(), selected);
        if (selected.IsValid() && Accepts(selected)) {
            CArguments withElement;
            withElement.PutEdListElem(m_argument, selected);
            return OVChainCommand::Execute(withElement, commands);
        }
        OVChainCommand::Execute(arguments, commands);
        return Result::ok;
    }

  protected:
    virtual void GetSelected(EdListWindow* window, Element& selected) const {
        EdListGetClassFromWindow(window, selected);
    }
    virtual bool Accepts(const Element&) const { return true; }

  private:
    const std::string m_argument;
};
