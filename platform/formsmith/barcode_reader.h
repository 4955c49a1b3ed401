// Which texts a scanner can give to a form, and whether the company uses one.
#pragma once

#include <algorithm>
#include <string_view>

#include "platform/basekit/configuration.h"
#include "platform/choicebook/prefs.h"

class BarcodeReader {
  public:
    static bool GetBarcodesAreOnPreference() {
        return PrefGetPrefHandle() && PrefGetPrefHandle()->GetBarcodesAreOn();
    }
    // A company that has barcodes scans them, unless the settings of this machine say otherwise.
    static bool GetUseScannerPref() {
        return GetBarcodesAreOnPreference() && FileSystem::DCE::GetValue("useScanner") != "0";
    }
    static bool StringCouldBeABarcode(std::string_view text) {
        constexpr std::size_t shortest = 5, longest = 30;
        const auto canBeScanned = [](char c) {
            return (c >= '0' && c <= '9') || (c >= 'A' && c <= 'Z') || (c >= 'a' && c <= 'z') ||
                   std::string_view(" -+.:/").find(c) != std::string_view::npos;
        };
        return text.size() >= shortest && text.size() <= longest &&
               std::ranges::all_of(text, canBeScanned);
    }
};
