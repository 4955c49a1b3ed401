#include "platform/pagepress/printer.h"

#include <fcntl.h>
#include <spawn.h>
#include <sys/wait.h>
#include <unistd.h>

#include <cstdio>
#include <memory>

#include "platform/basekit/codepage.h"

// The system's printing command reads the text from a file of its own, so that a printer that gives
// up can't disturb the program.
bool PrintText(const std::string& title, const std::string& text) {
    const std::unique_ptr<std::FILE, int (*)(std::FILE*)> file(std::tmpfile(), std::fclose);
    const std::string pages = CodePage::ToUtf8(text);
    if (!file || std::fwrite(pages.data(), 1, pages.size(), file.get()) != pages.size() ||
        std::fflush(file.get()) != 0) {
        return false;
    }
    std::rewind(file.get());

    posix_spawn_file_actions_t actions;
    posix_spawn_file_actions_init(&actions);
    posix_spawn_file_actions_adddup2(&actions, fileno(file.get()), STDIN_FILENO);
    for (const int output : {STDOUT_FILENO, STDERR_FILENO}) {
        posix_spawn_file_actions_addopen(&actions, output, "/dev/null", O_WRONLY, 0);
    }
    std::string command = "lp", option = "-t", name = CodePage::ToUtf8(title);
    char* arguments[] = {command.data(), option.data(), name.data(), nullptr};
    pid_t printing;
    const bool started = posix_spawnp(&printing, "lp", &actions, nullptr, arguments, environ) == 0;
    posix_spawn_file_actions_destroy(&actions);
    int status = 0;
    return started && waitpid(printing, &status, 0) == printing && status == 0;
}
