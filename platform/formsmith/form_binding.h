// What a form is given for its objects. Each binding names its object; the order means nothing, and
// what kind of object that is stands only in the form's definition:
//
//     {{nameField, account.ListNameBinder()},                        a property
//      {typeField, account.AccountTypeBinder(), BuildTypes()},       ... with a pick list
//      {shipToField, name.ComboBoxBinder(), &name.GetShipToCombo()}, ... with a combo box
//      {titleField, &m_title},                                       a variable
//      {notesField, &VehicleType::description},                      a member of the form's data
//      {ratesForm, RatesProc, this}}                                 a sub-form
//
// A form is refused when an object lacks its binding, when a binding names no object, and when the
// property isn't of the object's kind.
#pragma once

#include <concepts>
#include <cstdint>
#include <cstring>
#include <functional>
#include <memory>
#include <type_traits>
#include <utility>

#include "platform/formsmith/form_events.h"
#include "platform/formsmith/form_field.h"
#include "platform/formsmith/pick_list.h"

class ComboBox;
class ICalendar;
class TableSourceBase;
class TeskTableTag;
enum PopMsgTag : std::int32_t;
using TableProcedure = std::int64_t (*)(TeskTableTag* table, PopMsgTag message, std::int64_t lData1,
                                        std::int64_t lData2);

// What a tab's procedure is told: before the tab comes to the front, which 1 refuses, and after.
enum TabMsgType : std::int32_t { tabActivates = 3, tabShown = 5 };
using TabSetProcedure = std::int64_t (*)(FormWinTag* form, TabMsgType message, short tab);

// What a field can hold without a binder.
template <class T>
concept FormVariableType = std::is_array_v<T> || std::is_arithmetic_v<T> || std::is_enum_v<T> ||
    std::same_as<T, DateType32> || std::same_as<T, BalType> || std::same_as<T, Util::TString> ||
    std::same_as<T, std::string> || std::derived_from<T, CAbstractEdListElement>;

// Binds what lies in memory. It has neither rules nor listeners.
template <class T>
class MemoryBinder final : public FOBinderBase<T, const T&, const T&> {
  public:
    explicit MemoryBinder(std::function<T&()> find) : m_find(std::move(find)) {}

    std::size_t GetSize() override { return sizeof(T); }
    const T& Get() override { return m_find(); }
    ResultCode Set(const T& value, CBFunctor0) override {
        if constexpr (std::is_array_v<T>) {
            std::memcpy(m_find(), value, sizeof(T));
        } else {
            m_find() = value;
        }
        return Result::ok;
    }
    ResultCode Validate(const T&) override { return Result::ok; }
    void Advise(CBFunctor0) override {}
    void Unadvise(CBFunctor0) override {}

  private:
    std::function<T&()> m_find;
};

// What a drop-down offers, where its definition doesn't say.
struct BoundChoices {
    BoundChoices() = default;
    BoundChoices(std::unique_ptr<PickListTag> list) : choices(std::move(list)) {}
    // A list that the caller goes on changing while the form is open.
    BoundChoices(std::shared_ptr<PickListTag> list) : choices(std::move(list)) {}
    // A combo box stays with its owner.
    BoundChoices(ComboBox* combo);

    std::shared_ptr<Choices> choices;
};

struct FormBinding {
    // Takes the binder over, so no binder may be given twice: radio buttons share one through
    // `group` in the definition.
    template <class T, class G, class S>
    FormBinding(int objectId, FOBinderBase<T, G, S>* binder, BoundChoices offered = {})
        : object(objectId), choices(std::move(offered.choices)) {
        if (!binder) return;
        makeField = [owned = std::shared_ptr<FOBinderBase<T, G, S>>(binder)](void* const&) {
            return std::make_shared<BoundField<T, G, S>>(owned);
        };
    }
    // The variable outlives the form. Of a text, this is the address of the whole array.
    template <FormVariableType T>
    FormBinding(int objectId, T* variable, BoundChoices offered = {})
        : FormBinding(objectId, new MemoryBinder<T>([=]() -> T& { return *variable; }),
                      std::move(offered)) {
        isInMemory = true;
    }
    // The form's data may become another record while the form is open.
    template <FormVariableType T, class Record>
    FormBinding(int objectId, T Record::*member, BoundChoices offered = {})
        : object(objectId), choices(std::move(offered.choices)), isInMemory(true) {
        makeField = [=](void* const& data) -> std::shared_ptr<FormField> {
            if (!data) return nullptr;
            return std::make_shared<BoundField<T, const T&, const T&>>(
                std::make_shared<MemoryBinder<T>>(
                    [member, &data]() -> T& { return static_cast<Record*>(data)->*member; }));
        };
    }

    // A sub-form, with the reference value of its procedure and the data of its fields.
    FormBinding(int objectId, SubFormProcedure procedure, void* reference, void* record = nullptr)
        : object(objectId), subForm(procedure), refCon(reference), data(record) {}
    // A strip of tabs whose pages are sub-forms, with the reference value of their procedures.
    FormBinding(int objectId, TabProcedure procedure, void* reference)
        : object(objectId), pages(procedure), refCon(reference) {}
    // A strip of tabs whose pages are bound with the form needs a binding only for this.
    FormBinding(int objectId, TabSetProcedure procedure) : object(objectId), tabSet(procedure) {}
    // A table, whose source outlives the form or goes with it.
    FormBinding(int objectId, TableSourceBase* rows)
        : object(objectId), source(std::shared_ptr<TableSourceBase>(), rows) {}
    FormBinding(int objectId, std::shared_ptr<TableSourceBase> rows)
        : object(objectId), source(std::move(rows)) {}
    FormBinding(int objectId, TableProcedure procedure) : object(objectId), table(procedure) {}
    FormBinding(int objectId, ICalendar* dates) : object(objectId), calendar(dates) {}

    int object;
    // Gets the place where the form keeps the address of its data.
    std::function<std::shared_ptr<FormField>(void* const& data)> makeField;
    std::shared_ptr<Choices> choices;
    bool isInMemory = false;
    SubFormProcedure subForm = nullptr;
    TabProcedure pages = nullptr;
    TabSetProcedure tabSet = nullptr;
    std::shared_ptr<TableSourceBase> source;
    TableProcedure table = nullptr;
    ICalendar* calendar = nullptr;
    void* refCon = nullptr;
    void* data = nullptr;
};
