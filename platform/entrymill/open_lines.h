// The lines behind an item's expected quantities: those of orders that are still open, and of
// builds that are pending. They are the lines that item_history.h adds up. The list follows the
// transactions for as long as it lives.
#pragma once

#include <functional>
#include <memory>
#include <vector>

#include "platform/entrymill/item_history.h"
#include "platform/entrymill/view_types.h"

struct OpenLineCriteria {
    int item = 0;
    int site = 0;  // 0 for all
    DateType32 until = endOfHistory;
    TViewType view = TVIEW_NONE;  // sales orders, purchase orders or builds
    // Of a build: the line that makes the item, and not those that need it.
    bool isBuilt = false;
};

class TxListTag final : Approve<ApproveDataStock> {
  public:
    struct Entry {
        int line = 0;  // record numbers
        int master = 0;
    };

    using OnChanged = std::function<void(const Util::Status& read)>;

    // The list is empty until it is read. `onChanged` is called after each operation that has
    // touched lines of the item, when they have been read again.
    TxListTag(const OpenLineCriteria& criteria, OnChanged onChanged);

    // A failure leaves it empty.
    Util::Status Read();
    // By date.
    std::vector<Entry>& GetEntries() { return m_entries; }

  private:
    void OnApprove(Util::Status&, const ApproveDataStock* touched) override;

    const OpenLineCriteria m_criteria;
    const OnChanged m_onChanged;
    std::vector<Entry> m_entries;
    // By which a delayed message finds the list, or that it is gone.
    const std::shared_ptr<TxListTag*> m_handle = std::make_shared<TxListTag*>(this);
};
