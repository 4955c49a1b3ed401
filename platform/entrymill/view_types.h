// The kinds of transactions, each named after the form in which people enter it.
#pragma once

#include <cstdint>
#include <initializer_list>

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
    TVIEW_BILLREFUND = 10,
    TVIEW_CREDITCARDREFUND = 11,
    TVIEW_BILLPMTCHECK = 14,
    TVIEW_BILLPMTCREDITCARD = 15,
    TVIEW_SALESTAXPAYMENT = 16,
    TVIEW_PURCHORD = 17,
    TVIEW_INVENTORYADJUST = 18,
    TVIEW_ITEMRECEIPT = 19,
    TVIEW_PAYCHECK = 20,
    TVIEW_LIABILITYCHECK = 21,
    TVIEW_YTDADJUST = 22,
    TVIEW_LIABILITYADJUST = 23,
    TVIEW_ESTIMATE = 24,
    TVIEW_STATEMENT = 25,
    TVIEW_TRANSFER = 26,
    TVIEW_SALESORDER = 27,
    TVIEW_PRIORPAYMENT = 28,
    TVIEW_BUILDASSEMBLY = 29,
    TVIEW_LIABILITYPAYMENT = 30,
    TVIEW_LIABILITYREFUND = 31,
    TVIEW_PAYROLLADJUST = 32,
    TVIEW_SITETRANSFER = 36,
    TVIEW_BINTRANSFER = 37,
    TVIEW_NONE = 38,
};

class TViewBitset {
  public:
    constexpr TViewBitset(std::initializer_list<TViewType> views = {}) {
        for (const TViewType view : views) Set(view);
    }
    constexpr void Set(TViewType view) { m_bits |= Bit(view); }
    constexpr bool Test(TViewType view) const { return m_bits & Bit(view); }
    // Bit n stands for view n.
    constexpr std::int64_t GetBits() const { return m_bits; }

  private:
    static constexpr std::int64_t Bit(TViewType view) {
        return view > 0 && view < TVIEW_NONE ? std::int64_t{1} << view : 0;
    }

    std::int64_t m_bits = 0;
};

inline constexpr TViewBitset purchaseViews{
    TVIEW_CREDITCARD,       TVIEW_CHECK,    TVIEW_BILL,       TVIEW_BILLREFUND,
    TVIEW_CREDITCARDREFUND, TVIEW_PURCHORD, TVIEW_ITEMRECEIPT};
inline constexpr TViewBitset salesViews{TVIEW_INVOICE,  TVIEW_SALESRECEIPT, TVIEW_CREDITMEMO,
                                        TVIEW_ESTIMATE, TVIEW_STATEMENT,    TVIEW_SALESORDER};
inline constexpr TViewBitset payrollViews{
    TVIEW_PAYCHECK,     TVIEW_LIABILITYCHECK,   TVIEW_YTDADJUST,       TVIEW_LIABILITYADJUST,
    TVIEW_PRIORPAYMENT, TVIEW_LIABILITYPAYMENT, TVIEW_LIABILITYREFUND, TVIEW_PAYROLLADJUST};
// These change neither balances nor stock.
inline constexpr TViewBitset nonPostingViews{TVIEW_PURCHORD, TVIEW_ESTIMATE, TVIEW_SALESORDER};

// Whether something is bought with it.
constexpr bool TEditViewIsPurchase(TViewType view) { return purchaseViews.Test(view); }
