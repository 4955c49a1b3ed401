// A form with a class behind it. All dialogs have the same procedure, which turns the form's events
// into calls; a dialog overrides those that it cares about, and keeps what a person enters in its
// own members.
#pragma once

#include <memory>
#include <string>
#include <vector>

#include "platform/formsmith/form.h"

class Dialog {
  public:
    Dialog() = default;
    // A copy isn't open.
    Dialog(const Dialog&) {}
    Dialog& operator=(const Dialog&) { return *this; }
    virtual ~Dialog() = default;

    // Returns when the form is closed, with the button that closed it: buttonCancel too when it
    // couldn't be opened.
    short RunModal(HINSTANCE module, short formId, FormWinTag* parent,
                   const std::vector<FormBinding>& bindings = {});
    // Returns at once; null when the form couldn't be opened. The dialog has to be made with `new`:
    // it is deleted with its form, or without one now.
    FormWinTag* OpenModeless(HINSTANCE module, short formId, FormWinTag* parent,
                             const std::vector<FormBinding>& bindings = {});

    // The form's reference value is the dialog.
    static std::int64_t Procedure(FormWinTag* form, FormEventType event, FormObjTag* object,
                                  short objectId, std::int64_t lData1, std::int64_t lData2);

  protected:
    // All is bound, and a person is about to see the form, with what its properties hold
    // afterwards. Closing it here refuses it.
    virtual void OnReady() {}
    // Asked before each change.
    virtual bool CanEdit() { return true; }
    // Whether a field may take a value, which is of its property's type.
    virtual bool OnEntered(short object, const void* value) { return true; }
    // The property didn't take it.
    virtual void OnRefused(short object, ResultCode result) {}
    virtual void OnChanged(short object) {}
    // A button; also a check box or a radio button, after OnChanged.
    virtual FormClickReturnType OnClicked(short object) { return clickGoOn; }
    // After OK. False keeps the form open.
    virtual bool OnSave() { return true; }
    // Whether a person is asked before the form is closed from outside.
    virtual bool IsDirty() { return false; }
    // Whether the menus behind a modal form may run the command.
    virtual bool AllowsCommand(int command) { return true; }
    // Gives the lines of a picture.
    virtual void OnDraw(FormObjTag& object, std::string& picture) {}
    // The last call; the form has let go of its binders.
    virtual void OnClosed() {}
    // All other events, with the answer that the form expects.
    virtual std::int64_t OnEvent(FormEventType event, FormObjTag* object, std::int64_t lData1,
                                 std::int64_t lData2) {
        return 0;
    }

    // Null while the dialog isn't open.
    FormWinTag* m_form = nullptr;

  private:
    std::unique_ptr<Dialog> m_self;  // of a modeless one
};
