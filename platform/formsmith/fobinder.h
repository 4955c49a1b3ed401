// A form binder ties one field of a form to one property of an object. It keeps no value: it is
// the functors that set, read and check the property and that add and remove a listener, chosen
// by whoever builds it. The form that gets a binder deletes it; the bound object outlives both.
//
// T is the property's type, G what the getter returns, S what the setter and the validator take.
#pragma once

#include <cstddef>
#include <memory>
#include <source_location>
#include <string>
#include <type_traits>

#include "platform/basekit/ops.h"
#include "platform/basekit/result.h"
#include "platform/toolbench/functor.h"

class FOBinderVoidStar {
  public:
    // Calls back once with a pointer to the current value, which may be a copy that lives no
    // longer than the call. For a text pointer it is the pointer itself.
    virtual void GetAsVoidStar(CBFunctor1<const void*> callback) = 0;
    virtual std::size_t GetSize() = 0;
    virtual ~FOBinderVoidStar() = default;

    // The most characters of a text whose type doesn't tell; 0 is no limit.
    std::size_t m_longest = 0;
};

template <class T, class G, class S>
class FOBinderBase : public FOBinderVoidStar {
  public:
    void GetAsVoidStar(CBFunctor1<const void*> callback) override {
        if constexpr (std::is_pointer_v<T>) {
            callback(Get());
        } else {
            const T& value = Get();
            callback(std::addressof(value));
        }
    }

    // The listener `sender` isn't told of the change that it makes.
    virtual ResultCode Set(S value, CBFunctor0 sender) = 0;
    virtual G Get() = 0;
    virtual ResultCode Validate(S value) = 0;
    virtual void Advise(CBFunctor0 listener) = 0;
    virtual void Unadvise(CBFunctor0 listener) = 0;

  protected:
    static void Check(bool holds, const char* condition, std::source_location where) {
        if (Util::Ops::Verify(holds, condition, where)) return;
        Util::Ops::Log(Util::Ops::cannotContinue,
                       std::string("Cannot Continue--check for ") + condition + " failed.");
    }
    static void CheckFunctors(bool get, bool advise, bool unadvise, std::source_location where) {
        Check(get, "bool (get)", where);
        Check(advise == unadvise, "bool (m_advise) == bool (m_unadvise)", where);
    }
};

// Without a setter the field is read-only; without a validator every value is valid.
template <class T, class G, class S>
class FOBinder final : public FOBinderBase<T, G, S> {
  public:
    FOBinder(CBFunctor2wRet<S, CBFunctor0, ResultCode> set, CBFunctor0wRet<G> get,
             CBFunctor1wRet<S, ResultCode> validate, CBFunctor1<CBFunctor0> advise,
             CBFunctor1<CBFunctor0> unadvise,
             std::source_location where = std::source_location::current())
        : m_set(set), m_get(get), m_validate(validate), m_advise(advise), m_unadvise(unadvise) {
        this->CheckFunctors(bool(m_get), bool(m_advise), bool(m_unadvise), where);
    }

    std::size_t GetSize() override { return sizeof(T); }
    ResultCode Set(S value, CBFunctor0 sender) override {
        return m_set ? m_set(value, sender) : Result::fail;
    }
    G Get() override { return m_get(); }
    ResultCode Validate(S value) override { return m_validate ? m_validate(value) : Result::ok; }
    void Advise(CBFunctor0 listener) override {
        if (m_advise) m_advise(listener);
    }
    void Unadvise(CBFunctor0 listener) override {
        if (m_unadvise) m_unadvise(listener);
    }

  private:
    CBFunctor2wRet<S, CBFunctor0, ResultCode> m_set;
    CBFunctor0wRet<G> m_get;
    CBFunctor1wRet<S, ResultCode> m_validate;
    CBFunctor1<CBFunctor0> m_advise;
    CBFunctor1<CBFunctor0> m_unadvise;
};

// Binds one entry of an indexed property, such as a line of an address: every functor gets the
// index as its first argument.
template <class T, class G, class S>
class FOIndexedBinder final : public FOBinderBase<T, G, S> {
  public:
    FOIndexedBinder(int index, CBFunctor3wRet<int, S, CBFunctor0, ResultCode> set,
                    CBFunctor1wRet<int, G> get, CBFunctor2wRet<int, S, ResultCode> validate,
                    CBFunctor2<int, CBFunctor0> advise, CBFunctor2<int, CBFunctor0> unadvise,
                    std::source_location where = std::source_location::current())
        : m_index(index),
          m_set(set),
          m_get(get),
          m_validate(validate),
          m_advise(advise),
          m_unadvise(unadvise) {
        this->CheckFunctors(bool(m_get), bool(m_advise), bool(m_unadvise), where);
    }

    std::size_t GetSize() override { return 0; }
    ResultCode Set(S value, CBFunctor0 sender) override {
        return m_set ? m_set(m_index, value, sender) : Result::fail;
    }
    G Get() override { return m_get(m_index); }
    ResultCode Validate(S value) override {
        return m_validate ? m_validate(m_index, value) : Result::ok;
    }
    void Advise(CBFunctor0 listener) override {
        if (m_advise) m_advise(m_index, listener);
    }
    void Unadvise(CBFunctor0 listener) override {
        if (m_unadvise) m_unadvise(m_index, listener);
    }

  private:
    int m_index;
    CBFunctor3wRet<int, S, CBFunctor0, ResultCode> m_set;
    CBFunctor1wRet<int, G> m_get;
    CBFunctor2wRet<int, S, ResultCode> m_validate;
    CBFunctor2<int, CBFunctor0> m_advise;
    CBFunctor2<int, CBFunctor0> m_unadvise;
};
