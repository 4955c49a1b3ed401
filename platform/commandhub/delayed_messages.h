// What the application does or shows once the current operation is over.
#pragma once

#include <string>
#include <utility>

#include "platform/commandhub/command.h"
#include "platform/hostframe/app_msg.h"
#include "platform/toolbench/notify.h"

// An occasion at which the application may have a tip or an offer for the user.
struct CNotifyDataInProductMessage {
    std::string m_name, m_category;
};

// Make it with `new`.
class DelayedInProductMessage final : public AppMsg {
  public:
    DelayedInProductMessage(const char* name, int, const char* category)
        : m_message{name, category} {}
    void ProcessMsg() override { CNotify<CNotifyDataInProductMessage>::NotifyAll(m_message); }

  private:
    const CNotifyDataInProductMessage m_message;
};

inline void ExecuteCommandDelayed(std::string command) {
    struct Delayed final : AppMsg {
        explicit Delayed(std::string text) : command(std::move(text)) {}
        void ProcessMsg() override { ExecuteCommandInCurrentContext(command).LogFailure(); }
        const std::string command;
    };
    new Delayed(std::move(command));
}
