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

// Between the two calls the application tells the user what it is busy with: an entry of a string
// list. `total` is the number of steps ahead. They nest.
void DoWorking(HINSTANCE module, int total, int list, int entry, int stepSize);
void EndWorking();

class Working {
  public:
    Working(int list, int entry) { DoWorking(GetOVWinInstance(), 1, list, entry, 1); }
    ~Working() { EndWorking(); }
    Working(const Working&) = delete;
    Working& operator=(const Working&) = delete;
};

// Broadcast by both for whoever draws the indicator. An empty text says that nothing is going on.
struct CNotifyWorking {
    const char* m_text;
    int m_total;
};
