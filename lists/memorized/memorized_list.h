// What the lists of memorized transactions and of memorized reports do alike: their groups in a
// drop-down, the rules for moving in and out of a group, and most messages.
#pragma once

#include "lists/memorized/memorized_element.h"
#include "platform/rollbook/list_window.h"
#include "platform/toolbench/beep.h"

// Commands of the two menus.
enum MemorizedCommand : int {
    menuEditEntry = 5009,  // a new group among reports, else what is selected
    menuEnterMemorized = 5013,
    menuRunReport = 5015,
    menuImportReport = 5047,
    menuExportReport = 5049,
    menuSharedReports = 5067,
};

// Of a name in the text of a menu item.
inline constexpr std::size_t longestNameInMenu = 25;

// Confirms a save by a sound while a window shows the list.
inline void BeepIfShown(const EdListTag* list) {
    if (std::ranges::count(EdListGetWindows(), list, [](const auto& open) { return open->m_list; }))
        OVBeep(beepRecorded);
}

// Adds the groups that aren't about to be deleted.
template <class Element>
void AddGroups(PickListTag& picks) {
    AnyElement<Element>(0, [&](const Element& element) {
        if (element.GetIsGroup() && !element.GetMarkedForDeletion())
            PickListAddItem(&picks, element.GetRecNum(), element.GetName());
        return false;
    });
}

// Follows the list of an edit form's element for as long as the form is open.
class GroupChoiceFollower : public CNotify<CNotifyDataEdListElementForUI> {
  protected:
    explicit GroupChoiceFollower(FormWinTag* form) : m_form(form) {}

    virtual void OnListChanged() = 0;
    // A list window may have moved the element while its form is open. The group that the form
    // shows, 0 for none, follows, unless the person has chosen another one.
    void FollowMove(std::int32_t& shown) {
        if (const int former = std::exchange(m_group, FindGroup()); shown == former)
            shown = m_group;
    }

    FormWinTag* const m_form;

  private:
    int FindGroup() const {
        const CAbstractEdListElement& edited = *EdListGetFormElement(m_form);
        const auto stored =
            EdListInstantiateClass(edited.GetList(), edited.GetRecNum(), featurePlain);
        const CAbstractEdListElement* group = stored->UseAbstractParent();
        return group ? group->GetRecNum() : 0;
    }
    void OnNotify(const CNotifyDataEdListElementForUI* change) final {
        const CAbstractEdListElement* edited = EdListGetFormElement(m_form);
        if ((change->m_kind == elementChanged || change->m_kind == elementDeleted) &&
            change->m_list == edited->GetList() && !edited->IsBeingSaved()) {
            OnListChanged();
        }
    }

    int m_group = FindGroup();  // in which the element lies
};

// Null for what is no edit form.
template <class State>
State* GetEditState(const FormWinTag* form) {
    const auto* edit = static_cast<const EdListEditData*>(FormWinGetRefCon(form));
    return edit ? static_cast<State*>(edit->editState) : nullptr;
}

// The procedure of an edit form whose state keeps such a follower.
template <class State, class Follower>
std::int64_t FollowingFormProc(FormWinTag* form, FormEventType event, FormObjTag* object,
                               short objectId, std::int64_t lData1, std::int64_t lData2) {
    State* state = GetEditState<State>(form);
    if (event == formAttached) state->m_follower = std::make_unique<Follower>(form);
    if (event == formDetached) state->m_follower.reset();
    return EdListEditProc(form, event, object, objectId, lData1, lData2);
}

// The rules of both lists for an element's place; each tells the person what it refuses.
// `Element::outsideGroups` and `Element::groupInGroup` are the warnings.
template <class Element>
struct GroupRules {
    static bool IsApproved(const Element& element, ApproveDataEdListElement::Action action) {
        return ApproveDataEdListElement{action, const_cast<Element*>(&element)}
            .ApproveAll()
            .Succeeded();
    }

    // A member can't come to stand behind something that is outside all groups.
    static bool MayMove(const Element& moved, const Element* target) {
        if (!IsApproved(moved, ApproveDataEdListElement::move)) return false;
        return moved.GetSubLevel() == 0 || IsInGroup(target) || Refuse(Element::outsideGroups);
    }

    static bool MayIndent(const Element& element) {
        const int position = element.GetIndexPosition();
        const Element above(position > 1 ? element.GetList()->GetIndex()->at(position - 2) : 0,
                            featurePlain);
        if (element.GetIsGroup()) return Refuse(Element::groupInGroup);
        return IsInGroup(&above) || Refuse(Element::outsideGroups);
    }

    // `parent` isn't valid for the top of the list.
    static bool MayLieIn(const Element& element, const Element* parent) {
        if (!parent || parent->IsNotValid()) return true;
        if (element.GetIsGroup()) return Refuse(Element::groupInGroup);
        return parent->GetIsGroup() || Refuse(Element::outsideGroups);
    }

    // What a damaged file has stays as it is. Whether a parent exists, and how deep the element
    // lies, is checked anyway.
    static bool MayBeSaved(const Element& element) {
        const Element& parent = element.GetParent();
        const auto* before =
            element.IsNew() ? nullptr : static_cast<const Element*>(element.GetStoredData());
        const bool isOther = !before || before->GetIsGroup() != element.GetIsGroup();
        if (before && isOther && !element.GetIsGroup() && element.HasChildren()) {
            return Element::Succeeded({Result::fail, "The group has members, so it stays one."});
        }
        const bool hasMoved = isOther || !(before->GetParent() == parent);
        return !hasMoved || parent.IsGone() || parent.GetIsSub() || MayLieIn(element, &parent);
    }

  private:
    static bool IsInGroup(const Element* element) {
        return element && element->IsValid() &&
               (element->GetIsGroup() || element->GetSubLevel() > 0);
    }
    static bool Refuse(int warning) {
        OVWarnMsgO(warning);
        return false;
    }
};

// Messages without a name of their own, which both lists answer with yes.
inline constexpr EdProcMsgType queryPrintable{23}, queryCopiesNames{25};

// `notOffered` are the options that the list's window lacks.
template <class Element, class Component, int (PrefsTag::*getView)() const,
          void (PrefsTag::*setView)(int)>
std::int64_t MemorizedListProcedure(const ListCall<Element>& call, std::uint32_t notOffered) {
    if (call.message == queryPrintable || call.message == queryCopiesNames) return 1;
    switch (call.message) {
        case ELMSG_GET_LIST_FLAGS:
            *call.Flags() &= ~notOffered;
            return 0;
        case ELMSG_GET_ELEMENT_FLAGS: {
            const Element& element = *call.Element();
            *call.Flags() &= ~(notOffered | EdListWindow::offersUse);
            if (element.IsNotNew() && (!element.GetIsGroup() || element.HasChildren()))
                *call.Flags() |= EdListWindow::offersUse;
            return 0;
        }
        case ELMSG_REPOSITION_FORM:
            if (Element* edited = call.Edited()) edited->RelayOutForm(call.Form());
            return 0;
        case ELMSG_COPY_QUALIFIED_NAME:
            return call.AnswerText(call.Element()->GetName());
        case ELMSG_GET_LIST_TITLE:
        case ELMSG_INIT_EDIT_FORM:
        case ELMSG_SAVE_VIEW_PREF:
        case ELMSG_LOAD_VIEW_PREF:
        case ELMSG_MAP_COLUMN_TO_FIELD:
        case ELMSG_NEW_ELEMENT:
        case ELMSG_NEW_RECORD_DATA:
        case ELMSG_FREE_RECORD_DATA:
        case ELMSG_COPY_RECORD_DATA:
        case ELMSG_GET_RECORD_FLAGS:
        case ELMSG_GET_RECORD_SUB_LEVEL:
        case ELMSG_GET_ELEMENT_RECNUM:
        case ELMSG_CREATE_MENU:
        case ELMSG_ENABLE_MENU:
        case ELMSG_QUERY_SUPPORTED:
        case ELMSG_REGISTER_COMPONENT:
        case ELMSG_FILL_HELP_INFO:
            return TreeListProcedure<Element, getView, setView,
                                     CommonListProcedure<Element, Component>>(call);
        default:
            return 0;
    }
}
