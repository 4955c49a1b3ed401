// Lists that show only some elements: those that pass the filters of a bag, or those that were
// found in another way. Filters ask for fields of the list's dictionary.
#pragma once

#include <memory>
#include <utility>
#include <vector>

#include "platform/rollbook/dictionary.h"
#include "platform/rollbook/element.h"
#include "platform/rollbook/list_search.h"

class CFilter {
  public:
    CFilter(int componentType, short field) : m_componentType(componentType), m_field(field) {}
    virtual ~CFilter() = default;
    virtual bool Passes(CElComponent& fields, int recNum) const = 0;
    // By which a bag finds it.
    virtual short GetClass() const { return 0; }

    int GetComponentType() const { return m_componentType; }
    short GetFieldID() const { return m_field; }

  private:
    int m_componentType;
    short m_field;
};

// A whole number that the field must have.
class CShortFilter final : public CFilter {
  public:
    CShortFilter(int componentType, short field, short value)
        : CFilter(componentType, field), m_value(value) {}
    bool Passes(CElComponent& fields, int recNum) const override {
        return fields.GetNumber(GetFieldID(), recNum) == m_value;
    }

    short GetShortData() const { return m_value; }

  private:
    short m_value;
};

// The same for larger numbers, or a number that the field must not have.
class CLongFilter final : public CFilter {
  public:
    enum CompareOperator : int { equal = 0, unequal = 6 };

    CLongFilter(int componentType, short field, long value, int compare = equal)
        : CFilter(componentType, field), m_value(value), m_compare(compare) {}
    bool Passes(CElComponent& fields, int recNum) const override {
        return (fields.GetNumber(GetFieldID(), recNum) == m_value) != (m_compare == unequal);
    }

    long GetLongData() const { return m_value; }
    int GetCompareOperator() const { return m_compare; }

  private:
    long m_value;
    int m_compare;
};

// What a person has typed so far: the field's text must begin with it, in capital or small letters.
class CPrefixFilter final : public CFilter {
  public:
    CPrefixFilter(int componentType, short field, std::string text)
        : CFilter(componentType, field), m_text(std::move(text)) {}
    bool Passes(CElComponent& fields, int recNum) const override;

    const std::string& GetText() const { return m_text; }

  private:
    std::string m_text;
};

// Lets pass what one of its filters does.
class CORFilter final : public CFilter {
  public:
    CORFilter(int componentType, short field, int dictionary) : CFilter(componentType, field) {}
    void Add(std::unique_ptr<CFilter> filter) { m_filters.push_back(std::move(filter)); }
    bool Passes(CElComponent& fields, int recNum) const override {
        for (const auto& filter : m_filters) {
            if (filter->Passes(fields, recNum)) return true;
        }
        return false;
    }

  private:
    std::vector<std::unique_ptr<CFilter>> m_filters;
};

// What passes all of its filters.
class CFilterBag {
  public:
    // `fields` is null for a list without a dictionary: nothing passes then.
    explicit CFilterBag(CElComponent* fields) : m_fields(fields) {}
    void Add(std::unique_ptr<CFilter> filter) { m_filters.push_back(std::move(filter)); }
    bool Passes(int recNum) const {
        for (const auto& filter : m_filters) {
            if (!m_fields || !filter->Passes(*m_fields, recNum)) return false;
        }
        return m_fields != nullptr;
    }
    const auto& GetFilters() const { return m_filters; }
    // The first filter of the class, or null.
    const CFilter* Find(short filterClass) const {
        for (const auto& filter : m_filters) {
            if (filter->GetClass() == filterClass) return filter.get();
        }
        return nullptr;
    }

  private:
    CElComponent* m_fields;
    std::vector<std::unique_ptr<CFilter>> m_filters;
};

class ElfListType {
  public:
    ElfListType(EdListTag* list, short view, CFilterBag bag)
        : m_list(list), m_views{view}, m_bag(std::move(bag)) {}
    // Of what any of the views shows.
    ElfListType(EdListTag* list, std::vector<short> views, CFilterBag bag)
        : m_list(list), m_views(std::move(views)), m_bag(std::move(bag)) {}
    explicit ElfListType(std::vector<int> elements)
        : m_elements(std::move(elements)), m_bag(nullptr) {}

    // Null for elements that were found in another way.
    EdListTag* GetList() const { return m_list; }
    const std::vector<short>& GetViews() const { return m_views; }
    short GetView() const { return m_views.empty() ? 0 : m_views.front(); }
    const CFilterBag& GetFilterBag() const { return m_bag; }
    const CFilter* GetFilterFromFilterBag(short filterClass) const {
        return m_bag.Find(filterClass);
    }

    // The record numbers, in the list's order when they were filtered.
    std::vector<int> m_elements;
    friend void FillElfListElements(ElfListType& elements);

  private:
    EdListTag* m_list = nullptr;
    std::vector<short> m_views;
    CFilterBag m_bag;
};

// By a query where the list has one for it (sql_elf_list.h), and else by walking the list.
void FillElfListElements(ElfListType& elements);

// The filters with which reports and choices show a view of the list: the list's own, and one
// against inactive elements. Null for a list without a dictionary.
std::unique_ptr<CMemorizableFilterBag> CreateMemFilterBag(EdListTag* list, short view,
                                                          bool activeOnly);
// The same, ready for work. Nothing passes it in a list without a dictionary.
CFilterBag GetDefaultFilterBag(short view, EdListTag* list, bool withInactive);

// Walks a filled list from either end and binds `element` to one record after the other. Elements
// that were deleted since the list was filled are skipped.
class ElfListIter {
  public:
    // The list must outlive the walk.
    ElfListIter(const ElfListType* elements, CAbstractEdListElement* element)
        : m_elements(elements->m_elements), m_element(element) {}

    bool First() {
        m_next = 0;
        return Next();
    }
    bool Next() {
        while (m_next < m_elements.size() && IsDeleted(m_elements[m_next])) ++m_next;
        if (m_next == m_elements.size()) return false;
        m_element->SetRecNum(m_elements[m_next++]);
        return true;
    }

    // The walk back starts behind the last element.
    void InitLast() { m_next = m_elements.size(); }
    bool HasPrev() {
        while (m_next > 0 && IsDeleted(m_elements[m_next - 1])) --m_next;
        return m_next > 0;
    }
    Util::Status Prev() {
        if (!HasPrev()) return Util::Status(Result::fail, "This is the first element.");
        m_element->SetRecNum(m_elements[--m_next]);
        return {};
    }

  private:
    bool IsDeleted(int recNum) const {
        return m_element->GetList()->GetHeader(recNum)->GetDeleted();
    }

    const std::vector<int>& m_elements;
    CAbstractEdListElement* m_element;
    std::size_t m_next = 0;
};
