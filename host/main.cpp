// The program "orvanta": opens a company file and lets a person, or a script, work with its lists.
#include <pwd.h>
#include <unistd.h>

#include <cstdio>
#include <string>
#include <string_view>

#include "frame/module.h"
#include "host/session.h"
#include "lists/customfields/percentcompleteui.h"
#include "lists/memorized/standing_orders.h"
#include "lists/small/el_ctodo.h"
#include "platform/basekit/codepage.h"
#include "platform/hostframe/company.h"
#include "platform/hostframe/notifications.h"
#include "platform/toolbench/notify.h"
#include "platform/webpane/browser.h"

namespace {

constexpr char usage[] =
    "Usage: orvanta FILE        opens a company file, such as books.ovw\n"
    "       orvanta --new FILE  makes a new company file and opens it\n"
    "       orvanta --help      shows this\n"
    "\n"
    "In the program, type help to see the commands, and quit to end it. Commands can\n"
    "be piped in too, one on each line; the status is then 1 when one of them failed.\n";

// By which other users see who works on a record.
std::string UserName() {
    const passwd* user = getpwuid(geteuid());
    std::string name;
    CodePage::FromUtf8(user ? user->pw_name : "", name);
    return name;
}

}  // namespace

int main(int count, char** arguments) {
    const std::string_view first = count > 1 ? arguments[1] : "";
    if (first == "--help" || first == "-h") {
        std::fputs(usage, stdout);
        return 0;
    }
    const bool makesNew = count == 3 && first == "--new";
    if (count != (makesNew ? 3 : 2) || arguments[count - 1][0] == '-') {
        std::fputs(usage, stderr);
        return 2;
    }
    const auto console = OpenConsole();
    Terminal terminal(*console);
    CNotify<CNotifyInitMod>::NotifyAll({});
    OVListsInitMod();
    StandingOrderInitMod();
    PercentCompleteInitMod();
    EdListSetFormOpener(GetToDoListPtr(), CreateEditForm<CToDo>);

    SetBrowserWindow([&](const std::string& address) {
        terminal.Write("Open this page in a browser: " + address);
        return Result::ok;
    });

    const std::string path = arguments[count - 1];
    const Util::Status status =
        makesNew ? CreateCompany(path, UserName()) : OpenCompany(path, UserName());
    bool succeeded = status.Succeeded();
    if (succeeded) {
        succeeded = Session(terminal).Run();
        CloseCompany();
    } else {
        terminal.Write(status.GetMessage());
    }
    PercentCompleteTermMod();
    StandingOrderTermMod();
    OVListsTermMod();
    SetBrowserWindow({});
    return succeeded ? 0 : 1;
}
