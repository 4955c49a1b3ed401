// The accounts that companies of an industry usually have. They are resources of the content
// engine:
//
//     [starter.1]
//     name = "General business"
//     accounts = [{type = 10, number = "40000", name = "Sales", tax = 1, text = "What ...",
//                  parts = [{...}]}]
//
// Accounts that all industries share stand in starter.100.
#pragma once

#include <string>
#include <vector>

#include "platform/basekit/status.h"

namespace Seedbank {

class StarterAccount {
  public:
    short GetType() const { return m_type; }  // as accounts have it
    const char* GetAccountNumber() const { return m_number.c_str(); }
    const char* GetName() const { return m_name.c_str(); }
    const char* GetDescription() const { return m_description.c_str(); }
    // The subject of income tax, see TaxLineMapping.
    short GetTaxLineNumber() const { return m_taxLineNumber; }
    const std::vector<StarterAccount>& GetSubAccounts() const { return m_subAccounts; }

  private:
    friend class StarterFile;

    short m_type = 0;
    short m_taxLineNumber = 0;
    std::string m_number, m_name, m_description;
    std::vector<StarterAccount> m_subAccounts;
};

class StarterFile {
  public:
    // Null when there is no such industry.
    static const StarterFile* FindByID(int industry);
    const std::vector<StarterAccount>& GetAccounts() const { return m_accounts; }

  private:
    // Adds the accounts of an industry; false when there is none.
    bool Add(int industry);

    std::vector<StarterAccount> m_accounts;
};

}  // namespace Seedbank
