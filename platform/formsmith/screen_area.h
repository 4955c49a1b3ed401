// Where the objects of a form lie, for whoever points at them from outside.
#pragma once

#include <cstdint>

#include "platform/formsmith/form.h"

struct RECT {
    std::int32_t left, top, right, bottom;
};
struct POINT {
    std::int32_t x, y;
};

inline void InflateRect(RECT* area, int dx, int dy) {
    *area = {area->left - dx, area->top - dy, area->right + dx, area->bottom + dy};
}

// A form's model has no place on a screen, so its own corner is the origin of both.
inline void ClientToScreen(const FormWinTag*, POINT*) {}
