// The payroll service shows the account that it is paid from, and so hears of accounts that may
// have changed while somebody works on them.
#pragma once

#include "platform/toolbench/notify.h"

class CAbstractEdListElement;

struct CNotifyDataServiceAccountChanged {
    const CAbstractEdListElement* m_account;
};

inline void PSChangeServiceAccount(const CAbstractEdListElement& account) {
    CNotify<CNotifyDataServiceAccountChanged>::NotifyAll({&account});
}
