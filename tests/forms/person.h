// Plays the person in front of the program: reads its messages, clicks their buttons, uses modal
// forms.
#pragma once

#include <algorithm>
#include <deque>
#include <functional>
#include <string>
#include <utility>
#include <vector>

#include "platform/formsmith/form.h"
#include "platform/formsmith/screen.h"
#include "platform/hostframe/app_msg.h"

class Person : public Screen {
  public:
    Person() : m_before(SetScreen(this)) {}
    ~Person() override {
        HearTheRest();
        SetScreen(m_before);
    }

    // Puts away the delayed messages that a test has left, so that they don't reach the next one.
    void HearTheRest() {
        clicks.clear();
        use = nullptr;
        meanwhile = nullptr;
        watch = nullptr;
        while (AppMsg::ProcessAll()) {
        }
    }

    // What was shown, and the captions of the buttons to click, one for each message. Where there
    // is none to click, the message is put away.
    std::vector<ScreenMessage> messages;
    std::deque<std::string> clicks;
    // What to do with a modal form.
    std::function<void(FormWinTag&)> use;
    // What happens while the next question is open.
    std::function<void()> meanwhile;
    // What to do about the progress of long work; false stops it.
    std::function<bool(const ScreenProgress*)> watch;

    std::size_t Show(const ScreenMessage& message) override {
        messages.push_back(message);
        if (meanwhile && message.buttons.size() > 1) std::exchange(meanwhile, nullptr)();
        if (clicks.empty()) return message.safe;
        const auto button = std::find(message.buttons.begin(), message.buttons.end(), clicks[0]);
        clicks.pop_front();
        return button == message.buttons.end() ? message.safe : button - message.buttons.begin();
    }
    void Run(FormWinTag& form) override {
        if (use) use(form);
    }
    bool ShowProgress(const ScreenProgress* progress) override { return !watch || watch(progress); }

  private:
    Screen* m_before;
};
