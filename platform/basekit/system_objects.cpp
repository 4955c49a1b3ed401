#include "platform/basekit/system_objects.h"

std::map<std::string, void*>& Util::SystemObjectRegistrar::Objects() {
    static std::map<std::string, void*> objects;
    return objects;
}
