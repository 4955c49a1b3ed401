// Lists don't answer whether they could write what a message asked them for; a rollback tells.
#pragma once

#include "platform/filewarden/database.h"
#include "platform/toolbench/notify.h"

class FailureWatch : CNotify<DBMgr::CNotifyDataRolledBack> {
  public:
    // Whether anything was taken back since the watch began, be it by somebody's will.
    bool HasRolledBack() const { return m_hasRolledBack; }
    // The first failure for which something was taken back; a success when there was none.
    const Util::Status& GetFailure() const { return m_failure; }

  private:
    void OnNotify(const DBMgr::CNotifyDataRolledBack* rolledBack) override {
        m_hasRolledBack = true;
        if (m_failure.Succeeded()) m_failure = rolledBack->m_reason;
    }

    bool m_hasRolledBack = false;
    Util::Status m_failure;
};
