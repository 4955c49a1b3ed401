// The people who work with the company file. Each gets a number there when they first open it.
#pragma once

#include <string>
#include <vector>

#include "platform/basekit/status.h"

// 0 while no company file is open.
int GetCurrentUserID();

class CUser {
  public:
    explicit CUser(int id = 0) : m_id(id) {}
    int GetUserID() const { return m_id; }

  private:
    int m_id;
};

// All of them, whether they are working now or not.
class CUserIterator {
  public:
    CUserIterator();
    auto begin() const { return m_users.begin(); }
    auto end() const { return m_users.end(); }

  private:
    std::vector<CUser> m_users;
};

// Says who has opened the company file.
Util::Status SignOnUser(const std::string& name);
