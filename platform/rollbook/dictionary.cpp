#include "platform/rollbook/dictionary.h"

#include <algorithm>
#include <bit>
#include <cstring>
#include <ctime>
#include <memory>

#include "platform/basekit/resource_manager.h"
#include "platform/filewarden/company_file.h"
#include "platform/rollbook/element.h"
#include "platform/rollbook/list_search.h"
#include "platform/rollbook/row_text.h"
#include "platform/toolbench/dates.h"
#include "platform/toolbench/exchange_rate.h"

namespace {

const DBMgr::TableDefinition storedComponents(
    "CREATE TABLE IF NOT EXISTS dictionary_components (dictionary INTEGER, type INTEGER,"
    " number INTEGER, PRIMARY KEY (dictionary, type, number))");

std::vector<std::unique_ptr<CElComponent>>& Components() {
    static std::vector<std::unique_ptr<CElComponent>> components;
    return components;
}

std::string TimeText(std::int32_t stamp) {
    if (stamp <= 0) return {};
    const std::time_t time = stamp;
    std::tm local{};
    char text[32];
    localtime_r(&time, &local);
    return {text, std::strftime(text, sizeof text, "%m/%d/%Y %H:%M", &local)};
}

}  // namespace

CElComponent::CElComponent(int dictId, int componentType, int, HINSTANCE labels, EdListTag* list,
                           unsigned short)
    : m_list(list), m_dictId(dictId), m_componentType(componentType), m_labels(labels) {}

const DictEntryTag* CElComponent::Find(short field) const {
    const auto found = std::find_if(m_entries.begin(), m_entries.end(),
                                    [=](const auto& entry) { return entry.field == field; });
    return found == m_entries.end() ? nullptr : &*found;
}

short CElComponent::GetPickList(short field) {
    const DictEntryTag* entry = Find(field);
    return entry ? entry->pickList : 0;
}

bool CElComponent::GetString(short field, long flags, int format, const void*, int recNum,
                             Util::TString& text) {
    return GetString(field, flags, format, recNum, text);
}

bool CElComponent::GetString(short field, long, int, int recNum, Util::TString& text) {
    text.Release();
    const DictEntryTag* entry = Find(field);
    if (!entry) return false;
    if (entry->source == dictItself) {
        // In a list with levels it is the element that this one is part of.
        const auto element = EdListInstantiateClass(m_list, recNum, featurePlain);
        if (!element) return false;
        const CAbstractEdListElement* named =
            element->GetMaxSubLevel() > 0 ? element->UseAbstractParent() : element.get();
        if (named) text = named->GetName();
        return true;
    }
    if (entry->type == dictText) return FindText(*entry, recNum, text);
    if (entry->source != dictRowAndRecord) return false;
    const int number = GetNumber(field, recNum);
    if (entry->type == dictLong && entry->row < static_cast<short>(sizeof(EdListItemHdrTag))) {
        text = TimeText(number).c_str();
        return true;
    }
    if (entry->type == dictDate) {
        text = DateToString(std::bit_cast<DateType32>(number)).c_str();
        return true;
    }
    if (entry->type == dictRate) {
        text = RateToString(std::bit_cast<float>(number)).c_str();
        return true;
    }
    if (entry->type == dictElement) {
        const CElComponent* named = ElDictGetComponent(entry->dictionary, 1);
        if (!named) return false;
        text = EdListInstantiateClass(named->m_list, number, featurePlain)->GetName();
        return true;
    }
    if (entry->pickList == 0) {
        text = std::to_string(number).c_str();
        return true;
    }
    for (const HINSTANCE module : {m_labels, m_list->m_help.module}) {
        if (Util::GetResourceManager()
                .LoadPickListText(module, entry->pickList, number, text)
                .Succeeded()) {
            return true;
        }
    }
    return false;
}

bool CElComponent::FindText(const DictEntryTag& entry, int recNum, Util::TString& text) const {
    const unsigned char* row = m_list->GetRow(recNum) + entry.row;
    if (entry.source == dictRowAndRecord) {
        text = reinterpret_cast<const char*>(row);
        return true;
    }
    if (entry.source == dictRowText) {
        text = ElGetVariableCacheRef(*reinterpret_cast<char* const*>(row));
        return true;
    }
    if (entry.source != dictRecordOnly) return false;
    const auto element = EdListInstantiateClass(m_list, recNum, featurePlain);
    const void* record = element ? element->GetDiskDataPtr() : nullptr;
    if (record) text = static_cast<const char*>(record) + entry.record;
    return record != nullptr;
}

int CElComponent::GetNumber(short field, int recNum) const {
    const DictEntryTag* entry = Find(field);
    if (!entry || entry->source != dictRowAndRecord || entry->type == dictText) return 0;
    const unsigned char* place = m_list->GetRow(recNum) + entry->row;
    std::uint32_t number = 0;
    if (entry->type != dictBit) {
        std::memcpy(&number, place, std::min<std::size_t>(entry->width, sizeof number));
        return static_cast<int>(number);
    }
    std::memcpy(&number, place, sizeof number);
    return static_cast<int>((number & entry->rowMask) >> std::countr_zero(entry->rowMask));
}

bool CElComponent::InitEntry(short field, DictDataTypeType type, DictDataSourceType source,
                             short row, std::uint64_t record, short width,
                             DictDataPresentType presentation, short dictionary, short pickList,
                             short component, short usage, const char* label, const char*) {
    if (Find(field)) return false;
    m_entries.push_back({field, type, source, row, record, width, presentation, 0, dictionary,
                         pickList, component, usage, label});
    return true;
}

bool CElComponent::InitBitFieldEntry(short field, DictDataTypeType type, DictDataSourceType source,
                                     short row, std::uint64_t record, short, short recordWidth,
                                     DictDataPresentType presentation, std::uint32_t rowMask,
                                     std::uint32_t, short dictionary, short pickList,
                                     short component, short usage, const char* label,
                                     const char* secondLabel) {
    if (!InitEntry(field, type, source, row, record, recordWidth, presentation, dictionary,
                   pickList, component, usage, label, secondLabel)) {
        return false;
    }
    m_entries.back().rowMask = rowMask;
    return true;
}

bool ComponentIsRegistered(int dictId, int componentType) {
    return ElDictGetComponent(dictId, componentType) != nullptr;
}

bool ElDictRegisterComponent(CElComponent* component) {
    std::unique_ptr<CElComponent> owned(component);
    if (!owned || !owned->InitEntries()) return false;
    Components().push_back(std::move(owned));
    return true;
}

CElComponent* ElDictGetComponent(int dictId, int componentType) {
    for (const auto& component : Components()) {
        if (component->GetDictId() == dictId && component->GetComponentType() == componentType) {
            return component.get();
        }
    }
    return nullptr;
}

CElComponent* ElDictGetComponent(const EdListTag* list) {
    for (const auto& component : Components()) {
        if (component->GetList() == list) return component.get();
    }
    return nullptr;
}

void ElDictRemoveComponentFromDisk(int dictId, int componentType, int number) {
    IDBManager* file = DBMgr::DBManager::GetActiveFileMgr();
    if (!file) return;
    DBMgr::Statement remove = file->GetDatabase().Prepare(
        "DELETE FROM dictionary_components WHERE dictionary = ? AND type = ? AND number = ?");
    remove.Bind(1, std::int64_t{dictId});
    remove.Bind(2, std::int64_t{componentType});
    remove.Bind(3, std::int64_t{number});
    remove.Run().LogFailure();
}
