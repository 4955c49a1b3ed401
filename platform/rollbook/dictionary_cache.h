// What a reader of a field dictionary keeps of a record, see GetDictionaryCacheForElement.
#pragma once

#include <utility>

#include "platform/rollbook/dictionary.h"

namespace DictionaryCache {

// Readers derive from it, and hang a pointer to this part into the record's place.
class ManageCache {
  public:
    virtual ~ManageCache() = default;

    // The place may be null, or empty.
    static void DeleteCache(void** place) {
        if (place) delete static_cast<ManageCache*>(std::exchange(*place, nullptr));
    }
    // Of all records of a list, which may be null. Its custom fields know the places.
    static void DeleteCaches(EdListTag* list) {
        CElComponent* fields = list && list->GetCache() ? ElDictGetComponent(list) : nullptr;
        if (fields) fields = ElDictGetComponent(fields->GetDictId(), CElComponent::customFields);
        for (int recNum = 0; fields && recNum <= list->GetFileCount(); ++recNum) {
            DeleteCache(fields->GetDictionaryCacheForElement(recNum, nullptr));
        }
    }
};

}  // namespace DictionaryCache
