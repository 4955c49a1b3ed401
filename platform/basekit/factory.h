// Objects of libraries that a caller isn't linked to. Such a library registers a factory under a
// key; the caller holds a proxy that asks for the object when it is first needed.
//
// An interface that can be reached this way names itself, its key and its library in the constants
// interfaceName, factoryKey and libraryFile.
#pragma once

#include <exception>
#include <memory>
#include <stdexcept>
#include <string>

#include "platform/basekit/tstring.h"

namespace Util {

// What a factory gets to make its object from.
class ArgumentPacket {
  public:
    virtual ~ArgumentPacket() = default;
};
template <class Argument>
class ArgumentPacket0P;
template <>
class ArgumentPacket0P<void> : public ArgumentPacket {};

class FactoryRegistrar {
  public:
    class BaseFactory {
      public:
        // Null when it can't make the object.
        virtual std::shared_ptr<void> Create(const ArgumentPacket& arguments) = 0;

      protected:
        ~BaseFactory() = default;
    };

    // A later factory takes the place of an earlier one.
    static void Register(const TString& key, BaseFactory& factory);
    static void Unregister(const TString& key, BaseFactory& factory);
    // Null when there is none. The file says which library it belongs to; all libraries of the
    // application are loaded when it starts.
    static BaseFactory* GetFactory(const TString& key, const TString& libraryFile);
};

// Makes implementations of an interface for as long as it lives.
template <class Interface, class Implementation>
class Factory : private FactoryRegistrar::BaseFactory {
  public:
    Factory() { FactoryRegistrar::Register(TString(Interface::factoryKey), *this); }
    ~Factory() { FactoryRegistrar::Unregister(TString(Interface::factoryKey), *this); }
    Factory(const Factory&) = delete;
    Factory& operator=(const Factory&) = delete;

  private:
    std::shared_ptr<void> Create(const ArgumentPacket&) override {
        return std::shared_ptr<Interface>(std::make_shared<Implementation>());
    }
};

template <class Interface>
class BasicDeferredFactory {
  protected:
    static std::shared_ptr<Interface> CreateObject(const TString& key,
                                                   const ArgumentPacket& arguments) {
        auto* factory = FactoryRegistrar::GetFactory(key, TString(Interface::libraryFile));
        if (!factory) Throw(" -- Internal Factory Error");
        auto object = std::static_pointer_cast<Interface>(factory->Create(arguments));
        if (!object) Throw(" -- Invalid output from client Factory method");
        return object;
    }
    // Failures are thrown as a pointer, which the catcher deletes.
    [[noreturn]] static void Throw(const char* what) {
        throw static_cast<std::exception*>(
            new std::runtime_error(std::string(Interface::interfaceName) + what));
    }
};

template <class Interface, template <class> class DeferredFactory>
class BasicProxyWithDeferredFactory : private DeferredFactory<Interface> {
  public:
    // Takes the arguments over.
    BasicProxyWithDeferredFactory(const TString& key, ArgumentPacket* arguments)
        : m_key(key), m_arguments(arguments) {}
    virtual ~BasicProxyWithDeferredFactory() = default;

    // The object, made on the first call. Throws when it can't be had; the next call tries again.
    Interface* GetImplementation() {
        if (!m_implementation) {
            if (!m_arguments) this->Throw(" -- Invalid Initialization Argument Packet");
            m_implementation = this->CreateObject(m_key, *m_arguments);
        }
        return m_implementation.get();
    }

  private:
    TString m_key;
    std::unique_ptr<ArgumentPacket> m_arguments;
    std::shared_ptr<Interface> m_implementation;
};

}  // namespace Util
