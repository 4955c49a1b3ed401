// What the payroll service asks of payroll items while it is active. It files the company's taxes,
// so what it has been told can't simply be changed here. Whoever refuses says why.
#pragma once

#include "platform/basekit/baltype.h"
#include "platform/basekit/datetype32.h"
#include "platform/rollbook/element_ref.h"
#include "platform/wagelink/payroll_service.h"
#include "platform/wageworks/tax_tracking.h"

// What the element class of payroll items offers to payroll and its service.
class PayrollServiceItem {
  public:
    struct Facts {
        ElementRef item;
        int serviceID;
        bool isFederalTax;
        bool isOnService;  // a tax that the service pays and files
        bool hasStateID;
    };
    virtual Facts GetServiceFacts() const = 0;
    virtual ResultCode MarkToSendToPayrollService() = 0;
    // The rate or amount by which it is paid today, unless an employee has another one.
    virtual BalType GetFlatTaxRate() const = 0;

  protected:
    ~PayrollServiceItem() = default;
};

class PrefsTag;
// The next free service number of payroll items, which is counted on.
int TakePayrollItemID(PrefsTag& preferences);
// The provider hasn't heard of it yet.
bool WagelinkPayrollItemIsNew(const PayrollServiceItem& item);
// Not for what the service itself is writing.
ResultCode PSMarkToSend(PayrollServiceItem& item);
// The employees, and with `transactions` the transactions, that name the item are sent again.
Util::Status PSMarkEmpAndTxForPayItem(const PayrollServiceItem& item, bool transactions);

// True, or a negative code, refuses.
bool PSRestrictMergePayrollItems(const PayrollServiceItem& item, const PayrollServiceItem& target);
// The service pays its taxes itself, on whatever day. This one says nothing.
bool PSRestrictPayLiabPayItem(const PayrollServiceItem& item, DateType32 date);
bool PSRestrictChangePayItemStateID(const PayrollServiceItem& item, bool tell);
bool PSRestrictNonEmptyPayItemStateID(const PayrollServiceItem& item, short pane);
ResultCode PSRestrictPItemW2Tracking(const PayrollServiceItem& item);
bool PSRestrictW2TrackingForPayItemType(int type, W2TrackingTypeType tracking);
// Whether the item may come to affect the tax, or cease to; and the same seen from the tax.
ResultCode PSRestrictPItemTaxability(const PayrollServiceItem& item, const PayrollServiceItem& tax,
                                     short index, bool affects);
bool PSRestrictGrossAffectsPItem(const PayrollServiceItem& tax, const PayrollServiceItem& item);
bool PSRestrictPItemDefaultTaxabilityButton(const PayrollServiceItem& item);
// Whether a person is asked about taxability that differs from the tax tables'.
bool PSAllowTaxabilityConfirmation(const PayrollServiceItem& item);
