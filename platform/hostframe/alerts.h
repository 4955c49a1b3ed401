// The reminders that the application shows before something is due. They are made by the command
// "ovw:new_alert"; whoever keeps them offers this service, so that one can be ended.
#pragma once

#include <string>

class Alert {
  public:
    enum State { addressed = 1 };
    virtual void SetState(State state) = 0;

  protected:
    ~Alert() = default;
};

// Its operations may throw. A ResultCode that is thrown is the service's own failure.
class AlertsService {
  public:
    virtual int GetNumber(const std::string& key) = 0;
    // Null when there is none.
    virtual Alert* GetAlert(int number) = 0;

    // Null while the application has none. Whoever installs one keeps it.
    static AlertsService*& Installed();

  protected:
    ~AlertsService() = default;
};
