#include "platform/rollbook/bucket.h"

#include <cstring>

using namespace OvEnumerations;

void Bucket::AppendObject(ListFieldType kind, const void* data) {
    // Rows are packed, so that a value may lie anywhere.
    const auto append = [&](auto value) {
        std::memcpy(&value, data, sizeof value);
        m_objects.push_back({kind, value});
    };
    switch (kind) {
        case FIELD_TEXT:
        case FIELD_PICTURE_TEXT:
            return m_objects.push_back({kind, std::string(static_cast<const char*>(data))});
        case FIELD_ICON:
            return append(static_cast<void*>(nullptr));
        case FIELD_AMOUNT:
            return append(BalType{});
        case FIELD_DATE:
            return append(DateType32{});
        case FIELD_SHORT:
            return append(std::int16_t{});
        case FIELD_LONG:
            return append(std::int32_t{});
        case FIELD_RATE:
            return append(float{});
        case FIELD_RECORD:
            return append(RecordNumber{});
    }
}
