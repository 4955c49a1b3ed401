// A command of the application with its arguments as they are, not written into a text.
#pragma once

#include "platform/commandhub/command.h"

struct CCommandAndArgs {
    std::string command;
    CArguments arguments = {};
};

// Fails when the application has no such command.
inline ResultCode ExecuteCommand(CCommandAndArgs wanted) {
    OVCommand* command = OVCommands.Command(wanted.command);
    return command ? command->Execute(wanted.arguments, OVCommands) : Result::invalidArgument;
}
