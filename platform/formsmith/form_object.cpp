#include "platform/formsmith/form_object.h"

#include <algorithm>

#include "platform/formsmith/form.h"
#include "platform/formsmith/memory_field.h"
#include "platform/formsmith/table.h"

namespace {

constexpr std::size_t longestFullName = 4096;

// With the names of all parents, as people tell elements of the same name apart.
std::string FullName(const CAbstractEdListElement& element) {
    char name[longestFullName] = "";
    return element.IsValid() ? element.GetQualifiedName(name) : "";
}

}  // namespace

FormObjTag::FormObjTag(FormMgrTag& owner) : manager(owner) {}
FormObjTag::~FormObjTag() = default;

const FormObjTag* FormObjTag::GetBefore() const {
    const FormObjTag* before = nullptr;
    for (const auto& each : manager.objects) {
        if (each.get() == this) break;
        before = each.get();
    }
    return before;
}

const FormObjTag* FormObjTag::GetTabs() const {
    const FormObjTag* strip = kind == tab ? GetBefore() : nullptr;
    while (strip && strip->kind == tab) strip = strip->GetBefore();
    return strip && strip->kind == tabs ? strip : nullptr;
}

bool FormObjTag::IsInMemory() const {
    return dynamic_cast<const MemoryField*>(m_field.get()) != nullptr;
}

bool FormObjTag::IsShown() const {
    if (!shown) return false;
    const FormObjTag* holder = manager.holder;
    if (!holder) return true;
    const FormObjTag* strip = holder->GetTabs();
    return (!strip || strip->value == FormValue(holder->id)) && holder->IsShown();
}

bool FormObjTag::IsUsable() const {
    return enabled && IsShown() && (!manager.holder || manager.holder->IsUsable());
}

const std::string& FormObjTag::GetCaption() const {
    const FormObjTag* before = caption.empty() && kind >= text ? GetBefore() : nullptr;
    return before && (before->kind == label || before->kind == checkBox) ? before->caption
                                                                         : caption;
}

std::string FormObjTag::GetText() const {
    if (const std::string* characters = std::get_if<std::string>(&value)) return *characters;
    const std::int64_t number = std::get<std::int64_t>(value);
    if (list) {
        return FullName(*EdListInstantiateClass(list, static_cast<int>(number), featurePlain));
    }
    if (!choices) return std::to_string(number);
    const PickListTag::Entry* chosen = choices->Find(number);
    return chosen ? chosen->text : std::string();
}

PickListTag FormObjTag::GetChoices() const {
    if (!list) return choices ? *choices : PickListTag();
    PickListTag offered;
    const auto each = EdListInstantiateClass(list, 0, featurePlain);
    const auto isOffered = [&] {
        return !each->GetIsHidden() &&
               std::all_of(filters.begin(), filters.end(),
                           [&](const auto& filter) { return filter->Admits(*each); });
    };
    EdListViewIter elements(list, view, withHidden, each.get());
    for (bool more = elements.First(); more; more = elements.Next()) {
        if (value != FormValue(each->GetRecNum()) && !isOffered()) continue;
        offered.entries.push_back({each->GetRecNum(), FullName(*each)});
    }
    return offered;
}

bool FormObjTag::Resolve(FormValue& entered) const {
    const std::string* typed = std::get_if<std::string>(&entered);
    if (choices) {
        const PickListTag::Entry* chosen =
            std::visit([&](const auto& sought) { return choices->Find(sought); }, entered);
        if (!chosen) return false;
        entered = chosen->id;
        return true;
    }
    if (!list) {
        if (typed && kind == text) entered = m_field->Read(*typed);
        return kind == text || entered.index() == value.index();
    }
    const auto named = EdListInstantiateClass(list, 0, featurePlain);
    if (!typed) {
        const std::int64_t number = std::get<std::int64_t>(entered);
        if (number < 0 || number > list->GetFileCount()) return false;
        named->SetRecNum(static_cast<int>(number));
        return number == 0 || (!named->GetDeleted() && named->CompareView(view));
    }
    if (typed->empty()) {
        entered = 0;
    } else if (named->StringToItem(typed->c_str(), searchExact, view) && named->CompareView(view)) {
        entered = named->GetRecNum();
    }
    return true;
}

void FormObjTag::Refresh() {
    if (m_field) value = m_field->Get();
}
