// Libraries that this one isn't linked to: printing, registers and usage tracking. Nothing of them
// is touched before one of these functions is called. When a library is missing, a call throws a
// pointer to a std::exception, which the catcher deletes.
#pragma once

#include <cstdint>

#include "platform/windows/handles.h"

class CAbstractEdListElement;
class Ledgerview_FunctionsInterface;
class TrackingServiceInterface;
class Tracking_FunctionsInterface;
class WPR_FunctionsInterface;

WPR_FunctionsInterface* GetWPRFunctions();
Ledgerview_FunctionsInterface* GetLedgerviewFunctions();
Tracking_FunctionsInterface* GetTrackingFunctions();

// The printed width of the first `count` characters; false when it can't be told.
unsigned char MeasurePrintedText(HINSTANCE module, std::uint16_t printInfo, const char* text,
                                 short count, std::uint16_t options, std::int32_t* width);
void InvokeLedgerviewForName(CAbstractEdListElement* customer);
// Null when nothing is tracked: then there is nothing to log either.
TrackingServiceInterface* GetTrackingService();
// Does nothing when nothing is tracked.
void LogTrackingEvent(int event, const char* text);
