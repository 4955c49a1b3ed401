// Makes transactions as their forms would:
//
//     std::unique_ptr<CTransaction> check;
//     CCheck::Create(new TXNConfirm, check, featurePlain);
//     if (!check) return;
//     check->SetDate(today);
//     check->GetHeader().SetAccnt(bank);
//     check->GetHeader().SetAmount(BalNegate(price));
//     check->GetFirstLine().SetAccnt(officeSupplies);
//     check->GetFirstLine().SetAmount(price);
//     const Util::Status saved = check->Save();
#pragma once

#include <deque>
#include <memory>

#include "platform/basekit/result.h"
#include "platform/confirmkit/txn_confirm.h"
#include "platform/entrymill/transactions.h"
#include "platform/filewarden/company_file.h"

// A line of a transaction that is being made.
class CTarget : private TargType {
  public:
    // In the currency of the transaction. The amount in the home currency follows from it.
    void SetAmount(const BalType& amount) { SetForeignAmount(amount); }
    using TargType::SetAccnt;
    using TargType::SetCleared;
    using TargType::SetName;
    using TargType::SetReconcileDate;
    using TargType::SetStrMemo;

  private:
    friend class CTransaction;
};

// The currency of a transaction, which starts out in the home currency.
class CCurrencyHelper {
  public:
    explicit CCurrencyHelper(MasterType& header) : m_header(header) {}
    void SetCurrency(const ElementRef& currency) { m_header.SetCurrency(currency); }
    void SetExchangeRate(float rate) { m_header.SetExchangeRate(rate); }
    static BalType GetForeignToHomeAmount(const BalType& amount, float rate) {
        return BalAtRate(amount, rate);
    }

  private:
    MasterType& m_header;
};

class CTransaction {
  public:
    CTransaction(TViewType type, TXNConfirm* confirm);
    CTransaction(const CTransaction&) = delete;
    CTransaction& operator=(const CTransaction&) = delete;

    TViewType GetTxnType() const { return m_master.GetViewType(); }
    void SetDate(DateType32 date) { m_master.SetDate(date); }
    CCurrencyHelper* GetCurrencyHelper() { return &m_currency; }

    // What the register of an account shows of the transaction; its amount is the total.
    CTarget& GetHeader() { return m_lines[0]; }
    CTarget& GetFirstLine() { return m_lines[1]; }
    CTarget& AddLine() { return m_lines.emplace_back(); }

    // Fails, and writes nothing, when the amounts don't add up to zero.
    Util::Status Save();

  private:
    const std::unique_ptr<TXNConfirm> m_confirm;
    MasterType m_master;
    CCurrencyHelper m_currency{m_master};
    std::deque<CTarget> m_lines;
};

template <TViewType type>
struct TransactionKind {
    // Takes the confirmation over. Null, and a failure, while no company file is open.
    static ResultCode Create(TXNConfirm* confirm, std::unique_ptr<CTransaction>& made,
                             FeatureType) {
        made = std::make_unique<CTransaction>(type, confirm);
        if (!DBMgr::DBManager::GetActiveFileMgr()) made.reset();
        return made ? Result::ok : Result::fail;
    }
};
using CCheck = TransactionKind<TVIEW_CHECK>;
using CDeposit = TransactionKind<TVIEW_DEPOSIT>;
using CCreditCard = TransactionKind<TVIEW_CREDITCARD>;
using CAPCreditCardRefund = TransactionKind<TVIEW_CREDITCARDREFUND>;
using CGeneralJournal = TransactionKind<TVIEW_GENERALJOURNAL>;
