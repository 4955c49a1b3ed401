// How an element becomes one with another. What names it moves there, and then it is deleted: all
// in one transaction of the company file, so that a merge that fails, or whose program is killed,
// has changed nothing.
#include "platform/basekit/ops.h"
#include "platform/basekit/tstring.h"
#include "platform/confirmkit/confirm.h"
#include "platform/entrymill/dynamic_prefs.h"
#include "platform/entrymill/references.h"
#include "platform/extrapack/trip_query.h"
#include "platform/formsmith/messages.h"
#include "platform/frontdesk/main_window.h"
#include "platform/hostframe/modes.h"
#include "platform/rollbook/actions.h"
#include "platform/rollbook/edit_form.h"
#include "platform/rollbook/element.h"
#include "platform/rollbook/list_references.h"
#include "platform/rollbook/list_search.h"
#include "platform/rollbook/notifications.h"

namespace {

Util::Status MoveReferences(CAbstractEdListElement& merged, CAbstractEdListElement& survivor) {
    DBMgr::DMTransactionHelper transaction;
    Util::Status status = transaction.GetStatus();
    if (status.Succeeded()) status = ReplaceInTransactions(merged, survivor);
    if (status.Succeeded()) status = ReplaceInLists(merged, survivor);
    if (status.Succeeded()) status = CTripQuery::ReplaceReferences(merged, survivor);
    return status.Succeeded() ? transaction.Commit() : status;
}

Util::TString EngineText(int entry) { return Util::TString(GetOVWinInstance(), 3100, entry); }

// With the text that says why there can be no merge.
ResultCode Refuse(int text) {
    CAbstractEdListElement::LastFailure() = EngineText(text).c_str();
    return ListResult::fail;
}

Util::Status MergeAndDelete(EdListTag* list, CAbstractEdListElement& element,
                            CAbstractEdListElement& survivor) {
    const Util::Status failed(Result::fail, "");
    CAbstractEdListElement::LastFailure().clear();
    DBMgr::DMTransactionHelper transaction;
    if (transaction.GetStatus().Failed()) return transaction.GetStatus();
    CNotifyDataEdListElement{elementMerging, list, &element, &survivor}.NotifyAll();
    if (!element.Merge(survivor)) return failed;
    element.UpdateDocManForMerge(survivor);
    element.DoDataSpecificPostMergeProcessing();
    CNotifyDataEdListElement{elementMerged, list, &element, &survivor}.NotifyAll();
    // The element keeps what a person has entered, should the rest fail.
    if (element.IsNotNew() && !EdListInstantiateClass(list, element.GetRecNum(), featureSingleUser)
                                   ->DeleteElement(true)) {
        return failed;
    }
    return transaction.Commit();
}

}  // namespace

bool CAbstractEdListElement::Merge(CAbstractEdListElement& target) { return MergeInto(target, 11); }

bool CAbstractEdListElement::MergeInto(CAbstractEdListElement& target, int working) {
    if (!Util::Ops::Verify(!MultiUserMode(), "!MultiUserMode()")) return false;
    DoWorking(GetOVWinInstance(), CDynamicPrefs::GetTotTargets(), 2800, working, 1);
    const Util::Status status = MoveReferences(*this, target);
    EndWorking();
    if (status.Failed()) LastFailure() = status.GetMessage();
    return status.Succeeded();
}

bool CAbstractEdListElement::ConfirmMerge(CAbstractEdListElement& target, int) {
    const BOConfirmType answer = GetEdListConfirm()->GetDefault(EDLConfirm::merge);
    if (answer != confirmCancel || IsServerMode(true)) return answer == confirmYes;
    // This element may bear the target's name already.
    char name[1024] = "", taken[1024] = "";
    EdListInstantiateClass(m_list, m_recNum, featurePlain)->GetQualifiedName(name);
    target.GetQualifiedName(taken);
    Util::TString question;
    question.FormatPositional(EngineText(13), name, taken);
    return OVConfirmMsgO(EngineText(12).c_str(), question.c_str());
}

ResultCode CAbstractEdListElement::MergeAndSave(const CAbstractEdListElement& survivor) {
    if (!IsServerMode(true)) return Result::ok;
    const CAbstractEdListElement* parent = survivor.UseAbstractParent();
    if (parent || UseAbstractParent()) {
        const std::unique_ptr<CAbstractEdListElement> none(AllocOne(featurePlain));
        const ResultCode moved = SetParent(parent ? *parent : *none, CBFunctor0());
        if (Result::Failed(moved)) return moved;
    }
    const ResultCode named = SetName(survivor.GetName(), CBFunctor0());
    if (Result::Failed(named)) return named;
    GetEdListConfirm()->SetDefaultMerge(confirmYes);
    return Validate(nullptr, nullptr);
}

ResultCode EdListDoMerge(EdListTag* list, short, CAbstractEdListElement* element,
                         CAbstractEdListElement* survivor, short question) {
    long reason = 0;
    if (element->CanMerge(*survivor, reason) == mergeRefused) {
        const auto refusal = static_cast<ResultCode>(reason);
        return Result::Failed(refusal) ? refusal : ListResult::nameExists;
    }
    if (element->HasChildren()) return Refuse(16);
    if (MultiUserMode()) return Refuse(24);
    if (!element->ConfirmMerge(*survivor, question)) return ListResult::nameExists;
    return MergeAndDelete(list, *element, *survivor).Succeeded() ? Result::ok : ListResult::fail;
}

bool OnEdListDoMerge(EdListTag* list, short view, CAbstractEdListElement* element,
                     CAbstractEdListElement* survivor, short question) {
    const ResultCode result = EdListDoMerge(list, view, element, survivor, question);
    // Who has just said no needs no message.
    if (Result::Failed(result) && result != ListResult::nameExists) {
        EdListHandleReturn(result, element, nullptr);
    }
    return !Result::Failed(result);
}
