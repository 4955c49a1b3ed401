// Libraries of other makers that may lie beside the program. They are loaded by their full path,
// and so never from the working folder or a search path.
#pragma once

#include <memory>
#include <string>

bool LibraryExists(const char* fileName);
// Null when it can't be loaded. It is freed with the last copy of the answer.
std::shared_ptr<void> LoadLibraryA(const char* fileName);
// Null when the library has no such function.
void* GetProcAddress(void* library, const char* name);
// Calls a function without a result that takes just these types. False when there is none.
template <class... Arguments>
bool CallIfExported(void* library, const char* name, Arguments... arguments) {
    const auto function = reinterpret_cast<void (*)(Arguments...)>(GetProcAddress(library, name));
    if (function) function(arguments...);
    return function != nullptr;
}

// For a program that keeps them elsewhere; an empty text stands for the program's folder again.
void SetLibraryFolder(const std::string& folder);
