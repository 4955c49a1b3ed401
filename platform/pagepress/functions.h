// The print library.
#pragma once

#include <cstdint>

#include "platform/windows/handles.h"

// Of its 131 operations, number 28 is in use. The others have no name here, only their numbers.
class WPR_FunctionsInterface {
  public:
    static constexpr const char* interfaceName = "WPR_FunctionsInterface";
    static constexpr char16_t factoryKey[] =
        u"WPR_Functions::CTOR()::41d642ea-cdc6-4d77-9adc-b2cc462cf1bf";
    static constexpr char16_t libraryFile[] = u"pagepress.dll";

    // The width on paper of the first `count` characters, in the units of the printable width that
    // the print information tells. False, and no width, for what can't be measured.
    virtual unsigned char MeasurePrintedText(HINSTANCE module, std::uint16_t printInfo,
                                             const char* text, short count, std::uint16_t options,
                                             std::int32_t* width) = 0;
    virtual void Unnamed(int operation) {}
};
