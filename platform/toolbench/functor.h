// Callback functors: a function, or a member function with its object, bound to be called later.
// They are copied by value, own nothing, and compare equal when they are bound to the same
// target, so that a listener can be found again. An unbound functor counts as absent.
#pragma once

#include <cstring>
#include <type_traits>

template <class R, class... Args>
class CBFunctor {
  public:
    CBFunctor() = default;
    CBFunctor(R (*function)(Args...)) : m_translate(function ? &CallFunction : nullptr) {
        if (function) Keep(function);
    }
    template <class T, class Member>
    requires std::is_member_function_pointer_v<Member> CBFunctor(T* object, Member member)
        : m_object(const_cast<std::remove_const_t<T>*>(object)),
          m_translate(&CallMember<T, Member>) {
        Keep(member);
    }

    R operator()(Args... args) const { return m_translate(*this, static_cast<Args>(args)...); }
    explicit operator bool() const { return m_translate != nullptr; }
    bool operator==(const CBFunctor& other) const {
        return m_object == other.m_object && m_translate == other.m_translate &&
               std::memcmp(m_target, other.m_target, sizeof m_target) == 0;
    }

  private:
    using Translator = R (*)(const CBFunctor&, Args...);

    template <class Target>
    void Keep(Target target) {
        static_assert(sizeof target <= sizeof m_target);
        std::memcpy(m_target, &target, sizeof target);
    }
    template <class Target>
    Target Kept() const {
        Target target;
        std::memcpy(&target, m_target, sizeof target);
        return target;
    }
    static R CallFunction(const CBFunctor& self, Args... args) {
        return self.template Kept<R (*)(Args...)>()(static_cast<Args>(args)...);
    }
    template <class T, class Member>
    static R CallMember(const CBFunctor& self, Args... args) {
        return (static_cast<T*>(self.m_object)->*self.template Kept<Member>())(
            static_cast<Args>(args)...);
    }

    void* m_object = nullptr;
    alignas(void*) unsigned char m_target[2 * sizeof(void*)] = {};
    Translator m_translate = nullptr;
};

using CBFunctor0 = CBFunctor<void>;
template <class R>
using CBFunctor0wRet = CBFunctor<R>;
template <class A>
using CBFunctor1 = CBFunctor<void, A>;
template <class A, class R>
using CBFunctor1wRet = CBFunctor<R, A>;
template <class A, class B>
using CBFunctor2 = CBFunctor<void, A, B>;
template <class A, class B, class R>
using CBFunctor2wRet = CBFunctor<R, A, B>;
template <class A, class B, class C, class R>
using CBFunctor3wRet = CBFunctor<R, A, B, C>;
