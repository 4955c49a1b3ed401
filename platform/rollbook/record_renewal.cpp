/*
 * Works in two halves around whatever rewrites the record in between. The constructor puts aside
 * the embedded holders and the members that can be exchanged; the destructor compares them with
 * what the record has by then. What is equal goes back to its place, the rest passes to the
 * holder.
 */
#include "platform/rollbook/record_renewal.h"

#include "platform/rollbook/element.h"

namespace {

// The record that an embedded element has loaded.
ELRefCountedData* GetRecordOf(const OVDataDict& field, void* owner) {
    return static_cast<CAbstractEdListElement*>(field.In(owner))->GetRefDataPtr();
}

}  // namespace

RecordRenewal::RecordRenewal(const DataListInfo& layout, ELRefCountedData& data) : m_data(data) {
    void* record = data.GetDataPtr();
    for (const OVDataDict& field : layout) {
        if (field.kind == OVDataDict::element) {
            ELRefCountedData* named = GetRecordOf(field, record);
            if (!named) continue;
            // Without this reference the holder could go as soon as the element loads another
            // record.
            named->AddRef();
            m_former.emplace_back(field, std::shared_ptr<ELRefCountedData>(
                                             named, [](auto* held) { held->ReleaseRef(nullptr); }));
        } else if (field.operations && field.operations->exchange) {
            std::shared_ptr<void> former = field.operations->duplicate(field.In(record));
            // From here the record has the duplicate and `former` the rows that pointers may lead
            // to, so a rewrite touches only the duplicate.
            field.operations->exchange(field.In(record), former.get());
            m_former.emplace_back(field, std::move(former));
        }
    }
}

RecordRenewal::~RecordRenewal() {
    void* record = m_data.GetDataPtr();
    for (auto& [field, former] : m_former) {
        if (field.kind == OVDataDict::element) {
            if (GetRecordOf(field, record) != former.get()) m_data.Keep(std::move(former));
        } else if (AreMembersEqual(field, field.In(record), former.get())) {
            field.operations->exchange(field.In(record), former.get());
        } else {
            m_data.Keep(std::move(former));
        }
    }
}
