/*
 * Answers the messages that the edit list sends about memorized reports. MemRptProc wraps each
 * message in a ListCall and then answers it here, passes it to the form, the file functions or the
 * update functions, or leaves it to the procedure shared by memorized lists, with
 * ElMemRptComponent describing the fields. Undo spans three messages: one makes an UndoBlock of
 * the entry and its definition, one writes it back, and one frees it. The checks on moves and
 * levels rest on the group rules, and the lookups by name walk the list and compare without regard
 * to case.
 */
#include "lists/memorized/el_mrpt.h"

#include "lists/memorized/el_mrpt_groups.h"
#include "lists/memorized/el_mrpt_upgrades.h"
#include "lists/memorized/memorized_list.h"
#include "platform/rollbook/bucket.h"
#include "platform/rollbook/undo.h"

using Rules = GroupRules<CMemRpt>;

namespace {

class ElMemRptComponent final : public ListComponent<CMemRpt> {
  public:
    explicit ElMemRptComponent(EdListTag* list) : ListComponent(list, 2) {}

    bool InitEntries() override {
        constexpr int reportLabels = 14410, reportName = 3;
        // Held in a member rather than a local, so that the characters handed to Name live as long
        // as the component does.
        m_nameLabel = Text(reportLabels, reportName);
        DictEntryTag name = Name(2, m_nameLabel.c_str());
        name.usage = 37;
        DictEntryTag hidden = Hidden(6);
        hidden.usage = 12;
        return Declare({
            Itself(1),
            name,
            Created(3),
            Modified(4),
            {.field = groupField,
             .type = dictShort,
             .at = computed,
             .width = 18,
             .presentation = presentChoice,
             .usage = 4,
             .label = 45},
            hidden,
            ToBeDeleted(7),
        });
    }

    // The caller owns the result, which is built anew at each call. Fields other than the group
    // get null.
    std::unique_ptr<PickListTag> GetPickList(short field) override {
        return field == groupField ? MemRptBuildGroupPick() : nullptr;
    }

  private:
    static constexpr short groupField = 5;

    std::string m_nameLabel;
};

// An entry as it was before a change.
struct UndoBlock {
    CMemRpt entry;
    // Kept apart because the entry itself refers to its definition only by record number.
    ReportBytes definition;
};

// The result travels through the list as a plain pointer and belongs to whoever holds it until
// ELMSG_FREE_UNDO_INFO deletes it as an UndoBlock. When either read fails, the half-filled block
// is freed here and the answer is null.
void* MakeUndoBlock(int recNum) {
    std::unique_ptr<UndoBlock> block(new UndoBlock{CMemRpt(recNum, featureFreshCopy), {}});
    // The entry has to be read before the definition, because its number says which definition to
    // read.
    const bool isRead =
        block->entry.ReadFromDisk() &&
        ReadReportDefinition(block->entry.GetMemRptRecNum(), block->definition).Succeeded();
    return isRead ? block.release() : nullptr;
}

// The definition of one that was deleted comes back under a new number: its old one may be another
// report's by now.
bool Restore(const UndoBlock& block) {
    // 0 means that no new definition was written. The callback and the cleanup below both go by
    // that.
    std::uint32_t definition = 0;
    // An entry that still exists keeps its definition as it is; only the entry is written back.
    if (block.entry.IsGone() && !block.definition.empty()) {
        const Util::Status status = WriteReportDefinition(definition, block.definition);
        if (status.Failed()) OVWarnMsgO(status.GetMessage().c_str());
        if (status.Failed()) return false;
    }
    // The new number is set on the entry that the callback receives, so the block itself stays
    // unchanged.
    const bool isRestored = EdListWriteBack(block.entry, [&](CAbstractEdListElement& entry) {
        if (definition) static_cast<CMemRpt&>(entry).SetMemRptRecNum(definition);
    });
    // Without its entry the new definition would belong to nothing, so it is deleted again. A
    // failure of that is just logged, as the answer is false already.
    if (!isRestored && definition) RptMemDeleteRec(definition).LogFailure();
    return isRestored;
}

std::int64_t RunCommand(const ListCall<CMemRpt>& call) {
    // Stands in when nothing is selected, so that the commands below can take a reference. Import
    // works without a selection, and MemRptExport tests for itself whether the entry is valid.
    CMemRpt nothing(0, featurePlain);
    CMemRpt& selected = call.Element() ? *call.Element() : nothing;
    switch (call.Command()->id) {
        case menuEditEntry:
            EdListDoEdit(call.list, call.view, 0);
            return 1;
        case menuRunReport:
            selected.UserAction(CMemRpt::actionRun, nullptr);
            return 1;
        case menuImportReport:
            MemRptImport(selected);
            return 1;
        case menuExportReport:
            MemRptExport(selected);
            return 1;
        case menuSharedReports:
            return 1;
        default:
            return 0;
    }
}

// Whether the button for an action is disabled while that entry is selected.
bool IsDisabled(std::int64_t action, const CAbstractEdListElement* selected) {
    // The null test comes first, then validity; the cast is reached only for an entry that passed
    // both.
    return !selected || selected->IsNotValid() ||
           (action == CMemRpt::actionExport && static_cast<const CMemRpt*>(selected)->GetIsGroup());
}

bool HasName(const CMemRpt& entry, const char* name) {
    return Util::EqualIgnoringCase(entry.GetName(), name);
}

}  // namespace

bool MemRptValidMove(const CMemRpt* moved, const CMemRpt* target) {
    return Rules::MayMove(*moved, target);
}

// Approval for saving is asked at every level, leave to indent only when the level isn't 0.
bool MemRptValidSubChange(EdListTag*, const CMemRpt* entry, short level) {
    return Rules::IsApproved(*entry, ApproveDataEdListElement::save) &&
           (level == 0 || Rules::MayIndent(*entry));
}

int GetMemorizedGroupRecNum(const char* name) {
    int found = 0;
    // Answering false keeps the walk going after a match, so a later group replaces an earlier
    // one: with groups 4 and then 9 of the same name, the result is 9.
    AnyElement<CMemRpt>(0, [&](const CMemRpt& entry) {
        if (entry.GetIsGroup() && HasName(entry, name)) found = entry.GetRecNum();
        return false;
    });
    return found;
}

// Stops at the first match. The level counts for reports alone: asking for a report at level 1
// finds one inside a group, whichever group that is, and passes over a group of the same name as
// well as reports at level 0.
bool MemorizedReportExists(const char* name, short level, bool isGroup, CMemRpt* found) {
    return AnyElement<CMemRpt>(0, [&](const CMemRpt& entry) {
        const bool isCandidate =
            entry.GetIsGroup() ? isGroup : !isGroup && entry.GetSubLevel() == level;
        if (!isCandidate || !HasName(entry, name)) return false;
        // Written on a match only; otherwise the caller's entry stays as it was.
        if (found) *found = entry;
        return true;
    });
}

std::int64_t MemRptProc(EdListTag* list, short view, EdProcMsgType message, std::int64_t lData1,
                        std::int64_t lData2, std::int64_t lData3) {
    constexpr EdProcMsgType queryButtonDisabled{83};
    // Shared by two messages: the button that gets its text when the window opens, and the option
    // answered for a column. Both have to name the same number.
    constexpr short displayButton = 18;
    const ListCall<CMemRpt> call{list, view, message, lData1, lData2, lData3};
    // Here lData1 is the action, lData2 the selected entry or null, and lData3 the place for a
    // 32-bit answer.
    if (message == queryButtonDisabled) {
        *ListData::Pointer<std::int32_t>(lData3) =
            IsDisabled(lData1, ListData::Pointer<const CAbstractEdListElement>(lData2));
        return 1;
    }
    switch (message) {
        case ELMSG_OPEN_EDIT_FORM:
            return ListData(MemRptOpenEditForm(call.EditData(), call.ParentForm(), call.Number()));
        case ELMSG_VALIDATE_MOVE:
            return MemRptValidMove(call.Element(), call.Target()) &&
                   Rules::MayLieIn(*call.Element(), call.Parent());
        case ELMSG_VALIDATE_SUB_LEVEL:
            return MemRptValidSubChange(list, call.Element(), static_cast<short>(call.Number())) &&
                   Rules::MayLieIn(*call.Element(), call.Parent());
        case ELMSG_GET_COLUMN_TITLE:
            return call.AnswerText("");
        case ELMSG_LIST_COMMAND:
            return RunCommand(call);
        case ELMSG_GET_UNDO_INFO:
            // All three undo messages test keepsNoCopy, so where no copy is wanted none is made,
            // applied or freed. The copy may be null after a failed read, which is why applying
            // tests for it.
            if (!call.Undo()->keepsNoCopy) *call.PlaceOfCopy() = MakeUndoBlock(call.Undo()->recNum);
            return 1;
        case ELMSG_FREE_UNDO_INFO:
            // The pointer is cleared before the delete, so a repeated message deletes null. The
            // cast is needed for the destructors of the entry and the definition to run.
            if (!call.Undo()->keepsNoCopy)
                delete static_cast<UndoBlock*>(std::exchange(call.Undo()->saved, nullptr));
            return 1;
        case ELMSG_APPLY_UNDO:
            return !call.Undo()->keepsNoCopy && call.Undo()->saved &&
                   Restore(*static_cast<const UndoBlock*>(call.Undo()->saved));
        case ELMSG_LIST_WINDOW_OPENED: {
            constexpr int display = 1;
            call.Window()->m_buttons[displayButton] = Text(Strings::memorizedReports, display);
            return 0;
        }
        case ELMSG_GET_FIRST_FIELD:
            return MemRptForm::nameField;
        case ELMSG_GET_ELEMENT_TEXT:
            return SmallList::Answer(CMemRpt::info, call);
        case ELMSG_GET_COLUMN_OPTION:
            *call.Shorts() = displayButton;
            return 0;
        case ELMSG_UPDATE_DATA:
            return UpdateMemRptRecords(call);
        case ELMSG_POST_LOAD_UPDATE:
            return UpdateMemRptDefinitions(call.Update());
        case ELMSG_CREATE_DEFAULT_ELEMENTS:
            // True marks a new company, which lets the function also drop an account that its
            // reports caused to be made.
            AddPredefinedMemorizedReportGroups(true);
            return 0;
        default:
            // Whatever has no case above ends in the shared procedure, less these options of the
            // window. A message given its own case no longer gets there, so that case must do all
            // the work.
            constexpr std::uint32_t notOffered =
                EdListWindow::offersNew | EdListWindow::offersUse | EdListWindow::tenthOption;
            return MemorizedListProcedure<CMemRpt, ElMemRptComponent, &PrefsTag::GetMRptList,
                                          &PrefsTag::SetMRptList>(call, notOffered);
    }
}
