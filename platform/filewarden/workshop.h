// The folder in which a new company file is made, beside the place where it will lie. A program
// that is killed leaves it there, and the next one that makes a company file in that place cleans
// it up.
#pragma once

#include <string>

namespace DBMgr {

class Workshop {
  public:
    explicit Workshop(const std::string& companyFile);
    // What is still in it goes with it.
    ~Workshop();
    Workshop(const Workshop&) = delete;
    Workshop& operator=(const Workshop&) = delete;

    // False when no folder can be made there.
    bool IsOpen() const { return m_lock >= 0; }
    // Where the new file is made.
    std::string GetCompanyFile() const;

  private:
    bool Open();
    void Leave();

    std::string m_path;
    int m_folder = -1;
    int m_lock = -1;
};

}  // namespace DBMgr
