// Commands: what other parts of the application can be asked for by a text such as
// "ovw:display_edlist?ListType=7&View=0". Libraries add their commands to OVCommands when the
// application has started its modules (CNotifyInitMod).
#pragma once

#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "platform/basekit/result.h"
#include "platform/basekit/status.h"
#include "platform/commandhub/arguments.h"

class AConstrictorList;
class EdListWindow;
class OVCommandMap;

class OVCommand {
  public:
    OVCommand(const char* name, const char* visibleName, const char* helpDescription)
        : m_name(name), m_visibleName(visibleName), m_helpDescription(helpDescription) {}
    virtual ~OVCommand() = default;
    virtual ResultCode Execute(CArguments& arguments, OVCommandMap& commands) = 0;
    // Whether the application's menus and links may run it while a modal form is open.
    virtual bool IsExecutableFromModalState() const { return false; }

    // From then on it is constricted, and can't be run, unless they hold.
    void AddConstrictors(const AConstrictorList& conditions);
    bool IsConstricted() const;

    const std::string& GetName() const { return m_name; }
    const std::string& VisibleName() const { return m_visibleName; }
    const std::string& HelpDescription() const { return m_helpDescription; }

  private:
    std::string m_name;
    std::string m_visibleName;
    std::string m_helpDescription;
    std::vector<std::shared_ptr<const AConstrictorList>> m_conditions;
};

class OVCommandMap {
  public:
    // A list window has commands of its own, which act on what is selected there.
    explicit OVCommandMap(EdListWindow* window = nullptr) : m_window(window) {}

    // Null for the commands of the whole application.
    EdListWindow* GetHWND() const { return m_window; }

    // Takes the command over. It answers to its name in place of an earlier one.
    void Add(OVCommand* command);
    // An earlier command of that name answers again.
    void Remove(std::string_view name);
    bool Exists(std::string_view name) const { return Command(name) != nullptr; }
    // Null when there is no such command.
    OVCommand* Command(std::string_view name) const;
    // The status has the command's result code; it says what is wrong with a text that can't be
    // run.
    Util::Status Execute(std::string_view text);

  private:
    EdListWindow* m_window;
    std::vector<std::unique_ptr<OVCommand>> m_commands;
};

extern OVCommandMap OVCommands;

// Stands before the application's command of the same name: completes the arguments and runs it.
class OVChainCommand : public OVCommand {
  public:
    explicit OVChainCommand(const char* command) : OVCommand(command, "", "") {}
    // Fails when the application has no such command.
    ResultCode Execute(CArguments& arguments, OVCommandMap& commands) override;
};

// Runs the command as the front list window has it, and otherwise as the application has it.
Util::Status ExecuteCommandInCurrentContext(std::string_view text);
