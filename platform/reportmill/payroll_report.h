// The report that a person gets with one click on a payroll item.
#pragma once

#include "platform/reportmill/report.h"

inline void RptOrvaPayItem(short view, const CAbstractEdListElement* item) {
    if (item && item->IsValid()) ShowTransactionsWith(*item, item->GetName());
}
