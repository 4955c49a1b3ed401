// The binder of a field whose listeners are kept beside the object that has its value.
#pragma once

#include "frame/field_binders.h"
#include "platform/toolbench/advisor_site.h"

template <class Object, class Set, class Got, class Validate>
BinderOf<Got>* MakeBinderWithSite(Object* object, Set set, Got (Object::*get)() const,
                                  Validate validate, CSimpleAdvisorSite& listeners) {
    using FieldBinders::Bound;
    return new BinderOf<Got>(Bound{object, set}, Bound{object, get}, Bound{object, validate},
                             {&listeners, &CSimpleAdvisorSite::Advise},
                             {&listeners, &CSimpleAdvisorSite::Unadvise});
}
