// The edit-list side of sales reps.
#include "lists/names/el_cname.h"
#include "lists/names/el_name.h"
#include "lists/small/el_csrep.h"
#include "platform/filewarden/active_file.h"
#include "platform/hostframe/app_msg.h"
#include "platform/rollbook/actions.h"
#include "platform/rollbook/bucket.h"
#include "platform/rollbook/list_references.h"
#include "platform/rollbook/list_window.h"
#include "platform/rollbook/undo.h"
#include "platform/toolbench/bit_map.h"

namespace {

// Adapts the general list procedure to sales reps, each of which refers to an element of the name
// list. While the list is open, a subscriber hears of changes to names and makes the reps follow.
// A changed status is carried over later by a message, whereas deletions and merges are handled at
// once and doom the database work if a rep can't follow. SalesRepProc makes the subscriber on
// ELMSG_LIST_INIT and drops it on ELMSG_LIST_TERM, so following depends on both messages.
constexpr ListResultText results[] = {
    {ListResult::nameEmpty, Strings::refusals, 1013, SalesRepForm::initialsField},
    {ListResult::nameExists, Strings::refusals, 1014, SalesRepForm::initialsField},
    {SalesRepResult::wrongType, Strings::refusals, 1021, SalesRepForm::nameField},
    {SalesRepResult::nameHasRep, Strings::refusals, 1015, SalesRepForm::nameField},
    {SalesRepResult::noName, Strings::refusals, 72, SalesRepForm::nameField},
};

class ElSalesRepComponent : public ListComponent<CSalesRep> {
  public:
    explicit ElSalesRepComponent(EdListTag* list) : ListComponent(list, 2) {}

    // The type has no place in the record and is marked as computed; GetString has to supply its
    // text. The status entry is built apart because its pick list is added to what Hidden returns.
    bool InitEntries() override {
        constexpr short activeOrInactive = 15123;
        DictEntryTag status = Hidden(1, "Active Status");
        status.pickList = activeOrInactive;
        return Declare({
            status,
            Itself(2),
            Name(3, "Initials..."),
            {.field = name,
             .type = dictElement,
             .at = DICT_RECORD(associatedName),
             .dictionary = 2,
             .label = "Sales Rep Name"},
            Created(5),
            {.field = type,
             .type = dictText,
             .at = computed,
             .width = 41,
             .label = "Sales Rep Type"},
            Modified(7),
            ToBeDeleted(8),
        });
    }
    using ListComponent::GetString;
    // Supplies the type and the full name from the associated name. A request for the record
    // number or the raw format goes to the base, which works from the stored reference instead of
    // the display text. The using line above keeps the base's other overloads visible, which this
    // one would otherwise hide.
    void GetString(short field, long flags, DictDefFormatType format, int recNum,
                   Bucket* bucket) override {
        const CSalesRep rep(recNum, featurePlain);
        if (field == type) {
            Util::TString text;
            rep.GetAssociatedNameTypeStr(text);
            bucket->AppendText(text.c_str());
        } else if (field == name && !(flags & dictRecordNumber) && format != formatRaw) {
            bucket->AppendText(rep.GetFullName(nullptr, nameAsIs));
        } else {
            ListComponent::GetString(field, flags, format, recNum, bucket);
        }
    }

  private:
    static constexpr short name = 4, type = 6;
};

SetActiveStatus GetStatus(const CName& name) {
    return name.GetIsHidden() ? setInactive : setActive;
}
// Answers with the same type as GetStatus but with other values, so a stored status shows by
// itself whether it concerns activity or the deletion mark.
SetActiveStatus GetMark(const CName& name) {
    return name.GetMarkedForDeletion() ? setToBeDeleted : clearToBeDeleted;
}

// Makes a rep active or inactive, like its name, once the name is saved.
class DelayedChangeRepActiveStatusMsg : public AppMsg {
  public:
    // Keeps the record number and not the rep, since the caller's rep is a local object that is
    // gone when the message is processed.
    DelayedChangeRepActiveStatusMsg(const CSalesRep& rep, SetActiveStatus status)
        : m_rep(rep.GetRecNum()), m_status(status) {}
    void ProcessMsg() override {
        CSalesRep rep(m_rep, featurePlain);
        // What the name was saved with may have been rolled back.
        const CName& name = rep.GetAssociatedName();
        // The wanted status must still be one that the name has. If a name was made inactive and
        // that was rolled back, m_status is setInactive while GetStatus gives setActive, and the
        // rep stays as it is.
        if (m_status != GetStatus(name) && m_status != GetMark(name)) return;
        // Both ways out come before a lock is held, so there is nothing to release. Beyond this
        // line the release must be reached.
        if (rep.IsNotValid() || !rep.AcquireWriteLock()) return;
        EdListChangeActiveStatus(0, &rep, 0, m_status);
        rep.ReleaseWriteLock();
    }

  private:
    const int m_rep;
    const SetActiveStatus m_status;
};

// Lets reps follow what becomes of their names.
class SRepEdListChanged : CNotify<CNotifyDataEdListElement> {
    void OnNotify(const CNotifyDataEdListElement* change) override {
        // This test also makes the cast below valid, as only elements of the name list get past
        // it.
        if (!change->m_element || change->m_element->GetEdListType() != OvEnumerations::EL_NAME) {
            return;
        }
        const auto& name = static_cast<const CName&>(*change->m_element);
        // A foreign change only redraws the windows below; no rep is changed for it.
        if (!change->m_isForeign) Follow(*change, name);
        // The rows of reps show their names.
        for (const auto& window : EdListGetWindows()) {
            const EdListTag* shown = window->m_list;
            if (shown == name.GetList() || shown == GetSalesRepListPtr())
                PopupInval(window.get(), 0);
        }
    }

    static void Follow(const CNotifyDataEdListElement& change, const CName& name) {
        if (change.m_kind == elementChanged) FollowStatus(change, name);
        if (change.m_kind == elementDeleted) PurgeAssociatedReps(name);
        // A merge without a survivor is passed over, since there is no name to move the reps to.
        if (change.m_kind == elementMerged && change.m_survivor) {
            RepMergeNameReferences(name, static_cast<const CName&>(*change.m_survivor));
        }
    }
    static void FollowStatus(const CNotifyDataEdListElement& change, const CName& name) {
        CSalesRep rep(0, featurePlain);
        // An undo sees to that itself.
        const bool isHiddenChanged = change.m_isHiddenChanged && !EdListIsRestored(name);
        if (!(change.m_isToBeDeletedChanged || isHiddenChanged) ||
            !name.FindAssociatedSalesRep(&rep)) {
            return;
        }
        // If both flags changed at once, the deletion mark is the one passed on. The pointer isn't
        // kept here, so from its construction on the message is in the hands of AppMsg.
        new DelayedChangeRepActiveStatusMsg(
            rep, change.m_isToBeDeletedChanged ? GetMark(name) : GetStatus(name));
    }
    // A rep that stays keeps its name from being deleted.
    static void PurgeAssociatedReps(const CName& name) {
        // True means that the rep is dealt with. One that is in use or named in lists is left
        // alone, and deletion is tried only after both tests say no; if it fails, ForEachRepOf
        // dooms the work.
        ForEachRepOf(name, [](CSalesRep& rep) {
            return rep.InUse(false) || IsNamedInLists(rep) || rep.DeleteElement(true);
        });
    }
    static void RepMergeNameReferences(const CName& name, const CName& survivor) {
        // In multi-user mode the check fails and no rep is touched.
        if (!Util::Ops::Verify(!MultiUserMode(), "!MultiUserMode()")) return;
        ForEachRepOf(name, [&](CSalesRep& rep) {
            // The rep is written only if it accepted the survivor as its name; a failure of either
            // step counts as a rep that can't follow.
            return !Result::Failed(rep.SetAssociatedName(survivor, CBFunctor0())) &&
                   rep.WriteToDisk();
        });
    }
    // A rep that can't follow its name undoes what happens to the name.
    template <class Change>
    static void ForEachRepOf(const CName& name, Change change) {
        std::vector<int> reps;
        // All record numbers are gathered before the first change, so that deleting or rewriting
        // reps can't upset the search.
        const Util::Status found = GetNaming(*GetSalesRepListPtr(), name, reps);
        if (found.Failed()) ActiveDatabase().Doom(found);
        for (const int recNum : reps) {
            CSalesRep rep(recNum, featurePlain);
            // A failure doesn't end the loop: the work is doomed and the remaining reps still get
            // their turn.
            if (change(rep)) continue;
            ActiveDatabase().Doom({Result::fail, "The sales rep of this name can't be changed."});
        }
    }
};

// Lives while the list is open.
std::unique_ptr<SRepEdListChanged> nameSubscriber;

}  // namespace

// Marks the rep and then its name, so that a name counts as used through its rep. A rep that is
// marked already is skipped together with its name, and so is each rep when its list has no bit
// map. The answer is 1 in all cases.
unsigned char SRepMarkUsed(const CSalesRep& rep, EdListPurgeTag* purge) {
    OVBitMapTag* used = purge[EdListListGetIDFromList(rep.GetList())].used;
    if (rep.IsValid() && used && !GetBitN(used, rep.GetRecNum())) {
        SetBitN(used, rep.GetRecNum());
        NameMarkNameUsed(rep.GetAssociatedName(), purge);
    }
    return 1;
}

const SmallListInfo CSalesRep::info = {
    .form = 1900,
    .nameField = SalesRepForm::initialsField,
    .hiddenField = SalesRepForm::inactiveBox,
    .shift = {.forNew = false,
              .offset = -17,
              .objects = {SalesRepForm::editNameButton, SalesRepForm::inactiveBox}},
    .listTitle = 20,
    .newTitle = 67,
    .editTitle = 68,
    .columnTitles = {132, 133},
    .width = 232,
    .columnFields = {1, 25, 3, 8},
    .menu = 148,
    .listWindow = 15022,
    .filterChoices = 3020,
    .dictionary = 23,
    .component = 8,
    .elementLabel = 113,
    .dumpTag = "SalesRepObject",
    .adding = SmallListInfo::asksNobody,
    .showsDataToApprovers = true,
    .offers = {.own = menuPrintElement},
    .extraWidths = {48, 160},
    .helpFlags = 0,
    .results = results,
};

std::int64_t SalesRepProc(EdListTag* list, short view, EdProcMsgType message, std::int64_t lData1,
                          std::int64_t lData2, std::int64_t lData3) {
    const ListCall<CSalesRep> call{list, view, message, lData1, lData2, lData3};
    const auto usual = [&] { return SmallListProcedure<CSalesRep, ElSalesRepComponent>(call); };
    switch (message) {
        // Answered without usual. The picker gets view 6 to choose from and view 4 as its default.
        case ELMSG_INIT_EDIT_FORM: {
            constexpr short vendorsEmployeesOthers = 6, others = 4;
            FormObjTag* picker = FormWinGetObjHandle(call.Form(), SalesRepForm::nameField);
            FOEditChangeView(picker, vendorsEmployeesOthers, 0);
            FOEditSetDefaultView(picker, others);
            return 0;
        }
        case ELMSG_SET_FORM_TITLE:
            // The usual title comes first; the rep then sets up the form, if one is being edited.
            usual();
            if (auto* edited = call.Edited()) edited->InitializeEditForm(call.Form(), view);
            return 0;
        // Gives initials, full name and type with tabs between them, so that the copied text falls
        // into three columns.
        case ELMSG_COPY_ELEMENT_NAME: {
            const CSalesRep& rep = *call.Element();
            Util::TString type;
            rep.GetAssociatedNameTypeStr(type);
            return call.AnswerText(std::string(rep.GetName()) + "\t" +
                                   rep.GetFullName(nullptr, nameAsIs) + "\t" + type.c_str());
        }
        case ELMSG_PURGE_MARK_USED:
            return SRepMarkUsed(*call.Element(), call.Purge());
        case ELMSG_LIST_INIT:
            // If one is still there, the new subscriber is made before the old one is destroyed,
            // and a single one remains.
            nameSubscriber = std::make_unique<SRepEdListChanged>();
            return 0;
        case ELMSG_LIST_TERM:
            nameSubscriber.reset();
            return 0;
        default:
            return usual();
    }
}
