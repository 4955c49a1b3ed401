#include "lists/sites/availability_button.h"

#include <utility>

#include "platform/frontdesk/main_window.h"

namespace {
HBITMAP button = nullptr;
}

void LoadAvailabilityButtonBitmap() {
    FreeAvailabilityButtonBitmap();
    button = LoadBitmapA(GetOVWinInstance(), 1332);
}

void FreeAvailabilityButtonBitmap() { DeleteObject(std::exchange(button, nullptr)); }
