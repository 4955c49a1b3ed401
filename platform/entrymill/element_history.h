// The transactions that name elements, read one by one with the latest first, so that no history is
// too long. Memorized ones aren't among them.
#pragma once

#include <string>
#include <vector>

#include "platform/basekit/baltype.h"
#include "platform/basekit/datetype32.h"
#include "platform/entrymill/view_types.h"
#include "platform/filewarden/database.h"
#include "platform/rollbook/types.h"

class ElementHistory {
  public:
    struct Question {
        OvEnumerations::EdListTypeType list;
        std::vector<int> elements;
        TViewType onlyView = TVIEW_NONE;  // TVIEW_NONE for transactions of any kind
        bool onlyOpenOrders = false;      // with a line that is still to be delivered
        // What makes up the balance: the amounts of open orders, and otherwise what the lines that
        // name the elements post to these accounts.
        std::vector<int> receivables = {}, payables = {};
    };
    struct Entry {
        int recNum;
        DateType32 date;
        TViewType view;
        std::string number;
        int currency;
        // Of the lines that name the elements, or of the whole transaction when its header does.
        BalType amount, foreignAmount;
        BalType balance;  // after it
    };

    // Whether there are transactions that name elements of the list.
    static bool MayName(OvEnumerations::EdListTypeType list);

    explicit ElementHistory(const Question& question);

    // False at the end and on failure.
    bool Next(Entry& entry);
    bool Skip() { return m_rows.Next(); }
    const Util::Status& GetStatus() const { return m_rows.GetStatus(); }

  private:
    DBMgr::Statement m_rows;
};
