// Keeps the list review up to date: one record for each account, item or payroll item, which says
// what was done to it and what its tracked fields held before their first change. The record is
// written in the transaction of the change, and a change that can't be recorded is rolled back.
#pragma once

#include <string>

#include "lists/customfields/el_clistreview_record.h"
#include "platform/basekit/status.h"
#include "platform/hostframe/notifications.h"
#include "platform/rollbook/notifications.h"

class CListReview;

class ElEdListElementChanged final : CNotify<CNotifyDataEdListElement>,
                                     CNotify<CNotifyOpenSystemFinish>,
                                     CNotify<CNotifyDataSystemInit>,
                                     CNotify<CNotifyDataSystemClosed> {
  public:
    using ActionPerformedType = ReviewedAction;

    ElEdListElementChanged();

    void OnNotify(const CNotifyDataEdListElement* pNotifyData) override;

    // The record of an element; 0 when it has none.
    static Util::Status FindListReviewRecord(int recNum, OvEnumerations::EdListTypeType list,
                                             int& found);
    // Leaves the record without former values.
    static void ClearTrackedFields(CListReview& review);

  private:
    using Change = CNotifyDataEdListElement;

    void OnNotify(const CNotifyOpenSystemFinish*) override { m_systemInitializing = false; }
    void OnNotify(const CNotifyDataSystemInit*) override { m_systemInitializing = true; }
    // The next file gets its standard elements, or is upgraded, before anybody is told of it.
    void OnNotify(const CNotifyDataSystemClosed*) override { m_systemInitializing = true; }

    static Util::Status ProcessEdlistElementNotifications(const Change& change);
    static Util::Status ProcessListElementAddChanges(const Change& change, int record);
    static Util::Status ProcessListElementModChanges(const Change& change, int record);
    static Util::Status SetRequiredFieldsForNewRecordAndSave(const Change& change,
                                                             ActionPerformedType action);
    static Util::Status UpdateTheExistingRecordAndSave(const Change& change, int record,
                                                       ActionPerformedType action);

    bool m_systemInitializing;
};

// With the start and the end of the library.
void StartListReviewRecorder();
void StopListReviewRecorder();
