// The library as a module of the application: it is loaded, started, told of company files, and
// ended.
#pragma once

#include "platform/windows/handles.h"

// Called by the system: reason 1 when a process loads the library, 0 when it lets go of it.
int DllMain(HINSTANCE module, unsigned long reason, void* reserved);

// The module that carries the library's forms, lists and pictures: the handle that it was first
// loaded with.
HINSTANCE GetOVListsInstance();

// The application calls each once, on its user-interface thread.
void OVListsInitMod();
void OVListsTermMod();
