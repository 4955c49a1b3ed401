// The protocol by which the fields of all list elements are read and changed.
//
// A getter answers from the loaded record, else from the row of the list cache; a field that the
// row lacks loads the record. A setter asks for the write lock and the validator's verdict, stores
// the value in the record and, when the list cache must follow at once, in the row, marks the
// element to be written, and tells the field's listeners. frame/list_fields.h makes the accessors.
#pragma once

#include <functional>
#include <memory>

#include "frame/element_reference.h"
#include "frame/field_place.h"

class FieldElement : public CAbstractEdListElement {
  public:
    ~FieldElement() override;
    void Cleanup() override;

  protected:
    // What a setter does beside storing its value, before the listeners hear of the change.
    using Also = std::function<void()>;
    static const Also nothingElse;

    FieldElement(EdListTag* list, int recNum, EDLConfirm* confirm, FeatureType feature);
    FieldElement(EdListTag* list, FeatureType feature);
    // Listeners, and the elements that getters have answered, stay with their element.
    FieldElement(const FieldElement& other);
    FieldElement& operator=(const FieldElement& other);

    // An element without a record has empty values, and so has an entry that an array lacks. A text
    // is good until the record changes, an element as long as this one stands for its record.
    template <class T>
    typename PlaceOf<T>::Got Read(const PlaceOf<T>& place) const {
        if constexpr (isFieldText<T>) {
            static_assert(sizeof(T) <= longestRowText);
            return reinterpret_cast<const T&>(*ReadText(place));
        } else {
            T value{};
            ReadValue(place, &value);
            return value;
        }
    }
    template <class T>
    T Read(LatePlaceOf<T> place) const {
        return Read(place.find());
    }
    template <class Class>
    const Class& Read(ReferenceTo<Class> place) const {
        return ElementClass<Class>::FromElement(ReadElement(place, ElementClass<Class>::New));
    }
    // The record number alone.
    template <class Class>
    int ReadRecNum(ReferenceTo<Class> place) const {
        return Read(place.find());
    }

    // Whether the locks allow a change. Write asks too; who asks first spares a validator's work.
    bool MayChange() const;
    // `verdict` is the validator's: a failure changes nothing, all else is the answer on success.
    template <class T>
    ResultCode Write(const PlaceOf<T>& place, typename PlaceOf<T>::Given value,
                     CBFunctor0 sender = {}, ResultCode verdict = Result::ok,
                     const Also& also = nothingElse) {
        if constexpr (isFieldText<T>) {
            return WriteValue(place, value.c_str(), sender, verdict, also);
        } else {
            return WriteValue(place, &value, sender, verdict, also);
        }
    }
    template <class T>
    ResultCode Write(LatePlaceOf<T> place, std::type_identity_t<T> value, CBFunctor0 sender,
                     ResultCode verdict) {
        return Write(place.find(), value, sender, verdict);
    }
    template <class Class>
    ResultCode Write(ReferenceTo<Class> place, const std::type_identity_t<Class>& named,
                     CBFunctor0 sender = {}, ResultCode verdict = Result::ok,
                     const Also& also = nothingElse) {
        const std::int32_t recNum = ElementClass<Class>::ToElement(named).GetRecNum();
        return WriteValue(place, &recNum, sender, Judge(place, named, verdict), also);
    }
    // Locks, verdict and mark of a setter around any change of the record alone.
    ResultCode EditRecord(const std::function<void(void* record)>& edit, ResultCode verdict);

    // Adds to the verdict of a list's rule what holds for all fields of the kind.
    static ResultCode Judge(const FieldPlace& place, ResultCode verdict);
    template <class Value>
    static ResultCode Judge(const FieldPlace& place, const Value&, ResultCode verdict) {
        return Judge(place, verdict);
    }
    template <class Class>
    static ResultCode Judge(ReferenceTo<Class>, const Class& named, ResultCode verdict) {
        const ResultCode written = MustBeWritten(ElementClass<Class>::ToElement(named));
        return Result::Failed(verdict) || !Result::Failed(written) ? verdict : written;
    }

    // Made on first use.
    CSimpleAdvisorSite* GetListeners(const FieldPlace& place);
    CSimpleAdvisorSite* GetListeners(UnstoredPlace place);

    // For records that remember which kind of field was changed since they were read.
    virtual void MarkRecord(void* record, FieldsDirtyState kind) = 0;

  private:
    struct Companions;
    using NewElement = CAbstractEdListElement* (*)(int recNum, FeatureType feature);

    Companions& GetCompanions() const;
    unsigned char* LoadFor(const FieldPlace& place) const;
    const char* ReadText(const FieldPlace& place) const;
    void ReadValue(const FieldPlace& place, void* value) const;
    const CAbstractEdListElement& ReadElement(const FieldPlace& place, NewElement make) const;
    ResultCode WriteValue(const FieldPlace& place, const void* value, CBFunctor0 sender,
                          ResultCode verdict, const Also& also);
    void Mark(void* record, FieldsDirtyState kind, DataDirtyState data);

    mutable std::unique_ptr<Companions> m_companions;
};
