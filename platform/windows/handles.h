// Handles as the application's interfaces name them.
#pragma once

class ResourceModule;

// A loaded module, known by the resources it carries.
using HINSTANCE = ResourceModule*;
