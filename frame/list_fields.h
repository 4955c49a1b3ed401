// The accessors of a field, from one line in the public part of an element class:
//
//     LIST_FIELD(CompanyName, companyName, CompanyNameBinder, AnyThatFits);
//
// gives GetCompanyName, SetCompanyName, ValidateCompanyName, AdviseCompanyName,
// UnadviseCompanyName, GetCompanyNameNotificationList and the binder. `companyName` is the member
// of the record, and of the row if that has it. The last argument is the rule: one of those below,
// or a member function of the list. It gets the value and answers a failure to refuse it.
// `.With(FieldPlace::...)` may follow for a field that is changed in another manner.
//
// A field that is less regular is put together from the parts that these lines consist of, and
// writes out only what differs.
#pragma once

#include "frame/field_binders.h"
#include "frame/field_element.h"

// -- Rules. Those of an indexed field get the index first.

// A text that is too long is cut.
template <class... Value>
ResultCode AnyValue(const Value&...) {
    return Result::ok;
}
template <ResultCode tooLong, std::size_t width>
ResultCode FitsOr(const FieldText<width>& text) {
    return text.Fits() ? Result::ok : tooLong;
}
template <std::size_t width>
ResultCode AnyThatFits(const FieldText<width>& text) {
    return FitsOr<ListResult::textTooLong>(text);
}
template <std::size_t width>
ResultCode AnyThatFits(long, const FieldText<width>& text) {
    return AnyThatFits(text);
}

// -- Whole fields

#define LIST_FIELD(Name, member, Binder, rule, ...) \
    FIELD_PLACE(Name, member, __VA_ARGS__);         \
    FIELD_ALL_BUT_SETTER(Name, Binder, rule);       \
    FIELD_SETTER(Name)

// The list defines SetX, around WriteX: see FIELD_OWN_SETTER.
#define LIST_FIELD_WITH_OWN_SETTER(Name, member, Binder, rule, ...) \
    FIELD_PLACE(Name, member, __VA_ARGS__);                         \
    FIELD_ALL_BUT_SETTER(Name, Binder, rule);                       \
    FIELD_OWN_SETTER(Name)

// A field that names an element, see frame/element_reference.h. Whatever the rule says, an element
// that isn't saved yet is refused. Only who calls the binder needs the element's class.
#define LIST_REFERENCE(Name, Class, member, Binder, rule, ...) \
    REFERENCE_PLACE(Name, Class, member, __VA_ARGS__);         \
    FIELD_ALL_BUT_SETTER(Name, Binder, rule);                  \
    FIELD_SETTER(Name)

// A field that takes any value and that no form shows: GetX and SetX alone.
#define LIST_PLAIN_FIELD(Name, member)                                             \
    FIELD_PLACE(Name, member, .With(FieldPlace::silent));                          \
    decltype(placeOf##Name)::Got Get##Name() const { return Read(placeOf##Name); } \
    ResultCode Set##Name(Name##Given value, CBFunctor0 = {}) { return Write(placeOf##Name, value); }

// Fields that users don't edit: GetX, which answers the newest value, and InternalSetX.
#define LIST_INTERNAL_FIELD(Name, member)                   \
    FIELD_PLACE(Name, member, .With(FieldPlace::internal)); \
    FIELD_GETTER(Name);                                     \
    FIELD_INTERNAL_SETTER(Name)
#define LIST_INTERNAL_REFERENCE(Name, Class, member)                   \
    REFERENCE_PLACE(Name, Class, member, .With(FieldPlace::internal)); \
    FIELD_GETTER(Name);                                                \
    FIELD_INTERNAL_SETTER(Name)

// -- Further names, where the application knows some accessors by another one than the rest

#define FIELD_ALSO_NAMED(Name, Other)                                       \
    decltype(placeOf##Name)::Got Get##Other() const { return Get##Name(); } \
    ResultCode Set##Other(Name##Given value, CBFunctor0 sender = {}) {      \
        return Set##Name(value, sender);                                    \
    }
#define LISTENERS_ALSO_NAMED(Name, Other) \
    CSimpleAdvisorSite* Get##Other##NotificationList() { return Get##Name##NotificationList(); }

// -- Parts: the place, `placeOfX`, which all other parts need. `XGiven` is what the setter takes.

#define FIELD_PLACE(Name, member, ...)                                  \
    static constexpr auto placeOf##Name = PLACE_OF(member) __VA_ARGS__; \
    using Name##Given = decltype(placeOf##Name)::Given

#define REFERENCE_PLACE(Name, Class, member, ...)                                 \
    template <class Whole>                                                        \
    static PlaceOf<std::int32_t> FindPlaceOf##Name() {                            \
        const auto place = PLACE_IN(Whole, member) __VA_ARGS__;                   \
        return place;                                                             \
    }                                                                             \
    static constexpr ReferenceTo<Class> placeOf##Name{FindPlaceOf##Name<Record>}; \
    using Name##Given = const Class&

// Enough for the listeners and the binder of a value that the record doesn't hold.
#define UNSTORED_PLACE(Name) \
    static constexpr UnstoredPlace placeOf##Name { #Name }

// -- Parts: the accessors

#define FIELD_ALL_BUT_SETTER(Name, Binder, rule) \
    FIELD_GETTER(Name);                          \
    FIELD_VALIDATOR(Name, rule);                 \
    FIELD_LISTENERS(Name);                       \
    FIELD_BINDER(Name, Binder, Validate##Name)

#define FIELD_GETTER(Name) \
    virtual decltype(placeOf##Name)::Got Get##Name() const { return Read(placeOf##Name); }

#define FIELD_SETTER(Name)                                                    \
    virtual ResultCode Set##Name(Name##Given value, CBFunctor0 sender = {}) { \
        if (!MayChange()) return ListResult::noWriteLock;                     \
        return Write(placeOf##Name, value, sender, Validate##Name(value));    \
    }

// Declares SetX. WriteX is the usual setter, which does `also` once the value is stored.
#define FIELD_OWN_SETTER(Name)                                                                     \
  protected:                                                                                       \
    ResultCode Write##Name(Name##Given value, CBFunctor0 sender, const Also& also = nothingElse) { \
        if (!MayChange()) return ListResult::noWriteLock;                                          \
        return Write(placeOf##Name, value, sender, Validate##Name(value), also);                   \
    }                                                                                              \
                                                                                                   \
  public:                                                                                          \
    virtual ResultCode Set##Name(Name##Given value, CBFunctor0 sender = {})

#define FIELD_INTERNAL_SETTER(Name) \
    void InternalSet##Name(Name##Given value) { Write(placeOf##Name, value); }

#define FIELD_VALIDATOR(Name, rule)                        \
    virtual ResultCode Validate##Name(Name##Given value) { \
        return Judge(placeOf##Name, value, rule(value));   \
    }

#define FIELD_LISTENERS(Name)                                                                 \
    CSimpleAdvisorSite* Get##Name##NotificationList() { return GetListeners(placeOf##Name); } \
    virtual void Advise##Name(CBFunctor0 listener) {                                          \
        Get##Name##NotificationList()->Advise(listener);                                      \
    }                                                                                         \
    virtual void Unadvise##Name(CBFunctor0 listener) {                                        \
        Get##Name##NotificationList()->Unadvise(listener);                                    \
    }

// A template, so that only the files that make a form compile it.
#define FIELD_BINDER(Name, Binder, Validator)                                                 \
    template <class Self = DerivedElement>                                                    \
    auto* Binder() const {                                                                    \
        return MakeBinder(static_cast<const Self*>(this), &Self::Set##Name, &Self::Get##Name, \
                          &Self::Validator, &Self::Advise##Name, &Self::Unadvise##Name);      \
    }

// -- Parts: the same for an array. All accessors take the index of an entry first; one that the
// array lacks is refused.

#define INDEXED_ALL_BUT_SETTER(Name, Binder, rule) \
    INDEXED_GETTER(Name);                          \
    INDEXED_VALIDATOR(Name, rule);                 \
    INDEXED_LISTENERS(Name);                       \
    INDEXED_BINDER(Name, Binder, Validate##Name)

#define INDEXED_GETTER(Name)                                           \
    virtual decltype(placeOf##Name)::Got Get##Name(long index) const { \
        return Read(placeOf##Name.At(index));                          \
    }

#define INDEXED_SETTER(Name)                                                                \
    virtual ResultCode Set##Name(long index, Name##Given value, CBFunctor0 sender = {}) {   \
        if (!MayChange()) return ListResult::noWriteLock;                                   \
        return Write(placeOf##Name.At(index), value, sender, Validate##Name(index, value)); \
    }

#define INDEXED_OWN_SETTER(Name)                                                                  \
  protected:                                                                                      \
    ResultCode Write##Name(long index, Name##Given value, CBFunctor0 sender,                      \
                           const Also& also = nothingElse) {                                      \
        if (!MayChange()) return ListResult::noWriteLock;                                         \
        return Write(placeOf##Name.At(index), value, sender, Validate##Name(index, value), also); \
    }                                                                                             \
                                                                                                  \
  public:                                                                                         \
    virtual ResultCode Set##Name(long index, Name##Given value, CBFunctor0 sender = {})

#define INDEXED_VALIDATOR(Name, rule)                                  \
    virtual ResultCode Validate##Name(long index, Name##Given value) { \
        return Judge(placeOf##Name.At(index), rule(index, value));     \
    }

#define INDEXED_LISTENERS(Name)                                    \
    CSimpleAdvisorSite* Get##Name##NotificationList(long index) {  \
        return GetListeners(placeOf##Name.At(index));              \
    }                                                              \
    virtual void Advise##Name(long index, CBFunctor0 listener) {   \
        Get##Name##NotificationList(index)->Advise(listener);      \
    }                                                              \
    virtual void Unadvise##Name(long index, CBFunctor0 listener) { \
        Get##Name##NotificationList(index)->Unadvise(listener);    \
    }

#define INDEXED_BINDER(Name, Binder, Validator)                                           \
    template <class Self = DerivedElement>                                                \
    auto* Binder(int index) const {                                                       \
        return MakeIndexedBinder(static_cast<const Self*>(this), index, &Self::Set##Name, \
                                 &Self::Get##Name, &Self::Validator, &Self::Advise##Name, \
                                 &Self::Unadvise##Name);                                  \
    }
