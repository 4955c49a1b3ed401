#include "platform/rollbook/actions.h"

#include "platform/basekit/tstring.h"
#include "platform/confirmkit/confirm.h"
#include "platform/filewarden/company_file.h"
#include "platform/formsmith/messages.h"
#include "platform/frontdesk/main_window.h"
#include "platform/hostframe/modes.h"
#include "platform/rollbook/edit_form.h"
#include "platform/rollbook/element.h"
#include "platform/rollbook/list_search.h"
#include "platform/rollbook/notifications.h"
#include "platform/rollbook/undo.h"

namespace {

constexpr int engineTexts = 3100;

// A question about an element by its name.
bool Ask(int title, int question, const CAbstractEdListElement& element, const char* other = "") {
    Util::TString text;
    text.FormatPositional(Util::TString(GetOVWinInstance(), engineTexts, question),
                          element.GetName(), other);
    return OVConfirmMsgO(Util::TString(GetOVWinInstance(), engineTexts, title).c_str(),
                         text.c_str());
}

}  // namespace

bool EdListDoDelete(EdListTag* list, short view, CAbstractEdListElement* element, bool ask,
                    DeleteState state) {
    if (element->IsNotValid() || element->InUse(ask)) return false;
    if (element->HasChildren()) {
        if (ask) OVWarnMsgO(Util::TString(GetOVWinInstance(), engineTexts, 16).c_str());
        return false;
    }
    if (ask && !Ask(10, 11, *element)) return false;
    auto undo = std::make_unique<ElementUndo>(list, view, element->GetRecNum());
    if (element->DeleteElement(true, false, state)) {
        ElementUndo::Remember(std::move(undo));
        return true;
    }
    if (ask) EdListHandleReturn(ListResult::noWriteLock, element, nullptr);
    return false;
}

bool EdListDoHideWithQuestion(short view, CAbstractEdListElement* element) {
    return element->CanHide() && EdListChangeActiveStatus(view, element, 0, setInactive);
}

bool EdListChangeActiveStatus(short view, CAbstractEdListElement* element, int,
                              SetActiveStatus status) {
    if (status == setActive && element->InactiveEditCheckboxNotAllowed(view)) {
        EdListHandleReturn(ListResult::parentIsInactive, element, nullptr);
        return false;
    }
    const bool isMark = status == setToBeDeleted || status == clearToBeDeleted;
    if (!element->AcquireWriteLock()) {
        EdListHandleReturn(ListResult::noWriteLock, element, nullptr);
        return false;
    }
    ResultCode result = isMark ? element->SetMarkedForDeletion(status == setToBeDeleted)
                               : element->SetIsHidden(status == setInactive, CBFunctor0());
    if (!Result::Failed(result) && !element->WriteToDisk()) result = Result::fail;
    element->ReleaseWriteLock();
    if (Result::Failed(result)) {
        EdListHandleReturn(result, element, nullptr);
        return false;
    }
    if (isMark) return true;
    EdListTag* list = element->GetList();
    for (FormWinTag* form : EdListGetEditForms(list)) {
        list->Send(ELMSG_HIDDEN_FLAG_CHANGED, view, form, status, element);
    }
    return true;
}

namespace {

bool MarkUsed(std::vector<EdListPurgeTag>& purge) {
    for (int number = 1; number <= EdListListHowMany(); ++number) {
        EdListTag* list = EdListListGetEdList(number);
        if (!purge[number].takesPart) continue;
        const auto element = EdListInstantiateClass(list, 0, featureSingleUser);
        for (int recNum = 1; element && recNum <= list->GetFileCount(); ++recNum) {
            element->SetRecNum(recNum);
            if (!element->GetDeleted() && element->InUse(false)) {
                list->Send(ELMSG_PURGE_MARK_USED, 0, element.get(), purge.data());
            }
        }
        if (list->Send(ELMSG_PURGE_MARK_REFERENCES, 0, purge.data()) != 0) return false;
    }
    return true;
}

}  // namespace

bool EdListPurge(const std::vector<int>& types, DateType32 until) {
    constexpr int fileNeededAlone = 24;
    if (MultiUserMode()) {
        OVWarnMsgO(Util::TString(GetOVWinInstance(), engineTexts, fileNeededAlone).c_str());
        return false;
    }
    // Lists are numbered from 1.
    std::vector<EdListPurgeTag> purge(EdListListHowMany() + 1);
    for (const int type : types) {
        if (EdListTag* list = EdListTypeToList(type)) {
            purge[EdListListGetIDFromList(list)].takesPart = true;
        }
    }
    const auto sendAll = [&](EdProcMsgType message) {
        bool done = true;
        for (int number = 1; number <= EdListListHowMany(); ++number) {
            done &=
                EdListListGetEdList(number)->SendUnchecked(message, 0, purge.data(), &until) == 0;
        }
        return done;
    };
    bool done = sendAll(ELMSG_PURGE_BEGIN) && MarkUsed(purge);
    if (done) {
        DBMgr::DMTransactionHelper transaction;
        sendAll(ELMSG_PURGE_DELETE_UNUSED);
        done = transaction.Commit().Succeeded();
    }
    sendAll(ELMSG_PURGE_END);
    return done;
}
