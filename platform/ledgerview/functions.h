// The windows that show the register of an account or a customer.
#pragma once

class CAbstractEdListElement;

// Whether transactions can be changed in the register. It only shows them until the application
// adds a command "ovw:OpenAccountRegister" of its own.
bool RegisterTakesChanges();

// Of its 58 operations, number 24 is in use. The others have no name here, only their numbers.
class Ledgerview_FunctionsInterface {
  public:
    static constexpr const char* interfaceName = "Ledgerview_FunctionsInterface";
    static constexpr char16_t factoryKey[] =
        u"Ledgerview_Functions::CTOR()::72c9eb03-d172-46a6-a5bf-52353cd4bdf4";
    static constexpr char16_t libraryFile[] = u"Ledgerview.dll";

    // Shows the transactions of a customer.
    virtual void OpenForName(CAbstractEdListElement* customer) = 0;
    virtual void Unnamed(int operation) {}
};
