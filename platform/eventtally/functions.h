// The usage-tracking library. The application has no tracking service unless one is installed:
// then nothing is logged.
#pragma once

class TrackingServiceInterface {
  public:
    static constexpr int usage = 242;  // the event for all that has none of its own

    virtual bool IsEventEnabled(int event) = 0;
    virtual void LogEvent(int event, const char* text, int) = 0;
    // Tells the sessions of the application apart.
    virtual unsigned long GetTrackingId() = 0;
};

// The caller keeps the service; null removes it.
void SetTrackingService(TrackingServiceInterface* service);
// For libraries that are linked to this one.
TrackingServiceInterface* GetInstalledTrackingService();

// Asks everybody who has something to log for it.
struct CNotifyTracking {
    enum Event { snapshot = 5 };
    int m_event;
};

// Of its 10 operations, number 7 is in use. The others have no name here, only their numbers.
class Tracking_FunctionsInterface {
  public:
    static constexpr const char* interfaceName = "Tracking_FunctionsInterface";
    static constexpr char16_t factoryKey[] =
        u"Tracking_Functions::CTOR()::80be2cd9-2de3-42ad-ac54-cc6b9970df17";
    static constexpr char16_t libraryFile[] = u"eventtally.dll";

    virtual TrackingServiceInterface* GetTrackingService() = 0;
    virtual void Unnamed(int operation) {}
};
