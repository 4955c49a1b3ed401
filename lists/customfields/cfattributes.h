// The data type of a custom field as the company file keeps it: two attributes of the field's
// definition, one for the format and one for the choices of a pick list. Other libraries read their
// bytes too. A text stands behind its length of 16 bits; one that is too long for that is refused.
#pragma once

#include <cstdint>
#include <vector>

#include "lists/customfields/customfieldsdatatype.h"
#include "platform/traitbox/attribute.h"
#include "platform/windows/guid.h"

class CAttributeDef;

// Type id (32 bits), version (16), required in transactions and in lists (8 each), the kinds of
// items for both (8 each), 16 reserved bits; then name, pattern, error text and hint.
class CCFFormatAttributeEx : public CBlobAttributeEx {
  public:
    using CFItemType = CustomFieldsDataType::CFItemType;

    CCFFormatAttributeEx() = default;
    explicit CCFFormatAttributeEx(CAttributeDef* definition);
    // A copy has the format, and is a new attribute otherwise.
    CCFFormatAttributeEx(const CCFFormatAttributeEx& other)
        : CBlobAttributeEx(), m_type(other.m_type), m_reserved(other.m_reserved) {}
    CCFFormatAttributeEx& operator=(const CCFFormatAttributeEx&) = default;

    static const GUID& GetOwnerGUID();

    // A value that is damaged is refused, and changes nothing.
    ResultCode Read(SerializedRecordBuffer& buffer, long version) override;
    ResultCode Write(SerializedRecordBuffer& buffer) override;
    CAttributeEx* Clone() const override { return CloneOf(*this); }
    std::size_t GetValueSize() const override;

    // All of a data type but its choices.
    void CopyFrom(const CustomFieldsDataType& type);
    void CopyTo(CustomFieldsDataType& type) const;

    int GetTypeId() const { return m_type.GetTypeId(); }
    ResultCode SetTypeId(int id) { return Changed(m_type.SetTypeId(id)); }
    short GetVersion() const { return m_type.GetVersion(); }
    ResultCode SetVersion(short version) { return Changed(m_type.SetVersion(version)); }
    const Util::TString& GetName() const { return m_type.GetName(); }
    ResultCode SetName(const Util::TString& name) { return Changed(m_type.SetName(name)); }
    const Util::TString& GetPattern() const { return m_type.GetPattern(); }
    ResultCode SetPattern(const Util::TString& text) { return Changed(m_type.SetPattern(text)); }
    const Util::TString& GetHintText() const { return m_type.GetHintText(); }
    ResultCode SetHintText(const Util::TString& text) { return Changed(m_type.SetHintText(text)); }
    const Util::TString& GetErrorText() const { return m_type.GetErrorText(); }
    ResultCode SetErrorText(const Util::TString& text) {
        return Changed(m_type.SetErrorText(text));
    }
    bool GetListRequire() const { return m_type.GetListRequire(); }
    ResultCode SetListRequire(bool required) { return Changed(m_type.SetListRequire(required)); }
    bool GetTxnRequire() const { return m_type.GetTxnRequire(); }
    ResultCode SetTxnRequire(bool required) { return Changed(m_type.SetTxnRequire(required)); }
    bool GetListRequireItemTypes(CFItemType kind) const {
        return m_type.GetListRequireItemTypes(kind);
    }
    ResultCode SetListRequireItemTypes(CFItemType kind, bool required) {
        return Changed(m_type.SetListRequireItemTypes(kind, required));
    }
    bool GetTxnRequireItemTypes(CFItemType kind) const {
        return m_type.GetTxnRequireItemTypes(kind);
    }
    ResultCode SetTxnRequireItemTypes(CFItemType kind, bool required) {
        return Changed(m_type.SetTxnRequireItemTypes(kind, required));
    }

  private:
    ResultCode Changed(ResultCode result);

    CustomFieldsDataType m_type;
    std::uint16_t m_reserved = 0;
};

// One text.
class CCFPickAttributeEx : public CBlobAttributeEx {
  public:
    CCFPickAttributeEx() = default;
    explicit CCFPickAttributeEx(CAttributeDef* definition);
    CCFPickAttributeEx(const CCFPickAttributeEx& other)
        : CBlobAttributeEx(), m_bytes(other.m_bytes) {}
    CCFPickAttributeEx& operator=(const CCFPickAttributeEx&) = default;

    ResultCode Read(SerializedRecordBuffer& buffer, long version) override;
    ResultCode Write(SerializedRecordBuffer& buffer) override;
    CAttributeEx* Clone() const override { return CloneOf(*this); }
    std::size_t GetValueSize() const override;

    const Util::TString& GetBytes() const { return m_bytes; }
    ResultCode SetBytes(const Util::TString& bytes);
    // In the text, a line feed ends each choice.
    std::vector<Util::TString> GetChoices() const;
    void SetChoices(const std::vector<Util::TString>& choices);

  private:
    Util::TString m_bytes;
};
