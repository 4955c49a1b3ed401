// The property behind a field, in the shape in which a form holds values, whatever the property's
// own type is.
#pragma once

#include <charconv>
#include <concepts>
#include <cstdint>
#include <cstring>
#include <functional>
#include <memory>
#include <string>
#include <utility>

#include "platform/formsmith/field_texts.h"
#include "platform/formsmith/fobinder.h"
#include "platform/formsmith/form_value.h"
#include "platform/rollbook/element.h"
#include "platform/rollbook/list_search.h"

class FormField {
  public:
    // Gets the new value as the property has it, or the text itself; false refuses it.
    using Accept = std::function<bool(const void* value)>;

    enum class Type { text, number, date, amount, element };

    virtual ~FormField() = default;
    virtual Type GetType() const = 0;
    virtual FormValue Get() = 0;
    // What was typed, as a number where the property is one.
    FormValue Read(const std::string& text) {
        std::int64_t number = 0;
        const char* end = text.data() + text.size();
        const auto read = std::from_chars(text.data(), end, number);
        const bool isNumber = std::holds_alternative<std::int64_t>(Get());
        if (!isNumber || read.ec != std::errc() || read.ptr != end) return text;
        return number;
    }
    // Whether the property's type has such a value. If not, the hint says what it takes.
    virtual bool CanHold(const FormValue& value) = 0;
    virtual short GetHint() { return wholeNumberHint; }
    // Offers a value that the property can hold to `accepts` and to the property's validator, and
    // then sets it. What `accepts` refuses answers Result::fail.
    virtual ResultCode Set(const FormValue& value, const Accept& accepts, CBFunctor0 sender) = 0;
    // The most characters that the property has room for; 0 is no limit.
    virtual std::size_t GetLongest() const { return 0; }
    // The list whose elements the property names; null for all others.
    virtual EdListTag* GetList() { return nullptr; }
    virtual void Advise(CBFunctor0 listener) = 0;
    virtual void Unadvise(CBFunctor0 listener) = 0;

    // How numbers and dates are written, see FormWinSetObjFormat.
    int m_format = 0;
};

template <class T, class G, class S>
class BoundField final : public FormField {
  public:
    using Binder = FOBinderBase<T, G, S>;
    explicit BoundField(std::shared_ptr<Binder> binder) : m_binder(std::move(binder)) {}
    // The binder stays the caller's.
    explicit BoundField(Binder* binder) : m_binder(std::shared_ptr<Binder>(), binder) {}

    Type GetType() const override {
        if (isText || std::same_as<T, Util::TString> || std::same_as<T, std::string>)
            return Type::text;
        if (isElement) return Type::element;
        if (std::same_as<T, DateType32>) return Type::date;
        return isShownAsText ? Type::amount : Type::number;
    }
    FormValue Get() override {
        if constexpr (isText) {
            const char* text = m_binder->Get();
            // A text in a record may fill its array to the end.
            if constexpr (std::is_array_v<T>) return std::string(text, strnlen(text, sizeof(T)));
            return std::string(text ? text : "");
        } else if constexpr (isElement) {
            const T& element = m_binder->Get();
            return std::int64_t{element.GetRecNum()};
        } else if constexpr (isShownAsText) {
            return WriteField(m_binder->Get(), m_format);
        } else {
            return static_cast<std::int64_t>(m_binder->Get());
        }
    }
    bool CanHold(const FormValue& value) override {
        const std::int64_t* number = std::get_if<std::int64_t>(&value);
        if constexpr (isText) {
            return !number;
        } else if constexpr (isElement) {
            return number;
        } else if constexpr (isShownAsText) {
            T read{};
            return !number && ReadField(std::get<std::string>(value), m_format, read);
        } else {
            return number && static_cast<std::int64_t>(static_cast<T>(*number)) == *number;
        }
    }
    short GetHint() override {
        if constexpr (isShownAsText) return FieldHint(T{}, m_format);
        return FormField::GetHint();
    }
    ResultCode Set(const FormValue& value, const Accept& accepts, CBFunctor0 sender) override {
        const auto set = [&](auto& converted, const void* entered) {
            if (!accepts(entered)) return Result::fail;
            const ResultCode result = m_binder->Validate(converted);
            return Result::Failed(result) ? result : m_binder->Set(converted, sender);
        };
        if constexpr (std::is_array_v<T>) {
            const std::string& text = std::get<std::string>(value);
            T characters{};
            if (text.size() >= sizeof characters) return ListResult::textTooLong;
            std::memcpy(characters, text.data(), text.size());
            return set(characters, characters);
        } else if constexpr (isText) {
            std::string text = std::get<std::string>(value);
            char* characters = text.data();
            return set(characters, characters);
        } else if constexpr (isElement) {
            const auto element = EdListInstantiateClass(
                GetList(), static_cast<int>(std::get<std::int64_t>(value)), featurePlain);
            return set(static_cast<T&>(*element), element.get());
        } else {
            T converted{};
            if constexpr (isShownAsText) {
                ReadField(std::get<std::string>(value), m_format, converted);
            } else {
                converted = static_cast<T>(std::get<std::int64_t>(value));
            }
            return set(converted, &converted);
        }
    }
    std::size_t GetLongest() const override {
        return std::is_array_v<T> ? sizeof(T) - 1 : m_binder->m_longest;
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
    static constexpr bool isShownAsText =
        !isText && !isElement && !std::is_integral_v<T> && !std::is_enum_v<T>;

    std::shared_ptr<Binder> m_binder;
};
