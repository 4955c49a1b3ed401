// The transactions of the company file, as far as the lists deal with them: a header and its lines
// name elements of many lists. The table of columns in transactions.cpp says how each field is
// stored and queried; a new field is one line there, a member and its accessors here.
//
// Memorized transactions are templates and lie among the others, with a mark.
#pragma once

#include <functional>
#include <string>

#include "platform/basekit/datetype32.h"
#include "platform/basekit/status.h"
#include "platform/rollbook/element_ref.h"

enum TViewType : std::int32_t {
    TVIEW_INVOICE = 4,
    TVIEW_SALESRECEIPT = 5,
    TVIEW_CREDITMEMO = 6,
    TVIEW_PAYMENT = 7,
    TVIEW_BILL = 9,
    TVIEW_BILLPMTCHECK = 14,
    TVIEW_BILLPMTCREDITCARD = 15,
    TVIEW_PURCHORD = 17,
    TVIEW_ESTIMATE = 24,
    TVIEW_STATEMENT = 25,
    TVIEW_SALESORDER = 27,
    TVIEW_BUILDASSEMBLY = 29,
    TVIEW_NONE = 38,
};

class MasterType {
  public:
    // False when there is no such header or it can't be read.
    bool Read(int recNum);
    // A new header gets its record number and a line of its own, which stands for it among the
    // lines. False, and nothing written, on failure.
    bool Write();
    int GetRecNum() const { return m_recNum; }

    TViewType GetViewType() const { return static_cast<TViewType>(m_viewType); }
    void SetViewType(TViewType view) { m_viewType = view; }
    bool GetMemorized() const { return m_memorized; }
    void SetMemorized(bool memorized) { m_memorized = memorized; }
    DateType32 GetDate() const { return m_date; }
    void SetDate(DateType32 date) { m_date = date; }
    const std::string& GetNumber() const { return m_number; }
    void SetNumber(const std::string& number) { m_number = number; }

    ElementRef GetShipVia() const { return m_shipVia; }
    void SetShipVia(const ElementRef& ship) { m_shipVia = ship; }
    ElementRef GetTerms() const { return m_terms; }
    void SetTerms(const ElementRef& terms) { m_terms = terms; }
    ElementRef GetDunningMemo() const { return m_memo; }
    void SetDunningMemo(const ElementRef& memo) { m_memo = memo; }
    ElementRef GetRepName() const { return m_rep; }
    void SetRepName(const ElementRef& rep) { m_rep = rep; }
    ElementRef GetCustomStyle() const { return m_customStyle; }
    void SetCustomStyle(const ElementRef& style) { m_customStyle = style; }
    ElementRef GetCurrency() const { return m_currency; }
    void SetCurrency(const ElementRef& currency) { m_currency = currency; }

  private:
    friend struct TransactionColumns;

    int m_recNum = 0;
    int m_viewType = 0;
    int m_memorized = 0;
    DateType32 m_date;
    std::string m_number;
    ElementRef m_shipVia{OvEnumerations::EL_SHIP};
    ElementRef m_terms{OvEnumerations::EL_TERM};
    ElementRef m_memo{OvEnumerations::EL_MEMO};
    ElementRef m_rep{OvEnumerations::EL_SALES_REP};
    ElementRef m_customStyle{OvEnumerations::EL_CUSTOM_STYLE};
    ElementRef m_currency{OvEnumerations::EL_CURRENCY};
};

class TargType {
  public:
    bool Read(int recNum);
    // Answers the line's record number, 0 on failure.
    int Write();
    int GetRecNum() const { return m_recNum; }
    int GetMasterRecNum() const { return m_master; }
    // The header of a new line must be in the file.
    void SetMaster(const MasterType& master) { m_master = master.GetRecNum(); }

    ElementRef GetPayMeth() const { return m_payMeth; }
    void SetPayMeth(const ElementRef& payMeth) { m_payMeth = payMeth; }
    ElementRef GetClass() const { return m_class; }
    void SetClass(const ElementRef& aClass) { m_class = aClass; }
    ElementRef GetItem() const { return m_item; }
    void SetItem(const ElementRef& item) { m_item = item; }
    ElementRef GetAccnt() const { return m_accnt; }
    void SetAccnt(const ElementRef& accnt) { m_accnt = accnt; }

  private:
    friend struct TransactionColumns;
    friend class MasterType;

    int m_recNum = 0;
    int m_master = 0;
    int m_isHeader = 0;
    ElementRef m_payMeth{OvEnumerations::EL_PAYMETH};
    ElementRef m_class{OvEnumerations::EL_CLASS};
    ElementRef m_item{OvEnumerations::EL_ITEM};
    ElementRef m_accnt{OvEnumerations::EL_ACCNT};
};

// Hand every header, or line, that names the element to `change` and write those for which it
// answers true: all of them, or none and a failed status.
Util::Status ChangeMasters(const ElementRef& named, const std::function<bool(MasterType&)>& change);
Util::Status ChangeTargs(const ElementRef& named, const std::function<bool(TargType&)>& change);
