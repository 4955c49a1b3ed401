#include "platform/eventtally/functions.h"

#include "platform/basekit/factory.h"

namespace {

TrackingServiceInterface* installed = nullptr;

class Functions : public Tracking_FunctionsInterface {
    TrackingServiceInterface* GetTrackingService() override { return installed; }
};

const Util::Factory<Tracking_FunctionsInterface, Functions> factory;

}  // namespace

void SetTrackingService(TrackingServiceInterface* service) { installed = service; }
TrackingServiceInterface* GetInstalledTrackingService() { return installed; }
