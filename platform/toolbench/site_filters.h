// Filters for the fields and pop-up lists in which people choose a site or a bin. Each serves a
// field (FOEditAddFilter) as well as the bag of a filtered list.
#pragma once

#include <map>
#include <string>

#include "platform/basekit/baltype.h"
#include "platform/formsmith/list_choices.h"
#include "platform/rollbook/elf_list.h"

class ElementFilter : public CFilter, public FOEditFilter {
  public:
    enum Class : short { ofLevel = 40, ofParent = 41, ofSites = 42 };

    explicit ElementFilter(Class filterClass) : CFilter(1, 0), m_class(filterClass) {}
    bool Passes(CElComponent&, int recNum) const final { return AdmitsRecord(recNum); }
    bool Admits(const CAbstractEdListElement& element) const final {
        return AdmitsRecord(element.GetRecNum());
    }
    short GetClass() const final { return m_class; }

  private:
    virtual bool AdmitsRecord(int recNum) const = 0;

    Class m_class;
};

// The elements of one level.
class SubLevelFilter final : public ElementFilter {
  public:
    SubLevelFilter(EdListTag* list, short level)
        : ElementFilter(ofLevel), m_list(list), m_level(level) {}

  private:
    bool AdmitsRecord(int recNum) const override {
        return m_list->GetHeader(recNum)->GetSublevel() == m_level;
    }

    EdListTag* m_list;
    short m_level;
};

// The parts of one element.
class ParentFilter final : public ElementFilter {
  public:
    ParentFilter(EdListTag* list, int parent, bool showsQualifiedName)
        : ElementFilter(ofParent),
          m_list(list),
          m_parent(parent),
          m_showsQualifiedName(showsQualifiedName) {}

    EdListTag* GetEdList() const { return m_list; }
    int GetParentRecNum() const { return m_parent; }
    bool GetShouldShowQualifiedName() const { return m_showsQualifiedName; }

  private:
    bool AdmitsRecord(int recNum) const override {
        return m_list->GetHeader(recNum)->GetParent() == m_parent;
    }

    EdListTag* m_list;
    int m_parent;
    bool m_showsQualifiedName;
};

// All sites but one, or that one alone.
class SiteSelectionFilter final : public ElementFilter {
  public:
    enum Type { without = 0, only = 1 };

    SiteSelectionFilter(int type, int site) : ElementFilter(ofSites), m_type(type), m_site(site) {}

  private:
    bool AdmitsRecord(int recNum) const override { return (recNum == m_site) == (m_type == only); }

    int m_type, m_site;
};

// The bins of a site that hold an item, with how much of it each one has.
class SiteSelectionFilterWithStorage final : public ElementFilter {
  public:
    SiteSelectionFilterWithStorage(int item, int site)
        : ElementFilter(ofSites), m_item(item), m_site(site) {}

    int GetItemId() const { return m_item; }
    int GetSiteId() const { return m_site; }
    // The serial or lot number of the line that the bin is chosen for.
    const std::string& GetSn() const { return m_number; }
    void SetSn(const std::string& number) { m_number = number; }

    void AddRecNumToList(const std::map<int, BalType>& quantities) {
        for (const auto& [bin, quantity] : quantities) m_quantities[bin] = quantity;
    }
    // Zero for a bin that isn't among them.
    BalType GetQnty(int bin) const {
        const auto found = m_quantities.find(bin);
        return found != m_quantities.end() ? found->second : QntyCreate(BalType::positive, 0, 0);
    }

  private:
    bool AdmitsRecord(int recNum) const override { return m_quantities.contains(recNum); }

    int m_item, m_site;
    std::string m_number;
    std::map<int, BalType> m_quantities;
};
