// The procedure of the payroll item list. It has no edit form: the wizard stands in its place.
#include "lists/payroll/el_pitem.h"
#include "lists/payroll/el_cpaymenttemplate.h"

#include "frame/proxies.h"
#include "frame/purge.h"
#include "frame/refused_setters.h"
#include "lists/accounts/el_caccnt.h"
#include "lists/names/el_cname.h"
#include "lists/payroll/el_pitem_services.h"
#include "lists/payroll/el_pitem_update.h"
#include "lists/payroll/el_pitem_wizard.h"
#include "lists/payroll/followed_pay.h"
#include "lists/payroll/pay_item_tax_list.h"
#include "platform/basekit/bal_math.h"
#include "platform/basekit/column_texts.h"
#include "platform/eventtally/functions.h"
#include "platform/extrapack/search_subform.h"
#include "platform/filewarden/updating.h"
#include "platform/hostframe/nudge.h"
#include "platform/hostframe/rights.h"
#include "platform/reportmill/payroll_report.h"
#include "platform/rollbook/list_locks.h"
#include "platform/rollbook/list_references.h"
#include "platform/rollbook/moved_lines.h"
#include "platform/rollbook/places.h"
#include "platform/rollbook/rare_messages.h"
#include "platform/rollbook/refusals.h"
#include "platform/rollbook/undo.h"
#include "platform/toolbench/bit_map.h"
#include "platform/toolbench/currency_format.h"
#include "platform/wagedepot/payroll_texts.h"
#include "platform/wagelink/payroll_setup.h"
#include "platform/wagetools/payment_rules.h"
#include "platform/wageworks/payroll.h"
#include "platform/wageworks/tracking_lists.h"

using namespace OvEnumerations;

// SmallList::Answer works from this table whenever PayItemProc passes a message on to it. The code
// below also reads it directly: EnableMenu compares the menu, and a changed hidden flag refreshes
// hiddenField. The column titles are left empty, since AnswerColumnTitle makes them.
const SmallListInfo CCPayItem::info = {
    .form = PayItemWizard::form,
    .nameField = PayItemWizard::companyNameField,
    .hiddenField = PayItemWizard::inactiveBox,
    .shift = {},
    .listTitle = 32,
    .newTitle = 0,
    .editTitle = 0,
    .columnTitles = {},
    .width = 160,
    .columnFields = {1, 13, 3, 36},
    .menu = 113,
    .listWindow = 15460,
    .filterChoices = 3009,
    .dictionary = ElPayItemComponent::dictionary,
    .component = ElPayItemComponent::fieldCount,
    .elementLabel = 2,
    .dumpTag = "PayrollItemObject",
    .adding = SmallListInfo::asksNobody,
    .showsDataToApprovers = false,
    .description = 38,
    .helpFlags = 0,
};

namespace {

using Call = ListCall<CCPayItem>;

// The wizard works on the edit state, which hangs on the edit data and is made here if there is
// none yet. The state gets its parent window before CreateWizard is called on it.
void OpenWizard(const Call& call) {
    constexpr int payrollFeature = 41, editAction = 6;
    EdListEditData& edit = *call.EditData();
    auto& item = static_cast<CCPayItem&>(*edit.element);
    // Also after a refusal nobody else is to save the element.
    edit.flags |= editedByList;
    // After a refusal no wizard is created, so the locks on the item have to be given up here.
    if (ApproveLaunchFeature{payrollFeature, editAction, true}.ApproveAll().Failed()) {
        return item.ReleaseAllLocks();
    }
    // What was typed into a field reaches the element after its state was made.
    if (!edit.editState || (item.IsNew() && *item.GetName())) {
        item.DestroyEditState(edit.editState);
        edit.editState = item.InitEditState(0);
    }
    auto& state = *static_cast<CCPayItemEditStateType*>(edit.editState);
    state.parentWindow = call.ParentForm();
    state.CreateWizard(call.view);
}

std::int64_t AnswerColumnTitle(const Call& call) {
    constexpr int firstTitle = 19, furtherTitles = 84, markColumn = 3, otherMarkColumn = 38;
    const int column = static_cast<int>(call.Number());
    if (column == markColumn || column == otherMarkColumn) return call.AnswerText("-");
    // The titles lie in two runs of strings. Column 1 gives 19 + 1 = 20, and column 4 gives 84 + 4
    // = 88; columns 3 and 38 have been answered with a dash above.
    const bool isFirst = column >= 0 && column < markColumn;
    return call.AnswerText(
        Text(Strings::columnTitles, (isFirst ? firstTitle : furtherTitles) + column));
}

char* GetElementText(const CCPayItem& item) {
    // An empty text means that the question doesn't apply to this type of item, which is different
    // from "N".
    const auto flag = [](bool isGiven, bool value) { return !isGiven ? "" : value ? "Y" : "N"; };
    const PayItemTypeType type = item.GetPayItemType();
    const short typeName = item.GetTypeInfo().GetStrId();
    // Allocating the cost applies to taxes that aren't the employee's, to additions and to company
    // contributions; for other items the column stays empty.
    const bool allocates = (item.IsTax() && !item.GetIsEmployeeRec()) || type == PAYITEM_ADDITION ||
                           type == PAYITEM_COMPANY_CONTRIBUTION;
    const bool canBeTaxable = item.GetTypeInfo().IsCompensation() ||
                              DoPayItemTypesMatch(type, PAYITEMS_ADDITION_OR_DEDUCTION);
    // The order of the entries is the order of the columns. The temporary strings behind the
    // c_str() calls live only until the end of this statement, so moving such a pointer into a
    // variable of its own would leave it dangling.
    return CatColumns({
        item.GetName(),
        typeName ? Util::TString(GetOVListsInstance(), PayItemStrings::types, typeName).c_str()
                 : "",
        item.GetIsStateRec() ? StateNameFromStateType(item.GetState()) : "",
        flag(allocates, item.GetAllocateCost()),
        item.GetExpenseAccount().GetName(),
        item.GetLiabilityAccount().GetName(),
        Money2Str(BalAbs(item.GetFlatTaxRate())).c_str(),
        Money2Str(BalAbs(item.GetLimit())).c_str(),
        CW2TrackTypeList::GetW2NameForType(item.GetW2Tracking()).c_str(),
        flag(true, item.GetIsEmployeeRec()),
        flag(true, item.GetBasedOnQuantity()),
        flag(true, item.GetAdjustGross()),
        flag(canBeTaxable, item.IsTaxableItem()),
    });
}

// An item with the taxes that it affects, and those that affect it.
struct SavedPayItem {
    // This has to stay the first member: movedLines and followedPay are built from it, and members
    // are initialized in the order of their declaration.
    CCPayItem item;
    // The record numbers of the items that name this one, as GetNaming found them when the copy
    // was made.
    std::vector<int> affecting;
    MovedLines movedLines{item};
    FollowedPay followedPay{item};

    explicit SavedPayItem(int recNum) : item(recNum, featureFreshCopy) {}
    // They have lost a deleted tax.
    bool GiveBack(int recNum) const {
        // Items that have left the list since then are passed over. The others get the item back
        // into their tax lists under recNum, the number from the write. The first one that fails
        // ends the loop and makes the answer false.
        return std::ranges::all_of(affecting, [&](int other) {
            return !EdListHasElement(item.GetList(), other) ||
                   PayItemTaxListHdrType(CCPayItem(other, featurePlain))
                       .SetInList(CCPayItem(recNum, featurePlain), true);
        });
    }
};

// One copy goes through three messages: ELMSG_GET_UNDO_INFO makes it, ELMSG_APPLY_UNDO writes it
// back, and ELMSG_FREE_UNDO_INFO deletes it. Applying doesn't free the copy. A 0 means that there
// is no copy or that the step failed.
std::int64_t AnswerUndo(const Call& call) {
    if (call.Undo()->keepsNoCopy) return 0;
    if (call.message == ELMSG_FREE_UNDO_INFO) {
        delete static_cast<SavedPayItem*>(call.SavedCopy());
        return 1;
    }
    if (call.message == ELMSG_GET_UNDO_INFO) {
        // The unique_ptr frees the copy if reading it or finding the items that name it fails.
        // Only a complete copy is released to the undo record, which holds it until
        // ELMSG_FREE_UNDO_INFO.
        auto kept = std::make_unique<SavedPayItem>(call.Undo()->recNum);
        if (!kept->item.ReadFromDisk() ||
            GetNaming(*call.list, kept->item, kept->affecting).Failed()) {
            return 0;
        }
        *call.PlaceOfCopy() = kept.release();
        return 1;
    }
    auto* saved = static_cast<SavedPayItem*>(call.Undo()->saved);
    if (!saved) return 0;
    const CCPayItem* kept = &saved->item;
    // This has to be asked before the write below, which brings a deleted item back.
    const bool wasDeleted = kept->IsGone();
    std::vector<int> taxes = kept->GetAffectedTaxes();
    // Taxes deleted since the copy was made are dropped, so that the item doesn't come back naming
    // records that are gone.
    std::erase_if(taxes, [&](int tax) { return !EdListHasElement(call.list, tax); });
    int recNum = 0;
    const auto prepare = [&](CAbstractEdListElement& element) {
        auto& item = static_cast<CCPayItem&>(element);
        item.InternalSetAffectedTaxes(taxes);
        // The save gives it another one.
        if (item.GetPaymentTemplate().IsGone()) {
            static_cast<PayItemType*>(item.WritableRecord())->paymentTemplate = 0;
        }
        // The service has been told that it is gone; saving gives it a new number.
        if (item.IsNew() && PSShouldMarkToSend(PayrollService::assisted)) {
            item.SetPayrollServiceID(0);
        }
    };
    // The write runs inside GoBackWith, which learns from the result whether it succeeded. The
    // lambda also leaves the record number in recNum, where 0 stands for failure.
    saved->movedLines.GoBackWith([&] { return (recNum = EdListWriteBack(*kept, prepare)) != 0; });
    // The other items can name a deleted one again only once it has a record number, so this
    // follows the write. If it fails there is a warning, but the undo still counts as done, since
    // the item itself is back.
    if (recNum != 0 && wasDeleted && !saved->GiveBack(recNum)) {
        new DelayedWarnMsg(CCPayItem::GetLastFailure(Refusal::restNotSaved).GetMessage().c_str());
    }
    return recNum != 0;
}

// These are the records of other lists that a pay item refers to. They are marked both for items
// in use and, when this list takes no part in the purge, for all items.
bool MarkReferences(const CCPayItem& item, EdListPurgeTag* purge) {
    return ListPurge::MarkAllUsed(purge, item.GetExpenseAccount(), item.GetLiabilityAccount(),
                                  item.GetTaxAuthority());
}

bool MarkUsed(const Call& call, const CCPayItem& item) {
    OVBitMapTag* used = call.OwnPurge().used;
    // An item that is marked already had its references marked the first time, so true here means
    // that nothing is left to do.
    if (item.IsNotValid() || !used || GetBitN(used, item.GetRecNum())) return true;
    // The bit is set before the references are marked, so a further call for the same item ends at
    // the check above.
    SetBitN(used, item.GetRecNum());
    return MarkReferences(item, call.Purge());
}

std::int64_t BeginPurge(const Call& call) {
    // The usual handling of the message comes first, and any answer but 0 from it ends the start
    // of the purge with 1.
    if (SmallList::Answer(CCPayItem::info, call) != 0) return 1;
    // If the list takes no part, no item is marked here; ELMSG_PURGE_MARK_REFERENCES then marks
    // what its items refer to.
    if (!call.OwnPurge().takesPart) return 0;
    ForEachPayItem(0, [&](const CCPayItem& item) {
        // These count as used from the start, whether or not anything else in the file names them.
        if (item.IsSpecialRecord() || item.IsUsedInEmployeeTemplate()) MarkUsed(call, item);
    });
    return 0;
}

void EnableMenu(const SetMenuStateTag& state) {
    // The activities and reports of payroll, which the application carries out.
    constexpr int activities[] = {1371, 715, 1635, 717, 737, 927, 747, 745, 887, 719};
    constexpr int payrollCheckup = 1055;
    // The state of another list's menu is left alone.
    if (state.m_menuId != CCPayItem::info.menu) return;
    GlueEnableMenuItem(state.m_menu, menuShowInactive);
    for (const int command : activities) GlueEnableMenuItem(state.m_menu, command);
    // With the assisted service active, this command isn't enabled here.
    if (!PSTestServiceStatus(PayrollService::assisted, PayrollService::isActive)) {
        GlueEnableMenuItem(state.m_menu, payrollCheckup);
    }
}

ElfListSubformHandler* NewSearchHandler() {
    // The event is logged whenever a handler is made, so a further call from elsewhere would count
    // as another opening of the list.
    LogTrackingEvent(TrackingServiceInterface::usage, "OpenedPayrollItemList");
    return new AcctListSearchSubformHandler(SearchField::payItems,
                                            ElfListSubformHandler::payItemsForm);
}

// Whoever merges two accounts without the engine only announces it.
class OVPayEdListChanged final : CNotify<CNotifyDataEdListElement> {
    void OnNotify(const CNotifyDataEdListElement* change) override {
        // Only a merge of two known accounts in this account list counts. Foreign changes and
        // those of other lists are passed over.
        if (change->m_kind != elementMerged || change->m_list != GetAccntListPtr() ||
            !change->m_element || !change->m_survivor || change->m_isForeign) {
            return;
        }
        const CAccnt survivor(change->m_survivor->GetRecNum(), featurePlain);
        ForEachPayItem(0, [&](CCPayItem& item) {
            // An item may use the merged account for its expenses, its liability or both; in the
            // last case both are replaced in one write.
            const bool isExpense = item.GetExpenseAccount() == *change->m_element;
            const bool isLiability = item.GetLiabilityAccount() == *change->m_element;
            if (!isExpense && !isLiability) return;
            // The lock is taken only for items that need a change, and it is given back when the
            // lambda returns, before the next item.
            const ElementWriteLock lock(item);
            if (!AllTaken({isExpense ? item.SetExpenseAccount(survivor) : Result::ok,
                           isLiability ? item.SetLiabilityAccount(survivor) : Result::ok}) ||
                !item.WriteToDisk()) {
                // A half-made change must not stay in the item after a failure. It is dropped and
                // logged, and the loop goes on with the next item, so one refusal doesn't hold up
                // the rest.
                item.DropChanges();
                item.GetLastFailure(Refusal::notMerged).LogFailure();
            }
        });
    }
};

// Lives from StartPayItems to ShutDownPayItems; outside that time nothing here follows a merge.
std::unique_ptr<OVPayEdListChanged> accountMerges;

// The federal taxes, with their accounts and payment templates.
void AddStandardPayItems() {
    // Both ELMSG_LIST_INIT and PayrollTurnedOn come here, so the conditions are checked in this
    // one place. Nothing is added while payroll is off or the data file is being updated, and a
    // failure is only logged.
    if (PayrollIsIntegrated() && !UpdatingDataFile()) SetStartupPayItem(true).LogFailure();
}

// A company that turns payroll on gets them at once. Whoever hears of the preference may be in the
// midst of a transaction, so that has to end first.
class PayrollTurnedOn final : CNotify<CNotifyDataPrefsChanged> {
    struct Delayed : AppMsg {
        void ProcessMsg() override { AddStandardPayItems(); }
    };
    void OnNotify(const CNotifyDataPrefsChanged* change) override {
        // Only the step from off to on counts. Other changes of the preferences, and turning
        // payroll off, add nothing.
        if (!change->m_hOldPrefs->GetUsePayroll() && change->m_hNewPrefs->GetUsePayroll()) {
            // Nobody here keeps the message; the work is done when its ProcessMsg is called, not
            // in this notification.
            new Delayed;
        }
    }
};

std::unique_ptr<PayrollTurnedOn> payrollTurnedOn;

}  // namespace

// A second call replaces both objects, and each new one is made before the old one goes.
void StartPayItems() {
    accountMerges = std::make_unique<OVPayEdListChanged>();
    payrollTurnedOn = std::make_unique<PayrollTurnedOn>();
}
// Resetting an empty pointer does nothing, so this may also run twice or without a start.
void ShutDownPayItems() {
    accountMerges.reset();
    payrollTurnedOn.reset();
}

// A message takes one of three ways: it is answered here, it goes to SmallList::Answer with the
// table above, or it falls to RecordProcedure. What the three lData values mean depends on the
// message, and Call gives them their types. A new message that the table should answer has to be
// listed as a case, or RecordProcedure gets it.
std::int64_t PayItemProc(EdListTag* list, short view, EdProcMsgType message, std::int64_t lData1,
                         std::int64_t lData2, std::int64_t lData3) {
    const Call call{list, view, message, lData1, lData2, lData3};
    const auto usual = [&] { return SmallList::Answer(CCPayItem::info, call); };
    switch (message) {
        case ELMSG_OPEN_EDIT_FORM:
            OpenWizard(call);
            return 0;
        case ELMSG_HIDDEN_FLAG_CHANGED:
            if (FollowHiddenFlag(call)) FormWinRefreshObj(call.Form(), CCPayItem::info.hiddenField);
            return 0;
        case ELMSG_GET_UNDO_INFO:
        case ELMSG_FREE_UNDO_INFO:
        case ELMSG_APPLY_UNDO:
            return AnswerUndo(call);

        case ELMSG_ORVA_REPORT:
            RptOrvaPayItem(view, call.Element());
            return 0;
        case ELMSG_LIST_COMMAND:
            // A 0 says that the command wasn't carried out here. The element is tested for null
            // before it is asked whether it is valid.
            if (call.Command()->id != menuReport || !call.Element() ||
                call.Element()->IsNotValid()) {
                return 0;
            }
            RptOrvaPayItem(view, call.Element());
            return 1;
        case ELMSG_GET_COLUMN_TITLE:
            return AnswerColumnTitle(call);
        case ELMSG_MAP_COLUMN_TO_FIELD: {
            constexpr int grossOrNet = 13;
            const std::int64_t field = usual();
            auto* component = ListData::Pointer<std::int32_t>(lData1);
            // The usual answer gives the field, and this only adds the component it belongs to.
            // Field 3 gets the component type of pay items, while field 13 and a column without a
            // field leave the value as it is. The pointer may be null.
            if (component && field != 0 && field != grossOrNet) {
                *component = ElPayItemComponent::componentType;
            }
            return field;
        }
        case ELMSG_ENABLE_MENU:
            EnableMenu(*call.Menu());
            return 0;
        case ELMSG_NEW_SEARCH_HANDLER:
            return ListData(NewSearchHandler());
        case ELMSG_LIST_WINDOW_OPENED:
            FileAndPayRulesDataSync::GetInstance()->Synchronize();
            return 0;
        case ELMSG_LIST_WINDOW_CLOSED:
            CNotify<CNotifyNudgeHighlighter>::NotifyAll({"PayrollListClosed"});
            return 0;
        case ELMSG_FILL_HELP_INFO:
            usual();
            // Set after the usual handling, so that this module is the one that stays.
            list->m_help.module = GetOVPInstance();
            return 0;

        case ELMSG_GET_ELEMENT_TEXT:
            return ListData(GetElementText(*call.Element()));
        case ELMSG_GET_RECORD_KEY:
            return call.AnswerView([](const auto& item) -> std::int64_t { return item.type; });
        case ELMSG_TYPES_MATCH:
            // The second value goes first: it is the type to be tested, and the first value is
            // what it is matched against, as in GetElementText, where the item's type comes before
            // the group.
            return DoPayItemTypesMatch(static_cast<PayItemTypeType>(lData2),
                                       static_cast<PayItemTypeType>(lData1));
        case ELMSG_AND_CRITERIA:
        case ELMSG_FILL_CRITERIA_BITS:
            return AnswerPayItemCriteria(call);

        case ELMSG_PURGE_BEGIN:
            return BeginPurge(call);
        case ELMSG_PURGE_MARK_USED:
            return MarkUsed(call, *call.Element());
        case ELMSG_PURGE_MARK_REFERENCES:
            // This is for a list that isn't purged itself, where all items stay and so do their
            // references. If it takes part, MarkUsed marks them item by item. The answer is 1 as
            // soon as MarkReferences returns false for an item.
            return !call.OwnPurge().takesPart &&
                   AnyElement<CCPayItem>(0, [&](const CCPayItem& item) {
                       return !MarkReferences(item, call.Purge());
                   });

        case ELMSG_UPDATE_DATA:
            return UpdatePayItemList(0, call.Update(), call.File(), call.Transaction());
        case ELMSG_POST_LOAD_UPDATE:
            CPayItemUpdatePostLoadManager(call.Update()).UpdateData();
            return 0;
        case ELMSG_LIST_INIT:
            // With payroll turned off this adds nothing; PayrollTurnedOn then does it when the
            // preference changes.
            AddStandardPayItems();
            return 0;
        case ELMSG_QUERY_LIST_ENABLED:
            *call.Byte() = PayrollIsIntegrated();
            // The 1 only says that the question was answered; the answer itself is in the byte.
            return 1;
        case ELMSG_REGISTER_COMPONENT:
            // The message may come again, and the component is to be registered only once.
            if (!ComponentIsRegistered(ElPayItemComponent::dictionary,
                                       ElPayItemComponent::componentType)) {
                ElDictRegisterComponent(new ElPayItemComponent);
            }
            return 0;

        case ELMSG_GET_LIST_TITLE:
        case ELMSG_QUERY_LIST_EMPTY:
        case ELMSG_COPY_ELEMENT_NAME:
        case ELMSG_COPY_QUALIFIED_NAME:
        case ELMSG_GET_COLUMN_WIDTH:
        case ELMSG_GET_COLUMN_WIDTH_2:
        case ELMSG_CREATE_MENU:
        case ELMSG_QUERY_SUPPORTED:
        case ELMSG_CLEAN_ATTRIBUTES:
        case ELMSG_PURGE_DELETE_UNUSED:
        case ELMSG_PURGE_END:
            // These need nothing of their own for pay items; the table is enough to answer them.
            return usual();
        default:
            return RecordProcedure(call);
    }
}

void DelayedStartEasyPayrollItemSetup::ProcessMsg() {
    PayrollSetupOV setup;
    // If the setup is busy, the flow is given up without a message and isn't tried again here.
    if (setup.IsBusy(false) != 0) return;
    const auto tell = [&](const std::string& detail) {
        OVWarnMsgWithHelpO(setup.GetErrorMsgTitle().c_str(), setup.GetErrorMsgBody(detail).c_str(),
                           "");
    };
    if (!setup.RunPanelFlow(m_flow)) {
        tell("Can not run Panel Flow for: " + m_flow);
    } else if (setup.ReportsSuccess()) {
        // A flow that ran tells so only if the setup reports its successes; otherwise it ends
        // silently.
        tell("SUCCEEDED! Ran Panel Flow for: " + m_flow +
             ". \nAbove msg for msg verification only.");
    }
}
