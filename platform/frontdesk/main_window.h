// The main window module of the application: it carries the texts, pictures and menus that all
// libraries share, and shows that the application is at work.
#pragma once

#include <cstddef>
#include <string>

#include "platform/frontdesk/texts.h"
#include "platform/windows/handles.h"

HINSTANCE GetOVWinInstance();

// An entry of a string list, and the text that a pick list gives to a value. Both write at most
// `size` bytes with the terminator, and an empty text where there is none. They are for callers
// that have a buffer to fill; others use Text.
void GetIndStringC(HINSTANCE module, int list, int entry, char* buffer, std::size_t size = 256);
void GetIndPkidStringC(HINSTANCE module, int pickList, int value, char* buffer,
                       std::size_t size = 256);

// A picture is known by its name; whoever draws it knows what it looks like.
struct Bitmap {
    std::string name;
};
using HBITMAP = Bitmap*;

// Null when the module has no such picture. DeleteObject gives it back; null is allowed.
HBITMAP LoadBitmapA(HINSTANCE module, int id);
void DeleteObject(HBITMAP bitmap);

// An icon needn't be given back. Without a name when the module has no such picture.
Bitmap LoadIconA(HINSTANCE module, int id);

// From DoWorking to EndWorking the screen tells a person what the application is busy with: an
// entry of a string list. `total` is the number of steps ahead. They nest.
inline constexpr int workCanBeStopped = 8;
void DoWorking(HINSTANCE module, int total, int list, int entry, int flags);
// Some steps are done. False from when a person has stopped the work.
bool Percent(int steps, bool = false);
void EndWorking();

class Working {
  public:
    Working(int list, int entry, int total = 1, int flags = 1) {
        DoWorking(GetOVWinInstance(), total, list, entry, flags);
    }
    ~Working() { EndWorking(); }
    Working(const Working&) = delete;
    Working& operator=(const Working&) = delete;
};
