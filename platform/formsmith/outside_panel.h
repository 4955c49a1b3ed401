// Panels that a module beside the program draws, within an object of a form or in a window of their
// own.
#pragma once

#include <memory>

class FormObjTag;
class FormWinTag;

// Loads the module and calls its function `void entry(FormObjTag* host, const char* data)`. Answers
// the module, which goes with the last copy of the answer; null, and nothing is said, when the
// host, the module or the function is missing.
std::shared_ptr<void> FOShowWPFWithData(FormObjTag* host, const char* fileName, const char* entry,
                                        const char* data);

// A window that holds nothing but such a panel.
class WPFContainerFormShared {
  public:
    explicit WPFContainerFormShared(FormWinTag* parent) : m_parent(parent) {}
    WPFContainerFormShared(const WPFContainerFormShared&) = default;
    WPFContainerFormShared& operator=(const WPFContainerFormShared&) = default;
    virtual ~WPFContainerFormShared() = default;

    FormWinTag* GetParent() const { return m_parent; }

  private:
    FormWinTag* m_parent;
};
