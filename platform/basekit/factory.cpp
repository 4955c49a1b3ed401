/*
 * Keeps one map from keys to factories for the whole program, without a lock and without owning
 * the factories.
 */
#include "platform/basekit/factory.h"

#include <map>

namespace Util {
namespace {

std::map<std::string, FactoryRegistrar::BaseFactory*>& Factories() {
    // Made at first use, so that a factory registered during static initialization finds it ready.
    static std::map<std::string, FactoryRegistrar::BaseFactory*> factories;
    return factories;
}

}  // namespace

void FactoryRegistrar::Register(const TString& key, BaseFactory& factory) {
    Factories()[key.c_str()] = &factory;
}

void FactoryRegistrar::Unregister(const TString& key, BaseFactory& factory) {
    const auto found = Factories().find(key.c_str());
    // A later factory may have taken the key over; its entry has to stay.
    if (found != Factories().end() && found->second == &factory) Factories().erase(found);
}

FactoryRegistrar::BaseFactory* FactoryRegistrar::GetFactory(const TString& key, const TString&) {
    const auto found = Factories().find(key.c_str());
    return found == Factories().end() ? nullptr : found->second;
}

}  // namespace Util
