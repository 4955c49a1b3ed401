// The one object that stands for something in the whole application, found by its name.
#pragma once

#include <map>
#include <string>

namespace Util {

class SystemObjectRegistrar {
  public:
    template <class Interface>
    static void Register(const std::string& name, Interface* object) {
        if (object) {
            Objects()[name] = object;
        } else {
            Objects().erase(name);
        }
    }
    // Null when there is none. It must have been registered as that very interface.
    template <class Interface>
    static Interface* Find(const std::string& name) {
        const auto found = Objects().find(name);
        return found == Objects().end() ? nullptr : static_cast<Interface*>(found->second);
    }

  private:
    static std::map<std::string, void*>& Objects();
};

}  // namespace Util
