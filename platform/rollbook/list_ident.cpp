/*
 * Fills the caller's buffer with a random version 4 UUID in lower-case hex, by walking a pattern
 * and drawing the digits from libsodium.
 */
#include "platform/rollbook/list_ident.h"

#include <sodium.h>

#include "platform/basekit/result.h"

Util::Status GenerateListIdent(char (&ident)[37]) {
    if (sodium_init() < 0) return Util::Status(Result::fail, "There are no random numbers.");
    constexpr char pattern[] = "xxxxxxxx-xxxx-4xxx-yxxx-xxxxxxxxxxxx",
                   digits[] = "0123456789abcdef";
    // sizeof counts the closing zero too, so 37 characters are written and the text ends itself.
    for (std::size_t i = 0; i < sizeof pattern; ++i) {
        // For y the sum is 8 to 11, which gives 8, 9, a or b, as the UUID variant demands.
        ident[i] = pattern[i] == 'x'   ? digits[randombytes_uniform(16)]
                   : pattern[i] == 'y' ? digits[8 + randombytes_uniform(4)]
                                       : pattern[i];
    }
    return {};
}
