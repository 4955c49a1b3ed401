#include "platform/ledgerview/functions.h"

#include "platform/basekit/factory.h"
#include "platform/reportmill/report.h"

namespace {

class Functions : public Ledgerview_FunctionsInterface {
    void OpenForName(CAbstractEdListElement* customer) override {
        ShowTransactionsWith(*customer, customer->GetName());
    }
};

const Util::Factory<Ledgerview_FunctionsInterface, Functions> factory;

}  // namespace
