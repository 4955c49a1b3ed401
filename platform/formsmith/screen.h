// Where messages, modal forms and the progress of long work reach a person. The program installs a
// screen, and so does a test that plays the person. Without one, a message goes to the log, a
// question gets its safe answer, a modal form is cancelled and work goes on unseen.
#pragma once

#include <cstddef>
#include <string>
#include <vector>

class FormWinTag;
struct ScreenReport;

struct ScreenMessage {
    enum Kind { information, warning, error, question };

    Kind kind;
    std::string title;  // may be empty
    std::string text;
    std::vector<std::string> buttons;
    // The button that changes nothing: also the answer when the message is just put away.
    std::size_t safe = 0;
    std::string help;  // the anchor of a help topic, or empty
};

struct ScreenProgress {
    std::string text;  // what the application is busy with
    int total = 0, done = 0;
    bool canStop = false;
};

class Screen {
  public:
    virtual ~Screen() = default;
    // A script's next lines are meant for other things than a form that opens by itself.
    virtual bool IsPerson() const { return true; }
    // Answers the place of the chosen button.
    virtual std::size_t Show(const ScreenMessage& message) = 0;
    // Lets a person use the form until it is no longer open. It lives as long as the call.
    virtual void Run(FormWinTag& form) = 0;
    // Called when work begins and after each step, with null when all work is over. False says that
    // the person wants it to stop.
    virtual bool ShowProgress(const ScreenProgress* progress) { return true; }
    // A screen that doesn't turn pages shows it as one message.
    virtual void ShowReport(const ScreenReport& report);
};

// Answers the screen that was installed before. The caller keeps both.
Screen* SetScreen(Screen* screen);
// Null without one.
Screen* GetScreen();

std::size_t ShowMessage(const ScreenMessage& message);
