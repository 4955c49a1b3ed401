#include "platform/basekit/written_files.h"

#include <fcntl.h>
#include <sys/stat.h>
#include <unistd.h>

#include <cstdio>
#include <filesystem>
#include <random>

namespace fs = std::filesystem;

namespace {

constexpr mode_t forAll = S_IRUSR | S_IWUSR | S_IRGRP | S_IWGRP | S_IROTH | S_IWOTH;

bool Write(int file, std::string_view text) {
    const bool isWritten = write(file, text.data(), text.size()) == std::ssize(text);
    return close(file) == 0 && isWritten;
}

}  // namespace

bool WriteWholeFile(const std::string& path, std::string_view content) {
    std::error_code error;
    const bool isNew = fs::symlink_status(path, error).type() == fs::file_type::not_found;
    if (!isNew && !IsFileOrLink(path)) return false;

    // Nobody can foresee the name, and what has it all the same isn't opened.
    std::random_device random;
    const std::string unfinished =
        fs::path(path).replace_filename(".orvanta-" + std::to_string(random())).string();
    const int file = open(unfinished.c_str(), O_WRONLY | O_CREAT | O_EXCL | O_CLOEXEC, forAll);
    if (file < 0) return false;
    if (Write(file, content) && std::rename(unfinished.c_str(), path.c_str()) == 0) return true;
    unlink(unfinished.c_str());
    return false;
}

bool IsFileOrLink(const std::string& path) {
    std::error_code error;
    const fs::file_type type = fs::symlink_status(path, error).type();
    return type == fs::file_type::regular || type == fs::file_type::symlink;
}

void AppendToFile(const std::string& path, std::string_view text) {
    const int file = open(
        path.c_str(), O_WRONLY | O_APPEND | O_CREAT | O_NOFOLLOW | O_NONBLOCK | O_CLOEXEC, forAll);
    if (file >= 0) Write(file, text);
}
