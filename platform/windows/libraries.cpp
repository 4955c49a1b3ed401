#include "platform/windows/libraries.h"

#include <dlfcn.h>

#include <filesystem>

static std::string libraryFolder;

void SetLibraryFolder(const std::string& folder) { libraryFolder = folder; }

std::shared_ptr<void> LoadLibraryA(const char* fileName) {
    std::filesystem::path folder = libraryFolder;
    std::error_code error;
    if (folder.empty())
        folder = std::filesystem::read_symlink("/proc/self/exe", error).parent_path();
    void* library = folder.is_absolute() ? dlopen((folder / fileName).c_str(), RTLD_NOW) : nullptr;
    return library ? std::shared_ptr<void>(library, dlclose) : nullptr;
}

void* GetProcAddress(void* library, const char* name) {
    return library ? dlsym(library, name) : nullptr;
}
