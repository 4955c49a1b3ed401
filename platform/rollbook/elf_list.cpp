#include "platform/rollbook/elf_list.h"

#include "platform/extrapack/memorizable_filters.h"

void FillElfListElements(ElfListType& elements) {
    const std::unique_ptr<SQLElfList> query(ListData::Pointer<SQLElfList>(
        elements.m_list->Send(ELMSG_NEW_SQL_ELF_LIST, elements.m_view, &elements)));
    elements.m_elements.clear();
    if (query && query->PopulateRowsForDropDown()) return;

    // The query may have failed half-way.
    elements.m_elements.clear();
    const auto element = EdListInstantiateClass(elements.m_list, 0, featurePlain);
    if (!element) return;
    EdListViewIter iter(elements.m_list, elements.m_view, withHidden, element.get());
    for (bool more = iter.First(); more; more = iter.Next()) {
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
    list->Send(ELMSG_ADD_REPORT_FILTERS, view, bag.get());
    return bag;
}

CFilterBag GetDefaultFilterBag(short view, EdListTag* list, bool withInactive) {
    const auto filters = CreateMemFilterBag(list, view, !withInactive);
    return filters ? filters->CreateFilterBag() : CFilterBag(nullptr);
}
