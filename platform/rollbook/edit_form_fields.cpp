// Between a list and a field of another form that takes its elements: a typed name that the list
// lacks is added, at once or through the edit form, and an element is put into the field.
#include <algorithm>

#include "platform/basekit/trim.h"
#include "platform/formsmith/list_choices.h"
#include "platform/formsmith/messages.h"
#include "platform/frontdesk/main_window.h"
#include "platform/frontdesk/texts.h"
#include "platform/rollbook/added_through_field.h"
#include "platform/rollbook/item_messages.h"
#include "platform/rollbook/list_search.h"
#include "platform/rollbook/open_edits.h"
#include "platform/rollbook/own_editor.h"
#include "platform/rollbook/rare_messages.h"
#include "platform/rollbook/session.h"
#include "platform/rollbook/typed_names.h"

using namespace OpenEdits;

namespace {

constexpr std::size_t longestTypedName = 256;

// The element that "Parent:Name" names as the parent, which `name` is then left without. Null when
// the text names none, or one that can't have parts: then the colon belongs to the name.
std::unique_ptr<CAbstractEdListElement> TakeParent(EdListTag* list, short view, std::string& name) {
    auto parent = EdListInstantiateClass(list, 0, featurePlain);
    const std::size_t colon = name.rfind(':');
    if (colon == std::string::npos || parent->GetMaxSubLevel() == 0) return nullptr;
    const std::vector<int> meant =
        EdListFindTyped(list, EdListGetRecords(list, view), name.substr(0, colon)).records;
    if (meant.size() != 1) return nullptr;
    parent->SetRecNum(meant.front());
    if (long reason = 0; !parent->CanElementHaveSubs(reason)) return nullptr;
    name.erase(0, colon + 1);
    return parent;
}

std::string GetTitle(EdListTag* list, short view) {
    char title[256] = "";
    list->Send(ELMSG_GET_LIST_TITLE, view, title);
    return title;
}

// Why the element of that name isn't taken in a field for the view. Some lists have a title for
// each type; several types together go by that of the whole list, which says nothing here.
std::string ExplainOtherView(EdListTag* list, short view, const char* text) {
    const auto named = EdListInstantiateClass(list, 0, featurePlain);
    named->StringToItem(text, searchExact, view);
    const std::string own = GetTitle(list, named->GetView()), wanted = GetTitle(list, view);
    return own.empty() || wanted.empty() || own == wanted || wanted == GetTitle(list, 0)
               ? Text(formTexts, isOfOtherType, text)
               : Text(formTexts, isOfThatType, text, own, wanted);
}

EdListNotFound::Choice ConfirmAdding(CAbstractEdListElement& element, EdListNotFound& typed) {
    EdListTag* list = element.GetList();
    const short view = typed.view;
    const auto ifSo = [](bool adds) {
        return adds ? EdListNotFound::setUp : EdListNotFound::giveUp;
    };
    std::int32_t button = EdListNotFound::cancel;
    if (list->SendUnchecked(ELMSG_ASK_TO_ADD, view, &typed, &button, &element)) {
        return typed.isChoice ? static_cast<EdListNotFound::Choice>(button)
                              : ifSo(button == EdListNotFound::add);
    }
    constexpr int notFound = 14, shallItBeAdded = 15;
    return ifSo(OVConfirmMsgO(
        Text(Strings::engine, notFound, typed.text).c_str(),
        Text(Strings::engine, shallItBeAdded, typed.text, GetTitle(list, view)).c_str()));
}

// A new element that starts with what was typed; null when it refuses that.
Edit* StartTyped(EdListTag* list, short view, const char* text, const CAbstractEdListElement* above,
                 EdListAddNewMiscData* context) {
    Edit* edit = StartEdit(list, view, 0);
    // The element may write its own form of the name back.
    std::string typed(text);
    typed.resize(std::max(typed.size() + 1, longestTypedName));
    if (!edit) return nullptr;
    if (!edit->element->SetupOrvaAdd(typed.data(), view, ListData(above), context)) {
        EndEdit(edit);
        return nullptr;
    }
    AddingThroughField::Prepare(*edit->element);
    return edit;
}

// Answers the record number; 0 after the person was told why not.
int AddAtOnce(Edit* edit) {
    if (!edit) return 0;
    int saved = 0;
    edit->saved = &saved;
    Save(*edit);
    EndEdit(edit);
    return saved;
}

// The field of the form that takes an element of the list: the one with the keyboard, or else the
// first. Null when there is none.
const FormObjTag* FindFieldFor(const FormWinTag& form, const CAbstractEdListElement& element) {
    const FormObjTag* found = nullptr;
    form.ForEach([&](const FormObjTag& object) {
        const auto* offered = dynamic_cast<const ListChoices*>(object.choices.get());
        if (offered && offered->list == element.GetList() && object.IsUsable() &&
            element.CompareView(offered->view) && (!found || object.id == form.focus)) {
            found = &object;
        }
    });
    return found;
}

// Another user may have added what was typed, while a person was asked about it.
bool WasAddedByOther(CAbstractEdListElement& element, short view, const char* text) {
    EdListTag* list = element.GetList();
    EdListRefreshList(list).LogFailure();
    const auto found = EdListInstantiateClass(list, 0, featurePlain);
    if (!*text || !found->StringToItem(text, searchExact, view) || !found->CompareView(view)) {
        return false;
    }
    element.SetRecNum(found->GetRecNum());
    return true;
}

}  // namespace

bool EdListIsInOtherView(EdListTag* list, short view, const char* text) {
    const auto named = EdListInstantiateClass(list, 0, featurePlain);
    return named->StringToItem(std::string(Util::Trimmed(text)).c_str(), searchExact, view) &&
           !named->CompareView(view);
}

bool EdListRefuseOtherView(EdListTag* list, short view, const char* text) {
    if (!EdListIsInOtherView(list, view, text)) return false;
    OVWarnMsgO(ExplainOtherView(list, view, text).c_str());
    return true;
}

long EdListMaybeAddNewItem(CAbstractEdListElement* element, EdListTag* list, short view, short,
                           FormWinTag* parent, const char* text,
                           const CAbstractEdListElement* above, EdListAddNewMiscData* context) {
    std::string name = text;
    if (above && above->IsNotValid()) above = nullptr;
    if (!above && EdListRefuseOtherView(list, view, text)) return 0;
    const auto named = above ? nullptr : TakeParent(list, view, name);
    if (named) above = named.get();
    if (!element->CanAddItem() || (above && !element->CanAddThisItem(*above))) return 0;

    const auto isEnough = [&] { return !list->Send(ELMSG_FIND_TYPED_NAME, view, name.c_str()); };
    EdListTag* currencies = EdListTypeToList(OvEnumerations::EL_CURRENCY);
    const auto currency =
        currencies ? EdListInstantiateClass(currencies, 0, featurePlain) : nullptr;
    EdListNotFound typed{parent, text, above, view, isEnough(), currency.get()};
    const EdListNotFound::Choice choice = ConfirmAdding(*element, typed);
    if (choice == EdListNotFound::giveUp) return 0;
    if (!above && WasAddedByOther(*element, view, text)) return 1;

    // A part is of the kind of its whole. For any other element a person may be asked, and say no,
    // unless the view is that of one kind.
    EdListNewElement kind{view, currency && currency->IsValid() ? currency.get() : nullptr};
    if (above || view == 0 || view >= list->m_description.views) {
        const auto chosen = list->Send(ELMSG_GET_ELEMENT_VIEW, view, parent, above, &kind.view);
        if (chosen < 0) return 0;
        view = chosen > 0 ? static_cast<short>(chosen) : kind.view;
    }
    EdListAddNewMiscData known(context ? context->m_element : above, kind.currency);
    if (kind.currency || (above && !context)) context = &known;
    if (choice == EdListNotFound::addAtOnce && isEnough()) {
        element->SetRecNum(AddAtOnce(StartTyped(list, view, name.c_str(), above, context)));
        return element->IsValid();
    }
    if (above) return EdListSetupItem(element, list, view, parent, name.c_str(), above, context);
    if (list->Send(ELMSG_EDITS_ITSELF, view, newElementIsMade)) {
        element->SetRecNum(0);
        list->Send(ELMSG_ADD_ELEMENT, view, parent, element, text);
        return element->IsValid() || element->StringToItem(text, searchExact, view);
    }
    return EdListSetupItem(element, list, view, parent, text, nullptr, context);
}

long EdListSetupItem(CAbstractEdListElement* element, EdListTag* list, short view,
                     FormWinTag* parent, const char* text, const CAbstractEdListElement* above,
                     EdListAddNewMiscData* context) {
    Edit* edit = StartTyped(list, view, text, above, context);
    if (!edit) return 0;
    int saved = 0;
    edit->saved = &saved;
    if (FormWinTag* form = OpenForm(edit, parent, true)) {
        FormWinRun(form);
    } else if (edit->flags & editedByList) {
        if (edit->element->IsNotNew()) saved = edit->element->GetRecNum();
        EndEdit(edit);
    } else {
        // What was typed is all that can be said of an element of a list without a form.
        if (list->Send(ELMSG_FIND_TYPED_NAME, view, text)) {
            OVWarnMsgO(Text(formTexts, nameIsNotEnough, text).c_str());
        } else {
            Save(*edit);
        }
        EndEdit(edit);
    }
    element->SetRecNum(saved);
    return saved > 0 || (!above && WasAddedByOther(*element, view, text));
}

bool CAbstractEdListElement::Use() {
    const std::vector<FormWinTag*>& open = FormWinGetOpen();
    for (auto form = open.rbegin(); form != open.rend(); ++form) {
        if (const FormObjTag* field = FindFieldFor(**form, *this)) {
            FormWinTag* found = *form;
            ChooseWindow(found);
            return !Result::Failed(found->Enter(field->id, m_recNum));
        }
        if ((*form)->modal) break;
    }
    OVWarnMsgO(Text(formTexts, noFieldToUse).c_str());
    return false;
}
