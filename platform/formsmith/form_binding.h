// What a form is given for each of its bound objects, and through it the property's value in the
// shape in which a form holds values, whatever the property's own type is.
#pragma once

#include <charconv>
#include <concepts>
#include <cstdint>
#include <cstring>
#include <functional>
#include <memory>
#include <string>
#include <utility>
#include <variant>

#include "platform/formsmith/field_texts.h"
#include "platform/formsmith/fobinder.h"
#include "platform/formsmith/form_events.h"
#include "platform/formsmith/pick_list.h"
#include "platform/rollbook/element.h"
#include "platform/rollbook/list_search.h"

class ICalendar;
class TeskTableTag;
enum PopMsgTag : std::int32_t;
using TableProcedure = std::int64_t (*)(TeskTableTag* table, PopMsgTag message, std::int64_t lData1,
                                        std::int64_t lData2);

// Texts are Windows-1252; dates and amounts are texts too. Check boxes hold 0 or 1, radio buttons
// the value of their group, drop-downs the number of the chosen entry or the record number of the
// chosen element.
using FormValue = std::variant<std::int64_t, std::string>;

class FormField {
  public:
    // Gets the new value as the property has it, or the text itself; false refuses it.
    using Accept = std::function<bool(const void* value)>;

    virtual ~FormField() = default;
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
    explicit BoundField(FOBinderBase<T, G, S>* binder) : m_binder(binder) {}

    FormValue Get() override {
        if constexpr (isText) {
            const char* text = m_binder->Get();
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

    FOBinderBase<T, G, S>* m_binder;
};

// One binding for each bound object, in the order of the form's definition. The data tag is that of
// the object there. The source says where the value lies: 2 and 3 stand for a binder, 0 for a place
// in the form's data, 1 for an address.
struct FormBinding {
    // A drop-down over a pick list that is made at run time takes the list over.
    template <class T, class G, class S>
    FormBinding(short dataTag, short source, FOBinderBase<T, G, S>* boundBinder,
                PickListTag* pickList = nullptr)
        : tag(dataTag),
          binder(boundBinder),
          field(boundBinder ? std::make_shared<BoundField<T, G, S>>(boundBinder) : nullptr),
          choices(pickList) {}
    // Texts take their width from the length in the form's definition. Numbers and check boxes are
    // 1, 2 or 4 bytes wide.
    FormBinding(short dataTag, short source, std::size_t offset, std::size_t bytes = 0)
        : tag(dataTag), isMemory(source == 0), offset(offset), width(bytes) {}
    FormBinding(short dataTag, short source, void* place, std::size_t bytes)
        : tag(dataTag), isMemory(source == 1), address(place), width(bytes) {}

    // 58, a sub-form: the data of its fields and the reference value of its procedure.
    template <std::same_as<SubFormProcedure> Procedure>
    FormBinding(short dataTag, void* record, Procedure procedure, void* reference)
        : tag(dataTag), address(record), subForm(procedure), refCon(reference) {}
    // 80, a strip of tabs: the reference value is that of each page's procedure.
    template <std::same_as<TabProcedure> Procedure>
    FormBinding(short dataTag, Procedure procedure, void* reference)
        : tag(dataTag), tabs(procedure), refCon(reference) {}
    // 9, a table.
    template <std::same_as<TableProcedure> Procedure>
    FormBinding(short dataTag, std::size_t rowSize, Procedure procedure)
        : tag(dataTag), width(rowSize), table(procedure) {}
    // 170, a calendar.
    FormBinding(short dataTag, ICalendar* dates) : tag(dataTag), calendar(dates) {}

    short tag;
    FOBinderVoidStar* binder = nullptr;
    std::shared_ptr<FormField> field;
    std::shared_ptr<PickListTag> choices;
    bool isMemory = false;
    void* address = nullptr;
    std::size_t offset = 0;
    std::size_t width = 0;
    SubFormProcedure subForm = nullptr;
    TabProcedure tabs = nullptr;
    TableProcedure table = nullptr;
    ICalendar* calendar = nullptr;
    void* refCon = nullptr;
};
