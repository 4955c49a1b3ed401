// What a form is given for each of its bound objects: the binder of a property, and through it the
// property's value in the shape in which a form holds values, whatever the property's own type is.
#pragma once

#include <cstdint>
#include <functional>
#include <memory>
#include <string>
#include <variant>

#include "platform/formsmith/fobinder.h"
#include "platform/rollbook/element.h"
#include "platform/rollbook/list_search.h"

// Texts are Windows-1252. Check boxes hold 0 or 1, drop-downs the number of the chosen entry or the
// record number of the chosen element.
using FormValue = std::variant<std::int64_t, std::string>;

class FormField {
  public:
    // Gets the new value as the property has it, or the text itself; false refuses it.
    using Accept = std::function<bool(const void* value)>;

    virtual ~FormField() = default;
    virtual FormValue Get() = 0;
    // Offers a value of the alternative that Get answers to `accepts` and to the property's
    // validator, and then sets it. What `accepts` refuses answers Result::invalidArgument.
    virtual ResultCode Set(const FormValue& value, const Accept& accepts, CBFunctor0 sender) = 0;
    // The list whose elements the property names; null for all others.
    virtual EdListTag* GetList() { return nullptr; }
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
        } else if constexpr (isElement) {
            const T& element = m_binder->Get();
            return std::int64_t{element.GetRecNum()};
        } else {
            return static_cast<std::int64_t>(m_binder->Get());
        }
    }
    ResultCode Set(const FormValue& value, const Accept& accepts, CBFunctor0 sender) override {
        const auto set = [&](S converted, const void* entered) {
            if (!accepts(entered)) return Result::invalidArgument;
            const ResultCode result = m_binder->Validate(converted);
            return Result::Failed(result) ? result : m_binder->Set(converted, sender);
        };
        if constexpr (isText) {
            std::string text = std::get<std::string>(value);
            return set(text.data(), text.data());
        } else if constexpr (isElement) {
            const auto element = EdListInstantiateClass(
                GetList(), static_cast<int>(std::get<std::int64_t>(value)), featurePlain);
            return set(static_cast<T&>(*element), element.get());
        } else {
            T number = static_cast<T>(std::get<std::int64_t>(value));
            return set(number, &number);
        }
    }
    EdListTag* GetList() override {
        if constexpr (isElement) {
            const T& element = m_binder->Get();
            return element.GetList();
        } else {
            return nullptr;
        }
    }
    void Advise(CBFunctor0 listener) override { m_binder->Advise(listener); }
    void Unadvise(CBFunctor0 listener) override { m_binder->Unadvise(listener); }

  private:
    static constexpr bool isText = std::is_convertible_v<G, const char*>;
    static constexpr bool isElement = std::is_base_of_v<CAbstractEdListElement, T>;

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
