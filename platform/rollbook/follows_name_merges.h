// Lets the rows of a table outside the lists follow when two names become one. The table has the
// name's record number in the column name_id. A failure takes the merge along.
#pragma once

#include <string>

#include "platform/filewarden/company_file.h"
#include "platform/rollbook/element.h"
#include "platform/rollbook/notifications.h"

class FollowsNameMerges final : CNotify<CNotifyDataEdListElement> {
  public:
    explicit FollowsNameMerges(const char* table) : m_table(table) {}

  private:
    void OnNotify(const CNotifyDataEdListElement* change) override {
        if (change->m_kind != elementMerged || change->m_isForeign || !change->m_element ||
            !change->m_survivor || change->m_element->GetEdListType() != OvEnumerations::EL_NAME) {
            return;
        }
        DBMgr::Prepare("UPDATE " + m_table + " SET name_id = ? WHERE name_id = ?",
                       {change->m_survivor->GetRecNum(), change->m_element->GetRecNum()})
            .Run()
            .LogFailure();
    }

    const std::string m_table;
};
