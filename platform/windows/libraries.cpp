/*
 * Finds libraries in the folder that was set, or else in that of the running executable, and opens
 * them with dlopen.
 */
#include "platform/windows/libraries.h"

#include <dlfcn.h>

#include <filesystem>

static std::string libraryFolder;

void SetLibraryFolder(const std::string& folder) { libraryFolder = folder; }

// Empty when the folder isn't known.
static std::filesystem::path FullPath(const char* fileName) {
    std::filesystem::path folder = libraryFolder;
    std::error_code error;
    if (folder.empty())
        folder = std::filesystem::read_symlink("/proc/self/exe", error).parent_path();
    // A failed read_symlink leaves the folder empty, and a relative folder is refused, so the
    // answer never depends on the working folder.
    return folder.is_absolute() ? folder / fileName : std::filesystem::path();
}

bool LibraryExists(const char* fileName) {
    std::error_code error;
    return std::filesystem::is_regular_file(FullPath(fileName), error);
}

std::shared_ptr<void> LoadLibraryA(const char* fileName) {
    const std::filesystem::path path = FullPath(fileName);
    // An empty path must not reach dlopen, which can take it for the program itself.
    void* library = path.empty() ? nullptr : dlopen(path.c_str(), RTLD_NOW);
    return library ? std::shared_ptr<void>(library, dlclose) : nullptr;
}

void* GetProcAddress(void* library, const char* name) {
    return library ? dlsym(library, name) : nullptr;
}
