// Lets a table outside the lists follow when two elements of a list become one:
//
//     FollowsMerges follower(EL_NAME, "UPDATE payments SET name_id = ?1 WHERE name_id = ?2");
//
// The first parameter is the survivor's record number, the second that of the other element. Its
// rows that stay behind go when it is deleted. A failure takes the merge along.
#pragma once

#include <string>

#include "platform/filewarden/company_file.h"
#include "platform/rollbook/element.h"
#include "platform/rollbook/notifications.h"

class FollowsMerges final : CNotify<CNotifyDataEdListElement> {
  public:
    FollowsMerges(OvEnumerations::EdListTypeType list, std::string update)
        : m_listType(list), m_update(std::move(update)) {}

  private:
    void OnNotify(const CNotifyDataEdListElement* change) override {
        if (change->m_kind != elementMerged || change->m_isForeign || !change->m_element ||
            !change->m_survivor || change->m_element->GetEdListType() != m_listType) {
            return;
        }
        DBMgr::Prepare(m_update, {change->m_survivor->GetRecNum(), change->m_element->GetRecNum()})
            .Run()
            .LogFailure();
    }

    const OvEnumerations::EdListTypeType m_listType;
    const std::string m_update;
};
