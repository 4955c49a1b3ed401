// The dialogs in which a person chooses a file to read or to write.
#pragma once

#include <string>

#include "platform/windows/handles.h"

class FormWinTag;

struct GlueFSSpecTag {
    std::string m_name;  // as people read it

    // For the operating system.
    std::string GetPath() const;
};

// `filter` describes the files; after its terminator their pattern and an empty text may follow.
// `file` may have a name that is proposed. Both answer false when none was chosen. To write, a name
// without an extension gets `extension`, and a person has to agree before a file is replaced.
// Company files and the files beside them can't be chosen for that.
bool DoFileOpenDlg(HINSTANCE, FormWinTag* parent, const char* title, const char* filter,
                   const char* extension, GlueFSSpecTag* file, short, const char* help, void*);
bool DoFileSaveDlg(HINSTANCE, FormWinTag* parent, const char* title, const char* filter,
                   const char* extension, GlueFSSpecTag* file, short, const char* help, void*);
