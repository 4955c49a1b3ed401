// A transaction as its form holds it while somebody works on it. A buffer is a value: copying it
// copies the transaction. One that isn't in the file needs no locks, because the balances and the
// stock follow from its lines in the database transaction that writes it.
#pragma once

#include <functional>
#include <memory>

#include "platform/entrymill/transaction_checks.h"
#include "platform/hostframe/rights.h"

class FormWinTag;
struct TEditTag;

// What has to follow when the transaction of a buffer is saved.
class PostEditHandler {
  public:
    PostEditHandler(TEditTag* buffer, int type) : m_buffer(buffer), m_type(type) {}
    virtual ~PostEditHandler() = default;

    virtual std::unique_ptr<PostEditHandler> Clone(TEditTag* buffer) const = 0;
    // Inside the database transaction that saves; a failure undoes the save.
    virtual Util::Status AfterSave() = 0;
    virtual bool AcquireWriteLock() = 0;
    virtual bool MaySave() { return true; }
    virtual void ReleaseWriteLock() = 0;

    // True for a buffer without a handler.
    static bool AcquireWriteLockAll(TEditTag* buffer);

  protected:
    TEditTag* const m_buffer;
    const int m_type;
};

// What the list from which a transaction was made has to say in it.
class TransactionSource {
  public:
    virtual ~TransactionSource() = default;

    // Moves it to that day, with all that the day decides.
    virtual void MoveTo(TEditTag& buffer, DateType32 date) const = 0;
    // Inside the database transaction that saves it.
    virtual Util::Status BeforeRecord(TEditTag& buffer) const = 0;
};

struct TEditTag {
    enum Flag : std::uint32_t {
        permitted = 0x1000,  // the user's right to enter it has been checked
        fromMemorized = 0x4000,
        isTemplate = 0x20000,  // or was just made from one
    };

    TEditTag() = default;
    TEditTag(const TEditTag& other) { *this = other; }
    TEditTag& operator=(const TEditTag& other);
    ~TEditTag();

    TransTag trans;
    std::uint32_t flags = 0;
    // The memorized transaction that it was made from.
    ElementRef memorized{OvEnumerations::EL_MTRANS};
    // Null for one that was made from nothing.
    const TransactionSource* source = nullptr;
    // Failed while it isn't known what its day decides. It can't be saved then.
    Util::Status ofDay;
    std::unique_ptr<PostEditHandler> postEdit;
    // Why it was last refused with a code of StockResult.
    StockProblem problem;
};

constexpr bool TEditViewIsInvoiceLike(TViewType view) {
    return (salesViews.Test(view) && view != TVIEW_STATEMENT) || view == TVIEW_PURCHORD;
}
constexpr bool TEditViewUsesStyle(TViewType view) {
    return TEditViewIsInvoiceLike(view) || view == TVIEW_BUILDASSEMBLY;
}
// What settles other transactions, and what payroll calculates, can't.
bool TEditCanBeMemorized(TViewType view);

// Negative when the user may not do that to it; the person is told as the error mode has it.
ResultCode TEditTransAvailable(const TEditTag* buffer, UserActionType action);
// Whether it could be saved now. Gives its lines their amounts in the home currency.
Util::Status ValidateTrans(TEditTag* buffer);
// Validates and writes it, and runs its handler: all of it or nothing.
Util::Status RecordTrans(TEditTag* buffer);

// Gives it another date, and all that follows from that. Forms change the date in no other way.
void TEditMoveTo(TEditTag* buffer, DateType32 date);
// Gives it the next number of its kind.
void MaybeGetNextDoc(TEditTag* buffer);

// Lets a person look at the transaction, change its date, number and memo, and save it. Returns
// when the form is closed, with whether it was saved.
bool EditTrans(TEditTag* buffer, FormWinTag* parent);
// The application has the full forms, and puts them in the place of that one.
void SetTransactionEditor(std::function<bool(TEditTag* buffer, FormWinTag* parent)> editor);
