/*
 * Turns a list, its views and a bag of filters into the record numbers that pass. Filling tries a
 * query first and walks the list only if that returns false. Default filters are gathered in a
 * memorizable bag, which then yields the bag that tests records.
 */
#include "platform/rollbook/elf_list.h"

#include <algorithm>

#include "platform/basekit/text.h"
#include "platform/extrapack/memorizable_filters.h"
#include "platform/rollbook/sql_elf_list.h"

// A match must start at position 0: "an" passes "Anna" but not "Hanna", where it is found at 1.
bool CPrefixFilter::Passes(CElComponent& fields, int recNum) const {
    return m_text.empty() || Util::FindString(fields.GetText(GetFieldID(), recNum).c_str(),
                                              m_text.c_str(), 0, Util::LetterCase::ignore) == 0;
}

void FillElfListElements(ElfListType& elements) {
    elements.m_elements.clear();
    if (QueryElfListElements(elements)) return;

    // Clears again so that nothing a failed query added can mix with the walk's results.
    elements.m_elements.clear();
    const auto element = EdListInstantiateClass(elements.m_list, 0, featurePlain);
    if (!element) return;
    const auto shows = [&](short view) { return element->CompareView(view); };
    // The iterator takes a single view, so with several it walks view 0 and each element is
    // compared with the views here.
    const bool hasSeveral = elements.m_views.size() > 1;
    EdListViewIter iter(elements.m_list, hasSeveral ? 0 : elements.GetView(), withHidden,
                        element.get());
    for (bool more = iter.First(); more; more = iter.Next()) {
        if (hasSeveral && std::ranges::none_of(elements.m_views, shows)) continue;
        if (elements.m_bag.Passes(element->GetRecNum())) {
            elements.m_elements.push_back(element->GetRecNum());
        }
    }
}

std::unique_ptr<CMemorizableFilterBag> CreateMemFilterBag(EdListTag* list, short view,
                                                          bool activeOnly) {
    constexpr int ofList = 1;           // the type of component
    constexpr short inactiveField = 1;  // of every list's field dictionary
    CElComponent* fields = ElDictGetComponent(list, view);
    if (!fields) return nullptr;
    auto bag = std::make_unique<CMemorizableFilterBag>(fields);
    if (activeOnly) bag->Add(std::make_unique<CLongMemorizableFilter>(ofList, inactiveField, 0));
    // The list adds its own filters through the raw pointer; ownership stays here.
    list->Send(ELMSG_ADD_REPORT_FILTERS, view, bag.get());
    return bag;
}

CFilterBag GetDefaultFilterBag(short view, EdListTag* list, bool withInactive) {
    const auto filters = CreateMemFilterBag(list, view, !withInactive);
    return filters ? filters->CreateFilterBag() : CFilterBag(nullptr);
}
