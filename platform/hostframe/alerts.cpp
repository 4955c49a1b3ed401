/*
 * Keeps the one pointer to the alerts service, which is installed through the returned reference.
 */
#include "platform/hostframe/alerts.h"

AlertsService*& AlertsService::Installed() {
    static AlertsService* service = nullptr;
    return service;
}
