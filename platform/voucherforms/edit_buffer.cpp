/*
 * Carries a transaction from its form into the file. RecordTrans asks the buffer's handler first,
 * then checks, writes and follows up inside one database transaction that is committed only when
 * each step has succeeded. EditTrans opens the editor that the application has set, or else
 * EntryDialog, which moves the date through TEditMoveTo at once but puts number and memo into the
 * buffer only on saving. Buffers copy their handler by cloning it, because a handler is bound to
 * one buffer.
 */
#include "platform/voucherforms/edit_buffer.h"

#include "platform/entrymill/document_numbers.h"
#include "platform/filewarden/company_file.h"
#include "platform/formsmith/amount_field.h"
#include "platform/formsmith/dialog.h"
#include "platform/formsmith/messages.h"
#include "platform/frontdesk/main_window.h"
#include "platform/hostframe/transaction_dates.h"
#include "platform/toolbench/amount_formats.h"
#include "platform/toolbench/dates.h"

namespace {

// Empty until SetTransactionEditor is called; EditTrans then uses EntryDialog. Setting an empty
// function brings EntryDialog back.
std::function<bool(TEditTag*, FormWinTag*)> applicationEditor;

class EntryDialog final : public Dialog {
  public:
    explicit EntryDialog(TEditTag& buffer) : m_buffer(buffer) {}

    bool Run(FormWinTag* parent) {
        constexpr short form = 4890;
        return RunModal(GetOVWinInstance(), form, parent,
                        {{dateField, &m_date},
                         {numberField, &m_number},
                         BindAmount(amountField, &m_amount, AmountFormats::WithCode(m_currency)),
                         {memoField, &m_memo}}) == buttonOK;
    }

  private:
    enum Object : short { dateField = 4891, numberField, amountField, memoField };

    void OnReady() override {
        FormWinSetTitle(m_form,
                        Text(Strings::transactionTypes, m_buffer.trans.GetViewType()).c_str());
    }

    bool OnEntered(short object, const void* value) override {
        constexpr int noDate = 96;
        if (object != dateField || LegalDate(*static_cast<const DateType32*>(value))) return true;
        OVWarnMsgO(noDate);
        return false;
    }

    void OnChanged(short object) override {
        if (object != dateField) return;
        // This has to be compared before the move, which may give the buffer another number. If
        // the buffer goes from 104 to 105, a field still showing 104 follows to 105, while a typed
        // 200 stays.
        const bool isNumberTyped = m_number != m_buffer.trans.master.GetNumber();
        TEditMoveTo(&m_buffer, m_date);
        if (!isNumberTyped) m_number = m_buffer.trans.master.GetNumber();
        // The source may change the lines along with the date, so the total is read again.
        m_amount = GetTotal();
        for (const short shown : {numberField, amountField}) FormWinRefreshObj(m_form, shown);
    }

    bool OnSave() override {
        // Number and memo go in before RecordTrans takes its copy, so they are still in the buffer
        // after a failed save.
        m_buffer.trans.master.SetNumber(m_number);
        m_buffer.trans.GetFirstTarg().SetStrMemo(m_memo);
        // The right is asked for here unless the flag says that it has been checked for the
        // present date; TEditMoveTo clears the flag.
        if (!(m_buffer.flags & TEditTag::permitted) &&
            Result::Failed(TEditTransAvailable(&m_buffer, userCreates))) {
            return false;
        }
        const Util::Status status = RecordTrans(&m_buffer);
        if (status.Failed()) OVWarnMsgO(status.GetMessage().c_str());
        return status.Succeeded();
    }

    // The sign is dropped for display: a first target of -25.00 is shown as 25.00.
    BalType GetTotal() const {
        const BalType total = m_buffer.trans.GetFirstTarg().GetForeignAmount();
        return total.IsNegative() ? BalNegate(total) : total;
    }

    // Has to stay the first member, because the initializers of those below read it, and members
    // are initialized in the order of their declaration.
    TEditTag& m_buffer;
    DateType32 m_date = m_buffer.trans.master.GetDate();
    std::string m_number = m_buffer.trans.master.GetNumber();
    const int m_currency = m_buffer.trans.master.GetCurrency().GetRecNum();
    BalType m_amount = GetTotal();
    std::string m_memo = m_buffer.trans.GetFirstTarg().GetStrMemo();
};

}  // namespace

bool PostEditHandler::AcquireWriteLockAll(TEditTag* buffer) {
    return !buffer->postEdit || buffer->postEdit->AcquireWriteLock();
}

TEditTag& TEditTag::operator=(const TEditTag& other) {
    // Without this, assigning a buffer to itself would release the lock of its own handler.
    if (this == &other) return *this;
    trans = other.trans;
    flags = other.flags;
    memorized = other.memorized;
    // Only the pointer is copied, so both buffers refer to the same source, which has to outlive
    // them.
    source = other.source;
    ofDay = other.ofDay;
    problem = other.problem;
    // Called whether or not a lock was ever acquired, so handlers have to accept that.
    if (postEdit) postEdit->ReleaseWriteLock();
    // The clone gets this buffer, as a handler keeps a pointer to the one it works on.
    postEdit = other.postEdit ? other.postEdit->Clone(this) : nullptr;
    return *this;
}

TEditTag::~TEditTag() {
    // Members are destroyed after this body, so the handler can still reach the transaction while
    // it releases.
    if (postEdit) postEdit->ReleaseWriteLock();
}

bool TEditCanBeMemorized(TViewType view) {
    constexpr TViewBitset others{TVIEW_DEPOSIT,         TVIEW_GENERALJOURNAL, TVIEW_INVENTORYADJUST,
                                 TVIEW_LIABILITYCHECK,  TVIEW_TRANSFER,       TVIEW_BUILDASSEMBLY,
                                 TVIEW_LIABILITYPAYMENT};
    return salesViews.Test(view) || purchaseViews.Test(view) || others.Test(view);
}

ResultCode TEditTransAvailable(const TEditTag* buffer, UserActionType action) {
    const TViewType view = buffer->trans.GetViewType();
    return PasswordAvailable(TViewToFeature(view), action, buffer->trans.master.GetDate(),
                             nonPostingViews.Test(view));
}

Util::Status ValidateTrans(TEditTag* buffer) {
    // A failure of the day comes before the check of the lines and leaves `problem` as it was.
    return buffer->ofDay.Failed() ? buffer->ofDay
                                  : CheckTransaction(buffer->trans, buffer->problem);
}

Util::Status RecordTrans(TEditTag* buffer) {
    // It may ask a person, and nobody else is to wait for the answer.
    PostEditHandler* handler = buffer->postEdit.get();
    if (handler && !handler->MaySave())
        return {Result::fail, "This transaction can't be saved now."};
    const auto record = [&] {
        // From the check on, nobody else can take what is left in stock.
        DBMgr::DMTransactionHelper transaction;
        Util::Status status = transaction.GetStatus();
        if (status.Succeeded()) status = ValidateTrans(buffer);
        if (status.Succeeded() && buffer->source) status = buffer->source->BeforeRecord(*buffer);
        // Returning without Commit gives up whatever was done in the database transaction.
        if (status.Failed()) return status;
        OVSetNewTransDate(buffer->trans.master.GetDate());
        status = buffer->trans.Record();
        if (status.Succeeded() && handler) status = handler->AfterSave();
        return status.Succeeded() ? transaction.Commit() : status;
    };
    // The steps in `record` can change the transaction before one of them fails. Only `trans` is
    // put back, since assigning a whole buffer would replace the handler too.
    const TransTag before = buffer->trans;
    const Util::Status status = record();
    if (status.Failed()) buffer->trans = before;
    return status;
}

void TEditMoveTo(TEditTag* buffer, DateType32 date) {
    // Whoever has agreed to a day in closed books isn't asked again, but for another day.
    buffer->flags &= ~TEditTag::permitted;
    // A source sets the date itself; the plain SetDate below is for buffers made from nothing.
    if (buffer->source) return buffer->source->MoveTo(*buffer, date);
    buffer->trans.master.SetDate(date);
}

void MaybeGetNextDoc(TEditTag* buffer) {
    buffer->trans.master.SetNumber(GetNextDocNumber(buffer->trans));
}

bool EditTrans(TEditTag* buffer, FormWinTag* parent) {
    return applicationEditor ? applicationEditor(buffer, parent) : EntryDialog(*buffer).Run(parent);
}

void SetTransactionEditor(std::function<bool(TEditTag*, FormWinTag*)> editor) {
    applicationEditor = std::move(editor);
}
