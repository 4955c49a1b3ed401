// The program "orvanta": opens a company file and lets a person, or a script, work with its lists.
#include <pwd.h>
#include <unistd.h>

#include <cstdio>
#include <cstring>
#include <string>

#include "frame/module.h"
#include "host/session.h"
#include "host/terminal.h"
#include "lists/small/el_ctodo.h"
#include "platform/basekit/codepage.h"
#include "platform/hostframe/company.h"
#include "platform/hostframe/notifications.h"
#include "platform/toolbench/notify.h"
#include "platform/webpane/browser.h"

namespace {

constexpr char usage[] =
    "Usage: orvanta FILE        opens a company file\n"
    "       orvanta --new FILE  makes a new company file and opens it\n"
    "Commands are read from the terminal or from standard input; type help for a list of them.\n";

// By which other users see who works on a record.
std::string UserName() {
    const passwd* user = getpwuid(geteuid());
    std::string name;
    CodePage::FromUtf8(user ? user->pw_name : "", name);
    return name;
}

}  // namespace

int main(int count, char** arguments) {
    const bool makesNew = count == 3 && std::strcmp(arguments[1], "--new") == 0;
    if (count != (makesNew ? 3 : 2) || arguments[count - 1][0] == '-') {
        std::fputs(usage, stderr);
        return 2;
    }
    Terminal terminal;
    SetScreen(&terminal);
    CNotify<CNotifyInitMod>::NotifyAll({});
    OVListsInitMod();
    EdListSetFormOpener(GetToDoListPtr(), CreateEditForm<CToDo>);

    SetBrowserWindow([&](const std::string& address) {
        terminal.Write("Open this page in a browser: " + address + "\n");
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
        terminal.Write(status.GetMessage() + "\n");
    }
    OVListsTermMod();
    SetBrowserWindow({});
    SetScreen(nullptr);
    return succeeded ? 0 : 1;
}
