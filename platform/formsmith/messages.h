// Message boxes. Their texts are resources of the main window module: numbered messages, some of
// which are entries of the string list 2000 instead, and action messages, which offer a person
// things to do besides Cancel:
//
//     [message.295]
//     text = "This is your default shipping method ..."
//     [action.15018]
//     text = "This shipping method can't be deleted ..."
//     actions = {18 = "Make Inactive"}
#pragma once

#include <source_location>
#include <string>

#include "platform/hostframe/app_msg.h"
#include "platform/windows/handles.h"

class FormWinTag;

// What a box says: a numbered message or a ready text.
class OVMessage {
  public:
    OVMessage(int number);
    OVMessage(const char* text) : m_text(text) {}

    const std::string& GetText() const { return m_text; }

  private:
    std::string m_text;
};

void OVInfoMsgO(const OVMessage& message);
void OVWarnMsgO(const OVMessage& message);
// The title and the anchor of the help topic may be empty.
void OVWarnMsgWithHelpO(const char* title, const OVMessage& message, const char* helpAnchor);
// The warning of something that goes on all the same.
inline void OVWarnMsgO3(const OVMessage& message) { OVWarnMsgO(message); }
void OVErrorMsgO(int, const std::source_location& where, const OVMessage& message, bool);

// Asks yes or no. Whoever just puts the question away has said no.
bool OVConfirmMsgO(const OVMessage& title, const OVMessage& question);

// Answers the number of the chosen action, 0 when none was chosen. Without actions it only tells.
int OVActionMessageO(HINSTANCE module, int number);
int OVActionMessageWithHelpO(HINSTANCE module, int number, const char* helpAnchor);

// What can't be done while others have the company file open, by the number of the feature.
class MU_SUOnlyMessage {
  public:
    explicit MU_SUOnlyMessage(int feature) : m_feature(feature) {}
    void SetFeatureRes(int feature) { m_feature = feature; }
    void ShowMessage() const;

  private:
    int m_feature;
};

// A warning that is shown after the current operation. Make it with `new`.
class DelayedWarnMsg : public AppMsg {
  public:
    explicit DelayedWarnMsg(const OVMessage& message) : m_message(message) {}
    void ProcessMsg() override { OVWarnMsgO(m_message); }

  private:
    OVMessage m_message;
};

// The same about an object of a form, which then gets the focus if the form is still open.
void FormWinDelayedWarnMsg(FormWinTag* form, const OVMessage& message, short object);

// The caption of a standard button, see buttons.toml.
std::string ButtonText(int number);
