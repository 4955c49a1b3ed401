// Which accounts go with a name: they are filled in when somebody enters a transaction with it.
#pragma once

#include <vector>

#include "platform/basekit/status.h"
#include "platform/filewarden/company_file.h"

namespace NameAccountAssociationTable {

struct AnElement {
    short view;  // of the name: 1 customers, 2 vendors, 3 employees, 4 other names
    int name;
    int account;
    int slot;  // the place among the name's accounts
};

// Made for a single use. Each call takes part in the running database transaction; without one it
// is a transaction of its own.
class TheTable {
  public:
    // Replaces what the object holds by the associations of one name, in the order of their slots.
    Util::Status LoadByName(short view, int name, DBMgr::DMTransactionHelper*);
    // The same for the names that go with an account.
    Util::Status LoadByAccount(int account);
    int NumberInCollection() const { return static_cast<int>(m_elements.size()); }
    Util::Status GetElement(int index, AnElement& element) const;

    Util::Status AddElement(const AnElement& element, DBMgr::DMTransactionHelper*);
    // Gives the names that the object holds the account, where they have none in that place.
    Util::Status GiveTo(int account) const;
    Util::Status DeleteByName(short view, int name, DBMgr::DMTransactionHelper*);
    Util::Status DeleteByAccount(int account, DBMgr::DMTransactionHelper*);
    // A name that has the survivor already doesn't get it twice.
    Util::Status ReplaceAccount(int account, int survivor);

  private:
    std::vector<AnElement> m_elements;
};

}  // namespace NameAccountAssociationTable
