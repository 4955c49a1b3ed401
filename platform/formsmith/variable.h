// A value that a form edits until it is closed, and that nobody else watches.
#pragma once

#include "platform/formsmith/fobinder.h"

template <class T>
class FormVariable {
  public:
    explicit FormVariable(const T& value) : m_value(value) {}

    T Get() { return m_value; }
    ResultCode Set(const T& value, CBFunctor0) {
        m_value = value;
        return Result::ok;
    }
    FOBinder<T, T, const T&>* Binder() {
        return new FOBinder<T, T, const T&>({this, &FormVariable::Set}, {this, &FormVariable::Get},
                                            {}, {}, {});
    }

  private:
    T m_value;
};
