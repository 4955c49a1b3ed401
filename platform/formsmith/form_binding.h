// What a form is given for each of its bound objects: the binder of a property, and through it the
// property's value in the shape in which a form holds values, whatever the property's own type is.
#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <variant>

#include "platform/formsmith/fobinder.h"

// Texts are Windows-1252. Check boxes hold 0 or 1, drop-downs the number of the chosen entry.
using FormValue = std::variant<std::int64_t, std::string>;

class FormField {
  public:
    virtual ~FormField() = default;
    virtual FormValue Get() = 0;
    // Both need a value of the alternative that Get answers.
    virtual ResultCode Validate(const FormValue& value) = 0;
    virtual ResultCode Set(const FormValue& value, CBFunctor0 sender) = 0;
    virtual void Advise(CBFunctor0 listener) = 0;
    virtual void Unadvise(CBFunctor0 listener) = 0;
};

template <class T, class G, class S>
class BoundField final : public FormField {
  public:
    explicit BoundField(FOBinderBase<T, G, S>* binder) : m_binder(binder) {}

    FormValue Get() override {
        if constexpr (isText) {
            const char* text = m_binder->Get();
            return std::string(text ? text : "");
        } else {
            return static_cast<std::int64_t>(m_binder->Get());
        }
    }
    ResultCode Validate(const FormValue& value) override {
        return With(value, [&](S converted) { return m_binder->Validate(converted); });
    }
    ResultCode Set(const FormValue& value, CBFunctor0 sender) override {
        return With(value, [&](S converted) { return m_binder->Set(converted, sender); });
    }
    void Advise(CBFunctor0 listener) override { m_binder->Advise(listener); }
    void Unadvise(CBFunctor0 listener) override { m_binder->Unadvise(listener); }

  private:
    static constexpr bool isText = std::is_convertible_v<G, const char*>;

    template <class Call>
    static ResultCode With(const FormValue& value, Call call) {
        if constexpr (isText) {
            std::string text = std::get<std::string>(value);
            return call(text.data());
        } else {
            return call(static_cast<T>(std::get<std::int64_t>(value)));
        }
    }

    FOBinderBase<T, G, S>* m_binder;
};

struct FormBinding {
    // The data tag is that of the object in the form's definition. The source says where the value
    // lies: 2 and 3 stand for a binder.
    template <class T, class G, class S>
    FormBinding(short dataTag, short source, FOBinderBase<T, G, S>* boundBinder)
        : tag(dataTag),
          binder(boundBinder),
          field(boundBinder ? std::make_shared<BoundField<T, G, S>>(boundBinder) : nullptr) {}

    short tag;
    FOBinderVoidStar* binder;
    std::shared_ptr<FormField> field;
};
