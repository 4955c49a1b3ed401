// The sound of a key that is refused.
#pragma once

#include <unistd.h>

#include <cstdio>

inline void MessageBeep(unsigned) {
    if (isatty(STDERR_FILENO)) std::fputc('\a', stderr);
}
