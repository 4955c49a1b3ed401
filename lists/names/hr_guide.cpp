/*
 * Both functions run the same command with different arguments: the one for hiring tells whether
 * it failed, the one for topics passes the topic's text and ignores the result.
 */
#include "lists/names/hr_guide.h"

#include "platform/commandhub/command_and_args.h"
#include "platform/frontdesk/texts.h"

namespace {

constexpr char command[] = "ovw:launch_hr_guide";
constexpr int hiring = 8;

}  // namespace

unsigned char LaunchHireGuide(short) {
    CCommandAndArgs guide{command};
    guide.arguments.PutString("GuideType", Text(Strings::employees, hiring));
    return !Result::Failed(ExecuteCommand(guide));
}

void OpenHRGuideTopic(HRGuideTopic topic, FormWinTag*) {
    CCommandAndArgs guide{command};
    guide.arguments.PutArgString(Text(Strings::employees, topic));
    guide.arguments.PutString("addedit", "yes");
    ExecuteCommand(guide);
}
