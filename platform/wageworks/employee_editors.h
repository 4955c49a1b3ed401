// The windows in which an employee's taxes and time off are edited. They belong to the
// application's payroll, which opens them over the employee's form when it hears of the wish.
#pragma once

#include "platform/toolbench/notify.h"

class FormWinTag;

struct CNotifyDataEditEmployee {
    enum Page { federalTaxes = 0, stateTaxes = 1, sickAndVacation };

    FormWinTag* m_form;
    Page m_page;
};

inline void OVPEditEmpTaxes(FormWinTag* form, CNotifyDataEditEmployee::Page page) {
    CNotify<CNotifyDataEditEmployee>::NotifyAll({form, page});
}

inline void OVPEditEmpSickVac(FormWinTag* form) {
    CNotify<CNotifyDataEditEmployee>::NotifyAll({form, CNotifyDataEditEmployee::sickAndVacation});
}
