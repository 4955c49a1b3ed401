// Binders that are made of two functions, for what is neither a property of an element nor a plain
// variable. They have no listeners: whoever changes the value elsewhere refreshes the field.
#pragma once

#include <functional>
#include <memory>
#include <utility>

#include "platform/formsmith/fobinder.h"
#include "platform/rollbook/element.h"
#include "platform/rollbook/list_search.h"

template <class T, class G = const T&>
class FunctionBinder : public FOBinderBase<T, G, const T&> {
  public:
    FunctionBinder(std::function<G()> get, std::function<ResultCode(const T&)> set)
        : m_get(std::move(get)), m_set(std::move(set)) {}

    std::size_t GetSize() override { return sizeof(T); }
    G Get() override { return m_get(); }
    ResultCode Set(const T& value, CBFunctor0) override { return m_set(value); }
    ResultCode Validate(const T&) override { return Result::ok; }
    void Advise(CBFunctor0) override {}
    void Unadvise(CBFunctor0) override {}

  private:
    const std::function<G()> m_get;
    const std::function<ResultCode(const T&)> m_set;
};

// For an element of the list that is held as its record number.
inline FunctionBinder<CAbstractEdListElement>* NewRecNumBinder(OvEnumerations::EdListTypeType list,
                                                               std::function<int()> get,
                                                               std::function<ResultCode(int)> set) {
    const std::shared_ptr<CAbstractEdListElement> shown =
        EdListInstantiateClass(EdListTypeToList(list), 0, featurePlain);
    return new FunctionBinder<CAbstractEdListElement>(
        [=]() -> const CAbstractEdListElement& {
            shown->SetRecNum(get());
            return *shown;
        },
        [=](const CAbstractEdListElement& chosen) { return set(chosen.GetRecNum()); });
}
