// The window in which a contractor says how much of each item of a job's estimates is complete, and
// the commands that open it. One user at a time has it open, and only once.
#pragma once

#include <memory>

#include "lists/customfields/percent_complete_data.h"
#include "platform/formsmith/dialog.h"
#include "platform/formsmith/table_source.h"
#include "platform/rollbook/feature_lock.h"
#include "platform/rollbook/notifications.h"
#include "platform/toolbench/advisor_site.h"

// The application calls each once: they add and remove "ovw:edit_percent_complete", with the
// arguments jobRecNum and modal, and the saved command that opens the window again.
void PercentCompleteInitMod();
void PercentCompleteTermMod();

class PercentCompleteTableMgr final : public TableSource<PercentCompleteTableRow> {
  public:
    using Row = PercentCompleteTableRow;
    enum Column : short { nameColumn = 4053, percentColumn = 4054 };

    // From 0 to 100; a person is told of others.
    static ResultCode ValidatePercent(const Row&, const BalType& percent);
    // Rounds it to a whole number.
    static ResultCode SetPercent(Row& row, const BalType& percent);
    static const BalType& GetPercent(const Row& row) { return row.value; }

    void ShowRows(PercentCompleteTable rows);

    int GetRowCount() override { return static_cast<int>(m_rows.size()); }
    Row& RowAt(int row) override { return m_rows.RowAt(row); }
    std::vector<FormBinding> GetColumns() override;
    void OnAttached() override;
    void OnRowEntered(int row) override;
    void OnCellChanged(int, short) override { dirty = true; }

    bool dirty = false;  // since the last save

  private:
    PercentCompleteTable m_rows;
};

class PercentCompleteUI final : public Dialog {
  public:
    enum Object : short { formId = 4050, jobCombo = 4051, table = 4052 };

    // Shows the job with those below it, or all for 0. A modal run fails when it is cancelled.
    static ResultCode Display(int job, unsigned char modal);

    // After the rows of the data have changed.
    void Refresh();

  private:
    class JobBinder;
    class PercentCompleteEdListNotificationSink final : CNotify<CNotifyDataEdListElementForUI> {
      public:
        explicit PercentCompleteEdListNotificationSink(PercentCompleteUI& editor)
            : m_editor(editor) {}

      private:
        void OnNotify(const CNotifyDataEdListElementForUI* pNotify) override;
        PercentCompleteUI& m_editor;
    };

    ResultCode AcquireFeatureLock();
    void BuildJobPickList();
    ResultCode SetSelectedJob(int job, CBFunctor0 sender = {});
    void ShowRowsOfJob();
    void OnResize(int height);
    void OnFormClose();

    void OnReady() override;
    void OnChanged(short object) override;
    FormClickReturnType OnClicked(short object) override;
    bool OnSave() override;
    bool IsDirty() override { return m_shown.dirty; }
    void OnClosed() override { OnFormClose(); }
    std::int64_t OnEvent(FormEventType event, FormObjTag* object, std::int64_t lData1,
                         std::int64_t lData2) override;

    CFeatureLock m_lock;
    PercentCompleteData m_data;
    PercentCompleteTableMgr m_shown;
    int m_job = 0;  // 0 for all
    CSimpleAdvisorSite m_jobListeners;
    const std::shared_ptr<PickListTag> m_jobs = PickListNew();
    std::unique_ptr<PercentCompleteEdListNotificationSink> m_sink;
};
