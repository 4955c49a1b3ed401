// Fields that name an element. Lists name each other in circles, so a list's header only declares
// the classes of the others,
//
//     DECLARE_ELEMENT_CLASS(CName);
//
// and its record holds record numbers. What needs the whole class is compiled once, in the file of
// the list that is named:
//
//     template struct ElementClass<CName>;
#pragma once

#include "frame/field_place.h"

template <class Class>
struct ElementClass {
    static CAbstractEdListElement* New(int recNum, FeatureType feature);
    static const Class& FromElement(const CAbstractEdListElement& element);
    static const CAbstractEdListElement& ToElement(const Class& element);
};

template <class Class>
CAbstractEdListElement* ElementClass<Class>::New(int recNum, FeatureType feature) {
    return new Class(recNum, feature);
}
template <class Class>
const Class& ElementClass<Class>::FromElement(const CAbstractEdListElement& element) {
    return static_cast<const Class&>(element);
}
template <class Class>
const CAbstractEdListElement& ElementClass<Class>::ToElement(const Class& element) {
    return element;
}

#define DECLARE_ELEMENT_CLASS(Class) \
    class Class;                     \
    extern template struct ElementClass<Class>

// The place of the record number, or of the embedded element, that names an element of that class.
template <class Class>
struct ReferenceTo : LatePlaceOf<std::int32_t> {
    using LatePlaceOf::LatePlaceOf;
    using Got = const Class&;
    using Given = const Class&;
};

// A record can't name one that isn't in the file. A new element without anything of its own stands
// for none.
inline ResultCode MustBeWritten(const CAbstractEdListElement& named) {
    return named.IsUnsaved() ? ListResult::parentIsNew : Result::ok;
}
