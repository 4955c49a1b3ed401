// The data type of a custom field: the format that its values follow, the choices of a pick list,
// and where a value is required. Names and items ask it whenever a value is set and when they are
// saved; each field refuses with codes of its own (CustomFieldResult), so that a form knows where
// to send the keyboard.
#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "lists/customfields/el_cattribdef_codes.h"
#include "platform/basekit/tstring.h"

class CItem;
class CName;

// Names have their fields and items theirs, each counted from 0. Where all are counted together,
// those of items follow those of names.
namespace CustomField {
inline constexpr int ofNames = 30, ofItems = 15, count = ofNames + ofItems;
inline constexpr std::size_t longestValue = 30;
// The formats that need no pattern; cfformatmodels.h has the others.
enum TypeId : int { anyText = 0, pickOnly = 1, pickOrText = 2 };
// Whose field is checked: for a name its view, for an item this.
inline constexpr short itemView = 5;
}  // namespace CustomField

class CustomFieldsDataType {
  public:
    // The kinds of items for which a value can be required.
    enum CFItemType : int { other, inventory, assembly, part, service, fixedAsset, group };
    static constexpr int itemTypeCount = group + 1;
    // A bit for each kind.
    static constexpr std::uint16_t DEFAULT_LIST_REQUIRED_TYPES =
        1 << inventory | 1 << assembly | 1 << part | 1 << service;
    static constexpr std::uint16_t DEFAULT_TXN_REQUIRED_TYPES = DEFAULT_LIST_REQUIRED_TYPES;
    // Of the buffers that take messages.
    static constexpr std::size_t MAX_MESSAGE_SIZE = 386;

    CustomFieldsDataType() = default;
    CustomFieldsDataType(const CustomFieldsDataType&) = default;
    CustomFieldsDataType& operator=(const CustomFieldsDataType&) = default;
    virtual ~CustomFieldsDataType() = default;

    // Whatever the case of the letters, and whether dirty or not.
    bool operator==(const CustomFieldsDataType& other) const;
    void Clear() { *this = CustomFieldsDataType(); }
    // Every setter makes it dirty.
    bool IsDirty() const { return m_isDirty; }
    void ClearDirtyFlag() { m_isDirty = false; }

    int GetTypeId() const { return m_typeId; }
    ResultCode SetTypeId(int id) { return Store(m_typeId, id); }
    short GetVersion() const { return m_version; }
    ResultCode SetVersion(short version) { return Store(m_version, version); }
    const Util::TString& GetName() const { return m_name; }
    ResultCode SetName(const Util::TString& name) { return Store(m_name, name); }
    const Util::TString& GetPattern() const { return m_pattern; }
    ResultCode SetPattern(const Util::TString& pattern) { return Store(m_pattern, pattern); }
    const Util::TString& GetHintText() const { return m_hintText; }
    ResultCode SetHintText(const Util::TString& text) { return Store(m_hintText, text); }
    const Util::TString& GetErrorText() const { return m_errorText; }
    ResultCode SetErrorText(const Util::TString& text) { return Store(m_errorText, text); }
    const std::vector<Util::TString>& GetPickChoices() const { return m_choices; }
    ResultCode SetPickChoices(const std::vector<Util::TString>& choices) {
        return Store(m_choices, choices);
    }

    // Whether a value is required in the list and in transactions, and of which kinds of items.
    bool GetListRequire() const { return m_listRequire; }
    ResultCode SetListRequire(bool required) { return Store(m_listRequire, required); }
    bool GetTxnRequire() const { return m_txnRequire; }
    ResultCode SetTxnRequire(bool required) { return Store(m_txnRequire, required); }
    bool GetListRequireItemTypes(CFItemType kind) const { return Has(m_listKinds, kind); }
    ResultCode SetListRequireItemTypes(CFItemType kind, bool required);
    bool GetTxnRequireItemTypes(CFItemType kind) const { return Has(m_txnKinds, kind); }
    ResultCode SetTxnRequireItemTypes(CFItemType kind, bool required);

    // Whether the value fits this type. Without an element the field is a customer's.
    ResultCode Validate(bool inList, const CItem& item, int field,
                        const Util::TString& value) const;
    ResultCode Validate(bool inList, const CName& name, int field,
                        const Util::TString& value) const;
    ResultCode Validate(bool inList, int field, const Util::TString& value) const;
    // Whether the field may stay empty, in the list or else in a transaction.
    ResultCode ValidateRequired(bool inList, const CItem& item, int field) const;
    ResultCode ValidateRequired(bool inList, const CName& name, int field) const;

    // The same by the type that the company has given the field.
    static ResultCode ValidateField(bool inList, const CItem& item, int field,
                                    const Util::TString& value);
    static ResultCode ValidateField(bool inList, const CName& name, int field,
                                    const Util::TString& value);
    static ResultCode ValidateField(bool inList, int field, const Util::TString& value);
    static ResultCode ValidateRequiredField(bool inList, const CItem& item, int field);
    static ResultCode ValidateRequiredField(bool inList, const CName& name, int field);

    // Both give the text for any field's own code, and an empty one for other codes.
    static void GetErrorInvalidMessage(int kind, long code, char* message);
    static void GetErrorRequiredMessage(bool inList, int kind, long code, char* message) {
        GetErrorInvalidMessage(kind, code, message);
    }

    // These know only the codes that say that a value is required; the field is -1 for others.
    static short ComputeNameFieldId(long code);
    static short ComputeItemFieldId(long code);
    static bool IsNameCustomFieldError(long code) { return ComputeNameFieldId(code) >= 0; }
    static bool IsItemCustomFieldError(long code) { return ComputeItemFieldId(code) >= 0; }
    static bool IsCustomFieldError(long code) {
        return IsNameCustomFieldError(code) || IsItemCustomFieldError(code);
    }

  private:
    template <class T>
    ResultCode Store(T& member, const T& value) {
        member = value;
        m_isDirty = true;
        return Result::ok;
    }
    static bool Has(std::uint16_t kinds, CFItemType kind);
    ResultCode StoreKind(std::uint16_t& kinds, CFItemType kind, bool required);
    ResultCode ValidateValue(short view, int field, const Util::TString& value) const;
    bool FitsFormat(const std::string& value) const;
    bool MatchesPattern(const Util::TString& value) const;

    Util::TString m_name, m_errorText, m_hintText, m_pattern;
    int m_typeId = CustomField::anyText;
    short m_version = 0;
    bool m_txnRequire = false, m_listRequire = false;
    bool m_isDirty = false;
    std::uint16_t m_listKinds = DEFAULT_LIST_REQUIRED_TYPES;
    std::uint16_t m_txnKinds = DEFAULT_TXN_REQUIRED_TYPES;
    std::vector<Util::TString> m_choices;
};
