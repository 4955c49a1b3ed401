/*
 * Lists the lines that add to one expected stock figure of an item, and reads them again after a
 * change. A stock approval only queues a message; when that is processed, it runs the query afresh
 * and hands the resulting status to the owner's callback.
 */
#include "platform/entrymill/open_lines.h"

#include <algorithm>

#include "platform/entrymill/posting.h"
#include "platform/entrymill/statement.h"
#include "platform/hostframe/app_msg.h"
#include "platform/queryforge/catalogue.h"
#include "platform/queryforge/columns.h"
#include "platform/toolbench/stored_values.h"

namespace {

// The figure of the stock to which the wanted lines add something.
int FigureOf(const OpenLineCriteria& criteria) {
    using namespace QueryColumn;
    if (criteria.view == TVIEW_SALESORDER) return lineQuantityOnSalesOrder;
    if (criteria.view == TVIEW_PURCHORD) return lineQuantityOnOrder;
    return criteria.isBuilt ? lineQuantityToBuild : lineQuantityForBuilds;
}

}  // namespace

TxListTag::TxListTag(const OpenLineCriteria& criteria, OnChanged onChanged)
    : m_criteria(criteria), m_onChanged(std::move(onChanged)) {}

Util::Status TxListTag::Read() {
    // Site 0 switches the site condition off, and lines without a date pass any limit. Lines of
    // the same date are ordered by record number, the first selected column.
    DBMgr::Statement lines = PrepareWith(
        std::string("SELECT transaction_lines.id, transaction_id FROM ") + transactionsWithLines +
            " WHERE item_id = ?1 AND (?2 = 0 OR site_id = ?2) AND COALESCE(date, '') <= ?3 AND " +
            DQE::FindColumn(FigureOf(m_criteria))->sql + " <> 0 ORDER BY date, 1",
        {m_criteria.item, m_criteria.site});
    BindDate(lines, 3, m_criteria.until);
    m_entries.clear();
    while (lines.Next()) {
        m_entries.push_back({static_cast<int>(lines.GetInt(0)), static_cast<int>(lines.GetInt(1))});
    }
    // Rows read before a failure are dropped, so that a partial list isn't taken for the whole.
    if (lines.GetStatus().Failed()) m_entries.clear();
    return lines.GetStatus();
}

void TxListTag::OnApprove(Util::Status&, const ApproveDataStock* touched) {
    // What is being committed may yet be refused.
    struct ReadAgain final : AppMsg {
        explicit ReadAgain(std::weak_ptr<TxListTag*> list) : handle(std::move(list)) {}
        void ProcessMsg() override {
            // The message holds only a weak handle, which expires with the list; a message that
            // arrives later does nothing.
            const auto list = handle.lock();
            if (!list) return;
            (*list)->m_onChanged((*list)->Read());
        }
        const std::weak_ptr<TxListTag*> handle;
    };
    if (std::ranges::count(touched->m_items, m_criteria.item) > 0) new ReadAgain(m_handle);
}
