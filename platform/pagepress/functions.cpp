#include "platform/pagepress/functions.h"

#include <cstring>

#include "platform/basekit/factory.h"

namespace {

class Functions : public WPR_FunctionsInterface {
    // Lists are printed in a type whose characters are all one unit wide.
    unsigned char MeasurePrintedText(HINSTANCE, std::uint16_t, const char* text, short count,
                                     std::uint16_t, std::int32_t* width) override {
        if (!text || !width || count < 0) return false;
        *width = static_cast<std::int32_t>(strnlen(text, count));
        return true;
    }
};

const Util::Factory<WPR_FunctionsInterface, Functions> factory;

}  // namespace
