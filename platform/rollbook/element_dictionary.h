// A field dictionary as a whole: the components that describe one kind of element (dictionary.h),
// and what those who read it have chosen.
#pragma once

#include <optional>
#include <vector>

#include "platform/rollbook/criteria.h"
#include "platform/rollbook/dictionary.h"

// Bits of a field's `usage`, and where somebody wants to use it.
enum DictUsage : short {
    dictInColumns = 2,
    dictInFilters = 4,
    dictAskComponent = 64,  // FieldIsUsedRuntime decides
};

class CElDictionary {
  public:
    static constexpr int lastComponentType = 7;

    explicit CElDictionary(int dictId) : m_dictId(dictId) {}

    // Null when there is none.
    CElComponent* GetComponent(int type) const { return ElDictGetComponent(m_dictId, type); }
    DictEntryTag* GetDictEntry(int componentType, short field) const;
    // Registers the component in place of the one of its type, for a company that has other fields.
    // Whoever holds the earlier one can go on using it. False, and nothing changes, when one of its
    // fields is refused.
    bool ReplaceComponent(CElComponent* component);

    // What the list is restricted to by whoever shows it. The list says what the code means.
    const EdListCritTag& GetEdListCrit() const { return m_criterion; }
    void SetEdListCrit(const EdListCritTag& criterion) { m_criterion = criterion; }

    struct Field {
        int componentType;
        short field;

        bool operator==(const Field&) const = default;
    };
    // The fields by which a person can filter. They are kept until DeleteCritEntries, or until the
    // preferences or the custom fields change.
    const std::vector<Field>& GetCritEntries();
    void DeleteCritEntries() { m_critEntries.reset(); }

  private:
    const int m_dictId;
    EdListCritTag m_criterion;
    std::optional<std::vector<Field>> m_critEntries;
};

// Never null. Its criterion ends with the company file.
CElDictionary* GetElDictionary(int dictId);

// Whether the company has a use for the field there.
bool ElDictFieldIsUsed(CElComponent& component, const DictEntryTag& entry, DictUsage where);
