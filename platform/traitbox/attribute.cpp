/*
 * Carries attribute objects to and from the text values of a container. WriteTo lets the object
 * write its bytes to a buffer and spells them as hexadecimal digits; ReadFrom reverses both steps.
 * The blob is the plain case, a length followed by its bytes. Separately, a set shared by the
 * whole program notes which definitions a purge has found in use.
 */
#include "platform/traitbox/attribute.h"

#include <charconv>
#include <limits>
#include <set>

#include "platform/rollbook/element.h"
#include "platform/toolbench/serialized_record_buffer.h"
#include "platform/traitbox/attribute_container.h"

namespace {

// By name and owner.
std::set<std::pair<std::string, std::string>> usedDefinitions;

}  // namespace

bool CAttributeEx::IsLocked() const { return m_definition && m_definition->IsWriteLocked(); }

ResultCode CAttributeEx::ReadFrom(const CAttributeContainerBase& container, std::string_view name,
                                  std::string_view owner) {
    const std::string* digits = container.Find(name, owner);
    // Each byte takes two digits, so an odd number of them can't be a value written by WriteTo.
    if (!digits || digits->size() % 2 != 0) return Result::fail;
    SerializedRecordBuffer buffer;
    for (const char* pair = digits->c_str(); *pair; pair += 2) {
        unsigned char byte = 0;
        // Both characters must be digits: in "4G" the parser stops after the 4, and the value is
        // refused.
        if (std::from_chars(pair, pair + 2, byte, 16).ptr != pair + 2) return Result::fail;
        buffer.Put(byte);
    }
    return Read(buffer, 0);
}

ResultCode CAttributeEx::WriteTo(CAttributeContainerBase& container, std::string_view name,
                                 std::string_view owner) {
    SerializedRecordBuffer buffer;
    if (const ResultCode result = Write(buffer); Result::Failed(result)) return result;
    std::string digits;
    for (const unsigned char byte : buffer.GetBytes()) {
        // The high half comes first, as ReadFrom expects: 47 gives 2 and 15, hence "2F".
        for (const int half : {byte / 16, byte % 16}) digits += "0123456789ABCDEF"[half];
    }
    return container.Set(name, owner, digits);
}

ResultCode CBlobAttributeEx::Read(SerializedRecordBuffer& buffer, long) {
    Length length = 0;
    if (!buffer.Get(length) || !buffer.GetBytes(length, m_value)) return Result::fail;
    SetDirty(false);
    return Result::ok;
}

ResultCode CBlobAttributeEx::Write(SerializedRecordBuffer& buffer) {
    buffer.Put(static_cast<Length>(m_value.size()));
    buffer.PutBytes(m_value);
    SetDirty(false);
    return Result::ok;
}

ResultCode CBlobAttributeEx::SetValue(std::string_view bytes) {
    // The size is stored as a 32-bit length; a longer value would be cut to a wrong one by the
    // cast in Write.
    if (bytes.size() > std::numeric_limits<Length>::max()) return Result::invalidArgument;
    m_value = bytes;
    SetDirty(true);
    return Result::ok;
}

// Has to come before the containers are cleaned, or uses noted by an earlier purge still count.
void CAttributeCondenseHelper::ClearUsedFlagOnAttributeDefs() { usedDefinitions.clear(); }

void CAttributeCondenseHelper::SetUsedFlag(const std::string& name, const std::string& owner) {
    usedDefinitions.emplace(name, owner);
}

bool CAttributeCondenseHelper::IsUsed(const std::string& name, const std::string& owner) {
    return usedDefinitions.contains({name, owner});
}
