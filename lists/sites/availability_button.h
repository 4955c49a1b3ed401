// The picture of the button that shows how much of an item there is at each site.
#pragma once

void LoadAvailabilityButtonBitmap();
void FreeAvailabilityButtonBitmap();
