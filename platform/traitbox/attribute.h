// Attributes that are more than a text: objects that write themselves as bytes and read themselves
// back. A container keeps those bytes as hexadecimal digits.
#pragma once

#include <cstdint>
#include <string>
#include <string_view>

#include "platform/basekit/result.h"

class CAbstractEdListElement;
class CAttributeContainerBase;
class SerializedRecordBuffer;

class CAttributeEx {
  public:
    // One that was made by Clone isn't stored anywhere yet.
    enum State : std::uint32_t { original = 0, cloned = 1 };

    // The definition, which may be missing, outlives the attribute.
    explicit CAttributeEx(const CAbstractEdListElement* definition = nullptr,
                          bool isCustField = false)
        : m_definition(definition), m_isCustField(isCustField) {}
    CAttributeEx(const CAttributeEx&) = default;
    CAttributeEx& operator=(const CAttributeEx&) = default;
    virtual ~CAttributeEx() = default;

    // Changed since it was read or written.
    virtual bool IsDirty() const { return m_isDirty; }
    // Whether its definition has the write lock.
    virtual bool IsLocked() const;
    virtual ResultCode Read(SerializedRecordBuffer& buffer, long version) = 0;
    virtual ResultCode Write(SerializedRecordBuffer& buffer) = 0;
    // The caller deletes it.
    virtual CAttributeEx* Clone() const = 0;
    virtual bool IsCustField() const { return m_isCustField; }
    // Of what Write writes, and of the value in that.
    virtual std::size_t GetDiskSize() const = 0;
    virtual std::size_t GetValueSize() const = 0;

    void SetDirty(bool dirty) { m_isDirty = dirty; }
    State GetState() const { return m_state; }

    // Reading fails when the container has no such attribute.
    ResultCode ReadFrom(const CAttributeContainerBase& container, std::string_view name,
                        std::string_view owner);
    ResultCode WriteTo(CAttributeContainerBase& container, std::string_view name,
                       std::string_view owner);

  protected:
    template <class Attribute>
    static Attribute* CloneOf(const Attribute& attribute) {
        auto* clone = new Attribute;
        *clone = attribute;
        static_cast<CAttributeEx*>(clone)->m_state = cloned;
        return clone;
    }

  private:
    const CAbstractEdListElement* m_definition;
    bool m_isCustField;
    bool m_isDirty = false;
    State m_state = original;
};

// Any bytes, stored as they are.
class CBlobAttributeEx : public CAttributeEx {
  public:
    using CAttributeEx::CAttributeEx;

    ResultCode Read(SerializedRecordBuffer& buffer, long version) override;
    ResultCode Write(SerializedRecordBuffer& buffer) override;
    CAttributeEx* Clone() const override { return CloneOf(*this); }
    std::size_t GetDiskSize() const override { return sizeof(Length) + GetValueSize(); }
    std::size_t GetValueSize() const override { return m_value.size(); }

    const std::string& GetValue() const { return m_value; }
    ResultCode SetValue(std::string_view bytes);

  private:
    using Length = std::uint32_t;

    std::string m_value;
};

// A purge learns which definitions are still needed: each attribute that the cleaning of a
// container leaves there counts as a use of its definition.
struct CAttributeCondenseHelper {
    static void ClearUsedFlagOnAttributeDefs();
    static void SetUsedFlag(const std::string& name, const std::string& owner);
    static bool IsUsed(const std::string& name, const std::string& owner);
};
