// What every list element does alike: its life, the sharing of its record between copies, and the
// protocol by which fields are read and changed. A list derives its element class from
//
//     ListElement<CShip, ShipType, ShipRow, GetShipListPtr>
//
// and adds only what is its own. The record is the element's data as the company file holds it; the
// row is what the list cache keeps of it. Members that both have bear the same name.
#pragma once

#include <algorithm>
#include <array>
#include <cstddef>
#include <cstring>
#include <functional>
#include <memory>
#include <tuple>
#include <type_traits>

#include "frame/record_operations.h"
#include "platform/basekit/baltype.h"
#include "platform/basekit/ops.h"
#include "platform/hostframe/modes.h"
#include "platform/rollbook/element.h"
#include "platform/rollbook/list_call.h"
#include "platform/rollbook/row_text.h"
#include "platform/rollbook/upgrade.h"
#include "platform/traitbox/attribute_container.h"

// The listeners of the fields that a list adds to name and inactive flag, by the field's place.
template <std::size_t count>
class FieldListeners {
  public:
    CSimpleAdvisorSite* Get(std::size_t field) {
        if (!m_sites[field]) m_sites[field] = new CSimpleAdvisorSite;
        return m_sites[field];
    }
    void Clear() {
        for (CSimpleAdvisorSite*& site : m_sites) delete std::exchange(site, nullptr);
    }

  private:
    std::array<CSimpleAdvisorSite*, count> m_sites{};
};
template <>
class FieldListeners<0> {
  public:
    void Clear() {}
};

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

// Says what one change does to the record and to the row.
template <class... Parts>
struct Both : Parts... {
    using Parts::operator()...;
};
template <class... Parts>
Both(Parts...) -> Both<Parts...>;

template <std::size_t size>
void StoreText(char (&place)[size], const char* text) {
    const std::size_t length = strnlen(text, size - 1);
    std::memcpy(place, text, length);
    std::memset(place + length, 0, size - length);
}
template <std::size_t size>
void StoreText(RowText<size>& place, const char* text) {
    place.Set(text);
}
// Whether the text leaves room for its terminator.
template <std::size_t size>
bool Fits(const char (&text)[size]) {
    return std::memchr(text, 0, size) != nullptr;
}

// A record can't name one that isn't in the file yet.
inline ResultCode MustBeWritten(const CAbstractEdListElement& named) {
    return named.GetRecNum() == newRecNum ? ListResult::parentIsNew : Result::ok;
}

template <class Derived, class RecordType, class RowType, EdListTag* (*list)(),
          std::size_t listenedFields = 0>
class ListElement : public CAbstractEdListElement {
  public:
    using DerivedElement = Derived;
    using Record = RecordType;
    using Fields = typename PlainPart<Record>::Type;
    using Row = RowType;

    ListElement(int recNum, EDLConfirm* confirm, FeatureType feature)
        : CAbstractEdListElement(list(), recNum, confirm, feature) {
        SetUp();
    }
    ListElement(int recNum, FeatureType feature) : ListElement(recNum, nullptr, feature) {}
    explicit ListElement(FeatureType feature = featurePlain)
        : CAbstractEdListElement(list(), feature) {}
    ListElement(const ListElement& other) : CAbstractEdListElement(other) { CopyFieldsFrom(other); }
    ListElement& operator=(const ListElement& other) {
        if (this == &other) return *this;
        CAbstractEdListElement::operator=(other);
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
        if (!HasRecord()) return 0;
        auto& count = m_data->m_record.transactionCount;
        if (count == notCounted) count = CountTransactions();
        return count;
    }
    std::int64_t GetTimeStamp() const override {
        return Get([](const Record& record) { return record.timeStamp; },
                   [](const EdListItemHdrTag& header) { return header.created; });
    }
    std::int64_t GetModTimeStamp() const override {
        return Get([](const Record& record) { return record.modTimeStamp; },
                   [](const EdListItemHdrTag& header) { return header.modified; });
    }
    unsigned char GetDeleted() const override {
        return Get([](const Record& record) { return record.deleted; },
                   &EdListItemHdrTag::GetDeleted);
    }
    unsigned char GetIsHidden() const override {
        return Get([](const Record& record) { return record.hidden; },
                   &EdListItemHdrTag::GetIsHidden);
    }
    // Asked of many elements in a row, and so never read from the file.
    unsigned char GetMarkedForDeletion() const override {
        return m_data ? m_data->m_record.toBeDeleted
                      : GetList()->GetHeader(GetRecNum())->GetIsToBeDeleted();
    }
    bool ContainAttributes() const override { return HasAttributes<Record>; }
    // A list with attributes says in `attributesOf` which bit stands for it in their definitions.
    CAttributeContainer* GetAttributeContainer() override {
        if constexpr (HasAttributes<Record>) {
            Record* record = Writable();
            if (!record) return nullptr;
            record->attributes.SetListOwnerAccessFlag(Derived::attributesOf, *this);
            return &record->attributes;
        } else {
            return nullptr;
        }
    }
    const char* GetName(char* buffer = nullptr, NameModType = nameAsIs) const override {
        ReadFromDiskIfNecessary();
        const char* name = m_data ? m_data->m_record.name : GetRow()->name;
        return buffer ? std::strcpy(buffer, name) : name;
    }

    ResultCode SetName(const char* name, CBFunctor0 sender) override {
        return Change([&] { return ValidateName(name); },
                      [&](auto& place) { StoreText(place.name, name); }, GetNameNotificationList(),
                      sender);
    }
    ResultCode SetIsHidden(unsigned char hidden, CBFunctor0 sender) override {
        return Change([&] { return ValidateIsHidden(hidden); },
                      Both{[&](Record& record) { record.hidden = hidden; },
                           [&](Row& row) { row.header.Set(EdListItemHdrTag::hidden, hidden); }},
                      GetIsHiddenNotificationList(), sender);
    }
    ResultCode SetMarkedForDeletion(unsigned char marked) override {
        return Change(
            [&] { return ValidateToBeDeleted(marked); },
            Both{[&](Record& record) { record.toBeDeleted = marked; },
                 [&](Row& row) { row.header.Set(EdListItemHdrTag::toBeDeleted, marked); }});
    }
    ResultCode SetDeleted(unsigned char deleted) override {
        return Change([] { return Result::ok; },
                      Both{[&](Record& record) { record.deleted = deleted; },
                           [&](Row& row) { row.header.SetDeleted(deleted); }});
    }
    ResultCode SetTimeStamp(std::int64_t stamp) override {
        return Change([] { return Result::ok; },
                      [&](Record& record) { record.timeStamp = static_cast<std::int32_t>(stamp); });
    }
    ResultCode SetModTimeStamp(std::int64_t stamp) override {
        if (Record* record = Writable()) record->modTimeStamp = static_cast<std::int32_t>(stamp);
        return Result::ok;
    }
    ResultCode SetTransactionCount(std::int64_t count) override {
        if (!HasRecord()) return Result::fail;
        m_data->m_record.transactionCount = static_cast<std::int32_t>(count);
        return Result::ok;
    }

    // Runs while the element is constructed, too, and so can't stand in a class above this one.
    void InitAfterRead() override {
        if constexpr (requires(Record record) { record.isSub = record.parent.IsValid(); }) {
            Loaded()->isSub = Loaded()->parent.IsValid();
        }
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

    void Init() override {
        m_data = nullptr;
        m_oldEdit = nullptr;
    }
    void Cleanup() override {
        SetRefDataPtr(nullptr);
        delete std::exchange(m_oldEdit, nullptr);
        m_listeners.Clear();
    }
    void FeatureSpecialSetup() override;
    void Reinit(ELReinitType type) override;
    void FixUpDataForReverseMigrateElement() override {
        CAbstractEdListElement::FixUpDataForReverseMigrateElement();
        if constexpr (requires(Record record) { record.delCount; }) {
            const auto counts = GetDelCounts(*GetList());
            const auto found = counts.find(static_cast<short>(GetRecNum()));
            if (found == counts.end()) return;
            if (Record* record = Writable()) record->delCount = found->second;
        }
    }

  protected:
    using Holder = RefCountedRecord<Record>;

    const Row* GetRow() const {
        return reinterpret_cast<const Row*>(GetList()->GetRow(GetRecNum()));
    }
    // Null while no record is loaded. Only what isn't an edit is changed through it.
    Record* Loaded() const { return m_data ? &m_data->m_record : nullptr; }
    Record* Writable() { return static_cast<Record*>(WritableRecord()); }
    CSimpleAdvisorSite* GetListeners(std::size_t field) requires(listenedFields > 0) {
        return m_listeners.Get(field);
    }

    // A field from the loaded record, else from the row, or the row's header.
    template <class OfRecord, class OfRow>
    auto Get(OfRecord ofRecord, OfRow ofRow) const {
        ReadFromDiskIfNecessary();
        if (m_data) return ofRecord(m_data->m_record);
        return static_cast<std::invoke_result_t<OfRecord, const Record&>>(
            std::invoke(ofRow, GetRow()->header));
    }
    // A field of that name; the row is asked when it has it. An element without a record has none.
    template <class Of>
    std::invoke_result_t<Of, const Fields&> Get(Of of) const {
        using Value = std::invoke_result_t<Of, const Fields&>;
        if constexpr (std::is_invocable_v<Of, const Row&>) {
            ReadFromDiskIfNecessary();
            if (!m_data) return of(*GetRow());
        } else {
            ReadFromDisk();
        }
        if (m_data) return of(m_data->m_record);
        if constexpr (std::is_same_v<Value, const char*>) return emptyRowText;
        return Value{};
    }
    // The element that a field names: `ofRecord` gives the one that the record embeds, `ofRow` the
    // record number in the row, for which `owned` stands.
    template <class Element, class OfRecord, class OfRow>
    const Element& GetElement(OfRecord ofRecord, OfRow ofRow, OwnedElement<Element>& owned) const {
        if constexpr (std::is_invocable_v<OfRow, const Row&>) {
            ReadFromDiskIfNecessary();
            if (!m_data) return owned.Bind(ofRow(*GetRow()), GetFeatureType());
        } else {
            ReadFromDisk();
            if (!m_data) return owned.Bind(0, GetFeatureType());
        }
        return ofRecord(m_data->m_record);
    }

    // The protocol of every change of a field: may it be changed now, is the value right, store it
    // in the record and, when the list cache must follow at once, in the row, tell the others.
    template <class Validate, class Store>
    ResultCode Change(Validate validate, Store store, CSimpleAdvisorSite* listeners = nullptr,
                      CBFunctor0 sender = {}) {
        if (IsServerMode(false)) {
            const bool sharesData = !IsExclusiveMode() && !IsInMemoryMode() && !m_data;
            if (!CheckForWriteLock() || (sharesData && MultiUserMode())) {
                return ListResult::noWriteLock;
            }
        }
        const ResultCode result = validate();
        if (Result::Failed(result)) return result;
        const ResultCode put = Put(store, listeners, sender);
        return Result::Failed(put) ? put : result;
    }
    // What a change does once it is allowed.
    template <class Store>
    ResultCode Put(Store store, CSimpleAdvisorSite* listeners, CBFunctor0 sender) {
        Record* record = Writable();
        if (!record) return ListResult::fail;
        store(*record);
        if constexpr (std::is_invocable_v<Store, Row&>) {
            if (SyncMemory()) store(*const_cast<Row*>(GetRow()));
        }
        if constexpr (requires { record->variableFieldsUpdated; }) {
            record->variableFieldsUpdated = 1;
        }
        SetDirty(userFieldsDirty, rowDataDirty);
        if (listeners) listeners->AdviseAllExcept(sender);
        return Result::ok;
    }
    // A change of a field that users don't edit: without lock, rule and listener.
    template <class Store>
    void ChangeInternally(Store store) {
        if (!InternalDataRefresh()) ReadFromDisk();
        Record* record = Writable();
        if (!record) return;
        store(*record);
        if constexpr (std::is_invocable_v<Store, Row&>) {
            if (SyncMemory()) store(*const_cast<Row*>(GetRow()));
        }
        record->internalFieldsUpdated = 1;
        SetDirty(internalFieldsDirty, recordDataDirty);
    }

  private:
    bool HasRecord() const { return Util::Ops::Verify(m_data != nullptr, Derived::holderCheck); }
    void SetUp();

    [[no_unique_address]] FieldListeners<listenedFields> m_listeners;
    Holder* m_data = nullptr;
    Derived* m_oldEdit = nullptr;
};

template <class Derived, class Record, class Row, EdListTag* (*list)(), std::size_t fields>
void ListElement<Derived, Record, Row, list, fields>::SetUp() {
    if (IsExclusiveMode() && !Util::Ops::Verify(!MultiUserMode(), "!MultiUserMode()")) return;
    if (!SpecialSetup()) ValidateRecNum();
    if (IsSeparateEditMode()) m_oldEdit = new Derived(featureSeparateEdit);
    FeatureSpecialSetup();
}

template <class Derived, class Record, class Row, EdListTag* (*list)(), std::size_t fields>
void ListElement<Derived, Record, Row, list, fields>::CopyFieldsFrom(
    const CAbstractEdListElement& other) {
    ExpectUnlocked("(!this->IsWriteLocked() && !this->IsInternalLocked())");
    ELRefCountedData* data = other.GetRefDataPtr();
    if (data == m_data) return;
    SetRefDataPtr(nullptr);
    if (!data) return;
    if (NeedOwnDataWhenCopying()) {
        TakeCopyOf(*data);
    } else if (CanShareData() && other.CanShareData()) {
        SetRefDataPtr(data);
    }
}

template <class Derived, class Record, class Row, EdListTag* (*list)(), std::size_t fields>
void ListElement<Derived, Record, Row, list, fields>::FeatureSpecialSetup() {
    if (IsReadOnlyDiskMode()) {
        ReadFromDisk();
        // Attributes that can't be read now are read when somebody asks for them.
        if (ContainAttributes() && HasDiskData()) GetAttributeContainer()->Read().LogFailure();
    }
    if (!IsSeparateEditMode()) return;
    ReadFromDisk();
    if (m_oldEdit && m_oldEdit != this) {
        m_oldEdit->CAbstractEdListElement::operator=(*this);
        m_oldEdit->CopyFieldsFrom(*this);
    }
}

template <class Derived, class Record, class Row, EdListTag* (*list)(), std::size_t fields>
void ListElement<Derived, Record, Row, list, fields>::Reinit(ELReinitType type) {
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

// The accessors of a field: GetX, SetX, ValidateX, AdviseX, UnadviseX and a binder. Members of
// record and row bear the same name; a field that the row lacks is always read from the record.
// `listener` is the field's place among those with listeners. The body of the validator follows: it
// answers a negative code to refuse `value`.
#define LIST_FIELD(Name, member, listener)                                                     \
    using Name##Field = decltype(Fields::member);                                              \
    virtual Name##Field Get##Name() const {                                                    \
        return Get([](const auto& place) -> decltype(static_cast<Name##Field>(place.member)) { \
            return static_cast<Name##Field>(place.member);                                     \
        });                                                                                    \
    }                                                                                          \
    LIST_CHANGE(Name, Name, Name##Field, Name##Field, listener, place.member = value)          \
    ResultCode Check##Name(Name##Field value) const

// The same for a text, which is passed as an array of its full width.
#define LIST_TEXT(Name, member, listener)                                                   \
    using Name##Field = decltype(Fields::member);                                           \
    virtual const Name##Field& Get##Name() const {                                          \
        const char* text =                                                                  \
            Get([](const auto& place) -> decltype(static_cast<const char*>(place.member)) { \
                return place.member;                                                        \
            });                                                                             \
        return reinterpret_cast<const Name##Field&>(*text);                                 \
    }                                                                                       \
    LIST_CHANGE(Name, Name, const Name##Field&, const Name##Field&, listener,               \
                StoreText(place.member, value))                                             \
    ResultCode Check##Name(const Name##Field& value) const

// The same for an element of another list, or of this one: the record embeds it, the row has its
// record number. Getter and setter may have a name of their own, `Accessor`.
#define LIST_ELEMENT(Name, Accessor, Class, member, listener)                                   \
    using Name##Field = Class;                                                                  \
    virtual const Class& Get##Accessor() const {                                                \
        return GetElement<Class>(                                                               \
            [](const auto& record) -> const Class& { return record.member; },                   \
            [](const auto& row) -> decltype(row.member) { return row.member; }, m_owned##Name); \
    }                                                                                           \
    LIST_CHANGE(Name, Accessor, const Class&, const Class&, listener,                           \
                StoreElement(place.member, value))                                              \
                                                                                                \
  private:                                                                                      \
    mutable OwnedElement<Class> m_owned##Name;                                                  \
                                                                                                \
  public:                                                                                       \
    ResultCode Check##Name(const Class& value) const

// What the three have in common, with the statement that stores `value` in a record or a row.
#define LIST_CHANGE(Name, Accessor, Got, Passed, listener, store)                                  \
    virtual ResultCode Set##Accessor(Passed value, CBFunctor0 sender) {                            \
        return Change([&] { return Validate##Name(value); },                                       \
                      [&](auto& place) -> decltype(void(store)) { store; },                        \
                      GetListeners(listener), sender);                                             \
    }                                                                                              \
    virtual ResultCode Validate##Name(Passed value) { return Check##Name(value); }                 \
    virtual void Advise##Name(CBFunctor0 functor) { GetListeners(listener)->Advise(functor); }     \
    virtual void Unadvise##Name(CBFunctor0 functor) { GetListeners(listener)->Unadvise(functor); } \
    FOBinder<Name##Field, Got, const Name##Field&>* Make##Name##Binder() {                         \
        using This = std::remove_pointer_t<decltype(this)>;                                        \
        return new FOBinder<Name##Field, Got, const Name##Field&>(                                 \
            {this, &This::Set##Accessor}, {this, &This::Get##Accessor},                            \
            {this, &This::Validate##Name}, {this, &This::Advise##Name},                            \
            {this, &This::Unadvise##Name});                                                        \
    }

// The accessors of a field that names an element of another list: record and row hold its record
// number. They are templates so that lists can refer to each other; only who calls them needs the
// element's class.
#define LIST_REFERENCE(Name, Class, member, listener)                 \
    ResultCode Check##Name(const Class&) const { return Result::ok; } \
    LIST_CHECKED_REFERENCE(Name, Class, member, listener)

// The same where `ResultCode CheckX(const Class& value) const`, which the list declares, can refuse
// an element.
#define LIST_CHECKED_REFERENCE(Name, Class, member, listener)                                      \
    template <class Element = Class>                                                               \
    const Element& Get##Name() const {                                                             \
        const int recNum =                                                                         \
            Get([](const auto& place) -> decltype(int(place.member)) { return place.member; });    \
        return m_##member.Bind(recNum, GetFeatureType());                                          \
    }                                                                                              \
    template <class Element = Class>                                                               \
    ResultCode Validate##Name(const std::type_identity_t<Element>& value) const {                  \
        return Check##Name(value);                                                                 \
    }                                                                                              \
    template <class Element = Class>                                                               \
    ResultCode Set##Name(const std::type_identity_t<Element>& value, CBFunctor0 sender) {          \
        const int recNum = value.GetRecNum();                                                      \
        return Change([&] { return Check##Name(value); },                                          \
                      [&](auto& place) -> decltype(void(place.member)) { place.member = recNum; }, \
                      GetListeners(listener), sender);                                             \
    }                                                                                              \
    void Advise##Name(CBFunctor0 functor) { GetListeners(listener)->Advise(functor); }             \
    void Unadvise##Name(CBFunctor0 functor) { GetListeners(listener)->Unadvise(functor); }         \
    template <class Element = Class>                                                               \
    FOBinder<Element, const Element&, const Element&>* Make##Name##Binder() {                      \
        using This = std::remove_pointer_t<decltype(this)>;                                        \
        return new FOBinder<Element, const Element&, const Element&>(                              \
            {this, &This::template Set##Name<Element>},                                            \
            {this, &This::template Get##Name<Element>},                                            \
            {this, &This::template Validate##Name<Element>}, {this, &This::Advise##Name},          \
            {this, &This::Unadvise##Name});                                                        \
    }                                                                                              \
    mutable OwnedElement<Class> m_##member

// A field that nobody listens to and that may have any value.
#define LIST_PLAIN(Name, member)                                                                 \
    decltype(Fields::member) Get##Name() const {                                                 \
        return Get([](const auto& place) -> decltype(decltype(Fields::member)(place.member)) {   \
            return decltype(Fields::member)(place.member);                                       \
        });                                                                                      \
    }                                                                                            \
    ResultCode Set##Name(const decltype(Fields::member)& value) {                                \
        return Change(                                                                           \
            [] { return Result::ok; },                                                           \
            [&](auto& place) -> decltype(void(place.member = value)) { place.member = value; }); \
    }

// The accessors of a field that users don't edit: GetX, which answers the newest value, and
// InternalSetX.
#define LIST_INTERNAL(Name, member)                                                              \
    decltype(Fields::member) Get##Name() const {                                                 \
        InternalDataRefresh();                                                                   \
        return Get([](const auto& place) -> decltype(place.member) { return place.member; });    \
    }                                                                                            \
    void InternalSet##Name(const decltype(Fields::member)& value) {                              \
        ChangeInternally(                                                                        \
            [&](auto& place) -> decltype(void(place.member = value)) { place.member = value; }); \
    }
#define LIST_INTERNAL_TEXT(Name, member)                                                    \
    const decltype(Fields::member)& Get##Name() const {                                     \
        InternalDataRefresh();                                                              \
        const char* text =                                                                  \
            Get([](const auto& place) -> decltype(static_cast<const char*>(place.member)) { \
                return place.member;                                                        \
            });                                                                             \
        return reinterpret_cast<const decltype(Fields::member)&>(*text);                    \
    }                                                                                       \
    void InternalSet##Name(const decltype(Fields::member)& value) {                         \
        ChangeInternally([&](auto& place) -> decltype(StoreText(place.member, value)) {     \
            StoreText(place.member, value);                                                 \
        });                                                                                 \
    }
#define LIST_INTERNAL_ELEMENT(Name, Class, member)                                              \
    const Class& Get##Name() const {                                                            \
        InternalDataRefresh();                                                                  \
        return GetElement<Class>(                                                               \
            [](const auto& record) -> const Class& { return record.member; },                   \
            [](const auto& row) -> decltype(row.member) { return row.member; }, m_owned##Name); \
    }                                                                                           \
    void InternalSet##Name(const Class& value) {                                                \
        ChangeInternally([&](auto& place) -> decltype(StoreElement(place.member, value)) {      \
            StoreElement(place.member, value);                                                  \
        });                                                                                     \
    }                                                                                           \
                                                                                                \
  private:                                                                                      \
    mutable OwnedElement<Class> m_owned##Name;                                                  \
                                                                                                \
  public:
