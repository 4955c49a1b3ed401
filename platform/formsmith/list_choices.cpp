#include "platform/formsmith/list_choices.h"

#include <algorithm>
#include <optional>

#include "platform/basekit/trim.h"
#include "platform/basekit/tstring.h"
#include "platform/formsmith/form.h"
#include "platform/formsmith/messages.h"
#include "platform/formsmith/screen.h"
#include "platform/frontdesk/main_window.h"
#include "platform/rollbook/added_through_field.h"
#include "platform/rollbook/edit_form.h"
#include "platform/rollbook/session.h"
#include "platform/rollbook/sql_elf_list.h"
#include "platform/rollbook/typed_names.h"

namespace {

constexpr std::size_t longestFullName = 4096;
enum FieldText : short { notInList = 1, whichIsMeant = 20, thereAreMore = 21, isInactive = 93 };

// With the names of all parents, as people tell elements of the same name apart.
std::string FullName(const CAbstractEdListElement& element) {
    char name[longestFullName] = "";
    return element.IsValid() ? element.GetQualifiedName(name) : "";
}

// Lets a person add what they typed to the list, "Parent:Name" below that parent. Answers the
// record number, 0 when it wasn't added.
int AddElement(FormWinTag& form, const ListChoices& choices, const std::string& text) {
    // What the field takes may be more than what can be added in it.
    if (EdListRefuseOtherView(choices.list, choices.view, text.c_str())) return 0;
    const auto added = EdListInstantiateClass(choices.list, 0, featurePlain);
    const short view = choices.viewForNew ? choices.viewForNew : choices.view;
    const AddingThroughField adding(choices);
    if (EdListMaybeAddNewItem(added.get(), choices.list, view, 0, &form, text.c_str(), nullptr,
                              nullptr)) {
        return added->GetRecNum();
    }
    // Another user may have added one of that name meanwhile.
    if (EdListRefuseOtherView(choices.list, choices.view, text.c_str())) return 0;
    char title[256] = "";
    choices.list->Send(ELMSG_GET_LIST_TITLE, choices.view, title);
    OVWarnMsgO(Text(fieldTexts, notInList, text, title).c_str());
    return 0;
}

// The active elements of the view and the chosen one, in the list's order. Long lists find them by
// a query.
std::vector<int> FindActive(EdListTag* list, short view, int chosen) {
    constexpr int ofList = 1;
    constexpr short inactiveField = 1;
    CFilterBag filters(ElDictGetComponent(list, view));
    filters.Add(std::make_unique<CShortFilter>(ofList, inactiveField, 0));
    ElfListType queried(list, view, std::move(filters));
    const auto each = EdListInstantiateClass(list, chosen, featurePlain);
    if (each->IsValid() && each->CompareView(view)) queried.m_elements = {chosen};
    if (QueryElfListElements(queried)) return std::move(queried.m_elements);

    std::vector<int> found;
    EdListViewIter elements(list, view, withHidden, each.get());
    for (bool more = elements.First(); more; more = elements.Next()) {
        if (each->GetRecNum() == chosen || !each->GetIsHidden()) found.push_back(each->GetRecNum());
    }
    return found;
}

// Those that all filters admit, and the chosen one.
std::vector<int> FindOffered(const ListChoices& choices, int chosen) {
    const auto each = EdListInstantiateClass(choices.list, 0, featurePlain);
    const auto admits = [&](const auto& filter) { return filter->Admits(*each); };
    std::vector<int> offered = FindActive(choices.list, choices.view, chosen);
    std::erase_if(offered, [&](int recNum) {
        each->SetRecNum(recNum);
        return recNum != chosen && !std::ranges::all_of(choices.filters, admits);
    });
    return offered;
}

// The record number of the one that is meant by a name that the list doesn't know; 0 for a new one,
// and nothing when nobody says which.
std::optional<std::int64_t> ChooseMeant(const ListChoices& choices, const std::string& typed) {
    constexpr std::size_t mostAsked = 9;
    constexpr int buttonAddNew = 25;
    auto [meant, hasOtherAccents] = EdListFindTyped(choices.list, FindOffered(choices, 0), typed);
    if (meant.empty()) return 0;
    if (meant.size() == 1 && !hasOtherAccents) return meant.front();

    ScreenMessage question{
        ScreenMessage::question, {}, Text(fieldTexts, whichIsMeant, typed), {}, 0, {}};
    if (meant.size() > mostAsked) {
        meant.resize(mostAsked);
        question.text += " " + Text(fieldTexts, thereAreMore);
    }
    for (const int recNum : meant) {
        Util::TString caption(
            FullName(*EdListInstantiateClass(choices.list, recNum, featurePlain)).c_str());
        caption.ReplaceAll("&", "&&", Util::LetterCase::exact);
        question.buttons.push_back(caption.c_str());
    }
    question.buttons.push_back(ButtonText(buttonAddNew));
    question.buttons.push_back(ButtonText(buttonCancel));
    question.safe = question.buttons.size() - 1;
    const std::size_t chosen = ShowMessage(question);
    if (chosen == question.safe) return {};
    return chosen < meant.size() ? meant[chosen] : 0;
}

ListChoices* ChoicesOf(const FormObjTag* object) {
    return object ? dynamic_cast<ListChoices*>(object->choices.get()) : nullptr;
}

}  // namespace

PickListTag ListChoices::GetOffered(const FormValue& value) const {
    EdListRefreshList(list).LogFailure();
    PickListTag offered;
    const auto* number = std::get_if<std::int64_t>(&value);
    const auto each = EdListInstantiateClass(list, 0, featurePlain);
    for (const int recNum : FindOffered(*this, number ? static_cast<int>(*number) : 0)) {
        each->SetRecNum(recNum);
        offered.entries.push_back({recNum, FullName(*each)});
    }
    return offered;
}

std::string ListChoices::GetText(const FormValue& value) const {
    const auto recNum = static_cast<int>(std::get<std::int64_t>(value));
    return FullName(*EdListInstantiateClass(list, recNum, featurePlain));
}

bool ListChoices::Resolve(FormValue& entered) const {
    const auto named = EdListInstantiateClass(list, 0, featurePlain);
    const std::string* typed = std::get_if<std::string>(&entered);
    if (!typed) {
        const std::int64_t number = std::get<std::int64_t>(entered);
        if (number < 0 || number > list->GetFileCount()) return false;
        named->SetRecNum(static_cast<int>(number));
        return number == 0 || (!named->GetDeleted() && named->CompareView(view));
    }
    // Blanks around a name aren't part of it, but for names in older files.
    const std::string name(Util::Trimmed(*typed));
    const auto isFound = [&](const std::string& text) {
        return named->StringToItem(text.c_str(), searchExact, view) && named->CompareView(view);
    };
    if (typed->empty()) {
        entered = 0;
    } else if (isFound(*typed) || (name != *typed && isFound(name))) {
        entered = named->GetRecNum();
    }
    return true;
}

Choices::Outcome ListChoices::Choose(FormObjTag& field, FormValue& value) {
    m_named = 0;
    if (std::holds_alternative<std::string>(value)) {
        // Another user may have added it since the list was last looked at.
        EdListRefreshList(list).LogFailure();
        Resolve(value);
    }
    const std::string* name = std::get_if<std::string>(&value);
    if (!name) {
        m_named = static_cast<int>(std::get<std::int64_t>(value));
        return Outcome::chosen;
    }
    const std::optional<std::int64_t> meant = ChooseMeant(*this, std::string(Util::Trimmed(*name)));
    if (!meant) return Outcome::refused;
    value = *meant != 0 ? *meant : AddElement(field.manager.window, *this, *name);
    return value == FormValue(0) ? Outcome::refused : Outcome::chosen;
}

void ListChoices::Settle(bool isTaken) {
    const auto element = EdListInstantiateClass(list, m_named, featurePlain);
    if (!isTaken || element->IsNotValid() || !element->GetIsHidden()) return;
    OVInfoMsgO(Text(fieldTexts, isInactive, FullName(*element)).c_str());
}

void FOEditChangeView(FormObjTag* object, short view, int) {
    if (ListChoices* choices = ChoicesOf(object)) choices->view = view;
}

void FOEditSetDefaultView(FormObjTag* object, short viewForNew) {
    if (ListChoices* choices = ChoicesOf(object)) choices->viewForNew = viewForNew;
}

void FOEditAddFilter(FormObjTag* object, FOEditFilter* filter) {
    std::unique_ptr<FOEditFilter> owned(filter);
    if (ListChoices* choices = ChoicesOf(object)) choices->filters.push_back(std::move(owned));
}

void FOEditRemoveFilter(FormObjTag* object, short filterClass, int, int) {
    if (ListChoices* choices = ChoicesOf(object)) {
        std::erase_if(choices->filters,
                      [=](const auto& filter) { return filter->GetClass() == filterClass; });
    }
}
