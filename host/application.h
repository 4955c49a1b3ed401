// What the application does around the library: while this lives, the modules are started, and what
// they ask of the application is answered at the terminal.
#pragma once

#include <memory>

class CategoryCheck;
class Terminal;

class Application {
  public:
    explicit Application(Terminal& terminal);
    // Closes the company file, if one is open.
    ~Application();
    Application(const Application&) = delete;
    Application& operator=(const Application&) = delete;

  private:
    class DueNotice;

    std::unique_ptr<CategoryCheck> m_categoryCheck;
    std::unique_ptr<DueNotice> m_dueNotice;
};
