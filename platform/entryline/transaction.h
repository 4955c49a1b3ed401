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

#include <memory>
#include <optional>
#include <vector>

#include "platform/basekit/result.h"
#include "platform/confirmkit/txn_confirm.h"
#include "platform/entrymill/custom_fields.h"
#include "platform/entrymill/transactions.h"
#include "platform/filewarden/company_file.h"

class CItemTarget;
class CTransaction;
struct TransTag;

// A line of a transaction that is being made. It reaches the file with the transaction.
class CTarget : public TargType {
  public:
    explicit CTarget(CTransaction& transaction) : m_transaction(transaction) {}
    virtual ~CTarget() = default;

    CTransaction& GetTransaction() const { return m_transaction; }
    // In the currency of the transaction, rounded to cents. The amount in the home currency follows
    // from it.
    virtual void SetAmount(const BalType& amount) { SetForeignAmount(Qnty2Bal(amount)); }

  private:
    using TargType::Delete;
    using TargType::Read;
    using TargType::Save;
    using TargType::Write;

    CTransaction& m_transaction;
};

// The currency of a transaction, which starts out in the home currency. Its exchange rate is that
// of the transaction's date until another one is set; the transaction can't be saved without any.
class CCurrencyHelper {
  public:
    explicit CCurrencyHelper(CTransaction& transaction) : m_transaction(transaction) {}
    void SetCurrency(const ElementRef& currency);
    void SetExchangeRate(float rate);
    static BalType GetForeignToHomeAmount(const BalType& amount, float rate) {
        return BalAtRate(amount, rate);
    }

  private:
    friend CTransaction;
    void FollowDate();

    CTransaction& m_transaction;
    std::optional<float> m_rateOfDate = 1;  // none once somebody has set the rate
};

class CTransaction {
  public:
    CTransaction(TViewType type, TXNConfirm* confirm);
    CTransaction(const CTransaction&) = delete;
    CTransaction& operator=(const CTransaction&) = delete;
    virtual ~CTransaction() = default;

    TViewType GetTxnType() const { return m_master.GetViewType(); }
    DateType32 GetDate() const { return m_master.GetDate(); }
    void SetDate(DateType32 date);
    void SetIsOpeningBalance(bool is) { m_master.SetIsOpeningBalance(is); }
    CCurrencyHelper* GetCurrencyHelper() { return &m_currency; }
    // All that the header keeps: due date, number, terms and so on.
    MasterType& GetMaster() { return m_master; }
    const MasterType& GetMaster() const { return m_master; }
    NameCustomFields& GetNameCustomFields() { return m_customFields; }

    // What the register of an account shows of the transaction; its amount is the total.
    CTarget& GetHeader() { return *m_lines[0]; }
    const CTarget& GetHeader() const { return *m_lines[0]; }
    // The other lines, counted from 0.
    int GetLineCount() const { return static_cast<int>(m_lines.size()) - 1; }
    CTarget& GetLine(int index) { return *m_lines.at(index + 1); }
    // Is added when there is none.
    CTarget& GetFirstLine() { return GetLineCount() > 0 ? GetLine(0) : AddLine(); }
    CTarget& AddLine() { return Add<CTarget>(); }
    CItemTarget& AddItemTarget(const ElementRef& item);
    // Whether the line may have this quantity of base units; negative when it may not. `context` is
    // what the line answers to GetQtyCheckContext.
    virtual ResultCode CheckItemQty(const CItemTarget& line, const ElementRef& item,
                                    std::int64_t context, const BalType& quantity) const;
    // Works out anew what follows from the amounts of other lines: where something is sold, the
    // discounts and charges in per cent and the sales taxes; and the header's amount. Due whenever
    // a line has changed, and where something is sold also after another customer or date.
    void Recalculate();

    // A new transaction with all that `trans` holds, of the class that suits its kind. Takes the
    // confirmation over.
    static ResultCode Create(const TransTag& trans, TXNConfirm* confirm,
                             std::unique_ptr<CTransaction>& made);
    // All that it holds now.
    TransTag GetWhole() const;
    // Takes over all that a memorized transaction of its kind holds, in place of what it has.
    Util::Status ReadMemorized(int recNum);
    // Fails, and writes nothing, when the amounts don't add up to zero, or when the books of the
    // day are closed. Who has asked a person about that saves within a ClosedBooksAgreement.
    virtual Util::Status Save();

  protected:
    template <class Line>
    Line& Add() {
        return static_cast<Line&>(*m_lines.emplace_back(std::make_unique<Line>(*this)));
    }
    // Adds an empty line of the class that suits the stored one.
    virtual CTarget& AddLineFor(const TargType&) { return AddLine(); }
    // It has just taken over a stored one as it is.
    virtual void KeepWhatWasTaken() {}
    virtual void FollowExchangeRate() {}
    // Before lines are worked out: what comes with the names in it.
    virtual void FollowNames() {}

  private:
    friend CCurrencyHelper;
    void Take(TransTag trans);

    const std::unique_ptr<TXNConfirm> m_confirm;
    MasterType m_master;
    CCurrencyHelper m_currency{*this};
    NameCustomFields m_customFields;
    std::vector<std::unique_ptr<CTarget>> m_lines;
};

template <TViewType type, class Made = CTransaction>
struct TransactionKind {
    // Takes the confirmation over. Null, and a failure, while no company file is open.
    static ResultCode Create(TXNConfirm* confirm, std::unique_ptr<Made>& made, FeatureType) {
        made = std::make_unique<Made>(type, confirm);
        if (!DBMgr::DBManager::GetActiveFileMgr()) made.reset();
        return made ? Result::ok : Result::fail;
    }
    // A new transaction like the memorized one with that record number; null when there is none.
    static ResultCode Create(int memorized, TXNConfirm* confirm, std::unique_ptr<Made>& made,
                             FeatureType feature) {
        Create(confirm, made, feature);
        if (made && made->ReadMemorized(memorized).Failed()) made.reset();
        return made ? Result::ok : Result::fail;
    }
};
using CCheck = TransactionKind<TVIEW_CHECK>;
using CDeposit = TransactionKind<TVIEW_DEPOSIT>;
using CCreditCard = TransactionKind<TVIEW_CREDITCARD>;
using CAPCreditCardRefund = TransactionKind<TVIEW_CREDITCARDREFUND>;
using CGeneralJournal = TransactionKind<TVIEW_GENERALJOURNAL>;
using CBill = TransactionKind<TVIEW_BILL>;
using CBillRefund = TransactionKind<TVIEW_BILLREFUND>;
using CInventoryAdjust = TransactionKind<TVIEW_INVENTORYADJUST>;
