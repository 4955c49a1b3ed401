// The holder through which copies of an element share one record. How the record is cleared, copied
// and compared is told by the list's layout table.
#pragma once

#include <functional>

#include "platform/rollbook/element.h"
#include "platform/toolbench/record_layout.h"

// A record embeds the element that it names, or has its record number, as a row does.
inline void StoreElement(CAbstractEdListElement& place, int recNum) { place.SetRecNum(recNum); }
inline void StoreElement(std::int32_t& place, int recNum) { place = recNum; }
template <class Place>
void StoreElement(Place& place, const CAbstractEdListElement& named) {
    StoreElement(place, named.GetRecNum());
}

template <class Record>
concept HasAttributes = requires(Record record) {
    record.attributes;
};

// The fields of a record that are no elements. A record that embeds elements of its own class is
// complete only after that class, and so derives from a part with its other fields.
template <class Record>
struct PlainPart {
    using Type = Record;
};

template <class Record>
class RefCountedRecord final : public ELRefCountedData {
  public:
    RefCountedRecord(ELRefCountedData** owner, const DataListInfo& layout, FeatureType feature)
        : ELRefCountedData(owner), m_layout(layout) {
        layout.Init(&m_record, feature);
    }

    void* GetDataPtr() override { return &m_record; }
    int GetDataSize() override { return sizeof m_record; }
    void Clear() override { m_layout.Clear(&m_record); }
    // A record with rules of its own has an operator for them.
    bool operator==(const ELRefCountedData& other) const override {
        const Record& record = static_cast<const RefCountedRecord&>(other).m_record;
        if constexpr (requires { m_record == record; }) {
            return m_record == record;
        } else {
            return m_layout.AreEqual(&m_record, &record);
        }
    }
    void ReleaseEmbeddedRef(CAbstractEdListElement* element) override {
        const void* place = element;
        if (std::less_equal<>{}(static_cast<const void*>(this), place) &&
            std::less<>{}(place, static_cast<const void*>(this + 1))) {
            return;
        }
        for (const OVDataDict& field : m_layout) {
            if (field.kind != OVDataDict::element) continue;
            static_cast<CAbstractEdListElement*>(field.In(&m_record))->SetRefDataPtr(nullptr);
        }
    }

    Record m_record;

  private:
    const DataListInfo& m_layout;
};
