/*
 * Reads and writes single fields of a list element, guided by a FieldPlace that tells where the
 * value lies in the record and, for some fields, in the list's row. Reading prefers the loaded
 * record and falls back to the row. Writing asks for permission and the verdict first, keeps the
 * unchanged record, stores into record and row, marks both element and record as changed, and
 * tells the listeners last. Listeners and the elements that getters answer are kept in Companions,
 * which are made on first use.
 */
#include "frame/field_element.h"

#include <algorithm>
#include <cstring>
#include <map>
#include <string_view>
#include <utility>

#include "platform/hostframe/modes.h"
#include "platform/rollbook/list.h"
#include "platform/rollbook/list_locks.h"
#include "platform/rollbook/long_texts.h"
#include "platform/toolbench/record_layout.h"

namespace {

// The bits in a row's header are the lowest of a number, or a single one for any number but 0.
void StoreInHeader(EdListItemHdrTag& header, std::uint32_t bits, const FieldPlace& place,
                   const void* value) {
    std::uint32_t number = 0;
    std::memcpy(&number, value, std::min<std::size_t>(place.size, sizeof number));
    // With bits 0x0F, flags 0x35 and value 9 the flags become 0x39: the other bits stay. With bits
    // 0x40 the value 5 just sets that bit.
    const std::uint32_t set = bits & 1 ? number & bits : number ? bits : 0;
    header.flags = (header.flags & ~bits) | set;
}

void LoadFromHeader(const EdListItemHdrTag& header, std::uint32_t bits, const FieldPlace& place,
                    void* value) {
    // A single bit comes back as 0 or 1, so a 5 stored that way reads as 1 from the row but as 5
    // from the record. Such a field should hold no more than yes or no.
    const std::uint32_t number = bits & 1 ? header.flags & bits : (header.flags & bits) != 0;
    std::memcpy(value, &number, std::min<std::size_t>(place.size, sizeof number));
}

void StoreInRecord(unsigned char* record, const FieldPlace& place, const void* value) {
    void* member = record + place.offset;
    if (place.embedded) {
        place.embedded(member).SetRecNum(*static_cast<const std::int32_t*>(value));
    } else if (place.isText) {
        StoreText(static_cast<char*>(member), place.size, static_cast<const char*>(value));
    } else {
        std::memcpy(member, value, place.size);
    }
}

// As its column is called: "print as" for print_as.
std::string NameField(const DataListInfo& layout, const FieldPlace& place) {
    for (const OVDataDict& field : layout) {
        if (!field.column || field.offset != place.offset) continue;
        std::string words = field.column + (field.number ? ' ' + std::to_string(field.number) : "");
        std::ranges::replace(words, '_', ' ');
        return words;
    }
    return {};
}

void StoreInRow(unsigned char* row, const FieldPlace& place, const void* value) {
    const RowPlace& kept = place.row;
    // A place with its own store function goes first, then header bits; only what is left has a
    // plain offset in the row.
    if (kept.store) return kept.store(row, value);
    if (kept.headerBits) {
        return StoreInHeader(*reinterpret_cast<EdListItemHdrTag*>(row), kept.headerBits, place,
                             value);
    }
    void* member = row + kept.offset;
    if (kept.isRowText) {
        ElCopyStrToVariableCacheBuf(*static_cast<char**>(member), static_cast<const char*>(value),
                                    place.size);
    } else if (place.isText) {
        StoreText(static_cast<char*>(member), place.size, static_cast<const char*>(value));
    } else {
        std::memcpy(member, value, place.size);
    }
}

}  // namespace

void StoreText(char* place, std::size_t width, const char* text) {
    // One byte is kept for the closing zero, so width must be at least 1. With width 8, "Harbor
    // Bakery" is cut to its first seven characters.
    const std::size_t length = strnlen(text, width - 1);
    // The text may lie in this very field, so it is moved before the rest is cleared. The zeros
    // leave nothing of a longer old text behind.
    std::memmove(place, text, length);
    std::memset(place + length, 0, width - length);
}

FieldPlace FieldPlace::GetEntry(long index, std::int32_t count, bool ofTexts) const {
    FieldPlace entry = *this;
    entry.isText = ofTexts;
    entry.size /= count;
    entry.row.size /= count;
    // An array of 40 bytes with 10 entries has 4 for each, so entry 3 begins 12 bytes in. An index
    // out of range gets a place that is neither in record nor row: reading finds nothing there,
    // and Judge refuses writing.
    if (index < 0 || index >= count) {
        entry.offset = outside;
        entry.row = {};
        return entry;
    }
    entry.offset += static_cast<std::int32_t>(index) * entry.size;
    if (row.Exists()) entry.row.offset += static_cast<std::int32_t>(index) * entry.row.size;
    return entry;
}

// Most elements live briefly and never need any of these.
struct FieldElement::Companions {
    // By offset and size: an array begins where its first entry does.
    std::map<std::pair<std::int32_t, std::int32_t>, CSimpleAdvisorSite> listeners;
    // The key only views the name, so its characters have to outlive the companions.
    std::map<std::pair<std::string_view, long>, CSimpleAdvisorSite> listenersOfUnstored;
    // What getters answer for record numbers, by offset.
    std::map<std::int32_t, std::unique_ptr<CAbstractEdListElement>> named;
};

const FieldElement::Also FieldElement::nothingElse;

FieldElement::FieldElement(EdListTag* list, int recNum, EDLConfirm* confirm, FeatureType feature)
    : CAbstractEdListElement(list, recNum, confirm, feature) {}
FieldElement::FieldElement(EdListTag* list, FeatureType feature)
    : CAbstractEdListElement(list, feature) {}
// Companions aren't copied: those who listen to the other element don't hear of this one.
FieldElement::FieldElement(const FieldElement& other) : CAbstractEdListElement(other) {}
// Defined here because Companions is complete only in this file.
FieldElement::~FieldElement() = default;

FieldElement& FieldElement::operator=(const FieldElement& other) {
    CAbstractEdListElement::operator=(other);
    return *this;
}

void FieldElement::Cleanup() { m_companions.reset(); }

FieldElement::Companions& FieldElement::GetCompanions() const {
    if (!m_companions) m_companions = std::make_unique<Companions>();
    return *m_companions;
}

CSimpleAdvisorSite* FieldElement::GetListeners(const FieldPlace& place) {
    if (place.manners & FieldPlace::tellsOfName) return GetNameNotificationList();
    if (place.manners & FieldPlace::tellsOfHidden) return GetIsHiddenNotificationList();
    // Asking creates the site. A map doesn't move its entries, so the pointer holds until Cleanup.
    return &GetCompanions().listeners[{place.offset, place.size}];
}

CSimpleAdvisorSite* FieldElement::GetListeners(UnstoredPlace place) {
    return &GetCompanions().listenersOfUnstored[{place.name, place.index}];
}

// The field in the record, or null when the row has to answer or nobody can.
unsigned char* FieldElement::LoadFor(const FieldPlace& place) const {
    if (place.offset == FieldPlace::outside) return nullptr;
    if (place.manners & FieldPlace::internal) InternalDataRefresh();
    // A field that is also in the row can do without the record, so the record is read only if
    // necessary. Any other field needs it read.
    place.row.Exists() ? ReadFromDiskIfNecessary() : ReadFromDisk();
    ELRefCountedData* data = GetRefDataPtr();
    return data ? static_cast<unsigned char*>(data->GetDataPtr()) + place.offset : nullptr;
}

const char* FieldElement::ReadText(const FieldPlace& place) const {
    if (const void* member = LoadFor(place)) return static_cast<const char*>(member);
    if (!place.row.Exists()) return emptyRowText;
    const void* kept = GetList()->GetRow(GetRecNum()) + place.row.offset;
    return place.row.isRowText ? ElGetVariableCacheRef(*static_cast<const char* const*>(kept))
                               : static_cast<const char*>(kept);
}

void FieldElement::ReadValue(const FieldPlace& place, void* value) const {
    if (void* member = LoadFor(place)) {
        if (place.embedded) {
            *static_cast<std::int32_t*>(value) = place.embedded(member).GetRecNum();
        } else {
            std::memcpy(value, member, place.size);
        }
        return;
    }
    const RowPlace& kept = place.row;
    // The value is left as it was, so callers should set it beforehand, as ReadElement does with
    // 0.
    if (!kept.Exists()) return;
    const unsigned char* row = GetList()->GetRow(GetRecNum());
    if (kept.load) {
        kept.load(row, value);
    } else if (kept.headerBits) {
        LoadFromHeader(*reinterpret_cast<const EdListItemHdrTag*>(row), kept.headerBits, place,
                       value);
    } else {
        std::memcpy(value, row + kept.offset, place.size);
    }
}

const CAbstractEdListElement& FieldElement::ReadElement(const FieldPlace& place,
                                                        NewElement make) const {
    if (place.embedded) {
        if (void* member = LoadFor(place)) {
            CAbstractEdListElement& named = place.embedded(member);
            named.MaybeChangeFeatureType(*this);
            return named;
        }
    }
    std::int32_t recNum = 0;
    ReadValue(place, &recNum);
    // One element for each offset is made once and then pointed at the current record number. A
    // reference from an earlier call therefore changes with the next one.
    std::unique_ptr<CAbstractEdListElement>& named = GetCompanions().named[place.offset];
    if (!named) named.reset(make(recNum, FeatureOfOwned(GetFeatureType())));
    named->SetRecNum(recNum);
    return *named;
}

bool FieldElement::MayChange() const {
    const bool isOfOpenFile = LeaveClosedFile();
    if (isOfOpenFile && !IsServerMode(false)) {
        ReadForSetter();
        return true;
    }
    // Nobody can have overtaken a record that is in no file.
    const bool sharesData = IsNotNew() && !IsExclusiveMode() && !IsInMemoryMode() && !HasDiskData();
    // In multi-user mode a stored element without disk data is refused even with the write lock. A
    // new one, or one in exclusive or in-memory mode, needs the lock alone.
    const bool mayChange = isOfOpenFile && CheckForWriteLock() && !(sharesData && MultiUserMode());
    if (!mayChange) ForgetRefusedLockOfOthers(*this);
    return mayChange;
}

ResultCode FieldElement::Judge(const FieldPlace& place, ResultCode verdict) {
    const bool isOutside = place.offset == FieldPlace::outside;
    // A verdict that has already failed is kept, as it tells more than the bad index.
    return isOutside && !Result::Failed(verdict) ? Result::invalidArgument : verdict;
}

void FieldElement::Mark(void* record, FieldsDirtyState kind, DataDirtyState data) {
    MarkRecord(record, kind);
    SetDirty(kind, data);
}

ResultCode FieldElement::WriteValue(const FieldPlace& place, const void* value, CBFunctor0 sender,
                                    ResultCode verdict, const Also& also) {
    const bool isInternal = place.manners & FieldPlace::internal;
    // A missing lock is answered before a refused value. Internal and unlocked fields don't ask
    // for it.
    if (!isInternal && !(place.manners & FieldPlace::unlocked) && !MayChange()) {
        return ListResult::noWriteLock;
    }
    verdict = Judge(place, verdict);
    if (verdict == ListResult::textTooLong)
        LongText::GetLast() = {this, NameField(*GetList()->m_info, place)};
    if (Result::Failed(verdict)) return verdict;

    if (isInternal) {
        InternalDataRefresh();
        KeepUnchangedInternalFields();
    } else {
        // This has to come before the store, or what is kept would already have the new value.
        KeepUnchangedRecord();
    }
    auto* record = static_cast<unsigned char*>(WritableRecord());
    if (!record) return ListResult::fail;
    StoreInRecord(record, place, value);
    if (place.row.Exists() && SyncMemory()) {
        StoreInRow(GetRowToChange(), place, value);
    }
    if (!(place.manners & FieldPlace::unmarked)) {
        Mark(record, isInternal ? internalFieldsDirty : userFieldsDirty,
             place.row.Exists() && !isInternal ? rowDataDirty : recordDataDirty);
    }
    // Runs before the listeners are told, so they find its effects in place.
    if (also) also();

    constexpr int ofEngine = FieldPlace::tellsOfName | FieldPlace::tellsOfHidden;
    // GetListeners would create the companions just to find nobody there. The listeners for name
    // and hidden state are kept elsewhere, so those are asked regardless.
    const bool mayHaveListeners = m_companions || place.manners & ofEngine;
    const bool tells = !isInternal && !(place.manners & FieldPlace::silent);
    if (tells && mayHaveListeners) GetListeners(place)->AdviseAllExcept(sender);
    return verdict;
}

// For changes that aren't a single field: the edit gets the whole record. Unlike WriteValue it
// neither updates the row nor tells listeners.
ResultCode FieldElement::EditRecord(const std::function<void(void*)>& edit, ResultCode verdict) {
    if (!MayChange()) return ListResult::noWriteLock;
    if (Result::Failed(verdict)) return verdict;
    KeepUnchangedRecord();
    void* record = WritableRecord();
    if (!record) return ListResult::fail;
    // A changed record isn't read again, whatever the edit asks of its element.
    SetDirty(userFieldsDirty, recordDataDirty);
    edit(record);
    // Only now is the record itself marked; the call before the edit reached the element alone.
    Mark(record, userFieldsDirty, recordDataDirty);
    return verdict;
}
