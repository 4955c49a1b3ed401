// The values by which the application's context manager describes the lists of the open company
// file. They are computed whenever somebody asks.
#pragma once

#include <span>

#include "platform/eventtally/functions.h"
#include "platform/hostframe/context_manager.h"
#include "platform/toolbench/notify.h"

// What both sources do alike. `Source` names its keys, and those that it registers.
template <class Source>
class ListContextSource : public ACM::IContextDataSource, public CNotify<CNotifyTracking> {
  public:
    // The application creates the source once and registers it with its context manager.
    static void InitComponent();
    static void UninitComponent();
    static Source* GetInstance() { return instance; }

    bool IsDebugCDS() override { return false; }
    void OnNotify(const CNotifyTracking* tracking) override;
    // Sends every value to the usage-tracking service.
    void LogTrackingInfo();
    void genericTrackingInfo(const Util::TString& key);

  protected:
    static inline Source* instance = nullptr;
};

class ListsCDS final : public ListContextSource<ListsCDS> {
  public:
    static const std::span<const char*const> keys, registered;
    Util::Status GetValue(const Util::TString& key, Util::Variant& value) override;
};

class OVlistsCDS final : public ListContextSource<OVlistsCDS> {
  public:
    static const std::span<const char*const> keys, registered;
    Util::Status GetValue(const Util::TString& key, Util::Variant& value) override;
};
