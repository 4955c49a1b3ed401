// Hears in which lists something is added to the company file.
#pragma once

#include <set>

#include "platform/filewarden/active_file.h"
#include "platform/filewarden/committed.h"
#include "platform/filewarden/database.h"
#include "platform/rollbook/element.h"
#include "platform/rollbook/notifications.h"

class WrittenLists final : CNotify<CNotifyDataEdListElement>,
                           CNotify<DBMgr::CNotifyDataCommitted>,
                           CNotify<DBMgr::CNotifyDataRolledBack> {
  public:
    bool Has(int list) const { return m_written.contains(list); }

  private:
    void OnNotify(const CNotifyDataEdListElement* told) override {
        // Only new elements count, not changed ones or those marked as foreign.
        if (told->m_list && told->m_isNew && !told->m_isForeign)
            m_waiting.insert(told->m_list->m_type);
    }
    void OnNotify(const DBMgr::CNotifyDataCommitted* committed) override {
        // `merge` leaves behind what m_written already has. That does no harm, since nothing is
        // ever taken out of m_written.
        if (IsActiveDatabase(committed->m_database)) m_written.merge(m_waiting);
    }
    void OnNotify(const DBMgr::CNotifyDataRolledBack* rolledBack) override {
        if (IsActiveDatabase(rolledBack->m_database)) m_waiting.clear();
    }

    // An addition waits in m_waiting until its transaction ends: a commit moves it to m_written, a
    // rollback forgets it.
    std::set<int> m_written, m_waiting;
};
