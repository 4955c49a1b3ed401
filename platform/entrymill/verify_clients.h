// While the company file is verified, other libraries may check the records of a list too.
#pragma once

#include "platform/toolbench/functor.h"
#include "platform/toolbench/ulist.h"

class EdListTag;

enum VerifyType : int { verifyRecord = 0 };

class VerifyIfcType {
  public:
    // Gets the record as the list stores it and mends it when `fix` says so; answers true when a
    // problem remains.
    using Check = CBFunctor<bool, VerifyType, EdListTag*, unsigned char, void*>;

    explicit VerifyIfcType(Check check) : m_check(check) {}
    bool HasProblem(VerifyType type, EdListTag* list, unsigned char fix, void* record) const {
        return m_check(type, list, fix, record);
    }

  private:
    Check m_check;
};

// Asks every client and answers true when one of them found a problem that remains. There may be no
// list of clients.
inline bool VerifyClients(const UList<VerifyIfcType>* clients, VerifyType type, EdListTag* list,
                          unsigned char fix, void* record) {
    bool problem = false;
    if (clients)
        for (const VerifyIfcType& client : *clients)
            problem |= client.HasProblem(type, list, fix, record);
    return problem;
}
