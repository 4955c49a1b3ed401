#include "platform/rollbook/element_dictionary.h"

#include <map>

#include "platform/choicebook/prefs.h"
#include "platform/hostframe/notifications.h"
#include "platform/rollbook/custom_field_tables.h"

namespace {

std::map<int, CElDictionary> dictionaries;

class Follower final : CNotify<CNotifyDataPrefsChanged>,
                       CNotify<CNotifyDataCustFieldChanged>,
                       CNotify<CNotifyDataSystemClosed> {
    void OnNotify(const CNotifyDataPrefsChanged*) override { DeleteCritEntries(); }
    void OnNotify(const CNotifyDataCustFieldChanged*) override { DeleteCritEntries(); }
    void OnNotify(const CNotifyDataSystemClosed*) override {
        DeleteCritEntries();
        for (auto& [id, dictionary] : dictionaries) dictionary.SetEdListCrit({});
    }
    static void DeleteCritEntries() {
        for (auto& [id, dictionary] : dictionaries) dictionary.DeleteCritEntries();
    }
} follower;

}  // namespace

DictEntryTag* CElDictionary::GetDictEntry(int componentType, short field) const {
    CElComponent* component = GetComponent(componentType);
    return component ? component->Find(field) : nullptr;
}

const std::vector<CElDictionary::Field>& CElDictionary::GetCritEntries() {
    if (m_critEntries) return *m_critEntries;
    std::vector<Field>& fields = m_critEntries.emplace();
    for (int type = 1; type <= lastComponentType; ++type) {
        CElComponent* component = GetComponent(type);
        if (!component) continue;
        for (const DictEntryTag& entry : component->GetEntries()) {
            if (ElDictFieldIsUsed(*component, entry, dictInFilters)) {
                fields.push_back({type, entry.field});
            }
        }
    }
    return fields;
}

CElDictionary* GetElDictionary(int dictId) {
    return &dictionaries.try_emplace(dictId, dictId).first->second;
}

bool ElDictFieldIsUsed(CElComponent& component, const DictEntryTag& entry, DictUsage where) {
    if (entry.isNotInUse) return false;
    const bool asks = entry.usage & dictAskComponent ||
                      component.GetComponentType() == CElComponent::customFields;
    return asks ? component.FieldIsUsedRuntime(entry.field, where) : entry.usage & where;
}
