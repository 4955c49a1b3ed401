#include "lists/customfields/percentcompleteui.h"

#include <algorithm>

#include "frame/module.h"
#include "lists/customfields/qualified_name.h"
#include "lists/names/el_cname.h"
#include "platform/basekit/bal_math.h"
#include "platform/commandhub/batch_command.h"
#include "platform/commandhub/command.h"
#include "platform/extrapack/multi_user_activities.h"
#include "platform/formsmith/messages.h"
#include "platform/formsmith/window_events.h"
#include "platform/hostframe/logged_on_users.h"
#include "platform/hostframe/modes.h"
#include "platform/hostframe/rights.h"

namespace {

constexpr int programFeature = 1009, featureLock = 27, batchType = 77;
constexpr int percentOutOfRange = 1590, jobHasNoEstimates = 1591;
constexpr short helpButton = 53;
constexpr char commandName[] = "ovw:edit_percent_complete";

void TrackActivity(const std::string& event) {
    const bool isShared = MultiUserMode();
    COVSwitchToSingleUserModeWnd::TrackMURealtedActivities(
        "Track=FeatureLock, Event=" + event +
            ", FeatureName=UpdateItemPercent, IsMUMode=" + std::to_string(isShared) +
            ", #Users=" + std::to_string(isShared ? GetNumberOfLoggedOnUsers() : 1) + " ",
        false);
}

class UpdateItemPercentCompleteCmd final : public OVCommand {
  public:
    UpdateItemPercentCompleteCmd() : OVCommand(commandName, "Update Item Percent Complete", "") {}

    ResultCode Execute(CArguments& arguments, OVCommandMap&) override {
        constexpr int report = 154;
        constexpr UserActionType updates{4};
        if (!ReportsPermissionAvailable(report, updates)) return Result::ok;
        TrackActivity("FeatureOpened");
        CName job(featurePlain);
        arguments.GetEdListElem("jobRecNum", job);
        bool modal = false;
        arguments.GetBool("modal", modal);
        return PercentCompleteUI::Display(job.GetRecNum(), modal);
    }
};

class PercentCompleteBatchCommand final : public BatchCommand {
  public:
    PercentCompleteBatchCommand() : BatchCommand(batchType) {}
    ResultCode Execute() override { return PercentCompleteUI::Display(0, false); }
    int GetCategory() const override { return 13; }
    int GetIcon() const override { return 12; }
};

class PercentCompleteBatchHandler final : public BatchHandler {
  public:
    PercentCompleteBatchHandler() : BatchHandler(batchType) {}
    std::unique_ptr<BatchCommand> NewCommand() override {
        return std::make_unique<PercentCompleteBatchCommand>();
    }
};

std::unique_ptr<PercentCompleteBatchHandler> batchHandler;

bool HasEstimates(const CName& job, const std::set<int>& jobsWithRows) {
    if (jobsWithRows.contains(job.GetRecNum())) return true;
    const BalType total = job.GetTotalEstimateTotal();
    return !total.IsNeverSet() && total.IsNonZero();
}

FormWinTag* FindEditorWindow() {
    const auto& open = FormWinGetOpen();
    const auto found = std::ranges::find_if(open, [](const FormWinTag* form) {
        return form->id == PercentCompleteUI::formId && form->module == GetOVListsInstance();
    });
    return found == open.end() ? nullptr : *found;
}

}  // namespace

void PercentCompleteInitMod() {
    PercentCompleteTermMod();
    batchHandler = std::make_unique<PercentCompleteBatchHandler>();
    OVCommands.Add(new UpdateItemPercentCompleteCmd);
}

void PercentCompleteTermMod() {
    batchHandler.reset();
    OVCommands.Remove(commandName);
}

ResultCode PercentCompleteTableMgr::ValidatePercent(const Row&, const BalType& percent) {
    // The number counts as it was typed, with or without its sign for percent.
    const bool isInRange = ValidateAmount(percent) && !percent.IsNegative() &&
                           percent.GetUnits() <= BalType_HUNDRED_PCT.GetUnits();
    if (percent.IsBlank() || isInRange) return Result::ok;
    OVWarnMsgO3(percentOutOfRange);
    return Result::fail;
}

ResultCode PercentCompleteTableMgr::SetPercent(Row& row, const BalType& percent) {
    row.value = percent.IsZero() ? percent : BalRound(percent, 0);
    return Result::ok;
}

void PercentCompleteTableMgr::ShowRows(PercentCompleteTable rows) {
    if (rows == m_rows) return;
    m_rows = std::move(rows);
    if (m_table) TableReinit(m_table, true);
}

std::vector<FormBinding> PercentCompleteTableMgr::GetColumns() {
    return {{nameColumn, Cell(&Row::GetName)},
            {percentColumn, Cell(GetPercent, SetPercent, ValidatePercent)}};
}

void PercentCompleteTableMgr::OnAttached() {
    constexpr int wholePercentage = 0x1110;
    TableSetFieldFormat(m_table, percentColumn, wholePercentage);
}

void PercentCompleteTableMgr::OnRowEntered(int row) {
    Enable(m_table, RowAt(row).item != 0, percentColumn);
}

class PercentCompleteUI::JobBinder final : public FOBinderBase<int, int, int> {
  public:
    explicit JobBinder(PercentCompleteUI& editor) : m_editor(editor) {}

    std::size_t GetSize() override { return sizeof(int); }
    int Get() override { return m_editor.m_job; }
    ResultCode Set(int job, CBFunctor0 sender) override {
        return m_editor.SetSelectedJob(job, sender);
    }
    ResultCode Validate(int) override { return Result::ok; }
    void Advise(CBFunctor0 listener) override { m_editor.m_jobListeners.Advise(listener); }
    void Unadvise(CBFunctor0 listener) override { m_editor.m_jobListeners.Unadvise(listener); }

  private:
    PercentCompleteUI& m_editor;
};

ResultCode PercentCompleteUI::Display(int job, unsigned char modal) {
    if (FormWinTag* form = FindEditorWindow()) {
        ChooseWindow(form);
        auto* open = static_cast<PercentCompleteUI*>(static_cast<Dialog*>(FormWinGetRefCon(form)));
        open->SetSelectedJob(job);
        open->ShowRowsOfJob();
        return Result::ok;
    }

    auto editor = std::make_unique<PercentCompleteUI>();
    if (Result::Failed(editor->AcquireFeatureLock())) return modal ? Result::ok : Result::fail;
    if (Result::Failed(editor->m_data.Rebuild())) return Result::fail;
    editor->m_data.SetEditor(editor.get());
    if (job != 0 && !HasEstimates(CName(job, featurePlain), editor->m_data.GetJobsWithRows())) {
        OVWarnMsgO3(jobHasNoEstimates);
        return Result::ok;
    }
    editor->SetSelectedJob(job);
    editor->Refresh();

    const std::vector<FormBinding> bindings{{jobCombo, new JobBinder(*editor), editor->m_jobs},
                                            {table, &editor->m_shown}};
    const HINSTANCE module = GetOVListsInstance();
    const bool isDone =
        modal ? editor->RunModal(module, formId, nullptr, bindings) != buttonCancel
              : editor.release()->OpenModeless(module, formId, nullptr, bindings) != nullptr;
    return isDone ? Result::ok : Result::fail;
}

ResultCode PercentCompleteUI::AcquireFeatureLock() {
    LockReturnInfoType info;
    if (ApproveLaunchFeature{programFeature}.ApproveAll().Succeeded() &&
        !m_lock.AcquireLock(&info, GetOVListsInstance(), featureLock)) {
        MU_FeatureLockMsg(featureLock);
    }
    TrackActivity("FeatureLockAcquired");
    return m_lock.IsLocked() ? Result::ok : Result::fail;
}

void PercentCompleteUI::BuildJobPickList() {
    constexpr short customersAndJobs = 1;
    constexpr std::size_t longestName = 259;
    constexpr int allJobs = 1;
    PickListClear(m_jobs.get());
    PickListAddItem(m_jobs.get(), 0, Util::TString(GetOVListsInstance(), formId, allJobs).c_str());
    const std::set<int> jobsWithRows = m_data.GetJobsWithRows();
    bool isSelectedMet = false;
    CName name(featurePlain);
    EdListViewIter walk(name.GetList(), customersAndJobs, withHidden, &name);
    for (bool more = walk.First(); more; more = walk.Next()) {
        const int job = name.GetRecNum();
        isSelectedMet = isSelectedMet || job == m_job;
        if (!HasEstimates(name, jobsWithRows)) continue;
        PickListAddItem(m_jobs.get(), job, QualifiedNameOf(name).substr(0, longestName).c_str());
    }
    if (!isSelectedMet) SetSelectedJob(0);
}

ResultCode PercentCompleteUI::SetSelectedJob(int job, CBFunctor0 sender) {
    m_job = job;
    m_jobListeners.AdviseAllExcept(sender);
    return Result::ok;
}

void PercentCompleteUI::Refresh() {
    BuildJobPickList();
    if (m_form) {
        FormWinSetObjPickListHandle(m_form, jobCombo, m_jobs);
        FormWinRefreshObj(m_form, jobCombo);
    }
    m_data.GetTable().Sort();
    ShowRowsOfJob();
}

void PercentCompleteUI::ShowRowsOfJob() {
    PercentCompleteTable rows;
    m_data.FilterByJob(m_job, rows);
    m_shown.ShowRows(std::move(rows));
    if (m_form) FormWinRefreshObj(m_form, table);
}

// There is no next record to go on to.
void PercentCompleteUI::OnReady() { FormWinHideObj(m_form, buttonNext); }

void PercentCompleteUI::OnChanged(short object) {
    if (object == jobCombo) ShowRowsOfJob();
}

FormClickReturnType PercentCompleteUI::OnClicked(short object) {
    if (object == helpButton) {
        ExecuteCommandInCurrentContext("ovw:ovhelp?action=show&hapid=" + m_form->help).LogFailure();
    }
    if (object != buttonOK || !IsDirty()) return clickGoOn;
    return OnSave() ? clickSaveAndClose : clickStay;
}

bool PercentCompleteUI::OnSave() {
    constexpr int notSaved = 2;
    if (!IsDirty()) return true;
    const Util::Status status = m_data.Save();
    m_shown.dirty = status.Failed();
    if (status.Failed())
        OVWarnMsgO(Text(Strings::listReview, notSaved, status.GetMessage()).c_str());
    return status.Succeeded();
}

// The table is the lowest object, and reaches to the bottom of the window.
void PercentCompleteUI::OnResize(int height) {
    FormRect& place = m_form->Find(table)->place;
    place.height = std::max(height - place.top, 0);
}

void PercentCompleteUI::OnFormClose() {
    m_lock.Unlock();
    TrackActivity("FeatureClosed");
}

std::int64_t PercentCompleteUI::OnEvent(FormEventType event, FormObjTag*, std::int64_t,
                                        std::int64_t lData2) {
    if (event == formAttached) {
        m_sink = std::make_unique<PercentCompleteEdListNotificationSink>(*this);
    } else if (event == formDetached) {
        m_sink.reset();
    } else if (event == formResized) {
        OnResize(static_cast<int>(lData2));
    } else if (event == formSaveRestoreInfo) {
        SaveWindowRestoreInfo(m_form, batchType, PercentCompleteBatchCommand()).LogFailure();
    } else if (event == formGetWindowKind) {
        return lData2 ? 3 : 2;
    } else if (event == formNewBatchCommand) {
        BatchCommand* command = new PercentCompleteBatchCommand;
        return reinterpret_cast<std::int64_t>(command);
    }
    return event == formHasBatchCommand;
}

void PercentCompleteUI::PercentCompleteEdListNotificationSink::OnNotify(
    const CNotifyDataEdListElementForUI* pNotify) {
    Util::Ops::Verify(pNotify, "pNotify != NULL");
    // After a rollback there is no element, but a list.
    if (!pNotify || !pNotify->m_list) return;
    const OvEnumerations::EdListTypeType list = pNotify->m_list->m_type;
    const bool isChange = pNotify->m_kind == elementChanged || pNotify->m_kind == elementMerged;
    if (list == OvEnumerations::EL_NAME && (isChange || pNotify->m_kind == elementDeleted)) {
        m_editor.Refresh();
    } else if (list == OvEnumerations::EL_ITEM && isChange && !pNotify->m_isNew) {
        m_editor.m_data.GetTable().Sort();
        m_editor.ShowRowsOfJob();
    }
}
