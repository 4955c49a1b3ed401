// Where the header of a transaction, or a line, names an element of a list. An element class
// declares it as `inMaster` or `inTarg`, and says in its source file which field it is:
//
//     constinit const NamedIn<TargType> CClass::inTarg{&TargType::GetClass, &TargType::SetClass};
#pragma once

#include "platform/rollbook/element_ref.h"

template <class Place>
struct NamedIn {
    ElementRef (Place::*get)() const;
    void (Place::*set)(const ElementRef&);

    bool Names(const Place& place, const CAbstractEdListElement& element) const {
        return (place.*get)() == element;
    }
    bool Replace(Place& place, const CAbstractEdListElement& element,
                 const CAbstractEdListElement& replacement) const {
        if (!Names(place, element)) return false;
        (place.*set)(replacement);
        return true;
    }
};
