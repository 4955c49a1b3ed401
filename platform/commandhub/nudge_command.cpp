// The command that tells the application's guide for new users of a step. While the guide follows
// no flow of its own, the step's alternate name counts.
#include "platform/commandhub/command.h"
#include "platform/hostframe/notifications.h"
#include "platform/hostframe/nudge.h"
#include "platform/toolbench/notify.h"

namespace {

class LaunchNudge final : public OVCommand {
  public:
    LaunchNudge() : OVCommand("ovw:launch_nudge", "", "") {}
    ResultCode Execute(CArguments& arguments, OVCommandMap&) override {
        std::string event;
        if (!arguments.GetString("strAlternateNudgeName", event) &&
            !arguments.GetString("strNudgeName", event)) {
            return Result::invalidArgument;
        }
        CNotify<CNotifyNudgeHighlighter>::NotifyAll({event.c_str()});
        return Result::ok;
    }
};

class AddNudgeCommand final : CNotify<CNotifyInitMod> {
    void OnNotify(const CNotifyInitMod*) override { OVCommands.Add(new LaunchNudge); }
} addNudgeCommand;

}  // namespace
