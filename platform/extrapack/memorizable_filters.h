// Filters as a report keeps them: descriptions, from which the filters that do the work are made
// each time they are needed.
#pragma once

#include <memory>
#include <vector>

#include "platform/rollbook/elf_list.h"

class CMemorizableFilter {
  public:
    virtual ~CMemorizableFilter() = default;
    virtual std::unique_ptr<CFilter> CreateFilter() const = 0;
};

class CLongMemorizableFilter final : public CMemorizableFilter {
  public:
    CLongMemorizableFilter(int componentType, short field, long value,
                           int compare = CLongFilter::equal)
        : m_filter(componentType, field, value, compare) {}
    std::unique_ptr<CFilter> CreateFilter() const override {
        return std::make_unique<CLongFilter>(m_filter);
    }

  private:
    CLongFilter m_filter;
};

// The elements of one level, which the field tells.
class CSubLevelMemorizableFilter final : public CMemorizableFilter {
  public:
    CSubLevelMemorizableFilter(int componentType, short field, short level)
        : m_filter(componentType, field, level) {}
    std::unique_ptr<CFilter> CreateFilter() const override {
        return std::make_unique<CShortFilter>(m_filter);
    }

  private:
    CShortFilter m_filter;
};

class CMemorizableFilterBag {
  public:
    explicit CMemorizableFilterBag(CElComponent* fields) : m_fields(fields) {}
    void Add(std::unique_ptr<CMemorizableFilter> filter) { m_filters.push_back(std::move(filter)); }
    std::size_t GetCount() const { return m_filters.size(); }
    CFilterBag CreateFilterBag() const {
        CFilterBag bag(m_fields);
        for (const auto& filter : m_filters) bag.Add(filter->CreateFilter());
        return bag;
    }

  private:
    CElComponent* m_fields;
    std::vector<std::unique_ptr<CMemorizableFilter>> m_filters;
};
