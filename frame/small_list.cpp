#include "frame/small_list.h"

#include <cstring>
#include <memory>

#include "frame/purge.h"
#include "frame/refused_setters.h"
#include "platform/basekit/memory_manager.h"
#include "platform/entrymill/dynamic_prefs.h"
#include "platform/formsmith/messages.h"
#include "platform/queryforge/columns.h"
#include "platform/reportmill/report.h"
#include "platform/rollbook/actions.h"
#include "platform/rollbook/session.h"
#include "platform/toolbench/bit_map.h"
#include "platform/toolbench/dqe_wrapper.h"

namespace {

constexpr int listIsFull = 84;

constexpr short orvaReport = 23;

// What a failed question about the use of an element comes to: it can't be ruled out.
bool CannotTell(const Util::Status& status, bool showMessages) {
    if (showMessages) OVWarnMsgO(status.GetMessage().c_str());
    return true;
}

}  // namespace

void OfferInsteadOfDeleting(CAbstractEdListElement& element, const TransactionUse& use) {
    if (element.GetIsHidden()) {
        if (OVActionMessageWithHelpO(GetOVWinInstance(), use.hideMessage, use.hideHelp) ==
            use.hideAction) {
            element.UserActionHideInactive();
        }
    } else if (OVActionMessageWithHelpO(GetOVWinInstance(), use.inactiveMessage, use.help) ==
               use.inactiveAction) {
        EdListDoHideWithQuestion(0, &element);
    }
}

bool IsUsedInTransactions(CAbstractEdListElement& element, const TransactionUse& use,
                          bool showMessages) {
    DQEWrapper transactions;
    transactions.SetSelect(QueryColumn::line);
    transactions.SetSelect(use.column);
    transactions.SetStatement(use.column, DQE::equal, element.GetRecNum());
    const bool tells = showMessages && use.working != 0;
    if (tells)
        DoWorking(GetOVWinInstance(), CDynamicPrefs::GetTotTargets(), Strings::working, use.working,
                  1);
    Util::Status status = transactions.DoQuery();
    if (tells) EndWorking();
    if (status.Failed()) return CannotTell(status, showMessages);
    if (transactions.ResultExists()) {
        if (showMessages && use.transactionWarning) {
            OVWarnMsgO(use.transactionWarning);
        } else if (showMessages) {
            OfferInsteadOfDeleting(element, use);
        }
        return true;
    }

    DQEWrapper memorized;
    memorized.SetSelect(QueryColumn::line);
    memorized.SetTrans(DQE::withMemorized);
    memorized.SetStatement(QueryColumn::lineMemorized, DQE::equal, true);
    if (use.inHeader) memorized.SetStatement(QueryColumn::lineIsHeader, DQE::equal, true);
    memorized.SetStatement(use.column, DQE::equal, element.GetRecNum());
    memorized.SetExists(true);
    status = memorized.DoQuery();
    if (status.Failed()) return CannotTell(status, showMessages);
    if (memorized.ResultExists() && showMessages) OVWarnMsgO(use.memorizedWarning);
    return memorized.ResultExists();
}

namespace SmallList {

ResultCode CheckNameAndRoom(const CAbstractEdListElement& element) {
    if (!*element.GetName()) return ListResult::nameEmpty;
    return element.IsNew() ? ValidateEdListWithinListLimit(element.GetList(), &element)
                           : Result::ok;
}

ResultCode CheckNamesake(const CAbstractEdListElement& element, FormWinTag* form,
                         ResultCode ifFree) {
    const auto other = EdListInstantiateClass(element.GetList(), 0, featurePlain);
    return EdListFindDuplicate(&element, other.get(), 0, nullptr, nullptr)
               ? ELCheckDuplicateOrPendingDelete(&element, other.get(), form)
               : ifFree;
}

ResultCode Validate(CAbstractEdListElement& element, FormWinTag* form, void* shownData) {
    const ResultCode result = element.SetDataBeforeValidate();
    if (const ResultCode basic = CheckNameAndRoom(element); Result::Failed(basic)) return basic;
    const auto other = EdListInstantiateClass(element.GetList(), 0, featurePlain);
    if (EdListFindDuplicate(&element, other.get(), 0, nullptr, nullptr)) {
        return ELCheckDuplicateOrPendingDelete(&element, other.get(), form);
    }
    const ResultCode refusal = AskToSave(element, shownData);
    return Result::Failed(refusal) ? refusal : result;
}

ResultCode AskToSave(CAbstractEdListElement& element, void* shownData) {
    const Util::Status approved =
        ApproveDataEdListElement{ApproveDataEdListElement::save, &element, shownData}.ApproveAll();
    if (approved.Succeeded()) return Result::ok;
    element.Succeeded(approved);
    long refusal = Result::fail;
    approved.GetLongAttribute("HRESULT", refusal);
    return static_cast<ResultCode>(refusal);
}

bool SetupOrvaAdd(CAbstractEdListElement& element, const SmallListInfo& info, const char* text,
                  std::size_t longestName, const CAbstractEdListElement* parent) {
    const auto isRefused = [&](auto when) {
        return info.adding == when &&
               ApproveDataEdListElement{ApproveDataEdListElement::addFromField, &element}
                   .ApproveAll()
                   .Failed();
    };
    if (isRefused(SmallListInfo::asksBefore)) return false;
    const ResultCode limit = ValidateEdListWithinListLimit(element.GetList(), &element);
    if (element.IsNew() && Result::Failed(limit)) {
        char message[256];
        if (element.GetErrorStringForListLimit(limit, Strings::refusals, listIsFull, message)) {
            if (info.warnsAtOnce) {
                OVWarnMsgO(message);
            } else {
                new DelayedWarnMsg(message);
            }
        }
        return false;
    }
    return TakeTypedName(element, text, longestName, parent) &&
           !isRefused(SmallListInfo::asksAfter);
}

bool GetErrorString(const SmallListInfo& info, const CAbstractEdListElement& element,
                    ResultCode code, char* text, Util::TString& helpAnchor, short& focusObject) {
    if (code == ListResult::inReviewCopy && !info.explainsReviewCopy) return false;
    const ListResultText usual[] = {
        {ListResult::inReviewCopy, Strings::moreRefusals, 1845, 0, reviewCopyHelp},
        {ListResult::nameEmpty, Strings::refusals, 72, info.nameField},
        {ListResult::nameExists, Strings::refusals, 81, info.nameField},
    };
    return FindResultText(info.results, code, text, helpAnchor, focusObject) ||
           FindResultText(ListResultTexts(std::span(usual)), code, text, helpAnchor, focusObject) ||
           element.GetErrorStringForListLimit(code, Strings::refusals, listIsFull, text);
}

namespace {

// Whether the menu is that of the list's own window.
bool IsOwnMenu(const SmallListInfo& info, const SetMenuStateTag& state) {
    return state.m_menuId == info.menu || (state.m_info && state.m_info->m_ownMenu);
}

}  // namespace

void SetPopMenuState(const SmallListInfo& info, SetMenuStateTag& state,
                     const CAbstractEdListElement& element) {
    if (state.m_skip) return;
    const SmallListInfo::Menu& offers = info.offers;
    HMENU menu = nullptr;
    if (state.FindMenu(IsOwnMenu(info, state), menu)) {
        GlueEnableMenuItem(menu, menuNew);
        if (element.IsValid()) {
            GlueEnableMenuItem(menu, menuDelete);
            GlueEnableMenuItem(menu, menuEdit);
            if (offers.use) {
                GlueEnableMenuItem(
                    menu, state.m_context == SetMenuStateTag::menuBar ? menuUse : menuUseFromPopup);
            }
            if (offers.own) GlueEnableMenuItem(menu, offers.own);
        }
    }
    if (offers.reports) SetPopElfReportsMenuState(&state, element, true);
}

namespace {

void CleanAttributes(EdListTag* list) {
    const auto element = EdListInstantiateClass(list, 0, featureSingleUser);
    for (int recNum = 1; recNum <= list->GetFileCount(); ++recNum) {
        // Older files may lack many numbers.
        if (list->GetHeader(recNum)->change == 0) continue;
        element->SetRecNum(recNum);
        element->ValidateAndCleanAttributes(1, true);
    }
}

}  // namespace

void DeleteUnused(const ListMessage& call,
                  const std::function<bool(const CAbstractEdListElement&)>& mayGo) {
    ListPurge::DeleteUnused(call.list, call.OwnPurge(), mayGo);
}

std::int64_t Answer(const SmallListInfo& info, const ListMessage& call) {
    EdListTag* list = call.list;
    switch (call.message) {
        case ELMSG_ORVA_REPORT:
            RptOrva(orvaReport, nullptr, list, call.view, call.Element());
            return 0;
        case ELMSG_GET_LIST_TITLE:
            return call.AnswerText(
                info.listTitle.Get(call.Number() ? Strings::shortListTitles : Strings::listTitles));
        case ELMSG_INIT_EDIT_FORM:
            if (auto* edited = call.Edited()) edited->InitializeEditForm(call.Form(), call.view);
            return 0;
        case ELMSG_QUERY_LIST_EMPTY:
            return info.description + (EdListGetTot(list, call.view) == 0 ? 0 : 1);
        case ELMSG_GET_COLUMN_TITLE: {
            const std::int64_t column = call.Number();
            if (column == 0 || column == 1)
                return call.AnswerText(info.columnTitles[column].Get(Strings::columnTitles));
            return column == 2 ? call.AnswerText("-") : 0;
        }
        case ELMSG_LIST_COMMAND: {
            const CAbstractEdListElement* selected = call.Element();
            if (call.Command()->id != menuReport || !selected || selected->IsNotValid()) return 0;
            RptOrva(orvaReport, nullptr, list, call.view, selected);
            return 1;
        }
        case ELMSG_GET_ELEMENT_TEXT:
            return ListData(CatStrings({call.Element()->GetName()}));
        case ELMSG_COPY_ELEMENT_NAME:
        case ELMSG_COPY_QUALIFIED_NAME:
            call.Element()->GetName(call.Buffer());
            return 0;
        case ELMSG_GET_COLUMN_WIDTH:
        case ELMSG_GET_COLUMN_WIDTH_2:
            return FormPosition2PixelH(info.width, false);
        case ELMSG_GET_EXTRA_COLUMN_WIDTHS:
        case ELMSG_GET_EXTRA_COLUMN_WIDTHS_2: {
            short* widths = call.Shorts();
            for (const short width : info.extraWidths) {
                if (width) *widths++ = static_cast<std::int16_t>(FormPosition2PixelH(width, false));
            }
            return 0;
        }
        case ELMSG_REPOSITION_FORM:
            FormWinRepositionObjs(call.Form(), info.form, false, true, 0);
            return 1;
        case ELMSG_SET_FORM_TITLE:
            if (const CAbstractEdListElement* edited = call.Edited()) {
                const ListText& title = edited->IsNew() ? info.newTitle : info.editTitle;
                FormWinSetTitle(call.Form(), title.Get(Strings::formTitles).c_str());
            }
            return 0;
        case ELMSG_PURGE_BEGIN: {
            EdListPurgeTag& purge = call.OwnPurge();
            if (purge.takesPart) purge.used = InitBitMap(list->GetFileCount() + 1);
            return purge.takesPart && !purge.used;
        }
        case ELMSG_PURGE_MARK_USED: {
            EdListPurgeTag& purge = call.OwnPurge();
            const CAbstractEdListElement* element = call.Element();
            if (purge.used && element->IsValid()) SetBitN(purge.used, element->GetRecNum());
            return 1;
        }
        case ELMSG_PURGE_DELETE_UNUSED:
            DeleteUnused(call, [](const CAbstractEdListElement&) { return true; });
            return 0;
        case ELMSG_PURGE_END: {
            EdListPurgeTag& purge = call.OwnPurge();
            Util::GetMemoryManager().Free(std::exchange(purge.used, nullptr));
            return 0;
        }
        case ELMSG_MAP_COLUMN_TO_FIELD:
            return call.Number() >= 0 && call.Number() < 4 ? info.columnFields[call.Number()] : 0;
        case ELMSG_ADJUST_FORM_FOR_EDIT:
            if (const CAbstractEdListElement* edited = call.Edited();
                edited && edited->IsNew() == info.shift.forNew) {
                const int offset = FormPosition2PixelV(info.shift.offset, false);
                for (const short object : info.shift.objects) {
                    if (object)
                        FMOffsetObjRect(FormWinGetMgrHandle(call.Form()), object, 0, offset);
                }
            }
            return 0;
        case ELMSG_CREATE_MENU:
            return ListData(new MenuInfo(info.menu, GetOVWinInstance(), false, true));
        case ELMSG_ENABLE_MENU: {
            const auto* state = call.Menu();
            if (IsOwnMenu(info, *state)) GlueEnableMenuItem(state->m_menu, menuShowInactive);
            return 0;
        }
        case ELMSG_QUERY_SUPPORTED:
            return 1;
        case ELMSG_CLEAN_ATTRIBUTES:
            CleanAttributes(list);
            return 1;
        case ELMSG_FILL_HELP_INFO:
            list->m_help.module = GetOVListsInstance();
            list->m_help.window = list->m_help.topic = info.listWindow;
            if (info.filterChoices) list->m_help.filterChoices = info.filterChoices;
            list->m_help.flags =
                (list->m_help.flags & ~(EdListHelpInfo::hasLevels | EdListHelpInfo::usual)) |
                info.helpFlags;
            return 0;
        default:
            return 0;
    }
}

}  // namespace SmallList
