#include "frame/proxies.h"

#include "platform/basekit/factory.h"
#include "platform/eventtally/functions.h"
#include "platform/ledgerview/functions.h"
#include "platform/pagepress/functions.h"

namespace {

template <class Interface>
class Proxy : public Interface {
  public:
    explicit Proxy(const Util::TString& key) : m_factory(key, new Util::ArgumentPacket0P<void>) {}
    void Unnamed(int operation) override { GetImplementation()->Unnamed(operation); }

  protected:
    Interface* GetImplementation() { return m_factory.GetImplementation(); }

  private:
    Util::BasicProxyWithDeferredFactory<Interface, Util::BasicDeferredFactory> m_factory;
};

class WPR_Functions : public Proxy<WPR_FunctionsInterface> {
  public:
    using Proxy::Proxy;
    unsigned char MeasurePrintedText(HINSTANCE module, std::uint16_t printInfo, const char* text,
                                     short count, std::uint16_t options,
                                     std::int32_t* width) override {
        return GetImplementation()->MeasurePrintedText(module, printInfo, text, count, options,
                                                       width);
    }
};

class Ledgerview_Functions : public Proxy<Ledgerview_FunctionsInterface> {
  public:
    using Proxy::Proxy;
    void OpenForName(CAbstractEdListElement* customer) override {
        GetImplementation()->OpenForName(customer);
    }
};

class Tracking_Functions : public Proxy<Tracking_FunctionsInterface> {
  public:
    using Proxy::Proxy;
    TrackingServiceInterface* GetTrackingService() override {
        return GetImplementation()->GetTrackingService();
    }
};

const Util::TString printKey(WPR_FunctionsInterface::factoryKey);
const Util::TString registerKey(Ledgerview_FunctionsInterface::factoryKey);
const Util::TString trackingKey(Tracking_FunctionsInterface::factoryKey);

}  // namespace

WPR_FunctionsInterface* GetWPRFunctions() {
    static WPR_Functions functions(printKey);
    return &functions;
}

Ledgerview_FunctionsInterface* GetLedgerviewFunctions() {
    static Ledgerview_Functions functions(registerKey);
    return &functions;
}

Tracking_FunctionsInterface* GetTrackingFunctions() {
    static Tracking_Functions functions(trackingKey);
    return &functions;
}

unsigned char MeasurePrintedText(HINSTANCE module, std::uint16_t printInfo, const char* text,
                                 short count, std::uint16_t options, std::int32_t* width) {
    return GetWPRFunctions()->MeasurePrintedText(module, printInfo, text, count, options, width);
}

void InvokeLedgerviewForName(CAbstractEdListElement* customer) {
    GetLedgerviewFunctions()->OpenForName(customer);
}

TrackingServiceInterface* GetTrackingService() {
    return GetTrackingFunctions()->GetTrackingService();
}

void LogTrackingEvent(int event, const char* text) {
    if (TrackingServiceInterface* service = GetTrackingService()) service->LogEvent(event, text, 0);
}
