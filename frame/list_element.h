// What every list element does alike: its life, the sharing of its record between copies, and the
// fields that all lists have. A list derives its element class from
//
//     ListElement<CShip, ShipType, ShipRow, GetShipListPtr>
//
// and adds only what is its own. The record is the element's data as the company file holds it; the
// row is what the list cache keeps of it. Members that both have bear the same name.
#pragma once

#include <cstddef>
#include <cstring>
#include <functional>
#include <memory>
#include <utility>

#include "frame/list_fields.h"
#include "frame/record_operations.h"
#include "platform/basekit/baltype.h"
#include "platform/basekit/ops.h"
#include "platform/hostframe/modes.h"
#include "platform/rollbook/element.h"
#include "platform/rollbook/list_call.h"
#include "platform/rollbook/row_text.h"
#include "platform/rollbook/upgrade.h"
#include "platform/traitbox/attribute_container.h"

// An element that another one keeps for its own use. Copies of the owner start without it.
template <class Element>
class OwnedElement {
  public:
    OwnedElement() = default;
    OwnedElement(const OwnedElement&) {}
    OwnedElement& operator=(const OwnedElement&) {
        m_element.reset();
        return *this;
    }

    void Delete() { m_element.reset(); }
    void swap(OwnedElement& other) { m_element.swap(other.m_element); }
    // Null until it is made.
    Element* Get() const { return static_cast<Element*>(m_element.get()); }
    // The element, bound to the record number and made when there is none yet.
    Element& Bind(int recNum, FeatureType owner) {
        if (!m_element) m_element = std::make_unique<Element>(recNum, FeatureOfOwned(owner));
        m_element->SetRecNum(recNum);
        return static_cast<Element&>(*m_element);
    }

  private:
    // Only who binds the element needs its class.
    std::unique_ptr<CAbstractEdListElement> m_element;
};

template <class Derived, class RecordType, class RowType, EdListTag* (*list)()>
class ListElement : public FieldElement {
  public:
    using DerivedElement = Derived;
    using Record = RecordType;
    using Fields = typename PlainPart<Record>::Type;
    using Row = RowType;

    ListElement(int recNum, EDLConfirm* confirm, FeatureType feature)
        : FieldElement(list(), recNum, confirm, feature) {
        SetUp();
    }
    ListElement(int recNum, FeatureType feature) : ListElement(recNum, nullptr, feature) {}
    explicit ListElement(FeatureType feature = featurePlain) : FieldElement(list(), feature) {}
    ListElement(const ListElement& other) : FieldElement(other) { CopyFieldsFrom(other); }
    ListElement& operator=(const ListElement& other) {
        if (this == &other) return *this;
        FieldElement::operator=(other);
        CopyFieldsFrom(other);
        return *this;
    }
    ~ListElement() override {
        ExpectUnlocked("(!IsInternalLocked() && !IsWriteLocked())");
        ListElement::Cleanup();
    }

    static const DataListInfo& GetLayout() { return *list()->m_info; }

    // Sets the inactive flag of the edited record without rules and listeners.
    void InitializeHiddenFlag(unsigned char hidden) {
        if (!Util::Ops::Verify(IsSeparateEditMode(), "IsSeparateEditMode()")) return;
        if (m_data) m_data->m_record.hidden = hidden;
    }

    CAbstractEdListElement* AllocOne(FeatureType feature) const override {
        return new Derived(feature);
    }
    void CopyFieldsFrom(const CAbstractEdListElement& other) override;

    std::int64_t GetTransactionCount() const override {
        if (!LeaveClosedFile() || !HasRecord()) return 0;
        auto& count = m_data->m_record.transactionCount;
        if (count == notCounted) count = CountTransactions();
        return count;
    }
    std::int64_t GetTimeStamp() const override {
        ReadFromDiskIfNecessary();
        return m_data ? m_data->m_record.timeStamp : GetRow()->header.created;
    }
    std::int64_t GetModTimeStamp() const override {
        ReadFromDiskIfNecessary();
        return m_data ? m_data->m_record.modTimeStamp : GetRow()->header.modified;
    }
    unsigned char GetDeleted() const override { return Read(PLACE_IN_HEADER(deleted, deleted)); }
    unsigned char GetIsHidden() const override { return Read(PLACE_IN_HEADER(hidden, hidden)); }
    // Asked of many elements in a row, and so never read from the file.
    unsigned char GetMarkedForDeletion() const override {
        return LeaveClosedFile() && m_data ? m_data->m_record.toBeDeleted
                                           : GetList()->GetHeader(GetRecNum())->GetIsToBeDeleted();
    }
    bool ContainAttributes() const override { return HasAttributes<Record>; }
    // A list with attributes says in `attributesOf` which bit stands for it in their definitions.
    CAttributeContainer& GetAttributeContainer() const override {
        if constexpr (HasAttributes<Record>) {
            // Whoever gets the container may change it, so the record must be this element's own.
            if (Record* record = const_cast<ListElement*>(this)->Writable()) {
                record->attributes.SetListOwnerAccessFlag(Derived::attributesOf, *this);
                return record->attributes;
            }
        }
        return CAbstractEdListElement::GetAttributeContainer();
    }
    const char* GetName(char* buffer = nullptr, NameModType = nameAsIs) const override {
        ReadFromDiskIfNecessary();
        const char* name = m_data ? m_data->m_record.name : GetRow()->name;
        return buffer ? std::strcpy(buffer, name) : name;
    }

    ResultCode SetName(const char* name, CBFunctor0 sender = {}) override {
        if (!MayChange()) return ListResult::noWriteLock;
        return Write(PLACE_OF(name).With(FieldPlace::tellsOfName), name, sender,
                     ValidateName(name));
    }
    ResultCode SetIsHidden(unsigned char hidden, CBFunctor0 sender = {}) override {
        if (!MayChange()) return ListResult::noWriteLock;
        return Write(PLACE_IN_HEADER(hidden, hidden).With(FieldPlace::tellsOfHidden), hidden,
                     sender, ValidateIsHidden(hidden));
    }
    ResultCode SetMarkedForDeletion(unsigned char marked) override {
        if (!MayChange()) return ListResult::noWriteLock;
        return Write(PLACE_IN_HEADER(toBeDeleted, toBeDeleted), marked, {},
                     ValidateToBeDeleted(marked));
    }
    ResultCode SetDeleted(unsigned char deleted) override {
        return Write(PLACE_IN_HEADER(deleted, deleted), deleted);
    }
    ResultCode SetTimeStamp(std::int64_t stamp) override {
        return Write(PLACE_OF(timeStamp), static_cast<decltype(Record::timeStamp)>(stamp));
    }
    ResultCode SetModTimeStamp(std::int64_t stamp) override {
        if (Record* record = Writable()) {
            record->modTimeStamp = static_cast<decltype(Record::modTimeStamp)>(stamp);
        }
        return Result::ok;
    }
    ResultCode SetTransactionCount(std::int64_t count) override {
        if (!HasRecord()) return Result::fail;
        m_data->m_record.transactionCount = static_cast<decltype(Record::transactionCount)>(count);
        return Result::ok;
    }

    // Runs while the element is constructed, too, and so can't stand in a class above this one.
    void InitAfterRead() override {
        if constexpr (requires(Record record) { record.isSub = record.parent.IsValid(); }) {
            Loaded()->isSub = Loaded()->parent.IsValid();
        }
        if constexpr (requires(Record record) { record.InitAfterRead(); })
            Loaded()->InitAfterRead();
    }

    const CAbstractEdListElement* GetOldEditData() const override { return m_oldEdit; }
    CAbstractEdListElement* GetWritableOldEditData() override { return m_oldEdit; }
    ELRefCountedData* GetRefDataPtr() const override { return m_data; }
    void SetRefDataPtr(ELRefCountedData* data) override {
        if (data == m_data) return;
        Holder* previous = std::exchange(m_data, static_cast<Holder*>(data));
        if (previous) previous->ReleaseRef(this);
        if (m_data) m_data->AddRef();
    }
    ELRefCountedData* CreateNewRefData(ELRefCountedData** owner, unsigned long) override {
        return new Holder(owner, GetLayout(), GetFeatureType());
    }

    // Leaves the element without a record and an old-edit copy, whether it had them or not.
    void Init() override {
        ClearNeedsToBeWritten();
        SetRefDataPtr(nullptr);
        delete std::exchange(m_oldEdit, nullptr);
    }
    void Cleanup() override {
        SetRefDataPtr(nullptr);
        delete std::exchange(m_oldEdit, nullptr);
        FieldElement::Cleanup();
    }
    void FeatureSpecialSetup() override;
    void Reinit(ELReinitType type) override;
    void FixUpDataForReverseMigrateElement() override {
        CAbstractEdListElement::FixUpDataForReverseMigrateElement();
        if constexpr (requires(Record record) { record.delCount; }) {
            const auto counts = GetList()->GetLastShortEdListRecNumToDelCountMap();
            const auto found = counts.find(static_cast<short>(GetRecNum()));
            if (found == counts.end()) return;
            if (Record* record = Writable()) record->delCount = found->second;
        }
    }

  protected:
    using Holder = RefCountedRecord<Record>;

    // Ends the construction of an element that has its record number.
    void SetUp();

    const Row* GetRow() const {
        return reinterpret_cast<const Row*>(GetList()->GetRow(GetRecNum()));
    }
    // Null while no record is loaded. Only what isn't an edit is changed through it.
    Record* Loaded() const { return m_data ? &m_data->m_record : nullptr; }
    Record* Writable() { return static_cast<Record*>(WritableRecord()); }
    // A user's change of what only the record has and no field stands for, such as its sub-rows.
    ResultCode Edit(const std::function<void(Record&)>& edit, ResultCode verdict = Result::ok) {
        return EditRecord([&](void* record) { edit(*static_cast<Record*>(record)); }, verdict);
    }
    void MarkRecord(void* changed, FieldsDirtyState kind) override {
        [[maybe_unused]] Record& record = *static_cast<Record*>(changed);
        if constexpr (requires { record.variableFieldsUpdated; }) {
            if (kind == userFieldsDirty) record.variableFieldsUpdated = 1;
        }
        if constexpr (requires { record.internalFieldsUpdated; }) {
            if (kind == internalFieldsDirty) record.internalFieldsUpdated = 1;
        }
    }

  private:
    bool HasRecord() const { return Util::Ops::Verify(m_data != nullptr, Derived::holderCheck); }

    Holder* m_data = nullptr;
    Derived* m_oldEdit = nullptr;
};

template <class Derived, class Record, class Row, EdListTag* (*list)()>
void ListElement<Derived, Record, Row, list>::SetUp() {
    if (IsExclusiveMode() && !Util::Ops::Verify(!MultiUserMode(), "!MultiUserMode()")) return;
    if (!SpecialSetup()) ValidateRecNum();
    if (IsSeparateEditMode()) m_oldEdit = new Derived(featureSeparateEdit);
    FeatureSpecialSetup();
}

template <class Derived, class Record, class Row, EdListTag* (*list)()>
void ListElement<Derived, Record, Row, list>::CopyFieldsFrom(const CAbstractEdListElement& other) {
    ExpectUnlocked("(!this->IsWriteLocked() && !this->IsInternalLocked())");
    LeaveClosedFile();
    ELRefCountedData* data = other.LeaveClosedFile() ? other.GetRefDataPtr() : nullptr;
    if (data == m_data) return;
    SetRefDataPtr(nullptr);
    if (data) TakeDataOf(other);
}

template <class Derived, class Record, class Row, EdListTag* (*list)()>
void ListElement<Derived, Record, Row, list>::FeatureSpecialSetup() {
    if (IsReadOnlyDiskMode()) {
        ReadFromDisk();
        // Attributes that can't be read now are read when somebody asks for them.
        if (ContainAttributes() && HasDiskData()) GetAttributeContainer().Read().LogFailure();
    }
    if (!IsSeparateEditMode()) return;
    ReadFromDisk();
    StartEditHere();
}

template <class Derived, class Record, class Row, EdListTag* (*list)()>
void ListElement<Derived, Record, Row, list>::Reinit(ELReinitType type) {
    ReinitRefDataOnly(type);
    if (!m_oldEdit) return;
    m_oldEdit->ExpectUnlocked("(!m_oldEdit->IsInternalLocked() && !m_oldEdit->IsWriteLocked())");
    while (m_oldEdit->IsUseLocked()) m_oldEdit->ReleaseUseLock();
    m_oldEdit->SetRecNum(0);
    if (m_oldEdit->GetRefDataPtr()) m_oldEdit->GetRefDataPtr()->Clear();
}

// Answers the messages by which the engine makes elements of a list and handles their records.
template <class Element>
std::int64_t RecordProcedure(const ListCall<Element>& call) {
    using Record = typename Element::Record;
    switch (call.message) {
        case ELMSG_NEW_ELEMENT:
            return ListData(static_cast<CAbstractEdListElement*>(
                new Element(static_cast<int>(call.lData1), call.Confirm(),
                            static_cast<FeatureType>(call.lData2))));
        case ELMSG_NEW_RECORD_DATA: {
            auto* record = new Record;
            Element::GetLayout().Init(record, featurePlain);
            return ListData(record);
        }
        case ELMSG_FREE_RECORD_DATA:
            delete call.Record();
            return 1;
        case ELMSG_COPY_RECORD_DATA:
            Element::GetLayout().Copy(call.Record(), call.Source(), userFields);
            return 1;
        case ELMSG_GET_RECORD_FLAGS:
            return call.Record()->hidden;
        default:
            return 0;
    }
}
