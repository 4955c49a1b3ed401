// Makes the binder of a form field from the members of an object, in the order of FOBinder:
//
//     MakeBinder(this, &CAccnt::SetType, &CAccnt::GetType, &CAccnt::OnValidateType,
//                &CAccnt::AdviseType, &CAccnt::UnadviseType)
//
// The getter gives the binder its types. Any other member may be nullptr.
#pragma once

#include <cstddef>
#include <type_traits>

#include "platform/formsmith/fobinder.h"

namespace FieldBinders {

template <class Got>
using Value = std::remove_cvref_t<Got>;
template <class Got>
using Given = std::conditional_t<std::is_pointer_v<Got>, Got, const Value<Got>&>;

// Becomes the functor that its place among the binder's arguments asks for. A binder changes the
// object that made it, also when that was const.
template <class Object, class Member>
struct Bound {
    const Object* object;
    Member member;

    template <class Answer, class... Arguments>
    operator CBFunctor<Answer, Arguments...>() const {
        if constexpr (std::is_null_pointer_v<Member>) {
            return {};
        } else {
            return {const_cast<Object*>(object), member};
        }
    }
};
template <class Object, class Member>
Bound(const Object*, Member) -> Bound<Object, Member>;

}  // namespace FieldBinders

template <class Got>
using BinderOf = FOBinder<FieldBinders::Value<Got>, Got, FieldBinders::Given<Got>>;
template <class Got>
using IndexedBinderOf = FOIndexedBinder<FieldBinders::Value<Got>, Got, FieldBinders::Given<Got>>;

template <class Object, class Set, class Got, class Owner, class Validate = std::nullptr_t,
          class Advise = std::nullptr_t>
BinderOf<Got>* MakeBinder(const Object* object, Set set, Got (Owner::*get)() const,
                          Validate validate = {}, Advise advise = {}, Advise unadvise = {}) {
    using FieldBinders::Bound;
    return new BinderOf<Got>(Bound{object, set}, Bound{object, get}, Bound{object, validate},
                             Bound{object, advise}, Bound{object, unadvise});
}

// For one entry of an array, whose members take its index first.
template <class Object, class Set, class Got, class Owner, class Index,
          class Validate = std::nullptr_t, class Advise = std::nullptr_t>
IndexedBinderOf<Got>* MakeIndexedBinder(const Object* object, int index, Set set,
                                        Got (Owner::*get)(Index) const, Validate validate = {},
                                        Advise advise = {}, Advise unadvise = {}) {
    using FieldBinders::Bound;
    return new IndexedBinderOf<Got>(index, Bound{object, set}, Bound{object, get},
                                    Bound{object, validate}, Bound{object, advise},
                                    Bound{object, unadvise});
}
