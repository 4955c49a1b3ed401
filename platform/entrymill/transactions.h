// The transactions of the company file, as far as the lists deal with them: a header and its lines
// name elements of many lists. The table of columns in transactions.cpp says how each field is
// stored and queried; a new field is one line there, a member and its accessors here.
//
// Memorized transactions are templates and lie among the others, with a mark.
#pragma once

#include <functional>
#include <string>
#include <vector>

#include "platform/basekit/baltype.h"
#include "platform/basekit/datetype32.h"
#include "platform/basekit/status.h"
#include "platform/rollbook/element_ref.h"

enum TViewType : std::int32_t {
    TVIEW_CREDITCARD = 1,
    TVIEW_DEPOSIT = 2,
    TVIEW_CHECK = 3,
    TVIEW_INVOICE = 4,
    TVIEW_SALESRECEIPT = 5,
    TVIEW_CREDITMEMO = 6,
    TVIEW_PAYMENT = 7,
    TVIEW_GENERALJOURNAL = 8,
    TVIEW_BILL = 9,
    TVIEW_CREDITCARDREFUND = 11,
    TVIEW_BILLPMTCHECK = 14,
    TVIEW_BILLPMTCREDITCARD = 15,
    TVIEW_PURCHORD = 17,
    TVIEW_ESTIMATE = 24,
    TVIEW_STATEMENT = 25,
    TVIEW_SALESORDER = 27,
    TVIEW_BUILDASSEMBLY = 29,
    TVIEW_NONE = 38,
};
// Whether something is bought with it.
constexpr bool TEditViewIsPurchase(TViewType view) {
    return view == TVIEW_CREDITCARD || view == TVIEW_CHECK || view == TVIEW_BILL ||
           view == TVIEW_CREDITCARDREFUND || view == TVIEW_PURCHORD;
}

class MasterType {
  public:
    // False when there is no such header or it can't be read.
    bool Read(int recNum);
    // A new header gets its record number and a line of its own, the first, which stands for it
    // among the lines. Nothing is written on failure.
    Util::Status Save();
    bool Write() { return Save().Succeeded(); }
    // With all lines.
    Util::Status Delete();
    int GetRecNum() const { return m_recNum; }
    // The record numbers of the lines, the header's own first.
    std::vector<int> GetLines() const;

    TViewType GetViewType() const { return static_cast<TViewType>(m_viewType); }
    void SetViewType(TViewType view) { m_viewType = view; }
    bool GetMemorized() const { return m_memorized; }
    void SetMemorized(bool memorized) { m_memorized = memorized; }
    DateType32 GetDate() const { return m_date; }
    void SetDate(DateType32 date) { m_date = date; }
    const std::string& GetNumber() const { return m_number; }
    void SetNumber(const std::string& number) { m_number = number; }
    // Of the foreign amounts; not valid in a company with one currency.
    ElementRef GetCurrency() const { return m_currency; }
    void SetCurrency(const ElementRef& currency) { m_currency = currency; }
    // What one unit of the currency is worth in the home currency.
    float GetExchangeRate() const { return m_exchangeRate; }
    void SetExchangeRate(float rate) { m_exchangeRate = rate; }

    ElementRef GetShipVia() const { return m_shipVia; }
    void SetShipVia(const ElementRef& ship) { m_shipVia = ship; }
    ElementRef GetTerms() const { return m_terms; }
    void SetTerms(const ElementRef& terms) { m_terms = terms; }
    ElementRef GetDunningMemo() const { return m_memo; }
    void SetDunningMemo(const ElementRef& memo) { m_memo = memo; }
    ElementRef GetRepName() const { return m_rep; }
    void SetRepName(const ElementRef& rep) { m_rep = rep; }
    ElementRef GetSalesTaxCode() const { return m_salesTaxCode; }
    void SetSalesTaxCode(const ElementRef& code) { m_salesTaxCode = code; }
    ElementRef GetCustomStyle() const { return m_customStyle; }
    void SetCustomStyle(const ElementRef& style) { m_customStyle = style; }

  private:
    friend struct TransactionColumns;

    int m_recNum = 0;
    int m_viewType = 0;
    int m_memorized = 0;
    DateType32 m_date;
    std::string m_number;
    ElementRef m_currency{OvEnumerations::EL_CURRENCY};
    float m_exchangeRate = 1;
    ElementRef m_shipVia{OvEnumerations::EL_SHIP};
    ElementRef m_terms{OvEnumerations::EL_TERM};
    ElementRef m_memo{OvEnumerations::EL_MEMO};
    ElementRef m_rep{OvEnumerations::EL_SALES_REP};
    ElementRef m_salesTaxCode{OvEnumerations::EL_SALES_TAX_CODE};
    ElementRef m_customStyle{OvEnumerations::EL_CUSTOM_STYLE};
};

// Whether a line was found on a bank statement.
enum ClearedState { notCleared = 0, cleared = 1, reconciled = 2 };
// Whether an expense is charged on to a customer.
enum ReimbState { notReimbursable = 0, toBeCharged = 1, charges = 2 };

// The balances of accounts and names follow from the lines; see balances.h.
class TargType {
  public:
    bool Read(int recNum);
    Util::Status Save();
    // Answers the line's record number, 0 on failure.
    int Write() { return Save().Succeeded() ? m_recNum : 0; }
    Util::Status Delete();
    int GetRecNum() const { return m_recNum; }
    int GetMasterRecNum() const { return m_master; }
    MasterType GetMaster() const;
    // The header of a new line must be in the file.
    void SetMaster(const MasterType& master) { m_master = master.GetRecNum(); }
    // Makes this the line that stands for the header.
    void SetHeader(const MasterType& master);
    bool IsHeader() const { return m_isHeader; }
    // The line on the other side: the header's line for all others, and for the header's the only
    // other one. Where there are several, it is an empty line.
    TargType GetSibling() const;

    ElementRef GetAccnt() const { return m_accnt; }
    void SetAccnt(const ElementRef& accnt) { m_accnt = accnt; }
    // In the home currency. What an account receives is positive, what it gives is negative.
    const BalType& GetAmount() const { return m_amount; }
    void SetAmount(const BalType& amount) { m_amount = amount; }
    // In the currency of the transaction.
    const BalType& GetForeignAmount() const { return m_foreignAmount; }
    void SetForeignAmount(const BalType& amount) { m_foreignAmount = amount; }
    ElementRef GetName() const { return m_name; }
    void SetName(const ElementRef& name) { m_name = name; }
    const std::string& GetStrMemo() const { return m_memo; }
    void SetStrMemo(const std::string& memo) { m_memo = memo; }
    ClearedState GetCleared() const { return static_cast<ClearedState>(m_cleared); }
    void SetCleared(ClearedState state) { m_cleared = state; }
    DateType32 GetReconcileDate() const { return m_reconcileDate; }
    void SetReconcileDate(DateType32 date) { m_reconcileDate = date; }
    ReimbState GetIsReimb() const { return static_cast<ReimbState>(m_isReimb); }
    void SetIsReimb(ReimbState state) { m_isReimb = state; }

    ElementRef GetPayMeth() const { return m_payMeth; }
    void SetPayMeth(const ElementRef& payMeth) { m_payMeth = payMeth; }
    ElementRef GetClass() const { return m_class; }
    void SetClass(const ElementRef& aClass) { m_class = aClass; }
    ElementRef GetItem() const { return m_item; }
    void SetItem(const ElementRef& item) { m_item = item; }
    ElementRef GetSalesTaxCode() const { return m_salesTaxCode; }
    void SetSalesTaxCode(const ElementRef& code) { m_salesTaxCode = code; }

  private:
    friend struct TransactionColumns;
    friend class MasterType;

    int m_recNum = 0;
    int m_master = 0;
    int m_isHeader = 0;
    ElementRef m_accnt{OvEnumerations::EL_ACCNT};
    BalType m_amount;
    BalType m_foreignAmount;
    ElementRef m_name{OvEnumerations::EL_NAME};
    std::string m_memo;
    int m_cleared = notCleared;
    DateType32 m_reconcileDate;
    int m_isReimb = notReimbursable;
    ElementRef m_payMeth{OvEnumerations::EL_PAYMETH};
    ElementRef m_class{OvEnumerations::EL_CLASS};
    ElementRef m_item{OvEnumerations::EL_ITEM};
    ElementRef m_salesTaxCode{OvEnumerations::EL_SALES_TAX_CODE};
};

// Hand every header, or line, that names the element to `change` and write those for which it
// answers true: all of them, or none and a failed status.
Util::Status ChangeMasters(const ElementRef& named, const std::function<bool(MasterType&)>& change);
Util::Status ChangeTargs(const ElementRef& named, const std::function<bool(TargType&)>& change);
