/*
 * Finds commands by name and runs them from a text. A map owns its commands in the order they were
 * added, and searching from the back lets the newest of a name answer. Running a text looks up the
 * name, refuses a constricted command, parses the arguments and only then calls the command.
 */
#include "platform/commandhub/command.h"

#include <algorithm>

#include "platform/commandhub/constrictors.h"

OVCommandMap OVCommands;

void OVCommand::AddConstrictors(const AConstrictorList& conditions) {
    m_conditions.push_back(std::make_shared<AConstrictorList>(conditions));
}

bool OVCommand::IsConstricted() const {
    return !std::ranges::all_of(m_conditions, [](const auto& list) { return list->Holds(); });
}

void OVCommandMap::Add(OVCommand* command) {
    if (command) m_commands.emplace_back(command);
}

void OVCommandMap::Remove(std::string_view name) {
    // Just this one goes, compared by address. For an unknown name it is null and matches nothing,
    // as Add stores no null.
    const OVCommand* newest = Command(name);
    std::erase_if(m_commands, [=](const auto& command) { return command.get() == newest; });
}

OVCommand* OVCommandMap::Command(std::string_view name) const {
    for (auto command = m_commands.rbegin(); command != m_commands.rend(); ++command)
        if ((*command)->GetName() == name) return command->get();
    return nullptr;
}

ResultCode OVChainCommand::Execute(CArguments& arguments, OVCommandMap&) {
    OVCommand* next = OVCommands.Command(GetName());
    // A chain command that is itself in OVCommands would find itself here and call itself without
    // end.
    return next && next != this ? next->Execute(arguments, OVCommands) : Result::fail;
}

Util::Status OVCommandMap::Execute(std::string_view text) {
    const auto refuse = [&](const char* what) {
        return Util::Status(Result::invalidArgument, "\"" + std::string(text) + "\" " + what);
    };
    // "ovw:display_edlist?View=0" splits into the name "ovw:display_edlist" and the arguments
    // "View=0"; without a "?" the whole text is the name.
    const std::size_t question = text.find('?');
    OVCommand* command = Command(text.substr(0, question));
    if (!command) return refuse("is no command of this application.");
    if (command->IsConstricted()) return refuse("isn't available in this company.");
    auto arguments =
        CArguments::Parse(question == text.npos ? std::string_view() : text.substr(question + 1));
    if (!arguments) return refuse("has arguments that can't be read.");
    const ResultCode result = command->Execute(*arguments, *this);
    return {result, Result::Failed(result) ? "\"" + std::string(text) + "\" failed." : ""};
}
