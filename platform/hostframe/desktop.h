// The application may bring back the windows that were open when a person last left it.
#pragma once

// While one lives, windows open without anybody having asked for them.
class RestoringDesktop {
  public:
    RestoringDesktop() { ++depth; }
    ~RestoringDesktop() { --depth; }
    RestoringDesktop(const RestoringDesktop&) = delete;
    RestoringDesktop& operator=(const RestoringDesktop&) = delete;

  private:
    friend bool InRestoreDesktop();

    static inline int depth = 0;
};

inline bool InRestoreDesktop() { return RestoringDesktop::depth > 0; }
