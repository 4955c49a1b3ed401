// Receives the values of fields from a list's dictionary, each with its kind: as a text for people,
// or as itself for those who calculate or sort with it.
#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <variant>
#include <vector>

#include "platform/basekit/baltype.h"
#include "platform/basekit/datetype32.h"

namespace OvEnumerations {
enum ListFieldType : std::int32_t {
    FIELD_TEXT = 1,
    FIELD_ICON = 2,    // the handle of a picture
    FIELD_AMOUNT = 4,  // BalType
    FIELD_DATE = 5,    // DateType32
    FIELD_SHORT = 6,
    FIELD_LONG = 7,
    FIELD_RATE = 9,     // float
    FIELD_RECORD = 10,  // a block that begins with a record number of 32 bits
    FIELD_PICTURE_TEXT = 11,
};
}  // namespace OvEnumerations

class Bucket {
  public:
    // The element that a field names; 0 for none.
    struct RecordNumber {
        std::int32_t recNum;
    };

    // `data` points to a value of the kind; for a text to its first character.
    void AppendObject(OvEnumerations::ListFieldType kind, const void* data);
    void AppendText(const std::string& text) {
        AppendObject(OvEnumerations::FIELD_TEXT, text.c_str());
    }

    std::size_t GetCount() const { return m_objects.size(); }
    OvEnumerations::ListFieldType GetKind(std::size_t index = 0) const {
        return m_objects.at(index).kind;
    }
    // Nothing when there is no such value, or it is of another type.
    template <class T>
    std::optional<T> Get(std::size_t index = 0) const {
        const T* value = index < GetCount() ? std::get_if<T>(&m_objects[index].value) : nullptr;
        return value ? std::optional<T>(*value) : std::nullopt;
    }

  private:
    struct Object {
        OvEnumerations::ListFieldType kind;
        std::variant<std::string, void*, BalType, DateType32, std::int16_t, std::int32_t, float,
                     RecordNumber>
            value;
    };
    std::vector<Object> m_objects;
};
