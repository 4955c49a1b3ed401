/*
 * Holds the registered components of the program in one vector and answers what their declared
 * fields are called, how wide they are and which texts their values have. A component is owned
 * from the moment it is handed over, declares its fields, and joins the vector only when none was
 * refused. Searches walk the vector from the front, so its order decides which of two equal
 * components is found. Labels and pick lists are read from the resource modules when somebody
 * asks, not when a field is declared.
 */
#include "platform/rollbook/dictionary.h"

#include <algorithm>

#include "platform/basekit/baltype.h"
#include "platform/basekit/ops.h"
#include "platform/basekit/resources.h"
#include "platform/basekit/tstring.h"
#include "platform/filewarden/company_file.h"
#include "platform/formsmith/pick_list.h"
#include "platform/rollbook/element_dictionary.h"

namespace {

const DBMgr::TableDefinition storedComponents(
    "CREATE TABLE IF NOT EXISTS dictionary_components (dictionary INTEGER, type INTEGER,"
    " number INTEGER, PRIMARY KEY (dictionary, type, number))");

std::vector<std::unique_ptr<CElComponent>>& Components() {
    static std::vector<std::unique_ptr<CElComponent>> components;
    return components;
}

// Gives the width of an entry that was declared without one. The default also covers a text, so a
// text field that is to hold more than 4 characters must state its width.
short SizeOf(DictDataTypeType type) {
    switch (type) {
        case dictByte:
        case dictBit:
            return 1;
        case dictShort:
            return 2;
        case dictAmount:
            return sizeof(BalType);
        default:
            return 4;
    }
}

DictDataPresentType UsualPresentation(DictDataTypeType type) {
    if (type == dictBit) return presentMark;
    return type == dictElement || type == dictCurrency ? presentElement : presentAsItIs;
}

}  // namespace

CElComponent::CElComponent(int dictId, int componentType, int number, HINSTANCE labels,
                           EdListTag* list, unsigned short)
    : m_list(list),
      m_dictId(dictId),
      m_componentType(componentType),
      m_number(static_cast<short>(number)),
      m_labels(labels) {}

// Tries index field - 1 first, so field 5 of a table numbered from 1 is found at index 4 without a
// search; tables with gaps fall through to the search. The pointer leads into m_entries, and
// declaring another field may move them.
const DictEntryTag* CElComponent::Find(short field) const {
    // Components with many fields number them in order.
    if (field >= 1 && field <= std::ssize(m_entries) && m_entries[field - 1].field == field) {
        return &m_entries[field - 1];
    }
    const auto found = std::find_if(m_entries.begin(), m_entries.end(),
                                    [=](const auto& entry) { return entry.field == field; });
    return found == m_entries.end() ? nullptr : &*found;
}

HINSTANCE CElComponent::FindPickList(short id) const {
    // The component's own module goes before the list's, so a pick list with the same id in both
    // comes from the component.
    for (const HINSTANCE module : {m_labels, m_list->m_help.module}) {
        if (module && module->Find("picklist", id)) return module;
    }
    return nullptr;
}

std::unique_ptr<PickListTag> CElComponent::GetPickList(short field) {
    const DictEntryTag* entry = Find(field);
    const HINSTANCE module = entry ? FindPickList(entry->pickList) : nullptr;
    return module ? PickListLoadResource(module, entry->pickList) : nullptr;
}

std::string CElComponent::ReadLabel(const DictLabel& label) const {
    // Entry 0 means that the label is a literal text and not a string of a module.
    return label.entry ? Util::TString(m_labels, label.list, label.entry).c_str() : label.text;
}

std::string CElComponent::GetLabel(short field) const {
    const DictEntryTag* entry = Find(field);
    if (!entry) return {};
    if (!entry->fieldName.empty()) return entry->fieldName;
    if (!entry->completeLabel) return ReadLabel(entry->label);
    char label[50] = "";
    // The array starts out all zero and takes at most 49 characters, so completeLabel gets a
    // terminated text however long the label is.
    ReadLabel(entry->label).copy(label, sizeof label - 1);
    entry->completeLabel(label, sizeof label);
    return label;
}

std::string CElComponent::GetSecondLabel(short field) const {
    const DictEntryTag* entry = Find(field);
    return entry ? ReadLabel(entry->secondLabel) : "";
}

bool CElComponent::FieldShouldBeCached(short field) {
    DictEntryTag* entry = Find(field);
    if (entry) entry->isCached = true;
    return entry != nullptr;
}

void** CElComponent::GetCacheAtEndOfRow(int recNum, long* modTime) const {
    const EdListItemHdrTag* header =
        m_list->GetCache() ? EdListGetElementHeader(m_list, recNum) : nullptr;
    if (!header) return nullptr;
    if (modTime) *modTime = header->GetModTimeStamp();
    // The pointer takes the last bytes of the row: in a row of 64 bytes with pointers of 8, it
    // lies at offset 56.
    return reinterpret_cast<void**>(m_list->GetRow(recNum) + m_list->m_rowSize) - 1;
}

bool CElComponent::Declare(std::initializer_list<DictEntryTag> entries) {
    // Stops at the first refused entry. Those before it stay declared, which doesn't matter when
    // registration then discards the component.
    return std::all_of(entries.begin(), entries.end(), [&](const DictEntryTag& entry) {
        return entry.type == dictBit ? InitBitFieldEntry(entry) : InitEntry(entry);
    });
}

bool CElComponent::InitEntry(DictEntryTag entry) {
    if (!Util::Ops::Verify(!Find(entry.field), "Each field has a number of its own.")) return false;
    if (entry.width == 0) entry.width = SizeOf(entry.type);
    if (entry.presentation == presentUsual) entry.presentation = UsualPresentation(entry.type);
    m_entries.push_back(entry);
    return true;
}

bool CElComponent::InitBitFieldEntry(const DictEntryTag& entry) {
    // AsNumber shifts by the position of the mask's lowest bit, and a mask of 0 has none.
    return entry.at.rowMask != 0 && InitEntry(entry);
}

bool ComponentIsRegistered(int dictId, int componentType) {
    return ElDictGetComponent(dictId, componentType) != nullptr;
}

bool ElDictRegisterComponent(CElComponent* component) {
    // Owned before the first check, so a refusal on any path below frees the component.
    std::unique_ptr<CElComponent> owned(component);
    if (!owned || !owned->InitEntries()) return false;
    // For custom fields, the component's number says how many slots there are.
    if (owned->GetComponentType() == CElComponent::customFields &&
        !owned->InitCustomFieldsComponent(owned->GetNumberInFiles())) {
        return false;
    }
    Components().push_back(std::move(owned));
    return true;
}

bool CElDictionary::ReplaceComponent(CElComponent* component) {
    const CElComponent* earlier = GetComponent(component->GetComponentType());
    if (!ElDictRegisterComponent(component)) return false;
    // Searches take the first that fits.
    auto& all = Components();
    // The new component is at the back now. Swapping puts it where the earlier one was; that one
    // moves to the back and stays alive, so pointers to it still hold. Without an earlier one,
    // nothing is found and nothing is swapped.
    const auto place = std::ranges::find(all, earlier, &std::unique_ptr<CElComponent>::get);
    if (place != all.end()) std::swap(*place, all.back());
    DeleteCritEntries();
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

CElComponent* ElDictGetComponent(const EdListTag* list, short view) {
    CElComponent* first = nullptr;
    for (const auto& component : Components()) {
        if (component->GetList() != list) continue;
        if (component->GetComponentType() == CElComponent::customFields) continue;
        // A component made for the asked view wins at once; otherwise the list's first one serves.
        // View 0 asks for no view in particular.
        if (view != 0 && component->GetView() == view) return component.get();
        if (!first) first = component.get();
    }
    return first;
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
