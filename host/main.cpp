// The program "orvanta": opens a company file and lets a person, or a script, work with its lists.
#include <fcntl.h>
#include <pwd.h>
#include <unistd.h>

#include <csignal>
#include <cstdio>
#include <iostream>
#include <string>
#include <string_view>

#include "host/application.h"
#include "host/session.h"
#include "platform/basekit/codepage.h"
#include "platform/basekit/heap.h"
#include "platform/hostframe/company.h"

namespace {

constexpr char usage[] =
    "Usage: orvanta FILE        opens a company file, such as books.ovw\n"
    "       orvanta --new FILE  makes a new company file and opens it\n"
    "       orvanta --help      shows this\n"
    "\n"
    "In the program, type help to see the commands, and quit to end it. Commands can\n"
    "be piped in too, one on each line. The first one that fails is then the last, and\n"
    "the status 1; with --keep-going before the other words the next ones run as well.\n";

// By which other users see who works on a record.
std::string UserName() {
    const passwd* user = getpwuid(geteuid());
    std::string name;
    CodePage::FromUtf8(user ? user->pw_name : "", name);
    return name;
}

// Without one of the standard streams the first file that is opened would be taken for it.
void OpenStandardStreams() {
    int opened;
    do opened = open("/dev/null", O_RDWR);
    while (opened >= 0 && opened <= STDERR_FILENO);
    if (opened >= 0) close(opened);
}

}  // namespace

int main(int count, char** arguments) {
    OpenStandardStreams();
    const std::string_view first = count > 1 ? arguments[1] : "";
    if (first == "--help" || first == "-h") {
        std::fputs(usage, stdout);
        return 0;
    }
    KeepFreedMemory();
    // A save that reaches the limit for the size of files is refused like one on a full disk.
    std::signal(SIGXFSZ, SIG_IGN);
    const bool keepsGoing = first == "--keep-going";
    const int words = count - keepsGoing;
    const bool makesNew = words == 3 && arguments[count - 2] == std::string_view("--new");
    if (words != (makesNew ? 3 : 2) || arguments[count - 1][0] == '-') {
        std::fputs(usage, stderr);
        return 2;
    }
    const auto console = OpenConsole();
    Terminal terminal(*console);
    const Application application(terminal);
    // What the company file asks about while it is opened is answered like anything else.
    Session session(terminal);
    const std::string path = arguments[count - 1];
    const Util::Status status =
        makesNew ? CreateCompany(path, UserName()) : OpenCompany(path, UserName());
    if (status.Failed()) terminal.Write(status.GetMessage());
    if (status.Succeeded() && !keepsGoing && !terminal.IsPerson()) {
        // What opening has left to say refuses no command.
        RunDelayedWork();
        terminal.StopAtRefusals();
    }
    const bool isDone = status.Succeeded() && session.Run();
    if (std::cout.flush()) return isDone ? 0 : 1;
    std::fputs("The output couldn't be written to its end.\n", stderr);
    return 1;
}
