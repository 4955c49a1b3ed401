// The 1099 forms that a business sends to those whom it has paid: each category of payments
// collects what is posted to certain accounts.
#pragma once

#include <map>
#include <string>

#include "platform/rollbook/element_ref.h"

class T1099ManagerType {
  public:
    static T1099ManagerType* GetManager();

    // False when the categories can't be read.
    bool m_ReadCategoryList(int);
    bool m_AccountIsInUse(const ElementRef& account) const {
        return m_GetCategoryByAccnt(account) != noCategory;
    }
    // `name` gets the category's name.
    unsigned m_GetCategoryByAccnt(const ElementRef& account, std::string* name = nullptr) const;

    static constexpr unsigned noCategory = 0xFFFFFFFF;

  private:
    std::map<int, unsigned> m_accounts;
};
