// The pictures that the library loads once, when the application starts it.
#pragma once

struct Bitmap;

void LoadCompareVendorsButtonBitmap();
// Null before it is loaded.
const Bitmap* GetCompareVendorsButtonBitmap();
